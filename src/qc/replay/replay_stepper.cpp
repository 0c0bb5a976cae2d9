/*
 * Moves through the leading file and returns the shot it lands on, together with the shot of the
 * same SP if there is a second file. Each move first brings the leader to the position it begins
 * from, or back to an earlier one, then searches until a pair is found. The map of positions grows
 * as shots are read, and moving back relies on it. A failed reader or a cancel ends the searches.
 */
#include "qc/replay/replay_stepper.h"

#include "foundation/log/module_error_handler.h"
#include "p1/reader/p1_reader.h"

#include <utility>

namespace Domain {

// The start shot must not be null. When reader 1 is null, reader 2 is moved into the leader and
// leaves null for the follower, so a null follower means a single file.
ReplayStepper::ReplayStepper(std::unique_ptr<IP1Reader> reader1, std::unique_ptr<IP1Reader> reader2, P1ShotPtr start)
    : leadingFile_(reader1 ? 0 : 1), leader_(std::move(reader1 ? reader1 : reader2)), follower_(std::move(reader2)),
      shot_(std::move(start)), startPosition_(shot_->GetFilePosition()) {
    for (const auto &[sp, summary] : leader_->GetShotsInfo().All()) {
        if (summary.filePosition < startPosition_) {
            sps_[summary.filePosition] = sp;
        }
    }
    // With the start in it the map is never empty, which the moves rely on when they take its last
    // entry or step back from its end.
    sps_[startPosition_] = shot_->GetSPNumber();
    if (follower_) {
        nextPartner_ = follower_->GetFirstShot();
    }
}

ReplayStepper::~ReplayStepper() = default;

ReplayStep ReplayStepper::Move(std::int64_t from, ReplayMove move) {
    ReplayStep step;
    try {
        step.frame = move.shots < 0 ? Backward(from, -move.shots) : Forward(from, move);
    } catch (...) {
        step.errorText = App::CurrentExceptionText();
    }
    for (const IP1Reader *reader : {leader_.get(), follower_.get()}) {
        if (reader && reader->Failed() && !step.frame) {
            step.errorText = "Cannot read file:\n\n" + reader->ErrorText();
        }
        if (reader && reader->GetSkippedLineCount() > 0) {
            step.skippedLinesText += (step.skippedLinesText.empty() ? "" : "\n\n") + reader->GetDataFileName() + ": " +
                                     reader->GetSkippedLinesText();
        }
    }
    if (!step.frame && move.shots == 0 && step.errorText.empty()) {
        step.errorText = "From the start SP on, the two files have no shotpoint in common.";
    }
    return step;
}

std::optional<ReplayFrame> ReplayStepper::Forward(std::int64_t from, ReplayMove move) {
    bool hasShot = ReadAt(from);
    for (int count = 0; hasShot && count < move.shots; ++count) {
        hasShot = ReadNext();
    }
    for (; hasShot && !HasFailed(); hasShot = ReadNext()) {
        if (auto frame = Pair()) {
            return frame;
        }
    }
    // The line ended before the move was done. From shot 8 of 10 with 5 to go, this tries 10, then
    // 9, and gives nothing if neither has a partner, so a move forward never returns the shot it
    // came from.
    return move.stopsAtEnd ? PairBefore(sps_.rbegin()->first, from) : std::nullopt;
}

std::optional<ReplayFrame> ReplayStepper::Backward(std::int64_t from, int shots) {
    auto target = sps_.find(from);
    for (; shots > 0 && target != sps_.begin(); --shots) {
        --target;
    }
    const std::int64_t position = target->first;
    if (auto frame = PairBefore(position, -1)) {
        return frame;
    }
    // Nothing at or before the target has a partner, so the known shots behind it are tried in
    // rising order. These include the one that the move came from.
    for (target = sps_.upper_bound(position); target != sps_.end() && !HasFailed(); ++target) {
        if (auto frame = ReadAt(target->first) ? Pair() : std::nullopt) {
            return frame;
        }
    }
    return {};
}

std::optional<ReplayFrame> ReplayStepper::PairBefore(std::int64_t position, std::int64_t limit) {
    for (auto shot = std::make_reverse_iterator(sps_.upper_bound(position));
         shot != sps_.rend() && shot->first > limit && !HasFailed(); ++shot) {
        const std::int64_t candidate = shot->first;
        if (auto frame = ReadAt(candidate) ? Pair() : std::nullopt) {
            return frame;
        }
    }
    return {};
}

std::optional<ReplayFrame> ReplayStepper::Pair() {
    ReplayFrame frame{shot_->GetSPNumber(), shot_->GetFilePosition(), {}};
    if (follower_) {
        const P1ShotPtr partner = FindPartner(frame.sp);
        if (!partner) {
            return {};
        }
        frame.points[1] = BuildReplayPoints(*partner);
    }
    frame.points[leadingFile_] = BuildReplayPoints(*shot_);
    return frame;
}

P1ShotPtr ReplayStepper::FindPartner(int sp) {
    // Mostly it is the next one, which is quicker than a search, and right also where SPs repeat.
    if (!nextPartner_) {
        nextPartner_ = follower_->GetNextShot();
    }
    if (nextPartner_ && nextPartner_->GetSPNumber() == sp) {
        return std::exchange(nextPartner_, nullptr);
    }
    P1ShotPtr partner = follower_->GetShotAtSP(sp);
    // A hit has moved the follower, so the shot read ahead is out of date. After a miss it is
    // kept: with SPs 101, 102, 103 against 101, 103, the 103 read ahead while seeking 102 still
    // serves the next shot.
    if (partner) {
        nextPartner_.reset();
    }
    return partner;
}

bool ReplayStepper::ReadNext() {
    shot_.reset(); // so that the reader fills it again
    shot_ = cancelled_ ? nullptr : leader_->GetNextShot();
    if (shot_) {
        sps_[shot_->GetFilePosition()] = shot_->GetSPNumber();
    }
    return shot_ != nullptr;
}

bool ReplayStepper::ReadAt(std::int64_t position) {
    if (shot_ && shot_->GetFilePosition() == position) {
        return true;
    }
    // A reader jumps only to the first shot with an SP. Later ones are reached by reading on from one that is a first.
    auto first = sps_.find(position);
    // The position has to be a key of the map. If SP 100 stands at positions 0 and 500, the entry
    // at 500 isn't a first, so this goes back to an entry that is, and the loop below reads on to
    // 500.
    while (first != sps_.begin() && leader_->GetShotsInfo().GetFilePosition(first->second) != first->first) {
        --first;
    }
    shot_ = leader_->GetShotAtSP(first->second);
    while (shot_ && shot_->GetFilePosition() < position) {
        ReadNext();
    }
    return shot_ && shot_->GetFilePosition() == position;
}

bool ReplayStepper::HasFailed() const { return cancelled_ || leader_->Failed() || (follower_ && follower_->Failed()); }

} // namespace Domain
