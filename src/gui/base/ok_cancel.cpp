/*
 * Makes a dialog's OK and Cancel row; `accept` and `reject` are virtual, so the dialog's own
 * overrides run.
 */
#include "gui/base/ok_cancel.h"

#include <QDialog>
#include <QDialogButtonBox>

namespace Gui {

QWidget *MakeOkCancel(QDialog *dialog) {
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, dialog);
    QObject::connect(buttons, &QDialogButtonBox::accepted, dialog, &QDialog::accept);
    QObject::connect(buttons, &QDialogButtonBox::rejected, dialog, &QDialog::reject);
    return buttons;
}

} // namespace Gui
