/*
 * Converts between a point in time held as one count of days and its calendar fields, texts and
 * Unix seconds. Encode checks the fields and FromClock turns them into days; Decode goes back, and
 * the text methods build on it, so they share its rounding and range. FromIso cuts its input from
 * the front piece by piece and leaves the final check to Encode. The functions in Utils work on
 * loose fields: some reject what is out of range, others carry it into the next field.
 */
#include "foundation/text/date_time.h"

#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <cmath>
#include <ctime>

namespace {

using std::chrono::days;
using std::chrono::milliseconds;
using std::chrono::sys_days;
using std::chrono::sys_time;

constexpr sys_days DayZero = std::chrono::year(1899) / 12 / 30;
constexpr sys_days FirstDay = std::chrono::year(1) / 1 / 1;
constexpr sys_days LastDay = std::chrono::year(9999) / 12 / 31;
constexpr double MillisecondsPerDay = 86400000;

// Whole milliseconds since DayZero, divided by the length of a day: noon on 1899-12-30 gives 0.5.
// Midnight of that day gives 0, the value that IsNone tests for.
App::DateTime FromClock(sys_time<milliseconds> time) {
    return App::DateTime(static_cast<double>((time - DayZero).count()) / MillisecondsPerDay);
}

bool IsIn(int value, int first, int last) { return value >= first && value <= last; }

bool IsValidDate(int year, int month, int day) {
    return IsIn(year, 1, 9999) && IsIn(month, 1, 12) && IsIn(day, 1, Utils::DaysInMonth(year, month));
}

/// All zero for a day outside the years 1 to 9999.
App::DateTimeFields DateFields(sys_days day) {
    App::DateTimeFields fields;
    if (day >= FirstDay && day <= LastDay) {
        const std::chrono::year_month_day date(day);
        fields.year = static_cast<int>(date.year());
        fields.month = static_cast<int>(static_cast<unsigned>(date.month()));
        fields.day = static_cast<int>(static_cast<unsigned>(date.day()));
    }
    return fields;
}

App::DateTimeFields DateOfDayOfYear(int year, int dayOfYear) {
    // Day 1 is 1 January, hence the minus one. Day 366 of 2023 gives 1 January 2024.
    return IsIn(year, 1, 9999) && dayOfYear >= 1
               ? DateFields(sys_days(std::chrono::year(year) / 1 / 1) + days(dayOfYear - 1))
               : App::DateTimeFields();
}

double SteadySeconds() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

/// A field above its range starts anew and adds one to the next; one below it takes the first value.
void Carry(int &field, int first, int last, int &next) {
    // The excess is dropped: 75 minutes become 0 and one hour more, not 15.
    if (field > last) {
        field = first;
        ++next;
    }
    field = std::max(field, first);
}

// Goes from the smallest field up so that a carry can ripple: 23:59:60 becomes 00:00:00 and one
// day more.
void CarryTime(int &hour, int &minute, double &second, int &day) {
    if (second > 59.999999) {
        second = 0;
        ++minute;
    }
    second = std::max(0.0, second); // in this order NaN becomes 0
    Carry(minute, 0, 59, hour);
    Carry(hour, 0, 23, day);
}

/// Takes up to `maxDigits` digits from the front; false when there is none.
bool TakeNumber(std::string_view &text, std::size_t maxDigits, int &value) {
    const std::string_view field = text.substr(0, maxDigits);
    // std::from_chars would accept a minus sign, but here "-" is the mark between the parts of a
    // date.
    if (field.empty() || field[0] == '-') {
        return false;
    }
    const auto [end, error] = std::from_chars(field.data(), field.data() + field.size(), value);
    // Without a digit, `end` is the start of the field and nothing is taken off.
    text.remove_prefix(static_cast<std::size_t>(end - field.data()));
    return error == std::errc();
}

bool TakeCharacter(std::string_view &text, std::string_view allowed) {
    if (text.empty() || allowed.find(text[0]) == std::string_view::npos) {
        return false;
    }
    text.remove_prefix(1);
    return true;
}

} // namespace

namespace App {

// Nothing is carried here: one field out of range, such as second 60, makes the whole value
// "none".
DateTime DateTime::Encode(const DateTimeFields &f) {
    if (!IsValidDate(f.year, f.month, f.day) || !IsIn(f.hour, 0, 23) || !IsIn(f.minute, 0, 59) ||
        !IsIn(f.second, 0, 59) || !IsIn(f.millisecond, 0, 999)) {
        return {};
    }
    const sys_days date = std::chrono::year(f.year) / f.month / f.day;
    return FromClock(date + std::chrono::hours(f.hour) + std::chrono::minutes(f.minute) +
                     std::chrono::seconds(f.second) + milliseconds(f.millisecond));
}

DateTime DateTime::Encode(int year, int month, int day, int hour, int minute, int second, int millisecond) {
    return Encode({year, month, day, hour, minute, second, millisecond});
}

DateTime DateTime::Now() {
    const auto now = std::chrono::floor<milliseconds>(std::chrono::system_clock::now()).time_since_epoch().count();
    return FromUnixTime(now / 1000, static_cast<int>(now % 1000));
}

DateTime DateTime::FromUnixTime(std::int64_t seconds, int millisecond) {
    const std::time_t utc = seconds;
    std::tm local = {};
    if (!localtime_r(&utc, &local)) {
        return {};
    }
    // tm_gmtoff is the zone's offset at that very moment, daylight saving included. With an offset
    // of 3600, second 0 becomes 01:00 on 1970-01-01.
    return FromClock(sys_time<milliseconds>(std::chrono::seconds(seconds + local.tm_gmtoff)) +
                     milliseconds(millisecond));
}

DateTime DateTime::UtcFromUnixTime(std::int64_t seconds, int millisecond) {
    return FromClock(sys_time<milliseconds>(std::chrono::seconds(seconds)) + milliseconds(millisecond));
}

DateTimeFields DateTime::Decode() const {
    const auto first = static_cast<double>((FirstDay - DayZero).count());
    const auto end = static_cast<double>((LastDay - DayZero).count()) + 1;
    // The comparison is negated so that NaN fails it, too. It must come before std::llround, which
    // has no useful result for a number too large for it. `end` is the midnight after the last day
    // and lies outside the range.
    if (IsNone() || !(days_ >= first && days_ < end)) {
        return {};
    }
    // Rounding the whole value instead of each field lets a carry reach the date: 23:59:59.9996
    // becomes midnight of the next day.
    const auto time = DayZero + milliseconds(std::llround(days_ * MillisecondsPerDay));
    // Floor, not truncation, since times before DayZero are negative: -0.25 is 18:00 on
    // 1899-12-29.
    const auto day = std::chrono::floor<days>(time);
    DateTimeFields fields = DateFields(day);
    // Rounding may lift the last moment of 9999 into the year 10000. DateFields then returns
    // zeros, and the time must stay zero as well.
    if (fields.year != 0) {
        const std::chrono::hh_mm_ss clock(time - day);
        fields.hour = static_cast<int>(clock.hours().count());
        fields.minute = static_cast<int>(clock.minutes().count());
        fields.second = static_cast<int>(clock.seconds().count());
        fields.millisecond = static_cast<int>(clock.subseconds().count());
    }
    return fields;
}

// The first 19 characters end with the seconds, so milliseconds are cut off, not rounded.
std::string DateTime::ToText() const { return ToTextWithMilliseconds().substr(0, 19); }

std::string DateTime::ToTextWithMilliseconds() const {
    const DateTimeFields f = Decode();
    return f.year == 0 ? std::string()
                       : Utils::StrFormat("%04d-%02d-%02d %02d:%02d:%02d.%03d", f.year, f.month, f.day, f.hour,
                                          f.minute, f.second, f.millisecond);
}

std::string DateTime::ToIso() const {
    std::string text = ToTextWithMilliseconds();
    if (!text.empty()) {
        text[10] = 'T';
        text += 'Z';
    }
    return text;
}

DateTime DateTime::FromIso(std::string_view text) {
    text = Utils::Trim(text);
    DateTimeFields f;
    // Each step takes its piece off the front, so the order of the conditions is the grammar.
    // Fewer digits will do: "2024-3-5" is read as well.
    if (!TakeNumber(text, 4, f.year) || !TakeCharacter(text, "-") || !TakeNumber(text, 2, f.month) ||
        !TakeCharacter(text, "-") || !TakeNumber(text, 2, f.day)) {
        return {};
    }
    if (text.empty()) {
        return Encode(f);
    }
    // Once a time begins, hour and minute are required. Seconds may be left out, but a second
    // colon needs a number after it.
    if (!TakeCharacter(text, "Tt ") || !TakeNumber(text, 2, f.hour) || !TakeCharacter(text, ":") ||
        !TakeNumber(text, 2, f.minute) || (TakeCharacter(text, ":") && !TakeNumber(text, 2, f.second))) {
        return {};
    }
    if (TakeCharacter(text, ".,")) {
        int digit = 0;
        // The weight runs 100, 10, 1 and then 0 by integer division, so ".5" gives 500 and ".1239"
        // gives 123.
        for (int weight = 100; TakeNumber(text, 1, digit); weight /= 10) {
            f.millisecond += digit * weight; // digits after the third weigh nothing
        }
    }
    // The rest is only checked for characters that a zone may hold.
    return text.find_first_not_of("Zz+-:0123456789 ") == std::string_view::npos ? Encode(f) : DateTime();
}

} // namespace App

namespace Utils {

bool IsLeapYear(int year) { return year % 4 == 0 && (year % 100 != 0 || year % 400 == 0); }

int DaysInYear(int year) { return IsLeapYear(year) ? 366 : 365; }

int DaysInMonth(int year, int month) {
    constexpr int Lengths[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
    month = std::clamp(month, 1, 12);
    // The clamp above keeps the index inside the table.
    return month == 2 && IsLeapYear(year) ? 29 : Lengths[month - 1];
}

void DayOfYearFromDateText(std::string_view text, int &dayOfYear, int &daysInYear) {
    dayOfYear = 1;
    daysInYear = 365;
    if (text.size() != 10) {
        return;
    }
    // The length check makes these offsets valid: day at 0, month at 3, year at 6. A part that
    // isn't a number becomes 0, which DayOfYear rejects, so the defaults stay.
    const int year = TextToIntDef(text.substr(6, 4), 0);
    const int day = DayOfYear(year, TextToIntDef(text.substr(3, 2), 0), TextToIntDef(text.substr(0, 2), 0));
    if (day > 0) {
        dayOfYear = day;
        daysInYear = DaysInYear(year);
    }
}

int DayOfYear(int year, int month, int day) {
    if (!IsValidDate(year, month, day)) {
        return 0;
    }
    // Adds the months before this one: 5 March 2024 is 5 + 31 + 29 = 65.
    for (int earlier = 1; earlier < month; ++earlier) {
        day += DaysInMonth(year, earlier);
    }
    return day;
}

void DayOfYearToMonthDay(int year, int dayOfYear, int &month, int &day) {
    // The year isn't handed back: day 366 of 2023 yields month 1 and day 1 with no sign of the new
    // year.
    const App::DateTimeFields date = DateOfDayOfYear(year, dayOfYear);
    month = date.month;
    day = date.day;
}

void SecondsToHMS(double secondsOfDay, int &hours, int &minutes, double &seconds) {
    constexpr std::int64_t PerMinute = 60000000;
    constexpr std::int64_t PerDay = 1440 * PerMinute;
    const double withinDay = std::isfinite(secondsOfDay) ? std::fmod(secondsOfDay, 86400) : 0;
    // Whole microseconds keep the seconds from rounding up to 60. std::fmod keeps the sign, so a
    // day is added before the remainder is taken: -1 second becomes 23:59:59, and a value that
    // rounds up to 86400 becomes 0.
    const std::int64_t microseconds = (std::llround(withinDay * 1e6) + PerDay) % PerDay;
    hours = static_cast<int>(microseconds / (60 * PerMinute));
    minutes = static_cast<int>(microseconds / PerMinute % 60);
    seconds = static_cast<double>(microseconds % PerMinute) / 1e6;
}

App::DateTime DateTimeFromDayOfYear(int year, int dayOfYear, int hour, int minute, int second) {
    // An impossible day leaves year 0, which Encode turns into "none". The time isn't carried, so
    // hour 24 gives "none", too.
    App::DateTimeFields fields = DateOfDayOfYear(year, dayOfYear);
    fields.hour = hour;
    fields.minute = minute;
    fields.second = second;
    return App::DateTime::Encode(fields);
}

int ClampTimeOfDay(int &hour, int &minute, int &second) {
    Carry(second, 0, 59, minute);
    Carry(minute, 0, 59, hour);
    // The hour has no field to carry into, so 23:59:60 becomes 00:00:00.
    hour = IsIn(hour, 0, 23) ? hour : 0;
    return hour;
}

void NormaliseDayOfYearTime(int &year, int &dayOfYear, int &hour, int &minute, double &second) {
    // The time comes first, since it may push the day past the end of the year.
    CarryTime(hour, minute, second, dayOfYear);
    Carry(dayOfYear, 1, DaysInYear(year), year);
    year = IsIn(year, 1, 9999) ? year : 1;
}

void NormaliseDateTimeFields(int &year, int &month, int &day, int &hour, int &minute, double &second) {
    Carry(month, 1, 12, year); // the length of the month is asked for below
    CarryTime(hour, minute, second, day);
    Carry(day, 1, DaysInMonth(year, month), month);
    // The day may have pushed the month to 13: 2024-12-31 23:59:60 passes through day 32 and month
    // 13 to 2025-01-01 00:00:00.
    Carry(month, 1, 12, year);
    year = IsIn(year, 1, 9999) ? year : 1;
}

double SecondsToDays(double seconds) { return seconds / 86400; }

void Stopwatch::Start() { start_ = SteadySeconds(); }

// Measures from the latest Start, which must come first; a further Stop measures from the same
// Start again.
void Stopwatch::Stop() { elapsedSeconds_ = SteadySeconds() - start_; }

} // namespace Utils
