/*
 * Cleans names and numbers for map files, replacing control characters and removing the sign of a
 * rounded zero.
 */
#include "graphics/map_text.h"

#include "foundation/text/column_line.h"
#include "foundation/text/text_encoding.h"

#include <algorithm>

namespace App {

std::string PrintableText(std::string_view text) {
    std::string printable = Utils::ToUtf8(text);
    // The unsigned parameter keeps UTF-8 bytes above 0x7F from counting as negative, and so as
    // control characters.
    std::ranges::replace_if(
        printable, [](unsigned char character) { return character < ' ' || character == 0x7F; }, ' ');
    return printable;
}

void AddMapNumber(Utils::ColumnLine &line, double value, int decimals) {
    const std::size_t start = line.Text().size();
    line.AddFixed(value, decimals);
    // With one decimal, -0.04 gives "-0.0"; holding only these characters, it is cut off and
    // written again as zero.
    if (value <= 0 && value > -1 && line.Text().find_first_not_of("-0.", start) == std::string_view::npos) {
        line.Fit(static_cast<int>(start));
        line.AddFixed(0, decimals);
    }
}

} // namespace App
