/*
 * Checks the plane geometry on segments and rings: how two segments meet, on which side of a line
 * a point lies, whether it is within a polygon and which way a ring runs. The functions are used
 * with the Node type of this test, so they must work on a caller's own record. Large survey
 * coordinates and rings with or without a repeated first node must not change the answers.
 */
#include "foundation/math/geometry.h"

#include <algorithm>

#include <gtest/gtest.h>

using namespace Utils;

namespace {

// A record as the tools have them: the coordinates and something that must be copied along.
struct Node {
    double x = 0;
    double y = 0;
    int id = 0;
};

// Runs counterclockwise with y upwards and doesn't repeat its first node; tests that need a closed
// or reversed ring change a copy.
const std::vector<Node> Square = {{0, 0}, {10, 0}, {10, 10}, {0, 10}};

} // namespace

TEST(Geometry, ClassifiesHowSegmentsMeet) {
    using enum SegmentMeeting;
    // The last two numbers are the point expected in out. For parallel segments that don't touch,
    // -1, -1 means that it was left alone. Segments whose lines cross beyond an end give None but
    // still report the crossing, as at 2, 0 in the fourth row.
    struct {
        Node p1, p2, p3, p4;
        SegmentMeeting meeting;
        double x, y;
    } const cases[] = {
        {{0, 0}, {2, 2}, {0, 2}, {2, 0}, Crossing, 1, 1},
        {{0, 0}, {2, 0}, {1, 0}, {1, 5}, AtEnd, 1, 0},
        {{0, 0}, {2, 0}, {2, 0}, {3, 5}, AtEnd, 2, 0},
        {{0, 0}, {1, 0}, {2, -1}, {2, 1}, None, 2, 0},
        {{0, 0}, {1, 0}, {2, 0}, {3, 0}, None, -1, -1},
        {{0, 0}, {1, 0}, {0, 1}, {1, 1}, None, -1, -1},
        {{0, 0}, {2, 0}, {1, -1}, {1, 1e-7}, AtRoundedEnd, 1, 0},
        // Doubled nodes make segments without length: they meet only what they lie on.
        {{50, 999}, {50, 999}, {0, 0}, {100, 0}, None, -1, -1},
        {{50, 0}, {50, 0}, {0, 0}, {100, 0}, Overlap, 50, 0},
        {{0, 0}, {0, 0}, {100, 0}, {100, 0}, None, -1, -1},
    };
    for (const auto &c : cases) {
        // Survey coordinates must give the same answers as small ones.
        for (const Node &shift : {Node{0, 0}, Node{512345, 6543210}}) {
            const auto at = [&](const Node &p) { return Node{p.x + shift.x, p.y + shift.y}; };
            // The start value is shifted like the rest, so that an untouched out can be recognised
            // at both places.
            Node out = at({-1, -1});
            EXPECT_EQ(SegmentIntersection(at(c.p1), at(c.p2), at(c.p3), at(c.p4), out), c.meeting)
                << c.p1.x << " " << c.p2.x << " " << c.p3.x << " " << c.p4.x << " from " << shift.x;
            EXPECT_NEAR(out.x, c.x + shift.x, 1e-9);
            EXPECT_NEAR(out.y, c.y + shift.y, 1e-9);
        }
    }
}

TEST(Geometry, OverlapCopiesTheWholeRecord) {
    Node out;
    // Node is named because it can't be deduced from braces. The segments share x from 1 to 2, and
    // out must be the node where that stretch begins, with its id 3.
    EXPECT_EQ(SegmentIntersection<Node>({0, 0, 1}, {2, 0, 2}, {1, 0, 3}, {3, 0, 4}, out), SegmentMeeting::Overlap);
    EXPECT_EQ(out.id, 3);
    EXPECT_EQ(out.x, 1);
}

TEST(Geometry, SegmentsMeetAtASharedNode) {
    // Coordinates with decimals, whose products are never exact.
    const Node node{512345.7, 6543210.3};
    // Steps of 7 degrees miss the directions of about 173.2 and 353.2, where b would fall in line
    // with node and a. The four calls put the shared node at each combination of ends, and out is
    // checked after the last.
    for (int degree = 0; degree < 360; degree += 7) {
        const double angle = degree * 0.017453292519943295;
        const Node a{node.x + 812.3, node.y - 97.1};
        const Node b{a.x + 2000 * std::cos(angle), a.y + 2000 * std::sin(angle)};
        Node out;
        EXPECT_EQ(SegmentIntersection(node, a, node, b, out), SegmentMeeting::AtEnd) << degree;
        EXPECT_EQ(SegmentIntersection(node, a, b, node, out), SegmentMeeting::AtEnd) << degree;
        EXPECT_EQ(SegmentIntersection(a, node, node, b, out), SegmentMeeting::AtEnd) << degree;
        EXPECT_EQ(SegmentIntersection(a, node, b, node, out), SegmentMeeting::AtEnd) << degree;
        EXPECT_NEAR(out.x, node.x, 1e-8);
    }
}

TEST(Geometry, OrientationHasADeadBand) {
    const Node p1{0, 0}, p2{10, 0};
    // Beside a segment of length 10, a point 0.04 off still counts as on the line and one 0.06 off
    // does not. The left side gives 1, the right side -1.
    EXPECT_EQ(Orientation(p1, p2, {5, 0.04}), 0);
    EXPECT_EQ(Orientation(p1, p2, {5, 0.06}), 1);
    EXPECT_EQ(Orientation(p1, p2, {5, -0.06}), -1);
}

TEST(Geometry, TellsWhereAPointLies) {
    struct {
        Node point;
        PointPlace place;
    } const cases[] = {
        {{5, 5}, PointPlace::Inside},     {{15, 5}, PointPlace::Outside}, {{-5, 10}, PointPlace::Outside},
        {{10, 10}, PointPlace::OnVertex}, {{10, 5}, PointPlace::OnEdge},  {{0, 5}, PointPlace::OnEdge},
        {{5, 10}, PointPlace::OnEdge},
    };
    // The same ring with its first node repeated at the end. The extra edge has no length and must
    // not alter an answer.
    std::vector<Node> closed = Square;
    closed.push_back(Square.front());
    for (const auto &c : cases) {
        EXPECT_EQ(PointInPolygon(c.point, Square), c.place) << c.point.x << " " << c.point.y;
        EXPECT_EQ(PointInPolygon(c.point, closed), c.place) << c.point.x << " " << c.point.y;
    }
    EXPECT_EQ(PointInPolygon(Node{}, std::vector<Node>{}), PointPlace::Outside);

    // A bay: the ray from inside it passes through a vertex and three edges.
    const std::vector<Node> bay = {{0, 0}, {10, 0}, {10, 10}, {5, 5}, {0, 10}};
    // The first point lies in the notch above the vertex 5, 5, between the two arms. The second is
    // level with that vertex, where a careless count of crossings goes wrong.
    EXPECT_EQ(PointInPolygon(Node{5, 8}, bay), PointPlace::Outside);
    EXPECT_EQ(PointInPolygon(Node{2, 5}, bay), PointPlace::Inside);
}

TEST(Geometry, TellsWhichWayARingRuns) {
    std::vector<Node> ring = Square;
    // Counterclockwise gives -1, and the reversed ring below gives 1.
    EXPECT_EQ(PolygonOrientation(ring), -1);
    ring.push_back(ring.front());
    EXPECT_EQ(PolygonOrientation(ring), -1);
    std::reverse(ring.begin(), ring.end());
    EXPECT_EQ(PolygonOrientation(ring), 1);
    EXPECT_EQ(PolygonOrientation(std::vector<Node>{}), 0);
    // The nodes lie on one line and enclose no area; with coordinates this large, rounding must
    // not turn that into a direction.
    EXPECT_EQ(PolygonOrientation(std::vector<Node>{{500000, 6000000}, {500010, 6000010}, {500020, 6000020}}), 0);
}
