#include "foundation/files/paths.h"
#include "tests/survey/p111_text.h"
#include "tests/tools/tool_window.h"
#include "tools/header_update/update_header_form.h"

#include <QLineEdit>

using UpdateHeaderForm = ToolWindowTest<Gui::TUpdateHeaderForm>;

TEST_F(UpdateHeaderForm, SaysWhatIsMissingAndWhichFilesFailed) {
    Open();
    Run();
    EXPECT_EQ(desktop.messages.back().text, "Please select the header file.");
    form->HeaderFile->setText(q(folder.Path()));
    Run();
    EXPECT_EQ(desktop.messages.back().text, "Cannot find file:\n\n" + folder.Path());
    desktop.ChooseFile(folder.Write("header.txt", "H0100 NEW\n"));
    Click(form->HeaderFileBtn);
    Run();
    EXPECT_EQ(desktop.messages.back().text, "Please select one or more P1 files to process.");

    const Survey::Line line = Survey::MakeLine({.shots = 2});
    ChooseFiles(form->BrowseP1Button,
                {folder.Write("a.p111", Survey::P111Text(line)), folder.Write("b.p190", Survey::P190Text(line))});
    TestDesktop::SavePicture(*form, "header_update");
    Run();
    // Three refusals and one report of the run. The P1/11 file fails for its P1/90 header, yet the
    // other file is still written.
    ASSERT_EQ(desktop.messages.size(), 4u);
    EXPECT_EQ(desktop.messages.back().text, "a.p111: This is a P1/11 file, but the header file has no P1/11 header.");
    EXPECT_TRUE(folder.Read("b.updated.p190").starts_with("H0100 NEW\r\nH2600 File written by"));

    // The new text shows whether the answer No really keeps the file.
    folder.Write("b.updated.p190", "mine");
    desktop.Answer(App::MessageResult::No);
    Run();
    EXPECT_EQ(desktop.messages.back().text, "Overwrite " + folder.Path("b.updated.p190") + "?");
    EXPECT_EQ(folder.Read("b.updated.p190"), "mine");
}

TEST_F(UpdateHeaderForm, NamesAllFilesThatFailed) {
    Open();
    form->HeaderFile->setText(q(folder.Write("header.txt", "H0100 NEW\n")));
    const std::string text = Survey::P111Text(Survey::MakeLine({.shots = 2}));
    std::vector<std::string> files;
    // All 30 files are P1/11 and fail for the P1/90 header, and the message must not cut the list
    // short.
    for (int i = 10; i < 40; ++i) {
        files.push_back(folder.Write("line" + std::to_string(i) + ".p111", text));
    }
    ChooseFiles(form->BrowseP1Button, files);
    Run();
    for (const std::string &file : files) {
        EXPECT_NE(desktop.messages.back().text.find(Utils::ExtractFileName(file)), std::string::npos) << file;
    }
}
