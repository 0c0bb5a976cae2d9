/*
 * Converts between geographic coordinates and a polyconic grid, where each parallel off the
 * equator is an arc with the radius of its own tangent cone. Northings follow the meridian from
 * the equator, less length0_ for the part up to the origin. Forward is in closed form; Inverse
 * searches for the latitude, then derives the longitude from it. The equator, where the cone's
 * radius is infinite, is treated apart in both and in FactorsAt.
 */
#include "epsg/projections/ellipsoid_functions.h"
#include "epsg/projections/projection_method.h"

#include <limits>

namespace Domain::EPSG {

/// American polyconic: Snyder 1987, "Map Projections - A Working Manual", chapter 18; EPSG method 9818.
class AmPoly_Projection final : public ProjectionMethod<AmPoly_Projection> {
  public:
    explicit AmPoly_Projection(const Definition &definition)
        : ProjectionMethod(definition, definition.GetNaturalOrigin()), meridian_(definition.ellipsoid),
          length0_(meridian_.Length(origin_.latitude)) {}

    std::string GetMethodName() const override { return "American Polyconic"; }

    GridPoint Forward(GeographicPoint point) const override {
        const double difference = point.longitude - origin_.longitude;
        // Infinite radius times the sine of a zero angle would be NaN. An exact test is enough, as
        // a tiny latitude still has a finite radius.
        if (point.latitude == 0) {
            return {origin_.easting + GetEllipsoid().a * difference, origin_.northing - length0_};
        }
        const double radius = ConeRadius(point.latitude);
        const double angle = difference * std::sin(point.latitude);
        // For 1 - cos(angle) = 2 sin^2(angle / 2). At an angle of 1e-9 the cosine rounds to 1 and
        // the difference to 0, while this keeps 5e-19 for the huge radius to multiply.
        const double halfSine = std::sin(angle / 2);
        return {origin_.easting + radius * std::sin(angle),
                origin_.northing + meridian_.Length(point.latitude) - length0_ + radius * 2 * halfSine * halfSine};
    }

    GeographicPoint Inverse(GridPoint point) const override {
        constexpr int MaxPasses = 50;
        constexpr double Tolerance = 1e-12; // radians
        constexpr double NotFound = std::numeric_limits<double>::quiet_NaN();
        const EllipsoidConstants &ellipsoid = GetEllipsoid();
        const double x = (point.easting - origin_.easting) / ellipsoid.a;
        const double a = (point.northing - origin_.northing + length0_) / ellipsoid.a;
        if (a == 0) {
            return {0, WrapLongitude(origin_.longitude + x)};
        }
        // Newton's method, (18-18) to (18-21).
        const double b = a * a + x * x;
        double latitude = a;
        for (int pass = 0; pass < MaxPasses; ++pass) {
            const double c = LatitudeFactor(latitude);
            const double m = meridian_.Length(latitude) / ellipsoid.a;
            const double slope = MeridianRadius(ellipsoid, latitude) / ellipsoid.a;
            const double sin2 = std::sin(2 * latitude);
            // The numerator is 0 once the point lies on the arc of this latitude, (a - m - 1/c)^2
            // + x^2 = 1/c^2. The denominator stands for its slope and steers only how fast the
            // passes get there.
            const double step =
                (a * (c * m + 1) - m - (m * m + b) * c / 2) /
                (ellipsoid.e2 * sin2 * (m * m + b - 2 * a * m) * c / 4 + (a - m) * (c * slope - 2 / sin2) - slope);
            latitude -= step;
            // The latitude has already taken this last step, some 6 micrometres on the Earth at
            // most. A NaN step fails the test each time, so such input ends in NotFound.
            if (std::abs(step) <= Tolerance) {
                const double difference = std::asin(x * LatitudeFactor(latitude)) / std::sin(latitude);
                return {latitude, WrapLongitude(origin_.longitude + difference)};
            }
        }
        return {NotFound, NotFound};
    }

    GridFactors FactorsAt(GeographicPoint point) const override {
        const EllipsoidConstants &ellipsoid = GetEllipsoid();
        const double difference = point.longitude - origin_.longitude;
        // Nearer to the equator than this, the terms below cancel out to noise.
        constexpr double Equator = 1e-8;
        if (std::abs(point.latitude) < Equator) {
            // The limit at the equator. On a sphere, 0.1 radians from the central meridian: 1 +
            // 0.01 / 2 = 1.005.
            return {0, 1 + difference * difference / (2 * (1 - ellipsoid.e2))};
        }
        const double sine = std::sin(point.latitude);
        const double cosine = std::cos(point.latitude);
        const double angle = difference * sine;
        const double halfSine = std::sin(angle / 2);
        const double w2 = 1 - ellipsoid.e2 * sine * sine;

        // Scale along the meridian, (18-13) and (18-14).
        const double tangent = sine / cosine;
        // How far meridian and parallel are from crossing at a right angle; 0 on the central
        // meridian, where the scale becomes 1. The first two terms of the divisor are sec^2 -
        // cos(angle), written without the loss of digits near the equator.
        const double skew = std::atan((angle - std::sin(angle)) /
                                      (tangent * tangent + 2 * halfSine * halfSine - ellipsoid.e2 * sine * sine / w2));
        const double scale = (1 - ellipsoid.e2 + 2 * w2 * halfSine * halfSine / (tangent * tangent)) /
                             ((1 - ellipsoid.e2) * std::cos(skew));

        // How easting and northing grow along the meridian.
        const double radius = ConeRadius(point.latitude);
        // Derivatives of Forward by latitude, in which radius and angle both vary: a change to its
        // formulas has to be repeated here.
        const double radiusSlope = radius * (ellipsoid.e2 * sine * cosine / w2 - 1 / (sine * cosine));
        const double easting = radiusSlope * std::sin(angle) + radius * std::cos(angle) * difference * cosine;
        const double northing = MeridianRadius(ellipsoid, point.latitude) + radiusSlope * 2 * halfSine * halfSine +
                                radius * std::sin(angle) * difference * cosine;
        return {std::atan2(easting, northing), scale};
    }

  private:
    /// Of the cone that touches the ellipsoid along this parallel.
    double ConeRadius(double latitude) const {
        // Negative in the south, as the angle's sine is for points to the east: eastings keep
        // their sign and the arcs bend southwards.
        return PrimeVerticalRadius(GetEllipsoid(), latitude) / std::tan(latitude);
    }
    /// The published C; the semi-major axis in units of the cone's radius.
    double LatitudeFactor(double latitude) const { return GetEllipsoid().a / ConeRadius(latitude); }

    MeridianArc meridian_;
    double length0_; ///< of the meridian up to the origin
};

std::unique_ptr<Projection> MakeAmPoly_Projection(const Projection::Definition &definition) {
    return std::make_unique<AmPoly_Projection>(definition);
}

} // namespace Domain::EPSG
