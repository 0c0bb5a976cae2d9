/*
 * Mixes two colours channel by channel, and picks black or white text by the background's number.
 */
#include "graphics/colours.h"

#include <cstdint>

namespace Gui {

using App::Colour;

Colour InterpolateColour(Colour first, Colour second, float t) {
    if (first == 0) {
        first = 1;
    }
    if (second == 0) {
        second = 1;
    }
    if (t <= 0) {
        return first;
    }
    if (t >= 1) {
        return second;
    }
    Colour result = 0;
    for (const int shift : {0, 8, 16}) {
        const auto a = static_cast<double>(first >> shift & 0xFF);
        const auto b = static_cast<double>(second >> shift & 0xFF);
        // Adding 0.5 makes the cast round: 1 and 255 at 0.5 give 128.5, cut to 128.
        result |= static_cast<Colour>(a + (b - a) * t + 0.5) << shift;
    }
    return result;
}

// From 0x80000000 up the number turns negative and gets white.
Colour ContrastingTextColour(Colour background) {
    return static_cast<std::int32_t>(background) >= 0x7FFFFF ? App::Colours::Black : App::Colours::White;
}

} // namespace Gui
