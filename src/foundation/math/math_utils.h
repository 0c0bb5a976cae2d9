#pragma once

#include <span>
#include <vector>

/// Rounding, comparing, interpolating. Angles are radians unless said otherwise.
namespace Utils {

/// Halves go towards plus infinity, -2.5 becomes -2; never negative zero. Negative decimals round to tens, hundreds.
double RoundToDecimals(double value, int decimals);
/// The same to a whole number, but -0.4 becomes negative zero.
double RoundHalfUp(double value);
double FloorToDecimals(double value, int decimals);
/// These two return the value itself for a step of 0 or less.
double CeilToMultiple(double value, double step);
double FloorToMultiple(double value, double step);
/// Characters after the point in the number's general form, after rounding to 12 decimals. Below 0.00001 that form is
/// scientific, and its exponent counts: 4 for 1.5E-6.
int CountDecimalPlaces(double value);

bool IsBetween(double value, double a, double b);
bool NearlyEqual(double a, double b, double tolerance);
bool NearlyEqual9(double a, double b);
/// The maximum itself lies outside.
bool AllValuesInRange(std::span<const int> values, int minimum, int maximum);

/// 0 where the function has a pole.
double Secant(double angle);
double Cotangent(double angle);
double ArcSinh(double value);
double ArcTanh(double value);
double SafeAtan2(double y, double x);
/// Brings the value into [0, period), then one period closer to the reference when it lies more than three quarters of
/// a period away from it. `App::NullValue` stands for no reference.
void UnwrapAngleNear(double &value, double reference, double period);
/// Clockwise for a positive angle with y pointing up.
void RotateXY(double angle, double x, double y, double &newX, double &newY);
void RotateXYSinCos(double sinAngle, double cosAngle, double x, double y, double &newX, double &newY);

/// Also outside x1 to x2; y1 where both are equal.
double LinearInterpolate(double y1, double y2, double x1, double x2, double x);
/// The slope is 0 where x1 equals x2.
void LineThroughPoints(double x1, double y1, double x2, double y2, double &slope, double &intercept);

struct Complex {
    double re = 0;
    double im = 0;
};
/// The result may be one of the operands.
Complex &ComplexAdd(Complex &result, const Complex &a, const Complex &b);
Complex &ComplexMultiply(Complex &result, const Complex &a, const Complex &b);
Complex &ComplexDivide(Complex &result, const Complex &a, const Complex &b);
Complex &ComplexScale(Complex &result, const Complex &a, double factor);

/// The k-th smallest value, k from 1 to the number of values; 0 without values. NaN counts as the largest.
double SelectKth(int k, std::span<const double> values);
/// Whether a decimating tool keeps this shot.
bool IsOnShotInterval(int interval, bool useModulus, int counter, int shotpoint);

/// Evenly spaced values for colour and plot scales, rounded to the decimals that the scale shows. A value that only
/// floating-point noise keeps off the grid lies on it: 0.3 for steps of 0.1.
class RoundingGrid {
  public:
    void Set(double origin, double step, int decimals);
    double Below(double value) const;
    double Above(double value) const;
    /// The upper one from halfway between two.
    double Nearest(double value) const;

  private:
    double origin_ = 0;
    double step_ = 0;
    int decimals_ = 0;
};

} // namespace Utils
