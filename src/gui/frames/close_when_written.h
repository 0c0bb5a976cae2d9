#pragma once

#include <functional>

class QWidget;

namespace App {
class ApplicationData;
}

namespace Gui {

/// The last step of `closeEvent` in a window that leaves its writes to a worker. True when they are through. Otherwise
/// the window is disabled and closed again when they are; the main form waits for that as for a run.
bool CloseWhenWritten(QWidget *window, App::ApplicationData *appData, std::function<bool()> isWriting);

} // namespace Gui
