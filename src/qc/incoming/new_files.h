#pragma once

#include "foundation/app_types.h"
#include "qc/incoming/watched_folder.h"

namespace Domain {

/// Looks for the P1/90 or P1/11 file that QC should take next: one that has settled, passes its checksum and has no row
/// in "qc.db" but one of `UncheckedRows`. It supersedes an older file of its line. A known file whose time has changed
/// loses its row and results instead, and is new to a later scan.
WatchReport ScanForNewFiles(WatchedFolder &folder, const App::SeqParms &seqParms, WatchedFolder::Clock::time_point now);

} // namespace Domain
