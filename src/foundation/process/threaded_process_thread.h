#pragma once

#include "foundation/process/threadable_process.h"
#include "foundation/ui_services.h"

#include <memory>
#include <string>

namespace App {

/// The numbers that clients and logs know; 2 and 3 were never used.
enum class ThreadState { Made = 0, Running = 1, Cancelled = 4, Finished = 5 };

/// The window of a run. Both operations are called on the UI thread, and never make the worker wait.
class ThreadedProcessClient {
  public:
    virtual ~ThreadedProcessClient() = default;
    virtual void OnThreadStateChanged(ThreadState state) = 0;
    virtual void OnThreadProgress(const ProcessProgress &progress) = 0;
};

struct ThreadedProcessOptions {
    bool sendProgress = true;
    bool clearStatusTexts = false; ///< empty the status text once it has been sent
    bool logException = false;     ///< in place of its message box, for runs that nobody watches
};

/// Runs one process once, on a worker thread. Make it, start it, cancel it and delete it on the UI thread. The client
/// sees Running, then perhaps Cancelled, then always Finished, which is the worker's last act: from that call on this
/// object may be deleted, also within the call. An exception shows one message box first. Snapshots arrive at most
/// every 40 ms; the first, the last and those of `ThreadableProcess::NotifyView` always do.
class ThreadedProcessThread {
  public:
    explicit ThreadedProcessThread(std::unique_ptr<ThreadableProcess> process, ThreadedProcessOptions options = {});
    /// Cancels a run that is still active and waits for the call it is in; windows don't let it come to that.
    ~ThreadedProcessThread();
    ThreadedProcessThread(const ThreadedProcessThread &) = delete;
    ThreadedProcessThread &operator=(const ThreadedProcessThread &) = delete;

    /// Not owned. Null detaches the client: nothing reaches it afterwards.
    void SetClient(ThreadedProcessClient *client);
    /// Tells the client before it returns.
    void Start();
    /// Asks the run to stop after its current call and tells the client; does nothing when the process can't be
    /// cancelled.
    void Cancel();
    ThreadState State() const;
    /// From `Start` until the finished state.
    bool IsActive() const;

    /// The process, for reading results while the run isn't active.
    ThreadableProcess *Process() const;
    /// What the process collected; false and empty while the run is active.
    bool HasErrors() const;
    std::string GetErrorText() const;

  private:
    struct UiSide;
    class Worker;

    std::shared_ptr<UiSide> ui_;
    std::unique_ptr<Worker> worker_;
};

} // namespace App
