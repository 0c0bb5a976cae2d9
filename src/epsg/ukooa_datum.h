#pragma once

#include <string>
#include <string_view>

/// Geodetic definitions as UKOOA headers and `.geo` files state them, on their way to EPSG entities.
namespace Domain {

/// One datum with its ellipsoid and a shift to WGS 84.
struct datum_struct {
    std::string name;              ///< at most 18 characters
    std::string spheroid;          ///< at most 19 characters; may say "VERTICAL" and the like, see `IsGeographicDatum`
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
    int shift_reference = 0; ///< the datum that the shift leads to; 0 is WGS 84
    int shift_type = 0;      ///< 0 seven parameters, 4 NADCON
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
    std::string name;            ///< at most 59 characters
    int type = 1;                ///< 1 and 2 are UTM north and south; `UkooaProjectionTypeName` names all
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

/// A text and a number that `.geo` files carry besides.
struct label_struct {
    std::string label; ///< at most 24 characters
    int number = 0;
};

} // namespace Domain
