#pragma once

#include "project/reader_parms.h"
#include "qc/replay/replay_geodesy.h"

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

class ReplayStepper;

struct ReplayStartParms {
    P1ReaderParms reader;
    std::array<std::string, 2> files; ///< plain or "archive.zip > member"; one is enough
    WaypointParms waypoints = {WaypointSource::FirstAndLastRecords, {}};
    int sp = 0; ///< 0 for the first shot
};

/// All that a replay begins with. Line name, waypoints and CRS are those of file 1, or of file 2 when it is alone.
struct ReplayStart {
    /// Null when the replay can't begin: with an error text, or else because there is no shot near the SP asked for.
    std::shared_ptr<ReplayStepper> stepper;
    std::string errorText;
    double sp = 0; ///< of the start, or of the file's first shot when there is none near the one asked for
    std::string lineName;
    bool isSPMissingInFile2 = false;
    /// Where the source asked for has none, the header serves, and after it the first and last records.
    WaypointParms waypoints;
    ReplayGeodesy geodesy;
};

/// Opens the files: not for the UI thread. A file 1 that doesn't exist is passed over.
ReplayStart OpenReplayFiles(const ReplayStartParms &parms);

/// Lines of "easting, northing", up to the first that has no comma. What can't be read is left out.
std::vector<P1Waypoint> ParseWaypointLines(std::string_view text);
std::string FormatWaypointLines(const std::vector<P1Waypoint> &waypoints);

} // namespace Domain
