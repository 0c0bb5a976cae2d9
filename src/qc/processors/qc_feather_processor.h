#pragma once

#include "qc/run/qc_processor.h"

namespace Domain {

/// Measures at every shot the angle between the planned line and each streamer, taken from its first receiver to its
/// last, both on the grid. It is positive when the tail has drifted to starboard, whichever way the line is shot.
class QCFeatherProcessor final : public QCProcessor {
  public:
    explicit QCFeatherProcessor(QCProcessData &processData) : QCProcessor(QCType::Feather, processData) {}

    QCStatus Finalise(IP1Reader &reader) override;
    void WriteOutputs() override;

  private:
    bool Initialise(IP1Reader &reader) override;
    void ProcessShot(int shotIndex, const QCShot &shot) override;
    void FollowLine(const QCShot &shot);
    const std::vector<P1Streamer> &Streamers() const { return Data().generalInfo.streamers.GetStreamers(); }

    QCSingleResults<QCType::Feather> results_; ///< in the order of `Streamers`
};

} // namespace Domain
