/*
 * Shows lines of text that arrive in a stream, and lets the user search, filter, replace, copy and
 * print them. `text_` holds the whole text, while `document()` is what is on screen: the same
 * document, or a second, read-only one while a filter is on. New lines go into `waiting_`, from
 * which they reach the documents in batches, so that a flood of them doesn't hold up the window.
 * Searching, filtering, printing and handing out the document therefore add the waiting lines
 * first. Both kinds of document come on screen through `Show`, which takes them over and deletes
 * the one before unless that is `text_`.
 */
#include "gui/log/log_edit.h"

#include "foundation/text/string_utils.h"
#include "gui/base/text.h"
#include "gui/base/wait_cursor.h"
#include "gui/log/find_dialog.h"
#include "gui/log/text_pages.h"
#include "gui/reports/print_job.h"
#include "gui/reports/printer_setup.h"

#include <algorithm>
#include <optional>

#include <QAction>
#include <QFontDatabase>
#include <QKeyEvent>
#include <QMimeData>
#include <QPlainTextDocumentLayout>
#include <QPointer>
#include <QResizeEvent>
#include <QScrollBar>
#include <QTextBlock>

namespace Gui {

namespace {

/// The state of a document's last line once it stands there on its own account: then the next one starts a new line,
/// even if it is empty. The empty line of a new document isn't one.
constexpr int AddedLine = 1;

/// Some 10 ms of work.
constexpr std::size_t LinesAtOnce = 2000;

// Adds one or more lines, parted by '\n', at the end of the document. After "a\n" the last block
// is empty but marked as `AddedLine`, so that a following "b" becomes a third line and doesn't
// fill the empty one.
void AppendText(QTextDocument *document, const QString &text) {
    const QTextBlock last = document->lastBlock();
    QTextCursor cursor(document);
    cursor.movePosition(QTextCursor::End);
    cursor.beginEditBlock();
    // A block's length counts its separator, so that 1 means an empty block.
    if (last.length() > 1 || last.userState() == AddedLine) {
        cursor.insertBlock();
    }
    cursor.insertText(text, QTextCharFormat()); // not in the style of the line before
    cursor.endEditBlock();
    document->lastBlock().setUserState(AddedLine);
}

// Selects from the end back to the start of the last block and types over that, so that the line
// break before it stays. The mark is needed for a document that was empty until now: its first
// block becomes a real line, even if the text is empty.
void ReplaceLastLine(QTextDocument *document, const QString &text) {
    QTextCursor cursor(document);
    cursor.movePosition(QTextCursor::End);
    cursor.movePosition(QTextCursor::StartOfBlock, QTextCursor::KeepAnchor);
    cursor.insertText(text, QTextCharFormat());
    document->lastBlock().setUserState(AddedLine);
}

} // namespace

LogEdit::LogEdit(QWidget *parent)
    : QPlainTextEdit(parent), text_(NewDocument(font())), findDialog_(new FindDialog(this)) {
    setLineWrapMode(NoWrap);
    setContextMenuPolicy(Qt::ActionsContextMenu);
    Show(text_);
    waitingTimer_.setInterval(0); // whenever nothing else is to be done
    connect(&waitingTimer_, &QTimer::timeout, this, [this] { AddWaitingLines(LinesAtOnce); });
    connect(this, &QPlainTextEdit::cursorPositionChanged, this, &LogEdit::CaretMoved);
    connect(this, &QPlainTextEdit::selectionChanged, this, &LogEdit::CaretMoved);
    connect(this, &QPlainTextEdit::selectionChanged, this, &LogEdit::UpdateCommands);
}

void LogEdit::AddLines(const std::vector<std::string> &lines) {
    waiting_.insert(waiting_.end(), lines.begin(), lines.end());
    if (!waitingTimer_.isActive()) {
        AddWaitingLines(LinesAtOnce);
    }
}

void LogEdit::AddWaitingLines(std::size_t count) {
    if (waiting_.empty()) {
        return;
    }
    const auto end = waiting_.begin() + static_cast<std::ptrdiff_t>(std::min(count, waiting_.size()));
    QString text;
    for (auto line = waiting_.begin(); line != end; ++line) {
        text.append(q(*line)).append('\n');
    }
    // Takes off the last '\n', since `AppendText` starts the new line itself. A single empty line
    // leaves an empty text here, which still counts as a line.
    text.chop(1);
    text.remove('\r'); // quoted survey lines may end in one
    waiting_.erase(waiting_.begin(), end);
    if (waiting_.empty()) {
        waitingTimer_.stop();
    } else {
        waitingTimer_.start();
    }

    // Must be read before the text grows, as that moves the maximum away from the current value.
    const bool atEnd = isVisible() && verticalScrollBar()->value() == verticalScrollBar()->maximum();
    QTextCursor caret = textCursor();
    const int anchor = caret.anchor();
    const int position = caret.position();
    AppendText(text_, text);
    // The filtered document is a copy, so it needs the lines as well. They aren't compared with
    // the phrase: whatever arrives after filtering is shown.
    if (IsFiltered()) {
        AppendText(document(), text);
    }
    caret.setPosition(anchor); // a caret at the end of the text has moved along
    caret.setPosition(position, QTextCursor::KeepAnchor);
    const int left = horizontalScrollBar()->value();
    setTextCursor(caret);
    horizontalScrollBar()->setValue(left);
    // `ScrollToEnd` takes the caret along and so drops a selection. The other mode moves just the
    // scroll bar, and leaves the view alone if the user has scrolled up.
    if (autoScroll_ == AutoScroll::Always) {
        ScrollToEnd();
    } else if (autoScroll_ == AutoScroll::AtEnd && atEnd) {
        verticalScrollBar()->setValue(verticalScrollBar()->maximum());
    }
}

// Replaces the last line if both have the same key, the `keyLength` characters after the first
// `prefixLength`; otherwise adds a line. With 9 and 5, "12:00:02 Depth 11" takes the place of
// "12:00:01 Depth 10", while "12:00:03 Speed 4" is added. A `keyLength` below 1 replaces without
// comparing.
void LogEdit::UpdateLastLine(const std::string &line, int keyLength, int prefixLength) {
    const QString text = q(line);
    const QString last = waiting_.empty() ? text_->lastBlock().text() : q(waiting_.back());
    if (keyLength >= 1 && text.mid(prefixLength, keyLength) != last.mid(prefixLength, keyLength)) {
        return AddLines({line});
    }
    // The newest line may not have reached the document yet; then it is changed in the queue, and
    // the document's last line is an older one that must stay.
    if (!waiting_.empty()) {
        waiting_.back() = line;
        return;
    }
    ReplaceLastLine(text_, text);
    if (!IsFiltered()) {
        return;
    }
    // The filter may have left out the line that was replaced. Then the filtered view ends in some
    // other line, which is kept, and the new text goes below it.
    if (document()->lastBlock().text() == last) {
        ReplaceLastLine(document(), text);
    } else {
        AppendText(document(), text);
    }
}

void LogEdit::Clear() {
    waiting_.clear();
    waitingTimer_.stop();
    text_->clear();
    document()->clear();
}

QTextDocument *LogEdit::Document() {
    AddAllWaitingLines();
    return text_;
}

// `Clear` comes first so that lines still waiting don't turn up later behind the new text.
void LogEdit::SetText(const QString &text) {
    Clear();
    RemoveFilter();
    text_->setPlainText(text);
    text_->setModified(false);
    ScrollToTop();
}

// Takes ownership of the document. `text_` must change before `Show` is called, because `Show`
// spares the old document as long as `text_` points to it.
void LogEdit::SetDocument(QTextDocument *document) {
    Clear();
    RemoveFilter();
    text_ = document;
    Show(text_);
}

// Remembers the caller's wish apart from the actual state, since a filtered view can't be edited
// in any case. `Show` calls this again with the remembered value, which makes the text editable
// once more when the filter goes.
void LogEdit::SetReadOnly(bool readOnly) {
    readOnly_ = readOnly;
    setReadOnly(readOnly_ || IsFiltered());
    if (isReadOnly()) { // the caret and the keyboard still select
        setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::TextSelectableByKeyboard);
    }
    UpdateCommands();
}

void LogEdit::SetFixedPitchFont() {
    QFont font = this->font();
    font.setFamily(QFontDatabase::systemFont(QFontDatabase::FixedFont).family());
    font.setStyleHint(QFont::Monospace);
    font.setFixedPitch(true);
    setFont(font);
    setTabStopDistance(8 * fontMetrics().horizontalAdvance(' '));
}

void LogEdit::ScrollToTop() {
    moveCursor(QTextCursor::Start);
    // Qt reports nothing if the caret was at the start already, though the text around it may be
    // new.
    emit CaretMoved();
}

void LogEdit::ScrollToEnd() {
    const int left = horizontalScrollBar()->value(); // a long last line moves nothing sideways
    moveCursor(QTextCursor::End);
    horizontalScrollBar()->setValue(left);
    verticalScrollBar()->setValue(verticalScrollBar()->maximum());
}

// Counts from 1, in the document on screen, and takes the start of a selection: one from 12 to 20,
// in a third line that begins at 10, gives "Line: 3  Col: 3".
std::string LogEdit::CaretText() const {
    const int position = textCursor().selectionStart();
    const QTextBlock line = document()->findBlock(position);
    return Utils::StrFormat("Line: %d  Col: %d", line.blockNumber() + 1, position - line.position() + 1);
}

// Searches what is on screen, onwards from the selection, and doesn't wrap around. The hit becomes
// the selection, so that calling again finds the next one.
bool LogEdit::Find(const QString &text, QTextDocument::FindFlags options) {
    if (text.isEmpty()) {
        return false;
    }
    AddAllWaitingLines();
    const QTextCursor selection = textCursor();
    int from = selection.selectionEnd();
    if (options & QTextDocument::FindBackward) { // from the last place where a hit still ends before the selection
        // For 3 characters and a selection that starts at 10 this gives 8. Qt looks backward from
        // the character before, 7, and a hit there ends at 10. Below 1 there is no room left for a
        // hit.
        from = selection.selectionStart() - static_cast<int>(text.size()) + 1;
        if (from < 1) {
            return false;
        }
    }
    const QTextCursor hit = document()->find(text, from, options);
    if (hit.isNull()) {
        return false;
    }
    setFocus();
    setTextCursor(hit);
    ensureCursorVisible();
    return true;
}

// Each `Find` goes on from the hit before it. If there are fewer than `count`, the last one found
// stays selected. The vertical scroll bar counts in lines, so its value puts the hit's line at the
// top where the text is long enough.
void LogEdit::GoToOccurrence(const std::string &text, int count) {
    ScrollToTop();
    for (int i = 0; i < count; ++i) {
        Find(q(text), QTextDocument::FindWholeWords);
    }
    verticalScrollBar()->setValue(textCursor().block().firstLineNumber());
}

void LogEdit::Replace(const QString &text, const QString &replacement) {
    QTextCursor selection = textCursor();
    if (!isReadOnly() && selection.hasSelection() && selection.selectedText() == text) {
        selection.insertText(replacement);
    }
}

// Works within the selection, or on the whole text without one. A filtered view is read-only and
// has returned by then, so that `text_` is what the caret belongs to.
int LogEdit::ReplaceAll(const QString &text, const QString &replacement, QTextDocument::FindFlags options) {
    if (isReadOnly() || text.isEmpty()) {
        return 0;
    }
    const TWaitCursor wait;
    AddAllWaitingLines();
    const QTextCursor selection = textCursor();
    QTextCursor end(text_); // moves along with the text before it
    end.movePosition(QTextCursor::End);
    if (selection.hasSelection()) {
        end.setPosition(selection.selectionEnd());
    }
    int position = selection.hasSelection() ? selection.selectionStart() : 0;
    int count = 0;
    QTextCursor step(text_); // one step for undo
    step.beginEditBlock();
    for (;;) {
        QTextCursor hit = text_->find(text, position, options & ~QTextDocument::FindFlags(QTextDocument::FindBackward));
        // The limit shifts with each replacement. In "ab ab ab" with 0 to 5 selected, "xyz" for
        // the first "ab" moves it from 5 to 6, so the second, at 4 to 6, still counts; the third
        // ends beyond it.
        if (hit.isNull() || hit.selectionEnd() > end.position()) {
            break;
        }
        hit.insertText(replacement);
        // Goes on behind the inserted text; otherwise a replacement that contains the searched
        // text would be found again without end.
        position = hit.position();
        ++count;
    }
    step.endEditBlock();
    if (count > 0) {
        step.setPosition(position);
        setTextCursor(step);
    }
    return count;
}

// Copies the matching lines of the shown document, so that a filter on top of another narrows it
// further. An empty phrase matches nothing and leaves an empty view.
void LogEdit::ApplyFilter(const QString &phrase, bool caseSensitive) {
    const TWaitCursor wait;
    AddAllWaitingLines();
    const Qt::CaseSensitivity sensitivity = caseSensitive ? Qt::CaseSensitive : Qt::CaseInsensitive;
    QString matching;
    for (QTextBlock line = document()->begin(); line.isValid(); line = line.next()) {
        if (!phrase.isEmpty() && line.text().contains(phrase, sensitivity)) {
            matching.append(line.text()).append('\n');
        }
    }
    matching.chop(1);
    QTextDocument *filtered = NewDocument(font());
    // Without a match the new document's empty block stays unmarked, and the next line to arrive
    // fills it instead of following a blank one.
    if (!matching.isEmpty()) {
        AppendText(filtered, matching);
    }
    Show(filtered);
}

void LogEdit::RemoveFilter() {
    if (IsFiltered()) {
        Show(text_);
    }
}

void LogEdit::Print(const std::string &title, double margin) {
    const auto printer = FindChosenPrinter(this);
    if (!printer) {
        return;
    }
    PrintJob job(this, *printer, TextPages::UnitsPerInch);
    job.SetTitle(title);
    if (job.Begin()) {
        AddAllWaitingLines();
        TextPages pages(job, font(), margin);
        for (int i = 0; i < document()->blockCount(); ++i) { // by number, since lines may come and go meanwhile
            const QTextBlock line = document()->findBlockByNumber(i);
            if (!pages.AddLine(line.text(), line.textFormats())) {
                break;
            }
        }
    }
    job.Finish();
}

QAction *LogEdit::AddCommand(const char *name, const char *caption, QKeySequence shortcut, Needs needs,
                             std::function<void()> run) {
    auto *action = new QAction(caption, this);
    action->setObjectName(name);
    action->setShortcut(shortcut);
    // The shortcut works just while this control has the focus, so that other controls in the
    // window can use the same keys.
    action->setShortcutContext(Qt::WidgetShortcut);
    connect(action, &QAction::triggered, this, std::move(run));
    addAction(action);
    commands_.emplace_back(action, needs);
    UpdateCommands();
    return action;
}

void LogEdit::AddSeparator() {
    auto *separator = new QAction(this);
    separator->setSeparator(true);
    addAction(separator);
}

void LogEdit::AddTextCommands(bool forEditor) {
    AddCommand("PopupMenuFind", "Find", QKeySequence::Find, Needs::Nothing,
               [this] { findDialog_->Open(FindDialog::Purpose::Find); });
    if (forEditor) {
        AddCommand("PopupMenuReplace", "Replace", QKeySequence::Replace, Needs::Editing,
                   [this] { findDialog_->Open(FindDialog::Purpose::Replace); });
    }
    AddCommand("PopupMenuFilter", "Filter", {}, Needs::Nothing, [this] { ShowFilterPrompt(); });
    AddSeparator();
    AddCommand("PopupMenuSelectAll", "Select All", QKeySequence::SelectAll, Needs::Nothing, [this] { selectAll(); });
    AddCommand("PopupMenuCopy", "Copy", QKeySequence::Copy, Needs::Selection, [this] { copy(); });
    if (forEditor) {
        AddCommand("PopupMenuPaste", "Paste", QKeySequence::Paste, Needs::Editing, [this] { paste(); });
    }
    AddSeparator();
}

void LogEdit::CloseFindDialog() { findDialog_->close(); }

void LogEdit::ShowFilterPrompt() {
    if (const std::optional<FilterChoice> filter = AskForFilter(window())) {
        ApplyFilter(filter->phrase, filter->caseSensitive);
    } else {
        RemoveFilter();
    }
}

void LogEdit::keyPressEvent(QKeyEvent *event) {
    if (event->key() == Qt::Key_Escape && findDialog_->isVisible()) {
        return CloseFindDialog();
    }
    if (event->matches(QKeySequence::FindNext)) {
        return findDialog_->FindNext();
    }
    QPlainTextEdit::keyPressEvent(event);
}

/// For another width Qt lays out the whole text anew, which holds up the window when that is long. Lines that aren't
/// wrapped need it only where the old width would go on counting as that of the widest line.
void LogEdit::resizeEvent(QResizeEvent *event) {
    const int width = event->size().width();
    const int oldWidth = event->oldSize().width();
    const double widest = document()->documentLayout()->documentSize().width();
    // With a widest line of 800, going from 1000 to 700 needs a layout; 1000 to 900 and 700 to 600
    // don't. In those cases Qt gets an event whose old width equals the new one.
    const bool needsLayout = lineWrapMode() != NoWrap || (width < widest && widest <= oldWidth);
    QResizeEvent sameWidth(event->size(), QSize(width, event->oldSize().height()));
    QPlainTextEdit::resizeEvent(needsLayout ? event : &sameWidth);
}

/// Qt itself turns no-break spaces into blanks, so that cut and paste would change a survey line.
QMimeData *LogEdit::createMimeDataFromSelection() const {
    auto *selection = new QMimeData;
    selection->setText(textCursor().selectedText().replace(QChar::ParagraphSeparator, '\n'));
    return selection;
}

// The result has no parent until `Show` gives it one. `QPlainTextEdit` accepts only documents with
// this kind of layout.
QTextDocument *LogEdit::NewDocument(const QFont &font) {
    auto *document = new QTextDocument;
    document->setDocumentLayout(new QPlainTextDocumentLayout(document));
    document->setDefaultFont(font);
    QTextOption option = document->defaultTextOption();
    option.setWrapMode(QTextOption::NoWrap); // else the control does, and lays out the whole text anew
    document->setDefaultTextOption(option);
    document->setUndoRedoEnabled(false);
    return document;
}

void LogEdit::Show(QTextDocument *document) {
    // The control may delete its own first document within `setDocument`; the pointer is then
    // null, and the `delete` below does nothing.
    const QPointer<QTextDocument> old = this->document();
    document->setParent(this);
    setDocument(document); // ends the document that the control had made itself
    if (old != text_) {
        delete old;
    }
    SetReadOnly(readOnly_);
    ScrollToTop();
}

void LogEdit::UpdateCommands() {
    for (const auto &[action, needs] : commands_) {
        action->setEnabled(needs == Needs::Nothing || (needs == Needs::Editing && !isReadOnly()) ||
                           (needs == Needs::Selection && textCursor().hasSelection()));
    }
}

} // namespace Gui
