#pragma once

#include "foundation/files/output_check.h"

#include <string>

namespace Gui {

/// Tells the user what keeps a run from starting, or asks once about all files that it replaces. False when it must not
/// start. The question is for runs that write one file.
bool ConfirmOutputs(const App::OutputCheck &check, const std::string &question = {});

} // namespace Gui
