/*
 * Derives new series from a plot's points: differences and slopes between neighbours, deviations
 * from a fitted polynomial, and differences from a partner plot. Each result has as many series
 * and points as its input. One list of states serves all series of a result, so a value that
 * cannot be computed in just one series is marked there with App::NullValue. The functions only
 * read their input and keep nothing between calls.
 */
#include "gui/multiplot/derived_series.h"

#include "foundation/math/linear_systems.h"
#include "foundation/math/math_utils.h"

#include <algorithm>
#include <numeric>

namespace Gui {
namespace {

constexpr int SpareValues = 3; ///< so many more than the polynomial has terms

// Zeros in the shape of the input; places that a caller does not fill keep value 0 and state 0.
DerivedSeries WithoutResults(const PlotPoints &points) {
    return {std::vector(points.series.size(), std::vector<double>(points.x.size())), std::vector<int>(points.x.size())};
}

/// A result of accepted points keeps their mark; one that touches a rejected point is rejected.
int CombinedState(std::span<const int> states) {
    const auto [lowest, highest] = std::ranges::minmax(states);
    // One state below AcceptedPoint decides for the whole group. Marks above AcceptedPoint win
    // only over plain accepted points; if all states are higher, the lowest of them counts.
    return lowest == AcceptedPoint ? highest : lowest;
}

/// `formula` gets the x and the values of each point and of those before it, `reach` points in all.
DerivedSeries FromNeighbours(const PlotPoints &points, int reach, auto formula) {
    DerivedSeries result = WithoutResults(points);
    // With 5 points and a reach of 3 the results go to points 2, 3 and 4. Fewer points than the
    // reach give no results.
    for (int first = 0; first + reach <= points.Count(); ++first) {
        const int point = first + reach - 1;
        result.states[point] = CombinedState(points.states.subspan(first, reach));
        for (std::size_t series = 0; series < points.series.size(); ++series) {
            const std::span<const double> values = points.series[series].subspan(first, reach);
            result.series[series][point] = std::ranges::all_of(values, IsPlotValue)
                                               ? formula(points.x.subspan(first, reach), values)
                                               : App::NullValue;
        }
    }
    return result;
}

// Two points at the same x give 0 instead of a division by zero.
double Slope(double rise, double run) { return run == 0 ? 0 : rise / run; }

/// Spans the same polynomials as the powers of x, but from -1 to 1 its members stay well apart at any order.
void ChebyshevBasis(double x, std::span<double> values) {
    for (std::size_t i = 0; i < values.size(); ++i) {
        // For x = 0.5 the first four values are 1, 0.5, -0.5 and -1.
        values[i] = i == 0 ? 1 : i == 1 ? x : 2 * x * values[i - 1] - values[i - 2];
    }
}

bool TakeOffPolynomial(const PlotPoints &points, std::span<const double> values, int order,
                       std::vector<double> &result) {
    std::vector<double> x;
    std::vector<double> y;
    for (int i = 0; i < points.Count(); ++i) {
        // Rejected points have no say in the fit, but the polynomial is taken off their values
        // too.
        if (points.states[i] >= AcceptedPoint && IsPlotValue(values[i]) && IsPlotValue(points.x[i])) {
            x.push_back(points.x[i]);
            y.push_back(values[i]);
        }
    }
    // The order counts terms, not the highest power. Seven usable points with order 5 leave 4
    // terms, up to the cube.
    const int terms = std::min({static_cast<int>(x.size()) - SpareValues, order, MaxPolyOrder});
    if (terms < 1) {
        return false;
    }
    const auto ends = std::ranges::minmax(x);
    // Maps the ends to -1 and 1: for x from 10 to 30, 15 becomes (30 - 40) / 20 = -0.5. A rejected
    // point outside the ends lands beyond that range.
    const auto scaled = [&](double value) { return Slope(2 * value - ends.min - ends.max, ends.max - ends.min); };
    std::ranges::transform(x, x.begin(), scaled);
    std::vector<double> coefficients(terms);
    if (!Utils::LinearLeastSquaresFit(x, y, std::vector(x.size(), 1.0), coefficients, std::vector(terms, true),
                                      ChebyshevBasis)) {
        return false;
    }
    std::vector<double> basis(terms);
    for (int i = 0; i < points.Count(); ++i) {
        ChebyshevBasis(scaled(points.x[i]), basis);
        const double fitted = std::inner_product(basis.begin(), basis.end(), coefficients.begin(), 0.0);
        result[i] = IsPlotValue(values[i]) ? values[i] - fitted : App::NullValue;
    }
    return true;
}

} // namespace

DerivedSeries ComputeRateOfChange(const PlotPoints &points) {
    return FromNeighbours(points, 2, [](auto x, auto v) { return Slope(v[1] - v[0], x[1] - x[0]); });
}

DerivedSeries ComputeAcceleration(const PlotPoints &points) {
    return FromNeighbours(points, 3, [](auto x, auto v) {
        // The change between two slopes, divided by the later interval. For x = 0, 1, 3 and values
        // 0, 2, 10 the slopes are 2 and 4, and the result is (4 - 2) / 2 = 1.
        return Slope(Slope(v[2] - v[1], x[2] - x[1]) - Slope(v[1] - v[0], x[1] - x[0]), x[2] - x[1]);
    });
}

DerivedSeries ComputeDelta(const PlotPoints &points) {
    return FromNeighbours(points, 2, [](auto, auto v) { return v[1] - v[0]; });
}

std::optional<DerivedSeries> ComputePolyDeviation(const PlotPoints &points, int order) {
    const auto accepted = std::ranges::count_if(points.states, [](int state) { return state >= AcceptedPoint; });
    if (accepted <= SpareValues || order < 1) {
        return std::nullopt;
    }
    DerivedSeries result = WithoutResults(points);
    bool anyFitted = false;
    for (std::size_t series = 0; series < points.series.size(); ++series) {
        if (TakeOffPolynomial(points, points.series[series], order, result.series[series])) {
            anyFitted = true;
        } else {
            std::ranges::fill(result.series[series], App::NullValue); // the states serve the other series too
        }
    }
    if (anyFitted) {
        result.states.assign(points.states.begin(), points.states.end());
    }
    return result;
}

std::optional<DerivedSeries> ComputeComparison(const PlotPoints &points, const PlotPoints &partner) {
    if (points.Count() < 2 || partner.Count() < 2) {
        return std::nullopt;
    }
    DerivedSeries result = WithoutResults(points);
    int next = 1; // the partner's point at the end of the interval
    for (int point = 0; point < points.Count(); ++point) {
        const double x = points.x[point];
        // The search goes on from the interval of the previous point and can step back, so the
        // points' own x need not ascend. The partner's x must.
        while (next > 1 && partner.x[next - 1] > x) {
            --next;
        }
        while (next < partner.Count() - 1 && (partner.x[next] < x || std::isnan(partner.x[next]))) {
            ++next;
        }
        // Written as a negation so that a NaN on either side skips the point too, as does an x
        // beyond the partner's last.
        if (!(x <= partner.x[next])) {
            continue;
        }
        // On an exact hit both ends become that one partner point, so its neighbour's state and
        // values play no part. With partner x of 10 and 20, 15 uses both points, but 20 only the
        // second.
        const int left = x == partner.x[next] ? next : next - 1;
        const int right = x == partner.x[left] ? left : next;
        // The lowest state counts, so a rejected partner point rejects the result as well.
        result.states[point] = std::min({points.states[point], partner.states[left], partner.states[right]});
        for (std::size_t series = 0; series < points.series.size(); ++series) {
            const double own = points.series[series][point];
            const std::span<const double> other = partner.series[series];
            result.series[series][point] =
                IsPlotValue(own) && IsPlotValue(other[left]) && IsPlotValue(other[right])
                    ? own - Utils::LinearInterpolate(other[left], other[right], partner.x[left], partner.x[right], x)
                    : App::NullValue;
        }
    }
    return result;
}

} // namespace Gui
