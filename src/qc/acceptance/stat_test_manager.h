#pragma once

#include "foundation/log/module_error_handler.h"
#include "p1/plot_points.h"
#include "qc/store/stat_test.h"

#include <string>
#include <utility>
#include <vector>

namespace Domain {

/// One point of a series, which is in shot order.
struct StatTestVal {
    double value = 0;    ///< `NoValue` for a gap
    double distance = 0; ///< from the point before, in grid units
};

/// Runs one acceptance test over one series. Gaps are never out of spec, but count as points. A series without any
/// value, or a kind that doesn't exist, leaves the result as it is. A line that is too short for the test's window is
/// judged as one window, and adds an error.
class StatTestManager : public App::ModuleErrorHandler {
  public:
    explicit StatTestManager(std::string gridUnits) : gridUnits_(std::move(gridUnits)) {}

    /// For tests of values and of deltas.
    void RunTest(const StatTest &test, const std::vector<StatTestVal> &series, StatTestResult &result);
    /// For rates of change: `shots` holds the shot of each point, with its time in seconds as x value.
    void RunRateTest(const StatTest &test, const std::vector<StatTestVal> &series,
                     const std::vector<shot_summary_struct> &shots, StatTestResult &result);

  private:
    void Judge(const StatTest &test, const std::vector<StatTestVal> &series, StatTestResult &result);

    std::string gridUnits_;
};

} // namespace Domain
