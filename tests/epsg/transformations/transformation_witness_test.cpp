/*
 * Compares the transformations of the EPSG dataset with those of PROJ, to within a millimetre. The
 * first test goes through the transformations, skips those that either side can't build, and sends
 * the middle of the area of use through both, as geocentric or geographic coordinates according to
 * the source. The second runs whole chains from one projected system to another and rebuilds the
 * same path from three separate PROJ steps.
 */
#include "epsg/projections/projection.h"
#include "epsg/transformations/coordinate_transformation.h"
#include "epsg/transformations/custom_concatenated_operation.h"
#include "foundation/app_constants.h"
#include "tests/epsg/dataset.h"
#include "tests/epsg/proj_witness.h"

#include <cmath>
#include <map>

using namespace Domain::EPSG;

namespace {

constexpr double Millimetre = 0.001;

// Distance on a sphere, good for small differences between angles in radians. Longitudes shrink
// with the cosine of the latitude, and remainder takes off whole turns, so points on both sides of
// the antimeridian come out close. 1e-9 radians of latitude are 6.4 mm.
double Metres(double latitude, double longitude, const PJ_LP &other) {
    return 6378137 *
           std::hypot(latitude - other.phi, std::cos(latitude) * std::remainder(longitude - other.lam, 2 * App::Pi));
}

// Of rotations PROJ takes the transposed matrix, which isn't quite the inverse.
bool IsReversedExactly(int methodCode) {
    // These add offsets or translations without a rotation, so the way back is exact in PROJ too.
    return methodCode == MethodCode::GeocentricTranslationsGeog2D || methodCode == MethodCode::LongitudeRotation ||
           methodCode == MethodCode::Geographic2DOffsets || methodCode == MethodCode::Geographic2DWithHeightOffsets;
}

struct Place {
    double latitude = 0;
    double longitude = 0;
};

// In radians.
Place MiddleOf(const Extent &area) {
    return {App::DegToRad * (area.southBoundLat + area.northBoundLat) / 2,
            App::DegToRad * (area.westBoundLon + area.eastBoundLon) / 2};
}

void CompareGeocentric(const CoordOp &operation, const CoordinateTransformation &given, const ProjWitness &theirs) {
    constexpr double Epoch = 2012.5; // near those of the rates, which PROJ rounds
    const auto [latitude, longitude] = MiddleOf(*operation.extent);
    double x = 0;
    double y = 0;
    double z = 0;
    double unused = 0;
    ASSERT_TRUE(GeographicToGeocentric(operation.sourceCRS->datum, latitude, longitude, 100, x, y, z));
    const PJ_XYZ expected = theirs.Transform(proj_coord(x, y, z, Epoch)).xyz;
    // An operation that depends on time gives a version fixed at the epoch; where there is none,
    // the given one is used. PROJ gets the epoch as fourth coordinate.
    const auto dated = given.AtEpoch(Epoch);
    // The first three arguments stand for latitude, longitude and height, which play no part
    // between geocentric systems.
    ASSERT_TRUE((dated ? *dated : given).TransformNoThrow(unused, unused, unused, x, y, z));
    EXPECT_LT(std::hypot(x - expected.x, y - expected.y, z - expected.z), Millimetre);
}

void CompareGeographic(const CoordOp &operation, const ProjWitness &theirs, PJ_DIRECTION direction) {
    std::string errorText;
    const auto ours = CreateCoordinateTransformation(&operation, direction == PJ_INV, errorText, "");
    ASSERT_TRUE(ours) << errorText;
    auto [latitude, longitude] = MiddleOf(*operation.extent);
    // Must come before TransformLatLon, which overwrites latitude and longitude. PROJ takes the
    // longitude first, and HUGE_VAL stands for no given time.
    const PJ_LP expected = theirs.Transform(proj_coord(longitude, latitude, 0, HUGE_VAL), direction).lp;
    ASSERT_TRUE(ours->TransformLatLon(latitude, longitude));
    EXPECT_LT(Metres(latitude, longitude, expected), Millimetre);
}

} // namespace

// All that needs no grid files, in the middle of its area.
TEST_F(DatasetTest, TransformationsAgreeWithProj) {
    std::vector<CoordOp *> operations;
    reference->DAO<CoordOp>().Select(operations, SimpleFilter(CannedFilter::AllTransformations));
    std::map<int, int> compared; // by method, 0 for concatenated operations
    for (const CoordOp *const operation : operations) {
        std::string errorText;
        const auto ours = CreateCoordinateTransformation(operation, false, errorText, "");
        // An operation we can't create gets an empty witness and is passed over, not failed. The
        // counts at the end keep the test from passing on nothing.
        const ProjWitness theirs = ours ? ProjWitness::OfOperation(operation->code) : ProjWitness();
        if (!theirs.IsValid() || !operation->extent) {
            continue;
        }
        SCOPED_TRACE(operation->GetCodeAndName(" ") + ", " + theirs.definition);
        const int method = operation->method ? operation->method->code : 0;
        if (!operation->sourceCRS->IsGeocentric()) {
            CompareGeographic(*operation, theirs, PJ_FWD);
            if (IsReversedExactly(method)) {
                CompareGeographic(*operation, theirs, PJ_INV);
            }
        } else if (theirs.definition.find("+proj=cart") == std::string::npos) {
            CompareGeocentric(*operation, *ours, theirs);
        } else {
            continue; // PROJ's older dataset had a geographic target
        }
        // Reached even when a comparison failed, since ASSERT inside a helper leaves that helper
        // alone.
        ++compared[method];
    }
    using namespace MethodCode;
    for (const int method :
         {0, GeocentricTranslationsGeocentric, GeocentricTranslationsGeog2D, PositionVectorGeog2D,
          CoordinateFrameGeog2D, TimeDependentPositionVectorGeocentric, TimeDependentCoordinateFrameGeocentric,
          MolodenskyBadekasCFGeog2D, MolodenskyBadekasPVGeog2D, LongitudeRotation, Geographic2DOffsets}) {
        // At least two comparisons for each listed method. A method that never came up reads as 0
        // here and fails.
        EXPECT_GT(compared[method], 1) << method;
    }
}

// From grid to grid, by one operation that both must take.
TEST_F(DatasetTest, ChainsAgreeWithProj) {
    const struct {
        int source;
        int operation;
        int target;
    } cases[] = {
        {27200, 1564, 3832},  // New Zealand Map Grid to a Mercator projection across the antimeridian
        {23031, 1133, 3571},  // UTM to a polar azimuthal projection
        {27700, 1314, 32631}, // British National Grid to UTM
        {31370, 1609, 3395},  // Lambert 72 to World Mercator
        {28992, 15739, 3035}, // RD New to Lambert's azimuthal projection
    };
    for (const auto &[source, operation, target] : cases) {
        SCOPED_TRACE(source);
        auto &crss = reference->DAO<CoordRefSys>();
        CoordOp *const shift = reference->DAO<CoordOp>().GetByCode(operation);
        // Goes from the source grid back to latitude and longitude, through the shift, and on to
        // the target grid.
        const CustomConcatenatedOperation chain({shift}, crss.GetByCode(source), crss.GetByCode(target), "");
        ASSERT_FALSE(chain.HasError()) << chain.GetErrorText();

        const auto [latitude, longitude] = MiddleOf(*shift->extent);
        // PROJ's side in steps: the source projection gives the starting point, the operation
        // shifts the same angles, and the target projection gives the end. Angles stay in radians
        // throughout.
        const PJ_XY start = ProjWitness::OfEpsgCode(source).Forward(latitude, longitude);
        const PJ_LP shifted =
            ProjWitness::OfOperation(operation).Transform(proj_coord(longitude, latitude, 0, HUGE_VAL)).lp;
        const PJ_XY end = ProjWitness::OfEpsgCode(target).Forward(shifted.phi, shifted.lam);
        std::vector<double> eastings = {start.x};
        std::vector<double> northings = {start.y};
        // The vectors are changed in place, and the result is the number of points transformed.
        ASSERT_EQ(chain.TransformAll(eastings, northings), 1U);
        EXPECT_NEAR(eastings[0], end.x, Millimetre);
        EXPECT_NEAR(northings[0], end.y, Millimetre);
    }
}
