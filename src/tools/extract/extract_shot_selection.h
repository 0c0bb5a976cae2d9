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

    /// For the next file. Warns of bounds that lie outside its line.
    std::vector<std::string> BeginFile(const P1GeneralInfo &line);
    /// 1 where the following SPs rise, else -1.
    void SetDirection(int direction);
    /// Where reading begins, unless it begins at the first shot.
    std::optional<int> GetStartSP() const;
    /// The range begins behind this shot.
    bool IsBeforeStart(int sp) const;
    /// The range ends with this shot.
    bool IsEnd(int sp) const;
    /// `count` is the number of shots read before.
    bool Takes(int sp, int count) const;

  private:
    bool IsBefore(double a, double b) const { return direction_ > 0 ? a < b : a > b; }
    bool IsExcluded(int sp) const;

    const bool include_;
    const int interval_;
    const bool useModulus_;
    const std::optional<int> givenFrom_;
    const std::optional<int> givenTo_;
    std::optional<int> from_; ///< in the direction of the line
    std::optional<int> to_;
    int direction_ = 1;
};

} // namespace Domain
