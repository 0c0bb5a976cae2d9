/*
 * Checks a value that can start as text or as a number and is read or written according to its
 * data type. Text is kept as it came even if it can't be read, in which case the value is null.
 * Times hold their fraction of a second apart from the value, and angles may carry a hemisphere
 * that replaces the sign. The later tests cover changing the type, comparing, and converting
 * between moments and elapsed time.
 */
#include "foundation/text/date_time.h"
#include "px11/values/variant.h"

#include <cmath>

#include <gtest/gtest.h>

using namespace Domain::Px11;
using Type = VariantDataType;

namespace {

constexpr double None = App::NullValue;
constexpr double HalfDay = 0.5;

// Gives whole seconds as a count of days; the tests state the microseconds separately.
double Moment(int year, int month, int day, int hour, int minute, int second) {
    return App::DateTime::Encode(year, month, day, hour, minute, second).Days();
}

} // namespace

TEST(Variant, ReadsTextByItsDataType) {
    const double moment = Moment(2012, 5, 1, 10, 20, 30);
    // Angles add up in sixtieths: "-011 30 36.0" is -(11 + 30/60 + 36/3600) = -11.51, and "-0 30"
    // must keep its sign although its degrees are zero. Day 122 of 2012 is 1 May because of the
    // leap day, and day 366 of 2011 runs on to 1 January 2012. The seconds 59.9999999 stay at 59
    // with 999'999 microseconds instead of rolling over to the next minute.
    const struct {
        Type type;
        const char *text;
        double value;
        int microseconds = 0;
    } cases[] = {
        {Type::None, "12", None},
        {Type::Text, "12", None},
        {Type(7), "12", None},
        {Type::Integer, "-12", -12},
        {Type::Integer, "1001.0", 1001},
        {Type::Integer, "abc", None},
        {Type::FloatingPoint, "12.5", 12.5},
        {Type::FloatingPoint, "12,5", None},
        {Type::Engineering, "1.5E+2", 150},
        {Type::Engineering, "abc", None},
        {Type::Boolean, "1", 1},
        {Type::Boolean, "0", 0},
        {Type::Boolean, "yes", None},
        {Type::DateAndTime, "2012:05:01:10:20:30.5", moment, 500'000},
        {Type::DateAndTime, "2012-05-01 10:20:30", moment},
        {Type::DateAndTime, "2012:05:01:10:20:59.9999999", Moment(2012, 5, 1, 10, 20, 59), 999'999},
        {Type::DateAndTime, "2012:02:30:10:00:00", None},
        {Type::DateAndTime, "2012:05:01:24:00:00", None},
        {Type::DateAndTime, "2012:05:01", None},
        {Type::RelativeTime, "1:12:00:00.25", 1 + HalfDay, 250'000},
        {Type::RelativeTime, "-1:00:00:00", -1},
        {Type::JulianDayAndTime, "2012:122:10:20:30.5", moment, 500'000},
        {Type::JulianDayAndTime, "2012:122:10:20:30", moment},
        {Type::JulianDayAndTime, "2011:366:00:00:00.0", Moment(2012, 1, 1, 0, 0, 0)},
        {Type::JulianDayAndTime, "2012:1222:10:20:30.5", None},
        {Type::DegreeHemisphere, "5.5 W", -5.5},
        {Type::DegreeMinute, "-11 30", -11.5},
        {Type::DegreeMinute, "-0 30", -0.5},
        {Type::DegreeMinuteHemisphere, "12 30 S", -12.5},
        {Type::DegreeMinuteHemisphere, "12 30 s", None},
        {Type::DegreeMinuteSecond, "-011 30 36.0", -11.51},
        {Type::DegreeMinuteSecondHemisphere, "12 30 0 N", 12.5},
        {Type::DegreeMinuteSecondHemisphere, "52 75 0 N", None},
        {Type::DegreeMinute, "12 60.0", None},
        {Type::HemisphereDegree, "W 5.5", -5.5},
        {Type::HemisphereDegreeMinute, "E 5 30", 5.5},
        {Type::HemisphereDegreeMinuteSecond, "N 12 30 0", 12.5},
        {Type::HemisphereDegreeMinuteSecond, "N 12 30", None},
        {Type::SexagesimalDM, "12.3", 12.3},
    };
    for (const auto &[type, text, value, microseconds] : cases) {
        SCOPED_TRACE(std::string(text) + " as type " + std::to_string(static_cast<int>(type)));
        const Variant variant(text, type);
        // The tolerance is about 0.09 milliseconds when the value counts days, so a half second
        // left inside the value would fail here.
        EXPECT_NEAR(variant.GetValue(), value, 1e-9);
        EXPECT_EQ(variant.GetText(), text); // readable or not
        // Microseconds are compared for time types alone, since a plain number such as 2.5 also
        // yields some from its fraction.
        if (variant.IsTimeType()) {
            EXPECT_EQ(variant.GetMicroseconds(), microseconds);
        }
    }
}

TEST(Variant, WritesNumbersByTheirDataType) {
    const double moment = Moment(2012, 5, 1, 10, 20, 30);
    // The hemisphere picks the letters, so -5.5 becomes W as a longitude and S as a latitude; it
    // also gives a floating point number eight decimals. Sexagesimal types pack minutes and
    // seconds behind the degrees: 12.5 degrees are 12 degrees 30 minutes, hence "012.300000". For
    // 11.9999999999 the minutes are 59.999999994, which six decimals would print as 60, so the
    // carry must go into the degrees.
    const struct {
        Type type;
        double value;
        const char *text;
        Hemisphere hemisphere = Hemisphere::None;
    } cases[] = {
        {Type::Integer, 12.9, "12"},
        {Type::FloatingPoint, 12.5, "12.5"},
        {Type::FloatingPoint, 12, "12.0"},
        {Type::FloatingPoint, 52.5, "52.50000000", Hemisphere::Latitude},
        {Type::Engineering, 150, "1.5E+2"},
        {Type::Engineering, -0.002, "-2.0E-3"},
        {Type::Text, 12.5, ""},
        {Type::Boolean, 1, "1"},
        {Type::Boolean, 3, "0"},
        {Type::TwoDecimals, 1.5, "1.50"},
        {Type::RelativeTime, 1.5, "1:12:00:00.000000"},
        {Type::DateAndTime, moment, "2012:05:01:10:20:30.000000"},
        {Type::JulianDayAndTime, moment, "2012:122:10:20:30.000000"},
        {Type::DegreeHemisphere, -5.5, "005.50000000 W", Hemisphere::Longitude},
        {Type::DegreeMinute, -11.5, "-011 30.000000"},
        {Type::DegreeMinute, 11.9999999999, "012 00.000000"}, // never 60 minutes
        {Type::DegreeMinuteSecond, -0.51, "-000 30 36.0000"},
        {Type::DegreeMinuteSecondHemisphere, 52.51, "052 30 36.0000 N", Hemisphere::Latitude},
        {Type::HemisphereDegreeMinute, -5.5, "S 005 30.000000", Hemisphere::Latitude},
        {Type::HemisphereDegreeMinuteSecond, 5.51, "E 005 30 36.0000", Hemisphere::Longitude},
        {Type::SexagesimalDM, 12.5, "012.300000"},
        {Type::SexagesimalDMS, -0.51, "-000.303600"},
        {Type::SexagesimalDMSS, 12.51, "0123036.0000"},
        {Type::None, 5, "<No DATATYPEREF>"},
        {Type::FloatingPoint, None, ""},
    };
    for (const auto &[type, value, text, hemisphere] : cases) {
        EXPECT_EQ(Variant(value, type, hemisphere).GetText(), text);
    }
    EXPECT_EQ(Variant(moment, 42, Type::DateAndTime).GetText(), "2012:05:01:10:20:30.000042");
}

TEST(Variant, GoesBackToItsOriginForAnotherDataType) {
    Variant read("1001.50", Type::None);
    // The type None gives no value, so the number has to come from the kept text. Asking for Text
    // in between yields null and must not spoil the next request.
    EXPECT_EQ(read.GetValueAs(Type::FloatingPoint), 1001.5);
    EXPECT_EQ(read.GetValueAs(Type::Text), None);
    EXPECT_EQ(read.GetValueAs(Type::FloatingPoint), 1001.5);
    EXPECT_EQ(read.GetText(), "1001.50");

    Variant latitude("12 30 S", Type::DegreeMinuteHemisphere);
    // Setting the type it already has must lose neither the sign nor the hemisphere taken from the
    // S.
    latitude.SetDataType(Type::DegreeMinuteHemisphere);
    EXPECT_EQ(latitude.GetValue(), -12.5);
    EXPECT_EQ(latitude.GetHemisphere(), Hemisphere::Latitude);

    Variant built(12.5, Type::FloatingPoint);
    // Built from a number, the variant has no text to return to, so the new text is made from
    // 12.5: 12 degrees and 30 minutes.
    built.SetDataType(Type::DegreeMinute);
    EXPECT_EQ(built.GetText(), "012 30.000000");
}

TEST(Variant, ComparesTextsByTextAlone) {
    const Variant text("12.5", Type::Text);
    const Variant number("12.5", Type::FloatingPoint);
    // The left side decides. A Text on the left compares characters alone, while a number on the
    // left does not equal a Text with the same characters, so the comparison is not symmetric.
    EXPECT_TRUE(text == number);
    EXPECT_FALSE(number == text);
    // Equal values are not enough between two numbers: 12.5 and 12.50 differ as texts.
    EXPECT_FALSE(number == Variant("12.50", Type::FloatingPoint));
    EXPECT_FALSE(Variant().IsSet());
    // An empty text still counts as set; a default variant does not.
    EXPECT_TRUE(Variant("", Type::None).IsSet());
}

TEST(Variant, ConvertsElapsedTimes) {
    const double epoch = Moment(1980, 1, 6, 0, 0, 0);
    const Variant moment("1980:01:07:00:00:01.5", Type::DateAndTime);
    // One day and 1.5 seconds make 86401.5 seconds, so the microseconds must be added to the
    // value. The last argument is the unit in seconds, and 60 turns the result into minutes.
    EXPECT_NEAR(moment.ElapsedSince(epoch, 1, 1), 86401.5, 1e-6);
    EXPECT_NEAR(moment.ElapsedSince(epoch, 1, 60), 86401.5 / 60, 1e-6);
    const Variant hours("24.5", Type::FloatingPoint);
    // The way back multiplies: 24.5 units of 3600 seconds are 24.5/24 days after the epoch.
    EXPECT_NEAR(hours.FromElapsed(epoch, 1, 3600), epoch + 24.5 / 24, 1e-9);
    EXPECT_EQ(Variant().ElapsedSince(epoch, 1, 1), None);
    EXPECT_EQ(Variant().FromElapsed(epoch, 1, 1), None);
    EXPECT_EQ(Variant("2.5", Type::FloatingPoint).GetMicroseconds(), 500'000);
}
