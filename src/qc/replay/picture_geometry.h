#pragma once

#include "graphics/bounds.h"
#include "graphics/plotter_canvas.h"

#include <functional>

namespace Gui {

/// A rotation about the origin, clockwise.
struct Turn {
    double cosine = 1;
    double sine = 0;

    static Turn By(double radians) { return {std::cos(radians), std::sin(radians)}; }
    App::Coord2D operator()(double x, double y) const { return {cosine * x + sine * y, cosine * y - sine * x}; }
    Turn Back() const { return {cosine, -sine}; }
};

/// The extent that shows all these points; around the origin when there are none. Points in one row, which turning
/// leaves a rounding error apart, get 5 on each side.
App::BoundingBox ExtentAround(const App::Bounds &points);

/// Where the world lies in one picture of the replay or of the streamer shapes, on the screen or on paper. The extent
/// fills the plot area; with true scale it is widened to do so, and what was asked for stands in the middle.
struct PictureGeometry {
    static constexpr double ScreenMargin = 50;

    PictureGeometry() = default;
    /// An extent without width or height is widened by 5 on each side.
    PictureGeometry(const App::BoundingBox &extent, const PixelRect &view, const PixelRect &area, bool trueScale);
    static PictureGeometry OnScreen(const App::BoundingBox &extent, int width, int height, bool trueScale);
    /// The extent inside the margins of a page, and this picture's margin with it: symbols reach into that.
    PictureGeometry OnPaper(const PixelRect &page, bool trueScale) const;

    PixelPoint ToPixel(double x, double y) const {
        return {(x - extent.xMin) * xScale + area.left, area.bottom - (y - extent.yMin) * yScale};
    }
    App::Coord2D ToWorld(PixelPoint pixel) const {
        return {(pixel.x - area.left) / xScale + extent.xMin, (area.bottom - pixel.y) / yScale + extent.yMin};
    }
    App::BoundingBox ToWorld(const PixelRect &rect) const;

    App::BoundingBox extent;
    PixelRect view;    ///< all that is seen
    PixelRect area;    ///< inside the margins
    double xScale = 1; ///< pixels to a world unit
    double yScale = 1;
};

/// Covers a rectangle of a printed page with a white image, on which `draw` has drawn in the page's coordinates.
using DrawAsImage = std::function<void(const PixelRect &rect, const std::function<void(PlotterCanvas &)> &draw)>;

} // namespace Gui
