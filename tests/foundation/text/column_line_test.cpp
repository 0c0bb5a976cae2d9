/*
 * Compares column-formatted numbers and text with printf-style output. Two helpers build a fresh
 * line, add a single number and return its text, so the sweeps can compare plain strings. Large
 * sweeps cover lengths and rounding, and a table covers numbers too wide for their field. The last
 * case adds several fields to one line, where any field of the wrong width would shift those
 * behind it.
 */
#include "foundation/text/column_line.h"
#include "foundation/text/number_text.h"

#include <cmath>
#include <limits>
#include <random>
#include <string>

#include <gtest/gtest.h>

namespace {

std::string Number(double value, int width, int decimals, char fill = ' ') {
    Utils::ColumnLine line;
    line.AddNumber(value, width, decimals, fill);
    return std::string(line.Text());
}

std::string Fixed(double value, int decimals) {
    Utils::ColumnLine line;
    line.AddFixed(value, decimals);
    return std::string(line.Text());
}

} // namespace

TEST(ColumnLine, WritesNumbersOfAnyLength) {
    for (double value = 1; value < 1e18; value *= 10) {
        // With value 1000 this gives 1000, 999, -1000 and 1, so both sides of each change in digit
        // count are met.
        for (const double number : {value, value - 1, -value, value / 1000}) {
            for (const int decimals : {0, 3}) {
                EXPECT_EQ(Fixed(number, decimals), Utils::FormatFixed(number, decimals));
            }
        }
    }
    EXPECT_EQ(Fixed(0, 0), "0");
    // The value rounds to zero but keeps its sign, as printf does.
    EXPECT_EQ(Fixed(-0.04, 1), "-0.0");
}

TEST(ColumnLine, WritesNumbersLikePrintf) {
    std::mt19937_64 random(1);
    std::uniform_real_distribution<double> coordinate(-999999, 9999999);
    for (int i = 0; i < 50000; ++i) {
        const double value = coordinate(random);
        // Halves of the last decimal are where a careless product rounds the other way.
        for (const double number : {value, std::round(value * 20) / 20, std::round(value * 2) / 2, value / 1e6}) {
            ASSERT_EQ(Number(number, 12, 1), Utils::StrFormat("%12.1f", number)) << i;
            ASSERT_EQ(Number(number, 12, 0), Utils::StrFormat("%12.0f", number)) << i;
            ASSERT_EQ(Number(number, 16, 6, '0'), Utils::StrFormat("%016.6f", number)) << i;
            ASSERT_EQ(Fixed(number, 1), Utils::StrFormat("%.1f", number)) << i;
            ASSERT_EQ(Fixed(number, 6), Utils::StrFormat("%.6f", number)) << i;
        }
    }
}

TEST(ColumnLine, KeepsEveryFieldInItsColumns) {
    const double nan = std::numeric_limits<double>::quiet_NaN();
    // Decimals give way before the field does: 9999999.96 would need ten characters as 10000000.0,
    // so it is written without its decimal. When even the whole number is too wide, the field is
    // filled with blanks and the call returns false.
    const struct {
        double value;
        std::string text; // in 9 columns with one decimal
        bool fits = true;
    } cases[] = {
        {505231.46, " 505231.5"},           {9999999.94, "9999999.9"},   {9999999.96, " 10000000"},
        {-32000000.4, "-32000000"},         {999999999.4, "999999999"},  {999999999.6, "         ", false},
        {-999999999.9, "         ", false}, {1e300, "         ", false}, {nan, "         ", false},
    };
    for (const auto &[value, text, fits] : cases) {
        Utils::ColumnLine line;
        EXPECT_EQ(line.AddNumber(value, 9, 1), fits) << value;
        EXPECT_EQ(line.Text(), text) << value;
    }

    Utils::ColumnLine line;
    line.AddLeft("LINE 1", 8);
    line.AddRight("L1001P1001A", 10);
    line.AddRight("A", 3);
    EXPECT_TRUE(line.AddInteger(-12, 4));
    EXPECT_TRUE(line.AddInteger(7, 3, '0'));
    EXPECT_FALSE(line.AddInteger(10000, 4));
    // The eleven characters of L1001P1001A lose their last one to fit ten columns, and the refused
    // 10000 still takes up its four blanks.
    EXPECT_EQ(line.Text(), "LINE 1  L1001P1001  A -12007    ");
}
