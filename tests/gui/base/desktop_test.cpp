/*
 * Scripts a user with TestDesktop and checks that message boxes and the open dialog return what
 * that user chose. Answers are queued before the boxes open and are used up in order, and the
 * boxes shown are recorded in desktop.messages.
 */
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"

#include <gtest/gtest.h>

using App::MessageButtons;
using App::MessageResult;

TEST(MessageBoxes, GiveTheButtonThatWasPressed) {
    TestDesktop desktop;
    desktop.Answer(MessageResult::Yes);
    desktop.Answer(MessageResult::No);
    EXPECT_EQ(Gui::ShowWarningBox("Replace <b>it</b>?", MessageButtons::YesNo), MessageResult::Yes);
    EXPECT_EQ(Gui::ShowWarningBox("Again?", MessageButtons::YesNoCancel), MessageResult::No);
    // No answer is queued for this one: it gives Ok without a script.
    EXPECT_EQ(Gui::ShowErrorBox("Broken"), MessageResult::Ok);
    ASSERT_EQ(desktop.messages.size(), 3u);
    EXPECT_EQ(desktop.messages[0].text, "Replace <b>it</b>?");
    EXPECT_EQ(desktop.messages[2].title, "Error");
}

TEST(FileDialogs, OpenTheChosenFile) {
    const TempFolder folder;
    const std::string path = folder.Write("line.p190", "H0100\r\n");
    TestDesktop desktop;
    desktop.ChooseFile(path);
    std::string chosen;
    EXPECT_TRUE(Gui::ShowOpenFileDialog({.Title = "Open"}, chosen));
    EXPECT_EQ(chosen, path);
}
