#include "epsg/transformations/transformation_method.h"
#include "foundation/app_constants.h"

namespace Domain::EPSG {

/// Polynomials of degree 4 in the differences to an evaluation point. EPSG Guidance Note 7-2, method 9651; in degrees.
/// Reversed by taking negative coefficients, which is good to the change of the shift over its own length.
class Poly4_CoordinateTransformation final : public TransformationMethod<Poly4_CoordinateTransformation> {
  public:
    explicit Poly4_CoordinateTransformation(const TransformationDefinition &definition)
        : latitude0_(definition[ParmCode::EvaluationPoint1] * App::RadToDeg),
          longitude0_(definition[ParmCode::EvaluationPoint2] * App::RadToDeg),
          scaling_(definition[ParmCode::CoordDifferenceScaling]), direction_(definition.inverse ? -1 : 1),
          coefficients_(definition.operation.GetPolynomialCoefficients()) {}

    GeodeticPoint Convert(GeodeticPoint point) const {
        const double u = scaling_ * (point.latitude * App::RadToDeg - latitude0_);
        const double v = scaling_ * (point.longitude * App::RadToDeg - longitude0_);
        const double factor = direction_ * App::DegToRad;
        return {point.latitude + factor * Evaluate(coefficients_.a, u, v),
                point.longitude + factor * Evaluate(coefficients_.b, u, v), point.height};
    }

  private:
    /// The coefficients come by their powers of u and v: 00, 10, 01, 20, 11, 02, 30 ...
    static double Evaluate(const std::array<double, 15> &c, double u, double v) {
        return c[0] + c[1] * u + c[2] * v + c[3] * u * u + c[4] * u * v + c[5] * v * v + u * u * (c[6] * u + c[7] * v) +
               v * v * (c[8] * u + c[9] * v) + u * u * (c[10] * u * u + c[11] * u * v + c[12] * v * v) +
               v * v * v * (c[13] * u + c[14] * v);
    }

    double latitude0_;  ///< degrees
    double longitude0_; ///< degrees
    double scaling_;
    double direction_;
    Poly4Coefficients coefficients_;
};

std::unique_ptr<CoordinateTransformation>
MakePoly4_CoordinateTransformation(const TransformationDefinition &definition) {
    return std::make_unique<Poly4_CoordinateTransformation>(definition);
}

} // namespace Domain::EPSG
