#pragma once

#include "graphics/plotter_canvas.h"

namespace Gui {

/// Where the world lies in one picture of the replay or of the streamer shapes, on the screen or on paper. The extent
/// fills the plot area; with true scale it stands in the area's bottom left corner.
struct PictureGeometry {
    static constexpr double ScreenMargin = 50;

    PictureGeometry() = default;
    /// An extent without width or height is widened by 5 on each side.
    PictureGeometry(const App::BoundingBox &extent, const PixelRect &view, const PixelRect &area, bool trueScale);
    static PictureGeometry OnScreen(const App::BoundingBox &extent, int width, int height, bool trueScale);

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

} // namespace Gui
