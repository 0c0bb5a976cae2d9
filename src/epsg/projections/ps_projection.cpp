#include "epsg/projections/ellipsoid_functions.h"
#include "epsg/projections/projection_method.h"

namespace Domain::EPSG {

/// Polar stereographic: EPSG Guidance Note 7-2, methods 9810 (variant A: scale factor at the pole), 9829 (B: standard
/// parallel) and 9830 (C: as B, with the grid's origin on the standard parallel).
class PS_Projection final : public ProjectionMethod<PS_Projection> {
  public:
    explicit PS_Projection(const Definition &definition)
        : ProjectionMethod(definition), toGeographic_(LatitudeSeries::ConformalToGeographic(definition.ellipsoid.n)) {
        const EllipsoidConstants &ellipsoid = definition.ellipsoid;
        if (definition.methodCode == MethodCode::PolarStereographicA) {
            variant_ = 'A';
            latitude0_ = definition[ParmCode::LatitudeOfNaturalOrigin];
            longitude0_ = definition[ParmCode::LongitudeOfNaturalOrigin];
            towardsPole_ = latitude0_ < 0 ? -1 : 1;
            const double e = ellipsoid.e;
            radius_ = 2 * ellipsoid.a * definition[ParmCode::ScaleFactorAtNaturalOrigin] /
                      std::sqrt(std::pow(1 + e, 1 + e) * std::pow(1 - e, 1 - e));
        } else {
            variant_ = definition.methodCode == MethodCode::PolarStereographicB ? 'B' : 'C';
            const double parallel = definition[ParmCode::LatitudeOfStandardParallel];
            longitude0_ = definition[ParmCode::LongitudeOfOrigin];
            towardsPole_ = parallel < 0 ? -1 : 1;
            latitude0_ = towardsPole_ * std::numbers::pi / 2;
            radius_ = ParallelRadius(ellipsoid, parallel) / DistanceFactor(parallel);
        }
        if (variant_ == 'C') {
            poleEasting_ = definition[ParmCode::EastingAtFalseOrigin];
            poleNorthing_ = definition[ParmCode::NorthingAtFalseOrigin] +
                            towardsPole_ * ParallelRadius(ellipsoid, definition[ParmCode::LatitudeOfStandardParallel]);
        } else {
            poleEasting_ = definition[ParmCode::FalseEasting];
            poleNorthing_ = definition[ParmCode::FalseNorthing];
        }
    }

    std::string GetMethodName() const override { return std::string("Polar Stereographic Variant ") + variant_; }
    double GetOriginLatitude() const override { return latitude0_; }
    double GetOriginLongitude() const override { return longitude0_; }

    GridPoint Forward(GeographicPoint point) const override {
        const double distance = radius_ * DistanceFactor(point.latitude);
        const double difference = point.longitude - longitude0_;
        return {poleEasting_ + distance * std::sin(difference),
                poleNorthing_ - towardsPole_ * distance * std::cos(difference)};
    }

    GeographicPoint Inverse(GridPoint point) const override {
        const double x = point.easting - poleEasting_;
        const double y = towardsPole_ * (poleNorthing_ - point.northing);
        const double conformal = std::numbers::pi / 2 - 2 * std::atan(std::hypot(x, y) / radius_);
        return {towardsPole_ * toGeographic_.Convert(conformal), WrapLongitude(longitude0_ + std::atan2(x, y))};
    }

    GridFactors FactorsAt(GeographicPoint point) const override {
        return {-towardsPole_ * WrapLongitude(point.longitude - longitude0_),
                radius_ * DistanceFactor(point.latitude) / ParallelRadius(GetEllipsoid(), point.latitude)};
    }

  private:
    /// Grows from 0 at the pole of the projection.
    double DistanceFactor(double latitude) const {
        const double sine = towardsPole_ * std::sin(latitude);
        const double e = GetEllipsoid().e;
        return std::cos(latitude) / (1 + sine) * std::exp(e * std::atanh(e * sine));
    }

    char variant_;
    double towardsPole_; ///< 1 for the north pole, -1 for the south pole
    double latitude0_;
    double longitude0_;
    double poleEasting_;
    double poleNorthing_;
    double radius_; ///< metres on the map per distance factor
    LatitudeSeries toGeographic_;
};

std::unique_ptr<Projection> MakePS_Projection(const Projection::Definition &definition) {
    return std::make_unique<PS_Projection>(definition);
}

} // namespace Domain::EPSG
