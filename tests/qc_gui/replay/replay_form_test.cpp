/*
 * Runs the replay form and its image window on generated P1/90 lines, from stepping and playing to
 * printing, overlays and saved settings. Each test first puts its files and parameters in place,
 * then opens the form, works its buttons and reads the status panels, the pixels and the messages
 * that the test desktop has collected. Reading and playing go on in the background, so the helpers
 * wait for the form to be idle before a result is looked at. Answers to dialogs have to be queued
 * before the click that brings the dialogs up.
 */
#include "gui/base/application_data.h"
#include "gui/controls/status_panels.h"
#include "qc_gui/replay/replay_form.h"
#include "qc_gui/replay/replay_image_form.h"
#include "qc_gui/replay/replay_settings_frame.h"
#include "tests/support/pdf_file.h"
#include "tests/support/temp_folder.h"
#include "tests/support/temp_home.h"
#include "tests/support/test_desktop.h"
#include "tests/support/zip_file.h"
#include "tests/survey/p190_text.h"

#include <random>

#include <QCheckBox>
#include <QPointer>
#include <QPushButton>
#include <QToolButton>

using App::MessageResult;

namespace {

class ReplayFormTest : public testing::Test {
  protected:
    void SetUp() override {
        ASSERT_TRUE(appData.LoadProject(folder.Write("survey.prj", "[GENERAL]\n")));
        appData.Settings.DatabasesFolder = folder.Path();
        Parms().file1 = folder.Write("line.p190", Survey::P190Text(line));
    }
    // The form holds a pointer to appData, so it goes before the members do. After Exit the
    // pointer is already null, and deleting null does nothing.
    void TearDown() override { delete form; }

    Domain::ReplayParms &Parms() { return appData.Project.replay; }
    void Open() {
        form = new Gui::TReplay(nullptr, &appData);
        form->show();
    }
    // Waits only for the work that the click began: after a step the form is idle but the replay
    // is still running. A failed ASSERT leaves this helper, not the test that called it.
    void Click(QAbstractButton *button) {
        button->click();
        ASSERT_TRUE(QTest::qWaitFor([this] { return !form->IsBusy(); }, 60'000));
    }
    void Click(const char *name) { Click(form->findChild<QAbstractButton *>(name)); }
    void PlayToEnd() {
        form->RunBtn->click();
        ASSERT_TRUE(QTest::qWaitFor([this] { return !form->IsRunning() && !form->IsBusy(); }, 60'000));
    }
    // The form deletes itself some time after the click, which is seen by the QPointer turning
    // null.
    void Exit() {
        form->ExitBtn->click();
        ASSERT_TRUE(QTest::qWaitFor([this] { return !form; }, 60'000));
    }
    void TypeFile1(const std::string &path) {
        auto *edit = form->findChild<QLineEdit *>("P1File1");
        edit->selectAll();
        // Typed key by key over the selected text, so the field also raises the signals for user
        // edits, which setText does not.
        QTest::keyClicks(edit, q(path));
    }
    void Print(const std::string &name) {
        desktop.Use<QDialog>("the print dialog", [](QDialog &dialog) { dialog.accept(); });
        desktop.ChooseFile(folder.Path(name));
        form->PrintBtn->click();
    }
    std::string Panel(int index) const { return form->ImageForm->StatusBar->GetPanelText(index); }
    bool HasColourAt(double easting, double northing, QColor colour) const {
        // ToPixel counts in logical pixels but the image is held in device pixels: at a ratio of 2
        // the point (100, 40) is read at (200, 80).
        const Gui::PixelPoint at = form->ImageForm->GetGeometry().ToPixel(easting, northing);
        return form->ImageForm->GetImage().pixelColor((QPointF(at.x, at.y) * form->devicePixelRatioF()).toPoint()) ==
               colour;
    }
    // A shapefile of a square of land around the start of the line, in degrees.
    std::string WriteIsland(const std::string &name, bool withPrj) {
        const std::string json = folder.Write(
            "island.json",
            R"({"type":"Polygon","coordinates":[[[2.9,60.4],[2.9,60.6],[3.3,60.6],[3.3,60.4],[2.9,60.4]]]})");
        std::filesystem::create_directories(folder.Path("Maps"));
        OutputOf("ogr2ogr '" + folder.Path(name + ".shp") + "' '" + json + "'");
        // ogr2ogr writes the .prj along with the shapefile. Without it nothing tells which
        // coordinate system the degrees belong to.
        if (!withPrj) {
            std::filesystem::remove(folder.Path(name + ".prj"));
        }
        return folder.Path(name + ".shp");
    }

    const Survey::Line line = Survey::MakeLine({.shots = 8});
    TempHome home;
    TempFolder folder;
    TestDesktop desktop;
    App::ApplicationData appData;
    QPointer<Gui::TReplay> form;
};

} // namespace

TEST_F(ReplayFormTest, StepsPlaysAndPrints) {
    Open();
    form->PrintBtn->click(); // nothing to print yet
    Click(form->StepBtn);
    Gui::TReplayImageForm &image = *form->ImageForm;
    EXPECT_EQ(s(image.windowTitle()), "Tarvomi Replay P1: SP 1001, line L1001P1001");
    EXPECT_EQ(Panel(0), "SP 1001");
    // A step leaves the replay paused, not ended: it counts as an active process, and the form
    // refuses to close.
    EXPECT_EQ(s(image.PauseBtn->text()), "Resume");
    EXPECT_TRUE(appData.HasActiveProcesses());
    EXPECT_FALSE(form->close());

    form->findChild<QLineEdit *>("SPInterval")->setText("2");
    // Both cases of the key step forward. With an interval of 2 the three presses go from 1001 to
    // 1007, and one step back gives 1005.
    QTest::keyClicks(&image, "wWw");
    Click(image.BackBtn);
    EXPECT_EQ(Panel(0), "SP 1005");
    TestDesktop::SavePicture(*form, "replay");
    TestDesktop::SavePicture(image, "replay_image");

    // Readouts are in grid terms also in a turned picture.
    Click(image.OrientRightBtn);
    QTest::mousePress(image.ImageBase, Qt::RightButton, {}, {60, 100});
    QTest::mouseMove(image.ImageBase, {180, 100});
    QTest::mouseRelease(image.ImageBase, Qt::RightButton, {}, {180, 100});
    // The first 9 characters are "Azimuth: ". With north up, a drag straight to the right would
    // read 90.
    EXPECT_NEAR(std::stod(Panel(8).substr(9)), 32, 2) << Panel(8);
    EXPECT_TRUE(Panel(1).starts_with("E: 50") && Panel(3).starts_with("060° ")) << Panel(1) << Panel(3);
    Click(image.OrientRightBtn);

    form->findChild<QLineEdit *>("GridE")->setText("100");
    // The replay was paused, so this click resumes it. The print that follows must still show SP
    // 1005, and the playing goes on to the end afterwards.
    form->PauseBtn->click();
    Print("shot.pdf");
    EXPECT_EQ(Panel(0), "SP 1005");
    EXPECT_NE(PdfFile(folder.Path("shot.pdf")).Letters().find("505200"), std::string::npos);

    ASSERT_TRUE(QTest::qWaitFor([this] { return !form->IsRunning(); }, 60'000));
    // The line ends at 1008, so in steps of 2 from 1005 the last shot shown is 1007.
    EXPECT_EQ(Panel(0), "SP 1007");
    EXPECT_EQ(s(image.RunBtn->text()), "Start");
    EXPECT_FALSE(appData.HasActiveProcesses());
    EXPECT_TRUE(desktop.messages.empty());

    // The fraction is dropped, so the replay starts at 1003 and not at the next shot.
    form->Settings->FromSP->setText("1003.5");
    Click(form->StepBtn);
    EXPECT_EQ(Panel(0), "SP 1003");
    image.close();
    EXPECT_FALSE(form->IsRunning());

    // A start beyond the line ends the run with a message and puts the first SP of the file, 1001,
    // back in the field.
    form->Settings->FromSP->setText("5000");
    form->RunBtn->click();
    EXPECT_TRUE(QTest::qWaitFor([this] { return !desktop.messages.empty(); }, 60'000));
    EXPECT_TRUE(desktop.messages.at(0).text.starts_with("The file has no shot at the start SP"));
    EXPECT_EQ(s(form->Settings->FromSP->text()), "1001");
    EXPECT_FALSE(form->IsRunning());
}

TEST_F(ReplayFormTest, TellsOfSkippedLinesOnceAndOfADamagedFile) {
    std::string text = Survey::P190Text(line);
    // Puts an unreadable line just ahead of the last V record, so all shots stay whole. The second
    // run over the same file must not repeat the message.
    text.insert(text.rfind("\nV") + 1, "V cut\n");
    folder.Write("line.p190", text);
    Open();
    PlayToEnd();
    PlayToEnd();
    ASSERT_EQ(desktop.messages.size(), 1u);
    EXPECT_NE(desktop.messages[0].text.find("could not be read"), std::string::npos);

    // Stored without compression, so that the text can be found in the archive. Flipping one bit
    // of it makes the data disagree with the checksum that a zip keeps for each member.
    WriteZipFile(folder.Path("line.zip"), {{"line.p190", Survey::P190Text(line), false}});
    std::string archive = folder.Read("line.zip");
    archive[archive.rfind("\nV") + 50] ^= 1;
    TypeFile1(folder.Write("damaged.zip", archive));
    PlayToEnd();
    ASSERT_EQ(desktop.messages.size(), 2u);
    EXPECT_TRUE(desktop.messages[1].text.starts_with("Cannot read file:")) << desktop.messages[1].text;
}

TEST_F(ReplayFormTest, OnlyExitAndStartSaveTheSettings) {
    Open();
    Click("DisplayLabels");
    // Closing the window drops the change; the project still has the labels off when the form is
    // gone.
    form->close();
    ASSERT_TRUE(QTest::qWaitFor([this] { return !form; }, 60'000));
    EXPECT_FALSE(Parms().display.labels);

    Open();
    Click("DisplayLabels");
    // Stored as a whole number with the fraction cut off: 2.7 becomes 2, not 3.
    form->findChild<QLineEdit *>("CoastlineMaxLon")->setText("2.7");
    desktop.ChooseFile(folder.Write("field.dxf", ""));
    Click("ImportGraphics");
    // Copied before Exit, so it holds none of the changes made in the form; the three expected
    // ones are added by hand. Loading the project again then shows that they reached the disk.
    Domain::ReplayParms expected = Parms();
    Exit();
    expected.display.labels = true;
    expected.coastlineMaxLongitude = 2;
    expected.graphicsFiles.emplace_back(folder.Path("field.dxf"));
    ASSERT_TRUE(appData.LoadProject(folder.Path("survey.prj")));
    EXPECT_EQ(Parms(), expected);

    Open();
    Click("PurgeGraphics");
    // The first step starts a replay, and that saves the settings without the form being closed.
    Click(form->StepBtn);
    EXPECT_TRUE(Parms().graphicsFiles.empty());
}

TEST_F(ReplayFormTest, OverlaysFollowTheLineIntoAnotherCRS) {
    // The same place, in the next zone.
    const Survey::Line moved =
        Survey::MakeLine({.shots = 2, .grid = {.zone = 32, .easting = 175900, .northing = 6721700}});
    const Survey::Position &vessel = line.shots.back().Vessel();
    Parms().plotGraphics = true;
    // The colour 0xFF00FF is magenta whether red or blue is taken to come first.
    Parms().graphicsFiles = {App::GraphicsFileAttributes(WriteIsland("island", true), true, 0xFF00FF)};
    Open();
    PlayToEnd();
    // A point 150 m west and 11 m south of the last vessel position. The moved line is looked at
    // with the same offsets from its grid origin: 175900 - 150 and 6721700 - 11.
    EXPECT_TRUE(HasColourAt(vessel.easting - 150, vessel.northing - 11, Qt::magenta));
    TypeFile1(folder.Write("moved.p190", Survey::P190Text(moved)));
    PlayToEnd();
    EXPECT_TRUE(HasColourAt(175750, 6721689, Qt::magenta));
    Click("PlotExtGraphics");
    // Unticking the box clears the overlay at once, without another run.
    EXPECT_TRUE(HasColourAt(175750, 6721689, Qt::black));
    EXPECT_TRUE(desktop.messages.empty());

    Click("PlotCoastline");
    PlayToEnd();
    ASSERT_EQ(desktop.messages.size(), 1u);
    EXPECT_NE(desktop.messages[0].text.find("GSHHS_i_L1.shp is missing"), std::string::npos);
    // The coastline is looked for in Maps under the databases folder, which SetUp made the
    // temporary folder. It is drawn although it has no .prj, unlike the graphics files, which
    // raise a question without one.
    WriteIsland("Maps/GSHHS_i_L1", false);
    PlayToEnd();
    EXPECT_TRUE(HasColourAt(175750, 6721689, Qt::darkYellow));
}

TEST_F(ReplayFormTest, AsksOnceAboutAFileWithErrors) {
    Parms().plotGraphics = true;
    Parms().graphicsFiles = {App::GraphicsFileAttributes(WriteIsland("island", false))};
    Open();
    desktop.Answer(MessageResult::No);
    PlayToEnd();
    ASSERT_EQ(desktop.messages.size(), 1u);
    EXPECT_NE(desktop.messages[0].text.find("have not been converted"), std::string::npos);
    auto *list = form->findChild<TGraphicsFilesListFrame *>();
    // Answering No also unticks the file in the list, so it has to be ticked again below to be
    // plotted.
    EXPECT_FALSE(list->GetFiles().at(0).plot);

    desktop.Answer(MessageResult::Yes);
    list->SetFileChecked(0, true);
    PlayToEnd();
    Click("PurgeGraphics");
    desktop.ChooseFile(folder.Path("island.shp"));
    Click("ImportGraphics");
    // Ticking, playing, purging and importing the same file again bring just one more message
    // after the first.
    EXPECT_EQ(desktop.messages.size(), 2u);
    EXPECT_TRUE(list->GetFiles().at(0).plot);
}

TEST_F(ReplayFormTest, SaysWhatTheLinesHeaderLacksToPlaceAShapefile) {
    Parms().plotGraphics = true;
    Parms().graphicsFiles = {App::GraphicsFileAttributes(WriteIsland("island", true))};
    // The new text is exactly as long as the old, since P1/90 fields are found by their column.
    // The map is in WGS 84, so a line on ED50 needs a datum shift.
    const std::string onED50 =
        Utils::ReplaceText(Survey::P190Text(line), "WGS 84      WGS 84       6378137.000 298.2572236",
                           "ED50        INTL 1924    6378388.000 297.0000000");
    const std::string zeros = "0.0   0.0   0.0 0.000 0.000 0.000 0.0000000";
    // Blank shift values count as unknown, while zeros count as given. The second case therefore
    // keeps the zeros and lacks only the projection, whose H140 and H150 records are renamed.
    const std::pair<std::string, const char *> cases[] = {
        {Utils::ReplaceText(onED50, zeros, std::string(zeros.size(), ' ')), "to the datum of the map is unknown"},
        {Utils::ReplaceText(Utils::ReplaceText(onED50, "H140", "H260"), "H150", "H260"), "gives no projection"}};
    Open();
    for (const auto &[text, reason] : cases) {
        folder.Write("line.p190", text);
        desktop.messages.clear();
        desktop.Answer(MessageResult::Yes);
        PlayToEnd();
        ASSERT_EQ(desktop.messages.size(), 1u) << reason;
        EXPECT_NE(desktop.messages[0].text.find(reason), std::string::npos) << desktop.messages[0].text;
    }
}

TEST_F(ReplayFormTest, SurvivesRandomUse) {
    Parms().file2 = folder.Write("second.p190", Survey::P190Text(Survey::MakeLine({.missingSPs = {1003, 1004}})));
    Parms().plotGraphics = true;
    Parms().graphicsFiles = {App::GraphicsFileAttributes(WriteIsland("island", true))};
    // The fixed seed gives the same numbers in each run, though the timing of the background work
    // can still differ.
    std::mt19937 random(19);
    for (int round = 0; round < 3; ++round) {
        Open();
        Gui::TReplayImageForm &image = *form->ImageForm;
        QList<QAbstractButton *> buttons = {form->RunBtn,     form->PauseBtn,       image.StepBtn,
                                            image.StepBtn,    image.BackBtn,        image.ZoomInBtn,
                                            image.ZoomOutBtn, image.ZoomExtentsBtn, image.OrientUpBtn,
                                            image.PanBtn,     image.ZoomWindowBtn};
        for (const char *name : {"PlotExtGraphics", "DisplayLabels", "LineRelative"}) {
            buttons.append(form->findChild<QCheckBox *>(name));
        }
        const auto somewhere = [&] { return QPoint(1 + random() % 200, 1 + random() % 200); };
        Click(form->StepBtn);
        for (int action = 0; action < 30; ++action) {
            // There are 14 buttons, the step button twice to make it likelier, so the choice runs
            // from 0 to 16: 14 closes the image and 15 and 16 drag the mouse.
            const qsizetype choice = random() % (buttons.size() + 3);
            if (choice < buttons.size()) {
                buttons[choice]->click();
            } else if (choice == buttons.size()) {
                image.close();
            } else {
                QTest::mousePress(image.ImageBase, Qt::LeftButton, {}, somewhere());
                QTest::mouseRelease(image.ImageBase, Qt::LeftButton, {}, somewhere());
            }
            QTest::qWait(static_cast<int>(random() % 4));
            // Whatever was clicked, the form, the list of active processes and the pause button
            // have to agree on whether a replay is running.
            ASSERT_EQ(form->IsRunning(), appData.HasActiveProcesses());
            ASSERT_EQ(form->IsRunning(), image.PauseBtn->isEnabled());
        }
        Click(form->StepBtn);
        Click(image.BackBtn);
        Print(std::to_string(round) + ".pdf");
        if (round == 0) { // as when the program closes
            appData.CancelProcesses();
            ASSERT_TRUE(QTest::qWaitFor([this] { return !appData.HasActiveProcesses(); }, 60'000));
            Exit();
        } else {
            // The later rounds destroy the form with its replay unfinished, which must leave no
            // active process behind.
            form->PauseBtn->click();
            delete form;
        }
        EXPECT_FALSE(appData.HasActiveProcesses());
    }
    EXPECT_TRUE(desktop.messages.empty());
}
