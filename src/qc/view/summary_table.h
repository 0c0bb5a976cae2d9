#pragma once

#include "project/qc_type.h"

#include <string>
#include <vector>

namespace Domain {

struct P1FileDetails;
struct QCResultsSummary;

/// The summary of one line and QC type as the grid shows it: a row for each plot, then "Mean:", "Min:" and "Max:".
struct QCSummaryTable {
    static constexpr int FooterRows = 3;

    std::vector<std::string> headings;          ///< "Node" first; none when there is no summary
    std::vector<std::vector<std::string>> rows; ///< each with a text for each heading
    std::string error;                          ///< why it can't be read; empty for a line without results

    bool IsEmpty() const { return headings.empty(); }
};

QCSummaryTable MakeSummaryTable(const QCResultsSummary &summary);
/// Opens "qc.db": for a worker.
QCSummaryTable ReadSummaryTable(const std::string &databaseFolder, P1FileDetails line, QCType type);

} // namespace Domain
