#pragma once

#include <functional>
#include <span>
#include <vector>

/// Small linear systems and the least-squares fit. Failures are return values; a message is shown only when `silent` is
/// false, which only code on the UI thread may ask for.
namespace Utils {

using Matrix = std::vector<std::vector<double>>; ///< rows of equal length

/// Solves matrix * x = b: on success returns -1, b becomes the solution and the matrix its inverse. A singular matrix
/// gives the column without a pivot and leaves both unchanged.
int GaussJordanSolve(Matrix &matrix, std::vector<double> &b, bool silent = true);
/// False leaves a singular matrix unchanged.
bool InvertMatrix(Matrix &matrix);

Matrix ScaleMatrix(const Matrix &matrix, double factor);
std::vector<double> MatrixTimesVector(const Matrix &matrix, const std::vector<double> &v);
std::vector<double> VectorAdd(const std::vector<double> &a, const std::vector<double> &b);
std::vector<double> VectorSubtract(const std::vector<double> &a, const std::vector<double> &b);

/// Fills in the values of all basis functions at x.
using BasisFunctions = std::function<void(double x, std::span<double> values)>;

/// Fits y as the sum of coefficient * basis function, each point weighted by its standard deviation. Coefficients whose
/// flag in `fitted` is false keep the value that they come with. False, with the coefficients unchanged, when none is
/// to be fitted or the points don't determine them.
///
/// `covariance`, when given, receives that of the fitted coefficients, in their order.
///
/// Powers of a large x are hard to tell apart: for polynomials of a high order over shot numbers or times, bring x into
/// the range from -1 to 1 before.
bool LinearLeastSquaresFit(std::span<const double> x, std::span<const double> y, std::span<const double> sigma,
                           std::vector<double> &coefficients, const std::vector<bool> &fitted,
                           const BasisFunctions &basis, bool silent = true, Matrix *covariance = nullptr);

/// 1, x, x^2 ...
void PolynomialBasis(double x, std::span<double> values);
/// Constant first; at least one coefficient.
double EvaluatePolynomial(double x, std::span<const double> coefficients);

} // namespace Utils
