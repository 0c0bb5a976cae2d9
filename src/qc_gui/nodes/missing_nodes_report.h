#pragma once

#include "p1/p1_node.h"

#include <string>
#include <vector>

class QWidget;

namespace App {
class Logger;
}

namespace Gui {

/// Tells the user which configured nodes a file lacks: in the log, or without one in a window to the right of its
/// owner, and in front of it. Nothing is shown when none is missing. The heading may be empty.
void ReportMissingConfigNodes(QWidget *owner, const std::string &heading,
                              const std::vector<Domain::P1Node> &missingNodes, App::Logger *logger = nullptr);

} // namespace Gui
