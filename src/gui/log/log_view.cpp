#include "gui/log/log_view.h"

#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/forms.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/controls/status_panels.h"
#include "gui/log/log_edit.h"

#include <algorithm>
#include <array>
#include <memory>

#include <QAction>
#include <QCloseEvent>
#include <QFileDialog>
#include <QVBoxLayout>

using App::MessageButtons;
using App::MessageResult;
using Gui::LogEdit;

namespace {

constexpr char FileFilter[] = "Text Files|*.txt|Log Files|*.log|All Files|*.*|";
/// What each entry of the filter makes of a chosen name; the last one leaves it alone.
constexpr std::array<const char *, 3> FilterExtensions = {"txt", "log", ""};

constexpr double PrintMargin = 0.1;

} // namespace

TLogView::TLogView(QWidget *owner, const std::string &path)
    : QWidget(owner, Qt::Window), MainLog(Gui::Named<LogEdit>("MainLog")),
      StatusBar(Gui::Named<Gui::StatusPanels>("StatusBar", 2)), fileName_(path) {
    setObjectName("LogView");
    setWindowTitle("LogView");
    setAttribute(Qt::WA_DeleteOnClose);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(MainLog);
    layout->addWidget(StatusBar);
    setFocusProxy(MainLog);
    MainLog->setFrameShape(QFrame::NoFrame);
    MainLog->SetFixedPitchFont();
    MainLog->SetAutoScroll(LogEdit::AutoScroll::AtEnd);
    StatusBar->SetPanelWidth(0, 160);
    setMinimumSize(320, 120);
    resize(752, 308);
    AddCommands();

    const auto showCaret = [this] { StatusBar->SetPanelText(0, MainLog->CaretText()); };
    showCaret();
    connect(MainLog, &LogEdit::CaretMoved, this, showCaret);
}

void TLogView::AddCommands() {
    using Needs = LogEdit::Needs;
    MainLog->AddTextCommands(true);
    MainLog->AddCommand("PopupMenuPrint", "Print", QKeySequence::Print, Needs::Nothing,
                        [this] { MainLog->Print(fileName_, PrintMargin); });
    saveCommand_ = MainLog->AddCommand("PopupMenuSave", "Save", QKeySequence::Save, Needs::Nothing, [this] { Save(); });
    saveCommand_->setVisible(false);
    saveAsCommand_ =
        MainLog->AddCommand("PopupMenuSaveAs", "Save As", QKeySequence::SaveAs, Needs::Nothing, [this] { SaveAs(); });
    MainLog->AddCommand("PopupMenuOpen", "Open", QKeySequence::Open, Needs::Nothing, [this] { Open(); });
    MainLog->AddSeparator();
    MainLog->AddCommand("PopupMenuClose", "Close", {}, Needs::Nothing, [this] { close(); });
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

bool TLogView::LoadFile(const std::string &path) {
    if (!Utils::FileExists(path)) {
        return false;
    }
    const QString caption = windowTitle();
    const std::string oldName = fileName_;
    if (!ShowFile(path)) {
        return false;
    }
    setWindowTitle(q(oldName.empty() ? s(caption) : Utils::ReplaceText(s(caption), oldName, path, false)));
    return true;
}

void TLogView::SetReadOnly(bool readOnly) {
    readOnly_ = readOnly;
    MainLog->SetReadOnly(readOnly || file_.IsReadOnly());
}

void TLogView::SetAskToSave(bool ask) {
    askToSave_ = ask;
    saveCommand_->setVisible(ask);
    if (ask) {
        MainLog->Document()->setUndoRedoEnabled(true);
    }
}

void TLogView::RemoveObserver(TLogViewObserver *observer) {
    const auto found = std::find(observers_.begin(), observers_.end(), observer);
    if (found != observers_.end()) {
        observers_.erase(found);
    }
}

void TLogView::closeEvent(QCloseEvent *event) {
    const bool ends = testAttribute(Qt::WA_DeleteOnClose);
    if (ends && !FinishEditing()) {
        return event->ignore();
    }
    MainLog->CloseFindDialog();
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
bool TLogView::ShowFile(const std::string &path) {
    if (!file_.Load(path, *MainLog)) {
        if (!file_.ErrorText().empty()) {
            Gui::ShowErrorBox(file_.ErrorText());
        }
        return false;
    }
    fileName_ = path;
    MainLog->Document()->setUndoRedoEnabled(true);
    SetReadOnly(readOnly_);
    StatusBar->SetPanelText(1, file_.IsReadOnly() ? "Read-only: mixed line ends, or characters that saving would change"
                                                  : "");
    return true;
}

void TLogView::Open() {
    if (!FinishEditing()) {
        return;
    }
    std::string path = fileName_;
    if (!Gui::ShowOpenFileDialog({.Title = "Open File", .Filter = FileFilter}, path) || !ShowFile(path)) {
        return;
    }
    setWindowTitle(q(path));
    SetAskToSave(!readOnly_);
}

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

bool TLogView::SaveAs() {
    if (!CanBeSaved()) {
        return false;
    }
    QFileDialog dialog(this, "Save File");
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setOption(QFileDialog::DontConfirmOverwrite);
    Gui::SetDialogFilter(dialog, FileFilter);
    Gui::SetDialogFolderAndFileName(dialog, fileName_, {});
    const auto extension = std::find(FilterExtensions.begin(), FilterExtensions.end() - 1,
                                     fileName_.empty() ? "txt" : Utils::ExtractFileExtNoDot(fileName_));
    dialog.selectNameFilter(dialog.nameFilters().at(extension - FilterExtensions.begin()));
    if (dialog.exec() != QDialog::Accepted || dialog.selectedFiles().isEmpty()) {
        return false;
    }

    std::string path = s(dialog.selectedFiles().first());
    const std::string forced =
        FilterExtensions.at(static_cast<std::size_t>(dialog.nameFilters().indexOf(dialog.selectedNameFilter())));
    if (!forced.empty()) {
        path = Utils::ChangeFileExt(path, forced);
    }
    if (Utils::FileExists(path) &&
        Gui::ShowWarningBox(path + "\n\nOverwrite existing file?", MessageButtons::YesNo) != MessageResult::Yes) {
        return false;
    }
    if (!SaveTo(path)) {
        return false;
    }
    fileName_ = path;
    setWindowTitle(q(path));
    return true;
}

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

bool TLogView::FinishEditing() {
    if (!askToSave_ || !MainLog->Document()->isModified()) {
        return true;
    }
    raise();
    activateWindow();
    // By name: several edited texts may be closed at once.
    const std::string question = (fileName_.empty() ? "" : fileName_ + "\n\n") + "Save changes?";
    const MessageResult answer = Gui::ShowWarningBox(question, MessageButtons::YesNoCancel);
    return answer == MessageResult::No || (answer == MessageResult::Yes && Save());
}

namespace Gui {

TLogView *EditTextFile(QWidget *owner, const std::string &path) {
    auto view = std::make_unique<TLogView>(owner, path);
    view->setWindowTitle(q(path));
    if (!Utils::FileExists(path)) {
        ShowErrorBox("Unable to find file: " + path);
    } else if (!view->LoadFile(path)) {
        return nullptr;
    }
    view->SetAskToSave(true);
    view->show();
    return view.release();
}

} // namespace Gui
