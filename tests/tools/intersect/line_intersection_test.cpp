/*
 * Checks IntersectLines on lines built point by point: with known crossings, with random straight
 * lines against an independent calculation, and with bent lines whose chords, from first to last
 * point, differ from their course. MakeLine puts points 20 m apart, so the distance along a line
 * over 20 gives the expected SP. The result is one crossing or nothing, even where the lines cross
 * several times.
 */
#include "tools/intersect/line_intersection.h"

#include <cmath>
#include <random>

#include <gtest/gtest.h>

using namespace Domain;

namespace {

// Points 20 m apart along a polyline; SPs count from `sp`.
LineSummary MakeLine(const std::string &name, int sp, const std::vector<std::pair<double, double>> &corners) {
    LineSummary line{name, {}, {}};
    for (std::size_t i = 0; i + 1 < corners.size(); ++i) {
        const auto [x0, y0] = corners[i];
        const auto [x1, y1] = corners[i + 1];
        // The points are spread evenly over a leg, even if its length is no multiple of 20 m. A
        // leg has to be at least 10 m long to get a step.
        const int steps = static_cast<int>(std::lround(std::hypot(x1 - x0, y1 - y0) / 20));
        // A leg leaves its end corner to the next leg, which starts there; the last leg has to
        // write its own. So no corner is doubled, and a single leg of 10000 m gives 501 points.
        const int last = i + 2 == corners.size() ? steps : steps - 1;
        for (int step = 0; step <= last; ++step) {
            line.points.push_back({double(sp++), 'A', x0 + (x1 - x0) * step / steps, y0 + (y1 - y0) * step / steps});
        }
    }
    line.MakeBoxes();
    return line;
}

} // namespace

TEST(IntersectLines, FindsKnownCrossings) {
    const LineSummary east = MakeLine("E", 1, {{0, 0}, {10000, 0}}); // SP 1 + x / 20
    struct Case {
        const char *what;
        LineSummary other;
        bool crosses;
        double x = 0;
        double sp2 = 0;
    };
    // The expected SP is 101 plus the distance from the start over 20: 1010 / 20 = 50.5 gives
    // 151.5, and from the other end 1030 / 20 = 51.5 gives 152.5. The two bent lines that cross do
    // so on their first and third legs, and the crossing on the first is expected. Touching the
    // end of the other line is no crossing.
    const Case cases[] = {
        {"at right angles", MakeLine("N", 101, {{5005, -1010}, {5005, 1030}}), true, 5005, 151.5},
        {"in a point of both", MakeLine("N", 101, {{5000, -1000}, {5000, 1000}}), true, 5000, 151},
        {"close to a point", MakeLine("N", 101, {{5005, -999.999995}, {5005, 1000.000005}}), true, 5005, 151},
        {"against the line", MakeLine("N", 101, {{5005, 1030}, {5005, -1010}}), true, 5005, 152.5},
        {"parallel", MakeLine("N", 101, {{0, 500}, {10000, 500}}), false},
        {"out of reach", MakeLine("N", 101, {{5005, 10}, {5005, 2010}}), false},
        // The chord, from (3000, 100) to (7000, 100), passes the line; turned by 5 degrees it crosses it.
        {"bent", MakeLine("N", 101, {{3000, 100}, {3000, -100}, {7000, -100}, {7000, 100}}), true, 3000, 106},
        // Here no turned chord does.
        {"far bent", MakeLine("N", 101, {{3000, 4000}, {3000, -1000}, {4000, -1000}, {4000, 4000}}), true, 3000, 301},
        {"bent around", MakeLine("N", 101, {{-500, -800}, {-500, 800}, {9000, 800}}), false},
        {"going on from its end", MakeLine("N", 101, {{10000, 0}, {12000, 500}}), false},
        {"one point", {"N", {{1, ' ', 5000, 0}}, {}}, false},
        {"no points", {}, false},
    };
    for (const Case &c : cases) {
        SCOPED_TRACE(c.what);
        const auto crossing = IntersectLines(east, c.other);
        ASSERT_EQ(crossing.has_value(), c.crosses);
        if (!crossing) {
            continue;
        }
        EXPECT_EQ(crossing->line1 + crossing->line2, "EN");
        EXPECT_EQ(crossing->ndx1, 'A');
        EXPECT_NEAR(crossing->x, c.x, 1e-6);
        EXPECT_NEAR(crossing->y, 0, 1e-6);
        EXPECT_NEAR(crossing->sp1, 1 + c.x / 20, 1e-6);
        EXPECT_NEAR(crossing->sp2, c.sp2, 1e-6);
    }
}

// Long lines are not searched segment by segment; nothing may be overlooked for that.
TEST(IntersectLines, FindsEveryCrossingOfStraightLines) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> place(0, 20000);
    int crossings = 0;
    for (int i = 0; i < 500; ++i) {
        const double x1 = place(random), y1 = place(random), x2 = place(random), y2 = place(random);
        const double x3 = place(random), y3 = place(random), x4 = place(random), y4 = place(random);
        const auto crossing =
            IntersectLines(MakeLine("1", 0, {{x1, y1}, {x2, y2}}), MakeLine("2", 0, {{x3, y3}, {x4, y4}}));
        // The shares of the lines up to their common point, by Cramer's rule.
        const double d = (x2 - x1) * (y4 - y3) - (y2 - y1) * (x4 - x3);
        // Lines cross where both shares lie between 0 and 1. Parallel lines make d zero; the
        // shares are then infinite or not a number, and the comparison below expects no crossing.
        const double share1 = ((x3 - x1) * (y4 - y3) - (y3 - y1) * (x4 - x3)) / d;
        const double share2 = ((x3 - x1) * (y2 - y1) - (y3 - y1) * (x2 - x1)) / d;
        ASSERT_EQ(crossing.has_value(), share1 > 0 && share1 < 1 && share2 > 0 && share2 < 1) << i;
        if (crossing) {
            ++crossings;
            EXPECT_NEAR(crossing->x, x1 + share1 * (x2 - x1), 1e-3);
            EXPECT_NEAR(crossing->y, y1 + share1 * (y2 - y1), 1e-3);
        }
    }
    // Without enough pairs that cross, the places above would hardly be compared.
    EXPECT_GT(crossings, 50);
}

TEST(IntersectLines, TakesTheCrossingNearestToTheChords) {
    // Crosses the line at x = 1000, 5000 and 9000; the chords cross at 5000.
    const LineSummary east = MakeLine("E", 1, {{0, 0}, {10000, 0}});
    const LineSummary snake =
        MakeLine("S", 1, {{0, -500}, {2000, 500}, {4000, 500}, {6000, -500}, {8000, -500}, {10000, 500}});
    // A search from the start would give x = 1000 first. The snake's chord, from (0, -500) to
    // (10000, 500), meets the other line at 5000.
    const auto crossing = IntersectLines(east, snake);
    ASSERT_TRUE(crossing);
    EXPECT_NEAR(crossing->x, 5000, 1e-6);
}

TEST(IntersectLines, FollowsPlannedLinesWithABend) {
    // The tie line ends between the lines and their chords.
    const LineSummary tie = MakeLine("T", 1, {{5000, -7500}, {5000, 1000}});
    for (const double north : {0.0, 250.0, 500.0}) {
        // At x = 5000 the chord lies 3900 * 5000 / 10600 = 1840 m north of the line itself, beyond
        // the end of the tie line at 1000. So the chords don't cross, though the lines do.
        const LineSummary line = MakeLine("L", 1, {{0, north}, {6000, north}, {10600, north + 3900}});
        const auto crossing = IntersectLines(line, tie);
        ASSERT_TRUE(crossing) << north;
        EXPECT_NEAR(crossing->y, north, 1e-6);
        EXPECT_NEAR(crossing->sp1, 251, 1e-6);
        EXPECT_NEAR(crossing->sp2, 1 + (7500 + north) / 20, 1e-6);
    }
}
