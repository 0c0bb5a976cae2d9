/*
 * Fixes how an angle in decimal degrees becomes text and how text becomes an angle again. One
 * table lists the exact output for notations and axis kinds, another the loose forms accepted from
 * people, and the last test joins both functions in a round trip.
 */
#include "epsg/entities/angle_text.h"

#include <gtest/gtest.h>

using namespace Domain::EPSG;

namespace {

// The round trip runs over this list, so a new notation is tested there only after it is added
// here.
constexpr DegreeNotation AllNotations[] = {DegreeNotation::DMS, DegreeNotation::DMSH, DegreeNotation::DM,
                                           DegreeNotation::DMH, DegreeNotation::DH,   DegreeNotation::HD,
                                           DegreeNotation::HDM, DegreeNotation::HDMS};

} // namespace

TEST(AngleText, WritesEachNotation) {
    constexpr double Angle = 52 + 30 / 60.0 + 15 / 3600.0;
    // With a known axis, the notations with H replace the sign by a letter: -3.25 as a longitude
    // gives 3 degrees, 0.25 * 60 = 15 minutes and W. Without an axis the sign stays. Longitudes
    // beyond 180 wrap, so 190 becomes 190 - 360 = -170, while 180 itself stays east. As an example
    // of the carry, 45.999999999 leaves 59.99999994 minutes, which six decimals would show as 60.
    const struct {
        double value;
        DegreeNotation notation;
        AxisKind axisKind;
        const char *text;
    } cases[] = {
        {Angle, DegreeNotation::DMSH, AxisKind::Latitude, "52 30 15.000000 N"},
        {Angle, DegreeNotation::DMH, AxisKind::Latitude, "52 30.250000 N"},
        {52.123456789, DegreeNotation::DH, AxisKind::Latitude, "52.12345680 N"},
        {-3.25, DegreeNotation::DMSH, AxisKind::Longitude, "003 15 00.000000 W"},
        {-3.25, DegreeNotation::HDMS, AxisKind::Longitude, "W 003 15 00.000000"},
        {-3.25, DegreeNotation::HDM, AxisKind::Longitude, "W 003 15.000000"},
        {-3.25, DegreeNotation::HD, AxisKind::Latitude, "S 03.25000000"},
        {190, DegreeNotation::DMSH, AxisKind::Longitude, "170 00 00.000000 W"},
        {180, DegreeNotation::DMSH, AxisKind::Longitude, "180 00 00.000000 E"},
        {12.75, DegreeNotation::DMS, AxisKind::Latitude, "012 45 00.000000"},
        {12.75, DegreeNotation::DM, AxisKind::None, "012 45.000000"},
        {-0.5, DegreeNotation::DMS, AxisKind::None, "-00 30 00.000000"},
        {-71, DegreeNotation::DMSH, AxisKind::None, "-71 00 00.000000"},
        {12.5, DegreeNotation::DH, AxisKind::None, "0012.50000000"},
        // What rounds up to 60 is carried.
        {45.999999999999, DegreeNotation::DMSH, AxisKind::Latitude, "46 00 00.000000 N"},
        {45.999999999, DegreeNotation::DMH, AxisKind::Latitude, "46 00.000000 N"},
        {359.9999999999, DegreeNotation::DMS, AxisKind::None, "000 00 00.000000"},
    };
    for (const auto &[value, notation, axisKind, text] : cases) {
        EXPECT_EQ(FormatDegrees(value, notation, axisKind), text);
    }
}

TEST(AngleText, ReadsWhatPeopleWrite) {
    constexpr double Angle = 52 + 30 / 60.0 + 15.5 / 3600.0;
    // A letter may stand at either end in either case, and it outranks a minus: "-52 30 15.5 N" is
    // positive. The sign must be taken from the text, since the number -00 equals 0 and "-00 30
    // 00" would lose it.
    const struct {
        const char *text;
        double value;
    } cases[] = {
        {"52°30'15.5\" N", Angle},
        {"52 30 15.5 n", Angle},
        {"52 30 15,5 S", -Angle},
        {"S52 30 15.5", -Angle},
        {"S 52 30 15.5", -Angle},
        {"-52 30 15.5 S", -Angle},
        {"-52 30 15.5 N", Angle},
        {"-52 30 15.5", -Angle},
        {"-00 30 00", -0.5},
        {"-71 00 00", -71},
        {"  52.5\tw ", -52.5},
        {"52 S", -52},
        {"52.5", 52.5},
    };
    for (const auto &[text, value] : cases) {
        EXPECT_NEAR(ParseDegrees(text).value(), value, 1e-12) << text;
    }
    // Besides texts without a proper number, minutes and seconds of 60 or more are refused.
    for (const char *text :
         {"", "N", "52 3O 15", "fifty", "3 O", "X 3", "52 75 0 N", "52 30 60"}) { // with the letter O
        EXPECT_FALSE(ParseDegrees(text)) << text;
    }
}

TEST(AngleText, QuarterDegreesComeBack) {
    for (const DegreeNotation notation : AllNotations) {
        for (const AxisKind axisKind : {AxisKind::None, AxisKind::Latitude, AxisKind::Longitude}) {
            // A quarter is exact in binary, so the sum collects no error and the loop does reach
            // 180. Both -180 and 180 must come back with their own sign.
            for (double value = -180; value <= 180; value += 0.25) {
                const std::string text = FormatDegrees(value, notation, axisKind);
                EXPECT_NEAR(ParseDegrees(text).value(), value, 1e-9) << text;
            }
        }
    }
}
