/*
 * Counts the steps between successive shot numbers to find the usual one, and tells whether the
 * latest step keeps to it.
 */
#include "qc/processors/sp_steps.h"

#include <algorithm>
#include <climits>
#include <cstdint>
#include <cstdlib>

namespace Domain {

void SPSteps::Add(int step) {
    if (step == 0) {
        return;
    }
    const int count = ++counts_[step];
    const int countOfUsual = counts_[usual_];
    // On equal counts the smaller step wins: after 2, 2, 1, 1 the usual one is 1.
    if (count > countOfUsual || (count == countOfUsual && std::abs(step) < std::abs(usual_))) {
        usual_ = step;
    }
}

void SPRhythm::AddShot(int sp) {
    if (previousSP_) {
        const int step = StepBetween(*previousSP_, sp);
        steps_.Add(step);
        steady_ = step == steps_.GetUsual() && lastStep_.value_or(step) == step;
        lastStep_ = step;
    }
    previousSP_ = sp;
}

int StepBetween(int fromSP, int toSP) {
    // The difference is taken in 64 bits, as it may not fit an int. The lower bound is -INT_MAX
    // because std::abs has no int result for INT_MIN.
    return static_cast<int>(std::clamp<std::int64_t>(std::int64_t{toSP} - fromSP, -INT_MAX, INT_MAX));
}

} // namespace Domain
