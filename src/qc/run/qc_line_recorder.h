#pragma once

#include "p1/files/p1_file_details.h"
#include "p1/p1_node.h"
#include "qc/run/qc_shot.h"
#include "qc/store/qc_line_records.h"

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace Domain {

/// Collects what a run keeps of a line whichever checks it makes: the rows of the line database, and the figures of
/// the file's row.
class QCLineRecorder {
  public:
    QCLineRecorder() = default;
    explicit QCLineRecorder(const std::vector<P1Node> &fileNodes);

    /// False for an SP that has come before: the shot counts, but the positions of the first one stay.
    bool AddShot(const QCShot &shot);
    int ShotCount() const { return static_cast<int>(rows_.shots.size()); }
    const QCLineRows &Rows() const { return rows_; }
    /// Number of shots and length, and the azimuths when the line has two positions.
    void SetLineFigures(P1FileDetails &file, double shotDistance, const std::string &databaseFolder) const;

  private:
    void TrackLinePositions(const QCShot &shot);
    void AddNodePositions(const QCShot &shot);

    QCLineRows rows_;
    std::map<std::string, int> nodeIds_; ///< by short name
    std::set<double> seenSPs_;
    std::string vessel_; ///< see `QCShot::FindVessel`
    std::optional<App::Coord2D> firstPosition_;
    std::optional<App::Coord2D> lastPosition_;
};

} // namespace Domain
