#pragma once

#include "qc/replay/replay_stepper.h"

#include <deque>
#include <functional>
#include <future>
#include <memory>
#include <optional>

#include <QTimer>

namespace Gui {

/// Paces a replay: a worker reads one frame ahead, and each tick of a timer shows it. Ticks never pile up, and the UI
/// thread never waits for the worker.
class ReplayPlayer {
  public:
    struct Events {
        std::function<void(Domain::ReplayFrame frame, bool steppingBack)> show;
        /// Once for each `Start`, when the player no longer runs. The step has no frame, but the readers' texts.
        std::function<void(const Domain::ReplayStep &last)> ended;
    };

    explicit ReplayPlayer(Events events);
    ~ReplayPlayer();

    /// The first frame is shown also when paused.
    void Start(std::shared_ptr<Domain::ReplayStepper> stepper, bool paused);
    void Stop();
    /// Pauses, and goes one SP interval on. Forwards from the last shot, that ends the replay.
    void Step(bool backwards);
    void SetPaused(bool paused);
    /// Like a pause that the user doesn't see as one.
    void SetHeld(bool held);
    /// At most 60 frames a second are shown.
    void SetInterval(int milliseconds);
    void SetSPInterval(int shots);

    bool IsRunning() const { return stepper_ != nullptr; }
    bool IsPaused() const { return paused_; }
    /// A step that was asked for isn't on the screen yet.
    bool IsStepping() const { return !steps_.empty(); }

  private:
    void Pace();
    void Serve();
    void Read(Domain::ReplayMove move);

    const Events events_;
    std::shared_ptr<Domain::ReplayStepper> stepper_;
    std::int64_t position_ = -1; ///< of the frame shown
    int spInterval_ = 1;
    bool paused_ = false;
    bool held_ = false;
    bool isDue_ = false; ///< the timer has asked for the next frame
    std::deque<Domain::ReplayMove> steps_;

    Domain::ReplayMove readMove_;
    std::future<Domain::ReplayStep> reading_; ///< what that move gives from the frame shown
    Domain::ReplayStep last_;

    QTimer timer_;
    QTimer pollTimer_; ///< while the worker is late
};

} // namespace Gui
