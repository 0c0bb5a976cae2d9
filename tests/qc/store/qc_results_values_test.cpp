/*
 * Checks how the plot values of a line get from single shots into a database and back. After
 * OpenLineResultsForFile the shots are handed over one by one, and a save, either in one call or
 * as begin, wait and end, writes them to a database of their own and lists the plots and summaries
 * in qc.db. A save that fails or is discarded must leave nothing in either place. The reading
 * tests then try selections, stops, older contents and namesakes, and the last two check
 * arithmetic without a folder.
 */
#include "qc/store/db/line_values_writer.h"
#include "qc/store/qc_results_summary.h"
#include "tests/qc/store/store_folder.h"
#include "tests/support/full_disk.h"

#include <algorithm>
#include <numeric>
#include <random>

using namespace Domain;
using namespace std::chrono_literals;

namespace {

// Keeps the reported progress as one text and, with stop set, asks the store to break off.
struct Progress : QCResultsObserver {
    std::string calls;
    bool stop = false;

    void ProgressStarted() override { calls += "start "; }
    void ProgressChanged(int percent) override { calls += std::to_string(percent) + ' '; }
    void ProgressFinished() override { calls += "end"; }
    bool StopRequested() override { return stop; }
};

struct QCResultsThreads : StoreFolder {
    const std::string name = "a.p190.offsets.db";
    // Registered while the fixture is built, so qc.db and row 1 exist in each test. The database
    // name has the last part of the member alone, without night/.
    P1FileDetails file = Register("/data/it's.zip", "night/a.p190");
    QCOffsetsResults results;

    // Three pairs at three shots. A series has 10 x pair + series + (1, 2, 4); "B" lacks the first shot, and its Xline
    // has a gap.
    void Collect() {
        results.shots = {{1001, 123, 45296.0625}, {1002, 123, 45300.063}, {1003, 123, 45306.563}};
        results.items.assign(3, {});
        ASSERT_TRUE(store.OpenLineResultsForFile(file, results)) << store.LastError();
        for (int index = 0; index < 3; ++index) {
            ProcessShotData shot(results, index);
            for (int pair = 0; pair < 3; ++pair) {
                if (pair == 1 && index == 0) {
                    continue;
                }
                results.items[pair].name = std::string(1, static_cast<char>('A' + pair));
                double values[4];
                for (int series = 0; series < 4; ++series) {
                    // C, the third pair, for example has 20 + 3 + 4 = 27 for Azimuth, series 3, at
                    // the last shot.
                    values[series] =
                        pair == 1 && index == 1 && series == 1 ? NoValue : 10 * pair + series + (1 << index);
                    results.items[pair].seriesStats[series].Add(values[series]);
                }
                shot.Add(pair, values);
            }
            store.SaveShotData(shot);
        }
    }

    // Enough for large pages, and for the save to take a moment.
    void CollectMany() {
        // 200 pairs at 250 shots with four series make 200,000 values; the four of a point add up
        // to 1, which gives 50,000 in total.
        results.items.assign(200, {});
        results.shots.assign(250, {});
        ASSERT_TRUE(store.OpenLineResultsForFile(file, results));
        for (int index = 0; index < 250; ++index) {
            ProcessShotData shot(results, index);
            for (int pair = 0; pair < 200; ++pair) {
                shot.Add(pair, {0.1, 0.2, 0.3, 0.4});
            }
            store.SaveShotData(shot);
        }
    }

    void ExpectNoTrace() {
        EXPECT_EQ(Files(), "qc.db");
        EXPECT_EQ(Sql("qc.db", "select id from plot union select plot_id from series_summary"), "");
    }
};

} // namespace

TEST_F(QCResultsThreads, TheWriterGivesTheRowsOfPlainInserts) {
    for (const std::size_t memory : {100, 5000, 1'000'000}) {
        SCOPED_TRACE(memory);
        const std::string plain = "plain" + std::to_string(memory);
        DB::SQLite database(folder.Path(plain));
        database.ExecuteScript("create table plot_shot (p integer, s integer); create table series_data (h integer, s "
                               "integer, v real); begin");
        DB::SQLiteQuery insertValue = database.Prepare("insert into series_data values (?, ?, ?)");
        LineValuesWriter writer(folder.Path(name), 4, memory);

        // The seed is set anew in each round, so the same data meets each memory size. The first
        // 30 shots come in order and the last ten shuffled.
        std::mt19937 random(3);
        std::vector<int> shots(40);
        std::iota(shots.begin(), shots.end(), 0);
        std::shuffle(shots.begin() + 30, shots.end(), random);
        for (const int index : shots) {
            ProcessShotData shot(results, index);
            for (int plot = 12; plot >= 0; --plot) {
                // Leaves gaps of three kinds: a whole plot, a whole shot and single points.
                if (plot == 5 || index == 7 || random() % 5 == 0) {
                    continue;
                }
                double values[4];
                for (int series = 0; series < 4; ++series) {
                    values[series] = random() % 9 == 0 ? NoValue : random() / 1000.0;
                    insertValue.Reset();
                    insertValue.Bind(plot * 100 + series);
                    insertValue.Bind(index);
                    insertValue.Bind(values[series]);
                    database.ExecuteQuery(insertValue);
                }
                database.Execute("insert into plot_shot values (" + std::to_string(plot) + ',' + std::to_string(index) +
                                 ')');
                shot.Add(plot, values);
            }
            writer.Add(shot);
        }
        database.Execute("commit");
        ProcessDBRows rows;
        // The writer learns of the plots after it has the values; 5 and 13 are among them although
        // they have no points.
        for (int plot = 0; plot < 14; ++plot) {
            rows.plots.push_back({plot, "P"});
        }
        writer.Start(rows);
        writer.Finish();
        writer.PutInPlace();

        // The writer's rows are read without a sort and the plain ones with it, so the order
        // within the file is compared too.
        EXPECT_EQ(Sql(name, "select * from plot_shot"), Sql(plain, "select * from plot_shot order by 1, 2"));
        EXPECT_EQ(Sql(name, "select * from series_data"), Sql(plain, "select * from series_data order by 1, 2"));
        EXPECT_EQ(Sql(name, "pragma integrity_check"), "ok");
    }
}

TEST_F(QCResultsThreads, ResultsAreListedOnlyOnceTheyAreWhole) {
    ASSERT_TRUE(store.WriteSeriesTable("feet"));
    EXPECT_EQ(Sql("qc.db", "select count(*) from series"), "30");
    EXPECT_EQ(Sql("qc.db", "select uom from series where qc_type = 1 and idx > 4"), "Degrees;feet;Seconds;Knots;feet");
    Collect();
    store.BeginSaveProcessResults(results, {{0, 2, StatTestState::Fail, 3}, {0, 0, StatTestState::Pass, 0}});
    // The save may still be running, so it must no longer depend on these results once
    // BeginSaveProcessResults has returned.
    results.Reset();
    while (!store.WaitForSave(10ms)) {
    }
    EXPECT_EQ(store.GetSavePercent(), 100);
    // At 100 percent the values are written, but nothing is listed before EndSaveProcessResults.
    EXPECT_TRUE(store.ReadAllProcessedP1Files(true).empty());
    EXPECT_EQ(Sql("qc.db", "select * from plot"), "");

    ASSERT_TRUE(store.EndSaveProcessResults()) << store.LastError();
    EXPECT_EQ(Files(), name + " qc.db");
    EXPECT_EQ(Sql(name, "select * from p1_file"), "1,0,7,1001P007,/data/it's.zip > night/a.p190,");
    EXPECT_EQ(Sql(name, "select * from shot limit 1"), "0,1001.0,123,45296.063");
    EXPECT_EQ(Sql(name, "select * from series"), "0,Radial,feet;1,Xline,feet;2,Inline,feet;3,Azimuth,Degrees");
    EXPECT_EQ(Sql("qc.db", "select * from plot"), "1,1,0,0,A;2,1,0,1,B;3,1,0,2,C");
    EXPECT_EQ(Sql("qc.db", "select * from series_summary limit 1"), "1,0,2.333333,1.0,4.0,1.527525");
    // Stored in the order given, plot 2 first, while the details below come by plot, A before C. B
    // has no result and is left out.
    EXPECT_EQ(Sql(name, "select * from plot_result"), "1,2,2,3;2,0,1,0");
    std::vector<QCProcessPlotResultDetails> details;
    ASSERT_TRUE(store.ReadPlotResultDetails(file, QCType::Offsets, details));
    EXPECT_EQ(details.at(0).name + details.at(1).name, "AC");
    EXPECT_EQ(details[1].num_failures, 3);
}

TEST_F(QCResultsThreads, ADiscardedSaveLeavesNothing) {
    CollectMany();
    store.BeginSaveProcessResults(results);
    // Waits until the save has got somewhere or has ended, so that the discard meets work already
    // begun.
    while (store.GetSavePercent() == 0 && !store.WaitForSave(1ms)) {
    }
    store.DiscardLineResults();
    EXPECT_FALSE(store.EndSaveProcessResults());
    ExpectNoTrace();
}

TEST_F(QCResultsThreads, AFailedSaveTellsWhyAndLeavesNothing) {
    const auto expectFailure = [&](const std::string &where, const std::string &reason) {
        EXPECT_FALSE(store.SaveProcessResults(results));
        EXPECT_TRUE(store.LastError().starts_with("Unable to write \"" + folder.Path(where) + "\": " + reason))
            << store.LastError();
    };
    // The disk runs full at different stages. The 200,000 values take 1.6 MB at 8 bytes each, and
    // with their keys they exceed even the largest room.
    for (const std::size_t room : {0, 100'000, 2'000'000}) {
        CollectMany();
        const FullDisk full(room);
        expectFailure(name, "");
    }
    ExpectNoTrace();

    Collect();
    // A directory holds the final name, so the finished database cannot take it.
    std::filesystem::create_directory(folder.Path(name));
    expectFailure(name, "Is a directory");
    std::filesystem::remove(folder.Path(name));
    ExpectNoTrace();

    Collect();
    // Shot 2 already has a point of plot 0, and a second one breaks the unique key.
    ProcessShotData repeated(results, 2);
    repeated.Add(0, {1, 2, 3, 4});
    store.SaveShotData(repeated);
    expectFailure(name, "UNIQUE");
    ExpectNoTrace();

    Collect();
    // Another store removes the file's row between collecting and saving. The plots then have no
    // line to refer to in qc.db, and the line's own database has to go too.
    ASSERT_TRUE(QCResults(folder.Path()).RemoveP1File(file, false));
    expectFailure("qc.db", "FOREIGN KEY");
    ExpectNoTrace();

    folder.Write("qc.db", std::string(5000, 'x'));
    EXPECT_FALSE(store.OpenLineResultsForFile(file, results));
    // After a failed open, further shots and the save change nothing, and the reported error stays
    // that of the open.
    store.SaveShotData(repeated);
    EXPECT_FALSE(store.SaveProcessResults(results));
    EXPECT_EQ(store.LastError(), "Unable to read \"" + folder.Path("qc.db") + "\": file is not a database");
}

TEST_F(QCResultsThreads, ManyValuesComeBackWhole) {
    CollectMany();
    ASSERT_TRUE(store.SaveProcessResults(results)) << store.LastError();
    EXPECT_EQ(Sql(name, "select page_size, count(*), round(sum(val)) from series_data, pragma_page_size"),
              "65536,200000,50000.0");
    EXPECT_EQ(Sql(name, "select uom from series"), "Metres;Metres;Metres;Degrees"); // without a series table
}

TEST_F(QCResultsThreads, PlotsComeBackAsSelected) {
    Progress progress;
    store.SetObserver(&progress);
    QCResultsPlotData data;
    // A file without results is no error: the read gives false, with neither a message nor
    // progress.
    EXPECT_FALSE(store.ReadSelectedPlotData(file, QCType::Offsets, data, {}, {}));
    EXPECT_EQ(store.LastError() + progress.calls, "");
    Collect();
    ASSERT_TRUE(store.SaveProcessResults(results));

    // The first selection is for plots, where an empty one takes them all, and the second for
    // series by index.
    ASSERT_TRUE(store.ReadSelectedPlotData(file, QCType::Offsets, data, {}, {false, true, true}));
    EXPECT_EQ(progress.calls, "start 0 11 22 33 55 77 100 end");
    EXPECT_EQ(data.header.line_name, "1001P007");
    EXPECT_EQ(data.seriesNames, (std::vector<std::string>{"Xline", "Inline"}));
    const QCPlotPoints &points = data.points.at(1);
    EXPECT_EQ(points.shotIndexes, (std::vector{1, 2}));
    // x counts seconds from the line's first shot in stored times, which are rounded: 45300.063 -
    // 45296.063 = 4, where the unrounded 45296.0625 would give 4.0005.
    EXPECT_NEAR(points.x.at(0), 4, 1e-9);
    EXPECT_NEAR(points.x.at(1), 10.5, 1e-9);
    // The 0 is at the shot where the selected Xline has its gap. With Radial alone, below, both
    // shots of B have 3.
    EXPECT_EQ(points.statuses, (std::vector{0, 3}));
    EXPECT_EQ(points.values, (std::vector<std::vector<double>>{{NoValue, 15}, {14, 16}}));

    ASSERT_TRUE(store.ReadSelectedPlotData(file, QCType::Offsets, data, {false, true}, {true}));
    EXPECT_EQ(data.plotNames, std::vector<std::string>{"B"});
    EXPECT_EQ(data.points.at(0).statuses, (std::vector{3, 3}));

    ASSERT_TRUE(store.ReadPlotData(file, QCType::Offsets, data));
    EXPECT_EQ(data.plotNames.size(), 3);
    ASSERT_TRUE(store.ReadPlotDataWithMask(file, QCType::Offsets, data, 2));
    EXPECT_EQ(data.points.at(0).values.at(3), (std::vector<double>{24, 25, 27}));

    progress.stop = true;
    // A stopped read gives false without a message, which tells it from a failure.
    EXPECT_FALSE(store.ReadSelectedPlotData(file, QCType::Offsets, data, {}, {}));
    EXPECT_EQ(store.LastError(), "");
    progress.stop = false;

    EXPECT_FALSE(store.ReadPlotData(Register("/other/a.p190"), QCType::Offsets, data));
    // The points at this shot stay behind, and A is the first plot that has one.
    Script(name, "delete from shot where idx = 2");
    EXPECT_FALSE(store.ReadSelectedPlotData(file, QCType::Offsets, data, {}, {}));
    EXPECT_TRUE(store.LastError().ends_with("A has a point at a shot that the line lacks"));
}

TEST_F(QCResultsThreads, OlderFilesHaveTheirPointsWithoutShots) {
    Collect();
    ASSERT_TRUE(store.SaveProcessResults(results));
    // The series key is 100 x plot + series, so 200 is the Radial of C. Its 9 at index 2 lies past
    // the two points and is dropped; Xline lacks a second value, and Inline, without rows, comes
    // back empty.
    Script(name, "delete from plot_shot; delete from series_data; insert into plot_data values (2, 0.5, 1), (2, 1.5, "
                 "4); insert into series_data values (200, 1, 8), (200, 2, 9), (200, 0, 7), (201, 0, 5)");
    QCResultsPlotData data;
    ASSERT_TRUE(store.ReadSelectedPlotData(file, QCType::Offsets, data, {}, {true, true, true}));
    EXPECT_EQ(data.points.at(0).Count(), 0);
    EXPECT_EQ(data.points.at(2).x, (std::vector{0.5, 1.5}));
    EXPECT_EQ(data.points[2].statuses, (std::vector{1, 0}));
    EXPECT_EQ(data.points[2].values, (std::vector<std::vector<double>>{{7, 8}, {5, NoValue}, {}}));
}

TEST_F(QCResultsThreads, ASummaryHasThePlotsOfItsLineAndType) {
    StoreResults<QCType::Offsets>(file);
    StoreResults<QCType::Nodes>(file);
    StoreResults<QCType::Offsets>(Register("/data/it's.zip", "b.p190"));
    // Replaces the offsets stored above, so the summary must have these three plots and none of
    // the earlier run, the other type or the other line.
    Collect();
    ASSERT_TRUE(store.SaveProcessResults(results));

    P1FileDetails byPath;
    byPath.SetFullPathName(file.GetFullPathName());
    QCResultsSummary summary(QCType::Offsets);
    ASSERT_TRUE(store.ReadLineSummary(byPath, summary));
    EXPECT_EQ(byPath.id, file.id);
    ASSERT_EQ(summary.plots.size(), 3);
    EXPECT_EQ(summary.plots[2].seriesSummaries.at(3).max, 27);
    std::vector<std::string> names;
    ASSERT_TRUE(store.ReadLinePlots(file, QCType::Offsets, names));
    EXPECT_EQ(names, (std::vector<std::string>{"A", "B", "C"}));
    QCResultsSummary none(QCType::Feather);
    EXPECT_FALSE(store.ReadLineSummary(byPath, none));
}

TEST(QCResultsSummary, ColumnsSkipWhatIsNoValueAndNominalHasOne) {
    // Six series give three columns each, for mean, minimum and maximum, and Nominal gives one: 6
    // x 3 + 1 = 19. Nominal is therefore column 9, and the next series starts at 10.
    QCResultsSummary summary(QCType::StreamerDepth); // "Nominal" is the fourth of seven
    summary.plots.resize(2);
    // The 1e10 is left out, so the column of minima has just the 2. The means 1 and 3 give 2 with
    // a deviation of 1, and column 11, with no value at all, is filled with -1e10.
    summary.plots[0].seriesSummaries = {{0, 0, 1, 1e10, 5, 0}, {}, {}, {0, 3, 8, 0, 0, 0}, {0, 4, 9, NoValue, 0, 0}};
    summary.plots[1].seriesSummaries = {{0, 0, 3, 2, 7, 0}};
    const std::vector<QCResultsDBStatsSummary> columns = summary.GetDBStatsSummaries();
    ASSERT_EQ(columns.size(), 19);
    const auto all = [&](int i) { return std::vector{columns[i].mean, columns[i].min, columns[i].max, columns[i].sd}; };
    EXPECT_EQ(all(0), (std::vector<double>{2, 1, 3, 1}));
    EXPECT_EQ(all(1), (std::vector<double>{2, 2, 2, 0}));
    EXPECT_EQ(columns[2].mean, 6);
    EXPECT_EQ(columns[9].mean, 8);
    EXPECT_EQ(columns[10].mean, 9);
    EXPECT_EQ(all(11), std::vector(4, -1e10));
}

TEST(QCRxDepthResults, BlankDepthsCountAmongTheShots) {
    QCRxDepthResults receiver;
    // Without any shots the percentage must be 0 and not the outcome of a division by zero.
    receiver.UpdateOutOfSpecPercent();
    EXPECT_EQ(receiver.outOfSpecPercent, 0);
    for (int i = 0; i < 38; ++i) {
        receiver.deltaDepthStats.Add(0);
    }
    // 38 depths and 2 blanks are 40 shots, and 3 of 40 are 7.5 percent; the 38 alone would give
    // about 7.9.
    receiver.blankDepthCount = 2;
    receiver.outOfSpecCount = 3;
    receiver.UpdateOutOfSpecPercent();
    EXPECT_EQ(receiver.outOfSpecPercent, 7.5);
}
