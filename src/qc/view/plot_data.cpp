#include "qc/view/plot_data.h"

#include "foundation/app_constants.h"
#include "foundation/files/zip_path.h"
#include "qc/store/qc_results.h"

namespace Domain {

namespace {

constexpr std::pair<QCType, const char *> TitleWords[] = {
    {QCType::Offsets, "P1_Offsets "},
    {QCType::Nodes, "P1_Nodes "},
    {QCType::Compare, "P1_Compare "},
    {QCType::StreamerDepth, "P1_Streamer_depths "},
    {QCType::ReceiverDepth, "P1_Receiver_depths "},
    {QCType::ReceiverInterval, "P1_Receiver_interval "},
    {QCType::Feather, "P1_Feather "},
};

std::string WithReason(const std::string &text, const QCResults &results) {
    return results.LastError().empty() ? text : text + "\n\n" + results.LastError();
}

void Negate(QCResultsPlotData &data) {
    for (QCPlotPoints &plot : data.points) {
        for (std::vector<double> &series : plot.values) {
            for (double &value : series) {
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
    for (const auto &[type, word] : TitleWords) {
        if (type == header.qc_type) {
            const std::string second =
                type == QCType::Compare ? " Vs. " + App::GetZipDisplayName(header.extended_file_path_2) : "";
            return word + App::GetZipDisplayName(header.extended_file_path) + second + " LINE: " + header.line_name;
        }
    }
    return {};
}

} // namespace Domain
