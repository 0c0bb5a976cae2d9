/*
 * Drives the postplot window through its own controls and checks what comes out: map files,
 * messages, saved sets and node attributes. Answers to dialogs are queued on the desktop before
 * the action that opens them, and the form then meets them during a run, a click or a menu action.
 * The helpers load survey lines, pick nodes and write sets to disk, so that a test can compare
 * them with what the form holds. Open() replaces the current form, which is how the tests see what
 * was really stored and not just kept in a window. Reading a line goes on in the background, so
 * tests wait for the CRS before they go on.
 */
#include "epsg_gui/pickers/crs_selection_frame.h"
#include "foundation/files/file_utils.h"
#include "foundation/text/string_utils.h"
#include "gui/base/prompt_dialog.h"
#include "gui/controls/colour_button.h"
#include "gui/controls/status_panels.h"
#include "gui/controls/string_grid.h"
#include "gui/controls/tag_combo.h"
#include "project/project_paths.h"
#include "qc_gui/nodes/config_node_list_frame.h"
#include "qc_gui/nodes/node_singles_config_form.h"
#include "tests/support/slow_folder.h"
#include "tests/support/temp_home.h"
#include "tests/tools/options_in_project.h"
#include "tests/tools/postplot/unusual_parms.h"
#include "tests/tools/tool_window.h"
#include "tools/postplot/node_attributes_dialog.h"
#include "tools/postplot/node_list_frame.h"
#include "tools/postplot/postplot_form.h"
#include "tools/postplot/postplot_parms_file.h"

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QTabWidget>

using App::MessageResult;
using Domain::NodePlotParm;
using Domain::PostPlotParms;
using Gui::TPostPlotOptionsForm;

namespace {

// The helpers work on the form that is open at the moment. After another Open() they refer to the
// new window, so references taken from the earlier one must not be used any more.
class PostplotForm : public ToolWindowTest<Gui::TPostPlotForm> {
  protected:
    void OpenWithLine() {
        Open();
        ChooseFiles(form->BrowseP1Button, {std::filesystem::absolute("examples/L1001.p190")});
        // The CRS code stays 0 until the chosen file has been read, so a value other than 0 tells
        // that the line has arrived. The limit is a minute.
        ASSERT_TRUE(QTest::qWaitFor([this] { return form->GetParms().CrsCode != 0; }, 60'000));
        form->OutputFolder->setText(q(folder.Path("maps")));
    }
    // The vessel and the last two receivers.
    void Configure() {
        // This just registers what to do with the editor. It has to come before the run or the
        // click on EditConfigButton that opens it, as the editor is dealt with while that call is
        // still going on.
        desktop.Use<Gui::TNodeSinglesConfigForm>("the editor", [](Gui::TNodeSinglesConfigForm &editor) {
            const int count = editor.AvailableNodes->NodeList->GetItemCount();
            // With ten nodes this selects 0, 8 and 9. The list must hold at least three, or the
            // indexes would coincide or turn negative.
            editor.AvailableNodes->SelectIndexes({0, count - 2, count - 1});
            EXPECT_TRUE(QTest::qWaitFor([&] { return editor.MoveRightButton->isEnabled(); }));
            Click(editor.MoveRightButton);
            editor.accept();
        });
    }
    void List(const std::string &path) {
        ChooseFiles(form->BrowseP1Button, {path});
        ASSERT_TRUE(QTest::qWaitFor([this] { return form->GetParms().CrsCode != 0; }, 60'000));
    }
    // All that lies in a project's output folder.
    std::map<std::string, std::string> Maps(const std::string &project) const {
        // Maps file names to contents, so comparing two results finds added, missing and changed
        // files alike. The output folder must exist, as the iterator throws otherwise.
        std::map<std::string, std::string> maps;
        for (const auto &file : std::filesystem::directory_iterator(folder.Path(project + "/Tarvomi Output"))) {
            Utils::ReadWholeFile(file.path().string(), maps[file.path().filename()]);
        }
        return maps;
    }
    // The result of findChild is dereferenced without a check, so the form must have a child of
    // exactly this name and type.
    template <class Control> Control &Find(const char *name) { return *form->findChild<Control *>(name); }
    void Choose(const char *name) { Find<QAction>(name).trigger(); }
    // Call it before the action that asks for the name. If that action also asks a question, the
    // answer to it is queued separately.
    void EnterName(const char *name) {
        desktop.Use<TDialog>("a name", [name](TDialog &dialog) {
            dialog.Edit1->setText(name);
            dialog.accept();
        });
    }
    // The extension is appended as text, so a name with a dot stays whole: "v1.2" becomes
    // "v1.2.pdx" in the folder of the sets.
    static std::string SetPath(const std::string &name) { return App::GetProjectsFolder() + "/" + name + ".pdx"; }
    // Takes the name with its extension, unlike SetPath, and puts the set in the test's folder.
    // The path it returns can go straight to ChooseFile or the settings.
    std::string WriteSet(const std::string &name, const PostPlotParms &parms, const std::vector<NodePlotParm> &nodes) {
        App::IniSettings file(folder.Path(name));
        Domain::PostPlotParmsFile::Write(file, parms, nodes);
        EXPECT_TRUE(file.Save());
        return folder.Path(name);
    }
    // A reference into the form's list. Copy it before building expected values, as the list
    // changes with each edit and with the chosen configuration.
    const std::vector<NodePlotParm> &Nodes() { return form->NodesList->GetNodePlotParms(); }

    TempHome home;
};

} // namespace

TEST_F(PostplotForm, LeadsANewUserToHisMaps) {
    OpenWithLine();
    EXPECT_EQ(form->windowTitle(), "Postplot");
    Run();
    EXPECT_EQ(desktop.messages.back().text, "Please specify an output file root name.");
    form->OutputFileRootName->setText("north");
    // Without the CRS in the name, the files are called exactly after the root, such as north.dxf.
    form->IncludeCRSInFileName->setChecked(false);
    Click(form->OutputKMLButton);
    // With KML switched off its tab must go. The pictures below are taken of pages 0 to 3.
    EXPECT_FALSE(form->MainPageControl->isTabVisible(4));
    desktop.Answer(MessageResult::Yes);
    Configure();
    Run();
    // One message was the missing root name, the other the question answered with Yes. A third
    // would mean that the run had asked or complained once more.
    EXPECT_EQ(desktop.messages.size(), 2U) << desktop.messages.back().text;
    std::map<std::string, int> written;
    for (const auto &file : std::filesystem::directory_iterator(folder.Path("maps"))) {
        ++written[file.path().extension()];
    }
    // Three shapefiles of four parts each and one drawing, 13 files in all. No KML may be among
    // them.
    EXPECT_EQ(written, (std::map<std::string, int>{{".dbf", 3}, {".dxf", 1}, {".prj", 3}, {".shp", 3}, {".shx", 3}}));
    EXPECT_TRUE(HasLogged("north.dxf"));
    for (int page = 0; page < 4; ++page) {
        form->MainPageControl->setCurrentIndex(page);
        TestDesktop::SavePicture(*form, "postplot_" + std::to_string(page));
    }

    // The run has saved the set, so closing asks nothing.
    const PostPlotParms used = form->GetParms();
    EXPECT_TRUE(form->close());
    EXPECT_EQ(Open().GetParms(), used);
}

TEST_F(PostplotForm, ANewSurveyNeverTouchesTheLastOne) {
    UseProject("first");
    Open();
    List(std::filesystem::absolute("examples/L1001.p190"));
    form->OutputFileRootName->setText("survey");
    form->IncludeCRSInFileName->setChecked(false);
    Find<Gui::StringGrid>("GeneralInfoGrid").SetRowTexts(1, "Client", "First");
    desktop.Answer(MessageResult::Yes);
    Configure();
    Run();
    // A snapshot with contents. Everything done in the second project is measured against it.
    const auto first = Maps("first");
    EXPECT_TRUE(first.contains("survey.dxf"));
    EXPECT_TRUE(form->close());

    UseProject("second");
    const PostPlotParms parms = Open().GetParms();
    // The folder comes from the new project, while the root name and the map texts must start out
    // empty, though the first survey had set both.
    EXPECT_EQ(parms.OutputFolder, folder.Path("second/Tarvomi Output"));
    EXPECT_EQ(parms.OutputFileRootName, "");
    EXPECT_TRUE(parms.MapInfo.empty());
    List(folder.Write("south.p190", Survey::P190Text(Survey::MakeLine({.grid = {.zone = 20, .south = true}}))));
    form->OutputFileRootName->setText("survey");
    form->IncludeCRSInFileName->setChecked(false);
    desktop.Answer(MessageResult::Yes);
    Configure();
    Run();
    const auto second = Maps("second");
    EXPECT_EQ(second.size(), first.size());
    // UTM zones in the south have a false northing of 10,000,000 m. Finding it in the .prj shows
    // that the maps use the CRS of the new line.
    EXPECT_TRUE(Utils::ContainsText(second.at("survey_V1_P.prj"), "10000000")) << second.at("survey_V1_P.prj");
    EXPECT_EQ(Maps("first"), first);
    // One question answered with Yes in each project. Both used the root name "survey", yet no
    // question about overwriting came up, as the folders differ.
    EXPECT_EQ(desktop.messages.size(), 2U) << desktop.messages.back().text;

    // By hand the user gets all that a set holds, and is asked.
    PostPlotParms old = form->GetParms();
    old.OutputFolder = folder.Path("first/Tarvomi Output");
    WriteSet("old.pdx", old, Nodes());
    desktop.ChooseFile(folder.Path("old.pdx"));
    Choose("MainMenuFileOpenProject");
    EXPECT_EQ(s(form->OutputFolder->text()), old.OutputFolder);
    desktop.Answer(MessageResult::No);
    Run();
    EXPECT_TRUE(desktop.messages.back().text.starts_with("Overwrite these 6 files?\n\n" + old.OutputFolder))
        << desktop.messages.back().text;
    // After the No, the files of the first project must be the same byte for byte.
    EXPECT_EQ(Maps("first"), first);

    // The first project still knows its own survey.
    EXPECT_TRUE(form->close());
    ASSERT_TRUE(data.LoadProject(folder.Path("first.prj")));
    const PostPlotParms again = Open().GetParms();
    EXPECT_EQ(again.OutputFolder, folder.Path("first/Tarvomi Output"));
    EXPECT_EQ(again.OutputFileRootName, "survey");
    EXPECT_EQ(again.MapInfo, (std::vector<App::GeneralInfo>{{"Client", "First"}}));
}

TEST_F(PostplotForm, AsksOnceBeforeItReplacesMaps) {
    UseProject("first");
    const std::string map = folder.Write("first/Tarvomi Output/survey.dxf", "a drawing of the client");
    const std::string table = folder.Write("first/Tarvomi Output/survey_V1_P.dbf", "a table without a shapefile");
    // Returns how many messages one run brought up: 1 means that it asked, 0 that it wrote without
    // a question.
    const auto run = [this](const std::string &outputFolder) {
        form->OutputFolder->setText(q(outputFolder));
        const std::size_t before = desktop.messages.size();
        Run();
        return desktop.messages.size() - before;
    };
    Open();
    List(std::filesystem::absolute("examples/L1001.p190"));
    form->OutputFileRootName->setText("survey");
    form->IncludeCRSInFileName->setChecked(false);
    desktop.Answer(MessageResult::Yes);
    Configure();
    // Answers are used up in the order they were queued: Yes leads to the node editor, No then
    // refuses to overwrite.
    desktop.Answer(MessageResult::No);
    Run();
    // The lone .dbf has no .shp beside it, but the run would replace it too, so it must be listed.
    EXPECT_EQ(desktop.messages.back().text, "Overwrite these 2 files?\n\n" + map + "\n" + table);
    EXPECT_EQ(folder.Read("first/Tarvomi Output/survey.dxf"), "a drawing of the client");

    const std::string own = data.Project.GetOutputFolder();
    desktop.Answer(MessageResult::Yes);
    EXPECT_EQ(run(own), 1U);
    // The run before has written these maps for this project, so replacing them needs no further
    // question.
    EXPECT_EQ(run(own), 0U);
    // The path is a different text but leads to the same folder. Comparing paths as text would
    // bring up the question again.
    std::filesystem::create_directory_symlink(own, folder.Path("link"));
    EXPECT_EQ(run(folder.Path("link")), 0U) << "the same folder";

    const std::string elsewhere = folder.Path("elsewhere");
    EXPECT_EQ(run(elsewhere), 0U);
    EXPECT_EQ(run(elsewhere), 0U) << "its own maps";
    // The project keeps its data and gets another file name. That alone makes it another project,
    // so the maps in both folders count as foreign again.
    data.UpdateProject(data.Project, folder.Path("second version.prj"));
    for (const std::string &folderOfFirst : {own, elsewhere}) {
        desktop.Answer(MessageResult::No);
        EXPECT_EQ(run(folderOfFirst), 1U) << "the maps of another project";
    }
}

// Runs the shared tests for options kept in a project with this form. Stem and extension must give
// the name of the project's copy, postplot.pdx, and section and key must be where the text of the
// named edit is stored.
INSTANTIATE_TEST_SUITE_P(Postplot, OptionsInProject,
                         testing::Values(ToolWithOptions{
                             .open = [](App::ApplicationData *data) { return new Gui::TPostPlotForm(nullptr, data); },
                             .stem = "postplot",
                             .extension = "pdx",
                             .edit = "OutputFileRootName",
                             .section = "P12DXF_Parms",
                             .key = "OutputFileRootName",
                             .separator = ""}));

TEST_F(PostplotForm, ANewSurveyTakesOverOnlyHowMapsLook) {
    NodePlotParm node("V1", Domain::NodeType::Vessel);
    node.Symbol = Domain::PlotSymbol::Cross;
    node.LabelInt = 7;
    data.Settings.NodeAttributesFiles = {WriteSet("client.pdx", UnusualParms(), {node})};
    PostPlotParms expected;
    expected.TakeLook(UnusualParms());
    // The output folder isn't part of the look. It comes from the project, even though the set of
    // the client holds one of its own.
    expected.OutputFolder = data.Project.GetOutputFolder();
    EXPECT_EQ(Open().GetParms(), expected);
    EXPECT_EQ(expected.LineLabelSize, 12);
    EXPECT_EQ(form->windowTitle(), "Postplot");
    OpenWithLine();
    Configure();
    Click(&Find<QPushButton>("EditConfigButton"));
    // The symbol is taken over from the client's set but the label interval isn't: the 7 written
    // above must come back as 1. Node 0 is the vessel V1, the first one that Configure selects.
    node.LabelInt = 1;
    EXPECT_EQ(Nodes().at(0), node);
}

// The root name comes from the project's copy, and as that has no nodes, their attributes come
// from the client's file. Here they are taken whole, including the label interval of 7 that a new
// survey would reset to 1.
TEST_F(PostplotForm, AProjectOfAnEarlierVersionDrawsItsNodesAsBefore) {
    NodePlotParm node("V1", Domain::NodeType::Vessel);
    node.LabelInt = 7;
    node.Layer = Domain::PlotLayer::Both;
    data.Settings.NodeAttributesFiles = {WriteSet("client.pdx", {}, {node})};
    WriteSet("postplot.pdx", {.OutputFileRootName = "north"}, {}); // the project's copy, without nodes
    EXPECT_EQ(Open().GetParms().OutputFileRootName, "north");
    EXPECT_EQ(form->NodesList->GetAttributes(), std::vector{node});
}

TEST_F(PostplotForm, ItsOutputFolderFollowsTheProject) {
    Open();
    Choose("MainMenuFileSaveProject");
    for (const char *name : {"edited", "edited again"}) {
        data.Project.main.Paths.OutputFolder = folder.Path(name);
        QEvent activation(QEvent::WindowActivate);
        // sendEvent returns after the form has handled the activation, so the folder can be
        // checked at once. The second round runs on the form that Open() made in the first.
        QApplication::sendEvent(form, &activation);
        EXPECT_EQ(form->GetParms().OutputFolder, folder.Path(name));
        EXPECT_EQ(Open().GetParms().OutputFolder, folder.Path(name));
    }
}

// A run would save others in the project, for good.
TEST_F(PostplotForm, DoesNotOpenWithoutTheOptionsOfAnEarlierVersion) {
    WriteSet("postplot.pdx", {.OutputFileRootName = "north"}, {});
    {
        const SlowFolder server(folder.Path(), 300);
        // Plays a user who cancels. The timer looks for the wait dialog every 20 ms, as it comes
        // up at an unknown moment while the form is loading.
        QTimer user;
        QObject::connect(&user, &QTimer::timeout, [] {
            for (QWidget *window : QApplication::topLevelWidgets()) {
                if (auto *dialog = qobject_cast<QDialog *>(window); dialog && dialog->objectName() == "WaitDialog") {
                    dialog->reject();
                }
            }
        });
        user.start(20);
        // Created directly and not with Open(), because this window is expected to disappear. The
        // pointer turns null once the form is destroyed.
        form = new Gui::TPostPlotForm(nullptr, &data);
        form->show();
        EXPECT_TRUE(QTest::qWaitFor([this] { return form.isNull(); }));
    }
    // The slow folder and the timer are gone by now, so the options load undisturbed. The name
    // "north" proves that the cancelled attempt has not replaced them.
    EXPECT_EQ(Open().GetParms().OutputFileRootName, "north");
}

TEST_F(PostplotForm, OpensWithoutWaitingForAServer) {
    const SlowFolder server(folder.Path());
    // The counter runs on through the life of the thread, so just the difference tells what
    // opening the form has cost.
    const int accesses = SlowFolder::AccessesOfThread();
    Open();
    EXPECT_EQ(form->NodesList->GetItemCount(), 0);
    EXPECT_LE(SlowFolder::AccessesOfThread() - accesses, 5);
}

TEST_F(PostplotForm, SavesItsOptionsWithFewLooksAtTheProjectsFile) {
    Open();
    // This first save is not measured. The name changed after it gives the second save something
    // to write.
    Choose("MainMenuFileSaveProject");
    form->OutputFileRootName->setText("north");
    {
        const SlowFolder server(data.ProjectFileName);
        const int accesses = SlowFolder::AccessesOfThread();
        Choose("MainMenuFileSaveProject");
        EXPECT_LE(SlowFolder::AccessesOfThread() - accesses, 24);
    }
    EXPECT_EQ(Open().GetParms().OutputFileRootName, "north");
}

TEST_F(PostplotForm, SaysWhenTheFirstFileHasNoCRS) {
    OpenWithLine();
    const QLabel &hint = Find<QLabel>("NoCRSWarning");
    EXPECT_TRUE(hint.isHidden());
    form->P1ListFrame->Clear();
    // An empty file has no header to take a CRS from. It must be the first in the list for the
    // hint to appear, hence the Clear before it.
    ChooseFiles(form->BrowseP1Button, {folder.Write("empty.p190", "")});
    ASSERT_TRUE(QTest::qWaitFor([&] { return !hint.isHidden(); }, 60'000));
    form->P1ListFrame->Clear();
    EXPECT_TRUE(QTest::qWaitFor([&] { return hint.isHidden(); }, 60'000));
    EXPECT_TRUE(desktop.messages.empty());
}

TEST_F(PostplotForm, ChangesOnlyTheAttributesThatWereTouched) {
    OpenWithLine();
    Configure();
    Click(&Find<QPushButton>("EditConfigButton"));
    std::vector<NodePlotParm> expected = Nodes();
    ASSERT_EQ(expected.size(), 3U);

    // From here on the copy in expected is changed by hand in step with each dialog, and the whole
    // lists are compared at the end. That also catches changes to nodes that weren't selected.
    form->NodesList->SelectIndexes({2}, false);
    desktop.Use<TPostPlotOptionsForm>("attributes", [](TPostPlotOptionsForm &dialog) {
        dialog.SymbolComboBox->setFocus();
        dialog.SymbolComboBox->setCurrentText("Triangle");
        Click(dialog.UserLayerCheckBox);
        dialog.UserLayerEdit->setText("far");
        dialog.accept();
    });
    Choose("PopupMenuAttributes");
    expected[2].Symbol = Domain::PlotSymbol::Triangle;
    expected[2].UserLayer = true;
    expected[2].UserLayerString = "far";

    // Node 2 has a user layer by now and node 0 was not given one. The dialog below doesn't touch
    // that field, so each node must keep its own value.
    form->NodesList->SelectIndexes({0, 2}, false);
    desktop.Use<TPostPlotOptionsForm>("attributes", [](TPostPlotOptionsForm &dialog) {
        dialog.ColourSelect->SetColour(0xFF0000);
        emit dialog.ColourSelect->ColourSelected(0xFF0000);
        dialog.ReceiverCMPEdit->setFocus();
        dialog.ReceiverCMPEdit->setCurrentText("CMP");
        dialog.SymbolSizeEdit->setFocus();
        dialog.SymbolSizeEdit->setText("2.5");
        dialog.accept();
        // The size of 2.5 is refused, so accept() must leave the dialog open with what was
        // entered. The next try with 4 goes through.
        EXPECT_TRUE(dialog.isVisible());
        dialog.SymbolSizeEdit->setText("4");
        dialog.accept();
    });
    Choose("PopupMenuAttributes");
    EXPECT_EQ(desktop.messages.at(0).text, "\"Size\" must be a whole number of 0 or more.");
    for (NodePlotParm *node : {&expected[0], &expected[2]}) {
        node->SetColour(0xFF0000);
        node->SymbolSize = 4;
    }
    // Both nodes were selected, but node 0 is a vessel. Just the receiver turns into a CMP.
    expected[2].ConvertToCMP();
    EXPECT_EQ(Nodes(), expected);

    // The list follows the configuration, and the nodes come back as they were.
    EnterName("empty");
    Click(&Find<QToolButton>("NewConfigButton"));
    EXPECT_TRUE(Nodes().empty());
    // Key_Down moves on to the next name in the list, which brings back the configuration used
    // before "empty".
    QTest::keyClick(&Find<QComboBox>("NodeConfigNames"), Qt::Key_Down);
    EXPECT_EQ(Nodes(), expected);

    // Also when they were saved under another one. Those without changes aren't stored.
    EnterName("other");
    Click(&Find<QToolButton>("NewConfigButton"));
    desktop.ChooseFile(SetPath("v1.2"));
    Choose("MainMenuFileSaveProjectAs");
    // Of the three nodes, 0 and 2 were changed and 1 never was, so two records are written.
    EXPECT_EQ(App::IniSettings(SetPath("v1.2")).ReadInteger("P12DXF_Parms", "NumRecs", 0), 2);
    EXPECT_EQ(Open().windowTitle(), "Postplot - v1.2");
    EXPECT_EQ(form->StatusBar->GetPanelText(0), "v1.2");
    // The set was saved while "other" was selected. The last name in the list is the configuration
    // with the three nodes, and their attributes must have been saved with it.
    QTest::keyClick(&Find<QComboBox>("NodeConfigNames"), Qt::Key_End);
    EXPECT_EQ(Nodes(), expected);
}

TEST_F(PostplotForm, ShowsEachSettingOfASetAndTakesNoUnreadableOne) {
    const PostPlotParms parms = UnusualParms();
    Open();
    desktop.ChooseFile(WriteSet("client.pdx", parms, {}));
    Choose("MainMenuFileOpenProject");
    EXPECT_EQ(form->GetParms(), parms);
    // isVisibleTo asks whether the list itself is hidden. isVisible would also be false just
    // because another tab is in front.
    EXPECT_FALSE(form->NodesList->isVisibleTo(form->NodesList->parentWidget()));

    const std::string wild = "[P12DXF_Parms]\nNumRecs=999999\n";
    desktop.ChooseFile(folder.Write("wild.pdx", wild));
    Choose("MainMenuFileOpenProject");
    // The single message is about the wild set. The title below shows that the set opened before
    // is still in place.
    EXPECT_EQ(desktop.messages.size(), 1U);
    EXPECT_EQ(form->windowTitle(), "Postplot - client");

    form->Metric->click();
    // The click on Metric leaves a change that isn't saved, so a new set brings up a question.
    // Cancel must stop there, and the second try answers No and then gives a name.
    desktop.Answer(MessageResult::Cancel);
    Choose("MainMenuFileNewProject");
    desktop.Answer(MessageResult::No);
    EnterName("fresh");
    Choose("MainMenuFileNewProject");
    EXPECT_EQ(form->GetParms().MapInfo.size(), 4U);
    EXPECT_TRUE(form->GetParms().OutputDXF);
    EXPECT_TRUE(form->close());
}
