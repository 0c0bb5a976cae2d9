/*
 * Runs acceptance tests and trends on the stored results of generated survey lines, then checks
 * verdicts, line status, reports and what survives a failure. The fixture sets up a project,
 * stores a named set of tests and makes it current; a QC run or a directly built process then
 * judges the series point by point. Verdicts are read from the line's database and summaries from
 * qc.db. Other tests cover the storage of test sets, trend sets and node configurations, which
 * share one parameter database.
 */
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "qc/acceptance/acceptance_test_parms.h"
#include "qc/acceptance/acceptance_test_process.h"
#include "qc/acceptance/taste_config.h"
#include "qc/acceptance/taste_names.h"
#include "qc/acceptance/trend_process.h"
#include "qc/config/config_node_store.h"
#include "tests/qc/run/qc_project.h"
#include "tests/support/refused_change.h"
#include "tests/survey/line_faults.h"
#include "tests/tools/tool_run.h"

#include <algorithm>

#include <gtest/gtest.h>

using namespace Domain;
using enum StatTestType;
using Texts = std::vector<std::string>;

namespace {

// Positions of the series within a plot; a test is attached to an item name and one of these
// numbers.
constexpr int Radial = 0, Xline = 1, Inline = 2;

bool Has(const std::string &text, const std::string &part) { return Utils::ContainsText(text, part); }

struct Entry {
    std::string item;
    int series;
    StatTest test;
};

// An item may occur in several entries: adding it again makes no second item, and its tests keep
// the order of the entries. The apostrophe in the name checks that names reach the database
// properly quoted.
QCProcessPlotStatTestSet MakeSet(QCType type, const std::vector<Entry> &entries) {
    QCProcessPlotStatTestSet set(type);
    set.name = "client's";
    for (const auto &[item, series, test] : entries) {
        set.AddItem(item);
        EXPECT_TRUE(set.AddTest(item, series, {.test = test}));
    }
    return set;
}

// Limits runs to offsets and nodes, so that a test sees just the results it asks about. Acceptance
// tests have to be switched on for a data type by Use or by hand.
class Acceptance : public testing::Test {
  protected:
    Acceptance() {
        project.parms.ClearRunFlags();
        project.parms.offsets.run = project.parms.nodes.run = true;
    }

    // Stores the set under a fixed name, so a second call for the same type replaces the first.
    // The flag stays on until a test clears it. ASSERT_TRUE leaves this helper alone on failure,
    // not the calling test.
    void Use(QCType type, const std::vector<Entry> &entries) {
        ASSERT_TRUE(sets.SaveStatTestSet(MakeSet(type, entries)) && sets.SetCurrentSetName(type, "client's"));
        QCParms &parms = project.parms;
        (type == QCType::Offsets ? parms.offsets.acceptanceTests
         : type == QCType::Nodes ? parms.nodes.acceptanceTests
                                 : parms.streamerDepths.acceptanceTests) = true;
    }
    std::string NodeName(const std::string &path, int plot) {
        return project.Rows(QCProject::DatabaseOf(path, QCType::Nodes), "select name from plot order by idx").at(plot);
    }
    // Gives one text per test, with the result type and the count joined by a bar. In these tests
    // 1 is a pass, 2 a failure, 3 a test without enough length to judge and 0 a series of gaps.
    Texts Verdicts(const std::string &path, QCType type) {
        return project.Rows(QCProject::DatabaseOf(path, type),
                            "select result_type, num_failures from stat_test_result order by id");
    }
    Texts Summaries() { return project.Rows("qc.db", "select result_type from stat_test_summary order by test_id"); }
    // Changes stored results behind the program's back, to create values that the generated lines
    // do not contain.
    void Execute(const std::string &database, const std::string &sql) {
        DB::SQLite(project.parms.databaseFolder + "/" + database, DB::OpenMode::ReadWrite).Execute(sql);
    }
    std::vector<P1FileDetails> RunLines(int count) {
        std::vector<P1FileDetails> lines;
        for (int i = 1; i <= count; ++i) {
            Ruler ruler;
            ruler.parms.names = {Utils::StrFormat("100%dP00%d", i, i)};
            const std::string path = project.AddLine(ruler);
            project.Run({path});
            lines.push_back(project.Details(path));
        }
        return lines;
    }

    // The project must be declared before the sets, because members are initialised in this order
    // and the sets take their database path from it.
    QCProject project;
    AcceptanceTestParms sets{project.parms.qcParmsDbPath, "metres"};
    const StatTest passing{TotalOutOfSpec, 251, 252}; // the source is 251.2 m from the vessel
    // At 251.2 m each point lies above 250, so 100 percent are out of spec where 50 are allowed.
    const StatTest failing{PercentOutOfSpec, 0, 250, 50};
};

} // namespace

TEST_F(Acceptance, OneTestPassesOneFailsAndOneFindsTheLineTooShort) {
    const std::string path = project.AddLine({});
    // The window of 1000 m is longer than the line, so this test can't be judged, although its six
    // points are out of spec.
    const StatTest tooLong{OutOfSpecOverDistance, 0, 250, 0, 1000};
    Use(QCType::Offsets, {{"Layback", Radial, passing}, {"Layback", Radial, tooLong}});
    std::string log = project.Run({path});
    // A test that can't be judged does not spoil the line as long as another one passes.
    EXPECT_EQ(project.Status(path, QCType::Offsets), 2) << log;
    EXPECT_TRUE(Has(log, "Running acceptance tests for Offsets") && Has(log, "offsets.acc_test.html")) << log;

    Use(QCType::Offsets, {{"Layback", Radial, passing}, {"Layback", Radial, tooLong}, {"Layback", Radial, failing}});
    ASSERT_TRUE(QCResults(project.parms.databaseFolder).PurgeStatTestResults({}));
    project.Run({path});
    EXPECT_EQ(project.errors, Texts());
    // One failing test is enough to turn the line to 1. Nodes were not tested and keep the 2 of a
    // plain QC run.
    EXPECT_EQ(project.Status(path, QCType::Offsets), 1);
    EXPECT_EQ(project.Status(path, QCType::Nodes), 2);
    EXPECT_EQ(Verdicts(path, QCType::Offsets), (Texts{"1|0.0", "3|6.0", "2|100.0"}));
    EXPECT_EQ(Summaries(), (Texts{"1", "3", "2"}));
    const std::string report = project.folder.Read("reports/1001P001.p190.offsets.acc_test.txt");
    for (const std::string &part :
         {std::string("Data type: P1 OFFSETS"), std::string("Shots: 1001 to 1012"),
          Utils::StrFormat("%-41s%-20s       0         250    %-60s   100.0 %%  FAIL", "Layback", "Radial",
                           "Percent out of spec for whole dataset must be <= 50.0"),
          std::string("       6    DISTANCE")}) {
        EXPECT_TRUE(Has(report, part)) << part << "\n" << report;
    }

    // Without tests the status goes back to 2, and the summaries of the previous run have to
    // disappear, since they judged results that have been replaced.
    project.parms.offsets.acceptanceTests = false;
    project.Run({path});
    EXPECT_EQ(project.Status(path, QCType::Offsets), 2);
    EXPECT_EQ(Summaries(), Texts()) << "the verdicts on the old results must go with them";
}

TEST_F(Acceptance, APointGoesByItsOwnShot) {
    // Shot numbers that rise and fall must give the same verdicts; a point matched to the wrong
    // shot would change its distance or its time.
    for (const int step : {1, -1}) {
        Ruler ruler;
        ruler.parms.names = {step > 0 ? "1001P001" : "1002P002"};
        ruler.parms.spStep = step;
        const std::string path = project.AddLine(ruler);
        project.Run({path});
        // The source fires six times, every 50 m and 20 s; its series begin with the second.
        const std::string source = NodeName(path, QCProject::Source1);
        StatTest rate{TotalOutOfSpec, -2.5, 2.5};
        rate.data_value_type = StatTestDataValueType::RateOfChange;
        // The range 0 to 0 puts the points out of spec on purpose, so the count shows how many fit
        // in the window. At 50 m apart, 100 m hold 3 points and 200 m hold 5, both ends included.
        // The limit of 9 lets both tests pass.
        Use(QCType::Nodes, {{source, Xline, {OutOfSpecOverDistance, 0, 0, 9, 100}},
                            {source, Xline, {OutOfSpecOverDistance, 0, 0, 9, 200}},
                            {source, Inline, rate}});
        project.Run({path});
        EXPECT_EQ(Verdicts(path, QCType::Nodes), (Texts{"1|3.0", "1|5.0", "1|0.0"})) << step;
    }
}

TEST_F(Acceptance, GapsOfAMagnitudeAreNotOutOfSpecAndASeriesOfGapsIsNotDone) {
    const std::vector<P1FileDetails> lines = RunLines(1);
    const std::string path = lines[0].GetFullPathName(), database = QCProject::DatabaseOf(path, QCType::Offsets);
    // Blanks one whole series and the point with index 2 of the others. Taken as a magnitude, such
    // a gap would be a huge positive number and fail the range of exactly 25.
    Execute(database, "update series_data set val = -999999999.9 where plot_series_hash = 0 or point_idx = 2");
    // The process is started directly on the stored results, so it reads the values edited above.
    AcceptanceTestProcess run(
        project.parms.databaseFolder, project.parms.reportFolder, QCType::Offsets, "metres",
        MakeSet(QCType::Offsets, {{"Layback", Radial, passing}, {"Layback", Xline, {TotalOutOfSpec, 25, 25}}}), lines);
    RunTool(run);
    // The series of gaps gets 0 instead of a pass, and the single gap in the other series adds no
    // failure.
    EXPECT_EQ(Verdicts(path, QCType::Offsets), (Texts{"0|0.0", "1|0.0"}));
}

TEST_F(Acceptance, ALineWhoseTestsCanNotBeStoredOrReadDoesNotCount) {
    const std::string path = RunLines(1)[0].GetFullPathName();
    project.parms.offsets.acceptanceTests = true;
    // Having no set is logged as an error, but the line keeps the status of its QC.
    EXPECT_TRUE(Has(project.Run({path}), "Errors found when initialising acceptance tests for Offsets"));
    EXPECT_EQ(project.Status(path, QCType::Offsets), 2) << "there merely is no set";

    // This set exists but names a pair the line does not have. Unlike a missing set, this gives 3,
    // so the line can't pass for tested.
    Use(QCType::Offsets, {{"Another pair", Radial, passing}});
    EXPECT_TRUE(Has(project.Run({path}), "The current set has no tests for these pairs, so nothing is tested."));
    EXPECT_EQ(project.Status(path, QCType::Offsets), 3) << "nothing was tested";
    // The window of 100 km can't be filled. As the only test it leaves the line without a verdict,
    // unlike in the first test, where another one passed.
    Use(QCType::Offsets, {{"Layback", Radial, {OutOfSpecOverDistance, 0, 0, 9, 100'000}}});
    EXPECT_TRUE(Has(project.Run({path}), "No verdict for 1 test,"));
    EXPECT_EQ(project.Status(path, QCType::Offsets), 3) << "the line is too short";

    Use(QCType::Offsets, {{"Layback", Radial, passing}});
    std::filesystem::remove(project.folder.Path("reports/1001P001.p190.offsets.acc_test.html"));
    // A directory with something in it takes the place of the report, so the file can't be written
    // there. That is one error, and the verdicts still count.
    std::filesystem::create_directories(project.folder.Path("reports/1001P001.p190.offsets.acc_test.html/x"));
    project.Run({path});
    EXPECT_EQ(project.errors.size(), 1u);
    EXPECT_EQ(project.Status(path, QCType::Offsets), 2) << "a report costs no results";

    // Here it is the storing of the summaries that fails. The status must fall to 0, because the
    // verdicts are not complete.
    const RefusedChange refused("insert on stat_test_summary");
    EXPECT_FALSE(Has(project.Run({path}), "All processing complete."));
    EXPECT_EQ(project.Status(path, QCType::Offsets), 0);

    // The parameter database is now plain text. Failing to read it must not look like having no
    // set, which would leave the status at 2.
    project.folder.Write("database/qc_parms.db", std::string(5000, 'x'));
    project.Run({path});
    EXPECT_EQ(project.Status(path, QCType::Offsets), 0);
    std::vector<int> ids;
    EXPECT_FALSE(sets.ReadAllStatTestIds(ids));
}

TEST_F(Acceptance, ABatchSkipsALineWithoutResultsAndKeepsOldVerdictsAfterACancel) {
    std::vector<P1FileDetails> lines = RunLines(2);
    // The line without results goes between the two good ones, so the batch has to carry on after
    // an error to reach 1002P002.
    lines.emplace(lines.begin() + 1)->SetFullPathName("/lost.p190");
    const auto batch = [&](const StatTest &test) {
        return AcceptanceTestProcess(project.parms.databaseFolder, project.parms.reportFolder, QCType::Offsets,
                                     "metres", MakeSet(QCType::Offsets, {{"Layback", Radial, test}}), lines);
    };
    AcceptanceTestProcess whole = batch(passing);
    RunTool(whole);
    EXPECT_EQ(whole.GetErrors(), Texts{"Unable to read Offsets averages for: lost.p190\n"});
    // One separator belongs to each line that was judged, so the lost line must not add a third.
    EXPECT_EQ(std::ranges::count(whole.GetReportLines(), "\n\n\n"), 2);
    EXPECT_EQ(std::ranges::count(whole.GetReportLines(), "Line: 1002P002"), 1);

    AcceptanceTestProcess stopped = batch(failing);
    // Interrupts the batch while it works. Its test would fail, so a stored verdict from this run
    // would show as 2.
    RunTool(stopped, 3, [&](int step) { step == 2 && stopped.CanCancel(); });
    EXPECT_EQ(stopped.GetReportLines(), Texts{"\n\n\n"});
    // The verdict of the earlier batch is still there: stopping must not leave the line half
    // replaced.
    EXPECT_EQ(Verdicts(lines[0].GetFullPathName(), QCType::Offsets), Texts{"1|0.0"});
    EXPECT_FALSE(Utils::FileExists(project.folder.Path("reports/1001P001.p190.offsets.acc_test.txt")));
}

TEST_F(Acceptance, ANamesakeWithoutResultsLeavesTheReportAlone) {
    std::vector<P1FileDetails> lines = RunLines(1);
    // Reports are named after the file without its folder, so both entries share one report name.
    // The second has no results, and its error must not remove or overwrite the report of the
    // first.
    lines.emplace_back().SetFullPathName(project.folder.Path("reprocessed/" + lines[0].GetFileName()));
    AcceptanceTestProcess batch(project.parms.databaseFolder, project.parms.reportFolder, QCType::Offsets, "metres",
                                MakeSet(QCType::Offsets, {{"Layback", Radial, passing}}), lines);
    RunTool(batch);
    EXPECT_TRUE(batch.HasErrors());
    EXPECT_TRUE(Has(project.folder.Read("reports/1001P001.p190.offsets.acc_test.txt"), "PASS"));
}

TEST_F(Acceptance, SetsAreReplacedWholeOrNotAtAll) {
    // The list starts with an entry to show that reading an empty database clears it and still
    // succeeds.
    std::vector<int> ids{1};
    EXPECT_TRUE(sets.ReadAllStatTestIds(ids) && ids.empty());
    QCProcessPlotStatTestSet set = MakeSet(QCType::Offsets, {{"b", 3, passing}, {"a", 0, failing}, {"b", 3, failing}});
    // Differs from "a" in case alone and has no tests; it must be kept as an item of its own.
    set.AddItem("A");
    // Three refusals: a series beyond the last index 3, an item that was not added, and a negative
    // item index.
    EXPECT_FALSE(set.AddTest("a", 4, {}) || set.AddTest("c", 0, {}) || set.SetSeriesTests(-1, 0, {}));
    // Takes id 1 for another data type, which must survive the saving and deleting of the offsets
    // set below.
    ASSERT_TRUE(sets.SaveStatTestSet(MakeSet(QCType::Nodes, {{"n", 9, passing}})));
    // The first save uses ids 2 to 4. The second replaces those tests and gets 5 to 7, so an id is
    // not used again for a different test.
    ASSERT_TRUE(sets.SaveStatTestSet(set) && sets.SaveStatTestSet(set));
    EXPECT_TRUE(sets.ReadStatTestIds(QCType::Offsets, ids));
    EXPECT_EQ(ids, (std::vector{5, 6, 7}));
    // The first row is the nodes test and the second the passing test of "b", so this is the
    // failing one. Its sort order 1 counts within the item and series.
    EXPECT_EQ(project.Rows("qc_parms.db", "select item_name, series_idx, sort_order, description from stat_test")[2],
              "b|3|1|Percent out of spec for whole dataset must be <= 50.0; Min=0,Max=250");
    EXPECT_EQ(project.Rows("qc_parms.db", "select uom from stat_test_series where qc_type = 0"),
              (Texts{"metres", "metres", "metres", "Degrees"}));

    TasteConfig trends(project.parms.qcParmsDbPath);
    // The items are deliberately not in alphabetical order, because their order must survive
    // storage.
    ASSERT_TRUE(trends.SaveTrendConfigSet(QCType::Offsets, "it's", {"z  Xline", "a  Radial"}));
    ASSERT_TRUE(trends.SetCurrentTrendConfigSet(QCType::Offsets, "it's"));
    // Saving a set does not make it the current one, and choosing a trend set must not affect the
    // choice of the acceptance set.
    EXPECT_EQ(sets.ReadCurrentSetName(QCType::Offsets), "");
    // Refuses the inserts while both sets are being replaced. Replacing removes the old content as
    // well, so a failure here must bring that back, which the reads below confirm.
    const RefusedChange noTest("insert on stat_test"), noItem("insert on trend_config_item");
    EXPECT_FALSE(sets.SaveStatTestSet(MakeSet(QCType::Offsets, {{"other", 0, passing}})));
    EXPECT_FALSE(trends.SaveTrendConfigSet(QCType::Offsets, "it's", {"other"}));
    EXPECT_TRUE(Has(trends.LastError(), "full"));

    QCProcessPlotStatTestSet read;
    ASSERT_TRUE(sets.ReadStatTestSet(QCType::Offsets, "client's", read));
    EXPECT_EQ(read.ItemNames(), (Texts{"b", "a", "A"}));
    EXPECT_EQ(read.TestIds(), ids);
    // Item 0 is "b" and series 3 holds its two tests, which are listed on separate lines in the
    // order they were added.
    EXPECT_EQ(read.ShortCriteriaText(0, 3, "metres"),
              " Total out spec <= 0; 251<x<252\n Percent out spec must be <= 50.0; 0<x<250");
    Texts items;
    EXPECT_TRUE(
        trends.ReadTrendConfigItems(QCType::Offsets, trends.ReadCurrentTrendConfigSetName(QCType::Offsets), items));
    EXPECT_EQ(items, (Texts{"z  Xline", "a  Radial"}));

    ASSERT_TRUE(sets.DeleteStatTestSet(QCType::Offsets, "client's"));
    EXPECT_FALSE(sets.StatTestSetExists(QCType::Offsets, "client's"));
    // The nodes test is left, so deleting a set takes its own tests and no others.
    EXPECT_TRUE(sets.ReadAllStatTestIds(ids));
    EXPECT_EQ(ids, std::vector{1});
}

TEST_F(Acceptance, TheFirstFileSetsTheReferenceStreamers) {
    Ruler longer;
    longer.parms.names = {"1002P002"};
    // Gives the second line a different streamer layout, so that it can't match the reference
    // taken from the first.
    longer.parms.groups = 15;
    const std::string first = project.AddLine({}), mismatch = "Streamers in file do not match";
    EXPECT_TRUE(Has(project.Run({first}), "No reference streamers found"));
    EXPECT_TRUE(Has(project.Run({project.AddLine(longer)}), mismatch));
    // The first file still fits, so the mismatch in between did not replace the reference.
    const std::string log = project.Run({first});
    EXPECT_FALSE(Has(log, mismatch) || Has(log, "No reference streamers found")) << log;
}

TEST_F(Acceptance, ATrendTakesMagnitudesAndLeavesOutWhatALineLacks) {
    std::vector<P1FileDetails> lines = RunLines(3);
    // As magnitudes, -10 to 2 passes through zero and becomes 0 to 10, and -7 to -3 turns round
    // into 3 to 7. The last maximum is far beyond a plausible value and makes its line unusable.
    const char *ranges[] = {"min = -10, max = 2", "min = -7, max = -3", "min = 1, max = 2e10"};
    for (int i = 0; i < 3; ++i) {
        Execute("qc.db",
                Utils::StrFormat("update series_summary set mean = -4.0004, %s where series = 1 and plot_id in "
                                 "(select id from plot where line_id = %d)",
                                 ranges[i], lines[i].id));
    }
    lines.emplace_back().SetFullPathName("/lost.p190");
    const Texts items = {TrendItemName("Layback", "Xline"), TrendItemName("No, where", "Radial")};
    // Two lines are below the minimum of three, so the process reports an error and writes no
    // file.
    TrendProcess refused(QCType::Offsets, project.parms.databaseFolder, project.parms.outputFolder,
                         {lines[0], lines[1]}, items, true);
    RunTool(refused);
    EXPECT_EQ(refused.GetErrors(), Texts{"Minimum 3 lines required for trend plot"});
    EXPECT_FALSE(Utils::FileExists(project.folder.Path("output/Offset Trends.csv")));

    TrendProcess trend(QCType::Offsets, project.parms.databaseFolder, project.parms.outputFolder, lines, items, true);
    RunTool(trend);
    EXPECT_EQ(trend.GetAllMessages(), Texts{"Unable to open data file for : lost.p190"});
    const TrendPlotData data = trend.TakePlotData();
    EXPECT_EQ(data.series[0].values[0], (std::vector{4., 4., 4., NoValue}));
    // Smallest magnitudes, not the magnitudes of the minima: a range across zero gives 0, and -7
    // to -3 gives 3.
    EXPECT_EQ(data.series[0].values[1], (std::vector{0., 3., 1., NoValue}));
    // The third line is left out because of its maximum and the fourth because it has no results,
    // each with a status of its own.
    EXPECT_EQ(data.series[0].statuses, (std::vector{3, 3, 0, 4}));
    EXPECT_EQ(data.series[1].statuses, (std::vector{0, 0, 0, 4}));
    // The averages use the two lines with status 3: the minima 0 and 3 give 1.5, the maxima 10 and
    // 7 give 8.5. The pair that no line has keeps its row but gets no numbers, and its comma
    // forces quotes around the name.
    EXPECT_EQ(project.folder.Read("output/Offset Trends.csv"),
              ",Mean,,,Min,,,Max,,\r\n,Mean,Min,Max,Mean,Min,Max,Mean,Min,Max\r\n"
              "Layback  Xline ABS,4.0,4.0,4.0,1.5,0.0,3.0,8.5,7.0,10.0\r\n\"No, where  Radial\"\r\n");
}

TEST_F(Acceptance, ThePointsOfAStreamerAreItsReceivers) {
    constexpr int MaxDepth = 2;
    Survey::Line line = Ruler().Make();
    // Deepens three of the twelve receivers of streamer 2 in different shots. The series holds the
    // greatest depth of a receiver over the line, so a single shot is enough to put its point out
    // of spec.
    for (const int receiver : {6, 7, 11}) { // each in one shot of twelve, which the check itself lets pass
        Survey::DeepenReceiver(line, 2, receiver, 1000 + receiver, 1.5);
    }
    project.parms.ClearRunFlags();
    project.parms.streamerDepths.run = true;
    for (const std::string format : {"p190", "p111"}) {
        SCOPED_TRACE(format);
        const std::string path = project.Write("1001P001." + format, line);
        // The first run has to supply the plot names before tests can refer to them. Use left the
        // flag on for the previous format, so it is cleared here.
        project.parms.streamerDepths.acceptanceTests = false;
        project.Run({path});
        ASSERT_EQ(project.Status(path, QCType::StreamerDepth), 2);
        Texts names = project.Rows(QCProject::DatabaseOf(path, QCType::StreamerDepth), "select name from plot");
        // Sorting by name gives the untouched streamer first and the deepened one second,
        // whichever way the plots were stored.
        std::ranges::sort(names);

        Use(QCType::StreamerDepth, {{names.at(0), MaxDepth, {TotalOutOfSpec, 7, 9}},
                                    {names.at(1), MaxDepth, {PercentOutOfSpec, 7, 9, 20}},
                                    {names.at(1), MaxDepth, {ConsecutiveOutOfSpec, 7, 9, 2}},
                                    {names.at(1), MaxDepth, {OutOfSpecOverDistance, 7, 9, 0, 50}}});
        project.Run({path});
        Texts verdicts = Verdicts(path, QCType::StreamerDepth);
        std::ranges::sort(verdicts);
        // Three of 12 receivers are 25 percent, above the allowed 20. Receivers 6 and 7 are
        // neighbours and 11 stands alone, so the longest run is 2, which the limit allows. The
        // test over a distance counts three points but reaches no verdict.
        EXPECT_EQ(verdicts, (Texts{"1|0.0", "1|2.0", "2|25.0", "3|3.0"}));
        EXPECT_EQ(project.Status(path, QCType::StreamerDepth), 1);
        const std::string report = project.folder.Read("reports/1001P001." + format + ".strmr_depth.acc_test.txt");
        EXPECT_TRUE(Has(report, "Data type: P1 STREAMER DEPTHS") && Has(report, "Receivers: 1 to 12")) << report;
    }
}

TEST_F(Acceptance, TheNamesOfAConfigurationAreThoseOfItsPlots) {
    const std::string database = project.parms.qcParmsDbPath;
    EXPECT_EQ(ReadPlotConfigNames(QCType::Nodes, database), Texts());
    // The line is processed with the project's configurations before they are saved, so its plots
    // can be compared with the stored names below.
    const std::string path = RunLines(1)[0].GetFullPathName();

    ConfigNodeSet &nodes = project.configs.nodes;
    nodes.name = "nodes";
    ConfigNodeMappingSet &pairs = project.configs.pairs;
    pairs.name = "pairs";
    ASSERT_TRUE(ConfigNodeDBManager(QCType::Nodes, database).SaveConfigNodeSet(nodes));
    ASSERT_TRUE(ConfigNodeDBManager(QCType::Offsets, database).SaveConfigNodeMappingSet(pairs));

    const auto plots = [&](QCType type) {
        return project.Rows(QCProject::DatabaseOf(path, type), "select name from plot order by idx");
    };
    EXPECT_EQ(ReadPlotConfigNames(QCType::Nodes, database), Texts{"nodes"});
    EXPECT_EQ(ReadPlotConfigNames(QCType::Offsets, database), Texts{"pairs"});
    EXPECT_EQ(ReadPlotConfigNames(QCType::Compare, database), Texts());
    // Both sides are compared in order, so a test set built from the configuration refers to plots
    // under exactly the names the run gives them.
    EXPECT_EQ(ReadConfigNodeNames(QCType::Nodes, database, "nodes"), plots(QCType::Nodes));
    EXPECT_EQ(ReadConfigNodePairNames(QCType::Offsets, database, "pairs"), plots(QCType::Offsets));
    // A name belongs to its data type: the pairs stored for offsets are not found among the nodes.
    EXPECT_EQ(ReadConfigNodeNames(QCType::Nodes, database, "pairs"), Texts());
}
