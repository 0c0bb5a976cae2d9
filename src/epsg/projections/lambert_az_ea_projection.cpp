#include "epsg/projections/ellipsoid_functions.h"
#include "epsg/projections/projection_method.h"

namespace Domain::EPSG {

/// Lambert azimuthal equal area: EPSG Guidance Note 7-2, method 9820, through the sphere of equal surface. With
/// latitudes on that sphere from a series, the oblique formulas hold at the poles, too.
class Lambert_Az_EA_Projection final : public ProjectionMethod<Lambert_Az_EA_Projection> {
  public:
    explicit Lambert_Az_EA_Projection(const Definition &definition)
        : ProjectionMethod(definition, definition.GetNaturalOrigin()),
          toAuthalic_(LatitudeSeries::GeographicToAuthalic(definition.ellipsoid.n)),
          toGeographic_(LatitudeSeries::AuthalicToGeographic(definition.ellipsoid.n)),
          sphereRadius_(AuthalicRadius(definition.ellipsoid)) {
        const double beta0 = toAuthalic_.Convert(origin_.latitude);
        sinBeta0_ = std::sin(beta0);
        cosBeta0_ = std::cos(beta0);
        d_ = ParallelRadius(definition.ellipsoid, origin_.latitude) / (sphereRadius_ * cosBeta0_);
        // The quotient of two radii that vanish.
        constexpr double Pole = 1e-10;
        if (cosBeta0_ < Pole) {
            cosBeta0_ = 0;
            d_ = 1;
        }
    }

    std::string GetMethodName() const override { return "Lambert Azimuthal Equal Area"; }

    GridPoint Forward(GeographicPoint point) const override {
        const SpherePoint p = ToSphere(point);
        const double b = sphereRadius_ * std::sqrt(2 / (1 + p.towardsOrigin));
        return {origin_.easting + b * d_ * p.east, origin_.northing + b / d_ * p.north};
    }

    GeographicPoint Inverse(GridPoint point) const override {
        const double x = (point.easting - origin_.easting) / (d_ * sphereRadius_);
        const double y = (point.northing - origin_.northing) * d_ / sphereRadius_;
        // Of half the angle at the sphere's centre, c: the distance on the map is 2 sin(c / 2).
        const double sine2 = (x * x + y * y) / 4;
        const double cosine = std::sqrt(1 - sine2);
        const double east = x * cosine;
        const double north = y * cosine;
        const double towardsOrigin = 1 - 2 * sine2;
        const double towardsEquator = towardsOrigin * cosBeta0_ - north * sinBeta0_;
        const double beta = std::atan2(towardsOrigin * sinBeta0_ + north * cosBeta0_, std::hypot(east, towardsEquator));
        return {toGeographic_.Convert(beta), WrapLongitude(origin_.longitude + std::atan2(east, towardsEquator))};
    }

    /// The scale is that along the parallel.
    GridFactors FactorsAt(GeographicPoint point) const override {
        const SpherePoint p = ToSphere(point);
        const double b = std::sqrt(2 / (1 + p.towardsOrigin));
        const double shrink = 1 / (2 * (1 + p.towardsOrigin)); // of b, per step of the point towards the origin

        // Steps of the sphere's unit vector along the meridian and along the parallel.
        const auto mapStep = [&](double east, double north, double towardsOrigin) {
            return GridPoint{d_ * b * (east - p.east * shrink * towardsOrigin),
                             b / d_ * (north - p.north * shrink * towardsOrigin)};
        };
        const GridPoint meridian =
            mapStep(-p.sinBeta * p.sinDifference, cosBeta0_ * p.cosBeta + sinBeta0_ * p.sinBeta * p.cosDifference,
                    sinBeta0_ * p.cosBeta - cosBeta0_ * p.sinBeta * p.cosDifference);
        const GridPoint parallel = mapStep(p.cosDifference, sinBeta0_ * p.sinDifference, -cosBeta0_ * p.sinDifference);
        return {std::atan2(meridian.easting, meridian.northing), std::hypot(parallel.easting, parallel.northing) *
                                                                     sphereRadius_ * p.cosBeta /
                                                                     ParallelRadius(GetEllipsoid(), point.latitude)};
    }

  private:
    /// A point on the sphere of radius 1: its latitude, its longitude from the origin, and the point in the axes of the
    /// origin.
    struct SpherePoint {
        double sinBeta;
        double cosBeta;
        double sinDifference;
        double cosDifference;
        double east;
        double north;
        double towardsOrigin;
    };

    SpherePoint ToSphere(GeographicPoint point) const {
        const double beta = toAuthalic_.Convert(point.latitude);
        const double difference = point.longitude - origin_.longitude;
        SpherePoint p{std::sin(beta), std::cos(beta), std::sin(difference), std::cos(difference), 0, 0, 0};
        p.east = p.cosBeta * p.sinDifference;
        p.north = cosBeta0_ * p.sinBeta - sinBeta0_ * p.cosBeta * p.cosDifference;
        p.towardsOrigin = sinBeta0_ * p.sinBeta + cosBeta0_ * p.cosBeta * p.cosDifference;
        return p;
    }

    LatitudeSeries toAuthalic_;
    LatitudeSeries toGeographic_;
    double sphereRadius_;
    double sinBeta0_ = 0; ///< of the origin's latitude on the sphere
    double cosBeta0_ = 0;
    double d_ = 0; ///< keeps the scale at the origin the same in all directions
};

std::unique_ptr<Projection> MakeLambert_Az_EA_Projection(const Projection::Definition &definition) {
    return std::make_unique<Lambert_Az_EA_Projection>(definition);
}

} // namespace Domain::EPSG
