/*
 * Drives the tide window as a user would, by listing files, setting fields and clicking buttons,
 * and checks the messages, the log and the reduced files. List brings in a generated P1 file, and
 * Run from the base class starts the tool. Answers and dialog handlers are given to the desktop
 * before the click that needs them and are used up in that order. Settings pass between windows
 * through data.Project, which Open reads and SavedProject returns.
 */
#include "epsg/import/reference_import.h"
#include "epsg_gui/lists/entity_lists.h"
#include "epsg_gui/pickers/crs_selection_frame.h"
#include "gui/external_data/external_data_form.h"
#include "gui/external_data/external_data_frame.h"
#include "p1/reader/p1_reader.h"
#include "qc/store/qc_results.h"
#include "tests/survey/p111_text.h"
#include "tests/tools/tool_window.h"
#include "tools/tide/tide_form.h"

#include <QCheckBox>
#include <QPushButton>
#include <QTabWidget>

namespace {

class TideForm : public ToolWindowTest<Gui::TTideForm> {
  protected:
    void List(const std::string &name) {
        const Survey::Line line = Survey::MakeLine({});
        const bool isP111 = name.ends_with("p111");
        ChooseFiles(form->BrowseP1Button,
                    {folder.Write(name, isP111 ? Survey::P111Text(line) : Survey::P190Text(line))});
        // A P1/11 file brings its own CRS, and the frame for it appears only some time after the
        // file is chosen. Going on sooner would test a half-filled window.
        ASSERT_TRUE(QTest::qWaitFor([&] { return !isP111 || !form->FromCRSFrame->isHidden(); }, 60000));
    }
    void ExpectRefusal(const std::string &reason) {
        // Earlier messages are dropped so that exactly one is left to check. Answers given
        // beforehand stay, which lets a test say No to a question and then expect the refusal.
        desktop.messages.clear();
        Run();
        ASSERT_EQ(desktop.messages.size(), 1U) << reason;
        EXPECT_NE(desktop.messages[0].text.find(reason), std::string::npos) << desktop.messages[0].text;
        EXPECT_FALSE(HasLogged("Starting"));
    }
};

} // namespace

// First takes the tide table from the dialog, then opens a new window on the saved project and
// expects the same result without the dialog.
TEST_F(TideForm, ReducesWithTheTableOfTheDialogAndRemembersAll) {
    Open();
    EXPECT_FALSE(form->OptionsPageControl->isTabVisible(2));
    List("line.p190");
    EXPECT_TRUE(form->OptionsPageControl->isTabVisible(2));
    EXPECT_FALSE(form->OptionsPageControl->isTabVisible(3));
    form->ApplyTidalReduction->click();
    form->OperationRecs->setText("V");
    form->HeightUnitsScale->setText("0.304800609601");
    desktop.Use<TExternalDataForm>("the tide data", [this](TExternalDataForm &dialog) {
        dialog.Frame->DataFile->setText(q(folder.Write("tide.txt", "122 0100 1.2\n122 0110 1.5\n")));
        dialog.Frame->Format->setText("ddd hhmm xxx"); // in the year of the line
        dialog.accept();
    });
    form->TideDataButton->click();
    Run();
    EXPECT_TRUE(desktop.messages.empty());
    // The depth 123.8 runs straight into day 122 and the time 01:02:03. That time lies 123 of 600
    // seconds between the two tides, so a linear tide there is 1.2 + 0.3 * 0.205, about 1.26.
    EXPECT_NE(folder.Read("line.reduced.p190").find(" 123.8122010203"), std::string::npos);
    EXPECT_TRUE(HasLogged("The following changes will be made to all files:"));
    form->OptionsPageControl->setCurrentIndex(1);
    TestDesktop::SavePicture(*form, "tide");

    data.Project = SavedProject();
    // With the first output still there, the check at the end could pass on the old file, and the
    // second run would have to ask about overwriting it.
    std::filesystem::remove(folder.Path("line.reduced.p190"));
    Open();
    EXPECT_EQ(s(form->HeightUnitsScale->text()), "0.304800609601");
    List("line.p190");
    Run();
    EXPECT_NE(folder.Read("line.reduced.p190").find(" 123.8122010203"), std::string::npos);
}

TEST_F(TideForm, AsksBeforeItsOutputTakesThePlaceOfAFileOrOfALineInQC) {
    Open();
    List("line.p190");
    form->OperationRecs->setText("V");
    form->ApplyScaleCorrection->click();
    const std::string output = folder.Write("line.reduced.p190", "mine");
    desktop.Answer(App::MessageResult::No);
    Run();
    EXPECT_EQ(desktop.messages.back().text, "Overwrite " + output + "?");
    EXPECT_EQ(folder.Read("line.reduced.p190"), "mine");

    // The line goes into the QC store as line.p190. With new files processed automatically, the
    // output would take its place there, and the question has to say so.
    Domain::P1FileDetails row = form->P1ListFrame->GetFileDetails(0);
    ASSERT_TRUE(Domain::QCResults(folder.Path()).SaveP1File(row));
    data.Project.qc.autoProcessNew = true;
    desktop.Answer(App::MessageResult::Cancel);
    Run();
    EXPECT_NE(
        desktop.messages.back().text.find("\nLine " + row.lineName + ": line.reduced.p190 in place of line.p190\n"),
        std::string::npos)
        << desktop.messages.back().text;

    const std::string elsewhere = folder.Write("elsewhere/line.reduced.p190", "old");
    // No to the first question leads to the choice of another folder, and Yes then allows the file
    // there to be overwritten. The file beside the input has to stay as it was.
    desktop.Answer(App::MessageResult::No);
    desktop.ChooseFile(folder.Path("elsewhere"));
    desktop.Answer(App::MessageResult::Yes);
    Run();
    EXPECT_EQ(desktop.messages.back().text, "Overwrite " + elsewhere + "?");
    EXPECT_EQ(folder.Read("line.reduced.p190"), "mine");
    EXPECT_NE(folder.Read("elsewhere/line.reduced.p190"), "old");

    std::size_t before = desktop.messages.size();
    desktop.Answer(App::MessageResult::No);
    Run();
    EXPECT_EQ(desktop.messages.size(), before + 1) << "the folder stays for a second run, until he declines";
    EXPECT_EQ(desktop.messages.back().text, "Overwrite " + elsewhere + "?");

    before = desktop.messages.size();
    desktop.Answer(App::MessageResult::Yes);
    Run();
    EXPECT_EQ(desktop.messages.size(), before + 1) << "one question about both";
    EXPECT_TRUE(desktop.messages.back().text.ends_with("\n\n" + output));
    EXPECT_NE(folder.Read("line.reduced.p190"), "mine");
}

// Each refusal is put right before the next one is provoked. Two missing settings come together in
// a single message, as the second case shows.
TEST_F(TideForm, SaysWhyItDoesNotRun) {
    data.Project.tide.DataFileParms.DataFilePath = folder.Write("tide.shp", "");
    Open();
    ExpectRefusal("Please select one or more P1 files.");
    List("line.p190");
    ExpectRefusal("Please select an operation to perform\nPlease specify one or more P190 records\n");
    form->OperationRecs->setText("V");
    form->ApplyScaleCorrection->click();
    form->Draft->clear();
    ExpectRefusal("\"Draft\" needs a number.");
    form->Draft->setText("6.5");
    form->OutputFileNameModifier->clear();
    ExpectRefusal("output filename modifier");
    form->ApplyTidalReduction->click();
    ExpectRefusal("holds no tides");
}

TEST_F(TideForm, ReplacesTheCRSOfTheFileWithThatOfTheLastRunAndAsksAboutHeights) {
    data.Settings.DatabasesFolder = folder.Path();
    // Fills the reference database in the test's folder, which the window needs for naming and
    // comparing the vertical CRSs. It has to be done before the window opens.
    Domain::EPSG::ReferenceImport(folder.Path()).RunToEnd();
    data.Project.tide.replace_crs = true;
    Open();
    List("line.p111");
    EXPECT_EQ(form->FromCRSFrame->CRSList->GetSelectedCode(), 5715);
    ExpectRefusal("Please select a new CRS");

    // The open window has already read the project, so the new code takes effect only with the
    // next Open.
    data.Project.tide.new_vertical_crs_code = 5714; // MSL height
    Open();
    List("line.p111");
    // EPSG 5715 is a depth and 5714 a height, so the values would change their meaning without
    // changing themselves. The tool asks first: No ends in a refusal, Yes runs.
    desktop.Answer(App::MessageResult::No);
    ExpectRefusal("taken as they stand");
    desktop.Answer(App::MessageResult::Yes);
    Run();
    EXPECT_NE(folder.Read("line.reduced.p111").find(",4,5,5714,MSL height"), std::string::npos);

    const auto findings = [this](const std::string &name) {
        const auto reader = Domain::OpenP1Reader({.DatabasesFolder = folder.Path()}, folder.Path(name));
        reader->StartFormatChecking({});
        return reader->GetHeaderCheckMessages();
    };
    // Compares the header findings with those of the input, so the exchange of the CRS must
    // neither add nor remove one.
    EXPECT_EQ(findings("line.reduced.p111"), findings("line.p111"));

    // Both codes have to be saved on closing even though the list, and with it the file that gave
    // 5715, is already empty.
    form->P1ListFrame->Clear();
    form->close();
    EXPECT_EQ(SavedProject().tide.existing_vertical_crs_code, 5715);
    EXPECT_EQ(SavedProject().tide.new_vertical_crs_code, 5714);
}
