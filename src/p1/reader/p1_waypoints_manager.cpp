/*
 * Turns one line into a list of waypoints, from the source that the parameters name.
 * `GetLineWaypoints` hands over to the other methods and, when a source gives nothing and a
 * fallback is allowed, starts over with the first and last records. Getting these moves the
 * reader, so a caller can't count on its place afterwards.
 */
#include "p1/reader/p1_waypoints_manager.h"

#include <algorithm>

namespace Domain {

namespace {

constexpr int MostShotsWithoutPosition = 50;

/// The vessel, else the first record of any node that is no receiver.
const P1Record *FindLeadingRecord(const P1Shot &shot) {
    if (const P1Record *vessel = shot.FindVesselRecord()) {
        return vessel;
    }
    const auto &records = shot.GetRecords();
    const auto found = std::ranges::find_if(
        records, [](const P1Record &record) { return record.nodeType != NodeType::Unknown && !record.IsReceiver(); });
    return found == records.end() ? nullptr : &*found;
}

} // namespace

P1WaypointsManager::P1WaypointsManager(IPreplotLines *preplot, const App::SeqParms &lineNumberParms)
    : preplot_(preplot), lineNumberParms_(lineNumberParms) {}

P1Waypoints P1WaypointsManager::GetLineWaypoints(WaypointParms &parms, IP1Reader &reader, bool takeLast,
                                                 bool fallbackAllowed) {
    P1Waypoints result{parms.source, {}, {}};
    switch (parms.source) {
    case WaypointSource::FirstAndLastRecords:
        result.waypoints = GetRecordWaypoints(reader, takeLast);
        return result;
    case WaypointSource::Preplot:
        result.waypoints = GetPreplotWaypoints(reader);
        if (result.waypoints.empty()) {
            AddWarning("Could not find waypoints from preplot, first and last records will be used for this file.");
        }
        break;
    case WaypointSource::UserDefined:
        result.waypoints = parms.waypoints;
        if (result.waypoints.empty()) {
            AddWarning("No user defined waypoints given, first and last records will be used.");
        }
        break;
    default:
        return result;
    }
    // The new call has the records as its source, which returns at once, so this happens once at
    // most. `parms.source` is changed for the caller too.
    if (result.waypoints.empty() && fallbackAllowed) {
        parms.source = WaypointSource::FirstAndLastRecords;
        return GetLineWaypoints(parms, reader, takeLast, false);
    }
    return result;
}

P1AllWaypoints P1WaypointsManager::GetAllWaypoints(IP1Reader &reader, bool takeLast) {
    return {{WaypointSource::FirstAndLastRecords, GetRecordWaypoints(reader, takeLast), {}},
            {WaypointSource::Preplot, GetPreplotWaypoints(reader), {}}};
}

std::vector<P1Waypoint> P1WaypointsManager::GetRecordWaypoints(IP1Reader &reader, bool takeLast) {
    P1ShotPtr shot = reader.GetFirstShot();
    const P1Record *first = shot ? FindLeadingRecord(*shot) : nullptr;
    // Goes on while the leading record has no grid position, for 50 shots at most including the
    // first. A shot without any leading record ends the search.
    for (int count = 1; first && !first->HasGrid(); ++count) {
        shot = count < MostShotsWithoutPosition ? reader.GetNextShot() : nullptr;
        first = shot ? FindLeadingRecord(*shot) : nullptr;
    }
    if (!first) {
        return {};
    }
    std::vector<P1Waypoint> waypoints = {{first->easting, first->northing}};
    if (takeLast) {
        P1Record last;
        // The end must be of the same node as the start. Without one the result is empty, not a
        // single point, so that `GetLineWaypoints` doesn't take half a line for a whole one.
        if (!reader.FindLastRecord(*first, last)) {
            return {};
        }
        waypoints.emplace_back(last.easting, last.northing);
    }
    return waypoints;
}

std::vector<P1Waypoint> P1WaypointsManager::GetPreplotWaypoints(IP1Reader &reader) {
    std::vector<App::Coord2D> points;
    const std::string lineNumber = lineNumberParms_.Extract(reader.GetGeneralInfo(true).lineName);
    if (!preplot_ || !preplot_->FindLine(lineNumber, points)) {
        return reader.GetJoinedWaypoints();
    }
    std::vector<P1Waypoint> waypoints;
    for (const App::Coord2D &point : points) {
        // The size is taken before the point is added, so the numbers run from 1.
        waypoints.emplace_back(point.x, point.y, static_cast<int>(waypoints.size()) + 1);
    }
    return waypoints;
}

} // namespace Domain
