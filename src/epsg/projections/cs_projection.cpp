/*
 * Converts between geographic coordinates and the Cassini-Soldner grid. Forward is a short series
 * in the longitude difference, added to the length of the meridian. Inverse starts from a series
 * of its own and corrects it until Forward reproduces the point, so a change to Forward carries
 * over to both directions. Scale and convergence aren't calculated: the functions for them return
 * fixed values.
 */
#include "epsg/projections/ellipsoid_functions.h"
#include "epsg/projections/projection_method.h"
#include "foundation/app_constants.h"

#include <limits>

namespace Domain::EPSG {

/// Cassini-Soldner: EPSG Guidance Note 7-2, method 9806. It isn't conformal and has no point scale.
class CS_Projection final : public ProjectionMethod<CS_Projection> {
  public:
    explicit CS_Projection(const Definition &definition)
        : ProjectionMethod(definition, definition.GetNaturalOrigin()), meridian_(definition.ellipsoid),
          length0_(meridian_.Length(origin_.latitude)) {}

    std::string GetMethodName() const override { return "Cassini Soldner"; }

    GridPoint Forward(GeographicPoint point) const override {
        const double cosLatitude = std::cos(point.latitude);
        const double tangent = std::tan(point.latitude);
        const double nu = PrimeVerticalRadius(GetEllipsoid(), point.latitude);
        // Wrapped, since the series holds for small differences: from 179 to -179 degrees is 2,
        // not -358.
        const double a = WrapLongitude(point.longitude - origin_.longitude) * cosLatitude;
        const double a2 = a * a;
        const double t = tangent * tangent;
        const double c = GetEllipsoid().ep2 * cosLatitude * cosLatitude;
        return {origin_.easting + nu * a * (1 - t * a2 / 6 - (8 - t + 8 * c) * t * a2 * a2 / 120),
                origin_.northing + meridian_.Length(point.latitude) - length0_ +
                    nu * tangent * a2 * (0.5 + (5 - t + 6 * c) * a2 / 24)};
    }

    /// The published series is some centimetres off far from the meridian: what `Forward` makes of the result corrects
    /// it.
    GeographicPoint Inverse(GridPoint point) const override {
        constexpr int MaxPasses = 50;
        constexpr double Tolerance = 1e-6; // metres
        GeographicPoint result = InverseSeries(point);
        for (int pass = 0; pass < MaxPasses; ++pass) {
            const GridPoint reached = Forward(result);
            const double eastingError = point.easting - reached.easting;
            const double northingError = point.northing - reached.northing;
            // Tested ahead of the correction, so that the result returned is the very one that was
            // checked. NaN fails the comparison and ends in the NaN after the loop.
            if (std::abs(eastingError) < Tolerance && std::abs(northingError) < Tolerance) {
                return {result.latitude, WrapLongitude(result.longitude)};
            }
            // Metres to radians: 1 m of northing is about 1.6e-7 on the Earth. Each axis is
            // corrected by itself, and what one does to the other is left to the next pass.
            result.latitude += northingError / MeridianRadius(GetEllipsoid(), result.latitude);
            result.longitude += eastingError / ParallelRadius(GetEllipsoid(), result.latitude);
        }
        return {std::numeric_limits<double>::quiet_NaN(), std::numeric_limits<double>::quiet_NaN()};
    }

    // Markers instead of numbers, which callers have to test for before calculating.
    GridFactors FactorsAt(GeographicPoint) const override { return {App::NullValue, App::NullValue}; }

    // Unlike FactorsAt, this reports success with neutral values, so that reductions leave
    // directions and lengths unchanged.
    bool PointScaleAndConvergence(double, double, double &convergence, double &pointScale) const override {
        convergence = 0;
        pointScale = 1;
        return true;
    }
    double LineScaleFactor(double, double, double, double) const override { return 1; }

  private:
    GeographicPoint InverseSeries(GridPoint point) const {
        // The latitude at which the central meridian has the point's northing. For a point on that
        // meridian d is 0, and the series returns this latitude and the origin's longitude.
        const double footLatitude = meridian_.Latitude(length0_ + point.northing - origin_.northing);
        const double tangent = std::tan(footLatitude);
        const double t = tangent * tangent;
        const double nu = PrimeVerticalRadius(GetEllipsoid(), footLatitude);
        const double rho = MeridianRadius(GetEllipsoid(), footLatitude);
        const double d = (point.easting - origin_.easting) / nu;
        const double d2 = d * d;
        return {footLatitude - nu * tangent / rho * d2 * (0.5 - (1 + 3 * t) * d2 / 24),
                origin_.longitude + d * (1 - t * d2 / 3 + (1 + 3 * t) * t * d2 * d2 / 15) / std::cos(footLatitude)};
    }

    // Has to stay ahead of length0_, whose initialiser uses it: members are initialised in the
    // order of declaration.
    MeridianArc meridian_;
    double length0_; ///< of the meridian up to the origin
};

std::unique_ptr<Projection> MakeCS_Projection(const Projection::Definition &definition) {
    return std::make_unique<CS_Projection>(definition);
}

} // namespace Domain::EPSG
