#pragma once

#include "p1/p1_general_info.h"
#include "tools/extract/extract_process_parms.h"

#include <optional>
#include <string>
#include <vector>

namespace Domain {

/// Which shots of a file the SP range and the interval of a run take. The user may give the bounds of the range in
/// either order: lines are shot in both directions.
class ExtractShotSelection {
  public:
    explicit ExtractShotSelection(const ExtractProcessParms &parms);

    /// Only shots in a range are taken.
    bool HasRange() const { return include_ && (givenFrom_ || givenTo_); }
    /// For the next file. Warns of bounds that lie outside its line. One that has several gives the shots of each that
    /// are in the range.
    std::vector<std::string> BeginFile(const P1GeneralInfo &line);
    /// 1 where the following SPs rise, else -1.
    void SetDirection(int direction);
    /// Where reading begins, unless it begins at the first shot.
    std::optional<int> GetStartSP() const;
    /// The range begins behind this shot.
    bool IsBeforeStart(int sp) const;
    /// The range ends with this shot, and no other line follows.
    bool IsEnd(int sp) const;
    /// Where a file has several lines: this shot is in the range. All are elsewhere.
    bool Holds(int sp) const { return !testsEachShot_ || IsInRange(sp); }
    bool Excludes(int sp) const { return !include_ && (from_ || to_) && IsInRange(sp); }
    /// By the interval, or as the last of the range; `count` is the number of shots read before.
    bool Takes(int sp, int count) const;

  private:
    bool IsBefore(double a, double b) const { return direction_ > 0 ? a < b : a > b; }
    bool IsInRange(int sp) const { return !(from_ && IsBefore(sp, *from_)) && !(to_ && IsBefore(*to_, sp)); }

    const bool include_;
    const int interval_;
    const bool useModulus_;
    const std::optional<int> givenFrom_;
    const std::optional<int> givenTo_;
    std::optional<int> from_; ///< in the direction of the line
    std::optional<int> to_;
    int direction_ = 1;
    bool testsEachShot_ = false;
};

} // namespace Domain
