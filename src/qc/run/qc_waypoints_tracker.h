#pragma once

#include "foundation/app_types.h"
#include "project/waypoint_parms.h"

#include <cstddef>
#include <map>
#include <string>
#include <vector>

namespace Domain {

class IP1Reader;
class QCProcessData;
struct P1Waypoint;

/// The legs between a line's waypoints, and on which of them a moving position is. Nodes that are kilometres apart are
/// on different legs at one shot, so each is followed under a key of the caller's choice. Beyond the ends of the line
/// its first and last leg go on. The legs lead the way that the line was shot, also against the order of its waypoints:
/// what lies to their right is to starboard.
class QCWaypointsTracker {
  public:
    struct Leg {
        App::Coord2D start;
        App::Coord2D end;
        double gridAzimuth = 0; ///< radians
        double azimuth = 0;     ///< radians; at its start, as `QCProcessData::GetDistanceAndAzimuth` gave it on loading
    };

    /// False unless the line has two different waypoints. Moves the reader. `warning` tells when the first and last
    /// records had to serve in place of what was asked for.
    bool LoadWaypoints(const QCProcessData &processData, IP1Reader &reader, WaypointParms parms, std::string &warning);

    /// These are for a line that has legs. A key never goes back to a leg that it has left.
    void UpdatePosition(int key, App::Coord2D position);
    const Leg &GetCurrentLeg(int key) const { return legs_[LegIndex(key)]; }
    const Leg &GetFirstLeg() const { return legs_.front(); }
    /// Of the current leg, on the grid.
    double GetSegmentAzimuth(int key = 0) const { return GetCurrentLeg(key).gridAzimuth; }

  private:
    void AddLegs(const QCProcessData &processData, const std::vector<P1Waypoint> &waypoints);
    std::size_t LegIndex(int key) const;
    /// How far along the line its nearest point lies.
    double DistanceAlong(App::Coord2D position) const;

    std::vector<Leg> legs_;
    std::map<int, std::size_t> legIndexes_;
};

} // namespace Domain
