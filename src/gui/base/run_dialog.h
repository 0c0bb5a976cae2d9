#pragma once

#include <QDialog>
#include <QPointer>

namespace Gui {

/// Runs a dialog that was just made with `new`, hands it to `take` after OK, and deletes it. For owners that may end
/// while the dialog is open, and take it along: then the answer is false.
template <class Dialog, class Take> bool RunDialog(Dialog *made, Take take) {
    const QPointer<Dialog> dialog = made;
    const bool accepted = dialog->exec() == QDialog::Accepted && dialog;
    if (accepted) {
        take(*dialog);
    }
    delete dialog;
    return accepted;
}

} // namespace Gui
