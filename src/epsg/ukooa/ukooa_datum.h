#pragma once

#include <string>
#include <string_view>

/// Geodetic definitions as UKOOA headers and `.geo` files state them, on their way to EPSG entities.
namespace Domain {

namespace ShiftType {
inline constexpr int Unknown = -1; ///< nobody says how the datum lies to WGS 84
inline constexpr int PositionVector = 0;
inline constexpr int CoordinateFrame = 1;
inline constexpr int ED50ToED87 = 2; ///< a polynomial
inline constexpr int ED87ToED50 = 3; ///< a polynomial
inline constexpr int Nadcon = 4;
} // namespace ShiftType

namespace ProjectionType {
inline constexpr int UtmNorth = 1;
inline constexpr int UtmSouth = 2;
inline constexpr int TransverseMercator = 3;
inline constexpr int TransverseMercatorSouth = 4;
inline constexpr int LambertOneParallel = 5;
inline constexpr int LambertTwoParallels = 6;
inline constexpr int Mercator = 7;
inline constexpr int CassiniSoldner = 8;
inline constexpr int ObliqueMercator = 9;
inline constexpr int Stereographic = 10;
inline constexpr int NewZealandMapGrid = 11;
inline constexpr int Other = 12;
inline constexpr int AmericanPolyconic = 13;
} // namespace ProjectionType

/// One datum with its ellipsoid and a shift to WGS 84.
struct datum_struct {
    std::string name;              ///< at most 18 characters
    std::string spheroid;          ///< may say "VERTICAL" and the like, see `IsGeographicDatum`
    double axis_unit_factor = 1.0; ///< metres per unit of the semi-major axis
    double semi_major_axis = 0;
    double semi_minor_axis = 0;
    double inverse_flattening = 0; ///< 0 when not given
    double e2 = 0;
    double e = 0;
    double ep2 = 0;
    double n = 0;
    double meridian_a0 = 0;
    double meridian_a2 = 0;
    double meridian_a4 = 0;
    double meridian_a6 = 0;
    double meridian_a8 = 0;
    int shift_reference = 0; ///< 0: the shift leads to WGS 84; anything else: from WGS 84 to this datum
    int shift_type = 0;      ///< see `ShiftType`
    double dx = 0;           ///< metres
    double dy = 0;
    double dz = 0;
    double rx = 0; ///< radians
    double ry = 0;
    double rz = 0;
    double scale = 1.0; ///< a factor: 1 + ppm / 1,000,000

    /// Without outer blanks, as UTF-8.
    std::string GetName() const;
    void SetName(std::string_view text);
    /// Arc-seconds.
    void SetRotationX(double rotation);
    void SetRotationY(double rotation);
    void SetRotationZ(double rotation);
    void SetScalePpm(double ppm);
};

/// False for vertical, engineering, geocentric and compound entries, which share the record.
bool IsGeographicDatum(const datum_struct &datum);
bool IsWGS84Datum(const datum_struct &datum);
bool IsNAD83Datum(const datum_struct &datum);
/// Works out the members from `semi_minor_axis` to `meridian_a8`; false when the ellipsoid is none.
bool ComputeEllipsoidConstants(datum_struct &datum);

/// One map projection. Angles are radians, false coordinates in grid units.
struct projection_struct {
    std::string name;
    int type = ProjectionType::UtmNorth;
    double grid_unit_factor = 0; ///< metres per grid unit
    int zone = 0;
    double origin_latitude = 0;
    double origin_longitude = 0;
    double false_northing = 0;
    double false_easting = 0;
    double scale_factor = 1.0;
    double angle_1 = 0; ///< first standard parallel, or latitude of the natural origin
    double angle_2 = 0; ///< second standard parallel, or latitude of the projection centre
    double angle_3 = 0;
    double angle_4 = 0; ///< longitude of the projection centre
    double angle_5 = 0; ///< azimuth of the initial line
    double angle_6 = 0;
    int variant = 0;
    int sub_variant = 0;

    /// Without outer blanks, as UTF-8.
    std::string GetName() const;
};

/// "UTM North" for 1; empty for an unknown type.
std::string_view UkooaProjectionTypeName(int type);

} // namespace Domain
