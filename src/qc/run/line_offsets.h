#pragma once

#include "foundation/app_types.h"

/// Offsets between two positions on the grid, and the direction of the line that they are measured against. Azimuths
/// are radians, clockwise from grid north.
namespace Domain {

/// From -pi to pi; 0 for equal points.
double GridAzimuth(App::Coord2D from, App::Coord2D to);

struct LineOffset {
    double radial = 0;
    double xline = 0;   ///< positive to the right of the line's direction
    double inLine = 0;  ///< positive ahead
    double azimuth = 0; ///< of the offset itself
};
LineOffset SplitOffset(App::Coord2D from, App::Coord2D to, double lineAzimuth);

/// The direction in which a node moves from shot to shot.
class TravelDirection {
  public:
    TravelDirection() = default;
    /// With its positions at the first two shots, so that the first shot has a direction too.
    TravelDirection(App::Coord2D first, App::Coord2D second) : last_(first), azimuth_(GridAzimuth(first, second)) {}

    /// For every shot that has the node, the first two as well. A node that hasn't moved keeps its direction.
    void MoveTo(App::Coord2D position);
    double GetAzimuth() const { return azimuth_; }

  private:
    App::Coord2D last_;
    double azimuth_ = 0;
};

} // namespace Domain
