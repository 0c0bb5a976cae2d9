#pragma once

#include "graphics/plotter_canvas.h"

#include <array>
#include <cstdint>
#include <optional>
#include <span>

class QImage;

namespace Gui {

/// Sets lines, rectangles and ellipses straight into the rows of an image of 32 bits a pixel, many times faster than a
/// `QPainter` does. It takes logical pixels, and touches no pixel of one line or outline twice.
class ImageRaster {
  public:
    /// Every pen mode is: keep some bits of the pixel, then flip some.
    struct Ink {
        std::uint32_t keep = ~0u;
        std::uint32_t flip = 0;

        Ink() = default;
        Ink(App::Colour colour, PenMode mode);
    };

    /// Again whenever the image or its pixels may have moved.
    void Bind(QImage &image, const std::optional<PixelRect> &clip);

    /// Without the pixel at `to`. Dashes go on from the line before if that ended at `from`.
    void Line(PixelPoint from, PixelPoint to, const PlotterDrawingState &state);
    void Polyline(std::span<const PixelPoint> points, const PlotterDrawingState &state);
    void Dot(PixelPoint point, int width, Ink ink);
    void Fill(const PixelRect &rect, Ink ink);
    /// These two have a solid outline, inside the rectangle for a width of 1.
    void Rectangle(const PixelRect &rect, int width, Ink pen, Ink brush);
    void Ellipse(const PixelRect &rect, int width, Ink pen, Ink brush);

  private:
    /// The pixels of a small ellipse, as masks: a map marks a million points with the same one.
    struct Stamp {
        static constexpr int Side = 32;
        int width = 0;
        int height = 0;
        int thickness = 0;
        int stride = 0; ///< the width, rounded up to a multiple of four
        std::array<std::uint32_t, Side * Side> outline;
        std::array<std::uint32_t, Side * Side> inside;
    };

    PixelPoint ToDevice(PixelPoint point) const;
    PixelRect ToDevice(const PixelRect &rect) const;
    int Thickness(int width) const;
    bool IsWellInside(PixelPoint point) const;
    void AnyLine(PixelPoint from, PixelPoint to, const PlotterDrawingState &state);
    void FillDevice(const PixelRect &rect, Ink ink);
    void DotDevice(PixelPoint point, int thickness, Ink ink);
    void LineDevice(PixelPoint from, PixelPoint to, int thickness, Ink ink, std::span<const double> dashes);
    void PrepareStamp(int width, int height, int thickness);
    void PressStamp(int left, int top, Ink pen, Ink brush);

    std::uint32_t *pixels_ = nullptr;
    std::ptrdiff_t stride_ = 0;
    double scale_ = 1;
    int unit_ = 1;      ///< device pixels of a thin line
    PixelPoint origin_; ///< this and the next in device pixels
    PixelRect clip_;
    PixelRect wellInside_; ///< the logical positions at which a thin dot needs no clipping
    std::ptrdiff_t originIndex_ = 0;
    PixelPoint dashEnd_;
    double dashPhase_ = 0;
    Stamp stamp_;
};

} // namespace Gui
