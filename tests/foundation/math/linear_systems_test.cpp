/*
 * Checks the solving and inverting of small matrices, the least squares fit and the evaluation of
 * polynomials. Work is done in place: GaussJordanSolve returns -1 after putting the inverse into
 * the matrix and the solution into the right side, and a fit overwrites its coefficients. Input
 * that can't be solved must leave the matrix or the coefficients as they were. The ui receives a
 * message only if the caller passes false for the last flag used here.
 */
#include "foundation/math/linear_systems.h"
#include "tests/support/test_ui.h"

#include <cmath>

#include <gtest/gtest.h>

using namespace Utils;

namespace {

void ExpectNear(const std::vector<double> &actual, const std::vector<double> &expected, double tolerance) {
    // Leaves this helper before the loop could run past the shorter vector; the calling test goes
    // on.
    ASSERT_EQ(actual.size(), expected.size());
    for (std::size_t i = 0; i < expected.size(); ++i) {
        EXPECT_NEAR(actual[i], expected[i], tolerance) << "at " << i;
    }
}

} // namespace

TEST(LinearSystems, SolvesAndInverts) {
    Matrix matrix = {{2, 1}, {1, 3}};
    std::vector<double> b = {3, 5};
    EXPECT_EQ(GaussJordanSolve(matrix, b), -1);
    // Put back into the equations: 2 x 0.8 + 1.4 = 3 and 0.8 + 3 x 1.4 = 5. The determinant is 5,
    // which gives the inverse (3, -1; -1, 2) / 5 checked below.
    ExpectNear(b, {0.8, 1.4}, 1e-15);
    ExpectNear(matrix[0], {0.6, -0.2}, 1e-15);
    ExpectNear(matrix[1], {-0.2, 0.4}, 1e-15);

    // Needs row swaps, and elements of very different size are no reason to refuse it.
    const Matrix scaled = {{0, 1e-20, 0}, {0, 0, 4}, {1e9, 0, 0}};
    Matrix inverse = scaled;
    ASSERT_TRUE(InvertMatrix(inverse));
    for (int column = 0; column < 3; ++column) {
        // Each unit vector picks out one column, so together the rounds check that the matrix
        // times its inverse is the identity.
        std::vector<double> unit(3);
        unit[column] = 1;
        ExpectNear(MatrixTimesVector(scaled, MatrixTimesVector(inverse, unit)), unit, 1e-15);
    }
}

TEST(LinearSystems, LeavesSingularMatricesUnchanged) {
    // In the third matrix the last row is twice the second less the first. The fourth is a tenth
    // of it, which doubles can't hold exactly, so a small remainder in place of zero must still
    // count as singular.
    const Matrix cases[] = {
        {{0, 0}, {0, 0}},
        {{1, 2}, {1, 2}},
        {{1, 2, 3}, {4, 5, 6}, {7, 8, 9}},
        {{0.1, 0.2, 0.3}, {0.4, 0.5, 0.6}, {0.7, 0.8, 0.9}},
        {{1, 0}, {0, std::nan("")}},
    };
    for (const Matrix &original : cases) {
        Matrix matrix = original;
        EXPECT_FALSE(InvertMatrix(matrix));
        for (std::size_t row = 0; row < matrix.size(); ++row) {
            for (std::size_t column = 0; column < matrix.size(); ++column) {
                // NaN is not equal even to itself, so that element can't be compared.
                if (!std::isnan(original[row][column])) {
                    EXPECT_EQ(matrix[row][column], original[row][column]);
                }
            }
        }
    }
}

TEST(LinearSystems, SpeaksOnlyWhenAsked) {
    TestUi ui;
    Matrix zeros(3, std::vector<double>(3));
    std::vector<double> b(3);
    EXPECT_EQ(GaussJordanSolve(zeros, b), 2);
    EXPECT_TRUE(ui.messages.empty());
    // The first call left the matrix as it was, so this one meets the same zeros. Now it speaks,
    // and so does the fit below, which has no coefficient free to move: two messages in all.
    EXPECT_EQ(GaussJordanSolve(zeros, b, false), 2);
    std::vector<double> coefficients = {4};
    EXPECT_FALSE(LinearLeastSquaresFit(b, b, b, coefficients, {false}, PolynomialBasis, false));
    ASSERT_EQ(ui.messages.size(), 2u);
    EXPECT_EQ(ui.messages[0].text, "Singular matrix");
    EXPECT_EQ(ui.messages[1].text, "No parameters to be fitted in routine lfit");
    EXPECT_EQ(coefficients[0], 4);
}

TEST(LinearSystems, AddsAndScales) {
    EXPECT_EQ(ScaleMatrix({{1, 2}, {3, 4}}, 2), (Matrix{{2, 4}, {6, 8}}));
    EXPECT_EQ(MatrixTimesVector({{1, 2}, {3, 4}, {5, 6}}, {1, 10}), (std::vector<double>{21, 43, 65}));
    EXPECT_EQ(VectorAdd({1, 2}, {3, 5}), (std::vector<double>{4, 7}));
    EXPECT_EQ(VectorSubtract({1, 2}, {3, 5}), (std::vector<double>{-2, -3}));
}

TEST(LeastSquaresFit, FitsAStraightLine) {
    const std::vector<double> x = {0, 1, 2}, y = {1, 3, 5}, sigma = {1, 1, 1};
    std::vector<double> line = {0, 0};
    Matrix covariance;
    ASSERT_TRUE(LinearLeastSquaresFit(x, y, sigma, line, {true, true}, PolynomialBasis, true, &covariance));
    ExpectNear(line, {1, 2}, 1e-14);
    // The inverse of the normal matrix (3, 3; 3, 5).
    ExpectNear(covariance[0], {5.0 / 6, -0.5}, 1e-14);
    // The determinant is 3 x 5 - 3 x 3 = 6, so the elements are 5/6, -3/6 and 3/6.
    ExpectNear(covariance[1], {-0.5, 0.5}, 1e-14);

    std::vector<double> held = {1, 0};
    // A false holds its coefficient at the value passed in, so only the slope is fitted, with the
    // constant kept at 1.
    ASSERT_TRUE(LinearLeastSquaresFit(x, y, sigma, held, {false, true}, PolynomialBasis));
    EXPECT_EQ(held[0], 1);
    EXPECT_NEAR(held[1], 2, 1e-14);
}

TEST(LeastSquaresFit, WeighsPointsByTheirDeviation) {
    // The mean of 0 and 10 with weights 1 and 1/4.
    std::vector<double> mean = {0};
    // A weight is one over the squared deviation, so the result is (0 x 1 + 10 x 0.25) / 1.25 = 2.
    ASSERT_TRUE(LinearLeastSquaresFit(std::vector<double>{0, 1}, std::vector<double>{0, 10}, std::vector<double>{1, 2},
                                      mean, {true}, PolynomialBasis));
    EXPECT_NEAR(mean[0], 2, 1e-14);
}

TEST(LeastSquaresFit, RefusesPointsThatDontDetermineIt) {
    // With all points at one abscissa, the constant and the slope can't be told apart. 0.1 and
    // 1234.56 are not exact in doubles, so the refusal must not depend on a remainder of exactly
    // zero.
    for (double abscissa : {3.0, 0.1, 1234.56}) {
        const std::vector<double> x(4, abscissa), y = {1, 2, 3, 4}, sigma(4, 1.0);
        std::vector<double> line = {7, 8};
        EXPECT_FALSE(LinearLeastSquaresFit(x, y, sigma, line, {true, true}, PolynomialBasis)) << abscissa;
        EXPECT_EQ(line, (std::vector<double>{7, 8}));
    }
}

TEST(LeastSquaresFit, FollowsAPolynomialOverShotNumbers) {
    // A depth series over shots 1001 to 4000 that is itself a polynomial of the fourth order: nothing may remain.
    std::vector<double> x, y;
    for (int shot = 1001; shot <= 4000; ++shot) {
        // Scales the shots to about -1 to 1 for making the depths, but the fit gets the raw
        // numbers. Their fourth powers reach 2.56e14, and such a system must not be mistaken for a
        // singular one.
        const double t = (shot - 2500) / 1500.0;
        x.push_back(shot);
        y.push_back(8 + t * (0.5 + t * (-1 + t * (0.25 + t * 2))));
    }
    const std::vector<double> sigma(x.size(), 1.0);
    std::vector<double> coefficients(5);
    ASSERT_TRUE(LinearLeastSquaresFit(x, y, sigma, coefficients, std::vector<bool>(5, true), PolynomialBasis));
    double worst = 0;
    for (std::size_t i = 0; i < x.size(); ++i) {
        worst = std::max(worst, std::abs(y[i] - EvaluatePolynomial(x[i], coefficients)));
    }
    EXPECT_LT(worst, 1e-9);
}

TEST(Polynomial, IsEvaluatedInDouble) {
    const double coefficients[] = {3, -2, 0.5};
    // Coefficients start with the constant: 3 - 2 x 4 + 0.5 x 16 = 3. With only the first one,
    // below, the abscissa has no effect.
    EXPECT_EQ(EvaluatePolynomial(4, coefficients), 3);
    EXPECT_EQ(EvaluatePolynomial(1e9, std::span(coefficients, 1)), 3);
    const double identity[] = {0, 1};
    EXPECT_EQ(EvaluatePolynomial(45296.0625, identity), 45296.0625);
}
