#pragma once

#include "project/exdat_parms.h"

#include <optional>
#include <string>
#include <vector>

namespace Domain {

/// Tides by time or by shot point, in whatever order they were given. A key is a shot point, or `KeyOfTime`.
class TideTable {
  public:
    TideTable(const std::vector<ExdatData> &data, bool byTime);

    /// Whole seconds since day 0 of `App::DateTime`, so that equal times have equal keys.
    static double KeyOfTime(App::DateTime time);

    bool IsByTime() const { return byTime_; }
    /// On the straight line between the two neighbours; none beyond either end.
    std::optional<double> Find(double key) const;
    /// "SP 1001" or "2024-05-01 01:02:03"
    std::string KeyText(double key) const;
    /// "from SP 1001 to SP 1040"
    std::string RangeText() const;

  private:
    struct Point {
        double key;
        double tide;
    };

    std::vector<Point> points_; ///< by key
    bool byTime_;
};

} // namespace Domain
