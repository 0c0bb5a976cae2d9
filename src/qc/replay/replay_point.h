#pragma once

#include "foundation/app_types.h"
#include "p1/p1_types.h"

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace Domain {

class P1Shot;

/// One node at one shot of a replay. A plain value: it keeps nothing of its reader.
struct ReplayPoint {
    NodeType nodeType = NodeType::Unknown;
    int vesselNumber = 0;
    int idNumber = 0;
    int streamerNumber = 0;
    int receiverNumber = 0;
    bool joinsPrevious = false; ///< a receiver that follows the point before it on their streamer
    App::Coord2D grid;
    double depth = NoValue;
    double heading = 0; ///< radians from grid north; `ReplayData` finds it for vessels and buoys
    ErrorEllipse ellipse;
    std::string name;

    bool IsReceiver() const { return nodeType == NodeType::Receiver; }
};

/// A point for each record that has a position. Kinds of node without a symbol of their own become `Other`.
std::vector<ReplayPoint> BuildReplayPoints(const P1Shot &shot);

/// What one picture shows of the two files.
struct ReplayFrame {
    int sp = 0;
    std::int64_t position = -1; ///< of the shot in the leading file; SPs may repeat
    std::array<std::vector<ReplayPoint>, 2> points;
};

} // namespace Domain
