/*
 * A read-only panel around a `LogEdit` and a status bar that is hidden at first. Lines from a
 * logger and most calls go straight to `Log`, which does the work; a whole file comes in through a
 * `TextFile`. Shortcuts for bold, italic and underline mark the selected text.
 */
#include "gui/log/log_view_frame.h"

#include "foundation/version_info.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/controls/status_panels.h"
#include "gui/log/log_edit.h"
#include "gui/log/text_file.h"

#include <cstdint>

#include <QShortcut>
#include <QVBoxLayout>

using Gui::LogEdit;

TLogViewFrame::TLogViewFrame(QWidget *parent)
    : QWidget(parent), Log(Gui::Named<LogEdit>("Log")), StatusBar(Gui::Named<Gui::StatusPanels>("StatusBar", 1)) {
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(Log);
    layout->addWidget(StatusBar);
    setFocusProxy(Log);
    StatusBar->setSizeGripEnabled(false);
    StatusBar->hide();
    Log->SetReadOnly(true);
    SetAutoScroll(true);
    // Tab has nothing to insert in a read-only text, so it moves on to the next control of the
    // window.
    Log->setTabChangesFocus(true);

    Log->AddTextCommands(false);
    Log->AddCommand("PopupMenuPrint", "Print", {}, LogEdit::Needs::Nothing,
                    [this] { Log->Print(Utils::GetApplicationTitle(), 0); });

    AddStyleShortcut(QKeySequence::Bold, QTextFormat::FontWeight, QFont::Normal, QFont::Bold);
    AddStyleShortcut(QKeySequence::Italic, QTextFormat::FontItalic, false, true);
    AddStyleShortcut(QKeySequence::Underline, QTextFormat::TextUnderlineStyle, QTextCharFormat::NoUnderline,
                     QTextCharFormat::SingleUnderline);

    connect(Log, &LogEdit::CaretMoved, this, [this] { StatusBar->SetPanelText(0, Log->CaretText()); });
}

void TLogViewFrame::AddLines(const std::vector<std::string> &lines) { Log->AddLines(lines); }

void TLogViewFrame::UpdateLastLine(const std::string &line, int keyLength, int prefixLength) {
    Log->UpdateLastLine(line, keyLength, prefixLength);
}

void TLogViewFrame::Clear() { Log->Clear(); }

// The `TextFile` lives only for this call, since the panel never saves and needs no encoding
// later. Above 100 MB `LoadAll` asks first. A cancelled load needs no message, and a file with an
// endless line comes back as `Failed` with its own text.
void TLogViewFrame::LoadFile(const std::string &path) {
    constexpr std::int64_t AskAbove = 100 << 20;
    Gui::TextFile file;
    const Gui::TextFile::Outcome outcome = file.LoadAll(path, *Log, AskAbove, "show");
    if (outcome == Gui::TextFile::Outcome::Missing) {
        Gui::ShowWarningBox("Unable to find file:\n" + path);
    } else if (outcome == Gui::TextFile::Outcome::Failed) {
        Gui::ShowErrorBox(file.ErrorText());
    }
}

void TLogViewFrame::SetFixedPitchFont() { Log->SetFixedPitchFont(); }

// Always follows new lines even when the user has scrolled up, unlike `AtEnd`.
void TLogViewFrame::SetAutoScroll(bool autoScroll) {
    Log->SetAutoScroll(autoScroll ? LogEdit::AutoScroll::Always : LogEdit::AutoScroll::Never);
}

void TLogViewFrame::SetWordWrap(bool wordWrap) {
    Log->setLineWrapMode(wordWrap ? LogEdit::WidgetWidth : LogEdit::NoWrap);
}

void TLogViewFrame::SetStatusBarVisible(bool visible) { StatusBar->setVisible(visible); }

void TLogViewFrame::ScrollToTop() { Log->ScrollToTop(); }

void TLogViewFrame::GoToOccurrence(const std::string &text, int count) { Log->GoToOccurrence(text, count); }

/// For marking lines on the screen; the marks go nowhere else.
void TLogViewFrame::AddStyleShortcut(const QKeySequence &key, int property, int off, int on) {
    // Works only while `Log` itself has the focus, so several panels in one window don't compete
    // for the same keys.
    auto *shortcut = new QShortcut(key, Log, nullptr, nullptr, Qt::WidgetShortcut);
    connect(shortcut, &QShortcut::activated, this, [this, property, off, on] {
        // The cursor changes the document directly, so the read-only state of the control doesn't
        // prevent it.
        QTextCursor selection = Log->textCursor();
        QTextCursor end = selection;
        end.setPosition(selection.selectionEnd()); // its format is that of the last character
        QTextCharFormat format;
        // A property that isn't set reads as 0, which differs from `on`, so plain text gets the
        // style and pressing the key again takes it away. `format` holds just this property, so
        // merging it keeps the other styles.
        format.setProperty(property, end.charFormat().property(property).toInt() == on ? off : on);
        selection.mergeCharFormat(format);
    });
}
