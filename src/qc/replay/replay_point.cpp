/*
 * Turns the records of one shot into the points that a replay draws. Records without a grid
 * position are dropped first, and only then are neighbouring receivers compared, so a receiver
 * that was dropped shows as a wider step between those on either side of it. Nothing is kept from
 * one shot to the next.
 */
#include "qc/replay/replay_point.h"

#include "p1/p1_shot.h"

#include <cstdlib>

namespace Domain {

namespace {

NodeType ShownType(NodeType type) {
    using enum NodeType;
    return type == Unknown || type == Streamer || type == GunString || type == TypeQ || type == UserDefined ? Other
                                                                                                            : type;
}

/// None is -1.
std::int64_t ReceiverStep(const ReplayPoint &a, const ReplayPoint &b) {
    // Widened to 64 bits before subtracting, so that int numbers far apart can't overflow.
    return a.IsReceiver() && b.IsReceiver() && a.streamerNumber == b.streamerNumber
               ? std::abs(std::int64_t{a.receiverNumber} - b.receiverNumber)
               : -1;
}

/// Some files hold every n-th receiver only. A wider step than the usual one is a gap in the streamer.
void JoinReceivers(std::vector<ReplayPoint> &points) {
    // The smallest step above 0 counts as the usual one. Receivers 1, 3, 5, 9 give steps 2, 2 and
    // 4, so 3 and 5 join the point before them and 9 begins a new stretch.
    std::int64_t usualStep = 0;
    for (std::size_t i = 1; i < points.size(); ++i) {
        const std::int64_t step = ReceiverStep(points[i - 1], points[i]);
        if (step > 0 && (usualStep == 0 || step < usualStep)) {
            usualStep = step;
        }
    }
    for (std::size_t i = 1; i < points.size(); ++i) {
        points[i].joinsPrevious = ReceiverStep(points[i - 1], points[i]) == usualStep;
    }
}

} // namespace

std::vector<ReplayPoint> BuildReplayPoints(const P1Shot &shot) {
    std::vector<ReplayPoint> points;
    points.reserve(shot.GetRecords().size());
    for (const P1Record &record : shot.GetRecords()) {
        if (!record.HasGrid()) {
            continue;
        }
        ReplayPoint &point = points.emplace_back();
        point.nodeType = ShownType(record.nodeType);
        point.vesselNumber = record.GetVesselNumber();
        point.idNumber = record.GetIdNumber();
        point.streamerNumber = record.GetStreamerNumber();
        point.receiverNumber = record.GetReceiverNumber();
        point.grid = {record.easting, record.northing};
        point.depth = record.hasBlankDepth ? NoValue : record.depth;
        point.ellipse = record.GetErrorEllipse();
        // A receiver's name stays empty unless its record carries a short name.
        if (!record.IsReceiver()) {
            point.name = record.GetShortName();
        } else if (!record.Extras().shortName.empty()) {
            point.name = record.Extras().shortName;
        }
    }
    JoinReceivers(points);
    return points;
}

} // namespace Domain
