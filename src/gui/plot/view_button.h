#pragma once

class QIcon;
class QString;
class QToolButton;

namespace Gui {

enum class Press { Returns, StaysDown };

/// A small button of the row above a map or picture. It takes no focus.
QToolButton *MakeViewButton(const char *name, const QIcon &icon, const QString &hint, Press press);
/// Unlike with radio buttons, both may be up.
void ReleaseEachOther(QToolButton *a, QToolButton *b);

} // namespace Gui
