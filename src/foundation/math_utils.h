#pragma once

#include <span>
#include <vector>

/// Rounding, comparing, interpolating. Angles are radians unless said otherwise.
namespace Utils {

/// Halves go towards plus infinity; never negative zero.
double RoundToDecimals(double value, int decimals);
double RoundHalfUp(double value);
double FloorToDecimals(double value, int decimals);
double CeilToMultiple(double value, double step);
double FloorToMultiple(double value, double step);
/// Decimals that the number shows as text, after rounding to 12.
int CountDecimalPlaces(double value);

bool IsBetween(double value, double a, double b);
bool NearlyEqual(double a, double b, double tolerance);
bool NearlyEqual9(double a, double b);

double Secant(double angle);
double Cotangent(double angle);
double ArcSinh(double value);
double ArcTanh(double value);
double SafeAtan2(double y, double x);
/// Brings the value into [0, period), then at most one period closer to the reference.
void UnwrapAngleNear(double &value, double reference, double period);
/// Clockwise for a positive angle with y pointing up.
void RotateXY(double angle, double x, double y, double &newX, double &newY);
void RotateXYSinCos(double sinAngle, double cosAngle, double x, double y, double &newX, double &newY);

double LinearInterpolate(double y1, double y2, double x1, double x2, double x);
void LineThroughPoints(double x1, double y1, double x2, double y2, double &slope, double &intercept);

struct Complex {
    double re = 0;
    double im = 0;
};
Complex &ComplexAdd(Complex &result, const Complex &a, const Complex &b);
Complex &ComplexMultiply(Complex &result, const Complex &a, const Complex &b);
Complex &ComplexDivide(Complex &result, const Complex &a, const Complex &b);
Complex &ComplexScale(Complex &result, const Complex &a, double factor);

/// The k-th smallest value, k from 1 to the number of values.
double SelectKth(int k, std::span<const double> values);
/// Whether a decimating tool keeps this shot.
bool IsOnShotInterval(int interval, bool useModulus, int counter, int shotpoint);

/// Evenly spaced values for colour and plot scales.
class RoundingGrid {
  public:
    void Set(double origin, double step, int decimals);
    double Below(double value) const;
    double Above(double value) const;
    double Nearest(double value) const;

  private:
    double origin_ = 0;
    double step_ = 0;
    double offset_ = 0; ///< of the origin above the multiple of the step below it
    int decimals_ = 0;
};

} // namespace Utils
