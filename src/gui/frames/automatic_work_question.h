#pragma once

#include "project/automatic_work.h"

#include <functional>
#include <vector>

class QWidget;

namespace App {
class Logger;
class WindowProject;
} // namespace App

namespace Gui {

/// For a window that opens: asks about that work of its project, where it is switched on without the user's word, and
/// calls `start` after Yes. The question waits beside the window, since the program may have started with nobody there;
/// the log says what isn't done, and why. Project and logger belong to the window.
void AskAboutAutomaticWork(QWidget *window, const App::WindowProject &project, App::Logger &logger,
                           std::vector<App::AutomaticWork> work, std::function<void()> start);

} // namespace Gui
