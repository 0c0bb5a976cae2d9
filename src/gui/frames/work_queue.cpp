/*
 * Runs jobs on a background queue and brings their answers back through the event loop. AddJob
 * files the answer under the job's number, Run does the work and sends the number with any error
 * text, and Deliver finds the answer again and calls it. Both sides share the dropped flag, so it
 * is atomic.
 */
#include "gui/frames/work_queue.h"

#include "foundation/process/threadable_process.h"
#include "foundation/ui_services.h"

namespace Gui {

WorkQueue::WorkQueue(Failed failed)
    : failed_(std::move(failed)), queue_(Run, [this](std::vector<Outcome> &outcomes) {
          for (const Outcome &outcome : outcomes) {
              // Each in an event of its own, so that a dialog holds up no other.
              QMetaObject::invokeMethod(
                  this, [this, outcome] { Deliver(outcome); }, Qt::QueuedConnection);
          }
      }) {}

void WorkQueue::Run(const Job &job, Queue::Worker &worker) {
    Outcome outcome{job.number, {}};
    try {
        if (!*job.dropped) {
            job.work();
        }
    } catch (...) {
        outcome.error = App::CurrentExceptionText();
    }
    // Sent for a dropped job as well, since Deliver is what removes its answer.
    worker.Send(std::move(outcome));
}

void WorkQueue::AddJob(const std::string &kind, std::function<void()> work, std::function<void()> done) {
    if (!kind.empty()) {
        Drop(kind);
    }
    const auto dropped = std::make_shared<std::atomic<bool>>(false);
    answers_[++lastNumber_] = {kind, dropped, std::move(done)};
    queue_.Add({{lastNumber_, dropped, std::move(work)}});
}

void WorkQueue::Drop(const std::string &kind) {
    for (auto &[number, answer] : answers_) {
        if (answer.kind == kind) {
            *answer.dropped = true;
        }
    }
}

void WorkQueue::Deliver(const Outcome &outcome) {
    // Taken out before done is called, so that IsBusy no longer counts this job while done runs.
    const Answer answer = std::move(answers_.extract(outcome.number).mapped());
    if (*answer.dropped) {
        return;
    }
    if (!outcome.error.empty()) {
        failed_(outcome.error);
    }
    answer.done();
}

} // namespace Gui
