#pragma once

#include <string>

class QWidget;

namespace App {
class ApplicationData;
}

namespace Gui {

/// Opens one more map of the project's preplot and processed lines. It reads them by itself, and deletes itself when it
/// is closed.
QWidget *ShowQCMap(QWidget *owner, App::ApplicationData *appData, const std::string &databaseFolder);

} // namespace Gui
