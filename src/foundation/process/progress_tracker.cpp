/*
 * Turns positions and counts into whole percentages, worked out at each change and kept for
 * `GetPercent`. Both trackers add the share of the files or steps already passed to a part of the
 * current one's share. `Start` comes first; with a count of 0 the result stays 0.
 */
#include "foundation/process/progress_tracker.h"

#include <algorithm>

namespace App {

namespace {

/// 0 for an empty whole. Never above 100: a file may grow while it is read.
int Percent(std::int64_t part, std::int64_t whole) {
    return whole > 0 ? static_cast<int>(std::clamp<std::int64_t>(part * 100 / whole, 0, 100)) : 0;
}

} // namespace

void FileProgressTracker::Start(int fileCount) {
    fileCount_ = fileCount;
    fileIndex_ = 0;
    startPosition_ = position_ = 0;
    subStepIndex_ = subStepPercent_ = 0;
    percent_ = 0;
}

void FileProgressTracker::StartFile(int fileIndex, std::int64_t startPosition, std::int64_t endPosition) {
    fileIndex_ = fileIndex;
    byteRange_ = endPosition - startPosition;
    startPosition_ = position_ = startPosition;
    subStepIndex_ = subStepPercent_ = 0;
    Recompute();
}

void FileProgressTracker::SetPosition(std::int64_t position) {
    position_ = position;
    Recompute();
}

void FileProgressTracker::SetSubStepCount(int count) {
    subStepCount_ = count;
    subStepIndex_ = subStepPercent_ = 0;
}

void FileProgressTracker::SetSubStep(int index, int percent) {
    subStepIndex_ = index;
    subStepPercent_ = percent;
    Recompute();
}

// In the second of 4 files, halfway through its bytes and without sub-steps, this gives 25 + 50 /
// 4 = 37.
void FileProgressTracker::Recompute() {
    if (fileCount_ <= 0) {
        percent_ = 0;
        return;
    }
    int filePercent = Percent(position_ - startPosition_, byteRange_);
    if (subStepCount_ > 0) {
        // Bytes and sub-steps count half each. All bytes read, and the second of 3 sub-steps at
        // 50, give (100 + 150 / 3) / 2 = 75.
        const int subSteps = (subStepIndex_ * 100 + subStepPercent_) / subStepCount_;
        filePercent = (filePercent + std::clamp(subSteps, 0, 100)) / 2;
    }
    // Both divisions drop fractions: the end of the last of 3 files gives 66 + 33 = 99.
    percent_ = std::min(Percent(fileIndex_, fileCount_) + filePercent / fileCount_, 100);
}

void ProgressTracker::Start(int stepCount) {
    stepCount_ = stepCount;
    subStepCount_ = step_ = subStep_ = 0;
    percent_ = 0;
}

void ProgressTracker::StartStep(int step, int subStepCount) {
    step_ = step;
    subStepCount_ = subStepCount;
    subStep_ = 0;
    Recompute();
}

void ProgressTracker::SetSubStep(int subStep) {
    subStep_ = subStep;
    Recompute();
}

// Halfway through the third of 4 steps: 50 / 4 + 50 = 62. A step without sub-steps adds nothing
// until the next one starts.
void ProgressTracker::Recompute() {
    percent_ =
        stepCount_ <= 0 ? 0 : std::min(Percent(subStep_, subStepCount_) / stepCount_ + Percent(step_, stepCount_), 100);
}

} // namespace App
