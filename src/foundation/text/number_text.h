#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Numbers to text and back, whatever the user's locale: "." is always the decimal point.
namespace Utils {

/// `printf` patterns under the "C" locale; the compiler checks the arguments.
std::string StrFormat(const char *pattern, ...) __attribute__((format(printf, 1, 2)));

/// Up to 15 significant digits without trailing zeros; fixed point from 0.00001 up to 15 integer digits, else
/// scientific with "E": 0.1, 1234.5, 1E-6. Every number that is shown "as it is" goes through here.
std::string FormatGeneral(double value);
/// A fixed number of decimals, rounded like `printf`.
std::string FormatFixed(double value, int decimals);
/// At least so many decimals, more when the value has more in general form: 46.5 as 46.50, 0.99995 as it is.
std::string FormatAtLeast(double value, int decimals);
std::string Int64ToText(std::int64_t value);

/// Reads the whole text as a number, outer blanks and a leading "+" allowed; false leaves the value alone.
bool ParseDouble(std::string_view text, double &value);
bool ParseInt(std::string_view text, int &value);
bool ParseInt64(std::string_view text, std::int64_t &value);
/// The number that a text begins with, after blanks; 0 without one. For columns of survey files, where anything may
/// follow a number.
double LeadingDouble(std::string_view text);
int LeadingInt(std::string_view text);

/// Truncates toward zero; what an int can't hold becomes its nearest limit, NaN becomes 0.
int SaturatedToInt(double value);

} // namespace Utils
