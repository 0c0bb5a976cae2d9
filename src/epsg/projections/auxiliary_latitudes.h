#pragma once

#include <array>
#include <cmath>

namespace Domain::EPSG {

/// Turns geographic latitudes into one of the auxiliary latitudes that map projections are built on, or back: a sum of
/// sines of multiples of twice the latitude. Good to a few nanometres on any planet's ellipsoid.
class LatitudeSeries {
  public:
    LatitudeSeries() = default;

    double Convert(double latitude) const { return latitude + Shift(std::sin(latitude), std::cos(latitude)); }
    /// What a latitude of this sine and cosine changes by.
    double Shift(double sinLatitude, double cosLatitude) const {
        // Clenshaw's summation.
        const double sin2 = 2 * sinLatitude * cosLatitude;
        const double twiceCos2 = 2 * (cosLatitude - sinLatitude) * (cosLatitude + sinLatitude);
        double sum = 0;
        double previous = 0;
        for (std::size_t i = coefficients_.size(); i-- > 0;) {
            const double next = twiceCos2 * sum + (coefficients_[i] - previous);
            previous = sum;
            sum = next;
        }
        return sin2 * sum;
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

    std::array<double, Order> coefficients_{};
};

} // namespace Domain::EPSG
