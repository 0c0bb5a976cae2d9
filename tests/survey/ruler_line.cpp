/*
 * Works out by plain geometry where each node of a `Ruler` is, and overwrites with it the
 * positions, times and headings that `MakeLine` gives. Distances run in metres along the planned
 * line and are turned into units of the grid only at the end.
 */
#include "tests/survey/ruler_line.h"

#include <cmath>

namespace Survey {

namespace {

struct Place {
    App::Coord2D point; // metres
    double heading = 0; // degrees

    Place Moved(double right, double ahead, double turn = 0) const {
        // Headings turn clockwise from north: at 90 degrees, 10 ahead adds 10 to x, and 5 to the
        // right takes 5 from y.
        const double s = std::sin(heading * App::DegToRad), c = std::cos(heading * App::DegToRad);
        return {{point.x + right * c + ahead * s, point.y - right * s + ahead * c}, heading + turn};
    }
};

// With 12 shots every 25 m this is 100 + 5.5 * 25 = 237.5, between the sixth shot at 225 and the
// seventh at 250.
double ToBend(const Ruler &ruler) { return Ruler::RunIn + (ruler.parms.shots / 2 - 0.5) * ruler.interval; }

Place OnPlannedLine(const Ruler &ruler, double distance) {
    const Place start{{ruler.parms.grid.easting, ruler.parms.grid.northing}, ruler.parms.azimuth};
    const double toBend = ToBend(ruler);
    return distance < toBend ? start.Moved(0, distance)
                             : start.Moved(0, toBend, ruler.bend).Moved(0, distance - toBend);
}

} // namespace

Line Ruler::Make() const {
    Line line = MakeLine(parms);
    const auto inGrid = [this](double metres) { return std::round(metres / parms.grid.unit * 10) / 10; };
    for (Shot &shot : line.shots) {
        const int index = (shot.sp - parms.firstSP) / parms.spStep;
        const Place vessel = OnPlannedLine(*this, RunIn + index * interval).Moved(Offline, 0);
        const int time = 3600 + static_cast<int>(index * seconds);
        shot.time = App::DateTime::Encode(2024, 5, 1, time / 3600, time / 60 % 60, time % 60);
        shot.microseconds = 0;
        shot.heading = vessel.heading;
        shot.feather = feather;
        for (Position &position : shot.positions) {
            const NodeId &id = position.node;
            const Node node = NominalNode(parms, id);
            Place place = vessel.Moved(node.across, node.ahead);
            if (id.kind == 'R' || id.kind == 'T') {
                // The streamer turns about its first receiver. Nodes behind it have a negative
                // distance, so turning by minus the feather swings them to starboard.
                const double head = NominalNode(parms, {'R', 1, 0, id.streamer, 0, 1}).ahead;
                place = vessel.Moved(node.across, head, -feather).Moved(0, node.ahead - head);
            }
            position = {id, inGrid(place.point.x), inGrid(place.point.y), id.kind == 'R' ? 8 : WaterDepth};
        }
    }
    return line;
}

std::vector<App::Coord2D> Ruler::Waypoints() const {
    std::vector<App::Coord2D> points;
    const double toBend = ToBend(*this);
    // The line ends as far behind the bend as it began before it, at 475 m for the default shots.
    for (const double distance : bend == 0 ? std::vector{0.0, 2 * toBend} : std::vector{0.0, toBend, 2 * toBend}) {
        const App::Coord2D point = OnPlannedLine(*this, distance).point;
        points.push_back({point.x / parms.grid.unit, point.y / parms.grid.unit});
    }
    return points;
}

} // namespace Survey
