#pragma once

#include "gui/multiplot/derived_series.h"
#include "gui/multiplot/palette.h"
#include "gui/multiplot/plot_transform.h"
#include "gui/multiplot/records.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Gui {

class PlotLineAggregrator;

/// What the window's buttons and menus say for all plots.
struct PlotOptions {
    MultiplotPalette palette;
    DerivedFlags derived;
    int polyOrder = 5;
    bool gridLines = true;
    bool plotNames = true;
    bool markers = true;
    bool nominal = false; ///< the nominal line, and the levels of `plot_specs`
    bool points = false;
    bool xIsTime = false;
};

/// A step of an axis button or of the wheel.
enum class AxisAction { ZoomInY, ZoomOutY, ZoomInX, ZoomOutX, PanUp, PanDown, PanLeft, PanRight, ZoomIn, ZoomOut };

/// One plot of a multiplot: the series as shown, their statistics, the ranges of its axes, and how all that is drawn.
/// It is no widget, and serves screen, paper, table and export alike:
///     SinglePlot plot(data, index);
///     plot.PlaceOnScreen(width, height, true);
///     plot.Prepare(options);      // again after every change of place, zoom, options or the user's choices
///     plot.Draw(canvas, whole);
/// It looks at the data, which must outlive it, and keeps what it derives until the inputs change.
class SinglePlot {
  public:
    static constexpr double MarginLeft = 15;
    static constexpr double MarginRight = 20;
    static constexpr double MarginBottom = 18;
    static constexpr double FontSize = 8;

    SinglePlot(const MultiplotData &data, int index);

    void PlaceOnScreen(double width, double height, bool roomForName);
    /// Leaves room for the value labels inside the rectangle. For a plot that has been prepared, and stays so.
    void PlaceOnPaper(PlotterCanvas &canvas, const PixelRect &panel);
    /// The current plot of a window has a frame.
    void SetActive(bool active) { active_ = active; }
    void Prepare(const PlotOptions &options);

    int Index() const { return index_; }
    const MultiplotData &Data() const { return data_; }
    const PlotOptions &Options() const { return options_; }
    const single_plot_parms_struct &Parms() const { return data_.plots[index_]; }
    /// As shown: the plot's own, their difference from its partner, or what is derived from either.
    const PlotPoints &Points() const { return current_; }
    const PlotTransform &Transform() const { return transform_; }
    const PixelRect &Panel() const { return panel_; }
    /// The later of two that are equally near; -1 without points.
    int NearestIndex(double x) const;
    bool IsOutsidePlotArea(PixelPoint point) const;

    /// Of the accepted values in view; `flag` says whether there are any. Minimum and maximum are those for scaling.
    App::SeriesStatValues Statistics(int series) const;
    /// With the decimals that suit the scale; empty for a gap.
    std::string ValueText(double value) const;
    /// From the bottom up.
    std::vector<std::string> ValueLabels() const;
    double BarWidth() const;

    /// A step is skipped when it would leave a range that can't be drawn.
    void ZoomOrPan(AxisAction action);
    /// The values at that pixel keep their place.
    void WheelZoom(AxisAction action, PixelPoint about);
    void ZoomToBand(PixelPoint from, PixelPoint to);
    void SetRanges(const PlotRanges &ranges) { static_cast<PlotRanges &>(transform_) = ranges; }
    void ZoomOut() { transform_.x.zoomed = transform_.y.zoomed = false; }
    /// Scales the values anew; a range that counted as zoomed still does.
    void FitValues(const PlotOptions &options);

    /// Extends a path that the user draws over the plot, if the point lies far enough on in the path's direction.
    void AddPathPoint(PixelPoint point, std::size_t maximum, App::Colour colour);
    const std::vector<App::Coord2D> &Path() const { return path_; }

    /// Everything but the background, and on screen the value labels. What lies beside `visible` may be left out.
    void Draw(PlotterCanvas &canvas, const PixelRect &visible) const;
    /// Level with their ticks, between those two pixel columns.
    void DrawValueLabels(PlotterCanvas &canvas, double left, double right, App::Colour colour) const;

  private:
    struct IndexRange {
        int begin = 0;
        int end = 0;
    };
    /// What `current_` has been worked out for.
    struct Inputs {
        int partner = -1;
        DerivedFlags derived;
        int polyOrder = 0;
    };

    PlotKind Kind() const { return data_.parms.plot_kinds[index_]; }
    double Nominal() const;
    void ApplySeriesMode(const Inputs &inputs);
    void UpdateOverlays(const Inputs &inputs);
    void TakeRanges(AxisRange x, AxisRange y);

    void ViewStatisticsOf(const AxisRange &x);
    IndexRange VisiblePoints() const;
    App::SeriesStatValues ComputeSeriesStats(int series) const;
    std::optional<AxisRange> ValueRangeOf(std::span<const int> series) const;
    std::optional<AxisRange> ScaledValueRange() const;
    void ComputeRanges();
    void ComputeLabelFormats();

    App::Colour TextColour() const;
    int ValueIntervals() const;
    std::string AxisLabel(double x) const;
    void DrawActiveFrame(PlotterCanvas &canvas) const;
    void DrawAxes(PlotterCanvas &canvas, const PixelRect &visible) const;
    void DrawLineAxis(PlotterCanvas &canvas, const PixelRect &visible) const;
    void DrawBarAxis(PlotterCanvas &canvas, const PixelRect &visible) const;
    void DrawValueAxis(PlotterCanvas &canvas) const;
    void DrawLevel(PlotterCanvas &canvas, double value) const;
    void DrawNominalLines(PlotterCanvas &canvas) const;
    void DrawSpecBands(PlotterCanvas &canvas, const PixelRect &visible) const;
    void DrawMarkers(PlotterCanvas &canvas) const;

    IndexRange PointsToDraw(const SinglePlot &source, const PixelRect &visible) const;
    void DrawAllSeries(PlotterCanvas &canvas, const PixelRect &visible) const;
    void DrawSeries(PlotterCanvas &canvas, const SinglePlot &source, int series, App::Colour colour,
                    const PixelRect &visible) const;
    void DrawBarSeries(PlotterCanvas &canvas, const PlotPoints &points, IndexRange range, int series,
                       App::Colour colour) const;
    void CollectModel(PlotterCanvas &canvas, PlotLineAggregrator &lines, const PlotPoints &points,
                      App::Colour colour) const;
    void DrawMessage(PlotterCanvas &canvas, const PixelRect &visible) const;

    const MultiplotData &data_;
    int index_;
    PlotOptions options_;
    bool printing_ = false;
    bool active_ = false;
    PixelRect panel_;
    PlotTransform transform_;
    bool valueRangeSet_ = false;
    int labelDecimals_ = 1;
    int valueDecimals_ = 1;

    Inputs inputs_;
    std::optional<DerivedSeries> comparison_;
    std::optional<DerivedSeries> derived_;
    PlotPoints current_;
    std::vector<std::unique_ptr<SinglePlot>> overlays_;

    AxisRange statisticsView_;
    mutable std::map<int, App::SeriesStatValues> statistics_; ///< of the series that have been asked for
    std::vector<App::Coord2D> path_;
    App::Colour pathColour_ = App::Colours::White;
};

/// How a window shows its plots at one moment, for table, export and print.
struct MultiplotView {
    const MultiplotData &data;
    PlotOptions options;
    std::map<int, PlotRanges> ranges; ///< of the plots on screen

    /// Prepared, and independent of the one on screen.
    std::unique_ptr<SinglePlot> MakePlot(int index) const;
};

} // namespace Gui
