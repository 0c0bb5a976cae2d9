/*
 * Drives the compare window through its own widgets, against a project made in a temporary folder,
 * and checks what a user would find afterwards: messages, log, settings, stored results and the
 * window's state. A test prepares files and settings first, then opens the form, clicks, and lets
 * the event loop run until the form is idle before it looks. Tests that need to see the form at
 * work click without that wait, often with the results database locked from a second connection so
 * that the work cannot finish early. Answers to message boxes are queued before the click that
 * raises them.
 */
#include "foundation/files/file_utils.h"
#include "foundation/sqlite/sqlite.h"
#include "gui/base/application_data.h"
#include "gui/controls/virtual_list.h"
#include "gui/log/log_edit.h"
#include "gui/log/log_view.h"
#include "p1/reader/p1_file_outline.h"
#include "project/automatic_work.h"
#include "qc/config/default_pairs.h"
#include "qc/store/qc_results.h"
#include "qc_gui/compare/qc_compare_form.h"
#include "qc_gui/nodes/node_pairs_config_form.h"
#include "tests/support/longest_stop.h"
#include "tests/support/slowdown.h"
#include "tests/support/temp_folder.h"
#include "tests/support/temp_home.h"
#include "tests/support/test_desktop.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/ruler_line.h"
#include "tests/survey/sps_text.h"

#include <QAction>
#include <QCheckBox>
#include <QClipboard>
#include <QLabel>
#include <QTabWidget>
#include <QTableView>
#include <QToolButton>

using App::MessageResult;
using Texts = std::vector<std::string>;

namespace {

const std::string Original = "examples/survey/1001P001.p190";
const std::string Reprocessed = "examples/survey/reprocessed/1001P001_v2.p190";

std::string Contents(const std::string &path) {
    std::string text;
    EXPECT_TRUE(Utils::ReadWholeFile(path, text));
    return text;
}

// Holds one project and at most one current form. The project must be fully prepared before a form
// is built on it, except where a test changes something behind the form's back on purpose.
class CompareFormTest : public testing::Test {
  protected:
    // The project file has just an empty section, so settings not assigned here or in the test
    // come from the program's defaults.
    void SetUp() override {
        ASSERT_TRUE(appData.LoadProject(folder.Write("survey.prj", "[GENERAL]\n")));
        App::ProjectPaths &paths = appData.Project.main.Paths;
        Domain::QCCompareParms &compare = appData.Project.compare;
        // Each pair holds a pointer to a setting and a folder name. The assignment inside the call
        // stores the path and hands it on, so setting and folder on disk cannot differ.
        for (auto [path, name] : {std::pair(&paths.ProjectFolder, "survey"),
                                  {&paths.DatabaseFolder, "database"},
                                  {&paths.ReportFolder, "reports"},
                                  {&paths.OutputFolder, "output"},
                                  {&compare.defaultFolder1, "1"},
                                  {&compare.defaultFolder2, "2"}}) {
            std::filesystem::create_directories(*path = folder.Path(name));
        }
    }
    // A form that was closed has already destroyed itself and left the pointer null, and deleting
    // null does nothing. A form that is still there must come to rest first, so that it is not
    // deleted in the middle of a run.
    void TearDown() override {
        if (form) {
            Settle();
        }
        delete form;
    }

    // The project has to be allowed before the form is built, or a project with automatic
    // processing on would raise a question at opening. The test of that question builds its form
    // by hand for this reason.
    void Open() {
        App::AllowAll(appData.Project, appData.ProjectFileName);
        form = new Gui::TQCCompareForm(nullptr, &appData);
        form->show();
        Settle();
    }
    void OpenWith(const std::string &file1, const std::string &file2) {
        Open();
        form->P1ListFrame1->AddFiles({file1});
        form->P1ListFrame2->AddFiles({file2});
        Settle();
    }
    // Needs a live form, as the condition reads through the pointer. Busy work and the adding of
    // files are separate states, so both lists are asked too. On a timeout the assertion leaves
    // just this function: the failure is recorded, but the calling test goes on.
    void Settle() {
        ASSERT_TRUE(QTest::qWaitFor(
            [this] {
                QCoreApplication::processEvents();
                return !form->IsBusy() && !form->P1ListFrame1->IsAdding() && !form->P1ListFrame2->IsAdding();
            },
            60'000));
    }
    // Closing may be completed later from the event loop, so this waits until the pointer turns
    // null. After that a new form can be opened in the same test.
    void Close() {
        form->close();
        ASSERT_TRUE(QTest::qWaitFor([this] { return !form; }, 60'000));
    }
    // A wrong name throws, which ends the test with that name in the failure instead of a crash on
    // a null pointer.
    template <class Control> Control &Find(const char *name) {
        auto *control = form->findChild<Control *>(name);
        return control ? *control : throw std::runtime_error(std::string("no control ") + name);
    }
    // Returns after the work that the click started is done. To look at the form during that work,
    // call click() on the button itself.
    void Click(const char *name) {
        Find<QAbstractButton>(name).click();
        Settle();
    }
    Domain::ConfigNodeDBManager Store() { return {Domain::QCType::Compare, appData.Project.GetQCParmsDbPath()}; }
    // Builds the pairs from one node list used for both sides, with vessels only. With such a set
    // in place a run can start without the pairs editor.
    void StoreVesselPair() {
        const auto nodes = Domain::ReadP1FileOutline({}, Original).nodes;
        Domain::ConfigNodeMappingSet set{0, Domain::QCType::Compare, "vessel",
                                         Domain::BuildCompareConfig({.vessels = true}, nodes, nodes)};
        ASSERT_TRUE(Store().SaveConfigNodeMappingSet(set));
    }
    // Writes a synthetic line whose name comes from the text and not from the file name. The
    // second file of a pair can be given firstSP 2001 to share no shot with the default 1001.
    std::string WriteLine(const std::string &path, const std::string &name, int firstSP = 1001, int shots = 12) {
        const Survey::Ruler ruler{.parms = {.shots = shots, .names = {name}, .firstSP = firstSP}};
        return folder.Write(path, Survey::P190Text(ruler.Make()));
    }
    // Opens the results anew at each call, so it sees what was really stored and not what the form
    // remembers. Callers compare the order of the names as well.
    Texts ComparedLines() {
        Texts names;
        for (const auto &file :
             Domain::QCResults(folder.Path("database")).ReadProcessedP1Files(Domain::QCType::Compare)) {
            names.push_back(file.lineName);
        }
        return names;
    }
    // Counts occurrences over the whole log, which keeps growing through a test: a second
    // successful run raises "Comparison complete." from 1 to 2.
    int CountInLog(const std::string &text) {
        return static_cast<int>(q(folder.Read("reports/QC_compare_log.txt")).count(q(text)));
    }
    // Calls the automatic step directly instead of waiting for a timer, and lets each step finish,
    // so that the next one meets an idle form.
    void Tick(int count) {
        for (int tick = 0; tick < count; ++tick) {
            form->RunAutoProcessing();
            Settle();
        }
    }

    // Order matters: members are built from the top and destroyed from the bottom. The temporary
    // home exists before the application data is made, and the folder outlives the application
    // data that points into it.
    TempHome home;
    TempFolder folder;
    TestDesktop desktop;
    App::ApplicationData appData;
    // Does not own the form but turns null when it is destroyed, which is how Close and TearDown
    // know that it is gone.
    QPointer<Gui::TQCCompareForm> form;
};

} // namespace

TEST_F(CompareFormTest, ShowsHowFarTheReprocessedLineHasMoved) {
    appData.Settings.DefaultToP190 = true;
    OpenWith(Original, folder.Write("empty.p190", "")); // which has no nodes for the editor
    form->P1ListFrame2->AddFiles({folder.Write("v2.p190", Contents(Reprocessed))});
    Settle();
    // The rest of the test relies on the empty file being in row 0, ahead of the usable one.
    ASSERT_EQ(form->P1ListFrame2->GetFileDetails(0).GetFileName(), "empty.p190");
    // After No the click must leave nothing behind: no start in the log and no process still
    // registered.
    desktop.Answer(MessageResult::No);
    Click("RunButton");
    EXPECT_EQ(CountInLog("Starting comparison."), 0);
    EXPECT_FALSE(appData.HasActiveProcesses());

    desktop.Answer(MessageResult::Yes);
    // The handler is registered before the click, because the dialog opens inside it. Looping over
    // the captions on the outside makes sure that All is pressed before Build, whatever order the
    // buttons are found in. Removing the ampersand drops the keyboard mnemonic, so "&All" matches
    // "All".
    desktop.Use<QDialog>("the editor", [](QDialog &dialog) {
        for (const char *caption : {"All", "Build"}) {
            for (QAbstractButton *button : dialog.findChildren<QAbstractButton *>()) {
                if (button->text().remove('&') == caption) {
                    button->click();
                }
            }
        }
        dialog.accept();
    });
    Click("RunButton");
    EXPECT_EQ(form->MainPageControl->currentIndex(), 1);
    TestDesktop::SavePicture(*form, "compare_results");
    QTableView &grid = Find<QTableView>("Results");
    grid.selectRow(0);
    Find<QAction>("ResultsPopupMenuCopy").trigger();
    // Twelve cells in four groups of three equal values. The first group is the length of the
    // offset given by the next two: the square root of 3 x 3 + 2 x 2 is 3.606, shown as 3.61.
    EXPECT_EQ(s(QApplication::clipboard()->text()),
              "3.61\t3.61\t3.61\t-3.00\t-3.00\t-3.00\t-2.00\t-2.00\t-2.00\t0.00\t0.00\t0.00\n");
    Domain::ConfigNodeSet nodes;
    EXPECT_TRUE(Store().ReadConfigNodeSet("file 2 nodes", nodes) && nodes.nodes.size() > 24);
    EXPECT_EQ(Store().ReadCurrentMappingSetName(), "compare config");

    folder.Write("reports/1001P001.p190.compare.acc_test.txt", "PASS");
    Click("RunAccTests");
    const auto &heading = Find<QLabel>("ResultsHeading");
    EXPECT_FALSE(heading.text().contains("changed"));
    std::string changed = Contents(Reprocessed); // by one digit
    // Turns the last "67" into "57". The length stays the same, so the file's size alone cannot
    // reveal the change. The sample has to contain "67", or the index would lie outside the text.
    changed[changed.rfind("67")] = '5';
    folder.Write("v2.p190", changed);
    Click("RunAccTests");
    EXPECT_TRUE(heading.text().endsWith("\nFile 2 has changed since the comparison.")) << s(heading.text());
    Click("RunAccTests");
    const Gui::LogEdit &report = *Find<QWidget>("StatTestsReport").findChild<Gui::LogEdit *>();
    EXPECT_TRUE(report.toPlainText().contains("PASS"));
    // Clearing has to empty the report that was just shown and hide the grid, yet leave the run
    // button usable. The log names the deleted database once.
    desktop.Answer(MessageResult::Yes);
    Click("ClearDatabaseButton");
    EXPECT_FALSE(report.toPlainText().contains("PASS"));
    EXPECT_EQ(CountInLog("1001P001.p190.compare.db"), 1);
    EXPECT_TRUE(grid.isHidden());
    EXPECT_TRUE(Find<QToolButton>("RunButton").isEnabled());
}

TEST_F(CompareFormTest, KeepsItsOptionsAndTheStoredPairs) {
    // A start of 13 and a length of 0 are unusable, and the fields are expected to show 1 and 12
    // in their place.
    appData.Project.compare.lineNameStart = 13;
    appData.Project.compare.lineNameLength = 0;
    Open();
    StoreVesselPair(); // as another window would
    EXPECT_EQ(Find<QLineEdit>("ParseLineNameStartCol").text(), "1");
    EXPECT_EQ(Find<QLineEdit>("ParseLineNameLen").text(), "12");
    // The two folders are swapped against those of SetUp, so that values which were never saved
    // cannot pass. The flags are what one click on each of the four buttons below leaves behind.
    const Domain::QCCompareParms parms{
        folder.Path("2"), folder.Path("1"), "compare config", "my.csv", false, true, 2, 4, true, false, true, 60};
    for (const auto &[name, text] : {std::pair("P1Folder1", parms.defaultFolder1),
                                     {"P1Folder2", parms.defaultFolder2},
                                     {"CSVFile", "my.csv"},
                                     {"ParseLineNameStartCol", "2"},
                                     {"ParseLineNameLen", "4"},
                                     {"AutoProcessTime", "60"}}) {
        Find<QLineEdit>(name).setText(q(text));
    }
    for (const char *name : {"AutoCSVFile", "ParseLineName", "RunAccTests", "AutoProcess"}) {
        Click(name);
    }
    TestDesktop::SavePicture(*form, "compare_options");
    Close();
    EXPECT_EQ(appData.Project.compare, parms);
    // Opening and closing without an edit must write back the same settings, which shows that
    // loading and saving agree.
    Open();
    Close();
    EXPECT_EQ(appData.Project.compare, parms);
    EXPECT_TRUE(Store().ConfigNodeMappingSetExists("vessel"));
}

TEST_F(CompareFormTest, OffersTheLogAfterAnErrorAndAsksBeforeItClearsTheLists) {
    StoreVesselPair();
    // The second file has the same line name but starts at shot 2001, so the names match and the
    // comparison fails on the missing overlap.
    OpenWith(Original, WriteLine("late.p190", "1001P001", 2001));
    desktop.Answer(MessageResult::Yes);
    Click("RunButton");
    ASSERT_TRUE(QTest::qWaitFor([this] { return form->findChild<TLogView *>() != nullptr; }, 60'000));
    EXPECT_EQ(desktop.messages.at(0).text, "Errors occurred during processing:\n\n1001P001: No shot-point overlap in "
                                           "files.\n\nWould you like to see the log file?");
    // The form stays on its first page after a failed run; a successful one moves to page 1.
    EXPECT_EQ(form->MainPageControl->currentIndex(), 0);
    EXPECT_TRUE(form->findChild<TLogView *>()->MainLog->toPlainText().contains("No shot-point overlap"));

    // No comes first, because it must leave the files in the lists for the second round. It also
    // has to untick the box again, while Yes keeps the tick and empties the lists.
    for (const MessageResult answer : {MessageResult::No, MessageResult::Yes}) {
        desktop.Answer(answer);
        Click("AutoProcess");
        EXPECT_EQ(Find<QCheckBox>("AutoProcess").isChecked(), answer == MessageResult::Yes);
        EXPECT_EQ(form->P1ListFrame2->HasFiles(), answer == MessageResult::No);
    }
}

// Follows a mixed set of inputs through many automatic steps. APART has no common shots, HALTED is
// cancelled, LONELY has no partner at first, and GOOD and WELL succeed.
TEST_F(CompareFormTest, WorksThroughANightWithoutAQuestion) {
    StoreVesselPair();
    Domain::QCCompareParms &compare = appData.Project.compare;
    compare.autoProcessNew = compare.acceptanceTests = true;
    compare.autoProcessTime = 0; // the test ticks
    compare.autoCsvFile = false;
    // The user's own file already exists. An automatic run may neither ask about it nor overwrite
    // it, so the last line of the test expects the old text.
    compare.csvFile = folder.Write("mine.csv", "mine");
    folder.Write("1/garbage.p190", "no survey data\n");
    // Survey text of another format under a .p190 name, so it cannot be read as its extension
    // promises. It is replaced further down by a proper line.
    folder.Write("2/points.p190", Survey::SpsText(Survey::MakeLine(), Survey::SpsVersion::Sps10));
    folder.Write("2/broken.zip", "no archive");
    for (const std::string name : {"APART", "GOOD", "HALTED", "LONELY", "WELL"}) {
        const int shots = name == "HALTED" ? 3000 : 12; // so that there is time to stop it
        WriteLine("1/" + name + ".p190", name, 1001, shots);
        if (name != "LONELY") {
            WriteLine("2/" + name + "_v2.p190", name, name == "APART" ? 2001 : 1001, shots);
        }
    }
    Open();
    const auto stopHalted = [this] { // posted, so that it comes while the run is at work
        // The form is the timer's context, so the call is dropped if the form is destroyed first.
        // The check on the line name keeps the other pairs from being cancelled.
        QTimer::singleShot(0, form, [this] {
            if (form->P1ListFrame1->GetFileDetails(0).lineName == "HALTED") {
                appData.CancelProcesses();
            }
        });
    };
    QObject::connect(form->P1ListFrame1->P1List->selectionModel(), &QItemSelectionModel::selectionChanged, stopHalted);
    Tick(12);
    EXPECT_TRUE(desktop.messages.empty());
    EXPECT_EQ(ComparedLines(), (Texts{"GOOD", "WELL"}));
    // Four pairs start: APART, GOOD, HALTED and WELL. Two of them, APART and HALTED, are given up,
    // and the other two each log the missing tests. The counts are exact, so anything tried or
    // reported again on a later tick would fail them.
    EXPECT_EQ(CountInLog("will now be processed."), 4);
    EXPECT_EQ(CountInLog("will not be auto processed again this session"), 2);
    EXPECT_EQ(CountInLog("Process aborted by user."), 1);
    EXPECT_EQ(CountInLog("There is no current set of tests"), 2);
    for (const char *name : {"garbage.p190", "points.p190", "broken.zip"}) {
        EXPECT_EQ(CountInLog(name), 1) << name;
    }

    // The same path now holds a good line named LONELY. A file once found unreadable must be
    // looked at again after it changes, and its pair is found by line name, not by file name.
    WriteLine("2/points.p190", "LONELY");
    Tick(2);
    EXPECT_EQ(ComparedLines(), (Texts{"GOOD", "LONELY", "WELL"}));
    EXPECT_EQ(folder.Read("mine.csv"), "mine");
}

TEST_F(CompareFormTest, AsksBeforeItReplacesTheUsersFile) {
    StoreVesselPair();
    appData.Project.compare.autoCsvFile = false;
    appData.Project.compare.csvFile = folder.Write("mine.csv", "mine");
    OpenWith(Original, Reprocessed);
    desktop.Answer(MessageResult::No);
    Click("RunButton");
    Settle();
    EXPECT_EQ(desktop.messages.at(0).text, "Overwrite " + folder.Path("mine.csv") + "?");
    EXPECT_EQ(folder.Read("mine.csv"), "mine");
    desktop.Answer(MessageResult::Yes);
    Click("RunButton");
    Settle();
    EXPECT_TRUE(folder.Read("mine.csv").starts_with("Line:,"));

    // The output now names the second input file, so writing it would destroy the source of the
    // comparison. The messages are emptied first to make the single one below belong to this run.
    form->findChild<QLineEdit *>("CSVFile")->setText(q(form->P1ListFrame2->GetFileDetails(0).GetFullPathName()));
    desktop.messages.clear();
    Click("RunButton");
    Settle();
    ASSERT_EQ(desktop.messages.size(), 1U);
    EXPECT_NE(desktop.messages[0].text.find("input"), std::string::npos) << desktop.messages[0].text;
}

TEST_F(CompareFormTest, AsksBeforeAForeignProjectComparesByItself) {
    appData.Project.compare.autoProcessNew = true;
    desktop.Answer(MessageResult::Cancel);
    desktop.Answer(MessageResult::Yes);
    // The numbers are the total of questions so far. The first form asks and is cancelled, the
    // second asks again and gets Yes, the third asks nothing and the total stays 2. Cancelling
    // unticks the box for that form but must leave the project's setting alone.
    for (const std::size_t questions : {1, 2, 2}) {
        form = new Gui::TQCCompareForm(nullptr, &appData);
        form->show();
        ASSERT_TRUE(QTest::qWaitFor([&] { return desktop.messages.size() == questions; }, 60'000));
        Settle();
        EXPECT_EQ(Find<QCheckBox>("AutoProcess").isChecked(), questions == 2);
        Close();
        EXPECT_TRUE(appData.Project.compare.autoProcessNew);
    }
}

TEST_F(CompareFormTest, StartsNoAutomaticRunWithoutPairs) {
    appData.Project.compare.autoProcessNew = true;
    appData.Project.compare.autoProcessTime = 0;
    WriteLine("1/a.p190", "LINE");
    WriteLine("2/b.p190", "LINE");
    Open();
    // Several ticks, but the lack of pairs is logged once and without a message box.
    Tick(5);
    EXPECT_TRUE(desktop.messages.empty());
    EXPECT_EQ(CountInLog("has no pairs yet"), 1);
    EXPECT_EQ(CountInLog("Starting comparison."), 0);
}

TEST_F(CompareFormTest, TakesTurnsWithAnotherWindow) {
    StoreVesselPair();
    OpenWith(Original, Reprocessed);
    // Takes over the first form, since the fixture's pointer moves on to the second one and
    // TearDown would no longer delete the first.
    const std::unique_ptr<Gui::TQCCompareForm> first(form);
    OpenWith(Original, Reprocessed);
    DB::SQLite database(folder.Path("database/qc.db"));
    database.Execute("BEGIN EXCLUSIVE"); // holds the first one's run up
    first->findChild<QAbstractButton *>("RunButton")->click();
    Find<QAbstractButton>("RunButton").click();
    desktop.Answer(MessageResult::Yes);
    Find<QAbstractButton>("ClearDatabaseButton").click();
    database.Execute("ROLLBACK");
    // Settle watches the second form alone, so the first one is waited for separately.
    ASSERT_TRUE(QTest::qWaitFor([&] { return !first->IsBusy(); }, 60'000));
    Settle();
    // One message refuses the second run, one asks whether to clear, and the last refuses to clear
    // although the answer was Yes.
    ASSERT_EQ(desktop.messages.size(), 3U);
    EXPECT_TRUE(desktop.messages[0].text.starts_with("Another compare window"));
    EXPECT_EQ(desktop.messages[2].text, "Cannot clear data while process is running.");
    EXPECT_EQ(CountInLog("Starting comparison."), 1);
    EXPECT_EQ(ComparedLines(), Texts{"1001P001"});

    Click("RunButton");
    EXPECT_EQ(CountInLog("Comparison complete."), 2);
}

TEST_F(CompareFormTest, GivesUpALineWhoseDatabaseIsBrokenWithoutAQuestion) {
    StoreVesselPair();
    appData.Project.compare.autoProcessNew = true;
    appData.Project.compare.autoProcessTime = 0;
    WriteLine("1/a.p190", "LINE");
    WriteLine("2/b.p190", "LINE");
    // Two thousand letters x have no SQLite header, so the file exists but cannot be used as a
    // database.
    folder.Write("database/qc.db", std::string(2000, 'x'));
    Open();
    Tick(5);
    EXPECT_TRUE(desktop.messages.empty());
    EXPECT_EQ(CountInLog("will not be auto processed again this session"), 1);
    EXPECT_EQ(CountInLog("Comparison complete."), 0);

    desktop.Answer(MessageResult::Yes);
    Click("ClearDatabaseButton");
    EXPECT_TRUE(desktop.messages.back().text.starts_with("Unable to delete all comparison results."));
    // A failed deletion must not be logged as if there had been nothing to delete.
    EXPECT_EQ(CountInLog("No comparison database files found"), 0);
}

TEST_F(CompareFormTest, ClosesWhileItReadsOrScans) {
    WriteLine("1/a.p190", "LINE");
    WriteLine("2/b.p190", "LINE");
    // On Linux this directory has one entry for each thread of the process. The braces stand for
    // the end iterator.
    const auto countThreads = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {}); };
    for (const bool scans : {false, true}) {
        appData.Project.compare.autoProcessNew = scans;
        OpenWith(Original, Reprocessed);
        const auto threads = countThreads();
        DB::SQLite database(folder.Path("database/qc.db"));
        database.Execute("BEGIN EXCLUSIVE");
        scans ? form->RunAutoProcessing() : Find<QAbstractButton>("RunAccTests").click();
        EXPECT_TRUE(form->IsBusy());
        // The lock is still held here, so the form has to go without waiting for its worker. The
        // worker can end once the lock is released, and the thread count then falls back.
        Close();
        database.Execute("ROLLBACK");
        EXPECT_TRUE(QTest::qWaitFor([&] { return countThreads() <= threads; }, 60'000)); // the worker ends by itself
    }
    EXPECT_FALSE(appData.HasActiveProcesses());
}

// A step that waited for the database would never come to the line that unlocks it.
TEST_F(CompareFormTest, GoesOnWhileTheDatabaseIsLocked) {
    StoreVesselPair();
    OpenWith(Original, Reprocessed);
    Click("RunButton");
    DB::SQLite database(folder.Path("database/qc.db"));
    for (const char *name : {"RunAccTests", "RunButton"}) {
        database.Execute("BEGIN EXCLUSIVE");
        Find<QAbstractButton>(name).click();
        QCoreApplication::processEvents();
        EXPECT_TRUE(form->IsBusy()) << name;
        // A registered process makes the form refuse to close. Work without one is not tested for
        // this, as closing would then succeed and take the form away.
        if (appData.HasActiveProcesses()) {
            EXPECT_FALSE(form->close());
        }
        database.Execute("ROLLBACK");
        Settle();
    }
    // One from the run before the loop and one from the run inside it.
    EXPECT_EQ(CountInLog("Comparison complete."), 2);

    database.Execute("BEGIN EXCLUSIVE");
    desktop.Answer(MessageResult::Yes);
    Find<QAbstractButton>("ClearDatabaseButton").click();
    // The refusal is only for the moment: the form remembers the wish and closes by itself after
    // the deletion, which the wait below confirms.
    EXPECT_FALSE(form->close()); // until the results are deleted
    database.Execute("ROLLBACK");
    ASSERT_TRUE(QTest::qWaitFor([this] { return !form; }, 60'000));
    EXPECT_EQ(ComparedLines(), Texts());
    EXPECT_EQ(CountInLog("locked"), 0);
    EXPECT_FALSE(appData.HasActiveProcesses());
}

TEST_F(CompareFormTest, AnswersWhileAServerIsSlow) {
    std::vector<std::string> lists[2];
    for (int i = 1001; i <= 1200; ++i) {
        const std::string line = std::to_string(i) + "P001";
        lists[0].push_back(WriteLine("1/" + line + ".p190", line, 1001, 5));
        lists[1].push_back(WriteLine("2/" + line + ".p190", line, 1001, 5));
    }
    StoreVesselPair();
    appData.Project.compare.configName = "vessel";
    // Made after the 200 pairs of files are written, so that the preparation is not slowed down
    // too.
    const SlowFolder server(folder.Path());
    LongestStop stop;
    Open();
    EXPECT_LT(stop.TakeMilliseconds(), 200 * Slowdown) << "opening";
    form->P1ListFrame1->AddFiles(lists[0]);
    form->P1ListFrame2->AddFiles(lists[1]);
    Settle();
    EXPECT_LT(stop.TakeMilliseconds(), 200 * Slowdown) << "adding files";
    // Equal counts before and after show that this thread did not touch the slow folder while the
    // pairs were edited.
    const int accesses = SlowFolder::AccessesOfThread();
    desktop.Use<Gui::TNodePairsConfigForm>("the editor", [](auto &editor) { editor.accept(); });
    Click("EditConfigButton");
    EXPECT_EQ(SlowFolder::AccessesOfThread(), accesses);
    EXPECT_LT(stop.TakeMilliseconds(), 200 * Slowdown) << "editing the pairs";
    Find<QToolButton>("RunButton").click();
    // Waits for a second match, so the measurement covers a run that is past its first pair.
    ASSERT_TRUE(QTest::qWaitFor([this] { return CountInLog("Line names match") > 1; }, 60'000));
    EXPECT_LT(stop.TakeMilliseconds(), 200 * Slowdown) << "running";
    Find<QToolButton>("RunButton").click();
    Settle();
    Tick(1);
    EXPECT_LT(stop.TakeMilliseconds(), 200 * Slowdown) << "watching";
    Close();
    EXPECT_LT(stop.TakeMilliseconds(), 200 * Slowdown) << "closing";
}
