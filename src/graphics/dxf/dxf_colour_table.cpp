#include "graphics/dxf/dxf_colour_table.h"

#include <algorithm>
#include <array>

namespace App {

namespace {

/// The ten shades of a hue: five brightnesses, each saturated and pale. A row holds the values that a component takes
/// on its way from least to most, in steps of 15 degrees of hue.
constexpr int Shades[10][5] = {
    {0, 63, 127, 191, 255}, {170, 191, 212, 234, 255}, {0, 46, 94, 141, 189}, {126, 141, 157, 173, 189},
    {0, 31, 64, 96, 129},   {86, 96, 107, 118, 129},   {0, 25, 52, 78, 104},  {69, 78, 86, 95, 104},
    {0, 19, 39, 59, 79},    {53, 59, 66, 73, 79},
};
constexpr int HueCount = 24;

/// A component is at its most within 60 degrees of its own hue, and at its least from 120 degrees on.
constexpr int Component(const int (&shade)[5], int hue, int ownHue) {
    const int ahead = (hue - ownHue + HueCount) % HueCount;
    return shade[std::clamp(8 - std::min(ahead, HueCount - ahead), 0, 4)];
}

constexpr auto Palette = [] {
    std::array<RGBcol, 256> palette{{{0, 0, 0},
                                     {255, 0, 0},
                                     {255, 255, 0},
                                     {0, 255, 0},
                                     {0, 255, 255},
                                     {0, 0, 255},
                                     {255, 0, 255},
                                     {255, 255, 255},
                                     {65, 65, 65},
                                     {128, 128, 128}}};
    std::size_t index = 10;
    for (int hue = 0; hue < HueCount; ++hue) {
        for (const auto &shade : Shades) {
            palette[index++] = {Component(shade, hue, 0), Component(shade, hue, 8), Component(shade, hue, 16)};
        }
    }
    for (const int grey : {51, 80, 105, 130, 190, 255}) {
        palette[index++] = {grey, grey, grey};
    }
    return palette;
}();

} // namespace

int RGBcol::DistanceSquared(const RGBcol &other) const {
    const auto square = [](int value) { return value * value; };
    return square(red - other.red) + square(green - other.green) + square(blue - other.blue);
}

int DXFColourTable::NearestIndex(Colour colour) {
    const auto distance = [wanted = RGBcol(colour)](const RGBcol &entry) { return entry.DistanceSquared(wanted); };
    return static_cast<int>(std::ranges::min_element(Palette, {}, distance) - Palette.begin());
}

} // namespace App
