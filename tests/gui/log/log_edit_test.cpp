/*
 * Tests the log editor: adding and updating lines, searching, filtering, replacing, undo and
 * printing. Most tests call the editor directly and compare its shown text or selection, while
 * others go through its menu commands, keys and dialogs as a user would. A filter changes what is
 * shown but not what is kept, so the filter tests remove it at the end to see the full text.
 * Searches start at the current selection, which makes their results depend on the steps before.
 */
#include "gui/base/prompt_dialog.h"
#include "gui/base/text.h"
#include "gui/log/find_dialog.h"
#include "gui/log/log_edit.h"
#include "tests/support/pdf_file.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"

#include <memory>

#include <QAction>
#include <QCheckBox>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollBar>
#include <QTextBlock>
#include <QTextLayout>
#include <gtest/gtest.h>

using Gui::LogEdit;

namespace {

std::string ShownText(const LogEdit &log) { return s(log.toPlainText()); }

// The smaller position comes first whichever way the selection was made, and two equal numbers
// mean that nothing is selected.
std::string Selection(const LogEdit &log) {
    const QTextCursor cursor = log.textCursor();
    return std::to_string(cursor.selectionStart()) + "-" + std::to_string(cursor.selectionEnd());
}

// Finds the command by its object name, so AddTextCommands has to be called before.
void Choose(const LogEdit &log, const char *command) { log.findChild<QAction *>(command)->trigger(); }

} // namespace

TEST(LogEdit, KeepsEmptyLines) {
    LogEdit log;
    // An empty first line must count as a line although the text stays empty: "one" has to go
    // below it, not into it. A carriage return at the end of a line is dropped.
    log.AddLines({"", "one"});
    log.AddLines({""});
    log.AddLines({"two\r", ""});
    log.AddLines({"three"});
    EXPECT_EQ(ShownText(log), "\none\n\ntwo\n\nthree");
}

TEST(LogEdit, LongLinesMoveNothingSideways) {
    LogEdit log;
    // Scrolling to the end after each addition must move the view down but not to the right, even
    // with lines wider than the window.
    log.SetAutoScroll(LogEdit::AutoScroll::Always);
    log.setLineWrapMode(LogEdit::NoWrap);
    log.show();
    for (int i = 0; i < 3; ++i) {
        log.AddLines({std::string(500, 'x')});
        QCoreApplication::processEvents();
    }
    EXPECT_GT(log.horizontalScrollBar()->maximum(), 0);
    EXPECT_EQ(log.horizontalScrollBar()->value(), 0);
}

TEST(LogEdit, AnotherWidthLaysOutNoLinesAnew) {
    LogEdit log;
    log.resize(400, 200);
    log.show();
    log.AddLines(std::vector<std::string>(1000, "short"));
    log.verticalScrollBar()->setValue(500);
    // Drawing lays out the lines in view, among them block 501. Scrolling to the top then takes it
    // out of view, so that nothing but the resizing could change its layout.
    log.grab();
    log.ScrollToTop();
    const QTextBlock drawn = log.document()->findBlockByNumber(501);
    ASSERT_EQ(drawn.layout()->lineCount(), 1);
    log.resize(800, 200);
    // A layout that had been discarded would have no lines until it was drawn again.
    EXPECT_EQ(drawn.layout()->lineCount(), 1);
    log.resize(300, 200);
    EXPECT_EQ(log.horizontalScrollBar()->maximum(), 0);
}

TEST(LogEdit, LogsKeepNoUndoHistory) {
    LogEdit log;
    log.SetReadOnly(true);
    log.AddLines({"one"});
    // Filtering, setting a text and allowing edits are all tried as well, since none of them may
    // switch the history on.
    EXPECT_FALSE(log.Document()->isUndoAvailable());
    log.ApplyFilter("x", false);
    log.RemoveFilter();
    log.SetText("new");
    log.SetReadOnly(false);
    log.AddLines({"two"});
    EXPECT_FALSE(log.Document()->isUndoAvailable());
}

TEST(LogEdit, UpdatesTheLastLine) {
    const std::string prefix = "2024-03-05 14:07:09 : "; // 22 characters
    // The first 22 characters, the time, are skipped, and the next keyLength ones decide. With 5,
    // "Shot " is the same in both lines, so the last one is replaced even if the time differs.
    // "Done" differs and is added below. With 0 there is nothing to compare, and the line is
    // replaced in any case.
    const struct {
        std::string line;
        int keyLength;
        bool replaces;
    } cases[] = {
        {prefix + "Shot 1002", 5, true},
        {"2024-03-05 14:07:10 : Shot 1002", 5, true},
        {prefix + "Done", 5, false},
        {prefix + "Done", 0, true},
    };
    for (const auto &[line, keyLength, replaces] : cases) {
        LogEdit log;
        log.AddLines({"first", prefix + "Shot 1001"});
        log.UpdateLastLine(line, keyLength, 22);
        EXPECT_EQ(ShownText(log), "first\n" + (replaces ? "" : prefix + "Shot 1001\n") + line) << line;
    }
    // Without a last line to replace, the update adds its line, and the next addition goes below
    // it.
    LogEdit empty;
    empty.UpdateLastLine("only", 0, 0);
    empty.AddLines({"next"});
    EXPECT_EQ(ShownText(empty), "only\nnext");
}

TEST(LogEdit, FindsWithoutStartingAgain) {
    constexpr auto Down = QTextDocument::FindFlags();
    constexpr auto Up = QTextDocument::FindBackward;
    constexpr auto Word = QTextDocument::FindWholeWords;
    constexpr auto Case = QTextDocument::FindCaseSensitively;
    // Downwards the search starts at the end of the selection, upwards at its start, and it
    // doesn't wrap around. From 2-4 the next "aa" up is 0-2, while further down there is none. As
    // a whole word "gun" is found at 9-12, but not at 13-16 within "guns". An empty text finds
    // nothing.
    const struct {
        int start, end; // of the selection before
        const char *text;
        QTextDocument::FindFlags options;
        const char *found; // the same as before when nothing is found
    } cases[] = {
        // "aaaa Gun\ngun guns"
        {0, 0, "aa", Down, "0-2"},      {0, 2, "aa", Down, "2-4"},
        {2, 4, "aa", Down, "2-4"},      {2, 4, "aa", Up, "0-2"},
        {1, 1, "aa", Up, "1-1"},        {17, 17, "aa", Up, "2-4"},
        {0, 0, "gun", Down, "5-8"},     {0, 0, "gun", Case, "9-12"},
        {9, 12, "gun", Word, "9-12"},   {17, 17, "GUN", Word | Up, "9-12"},
        {17, 17, "gun", Down, "17-17"}, {0, 0, "", Down, "0-0"},
    };
    LogEdit log;
    log.AddLines({"aaaa Gun", "gun guns"});
    for (const auto &[start, end, text, options, found] : cases) {
        QTextCursor selection = log.textCursor();
        selection.setPosition(start);
        selection.setPosition(end, QTextCursor::KeepAnchor);
        log.setTextCursor(selection);
        const std::string before = Selection(log);
        // Find has to return true exactly when the selection has moved.
        EXPECT_EQ(log.Find(text, options), found != before);
        EXPECT_EQ(Selection(log), found) << text << " from " << start << "-" << end;
    }
}

TEST(LogEdit, FilterShowsMatchesAndLosesNothing) {
    LogEdit log;
    log.AddLines({"Line A gun 1", "Line B", "line a GUN 2", ""});
    log.ApplyFilter("gun", false);
    EXPECT_EQ(ShownText(log), "Line A gun 1\nline a GUN 2");
    // A second filter narrows what the first has left: "Line B" doesn't come back. This one heeds
    // case, so "line a GUN 2" goes as well.
    log.ApplyFilter("Line", true);
    EXPECT_EQ(ShownText(log), "Line A gun 1");
    // New lines are shown even if they don't match, and an update has to reach both the shown and
    // the kept text.
    log.AddLines({"while filtered"});
    log.UpdateLastLine("while filtered, changed", 5, 0);
    EXPECT_EQ(ShownText(log), "Line A gun 1\nwhile filtered, changed");
    // An empty filter hides every line instead of matching all of them. The next line added is
    // empty too and still has to count as the first one shown.
    log.ApplyFilter("", false);
    EXPECT_EQ(ShownText(log), "");
    log.AddLines({"", "last"});
    EXPECT_EQ(ShownText(log), "\nlast");
    log.RemoveFilter();
    EXPECT_EQ(ShownText(log), "Line A gun 1\nLine B\nline a GUN 2\n\nwhile filtered, changed\n\nlast");

    log.ApplyFilter("last", false);
    // Clearing drops the hidden lines too, so removing the filter brings none of them back.
    log.Clear();
    log.AddLines({"after"});
    log.RemoveFilter();
    EXPECT_EQ(ShownText(log), "after");
}

TEST(LogEdit, NothingCanBeEditedWhileFiltered) {
    LogEdit log;
    log.AddLines({"gun", "shot"});
    log.ApplyFilter("gun", false);
    // Typing, replacing the selection and replacing everywhere are three separate ways to change
    // the text, and a filter has to block each of them.
    QTest::keyClicks(&log, "x");
    log.selectAll();
    log.Replace("gun", "x");
    EXPECT_EQ(log.ReplaceAll("gun", "x", {}), 0);
    log.RemoveFilter();
    EXPECT_EQ(ShownText(log), "gun\nshot");
    QTest::keyClicks(&log, "x");
    EXPECT_EQ(ShownText(log), "xgun\nshot");
}

TEST(LogEdit, FilterPromptAppliesAndRemoves) {
    TestDesktop desktop;
    LogEdit log;
    log.AddTextCommands(false);
    log.AddLines({"Gun", "gun", "shot"});
    log.show();
    // The prompt is answered from within Choose, so what to do with it has to be set up before the
    // command is triggered.
    desktop.Use<TDialog>("the filter prompt", [](TDialog &dialog) {
        // The blanks around the text have to be ignored, as no line contains them. The check box
        // makes case count, which leaves out "Gun".
        QTest::keyClicks(dialog.Edit1, " gun ");
        dialog.CheckBox->setChecked(true);
        dialog.accept();
    });
    Choose(log, "PopupMenuFilter");
    EXPECT_EQ(ShownText(log), "gun");
    // Cancelling the prompt removes the filter that was there.
    desktop.Use<TDialog>("the filter prompt", [](TDialog &dialog) { dialog.reject(); });
    Choose(log, "PopupMenuFilter");
    EXPECT_EQ(ShownText(log), "Gun\ngun\nshot");
}

TEST(LogEdit, ReplacesInTheSelectionOrEverywhereAsOneStep) {
    TestDesktop desktop;
    LogEdit log;
    log.AddTextCommands(true);
    log.SetText("a b a\na");
    // Logs keep no history by default, so undo has to be switched on for this test.
    log.Document()->setUndoRedoEnabled(true);
    log.show();
    Choose(log, "PopupMenuReplace");
    auto *dialog = log.findChild<Gui::FindDialog *>();
    ASSERT_TRUE(dialog->isVisible());
    TestDesktop::SavePicture(*dialog, "log_replace_dialog");
    dialog->FindText->setText("a");
    dialog->ReplaceText->setText("aa");

    dialog->ReplaceButton->click(); // nothing is selected
    EXPECT_EQ(ShownText(log), "a b a\na");
    // Replace works on a selected match, so Find Next has to select one first.
    dialog->FindNextButton->click();
    dialog->ReplaceButton->click();
    EXPECT_EQ(ShownText(log), "aa b a\na");
    log.undo();

    QTextCursor selection = log.textCursor();
    selection.setPosition(0);
    // Selects "a b a" and leaves out the second line.
    selection.setPosition(5, QTextCursor::KeepAnchor);
    log.setTextCursor(selection);
    dialog->ReplaceAllButton->click();
    EXPECT_EQ(ShownText(log), "aa b aa\na");
    // The selection is used up by now, so this goes through the whole document: 2 + 2 + 1 letters
    // make 5 replacements. The new text contains the one searched for, so the search has to go on
    // behind each replacement or it would not end.
    dialog->ReplaceAllButton->click();
    EXPECT_EQ(ShownText(log), "aaaa b aaaa\naa");
    // A single undo takes back all five.
    log.undo();
    EXPECT_EQ(ShownText(log), "aa b aa\na");
    dialog->FindText->setText("none");
    dialog->ReplaceAllButton->click();
    // Just the three uses of Replace All report a number; replacing a single match shows no
    // message.
    ASSERT_EQ(desktop.messages.size(), 3U);
    EXPECT_EQ(desktop.messages[0].text, "2 replacements made throughout selection");
    EXPECT_EQ(desktop.messages[1].text, "5 replacements made throughout document");
    EXPECT_EQ(desktop.messages[2].text, "0 replacements made throughout document");
}

TEST(LogEdit, KeysOpenRepeatAndCloseTheSearch) {
    TestDesktop desktop;
    LogEdit log;
    log.AddTextCommands(false);
    log.AddLines({"gun 1", "gun 2", "gun 3"});
    log.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&log));
    QTest::keyClick(&log, Qt::Key_F, Qt::ControlModifier);
    auto *dialog = log.findChild<Gui::FindDialog *>();
    ASSERT_TRUE(dialog->isVisible());
    TestDesktop::SavePicture(*dialog, "log_find_dialog");
    QTest::keyClicks(dialog->FindText, "gun");
    EXPECT_EQ(dialog->FindText->text(), "gun");
    QTest::keyClick(dialog, Qt::Key_Return);
    EXPECT_EQ(log.CaretText(), "Line: 1  Col: 1");
    EXPECT_TRUE(dialog->isVisible());
    QTest::keyClick(&log, Qt::Key_F3);
    EXPECT_EQ(log.CaretText(), "Line: 2  Col: 1");
    QTest::keyClick(&log, Qt::Key_Escape);
    EXPECT_FALSE(dialog->isVisible());
    // The search text outlives the closed dialog, so F3 can go on without opening it.
    QTest::keyClick(&log, Qt::Key_F3);
    EXPECT_EQ(log.CaretText(), "Line: 3  Col: 1");
    EXPECT_FALSE(dialog->isVisible());

    QTest::keyClick(&log, Qt::Key_F3); // it doesn't start again, but says so
    EXPECT_EQ(log.CaretText(), "Line: 3  Col: 1");
    EXPECT_TRUE(dialog->isVisible());
    EXPECT_EQ(dialog->NothingFound->text(), "Nothing found further down.");
    TestDesktop::SavePicture(*dialog, "log_find_dialog_nothing_found");
    dialog->Up->click();
    EXPECT_EQ(dialog->NothingFound->text(), "");
    dialog->FindNextButton->click();
    EXPECT_EQ(log.CaretText(), "Line: 2  Col: 1");
    EXPECT_EQ(dialog->NothingFound->text(), "");
}

TEST(LogEdit, PrintsEveryLineOnce) {
    TestDesktop desktop;
    // Prints numbered lines to a PDF and compares all its letters in order, so a line lost or
    // repeated at a page break would show. Returns the number of pages.
    const auto pages = [&desktop](int lines, double margin) {
        LogEdit log;
        std::string expected;
        for (int i = 0; i < lines; ++i) {
            const std::string line = "Shot" + std::to_string(i) + std::string(i == 5 ? 300 : 0, 'x');
            log.AddLines({line});
            expected += line;
        }
        const TempFolder folder;
        desktop.ChooseFile(folder.Path("log"));
        log.Print("Log", margin);
        const PdfFile pdf(folder.Path("log.pdf"));
        EXPECT_EQ(pdf.Letters(), expected);
        return pdf.pages.size();
    };
    EXPECT_EQ(pages(10, 0), 1u);
    const std::size_t full = pages(300, 0);
    EXPECT_GT(full, 2u);
    // A wider margin leaves less room on each page, so the same lines need more pages.
    EXPECT_GT(pages(300, 0.2), full);
}
