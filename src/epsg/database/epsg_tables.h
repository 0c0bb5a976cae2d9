/*
 * Binds each kind of entity to its SQLite table at compile time. A specialization per kind holds
 * the table's description, its column list and its constraints, and TableOf packs name, columns
 * and constraints into the DB::Table from which the schema makes create statements and row mappers
 * make selects. A column added or renamed here therefore changes new tables and queries together,
 * while a table that already exists in a database keeps its shape until something migrates it.
 * Shared holds the metadata columns that several kinds reuse.
 */
#pragma once

#include "epsg/database/epsg_dao.h"
#include "foundation/sqlite/sqlite_table.h"

/// How the seventeen kinds of entity lie in their tables. The column lists create, read and write the rows; columns
/// stand in the order of the published dataset. Only the DAOs, the schema and the migration include this.
namespace Domain::EPSG {

/// `Info`, `Columns` and `Constraints` of a kind.
template <class T> struct EntityTable;

// The template above is only declared, so a kind without a specialization fails to compile instead
// of giving an empty table. Columns may be a plain array or what ConcatColumns returns; the braces
// accept either. The rest of Info, such as the key column, is not passed on and has to be read
// from EntityTable itself, as ReadStoredEntity's helper does.
template <class T> constexpr DB::Table<T> TableOf() {
    return {EntityTable<T>::Info.table, EntityTable<T>::Columns, EntityTable<T>::Constraints};
}

namespace Shared {

using DB::Col;
using DB::Computed;

// Goes into the create statement as a column constraint when passed to With. The shared columns
// leave it out, so that each list can decide for itself.
constexpr std::string_view Required = "not null";

// Two member pointers lead from the entity to its metaData and on to the field, so one definition
// made for Entity serves the lists of the derived kinds. The constant itself cannot change: With
// gives back an altered column, and the required and the optional list can both start from the
// same one.
constexpr auto Remarks = Col<&Entity::metaData, &EntityMetaData::remarks>("remarks");
constexpr auto InformationSource = Col<&Entity::metaData, &EntityMetaData::informationSource>("information_source");
constexpr auto DataSource = Col<&Entity::metaData, &EntityMetaData::dataSource>("data_source");
// SQLite gives a column declared as date numeric affinity. A text such as 2020-05-14 is no number
// and stays text, but a bare 2020 would be stored as an integer.
constexpr auto RevisionDate =
    Col<&Entity::metaData, &EntityMetaData::revisionDate>("revision_date").DateOnly().Type("date");
constexpr auto ChangeId = Col<&Entity::metaData, &EntityMetaData::changeId>("change_id");
// Kinds that leave this column out must set hasDeprecated to false in their Info: axes, parameter
// values, ensemble members and usages. A query naming the column on one of those tables would fail
// in SQLite.
constexpr auto Deprecated = Col<&Entity::metaData, &EntityMetaData::deprecated>("deprecated");

// Remarks, information source and change id may be null even here. The block only fits tables that
// have these six columns side by side in this order. Operations put show_operation before
// deprecated, and parameters have no remarks, so both spell their columns out.
template <class T>
inline constexpr DB::Column<T> MetaData[] = {
    Remarks,  InformationSource,         DataSource.With(Required), RevisionDate.With(Required),
    ChangeId, Deprecated.With(Required),
};

/// The younger tables let it be null.
template <class T>
inline constexpr DB::Column<T> OptionalMetaData[] = {
    Remarks, InformationSource, DataSource, RevisionDate, ChangeId, Deprecated,
};

/// "Yes" in the row that ties a parameter to a method.
constexpr auto SignReversal = Computed(
    "param_sign_reversal", [](const auto &row) { return std::string_view(row.signReversal ? "Yes" : "No"); },
    [](auto &row, std::string_view text) { row.signReversal = text == "Yes"; });

} // namespace Shared

// The schema script does not create this table, so a database may lack it. As values are matched
// to members by position, the lines must follow the table's own order. A box stored as 49, 61, -9,
// 2 is south, north, west, east; with west moved before north, northBoundLat would get -9. Extents
// keep another order: south, west, north, east.
template <> struct EntityTable<Area> {
    // Designated initializers have to follow the order in which EntityTableInfo declares its
    // fields, and a field left out takes its default. That is why hasDeprecated is written only
    // where it is false and isReadOnly only where it is true.
    static constexpr EntityTableInfo Info{.table = "epsg_area",
                                          .keyColumn = "area_code",
                                          .nameColumn = "area_name",
                                          .isReadOnly = true,
                                          .firstUserCode = 46000};
    /// Read by position.
    static constexpr auto Columns = DB::ConcatColumns<Area>(
        {
            DB::Col<&Area::code>("area_code").Key(),
            DB::Col<&Area::name>("area_name"),
            DB::Col<&Area::areaOfUse>("area_of_use"),
            DB::Col<&Area::southBoundLat>("area_south_bound_lat"),
            DB::Col<&Area::northBoundLat>("area_north_bound_lat"),
            DB::Col<&Area::westBoundLon>("area_west_bound_lon"),
            DB::Col<&Area::eastBoundLon>("area_east_bound_lon"),
            DB::Col<&Area::polygonFileRef>("area_polygon_file_ref"),
            DB::Col<&Area::isoA2Code>("iso_a2_code"),
            DB::Col<&Area::isoA3Code>("iso_a3_code"),
            DB::Col<&Area::isoNCode>("iso_n_code"),
        },
        Shared::OptionalMetaData<Area>);
    static constexpr std::string_view Constraints = "";
};

// An axis belongs to one coordinate system and borrows its name from epsg_coordinateaxisname. The
// name column of this kind therefore holds a code, not readable text.
template <> struct EntityTable<CoordAxis> {
    static constexpr EntityTableInfo Info{.table = "epsg_coordinateaxis",
                                          .keyColumn = "coord_axis_code",
                                          .nameColumn = "coord_axis_name_code",
                                          .hasDeprecated = false,
                                          .firstUserCode = 33000};
    // The code is marked as key and is unique, yet it is not the table's primary key; that one is
    // the pair in Constraints. The code still finds a single axis.
    static constexpr DB::Column<CoordAxis> Columns[] = {
        DB::Col<&CoordAxis::code>("coord_axis_code").With("unique").Key(),
        DB::Col<&CoordAxis::coordSysCode>("coord_sys_code").With(Shared::Required),
        DB::Col<&CoordAxis::axisNameCode>("coord_axis_name_code").With(Shared::Required),
        DB::Col<&CoordAxis::orientation>("coord_axis_orientation").With(Shared::Required),
        DB::Col<&CoordAxis::abbreviation>("coord_axis_abbreviation").With(Shared::Required),
        DB::Col<&CoordAxis::uomCode>("uom_code"),
        DB::Col<&CoordAxis::order>("coord_axis_order").With(Shared::Required),
    };
    // A coordinate system cannot have the same axis name twice. With a row for system 6422 and
    // name 9901, a second such row is rejected, while system 6423 may use name 9901 as well.
    static constexpr std::string_view Constraints =
        "constraint pk_coordinateaxis primary key (coord_sys_code, coord_axis_name_code)";
};

// Names stand apart from axes so that many axes can share one. Orientation, abbreviation and unit
// belong to the axis, so changing a name here affects every axis that refers to it.
template <> struct EntityTable<CoordAxisName> {
    static constexpr EntityTableInfo Info{.table = "epsg_coordinateaxisname",
                                          .keyColumn = "coord_axis_name_code",
                                          .nameColumn = "coord_axis_name",
                                          .firstUserCode = 34000};
    static constexpr auto Columns = DB::ConcatColumns<CoordAxisName>(
        {
            DB::Col<&CoordAxisName::code>("coord_axis_name_code").With(Shared::Required).Key(),
            DB::Col<&CoordAxisName::name>("coord_axis_name").With(Shared::Required),
            DB::Col<&CoordAxisName::description>("description"),
        },
        Shared::MetaData<CoordAxisName>);
    static constexpr std::string_view Constraints =
        "constraint pk_coordinateaxisname primary key (coord_axis_name_code)";
};

// Holds what conversions, transformations and concatenated operations have in common. Parameter
// values and the steps of a concatenated operation lie in tables of their own, and reading a row
// of this table alone does not bring them along.
template <> struct EntityTable<CoordOp> {
    static constexpr EntityTableInfo Info{.table = "epsg_coordoperation",
                                          .keyColumn = "coord_op_code",
                                          .nameColumn = "coord_op_name",
                                          .firstUserCode = 35000};
    // The type is an enum in memory and a name in the table: the first function of the computed
    // column gives the text to store, the second turns stored text back. They must undo each
    // other, or reading and saving a row would change its type. Both CRS codes and the method may
    // be null, since a conversion has no CRSs of its own and a concatenated operation has steps in
    // place of a method.
    static constexpr DB::Column<CoordOp> Columns[] = {
        DB::Col<&CoordOp::code>("coord_op_code").With(Shared::Required).Key(),
        DB::Col<&CoordOp::name>("coord_op_name").With(Shared::Required),
        DB::Computed(
            "coord_op_type", [](const CoordOp &row) { return CoordOpTypeName(row.type); },
            [](CoordOp &row, std::string_view text) { row.type = CoordOpTypeFromName(text); })
            .With(Shared::Required),
        DB::Col<&CoordOp::sourceCRSCode>("source_crs_code"),
        DB::Col<&CoordOp::targetCRSCode>("target_crs_code"),
        DB::Col<&CoordOp::transformationVersion>("coord_tfm_version"),
        DB::Col<&CoordOp::variant>("coord_op_variant"),
        DB::Col<&CoordOp::areaOfUseCode>("area_of_use_code"),
        DB::Col<&CoordOp::scopeText>("coord_op_scope"),
        DB::Col<&CoordOp::accuracy>("coord_op_accuracy"),
        DB::Col<&CoordOp::methodCode>("coord_op_method_code"),
        DB::Col<&CoordOp::sourceDiffUOMCode>("uom_code_source_coord_diff"),
        DB::Col<&CoordOp::targetDiffUOMCode>("uom_code_target_coord_diff"),
        Shared::Remarks,
        Shared::InformationSource,
        Shared::DataSource.With(Shared::Required),
        Shared::RevisionDate.With(Shared::Required),
        Shared::ChangeId,
        DB::Col<&CoordOp::showOperation>("show_operation").With(Shared::Required),
        Shared::Deprecated.With(Shared::Required),
    };
    static constexpr std::string_view Constraints = "constraint pk_coordinate_operation primary key (coord_op_code)";
};

// The parameters a method takes are not listed here. Rows of epsg_coordoperationparamusage tie
// them to it, along with their order and whether the sign is reversed for the way back.
template <> struct EntityTable<CoordOpMethod> {
    static constexpr EntityTableInfo Info{.table = "epsg_coordoperationmethod",
                                          .keyColumn = "coord_op_method_code",
                                          .nameColumn = "coord_op_method_name",
                                          .firstUserCode = 36000};
    static constexpr auto Columns = DB::ConcatColumns<CoordOpMethod>(
        {
            DB::Col<&CoordOpMethod::code>("coord_op_method_code").With(Shared::Required).Key(),
            DB::Col<&CoordOpMethod::name>("coord_op_method_name").With(Shared::Required),
            DB::Col<&CoordOpMethod::reversible>("reverse_op").With(Shared::Required),
            DB::Col<&CoordOpMethod::formula>("formula"),
            DB::Col<&CoordOpMethod::example>("example"),
        },
        Shared::MetaData<CoordOpMethod>);
    static constexpr std::string_view Constraints =
        "constraint pk_coordinate_operationmethod primary key (coord_op_method_code)";
};

// Only describes a parameter. Its value depends on the operation and is found in
// epsg_coordoperationparamvalue.
template <> struct EntityTable<CoordOpParm> {
    static constexpr EntityTableInfo Info{.table = "epsg_coordoperationparam",
                                          .keyColumn = "parameter_code",
                                          .nameColumn = "parameter_name",
                                          .isReadOnly = true,
                                          .firstUserCode = 37000};
    // The metadata columns are written out because this table has no remarks, which the shared
    // block would add. A select naming that column would then fail.
    static constexpr DB::Column<CoordOpParm> Columns[] = {
        DB::Col<&CoordOpParm::code>("parameter_code").With(Shared::Required).Key(),
        DB::Col<&CoordOpParm::name>("parameter_name").With(Shared::Required),
        DB::Col<&CoordOpParm::description>("description"),
        Shared::InformationSource,
        Shared::DataSource.With(Shared::Required),
        Shared::RevisionDate.With(Shared::Required),
        Shared::ChangeId,
        Shared::Deprecated.With(Shared::Required),
    };
    static constexpr std::string_view Constraints =
        "constraint pk_coordinate_operationparamet primary key (parameter_code)";
};

// A value has no code of its own, so Info names no key column. Code that looks up a row by a
// single key column, as ReadRow does for stored entities, cannot be used for this kind.
template <> struct EntityTable<CoordOpParmVal> {
    static constexpr EntityTableInfo Info{.table = "epsg_coordoperationparamvalue",
                                          .orderColumn = "coord_op_code",
                                          .hasDeprecated = false,
                                          .isReadOnly = true,
                                          .firstUserCode = -1};
    // Operation, method and parameter together make the key, and the inherited code is that of the
    // parameter, so it repeats from one operation to the next. The value may be null, as for a
    // parameter given by a grid file, whose name then stands in param_value_file_ref.
    static constexpr DB::Column<CoordOpParmVal> Columns[] = {
        DB::Col<&CoordOpParmVal::operationCode>("coord_op_code").With(Shared::Required).Key(),
        DB::Col<&CoordOpParmVal::methodCode>("coord_op_method_code").With(Shared::Required).Key(),
        DB::Col<&CoordOpParmVal::code>("parameter_code").With(Shared::Required).Key(),
        DB::Col<&CoordOpParmVal::value>("parameter_value"),
        DB::Col<&CoordOpParmVal::fileRef>("param_value_file_ref"),
        DB::Col<&CoordOpParmVal::uomCode>("uom_code"),
    };
    // The operation comes first in the key, so the index SQLite builds for it also serves a search
    // for all values of one operation. A search by parameter alone gets no such help.
    static constexpr std::string_view Constraints =
        "constraint pk_coordinate_operationparame3 primary key (coord_op_code, parameter_code, coord_op_method_code)";
};

// One table for all kinds of CRS. The kind decides which of the references to other rows are
// filled, and it also serves as the description column.
template <> struct EntityTable<CoordRefSys> {
    static constexpr EntityTableInfo Info{.table = "epsg_coordinatereferencesystem",
                                          .keyColumn = "coord_ref_sys_code",
                                          .nameColumn = "coord_ref_sys_name",
                                          .descriptionColumn = "coord_ref_sys_kind",
                                          .firstUserCode = 40000};
    // The references may be null because no kind uses all of them. A projected CRS such as 32632
    // has base CRS 4326 and a projection; a compound one has a horizontal and a vertical CRS
    // instead. The table does not check that they suit the kind, so code that follows a reference
    // must expect it to be missing. Here show_crs stands after deprecated, unlike show_operation
    // in operations.
    static constexpr DB::Column<CoordRefSys> Columns[] = {
        DB::Col<&CoordRefSys::code>("coord_ref_sys_code").With(Shared::Required).Key(),
        DB::Col<&CoordRefSys::name>("coord_ref_sys_name").With(Shared::Required),
        DB::Col<&CoordRefSys::areaOfUseCode>("area_of_use_code"),
        DB::Computed(
            "coord_ref_sys_kind", [](const CoordRefSys &row) { return CRSKindName(row.kind); },
            [](CoordRefSys &row, std::string_view text) { row.kind = CRSKindFromName(text); })
            .With(Shared::Required),
        DB::Col<&CoordRefSys::coordSysCode>("coord_sys_code"),
        DB::Col<&CoordRefSys::datumCode>("datum_code"),
        DB::Col<&CoordRefSys::baseCRSCode>("base_crs_code"),
        DB::Col<&CoordRefSys::projectionCode>("projection_conv_code"),
        DB::Col<&CoordRefSys::horizontalCRSCode>("cmpd_horizcrs_code"),
        DB::Col<&CoordRefSys::verticalCRSCode>("cmpd_vertcrs_code"),
        DB::Col<&CoordRefSys::scopeText>("crs_scope"),
        Shared::Remarks,
        Shared::InformationSource,
        Shared::DataSource.With(Shared::Required),
        Shared::RevisionDate.With(Shared::Required),
        Shared::ChangeId,
        Shared::Deprecated.With(Shared::Required),
        DB::Col<&CoordRefSys::showCRS>("show_crs").With(Shared::Required),
    };
    static constexpr std::string_view Constraints =
        "constraint pk_coordinatereferencesystem primary key (coord_ref_sys_code)";
};

// The axes point to their system through coord_sys_code, and this row knows only how many there
// should be. Nothing in the table keeps dimension equal to the number of axis rows, so whoever
// adds or removes an axis has to update it.
template <> struct EntityTable<CoordSys> {
    static constexpr EntityTableInfo Info{.table = "epsg_coordinatesystem",
                                          .keyColumn = "coord_sys_code",
                                          .nameColumn = "coord_sys_name",
                                          .firstUserCode = 41000};
    static constexpr auto Columns = DB::ConcatColumns<CoordSys>(
        {
            DB::Col<&CoordSys::code>("coord_sys_code").With(Shared::Required).Key(),
            DB::Col<&CoordSys::name>("coord_sys_name").With(Shared::Required),
            DB::Computed(
                "coord_sys_type", [](const CoordSys &row) { return CoordSysTypeName(row.type); },
                [](CoordSys &row, std::string_view text) { row.type = CoordSysTypeFromName(text); })
                .With(Shared::Required),
            DB::Col<&CoordSys::dimension>("dimension").With(Shared::Required),
        },
        Shared::MetaData<CoordSys>);
    static constexpr std::string_view Constraints = "constraint pk_coordinatesystem primary key (coord_sys_code)";
};

// Covers single datums and ensembles alike. The members of an ensemble are rows of
// epsg_datumensemblemember that point back to it.
template <> struct EntityTable<Datum> {
    static constexpr EntityTableInfo Info{
        .table = "epsg_datum", .keyColumn = "datum_code", .nameColumn = "datum_name", .firstUserCode = 42000};
    // ConcatColumns takes three parts here, as five more columns follow the metadata; appending
    // them to the first part would change the column order. Ellipsoid and prime meridian may be
    // null: a vertical datum has none, and an ensemble takes them from its first member once
    // loaded. Saving such a loaded ensemble would write the borrowed values into its row, which is
    // why ReadStoredEntity reads the table instead.
    static constexpr auto Columns = DB::ConcatColumns<Datum>(
        {
            DB::Col<&Datum::code>("datum_code").With(Shared::Required).Key(),
            DB::Col<&Datum::name>("datum_name").With(Shared::Required),
            DB::Computed(
                "datum_type", [](const Datum &row) { return DatumTypeName(row.type); },
                [](Datum &row, std::string_view text) { row.type = DatumTypeFromName(text); })
                .With(Shared::Required),
            DB::Col<&Datum::originDescription>("origin_description"),
            DB::Col<&Datum::realizationEpoch>("realization_epoch"),
            DB::Col<&Datum::ellipsoidCode>("ellipsoid_code"),
            DB::Col<&Datum::primeMeridianCode>("prime_meridian_code"),
            DB::Col<&Datum::areaOfUseCode>("area_of_use_code"),
            DB::Col<&Datum::scopeText>("datum_scope").With(Shared::Required),
        },
        Shared::MetaData<Datum>,
        {
            DB::Col<&Datum::conventionalRSCode>("conventional_rs_code"),
            DB::Col<&Datum::publicationDate>("publication_date"),
            DB::Col<&Datum::frameReferenceEpoch>("frame_reference_epoch"),
            DB::Col<&Datum::realizationMethodCode>("realization_method_code"),
            DB::Col<&Datum::anchorEpoch>("anchor_epoch"),
        });
    static constexpr std::string_view Constraints = "constraint pk_datum primary key (datum_code)";
};

// Ties a datum to an ensemble. The inherited code is the code of the member datum, not a number of
// the row, and the order column puts the members in sequence, which decides which of them is the
// first.
template <> struct EntityTable<DatumEnsembleMember> {
    static constexpr EntityTableInfo Info{.table = "epsg_datumensemblemember",
                                          .keyColumn = "datum_code",
                                          .orderColumn = "datum_sequence",
                                          .hasDeprecated = false,
                                          .firstUserCode = 50000};
    // Both codes are marked as key because a datum may be in more than one ensemble. The key
    // column in Info, datum_code, does not by itself tell such rows apart.
    static constexpr DB::Column<DatumEnsembleMember> Columns[] = {
        DB::Col<&DatumEnsembleMember::ensembleCode>("datum_ensemble_code").With(Shared::Required).Key(),
        DB::Col<&DatumEnsembleMember::code>("datum_code").With(Shared::Required).Key(),
        DB::Col<&DatumEnsembleMember::sequence>("datum_sequence").With(Shared::Required),
    };
    static constexpr std::string_view Constraints = "";
};

// The shape is given by the semi-major axis and one of two further values, inverse flattening or
// semi-minor axis.
template <> struct EntityTable<Ellipsoid> {
    static constexpr EntityTableInfo Info{.table = "epsg_ellipsoid",
                                          .keyColumn = "ellipsoid_code",
                                          .nameColumn = "ellipsoid_name",
                                          .firstUserCode = 43000};
    // Either of the two further values may be null, and the missing one is worked out after
    // loading. With 6378137 and 298.257223563, the semi-minor axis is 6378137 * (1 - 1 /
    // 298.257223563), about 6356752.314. Both axes are in the unit of uom_code, so they cannot be
    // compared between ellipsoids without converting them.
    static constexpr auto Columns = DB::ConcatColumns<Ellipsoid>(
        {
            DB::Col<&Ellipsoid::code>("ellipsoid_code").With(Shared::Required).Key(),
            DB::Col<&Ellipsoid::name>("ellipsoid_name").With(Shared::Required),
            DB::Col<&Ellipsoid::semiMajorAxis>("semi_major_axis").With(Shared::Required),
            DB::Col<&Ellipsoid::uomCode>("uom_code").With(Shared::Required),
            DB::Col<&Ellipsoid::inverseFlattening>("inv_flattening"),
            DB::Col<&Ellipsoid::semiMinorAxis>("semi_minor_axis"),
            DB::Col<&Ellipsoid::isEllipsoid>("ellipsoid_shape").With(Shared::Required),
        },
        Shared::MetaData<Ellipsoid>);
    static constexpr std::string_view Constraints = "constraint pk_ellipsoid primary key (ellipsoid_code)";
};

// The longitude counts in the unit of uom_code, which need not be degrees. Paris is stored as
// 2.5969213 grads, which is 2.5969213 * 0.9 = 2.33722917 degrees, so reading the number without
// its unit gives a wrong meridian.
template <> struct EntityTable<PrimeMeridian> {
    static constexpr EntityTableInfo Info{.table = "epsg_primemeridian",
                                          .keyColumn = "prime_meridian_code",
                                          .nameColumn = "prime_meridian_name",
                                          .firstUserCode = 44000};
    static constexpr auto Columns = DB::ConcatColumns<PrimeMeridian>(
        {
            DB::Col<&PrimeMeridian::code>("prime_meridian_code").With(Shared::Required).Key(),
            DB::Col<&PrimeMeridian::name>("prime_meridian_name").With(Shared::Required),
            DB::Col<&PrimeMeridian::greenwichLongitude>("greenwich_longitude").With(Shared::Required),
            DB::Col<&PrimeMeridian::uomCode>("uom_code").With(Shared::Required),
        },
        Shared::MetaData<PrimeMeridian>);
    static constexpr std::string_view Constraints = "constraint pk_primemeridian primary key (prime_meridian_code)";
};

// Each unit refers to a target unit in the same table, to which its factors convert. The target
// may not be null, so a base unit needs an entry there too; in the dataset it names itself, as
// 9001 does.
template <> struct EntityTable<UOM> {
    static constexpr EntityTableInfo Info{.table = "epsg_unitofmeasure",
                                          .keyColumn = "uom_code",
                                          .nameColumn = "unit_of_meas_name",
                                          .firstUserCode = 45000};
    // A value times factor_b / factor_c gives the value in the target unit: for a degree, pi / 180
    // leads to radians. The factors may be null for units without a plain ratio, such as
    // sexagesimal notations. The type lacks the not null that the other computed columns have, so
    // the table accepts a unit without one.
    static constexpr auto Columns = DB::ConcatColumns<UOM>(
        {
            DB::Col<&UOM::code>("uom_code").With(Shared::Required).Key(),
            DB::Col<&UOM::name>("unit_of_meas_name").With(Shared::Required),
            DB::Computed(
                "unit_of_meas_type", [](const UOM &row) { return UOMTypeName(row.type); },
                [](UOM &row, std::string_view text) { row.type = UOMTypeFromName(text); }),
            DB::Col<&UOM::targetUOMCode>("target_uom_code").With(Shared::Required),
            DB::Col<&UOM::factorB>("factor_b"),
            DB::Col<&UOM::factorC>("factor_c"),
        },
        Shared::MetaData<UOM>);
    static constexpr std::string_view Constraints = "constraint pk_unitofmeasure primary key (uom_code)";
};

// Describes where, and optionally at which heights and times, an object applies. Objects do not
// point here directly: a usage joins an extent to them, so one extent can serve many.
template <> struct EntityTable<Extent> {
    static constexpr EntityTableInfo Info{
        .table = "epsg_extent", .keyColumn = "extent_code", .nameColumn = "extent_name", .firstUserCode = 47000};
    // The box runs south, west, north, east, so an area's column order cannot be copied over.
    // Declaring iso_n_code as integer gives it integer affinity: a text 008 is stored as 8, and
    // its leading zeros are gone when it is read back. The vertical limits mean little without the
    // CRS that vertical_extent_crs_code names.
    static constexpr auto Columns = DB::ConcatColumns<Extent>(
        {
            DB::Col<&Extent::code>("extent_code").With(Shared::Required).Key(),
            DB::Col<&Extent::name>("extent_name").With(Shared::Required),
            DB::Col<&Extent::description>("extent_description").With(Shared::Required),
            DB::Col<&Extent::southBoundLat>("bbox_south_bound_lat"),
            DB::Col<&Extent::westBoundLon>("bbox_west_bound_lon"),
            DB::Col<&Extent::northBoundLat>("bbox_north_bound_lat"),
            DB::Col<&Extent::eastBoundLon>("bbox_east_bound_lon"),
            DB::Col<&Extent::polygonFileRef>("area_polygon_file_ref"),
            DB::Col<&Extent::isoA2Code>("iso_a2_code"),
            DB::Col<&Extent::isoA3Code>("iso_a3_code"),
            DB::Col<&Extent::isoNCode>("iso_n_code").Type("integer"),
            DB::Col<&Extent::verticalMin>("vertical_extent_min"),
            DB::Col<&Extent::verticalMax>("vertical_extent_max"),
            DB::Col<&Extent::verticalCRSCode>("vertical_extent_crs_code"),
            DB::Col<&Extent::temporalBegin>("temporal_extent_begin"),
            DB::Col<&Extent::temporalEnd>("temporal_extent_end"),
        },
        Shared::OptionalMetaData<Extent>);
    static constexpr std::string_view Constraints = "constraint pk_area primary key (extent_code)";
};

// The text of the scope is its name, so there is no separate description. Like an extent, it
// reaches objects through usages.
template <> struct EntityTable<Scope> {
    static constexpr EntityTableInfo Info{
        .table = "epsg_scope", .keyColumn = "scope_code", .nameColumn = "scope", .firstUserCode = 48000};
    static constexpr auto Columns = DB::ConcatColumns<Scope>(
        {
            DB::Col<&Scope::code>("scope_code").With(Shared::Required).Key(),
            DB::Col<&Scope::name>("scope").With(Shared::Required),
        },
        Shared::OptionalMetaData<Scope>);
    // The constraint has the same name as those of usages and of the operation path table. SQLite
    // does not require such names to be unique across tables.
    static constexpr std::string_view Constraints = "constraint pk_coordinate_operationpath primary key (scope_code)";
};

// Joins an object to one extent and one scope. The object is given by table name and code
// together, as codes are unique only within their table; a search by object_code alone may also
// find usages of other objects.
template <> struct EntityTable<Usage> {
    static constexpr EntityTableInfo Info{.table = "epsg_usage",
                                          .keyColumn = "usage_code",
                                          .nameColumn = "object_table_name",
                                          .hasDeprecated = false,
                                          .firstUserCode = 49000};
    // Usages carry no metadata. The stored table name must equal the table field of the object's
    // Info, as usages are looked up by comparing these texts; renaming a table there would cut its
    // objects off from their stored usages.
    static constexpr DB::Column<Usage> Columns[] = {
        DB::Col<&Usage::code>("usage_code").With(Shared::Required).Key(),
        DB::Col<&Usage::objectTableName>("object_table_name").With(Shared::Required),
        DB::Col<&Usage::objectCode>("object_code").With(Shared::Required),
        DB::Col<&Usage::extentCode>("extent_code").With(Shared::Required),
        DB::Col<&Usage::scopeCode>("scope_code").With(Shared::Required),
    };
    // The key is the usage's own code, so an object may have several usages. Lookups that want one
    // have to choose.
    static constexpr std::string_view Constraints = "constraint pk_coordinate_operationpath primary key (usage_code)";
};

} // namespace Domain::EPSG
