#pragma once

#include "foundation/files/output_check.h"
#include "qc/incoming/new_files.h"

#include <string>
#include <vector>

namespace Gui {

/// Tells the user what keeps a run from starting, or asks once about all files that it replaces, by their whole paths.
/// False when it must not start.
bool ConfirmOutputs(const App::OutputCheck &check);

/// Tells the user which lines automatic processing would take from a run, and asks where to write. False when the run
/// must not start; otherwise `folder` is empty, or another one for all its P1 files.
bool ConfirmSupersessions(const std::vector<Domain::Supersession> &files, std::string &folder);

} // namespace Gui
