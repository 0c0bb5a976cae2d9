/*
 * Checks geodesic and geocentric calculations and the built-in ED87 polynomial against figures
 * from elsewhere: published worked examples and PROJ's geodesic routines. The functions under test
 * take and return angles in radians and lengths in metres. They report failure by returning false,
 * and outputs preset to 7 show that a refused call leaves them alone. Most cases also go there and
 * back, so that the direct and the inverse calculation check each other.
 */
#include "epsg/entities/geodesics.h"
#include "epsg/transformations/ed87_polynomial.h"
#include "foundation/app_constants.h"
#include "tests/epsg/sample_projected_crs.h"

#include <cmath>
#include <limits>
#include <random>

#include <geodesic.h>
#include <gtest/gtest.h>

using namespace Domain::EPSG;
using Samples::DMS;

namespace {

constexpr double Degrees = App::DegToRad;
constexpr double Seconds = Degrees / 3600;

// Uses EXPECT_TRUE because the ASSERT macros return without a value, which does not compile in a
// function that has to return one.
EllipsoidConstants ConstantsOf(const EllipsoidRow &row) {
    Ellipsoid ellipsoid;
    ellipsoid.GetRow() = row;
    ellipsoid.uom = &Samples::Metre;
    EXPECT_TRUE(ellipsoid.ComputeConstants());
    return ellipsoid.constants;
}

} // namespace

// From Flinders Peak to Buninyong: the example of the Geocentric Datum of Australia's technical manual.
TEST(Geodesics, AgreeWithThePublishedExample) {
    const EllipsoidConstants grs80 = ConstantsOf(Samples::GRS80);
    const double latitude1 = -DMS(37, 57, 3.7203) * Degrees;
    const double longitude1 = DMS(144, 25, 29.5244) * Degrees;
    const double latitude2 = -DMS(37, 39, 10.1561) * Degrees;
    const double longitude2 = DMS(143, 55, 35.3839) * Degrees;
    double distance = 0;
    double azimuth = 0;
    double back = 0;
    ASSERT_TRUE(VincentyInverse(grs80, latitude1, longitude1, latitude2, longitude2, distance, azimuth, back));
    EXPECT_NEAR(distance, 54972.271, 0.001);
    // The published bearing runs from 0 to 360 degrees, the computed azimuth is signed: 306 52
    // 5.37 less 360 degrees is -53 7 54.63.
    EXPECT_NEAR(azimuth, (DMS(306, 52, 5.37) - 360) * Degrees, 0.01 * Seconds);
    // The back azimuth points from the second point to the first, not onwards along the line.
    EXPECT_NEAR(back, DMS(127, 10, 25.07) * Degrees, 0.01 * Seconds);

    double latitude = 0;
    double longitude = 0;
    // Feeds the computed distance and azimuth back in and must arrive at the second point; 1e-12
    // radians are about 6 micrometres on the ground.
    ASSERT_TRUE(VincentyDirect(grs80, latitude1, longitude1, distance, azimuth, latitude, longitude, back));
    EXPECT_NEAR(latitude, latitude2, 1e-12);
    EXPECT_NEAR(longitude, longitude2, 1e-12);
    EXPECT_NEAR(back, DMS(127, 10, 25.07) * Degrees, 0.01 * Seconds);
}

TEST(Geodesics, AgreeWithProjOverTheGlobe) {
    const EllipsoidConstants wgs84 = ConstantsOf(Samples::WGS84);
    geod_geodesic witness;
    geod_init(&witness, wgs84.a, wgs84.f);
    // The fixed seed gives the same sequence in each run, so a failure can be repeated.
    std::mt19937 random(5);
    // Close to a pole a tiny step on the ground is a large change of longitude and azimuth, which
    // fixed angular tolerances could not allow for.
    std::uniform_real_distribution<double> latitudes(-89, 89);
    std::uniform_real_distribution<double> longitudes(-180, 180);
    for (int i = 0; i < 300; ++i) {
        const double latitude1 = latitudes(random);
        const double longitude1 = longitudes(random);
        const double latitude2 = latitudes(random);
        const double longitude2 = longitudes(random);
        double length = 0;
        double azimuth1 = 0;
        double azimuth2 = 0;
        geod_inverse(&witness, latitude1, longitude1, latitude2, longitude2, &length, &azimuth1, &azimuth2);
        // Half a meridian is about 2.0004e7 metres. Near that length Vincenty's iteration may not
        // converge, so such pairs are left out here and one is tried in the next test.
        if (length > 1.99e7) { // nearly antipodal
            continue;
        }
        double distance = 0;
        double azimuth = 0;
        double back = 0;
        ASSERT_TRUE(VincentyInverse(wgs84, latitude1 * Degrees, longitude1 * Degrees, latitude2 * Degrees,
                                    longitude2 * Degrees, distance, azimuth, back));
        EXPECT_NEAR(distance, length, 0.001);
        // The remainder folds the difference into -pi to pi, so that azimuths just either side of
        // 180 degrees count as close.
        EXPECT_NEAR(std::remainder(azimuth - azimuth1 * Degrees, 2 * App::Pi), 0, 1e-8);
        // PROJ gives the onward direction at the second point, whereas the back azimuth looks
        // towards the first, hence the extra half turn.
        EXPECT_NEAR(std::remainder(back - azimuth2 * Degrees - App::Pi, 2 * App::Pi), 0, 1e-8);
        double latitude = 0;
        double longitude = 0;
        ASSERT_TRUE(VincentyDirect(wgs84, latitude1 * Degrees, longitude1 * Degrees, distance, azimuth, latitude,
                                   longitude, back));
        EXPECT_NEAR(latitude, latitude2 * Degrees, 1e-9);
        // Longitude may be off by ten times more than latitude, as circles of latitude shrink: at
        // 89 degrees 1e-8 radians are about a millimetre.
        EXPECT_NEAR(longitude, longitude2 * Degrees, 1e-8);
    }
}

TEST(Geodesics, PointsWithoutAWayAndWithoutDistance) {
    const EllipsoidConstants wgs84 = ConstantsOf(Samples::WGS84);
    double distance = 7;
    double azimuth = 7;
    double back = 7;
    // The points lie on the equator, 0.001 radians short of opposite each other, where the
    // iteration finds no answer. NaN has to be refused as well.
    EXPECT_FALSE(VincentyInverse(wgs84, 0, 0, 0, App::Pi - 0.001, distance, azimuth, back));
    EXPECT_FALSE(VincentyInverse(wgs84, std::nan(""), 0, 0, 1, distance, azimuth, back));
    EXPECT_FALSE(VincentyDirect(wgs84, 0, 0, std::nan(""), 1, distance, azimuth, back));
    EXPECT_EQ(distance, 7);
    // Identical points are a success with distance 0, not a failure.
    EXPECT_TRUE(VincentyInverse(wgs84, 0.5, 1, 0.5, 1, distance, azimuth, back));
    EXPECT_EQ(distance, 0);

    const Samples::ProjectedCRS crs(Samples::WGS84, 9807, {});
    distance = 7;
    // The projected CRS refuses and leaves the distance as it was, while its geographic base CRS
    // accepts the same points.
    EXPECT_FALSE(crs.crs.GeodesicInverse(0, 0, 0.1, 0.1, distance, azimuth, back));
    EXPECT_EQ(distance, 7);
    EXPECT_TRUE(crs.base.GeodesicInverse(0, 0, 0.1, 0.1, distance, azimuth, back));
}

// EPSG Guidance Note 7-2, method 9602.
TEST(GeocentricConversion, AgreesWithThePublishedExample) {
    const Samples::ProjectedCRS crs(Samples::WGS84, 9807, {});
    double x = 0;
    double y = 0;
    double z = 0;
    ASSERT_TRUE(
        GeographicToGeocentric(&crs.datum, DMS(53, 48, 33.820) * Degrees, DMS(2, 7, 46.380) * Degrees, 73, x, y, z));
    EXPECT_NEAR(x, 3771793.968, 0.001);
    EXPECT_NEAR(y, 140253.342, 0.001);
    EXPECT_NEAR(z, 5124304.349, 0.001);
}

TEST(GeocentricConversion, ComesBackFromEverywhere) {
    Samples::ProjectedCRS crs(Samples::WGS84, 9807, {});
    // A prime meridian away from Greenwich makes both directions deal with the offset; if one of
    // them left it out, the longitudes would not come back.
    crs.greenwich.greenwichLongitude = 2.5;
    for (const double latitude : {-90.0, -89.9999, -45.0, 0.0, 30.0, 89.9999999, 90.0}) {
        for (const double longitude : {-180.0, -90.0, 0.0, 45.0}) {
            for (const double height : {-5000.0, 0.0, 9000.0}) {
                double x = 0;
                double y = 0;
                double z = 0;
                double backLatitude = 0;
                double backLongitude = 0;
                double backHeight = 0;
                ASSERT_TRUE(
                    GeographicToGeocentric(&crs.datum, latitude * Degrees, longitude * Degrees, height, x, y, z));
                ASSERT_TRUE(GeocentricToGeographic(&crs.datum, x, y, z, backLatitude, backLongitude, backHeight));
                EXPECT_NEAR(backLatitude, latitude * Degrees, 1e-11);
                EXPECT_NEAR(backHeight, height, 1e-4) << latitude;
                // At a pole all longitudes meet in one point, so none can be recovered. At
                // 89.9999999 degrees the point is still about a centimetre from the axis, and its
                // longitude must come back.
                if (std::abs(latitude) < 90) {
                    EXPECT_NEAR(std::remainder(backLongitude - longitude * Degrees, 2 * App::Pi), 0, 1e-8);
                }
            }
        }
    }
    // Without a unit the meridian's longitude has no size, so the conversion has to refuse.
    crs.greenwich.uom = nullptr;
    double untouched = 7;
    EXPECT_FALSE(GeocentricToGeographic(&crs.datum, 1, 1, 1, untouched, untouched, untouched));
    EXPECT_EQ(untouched, 7);
}

// EPSG Guidance Note 7-2, method 9651, from ED50 to ED87.
TEST(FixedPolynomial, AgreesWithThePublishedExample) {
    CoordOpMethod method = Samples::Method(9651, "", {});
    CoordOp operation;
    operation.method = &method;
    AppendFixedPolynomialCoefficients(operation.parmValues, false);
    const auto coefficients = operation.GetPolynomialCoefficients();
    // Offsets in degrees from the polynomial's origin: 52.508333333 - 55 = -2.491666667.
    const double u = 52.508333333 - 55;
    const double v = 2;
    double latitudeShift = 0;
    double longitudeShift = 0;
    std::size_t i = 0;
    // The coefficients are stored by rising degree and, within a degree, by rising power of v: 1,
    // u, v, u squared, uv, v squared and so on, 1 + 2 + 3 + 4 + 5 = 15 terms. Another loop order
    // would pair them with the wrong terms.
    for (int degree = 0; degree <= 4; ++degree) {
        for (int power = 0; power <= degree; ++power, ++i) {
            const double term = std::pow(u, degree - power) * std::pow(v, power);
            latitudeShift += coefficients.a[i] * term;
            longitudeShift += coefficients.b[i] * term;
        }
    }
    // The shifts are in radians; -3.12958e-6 is about -0.6455 arc-seconds.
    EXPECT_NEAR(latitudeShift, -3.12958e-6, 1e-11);
    EXPECT_NEAR(longitudeShift, 9.80126e-6, 1e-11);

    // Appends after the 30 values already present instead of replacing them, so the reversed set
    // starts at index 30, with the same codes and the opposite sign.
    AppendFixedPolynomialCoefficients(operation.parmValues, true);
    ASSERT_EQ(operation.parmValues.size(), 60U);
    EXPECT_EQ(operation.parmValues[30].value, -operation.parmValues[0].value);
    EXPECT_EQ(operation.parmValues[30].code, operation.parmValues[0].code);
}
