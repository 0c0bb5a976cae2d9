/*
 * Works out what one plot shows and lets the user change its axis ranges. Prepare stores the
 * options, turns the raw points into the comparison and derived series, brings the overlays to the
 * same state and then computes ranges and label formats. Zoom and pan steps build candidate ranges
 * from the current transform and hand them to TakeRanges, which accepts both axes or neither. They
 * change nothing but the transform, so Prepare has to follow them.
 */
#include "gui/multiplot/single_plot.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace Gui {
namespace {

constexpr double SmallestBand = 10; ///< pixels; less is a click that slipped
// In units of the x axis, not in pixels.
constexpr double SmallestPathStep = 5;

// `part` has to be a zoom of a single axis: whatever is not a zoom-in is matched against ZoomOut,
// even a pan.
bool Includes(AxisAction action, AxisAction part) {
    const bool zoomsIn = part == AxisAction::ZoomInX || part == AxisAction::ZoomInY;
    return action == part || action == (zoomsIn ? AxisAction::ZoomIn : AxisAction::ZoomOut);
}

AxisRange Moved(const AxisRange &range, double atMin, double atMax) {
    return {range.min + atMin, range.max + atMax, true};
}

/// Not zoomed any more once it reaches both ends.
AxisRange Clipped(AxisRange range, double end) {
    // With an end of 100, a zoomed -5 to 130 becomes 0 to 100 and no longer counts as zoomed; 20
    // to 130 becomes 20 to 100 and still does.
    range.min = std::max(range.min, 0.0);
    range.max = std::min(range.max, end);
    range.zoomed = range.zoomed && (range.min != 0 || range.max != end);
    return range;
}

/// Finite, and with a number of its own for each pixel.
bool CanBeDrawn(const AxisRange &range, double pixels) {
    constexpr double SmallestSpan = 1e-8;
    // Near 1e9 this is about 2.2e-7, so 200 pixels need a span above roughly 8.9e-5.
    const double resolution =
        std::max(std::abs(range.min), std::abs(range.max)) * std::numeric_limits<double>::epsilon();
    return std::isfinite(range.Span()) && range.Span() >= SmallestSpan && range.Span() / pixels > 2 * resolution;
}

} // namespace

SinglePlot::SinglePlot(const MultiplotData &data, int index)
    : data_(data), index_(index), current_(data.Points(index)) {
    PlaceOnScreen(800, 200, true);
}

void SinglePlot::PlaceOnScreen(double width, double height, bool roomForName) {
    const double top = roomForName ? 20 : 9;
    panel_ = {0, 0, width, height};
    // At least one pixel each way, since zooming divides by both: a width of 30 puts the right
    // edge at 16, not 10.
    transform_.area = {MarginLeft, top, std::max(width - MarginRight, MarginLeft + 1),
                       std::max(height - MarginBottom, top + 1)};
}

void SinglePlot::Prepare(const PlotOptions &options) {
    options_ = options;
    // The order is 0 unless poly_delta uses it, so that changing it doesn't make ApplySeriesMode
    // work for nothing.
    Inputs inputs{data_.comparison_partners[index_], options.derived,
                  options.derived.poly_delta ? options.polyOrder : 0};
    ApplySeriesMode(inputs);
    // Overlays share the derivation but are not compared with a partner.
    inputs.partner = -1;
    UpdateOverlays(inputs);
    ComputeRanges();
    ComputeLabelFormats();
}

void SinglePlot::ApplySeriesMode(const Inputs &inputs) {
    const bool samePartner = inputs.partner == inputs_.partner;
    if (samePartner && inputs.derived == inputs_.derived && inputs.polyOrder == inputs_.polyOrder) {
        return;
    }
    inputs_ = inputs;
    statistics_.clear();
    current_ = data_.Points(index_);
    // ComputeComparison needs the raw points restored just above. Its result is kept while the
    // partner stays the same, so a new derivation alone reuses it.
    if (!samePartner) {
        comparison_ = inputs.partner < 0 ? std::nullopt : ComputeComparison(current_, data_.Points(inputs.partner));
    }
    if (comparison_) {
        current_ = comparison_->At(current_.x);
    }
    // Works on the difference if there is one. With several flags set, the first in this order
    // wins.
    derived_ = inputs.derived.roc          ? ComputeRateOfChange(current_)
               : inputs.derived.acc        ? ComputeAcceleration(current_)
               : inputs.derived.delta      ? ComputeDelta(current_)
               : inputs.derived.poly_delta ? ComputePolyDeviation(current_, inputs.polyOrder)
                                           : std::nullopt;
    if (derived_) {
        current_ = derived_->At(current_.x);
    }
}

void SinglePlot::UpdateOverlays(const Inputs &inputs) {
    const std::vector<int> &wanted = data_.overlay_lists[index_];
    overlays_.resize(wanted.size());
    for (std::size_t i = 0; i < wanted.size(); ++i) {
        // Position i must hold the plot that the list names there, because DrawAllSeries picks the
        // colour by position. A plot that still matches keeps what it has derived.
        if (!overlays_[i] || overlays_[i]->index_ != wanted[i]) {
            overlays_[i] = std::make_unique<SinglePlot>(data_, wanted[i]);
        }
        overlays_[i]->ApplySeriesMode(inputs);
    }
}

double SinglePlot::Nominal() const {
    return index_ < std::ssize(data_.parms.nominals) ? data_.parms.nominals[index_] : 0;
}

int SinglePlot::NearestIndex(double x) const {
    const std::span<const double> all = current_.x;
    IndexRange candidates{0, current_.Count()};
    // The binary search needs rising values. For 14 in {0, 10, 20} it finds index 2, so 1 and 2
    // are compared and 1 wins.
    if (data_.XRises(index_)) {
        const int next = static_cast<int>(std::ranges::lower_bound(all, x) - all.begin());
        candidates = {std::max(next - 1, 0), std::min(next + 1, current_.Count())};
    }
    int nearest = all.empty() ? -1 : candidates.begin;
    double least = std::numeric_limits<double>::infinity();
    for (int i = candidates.begin; i < candidates.end; ++i) {
        if (const double distance = std::abs(all[i] - x); distance <= least) {
            least = distance;
            nearest = i;
        }
    }
    return nearest;
}

bool SinglePlot::IsOutsidePlotArea(PixelPoint point) const {
    const PixelRect &area = transform_.area;
    return point.x < area.left || point.x > area.right || point.y < area.top || point.y > area.bottom;
}

void SinglePlot::TakeRanges(AxisRange x, AxisRange y) {
    const auto allowed = [](const AxisRange &range, const AxisRange &old, double pixels) {
        // An axis that is unchanged or not zoomed passes untested, so it can't block a step on the
        // other one.
        return range == old || !range.zoomed || CanBeDrawn(range, pixels);
    };
    if (allowed(x, transform_.x, transform_.area.Width()) && allowed(y, transform_.y, transform_.area.Height())) {
        SetRanges({x, y});
    }
}

void SinglePlot::ZoomOrPan(AxisAction action) {
    if (current_.x.empty()) {
        return;
    }
    AxisRange x = transform_.x;
    AxisRange y = transform_.y;
    const double dx = x.Span();
    const double dy = y.Span();
    const double lastX = data_.LastX(index_);
    if (Includes(action, AxisAction::ZoomInY)) {
        y = Moved(y, dy / 8, -dy / 8);
    } else if (Includes(action, AxisAction::ZoomOutY)) {
        y = Moved(y, -dy / 4, dy / 4);
    } else if (action == AxisAction::PanUp || action == AxisAction::PanDown) {
        const double step = action == AxisAction::PanUp ? dy / 50 : -dy / 50;
        y = Moved(y, step, step);
    }
    if (Includes(action, AxisAction::ZoomInX)) {
        // From a span of 8 downwards x is not narrowed further, while ZoomIn goes on narrowing y.
        const double step = dx / 8 > 1 ? dx / 8 : 0;
        x = Moved(x, step, -step);
    } else if (Includes(action, AxisAction::ZoomOutX)) {
        x = Clipped({x.min - dx / 4, x.max + dx / 4, x.zoomed}, lastX);
    } else if (action == AxisAction::PanRight && x.max < lastX) {
        const double step = std::min(dx / 50, lastX - x.max);
        x = Moved(x, step, step);
    } else if (action == AxisAction::PanLeft && x.min > 0) {
        const double step = std::min(dx / 50, x.min);
        x = Moved(x, -step, -step);
    }
    TakeRanges(x, y);
}

void SinglePlot::WheelZoom(AxisAction action, PixelPoint about) {
    const PixelRect &area = transform_.area;
    const double toLeft = std::clamp((about.x - area.left) / area.Width(), 0.0, 1.0);
    const double below = std::clamp((area.bottom - about.y) / area.Height(), 0.0, 1.0);
    // A quarter in and a third out undo each other.
    const auto in = [](const AxisRange &r, double share) {
        // With a share of 0.2, 0 to 100 becomes 5 to 80, and 20 still lies a fifth of the way
        // along. Zooming out adds 5 and 20 again.
        return Moved(r, r.Span() / 4 * share, -r.Span() / 4 * (1 - share));
    };
    const auto out = [](const AxisRange &r, double share) {
        return Moved(r, -r.Span() / 3 * share, r.Span() / 3 * (1 - share));
    };
    AxisRange x = transform_.x;
    AxisRange y = transform_.y;
    if (Includes(action, AxisAction::ZoomInX)) {
        x = in(x, toLeft);
    } else if (Includes(action, AxisAction::ZoomOutX)) {
        if (!x.zoomed) {
            // Ends the whole step: once x is no longer zoomed, ZoomOut leaves y alone too.
            return;
        }
        x = Clipped(out(x, toLeft), data_.XExtent(index_));
    }
    if (Includes(action, AxisAction::ZoomInY)) {
        y = in(y, below);
    } else if (Includes(action, AxisAction::ZoomOutY)) {
        y = out(y, below);
    }
    TakeRanges(x, y);
}

void SinglePlot::ZoomToBand(PixelPoint from, PixelPoint to) {
    if (std::abs(to.x - from.x) > SmallestBand && std::abs(to.y - from.y) > SmallestBand) {
        const PlotTransform &t = transform_;
        TakeRanges({t.PixelToWorldX(std::min(from.x, to.x)), t.PixelToWorldX(std::max(from.x, to.x)), true},
                   {t.PixelToWorldY(std::max(from.y, to.y)), t.PixelToWorldY(std::min(from.y, to.y)), true});
    }
}

void SinglePlot::FitValues(const PlotOptions &options) {
    // With the flag cleared, Prepare treats the y range as one to be computed; afterwards the flag
    // returns, but not the old range.
    const bool wasZoomed = std::exchange(transform_.y.zoomed, false);
    Prepare(options);
    transform_.y.zoomed = wasZoomed;
}

void SinglePlot::AddPathPoint(PixelPoint point, std::size_t maximum, App::Colour colour) {
    const App::Coord2D next{transform_.PixelToWorldX(point.x), transform_.PixelToWorldY(point.y)};
    if (!path_.empty()) {
        const double step = next.x - path_.back().x;
        // On a path from 0 to 20, a point at 12 gives -8 * 20 and is refused. After a single point
        // the product is 0, so either direction may follow.
        const bool turnsBack = step * (path_.back().x - path_.front().x) < 0;
        if (std::abs(step) < SmallestPathStep || turnsBack || path_.size() >= maximum) {
            return;
        }
    }
    path_.push_back(next);
    pathColour_ = colour;
}

std::unique_ptr<SinglePlot> MultiplotView::MakePlot(int index) const {
    auto plot = std::make_unique<SinglePlot>(data, index);
    plot->Prepare(options);
    if (const auto shown = ranges.find(index); shown != ranges.end()) {
        plot->SetRanges(shown->second);
        // The ranges have changed, so what depends on them is computed again; the series are kept,
        // as their inputs are the same.
        plot->Prepare(options);
    }
    return plot;
}

} // namespace Gui
