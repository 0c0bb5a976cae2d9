/*
 * Gathers the database rows of a line shot by shot, along with its first and last position. The
 * constructor numbers the nodes other than receivers, and `AddShot` refers to those numbers when
 * it stores positions. `SetLineFigures` comes after the last shot, since count, length and azimuth
 * rest on all the shots added so far.
 */
#include "qc/run/qc_line_recorder.h"

#include "foundation/math/angles.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "qc/preplot/qc_preplot_manager.h"

#include <ranges>

namespace Domain {

QCLineRecorder::QCLineRecorder(const std::vector<P1Node> &fileNodes) {
    for (const P1Node &node : fileNodes) {
        if (!node.IsReceiver()) {
            rows_.nodes.push_back({.name = node.GetShortName(), .node_type = node.type});
            // Taken after the row is in, so ids start at 1. Of two nodes with one short name, the
            // later one's id stays.
            nodeIds_[node.GetShortName()] = static_cast<int>(rows_.nodes.size());
        }
    }
}

bool QCLineRecorder::AddShot(const QCShot &shot) {
    TrackLinePositions(shot);
    const App::DateTime time = shot.Others().empty() ? App::DateTime() : shot.Others().front()->time;
    rows_.shots.push_back({.sp = shot.GetSP(), .timestamp = time, .idx = ShotCount()});
    const bool isNew = seenSPs_.insert(shot.GetSP()).second;
    if (isNew) {
        AddNodePositions(shot);
    }
    return isNew;
}

void QCLineRecorder::TrackLinePositions(const QCShot &shot) {
    const P1Record *found = shot.FindVessel(vessel_);
    // A firing source stands in only while `vessel_` is empty. Going backwards, this takes the
    // last one in the shot that has a grid position.
    for (const P1Record *record : std::views::reverse(shot.Others())) {
        if (!found && vessel_.empty() && record->IsFiringSource() && record->HasGrid()) {
            found = record;
        }
    }
    // The first position found stays; each later one overwrites `lastPosition_`, which remains
    // empty until a second shot has a position.
    if (found) {
        (firstPosition_ ? lastPosition_ : firstPosition_) = PositionOf(*found);
    }
}

void QCLineRecorder::AddNodePositions(const QCShot &shot) {
    std::set<int> placed; // two nodes may have one short name
    for (const P1Record *record : shot.Others()) {
        if (!record->HasGrid() ||
            !(record->IsVessel() || record->Is(NodeType::Source) || record->Is(NodeType::Float))) {
            continue;
        }
        const auto node = nodeIds_.find(record->GetShortName());
        if (node != nodeIds_.end() && placed.insert(node->second).second) {
            rows_.positions.push_back({node->second, shot.GetSP(), record->easting, record->northing});
        }
    }
}

void QCLineRecorder::SetLineFigures(P1FileDetails &file, double shotDistance, const std::string &databaseFolder) const {
    if (lastPosition_) {
        const double bearing =
            Utils::GridBearingDegrees(firstPosition_->x, firstPosition_->y, lastPosition_->x, lastPosition_->y);
        file.azimuth = Utils::SaturatedToInt(Utils::RoundToDecimals(bearing, 0));
        file.preplotAzimuth = QCPreplotManager(databaseFolder).GetPreplotAzimuth(file);
    }
    file.numShots = ShotCount();
    // Counts shots and not the gaps between them: 250 shots at 25 m give 6250 m. Repeated SPs
    // count too.
    file.lineLength = ShotCount() * shotDistance;
}

} // namespace Domain
