/*
 * Covers the two ways in which a math failure becomes an X_EMathError: the handler called directly
 * with a filled-in error record, and RaiseMathErrors asked after a standard function has failed.
 * MessageOf turns either outcome into a string, with "" for a call that raised nothing, so that
 * one table can list failures and successes alike.
 */
#include "foundation/math/math_error.h"

#include <cmath>
#include <string>

#include <gtest/gtest.h>

using namespace Utils;

namespace {

template <class Call> std::string MessageOf(Call call) {
    try {
        call();
    } catch (const X_EMathError &error) {
        return error.what();
    }
    return "";
}

// Volatile pointers keep the compiler from calculating the results itself.
double (*volatile SquareRoot)(double) = std::sqrt;
double (*volatile Logarithm)(double) = std::log;
double (*volatile Exponential)(double) = std::exp;

} // namespace

TEST(MathError, HandlerNamesTheFailure) {
    EXPECT_EQ(MessageOf([] {
                  MathErrorHandler({MathErrorKind::Domain, "sqrt", -1, 0});
              }),
              "Math error type DOMAIN: sqrt; -1, 0");
    EXPECT_EQ(MessageOf([] {
                  MathErrorHandler({MathErrorKind::SignificanceLoss, "sin", 1e30, 0.5});
              }),
              "Math error type TLOSS: sin; 1E30, 0.5");
    // These kinds raise nothing and return 0. An exception would escape here, as MessageOf isn't
    // around the call, and fail the test.
    for (int other : {0, 6, 7}) {
        EXPECT_EQ(MathErrorHandler({MathErrorKind(other), "sqrt"}), 0);
    }
}

TEST(MathError, FailedCalculationsAreRaised) {
    struct {
        // Refers to the volatile pointer itself, so that the call in the loop still reads it at
        // run time. A plain copy would give the compiler a value to calculate with.
        double (*volatile &function)(double);
        double argument;
        std::string expected;
    } const cases[] = {
        {SquareRoot, -1, "Math error type DOMAIN: f; -1, 0"},
        {Logarithm, 0, "Math error type SING: f; 0, 0"},
        {Exponential, 1000, "Math error type OVERFLOW: f; 1000, 0"},
        {Exponential, -1000, ""}, // as good as 0
        {SquareRoot, 2, ""},
    };
    for (const auto &c : cases) {
        SquareRoot(-1); // an earlier failure is nobody's business
        ClearMathErrors();
        c.function(c.argument);
        EXPECT_EQ(MessageOf([&] { RaiseMathErrors("f", c.argument); }), c.expected);
        EXPECT_EQ(MessageOf([&] { RaiseMathErrors("f", c.argument); }), "") << "raised once only";
    }
}
