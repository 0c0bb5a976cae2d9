/*
 * Splits a path into runs of one colour and draws each run as a polyline.
 */
#include "gui/multiplot/line_aggregator.h"

namespace Gui {

void PlotLineAggregrator::ChangeColour(App::Colour colour) {
    if (lines_.empty()) {
        lines_.push_back({colour, 0});
    } else if (lines_.back().start + 1 == points_.size()) {
        lines_.back().colour = colour;
        // A start point alone has no segment to keep, so the run begins at the next point instead.
        points_.pop_back();
    } else {
        lines_.push_back({colour, points_.size()});
        // Both runs share this point, or a gap would open between them.
        points_.push_back(points_.back());
    }
}

void PlotLineAggregrator::DrawCollectedLines(PlotterCanvas &canvas) const {
    for (std::size_t i = 0; i < lines_.size(); ++i) {
        const std::size_t end = i + 1 < lines_.size() ? lines_[i + 1].start : points_.size();
        canvas.SetPenColour(lines_[i].colour);
        canvas.Polyline(Points().subspan(lines_[i].start, end - lines_[i].start));
    }
}

} // namespace Gui
