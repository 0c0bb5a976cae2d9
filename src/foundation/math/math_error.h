#pragma once

#include <stdexcept>

/// Failures of mathematical functions as exceptions, so that a calculation stops where it fails and no NaN or infinity
/// reaches a survey file.
///
///     ClearMathErrors();
///     const auto grid = projection.ToGrid(latitude, longitude);
///     RaiseMathErrors("ToGrid", latitude, longitude);
///
/// The calculation must be the call of a function that the compiler can't inline (a virtual one, say), else it may be
/// moved past the check.
namespace Utils {

enum class MathErrorKind {
    Domain = 1,
    Singularity = 2,
    Overflow = 3,
    Underflow = 4,
    SignificanceLoss = 5,
};

struct MathError {
    MathErrorKind kind = MathErrorKind::Domain;
    const char *function = "";
    double argument1 = 0;
    double argument2 = 0;
};

class X_EMathError : public std::runtime_error {
  public:
    using std::runtime_error::runtime_error;
};

/// Throws `X_EMathError` for the kinds above; returns 0, "not handled", for any other.
int MathErrorHandler(const MathError &error);

/// Forgets what this thread's earlier calculations left.
void ClearMathErrors();
/// Throws when a calculation since then had an argument outside a function's domain, divided by zero or overflowed. An
/// underflow passes: it is a term too small to matter.
void RaiseMathErrors(const char *function, double argument1, double argument2 = 0);

} // namespace Utils
