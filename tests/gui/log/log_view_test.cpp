/*
 * Checks the text editor that Gui::EditTextFile opens, and the log view it is built on, by
 * comparing files byte for byte before and after. A typical test writes a file, opens it, types at
 * the start, queues the answers to the coming questions in TestDesktop, then closes or saves and
 * reads the file again. Answers have to be queued before the action that asks. A view that closes
 * frees itself by deferred deletion, so its pointer is of no use after a successful close, unless
 * SetFreeOnClose(false) was called.
 */
#include "foundation/files/file_utils.h"
#include "gui/base/text.h"
#include "gui/controls/status_panels.h"
#include "gui/log/log_edit.h"
#include "gui/log/log_view.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_desktop.h"

#include <chrono>
#include <filesystem>

#include <QAction>
#include <QPointer>
#include <QScrollBar>
#include <gtest/gtest.h>

using App::MessageResult;

namespace {

// Types at the start of the text.
void Type(TLogView &view, const std::string &text) {
    view.MainLog->moveCursor(QTextCursor::Start);
    QTest::keyClicks(view.MainLog, q(text));
}

// Counts calls rather than noting that one came, so a test can tell an observer that is told twice
// at one closing.
struct ClosedCount : TLogViewObserver {
    int count = 0;
    void OnLogViewClosed() override { ++count; }
};

// Writes two bytes for a code unit: U+00B0 becomes B0 00, or 00 B0 in big endian. A character
// beyond U+FFFF is already two units in the string and needs no care here. The byte order mark is
// left to the caller.
std::string Utf16(const std::u16string &text, bool bigEndian) {
    std::string bytes;
    for (const char16_t unit : text) {
        bytes += static_cast<char>(bigEndian ? unit >> 8 : unit & 0xFF);
        bytes += static_cast<char>(bigEndian ? unit & 0xFF : unit >> 8);
    }
    return bytes;
}

} // namespace

TEST(TextEditor, WritesAFileBackInItsOwnForm) {
    // A std::string made from a plain literal ends at the first zero byte, so the case with zero
    // bytes gives its length. The last case relies on that cut: a mark and the single byte of "a"
    // remain, which is half a code unit. Its literal is split because \xFE would otherwise take
    // the "a" as one more hex digit.
    const struct {
        const char *what;
        std::string before;
        std::string after; // with an "X" typed in front; empty for a file that opens read-only
    } cases[] = {
        {"Linux", "one\n\ntwo\n", "Xone\n\ntwo\n"},
        {"Windows, without a last line end", "one\r\ntwo", "Xone\r\ntwo"},
        {"old Mac", "one\rtwo\r", "Xone\rtwo\r"},
        {"empty", "", "X"},
        {"tabs, form feeds and outer blanks", " a\t\f b \n", "X a\t\f b \n"},
        {"UTF-8", "50\u00B0 N \u2192\n", "X50\u00B0 N \u2192\n"},
        {"UTF-8 with a mark", "\xEF\xBB\xBFone\r\n", "\xEF\xBB\xBFXone\r\n"},
        {"Windows-1252 with an unused byte and a no-break space", "\xC5\x81\xA0\x80\r\n", "X\xC5\x81\xA0\x80\r\n"},
        {"UTF-16", "\xFF\xFE" + Utf16(u"50\u00B0\r\n", false), "\xFF\xFE" + Utf16(u"X50\u00B0\r\n", false)},
        {"UTF-16, big endian", "\xFE\xFF" + Utf16(u"a\U0001F30D\n", true), "\xFE\xFF" + Utf16(u"Xa\U0001F30D\n", true)},
        {"zero bytes", std::string("a\0b\n", 4), std::string("Xa\0b\n", 5)},
        {"mixed line ends", "one\r\ntwo\n", ""},
        {"a stray carriage return", "one\r\r\ntwo\r\n", ""},
        {"a paragraph separator", "one\u2029two\n", ""},
        {"a mark and bytes that are no UTF-8", "\xEF\xBB\xBFone\xFF\n", ""},
        {"half a UTF-16 character",
         "\xFF\xFE"
         "a\0b",
         ""},
    };
    // A new desktop and folder for each case keep messages and files of one case out of the next.
    for (const auto &[what, before, after] : cases) {
        SCOPED_TRACE(what);
        TestDesktop desktop;
        const TempFolder folder;
        const std::string path = folder.Write("a.txt", before);
        const QPointer<TLogView> view = Gui::EditTextFile(nullptr, path);
        ASSERT_TRUE(view);
        // An empty "after" stands for a file that has to open read-only. Status panel 1 has a text
        // for just those files and stays empty for the ones that can be edited.
        EXPECT_EQ(view->MainLog->isReadOnly(), after.empty());
        EXPECT_EQ(view->StatusBar->GetPanelText(1).empty(), !after.empty());
        // Typing has no effect in a read-only view, so this step can serve both kinds of file.
        Type(*view, "X");
        if (!after.empty()) {
            desktop.Answer(MessageResult::Yes);
        } else {
            // Nothing has changed here, so no answer is queued for the closing. Save from the menu
            // has to end in a single message and leave the bytes alone.
            view->MainLog->selectAll();
            view->MainLog->findChild<QAction *>("PopupMenuSave")->trigger();
            EXPECT_EQ(desktop.messages.size(), 1u);
        }
        EXPECT_TRUE(view->close());
        EXPECT_EQ(folder.Read("a.txt"), after.empty() ? before : after);
        // Deferred deletions wait for the event loop, which this test never returns to. Sending
        // them by hand destroys the view, and the QPointer turns null.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        EXPECT_FALSE(view);
    }
}

TEST(TextEditor, AsksBeforeItLosesChanges) {
    TestDesktop desktop;
    const TempFolder folder;
    const std::string path = folder.Write("a.txt", "one\n");
    TLogView *view = Gui::EditTextFile(nullptr, path);
    Type(*view, "X");
    // Cancel has to stop the closing and keep the typed text; the steps below go on with the same
    // view.
    desktop.Answer(MessageResult::Cancel);
    EXPECT_FALSE(view->close());
    EXPECT_TRUE(view->isVisible());

    // Opening another file asks, too.
    QAction *open = view->MainLog->findChild<QAction *>("PopupMenuOpen");
    // A Cancel here ends the opening before a file is chosen, so no file dialog has to be
    // prepared.
    desktop.Answer(MessageResult::Cancel);
    open->trigger();
    EXPECT_EQ(view->MainLog->toPlainText(), "Xone\n");

    // No lets the window close and drops the change, so the file still has its first content.
    desktop.Answer(MessageResult::No);
    EXPECT_TRUE(view->close());
    EXPECT_EQ(folder.Read("a.txt"), "one\n");
    for (const auto &message : desktop.messages) {
        EXPECT_TRUE(message.text.ends_with("Save changes?")) << message.text;
    }
}

TEST(TextEditor, CutAndPasteChangeNothing) {
    const TempFolder folder;
    // The no-break spaces and the CRLF line ends are what could get lost on the way through the
    // document and the clipboard.
    const std::string text = "V \xA0 1\r\nV \xA0 2\r\n";
    TLogView *view = Gui::EditTextFile(nullptr, folder.Write("a.p190", text));
    ASSERT_TRUE(QTest::qWaitForWindowActive(view));
    // Select all, cut, paste, then two undos that take back the paste and the cut, then save. The
    // second round leaves out the undos, so the text saved there is the pasted one.
    for (const Qt::Key key : {Qt::Key_A, Qt::Key_X, Qt::Key_V, Qt::Key_Z, Qt::Key_Z, Qt::Key_S}) {
        QTest::keyClick(view->MainLog, key, Qt::ControlModifier);
    }
    EXPECT_EQ(folder.Read("a.p190"), text);
    for (const Qt::Key key : {Qt::Key_A, Qt::Key_X, Qt::Key_V, Qt::Key_S}) {
        QTest::keyClick(view->MainLog, key, Qt::ControlModifier);
    }
    EXPECT_EQ(folder.Read("a.p190"), text);
    EXPECT_TRUE(view->close());
}

TEST(TextEditor, SavesAllLinesWhileAFilterHidesSome) {
    const TempFolder folder;
    const std::string path = folder.Write("a.txt", "one\ntwo\n");
    TLogView *view = Gui::EditTextFile(nullptr, path);
    ASSERT_TRUE(QTest::qWaitForWindowActive(view));
    Type(*view, "X");
    // The filter hides "Xone", the very line that was changed. Saving has to take the whole
    // document and not the visible part.
    view->MainLog->ApplyFilter("two", false);
    QTest::keyClick(view->MainLog, Qt::Key_S, Qt::ControlModifier);
    EXPECT_EQ(folder.Read("a.txt"), "Xone\ntwo\n");
    EXPECT_TRUE(view->close()); // saved, so nothing is asked
}

TEST(TextEditor, RefusesWhatTheEncodingCannotHold) {
    TestDesktop desktop;
    const TempFolder folder;
    TLogView *view = Gui::EditTextFile(nullptr, folder.Write("a.txt", "\xC5rctic\n"));
    // The lone C5 byte made the editor read the file as Windows-1252, which has no byte for
    // U+2192.
    view->MainLog->insertPlainText(q("\u2192 "));
    desktop.Answer(MessageResult::Yes);
    EXPECT_FALSE(view->close());
    // The first message is the question whether to save, the second the refusal. A failed save has
    // to stop the closing, or the text would be lost.
    ASSERT_EQ(desktop.messages.size(), 2U);
    EXPECT_EQ(desktop.messages[1].text,
              "The file's encoding, Windows-1252, has no place for a character in line 1:\n\n\u2192 Årctic");
    EXPECT_EQ(folder.Read("a.txt"), "\xC5rctic\n");
    EXPECT_TRUE(view->MainLog->Document()->isModified());
    // The document still counts as modified, so the second closing asks again and needs an answer
    // of its own.
    desktop.Answer(MessageResult::No);
    EXPECT_TRUE(view->close());
}

TEST(TextEditor, MakesAMissingFile) {
    TestDesktop desktop;
    const TempFolder folder;
    // In the second round the file comes into being between opening and saving, which has to lead
    // to one more question.
    for (const bool madeMeanwhile : {false, true}) {
        const std::string path = folder.Path(madeMeanwhile ? "b.txt" : "a.txt");
        TLogView *view = Gui::EditTextFile(nullptr, path);
        // Both rounds use the same desktop and its messages pile up, so the newest one is looked
        // at.
        EXPECT_EQ(desktop.messages.back().text, "Unable to find file: " + path);
        Type(*view, "new");
        // One undo has to take back the three typed letters together. The redo brings them back,
        // and they are the 3 bytes that the size check expects.
        view->MainLog->undo();
        EXPECT_EQ(view->MainLog->toPlainText(), "");
        view->MainLog->redo();
        if (madeMeanwhile) {
            folder.Write("b.txt", "by another program");
        }
        desktop.Answer(MessageResult::Yes); // save
        if (madeMeanwhile) {
            desktop.Answer(MessageResult::Yes); // and overwrite
        }
        EXPECT_TRUE(view->close());
        EXPECT_EQ(Utils::GetFileAttr(path).size, 3);
    }
}

TEST(TextEditor, OffersAnotherNameWhenItCannotWrite) {
    TestDesktop desktop;
    const TempFolder folder;
    const std::string path = folder.Write("sub/a.log", "one\n");
    TLogView *view = Gui::EditTextFile(nullptr, path);
    Type(*view, "X");
    // Without its folder the file can't be written at its old path, so a Yes to saving leads on to
    // a file dialog.
    std::filesystem::remove_all(folder.Path("sub"));
    desktop.Answer(MessageResult::Yes);
    // Cancelling the dialog means that nothing was saved: the view stays open, and its text still
    // counts as modified.
    desktop.CancelFileDialog();
    EXPECT_FALSE(view->close());
    EXPECT_TRUE(view->MainLog->Document()->isModified());
    desktop.Answer(MessageResult::Yes);
    // The name is given without an extension; the new file gets .log from the one that was opened.
    desktop.ChooseFile(folder.Path("b"));
    EXPECT_TRUE(view->close());
    EXPECT_EQ(folder.Read("b.log"), "Xone\n");
}

TEST(TextEditor, AsksBeforeItOverwritesWhatAnotherProgramWrote) {
    TestDesktop desktop;
    const TempFolder folder;
    const std::string path = folder.Write("a.txt", "one\n");
    // Both contents are 4 bytes long, so the size can't give the change away. Moving the time back
    // an hour before opening makes sure that the later write has a different time, even on a file
    // system with coarse time stamps.
    std::filesystem::last_write_time(path, std::filesystem::last_write_time(path) - std::chrono::hours(1));
    TLogView *view = Gui::EditTextFile(nullptr, path);
    Type(*view, "X");
    folder.Write("a.txt", "two\n");
    desktop.Answer(MessageResult::Yes); // save
    // Declining to overwrite leads to the choice of another name. With that cancelled too, the
    // closing fails and the other program's text stays.
    desktop.Answer(MessageResult::No);  // but don't overwrite
    desktop.CancelFileDialog();
    EXPECT_FALSE(view->close());
    EXPECT_EQ(folder.Read("a.txt"), "two\n");
    desktop.Answer(MessageResult::No);
    EXPECT_TRUE(view->close());
}

TEST(TextEditor, SaveAsForcesTheExtensionAndAsksBeforeOverwriting) {
    const struct {
        const char *current;
        const char *filter; // empty: the one that the dialog proposes
        const char *typed;
        const char *written;
    } cases[] = {
        {"a.txt", "", "b", "b.txt"},
        {"a.txt", "", "b.csv", "b.txt"},
        {"a.log", "", "b", "b.log"},
        {"line.p190", "", "b.p190", "b.p190"},
        {"a.txt", "All Files (*)", "b.csv", "b.csv"},
    };
    for (const auto &[current, filter, typed, written] : cases) {
        SCOPED_TRACE(typed);
        TestDesktop desktop;
        const TempFolder folder;
        TLogView *view = Gui::EditTextFile(nullptr, folder.Write(current, "one\n"));
        // The target is there beforehand, so both attempts below meet the question about
        // overwriting.
        folder.Write(written, "old");
        QAction *saveAs = view->MainLog->findChild<QAction *>("PopupMenuSaveAs");
        const std::string path = folder.Path(typed);
        // This runs later, inside the dialog, and twice, so it holds its own copies of the path
        // and the filter.
        const auto choose = [path, filter = std::string(filter)](QFileDialog &dialog) {
            if (!filter.empty()) {
                dialog.selectNameFilter(q(filter));
            }
            // The object name belongs to the dialog that Qt draws itself; a native dialog has no
            // such child.
            dialog.findChild<QLineEdit *>("fileNameEdit")->setText(q(path));
            // QFileDialog declares accept as protected, QDialog as public. The call is virtual, so
            // QFileDialog's own version still runs.
            static_cast<QDialog &>(dialog).accept();
        };
        desktop.Use<QFileDialog>("the save dialog", choose);
        desktop.Answer(MessageResult::No);
        saveAs->trigger();
        // After a No, neither the file nor the view's title may have changed; the title follows in
        // the second attempt, once the text is written.
        EXPECT_EQ(folder.Read(written), "old");
        EXPECT_EQ(s(view->windowTitle()), folder.Path(current));

        desktop.Use<QFileDialog>("the save dialog", choose);
        desktop.Answer(MessageResult::Yes);
        saveAs->trigger();
        EXPECT_EQ(folder.Read(written), "one\n");
        EXPECT_EQ(s(view->windowTitle()), folder.Path(written));
        EXPECT_EQ(desktop.messages.back().text, folder.Path(written) + "\n\nOverwrite existing file?");
        view->close();
    }
}

TEST(LogView, TellsItsObserversAndMayStayAlive) {
    ClosedCount once, twice, none;
    auto *view = new TLogView(nullptr);
    const auto logger = App::CreateLogViewLogger(*view, false);
    view->AddObserver(&once);
    view->AddObserver(&twice);
    // Added twice, an observer is told twice: two closings give 4 calls here and 2 for the one
    // that was added once.
    view->AddObserver(&twice);
    view->AddObserver(&none);
    view->RemoveObserver(&none);
    // Removing an observer that is no longer in the list has to do nothing.
    view->RemoveObserver(&none);
    view->SetFreeOnClose(false);
    view->show();
    EXPECT_TRUE(view->close());
    EXPECT_FALSE(view->isVisible());
    // A view that is closed but not freed still takes lines and shows them when it is opened
    // again.
    view->AddLine("hidden");
    view->show();
    EXPECT_EQ(view->MainLog->toPlainText(), "hidden");

    view->SetFreeOnClose(true);
    EXPECT_TRUE(view->close());
    EXPECT_EQ(once.count, 2);
    EXPECT_EQ(twice.count, 4);
    EXPECT_EQ(none.count, 0);
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    // The logger outlives its view, which the line above has destroyed, and has to drop the
    // message instead of reaching for the view.
    logger->Info("nobody listens");
}

TEST(LogView, LoadsFilesAndFollowsNewLines) {
    const TempFolder folder;
    TLogView view(nullptr, folder.Path("old.txt"));
    // This view lives on the stack, so it must not delete itself when it closes.
    view.setAttribute(Qt::WA_DeleteOnClose, false);
    view.setWindowTitle("Report: " + q(folder.Path("old.txt")));
    view.SetReadOnly(true);
    // A failed load has to leave the title alone. A successful one replaces just the path in it,
    // and the words in front stay.
    EXPECT_EQ(view.LoadFile(folder.Path("none.txt")), Gui::TextFile::Outcome::Missing);
    EXPECT_EQ(s(view.windowTitle()), "Report: " + folder.Path("old.txt"));
    EXPECT_EQ(view.LoadFile(folder.Write("new.txt", "one\ntwo")), Gui::TextFile::Outcome::Loaded);
    EXPECT_EQ(s(view.windowTitle()), "Report: " + folder.Path("new.txt"));
    EXPECT_TRUE(view.MainLog->isReadOnly());

    view.show();
    for (int i = 0; i < 100; ++i) {
        view.AddLine("P190 H" + std::to_string(i));
    }
    EXPECT_EQ(view.MainLog->verticalScrollBar()->value(), view.MainLog->verticalScrollBar()->maximum());
    // Following the end depends on where the user is: at the bottom, new lines pull the view
    // along, but once it is scrolled up a new line must not move it.
    view.ScrollToTop();
    view.AddLine("last");
    EXPECT_EQ(view.MainLog->verticalScrollBar()->value(), 0);
    TestDesktop::SavePicture(view, "log_view");
    view.resize(1, 1);
    TestDesktop::SavePicture(view, "log_view_smallest");
}
