#pragma once

#include <string>
#include <vector>

class QWidget;

namespace App {
class ApplicationData;
class WindowProject;
} // namespace App

namespace Gui {

/// The window that imports and lists the preplot, modal. It warns when none of the lines, given by name, finds its own
/// in a new preplot. When it returns, the line details need an update; false when the owner has gone meanwhile.
bool ShowQCPreplot(QWidget *owner, App::ApplicationData *appData, const App::WindowProject &project,
                   std::vector<std::string> lineNames);

} // namespace Gui
