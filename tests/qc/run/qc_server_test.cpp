/*
 * Checks small survey lines a second time and watches what that costs and whether the databases
 * stay free for others. CheckedLines writes the lines and runs the checks once while it is
 * constructed, so a test starts from stored results and measures a repeated check. One test counts
 * file accesses; the others pass a callback that touches the database files between the steps of a
 * run.
 */
#include "foundation/sqlite/sqlite.h"
#include "qc/run/qc_multi_file_process.h"
#include "tests/qc/run/qc_project.h"
#include "tests/support/slow_folder.h"
#include "tests/tools/tool_run.h"

#include <algorithm>
#include <filesystem>

#include <gtest/gtest.h>

using namespace Domain;

namespace {

// A survey of small lines, all of them checked.
struct CheckedLines {
    explicit CheckedLines(int count) {
        project.parms.ClearRunFlags();
        project.parms.offsets.run = project.parms.nodes.run = project.parms.feather.run = true;
        project.parms.attributes.run = true;
        for (int i = 0; i < count; ++i) {
            Ruler ruler;
            ruler.parms.names = {std::to_string(1001 + i) + "P001"};
            ruler.parms.shots = 4;
            paths.push_back(project.Write(ruler.parms.names[0] + ".p190", ruler.Make()));
        }
        project.Run(paths);
    }

    int AccessesOfCheckingAgain(int lines) {
        std::vector<P1FileDetails> files;
        for (int i = 0; i < lines; ++i) {
            files.push_back(project.Details(paths[i]));
        }
        QCMultiFileProcess run(project.parms, project.configs, files);
        const SlowFolder server(project.folder.Path(), 0);
        // The counter keeps running, so the difference of two readings gives the accesses of this
        // run alone. The details are collected before the first reading and do not count.
        const int before = SlowFolder::AccessesOfThread();
        RunTool(run);
        EXPECT_EQ(run.FilesCompleted(), lines);
        return SlowFolder::AccessesOfThread() - before;
    }

    QCProject project;
    std::vector<std::string> paths;
};

TEST(QCOnAServer, ALineCostsFewAccessesHoweverManyThereAre) {
    CheckedLines few(3);
    const int one = few.AccessesOfCheckingAgain(1);
    // The share of a further line is what two lines cost less what one costs, which leaves out the
    // fixed cost of a run.
    const int next = few.AccessesOfCheckingAgain(2) - one;
    EXPECT_LE(one, 400);
    EXPECT_LE(next, 400);

    CheckedLines many(20);
    // Equal, not just below a limit: the project now holds 20 lines instead of 3, and a cost that
    // grew with them would show here.
    EXPECT_EQ(many.AccessesOfCheckingAgain(1), one);
}

TEST(QCOnAServer, ALineThatCannotBeReadLeavesNoDatabaseOpen) {
    CheckedLines lines(2);
    QCProject &project = lines.project;
    const std::string database = project.parms.databaseFolder + "/qc.db";
    const std::vector<P1FileDetails> files = {project.Details(lines.paths[0]), project.Details(lines.paths[1])};
    std::filesystem::remove(lines.paths[0]);
    project.RunFiles(files, 1000, [&](int step) {
        if (step == 1) { // the first line has failed
            std::filesystem::copy_file(database, database + ".copy");
            // On Windows a file that SQLite still has open cannot be replaced, so this throws if
            // the failed line left its connection open.
            std::filesystem::rename(database + ".copy", database);
        }
    });
    EXPECT_EQ(project.errors.size(), 1U) << "only the first line has failed: " << project.errors.back();
}

TEST(QCOnAServer, OthersCanWriteBetweenAllSteps) {
    CheckedLines lines(1);
    QCProject &project = lines.project;
    project.TestLayback(0, {StatTestType::TotalOutOfSpec, 0, 100});
    const std::string log = project.RunFiles({project.Details(lines.paths[0])}, 1000, [&](int step) {
        for (const std::string name : {"qc.db", "qc_parms.db", "qc_line_attributes.db"}) {
            DB::SQLite other(project.parms.databaseFolder + "/" + name);
            // An exclusive transaction fails while another connection is writing, so a run may not
            // keep a write transaction open from one step to the next.
            EXPECT_NO_THROW(other.ExecuteScript("begin exclusive; commit")) << name << " at step " << step;
        }
    });
    EXPECT_NE(log.find("File complete"), std::string::npos) << log;
    EXPECT_EQ(project.Status(lines.paths[0], QCType::Offsets), 1);
}

} // namespace
