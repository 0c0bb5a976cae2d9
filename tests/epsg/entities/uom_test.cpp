/*
 * Checks how units convert values and texts. Most units convert by factors, the sexagesimal ones
 * by the position of their digits, which needs carrying and rules out some numbers. Texts written
 * for a value must read back as that same value, with a decimal point even under a German locale.
 */
#include "tests/epsg/sample_entities.h"
#include "tests/support/german_locale.h"

#include <cmath>
#include <numbers>

#include <gtest/gtest.h>

using namespace Domain::EPSG;

namespace {

constexpr double Degrees = std::numbers::pi / 180;

} // namespace

TEST(UOM, ConvertsByFactorsAndByNotation) {
    const struct {
        UOM unit;
        double value;
        double standard;
    } cases[] = {
        {Samples::Metre, 12.5, 12.5},
        {Samples::Foot, 100, 30.48},
        {Samples::Degree, 180, std::numbers::pi},
        {Samples::DMSH, 52.5, 52.5 * Degrees},
        {Samples::Unit(9203, "coefficient", UOMType::Scale), 3.5e-7, 3.5e-7},
        {Samples::Unit(33000, "no factors", UOMType::Length), 5, 0},
        {Samples::SexagesimalDMS, 12.3045, (12 + 30 / 60.0 + 45 / 3600.0) * Degrees},
        {Samples::SexagesimalDMS, -12.3045, -(12 + 30 / 60.0 + 45 / 3600.0) * Degrees},
        {Samples::SexagesimalDMS, 46.3, 46.5 * Degrees},
        {Samples::SexagesimalDMS, -0.3, -0.5 * Degrees},
        {Samples::SexagesimalDMS, 149.003346139, (149 + 33.46139 / 3600) * Degrees},
        {Samples::SexagesimalDMS, 46.4010734158, (46 + 40 / 60.0 + 10.734158 / 3600) * Degrees},
        {Samples::Unit(9111, "sexagesimal DM", UOMType::Angle), 45.3, 45.5 * Degrees},
        {Samples::Unit(9121, "sexagesimal DMS.s", UOMType::Angle), 123045.25,
         (12 + 30 / 60.0 + 45.25 / 3600) * Degrees},
    };
    // In sexagesimal DMS 12.3045 means 12 degrees 30 minutes 45 seconds, 12 + 30/60 + 45/3600 =
    // 12.5125 degrees, and digits after the fourth are decimals of a second. For -0.3 the whole
    // degrees are 0 and carry no sign, yet the result must be minus half a degree.
    for (const auto &[unit, value, standard] : cases) {
        EXPECT_NEAR(unit.ToStandardUnit(value), standard, 1e-14 * std::abs(standard)) << unit.name << " " << value;
        // A unit without factors gives 0, from which there is no way back to the 5.
        if (standard != 0) {
            EXPECT_NEAR(unit.FromStandardUnit(standard), value, 1e-11 * std::abs(value)) << unit.name << " " << value;
        }
    }
    EXPECT_NEAR(UOM::ConvertValue(Samples::SurveyFoot, Samples::Foot, 1000), 1000.002000004, 1e-9);
}

TEST(UOM, SexagesimalDigitsCarry) {
    // 0.016666666666 degrees are 59.9999999976 seconds. Rounding gives 60, which the notation
    // cannot hold, so it becomes one more minute: 12.01 and not 12.0060.
    EXPECT_EQ(Samples::SexagesimalDMS.FromStandardUnit(12.016666666666 * Degrees), 12.01);
    EXPECT_EQ(Samples::SexagesimalDMS.FromStandardUnit(12.5999999999 * Degrees), 12.36);
    // Here the carry runs through seconds and minutes into the degrees, and away from zero for a
    // negative angle.
    EXPECT_EQ(Samples::SexagesimalDMS.FromStandardUnit(-12.9999999999 * Degrees), -13);
}

TEST(UOM, ValuesAsTexts) {
    // Makes the comma the decimal mark of the locale while the test runs, so that formatting which
    // depends on the locale would show.
    const GermanLocale german;
    const struct {
        UOM unit;
        double value;
        const char *text;
    } cases[] = {
        {Samples::Metre, 1.5, "1.500"},
        {Samples::Metre, 1.23456, "1.23456"},
        {Samples::Kilometre, 1.5, "1.500000"},
        {Samples::Degree, 12.5, "12.50000000"},
        {Samples::Unity, 0.9996, "0.999600"},
        {Samples::Unity, 0.999950799, "0.999950799"},
        {Samples::SexagesimalDMS, 46.3, "46.3"},
        {Samples::Unit(9203, "coefficient", UOMType::Scale, 9201, 1, 1), 5.68797e-08, "5.68797E-8"},
        {Samples::DMSH, -3.25, "003 15 00.000000 W"},
        {Samples::Unit(1024, "bin", UOMType::Scale, 9201, 1, 1), 5, "5.000"},
    };
    for (const auto &[unit, value, text] : cases) {
        // The axis matters for units written with a hemisphere letter: as a longitude -3.25 gets W
        // and three digits for the degrees.
        EXPECT_EQ(unit.ValueToText(value, AxisKind::Longitude), text);
        EXPECT_EQ(unit.ValueFromText(text), value) << text;
    }
    // 75 minutes and, below, 60 seconds do not exist in the notation and are refused, not carried
    // over.
    EXPECT_FALSE(Samples::SexagesimalDMS.ValueFromText("46.75"));
    EXPECT_FALSE(Samples::SexagesimalDMS.ValueFromText("46.3060"));
    EXPECT_EQ(Samples::Unity.ValueFromText("0,9996"), 0.9996);
    EXPECT_FALSE(Samples::Unity.ValueFromText("0.9996 m"));
    // Text that cannot be read in the first unit comes back unchanged, so what was typed is not
    // lost.
    EXPECT_EQ(UOM::ConvertText(Samples::Degree, Samples::DMSH, "3 E"), "3 E");
    EXPECT_EQ(UOM::ConvertText(Samples::Degree, Samples::DMSH, ""), "");
    EXPECT_EQ(UOM::ConvertText(Samples::SexagesimalDMS, Samples::DMSH, "46.3", AxisKind::Latitude),
              "46 30 00.000000 N");
    EXPECT_EQ(UOM::ConvertText(Samples::DMSH, Samples::Degree, "52 30 00 N"), "52.50000000") << "without noise";
    const UOM perYear = Samples::Unit(1043, "arc-seconds per year", UOMType::Angle, 1035, Samples::Pi, 20448887688360);
    const UOM perSecond = Samples::Unit(1035, "radian per second", UOMType::Angle, 1035, 1, 1);
    // 0.00175 arc-seconds per year are about 2.7e-16 radians per second. The text in between must
    // therefore keep significant digits, not a fixed number of decimals, for the typed value to
    // return.
    EXPECT_EQ(UOM::ConvertText(perSecond, perYear, UOM::ConvertText(perYear, perSecond, "0.00175")), "0.00175");
}

TEST(UOM, NeedsItsTarget) {
    UOM unit;
    unit.Validate();
    // A unit without any data needs no target, whereas the foot below does.
    EXPECT_FALSE(unit.HasErrors());
    unit = Samples::Foot;
    unit.Validate();
    EXPECT_EQ(unit.GetErrors(), std::vector<std::string>{"target UOM is missing"});
}
