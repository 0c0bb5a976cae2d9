/*
 * Turns reals into decimal text by rounding to a fixed number of decimals, then cutting the
 * trailing zeros.
 */
#include "px11/values/decimal_text.h"

#include "foundation/text/number_text.h"

#include <algorithm>
#include <cmath>

namespace Domain::Px11 {

std::string FormatDecimals(double value, std::size_t minimum, int maximum) {
    std::string text = Utils::FormatFixed(value, maximum);
    // `minimum` must not exceed `maximum`, or `resize` would append null characters.
    const std::size_t shortest = text.find('.') + 1 + minimum;
    text.resize(std::max(shortest, text.find_last_not_of('0') + 1));
    return text;
}

std::string FormatAllDigits(double value) {
    const double size = std::abs(value);
    if (size == 0) {
        return "0.0";
    }
    if (!(size > 1e-20 && size < 1e20)) { // nothing that is measured; a row of zeros would help nobody
        return Utils::FormatGeneral(value);
    }
    // 6378137 has a logarithm of 6.8, so 14 - 6 = 8 decimals.
    return FormatDecimals(value, 1, std::max(1, 14 - static_cast<int>(std::floor(std::log10(size)))));
}

} // namespace Domain::Px11
