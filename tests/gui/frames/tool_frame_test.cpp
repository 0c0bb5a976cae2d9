/*
 * Tests the window that tools share, through a small tool and a process that obeys the test. Run
 * starts the process, which repeats its step until Orders tells it to finish or the user aborts
 * it; the window follows its progress and reports the end. The fixture owns the project data, the
 * orders and the window, and lets a test wait for the end of a run. Most tests deal with the
 * moments at which stopping, closing, questions and the end of a run meet.
 */
#include "foundation/files/paths.h"
#include "gui/base/application_data.h"
#include "gui/base/message_boxes.h"
#include "gui/controls/status_panels.h"
#include "gui/controls/virtual_list.h"
#include "gui/frames/tool_frame.h"
#include "gui/log/log_edit.h"
#include "gui/log/log_view_frame.h"
#include "project/tarvomi_project_manager.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"
#include "tests/survey/p190_text.h"

#include <atomic>
#include <chrono>
#include <thread>

#include <QPointer>
#include <QProgressBar>
#include <QSplitter>
#include <QToolButton>
#include <gtest/gtest.h>

using App::MessageResult;
using Gui::ToolFrameParms;

namespace {

// How far the run may go, and what became of it.
struct Orders {
    // Atomic, since the test changes and reads these while the process is at work.
    std::atomic<int> file = 0;
    std::atomic<bool> finish = false;
    std::atomic<int> ended = 0;
};

// Reports the same line, shot and percentage in each step, so a test can wait for known values. It
// goes on until finish is set or the run is cancelled.
class ObedientProcess : public App::ThreadableProcess {
  public:
    explicit ObedientProcess(Orders &orders) : orders_(orders) {}
    void Begin() override { LogInfo("begun"); }
    void Step() override {
        const int file = orders_.file;
        SetInputFile(file, {});
        SetDetailText("L1001P1");
        SetCurrentShot(1234);
        SetPercent(42.9);
        if (orders_.finish) {
            SetFinished();
        }
        // Keeps the endless steps from taking up a whole processor.
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    void End() override {
        LogInfo("ended");
        // Counted last, so a test that sees the number knows that the closing message has been
        // logged.
        ++orders_.ended;
    }

  private:
    Orders &orders_;
};

class TestTool : public Gui::ToolFrame {
  public:
    TestTool(QWidget *owner, App::ApplicationData *appData, const ToolFrameParms &parms, Orders &orders)
        : ToolFrame(owner, appData, parms), orders_(orders) {
        auto *splitter = new QSplitter(Qt::Vertical);
        // The list exists if the parameters ask for files; otherwise the pointer is null.
        if (P1ListFrame) {
            splitter->addWidget(P1ListFrame);
        }
        splitter->addWidget(LogFrame);
        Content->addWidget(splitter);
        resize(700, 460);
        show();
        // Key presses and shortcuts need an active window. This is an EXPECT because the ASSERT
        // macros return from the function, which a constructor doesn't allow.
        EXPECT_TRUE(QTest::qWaitForWindowActive(this));
    }

    void StartProcessing() override {
        // Reset for each run, or a second one would end at its first step.
        orders_.finish = false;
        StartRun(std::make_unique<ObedientProcess>(orders_));
    }
    void OnProcessFinished(App::ThreadableProcess &process) override {
        // During this call the run still counts as active; the tests see it gone after the end.
        EXPECT_TRUE(AppData->HasActiveProcesses());
        finishedAt = process.GetProgress().percent;
    }
    bool QueryClose() override { return mayClose; }
    // A recognisable value, by which the tests find out which project the options were stored in.
    void StoreOptions(App::TarvomiProject &project) const override { project.extract.default_dir = "chosen"; }
    using ToolFrame::StartLog;

    double finishedAt = -1;
    bool mayClose = true;

  private:
    Orders &orders_;
};

class ToolFrameTest : public testing::Test {
  protected:
    ToolFrameTest() { data.ProjectFileName = folder.Path("survey.prj"); }
    // Deletes the window before the members it refers to, data and orders, are destroyed. If it
    // has already closed and deleted itself, the pointer is null and nothing happens.
    ~ToolFrameTest() override { delete tool; }

    TestTool &Open(ToolFrameParms parms = {}) {
        parms.Caption = "Test Tool";
        tool = new TestTool(nullptr, &data, parms, orders);
        return *tool;
    }
    static void Click(QWidget *button) { QTest::mouseClick(button, Qt::LeftButton); }
    bool WaitForEnd() {
        // A window that is gone counts as ended too, since some runs end with the window closing
        // itself.
        return QTest::qWaitFor([this] { return !tool || !tool->IsRunning(); });
    }
    std::string LogText() const { return s(tool->LogFrame->Log->toPlainText()); }

    TestDesktop desktop;
    TempFolder folder;
    App::ApplicationData data;
    Orders orders;
    // Becomes null by itself when the window is deleted, so the tests can use it to see whether
    // the window still exists.
    QPointer<TestTool> tool;
};

} // namespace

TEST_F(ToolFrameTest, ShowsARunFromStartToEnd) {
    const std::string files[] = {folder.Write("a.p190", Survey::P190Text(Survey::MakeLine({.shots = 3}))),
                                 folder.Write("b.p190", Survey::P190Text(Survey::MakeLine({.shots = 3})))};
    TestTool &form = Open({.LogTitle = "Tarvomi test utility", .Files = Gui::P1ListFrameParms()});
    form.P1ListFrame->AddFiles({files[0], files[1]});
    // Files are added in the background, so this click comes too early: it brings a message and no
    // run.
    Click(form.RunButton);
    EXPECT_FALSE(form.IsRunning());
    ASSERT_EQ(desktop.messages.size(), 1U) << "files are still being added";
    ASSERT_TRUE(QTest::qWaitFor([&] { return !form.P1ListFrame->IsAdding(); }));

    form.activateWindow(); // there is no window manager to do it
    ASSERT_TRUE(QTest::qWaitForWindowActive(&form));
    // Alt+R is the mnemonic in "&Run", so this also covers the keyboard.
    QTest::keyClick(&form, Qt::Key_R, Qt::AltModifier);
    ASSERT_TRUE(QTest::qWaitFor([&] { return form.IsRunning(); }));
    EXPECT_EQ(form.RunButton->text(), "&Stop");
    EXPECT_FALSE(form.BrowseP1Button->isEnabled());
    EXPECT_FALSE(form.ExitButton->isEnabled());
    EXPECT_TRUE(data.HasActiveProcesses());
    EXPECT_TRUE(QTest::qWaitFor([&] { return form.StatusBar->GetPanelText(3) == "1234"; }));
    EXPECT_EQ(form.StatusBar->GetPanelText(1), "L1001P1");
    // The process reports 42.9; the bar takes whole numbers and cuts off the rest, while
    // finishedAt below gets the full value.
    EXPECT_EQ(form.ProgressBar->value(), 42);
    desktop.SavePicture(form, "tool_frame_running");

    form.P1ListFrame->SetSortColumn(Gui::P1ListColumn::File, true);
    // The process counts files in the order they had at the start, where 1 is b.p190. Sorting has
    // since moved that file to row 0, so the selection must follow the file and not the row
    // number.
    orders.file = 1;
    const auto selected = [&] { return form.P1ListFrame->GetFirstSelectedFile().GetFullPathName(); };
    EXPECT_TRUE(QTest::qWaitFor([&] { return selected() == files[1]; })) << "row 0 now";

    orders.finish = true;
    ASSERT_TRUE(WaitForEnd());
    EXPECT_EQ(form.finishedAt, 42.9);
    EXPECT_EQ(form.RunButton->text(), "&Run");
    EXPECT_TRUE(form.BrowseP1Button->isEnabled());
    EXPECT_TRUE(form.ExitButton->isEnabled());
    EXPECT_FALSE(data.HasActiveProcesses());
    EXPECT_EQ(form.P1ListFrame->GetSelectedCount(), 0);
    const std::string log = LogText();
    // The title comes before the first message of the process, and the order of the log is that of
    // the run.
    EXPECT_LT(log.find("Tarvomi test utility"), log.find("begun"));
    EXPECT_LT(log.find("begun"), log.find("ended"));
    desktop.SavePicture(form, "tool_frame");
}

TEST_F(ToolFrameTest, StopAsksFirst) {
    TestTool &form = Open();
    Click(form.RunButton);
    // The same button now stops. The answer is set before the click, because the click brings up
    // the question.
    desktop.Answer(MessageResult::No);
    Click(form.RunButton);
    EXPECT_EQ(desktop.messages.back().text, "ABORT PROCESS?");
    EXPECT_TRUE(form.IsRunning());

    desktop.Answer(MessageResult::Yes);
    Click(form.RunButton);
    ASSERT_TRUE(WaitForEnd());
    // An aborted process still goes through End, after the abort has been noted in the log.
    EXPECT_EQ(orders.ended, 1);
    EXPECT_LT(LogText().find("Processing aborted by user"), LogText().find("ended"));

    Click(form.RunButton);
    desktop.Use<QMessageBox>("the question", [&](QMessageBox &box) {
        // Lets the run end by itself while the question is still open, and answers Yes afterwards.
        orders.finish = true;
        EXPECT_TRUE(WaitForEnd());
        box.button(QMessageBox::Yes)->click();
    });
    Click(form.RunButton);
    EXPECT_FALSE(form.IsRunning()) << "the answer came too late, and starts nothing";
    // One end for the aborted run and one for this run: the late Yes caused neither another end
    // nor another start.
    EXPECT_EQ(orders.ended, 2);
}

TEST_F(ToolFrameTest, StaysOpenWhileItRuns) {
    TestTool &form = Open();
    Click(form.RunButton);
    // Without a CloseQuestion a running tool refuses to close and doesn't ask.
    EXPECT_FALSE(form.close());
    EXPECT_TRUE(desktop.messages.empty());

    // What the main form does when the user closes the program nevertheless.
    data.CancelProcesses();
    // Cancelling twice must have the same effect as cancelling once.
    data.CancelProcesses();
    ASSERT_TRUE(WaitForEnd());
    EXPECT_FALSE(data.HasActiveProcesses());
    // With no run left, the tool itself can still object through QueryClose.
    form.mayClose = false;
    EXPECT_FALSE(form.close());
    form.mayClose = true;
    Click(form.ExitButton);
    // The window is deleted after the click has been handled, so this has to be waited for.
    EXPECT_TRUE(QTest::qWaitFor([this] { return tool.isNull(); }));
    App::TarvomiProject saved;
    ASSERT_TRUE(App::TarvomiProjectManager::Load(data.ProjectFileName, saved));
    // Closing stored the options of the tool and saved them in the project file.
    EXPECT_EQ(saved.extract.default_dir, "chosen");
}

TEST_F(ToolFrameTest, ClosesAfterTheRunThatTheUserGivesUp) {
    TestTool &form = Open({.CloseQuestion = "Abort Process?"});
    Click(form.RunButton);
    desktop.Answer(MessageResult::No);
    EXPECT_FALSE(form.close());
    EXPECT_TRUE(form.IsRunning());
    desktop.Answer(MessageResult::Yes);
    // Even after Yes the window can't close yet, because the process has to end first. It closes
    // and deletes itself once that has happened.
    EXPECT_FALSE(form.close());
    EXPECT_TRUE(QTest::qWaitFor([this] { return tool.isNull(); }));
    EXPECT_EQ(orders.ended, 1);
}

TEST_F(ToolFrameTest, ClosesOnlyWhenNoDialogIsOpenAnyMore) {
    TestTool &form = Open({.CloseQuestion = "Abort Process?"});
    Click(form.RunButton);
    desktop.Answer(MessageResult::Yes);
    EXPECT_FALSE(form.close());
    // The run ends while this message box is open. The window wants to close from then on, but has
    // to wait until the box is gone.
    desktop.Use<QMessageBox>("a question of the window", [&](QMessageBox &box) {
        EXPECT_TRUE(WaitForEnd());
        // Gives a close that comes too early the time to happen, before the pointer is checked.
        QTest::qWait(100);
        ASSERT_TRUE(tool);
        EXPECT_TRUE(box.isVisible());
        box.reject();
    });
    Gui::ShowWarningBox("Go on?", App::MessageButtons::YesNo);
    EXPECT_TRUE(QTest::qWaitFor([this] { return tool.isNull(); }));
}

TEST_F(ToolFrameTest, EndsItsRunWhenItIsDestroyed) {
    Click(Open().RunButton);
    delete tool;
    // Checked without waiting: the destructor must have let the process end, since the process
    // refers to objects of the fixture.
    EXPECT_EQ(orders.ended, 1);
    EXPECT_FALSE(data.HasActiveProcesses());
}

TEST_F(ToolFrameTest, WritesTheLogToAFile) {
    TestTool &form = Open({.LogTitle = "Tarvomi test utility"});
    form.StartLog(folder.Path("log.txt"));
    Click(form.RunButton);
    orders.finish = true;
    ASSERT_TRUE(WaitForEnd());
    const std::string log = folder.Read("log.txt");
    EXPECT_NE(log.find("Tarvomi test utility"), std::string::npos);
    EXPECT_NE(log.find("ended"), std::string::npos);
    // First and last find are the same place, so the title stands once in the window although a
    // log file was started as well.
    EXPECT_EQ(LogText().find("Tarvomi test utility"), LogText().rfind("Tarvomi test utility"));

    // The folder doesn't exist, so no file can be opened. That brings a message, but the tool must
    // still be able to run.
    form.StartLog(folder.Path("missing/log.txt"));
    EXPECT_EQ(desktop.messages.back().text, "Unable to open log file:\n\n" + folder.Path("missing/log.txt"));
    Click(form.RunButton);
    orders.finish = true;
    ASSERT_TRUE(WaitForEnd());
    EXPECT_NE(LogText().find("ended"), std::string::npos);
}

TEST_F(ToolFrameTest, LeavesAnotherProjectAlone) {
    TestTool &form = Open();
    // A copy of the project has the same folders.
    ASSERT_TRUE(App::TarvomiProjectManager::Save(data.ProjectFileName, data.Project));
    // Another project is loaded while the window is open, and the window still belongs to
    // survey.prj.
    ASSERT_TRUE(data.LoadProject(folder.Write("copy.prj", folder.Read("survey.prj"))));
    const std::string copy = folder.Read("copy.prj");
    EXPECT_TRUE(form.close());
    // Neither the loaded project nor its file may receive the options of a window that was opened
    // for another one.
    EXPECT_EQ(data.Project.extract.default_dir, "");
    EXPECT_EQ(folder.Read("copy.prj"), copy);
    ASSERT_TRUE(data.LoadProject(folder.Path("survey.prj")));
    // They went into the file of the window's own project, and show up when that is loaded again.
    EXPECT_EQ(data.Project.extract.default_dir, "chosen");
}

TEST_F(ToolFrameTest, AsksOnceAboutAllFilesThatExist) {
    // Nothing to overwrite and no problems: the answer is yes, without a question.
    EXPECT_TRUE(Gui::ConfirmOutputs({}));
    EXPECT_TRUE(desktop.messages.empty());
    App::OutputCheck check;
    for (int i = 0; i < 12; ++i) {
        check.existing.push_back("line" + std::to_string(i));
    }
    check.existing.emplace_back("/home/me/report.txt");
    desktop.Answer(MessageResult::No);
    EXPECT_FALSE(Gui::ConfirmOutputs(check));
    // The report was added last but is listed second, ahead of line1; the others keep their order.
    // 12 lines and the report make 13.
    EXPECT_EQ(desktop.messages.back().text,
              "Overwrite these 13 files?\n\nline0\n/home/me/report.txt\nline1\nline2\nline3\n"
              "line4\nline5\nline6\nline7\nline8\nline9\nline10\nline11");
    desktop.Answer(MessageResult::Yes);
    EXPECT_TRUE(Gui::ConfirmOutputs(check));
    // Problems take precedence over the question: the files still exist, but the messages are
    // shown instead, and the result is false whatever the user would answer.
    check.problems = {"No room.", "No air."};
    EXPECT_FALSE(Gui::ConfirmOutputs(check));
    EXPECT_EQ(desktop.messages.back().text, "No room.\n\nNo air.");
}

TEST_F(ToolFrameTest, ReadsFilesByTheRulesOfTheProject) {
    // Start 2, length 4, counted from the left beginning with 1: characters 2 to 5 of the name are
    // "1001".
    data.Project.main.SequenceParms = {2, 4, false}; // of L1001P1001
    data.Settings.DefaultToP190 = false;
    TestTool &form = Open({.Files = Gui::P1ListFrameParms()});
    form.P1ListFrame->AddFiles({folder.Write("a.p190", Survey::P190Text(Survey::MakeLine({.shots = 3})))});
    // The details are read in the background, so the sequence number is there once adding is over.
    ASSERT_TRUE(QTest::qWaitFor([&] { return !form.P1ListFrame->IsAdding(); }));
    EXPECT_EQ(form.P1ListFrame->GetFileDetails(0).sequenceNumber, 1001);
}
