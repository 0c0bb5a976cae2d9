/*
 * Runs the merge on generated P1/90 and P1/11 files and checks the output byte by byte or as a
 * summary of its SPs, together with the log. Most tests run the process twice: the first run
 * analyses the files and finds the overlaps, the second writes, given that analysis with the ties
 * that the test has put into it. Input and output have folders of their own, so an empty output
 * folder shows that nothing was written. The parameters and the log of the latest run are kept in
 * the fixture.
 */
#include "foundation/text/string_utils.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/tools/tool_run.h"
#include "tools/merge/merge_process.h"

#include <gtest/gtest.h>

namespace {

using namespace std::string_literals;
using Domain::MergeGoal;

// One file's share of the survey line. If `last` is less than `first`, it is shot in the other
// direction.
struct Part {
    int first;
    int last;
    std::vector<int> missing = {};
    // The SP whose vessel record is taken out of the file; 0 takes out none, as the SPs here start
    // at 1.
    int withoutVessel = 0;
    double across = 0; // metres to starboard of the others
    // Metres that the vessel is further on in its own direction than its SP says.
    double ahead = 0;
};

// Each SP of the survey line has one place, in whichever direction it is shot.
Survey::LineParms PartOfLine(const std::string &name, const Part &part) {
    constexpr double ShotInterval = 18.75, Sin = 0.52992, Cos = 0.84805; // of the generator's azimuth, 32 degrees
    const int step = part.last < part.first ? -1 : 1;
    Survey::LineParms line = {.shots = std::abs(part.last - part.first) + 1,
                              .names = {name},
                              .firstSP = part.first,
                              .spStep = step,
                              .missingSPs = part.missing};
    // An SP lies at SP * 18.75 m whichever way it is shot, so SP 7 is at 131.25 m in both
    // directions. `ahead` follows the direction: 500 m ahead, a line from 20 down to 7 starts at
    // 375 - 500 = -125 m.
    const double along = part.first * ShotInterval + part.ahead * step;
    line.azimuth += step < 0 ? 180 : 0;
    // Turns metres along and across the line into easting and northing. `across` doesn't change
    // sign with the direction, so a neighbour is on the same side either way.
    line.grid.easting += along * Sin + part.across * Cos;
    line.grid.northing += along * Cos - part.across * Sin;
    return line;
}

// A P1/11 file in pieces, each shot with an attribute and a comment ahead of it and a relation behind it.
struct P111Part {
    P111Part(const std::string &name, int first, int last) {
        const int step = last < first ? -1 : 1;
        std::string text = Survey::P111Text(Survey::MakeLine(PartOfLine(name, {first, last})));
        // Cuts the shots off from the end: whatever follows the start of a shot belongs to it,
        // because the later ones are gone already. For 1 to 6 this takes 6 first and stops at 0;
        // for 6 to 1 it takes 1 first and stops at 7. What is left is the header.
        for (int sp = last; sp != first - step; sp -= step) {
            const std::string point = std::to_string(sp);
            // The comma behind the number keeps SP 1 from matching 10.
            const std::size_t at = text.find("P1,0," + name + ',' + name + ',' + point + ',');
            shots[sp] = "A1,0," + name + ",," + point + "\nCC,1,0,0,remark\n" + text.substr(at) + "X1,0,1,T,1,1,1," +
                        name + ',' + point + '\n';
            // Put in front, since the last shot comes first; `data` ends up in the order of
            // shooting.
            data.insert(0, shots[sp]);
            text.resize(at);
        }
        header = text;
    }
    // Joins the shots by rising SP, even if the part was shot the other way. An SP that the part
    // lacks throws.
    std::string Shots(int first, int last) const {
        return first > last ? "" : shots.at(first) + Shots(first + 1, last);
    }

    std::string header;
    std::string data;
    std::map<int, std::string> shots;
};

// Everything behind the line with "Original File", so that the data can be compared without the
// header and the lines the merge adds to it. If that line is missing, npos + 1 is 0 and the whole
// text comes back.
std::string BehindStamps(const std::string &output) {
    return output.substr(output.find('\n', output.find("Original File")) + 1);
}

class Merge : public testing::Test {
  protected:
    Merge() {
        parms.outputFolder = output.Path();
        parms.mergeRecord.node_type = Domain::NodeType::Vessel;
        parms.mergeRecord.attributes = {{1, 0, 0, 1, 0}, "V1", "V1"};
    }
    // The lines are called A, B, C ...
    void Write(const std::vector<Part> &parts) {
        std::vector<std::string> paths;
        for (const Part &part : parts) {
            const std::string name(1, static_cast<char>('A' + paths.size()));
            Survey::LineParms line = PartOfLine(name, part);
            line.grid.unit = gridUnit;
            line.grid.northing -= gridUnit < 1 ? 4000000 : 0; // or it would have too many digits
            std::string text = Survey::P190Text(Survey::MakeLine(line));
            for (std::size_t at = text.find("\nV"); at != text.npos; at = text.find("\nV", at + 1)) {
                // The match is at the line feed ahead of the record, so the SP, in columns 20 to
                // 25, starts 20 characters on.
                if (Utils::LeadingInt(text.substr(at + 20, 6)) == part.withoutVessel) {
                    // The line feed ahead and the 80 columns of the record; the line feed behind
                    // it then ends the line before.
                    text.erase(at, 81);
                }
            }
            paths.push_back(input.Write(name + ".p1", text));
        }
        files = ListFiles(paths);
    }
    // Runs the process to its end or for at most `steps` steps. To write with chosen ties, pass
    // the analysis of an earlier run. The result is a copy, as the process ends with this
    // function.
    Domain::MergeAnalysis Run(MergeGoal goal, Domain::MergeAnalysis earlier = {}, int steps = 100000) {
        Domain::MergeProcess process(parms, files, goal, std::move(earlier));
        log = RunTool(process, steps);
        return process.Analysis();
    }
    // An SP that the lines lack removes the tie.
    static void Tie(Domain::MergeAnalysis &analysis, std::size_t overlap, int sp) {
        // The sides need separate indexes, because the same SP has different places in the two
        // lines: SP 8 is point 7 in a line from 1 and point 1 in a line from 7. An index of -1
        // stands for no tie.
        for (Domain::MergeOverlapSide *side :
             {&analysis.overlaps.at(overlap).side1, &analysis.overlaps[overlap].side2}) {
            const auto &points = analysis.Line(side->line).points;
            const auto tie = std::ranges::find(points, sp, &Domain::MergePoint::sp);
            side->tie = tie == points.end() ? -1 : static_cast<int>(tie - points.begin());
        }
    }
    // Returns the output with line feeds alone.
    std::string MergeP111(const std::string &a, const std::string &b, int tie) {
        files = ListFiles({input.Write("a.p111", a), input.Write("b.p111", b)});
        Domain::MergeAnalysis analysis = Run(MergeGoal::Analyse);
        Tie(analysis, 0, tie);
        // Otherwise a second call in a test would find number 00 taken and read the old file.
        std::filesystem::remove(output.Path("A_merged.00.p111"));
        Run(MergeGoal::Write, analysis);
        return Utils::RemoveText(output.Read("A_merged.00.p111"), "\r");
    }
    // "A1-5 B6-9"
    std::string Summary(const std::string &name) const {
        std::string summary, run;
        int last = -1;
        for (const std::string &line : Utils::SplitString(output.Read(name), '\n')) {
            // The source records are counted and not those of the vessel, so a shot without a
            // vessel record still shows up in the summary.
            if (line.starts_with('S')) {
                const int sp = Utils::LeadingInt(line.substr(19, 6));
                // A run ends where the line changes or an SP is left out. The letter behind the S
                // is the line's name, which the merge leaves as it was.
                if (run.empty() || run[0] != line[1] || sp != last + 1) {
                    summary += run.empty() ? "" : run + std::to_string(last) + ' ';
                    run = line[1] + std::to_string(sp) + '-';
                }
                last = sp;
            }
        }
        return summary + run + std::to_string(last);
    }

    TempFolder input;
    TempFolder output;
    Domain::MergeParms parms;
    double gridUnit = 1;
    std::vector<Domain::P1FileDetails> files;
    std::string log;
};

} // namespace

TEST_F(Merge, JoinsEachLayoutAtItsTiePoints) {
    // In the first row A hands over to B at 8 and B to C at 18, so the tie itself still comes from
    // the earlier part. In the fifth all three parts overlap, which makes three ties, and C
    // follows A directly. With a tie at 10 nothing is left of a part from 5 to 10. Parts that
    // share just their end SP have no overlap.
    const struct {
        std::vector<Part> parts;
        std::vector<int> ties; // for each overlap; 0 removes its tie
        std::string expected;  // empty for no file
        std::string logged = "Processing complete.";
    } cases[] = {
        {{{1, 10}, {7, 20}, {16, 30}}, {8, 18}, "A1-8 B9-18 C19-30"},
        {{{10, 1}, {7, 20}, {30, 16}}, {8, 18}, "A1-8 B9-18 C19-30"},
        {{{1, 20, {2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13}}, {17, 25}}, {18}, "A1-1 A14-18 B19-25"},
        {{{1, 10, {}, 1}, {7, 20, {}, 9}}, {8}, "A1-8 B9-20"},
        {{{1, 10}, {5, 20}, {7, 30}}, {9, 9, 8}, "A1-9 C10-30", "Line B (B.p1) is skipped"},
        {{{1, 10}, {7, 20}}, {0}, "", "has no tie point"},
        {{{1, 20}, {5, 10}}, {7}, "A1-7 B8-10", "lacks these SPs of its input files: 11 to 20"},
        {{{1, 20}, {5, 10}}, {10}, "A1-10", "is skipped"},
        {{{1, 10}, {7, 30}, {15, 18}, {25, 40}}, {8, 16, 27}, "", "form no chain"},
        {{{1, 10}, {10, 20}}, {}, "", "with Concatenate"},
    };
    for (const auto &row : cases) {
        Write(row.parts);
        Domain::MergeAnalysis analysis = Run(MergeGoal::Analyse);
        // Tie needs an overlap for each entry, so a wrong number ends the test here.
        ASSERT_EQ(analysis.overlaps.size(), row.ties.size()) << log;
        for (std::size_t i = 0; i < row.ties.size(); ++i) {
            Tie(analysis, i, row.ties[i]);
        }
        Run(MergeGoal::Write, analysis);
        EXPECT_EQ(std::filesystem::is_empty(output.Path()) ? "" : Summary("A_merged.00.p1"), row.expected) << log;
        EXPECT_NE(log.find(row.logged), log.npos) << log;
        // Each row needs an empty folder: for the check that nothing was written, and for its file
        // to get number 00.
        std::filesystem::remove(output.Path("A_merged.00.p1"));
    }
}

TEST_F(Merge, JoinsNoNeighbours) {
    // The two numbers at the end of a part are metres across and ahead. 300 m across is another
    // line in either direction, 90 m is not. 500 m along the line means other shot point numbers
    // if both parts are shot the same way; shot in opposite directions, it can come from the
    // vessel being ahead of its SP.
    const struct {
        const char *what;
        Part second;
        double unit;
        std::string expected;
        std::string logged = "Processing complete.";
    } cases[] = {
        {"a neighbour", {7, 20, {}, 0, 300}, 1, "", "A (A.p1) and B (B.p1) are 300 m apart"},
        {"a neighbour in the other direction", {20, 7, {}, 0, 300}, 1, "", "A (A.p1) and B (B.p1) are 300 m apart"},
        {"other shot point numbers", {7, 20, {}, 0, 0, 500}, 1, "", "are 500 m apart"},
        {"steered around something", {7, 20, {}, 0, 90}, 1, "A1-8 B9-20"},
        {"the same in feet", {7, 20, {}, 0, 90}, 0.3048, "A1-8 B9-20"},
        {"reshot in the other direction, with the vessel ahead of its SP", {20, 7, {}, 0, 0, 500}, 1, "A1-8 B9-20"},
    };
    for (const auto &row : cases) {
        SCOPED_TRACE(row.what);
        // Has to be set before Write, which puts it into the files. In feet the 90 m read as some
        // 295, which must not count as metres.
        gridUnit = row.unit;
        Write({{1, 10}, row.second});
        Domain::MergeAnalysis analysis = Run(MergeGoal::Analyse);
        ASSERT_EQ(analysis.overlaps.size(), 1u) << log;
        Tie(analysis, 0, 8);
        Run(MergeGoal::Write, analysis);
        EXPECT_EQ(std::filesystem::is_empty(output.Path()) ? "" : Summary("A_merged.00.p1"), row.expected) << log;
        EXPECT_NE(log.find(row.logged), log.npos) << log;
        std::filesystem::remove(output.Path("A_merged.00.p1"));
    }
}

TEST_F(Merge, TakesTheDirectionOfABentLineAtTheTie) {
    Domain::MergeAnalysis analysis;
    analysis.lines.resize(2);
    // Both lines have a point every 25 m. At SP 35 they are at 375 and 75 m east, on the leg that
    // runs east and west; at SP 10 they are at 0 and -300, on the leg that runs north.
    for (int sp = 1; sp <= 40; ++sp) { // north, then east; the second time back, with the vessel 300 m ahead
        const double east = std::max(sp - 20, 0) * 25;
        const double north = std::min(sp, 20) * 25;
        analysis.lines[0].points.push_back({static_cast<double>(sp), east, north, sp - 1});
        // Inserted in front, so that the second line runs from SP 40 down to 1; the last number
        // then is the place in that order, 0 for SP 40.
        analysis.lines[1].points.insert(analysis.lines[1].points.begin(),
                                        {static_cast<double>(sp), east - 300, north, 40 - sp});
    }
    analysis.overlaps = {{{0}, {1}}};
    Tie(analysis, 0, 35);
    // The second line runs west here, so its 300 m to the west lie in its own direction and are no
    // jump.
    EXPECT_EQ(analysis.FindJump(analysis.overlaps[0]), 0);
    Tie(analysis, 0, 10);
    // Here it runs south, and the same 300 m lie across it.
    EXPECT_NEAR(analysis.FindJump(analysis.overlaps[0]), 300, 1e-6);
}

TEST_F(Merge, P111ShotsKeepTheLinesAheadOfThem) {
    for (const bool falls : {false, true}) {
        const P111Part a = falls ? P111Part("A", 6, 1) : P111Part("A", 1, 6);
        const P111Part b = falls ? P111Part("B", 9, 3) : P111Part("B", 3, 9);
        const std::string merged = MergeP111(a.header + a.data, b.header + b.data, 4);
        // The output rises from 1 to 9 even if both parts were shot from high to low.
        EXPECT_EQ(BehindStamps(merged), a.Shots(1, 4) + b.Shots(5, 9)) << log;
        // The attribute ahead of the first shot must not end up in the header, which the merge
        // closes with its own lines.
        EXPECT_GT(merged.find("\nA1,"), merged.find("Merge module"));
        EXPECT_EQ(log.find("other reference systems"), log.npos) << log;
    }
}

TEST_F(Merge, EditsFarFromTheirShotsAreWrittenWithThem) {
    const P111Part a("A", 1, 6);
    const P111Part b("B", 3, 9);
    // The edits stand behind all shots, or ahead of them in B, and name their SPs themselves. A
    // gives its shots up to 4 and B those from 5.
    const std::string merged = MergeP111(
        a.header + a.data + "K1,0,A,2,2\nK1,0,A,4,6\nK1,0,A,5,6\n",
        b.header + "K1,0,B,3,4\nX1,1,1,T,1,1,1,R,1,1,1,RX,1,9,1,B,3,9\n" + b.data + "K1,0,B,4,\nK1,0,B,12,12\n", 4);
    // An edit stays if one of its shots is written, so A keeps 2 and 4 to 6 but not 5 to 6, and B
    // loses those for 3 to 4 and for 4. The one for 12 stays, too, though B has no such shot. The
    // relation for 3 to 9 stood ahead of B's shots and now follows them.
    EXPECT_EQ(BehindStamps(merged), a.Shots(1, 4) + "K1,0,A,2,2\nK1,0,A,4,6\n" + b.Shots(5, 9) +
                                        "K1,0,B,12,12\nX1,1,1,T,1,1,1,R,1,1,1,RX,1,9,1,B,3,9\n");
}

TEST_F(Merge, APreplotBehindTheDataIsWrittenOnce) {
    const P111Part a("A", 1, 6);
    const P111Part b("B", 3, 9);
    for (const bool movesToHeader : {false, true}) {
        parms.readerParms.AllowWaypointsAfterHeader = movesToHeader;
        const std::string merged =
            MergeP111(a.header + a.data + "N1,0,1,2,LATE_A,1,9\n", b.header + b.data + "N1,0,1,2,LATE_B,1,9\n", 4);
        ASSERT_NE(merged.find("LATE_A"), merged.npos);
        // The first LATE_A is also the last LATE_ of any kind, so it is there once and LATE_B is
        // not there at all.
        EXPECT_EQ(merged.find("LATE_A"), merged.rfind("LATE_"));
        // The option decides whether the preplot goes into the header or stays behind the merge's
        // own lines.
        EXPECT_EQ(merged.find("LATE_A") < merged.find("Merge module"), movesToHeader);
    }
}

TEST_F(Merge, WarnsOfAPartInAnotherCRS) {
    const P111Part a("A", 1, 6);
    const P111Part b("B", 3, 9);
    // One value of the projection differs. That gives a warning but doesn't stop the merge, or
    // reading the output would throw.
    MergeP111(a.header + a.data, Utils::ReplaceText(b.header, "8806,500000", "8806,400000") + b.data, 4);
    EXPECT_NE(log.find("b.p111: The header of this file defines other reference systems"), log.npos) << log;
}

TEST_F(Merge, RefusesPositionsThatTheHeaderOfTheFirstPartCannotExplain) {
    const P111Part a("A", 1, 6);
    const P111Part b("B", 3, 9);
    const std::string header = Utils::ReplaceText(b.header, "H1,2,0,0,", "H1,1,0,0,Other,2,1,2,,1,2,1,0\nH1,2,0,0,");
    // A definition that no position uses does no harm, though the output lacks it.
    EXPECT_EQ(BehindStamps(MergeP111(a.header + a.data, header + b.data, 4)), a.Shots(1, 4) + b.Shots(5, 9)) << log;
    // Now the positions of B refer to type 2, which B's header defines and A's, the one in the
    // output, doesn't.
    const std::string data = Utils::ReplaceText(b.data, ",V1,1,,", ",V1,2,,");
    EXPECT_THROW(MergeP111(a.header + a.data, header + data, 4), std::runtime_error); // there is no output
    EXPECT_NE(log.find("line B: The header of the output file doesn't define the record types of these positions: "
                       "P1/S1 type 2."),
              log.npos)
        << log;
}

TEST_F(Merge, RenamesLinesAndLeavesAllOtherBytes) {
    parms.merge = false;
    parms.applyLineNamePrefix = true;
    parms.lineNamePrefix = "N/";
    const Survey::Line line = Survey::MakeLine({.shots = 4, .names = {"OLD"}});
    const std::string p190 = Survey::P190Text(line, {.lineEnd = "\r\n", .comments = true, .microseconds = true});
    // Records with the line name in different places, and a comment without it. All of them but
    // the comment must get the new name.
    const std::string p111 = Survey::P111Text(line, {.lineEnd = "\r\n"}) + "K1,0,OLD,1004\r\nA1,0,OLD,,1004\r\n" +
                             "X1,1,1,T,1,1,1,R,1,1,1,RX,1,9,1,OLD,1001,1004\r\n" +
                             "X1,0,1,T,1,1,1,OLD,1004\r\nCC,1,0,0,remark\r\n";
    files = ListFiles({input.Write("a.p190", p190), input.Write("a.p111", p111)});
    Run(MergeGoal::Write);
    const auto from = [](const std::string &text, const char *start) { return text.substr(text.find(start)); };
    // The prefix takes up two of the blanks behind the name, so the columns to the right stay
    // where they are. In the file name the slash becomes an underscore.
    EXPECT_EQ(from(output.Read("N_OLD.00.p190"), "\nV"), Utils::ReplaceText(from(p190, "\nV"), "OLD  ", "N/OLD"));
    const std::string written = output.Read("N_OLD.00.p111");
    EXPECT_EQ(written.find(",OLD,", written.find("Merge module")), written.npos);
    // Fields may change their text but none may be added or lost.
    EXPECT_EQ(Utils::SplitString(from(written, "\nS1"), ',').size(),
              Utils::SplitString(from(p111, "\nS1"), ',').size());
    EXPECT_TRUE(written.ends_with("X1,0,1,T,1,1,1,N/OLD,1004\r\nCC,1,0,0,remark\r\n"));
}

TEST_F(Merge, NamesTheFilesThatGiveNoPoints) {
    const std::string text = Survey::P190Text(Survey::MakeLine({.shots = 2, .names = {"A"}}));
    // The first file ends ahead of its first vessel record. The second keeps its shots, but with
    // another letter in place of the V, so the two get different messages.
    files = ListFiles({input.Write("header.p1", text.substr(0, text.find("\nV") + 1)),
                       input.Write("other.p1", Utils::ReplaceText(text, "\nV", "\nA"))});
    EXPECT_TRUE(Run(MergeGoal::Write).lines.empty());
    EXPECT_NE(log.find("No shots found in file " + input.Path("header.p1")), log.npos) << log;
    EXPECT_NE(log.find("Line A has no matching records (other.p1)"), log.npos) << log;
}

TEST_F(Merge, WarnsOfAFileWithSeveralLines) {
    for (const bool hasTwo : {false, true}) {
        // The suffix s makes the second vector one of std::string, as both branches need the same
        // type.
        const std::vector<std::string> names = hasTwo ? std::vector<std::string>{"A", "B"} : std::vector{"A"s};
        files = ListFiles({input.Write("joined.p1", Survey::P190Text(Survey::MakeLine({.shots = 3, .names = names})))});
        Run(MergeGoal::Analyse);
        EXPECT_EQ(log.find("joined.p1 has several lines") != log.npos, hasTwo) << log;
    }
}

TEST_F(Merge, ThinsShotsButKeepsTheEnds) {
    parms.merge = false;
    parms.outputSpIncrement = 5;
    Write({{1, 12}});
    Run(MergeGoal::Write);
    // Multiples of 5 are kept, and the first and the last shot besides. Without merging, the file
    // name has no "_merged".
    EXPECT_EQ(Summary("A.00.p1"), "A1-1 A5-5 A10-10 A12-12");
}

TEST_F(Merge, LeavesNoFileWhenItFailsOrIsStopped) {
    Write({{1, 10}, {7, 20}});
    const Domain::MergeAnalysis analysis = Run(MergeGoal::Analyse);
    Run(MergeGoal::Write, analysis, 8);
    EXPECT_NE(log.find("Stopped."), log.npos) << log;
    {
        // The disk is full just within these braces; the last run has to fail for its own reason,
        // the input file that has gone since the analysis.
        const FullDisk disk(10);
        Run(MergeGoal::Write, analysis);
    }
    EXPECT_NE(log.find("Unable to write output file"), log.npos) << log;
    std::filesystem::remove(input.Path("B.p1"));
    EXPECT_TRUE(Run(MergeGoal::Write, analysis).lines.empty());
    EXPECT_NE(log.find("Cannot open " + input.Path("B.p1")), log.npos) << log;
    EXPECT_TRUE(std::filesystem::is_empty(output.Path()));
}
