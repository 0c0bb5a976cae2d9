#include "epsg/transformations/cartesian_coordinate_transformation.h"

namespace Domain::EPSG {

/// Turns and scales about an evaluation point. EPSG Guidance Note 7-2, methods 1034 and 1061 with their kin. Reversed
/// exactly.
std::unique_ptr<CoordinateTransformation>
MakeMolodensky_Badekas_CoordinateTransformation(const TransformationDefinition &definition) {
    const double sign = IsCoordinateFrameMethod(definition.operation.method->code) ? -1 : 1;
    const double rx = sign * definition[ParmCode::XRotation];
    const double ry = sign * definition[ParmCode::YRotation];
    const double rz = sign * definition[ParmCode::ZRotation];
    const double scale = 1 + definition[ParmCode::ScaleDifference];
    const std::array<double, 3> translation = {definition[ParmCode::XTranslation], definition[ParmCode::YTranslation],
                                               definition[ParmCode::ZTranslation]};
    const std::array<double, 3> centre = {definition[ParmCode::EvaluationPoint1],
                                          definition[ParmCode::EvaluationPoint2],
                                          definition[ParmCode::EvaluationPoint3]};

    GeocentricShift shift = GeocentricShift::Rotation(rx, ry, rz, definition[ParmCode::ScaleDifference]);
    if (definition.inverse) {
        // The inverse of I + S for the skew matrix S of r = (rx, ry, rz) is (I - S + r r^T) / (1 + |r|^2).
        const double factor = 1 / (scale * (1 + rx * rx + ry * ry + rz * rz));
        shift.matrix = {{{factor * (1 + rx * rx), factor * (rz + rx * ry), factor * (rx * rz - ry)},
                         {factor * (rx * ry - rz), factor * (1 + ry * ry), factor * (rx + ry * rz)},
                         {factor * (ry + rx * rz), factor * (ry * rz - rx), factor * (1 + rz * rz)}}};
    }
    // Forward M (v - c) + c + t, back M (v - c - t) + c.
    for (std::size_t row = 0; row < 3; ++row) {
        shift.offset[row] = centre[row] + (definition.inverse ? 0 : translation[row]);
        for (std::size_t column = 0; column < 3; ++column) {
            shift.offset[row] -=
                shift.matrix[row][column] * (centre[column] + (definition.inverse ? translation[column] : 0));
        }
    }
    return std::make_unique<CartesianCoordinateTransformation>(definition, shift);
}

} // namespace Domain::EPSG
