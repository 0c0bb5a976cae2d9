#include "epsg/projections/ellipsoid_functions.h"
#include "epsg/projections/projection_method.h"
#include "foundation/app_constants.h"

#include <array>
#include <complex>

namespace Domain::EPSG {

namespace {

using Complex = std::complex<double>;

// EPSG Guidance Note 7-2, method 9811, from the New Zealand Department of Lands and Survey's circular 1973/32. Each
// list starts with the coefficient of the first power.
constexpr std::array<double, 10> A = {0.6399175073, -0.1358797613, 0.063294409, -0.02526853, 0.0117879,
                                      -0.0055161,   0.0026906,     -0.001333,   0.00067,     -0.00034};
constexpr std::array<Complex, 6> B = {Complex{0.7557853228, 0.0},         Complex{0.249204646, 0.003371507},
                                      Complex{-0.001541739, 0.041058560}, Complex{-0.10162907, 0.01727609},
                                      Complex{-0.26623489, -0.36249218},  Complex{-0.6870983, -1.1651967}};
constexpr std::array<Complex, 6> C = {Complex{1.3231270439, 0.0},         Complex{-0.577245789, -0.007809598},
                                      Complex{0.508307513, -0.112208952}, Complex{-0.15094762, 0.18200602},
                                      Complex{1.01418179, 1.64497696},    Complex{1.9660549, 2.5127645}};
constexpr std::array<double, 9> D = {1.5627014243, 0.5185406398, -0.03333098, -0.1052906, -0.0368594,
                                     0.007317,     0.01220,      0.00394,     -0.0013};
/// Of the point scale on the meridian of the origin; the first is its value at the origin, not that of the first power.
constexpr std::array<double, 8> S = {1.3230946238, -0.8680281742, 0.6629999306, -0.14371346,
                                     0.05551665,   -0.00729966,   0.001708,     -0.00021};

/// The sum of coefficients[k - 1] x^k.
template <class T, std::size_t N> T Polynomial(const std::array<T, N> &coefficients, T x) {
    T sum{};
    for (std::size_t i = N; i-- > 0;) {
        sum = (sum + coefficients[i]) * x;
    }
    return sum;
}

/// The derivative of that for B.
Complex DerivativeOfB(Complex x) {
    Complex sum{};
    for (std::size_t i = B.size(); i-- > 0;) {
        sum = sum * x + static_cast<double>(i + 1) * B[i];
    }
    return sum;
}

} // namespace

/// The New Zealand Map Grid, a conformal polynomial that follows the shape of the country.
class NZMG_Projection final : public ProjectionMethod<NZMG_Projection> {
  public:
    explicit NZMG_Projection(const Definition &definition)
        : ProjectionMethod(definition, definition.GetNaturalOrigin()) {}

    std::string GetMethodName() const override { return "New Zealand Map Grid"; }

    GridPoint Forward(GeographicPoint point) const override {
        const Complex z = Polynomial(B, ToIsometric(point));
        return {origin_.easting + GetEllipsoid().a * z.imag(), origin_.northing + GetEllipsoid().a * z.real()};
    }

    GeographicPoint Inverse(GridPoint point) const override {
        const Complex z((point.northing - origin_.northing) / GetEllipsoid().a,
                        (point.easting - origin_.easting) / GetEllipsoid().a);
        Complex zeta = Polynomial(C, z);
        // Newton's method; the published two passes reach a hundredth of a millimetre.
        for (int pass = 0; pass < 2; ++pass) {
            zeta -= (Polynomial(B, zeta) - z) / DerivativeOfB(zeta);
        }
        return {origin_.latitude + Polynomial(D, zeta.real()) / UnitsPerRadian,
                WrapLongitude(origin_.longitude + zeta.imag())};
    }

    GridFactors FactorsAt(GeographicPoint point) const override {
        const Complex zeta = ToIsometric(point);
        const Complex derivative = DerivativeOfB(zeta);
        double meridianScale = 0;
        for (std::size_t i = S.size(); i-- > 0;) {
            meridianScale = meridianScale * zeta.real() + S[i];
        }
        return {std::arg(derivative), std::abs(derivative) * meridianScale};
    }

    double LineScaleFactor(double easting1, double northing1, double easting2, double northing2) const override {
        return (PointScaleAt({easting1, northing1}) + PointScaleAt({easting2, northing2}) +
                PointScaleAt({(easting1 + easting2) / 2, (northing1 + northing2) / 2})) /
               3;
    }

  private:
    /// The latitudes of the polynomials are in 100,000 arc-seconds.
    static constexpr double UnitsPerRadian = App::RadToDeg * 3600 / 100000;

    /// Isometric latitude and longitude from the origin.
    Complex ToIsometric(GeographicPoint point) const {
        // The grid reaches across the antimeridian.
        const double longitude = point.longitude < 0 ? point.longitude + 2 * std::numbers::pi : point.longitude;
        return {Polynomial(A, (point.latitude - origin_.latitude) * UnitsPerRadian), longitude - origin_.longitude};
    }
};

std::unique_ptr<Projection> MakeNZMG_Projection(const Projection::Definition &definition) {
    return std::make_unique<NZMG_Projection>(definition);
}

} // namespace Domain::EPSG
