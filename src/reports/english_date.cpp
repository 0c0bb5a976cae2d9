/*
 * Writes dates for reports and mails through put_time, with the stream set to the classic locale
 * so that the names come out in English.
 */
#include "reports/english_date.h"

#include <iomanip>
#include <locale>
#include <sstream>

namespace App {

namespace {

std::string InEnglish(const std::tm &time, const char *pattern) {
    std::ostringstream text;
    text.imbue(std::locale::classic());
    text << std::put_time(&time, pattern);
    return text.str();
}

} // namespace

std::tm ToCalendarTime(DateTime time) {
    const DateTimeFields fields = time.Decode();
    // Months count from 0 and years from 1900 here, so December 2024 becomes 11 and 124.
    std::tm calendar{.tm_sec = fields.second,
                     .tm_min = fields.minute,
                     .tm_hour = fields.hour,
                     .tm_mday = fields.day,
                     .tm_mon = fields.month - 1,
                     .tm_year = fields.year - 1900};
    // Called for its effect on the struct; the returned time isn't needed.
    timegm(&calendar);      // adds the day of the week
    calendar.tm_isdst = -1; // and a zone, which our times don't have
    calendar.tm_zone = "";
    return calendar;
}

std::string FormatReportDate(DateTime time) { return InEnglish(ToCalendarTime(time), "%A %d %B %Y - %H:%M:%S"); }

std::string FormatMailDate(std::time_t time) {
    std::tm calendar{};
    // Converts to UTC, which is what makes the fixed +0000 right.
    gmtime_r(&time, &calendar);
    return InEnglish(calendar, "%a, %d %b %Y %H:%M:%S +0000");
}

} // namespace App
