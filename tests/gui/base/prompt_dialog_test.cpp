/*
 * Drives the prompt and list dialogs by keys and mouse and checks the texts, indices and results
 * they give. Dialogs opened through a Gui::Show function block, so their user is queued with
 * desktop.Use beforehand; the others are built directly, shown without waiting and then inspected.
 * One set of parameters can serve every prompt layout, as the layout decides which controls
 * appear.
 */
#include "gui/base/list_dialog.h"
#include "gui/base/prompt_dialog.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QToolButton>
#include <gtest/gtest.h>

using Gui::DialogParms;
using Gui::DialogResult;
using Gui::PromptLayout;

TEST(PromptDialog, ReturnsTrimmedTextsAlsoWhenCancelled) {
    TestDesktop desktop;
    for (const int key : {Qt::Key_Return, Qt::Key_Escape}) {
        // Runs later, inside ShowTextInputDialog, once the prompt is open. Each round queues one
        // action for the one dialog it opens.
        desktop.Use<TDialog>("a prompt", [key](TDialog &dialog) {
            EXPECT_TRUE(dialog.Edit1->hasFocus());
            QTest::keyClick(&dialog, static_cast<Qt::Key>(key));
        });
        const DialogResult result = Gui::ShowTextInputDialog(nullptr, "New", "Name:", " Line 7 ");
        EXPECT_EQ(result.Ok, key == Qt::Key_Return);
        // The text comes back after Escape as well, so a caller has to look at Ok before using it.
        EXPECT_EQ(result.Text1, "Line 7");
    }
}

TEST(PromptDialog, ShowsWhatItsLayoutNames) {
    // All captions are filled in, so a control that stays hidden does so because of the layout and
    // not for want of a text.
    const DialogParms parms = {.Caption = "Caption",
                               .Prompt1 = "Name of the survey:",
                               .Text1 = "First",
                               .Prompt2 = "Folder:",
                               .Text2 = "/data/survey",
                               .CheckBoxCaption = "Case sensitive",
                               .ComboPrompt = "Series:",
                               .ComboItems = {"A", "B"}};
    // The layouts with a browse button are twice as wide, 760 against 380, which leaves room for a
    // path.
    const struct {
        PromptLayout layout;
        const char *shown;
        int width;
    } cases[] = {
        {PromptLayout::OneEdit, "Label1 Edit1", 380},
        {PromptLayout::OneEditBrowse, "Label1 Edit1 OpenFileButton1", 760},
        {PromptLayout::CheckBoxOnly, "Label1 CheckBox", 380},
        {PromptLayout::OneEditCheckBox, "Label1 Edit1 CheckBox", 380},
        {PromptLayout::TwoEditsBrowse, "Label1 Edit1 Label2 Edit2 OpenFileButton2", 760},
        {PromptLayout::TwoEdits, "Label1 Edit1 Label2 Edit2", 380},
        {PromptLayout::TwoEditsCheckBox, "Label1 Edit1 Label2 Edit2 CheckBox", 380},
        {PromptLayout::ComboOnly, "ComboLabel ComboBox", 380},
    };
    for (const auto &[layout, expected, width] : cases) {
        TDialog dialog(nullptr, layout, parms);
        dialog.show();
        QStringList shown;
        // The order of this list is the order of the names in the expected text, and the names are
        // the object names of the controls.
        for (const QWidget *control : std::initializer_list<QWidget *>{
                 dialog.Label1, dialog.Edit1, dialog.OpenFileButton1, dialog.Label2, dialog.Edit2,
                 dialog.OpenFileButton2, dialog.ComboLabel, dialog.ComboBox, dialog.CheckBox}) {
            if (control->isVisible()) {
                shown << control->objectName();
            }
        }
        EXPECT_EQ(s(shown.join(' ')), expected);
        EXPECT_EQ(dialog.width(), width) << expected;
        TestDesktop::SavePicture(dialog, "prompt_" + std::to_string(static_cast<int>(layout)));
    }
}

TEST(PromptDialog, GrowsWithItsPrompt) {
    // The size hint of a label is what its whole text needs, so a narrower label would cut off
    // these 120 letters.
    TDialog dialog(nullptr, PromptLayout::OneEdit, {.Prompt1 = std::string(120, 'w')});
    dialog.show();
    EXPECT_GE(dialog.Label1->width(), dialog.Label1->sizeHint().width());
}

TEST(PromptDialog, SecondTextFollowsTheFirstUntilItIsEdited) {
    TDialog dialog(nullptr, PromptLayout::TwoEdits, {.Text2 = "/data", .Text2FollowsText1 = true});
    dialog.show();
    EXPECT_EQ(dialog.Edit2->text(), "/data");
    // Text2 serves as a folder to which the first text is added: "/data" and "A1" make "/data/A1".
    // After the x typed into the second field, the 2 that turns the first into "A12" no longer
    // reaches it.
    QTest::keyClicks(dialog.Edit1, "A1");
    EXPECT_EQ(dialog.Edit2->text(), "/data/A1");
    QTest::keyClicks(dialog.Edit2, "x");
    QTest::keyClicks(dialog.Edit1, "2");
    EXPECT_EQ(dialog.Edit2->text(), "/data/A1x");
}

TEST(PromptDialog, BrowsesForFilesAndFolders) {
    const TempFolder folder;
    const std::string file = folder.Write("line.p190", "bytes");
    TestDesktop desktop;
    for (const bool forFolder : {false, true}) {
        TDialog dialog(nullptr, PromptLayout::OneEditBrowse, {.Text1 = folder.Path(), .BrowseForFolder = forFolder});
        dialog.show();
        // Has to be queued before the click, which does not return until the file dialog has
        // closed.
        desktop.ChooseFile(forFolder ? folder.Path() : file);
        QTest::mouseClick(dialog.OpenFileButton1, Qt::LeftButton);
        EXPECT_EQ(dialog.Edit1->text(), q(forFolder ? folder.Path() : file));
    }
}

TEST(PromptDialog, ButtonsAndCheckBoxFollowTheParameters) {
    TDialog dialog(nullptr, PromptLayout::OneEditCheckBox,
                   {.CheckBoxChecked = true,
                    .HideCancel = true,
                    .YesNoButtons = true,
                    .CheckBoxDisablesEdits = true,
                    .OkCaption = "Go"});
    dialog.show();
    // YesNoButtons wins over the caption "Go".
    EXPECT_EQ(dialog.OkButton->text(), "Yes");
    EXPECT_FALSE(dialog.CancelButton->isVisible());
    EXPECT_TRUE(dialog.Edit1->isEnabled()) << "the first tick disables nothing";
    // The box starts out ticked with the edit still enabled. The first click removes the tick and
    // the second sets it again, and that is the tick that disables the edit.
    dialog.CheckBox->click();
    dialog.CheckBox->click();
    EXPECT_FALSE(dialog.Edit1->isEnabled());
}

TEST(PromptDialog, ChoosesFromAList) {
    const std::vector<std::string> items = {"North", "South", "West"};
    const struct {
        std::vector<std::string> items;
        int index;
        int expected;
    } cases[] = {{items, 1, 1}, {items, 5, 0}, {items, -1, -1}, {{}, 0, -1}};
    // An index past the end falls back to the first item, so 5 of three gives 0. With -1 nothing
    // is chosen, and an empty list gives -1 whatever was asked for. Result() can be read without
    // showing the dialog.
    for (const auto &[list, index, expected] : cases) {
        EXPECT_EQ(TDialog(nullptr, PromptLayout::ComboOnly, {.ComboItems = list, .ComboItemIndex = index})
                      .Result()
                      .ComboItemIndex,
                  expected);
    }

    TestDesktop desktop;
    desktop.Use<TDialog>("a prompt", [](TDialog &dialog) {
        // The box opens with "North" in it; selecting that text makes the typing replace it.
        // lineEdit() is null unless the combo box can be edited.
        dialog.ComboBox->lineEdit()->selectAll();
        QTest::keyClicks(dialog.ComboBox, "nor");
        QTest::keyClick(dialog.ComboBox, Qt::Key_Return);
    });
    const DialogResult result = Gui::ShowComboSelectionDialog(nullptr, "Area", "Area:", items, 0, true);
    EXPECT_TRUE(result.Ok);
    EXPECT_EQ(result.ComboText, "nor") << "what was typed, not a similar item";
    EXPECT_EQ(result.ComboItemIndex, -1);
}

TEST(ListDialog, GivesTheChosenItem) {
    const std::vector<std::string> items = {"a", "b", "c"};
    // Opens a list with one item selected, lets use act on it and gives whether it was accepted,
    // along with the chosen indices. The dialog is shown without a loop of its own, so use runs
    // straight after show().
    const auto press = [&](int selected, const auto &use, TListDialog::Choice choice = TListDialog::Choice::One) {
        TListDialog dialog(nullptr, "Select", items, selected, choice);
        dialog.show();
        use(dialog);
        return std::pair(dialog.result() == QDialog::Accepted, dialog.SelectedIndices);
    };
    const auto key = [](Qt::Key code, Qt::KeyboardModifiers modifiers = Qt::NoModifier) {
        // Captured by copy, because code and modifiers are gone by the time the returned function
        // is called.
        return [=](TListDialog &dialog) { QTest::keyClick(dialog.ListBox, code, modifiers); };
    };
    const std::vector<int> none;
    EXPECT_EQ(press(1, key(Qt::Key_Return)), std::pair(true, std::vector{1}));
    EXPECT_EQ(press(1, key(Qt::Key_Escape)), std::pair(false, none));
    // With nothing selected, accept() does not accept.
    EXPECT_EQ(press(-1, [](TListDialog &dialog) { dialog.accept(); }), std::pair(false, none));

    const auto all = [&](TListDialog &dialog) {
        key(Qt::Key_A, Qt::ControlModifier)(dialog);
        dialog.accept();
    };
    // Ctrl+A followed by accept() leaves a single choice at item 1, but takes all three items
    // where several are allowed.
    EXPECT_EQ(press(1, all), std::pair(true, std::vector{1}));
    EXPECT_EQ(press(1, all, TListDialog::Choice::Several), std::pair(true, std::vector{0, 1, 2}));
    EXPECT_EQ(press(0,
                    [](TListDialog &dialog) {
                        // Item rectangles are in coordinates of the viewport, which is also what
                        // receives the mouse. The list starts at item 0, so the 2 in the result
                        // must come from the clicks.
                        const QPoint last = dialog.ListBox->visualItemRect(dialog.ListBox->item(2)).center();
                        QTest::mouseClick(dialog.ListBox->viewport(), Qt::LeftButton, {}, last);
                        QTest::mouseDClick(dialog.ListBox->viewport(), Qt::LeftButton, {}, last);
                        TestDesktop::SavePicture(dialog, "list_dialog");
                    }),
              std::pair(true, std::vector{2}));
}
