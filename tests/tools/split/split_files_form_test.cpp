/*
 * Works the split form through its buttons, menu and dialogs, with projects and survey files in
 * temporary folders. OpenWithPolygon stores a split project and opens the form on it, List adds a
 * file and waits until the form has taken it in, and Run starts the split. Answers for the desktop
 * are queued before the click that needs them. The tests cover the split itself, the question for
 * a node that halts a run, and the saving and loading of projects.
 */
#include "epsg_gui/pickers/crs_selection_frame.h"
#include "foundation/files/paths.h"
#include "gui/base/prompt_dialog.h"
#include "gui/log/log_view.h"
#include "project/project_paths.h"
#include "tests/support/temp_home.h"
#include "tests/survey/p190_text.h"
#include "tests/tools/split/split_files_p294.h"
#include "tests/tools/tool_window.h"
#include "tools/split/split_files_form.h"
#include "tools/split/split_options_frame.h"

#include <QAction>
#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>

using App::MessageResult;

namespace {

class SplitForm : public ToolWindowTest<Gui::TSplitFilesForm> {
  protected:
    // A split project whose polygon holds what lies south of a northing.
    void OpenWithPolygon(double north) {
        Domain::SplitFilesParms parms;
        parms.PolyfileParms.DataFilePath =
            folder.Write("area.txt", Utils::StrFormat("0 0\n9e5 0\n9e5 %f\n0 %f\n", north, north));
        parms.PolyfileParms.Format = "xy";
        parms.PolyfileParms.Delimited = true;
        parms.PolyfileParms.Delimiter = " ";
        // Project settings and file must both be in place before Open, which loads the split
        // project named here.
        data.Project.splitFiles.SplitProjectFile = folder.Path("block.spf");
        App::IniSettings file(folder.Path("block.spf"));
        Domain::SplitFilesParmsFile::Write(file, parms);
        ASSERT_TRUE(file.Save());
        Open();
    }

    void List(const std::string &path) {
        ChooseFiles(form->BrowseP1Button, {path});
        // The frame for the CRS appearing is taken as the sign that the file has been read.
        ASSERT_TRUE(QTest::qWaitFor([this] { return !form->CRSSelectionFrame->isHidden(); }, 60000));
    }

    // findChild gives null for an unknown name, so the command must match the end of the action's
    // object name exactly.
    void Menu(const std::string &command) { form->findChild<QAction *>(q("MainMenuFile" + command))->trigger(); }
    std::string Title() const { return s(form->windowTitle()); }

    TempHome home;
    const Survey::Line line = Survey::MakeLine({});
};

} // namespace

TEST_F(SplitForm, SplitsInTheCRSOfTheFirstFile) {
    // Index 9 is the tenth shot, 1010. A border one metre north of it leaves 1001 to 1010 inside
    // and 1011 to 1040 outside.
    OpenWithPolygon(line.shots[9].Vessel().northing + 1);
    EXPECT_EQ(Title(), "Tarvomi: Split Files - block");
    Run();
    EXPECT_EQ(desktop.messages.at(0).text, "No files selected");

    List(folder.Write("line.p190", Survey::P190Text(line)));
    Run();
    EXPECT_TRUE(HasLogged("SP   1001 -   1010") && HasLogged("All processing complete."));
    EXPECT_NE(folder.Read("File_split_log.00.txt").find("SP   1011 -   1040"), std::string::npos);
    EXPECT_TRUE(Utils::FileExists(folder.Path("IN/line.Inside.p190")));
    TestDesktop::SavePicture(*form, "split");

    // Three rows, but the last repeats the first, which leaves two different nodes.
    folder.Write("area.txt", "0 0\n1 1\n0 0\n");
    Run();
    EXPECT_EQ(desktop.messages.back().text, "Polygon has less than 3 nodes");
    folder.Write("area.txt", "no corners\n");
    Run();
    Run();
    EXPECT_EQ(form->findChildren<TLogView *>().size(), 1); // old complaints would mislead
    EXPECT_TRUE(form->close());                            // nothing was changed, so nothing is asked
}

TEST_F(SplitForm, AsksForTheNodeOfAP294FileUntilItIsStopped) {
    OpenWithPolygon(200);
    List(
        folder.Write("raw.p294", P294::Name("RAW7", 7) + P294::Event(5) + P294::Position(12, 1, 150) + P294::Event(6)));
    // Name and sequence number come from the Name record, and the shot range from the first and
    // last Event.
    const Domain::P1FileDetails listed = form->P1ListFrame->GetFileDetails(0);
    EXPECT_EQ(std::tie(listed.lineName, listed.sequenceNumber, listed.firstSP, listed.lastSP),
              std::tuple("RAW7", 7, 5, 6));
    Run();
    // The P2/94 file alone brings no CRS, and without one the run is refused.
    EXPECT_EQ(desktop.messages.back().text, "No CRS selected for processing.");

    // Another file brings a CRS.
    form->P1ListFrame->Clear();
    List(folder.Write("a.p190", Survey::P190Text(line)));
    ChooseFiles(form->BrowseP1Button, {folder.Path("raw.p294")});
    // Clicks the button itself because Run would wait for an end that can't come while the
    // question is open.
    const auto runUpToQuestion = [this] {
        Click(form->RunButton);
        return QTest::qWaitFor([this] { return !form->NodeQuestion.isNull(); }, 60000);
    };
    ASSERT_TRUE(runUpToQuestion());
    desktop.Answer(MessageResult::Yes);
    Run(); // reads "Stop"
    EXPECT_TRUE(form->NodeQuestion.isNull() && HasLogged("Stopped."));
    // The stopped run leaves nothing of the raw file, yet the parts of a.p190 remain, as the
    // question about overwriting shows below.
    EXPECT_FALSE(Utils::FileExists(folder.Path("IN/raw.Inside.p294")));

    // Queued before the click, since the question about overwriting comes ahead of the one for the
    // node.
    desktop.Answer(MessageResult::Yes);
    ASSERT_TRUE(runUpToQuestion());
    EXPECT_EQ(desktop.messages.back().text, "Overwrite these 2 files?\n\n" + folder.Path("IN/a.Inside.p190") + '\n' +
                                                folder.Path("EX/a.Outside.p190"));
    // 12 is the node given to Position above, so that record must turn up in the inside file.
    form->NodeQuestion->Edit1->setText("12");
    Click(form->NodeQuestion->OkButton);
    ASSERT_TRUE(WaitForEnd());
    EXPECT_TRUE(folder.Read("IN/raw.Inside.p294").ends_with(P294::Position(12, 1, 150)));
}

TEST_F(SplitForm, KeepsItsParametersInSplitProjects) {
    Open();
    EXPECT_EQ(Title(), "Tarvomi: Split Files - ");
    form->Options->P1Rec->setCurrentText("CMP");
    desktop.Answer(MessageResult::Yes); // "Save parameters?" needs a name
    // Saving needs a file name. With that dialog cancelled nothing is saved, so the form must
    // refuse to close and keep the change.
    desktop.CancelFileDialog();
    EXPECT_FALSE(form->close());
    // Given without an extension; the form adds ".spf", as the saved project shows.
    desktop.ChooseFile(folder.Path("north"));
    Menu("SaveProject");
    EXPECT_TRUE(form->close());
    EXPECT_EQ(SavedProject().splitFiles.SplitProjectFile, folder.Path("north.spf"));
    Open();
    EXPECT_EQ(form->Options->P1Rec->currentText(), "CMP");

    // A failed load keeps the name, a failed save the changes.
    desktop.ChooseFile(folder.Write("line.spf", "H0100 no project\n"));
    Menu("OpenProject");
    EXPECT_TRUE(desktop.messages.back().text.starts_with("Unable to read parameter file:\n\n"));
    EXPECT_EQ(Title(), "Tarvomi: Split Files - north");
    form->ReportSheet->ReportIn->setChecked(true);
    // Without write permission the save fails. The change is then still pending, so close asks
    // again and Cancel keeps the form open; after a successful save it would close at once.
    std::filesystem::permissions(folder.Path("north.spf"), std::filesystem::perms::owner_read);
    Menu("SaveProject");
    desktop.Answer(MessageResult::Cancel);
    EXPECT_FALSE(form->close());
}

TEST_F(SplitForm, BeginsANewProjectWithoutAPolygon) {
    OpenWithPolygon(200);
    // The handler must be registered before the menu opens the dialog. A slash can't be part of a
    // file name, so "a/b" is stored as a_b.spf.
    desktop.Use<TDialog>("the name", [](TDialog &dialog) {
        dialog.Edit1->setText("a/b");
        dialog.accept();
    });
    Menu("NewProject");
    Menu("SaveProject");
    Domain::SplitFilesParms saved;
    const App::IniSettings file(Utils::CombinePath(App::GetProjectsFolder(), "a_b.spf"), true);
    Domain::SplitFilesParmsFile::Read(file, saved);
    EXPECT_EQ(saved.InsideName, "Inside");
    // The polygon of the block project, which was open before, must not carry over into the new
    // one.
    EXPECT_EQ(saved.PolyfileParms, Domain::SplitFilesParms().PolyfileParms);
}
