#pragma once

namespace Survey {

struct Ellipsoid {
    double semiMajorAxis = 6378137.0; // WGS 84
    double inverseFlattening = 298.257223563;
};

struct LatLon {
    double latitude = 0; // radians, north positive
    double longitude = 0;
};

// Metres of a UTM zone to latitude and longitude, by Krüger's series: good to a millimetre within the zone. On purpose
// not the program's own projection, which is tested with what this makes.
LatLon FromUtm(double easting, double northing, int zone, bool south, const Ellipsoid &ellipsoid = {});

} // namespace Survey
