#pragma once

class QWidget;

namespace Gui {

/// Hides a window or frame at once, and deletes it when no dialog is open: its code may be waiting for an answer.
void ReleaseWindow(QWidget *window);

/// The windows that this one has opened go over to its own owner, with what was typed into them.
void HandOverWindows(QWidget *window);

} // namespace Gui
