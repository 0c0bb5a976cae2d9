/*
 * Drives the merge window as a user would, with clicks, menu commands, drags on the plot and
 * answers to dialogs, and checks what it shows, saves and writes. Tests of the plot start with
 * Plot, which opens the window, chooses two files and waits for the picture; the others call Open
 * themselves. Answers and file choices are handed to `desktop` before the action that asks for
 * them. Places on the plot are worked out from the survey lines through PixelOf.
 */
#include "gui/base/prompt_dialog.h"
#include "gui/controls/hint_window.h"
#include "gui/controls/status_panels.h"
#include "gui/controls/virtual_list.h"
#include "project/project_paths.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_home.h"
#include "tests/tools/options_in_project.h"
#include "tests/tools/tool_window.h"
#include "tools/merge/merge_form.h"
#include "tools/merge/merge_image_form.h"
#include "tools/merge/merge_options_frame.h"

#include <QAction>
#include <QLineEdit>

using App::MessageResult;

class MergeForm : public ToolWindowTest<Gui::TMergeForm> {
  protected:
    // Opens the window and plots the two lines.
    Gui::MergePlotFrame &Plot(const Survey::Line &first, const Survey::Line &second) {
        // Saved before the window opens, so that a configuration with the vessel record is in the
        // project's database by then.
        Domain::ConfigNodeSet set;
        set.name = "merge config";
        set.nodes.emplace_back(
            Domain::P1Node(Domain::NodeType::Vessel, Domain::DataFormat::None, {{1, 0, 0, 1, 0}, "V1", "V1"}));
        EXPECT_TRUE(
            Domain::ConfigNodeDBManager(Domain::QCType::Merge, data.Project.GetQCParmsDbPath()).SaveConfigNodeSet(set));
        Open();
        ChooseFiles(form->BrowseP1Button, {folder.Write("a.p190", Survey::P190Text(first)),
                                           folder.Write("b.p190", Survey::P190Text(second))});
        form->P1ListFrame->P1List->SelectAll();
        form->ParmPanel->OutputFolder->setText(q(output.Path()));
        Click(form->PlotButton);
        // The plot doesn't appear within the click, so events are processed for up to a minute.
        // ASSERT macros need a function that returns void; an exception ends the test here
        // instead.
        if (!QTest::qWaitFor([this] { return form->Plot != nullptr; }, 60000)) {
            throw std::runtime_error("no plot");
        }
        return *form->Plot->Image;
    }
    QPoint PixelOf(const Survey::Line &line, int shot) const {
        const auto &vessel = line.shots.at(static_cast<std::size_t>(shot)).Vessel();
        return form->Plot->Image->PixelOf({0, vessel.easting, vessel.northing}).toPoint();
    }
    void MoveMouse(QPoint to, Qt::MouseButtons buttons = {}) {
        // A move has no button of its own; the one held down during a drag is passed in `buttons`.
        // sendEvent returns after the event was handled, so its effect can be checked at once.
        QMouseEvent move(QEvent::MouseMove, to, form->Plot->Image->mapToGlobal(to), Qt::NoButton, buttons, {});
        QApplication::sendEvent(form->Plot->Image, &move);
    }
    void Drag(Qt::MouseButton button, QPoint from, QPoint to) {
        QTest::mousePress(form->Plot->Image, button, {}, from);
        MoveMouse(to, button);
        QTest::mouseRelease(form->Plot->Image, button, {}, to);
    }
    void Choose(const char *command) { form->findChild<QAction *>(command)->trigger(); }

    TempHome home;
    const TempFolder output;
    const Survey::Line a = Survey::MakeLine({.shots = 20, .names = {"FIRST"}});
    // FIRST has the SPs 1001 to 1020 and SECOND 1011 to 1030, so they share ten.
    const Survey::Line b = Survey::MakeLine(
        {.shots = 20, .names = {"SECOND"}, .firstSP = 1011, .grid = {.easting = 505360, .northing = 6707270}});
};

TEST_F(MergeForm, JoinsWhereTheUserTiesTheLinesOnThePlot) {
    Gui::MergePlotFrame &image = Plot(a, b);
    TestDesktop::SavePicture(*form->Plot, "merge_plot");
    TestDesktop::SavePicture(*form, "merge");

    const QPoint before = PixelOf(a, 14);
    // The shot is off the middle of this rectangle by 15 pixels each way, so zooming to it has to
    // move the shot.
    Drag(Qt::LeftButton, before - QPoint(90, 60), before + QPoint(120, 90));
    EXPECT_NE(PixelOf(a, 14), before);
    Click(form->Plot->PreviousViewBtn);
    EXPECT_EQ(PixelOf(a, 14), before);

    const std::string automatic = form->Info->CellText(0, 6);
    // Shot 14 is SP 1015. If that is the automatic tie already, the next shot is taken, so that
    // the click must change the cell.
    const int shot = automatic == "1015" ? 15 : 14;
    const std::string tie = std::to_string(1001 + shot);
    Click(form->Plot->SelectBtn);
    QTest::mouseClick(&image, Qt::LeftButton, {}, PixelOf(a, shot));
    EXPECT_EQ(form->Info->CellText(0, 6), tie);
    // The second run must not replace the first file, but take the next number.
    for (const char *name : {"FIRST_merged.00.p190", "FIRST_merged.01.p190"}) {
        Run();
        const std::string text = output.Read(name);
        // Behind the line feed the last record of FIRST has its SP right-aligned in the columns up
        // to 24, so four digits start 22 characters on. The first line must end at the tie.
        EXPECT_EQ(text.substr(text.rfind("\nVFIRST") + 22, 4), tie);
    }
    desktop.Answer(MessageResult::Ok);
    Click(form->RevertButton);
    EXPECT_EQ(form->Info->CellText(0, 6), automatic);
}

TEST_F(MergeForm, ThePlotPansMeasuresHintsAndZoomsToTheTie) {
    Gui::MergePlotFrame &image = Plot(a, b);
    const QPoint before = PixelOf(a, 0);
    Click(form->Plot->PanBtn);
    Drag(Qt::LeftButton, {300, 200}, {340, 170});
    EXPECT_EQ(PixelOf(a, 0), before + QPoint(40, -30));

    Drag(Qt::RightButton, PixelOf(a, 0), PixelOf(a, 16));
    // The text starts with a label that is cut off. Sixteen intervals of 18.75 m are 300 m at an
    // azimuth of 32 degrees; the tolerances allow for ends in whole pixels.
    EXPECT_NEAR(std::stod(form->Plot->StatusBar->GetPanelText(5).substr(6)), 16 * 18.75, 4);
    EXPECT_NEAR(std::stod(form->Plot->StatusBar->GetPanelText(6).substr(9)), 32, 2);

    Click(form->Plot->HintBtn);
    MoveMouse(PixelOf(a, 3));
    const auto *hint = image.findChild<Gui::HintWindow *>();
    EXPECT_TRUE(hint->isVisible());
    EXPECT_EQ(s(hint->text()), "FIRST - 1004");
    MoveMouse({1, 1});
    EXPECT_FALSE(hint->isVisible());

    form->Info->SelectIndexes({0}, false);
    Choose("InfoPopupMenuZoomToPoint");
    const int tie = std::stoi(form->Info->CellText(0, 6)) - 1001;
    EXPECT_LE((PixelOf(a, tie) - image.rect().center()).manhattanLength(), 2);
    // The middle button brings back the whole view, in which `before` was taken.
    QTest::mouseClick(&image, Qt::MiddleButton);
    EXPECT_EQ(PixelOf(a, 0), before);
}

TEST_F(MergeForm, PlotsLinesThatRunDueNorth) {
    Survey::Line north = a;
    for (Survey::Shot &shot : north.shots) {
        for (Survey::Position &position : shot.positions) {
            // The line then has no width at all, so the scale of the plot has to come from its
            // height.
            position.easting = 500000;
        }
    }
    const Gui::MergePlotFrame &image = Plot(north, north);
    EXPECT_TRUE(image.rect().contains(PixelOf(north, 0)) && image.rect().contains(PixelOf(north, 19)));
    // Pixels count downwards, so the southern first shot has the greater y.
    EXPECT_GT(PixelOf(north, 0).y() - PixelOf(north, 19).y(), image.height() / 2);
}

TEST_F(MergeForm, KeepsOptionsUnderNamesAndAsksBeforeItReplacesThem) {
    const auto newProject = [&](const char *tolerance) {
        form->ParmPanel->SPIntervalTolerance->setText(tolerance);
        // The handler waits for the dialog that the next menu command opens, so this has to be
        // called ahead of the command.
        desktop.Use<TDialog>("the name", [](TDialog &dialog) {
            dialog.Edit1->setText("night");
            dialog.accept();
        });
    };
    Open();
    newProject("3");
    Choose("MainMenuFileNewProject");
    newProject("4");
    // The name is taken by now. After a No the file keeps its 3, while the window still shows the
    // 4 that then goes to day.mpf.
    desktop.Answer(MessageResult::No);
    Choose("MainMenuFileNewProject");
    desktop.ChooseFile(App::GetProjectsFolder() + "/day.mpf");
    Choose("MainMenuFileSaveProjectAs");
    EXPECT_EQ(s(form->windowTitle()), "P1 Merge: day");
    desktop.ChooseFile(App::GetProjectsFolder() + "/night.mpf");
    Choose("MainMenuFileOpenProject");
    EXPECT_EQ(s(form->ParmPanel->SPIntervalTolerance->text()), "3");

    // A save that fails keeps the window open.
    form->ParmPanel->SPIntervalTolerance->setText("5");
    desktop.Answer(MessageResult::Yes);
    const FullDisk disk(10);
    EXPECT_FALSE(form->close());
    // The third message, after the question about replacing and the one about saving.
    EXPECT_TRUE(desktop.messages.at(2).text.starts_with("The project was not saved."));
}

INSTANTIATE_TEST_SUITE_P(Merge, OptionsInProject,
                         testing::Values(ToolWithOptions{
                             .open = [](App::ApplicationData *data) { return new Gui::TMergeForm(nullptr, data); },
                             .stem = "merge",
                             .extension = "mpf",
                             .edit = "LineNamePrefix",
                             .section = "GENERAL",
                             .key = "Line_name_prefix",
                             .separator = "_"}));

TEST_F(MergeForm, TakesOverAFileThatOnlyItsProjectNames) {
    folder.Write("survey.prj", "[MERGE]\nMergeProjectName=night\n");
    std::filesystem::create_directories(App::GetProjectsFolder());
    // The temporary stream is closed at the end of the statement, so the text is on disk before
    // the project is loaded. A stream doesn't create folders, hence the line above.
    std::ofstream(App::GetProjectsFolder() + "/night.mpf") << "[GENERAL]\nSP_interval_tolerance=3.0\n";
    ASSERT_TRUE(data.LoadProject(folder.Path("survey.prj")));
    EXPECT_EQ(s(Open().ParmPanel->SPIntervalTolerance->text()), "3");
}

TEST_F(MergeForm, ItsOutputFolderFollowsTheProject) {
    UseProject("north");
    const std::string merged = data.Project.GetOutputFolder() + "/merged";
    Open().ParmPanel->OutputFolder->setText(q(merged));
    Choose("MainMenuFileSaveProject");
    data.Project.main.Paths.SetLocal(folder.Path("south"));
    QEvent activation(QEvent::WindowActivate);
    // The window looks for the moved project when it is activated.
    QApplication::sendEvent(form, &activation);
    EXPECT_EQ(s(form->ParmPanel->OutputFolder->text()), data.Project.GetOutputFolder() + "/merged");
    // This time the folder moves without an activation, and closing must not take the difference
    // for an edit.
    data.Project.main.Paths.SetLocal(folder.Path("west"));
    EXPECT_TRUE(form->close()) << "the user has changed nothing";
}

TEST_F(MergeForm, AsksAboutChangesOnExitAndFindsThemAgain) {
    Open().ParmPanel->SPIntervalTolerance->setText("2.25");
    desktop.Answer(MessageResult::Cancel);
    Choose("MainMenuFileExit");
    EXPECT_TRUE(form->isVisible());
    desktop.Answer(MessageResult::Yes);
    EXPECT_TRUE(form->close());
    EXPECT_EQ(s(Open().ParmPanel->SPIntervalTolerance->text()), "2.25");
    EXPECT_EQ(s(form->windowTitle()), "Merge P1");
    // No answer is prepared: options that were just read back are no change.
    EXPECT_TRUE(form->close());
}
