/*
 * Reads a number whose decimal point may be a comma by swapping that comma for a point before
 * ParseDouble.
 */
#include "foundation/text/decimal_text.h"

#include "foundation/text/string_utils.h"

#include <string>

namespace Utils {

bool ParseDecimal(std::string_view text, double &value) {
    const std::size_t comma = text.find(',');
    const auto isDigit = [text](std::size_t at) { return at < text.size() && IsDigit(text[at]); };
    // Only the first comma counts: "1,5" gives 1.5, while "1,234,5" keeps a comma and fails.
    if (comma == text.npos || comma == 0 || !isDigit(comma - 1) || !isDigit(comma + 1)) {
        return ParseDouble(text, value);
    }
    std::string withPoint(text);
    withPoint[comma] = '.';
    return ParseDouble(withPoint, value);
}

} // namespace Utils
