/*
 * Drives the window behind the "Setup" button of the streamer depths page by signals, actions and
 * key strokes, then checks what it stores, reports and plots. For the form tests SetUp first runs
 * the four example lines, so that there are depths and feathers to judge. Answers and dialog
 * handlers are queued with the desktop before the action that asks for them, and that order has to
 * be kept. Verdicts are counted straight from qc.db and parameter sets from their own database, so
 * that a test sees what was stored and not only what is shown. The last test needs no project and
 * works on the criteria dialog alone.
 */
#include "foundation/sqlite/sqlite.h"
#include "gui/base/prompt_dialog.h"
#include "gui/controls/status_panels.h"
#include "gui/controls/string_grid.h"
#include "gui/controls/tag_combo.h"
#include "gui/controls/virtual_list.h"
#include "gui/log/log_edit.h"
#include "gui/log/log_view.h"
#include "gui/multiplot/multiplot.h"
#include "project/qc_type_table.h"
#include "qc/acceptance/taste_config.h"
#include "qc/store/qc_results.h"
#include "qc_gui/results/line_list_dialog.h"
#include "qc_gui/taste/acceptance_test_criteria_dialog.h"
#include "qc_gui/taste/taste_form.h"
#include "qc_gui/taste/trend_plot_configuration_frame.h"
#include "tests/qc_gui/window/qc_form_fixture.h"
#include "tests/support/refused_change.h"
#include "tests/support/slow_folder.h"

#include <QCheckBox>
#include <QPushButton>
#include <QToolButton>

using App::MessageResult;
using Domain::QCType;
using Gui::TAcceptanceTestCriteriaDialog;
using Texts = std::vector<std::string>;

namespace {

// Zero-based, so the grid cells of this series are addressed with 1 + MaxDepth, which is 3.
constexpr int MaxDepth = 2; // among the series of streamer depths

// The example survey with its depths and feather checked, and the window that "Setup ..." opens.
class TasteFormTest : public QCFormTest {
  protected:
    // The flags are set after the fixture's SetUp, which clears them, and before OpenWithLines,
    // which creates the window from the project.
    void SetUp() override {
        QCFormTest::SetUp();
        appData.Project.qc.feather.run = appData.Project.qc.streamerDepths.run = true;
        // Assigning a whole value also puts members that are not listed back to their defaults.
        appData.Project.taste = {.offsetsTests = false, .nodesTests = false, .comparisonTests = false};
        OpenWithLines();
        Choose("RunButtonMenuRunAllLines");
        Settle();
        OpenTaste();
    }

    // Emits clicked() instead of calling click(), which would do nothing on a disabled button. The
    // run of SetUp has to be finished by then, since the window works on its results.
    void OpenTaste() {
        for (QPushButton *button : form->findChildren<QPushButton *>(QRegularExpression("^StreamerDepths.*Setup"))) {
            emit button->clicked();
        }
        // Find throws if there is no such window. The cast itself checks nothing and relies on the
        // object name.
        taste = static_cast<Gui::TTasteForm *>(&Find<QWidget>("TasteForm"));
        ASSERT_TRUE(QTest::qWaitForWindowActive(taste));
    }
    // The old window has to be gone before the new one is looked up, because both bear the same
    // name. If there are unsaved changes, the answer to the question must be queued before this
    // call.
    void Reopen() {
        taste->close();
        ASSERT_TRUE(QTest::qWaitFor([this] { return !taste; }, 60'000));
        OpenTaste();
    }
    // Keeps the event loop running, in which the work of the window ends. It reads through the
    // pointer, so the window must stay open meanwhile.
    void WaitForTaste() {
        ASSERT_TRUE(QTest::qWaitFor([this] { return !taste->IsBusy(); }, 60'000));
    }
    // Looked up at each call, because Reopen replaces the window and its frames; a reference kept
    // across Reopen would dangle.
    Gui::TAcceptanceTestParmsFrame &Tests() {
        return static_cast<Gui::TAcceptanceTestParmsFrame &>(Find<QWidget>("Strmr_DepthTAcceptanceTestParmsFrame"));
    }
    // Found by its position, so a page inserted before it would break the cast.
    Gui::TTrendPlotConfigurationFrame &Trends() {
        return static_cast<Gui::TTrendPlotConfigurationFrame &>(*taste->TAPageControl->widget(3));
    }
    // The name is given without its prefix: "Edit" triggers PopupMenuEdit of that frame.
    static void Command(QWidget &frame, const QString &name) {
        frame.findChild<QAction *>("PopupMenu" + name)->trigger();
    }
    static void Press(QWidget &frame, const char *name) { frame.findChild<QAbstractButton *>(name)->click(); }

    // No value may lie above the limit; a test for each limit.
    void EnterLimits(const Texts &limits) {
        // {"9", "10"} adds two tests, -9 to 9 and -10 to 10, to the cells that are selected when
        // "Edit" is triggered. The limits are copied into the handler, as it runs only when the
        // dialog opens.
        desktop.Use<TAcceptanceTestCriteriaDialog>("criteria", [limits](TAcceptanceTestCriteriaDialog &dialog) {
            for (const std::string &limit : limits) {
                dialog.AddTestButton->click();
                dialog.Minimum->setText("-" + q(limit));
                dialog.Maximum->setText(q(limit));
            }
            TestDesktop::SavePicture(dialog, "taste_criteria");
            dialog.accept();
        });
        Command(Tests(), "Edit");
    }
    // Fills both the edit and the combo box, so that one helper serves prompts that read either of
    // them.
    void EnterName(const char *name) {
        desktop.Use<TDialog>("a name", [name](TDialog &dialog) {
            dialog.Edit1->setText(name);
            dialog.ComboBox->setCurrentText(name);
            dialog.accept();
        });
    }
    // Rows are positions in the line list. Without an argument all four example lines are chosen.
    void PickLines(std::vector<int> rows = {0, 1, 2, 3}) {
        desktop.Use<Gui::TQCDBLineListDialog>("lines", [rows](Gui::TQCDBLineListDialog &dialog) {
            dialog.LineList->SelectIndexes(rows, false);
            dialog.accept();
        });
    }
    // The condition is pasted into the SQL as it is, so "1" counts every row with a positive
    // test_id. A new connection for each call sees what has been committed by then.
    int CountStored(const std::string &where) {
        DB::SQLite database(folder.Path("database/qc.db"));
        return database.Query("select count(*) from stat_test_summary where test_id > 0 and " + where)->GetInt(0);
    }

    // Turns null when the window is deleted, which is how the tests notice that it has closed.
    QPointer<Gui::TTasteForm> taste;
};

} // namespace

TEST_F(TasteFormTest, RunsTheTestsThatWereEnteredAndSaved) {
    EXPECT_EQ(taste->FormModeTabSet->currentIndex(), 1);
    EXPECT_EQ(taste->AccPageControl->currentWidget(), &Tests());
    // The member pointer serves as the predicate: a type has a page here if its testsWord is set.
    EXPECT_EQ(taste->AccPageControl->count(), std::ranges::count_if(Domain::QCTypes, &Domain::QCTypeInfo::testsWord));
    ASSERT_EQ(Tests().GetParameterSet().ItemCount(), 2);
    // Tests are entered in one cell and copied to the next with the keyboard, so two cells hold
    // two tests each.
    Tests().ParmsGrid->FocusCell(1 + MaxDepth, 1);
    EnterLimits({"9", "10"});
    // The criteria dialog took the activation away, and the key strokes need the window and its
    // grid to have it again.
    taste->activateWindow();
    Tests().ParmsGrid->setFocus();
    ASSERT_TRUE(QTest::qWaitForWindowActive(taste));
    QTest::keyClick(Tests().ParmsGrid, Qt::Key_C, Qt::ControlModifier);
    Tests().ParmsGrid->FocusCell(1 + MaxDepth, 2);
    QTest::keyClick(Tests().ParmsGrid, Qt::Key_V, Qt::ControlModifier);
    // Cancel has to keep the window open with its changes. Yes then saves them, which the reopened
    // window proves.
    desktop.Answer(MessageResult::Cancel);
    EXPECT_FALSE(taste->close());
    desktop.Answer(MessageResult::Yes);
    Reopen();
    // A cell shows one line for each test, so two tests make one line break.
    EXPECT_EQ(q(Tests().ParmsGrid->GetCell(1 + MaxDepth, 2)).count('\n'), 1);
    TestDesktop::SavePicture(*taste, "taste_tests");

    // One receiver of one line is 9.5 m deep: of 16 verdicts one is a failure.
    PickLines();
    Press(*taste, "RunAccTestsButton");
    // Checked before the event loop runs again, so the buttons must change at once when the run is
    // started.
    EXPECT_EQ(Find<QToolButton>("RunAccTestsButton").text(), "Stop");
    EXPECT_FALSE(Find<QToolButton>("AccExitButton").isEnabled());
    WaitForTaste();
    // Two cells with two tests for four lines give 2 * 2 * 4 = 16 verdicts. 9.5 breaks the limit
    // of 9 but not that of 10, so one fails and 15 pass.
    EXPECT_EQ(CountStored("result_type = 1"), 15);
    EXPECT_EQ(CountStored("result_type = 2"), 1);
    const auto *report = taste->findChild<TLogView *>();
    ASSERT_TRUE(report);
    EXPECT_EQ(report->windowTitle(), "Stat Test: Strmr_Depth");
    EXPECT_TRUE(report->MainLog->toPlainText().contains("1004P004"));

    // A copy that is not saved leaves its source's results alone, and saving drops those of the former tests.
    Tests().ParmsGrid->FocusCell(1 + MaxDepth, 2);
    Command(Tests(), "Copy");
    Tests().ParmsGrid->FocusCell(1, 2);
    Command(Tests(), "Paste");
    PickLines();
    // With No the run uses the copied tests without saving them, and the one stored failure must
    // still be there afterwards.
    desktop.Answer(MessageResult::No);
    Press(*taste, "RunAccTestsButton");
    WaitForTaste();
    EXPECT_EQ(CountStored("result_type = 2"), 1);
    Command(Tests(), "SaveParameterSet");
    WaitForTaste();
    EXPECT_EQ(CountStored("1"), 0);
    // Cancel and Yes on closing and No before the run; saving by command asked nothing.
    EXPECT_EQ(desktop.messages.size(), 3U); // the three questions
}

// The store reads the same database as the window, so that each command can be checked without the
// window's own view of it.
TEST_F(TasteFormTest, KeepsTheCurrentSetAndReplacesNoneUnasked) {
    Domain::AcceptanceTestParms store(appData.Project.GetQCParmsDbPath(), "metres");
    Command(Tests(), "SelectAll");
    EnterLimits({"9"});
    EnterName("client");
    Command(Tests(), "SaveParameterSetAs");
    // The name is taken, and after No the stored set must still be empty instead of holding the
    // new limits.
    EnterName("default");
    desktop.Answer(MessageResult::No);
    Command(Tests(), "SaveParameterSetAs");
    Domain::QCProcessPlotStatTestSet set;
    ASSERT_TRUE(store.ReadStatTestSet(QCType::StreamerDepth, "default", set));
    EXPECT_TRUE(set.TestIds().empty());

    // "client" became the current set when it was saved, so it is refused. "default" is deleted
    // without a further message, which is why the refusal is still the last one.
    for (const char *name : {"client", "default"}) {
        EnterName(name);
        Command(Tests(), "DeleteParameterSet");
    }
    EXPECT_EQ(desktop.messages.back().text, "Cannot delete current parameter set.");
    EXPECT_EQ(store.ReadStatTestSetNames(QCType::StreamerDepth), Texts{"client"});
    Reopen();
    EXPECT_EQ(Tests().StatusBar->GetPanelText(0), "Parameter set: client");
    ASSERT_TRUE(store.ReadCurrentSet(QCType::StreamerDepth, set));
    // One limit was entered for all selected cells, so there is one test for each: 14 in all.
    EXPECT_EQ(set.TestIds().size(), 14U);

    Command(Tests(), "ClearParameterSet");
    desktop.Answer(MessageResult::No);
    // Clearing took both items out of the set, and synchronising brings them back, hence 2
    // records.
    Command(Tests(), "Synchronise");
    EXPECT_EQ(desktop.messages.back().text, "2 new records added.");
}

TEST_F(TasteFormTest, ReplacesNoSetThatItCouldNotRead) {
    Command(Tests(), "SelectAll");
    EnterLimits({"9"});
    Command(Tests(), "SaveParameterSet");
    WaitForTaste();
    DB::SQLite database(appData.Project.GetQCParmsDbPath());
    database.Execute("alter table stat_test rename to hidden");
    // A view takes the place of the table. abs() of the smallest 64-bit integer has no positive
    // result, so SQLite fails on the first row, while the rest of the database can still be read.
    database.Execute("create view stat_test as select * from hidden where abs(-9223372036854775807 - 1)"); // overflows
    Reopen();
    database.Execute("drop view stat_test");
    database.Execute("alter table hidden rename to stat_test");
    // The table is whole again, but the window still holds the empty set from its failed reading.
    // Saving that would wipe out 14 tests.
    ASSERT_TRUE(Tests().GetParameterSet().TestIds().empty());

    desktop.Answer(MessageResult::No);
    Command(Tests(), "SaveParameterSet");
    EXPECT_EQ(database.Query("select count(*) from stat_test")->GetInt(0), 14);
}

// A step that waited for the database would never come to the line that unlocks it.
TEST_F(TasteFormTest, SaysOnceThatAProjectCannotBeWritten) {
    // Without a stored set the window has to insert one when it opens, and that is the change
    // refused below.
    DB::SQLite(folder.Path("database/qc_parms.db")).Execute("delete from stat_test_set");
    const RefusedChange refused("insert on stat_test_set", "read-only");
    Reopen();
    ASSERT_EQ(desktop.messages.size(), 1U);
    EXPECT_NE(desktop.messages[0].text.find("read-only"), std::string::npos) << desktop.messages[0].text;
    // No answer is queued, so closing must not ask whether to save.
    taste->close();
    EXPECT_TRUE(QTest::qWaitFor([this] { return !taste; }, 60'000)) << "nothing is there to be saved";
}

// The first round closes during a run, the second while results are being deleted. The lock is
// held by this same thread, so a window that waited for it in the foreground would never let the
// ROLLBACK be reached.
TEST_F(TasteFormTest, StopsAndClosesWhileTheDatabaseIsLocked) {
    DB::SQLite database(folder.Path("database/qc.db"));
    for (const bool runs : {true, false}) {
        Command(Tests(), "SelectAll");
        EnterLimits({"9"});
        Command(Tests(), "SaveParameterSet");
        WaitForTaste();
        if (runs) {
            PickLines();
            Press(*taste, "RunAccTestsButton"); // its worker starts from the event loop
            desktop.Answer(MessageResult::Yes);
        }
        database.Execute("BEGIN EXCLUSIVE");
        if (!runs) {
            Command(Tests(), "SaveParameterSet"); // deletes results
        }
        // Lets the work begin and meet the lock before the window is told to close.
        QCoreApplication::processEvents();
        // Closing is put off, not forgotten: once the lock is gone the window has to go by itself.
        EXPECT_FALSE(taste->close());
        database.Execute("ROLLBACK");
        ASSERT_TRUE(QTest::qWaitFor([this] { return !taste; }, 60'000));
        EXPECT_FALSE(appData.HasActiveProcesses());
        OpenTaste();
    }
    // Only the run asks before it is stopped; the deletion is simply waited for.
    ASSERT_EQ(desktop.messages.size(), 1U);
    EXPECT_EQ(desktop.messages[0].text, "ABORT PROCESS?");
}

TEST_F(TasteFormTest, OpensAReportFileButNoWholeSurvey) {
    const std::string huge = folder.Write("huge.txt", "");
    // 3 GiB, more than a signed 32-bit size can hold. The constant is unsigned long long because 3
    // << 30 would overflow an int.
    std::filesystem::resize_file(huge, 3ULL << 30);
    desktop.ChooseFile(huge);
    Choose("MainMenuFileOpenReportFile");
    // The log view has to disappear again once the file is found to be too large.
    ASSERT_TRUE(QTest::qWaitFor([this] { return !taste->findChild<TLogView *>(); }, 30000));
    EXPECT_NE(desktop.messages.at(0).text.find("too large"), std::string::npos);

    desktop.ChooseFile(folder.Write("reports/a.offsets.txt", "PASS\r\n"));
    Choose("MainMenuFileOpenReportFile");
    ASSERT_TRUE(taste->findChild<TLogView *>());
    EXPECT_EQ(taste->findChild<TLogView *>()->MainLog->toPlainText().trimmed(), "PASS");
}

TEST_F(TasteFormTest, PlotsTheFeatherTrend) {
    taste->FormModeTabSet->setCurrentIndex(0);
    Press(*taste, "FeatherTrendButton");
    EXPECT_EQ(desktop.messages.back().text, "No plots configured");
    Command(Trends(), "AvailableSelectAll");
    Press(Trends(), "IncludeBtn");
    Press(Trends(), "IncludeBtn");
    const Texts items = Trends().GetConfigItems();
    // Both items are indexed below, so the test stops here unless there are exactly two.
    ASSERT_EQ(items.size(), 2U);
    Trends().ConfigList->SelectIndexes({1}, false);
    // The first press moves the item from 1 to 0, the second finds it at the top and must change
    // nothing.
    Press(Trends(), "UpBtn");
    Press(Trends(), "UpBtn");
    // Cancel has to leave the unsaved order in place instead of loading another configuration.
    desktop.Answer(MessageResult::Cancel);
    Command(Trends(), "ConfigLoad");
    EXPECT_EQ(Trends().GetConfigItems(), (Texts{items[1], items[0]}));
    TestDesktop::SavePicture(*taste, "taste_trends");

    // Plotting saves first: Yes and the name are used up by that, then the two lines by the list,
    // which are one too few.
    desktop.Answer(MessageResult::Yes);
    EnterName("feather");
    PickLines({0, 1});
    Press(*taste, "FeatherTrendButton");
    EXPECT_EQ(desktop.messages.back().text, "Minimum 3 lines required for trend plot");
    Reopen();
    PickLines();
    Press(*taste, "FeatherTrendButton");
    Press(*taste, "FeatherTrendButton"); // stops it
    WaitForTaste();
    // The same button starts and stops, and a stopped run must leave no plot behind.
    EXPECT_FALSE(taste->findChild<TMultiplot *>());

    PickLines();
    Press(*taste, "FeatherTrendButton");
    WaitForTaste();
    auto *plot = taste->findChild<TMultiplot *>();
    ASSERT_TRUE(plot);
    const Gui::multiplot_parms_struct &shown = plot->Data().parms;
    EXPECT_EQ(plot->Data().plot_names, (Texts{items[1], items[0]}));
    for (int line = 0; line < 4; ++line) {
        // The example lines have feathers of 1, 2, 3 and 4 degrees in list order. The sign is left
        // aside.
        EXPECT_NEAR(std::abs(shown.y_values[0][0][line]), 1 + line, 0.05);
    }
    TestDesktop::SavePicture(*plot, "taste_trend_plot");
}

TEST_F(TasteFormTest, OpensWithFewAccessesAndNoneOfTheWindows) {
    taste->close();
    ASSERT_TRUE(QTest::qWaitFor([this] { return !taste; }, 60'000));
    const SlowFolder server(folder.Path("database"));
    // Only accesses of this thread count, so reading on a worker costs nothing here. The former
    // window is closed first, so that OpenTaste really opens one.
    const int before = SlowFolder::AccessesOfThread();
    OpenTaste();
    EXPECT_LE(SlowFolder::AccessesOfThread() - before, 2);
    EXPECT_EQ(Tests().GetParameterSet().name, "default");

    const int beforeReading = SlowFolder::AccessesOfThread();
    // Here the content is read on this very thread, so every access counts. A set is named for the
    // offsets only, yet that of the streamer depths has to be found as well.
    const Domain::TasteContent content =
        Domain::ReadTasteContent(folder.Path("database/qc_parms.db"), "metres", {{QCType::Offsets, "default"}});
    EXPECT_TRUE(content.tests.at(QCType::StreamerDepth).isStored);
    EXPECT_LE(SlowFolder::AccessesOfThread() - beforeReading, 150);
}

TEST(AcceptanceTestCriteriaDialog, AsksForWhatTheKindOfTestNeeds) {
    TestDesktop desktop;
    TAcceptanceTestCriteriaDialog dialog(nullptr, "feet", {{.id = 42}, {.id = 43, .test = {.max = 7}}});
    // This kind of test needs a distance, so with an empty Parm2 the dialog must refuse to close.
    dialog.TestType->SelectByTag(static_cast<int>(Domain::StatTestType::OutOfSpecOverDistance), 0);
    dialog.Parm2->clear();
    dialog.accept();
    ASSERT_EQ(desktop.messages.size(), 1U);
    EXPECT_EQ(desktop.messages[0].text, "Enter value for Distance (feet)");
    EXPECT_NE(dialog.result(), QDialog::Accepted);

    // The distance is still empty, but this kind of test does not ask for it.
    dialog.TestType->SelectByTag(static_cast<int>(Domain::StatTestType::AbsAverageWholeDataset), 0);
    dialog.accept();
    EXPECT_EQ(dialog.result(), QDialog::Accepted);
    EXPECT_EQ(dialog.GetTests()[0].test.type, Domain::StatTestType::AbsAverageWholeDataset);

    // No test is left before it has all its limits.
    const std::size_t before = desktop.messages.size();
    // An empty limit stops the adding of a test and the unfinished number "1e" stops the change to
    // the other one. Each gives a message, hence two more, and the number stays to be corrected.
    dialog.Maximum->clear();
    dialog.AddTestButton->click();
    dialog.Maximum->setText("1e");
    dialog.Test->setCurrentIndex(1);
    EXPECT_EQ(desktop.messages.size(), before + 2);
    EXPECT_EQ(dialog.Test->currentIndex(), 0);
    EXPECT_EQ(dialog.Maximum->text(), "1e");
    EXPECT_EQ(dialog.GetTests().size(), 2U);
    dialog.Maximum->setText("3");
    dialog.Test->setCurrentIndex(1);
    EXPECT_EQ(dialog.Maximum->text(), "7");
    dialog.Test->setCurrentIndex(0);

    // After the first deletion the dialog moves on to test 43 with its maximum of 7. After the
    // second nothing is left to edit, so the fields are disabled.
    dialog.DeleteTestButton->click();
    EXPECT_EQ(dialog.Maximum->text(), "7");
    EXPECT_EQ(dialog.GetTests().at(0).id, 43);
    dialog.DeleteTestButton->click();
    EXPECT_TRUE(dialog.GetTests().empty());
    EXPECT_FALSE(dialog.Maximum->isEnabled());
}
