#pragma once

#include "foundation/text/date_time.h"

#include <ctime>
#include <string>

/// Dates with the English names of days and months, whatever the user's language.
namespace App {

/// "Monday 16 December 2024 - 14:03:59"
std::string FormatReportDate(DateTime time);
/// "Mon, 16 Dec 2024 14:03:59 +0000", as the header of a mail has it.
std::string FormatMailDate(std::time_t time);

/// The fields as `strftime` takes them.
std::tm ToCalendarTime(DateTime time);

} // namespace App
