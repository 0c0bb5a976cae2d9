/*
 * Takes the conversion window through one long session: refused runs, a full set of entries, a
 * declined and an accepted overwrite, and a reopening that restores the settings. The steps build
 * on each other, so their order matters.
 */
#include "gui/controls/string_grid.h"
#include "gui/controls/virtual_list.h"
#include "tests/tools/tool_window.h"
#include "tools/winfrog/convert_winfrog_form.h"

#include <QComboBox>
#include <QLineEdit>
#include <QMenu>

using ConvertWinFrogForm = ToolWindowTest<Gui::TConvertWinFrogForm>;

TEST_F(ConvertWinFrogForm, ConvertsTheExampleAndKeepsItsSettings) {
    std::filesystem::copy("examples/W2001.dat", folder.Path());
    Open();
    Run();
    EXPECT_EQ(desktop.messages.back().text, "Please select one or more WinFrog files to process.");
    // The second round offers the same three paths again, and the count of 3 shows that duplicates
    // are not added.
    for (int twice = 0; twice < 2; ++twice) {
        // One by one: a dialog gives several in any order.
        for (const std::string &path :
             {folder.Write("a.dat", ""), folder.Path("W2001.dat"), folder.Write("b.dat", "")}) {
            desktop.ChooseFile(path);
            Click(form->BrowseFilesButton);
        }
    }
    EXPECT_EQ(form->FileList->GetItemCount(), 3);
    // Rows 0 and 2 are the empty files around W2001.dat. The action is picked by position, so a
    // new menu item ahead of it would break this step.
    form->FileList->SelectIndexes({0, 2}, false);
    form->findChild<QMenu *>("FileListPopupMenu")->actions().at(1)->trigger();
    Run();
    EXPECT_EQ(desktop.messages.back().text, "Please select a header file.");

    desktop.ChooseFile(std::filesystem::absolute("examples/L1001.p190"));
    Click(form->HeaderFileButton);
    form->LineNameMode->setCurrentIndex(1);
    EXPECT_TRUE(form->LineNameStart->isVisible() && !form->LineName->isVisible());
    // Counted from the end of "W2001.dat", character 9 is the W, and 5 characters from there give
    // "W2001".
    form->LineNameStart->setText("9");
    form->LineNameLen->setText("5");
    form->RecordSetupGrid->SetRowTexts(1, "Vessel", "Vessel");
    form->RecordSetupGrid->SetRowTexts(2, "Half a row");
    form->RecordSetupGrid->SetRowTexts(10, "Gun");
    form->RecordSetupGrid->FocusCell(1, 10);
    form->RecordSetupGrid->edit(form->RecordSetupGrid->currentIndex());
    // The cell editor is still open when Run is clicked, so its text must be taken over without
    // Enter.
    QTest::keyClicks(form->RecordSetupGrid->findChild<QLineEdit *>(), "S"); // and no Enter
    TestDesktop::SavePicture(*form, "winfrog");

    folder.Write("W2001.p190", "the real line");
    desktop.Answer(App::MessageResult::No);
    Run();
    EXPECT_EQ(folder.Read("W2001.p190"), "the real line");
    desktop.Answer(App::MessageResult::Yes);
    Run();
    EXPECT_NE(folder.Read("W2001.p190")
                  .find("\nVW2001          1    2001000000.00N0000000.00E 505231.66709123.7 125.1123031003 \r\nSW2001"),
              std::string::npos);
    // Only the first letter of "Vessel" is kept as the code, and the half-filled row is dropped.
    // Gun therefore moves from row 10 to row 2 in the reopened window.
    EXPECT_EQ(SavedProject().winFrog.RecordSetups,
              (std::vector<Domain::WinFrogRecordSetup>{{"Vessel", 'V'}, {"Gun", 'S'}}));
    Open();
    EXPECT_EQ(form->RecordSetupGrid->GetCell(1, 2), "S");
    EXPECT_EQ(form->LineNameStart->text(), "9");
}
