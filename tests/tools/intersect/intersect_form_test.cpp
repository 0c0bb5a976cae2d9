/*
 * Drives the window that reports where survey lines cross, from choosing files through the run to
 * the report and the saved options. The fixture writes two crossing lines to a temporary folder
 * and reads the report page as text. Questions that a run will ask must be answered beforehand
 * with desktop.Answer, as Run comes back only after them. The tests also check what a run leaves
 * untouched: an output file when the run gives no result, and a file name that the user typed.
 */
#include "gui/controls/hint_label.h"
#include "gui/controls/status_panels.h"
#include "gui/controls/tag_combo.h"
#include "tests/survey/sps_text.h"
#include "tests/tools/tool_window.h"
#include "tools/intersect/intersect_form.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QRadioButton>
#include <QTabWidget>

using App::MessageResult;

namespace {

class IntersectForm : public ToolWindowTest<Gui::TIntersect> {
  protected:
    // Two lines that cross.
    std::vector<std::string> WriteLines(int shots = 40) {
        // One line runs north along easting 500375; the other starts at easting 500000 and runs
        // east along northing 6707500, so it meets the first after 375 m.
        const Survey::LineParms north = {
            .streamers = 0, .shots = shots, .names = {"NORTH"}, .azimuth = 0, .grid = {.easting = 500375}};
        const Survey::LineParms east = {.streamers = 0,
                                        .shots = shots,
                                        .names = {"EAST"},
                                        .azimuth = 90,
                                        .grid = {.easting = 500000, .northing = 6707500}};
        return {folder.Write("north.p190", Survey::P190Text(Survey::MakeLine(north))),
                folder.Write("east.p190", Survey::P190Text(Survey::MakeLine(east)))};
    }
    std::string Report() const { return s(form->ReportFrame->Log->toPlainText()); }
};

} // namespace

TEST_F(IntersectForm, ShowsTheReport) {
    Gui::TIntersect &tool = Open();
    EXPECT_EQ(tool.P1Rec->GetSelectedText(), "Vessel");
    Run();
    EXPECT_EQ(desktop.messages.back().text, "Please choose some files to process");
    const auto lines = WriteLines();
    ChooseFiles(tool.BrowseP1Button, lines);
    // Choosing the files has filled in a default name in their folder.
    EXPECT_EQ(s(tool.OutputFile->text()), folder.Path("intersect_report.txt"));
    tool.OutputFile->clear();
    Run();
    EXPECT_EQ(desktop.messages.back().text, "Please specify an output file");
    tool.OutputFile->setText(q(folder.Path("none.txt")));
    tool.P1Rec->SelectByText("Antenna", -1);
    // The first answer ends the run before a file is read. With Yes it goes on, finds no such
    // positions and creates no output file.
    desktop.Answer(MessageResult::No);
    Run();
    const std::string question = desktop.messages.back().text;
    EXPECT_TRUE(question.starts_with("The P1 record \"Antenna\" isn't in east.p190, which has these:\n\nVessel\n"))
        << question;
    EXPECT_FALSE(HasLogged("Reading file"));
    desktop.Answer(MessageResult::Yes);
    Run();
    EXPECT_TRUE(HasLogged("None of the files has positions of the chosen record."));
    EXPECT_EQ(Report(), "No report was written. The log tells why.");
    EXPECT_FALSE(std::filesystem::exists(folder.Path("none.txt")));

    tool.P1Rec->SelectByText("Vessel", -1);
    // Writing the report here would destroy the line that is being read.
    tool.OutputFile->setText(q(lines[0]));
    Run();
    EXPECT_TRUE(desktop.messages.back().text.starts_with("The output file is one of the input files"));

    desktop.ChooseFile(folder.Path("crossings"));
    Click(tool.OutputFileBtn);
    // A chosen name without an extension gets ".txt". The hint stays empty for a full path and
    // only shows where a bare name will end up.
    EXPECT_EQ(s(tool.OutputFile->text()), folder.Path("crossings.txt"));
    EXPECT_EQ(s(tool.OutputFileHint->text()), "");
    tool.OutputFile->setText("crossings.txt");
    EXPECT_EQ(s(tool.OutputFileHint->text()), "Written to " + folder.Path("crossings.txt"));
    Run();
    const std::string text = folder.Read("crossings.txt");
    EXPECT_NE(text.find("\r\nEAST"), std::string::npos) << text;
    // The file has CR LF line ends, whereas the text control gives line feeds, hence the different
    // searches.
    EXPECT_NE(Report().find("\nEAST"), std::string::npos);
    // The log stays in front after the run, so the report page has to be selected for the second
    // picture.
    EXPECT_EQ(tool.OutputPageControl->currentWidget(), tool.LogFrame);
    EXPECT_EQ(tool.StatusBar->GetPanelText(0), "");
    TestDesktop::SavePicture(tool, "intersect_form");
    tool.OutputPageControl->setCurrentWidget(tool.ReportFrame);
    tool.resize(tool.minimumSizeHint());
    TestDesktop::SavePicture(tool, "intersect_form_smallest");

    desktop.Answer(MessageResult::No);
    Run();
    EXPECT_EQ(desktop.messages.back().text, "Overwrite " + folder.Path("crossings.txt") + "?");
    // A run without results mustn't show those of an earlier one.
    for (const std::string &line : lines) {
        // Without its input files the next run can't give a report. The page must then drop the
        // old one, while the old output file stays as it was.
        std::filesystem::remove(line);
    }
    desktop.Answer(MessageResult::Yes);
    Run();
    EXPECT_EQ(Report(), "No report was written. The log tells why.");
    EXPECT_EQ(folder.Read("crossings.txt"), text);
}

TEST_F(IntersectForm, TakesOneFormatAtATime) {
    Gui::TIntersect &tool = Open();
    tool.OutputFile->setText("kept.txt");
    const std::string sps = folder.Write("line.s01", Survey::SpsText(Survey::MakeLine({.streamers = 0}), {}));
    ChooseFiles(tool.BrowseSPSButton, {sps});
    ChooseFiles(tool.BrowseP1Button, WriteLines());
    // The first format in the list decides: the SPS file stays and the P1 files are turned away.
    // The typed output name isn't replaced by a default.
    EXPECT_EQ(tool.P1ListFrame->FileCount(), 1);
    EXPECT_EQ(tool.P1ListFrame->GetFileDetails(0).GetFilePath(), sps);
    EXPECT_NE(desktop.messages.back().text.find("all files must have the same format"), std::string::npos);
    EXPECT_EQ(tool.OutputFile->text(), "kept.txt");
}

TEST_F(IntersectForm, StopsAndKeepsTheOptions) {
    Gui::TIntersect &tool = Open();
    // Many shots keep the run busy long enough to try the buttons while it lasts.
    const auto lines = WriteLines(2000);
    ChooseFiles(tool.BrowseP1Button, lines);
    ListLongWork(lines[0], 400);
    tool.P1Rec->SelectByText("Vessel", -1);
    Click(tool.OutputFormatOmega);
    tool.Reverse->click();
    Click(tool.RunButton);
    ASSERT_TRUE(tool.IsRunning());
    EXPECT_TRUE(QTest::qWaitFor([&] { return tool.StatusBar->GetPanelText(0) == "Reading file"; }));
    // During a run the window refuses to close, and a second click on the run button stops it.
    EXPECT_FALSE(tool.close());
    desktop.Answer(MessageResult::Yes);
    Click(tool.RunButton);
    ASSERT_TRUE(WaitForEnd());
    EXPECT_TRUE(HasLogged("Stopped."));
    Click(tool.ExitButton);
    // The window is deleted through the event loop, so the test has to wait for it.
    EXPECT_TRUE(QTest::qWaitFor([this] { return form.isNull(); }));

    // Compares the whole set of options, so one that changes without a click fails too. The SPS
    // option wasn't touched and stays false.
    const Domain::IntersectParms expected = {.intersect_rec_type = 1,
                                             .intersect_output_format = 1,
                                             .intersect_include_sps_type = false,
                                             .intersect_include_reverse = true,
                                             .intersect_output_file_path = folder.Path("intersect_report.txt")};
    EXPECT_EQ(SavedProject().intersect, expected);
    // No entry of the list has type 0, so nothing is selected on opening, but the other options
    // are still restored.
    data.Project.intersect.intersect_rec_type = 0;
    EXPECT_EQ(Open().P1Rec->GetItemIndex(), -1);
    EXPECT_TRUE(form->OutputFormatOmega->isChecked());
}
