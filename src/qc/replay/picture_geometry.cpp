/*
 * Fits a world extent into a plot area in pixels and derives the two scales that ToPixel and
 * ToWorld share. Extents without a usable size are widened before the scales are divided out of
 * them. A printed picture is made from an existing one: OnPaper turns its margins back into world
 * units and lays the larger extent out on the page.
 */
#include "qc/replay/picture_geometry.h"

#include "graphics/canvas_geometry.h"

#include <algorithm>
#include <cmath>

namespace Gui {

namespace {

// The negated comparison also catches NaN. Such a range, like a reversed or infinite one, becomes
// -5 to 5, while 7 to 7 becomes 2 to 12.
void Widen(double &low, double &high, double narrowest = 0) {
    if (!(high >= low) || !std::isfinite(high - low)) {
        low = high = 0;
    }
    if (high - low <= narrowest) {
        low -= 5;
        high += 5;
    }
}

} // namespace

App::BoundingBox ExtentAround(const App::Bounds &points) {
    constexpr double Narrowest = 0.001;
    App::BoundingBox extent = points.box;
    Widen(extent.xMin, extent.xMax, Narrowest);
    Widen(extent.yMin, extent.yMax, Narrowest);
    return extent;
}

PictureGeometry::PictureGeometry(const App::BoundingBox &shown, const PixelRect &seen, const PixelRect &plotArea,
                                 bool trueScale)
    : extent(shown), view(seen), area(plotArea) {
    Widen(extent.xMin, extent.xMax);
    Widen(extent.yMin, extent.yMax);
    // A window smaller than its margins leaves no plot area; counting that as one pixel keeps the
    // scale above zero.
    xScale = std::max(area.Width(), 1.0) / (extent.xMax - extent.xMin);
    yScale = std::max(area.Height(), 1.0) / (extent.yMax - extent.yMin);
    // The smaller scale wins, so that all of the extent stays visible. An extent of 100 by 100 in
    // an area of 900 by 500 pixels has scales 9 and 5; both become 5, and the width grows to 180,
    // 40 more on each side.
    if (trueScale) {
        xScale = yScale = std::min(xScale, yScale);
        const auto widen = [](double &low, double &high, double size) {
            const double more = std::max(size - (high - low), 0.0) / 2;
            low -= more;
            high += more;
        };
        widen(extent.xMin, extent.xMax, area.Width() / xScale);
        widen(extent.yMin, extent.yMax, area.Height() / yScale);
    }
}

PictureGeometry PictureGeometry::OnScreen(const App::BoundingBox &extent, int width, int height, bool trueScale) {
    const PixelRect view{0, 0, 1.0 * width, 1.0 * height};
    return {extent, view, Inflated(view, -ScreenMargin), trueScale};
}

PictureGeometry PictureGeometry::OnPaper(const PixelRect &page, bool trueScale) const {
    // At 5 pixels to the unit, a margin of 50 pixels is 10 world units.
    const double across = (area.left - view.left) / xScale;
    const double down = (area.top - view.top) / yScale;
    const App::BoundingBox seen{extent.xMin - across, extent.xMax + across, extent.yMin - down, extent.yMax + down};
    const double side = page.Width() / 20;
    const double top = page.Height() / 20;
    return {seen, page, {page.left + side, page.top + top, page.right - side, page.bottom - top}, trueScale};
}

App::BoundingBox PictureGeometry::ToWorld(const PixelRect &rect) const {
    // Pixel rows count downwards, so the bottom edge gives the lowest y.
    const App::Coord2D low = ToWorld(PixelPoint{rect.left, rect.bottom});
    const App::Coord2D high = ToWorld(PixelPoint{rect.right, rect.top});
    return {low.x, high.x, low.y, high.y};
}

} // namespace Gui
