/*
 * Runs a process on a worker thread and reports back to the UI thread through posted calls. The
 * client and the state are kept apart from the worker and are used on the UI thread only; the
 * worker reaches them through a weak pointer. On its way through the process the worker merges
 * snapshots that haven't been sent yet, and it posts the finished state last. Starting and
 * cancelling first flush what is waiting, then change the state directly.
 */
#include "foundation/process/threaded_process_thread.h"

#include "foundation/ui_queue.h"

#include <atomic>
#include <system_error>
#include <thread>
#include <utility>
#include <vector>

namespace App {

namespace {

// One that must arrive is never overwritten by a later one.
struct Snapshot {
    ProcessProgress progress;
    bool mustArrive = false;
};

} // namespace

/// What the UI thread knows of the run. Calls that the worker posts hold it weakly: they do nothing once the thread
/// object is gone.
struct ThreadedProcessThread::UiSide {
    ThreadedProcessClient *client = nullptr;
    ThreadState state = ThreadState::Made;

    // The state is set first, so a client that asks for it within the call sees the new one.
    // Nothing is touched after the call, since the client may delete the thread object in it.
    void ChangeState(ThreadState newState) {
        state = newState;
        if (client != nullptr) {
            client->OnThreadStateChanged(newState);
        }
    }

    void ShowProgress(const std::vector<Snapshot> &snapshots) {
        for (const Snapshot &snapshot : snapshots) {
            // Asked each time: the client may go in the middle.
            if (client != nullptr) {
                client->OnThreadProgress(snapshot.progress);
            }
        }
    }
};

/// The thread with its process. It never waits for the UI thread, so the UI thread may wait for it.
class ThreadedProcessThread::Worker : public ThreadableProcessView {
  public:
    // The queue's callback captures the member `ui_`, because the parameter has been moved from by
    // then.
    Worker(std::unique_ptr<ThreadableProcess> process, ThreadedProcessOptions options, std::weak_ptr<UiSide> ui)
        : process_(std::move(process)), options_(options), ui_(std::move(ui)),
          snapshots_([ui = ui_](std::vector<Snapshot> &snapshots) {
              if (const auto target = ui.lock()) {
                  target->ShowProgress(snapshots);
              }
          }) {
        process_->SetView(this);
    }

    // Waits for the call that the process is in, and for its `End`. A `std::thread` that is still
    // joinable mustn't be destroyed; one that was never started needs no join.
    ~Worker() override {
        Stop();
        if (thread_.joinable()) {
            thread_.join();
        }
    }

    void Start() {
        try {
            thread_ = std::thread([this] { Run(); });
        } catch (const std::system_error &) {
            // Without a thread the run still ends in the usual way, so the client isn't left
            // waiting for the finished state.
            Finish(CurrentExceptionText());
        }
    }

    void Stop() { stop_ = true; }

    ThreadableProcess &Process() { return *process_; }

    /// Sends on what was logged and shown, so that it arrives before what is posted next.
    void Flush() {
        snapshots_.Flush();
        if (Logger *logger = process_->GetLogger()) {
            logger->Flush();
        }
    }

    void ProgressChanged() override { SendProgress(true); }

  private:
    void Run() {
        std::string error;
        try {
            RunProcess();
        } catch (...) {
            error = CurrentExceptionText();
        }
        Finish(error);
    }

    void RunProcess() {
        const Logger::Hold log(process_->GetLogger());
        process_->Begin();
        SendProgress(true);
        // Looked at only between steps. A stop during `Begin` skips all steps, but `End` still
        // runs; an exception from `Begin` or `Step` skips `End`.
        while (!stop_ && !process_->IsFinished()) {
            process_->Step();
            SendProgress(false);
        }
        process_->End();
        SendProgress(true);
    }

    void SendProgress(bool mustArrive) {
        if (options_.sendProgress) {
            snapshots_.Change([&](std::vector<Snapshot> &waiting) {
                // Snapshots that haven't been sent are merged: a new one is added only when none
                // is waiting or the last must arrive. Otherwise the last is overwritten with newer
                // values.
                if (waiting.empty() || waiting.back().mustArrive) {
                    waiting.emplace_back();
                }
                Snapshot &next = waiting.back();
                // Keeps a status that would get lost in the merge. If one step sets a text and the
                // next sets none, the process's own text has been cleared in between; the merged
                // snapshot then has the first step's text with the second's percentage.
                std::string unsentStatus = std::move(next.progress.status);
                next.progress = process_->GetProgress();
                if (options_.clearStatusTexts && next.progress.status.empty()) {
                    next.progress.status = std::move(unsentStatus);
                }
                next.mustArrive = mustArrive;
            });
            if (mustArrive) {
                snapshots_.Flush();
            }
        }
        if (options_.clearStatusTexts) {
            process_->ClearStatusTexts();
        }
    }

    /// The last act: as soon as the call is posted, the UI thread may delete all this.
    void Finish(std::string error) {
        // Clearing the text is what prevents the message box later. The error goes to the log
        // only, not among those that the process collected.
        if (options_.logException && !error.empty()) {
            process_->LogError(error);
            error.clear();
        }
        Flush();
        // Captures copies and not this object, which may be gone when the call runs. The locked
        // pointer keeps the UI side alive while the client deletes the thread object.
        Ui().Post([ui = ui_, error] {
            const auto target = ui.lock();
            if (!target) {
                return;
            }
            if (!error.empty()) {
                ErrorMessageBox(error);
            }
            target->ChangeState(ThreadState::Finished);
        });
    }

    std::unique_ptr<ThreadableProcess> process_;
    const ThreadedProcessOptions options_;
    const std::weak_ptr<UiSide> ui_;
    UiQueue<Snapshot> snapshots_;
    // Set on the UI thread and read by the worker, hence atomic.
    std::atomic<bool> stop_ = false;
    std::thread thread_;
};

ThreadedProcessThread::ThreadedProcessThread(std::unique_ptr<ThreadableProcess> process, ThreadedProcessOptions options)
    : ui_(std::make_shared<UiSide>()), worker_(std::make_unique<Worker>(std::move(process), options, ui_)) {}

// Detaches the client, then the members go in reverse order: the worker is stopped and joined
// while `ui_` still exists.
ThreadedProcessThread::~ThreadedProcessThread() {
    // A posted call that deletes this object keeps the UI side until it returns.
    ui_->client = nullptr;
}

void ThreadedProcessThread::SetClient(ThreadedProcessClient *client) { ui_->client = client; }

void ThreadedProcessThread::Start() {
    if (ui_->state != ThreadState::Made) {
        return;
    }
    worker_->Flush();
    // However soon the worker ends, it can only post its finished state, so the client hears of
    // Running first.
    worker_->Start();
    ui_->ChangeState(ThreadState::Running);
}

void ThreadedProcessThread::Cancel() {
    // The process is asked only while it is running, so a second cancel does nothing.
    if (ui_->state != ThreadState::Running || !worker_->Process().CanCancel()) {
        return;
    }
    worker_->Stop();
    worker_->Flush();
    ui_->ChangeState(ThreadState::Cancelled);
}

ThreadState ThreadedProcessThread::State() const { return ui_->state; }

// A cancelled run is still active: the worker may be in a step or in `End`.
bool ThreadedProcessThread::IsActive() const {
    return ui_->state != ThreadState::Made && ui_->state != ThreadState::Finished;
}

ThreadableProcess *ThreadedProcessThread::Process() const { return &worker_->Process(); }

// The state is checked first, so the errors aren't read while the worker may be adding to them.
bool ThreadedProcessThread::HasErrors() const { return !IsActive() && Process()->HasErrors(); }

std::string ThreadedProcessThread::GetErrorText() const {
    return IsActive() ? std::string() : Process()->GetErrorText();
}

} // namespace App
