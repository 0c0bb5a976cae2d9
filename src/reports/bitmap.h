#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace App {

/// A picture for a report. `gui/reports/bitmap_image.h` leads to Qt's images and back.
struct Bitmap {
    int width = 0;
    int height = 0;
    /// Row by row from the top, 0xAARRGGBB with the colours multiplied by the opacity.
    std::vector<std::uint32_t> pixels;

    bool IsEmpty() const { return pixels.empty(); }
    bool operator==(const Bitmap &) const = default;
};

/// Empty when the bytes are not those of a PNG file.
Bitmap DecodePng(std::string_view bytes);

/// Large enough to be sharp on paper.
const Bitmap &GetProgramLogo();

} // namespace App
