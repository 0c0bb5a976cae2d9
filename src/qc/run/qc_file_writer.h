#pragma once

#include "foundation/math/series_stats.h"

#include <string>
#include <utility>
#include <vector>

namespace Domain {

/// Collects the lines of a CSV file of QC and writes them in one go. A summary has a header, a row for each item with
/// mean, minimum and maximum of each series, and totals; other files take `AddLineHeader` and `AddLine`.
class QCFileWriter {
  public:
    /// "Line:,L1001,Num shots:,250"
    void AddLineHeader(const std::string &lineName, int shotCount);
    void AddLine(std::string line) { lines_.push_back(std::move(line)); }

    /// The line header and the titles of the columns. The second column of names may be empty: then there is none.
    void AddSummaryHeader(const std::string &firstColumn, const std::string &secondColumn,
                          const std::vector<std::string> &seriesNames, const std::string &lineName, int shotCount);
    /// A series without values has empty cells and stays out of the totals.
    void AddSummaryRow(const std::string &firstName, const std::string &secondName,
                       const std::vector<Utils::SeriesStats> &series);
    /// Three lines over the rows so far; none without rows.
    void AddSummaryTotals();

    /// For one file with the tables of several.
    void AddAll(const QCFileWriter &other) { lines_.insert(lines_.end(), other.lines_.begin(), other.lines_.end()); }
    bool IsEmpty() const { return lines_.empty(); }

    /// Makes the folder; false leaves an old file as it was.
    bool Write(const std::string &path) const;

  private:
    std::vector<std::string> lines_;
    bool hasSecondColumn_ = false;
    bool hasRows_ = false;
    std::vector<Utils::SeriesStatsSummary> totals_; ///< by series
};

/// One file's row in the report that all lines of a folder share.
struct ShotReportRow {
    std::string fileName;
    std::string lineName;
    int firstSP = 0;
    int lastSP = 0;
    bool hasErrors = false;
};

/// "Shot_report.txt" in the folder.
std::string ShotReportPath(const std::string &folder);
/// Replaces the row of that file, or appends it. False when the report can't be read or written; it stays as it was.
bool WriteShotReport(const std::string &folder, const ShotReportRow &row);

} // namespace Domain
