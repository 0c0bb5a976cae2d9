#pragma once

#include <functional>

#include <QTimer>

namespace App {
class Logger;
}

namespace Gui {

/// Makes a window look for new files now and then. What a tick raises is logged, and the timer goes on.
class AutoProcessTimer {
  public:
    AutoProcessTimer(App::Logger &logger, std::function<void()> tick);

    /// Counts anew. It stands still when it isn't on, and with less than one second.
    void Arm(bool on, int seconds);

  private:
    QTimer timer_;
};

} // namespace Gui
