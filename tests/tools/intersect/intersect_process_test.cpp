/*
 * Runs the crossing search on generated P1/90 and SPS files and checks the report and the log. A
 * test writes its input to the fixture's temporary folder, puts what ListFiles makes of it into
 * parms and calls Run, which returns the log; the report lies in the same folder. Later runs in a
 * test use the parameters as the earlier ones left them and replace the report, so it has to be
 * read before the next run.
 */
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/sps_text.h"
#include "tests/tools/tool_run.h"
#include "tools/intersect/intersect_process.h"

#include <gtest/gtest.h>

using namespace Domain;
using Utils::StrFormat;

namespace {

// 40 shots, 18.75 m apart, nearly straight. The lines cross after some 200 m and 375 m.
const Survey::Line North = Survey::MakeLine(
    {.streamers = 0, .names = {"NORTH"}, .azimuth = 0, .grid = {.easting = 500375, .northing = 6707300}});
// East runs along northing 6707500 and North along easting 500375, so they meet 500375 - 500000 =
// 375 m along East and 6707500 - 6707300 = 200 m along North.
const Survey::Line East = Survey::MakeLine(
    {.streamers = 0, .names = {"EAST"}, .azimuth = 90, .grid = {.easting = 500000, .northing = 6707500}});

class Intersect : public testing::Test {
  protected:
    Intersect() {
        parms.intersect.intersect_rec_type = static_cast<int>(NodeType::Vessel);
        parms.intersect.intersect_output_file_path = folder.Path("report.txt");
    }
    // Each call builds a new process from the current parms. The temporary pointer lives until the
    // end of the return statement, so the process outlasts RunTool.
    std::string Run() { return RunTool(*std::make_unique<IntersectProcess>(parms)); }

    TempFolder folder;
    IntersectProcessParms parms;
};

// One SPS record of a straight line.
std::string SpsPoint(bool is21, const char *name, double point, double x, double y) {
    // Both layouts put 46 characters ahead of the coordinates: 1 + 10 + 10 + 5 + 20 in 2.1 and 1 +
    // 16 + 8 + 3 + 18 in the older one. The name is flush right in 2.1 and flush left otherwise.
    // The 2 is the index that the report shows behind the point number.
    return (is21 ? StrFormat("S%10s%10.2f  2A1%20s", name, point, "")
                 : StrFormat("S%-16s%8.0f2A1%18s", name, point, "")) +
           StrFormat("%9.1f%10.1f\r\n", x, y);
}

} // namespace

TEST_F(Intersect, ReportsCrossingsInBothFormats) {
    parms.files =
        ListFiles({folder.Write("n.p190", Survey::P190Text(North)), folder.Write("e.p190", Survey::P190Text(East))});
    const std::string log = Run();
    EXPECT_NE(log.find("Processing lines: NORTH and EAST\n"), log.npos) << log;
    EXPECT_NE(log.find("\nProcessing complete.\n"), log.npos) << log;

    // The place follows from the tracks: each is straight to a metre.
    const std::string text = folder.Read("report.txt");
    const std::string header =
        "Line                     Pnt Ndx Line                     Pnt Ndx           E           N\r\n";
    ASSERT_EQ(text.substr(0, header.size()), header);
    const std::string line = text.substr(header.size());
    // One crossing gives one row, as wide as the header: twice 33 characters for name, point and
    // index, 11 + 1 + 11 for the coordinates and 2 for the line end make 91.
    ASSERT_EQ(line.size(), 91u);
    EXPECT_EQ(line.substr(0, 18), "NORTH             ");
    EXPECT_EQ(line.substr(33, 18), "EAST              ");
    // The first SP is 1001, so North is crossed at 1001 + 10.67 = 1011.67 and East at 1001 + 20 =
    // 1021. The tolerance of 0.2 SP is 3.75 m.
    EXPECT_NEAR(Utils::LeadingDouble(line.substr(18, 10)), 1001 + 200 / 18.75, 0.2);
    EXPECT_NEAR(Utils::LeadingDouble(line.substr(51, 10)), 1001 + 375 / 18.75, 0.2);
    EXPECT_NEAR(Utils::LeadingDouble(line.substr(66, 11)), 500375, 3);
    EXPECT_NEAR(Utils::LeadingDouble(line.substr(78, 11)), 6707500, 3);

    parms.intersect.intersect_output_format = 1;
    parms.intersect.intersect_include_reverse = true;
    Run();
    const std::string omega = folder.Read("report.txt");
    // With the reverse included each line heads a block of three records, each of 80 characters
    // and a line end. East's block therefore starts at 3 * 82.
    ASSERT_EQ(omega.size(), 6 * 82u);
    EXPECT_EQ(omega.substr(0, 82), StrFormat("INTSLINE  %16s%54s\r\n", "NORTH", ""));
    EXPECT_EQ(omega.substr(3 * 82, 82), StrFormat("INTSLINE  %16s%54s\r\n", "EAST", ""));
    EXPECT_EQ(omega.substr(82 + 22, 16), "            EAST");
    EXPECT_EQ(omega.substr(82 + 62, 10), "         0");
    EXPECT_EQ(omega.substr(4 * 82 + 62, 10), "         1");
    EXPECT_EQ(omega.substr(2 * 82, 20), "INTSXYCO  " + omega.substr(82 + 10, 10));
}

TEST_F(Intersect, WarnsOfFilesWithoutTheRecord) {
    Survey::Line bare = East;
    for (Survey::Shot &shot : bare.shots) {
        // Without its vessel positions the file still has shots, but none with the record that
        // parms selects.
        std::erase_if(shot.positions, [](const Survey::Position &position) { return position.node.kind == 'V'; });
    }
    parms.files =
        ListFiles({folder.Write("n.p190", Survey::P190Text(North)), folder.Write("e.p190", Survey::P190Text(East))});
    EXPECT_EQ(Run().find("no points"), std::string::npos);
    parms.files.push_back(ListFiles({folder.Write("bare.p190", Survey::P190Text(bare))}).front());
    std::string log;
    App::Logger logger(true); // shows the levels
    logger.AddStream(std::make_unique<LogLines>(log));
    IntersectProcess process(parms);
    process.SetLogger(&logger);
    // Driven by hand to use the logger above: Begin first, then Step until the process is
    // finished, then End.
    for (process.Begin(); !process.IsFinished();) {
        process.Step();
    }
    process.End();
    EXPECT_NE(log.find("WARN: no points found for selected record\n"), log.npos) << log;
    EXPECT_NE(log.find("WARN: Files left out because they have no points for the selected record: 1 of 3\n"), log.npos)
        << log;
}

TEST_F(Intersect, WarnsOfLinesInTwoGrids) {
    const auto spsText = [](const Survey::Line &line) {
        // The zone goes in ahead of H01. Its value starts behind 20 + 12 = 32 characters, like the
        // version in the H00 records below.
        return Utils::ReplaceText(Survey::SpsText(line, Survey::SpsVersion::Sps21), "H01",
                                  StrFormat("H19 Projection zone %12s%d;\r\nH01", "", line.parms.grid.zone));
    };
    // North is in zone 31, so the first round must stay silent and the second must warn.
    for (const int zone : {31, 32}) {
        Survey::Line other = East;
        other.parms.grid.zone = zone;
        const std::vector<std::string> paths[] = {
            {folder.Write("n.p190", Survey::P190Text(North)),
             folder.Write("e.p190", Survey::P190Text(other, {.careless = true}))}, // "31N" is zone 31, too
            {folder.Write("n.s01", spsText(North)), folder.Write("e.s01", spsText(other))}};
        for (const auto &pair : paths) {
            parms.files = ListFiles(pair);
            const std::string log = Run();
            const bool isKnown = parms.files[0].dataFormat == DataFormat::P190;
            const char *const warning = isKnown ? "crossings between the two are wrong" : "can't be compared";
            EXPECT_EQ(log.find(warning) != log.npos, zone == 32) << log;
            EXPECT_EQ(log.find("No coordinates are converted") != log.npos, zone == 32) << log;
        }
    }
}

TEST_F(Intersect, ReadsTheColumnsOfSpsFiles) {
    for (const bool is21 : {false, true}) {
        // Point numbers fill their columns, so that no digit may end up in the name. Lines without a position don't
        // count.
        const double first = is21 ? 1234567.25 : 12345678;
        std::string text = is21 ? "H00 SPS format version num.     SPS 2.1;\r\n"
                                : "H00 SPS format version num.     SPS001,01.10.90;\r\n";
        text += SpsPoint(is21, "A1001", first, 500000, 6000000) + "\r\nS\r\nS" + std::string(79, ' ') + "\r\n";
        text += SpsPoint(is21, "A1001", first + 10, 501000, 6000000);
        std::string broken = SpsPoint(is21, "A1001", first + 20, 502000, 6000000);
        // Index 18 lies in the point number of both layouts, which takes up 11 to 20 in 2.1 and 17
        // to 24 in the older one.
        broken[18] = 'x';
        text += broken;
        text += SpsPoint(is21, "B7", 101, 500250, 5999500) + SpsPoint(is21, "B7", 103, 500250, 6000500) + "EOF\r\n";
        parms.files = ListFiles({folder.Write("points.s01", text)});
        ASSERT_TRUE(IsSPSFormat(parms.files.front().dataFormat));
        for (const bool withType : {false, true}) {
            parms.intersect.intersect_include_sps_type = withType;
            const std::string log = Run();
            EXPECT_NE(log.find("3 lines without coordinates or point number were left out, the first is line 4."),
                      log.npos)
                << log;
            const std::string report = folder.Read("report.txt");
            // The name fills 2.1's columns from the right.
            const char *const name1 = withType || is21 ? "A1001" : "1001";
            // In the older layout the first name column is dropped with the type, so A1001 becomes
            // 1001 and B7 becomes 7. In 2.1 that column is blank for these short names and nothing
            // is lost.
            const char *const name2 = withType || is21 ? "B7" : "7";
            // A1001 is met after 250 of the 1000 m between its points, at first + 0.25 * 10; B7 is
            // met halfway from 101 to 103. In the older layout 12345680.50 needs 11 characters and
            // pushes the rest of the row by one, here as in the report.
            EXPECT_EQ(report.substr(91), StrFormat("%-17s %10.2f   2 %-17s %10.2f   2 %11.1f %11.1f\r\n", name1,
                                                   first + 2.5, name2, 102.0, 500250.0, 6000000.0));
        }
    }
}

TEST_F(Intersect, TellsSpsLinesApartByTheWholeName) {
    // Without the first column both are "001": as one line they would cross the third at 1500.
    std::string text = "H00 SPS format version num.     SPS001,01.10.90;\r\n";
    for (const char *const name : {"1001", "2001"}) {
        const double east = name[0] == '1' ? 0 : 2000;
        text += SpsPoint(false, name, 1, east, 100) + SpsPoint(false, name, 2, east + 1000, 100);
    }
    // 3003 passes through the gap from 1000 to 2000 between the two lines; 4004 meets 2001
    // halfway, at point 1.5.
    text += SpsPoint(false, "3003", 1, 1500, 0) + SpsPoint(false, "3003", 2, 1500, 1000) +
            SpsPoint(false, "4004", 1, 2500, 0) + SpsPoint(false, "4004", 2, 2500, 1000);
    parms.files = ListFiles({folder.Write("points.s01", text)});
    EXPECT_NE(Run().find("Crossings found: 1\n"), std::string::npos);
    EXPECT_EQ(folder.Read("report.txt").substr(91, 50), StrFormat("%-17s %10.2f   2 %-17s", "001", 1.5, "004"));
}

TEST_F(Intersect, TakesEachRunOfALineNameForALine) {
    // A, B and A again: three pairs, of which A and B cross, and B and A.
    const auto points = [](const char *name, double x1, double y1, double x2, double y2) {
        return SpsPoint(false, name, 1, x1, y1) + SpsPoint(false, name, 2, x2, y2);
    };
    std::string text = "H00 SPS format version num.     SPS001,01.10.90;\r\n";
    text += points("LA", 0, 100, 1000, 100) + points("LB", 500, 0, 500, 1000) + points("LA", 0, 900, 1000, 900);
    parms.files = ListFiles({folder.Write("points.s01", text)});
    Run();
    // The header and two rows of 91 characters: LB meets the first LA at northing 100 and the
    // second at 900.
    EXPECT_EQ(folder.Read("report.txt").size(), 3 * 91u);

    // Stopped after the first pair: the crossing that was found stays.
    const std::string log = RunTool(*std::make_unique<IntersectProcess>(parms), 3);
    EXPECT_NE(log.find("Stopped."), log.npos) << log;
    EXPECT_EQ(folder.Read("report.txt").size(), 2 * 91u);
}
