/*
 * Gathers warnings line by line in a label that stays hidden until Add gets the first text that
 * isn't empty.
 */
#include "gui/controls/warning_label.h"

#include "gui/base/text.h"

namespace Gui {

WarningLabel::WarningLabel() {
    setObjectName("Warnings");
    setWordWrap(true);
    setMargin(6);
    // Without this a label leaves its background undrawn, and the Window colour would not show.
    setAutoFillBackground(true);
    QPalette colours = palette();
    colours.setColor(QPalette::Window, QColor(255, 243, 196));
    colours.setColor(QPalette::WindowText, Qt::black);
    setPalette(colours);
    hide();
}

void WarningLabel::Add(const std::string &warning) {
    if (!warning.empty()) {
        setText(text().isEmpty() ? q(warning) : text() + '\n' + q(warning));
        show();
    }
}

} // namespace Gui
