#pragma once

#include "gui/multiplot/records.h"
#include "qc/store/qc_results_plot_data.h"

namespace Gui {

/// A line's results in the form that `TMultiplot` takes.
struct MultiplotContent {
    multiplot_parms_struct parms;
    std::vector<std::string> days; ///< for each shot; none when the points are receivers
    std::vector<std::string> times;
};

/// Takes the points over without copying them. Any thread.
MultiplotContent MakeMultiplotContent(Domain::QCResultsPlotData data, std::string outputFolder);

} // namespace Gui
