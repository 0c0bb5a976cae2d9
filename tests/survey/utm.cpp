/*
 * Turns UTM coordinates into latitude and longitude in three steps: scale to a unit sphere, take
 * out the ellipsoid's distortion by a series, then convert on the sphere and correct the latitude
 * by a second series.
 */
#include "tests/survey/utm.h"

#include <cmath>
#include <numbers>

namespace Survey {

LatLon FromUtm(double easting, double northing, int zone, bool south, const Ellipsoid &ellipsoid) {
    const double n = 1 / (2 * ellipsoid.inverseFlattening - 1); // the third flattening
    const double n2 = n * n, n3 = n2 * n;
    const double radius = 0.9996 * ellipsoid.semiMajorAxis / (1 + n) * (1 + n2 / 4 + n2 * n2 / 64);
    const double toSphere[] = {n / 2 - 2 * n2 / 3 + 37 * n3 / 96, n2 / 48 + n3 / 15, 17 * n3 / 480};
    const double toEllipsoid[] = {2 * n - 2 * n2 / 3 - 2 * n3, 7 * n2 / 3 - 8 * n3 / 5, 56 * n3 / 15};

    const double xi = (northing - (south ? 10000000 : 0)) / radius;
    const double eta = (easting - 500000) / radius;
    double sphereXi = xi, sphereEta = eta;
    for (int i = 0; i < 3; ++i) {
        const double k = 2 * (i + 1);
        // The terms use the uncorrected `xi` and `eta`; feeding the partly corrected values back
        // would give another series.
        sphereXi -= toSphere[i] * std::sin(k * xi) * std::cosh(k * eta);
        sphereEta -= toSphere[i] * std::cos(k * xi) * std::sinh(k * eta);
    }
    const double conformal = std::asin(std::sin(sphereXi) / std::cosh(sphereEta));
    // The central meridian of zone 31 is 31 * 6 - 183 = 3 degrees, that of zone 18 is -75.
    LatLon result{conformal,
                  (zone * 6 - 183) * std::numbers::pi / 180 + std::atan2(std::sinh(sphereEta), std::cos(sphereXi))};
    for (int i = 0; i < 3; ++i) {
        result.latitude += toEllipsoid[i] * std::sin(2 * (i + 1) * conformal);
    }
    return result;
}

} // namespace Survey
