#include "qc/store/qc_results_summary.h"

#include "foundation/math/series_stats.h"
#include "foundation/text/string_utils.h"
#include "qc/store/qc_series.h"

#include <algorithm>

namespace Domain {

namespace {

QCResultsDBStatsSummary ColumnStats(const std::vector<QCPlotSummary> &plots, std::size_t series,
                                    double QCSeriesSummary::*column) {
    constexpr double none = QCResultsDBStatsSummary::NoValues;
    Utils::SeriesStats stats;
    for (const QCPlotSummary &plot : plots) {
        if (series < plot.seriesSummaries.size() && std::abs(plot.seriesSummaries[series].*column) < -none) {
            stats.Add(plot.seriesSummaries[series].*column);
        }
    }
    if (!stats.HasValues()) {
        return {none, none, none, none};
    }
    return {stats.Mean(), stats.Min(), stats.Max(), stats.StdDevPopulation()};
}

} // namespace

QCResultsSummary::QCResultsSummary(QCType type) : qcType(type), seriesNames(SeriesNamesForQCType(type)) {}

int QCResultsSummary::NominalSeries() const {
    const auto found =
        std::ranges::find_if(seriesNames, [](const std::string &name) { return Utils::SameText(name, "nominal"); });
    return found == seriesNames.end() ? -1 : static_cast<int>(found - seriesNames.begin());
}

std::vector<QCResultsDBStatsSummary> QCResultsSummary::GetDBStatsSummaries() const {
    const int nominal = NominalSeries();
    std::vector<QCResultsDBStatsSummary> columns;
    for (int series = 0; series < std::ssize(seriesNames); ++series) {
        columns.push_back(ColumnStats(plots, series, &QCSeriesSummary::mean));
        if (series != nominal) {
            columns.push_back(ColumnStats(plots, series, &QCSeriesSummary::min));
            columns.push_back(ColumnStats(plots, series, &QCSeriesSummary::max));
        }
    }
    return columns;
}

} // namespace Domain
