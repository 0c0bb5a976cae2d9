/*
 * Draws the curves or bars of a plot, its overlays, the user's path and the message that replaces
 * or marks a series. DrawAllSeries goes through the plot itself and then its overlays; DrawSeries
 * sends bars to DrawBarSeries, the model series of edit mode to CollectModel, and joins other
 * points into lines. An overlay lends only its points, while transform, kind and options are those
 * of the plot being drawn. Lines are first gathered in a PlotLineAggregrator and reach the canvas
 * with DrawCollectedLines.
 */
#include "graphics/colours.h"
#include "gui/multiplot/line_aggregator.h"
#include "gui/multiplot/single_plot.h"

#include <algorithm>

namespace Gui {
namespace {

constexpr int ModelSeries = 0; ///< in edit mode

// Shared by DrawSeries and DrawMessage, so that the plot's own series gives way to the message at
// the same count.
int FewestPoints(PlotKind kind) { return kind == PlotKind::Line ? 3 : 2; }

void DrawPointCrosses(PlotterCanvas &canvas, std::span<const PixelPoint> points, App::Colour colour) {
    canvas.SetPenColour(colour);
    const PixelPoint *last = nullptr;
    for (const PixelPoint &point : points) {
        // Compares with the last cross drawn, not the last point: of points at 0, 0.3 and 0.6 on a
        // level line, only the second is skipped.
        if (last && std::abs(point.x - last->x) < 0.5 && std::abs(point.y - last->y) < 0.5) {
            continue;
        }
        last = &point;
        const PixelPoint across[] = {{point.x - 2, point.y}, {point.x + 2, point.y}};
        const PixelPoint upright[] = {{point.x, point.y - 2}, {point.x, point.y + 2}};
        canvas.Polyline(across);
        canvas.Polyline(upright);
    }
}

/// The last one from `first` on that holds x.
const ModelSegment *SegmentAt(const std::vector<ModelSegment> &segments, std::size_t first, double x) {
    // Counts one above the index, so that the unsigned value can't wrap below 0. A `first` at or
    // past the end finds nothing.
    for (std::size_t i = segments.size(); i > first; --i) {
        if (segments[i - 1].lower_x <= x && x <= segments[i - 1].upper_x) {
            return &segments[i - 1];
        }
    }
    return nullptr;
}

} // namespace

/// With one more at each end, so that the line runs out of view.
SinglePlot::IndexRange SinglePlot::PointsToDraw(const SinglePlot &source, const PixelRect &visible) const {
    const std::span<const double> x = source.current_.x;
    // The search below needs rising x values and a positive scale; otherwise all points are drawn.
    if (!data_.XRises(source.index_) || transform_.xScale <= 0) {
        return {0, source.current_.Count()};
    }
    const auto firstFrom = [&](double pixel) {
        return static_cast<int>(std::ranges::lower_bound(x, transform_.PixelToWorldX(pixel)) - x.begin());
    };
    // With points at 0, 10, 20, 30 and 40 and a view from 12 to 28, the searches give 2 and 3, and
    // the range 1 to 4 takes in 10, 20 and 30.
    return {std::max(firstFrom(visible.left) - 1, 0), std::min(firstFrom(visible.right) + 1, source.current_.Count())};
}

void SinglePlot::DrawAllSeries(PlotterCanvas &canvas, const PixelRect &visible) const {
    const int overlayCount = static_cast<int>(overlays_.size());
    std::vector<int> order = Parms().attributes.series;
    // The active series goes last and so lies on top, while the others keep their order: {0, 1, 2}
    // with 1 active becomes {0, 2, 1}.
    std::ranges::stable_partition(order, [&](int series) { return series != Parms().active_series; });
    canvas.SetPenStyle(PenStyle::Solid);
    for (int number = 0; number <= overlayCount; ++number) {
        for (const int series : order) {
            DrawSeries(canvas, number == 0 ? *this : *overlays_[number - 1], series,
                       overlayCount > 0 ? OverlayColour(number, overlayCount) : options_.palette.series[series],
                       visible);
        }
    }
    // The path is stored in axis values, so it moves with the curves when the ranges change.
    if (!path_.empty()) {
        PlotLineAggregrator line(transform_);
        for (const App::Coord2D &point : path_) {
            line.AddPoint(point.x, point.y, pathColour_);
        }
        line.DrawCollectedLines(canvas);
    }
}

void SinglePlot::DrawSeries(PlotterCanvas &canvas, const SinglePlot &source, int series, App::Colour colour,
                            const PixelRect &visible) const {
    const PlotPoints &points = source.current_;
    if (points.Count() < FewestPoints(Kind())) {
        return;
    }
    const IndexRange range = PointsToDraw(source, visible);
    if (Kind() != PlotKind::Line) {
        return DrawBarSeries(canvas, points, range, series, colour);
    }
    PlotLineAggregrator lines(transform_, range.end - range.begin);
    const bool editMode = data_.parms.edit_mode;
    if (editMode && series == ModelSeries) {
        // Gets all points and not just those in range, because the lead-in and lead-out hang on
        // the first and last accepted ones.
        CollectModel(canvas, lines, points, colour);
    } else {
        const std::span<const double> values = points.series[series];
        bool joined = false;
        for (int i = range.begin; i < range.end; ++i) {
            // Edit mode shows rejected points too. Elsewhere a rejected point or a gap breaks the
            // line, and the next drawn point starts a new one.
            const bool drawn = (editMode || points.states[i] == AcceptedPoint) && IsPlotValue(values[i]);
            if (drawn && joined) {
                lines.AddPoint(points.x[i], values[i], colour);
            } else if (drawn) {
                lines.StartLine(points.x[i], values[i], colour);
            }
            joined = drawn;
        }
    }
    lines.DrawCollectedLines(canvas);
    if (options_.points) {
        DrawPointCrosses(canvas, lines.Points(), colour);
    }
}

/// Also marks rejected points and gaps on the bottom axis.
void SinglePlot::CollectModel(PlotterCanvas &canvas, PlotLineAggregrator &lines, const PlotPoints &points,
                              App::Colour colour) const {
    const single_plot_parms_struct &parms = Parms();
    const std::span<const double> x = points.x;
    const std::span<const double> y = points.series[ModelSeries];
    // A missing value counts as state 0, whatever state is stored for it.
    const auto state = [&](int i) { return IsPlotValue(y[i]) ? points.states[i] : 0; };
    int first = 0;
    int last = points.Count() - 1;
    while (first <= last && state(first) != AcceptedPoint) {
        ++first;
    }
    while (last >= first && state(last) != AcceptedPoint) {
        --last;
    }
    if (first > last) {
        return;
    }

    const App::Colour modelColour = options_.palette.interpolation;
    // Holds the limits found last, which go on applying where no segment covers a point.
    ModelSegment limits = parms.segments.empty() ? ModelSegment{} : parms.segments.front();
    const auto leadLengthAt = [&](int i) {
        const ModelSegment *segment = SegmentAt(parms.segments, 1, x[i]);
        // Remembers the length as well: if the last point lies in no later segment, the lead-out
        // is as long as the lead-in. So the lead-in has to be asked for first.
        return limits.lead_length = segment ? segment->lead_length : limits.lead_length;
    };
    const double leadIn = x[first] - leadLengthAt(first);
    // For a first point at 100, a length of 20, slope 0.5 and intercept 10, the line starts at 80
    // with the value 50.
    lines.StartLine(leadIn, parms.lead_in_slope * leadIn + parms.lead_in_intercept, modelColour);
    lines.AddPoint(x[first], y[first], modelColour);

    // For the marks on the axis, which are drawn at once; the model is only being collected and
    // has colours of its own.
    canvas.SetPenColour(App::Colours::Red);
    for (int i = first + 1, previous = first; i <= last; ++i) {
        if (const ModelSegment *segment = SegmentAt(parms.segments, 0, x[i])) {
            limits.gap_limit = segment->gap_limit;
        }
        const int lower = std::min(state(i - 1), state(i));
        const int higher = std::max(state(i - 1), state(i));
        // Two accepted neighbours within the gap limit are joined in the series colour. If one has
        // a higher state and neither a lower one, the model colour joins them at any distance.
        // Otherwise the line breaks, and a rejected point adds nothing.
        if (lower == AcceptedPoint && higher == AcceptedPoint && x[i] - x[i - 1] <= limits.gap_limit) {
            lines.AddPoint(x[i], y[i], colour);
        } else if (lower >= AcceptedPoint && higher > AcceptedPoint) {
            lines.AddPoint(x[i], y[i], modelColour);
        } else if (state(i) >= AcceptedPoint) {
            lines.StartLine(x[i], y[i], colour);
        }
        // Measured from the last point not rejected: with a limit of 30, accepted points at 0 and
        // 40 and rejected ones at 10 and 20, the mark at 40 reaches back to 0.
        const bool afterGap = x[i] - x[previous] > limits.gap_limit;
        if (afterGap || state(i) < AcceptedPoint) {
            canvas.MoveTo(transform_.WorldToPixel(x[afterGap ? previous : i], 0).x - 3, transform_.area.bottom);
            canvas.LineTo(transform_.WorldToPixel(x[i], 0).x + 6, transform_.area.bottom);
        }
        if (state(i) >= AcceptedPoint) {
            previous = i;
        }
    }

    const double leadOut = x[last] + leadLengthAt(last);
    lines.StartLine(x[last], y[last], modelColour);
    lines.AddPoint(leadOut, parms.lead_out_slope * leadOut + parms.lead_out_intercept, modelColour);
}

void SinglePlot::DrawBarSeries(PlotterCanvas &canvas, const PlotPoints &points, IndexRange range, int series,
                               App::Colour colour) const {
    const bool flags = Kind() == PlotKind::FlagBars;
    // A bar width of 20 gives 8.5 to either side, which leaves room for the outline.
    const double half = (BarWidth() - 1) / 2 - 1;
    canvas.SetPenWidth(2);
    canvas.SetBrushStyle(BrushStyle::Solid);
    for (int i = range.begin; i < range.end; ++i) {
        const double value = points.series[series][i];
        // A value of 0 has no bar to show, except with flags: there each accepted value gets a bar
        // up to 1, and its colour tells 0 from the rest.
        if (points.states[i] != AcceptedPoint || !IsPlotValue(value) || (!flags && value == 0)) {
            continue;
        }
        const App::Colour outline = !flags ? colour : value != 0 ? PlotColours::Lime : App::Colours::Red;
        canvas.SetPenColour(outline);
        canvas.SetBrushColour(InterpolateColour(outline, App::Colours::Black, 0.5));
        const PixelPoint foot = transform_.WorldToPixel(points.x[i], 0);
        const PixelPoint head = transform_.WorldToPixel(points.x[i], flags ? 1 : value);
        canvas.Rectangle(foot.x - half, foot.y - 1, head.x + half, head.y + 1);
    }
    // Draw sets width and brush once at its start, so later steps count on finding them like this.
    canvas.SetPenWidth(1);
    canvas.SetBrushStyle(BrushStyle::Clear);
}

void SinglePlot::DrawMessage(PlotterCanvas &canvas, const PixelRect &visible) const {
    const bool isLine = Kind() == PlotKind::Line;
    const int status = isLine && data_.parms.edit_mode ? Parms().line_status.value_or(0) : 0;
    std::string_view text;
    if (current_.Count() < FewestPoints(Kind())) {
        text = isLine ? "AUTO-REJECTED - LESS THAN THREE POINTS TO PLOT" : "LESS THAN TWO POINTS TO PLOT";
    } else if (status >= 2 && status <= 4) {
        // Status 3 takes entry 1, "Globally Rejected". Too few points take precedence over any
        // status.
        text = std::array{"Rejected", "Globally Rejected", "Auto-rejected"}[status - 2];
    } else {
        return;
    }
    const PixelRect &room = printing_ ? transform_.area : visible;
    canvas.SetFontColour(App::Colours::Red);
    // Measured in the usual size, which Draw has set: text 200 wide in a room of 150 gets size 6.
    // It shrinks to half at most and never grows.
    canvas.SetFontSize(FontSize * std::clamp(room.Width() / canvas.TextWidth(text), 0.5, 1.0));
    canvas.TextOut(room.Centre().x, room.Centre().y, text, true);
}

} // namespace Gui
