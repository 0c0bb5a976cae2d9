#pragma once

#include "foundation/files/output_check.h"

namespace Gui {

/// Tells the user what keeps a run from starting, or asks once about all files that it replaces, by their whole paths.
/// False when it must not start.
bool ConfirmOutputs(const App::OutputCheck &check);

} // namespace Gui
