#pragma once

#include "foundation/math/series_stats.h"
#include "p1/p1_streamers.h"
#include "p1/p1_types.h"
#include "qc/store/qc_series.h"

#include <array>
#include <initializer_list>
#include <span>
#include <string>
#include <vector>

/// What a check gathers over a line: items, such as node pairs or receivers, with the statistics of each series. An
/// item becomes a plot in the databases, and its position the plot's index.
namespace Domain {

class QCProcessResults {
  public:
    std::vector<ShotTime> shots; ///< by shot index; the check fills it before it stores the results
    QCType qcType;

    virtual ~QCProcessResults() = default;
    /// Removes the items.
    virtual void Clear() = 0;
    virtual int ItemCount() const = 0;
    virtual std::vector<std::string> GetItemNames() const = 0;
    /// One for each series; none for an index outside.
    virtual std::vector<Utils::SeriesStats> GetItemStats(int index) const = 0;

    /// Removes shots and items.
    void Reset();
    int SeriesCount() const { return SeriesCountForQCType(qcType); }
    std::vector<std::string> SeriesNames() const { return SeriesNamesForQCType(qcType); }

  protected:
    explicit QCProcessResults(QCType type) : qcType(type) {}
};

/// An item has a `name` and `GetSeriesStats`.
template <QCType Type, class Item> class QCResultsOf : public QCProcessResults {
  public:
    std::vector<Item> items;

    QCResultsOf() : QCProcessResults(Type) {}
    void Clear() override { items.clear(); }
    int ItemCount() const override { return static_cast<int>(items.size()); }
    std::vector<std::string> GetItemNames() const override {
        std::vector<std::string> names;
        for (const Item &item : items) {
            names.push_back(item.name);
        }
        return names;
    }
    std::vector<Utils::SeriesStats> GetItemStats(int index) const override {
        return index >= 0 && index < ItemCount() ? items[index].GetSeriesStats() : std::vector<Utils::SeriesStats>();
    }
};

/// An item that is no more than its name and its series.
template <QCType Type> struct QCProcessSingleResult {
    std::string name;
    std::array<Utils::SeriesStats, SeriesCountForQCType(Type)> seriesStats;

    std::vector<Utils::SeriesStats> GetSeriesStats() const { return {seriesStats.begin(), seriesStats.end()}; }
};
/// Serves any check that needs to know no more of its items.
template <QCType Type> using QCSingleResults = QCResultsOf<Type, QCProcessSingleResult<Type>>;

struct QCOffsetsRangeResults : QCProcessSingleResult<QCType::Offsets> {
    int firstNodeIndex = 0; ///< in the check's list of nodes
    int secondNodeIndex = 0;
};
using QCNodesNodeResults = QCProcessSingleResult<QCType::Nodes>;
using QCCompareRangeResults = QCProcessSingleResult<QCType::Compare>;
/// A streamer; each of its receivers adds one value to each series.
using QCStreamerDepthResults = QCProcessSingleResult<QCType::StreamerDepth>;

struct QCRxDepthResults {
    std::string name;
    int streamerNumber = 0;
    double nominalDepth = 0;
    int outOfSpecCount = 0;  ///< shots too far from the nominal depth, those with a blank depth among them
    int blankDepthCount = 0; ///< shots that hold the receiver without a depth; they enter no statistics
    double outOfSpecPercent = 0;
    bool failed = false;
    int failCount = 0;
    Utils::SeriesStats deltaDepthStats;
    Utils::SeriesStats depthStats;

    /// Of all shots that hold the receiver.
    void UpdateOutOfSpecPercent();
    std::vector<Utils::SeriesStats> GetSeriesStats() const;
};

/// Two neighbouring receivers of a streamer.
struct RxIntervalResult {
    int streamerNumber = 0;
    std::string name; ///< "S03 R00012-R00013"
    bool outOfTolerance = false;
    int outOfToleranceCount = 0;
    Utils::SeriesStats intervalStats;

    std::vector<Utils::SeriesStats> GetSeriesStats() const { return {intervalStats}; }
};

using QCOffsetsResults = QCResultsOf<QCType::Offsets, QCOffsetsRangeResults>;
using QCNodesResults = QCResultsOf<QCType::Nodes, QCNodesNodeResults>;
using QCCompareResults = QCResultsOf<QCType::Compare, QCCompareRangeResults>;
using QCStreamerDepthStreamerResults = QCResultsOf<QCType::StreamerDepth, QCStreamerDepthResults>;
using RxIntervalResults = QCResultsOf<QCType::ReceiverInterval, RxIntervalResult>;

struct QCStreamerDepthRxResults : QCResultsOf<QCType::ReceiverDepth, QCRxDepthResults> {
    double depthSpec; ///< the largest difference from the nominal depth that passes

    explicit QCStreamerDepthRxResults(double spec) : depthSpec(spec) {}
};

/// A streamer in the report of the depth check.
struct StreamerDepthStats {
    P1Streamer streamer;
    std::string name;
    int receiverCount = 0; ///< those with results
    std::vector<QCRxDepthResults> failedReceivers;

    int FailedReceiverCount() const { return static_cast<int>(failedReceivers.size()); }
};

/// The values of one shot on their way to the store, in one block. A check may keep it and `Reset` it for each shot.
class ProcessShotData {
  public:
    ProcessShotData(const QCProcessResults &results, int shotIndex);

    void Reset(int shotIndex);
    /// The values of one item, at most once a shot: one for each series, `NoValue` where there is none.
    void Add(int plotIndex, std::span<const double> values) {
        if (values.size() != seriesCount_) {
            RaiseWrongCount();
        }
        plots_.push_back(plotIndex);
        for (const double value : values) {
            values_.push_back(value);
        }
    }
    void Add(int plotIndex, std::initializer_list<double> values) {
        Add(plotIndex, std::span(values.begin(), values.size()));
    }

    int ShotIndex() const { return shotIndex_; }
    /// The plot indexes in the order in which they were added.
    std::span<const int> Plots() const { return plots_; }
    /// Of that position in `Plots`.
    std::span<const double> ValuesAt(std::size_t position) const {
        return {values_.data() + position * seriesCount_, seriesCount_};
    }

  private:
    [[noreturn]] static void RaiseWrongCount();

    std::size_t seriesCount_;
    int shotIndex_;
    std::vector<int> plots_;
    std::vector<double> values_;
};

} // namespace Domain
