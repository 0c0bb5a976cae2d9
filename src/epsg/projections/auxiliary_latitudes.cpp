/*
 * Supplies the coefficients that turn geographic latitudes into conformal, authalic and rectifying
 * ones and back. Each factory passes a fixed table and the third flattening n to the constructor,
 * which sums the powers of n and recasts the sines as one polynomial in cos(2 latitude). That
 * happens once per ellipsoid, so that Convert needs a single sine and cosine. For a sphere n is 0,
 * all coefficients vanish and latitudes stay as they are.
 */
#include "epsg/projections/auxiliary_latitudes.h"

namespace Domain::EPSG {

// Karney, "On auxiliary latitudes", Survey Review 56 (2024), appendix A.

LatitudeSeries::LatitudeSeries(const Table &table, double n) {
    // With x for twice the latitude, c[2] belongs to sin(3x) = sin(x) (4 cos^2(x) - 1). It
    // therefore enters the polynomial twice: as -c[2] in the constant and as 4 c[2] at the square.
    std::array<double, Order> c{}; // of the sines of 2, 4 ... times the latitude
    double power = 1;
    for (std::size_t k = 0; k < Order; ++k) {
        power *= n;
        double sum = 0;
        // Horner's scheme, from the highest power down. Row k has Order - k factors, as terms
        // beyond n^6 are dropped: for k = 4 this gives n^5 (table[4][0] + table[4][1] n). The
        // decrement inside the condition lets the unsigned index reach 0 and stop.
        for (std::size_t i = Order - k; i-- > 0;) {
            sum = sum * n + table[k][i];
        }
        c[k] = power * sum;
    }
    // sin(kx) is sin(x) times Chebyshev's polynomial of the second kind in cos(x).
    polynomial_ = {
        c[0] - c[2] + c[4], 2 * c[1] - 4 * c[3] + 6 * c[5], 4 * c[2] - 12 * c[4], 8 * c[3] - 32 * c[5], 16 * c[4],
        32 * c[5]};
}

// With n = 0.00168, about the Earth's, the first factor is near -0.00336 radians, so 45 degrees
// becomes about 44.81.
LatitudeSeries LatitudeSeries::GeographicToConformal(double n) {
    static constexpr Table Factors = {{{-2, 2. / 3, 4. / 3, -82. / 45, 32. / 45, 4642. / 4725},
                                       {5. / 3, -16. / 15, -13. / 9, 904. / 315, -1522. / 945},
                                       {-26. / 15, 34. / 21, 8. / 5, -12686. / 2835},
                                       {1237. / 630, -12. / 5, -24832. / 14175},
                                       {-734. / 315, 109598. / 31185},
                                       {444337. / 155925}}};
    return {Factors, n};
}

// A table of its own, as changing the signs of the other direction wouldn't do: the second row
// starts with 7/3 here and 5/3 there.
LatitudeSeries LatitudeSeries::ConformalToGeographic(double n) {
    static constexpr Table Factors = {{{2, -2. / 3, -2, 116. / 45, 26. / 45, -2854. / 675},
                                       {7. / 3, -8. / 5, -227. / 45, 2704. / 315, 2323. / 945},
                                       {56. / 15, -136. / 35, -1262. / 105, 73814. / 2835},
                                       {4279. / 630, -332. / 35, -399572. / 14175},
                                       {4174. / 315, -144838. / 6237},
                                       {601676. / 22275}}};
    return {Factors, n};
}

// The sine of the result is what the equal-area projections calculate with.
LatitudeSeries LatitudeSeries::GeographicToAuthalic(double n) {
    static constexpr Table Factors = {{{-4. / 3, -4. / 45, 88. / 315, 538. / 4725, 20824. / 467775, -44732. / 2837835},
                                       {34. / 45, 8. / 105, -2482. / 14175, -37192. / 467775, -12467764. / 212837625},
                                       {-1532. / 2835, -898. / 14175, 54968. / 467775, 100320856. / 1915538625},
                                       {6007. / 14175, 24496. / 467775, -5884124. / 70945875},
                                       {-23356. / 66825, -839792. / 19348875},
                                       {570284222. / 1915538625}}};
    return {Factors, n};
}

LatitudeSeries LatitudeSeries::AuthalicToGeographic(double n) {
    static constexpr Table Factors = {
        {{4. / 3, 4. / 45, -16. / 35, -2582. / 14175, 60136. / 467775, 28112932. / 212837625},
         {46. / 45, 152. / 945, -11966. / 14175, -21016. / 51975, 251310128. / 638512875},
         {3044. / 2835, 3802. / 14175, -94388. / 66825, -8797648. / 10945935},
         {6059. / 4725, 41072. / 93555, -1472637812. / 638512875},
         {768272. / 467775, 455935736. / 638512875},
         {4210684958. / 1915538625}}};
    return {Factors, n};
}

// The zeros hold places: 9/16 has to stay third in its row to be multiplied by n^3. Factors left
// out at the end of a row are zero, too.
LatitudeSeries LatitudeSeries::GeographicToRectifying(double n) {
    static constexpr Table Factors = {{{-3. / 2, 0, 9. / 16, 0, -3. / 32},
                                       {15. / 16, 0, -15. / 32, 0, 135. / 2048},
                                       {-35. / 48, 0, 105. / 256},
                                       {315. / 512, 0, -189. / 512},
                                       {-693. / 1280},
                                       {1001. / 2048}}};
    return {Factors, n};
}

// Gives MeridianArc the latitude for a length directly, without iterating.
LatitudeSeries LatitudeSeries::RectifyingToGeographic(double n) {
    static constexpr Table Factors = {{{3. / 2, 0, -27. / 32, 0, 269. / 512},
                                       {21. / 16, 0, -55. / 32, 0, 6759. / 4096},
                                       {151. / 96, 0, -417. / 128},
                                       {1097. / 512, 0, -15543. / 2560},
                                       {8011. / 2560},
                                       {293393. / 61440}}};
    return {Factors, n};
}

} // namespace Domain::EPSG
