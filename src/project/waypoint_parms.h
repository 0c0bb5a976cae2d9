#pragma once

#include <string>
#include <vector>

namespace Domain {

/// One waypoint of a line. -1 means "not set".
struct P1Waypoint {
    int number = 0;
    double easting = -1;
    double northing = -1;
    double latitude = -1;  ///< radians, once a projection is known
    double longitude = -1; ///< radians
    double azimuth = -1;   ///< to the next waypoint; the last one takes that of the one before it
    bool flag = false;
    std::string name;

    P1Waypoint() = default;
    P1Waypoint(double eastingAt, double northingAt, int waypointNumber = 0)
        : number(waypointNumber), easting(eastingAt), northing(northingAt) {}
    bool operator==(const P1Waypoint &) const = default;
};

enum class WaypointSource { FirstAndLastRecords = 0, Preplot = 1, UserDefined = 2 };

/// Where a check takes the line's direction from.
struct WaypointParms {
    WaypointSource source = WaypointSource::Preplot;
    std::vector<P1Waypoint> waypoints; ///< the user's own list
    bool operator==(const WaypointParms &) const = default;
};

} // namespace Domain
