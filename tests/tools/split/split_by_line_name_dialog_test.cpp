/*
 * Drives the command that splits files by line name as a user would, with a TestDesktop that
 * supplies the chosen files and answers and collects the messages. The command returns while its
 * run is still active, so the tests wait in Qt's event loop for the message that ends it. Choices
 * have to be queued before the command is called, and answers before the loop turns. Besides the
 * messages, the tests check which parts are on disk and that ApplicationData no longer counts the
 * run.
 */
#include "gui/base/application_data.h"
#include "qc/store/qc_results.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"
#include "tests/survey/p190_text.h"
#include "tools/split/split_by_line_name_dialog.h"

#include <gtest/gtest.h>

namespace {

class SplitByLineNameCommand : public testing::Test {
  protected:
    void Start(const std::vector<std::string> &paths) {
        desktop.ChooseFiles(paths);
        Gui::SplitByLineName(&owner, &data);
    }
    std::string WaitForMessage() {
        EXPECT_TRUE(QTest::qWaitFor([this] { return !desktop.messages.empty(); }, 60000));
        // Once the outcome is shown the run must be off both counts, that of the application and
        // that of the owner window.
        EXPECT_FALSE(data.HasActiveProcesses() || Gui::IsSplitByLineNameRunning(&owner));
        // After a timeout there is no front element to take, so an empty text goes back and the
        // caller's comparison fails.
        return desktop.messages.empty() ? "" : desktop.messages.front().text;
    }

    TestDesktop desktop;
    TempFolder folder;
    App::ApplicationData data;
    QWidget owner;
    // Initialised with folder, so it must stay declared below it. The file holds two lines, A and
    // B, and therefore gives two parts.
    const std::string path = folder.Write("day.p190", Survey::P190Text(Survey::MakeLine({.names = {"A", "B"}})));
};

} // namespace

TEST_F(SplitByLineNameCommand, CountsAsARunAndTellsItsOutcome) {
    // The same path is chosen twice but counts once: the message speaks of 1 file, with a part
    // each for A and B.
    Start({path, path});
    // Checked before the event loop turns, while the run can't yet have reported its end.
    EXPECT_TRUE(data.HasActiveProcesses() && Gui::IsSplitByLineNameRunning(&owner));
    desktop.Answer(App::MessageResult::No);
    EXPECT_EQ(WaitForMessage(), "1 file processed, 2 files output.\n\n Open output folder?");
    EXPECT_TRUE(folder.Read("day_lines/B.0.p190").starts_with("H0100"));
}

TEST_F(SplitByLineNameCommand, SplitsNothingWhenOneFileIsOfAnotherFormat) {
    // One file of a foreign format holds back the whole choice, so even the good day.p190 gets no
    // output folder.
    Start({path, folder.Write("map.dxf", "0\nSECTION\n")});
    EXPECT_EQ(WaitForMessage(), "File format not supported for files: \n" + folder.Path("map.dxf"));
    EXPECT_FALSE(std::filesystem::exists(folder.Path("day_lines")));
}

TEST_F(SplitByLineNameCommand, FailsWhenOneInputDoes) {
    // This file passes the check of formats and fails only while it is split. The parts of the
    // other input therefore stay, unlike in the test above.
    Start({path, folder.Write("day.x01", "H00 SPS format version 2.1\nX  1001\n")});
    EXPECT_TRUE(WaitForMessage().starts_with("Split files by line name failed.\nday.x01: A relation file"));
    EXPECT_TRUE(std::filesystem::exists(folder.Path("day_lines/A.0.p190")));
}

TEST_F(SplitByLineNameCommand, AsksBeforeAPartTakesThePlaceOfALineInQC) {
    Domain::P1FileDetails row;
    // The stored results know line B as old.p190 in the project folder, which is also where the
    // split would put B.0.p190. The row must be saved before the command starts.
    row.SetFullPathName(folder.Write("day_lines/old.p190", ""));
    row.lineName = "B";
    ASSERT_TRUE(Domain::QCResults(folder.Path()).SaveP1File(row));
    data.Project.main.Paths = {.ProjectFolder = folder.Path("day_lines"), .DatabaseFolder = folder.Path()};
    data.Project.qc.autoProcessNew = true;
    std::filesystem::create_directory(folder.Path("elsewhere"));
    desktop.ChooseFile(path);
    // The desktop's replies are used in this order: No to the replacement, another output folder,
    // then No to the message that ends the run. Hence the wait for two messages.
    desktop.Answer(App::MessageResult::No);
    desktop.ChooseFile(folder.Path("elsewhere"));
    desktop.Answer(App::MessageResult::No);
    Gui::SplitByLineName(&owner, &data);
    ASSERT_TRUE(QTest::qWaitFor([this] { return desktop.messages.size() == 2; }, 60000));
    EXPECT_TRUE(desktop.messages[0].text.ends_with("\n\nLine B: B.0.p190 in place of old.p190"));
    EXPECT_TRUE(folder.Read("elsewhere/A.0.p190").starts_with("H0100"));
    EXPECT_FALSE(std::filesystem::exists(folder.Path("day_lines/A.0.p190")));
}

TEST_F(SplitByLineNameCommand, EndsInSilenceWhenTheProgramCloses) {
    Start({path});
    // Cancelled right after the start, before the event loop has turned.
    data.CancelProcesses();
    EXPECT_TRUE(QTest::qWaitFor([this] { return !data.HasActiveProcesses(); }, 60000));
    // Gives a message that is still queued its chance to appear, or the check for silence would
    // come too early.
    QCoreApplication::processEvents();
    EXPECT_TRUE(desktop.messages.empty());
}
