/*
 * Checks the datum and projection records of UKOOA files: how names are cut and cleaned, how
 * shifts are converted on being set, how WGS 84 and NAD83 are recognised, and which ellipsoids
 * give usable constants. The Datum helper fills in name, axis and inverse flattening, and leaves
 * the other fields at their defaults.
 */
#include "epsg/ukooa/ukooa_datum.h"

#include <gtest/gtest.h>

using namespace Domain;

namespace {

datum_struct Datum(std::string name, double semiMajorAxis, double inverseFlattening) {
    datum_struct datum;
    datum.name = std::move(name);
    datum.semi_major_axis = semiMajorAxis;
    datum.inverse_flattening = inverseFlattening;
    return datum;
}

} // namespace

TEST(UkooaDatum, KeepsNamesAsLongAsTheFormatAllows) {
    datum_struct datum;
    // 25 characters are cut to 18, in the middle of the year.
    datum.SetName("European Datum 1950 North");
    EXPECT_EQ(datum.name, "European Datum 195");
    // Written past SetName, as raw bytes. GetName strips the blanks and turns the single byte D8,
    // Latin-1 for Ø, into UTF-8.
    datum.name = "  ED\xD8      ";
    EXPECT_EQ(datum.GetName(), "EDØ");
    projection_struct projection;
    projection.name = " UTM 31 ";
    EXPECT_EQ(projection.GetName(), "UTM 31");
}

TEST(UkooaDatum, StoresShifts) {
    datum_struct datum;
    datum.SetRotationX(1.0);
    datum.SetRotationZ(-0.554);
    datum.SetScalePpm(-4.5993);
    // Rotations are set in arc-seconds and kept in radians. EXPECT_EQ asks for the rounded factor
    // itself, not for pi / 648000. The scale is kept as a factor: 1 - 4.5993e-6.
    EXPECT_EQ(datum.rx, 4.8481368e-06);
    EXPECT_DOUBLE_EQ(datum.rz, -0.554 * 4.8481368e-06);
    EXPECT_DOUBLE_EQ(datum.scale, 0.9999954007);
}

// Name and ellipsoid must both fit. Outer blanks and a backslash pass, but lower case, a
// millimetre more on the axis or the flattening of NAD83 under the name WGS 84 don't.
TEST(UkooaDatum, RecognisesWGS84AndNAD83) {
    const struct {
        const char *name;
        double semiMajorAxis, inverseFlattening;
        bool isWGS84, isNAD83;
    } cases[] = {
        {" WGS 84 ", 6378137, 298.257223563, true, false}, {"WGS\\84", 6378137, 298.257223563, true, false},
        {"wgs 84", 6378137, 298.257223563, false, false},  {"WGS 84", 6378137.001, 298.257223563, false, false},
        {"WGS 84", 6378137, 298.2572, false, false},       {"NAD83", 6378137, 298.257222101, false, true},
        {"WGS 84", 6378137, 298.257222101, false, false},  {"WGS 1984", 6378137, 298.257223563, false, false},
    };
    for (const auto &[name, semiMajorAxis, inverseFlattening, isWGS84, isNAD83] : cases) {
        const datum_struct datum = Datum(name, semiMajorAxis, inverseFlattening);
        EXPECT_EQ(IsWGS84Datum(datum), isWGS84) << name;
        EXPECT_EQ(IsNAD83Datum(datum), isNAD83) << name;
    }
}

TEST(UkooaDatum, ComputesTheConstantsOfAnEllipsoid) {
    datum_struct datum = Datum("WGS 84", 6378137, 298.257223563);
    ASSERT_TRUE(ComputeEllipsoidConstants(datum));
    EXPECT_DOUBLE_EQ(datum.semi_minor_axis, 6356752.314245179);
    EXPECT_NEAR(datum.e2, 0.006694379990141316, 1e-17);
    EXPECT_NEAR(datum.e, 0.08181919084262149, 1e-16);
    EXPECT_NEAR(datum.ep2, 0.006739496742276474, 1e-15);
    EXPECT_NEAR(datum.n, 0.0016792203863837045, 1e-18);
    EXPECT_DOUBLE_EQ(datum.meridian_a0, 1.000000704945401);
    EXPECT_DOUBLE_EQ(datum.meridian_a2, 0.002518829691756697);
    EXPECT_DOUBLE_EQ(datum.meridian_a4, 2.643542923364312e-06);
    EXPECT_DOUBLE_EQ(datum.meridian_a6, 3.452628898842889e-09);
    EXPECT_DOUBLE_EQ(datum.meridian_a8, 4.89183032831161e-12);
}

TEST(UkooaDatum, RefusesImpossibleEllipsoids) {
    // The polar axis is a * (1 - 1 / f): an inverse flattening of 1 makes it 0, and 0.5 makes it
    // -a. The negative one would make it longer than the equatorial axis.
    const std::pair<double, double> cases[] = {{6378137, 0}, {0, 298}, {6378137, 1}, {6378137, 0.5}, {6378137, -300}};
    for (const auto &[semiMajorAxis, inverseFlattening] : cases) {
        datum_struct datum = Datum("", semiMajorAxis, inverseFlattening);
        EXPECT_FALSE(ComputeEllipsoidConstants(datum)) << semiMajorAxis << " " << inverseFlattening;
    }
    datum_struct vertical = Datum("MSL", 6378137, 298);
    vertical.spheroid = "VERTICAL";
    EXPECT_FALSE(ComputeEllipsoidConstants(vertical));
    // The word is compared as it stands, so with a blank behind it the datum counts as an ordinary
    // ellipsoid.
    vertical.spheroid = "VERTICAL ";
    EXPECT_TRUE(ComputeEllipsoidConstants(vertical));
}

// Types run from 1 to 13; numbers on either side give an empty name.
TEST(UkooaDatum, NamesProjectionTypes) {
    EXPECT_EQ(UkooaProjectionTypeName(1), "UTM North");
    EXPECT_EQ(UkooaProjectionTypeName(13), "American Polyconic");
    EXPECT_EQ(UkooaProjectionTypeName(0), "");
    EXPECT_EQ(UkooaProjectionTypeName(14), "");
    EXPECT_EQ(UkooaProjectionTypeName(-1), "");
}
