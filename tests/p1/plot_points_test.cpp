/*
 * Checks the points made from shots for a plot, their labels and the search for the point nearest
 * to a place on the axis.
 */
#include "p1/plot_points.h"

#include <gtest/gtest.h>

using namespace Domain;

TEST(PlotPoints, StandAtTheTimesOfTheirShots) {
    const shot_summary_struct point = MakeShotSummary({1001, 122, 7325.5});
    EXPECT_EQ(point.pointNumber, 1001);
    EXPECT_EQ(point.xValue, 7325.5);
}

TEST(PlotPoints, HaveLabels) {
    shot_summary_struct point;
    point.pointNumber = 75;
    EXPECT_EQ(point.PointText(6), "    75");
    EXPECT_EQ(point.PointText(0), "75");
    EXPECT_EQ(point.Label(), "75.00");
    point.subIndex = 2;
    point.tag = "B";
    EXPECT_EQ(point.Label(), "75.00 2 B");
}

TEST(PlotPoints, AreFoundByTheirPlaceOnTheAxis) {
    std::vector<shot_summary_struct> points(3);
    points[0].xValue = 10;
    points[1].xValue = 20;
    points[2].xValue = 30;
    // 25 lies midway between 20 and 30 and goes to the lower index; 5 and 99 lie outside and get
    // the end points.
    const std::pair<double, int> cases[] = {{24, 1}, {26, 2}, {25, 1}, {5, 0}, {99, 2}, {20, 1}};
    for (const auto &[x, index] : cases) {
        EXPECT_EQ(FindNearestPoint(points, x), index) << x;
    }
    // An empty list also gives 0, so callers must check for it before they use the index.
    EXPECT_EQ(FindNearestPoint({}, 5), 0);
}
