#pragma once

#include "foundation/process/threaded_process_thread.h"

#include <functional>
#include <memory>
#include <string>

class QWidget;

namespace App {
class ApplicationData;
}

namespace Gui {

/// The life of a window's runs: the thread, the entry among the program's active processes, stopping, and closing
/// afterwards. A member of the window, behind all that a run uses.
class WindowRun : private App::ThreadedProcessClient {
  public:
    struct Events {
        std::function<void(const App::ProcessProgress &)> progress;
        std::function<void()> stopping; ///< there is nothing more to stop
        /// After each run, which no longer counts as running. The process is null when none was started, and goes when
        /// this returns.
        std::function<void(App::ThreadableProcess *)> finished;
    };

    WindowRun(QWidget *window, App::ApplicationData *appData, Events events);
    ~WindowRun() override;

    /// For a run that has to read or ask before it has a process: it counts as running from now on. `Start` or
    /// `Abandon` has to follow.
    void Prepare(App::Logger &logger);
    void Abandon();
    /// Abandons a run that was cancelled while it was prepared. An unattended one logs an exception and shows no box.
    void Start(std::unique_ptr<App::ThreadableProcess> process, App::Logger &logger, bool unattended = false);
    /// Without a question. The run still has to end.
    void Cancel();

    bool IsRunning() const { return logger_ != nullptr; }
    bool IsCancelled() const { return cancelled_; }

    /// For `closeEvent`. During a run it asks; Yes stops the run, and the window is closed again at its end. An empty
    /// question refuses.
    bool MayClose(const std::string &question);
    /// The same without a question.
    bool MayClose();

  private:
    void OnThreadStateChanged(App::ThreadState state) override;
    void OnThreadProgress(const App::ProcessProgress &progress) override { events_.progress(progress); }
    void Finish();

    QWidget *const window_;
    App::ApplicationData *const appData_;
    const Events events_;
    App::Logger *logger_ = nullptr; ///< while running
    int processNumber_ = 0;         ///< in the application data
    bool cancelled_ = false;
    bool closeAfterRun_ = false;
    std::unique_ptr<App::ThreadedProcessThread> thread_;
};

/// The first lines of a log: the title, then date and time.
void WriteLogHeading(App::Logger &logger, const std::string &title);

} // namespace Gui
