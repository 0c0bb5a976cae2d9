#include "graphics/zoom.h"

#include <algorithm>
#include <cmath>

namespace Gui {

namespace {

/// Neighbouring pixels must differ by several of the smallest steps that a double takes there.
bool CanShow(double low, double high, double pixels) {
    const double perPixel = std::abs(high - low) / std::max(pixels, 1.0);
    const double largest = std::max(std::abs(low), std::abs(high));
    return largest < 1e100 && perPixel > 1e-100 && perPixel > largest * 1e-15;
}

} // namespace

App::BoundingBox ZoomedAbout(const App::BoundingBox &extent, App::Coord2D fixedPoint, int divisor) {
    const auto moved = [divisor](double side, double fixed) { return side + (side - fixed) * 2 / divisor; };
    return {moved(extent.xMin, fixedPoint.x), moved(extent.xMax, fixedPoint.x), moved(extent.yMin, fixedPoint.y),
            moved(extent.yMax, fixedPoint.y)};
}

bool CanZoom(const App::BoundingBox &current, const App::BoundingBox &wanted, const PixelRect &area) {
    const auto allowed = [](double low, double high, double oldSpan, double pixels) {
        return CanShow(low, high, pixels) || (high - low >= oldSpan && oldSpan > 0 && high - low < 1e50);
    };
    return allowed(wanted.xMin, wanted.xMax, current.xMax - current.xMin, area.Width()) &&
           allowed(wanted.yMin, wanted.yMax, current.yMax - current.yMin, area.Height());
}

} // namespace Gui
