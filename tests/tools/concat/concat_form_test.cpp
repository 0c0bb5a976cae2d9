/*
 * Operates the concatenation window as a user would: files are chosen, a run is started and the
 * output file is read back. Answers to questions and dialogs are set up beforehand, because they
 * are used while the run or the menu action is under way.
 */
#include "gui/base/prompt_dialog.h"
#include "gui/controls/virtual_list.h"
#include "tests/tools/tool_window.h"
#include "tools/concat/concat_form.h"

#include <QAction>
#include <QLineEdit>

using ConcatForm = ToolWindowTest<Gui::TConcatForm>;

TEST_F(ConcatForm, ProposesAnOutputAndAsksBeforeItIsReplaced) {
    Open();
    ChooseFiles(form->BrowseP1Button,
                {folder.Write("a.p190", Survey::P190Text(Survey::MakeLine({}))),
                 folder.Write("b.p190", Survey::P190Text(Survey::MakeLine({.names = {"OTHER"}})))});
    EXPECT_TRUE(form->OutputFile->text().endsWith("_concat.p190"));
    form->OutputFile->setText(q(folder.Write("out.p190", "old")));
    // After No the old file must still be there; after Yes the same run replaces it with the shots
    // of both lines.
    desktop.Answer(App::MessageResult::No);
    Run();
    EXPECT_EQ(folder.Read("out.p190"), "old");
    desktop.Answer(App::MessageResult::Yes);
    Run();
    EXPECT_NE(folder.Read("out.p190").find("VOTHER"), std::string::npos);
    EXPECT_NE(folder.Read("out.p190").find("VL1001"), std::string::npos);
    TestDesktop::SavePicture(*form, "concat");
}

TEST_F(ConcatForm, CopiesTheSPRangeThatIsSetInTheList) {
    Open();
    ChooseFiles(form->BrowseP1Button, {folder.Write("a.p190", Survey::P190Text(Survey::MakeLine({})))});
    form->P1ListFrame->P1List->SelectAll();
    desktop.Use<TDialog>("the first SP", [](TDialog &dialog) {
        // The file has SPs 1001 to 1040, so this start lies inside it.
        dialog.Edit1->setText("1031");
        dialog.accept();
    });
    QAction *setFSP = form->findChild<QAction *>("PopupMenuSetFSP");
    setFSP->setEnabled(true); // as the menu does when it opens
    setFSP->trigger();
    Run();
    const std::string output = folder.Read("a_concat.p190");
    // The match begins at the line feed, so adding 22 leads to column 22 of the first V record;
    // columns 22 to 25 hold the end of its SP.
    EXPECT_EQ(output.substr(output.find("\nV") + 22, 4), "1031");
}
