/*
 * Works out results from what the series have gathered value by value: the deviation from running
 * sums, the mode from the kept values. A summary feeds the results of each series into further
 * statistics of minima, maxima and means. It copies them, so values added to a series afterwards
 * don't reach it.
 */
#include "foundation/math/series_stats.h"

#include <algorithm>

namespace Utils {

void SeriesStats::Reset() {
    SeriesStats empty;
    empty.angular = angular;
    empty.period = period;
    *this = empty;
}

double SeriesStats::StdDev(bool population) const {
    if (count_ < 2) {
        return 0;
    }
    // Rounding can leave a little less than nothing.
    const double deviations = std::max(0.0, squares_ - sum_ * sum_ / count_);
    // For 2, 4 and 6 the differences are 0, 2 and 4, so 20 - 36 / 3 leaves 8; the sample deviation
    // is the root of 8 / 2, which is 2.
    return std::sqrt(deviations / (population ? count_ : count_ - 1));
}

App::SeriesStatValues SeriesStats::GetValues() const { return {.mean = Mean(), .min = min_, .max = max_}; }

double SeriesStatsAdvanced::ValueAt(int index) const { return index >= 0 && index < Count() ? values_[index] : 0; }

double SeriesStatsAdvanced::Mode() const {
    std::vector<double> sorted = values_;
    std::sort(sorted.begin(), sorted.end());
    double mode = 0;
    std::ptrdiff_t most = 0;
    for (auto run = sorted.begin(); run != sorted.end();) {
        const auto end = std::upper_bound(run, sorted.end(), *run);
        // Runs come in ascending order, so the strict comparison keeps the smallest of equally
        // frequent values.
        if (end - run > most) {
            most = end - run;
            mode = *run;
        }
        run = end;
    }
    return mode;
}

void SeriesStatsSummary::Add(const SeriesStats &series) {
    AddValues(series.Min(), series.Max(), series.Mean(), series.StdDevSample());
}

void SeriesStatsSummary::AddValues(double min, double max, double mean, double stdDev) {
    // The mean goes first because it decides for the whole series.
    if (!means_.Add(mean)) {
        return;
    }
    minima_.Add(min);
    maxima_.Add(max);
    series_.push_back({.mean = mean, .min = min, .max = max, .stdDev = stdDev});
}

App::SeriesStatValues SeriesStatsSummary::At(int index) const {
    return index >= 0 && index < SeriesCount() ? series_[index] : App::SeriesStatValues{};
}

} // namespace Utils
