#pragma once

#include "qc/processors/node_locator.h"
#include "qc/run/line_offsets.h"
#include "qc/run/qc_processor.h"

#include <optional>
#include <vector>

namespace Domain {

/// Measures pairs of nodes at every shot, on the grid: their distance, its parts across and along the line, both
/// without a sign, and the azimuth from the first to the second. The line's direction is that of its waypoints, or
/// that in which the vessel moves.
class QCOffsetsProcessor final : public QCProcessor {
  public:
    /// The pairs hold places in the list of nodes.
    QCOffsetsProcessor(QCProcessData &processData, std::vector<P1Node> nodes, std::vector<P1NodeRange> pairs);

    bool HasAcceptanceTests() const override { return Parms().offsets.acceptanceTests; }
    QCStatus Finalise(IP1Reader &reader) override;
    void WriteOutputs() override;

  private:
    struct PairState {
        std::optional<LineAttributeKey> attribute;
        std::optional<App::Coord2D> from;
    };

    bool Initialise(IP1Reader &reader) override;
    void BuildRangeResults();
    bool StartShotToShot(IP1Reader &reader);
    void ProcessShot(int shotIndex, const QCShot &shot) override;
    void UpdateLineAzimuth(const QCShot &shot);
    void AddOffset(std::size_t pair, const LineOffset &offset, ProcessShotData &values);
    const P1Node &NodeAt(int index) const { return locator_.Nodes().at(static_cast<std::size_t>(index)); }

    NodeLocator locator_;
    const std::vector<P1NodeRange> pairs_;

    QCOffsetsResults results_;
    std::vector<PairState> states_;
    P1Record reference_;                    ///< at the first shot, of the node that tells the line's direction
    std::optional<TravelDirection> travel_; ///< none while the waypoints tell it
};

} // namespace Domain
