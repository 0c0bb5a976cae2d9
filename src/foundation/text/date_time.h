#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

namespace App {

struct DateTimeFields {
    int year = 0;
    int month = 0;
    int day = 0;
    int hour = 0;
    int minute = 0;
    int second = 0;
    int millisecond = 0;
    bool operator==(const DateTimeFields &) const = default;
};

/// A local date and time: days since 1899-12-30 with the time as fraction, 0 for "none".
/// Years run from 1 to 9999; an impossible date becomes "none".
class DateTime {
  public:
    constexpr DateTime() = default;
    explicit constexpr DateTime(double days) : days_(days) {}
    static DateTime Encode(const DateTimeFields &fields);
    static DateTime Encode(int year, int month, int day, int hour = 0, int minute = 0, int second = 0,
                           int millisecond = 0);
    static DateTime Now();
    /// The local time of a moment counted from 1970 in UTC, as the system counts it.
    static DateTime FromUnixTime(std::int64_t seconds, int millisecond = 0);
    /// The same in UTC, for times that must not depend on where the computer is.
    static DateTime UtcFromUnixTime(std::int64_t seconds, int millisecond = 0);

    constexpr double Days() const { return days_; }
    constexpr bool IsNone() const { return days_ == 0; }
    /// Rounded to whole milliseconds; all zero for "none".
    DateTimeFields Decode() const;

    /// "2024-03-05 14:07:09"; this and the other texts are empty for "none".
    std::string ToText() const;
    /// "2024-03-05 14:07:09.123"
    std::string ToTextWithMilliseconds() const;
    /// "2024-03-05T14:07:09.123Z"; the time is written as it is, without conversion to UTC.
    std::string ToIso() const;
    /// Reads ISO 8601 forms with "T" or a blank, with or without time, fraction and zone (the zone is ignored).
    static DateTime FromIso(std::string_view text);

    constexpr auto operator<=>(const DateTime &) const = default;

  private:
    double days_ = 0;
};

} // namespace App

namespace Utils {

bool IsLeapYear(int year);
int DaysInYear(int year);
/// The month is taken into 1..12 first.
int DaysInMonth(int year, int month);

/// From "31/12/2024" with any separator; 1 and 365 when the text holds no valid date.
void DayOfYearFromDateText(std::string_view text, int &dayOfYear, int &daysInYear);
/// 1 for 1 January, 0 for an impossible date.
int DayOfYear(int year, int month, int day);
/// A day beyond the end of the year counts on into the next; 0 and 0 for an impossible one.
void DayOfYearToMonthDay(int year, int dayOfYear, int &month, int &day);
/// Rounds to whole microseconds; hours wrap into the day.
void SecondsToHMS(double secondsOfDay, int &hours, int &minutes, double &seconds);
/// A day beyond the end of the year counts on into the next.
App::DateTime DateTimeFromDayOfYear(int year, int dayOfYear, int hour, int minute, int second);
/// Brings each field into its range and returns the hour; no day is carried.
int ClampTimeOfDay(int &hour, int &minute, int &second);
/// Each field is carried into the next at most once.
void NormaliseDayOfYearTime(int &year, int &dayOfYear, int &hour, int &minute, double &second);
void NormaliseDateTimeFields(int &year, int &month, int &day, int &hour, int &minute, double &second);
double SecondsToDays(double seconds);

/// Measures the seconds between `Start` and `Stop`.
class Stopwatch {
  public:
    void Start();
    void Stop();
    double ElapsedSeconds() const { return elapsedSeconds_; }

  private:
    double start_ = 0; ///< seconds of a clock that never goes back
    double elapsedSeconds_ = 0;
};

} // namespace Utils
