/*
 * Checks when two values, each in its own unit, count as the same value written twice. The
 * tolerance has to absorb the rounding left by a unit conversion and still keep apart values that
 * really differ, over magnitudes from false eastings down to yearly rates.
 */
#include "epsg/entities/same_value.h"
#include "tests/epsg/sample_entities.h"

#include <limits>

#include <gtest/gtest.h>

using namespace Domain::EPSG;
using Samples::Unit;

TEST(AreSameValue, TellsRoundingFromAnotherValue) {
    UOM ppm = Unit(9202, "parts per million", UOMType::Scale, 9201, 1, 1e6);
    UOM coefficient = Unit(9203, "coefficient", UOMType::Scale);
    // A unit without factors converts to 0, so 500000 of it could pass for 0 metres; the row using
    // it expects false.
    UOM unsized = Unit(33000, "no factors", UOMType::Length);
    // Yearly rates become tiny per second: 0.005 / 31556925.445 is about 1.6e-10. 0.005 and 0.006
    // must still differ, so a tolerance fit for plain metres would be too coarse.
    UOM metresPerYear = Unit(1042, "metres per year", UOMType::Length, 1026, 1, 31556925.445);
    UOM millimetresPerYear = Unit(1027, "millimetres per year", UOMType::Length, 1026, 1, 31556925445);
    UOM arcSecondsPerYear = Unit(1043, "arc-seconds per year", UOMType::Angle, 1035, 3.14159265358979, 20448887688360);
    UOM microradian = Unit(9109, "microradian", UOMType::Angle, 9101, 1, 1e6);
    UOM arcSecond = Unit(9104, "arc-second", UOMType::Angle, 9101, 3.14159265358979, 648000);
    // 500000 metres are 1640416.6667 survey feet, so 1640416.67 is a rounding and 1640416.66 is
    // not. 8.5 degrees equal 8.3 in sexagesimal notation, which means 8 degrees 30 minutes, and
    // -180 and 180 degrees are the same meridian.
    const struct {
        double a;
        UOM &unitOfA;
        double b;
        UOM &unitOfB;
        bool areSame;
    } cases[] = {
        {500000, Samples::Metre, 1640416.67, Samples::SurveyFoot, true},
        {500000, Samples::Metre, 1640416.66, Samples::SurveyFoot, false},
        {500000, Samples::Metre, 500000, Samples::Foot, false},
        {0, Samples::Metre, 0, Samples::Foot, true},
        {0, Samples::Metre, 500000, unsized, false},
        {25, Samples::Metre, 25.001, Samples::Metre, false}, // a bin's width
        {-20.489, ppm, -0.000020489, Samples::Unity, true},
        {-20.489, ppm, -20.488, ppm, false},
        {0.9996, Samples::Unity, 0.99960001, Samples::Unity, false},
        {1.2e-11, coefficient, 1.3e-11, coefficient, false},
        {8.5, Samples::Degree, 8.3, Samples::SexagesimalDMS, true},
        {8.5, Samples::Degree, 8.50000002, Samples::Degree, false},
        {-180, Samples::Degree, 180, Samples::Degree, true},
        {-1.9725, microradian, -0.40686, arcSecond, true},
        {-1.9725, microradian, -0.407, arcSecond, false},
        {0.0046, arcSecond, 0.000001278, Samples::Degree, true},
        {0.005, metresPerYear, 5, millimetresPerYear, true},
        {0.005, metresPerYear, 0.006, metresPerYear, false},
        {0.0015, arcSecondsPerYear, 0.0016, arcSecondsPerYear, false},
        {1, Samples::Degree, 1, Samples::Metre, false},
        {std::numeric_limits<double>::quiet_NaN(), Samples::Metre, 0, Samples::Metre, false},
    };
    for (const auto &[a, unitOfA, b, unitOfB, areSame] : cases) {
        EXPECT_EQ(AreSameValue(a, &unitOfA, b, &unitOfB), areSame) << a << ' ' << unitOfA.name << ", " << b;
        // Asked the other way round, the answer must not change, whichever value is the more
        // coarsely rounded one.
        EXPECT_EQ(AreSameValue(b, &unitOfB, a, &unitOfA), areSame) << b << ' ' << unitOfB.name << ", " << a;
    }
    // Zero is the same in metres and feet, but not when a unit is missing.
    EXPECT_FALSE(AreSameValue(0, nullptr, 0, &Samples::Metre));
}
