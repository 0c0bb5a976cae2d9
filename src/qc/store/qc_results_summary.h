#pragma once

#include "qc/store/qc_records.h"

#include <string>
#include <vector>

namespace Domain {

struct QCPlotSummary : QCPlot {
    /// In series order. One that never had a value has `NoValue` in all four figures, not the zeros of its row.
    std::vector<QCSeriesSummary> seriesSummaries;
};

/// How one column of a summary is spread over its plots.
struct QCResultsDBStatsSummary {
    static constexpr double NoValues = -1e10; ///< in all four, for a column without values

    double mean = 0;
    double min = 0;
    double max = 0;
    double sd = 0; ///< of the population
};

/// The digest of one line and QC type, as `QCResults::ReadLineSummary` fills it. As a table it has a row for each plot
/// and, for each series, the columns mean, minimum and maximum; the series "Nominal" has its mean alone.
struct QCResultsSummary {
    QCType qcType;
    std::vector<std::string> seriesNames;
    std::vector<QCPlotSummary> plots;

    explicit QCResultsSummary(QCType type);
    /// Index of the series with one column; -1 without.
    int NominalSeries() const;
    /// One for each column.
    std::vector<QCResultsDBStatsSummary> GetDBStatsSummaries() const;
};

} // namespace Domain
