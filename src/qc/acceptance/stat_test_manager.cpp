/*
 * Judges a series of values against one test and gives a state and a value, such as a count or a
 * percentage. RunTest and RunRateTest first turn the values into changes where the test asks for
 * that, and Judge then picks the method for the kind of test. Judgement prepares a count and a
 * magnitude for each point, which most methods sum up over the whole series or over sliding
 * windows. A window longer than the line is noted in shortfall, which Judge reports as an error.
 */
#include "qc/acceptance/stat_test_manager.h"

#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "qc/acceptance/stat_test_texts.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace Domain {

namespace {

using Series = std::vector<StatTestVal>;

bool IsPresent(const StatTestVal &point) { return point.value != NoValue; }

/// Each entry is the change since the point before, divided by `span(i)`.
Series Changes(const Series &series, std::size_t count, const auto &span) {
    // The first entry has no point before it and stays a gap. The values 10, 12, gap, 15 give gap,
    // 2, gap, gap; with a span of 4 the 2 becomes 0.5. A span of 0 gives a gap as well.
    Series changes(count, {NoValue, 0});
    for (std::size_t i = 1; i < count; ++i) {
        changes[i].distance = series[i].distance;
        if (IsPresent(series[i]) && IsPresent(series[i - 1]) && span(i) != 0) {
            changes[i].value = (series[i].value - series[i - 1].value) / span(i);
        }
    }
    return changes;
}

/// The eight kinds of test, over a series that has a value.
class Judgement {
  public:
    // Keeps references only, so the test and the series must outlive it.
    Judgement(const StatTest &test, const Series &series) : test_(test), series_(series) {
        for (const StatTestVal &point : series) {
            // Rounded before it is compared: at a precision of 1 and a maximum of 3, a value of
            // 3.04 is within the limits.
            const double value = IsPresent(point) ? Utils::RoundToDecimals(point.value, test.precision) : 0;
            const bool isOut = IsPresent(point) && (value > test.max || value < test.min);
            // With val_is_num_missed the value is itself a count, cut to a whole number, and the
            // limits play no part. Otherwise a point counts 1 or 0.
            counts_.push_back(test.val_is_num_missed ? std::trunc(value) : isOut);
            magnitudes_.push_back(std::abs(value));
        }
    }

    /// How the line is too short for the test; empty when it isn't.
    std::string shortfall;

    StatTestResult TestTotalOutOfSpec() const { return ByCount(Sum(counts_, Whole())); }

    StatTestResult TestPercentOutOfSpec() const {
        // Gaps count in the size: 3 points out of spec in 200 give 1.5, whether or not all 200
        // have a value. The verdict uses the unrounded percentage.
        const double percent = Sum(counts_, Whole()) * 100 / Size();
        return {Verdict(percent <= test_.parm1), Utils::RoundToDecimals(percent, 2)};
    }

    StatTestResult TestConsecutiveOutOfSpec() const {
        double run = 0;
        double longest = 0;
        for (int i = 0; i < Size(); ++i) {
            // A gap neither adds to a run nor ends it: out, gap, out is a run of 2.
            if (IsPresent(series_[i])) {
                run = counts_[i] != 0 || test_.val_is_num_missed ? run + counts_[i] : 0;
                longest = std::max(longest, run);
            }
        }
        return ByCount(longest);
    }

    StatTestResult TestOutOfSpecInPoints() { return WorstOf(WindowsOfPoints(test_.parm2)); }

    StatTestResult TestOutOfSpecOverDistance() {
        // The windows are built while the argument is evaluated, so shortfall is known by the time
        // UnlessShort looks at it.
        return UnlessShort(WorstOf(WindowsOfDistance(test_.parm2)), StatTestState::Distance);
    }

    StatTestResult TestAbsAverageInPoints() {
        double failing = 0;
        for (const Window &window : WindowsOfPoints(test_.parm1)) {
            // The sum is divided by all points of the window, with gaps as 0: 4, gap, 2 average 2.
            // The value of the result is the number of windows outside the band.
            failing += !IsInBand(Sum(magnitudes_, window), window.end - window.begin, test_.precision);
        }
        return UnlessShort({Verdict(failing == 0), failing}, StatTestState::Window);
    }

    /// Unlike the other averages, this one is of the values that are there, unrounded.
    StatTestResult TestAbsAverageOverDistance() {
        double failing = 0;
        for (const Window &window : WindowsOfDistance(test_.parm1)) {
            double sum = 0;
            int count = 0;
            for (int i = window.begin; i < window.end; ++i) {
                if (IsPresent(series_[i])) {
                    sum += std::abs(series_[i].value);
                    ++count;
                }
            }
            failing += !IsInBand(sum, count, test_.precision);
        }
        return UnlessShort({Verdict(failing == 0), failing}, StatTestState::Distance);
    }

    StatTestResult TestAbsAverageWholeDataset() const {
        // Always at 2 decimals, whatever the precision of the test. There is just one average, so
        // the value is 0 or 1.
        const bool passed = IsInBand(Sum(magnitudes_, Whole()), Size(), 2);
        return {Verdict(passed), passed ? 0.0 : 1.0};
    }

  private:
    struct Window {
        int begin = 0;
        int end = 0;
    };

    static StatTestState Verdict(bool passed) { return passed ? StatTestState::Pass : StatTestState::Fail; }
    static double Sum(const std::vector<double> &values, Window window) {
        return std::accumulate(values.begin() + window.begin, values.begin() + window.end, 0.0);
    }
    int Size() const { return static_cast<int>(series_.size()); }
    Window Whole() const { return {0, Size()}; }
    // The limit is cut to a whole number: 2.9 allows 2.
    StatTestResult ByCount(double count) const { return {Verdict(count <= std::trunc(test_.parm1)), count}; }
    StatTestResult UnlessShort(StatTestResult result, StatTestState state) const {
        return {shortfall.empty() ? result.state : state, result.value};
    }

    StatTestResult WorstOf(const std::vector<Window> &windows) const {
        double worst = 0;
        for (const Window &window : windows) {
            worst = std::max(worst, Sum(counts_, window));
        }
        return ByCount(worst);
    }

    bool IsInBand(double sum, int count, int decimals) const {
        // Without values the average is 0, which avoids a division by zero.
        const double average = count > 0 ? Utils::RoundToDecimals(sum / count, decimals) : 0;
        // The band lies between the magnitudes of the limits, in either order: -5 and -2 give 2 to
        // 5.
        const double a = std::abs(test_.min), b = std::abs(test_.max);
        return average >= std::min(a, b) && average <= std::max(a, b);
    }

    std::vector<Window> WindowsOfPoints(double length) {
        int points = std::max(Utils::SaturatedToInt(length), 0);
        if (points > Size()) {
            shortfall = "has less than " + std::to_string(points) + " points";
            points = Size();
        }
        std::vector<Window> windows;
        // 10 points and a length of 4 give 7 windows, beginning at 0 to 6. A length cut to the
        // size gives a single window over everything.
        for (int begin = 0; begin + points <= Size(); ++begin) {
            windows.push_back({begin, begin + points});
        }
        return windows;
    }

    /// One from each point, whose own distance counts.
    std::vector<Window> WindowsOfDistance(double length) {
        double total = 0;
        for (const StatTestVal &point : series_) {
            total += point.distance;
        }
        if (length > total) {
            shortfall = "line is shorter than " + Utils::FormatGeneral(length) + " grid units";
            length = total;
        }
        std::vector<Window> windows;
        for (int begin = 0; begin < Size(); ++begin) {
            int end = begin;
            // The distance is added before it is compared, so the point that goes beyond the
            // length stays out. Distances 0, 10, 10, 10 and a length of 20 give the windows 0 to
            // 3, 1 to 3, 2 to 4 and 3 to 4, with the end not included. Near the end of the line
            // they cover less than the length, and a window is empty if its first distance alone
            // is too long.
            for (double travelled = 0; end < Size() && (travelled += series_[end].distance) <= length;) {
                ++end;
            }
            windows.push_back({begin, end});
        }
        return windows;
    }

    const StatTest &test_;
    const Series &series_;
    // Of the rounded values; 0 at gaps.
    std::vector<double> counts_;
    std::vector<double> magnitudes_;
};

} // namespace

void StatTestManager::RunTest(const StatTest &test, const Series &series, StatTestResult &result) {
    const bool isDelta = test.data_value_type == StatTestDataValueType::Delta;
    // The temporary series lives until Judge returns, so Judgement can refer to it.
    Judge(test, isDelta ? Changes(series, series.size(), [](std::size_t) { return 1.0; }) : series, result);
}

void StatTestManager::RunRateTest(const StatTest &test, const Series &series,
                                  const std::vector<shot_summary_struct> &shots, StatTestResult &result) {
    const auto seconds = [&](std::size_t i) { return shots[i].xValue - shots[i - 1].xValue; };
    const bool isRate = test.data_value_type == StatTestDataValueType::RateOfChange;
    // Cut to the shorter of the two lists, because the span reads shots[i] and there can be fewer
    // shots than points.
    Judge(test, isRate ? Changes(series, std::min(series.size(), shots.size()), seconds) : series, result);
}

void StatTestManager::Judge(const StatTest &test, const Series &series, StatTestResult &result) {
    if (std::ranges::none_of(series, IsPresent)) {
        // The result stays as the caller passed it, without a verdict.
        return;
    }
    Judgement judgement(test, series);
    switch (test.type) {
    case StatTestType::TotalOutOfSpec:
        result = judgement.TestTotalOutOfSpec();
        break;
    case StatTestType::PercentOutOfSpec:
        result = judgement.TestPercentOutOfSpec();
        break;
    case StatTestType::ConsecutiveOutOfSpec:
        result = judgement.TestConsecutiveOutOfSpec();
        break;
    case StatTestType::OutOfSpecInPoints:
        result = judgement.TestOutOfSpecInPoints();
        break;
    case StatTestType::OutOfSpecOverDistance:
        result = judgement.TestOutOfSpecOverDistance();
        break;
    case StatTestType::AbsAverageInPoints:
        result = judgement.TestAbsAverageInPoints();
        break;
    case StatTestType::AbsAverageOverDistance:
        result = judgement.TestAbsAverageOverDistance();
        break;
    case StatTestType::AbsAverageWholeDataset:
        result = judgement.TestAbsAverageWholeDataset();
        break;
    }
    // Only after the switch, since it is the test methods that set shortfall when they build their
    // windows.
    if (!judgement.shortfall.empty()) {
        AddError("Test " + StatTestCriteriaText(test, gridUnits_, false) + " " + judgement.shortfall);
    }
}

} // namespace Domain
