#pragma once

#include "epsg/epsg_entities.h"

#include <optional>
#include <vector>

/// Computations on the ellipsoid. Angles are radians, lengths and heights metres.
namespace Domain::EPSG {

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
