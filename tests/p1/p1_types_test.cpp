/*
 * Pins down the small helpers for P1 values: comparison within a tolerance, names and letters of
 * enumerations, time texts and numbers in names. The tests are independent calls, many of them at
 * the edge of what a helper accepts.
 */
#include "p1/p1_types.h"

#include <cmath>

#include <gtest/gtest.h>

using namespace Domain;

TEST(P1Types, ComparesShotPointsWithinATolerance) {
    EXPECT_TRUE(AlmostEqual(1001, 1001.00005));
    EXPECT_FALSE(AlmostEqual(0.0, 0.0001));
    EXPECT_FALSE(AlmostEqual(NAN, NAN));
    // Infinity minus infinity is NaN, and no comparison with NaN holds, so a tolerance on the
    // difference fails here.
    EXPECT_FALSE(AlmostEqual(INFINITY, INFINITY));
    EXPECT_TRUE(IsNoValue(-999999999.9));
    EXPECT_FALSE(IsNoValue(-999999999.89));
    EXPECT_FALSE(IsNoValue(0));
}

TEST(P1Types, NamesFormats) {
    EXPECT_EQ(FileFormatName(DataFormat::P294), "P2/94");
    EXPECT_EQ(FileFormatName(DataFormat::P717), "P7/17");
    EXPECT_EQ(FileFormatName(DataFormat::SPS10), "SPS 1");
    EXPECT_EQ(FileFormatName(DataFormat::SPS21, false, true), "SPS version 2.1");
    EXPECT_EQ(FileFormatName(DataFormat::None, false, true), "Unknown Format");
    EXPECT_EQ(FileFormatName(static_cast<DataFormat>(9), true), "");
}

TEST(P1Types, NodeTypesHaveNamesAndLetters) {
    // The position of a letter in this string is the code of its type. X and Q have a letter but
    // do not lead back to their types.
    const std::string letters = " VAEZSCMRFTXGONQU";
    for (int code = 0; code < 17; ++code) {
        const auto type = static_cast<NodeType>(code);
        const char letter = letters[static_cast<std::size_t>(code)];
        EXPECT_EQ(NodeTypeLetter(type), letter);
        EXPECT_EQ(NodeTypeFromLetter(letter), letter == 'X' || letter == 'Q' ? NodeType::Unknown : type) << letter;
        EXPECT_EQ(NodeTypeName(type).empty(), type == NodeType::TypeQ) << code;
    }
    EXPECT_EQ(NodeTypeFromLetter('v'), NodeType::Unknown);
    EXPECT_EQ(NodeTypeName(NodeType::FiringSource), "Firing Source");
    EXPECT_EQ(NodeTypeName(static_cast<NodeType>(-1)), "");
    EXPECT_EQ(NodeTypeLetter(static_cast<NodeType>(17)), ' ');
    EXPECT_EQ(DepthSourceName(DepthSource::PointDepth), "Ext Point Depth");
    EXPECT_EQ(DepthSourceName(static_cast<DepthSource>(4)), "");
}

TEST(P1Types, WritesShotTimes) {
    // Seconds may run past midnight: 86410.25 less 86400 leaves 10.25. The next value rounds up to
    // a full day and has to wrap to zero, not read 24:00:00.
    EXPECT_EQ(ShotTimeText({1001, 122, 86410.25}), "00:00:10.250000");
    EXPECT_EQ(ShotTimeText({1001, 122, 86399.9999999}), "00:00:00.000000");
}

TEST(P1Types, TakesNumbersOutOfNames) {
    // Gun 3A7 gives 3 from its first run of digits and 37 from all digits joined. Signs are
    // ignored, and a number too large for int gives 0.
    const struct {
        const char *text;
        int first;
        int all;
    } cases[] = {
        {"S12", 12, 12}, {"Gun 3A7", 3, 37}, {"007", 7, 7}, {"-1.5", 1, 15}, {"Vessel", 0, 0}, {"12345678901", 0, 0},
    };
    for (const auto &[text, first, all] : cases) {
        EXPECT_EQ(NumberInText(text, false), first) << text;
        EXPECT_EQ(NumberInText(text, true), all) << text;
    }
    EXPECT_EQ(NumberWithZeros(7, 3), "007");
    EXPECT_EQ(NumberWithZeros(-1, 2), "-01");
    EXPECT_EQ(NumberWithZeros(1234, 2), "1234");
}
