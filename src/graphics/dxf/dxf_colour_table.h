#pragma once

#include "foundation/app_types.h"

namespace App {

struct RGBcol {
    int red = 0;
    int green = 0;
    int blue = 0;

    constexpr RGBcol() = default;
    constexpr RGBcol(int r, int g, int b) : red(r), green(g), blue(b) {}
    /// The highest byte is ignored.
    constexpr explicit RGBcol(Colour colour)
        : red(static_cast<int>(colour & 0xFF)), green(static_cast<int>(colour >> 8 & 0xFF)),
          blue(static_cast<int>(colour >> 16 & 0xFF)) {}

    int DistanceSquared(const RGBcol &other) const;
    bool operator==(const RGBcol &) const = default;
};

/// The entities of a DXF drawing carry no colour, but an index into a palette of 256 that all CAD programs know.
class DXFColourTable {
  public:
    /// The index of the palette's nearest colour; of several, the lowest.
    static int NearestIndex(Colour colour);
};

} // namespace App
