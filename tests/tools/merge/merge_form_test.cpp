#include "gui/controls/status_panels.h"
#include "gui/controls/virtual_list.h"
#include "tests/support/temp_home.h"
#include "tests/tools/tool_window.h"
#include "tools/merge/merge_form.h"
#include "tools/merge/merge_image_form.h"
#include "tools/merge/merge_options_frame.h"

#include <QAction>
#include <QLineEdit>

using App::MessageResult;

class MergeForm : public ToolWindowTest<Gui::TMergeForm> {
  protected:
    TempHome home;
};

TEST_F(MergeForm, JoinsWhereTheUserTiesTheLinesOnThePlot) {
    Domain::ConfigNodeSet set;
    set.name = "merge config";
    set.nodes.emplace_back(
        Domain::P1Node(Domain::NodeType::Vessel, Domain::DataFormat::None, {{1, 0, 0, 1, 0}, "V1", "V1"}));
    ASSERT_TRUE(
        Domain::ConfigNodeDBManager(Domain::QCType::Merge, data.Project.GetQCParmsDbPath()).SaveConfigNodeSet(set));
    const Survey::Line a = Survey::MakeLine({.shots = 20, .names = {"FIRST"}});
    const Survey::Line b = Survey::MakeLine(
        {.shots = 20, .names = {"SECOND"}, .firstSP = 1011, .grid = {.easting = 505360, .northing = 6707270}});
    const TempFolder output;
    Open();
    ChooseFiles(form->BrowseP1Button,
                {folder.Write("a.p190", Survey::P190Text(a)), folder.Write("b.p190", Survey::P190Text(b))});
    form->P1ListFrame->P1List->SelectAll();
    form->ParmPanel->OutputFolder->setText(q(output.Path()));
    Click(form->PlotButton);
    ASSERT_TRUE(QTest::qWaitFor([this] { return form->Plot != nullptr; }, 60000));
    TestDesktop::SavePicture(*form->Plot, "merge_plot");
    TestDesktop::SavePicture(*form, "merge");

    Gui::MergePlotFrame &image = *form->Plot->Image;
    const auto pixelOf = [&](int shot) {
        const auto &vessel = a.shots[static_cast<std::size_t>(shot)].Vessel();
        return image.PixelOf({0, vessel.easting, vessel.northing}).toPoint();
    };
    const QPoint before = pixelOf(14);
    QTest::mousePress(&image, Qt::LeftButton, {}, before - QPoint(90, 60));
    QTest::mouseRelease(&image, Qt::LeftButton, {}, before + QPoint(120, 90));
    EXPECT_NE(pixelOf(14), before);
    Click(form->Plot->PreviousViewBtn);
    EXPECT_EQ(pixelOf(14), before);

    const std::string automatic = form->Info->CellText(0, 6);
    const int shot = automatic == "1015" ? 15 : 14;
    const std::string tie = std::to_string(1001 + shot);
    Click(form->Plot->SelectBtn);
    QTest::mouseClick(&image, Qt::LeftButton, {}, pixelOf(shot));
    EXPECT_EQ(form->Info->CellText(0, 6), tie);
    for (const char *name : {"FIRST_merged.00.p190", "FIRST_merged.01.p190"}) {
        Run();
        const std::string text = output.Read(name);
        EXPECT_EQ(text.substr(text.rfind("\nVFIRST") + 22, 4), tie);
    }
    desktop.Answer(MessageResult::Ok);
    Click(form->RevertButton);
    EXPECT_EQ(form->Info->CellText(0, 6), automatic);
}

TEST_F(MergeForm, AsksAboutChangesOnExitAndFindsThemAgain) {
    Open().ParmPanel->SPIntervalTolerance->setText("2.25");
    desktop.Answer(MessageResult::Cancel);
    form->findChild<QAction *>("MainMenuFileExit")->trigger();
    EXPECT_TRUE(form->isVisible());
    desktop.Answer(MessageResult::Yes);
    EXPECT_TRUE(form->close());
    EXPECT_EQ(s(Open().ParmPanel->SPIntervalTolerance->text()), "2.25");
    EXPECT_EQ(s(form->windowTitle()), "P1 Merge: default");
    EXPECT_TRUE(form->close());
}
