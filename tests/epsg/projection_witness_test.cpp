/*
 * Compares the projections of CreateProjection with those of PROJ over whole areas, both ways and
 * to a millimetre. Compare does the work for one CRS and one ProjWitness on a grid of points. The
 * first test feeds it a table of CRSs with PROJ definitions written by hand, so that each
 * supported method is met; the second takes CRSs from the dataset and builds the witness from
 * PROJ's own database by code. Both sides get the same radians, counted from the prime meridian of
 * the CRS.
 */
#include "epsg/projections/projection.h"
#include "foundation/app_constants.h"
#include "tests/epsg/dataset.h"
#include "tests/epsg/proj_witness.h"
#include "tests/epsg/sample_projected_crs.h"

#include <cmath>
#include <map>
#include <set>

using namespace Domain::EPSG;
using Samples::ProjectedCRS;

namespace {

// Compares some points of an area, in degrees, and the way back from them.
void Compare(const CoordRefSys &crs, const ProjWitness &witness, double south, double north, double west, double east,
             double primeMeridian = 0) {
    // In metres. Grid coordinates and angles are converted to metres before they are compared with
    // it.
    constexpr double Millimetre = 0.001;
    // Four steps make five rows and five columns, so 25 points with the edges of the area among
    // them.
    constexpr int Steps = 4;
    std::string errorText;
    const auto projection = CreateProjection(&crs, errorText);
    ASSERT_TRUE(projection) << errorText;
    ASSERT_TRUE(witness.IsValid());
    // With it the tolerance is the same length on the ground for grids in feet or other units.
    const double metresPerUnit = crs.GetLinearUnitFactor();
    for (int row = 0; row <= Steps; ++row) {
        for (int column = 0; column <= Steps; ++column) {
            const double latitude = (south + (north - south) * row / Steps) * App::DegToRad;
            // The bounds count from Greenwich, so the prime meridian is taken off. The remainder
            // brings the result to -180 to 180: with the bounds 100 and 290, the last column
            // becomes -70.
            const double longitude =
                std::remainder(west + (east - west) * column / Steps - primeMeridian, 360) * App::DegToRad;
            double easting = 0;
            double northing = 0;
            // An assertion here leaves Compare but not the test that called it, which goes on with
            // its next CRS.
            ASSERT_TRUE(projection->GeographicToGrid(latitude, longitude, easting, northing));
            const PJ_XY expected = witness.Forward(latitude, longitude);
            EXPECT_NEAR(easting * metresPerUnit, expected.x * metresPerUnit, Millimetre);
            EXPECT_NEAR(northing * metresPerUnit, expected.y * metresPerUnit, Millimetre);

            double backLatitude = 0;
            double backLongitude = 0;
            ASSERT_TRUE(projection->GridToGeographic(easting, northing, backLatitude, backLongitude));
            // On the antimeridian 180 may come back as -180; the remainder makes that difference
            // zero. The cosine turns the angle into a length along the parallel and takes the
            // weight from the longitude at a pole, where it can have any value.
            const double eastError =
                std::remainder(backLongitude - longitude, 2 * App::Pi) * std::cos(latitude) * 6378137;
            EXPECT_NEAR((backLatitude - latitude) * 6378137, 0, Millimetre);
            EXPECT_NEAR(eastError, 0, Millimetre);
            // HasFailure looks at the whole test, not just at this call. After a failure, the
            // calls for later CRSs stop at their first point, too.
            if (testing::Test::HasFailure()) {
                return; // one point tells enough
            }
        }
    }
}

} // namespace

TEST(ProjectionWitness, AgreesWithEveryMethod) {
    // Each row says the same thing twice, as EPSG parameters and as a PROJ definition, so the two
    // have to be changed together. Method 9808 counts westwards: PROJ adds x_0 first and then
    // turns the axis, so the false value 100000 is written as -100000. For 9812 +no_uoff keeps the
    // origin away from the centre, where 9815 has it. In the last row y_0 is the false northing
    // 200000 less the 2499363.487831 m from the pole to the standard parallel.
    const struct {
        ProjectedCRS crs;
        const char *witness;
        // Degrees from Greenwich. East may exceed 180 for an area across the antimeridian.
        double south, north, west, east;
    } cases[] = {
        {{Samples::WGS84, 9801, {{8801, -33}, {8802, 18}, {8805, 0.9999}, {8806, 1000}, {8807, 2000}}},
         "+proj=lcc +lat_1=-33 +lat_0=-33 +lon_0=18 +k_0=0.9999 +x_0=1000 +y_0=2000 +ellps=WGS84",
         -40,
         -20,
         10,
         30},
        {{Samples::WGS84, 9802, {{8821, -32}, {8822, 135}, {8823, -28}, {8824, -36}, {8826, 1000000}, {8827, 2000000}}},
         "+proj=lcc +lat_0=-32 +lon_0=135 +lat_1=-28 +lat_2=-36 +x_0=1000000 +y_0=2000000 +ellps=WGS84",
         -45,
         -10,
         110,
         155},
        {{Samples::WGS84, 9804, {{8801, 0}, {8802, 150}, {8805, 1}, {8806, 0}, {8807, 0}}},
         "+proj=merc +lon_0=150 +ellps=WGS84",
         -60,
         66,
         100,
         290},
        {{Samples::Krassowsky1940, 9805, {{8823, 42}, {8802, 51}, {8806, 0}, {8807, 0}}},
         "+proj=merc +lat_ts=42 +lon_0=51 +ellps=krass",
         36,
         48,
         46,
         55},
        {{Samples::GRS80, 9806, {{8801, 31}, {8802, 35}, {8806, 170000}, {8807, 1126000}}},
         "+proj=cass +lat_0=31 +lon_0=35 +x_0=170000 +y_0=1126000 +ellps=GRS80",
         29,
         34,
         32,
         38},
        {{Samples::WGS84, 9807, {{8801, 0}, {8802, 177}, {8805, 0.9996}, {8806, 500000}, {8807, 10000000}}},
         "+proj=utm +zone=60 +south +ellps=WGS84",
         -80,
         0,
         171,
         183},
        {{Samples::WGS84, 9808, {{8801, 0}, {8802, 29}, {8805, 1}, {8806, 100000}, {8807, 0}}},
         "+proj=tmerc +lon_0=29 +x_0=-100000 +ellps=WGS84 +axis=wsu",
         -35,
         -20,
         26,
         32},
        {{Samples::Bessel1841, 9809, {{8801, 52}, {8802, 5}, {8805, 0.9999079}, {8806, 155000}, {8807, 463000}}},
         "+proj=sterea +lat_0=52 +lon_0=5 +k_0=0.9999079 +x_0=155000 +y_0=463000 +ellps=bessel",
         50,
         54,
         3,
         8},
        {{Samples::WGS84, 9810, {{8801, -90}, {8802, 0}, {8805, 0.994}, {8806, 2000000}, {8807, 2000000}}},
         "+proj=stere +lat_0=-90 +k_0=0.994 +x_0=2000000 +y_0=2000000 +ellps=WGS84",
         -90,
         -60,
         -180,
         180},
        {{Samples::International1924, 9811, {{8801, -41}, {8802, 173}, {8806, 2510000}, {8807, 6023150}}},
         "+proj=nzmg +lat_0=-41 +lon_0=173 +x_0=2510000 +y_0=6023150 +ellps=intl",
         -47,
         -34,
         166,
         179},
        {{Samples::GRS80,
          9812,
          {{8811, 45}, {8812, -86}, {8813, 337}, {8814, 337}, {8815, 0.9996}, {8806, 0}, {8807, 0}}},
         "+proj=omerc +no_uoff +lat_0=45 +lonc=-86 +alpha=337 +gamma=337 +k=0.9996 +ellps=GRS80",
         41,
         49,
         -91,
         -82},
        {{Samples::GRS80,
          9815,
          {{8811, -19}, {8812, 46}, {8813, 19}, {8814, 19}, {8815, 0.9995}, {8816, 0}, {8817, 0}}},
         "+proj=omerc +lat_0=-19 +lonc=46 +alpha=19 +gamma=19 +k=0.9995 +ellps=GRS80",
         -26,
         -12,
         43,
         51},
        {{Samples::GRS80, 9818, {{8801, 0}, {8802, -54}, {8806, 5000000}, {8807, 10000000}}},
         "+proj=poly +lon_0=-54 +x_0=5000000 +y_0=10000000 +ellps=GRS80",
         -36,
         8,
         -74,
         -26},
        {{Samples::GRS80, 9820, {{8801, 52}, {8802, 10}, {8806, 4321000}, {8807, 3210000}}},
         "+proj=laea +lat_0=52 +lon_0=10 +x_0=4321000 +y_0=3210000 +ellps=GRS80",
         24,
         84,
         -35,
         45},
        {{Samples::WGS84, 9820, {{8801, 90}, {8802, -150}, {8806, 0}, {8807, 0}}},
         "+proj=laea +lat_0=90 +lon_0=-150 +ellps=WGS84",
         45,
         90,
         -180,
         180},
        {{Samples::WGS84, 9820, {{8801, -90}, {8802, 0}, {8806, 0}, {8807, 0}}},
         "+proj=laea +lat_0=-90 +ellps=WGS84",
         -90,
         -30,
         -180,
         180},
        {{Samples::GRS80, 9822, {{8821, -20}, {8822, -60}, {8823, -5}, {8824, -42}, {8826, 0}, {8827, 0}}},
         "+proj=aea +lat_0=-20 +lon_0=-60 +lat_1=-5 +lat_2=-42 +ellps=GRS80",
         -56,
         12,
         -82,
         -34},
        {{Samples::WGS84, 9829, {{8832, 70}, {8833, -45}, {8806, 0}, {8807, 0}}},
         "+proj=stere +lat_0=90 +lat_ts=70 +lon_0=-45 +ellps=WGS84",
         60,
         90,
         -180,
         180},
        // PROJ lacks variant C. It is variant B with its origin on the standard parallel, this far from the pole:
        // a cos(67) / sqrt(1 - e2 sin2(67)).
        {{Samples::International1924, 9830, {{8832, -67}, {8833, 140}, {8826, 300000}, {8827, 200000}}},
         "+proj=stere +lat_0=-90 +lat_ts=-67 +lon_0=140 +x_0=300000 +y_0=-2299363.487831 +ellps=intl",
         -67,
         -66,
         136,
         142},
    };
    // A set, because method 9820 has three rows: oblique and at either pole.
    std::set<int> methods;
    for (const auto &[crs, witness, south, north, west, east] : cases) {
        SCOPED_TRACE(witness);
        methods.insert(crs.method.code);
        Compare(crs.crs, ProjWitness(witness), south, north, west, east);
    }
    // Fails when a method becomes supported without getting a row in the table. It compares the
    // numbers of methods, not their codes.
    EXPECT_EQ(methods.size(), SupportedProjectionMethodCodes().size());
}

// With PROJ's own copy of the dataset, so that parameters, units and ellipsoids are compared as well.
TEST_F(DatasetTest, ProjectedCRSsAgreeWithProj) {
    // How many CRSs of a method are compared before the test begins to pick, which keeps methods
    // with very many CRSs from taking up the run.
    constexpr int Many = 60;
    std::vector<CoordRefSys *> crss;
    reference->DAO<CoordRefSys>().Select(crss);
    std::map<int, int> crssOfMethod;
    int compared = 0;
    for (const CoordRefSys *crs : crss) {
        const Extent *const area = crs->extent;
        // Deprecated ones may lack an area or have parameters that can't be computed.
        if (!crs->IsProjected() || crs->metaData.deprecated || !area) {
            continue;
        }
        const int method = crs->projection->method->code;
        const auto supported = SupportedProjectionMethodCodes();
        // The count goes up only for supported methods, as the right side isn't evaluated for
        // others. The first 60 CRSs of a method are taken, and after them those whose code ends in
        // 0: 32630 would stay and 32631 be skipped.
        if (std::find(supported.begin(), supported.end(), method) == supported.end() ||
            (++crssOfMethod[method] > Many && crs->code % 10 != 0)) {
            continue;
        }
        const ProjWitness witness = ProjWitness::OfEpsgCode(crs->code);
        if (!witness.IsValid()) { // newer than PROJ's copy
            continue;
        }
        SCOPED_TRACE(crs->GetCodeAndName(": "));
        const PrimeMeridian &meridian = *crs->baseCRS->GetDatum()->primeMeridian;
        // An area across the antimeridian has its east bound below its west bound. From 166 to
        // -176 the east becomes 184, so that the points run through the area and not round the
        // rest of the earth.
        const double east = area->eastBoundLon + (area->eastBoundLon < area->westBoundLon ? 360 : 0);
        // The meridian's longitude may be stored in another unit, such as grads. It goes through
        // radians to the degrees that Compare subtracts.
        Compare(*crs, witness, area->southBoundLat, area->northBoundLat, area->westBoundLon, east,
                meridian.uom->ToStandardUnit(meridian.greenwichLongitude) * App::RadToDeg);
        ++compared;
    }
    // CRSs without a valid witness are passed over silently. If PROJ didn't find its database,
    // nothing would be compared and the loop would still succeed; this bound makes that a failure.
    EXPECT_GT(compared, 500);
}
