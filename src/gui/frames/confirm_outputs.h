#pragma once

#include "foundation/files/output_check.h"
#include "qc/incoming/new_files.h"

#include <string>
#include <vector>

namespace Gui {

/// Tells the user what keeps a run from starting, or asks one question about all that it takes the place of: files, by
/// their whole paths, and lines whose results automatic processing would delete. False when it must not start.
/// Otherwise `folder` is empty, or another one that he wants all P1 files in: check those, and ask again.
bool ConfirmOutputs(const App::OutputCheck &check, const std::vector<Domain::Supersession> &supersessions,
                    std::string &folder);
/// For a run without P1 files.
bool ConfirmOutputs(const App::OutputCheck &check);
/// The same about lines whose results automatic processing would delete once it is switched on.
bool ConfirmAutomaticQC(const std::vector<Domain::Supersession> &supersessions);

} // namespace Gui
