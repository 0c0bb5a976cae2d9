/*
 * Checks the search for a path of coordinate operations between two CRSs, and the chain that
 * applies such a path to single points and to whole columns. A chain takes a point off its
 * projection or bin grid where it lies on one, shifts the datum, and projects it again if the
 * target calls for that. The fixtures refer to one another by address, so they are locals that
 * outlive the chains built on them. Expected values come from PROJ, from points chosen so that the
 * result is known, or from a second chain over the same operations.
 */
#include "epsg/transformations/custom_concatenated_operation.h"
#include "epsg/transformations/operation_path.h"
#include "foundation/app_constants.h"
#include "tests/epsg/proj_witness.h"
#include "tests/epsg/transformations/sample_transformations.h"

#include <chrono>
#include <cmath>
#include <deque>

#include <gtest/gtest.h>

using namespace Domain::EPSG;

namespace {

constexpr double RadiansPerDegree = Samples::Pi / 180;

// UTM on a datum of its own; the codes are those of the base and of the projected CRS.
struct UTM : Samples::ProjectedCRS {
    // The false easting is held in the unit of the projected CRS, so the 500000 m are converted
    // first: in US survey feet they become 500000 * 3937 / 1200, about 1640416.67. The false
    // northing of 0 needs no conversion.
    UTM(int baseCode, int code, const EllipsoidRow &ellipsoidRow, double centralMeridian, UOM &unit = Samples::Metre)
        : ProjectedCRS(ellipsoidRow, MethodCode::TransverseMercator,
                       {{ParmCode::LatitudeOfNaturalOrigin, 0},
                        {ParmCode::LongitudeOfNaturalOrigin, centralMeridian},
                        {ParmCode::ScaleFactorAtNaturalOrigin, 0.9996},
                        {ParmCode::FalseEasting, unit.FromStandardUnit(500000)},
                        {ParmCode::FalseNorthing, 0}},
                       unit) {
        // The base constructor is given no codes, so they are set here. baseCRSCode has to repeat
        // base.code, or the projected CRS would name another base than the one it is built on.
        base.code = baseCode;
        crs.code = code;
        crs.baseCRSCode = baseCode;
    }
};

// A bin grid that lies on a projected CRS: I counts 25 m to the east, J to the north.
struct BinGrid {
    Datum datum;
    CoordRefSys crs;
    std::unique_ptr<Samples::Operation> operation;

    // crs points to the datum member, so a BinGrid must stay where it was built; a moved one would
    // still point into the old object. The operation takes code + 1, so the tests space their
    // grids ten codes apart to keep codes distinct.
    BinGrid(int code, CoordRefSys &map, double easting, double northing) {
        datum.type = DatumType::Engineering;
        crs.code = code;
        crs.kind = CRSKind::Engineering;
        crs.datum = &datum;
        using Samples::Value;
        // The operation runs from the bins to the map. With easting 450000 and northing 6500000,
        // bin (10, 20) lies at 450000 + 10 * 25 = 450250 and 6500000 + 20 * 25 = 6500500.
        operation = std::make_unique<Samples::Operation>(
            code + 1, MethodCode::BinGridRightHanded, crs, map,
            std::vector{Value(8733, 0, Samples::Unity), Value(8734, 0, Samples::Unity),
                        Value(8735, easting, Samples::Metre), Value(8736, northing, Samples::Metre),
                        Value(8737, 1, Samples::Unity), Value(8738, 25, Samples::Metre),
                        Value(8739, 25, Samples::Metre), Value(8740, 0, Samples::Degree),
                        Value(8741, 1, Samples::Unity), Value(8742, 1, Samples::Unity)});
    }
};

// Turns a path into numbers that a test can compare: 10 run forwards and then 11 run backwards
// gives {10, -11}. A missing path and an empty one both give an empty vector, so tests for a
// missing path look at the optional itself.
std::vector<int> CodesOf(const std::optional<OperationPath> &path) {
    std::vector<int> codes; // negative for steps that are run backwards
    for (const OperationStep &step : path.value_or(OperationPath())) {
        codes.push_back(step.inverse ? -step.operation->code : step.operation->code);
    }
    return codes;
}

} // namespace

TEST(OperationPath, HasTheFewestStepsThenTheEarliest) {
    // A deque leaves its elements in place when it grows at the end. The operations are built on
    // these CRSs and the list holds pointers to the operations, so a vector that reallocates would
    // leave them dangling. Codes start at 0 here, so the index of a CRS is also its code.
    std::deque<Samples::GeodeticCRS> crss;
    for (int code = 0; code < 8; ++code) {
        crss.emplace_back(code, Samples::WGS84);
    }
    std::deque<Samples::Operation> operations;
    std::vector<CoordOp *> list;
    // Returns the new operation so that the caller can still change it, as is done below for the
    // accuracy.
    const auto add = [&](int code, int source, int target) -> CoordOp & {
        operations.emplace_back(code, 9603, crss[source].crs, crss[target].crs, Samples::Translations(1, 1, 1));
        list.push_back(&operations.back());
        return operations.back();
    };
    add(10, 1, 2);
    add(11, 3, 2);
    add(12, 4, 1);
    add(13, 4, 3);
    // Two paths have two steps each: {10, -11} by way of CRS 2 and {-12, 13} by way of CRS 4. The
    // tie goes to the operations that come first in the list, and the same holds in the other
    // direction.
    EXPECT_EQ(CodesOf(FindOperationPath(list, 1, 3)), (std::vector{10, -11})) << "not by 4, with as many steps";
    EXPECT_EQ(CodesOf(FindOperationPath(list, 3, 1)), (std::vector{11, -10}));
    // One direct step now beats the two. Of the two direct operations 14 wins because it was added
    // first, though 15 has the smaller accuracy value: the search does not weigh accuracy.
    add(14, 1, 3).accuracy = 5;
    add(15, 1, 3).accuracy = 0.1;
    EXPECT_EQ(CodesOf(FindOperationPath(list, 1, 3)), (std::vector{14}));
    operations.emplace_back(16, 9603, crss[5].crs, crss[1].crs, Samples::Translations(1, 1, 1));
    // Operation 16 can only be run from 5 to 1. That is enough for the way from 5 to 3, but the
    // way back would need it inverted, so there is none.
    operations.back().ownMethod.reversible = false;
    list.push_back(&operations.back());
    EXPECT_EQ(CodesOf(FindOperationPath(list, 5, 3)), (std::vector{16, 14}));
    EXPECT_FALSE(FindOperationPath(list, 3, 5)) << "one way only";
    // CRS 7 exists, but no operation begins or ends there.
    EXPECT_FALSE(FindOperationPath(list, 1, 7));
}

TEST(OperationPath, IsFoundAtOnceAmongManyParallelOperations) {
    std::deque<Samples::GeodeticCRS> crss;
    // Codes start at 1 in this test, so the CRS at index 0 has code 1 and the one at index 6 has
    // code 7.
    for (int code = 1; code < 8; ++code) {
        crss.emplace_back(code, Samples::WGS84);
    }
    std::deque<Samples::Operation> operations;
    std::vector<CoordOp *> list;
    // Operations 100 to 111 join CRS 1 and CRS 2, and 112 to 116 lead from CRS 1 to CRS 3 up to 7.
    // A search that only refused to use an operation twice could go to and fro between the first
    // two in 12! = 479001600 orders.
    for (int i = 0; i < 17; ++i) {
        // Twelve between the same two CRSs, five more from one of them.
        CoordRefSys &target = crss[i < 12 ? 1 : i - 10].crs;
        operations.emplace_back(100 + i, 9603, crss[0].crs, target, Samples::Translations(1, 1, 1));
        list.push_back(&operations.back());
    }
    // The limit covers both searches. The second is the harder one, since no CRS has code 99 and
    // the search can stop only when nothing is left to try.
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(CodesOf(FindOperationPath(list, 2, 7)), (std::vector{-100, 116}));
    EXPECT_FALSE(FindOperationPath(list, 2, 99)) << "after all have been tried";
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1));
}

TEST(CustomConcatenatedOperation, AgreesWithProj) {
    UTM ed50(4230, 23031, Samples::International1924, 3, Samples::SurveyFoot);
    UTM wgs84(4326, 32632, Samples::WGS84, 9);
    Samples::Operation shift(1, 9606, ed50.base, wgs84.base,
                             Samples::SevenParameters(-82.981, -99.719, -110.709, -0.5076, 0.1503, 0.3898, -0.3143));
    const CustomConcatenatedOperation chain({&shift}, &ed50.crs, &wgs84.crs, "");
    ASSERT_FALSE(chain.HasError()) << chain.GetErrorText();
    // The same chain spelled out for PROJ: grid to geographic, to geocentric, the seven parameter
    // shift, and back up to the other grid. The ellipsoids, zones, unit and seven values must stay
    // equal to those above, and the rotation convention must fit method 9606, since the coordinate
    // frame convention reverses the signs of the rotations.
    const ProjWitness witness("+proj=pipeline +step +inv +proj=utm +zone=31 +ellps=intl +units=us-ft "
                              "+step +proj=cart +ellps=intl "
                              "+step +proj=helmert +x=-82.981 +y=-99.719 +z=-110.709 +rx=-0.5076 +ry=0.1503 "
                              "+rz=0.3898 +s=-0.3143 +convention=position_vector "
                              "+step +inv +proj=cart +ellps=WGS84 +step +proj=utm +zone=32 +ellps=WGS84");
    ASSERT_TRUE(witness.IsValid());
    std::vector<double> eastings;
    std::vector<double> northings;
    // The inputs are survey feet. Eastings run from 1400000 to 2399500, about 427 to 731 km, and
    // northings from 30 km south of the equator to about 7281 km north of it.
    for (int i = 0; i < 2000; ++i) { // more than one block
        eastings.push_back(1400000 + 500 * i);
        northings.push_back(-100000 + 12000 * i);
    }
    // TransformAll overwrites its columns, so it works on copies and the originals remain for the
    // witness.
    std::vector<double> newEastings = eastings;
    std::vector<double> newNorthings = northings;
    EXPECT_EQ(chain.TransformAll(newEastings, newNorthings), 2000U);
    for (std::size_t i = 0; i < eastings.size(); ++i) {
        // The witness takes the northing first, but returns the easting as x and the northing as
        // y.
        const PJ_XY expected = witness.Forward(northings[i], eastings[i]);
        ASSERT_NEAR(newEastings[i], expected.x, 0.001) << i;
        ASSERT_NEAR(newNorthings[i], expected.y, 0.001) << i;
    }
}

TEST(CustomConcatenatedOperation, ReadsAndWritesWhatTheCRSsCallFor) {
    UTM source(4230, 23031, Samples::International1924, 3);
    UTM target(4326, 32631, Samples::WGS84, 3);
    Samples::Operation shift(1133, 9603, source.base, target.base, Samples::Translations(-87, -98, -121));
    const std::vector<CoordOp *> operations = {&shift};

    // The source is projected, so the point is read from easting and northing, and the 1s in
    // latitude and longitude are merely overwritten. The target is geographic, so the grid
    // coordinates must come back exactly as they went in.
    CustomConcatenatedOperation toGeographic(operations, &source.crs, &target.base, "");
    double latitude = 1;
    double longitude = 1;
    double height = 50;
    double easting = 450000;
    double northing = 6500000;
    ASSERT_TRUE(toGeographic.TransformWithHeight(latitude, longitude, height, easting, northing));
    EXPECT_EQ(easting, 450000);
    EXPECT_NE(height, 50);
    const double wgs84Latitude = latitude;
    const double wgs84Longitude = longitude;

    // With a projected CRS at both ends the grid coordinates are read and then replaced, while
    // latitude and longitude receive the same point on the base of the target.
    CustomConcatenatedOperation toGrid(operations, &source.crs, &target.crs, "");
    ASSERT_TRUE(toGrid.TransformEx(latitude, longitude, easting, northing));
    // The datum shift moves the point by roughly 80 m to the west and 210 m to the south. The
    // tolerance of 30 m is wide, yet a chain that skipped the shift would fail it.
    EXPECT_NEAR(easting, 450000 - 80, 30);
    EXPECT_NEAR(northing, 6500000 - 210, 30);
    EXPECT_NEAR(latitude, wgs84Latitude, 1e-9) << "on the target's base";
    EXPECT_NEAR(longitude, wgs84Longitude, 1e-9);

    // Closes the circle: the latitude and longitude left by toGrid are shifted back to the source
    // datum and projected there, which must give the starting point again to a millimetre.
    CustomConcatenatedOperation back(operations, &target.base, &source.base, "");
    ASSERT_TRUE(back.Transform(latitude, longitude));
    CustomConcatenatedOperation projection(operations, &source.base, &source.crs, "");
    ASSERT_TRUE(projection.TransformEx(latitude, longitude, easting, northing));
    EXPECT_NEAR(easting, 450000, 0.001);
    EXPECT_NEAR(northing, 6500000, 0.001);
    // Between a projected CRS and its own base no datum shift is used, although the list offers
    // one, so there is nothing to summarise.
    EXPECT_TRUE(projection.GetTransformationSummaries().empty());
    ASSERT_EQ(back.GetTransformationSummaries().size(), 1U);
    EXPECT_EQ(back.GetTransformationSummaries()[0].transformation.code, 1133);

    // The compound CRS only points to its parts. Its horizontal part is read as before, but a
    // height that belongs to a vertical CRS is not carried through the datum shift: the 50 comes
    // back as 0.
    CoordRefSys depth;
    depth.kind = CRSKind::Vertical;
    CoordRefSys compound;
    compound.kind = CRSKind::Compound;
    compound.horizontalCRS = &source.crs;
    compound.verticalCRS = &depth;
    CustomConcatenatedOperation withDepths(operations, &compound, &target.crs, "");
    height = 50;
    ASSERT_TRUE(withDepths.TransformWithHeight(latitude, longitude, height, easting, northing));
    EXPECT_EQ(height, 0);
}

TEST(CustomConcatenatedOperation, ConvertsBinGrids) {
    UTM source(4230, 23031, Samples::International1924, 3);
    UTM target(4326, 32631, Samples::WGS84, 3);
    Samples::Operation shift(1133, 9603, source.base, target.base, Samples::Translations(-87, -98, -121));
    BinGrid bins(50000, source.crs, 450000, 6500000);
    // The origin lies 250 m east and 500 m north of that of bins, so bin (10, 20) there is bin (0,
    // 0) here. The third grid has the same numbers as the first, but on the map of the other
    // datum.
    BinGrid otherBins(50010, source.crs, 450250, 6500500);
    BinGrid farBins(50020, target.crs, 450000, 6500000);
    const std::vector<CoordOp *> operations = {&shift, bins.operation.get(), otherBins.operation.get(),
                                               farBins.operation.get()};

    // Bin numbers travel in the first pair of arguments, where a geographic CRS has latitude and
    // longitude, and map coordinates in the second pair.
    CustomConcatenatedOperation toItsMap(operations, &bins.crs, &source.crs, "");
    double i = 10;
    double j = 20;
    double easting = 0;
    double northing = 0;
    ASSERT_TRUE(toItsMap.TransformEx(i, j, easting, northing));
    EXPECT_NEAR(easting, 450250, 1e-6);
    EXPECT_NEAR(northing, 6500500, 1e-6);

    CustomConcatenatedOperation toBins(operations, &source.crs, &bins.crs, "");
    i = j = 0;
    ASSERT_TRUE(toBins.TransformEx(i, j, easting, northing));
    EXPECT_NEAR(i, 10, 1e-6);
    EXPECT_NEAR(j, 20, 1e-6);
    EXPECT_EQ(easting, 450250);

    // Both grids lie on the same map, so this goes through the map without a datum shift. It
    // starts from the (10, 20) that toBins has just left in i and j.
    CustomConcatenatedOperation betweenBins(operations, &bins.crs, &otherBins.crs, "");
    ASSERT_TRUE(betweenBins.Transform(i, j));
    EXPECT_NEAR(i, 0, 1e-6);
    EXPECT_NEAR(j, 0, 1e-6);

    // To the grid of another datum, and on the same way in two stages.
    CustomConcatenatedOperation toFarBins(operations, &bins.crs, &farBins.crs, "");
    CustomConcatenatedOperation toTarget(operations, &source.crs, &target.crs, "");
    i = 10;
    j = 20;
    ASSERT_TRUE(toFarBins.Transform(i, j));
    // The assignments set the inputs and pass the same variables by reference for the results. The
    // call also writes latitude and longitude into i and j, so the columns below start again from
    // 10 and 20.
    ASSERT_TRUE(toTarget.TransformEx(i, j, easting = 450250, northing = 6500500));
    std::vector<double> firsts = {10};
    std::vector<double> seconds = {20};
    EXPECT_EQ(toFarBins.TransformAll(firsts, seconds), 1U);
    // Undoes the bin formula by hand: distance from the origin of the far grid, divided by the bin
    // size of 25 m.
    EXPECT_NEAR(firsts[0], (easting - 450000) / 25, 1e-6);
    EXPECT_NEAR(seconds[0], (northing - 6500000) / 25, 1e-6);
}

TEST(CustomConcatenatedOperation, TellsWhyThereIsNoWay) {
    UTM source(4230, 23031, Samples::International1924, 3);
    UTM target(4326, 32631, Samples::WGS84, 3);
    target.base.name = "WGS 84";
    Samples::Operation there(1, 9603, source.base, target.base, Samples::Translations(-87, -98, -121));
    Samples::Operation back(2, 9603, target.base, source.base, Samples::Translations(80, 90, 120));
    BinGrid bins(50000, source.crs, 450000, 6500000);
    // Builds a chain and checks that single points, columns and HasError agree on whether it
    // works, then returns the text, which is empty for a chain that works.
    const auto errorOf = [](const std::vector<CoordOp *> &operations, const CoordRefSys *from, const CoordRefSys *to,
                            bool viaWGS84 = false) {
        CustomConcatenatedOperation chain(operations, from, to, "", viaWGS84);
        double latitude = 0.5;
        double longitude = 0.5;
        EXPECT_EQ(chain.Transform(latitude, longitude), !chain.HasError());
        std::vector<double> first = {0.5};
        std::vector<double> second = {0.5};
        EXPECT_EQ(chain.TransformAll(first, second) == 0, chain.HasError());
        return chain.GetErrorText();
    };
    EXPECT_EQ(errorOf({&there}, nullptr, &target.crs), "Invalid source or target CRS");
    EXPECT_EQ(errorOf({}, &source.base, &target.base),
              "Unable to find operations to convert between source CRS 4230 and target CRS 4326");
    EXPECT_EQ(errorOf({&there}, &bins.crs, &target.base),
              "Unable to find projected CRS for bin grid transformation for source CRS 50000");
    // From a CRS to itself by way of WGS 84 takes one operation out and one back, so a single one
    // is refused and the pair is accepted.
    EXPECT_EQ(errorOf({&there}, &source.base, &source.base, true), "Must have exactly two WGS84 operations for 4230");
    EXPECT_EQ(errorOf({&there, &back}, &source.base, &source.base, true), "");
    // From here on the fixtures are spoilt one after another, so the order of the cases matters.
    // Once there has lost its method, the later cases use back, which is run in reverse to get
    // from source to target.
    there.ownMethod.code = 9604;
    EXPECT_EQ(errorOf({&there}, &source.base, &target.base), "method\n\nMethod not supported - contact Velkor");
    source.conversion.method = nullptr;
    EXPECT_EQ(errorOf({&back}, &source.crs, &target.base),
              "Unable to create projection for source CRS 23031: Unable to "
              "find projection method for CRS 23031 crs");
    source.crs.baseCRS = nullptr;
    EXPECT_EQ(errorOf({&back}, &target.base, &source.crs), "Invalid target CRS 23031");
}

TEST(CustomConcatenatedOperation, GoesOnAfterAPointThatFails) {
    UTM utm(4326, 32631, Samples::WGS84, 3);
    // No operations are needed, because the projected CRS lies directly on the source.
    CustomConcatenatedOperation chain({}, &utm.base, &utm.crs, "");
    double latitude = std::nan("");
    double longitude = 3 * RadiansPerDegree;
    double easting = 1;
    double northing = 2;
    EXPECT_FALSE(chain.TransformEx(latitude, longitude, easting, northing));
    EXPECT_EQ(chain.GetErrorText(), "Unable to compute projection from geog to grid coordinates");
    // A point that fails leaves the caller's grid coordinates as they were.
    EXPECT_EQ(easting, 1);
    latitude = 0;
    // A point on the equator and the central meridian has just the false easting, 500000. The
    // success does not remove the earlier error, which stays until ClearError is called.
    EXPECT_TRUE(chain.TransformEx(latitude, longitude, easting, northing));
    EXPECT_NEAR(easting, 500000, 1e-6);
    EXPECT_TRUE(chain.HasError());
    chain.ClearError();
    EXPECT_FALSE(chain.HasError());

    latitude = App::NullValue;
    EXPECT_FALSE(chain.TransformEx(latitude, longitude, easting, northing));

    // The NaN and the null value in the middle fail and become NaN in all three columns, while the
    // points around them are converted, hence a count of 2. A null height does not make its point
    // fail and is handed back as null.
    std::vector<double> first = {0, std::nan(""), App::NullValue, 0};
    std::vector<double> second = {longitude, longitude, longitude, longitude};
    std::vector<double> heights = {1, 2, 3, App::NullValue};
    EXPECT_EQ(chain.TransformAll(first, second, heights), 2U);
    EXPECT_NEAR(first[3], 500000, 1e-6);
    EXPECT_EQ(heights[0], 1);
    EXPECT_EQ(heights[3], App::NullValue);
    for (const int i : {1, 2}) {
        EXPECT_TRUE(std::isnan(first[i]) && std::isnan(second[i]) && std::isnan(heights[i]));
    }
}

TEST(CustomConcatenatedOperation, ConvertsGeocentricCoordinates) {
    Samples::GeodeticCRS source(4912, Samples::GRS80, CRSKind::Geocentric);
    Samples::GeodeticCRS target(4326, Samples::WGS84);
    Samples::Operation shift(1, 9603, source.crs, target.crs, Samples::Translations(100, 0, 0));
    CustomConcatenatedOperation chain({&shift}, &source.crs, &target.crs, "");
    double latitude = 0;
    double longitude = 0;
    double height = 0;
    // The shift adds 100 m to x, which gives 6378137, the semi-major axis of WGS 84. The point
    // therefore ends on the equator at height 0.
    double x = 6378137 - 100;
    double y = 0;
    double z = 0;
    ASSERT_TRUE(chain.TransformToGeocentric(latitude, longitude, height, x, y, z));
    EXPECT_NEAR(height, 0, 1e-6);
    EXPECT_NEAR(latitude, 0, 1e-12);

    // Two datums away, where the grid lies on the geographic CRS of the same datum.
    UTM utm(4326, 32631, Samples::WGS84, 3);
    // The UTM fixture brings its own datum. It is pointed to that of the shift's target, so that
    // both CRSs with code 4326 lie on one datum.
    utm.base.datum = target.crs.datum;
    CustomConcatenatedOperation toGrid({&shift}, &source.crs, &utm.crs, "");
    // After the added 100 m this is the point on the equator at 3 degrees east, the central
    // meridian, so the grid coordinates are 500000 and 0. For this target they come back in x and
    // y.
    x = 6378137 * std::cos(3 * RadiansPerDegree) - 100;
    y = 6378137 * std::sin(3 * RadiansPerDegree);
    ASSERT_TRUE(toGrid.TransformToGeocentric(latitude, longitude, height, x, y, z)) << toGrid.GetErrorText();
    EXPECT_NEAR(x, 500000, 1e-6);
    EXPECT_NEAR(y, 0, 1e-6);
}
