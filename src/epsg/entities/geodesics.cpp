/*
 * Converts between geographic and geocentric coordinates and solves the two geodesic problems on
 * an ellipsoid. The conversions first gather the ellipsoid's constants and the prime meridian's
 * longitude into a frame, then pass through the plane of the point's meridian. The geodesic
 * solvers map latitudes to an auxiliary sphere, iterate there until an angle settles, and correct
 * distance and longitude by series in the flattening. Results are written only after success,
 * which lets the callers at the end pass their own output references straight through.
 */
#include "epsg/entities/geodesics.h"

#include "foundation/math/math_utils.h"

#include <cmath>
#include <numbers>

namespace Domain::EPSG {

namespace {

constexpr double Pi = std::numbers::pi;
constexpr int MaxPasses = 50;
constexpr double Tolerance = 5e-13; // radians: 3 micrometres

/// The coefficients of the distance series for a geodesic whose azimuth at the equator has the cosine squared.
struct DistanceSeries {
    // The distance is b * c times the angle on the sphere, less terms in `d`. On a sphere `ep2` is
    // 0, so `root` is 2, `x` is 0, `c` is 1 and `d` vanishes.
    double c;
    double d;

    DistanceSeries(const EllipsoidConstants &ellipsoid, double cos2Alpha) {
        const double root = std::sqrt(1 + ellipsoid.ep2 * cos2Alpha) + 1;
        const double x = (root - 2) / root;
        c = (x * x / 4 + 1) / (1 - x);
        // This is the negative of Vincenty's B, which is why the signs in the sums below differ
        // from the published ones.
        d = (0.375 * x * x - 1) * x;
    }
};

/// What the longitude on the ellipsoid lacks to that on the auxiliary sphere, per flattening and sine of the azimuth.
double LongitudeLag(const EllipsoidConstants &ellipsoid, double cos2Alpha, double sigma, double sinSigma,
                    double cosSigma, double cosMiddle) {
    const double f = ellipsoid.f;
    const double c = ((4 - 3 * cos2Alpha) * f + 4) * cos2Alpha * f / 16;
    const double e = 2 * cosMiddle * cosMiddle - 1;
    // Callers still have to multiply by the sine of the azimuth at the equator and by the
    // flattening. Along the equator `cos2Alpha` is 0, so `c` is 0 and the result is simply
    // `sigma`.
    return (1 - c) * ((e * cosSigma * c + cosMiddle) * sinSigma * c + sigma);
}

} // namespace

std::optional<GeocentricFrame> GetGeocentricFrame(const Datum *datum) {
    // `ComputeConstants` comes last, when the ellipsoid is known to exist, and must succeed before
    // the constants are read below.
    if (!datum || !datum->ellipsoid || !datum->primeMeridian || !datum->primeMeridian->uom ||
        !datum->ellipsoid->ComputeConstants()) {
        return std::nullopt;
    }
    const PrimeMeridian &meridian = *datum->primeMeridian;
    // The meridian's longitude is in its own unit and has to become radians: for Paris, 2.5969213
    // grads give about 0.0407923. The frame holds copies, so it can serve many points without
    // going back to the datum.
    return GeocentricFrame{datum->ellipsoid->constants, meridian.uom->ToStandardUnit(meridian.greenwichLongitude)};
}

void GeographicToGeocentric(const GeocentricFrame &frame, double latitude, double longitude, double height, double &x,
                            double &y, double &z) {
    const double greenwichLongitude = longitude + frame.greenwichLongitude;
    const MeridianPlanePoint point = ToMeridianPlane(frame.ellipsoid, {std::sin(latitude), std::cos(latitude), height});
    x = point.axisDistance * std::cos(greenwichLongitude);
    y = point.axisDistance * std::sin(greenwichLongitude);
    z = point.z;
}

void GeocentricToGeographic(const GeocentricFrame &frame, double x, double y, double z, double &latitude,
                            double &longitude, double &height) {
    const LatitudeAndHeight point = FromMeridianPlane(frame.ellipsoid, {std::sqrt(x * x + y * y), z});
    latitude = std::atan2(point.sinLatitude, point.cosLatitude);
    // The difference isn't brought back into a half turn either way. With Paris as prime meridian,
    // 2.34 degrees east, a point at 179 degrees west of Greenwich comes out at about -181.34
    // degrees.
    longitude = std::atan2(y, x) - frame.greenwichLongitude;
    height = point.height;
}

bool GeographicToGeocentric(const Datum *datum, double latitude, double longitude, double height, double &x, double &y,
                            double &z) {
    const auto frame = GetGeocentricFrame(datum);
    if (frame) {
        GeographicToGeocentric(*frame, latitude, longitude, height, x, y, z);
    }
    return frame.has_value();
}

bool GeocentricToGeographic(const Datum *datum, double x, double y, double z, double &latitude, double &longitude,
                            double &height) {
    const auto frame = GetGeocentricFrame(datum);
    if (frame) {
        GeocentricToGeographic(*frame, x, y, z, latitude, longitude, height);
    }
    return frame.has_value();
}

// Vincenty 1975, "Direct and inverse solutions of geodesics on the ellipsoid with application of nested equations",
// with Rainsford's longitude series and Helmert's elliptical terms.

bool VincentyDirect(const EllipsoidConstants &ellipsoid, double latitude1, double longitude1, double distance,
                    double azimuth, double &latitude2, double &longitude2, double &backAzimuth) {
    const double r = 1 - ellipsoid.f;
    const double sinAzimuth = std::sin(azimuth);
    const double cosAzimuth = std::cos(azimuth);
    // U is the reduced latitude, tan U = (1 - f) tan(latitude). Its cosine and sine follow from
    // the tangent without further trigonometric calls.
    const double tanU = r * std::tan(latitude1);
    const double cosU = 1 / std::sqrt(tanU * tanU + 1);
    const double sinU = tanU * cosU;
    const double sinAlpha = cosU * sinAzimuth;
    const double cos2Alpha = 1 - sinAlpha * sinAlpha;
    // Twice the angle from where the geodesic crosses the equator to the start. Adding `sigma`
    // gives twice the angle to the middle of the line, whose cosine is `cosMiddle`.
    const double start = 2 * std::atan2(tanU, cosAzimuth);
    const auto [c, d] = DistanceSeries(ellipsoid, cos2Alpha);

    // Along the equator of an ellipsoid this is distance / b. The longitude correction below then
    // takes off f times the angle, which leaves distance / a, as it should be on a circle of
    // radius a.
    const double firstSigma = distance / (r * ellipsoid.a * c);
    double sigma = firstSigma;
    for (int pass = 0; pass < MaxPasses; ++pass) {
        const double sinSigma = std::sin(sigma);
        const double cosSigma = std::cos(sigma);
        const double cosMiddle = std::cos(start + sigma);
        const double e = 2 * cosMiddle * cosMiddle - 1;
        const double previous = sigma;
        sigma = (((4 * sinSigma * sinSigma - 3) * (2 * e - 1) * cosMiddle * d / 6 + e * cosSigma) * d / 4 - cosMiddle) *
                    sinSigma * d +
                firstSigma;
        // The negated comparison also holds for NaN, so input that isn't finite uses up the passes
        // and ends in false instead of being taken for a solution.
        if (!(std::abs(sigma - previous) <= Tolerance)) {
            continue;
        }
        const double b = cosU * cosSigma * cosAzimuth - sinU * sinSigma;
        const double sphereLongitude =
            std::atan2(sinSigma * sinAzimuth, cosU * cosSigma - sinU * sinSigma * cosAzimuth);
        const double lag = LongitudeLag(ellipsoid, cos2Alpha, sigma, sinSigma, cosSigma, cosMiddle);
        latitude2 = std::atan2(sinU * cosSigma + cosU * sinSigma * cosAzimuth, r * std::hypot(sinAlpha, b));
        // The remainder keeps the longitude within half a turn: 179 degrees and 2 more to the east
        // become -179.
        longitude2 = std::remainder(longitude1 + sphereLongitude - lag * sinAlpha * ellipsoid.f, 2 * Pi);
        // The arctangent is the direction in which the line runs on; half a turn more points back.
        // Going north without crossing the pole it is 0, so the back azimuth is pi, due south.
        backAzimuth = std::atan2(sinAlpha, b) + Pi;
        return true;
    }
    return false;
}

bool VincentyInverse(const EllipsoidConstants &ellipsoid, double latitude1, double longitude1, double latitude2,
                     double longitude2, double &distance, double &forwardAzimuth, double &backAzimuth) {
    const double r = 1 - ellipsoid.f;
    const double tanU1 = r * std::tan(latitude1);
    const double tanU2 = r * std::tan(latitude2);
    const double cosU1 = 1 / std::sqrt(tanU1 * tanU1 + 1);
    const double cosU2 = 1 / std::sqrt(tanU2 * tanU2 + 1);
    const double sinU1 = cosU1 * tanU1;
    const double sinU2 = cosU2 * tanU2;
    // Takes the shorter way round: from 170 to -170 degrees the raw difference is -340, the
    // remainder 20.
    const double difference = std::remainder(longitude2 - longitude1, 2 * Pi);

    double lambda = difference; // on the auxiliary sphere
    for (int pass = 0; pass < MaxPasses; ++pass) {
        const double sinLambda = std::sin(lambda);
        const double cosLambda = std::cos(lambda);
        const double east = cosU2 * sinLambda;
        const double north = cosU1 * sinU2 - sinU1 * cosU2 * cosLambda;
        const double sinSigma = std::hypot(east, north);
        // Coinciding points would divide zero by zero in `sinAlpha`. The sign of `cosLambda` keeps
        // out opposite points, where the sine of the angle tends to zero as well.
        if (sinSigma == 0 && cosLambda > 0) {
            distance = forwardAzimuth = 0;
            backAzimuth = Pi;
            return true;
        }
        const double cosSigma = sinU1 * sinU2 + cosU1 * cosU2 * cosLambda;
        const double sigma = std::atan2(sinSigma, cosSigma);
        const double sinAlpha = cosU1 * cosU2 * sinLambda / sinSigma;
        const double cos2Alpha = 1 - sinAlpha * sinAlpha;
        const double twiceSines = 2 * sinU1 * sinU2;
        // On the equator `cos2Alpha` is 0 and can't be a divisor. Both sines are 0 there too, and
        // the series terms that use `cosMiddle` drop out.
        const double cosMiddle = cos2Alpha > 0 ? cosSigma - twiceSines / cos2Alpha : twiceSines;
        const double previous = lambda;
        // One degree along the equator settles at `difference` / (1 - f). The factor `r` in the
        // distance cancels that divisor, leaving a * `difference`, about 111319.49 m for a =
        // 6378137. Between nearly antipodal points the angle may not settle, and the passes run
        // out.
        lambda = difference +
                 LongitudeLag(ellipsoid, cos2Alpha, sigma, sinSigma, cosSigma, cosMiddle) * sinAlpha * ellipsoid.f;
        if (!(std::abs(lambda - previous) <= Tolerance)) {
            continue;
        }
        const auto [c, d] = DistanceSeries(ellipsoid, cos2Alpha);
        const double e = 2 * cosMiddle * cosMiddle - 1;
        distance =
            ((((4 * sinSigma * sinSigma - 3) * (1 - 2 * e) * cosMiddle * d / 6 - e * cosSigma) * d / 4 + cosMiddle) *
                 sinSigma * d +
             sigma) *
            c * ellipsoid.a * r;
        forwardAzimuth = std::atan2(east, north);
        backAzimuth = std::atan2(cosU1 * sinLambda, cosU1 * sinU2 * cosLambda - sinU1 * cosU2) + Pi;
        return true;
    }
    return false;
}

bool CoordRefSys::GeodesicDirect(double latitude1, double longitude1, double distance, double azimuth,
                                 double &latitude2, double &longitude2, double &backAzimuth) const {
    // The order of the tests matters: the constants are read only after `ComputeConstants` has
    // succeeded. A CRS that isn't geographic gives false and leaves the results as they were.
    return IsGeographic() && datum && datum->ellipsoid && datum->ellipsoid->ComputeConstants() &&
           VincentyDirect(datum->ellipsoid->constants, latitude1, longitude1, distance, azimuth, latitude2, longitude2,
                          backAzimuth);
}

bool CoordRefSys::GeodesicInverse(double latitude1, double longitude1, double latitude2, double longitude2,
                                  double &distance, double &forwardAzimuth, double &backAzimuth) const {
    return IsGeographic() && datum && datum->ellipsoid && datum->ellipsoid->ComputeConstants() &&
           VincentyInverse(datum->ellipsoid->constants, latitude1, longitude1, latitude2, longitude2, distance,
                           forwardAzimuth, backAzimuth);
}

} // namespace Domain::EPSG
