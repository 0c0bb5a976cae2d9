#pragma once

class QWidget;

/// Where a window opens in relation to others. Null windows are ignored.
namespace Gui {

/// Counted from the top left corner of the screen's free area.
void PlaceFormInWorkArea(QWidget *form, int x, int y);
/// 20 to the right and 60 below when both offsets are 0.
void PlaceFormRelativeTo(QWidget *form, const QWidget *reference, int dx, int dy);
/// Beside the reference, moved back where the desktop ends.
void PlaceFormRightOf(QWidget *form, const QWidget *reference, int dx, int dy);
void CentreFormOver(QWidget *form, const QWidget *reference, int dx, int dy);

} // namespace Gui
