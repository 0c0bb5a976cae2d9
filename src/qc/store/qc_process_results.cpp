/*
 * Derives percentages and series statistics from what a check gathered, and manages the buffer for
 * one shot's values.
 */
#include "qc/store/qc_process_results.h"

#include <stdexcept>

namespace Domain {

void QCProcessResults::Reset() {
    shots.clear();
    Clear();
}

void QCRxDepthResults::UpdateOutOfSpecPercent() {
    // Blanks aren't in the count and are added back: 8 depths and 2 blanks make 10 shots, 3 out of
    // spec 30 percent.
    const int shotCount = deltaDepthStats.Count() + blankDepthCount;
    outOfSpecPercent = shotCount > 0 ? 100.0 * outOfSpecCount / shotCount : 0;
}

std::vector<Utils::SeriesStats> QCRxDepthResults::GetSeriesStats() const {
    Utils::SeriesStats nominal;
    nominal.Add(nominalDepth);
    return {deltaDepthStats, depthStats, nominal};
}

ProcessShotData::ProcessShotData(const QCProcessResults &results, int shotIndex)
    : seriesCount_(results.SeriesCount()), shotIndex_(shotIndex) {
    plots_.reserve(results.ItemCount());
    values_.reserve(results.ItemCount() * seriesCount_);
}

void ProcessShotData::Reset(int shotIndex) {
    shotIndex_ = shotIndex;
    // Clearing keeps the capacity, so one object serves shot after shot without new allocations.
    plots_.clear();
    values_.clear();
}

void ProcessShotData::RaiseWrongCount() { throw std::logic_error("a plot needs one value for each series"); }

} // namespace Domain
