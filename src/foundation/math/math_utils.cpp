/*
 * Rounds, compares, rotates and interpolates numbers. The decimal functions scale by a power of
 * ten, round to a whole number and scale back, while the multiple functions correct the value by
 * its fmod remainder. RoundingGrid snaps to a multiple of its step from the origin and then passes
 * the result to RoundToDecimals. Until Set is called its step is 0, and it only rounds to whole
 * numbers.
 */
#include "foundation/math/math_utils.h"

#include "foundation/app_constants.h"
#include "foundation/text/number_text.h"

#include <algorithm>
#include <cmath>

namespace Utils {

namespace {

// The table covers 0 to 12; pow serves the rest, negative exponents included. With -2 decimals
// 1234 is scaled to 12.34, rounded to 12 and scaled back to 1200.
double PowerOfTen(int exponent) {
    static constexpr double Powers[] = {1, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9, 1e10, 1e11, 1e12};
    return exponent >= 0 && exponent < int(std::size(Powers)) ? Powers[exponent] : std::pow(10.0, exponent);
}

} // namespace

double RoundToDecimals(double value, int decimals) {
    const double factor = PowerOfTen(decimals);
    const double scaled = value * factor;
    // From 2^52 on there is no fraction left to round, and multiplying and dividing would only change the last digit.
    if (!(std::abs(scaled) < 0x1p52)) {
        // The negated comparison brings NaN and infinity here too. Adding 0.0 turns a negative
        // zero into a plain one.
        return value + 0.0;
    }
    return RoundHalfUp(scaled) / factor + 0.0;
}

double RoundHalfUp(double value) {
    const double below = std::floor(value);
    // Looks at the fraction instead of adding 0.5 before the floor, because that sum can itself
    // round up: 0.49999999999999994 would become 1. For -2.5 the floor is -3 and the fraction 0.5,
    // so the result is -2.
    return value - below < 0.5 ? below : std::ceil(value);
}

double FloorToDecimals(double value, int decimals) {
    const double factor = PowerOfTen(decimals);
    return std::floor(value * factor) / factor + 0.0;
}

double CeilToMultiple(double value, double step) {
    if (step <= 0) {
        return value;
    }
    // The remainder has the sign of the value. With a step of 5, 7 leaves 2 and gains 3 to reach
    // 10, while -7 leaves -2 and gains 2 to reach -5.
    const double remainder = std::fmod(value, step);
    return value + (remainder > 0 ? step - remainder : -remainder) + 0.0;
}

double FloorToMultiple(double value, double step) {
    if (step <= 0) {
        return value;
    }
    // With a step of 5, -7 leaves -2 and so loses 3 to reach -10, while 7 just loses its 2.
    const double remainder = std::fmod(value, step);
    return value - (remainder < 0 ? step + remainder : remainder) + 0.0;
}

int CountDecimalPlaces(double value) {
    const std::string text = FormatGeneral(RoundToDecimals(value, 12));
    const auto point = text.find('.');
    return point == std::string::npos ? 0 : int(text.size() - point - 1);
}

// The limits may come in either order and both belong to the range; NaN is never between.
bool IsBetween(double value, double a, double b) { return (a <= value && value <= b) || (b <= value && value <= a); }

// The comparison is strict, so with a tolerance of 0 even equal values fail.
bool NearlyEqual(double a, double b, double tolerance) { return std::abs(a - b) < tolerance; }

bool NearlyEqual9(double a, double b) { return NearlyEqual(a, b, 1e-9); }

// True for an empty span.
bool AllValuesInRange(std::span<const int> values, int minimum, int maximum) {
    return std::all_of(values.begin(), values.end(), [=](int value) { return value >= minimum && value < maximum; });
}

double Secant(double angle) {
    const double cosine = std::cos(angle);
    return cosine == 0 ? 0 : 1 / cosine;
}

double Cotangent(double angle) {
    const double tangent = std::tan(angle);
    // An angle of 0 has a tangent of exactly 0 and gives 0, not infinity.
    return tangent == 0 ? 0 : 1 / tangent;
}

double ArcSinh(double value) { return std::asinh(value); }

double ArcTanh(double value) { return std::atanh(value); }

double SafeAtan2(double y, double x) {
    if (x != 0) {
        return std::atan2(y, x);
    }
    // A negative zero for x ends up here as well; atan2 would answer pi for it when y is 0.
    return y > 0 ? App::Pi / 2 : y < 0 ? -App::Pi / 2 : 0;
}

void UnwrapAngleNear(double &value, double reference, double period) {
    // The remainder keeps the sign, so -10 with a period of 360 needs one period more to become
    // 350.
    value = std::fmod(value, period);
    if (value < 0) {
        value += period;
    }
    if (value >= period) { // a tiny negative value plus the period
        value = 0;
    }
    if (reference == App::NullValue) {
        return;
    }
    // With a period of 360, 359 near a reference of 1 becomes -1, and 1 near 359 becomes 361. A
    // difference of 270 or less changes nothing.
    if (value - reference > 0.75 * period) {
        value -= period;
    } else if (reference - value > 0.75 * period) {
        value += period;
    }
}

void RotateXY(double angle, double x, double y, double &newX, double &newY) {
    RotateXYSinCos(std::sin(angle), std::cos(angle), x, y, newX, newY);
}

// x and y are copies, so the results may go back into the caller's own x and y. A quarter turn
// takes (0, 1) to (1, 0).
void RotateXYSinCos(double sinAngle, double cosAngle, double x, double y, double &newX, double &newY) {
    newX = x * cosAngle + y * sinAngle;
    newY = y * cosAngle - x * sinAngle;
}

double LinearInterpolate(double y1, double y2, double x1, double x2, double x) {
    return x1 == x2 ? y1 : y1 + (x - x1) * (y2 - y1) / (x2 - x1);
}

void LineThroughPoints(double x1, double y1, double x2, double y2, double &slope, double &intercept) {
    slope = x1 == x2 ? 0 : (y2 - y1) / (x2 - x1);
    // With the slope of 0 for a vertical line this is simply y2.
    intercept = y2 - slope * x2;
}

Complex &ComplexAdd(Complex &result, const Complex &a, const Complex &b) { return result = {a.re + b.re, a.im + b.im}; }

Complex &ComplexMultiply(Complex &result, const Complex &a, const Complex &b) {
    // The braces build the whole value before it is assigned; writing re first would spoil im when
    // the result is also an operand.
    return result = {a.re * b.re - a.im * b.im, a.re * b.im + a.im * b.re};
}

Complex &ComplexDivide(Complex &result, const Complex &a, const Complex &b) {
    // Multiplies by the reciprocal of b. A zero divisor makes 0 / 0, which leaves NaN in both
    // parts.
    const double square = b.re * b.re + b.im * b.im;
    return ComplexMultiply(result, a, {b.re / square, -b.im / square});
}

Complex &ComplexScale(Complex &result, const Complex &a, double factor) {
    return result = {a.re * factor, a.im * factor};
}

double SelectKth(int k, std::span<const double> values) {
    if (values.empty()) {
        return 0;
    }
    // nth_element reorders what it works on, so the caller's values are copied.
    std::vector<double> work(values.begin(), values.end());
    const auto kth = work.begin() + (k - 1);
    // nth_element needs an order that holds for NaN too.
    std::nth_element(work.begin(), kth, work.end(),
                     [](double a, double b) { return a < b || (std::isnan(b) && !std::isnan(a)); });
    return *kth;
}

bool IsOnShotInterval(int interval, bool useModulus, int counter, int shotpoint) {
    // The first test keeps the shot with counter 0 whatever its number. An interval below 2 keeps
    // every shot and also stops a division by 0. With the modulus and an interval of 5, shotpoint
    // 1005 stays and 1003 goes.
    return counter == 0 || interval < 2 || (useModulus ? shotpoint : counter) % interval == 0;
}

namespace {

constexpr double GridNoise = 1e-9; ///< in steps

} // namespace

void RoundingGrid::Set(double origin, double step, int decimals) {
    origin_ = origin;
    step_ = step;
    decimals_ = decimals;
}

double RoundingGrid::Below(double value) const {
    if (step_ > 0) {
        // 0.3 / 0.1 comes out as 2.9999999999999996, whose floor would be a whole step too low;
        // the added noise lifts it over 3.
        value = origin_ + std::floor((value - origin_) / step_ + GridNoise) * step_;
    }
    return RoundToDecimals(value, decimals_);
}

double RoundingGrid::Above(double value) const {
    if (step_ > 0) {
        // The noise is subtracted here, so that a quotient of 3.0000000000000004 stays at 3 and
        // doesn't go up to 4.
        value = origin_ + std::ceil((value - origin_) / step_ - GridNoise) * step_;
    }
    return RoundToDecimals(value, decimals_);
}

double RoundingGrid::Nearest(double value) const {
    const double above = Above(value);
    const double below = Below(value);
    // Both candidates are already rounded to the decimals. From origin 0 with step 2, the value 5
    // is 1 away from 4 and from 6, and gives 6.
    return std::abs(above - value) <= std::abs(below - value) ? above : below;
}

} // namespace Utils
