#pragma once

#include "qc/run/qc_processor.h"

#include <cstddef>
#include <vector>

namespace Domain {

/// Compares the depth of every receiver at every shot with its nominal depth. A receiver fails when it is out of
/// tolerance, or without a depth, at too many shots. The results are of two QC types: a plot for each receiver, and one
/// for each streamer, in which its receivers take the place of shots.
class QCStreamerDepthProcessor final : public QCProcessor {
  public:
    explicit QCStreamerDepthProcessor(QCProcessData &processData);

    QCStatus Finalise(IP1Reader &reader) override;
    void WriteOutputs() override;

  private:
    bool Initialise(IP1Reader &reader) override;
    void BuildReceiverResults(bool profileIsOfAllStreamers);
    void ProcessShot(int shotIndex, const QCShot &shot) override;
    void SaveStreamerDepthResults();

    std::string profileError_; // filled by the next
    const std::vector<double> profile_;
    QCStreamerDepthRxResults receivers_; ///< by slot
    std::vector<std::size_t> nearSlots_; ///< of each streamer's first receiver
    QCStreamerDepthStreamerResults streamers_;
};

} // namespace Domain
