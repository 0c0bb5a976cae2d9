/*
 * Retires windows whose code may still be on the call stack, polling every 100 ms until no modal
 * dialog is active.
 */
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

void HandOverWindows(QWidget *window) {
    for (QWidget *owned : window->findChildren<QWidget *>(Qt::FindDirectChildrenOnly)) {
        if (owned->isWindow() && owned->isVisible() && !owned->isModal()) {
            // setParent hides the window and can lose its position, so both are restored
            // afterwards.
            const QPoint place = owned->pos();
            owned->setParent(window->parentWidget(), Qt::Window);
            owned->move(place);
            owned->show();
        }
    }
}

} // namespace Gui
