/*
 * Checks how StatTestManager judges series of values. Random series with gaps are judged by it and
 * also by Recount, which counts every window anew in whole numbers, slowly but plainly. A table of
 * small cases, fed through Judge, covers what the random ones avoid: lines too short for the
 * window, deltas, rates and unknown kinds. Last come the texts that describe a test.
 */
#include "qc/acceptance/stat_test_manager.h"
#include "qc/acceptance/stat_test_texts.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <random>
#include <set>

#include <gtest/gtest.h>

using namespace Domain;
using enum StatTestType;
using enum StatTestState;

namespace {

constexpr double Gap = NoValue;

// The points are 10 apart, and 2 seconds unless times are given.
StatTestResult Judge(const StatTest &test, const std::vector<double> &values, const std::vector<double> &times = {},
                     std::string *errors = nullptr) {
    std::vector<StatTestVal> series;
    std::vector<shot_summary_struct> shots;
    for (std::size_t i = 0; i < values.size(); ++i) {
        series.push_back({values[i], i == 0 ? 0.0 : 10.0});
        shots.push_back({0, times.empty() ? 2.0 * i : times[i]});
    }
    StatTestManager manager("metres");
    StatTestResult result;
    if (test.data_value_type == StatTestDataValueType::RateOfChange) {
        manager.RunRateTest(test, series, shots, result);
    } else {
        manager.RunTest(test, series, result);
    }
    if (errors) {
        *errors = manager.GetErrorText();
    }
    return result;
}

// In whole numbers, with precision 0 and the limits -2 and 4.
struct Recount {
    std::vector<std::optional<int>> values;
    std::vector<int> distances;

    int Size() const { return static_cast<int>(values.size()); }
    bool IsOut(int i) const { return values[i] && (*values[i] < -2 || *values[i] > 4); }
    // Sums `of` over first to last, both included, by calling itself. An empty range gives 0, and
    // on this LastWithin relies to come to an end.
    int Add(int first, int last, auto of) const { return first > last ? 0 : of(first) + Add(first + 1, last, of); }
    int Out(int first, int last) const {
        return Add(first, last, [&](int i) { return int(IsOut(i)); });
    }
    int Present(int first, int last) const {
        return Add(first, last, [&](int i) { return int(values[i].has_value()); });
    }
    int Magnitudes(int first, int last) const {
        return Add(first, last, [&](int i) { return std::abs(values[i].value_or(0)); });
    }
    // Steps back from the line's end until the window fits. The distance before the first point
    // counts too: with distances 0, 10, 10, 10 and 25 allowed, a window from the first point holds
    // three points, one from the second holds two.
    int LastWithin(int first, int distance) const {
        int last = Size() - 1;
        while (Add(first, last, [&](int i) { return distances[i]; }) > distance) {
            --last;
        }
        return last;
    }
    // Tells whether the mean, rounded to a whole number, lies outside 2 to 4, the magnitudes of
    // the limits. Doubling avoids fractions: 3 over 2 points is 1.5, which rounds to 2 and fits,
    // while 9 over 2 is 4.5, which rounds to 5 and misses. A window without values misses too.
    static bool Misses(int sum, int count) { return count == 0 || 2 * sum < 3 * count || 2 * sum >= 9 * count; }

    double Value(StatTestType type, int points, int distance) const {
        const int end = Size() - 1;
        int worst = 0, failing = 0;
        for (int first = 0; first <= end; ++first) {
            const int byPoints = first + points - 1, byDistance = LastWithin(first, distance);
            // A stretch counts when all its present values are out, so a gap neither breaks a run
            // nor lengthens it.
            for (int last = first; type == ConsecutiveOutOfSpec && last <= end; ++last) {
                worst = std::max(worst, Out(first, last) == Present(first, last) ? Out(first, last) : 0);
            }
            // Windows of points have to be full, whereas those of distance are also tried where
            // the line's end cuts them off.
            if (type == OutOfSpecInPoints && byPoints <= end) {
                worst = std::max(worst, Out(first, byPoints));
            } else if (type == OutOfSpecOverDistance) {
                worst = std::max(worst, Out(first, byDistance));
            } else if (type == AbsAverageInPoints && byPoints <= end) {
                failing += Misses(Magnitudes(first, byPoints), points);
            } else if (type == AbsAverageOverDistance) {
                failing += Misses(Magnitudes(first, byDistance), Present(first, byDistance));
            }
        }
        // The mean of the whole dataset is compared unrounded, with gaps counted as points, and
        // gives just 1 or 0. For the remaining kinds either `worst` or `failing` has stayed 0, so
        // their sum is the one that was counted.
        return type == TotalOutOfSpec           ? Out(0, end)
               : type == PercentOutOfSpec       ? 100.0 * Out(0, end) / Size()
               : type == AbsAverageWholeDataset ? Magnitudes(0, end) < 2 * Size() || Magnitudes(0, end) > 4 * Size()
                                                : worst + failing;
    }
};

} // namespace

TEST(StatTests, AgreeWithAPlainRecountOfRandomSeriesWithGaps) {
    std::mt19937 random(1);
    const auto below = [&](int limit) { return static_cast<int>(random() % limit); };
    std::set<std::pair<StatTestType, StatTestState>> seen;
    for (int round = 0; round < 200; ++round) {
        Recount recount;
        std::vector<StatTestVal> series;
        // Values from 2 up give the averages a chance to pass; the other rounds lie on both sides
        // of 0.
        const int spread = 4 + below(12), lowest = below(2) ? 2 : -spread / 2;
        for (int i = 0; i < 20; ++i) {
            const auto value = i > 0 && below(8) == 0 ? std::nullopt : std::optional(lowest + below(spread));
            recount.values.push_back(value);
            recount.distances.push_back(i == 0 ? 0 : 10 + below(10));
            series.push_back({value ? *value : Gap, double(recount.distances.back())});
        }
        // Chosen so that a window fits: at most 20 of the 20 points, and at most 189 of a line
        // that is no shorter than 19 times 10. Otherwise Window or Distance could come up instead
        // of Pass and Fail.
        const int allowed = below(8), points = 1 + below(20), distance = 30 + below(160);
        for (int kind = 0; kind < StatTestTypeCount; ++kind) {
            StatTest test{StatTestType(kind), -2, 4};
            const double window = test.IsDistanceTest() ? distance : points;
            // From kind 5 on the tests take averages. These have no allowed count, so their window
            // moves up into the first parameter.
            const bool isAverage = kind >= 5;
            test.parm1 = isAverage ? window : allowed;
            test.parm2 = isAverage ? 0 : window;
            test.precision = 0;
            StatTestResult result;
            StatTestManager("metres").RunTest(test, series, result);
            const double value = recount.Value(test.type, points, distance);
            ASSERT_EQ(result.value, value) << "kind " << kind << ", round " << round;
            ASSERT_EQ(result.state, value > (isAverage ? 0 : allowed) ? Fail : Pass) << kind << ", round " << round;
            seen.emplace(test.type, result.state);
        }
    }
    EXPECT_EQ(seen.size(), 2u * StatTestTypeCount) << "each kind must have passed and failed";
}

TEST(StatTests, JudgeTheCasesAtTheLimits) {
    const auto of = [](StatTestDataValueType type, StatTest test) { return test.data_value_type = type, test; };
    const auto delta = StatTestDataValueType::Delta, rate = StatTestDataValueType::RateOfChange;
    // With this flag the values themselves are counted rather than the points, so three points can
    // give 5.
    StatTest missed{ConsecutiveOutOfSpec, 0, 0, 4};
    missed.val_is_num_missed = true;
    const struct {
        const char *name;
        StatTest test;
        std::vector<double> values;
        StatTestResult result;
        std::vector<double> times;
    } cases[] = {
        {"one allowed", {TotalOutOfSpec, 0, 4, 1}, {1, 5, Gap, 3}, {Pass, 1}},
        {"0.9 allowed", {TotalOutOfSpec, 0, 4, 0.9}, {1, 5, Gap, 3}, {Fail, 1}},
        {"rounded first", {TotalOutOfSpec, 0, 4}, {4.06, 4.04, 4, 0}, {Fail, 1}},
        {"gaps count as points", {PercentOutOfSpec, 0, 4, 25}, {5, 5, Gap, 1, 1, 1, 1, 1}, {Pass, 25}},
        {"unrounded percentage", {PercentOutOfSpec, 0, 4, 33.33}, {5, 1, 1}, {Fail, 33.33}},
        {"run over a gap", {ConsecutiveOutOfSpec, 0, 4, 3}, {5, 5, Gap, 5, 1, 5}, {Pass, 3}},
        {"numbers missed", missed, {2.7, 0, 3}, {Fail, 5}},
        {"window of distance", {OutOfSpecOverDistance, 0, 4, 2, 25}, {5, 5, 5, 5}, {Fail, 3}},
        {"short line", {OutOfSpecOverDistance, 0, 4, 2, 40}, {5, 5, 5, 5}, {Distance, 4}},
        {"short for an average", {AbsAverageOverDistance, 0, 4, 40}, {1, 1}, {Distance, 0}},
        {"few points", {AbsAverageInPoints, 0, 4, 3}, {9, 9}, {Window, 1}},
        {"at the band's end", {AbsAverageWholeDataset, 1, 2}, {1, -3}, {Pass, 0}},
        {"beyond it", {AbsAverageWholeDataset, 1, 1.5}, {1, -3}, {Fail, 1}},
        {"deltas", of(delta, {TotalOutOfSpec, 2, 2}), {10, 12, 15}, {Fail, 1}},
        {"no delta beside a gap", of(delta, {TotalOutOfSpec, 2, 2}), {10, 12, Gap, 50, 52}, {Pass, 0}},
        {"rates", of(rate, {TotalOutOfSpec, 1, 1}), {1, 3, 8, 99}, {Pass, 0}, {100, 102, 107, 107}},
        {"no value", {TotalOutOfSpec}, {Gap, Gap}, {NotDone, 0}},
        {"no point", {AbsAverageWholeDataset}, {}, {NotDone, 0}},
        {"no such kind", {StatTestType(8)}, {1}, {NotDone, 0}},
    };
    // Some rows worked out: 4.06 rounds to 4.1 and is out, 4.04 to 4.0 and is not. One of three is
    // 33.333 %, which fails against 33.33 although 33.33 is reported. The rates are 2/2 and 5/5,
    // both 1; the last two shots share one time, so the jump to 99 gives no rate.
    for (const auto &[name, test, values, expected, times] : cases) {
        const StatTestResult result = Judge(test, values, times);
        EXPECT_EQ(result.state, expected.state) << name;
        EXPECT_DOUBLE_EQ(result.value, expected.value) << name;
    }
    std::string errors;
    // There are six points for a window of ten, yet three are out where two are allowed, and
    // further points couldn't mend that. Hence Fail rather than Window, along with the error text.
    EXPECT_EQ(Judge({OutOfSpecInPoints, 0, 4, 2, 10}, {5, 1, 1, 5, 1, 5}, {}, &errors), (StatTestResult{Fail, 3}));
    EXPECT_EQ(errors, "Test  No. out of spec in 10 points must be <= 2 has less than 10 points\n");
}

TEST(StatTests, TellTheirCriteria) {
    // Averages are judged by magnitude, so the limits 2 and -1 read as 1 to 2 in rising order,
    // while Min and Max appear as given.
    EXPECT_EQ(StatTestCriteriaText({AbsAverageWholeDataset, 2, -1}, "", true),
              " Abs. average for whole dataset must be >= 1 & <= 2; Min=2,Max=-1");
    StatTest test{AbsAverageOverDistance, 0, 1.5, 500};
    EXPECT_EQ(StatTestShortCriteriaText(test, "feet", false), " Abs. mean over 500.0 feet in spec");
    test.data_value_type = StatTestDataValueType::Delta;
    EXPECT_EQ(StatTestShortCriteriaText(test, " Metres ", true), "Delta  Abs. mean over 500.0m in spec; 0<x<1.5");
    EXPECT_EQ(GetStatTestTypeDetails(OutOfSpecOverDistance, "feet").parm2Caption, "Distance (feet)");
    EXPECT_EQ(StatTestCriteriaText({StatTestType(-1)}, "", false), "");
    EXPECT_EQ(StatTestStateText(StatTestState(-1)), "");
}
