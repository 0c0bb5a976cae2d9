#include "gui/base/application.h"

#include "gui/base/message_boxes.h"

#include <clocale>
#include <exception>

#include <QPalette>

namespace Gui {

Application::Application(int &argc, char **argv) : QApplication(argc, argv) {
    std::setlocale(LC_NUMERIC, "C"); // QApplication takes over the user's
    SetLook();
}

bool Application::notify(QObject *receiver, QEvent *event) {
    try {
        return QApplication::notify(receiver, event);
    } catch (const std::exception &error) {
        ShowErrorBox(error.what());
    }
    return true;
}

void SetLook() {
    QApplication::setStyle("Fusion");
    // The style shows the selection of a list alike with and without the focus: nobody could tell where the keyboard
    // goes.
    QPalette palette;
    const QColor selected = palette.color(QPalette::Active, QPalette::Highlight);
    const QColor base = palette.color(QPalette::Active, QPalette::Base);
    palette.setColor(QPalette::Inactive, QPalette::Highlight,
                     QColor((selected.red() + 3 * base.red()) / 4, (selected.green() + 3 * base.green()) / 4,
                            (selected.blue() + 3 * base.blue()) / 4));
    palette.setColor(QPalette::Inactive, QPalette::HighlightedText, palette.color(QPalette::Active, QPalette::Text));
    QApplication::setPalette(palette);
}

} // namespace Gui
