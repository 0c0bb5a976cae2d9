/*
 * Brings the EPSG tables of a database up to the seed rows compiled into the program. There are
 * two policies. AddMissing compares keys only and leaves rows that exist as they are, whereas
 * RestoreMethodParameters compares whole parameter lists and replaces those that differ.
 * SeedBaseTables runs the first for six tables and then the second, which refers to methods and
 * parameters by code. Both read what is stored before they write, so a second run finds nothing to
 * do.
 */
#include "epsg/seeds/base_tables.h"

#include "epsg/seeds/seed_rows.h"
#include "foundation/sqlite/sqlite.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

namespace Domain::EPSG {

namespace {

// The query hands over its first row already fetched, hence the do loop; no row at all gives an
// empty set.
std::set<int> ReadCodes(DB::SQLite &database, std::string_view sql) {
    std::set<int> codes;
    if (auto row = database.Query(sql)) {
        do {
            codes.insert(row->GetInt(0));
        } while (row->Next());
        // The loop also ends when reading fails. Without this check a partial set would pass for
        // the whole, and AddMissing would insert rows that are already there.
        row->RaiseIfFailed();
    }
    return codes;
}

// The fold over the comma binds from left to right, so the arguments must stand in the order of
// the question marks in the statement.
void BindAll(DB::SQLiteQuery &query, const auto &...values) { (query.Bind(values), ...); }

/// Inserts the rows whose key isn't in the table. Rows may share a key, as the axes of a coordinate system do.
template <class Row, class Bind>
void AddMissing(DB::SQLite &database, std::span<const Row> rows, int Row::*key, std::string_view existingKeys,
                std::string_view insert, Bind bind) {
    // Read once and not updated in the loop, so that rows with a shared key stay together. If two
    // seed axes belong to system 5 and the table has none for it, both go in; adding 5 to the set
    // after the first would lose the second.
    const std::set<int> existing = ReadCodes(database, existingKeys);
    // Prepared at the first missing row only, so a complete table costs no more than the reading
    // of its keys.
    std::optional<DB::SQLiteQuery> query;
    for (const Row &row : rows) {
        if (existing.contains(row.*key)) {
            continue;
        }
        if (!query) {
            query = database.Prepare(insert);
        }
        // The statement serves every missing row, so it has to be rewound before it takes new
        // values.
        query->Reset();
        bind(*query, row);
        database.ExecuteQuery(*query);
    }
}

/// Parameter, place and sign reversal.
using MethodParameters = std::vector<std::tuple<int, int, std::string>>;

// The sort order in the query matters: the lists are compared element by element with wanted ones
// that are built in order of place.
std::map<int, MethodParameters> ReadMethodParameters(DB::SQLite &database) {
    std::map<int, MethodParameters> methods;
    if (auto row = database.Query("select coord_op_method_code, parameter_code, sort_order, param_sign_reversal "
                                  "from epsg_coordoperationparamusage order by coord_op_method_code, sort_order")) {
        do {
            methods[row->GetInt(0)].emplace_back(row->GetInt(1), row->GetInt(2), row->GetString(3));
        } while (row->Next());
        row->RaiseIfFailed();
    }
    return methods;
}

// Unlike AddMissing, this overwrites: a changed list of a seeded method goes back to the seed,
// while methods that aren't in the seeds keep theirs.
void RestoreMethodParameters(DB::SQLite &database) {
    std::map<int, std::string> reversals;
    for (const Seeds::ParameterRow &parameter : Seeds::Parameters()) {
        reversals[parameter.code] = parameter.signReversal ? "Yes" : "No";
    }
    std::map<int, MethodParameters> stored = ReadMethodParameters(database);
    DB::SQLiteQuery remove =
        database.Prepare("delete from epsg_coordoperationparamusage where coord_op_method_code = ?");
    DB::SQLiteQuery insert = database.Prepare("insert into epsg_coordoperationparamusage (coord_op_method_code, "
                                              "parameter_code, sort_order, param_sign_reversal) values (?, ?, ?, ?)");
    for (const Seeds::MethodRow &method : Seeds::Methods()) {
        MethodParameters wanted;
        for (const int code : method.parameters) {
            // The size before the insertion gives the place, counted from 1. For the list 8832,
            // 8833, 8806, 8807 the places are 1 to 4, and each has the reversal "No".
            wanted.emplace_back(code, static_cast<int>(wanted.size()) + 1, reversals[code]);
        }
        // A method without stored parameters gets an empty list here, which equals the wanted one
        // when the method takes none. A difference in code, place, sign or length is enough to
        // rewrite the list.
        if (stored[method.code] == wanted) {
            continue;
        }
        // All old rows go first, so that no surplus parameter or outdated place survives among the
        // new ones. Until the last insert the list is incomplete, which is why the caller's
        // transaction matters.
        remove.Reset();
        remove.Bind(method.code);
        database.ExecuteQuery(remove);
        for (const auto &[code, place, reversal] : wanted) {
            insert.Reset();
            BindAll(insert, method.code, code, place, reversal);
            database.ExecuteQuery(insert);
        }
    }
}

} // namespace

void SeedBaseTables(DB::SQLite &database) {
    using namespace Seeds;

    // A coordinate system that has an axis is the user's business: it gets no further ones.
    AddMissing(database, Axes(), &AxisRow::coordSysCode, "select distinct coord_sys_code from epsg_coordinateaxis",
               "insert into epsg_coordinateaxis (coord_axis_code, coord_sys_code, coord_axis_name_code, "
               "coord_axis_orientation, coord_axis_abbreviation, uom_code, coord_axis_order) "
               "values (?, ?, ?, ?, ?, ?, ?)",
               [](DB::SQLiteQuery &query, const AxisRow &row) {
                   BindAll(query, row.code, row.coordSysCode, row.nameCode, row.orientation, row.abbreviation,
                           row.uomCode, row.order);
               });
    AddMissing(database, AxisNames(), &AxisNameRow::code, "select coord_axis_name_code from epsg_coordinateaxisname",
               "insert into epsg_coordinateaxisname (coord_axis_name_code, coord_axis_name, description, remarks, "
               "information_source, data_source, revision_date, change_id, deprecated) "
               "values (?, ?, '', '', '', 'EPSG 12.047', '', '', 0)",
               [](DB::SQLiteQuery &query, const AxisNameRow &row) { BindAll(query, row.code, row.name); });
    AddMissing(database, Methods(), &MethodRow::code, "select coord_op_method_code from epsg_coordoperationmethod",
               "insert into epsg_coordoperationmethod (coord_op_method_code, coord_op_method_name, reverse_op, "
               "formula, example, remarks, information_source, data_source, revision_date, change_id, deprecated) "
               "values (?, ?, 1, '', '', ?, '', 'EPSG 12.047', '', '', 0)",
               [](DB::SQLiteQuery &query, const MethodRow &row) { BindAll(query, row.code, row.name, row.remarks); });
    // The sign reversal isn't stored here but with each use of a parameter, by
    // RestoreMethodParameters.
    AddMissing(database, Parameters(), &ParameterRow::code, "select parameter_code from epsg_coordoperationparam",
               "insert into epsg_coordoperationparam (parameter_code, parameter_name, description, "
               "information_source, data_source, revision_date, change_id, deprecated) "
               "values (?, ?, '', '', 'EPSG 12.047', '', '', 0)",
               [](DB::SQLiteQuery &query, const ParameterRow &row) { BindAll(query, row.code, row.name); });
    AddMissing(database, CoordSystems(), &CoordSysRow::code, "select coord_sys_code from epsg_coordinatesystem",
               "insert into epsg_coordinatesystem (coord_sys_code, coord_sys_name, coord_sys_type, dimension, remarks, "
               "information_source, data_source, revision_date, change_id, deprecated) "
               "values (?, ?, ?, ?, '', '', 'EPSG 12.047', '', '', 0)",
               [](DB::SQLiteQuery &query, const CoordSysRow &row) {
                   BindAll(query, row.code, row.name, row.type, row.dimension);
               });
    // Here the deprecated flag comes from the row, not as a fixed 0, and stands before the
    // remarks, so it is the seventh value bound.
    AddMissing(database, Units(), &UnitRow::code, "select uom_code from epsg_unitofmeasure",
               "insert into epsg_unitofmeasure (uom_code, unit_of_meas_name, unit_of_meas_type, target_uom_code, "
               "factor_b, factor_c, deprecated, remarks, information_source, data_source, revision_date, change_id) "
               "values (?, ?, ?, ?, ?, ?, ?, '', '', 'EPSG 12.047', '', '')",
               [](DB::SQLiteQuery &query, const UnitRow &row) {
                   BindAll(query, row.code, row.name, row.type, row.targetCode, row.factorB, row.factorC,
                           row.deprecated);
               });
    RestoreMethodParameters(database);
}

} // namespace Domain::EPSG
