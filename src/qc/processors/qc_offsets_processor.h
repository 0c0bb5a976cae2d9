#pragma once

#include "qc/config/config_nodes.h"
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
    QCOffsetsProcessor(QCProcessData &processData, ConfigNodeMappingSet configured);

    QCStatus Finalise(IP1Reader &reader) override;
    void WriteOutputs() override;

  private:
    struct PairState {
        std::optional<LineAttributeKey> attribute;
        std::optional<App::Coord2D> from;
    };

    bool Initialise(IP1Reader &reader) override;
    bool FindPairs(IP1Reader &reader);
    void BuildRangeResults();
    bool StartShotToShot(IP1Reader &reader);
    void ProcessShot(int shotIndex, const QCShot &shot) override;
    void UpdateLineAzimuth(const QCShot &shot);
    void AddOffset(std::size_t pair, const LineOffset &offset, ProcessShotData &values);
    const P1Node &NodeAt(int index) const { return locator_.Nodes().at(static_cast<std::size_t>(index)); }

    const ConfigNodeMappingSet configured_;
    NodeLocator locator_{{}};
    std::vector<P1NodeRange> pairs_; ///< those that the file has, as places among the locator's nodes
    std::vector<bool> isSeen_;       ///< of these nodes: some shot gives a position

    QCOffsetsResults results_;
    std::vector<PairState> states_;
    P1Record reference_;                    ///< at the first shot, of the node that tells the line's direction
    std::optional<TravelDirection> travel_; ///< none while the waypoints tell it
};

} // namespace Domain
