#include "epsg_gui/lists/release_window.h"

#include <QApplication>
#include <QTimer>
#include <QWidget>

namespace Gui {

void ReleaseWindow(QWidget *window) {
    window->hide();
    if (QApplication::activeModalWidget()) {
        QTimer::singleShot(100, window, [window] { ReleaseWindow(window); });
    } else {
        window->deleteLater();
    }
}

} // namespace Gui
