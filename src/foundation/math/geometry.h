#pragma once

#include "foundation/math/math_utils.h"

#include <cmath>
#include <vector>

/// Plane geometry on any record with the members x and y. Tolerances are absolute and suit metres.
namespace Utils {

template <class T>
concept PlanePoint = requires(const T &point) {
    point.x + 0.0;
    point.y + 0.0;
};

enum class SegmentMeeting {
    AtRoundedEnd = 0, ///< at an end of one segment, as far as rounding can tell
    Overlap = 1,      ///< on one line, with a shared end point
    AtEnd = 2,        ///< exactly at an end of one segment
    Crossing = 3,
    None = 4,
};

enum class PointPlace { Inside = 1, Outside = 2, OnVertex = 3, OnEdge = 4 };

/// Twice the area of the triangle, positive when it runs counter-clockwise.
template <PlanePoint P> double TriangleArea2(const P &p1, const P &p2, const P &p3) {
    return (p2.x - p1.x) * (p3.y - p1.y) - (p3.x - p1.x) * (p2.y - p1.y);
}

/// 1 when the three points turn counter-clockwise, -1 clockwise, 0 when they lie on one line.
template <PlanePoint P> int Orientation(const P &p1, const P &p2, const P &p3) {
    const double area2 = TriangleArea2(p1, p2, p3);
    return area2 > 0.5 ? 1 : area2 < -0.5 ? -1 : 0;
}

/// Whether p3, which is known to lie on the line through p1 and p2, lies between them.
template <PlanePoint P> bool OnSegment(const P &p1, const P &p2, const P &p3) {
    if (std::abs(p1.x - p2.x) >= 1e-12) {
        return IsBetween(p3.x, p1.x, p2.x);
    }
    // A segment without length, as doubled nodes make it, has no line: only the node itself lies on it.
    return IsBetween(p3.y, p1.y, p2.y) && (p1.y != p2.y || p3.x == p1.x);
}

/// For parallel segments: copies the first shared end point whole into `out` and returns `Overlap`, else `None`.
template <PlanePoint P>
SegmentMeeting CollinearSharedPoint(const P &p1, const P &p2, const P &p3, const P &p4, P &out) {
    // Both ways, since a short segment makes a small triangle with any point.
    if (Orientation(p1, p2, p3) != 0 || Orientation(p3, p4, p1) != 0) {
        return SegmentMeeting::None;
    }
    const P *shared = OnSegment(p1, p2, p3)   ? &p3
                      : OnSegment(p1, p2, p4) ? &p4
                      : OnSegment(p3, p4, p1) ? &p1
                      : OnSegment(p3, p4, p2) ? &p2
                                              : nullptr;
    if (!shared) {
        return SegmentMeeting::None;
    }
    out = *shared;
    return SegmentMeeting::Overlap;
}

/// How the segments p1-p2 and p3-p4 meet. The x and y of `out` become the point where their lines meet, also when that
/// lies outside the segments; parallel segments change `out` only when they overlap.
template <PlanePoint P> SegmentMeeting SegmentIntersection(const P &p1, const P &p2, const P &p3, const P &p4, P &out) {
    constexpr double Zero = 1e-8;
    // Twice the area that each end makes with the other segment: 0 when it lies on that line.
    const double side1 = TriangleArea2(p3, p4, p1);
    const double side2 = TriangleArea2(p3, p4, p2);
    const double side3 = TriangleArea2(p1, p2, p3);
    const double side4 = TriangleArea2(p1, p2, p4);
    const double slant = (p4.x - p3.x) * (p2.y - p1.y) - (p4.y - p3.y) * (p2.x - p1.x);
    if (std::abs(slant) < Zero) {
        return CollinearSharedPoint(p1, p2, p3, p4, out);
    }

    const bool startsOnLine = std::abs(side1) < Zero;
    const bool endsOnLine = std::abs(side2) < Zero;
    const double along12 = startsOnLine ? 0 : endsOnLine ? 1 : -side1 / slant; // 0 at p1, 1 at p2
    const double along34 = RoundToDecimals(side3 / slant, 6);                  // 0 at p3, 1 at p4
    const double x = p1.x + along12 * (p2.x - p1.x); // both before writing: `out` may be one of the points
    const double y = p1.y + along12 * (p2.y - p1.y);
    out.x = x;
    out.y = y;

    if (along12 > 0 && along12 < 1 && along34 > 0 && along34 < 1) {
        return SegmentMeeting::Crossing;
    }
    if (!IsBetween(along12, 0, 1) || !IsBetween(along34, 0, 1)) {
        return SegmentMeeting::None;
    }
    const bool exact = startsOnLine || endsOnLine || side3 == 0 || side4 == 0;
    return exact ? SegmentMeeting::AtEnd : SegmentMeeting::AtRoundedEnd;
}

/// Counts the edges of a polygon that a ray to the right and a ray to the left of a point cross, after O'Rourke,
/// Computational Geometry in C. Only for a point on an edge does one count come out odd and the other even. Edges that
/// lie wholly above or below the point may be left out.
class RayCrossings {
  public:
    /// Coordinates that are nearer to one another count as equal.
    static constexpr double Tolerance = 1e-8;

    RayCrossings(double x, double y) : x_(x), y_(y) {}

    template <PlanePoint Node> void AddEdge(const Node &from, const Node &to) {
        const double lastY = Difference(from.y, y_);
        const double x = Difference(to.x, x_);
        const double y = Difference(to.y, y_);
        onVertex_ |= x == 0 && y == 0;
        const bool crossesRight = (y > 0) != (lastY > 0);
        const bool crossesLeft = (y < 0) != (lastY < 0);
        if (crossesRight || crossesLeft) {
            const double crossing = (x * lastY - Difference(from.x, x_) * y) / (lastY - y);
            oddRight_ ^= crossesRight && crossing > 0;
            oddLeft_ ^= crossesLeft && crossing < 0;
        }
    }

    PointPlace Place() const {
        return onVertex_               ? PointPlace::OnVertex
               : oddRight_ != oddLeft_ ? PointPlace::OnEdge
               : oddRight_             ? PointPlace::Inside
                                       : PointPlace::Outside;
    }

  private:
    static double Difference(double a, double b) { return std::abs(a - b) < Tolerance ? 0.0 : a - b; }

    double x_;
    double y_;
    bool onVertex_ = false;
    bool oddRight_ = false;
    bool oddLeft_ = false;
};

/// The polygon may be closed by a copy of its first node or not. For millions of points there is `PreparedPolygon`.
template <PlanePoint P, PlanePoint Node> PointPlace PointInPolygon(const P &point, const std::vector<Node> &polygon) {
    RayCrossings crossings(point.x, point.y);
    const Node *last = polygon.empty() ? nullptr : &polygon.back();
    for (const Node &node : polygon) {
        crossings.AddEdge(*last, node);
        last = &node;
    }
    return crossings.Place();
}

/// 1 for a ring that runs clockwise (with y pointing up), -1 counter-clockwise, 0 without an area.
template <PlanePoint Node> int PolygonOrientation(const std::vector<Node> &ring) {
    if (ring.empty()) {
        return 0;
    }
    double area2 = 0;
    const Node *last = &ring.back();
    for (const Node &node : ring) {
        area2 += (node.x - last->x) * ((node.y - ring[0].y) + (last->y - ring[0].y));
        last = &node;
    }
    return area2 > 0 ? 1 : area2 < 0 ? -1 : 0;
}

} // namespace Utils
