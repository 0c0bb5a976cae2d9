/*
 * Tests CRSs built from sample entities: validation messages, search kinds, axis names, the
 * projection summary and the resolution of coordinates. Most tests start from the Lambert-93
 * sample, whose parts are linked by pointers, so changing the unit of its axis changes what the
 * CRS reports. Each test makes its own sample for that reason. ComputeCRSResolution also leaves
 * the number of decimals behind in the CRS, so the order of calls matters in its test.
 */
#include "epsg/entities/crs_resolution.h"
#include "tests/epsg/sample_entities.h"

#include <gtest/gtest.h>

using namespace Domain::EPSG;
using Samples::Value;

TEST(CoordRefSys, MissingPartsAreNamed) {
    // The messages are compared as lists, so their order counts as well as their wording.
    const std::pair<CRSKind, std::vector<std::string>> cases[] = {
        {CRSKind::Compound, {"horizontal CRS is missing", "vertical CRS is missing"}},
        {CRSKind::Projected,
         {"coordinate system is missing", "base geographic CRS is missing", "projection is missing"}},
        {CRSKind::Geographic2D, {"coordinate system is missing", "datum is missing"}},
    };
    for (const auto &[kind, errors] : cases) {
        CoordRefSys crs;
        crs.kind = kind;
        crs.Validate();
        EXPECT_EQ(crs.GetErrors(), errors);
    }
    CoordSys plane;
    plane.dimension = 2;
    plane.Validate();
    EXPECT_EQ(plane.GetErrors(), (std::vector<std::string>{"axis 1 is missing", "axis 2 is missing"}));
}

TEST(CoordRefSys, KindsPassSearches) {
    const struct {
        CRSKind kind;
        const char *passes; // one character for each search, from Any on, and one beyond the last
    } cases[] = {
        {CRSKind::Geographic2D, "11011100 "}, {CRSKind::Geographic3D, "11001100 "}, {CRSKind::Projected, "10111100 "},
        {CRSKind::Geocentric, "10000100 "},   {CRSKind::Vertical, "10000010 "},     {CRSKind::Engineering, "10000001 "},
        {CRSKind::Compound, "10000000 "},
    };
    for (const auto &[kind, passes] : cases) {
        CoordRefSys crs;
        crs.kind = kind;
        // The search number is the index into the text. A vertical CRS with "10000010 " passes
        // searches 0 and 6 only. The blank at index 8 demands that a number beyond the last search
        // admits nothing.
        for (int search = 0; search < 9; ++search) {
            EXPECT_EQ(crs.MatchesKindFilter(CRSSearchKind(search)), passes[search] == '1')
                << CRSKindName(kind) << " " << search;
        }
    }
}

TEST(CoordRefSys, AxesAreKnownByName) {
    Samples::Lambert93 lambert;
    EXPECT_TRUE(lambert.axis.IsEastingAxis());
    EXPECT_FALSE(lambert.axis.IsNorthingAxis());
    // The role of an axis follows its current name, so renaming the easting axis turns it into a
    // latitude axis.
    lambert.axis.SetName("Geodetic latitude");
    EXPECT_TRUE(lambert.axis.IsLatitudeAxis());
    EXPECT_FALSE(lambert.axis.IsLongitudeAxis());
    // An axis without a name has to be handled too, and is no latitude.
    EXPECT_FALSE(CoordAxis().IsLatitudeAxis());
}

TEST(CoordRefSys, ProjectionSummary) {
    Samples::Lambert93 lambert;
    const Domain::ProjectionSummary summary = lambert.crs.GetProjectionSummary();
    EXPECT_EQ(summary.crs, (Domain::EntitySummary{2154, "RGF93 / Lambert-93"}));
    EXPECT_EQ(summary.baseCrs, (Domain::EntitySummary{4171, "RGF93"}));
    EXPECT_EQ(summary.datum.code, 6171);
    EXPECT_EQ(summary.ellipsoid.semiMajorAxis, 6378137);
    EXPECT_EQ(summary.method.code, 9802);
    // The rows follow the order of the method's parameters, with angles in degrees and lengths in
    // the unit of the axis.
    const std::vector<Domain::ParmSummary> expected = {
        {{8821, "Latitude of false origin"}, "46.50000000", 9102},
        {{8822, "Longitude of false origin"}, "3.00000000", 9102},
        {{8823, "Latitude of 1st standard parallel"}, "49.00000000", 9102},
        {{8824, "Latitude of 2nd standard parallel"}, "44.00000000", 9102},
        {{8826, "Easting at false origin"}, "700000.0", 9001},
        {{8827, "Northing at false origin"}, "6600000.0", 9001},
    };
    EXPECT_EQ(summary.parameters, expected);

    EXPECT_TRUE(lambert.rgf93Geographic.GetProjectionSummary().parameters.empty());
    // Compares addresses: the projected CRS has to return the datum object of the sample itself.
    EXPECT_EQ(lambert.crs.GetDatum(), &lambert.rgf93);
}

TEST(CoordRefSys, ProjectionSummaryInFeetAndGrads) {
    Samples::Lambert93 lambert;
    // Each part gets its own unit here, to show which target each one is converted to. The
    // ellipsoid goes to metres and the prime meridian to degrees, 2.5969213 * 0.9 = 2.33722917,
    // but false easting and northing go to the feet of the axis.
    lambert.axis.uom = &Samples::Foot;
    lambert.grs80.uom = &Samples::Foot;
    lambert.grs80.semiMajorAxis = 20926202;
    lambert.greenwich.greenwichLongitude = 2.5969213; // Paris
    lambert.greenwich.uom = &Samples::Grad;
    // 52 grads are 52 * 0.9 = 46.8 degrees, and 304.8 metres are 304.8 / 0.3048 = 1000 feet. 8822
    // and 8824 are left out on purpose.
    lambert.projection.parmValues = {Value(8821, 52, Samples::Grad), Value(8823, 49.5, Samples::Degree),
                                     Value(8826, 304.8, Samples::Metre), Value(8827, 5000.25, Samples::Foot)};
    const Domain::ProjectionSummary summary = lambert.crs.GetProjectionSummary();
    EXPECT_NEAR(summary.ellipsoid.semiMajorAxis, 20926202 * 0.3048, 1e-6);
    EXPECT_NEAR(summary.primeMeridian.longitude, 2.33722917, 1e-12);
    EXPECT_EQ(summary.linearUnitFactor, 0.3048);
    const std::vector<Domain::ParmSummary> &rows = summary.parameters;
    ASSERT_EQ(rows.size(), 6u);
    EXPECT_EQ(rows[0].value, "46.80000000");
    // A missing parameter keeps its row with an empty text, so the rows after it do not move up.
    EXPECT_EQ(rows[1].value, "");
    EXPECT_EQ(rows[2].value, "49.50000000");
    EXPECT_EQ(rows[4].value, "1000.0");
    EXPECT_EQ(rows[4].unitCode, 9002);
    EXPECT_EQ(rows[5].value, "5000.25");
}

TEST(CRSResolution, ShowsTheGroundResolution) {
    Samples::Lambert93 lambert;
    EXPECT_EQ(ComputeCRSResolution(&lambert.crs, 0.01, {}), 0.01);
    lambert.axis.uom = &Samples::Kilometre;
    EXPECT_EQ(ComputeCRSResolution(&lambert.crs, 0.01, {}), 1e-5);
    // One degree on the ellipsoid is about 111319.5 metres, so 0.01 metres are 0.01 / 111319.5 =
    // 8.983e-8 degrees.
    EXPECT_NEAR(ComputeCRSResolution(&lambert.rgf93Geographic, 0.01, {}), 8.983e-8, 1e-11);
    // The call above has set this as a side effect. It must be read before the next call for the
    // same CRS replaces it.
    EXPECT_EQ(lambert.rgf93Geographic.GetDecimals(), 8);

    CoordRefSys compound;
    compound.horizontalCRS = &lambert.rgf93Geographic;
    EXPECT_NEAR(ComputeCRSResolution(&compound, 1, {}), 8.983e-6, 1e-9);
    // The compound CRS passed the work on to its horizontal part, whose decimals went from 8 to 6
    // for the coarser resolution of one metre.
    EXPECT_EQ(lambert.rgf93Geographic.GetDecimals(), 6);

    CoordRefSys grid;
    grid.code = 40000;
    grid.kind = CRSKind::Engineering;
    // Without an operation that describes the grid, the resolution is returned as it came.
    EXPECT_EQ(ComputeCRSResolution(&grid, 0.01, {}), 0.01);
    CoordOpMethod method = Samples::Method(9666, "P6 bin grid", {});
    CoordOp operation;
    operation.type = CoordOpType::Transformation;
    operation.method = &method;
    // This code ties the operation to the grid, as it equals the code of the CRS above.
    operation.sourceCRSCode = 40000;
    operation.parmValues = {Value(8738, 12.5, Samples::Metre), Value(8739, 25, Samples::Metre)};
    // The wider bin decides: 0.01 / 25 = 4e-4, where 12.5 would give 8e-4. The null entry in the
    // list must be skipped.
    EXPECT_EQ(ComputeCRSResolution(&grid, 0.01, {nullptr, &operation}), 4e-4);

    EXPECT_EQ(ComputeCRSResolution(nullptr, 0.01, {}), 0.01);
    // A resolution of 0 falls back to 0.01, and the kilometres of the axis are not applied to it.
    EXPECT_EQ(ComputeCRSResolution(&lambert.crs, 0, {}), 0.01);
    // Still the 5 decimals from the call in kilometres, 1e-5, so the fallback has not overwritten
    // them.
    EXPECT_EQ(lambert.crs.GetDecimals(), 5);
}

TEST(CRSResolution, UTMZone) {
    // "UTM zone " takes nine characters and the zone starts at the tenth, with its case kept. A
    // name without these words gives an empty text; cutting "Lambert-93" there would give "3".
    EXPECT_EQ(UTMZoneFromName("UTM zone 31N"), "31N");
    EXPECT_EQ(UTMZoneFromName("utm zone 5s"), "5s");
    EXPECT_EQ(UTMZoneFromName("Lambert-93"), "");
    EXPECT_EQ(UTMZoneFromName("ED50 / UTM zone 31N"), "M zone 31N"); // always cut at the tenth character
}
