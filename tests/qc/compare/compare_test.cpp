/*
 * Runs the comparison of two survey files from the input to the stored results. Ruler draws a
 * line, the second file gets the same line shifted by known amounts, and so the difference at each
 * shot is known beforehand. The fixture writes both files, chooses pairs of nodes, steps the
 * process through RunTool and reads the results back from a database named after the first file.
 * Later tests refuse writes, raise errors, stop runs midway or change files meanwhile, and the
 * last one lets MonitoredFolders decide when a pair is due.
 */
#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"
#include "foundation/sqlite/sqlite.h"
#include "foundation/text/string_utils.h"
#include "p1/reader/p1_file_outline.h"
#include "qc/acceptance/acceptance_test_parms.h"
#include "qc/acceptance/taste_names.h"
#include "qc/acceptance/trend_process.h"
#include "qc/compare/monitored_folders.h"
#include "qc/compare/qc_compare_process.h"
#include "qc/config/config_editing.h"
#include "qc/incoming/new_files.h"
#include "qc/store/qc_results.h"
#include "tests/qc/run/qc_project.h"
#include "tests/support/refused_change.h"
#include "tests/support/slow_folder.h"
#include "tests/survey/line_faults.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/survey_files.h"
#include "tests/tools/tool_run.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <future>

#include <gtest/gtest.h>

using namespace Domain;
using Survey::Line;
using Texts = std::vector<std::string>;

namespace {

bool Has(const std::string &text, const std::string &part) { return Utils::ContainsText(text, part); }

// Shifts by 2 along the line, 3 across it and 0.5 in depth. Results are file 1 minus file 2, so
// the tests expect Inline -2, Xline -3 and Depth -0.5, and as Radial the root of 4 + 9, about
// 3.606.
Line Moved(Line line) {
    Survey::MoveLine(line, 2, 3, 0.5);
    return line;
}

void RemoveShots(Line &line, const std::vector<int> &sps) {
    std::erase_if(line.shots, [&](const Survey::Shot &shot) { return std::ranges::count(sps, shot.sp) > 0; });
}

// Lists the SPs from first to last, both included, downwards when last is the smaller: 1001 to 972
// gives 30 of them. Those in `without` are left out.
std::vector<int> SPs(int first, int last, const std::vector<int> &without = {}) {
    std::vector<int> sps;
    for (int sp = first, step = first < last ? 1 : -1; sp != last + step; sp += step) {
        if (std::ranges::count(without, sp) == 0) {
            sps.push_back(sp);
        }
    }
    return sps;
}

// Reads the nodes back from a written file, so that the pairs hold what the reader itself finds
// there. The streamer and receiver numbers matter for receivers alone; for other types the first
// node wins. It throws when nothing fits, since a pair made from an empty node would blur the
// test.
ConfigNode NodeOf(const std::string &path, NodeType type, int streamer = 0, int receiver = 0) {
    for (const ConfigNode &node : BuildNodeSetFromFile(ReadP1FileOutline({}, path).nodes).nodes) {
        if (node.node_type == type && (!node.IsReceiver() || (node.attributes.streamerNumber == streamer &&
                                                              node.attributes.receiverNumber == receiver))) {
            return node;
        }
    }
    throw std::runtime_error("no such node in " + path);
}

class Compare : public testing::Test {
  protected:
    Compare() {
        parms.databaseFolder = project.parms.databaseFolder;
        parms.reportFolder = project.parms.reportFolder;
        parms.outputFolder = project.parms.outputFolder;
        parms.qcParmsDbPath = project.parms.qcParmsDbPath;
        parms.gridUnits = "metres";
    }

    void Write(const Line &line1, const Line &line2) {
        file1 = project.Write("a.p190", line1);
        file2 = project.Write("b.p190", line2);
    }
    void AddPair(const std::string &name, const ConfigNode &node1, const ConfigNode &node2) {
        pairs.mappings.emplace_back(node1, node2).SetGuiName(name);
    }
    void AddReceiver(const std::string &name, int streamer, int receiver) {
        AddPair(name, NodeOf(file1, NodeType::Receiver, streamer, receiver),
                NodeOf(file2, NodeType::Receiver, streamer, receiver));
    }
    // Unless there are pairs already, of two receivers: the direction has to come from a node that isn't configured.
    std::string Run(const Texts &files1, const Texts &files2, int steps = std::numeric_limits<int>::max(),
                    const std::function<void(int)> &beforeStep = {}) {
        // The pairs stay in the fixture from one run to the next. A test that wants others has to
        // clear them first, and file1 and file2 must be written before the default pairs can be
        // looked up.
        if (pairs.mappings.empty()) {
            AddReceiver("Near", 1, 1);
            AddReceiver("Far", 2, 12);
        }
        parms.files1 = ListFiles(files1);
        parms.files2 = ListFiles(files2);
        parms.pairs = pairs;
        QCCompareProcess process(parms, {});
        // Points to a local object, so it is valid while RunTool works and not after this call.
        running = &process;
        const std::string log = RunTool(process, steps, beforeStep);
        // Copied out, because the process ends with this call while the tests look at its outcome
        // afterwards.
        errors = process.GetErrors();
        stored = process.StoredPairCount();
        return log;
    }
    std::string Run() { return Run({file1}, {file2}); }

    // Stores a set with one test for the first series of `item`, makes it the current set and
    // switches acceptance testing on for later runs. The apostrophe in the name has to survive the
    // way into the database.
    void StoreTest(const std::string &item, const StatTest &test) {
        QCProcessPlotStatTestSet set(QCType::Compare);
        set.name = "client's";
        set.AddItem(item);
        AcceptanceTestParms sets(parms.qcParmsDbPath, "metres");
        ASSERT_TRUE(set.AddTest(item, 0, {.test = test}) && sets.SaveStatTestSet(set) &&
                    sets.SetCurrentSetName(QCType::Compare, set.name));
        parms.compareParms.acceptanceTests = true;
    }

    Texts Rows(const std::string &sql) { return project.Rows(QCProject::DatabaseOf(file1, QCType::Compare), sql); }
    std::vector<int> ComparedSPs() {
        std::vector<int> sps;
        for (const std::string &sp : Rows("select cast(sp as integer) from shot order by idx")) {
            sps.push_back(std::stoi(sp));
        }
        return sps;
    }
    // Checks the number of values as well as each value, since an empty series would otherwise
    // pass unnoticed. The default tolerance leaves room for rounding, such as 3.606 for 3.60555.
    void ExpectSeries(int plot, const char *name, double value, std::size_t count, double tolerance = 0.0011) {
        const auto series = project.Series(file1, QCType::Compare, plot, name);
        EXPECT_EQ(series.size(), count) << name << " of " << plot;
        for (const auto &[sp, found] : series) {
            EXPECT_NEAR(found, value, tolerance) << name << " of " << plot << " at " << sp;
        }
    }

    QCProject project;
    QCCompareProcessParms parms;
    ConfigNodeMappingSet pairs;
    std::string file1, file2;
    Texts errors;
    int stored = 0;
    QCCompareProcess *running = nullptr; // for `beforeStep`
};

// The defaults describe a northbound line of 30 shots with nothing wrong, so a case names just
// what differs. `plan` changes the ruler before the line is drawn and thus both files; `change`
// works on the two finished lines, after the shift.
struct Case {
    std::string name;
    std::function<void(Ruler &)> plan = [](Ruler &) {};
    std::function<void(Line &, Line &)> change = [](Line &, Line &) {};
    std::vector<int> sps = SPs(1001, 1030);
    std::string logged = "Mean direction: 0.0°";
    std::string name1 = "a.p190";
    std::string name2 = "b.p190";
    double tolerance = 0.0011;
};
// GoogleTest finds this by its name and shows the case's name in failures instead of the object's
// bytes.
void PrintTo(const Case &each, std::ostream *out) { *out << each.name; }

// The shift is the same in all cases; what varies is the heading, the order and gaps of the SPs,
// the coordinates and the format. WrongSPInTheMiddle puts the same false number at different
// places of the two files: these shots must not be matched with each other, and just 1010 and 1020
// drop out.
const Case Cases[] = {
    {"Northbound"},
    {.name = "Southbound", .plan = [](Ruler &r) { r.parms.azimuth = 180; }, .logged = "Mean direction: 180.0°"},
    {.name = "Westbound", .plan = [](Ruler &r) { r.parms.azimuth = 270; }, .logged = "Mean direction: 270.0°"},
    {.name = "Slanting",
     .plan = [](Ruler &r) { r.parms.azimuth = 32; },
     .logged = "direction: 32.0°",
     .tolerance = 0.1},
    {.name = "FallingSPs",
     .plan = [](Ruler &r) { r.parms.spStep = -1; },
     .sps = SPs(1001, 972),
     .logged = "Compared 30 shots, SP 1001 to 972."},
    {.name = "OppositeOrders", .change = [](Line &, Line &two) { std::ranges::reverse(two.shots); }},
    {.name = "File2LacksSPs",
     .change =
         [](Line &, Line &two) {
             // The three removed SPs lie in two places, two neighbours and a single one, so the
             // process has to find its place again twice.
             RemoveShots(two, {1005, 1006, 1020});
         },
     .sps = SPs(1001, 1030, {1005, 1006, 1020}),
     .logged = "Skipped 3 shot points of file 1 that file 2 lacks."},
    {.name = "File1LacksSPs",
     .change = [](Line &one, Line &) { RemoveShots(one, SPs(1003, 1020, {1004})); },
     .sps = SPs(1001, 1030, SPs(1003, 1020, {1004}))},
    {.name = "EachLacksASPAtTheStart",
     .change =
         [](Line &one, Line &two) {
             // Each SP from 1001 to 1004 is missing in one of the files: 1003 in the first, the
             // others in the second. So 1005 is the first that both have, and without 1030 the
             // comparison ends at 1029.
             RemoveShots(one, {1003}), RemoveShots(two, {1001, 1002, 1004, 1030});
         },
     .sps = SPs(1005, 1029),
     .logged = "Skipped 1 shot point of"},
    {.name = "WrongSPInTheMiddle",
     .change = [](Line &one, Line &two) { one.shots[9].sp = two.shots[19].sp = 7777; },
     .sps = SPs(1001, 1030, {1010, 1020})},
    {.name = "NegativeCoordinates",
     .change =
         [](Line &one, Line &two) {
             // Both lines move by the same amounts, which leaves the differences between them as
             // they were.
             for (Line *line : {&one, &two}) {
                 for (Survey::Shot &shot : line->shots) {
                     for (Survey::Position &position : shot.positions) {
                         position.easting -= 520000;
                         position.northing -= 6800000;
                     }
                 }
             }
         }},
    {.name = "SourcesBeforeTheVessel",
     .change =
         [](Line &one, Line &) {
             for (Survey::Shot &shot : one.shots) {
                 // Moves the source records of each shot to its front in file 1 alone, and stable,
                 // so that the records keep their order otherwise. The shots must not be told
                 // apart by the vessel coming first.
                 std::ranges::stable_partition(shot.positions, [](const Survey::Position &position) {
                     return position.node.kind == 'S' || position.node.kind == 'Z';
                 });
             }
         }},
    {.name = "P190AgainstP111", .name2 = "b.p111"},
    {.name = "P111AgainstP190", .name1 = "a.p111"},
    {.name = "ZipMembers", .name1 = "a.zip", .name2 = "b.zip"},
};

class CompareCases : public Compare, public testing::WithParamInterface<Case> {
  protected:
    // Writes the line in the format that the name's extension asks for. A zip gets a text file as
    // its first member, so that taking the first one would fail, and the path returned names the
    // member inside the archive.
    std::string WriteFile(const std::string &name, const Line &line) {
        if (!name.ends_with(".zip")) {
            return project.Write(name, line);
        }
        const std::string member = Utils::ChangeFileExt(name, "p190");
        Survey::WriteZip(project.folder.Path(name), {{"notes.txt", "first"}, {member, Survey::P190Text(line)}});
        return App::MakeZipPath(project.folder.Path(name), member);
    }
};

} // namespace

// Runs one case with a near and a far receiver on different streamers. Both must show the known
// shift in every series, at exactly the SPs that the case expects.
TEST_P(CompareCases, FindsTheKnownShiftAtEveryShot) {
    const Case &test = GetParam();
    Ruler ruler;
    ruler.parms.shots = 30;
    test.plan(ruler);
    Line line1 = ruler.Make();
    Line line2 = Moved(line1);
    test.change(line1, line2);
    file1 = WriteFile(test.name1, line1);
    file2 = WriteFile(test.name2, line2);
    AddReceiver("Near", 1, 1);
    AddReceiver("Far", 2, 12);
    for (ConfigNodeMapping &pair : pairs.mappings) {
        // Set explicitly for both sides, so that the cases with different formats use each
        // format's usual depth.
        pair.node_1_depth_source = pair.node_2_depth_source = DepthSource::Default;
    }

    const std::string log = Run();
    EXPECT_EQ(errors, Texts());
    EXPECT_TRUE(Has(log, test.logged) && Has(log, "Comparison complete.")) << log;
    EXPECT_EQ(ComparedSPs(), test.sps);
    EXPECT_EQ(Rows("select name from plot order by idx"), (Texts{"Near", "Far"}));
    for (int plot = 0; plot < 2; ++plot) {
        for (const auto &[series, value] :
             {std::pair("Radial", 3.606), {"Xline", -3}, {"Inline", -2}, {"Depth", -0.5}}) {
            ExpectSeries(plot, series, value, test.sps.size(), test.tolerance);
        }
    }
}
// The empty prefix leaves the suite's name as it is. GoogleTest accepts letters, digits and
// underscores in these names, hence no blanks in Case::name.
INSTANTIATE_TEST_SUITE_P(, CompareCases, testing::ValuesIn(Cases), [](const auto &each) { return each.param.name; });

// Puts a pair that can't be compared between two that can. The two sources fire in turn, so no
// shot has positions of both.
TEST_F(Compare, ServesEveryPairOfANodeAndLeavesEmptyOnesOutOfTheTotals) {
    Write(Ruler().Make(), Moved(Ruler().Make()));
    const ConfigNode vessel = NodeOf(file1, NodeType::Vessel);
    ConfigNode firing1 = NodeOf(file1, NodeType::FiringSource), firing2 = firing1;
    for (const ConfigNode &node : BuildNodeSetFromFile(ReadP1FileOutline({}, file2).nodes).nodes) {
        // Takes a firing source of file 2 that differs from the first one of file 1; with two
        // sources that is the other one.
        firing2 = node.node_type == NodeType::FiringSource && node != firing1 ? node : firing2;
    }
    AddPair("Vessel", vessel, vessel);
    AddPair("Never together", firing1, firing2);
    AddPair("Vessel again", vessel, vessel);
    // Limits the run to five shots, which the table shows as its number of shots.
    parms.firstSP = 1003;
    parms.lastSP = 1007;

    const std::string log = Run();
    EXPECT_EQ(ComparedSPs(), SPs(1003, 1007));
    EXPECT_TRUE(Has(log, "Not compared, since no shot has both positions: Never together")) << log;
    const std::string figures = ",     3.61,     3.61,     3.61,    -3.00,    -3.00,    -3.00,    -2.00,    -2.00,    "
                                "-2.00,     0.00,     0.00,     0.00\r\n";
    // The totals equal the single figures because the empty pair doesn't count. Taken as zeros,
    // its row would pull the mean Radial from 3.61 down to about 2.41. Depth is 0 here, as the
    // shift in depth doesn't touch the vessel.
    const std::string totals = ",3.61,3.61,3.61,-3.00,-3.00,-3.00,-2.00,-2.00,-2.00,0.00,0.00,0.00\r\n";
    EXPECT_EQ(project.folder.Read("output/a.p190--b.p190.compare.csv"),
              "Line:,1001P001,Num shots:,5\r\nNode, Mean Radial, Min Radial, Max Radial, Mean Xline, Min Xline, Max "
              "Xline, Mean Inline, Min Inline, Max Inline, Mean Depth, Min Depth, Max Depth, \r\nVessel" +
                  figures + "Never together, , , , , , , , , , , , \r\nVessel again" + figures + "Mean:" + totals +
                  "Min:" + totals + "Max:" + totals);
}

TEST_F(Compare, TakesTheDepthsOfP111FromTheChosenField) {
    Line line1 = Ruler().Make(), line2 = line1;
    for (const auto &[line, water] : {std::pair(&line1, 100.0), std::pair(&line2, 130.0)}) {
        for (Survey::Shot &shot : line->shots) {
            for (Survey::Position &position : shot.positions) {
                // Receivers get a tenth of the water depth, so 10 and 13 stand against 100 and 130
                // for the rest. The four possible differences, -3, -13, -30 and -130, then tell
                // which field was read.
                position.depth = position.node.kind == 'R' ? water / 10 : water;
            }
        }
    }
    file1 = project.Write("a.p111", line1);
    file2 = project.Write("b.p190", line2);
    // The file has the water depth in an extension field, the receivers' as third coordinate. P1/90 knows no choice.
    const std::tuple<DepthSource, double, double> cases[] = {{DepthSource::Default, -30, -3},
                                                             {DepthSource::Coord3, -130, -3},
                                                             {DepthSource::WaterDepth, -30, -13},
                                                             {DepthSource::PointDepth, -130, -13}};
    for (const auto &[source, vessel, receiver] : cases) {
        SCOPED_TRACE(static_cast<int>(source));
        // Otherwise the pairs of the round before, with their depth source, would be used again.
        pairs.mappings.clear();
        AddPair("Vessel", NodeOf(file1, NodeType::Vessel), NodeOf(file2, NodeType::Vessel));
        AddReceiver("Near", 1, 1);
        AddPair("Streamer", NodeOf(file1, NodeType::Streamer), NodeOf(file2, NodeType::Vessel));
        for (ConfigNodeMapping &pair : pairs.mappings) {
            pair.node_1_depth_source = pair.node_2_depth_source = source;
        }
        const std::string log = Run();
        EXPECT_FALSE(Has(log, "Not compared")) << log; // streamers never have positions of their own
        ExpectSeries(0, "Depth", vessel, 12);
        ExpectSeries(1, "Depth", receiver, 12);
    }
}

// A bending line that starts just short of south has directions on both sides of 180. Written as
// 179 and -179 these would have a plain mean of 0, the opposite way, so the mean has to be taken
// across that jump.
TEST_F(Compare, AveragesDirectionsOnBothSidesOfSouth) {
    Ruler ruler{.bend = 2};
    ruler.parms.azimuth = 179;
    ruler.parms.shots = 100;
    Write(ruler.Make(), ruler.Make());
    const std::string log = Run();
    EXPECT_TRUE(Has(log, "Mean direction: 180.0°")) << log;
}

TEST(CompareNames, MatchByWhatOneHoldsOfTheOther) {
    // Each row has two names, the start and length of the part to compare, and the verdict. Start
    // 0 stands here for whole names, where one may contain the other but capitals matter. Start 2
    // with length 4 cuts 1001 out of X1001P1. The negative start has to leave out the differing
    // ends P1 and Q2. A start behind the end, a negative length or empty names match nothing, not
    // even themselves.
    const std::tuple<const char *, const char *, int, int, bool> cases[] = {
        {"L1001", "L1001A", 0, 0, true},    {"10012", "1001", 0, 0, true},       {"l1001", "L1001", 0, 0, false},
        {"X1001P1", "Y1001P2", 2, 4, true}, {"X1001P1", "Y1002P1", 2, 4, false}, {"X1001", "X1001", 9, 4, false},
        {"1001P1", "1001Q2", -3, 4, true},  {"X1001", "X1001", 1, -1, false},    {"", "", 0, 0, false}};
    for (const auto &[name1, name2, start, length, matches] : cases) {
        QCCompareParms parms;
        parms.parseLineName = start != 0;
        parms.lineNameStart = start;
        parms.lineNameLength = length;
        EXPECT_EQ(LineNamesMatch(name1, name2, parms), matches) << name1 << ' ' << name2 << ' ' << start;
    }
}

// Gives five pairs to one run. The first four fail, each for a reason of its own, and the fifth
// must still be compared in full.
TEST_F(Compare, GoesOnAfterPairsThatItRefuses) {
    const auto lineOf = [](const char *name, int firstSP, int spStep = 1) {
        return Ruler{.parms = {.shots = 12, .names = {name}, .firstSP = firstSP, .spStep = spStep, .azimuth = 0}}
            .Make();
    };
    Write(lineOf("GOOD", 1001), lineOf("GOOD", 1001));
    Line noVessel = lineOf("BARE", 1001);
    for (Survey::Shot &shot : noVessel.shots) {
        // Leaves the sources and receivers, so there is no vessel or other node from which the
        // line's direction could come.
        std::erase_if(shot.positions, [](const auto &at) { return at.node.kind != 'S' && at.node.kind != 'R'; });
    }
    const Texts files1 = {project.Write("gone.p190", lineOf("GONE", 1001)),
                          project.Write("1.p190", lineOf("FAR", 1001)), project.Write("2.p190", lineOf("ODD", 1001, 2)),
                          project.Write("3.p190", noVessel), file1};
    // FAR runs from 1001 to 1012 and from 1012 to 1023: a single shared SP at the ends isn't an
    // overlap. ODD overlaps in range, but one file has the odd and the other the even SPs, so no
    // shot has a partner.
    const Texts files2 = {project.Write("4.p190", lineOf("GONE", 1001)), project.Write("5.p190", lineOf("FAR", 1012)),
                          project.Write("6.p190", lineOf("ODD", 1002, 2)), project.Write("7.p190", noVessel), file2};
    parms.firstSP = 1005; // not for a list of several files
    // The file disappears after the lists have been made, so it is known as an input but can't be
    // opened later. Removing it again at later steps does no harm, since a missing file isn't an
    // error for remove.
    Run(files1, files2, 10'000, [&](int) { std::filesystem::remove(files1[0]); });
    EXPECT_EQ(errors, (Texts{"GONE: Unable to open input file: " + files1[0], "FAR: No shot-point overlap in files.",
                             "ODD: Could not read first shot in file: 6.p190",
                             "BARE: Could not find first non receiver record in file: 3.p190"}));
    // All twelve shots, although firstSP is 1005.
    EXPECT_EQ(ComparedSPs(), SPs(1001, 1012));
    // The refused pairs must not leave their lines in the project's list.
    EXPECT_EQ(project.Rows("qc.db", "select line_name from p1_file"), Texts{"GOOD"});

    // A file without a survey has no line, and GOOD doesn't match FAR, so nothing is left to
    // compare.
    const std::string log = Run({project.folder.Write("garbage.p190", "no survey\n"), file1}, {files2[1]});
    EXPECT_TRUE(Has(log, "No matching lines found.")) << log;
}

// Files that take no part have to be named in the log, with the reason, so that nobody takes them
// for compared.
TEST_F(Compare, NamesTheFilesThatItLeavesOutOrComparesTwice) {
    Write(Ruler().Make(), Ruler().Make());
    const std::string lonely = project.Write("lonely.p190", Ruler{.parms = {.shots = 3, .names = {"OTHER"}}}.Make());
    const std::string empty = project.folder.Write("empty.p190", "");
    std::string log = Run({file1, lonely}, {empty, file2});
    EXPECT_TRUE(Has(log, "no line was found in it: " + empty)) << log;
    EXPECT_TRUE(Has(log, "has its line: " + lonely) && !Has(log, "has its line: " + file1)) << log;
    EXPECT_FALSE(Has(log, "matches more than one file")) << log;
    // Finding the same place from both ends means that the text occurs once.
    EXPECT_EQ(log.find("Checking input files:"), log.rfind("Checking input files:")) << "one pair matches\n" << log;

    // Both files are compared with file1 and share its database, so the later one replaces the
    // earlier. The first pair would give a Radial of 0; 3.606 is the result of the shifted c.p190.
    log = Run({file1}, {file2, project.Write("c.p190", Moved(Ruler().Make()))});
    EXPECT_TRUE(Has(log, "matches more than one file")) << log;
    ExpectSeries(0, "Radial", 3.606, 12);
}

TEST_F(Compare, ReportsNoSuccessWhenAWriteFails) {
    Write(Ruler().Make(), Moved(Ruler().Make()));
    Run();
    // The three refusals hit different moments of a second run over stored results. When deleting
    // the old plots fails, nothing is lost yet and the former results remain. When inserting the
    // new ones fails, the old are already gone.
    for (const std::string change : {"delete on plot", "insert on plot", "insert on p1_file"}) {
        if (change.ends_with("p1_file")) {
            // With its row still there the line would just be found again; without it the process
            // has to insert one, and that is refused.
            DB::SQLite(project.folder.Path("database/qc.db")).Execute("delete from p1_file");
        }
        std::string log;
        {
            // Ends with the block, so that the checks and the next round work on a database that
            // accepts changes.
            const RefusedChange refused(change, "disk full");
            log = Run();
        }
        ASSERT_EQ(errors.size(), 1U) << change << log;
        EXPECT_TRUE(Has(errors[0], "disk full") && !Has(log, "Comparison complete.")) << change << log;
        EXPECT_EQ(stored, 0);
        // The former results stay only while nothing of them is gone.
        EXPECT_EQ(QCResults(parms.databaseFolder).ReadProcessedP1Files(QCType::Compare).size(),
                  change[0] == 'd' ? 1U : 0U);
    }
    // A file in place of the folder makes writing the table fail after the pair has been stored.
    // So the count is 1, but the run must not claim to be complete.
    parms.outputFolder = file1; // no folder
    EXPECT_FALSE(Has(Run(), "Comparison complete."));
    ASSERT_EQ(errors.size(), 1U);
    EXPECT_TRUE(Has(errors[0], "Unable to save CSV file: ")) << errors[0];
    EXPECT_EQ(stored, 1);
}

TEST_F(Compare, GoesOnAfterAPairThatRaises) {
    // A log stream that raises when the pair with five shots reports its count. The exception thus
    // comes out of the middle of the work on that pair and is no error that the process produces
    // itself.
    struct Raising : LogLines {
        using LogLines::LogLines;
        void WriteLine(const std::string &line) override {
            if (Has(line, "Compared 5 shots")) {
                throw std::bad_alloc();
            }
        }
    };
    Write(Ruler().Make(), Moved(Ruler().Make()));
    const std::string bad = project.Write("bad.p190", Ruler{.parms = {.shots = 5, .names = {"BAD"}}}.Make());
    std::string unused;
    // The process exists within Run alone, so the stream is added before its first step, through
    // `running`.
    Run({bad, file1}, {bad, file2}, 10'000, [&](int step) {
        if (step == 0) {
            running->GetLogger()->AddStream(std::make_unique<Raising>(unused));
        }
    });
    ASSERT_EQ(errors.size(), 1U);
    EXPECT_TRUE(errors[0].starts_with("BAD: ")) << errors[0];
    // The pair that raised leaves no results behind, while the next one has all its twelve shots.
    EXPECT_EQ(project.Results(bad, QCType::Compare), Texts());
    EXPECT_EQ(ComparedSPs(), SPs(1001, 1012));
}

using CompareThreads = Compare;

// Comparison and QC each enter a new line into the project's list. Running at the same time they
// must agree on one row, and neither may spoil or block the other's results.
TEST_F(CompareThreads, RunsBesideQCOnTheSameNewLine) {
    Write(Ruler().Make(), Moved(Ruler().Make()));
    project.parms.ClearRunFlags();
    project.parms.feather.run = true;
    for (int round = 0; round < 5; ++round) {
        // Each round begins without databases, so that both sides meet while these are created; a
        // collision that needs luck gets five chances.
        std::filesystem::remove_all(parms.databaseFolder);
        std::filesystem::create_directories(parms.databaseFolder);
        auto qc = std::async(std::launch::async, [this] { return project.Run({file1}); });
        // Waits for the other thread before the checks read what it has stored, and joins both
        // logs for the message.
        const std::string log = Run() + qc.get();
        ASSERT_TRUE(errors.empty() && project.errors.empty()) << log;
        EXPECT_EQ(project.Rows("qc.db", "select count(*) from p1_file"), Texts{"1"});
        EXPECT_EQ(project.Status(file1, QCType::Feather), 2);
        EXPECT_FALSE(project.Results(file1, QCType::Feather).empty());
        ExpectSeries(0, "Radial", 3.606, 12);
    }
}

TEST_F(Compare, SaysWhenTheTestsGiveNoVerdict) {
    Write(Ruler().Make(), Moved(Ruler().Make()));
    const StatTest overDistance{.type = StatTestType::OutOfSpecOverDistance, .max = 1, .parm2 = 100};
    // This item names no pair of the run, so there is nothing that the set could judge.
    StoreTest("A pair of another configuration", overDistance);
    EXPECT_TRUE(Has(Run(), "has no tests for these pairs"));
    // Now the item fits, but a test over distance needs the distances between the shots. Without a
    // stored track these are unknown, and the log has to say so rather than let the test pass for
    // successful.
    StoreTest("Near", overDistance);
    EXPECT_TRUE(Has(Run(), "No verdict for 1 test,"));

    project.parms.ClearRunFlags();
    project.parms.feather.run = true;
    project.Run({file1}); // stores the track
    // With the track the same test reaches a verdict: a Radial of about 3.6 is above the limit of
    // 1 at every shot.
    const std::string log = Run();
    EXPECT_TRUE(Has(log, "has some failures") && !Has(log, "No verdict")) << log;
}

TEST_F(Compare, GivesATrendFromLineToLine) {
    Texts files1, files2;
    for (int right = 1; right <= 3; ++right) {
        const std::string name = "LINE" + std::to_string(right);
        Line line = Ruler{.parms = {.shots = 4, .names = {name}, .azimuth = 0}}.Make();
        // The original is written before the line is moved, and the moved one after. The fixture's
        // files end up as the last pair, from which Run takes its default receivers.
        files1.push_back(file1 = project.Write(name + ".p190", line));
        Survey::MoveLine(line, 0, right, 0);
        files2.push_back(file2 = project.Write(name + "_v2.p190", line));
    }
    Run(files1, files2);
    TrendProcess trend(QCType::Compare, parms.databaseFolder, parms.outputFolder,
                       QCResults(parms.databaseFolder).ReadProcessedP1Files(QCType::Compare),
                       {TrendItemName("Far", "Xline")}, false);
    RunTool(trend);
    // One value for each line, in the order of the lines: the second files lie 1, 2 and 3 to the
    // right, which gives negative Xline values.
    EXPECT_EQ(trend.TakePlotData().series.at(0).values[0], (std::vector<double>{-1, -2, -3}));
}

TEST_F(Compare, LeavesAPairWholeOrNotAtAll) {
    Write(Ruler().Make(), Moved(Ruler().Make()));
    Run();
    const Texts whole = project.Results(file1, QCType::Compare);
    int stopsWithoutResult = 0;
    // Stops the run after each number of steps in turn. Whatever the moment, the database must
    // hold either the complete results, which equal those of the first run, or none.
    for (int steps = 1; steps < 20; ++steps) {
        const std::string log = Run({file1}, {file2}, steps);
        const Texts results = project.Results(file1, QCType::Compare);
        EXPECT_TRUE(results.empty() || results == whole) << steps;
        // Success may be logged exactly when the pair has been stored.
        EXPECT_EQ(Has(log, "Comparison complete."), stored == 1) << steps;
        EXPECT_EQ(QCResults(parms.databaseFolder).ReadProcessedP1Files(QCType::Compare).size(),
                  results.empty() ? 0U : 1U);
        EXPECT_FALSE(Has(Utils::JoinStrings(project.DatabaseFiles(), " "), "unfinished")) << steps;
        stopsWithoutResult += results.empty();
    }
    // Shows that the loop did stop in the middle of the work: with fewer empty outcomes most runs
    // would have finished, and the checks above would prove little.
    EXPECT_GE(stopsWithoutResult, 12);

    // A line break is added to the second file during the comparison. It alters no shot, but
    // results from a file that changed while it was read can't be relied on, so the pair must fail
    // and leave nothing.
    const std::string log = Run({file1}, {file2}, 1000, [&](int step) {
        if (step == 6) {
            std::ofstream(file2, std::ios::app) << "\n";
        }
    });
    ASSERT_EQ(errors.size(), 1U) << log;
    EXPECT_TRUE(Has(errors[0], "b.p190") && !Has(log, "Comparison complete.")) << log;
    EXPECT_EQ(project.Results(file1, QCType::Compare), Texts());
}

TEST_F(Compare, CopiesItsCsvFileOverNoInputAndRunsTheTests) {
    Write(Ruler().Make(), Moved(Ruler().Make()));
    parms.compareParms.acceptanceTests = true;
    parms.compareParms.autoCsvFile = false;
    parms.compareParms.csvFile = project.folder.Path("mine.csv");
    // Without a set there is nothing to test, which the log mentions and which isn't an error.
    EXPECT_TRUE(Has(Run(), "There is no current set of tests"));
    EXPECT_EQ(errors, Texts());
    const std::string table = project.folder.Read("output/a.p190--b.p190.compare.csv");
    EXPECT_EQ(project.folder.Read("mine.csv"), table);
    // With two pairs the chosen file gets both tables, one after the other, while the output
    // folder has a file for each pair.
    Run({file1}, {file2, project.Write("c.p190", Ruler().Make())});
    EXPECT_EQ(project.folder.Read("mine.csv"), table + project.folder.Read("output/a.p190--c.p190.compare.csv"));

    QCProcessPlotStatTestSet set(QCType::Compare);
    set.name = "client's";
    // All twelve shots have a Radial of about 3.606. None is above 4, so Near passes; all are
    // above 3, more than the 2 allowed, so Far fails. These verdicts are stored as 1 and 2.
    for (const auto &[item, limit] : {std::pair("Near", 4.0), std::pair("Far", 3.0)}) {
        set.AddItem(item);
        ASSERT_TRUE(set.AddTest(item, 0, {.test = {StatTestType::TotalOutOfSpec, 0, limit, 2}}));
    }
    AcceptanceTestParms sets(parms.qcParmsDbPath, "metres");
    ASSERT_TRUE(sets.SaveStatTestSet(set) && sets.SetCurrentSetName(QCType::Compare, set.name));
    const std::string input = project.folder.Read("b.p190");
    // The chosen target is now an input of the run. Writing there would destroy survey data, so it
    // has to be refused with the file left as it was.
    parms.compareParms.csvFile = file2;
    const std::string log = Run();
    ASSERT_EQ(errors.size(), 1U);
    EXPECT_TRUE(Has(errors[0], "is one of the input files"));
    EXPECT_EQ(project.folder.Read("b.p190"), input);
    // The refused copy doesn't keep the acceptance tests from running.
    EXPECT_TRUE(Has(log, "Acceptance testing has some failures") && Has(log, "Acceptance tests complete.")) << log;
    EXPECT_EQ(Rows("select result_type from stat_test_result order by plot_idx"), (Texts{"1", "2"}));
}

TEST_F(Compare, LeavesALineNewForQCAndKeepsWhatQCKnows) {
    // The first file gets a folder of its own, so that the watch sees it and not the one it is
    // compared with.
    std::filesystem::create_directories(project.folder.Path("survey"));
    file1 = project.Write("survey/a.p190", Ruler().Make());
    file2 = project.Write("b.p190", Moved(Ruler().Make()));
    Run();
    WatchedFolder folder(project.folder.Path("survey"), parms.databaseFolder);
    // No waiting for the file to settle, so that one scan is enough.
    folder.settleTime = {};
    // The comparison has put the line into the project's list, yet for QC it is still new.
    EXPECT_EQ(ScanForNewFiles(folder, {}, {}).file, file1);

    project.parms.ClearRunFlags();
    project.parms.feather.run = true;
    project.Run({file1});
    // QC on the same line keeps the comparison's results, and below a new comparison keeps the
    // status that QC has set.
    EXPECT_EQ(ComparedSPs(), SPs(1001, 1012));
    Run();
    EXPECT_EQ(project.Status(file1, QCType::Feather), 2);
    EXPECT_EQ(ScanForNewFiles(folder, {}, {}).file, "");
}

// Follows two folders over many checks, with each tick depending on what the ones before have
// seen. A pair is offered once its files have stopped changing and not again after it was
// compared, unless the content changes or the results are gone.
TEST_F(Compare, WatchesAPairUntilItStandsStillAndOffersItOnce) {
    std::filesystem::create_directories(project.folder.Path("1"));
    std::filesystem::create_directories(project.folder.Path("2"));
    MonitoredFolders folders;
    MonitoredFolders::Request request{
        {project.folder.Path("1"), project.folder.Path("2")}, parms.databaseFolder, {}, {}};
    std::string log;
    // Makes one check, collects its log and returns the first file of the pair offered, or an
    // empty text. Joined ticks that equal one path therefore prove that exactly one of them made
    // an offer.
    const auto tick = [&] {
        const MonitoredFolders::Report report = folders.CheckMonitoredFolders(request);
        log += Utils::JoinStrings(report.log, "\n");
        return report.files ? (*report.files)[0].GetFullPathName() : std::string();
    };
    const std::string text = Survey::P190Text(Ruler().Make());
    for (const char *name : {"1/x.zip", "1/y.zip"}) { // namesakes, which share one database
        Survey::WriteZip(project.folder.Path(name), {{"notes.txt", "first"}, {"a.p190", text}});
    }
    // The second folder is still empty, so there is no pair and nothing to log.
    EXPECT_EQ(tick() + tick() + log, "");

    // Half a file, as if it were still being copied: the pair is noticed but not offered. The full
    // text then changes it again, so the next tick has to wait as well.
    file2 = project.folder.Write("2/b.p190", text.substr(0, text.size() / 2));
    EXPECT_EQ(tick(), "");
    EXPECT_TRUE(Has(log, "these will be monitored"));
    project.folder.Write("2/b.p190", text);
    EXPECT_EQ(tick(), "");
    // Both archives match the one file in the second folder and are offered in turn, each a tick
    // after the other has been compared. Sharing a database, the results of one must not hide that
    // the other is still to do.
    for (const char *name : {"1/x.zip", "1/y.zip"}) {
        file1 = tick();
        ASSERT_EQ(file1, App::MakeZipPath(project.folder.Path(name), "a.p190"));
        Run();
        EXPECT_EQ(tick(), "");
    }
    EXPECT_EQ(tick() + tick(), "");
    {
        const SlowFolder server(parms.databaseFolder);
        // Counts the accesses to the folder in one idle check. The databases may lie on a slow
        // server, so a check that finds nothing changed has to manage with a few.
        const int before = SlowFolder::AccessesOfThread();
        EXPECT_EQ(tick(), "");
        EXPECT_LT(SlowFolder::AccessesOfThread() - before, 15) << "no database has changed";
    }

    // Later times with the same content don't make a pair new: it has been compared already.
    for (const char *copy : {"1/y.zip", "2/b.p190"}) { // with new times
        const std::string path = project.folder.Path(copy);
        std::filesystem::last_write_time(path, std::filesystem::last_write_time(path) + std::chrono::hours(1));
    }
    EXPECT_EQ(tick() + tick() + tick(), "");
    std::string changed = text;
    // Changes one digit, which keeps the length, so the content itself has to be noticed. The pair
    // is then watched for two ticks and offered at the third.
    changed[changed.rfind("67")] = '5';
    project.folder.Write("2/b.p190", changed);
    EXPECT_EQ(tick() + tick(), "") << "it is watched";
    EXPECT_EQ(tick(), file1);
    Run();
    EXPECT_EQ(tick() + tick() + tick(), "");

    // As an older version has left it: what is later than the results is new.
    const std::string database = parms.databaseFolder + "/" + QCProject::DatabaseOf(file1, QCType::Compare);
    const auto time = std::filesystem::last_write_time(file2);
    DB::SQLite(database).Execute("drop table file_version");
    // The table of versions is gone, so the times have to decide. The results are a minute younger
    // than the file, and nothing is due. Moved five minutes on, the file is four minutes younger
    // than the results, and the pair is offered once.
    std::filesystem::last_write_time(database, time + std::chrono::minutes(1));
    EXPECT_EQ(tick() + tick() + tick(), "");
    std::filesystem::last_write_time(file2, time + std::chrono::minutes(5));
    EXPECT_EQ(tick() + tick() + tick(), file1);
    Run();
    EXPECT_EQ(tick() + tick() + tick(), "");

    Texts deleted;
    // Without the comparison databases the pairs count as new again, but a line that has failed is
    // held back for as long as the request lists it. Once the list is empty, the pair is watched
    // for one tick and then offered.
    ASSERT_TRUE(QCResults(parms.databaseFolder).DeleteCompareDatabases(deleted));
    request.failedLines = {"1001P001"};
    EXPECT_EQ(tick() + tick(), "");
    request.failedLines.clear();
    EXPECT_EQ(tick(), "");
    EXPECT_NE(tick(), "");

    EXPECT_EQ(tick(), "");
    // Compares the pair of the other archive, which hasn't been offered since the databases were
    // deleted. The watch has to notice these results and drop the pair with a note in the log
    // instead of offering it.
    file1 = App::MakeZipPath(project.folder.Path("1/x.zip"), "a.p190");
    Run(); // by hand, or in another window, while it is watched
    EXPECT_EQ(tick(), "");
    EXPECT_TRUE(Has(log, "has been compared meanwhile")) << log;
}
