#pragma once

class QToolButton;

namespace Gui {

/// A button of the row at the top of a tool's window.
QToolButton *MakeToolButton(const char *name, const char *caption, const char *icon);

} // namespace Gui
