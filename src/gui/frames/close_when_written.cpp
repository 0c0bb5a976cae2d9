/*
 * Puts off the closing of a window until its writing has ended, by polling every 20 ms and then
 * asking for the close again.
 */
#include "gui/frames/close_when_written.h"

#include "gui/base/application_data.h"
#include "gui/base/forms.h"

#include <QTimer>
#include <QWidget>

namespace Gui {

bool CloseWhenWritten(QWidget *window, App::ApplicationData *appData, std::function<bool()> isWriting) {
    if (!isWriting()) {
        return true;
    }
    // A disabled window counts as waiting already, so another attempt to close it starts no second
    // timer.
    if (window->isEnabled()) {
        window->setEnabled(false);
        const int process = appData->BeginProcess([] {});
        auto *timer = new QTimer(window);
        QObject::connect(timer, &QTimer::timeout, window, [window, timer, isWriting = std::move(isWriting)] {
            if (!isWriting()) {
                timer->stop();
                timer->deleteLater();
                CloseWhenFree(window);
            }
        });
        // Tied to the end of the timer, which is a child of the window, so the process also ends
        // if the window is destroyed first.
        QObject::connect(timer, &QObject::destroyed, [appData, process] { appData->EndProcess(process); });
        timer->start(20);
    }
    return false;
}

} // namespace Gui
