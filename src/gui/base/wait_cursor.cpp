/*
 * Pushes cursors on Qt's application-wide stack and pops them on destruction, so these objects
 * must end in reverse order.
 */
#include "gui/base/wait_cursor.h"

#include <QCursor>
#include <QGuiApplication>

TWaitCursor::TWaitCursor() { QGuiApplication::setOverrideCursor(Qt::WaitCursor); }

TWaitCursor::~TWaitCursor() { QGuiApplication::restoreOverrideCursor(); }

namespace Gui {

// The flag keeps the destructor from popping somebody else's cursor.
DialogCursor::DialogCursor() : overridden_(QGuiApplication::overrideCursor() != nullptr) {
    if (overridden_) {
        QGuiApplication::setOverrideCursor(Qt::ArrowCursor);
    }
}

DialogCursor::~DialogCursor() {
    if (overridden_) {
        QGuiApplication::restoreOverrideCursor();
    }
}

} // namespace Gui
