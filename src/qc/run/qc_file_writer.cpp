/*
 * Builds CSV tables line by line in memory and keeps the shared shot report up to date. A summary
 * is begun by its header, which fixes whether there is a second column of names; each row then
 * writes its cells and feeds the running totals, and the totals lines come last. Nothing reaches
 * the disk before `Write`. The shot report works the other way: it is read whole, one row is
 * changed, and all of it is written back.
 */
#include "qc/run/qc_file_writer.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"

#include <algorithm>

namespace Domain {

namespace {

// Must agree with the `%-40s` of the title line below, because the width of a report that exists
// is found from where "Line name" begins in it.
constexpr int FileNameWidth = 40;
constexpr int OldFileNameWidth = 20;
constexpr int LineNameWidth = 20;

bool WriteLines(const std::string &path, const std::vector<std::string> &lines) {
    return Utils::ForceFolderExists(Utils::ExtractFileDir(Utils::ExpandFullPath(path))) &&
           Utils::WriteTextFileLines(path, lines);
}

std::string TotalsCells(double mean, double min, double max) {
    return Utils::StrFormat(",%0.2f,%0.2f,%0.2f", mean, min, max);
}

/// A name that fills its column touches the line name, so there the length of the row tells where it ends.
bool IsRowOfFile(const std::string &line, const std::string &fileName, int width, const std::string &newRow) {
    // The padding keeps "L1" from matching the row of "L10". An empty name matches nothing, so its
    // row is appended.
    const std::string column = Utils::PadText(fileName, width);
    return !fileName.empty() && line.starts_with(column) && (column != fileName || line.size() == newRow.size());
}

} // namespace

void QCFileWriter::AddLineHeader(const std::string &lineName, int shotCount) {
    AddLine("Line:," + lineName + ",Num shots:," + std::to_string(shotCount));
}

void QCFileWriter::AddSummaryHeader(const std::string &firstColumn, const std::string &secondColumn,
                                    const std::vector<std::string> &seriesNames, const std::string &lineName,
                                    int shotCount) {
    AddLineHeader(lineName, shotCount);
    hasSecondColumn_ = !secondColumn.empty();
    std::string line = firstColumn + ", " + (hasSecondColumn_ ? secondColumn + ", " : "");
    for (const std::string &name : seriesNames) {
        line += "Mean " + name + ", Min " + name + ", Max " + name + ", ";
    }
    AddLine(std::move(line));
}

void QCFileWriter::AddSummaryRow(const std::string &firstName, const std::string &secondName,
                                 const std::vector<Utils::SeriesStats> &series) {
    hasRows_ = true;
    // Only ever grows, so a row with fewer series doesn't drop totals that earlier rows have
    // filled.
    totals_.resize(std::max(totals_.size(), series.size()));
    std::string line = hasSecondColumn_ ? firstName + ", " + secondName : firstName;
    for (std::size_t i = 0; i < series.size(); ++i) {
        if (series[i].HasValues()) {
            line += Utils::StrFormat(", %8.2f, %8.2f, %8.2f", series[i].Mean(), series[i].Min(), series[i].Max());
            totals_[i].Add(series[i]);
        } else {
            // Three empty cells keep the series that follow under their own titles.
            line += ", , , ";
        }
    }
    AddLine(std::move(line));
}

void QCFileWriter::AddSummaryTotals() {
    if (!hasRows_) {
        return;
    }
    // With two columns of names the label fills the first, and this leaves the second empty.
    const std::string filler = hasSecondColumn_ ? "," : "";
    std::string means = "Mean:" + filler;
    std::string minima = "Min:" + filler;
    std::string maxima = "Max:" + filler;
    // The line tells which figure is taken over the rows, the cell which figure of each row goes
    // into it. Rows with means 2 and 4 put 2.00 in the first cell of "Min:" and 4.00 in that of
    // "Max:".
    for (const Utils::SeriesStatsSummary &total : totals_) {
        means += TotalsCells(total.MeanOfMeans(), total.MeanOfMinima(), total.MeanOfMaxima());
        minima += TotalsCells(total.MinOfMeans(), total.MinOfMinima(), total.MinOfMaxima());
        maxima += TotalsCells(total.MaxOfMeans(), total.MaxOfMinima(), total.MaxOfMaxima());
    }
    lines_.insert(lines_.end(), {means, minima, maxima});
}

bool QCFileWriter::Write(const std::string &path) const { return WriteLines(path, lines_); }

std::string ShotReportPath(const std::string &folder) {
    return Utils::ExpandFullPath(Utils::CombinePath(folder, "Shot_report.txt"));
}

bool WriteShotReport(const std::string &folder, const ShotReportRow &row) {
    const std::string path = ShotReportPath(folder);
    std::vector<std::string> lines;
    // A missing report is begun afresh. One that exists but can't be read must not be written, or
    // the rows of the other files would be lost.
    if (Utils::FileExists(path) && !Utils::ReadTextFileLines(path, lines)) {
        return false;
    }
    if (lines.empty()) {
        lines.push_back(Utils::StrFormat("%-40s%-20s%10s%10s", "File name", "Line name", "FSP", "LSP"));
    }
    // A report with the narrow column keeps it, so that its old and new rows stay aligned and can
    // still be matched.
    const int width = lines.front().find("Line name") == OldFileNameWidth ? OldFileNameWidth : FileNameWidth;
    const std::string fileName = Utils::ToUtf8(row.fileName);
    const std::string text = Utils::PadText(fileName, width) +
                             Utils::PadText(Utils::ToUtf8(row.lineName), LineNameWidth) +
                             Utils::StrFormat("%10d%10d %c", row.firstSP, row.lastSP, row.hasErrors ? '*' : ' ');
    const auto old =
        std::ranges::find_if(lines, [&](const std::string &line) { return IsRowOfFile(line, fileName, width, text); });
    (old != lines.end() ? *old : lines.emplace_back()) = text;
    return WriteLines(path, lines);
}

} // namespace Domain
