#pragma once

namespace App {

/// A corner of a polygon, for the functions of foundation/math/geometry.h.
struct poly_node_struct {
    double x = 0;
    double y = 0;
    bool operator==(const poly_node_struct &) const = default;
};

} // namespace App
