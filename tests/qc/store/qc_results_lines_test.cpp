/*
 * Drives a results store through the life of survey files: registered, checked, replaced by
 * namesakes, changed and removed. The tests act through the store and then look past it, with raw
 * SQL on the databases and a listing of the folder, so what was stored is verified apart from the
 * code that reads it. StoreLine, StoreTests and Attributes make the rows, and Process joins them
 * into a complete check. Result databases carry the bare file name, hence two files of one name
 * contend for the same database. Row ids follow the order of the Register calls, and the expected
 * texts depend on it.
 */
#include "foundation/files/paths.h"
#include "project/tarvomi_project.h"
#include "qc/preplot/qc_preplot_manager.h"
#include "qc/store/db/db_access.h"
#include "tests/qc/store/store_folder.h"
#include "tests/support/as_nobody.h"
#include "tests/support/full_disk.h"
#include "tests/support/refused_change.h"

#include <thread>

using namespace Domain;

namespace {

// Puts both notifications into one text, '<' and the name before a removal and '>' after it, so
// that one comparison shows their number, order and pairing.
struct Removals : QCResultsObserver {
    std::string calls;

    void FileRemoving(const P1FileDetails &file) override { calls += '<' + file.GetFileName(); }
    void FileRemoved(const P1FileDetails &) override { calls += '>'; }
};

struct QCResultsLines : StoreFolder {
    const std::string attributesDB = "qc_line_attributes.db";

    // A vessel, and a shot every ten seconds from 23:59:49 on that day of March.
    void StoreLine(const P1FileDetails &file, int shots, int day = 1) {
        QCLineRows rows;
        // The positions below refer to node 2, which is the source G1; the vessel V1 has none.
        rows.nodes = {{0, 0, "V1", NodeType::Vessel}, {0, 0, "G1", NodeType::Source}};
        for (int i = 0; i < shots; ++i) {
            // Shot 0 falls at 23:59:49, shot 1 at 23:59:59 and shot 2 at 00:00:09 of the next day,
            // so at most two shots of a line count for the given day.
            const App::DateTime time(App::DateTime::Encode(2024, 3, day, 23, 59, 49).Days() + i * 10 / 86400.0);
            rows.shots.push_back({0, 1001.0 - i, time, i});
            rows.positions.push_back({2, 1001.0 - i, 500.0 + i, 600});
        }
        ASSERT_TRUE(store.SaveLineDB(file, rows)) << store.LastError();
    }

    // Of these five values three are stored: the second shot has just NoValue and a value for 77,
    // which is no listed attribute, so neither the shot nor its position is kept. Attributes(6)
    // thus leaves 6, 2 and 7 with two shots and two positions.
    static QCLineAttributeRows Attributes(double speed) {
        return {{},
                {{10200, "Speed"}, {80001, "Feather 'S1'"}},
                QCProcessLineAttributeNode{0, 0, 0, "V1", NodeType::Vessel},
                {{{0, 0, 0, 1001, 5, 100}, 10, 20, {{10200, speed}, {80001, 2}}},
                 {{0, 0, 1, 1002, 5, 110}, 11, 21, {{10200, NoValue}, {77, 1}}},
                 {{0, 0, 2, 1003, 5, 120}, 12, 22, {{10200, speed + 1}}}}};
    }

    // All that a run leaves: feather and depths passed, with the acceptance test 5 of the depths.
    void Process(P1FileDetails &file, int shots = 3) {
        // Plot results come before the tests, because test results are refused for a type that has
        // no database yet.
        StoreResults<QCType::Feather>(file);
        StoreResults<QCType::StreamerDepth>(file);
        StoreResults<QCType::ReceiverDepth>(file);
        StoreTests(file, QCType::StreamerDepth, {5});
        StoreLine(file, shots);
        ASSERT_TRUE(store.SaveLineAttributes(file, Attributes(4)));
        file.SetQCStatus(QCType::Feather, 2);
        file.SetQCStatus(QCType::StreamerDepth, 2);
        file.processingStatus = P1ProcessingStatus::QCFound;
        ASSERT_TRUE(store.SaveP1File(file));
    }

    void StoreTests(const P1FileDetails &file, QCType type, const std::vector<int> &testIds) {
        std::vector<QCProcessStatTestResult> results;
        std::vector<QCProcessStatTestSummary> summaries;
        for (const int id : testIds) {
            results.emplace_back().test_id = id;
            summaries.push_back({id, file.id, StatTestState::Pass, 0});
        }
        ASSERT_TRUE(store.SaveStatTestResults(file, type, results, summaries)) << store.LastError();
    }
};

} // namespace

TEST_F(QCResultsLines, ARowHoldsEveryDetailInItsColumn) {
    // The apostrophe would end a text in SQL that is put together without binding or escaping.
    P1FileDetails file = Register("/data/it's.zip", "a.p190");
    file.dataFormat = DataFormat::P111;
    file.firstSP = 11, file.lastSP = 12, file.firstGoodSP = 13, file.lastGoodSP = 14;
    file.modified = App::DateTime::Encode(2024, 3, 5, 14, 7, 9, 123);
    // More than 32 bits can hold, so a narrower type on the way to the column or back would change
    // it.
    file.size = 5'000'000'000;
    // Each type gets a number of its own, 21 to 26 in the expected row, which makes exchanged
    // status columns visible.
    int status = 21;
    for (const QCTypeInfo &info : QCTypes) {
        if (info.statusColumn) {
            file.SetQCStatus(info.type, status++);
        }
    }
    file.processingStatus = P1ProcessingStatus::Superseded;
    file.azimuth = 31, file.numShots = 32, file.lineLength = 33.5, file.preplotAzimuth = 34;
    file.lineNumber = "1001", file.lineType = "P", file.lineTypeName = "Prime";
    file.firstTime.SetYear(2023);
    // Empty before the save, this time shows that the save sets it, and gives the record the same
    // value as the row.
    file.lastProcessed = {};
    ASSERT_TRUE(store.SaveP1File(file));
    ASSERT_FALSE(file.lastProcessed.IsNone());
    EXPECT_EQ(Sql("qc.db", "select * from p1_file"),
              "1,/data/it's.zip,a.p190,4,1001P007,7,11.0,12.0,13.0,14.0,2024-03-05 "
              "14:07:09.123,5000000000,21,22,23,24,25,26," +
                  file.lastProcessed.ToTextWithMilliseconds() + ",2,31,32,1001,P,Prime,33.5,2023,34.0");

    P1FileDetails read;
    read.SetFullPathName("/data/it's.zip > a.p190");
    ASSERT_TRUE(store.ReadP1File(read));
    EXPECT_EQ(read.size, file.size);
    EXPECT_EQ(read.qcStatuses, file.qcStatuses) << "each check with a status needs its column";
    EXPECT_EQ(read.firstTime.GetYear(), 2023);
}

// A namesake shares the last part of the name, which is the member's for a file in an archive.
// /data/ba.p190 merely ends in the same letters, and the archive /data/a.p190 goes by its member
// b.p190, so neither is found.
TEST_F(QCResultsLines, RowsComeWithThoseOfNamesakes) {
    const P1FileDetails file = Register("/data/a.p190");
    for (const char *path :
         {"/data/ba.p190", "/other/a.p190", "/data/a.p190.zip > x/a.p190", "/data/a.p190 > b.p190"}) {
        P1FileDetails other = file;
        // Without an id the save adds a row; the copied id would address the row of the first
        // file.
        other.id = 0;
        other.SetFullPathName(path);
        ASSERT_TRUE(store.SaveP1File(other));
    }
    std::string found;
    for (const P1FileDetails &row : store.ReadRowsOfNames({file})) {
        found += row.GetFullPathName() + ';';
        EXPECT_EQ(row.lineName, file.lineName);
    }
    EXPECT_EQ(found, "/data/a.p190;/other/a.p190;/data/a.p190.zip > x/a.p190;");
}

TEST_F(QCResultsLines, AFailedSaveLeavesRecordsAndRowsAsTheyWere) {
    std::vector<P1FileDetails> files{Register("/data/a.p190"), {}};
    files[0].numShots = 40;
    // The first record changes an existing row, while this one needs a new row that cannot fit
    // without growing the file.
    files[1].filePath = "/data/" + std::string(20'000, 'b');
    {
        const FullDisk full(std::filesystem::file_size(folder.Path("qc.db")));
        EXPECT_FALSE(store.SaveP1Files(files));
    }
    EXPECT_TRUE(store.LastError().starts_with("Unable to write \"" + folder.Path("qc.db"))) << store.LastError();
    EXPECT_EQ(files[0].numShots, 40);
    // Both records share one transaction: the changed num_shots is rolled back with the rest, and
    // the second record must not keep an id that no row has.
    EXPECT_EQ(files[1].id, 0);
    EXPECT_EQ(Sql("qc.db", "select num_shots from p1_file"), "0");
}

TEST_F(QCResultsLines, NoFilesAreToldFromUnreadableOnes) {
    std::vector<P1FileDetails> files;
    EXPECT_TRUE(store.ReadP1Files(files));
    EXPECT_EQ(Files(), "");
    folder.Write("qc.db", "");
    EXPECT_TRUE(store.ReadP1Files(files));
    // Text in place of its header makes SQLite report that the file is not a database, and the
    // store passes that reason on after the path.
    folder.Write("qc.db", std::string(5000, 'x'));
    EXPECT_FALSE(store.ReadP1Files(files));
    EXPECT_EQ(store.LastError(), "Unable to read \"" + folder.Path("qc.db") + "\": file is not a database");

    QCResults nowhere("");
    EXPECT_FALSE(nowhere.SaveP1File(files.emplace_back()));
    EXPECT_FALSE(nowhere.SaveLineDB(files[0], {}));
}

TEST_F(QCResultsLines, AnArchivesOwnRowIsNotThatOfItsMembers) {
    P1FileDetails member = Register("/data/night.zip", "a.p190");
    Process(member);
    const std::string before = Files();
    // No id is set, and the failed read gives none, so the removal has to find the archive by its
    // path. Row 1 has the same path and differs by its member alone.
    P1FileDetails archive;
    archive.filePath = "/data/night.zip";
    EXPECT_FALSE(store.ReadP1File(archive));
    EXPECT_EQ(Register("/data/night.zip").id, 2);
    ASSERT_TRUE(store.RemoveP1File(archive, true));
    EXPECT_EQ(Sql("qc.db", "select fileinzipfile_name from p1_file"), "a.p190");
    EXPECT_EQ(Files(), before);
}

TEST_F(QCResultsLines, RemovalTakesOnlyWhatIsTheFilesOwn) {
    // Files 1 and 2 have the same bare name, and the third differs from them in case alone, which
    // makes it a file of its own here.
    P1FileDetails old = Register("/data/it's old/a.p190");
    P1FileDetails zipped = Register("/data/night.zip", "line/a.p190");
    P1FileDetails other = Register("/data/A.p190");
    // The order matters: the member of the archive is processed after the old file and takes over
    // the feather, depth and line databases of a.p190. Just the offsets, which it does not store,
    // remain the old file's.
    Process(other, 1);
    Process(old, 2);
    StoreResults<QCType::Offsets>(old);
    Process(zipped, 3);
    StoreResults<QCType::Compare>(zipped);
    folder.Write("a.p190.feather.dat", "");
    ASSERT_TRUE(store.UpdateShotCounts());
    // One shot of A.p190 and three of the member; the two of the old file went when its line
    // database was replaced.
    EXPECT_EQ(Sql("qc.db", "select sum(num_shots) from shot_count_by_day"), "4");
    std::vector<QCProcessLineNode> nodes;
    EXPECT_FALSE(store.ReadLineNodes(old, nodes));
    EXPECT_FALSE(store.SavePlotResults(old, QCType::Feather, {}));

    Removals removals;
    store.SetObserver(&removals);
    old.id = 0; // as a file list has it
    ASSERT_TRUE(store.RemoveP1File(old, true)) << store.LastError();
    // Capitals sort first in the listing. Gone is a.p190.offsets.db, the one database that was
    // still the old file's; even the stray feather.dat stays, as the feather results are the
    // member's.
    const std::string ofOther = "A.p190.feather.db A.p190.line.db A.p190.rcvr_depth.db A.p190.strmr_depth.db ";
    EXPECT_EQ(Files(), ofOther +
                           "a.p190.compare.db a.p190.feather.dat a.p190.feather.db a.p190.line.db a.p190.rcvr_depth.db "
                           "a.p190.strmr_depth.db qc.db " +
                           attributesDB);
    EXPECT_EQ(Sql("qc.db", "select distinct line_id from plot order by 1"), "2;3");
    EXPECT_EQ(Sql(attributesDB, "select p1_file_id from node order by 1"), "2;3");

    // These leftovers go with the member's results: a journal, a text and a nodes database that
    // cannot be read to learn its owner. The compare database stays behind.
    folder.Write("a.p190.feather.db-journal", "");
    folder.Write("a.p190.integrity.txt", "");
    folder.Write("a.p190.nodes.db", std::string(5000, 'x'));
    ASSERT_TRUE(store.RemoveP1Files({zipped})) << store.LastError();
    EXPECT_EQ(Files(), ofOther + "a.p190.compare.db qc.db " + attributesDB);
    // What remains is A.p190 with its one shot, its one test summary and its 11 series summaries.
    EXPECT_EQ(Sql("qc.db", "select id, (select sum(num_shots) from shot_count_by_day), (select count(*) from "
                           "stat_test_summary), (select count(*) from series_summary) from p1_file"),
              "3,1,1,11");
    EXPECT_EQ(removals.calls, "<a.p190><a.p190>");
}

TEST_F(QCResultsLines, ARunTakesOverFromANamesake) {
    P1FileDetails old = Register("/data/old/a.p190");
    P1FileDetails similar = Register("/data/ba.p190");
    Process(old);
    Process(similar);
    const P1FileDetails file = Register("/data/new.zip", "a.p190");
    const std::string statuses = "select status_streamer_depth, status_feather, processing_status from p1_file";

    // Neither call replaces anything: a.p190 has no offsets yet, and the feather results of
    // ba.p190 are its own.
    std::vector<std::string> replaced;
    ASSERT_TRUE(store.DeleteResultsForRun(file, QCType::Offsets, replaced));
    ASSERT_TRUE(store.DeleteResultsForRun(similar, QCType::Feather, replaced));
    EXPECT_TRUE(replaced.empty());

    ASSERT_TRUE(store.DeleteResultsForRun(file, QCType::StreamerDepth, replaced));
    EXPECT_EQ(replaced, std::vector<std::string>{"/data/old/a.p190"});
    // The old file loses its depth status but keeps that of the feather and still counts as
    // processed. The receiver depths leave together with the streamer depths, as the one plot type
    // left and the file list show.
    EXPECT_EQ(Sql("qc.db", statuses), "0,2,1;2,2,1;0,0,0");
    EXPECT_EQ(Sql("qc.db", "select qc_type from plot where line_id = 1"), "9");
    EXPECT_EQ(Sql("qc.db", "select p1_file_id from stat_test_summary"), "2");
    EXPECT_TRUE(Files().starts_with("a.p190.feather.db a.p190.line.db ba.")) << Files();

    ASSERT_TRUE(store.DeleteResultsForRun(file, QCType::Feather, replaced));
    // Once the feather, its last checked type, goes too, the processing status falls back to 0.
    EXPECT_EQ(Sql("qc.db", statuses), "0,0,0;2,2,1;0,0,0");
}

TEST_F(QCResultsLines, TheRowStaysWhileResultsCannotBeDeleted) {
    P1FileDetails file = Register("/data/a.p190");
    Process(file);
    // Deleting a file needs write permission on its folder. Root passes over that, hence the
    // change of user for the removal.
    std::filesystem::permissions(folder.Path(), std::filesystem::perms(0555));
    {
        const AsNobody nobody;
        EXPECT_FALSE(store.RemoveP1File(file, true));
    }
    std::filesystem::permissions(folder.Path(), std::filesystem::perms::owner_all);
    EXPECT_NE(store.LastError(), "");
    // Had the row gone first, the databases would remain without an owner, and there would be no
    // row to repeat the removal with.
    EXPECT_EQ(Sql("qc.db", "select id from p1_file"), "1");
}

TEST_F(QCResultsLines, ProcessedLinesAreFoundByTheirDatabases) {
    // The file name itself contains .compare. The type has to come from the end of the database
    // name, or DeleteCompareDatabases below would take this one.
    StoreResults<QCType::Feather>(Register("/z/b.compare.p190"));
    P1FileDetails file = Register("/y/a.zip", "c.p190");
    StoreResults<QCType::Feather>(file);
    StoreResults<QCType::Offsets>(file);
    StoreResults<QCType::Compare>(Register("/x/d.p190"));
    // The row goes while the databases stay, so path, member and line name have to come from the
    // offsets database itself, and the id is given as 0.
    Script("qc.db", "delete from p1_file where id = 2");
    // Two candidates that must not be listed as offsets: a copy of a compare database and one that
    // cannot be read. The latter does not stop the search, but LastError names it.
    std::filesystem::copy(folder.Path("d.p190.compare.db"), folder.Path("e.p190.offsets.DB"));
    folder.Write("f.p190.offsets.db", std::string(5000, 'x'));
    const auto text = [](const std::vector<P1FileDetails> &files) {
        std::string list;
        for (const P1FileDetails &one : files) {
            list += std::to_string(one.id) + ' ' + one.filePath + ' ' + one.memberName + ' ' + one.lineName + ';';
        }
        return list;
    };
    EXPECT_EQ(text(store.ReadProcessedP1Files(QCType::Offsets)), "0 /y/a.zip c.p190 1001P007;");
    EXPECT_NE(store.LastError().find("f.p190.offsets.db"), std::string::npos);
    // The file with two databases comes once, and /y precedes /z. With true, a file that has a
    // compare database alone is listed too, which makes d.p190 the third.
    EXPECT_EQ(text(store.ReadAllProcessedP1Files(false)), "0 /y/a.zip c.p190 1001P007;1 /z/b.compare.p190  1001P007;");
    EXPECT_EQ(store.ReadAllProcessedP1Files(true).size(), 3);

    std::vector<std::string> deleted;
    ASSERT_TRUE(store.DeleteCompareDatabases(deleted)) << store.LastError();
    EXPECT_EQ(deleted, std::vector{folder.Path("d.p190.compare.db")});
    EXPECT_EQ(Sql("qc.db", "select id from plot where qc_type = 2"), "");
}

TEST_F(QCResultsLines, OnlyChangedLinesAreCountedAnew) {
    const P1FileDetails first = Register("/data/a.p190");
    const P1FileDetails second = Register("/data/b.p190");
    StoreLine(first, 9);
    StoreLine(second, 1, 9);
    ASSERT_TRUE(store.UpdateShotCounts());
    const std::string count = "select sum(num_shots) from shot_count_by_day";
    const std::string before = Sql("qc.db", count);

    // Whoever reads it again finds no database.
    const std::string path = folder.Path("a.p190.line.db");
    const auto time = std::filesystem::last_write_time(path);
    // Size and time stay the same, so a count that opened this file again would fail. The new
    // store object has nothing in memory and must find in the folder what was counted before.
    folder.Write("a.p190.line.db", std::string(std::filesystem::file_size(path), 'x'));
    std::filesystem::last_write_time(path, time);
    QCResults later(folder.Path());
    EXPECT_TRUE(later.UpdateShotCounts()) << later.LastError();
    EXPECT_EQ(Sql("qc.db", count), before);

    // With another time the file counts as changed; it is read, found unreadable, and the total no
    // longer includes what it held before.
    std::filesystem::last_write_time(path, time + std::chrono::seconds(1));
    EXPECT_FALSE(store.UpdateShotCounts());
    EXPECT_NE(Sql("qc.db", count), before);
}

TEST_F(QCResultsLines, ACheckedLineIsCountedWithoutTheOthers) {
    const auto shots = [this](const P1FileDetails &file) {
        std::vector<QCProcessLineShot> rows;
        EXPECT_TRUE(store.ReadLineShots(file, rows));
        return rows;
    };
    const std::string counts = "select substr(dt, 1, 10), num_shots from shot_count_by_day";
    const P1FileDetails first = Register("/data/a.p190");
    const P1FileDetails second = Register("/data/b.p190");
    StoreLine(first, 3);
    StoreLine(second, 1, 9);
    ASSERT_TRUE(store.UpdateShotCounts());

    // Nobody looks at the line that has gone.
    std::filesystem::remove(folder.Path("b.p190.line.db"));
    // Three shots reach into 2 March, two do not. The update has to drop that day, while the shot
    // of the missing b.p190 on 9 March stays as counted before.
    StoreLine(first, 2);
    ASSERT_TRUE(store.UpdateShotCounts(first, shots(first))) << store.LastError();
    EXPECT_EQ(Sql("qc.db", counts), "2024-03-01,2;2024-03-09,1");

    // The namesake writes the same a.p190.line.db, so its shot on 5 March replaces the two of the
    // first file instead of adding to them.
    const P1FileDetails namesake = Register("/other/a.p190");
    StoreLine(namesake, 1, 5);
    ASSERT_TRUE(store.UpdateShotCounts(namesake, shots(namesake)));
    EXPECT_EQ(Sql("qc.db", counts), "2024-03-05,1;2024-03-09,1");

    // An older program has counted a line of its own.
    StoreLine(second, 4, 9);
    // The day's total no longer agrees with what the store has counted. The update of one line
    // must notice that and count the others as well: b.p190 now has two shots on 9 March and two
    // on 10 March.
    Script("qc.db", "update shot_count_by_day set num_shots = 4 where num_shots = 1 and dt like '2024-03-09%'");
    ASSERT_TRUE(store.UpdateShotCounts(namesake, shots(namesake)));
    EXPECT_EQ(Sql("qc.db", counts), "2024-03-05,1;2024-03-09,2;2024-03-10,2");

    // As when a newer file supersedes it.
    ASSERT_TRUE(store.DeleteLineResults(second)) << store.LastError();
    ASSERT_TRUE(store.UpdateShotCounts(namesake, shots(namesake)));
    EXPECT_EQ(Sql("qc.db", counts), "2024-03-05,1");
}

TEST_F(QCResultsLines, ALineThatIsCheckedDuringACountOfAllKeepsItsShots) {
    const P1FileDetails first = Register("/data/a.p190");
    const P1FileDetails second = Register("/data/b.p190");
    StoreLine(first, 1, 5);
    ASSERT_TRUE(store.UpdateShotCounts());
    StoreLine(second, 1, 9);
    // The exclusive lock stops the count of all lines halfway, since the second database cannot be
    // read until the commit.
    DB::SQLite held(folder.Path("b.p190.line.db"));
    held.ExecuteScript("begin exclusive");
    std::jthread colleague([&] { // waits for that database
        QCResults results(folder.Path());
        EXPECT_TRUE(results.UpdateShotCounts()) << results.LastError();
    });
    // Gives the colleague time to reach the locked database. Without it the test could pass though
    // the two counts did not overlap.
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    StoreLine(first, 1, 7);
    std::vector<QCProcessLineShot> shots;
    ASSERT_TRUE(store.ReadLineShots(first, shots) && store.UpdateShotCounts(first, shots));
    // The lock must go before the join, as the thread cannot finish its count while it lasts.
    held.ExecuteScript("commit");
    colleague.join();
    // Had the colleague written what it knew at its start, the first line would be back on 5 March
    // and the later count lost.
    EXPECT_EQ(Sql("qc.db", "select substr(dt, 1, 10), num_shots from shot_count_by_day"), "2024-03-07,1;2024-03-09,1");
}

TEST_F(QCResultsLines, ShotsAreCountedByDay) {
    const P1FileDetails file = Register("/data/a.p190");
    StoreLine(file, 9);
    // Replaces the nine shots: five remain, two on 1 March and three on 2 March. The shot of
    // c.p190 makes four for 2 March, and the running totals are 2, 2 + 4 = 6 and 6 + 1 = 7.
    StoreLine(file, 5);
    StoreLine(Register("/data/b.p190"), 1, 9);
    StoreLine(Register("/data/c.p190"), 1, 2);
    Register("/data/d.p190");
    // An unreadable line database makes the update return false, yet the readable lines are
    // counted.
    folder.Write("d.p190.line.db", std::string(5000, 'x'));
    EXPECT_FALSE(store.UpdateShotCounts());
    EXPECT_NE(store.LastError().find("d.p190.line.db"), std::string::npos);
    EXPECT_EQ(Sql("qc.db", "select dt, num_shots from shot_count_by_day"),
              "2024-03-01 00:00:00.000,2;2024-03-02 00:00:00.000,4;2024-03-09 00:00:00.000,1");
    EXPECT_EQ(Sql("qc.db", "select num_shots_cumulative from shot_count_cumulative"), "2;6;7");

    std::vector<QCProcessLineNode> nodes;
    std::vector<QCProcessLineNodePos> positions;
    std::vector<QCProcessLineShot> shots;
    ASSERT_TRUE(store.ReadLineNodes(file, nodes));
    // A node without positions gives false. Those of the source come back by rising shot point, so
    // the last one stored, 997 with the easting 504, is in front.
    EXPECT_FALSE(store.ReadNodePositions(file, nodes.at(0), positions));
    ASSERT_TRUE(store.ReadNodePositions(file, nodes.at(1), positions));
    EXPECT_EQ(positions.front().E, 504);
    // The same position twice is refused. This save brings no shots, so the five that are read
    // next prove that the failure undid the whole replacement.
    EXPECT_FALSE(store.SaveLineDB(file, {{}, nodes, {positions[0], positions[0]}}));
    ASSERT_TRUE(store.ReadLineShots(file, shots));
    EXPECT_EQ(shots.size(), 5);
}

TEST_F(QCResultsLines, LineDetailsFollowTheProject) {
    App::TarvomiProject project;
    project.main.Paths.DatabaseFolder = folder.Path();
    project.main.SequenceParms = {2, 2, false};
    project.preplotImport.shotIntervalDistance = 25;
    // The rows below get an azimuth of 185, nearly opposite to this line's 10.4, so the expected
    // preplot azimuth is the reverse one: 10.4 + 180, in whole degrees 190.
    std::vector<QCPreplotLine> lines{{0, "", "1001", 0, 0, 0, 10.4, 0, {}}};
    ASSERT_TRUE(QCPreplotManager(folder.Path()).SaveLines(lines));
    Register("/data/gone.p190");
    Register(Utils::ExpandFullPath("examples/L1001.p190")); // holds the line L1001P1001
    // 1200 shots at the project's interval of 25 give the expected length of 30000.0.
    Script("qc.db", "update p1_file set num_shots = 1200, azimuth = 185, status_feather = 2");
    Script("qc.db", "update p1_file set last_processed_dt = '2020-02-03 04:05:06.000'");

    ASSERT_TRUE(store.UpdateLineDetails(project)) << store.LastError();
    // The first file does not exist and keeps the 7 of its registration; the second exists, and
    // its own line name leads to 10.
    EXPECT_EQ(Sql("qc.db", "select seq from p1_file"), "7;10");
    // New details are no new check, so the time of the last one and the statuses must survive.
    EXPECT_EQ(Sql("qc.db", "select distinct last_processed_dt from p1_file"), "2020-02-03 04:05:06.000");
    EXPECT_EQ(Sql("qc.db", "select distinct line_number, line_type, line_type_name, line_length, preplot_azimuth, "
                           "status_feather from p1_file"),
              "1001,P,Prime,30000.0,190.0,2");

    folder.Write("qc_preplot.db", std::string(5000, 'x'));
    EXPECT_FALSE(store.UpdateLineDetails(project));
    EXPECT_EQ(Sql("qc.db", "select distinct preplot_azimuth from p1_file"), "190.0");
}

TEST_F(QCResultsLines, TheCheckedVersionCountsUntilAnotherProgramChecksTheFile) {
    P1FileDetails file = Register("/data/a.p190");
    file.size = 5'000'000'000;
    file.modified = App::DateTime::Encode(2024, 3, 5, 14, 7, 9, 123);
    // The checksum has its top bit set: as a signed 32-bit number it would come out negative
    // instead of 4275878552.
    file.checkedVersion = {App::DateTime::Encode(2024, 3, 5, 13, 7, 9, 123), 0xFEDCBA98};
    ASSERT_TRUE(store.SaveP1File(file));
    EXPECT_EQ(Sql("qc.db", "select modified_utc, crc32 from file_version"), "2024-03-05 13:07:09.123,4275878552");
    // Reads the file alone and in the list, which have to agree, and makes sure that the second
    // file is not given a version that it lacks.
    const auto isKnown = [&] {
        P1FileDetails row = Register("/data/other.p190"), read;
        read.SetFilePath("/data/a.p190");
        std::vector<P1FileDetails> all;
        EXPECT_TRUE(store.ReadP1File(read) && store.ReadP1Files(all)) << store.LastError();
        EXPECT_FALSE(all.at(1).checkedVersion);
        EXPECT_EQ(all.at(0).checkedVersion.has_value(), read.checkedVersion.has_value());
        return read.checkedVersion && read.checkedVersion->checksum == 0xFEDCBA98;
    };
    EXPECT_TRUE(isKnown());
    // A program that does not know file_version changes just the row. The stored version then no
    // longer fits the row's time and must not count.
    Script("qc.db", "update p1_file set modified_dt = '2024-03-06 10:00:00.000'");
    EXPECT_FALSE(isKnown());
    Script("qc.db", "drop table file_version"); // as older versions have left it
    EXPECT_FALSE(isKnown());
}

TEST_F(QCResultsLines, ANewVersionLosesItsResultsUnlessAColleagueHasCheckedItMeanwhile) {
    P1FileDetails file = Register("/data/a.p190");
    Process(file);
    file.numShots = 3;
    file.firstGoodSP = 1002;
    file.checkedVersion = {App::DateTime::Encode(2024, 3, 5), 1};
    ASSERT_TRUE(store.SaveP1File(file));
    // This is what the user's list still holds; the save with checksum 2 stands for the
    // colleague's later check.
    const P1FileDetails seen = file;
    file.checkedVersion->checksum = 2;
    ASSERT_TRUE(store.SaveP1File(file));

    P1FileDetails outdated = seen;
    ASSERT_TRUE(store.SaveNewTime(outdated));
    // The row has checksum 2 and not the 1 of this record, so nothing is deleted. Instead the
    // record takes over the newer version, and the feather results stay.
    ASSERT_TRUE(store.ForgetVersion(outdated)) << store.LastError();
    EXPECT_EQ(outdated.checkedVersion->checksum, 2U);
    EXPECT_EQ(store.ReadProcessedP1Files(QCType::Feather).size(), 1U);
    // This record agrees with the row, so the results, statuses and version go. The first good
    // shot point is a choice, not a result, and stays, as does the attribute database that the
    // lines share.
    ASSERT_TRUE(store.ForgetVersion(file)) << store.LastError();
    EXPECT_FALSE(file.HasBeenChecked() || file.checkedVersion);
    EXPECT_EQ(file.firstGoodSP, 1002);
    EXPECT_EQ(Files(), "qc.db qc_line_attributes.db");
}

TEST_F(QCResultsLines, AListStoresTheChoicesOfItsUserAndNothingElse) {
    P1FileDetails file = Register("/data/a.p190");
    const P1FileDetails listed = file;
    file.firstSP = 1001, file.lastSP = 1020;
    Process(file);

    std::vector<P1FileDetails> files{listed, listed};
    // The id is still that of the first file, but the path decides: this one gets a row of its
    // own.
    files[1].SetFilePath("/data/new.p190");
    ASSERT_TRUE(store.AddP1Files(files));
    EXPECT_EQ(files[0].GetQCStatus(QCType::Feather), 2) << "the list is older than the check";
    EXPECT_GT(files[1].id, file.id);

    P1FileDetails chosen = listed;
    // The record is older than the check, so the save must write the year without putting its
    // outdated shot points and statuses over the 1020 and the 2.
    chosen.firstTime.SetYear(2023);
    ASSERT_TRUE(store.SaveChoices(chosen));
    EXPECT_EQ(Sql("qc.db", "select lsp, lgsp, start_year, status_feather from p1_file where id = 1"),
              "1020.0,0.0,2023,2");
    // Unlike the year, a new end of the good range resets the feather status to 0, as the check
    // was made for another range.
    chosen.lastGoodSP = 1010;
    ASSERT_TRUE(store.SaveChoices(chosen));
    EXPECT_EQ(Sql("qc.db", "select lsp, lgsp, start_year, status_feather from p1_file where id = 1"),
              "1020.0,1010.0,2023,0");
}

TEST_F(QCResultsLines, AttributesAreReplacedLineByLine) {
    const P1FileDetails first = Register("/data/a.p190");
    const P1FileDetails second = Register("/data/b.p190");
    ASSERT_TRUE(store.SaveLineAttributes(first, Attributes(4))) << store.LastError();
    ASSERT_TRUE(store.SaveLineAttributes(second, Attributes(6)));
    QCLineAttributeRows again = Attributes(8);
    again.attributes[1].idx = 5;
    ASSERT_TRUE(store.SaveLineAttributes(first, again));
    ASSERT_TRUE(store.OptimiseLineAttributesDB());
    // Attributes(0) holds 0, 2 and 0 + 1, so the refusal strikes in the middle of the save, and
    // what the save with 8 stored must still be there.
    const RefusedChange refused("insert on attribute_val when new.val = 1");
    EXPECT_FALSE(store.SaveLineAttributes(first, Attributes(0)));

    std::vector<QCProcessLineAttribute> attributes;
    ASSERT_TRUE(store.ReadLineAttributes(attributes));
    ASSERT_EQ(attributes.size(), 2);
    EXPECT_EQ(attributes[0].name, "Feather 'S1'");
    std::vector<QCProcessLineAttributeReadValue> values;
    ASSERT_TRUE(store.ReadLineAttributeValues(first, attributes[1].id, values)) << store.LastError();
    // The shot with NoValue has no entry, and the second value is 8 + 1 = 9 at shot point 1003.
    ASSERT_EQ(values.size(), 2);
    EXPECT_EQ((std::vector{values[1].sp, values[1].E, values[1].N, values[1].val}),
              (std::vector<double>{1003, 12, 22, 9}));
    std::vector<QCProcessLineAttributeReadNodePos> positions;
    EXPECT_FALSE(store.ReadLineNodePositions(second, NodeType::Source, positions));
    ASSERT_TRUE(store.ReadLineNodePositions(second, NodeType::Vessel, positions));
    EXPECT_EQ(positions.size(), 2);

    ASSERT_TRUE(store.DeleteLineAttributes(first));
    // The two counts cover the whole database and show whether the first line's shots and
    // positions went with its values.
    const std::string left =
        "select val, (select count(*) from shot), (select count(*) from node_pos) from attribute_val order by id";
    EXPECT_EQ(Sql(attributesDB, left), "6.0,2,2;2.0,2,2;7.0,2,2");
    folder.Write("qc_line_attributes.bak.db", "older");
    // Clearing turns the database into the backup, in place of the older one. The second call
    // finds nothing to move and must leave that backup alone.
    ASSERT_TRUE(store.ClearLineAttributesDB());
    ASSERT_TRUE(store.ClearLineAttributesDB());
    EXPECT_EQ(Files(), "qc.db qc_line_attributes.bak.db");
    EXPECT_EQ(Sql("qc_line_attributes.bak.db", left), "6.0,2,2;2.0,2,2;7.0,2,2");
}

TEST_F(QCResultsLines, ResultsThatAColleagueRemovesDuringTheirTestsDoNotComeBackEmpty) {
    P1FileDetails file = Register("/data/a.p190");
    Process(file);
    // Keeps the connection of the read below, so that the file disappears while the store still
    // has it open.
    const DB::KeepOpen databases;
    std::vector<QCProcessPlotResultDetails> details;
    store.ReadPlotResultDetails(file, QCType::StreamerDepth, details);
    const std::string path = store.ProcessDBPath(file, QCType::StreamerDepth);
    std::filesystem::remove(path);
    // Opening a missing file can create it in SQLite. The save must fail instead, or an empty
    // database would stand for results that are gone.
    EXPECT_FALSE(store.SaveStatTestResults(file, QCType::StreamerDepth, {}, {}));
    EXPECT_FALSE(std::filesystem::exists(path));
}

TEST_F(QCResultsLines, TestResultsAreReplacedWholeAndPruned) {
    const P1FileDetails first = Register("/data/a.p190");
    const P1FileDetails second = Register("/data/b.p190");
    EXPECT_FALSE(store.SaveStatTestResults(first, QCType::Offsets, {}, {{1, first.id, StatTestState::Pass, 0}}));
    EXPECT_EQ(Files(), "qc.db");
    StoreResults<QCType::Offsets>(first);
    StoreResults<QCType::Offsets>(second);
    StoreResults<QCType::Compare>(second);
    StoreTests(first, QCType::Offsets, {1, 2});

    QCProcessStatTestResult result{
        0,
        0,
        3,
        {StatTestType::OutOfSpecInPoints, -1, 2, 2.5, 4, 5, 6, true, 7, StatTestDataValueType::Delta},
        {StatTestState::Fail, 8.5},
        "text",
        9,
        1};
    // This one result replaces those of both tests, but the summary of test 2, which is not
    // mentioned here, stays.
    ASSERT_TRUE(store.SaveStatTestResults(first, QCType::Offsets, {result}, {{1, first.id, StatTestState::Fail, 8.5}}));
    // No such plot exists. The valid result saved along with it must not be stored either, nor may
    // the Pass replace the Fail with 8.5.
    result.plot_idx = 99;
    EXPECT_FALSE(
        store.SaveStatTestResults(first, QCType::Offsets, {{}, result}, {{1, first.id, StatTestState::Pass, 0}}));
    EXPECT_EQ(Sql("a.p190.offsets.db", "select * from stat_test_result"),
              "3,0,3,3,-1.0,2.0,2.5,4.0,5.0,6.0,1,7,2,8.5,text,9,1,1");
    EXPECT_EQ(Sql("qc.db", "select * from stat_test_summary"), "1,1,2,8.5;2,1,1,0.0");

    StoreTests(second, QCType::Offsets, {1, 2, 3});
    StoreTests(second, QCType::Compare, {4, 5});
    // Gives the pairs of test and file in the summaries, then the test ids in the offsets
    // databases of a and b and in the compare database of b.
    const auto left = [&] {
        const std::string ids = "select test_id from stat_test_result";
        return Sql("qc.db", "select test_id, p1_file_id from stat_test_summary order by 1, 2") + " | " +
               Sql("a.p190.offsets.db", ids) + " | " + Sql("b.p190.offsets.db", ids) + " | " +
               Sql("b.p190.compare.db", ids);
    };
    // Just the pair (2, 1) goes: the first file has no summary of test 3, and those of the second
    // file are not concerned.
    ASSERT_TRUE(store.DeleteLineStatTestSummaries(first, {2, 3}));
    EXPECT_EQ(left(), "1,1;1,2;2,2;3,2;4,2;5,2 | 1 | 1;2;3 | 4;5");
    // Here the type and the test decide, not the file: test 1 goes for both files, along with its
    // results in both offsets databases.
    ASSERT_TRUE(store.DeleteStatTestSummaries(QCType::Offsets, {1}));
    EXPECT_EQ(left(), "2,2;3,2;4,2;5,2 |  | 2;3 | 4;5");
    folder.Write("untested.p190.feather.db", "which nobody opens");
    // The ids are those to keep, so 3 and 4 go. The unreadable feather database has no summary
    // that leads to it, and the purge succeeds without it.
    ASSERT_TRUE(store.PurgeStatTestResults({2, 5})) << store.LastError();
    EXPECT_EQ(left(), "2,2;5,2 |  | 2 | 5");
    const std::string compared = folder.Read("b.p190.compare.db");
    folder.Write("b.p190.compare.db", "which can't be read");
    // An empty list keeps no test. The offsets of b are purged although its compare database
    // fails, and the summaries stay, because they lead the next purge to what is left.
    EXPECT_FALSE(store.PurgeStatTestResults({}));
    folder.Write("b.p190.compare.db", compared);
    EXPECT_EQ(left(), "2,2;5,2 |  |  | 5") << "what is left is found again";
    ASSERT_TRUE(store.PurgeStatTestResults({}));
    EXPECT_EQ(left(), " |  |  | ");
}
