/*
 * Checks how an ellipsoid completes itself from two of its three defining values, which inputs it
 * refuses, and how long its constants are kept. ComputeConstants fills in the value that was not
 * given and works out the constants in metres. It does so once: later changes to the ellipsoid
 * count only after ResetConstants.
 */
#include "tests/epsg/sample_entities.h"

#include <cmath>

#include <gtest/gtest.h>

using namespace Domain::EPSG;

namespace {

// Zero marks a value that is not given. The ellipsoid keeps a pointer to the unit, so the unit
// must outlive it.
Ellipsoid Make(double semiMajorAxis, double inverseFlattening, double semiMinorAxis, UOM &unit = Samples::Metre) {
    Ellipsoid ellipsoid;
    ellipsoid.semiMajorAxis = semiMajorAxis;
    ellipsoid.inverseFlattening = inverseFlattening;
    ellipsoid.semiMinorAxis = semiMinorAxis;
    ellipsoid.uom = &unit;
    return ellipsoid;
}

} // namespace

// GRS 1980: semi-minor axis and eccentricity as published.
TEST(Ellipsoid, AnyTwoValuesGiveAll) {
    constexpr double A = 6378137;
    constexpr double B = 6356752.3141403558;
    constexpr double InverseFlattening = 298.257222101;
    // Taken by value because ComputeConstants writes to the ellipsoid, and the elements of an
    // initializer list are const.
    for (Ellipsoid ellipsoid : {Make(A, InverseFlattening, 0), Make(A, 0, B), Make(0, InverseFlattening, B)}) {
        ASSERT_TRUE(ellipsoid.ComputeConstants());
        const EllipsoidConstants &c = ellipsoid.constants;
        EXPECT_NEAR(c.a, A, 1e-6);
        EXPECT_NEAR(c.b, B, 1e-6);
        EXPECT_NEAR(c.inverseFlattening, InverseFlattening, 1e-7);
        EXPECT_NEAR(c.e2, 0.00669438002290, 1e-14);
        EXPECT_NEAR(c.ep2, 0.00673949677548, 1e-14);
        EXPECT_NEAR(c.n, 0.00167922039463, 1e-14);
        EXPECT_NEAR(c.e1, 0.00167922039463, 1e-14);
        EXPECT_NEAR(ellipsoid.semiMajorAxis, A, 1e-6);
        EXPECT_NEAR(ellipsoid.semiMinorAxis, B, 1e-6);
        // The three flags add up as integers, so exactly one value may be marked as derived, the
        // one passed as 0.
        EXPECT_EQ(ellipsoid.IsSemiMajorAxisDerived() + ellipsoid.IsSemiMinorAxisDerived() +
                      ellipsoid.IsInverseFlatteningDerived(),
                  1);
    }
}

TEST(Ellipsoid, SpheresAndFeet) {
    Ellipsoid sphere = Make(6371000, 0, 6371000);
    ASSERT_TRUE(sphere.ComputeConstants());
    EXPECT_EQ(sphere.constants.e, 0);
    EXPECT_EQ(sphere.constants.n, 0);
    // Equal axes would make the inverse flattening a division by zero, so 0 stands for it.
    EXPECT_EQ(sphere.constants.inverseFlattening, 0);

    Ellipsoid clarke = Make(20926202, 0, 20854895, Samples::Foot);
    ASSERT_TRUE(clarke.ComputeConstants());
    // The constants are in metres, 20926202 * 0.3048 = 6378306.3696, while the inverse flattening
    // is a ratio of about 293.466 in whatever unit the axes are given.
    EXPECT_NEAR(clarke.constants.a, 20926202 * 0.3048, 1e-6);
    EXPECT_NEAR(clarke.inverseFlattening, 20926202.0 / (20926202 - 20854895), 1e-9);
}

TEST(Ellipsoid, RefusesWhatGivesNoEllipsoid) {
    EXPECT_FALSE(Ellipsoid().ComputeConstants());
    EXPECT_FALSE(Make(6378137, 0, 0).ComputeConstants());
    EXPECT_FALSE(Make(6356752, 0, 6378137).ComputeConstants());
    // An inverse flattening of 1 leaves 1 - 1/1 = 0 to divide the semi-minor axis by. The refusal
    // must not leave a half-finished result, so the missing axis stays 0.
    Ellipsoid flat = Make(0, 1, 6356752);
    EXPECT_FALSE(flat.ComputeConstants());
    EXPECT_EQ(flat.semiMajorAxis, 0);
}

TEST(Ellipsoid, ConstantsStayUntilReset) {
    Ellipsoid ellipsoid = Make(6378137, 298.257222101, 0);
    ASSERT_TRUE(ellipsoid.ComputeConstants());
    ellipsoid.semiMajorAxis = 6378388;
    // Returns true without computing again, so the old axis is still in the constants.
    EXPECT_TRUE(ellipsoid.ComputeConstants());
    EXPECT_EQ(ellipsoid.constants.a, 6378137);
    ellipsoid.ResetConstants();
    EXPECT_TRUE(ellipsoid.ComputeConstants());
    EXPECT_EQ(ellipsoid.constants.a, 6378388);
}
