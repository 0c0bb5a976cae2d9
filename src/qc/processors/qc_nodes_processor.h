#pragma once

#include "qc/config/config_nodes.h"
#include "qc/processors/node_locator.h"
#include "qc/processors/sp_steps.h"
#include "qc/run/qc_processor.h"

#include <optional>
#include <vector>

namespace Domain {

/// Follows single nodes from shot to shot: how far and how fast they move, where they are against the line of the
/// waypoints, which is measured on the ellipsoid, and their depth. A node's values begin with its second position.
class QCNodesProcessor final : public QCProcessor {
  public:
    QCNodesProcessor(QCProcessData &processData, const ConfigNodeSet &configured);

    QCStatus Finalise(IP1Reader &reader) override;
    void WriteOutputs() override;

  private:
    /// A node at one shot.
    struct Fix {
        int sp = 0;
        double time = 0; ///< seconds
        App::Coord2D position;
        double xline = NoValue;
        double inLine = NoValue;
    };
    struct NodeData {
        int spInterval = 0; ///< at which it has records, as the first shots show: a source fires at every second SP
        std::optional<Fix> last;
        int missedShots = 0;     ///< since then, beyond its interval
        double lastShotTime = 0; ///< of the last fix or missed shot
        /// These two keep their values across a gap.
        double radialDistance = NoValue;
        double course = NoValue; ///< radians
    };

    bool Initialise(IP1Reader &reader) override;
    bool HasTwoShots(IP1Reader &reader);
    void LearnNodeSPIntervals(IP1Reader &reader);
    void ProcessShot(int shotIndex, const QCShot &shot) override;
    Fix Locate(std::size_t node, const P1Record &record);
    void AddValues(std::size_t node, const Fix &fix, const P1Record &record, ProcessShotData &values);
    double DepthOfNode(const P1Node &node, const P1Record &record) const;

    NodeLocator locator_;

    QCNodesResults results_;
    std::vector<NodeData> nodeData_;
    SPRhythm rhythm_;
    double earthRadius_ = 0; ///< in the unit of the grid; 0 for an ellipsoid that isn't the earth's
};

} // namespace Domain
