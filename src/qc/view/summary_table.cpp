/*
 * Turns the summary of a line's results into texts for a grid. Headings, plot rows and footer are
 * built separately and have to agree on the columns: one for the nominal series, and mean, min and
 * max for each other one.
 */
#include "qc/view/summary_table.h"

#include "foundation/app_constants.h"
#include "foundation/text/number_text.h"
#include "qc/store/qc_results.h"
#include "qc/store/qc_results_summary.h"

#include <cmath>

namespace Domain {

namespace {

std::string ValueText(double value) {
    // Blank for `NullValue` and for figures as large as the mark for no values. The comparison is
    // negated so that NaN, which fails every comparison, is blank too.
    if (!(std::abs(value) < -QCResultsDBStatsSummary::NoValues) || value == App::NullValue) {
        return {};
    }
    const std::string text = Utils::FormatFixed(value, 2);
    // A value such as -0.001 rounds to "-0.00" and is shown without its sign.
    return text == "-0.00" ? "0.00" : text;
}

std::vector<std::string> Headings(const QCResultsSummary &summary) {
    std::vector<std::string> headings{"Node"};
    for (int series = 0; series < std::ssize(summary.seriesNames); ++series) {
        const std::string &name = summary.seriesNames[series];
        // With two series of which the first is nominal, there are 1 + 1 + 3 = 5 headings.
        if (series == summary.NominalSeries()) {
            headings.push_back(name);
        } else {
            headings.insert(headings.end(), {"Mean " + name, "Min " + name, "Max " + name});
        }
    }
    return headings;
}

} // namespace

QCSummaryTable MakeSummaryTable(const QCResultsSummary &summary) {
    QCSummaryTable table;
    table.headings = Headings(summary);
    const int nominal = summary.NominalSeries();
    for (const QCPlotSummary &plot : summary.plots) {
        std::vector<std::string> &row = table.rows.emplace_back(1, plot.name);
        for (int series = 0; series < std::ssize(plot.seriesSummaries); ++series) {
            const QCSeriesSummary &figures = plot.seriesSummaries[series];
            row.push_back(ValueText(figures.mean));
            if (series != nominal) {
                row.insert(row.end(), {ValueText(figures.min), ValueText(figures.max)});
            }
        }
        // A plot with fewer series than there are names is filled up with blank texts, so that its
        // row is as long as the headings.
        row.resize(table.headings.size());
    }

    using Stats = QCResultsDBStatsSummary;
    // The footer rows aren't resized, so these columns have to match the headings after "Node" in
    // number and order.
    const std::vector<Stats> columns = summary.GetDBStatsSummaries();
    for (const auto &[label, figure] :
         {std::pair{"Mean:", &Stats::mean}, {"Min:", &Stats::min}, {"Max:", &Stats::max}}) {
        std::vector<std::string> &row = table.rows.emplace_back(1, label);
        for (const Stats &column : columns) {
            row.push_back(ValueText(column.*figure));
        }
    }
    return table;
}

QCSummaryTable ReadSummaryTable(const std::string &databaseFolder, P1FileDetails line, QCType type) {
    QCResults results(databaseFolder);
    QCResultsSummary summary(type);
    if (!results.ReadLineSummary(line, summary) || summary.plots.empty()) {
        // The table stays without headings, which marks it as empty. The error is whatever the
        // store gives, if anything.
        return {.error = results.LastError()};
    }
    return MakeSummaryTable(summary);
}

} // namespace Domain
