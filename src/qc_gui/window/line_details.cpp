/*
 * Updates the stored details of the QC lines in a process behind a dialog, then has the owner's
 * open QC windows refresh their rows. It also tells whether one of those windows shows a given
 * database folder.
 */
#include "qc_gui/window/line_details.h"

#include "foundation/files/paths.h"
#include "gui/base/message_boxes.h"
#include "gui/frames/process_dialog.h"
#include "qc/store/qc_results.h"
#include "qc_gui/window/qc_form.h"

#include <algorithm>
#include <vector>

namespace Gui {

namespace {

// Does all its work in one step that can't be cancelled, on its own copy of the project.
class LineDetailsProcess final : public App::ThreadableProcess {
  public:
    explicit LineDetailsProcess(const App::TarvomiProject &project) : project_(project) {}

    void Begin() override { SetStatusText("Reading the lines' files ..."); }
    void Step() override {
        if (Domain::QCResults results(project_.GetDatabaseFolder()); !results.UpdateLineDetails(project_)) {
            AddError(results.LastError());
        }
        SetFinished();
    }
    void End() override {}
    bool CanCancel() override { return false; }

  private:
    const App::TarvomiProject project_;
};

// The cast rests on the object name alone, which the TQCForm constructor sets, so no other widget
// below the owner may bear it.
std::vector<TQCForm *> QCWindows(QWidget *owner) {
    std::vector<TQCForm *> windows;
    for (QWidget *window : owner->findChildren<QWidget *>("QCForm")) {
        windows.push_back(static_cast<TQCForm *>(window));
    }
    return windows;
}

} // namespace

void RefreshQCLineDetails(QWidget *owner, const App::TarvomiProject &project) {
    if (!Utils::FileExists(Domain::QCResults(project.GetDatabaseFolder()).QCDBPath())) {
        return;
    }
    ProcessDialog dialog(owner, "Updating QC Line Details", std::make_unique<LineDetailsProcess>(project));
    dialog.HidePercentage();
    if (!dialog.Run()) {
        ShowErrorBox(dialog.GetErrorText());
    }
    // The rows are refreshed after a failure too.
    for (TQCForm *window : QCWindows(owner)) {
        window->RefreshRows();
    }
}

bool IsQCOpen(QWidget *owner, const std::string &databaseFolder) {
    return std::ranges::any_of(QCWindows(owner),
                               [&](const TQCForm *window) { return window->DatabaseFolder() == databaseFolder; });
}

} // namespace Gui
