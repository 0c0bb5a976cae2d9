/*
 * Solves and inverts small dense systems by Gauss-Jordan elimination with full pivoting, and fits
 * sums of basis functions to weighted points. The fit reduces its points to a small triangular
 * system and hands that to the same solver, whose inverse then yields the covariance. Both work on
 * copies and store their results at the end, so a singular system leaves the caller's data as it
 * was.
 */
#include "foundation/math/linear_systems.h"

#include "foundation/ui_services.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <numeric>
#include <utility>

namespace Utils {

namespace {

// The first vector gives the length; the second must be at least as long.
double Dot(const std::vector<double> &a, const std::vector<double> &b) {
    return std::inner_product(a.begin(), a.end(), b.begin(), 0.0);
}

/// target -= factor * source
void SubtractMultiple(std::vector<double> &target, double factor, const std::vector<double> &source) {
    for (std::size_t i = 0; i < target.size(); ++i) {
        target[i] -= factor * source[i];
    }
}

void Multiply(std::vector<double> &v, double factor) {
    for (double &value : v) {
        value *= factor;
    }
}

double LargestMagnitude(const std::vector<double> &v) {
    double largest = 0;
    for (double value : v) {
        largest = std::max(largest, std::abs(value));
    }
    return largest;
}

} // namespace

int GaussJordanSolve(Matrix &matrix, std::vector<double> &b, bool silent) {
    const std::size_t n = matrix.size();
    Matrix a = matrix;
    std::vector<double> x = b;

    // What rounding leaves of a zero pivot, measured against the size of its row and column.
    std::vector<double> rowSize(n);
    std::vector<double> columnSize(n);
    for (std::size_t row = 0; row < n; ++row) {
        rowSize[row] = LargestMagnitude(a[row]);
        // Elements are measured relative to their row, so that a row in large units doesn't
        // inflate the column sizes. A row of zeros is skipped, as it would divide by 0.
        for (std::size_t column = 0; column < n && rowSize[row] > 0; ++column) {
            columnSize[column] = std::max(columnSize[column], std::abs(a[row][column]) / rowSize[row]);
        }
    }
    const double noise = double(n) * std::numeric_limits<double>::epsilon();

    // A flag stands for a column and for the row of the same index, because each pivot row is
    // swapped to its column's index.
    std::vector<bool> done(n);
    std::vector<std::pair<std::size_t, std::size_t>> swaps;
    for (std::size_t pass = 0; pass < n; ++pass) {
        double largest = 0;
        std::size_t pivotRow = n - 1;
        std::size_t pivot = n - 1;
        for (std::size_t row = 0; row < n; ++row) {
            for (std::size_t column = 0; column < n && !done[row]; ++column) {
                // `>=` lets a zero qualify, so that `pivot` names a column still without a pivot
                // even when only zeros remain.
                if (!done[column] && std::abs(a[row][column]) >= largest) {
                    largest = std::abs(a[row][column]);
                    pivotRow = row;
                    pivot = column;
                }
            }
        }
        // The rows (1, 2) and (2, 4) leave 0 after the first pass, so column 0 is returned.
        // Negating `>` also makes a threshold that is NaN count as singular.
        if (!(largest > noise * rowSize[pivotRow] * columnSize[pivot])) {
            if (!silent) {
                App::ErrorMessageBox("Singular matrix");
            }
            return int(pivot);
        }

        done[pivot] = true;
        // Brings the pivot onto the diagonal, so that x[i] ends up as the value of unknown i
        // without sorting. The right side and the row's size must move along.
        std::swap(a[pivotRow], a[pivot]);
        std::swap(x[pivotRow], x[pivot]);
        std::swap(rowSize[pivotRow], rowSize[pivot]);
        swaps.emplace_back(pivotRow, pivot);

        const double inverse = 1 / a[pivot][pivot];
        // The inverse is built in the same storage: the 1 put here becomes 1 / pivot when the row
        // is scaled, so a single element 4 turns into 0.25. The zero put into the other rows below
        // serves the same end.
        a[pivot][pivot] = 1;
        Multiply(a[pivot], inverse);
        x[pivot] *= inverse;
        for (std::size_t row = 0; row < n; ++row) {
            if (row == pivot) {
                continue;
            }
            const double factor = std::exchange(a[row][pivot], 0);
            SubtractMultiple(a[row], factor, a[pivot]);
            x[row] -= factor * x[pivot];
        }
    }
    // Swapped rows of the matrix are swapped columns of its inverse.
    for (auto swap = swaps.rbegin(); swap != swaps.rend(); ++swap) {
        for (auto &row : a) {
            std::swap(row[swap->first], row[swap->second]);
        }
    }

    matrix = std::move(a);
    b = std::move(x);
    return -1;
}

bool InvertMatrix(Matrix &matrix) {
    // The solver needs a right side; zeros do, and their solution is dropped.
    std::vector<double> unused(matrix.size());
    return GaussJordanSolve(matrix, unused) == -1;
}

Matrix ScaleMatrix(const Matrix &matrix, double factor) {
    Matrix result = matrix;
    for (auto &row : result) {
        Multiply(row, factor);
    }
    return result;
}

std::vector<double> MatrixTimesVector(const Matrix &matrix, const std::vector<double> &v) {
    std::vector<double> result;
    for (const auto &row : matrix) {
        result.push_back(Dot(row, v));
    }
    return result;
}

// Here and in `VectorSubtract` the result is as long as `a`, and `b` must not be shorter.
std::vector<double> VectorAdd(const std::vector<double> &a, const std::vector<double> &b) {
    std::vector<double> result(a.size());
    std::transform(a.begin(), a.end(), b.begin(), result.begin(), std::plus<>());
    return result;
}

std::vector<double> VectorSubtract(const std::vector<double> &a, const std::vector<double> &b) {
    std::vector<double> result(a.size());
    std::transform(a.begin(), a.end(), b.begin(), result.begin(), std::minus<>());
    return result;
}

bool LinearLeastSquaresFit(std::span<const double> x, std::span<const double> y, std::span<const double> sigma,
                           std::vector<double> &coefficients, const std::vector<bool> &fitted,
                           const BasisFunctions &basis, bool silent, Matrix *covariance) {
    // Place of each unknown in `coefficients`: the flags true, false, true give 0 and 2.
    std::vector<std::size_t> unknowns;
    for (std::size_t i = 0; i < coefficients.size(); ++i) {
        if (fitted[i]) {
            unknowns.push_back(i);
        }
    }
    if (unknowns.empty()) {
        if (!silent) {
            App::ErrorMessageBox("No parameters to be fitted in routine lfit");
        }
        return false;
    }

    const std::size_t count = unknowns.size();
    Matrix columns(count, std::vector<double>(x.size())); // one per unknown, one weighted value per point
    std::vector<double> rest(x.size());
    std::vector<double> values(coefficients.size());
    for (std::size_t point = 0; point < x.size(); ++point) {
        basis(x[point], values);
        double target = y[point];
        for (std::size_t i = 0; i < values.size(); ++i) {
            if (!fitted[i]) {
                // Fixed terms move to the known side: with a constant held at 3, a y of 10 leaves
                // 7 for the others to explain.
                target -= coefficients[i] * values[i];
            }
        }
        // Both sides are divided by sigma, which must not be 0. In the sum of squares a point with
        // sigma 2 thus weighs a quarter of one with sigma 1.
        rest[point] = target / sigma[point];
        for (std::size_t i = 0; i < count; ++i) {
            columns[i][point] = values[unknowns[i]] / sigma[point];
        }
    }

    // The columns are made of length 1 and then perpendicular to one another (modified Gram-Schmidt). The usual normal
    // equations would square the error, and a polynomial over shot numbers would lose all its digits.
    constexpr double Dependent = 1e-13;
    std::vector<double> lengths(count);
    for (std::size_t i = 0; i < count; ++i) {
        lengths[i] = std::sqrt(Dot(columns[i], columns[i]));
        // A column of zeros turns into NaN here. `length > Dependent` is then false, so it too
        // ends as singular.
        Multiply(columns[i], 1 / lengths[i]);
    }
    Matrix triangle(count, std::vector<double>(count));
    std::vector<double> solution(count);
    for (std::size_t i = 0; i < count; ++i) {
        const double length = std::sqrt(Dot(columns[i], columns[i]));
        // As the columns started with length 1, this length is the share that the earlier columns
        // don't explain, and the bound is a relative one.
        if (length > Dependent) {
            triangle[i][i] = length;
            Multiply(columns[i], 1 / length);
        } else {
            columns[i].assign(x.size(), 0); // leaves a row of zeros: singular
        }
        for (std::size_t j = i + 1; j < count; ++j) {
            // Later columns are reduced at once, so each product is taken with what is left of
            // them; this keeps rounding errors from building up.
            triangle[i][j] = Dot(columns[i], columns[j]);
            SubtractMultiple(columns[j], triangle[i][j], columns[i]);
        }
        // The right side is treated like one more column, which leaves triangle * unknowns =
        // solution.
        solution[i] = Dot(columns[i], rest);
        SubtractMultiple(rest, solution[i], columns[i]);
    }
    // On success `triangle` holds its own inverse, which the covariance below relies on.
    if (GaussJordanSolve(triangle, solution, silent) != -1) {
        return false;
    }

    for (std::size_t i = 0; i < count; ++i) {
        // Undoes the scaling to length 1: a column divided by 4 has a coefficient 4 times too
        // large.
        coefficients[unknowns[i]] = solution[i] / lengths[i];
    }
    if (covariance) {
        // The inverse times its transpose, scaled back by the lengths. For a lone constant over
        // two points of sigma 1 the length is the root of 2 and the variance 0.5.
        covariance->assign(count, std::vector<double>(count));
        for (std::size_t i = 0; i < count; ++i) {
            for (std::size_t j = 0; j < count; ++j) {
                (*covariance)[i][j] = Dot(triangle[i], triangle[j]) / lengths[i] / lengths[j];
            }
        }
    }
    return true;
}

void PolynomialBasis(double x, std::span<double> values) {
    double power = 1;
    for (double &value : values) {
        value = power;
        power *= x;
    }
}

double EvaluatePolynomial(double x, std::span<const double> coefficients) {
    double result = coefficients.back();
    // Horner's scheme from the highest power down: 1, 2, 3 at x = 2 give 3, 8, 17. The index is
    // tested before it is lowered, so the unsigned count ends after 0.
    for (std::size_t i = coefficients.size() - 1; i-- > 0;) {
        result = result * x + coefficients[i];
    }
    return result;
}

} // namespace Utils
