#pragma once

#include "foundation/text/date_time.h"
#include "tests/survey/utm.h"

#include <compare>
#include <string>
#include <vector>

// Synthetic survey lines. `MakeLine` gives the truth: where everything was at every shot, from plain geometry.
// Other files of this folder write it as P1/90 or SPS text, with the oddities that real files have:
//
//     const Survey::Line line = Survey::MakeLine({.streamers = 2, .groups = 12, .shots = 40});
//     const std::string path = folder.Write("line.p190", Survey::P190Text(line, {.lineEnd = "\r\n"}));
//
// `P190Files` of survey_files.h has one ready-made file for each oddity.
// Nothing here uses the program's own readers, writers or projections.
namespace Survey {

struct Grid {
    int zone = 31; // UTM on WGS 84
    bool south = false;
    double unit = 1; // metres
    int decimals = 1;
    double easting = 505231.4; // where the line begins, metres
    double northing = 6707123.9;
};

// A vessel on a slightly curved track with two sources that fire in turn, and streamers 100 m apart.
struct LineParms {
    int streamers = 2;
    int groups = 12; // receivers of each streamer, 12.5 m apart
    int shots = 40;  // 18.75 m apart
    // Each name is a line of its own in the file, with the same SPs.
    std::vector<std::string> names = {"L1001P1001"};
    int firstSP = 1001;
    int spStep = 1;
    std::vector<int> missingSPs;
    App::DateTime start = App::DateTime::Encode(2024, 5, 1, 1, 2, 3);
    double azimuth = 32; // at the beginning, degrees
    Grid grid;
    // Records as some vessels order them: source and buoys before the vessel, receivers in any order, some without
    // depth.
    bool mixedOrder = false;
    // Guns, floats, near-field hydrophones and other objects as well, before the vessel.
    bool smallObjects = false;
    unsigned seed = 1; // of the small irregularities in all positions
};

// What tells a node from others. A number that its kind doesn't have is 0.
struct NodeId {
    // V vessel, A antenna, E echo sounder, S firing source, Z other source, C CMP, T tail buoy, R receiver, F float,
    // G gun, N near-field hydrophone, O other
    char kind = ' ';
    int vessel = 0;
    int source = 0;
    int streamer = 0;
    int number = 0; // of a receiver: 0, since it has the next one
    int receiver = 0;
    auto operator<=>(const NodeId &) const = default;
};

// Rounded as files give it, so that what a reader finds is equal, not only near.
struct Position {
    NodeId node;
    double easting = 0; // in the grid's unit
    double northing = 0;
    double depth = 0; // metres: of the water, or of a receiver; 0 when the file leaves it blank
};

struct Shot {
    std::string lineName;
    int sp = 0;
    App::DateTime time; // whole seconds
    int microseconds = 0;
    int day = 0;                     // of the year
    double heading = 0;              // of the vessel, degrees
    double feather = 0;              // degrees, positive when the streamers drift to starboard
    std::vector<Position> positions; // in the order of the file

    const Position *Find(const NodeId &node) const;
    const Position &Vessel() const;
};

struct Node {
    NodeId id;
    // Metres to starboard and ahead of the vessel's reference point, without feather.
    double across = 0;
    double ahead = 0;
};

struct Line {
    LineParms parms;
    std::vector<Shot> shots;

    int FirstSP() const { return shots.front().sp; }
    int LastSP() const { return shots.back().sp; }
    // Every node that some shot shows, once.
    std::vector<Node> Nodes() const;
};

Line MakeLine(const LineParms &parms = {});

// For files that don't fit into memory: the shots one by one, counted from 0 through all lines of the file, missing
// SPs included.
int ShotCount(const LineParms &parms);
bool IsMissing(const LineParms &parms, int index);
Shot MakeShot(const LineParms &parms, int index);

Node NominalNode(const LineParms &parms, const NodeId &id);
// Of a position in the grid's unit.
LatLon ToLatLon(const Grid &grid, double easting, double northing);

} // namespace Survey
