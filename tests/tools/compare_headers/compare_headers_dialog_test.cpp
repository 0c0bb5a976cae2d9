/*
 * Drives the windows that show one header or compare several, with the user's choices scripted.
 * What the test desktop is to choose or answer is set before the call that opens the window;
 * afterwards the log window's text, the messages and the saved report are checked.
 */
#include "gui/base/application_data.h"
#include "gui/log/log_edit.h"
#include "gui/log/log_view.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tools/compare_headers/compare_headers_dialog.h"

#include <memory>

#include <gtest/gtest.h>

class HeaderWindows : public testing::Test {
  protected:
    HeaderWindows() {
        owner.show();
        // Sends the report into the temporary folder, where the test reads it back.
        data.Project.main.Paths.ReportFolder = folder.Path();
    }
    // Takes ownership of the window and deletes it on return. Null or a window of another type
    // gives an empty string, so the caller's check on the text fails instead of crashing.
    static QString TextOf(QWidget *window) {
        const std::unique_ptr<TLogView> view(qobject_cast<TLogView *>(window));
        return view ? view->MainLog->toPlainText() : QString();
    }

    TestDesktop desktop;
    TempFolder folder;
    App::ApplicationData data;
    QWidget owner;
    const Survey::Line line = Survey::MakeLine({.shots = 2});
};

TEST_F(HeaderWindows, ShowAHeaderOrSayWhyNot) {
    desktop.ChooseFile(folder.Write("a.p190", Survey::P190Text(line)));
    EXPECT_TRUE(TextOf(Gui::ViewHeader(&owner, &data)).startsWith("H0100"));
    desktop.ChooseFile(folder.Write("empty.p190", ""));
    EXPECT_EQ(Gui::ViewHeader(&owner, &data), nullptr);
    // Just one message in all, so the file with a header caused none.
    ASSERT_EQ(desktop.messages.size(), 1u);
    EXPECT_TRUE(desktop.messages[0].text.starts_with("There is no header to show."));
}

TEST_F(HeaderWindows, CompareTheFilesOfOneFormatAndKeepTheReport) {
    const std::string a = folder.Write("a.p190", Survey::P190Text(line));
    // Position 81 is right after the first record of 80 columns and its line feed.
    const std::string b = folder.Write("b.p190", Survey::P190Text(line).insert(81, "H2600 more\n"));
    const std::string c = folder.Write("c.p111", Survey::P111Text(line));
    desktop.Use<Gui::TCompareHeadersDialog>("the choice of files", [&](Gui::TCompareHeadersDialog &dialog) {
        dialog.File1Name = a;
        // The P1/11 file comes first, to show that a file of another format is reported and
        // skipped while the one after it is still compared.
        dialog.File2Names = {c, b};
        dialog.accept();
    });
    desktop.Answer(App::MessageResult::Ok);
    EXPECT_TRUE(TextOf(Gui::CompareHeaders(&owner, &data)).contains("> H2600 more"));
    EXPECT_EQ(desktop.messages.back().text, "File format not supported for files:\n" + c + '\n');
    EXPECT_EQ(folder.Read("CompareHeaders.00.txt"),
              "File 1 (<) is: " + a + "\r\nFile 2 (>) is: " + b + "\r\n\r\n> H2600 more\r\n\r\n\r\n");
}
