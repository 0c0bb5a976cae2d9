/*
 * Puts the QC window through what users, the watch on the project folder, a second window, locked
 * databases and slow servers do to it. A test mostly sets run flags in the project, opens the
 * window with example lines, triggers an action and settles before it looks at statuses, log,
 * database or files. Answers and dialog handlers are queued before the action that asks, and a
 * test of unattended work checks that no message came at all. Many tests close the window and open
 * another on the same project, which separates what is stored from what was only shown.
 */
#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/sqlite/sqlite.h"
#include "gui/base/prompt_dialog.h"
#include "gui/controls/virtual_list.h"
#include "p1/files/p1_file.h"
#include "project/automatic_work.h"
#include "qc/store/qc_results.h"
#include "qc_gui/map/map_form.h"
#include "qc_gui/window/line_details.h"
#include "qc_gui/window/qc_modules.h"
#include "qc_gui/window/waypoint_selection_frame.h"
#include "tests/qc_gui/window/qc_form_fixture.h"
#include "tests/support/local_servers.h"
#include "tests/support/longest_stop.h"
#include "tests/support/refused_change.h"
#include "tests/support/slowdown.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/sps_text.h"

#include <fstream>
#include <thread>

#include <QAction>
#include <QButtonGroup>
#include <QCheckBox>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTabWidget>
#include <QTableView>
#include <QToolButton>

using App::MessageResult;
using namespace std::chrono_literals;
using Texts = std::vector<std::string>;

TEST_F(QCFormTest, FindsTheFaultsOfTheExampleSurvey) {
    OpenWithLines();
    // The fixture has switched every module off, so this run must be refused.
    Choose("RunButtonMenuRunAllLines");
    ASSERT_EQ(desktop.messages.size(), 1U);
    EXPECT_EQ(desktop.messages[0].text, "Please select at least one QC module to run.");
    for (const char *name : {"RunQCIntegrity", "RunQCOffsets", "RunQCNodes", "RunQCStreamerDepths", "RunQCFeather"}) {
        Find<QToolButton>(name).click();
    }
    Find<QLineEdit>("IntegrityNStreamers").setText("2");
    Find<QLineEdit>("IntegrityNReceivers").setText("12");
    Find<QLineEdit>("StreamerDepthsCNGDepth").setText("8");
    // The offsets and the nodes both start without a configuration, and each offers an editor, so
    // two sets of answers are queued before the run.
    BuildNextConfig();
    BuildNextConfig();
    Choose("RunButtonMenuRunAllLines");
    // Nothing has settled yet, so this is the state in the middle of a run: registered as a
    // process, and with removing disabled.
    EXPECT_TRUE(appData.HasActiveProcesses());
    EXPECT_FALSE(Find<QAction>("PopupMenuRemove").isEnabled());
    Settle();
    EXPECT_FALSE(appData.HasActiveProcesses());
    // One line each fails: the third in integrity, the second in streamer depth.
    EXPECT_EQ(Statuses(Domain::QCType::Integrity), (std::vector{2, 2, 1, 2}));
    EXPECT_EQ(Statuses(Domain::QCType::Offsets), (std::vector{2, 2, 2, 2}));
    EXPECT_EQ(Statuses(Domain::QCType::StreamerDepth), (std::vector{2, 1, 2, 2}));
    EXPECT_FALSE(appData.Project.qc.nodes.configName.empty());

    form->P1ListFrame->SelectFile(1);
    // Settle after each change of page lets it read its results before the picture is taken.
    for (int page = 0; page < 8; ++page) {
        form->MainPageControl->setCurrentIndex(page);
        Settle();
        TestDesktop::SavePicture(*form, "qc_window_" + std::to_string(page));
    }
    const QAbstractItemModel &feather = *Find<QTableView>("FeatherResults").model();
    // Row 1 is selected, the line that has a feather of 2 degrees. The sign is left aside.
    EXPECT_NEAR(std::abs(feather.index(0, 0).data().toDouble()), 2, 0.05);
    EXPECT_TRUE(Find<QPushButton>("FeatherPlotButton").isEnabled());
    EXPECT_FALSE(Find<QPushButton>("OffsetsPlotButton").isEnabled());

    // The results vanish behind the window's back. The messages are cleared first, so that the one
    // at index 0 is the complaint about this file, which comes only after a while.
    std::filesystem::remove(folder.Path("database/1002P002.p190.feather.db"));
    desktop.messages.clear();
    Find<QPushButton>("FeatherPlotButton").click();
    ASSERT_TRUE(QTest::qWaitFor([this] { return !desktop.messages.empty(); }, 60'000));
    EXPECT_EQ(desktop.messages[0].text, "Plot Feather: Unable to read database for: 1002P002.p190");

    // A superseded line is left out and stays so, also in the next window.
    EXPECT_FALSE(Find<QAction>("PopMenuClearSuperceded").isEnabled());
    // After No the mark is not set and the result stays. After Yes the result goes, and neither
    // the run over all lines nor the new window brings it back.
    desktop.Answer(MessageResult::No);
    Choose("PopMenuSetSuperceded");
    Settle();
    EXPECT_EQ(Statuses(Domain::QCType::Feather)[1], 2);
    desktop.Answer(MessageResult::Yes);
    Choose("PopMenuSetSuperceded");
    Choose("RunButtonMenuRunActiveOnAllLines");
    Settle();
    Close();
    Open();
    Settle();
    EXPECT_EQ(Statuses(Domain::QCType::Feather), (std::vector{2, 0, 2, 2}));
    EXPECT_TRUE(form->P1ListFrame->GetFileDetails(1).IsSuperseded());
}

TEST_F(QCFormTest, AProjectWithoutFoldersForResultsHasThemBesideItsDatabases) {
    // Only the paths are emptied, before the window opens; the log, the report and the table must
    // then all turn up in the database folder.
    appData.Project.main.Paths.ReportFolder.clear();
    appData.Project.main.Paths.OutputFolder.clear();
    appData.Project.qc.integrity.run = appData.Project.qc.feather.run = true;
    OpenWithLines();
    Choose("RunButtonMenuRunAllLines");
    Settle();
    for (const char *name : {"QC_log.txt", "1002P002.p190.integrity.txt", "1002P002.p190.feather.csv"}) {
        EXPECT_TRUE(std::filesystem::exists(folder.Path("database/") + name)) << name;
    }
}

TEST_F(QCFormTest, DoesNotRunWithoutAToleranceOrWithBrokenWaypoints) {
    appData.Project.qc.feather.run = true;
    OpenWithLines();
    auto &tolerance = Find<QLineEdit>("FeatherTolerance");
    // A refusal comes at once, so there is no Settle between the command and the checks.
    const auto expectRefusal = [this](const char *text) {
        Choose("RunButtonMenuRunAllLines");
        EXPECT_FALSE(form->IsRunning());
        EXPECT_EQ(desktop.messages.back().text, text);
    };
    tolerance.clear();
    expectRefusal("\"Tolerance\" needs a number.");
    // Typed key by key, so that the field's own input checks apply. The comma has to count as a
    // decimal point, as the value 7.5 in the project shows at the end.
    QTest::keyClicks(&tolerance, "7,5");
    auto &frame = static_cast<Gui::TQCWaypointSelectionFrame &>(Find<QGroupBox>("TQCWaypointSelectionFrame_Feather"));
    frame.WaypointSourceSelection->button(2)->click();
    // The second character is the letter O and not a zero, so the easting is no number.
    frame.WaypointList->setPlainText("5O0000, 6700000");
    expectRefusal("This line should hold an easting and a northing with a comma between them:\n\n5O0000, 6700000");
    Close();
    EXPECT_EQ(appData.Project.qc.feather.tolerance, 7.5);
}

// Vectors compare in order, so the pages must also follow the sequence of the table of types. A
// type without options has no page.
TEST(QCModules, HaveAPageForEachCheck) {
    std::vector<Domain::QCType> checks;
    for (const Domain::QCTypeInfo &info : Domain::QCTypes) {
        if (info.options) {
            checks.push_back(info.type);
        }
    }
    std::vector<Domain::QCType> pages;
    for (const Gui::QCModule &module : Gui::QCModules()) {
        pages.push_back(module.type);
    }
    EXPECT_EQ(pages, checks);
}

TEST_F(QCFormTest, KeepsEachValueUnderItsKey) {
    // The control, the text that is entered and the text expected in the project file. Depths and
    // tolerances are written with three decimals, so 7.5 becomes 7.500, but must be shown as 7.5
    // again.
    const std::tuple<const char *, const char *, const char *> values[] = {
        {"IntegrityNVessels", "3", "Qcnvessels=3"},
        {"IntegrityNStreamers", "12", "Qcnstreamers=12"},
        {"IntegrityNReceivers", "480", "Qcnreceivers=480"},
        {"IntegritySPInterval", "2", "Qcspinterval=2"},
        {"IntegritySourceSequence", "2,1,3", "Qcsourcesequence=2,1,3"},
        {"NodesCSVFile", "n.csv", "Qc2Csvfile=n.csv"},
        {"StreamerDepthsCNGDepth", "7.5", "SdpCngdepth=7.500"},
        {"StreamerDepthsTolerance", "0.5", "SdpTolerance=0.500"},
        {"StreamerDepthsSpec", "15", "SdpSpec=15.000"},
        {"ReceiverIntervalNominal", "6.25", "RxAnalysisNominal=6.250"},
        {"ReceiverIntervalTolerance", "0.25", "RxAnalysisTolerance=0.250"},
        {"FeatherTolerance", "9", "QcFeatherTolerance=9.000"},
        {"AttributesShotInterval", "4", "qc.attributes.sp_interval=4"},
        {"AutoProcessTime", "60", "qc_auto_process_time=60"}};
    Open();
    Settle();
    for (QToolButton *button : form->findChildren<QToolButton *>(QRegularExpression("^RunQC"))) {
        button->click();
    }
    for (const auto &[name, text, key] : values) {
        Find<QLineEdit>(name).setText(text);
    }
    Close();
    std::string project;
    // Read before the next window opens, so that it holds just what closing has saved.
    ASSERT_TRUE(Utils::ReadWholeFile(appData.ProjectFileName, project));
    Open();
    for (const auto &[name, text, key] : values) {
        EXPECT_NE(project.find(key), std::string::npos) << key;
        // The new window has to show what was entered, not the form in which the file keeps it.
        EXPECT_EQ(s(Find<QLineEdit>(name).text()), text);
    }
}

// Flips one switch at a time and compares the project file before and after, so that a switch
// stored under a wrong key, or one that changes a second key, is found.
TEST_F(QCFormTest, KeepsEachSwitchUnderItsKey) {
    const std::pair<const char *, const char *> switches[] = {
        {"IntegrityAutoTxtFile", "QcIntegrityTxtAutoTxtFile"},
        {"IntegrityCheckEPSG", "QcIntegrityCheckEPSG"},
        {"IntegrityHeaderComparisonIncludeComments", "QcIntegrityHeaderComparisonIncludeComments"},
        {"IntegrityHeaderComparison", "QcIntegrityHeaderComparison"},
        {"IntegrityFormatCheckStrict", "Qcformatcheckstrict"},
        {"IntegrityFormatCheckAllowHires", "Qcformatcheckallowhires"},
        {"OffsetsAutoCSVFile", "Qcautocsvfile"},
        {"OffsetsRunStatTests", "Runlacqc"},
        {"OffsetsAzimuthShotToShot", "Qcazimuth"},
        {"NodesAutoCSVFile", "Qc2Autocsvfile"},
        {"NodesRunStatTests", "Runlacqc2"},
        {"StreamerDepthsAutoCSVFile", "SdpAutocsvfile"},
        {"StreamerDepthsRunStatTests", "SdpRunlac"},
        {"StreamerDepthsUseSDP", "SdpUseSdp"},
        {"ReceiverIntervalAutoCSVFile", "RxAnalysisAutocsvfile"},
        {"FeatherAutoCSVFile", "QcFeatherAutocsvfile"},
        {"AttributesUseModulusInterval", "qc.attributes.use_modulus_interval"},
        {"AutoProcess", "QCAutoProcessNew"}};
    const auto projectLines = [this] {
        Choose("RunButtonMenuRunAllLines"); // saves, and finds no files
        Texts lines;
        EXPECT_TRUE(Utils::ReadTextFileLines(appData.ProjectFileName, lines));
        return lines;
    };
    Open();
    Settle();
    for (QToolButton *button : form->findChildren<QToolButton *>(QRegularExpression("^RunQC"))) {
        button->click();
    }
    std::map<std::string, bool> states;
    Texts before = projectLines();
    for (const auto &[name, key] : switches) {
        // The new state is noted while it is set, so that the next window can be compared with it.
        Find<QAbstractButton>(name).setChecked(states[name] = !Find<QAbstractButton>(name).isChecked());
        const Texts after = projectLines();
        Texts changedKeys;
        for (const std::string &line : after) {
            // A line of the new file that the old one lacks is a changed or an added one. Its key
            // is the part before the equals sign.
            if (std::ranges::find(before, line) == before.end()) {
                changedKeys.push_back(line.substr(0, line.find('=')));
            }
        }
        EXPECT_EQ(changedKeys, Texts{key});
        // Each comparison starts from the last state, so earlier switches do not show up again.
        before = after;
    }
    Close();
    Open();
    for (const auto &[name, checked] : states) {
        EXPECT_EQ(Find<QAbstractButton>(name.c_str()).isChecked(), checked) << name;
    }
}

TEST_F(QCFormTest, MeasuresTheFeatherAgainstTheUsersWaypoints) {
    appData.Project.qc.feather.run = true;
    OpenWithLines();
    auto &frame = static_cast<Gui::TQCWaypointSelectionFrame &>(Find<QGroupBox>("TQCWaypointSelectionFrame_Feather"));
    // The field already holds waypoints when the frame is found. The first line gives the start,
    // as an easting and a northing with a comma between.
    const QStringList start = frame.WaypointList->toPlainText().section('\n', 0, 0).split(',');
    ASSERT_EQ(start.size(), 2);
    const double east = start[0].toDouble(), north = start[1].toDouble();
    // The second waypoint below lies 174.977 east and 2000 north of the start, since 2000 *
    // tan(5°) = 174.977. The text between the two is no waypoint.
    frame.WaypointSourceSelection->button(2)->click();
    // 5 degrees east of north, while the line is sailed due north with a feather of 1 degree.
    frame.WaypointList->setPlainText(
        QString::asprintf("%f , %f\nas planned\n%f,%f", east, north, east + 174.977, north + 2000));
    form->MainPageControl->setCurrentIndex(7);
    Choose("RunButtonMenuRunSelectedLines");
    Settle();
    EXPECT_EQ(appData.Project.qc.feather.waypoints.waypoints.size(), 2U);
    const double feather = Find<QTableView>("FeatherResults").model()->index(0, 0).data().toDouble();
    // The line's own degree is added to the 5 or taken from them, so 4 and 6 are both right:
    // either differs from 5 by 1.
    EXPECT_NEAR(std::abs(std::abs(feather) - 5), 1, 0.06);
}

TEST_F(QCFormTest, DoesNotPassOffsetsThatHaveNoPairs) {
    appData.Project.qc.offsets.run = appData.Project.qc.feather.run = true;
    OpenWithLines();
    // No declines the editor for the empty configuration, so the offsets run without pairs.
    desktop.Answer(MessageResult::No);
    Choose("RunButtonMenuRunSelectedLines");
    Settle();
    // The offsets must end as not checked instead of passed, while the feather of the same line is
    // checked as usual. The other lines were not selected and stay at 0.
    EXPECT_EQ(Statuses(Domain::QCType::Offsets), (std::vector{3, 0, 0, 0}));
    EXPECT_EQ(Statuses(Domain::QCType::Feather), (std::vector{2, 0, 0, 0}));
    EXPECT_EQ(CountInLog("the configuration has no pairs"), 1);
}

TEST_F(QCFormTest, AFileThatDoesNotOpenCostsTheOthersNoNodes) {
    appData.Project.qc.offsets.run = true;
    OpenWithLines();
    // The file is spoilt after the list has taken it up. It was the header reference as the first
    // line added, so another line takes over that part before the configuration is built.
    folder.Write("survey/" + Lines[0], "overwritten\n");
    form->P1ListFrame->SetHeaderReference(folder.Path("survey/" + Lines[1]));
    BuildNextConfig();
    Choose("RunButtonMenuRunAllLines");
    Settle();
    // Only the spoilt line fails. The others must find their nodes in the configuration all the
    // same.
    EXPECT_EQ(Statuses(Domain::QCType::Offsets), (std::vector{3, 2, 2, 2}));
}

TEST_F(QCFormTest, PurgesNoVerdictsWhileTheTestsCantBeRead) {
    appData.Project.qc.feather.run = true;
    OpenWithLines();
    Choose("RunButtonMenuRunSelectedLines");
    Settle();
    Close();
    DB::SQLite database(folder.Path("database/qc.db"));
    // Stores a verdict of test 7, which belongs to no set. Only the line that was run is in the
    // table of files, so this is one row, as the count of 1 below confirms.
    database.Execute("insert into stat_test_summary select 7, id, 1, 0 from p1_file");
    // Opening a window is what purges verdicts without a test, so each count needs a window of its
    // own.
    const auto verdictsAfterOpening = [&] {
        Open();
        Settle();
        Close();
        return database.ExecuteScalar("select count(*) from stat_test_summary");
    };
    // 5000 letters are no SQLite database. While the tests can't be read, nobody knows which
    // verdicts are orphans, so none may go, and the name of the configuration has to stay too.
    folder.Write("database/qc_parms.db", std::string(5000, 'x'));
    appData.Project.qc.nodes.run = true;
    appData.Project.qc.nodes.configName = "mine";
    EXPECT_EQ(verdictsAfterOpening(), 1);
    EXPECT_EQ(appData.Project.qc.nodes.configName, "mine");
    EXPECT_EQ(CountInLog("Unable to read the acceptance tests."), 1);
    // Without the file there is nothing unreadable, only no tests, and now the verdict is an
    // orphan and goes.
    std::filesystem::remove(folder.Path("database/qc_parms.db"));
    EXPECT_EQ(verdictsAfterOpening(), 0);
}

TEST_F(QCFormTest, TellsOfWritesThatFailAndShowsWhatIsStillStored) {
    appData.Project.qc.feather.run = true;
    OpenWithLines();
    Choose("RunButtonMenuRunAllLines");
    Settle();
    // Both refusals last until the end of the test, so marking and removing a line fail in the
    // database.
    const RefusedChange noDeletion("delete on p1_file", "refused"), noUpdate("update on p1_file", "refused");
    desktop.Answer(MessageResult::Yes);
    Choose("PopMenuSetSuperceded");
    Settle();
    // The window has to show the stored state and not the one that was asked for.
    EXPECT_FALSE(Row(Lines[0]).IsSuperseded());
    EXPECT_EQ(Statuses(Domain::QCType::Feather), (std::vector{2, 2, 2, 2}));
    desktop.Answer(MessageResult::Yes);
    Choose("PopupMenuRemove");
    Settle();
    EXPECT_EQ(form->P1ListFrame->GetFileDetails(0).GetFileName(), Lines[0]);

    folder.Write("database/qc_line_attributes.db", "");
    // The folder holds another one, so it cannot give way like an empty folder would, and its name
    // is not free for a backup file.
    std::filesystem::create_directories(folder.Path("database/qc_line_attributes.bak.db/in the way"));
    desktop.Answer(MessageResult::Yes);
    Find<QPushButton>("AttributesClearDataButton").click();
    Settle();
    EXPECT_EQ(desktop.messages.size(), 3U + 3) << "three questions, three failures";
    // The third failure comes from the file system and has another text. No line may claim a
    // success.
    EXPECT_EQ(CountInLog("refused"), 2);
    EXPECT_EQ(CountInLog("Removed file:") + CountInLog("All attribute data cleared."), 0);
}

TEST_F(QCFormTest, KeepsWhatItKnowsOfFilesThatAreAddedAgain) {
    appData.Project.qc.feather.run = true;
    OpenWithLines();
    Choose("RunButtonMenuRunAllLines");
    Settle();
    desktop.Answer(MessageResult::Yes);
    Choose("PopMenuSetSuperceded");
    Settle();
    for (const std::string &line : Lines) {
        // The content stays and only the time of the files moves, by nine hours. That alone must
        // not cost the marks or the results.
        std::filesystem::last_write_time(folder.Path("survey/" + line),
                                         std::filesystem::file_time_type::clock::now() - 9h);
    }
    form->P1ListFrame->AddFiles({folder.Path("survey")});
    Settle();
    // This command runs only what lacks a result. The log still counts the four runs of the
    // beginning, so none was done again, and the superseded line stays left out.
    Choose("RunButtonMenuCompleteAllLines");
    Settle();
    EXPECT_TRUE(Row(Lines[0]).IsSuperseded());
    EXPECT_EQ(Statuses(Domain::QCType::Feather), (std::vector{0, 2, 2, 2}));
    EXPECT_EQ(CountInLog("Processing shots"), 4) << "the copies are none the worse";

    Close();
    DB::SQLite(folder.Path("database/qc.db")).Execute("drop table file_version"); // as an older version has left it
    for (const std::string &line : Lines) {
        // The times move once more, now that the database has no table of file versions to compare
        // with. The results must be kept even so.
        std::filesystem::last_write_time(folder.Path("survey/" + line), std::filesystem::file_time_type::clock::now());
    }
    Open();
    Settle();
    form->P1ListFrame->AddFiles({folder.Path("survey")});
    Settle();
    EXPECT_TRUE(Row(Lines[0]).IsSuperseded());
    EXPECT_EQ(Statuses(Domain::QCType::Feather), (std::vector{0, 2, 2, 2}));
}

TEST_F(QCFormTest, ALineThatIsAddedAgainWithOtherContentIsNotRun) {
    appData.Project.qc.feather.run = true;
    OpenWithLines();
    Choose("RunButtonMenuRunAllLines");
    Settle();
    desktop.Answer(MessageResult::Yes);
    Choose("PopMenuSetSuperceded");
    // Row 2 gets a first good SP, so that the test can see whether the user's range outlives new
    // content.
    form->P1ListFrame->SelectFile(2);
    desktop.Use<TDialog>("the first good SP", [](TDialog &dialog) {
        dialog.Edit1->setText("1005");
        dialog.accept();
    });
    Choose("PopupMenuSetFSP");
    Settle();
    const auto change = [this](const std::string &line, const std::function<void(std::string &)> &edit) {
        std::string text = folder.Read("survey/" + line);
        edit(text);
        folder.Write("survey/" + line, text);
    };
    // One digit changes and the length stays, so the size alone would not tell the difference.
    change(Lines[0], [](std::string &text) { text[text.rfind("67")] = '5'; });
    for (const std::string &line : {Lines[1], Lines[2]}) {
        // Cuts the file before its last shot record; the + 1 keeps the line break of the record
        // before it.
        change(line, [](std::string &text) { text.resize(text.rfind("\nV") + 1); });
    }
    const int lastSP = Row(Lines[1]).lastSP;
    // The fourth file changes only in time, for contrast: it alone keeps its result.
    std::filesystem::last_write_time(folder.Path("survey/" + Lines[3]), std::filesystem::file_time_type::clock::now());
    form->P1ListFrame->AddFiles({folder.Path("survey")});
    Settle();
    EXPECT_FALSE(Row(Lines[0]).IsSuperseded());
    EXPECT_EQ(Statuses(Domain::QCType::Feather), (std::vector{0, 0, 0, 2}));
    // One shot less moves the last SP by one. The difference is taken without its sign, because
    // lines may be shot with falling numbers.
    EXPECT_EQ(std::abs(Row(Lines[1]).lastSP - lastSP), 1);
    // SP 1005 is still in the shortened file, so the user's choice holds.
    EXPECT_EQ(Row(Lines[2]).GetFirstGoodSP(), 1005);
    // What is shown now is compared with what a new window reads, so a reset that was never stored
    // would be found.
    const std::vector<Domain::P1FileDetails> shown = form->P1ListFrame->GetFiles();
    Close();
    Open();
    Settle();
    for (const Domain::P1FileDetails &file : shown) {
        const Domain::P1FileDetails stored = Row(file.GetFileName());
        EXPECT_EQ(stored.qcStatuses, file.qcStatuses);
        EXPECT_EQ(stored.processingStatus, file.processingStatus);
        EXPECT_EQ(stored.lastSP, file.lastSP);
    }
    Choose("RunButtonMenuCompleteAllLines");
    Settle();
    EXPECT_EQ(Statuses(Domain::QCType::Feather), (std::vector{2, 2, 2, 2}));
    // Four runs at first and three for the changed lines. The fourth line was not run again.
    EXPECT_EQ(CountInLog("Processing shots"), 4 + 3);
}

TEST_F(QCFormTest, ALineThatIsAddedWhileItIsBeingCopiedKeepsItsMarks) {
    appData.Project.qc.feather.run = true;
    Open();
    Settle();
    const std::string path = Arrive(Lines[0]);
    form->P1ListFrame->AddFiles({path});
    Settle();
    Choose("RunButtonMenuRunAllLines");
    Settle();
    const std::string text = folder.Read("survey/" + Lines[0]);
    // Half of the file stands there when the line is added again; the thread below appends the
    // rest byte by byte.
    folder.Write("survey/" + Lines[0], text.substr(0, text.size() / 2));
    std::jthread copy([&](const std::stop_token &stop) {
        std::ofstream file(path, std::ios::app);
        for (std::size_t i = text.size() / 2; i < text.size(); ++i) {
            file << text[i] << std::flush;
            // Once a stop is requested the pauses end, but the file is still written to its last
            // byte.
            if (!stop.stop_requested()) {
                std::this_thread::sleep_for(20ms);
            }
        }
    });
    form->P1ListFrame->AddFiles({path});
    Settle();
    // Assigning an empty thread requests the stop and joins, so the file is complete from here on.
    copy = {};
    // A half copied file looks like other content. The window has to wait for the end of the copy,
    // find the content unchanged and keep the mark, so that completing has nothing to run.
    EXPECT_EQ(Statuses(Domain::QCType::Feather), std::vector{2});
    Choose("RunButtonMenuCompleteAllLines");
    Settle();
    EXPECT_EQ(CountInLog("Processing shots"), 1);
}

TEST_F(QCFormTest, ChecksALineAgainThatHasOtherGoodSPs) {
    appData.Project.qc.feather.run = true;
    OpenWithLines();
    Choose("RunButtonMenuRunAllLines");
    Settle();
    form->P1ListFrame->SelectFile(1);
    // Expects the line to have lost its result, checks that the watch does not run it, then
    // completes it and returns the number of its shots.
    const auto completed = [this] {
        Tick(2); // the watch leaves it to the user
        EXPECT_EQ(Statuses(Domain::QCType::Feather), (std::vector{2, 0, 2, 2}));
        Choose("RunButtonMenuCompleteAllLines");
        Settle();
        EXPECT_EQ(Statuses(Domain::QCType::Feather), (std::vector{2, 2, 2, 2}));
        return form->P1ListFrame->GetFileDetails(1).numShots;
    };
    desktop.Use<TDialog>("the last good SP", [](TDialog &dialog) {
        dialog.Edit1->setText("1011");
        dialog.accept();
    });
    Choose("PopupMenuSetLSP");
    // The line is shot from SP 1040 down to 1001, so a last good SP of 1011 leaves 1040 - 1011 + 1
    // = 30 of its 40 shots.
    EXPECT_EQ(completed(), 30);
    form->P1ListFrame->P1List->SelectAll(); // the others keep their range, and so their marks
    Choose("PopupMenuResetSPRange");
    EXPECT_EQ(completed(), 40);
}

TEST_F(QCFormTest, KeepsTheGoodSPsOfALineThatWasNeverRun) {
    appData.Project.qc.feather.run = true;
    // This line reaches the database without the window and without a run; the other one will be
    // added in the window but not run either.
    Domain::P1FileDetails compared = Domain::OpenP1File(Arrive(Lines[1]), true)->GetDetails();
    ASSERT_TRUE(Domain::QCResults(folder.Path("database")).SaveP1File(compared));
    Open();
    Settle();
    form->P1ListFrame->AddFiles({Arrive(Lines[0])});
    Settle();
    for (const std::string &line : {Lines[0], Lines[1]}) {
        form->P1ListFrame->SelectFileByPath(folder.Path("survey/" + line));
        desktop.Use<TDialog>("the last good SP", [](TDialog &dialog) {
            dialog.Edit1->setText("1011");
            dialog.accept();
        });
        Choose("PopupMenuSetLSP");
    }
    Settle();
    // Adding the folder takes up both files again, and the range that was set by hand has to
    // outlast that.
    form->P1ListFrame->AddFiles({folder.Path("survey")});
    EXPECT_EQ(Row(Lines[0]).GetLastGoodSP(), 1011);
    // The watch now runs both lines, and must do so with the user's range.
    Tick(3); // both are new to the watch
    EXPECT_EQ(Row(Lines[0]).GetLastGoodSP(), 1011);
    // Shot with rising numbers from 1001 to 1011, so 11 shots; the other line falls from 1040 to
    // 1011 and has 30.
    EXPECT_EQ(Row(Lines[0]).numShots, 11);
    EXPECT_EQ(Row(Lines[1]).GetLastGoodSP(), 1011);
    EXPECT_EQ(Row(Lines[1]).numShots, 30);
}

TEST_F(QCFormTest, ANamesakeTakesAwayOnlyWhatItReplaces) {
    appData.Project.qc.integrity.run = appData.Project.qc.feather.run = true;
    Open();
    Settle();
    const std::string path = Arrive(Lines[0]);
    std::filesystem::create_directories(folder.Path("other"));
    // The same name and content in another folder. Files of results are named after the line file,
    // so the two compete for them.
    const std::string namesake = folder.Path("other/" + Lines[0]);
    std::filesystem::copy_file(path, namesake);
    form->P1ListFrame->AddFiles({path, namesake});
    Settle();
    // Selects the file for the next command and returns the status of its feather check, both in
    // one call.
    const auto select = [this](const std::string &file) {
        form->P1ListFrame->SelectFileByPath(file);
        return form->P1ListFrame->GetFirstSelectedFile().GetQCStatus(Domain::QCType::Feather);
    };
    select(path);
    Choose("RunButtonMenuRunSelectedLines");
    Settle();
    const std::size_t reports = Utils::ListFolder(folder.Path("reports"), Lines[0] + "*").size();

    select(namesake);
    // The namesake has no results of its own, so marking it must not delete reports that belong to
    // the other file.
    desktop.Answer(MessageResult::Yes);
    Choose("PopMenuSetSuperceded");
    Settle();
    EXPECT_EQ(Utils::ListFolder(folder.Path("reports"), Lines[0] + "*").size(), reports);
    EXPECT_EQ(select(path), 2);

    select(namesake);
    Choose("PopMenuClearSuperceded");
    Settle();
    Choose("RunButtonMenuRunSelectedLines");
    Settle();
    // Its results have replaced those of the first file, which therefore must not be shown as
    // checked any more.
    EXPECT_EQ(select(namesake), 2);
    EXPECT_EQ(select(path), 0);

    // When both could be run, only the one added last is, or each would overwrite the other's
    // results in turn.
    for (const char *run : {"RunButtonMenuRunAllLines", "RunButtonMenuCompleteAllLines"}) {
        Choose(run);
        Settle();
        EXPECT_EQ(select(namesake), 2) << "it was added last";
        EXPECT_EQ(select(path), 0);
    }
}

TEST_F(QCFormTest, RunsAFileWhoseChecksumMarkTheUserHasCleared) {
    appData.Project.qc.feather.run = true;
    // This file beside the line makes its checksum fail, as the assertion after the first look
    // confirms.
    folder.Write("survey/" + Utils::ExtractFileName(Arrive(Lines[0])) + ".cs.txt", std::string(64, '0'));
    Open();
    Tick(1);
    ASSERT_TRUE(Row(Lines[0]).IsChecksumFailed());
    // The command that clears a superseded mark also clears that of a failed checksum. The next
    // window has to know the line's name, and the run has to take it without a question.
    Choose("PopMenuClearSuperceded");
    Settle();
    Close();
    Open();
    Settle();
    EXPECT_EQ(Row(Lines[0]).lineName, "1001P001");
    Choose("RunButtonMenuRunAllLines");
    Settle();
    EXPECT_EQ(Statuses(Domain::QCType::Feather), std::vector{2});
    EXPECT_TRUE(desktop.messages.empty());
}

TEST_F(QCFormTest, ASecondWindowFollowsTheFirstAndLeavesItsRunAlone) {
    appData.Project.qc.feather.run = true;
    OpenWithLines();
    Choose("RunButtonMenuRunSelectedLines");
    Settle();
    // Lives on the stack and so goes before TearDown deletes the first window. Both work on the
    // same project data.
    Gui::TQCForm second(nullptr, &appData);
    // Settle watches only the first window, but a change made in one is taken over by the other
    // later.
    const auto settleBoth = [&] {
        ASSERT_TRUE(QTest::qWaitFor([&] { return !second.IsBusy() && !form->IsBusy(); }, 60'000));
    };
    const auto command = [&second](const char *name) { return second.findChild<QAction *>(name); };
    settleBoth();

    Choose("RunButtonMenuRunAllLines");
    // Checked while the first window is still running, when the second must not change the lines
    // under it.
    for (const char *name : {"PopupMenuRemove", "PopupMenuRemoveAll", "PopMenuSetSuperceded", "PopupMenuSetFSP"}) {
        EXPECT_FALSE(command(name)->isEnabled()) << name;
    }
    // The run command stays enabled but answers with a message instead of starting.
    command("RunButtonMenuRunAllLines")->trigger();
    EXPECT_TRUE(desktop.messages.at(0).text.starts_with("Another QC window is at work"));
    settleBoth();
    ASSERT_EQ(second.P1ListFrame->FileCount(), 4);
    EXPECT_EQ(second.P1ListFrame->GetFileDetails(3).GetQCStatus(Domain::QCType::Feather), 2);

    desktop.Answer(MessageResult::Yes);
    // Removing, marking and a run in the other window follow each other without a pause, so they
    // must be done in this order. One line goes, the next is superseded, and the run takes the two
    // that are left.
    command("PopupMenuRemove")->trigger();
    desktop.Answer(MessageResult::Yes);
    command("PopMenuSetSuperceded")->trigger();
    Choose("RunButtonMenuRunAllLines");
    settleBoth();
    EXPECT_EQ(Statuses(Domain::QCType::Feather), (std::vector{0, 2, 2}));
    EXPECT_EQ(DB::SQLite(folder.Path("database/qc.db")).ExecuteScalar("select count(*) from p1_file"), 3);
}

TEST_F(QCFormTest, CopesWithAllThatANightBrings) {
    using Domain::QCType;
    appData.Project.qc.feather.run = true;
    Open();
    Settle();
    Domain::QCResults results(folder.Path("database"));
    // This line is already known to the database but has no results, and the watch has to check it
    // like a new one.
    Domain::P1FileDetails compared = Domain::OpenP1File(Arrive(Lines[2]), true)->GetDetails();
    ASSERT_TRUE(results.SaveP1File(compared));
    // Every attempt to store this line fails, so the watch must give it up until the file changes
    // instead of trying at each look.
    const RefusedChange refused("insert on p1_file when new.line_name = '1004P004'");
    Arrive(Lines[3]);
    // A land survey under the name of a P190 file.
    folder.Write("survey/land.p190", Survey::SpsText(Survey::Line({}), Survey::SpsVersion::Sps21));
    Arrive(Lines[0]);
    Arrive(Lines[1]);
    // More looks than there are files to check, so a file tried again at each look would be logged
    // more than once.
    Tick(6);
    EXPECT_EQ(Statuses(QCType::Feather), (std::vector{2, 2, 2, 0}));
    EXPECT_EQ(CountInLog("passed over until it changes: land.p190"), 1);
    EXPECT_EQ(CountInLog("passed over until it changes: " + Lines[3]), 1);

    std::filesystem::copy_file("examples/survey/reprocessed/1001P001_v2.p190", folder.Path("survey/1001P001_v2.p190"));
    Tick(1);
    // The reprocessed file takes the place of the first one, which was also the header reference.
    // A superseded file can't stay that, so the reference has to move.
    EXPECT_TRUE(Row(Lines[0]).IsSuperseded());
    EXPECT_EQ(form->P1ListFrame->GetHeaderReference().IsSuperseded(), false);
    EXPECT_EQ(Row("1001P001_v2.p190").GetQCStatus(QCType::Feather), 2);

    std::string text = folder.Read("survey/" + Lines[1]);
    text[text.rfind("8.")] = '9'; // one digit
    folder.Write("survey/" + Lines[1], text);
    // The first look only finds the change and drops the results; the check follows within the
    // next two.
    Tick(1);
    EXPECT_EQ(Row(Lines[1]).GetQCStatus(QCType::Feather), 0) << "its results are gone";
    Tick(2);
    EXPECT_EQ(Row(Lines[1]).GetQCStatus(QCType::Feather), 2);
    // The second and third line and the reprocessed file. The first is superseded and the fourth
    // was never stored.
    EXPECT_EQ(results.ReadProcessedP1Files(QCType::Feather).size(), 3U);
    EXPECT_EQ(CountInLog("Starting auto processing for file: "), 6);
    EXPECT_TRUE(desktop.messages.empty());
}

TEST_F(QCFormTest, ChecksAnOlderFileAgainWhoseUserPrefersIt) {
    appData.Project.qc.feather.run = true;
    Open();
    // The watch has to check the older file before the newer arrives, so that it is the watch
    // which supersedes it.
    Arrive(Lines[0]);
    Tick(1);
    const std::string newer = "1001P001_v2.p190";
    std::filesystem::copy_file("examples/survey/reprocessed/" + newer, folder.Path("survey/" + newer));
    Tick(1);
    ASSERT_TRUE(Row(Lines[0]).IsSuperseded());

    form->P1ListFrame->SelectFileByPath(folder.Path("survey/" + newer));
    // The user turns the choice around. The watch must check the older file again, and must not
    // put the newer one back because it is newer.
    desktop.Answer(MessageResult::Yes);
    Choose("PopMenuSetSuperceded");
    form->P1ListFrame->SelectFileByPath(folder.Path("survey/" + Lines[0]));
    Choose("PopMenuClearSuperceded");
    Tick(2);
    EXPECT_EQ(Row(Lines[0]).GetQCStatus(Domain::QCType::Feather), 2);
    EXPECT_TRUE(Row(newer).IsSuperseded());
}

TEST_F(QCFormTest, AsksOnceForAllFilesOfTheUserThatARunReplaces) {
    Domain::QCParms &qc = appData.Project.qc;
    qc.integrity.run = qc.feather.run = true;
    qc.integrity.autoReportFile = qc.feather.autoCsvFile = false;
    // Only the name of the text report is set, but a PDF is written beside it, and that one exists
    // already. The question must therefore name the PDF, and not the text file, which does not
    // exist yet.
    qc.integrity.reportFile = folder.Path("report.txt");
    qc.feather.csvFile = folder.Write("mine.csv", "mine");
    const std::string pdf = folder.Write("report.pdf", "mine");
    Open();
    Settle();
    form->P1ListFrame->AddFiles({Arrive(Lines[0])});
    Settle();
    desktop.Answer(App::MessageResult::No);
    Choose("RunButtonMenuRunAllLines");
    Settle();
    EXPECT_EQ(desktop.messages.at(0).text, "Overwrite these 2 files?\n\n" + pdf + "\n" + folder.Path("mine.csv"));
    // After No nothing was run and both files still hold "mine".
    EXPECT_EQ(Statuses(Domain::QCType::Feather), std::vector{0});
    EXPECT_EQ(folder.Read("report.pdf") + folder.Read("mine.csv"), "minemine");

    desktop.Answer(App::MessageResult::Yes);
    Choose("RunButtonMenuRunAllLines");
    Settle();
    EXPECT_EQ(Statuses(Domain::QCType::Feather), std::vector{2});
    EXPECT_TRUE(folder.Read("report.pdf").starts_with("%PDF"));
    // The file of the user gets the same content as the one the program names itself.
    EXPECT_EQ(folder.Read("mine.csv"), folder.Read("output/" + Lines[0] + ".feather.csv"));

    form->P1ListFrame->AddFiles({Arrive(Lines[1])}); // with several lines the program names all files
    Settle();
    Choose("RunButtonMenuRunAllLines");
    // No answer is queued for this run: the user's file is not touched, so it still holds the
    // first line.
    Settle();
    EXPECT_EQ(folder.Read("mine.csv"), folder.Read("output/" + Lines[0] + ".feather.csv"));
}

TEST_F(QCFormTest, WorksThroughANightWithoutAQuestion) {
    Domain::QCParms &qc = appData.Project.qc;
    // Each of these settings would bring up a question or a message in a run by hand: a missing
    // depth file, a missing set of tests, and files that exist already.
    qc.feather.run = qc.nodes.run = qc.nodes.acceptanceTests = qc.streamerDepths.run = qc.streamerDepths.useSdp = true;
    qc.streamerDepths.sdpFile = folder.Path("missing.sdp");
    qc.integrity.run = true;
    qc.feather.autoCsvFile = qc.integrity.autoReportFile = false;
    qc.feather.csvFile = folder.Write("mine.csv", "mine");
    qc.integrity.reportFile = folder.Path("new.txt");
    folder.Write("survey/garbage.p190", "no survey data\n");
    Arrive(Lines[0]);
    Arrive(Lines[1]);
    // This line fails its checksum, so two good lines are left for the watch.
    folder.Write("survey/" + Lines[1] + ".cs.txt", std::string(64, '0'));
    Arrive(Lines[2]);
    Open();
    const std::unique_ptr<Gui::TQCForm> second(new Gui::TQCForm(nullptr, &appData));
    // The second window looks only while the first is busy, which is when it must not start a run
    // of its own.
    const auto tick = [&] {
        form->RunAutoProcessing();
        if (form->IsBusy()) {
            second->RunAutoProcessing(); // has to wait
        }
    };
    // The condition does work too: whenever both windows are idle it lets them look again, until
    // two lines are checked.
    ASSERT_TRUE(QTest::qWaitFor(
        [&] {
            if (!form->IsBusy() && !second->IsBusy()) {
                tick();
            }
            return std::ranges::count(Statuses(Domain::QCType::Feather), 2) == 2;
        },
        60'000));
    Settle();
    // One more look when all is done must not start anything again, and the counts below would
    // show it.
    form->RunAutoProcessing();
    Settle();
    EXPECT_TRUE(desktop.messages.empty());
    // One start for each good line. A run by the second window would make it more.
    EXPECT_EQ(CountInLog("Starting auto processing for file: "), 2);
    EXPECT_EQ(CountInLog("Nodes acceptance test parms set does not exist"), 2);
    // The unreadable file is named once in the log, although the watch has seen it at every look.
    EXPECT_EQ(CountInLog("garbage.p190"), 1);
    EXPECT_EQ(Statuses(Domain::QCType::StreamerDepth), (std::vector{0, 0, 0}));
    EXPECT_EQ(std::ranges::count_if(form->P1ListFrame->GetFiles(), &Domain::P1FileDetails::IsChecksumFailed), 1);
    // Still the four letters of "mine": at night the files the user named are left alone.
    EXPECT_EQ(std::filesystem::file_size(folder.Path("mine.csv")), 4U);
    EXPECT_FALSE(std::filesystem::exists(folder.Path("new.txt")));
}

TEST_F(QCFormTest, AsksBeforeItWatchesAFolderWhereThatWouldCostResults) {
    appData.Project.qc.feather.run = true;
    const auto isOnAfterAClick = [this] {
        Find<QCheckBox>("AutoProcess").click();
        // The last step closes the window during the click, so the pointer is tested before the
        // box is looked up again.
        return form && Find<QCheckBox>("AutoProcess").isChecked();
    };
    Open();
    Settle();
    const std::string path = Arrive(Lines[0]);
    std::filesystem::copy_file("examples/survey/reprocessed/1001P001_v2.p190", folder.Path("survey/1001P001_v2.p190"));
    // Two files of one line lie in the folder, but there are no results to lose, so it goes on
    // without a question.
    EXPECT_TRUE(isOnAfterAClick()) << "no line has results";
    EXPECT_FALSE(isOnAfterAClick());
    form->P1ListFrame->AddFiles({path});
    Settle();
    Choose("RunButtonMenuRunAllLines");
    Settle();

    // Now the older file has results, and the watch would drop them in favour of the newer.
    desktop.Answer(MessageResult::No);
    EXPECT_FALSE(isOnAfterAClick());
    EXPECT_FALSE(appData.Project.qc.autoProcessNew);
    EXPECT_TRUE(desktop.messages.at(0).text.ends_with(
        "Switch it on all the same?\n\nLine 1001P001: 1001P001_v2.p190 in place of 1001P001.p190"));
    desktop.Answer(MessageResult::Yes);
    EXPECT_TRUE(isOnAfterAClick());
    EXPECT_TRUE(appData.Project.qc.autoProcessNew);
    EXPECT_FALSE(isOnAfterAClick());

    // Makes the look at the folder last, so that its wait dialog appears and something can be done
    // in the meantime.
    const SlowFolder server(folder.Path("survey"), 200);
    QTimer user;
    // The click returns only after the look, so a timer acts as the user: every 5 ms it tries to
    // find the wait dialog, and then acts once.
    const auto whileItLooks = [&](const std::function<void(QDialog &)> &act) {
        QObject::connect(&user, &QTimer::timeout, form, [&user, act, this] {
            if (auto *dialog = form->findChild<QDialog *>("WaitDialog")) {
                user.stop();
                act(*dialog);
            }
        });
        user.start(5);
        EXPECT_FALSE(isOnAfterAClick());
    };
    // The box must not be checked before the look has ended, and giving up the look leaves it off.
    whileItLooks([this](QDialog &dialog) {
        EXPECT_FALSE(Find<QCheckBox>("AutoProcess").isChecked());
        dialog.reject();
    });
    // The window closes while its own click is still being handled. It must still go in the end,
    // without having switched on the watch.
    whileItLooks([this](QDialog &) { form->close(); });
    ASSERT_TRUE(QTest::qWaitFor([this] { return !form; }, 60'000));
    EXPECT_FALSE(appData.Project.qc.autoProcessNew);
}

TEST_F(QCFormTest, AShorterExportThatIsAddedTellsWhatItCosts) {
    appData.Project.qc.feather.run = true;
    Open();
    Settle();
    form->P1ListFrame->AddFiles({Arrive(Lines[0])});
    Settle();
    // Both ends of the good range lie one shot inside the line, which runs from 1001 to 1040.
    for (const auto &[command, sp] : {std::pair("PopupMenuSetFSP", "1002"), {"PopupMenuSetLSP", "1039"}}) {
        desktop.Use<TDialog>("a good SP", [sp](TDialog &dialog) {
            dialog.Edit1->setText(sp);
            dialog.accept();
        });
        Choose(command);
    }
    Choose("RunButtonMenuRunAllLines");
    Settle();
    form->MainPageControl->setCurrentIndex(7); // Feather
    Settle();
    EXPECT_GT(Find<QTableView>("FeatherResults").model()->rowCount(), 0);

    std::string text = folder.Read("survey/" + Lines[0]);
    // The inner search finds the last shot record and the outer one the record before it, so 1040
    // and 1039 are cut off. 1002 is still in the file and stays; 1039 is not, and has to be
    // reported.
    text.resize(text.rfind("\nV", text.rfind("\nV") - 1) + 1);
    form->P1ListFrame->AddFiles({folder.Write("survey/" + Lines[0], text)});
    Settle();
    EXPECT_EQ(CountInLog("are not all in the new file, and no longer count: LSP 1039"), 1);
    EXPECT_EQ(Row(Lines[0]).GetFirstGoodSP(), 1002);
    // The table was filled before and belongs to the old content, so it has to be emptied while it
    // is in view.
    EXPECT_EQ(Find<QTableView>("FeatherResults").model()->rowCount(), 0);
}

TEST_F(QCFormTest, StopsItsRunBeforeItCloses) {
    appData.Project.qc.feather.run = true;
    OpenWithLines();
    Choose("RunButtonMenuRunAllLines");
    // Yes is for the question whether to stop the run. Close waits until the window is gone, and
    // after that no process may be left either.
    desktop.Answer(MessageResult::Yes);
    Close();
    EXPECT_TRUE(QTest::qWaitFor([this] { return !appData.HasActiveProcesses(); }, 60'000));
}

TEST_F(QCFormTest, AnswersWhileAServerIsSlow) {
    appData.Project.qc.feather.run = true;
    std::vector<Domain::P1FileDetails> knownLines;
    std::vector<std::string> newLines;
    // 450 small lines: the first 400 go to the database as known, the last 50 are added later in
    // the window.
    for (int i = 1001; i <= 1450; ++i) {
        const std::string name = std::to_string(i) + "P001";
        const std::string path = folder.Write(
            "survey/" + name + ".p190", Survey::P190Text(Survey::MakeLine({.groups = 2, .shots = 5, .names = {name}})));
        if (i > 1400) {
            newLines.push_back(path);
        } else {
            knownLines.push_back(Domain::OpenP1File(path, true)->GetDetails());
        }
    }
    // Stored before the folder is made slow, so that only the window's own accesses are delayed.
    ASSERT_TRUE(Domain::QCResults(folder.Path("database")).SaveP1Files(knownLines));

    const SlowFolder server(folder.Path());
    // Watches how long the event loop stands still. It is read after each phase, so that a failure
    // names the phase that held it up.
    LongestStop stop;
    Open();
    Settle();
    ASSERT_EQ(form->P1ListFrame->FileCount(), 400);
    // The limit is multiplied by Slowdown, so that slower builds and machines can keep it.
    EXPECT_LT(stop.TakeMilliseconds(), 200 * Slowdown) << "opening";
    form->P1ListFrame->AddFiles(newLines);
    Settle();
    EXPECT_EQ(form->P1ListFrame->FileCount(), 450);
    EXPECT_LT(stop.TakeMilliseconds(), 200 * Slowdown) << "adding files";
    Tick(1);
    EXPECT_LT(stop.TakeMilliseconds(), 200 * Slowdown) << "watching";
    // The user starts a run right after the watch has begun a look, and the look must not keep it
    // from starting.
    form->RunAutoProcessing();
    Choose("RunButtonMenuRunAllLines");
    ASSERT_TRUE(form->IsRunning());
    // Two finished lines prove that the run is under way while most of the others still wait, so
    // closing has something to stop.
    const auto isAtWork = [this] { return std::ranges::count(Statuses(Domain::QCType::Feather), 2) > 1; };
    ASSERT_TRUE(QTest::qWaitFor(isAtWork, 60'000));
    EXPECT_LT(stop.TakeMilliseconds(), 200 * Slowdown) << "running";
    desktop.Answer(MessageResult::Yes);
    Close();
    EXPECT_LT(stop.TakeMilliseconds(), 200 * Slowdown) << "closing";
}

// A step that waited for the database would keep the event that unlocks it from coming, and fail in the end.
TEST_F(QCFormTest, GoesOnWhileTheDatabaseIsLocked) {
    appData.Project.qc.feather.run = true;
    OpenWithLines();
    Choose("RunButtonMenuRunAllLines");
    Settle();
    Close();
    // The lock is released by a timer of this thread, so it ends only if the step returns and
    // events are handled. The timer refers to the local database, which is why both happen before
    // the lambda ends.
    const auto whileLocked = [this](const std::function<void()> &step) {
        DB::SQLite database(folder.Path("database/qc.db"));
        database.Execute("BEGIN EXCLUSIVE");
        step();
        QTimer::singleShot(0, [&database] { database.Execute("ROLLBACK"); });
        QCoreApplication::processEvents();
        Settle();
    };
    whileLocked([this] { Open(); });
    EXPECT_EQ(form->P1ListFrame->FileCount(), 4);
    whileLocked([this] {
        // Changes the page and the line under the lock, so both readings have to be made up for
        // later.
        form->MainPageControl->setCurrentIndex(7);
        form->P1ListFrame->SelectFile(2);
    });
    EXPECT_TRUE(Find<QPushButton>("FeatherPlotButton").isEnabled());
    whileLocked([this] { Find<QToolButton>("MapButton").click(); });
    const auto &map = static_cast<Gui::TQCMapForm &>(Find<QWidget>("QCMapForm"));
    // Settle does not watch the map window, so its reading is waited for separately.
    ASSERT_TRUE(QTest::qWaitFor([&map] { return !map.IsReading(); }, 60'000));
    EXPECT_EQ(map.Data().Content().lines.size(), 4U);

    // The removal can't be done under the lock, and closing has to wait for it. After the ROLLBACK
    // the line must be removed and the window gone without a second call.
    DB::SQLite database(folder.Path("database/qc.db"));
    database.Execute("BEGIN EXCLUSIVE");
    desktop.Answer(MessageResult::Yes);
    Choose("PopupMenuRemove");
    EXPECT_FALSE(form->close()); // until the line is removed
    database.Execute("ROLLBACK");
    ASSERT_TRUE(QTest::qWaitFor([this] { return !form; }, 60'000));
    EXPECT_EQ(database.ExecuteScalar("SELECT COUNT(*) FROM p1_file"), 3);
    EXPECT_FALSE(appData.HasActiveProcesses());
    EXPECT_EQ(CountInLog("locked"), 0);
}

TEST_F(QCFormTest, ShowsTheSequenceNumbersOfNewRules) {
    appData.Project.qc.feather.run = true;
    OpenWithLines();
    Choose("RunButtonMenuRunSelectedLines");
    Settle();
    QWidget owner;
    // The refresh is given the owner, so the window has to be below it. The owner then deletes the
    // window at the end of the test, and TearDown finds a null pointer.
    form->setParent(&owner, Qt::Window);
    // With these numbers the first four characters of 1001P001 give the sequence 1001.
    appData.Project.main.SequenceParms = {1, 4, false};
    qApp->removeEventFilter(&desktop); // the progress dialog goes by itself
    Gui::RefreshQCLineDetails(&owner, appData.Project);
    Settle();
    EXPECT_EQ(form->P1ListFrame->GetFileDetails(0).sequenceNumber, 1001);
}

TEST_F(QCFormTest, ASurveyOutOfReachKeepsItsHeaderReference) {
    appData.Project.qc.feather.run = true;
    OpenWithLines();
    form->P1ListFrame->SelectFile(2);
    Choose("PopMenuSetRef");
    Choose("RunButtonMenuRunAllLines");
    Settle();
    Close();
    const std::string survey = appData.Project.main.Paths.ProjectFolder;
    // The survey is away only while the window opens. The list comes from the database and is
    // complete, but no file can be reached.
    std::filesystem::rename(survey, survey + ".away");
    Open();
    Settle();
    EXPECT_EQ(form->P1ListFrame->FileCount(), 4);
    std::filesystem::rename(survey + ".away", survey);
    Choose("RunButtonMenuRunSelectedLines");
    Settle();
    // A reference that can't be reached must not be replaced by another line, neither on opening
    // nor in the run that follows.
    EXPECT_EQ(form->P1ListFrame->GetHeaderReference().GetFullPathName(), survey + "/" + Lines[2]);
    EXPECT_EQ(appData.Project.qc.referenceFile, survey + "/" + Lines[2]);
}

TEST_F(QCFormTest, AMovedSurveyKeepsItsHeaderReference) {
    appData.Project.qc.feather.run = true;
    OpenWithLines();
    Choose("RunButtonMenuRunAllLines");
    Settle();
    form->P1ListFrame->SelectFile(2);
    Choose("PopMenuSetRef");
    Close();
    App::ProjectPaths &paths = appData.Project.main.Paths;
    // The survey and its databases move together. The reports stay where they are, so the log goes
    // on and can be counted across the move.
    for (std::string *path : {&paths.ProjectFolder, &paths.DatabaseFolder}) {
        const std::string moved = folder.Path("moved/" + Utils::ExtractFileName(*path));
        std::filesystem::create_directories(folder.Path("moved"));
        std::filesystem::rename(*path, moved);
        *path = moved;
    }
    Open();
    Settle();
    // The stored path leads nowhere now, so the same line has to be found in the new folder.
    EXPECT_EQ(form->P1ListFrame->GetHeaderReference().GetFullPathName(), folder.Path("moved/survey/" + Lines[2]));
    EXPECT_EQ(appData.Project.qc.referenceFile, folder.Path("moved/survey/" + Lines[2]));
    // A third entry would mean that the move was taken for a change of the reference.
    EXPECT_EQ(CountInLog("Reference file changed"), 2) << "for the first line that was added, and for the user";
}

TEST_F(QCFormTest, SendsTheDailyMailAtTheStartAndLogsAFailure) {
    const LocalServers servers;
    servers.WriteSettings();
    Domain::HalvoParms &cloud = appData.Project.cloudQC;
    cloud.apply = cloud.sendStatusReport = true;
    cloud.recipients = "client@shore.example";
    // Permits beforehand what the project does by itself, as the window would otherwise ask about
    // it.
    App::AllowAll(appData.Project, appData.ProjectFileName);
    Open();
    // No account is saved yet, so sending fails. The date must then stay empty, or the mail would
    // not be tried again at the next start.
    ASSERT_TRUE(QTest::qWaitFor([this] { return CountInLog("Unable to send cloud QC status email: ") == 1; }, 60'000));
    Close();
    EXPECT_TRUE(cloud.lastSentDate.IsNone());

    std::string error;
    // From here on the account exists, and merely opening the window sends the mail.
    ASSERT_TRUE(servers.Account().Save(error));
    Open();
    ASSERT_TRUE(QTest::qWaitFor([&cloud] { return !cloud.lastSentDate.IsNone(); }, 60'000));
    EXPECT_NE(servers.Mail().find("client@shore.example"), std::string::npos);
    EXPECT_TRUE(desktop.messages.empty());
}

TEST_F(QCFormTest, AsksOnceAboutWhatAForeignProjectDoesByItself) {
    const LocalServers servers;
    servers.WriteSettings();
    std::string error;
    ASSERT_TRUE(servers.Account().Save(error));
    Domain::HalvoParms &cloud = appData.Project.cloudQC;
    cloud.apply = cloud.sendStatusReport = appData.Project.qc.autoProcessNew = true;
    cloud.recipients = "spy@far.example";
    appData.Project.main.Paths.OutputFolder = folder.Path("link");
    // The output folder is a link, and the question has to name the folder it leads to, not the
    // link.
    std::filesystem::create_directory_symlink(folder.Path("output"), folder.Path("link"));
    // The messages are cleared first, so that index 0 is the question of this opening.
    const auto openWithQuestion = [this](MessageResult answer) {
        desktop.messages.clear();
        desktop.Answer(answer);
        Open();
        ASSERT_TRUE(QTest::qWaitFor([this] { return !desktop.messages.empty(); }, 60'000));
        Settle();
    };
    const auto isOn = [this] { return Find<QCheckBox>("AutoProcess").isChecked(); };

    openWithQuestion(MessageResult::No);
    // Each fact has to stand on an indented line of its own.
    for (const std::string &fact : {folder.Path("survey"), folder.Path("output"), cloud.recipients}) {
        EXPECT_NE(desktop.messages[0].text.find("\n    " + fact), std::string::npos) << desktop.messages[0].text;
    }
    // No switches the watch off in this window only; the setting in the project stays as it was.
    EXPECT_FALSE(isOn());
    Close();
    EXPECT_TRUE(appData.Project.qc.autoProcessNew) << "the project's other users may want it";
    Open();
    Settle();
    // The refusal is remembered, so the second opening adds no message.
    EXPECT_EQ(desktop.messages.size(), 1U);
    EXPECT_EQ(CountInLog("since you have declined it"), 2);
    // Switching it on by hand counts as consent to watch this folder, and the next question leaves
    // the folder out.
    Find<QCheckBox>("AutoProcess").click();
    Close();

    // Another recipient is a new fact and has to be asked about, in spite of the answers given
    // before.
    cloud.recipients = "client@shore.example";
    openWithQuestion(MessageResult::Yes);
    EXPECT_TRUE(isOn());
    EXPECT_EQ(desktop.messages[0].text.find(folder.Path("survey")), std::string::npos) << "agreed to by hand";
    ASSERT_TRUE(QTest::qWaitFor([&cloud] { return !cloud.lastSentDate.IsNone(); }, 60'000));
    // The first recipient was declined, so no mail may ever have gone there.
    EXPECT_EQ(servers.Mail().find("spy@far.example"), std::string::npos);
    Close();
    // The same holds for another output folder: the consent is tied to the facts it was given for.
    appData.Project.main.Paths.OutputFolder = folder.Path("reports");
    openWithQuestion(MessageResult::Yes);
    EXPECT_TRUE(isOn());
}

TEST_F(QCFormTest, GivesTheCloudTheStreamersOfTheFirstLine) {
    appData.Project.cloudQC.apply = true;
    OpenWithLines();
    // Four lines were added, but the configuration must exist just once.
    EXPECT_EQ(
        DB::SQLite(folder.Path("database/qc_parms.db"))
            .ExecuteScalar("select count(*) from cloudqc_user_config_default where config_name = 'Streamer Feather'"),
        1);
}

TEST_F(QCFormTest, GrowsNoWiderForAutoProcessing) {
    Open();
    const int narrowest = form->minimumSizeHint().width();
    // At its least width there is no room to spare, so anything that the switch adds to the row
    // would push the window wider.
    form->resize(narrowest, form->height());
    Find<QCheckBox>("AutoProcess").click();
    Settle();
    EXPECT_EQ(form->width(), narrowest);
    const QLineEdit &seconds = Find<QLineEdit>("AutoProcessTime");
    // The visible part equals the whole field only if nothing cuts it off.
    EXPECT_EQ(seconds.visibleRegion().boundingRect(), seconds.rect());
    TestDesktop::SavePicture(*form, "qc_window_narrow");
}

TEST_F(QCFormTest, AnUnattendedRunThatThrowsEndsWithALogLine) {
    // A process whose first step fails, to see what becomes of an exception in a run that nobody
    // attends.
    struct Thrower : App::ThreadableProcess {
        void Begin() override {}
        void Step() override { throw std::runtime_error("out of the blue"); }
        void End() override {}
    };
    App::Logger logger(true);
    logger.AddFileStream(folder.Path("reports/QC_log.txt"));
    QWidget window;
    // The run is tried without a QC window: it gets a plain widget and three callbacks that do
    // nothing.
    Gui::WindowRun run(&window, &appData, {[](const auto &) {}, [] {}, [](auto *) {}});
    run.Start(std::make_unique<Thrower>(), logger, true);
    // The exception has to end the run. If it were lost, the run would count as running until the
    // time is up.
    ASSERT_TRUE(QTest::qWaitFor([&run] { return !run.IsRunning(); }, 60'000));
    EXPECT_EQ(CountInLog("out of the blue"), 1);
    // The log is the only place for it, since a message box would wait all night for someone to
    // close it.
    EXPECT_TRUE(desktop.messages.empty());
}
