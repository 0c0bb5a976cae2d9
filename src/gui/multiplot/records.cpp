/*
 * Turns a caller's incomplete lists into data that can be indexed without further checks. The
 * constructor sizes the lists for each plot, `CompletePoints()` cuts or pads the points, and only
 * then are the shared index and state lists made, as long as the longest plot. `CompleteShots()`
 * comes last because it needs those. The accessors then hand out views, with the shared lists
 * standing in for empty ones.
 */
#include "gui/multiplot/records.h"

#include "foundation/text/string_utils.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <stdexcept>

namespace Gui {

ScaleKind ScaleKindOf(int scaleMode, int seriesCount) {
    // With 3 series, mode 2 scales by the third series, 3 is `Fit` and 5 is `Mean`.
    return scaleMode < seriesCount ? ScaleKind::Series : static_cast<ScaleKind>(scaleMode - seriesCount);
}

std::string DerivedFlags::Name() const {
    return roc ? "ROC" : acc ? "Acc" : delta ? "Delta" : poly_delta ? "PolyD" : "";
}

std::string DerivedFlags::NameOf(const std::string &series) const {
    const std::string name = Name();
    return name.empty() ? series : name + " " + series;
}

MultiplotData::MultiplotData(multiplot_parms_struct given) : parms(std::move(given)) {
    if (parms.num_series > MaxPlotSeries) {
        throw std::invalid_argument("A plot can show at most " + std::to_string(MaxPlotSeries) + " series, not " +
                                    std::to_string(parms.num_series));
    }
    const int count = parms.num_plots = std::max(parms.num_plots, 0);
    parms.num_series = std::max(parms.num_series, 0);
    series_names = std::move(parms.series_names);
    series_names.resize(parms.num_series);
    plot_names = std::move(parms.plot_names);
    plot_names.resize(count);
    plots.resize(count);
    overlay_lists.resize(count);
    comparison_partners.assign(count, -1);
    xRises_.assign(count, true);

    // The largest int stands for "not given": `CompletePoints()` cuts it down to the points there
    // are.
    parms.point_counts.resize(count, std::numeric_limits<int>::max());
    parms.x_values.resize(count);
    parms.y_values.resize(count);
    parms.point_status.resize(count);
    parms.plot_kinds.resize(count);
    parms.plain_frames.resize(count);
    parms.markers.resize(count);
    for (int plot = 0; plot < count; ++plot) {
        plot_names[plot] = std::string(Utils::Trim(plot_names[plot]));
        plots[plot].active_history.resize(parms.num_series);
        plots[plot].markers = std::move(parms.markers[plot]);
        plots[plot].six_decimals = plot == parms.six_decimal_plot;
        CompletePoints(plot);
    }

    // Read after the loop, when the counts are final. Without plots there is no largest element to
    // read.
    const int longest = count > 0 ? *std::ranges::max_element(parms.point_counts) : 0;
    indexes_.resize(longest);
    std::iota(indexes_.begin(), indexes_.end(), 0.0);
    accepted_.assign(longest, AcceptedPoint);
    if (parms.max_points <= 0) {
        parms.max_points = longest;
    }
    if (parms.x_extent == 0 || !IsPlotValue(parms.x_extent)) {
        parms.x_extent = longest;
    }
    CompleteShots();
}

// Settles the point count of a plot and makes its lists agree with it. An empty x or status list
// stays empty, which tells the accessors to use the shared one.
void MultiplotData::CompletePoints(int plot) {
    std::vector<double> &x = parms.x_values[plot];
    std::vector<std::vector<double>> &series = parms.y_values[plot];
    series.resize(parms.num_series);
    std::size_t available = x.size();
    // Given x values limit the count; otherwise the longest series does. Series of 5 and 3 values
    // without x or a count give 5 points, and the shorter one ends in two gaps.
    if (x.empty()) {
        for (const std::vector<double> &values : series) {
            available = std::max(available, values.size());
        }
    }
    const std::size_t count = std::min<std::size_t>(std::max(parms.point_counts[plot], 0), available);
    parms.point_counts[plot] = static_cast<int>(count);
    for (std::vector<double> &values : series) {
        values.resize(count, App::NullValue);
    }
    if (!parms.point_status[plot].empty()) {
        parms.point_status[plot].resize(count, AcceptedPoint);
    }

    // Can only shorten: growing an empty list would add zeros in place of the indexes.
    x.resize(std::min(x.size(), count));
    bool rises = true;
    double last = std::numeric_limits<double>::lowest();
    for (double &value : x) {
        if (!IsPlotValue(value)) {
            value = std::numeric_limits<double>::quiet_NaN(); // fails every comparison, and has no pixel
        }
        // Equal neighbours still count as rising. A NaN fails the comparison, so one gap in x
        // rules out binary search for the plot.
        rises &= value >= last;
        last = value;
    }
    xRises_[plot] = rises;
}

void MultiplotData::CompleteShots() {
    if (parms.shot_lists.empty()) {
        parms.shared_shot_list = true;
        auto &shots = parms.shot_lists.emplace_back();
        shots.reserve(indexes_.size());
        for (const double index : indexes_) {
            shots.push_back({.pointNumber = static_cast<int>(index) + 1, .xValue = index});
        }
    }
    parms.shot_lists.resize(parms.shared_shot_list ? 1 : plots.size());
    // Adds only the offsets the caller left out; a plot that is empty or starts with a gap gets 0.
    for (int plot = static_cast<int>(parms.x_offsets.size()); plot < PlotCount(); ++plot) {
        const std::span<const double> x = XValues(plot);
        parms.x_offsets.push_back(!x.empty() && IsPlotValue(x.front()) ? x.front() : 0);
    }
}

std::span<const double> MultiplotData::XValues(int plot) const {
    // The count never exceeds the chosen list: it was cut to the x values, and `indexes_` is as
    // long as the longest plot.
    return std::span(parms.x_values[plot].empty() ? indexes_ : parms.x_values[plot]).first(parms.point_counts[plot]);
}

// The spans point into this object's lists, so they must not outlive them or a change of their
// size.
PlotPoints MultiplotData::Points(int plot) const {
    const std::vector<int> &states = parms.point_status[plot].empty() ? accepted_ : parms.point_status[plot];
    return {XValues(plot),
            {parms.y_values[plot].begin(), parms.y_values[plot].end()},
            std::span(states).first(parms.point_counts[plot])};
}

double MultiplotData::LastX(int plot) const {
    const std::span<const double> x = XValues(plot);
    // Searches backwards past gaps: for 0, 1, NaN the result is 1.
    const auto last = std::find_if(x.rbegin(), x.rend(), IsPlotValue);
    return last == x.rend() ? 0 : *last;
}

int MultiplotData::ShotAt(int plot, double x) const {
    const std::vector<Domain::shot_summary_struct> &shots = Shots(plot);
    // Shots lie at x plus the offset, so this comes before any comparison with them.
    x += XOffset(plot);
    if (shots.empty() || std::isnan(x)) {
        return -1;
    }
    const bool isShort = std::ssize(shots) < parms.point_counts[plot];
    // With 5 shots for 8 points and the last shot at 4, 4.5 still finds a shot but 4.6 gives -1. A
    // list that is long enough has no such limit.
    return isShort && x > shots.back().xValue + 0.5 ? -1 : Domain::FindNearestPoint(shots, x);
}

} // namespace Gui
