/*
 * Plays a replay on the UI thread with two timers, while a detached thread makes each move.
 * `Serve`, called by both timers, takes the finished move, shows its frame and, when playing,
 * starts reading the next at once. One result is awaited at a time, and it counts from
 * `position_`, which therefore changes only when a frame is taken. A move without a frame ends the
 * run through `Stop`.
 */
#include "qc_gui/replay/replay_player.h"

#include <algorithm>
#include <thread>
#include <utility>

namespace Gui {

using Domain::ReplayMove;
using Domain::ReplayStep;

namespace {

constexpr int ShortestInterval = 17;        // milliseconds
constexpr std::size_t MostWaitingSteps = 5; // a key that is held down must not run far ahead of the picture

} // namespace

ReplayPlayer::ReplayPlayer(Events events) : events_(std::move(events)) {
    timer_.setTimerType(Qt::PreciseTimer);
    timer_.setInterval(ShortestInterval);
    pollTimer_.setSingleShot(true);
    pollTimer_.setInterval(2);
    QObject::connect(&timer_, &QTimer::timeout, [this] {
        isDue_ = true;
        Serve();
    });
    QObject::connect(&pollTimer_, &QTimer::timeout, [this] { Serve(); });
}

ReplayPlayer::~ReplayPlayer() {
    if (stepper_) {
        stepper_->Cancel();
    }
}

void ReplayPlayer::Start(std::shared_ptr<Domain::ReplayStepper> stepper, bool paused) {
    Stop();
    stepper_ = std::move(stepper);
    position_ = stepper_->GetStartPosition();
    // Waiting steps are served also during a pause, so this default move brings the first frame.
    steps_ = {ReplayMove()};
    SetPaused(paused);
}

void ReplayPlayer::Stop() {
    // Emptied first, so that a `Stop` from within `ended` finds nothing to do.
    if (const auto stepper = std::exchange(stepper_, nullptr)) {
        stepper->Cancel();
        reading_ = {};
        steps_.clear();
        SetPaused(false);
        events_.ended(std::exchange(last_, {}));
    }
}

void ReplayPlayer::Step(bool backwards) {
    if (IsRunning() && steps_.size() < MostWaitingSteps) {
        steps_.push_back({backwards ? -spInterval_ : spInterval_, true});
        SetPaused(true);
    }
}

void ReplayPlayer::SetPaused(bool paused) {
    paused_ = paused;
    Pace();
}

void ReplayPlayer::SetHeld(bool held) {
    if (std::exchange(held_, held) != held) {
        Pace();
    }
}

void ReplayPlayer::SetInterval(int milliseconds) { timer_.setInterval(std::max(milliseconds, ShortestInterval)); }

void ReplayPlayer::SetSPInterval(int shots) { spInterval_ = std::max(shots, 1); }

void ReplayPlayer::Pace() {
    isDue_ = false;
    if (IsRunning() && !paused_ && !held_) {
        timer_.start();
    } else {
        timer_.stop();
    }
    // Started even when paused, for the steps that wait; `Serve` returns at once if there is
    // nothing to do.
    pollTimer_.start();
}

void ReplayPlayer::Serve() {
    if (!IsRunning() || !(isDue_ || IsStepping())) {
        return;
    }
    const ReplayMove wanted = IsStepping() ? steps_.front() : ReplayMove{spInterval_};
    if (!reading_.valid()) {
        Read(wanted);
    }
    if (reading_.wait_for(std::chrono::seconds(0)) != std::future_status::ready) {
        return pollTimer_.start();
    }
    ReplayStep step = reading_.get();
    // Say +1 was read ahead, but the user now steps back by 1: the result is thrown away, and the
    // wanted move is read from the same position.
    if (readMove_ != wanted) {
        Read(wanted);
        return pollTimer_.start();
    }
    auto frame = std::exchange(step.frame, std::nullopt);
    last_ = std::move(step);
    if (!frame) {
        return Stop();
    }
    position_ = frame->position;
    isDue_ = false;
    if (IsStepping()) {
        steps_.pop_front();
        pollTimer_.start();
    }
    if (!paused_ && !IsStepping()) {
        Read({spInterval_});
    }
    // Comes last, so that a handler that calls `Stop` or `Step` finds the state complete.
    events_.show(std::move(*frame), wanted.shots < 0);
}

void ReplayPlayer::Read(ReplayMove move) {
    readMove_ = move;
    std::promise<ReplayStep> promise;
    reading_ = promise.get_future();
    // The thread shares ownership of the stepper and copies the rest, so it may outlive the
    // player.
    std::thread([promise = std::move(promise), stepper = stepper_, from = position_, move]() mutable {
        promise.set_value(stepper->Move(from, move));
    }).detach();
}

} // namespace Gui
