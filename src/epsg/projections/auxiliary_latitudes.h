#pragma once

#include <array>
#include <cmath>

namespace Domain::EPSG {

/// Turns geographic latitudes into one of the auxiliary latitudes that map projections are built on, or back: a sum of
/// sines of multiples of twice the latitude. Good to a few nanometres on any planet's ellipsoid.
class LatitudeSeries {
  public:
    LatitudeSeries() = default;

    double Convert(double latitude) const {
        const double sine = std::sin(latitude);
        const double cosine = std::cos(latitude);
        return latitude + Shift(2 * sine * cosine, (cosine - sine) * (cosine + sine));
    }
    /// What a latitude changes by, from the sine and cosine of its double.
    double Shift(double sin2, double cos2) const {
        const auto &p = polynomial_;
        const double square = cos2 * cos2;
        return sin2 * (p[0] + p[1] * cos2 + square * (p[2] + p[3] * cos2 + square * (p[4] + p[5] * cos2)));
    }

    /// Of the ellipsoid with this third flattening.
    static LatitudeSeries GeographicToConformal(double n);
    static LatitudeSeries ConformalToGeographic(double n);
    static LatitudeSeries GeographicToAuthalic(double n);
    static LatitudeSeries AuthalicToGeographic(double n);
    static LatitudeSeries GeographicToRectifying(double n);
    static LatitudeSeries RectifyingToGeographic(double n);

  private:
    static constexpr std::size_t Order = 6;
    /// Row k holds the factors of n to the powers k, k + 1 ...
    using Table = std::array<std::array<double, Order>, Order>;

    LatitudeSeries(const Table &table, double n);

    /// In the cosine of the double latitude, to be multiplied by its sine.
    std::array<double, Order> polynomial_{};
};

} // namespace Domain::EPSG
