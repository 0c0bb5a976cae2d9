#pragma once

#include "gui/frames/wait_for_worker.h"
#include "p1/reader/p1_file_outline.h"

#include <optional>
#include <string>

namespace Gui {

/// A window's look at a survey file, usually the first of its list. No value when the user cancels: see `WaitForValue`.
inline std::optional<Domain::P1FileOutline> WaitForOutline(QWidget *window, const Domain::P1ReaderParms &parms,
                                                           const std::string &fileName) {
    return WaitForValue(window, "Reading the nodes of\n" + fileName,
                        [parms, fileName] { return Domain::ReadP1FileOutline(parms, fileName); });
}

} // namespace Gui
