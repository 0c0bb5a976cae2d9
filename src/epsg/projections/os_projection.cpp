#include "epsg/projections/ellipsoid_functions.h"
#include "epsg/projections/projection_method.h"

namespace Domain::EPSG {

/// Oblique stereographic: the ellipsoid goes to a conformal sphere (EPSG Guidance Note 7-2, method 9809), and that to
/// the plane (Snyder 1987, chapter 21).
class OS_Projection final : public ProjectionMethod<OS_Projection> {
  public:
    explicit OS_Projection(const Definition &definition)
        : ProjectionMethod(definition, definition.GetNaturalOrigin()),
          toGeographic_(LatitudeSeries::ConformalToGeographic(definition.ellipsoid.n)) {
        const EllipsoidConstants &ellipsoid = definition.ellipsoid;
        const double cos2 = std::cos(origin_.latitude) * std::cos(origin_.latitude);
        n_ = std::sqrt(1 + ellipsoid.ep2 * cos2 * cos2);
        sinChi0_ = std::sin(origin_.latitude) / n_;
        cosChi0_ = std::sqrt(1 - sinChi0_ * sinChi0_);
        shift_ = std::atanh(sinChi0_) - n_ * IsometricLatitude(ellipsoid, origin_.latitude);
        diameter_ =
            2 * definition[ParmCode::ScaleFactorAtNaturalOrigin] *
            std::sqrt(MeridianRadius(ellipsoid, origin_.latitude) * PrimeVerticalRadius(ellipsoid, origin_.latitude));
    }

    std::string GetMethodName() const override { return "Oblique Stereographic"; }

    GridPoint Forward(GeographicPoint point) const override {
        const SpherePoint p = ToSphere(point);
        const double b = 1 + p.sinChi * sinChi0_ + p.cosChi * cosChi0_ * p.cosDifference;
        return {origin_.easting + diameter_ * p.cosChi * p.sinDifference / b,
                origin_.northing + diameter_ * (p.sinChi * cosChi0_ - p.cosChi * sinChi0_ * p.cosDifference) / b};
    }

    GeographicPoint Inverse(GridPoint point) const override {
        const double x = (point.easting - origin_.easting) / diameter_;
        const double y = (point.northing - origin_.northing) / diameter_;
        // Of the angle at the sphere's centre, whose half has the tangent sqrt(x2 + y2).
        const double secant2 = 1 + x * x + y * y;
        const double cosine = 2 / secant2 - 1;
        const double sinChi = cosine * sinChi0_ + 2 * y / secant2 * cosChi0_;
        const double difference = std::atan2(2 * x / secant2, cosChi0_ * cosine - 2 * y / secant2 * sinChi0_);
        return {toGeographic_.Convert(ConformalLatitude((std::atanh(sinChi) - shift_) / n_)),
                WrapLongitude(origin_.longitude + difference / n_)};
    }

    GridFactors FactorsAt(GeographicPoint point) const override {
        const SpherePoint p = ToSphere(point);
        const double b = 1 + p.sinChi * sinChi0_ + p.cosChi * cosChi0_ * p.cosDifference;
        return {-std::atan2(p.sinDifference * (p.sinChi + sinChi0_),
                            p.cosChi * cosChi0_ + (1 + p.sinChi * sinChi0_) * p.cosDifference),
                diameter_ * n_ * p.cosChi / (b * ParallelRadius(GetEllipsoid(), point.latitude))};
    }

  private:
    struct SpherePoint {
        double sinChi; ///< of the latitude
        double cosChi;
        double sinDifference; ///< of the longitude from the origin
        double cosDifference;
    };

    SpherePoint ToSphere(GeographicPoint point) const {
        const double isometric = n_ * IsometricLatitude(GetEllipsoid(), point.latitude) + shift_;
        const double difference = n_ * WrapLongitude(point.longitude - origin_.longitude);
        return {std::tanh(isometric), 1 / std::cosh(isometric), std::sin(difference), std::cos(difference)};
    }

    LatitudeSeries toGeographic_;
    double n_ = 0;       ///< longitudes on the sphere per longitude on the ellipsoid
    double shift_ = 0;   ///< between the isometric latitudes; half the logarithm of the published constant c
    double sinChi0_ = 0; ///< of the origin's latitude on the sphere
    double cosChi0_ = 0;
    double diameter_ = 0; ///< of the sphere, at the scale of the map
};

std::unique_ptr<Projection> MakeOS_Projection(const Projection::Definition &definition) {
    return std::make_unique<OS_Projection>(definition);
}

} // namespace Domain::EPSG
