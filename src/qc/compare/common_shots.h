#pragma once

#include "p1/p1_shot.h"

#include <optional>

namespace Domain {

class IP1Reader;

struct SPOverlap {
    int low = 0;
    int high = 0;
    bool Contains(int sp) const { return low <= sp && sp <= high; }
};
/// Each range may run either way. None unless they share more than one SP.
std::optional<SPOverlap> FindSPOverlap(int first1, int last1, int first2, int last2);

/// Walks the shots of file 1 within an overlap, in that file's order, and finds the shot of the same SP in file 2. Of
/// shots in a row with one SP the first counts. The two files are read in step, and the second jumps only when they
/// have parted.
///
///     while (shots.Step()) { if (shots.Shot2()) { ... shots.Shot1() ... } }
class CommonShots {
  public:
    /// The readers must outlive this object, and nobody else may move them.
    CommonShots(IP1Reader &reader1, IP1Reader &reader2, SPOverlap overlap);

    /// Takes at most one shot of file 1; false when there is no more to come.
    bool Step();
    /// Null when the step has found none within the overlap.
    const P1ShotPtr &Shot1() const { return shot1_; }
    /// Null also where file 2 lacks the SP.
    const P1ShotPtr &Shot2() const { return shot2_; }
    /// The shot of file 1 that the next step will take; null at the end of the file.
    const P1ShotPtr &PeekShot1();
    /// The shots of file 1 so far for which file 2 has none.
    int MissingCount() const { return missingCount_; }

  private:
    P1ShotPtr FollowInFile2(int sp);

    IP1Reader &reader1_;
    IP1Reader &reader2_;
    const SPOverlap overlap_;
    const bool isRising_;
    const bool isSameOrder_;
    P1ShotPtr shot1_;
    P1ShotPtr shot2_;
    P1ShotPtr ahead1_; ///< these two are read, but not handed out yet
    P1ShotPtr ahead2_;
    std::optional<int> lastSP_; ///< of the last step
    bool hasReachedEnd_ = false;
    int missingCount_ = 0;
};

} // namespace Domain
