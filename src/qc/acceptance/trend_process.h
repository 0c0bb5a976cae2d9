#pragma once

#include "foundation/process/threadable_process.h"
#include "p1/files/p1_file_details.h"
#include "p1/plot_points.h"

#include <array>
#include <string>
#include <utility>
#include <vector>

namespace Domain {

/// One item of a trend configuration over all lines.
struct TrendSeries {
    static constexpr std::array<const char *, 3> StatNames = {"Mean", "Min", "Max"};
    static constexpr int WithoutValue = 0; ///< the line has no such item, or its values are absurd
    static constexpr int Accepted = 3;
    static constexpr int NotRead = 4;

    std::string name;                          ///< the item, with " ABS" where its values are magnitudes
    std::array<std::vector<double>, 3> values; ///< for each of `StatNames` one for each line, or `NoValue`
    std::vector<int> statuses;                 ///< for each line
};

/// What a trend plot shows. The x value of a line is its position in the list.
struct TrendPlotData {
    std::vector<std::string> lineNames;
    std::vector<shot_summary_struct> xRecords; ///< for each line its sequence number and x value
    std::vector<TrendSeries> series;
};

/// Follows the means and extremes that QC has stored from line to line, and sums them up in a CSV file named after
/// `TrendPlotTitle`; after a cancel, those of the lines so far. It refuses fewer than three lines.
class TrendProcess : public App::ThreadableProcess {
  public:
    static constexpr std::size_t FewestLines = 3;

    /// The items are `TrendItemName`s. With `absoluteCrossline`, those of crosslines show magnitudes.
    TrendProcess(QCType type, std::string databaseFolder, std::string outputFolder, std::vector<P1FileDetails> lines,
                 std::vector<std::string> items, bool absoluteCrossline);

    void Begin() override;
    void Step() override;
    void End() override;

    QCType GetQCType() const { return type_; }
    /// After the run.
    TrendPlotData TakePlotData() { return std::move(data_); }

  private:
    bool IsAbsoluteSeries(const std::string &item) const;
    void ReadLine(std::size_t line);
    void WriteTrendCsv();

    const QCType type_;
    const std::string databaseFolder_;
    const std::string outputFolder_;
    const std::vector<P1FileDetails> lines_;
    const std::vector<std::string> items_;
    const bool absoluteCrossline_;
    TrendPlotData data_;
    std::size_t nextLine_ = 0;
};

} // namespace Domain
