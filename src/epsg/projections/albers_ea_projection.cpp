#include "epsg/projections/ellipsoid_functions.h"
#include "epsg/projections/projection_method.h"

namespace Domain::EPSG {

/// Albers equal area: EPSG Guidance Note 7-2, method 9822. Its alpha is 2 (R / a)^2 sin(beta), with the radius R and
/// the latitude beta of the sphere of equal surface.
class Albers_EA_Projection final : public ProjectionMethod<Albers_EA_Projection> {
  public:
    explicit Albers_EA_Projection(const Definition &definition)
        : ProjectionMethod(definition, definition.GetFalseOrigin()),
          toAuthalic_(LatitudeSeries::GeographicToAuthalic(definition.ellipsoid.n)),
          toGeographic_(LatitudeSeries::AuthalicToGeographic(definition.ellipsoid.n)),
          sphereRadius_(AuthalicRadius(definition.ellipsoid)) {
        const double latitude1 = definition[ParmCode::LatitudeOfStandardParallel1];
        const double latitude2 = definition[ParmCode::LatitudeOfStandardParallel2];
        const double radius1 = ParallelRadius(definition.ellipsoid, latitude1) / sphereRadius_;
        const double radius2 = ParallelRadius(definition.ellipsoid, latitude2) / sphereRadius_;
        const double sine1 = std::sin(toAuthalic_.Convert(latitude1));
        n_ = (radius1 * radius1 - radius2 * radius2) / (2 * (std::sin(toAuthalic_.Convert(latitude2)) - sine1));
        c_ = radius1 * radius1 + 2 * n_ * sine1;
        apexNorthing_ = origin_.northing + Radius(origin_.latitude);
    }

    std::string GetMethodName() const override { return "Albers Equal Area"; }

    GridPoint Forward(GeographicPoint point) const override {
        const double radius = Radius(point.latitude);
        const double theta = n_ * WrapLongitude(point.longitude - origin_.longitude);
        return {origin_.easting + radius * std::sin(theta), apexNorthing_ - radius * std::cos(theta)};
    }

    GeographicPoint Inverse(GridPoint point) const override {
        // Both are negative for a cone that opens to the north.
        const double x = std::copysign(1, n_) * (point.easting - origin_.easting);
        const double y = std::copysign(1, n_) * (apexNorthing_ - point.northing);
        const double radius = std::hypot(x, y) * n_ / sphereRadius_;
        return {toGeographic_.Convert(std::asin((c_ - radius * radius) / (2 * n_))),
                WrapLongitude(origin_.longitude + std::atan2(x, y) / n_)};
    }

    /// The scale is that along the parallel.
    GridFactors FactorsAt(GeographicPoint point) const override {
        return {-n_ * WrapLongitude(point.longitude - origin_.longitude),
                Radius(point.latitude) * n_ / ParallelRadius(GetEllipsoid(), point.latitude)};
    }

  private:
    /// Of the parallel on the map; negative for a cone that opens to the north.
    double Radius(double latitude) const {
        return sphereRadius_ * std::sqrt(c_ - 2 * n_ * std::sin(toAuthalic_.Convert(latitude))) / n_;
    }

    LatitudeSeries toAuthalic_;
    LatitudeSeries toGeographic_;
    double sphereRadius_;
    double n_ = 0; ///< cone constant
    double c_ = 0;
    double apexNorthing_ = 0;
};

std::unique_ptr<Projection> MakeAlbers_EA_Projection(const Projection::Definition &definition) {
    return std::make_unique<Albers_EA_Projection>(definition);
}

} // namespace Domain::EPSG
