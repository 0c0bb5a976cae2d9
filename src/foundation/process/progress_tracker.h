#pragma once

#include <cstdint>

namespace App {

/// Percentage of a run over files, from byte positions and, where a file takes several passes, sub-steps.
class FileProgressTracker {
  public:
    void Start(int fileCount);
    void StartFile(int fileIndex, std::int64_t startPosition, std::int64_t endPosition);
    void SetPosition(std::int64_t position);
    void SetSubStepCount(int count);
    void SetSubStep(int index, int percent);
    int GetPercent() const { return percent_; }

  private:
    void Recompute();

    int fileCount_ = 0;
    int fileIndex_ = 0;
    std::int64_t byteRange_ = 0;
    std::int64_t startPosition_ = 0;
    std::int64_t position_ = 0;
    int subStepCount_ = 0;
    int subStepIndex_ = 0;
    int subStepPercent_ = 0;
    int percent_ = 0;
};

/// Percentage of a run that consists of steps with sub-steps.
class ProgressTracker {
  public:
    void Start(int stepCount);
    void StartStep(int step, int subStepCount);
    void SetSubStep(int subStep);
    int GetPercent() const { return percent_; }

  private:
    void Recompute();

    int stepCount_ = 0;
    int subStepCount_ = 0;
    int step_ = 0;
    int subStep_ = 0;
    int percent_ = 0;
};

} // namespace App
