/*
 * Breaks off the checking of a survey line at each possible moment and looks at what is left in
 * the databases. A ProcessedLine holds the outcome of a good run; each round spoils a further run
 * by a kill, a stop, a full disk or a path that can't be written, then compares the stored results
 * with the good ones and lets Complete repair them. Kills happen in a forked child, so the test
 * goes on with nothing but the files the child left behind. Loops move the break one step or
 * commit further until a run gets through, which covers the moments without knowing their number.
 */
#include "qc/store/qc_results.h"
#include "tests/qc/run/qc_project.h"
#include "tests/support/full_disk.h"
#include "tests/support/zip_file.h"

#include <atomic>
#include <filesystem>
#include <optional>

#include <gtest/gtest.h>
#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Domain;
using Texts = std::vector<std::string>;

namespace {

// The exit code by which a child reports that it was stopped on purpose, as opposed to the 0 of
// work that got through.
constexpr int Died = 9;

// A line that has been through all checks, and is run again in a way that doesn't end well.
class ProcessedLine {
  public:
    // The first run sets the standard for all later comparisons, so it must end before anything is
    // spoilt. It also fills the node configuration of the project, which forked children then
    // inherit.
    ProcessedLine() {
        Ruler ruler;
        ruler.parms.shots = 4;
        path = project.AddLine(ruler);
        project.parms.integrity.run = false; // it stores nothing but its status, and its reports take long
        project.Run({path});
        for (const QCType type : TypesWithResults) {
            statuses_[type] = project.Status(path, type);
            results_[type] = project.Results(path, type);
        }
        line_ = project.LineData(path);
        attributes_ = project.Attributes(path);
        files_ = project.DatabaseFiles();
    }

    // The rule that must hold after any break: a check whose database exists, or whose status
    // claims a result, has exactly the results of the good run. Status 0, still due, and 3, a file
    // that couldn't be read through, claim nothing. Line data and attributes must be intact in any
    // case.
    void ExpectWholeOrNotCounted() const {
        for (const QCType type : TypesWithResults) {
            SCOPED_TRACE(ProcessTypeName(type));
            const bool listed =
                std::filesystem::exists(project.parms.databaseFolder + "/" + project.DatabaseOf(path, type));
            const int status = project.Status(path, type);
            if (listed || (status != 0 && status != 3)) {
                EXPECT_EQ(project.Results(path, type), results_.at(type));
            }
        }
        EXPECT_EQ(project.LineData(path), line_);
        EXPECT_EQ(project.Attributes(path), attributes_);
    }

    // Work in progress must not stay behind under another name, such as a journal or a temporary
    // file.
    void ExpectNothingUnfinished() const {
        for (const std::string &name : project.DatabaseFiles()) {
            EXPECT_TRUE(name.ends_with(".db")) << name;
        }
    }

    // The statuses are compared first, since ExpectWholeOrNotCounted would accept a check that is
    // still due. The list of files shows that no remains of the break are left and no database is
    // missing.
    void ExpectCompleteToMendIt() {
        const std::string log = project.Complete({path});
        for (const QCType type : TypesWithResults) {
            EXPECT_EQ(project.Status(path, type), statuses_.at(type)) << log;
        }
        ExpectWholeOrNotCounted();
        EXPECT_EQ(project.DatabaseFiles(), files_);
    }

    QCProject project;
    std::string path;

  private:
    std::map<QCType, int> statuses_;
    std::map<QCType, Texts> results_;
    Texts line_, attributes_, files_;
};

// False once the work gets through without dying.
bool DiesInChild(const std::function<void()> &work) {
    // The child gets a copy of the memory but shares the disk. Counters, hooks and errors set by
    // the work are therefore gone for the parent, which has to judge by the files.
    const pid_t child = fork();
    if (child == 0) {
        work();
        // Leaves without running destructors or exit handlers, so the child doesn't go on to the
        // rest of the test program.
        _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    // A crash by a signal is a failure of the test, not a planned death, and also ends the
    // caller's loop.
    EXPECT_TRUE(WIFEXITED(status));
    return WIFEXITED(status) && WEXITSTATUS(status) == Died;
}

// How many commits may still go through. Atomic because connections may commit from several
// threads.
std::atomic<int> commitsLeft;

// SQLite calls this for each connection opened after it was registered as an automatic extension.
// Databases in memory or temporary ones have no file name and aren't counted.
int WatchCommits(sqlite3 *connection, char **, const sqlite3_api_routines *) {
    if (const char *file = sqlite3_db_filename(connection, "main"); file && *file) {
        // The hook runs before the commit takes effect, so dying here leaves the transaction open.
        // With commitsLeft at 2, two commits pass and the third one ends the process. Returning 0
        // lets a commit go on; the 1 is never reached and merely gives the expression its type.
        sqlite3_commit_hook(
            connection, [](void *) { return --commitsLeft < 0 ? (_exit(Died), 1) : 0; }, nullptr);
    }
    return SQLITE_OK;
}

TEST(QCInterruption, KilledAtEachStep) {
    ProcessedLine line;
    int steps = 0;
    const auto run = [&] {
        line.project.RunFiles({line.project.Details(line.path)}, 1000,
                              [&](int step) { step == steps ? _exit(Died) : void(); });
    };
    // Each round starts from a mended line, so breaks don't add up. The loop ends when the run has
    // fewer steps than the one to die at, or at the first failure, which would otherwise repeat
    // itself.
    for (; DiesInChild(run) && !HasFailure(); ++steps) {
        SCOPED_TRACE(steps);
        line.ExpectWholeOrNotCounted();
        line.ExpectCompleteToMendIt();
    }
    // Guards against a loop that ended at once and tested nothing.
    EXPECT_GT(steps, 10);
}

TEST(QCInterruption, KilledAtEachCommit) {
    ProcessedLine line;
    int commits = 0;
    const auto run = [&] {
        // Both lines run in the child, so the connections of the parent, which check and mend the
        // line, are never cut off.
        commitsLeft = commits;
        sqlite3_auto_extension(reinterpret_cast<void (*)()>(WatchCommits));
        line.project.Run({line.path});
    };
    for (; DiesInChild(run) && !HasFailure(); ++commits) {
        SCOPED_TRACE(commits);
        line.ExpectWholeOrNotCounted();
        line.ExpectCompleteToMendIt();
    }
    EXPECT_GT(commits, 10);
}

TEST(QCInterruption, ALineThatFailsItsAcceptanceTestsIsAtNoMomentPassed) {
    QCProject project;
    project.parms.ClearRunFlags();
    project.parms.attributes.run = false;
    project.parms.offsets.run = true;
    // An acceptance test that the line fails, as the status of 1 at the end confirms.
    project.TestLayback(0, {StatTestType::TotalOutOfSpec, 0, 100});
    const std::string path = project.AddLine({});
    project.Run({path});

    int commits = 0;
    const auto run = [&] {
        commitsLeft = commits;
        sqlite3_auto_extension(reinterpret_cast<void (*)()>(WatchCommits));
        project.Run({path});
    };
    for (; DiesInChild(run) && !HasFailure(); ++commits) {
        // Status 2 would mean passed. The verdict must thus be known by the time the status is
        // stored, and not be corrected in a later commit. Nothing is mended between rounds, so the
        // next run also has to cope with what the last one left.
        EXPECT_LE(project.Status(path, QCType::Offsets), 1) << commits;
    }
    EXPECT_GT(commits, 5);
    EXPECT_EQ(project.Status(path, QCType::Offsets), 1);
}

// Some of the steps come while the threads of the store are at work.
TEST(QCInterruptionWithThreads, StoppedAtEachStep) {
    ProcessedLine line;
    for (int steps = 1; !HasFailure(); ++steps) {
        SCOPED_TRACE(steps);
        // Runs in this process and is stopped after the given number of steps, so unlike a killed
        // run it gets to tidy up and must leave no unfinished files.
        const std::string log = line.project.RunFiles({line.project.Details(line.path)}, steps);
        if (log.find("All processing complete.") != std::string::npos) {
            EXPECT_GT(steps, 10);
            break;
        }
        EXPECT_NE(log.find("Stopped."), std::string::npos) << log;
        // Until the file is reported complete, its earlier Offsets status must not be left
        // standing.
        if (log.find("File complete") == std::string::npos) {
            EXPECT_EQ(line.project.Status(line.path, QCType::Offsets), 0);
        }
        line.ExpectNothingUnfinished();
        line.ExpectWholeOrNotCounted();
        line.ExpectCompleteToMendIt();
    }
}

TEST(QCInterruption, TheDiskFillsAtEachStep) {
    ProcessedLine line;
    for (int steps = 0; !HasFailure(); ++steps) {
        SCOPED_TRACE(steps);
        std::optional<FullDisk> full;
        std::string log = line.project.RunFiles({line.project.Details(line.path)}, 1000, [&](int step) {
            if (step == steps) {
                full.emplace(1000);
            }
        });
        // The space has to be back before the checks, as the repair needs to write.
        full.reset();
        // A run without errors got through before the disk filled, which ends the loop.
        if (line.project.errors.empty()) {
            EXPECT_GT(steps, 10) << log;
            break;
        }
        EXPECT_EQ(log.find("All processing complete."), std::string::npos) << log;
        line.ExpectWholeOrNotCounted();
        line.ExpectCompleteToMendIt();
    }
}

TEST(QCInterruption, AWriteThatFailsCostsOnlyItsOwnCheck) {
    ProcessedLine line;
    const std::string inTheWay =
        line.project.parms.databaseFolder + "/" + QCProject::DatabaseOf(line.path, QCType::Offsets);
    line.project.RunFiles({line.project.Details(line.path)}, 1000, [&](int step) {
        if (step == 2) {
            // A folder with something in it can't be opened as a database or replaced by a file.
            // Creating it throws if a file has that name, so the old database must be gone before
            // step 2.
            std::filesystem::create_directories(inTheWay + "/x");
        }
    });
    ASSERT_EQ(line.project.errors.size(), 1);
    EXPECT_NE(line.project.errors[0].find("The Offsets results were not stored."), std::string::npos);
    EXPECT_EQ(line.project.Status(line.path, QCType::Offsets), 0);
    EXPECT_EQ(line.project.Status(line.path, QCType::Nodes), 2);
    std::filesystem::remove_all(inTheWay);
    const std::string log = line.project.Complete({line.path});
    EXPECT_EQ(line.project.Status(line.path, QCType::Offsets), 2);
    // Complete must redo what is due and leave alone the check that was stored.
    EXPECT_EQ(log.find("Nodes complete"), std::string::npos) << log;
}

TEST(QCInterruption, AReportOrAttributesThatCantBeStoredLeaveTheCheckDue) {
    ProcessedLine line;
    const std::string csv = line.project.parms.outputFolder + "/1001P001.p190.offsets.csv";
    const struct {
        // The report belongs to Offsets alone, so Nodes still passes. The attributes are shared,
        // and without them both checks stay due.
        std::string inTheWay;
        int nodesStatus;
    } cases[] = {{csv, 2}, {line.project.parms.databaseFolder + "/qc_line_attributes.db", 0}};
    for (const auto &[path, nodesStatus] : cases) {
        SCOPED_TRACE(path);
        // True only if a file was there, which proves that the good run wrote to this very path.
        ASSERT_TRUE(std::filesystem::remove(path));
        std::filesystem::create_directories(path + "/x");
        line.project.Run({line.path});
        EXPECT_FALSE(line.project.errors.empty());
        EXPECT_EQ(line.project.Status(line.path, QCType::Offsets), 0);
        EXPECT_EQ(line.project.Status(line.path, QCType::Nodes), nodesStatus);
        std::filesystem::remove_all(path);
        line.ExpectCompleteToMendIt();
        EXPECT_TRUE(std::filesystem::exists(path));
    }
}

TEST(QCInterruption, TheWatchResumesASecondRun) {
    ProcessedLine line;
    ASSERT_TRUE(DiesInChild([&] {
        line.project.RunFiles({line.project.Details(line.path)}, 1000,
                              [&](int step) { step == 2 ? _exit(Died) : void(); });
    }));
    // The state is read back from the database, so the death of the child is enough to make the
    // line due again.
    EXPECT_TRUE(line.project.Details(line.path).IsCheckDue());
    line.ExpectCompleteToMendIt();
    EXPECT_FALSE(line.project.Details(line.path).IsCheckDue());
}

TEST(QCInterruption, ADamagedOrChangingFileHasNoResults) {
    for (const std::string damage : {"a wrong digit behind the good shots", "cut", "grows"}) {
        SCOPED_TRACE(damage);
        QCProject project;
        const std::string plain = project.AddLine({});
        // The member is stored without compression, so the text can be found and changed in the
        // bytes of the archive below.
        WriteZipFile(project.folder.Path("a.zip"), {{"a.p190", project.folder.Read("1001P001.p190"), false}});
        const std::string path = damage == "grows" ? plain : project.folder.Path("a.zip > a.p190");
        project.Run({path});
        ASSERT_EQ(project.Status(path, QCType::Nodes), 2);
        const Texts line = project.LineData(path);

        std::string zip = project.folder.Read("a.zip");
        if (damage == "cut") {
            zip.erase(zip.size() / 2, 2000);
        } else {
            // The last northing in the archive gets a wrong first digit. It still reads as a
            // number, so its value alone doesn't show that the contents no longer match their
            // checksum.
            zip[zip.rfind("67074")] = '5';
        }
        project.folder.Write("a.zip", zip);
        P1FileDetails file = project.Details(path);
        // Ends the good shots before the wrong digit. The check must reach the end of the file all
        // the same to notice it.
        file.lastGoodSP = 1005;
        ASSERT_TRUE(QCResults(project.parms.databaseFolder).SaveP1File(file));
        const std::string log = project.RunFiles({file}, 1000, [&](int step) {
            if (step == 3) {
                // The stream closes at the end of the statement, so the plain file has grown by
                // the next step. This happens in all three cases but matters where the plain file
                // is the one being read.
                std::ofstream(plain, std::ios::app) << "\n";
            }
        });
        EXPECT_FALSE(project.errors.empty()) << log;
        // A file that opens and then proves bad loses its results and gets status 3. One that
        // can't be opened was never started on, so the earlier status and results stay.
        const bool opened = log.find("Unable to open") == std::string::npos;
        EXPECT_TRUE(opened || damage == "cut") << log;
        EXPECT_EQ(project.Status(path, QCType::Nodes), opened ? 3 : 2) << log;
        EXPECT_EQ(project.Results(path, QCType::Nodes).empty(), opened);
        EXPECT_EQ(project.LineData(path), line);
    }
}

} // namespace
