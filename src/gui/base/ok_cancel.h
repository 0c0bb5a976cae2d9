#pragma once

class QDialog;
class QWidget;

namespace Gui {

/// The buttons that accept and reject the dialog, for the end of its layout.
QWidget *MakeOkCancel(QDialog *dialog);

} // namespace Gui
