#pragma once

class QToolButton;

namespace Gui {

/// A button of the row at the top of a tool's window.
QToolButton *MakeToolButton(const char *name, const char *caption, const char *icon);
/// One that stays down, and shows plainly whether it is.
QToolButton *MakeSwitchButton(const char *name, const char *caption);

} // namespace Gui
