/*
 * Turns pairs of grid positions into a distance and an azimuth, and splits an offset into its
 * parts across and along a line's direction.
 */
#include "qc/run/line_offsets.h"

#include "foundation/math/math_utils.h"

#include <cmath>

namespace Domain {

// East goes in first, so angles run clockwise from north: 10 m due east gives pi/2.
double GridAzimuth(App::Coord2D from, App::Coord2D to) { return Utils::SafeAtan2(to.x - from.x, to.y - from.y); }

LineOffset SplitOffset(App::Coord2D from, App::Coord2D to, double lineAzimuth) {
    const double east = to.x - from.x;
    const double north = to.y - from.y;
    const double radial = std::sqrt(east * east + north * north);
    const double azimuth = GridAzimuth(from, to);
    return {radial, radial * std::sin(azimuth - lineAzimuth), radial * std::cos(azimuth - lineAzimuth), azimuth};
}

void TravelDirection::MoveTo(App::Coord2D position) {
    if (position != last_) {
        azimuth_ = GridAzimuth(last_, position);
        last_ = position;
    }
}

} // namespace Domain
