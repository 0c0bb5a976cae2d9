/*
 * Reads one line's results for the plot window and words its errors and title. Each read opens the
 * results for itself and returns data and error text together, so the caller has to look at the
 * error before it uses the data. Depths change their sign on the way.
 */
#include "qc/view/plot_data.h"

#include "foundation/app_constants.h"
#include "foundation/files/zip_path.h"
#include "project/qc_type_table.h"
#include "qc/store/qc_results.h"

namespace Domain {

namespace {

// Adds the store's own reason below the text when it has one.
std::string WithReason(const std::string &text, const QCResults &results) {
    return results.LastError().empty() ? text : text + "\n\n" + results.LastError();
}

void Negate(QCResultsPlotData &data) {
    for (QCPlotPoints &plot : data.points) {
        for (std::vector<double> &series : plot.values) {
            for (double &value : series) {
                // A blank has to stay as it is: with its sign turned it would no longer equal
                // `NullValue` and would pass for a depth. A depth of 12.5 becomes -12.5.
                value = value == App::NullValue ? value : 0 - value; // which never gives -0
            }
        }
    }
}

} // namespace

QCReceiverList ReadReceiverList(const std::string &databaseFolder, const P1FileDetails &line, QCType type) {
    QCResults results(databaseFolder);
    QCReceiverList list;
    if (!results.ReadPlotResultDetails(line, type, list.receivers)) {
        list.error = WithReason("Unable to read plot data for :\n\n" + line.GetFileDisplayName(), results);
    }
    return list;
}

QCLinePlots ReadLinePlots(const QCPlotSelection &selection, QCResultsObserver *observer) {
    QCResults results(selection.databaseFolder);
    // The observer has to be set before the read that it is to follow.
    results.SetObserver(observer);
    QCLinePlots plots;
    if (!results.ReadSelectedPlotData(selection.line, selection.type, plots.data, selection.plots, selection.series)) {
        plots.error = WithReason("Unable to read database for: " + selection.line.GetFileDisplayName(), results);
    } else if (plots.data.points.empty()) {
        plots.error = "There are no points to plot";
    } else if (selection.type == QCType::StreamerDepth || selection.type == QCType::ReceiverDepth) {
        Negate(plots.data);
    }
    return plots;
}

std::string PlotTitle(const QCResultsDBFileHeader &header) {
    const QCTypeInfo &info = QCInfo(header.qc_type);
    if (!info.plotTitle) {
        return {};
    }
    // Only a comparison has a second file to name.
    const std::string second =
        info.type == QCType::Compare ? " Vs. " + App::GetZipDisplayName(header.extended_file_path_2) : "";
    return std::string(info.plotTitle) + ' ' + App::GetZipDisplayName(header.extended_file_path) + second +
           " LINE: " + header.line_name;
}

} // namespace Domain
