#pragma once

#include "gui/multiplot/plot_transform.h"

#include <span>
#include <vector>

namespace Gui {

/// Gathers the path of one series into runs of one colour, so that each takes a single polyline.
class PlotLineAggregrator {
  public:
    struct CollectedPlotLine {
        App::Colour colour;
        std::size_t start; ///< in the list of all points
    };

    /// The transform must outlive it.
    explicit PlotLineAggregrator(const PlotTransform &transform, std::size_t expectedPoints = 0)
        : transform_(transform) {
        points_.reserve(expectedPoints);
    }

    /// Leaves a gap behind the line before.
    void StartLine(double x, double y, App::Colour colour) {
        lines_.push_back({colour, points_.size()});
        points_.push_back(transform_.WorldToPixel(x, y));
    }
    /// The colour is that of the segment that ends here. In another colour, a line without a segment begins anew.
    void AddPoint(double x, double y, App::Colour colour) {
        if (lines_.empty() || lines_.back().colour != colour) {
            ChangeColour(colour);
        }
        points_.push_back(transform_.WorldToPixel(x, y));
    }

    std::span<const PixelPoint> Points() const { return points_; }
    /// A line without a segment is a dot.
    void DrawCollectedLines(PlotterCanvas &canvas) const;

  private:
    void ChangeColour(App::Colour colour);

    const PlotTransform &transform_;
    std::vector<CollectedPlotLine> lines_;
    std::vector<PixelPoint> points_;
};

} // namespace Gui
