/*
 * Maps longitude linearly to easting and isometric latitude to northing, both multiplied by one
 * radius. The variants differ only in how the constructor gets that radius; forward, inverse and
 * factors don't ask for the variant. A pole has an infinite northing, which the single-point
 * conversions of the base class report as a failure.
 */
#include "epsg/projections/ellipsoid_functions.h"
#include "epsg/projections/projection_method.h"

#include <limits>

namespace Domain::EPSG {

/// Mercator with a scale factor on the equator (variant A) or a standard parallel (B): EPSG Guidance Note 7-2, methods
/// 9804 and 9805.
class Mercator_Projection final : public ProjectionMethod<Mercator_Projection> {
  public:
    explicit Mercator_Projection(const Definition &definition)
        : ProjectionMethod(definition, definition.GetNaturalOrigin()),
          isVariantB_(definition.methodCode == MethodCode::MercatorB),
          toGeographic_(LatitudeSeries::ConformalToGeographic(definition.ellipsoid.n)),
          radius_(isVariantB_ ? ParallelRadius(definition.ellipsoid, definition[ParmCode::LatitudeOfStandardParallel1])
                              : definition.ellipsoid.a * definition[ParmCode::ScaleFactorAtNaturalOrigin]) {}

    std::string GetMethodName() const override { return std::string("Mercator Variant ") + (isVariantB_ ? "B" : "A"); }

    GridPoint Forward(GeographicPoint point) const override {
        // Eastings go on beyond the antimeridian, but those of a CRS across it don't start again on the other side.
        double difference = point.longitude - origin_.longitude;
        // In degrees: with the origin at 150, a longitude of -170 differs by -320 and becomes 40;
        // with the origin at -150, 170 differs by 320 and becomes -40. With the origin at 0, 190
        // stays 190.
        if (difference < -std::numbers::pi) {
            difference += 2 * std::numbers::pi;
        } else if (difference > std::numbers::pi && point.longitude <= std::numbers::pi) {
            difference -= 2 * std::numbers::pi;
        }
        const bool isPole = std::abs(point.latitude) >= std::numbers::pi / 2;
        const double isometric =
            isPole ? std::numeric_limits<double>::infinity() : IsometricLatitude(GetEllipsoid(), point.latitude);
        return {origin_.easting + radius_ * difference, origin_.northing + radius_ * isometric};
    }

    GeographicPoint Inverse(GridPoint point) const override {
        return {toGeographic_.Convert(ConformalLatitude((point.northing - origin_.northing) / radius_)),
                WrapLongitude(origin_.longitude + (point.easting - origin_.easting) / radius_)};
    }

    GridFactors FactorsAt(GeographicPoint point) const override {
        // Meridians run along grid north, hence no convergence. At the equator variant A gives
        // just its scale factor.
        return {0, radius_ / ParallelRadius(GetEllipsoid(), point.latitude)};
    }

    // A straight line on this grid is a rhumb line, and the scale is averaged along it instead of
    // being taken from the geodesic as in the base class.
    double LineScaleFactor(double easting1, double northing1, double easting2, double northing2) const override {
        return SimpsonLineScaleFactor(easting1, northing1, easting2, northing2);
    }

  private:
    // Has to stay ahead of radius_, whose initializer reads it: members are initialized in the
    // order of their declaration.
    bool isVariantB_;
    LatitudeSeries toGeographic_;
    double radius_; ///< of the equator on the map
};

std::unique_ptr<Projection> MakeMercator_Projection(const Projection::Definition &definition) {
    return std::make_unique<Mercator_Projection>(definition);
}

} // namespace Domain::EPSG
