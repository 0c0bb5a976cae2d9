/*
 * Fills the target from the database of PROJ, which is attached to the same connection so that
 * SQLite copies the rows itself. The constructor attaches it and writes the seed rows; CopyPart
 * then runs one script of parts_ per call, and the last call adds the North Sea shift too. The
 * order of the scripts matters. Seed rows must be there before "insert or ignore" can respect
 * them, ValueSql leaves a temporary table that ParameterSql reads and drops, and whatever adds
 * usages after UsageSql continues its numbering.
 */
#include "epsg/import/dataset_reader.h"
#include "epsg/seeds/base_tables.h"
#include "epsg/transformations/ed87_polynomial.h"
#include "foundation/files/paths.h"
#include "foundation/sqlite/sqlite.h"
#include "foundation/text/string_utils.h"

#include <cstddef>
#include <filesystem>
#include <string_view>
#include <vector>

namespace Domain::EPSG {

namespace {

// The database is attached as "proj" and holds the datasets of several authorities. It doesn't say when a row was
// revised.

constexpr std::string_view VersionSql = R"sql(
insert into epsg_versionhistory (version_history_code, version_date, version_number, version_remarks)
select 1, (select value from proj.metadata where key = 'EPSG.DATE'), ltrim(value, 'v'), ''
from proj.metadata where key = 'EPSG.VERSION';
)sql";

// The factor of PROJ goes to factor_b, and factor_c becomes 1 if there is one: a length with
// 0.3048 gets factor_b 0.3048, factor_c 1 and the target unit 9001. A unit without a factor gets 0
// in both columns, which marks it as one that has no plain ratio to its target. Types other than
// length, angle and time refer to 9201.
constexpr std::string_view UnitSql = R"sql(
insert or ignore into epsg_unitofmeasure (uom_code, unit_of_meas_name, unit_of_meas_type, target_uom_code, factor_b,
    factor_c, data_source, revision_date, deprecated)
select code, name, type, case type when 'length' then 9001 when 'angle' then 9101 when 'time' then 1040 else 9201 end,
    ifnull(conv_factor, 0), conv_factor is not null, 'EPSG', '', deprecated
from proj.unit_of_measure where auth_name = 'EPSG';
)sql";

// The seed rows have the axes of nearly every system, and the systems themselves unless they are deprecated. Names of
// systems aren't known here; the deprecated ones are named after their axes.
constexpr std::string_view CoordSysSql = R"sql(
insert or ignore into epsg_coordinatesystem (coord_sys_code, coord_sys_name, coord_sys_type, dimension, data_source,
    revision_date, deprecated)
select s.code, upper(substr(s.type, 1, 1)) || substr(s.type, 2) || ' ' || s.dimension || 'D CS. Axes: ' || (
        select group_concat(axis, ', ') from (
            select lower(a.name) || ' (' || a.orientation || ifnull(', ' || u.name, '') || ')' as axis
            from proj.axis a left join proj.unit_of_measure u on u.auth_name = a.uom_auth_name and u.code = a.uom_code
            where a.coordinate_system_auth_name = 'EPSG' and a.coordinate_system_code = s.code
            order by a.coordinate_system_order)) || '.',
    s.type, s.dimension, 'EPSG', '', s.code in (select coord_sys_code from epsg_coordinateaxis)
from proj.coordinate_system s where s.auth_name = 'EPSG';

insert into epsg_coordinateaxis
select a.code, a.coordinate_system_code, n.coord_axis_name_code, a.orientation, a.abbrev, a.uom_code,
    a.coordinate_system_order
from proj.axis a join epsg_coordinateaxisname n on n.coord_axis_name = a.name collate nocase
where a.auth_name = 'EPSG' and a.coordinate_system_code not in (select coord_sys_code from epsg_coordinateaxis);
)sql";

// A year alone has become the first of January, and the date of a dynamic datum that of its frame's epoch. An ensemble
// takes its ellipsoid and prime meridian from its members.
constexpr std::string_view DatumSql = R"sql(
insert into epsg_ellipsoid (ellipsoid_code, ellipsoid_name, semi_major_axis, uom_code, inv_flattening, semi_minor_axis,
    ellipsoid_shape, data_source, revision_date, deprecated)
select code, name, semi_major_axis, uom_code, nullif(inv_flattening, 0), semi_minor_axis,
    ifnull(inv_flattening, 1) <> 0 and ifnull(semi_minor_axis, 0) <> semi_major_axis, 'EPSG', '', deprecated
from proj.ellipsoid where auth_name = 'EPSG';

insert into epsg_primemeridian (prime_meridian_code, prime_meridian_name, greenwich_longitude, uom_code, data_source,
    revision_date, deprecated)
select code, name, longitude, uom_code, 'EPSG', '', deprecated from proj.prime_meridian where auth_name = 'EPSG';

insert into epsg_datum (datum_code, datum_name, datum_type, origin_description, ellipsoid_code, prime_meridian_code,
    datum_scope, data_source, revision_date, deprecated, publication_date, frame_reference_epoch)
select code, name, case when ensemble_accuracy is not null then 'ensemble'
        when frame_reference_epoch is not null then 'dynamic geodetic' else 'geodetic' end,
    anchor, iif(ensemble_accuracy is null, ellipsoid_code, null),
    iif(ensemble_accuracy is null, prime_meridian_code, null),
    '', 'EPSG', '', deprecated, iif(frame_reference_epoch is null, replace(publication_date, '-01-01', ''), null),
    frame_reference_epoch
from proj.geodetic_datum where auth_name = 'EPSG'
union all
select code, name, iif(ensemble_accuracy is null, 'vertical', 'ensemble'), anchor, null, null,
    '', 'EPSG', '', deprecated, replace(publication_date, '-01-01', ''), frame_reference_epoch
from proj.vertical_datum where auth_name = 'EPSG';

insert into epsg_datumensemblemember
select ensemble_code, member_code, sequence from proj.geodetic_datum_ensemble_member where ensemble_auth_name = 'EPSG'
union all
select ensemble_code, member_code, sequence from proj.vertical_datum_ensemble_member where ensemble_auth_name = 'EPSG';
)sql";

// 900913 is an unofficial number of web maps.
constexpr std::string_view CRSSql = R"sql(
insert into epsg_coordinatereferencesystem (coord_ref_sys_code, coord_ref_sys_name, coord_ref_sys_kind, coord_sys_code,
    datum_code, base_crs_code, projection_conv_code, cmpd_horizcrs_code, cmpd_vertcrs_code, data_source, revision_date,
    deprecated, show_crs)
select code, name, type, coordinate_system_code, datum_code, null, null, null, null, 'EPSG', '', deprecated, 1
from proj.geodetic_crs where auth_name = 'EPSG'
union all
select code, name, 'vertical', coordinate_system_code, datum_code, null, null, null, null, 'EPSG', '', deprecated, 1
from proj.vertical_crs where auth_name = 'EPSG'
union all
select code, name, 'projected', coordinate_system_code, null, geodetic_crs_code, conversion_code, null, null,
    'EPSG', '', deprecated, 1
from proj.projected_crs where auth_name = 'EPSG' and code <> 900913
union all
select code, name, 'compound', null, null, null, null, horiz_crs_code, vertical_crs_code, 'EPSG', '', deprecated, 1
from proj.compound_crs where auth_name = 'EPSG';
)sql";

// Grids of velocities move a point within one CRS.
constexpr std::string_view OperationSql = R"sql(
insert into epsg_coordoperation (coord_op_code, coord_op_name, coord_op_type, source_crs_code, target_crs_code,
    coord_tfm_version, coord_op_accuracy, coord_op_method_code, data_source, revision_date, show_operation, deprecated)
select code, name, 'conversion', null, null, null, null, method_code, 'EPSG', '', 1, deprecated
from proj.conversion_table where auth_name = 'EPSG'
union all
select code, name, 'transformation', source_crs_code, target_crs_code, operation_version, accuracy, method_code,
    'EPSG', '', 1, deprecated
from proj.helmert_transformation_table where auth_name = 'EPSG'
union all
select code, name, iif(source_crs_code = target_crs_code, 'point motion operation', 'transformation'),
    source_crs_code, target_crs_code, operation_version, accuracy, method_code, 'EPSG', '', 1, deprecated
from proj.grid_transformation where auth_name = 'EPSG'
union all
select code, name, 'transformation', source_crs_code, target_crs_code, operation_version, accuracy, method_code,
    'EPSG', '', 1, deprecated
from proj.other_transformation where auth_name = 'EPSG'
union all
select code, name, 'concatenated operation', source_crs_code, target_crs_code, operation_version, accuracy, null,
    'EPSG', '', 1, deprecated
from proj.concatenated_operation where auth_name = 'EPSG';

insert into epsg_coordoperationpath
select operation_code, step_code, step_number from proj.concatenated_operation_step where operation_auth_name = 'EPSG';
)sql";

// Methods are gathered from four tables, two of which repeat code and name with every
// transformation; "union" reduces such repetitions to one row. A method counts as reversible
// unless its name begins with one of the two patterns or its code is 9838. Codes that the seed
// rows have keep their seeded name and flag, because of "insert or ignore".
constexpr std::string_view MethodSql = R"sql(
insert or ignore into epsg_coordoperationmethod (coord_op_method_code, coord_op_method_name, reverse_op, data_source,
    revision_date, deprecated)
select code, name, name not like 'Geographic3D to GravityRelatedHeight%' and name not like 'Geographic3D to Depth%'
    and code <> 9838, 'EPSG', '', 0
from (select auth_name, code, name from proj.conversion_method
    union select auth_name, code, name from proj.coordinate_operation_method
    union select method_auth_name, method_code, method_name from proj.grid_transformation
    union select method_auth_name, method_code, method_name from proj.other_transformation)
where auth_name = 'EPSG';
)sql";

// Where the values of parameters stand, in the order that methods have them.
struct ValueColumns {
    // Looked up in the attached database: ValueSql writes "proj." before it.
    std::string_view table;
    // An SQL expression, which may be a column, a fixed code or a choice by method. The row for
    // the epoch gives 1049 for the methods 1065 and 1066 and 1047 for the others. Where the
    // expression is null, the operation has no such parameter and yields no row.
    std::string_view parameter;
    // Also SQL, hence the inner quotes of fixed names. ParameterSql uses the name just for
    // parameters that aren't in the target's table yet, so an empty one is enough for codes that
    // the seed rows have.
    std::string_view name;
    // The word "null" for the grids, whose parameters have a file instead. The interpolation CRS
    // is an exception: its code is stored as a value, without a unit.
    std::string_view value;
    std::string_view unit;
    // The SQL word, not an empty text: sources of numbers leave this member out, and the file
    // column then gets a real null.
    std::string_view file = "null";
};
// The order of these rows has an effect. Each source is inserted as a whole before the next, so
// the values of param1 get lower positions than those of param2, and ParameterSql numbers a
// method's parameters by their lowest position. Moving a row would change the sort order of
// parameters for methods that the seed rows don't list.
constexpr ValueColumns ValueSources[] = {
    {"conversion", "param1_code", "param1_name", "param1_value", "param1_uom_code"},
    {"conversion", "param2_code", "param2_name", "param2_value", "param2_uom_code"},
    {"conversion", "param3_code", "param3_name", "param3_value", "param3_uom_code"},
    {"conversion", "param4_code", "param4_name", "param4_value", "param4_uom_code"},
    {"conversion", "param5_code", "param5_name", "param5_value", "param5_uom_code"},
    {"conversion", "param6_code", "param6_name", "param6_value", "param6_uom_code"},
    {"conversion", "param7_code", "param7_name", "param7_value", "param7_uom_code"},
    {"other_transformation", "param1_code", "param1_name", "param1_value", "param1_uom_code"},
    {"other_transformation", "param2_code", "param2_name", "param2_value", "param2_uom_code"},
    {"other_transformation", "param3_code", "param3_name", "param3_value", "param3_uom_code"},
    {"other_transformation", "param4_code", "param4_name", "param4_value", "param4_uom_code"},
    {"other_transformation", "param5_code", "param5_name", "param5_value", "param5_uom_code"},
    {"other_transformation", "param6_code", "param6_name", "param6_value", "param6_uom_code"},
    {"other_transformation", "param7_code", "param7_name", "param7_value", "param7_uom_code"},
    {"grid_transformation", "grid_param_code", "grid_param_name", "null", "null", "grid_name"},
    {"grid_transformation", "grid2_param_code", "grid2_param_name", "null", "null", "grid2_name"},
    {"grid_transformation", "1048", "'EPSG code for Interpolation CRS'", "interpolation_crs_code", "null"},
    {"helmert_transformation", "8605", "''", "tx", "translation_uom_code"},
    {"helmert_transformation", "8606", "''", "ty", "translation_uom_code"},
    {"helmert_transformation", "8607", "''", "tz", "translation_uom_code"},
    {"helmert_transformation", "8608", "''", "rx", "rotation_uom_code"},
    {"helmert_transformation", "8609", "''", "ry", "rotation_uom_code"},
    {"helmert_transformation", "8610", "''", "rz", "rotation_uom_code"},
    {"helmert_transformation", "8611", "''", "scale_difference", "scale_difference_uom_code"},
    {"helmert_transformation", "1040", "''", "rate_tx", "rate_translation_uom_code"},
    {"helmert_transformation", "1041", "''", "rate_ty", "rate_translation_uom_code"},
    {"helmert_transformation", "1042", "''", "rate_tz", "rate_translation_uom_code"},
    {"helmert_transformation", "1043", "''", "rate_rx", "rate_rotation_uom_code"},
    {"helmert_transformation", "1044", "''", "rate_ry", "rate_rotation_uom_code"},
    {"helmert_transformation", "1045", "''", "rate_rz", "rate_rotation_uom_code"},
    {"helmert_transformation", "1046", "''", "rate_scale_difference", "rate_scale_difference_uom_code"},
    {"helmert_transformation", "iif(method_code in (1065, 1066), 1049, 1047)", "'Transformation reference epoch'",
     "epoch", "epoch_uom_code"},
    {"helmert_transformation", "8617", "''", "px", "pivot_uom_code"},
    {"helmert_transformation", "8618", "''", "py", "pivot_uom_code"},
    {"helmert_transformation", "8667", "''", "pz", "pivot_uom_code"},
};

// Builds one script that creates the temporary table and fills it with one insert for each row of
// ValueSources. ParameterSql must run after it on the same connection, since SQLite shows a
// temporary table to no other.
std::string ValueSql() {
    // The inserts don't mention position, so SQLite assigns it in ascending order as the integer
    // primary key. The other columns have no type and hold numbers and texts just as they come.
    std::string sql = "create temp table value (position integer primary key, operation, method, parameter, name, "
                      "value, file, unit);\n";
    for (const ValueColumns &from : ValueSources) {
        // The words in capitals are placeholders. For the first source the query becomes "select
        // code, method_code, param1_code, param1_name, param1_value, null, param1_uom_code from
        // proj.conversion", limited to rows where param1_code and param1_value are present. The
        // last condition accepts a row with either a value or a file, so a grid without a number
        // is kept, but an unused second grid is dropped.
        std::string insert =
            "insert into value (operation, method, parameter, name, value, file, unit) "
            "select code, method_code, PARAMETER, NAME, VALUE, FILE, UNIT from proj.TABLE "
            "where auth_name = 'EPSG' and PARAMETER is not null and ifnull(VALUE, FILE) is not null;\n";
        // The replacement has to mind the case, because the column list of the same statement has
        // parameter, name, value, file and unit in small letters. It must also replace repeated
        // words, as PARAMETER, VALUE and FILE stand in the condition again. The texts put in
        // contain none of the capital words, so a later round doesn't touch what an earlier one
        // has written.
        for (const auto &[word, text] :
             {std::pair("PARAMETER", from.parameter), std::pair("NAME", from.name), std::pair("VALUE", from.value),
              std::pair("FILE", from.file), std::pair("UNIT", from.unit), std::pair("TABLE", from.table)}) {
            insert = Utils::ReplaceText(insert, word, text);
        }
        sql += insert;
    }
    return sql;
}

// The seed rows have the lists of the supported methods. A parameter changes its sign in all methods or in none.
constexpr std::string_view ParameterSql = R"sql(
insert into epsg_coordoperationparamvalue select operation, method, parameter, value, file, unit from value;

insert or ignore into epsg_coordoperationparam (parameter_code, parameter_name, data_source, revision_date, deprecated)
select parameter, name, 'EPSG', '', 0 from value;

insert into epsg_coordoperationparamusage
select method, parameter, row_number() over (partition by method order by min(position)),
    (select u.param_sign_reversal from epsg_coordoperationparamusage u where u.parameter_code = parameter)
from value where method not in (select coord_op_method_code from epsg_coordoperationparamusage)
group by method, parameter;

drop table value;
)sql";

// PROJ's usages get new numbers from 1 upwards, which the later additions continue with
// max(usage_code) + 1. The kind of object follows from the end of its table's name:
// "geodetic_datum" leads to epsg_datum, "projected_crs" to the CRSs, and what matches neither is
// taken for an operation. Codes are unique just within one authority, so object, extent and scope
// must all be of EPSG. Object 900913 is left out here because CRSSql doesn't copy it.
constexpr std::string_view UsageSql = R"sql(
insert into epsg_extent (extent_code, extent_name, extent_description, bbox_south_bound_lat, bbox_west_bound_lon,
    bbox_north_bound_lat, bbox_east_bound_lon, data_source, deprecated)
select code, name, description, south_lat, west_lon, north_lat, east_lon, 'EPSG', deprecated
from proj.extent where auth_name = 'EPSG';

insert into epsg_scope (scope_code, scope, data_source, deprecated)
select code, scope, 'EPSG', deprecated from proj.scope where auth_name = 'EPSG';

insert into epsg_usage (usage_code, object_table_name, object_code, extent_code, scope_code)
select row_number() over (order by object_table_name, object_code),
    case when object_table_name like '%_datum' then 'epsg_datum'
        when object_table_name like '%_crs' then 'epsg_coordinatereferencesystem' else 'epsg_coordoperation' end,
    object_code, extent_code, scope_code
from proj.usage where object_auth_name = 'EPSG' and extent_auth_name = 'EPSG' and scope_auth_name = 'EPSG'
    and object_code <> 900913;
)sql";

// The official shift of the North Sea, which PROJ leaves out since it can't run the polynomial.
constexpr char NorthSeaShiftSql[] = R"sql(
insert into epsg_coordoperation (coord_op_code, coord_op_name, coord_op_type, source_crs_code, target_crs_code,
    coord_tfm_version, coord_op_accuracy, coord_op_method_code, uom_code_source_coord_diff, uom_code_target_coord_diff,
    data_source, revision_date, show_operation, deprecated)
values (15753, 'ED50 to ED87 (1)', 'transformation', 4230, 4231, '5Nat-NSea-90', 1, 9651, 9102, 9102, 'EPSG', '', 1, 0),
    (8653, 'ED50 to WGS 84 (14)', 'concatenated operation', 4230, 4326, '5Nat-NSea90', 1.5, null, null, null,
        'EPSG', '', 1, 0);

insert into epsg_coordoperationpath values (8653, 15753, 1), (8653, 1146, 2);

insert into epsg_coordoperationparamvalue
values (15753, 9651, 8617, 55, null, 9102), (15753, 9651, 8618, 0, null, 9102), (15753, 9651, 8696, 1, null, 9201);

insert into epsg_usage (usage_code, object_table_name, object_code, extent_code, scope_code)
select max(usage_code) + 1, 'epsg_coordoperation', 15753, 2330, 1024 from epsg_usage
union all
select max(usage_code) + 2, 'epsg_coordoperation', 8653, 2330, 1136 from epsg_usage;
)sql";

// PROJ has no engineering datum, and without one nobody can define a bin grid.
constexpr std::string_view BinGridDatumSql = R"sql(
insert or ignore into epsg_datum (datum_code, datum_name, datum_type, datum_scope, data_source, revision_date, deprecated)
values (9315, 'EPSG example datum for local bin grid', 'engineering', '', 'EPSG', '', 0);

delete from epsg_usage where object_table_name = 'epsg_datum' and object_code = 9315;
insert into epsg_usage (usage_code, object_table_name, object_code, extent_code, scope_code)
select max(usage_code) + 1, 'epsg_datum', 9315, 4205, 1244 from epsg_usage;
)sql";

// Adds the transformation 15753, the concatenated operation 8653 that runs it before 1146, and
// their usages. The script brings the parameters 8617, 8618 and 8696; the coefficients come from
// the code of the polynomial, so their numbers aren't repeated here. It must run after UsageSql,
// whose highest number it continues.
void AddNorthSeaShift(DB::SQLite &target) {
    // Finding one of the two codes is enough to skip both, because the script inserts them
    // together and would collide with the one that is there.
    if (target.ExecuteScalar("select count(*) from epsg_coordoperation where coord_op_code in (15753, 8653)") > 0) {
        return; // a later PROJ may bring it along
    }
    target.ExecuteScript(NorthSeaShiftSql);
    std::vector<CoordOpParmVal> coefficients;
    AppendFixedPolynomialCoefficients(coefficients, false);
    // Operation, method and the missing file are fixed; parameter, value and unit are bound in
    // this order. There is no column list, so the values must follow the order of the table's
    // columns.
    auto insert = target.Prepare("insert into epsg_coordoperationparamvalue values (15753, 9651, ?, ?, null, ?)");
    for (const CoordOpParmVal &coefficient : coefficients) {
        // One prepared statement serves the whole loop and has to be reset before it takes new
        // values.
        insert.Reset();
        insert.Bind(coefficient.code);
        insert.Bind(coefficient.value);
        insert.Bind(coefficient.uomCode);
        target.ExecuteQuery(insert);
    }
}

class ProjDatabase : public DatasetReader {
  public:
    // The attachment isn't undone here, so the name "proj" stays in use on this connection. SQLite
    // refuses a second database under the same name, which limits a connection to one such reader.
    ProjDatabase(const std::string &path, DB::SQLite &target) : target_(target) {
        DB::SQLiteQuery attach = target_.Prepare("attach database ? as proj");
        // Bound as a parameter, so a quote in the path needs no escaping. The absolute form makes
        // the attachment independent of the working directory.
        attach.Bind(std::filesystem::absolute(Utils::ExistingPath(path)).string());
        target_.ExecuteQuery(attach);
        // Must come before the first part. CoordSysSql even draws a conclusion from the seed rows:
        // a system that they lack, though they have its axes, is entered as deprecated. For the
        // same reason that script inserts the systems before it adds further axes.
        SeedBaseTables(target_);
    }

    bool CopyPart() override {
        if (done_ == parts_.size()) {
            return false;
        }
        // The counter moves on after the script has run, so one that raises isn't counted as done.
        target_.ExecuteScript(parts_[done_]);
        // The shift isn't a part of its own, since it needs bound values besides plain SQL. It
        // belongs to the call that runs the last script, and that call still returns true; the
        // next one returns false.
        if (++done_ == parts_.size()) {
            AddNorthSeaShift(target_);
        }
        return true;
    }

    double PercentDone() const override {
        // Counts scripts, not rows, so the steps take unequal times: after 3 of the 11 scripts it
        // gives about 27 percent. The list is never empty, so the division needs no guard.
        return 100.0 * static_cast<double>(done_) / static_cast<double>(parts_.size());
    }

  private:
    DB::SQLite &target_;
    // Run from first to last. ValueSql has to stay right before ParameterSql or at least ahead of
    // it, and BinGridDatumSql behind UsageSql, because it takes the highest usage number. A script
    // added at the end would run before the North Sea shift.
    const std::vector<std::string> parts_ = {
        std::string(VersionSql),   std::string(UnitSql),      std::string(CoordSysSql),    std::string(DatumSql),
        std::string(CRSSql),       std::string(OperationSql), std::string(MethodSql),      ValueSql(),
        std::string(ParameterSql), std::string(UsageSql),     std::string(BinGridDatumSql)};
    // Both the number of scripts that have run and the index of the next.
    std::size_t done_ = 0;
};

} // namespace

std::unique_ptr<DatasetReader> ReadProjDatabase(const std::string &path, DB::SQLite &target) {
    // Attaching and seeding happen right here in the constructor, so a database that can't be
    // attached raises before the first CopyPart.
    return std::make_unique<ProjDatabase>(path, target);
}

} // namespace Domain::EPSG
