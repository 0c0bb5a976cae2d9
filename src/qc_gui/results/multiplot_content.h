#pragma once

#include "gui/multiplot/records.h"
#include "qc/store/qc_results_plot_data.h"

class QWidget;
class TMultiplot;

namespace Domain {
struct TrendPlotData;
}

namespace Gui {

/// A line's results, or a trend, in the form that `TMultiplot` takes.
struct MultiplotContent {
    multiplot_parms_struct parms;
    std::vector<std::string> days; ///< for each shot; none when the points are receivers; of a trend the line names
    std::vector<std::string> times;
};

/// Takes the points over without copying them. Any thread.
MultiplotContent MakeMultiplotContent(Domain::QCResultsPlotData data, std::string outputFolder);
MultiplotContent MakeMultiplotContent(Domain::QCType type, Domain::TrendPlotData data, std::string outputFolder);
/// The window, not yet shown.
TMultiplot *MakeMultiplot(QWidget *owner, MultiplotContent content);

} // namespace Gui
