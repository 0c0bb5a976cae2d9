#pragma once

#include "foundation/app_types.h"

#include <string>
#include <string_view>

namespace App {

inline constexpr char DefaultFontName[] = "Arial";

/// How a report shows its text.
struct Style {
    std::string fontName = DefaultFontName;
    int size = 10; ///< points
    bool bold = false;
    bool italic = false;
    Colour colour = Colours::Black;
    int headingLevel = 0; ///< 0 for body text
    bool operator==(const Style &) const = default;
};

/// The family that stands for a font's name in PDF files and on paper: "Liberation Sans" for "Arial".
std::string InstalledFontFamily(std::string_view fontName);

} // namespace App
