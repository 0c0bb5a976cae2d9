/*
 * Tests a view that reads a large file in pieces, and the editor window that starts with this view
 * and loads the whole text when it is to be edited. Pieces arrive while events are processed, so
 * the tests wait for a text or a caret position instead of checking at once. One generated file
 * serves the whole suite, and a test that changes it has to put it back. Its lines are numbered
 * and equally long, which lets line numbers, columns and byte offsets be worked out from each
 * other.
 */
#include "gui/controls/status_panels.h"
#include "gui/log/large_text_view.h"
#include "gui/log/log_edit.h"
#include "gui/log/log_view.h"
#include "tests/support/pdf_file.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"

#include <chrono>
#include <filesystem>
#include <memory>
#include <string>

#include <QAction>
#include <QClipboard>
#include <QPointer>
#include <QScrollBar>
#include <QTextBlock>
#include <QTimer>
#include <gtest/gtest.h>

using App::MessageResult;
using Gui::LargeTextView;

namespace {

constexpr int Lines = 150'000; // 12 MB

std::string Shot(int number) {
    std::string line = "V1001 shot " + std::to_string(number) + " caf\xE9"; // Windows-1252, as in survey files
    line.resize(78, '.');
    return line;
}

class LargeText : public testing::Test {
  protected:
    // Written once for all tests, since building and writing it for each of them would be slow.
    static void SetUpTestSuite() {
        folder = std::make_unique<TempFolder>();
        std::string text;
        for (int i = 1; i <= Lines; ++i) {
            text += Shot(i) + "\r\n";
        }
        path = folder->Write("large.p190", text);
    }
    static void TearDownTestSuite() { folder.reset(); }

    // Cuts the text at the first " caf", which leaves for example "V1001 shot 2".
    static std::string FirstLine(const LargeTextView &view) {
        return s(view.VisibleText().left(view.VisibleText().indexOf(" caf")));
    }
    // Gives the view up to 30 seconds and keeps events running, without which no further piece
    // could be shown. Callers end a number with a blank, so that "shot 2 " isn't taken for shot
    // 20.
    static bool Shows(const LargeTextView &view, const std::string &text) {
        return QTest::qWaitFor([&] { return view.VisibleText().contains(q(text)); }, 30000);
    }
    static bool HasCaret(const LargeTextView &view, const std::string &text) {
        return QTest::qWaitFor([&] { return view.CaretText() == text; }, 30000);
    }

    // A failed ASSERT leaves this method but not the test that called it. The é in the awaited
    // text also shows that the bytes were decoded as Windows-1252.
    void OpenView() {
        view.resize(600, 400);
        view.show();
        view.ShowFile(path);
        ASSERT_TRUE(Shows(view, "shot 1 café"));
    }

    static inline std::unique_ptr<TempFolder> folder;
    static inline std::string path;
    TestDesktop desktop;
    LargeTextView view;
};

} // namespace

TEST_F(LargeText, OpensInTheEditorWithinASecondAndIsEditedOnRequest) {
    const auto start = std::chrono::steady_clock::now();
    TLogView *window = Gui::EditTextFile(nullptr, path);
    ASSERT_TRUE(window);
    LargeTextView &text = *window->LargeText;
    ASSERT_TRUE(Shows(text, "shot 1 café"));
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1));
    TestDesktop::SavePicture(*window, "large_text");

    ASSERT_TRUE(QTest::qWaitForWindowActive(window));
    text.setFocus();
    QTest::keyClick(&text, Qt::Key_End, Qt::ControlModifier);
    ASSERT_TRUE(Shows(text, "shot 150000 "));
    QTest::keyClick(&text, Qt::Key_Up);
    ASSERT_TRUE(HasCaret(text, "Line: 150000  Col: 1"));

    // Typing asks before the whole file is loaded. After No the view stays as it was, and the next
    // key asks again.
    desktop.Answer(MessageResult::No);
    QTest::keyClick(&text, 'X');
    ASSERT_TRUE(QTest::qWaitFor([&] { return desktop.messages.size() == 1; }));
    // 12,000,000 bytes are 11.4 MB of 1,048,576 bytes each, shown as 11.
    EXPECT_TRUE(desktop.messages[0].text.starts_with("To edit the file \"large.p190\", all of its 11 MB have to be"))
        << desktop.messages[0].text;
    EXPECT_TRUE(text.isVisible());

    desktop.Answer(MessageResult::Yes);
    QTest::keyClick(&text, 'X');
    ASSERT_TRUE(QTest::qWaitFor([&] { return window->MainLog->isVisible(); }, 60000));
    EXPECT_FALSE(text.isVisible());
    // The editor takes over the caret from the view, so the next X goes where the user was.
    EXPECT_EQ(window->MainLog->CaretText(), "Line: 150000  Col: 1");
    QTest::keyClick(window->MainLog, 'X');
    const std::string before = folder->Read("large.p190");
    // This Yes is for the question on closing and lets the change be written.
    desktop.Answer(MessageResult::Yes);
    EXPECT_TRUE(window->close());
    std::string expected = before;
    // The last line takes up the final 80 bytes, so its first column is at size - 80.
    expected.insert(before.size() - 80, "X");
    EXPECT_TRUE(folder->Read("large.p190") == expected);
    // The other tests read the same file and count on its original lines.
    folder->Write("large.p190", before);
}

TEST_F(LargeText, ScrollsThroughTheWholeFile) {
    OpenView();
    QScrollBar &bar = *view.verticalScrollBar();
    bar.triggerAction(QAbstractSlider::SliderSingleStepAdd);
    EXPECT_EQ(FirstLine(view), "V1001 shot 2");

    bar.setSliderPosition(bar.maximum() / 2);
    bar.triggerAction(QAbstractSlider::SliderMove);
    ASSERT_TRUE(Shows(view, "shot 75001 "));
    // Further than one piece reaches, without a gap.
    for (int i = 0; i < 10'000; ++i) {
        const std::string before = FirstLine(view);
        bar.triggerAction(QAbstractSlider::SliderSingleStepAdd);
        if (FirstLine(view) == before) { // the next piece is on its way
            // A step has no effect while the next lines aren't there, so it is repeated. The first
            // line is compared right after each step, which ends the wait at the first move and
            // can't skip a line.
            ASSERT_TRUE(QTest::qWaitFor([&] {
                bar.triggerAction(QAbstractSlider::SliderSingleStepAdd);
                return FirstLine(view) != before;
            }));
        }
        // The number follows the 11 characters of "V1001 shot ".
        const int last = std::stoi(before.substr(11));
        ASSERT_EQ(FirstLine(view), "V1001 shot " + std::to_string(last + 1));
    }
    bar.triggerAction(QAbstractSlider::SliderToMaximum);
    ASSERT_TRUE(Shows(view, "shot 150000 "));

    view.ShowFile(path);
    view.GoToEnd(); // before anything of it is read
    ASSERT_TRUE(Shows(view, "shot 150000 "));
    ASSERT_TRUE(HasCaret(view, "Line: 150001  Col: 1"));
}

TEST_F(LargeText, FindsFiltersAndCopies) {
    OpenView();
    constexpr auto Up = QTextDocument::FindBackward;
    constexpr auto Word = QTextDocument::FindWholeWords;
    constexpr auto Case = QTextDocument::FindCaseSensitively;
    const struct {
        const char *text;
        QTextDocument::FindFlags options;
        bool found;
        const char *caret;
    } cases[] = {
        {"SHOT 12000", Word, true, "Line: 12000  Col: 7"}, {"SHOT 12000", {}, true, "Line: 120000  Col: 7"},
        {"SHOT", Case, false, "Line: 120000  Col: 7"},     {"shot 12", Up | Word, true, "Line: 12  Col: 7"},
        {"CAFÉ", {}, true, "Line: 12  Col: 15"},           {"café", {}, true, "Line: 13  Col: 15"},
        {"shot 14", Up, false, "Line: 13  Col: 15"},
    };
    for (const auto &[text, options, found, caret] : cases) {
        EXPECT_EQ(view.Find(q(text), options), found) << text;
        EXPECT_TRUE(HasCaret(view, caret)) << text << ": " << view.CaretText();
    }
    view.GoToEnd();
    for (const auto &[text, caret] : {std::pair("shot", "Line: 150000  Col: 7"),
                                      {"café", "Line: 149999  Col: 19"},
                                      {"shot 13 ", "Line: 13  Col: 7"}}) {
        EXPECT_EQ(view.Find(q(text), Up), true) << text;
        EXPECT_TRUE(HasCaret(view, caret)) << view.CaretText();
    }
    EXPECT_EQ(view.Find(q("café"), {}), true);
    ASSERT_TRUE(Shows(view, "shot 15 ")); // keys count from what is in view
    for (int i = 0; i < 2; ++i) {
        QTest::keyClick(&view, Qt::Key_Down, Qt::ShiftModifier);
    }
    view.Copy();
    const QStringList copied = QApplication::clipboard()->text().split('\n');
    ASSERT_EQ(copied.size(), 3);
    EXPECT_TRUE(copied[0].startsWith(q("café...")));
    EXPECT_EQ(copied[1], q(Shot(14)));
    EXPECT_EQ(copied[2], q("V1001 shot 15 café"));

    QTest::mouseDClick(view.viewport(), Qt::LeftButton, {}, QPoint(10, 5));
    view.Copy();
    EXPECT_EQ(QApplication::clipboard()->text(), "V1001");

    // Just one line matches, because 777770 would be beyond the end of the file.
    view.ApplyFilter("shot 77777", true);
    ASSERT_TRUE(Shows(view, "shot 77777 "));
    EXPECT_EQ(view.VisibleText().count('\n'), 1);
    view.RemoveFilter();
    ASSERT_TRUE(Shows(view, "shot 2 "));
    EXPECT_EQ(desktop.messages.size(), 0u);
}

TEST_F(LargeText, PrintsAndSavesAllLines) {
    view.show();
    std::string letters;
    std::string text;
    for (int i = 0; i < 200; ++i) {
        text += "Shot" + std::to_string(i) + "\n";
        // The letters read from the PDF have no line breaks, so they are compared with the lines
        // joined together.
        letters += "Shot" + std::to_string(i);
    }
    view.ShowFile(folder->Write("small.txt", text));
    ASSERT_TRUE(Shows(view, "Shot0"));
    desktop.ChooseFile(folder->Path("printed"));
    view.Print("Log", 0);
    EXPECT_EQ(PdfFile(folder->Path("printed.pdf")).Letters(), letters);
    EXPECT_TRUE(view.SaveAs(folder->Path("copy.txt")));
    EXPECT_EQ(folder->Read("copy.txt"), text);
    // With the file gone from its folder, the copy can't depend on opening it again by name.
    std::filesystem::remove(folder->Path("small.txt"));
    view.SelectAll();
    view.Copy();
    EXPECT_EQ(s(QApplication::clipboard()->text()), text);
}

TEST_F(LargeText, ATextWithAnEndlessLineIsShownButNotEdited) {
    // The first line has 2,000,000 bytes, more than the 1,048,576 allowed for editing. The view
    // still has to show it and the line after it.
    TLogView *window = Gui::EditTextFile(nullptr, folder->Write("endless.txt", std::string(2'000'000, 'a') + "\nend"));
    ASSERT_TRUE(window);
    ASSERT_TRUE(Shows(*window->LargeText, "end"));
    QTest::keyClick(window->LargeText, 'X');
    ASSERT_TRUE(QTest::qWaitFor([&] { return !desktop.messages.empty(); }, 60000));
    EXPECT_EQ(desktop.messages[0].text, "Unable to edit the file \"endless.txt\": it has a line of more than 1 MB.");
    EXPECT_TRUE(window->LargeText->isVisible());
    EXPECT_TRUE(window->close());
}

// It can't be shown in pieces, and is too large to be loaded without a question.
TEST_F(LargeText, LoadsWhatCanOnlyBeShownAsAWhole) {
    // UTF-16 with its byte order mark, low byte first: 5,000,000 characters make 10 MB. Every 80th
    // is a line break, which leaves lines of 79 letters.
    std::string utf16 = "\xFF\xFE";
    for (int i = 0; i < 5'000'000; ++i) {
        // The length of 2 is needed because the second byte is zero, where a plain C string would
        // end.
        utf16 += std::string_view(i % 80 == 79 ? "\n\0" : "a\0", 2);
    }
    const std::string file = folder->Write("utf16.txt", utf16);
    // Clears the messages so that each opening counts its own question. The QPointer tells when
    // the window has been destroyed after closing.
    const auto open = [&] {
        desktop.messages.clear();
        desktop.Answer(MessageResult::Yes);
        return QPointer(Gui::EditTextFile(nullptr, file));
    };
    QPointer<TLogView> window = open();
    ASSERT_TRUE(window);
    ASSERT_TRUE(QTest::qWaitFor([&] { return window->MainLog->isVisible(); }, 60000));
    EXPECT_EQ(window->MainLog->document()->firstBlock().text(), QString(79, 'a'));
    EXPECT_TRUE(window->close());

    window = open();
    QTimer owner; // closes it while it loads
    QObject::connect(&owner, &QTimer::timeout, [&] {
        // One message and no modal window mean that the question has been answered, so close()
        // comes after it and not in the middle of it. The timer goes on, so a window that is still
        // there is told to close again.
        if (window && desktop.messages.size() == 1 && !QApplication::activeModalWidget()) {
            window->close();
        }
    });
    owner.start(1);
    EXPECT_TRUE(QTest::qWaitFor([&] { return !window; }, 60000));
}
