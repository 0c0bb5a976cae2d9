/*
 * Pins the numeric helpers to results at their edges: halves, negative operands, useless steps,
 * poles, NaN, empty lists and outputs that are also inputs. Several tests walk a table and add the
 * operands to the failure message, which tells the broken row. Results are compared exactly where
 * rounding has to land on one certain double, and within a small tolerance where trigonometry
 * leaves a last-digit error.
 */
#include "foundation/app_constants.h"
#include "foundation/math/math_utils.h"

#include <cmath>
#include <vector>

#include <gtest/gtest.h>

using namespace Utils;

TEST(MathUtils, RoundsHalvesUp) {
    struct {
        double value;
        int decimals;
        // Halves go towards plus infinity: -2.5 gives -2, where std::round would give -3. Negative
        // decimals round left of the point, so 1250 at -2 gives 1300. 1e300 at 12 decimals can't
        // be scaled by 1e12 without overflow and has to come back unchanged.
        double expected;
    } const cases[] = {{2.5, 0, 3},
                       {-2.5, 0, -2},
                       {0.125, 2, 0.13},
                       {-0.125, 2, -0.12},
                       {1234, -2, 1200},
                       {1250, -2, 1300},
                       {6543210.126, 2, 6543210.13},
                       {1e300, 12, 1e300},
                       {6543210.12, 12, 6543210.12}};
    for (const auto &c : cases) {
        EXPECT_EQ(RoundToDecimals(c.value, c.decimals), c.expected) << c.value << " to " << c.decimals;
    }
    // Minus zero equals zero, so EXPECT_EQ couldn't tell them apart. RoundToDecimals has to drop
    // the sign, while RoundHalfUp keeps it.
    EXPECT_FALSE(std::signbit(RoundToDecimals(-0.001, 2)));
    EXPECT_TRUE(std::signbit(RoundHalfUp(-0.4)));
    EXPECT_TRUE(std::isnan(RoundToDecimals(std::nan(""), 2)));
    // Floor means down, not towards zero, which would give -1.25.
    EXPECT_EQ(FloorToDecimals(-1.251, 2), -1.26);
}

TEST(MathUtils, ChecksRanges) {
    const std::vector<int> values = {3, 5, 4};
    EXPECT_TRUE(AllValuesInRange(values, 3, 6));
    // The upper limit is exclusive and the lower one inclusive: 5 fails against 3 to 5, yet 3
    // passes against 3 to 6.
    EXPECT_FALSE(AllValuesInRange(values, 3, 5));
    EXPECT_FALSE(AllValuesInRange(values, 4, 6));
    EXPECT_TRUE(AllValuesInRange({}, 4, 4));
}

TEST(MathUtils, FindsMultiplesOfAStep) {
    struct {
        // A multiple is its own neighbour on both sides. For -7 by 5 the neighbours are -10 and
        // -5, and a step of 0 or less returns the value as it is.
        double value, step, below, above;
    } const cases[] = {{7, 5, 5, 10},      {-7, 5, -10, -5},   {10, 5, 10, 10},
                       {-10, 5, -10, -10}, {7.3, 0, 7.3, 7.3}, {7.3, -1, 7.3, 7.3}};
    for (const auto &c : cases) {
        EXPECT_EQ(FloorToMultiple(c.value, c.step), c.below) << c.value << " by " << c.step;
        EXPECT_EQ(CeilToMultiple(c.value, c.step), c.above) << c.value << " by " << c.step;
    }
}

TEST(MathUtils, CountsDecimals) {
    struct {
        double value;
        // 0.1 + 0.2 is 0.30000000000000004 as a double, but the noise in the last digits doesn't
        // count. 1.5e-6 would need seven decimals written out, yet 4 is expected.
        int expected;
    } const cases[] = {{1.25, 2}, {100, 0}, {0.1 + 0.2, 1}, {-0.0625, 4}, {1.5e-6, 4}};
    for (const auto &c : cases) {
        EXPECT_EQ(CountDecimalPlaces(c.value), c.expected) << c.value;
    }
}

TEST(MathUtils, BringsAnglesNearAReference) {
    struct {
        // Without a reference the angle goes into 0 to 360. With one it moves by a turn when the
        // gap is large: 10 is 340 away from 350 and becomes 370. 100 stays although 460 would be
        // nearer to 350, so this isn't a plain nearest-turn rule. Adding 360 to -1e-20 rounds to
        // 360 itself, which has to come out as 0.
        double value, reference, expected;
    } const cases[] = {
        {-10, App::NullValue, 350}, {730, App::NullValue, 10}, {10, 350, 370}, {350, 10, -10}, {100, 350, 100},
        {-1e-20, App::NullValue, 0}};
    for (const auto &c : cases) {
        double value = c.value;
        UnwrapAngleNear(value, c.reference, 360);
        EXPECT_EQ(value, c.expected) << c.value << " near " << c.reference;
    }
}

TEST(MathUtils, GuardsPolesOfFunctions) {
    EXPECT_EQ(SafeAtan2(0, 0), 0);
    EXPECT_EQ(SafeAtan2(-1, 0), -App::Pi / 2);
    EXPECT_NEAR(SafeAtan2(1, -1), 3 * App::Pi / 4, 1e-15);
    EXPECT_EQ(Cotangent(0), 0);
    EXPECT_NEAR(Cotangent(App::Pi / 4), 1, 1e-15);
    EXPECT_NEAR(Secant(App::Pi / 3), 2, 1e-14);
    // The argument is about -81377. There the textbook log(x + sqrt(x * x + 1)) adds two numbers
    // that nearly cancel, and its error would be far above 1e-14.
    EXPECT_NEAR(ArcSinh(-std::sinh(12.0)), -12, 1e-14);
    EXPECT_NEAR(ArcTanh(std::tanh(0.5)), 0.5, 1e-15);
}

TEST(MathUtils, RotatesClockwise) {
    double x = 0;
    double y = 1;
    // The outputs are the inputs too, so both have to be read before either is written. With x
    // already set to 1, y would come out as -1.
    RotateXY(App::Pi / 2, x, y, x, y); // north becomes east
    EXPECT_NEAR(x, 1, 1e-15);
    EXPECT_NEAR(y, 0, 1e-15);
}

TEST(MathUtils, InterpolatesAndExtends) {
    EXPECT_EQ(LinearInterpolate(0, 10, 0, 1, 2), 20);
    // Both positions are 0, which leaves nothing to divide by, so the first value is returned.
    EXPECT_EQ(LinearInterpolate(1, 3, 0, 0, 5), 1);
    double slope = 0;
    double intercept = 0;
    LineThroughPoints(1, 5, 3, 9, slope, intercept);
    EXPECT_EQ(slope, 2);
    EXPECT_EQ(intercept, 3);
    // Two points above each other have no slope. The result is a level line through the second
    // one, at 9.
    LineThroughPoints(1, 5, 1, 9, slope, intercept);
    EXPECT_EQ(slope, 0);
    EXPECT_EQ(intercept, 9);
}

TEST(MathUtils, ComplexResultMayBeAnOperand) {
    Complex a{1, 2};
    const Complex b{3, -1};
    // Writing a.re before a.im is worked out would spoil the product: 5 * -1 + 2 * 3 gives 1
    // instead of 5.
    ComplexMultiply(a, a, b); // (1 + 2i)(3 - i) = 5 + 5i
    EXPECT_EQ(a.re, 5);
    EXPECT_EQ(a.im, 5);
    ComplexDivide(a, a, b);
    EXPECT_NEAR(a.re, 1, 1e-15);
    EXPECT_NEAR(a.im, 2, 1e-15);
}

TEST(MathUtils, SelectsTheKthSmallest) {
    // NaN takes no rank, so the five numbers left are the 1st to the 5th smallest, with k counted
    // from 1.
    const std::vector<double> values = {5, std::nan(""), 1, 4, 2, 3};
    for (int k = 1; k <= 5; ++k) {
        EXPECT_EQ(SelectKth(k, values), k);
    }
    EXPECT_EQ(values[0], 5);
    EXPECT_EQ(SelectKth(1, {}), 0);
}

TEST(MathUtils, KeepsShotsOnTheInterval) {
    EXPECT_FALSE(IsOnShotInterval(5, false, 7, 0));
    EXPECT_TRUE(IsOnShotInterval(5, true, 7, 1005));
    EXPECT_TRUE(IsOnShotInterval(1, false, 7, 3));
    EXPECT_TRUE(IsOnShotInterval(5, true, 0, 1003));
}

TEST(RoundingGrid, FindsTheNeighbours) {
    struct {
        double origin, step;
        int decimals;
        // The grid runs through the origin: origin 2 and step 5 give -3, 2, 7, and 4.5, halfway,
        // goes up to 7. 0.3 / 0.1 falls just short of 3 in doubles, so a bare floor would put 0.3
        // down to 0.2. A step of 0 leaves just the rounding to decimals.
        double value, below, above, nearest;
    } const cases[] = {
        {2, 5, 0, 3, 2, 7, 2},
        {2, 5, 0, 1, -3, 2, 2},
        {2, 5, 0, 7, 7, 7, 7},
        {2, 5, 0, 4.5, 2, 7, 7},
        {0, 0.1, 1, 0.3, 0.3, 0.3, 0.3},
        {0, 0.1, 1, 1.1, 1.1, 1.1, 1.1},
        {0, 0.1, 1, 0.34, 0.3, 0.4, 0.3},
        {0, 0, 1, 0.34, 0.3, 0.3, 0.3},
    };
    for (const auto &c : cases) {
        RoundingGrid grid;
        grid.Set(c.origin, c.step, c.decimals);
        EXPECT_EQ(grid.Below(c.value), c.below) << c.value;
        EXPECT_EQ(grid.Above(c.value), c.above) << c.value;
        EXPECT_EQ(grid.Nearest(c.value), c.nearest) << c.value;
    }
}
