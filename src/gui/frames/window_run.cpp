/*
 * Carries a window's run from its preparation to its end, and keeps it entered among the
 * application's processes meanwhile. Prepare marks the run as begun, Start gives the process to a
 * thread, and the thread reports back through OnThreadStateChanged, where Finished leads to
 * Finish. The logger pointer alone tells whether a run is on, so Prepare sets it and Finish clears
 * it.
 */
#include "gui/frames/window_run.h"

#include "gui/base/application_data.h"
#include "gui/base/forms.h"
#include "gui/base/message_boxes.h"
#include "gui/base/text.h"

#include <utility>

#include <QDateTime>
#include <QLocale>
#include <QWidget>

namespace Gui {

WindowRun::WindowRun(QWidget *window, App::ApplicationData *appData, Events events)
    : window_(window), appData_(appData), events_(std::move(events)) {}

WindowRun::~WindowRun() {
    // The process entry holds a callback to this object, so it must not outlive it.
    if (IsRunning()) {
        thread_.reset();
        appData_->EndProcess(processNumber_);
    }
}

void WindowRun::Prepare(App::Logger &logger) {
    // Start comes here too. After an earlier Prepare the process number stays, and so does a
    // cancellation that came in between, which Start then checks.
    if (IsRunning()) {
        return;
    }
    logger_ = &logger;
    cancelled_ = false;
    processNumber_ = appData_->BeginProcess([this] { Cancel(); });
}

void WindowRun::Abandon() {
    // With a thread, the run ends through its Finished state instead.
    if (IsRunning() && !thread_) {
        Finish();
    }
}

void WindowRun::Start(std::unique_ptr<App::ThreadableProcess> process, App::Logger &logger, bool unattended) {
    Prepare(logger);
    if (cancelled_) {
        return Abandon();
    }
    process->SetLogger(&logger);
    thread_ = std::make_unique<App::ThreadedProcessThread>(std::move(process),
                                                           App::ThreadedProcessOptions{.logException = unattended});
    thread_->SetClient(this);
    thread_->Start();
}

void WindowRun::Cancel() {
    // The run may have ended while the user was asked, and the main form cancels more than once.
    if (!IsRunning() || cancelled_) {
        return;
    }
    logger_->Info("Processing aborted by user");
    if (thread_) {
        thread_->Cancel();
    } else {
        // No thread will report this state. The run still counts as running until Start or Abandon
        // ends it.
        OnThreadStateChanged(App::ThreadState::Cancelled);
    }
}

bool WindowRun::MayClose(const std::string &question) {
    if (IsRunning() &&
        (question.empty() || ShowWarningBox(question, App::MessageButtons::YesNo) != App::MessageResult::Yes)) {
        return false;
    }
    return MayClose();
}

bool WindowRun::MayClose() {
    Cancel();
    closeAfterRun_ = IsRunning(); // it may have ended while the user was asked
    return !closeAfterRun_;
}

void WindowRun::OnThreadStateChanged(App::ThreadState state) {
    if (state == App::ThreadState::Cancelled) {
        cancelled_ = true;
        events_.stopping();
    } else if (state == App::ThreadState::Finished) {
        Finish();
    }
}

void WindowRun::Finish() {
    // Moved out and copied first, because the finished event may already start the next run, which
    // sets these members anew. The old process lives until this method returns.
    const auto thread = std::move(thread_);
    const int processNumber = processNumber_;
    logger_ = nullptr;
    try {
        events_.finished(thread ? thread->Process() : nullptr);
    } catch (const std::exception &error) {
        ShowErrorBox(error.what());
    }
    // Last, since the main form may be waiting to close this window.
    appData_->EndProcess(processNumber);
    if (std::exchange(closeAfterRun_, false)) {
        CloseWhenFree(window_);
    }
}

void WriteLogHeading(App::Logger &logger, const std::string &title) {
    logger.Info(title);
    logger.Info(s(QLocale::c().toString(QDateTime::currentDateTime(), "dddd dd MMMM yyyy - hh:mmap")));
}

} // namespace Gui
