/*
 * Checks the conversions between decimal degrees or radians and degrees, minutes and seconds, as
 * numbers and as text, and then the bearings. The parts are never negative here: the hemisphere
 * letter carries the sign. The text tests run under a German locale, so a decimal comma from the
 * system must reach neither the output nor the parsing.
 */
#include "foundation/app_constants.h"
#include "foundation/math/angles.h"
#include "tests/support/german_locale.h"

#include <cmath>

#include <gtest/gtest.h>

using namespace Utils;

namespace {

constexpr auto Latitude = AngleKind::Latitude;
constexpr auto Longitude = AngleKind::Longitude;
constexpr auto Other = AngleKind::Other;

// Degrees and minutes must match exactly while seconds have a tolerance, so a result such as 10 59
// 59.99999 fails where 11 0 0 is expected.
void ExpectDMS(const DMS &actual, const DMS &expected) {
    EXPECT_EQ(actual.degrees, expected.degrees);
    EXPECT_EQ(actual.minutes, expected.minutes);
    EXPECT_NEAR(actual.seconds, expected.seconds, 2e-5);
    EXPECT_EQ(actual.letter, expected.letter);
}

TEST(Angles, SplitsDegrees) {
    // AngleKind::Other has no letter, so the sign of -12.5 is lost. The value 10.999999999 is only
    // 0.0000036 seconds short of 11 degrees and is carried up. A tiny negative longitude becomes
    // zero and gets E, not W.
    const struct {
        double degrees;
        AngleKind kind;
        DMS expected;
    } cases[] = {
        {-12.5, Latitude, {12, 30, 0, 'S'}},
        {-12.5, Other, {12, 30, 0, ' '}},
        {2.35, Longitude, {2, 21, 0, 'E'}}, // 0.35 x 60 lies below 21 in doubles
        {179.0 + 59 / 60.0 + 59.987 / 3600, Longitude, {179, 59, 59.987, 'E'}},
        {10.99999999999, Latitude, {11, 0, 0, 'N'}},
        {10.999999999, Latitude, {11, 0, 0, 'N'}},
        {-1e-12, Longitude, {0, 0, 0, 'E'}},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.degrees);
        ExpectDMS(DegreesToDMS(c.degrees, c.kind), c.expected);
    }
    ExpectDMS(RadiansToDMS(-(5 + 21 / 60.0 + 36.25 / 3600) * App::DegToRad, Longitude), {5, 21, 36.25, 'W'});
    ExpectDMS(RadiansToDMS(App::Pi / 6), {30, 0, 0, ' '});
}

TEST(Angles, CarriesRoundedSeconds) {
    DMS angle{10, 59, 59.996, 'N'};
    // With three decimals 59.996 can stay. With two it would be written as 60.00, so it carries
    // into the minutes, and these into the degrees.
    CarryDMS(angle, 3);
    EXPECT_EQ(angle, (DMS{10, 59, 59.996, 'N'}));
    CarryDMS(angle, 2);
    EXPECT_EQ(angle, (DMS{11, 0, 0, 'N'}));
}

TEST(Angles, JoinsParts) {
    EXPECT_EQ(DMSToDegrees(12, 30, 0, 's'), -12.5);
    EXPECT_EQ(DMSToDegrees(12, 30, 0, 'W'), -12.5);
    EXPECT_EQ(DMSToDegrees(12, 30, 0, 'E'), 12.5);
    // Parts may have fractions or exceed 60: 12.25 + 15/60 + 900/3600 = 12.75.
    EXPECT_EQ(DMSToDegrees(12.25, 15, 900, ' '), 12.75);
    EXPECT_DOUBLE_EQ(DMSToRadians(90, 0, 0, 'S'), -App::Pi / 2);
}

TEST(Angles, WritesText) {
    const GermanLocale decimalComma;
    // Degrees take three digits, except for latitudes in the Blanks style, which take two.
    // Rounding comes before the split into parts is final: 59.9996 seconds would print as 60.000,
    // so 2 59 turns into 003 00 00.000. Values above 360 are not wrapped.
    const struct {
        double degrees;
        AngleKind kind;
        DMSStyle style;
        const char *text;
    } cases[] = {
        {5.5, Latitude, DMSStyle::Blanks, "05 30 00.000 N"},
        {5.5, Longitude, DMSStyle::Blanks, "005 30 00.000 E"},
        {5.5, Other, DMSStyle::Blanks, "005 30 00.000  "},
        {-5.5, Latitude, DMSStyle::Symbols, "005° 30' 00.000\"S"},
        {58 + 26 / 60.0 + 17.123 / 3600, Latitude, DMSStyle::Blanks, "58 26 17.123 N"}, // needs more than 24 bits
        {2 + 59 / 60.0 + 59.9996 / 3600, Longitude, DMSStyle::Blanks, "003 00 00.000 E"},
        {720.25, Other, DMSStyle::Blanks, "720 15 00.000  "},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(FormatDMS(c.degrees, c.kind, c.style), c.text);
    }
    EXPECT_EQ(FormatDMSRadians(-App::Pi / 4, Longitude, DMSStyle::Blanks), "045 00 00.000 W");
}

TEST(Angles, ReadsText) {
    const GermanLocale decimalComma;
    const double degrees = 58 + 26 / 60.0 + 17.123 / 3600;
    // The separators may be symbols, a degree sign of one or two bytes, or blanks. Parts that are
    // missing or unreadable count as zero, no letter means positive, and S or W in either case
    // makes the angle negative.
    const struct {
        const char *text;
        double degrees;
    } cases[] = {
        {"058° 26' 17.123\"N", degrees},
        {"058° 26' 17.123\"s", -degrees},
        {"058\xB0 26' 17.123\"W", -degrees}, // from an 8-bit file
        {"058  26  17.123", degrees},
        {" 58  26  17.123 S", -degrees},
        {"058", 58},
        {"058° x", 58},
        {"", 0},
    };
    for (const auto &c : cases) {
        EXPECT_DOUBLE_EQ(ParseDMS(c.text), c.degrees) << c.text;
    }
    EXPECT_DOUBLE_EQ(ParseDMSTextToRadians("090° 00' 00.000\"W"), -App::Pi / 2);
}

TEST(Angles, Bearings) {
    // The first point comes first, as x and y. Bearings run clockwise from the y axis, so a step
    // along x gives 90 and one along negative y gives 180. Two equal points have no direction and
    // give 0.
    EXPECT_EQ(GridBearingDegrees(0, 0, 0, 5), 0);
    EXPECT_DOUBLE_EQ(GridBearingDegrees(0, 0, 1, 0), 90);
    EXPECT_DOUBLE_EQ(GridBearingDegrees(0, 0, 0, -1), 180);
    EXPECT_DOUBLE_EQ(GridBearingDegrees(500000, 6500000, 499900, 6500000), 270);
    EXPECT_DOUBLE_EQ(GridBearingDegrees(1, 1, 0, 2), 315);
    EXPECT_EQ(GridBearingDegrees(3, 4, 3, 4), 0);
    // The raw angle is just below zero, and adding 360 rounds to exactly 360, which must come out
    // as 0.
    EXPECT_EQ(GridBearingDegrees(0, 0, -1e-300, 1), 0) << "below 360 even after rounding";

    // A negative angle gets one turn and no more: -400 + 360 = -40.
    EXPECT_EQ(NormaliseDegrees360(-400), -40);
    EXPECT_EQ(NormaliseDegrees360(360), 0);
    EXPECT_EQ(NormaliseDegrees360(359.5), 359.5);
}

} // namespace
