/*
 * Runs coordinate operations forwards and backwards and compares them with published examples,
 * with their own starting points, or with expected error texts. Each test builds its CRSs and an
 * operation as plain objects, has Create or ErrorOf call the factory, and passes coordinates
 * through the result. The transform calls change their arguments in place, so an inverse is often
 * run on the very variables that the forward call has just moved. Geographic coordinates are in
 * radians, so degrees are multiplied by RadiansPerDegree on the way in.
 */
#include "epsg/transformations/coordinate_transformation.h"
#include "epsg/transformations/ed87_polynomial.h"
#include "tests/epsg/transformations/sample_transformations.h"

#include <array>
#include <cmath>
#include <utility>

#include <gtest/gtest.h>

using namespace Domain::EPSG;

namespace {

constexpr double RadiansPerDegree = Samples::Pi / 180;

using XYZ = std::array<double, 3>;

// A failed creation is reported with the factory's own error text. EXPECT is used because ASSERT
// cannot stand in a function that returns a value.
std::unique_ptr<CoordinateTransformation> Create(const CoordOp &operation, bool inverse = false) {
    std::string errorText;
    auto transformation = CreateCoordinateTransformation(&operation, inverse, errorText, "");
    EXPECT_TRUE(transformation) << errorText;
    return transformation;
}

// Expects creation to fail and hands back the message, so callers can compare it whole or search
// it for a part.
std::string ErrorOf(const CoordOp *operation, const std::string &dataFolder = "") {
    std::string errorText;
    EXPECT_FALSE(CreateCoordinateTransformation(operation, false, errorText, dataFolder));
    return errorText;
}

// Passes the point as the last three arguments, which carry geocentric x, y and z. The first
// three, for latitude, longitude and height, share one variable set to 7, so a write to any of
// them shows up as a changed value.
XYZ Convert(const CoordinateTransformation &transformation, XYZ point) {
    double unused = 7;
    EXPECT_TRUE(transformation.TransformNoThrow(unused, unused, unused, point[0], point[1], point[2]));
    EXPECT_EQ(unused, 7) << "only x, y and z of geocentric CRSs";
    return point;
}

void ExpectNear(XYZ point, XYZ expected, double tolerance) {
    for (int i = 0; i < 3; ++i) {
        EXPECT_NEAR(point[i], expected[i], tolerance) << i;
    }
}

// The first list is taken by value, so the caller's list is not extended and can be used again in
// other cases.
std::vector<CoordOpParmVal> Append(std::vector<CoordOpParmVal> values, const std::vector<CoordOpParmVal> &more) {
    values.insert(values.end(), more.begin(), more.end());
    return values;
}

struct GeocentricPair {
    Samples::GeodeticCRS source{1, Samples::International1924, CRSKind::Geocentric};
    Samples::GeodeticCRS target{2, Samples::WGS84, CRSKind::Geocentric};
};

} // namespace

// The worked examples of EPSG Guidance Note 7-2.
TEST(CoordinateTransformation, AgreesWithPublishedExamples) {
    using Samples::Value;
    GeocentricPair crs;
    // Methods 1037 and 1038 define the rotations with opposite signs. The two sets differ only in
    // the sign of 0.554, so both must move the point to the same place.
    const auto wgs72ToWGS84 = Samples::SevenParameters(0, 0, 4.5, 0, 0, 0.554, 0.219);
    const auto wgs72ToWGS84Frame = Samples::SevenParameters(0, 0, 4.5, 0, 0, -0.554, 0.219);
    // Besides the seven parameters, this method takes the point about which it rotates, given by
    // the last three values in metres.
    const auto canoaToRegven =
        Append(Samples::SevenParameters(-270.933, 115.599, -360.226, -5.266, -1.238, 2.381, -5.109),
               {Value(8617, 2464351.59, Samples::Metre), Value(8618, -5783466.61, Samples::Metre),
                Value(8667, 974809.81, Samples::Metre)});
    // The first case can be checked by hand, as it only adds the translations: 3771793.968 + 84.87
    // = 3771878.838, published as 3771878.84.
    struct Case {
        int methodCode;
        std::vector<CoordOpParmVal> parameters;
        XYZ point;
        XYZ expected;
    };
    const Case cases[] = {
        {1031,
         Samples::Translations(84.87, 96.49, 116.95),
         {3771793.968, 140253.342, 5124304.349},
         {3771878.84, 140349.83, 5124421.30}},
        {1037, wgs72ToWGS84, {3657660.66, 255768.55, 5201382.11}, {3657660.78, 255778.43, 5201387.75}},
        {1038, wgs72ToWGS84Frame, {3657660.66, 255768.55, 5201382.11}, {3657660.78, 255778.43, 5201387.75}},
        {1034, canoaToRegven, {2550408.96, -5749912.26, 1054891.11}, {2550138.45, -5749799.87, 1054530.82}},
    };
    for (const auto &[methodCode, parameters, point, expected] : cases) {
        // Adds the method code to any failure inside the loop, which would otherwise not tell
        // which case it came from.
        SCOPED_TRACE(methodCode);
        const Samples::Operation operation(1, methodCode, crs.source.crs, crs.target.crs, parameters);
        // The published results are rounded to centimetres, so a closer tolerance would test their
        // rounding.
        ExpectNear(Convert(*Create(operation), point), expected, 0.01);
    }
}

TEST(CoordinateTransformation, FollowsTheEpochOfTheCoordinates) {
    // ITRF2008 to GDA94, EPSG operation 6276, with the point and the epoch of the Guidance Note.
    using Samples::Value;
    UOM millimetre = Samples::Unit(1025, "millimetre", UOMType::Length, 9001, 1, 1000);
    // The rates are per year but their base units are per second, so the divisor includes the
    // year's 31556925.445 seconds: times 1000 for millimetres, times 1e9 for parts per billion,
    // and times 648000000 for milliarc-seconds.
    UOM millimetrePerYear = Samples::Unit(1027, "millimetres per year", UOMType::Length, 1026, 1, 31556925445.);
    UOM arcPerYear =
        Samples::Unit(1032, "milliarc-seconds per year", UOMType::Angle, 1035, Samples::Pi, 2.044888768836e16);
    UOM ppbPerYear = Samples::Unit(1030, "parts per billion per year", UOMType::Scale, 1036, 1, 3.1556925445e16);
    UOM year = Samples::Unit(1029, "year", UOMType::Time, 1040, 31556925.445, 1);
    GeocentricPair crs;
    // The order matters further down: seven parameters at indexes 0 to 6, then their seven rates
    // and the reference epoch from index 7. The operation is not const because the last part of
    // the test changes these values.
    Samples::Operation operation(
        6276, 1056, crs.source.crs, crs.target.crs,
        {Value(8605, -84.68, millimetre), Value(8606, -19.42, millimetre), Value(8607, 32.01, millimetre),
         Value(8608, -0.4254, Samples::MilliarcSecond), Value(8609, 2.2578, Samples::MilliarcSecond),
         Value(8610, 2.4015, Samples::MilliarcSecond), Value(8611, 9.710, Samples::PartsPerBillion),
         Value(1040, 1.42, millimetrePerYear), Value(1041, 1.34, millimetrePerYear),
         Value(1042, 0.90, millimetrePerYear), Value(1043, 1.5461, arcPerYear), Value(1044, 1.1820, arcPerYear),
         Value(1045, 1.1551, arcPerYear), Value(1046, 0.109, ppbPerYear), Value(1047, 1994, year)});
    const XYZ point = {-3789470.710, 4841770.404, -1690893.952};
    const XYZ moved = {-3789470.004, 4841770.686, -1690895.108};
    const auto forward = Create(operation);
    // Without AtEpoch the rates have no effect, so the result must be the same as for the
    // reference epoch 1994, which is checked two lines below.
    const XYZ atReferenceEpoch = Convert(*forward, point);
    EXPECT_DOUBLE_EQ(forward->GetParameterEpoch().value_or(0), 1994);
    ExpectNear(Convert(*forward->AtEpoch(1994), point), atReferenceEpoch, 1e-9);
    // The rates act over 2013.9 - 1994 = 19.9 years. The x translation, for example, becomes
    // -84.68 + 19.9 * 1.42 = -56.422 mm.
    ExpectNear(Convert(*forward->AtEpoch(2013.9), point), moved, 0.001);

    // The inverse needs the same epoch, or it would undo a different set of parameters.
    ExpectNear(Convert(*Create(operation, true)->AtEpoch(2013.9), moved), point, 0.001);

    // Of a user's own operation these may lack a unit: years are meant, with metres, radians and factors.
    constexpr double Milliarc = Samples::Pi / 648000000;
    // The same values as above, converted by hand: 1.42 mm is 0.00142 m, milliarc-seconds become
    // radians, and 0.109 parts per billion is 0.109e-9.
    const std::pair<int, double> rates[] = {
        {1040, 0.00142},           {1041, 0.00134},           {1042, 0.0009},   {1043, 1.5461 * Milliarc},
        {1044, 1.1820 * Milliarc}, {1045, 1.1551 * Milliarc}, {1046, 0.109e-9}, {1047, 1994}};
    for (std::size_t i = 0; i < std::size(rates); ++i) {
        CoordOpParmVal &value = operation.parmValues[7 + i];
        // Guards the link by position between this list and the operation. If either were
        // reordered, a value would otherwise end up under the wrong parameter.
        ASSERT_EQ(value.code, rates[i].first);
        value.value = rates[i].second;
        value.uom = nullptr;
    }
    ExpectNear(Convert(*Create(operation)->AtEpoch(2013.9), point), moved, 0.001);
}

TEST(CoordinateTransformation, ShiftsByAPolynomial) {
    // ED50 to ED87, with the point of the Guidance Note.
    Samples::GeodeticCRS ed50(4230, Samples::International1924);
    // Both CRSs use the same ellipsoid, so the difference in coordinates comes from the polynomial
    // alone.
    Samples::GeodeticCRS ed87(4231, Samples::International1924);
    UOM coefficient = Samples::Unit(9203, "coefficient", UOMType::Scale, 9203, 1, 1);
    // The evaluation point is at 55 degrees latitude and 0 longitude. The coefficients are not
    // typed out here but appended by the call below, which must come before the operation is built
    // from the list.
    std::vector<CoordOpParmVal> parameters = {Samples::Value(8617, 55, Samples::Degree),
                                              Samples::Value(8618, 0, Samples::Degree),
                                              Samples::Value(8696, 1, Samples::Unity)};
    AppendFixedPolynomialCoefficients(parameters, false);
    const Samples::Operation operation(1043, 9651, ed50.crs, ed87.crs, parameters);
    constexpr double Latitude = Samples::DMS(52, 30, 30) * RadiansPerDegree;
    constexpr double Longitude = 2 * RadiansPerDegree;
    double latitude = Latitude;
    double longitude = Longitude;
    ASSERT_TRUE(Create(operation)->TransformLatLon(latitude, longitude));
    // The shift is so small that it is compared as a difference in degrees, with a tolerance about
    // five orders of magnitude below it.
    EXPECT_NEAR((latitude - Latitude) / RadiansPerDegree, -3.12958e-6, 1e-11);
    EXPECT_NEAR((longitude - Longitude) / RadiansPerDegree, 9.80126e-6, 1e-11);
    // Continues from the shifted coordinates, so the inverse must bring them back to the start.
    // 1e-12 radians is a few micrometres on the ground.
    ASSERT_TRUE(Create(operation, true)->TransformLatLon(latitude, longitude));
    EXPECT_NEAR(latitude, Latitude, 1e-12);
    EXPECT_NEAR(longitude, Longitude, 1e-12);
}

TEST(CoordinateTransformation, ConvertsBetweenBinGridsAndTheirMaps) {
    using Samples::Value;
    // The unit of length is a parameter because one example is in metres and the other in US
    // survey feet. It applies to the origin and the bin widths, while the scale and the bin
    // numbers have no dimension.
    const auto parameters = [](double i, double j, double easting, double northing, double scale, double widthI,
                               double widthJ, double bearing, UOM &length) {
        return std::vector{Value(8733, i, Samples::Unity),     Value(8734, j, Samples::Unity),
                           Value(8735, easting, length),       Value(8736, northing, length),
                           Value(8737, scale, Samples::Unity), Value(8738, widthI, length),
                           Value(8739, widthJ, length),        Value(8740, bearing, Samples::Degree),
                           Value(8741, 1, Samples::Unity),     Value(8742, 1, Samples::Unity)};
    };
    // The inputs i and j are bin numbers, and the expected easting and northing are in the unit of
    // the case.
    struct Case {
        int methodCode;
        UOM *unit;
        std::vector<CoordOpParmVal> parameters;
        double i;
        double j;
        double easting;
        double northing;
    };
    // The worked examples of the Guidance Note, the second in US survey feet.
    const Case cases[] = {
        {9666, &Samples::Metre, parameters(1, 1, 456781, 5836723, 0.99984, 25, 12.5, 20, Samples::Metre), 300, 247,
         464855.62, 5837055.90},
        {1049, &Samples::SurveyFoot, parameters(5000, 0, 871200, 10280160, 1, 82.5, 41.25, 340, Samples::SurveyFoot),
         4700, 247, 890972.63, 10298199.29},
    };
    for (const Case &c : cases) {
        SCOPED_TRACE(c.methodCode);
        // The projection gets no parameters: the operation works with map coordinates directly and
        // never needs latitude and longitude.
        Samples::ProjectedCRS map(Samples::GRS80, 9807, {}, *c.unit);
        // A bin grid is recognized as an engineering CRS, here with a local datum of the same kind
        // and no ellipsoid.
        CoordRefSys binGrid;
        binGrid.kind = CRSKind::Engineering;
        Datum local;
        local.type = DatumType::Engineering;
        binGrid.datum = &local;
        const Samples::Operation operation(1, c.methodCode, binGrid, map.crs, c.parameters);
        double first = c.i;
        double second = c.j;
        ASSERT_TRUE(Create(operation)->TransformLatLon(first, second));
        EXPECT_NEAR(first, c.easting, 0.01);
        EXPECT_NEAR(second, c.northing, 0.01);
        ASSERT_TRUE(Create(operation, true)->TransformLatLon(first, second));
        EXPECT_NEAR(first, c.i, 1e-7);
        EXPECT_NEAR(second, c.j, 1e-7);
    }
    Samples::ProjectedCRS map(Samples::GRS80, 9807, {});
    // With a map on both sides there is no bin grid to number, so creation must fail whichever way
    // round the CRSs are taken.
    const Samples::Operation twoMaps(1, 9666, map.crs, map.crs, cases[0].parameters);
    EXPECT_EQ(ErrorOf(&twoMaps), "Bin grid transformation must be applied to one projected and one bin grid CRS");
}

TEST(CoordinateTransformation, Reverses) {
    Samples::GeodeticCRS source(1, Samples::Bessel1841);
    Samples::GeodeticCRS target(2, Samples::GRS80);
    // The target counts longitudes from another meridian, with the same 2.5 that the case for
    // method 9601 uses as its offset.
    target.meridian.greenwichLongitude = 2.5;
    const auto sevenParameters = Samples::SevenParameters(600, 70, 400, -4, 3, 9, 5);
    const auto centre =
        std::vector{Samples::Value(8617, 3900000, Samples::Metre), Samples::Value(8618, 500000, Samples::Metre),
                    Samples::Value(8667, 5000000, Samples::Metre)};
    struct Case {
        int methodCode;
        std::vector<CoordOpParmVal> parameters;
        double metres; // that the way there and back may miss the start by
    };
    // Negating seven parameters is not an exact inverse, since products of rotation and
    // translation remain: 9 arc-seconds, about 4.4e-5 radians, times 600 m is 0.026 m. Those two
    // cases are therefore allowed 0.05 m, and the methods marked exact 1e-5 m.
    const Case cases[] = {
        {9603, Samples::Translations(600, 70, 400), 1e-5},
        {9606, sevenParameters, 0.05}, // by the negative parameters
        {9607, sevenParameters, 0.05},
        {9636, Append(sevenParameters, centre), 1e-5}, // exactly
        {1063, Append(sevenParameters, centre), 1e-5},
        {9601, {Samples::Value(8602, 2.5, Samples::Degree)}, 1e-8},
        {9619, {Samples::Value(8601, 3, Samples::ArcSecond), Samples::Value(8602, 5, Samples::ArcSecond)}, 1e-8},
        {9618,
         {Samples::Value(8601, 3, Samples::ArcSecond), Samples::Value(8602, 5, Samples::ArcSecond),
          Samples::Value(8604, 40, Samples::Metre)},
         1e-8},
    };
    for (const auto &[methodCode, parameters, metres] : cases) {
        SCOPED_TRACE(methodCode);
        const Samples::Operation operation(1, methodCode, source.crs, target.crs, parameters);
        double latitude = 0.9;
        // Just inside -pi, so a small shift west crosses the 180 degree meridian and tests what
        // happens to the longitude there.
        double longitude = -3.1415;
        double height = 30;
        double unused = 0;
        const auto forward = Create(operation);
        ASSERT_TRUE(forward->TransformNoThrow(latitude, longitude, height, unused, unused, unused));
        // Makes sure that the forward step moved the point. Two transformations that did nothing
        // would otherwise pass as a perfect round trip.
        EXPECT_GT(std::hypot(latitude - 0.9, longitude + 3.1415), 1e-5);
        const auto back = Create(operation, true);
        ASSERT_TRUE(back->TransformNoThrow(latitude, longitude, height, unused, unused, unused));
        // Metres are turned into radians by a radius slightly below that of the earth: 0.05 m
        // allows about 8e-9. Longitude gets twice as much because the parallel at 0.9 radians is
        // shorter than the equator.
        EXPECT_NEAR(latitude, 0.9, metres / 6e6);
        // The remainder ignores whole turns, so a longitude that comes back as just under pi
        // instead of just above -pi still counts as equal.
        EXPECT_NEAR(std::remainder(longitude + 3.1415, 2 * Samples::Pi), 0, metres / 3e6);
        EXPECT_NEAR(height, 30, metres);
    }
}

TEST(CoordinateTransformation, LinksGeographicAndGeocentricCRSs) {
    Samples::GeodeticCRS geographic(4979, Samples::WGS84, CRSKind::Geographic3D);
    Samples::GeodeticCRS geocentric(4978, Samples::WGS84, CRSKind::Geocentric);
    Samples::Operation operation(1, 9602, geographic.crs, geocentric.crs, {});
    // The example of the Guidance Note.
    const double startLatitude = Samples::DMS(53, 48, 33.82) * RadiansPerDegree;
    const double startLongitude = Samples::DMS(2, 7, 46.38) * RadiansPerDegree;
    double latitude = startLatitude;
    double longitude = startLongitude;
    double height = 73;
    XYZ xyz{};
    // Latitude, longitude and height are read and xyz is filled. The inverse below uses the same
    // six arguments in the other direction.
    ASSERT_TRUE(Create(operation)->TransformNoThrow(latitude, longitude, height, xyz[0], xyz[1], xyz[2]));
    ExpectNear(xyz, {3771793.97, 140253.34, 5124304.35}, 0.01);
    // Cleared so that the inverse has to work the values out from xyz. Left as they were, they
    // would match even if nothing were written.
    latitude = longitude = height = 0;
    ASSERT_TRUE(Create(operation, true)->TransformNoThrow(latitude, longitude, height, xyz[0], xyz[1], xyz[2]));
    EXPECT_NEAR(latitude, startLatitude, 1e-12);
    EXPECT_NEAR(longitude, startLongitude, 1e-12);
    EXPECT_NEAR(height, 73, 1e-6);

    operation.type = CoordOpType::Conversion; // as in the dataset, for any two CRSs
    // Creation still succeeds for a conversion, but the call with two coordinates must return
    // false, as a geocentric position needs three.
    EXPECT_FALSE(Create(operation)->TransformLatLon(latitude, longitude));
}

TEST(CoordinateTransformation, RunsConcatenatedOperations) {
    Samples::GeodeticCRS a(1, Samples::Bessel1841);
    Samples::GeodeticCRS b(2, Samples::GRS80);
    Samples::GeodeticCRS c(3, Samples::WGS84);
    // Adds 1 degree of latitude and 2 of longitude from a to b.
    Samples::Operation first(11, 9619, a.crs, b.crs,
                             {Samples::Value(8601, 1, Samples::Degree), Samples::Value(8602, 2, Samples::Degree)});
    // Listed the wrong way round, as the dataset has a few.
    Samples::Operation second(12, 9619, c.crs, b.crs,
                              {Samples::Value(8601, 10, Samples::Degree), Samples::Value(8602, 20, Samples::Degree)});
    // A concatenated operation has steps in place of a method of its own. The steps are pointers
    // to the operations above, which must stay alive while it is used.
    Samples::Operation operation(13, 0, a.crs, c.crs, {});
    operation.type = CoordOpType::ConcatenatedOperation;
    operation.method = nullptr;
    operation.steps = {&first, &second};

    double latitude = 0.5;
    double longitude = 0.5;
    ASSERT_TRUE(Create(operation)->TransformLatLon(latitude, longitude));
    // The second step is defined from c to b and so has to run backwards: 1 - 10 = -9 degrees of
    // latitude and 2 - 20 = -18 of longitude. Run as listed, it would give 11 and 22.
    EXPECT_NEAR(latitude, 0.5 - 9 * RadiansPerDegree, 1e-12);
    EXPECT_NEAR(longitude, 0.5 - 18 * RadiansPerDegree, 1e-12);
    // The inverse has to take the steps from last to first, each turned round, including the one
    // that already ran backwards.
    ASSERT_TRUE(Create(operation, true)->TransformLatLon(latitude, longitude));
    EXPECT_NEAR(latitude, 0.5, 1e-12);
    EXPECT_NEAR(longitude, 0.5, 1e-12);

    // The first step alone ends at CRS 2 while the operation promises to reach 3. The message must
    // name the place where the chain stops.
    operation.steps = {&first};
    EXPECT_NE(ErrorOf(&operation).find("Its steps end at 2 "), std::string::npos);
    operation.steps = {&first, &second};
    // The operation refers to its steps by pointer, so changing the method of the second one here
    // reaches the factory at the next call. Its error is then wrapped in the number of the step.
    second.ownMethod.code = 9604;
    EXPECT_EQ(ErrorOf(&operation), "Unable to create step 2 for concatenated operation operation 13\n\n"
                                   "method\n\nMethod not supported - contact Velkor");
    // An operation that is its own step must end in an error and not in endless recursion. The
    // wording is left open.
    operation.steps = {&operation};
    EXPECT_NE(ErrorOf(&operation), "") << "leads back to itself";
}

// One operation is broken in different ways in turn, and its CRSs with it. Faults are undone
// before the next check where they would hide it, so the order of the steps matters.
TEST(CoordinateTransformation, TellsWhatIsWrong) {
    Samples::GeodeticCRS source(1, Samples::Bessel1841);
    Samples::GeodeticCRS target(2, Samples::GRS80);
    Samples::Operation operation(1, 9606, source.crs, target.crs, Samples::SevenParameters(1, 2, 3, 0, 0, 0, 0));
    EXPECT_EQ(ErrorOf(nullptr), "invalid coordinate operation");
    // Repeats the last parameter, so the count is 8 where the method takes 7. It is removed again
    // below, or this message would come first in the later checks.
    operation.parmValues.push_back(operation.parmValues.back());
    EXPECT_EQ(ErrorOf(&operation), "operation 1\nmethod\n\nParameters required: 7\nParameters found: 8");
    operation.parmValues.pop_back();
    target.datum.ellipsoid = nullptr;
    EXPECT_EQ(ErrorOf(&operation), "operation 1: Output Ellipsoid undefined");
    // The source becomes a compound CRS made of the target's geographic CRS and a vertical one
    // without a datum.
    source.crs.kind = CRSKind::Compound;
    CoordRefSys vertical;
    vertical.kind = CRSKind::Vertical;
    source.crs.horizontalCRS = &target.crs;
    source.crs.verticalCRS = &vertical;
    // Restored because both the target and the horizontal part of the source depend on this
    // ellipsoid. The missing vertical datum is then the fault that gets reported.
    target.datum.ellipsoid = &target.ellipsoid;
    EXPECT_EQ(ErrorOf(&operation), "operation 1: Input , Vertical Datum undefined");
    // The CRSs are still incomplete at this point, so the expected text also shows that a missing
    // method is reported ahead of them.
    operation.method = nullptr;
    EXPECT_EQ(ErrorOf(&operation), "operation 1invalid transformation method");
}
