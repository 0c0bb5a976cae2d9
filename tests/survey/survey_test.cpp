/*
 * Checks the writers of synthetic survey text, since other tests rely on what they produce. Values
 * are looked up in the generated line and compared with fixed columns or numbered fields of the
 * text, so a shifted field shows up at once. The last two tests compare whole outputs with the
 * files kept under `examples`, which ties the geometry, the random numbers and the formatting to
 * exact bytes. They open those files by relative path and so depend on the working directory.
 */
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/example_survey.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/sps_text.h"
#include "tests/survey/survey_files.h"

#include <fstream>
#include <iterator>
#include <numbers>
#include <sstream>
#include <string>
#include <utility>

#include <gtest/gtest.h>

using Utils::StrFormat;

// J. P. Snyder, Map Projections: A Working Manual (1987), p. 269: 40°30' N, 73°30' W on Clarke 1866, to 0.1 m.
TEST(SurveyUtm, AgreesWithAPublishedExample) {
    const Survey::LatLon place = Survey::FromUtm(627106.5, 4484124.4, 18, false, {6378206.4, 294.978698});
    // The tolerance is 0.1 m on the ground turned into radians. For the longitude this is a little
    // stricter, as a radian along the parallel of 40.5 degrees is shorter than one along the
    // equator.
    EXPECT_NEAR(place.latitude, 40.5 * std::numbers::pi / 180, 0.1 / 6378206);
    EXPECT_NEAR(place.longitude, -73.5 * std::numbers::pi / 180, 0.1 / 6378206);
}

TEST(SurveyP190, PutsValuesIntoTheirColumns) {
    // Ten streamers, so that one has a number of two digits, which has to fit into a single
    // column.
    const Survey::Line line = Survey::MakeLine({.streamers = 10, .groups = 3, .shots = 1, .azimuth = 0});
    const Survey::Shot &shot = line.shots[0];
    const std::string text = Survey::P190Text(line);
    // Each case finds its record by the first columns.
    const auto tenths = [](int width, double value) { return StrFormat("%*.1f", width, value); };
    const Survey::Position &receiver = *shot.Find({'R', 1, 0, 10, 0, 2});
    // Columns count from 1 and both ends belong to the value. The digits 504 in the receiver case
    // pick a record from the port side: the vessel is near easting 505231, and streamers 8 to 10
    // lie 250 m or more to the left of it.
    const struct {
        const char *begin;
        int first;
        int last;
        std::string value;
    } cases[] = {
        {"H0104STREAMER DETAILS           STREAMER 10 ", 57, 72, "   1       A   A"},
        {"H2000", 33, 72, "1Metres                   1.000000000000"},
        {"V", 2, 25, "L1001P1001     1    1001"},
        {"V", 26, 46, "603000.74N0030542.85E"}, // 6,707,123.7 m and 5,231.6 m from the axes of zone 31
        {"V", 47, 55, tenths(9, shot.Vessel().easting)},
        {"V", 56, 64, tenths(9, shot.Vessel().northing)},
        {"V", 65, 70, tenths(6, shot.Vessel().depth)},
        {"V", 71, 80, "122010203 "},
        {"SL1001P1001", 17, 19, "11 "},
        {"TL1001P1001     1 A", 17, 19, "1 A"},
        {"CL1001P1001     11A", 17, 19, "11A"},
        {"R   1 504", 28, 31, "   2"},
        {"EOF", 4, 80, std::string(77, ' ')},
    };
    for (const auto &[begin, first, last, value] : cases) {
        // The line feed put before the text lets its first record match as well. It also shifts
        // the text by one, so the position found is that of the record itself in the original
        // text.
        const std::size_t at = ("\n" + text).find("\n" + std::string(begin));
        ASSERT_NE(at, std::string::npos) << begin;
        EXPECT_EQ(text.substr(at + first - 1, last - first + 1), value) << begin << " column " << first;
    }
    // Records take 81 characters with their line feed, so this is the one before EOF: the last
    // receivers of streamer 10.
    const std::string lastReceivers = text.substr(text.size() - 2 * 81, 80);
    // Each receiver takes 26 columns (4 + 9 + 9 + 4) after the record's first, so the second
    // begins at column 28. The A in column 80 stands for streamer 10.
    EXPECT_EQ(lastReceivers.substr(27, 26),
              "   2" + tenths(9, receiver.easting) + tenths(9, receiver.northing) + tenths(4, receiver.depth));
    EXPECT_EQ(lastReceivers.back(), 'A');
}

// As the two versions place line name, point, easting, northing and time.
TEST(SurveySps, PutsValuesIntoTheirColumns) {
    const Survey::Line line = Survey::MakeLine({.shots = 1});
    // The first shot of a line fires source 1.
    const Survey::Position &source = *line.shots[0].Find({'S', 1, 1, 0, 1});
    const std::string place = StrFormat("%9.1f%10.1f", source.easting, source.northing);
    for (const auto &[version, begin] : {std::pair(Survey::SpsVersion::Sps10, "SL1001P1001          1001"),
                                         std::pair(Survey::SpsVersion::Sps21, "SL1001P1001   1001.00  1")}) {
        const std::string text = Survey::SpsText(line, version);
        const std::size_t at = text.find(begin);
        ASSERT_NE(at, std::string::npos) << text;
        // Both versions share these columns, 47 to 65 for the place and 72 to 80 for the time,
        // although the beginnings of their records differ. Day 122 is 1 May in a leap year.
        EXPECT_EQ(text.substr(at + 46, 19), place);
        EXPECT_EQ(text.substr(at + 71, 10), "122010203\n");
    }
}

TEST(SurveyP190, HasRecordsOf80Columns) {
    for (const char *name :
         {"plain", "equator", "whole metres", "feet", "tenths of feet", "small objects", "careless"}) {
        std::istringstream text(Survey::P190File(name).text);
        // `getline` removes just the line feed, so a carriage return would count as column 81.
        for (std::string record; std::getline(text, record);) {
            EXPECT_EQ(record.size(), record == "EOF" ? 3u : 80u) << name << ": " << record;
        }
    }
}

// The example of the format's description, extended by what its fields are.
TEST(SurveyP111, HasFieldsWhereTheyBelong) {
    const Survey::Line line = Survey::MakeLine({.streamers = 1, .groups = 3, .shots = 1});
    const Survey::Shot &shot = line.shots[0];
    const std::string text = Survey::P111Text(line);
    const struct {
        const char *begin;
        std::size_t count;
        std::size_t number; // of a field, from 1
        std::string value;
    } cases[] = {
        {"P1,0,L1001P1001,L1001,1001,1001,1,2024:05:01:01:02:03.000000,1,V1,1,,", 27, 13,
         StrFormat("%.1f", shot.Vessel().easting)},
        {"P1,0,L1001P1001,", 27, 27, StrFormat("%.1f", shot.Vessel().depth)},
        {"S1,0,L1001P1001,", 27, 9, "3"},
        {"R1,0,L1001P1001,", 47, 15, StrFormat("%.1f", shot.Find({'R', 1, 0, 1, 0, 1})->depth)},
        {"R1,0,L1001P1001,", 47, 38, "3"},
        {"R1,0,L1001P1001,", 47, 40, StrFormat("%.1f", shot.Find({'R', 1, 0, 1, 0, 3})->northing)},
    };
    for (const auto &[begin, count, number, value] : cases) {
        // If nothing is found, `npos` + 1 wraps around to 0, which the next line tests for.
        const std::size_t at = text.find("\n" + std::string(begin)) + 1;
        ASSERT_NE(at, 0u) << begin;
        const std::vector<std::string> fields = Utils::SplitString(text.substr(at, text.find('\n', at) - at), ',');
        ASSERT_EQ(fields.size(), count) << begin;
        EXPECT_EQ(fields[number - 1], value) << begin << " field " << number;
    }
}

// The same bytes on every machine, whether or not the line is kept in memory.
TEST(SurveyFiles, WriteTheExamplesAgain) {
    const TempFolder folder;
    // Must agree with the arguments in the message below: 30 shots, 2 streamers, 24 groups.
    const Survey::LineParms parms{.streamers = 2, .groups = 24, .shots = 30};
    const Survey::Line line = Survey::MakeLine(parms);
    Survey::WriteLargeP190(folder.Path("L1001.p190"), parms);
    Survey::WriteLargeP111(folder.Path("L1001.p111"), parms);
    // A plain comparison inside EXPECT_TRUE keeps gtest from printing both files in full when they
    // differ.
    EXPECT_TRUE(folder.Read("L1001.p190") == Survey::P190Text(line));
    EXPECT_TRUE(folder.Read("L1001.p111") == Survey::P111Text(line));
    for (const std::string name : {"L1001.p190", "L1001.p111"}) {
        // Binary, so that line ends are compared as they are. An example that can't be opened
        // reads as empty and fails the test.
        std::ifstream example("examples/" + name, std::ios::binary);
        EXPECT_TRUE(folder.Read(name) == std::string(std::istreambuf_iterator<char>(example), {}))
            << "if the change was intended: survey_file examples/" << name << " 30 2 24";
    }
}

TEST(SurveyFiles, WriteTheExampleSurveyAgain) {
    std::size_t size = 0;
    for (const Survey::ExampleFile &file : Survey::ExampleSurvey().Files()) {
        std::ifstream example(file.path, std::ios::binary);
        EXPECT_TRUE(file.text == std::string(std::istreambuf_iterator<char>(example), {}))
            << file.path << ": if the change was intended, run example_survey";
        size += file.text.size();
    }
    // Keeps the example files small, 400 kB together.
    EXPECT_LT(size, 400000u);
}
