/*
 * Builds a trend plot from the stored summaries of several lines, one point per line and series,
 * and writes a CSV file with the statistics over all lines. Begin lays out a slot for each point,
 * each Step fills the slots of one line, and End writes the file. Series i belongs to item i
 * throughout, and a line's index is the same in names, values and statuses. A line that can't be
 * read costs a warning and leaves its slots as NotRead, while the others go on.
 */
#include "qc/acceptance/trend_process.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/math/series_stats.h"
#include "foundation/text/string_utils.h"
#include "qc/acceptance/taste_names.h"
#include "qc/store/qc_results.h"
#include "qc/store/qc_results_summary.h"
#include "qc/store/qc_series.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace Domain {

namespace {

// A minimum or maximum beyond this size marks the point as without value.
constexpr double Absurd = 1e10;

// Takes the limits of the absolute values: -5 to 3 becomes 0 to 5, since the range passes through
// zero, and -7 to -2 becomes 2 to 7. The mean is merely the size of the signed mean, because the
// single values aren't at hand.
QCSeriesSummary Magnitudes(QCSeriesSummary summary) {
    const double a = std::abs(summary.min), b = std::abs(summary.max);
    const bool crossesZero = summary.min < 0 && summary.max > 0;
    summary.mean = std::abs(summary.mean);
    summary.min = crossesZero ? 0 : std::min(a, b);
    summary.max = std::max(a, b);
    return summary;
}

// The rows of values are mean, minimum and maximum, in the order of the CSV columns. An absurd
// point keeps its numbers, so readers must look at the status first.
void SetPoint(TrendSeries &series, std::size_t line, const QCSeriesSummary &summary) {
    series.values[0][line] = Utils::RoundToDecimals(summary.mean, 3);
    const double min = series.values[1][line] = Utils::RoundToDecimals(summary.min, 3);
    const double max = series.values[2][line] = Utils::RoundToDecimals(summary.max, 3);
    series.statuses[line] = min < -Absurd || max > Absurd ? TrendSeries::WithoutValue : TrendSeries::Accepted;
}

std::string CsvRow(const TrendSeries &series) {
    // A name with a comma or quote is quoted and its quotes are doubled, as CSV asks: a"b becomes
    // "a""b".
    std::string row = series.name.find_first_of(",\"") == std::string::npos
                          ? series.name
                          : '"' + Utils::ReplaceText(series.name, "\"", "\"\"") + '"';
    for (const std::vector<double> &values : series.values) {
        Utils::SeriesStats stats;
        for (std::size_t line = 0; line < values.size(); ++line) {
            if (series.statuses[line] != TrendSeries::WithoutValue) {
                stats.Add(values[line]);
            }
        }
        if (stats.HasValues()) {
            row += Utils::StrFormat(",%.1f,%.1f,%.1f", stats.Mean(), stats.Min(), stats.Max());
        }
    }
    return row;
}

} // namespace

TrendProcess::TrendProcess(QCType type, std::string databaseFolder, std::string outputFolder,
                           std::vector<P1FileDetails> lines, std::vector<std::string> items, bool absoluteCrossline)
    : type_(type), databaseFolder_(std::move(databaseFolder)), outputFolder_(std::move(outputFolder)),
      lines_(std::move(lines)), items_(std::move(items)), absoluteCrossline_(absoluteCrossline) {}

void TrendProcess::Begin() {
    if (lines_.size() < FewestLines) {
        AddError("Minimum 3 lines required for trend plot");
        SetFinished();
        return;
    }
    for (const P1FileDetails &line : lines_) {
        // The x position is the count of names so far, so it must be taken before the name is
        // added: 0, 1, 2 and so on.
        data_.xRecords.push_back({line.sequenceNumber, static_cast<double>(data_.lineNames.size())});
        data_.lineNames.push_back(line.lineName);
    }
    for (const std::string &item : items_) {
        TrendSeries &series = data_.series.emplace_back();
        // The suffix is for display; lookups in ReadLine use the plain item.
        series.name = IsAbsoluteSeries(item) ? item + " ABS" : item;
        series.values.fill(std::vector(lines_.size(), NoValue));
        series.statuses.assign(lines_.size(), TrendSeries::NotRead);
    }
}

void TrendProcess::Step() {
    // Finishing takes one call more than there are lines. This check also keeps the division below
    // from meeting an empty list.
    if (nextLine_ == lines_.size()) {
        SetFinished();
        return;
    }
    SetDetailText(lines_[nextLine_].lineName);
    // Counts the lines done before this one, so four lines show 0, 25, 50 and 75.
    SetPercent(static_cast<double>(nextLine_ * 100 / lines_.size()));
    ReadLine(nextLine_++);
}

// Too few lines means that Begin set up no series, so there is nothing to write.
void TrendProcess::End() {
    if (lines_.size() >= FewestLines) {
        WriteTrendCsv();
    }
}

bool TrendProcess::IsAbsoluteSeries(const std::string &item) const {
    return absoluteCrossline_ && (Utils::ContainsText(item, " Crossline") || Utils::ContainsText(item, " Xline"));
}

void TrendProcess::ReadLine(std::size_t line) {
    P1FileDetails file = lines_[line];
    QCResultsSummary summary(type_);
    if (QCResults results(databaseFolder_); !results.ReadLineSummary(file, summary)) {
        AddWarning("Unable to open data file for : " + file.GetFileDisplayName());
        if (!results.LastError().empty()) {
            AddWarning(results.LastError());
        }
        return;
    }
    // The pointers lead into summary, which must outlive the map. If two plots share a name, the
    // later one counts.
    std::map<std::string, const QCSeriesSummary *> ofItem; // null where a plot lacks its summary
    const auto names = SeriesOfQCType(type_);
    for (const QCPlotSummary &plot : summary.plots) {
        for (std::size_t i = 0; i < names.size(); ++i) {
            ofItem[TrendItemName(plot.name, names[i])] =
                i < plot.seriesSummaries.size() ? &plot.seriesSummaries[i] : nullptr;
        }
    }
    for (std::size_t i = 0; i < items_.size(); ++i) {
        const auto found = ofItem.find(items_[i]);
        // An item that this line doesn't have, or whose mean is missing, is a normal gap. A null
        // pointer means that the plot is there but its summaries are too few, which is an error
        // and leaves the point NotRead.
        if (found == ofItem.end() || (found->second && found->second->mean == NoValue)) {
            data_.series[i].statuses[line] = TrendSeries::WithoutValue;
        } else if (!found->second) {
            AddError("Error reading line " + lines_[line].lineName + " plot summaries for " + items_[i]);
        } else {
            SetPoint(data_.series[i], line, IsAbsoluteSeries(items_[i]) ? Magnitudes(*found->second) : *found->second);
        }
    }
}

void TrendProcess::WriteTrendCsv() {
    // Two heading rows come first. Each statistic's name is followed by two empty cells, so that
    // it spans its Mean, Min and Max below.
    std::vector<std::string> rows(2);
    for (const std::string name : TrendSeries::StatNames) {
        rows[0] += "," + name + ",,";
        rows[1] += ",Mean,Min,Max";
    }
    for (const TrendSeries &series : data_.series) {
        rows.push_back(CsvRow(series));
    }
    const std::string path = Utils::CombinePath(outputFolder_, TrendPlotTitle(type_) + ".csv");
    if (!Utils::ForceFolderExists(outputFolder_) || !Utils::WriteTextFileLines(path, rows)) {
        AddError("Unable to save CSV file: " + path);
    }
}

} // namespace Domain
