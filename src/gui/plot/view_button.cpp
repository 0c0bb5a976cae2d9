/*
 * Builds the flat tool buttons of a view and can link two of them so that pressing one lifts the
 * other.
 */
#include "gui/plot/view_button.h"

#include "gui/base/named.h"

#include <QToolButton>

namespace Gui {

QToolButton *MakeViewButton(const char *name, const QIcon &icon, const QString &hint, Press press) {
    constexpr int ButtonSide = 30;
    auto *button = Named<QToolButton>(name);
    button->setIcon(icon);
    button->setIconSize({20, 20});
    button->setMinimumWidth(ButtonSide);
    button->setFixedHeight(ButtonSide);
    button->setToolTip(hint);
    button->setAccessibleName(hint);
    button->setAutoRaise(true);
    button->setCheckable(press == Press::StaysDown);
    button->setFocusPolicy(Qt::NoFocus);
    return button;
}

void ReleaseEachOther(QToolButton *a, QToolButton *b) {
    // Connects both directions. Lifting a button emits `toggled(false)`, which the handler
    // ignores, so the two don't set each other off without end.
    for (const auto &[pressed, other] : {std::pair(a, b), std::pair(b, a)}) {
        QObject::connect(pressed, &QToolButton::toggled, other, [released = other](bool down) {
            if (down) {
                released->setChecked(false);
            }
        });
    }
}

} // namespace Gui
