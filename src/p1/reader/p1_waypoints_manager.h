#pragma once

#include "foundation/app_types.h"
#include "foundation/log/module_error_handler.h"
#include "p1/reader/p1_reader.h"
#include "project/waypoint_parms.h"

#include <string>
#include <vector>

namespace Domain {

/// The planned lines of a survey, as far as waypoints need them.
class IPreplotLines {
  public:
    virtual ~IPreplotLines() = default;
    /// False when there is no such line.
    virtual bool FindLine(const std::string &lineNumber, std::vector<App::Coord2D> &points) = 0;
};

/// The waypoints of one line from one source.
struct P1Waypoints {
    WaypointSource source = WaypointSource::FirstAndLastRecords; ///< the one really used
    std::vector<P1Waypoint> waypoints;
    std::string message;
};

struct P1AllWaypoints {
    P1Waypoints fromRecords;
    P1Waypoints fromPreplot;
};

/// Chooses the waypoints of a file's line: from its first and last records, from the preplot or the file's own
/// waypoints, or from the user's list. When the source gives none, the records serve, with a warning.
class P1WaypointsManager : public App::ModuleErrorHandler {
  public:
    /// `preplot` may be null and must outlive the manager.
    P1WaypointsManager(IPreplotLines *preplot, const App::SeqParms &lineNumberParms);

    /// After a fallback `parms.source` says so.
    P1Waypoints GetLineWaypoints(WaypointParms &parms, IP1Reader &reader, bool takeLast, bool fallbackAllowed);
    P1AllWaypoints GetAllWaypoints(IP1Reader &reader, bool takeLast);
    std::vector<P1Waypoint> GetRecordWaypoints(IP1Reader &reader, bool takeLast);
    std::vector<P1Waypoint> GetPreplotWaypoints(IP1Reader &reader);

  private:
    IPreplotLines *preplot_;
    App::SeqParms lineNumberParms_;
};

} // namespace Domain
