#pragma once

#include "foundation/app_types.h"

#include <algorithm>
#include <cmath>

namespace App {

/// The smallest box around all that has been added. While it is empty, every point lies outside the box.
struct Bounds {
    BoundingBox box{INFINITY, -INFINITY, INFINITY, -INFINITY};

    void Add(const BoundingBox &other) {
        box = {std::min(box.xMin, other.xMin), std::max(box.xMax, other.xMax), std::min(box.yMin, other.yMin),
               std::max(box.yMax, other.yMax)};
    }
    void Add(double x, double y) { Add(BoundingBox{x, x, y, y}); }
    void Add(Coord2D point) { Add(point.x, point.y); }
    bool IsEmpty() const { return box.xMin > box.xMax; }
};

} // namespace App
