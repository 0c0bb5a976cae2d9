#pragma once

#include "epsg/entities/epsg_entities.h"

#include <cmath>
#include <optional>

/// Computations on the ellipsoid. Angles are radians, lengths and heights metres.
namespace Domain::EPSG {

/// Where a point lies in the plane of its meridian.
struct MeridianPlanePoint {
    double axisDistance = 0;
    double z = 0;
};
struct LatitudeAndHeight {
    double sinLatitude = 0;
    double cosLatitude = 1;
    double height = 0;
};

/// EPSG Guidance Note 7-2, method 9602. Inline, since millions of points pass.
inline MeridianPlanePoint ToMeridianPlane(const EllipsoidConstants &ellipsoid, const LatitudeAndHeight &point) {
    const double nu = ellipsoid.a / std::sqrt(1 - ellipsoid.e2 * point.sinLatitude * point.sinLatitude);
    return {(nu + point.height) * point.cosLatitude, ((1 - ellipsoid.e2) * nu + point.height) * point.sinLatitude};
}

/// Bowring's formula.
inline LatitudeAndHeight FromMeridianPlane(const EllipsoidConstants &ellipsoid, const MeridianPlanePoint &point) {
    const auto [p, z] = point;
    // Sine and cosine of the auxiliary angle come from its tangent, z a / (p b).
    const double za = z * ellipsoid.a;
    const double pb = p * ellipsoid.b;
    const double hypotenuse = std::sqrt(za * za + pb * pb);
    const double sinTheta = za / hypotenuse;
    const double cosTheta = pb / hypotenuse;
    const double opposite = z + ellipsoid.ep2 * ellipsoid.b * sinTheta * sinTheta * sinTheta;
    const double adjacent = p - ellipsoid.e2 * ellipsoid.a * cosTheta * cosTheta * cosTheta;
    const double length = std::sqrt(opposite * opposite + adjacent * adjacent);
    const double sinLatitude = opposite / length;
    const double cosLatitude = adjacent / length;
    // Good at the poles, too, where the height can't come from the distance to the axis.
    return {sinLatitude, cosLatitude,
            p * cosLatitude + z * sinLatitude - ellipsoid.a * std::sqrt(1 - ellipsoid.e2 * sinLatitude * sinLatitude)};
}

/// All that a conversion between geographic and geocentric coordinates asks of a datum.
struct GeocentricFrame {
    EllipsoidConstants ellipsoid;
    double greenwichLongitude = 0; ///< of the prime meridian
};

/// None when the datum, its ellipsoid, its prime meridian or that one's unit is missing.
std::optional<GeocentricFrame> GetGeocentricFrame(const Datum *datum);

/// Longitudes count from the datum's prime meridian, X from Greenwich. Longitudes come back as they fall out, perhaps
/// beyond 180 degrees where the prime meridian isn't Greenwich.
void GeographicToGeocentric(const GeocentricFrame &frame, double latitude, double longitude, double height, double &x,
                            double &y, double &z);
void GeocentricToGeographic(const GeocentricFrame &frame, double x, double y, double z, double &latitude,
                            double &longitude, double &height);
/// The same for single points; false, with the results untouched, when `GetGeocentricFrame` has nothing.
bool GeographicToGeocentric(const Datum *datum, double latitude, double longitude, double height, double &x, double &y,
                            double &z);
bool GeocentricToGeographic(const Datum *datum, double x, double y, double z, double &latitude, double &longitude,
                            double &height);

/// Where one arrives from a point with a distance and an azimuth. The back azimuth leads from there to the start.
/// False, with the results untouched, when there is no solution, as for values that aren't finite.
bool VincentyDirect(const EllipsoidConstants &ellipsoid, double latitude1, double longitude1, double distance,
                    double azimuth, double &latitude2, double &longitude2, double &backAzimuth);
/// Distance and azimuths between two points: forward from -pi to pi, back from 0 to 2 pi. False, with the results
/// untouched, for nearly antipodal points, between which the method finds no shortest way.
bool VincentyInverse(const EllipsoidConstants &ellipsoid, double latitude1, double longitude1, double latitude2,
                     double longitude2, double &distance, double &forwardAzimuth, double &backAzimuth);

} // namespace Domain::EPSG
