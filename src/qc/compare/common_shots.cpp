#include "qc/compare/common_shots.h"

#include "p1/reader/p1_reader.h"

#include <algorithm>
#include <utility>

namespace Domain {

namespace {

bool IsRising(IP1Reader &reader) { return reader.GetGeneralInfo(true).spDirection > 0; }

/// The one at the start of the overlap, or the file's first where it lacks that.
P1ShotPtr FirstShotToRead(IP1Reader &reader, SPOverlap overlap, int startSP) {
    // From the top in any case: that makes the reader count anew the lines that it can't read.
    P1ShotPtr shot = reader.GetFirstShot();
    if (shot && !overlap.Contains(shot->GetSPNumber())) {
        shot = reader.GetShotAtSP(startSP);
    }
    return shot ? shot : reader.GetFirstShot();
}

} // namespace

std::optional<SPOverlap> FindSPOverlap(int first1, int last1, int first2, int last2) {
    const SPOverlap overlap{std::max(std::min(first1, last1), std::min(first2, last2)),
                            std::min(std::max(first1, last1), std::max(first2, last2))};
    return overlap.low < overlap.high ? std::optional(overlap) : std::nullopt;
}

CommonShots::CommonShots(IP1Reader &reader1, IP1Reader &reader2, SPOverlap overlap)
    : reader1_(reader1), reader2_(reader2), overlap_(overlap), isRising_(IsRising(reader1)),
      isSameOrder_(IsRising(reader2) == isRising_) {
    const int startSP = isRising_ ? overlap_.low : overlap_.high;
    ahead1_ = FirstShotToRead(reader1_, overlap_, startSP);
    ahead2_ = isSameOrder_ ? FirstShotToRead(reader2_, overlap_, startSP) : reader2_.GetFirstShot();
}

const P1ShotPtr &CommonShots::PeekShot1() {
    if (!ahead1_) {
        do {
            ahead1_ = reader1_.GetNextShot();
        } while (ahead1_ && ahead1_->GetSPNumber() == lastSP_);
    }
    return ahead1_;
}

bool CommonShots::Step() {
    shot1_ = shot2_ = nullptr;
    if (!isSameOrder_ && ahead2_) {
        // Once through, so that the reader knows where each shot is, and needn't count the lines before it each time.
        ahead2_ = reader2_.GetNextShot();
        return true;
    }
    if (!PeekShot1()) {
        return false;
    }
    P1ShotPtr shot = std::exchange(ahead1_, nullptr);
    const int sp = *(lastSP_ = shot->GetSPNumber());
    if (!overlap_.Contains(sp)) {
        return !hasReachedEnd_; // before that it may be a wrong number in the middle of the line
    }
    hasReachedEnd_ = hasReachedEnd_ || sp == (isRising_ ? overlap_.high : overlap_.low);
    shot1_ = std::move(shot);
    shot2_ = FollowInFile2(sp);
    missingCount_ += shot2_ ? 0 : 1;
    return true;
}

P1ShotPtr CommonShots::FollowInFile2(int sp) {
    // Also over wide gaps of file 1: each jump ahead would count the lines from the top of the file.
    while (isSameOrder_) {
        if (!ahead2_ && !(ahead2_ = reader2_.GetNextShot())) {
            break;
        }
        const int found = ahead2_->GetSPNumber();
        if (found == sp) {
            return std::exchange(ahead2_, nullptr);
        }
        if (isRising_ ? found > sp : found < sp) {
            break; // its turn may still come
        }
        ahead2_ = nullptr;
    }
    P1ShotPtr shot = reader2_.GetShotAtSP(sp);
    if (shot) {
        ahead2_ = nullptr;
    }
    return shot;
}

} // namespace Domain
