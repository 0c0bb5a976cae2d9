#pragma once

#include "epsg/transformations/transformation_method.h"

#include <array>

namespace Domain::EPSG {

/// Shifts geocentric coordinates: matrix * (x, y, z) + offset.
struct GeocentricShift {
    std::array<std::array<double, 3>, 3> matrix{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
    std::array<double, 3> offset{};

    /// What turns a point by these small angles, in radians, and scales it by 1 + `scaleDifference`. The angles are
    /// those of the position vector methods; for coordinate frame methods they are taken with the other sign.
    static GeocentricShift Rotation(double rx, double ry, double rz, double scaleDifference);
};

/// Takes points through geocentric coordinates, on the ellipsoids of the two CRSs.
class CartesianCoordinateTransformation : public TransformationMethod<CartesianCoordinateTransformation> {
  public:
    CartesianCoordinateTransformation(const TransformationDefinition &definition, const GeocentricShift &shift);

    GeodeticPoint Convert(GeodeticPoint point) const;

  protected:
    void SetShift(const GeocentricShift &shift) { shift_ = shift; }

  private:
    GeocentricFrame input_;
    GeocentricFrame output_;
    GeocentricShift shift_;
};

} // namespace Domain::EPSG
