#pragma once

#include "epsg/entities/epsg_definitions.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace DB {
class SQLiteQuery;
}

/// Conditions for list queries over the EPSG tables. Texts are bound to "?", never part of the SQL; column names come
/// from the program alone.
namespace Domain::EPSG {

/// Copied by value; the derived classes are constructors only.
class Filter {
  public:
    Filter() = default;
    explicit Filter(std::string condition, std::vector<std::string> values = {})
        : condition_(std::move(condition)), values_(std::move(values)) {}

    /// What stands after the table name: empty or " where ...".
    std::string GetWhereClause() const;
    const std::string &GetCondition() const { return condition_; }
    const std::vector<std::string> &GetValues() const { return values_; }
    /// The texts for the "?" of the clause, in order.
    void BindTo(DB::SQLiteQuery &query) const;

  protected:
    std::string condition_;
    std::vector<std::string> values_;
};

/// Every row.
struct NoFilter : Filter {};

/// Conditions that lists ask for again and again.
enum class CannedFilter {
    None = 0,
    GeographicCRS = 1,
    Geographic2DCRS = 2,
    Geographic3DCRS = 3,
    ProjectedCRS = 4,
    VerticalCRS = 5,
    EngineeringCRS = 6,
    HorizontalOfCompound = 7, ///< geographic 2D and projected
    VerticalOfCompound = 8,
    CompoundCRS = 9,
    Conversions = 10,
    Transformations = 11,
    ConcatenatedOperations = 12,
    AllTransformations = 13, ///< with concatenated operations and "Geographic3D to 2D"
    BinGridTransformations = 14,
    NotBinGrid = 15,
    SupportedMethods = 16, ///< 16 to 20 are for the method table
    SupportedProjectionMethods = 17,
    SupportedTransformationMethods = 18,
    ConversionMethods = 19,
    TransformationMethods = 20,
    CartesianCoordSys2D = 21,
    EllipsoidalCoordSys2D = 22,
    EllipsoidalCoordSys3D = 23,
    VerticalCoordSys = 24,
    GeodeticDatums = 25, ///< without ensembles and dynamic datums
    VerticalDatums = 26,
    EngineeringDatums = 27,
    LengthUnits = 28,
    AngleUnits = 29,
    NotDeprecated = 30,
    AffineCoordSys2D = 31 ///< of bin grids
};
struct SimpleFilter : Filter {
    explicit SimpleFilter(CannedFilter filter);
    /// "in (9801,9802)"
    static std::string BuildInList(std::span<const int> codes);
};

struct FilterCRS : Filter {
    explicit FilterCRS(CRSSearchKind kind);
};
struct FilterCoordOp : Filter {
    explicit FilterCoordOp(CoordOpSearchKind kind);
};

/// Areas are for databases of data model 9, extents for later ones.
struct FilterCRSByArea : Filter {
    explicit FilterCRSByArea(int areaCode);
};
struct FilterCRSByExtent : Filter {
    explicit FilterCRSByExtent(int extentCode);
};
struct FilterCoordOpByArea : Filter {
    explicit FilterCoordOpByArea(int areaCode);
};
struct FilterCoordOpByExtent : Filter {
    explicit FilterCoordOpByExtent(int extentCode);
};

struct FilterCoordOpBySourceOrTargetCRS : Filter {
    explicit FilterCoordOpBySourceOrTargetCRS(int crsCode);
};
/// In either direction.
struct FilterCoordOpBySourceAndTargetCRS : Filter {
    FilterCoordOpBySourceAndTargetCRS(int crsCode, int otherCRSCode);
};

struct FilterByExactCRSName : Filter {
    explicit FilterByExactCRSName(std::string_view name);
};
struct FilterByExactCoordOpName : Filter {
    explicit FilterByExactCoordOpName(std::string_view name);
};

/// The text of a search box; "%" and "_" are wildcards.
struct FilterByPartialCRSNameOrCode : Filter {
    explicit FilterByPartialCRSNameOrCode(std::string_view text);
};
struct FilterByPartialCoordOpNameOrCode : Filter {
    explicit FilterByPartialCoordOpNameOrCode(std::string_view text);
};
struct FilterByPartialAreaNameOrCode : Filter {
    explicit FilterByPartialAreaNameOrCode(std::string_view text);
};
struct FilterByPartialExtentNameOrCode : Filter {
    explicit FilterByPartialExtentNameOrCode(std::string_view text);
};

struct FilterFieldByCode : Filter {
    FilterFieldByCode(std::string_view column, int code);
};
struct FilterFieldByString : Filter {
    FilterFieldByString(std::string_view column, std::string_view value);
};

/// All conditions together; empty ones don't count.
struct CombinedFilter : Filter {
    CombinedFilter(const Filter &a, const Filter &b);
    CombinedFilter(const Filter &a, const Filter &b, const Filter &c);
    CombinedFilter(const Filter &a, const Filter &b, const Filter &c, const Filter &d);
};

} // namespace Domain::EPSG
