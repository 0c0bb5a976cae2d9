#pragma once

#include "epsg/entities/epsg_entities.h"
#include "epsg/projections/auxiliary_latitudes.h"

#include <cmath>
#include <numbers>

/// What the formulas of several map projections share. Angles are radians, lengths metres.
namespace Domain::EPSG {

/// Brings a longitude, or a difference of two, back into -pi to pi by one turn.
inline double WrapLongitude(double longitude) {
    constexpr double Turn = 2 * std::numbers::pi;
    return longitude > std::numbers::pi    ? longitude - Turn
           : longitude < -std::numbers::pi ? longitude + Turn
                                           : longitude;
}

/// Below this, the next two functions sum a short series: the standard ones take several times as long.
constexpr double SmallArgument = 0.1;

/// x + square x / 3 + square^2 x / 5 ...: the area tangent for the square of x, the arctangent for its negative.
inline double ArcSeries(double x, double square) {
    const double square2 = square * square;
    const double low = 1 + square * (1. / 3) + square2 * (1. / 5 + square * (1. / 7));
    const double high = 1. / 9 + square * (1. / 11) + square2 * (1. / 13 + square * (1. / 15));
    return x * (low + square2 * square2 * high);
}

inline double Atanh(double x) { return std::abs(x) < SmallArgument ? ArcSeries(x, x * x) : std::atanh(x); }

inline double Atan2(double y, double x) {
    if (std::abs(y) < SmallArgument * x) {
        const double quotient = y / x;
        return ArcSeries(quotient, -quotient * quotient);
    }
    return std::atan2(y, x);
}

/// Of curvature in the prime vertical: nu.
inline double PrimeVerticalRadius(const EllipsoidConstants &ellipsoid, double latitude) {
    const double sinLatitude = std::sin(latitude);
    return ellipsoid.a / std::sqrt(1 - ellipsoid.e2 * sinLatitude * sinLatitude);
}

/// Of curvature along the meridian: rho.
inline double MeridianRadius(const EllipsoidConstants &ellipsoid, double latitude) {
    const double sinLatitude = std::sin(latitude);
    const double w2 = 1 - ellipsoid.e2 * sinLatitude * sinLatitude;
    return ellipsoid.a * (1 - ellipsoid.e2) / (w2 * std::sqrt(w2));
}

/// Of the circle of latitude: a m.
inline double ParallelRadius(const EllipsoidConstants &ellipsoid, double latitude) {
    return PrimeVerticalRadius(ellipsoid, latitude) * std::cos(latitude);
}

/// The northing of a Mercator projection with a radius of 1. Snyder 1987, (3-7); -ln t of (15-9).
inline double IsometricLatitude(const EllipsoidConstants &ellipsoid, double latitude) {
    // Of the positive latitude, since 1 + sin is exact there.
    const double sinLatitude = std::abs(std::sin(latitude));
    const double isometric =
        std::log((1 + sinLatitude) / std::cos(latitude)) - ellipsoid.e * Atanh(ellipsoid.e * sinLatitude);
    return std::copysign(isometric, latitude);
}

/// The conformal latitude of an isometric one.
inline double ConformalLatitude(double isometricLatitude) { return std::atan(std::sinh(isometricLatitude)); }

/// Of the sphere with the ellipsoid's surface. EPSG Guidance Note 7-2, method 9820.
inline double AuthalicRadius(const EllipsoidConstants &ellipsoid) {
    const double e = ellipsoid.e;
    return ellipsoid.a * std::sqrt(e == 0 ? 1 : (1 + (1 - ellipsoid.e2) * std::atanh(e) / e) / 2);
}

/// Distances along the meridian from the equator.
class MeridianArc {
  public:
    explicit MeridianArc(const EllipsoidConstants &ellipsoid)
        : toRectifying_(LatitudeSeries::GeographicToRectifying(ellipsoid.n)),
          toGeographic_(LatitudeSeries::RectifyingToGeographic(ellipsoid.n)), radius_(RectifyingRadius(ellipsoid)) {}

    double Length(double latitude) const { return radius_ * toRectifying_.Convert(latitude); }
    double Latitude(double length) const { return toGeographic_.Convert(length / radius_); }

    /// Metres of meridian per radian, on average.
    static double RectifyingRadius(const EllipsoidConstants &ellipsoid) {
        const double n2 = ellipsoid.n * ellipsoid.n;
        return ellipsoid.a / (1 + ellipsoid.n) * (1 + n2 / 4 + n2 * n2 / 64);
    }

  private:
    LatitudeSeries toRectifying_;
    LatitudeSeries toGeographic_;
    double radius_;
};

} // namespace Domain::EPSG
