/*
 * Builds two small square tool buttons through one helper, which names them and gives the hint to
 * screen readers as well.
 */
#include "epsg_gui/lists/detail_buttons.h"

#include "gui/base/icons.h"
#include "gui/base/named.h"

#include <QToolButton>

namespace Gui {

namespace {

QToolButton *MakeButton(const char *name, const char *hint) {
    auto *button = Named<QToolButton>(name);
    button->setToolTip(hint);
    button->setAccessibleName(hint);
    // The side follows the font: a font 16 pixels high gives a button of 25 by 25.
    const int side = button->fontMetrics().height() + 9;
    button->setFixedSize(side, side);
    return button;
}

} // namespace

QToolButton *MakeDetailsButton(const char *name) {
    QToolButton *button = MakeButton(name, "Details");
    button->setText("...");
    return button;
}

QToolButton *MakeSearchButton(const char *name) {
    QToolButton *button = MakeButton(name, "Search");
    button->setIcon(Icon("search"));
    return button;
}

} // namespace Gui
