/*
 * Calls a function at a steady interval from a Qt timer, which every call of Arm stops first and
 * restarts where wanted.
 */
#include "gui/frames/auto_process_timer.h"

#include "foundation/process/threadable_process.h"

#include <algorithm>
#include <limits>

namespace Gui {

AutoProcessTimer::AutoProcessTimer(App::Logger &logger, std::function<void()> tick) {
    QObject::connect(&timer_, &QTimer::timeout, [&logger, tick = std::move(tick)] {
        try {
            tick();
        } catch (...) {
            logger.Error("Auto processing: " + App::CurrentExceptionText());
        }
    });
}

void AutoProcessTimer::Arm(bool on, int seconds) {
    timer_.stop();
    if (on && seconds > 0) {
        // Capped before the multiplication, since the interval is an int of milliseconds: at most
        // 2147483 seconds, giving 2147483000.
        timer_.start(std::min(seconds, std::numeric_limits<int>::max() / 1000) * 1000);
    }
}

} // namespace Gui
