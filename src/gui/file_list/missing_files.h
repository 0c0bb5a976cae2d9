#pragma once

#include "gui/frames/background_queue.h"

#include <chrono>
#include <functional>
#include <string>
#include <unordered_map>
#include <utility>

namespace Gui {

/// Tells lists which of their files have gone, without waiting for the drive: the answer is that of the last check, and
/// to ask again after a while starts the next one.
class MissingFiles {
  public:
    /// `changed` is called when an answer becomes another.
    explicit MissingFiles(std::function<void()> changed);

    bool IsMissing(const std::string &path);

  private:
    using Clock = std::chrono::steady_clock;
    struct Check {
        std::string path;
        bool isMissing = false;
    };
    struct Answer {
        bool isMissing = false;
        bool isAwaited = false;
        Clock::time_point time;
    };

    void Take(const std::vector<Check> &checks);

    std::unordered_map<std::string, Answer> answers_;
    std::function<void()> changed_;
    BackgroundQueue<std::string, Check> checks_;
};

} // namespace Gui
