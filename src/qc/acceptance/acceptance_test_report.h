#pragma once

#include "qc/store/qc_results_plot_data.h"

#include <string>
#include <vector>

namespace App {
class ReportWriter;
}

namespace Domain {

/// The report on the acceptance tests of one line and QC type, up to but without `EndDocument`.
void WriteAcceptanceTestReport(App::ReportWriter &writer, QCType type, const QCResultsPlotData &line,
                               const std::string &setName, const std::vector<QCProcessStatTestResult> &results);

} // namespace Domain
