#pragma once

#include "foundation/app_types.h"
#include "p1/plot_points.h"

#include <array>
#include <cmath>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

/// What a caller hands to the multiplot window (`multiplot.h`), and what the window keeps for each plot.
namespace Gui {

inline constexpr int MaxPlotSeries = 10;
inline constexpr int MaxPlotOverlays = 50;
/// The state of a normal point. One below is not in use; one above is in use and carries a mark.
inline constexpr int AcceptedPoint = 3;

/// Anything else is a gap in its series, whatever the state of the point.
inline bool IsPlotValue(double value) { return value != App::NullValue && std::isfinite(value); }

enum class PlotKind { Line, ValueBars, FlagBars };
enum class MarkerAlign { EndsAtLine, Centred, StartsAtLine };
enum class AuxPanelAlign { Bottom = 2, Left = 3 };

/// A labelled vertical line.
struct PlotMarker {
    double x = 0;
    std::string label;
    MarkerAlign label_align = MarkerAlign::EndsAtLine;
};

/// Two levels of a survey's specification, drawn as horizontal lines.
struct PlotSpec {
    double lower_limit = 0;
    double upper_limit = 0;
};

/// The content of a window: a list of plots that all have the same series. Every list may be left empty or short.
struct multiplot_parms_struct {
    std::string title;
    int num_plots = 0;
    int num_series = 0;
    std::vector<std::string> plot_names;
    std::vector<std::string> series_names;

    std::vector<int> point_counts;                          ///< without one a plot has as many points as its lists
    std::vector<std::vector<double>> x_values;              ///< [plot][point], from 0 on; else the point's index
    std::vector<std::vector<std::vector<double>>> y_values; ///< [plot][series][point]
    std::vector<std::vector<int>> point_status;             ///< [plot][point]; else `AcceptedPoint`
    int max_points = 0;                                     ///< a plot can be zoomed to five pixels for each

    /// The shots that name the x values: each lies at an x plus the plot's offset. Else the points count from 1.
    std::vector<std::vector<Domain::shot_summary_struct>> shot_lists;
    std::vector<double> x_offsets; ///< else each plot's first x
    /// All plots take the first shot list and the first offset, and end at `x_extent` instead of their last x.
    bool shared_shot_list = false;
    double x_extent = 0; ///< else the number of points
    std::string x_label = "SP:";
    bool x_readout_formatted = false; ///< the readout shows the shot's `Label()` instead of its number
    bool x_readout_text = false;      ///< or its `alternativeLabel`
    bool show_time = false;

    std::vector<PlotKind> plot_kinds;
    std::vector<bool> plain_frames; ///< bars without a value axis
    std::vector<std::vector<PlotMarker>> markers;
    std::vector<double> nominals;
    bool mirror_nominal = false; ///< also a line at minus the nominal value
    std::vector<std::vector<PlotSpec>> plot_specs;
    int six_decimal_plot = -1;
    bool edit_mode = false; ///< series 0 is a model, drawn with its leads, marked points and gaps

    bool series_checked = false;    ///< all series are drawn at first, not only the first
    std::vector<bool> series_shown; ///< overrides that, series by series
    bool bright_palette = false;
    std::string csv_folder;
    std::string attributes_file; ///< keeps scales, series and overlays by plot name

    /// These two must outlive the window. It notes each drawn plot's points with a mark, and counts down at its end.
    std::vector<int> *marked_counts = nullptr;
    int *open_counter = nullptr;

    /// The rest is read from this file (`parms_file.h`), whatever the caller has put in.
    std::string parms_file;
    App::WinParms window;
    App::WinParms plot_list_window;
    std::array<char, 4> hotkeys{};
    int num_visible_plots = 0;
    int dpoly_order = 0;
    bool list_showing = false;
    std::string palette_file;
    AuxPanelAlign aux_panel_align = AuxPanelAlign::Bottom;
    int aux_panel_height = 200;
    int aux_panel_width = 200;
};

/// Scale modes below the number of series scale by that series; these follow them.
enum class ScaleKind { Series = -1, Fit, MinMax, Mean, Nominal };
ScaleKind ScaleKindOf(int scaleMode, int seriesCount);

struct PlotScale {
    int scale_mode = 0;
    float scale_min = 0;
    float scale_max = 0;
    float mean_range = 0;    ///< to either side
    float nominal_range = 0; ///< to either side
    std::uint32_t scale_reserved = 0;
    bool operator==(const PlotScale &) const = default;
};

/// What the attributes file keeps of a plot.
struct single_plot_attribute_struct {
    PlotScale scale;
    int reserved_index = -1;
    std::vector<int> series; ///< those that are drawn
    std::vector<int> overlays;
    bool operator==(const single_plot_attribute_struct &) const = default;
};

/// A stretch of a model with its own limits, for edit mode.
struct ModelSegment {
    float lower_x = 0;
    float upper_x = 0;
    double gap_limit = 9999;
    double lead_length = 9999;
};

struct single_plot_parms_struct {
    single_plot_attribute_struct attributes;
    std::vector<int> active_history; ///< the latest first
    int active_series = 0;           ///< drawn on top; its statistics are shown
    bool six_decimals = false;
    std::vector<PlotMarker> markers;

    std::optional<int> line_status; ///< for edit mode, like the rest: 2 to 4 are kinds of rejection
    std::vector<ModelSegment> segments;
    double lead_in_slope = 0;
    double lead_in_intercept = 0;
    double lead_out_slope = 0;
    double lead_out_intercept = 0;
};

/// What is shown in place of the values; the first that is set counts.
struct DerivedFlags {
    bool roc = false;
    bool acc = false;
    bool delta = false;
    bool poly_delta = false;
    bool operator==(const DerivedFlags &) const = default;

    /// "ROC", "Acc", "Delta", "PolyD", or empty.
    std::string Name() const;
    /// "Delta Xline"
    std::string NameOf(const std::string &series) const;
};

/// A look at the points of a plot. All lists have the same length.
struct PlotPoints {
    std::span<const double> x;
    std::vector<std::span<const double>> series;
    std::span<const int> states;

    int Count() const { return static_cast<int>(x.size()); }
};

/// The content of a window with everything filled in that its caller left out, and the user's choices for each plot.
class MultiplotData {
  public:
    MultiplotData() = default;
    /// Raises `std::invalid_argument` for more than `MaxPlotSeries`.
    explicit MultiplotData(multiplot_parms_struct given);

    multiplot_parms_struct parms; ///< its names and markers have moved to the members below
    std::vector<single_plot_parms_struct> plots;
    std::vector<std::vector<int>> overlay_lists;
    std::vector<int> comparison_partners; ///< -1 for none
    std::vector<std::string> plot_names;
    std::vector<std::string> series_names;
    std::vector<std::string> point_text_first;
    std::vector<std::string> point_text_second;

    int PlotCount() const { return static_cast<int>(plots.size()); }
    int SeriesCount() const { return static_cast<int>(series_names.size()); }
    PlotPoints Points(int plot) const;
    /// Then points can be found by binary search.
    bool XRises(int plot) const { return xRises_[plot]; }
    /// Of the last point that has one; else 0.
    double LastX(int plot) const;
    /// Where the x axis ends.
    double XExtent(int plot) const { return parms.shared_shot_list ? parms.x_extent : LastX(plot); }
    double XOffset(int plot) const { return parms.x_offsets[parms.shared_shot_list ? 0 : plot]; }
    const std::vector<Domain::shot_summary_struct> &Shots(int plot) const {
        return parms.shot_lists[parms.shared_shot_list ? 0 : plot];
    }
    /// The index of the nearest shot; -1 without shots, and behind a list that is too short for the plot.
    int ShotAt(int plot, double x) const;

  private:
    void CompletePoints(int plot);
    void CompleteShots();
    std::span<const double> XValues(int plot) const;

    std::vector<bool> xRises_;
    std::vector<double> indexes_; ///< for all plots without x values
    std::vector<int> accepted_;   ///< for all plots without states
};

} // namespace Gui
