/*
 * Prepares a replay: opens one or two files, collects line name, geodesy and waypoints, finds the
 * shot to begin with and gives readers and shot to a stepper. The order matters, since the search
 * for waypoints can move the same leading reader that must afterwards stand at the start shot.
 * Errors come back as text in the result. Two further functions turn waypoint lists into text and
 * back.
 */
#include "qc/replay/replay_start.h"

#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "p1/reader/p1_waypoints_manager.h"
#include "qc/replay/replay_stepper.h"

#include <algorithm>

namespace Domain {

namespace {

constexpr int FarthestStartShot = 10; ///< SPs behind the one asked for

using Readers = std::array<std::unique_ptr<IP1Reader>, 2>;

/// Returns the error text.
std::string OpenFiles(const ReplayStartParms &parms, Readers &readers) {
    const auto &[file1, file2] = parms.files;
    // A missing file 1 is passed over, but a missing file 2 still goes to `OpenP1Reader`, and if
    // that gives no reader the start ends with an error text. The same name given twice counts as
    // one file.
    const bool isWanted[] = {!file1.empty() && Utils::FileExists(App::GetZipArchivePath(file1)),
                             !file2.empty() && file2 != file1 && !Utils::FolderExists(App::GetZipArchivePath(file2))};
    for (std::size_t i = 0; i < readers.size(); ++i) {
        if (!isWanted[i]) {
            continue;
        }
        std::string reason;
        readers[i] = OpenP1Reader(parms.reader, parms.files[i], &reason);
        if (!readers[i]) {
            return "Cannot open file:\n\n" + parms.files[i] + "\n\n" + reason;
        }
        readers[i]->SetReadErrorEllipses(true); // the user may ask for them during a pause
    }
    return readers[0] || readers[1] ? "" : "Please select one or two files.";
}

std::vector<P1Waypoint> RecordWaypoints(IP1Reader &reader) {
    std::vector<P1Waypoint> ends = P1WaypointsManager(nullptr, {}).GetRecordWaypoints(reader, true);
    if (!ends.empty()) {
        return ends;
    }
    for (const P1ShotPtr &shot : {reader.GetFirstShot(), reader.GetLastShot(false)}) { // receivers alone
        const P1Record *record = shot ? shot->GetReferenceRecord() : nullptr;
        if (record && record->HasGrid()) {
            ends.emplace_back(record->easting, record->northing);
        }
    }
    return ends;
}

/// A header may give them in degrees only.
std::vector<P1Waypoint> PlannedWaypoints(IP1Reader &reader) {
    std::vector<P1Waypoint> planned = reader.GetJoinedWaypoints();
    // An easting or northing still at its default marks a waypoint without grid coordinates. If
    // all are like that the list becomes empty, and the caller goes on to its next source.
    std::erase_if(planned, [blank = P1Waypoint()](const P1Waypoint &waypoint) {
        return waypoint.easting == blank.easting || waypoint.northing == blank.northing;
    });
    return planned;
}

// The source in the result is the one really used. An empty user list is treated like a wish for
// the planned line: the header of file 1 is tried, then that of file 2, then the leader's records.
WaypointParms ChooseWaypoints(const WaypointParms &wanted, const Readers &readers, IP1Reader &leader) {
    if (wanted.source == WaypointSource::UserDefined && !wanted.waypoints.empty()) {
        return wanted;
    }
    if (wanted.source != WaypointSource::FirstAndLastRecords) {
        for (const auto &reader : readers) {
            if (auto planned = reader ? PlannedWaypoints(*reader) : std::vector<P1Waypoint>(); !planned.empty()) {
                return {WaypointSource::Preplot, std::move(planned)};
            }
        }
    }
    return {WaypointSource::FirstAndLastRecords, RecordWaypoints(leader)};
}

} // namespace

ReplayStart OpenReplayFiles(const ReplayStartParms &parms) {
    ReplayStart start;
    Readers readers;
    start.errorText = OpenFiles(parms, readers);
    if (!start.errorText.empty()) {
        return start;
    }
    // Without an error text at least one reader is open, so this never dereferences null.
    IP1Reader &leader = readers[0] ? *readers[0] : *readers[1];
    start.lineName = leader.GetGeneralInfo(false).lineName;
    start.geodesy = ReplayGeodesy(leader, parms.reader.DatabasesFolder);
    start.waypoints = ChooseWaypoints(parms.waypoints, readers, leader);

    P1ShotPtr shot = leader.GetFirstShot(); // also counts the skipped lines anew
    if (!shot) {
        start.errorText = leader.Failed() ? "Cannot read file:\n\n" + leader.ErrorText()
                                          : "Unable to find first shot in file " + parms.files[readers[0] ? 0 : 1];
        return start;
    }
    // Remains the answer if the search below finds nothing. The error text is then empty unless
    // reading failed, which tells the two cases apart.
    start.sp = shot->GetSP();
    if (parms.sp != 0) {
        shot = leader.FindShotForward(parms.sp, FarthestStartShot);
        if (!shot) {
            start.errorText = leader.Failed() ? "Cannot read file:\n\n" + leader.ErrorText() : "";
            return start;
        }
        start.sp = shot->GetSP();
    }
    // Has to come before the readers are moved away. The search may leave the second reader
    // anywhere, but the stepper's constructor asks it for its first shot again.
    start.isSPMissingInFile2 = readers[0] && readers[1] && !readers[1]->GetShotAtSP(shot->GetSPNumber());
    start.stepper = std::make_shared<ReplayStepper>(std::move(readers[0]), std::move(readers[1]), std::move(shot));
    return start;
}

std::vector<P1Waypoint> ParseWaypointLines(std::string_view text) {
    std::vector<P1Waypoint> waypoints;
    while (true) {
        const std::string_view line = text.substr(0, text.find('\n'));
        const std::size_t comma = line.find(',');
        if (comma == std::string_view::npos) {
            return waypoints;
        }
        double easting = 0;
        double northing = 0;
        if (Utils::TryTextToFloat(line.substr(0, comma), easting) &&
            Utils::TryTextToFloat(line.substr(comma + 1), northing)) {
            waypoints.emplace_back(easting, northing);
        }
        // The last line has no newline to remove, hence the limit. For "1,2", a newline and "3,4"
        // this takes 4 characters, then 3; the empty rest has no comma and so ends the loop.
        text.remove_prefix(std::min(line.size() + 1, text.size()));
    }
}

std::string FormatWaypointLines(const std::vector<P1Waypoint> &waypoints) {
    std::string text;
    for (const P1Waypoint &waypoint : waypoints) {
        text += (text.empty() ? "" : "\n") + Utils::FormatGeneral(waypoint.easting) + ", " +
                Utils::FormatGeneral(waypoint.northing);
    }
    return text;
}

} // namespace Domain
