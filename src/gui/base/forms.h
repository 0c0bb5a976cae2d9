#pragma once

class QRect;
class QWidget;

/// Placing and closing windows in relation to others. A window that is placed lies wholly inside the work area of one
/// screen, with its frame, and gets smaller if it has to. Null windows are ignored.
namespace Gui {

/// Counted from the top left corner of the screen's free area.
void PlaceFormInWorkArea(QWidget *form, int x, int y);
/// 20 to the right and 60 below when both offsets are 0, as tool windows open beside the main form.
void PlaceFormRelativeTo(QWidget *form, const QWidget *reference, int dx = 0, int dy = 0);
void PlaceFormRightOf(QWidget *form, const QWidget *reference, int dx, int dy);
void CentreFormOver(QWidget *form, const QWidget *reference, int dx, int dy);
/// On the screen of its owner.
void CentreFormOnScreen(QWidget *form);
/// For a window that has grown.
void KeepFormInWorkArea(QWidget *form);
/// The nearest place that fits. Like a window's `pos` and `size`, a place is the corner of the frame and the size
/// within.
QRect FitIntoWorkArea(const QWidget *form, const QRect &place);

/// Closes the windows whose parent this one is, and before each the windows that it owns itself. False as soon as one
/// refuses: then the owner shouldn't close either. For the owner's `closeEvent`.
bool CloseOwnedForms(QWidget *owner);
/// For a window that closes by itself, as after a run that the user gave up: at once, or when no dialog is open any
/// more. The dialog may be the window's, and its code still needs both.
void CloseWhenFree(QWidget *window);

} // namespace Gui
