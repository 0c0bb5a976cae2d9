/*
 * Computes synthetic marine survey shots from a set of parameters. A shot's index in the whole
 * file yields its line, SP, time, heading and vessel position; everything else in the shot is then
 * placed relative to the vessel and rounded as a file would show it. The nominal offsets come from
 * one function, which also serves callers who want the layout without feather. A shot depends on
 * nothing but the parameters and its index, so one made alone equals the same one made with its
 * line. The order in which a shot draws its random numbers is therefore part of the result.
 */
#include "tests/survey/survey_line.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <set>
#include <stdexcept>

namespace Survey {

namespace {

constexpr double ShotInterval = 18.75; // metres
constexpr double SecondsPerShot = 7.8125;
constexpr double TurnRadius = 400000; // of the whole track, metres
constexpr double GroupInterval = 12.5;
constexpr double StreamerInterval = 100;
constexpr double SourceAhead = -250;
constexpr double StreamerAhead = -500;

double Radians(double degrees) { return degrees * std::numbers::pi / 180; }

struct Point {
    double east = 0;
    double north = 0;
};

// A point given by its distances to starboard and ahead of another.
Point Offset(Point from, double heading, double across, double ahead) {
    // With heading 0, across adds to the east and ahead to the north. With 90 degrees, ahead adds
    // to the east and across takes from the north.
    const double s = std::sin(heading), c = std::cos(heading);
    return {from.east + across * c + ahead * s, from.north - across * s + ahead * c};
}

// Evenly spread from -1 to 1, the same for the same arguments on every machine (SplitMix64).
class Irregularity {
  public:
    // The seed fills the upper half and the index the lower one, so every shot has a sequence of
    // its own: leaving one out, or making them in another order, moves no other shot.
    Irregularity(unsigned seed, int index) : state_((std::uint64_t{seed} << 32) + static_cast<unsigned>(index)) {}
    double Next() {
        std::uint64_t z = state_ += 0x9e3779b97f4a7c15u;
        z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9u;
        z = (z ^ (z >> 27)) * 0x94d049bb133111ebu;
        // The upper 53 bits fit a double exactly. Times 2^-52 they run from 0 to just under 2, and
        // less 1 from -1 to just under 1.
        return static_cast<double>((z ^ (z >> 31)) >> 11) * 0x1p-52 - 1;
    }

  private:
    std::uint64_t state_;
};

double AcrossOfStreamer(const LineParms &parms, int streamer) {
    // Symmetrical about the track, with streamer 1 farthest to starboard: two streamers lie at 50
    // and -50, three at 100, 0 and -100.
    return ((parms.streamers + 1) / 2.0 - streamer) * StreamerInterval;
}

// The buoys of a mixed file don't have the numbers of their streamers: only the header tells whose they are.
int TailbuoyNumber(const LineParms &parms, int streamer) {
    return parms.mixedOrder ? parms.streamers + 1 - streamer : streamer;
}

std::vector<int> ReceiverOrder(const LineParms &parms) {
    std::vector<int> order;
    for (int i = 1; i <= parms.groups; ++i) {
        order.push_back(i);
    }
    if (parms.mixedOrder) { // even numbers from the tail, then odd ones from the front
        std::stable_partition(order.begin(), order.end(), [](int number) { return number % 2 == 0; });
        // The partition left the groups / 2 even numbers ascending at the front, so 5 groups give
        // 2 4 1 3 5 and now 4 2 1 3 5.
        std::reverse(order.begin(), order.begin() + parms.groups / 2);
    }
    return order;
}

// Builds a single shot: the constructor settles what holds for the whole shot, `Make` adds the
// positions in file order. It keeps a reference to the parameters, which must outlive it, and
// `Make` moves the shot out, so it can be called only once.
class ShotMaker {
  public:
    ShotMaker(const LineParms &parms, int index)
        : parms_(parms), line_(index / parms.shots), inLine_(index % parms.shots), noise_(parms.seed, index) {
        shot_.lineName = parms.names.at(line_);
        shot_.sp = parms.firstSP + inLine_ * parms.spStep;
        SetTime();
        const double first = Radians(parms.azimuth);
        // Arc length over radius is the turn in radians: 750 m along the track, after 40
        // intervals, it is 0.001875 or about 0.11 degrees.
        heading_ = first + inLine_ * ShotInterval / TurnRadius;
        shot_.heading = heading_ * 180 / std::numbers::pi;
        shot_.feather = 3 + 2 * std::sin(inLine_ / 200.0);
        // Each further line begins 300 m to starboard of the one before and runs the same way.
        const Point start = Offset({parms.grid.easting, parms.grid.northing}, first, 300 * line_, 0);
        // The end of the arc in closed form, so that no shot needs its predecessor. The braces
        // matter: they guarantee that the east draws its random number before the north.
        vessel_ = {start.east + TurnRadius * (std::cos(first) - std::cos(heading_)) + 0.3 * noise_.Next(),
                   start.north + TurnRadius * (std::sin(heading_) - std::sin(first)) + 0.3 * noise_.Next()};
        waterDepth_ = 125 + 10 * std::sin(inLine_ / 300.0) + 0.2 * noise_.Next();
    }

    Shot Make() {
        const int firing = inLine_ % 2 + 1;
        // At most 12 positions don't belong to a streamer, and a streamer has a tail buoy and a
        // CMP besides its receivers, so the vector never grows while it is filled.
        shot_.positions.reserve(20 + parms_.streamers * (parms_.groups + 2));
        if (parms_.smallObjects) {
            for (int source = 1; source <= 2; ++source) {
                for (const char kind : {'O', 'G', 'N'}) {
                    Add({kind, 1, source, 0, source + 1});
                }
            }
            Add({'F', 1, 0, 0, 3});
            Add({'A', 1, 0, 0, 1});
        }
        if (!parms_.mixedOrder) {
            AddVessel();
        }
        Add({'S', 1, firing, 0, firing});
        Add({'Z', 1, 3 - firing, 0, 3 - firing});
        for (int streamer = 1; streamer <= parms_.streamers; ++streamer) {
            Add({'T', 1, 0, streamer, TailbuoyNumber(parms_, streamer)});
        }
        if (parms_.mixedOrder) {
            AddVessel();
        }
        for (int streamer = 1; streamer <= parms_.streamers; ++streamer) {
            Add({'C', 1, firing, streamer});
        }
        for (int i = 1; i <= parms_.streamers; ++i) {
            AddReceivers(parms_.mixedOrder ? parms_.streamers + 1 - i : i);
        }
        return std::move(shot_);
    }

  private:
    void SetTime() {
        const App::DateTimeFields start = parms_.start.Decode();
        const double elapsed = inLine_ * SecondsPerShot + line_ * 3600;
        const int whole = static_cast<int>(elapsed);
        // Multiples of 7.8125 s are whole sixteenths, which a double holds exactly, so cutting off
        // loses nothing: the second shot comes 7 s and 812500 microseconds after the first.
        shot_.microseconds = static_cast<int>((elapsed - whole) * 1000000);
        const int seconds = start.hour * 3600 + start.minute * 60 + start.second + whole;
        int year = start.year;
        shot_.day = Utils::DayOfYear(start.year, start.month, start.day) + seconds / 86400;
        // From 23:59:59 on day 366, 7 s more give day 367, which becomes day 1 of the next year.
        // One subtraction is enough as long as the shots reach no further than the following year.
        if (shot_.day > Utils::DaysInYear(year)) {
            shot_.day -= Utils::DaysInYear(year++);
        }
        shot_.time =
            Utils::DateTimeFromDayOfYear(year, shot_.day, seconds / 3600 % 24, seconds / 60 % 60, seconds % 60);
    }

    void AddVessel() {
        Add({'V', 1, 0, 0, 1});
        Add({'E', 1, 0, 0, 1});
    }

    // Streamers hang straight behind their heads, turned by the feather.
    Point OnStreamer(int streamer, double distance) const {
        // Going back along a heading reduced by the feather leads to starboard: at 3 degrees, a
        // point 200 m behind the head is about 10.5 m off.
        return Offset(Offset(vessel_, heading_, AcrossOfStreamer(parms_, streamer), StreamerAhead),
                      heading_ - Radians(shot_.feather), 0, -distance);
    }

    // The nominal tail buoy lies dead astern, so just its distance from the streamer's head is
    // taken from there and laid along the feathered streamer. CMPs stay where the nominal layout
    // has them.
    void Add(const NodeId &id) {
        const Node nominal = NominalNode(parms_, id);
        AddPosition(id,
                    id.kind == 'T' ? OnStreamer(id.streamer, StreamerAhead - nominal.ahead)
                                   : Offset(vessel_, heading_, nominal.across, nominal.ahead),
                    waterDepth_);
    }

    void AddReceivers(int streamer) {
        const Point head = OnStreamer(streamer, 0);
        // A streamer is straight, so one step between neighbours serves for all its receivers,
        // counted from 1 at the head.
        const Point next = OnStreamer(streamer, GroupInterval);
        const double depth = 8 + 0.5 * std::sin(inLine_ / 150.0 + streamer);
        for (const int receiver : ReceiverOrder(parms_)) {
            const Point point{head.east + (next.east - head.east) * (receiver - 1) + 0.1 * noise_.Next(),
                              head.north + (next.north - head.north) * (receiver - 1) + 0.1 * noise_.Next()};
            // A blank depth draws no random number, so blanking other receivers would also shift
            // the irregularities of those that follow in the shot.
            const bool blank = parms_.mixedOrder && receiver % 5 == 0;
            AddPosition({'R', 1, 0, streamer, 0, receiver}, point, blank ? 0 : depth + 0.1 * noise_.Next());
        }
    }

    void AddPosition(const NodeId &id, const Point &point, double depth) {
        const double scale = parms_.grid.decimals == 0 ? 1 : 10;
        // Dividing a whole number by 10 gives the double nearest to the decimal that is written,
        // the same that parsing it gives. Depths stay in metres whatever the grid's unit.
        const auto inGrid = [&](double metres) { return std::round(metres / parms_.grid.unit * scale) / scale; };
        shot_.positions.push_back({id, inGrid(point.east), inGrid(point.north), std::round(depth * 10) / 10});
    }

    const LineParms &parms_;
    const int line_;
    const int inLine_;
    Irregularity noise_;
    Shot shot_;
    Point vessel_; // metres
    double heading_ = 0;
    double waterDepth_ = 0;
};

} // namespace

// The pointer leads into `positions` and holds until that vector changes or goes. Null when the
// shot lacks the node: a source that fires in one shot has kind Z in the next.
const Position *Shot::Find(const NodeId &node) const {
    const auto found =
        std::find_if(positions.begin(), positions.end(), [&](const Position &p) { return p.node == node; });
    return found == positions.end() ? nullptr : &*found;
}

const Position &Shot::Vessel() const {
    const Position *vessel = Find({'V', 1, 0, 0, 1});
    if (!vessel) {
        throw std::logic_error("the shot has no vessel");
    }
    return *vessel;
}

// In the order of first appearance. A line of one shot shows source 1 as S and source 2 as Z, but
// not the reverse.
std::vector<Node> Line::Nodes() const {
    std::set<NodeId> seen;
    std::vector<Node> nodes;
    for (const Shot &shot : shots) {
        for (const Position &position : shot.positions) {
            if (seen.insert(position.node).second) {
                nodes.push_back(NominalNode(parms, position.node));
            }
        }
    }
    return nodes;
}

int ShotCount(const LineParms &parms) { return parms.shots * static_cast<int>(parms.names.size()); }

bool IsMissing(const LineParms &parms, int index) {
    // SPs repeat in each line, so a missing one is missing in all of them: with 40 shots a line,
    // indices 5 and 45 are both SP 1006. The others keep their times and places.
    const int sp = parms.firstSP + index % parms.shots * parms.spStep;
    return std::find(parms.missingSPs.begin(), parms.missingSPs.end(), sp) != parms.missingSPs.end();
}

Shot MakeShot(const LineParms &parms, int index) { return ShotMaker(parms, index).Make(); }

Line MakeLine(const LineParms &parms) {
    Line line{parms, {}};
    for (int i = 0; i < ShotCount(parms); ++i) {
        if (!IsMissing(parms, i)) {
            line.shots.push_back(MakeShot(parms, i));
        }
    }
    return line;
}

// With two streamers of 12 groups, the last receiver is 637.5 m behind the vessel and the tail
// buoy 700 m; the CMP of source 1 and streamer 1 is at 37.5 across and -375 ahead.
Node NominalNode(const LineParms &parms, const NodeId &id) {
    const double sourceAcross = id.source == 1 ? 25 : -25;
    const double streamerAcross = AcrossOfStreamer(parms, id.streamer);
    switch (id.kind) {
    case 'V':
        return {id, 0, 0};
    case 'A':
        return {id, 0, 10};
    case 'E':
        return {id, 2, -12};
    case 'S':
    case 'Z':
        return {id, sourceAcross, SourceAhead};
    case 'C': // halfway between the source and the first receiver
        return {id, (sourceAcross + streamerAcross) / 2, (SourceAhead + StreamerAhead) / 2};
    case 'T':
        return {id, streamerAcross, StreamerAhead - parms.groups * GroupInterval - 50};
    case 'R':
        return {id, streamerAcross, StreamerAhead - (id.receiver - 1) * GroupInterval};
    case 'F':
        return {id, 0, SourceAhead + 10};
    default: // hangs in its source
        return {id, sourceAcross + (id.kind == 'G' ? 2 : id.kind == 'N' ? 0 : -2), SourceAhead - 4 * id.number};
    }
}

LatLon ToLatLon(const Grid &grid, double easting, double northing) {
    return FromUtm(easting * grid.unit, northing * grid.unit, grid.zone, grid.south);
}

} // namespace Survey
