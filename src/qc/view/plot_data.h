#pragma once

#include "p1/files/p1_file_details.h"
#include "qc/store/qc_results_plot_data.h"

#include <string>
#include <vector>

/// What a plot window shows of a line's results. The reads are for a worker.
namespace Domain {

class QCResultsObserver;

/// The types with a plot for each receiver, too many to be read unasked.
constexpr bool HasReceiverPlots(QCType type) {
    return type == QCType::ReceiverDepth || type == QCType::ReceiverInterval;
}

struct QCReceiverList {
    std::vector<QCProcessPlotResultDetails> receivers; ///< in plot order
    std::string error;                                 ///< for the user
};
QCReceiverList ReadReceiverList(const std::string &databaseFolder, const P1FileDetails &line, QCType type);

struct QCPlotSelection {
    std::string databaseFolder;
    P1FileDetails line;
    QCType type = QCType::Offsets;
    QCMask plots = {};
    QCMask series = {};
};
struct QCLinePlots {
    QCResultsPlotData data; ///< depths point downwards: they are negative
    std::string error;      ///< for the user
};
QCLinePlots ReadLinePlots(const QCPlotSelection &selection, QCResultsObserver *observer = nullptr);

/// "P1_Offsets L1001.p190 LINE: 1001"; empty for a type without plots.
std::string PlotTitle(const QCResultsDBFileHeader &header);

} // namespace Domain
