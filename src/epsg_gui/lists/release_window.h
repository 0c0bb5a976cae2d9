#pragma once

class QWidget;

namespace Gui {

/// Hides a window or frame at once, and deletes it when no dialog is open: its code may be waiting for an answer.
void ReleaseWindow(QWidget *window);

} // namespace Gui
