#include "foundation/text/date_time.h"
#include "p1/p190/p190_header.h"

#include <gtest/gtest.h>

using namespace Domain;

namespace {

std::vector<P1HeaderRecord> Header(const std::string &start, const std::string &value, std::size_t column,
                                   std::size_t length = 80) {
    std::string line = start;
    line.resize(column - 1, ' ');
    line += value;
    line.resize(length, ' ');
    return {{line, DataFormat::P190, {}, 1}};
}

} // namespace

TEST(P190Header, DescribesNodes) {
    const auto streamer =
        ParseNodeDescriptions(Header("H0104", "STREAMER 10                1       A   a  12", 33), false);
    ASSERT_EQ(streamer.size(), 1u);
    EXPECT_EQ(streamer[0].kind, P190NodeDetails::Kind::Streamer);
    EXPECT_EQ(streamer[0].description, "STREAMER 10");
    EXPECT_EQ(streamer[0].firstNumber, 1);
    EXPECT_EQ(streamer[0].secondNumber, -1);
    EXPECT_EQ(streamer[0].id, 10);
    EXPECT_EQ(streamer[0].secondId, 36);
    EXPECT_EQ(streamer[0].extraId, 12);
    EXPECT_EQ(ParseNodeDescriptions(Header("H0105", " 7", 75), false).at(0).extraId, 7);
    EXPECT_TRUE(ParseNodeDescriptions(Header("H0101", "", 33), false).empty());

    const auto trimmed = Header("H0102", "MV TEST                    1", 33, 60);
    EXPECT_TRUE(ParseNodeDescriptions(trimmed, false).empty());
    EXPECT_EQ(ParseNodeDescriptions(trimmed, true).at(0).firstNumber, 1);
}

TEST(P190Header, GivesOffsetsOfNodes) {
    const std::string value = "   5   2   25.00 -250.00";
    const struct {
        const char *name;
        int number;
    } cases[] = {{"SOURCE 12", 12}, {"STR B", 11}, {"STREAMER z", 61}, {"ANTENNA", 0}, {"GUN -1", 0}};
    for (const auto &test : cases) {
        const auto offsets = ParseNodeOffsets(Header(std::string("H0901") + test.name, value, 33));
        ASSERT_EQ(offsets.size(), 1u);
        EXPECT_EQ(offsets[0].name, test.name);
        EXPECT_EQ(offsets[0].number, test.number) << test.name;
        EXPECT_EQ(offsets[0].nodeId, 5);
        EXPECT_EQ(offsets[0].kind, 2);
        EXPECT_EQ(offsets[0].offset1, 25);
        EXPECT_EQ(offsets[0].offset2, -250);
    }
    EXPECT_EQ(ParseNodeOffsets(Header("H0900X", "   5   3", 33)).at(0).kind, 0);
}

TEST(P190Header, TellsTheYearOfTheSurvey) {
    const std::string nextYear = std::to_string(App::DateTime::Now().Decode().year + 1);
    const std::pair<std::string, int> cases[] = {{"2023-12-31", 2023}, {"31122023", 2023},   {"1 MAY 1994", 1994},
                                                 {"01/05/94", 0},      {"1980-06-01", 0},    {nextYear, 0},
                                                 {"N/A", 0},           {"2003 - 2004", 2003}};
    for (const auto &[date, year] : cases) {
        EXPECT_EQ(FindSurveyYear(Header("H0200SURVEY DATE", date, 33)), year) << date;
    }
}
