#pragma once

#include "tests/support/slow_folder.h"

#include <algorithm>
#include <ctime>
#include <utility>

#include <QTimer>

// The longest time during which the windows answer nothing: the work of the UI thread and its waiting for a slow folder
// between two turns of its event loop, whatever else the computer does. Begins when it is made.
class LongestStop {
  public:
    LongestStop() : last_(Now()) {
        QObject::connect(&pulse_, &QTimer::timeout, [this] { Look(); });
        pulse_.start(1);
    }

    // Since the last call.
    int TakeMilliseconds() {
        Look();
        return static_cast<int>(std::exchange(longest_, 0));
    }

  private:
    static double Now() {
        timespec time{};
        ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return time.tv_sec * 1e3 + time.tv_nsec / 1e6 +
               SlowFolder::AccessesOfThread() * SlowFolder::MillisecondsPerAccess;
    }
    void Look() {
        const double now = Now();
        longest_ = std::max(longest_, now - last_);
        last_ = now;
    }

    QTimer pulse_;
    double last_;
    double longest_ = 0;
};
