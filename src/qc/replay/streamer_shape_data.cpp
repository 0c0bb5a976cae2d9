/*
 * Finds the direction of a line, turns stored positions into plot positions and picks the shots
 * between two SPs. Two turns are kept: one for positions about the plot's origin, and one for
 * offsets from a streamer's first receiver, which holds the line's angle plus the streamers' own.
 * Setting the line's angle rebuilds both, and the plot functions only read them.
 */
#include "qc/replay/streamer_shape_data.h"

#include "foundation/app_constants.h"
#include "foundation/math/math_utils.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace Domain {

namespace {

using Shot = StreamerShapeData::Shot;
using Position = std::optional<App::Coord2D>;

// The lists hold only parts that have a position at this shot, so a slot is no index and has to be
// searched for. Null when it is absent.
template <class Part> const Part *InSlot(const std::vector<Part> &parts, int slot) {
    const auto found = std::ranges::find(parts, slot, &Part::slot);
    return found == parts.end() ? nullptr : &*found;
}

Position FirstPosition(const Shot &shot) {
    if (!shot.vessels.empty()) {
        return shot.vessels.front().position;
    }
    if (shot.source) {
        return shot.source;
    }
    if (!shot.streamers.empty()) {
        return shot.streamers.front().head;
    }
    return shot.tailbuoys.empty() ? Position() : shot.tailbuoys.front().position;
}

/// None for a node that never moves.
std::optional<double> HeadingOf(const std::vector<Shot> &shots, const std::function<Position(const Shot &)> &node) {
    Position first;
    Position last;
    for (const Shot &shot : shots) {
        // The first position found fills `first`, and each later one overwrites `last`. A single
        // position gives no direction.
        if (const Position position = node(shot)) {
            (first ? last : first) = position;
        }
    }
    if (!last || (last->x == first->x && last->y == first->y)) {
        return std::nullopt;
    }
    return Utils::SafeAtan2(last->x - first->x, last->y - first->y);
}

} // namespace

double StreamerShapeData::GetHeading() const {
    std::optional<int> headNumber;
    const std::function<Position(const Shot &)> nodes[] = {
        [](const Shot &shot) {
            const Node *vessel = InSlot(shot.vessels, 0);
            return vessel ? vessel->position : Position();
        },
        [&headNumber](const Shot &shot) {
            const Streamer *streamer = InSlot(shot.streamers, 0);
            // Where a streamer begins with another receiver, its head is a different point. Only
            // shots that begin with the number seen first are compared, so the heading follows one
            // receiver.
            if (streamer && !headNumber) {
                headNumber = streamer->receiverNumbers->front();
            }
            return streamer && streamer->receiverNumbers->front() == headNumber ? streamer->head : Position();
        },
        [](const Shot &shot) { return shot.source; }};
    for (const auto &node : nodes) {
        if (const std::optional<double> heading = HeadingOf(Shots, node)) {
            return *heading;
        }
    }
    return 0;
}

void StreamerShapeData::RotateAboutFirstPoint(double angle) {
    for (const Shot &shot : Shots) {
        if (const Position first = FirstPosition(shot)) {
            origin_ = *first;
            break;
        }
    }
    lineAngle_ = angle;
    lineTurn_ = Gui::Turn::By(angle);
    // Adds no degrees, but rebuilds the turn of the offsets with the new line angle.
    RotateStreamers(0);
}

void StreamerShapeData::RotateStreamers(int degrees) {
    // The sum is kept in whole degrees and the turn made anew from it, so rounding doesn't build
    // up over many small steps.
    streamerDegrees_ += degrees;
    offsetTurn_ = Gui::Turn::By(lineAngle_ + static_cast<double>(streamerDegrees_) * App::DegToRad);
}

App::Coord2D StreamerShapeData::PlotReceiver(const Streamer &streamer, Offset offset) const {
    const App::Coord2D head = PlotPosition(streamer.head);
    const App::Coord2D turned = offsetTurn_(offset.x, offset.y);
    return {head.x + turned.x, head.y + turned.y};
}

App::Coord2D StreamerShapeData::PlotTailbuoy(const Shot &shot, const Node &buoy) const {
    const Streamer *streamer = InSlot(shot.streamers, TailbuoyStreamers[buoy.slot]);
    if (!streamer) {
        return PlotPosition(buoy.position);
    }
    // Subtracted as doubles and only then narrowed: near 6,500,000 floats are 0.5 apart, while a
    // short offset keeps its fraction.
    return PlotReceiver(*streamer, {static_cast<float>(buoy.position.x - streamer->head.x),
                                    static_cast<float>(buoy.position.y - streamer->head.y)});
}

ShotRange FindShotRange(const StreamerShapeData &data, int fromSP, int toSP) {
    const std::vector<Shot> &shots = data.Shots;
    if (shots.empty()) {
        return {};
    }
    const auto [lowestSP, highestSP] = std::minmax(shots.front().sp, shots.back().sp);
    const int low = std::clamp(std::min(fromSP, toSP), lowestSP, highestSP);
    const int high = std::clamp(std::max(fromSP, toSP), lowestSP, highestSP);
    // Both start at the opposite end, so a range that no shot falls into matches nothing below and
    // stays empty. With SPs 100, 102, 104, 106 and 101 to 105 asked for, they become 102 and 104,
    // which gives the indexes 1 to 2.
    int lowestThere = high;
    int highestThere = low;
    for (const Shot &shot : shots) {
        if (shot.sp >= low && shot.sp <= high) {
            lowestThere = std::min(lowestThere, shot.sp);
            highestThere = std::max(highestThere, shot.sp);
        }
    }
    const bool rises = shots.back().sp >= shots.front().sp;
    ShotRange range{rises ? low : high, rises ? high : low};
    for (int i = 0; i < std::ssize(shots); ++i) {
        if (shots[i].sp == lowestThere || shots[i].sp == highestThere) {
            range.firstShot = range.IsEmpty() ? i : range.firstShot;
            range.lastShot = i;
        }
    }
    return range;
}

} // namespace Domain
