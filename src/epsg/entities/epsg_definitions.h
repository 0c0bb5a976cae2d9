#pragma once

#include "foundation/text/date_time.h"

#include <span>
#include <string>
#include <string_view>

/// The vocabulary of the EPSG dataset: kinds of entity, the classifications that its tables store as texts, its dates
/// and the rules that tell codes apart. Texts are found without regard to case; one that isn't listed gives `Unknown`,
/// and a value outside its list gives an empty text.
namespace Domain::EPSG {

/// The seventeen kinds of entity, each a table with a class in `epsg_entities.h`.
enum class EntityType {
    Area = 0, ///< only in databases of data model 9
    CoordAxis = 1,
    CoordAxisName = 2,
    CoordOp = 3,
    CoordOpMethod = 4,
    CoordOpParm = 5,
    CoordOpParmVal = 6,
    CoordRefSys = 7,
    CoordSys = 8,
    Datum = 9,
    DatumEnsembleMember = 10,
    Ellipsoid = 11,
    Extent = 12,
    PrimeMeridian = 13,
    Scope = 14,
    UOM = 15,
    Usage = 16
};
inline constexpr int EntityTypeCount = 17;

/// "Coordinate Reference System", for people.
std::string_view EntityTypeName(EntityType type);
/// "CRS", for sections of settings files.
std::string_view EntityTypeShortName(EntityType type);

enum class CoordOpType {
    Unknown = -1,
    Conversion = 0,
    Transformation = 1,
    ConcatenatedOperation = 2,
    PointMotionOperation = 3
};
std::string_view CoordOpTypeName(CoordOpType type);
CoordOpType CoordOpTypeFromName(std::string_view name);

enum class CoordSysType {
    Unknown = -1,
    Cartesian = 0,
    ObliqueCartesian = 1,
    Projected = 2,
    Ellipsoidal = 3,
    Spherical = 4,
    GravityRelated = 5,
    Polar = 6,
    Cylindrical = 7,
    MultiLinear = 8,
    Vertical = 9,
    Ordinal = 10,
    Affine = 11
};
std::string_view CoordSysTypeName(CoordSysType type);
CoordSysType CoordSysTypeFromName(std::string_view name);
std::span<const std::string_view> CoordSysTypeNames();

enum class CRSKind {
    Unknown = -1,
    Compound = 0,
    Engineering = 1,
    Geocentric = 2,
    Geographic2D = 3,
    Geographic3D = 4,
    Image = 5,
    Projected = 6,
    Vertical = 7,
    Derived = 8
};
std::string_view CRSKindName(CRSKind kind);
CRSKind CRSKindFromName(std::string_view name);
std::span<const std::string_view> CRSKindNames();

enum class DatumType { Unknown = -1, Geodetic = 0, Vertical = 1, Engineering = 2, Ensemble = 3, DynamicGeodetic = 4 };
std::string_view DatumTypeName(DatumType type);
DatumType DatumTypeFromName(std::string_view name);
std::span<const std::string_view> DatumTypeNames();

enum class UOMType { Unknown = -1, Length = 0, Angle = 1, Scale = 2, Time = 3, Other = 4 };
std::string_view UOMTypeName(UOMType type);
UOMType UOMTypeFromName(std::string_view name);
std::span<const std::string_view> UOMTypeNames();

/// What a search for CRSs admits; any other number admits nothing.
enum class CRSSearchKind {
    Any = 0,
    Geographic = 1,
    Projected = 2,
    ProjectedOrGeographic2D = 3,
    ProjectedOrGeographic = 4,
    ProjectedGeographicOrGeocentric = 5,
    Vertical = 6,
    Engineering = 7
};

/// What a search for operations admits; any other number admits nothing.
enum class CoordOpSearchKind {
    Any = 0,
    Conversion = 1,
    Transformation = 2,
    Concatenated = 3,
    TransformationOrConcatenated = 4
};

/// "2024-03-05"; empty for no date.
std::string FormatEpsgDate(App::DateTime date);
/// From "2024-03-05", with 1 for what is missing. Raises as `EncodeEpsgDate` does.
App::DateTime ParseEpsgDate(std::string_view text);
/// Raises `std::invalid_argument` for an impossible date.
App::DateTime EncodeEpsgDate(int year, int month, int day);

/// Codes of the published dataset are below 33000 or between 60000000 and 70000000, all others are the user's own. 0 is
/// neither.
bool IsEpsgCode(int code);

bool IsWGS84Geographic2DCode(int crsCode);
bool IsWGS84Geographic3DCode(int crsCode);
bool IsWGS84GeographicCode(int crsCode);
/// By the code, or by one of the spellings of the name: "WGS84", "wgs_84 (3)".
bool IsWGS84(int crsCode, std::string_view name);

} // namespace Domain::EPSG
