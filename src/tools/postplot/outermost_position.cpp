/*
 * Finds the position farthest from the mean of all positions, without storing them: only four
 * extremes, two sums and a count are kept.
 */
#include "tools/postplot/outermost_position.h"

#include <algorithm>
#include <cmath>

namespace Domain {

void OutermostPosition::Add(const Position &position) {
    if (count_++ == 0) {
        extremes_.fill(position);
    }
    sumX_ += position.x;
    sumY_ += position.y;
    auto &[west, east, south, north] = extremes_;
    // Strict comparisons keep the earliest of several equal extremes.
    if (position.x < west.x) {
        west = position;
    }
    if (position.x > east.x) {
        east = position;
    }
    if (position.y < south.y) {
        south = position;
    }
    if (position.y > north.y) {
        north = position;
    }
}

const OutermostPosition::Position &OutermostPosition::Get() const {
    // Only the four extremes compete here. With nothing added, this would divide zero by zero.
    const auto count = static_cast<double>(count_);
    return *std::ranges::max_element(extremes_, {}, [&](const Position &position) {
        return std::hypot(position.x - sumX_ / count, position.y - sumY_ / count);
    });
}

} // namespace Domain
