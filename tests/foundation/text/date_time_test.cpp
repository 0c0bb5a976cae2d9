/*
 * Exercises date and time conversion between calendar fields, a count of days held in a double,
 * text and Unix time, then the calendar helpers and a stopwatch. Most tests walk a table of inputs
 * and expected results, with impossible values next to ordinary ones. Encoding and decoding are
 * checked against each other, so a rounding slip in either shows up. One test changes the
 * process-wide time zone and has to put it back before it ends.
 */
#include "foundation/text/date_time.h"
#include "tests/support/german_locale.h"

#include <cmath>
#include <cstdlib>
#include <ctime>
#include <limits>
#include <tuple>

#include <gtest/gtest.h>

using App::DateTime;
using App::DateTimeFields;

namespace {

TEST(DateTime, CountsDaysFrom1899) {
    // Day 0 is 1899-12-30, so 1900-01-01 at noon is 2.5. Before that day the time still counts
    // forward from midnight: 1858-11-17 is -15018, and six hours later is -15017.75, not
    // -15018.25.
    const struct {
        DateTimeFields fields;
        double days;
    } cases[] = {
        {{1899, 12, 31}, 1},  {{1900, 1, 1, 12}, 2.5},   {{1970, 1, 1}, 25569},          {{2000, 2, 29, 18}, 36585.75},
        {{1, 1, 1}, -693593}, {{9999, 12, 31}, 2958465}, {{1858, 11, 17, 6}, -15017.75},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(DateTime::Encode(c.fields).Days(), c.days);
        EXPECT_EQ(DateTime(c.days).Decode(), c.fields) << c.days;
    }
}

TEST(DateTime, EveryMillisecondComesBack) {
    // A step just short of 86.4 seconds gives 1001 samples over the day, and because it is no
    // whole number of seconds, the millisecond field changes from one sample to the next.
    for (int ms = 0; ms < 86400000; ms += 86399) {
        const DateTimeFields fields{2024, 3, 5, ms / 3600000, ms / 60000 % 60, ms / 1000 % 60, ms % 1000};
        ASSERT_EQ(DateTime::Encode(fields).Decode(), fields) << ms;
    }
    // The value lies about a microsecond before midnight of 2024-03-05. Rounding the time alone,
    // after the date was split off, would give the wrong day or an hour of 24.
    EXPECT_EQ(DateTime(45356.99999999999).ToText(), "2024-03-06 00:00:00") << "rounded before it is taken apart";
}

TEST(DateTime, ImpossibleDatesAreNone) {
    for (const DateTimeFields &fields : {DateTimeFields{0, 1, 1},
                                         {10000, 1, 1},
                                         {2024, 0, 1},
                                         {2024, 13, 1},
                                         {2023, 2, 29},
                                         {2024, 4, 31},
                                         {2024, 1, 0},
                                         {1900, 2, 29},
                                         {2024, 1, 1, 24},
                                         {2024, 1, 1, 0, 60},
                                         {2024, 1, 1, 0, 0, 60},
                                         {2024, 1, 1, 0, 0, -1}}) {
        EXPECT_TRUE(DateTime::Encode(fields).IsNone()) << fields.year << ' ' << fields.month << ' ' << fields.day;
    }
    // Zero stands for no date, so midnight of 1899-12-30 cannot be told from none. 2958466 is the
    // first day after 9999-12-31, and -1e7 lies before year 1. All of these decode to default
    // fields and write empty text.
    for (const double days : {0.0, 1e300, -1e7, 2958466.0, std::nan(""), std::numeric_limits<double>::infinity()}) {
        EXPECT_EQ(DateTime(days).Decode(), DateTimeFields()) << days;
        EXPECT_EQ(DateTime(days).ToText(), "");
        EXPECT_EQ(DateTime(days).ToIso(), "");
    }
}

TEST(DateTime, WritesAndReadsText) {
    // With a decimal comma in force, the milliseconds must still be written behind a point.
    const GermanLocale decimalComma;
    const DateTime time = DateTime::Encode(2024, 3, 5, 14, 7, 9, 120);
    EXPECT_EQ(time.ToText(), "2024-03-05 14:07:09");
    EXPECT_EQ(time.ToTextWithMilliseconds(), "2024-03-05 14:07:09.120");
    EXPECT_EQ(time.ToIso(), "2024-03-05T14:07:09.120Z");

    // These all read as the same time. A short fraction is filled up, so .12 is 120 ms, and digits
    // past the third are cut: ,1209 gives 120 ms where rounding would give 121. The +02:00 is
    // accepted but does not shift the time.
    for (const char *text : {"2024-03-05T14:07:09.120Z", "2024-03-05 14:07:09.12", " 2024-3-5 14:07:09,1209 ",
                             "2024-03-05T14:07:09.120+02:00"}) {
        EXPECT_EQ(DateTime::FromIso(text), time) << text;
    }
    EXPECT_EQ(DateTime::FromIso("2024-03-05"), DateTime::Encode(2024, 3, 5));
    EXPECT_EQ(DateTime::FromIso("2024-03-05T14:07"), DateTime::Encode(2024, 3, 5, 14, 7));
    // A date needs all three parts, and a time needs at least hours and minutes. A separator with
    // nothing behind it or leftover text makes the whole text none, not a partly read date.
    for (const char *text : {"", "today", "2024-03", "2024-02-30", "05/03/2024", "2024-03-05T", "2024-03-05 14",
                             "2024-03-05 14:07:", "2024-03-05 25:00:00", "2024-03-05 14:07 pm", "-024-03-05"}) {
        EXPECT_TRUE(DateTime::FromIso(text).IsNone()) << text;
    }
}

TEST(DateTime, SystemTimeIsLocal) {
    const char *before = std::getenv("TZ");
    // The value is copied because the pointer from getenv may no longer hold it once setenv has
    // changed the variable.
    const std::string saved = before ? before : "";
    setenv("TZ", "XYZ-2", 1); // two hours east of Greenwich
    tzset();
    EXPECT_EQ(DateTime::FromUnixTime(0, 5).ToTextWithMilliseconds(), "1970-01-01 02:00:00.005");
    const std::int64_t now = std::time(nullptr);
    // The clock may move on between the two readings, so they may differ by up to ten seconds,
    // expressed in days.
    EXPECT_NEAR(DateTime::Now().Days(), DateTime::FromUnixTime(now).Days(), 10 / 86400.0);
    // A variable that was not set before is removed again, since an empty TZ is not the same as
    // none. The tzset after it makes the C library take up the restored zone for later tests.
    before ? setenv("TZ", saved.c_str(), 1) : unsetenv("TZ");
    tzset();
}

TEST(Calendar, DayOfYear) {
    EXPECT_EQ(Utils::DayOfYear(2023, 3, 1), 60);
    EXPECT_EQ(Utils::DayOfYear(2024, 3, 1), 61);
    EXPECT_EQ(Utils::DayOfYear(2024, 12, 31), 366);
    // This date is day 0, which DateTime takes as none, yet it has an ordinary day number here.
    EXPECT_EQ(Utils::DayOfYear(1899, 12, 30), 364);
    EXPECT_EQ(Utils::DayOfYear(2023, 2, 30), 0);
    EXPECT_EQ(Utils::DayOfYear(2023, 13, 1), 0);

    // Day 366 of a common year runs on to 1 January, but only month and day come back, so the
    // caller has to notice the change of year. Day 366 of 9999 has no following year and gives 0
    // and 0, as do day 0, year 0 and an overflowing day.
    const struct {
        int year, dayOfYear, month, day;
    } cases[] = {{2023, 60, 3, 1}, {2024, 60, 2, 29}, {2023, 366, 1, 1}, {1899, 364, 12, 30},
                 {2023, 0, 0, 0},  {0, 5, 0, 0},      {9999, 366, 0, 0}, {2023, std::numeric_limits<int>::max(), 0, 0}};
    for (const auto &c : cases) {
        int month = -1, day = -1;
        Utils::DayOfYearToMonthDay(c.year, c.dayOfYear, month, day);
        EXPECT_EQ(std::tie(month, day), std::tie(c.month, c.day)) << c.year << ' ' << c.dayOfYear;
    }
}

TEST(Calendar, DayOfYearFromDateText) {
    // Only day, month and year in that order, with two-digit day and month, are read here. Other
    // forms and impossible dates fall back to day 1 of 365, even where the text names a leap year,
    // as 2024-12-31 does.
    const struct {
        const char *text;
        int dayOfYear, daysInYear;
    } cases[] = {{"31/12/2024", 366, 366}, {"01.03.2023", 60, 365}, {"29/02/2023", 1, 365},
                 {"2024-12-31", 1, 365},   {"1/3/2023", 1, 365},    {"", 1, 365}};
    for (const auto &c : cases) {
        int dayOfYear = 0, daysInYear = 0;
        Utils::DayOfYearFromDateText(c.text, dayOfYear, daysInYear);
        EXPECT_EQ(dayOfYear, c.dayOfYear) << c.text;
        EXPECT_EQ(daysInYear, c.daysInYear) << c.text;
    }
}

TEST(Calendar, DateTimeFromDayOfYear) {
    EXPECT_EQ(Utils::DateTimeFromDayOfYear(2024, 60, 23, 59, 58), DateTime::Encode(2024, 2, 29, 23, 59, 58));
    EXPECT_EQ(Utils::DateTimeFromDayOfYear(2023, 366, 0, 0, 0), DateTime::Encode(2024, 1, 1));
    // 2024 has 366 days and 2025 has 365, so day 732 is one past both.
    EXPECT_EQ(Utils::DateTimeFromDayOfYear(2024, 732, 0, 0, 0), DateTime::Encode(2026, 1, 1));
    EXPECT_TRUE(Utils::DateTimeFromDayOfYear(2024, 0, 0, 0, 0).IsNone());
    EXPECT_TRUE(Utils::DateTimeFromDayOfYear(2024, 1, 24, 0, 0).IsNone());
    EXPECT_TRUE(Utils::DateTimeFromDayOfYear(0, 1, 0, 0, 0).IsNone());
}

TEST(Calendar, SecondsToHMS) {
    // Seconds wrap around the day: 90000 is 86400 + 3600 and gives 01:00:00, while -1 gives
    // 23:59:59. Values a hair below a full minute round up and carry, so 59.9999999 becomes
    // 00:01:00 and not 60 seconds. The comparison is exact, so 56.789 must come back without
    // leftover digits from a subtraction.
    const struct {
        double secondsOfDay;
        int hours, minutes;
        double seconds;
    } cases[] = {
        {0, 0, 0, 0},
        {3661.5, 1, 1, 1.5},
        {86399.9999999, 0, 0, 0},
        {59.9999999, 0, 1, 0},
        {45296.789, 12, 34, 56.789}, // a fraction that no double holds
        {90000, 1, 0, 0},
        {-1, 23, 59, 59},
        {std::nan(""), 0, 0, 0},
    };
    for (const auto &c : cases) {
        int hours = -1, minutes = -1;
        double seconds = -1;
        Utils::SecondsToHMS(c.secondsOfDay, hours, minutes, seconds);
        EXPECT_EQ(std::tie(hours, minutes, seconds), std::tie(c.hours, c.minutes, c.seconds)) << c.secondsOfDay;
    }
}

TEST(Calendar, ClampsTimeOfDay) {
    // A field that is too large carries just one into the next and becomes zero, so 12:61:03 gives
    // 13:00:03, not 13:01:03. Negative fields become zero, and an hour past 23 starts again at 0.
    // The return value is the resulting hour.
    const struct {
        int in[3], out[3];
    } cases[] = {{{23, 59, 60}, {0, 0, 0}},
                 {{25, 0, 0}, {0, 0, 0}},
                 {{-1, -5, -7}, {0, 0, 0}},
                 {{12, 61, 3}, {13, 0, 3}},
                 {{12, 59, 61}, {13, 0, 0}}};
    for (const auto &c : cases) {
        int hour = c.in[0], minute = c.in[1], second = c.in[2];
        EXPECT_EQ(Utils::ClampTimeOfDay(hour, minute, second), c.out[0]);
        EXPECT_EQ(std::tie(hour, minute, second), std::tie(c.out[0], c.out[1], c.out[2]));
    }
}

TEST(Calendar, NormalisesFields) {
    struct Fields {
        int year, month, day, hour, minute;
        double second;
        auto operator<=>(const Fields &) const = default;
    };
    // Too large fields carry upwards and too small ones are raised to their lowest value. Month 13
    // of 2024 is January 2025, while month 0 stays in 2024. Seconds are rounded first, so
    // 59.9999995 carries through to the new year. Past the end of 9999 the result is 0001-01-01.
    const struct {
        Fields in, out;
    } cases[] = {
        {{2023, 12, 31, 23, 59, 59.9999995}, {2024, 1, 1, 0, 0, 0}},
        {{2024, 2, 30, 12, 0, 0}, {2024, 3, 1, 12, 0, 0}},
        {{2024, 2, 29, 12, 0, 1.25}, {2024, 2, 29, 12, 0, 1.25}},
        {{2024, 0, 0, -1, -1, -1}, {2024, 1, 1, 0, 0, 0}},
        {{2024, 13, 31, 0, 0, 0}, {2025, 1, 31, 0, 0, 0}},
        {{2024, -2147483647, 31, 0, 0, 0}, {2024, 1, 31, 0, 0, 0}},
        {{9999, 12, 31, 24, 0, 0}, {1, 1, 1, 0, 0, 0}},
        {{2024, 5, 5, 0, 0, std::nan("")}, {2024, 5, 5, 0, 0, 0}},
    };
    for (const auto &c : cases) {
        Fields f = c.in;
        Utils::NormaliseDateTimeFields(f.year, f.month, f.day, f.hour, f.minute, f.second);
        EXPECT_TRUE(f == c.out) << c.in.year << ' ' << c.in.month << ' ' << c.in.day << " gives " << f.year << ' '
                                << f.month << ' ' << f.day << ' ' << f.hour << ' ' << f.minute << ' ' << f.second;
    }

    int year = 2023, dayOfYear = 365, hour = 23, minute = 59;
    double second = 60;
    Utils::NormaliseDayOfYearTime(year, dayOfYear, hour, minute, second);
    EXPECT_EQ(std::tie(year, dayOfYear, hour, minute, second), std::make_tuple(2024, 1, 0, 0, 0.0));
    // Minute and second are still zero from the call before. Day 366 exists in 2024, so nothing
    // may carry.
    year = 2024, dayOfYear = 366, hour = 5;
    Utils::NormaliseDayOfYearTime(year, dayOfYear, hour, minute, second);
    EXPECT_EQ(std::tie(year, dayOfYear, hour), std::make_tuple(2024, 366, 5));
}

TEST(Stopwatch, MeasuresOnlyWhatWasStopped) {
    Utils::Stopwatch watch;
    EXPECT_EQ(watch.ElapsedSeconds(), 0);
    watch.Start();
    // Start alone must not change the reading; it becomes positive only after Stop.
    EXPECT_EQ(watch.ElapsedSeconds(), 0);
    watch.Stop();
    EXPECT_GT(watch.ElapsedSeconds(), 0);
    EXPECT_LT(watch.ElapsedSeconds(), 60);
}

} // namespace
