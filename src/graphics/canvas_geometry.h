#pragma once

#include "graphics/plotter_canvas.h"

#include <array>
#include <cmath>
#include <span>
#include <vector>

/// What the canvases do to a figure before their device sees it.
namespace Gui {

inline constexpr double PaperColumnsPerPixel = 300.0 / 96;

inline bool IsFinite(PixelPoint point) { return std::isfinite(point.x) && std::isfinite(point.y); }

/// The nearest whole number, halves upwards, for a value within a billion of 0. Quicker than the library's rounding,
/// which counts at a million points.
inline long long NearestWholePixel(double value) {
    constexpr long long Bias = 1 << 30;
    return static_cast<long long>(value + (Bias + 0.5)) - Bias;
}
/// The same for any value; one further out stays as it is.
inline double NearestPixel(double value) {
    return std::abs(value) < 1e9 ? static_cast<double>(NearestWholePixel(value)) : value;
}

PixelRect Normalised(const PixelRect &rect);
PixelRect Inflated(const PixelRect &rect, double by);
/// Without width or height where they don't meet.
PixelRect Intersection(const PixelRect &a, const PixelRect &b);
/// The first and last pixels inside a rectangle, through which its outline runs.
PixelRect OutlineOf(const PixelRect &rect);
std::array<PixelPoint, 4> CornersOf(const PixelRect &rect);
/// The largest rectangle of these proportions in the middle of `rect`.
PixelRect FittedInto(const PixelRect &rect, double width, double height);

/// Of each run of points in one column, the first, lowest, highest and last, in their order. Gaps stay.
std::vector<PixelPoint> ThinToColumns(std::span<const PixelPoint> points, double columnsPerPixel);
/// The pieces of a polyline that lie inside; a piece of one point is a lone point.
std::vector<std::vector<PixelPoint>> ClipPolyline(std::span<const PixelPoint> points, const PixelRect &bounds);
/// Empty when a point isn't finite. Edges along the bounds are added where the polygon was cut.
std::vector<PixelPoint> ClipPolygon(std::span<const PixelPoint> points, const PixelRect &bounds);

/// Semi-axes `a` to the right and `b` upwards, then turned clockwise by `turn`. `start` and `sweep` count
/// counter-clockwise from `a`. All angles are radians.
std::vector<PixelPoint> EllipsePoints(PixelPoint centre, double a, double b, double turn, double start, double sweep);
/// The lengths of dash, gap, dash ... in widths of the pen; empty for a solid one.
std::span<const double> DashPattern(PenStyle style);

} // namespace Gui
