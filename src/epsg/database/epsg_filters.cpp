/*
 * Builds the SQL conditions that follow a table name in list queries. The constructors turn a
 * kind, a code or a text into a condition through the helpers below, and the base class keeps it
 * with the texts for its placeholders. Codes are written into the SQL as numbers, texts wait in
 * the value list. A caller appends `GetWhereClause` to its statement and then calls `BindTo`, so
 * the order of the values must match that of the placeholders. An empty condition means no
 * restriction throughout.
 */
#include "epsg/database/epsg_filters.h"

#include "epsg/entities/epsg_codes.h"
#include "foundation/sqlite/sqlite.h"

namespace Domain::EPSG {

namespace {

// The condition comes without "where" and without outer parentheses, although some contain a
// top-level "or"; `Combine` adds the parentheses. Columns are compared in lower case, so a new
// literal must be lower case too or it matches nothing.
std::string CannedCondition(CannedFilter filter) {
    const auto methodIn = [](std::span<const int> codes) {
        return "coord_op_method_code " + SimpleFilter::BuildInList(codes);
    };
    switch (filter) {
    case CannedFilter::None:
        return {};
    case CannedFilter::GeographicCRS:
        return "lower(coord_ref_sys_kind) in ('geographic 2d', 'geographic 3d')";
    case CannedFilter::Geographic2DCRS:
        return "lower(coord_ref_sys_kind) = 'geographic 2d'";
    case CannedFilter::Geographic3DCRS:
        return "lower(coord_ref_sys_kind) = 'geographic 3d'";
    case CannedFilter::ProjectedCRS:
        return "lower(coord_ref_sys_kind) = 'projected'";
    case CannedFilter::VerticalCRS:
    // Both names select the same rows; they differ only in what the caller wants the list for.
    case CannedFilter::VerticalOfCompound:
        return "lower(coord_ref_sys_kind) = 'vertical'";
    case CannedFilter::EngineeringCRS:
        return "lower(coord_ref_sys_kind) = 'engineering'";
    case CannedFilter::HorizontalOfCompound:
        return "lower(coord_ref_sys_kind) in ('geographic 2d', 'projected')";
    case CannedFilter::CompoundCRS:
        return "lower(coord_ref_sys_kind) = 'compound'";
    case CannedFilter::Conversions:
        return "lower(coord_op_type) = 'conversion'";
    case CannedFilter::Transformations:
        return "lower(coord_op_type) = 'transformation'";
    case CannedFilter::ConcatenatedOperations:
        return "lower(coord_op_type) = 'concatenated operation'";
    // The "or" admits the 3D to 2D method whatever type its operation has, so such a conversion is
    // listed as well.
    case CannedFilter::AllTransformations:
        return "lower(coord_op_type) in ('transformation', 'concatenated operation') or coord_op_method_code = " +
               std::to_string(MethodCode::Geographic3DTo2D);
    case CannedFilter::BinGridTransformations:
        return "lower(coord_op_type) = 'transformation' and coord_op_method_code in (1049, 9666)";
    case CannedFilter::NotBinGrid:
        // In SQL, null "not in" a list gives null, which a where clause treats as false. Without
        // the second half, operations that have no method code would drop out of the list.
        return "coord_op_method_code not in (1049, 9666) or coord_op_method_code is null";
    case CannedFilter::SupportedMethods:
        return methodIn(SupportedMethodCodes());
    case CannedFilter::SupportedProjectionMethods:
        return methodIn(SupportedProjectionMethodCodes());
    case CannedFilter::SupportedTransformationMethods:
        return methodIn(SupportedTransformationMethodCodes());
    case CannedFilter::ConversionMethods:
        return methodIn(ConversionMethodCodes());
    case CannedFilter::TransformationMethods:
        return methodIn(TransformationMethodCodes());
    case CannedFilter::CartesianCoordSys2D:
        return "lower(coord_sys_type) = 'cartesian' and dimension = 2";
    case CannedFilter::AffineCoordSys2D:
        return "lower(coord_sys_type) = 'affine' and dimension = 2";
    case CannedFilter::EllipsoidalCoordSys2D:
        return "lower(coord_sys_type) = 'ellipsoidal' and dimension = 2";
    case CannedFilter::EllipsoidalCoordSys3D:
        return "lower(coord_sys_type) = 'ellipsoidal' and dimension = 3";
    case CannedFilter::VerticalCoordSys:
        return "lower(coord_sys_type) = 'vertical' and dimension = 1";
    case CannedFilter::GeodeticDatums:
        return "lower(datum_type) = 'geodetic'";
    case CannedFilter::VerticalDatums:
        return "lower(datum_type) = 'vertical'";
    case CannedFilter::EngineeringDatums:
        return "lower(datum_type) = 'engineering'";
    case CannedFilter::LengthUnits:
        return "lower(unit_of_meas_type) = 'length'";
    case CannedFilter::AngleUnits:
        return "lower(unit_of_meas_type) = 'angle'";
    case CannedFilter::NotDeprecated:
        return "deprecated = 0";
    }
    // Reached only by a value outside the enumeration, which then acts like None. The switch has
    // no default, so a compiler can warn about an enumerator that was forgotten.
    return {};
}

// Wider kinds are put together from narrower ones by recursion. ProjectedOrGeographic becomes
// "lower(coord_ref_sys_kind) = 'projected' or lower(coord_ref_sys_kind) in ('geographic 2d',
// 'geographic 3d')", and the geocentric variant appends one more "or" to that.
std::string CRSCondition(CRSSearchKind kind) {
    switch (kind) {
    case CRSSearchKind::Any:
        return {};
    case CRSSearchKind::Geographic:
        return CannedCondition(CannedFilter::GeographicCRS);
    case CRSSearchKind::Projected:
        return CannedCondition(CannedFilter::ProjectedCRS);
    case CRSSearchKind::ProjectedOrGeographic2D:
        return CannedCondition(CannedFilter::HorizontalOfCompound);
    case CRSSearchKind::ProjectedOrGeographic:
        return CRSCondition(CRSSearchKind::Projected) + " or " + CRSCondition(CRSSearchKind::Geographic);
    case CRSSearchKind::ProjectedGeographicOrGeocentric:
        return CRSCondition(CRSSearchKind::ProjectedOrGeographic) + " or lower(coord_ref_sys_kind) = 'geocentric'";
    case CRSSearchKind::Vertical:
        return CannedCondition(CannedFilter::VerticalCRS);
    case CRSSearchKind::Engineering:
        return CannedCondition(CannedFilter::EngineeringCRS);
    }
    return {};
}

std::string CoordOpCondition(CoordOpSearchKind kind) {
    switch (kind) {
    case CoordOpSearchKind::Conversion:
        return CannedCondition(CannedFilter::Conversions);
    case CoordOpSearchKind::Transformation:
        return CannedCondition(CannedFilter::Transformations);
    case CoordOpSearchKind::Concatenated:
        return CannedCondition(CannedFilter::ConcatenatedOperations);
    case CoordOpSearchKind::TransformationOrConcatenated:
        return CannedCondition(CannedFilter::AllTransformations);
    // A kind that isn't listed above gives no condition, so the list shows every operation.
    default:
        return {};
    }
}

std::string Equals(std::string_view column, int code) { return std::string(column) + " = " + std::to_string(code); }

/// A subselect, so that an object with two usages for the extent is listed once.
std::string InExtent(std::string_view keyColumn, std::string_view table, int extentCode) {
    // Usages of several tables share epsg_usage, so the table name is part of the test. Without it
    // a CRS would also match through the usage of an operation or datum with the same code.
    return std::string(keyColumn) + " in (select object_code from epsg_usage where " +
           Equals("extent_code", extentCode) + " and object_table_name = '" + std::string(table) + "')";
}

// The pattern is bound twice because the condition has two placeholders. The text "326" becomes
// "%326%" and finds the codes 4326 and 32633 as well as names that contain it. An empty text gives
// "%%", which matches any value but null.
Filter NameOrCodeLike(const std::string &nameColumn, const std::string &codeColumn, std::string_view text) {
    const std::string pattern = "%" + std::string(text) + "%";
    return Filter(nameColumn + " like ? or " + codeColumn + " like ?", {pattern, pattern});
}

// An empty side returns the other filter unchanged, with its values and without extra parentheses,
// so chained calls can pass over empty filters.
Filter Combine(const Filter &a, const Filter &b) {
    if (a.GetCondition().empty()) {
        return b;
    }
    if (b.GetCondition().empty()) {
        return a;
    }
    // The values of `a` come first, as its condition does in the text below; the other order would
    // bind texts to the wrong placeholders.
    std::vector<std::string> values = a.GetValues();
    values.insert(values.end(), b.GetValues().begin(), b.GetValues().end());
    // In SQL "and" binds tighter than "or". Without parentheses, "source_crs_code = 1 or
    // target_crs_code = 1" joined with "deprecated = 0" would let deprecated rows with source 1
    // through.
    return Filter("(" + a.GetCondition() + ") and (" + b.GetCondition() + ")", std::move(values));
}

} // namespace

// The leading space lets the clause be appended directly to a table name.
std::string Filter::GetWhereClause() const { return condition_.empty() ? std::string() : " where " + condition_; }

// Each `Bind` fills the next placeholder, so a statement with placeholders ahead of this clause
// must have those bound first.
void Filter::BindTo(DB::SQLiteQuery &query) const {
    for (const std::string &value : values_) {
        query.Bind(value);
    }
}

SimpleFilter::SimpleFilter(CannedFilter filter) : Filter(CannedCondition(filter)) {}

// The last character tells whether a comma is due: after "in (" comes 9801 without one, then the
// text ends in "1" and 9802 gets one. No codes give "in ()", which SQLite accepts and which
// matches no row.
std::string SimpleFilter::BuildInList(std::span<const int> codes) {
    std::string list = "in (";
    for (const int code : codes) {
        list += (list.back() == '(' ? "" : ",") + std::to_string(code);
    }
    return list + ")";
}

FilterCRS::FilterCRS(CRSSearchKind kind) : Filter(CRSCondition(kind)) {}
FilterCoordOp::FilterCoordOp(CoordOpSearchKind kind) : Filter(CoordOpCondition(kind)) {}

// The area stands in the object's own row, so one comparison is enough; the extent filters below
// have to go through epsg_usage.
FilterCRSByArea::FilterCRSByArea(int areaCode) : Filter(Equals("area_of_use_code", areaCode)) {}
FilterCoordOpByArea::FilterCoordOpByArea(int areaCode) : Filter(Equals("area_of_use_code", areaCode)) {}

// The table name must be spelled as it is stored in epsg_usage, which is how `MakeUsages` in the
// migration writes it.
FilterCRSByExtent::FilterCRSByExtent(int extentCode)
    : Filter(InExtent("coord_ref_sys_code", "epsg_coordinatereferencesystem", extentCode)) {}
FilterCoordOpByExtent::FilterCoordOpByExtent(int extentCode)
    : Filter(InExtent("coord_op_code", "epsg_coordoperation", extentCode)) {}

FilterCoordOpBySourceOrTargetCRS::FilterCoordOpBySourceOrTargetCRS(int crsCode)
    : Filter(Equals("source_crs_code", crsCode) + " or " + Equals("target_crs_code", crsCode)) {}

// For 4326 and 4258 this finds operations from 4326 to 4258 and from 4258 to 4326. If both codes
// are equal, the halves are the same and only operations from that CRS to itself match.
FilterCoordOpBySourceAndTargetCRS::FilterCoordOpBySourceAndTargetCRS(int crsCode, int otherCRSCode)
    : Filter("(" + Equals("source_crs_code", crsCode) + " and " + Equals("target_crs_code", otherCRSCode) + ") or (" +
             Equals("source_crs_code", otherCRSCode) + " and " + Equals("target_crs_code", crsCode) + ")") {}

// With "=" the characters "%" and "_" have no special meaning, unlike in the partial filters.
FilterByExactCRSName::FilterByExactCRSName(std::string_view name)
    : Filter("coord_ref_sys_name = ?", {std::string(name)}) {}
FilterByExactCoordOpName::FilterByExactCoordOpName(std::string_view name)
    : Filter("coord_op_name = ?", {std::string(name)}) {}

FilterByPartialCRSNameOrCode::FilterByPartialCRSNameOrCode(std::string_view text)
    : Filter(NameOrCodeLike("coord_ref_sys_name", "coord_ref_sys_code", text)) {}
FilterByPartialCoordOpNameOrCode::FilterByPartialCoordOpNameOrCode(std::string_view text)
    : Filter(NameOrCodeLike("coord_op_name", "coord_op_code", text)) {}
FilterByPartialAreaNameOrCode::FilterByPartialAreaNameOrCode(std::string_view text)
    : Filter(NameOrCodeLike("area_name", "area_code", text)) {}
FilterByPartialExtentNameOrCode::FilterByPartialExtentNameOrCode(std::string_view text)
    : Filter(NameOrCodeLike("extent_name", "extent_code", text)) {}

FilterFieldByCode::FilterFieldByCode(std::string_view column, int code) : Filter(Equals(column, code)) {}
FilterFieldByString::FilterFieldByString(std::string_view column, std::string_view value)
    : Filter(std::string(column) + " = ?", {std::string(value)}) {}

// `Combine` returns a plain Filter that holds its own strings, so the arguments needn't outlive
// the constructor.
CombinedFilter::CombinedFilter(const Filter &a, const Filter &b) : Filter(Combine(a, b)) {}
// Folding from the left keeps the values in the order a, b, c and gives "((a) and (b)) and (c)".
// With an empty `b` it is just "(a) and (c)".
CombinedFilter::CombinedFilter(const Filter &a, const Filter &b, const Filter &c) : Filter(Combine(Combine(a, b), c)) {}
CombinedFilter::CombinedFilter(const Filter &a, const Filter &b, const Filter &c, const Filter &d)
    : Filter(Combine(Combine(Combine(a, b), c), d)) {}

} // namespace Domain::EPSG
