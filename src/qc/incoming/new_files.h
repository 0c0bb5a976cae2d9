#pragma once

#include "foundation/app_types.h"
#include "foundation/files/output_check.h"
#include "project/tarvomi_project.h"
#include "qc/incoming/watched_folder.h"

namespace Domain {

/// Looks for the P1/90 or P1/11 file that QC should take next: one that has settled, passes its checksum and hasn't
/// been checked yet. It supersedes an older file of its line; one that is older itself is only listed, as superseded.
/// Without a new file, a checked one whose content has changed loses its results, and is new to a later scan.
WatchReport ScanForNewFiles(WatchedFolder &folder, const App::SeqParms &seqParms, WatchedFolder::Clock::time_point now);

/// A file that supersedes another of its line once a scan finds it.
struct Supersession {
    std::string newFile; ///< whole path
    P1FileDetails oldFile;
};
/// What scans will make of the P1 files that a tool is going to write. Nothing in a project without automatic
/// processing, or whose user has declined it.
std::vector<Supersession> ForeseeSupersessions(const App::TarvomiProject &project, const std::string &projectFile,
                                               const App::OutputCheck &outputs);
/// What scans will make of the files that are in the project folder now, as far as results are lost by it. Reads the
/// beginning of each new one. Raises when these or the listed ones can't be looked through.
std::vector<Supersession> ForeseeSupersessions(const App::TarvomiProject &project);

} // namespace Domain
