#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "p1/files/p1_file.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/sps_text.h"
#include "tests/survey/survey_files.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <numbers>
#include <string>
#include <vector>

#include <gtest/gtest.h>

using namespace Domain;

namespace {

std::string Padded(std::string line, std::size_t width = 80) {
    line.resize(width, ' ');
    return line;
}

// A line of 80 bytes that holds texts in given columns, counted from 1.
std::string Line(const std::vector<std::pair<int, std::string>> &fields) {
    std::string line(80, ' ');
    for (const auto &[column, text] : fields) {
        line.replace(static_cast<std::size_t>(column - 1), text.size(), text);
    }
    return line;
}

std::string TimeText(const Survey::Shot &shot) {
    const App::DateTimeFields time = shot.time.Decode();
    return Utils::StrFormat("%04d %03d %02d:%02d:%02d", time.year, shot.day, time.hour, time.minute, time.second);
}

const Survey::Position &FirstPosition(const Survey::Shot &shot) {
    for (const Survey::Position &position : shot.positions) {
        if (position.node.kind != 'R') {
            return position;
        }
    }
    throw std::logic_error("a shot without a vessel");
}

double Bearing(const Survey::Position &from, const Survey::Position &to) {
    const double degrees = std::atan2(to.easting - from.easting, to.northing - from.northing) * 180 / std::numbers::pi;
    return degrees < 0 ? degrees + 360 : degrees;
}

} // namespace

TEST(P1File, IsRecognisedByItsFirstTellingLine) {
    const std::string position = Line({{1, "VL1001P1001"}, {20, "  1001603000.74N0030542.83E 505231.4"}});
    const std::string comment = "a line that says nothing\n\n";
    const struct {
        std::string text;
        DataFormat format;
    } cases[] = {
        {"H0100SURVEY AREA", DataFormat::P190},
        {comment + "h0100survey area", DataFormat::P190},
        {comment + position, DataFormat::P190},
        {"H2600\n" + Line({{1, "T"}, {46, "w"}}), DataFormat::P190},
        {position.substr(0, 46), DataFormat::None},
        {"H00 SPS format version num.     SPS001,01.10.90", DataFormat::SPS10},
        {"H00 SPS format version num.     1.0 and 2.1", DataFormat::SPS21},
        {"H00 SPS format version num.\nH00 1.0", DataFormat::SPS10},
        {Line({{1, "R"}, {25, "P"}, {80, "1"}}), DataFormat::SPS21},
        {Line({{1, "S"}, {27, "A"}, {80, "1"}}), DataFormat::SPS10},
        {Line({{1, "S"}, {27, "A"}}), DataFormat::None},
        {Line({{1, "S"}, {27, "A"}, {80, "1"}}) + "1", DataFormat::None},
        {Line({{1, "X"}, {25, "."}, {67, "."}, {77, "."}, {80, "1"}}), DataFormat::SPS21},
        {Line({{1, "X"}, {25, "."}, {80, "1"}}), DataFormat::SPS10},
        {"IOGP,IOGP P1, 1 ,1.1", DataFormat::P111},
        {"OGP,OGP P1,1,1.0", DataFormat::P111},
        {"OGP,OGP P2,2,1.0\nH0100", DataFormat::None},
        {"IOGP\nH0100", DataFormat::None},
        {"O" + position.substr(1).replace(0, 5, "GP100"), DataFormat::P190}, // of line GP100P1001
        {"H0000RAW DATA\nH0100", DataFormat::None},                          // P2/94
    };
    TempFolder folder;
    for (const auto &[text, format] : cases) {
        EXPECT_EQ(GetP1FileFormat(folder.Write("file", text + "\n"), DataFormat::None), format) << text;
    }
}

TEST(P1File, TakesTheDefaultFormatWhenNothingIsRecognised) {
    TempFolder folder;
    for (const auto &[name, text] : Survey::ForeignFiles()) {
        const std::string path = folder.Write(name, text);
        EXPECT_EQ(OpenP1File(path, true), nullptr) << name;
        const auto file = OpenP1File(path, true, DataFormat::SPS21);
        if (name.starts_with("raw data")) { // recognised, but nothing that any default could open
            EXPECT_EQ(file, nullptr) << name;
            continue;
        }
        ASSERT_TRUE(file) << name;
        EXPECT_EQ(file->GetDataFormat(), DataFormat::SPS21);
        EXPECT_EQ(file->GetDetails().lineName, "") << name;
        EXPECT_EQ(file->GetDetails().size, static_cast<std::int64_t>(text.size()));
    }
    EXPECT_EQ(OpenP1File(folder.Path(), false, DataFormat::P190), nullptr) << "a folder";
    const auto missing = OpenP1File(folder.Path("missing"), false, DataFormat::P190);
    ASSERT_TRUE(missing);
    EXPECT_EQ(missing->GetDetails().GetFullPathName(), folder.Path("missing"));
    EXPECT_EQ(missing->GetDetails().size, 0);
}

TEST(P1File, GivesUpOnHugeForeignFiles) {
    TempFolder folder;
    const std::string path = folder.Write("zeros", "");
    std::filesystem::resize_file(path, 1'000'000'000'000); // takes no room, and no time unless it is read
    for (const DataFormat format : {DataFormat::P190, DataFormat::SPS10}) {
        const auto file = OpenP1File(path, true, format);
        ASSERT_TRUE(file);
        EXPECT_FALSE(file->GetDetails().hasFirstPosition);
    }
}

TEST(P1File, AnArchiveStandsForItsFirstMember) {
    TempFolder folder;
    const std::string archive = folder.Path("lines.zip");
    const Survey::Line line = Survey::MakeLine({.shots = 3});
    Survey::WriteZip(archive, {{"sub/L1.p190", Survey::P190Text(line)}, {"sps", "H00 1.0\n"}});
    const auto first = OpenP1File(archive, true);
    ASSERT_TRUE(first);
    EXPECT_EQ(first->GetDataFormat(), DataFormat::P190);
    EXPECT_EQ(first->GetFullPathName(), archive + " > sub/L1.p190");
    EXPECT_EQ(first->GetDetails().lastSP, line.LastSP());
    EXPECT_EQ(GetP1FileFormat(archive + " > sps", DataFormat::None), DataFormat::SPS10);
}

TEST(P1FileDetailsScan, FindsWhatP190FilesHold) {
    TempFolder folder;
    for (const Survey::File &file : Survey::P190Files()) {
        SCOPED_TRACE(file.name);
        const auto input = OpenP1File(file.Write(folder.Path()), true);
        ASSERT_TRUE(input);
        const P1FileDetails &details = input->GetDetails();
        const Survey::Shot &first = file.line.shots.front();
        const Survey::Shot &last = file.line.shots.back();
        EXPECT_EQ(details.dataFormat, DataFormat::P190);
        EXPECT_EQ(details.size, static_cast<std::int64_t>(file.text.size()));
        EXPECT_FALSE(details.modified.IsNone());
        EXPECT_EQ(details.lineName, first.lineName);
        EXPECT_EQ(details.firstSP, first.sp);
        EXPECT_EQ(details.lastSP, last.sp);
        EXPECT_EQ(details.firstTime.ToText(), TimeText(first));
        EXPECT_EQ(details.lastTime.ToText(), TimeText(last));
        EXPECT_EQ(details.firstEasting, FirstPosition(first).easting);
        EXPECT_EQ(details.lastEasting, FirstPosition(last).easting);
        EXPECT_NEAR(details.azimuth, Bearing(FirstPosition(first), FirstPosition(last)), 0.51);
    }
}

TEST(P1FileDetailsScan, FindsWhatP111FilesHold) {
    TempFolder folder;
    const auto vesselOrSource = [](const Survey::Shot &shot) { // the first P1 record
        return *std::ranges::find_if(shot.positions, [](const auto &position) { return position.node.kind != 'S'; });
    };
    for (const Survey::File &file : Survey::P111Files()) {
        SCOPED_TRACE(file.name);
        const auto input = OpenP1File(file.Write(folder.Path()), true);
        ASSERT_TRUE(input);
        const P1FileDetails &details = input->GetDetails();
        const Survey::Shot &first = file.line.shots.front();
        const Survey::Shot &last = file.line.shots.back();
        EXPECT_EQ(details.dataFormat, DataFormat::P111);
        EXPECT_EQ(details.revision, file.name == "version 1.0"   ? Px11Revision::Version10
                                    : file.name == "version 2.0" ? Px11Revision::Version20
                                                                 : Px11Revision::Version11);
        EXPECT_EQ(details.lineName, first.lineName);
        EXPECT_EQ(details.firstSP, first.sp);
        EXPECT_EQ(details.lastSP, last.sp);
        EXPECT_EQ(details.firstTime.ToText(), first.time.ToText());
        EXPECT_EQ(details.lastTime.ToText(), last.time.ToText());
        EXPECT_EQ(details.firstEasting, vesselOrSource(first).easting);
        EXPECT_EQ(details.lastEasting, vesselOrSource(last).easting);
        EXPECT_NEAR(details.azimuth, Bearing(vesselOrSource(first), vesselOrSource(last)), 0.51);
    }
}

TEST(P1FileDetailsScan, PassesOverBrokenLines) {
    TempFolder folder;
    for (const Survey::File &file : Survey::RudeFiles()) {
        SCOPED_TRACE(file.name + "." + file.extension);
        const auto input = OpenP1File(file.Write(folder.Path()), true);
        ASSERT_TRUE(input);
        const P1FileDetails &details = input->GetDetails();
        const Survey::Shot &first = file.line.shots.front();
        const Survey::Shot &last = file.line.shots.back();
        EXPECT_EQ(details.lineName, first.lineName);
        EXPECT_EQ(details.firstSP, first.sp);
        EXPECT_EQ(details.lastSP, last.sp);
        const bool isP111 = file.extension == "p111";
        EXPECT_EQ(details.firstTime.ToText(), isP111 ? first.time.ToText() : TimeText(first));
        EXPECT_EQ(details.lastTime.ToText(), isP111 ? last.time.ToText() : TimeText(last));
        EXPECT_EQ(details.firstEasting, FirstPosition(first).easting);
        EXPECT_EQ(details.lastEasting, FirstPosition(last).easting);
    }
    const Survey::Line line = Survey::MakeLine({.streamers = 0, .shots = 2});
    const std::string endsWithinSP = Survey::P190Text(line, {.eofRecord = false}) + "VL1001P1001         10\nEOF\n";
    EXPECT_EQ(OpenP1File(folder.Write("line.p190", endsWithinSP), true)->GetDetails().lastSP, line.LastSP());
}

TEST(P1FileDetailsScan, TakesP111CoordinatesInTheOrderOfTheirAxes) {
    TempFolder folder;
    const Survey::Line line = Survey::MakeLine({.shots = 2});
    for (const bool northFirst : {false, true}) {
        std::string text = Survey::P111Text(line, {.otherNotations = northFirst});
        text = Utils::ReplaceText(Utils::ReplaceText(text, ",Easting,", ",E,"), ",Northing,", ",N,");
        const auto file = OpenP1File(folder.Write("line.p111", text), true);
        EXPECT_EQ(file->GetDetails().firstEasting, FirstPosition(line.shots.front()).easting) << northFirst;
    }
}

TEST(P1FileDetailsScan, FindsWhatSPSFilesHold) {
    TempFolder folder;
    const Survey::Line line = Survey::MakeLine({.firstSP = 2040, .spStep = -2});
    for (const auto version : {Survey::SpsVersion::Sps10, Survey::SpsVersion::Sps21}) {
        const bool is21 = version == Survey::SpsVersion::Sps21;
        const auto file = OpenP1File(folder.Write("L1001.s01", Survey::SpsText(line, version)), true);
        ASSERT_TRUE(file);
        const P1FileDetails &details = file->GetDetails();
        EXPECT_EQ(details.dataFormat, is21 ? DataFormat::SPS21 : DataFormat::SPS10);
        EXPECT_EQ(details.spsRecordKind, 0);
        EXPECT_EQ(details.sequenceNumber, is21 ? 1 : 0);
        EXPECT_EQ(details.lineName, line.shots.front().lineName);
        EXPECT_EQ(details.firstSP, line.FirstSP());
        EXPECT_EQ(details.lastSP, line.LastSP());
        EXPECT_EQ(details.firstTime.ToText(), TimeText(line.shots.front()));
        EXPECT_EQ(details.lastTime.ToText(), TimeText(line.shots.back()));
        EXPECT_EQ(details.lastNorthing, line.shots.back().Find({'S', 1, 2, 0, 2})->northing);
    }
}

TEST(P1FileDetailsScan, ReadsOnlyTheFirstShotUnlessAskedForTheEnd) {
    TempFolder folder;
    const Survey::Line line = Survey::MakeLine();
    const auto file = OpenP1File(folder.Write("L1001.p190", Survey::P190Text(line)), false);
    const P1FileDetails details = file->GetDetails();
    EXPECT_EQ(details.firstSP, line.FirstSP());
    EXPECT_EQ(details.lastSP, 0);
    EXPECT_FALSE(details.hasLastPosition);
    folder.Write("L1001.p190", "");
    EXPECT_EQ(file->GetDetails().firstSP, line.FirstSP()) << "read a second time";
}

// The last shot is looked for in the last 10,000,000 bytes, which begin anywhere in a line.
TEST(P1FileDetailsScan, FindsTheLastShotOfALongFile) {
    TempFolder folder;
    const Survey::Line line = Survey::MakeLine({.streamers = 10, .groups = 300, .shots = 140});
    for (const char *lineEnd : {"\n", ""}) {
        const std::string text = Survey::P190Text(line, {.lineEnd = lineEnd});
        ASSERT_GT(text.size(), 11'000'000U);
        const auto file = OpenP1File(folder.Write("long.p190", text), true);
        EXPECT_EQ(file->GetDetails().lastSP, line.LastSP());
        EXPECT_EQ(file->GetDetails().lastEasting, FirstPosition(line.shots.back()).easting);
    }
    const std::string text = Survey::P111Text(line);
    ASSERT_GT(text.size(), 11'000'000U);
    const auto file = OpenP1File(folder.Write("long.p111", text), true);
    EXPECT_EQ(file->GetDetails().lastSP, line.LastSP());
    EXPECT_EQ(file->GetDetails().lastEasting, FirstPosition(line.shots.back()).easting);
}

TEST(P1FileDetailsScan, DoesNotCountAShotThatWasCutOff) {
    TempFolder folder;
    const Survey::Line line = Survey::MakeLine({.streamers = 0, .shots = 3});
    const std::string p111 = Survey::P111Text(line);
    const std::string p190 = Survey::P190Text(line);
    const std::string records = Survey::P190Text(line, {.lineEnd = ""});
    for (const std::string &text :
         {p111.substr(0, p111.find("\nP1,", p111.rfind(",1002,")) + 80), p190.substr(0, p190.find("  1003") + 41),
          records.substr(0, records.find("  1003") + 41)}) {
        EXPECT_EQ(OpenP1File(folder.Write("file", text), true)->GetDetails().lastSP, 1002) << text.substr(0, 5);
    }
}

TEST(P1FileDetailsScan, CopesWithOddRecords) {
    const auto record = [](const char *name, int sp) {
        return Line({{1, "V"}, {2, name}, {20, Utils::StrFormat("%6d603000.74N0030542.83E", sp)}}) + "\n";
    };
    const struct {
        const char *what;
        std::string text;
        std::string lineName;
        int firstSP;
        int lastSP;
    } cases[] = {
        {"begins with another line", record("OLD", 99) + record("L1", 1) + record("L1", 2), "L1", 1, 2},
        {"a name that comes late", record("", 1) + record("", 2) + record("L1", 3) + record("L1", 4), "L1", 3, 4},
        {"no names", record("", 1) + record("", 2) + record("", 3), "", 1, 3},
        {"one record", record("L1", 1), "L1", 1, 1},
        {"cut within the SP", record("L1", 1) + record("L1", 1040) + record("L1", 1041).substr(0, 24), "L1", 1, 1040},
        {"only blanks lost at the end", record("L1", 1) + record("L1", 2).substr(0, 46), "L1", 1, 2},
        {"padding and an end mark of old systems", record("L1", 1) + record("L1", 2) + Padded("") + "\n\x1A", "L1", 1,
         2},
        {"an echo sounder of line OF7",
         record("L1", 1) + record("L1", 2) + "E" + record("OF7", 3).substr(1) + record("L1", 4), "L1", 1, 4},
        {"behind the end", record("L1", 1) + record("L1", 2) + "EOF\n" + record("L1", 3), "L1", 1, 2},
        {"no SPs", record("L1", 1).replace(19, 6, 6, ' '), "L1", 0, 0},
        {"an SP that comes late", record("L1", 1).replace(19, 6, 6, ' ') + record("L1", 2) + record("L1", 3), "L1", 2,
         3},
        {"an SP that is no whole number", record("L1", 1) + record("L1", 2).replace(19, 6, " 1e300"), "L1", 1, 1},
    };
    TempFolder folder;
    for (const auto &[what, text, lineName, firstSP, lastSP] : cases) {
        const auto file = OpenP1File(folder.Write("file.p190", text), true);
        ASSERT_TRUE(file) << what;
        EXPECT_EQ(file->GetDetails().lineName, lineName) << what;
        EXPECT_EQ(file->GetDetails().firstSP, firstSP) << what;
        EXPECT_EQ(file->GetDetails().lastSP, lastSP) << what;
        EXPECT_FALSE(file->GetDetails().hasBrokenPositionsOnly) << what;
    }
}

TEST(P1FileDetailsScan, FindsTheYearInTheSurveyDate) {
    const struct {
        const char *date;
        const char *time;
    } cases[] = {
        {"1 MAY 1995 TO 3 JUNE 2003", "2003 122 01:02:03"},
        {"20240501", "2024 122 01:02:03"},
        {"20231220", "2023 122 01:02:03"},
        {"20201105", "2020 122 01:02:03"},
        {"2023-03-20", "2023 122 01:02:03"},
        {"1975", "122 01:02:03"},
        {"2999", "122 01:02:03"},
    };
    TempFolder folder;
    for (const auto &[date, time] : cases) {
        const std::string header = Line({{1, "H0200SURVEY DATE"}, {33, date}}) + "\n";
        const std::string record = Line({{1, "VL1"}, {20, "     1603000.74N"}, {71, "122010203"}}) + "\n";
        const auto file = OpenP1File(folder.Write("file.p190", header + record), false);
        EXPECT_EQ(file->GetDetails().firstTime.ToText(), time) << date;
    }
}

TEST(P1FileDetailsScan, FollowsTheYearThroughLinesOfSeveralSeasons) {
    const auto line = [](int shots, int month, int day) {
        return Survey::P190Text(Survey::MakeLine({.streamers = 10,
                                                  .groups = 300,
                                                  .shots = shots,
                                                  .start = App::DateTime::Encode(month > 6 ? 2023 : 2024, month, day)}),
                                {.eofRecord = false});
    };
    const std::string last = line(3, 4, 20);
    TempFolder folder;
    for (const int shots : {3, 140}) { // read as a whole, or at both ends
        const std::string text = line(shots, 10, 17) + line(shots, 1, 10) + last.substr(last.find("\nV") + 1);
        const auto file = OpenP1File(folder.Write("lines.p190", text), true);
        EXPECT_EQ(file->GetDetails().firstTime.GetYear(), 2023);
        EXPECT_EQ(file->GetDetails().lastTime.GetYear(), 2024) << shots;
    }
}

TEST(P1FileDetailsScan, TakesAMissingSequenceNumberFromNameOrTime) {
    TempFolder folder;
    const Survey::Line line = Survey::MakeLine({.shots = 2, .names = {"L1001P1017"}}); // day 122, 1 o'clock
    const auto file = OpenP1File(folder.Write("line.p190", Survey::P190Text(line)), false);
    EXPECT_EQ(ReadP1FileDetails(*file, App::SeqParms(3, 3, true)).sequenceNumber, 17);
    App::SeqParms fromTime;
    fromTime.fromTime = true;
    fromTime.startDate = "01/03/2024";
    EXPECT_EQ(ReadP1FileDetails(*file, fromTime).sequenceNumber, 122 * 24 + 1);
    fromTime.startDate = "01/07/2023";
    EXPECT_EQ(ReadP1FileDetails(*file, fromTime).sequenceNumber, (122 + 365) * 24 + 1);

    const auto withNumber = OpenP1File(folder.Write("sps", Survey::SpsText(line, Survey::SpsVersion::Sps21)), false);
    EXPECT_EQ(ReadP1FileDetails(*withNumber, fromTime).sequenceNumber, 1);
}
