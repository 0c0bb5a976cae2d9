#pragma once

#include "p1/p1_general_info.h"
#include "project/qc_parms.h"
#include "qc/run/qc_file_writer.h"
#include "qc/store/qc_process_results.h"

#include <string>
#include <vector>

namespace App {
class ReportWriter;
}

namespace Domain {

/// The CSV file and the report of the depth check, for a line with at least one receiver.
struct DepthOutputs {
    const QCStreamerDepthParms &parms;
    const P1GeneralInfo &line;
    const std::vector<QCRxDepthResults> &receivers;
    bool usedProfile = false;

    /// A row for each receiver, then the extremes.
    QCFileWriter MakeCsv(int shotCount) const;
    /// How many receivers of each streamer have failed, and which.
    void WriteReport(App::ReportWriter &writer, double firstSP, double lastSP) const;
};

/// A line for each streamer that has some.
std::vector<std::string> BlankDepthTexts(const std::vector<QCRxDepthResults> &receivers);

} // namespace Domain
