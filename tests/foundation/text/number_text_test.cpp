/*
 * Pins down how numbers are read from and written to text, whatever the decimal sign of the
 * locale. The main table check is a function of its own, because it runs once in the default
 * locale and once with a decimal comma. Smaller tests cover long texts, integer limits, saturation
 * and numbers followed by other text. Strict parsing refuses a text with anything left over, while
 * the Leading functions take what they can and give 0 otherwise.
 */
#include "foundation/text/number_text.h"
#include "tests/support/german_locale.h"

#include <climits>
#include <cmath>
#include <limits>
#include <optional>

#include <gtest/gtest.h>

using namespace Utils;

namespace {

constexpr double Infinity = std::numeric_limits<double>::infinity();

// Turns the success flag and output value into one optional, so a refused text compares equal to
// an empty one.
std::optional<double> Double(std::string_view text) {
    double value = 0;
    return ParseDouble(text, value) ? std::optional(value) : std::nullopt;
}

std::optional<std::int64_t> Int64(std::string_view text) {
    std::int64_t value = 0;
    return ParseInt64(text, value) ? std::optional(value) : std::nullopt;
}

void CheckReadingAndWriting() {
    // At most 15 significant digits are written, which hides the binary residue of 0.1 + 0.2.
    // Plain notation holds from 0.00001 to below 1E15. The choice follows the rounded number:
    // 999999999999999.9 rounds to 16 digits and is therefore written as 1E15. Negative zero loses
    // its sign here, unlike in FormatFixed.
    const struct {
        double value;
        const char *text;
    } general[] = {
        {0, "0"},
        {-0.0, "0"},
        {0.1, "0.1"},
        {-1234.5, "-1234.5"},
        {1001, "1001"},
        {1.0 / 3, "0.333333333333333"},
        {0.1 + 0.2, "0.3"},
        {6378137, "6378137"},
        {0.9996, "0.9996"},
        {0.00001, "0.00001"},
        {0.000012345, "0.000012345"},
        {0.000001, "1E-6"},
        {-0.00000125, "-1.25E-6"},
        {123456789012345, "123456789012345"},
        {999999999999999.9, "1E15"},
        {1e15, "1E15"},
        {1.5e-300, "1.5E-300"},
        {-Infinity, "-INF"},
    };
    for (const auto &[value, text] : general) {
        EXPECT_EQ(FormatGeneral(value), text);
    }

    EXPECT_EQ(FormatFixed(1234567.891, 1), "1234567.9");
    EXPECT_EQ(FormatFixed(-0.5, 3), "-0.500");
    EXPECT_EQ(FormatFixed(0.125, 2), "0.12"); // halfway: to even, like printf
    // A double this large has 301 digits before the point, so a small fixed buffer would not do.
    EXPECT_EQ(FormatFixed(2e300, 0).size(), 301u);
    EXPECT_EQ(FormatAtLeast(46.5, 2), "46.50");
    // The count is a minimum: 46.5 is filled up to two decimals, but the five decimals here are
    // kept.
    EXPECT_EQ(FormatAtLeast(0.99995, 2), "0.99995");
    EXPECT_EQ(FormatAtLeast(0.00000125, 2), "1.25E-6");
    EXPECT_EQ(StrFormat("%-6s|%9.1f|%05d", "V1", 2.25, 42), "V1    |      2.2|00042");

    // Blanks around a number are allowed, but not inside it. A value too large for a double is
    // refused instead of becoming infinity, and so are the words nan and inf, although
    // FormatGeneral can write -INF.
    const struct {
        std::string_view text;
        std::optional<double> value;
    } reals[] = {
        {"1.5", 1.5},
        {" +1.5\t\r", 1.5},
        {"-.5", -0.5},
        {"5.", 5},
        {"1.25E-3", 0.00125},
        {"-999999999.9", -999999999.9},
        {"123456789.123456789", 123456789.123456789},
        {"", {}},
        {" ", {}},
        {"1,5", {}},
        {"1.5 m", {}},
        {"1 5", {}},
        {"+-1", {}},
        {"++1", {}},
        {"1e400", {}},
        {"nan", {}},
        {"inf", {}},
        {"0x10", {}},
        {".", {}},
    };
    for (const auto &[text, value] : reals) {
        EXPECT_EQ(Double(text), value) << '"' << text << '"';
    }
}

} // namespace

TEST(NumberText, ReadsAndWritesNumbers) { CheckReadingAndWriting(); }

TEST(NumberText, IgnoresADecimalCommaInTheLocale) {
    const GermanLocale german;
    CheckReadingAndWriting();
    EXPECT_EQ(StrFormat("%.1f", 0.5), "0.5");
    char text[8];
    std::snprintf(text, sizeof text, "%.1f", 0.5);
    EXPECT_STREQ(text, "0,5") << "the caller's locale has to stay";
}

TEST(NumberText, FormatsTextsOfAnyLength) {
    // With the closing zero, 255 characters just fill 256 bytes and 256 no longer fit.
    for (const std::size_t length : {0, 255, 256, 5000}) {
        const std::string text(length, 'x');
        EXPECT_EQ(StrFormat("%s", text.c_str()), text);
    }
}

TEST(NumberText, ReadsIntegersUpToTheirLimits) {
    int value = 7;
    EXPECT_TRUE(ParseInt(" +2147483647 ", value));
    EXPECT_EQ(value, INT_MAX);
    // A refused text leaves the output as it was, so the limit read above is still there.
    for (const char *text : {"2147483648", "1.0", "12a", "", "-", "+", "+-3"}) {
        EXPECT_FALSE(ParseInt(text, value)) << text;
        EXPECT_EQ(value, INT_MAX);
    }
    // The lowest value has no positive counterpart in 64 bits, so reading the digits first and
    // negating afterwards would overflow.
    EXPECT_EQ(Int64("-9223372036854775808"), std::numeric_limits<std::int64_t>::min());
    EXPECT_EQ(Int64("9223372036854775808"), std::nullopt);
    EXPECT_EQ(Int64ToText(std::numeric_limits<std::int64_t>::min()), "-9223372036854775808");
}

TEST(NumberText, SaturatesWhatAnIntCannotHold) {
    EXPECT_EQ(SaturatedToInt(-2.9), -2);
    EXPECT_EQ(SaturatedToInt(1e10), INT_MAX);
    EXPECT_EQ(SaturatedToInt(-Infinity), INT_MIN);
    EXPECT_EQ(SaturatedToInt(std::nan("")), 0);
}

TEST(NumberText, ReadsTheNumberThatATextBeginsWith) {
    // An exponent sign without digits directly behind it is not part of the number, so reading
    // stops after 12.50.
    EXPECT_EQ(LeadingDouble("  12.50E 7"), 12.5);
    EXPECT_EQ(LeadingDouble("+1.5N"), 1.5);
    EXPECT_EQ(LeadingInt(" 31N"), 31);
    EXPECT_EQ(LeadingInt("-4.9"), -4);
    for (const char *text : {"", "  ", "N/A", "-", "inf", "nan", "1e999"}) {
        EXPECT_EQ(LeadingDouble(text), 0) << text;
    }
    // Too many digits give 0, not the nearest limit as in SaturatedToInt.
    EXPECT_EQ(LeadingInt("99999999999"), 0);
}
