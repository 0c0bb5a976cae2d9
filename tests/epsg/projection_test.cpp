/*
 * Tests the projections that CreateProjection makes from sample CRSs, first against published
 * coordinates and then against what geometry demands of them. A test builds a ProjectedCRS from an
 * ellipsoid, a method code and pairs of parameter code and value, and passes its crs member on,
 * from which the projection reaches conversion, base CRS, datum and ellipsoid. Sample parameters
 * are in degrees, while the projection's methods take and give radians, so most calls multiply by
 * Degrees. Later tests need no published figures: they go there and back, take differences between
 * neighbouring points, or use places where the scale is known beforehand.
 */
#include "epsg/projections/projection.h"
#include "foundation/app_constants.h"
#include "tests/epsg/sample_projected_crs.h"

#include <cmath>
#include <limits>
#include <memory>

#include <gtest/gtest.h>

using namespace Domain::EPSG;
using Samples::DMS;
using Samples::ProjectedCRS;

namespace {

// Multiplying by it turns degrees into radians; dividing a result by it gives degrees again.
constexpr double Degrees = App::DegToRad;

// One published point with the CRS it belongs to. The rows of the table and the structured binding
// of the loop both go by position, so a change in the order of the fields has to be made in all
// three places.
struct Example {
    const char *name;
    ProjectedCRS crs;
    double latitude; // degrees
    double longitude;
    // Eastings and northings are as published, so in survey feet for Texas and in Clarke's links
    // for Trinidad.
    double easting; // the grid's unit
    double northing;
};

// Makes the projection and reports the error text if there is none. EXPECT_TRUE doesn't end the
// test, so null can come back, and a caller that wants to stop there has to assert the result
// itself.
std::unique_ptr<Projection> Create(const ProjectedCRS &crs) {
    std::string errorText;
    std::unique_ptr<Projection> projection = CreateProjection(&crs.crs, errorText);
    EXPECT_TRUE(projection) << errorText;
    return projection;
}

// The parameters of a UTM zone.
std::vector<std::pair<int, double>> Utm(double longitude, double falseNorthing = 0) {
    // Latitude of origin, central meridian, scale factor, false easting and false northing. With
    // Utm(3), a point on the meridian of 3 degrees gets the easting 500000 and a line along it the
    // scale 0.9996.
    return {{8801, 0}, {8802, longitude}, {8805, 0.9996}, {8806, 500000}, {8807, falseNorthing}};
}

} // namespace

// EPSG Guidance Note 7-2.
TEST(Projection, AgreesWithPublishedExamples) {
    // Angles in degrees, minutes and seconds go through DMS. For west and south the minus stands
    // before the call, so that it applies to minutes and seconds too: -DMS(76, 56, 37.26) is
    // -76.943683.
    const Example examples[] = {
        {"British National Grid",
         {Samples::Airy1830, 9807, {{8801, 49}, {8802, -2}, {8805, 0.9996012717}, {8806, 400000}, {8807, -100000}}},
         50.5,
         0.5,
         577274.99,
         69740.50},
        {"Jamaica National Grid",
         {Samples::Clarke1866, 9801, {{8801, 18}, {8802, -77}, {8805, 1}, {8806, 250000}, {8807, 150000}}},
         DMS(17, 55, 55.80),
         -DMS(76, 56, 37.26),
         255966.58,
         142493.51},
        {"Texas South Central",
         {Samples::Clarke1866,
          9802,
          {{8821, DMS(27, 50)}, {8822, -99}, {8823, DMS(28, 23)}, {8824, DMS(30, 17)}, {8826, 2000000}, {8827, 0}},
          Samples::SurveyFoot},
         28.5,
         -96,
         2963503.91,
         254759.80},
        {"NEIEZ",
         {Samples::Bessel1841, 9804, {{8801, 0}, {8802, 110}, {8805, 0.997}, {8806, 3900000}, {8807, 900000}}},
         -3,
         120,
         5009726.58,
         569150.82},
        {"Caspian Sea Mercator",
         {Samples::Krassowsky1940, 9805, {{8823, 42}, {8802, 51}, {8806, 0}, {8807, 0}}},
         53,
         53,
         165704.29,
         5171848.07},
        {"Trinidad Grid",
         {Samples::Clarke1858,
          9806,
          {{8801, DMS(10, 26, 30)}, {8802, -DMS(61, 20)}, {8806, 430000}, {8807, 325000}},
          Samples::ClarkesLink},
         10,
         -62,
         66644.94,
         82536.22},
        {"RD New",
         {Samples::Bessel1841,
          9809,
          {{8801, DMS(52, 9, 22.178)}, {8802, DMS(5, 23, 15.5)}, {8805, 0.9999079}, {8806, 155000}, {8807, 463000}}},
         53,
         6,
         196105.283,
         557057.739},
        {"UPS North",
         {Samples::WGS84, 9810, {{8801, 90}, {8802, 0}, {8805, 0.994}, {8806, 2000000}, {8807, 2000000}}},
         73,
         44,
         3320416.75,
         632668.43},
        {"Australian Antarctic",
         {Samples::WGS84, 9829, {{8832, -71}, {8833, 70}, {8806, 6000000}, {8807, 6000000}}},
         -75,
         120,
         7255380.79,
         7053389.56},
        {"Terre Adelie",
         {Samples::International1924, 9830, {{8832, -67}, {8833, 140}, {8826, 300000}, {8827, 200000}}},
         -DMS(66, 36, 18.820),
         DMS(140, 4, 17.040),
         303169.52,
         244055.72},
        {"RSO Borneo, variant A",
         {Samples::Everest1967,
          9812,
          {{8811, 4},
           {8812, 115},
           {8813, DMS(53, 18, 56.9537)},
           {8814, DMS(53, 7, 48.3685)},
           {8815, 0.99984},
           {8806, 0},
           {8807, 0}}},
         DMS(5, 23, 14.1129),
         DMS(115, 48, 19.8196),
         679245.73,
         596562.78},
        {"RSO Borneo, variant B",
         {Samples::Everest1967,
          9815,
          {{8811, 4},
           {8812, 115},
           {8813, DMS(53, 18, 56.9537)},
           {8814, DMS(53, 7, 48.3685)},
           {8815, 0.99984},
           {8816, 590476.87},
           {8817, 442857.65}}},
         DMS(5, 23, 14.1129),
         DMS(115, 48, 19.8196),
         679245.73,
         596562.78},
        {"LAEA Europe",
         {Samples::GRS80, 9820, {{8801, 52}, {8802, 10}, {8806, 4321000}, {8807, 3210000}}},
         50,
         5,
         3962799.45,
         2999718.85},
        {"Great Lakes Albers",
         {Samples::GRS80,
          9822,
          {{8821, 45.568977},
           {8822, -84.455955},
           {8823, 42.122774},
           {8824, 49.01518},
           {8826, 1000000},
           {8827, 1000000}}},
         42.75,
         -78.75,
         1466493.492,
         702903.006},
    };
    for (const auto &[name, crs, latitude, longitude, easting, northing] : examples) {
        SCOPED_TRACE(name);
        const auto projection = Create(crs);
        // Create has already reported the error; this keeps the next lines from using a null
        // pointer. It ends the whole test, so the examples after a failing one aren't run.
        ASSERT_TRUE(projection);
        double e = 0;
        double n = 0;
        ASSERT_TRUE(projection->GeographicToGrid(latitude * Degrees, longitude * Degrees, e, n));
        // The tolerance is in the grid's unit: a centimetre for metres, but some 3 mm for survey
        // feet.
        EXPECT_NEAR(e, easting, 0.01);
        EXPECT_NEAR(n, northing, 0.01);

        // A millimetre on the ground as an angle at the equator, about 1.6e-10 radians. For
        // longitudes the same angle is a shorter distance towards the poles, about a quarter of a
        // millimetre at 75 degrees.
        constexpr double Millimetre = 0.001 / 6378137;
        double backLatitude = 0;
        double backLongitude = 0;
        // The way back starts from the computed e and n rather than the published ones, whose
        // rounding to centimetres would be far more than the millimetre allowed.
        ASSERT_TRUE(projection->GridToGeographic(e, n, backLatitude, backLongitude));
        EXPECT_NEAR(backLatitude, latitude * Degrees, Millimetre);
        EXPECT_NEAR(backLongitude, longitude * Degrees, Millimetre);
    }
}

// Test points of Land Information New Zealand: grid coordinates to a millimetre, degrees to six decimals.
TEST(Projection, NewZealandMapGridAgreesWithPublishedPoints) {
    const ProjectedCRS crs(Samples::International1924, 9811,
                           {{8801, -41}, {8802, 173}, {8806, 2510000}, {8807, 6023150}});
    const auto projection = Create(crs);
    // The angles are degrees here and are compared as degrees.
    const struct {
        double easting, northing, latitude, longitude;
    } points[] = {
        {2487100.638, 6751049.719, -34.444066, 172.739194},
        {2486533.395, 6077263.661, -40.512409, 172.723106},
        {2216746.425, 5388508.765, -46.651295, 169.172062},
    };
    for (const auto &point : points) {
        double latitude = 0;
        double longitude = 0;
        // The test goes from the grid to degrees because the grid coordinates are the sharper
        // side: a millionth of a degree of latitude is about 11 cm, too coarse to check
        // millimetres the other way.
        ASSERT_TRUE(projection->GridToGeographic(point.easting, point.northing, latitude, longitude));
        // Half a unit of the sixth decimal for the rounding of the published degrees, and a
        // hundredth of a unit, about a millimetre, for that of the grid coordinates.
        EXPECT_NEAR(latitude / Degrees, point.latitude, 0.51e-6);
        EXPECT_NEAR(longitude / Degrees, point.longitude, 0.51e-6);
    }
}

// Breaks a valid CRS in one place at a time and compares the whole error text, line breaks
// included. A change of wording in CreateProjection therefore has to be made here as well.
TEST(Projection, RefusalsNameTheReason) {
    // Expects that no projection is made and returns the text that came with the refusal.
    const auto textOf = [](const CoordRefSys *crs) {
        std::string errorText;
        EXPECT_FALSE(CreateProjection(crs, errorText));
        return errorText;
    };
    EXPECT_EQ(textOf(nullptr), "Invalid CRS");

    // The base of a projected sample serves as the geographic CRS. It gets a code and a name
    // because the message quotes both.
    ProjectedCRS geographic(Samples::WGS84, 9807, Utm(3));
    geographic.base.code = 4326;
    geographic.base.name = "WGS 84";
    EXPECT_EQ(textOf(&geographic.base), "CRS 4326 WGS 84 is not a projected CRS");

    // The lambdas capture nothing, so they convert to plain function pointers. Each one cuts a
    // single link of the chain from CRS to ellipsoid or changes a single value. The last drops one
    // of the five parameters of Utm, hence "required: 5" and "found: 4".
    const struct {
        void (*spoil)(ProjectedCRS &);
        const char *text;
    } cases[] = {
        {[](ProjectedCRS &c) { c.crs.projection = nullptr; }, "CRS 33000 crs does not have a projection operation"},
        {[](ProjectedCRS &c) { c.conversion.method = nullptr; }, "Unable to find projection method for CRS 33000 crs"},
        {[](ProjectedCRS &c) { c.method.code = 9803; }, "method\n\nMethod not supported - please contact Velkor"},
        {[](ProjectedCRS &c) { c.crs.baseCRS = nullptr; }, "crs\n\nBase Geographic CRS undefined"},
        {[](ProjectedCRS &c) { c.base.datum = nullptr; }, "crs\n\nDatum undefined"},
        {[](ProjectedCRS &c) { c.datum.ellipsoid = nullptr; }, "crs\n\nEllipsoid undefined"},
        {[](ProjectedCRS &c) { c.datum.primeMeridian = nullptr; }, "crs\n\nPrime meridian undefined"},
        {[](ProjectedCRS &c) { c.ellipsoid.uom = nullptr; }, "crs\n\nCannot compute Ellipsoid constants"},
        {[](ProjectedCRS &c) { c.conversion.parmValues.pop_back(); },
         "conversion\nmethod\n\nParameters required: 5\nParameters found: 4"},
    };
    for (const auto &[spoil, text] : cases) {
        // A new CRS for each case, so that the damage done by one doesn't show in the next.
        ProjectedCRS crs(Samples::WGS84, 9807, Utm(3));
        spoil(crs);
        EXPECT_EQ(textOf(&crs.crs), text);
    }

    // A cone around the equator is a cylinder.
    const ProjectedCRS cylinder(Samples::WGS84, 9801, {{8801, 0}, {8802, 0}, {8805, 1}, {8806, 0}, {8807, 0}});
    // The constant of the cone is the sine of the latitude of origin, here 0, and the formulas of
    // the conic divide by it. The parameters are complete, so the refusal comes from the
    // computation. The search asks for this part of the text, wherever it stands in the message.
    EXPECT_NE(textOf(&cylinder.crs).find("crs\n\nMath error"), std::string::npos);
}

// The overloads for vectors work in place: latitudes become eastings and longitudes northings, or
// the reverse on the way back. A point that fails becomes NaN and the others are still computed.
TEST(Projection, ManyPointsGiveWhatEachGives) {
    const ProjectedCRS crs(Samples::Clarke1866, 9802,
                           {{8821, 28}, {8822, -99}, {8823, 28.4}, {8824, 30.3}, {8826, 2000000}, {8827, 0}},
                           Samples::SurveyFoot);
    const auto projection = Create(crs);
    const double nan = std::numeric_limits<double>::quiet_NaN();
    // Point 1 lacks its latitude and point 2 its longitude. The good points 0 and 3 lie around
    // them, so a run that stopped at the first failure would leave point 3 in radians and fail
    // below.
    const std::vector<double> latitudes = {28 * Degrees, nan, 29 * Degrees, 30 * Degrees};
    const std::vector<double> longitudes = {-96 * Degrees, -97 * Degrees, nan, -98 * Degrees};
    std::vector<double> first = latitudes;
    std::vector<double> second = longitudes;
    projection->GeographicToGrid(first, second);
    for (const std::size_t i : {0, 3}) {
        double easting = 0;
        double northing = 0;
        EXPECT_TRUE(projection->GeographicToGrid(latitudes[i], longitudes[i], easting, northing));
        // Compared exactly, without a tolerance: both ways of calling have to give the same
        // double.
        EXPECT_EQ(first[i], easting);
        EXPECT_EQ(second[i], northing);
    }
    for (const std::size_t i : {1, 2}) {
        // Both coordinates have to be NaN, although only one of them was NaN in the input.
        EXPECT_TRUE(std::isnan(first[i]) && std::isnan(second[i]));
        // For a single point the failure is told by the return value, and the output arguments
        // keep what they held. One variable can stand for both outputs, as neither may be written.
        double untouched = 7;
        EXPECT_FALSE(projection->GeographicToGrid(latitudes[i], longitudes[i], untouched, untouched));
        EXPECT_EQ(untouched, 7);
    }
    // The vectors still hold the NaN pairs of points 1 and 2, which have to pass through the way
    // back as NaN.
    projection->GridToGeographic(first, second);
    // 1e-14 radians is less than a ten-thousandth of a millimetre on the ground.
    EXPECT_NEAR(first[3], latitudes[3], 1e-14);
    EXPECT_NEAR(second[3], longitudes[3], 1e-14);
    EXPECT_TRUE(std::isnan(first[1]) && std::isnan(second[2]));
}

// Points that a method can't show, or that lie where its formulas need care.
TEST(Projection, PolesAndAntimeridian) {
    // The central meridians 150 and -150 lie on either side of the antimeridian, so that the
    // difference in longitude has to be wrapped both ways.
    const ProjectedCRS mercator(Samples::WGS84, 9804, {{8801, 0}, {8802, 150}, {8805, 1}, {8806, 0}, {8807, 0}});
    const ProjectedCRS western(Samples::WGS84, 9804, {{8801, 0}, {8802, -150}, {8805, 1}, {8806, 0}, {8807, 0}});
    const ProjectedCRS south(Samples::WGS84, 9810,
                             {{8801, -90}, {8802, 0}, {8805, 0.994}, {8806, 2000000}, {8807, 2000000}});
    const ProjectedCRS polar(Samples::WGS84, 9820, {{8801, 90}, {8802, -150}, {8806, 0}, {8807, 0}});
    const ProjectedCRS utm60(Samples::WGS84, 9807, Utm(177));
    const ProjectedCRS alaska(Samples::GRS80, 9822,
                              {{8821, 50}, {8822, -154}, {8823, 55}, {8824, 65}, {8826, 0}, {8827, 0}});
    double easting = 0;
    double northing = 0;
    for (const double pole : {-90, 90}) {
        // Mercator's northing grows without limit towards the poles, so the projection has to
        // refuse them rather than give a huge number.
        EXPECT_FALSE(Create(mercator)->GeographicToGrid(pole * Degrees, 0, easting, northing));
    }
    // At the pole the longitude means nothing. Any value, here half a radian, has to give the
    // false origin.
    ASSERT_TRUE(Create(south)->GeographicToGrid(-90 * Degrees, 0.5, easting, northing));
    EXPECT_NEAR(easting, 2000000, 1e-6);
    EXPECT_NEAR(northing, 2000000, 1e-6);
    ASSERT_TRUE(Create(polar)->GeographicToGrid(90 * Degrees, 0.5, easting, northing));
    // The false origin of this CRS is 0, 0, so the distance from it is the whole error.
    EXPECT_NEAR(std::hypot(easting, northing), 0, 1e-6);

    // Two degrees beyond the antimeridian, a point lies as far from one just before it as its longitude says.
    for (const ProjectedCRS *crs : {&mercator, &western, &utm60, &alaska, &polar}) {
        const auto projection = Create(*crs);
        double before = 0;
        ASSERT_TRUE(projection->GeographicToGrid(60 * Degrees, 179.999 * Degrees, before, northing));
        ASSERT_TRUE(projection->GeographicToGrid(60 * Degrees, -179.999 * Degrees, easting, northing));
        // The points are 0.002 degrees apart, 111 m on the parallel of 60 degrees. Mercator
        // doubles lengths there, which makes 223 m, the reason for a limit of 300. Without
        // wrapping, the Mercator eastings would differ by nearly the circumference of the earth.
        EXPECT_LT(std::abs(easting - before), 300);
        double latitude = 0;
        double longitude = 0;
        ASSERT_TRUE(projection->GridToGeographic(easting, northing, latitude, longitude));
        // The longitude has to come back between -180 and 180. From the central meridian 150 the
        // point lies 30.001 degrees east, and the plain sum would be 180.001.
        EXPECT_NEAR(longitude, -179.999 * Degrees, 1e-12);
    }
}

// The grid coordinates of the centre are parameters of this method, so projecting the centre has
// to return them for any azimuth of the initial line.
TEST(Projection, ObliqueMercatorKeepsItsCentre) {
    // Pairs of latitude and azimuth. At 90 and -90 the line crosses the meridian at a right angle
    // and the cosine of the azimuth is zero, which the general formula for the centre's place
    // along the line divides by. The others vary the signs, and one centre lies on the equator.
    const std::pair<double, double> centres[] = {{47, 90}, {-47, 90}, {-19, -90}, {-41, 30}, {41, -30}, {0, 45}};
    for (const auto &[latitude, azimuth] : centres) {
        SCOPED_TRACE(testing::Message() << "latitude " << latitude << ", azimuth " << azimuth);
        // The azimuth is also given as the angle from the rectified to the skew grid. As the two
        // are equal, the grid's north is true north at the centre.
        const ProjectedCRS crs(
            Samples::Bessel1841, 9815,
            {{8811, latitude}, {8812, 7}, {8813, azimuth}, {8814, azimuth}, {8815, 1}, {8816, 600000}, {8817, 200000}});
        const auto projection = Create(crs);
        double easting = 0;
        double northing = 0;
        ASSERT_TRUE(projection->GeographicToGrid(latitude * Degrees, 7 * Degrees, easting, northing));
        // A tenth of a millimetre, in metres.
        EXPECT_NEAR(easting, 600000, 1e-4);
        EXPECT_NEAR(northing, 200000, 1e-4);
        // North is up, a kilometre stays one, and points on both sides of the centre come back.
        for (const double side : {-1, 1}) {
            double northOfIt = 0;
            ASSERT_TRUE(
                projection->GeographicToGrid((latitude + 0.01) * Degrees, (7 + side) * Degrees, easting, northOfIt));
            // This call comes second because it overwrites the easting of the northern point; the
            // checks below need easting and northing of the same point.
            ASSERT_TRUE(projection->GeographicToGrid(latitude * Degrees, (7 + side) * Degrees, easting, northing));
            // A hundredth of a degree of latitude is 1106 to 1112 m at these latitudes. A grid
            // that is turned over would give a negative difference.
            EXPECT_NEAR(northOfIt - northing, 1110, 10);
            // A point east of the centre needs an easting above 600000 and one west of it an
            // easting below, so both sides of the comparison are true or both false.
            EXPECT_EQ(easting > 600000, side > 0);
            double backLatitude = 0;
            double backLongitude = 0;
            ASSERT_TRUE(projection->GridToGeographic(easting, northing, backLatitude, backLongitude));
            EXPECT_NEAR(backLatitude, latitude * Degrees, 1e-12);
            EXPECT_NEAR(backLongitude, (7 + side) * Degrees, 1e-12);
        }
    }
}

// Convergence and scale follow from how eastings and northings change around a point.
TEST(Projection, FactorsFollowFromTheGrid) {
    // The CRSs share the central meridian of 3 degrees, so one point and one sign of the
    // convergence fit them all.
    const ProjectedCRS crss[] = {
        {Samples::WGS84, 9807, Utm(3)},
        {Samples::WGS84, 9801, {{8801, 55}, {8802, 3}, {8805, 0.999}, {8806, 0}, {8807, 0}}},
        {Samples::WGS84, 9804, {{8801, 0}, {8802, 3}, {8805, 0.99}, {8806, 0}, {8807, 0}}},
        {Samples::WGS84, 9809, {{8801, 55}, {8802, 3}, {8805, 0.9999}, {8806, 0}, {8807, 0}}},
        {Samples::WGS84, 9829, {{8832, 71}, {8833, 3}, {8806, 0}, {8807, 0}}},
        {Samples::WGS84, 9815, {{8811, 55}, {8812, 3}, {8813, 50}, {8814, 50}, {8815, 1}, {8816, 0}, {8817, 0}}},
        {Samples::WGS84, 9818, {{8801, 55}, {8802, 3}, {8806, 0}, {8807, 0}}},
        {Samples::WGS84, 9820, {{8801, 50}, {8802, 3}, {8806, 0}, {8807, 0}}},
        {Samples::WGS84, 9822, {{8821, 50}, {8822, 3}, {8823, 52}, {8824, 60}, {8826, 0}, {8827, 0}}},
    };
    constexpr double Latitude = 57 * Degrees;
    constexpr double Longitude = 1.5 * Degrees; // west of the central meridian
    // In radians, some 64 m along a meridian. The differences are taken across the point, from one
    // step before to one step after, so that errors that grow evenly with the step cancel.
    constexpr double Step = 1e-5;
    for (const ProjectedCRS &crs : crss) {
        const auto projection = Create(crs);
        SCOPED_TRACE(projection->GetMethodName());
        // Captures the projection of this turn of the loop and reports a failed point without
        // ending the test.
        const auto project = [&](double latitude, double longitude) {
            GridPoint point;
            EXPECT_TRUE(projection->ForwardNoThrow(latitude, longitude, point.easting, point.northing));
            return point;
        };
        const GridPoint south = project(Latitude - Step, Longitude);
        const GridPoint north = project(Latitude + Step, Longitude);
        const GridPoint west = project(Latitude, Longitude - Step);
        const GridPoint east = project(Latitude, Longitude + Step);
        // Some of these methods aren't conformal, so their scale depends on the direction. It is
        // compared along the parallel, but for the polyconic along the meridian: that method draws
        // its parallels true to scale, and the ratio along them would be 1 everywhere.
        const bool isPolyconic = crs.method.code == 9818;
        const double gridLength = isPolyconic
                                      ? std::hypot(north.easting - south.easting, north.northing - south.northing)
                                      : std::hypot(east.easting - west.easting, east.northing - west.northing);
        double length = 0;
        double azimuth = 0;
        // The true length between the same two points on the ellipsoid, the divisor for the scale.
        // The azimuths aren't needed, so one variable takes both.
        ASSERT_TRUE(isPolyconic ? crs.base.GeodesicInverse(Latitude - Step, Longitude, Latitude + Step, Longitude,
                                                           length, azimuth, azimuth)
                                : crs.base.GeodesicInverse(Latitude, Longitude - Step, Latitude, Longitude + Step,
                                                           length, azimuth, azimuth));

        // PointScaleAndConvergence starts from grid coordinates, so the point itself has to be
        // projected first.
        const GridPoint middle = project(Latitude, Longitude);
        double convergence = 0;
        double scale = 0;
        ASSERT_TRUE(projection->PointScaleAndConvergence(middle.easting, middle.northing, convergence, scale));
        // The angle from grid north to the meridian, positive clockwise. West of the central
        // meridian in the north the meridian leans east: for the UTM case about 1.5 degrees times
        // sin(57), or 1.26 degrees.
        EXPECT_NEAR(convergence, std::atan2(north.easting - south.easting, north.northing - south.northing), 1e-6);
        EXPECT_NEAR(scale, gridLength / length, 1e-6);
    }
}

// Lines are placed where the scale is known without computing it, such as along a central
// meridian, along a parallel of known scale or beside the pole.
TEST(Projection, LineScaleFactors) {
    const ProjectedCRS utm(Samples::WGS84, 9807, Utm(3));
    const ProjectedCRS lambert(Samples::WGS84, 9801, {{8801, 55}, {8802, 3}, {8805, 0.9}, {8806, 0}, {8807, 7000}});
    const ProjectedCRS secant(Samples::WGS84, 9802,
                              {{8821, 0}, {8822, 3}, {8823, 44}, {8824, 49}, {8826, 0}, {8827, 0}});
    // The latitude of origin of this CRS is the equator, so the northing of its standard parallel
    // at 44 degrees has to be computed. This comes before the table, which copies both values.
    double onMeridian = 0;
    double onParallel = 0;
    ASSERT_TRUE(Create(secant)->GeographicToGrid(44 * App::DegToRad, 3 * App::DegToRad, onMeridian, onParallel));
    const ProjectedCRS cassini(Samples::WGS84, 9806, {{8801, 55}, {8802, 3}, {8806, 0}, {8807, 0}});
    const ProjectedCRS polar(Samples::WGS84, 9810, {{8801, 90}, {8802, 0}, {8805, 0.994}, {8806, 0}, {8807, 0}});
    // The line holds easting and northing of its start, then those of its end.
    const struct {
        const ProjectedCRS &crs;
        double line[4];
        double factor;
    } cases[] = {
        {utm, {500000, 6000000, 500000, 6100000}, 0.9996},
        {lambert, {0, 7000, 1000, 7000}, 0.9},                   // along the origin's parallel
        {secant, {onMeridian, onParallel, 1000, onParallel}, 1}, // along a standard parallel
        {cassini, {0, 0, 90000, 90000}, 1},
        {polar, {0, 0, 1000, 0}, 0.994},
        {polar, {0, 500, 0, 500}, 0.994}, // of no length
    };
    for (const auto &[crs, line, factor] : cases) {
        const auto projection = Create(crs);
        // The tolerance also covers that a straight line leaves the parallel and the scale changes
        // along it. For the polar line of 1000 m the scale grows by less than 1e-8. The line
        // without length has to give the scale at its point rather than a division of zero by
        // zero.
        EXPECT_NEAR(projection->LineScaleFactor(line[0], line[1], line[2], line[3]), factor, 1e-7)
            << projection->GetMethodName();
    }
    double easting = 0;
    double northing = 0;
    double convergence = 0;
    double scale = 0;
    // Cassini-Soldner succeeds in giving coordinates but sets convergence and scale to
    // App::NullValue. A caller has to test for that value, as the return value doesn't tell. Its
    // line factor in the table above is 1.
    ASSERT_TRUE(Create(cassini)->GeographicToGridEx(1, 0, easting, northing, convergence, scale));
    EXPECT_EQ(convergence, App::NullValue);
    EXPECT_EQ(scale, App::NullValue);
}

// Where a graticule meets the edges of a map.
TEST(Projection, FindsPointsOnMeridiansAndParallels) {
    // The points found are checked by projecting them again: the coordinate that was asked for has
    // to come out within a centimetre.
    const ProjectedCRS crs(Samples::WGS84, 9807, Utm(3));
    const auto projection = Create(crs);
    double latitude = 50 * Degrees;
    double easting = 0;
    double northing = 0;
    // Meridian and northing are given; latitude and easting receive the point.
    ASSERT_TRUE(projection->FindPointOnMeridianAtNorthing(5 * Degrees, 6200000, latitude, easting));
    ASSERT_TRUE(projection->GeographicToGrid(latitude, 5 * Degrees, easting, northing));
    EXPECT_NEAR(northing, 6200000, 0.01);

    double longitude = 3 * Degrees;
    // The counterpart for a parallel: the easting is given, 120 km east of the central meridian,
    // and the longitude is found.
    ASSERT_TRUE(projection->FindPointOnParallelAtEasting(55 * Degrees, 620000, longitude, northing));
    ASSERT_TRUE(projection->GeographicToGrid(55 * Degrees, longitude, easting, northing));
    EXPECT_NEAR(easting, 620000, 0.01);
}

TEST(Projection, OriginsAndParameters) {
    // This method has no parameter for the latitude of origin. The sign of the standard parallel,
    // -71, decides for the South Pole, hence the -90 degrees below.
    const ProjectedCRS antarctic(Samples::WGS84, 9829, {{8832, -71}, {8833, 70}, {8806, 6000000}, {8807, 6000000}});
    const auto projection = Create(antarctic);
    EXPECT_EQ(projection->GetMethodName(), "Polar Stereographic Variant B");
    EXPECT_NEAR(projection->GetOriginLatitude(), -90 * Degrees, 1e-14);
    EXPECT_NEAR(projection->GetOriginLongitude(), 70 * Degrees, 1e-14);
    // GetParameterValue gives angles in radians, whereas GetParmDetails below keeps the value and
    // the unit as they were entered, -71 and degrees.
    EXPECT_NEAR(projection->GetParameterValue(8832), -71 * Degrees, 1e-14);
    // A parameter that the method lacks also reads as 0, so HasParameter is needed to tell it from
    // one that is 0.
    EXPECT_EQ(projection->GetParameterValue(8801), 0);
    EXPECT_FALSE(projection->HasParameter(8801));
    ASSERT_EQ(projection->GetParmDetails().size(), 4U);
    EXPECT_EQ(projection->GetParmDetails()[0].value, -71);
    EXPECT_EQ(projection->GetParmDetails()[0].unit, &Samples::Degree);
}
