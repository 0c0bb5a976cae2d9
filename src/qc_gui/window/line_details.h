#pragma once

#include <string>

class QWidget;

namespace App {
struct TarvomiProject;
}

namespace Gui {

/// Brings the lines of the QC database in step with the project's rules for line names, while the user waits, and
/// shows them in the owner's QC windows.
void RefreshQCLineDetails(QWidget *owner, const App::TarvomiProject &project);

/// One of the owner's QC windows shows the lines of this database folder, and writes to it.
bool IsQCOpen(QWidget *owner, const std::string &databaseFolder);

} // namespace Gui
