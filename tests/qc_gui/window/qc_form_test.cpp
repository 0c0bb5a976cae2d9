#include "foundation/files/file_utils.h"
#include "foundation/sqlite/sqlite.h"
#include "qc_gui/window/line_details.h"
#include "tests/qc_gui/window/qc_form_fixture.h"
#include "tests/support/local_servers.h"

#include <QAction>
#include <QCheckBox>
#include <QPushButton>
#include <QTabWidget>
#include <QTableView>
#include <QToolButton>

using App::MessageResult;
using Texts = std::vector<std::string>;

TEST_F(QCFormTest, FindsTheFaultsOfTheExampleSurvey) {
    OpenWithLines();
    Choose("RunButtonMenuRunAllLines");
    ASSERT_EQ(desktop.messages.size(), 1U);
    EXPECT_EQ(desktop.messages[0].text, "Please select at least one QC module to run.");
    for (const char *name : {"RunQCIntegrity", "RunQCOffsets", "RunQCNodes", "RunQCStreamerDepths", "RunQCFeather"}) {
        Find<QToolButton>(name).click();
    }
    Find<QLineEdit>("IntegrityNStreamers").setText("2");
    Find<QLineEdit>("IntegrityNReceivers").setText("12");
    Find<QLineEdit>("StreamerDepthsCNGDepth").setText("8");
    for (int editor = 0; editor < 2; ++editor) {
        desktop.Answer(MessageResult::Yes);
        desktop.Use<QDialog>("an editor", [](QDialog &dialog) {
            for (QAbstractButton *button : dialog.findChildren<QAbstractButton *>()) {
                if (button->text().remove('&') == "Build") {
                    button->click();
                }
            }
            dialog.accept();
        });
    }
    Choose("RunButtonMenuRunAllLines");
    EXPECT_TRUE(appData.HasActiveProcesses());
    EXPECT_FALSE(Find<QAction>("PopupMenuRemove").isEnabled());
    Settle();
    EXPECT_FALSE(appData.HasActiveProcesses());
    EXPECT_EQ(Statuses(Domain::QCType::Integrity), (std::vector{2, 2, 1, 2}));
    EXPECT_EQ(Statuses(Domain::QCType::Offsets), (std::vector{2, 2, 2, 2}));
    EXPECT_EQ(Statuses(Domain::QCType::StreamerDepth), (std::vector{2, 1, 2, 2}));
    EXPECT_FALSE(appData.Project.qc.nodes.configName.empty());

    form->P1ListFrame->SelectFile(1);
    for (int page = 0; page < 8; ++page) {
        form->MainPageControl->setCurrentIndex(page);
        Settle();
        TestDesktop::SavePicture(*form, "qc_window_" + std::to_string(page));
    }
    const QAbstractItemModel &feather = *Find<QTableView>("FeatherResults").model();
    EXPECT_NEAR(std::abs(feather.index(0, 0).data().toDouble()), 2, 0.05);
    EXPECT_TRUE(Find<QPushButton>("FeatherPlotButton").isEnabled());
    EXPECT_FALSE(Find<QPushButton>("OffsetsPlotButton").isEnabled());

    // A superseded line is left out and stays so, also in the next window.
    EXPECT_FALSE(Find<QAction>("PopMenuClearSuperceded").isEnabled());
    Choose("PopMenuSetSuperceded");
    Choose("RunButtonMenuRunActiveOnAllLines");
    Settle();
    Close();
    Open();
    Settle();
    EXPECT_EQ(Statuses(Domain::QCType::Feather), (std::vector{2, 0, 2, 2}));
    EXPECT_TRUE(form->P1ListFrame->GetFileDetails(1).IsSuperseded());
}

TEST_F(QCFormTest, KeepsEachValueUnderItsKey) {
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
    ASSERT_TRUE(Utils::ReadWholeFile(appData.ProjectFileName, project));
    Open();
    for (const auto &[name, text, key] : values) {
        EXPECT_NE(project.find(key), std::string::npos) << key;
        EXPECT_EQ(s(Find<QLineEdit>(name).text()), text);
    }
}

TEST_F(QCFormTest, WorksThroughANightWithoutAQuestion) {
    Domain::QCParms &qc = appData.Project.qc;
    qc.feather.run = qc.nodes.run = qc.nodes.acceptanceTests = qc.streamerDepths.run = qc.streamerDepths.useSdp = true;
    qc.streamerDepths.sdpFile = folder.Path("missing.sdp");
    qc.feather.autoCsvFile = false;
    qc.feather.csvFile = folder.Write("mine.csv", "mine");
    folder.Write("survey/garbage.p190", "no survey data\n");
    Arrive(Lines[0]);
    Arrive(Lines[1]);
    folder.Write("survey/" + Lines[1] + ".cs.txt", std::string(64, '0'));
    Arrive(Lines[2]);
    Open();
    const std::unique_ptr<Gui::TQCForm> second(new Gui::TQCForm(nullptr, &appData));
    const auto tick = [&] {
        form->RunAutoProcessing();
        if (form->IsBusy()) {
            second->RunAutoProcessing(); // has to wait
        }
    };
    ASSERT_TRUE(QTest::qWaitFor(
        [&] {
            if (!form->IsBusy() && !second->IsBusy()) {
                tick();
            }
            return std::ranges::count(Statuses(Domain::QCType::Feather), 2) == 2;
        },
        60'000));
    Settle();
    form->RunAutoProcessing();
    Settle();
    EXPECT_TRUE(desktop.messages.empty());
    EXPECT_EQ(CountInLog("Starting auto processing for file: "), 2);
    EXPECT_EQ(CountInLog("Nodes acceptance test parms set does not exist"), 2);
    EXPECT_EQ(CountInLog("garbage.p190"), 1);
    EXPECT_EQ(Statuses(Domain::QCType::StreamerDepth), (std::vector{0, 0, 0}));
    EXPECT_EQ(std::ranges::count_if(form->P1ListFrame->GetFiles(), &Domain::P1FileDetails::IsChecksumFailed), 1);
    EXPECT_EQ(std::filesystem::file_size(folder.Path("mine.csv")), 4U);
}

TEST_F(QCFormTest, StopsItsRunBeforeItCloses) {
    appData.Project.qc.feather.run = true;
    OpenWithLines();
    Choose("RunButtonMenuRunAllLines");
    desktop.Answer(MessageResult::Yes);
    Close();
    EXPECT_TRUE(QTest::qWaitFor([this] { return !appData.HasActiveProcesses(); }, 60'000));
}

// A step that waited for the database would keep the event that unlocks it from coming, and fail in the end.
TEST_F(QCFormTest, GoesOnWhileTheDatabaseIsLocked) {
    appData.Project.qc.feather.run = true;
    OpenWithLines();
    Choose("RunButtonMenuRunAllLines");
    Settle();
    Close();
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
        form->MainPageControl->setCurrentIndex(7);
        form->P1ListFrame->SelectFile(2);
    });
    EXPECT_TRUE(Find<QPushButton>("FeatherPlotButton").isEnabled());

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
    form->setParent(&owner, Qt::Window);
    appData.Project.main.SequenceParms = {1, 4, false};
    qApp->removeEventFilter(&desktop); // the progress dialog goes by itself
    Gui::RefreshQCLineDetails(&owner, appData.Project);
    Settle();
    EXPECT_EQ(form->P1ListFrame->GetFileDetails(0).sequenceNumber, 1001);
}

TEST_F(QCFormTest, SendsTheDailyMailAtTheStartAndLogsAFailure) {
    const LocalServers servers;
    servers.WriteSettings();
    Domain::HalvoParms &cloud = appData.Project.cloudQC;
    cloud.apply = cloud.sendStatusReport = true;
    cloud.recipients = "client@shore.example";
    Open();
    ASSERT_TRUE(QTest::qWaitFor([this] { return CountInLog("Unable to send cloud QC status email: ") == 1; }, 60'000));
    Close();
    EXPECT_TRUE(cloud.lastSentDate.IsNone());

    std::string error;
    ASSERT_TRUE(servers.Account().Save(error));
    Open();
    ASSERT_TRUE(QTest::qWaitFor([&cloud] { return !cloud.lastSentDate.IsNone(); }, 60'000));
    EXPECT_NE(servers.Mail().find("client@shore.example"), std::string::npos);
    EXPECT_TRUE(desktop.messages.empty());
}
