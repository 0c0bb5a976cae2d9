#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>

class QWidget;

namespace Gui {

/// `WaitForValue` for work without a value. False in place of none.
bool WaitForWorker(QWidget *window, const std::string &text, std::function<void()> work);

/// Lets a worker do what a window needs before it can go on, such as opening a survey file, and hands back its value:
///     const auto count = WaitForValue(this, "Counting shots", [path] { return CountShots(path); });
///     if (!count) return;
/// Meanwhile the windows are painted and runs go on; when it takes more than a moment, a dialog shows the text and
/// Cancel. What the work raises is raised here.
///
/// There is no value when the user cancels or the window is closed: then there is nothing left to do. A closed window
/// stays in memory until the caller has returned. The work is left to end by itself, so it captures copies only, and
/// never `this`.
template <class Work>
std::optional<std::invoke_result_t<Work &>> WaitForValue(QWidget *window, const std::string &text, Work work) {
    const auto value = std::make_shared<std::optional<std::invoke_result_t<Work &>>>();
    if (!WaitForWorker(window, text, [value, work = std::move(work)]() mutable { value->emplace(work()); })) {
        return std::nullopt;
    }
    return std::move(*value);
}

} // namespace Gui
