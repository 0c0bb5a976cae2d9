/*
 * Turns the waypoints of a line into a chain of legs and follows positions along it, separately
 * for each key. Loading builds the legs, uses them to find out in which direction the line was
 * recorded, and builds them again in reverse if necessary. After that, `UpdatePosition` moves a
 * key on from leg to leg but never back, so its positions have to arrive in the order of
 * recording.
 */
#include "qc/run/qc_waypoints_tracker.h"

#include "foundation/text/string_utils.h"
#include "p1/reader/p1_waypoints_manager.h"
#include "qc/preplot/qc_preplot_manager.h"
#include "qc/run/line_offsets.h"
#include "qc/run/qc_process_data.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Domain {

namespace {

App::Coord2D PositionOf(const P1Waypoint &waypoint) { return {waypoint.easting, waypoint.northing}; }

} // namespace

bool QCWaypointsTracker::LoadWaypoints(const QCProcessData &processData, IP1Reader &reader, WaypointParms parms,
                                       std::string &warning) {
    *this = {};
    QCPreplotManager preplot(processData.parms.databaseFolder);
    P1WaypointsManager manager(&preplot, processData.parms.lineNumberParms);
    std::vector<P1Waypoint> waypoints = manager.GetLineWaypoints(parms, reader, true, true).waypoints;
    std::vector<std::string> warnings = manager.GetWarnings();
    if (!preplot.LastError().empty()) {
        warnings.insert(warnings.begin(), preplot.LastError());
    }
    // Set before the first return, so the caller gets the warnings even when there are no legs.
    warning = Utils::JoinStrings(warnings, "\n");
    AddLegs(processData, waypoints);
    if (legs_.empty()) {
        return false;
    }
    const std::vector<P1Waypoint> ends = manager.GetRecordWaypoints(reader, true);
    // Measuring along the line needs legs, so they are built in the given order first. If the last
    // recorded waypoint lies before the first one, they are cleared, since `AddLegs` only appends.
    if (!ends.empty() && DistanceAlong(PositionOf(ends.back())) < DistanceAlong(PositionOf(ends.front()))) {
        legs_.clear();
        std::ranges::reverse(waypoints);
        AddLegs(processData, waypoints);
    }
    return true;
}

void QCWaypointsTracker::AddLegs(const QCProcessData &processData, const std::vector<P1Waypoint> &waypoints) {
    for (std::size_t i = 1; i < waypoints.size(); ++i) {
        const App::Coord2D start = PositionOf(waypoints[i - 1]);
        const App::Coord2D end = PositionOf(waypoints[i]);
        // A leg without length would have no direction to split offsets by.
        if (start != end) { // joined segments give their common point twice
            legs_.push_back(
                {start, end, GridAzimuth(start, end), processData.GetDistanceAndAzimuth(start, end).azimuth});
        }
    }
}

void QCWaypointsTracker::UpdatePosition(int key, App::Coord2D position) {
    std::size_t index = LegIndex(key);
    // One position can pass several short legs at once. A position level with a leg's end still
    // belongs to that leg, and the last leg is never left, however far the position runs beyond
    // it.
    while (index + 1 < legs_.size() && SplitOffset(legs_[index].end, position, legs_[index].gridAzimuth).inLine > 0) {
        ++index;
    }
    legIndexes_[key] = index;
}

std::size_t QCWaypointsTracker::LegIndex(int key) const {
    const auto found = legIndexes_.find(key);
    return found != legIndexes_.end() ? found->second : 0;
}

double QCWaypointsTracker::DistanceAlong(App::Coord2D position) const {
    constexpr double Endless = std::numeric_limits<double>::infinity();
    double nearest = Endless;
    double result = 0;
    double legsBefore = 0;
    for (const Leg &leg : legs_) {
        const double length = std::hypot(leg.end.x - leg.start.x, leg.end.y - leg.start.y);
        const LineOffset offset = SplitOffset(leg.start, position, leg.gridAzimuth);
        // Distance to the leg itself, not to its endless extension: 120 along a leg of 100 and 15
        // to the side is 20 past the end, so 25 away.
        const double distance = std::hypot(offset.xline, offset.inLine - std::clamp(offset.inLine, 0.0, length));
        if (distance < nearest) {
            nearest = distance;
            // The offset isn't clamped here, so positions before the first leg come out negative
            // and those beyond the last exceed the total length, which keeps them in order for the
            // comparison of directions.
            result = legsBefore + offset.inLine;
        }
        legsBefore += length;
    }
    return result;
}

} // namespace Domain
