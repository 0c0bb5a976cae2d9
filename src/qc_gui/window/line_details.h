#pragma once

class QWidget;

namespace App {
struct TarvomiProject;
}

namespace Gui {

/// Brings the lines of the QC database in step with the project's rules for line names, while the user waits, and
/// shows them in the owner's QC windows.
void RefreshQCLineDetails(QWidget *owner, const App::TarvomiProject &project);

} // namespace Gui
