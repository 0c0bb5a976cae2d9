#pragma once

#include "gui/multiplot/records.h"

#include <optional>
#include <vector>

/// Series that are worked out from those of a plot, point for point. What is derived from a gap is a gap, and a point
/// for which there is no result has state 0.
namespace Gui {

inline constexpr int MaxPolyOrder = 25;

struct DerivedSeries {
    std::vector<std::vector<double>> series;
    std::vector<int> states;

    PlotPoints At(std::span<const double> x) const { return {x, {series.begin(), series.end()}, states}; }
};

DerivedSeries ComputeRateOfChange(const PlotPoints &points);
DerivedSeries ComputeAcceleration(const PlotPoints &points);
DerivedSeries ComputeDelta(const PlotPoints &points);
/// What is left after taking off the polynomial of `order` terms that fits the accepted values best; fewer terms for
/// few values. None for fewer than four accepted points.
std::optional<DerivedSeries> ComputePolyDeviation(const PlotPoints &points, int order);
/// The plot minus its partner, which is interpolated at the plot's x, and extrapolated before its first point but not
/// behind its last. None when either has fewer than two points.
std::optional<DerivedSeries> ComputeComparison(const PlotPoints &points, const PlotPoints &partner);

} // namespace Gui
