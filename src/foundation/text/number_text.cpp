/*
 * Turns numbers into text and back without regard to the user's locale. The parsers and the
 * general and fixed formats rest on std::from_chars and std::to_chars, which know no locale; only
 * the printf path has to switch the thread's locale for the length of a call. The parsers of whole
 * texts write their output only on success, while the readers of leading numbers fall back to 0.
 */
#include "foundation/text/number_text.h"

#include "foundation/text/string_utils.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdarg>
#include <cstdio>
#include <limits>
#include <stdexcept>

#include <locale.h>

namespace Utils {

namespace {

/// The calling thread formats under the "C" locale while one lives; other threads notice nothing.
class CLocale {
  public:
    CLocale() {
        // Made once and never freed, as all guards share it.
        static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
        before_ = uselocale(plain);
    }
    // Puts back the locale that was in force before, so guards may nest.
    ~CLocale() { uselocale(before_); }
    CLocale(const CLocale &) = delete;
    CLocale &operator=(const CLocale &) = delete;

  private:
    locale_t before_;
};

/// Without outer blanks and a leading "+", which std::from_chars doesn't know.
std::string_view NumberPart(std::string_view text) {
    text = Trim(text);
    // A "+" before a "-" stays, so that "+-5" is refused instead of read as -5.
    if (text.size() > 1 && text[0] == '+' && text[1] != '-') {
        text.remove_prefix(1);
    }
    return text;
}

template <typename Integer> bool ParseInteger(std::string_view text, Integer &value) {
    text = NumberPart(text);
    const char *end = text.data() + text.size();
    Integer parsed = 0;
    const auto result = std::from_chars(text.data(), end, parsed);
    // An overflow or anything left over, such as the "x" in "12x", makes the text no number.
    if (result.ec != std::errc() || result.ptr != end) {
        return false;
    }
    value = parsed;
    return true;
}

template <typename Number> Number LeadingNumber(std::string_view text) {
    text = NumberPart(text);
    Number value = 0;
    // The result is ignored: without a number the value stays 0, and "12.5" read as an int gives
    // 12.
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

} // namespace

std::string StrFormat(const char *pattern, ...) {
    const CLocale plain;
    char buffer[256];
    va_list arguments;
    va_start(arguments, pattern);
    const int length = std::vsnprintf(buffer, sizeof buffer, pattern, arguments);
    va_end(arguments);
    if (length < 0) {
        throw std::runtime_error(std::string("cannot format a text as ") + pattern);
    }
    // A length of 255 still fits, as the terminator needs one place.
    if (static_cast<std::size_t>(length) < sizeof buffer) {
        return std::string(buffer, length);
    }
    std::string text(length, '\0');
    // The first pass used up the arguments, so they are started anew for the second.
    va_start(arguments, pattern);
    std::vsnprintf(text.data(), text.size() + 1, pattern, arguments);
    va_end(arguments);
    return text;
}

std::string FormatGeneral(double value) {
    if (value == 0) {
        return "0"; // never "-0"
    }
    if (!std::isfinite(value)) {
        return std::isnan(value) ? "NAN" : value < 0 ? "-INF" : "INF";
    }
    constexpr int Precision = 15;
    char buffer[32]; // d.dddddddddddddde-ddd
    // The absolute value keeps the layout fixed: one digit, the point, 14 digits, "e", then the
    // exponent's sign at index 17.
    const char *end =
        std::to_chars(buffer, buffer + sizeof buffer, std::fabs(value), std::chars_format::scientific, Precision - 1)
            .ptr;
    const char *exponentText = buffer + Precision + 2;
    int exponent = 0;
    std::from_chars(*exponentText == '+' ? exponentText + 1 : exponentText, end, exponent);

    std::string digits(1, buffer[0]);
    digits.append(buffer + 2, Precision - 1);
    // The first digit isn't 0, so at least one digit is left.
    digits.erase(digits.find_last_not_of('0') + 1);
    const int count = static_cast<int>(digits.size());

    std::string text(value < 0 ? "-" : "");
    if (exponent < -5 || exponent >= Precision) {
        text += digits[0];
        if (count > 1) {
            text.append(1, '.').append(digits, 1);
        }
        return text + "E" + Int64ToText(exponent);
    }
    if (exponent < 0) {
        // 0.05 has the digits "5" and the exponent -2, so one zero goes between the point and the
        // digit.
        return text.append("0.").append(-exponent - 1, '0').append(digits);
    }
    if (count <= exponent + 1) {
        // 1500 has the digits "15" and the exponent 3, so two zeros fill the integer part.
        return text.append(digits).append(exponent + 1 - count, '0');
    }
    return text.append(digits, 0, exponent + 1).append(1, '.').append(digits, exponent + 1);
}

std::string FormatFixed(double value, int decimals) {
    constexpr int MostDecimals = 100;
    // Room for a sign, 309 integer digits, the point and the most decimals.
    char buffer[std::numeric_limits<double>::max_exponent10 + MostDecimals + 4];
    const auto result = std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::fixed,
                                      std::clamp(decimals, 0, MostDecimals));
    return std::string(buffer, result.ptr);
}

std::string FormatAtLeast(double value, int decimals) {
    std::string general = FormatGeneral(value);
    // The exponent is looked for first, since CountDecimalsInText would count its characters as
    // decimals.
    const bool isComplete = general.find('E') != general.npos || CountDecimalsInText(general) > decimals;
    return isComplete ? general : FormatFixed(value, decimals);
}

std::string Int64ToText(std::int64_t value) { return std::to_string(value); }

bool ParseDouble(std::string_view text, double &value) {
    text = NumberPart(text);
    const char *end = text.data() + text.size();
    double parsed = 0;
    const auto result = std::from_chars(text.data(), end, parsed);
    // "inf" and "nan" are words here, not numbers
    if (result.ec != std::errc() || result.ptr != end || !std::isfinite(parsed)) {
        return false;
    }
    value = parsed;
    return true;
}

bool ParseInt(std::string_view text, int &value) { return ParseInteger(text, value); }

bool ParseInt64(std::string_view text, std::int64_t &value) { return ParseInteger(text, value); }

double LeadingDouble(std::string_view text) {
    const double value = LeadingNumber<double>(text);
    // std::from_chars also reads "inf" and "nan", which become 0 here.
    return std::isfinite(value) ? value : 0;
}

int LeadingInt(std::string_view text) { return LeadingNumber<int>(text); }

int SaturatedToInt(double value) {
    using Limits = std::numeric_limits<int>;
    if (std::isnan(value)) {
        return 0;
    }
    // Clamped before the cast, which is undefined for a double beyond the range of an int.
    return static_cast<int>(std::clamp<double>(value, Limits::min(), Limits::max()));
}

} // namespace Utils
