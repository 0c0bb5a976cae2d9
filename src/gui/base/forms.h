#pragma once

class QWidget;

/// Placing and closing windows in relation to others. Null windows are ignored.
namespace Gui {

/// Counted from the top left corner of the screen's free area.
void PlaceFormInWorkArea(QWidget *form, int x, int y);
/// 20 to the right and 60 below when both offsets are 0, as tool windows open beside the main form.
void PlaceFormRelativeTo(QWidget *form, const QWidget *reference, int dx = 0, int dy = 0);
/// Moved back to the left where the desktop ends.
void PlaceFormRightOf(QWidget *form, const QWidget *reference, int dx, int dy);
void CentreFormOver(QWidget *form, const QWidget *reference, int dx, int dy);

/// Closes the windows whose parent this one is, and before each the windows that it owns itself. False as soon as one
/// refuses: then the owner shouldn't close either. For the owner's `closeEvent`.
bool CloseOwnedForms(QWidget *owner);

} // namespace Gui
