/*
 * Feeds short series into the statistics classes and checks the figures against ones worked out by
 * hand. SeriesStats takes values one by one, SeriesStatsAdvanced also hands them back and finds
 * the mode, SeriesStatsSummary gathers the figures of many series, and SeriesStatsXY gives an
 * extent. Missing values run through the tests: they must change neither a count nor a figure.
 */
#include "foundation/math/series_stats.h"

#include <limits>

#include <gtest/gtest.h>

using namespace Utils;

namespace {

SeriesStats StatsOf(std::initializer_list<double> values) {
    SeriesStats stats;
    for (double value : values) {
        stats.Add(value);
    }
    return stats;
}

} // namespace

TEST(SeriesStats, IsAllZeroWithoutValues) {
    const SeriesStats stats;
    EXPECT_FALSE(stats.HasValues());
    EXPECT_EQ(stats.GetValues(), App::SeriesStatValues{});
    EXPECT_EQ(stats.StdDevSample(), 0);
    EXPECT_EQ(StatsOf({7}).StdDevPopulation(), 0);
}

TEST(SeriesStats, DeviationKeepsItsDigitsForNorthings) {
    // The squares of four northings add up to about 1.7e14, where doubles are 0.03 apart. A
    // variance of 1.25 taken as the difference of such sums would lose nearly all its digits.
    for (double offset : {0.0, 6543210.0, -6543210.0}) {
        const SeriesStats stats = StatsOf({offset + 1, offset + 2, offset + 3, offset + 4});
        EXPECT_EQ(stats.Mean(), offset + 2.5);
        EXPECT_EQ(stats.Min(), offset + 1);
        EXPECT_EQ(stats.Max(), offset + 4);
        EXPECT_DOUBLE_EQ(stats.StdDevPopulation(), std::sqrt(1.25));
        EXPECT_DOUBLE_EQ(stats.StdDevSample(), std::sqrt(5.0 / 3));
    }
    // Nor does a stray first value take them: n values c and one 0 deviate by c * sqrt(n) / (n + 1).
    SeriesStats stray = StatsOf({0});
    for (int i = 0; i < 9999; ++i) {
        stray.Add(6543210);
    }
    // About 65429. Subtracting the first value from the later ones wouldn't help here, as it is 0.
    EXPECT_NEAR(stray.StdDevPopulation(), 6543210 * std::sqrt(9999.0) / 10000, 0.001);
}

TEST(SeriesStats, SkipsWhatIsNoValue) {
    const double infinity = std::numeric_limits<double>::infinity();
    // Starts with values to skip, so the minimum and maximum can't simply be taken from the first
    // call. What counts is 2 and 4.
    const SeriesStats stats = StatsOf({std::nan(""), App::NullValue, 2, infinity, std::nan(""), 4, -infinity});
    EXPECT_EQ(stats.Count(), 2);
    EXPECT_EQ(stats.Mean(), 3);
    EXPECT_EQ(stats.Min(), 2);
    EXPECT_EQ(stats.Max(), 4);
    // A big negative number is still a value.
    EXPECT_EQ(StatsOf({-999999999.8}).Count(), 1);
}

TEST(SeriesStats, AnglesStayTogetherAcrossNorth) {
    SeriesStats stats;
    stats.angular = true;
    // Set before the first Add, because each angle is placed by those already there: after 350, 10
    // counts as 370. The mean is then 360, not 180.
    stats.period = 360;
    stats.Add(350);
    stats.Add(10);
    EXPECT_EQ(stats.Mean(), 360);
    EXPECT_EQ(stats.Min(), 350);
    EXPECT_EQ(stats.Max(), 370);

    // Drops the values but keeps the settings. With the period still 360, 359 after 1 counts as -1
    // and the mean is 0.
    stats.Reset();
    EXPECT_FALSE(stats.HasValues());
    EXPECT_TRUE(stats.angular);
    stats.Add(1);
    stats.Add(359);
    EXPECT_EQ(stats.Mean(), 0);
}

TEST(SeriesStatsAdvanced, KeepsValuesAndFindsTheMostFrequent) {
    struct {
        std::vector<double> values;
        // When values are equally frequent, the smallest wins: 2 and 1 both come twice and give 1.
        // No values give 0.
        double mode;
    } const cases[] = {{{}, 0}, {{4}, 4}, {{2, 1, 2, 1}, 1}, {{3, 5, 5}, 5}, {{-1, -1, std::nan(""), 7}, -1}};
    for (const auto &c : cases) {
        SeriesStatsAdvanced stats;
        for (double value : c.values) {
            stats.Add(value);
        }
        EXPECT_EQ(stats.Mode(), c.mode);
    }

    SeriesStatsAdvanced stats;
    for (double value : {8.0, App::NullValue, 6.0}) {
        stats.Add(value);
    }
    EXPECT_EQ(stats.Count(), 2);
    // The missing value took no index, so 6 is at 1. An index outside the series gives 0 instead
    // of failing.
    EXPECT_EQ(stats.ValueAt(1), 6);
    EXPECT_EQ(stats.ValueAt(-1), 0);
    EXPECT_EQ(stats.ValueAt(2), 0);
}

TEST(SeriesStatsSummary, SpreadsManySeries) {
    SeriesStatsSummary summary;
    summary.Add(StatsOf({1, 3}));
    summary.AddValues(App::NullValue, App::NullValue, App::NullValue, App::NullValue);
    // Takes minimum, maximum, mean and deviation. A series with nothing but missing figures, as
    // above, isn't counted; one that lacks just its deviation keeps its place, otherwise the 0.5
    // of the next would slide from index 2 to 1.
    summary.AddValues(4, 10, 6, App::NullValue);
    summary.AddValues(5, 11, 7, 0.5);

    EXPECT_EQ(summary.SeriesCount(), 3);
    EXPECT_EQ(summary.MinOfMinima(), 1);
    EXPECT_EQ(summary.MaxOfMinima(), 5);
    EXPECT_EQ(summary.MinOfMaxima(), 3);
    EXPECT_EQ(summary.MeanOfMaxima(), 8);
    EXPECT_EQ(summary.MeanOfMeans(), 5);
    EXPECT_DOUBLE_EQ(summary.StdDevAt(0), std::sqrt(2.0));
    EXPECT_EQ(summary.StdDevAt(2), 0.5); // of the same series as MeanAt(2)
    EXPECT_EQ(summary.MeanAt(2), 7);
    EXPECT_EQ(summary.MinimumAt(3), 0);
}

TEST(SeriesStatsXY, GivesTheExtent) {
    SeriesStatsXY extent;
    extent.Add(400100, 6000000);
    extent.Add(400000, 6000500);
    // Each coordinate counts by itself: without an x, this y still lowers the extent to 5999999.
    extent.Add(App::NullValue, 5999999);
    EXPECT_EQ(extent.GetBoundingBox(), (App::BoundingBox{400000, 400100, 5999999, 6000500}));
}
