/*
 * Derives a plot's value ranges, scales and number formats from statistics over the points in
 * view. ComputeRanges settles the x range first, hands it to this plot and its overlays as the
 * view for statistics, and then takes the y range from ScaledValueRange, which looks up Statistics
 * where the kind of scale needs them. Results stay in statistics_ by series number until the view
 * changes. ComputeLabelFormats reads the finished y range and valueRangeSet_, so it belongs after
 * ComputeRanges.
 */
#include "foundation/math/series_stats.h"
#include "foundation/text/number_text.h"
#include "gui/multiplot/single_plot.h"

#include <algorithm>

namespace Gui {

void SinglePlot::ViewStatisticsOf(const AxisRange &x) {
    // Unzoomed ranges all become the same default value, so going from one to another keeps the
    // cached results.
    const AxisRange view = x.zoomed ? x : AxisRange{};
    if (view != statisticsView_) {
        statisticsView_ = view;
        statistics_.clear();
    }
}

// The range is half-open: its end is one past the point nearest to the upper limit. Where x does
// not rise, a view is no run of indices, so all points are returned and ComputeSeriesStats tests
// the x of each.
SinglePlot::IndexRange SinglePlot::VisiblePoints() const {
    if (!statisticsView_.zoomed || !data_.XRises(index_) || current_.x.empty()) {
        return {0, current_.Count()};
    }
    return {NearestIndex(statisticsView_.min), NearestIndex(statisticsView_.max) + 1};
}

App::SeriesStatValues SinglePlot::Statistics(int series) const {
    if (series < 0 || series >= data_.SeriesCount()) {
        return {};
    }
    auto known = statistics_.find(series);
    if (known == statistics_.end()) {
        known = statistics_.emplace(series, ComputeSeriesStats(series)).first;
    }
    return known->second;
}

App::SeriesStatValues SinglePlot::ComputeSeriesStats(int series) const {
    const std::span<const double> values = current_.series[series];
    const bool mayLieOutside = !data_.XRises(index_);
    const auto inView = [&](double x) {
        return statisticsView_.zoomed ? x >= statisticsView_.min && x <= statisticsView_.max : !std::isnan(x);
    };
    const auto counts = [&](int i) {
        return current_.states[i] >= AcceptedPoint && (!mayLieOutside || inView(current_.x[i]));
    };

    // The first differences in view stem from points outside it: they count for the range alone.
    const IndexRange range = VisiblePoints();
    // With a range of 10 to 20 and acc set, mean and deviation come from points 12 to 19, but
    // minimum and maximum from 10 to 19.
    const int borrowed = inputs_.derived.roc || inputs_.derived.delta ? 1 : inputs_.derived.acc ? 2 : 0;
    const int begin = std::min(range.begin + borrowed, range.end);
    Utils::SeriesStats stats;
    for (int i = begin; i < range.end; ++i) {
        if (counts(i)) {
            stats.Add(values[i]);
        }
    }
    // Flag, mean and deviation must be taken here, before the loop below adds the borrowed points
    // to the same accumulator.
    App::SeriesStatValues result{.flag = stats.HasValues(), .mean = stats.Mean(), .stdDev = stats.StdDevPopulation()};
    for (int i = range.begin; i < begin; ++i) {
        if (counts(i)) {
            stats.Add(values[i]);
        }
    }
    result.min = stats.Min();
    result.max = stats.Max();

    // Bars stand on zero, so the range has to contain it: 3 to 8 becomes 0 to 8, -8 to -3 becomes
    // -8 to 0, and all zeros become 0 to 1.
    if (Kind() != PlotKind::Line) {
        result.min = std::min(result.min, 0.0);
        result.max = result.max <= 0 && result.min == 0 ? 1 : std::max(result.max, 0.0);
    } else if (result.min == result.max) {
        // A flat line gets one percent of room on both sides, so 50 gives 49.5 to 50.5, and 0
        // gives -1 to 1.
        const double room = result.max == 0 ? 1 : std::abs(result.max / 100);
        result.min -= room;
        result.max += room;
    }
    return result;
}

std::optional<AxisRange> SinglePlot::ValueRangeOf(std::span<const int> series) const {
    std::optional<AxisRange> range;
    const auto include = [&](const App::SeriesStatValues &stats) {
        if (stats.flag) {
            range = range ? AxisRange{std::min(range->min, stats.min), std::max(range->max, stats.max)}
                          : AxisRange{stats.min, stats.max};
        }
    };
    for (const int one : series) {
        include(Statistics(one));
        for (const auto &overlay : overlays_) {
            include(overlay->Statistics(one));
        }
    }
    // If neither the plot nor an overlay has values, the limits of the first series serve. An
    // empty list of series yields no range.
    if (!range && !series.empty()) {
        const App::SeriesStatValues withoutValues = Statistics(series.front());
        return AxisRange{withoutValues.min, withoutValues.max};
    }
    return range;
}

std::optional<AxisRange> SinglePlot::ScaledValueRange() const {
    const PlotScale &scale = Parms().attributes.scale;
    const auto around = [](double middle, double half) {
        return AxisRange{middle - std::abs(half), middle + std::abs(half)};
    };
    switch (ScaleKindOf(scale.scale_mode, data_.SeriesCount())) {
    case ScaleKind::Series:
        // In this case scale_mode is itself the series number, viewed here as a list of one.
        return ValueRangeOf({&scale.scale_mode, 1});
    case ScaleKind::Fit:
        return ValueRangeOf(Parms().attributes.series);
    case ScaleKind::MinMax:
        return AxisRange{scale.scale_min, scale.scale_max};
    case ScaleKind::Mean:
        return around(Statistics(Parms().active_series).mean, scale.mean_range);
    case ScaleKind::Nominal:
        return around(Nominal(), scale.nominal_range);
    }
    return std::nullopt;
}

void SinglePlot::ComputeRanges() {
    AxisRange &x = transform_.x;
    AxisRange &y = transform_.y;
    if (!x.zoomed) {
        x = {0, data_.XExtent(index_)};
    }
    // This must precede the y range, whose statistics depend on the view. The overlays get the
    // same view because ValueRangeOf merges their limits with ours.
    ViewStatisticsOf(x);
    for (const auto &overlay : overlays_) {
        overlay->ViewStatisticsOf(x);
    }
    if (!y.zoomed) {
        const std::optional<AxisRange> scaled = ScaledValueRange();
        valueRangeSet_ = scaled && std::isfinite(scaled->Span());
        y = valueRangeSet_ ? *scaled : AxisRange{-1, 1};
        // Keeps the division for yScale away from zero: 5 to 5 becomes 4 to 6.
        if (std::abs(y.Span()) < 1e-8) {
            y = {y.min - 1, y.max + 1};
        }
    }
    transform_.yScale = transform_.area.Height() / y.Span();

    const auto scaleX = [&] { transform_.xScale = x.Span() == 0 ? 1 : transform_.area.Width() / x.Span(); };
    scaleX();
    // BarWidth needs xScale, and widening x changes it, hence the second scaleX. With 200 pixels
    // for 0 to 100 the scale is 2; a bar of 10 pixels adds 2.5 at both ends, and the scale drops
    // to 200 / 105.
    if (Kind() != PlotKind::Line && !x.zoomed) {
        const double halfBar = BarWidth() / transform_.xScale / 2;
        x = {x.min - halfBar, x.max + halfBar};
        scaleX();
    }
}

double SinglePlot::BarWidth() const {
    constexpr double Narrowest = 5;
    if (current_.Count() < 2) {
        return Narrowest;
    }
    // Half the mean distance between points in pixels: 101 points over 100 units at scale 20 lie
    // 20 apart and get bars of 10.
    const double spacing = (current_.x.back() - current_.x.front()) * transform_.xScale / (current_.Count() - 1);
    return std::max(Narrowest, spacing / 2);
}

void SinglePlot::ComputeLabelFormats() {
    const double top = std::abs(transform_.y.max);
    const double bottom = std::abs(transform_.y.min);
    int decimals = 1;
    int moreForValues = 0;
    if (Parms().six_decimals) {
        decimals = 6;
    } else if (!valueRangeSet_) {
        decimals = 1;
    } else if (top >= 1 || bottom >= 1) {
        // Larger values get fewer decimals: 4 for a top of 1, 2 for 100. From 1000 upwards the
        // lower bound of 1 below takes effect.
        decimals = Utils::SaturatedToInt(4 - std::log10(top >= 1 ? top : bottom));
    } else if (top > 0.9) {
        decimals = 3;
    } else if (top > 1e-10 || bottom > 1e-10) {
        // For a top of 0.01 this is 3 + 2 = 5 decimals on labels, and 7 in value texts.
        decimals = Utils::SaturatedToInt(Utils::RoundHalfUp(3 - std::log10(top > 1e-10 ? top : bottom)));
        moreForValues = 2;
    }
    labelDecimals_ = std::max(decimals, 1);
    valueDecimals_ = labelDecimals_ + moreForValues;
}

std::string SinglePlot::ValueText(double value) const {
    return IsPlotValue(value) ? Utils::FormatFixed(value, valueDecimals_) : "";
}

} // namespace Gui
