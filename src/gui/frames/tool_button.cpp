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
    button->setFocusPolicy(Qt::StrongFocus);
    return button;
}

} // namespace Gui
