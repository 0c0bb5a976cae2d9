/*
 * Changes a finished line in place so that it shows one known fault or the shifts of another
 * processing. Shots are found by SP and nodes by their full id; movements are given in metres
 * along and across the shot's heading, and the results are rounded to tenths.
 */
#include "tests/survey/line_faults.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>

namespace Survey {

namespace {

template <class Range, class Value, class Member> auto &Find(Range &range, const Value &value, Member member) {
    const auto found = std::ranges::find(range, value, member);
    return found != range.end() ? *found : throw std::invalid_argument("the line lacks the shot or the node");
}

double Tenths(double value) { return std::round(value * 10) / 10; }

void Move(Position &position, const Line &line, const Shot &shot, double ahead, double right) {
    // The heading turns clockwise from north: at 90 degrees, ahead adds to the easting and right
    // takes from the northing. Dividing by the unit turns metres into grid units.
    const double heading = shot.heading * std::numbers::pi / 180;
    const double s = std::sin(heading) / line.parms.grid.unit, c = std::cos(heading) / line.parms.grid.unit;
    position.easting = Tenths(position.easting + right * c + ahead * s);
    position.northing = Tenths(position.northing - right * s + ahead * c);
}

} // namespace

void DeepenReceiver(Line &line, int streamer, int receiver, int sp, double metres) {
    Shot &shot = Find(line.shots, sp, &Shot::sp);
    Position &position = Find(shot.positions, NodeId{'R', 1, 0, streamer, 0, receiver}, &Position::node);
    position.depth = Tenths(position.depth + metres);
}

void FireOtherSource(Line &line, int sp) {
    Shot &shot = Find(line.shots, sp, &Shot::sp);
    for (Position &position : shot.positions) {
        NodeId &id = position.node;
        if (id.kind == 'S' || id.kind == 'Z' || id.kind == 'C') {
            const double before = NominalNode(line.parms, id).across;
            // Swaps 1 and 2. The old offset has to be taken before, since `id` refers into the
            // position; the node then moves by the difference of the two nominal offsets.
            id.source = 3 - id.source;
            id.number = id.kind == 'C' ? 0 : id.source;
            Move(position, line, shot, 0, NominalNode(line.parms, id).across - before);
        }
    }
}

void MoveLine(Line &line, double ahead, double right, double deeper) {
    for (Shot &shot : line.shots) {
        for (Position &position : shot.positions) {
            Move(position, line, shot, ahead, right);
            position.depth = Tenths(position.depth + (position.node.kind == 'R' ? deeper : 0));
        }
    }
}

} // namespace Survey
