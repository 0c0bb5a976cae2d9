#pragma once

#include "p1/p1_types.h"

#include <array>
#include <cstddef>
#include <cstdint>

namespace Domain {

/// Finds the position that lies farthest from the others: one slipped digit makes a map a thousand times too large.
class OutermostPosition {
  public:
    struct Position {
        double x = 0;
        double y = 0;
        std::size_t file = 0;
        double sp = NoValue; ///< with the next, of a record; a planned line has neither
        std::size_t node = 0;
    };

    void Add(const Position &position);
    /// By its distance from the middle of all. There has to be one.
    const Position &Get() const;

  private:
    std::array<Position, 4> extremes_; ///< west, east, south, north
    std::int64_t count_ = 0;
    double sumX_ = 0;
    double sumY_ = 0;
};

} // namespace Domain
