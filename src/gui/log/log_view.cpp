/*
 * Shows text in one of two controls that share a layout: `MainLog`, which holds an editable
 * document, and `LargeText`, for files above 8 MB or with an endless line. Which of them is hidden
 * is the record of the mode. `ShowFile` tries `MainLog` first and falls back to `LargeText`;
 * `EditLargeText` and `OnReadFailed` lead back through `LoadAll`, and loads into `MainLog` end in
 * `Finish`. `file_` keeps what saving needs to know about the loaded file, so it has to change
 * together with the text. `FinishEditing` stands before whatever would lose changes: closing for
 * good and opening another file.
 */
#include "gui/log/log_view.h"

#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/forms.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/controls/popup_commands.h"
#include "gui/controls/status_panels.h"
#include "gui/log/large_text_view.h"
#include "gui/log/log_edit.h"

#include <algorithm>
#include <array>
#include <cstdint>

#include <QAction>
#include <QCloseEvent>
#include <QFileDialog>
#include <QTextBlock>
#include <QVBoxLayout>

using App::MessageButtons;
using App::MessageResult;
using Gui::LargeTextView;
using Gui::LogEdit;
using Gui::PopupCommands;
using Gui::TextFile;

namespace {

// `AskForPath` uses the position of an entry here as an index into `FilterExtensions`, so both
// need the same order and the same number of entries.
constexpr char FileFilter[] = "Text Files|*.txt|Log Files|*.log|All Files|*.*|";
/// What each entry of the filter makes of a chosen name; the last one leaves it alone.
constexpr std::array<const char *, 3> FilterExtensions = {"txt", "log", ""};

constexpr double PrintMargin = 0.1;

/// Bytes. What is larger would take more than about a second to load.
constexpr std::int64_t LargestLoadedAtOnce = 8 << 20;

} // namespace

TLogView::TLogView(QWidget *owner, const std::string &path)
    : QWidget(owner, Qt::Window), MainLog(Gui::Named<LogEdit>("MainLog")),
      LargeText(Gui::Named<LargeTextView>("LargeText")), StatusBar(Gui::Named<Gui::StatusPanels>("StatusBar", 2)),
      fileName_(path) {
    setObjectName("LogView");
    setWindowTitle("LogView");
    setAttribute(Qt::WA_DeleteOnClose);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(MainLog);
    layout->addWidget(LargeText);
    layout->addWidget(StatusBar);
    setFocusProxy(MainLog);
    MainLog->setFrameShape(QFrame::NoFrame);
    MainLog->SetFixedPitchFont();
    MainLog->SetAutoScroll(LogEdit::AutoScroll::AtEnd);
    LargeText->setFrameShape(QFrame::NoFrame);
    // Read after `SetFixedPitchFont`, so that both controls have the same font.
    LargeText->setFont(MainLog->font());
    // Without this explicit call, showing the window would show both controls. It also makes
    // `IsLarge` false from the start.
    LargeText->hide();
    StatusBar->SetPanelWidth(0, 160);
    setMinimumSize(320, 120);
    resize(752, 308);
    // These two set `saveCommand_` and `editCommand_`, which have no value before and which
    // `SetReadOnly` and `SetAskToSave` use unchecked.
    AddCommands();
    AddLargeTextCommands();

    const auto showCaret = [this] {
        StatusBar->SetPanelText(0, IsLarge() ? LargeText->CaretText() : MainLog->CaretText());
    };
    showCaret();
    connect(MainLog, &LogEdit::CaretMoved, this, showCaret);
    connect(LargeText, &LargeTextView::CaretMoved, this, showCaret);
}

// The callbacks read `fileName_` when they run, so the print title follows Open and Save As. Save
// stays hidden until `SetAskToSave` makes the window an editor.
void TLogView::AddCommands() {
    using Needs = LogEdit::Needs;
    MainLog->AddTextCommands(true);
    MainLog->AddCommand("PopupMenuPrint", "Print", QKeySequence::Print, Needs::Nothing,
                        [this] { MainLog->Print(fileName_, PrintMargin); });
    saveCommand_ = MainLog->AddCommand("PopupMenuSave", "Save", QKeySequence::Save, Needs::Nothing, [this] { Save(); });
    saveCommand_->setVisible(false);
    MainLog->AddCommand("PopupMenuSaveAs", "Save As", QKeySequence::SaveAs, Needs::Nothing, [this] { SaveAs(); });
    MainLog->AddCommand("PopupMenuOpen", "Open", QKeySequence::Open, Needs::Nothing, [this] { Open(); });
    MainLog->AddSeparator();
    MainLog->AddCommand("PopupMenuClose", "Close", {}, Needs::Nothing, [this] { close(); });
}

void TLogView::AddLargeTextCommands() {
    PopupCommands menu(LargeText, "PopupMenu");
    editCommand_ = menu.Add("Edit", "Edit", [this] { EditLargeText(); });
    menu.Add(
        "Print", "Print", [this] { LargeText->Print(fileName_, PrintMargin); }, QKeySequence::Print);
    menu.Add(
        "SaveAs", "Save As", [this] { SaveLargeTextAs(); }, QKeySequence::SaveAs);
    menu.Add(
        "Open", "Open", [this] { Open(); }, QKeySequence::Open);
    menu.AddSeparator();
    menu.Add("Close", "Close", [this] { close(); });
    // Queued, because the slot may hide and close `LargeText`, which must not happen while that
    // control is still handling the event that sent the signal. A read failure is likewise handled
    // only after the running code has returned to the event loop.
    connect(LargeText, &LargeTextView::EditingWanted, this, &TLogView::EditLargeText, Qt::QueuedConnection);
    connect(LargeText, &LargeTextView::ReadFailed, this, &TLogView::OnReadFailed, Qt::QueuedConnection);
}

// `isVisible` won't do here: it is false for both controls while the window itself isn't shown, as
// when `EditTextFile` loads the file.
bool TLogView::IsLarge() const { return !LargeText->isHidden(); }

// Switches the mode, and with it the focus and the focus proxy. Nothing happens when the mode is
// already right, so the focus isn't taken from elsewhere.
void TLogView::ShowLargeText(bool show) {
    if (show == IsLarge()) {
        return;
    }
    MainLog->setHidden(show);
    LargeText->setVisible(show);
    QWidget *text = show ? static_cast<QWidget *>(LargeText) : MainLog;
    setFocusProxy(text);
    text->setFocus();
    if (!show) {
        LargeText->Close();
    }
}

void TLogView::AddLines(const std::vector<std::string> &lines) { MainLog->AddLines(lines); }

void TLogView::UpdateLastLine(const std::string &line, int keyLength, int prefixLength) {
    MainLog->UpdateLastLine(line, keyLength, prefixLength);
}

void TLogView::PlaceAt(int top, int left) {
    move(left, top);
    Gui::KeepFormInWorkArea(this);
}

void TLogView::Clear() { MainLog->Clear(); }

void TLogView::ScrollToTop() { MainLog->ScrollToTop(); }

void TLogView::ScrollToEnd() {
    if (IsLarge()) {
        LargeText->GoToEnd();
    } else {
        MainLog->ScrollToEnd();
    }
}

// Puts the new path in place of the old one within the title: "Log a.txt" becomes "Log b.txt".
// Title and old name are read first, as `ShowFile` overwrites `fileName_`. Without an old name the
// title stays.
TextFile::Outcome TLogView::LoadFile(const std::string &path) {
    const std::string caption = s(windowTitle());
    const std::string oldName = fileName_;
    const TextFile::Outcome outcome = ShowFile(path);
    if (outcome == TextFile::Outcome::Loaded) {
        setWindowTitle(q(oldName.empty() ? caption : Utils::ReplaceText(caption, oldName, path, false)));
    }
    return outcome;
}

// The caller's wish is kept apart from the file's own state: after `SetReadOnly(false)`, a file
// with mixed line ends still can't be edited. `Finish` calls this again for each loaded file.
void TLogView::SetReadOnly(bool readOnly) {
    readOnly_ = readOnly;
    editCommand_->setVisible(!readOnly);
    MainLog->SetReadOnly(readOnly || file_.IsReadOnly());
}

void TLogView::SetAskToSave(bool ask) {
    askToSave_ = ask;
    saveCommand_->setVisible(ask);
    // Needed for a text that didn't come from a file, as `Finish` has not switched undo on for it.
    // Switching `ask` off leaves the history on.
    if (ask) {
        MainLog->Document()->setUndoRedoEnabled(true);
    }
}

// Takes out one entry, so an observer that was added twice is still told once. An unknown one is
// ignored.
void TLogView::RemoveObserver(TLogViewObserver *observer) {
    const auto found = std::find(observers_.begin(), observers_.end(), observer);
    if (found != observers_.end()) {
        observers_.erase(found);
    }
}

// A window that is only hidden keeps its text, so nothing is asked and `lifetime_` goes on.
// Observers are told in both cases, but not when the user cancels.
void TLogView::closeEvent(QCloseEvent *event) {
    const bool ends = testAttribute(Qt::WA_DeleteOnClose);
    if (ends && !FinishEditing()) {
        return event->ignore();
    }
    MainLog->CloseFindDialog();
    LargeText->CloseFindDialog();
    if (ends) {
        lifetime_.End();
    }
    const std::vector<TLogViewObserver *> observers = observers_; // they may remove themselves
    for (TLogViewObserver *observer : observers) {
        observer->OnLogViewClosed();
    }
    event->accept();
}

/// Shows the file's text and makes it the window's file.
TextFile::Outcome TLogView::ShowFile(const std::string &path) {
    const TextFile::Outcome outcome = file_.Load(path, *MainLog, LargestLoadedAtOnce);
    if (outcome != TextFile::Outcome::TooLarge && outcome != TextFile::Outcome::EndlessLine) {
        return Finish(outcome, path);
    }
    // Nothing of the previous file may stay behind: the empty text counts as unmodified, so that
    // `FinishEditing` has nothing to ask while `LargeText` is in use, and `file_` forgets the old
    // encoding and read-only state.
    MainLog->SetText({});
    file_ = {};
    fileName_ = path;
    ShowLargeText(true);
    LargeText->ShowFile(path);
    StatusBar->SetPanelText(1, readOnly_ ? "" : "Large file: to change it, choose Edit in the menu, or type");
    // The file is only being shown at this point. A failure to read it arrives later, in
    // `OnReadFailed`.
    return TextFile::Outcome::Loaded;
}

// Unless the text was loaded, the mode, the name and the old text stay as they are. Only `Failed`
// is reported here; a missing file is left to the callers, who word it differently.
TextFile::Outcome TLogView::Finish(TextFile::Outcome outcome, const std::string &path) {
    if (outcome == TextFile::Outcome::Failed) {
        Gui::ShowErrorBox(file_.ErrorText());
    }
    if (outcome != TextFile::Outcome::Loaded) {
        return outcome;
    }
    ShowLargeText(false);
    fileName_ = path;
    // Undo is a setting of the document, and loading has put in a new one.
    MainLog->Document()->setUndoRedoEnabled(true);
    SetReadOnly(readOnly_);
    StatusBar->SetPanelText(1, file_.IsReadOnly() ? "Read-only: mixed line ends, or characters that saving would change"
                                                  : "");
    return outcome;
}

/// Some files can only be shown as a whole, such as those in UTF-16.
void TLogView::OnReadFailed(const std::string &reason) {
    // Part of the file can be read, so it stays on view.
    if (!LargeText->IsEmpty()) {
        Gui::ShowErrorBox(reason);
        return;
    }
    const TextFile::Outcome outcome = file_.LoadAll(fileName_, *MainLog, LargestLoadedAtOnce, "show");
    if (outcome == TextFile::Outcome::Missing) {
        Gui::ShowErrorBox(reason);
    }
    // There is nothing to show, so the window goes. `ShowFile` has emptied `MainLog`, so closing
    // doesn't ask about changes.
    if (Finish(outcome, fileName_) != TextFile::Outcome::Loaded) {
        close();
    }
}

void TLogView::EditLargeText() {
    // The menu entry is hidden in this case, but `EditingWanted` still arrives.
    if (readOnly_) {
        return;
    }
    // Has to be read before `Finish` closes `LargeText`.
    const int line = LargeText->CaretLine();
    const TextFile::Outcome outcome = file_.LoadAll(fileName_, *MainLog, LargestLoadedAtOnce, "edit");
    if (Finish(outcome, fileName_) == TextFile::Outcome::Loaded && line > 0) {
        MainLog->setTextCursor(QTextCursor(MainLog->document()->findBlockByNumber(line - 1)));
        MainLog->centerCursor();
    }
}

void TLogView::Open() {
    if (!FinishEditing()) {
        return;
    }
    std::string path = fileName_;
    if (!Gui::ShowOpenFileDialog({.Title = "Open File", .Filter = FileFilter}, path)) {
        return;
    }
    const TextFile::Outcome outcome = ShowFile(path);
    if (outcome == TextFile::Outcome::Loaded) {
        setWindowTitle(q(path));
        // From here on the window is an editor, even if it began as a plain log, unless its owner
        // wants it read-only.
        SetAskToSave(!readOnly_);
    } else if (outcome == TextFile::Outcome::Missing) {
        Gui::ShowErrorBox("Unable to open file:\n\n" + path);
    }
}

// Checks the encoding first, so that nobody chooses a name for a text that can't be written.
// Without a name, or when writing fails, it goes on to Save As; its result is true only after a
// successful write.
bool TLogView::Save() {
    if (!CanBeSaved()) {
        return false;
    }
    if (!fileName_.empty() && file_.HasChangedOnDisk(fileName_) &&
        Gui::ShowWarningBox(fileName_ + "\n\nAnother program has changed this file since it was opened. Overwrite it?",
                            MessageButtons::YesNo) != MessageResult::Yes) {
        return SaveAs();
    }
    return (!fileName_.empty() && SaveTo(fileName_)) || SaveAs();
}

std::string TLogView::AskForPath() {
    QFileDialog dialog(this, "Save File");
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    // The dialog would ask about the name as typed. The extension may still change below, so the
    // question is asked there, for the final path.
    dialog.setOption(QFileDialog::DontConfirmOverwrite);
    Gui::SetDialogFilter(dialog, FileFilter);
    Gui::SetDialogFolderAndFileName(dialog, fileName_, {});
    // The search leaves out the last entry and returns its position when nothing matches: "log"
    // gives 1, "cfg" gives 2, which is All Files. A text without a name starts at 0.
    const auto extension = std::find(FilterExtensions.begin(), FilterExtensions.end() - 1,
                                     fileName_.empty() ? "txt" : Utils::ExtractFileExtNoDot(fileName_));
    dialog.selectNameFilter(dialog.nameFilters().at(extension - FilterExtensions.begin()));
    if (dialog.exec() != QDialog::Accepted || dialog.selectedFiles().isEmpty()) {
        return {};
    }

    std::string path = s(dialog.selectedFiles().first());
    const std::string forced =
        FilterExtensions.at(static_cast<std::size_t>(dialog.nameFilters().indexOf(dialog.selectedNameFilter())));
    // With Log Files chosen, "notes.md" becomes "notes.log"; All Files has an empty extension and
    // keeps the name.
    if (!forced.empty()) {
        path = Utils::ChangeFileExt(path, forced);
    }
    const bool mayWrite = !Utils::FileExists(path) || Gui::ShowWarningBox(path + "\n\nOverwrite existing file?",
                                                                          MessageButtons::YesNo) == MessageResult::Yes;
    return mayWrite ? path : "";
}

// `LargeText` writes the copy itself. `file_` was reset when the large file was shown and has no
// part in this.
void TLogView::SaveLargeTextAs() {
    const std::string path = AskForPath();
    if (!path.empty() && LargeText->SaveAs(path)) {
        fileName_ = path;
        setWindowTitle(q(path));
    }
}

bool TLogView::SaveAs() {
    const std::string path = CanBeSaved() ? AskForPath() : "";
    if (path.empty() || !SaveTo(path)) {
        return false;
    }
    // Changed only after the write, so a failed one leaves the window with its old file.
    fileName_ = path;
    setWindowTitle(q(path));
    return true;
}

// Takes `Document()` and not the shown document, so lines hidden by a filter are saved too.
bool TLogView::SaveTo(const std::string &path) {
    if (!file_.Save(path, *MainLog->Document())) {
        Gui::ShowErrorBox(file_.ErrorText());
        return false;
    }
    MainLog->Document()->setModified(false);
    return true;
}

bool TLogView::CanBeSaved() {
    if (file_.CanHold(*MainLog->Document())) {
        return true;
    }
    Gui::ShowErrorBox(file_.ErrorText());
    return false;
}

// Without `askToSave_` a log may be full of new lines and still close silently. Answering No
// changes nothing yet: the text stays until it is replaced or the window ends.
bool TLogView::FinishEditing() {
    if (!askToSave_ || !MainLog->Document()->isModified()) {
        return true;
    }
    raise();
    activateWindow();
    // By name: several edited texts may be closed at once.
    const std::string question = (fileName_.empty() ? "" : fileName_ + "\n\n") + "Save changes?";
    const MessageResult answer = Gui::ShowWarningBox(question, MessageButtons::YesNoCancel);
    // Yes counts only when the text was really written: cancelling Save As also stops the closing
    // or opening.
    return answer == MessageResult::No || (answer == MessageResult::Yes && Save());
}

namespace Gui {

// A missing file still gets a window, empty and with the path as its name, so that Save creates
// the file. After another failure the window, which was never shown, is deleted directly.
TLogView *EditTextFile(QWidget *owner, const std::string &path) {
    auto *view = new TLogView(owner, path);
    view->setWindowTitle(q(path));
    const TextFile::Outcome outcome = view->LoadFile(path);
    if (outcome == TextFile::Outcome::Missing) {
        ShowErrorBox("Unable to find file: " + path);
    } else if (outcome != TextFile::Outcome::Loaded) {
        delete view;
        return nullptr;
    }
    view->SetAskToSave(true);
    view->show();
    return view;
}

} // namespace Gui
