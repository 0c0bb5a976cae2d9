/*
 * Maps the ellipsoid around one pole onto a plane and back. The constructor reduces the three
 * variants to the same two things, the pole with its grid coordinates and a radius, so that the
 * conversions needn't tell them apart. Forward turns the latitude into a distance from the pole
 * and the longitude into a direction, and Inverse undoes both. No member changes after
 * construction.
 */
#include "epsg/projections/ellipsoid_functions.h"
#include "epsg/projections/projection_method.h"

namespace Domain::EPSG {

/// Polar stereographic: EPSG Guidance Note 7-2, methods 9810 (variant A: scale factor at the pole), 9829 (B: standard
/// parallel) and 9830 (C: as B, with the grid's origin on the standard parallel).
class PS_Projection final : public ProjectionMethod<PS_Projection> {
  public:
    // The order matters: PoleOf is static because it runs before the base exists, towardsPole_
    // then reads origin_, and the body calls DistanceFactor, which needs towardsPole_.
    explicit PS_Projection(const Definition &definition)
        : ProjectionMethod(definition, PoleOf(definition)), methodCode_(definition.methodCode),
          towardsPole_(origin_.latitude < 0 ? -1 : 1),
          toGeographic_(LatitudeSeries::ConformalToGeographic(definition.ellipsoid.n)) {
        const EllipsoidConstants &ellipsoid = definition.ellipsoid;
        if (methodCode_ == MethodCode::PolarStereographicA) {
            const double e = ellipsoid.e;
            // DistanceFactor is 1 on the equator, so this is the equator's distance from the pole
            // on the map. With e = 0 the root is 1, which leaves 2 a times the scale factor.
            radius_ = 2 * ellipsoid.a * definition[ParmCode::ScaleFactorAtNaturalOrigin] /
                      std::sqrt(std::pow(1 + e, 1 + e) * std::pow(1 - e, 1 - e));
        } else {
            const double parallel = definition[ParmCode::LatitudeOfStandardParallel];
            // Makes the scale 1 on the standard parallel: its distance from the pole on the map
            // becomes its own radius on the ellipsoid.
            radius_ = ParallelRadius(ellipsoid, parallel) / DistanceFactor(parallel);
        }
    }

    std::string GetMethodName() const override {
        return std::string("Polar Stereographic Variant ") + (methodCode_ == MethodCode::PolarStereographicA   ? "A"
                                                              : methodCode_ == MethodCode::PolarStereographicB ? "B"
                                                                                                               : "C");
    }

    GridPoint Forward(GeographicPoint point) const override {
        const double distance = radius_ * DistanceFactor(point.latitude);
        const double difference = point.longitude - origin_.longitude;
        // At the origin's longitude a point lies straight below a north pole, but straight above a
        // south pole.
        return {origin_.easting + distance * std::sin(difference),
                origin_.northing - towardsPole_ * distance * std::cos(difference)};
    }

    GeographicPoint Inverse(GridPoint point) const override {
        const double x = point.easting - origin_.easting;
        const double y = towardsPole_ * (origin_.northing - point.northing);
        // The quotient is the distance factor again: 0 gives 90 degrees, the pole, and 1 gives 0,
        // the equator.
        const double conformal = std::numbers::pi / 2 - 2 * std::atan(std::hypot(x, y) / radius_);
        return {towardsPole_ * toGeographic_.Convert(conformal), WrapLongitude(origin_.longitude + std::atan2(x, y))};
    }

    GridFactors FactorsAt(GeographicPoint point) const override {
        // Wrapped, unlike in Forward, because the angle itself is the result. 10 degrees west of
        // the origin gives +10 in the north and -10 in the south.
        return {-towardsPole_ * WrapLongitude(point.longitude - origin_.longitude),
                radius_ * DistanceFactor(point.latitude) / ParallelRadius(GetEllipsoid(), point.latitude)};
    }

  private:
    /// With the coordinates of the pole.
    static ProjectionOrigin PoleOf(const Definition &definition) {
        if (definition.methodCode == MethodCode::PolarStereographicA) {
            return definition.GetNaturalOrigin();
        }
        const double parallel = definition[ParmCode::LatitudeOfStandardParallel];
        const double pole = std::copysign(std::numbers::pi / 2, parallel);
        const double longitude = definition[ParmCode::LongitudeOfOrigin];
        if (definition.methodCode == MethodCode::PolarStereographicB) {
            return {pole, longitude, definition[ParmCode::FalseEasting], definition[ParmCode::FalseNorthing]};
        }
        // The given northing belongs to the standard parallel. The pole lies one parallel radius
        // above it in the north and below it in the south, which Forward takes off again.
        return {pole, longitude, definition[ParmCode::EastingAtFalseOrigin],
                definition[ParmCode::NorthingAtFalseOrigin] +
                    std::copysign(ParallelRadius(definition.ellipsoid, parallel), parallel)};
    }

    /// Grows from 0 at the pole of the projection.
    double DistanceFactor(double latitude) const {
        // Mirrors the south onto the north, so that one formula serves both poles.
        const double sine = towardsPole_ * std::sin(latitude);
        const double e = GetEllipsoid().e;
        return std::cos(latitude) / (1 + sine) * std::exp(e * std::atanh(e * sine));
    }

    int methodCode_;
    double towardsPole_; ///< 1 for the north pole, -1 for the south pole
    double radius_;      ///< metres on the map per distance factor
    LatitudeSeries toGeographic_;
};

std::unique_ptr<Projection> MakePS_Projection(const Projection::Definition &definition) {
    return std::make_unique<PS_Projection>(definition);
}

} // namespace Domain::EPSG
