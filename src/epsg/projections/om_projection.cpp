#include "epsg/projections/ellipsoid_functions.h"
#include "epsg/projections/projection_method.h"

#include <algorithm>

namespace Domain::EPSG {

/// Hotine oblique Mercator: EPSG Guidance Note 7-2, methods 9812 (variant A: false coordinates at the natural origin,
/// where the initial line meets the aposphere's equator) and 9815 (B: at the projection centre).
class OM_Projection final : public ProjectionMethod<OM_Projection> {
  public:
    explicit OM_Projection(const Definition &definition)
        : ProjectionMethod(definition, CentreOf(definition)),
          isVariantB_(definition.methodCode == MethodCode::HotineObliqueMercatorB),
          toGeographic_(LatitudeSeries::ConformalToGeographic(definition.ellipsoid.n)) {
        const EllipsoidConstants &ellipsoid = definition.ellipsoid;
        const double azimuth = definition[ParmCode::AzimuthOfInitialLine];
        const double skew = definition[ParmCode::AngleFromRectifiedToSkewGrid];
        sinSkew_ = std::sin(skew);
        cosSkew_ = std::cos(skew);

        const double cos2 = std::cos(origin_.latitude) * std::cos(origin_.latitude);
        const double sin2 = 1 - cos2;
        b_ = std::sqrt(1 + ellipsoid.ep2 * cos2 * cos2);
        a_ = ellipsoid.a * b_ * definition[ParmCode::ScaleFactorOnInitialLine] * std::sqrt(1 - ellipsoid.e2) /
             (1 - ellipsoid.e2 * sin2);
        // Rounding takes it below 1 for a centre on the equator.
        const double d = std::max(1.0, b_ * std::sqrt((1 - ellipsoid.e2) / (cos2 * (1 - ellipsoid.e2 * sin2))));
        const double g = std::copysign(std::sqrt(d * d - 1), origin_.latitude);
        shift_ = std::asinh(g) - b_ * IsometricLatitude(ellipsoid, origin_.latitude);
        sinGamma0_ = std::sin(azimuth) / d;
        cosGamma0_ = std::sqrt(1 - sinGamma0_ * sinGamma0_);
        // As arcsin(g tan(gamma0)), but exact at an azimuth of 90 degrees, too.
        longitude0_ = origin_.longitude - std::atan2(g * sinGamma0_, std::abs(std::cos(azimuth))) / b_;

        if (isVariantB_) {
            centreU_ = ToSkewGrid({origin_.latitude, origin_.longitude}).u;
        }
    }

    std::string GetMethodName() const override {
        return std::string("Hotine Oblique Mercator Variant ") + (isVariantB_ ? "B" : "A");
    }

    GridPoint Forward(GeographicPoint point) const override {
        const SkewPoint skew = ToSkewGrid(point);
        const double u = skew.u - centreU_;
        return {origin_.easting + skew.v * cosSkew_ + u * sinSkew_,
                origin_.northing + u * cosSkew_ - skew.v * sinSkew_};
    }

    GeographicPoint Inverse(GridPoint point) const override {
        const double x = point.easting - origin_.easting;
        const double y = point.northing - origin_.northing;
        const double v = (x * cosSkew_ - y * sinSkew_) * b_ / a_;
        const double u = (x * sinSkew_ + y * cosSkew_ + centreU_) * b_ / a_;
        const double s = -std::sinh(v);
        const double sinU = std::sin(u);
        const double sine = (sinU * cosGamma0_ + s * sinGamma0_) / std::cosh(v);
        return {toGeographic_.Convert(ConformalLatitude((std::atanh(sine) - shift_) / b_)),
                WrapLongitude(longitude0_ - std::atan2(s * cosGamma0_ - sinU * sinGamma0_, std::cos(u)) / b_)};
    }

    GridFactors FactorsAt(GeographicPoint point) const override {
        const double isometric = b_ * IsometricLatitude(GetEllipsoid(), point.latitude) + shift_;
        const double difference = b_ * WrapLongitude(point.longitude - longitude0_);
        const double s = std::sinh(isometric);
        const double t = std::cosh(isometric);
        const double sine = (s * sinGamma0_ - std::sin(difference) * cosGamma0_) / t;
        // How v and u grow along the meridian: the derivatives of `ToSkewGrid`, without a common factor.
        const double dv = -(sinGamma0_ + std::sin(difference) * s * cosGamma0_);
        const double du = std::cos(difference) * t * cosGamma0_;
        return {std::atan2(dv * cosSkew_ + du * sinSkew_, du * cosSkew_ - dv * sinSkew_),
                a_ / (t * std::sqrt(1 - sine * sine) * ParallelRadius(GetEllipsoid(), point.latitude))};
    }

  private:
    static ProjectionOrigin CentreOf(const Definition &definition) {
        const bool isVariantB = definition.methodCode == MethodCode::HotineObliqueMercatorB;
        return {definition[ParmCode::LatitudeOfProjectionCentre], definition[ParmCode::LongitudeOfProjectionCentre],
                definition[isVariantB ? ParmCode::EastingAtProjectionCentre : ParmCode::FalseEasting],
                definition[isVariantB ? ParmCode::NorthingAtProjectionCentre : ParmCode::FalseNorthing]};
    }

    struct SkewPoint {
        double v; ///< across the initial line
        double u; ///< along it, from the natural origin
    };

    SkewPoint ToSkewGrid(GeographicPoint point) const {
        const double isometric = b_ * IsometricLatitude(GetEllipsoid(), point.latitude) + shift_;
        const double difference = b_ * WrapLongitude(point.longitude - longitude0_);
        const double s = std::sinh(isometric);
        const double sinDifference = std::sin(difference);
        const double sine = (s * sinGamma0_ - sinDifference * cosGamma0_) / std::cosh(isometric);
        return {-a_ / b_ * std::atanh(sine),
                a_ / b_ * std::atan2(s * cosGamma0_ + sinDifference * sinGamma0_, std::cos(difference))};
    }

    bool isVariantB_;
    LatitudeSeries toGeographic_;
    double sinSkew_ = 0; ///< of the angle from the rectified to the skew grid
    double cosSkew_ = 0;
    double a_ = 0; ///< the published constants A and B
    double b_ = 0;
    double shift_ = 0;     ///< the logarithm of the published constant H
    double sinGamma0_ = 0; ///< of the initial line's azimuth at the natural origin
    double cosGamma0_ = 0;
    double longitude0_ = 0; ///< of the natural origin
    double centreU_ = 0;    ///< of the projection centre; 0 in variant A
};

std::unique_ptr<Projection> MakeOM_Projection(const Projection::Definition &definition) {
    return std::make_unique<OM_Projection>(definition);
}

} // namespace Domain::EPSG
