/*
 * Runs tide, datum, scale, unit and CRS corrections on small P1/90 and P1/11 files and compares
 * the outputs with depths worked out beforehand. The helpers build single records and whole files.
 * The fixture writes such a text to a temporary folder, runs a TideProcess on it, returns the
 * output and keeps the log for the checks that follow. Parameters carry over from one run to the
 * next within a test, so the order of steps matters there. Inputs and expected bodies mostly come
 * from the same builders, so a moved column shows as a difference.
 */
#include "foundation/text/string_utils.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/survey_files.h"
#include "tests/tools/tide/tide_run.h"
#include "tests/tools/tool_run.h"
#include "tools/tide/tide_checks.h"
#include "tools/tide/tide_process.h"

#include <algorithm>
#include <filesystem>
#include <sstream>
#include <utility>

#include <gtest/gtest.h>

using namespace Domain;
using App::DateTime;
using Utils::ReplaceText;
using Utils::SplitString;

namespace {

using Texts = std::vector<std::string>;
using enum TideOperation;

// Drops the line ends, LF as well as CRLF, so that an output written with CRLF compares equal to
// an input built with LF. A last line without an end still counts, and a final line end adds no
// empty line.
Texts Lines(const std::string &text) {
    Texts lines;
    std::istringstream stream(text);
    for (std::string line; std::getline(stream, line);) {
        lines.push_back(line.ends_with('\r') ? line.substr(0, line.size() - 1) : line);
    }
    return lines;
}

// All from the first position on.
Texts Body(const std::string &text) {
    Texts lines = Lines(text);
    // When the mark is absent, find gives npos, which is far above 5, so the text counts as P1/90.
    // The mark may start at offsets 0 to 4.
    const bool isP111 = text.find("OGP,") < 5;
    const auto first = std::ranges::find_if(lines, [&](const std::string &line) {
        // A P1/90 body starts at a line that reaches past the longitude, which ends at offset 45;
        // H records and O remarks are passed over. An O record counts only with the N of a
        // latitude at offset 34, so a test that starts with an O position without latitude has to
        // cut out its lines itself.
        return isP111 ? line.starts_with("P1,") || line.starts_with("S1,") || line.starts_with("R1,")
                      : line.size() > 46 && line[0] != 'H' && (line[0] != 'O' || line[34] == 'N');
    });
    return {first, lines.end()};
}

std::string P190(const Texts &lines, const std::string &unit = "1Metres                   1.000000000000") {
    return "H0100SURVEY AREA                EXAMPLE\n"
           "H0200SURVEY DATE                2024-05-01\n"
           "H1700VERTICAL DATUM             MEAN SEA LEVEL\n" +
           (unit.empty() ? "" : "H2001HEIGHT UNITS               " + unit + "\n") +
           "H2002ANGULAR UNITS              1\n" + Utils::JoinStrings(lines, "\n") + "\n";
}

// A P1/90 line; `start` is its first 19 columns.
std::string V(const std::string &depth, int sp = 1001, const std::string &time = "122010203",
              const std::string &start = "VL1001P1001     1  ") {
    // Counted from 0, the SP takes offsets 19 to 24, the latitude 25 to 34, the longitude 35 to
    // 45, the easting starts at 46, the northing at 55, the depth takes 64 to 69 and the time 70
    // to 78. The time is a day of the year and hhmmss: 122010203 is 1 May in a leap year, at
    // 01:02:03. Widths are minimums, so a depth of more than six characters would push the time
    // aside.
    return start +
           Utils::StrFormat("%6d603000.74N0030542.85E 505231.66707123.7%6s%9s ", sp, depth.c_str(), time.c_str());
}
// Three groups of 26 characters, with the four-column depths at offsets 23, 49 and 75. The third
// group has receiver number 0, and the end, 0.01, is its depth 0.0 followed by a separate 1. The
// expected results keep that 0.0, so a correction of such an empty group would show.
std::string R(const std::string &first, const std::string &second = " 8.5") {
    return "R   1 505009.06706673.2" + first + "   2 505003.06706662.2" + second + "   0      0.0      0.0 0.01";
}

// Of type 1 P1 lines have water depth, tide, point depth and a second water depth; those of type 2 a third coordinate
// and no tide. Receivers have a third coordinate and a water depth.
std::string P111(const Texts &lines) {
    // Borrows the header of a generated one-shot file, up to and including the line end before its
    // first P1 record, and leaves its positions out.
    const std::string text = Survey::P111Text(Survey::MakeLine({.shots = 1}));
    std::string header = text.substr(0, text.find("\nP1,") + 1);
    // Each added field definition reads attribute, CRS number, name and unit number, and the count
    // before the list goes from 1 to 4 with them. The search text has to match the generated
    // header exactly, or the new fields and the definition of type 2 are missing.
    header = ReplaceText(header, ",1,1,2,,1,2,1,1;3;Water Depth;1",
                         ",1,1,2,,1,2,4,1;3;Water Depth;1,100;3;Tidal height;1,3;3;Gun depth (no tide);1,"
                         "1;3;Depth less tide;1\nH1,1,0,0,Position Record Type Definition,2,4,2,,1,2,0");
    header = ReplaceText(header, ",4,2,,1,2,1,0\n", ",4,2,,1,2,1,1,1;3;Water Depth;1\n");
    return header + Utils::JoinStrings(lines, "\n") + "\n";
}

// Counted from 0, the SP is field 4, the time field 7, the type field 10, the third coordinate
// field 14, empty here, and `values` is field 26. In it semicolons part water depth, tide, gun
// depth and second depth, in the order that the header of P111 defines; later ones may be left
// off.
std::string P1(const std::string &values, int sp = 1001, const std::string &time = "2024:05:01:01:02:03.000000") {
    return "P1,0,L1,L1," + std::to_string(sp) + ",1,1," + time + ",1,V1,1,,505231.6,6707123.7,,60.5,3.09,,,,,,,,,," +
           values;
}
std::string P1OfType2(const std::string &third) {
    return "P1,0,L1,L1,1001,1,1,2024:05:01:01:02:03.000000,1,V1,2,,505231.6,6707123.7," + third +
           ",60.5,3.09,,,,,,,,,,";
}
// The two receivers have their third coordinates in fields 14 and 30 and their water depths in
// fields 26 and 36, counted from 0. Line, SP and time stand once, ahead of both.
std::string R1(const std::string &third, const std::string &waterDepth) {
    return "R1,0,L1,L1,1001,1,1,2024:05:01:01:02:03.000000,11,S01,1,1,505009.0,6706673.2," + third +
           ",60.4,3.09,,,,,,,,,," + waterDepth + ",2,505003.0,6706662.2," + third + ",,,,,," + waterDepth +
           ",,,,,,,,,,";
}

// The header's vertical CRS gets another code, name and axis.
std::string WithCRS(std::string text, const std::string &code, const std::string &name, bool inFeet = false,
                    const std::string &axis = "Depth,down,D") {
    // An empty code leaves a CRS that can be recognised by its name alone. The axis loses its own
    // code as well, and in feet it refers to unit 5 instead of unit 1. The field definitions keep
    // CRS number 3 and unit 1, so the header itself decides what they mean.
    text = ReplaceText(ReplaceText(text, "5715", code), "MSL depth", name);
    text = ReplaceText(text, ",6498,", ",,");
    text = ReplaceText(text, "113,Depth,down,D,1,metre", "," + axis + (inFeet ? ",5,US survey foot" : ",1,metre"));
    return text;
}

class Tide : public testing::Test {
  protected:
    Tide() { parms.operation_records = "V"; }

    // The table holds the same tide at SP 1000 and 1010, so every SP between them gets exactly
    // this value and an SP such as 2000 lies outside it. It overwrites an earlier table.
    void UseTide(TideOperation operation, double tide) {
        parms.apply_tidal_reduction = true;
        parms.tide_operation = operation;
        parms.TideData = {TideAt(1000, tide), TideAt(1010, tide)};
    }
    void UseDatumCorrection(double correction) {
        parms.apply_datum_correction = true;
        parms.datum_correction = correction;
    }
    void UseUnit(const std::string &name, double metres) {
        parms.edit_height_units = true;
        parms.height_units = name;
        parms.height_unit_scale = metres;
    }
    const EPSG::Entity *CRSOf(const std::string &text) { return crss.emplace_back(folder.Write("crs", text)).crs; }
    // Takes the replacement from the header of a throwaway P1/11 file, so the new CRS reaches the
    // parameters the same way as the existing one does.
    void UseNewCRS(const std::string &code, const std::string &name, bool inFeet = false) {
        parms.replace_crs = true;
        parms.NewVerticalCrs = CRSOf(WithCRS(P111({P1("")}), code, name, inFeet));
    }

    // The output; empty when there is none.
    std::string RunOn(const std::string &path, int year = 0) {
        std::vector<P1FileDetails> files = ListFiles({path});
        // Stands in for a user who changes the year of the file's first time before the run; 0
        // leaves the year as found.
        if (year != 0) {
            files[0].firstTime.SetYear(year);
        }
        parms.InputFormat = static_cast<int>(files[0].dataFormat);
        // The file's own vertical CRS is chosen only while none is set. In a test with several
        // runs the choice of the first run therefore holds for the later ones, and some tests rely
        // on that to pair a CRS with a header that doesn't match it.
        if (parms.IsP111Input() && !parms.ExistingVerticalCrs) {
            parms.ExistingVerticalCrs = crss.emplace_back(path).crs;
        }
        const std::string name = std::filesystem::path(CheckTideOutputs(parms, files).outputs.at(0)).filename();
        // Takes away the output of an earlier run in the same test; otherwise a run that fails
        // would seem to have written one.
        std::filesystem::remove(folder.Path(name));
        TideProcess process(parms, {}, files);
        log = RunTool(process);
        const bool isWritten = std::filesystem::exists(folder.Path(name));
        // Ties errors to the output in both directions: a run with errors must leave no file, and
        // a run without errors must write one. An empty result of Run thus means that the run
        // failed.
        EXPECT_EQ(process.HasErrors(), !isWritten) << log;
        return isWritten ? folder.Read(name) : "";
    }
    std::string Run(const std::string &text, int year = 0) { return RunOn(folder.Write("line.p1", text), year); }
    testing::AssertionResult Logged(const std::string &text) const { return Holds(log, text); }
    // Puts the start of the searched text into the failure message, cut at 9000 characters. An
    // empty part is found in any text, so such a check holds whatever the log says.
    static testing::AssertionResult Holds(const std::string &text, const std::string &part) {
        return testing::AssertionResult(text.find(part) != text.npos) << text.substr(0, 9000);
    }
    // The reader's remarks on the header of a file in the folder, used to compare an output with a
    // file that was not corrected.
    Texts Findings(const std::string &name) {
        const auto reader = OpenP1Reader({}, folder.Path(name));
        reader->StartFormatChecking({});
        return reader->GetHeaderCheckMessages();
    }

    TempFolder folder;
    // Keeps the objects alive from which the CRS pointers in parms were taken. Members are
    // destroyed in reverse order, so parms goes before them and the folder goes last.
    std::vector<VerticalCRSOf> crss;
    TideParms parms;
    std::string log;
};

// Takes the depths out of a line, and returns them.
Texts CutDepths(std::string &line, bool isP111) {
    Texts depths;
    if (isP111 && (line.starts_with("P1,") || line.starts_with("S1,") || line.starts_with("R1,"))) {
        Texts fields = SplitString(line, ',');
        // An R1 line has depths in fields 14, 30, 40 and so on: the first receiver is followed by
        // more fields than the later ones. P1 and S1 lines start at field 26 and go on in steps of
        // 10.
        for (std::size_t i = line[0] == 'R' ? 14 : 26; i < fields.size(); i += i == 14 ? 16 : 10) {
            depths.push_back(std::exchange(fields[i], ""));
        }
        line = Utils::JoinStrings(fields, ",");
    } else if (!isP111 && !line.starts_with('H') && !line.starts_with("EOF") && !line.empty()) {
        const std::size_t width = line[0] == 'R' ? 4 : 6;
        for (std::size_t at = line[0] == 'R' ? 23 : 64; at + width <= line.size(); at += 26) {
            // R lines have a depth of 4 columns every 26 from offset 23, other lines one of 6 from
            // offset 64. Other lines need the N or S of a latitude at offset 34, which keeps
            // remarks whole. The depth is overwritten at its full width, so any shift of the rest
            // of the line still shows.
            if (line[0] == 'R' || line[34] == 'N' || line[34] == 'S') {
                depths.push_back(line.substr(at, width));
                line.replace(at, width, width, '#');
            }
        }
    }
    return depths;
}

} // namespace

// With a tide that grows by a metre a minute, or by 0.3 an SP: a shot that gets its neighbour's shows.
TEST_F(Tide, OddFilesGetTheKnownDepthsAndKeepAllOtherBytes) {
    for (const auto *files : {&Survey::P190Files(), &Survey::P111Files()}) {
        bool byTime = false;
        for (const Survey::File &file : *files) {
            const bool isP111 = file.extension == "p111";
            // Takes turns between a table by SP and one by time, but forces time for the two files
            // whose point is their times.
            byTime = !byTime || file.name == "New Year" || file.name == "relative times";
            SCOPED_TRACE(file.name + "." + file.extension + (byTime ? " by time" : " by SP"));
            // The table starts one minute before the line, so even the first shot has a tide other
            // than zero: 1 m when the line starts on its first shot.
            const DateTime start(file.line.parms.start.Days() - 1.0 / 1440);
            const auto tideOf = [&](const Survey::Shot &shot) {
                return byTime ? (shot.time.Days() - start.Days()) * 1440 : (shot.sp - 990) * 0.3;
            };
            parms = ReductionOfAll({});
            parms.DataByTime = byTime;
            parms.tide_operation = AddToDepth;
            // The later SP comes first, so the table has to be put in order before use. From 0 at
            // SP 990 to 60 at SP 1190 it grows by 0.3 an SP: SP 1001 gets 3.3.
            parms.TideData = {TideAt(1190, 60), TideAt(990, 0)};
            if (byTime) {
                parms.TideData = {TideAt(start, 0), TideAt(DateTime(start.Days() + 1), 1440)};
            }
            // A file text without any LF can't be split into lines here, so the expected body is
            // built again from the line's data.
            const Texts before = Body(file.text.find('\n') == file.text.npos ? Survey::P190Text(file.line) : file.text);
            const std::string output = RunOn(file.Write(folder.Path()));
            const Texts after = Body(output);
            ASSERT_EQ(after.size(), before.size()) << log;
            EXPECT_EQ(std::ranges::count(output, '\r'), std::ranges::count(output, '\n'));

            auto shot = file.line.shots.begin();
            int corrected = 0;
            for (std::size_t i = 0; i < before.size(); ++i) {
                // The last line of such a file can't be read and has to come through unchanged;
                // the log has to count it.
                if (file.skippedLines > 0 && i + 1 == before.size()) {
                    EXPECT_EQ(after[i], before[i]);
                    EXPECT_TRUE(Logged("Lines that can't be read, copied as they are: 1,"));
                    continue;
                }
                std::string old = before[i];
                std::string line = after[i];
                const Texts oldDepths = CutDepths(old, isP111);
                const Texts depths = CutDepths(line, isP111);
                ASSERT_EQ(line, old);
                if (!depths.empty() && old[0] != 'R' && (isP111 || old.size() >= 79)) {
                    const int sp = std::stoi(isP111 ? SplitString(old, ',')[4] : old.substr(19, 6));
                    // Moves on by one shot at most, when the SP changes, so shots must come in the
                    // order of the line. R lines skip this step and keep the shot before them,
                    // whose tide they are then checked against.
                    shot += sp != shot->sp && shot + 1 != file.line.shots.end();
                    ASSERT_EQ(sp, shot->sp);
                }
                for (std::size_t k = 0; k < depths.size(); ++k) {
                    if (Utils::Trim(oldDepths[k]).empty()) {
                        ASSERT_EQ(depths[k], oldDepths[k]);
                    } else {
                        // Depths are written with at least one decimal, so rounding may account
                        // for 0.05; the rest of the tolerance is for floating point.
                        ASSERT_NEAR(std::stod(depths[k]), std::stod(oldDepths[k]) + tideOf(*shot), 0.0501) << before[i];
                        ++corrected;
                    }
                }
            }
            // Without this a file whose depths were all blank or never found would pass without a
            // single comparison.
            EXPECT_GT(corrected, 40);
        }
    }
}

TEST_F(Tide, EachOperationHasItsSign) {
    const struct {
        TideOperation operation;
        double table;
        int sp; // 2000 lies outside
        std::string depth;
        std::string tide;
    } cases[] = {{SubtractFromDepth, 1.2, 1001, "101.0", "0.5"},
                 {AddToDepth, 1.2, 1001, "103.4", "0.5"},
                 {ReplaceDepth, 45, 1001, "46.1", "0.5"},
                 {SubtractFromDepth, 1.2, 2000, "102.2", "0.5"},
                 {ReplaceDepth, 45, 2000, "102.2", "0.5"},
                 {ReplaceTideByReduction, 1.2, 1001, "99.3", "1.2"},
                 {ReplaceTideByCorrection, -1.2, 1001, "99.3", "-1.2"},
                 {ReplaceTideByReduction, 1.2, 2000, "100.0", "0.5"}};
    // The scale works on the depth plus the draft: (100 - 6) * 1.02 + 6 + 0.3 = 102.18, which
    // gives 102.2 without a tide, 101.0 less 1.2 and 103.4 plus 1.2. A table depth of 45 takes the
    // same path: 39 * 1.02 + 6.3 = 46.08. Replacing a tide puts back the old one first: 100 + 0.5
    // - 1.2 = 99.3.
    for (const auto &c : cases) {
        SCOPED_TRACE(std::string(TideOperationText(c.operation)) + " at " + std::to_string(c.sp));
        UseTide(c.operation, c.table);
        // The scale and datum corrections are switched on just for operations that change the
        // depth; a replaced tide is tested without them.
        parms.apply_datum_correction = parms.apply_scale_correction = parms.OperationChangesDepth();
        parms.datum_correction = 0.3;
        parms.scale_correction = 1.02;
        parms.draft = -6;
        // The first record, at SP 1000, always lies inside the table, so the file has a tide even
        // when the second record at SP 2000 has none. The gun depth of 7.0 must not change, while
        // both water depths must.
        EXPECT_EQ(Body(Run(P111({P1("1.0;0.0", 1000), P1("100.0;0.5;7.0;100.0", c.sp)}))).at(1),
                  P1(c.depth + ";" + c.tide + ";7.0;" + c.depth, c.sp));
        EXPECT_EQ(bool(Logged("no input for either")), c.operation == ReplaceTideByCorrection);
        if (parms.OperationChangesDepth()) {
            EXPECT_EQ(Body(Run(P190({V("1.0", 1000), V("100.0", c.sp)}))).at(1), V(c.depth, c.sp));
        }
    }
}

TEST_F(Tide, AHiddenOperationDoesNotCount) {
    // The operation is chosen but apply_tidal_reduction stays off, so neither its demand for a
    // tide field nor its refusal of P1/90 files may take effect.
    parms.tide_operation = ReplaceTideByReduction;
    UseDatumCorrection(0.3);
    EXPECT_EQ(Body(Run(P111({P1("100.0;0.5")}))), Texts{P1("100.3;0.5")});
    EXPECT_EQ(Body(Run(P190({V("100.0")}))), Texts{V("100.3")});
}

TEST_F(Tide, NoDepthIsMadeUp) {
    const std::string cutInDepth = V("125.1").substr(0, 68);
    const std::string cutInNorthing = V("125.1").substr(0, 60);
    const std::string shifted = R("12.4", "12.4").insert(8, "5");
    const std::string p190 = P190({V(""), V("n/a"), V("0.0"), V("4.25"), R("    ", " 8.5"), cutInDepth,
                                   V("100.0").substr(0, 70), cutInNorthing, shifted, "what is this"});
    const std::string cut = P1("").substr(0, 60);
    const std::string withoutLetter = P1("100.0").substr(1);
    const std::string p111 =
        P111({P1(";;;"), P1("NaN;x;;0"), P1(" 3.5 ; 0.5 ;;4.25"), cut, withoutLetter, P1OfType2(""), R1("", "")});
    parms.operation_records = "VR";
    UseTide(SubtractFromDepth, 1.25);
    // Blanks stay blank, but 0.0 is a depth like any other and becomes -1.2. The 4.25 keeps its
    // two decimals as 3.00.
    EXPECT_EQ(Body(Run(p190)), (Texts{V(""), V("n/a"), V("-1.2"), V("3.00"), R("    ", " 7.2"), cutInDepth,
                                      V("98.8").substr(0, 70), cutInNorthing, shifted, "what is this"}));
    EXPECT_TRUE(Logged("Values that can't be read, left as they are: 2, the first in line 7."));
    EXPECT_TRUE(Logged("Lines that can't be read, copied as they are: 3, the first in line 13."));
    EXPECT_EQ(Body(Run(p111)), (Texts{P1(";;;"), P1("NaN;x;;-1.2"), P1(" 2.3 ; 0.5 ;;3.00"), cut, withoutLetter,
                                      P1OfType2(""), R1("", "")}));
    EXPECT_TRUE(Logged("Values that can't be read, left as they are: 1,"));
    EXPECT_TRUE(Logged("Lines that can't be read, copied as they are: 2,"));

    UseTide(ReplaceDepth, 45);
    // A table that gives depths may fill a blank vessel depth, as its value doesn't depend on the
    // old one. Text such as n/a, a blank receiver depth and a shot outside the table stay.
    EXPECT_EQ(Body(Run(P190({V(""), V("n/a"), R("    "), V("", 2000)}))),
              (Texts{V("45.0"), V("n/a"), R("    ", "45.0"), V("", 2000)}));
    // The blank water depths of P1 and R1 are filled, the blank third coordinates are not. The 045
    // already has the value 45 and keeps its spelling.
    EXPECT_EQ(Body(Run(P111({P1(";;;045"), P1OfType2(""), R1("", "")}))),
              (Texts{P1("45.0;;;045"), P1OfType2(""), R1("", "45.0")}));
}

TEST_F(Tide, ADepthThatTheEndOfAP111FileCutsStays) {
    UseTide(SubtractFromDepth, 1);
    // The first record sets two decimals. A last value with fewer, and with nothing behind it, may
    // have lost digits and stays: 125.1 could have been 125.15. With two decimals, a semicolon or
    // a line end behind it the value is whole, so 12 becomes 11.00.
    const std::pair<std::string, std::string> cases[] = {
        {"12", "12"}, {"125.1", "125.1"}, {"125.15", "124.15"}, {"12;", "11.00;"}, {"12\n", "11.00"}};
    for (const auto &[end, expected] : cases) {
        EXPECT_EQ(Body(Run(P111({P1("125.25")}) + P1(end))), (Texts{P1("124.25"), P1(expected)}));
        EXPECT_EQ(bool(Logged("Values that can't be read, left as they are: 1,")), end == expected);
    }
}

TEST_F(Tide, ManyShotsWithoutTideAreCounted) {
    parms = ReductionOfAll({});
    parms.TideData = {TideAt(DateTime::Encode(2024, 1, 1), 3), TideAt(DateTime::Encode(2024, 1, 2), 1)};
    // The shot at SP 1000 is on day 1 and has a tide; the 30 shots on day 200 have none. The log
    // names the first ten of them, up to SP 1010, and gives the rest as part of the total.
    Texts input = {V("10.0", 1000, "001000000")};
    for (int sp = 1001; sp <= 1030; ++sp) {
        input.push_back(V("10.0", sp, "200000000"));
    }
    Run(P190(input));
    EXPECT_TRUE(Logged("SP: 1010 day: 200"));
    EXPECT_FALSE(Logged("SP: 1011 day: 200"));
    EXPECT_TRUE(Logged("No tide for 30 shots"));
}

TEST_F(Tide, TimesFindTheirYearAndTheirTide) {
    parms = ReductionOfAll({});
    // The table is given backwards and rises from 1 to 3 in 20 seconds across New Year, 0.1 a
    // second. At 23:59:59 the tide is 1.9 and 10.0 becomes 8.1; at 00:00:01 it is 2.1, giving 7.9.
    // The shots one second outside either end and the one without a time keep their depth.
    parms.TideData = {TideAt(DateTime::Encode(2025, 1, 1, 0, 0, 10), 3),
                      TideAt(DateTime::Encode(2024, 12, 31, 23, 59, 50), 1)};
    const Texts times = {"366235949", "366235950", "366235959", "  1000001", "366235955", "  1000010", "", "  1000011"};
    const Texts depths = {"10.0", "9.0", "8.1", "7.9", "8.5", "7.0", "10.0", "10.0"};
    Texts input;
    Texts expected;
    for (std::size_t i = 0; i < times.size(); ++i) {
        input.push_back(V("10.0", 1001 + static_cast<int>(i), times[i]));
        expected.push_back(V(depths[i], 1001 + static_cast<int>(i), times[i]));
    }
    EXPECT_EQ(Body(Run(P190(input))), expected);
    EXPECT_TRUE(
        Logged("WARNING:\n   line L1001P1001\n   SP: 1001 day: 366 time: 23:59:49\n   time does not fall within"));
    EXPECT_TRUE(Logged("No tide for 3 shots"));
    EXPECT_TRUE(Logged("File not complete: FSP 1001, LSP 1008\n"));

    // Also a leap year, so day 366 exists, but the file then lies four years before the table and
    // nothing is written.
    EXPECT_EQ(Run(P190(input), 2020), "");
    EXPECT_TRUE(
        Logged("run from 2024-12-31 23:59:50 to 2025-01-01 00:00:10, and the file begins at 2020-12-31 23:59:49"));

    const auto shots = [](const char *first, const char *second) {
        return Texts{P1(first, 1, "2020:12:31:23:59:59.999999"), P1(second, 2, "2021:01:01:00:00:01.0"),
                     P1("10.0", 3, "")};
    };
    // The year 2024 given for the file moves the second shot to 2025 along with it. The expected
    // 8.1 belongs to 9 whole seconds after the table's start: the fraction .999999 is not rounded
    // up to the next second.
    EXPECT_EQ(Body(Run(P111(shots("10.0", "10.0")), 2024)), shots("8.1", "7.9"));
}

TEST_F(Tide, LettersChooseTheLinesAndReceiversHaveTheTimeOfTheirShot) {
    const std::string floatStart = "ZL1001P1001     1 1";
    const auto shot = [&](const char *vessel, const char *ofFloat, const char *receiver) {
        return Texts{V(vessel), V(ofFloat, 1001, "122010303", floatStart), R(receiver, receiver)};
    };
    // The float is shot a minute after the vessel and has a tide of 2 instead of 1. The receivers
    // follow the float's line in the file, yet 7.5 shows that they take the vessel's time.
    parms = ReductionOfAll({});
    parms.TideData = {TideAt(DateTime::Encode(2024, 5, 1, 1, 2, 3), 1),
                      TideAt(DateTime::Encode(2024, 5, 1, 1, 3, 3), 2)};
    const std::pair<std::string, Texts> cases[] = {{"V", shot("9.0", "10.0", " 8.5")},
                                                   {"Z", shot("10.0", "8.0", " 8.5")},
                                                   {"F", shot("10.0", "8.0", " 8.5")},
                                                   {"R", shot("10.0", "10.0", " 7.5")},
                                                   {"v", {}}};
    // Z and F both pick the ZL line. The letters are case sensitive: v matches no record, and the
    // run fails with an empty output.
    for (const auto &[letters, expected] : cases) {
        parms.operation_records = letters;
        EXPECT_EQ(Body(Run(P190(shot("10.0", "10.0", " 8.5")))), expected) << letters;
    }
    EXPECT_TRUE(Logged("Nothing was corrected: there is no value in records v."));
}

TEST_F(Tide, LinesWithoutLatitudeOrWithALetterOfTheUsersOwnArePositionsToo) {
    const auto body = [](const char *other, const char *own) {
        // Blanks the 21 columns of latitude and longitude, so that only the grid coordinates mark
        // the line as a position.
        return Texts{V(other, 1001, "122010203", "OL1001P1001     1 1").replace(25, 21, 21, ' '), V("0.0"),
                     V(own, 1001, "122010203", "XL1001P1001     1  "), "O a remark"};
    };
    const auto output = [&](const Texts &lines) {
        // Takes as many lines from the end as went in, because Body would skip the O record
        // without latitude. The min keeps the start of the range inside the vector when the run
        // failed and the output is empty.
        const Texts all = Lines(Run(P190(lines)));
        return Texts(all.end() - std::min(std::ssize(all), std::ssize(lines)), all.end());
    };
    UseDatumCorrection(1);
    parms.operation_records = "OX";
    EXPECT_EQ(output(body("10.0", "20.0")), body("11.0", "21.0"));
    parms.operation_records = "O";
    UseUnit("FEET", 0.3048);
    // The unit changes in each of these records, the datum correction applies to O alone and
    // counts in the new unit: 10 m are 32.8 ft, plus 1 makes 33.8, while the X record's 20 m
    // become 65.6.
    EXPECT_EQ(output(body("10.0", "20.0")), body("33.8", "65.6"));
}

TEST_F(Tide, AFileThatGoesOnInAnotherCRSIsNamed) {
    UseDatumCorrection(1);
    const auto lineIn = [](int zone) {
        return Survey::P190Text(Survey::MakeLine({.streamers = 0, .shots = 2, .grid = {.zone = zone}}));
    };
    for (const int zone : {31, 32}) {
        EXPECT_NE(Run(lineIn(31) + lineIn(zone)), "");
        // The second part starts with its own header, so the change is expected at the first line
        // behind the first part.
        const std::string header = std::to_string(std::ranges::count(lineIn(31), '\n') + 1);
        EXPECT_EQ(bool(Logged("From line " + header + " on, the positions are in another CRS")), zone != 31) << log;
    }
}

TEST_F(Tide, AStrayLineDoesNotEndTheHeaderAndABrokenPositionIsNoPartOfIt) {
    UseUnit("METRES", 1);
    const std::string file = P190({"VL1001", V("100.0")}, "2FEET                     0.304800000000");
    const std::string output = Run(ReplaceText(file, "H1700", "see the report\nH1700"));
    EXPECT_TRUE(output.ends_with("\r\nVL1001\r\n" + V("30.5") + "\r\n")) << output << log;
    EXPECT_TRUE(Holds(output, "\nsee the report"));
    EXPECT_TRUE(Logged("Lines that can't be read, copied as they are: 1, the first in line 7."));
    EXPECT_FALSE(Logged("The header has no"));
}

TEST_F(Tide, ReceiversBehindABrokenPositionAreLeftAsTheyAre) {
    UseDatumCorrection(1);
    parms.operation_records = "VR";
    const std::string broken = V("10.0", 1002, "122010213").substr(1);
    const std::string sound = V("10.0", 1003, "122010223");
    const std::string corrected = R(" 9.3", " 9.5");
    EXPECT_EQ(Body(Run(P190({V("10.0"), R(" 8.3"), broken, R(" 8.3"), sound, R(" 8.3")}))),
              (Texts{V("11.0"), corrected, broken, R(" 8.3"), ReplaceText(sound, " 10.0", " 11.0"), corrected}));
    EXPECT_TRUE(Logged("Lines that can't be read, copied as they are: 2, the first in line 8."));
}

TEST_F(Tide, LinesThatAreTooShortForTheReaderAreCorrected) {
    UseTide(SubtractFromDepth, 1);
    EXPECT_EQ(Body(Run(P190({V("10.0").substr(0, 70)}))), Texts{V("9.0").substr(0, 70)});
    EXPECT_TRUE(Logged("File complete: FSP 1001, LSP 1001\n"));
}

TEST_F(Tide, ALongDepthMovesNoColumn) {
    UseDatumCorrection(100);
    parms.operation_records = "VR";
    // Decimals go before columns do: 10050.2 needs seven characters and becomes 10050 in six, and
    // 108.3 becomes 108 in four.
    EXPECT_EQ(Body(Run(P190({V("9950.2"), V("950.25"), R(" 8.3", "-9.5")}))),
              (Texts{V("10050"), V("1050.2"), R(" 108", "90.5")}));
    // Here even the whole number has five digits for four columns, so the run fails instead of
    // cutting a digit off.
    EXPECT_EQ(Run(P190({V("1.0"), R("9950")})), "");
    EXPECT_TRUE(Logged("The depth 10050.0 has no room in its 4 columns of line 7."));
}

TEST_F(Tide, P190UnitsChangeInAllLinesAndBeforeTheCorrections) {
    const std::string metres = "1METRES                   1.000000000000";
    const std::string feet = "2FEET                     0.304800000000";
    const auto body = [](const char *vessel, const char *other, const char *receiver) {
        return Texts{V(vessel), V(other, 1001, "122010203", "EL1001P1001     1 1"), R(receiver, receiver)};
    };
    UseTide(SubtractFromDepth, 1);
    UseUnit("METRES", 1);
    std::string output = Run(P190(body("100.0", "100.0", "10.0"), feet));
    // The unit comes first: 100 ft are 30.48 m, and less a tide of 1 m that gives 29.5 for V. The
    // E and R records are converted but get no tide.
    EXPECT_EQ(Body(output), body("29.5", "30.5", " 3.0"));
    EXPECT_TRUE(Holds(output, "H2001HEIGHT UNITS               " + metres + "        \r\n"));
    EXPECT_TRUE(Holds(output, "H1700VERTICAL DATUM             LAT                     Lowest astronomical tide\r\n"));
    EXPECT_TRUE(Holds(output, " height units changed to 1.0 METRES in all records"));
    EXPECT_TRUE(Holds(output, " tidal reductions applied to records V "));
    EXPECT_TRUE(Logged("changes from \"MEAN SEA LEVEL\" to \"LAT Lowest astronomical tide\""));

    UseUnit("FEET", 0.3048);
    // A metre unit without its factor, or no H2001 line at all, still counts as metres. In the
    // last case the output gains the line, ahead of H2002.
    for (const std::string &unit : {metres, std::string("1Metres"), std::string()}) {
        output = Run(P190(body("100.0", "100.0", "10.0"), unit));
        EXPECT_EQ(Body(output), body("327.1", "328.1", "32.8"));
        EXPECT_TRUE(Holds(output, "H2001HEIGHT UNITS               " + feet + "        \r\nH2002"));
        EXPECT_TRUE(Logged("datum correction: FEET (0.3048 m)"));
    }
    for (const char *unit : {"2Fathoms", "2Fathoms                1.8288"}) {
        EXPECT_EQ(Run(P190({V("1.0")}, unit)), "");
        EXPECT_TRUE(Logged("H2001 in line 4 has no conversion"));
    }

    output = Run(P190({V("1.0")}) + P190({V("1.0")}));
    EXPECT_FALSE(Holds(output, "MEAN SEA LEVEL") || Holds(output, "Metres"));
    EXPECT_EQ(Run(P190({V("1.0")}) + P190({V("1.0")}, feet)), "");
    EXPECT_TRUE(Logged("H2001 in line 10 gives another height unit"));
}

TEST_F(Tide, OneTableForFilesInTwoUnitsIsWarnedOf) {
    const auto files = ListFiles({folder.Write("a.p190", P190({V("1.0")})),
                                  folder.Write("b.p190", P190({V("1.0")}, "2Feet                     0.3048"))});
    parms.InputFormat = static_cast<int>(DataFormat::P190);
    UseTide(SubtractFromDepth, 1);
    // The numbers of one table would mean metres in the first file and feet in the second. Once
    // both are converted to one unit the warning must go away.
    for (const bool toOneUnit : {false, true}) {
        parms.edit_height_units = toOneUnit;
        TideProcess process(parms, {}, files);
        log = RunTool(process);
        EXPECT_FALSE(process.HasErrors()) << log;
        EXPECT_EQ(bool(Logged("An earlier file of this run is in Metres, this one in Feet")), !toOneUnit) << log;
    }
}

TEST_F(Tide, OneTableByShotPointForSeveralLinesIsWarnedOf) {
    parms.InputFormat = static_cast<int>(DataFormat::P190);
    UseTide(SubtractFromDepth, 1);
    const std::string other = "VL2001P1001     1  ";
    const struct {
        Texts first, second;
        // A table by SP can't tell two lines apart that share an SP. Rows without a warning have
        // no SP in common, the same line twice, or a table by time; the last row has both lines
        // within its first file.
        bool byTime;
        const char *warning; // empty for none
    } cases[] = {
        {{V("1.0")}, {V("1.0", 1001, "122010203", other)}, false, "lines such as L1001P1001 and L2001P1001"},
        {{V("1.0")}, {V("1.0", 1002, "122010203", other)}, false, ""}, // parts of a line
        {{V("1.0")}, {V("1.0")}, false, ""},
        {{V("1.0")}, {V("1.0", 1001, "122010203", other)}, true, ""},
        {{V("1.0"), V("1.0", 1001, "122010203", other)}, {V("1.0", 1002)}, false, "The file has several lines."},
    };
    for (const auto &row : cases) {
        parms.DataByTime = row.byTime;
        TideProcess process(
            parms, {}, ListFiles({folder.Write("a.p190", P190(row.first)), folder.Write("b.p190", P190(row.second))}));
        log = RunTool(process);
        EXPECT_EQ(Logged("same tides"), *row.warning != 0) << log;
        EXPECT_TRUE(Logged(row.warning)) << log;
    }
}

TEST_F(Tide, APartFromBeforeNewYearGetsTheTideOfItsDay) {
    UseTide(SubtractFromDepth, 0);
    parms.DataByTime = true;
    // The tide is 1 around New Year 2024 and 5 in December 2024, so the depth tells which year a
    // day was given: 9.0 or 5.0. With a header date of 10 January 2024, day 354 belongs to the
    // December before; with one in May it belongs to 2024.
    parms.TideData = {TideAt(DateTime::Encode(2023, 12, 1), 1), TideAt(DateTime::Encode(2024, 1, 31), 1),
                      TideAt(DateTime::Encode(2024, 12, 1), 5), TideAt(DateTime::Encode(2024, 12, 31), 5)};
    const auto lines = [](const char *depth) {
        return Texts{V(depth, 1001, "010010203"), V(depth, 1002, "354010203"), V(depth, 1003, "010010203")};
    };
    const std::string file = ReplaceText(P190(lines("10.0")), "2024-05-01", "2024-01-10");
    EXPECT_EQ(Body(Run(file)), lines("9.0"));
    EXPECT_TRUE(Logged("Day 354 in line 7 counts as one of 2023, not of 2024."));
    const std::string january = P190({V("10.0", 1001, "010010203")});
    EXPECT_EQ(Body(Run(ReplaceText(january, "2024-05-01", "2023-12-20"))), Texts{V("9.0", 1001, "010010203")});
    EXPECT_EQ(Body(Run(P190({V("10.0", 1001, "354010203")}))), Texts{V("5.0", 1001, "354010203")});
    EXPECT_FALSE(Logged("counts as one of"));

    // Parts that the header's text dates, until the user gives the file another year.
    parms.TideData = {TideAt(DateTime::Encode(2023, 5, 1), 1), TideAt(DateTime::Encode(2024, 2, 1), 1),
                      TideAt(DateTime::Encode(2024, 5, 1), 5), TideAt(DateTime::Encode(2025, 2, 1), 5)};
    const auto parts = [](const char *first, const char *second) {
        return Texts{V(first, 1001, "010010203"), V(second, 1002, "161010203")};
    };
    const std::string joined = ReplaceText(P190(parts("10.0", "10.0")), "2024-05-01", "MAY 2023 - FEB 2024");
    EXPECT_EQ(Body(Run(joined)), parts("9.0", "9.0"));
    // The user's year overrides the header's text for both parts: day 10 of 2025 gets 5, and day
    // 161 of 2025 lies behind the table's end and keeps its depth.
    EXPECT_EQ(Body(Run(joined, 2025)), parts("5.0", "10.0"));
}

TEST_F(Tide, P111ReceiversWithoutATimeHaveThatOfTheirShot) {
    parms = ReductionOfAll(DataFormat::P111);
    // The tide grows by 1 m an hour. The first shot at noon gets 12 and the second, at 01:02:03,
    // about 1.03; receivers tied to the wrong shot would show 88.0 instead of 99.0. The last
    // record lacks line and SP too.
    parms.TideData = {TideAt(DateTime::Encode(2024, 5, 1), 0), TideAt(DateTime::Encode(2024, 5, 2), 24)};
    const std::string time = "2024:05:01:01:02:03.000000";
    const auto lines = [&](const char *first, const char *second, const std::string &ofReceivers) {
        const std::string receivers = ReplaceText(R1("", second), time, ofReceivers);
        return Texts{P1(first, 1000, "2024:05:01:12:00:00"), P1(second), receivers,
                     ReplaceText(receivers, ",L1,L1,1001,1,1,", ",,,,,,")};
    };
    for (const std::string &ofReceivers : {time, std::string()}) {
        EXPECT_EQ(Body(Run(P111(lines("100.0", "100.0", ofReceivers)))), lines("88.0", "99.0", ofReceivers)) << log;
    }
}

TEST_F(Tide, ReplacingTheTideTwiceIsReplacingItOnce) {
    parms.apply_tidal_reduction = true;
    parms.tide_operation = ReplaceTideByReduction;
    parms.TideData = {TideAt(1000, 1), TideAt(1003, 2)};
    // A blank tide counts as 0, and the depth is changed by the tide as written: at SP 1001 the
    // table gives 1.333, written 1.3, and 50.25 becomes 48.95. Using the unrounded tide would let
    // a second run shift depths again. An unreadable or absent tide leaves the depth alone.
    const std::string once = Run(P111({P1("100.0;;7.0;50.25", 1001), P1("100;0.55", 1002), P1(";0.5", 1001),
                                       P1("100.0;?"), P1("100.0"), P1OfType2("8.3"), R1("8.3", "100.0")}));
    EXPECT_EQ(Body(once), (Texts{P1("98.7;1.3;7.0;48.95", 1001), P1("98.9;1.67", 1002), P1(";1.33", 1001),
                                 P1("100.0;?"), P1("100.0"), P1OfType2("8.3"), R1("8.3", "100.0")}));
    EXPECT_TRUE(Logged("Records without a tide field stay as they are: P1/S1 type 2, R1 type 1."));
    EXPECT_EQ(Body(Run(once)), Body(once));

    EXPECT_EQ(Run(Survey::P111Text(Survey::MakeLine({.shots = 2}))), "");
    EXPECT_TRUE(Logged("there is no value in a tide field of CRS \"MSL depth\""));
}

TEST_F(Tide, ANewCRSBringsItsUnitAndASoundHeader) {
    const Texts inMetres = {P1("100.0;0.5;7.0;10.00"), P1OfType2("10.0"), R1("10.0", "100.0")};
    UseNewCRS("6358", "NAVD88 depth (ftUS)", true);
    const std::string output =
        Run(ReplaceText(ReplaceText(P111(inMetres), ",4,,Grid and", ",4,9999,Grid and"), ",4,,7,", ",4,9999,7,"));
    // 100 m are 328.1 ftUS. The tide and gun depth keep 0.5 and 7.0, since their definitions still
    // point to CRS 3 and unit 1.
    EXPECT_EQ(Body(output), (Texts{P1("328.1;0.5;7.0;32.81"), P1OfType2("32.8"), R1("32.8", "328.1")}));
    for (const char *part :
         {",4,1;5;NAVD88 depth (ftUS);5,100;3;Tidal height;1,3;3;Gun depth (no tide);1,1;5;NAVD88 depth (ftUS);5\r",
          ",4,5,6358,NAVD88 depth (ftUS)\r", ",4,,WGS 84 / UTM zone 31N + NAVD88 depth (ftUS),",
          ",4,,7,Compound,WGS 84 / UTM zone 31N + NAVD88 depth (ftUS)\r",
          " CRS \"MSL depth\" replaced with \"NAVD88 depth (ftUS)\"\r", "\nN1,0,", "Final positions"}) {
        EXPECT_TRUE(Holds(output, part)) << part;
    }
    EXPECT_TRUE(Logged("datum correction: US survey foot"));
    folder.Write("plain.p1", P111(inMetres));
    EXPECT_EQ(Findings("line.reduced.p1"), Findings("plain.p1"));

    std::swap(parms.ExistingVerticalCrs, parms.NewVerticalCrs); // which the header still defines
    const std::string back = Run(output);
    EXPECT_EQ(Body(back), inMetres);
    EXPECT_TRUE(Holds(back, ",4,3,5715,MSL depth\r"));
}

TEST_F(Tide, AReplacedTideTakesItsFieldToTheNewCRS) {
    UseTide(ReplaceTideByReduction, 1.2);
    UseNewCRS("", "Chart datum\\u002C 1990");
    const std::string fields = ",4,1;5;Chart datum\\u002C 1990;1,100;5;Tidal height;1,3;3;Gun";
    const std::string output = Run(P111({P1("100.0;0.5")}));
    EXPECT_TRUE(Holds(output, fields));

    parms.ExistingVerticalCrs = parms.NewVerticalCrs; // found by its name, under another number
    // The CRS has no code here and its number in the output is 5 instead of 3, so the second run
    // has to find it by name. The tide field now belongs to CRS 5 because the tide was replaced in
    // the same run.
    parms.replace_crs = false;
    EXPECT_TRUE(Holds(Run(output), fields));
}

TEST_F(Tide, APreplotThatSharesTheCompoundCRSIsWarnedOf) {
    UseNewCRS("5861", "LAT depth");
    for (const std::string crs : {"1", "4"}) {
        EXPECT_NE(Run(ReplaceText(P111({P1("100.0")}), ",3D,1,2,", ",3D," + crs + ",2,")), "");
        EXPECT_EQ(bool(Logged("Preplot or perimeter points share a compound CRS")), crs == "4");
    }
}

TEST_F(Tide, AHeaderWhoseAxisPointsTheOtherWayIsWarnedOf) {
    UseDatumCorrection(1);
    const std::string file = P111({P1("-100.0")});
    // The order counts: the first pass sets the existing CRS from the header that points down, and
    // the second meets it with a header that points up. The correction is the same in both, and
    // the warning is the only difference.
    for (const std::string direction : {",down,", ",Up,"}) {
        EXPECT_EQ(Body(Run(ReplaceText(file, ",down,", direction))), Texts{P1("-99.0")});
        EXPECT_EQ(bool(Logged("points the other way")), direction == ",Up,");
    }
}

TEST_F(Tide, AFileFailsWhoseHeaderDoesNotFit) {
    UseDatumCorrection(1);
    const std::string file = P111({P1("100.0")});
    const std::string local = WithCRS(file, "", "Local depth");
    parms.ExistingVerticalCrs = CRSOf(local);
    EXPECT_EQ(Body(Run(local)), Texts{P1("101.0")});
    const std::pair<std::string, std::string> cases[] = {
        {file, "doesn't define the existing vertical CRS, \"Local depth\""},
        {WithCRS(file, "", "Other depth"), "doesn't define the existing vertical CRS"},
        {ReplaceText(local, "Depth less tide;1", "Depth less tide;5"), "in the unit US survey foot, but its CRS in"},
        {ReplaceText(local, P1("100.0"), P1("")), "Nothing was corrected"},
        {local + "H1,1,0,0,Position Record Type Definition,1,1,2,,1,2,1,3;3;Gun depth;1\n", "Split the file there"}};
    for (const auto &[text, reason] : cases) {
        EXPECT_EQ(Run(text), "");
        EXPECT_TRUE(Logged(reason));
    }
}

TEST_F(Tide, ChecksSayWhatKeepsARunFromStarting) {
    const auto problems = [&](int format) {
        parms.InputFormat = format;
        std::string messages;
        // The result must agree with the messages: valid exactly when there are none. The steps
        // below share one set of parameters, so each problem has to be cleared before the next is
        // tested.
        const bool isValid = ValidateTideParms(parms, messages);
        EXPECT_EQ(isValid, messages.empty());
        return messages;
    };
    parms.operation_records.clear();
    EXPECT_EQ(problems(0), "Please select an operation to perform\nPlease specify one or more P190 records\n");
    parms.operation_records = "V";
    UseUnit("FEET", -0.3048);
    EXPECT_TRUE(Holds(problems(0), "valid height units scale"));
    parms.edit_height_units = false;

    UseTide(ReplaceTideByReduction, 1);
    EXPECT_TRUE(Holds(problems(0), "P1/90 files record no tide"));
    EXPECT_EQ(problems(4), "Please select an existing CRS to apply corrections to\n");
    parms.ExistingVerticalCrs = CRSOf(P111({P1("")}));
    UseNewCRS("5715", "MSL depth");
    EXPECT_EQ(problems(4), "Please select a different CRS code to use as the replacement\n");
    UseNewCRS("6358", "NAVD88 depth (ftUS)", true);
    // Replacing the tide doesn't go together with a CRS in another unit, nor, further down, with a
    // datum correction, however small. A new CRS in metres is accepted.
    EXPECT_TRUE(Holds(problems(4), "in a run of its own"));
    UseNewCRS("5861", "LAT depth");
    EXPECT_EQ(problems(4), "");
    UseDatumCorrection(0.001);
    EXPECT_TRUE(Holds(problems(4), "in a run of its own"));

    parms.apply_scale_correction = true;
    parms.scale_correction = 0.05;
    EXPECT_EQ(BuildTideComments(parms), (Texts{"CRS \"MSL depth\" replaced with \"LAT depth\"",
                                               "depth scale corr. 0.050000 applied to CRS \"MSL depth\"",
                                               "depth datum corr. 0.001 applied to CRS \"MSL depth\"",
                                               "tidal reductions applied to CRS \"MSL depth\""}));

    EXPECT_EQ(AxisDirectionQuestion(parms), "");
    parms.NewVerticalCrs = CRSOf(WithCRS(P111({P1("")}), "5714", "MSL height", false, "Gravity-related height,up,H"));
    EXPECT_TRUE(Holds(AxisDirectionQuestion(parms), "\"MSL height\" points up"));
    parms.replace_crs = false;
    parms.ExistingVerticalCrs = parms.NewVerticalCrs;
    EXPECT_TRUE(Holds(AxisDirectionQuestion(parms), "taken as they stand"));
}

TEST_F(Tide, AnOutputReplacesNoTideTableAndStaysBesideItsInput) {
    const auto files = ListFiles({folder.Write("line.txt", P190({V("1.0")}))});
    // The tide table has the very name that the output of line.txt would get, so writing would
    // destroy an input.
    parms.DataFileParms.DataFilePath = folder.Write("line.reduced.txt", "1001 1.2");
    EXPECT_FALSE(CheckTideOutputs(parms, files).problems.empty());
    parms.output_filename_modifier = "a/b";
    // A slash in the modifier would lead into another folder; it becomes an underscore.
    EXPECT_EQ(CheckTideOutputs(parms, files).outputs, Texts{folder.Path("line.a_b.txt")});
}
