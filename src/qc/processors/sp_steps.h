#pragma once

#include <map>
#include <optional>

namespace Domain {

/// Counts the steps between SPs, to tell the usual one from a gap.
class SPSteps {
  public:
    /// A repeated SP is no step.
    void Add(int step);
    /// The most frequent one so far, of several the smallest; 0 without any.
    int GetUsual() const { return usual_; }

  private:
    std::map<int, int> counts_;
    int usual_ = 0;
};

/// Whether a line has come to its latest shot in steps of the usual size.
class SPRhythm {
  public:
    /// After each shot.
    void AddShot(int sp);
    /// False for two shots after an unusual step.
    bool IsSteady() const { return steady_; }

  private:
    SPSteps steps_;
    std::optional<int> previousSP_;
    std::optional<int> lastStep_;
    bool steady_ = true;
};

/// From one SP to another, whatever a file makes of them.
int StepBetween(int fromSP, int toSP);

} // namespace Domain
