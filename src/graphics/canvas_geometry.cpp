/*
 * Cuts, thins and builds figures in pixel coordinates, with y counting downwards. Clipping rests
 * on half planes: EdgesOf turns a rectangle into four, and ClipPolyline and ClipPolygon cut by one
 * after the other, so each cut works on what the last one left. A point that isn't finite is a gap
 * in a polyline: ThinToColumns passes it on, and ClipPolyline ends a piece there. No state
 * outlives a call. Bounds need their sides in order, which Normalised sees to.
 */
#include "graphics/canvas_geometry.h"

#include <algorithm>
#include <array>
#include <utility>

namespace Gui {

namespace {

/// One of the four half planes that make up a rectangle.
struct Edge {
    // The coordinate that `limit` applies to; `along` is the other one, so the same code serves
    // vertical and horizontal edges.
    double PixelPoint::*across;
    double PixelPoint::*along;
    double limit;
    // 1 where larger values are inside, -1 where smaller ones are.
    double inwards;

    // A point on the limit counts as inside, and a NaN never does.
    bool Holds(PixelPoint point) const { return (point.*across - limit) * inwards >= 0; }

    // The two points must lie on different sides by Holds, which also keeps the divisor from being
    // zero.
    PixelPoint Crossing(PixelPoint a, PixelPoint b) const {
        if (std::abs(b.*across - limit) < std::abs(a.*across - limit)) {
            std::swap(a, b); // from the nearer end, or the digits of a far one would drown the result
        }
        PixelPoint crossing;
        // Set and not computed, so that Holds is certain to accept the new point.
        crossing.*across = limit;
        crossing.*along = a.*along + (b.*along - a.*along) * ((limit - a.*across) / (b.*across - a.*across));
        return crossing;
    }
};

std::array<Edge, 4> EdgesOf(const PixelRect &rect) {
    return {{{&PixelPoint::x, &PixelPoint::y, rect.left, 1},
             {&PixelPoint::x, &PixelPoint::y, rect.right, -1},
             {&PixelPoint::y, &PixelPoint::x, rect.top, 1},
             {&PixelPoint::y, &PixelPoint::x, rect.bottom, -1}}};
}

// Moves the ends in place. After false they may be partly cut and are of no use.
bool ClipSegment(PixelPoint &a, PixelPoint &b, const std::array<Edge, 4> &edges) {
    for (const Edge &edge : edges) {
        const bool holdsA = edge.Holds(a);
        const bool holdsB = edge.Holds(b);
        if (!holdsA && !holdsB) {
            return false;
        }
        if (holdsA != holdsB) {
            (holdsA ? b : a) = edge.Crossing(a, b);
        }
    }
    // Differences between huge coordinates can overflow, and then the crossing isn't finite.
    return IsFinite(a) && IsFinite(b);
}

} // namespace

PixelRect Normalised(const PixelRect &rect) {
    PixelRect result = rect;
    if (result.left > result.right) {
        std::swap(result.left, result.right);
    }
    if (result.top > result.bottom) {
        std::swap(result.top, result.bottom);
    }
    return result;
}

PixelRect Inflated(const PixelRect &rect, double by) {
    return {rect.left - by, rect.top - by, rect.right + by, rect.bottom + by};
}

PixelRect Intersection(const PixelRect &a, const PixelRect &b) {
    const PixelRect both{std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
                         std::min(a.bottom, b.bottom)};
    // std::max and std::min return their first argument when the second is NaN, so a NaN in `b`
    // would not show in `both`. Rectangles that only touch don't meet.
    const bool meet =
        a.Width() > 0 && a.Height() > 0 && b.Width() > 0 && b.Height() > 0 && both.Width() > 0 && both.Height() > 0;
    return meet ? both : PixelRect{};
}

PixelRect OutlineOf(const PixelRect &rect) {
    // From 0 to 10 the outline runs at 0 and 9. Below a width of one pixel it collapses onto the
    // left side instead of turning inside out.
    return {rect.left, rect.top, std::max(rect.right - 1, rect.left), std::max(rect.bottom - 1, rect.top)};
}

std::array<PixelPoint, 4> CornersOf(const PixelRect &rect) {
    return {{{rect.left, rect.top}, {rect.right, rect.top}, {rect.right, rect.bottom}, {rect.left, rect.bottom}}};
}

PixelRect FittedInto(const PixelRect &rect, double width, double height) {
    // Half the scale, since it is applied to both sides of the centre. Proportions 4 to 1 in 200
    // by 100 give min(50, 100) / 2 = 25, so 100 to each side and 25 up and down.
    const double half = std::min(rect.Width() / width, rect.Height() / height) / 2;
    const PixelPoint centre = rect.Centre();
    return {centre.x - width * half, centre.y - height * half, centre.x + width * half, centre.y + height * half};
}

std::vector<PixelPoint> ThinToColumns(std::span<const PixelPoint> points, double columnsPerPixel) {
    std::vector<PixelPoint> kept;
    for (std::size_t first = 0, next = 0; first < points.size(); first = next) {
        kept.push_back(points[first]);
        // Moves on by at least one point, also past a gap, which is copied alone.
        next = first + 1;
        if (!IsFinite(points[first])) {
            continue;
        }
        const double column = NearestPixel(points[first].x * columnsPerPixel);
        std::size_t lowest = first;
        std::size_t highest = first;
        double low = points[first].y;
        double high = low;
        for (; next < points.size(); ++next) {
            const double offset = points[next].x * columnsPerPixel - column;
            const double y = points[next].y;
            // The half-open range matches the rounding of NearestPixel. Written as a negation, it
            // also ends the run at an x that is NaN; the point that ends a run becomes the first
            // of the next.
            if (!(offset >= -0.5 && offset < 0.5) || !std::isfinite(y)) {
                break;
            }
            lowest = y < low ? next : lowest;
            highest = y > high ? next : highest;
            low = std::min(low, y);
            high = std::max(high, y);
        }
        std::size_t last = first;
        // The indices never fall, so comparing with the last one kept is enough to drop
        // duplicates. The y values 5, 6, 9, 1, 4 in one column become 5, 9, 1, 4.
        for (const std::size_t index : {std::min(lowest, highest), std::max(lowest, highest), next - 1}) {
            if (index != last) {
                kept.push_back(points[index]);
                last = index;
            }
        }
    }
    return kept;
}

std::vector<std::vector<PixelPoint>> ClipPolyline(std::span<const PixelPoint> points, const PixelRect &bounds) {
    const auto edges = EdgesOf(bounds);
    std::vector<std::vector<PixelPoint>> pieces;
    bool open = false;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const bool joined = i > 0 && IsFinite(points[i - 1]);
        // The first point, or one after a gap, is clipped as a segment from itself to itself. It
        // starts a piece that later segments extend.
        PixelPoint from = points[joined ? i - 1 : i];
        PixelPoint to = points[i];
        if (!IsFinite(to) || !ClipSegment(from, to, edges)) {
            open = false;
            continue;
        }
        if (!open) {
            pieces.push_back({from});
        }
        if (to != pieces.back().back()) {
            pieces.back().push_back(to);
        }
        // The piece goes on only if its end wasn't cut. In bounds from 0 to 10, the points (5, 5),
        // (15, 5), (5, 6) give one piece ending at (10, 5) and another starting at (10, 5.5).
        open = to == points[i];
    }
    return pieces;
}

// After Sutherland and Hodgman: cut by one edge after the other.
std::vector<PixelPoint> ClipPolygon(std::span<const PixelPoint> points, const PixelRect &bounds) {
    if (!std::ranges::all_of(points, IsFinite)) {
        return {};
    }
    std::vector<PixelPoint> polygon(points.begin(), points.end());
    std::vector<PixelPoint> cut;
    for (const Edge &edge : EdgesOf(bounds)) {
        cut.clear();
        for (std::size_t i = 0; i < polygon.size(); ++i) {
            // The ring is closed implicitly: the first point follows the last.
            const PixelPoint before = polygon[(i == 0 ? polygon.size() : i) - 1];
            // The crossing goes in before the point to keep the order of the ring. Cut at x = 10,
            // the triangle (0, 0), (20, 0), (0, 20) becomes (0, 0), (10, 0), (10, 10), (0, 20).
            if (edge.Holds(before) != edge.Holds(polygon[i])) {
                cut.push_back(edge.Crossing(before, polygon[i]));
            }
            if (edge.Holds(polygon[i])) {
                cut.push_back(polygon[i]);
            }
        }
        polygon.swap(cut);
    }
    return polygon;
}

std::vector<PixelPoint> EllipsePoints(PixelPoint centre, double a, double b, double turn, double start, double sweep) {
    // A chord over the angle t misses the curve by r t^2 / 8: here a twentieth of a pixel.
    const double wanted = sweep * std::sqrt(2.5 * std::max(std::abs(a), std::abs(b)));
    // std::clamp lets a NaN through, and its cast to int would be undefined.
    if (!std::isfinite(wanted)) {
        return {};
    }
    // A full circle of radius 100 wants 6.283 * sqrt(250) = 99.3, so 99 steps and 100 points.
    const int steps = static_cast<int>(std::clamp(wanted, 12.0, 20000.0));
    const double sinTurn = std::sin(turn);
    const double cosTurn = std::cos(turn);
    std::vector<PixelPoint> points;
    points.reserve(steps + 1);
    for (int i = 0; i <= steps; ++i) {
        const double angle = start + sweep * i / steps;
        const double x = a * std::cos(angle);
        // Negative because `b` points upwards while pixels count downwards.
        const double y = -b * std::sin(angle);
        points.push_back({centre.x + x * cosTurn - y * sinTurn, centre.y + x * sinTurn + y * cosTurn});
    }
    return points;
}

std::span<const double> DashPattern(PenStyle style) {
    // Static, since the returned span only refers to the array.
    static constexpr double Dash[] = {8, 4};
    static constexpr double Dot[] = {2, 3};
    static constexpr double DashDot[] = {8, 3, 2, 3};
    static constexpr double DashDotDot[] = {8, 3, 2, 3, 2, 3};
    switch (style) {
    case PenStyle::Dash:
        return Dash;
    case PenStyle::Dot:
        return Dot;
    case PenStyle::DashDot:
        return DashDot;
    case PenStyle::DashDotDot:
        return DashDotDot;
    default:
        return {};
    }
}

} // namespace Gui
