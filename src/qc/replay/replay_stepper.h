#pragma once

#include "qc/replay/replay_point.h"

#include <atomic>
#include <map>
#include <memory>
#include <optional>

namespace Domain {

class IP1Reader;

/// A way through the line, in shots of the leading file.
struct ReplayMove {
    int shots = 0;           ///< backwards when negative; 0 is the shot itself, if both files have it
    bool stopsAtEnd = false; ///< one that would leave the line goes as far as there are shots
    bool operator==(const ReplayMove &) const = default;
};

struct ReplayStep {
    std::optional<ReplayFrame> frame; ///< none at the end of the line, or after an error
    std::string errorText;
    std::string skippedLinesText; ///< of all that has been read so far
};

/// Walks through one file, or through two whose shots it pairs by SP, passing over those that only one has. It doesn't
/// know what is on the screen: each move says where it begins, so one may read ahead and throw that away.
///     ReplayStep step = stepper.Move(stepper.GetStartPosition(), {});
///     while (step.frame) step = stepper.Move(step.frame->position, {.shots = interval});
/// One thread at a time, and not the UI thread; but any may `Cancel`.
class ReplayStepper {
  public:
    /// One reader may be null. The first that isn't leads, and `start` is the shot that it has just read.
    ReplayStepper(std::unique_ptr<IP1Reader> reader1, std::unique_ptr<IP1Reader> reader2,
                  std::shared_ptr<P1Shot> start);
    ~ReplayStepper();

    std::int64_t GetStartPosition() const { return startPosition_; }
    /// Going backwards always gives a frame, the first one at the least. Raises nothing.
    ReplayStep Move(std::int64_t from, ReplayMove move);
    /// The move at work, and all later ones, end soon and give nothing of use.
    void Cancel() { cancelled_ = true; }

  private:
    std::optional<ReplayFrame> Forward(std::int64_t from, ReplayMove move);
    std::optional<ReplayFrame> Backward(std::int64_t from, int shots);
    /// The nearest pair at or before a position, but behind `limit`.
    std::optional<ReplayFrame> PairBefore(std::int64_t position, std::int64_t limit);
    /// Of the leading file's current shot; none when the other file lacks its SP.
    std::optional<ReplayFrame> Pair();
    std::shared_ptr<P1Shot> FindPartner(int sp);
    bool ReadNext();
    bool ReadAt(std::int64_t position);
    bool HasFailed() const;

    const std::size_t leadingFile_;
    std::unique_ptr<IP1Reader> leader_;
    std::unique_ptr<IP1Reader> follower_;
    std::shared_ptr<P1Shot> shot_;        ///< that the leader has read last
    std::shared_ptr<P1Shot> nextPartner_; ///< that the follower has read ahead
    const std::int64_t startPosition_;
    std::map<std::int64_t, int> sps_; ///< of the leader by position, up to the farthest shot that was read
    std::atomic<bool> cancelled_ = false;
};

} // namespace Domain
