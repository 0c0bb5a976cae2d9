#include "tests/tools/tool_window.h"
#include "tools/concat/concat_form.h"

#include <QLineEdit>

using ConcatForm = ToolWindowTest<Gui::TConcatForm>;

TEST_F(ConcatForm, ProposesAnOutputAndAsksBeforeItIsReplaced) {
    Open();
    ChooseFiles(form->BrowseP1Button,
                {folder.Write("a.p190", Survey::P190Text(Survey::MakeLine({}))),
                 folder.Write("b.p190", Survey::P190Text(Survey::MakeLine({.names = {"OTHER"}})))});
    EXPECT_TRUE(form->OutputFile->text().endsWith("_concat.p190"));
    form->OutputFile->setText(q(folder.Write("out.p190", "old")));
    desktop.Answer(App::MessageResult::No);
    Run();
    EXPECT_EQ(folder.Read("out.p190"), "old");
    desktop.Answer(App::MessageResult::Yes);
    Run();
    EXPECT_NE(folder.Read("out.p190").find("VOTHER"), std::string::npos);
    EXPECT_NE(folder.Read("out.p190").find("VL1001"), std::string::npos);
    TestDesktop::SavePicture(*form, "concat");
}
