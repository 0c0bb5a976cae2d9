/*
 * Makes the two kinds of buttons for a tool's window: flat ones with an icon beside the text, and
 * checkable ones with a style of their own. Neither gets a parent here; the layout that takes it
 * sees to that.
 */
#include "gui/frames/tool_button.h"

#include "gui/base/icons.h"
#include "gui/base/named.h"

#include <QToolButton>

namespace Gui {

QToolButton *MakeToolButton(const char *name, const char *caption, const char *icon) {
    auto *button = Named<QToolButton>(name);
    button->setText(caption);
    button->setIcon(Icon(icon));
    button->setIconSize({20, 20});
    button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    button->setAutoRaise(true);
    // By default a tool button takes the focus by Tab only; this adds the click, which then also
    // ends the editing in a field.
    button->setFocusPolicy(Qt::StrongFocus);
    return button;
}

QToolButton *MakeSwitchButton(const char *name, const char *caption) {
    auto *button = Named<QToolButton>(name);
    button->setText(caption);
    button->setToolTip(caption);
    button->setCheckable(true);
    button->setFocusPolicy(Qt::StrongFocus);
    // A style sheet replaces the native drawing, so focus and the checked state need rules of
    // their own to be seen.
    button->setStyleSheet("QToolButton { border: 1px solid palette(mid); border-radius: 3px; padding: 4px 2px; }"
                          "QToolButton:focus { border-color: palette(text); }"
                          "QToolButton:checked { background: palette(highlight); color: palette(highlighted-text); }");
    return button;
}

} // namespace Gui
