#pragma once

#include "gui/frames/background_queue.h"

#include <atomic>
#include <map>
#include <string>

#include <QObject>

namespace Gui {

/// Does a window's reads, or its writes, in order on one worker, and hands each value to the UI thread:
///     reads_.AddNewest("summary", [folder, line] { return ReadSummary(folder, line); },
///                      [this](Summary &summary) { Show(summary); });
/// The work captures copies only: the destructor doesn't wait for it, and drops what hasn't begun. So a window closes
/// only when its queue of writes is no longer busy. A `done` may show dialogs.
class WorkQueue : private QObject {
  public:
    using Failed = std::function<void(const std::string &text)>;

    /// `failed` gets the text of an exception. Then `done` is still called, with a default value.
    explicit WorkQueue(Failed failed);

    template <class Work, class Done> void Add(Work work, Done done) {
        AddNewest({}, std::move(work), std::move(done));
    }
    /// Earlier requests of that kind are not begun any more, and their answers are dropped.
    template <class Work, class Done> void AddNewest(const std::string &kind, Work work, Done done) {
        const auto value = std::make_shared<std::invoke_result_t<Work &>>();
        AddJob(
            kind, [value, work = std::move(work)]() mutable { *value = work(); },
            [value, done = std::move(done)]() mutable { done(*value); });
    }
    void Drop(const std::string &kind);

    /// Until the last `done` is called.
    bool IsBusy() const { return !answers_.empty(); }

  private:
    using Dropped = std::shared_ptr<std::atomic<bool>>;
    struct Job {
        int number;
        Dropped dropped;
        std::function<void()> work;
    };
    struct Outcome {
        int number;
        std::string error;
    };
    struct Answer {
        std::string kind;
        Dropped dropped;
        std::function<void()> done;
    };
    using Queue = BackgroundQueue<Job, Outcome>;

    static void Run(const Job &job, Queue::Worker &worker);
    void AddJob(const std::string &kind, std::function<void()> work, std::function<void()> done);
    void Deliver(const Outcome &outcome);

    const Failed failed_;
    int lastNumber_ = 0;
    std::map<int, Answer> answers_; ///< by the number of the job
    Queue queue_;
};

} // namespace Gui
