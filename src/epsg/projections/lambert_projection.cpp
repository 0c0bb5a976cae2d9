/*
 * Maps geographic coordinates to the plane of an unrolled cone and back. The constructor boils the
 * cases of one and two standard parallels down to a cone constant, a signed radius and the
 * northing of the apex, after which forward, inverse and factors share the same formulas. A radius
 * on the map comes from the isometric latitude through an exponential, which the inverse undoes
 * with a logarithm.
 */
#include "epsg/projections/ellipsoid_functions.h"
#include "epsg/projections/projection_method.h"

namespace Domain::EPSG {

/// Lambert conic conformal with one or two standard parallels: EPSG Guidance Note 7-2, methods 9801 and 9802.
class Lambert_Projection final : public ProjectionMethod<Lambert_Projection> {
  public:
    // The two cases read their origin from different parameters, and an absent parameter reads as
    // 0, so this choice has to agree with hasTwoParallels_.
    explicit Lambert_Projection(const Definition &definition)
        : ProjectionMethod(definition, definition.methodCode == MethodCode::LambertConic2SP
                                           ? definition.GetFalseOrigin()
                                           : definition.GetNaturalOrigin()),
          hasTwoParallels_(definition.methodCode == MethodCode::LambertConic2SP),
          toGeographic_(LatitudeSeries::ConformalToGeographic(definition.ellipsoid.n)) {
        const EllipsoidConstants &ellipsoid = definition.ellipsoid;
        double radius = 0; // of the first parallel, on the ellipsoid
        double isometric = 0;
        if (hasTwoParallels_) {
            const double latitude1 = definition[ParmCode::LatitudeOfStandardParallel1];
            const double latitude2 = definition[ParmCode::LatitudeOfStandardParallel2];
            radius = ParallelRadius(ellipsoid, latitude1);
            isometric = IsometricLatitude(ellipsoid, latitude1);
            // The radius on the map falls as exp(-n_ q) with the isometric latitude q, so the
            // ratio of the two radii gives n_. The parallels have to differ: equal ones give 0 /
            // 0.
            n_ = std::log(radius / ParallelRadius(ellipsoid, latitude2)) /
                 (IsometricLatitude(ellipsoid, latitude2) - isometric);
        } else {
            radius = ParallelRadius(ellipsoid, origin_.latitude) * definition[ParmCode::ScaleFactorAtNaturalOrigin];
            isometric = IsometricLatitude(ellipsoid, origin_.latitude);
            n_ = std::sin(origin_.latitude);
        }
        radiusAtEquator_ = radius / n_ * std::exp(n_ * isometric);
        // Radius() reads n_ and radiusAtEquator_, so both have to be set by now.
        northingOfApex_ = origin_.northing + Radius(origin_.latitude);
    }

    std::string GetMethodName() const override {
        return std::string("Lambert Conic Conformal Projection ") + (hasTwoParallels_ ? "SP2" : "SP1");
    }

    GridPoint Forward(GeographicPoint point) const override {
        const double radius = Radius(point.latitude);
        // With n_ = -0.5, a point 0.1 radians east of the origin gets theta = -0.05. Its radius is
        // negative too, so the easting still grows.
        const double theta = n_ * WrapLongitude(point.longitude - origin_.longitude);
        return {origin_.easting + radius * std::sin(theta), northingOfApex_ - radius * std::cos(theta)};
    }

    GeographicPoint Inverse(GridPoint point) const override {
        // Both are negative for a cone that opens to the north.
        const double x = std::copysign(1, n_) * (point.easting - origin_.easting);
        const double y = std::copysign(1, n_) * (northingOfApex_ - point.northing);
        const double isometric = std::log(std::abs(radiusAtEquator_) / std::hypot(x, y)) / n_;
        // The arctangent gives theta; dividing by n_ makes it a difference of longitudes again.
        return {toGeographic_.Convert(ConformalLatitude(isometric)),
                WrapLongitude(origin_.longitude + std::atan2(x, y) / n_)};
    }

    GridFactors FactorsAt(GeographicPoint point) const override {
        // The scale is positive, as Radius() and n_ have the same sign.
        return {-n_ * WrapLongitude(point.longitude - origin_.longitude),
                Radius(point.latitude) * n_ / ParallelRadius(GetEllipsoid(), point.latitude)};
    }

  private:
    /// Of the parallel on the map; negative for a cone that opens to the north.
    double Radius(double latitude) const {
        return radiusAtEquator_ * std::exp(-n_ * IsometricLatitude(GetEllipsoid(), latitude));
    }

    bool hasTwoParallels_;
    LatitudeSeries toGeographic_;
    double n_ = 0; ///< cone constant
    double radiusAtEquator_ = 0;
    double northingOfApex_ = 0;
};

std::unique_ptr<Projection> MakeLambert_Projection(const Projection::Definition &definition) {
    return std::make_unique<Lambert_Projection>(definition);
}

} // namespace Domain::EPSG
