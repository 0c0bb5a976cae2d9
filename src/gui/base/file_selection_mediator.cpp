/*
 * Keeps one current choice, a path and a zip member, in step with an edit and a combo box. A
 * change goes through `Choose`, which saves the old choice, refills the combo box and rebuilds the
 * selected paths. `SetFile` rewrites the edit as well; typing and picking a member call `Choose`
 * alone, so the text under the user's caret stays as typed.
 */
#include "gui/base/file_selection_mediator.h"

#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"
#include "gui/base/text.h"

#include <algorithm>
#include <utility>

#include <QComboBox>
#include <QLineEdit>

namespace Gui {

namespace {

/// Both controls get half of their row, whatever their texts.
void ShareRow(QWidget *control) {
    QSizePolicy policy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    policy.setHorizontalStretch(1);
    control->setSizePolicy(policy);
    // The layout gives an ignored size hint no say, so without this floor the control could shrink
    // to nothing.
    control->setMinimumWidth(80);
}

} // namespace

FileSelectionMediator::FileSelectionMediator(QLineEdit *fileEdit, QComboBox *memberCombo, FileDialogParms parms,
                                             bool allowMultiple)
    : fileEdit_(fileEdit), memberCombo_(memberCombo), parms_(std::move(parms)), allowMultiple_(allowMultiple) {
    ShareRow(fileEdit_);
    ShareRow(memberCombo_);
    memberCombo_->hide();
    // Only what the user does: the mediator's own changes don't come back.
    connect(fileEdit_, &QLineEdit::textEdited, this, &FileSelectionMediator::OnFileEditChanged);
    connect(memberCombo_, &QComboBox::activated, this, &FileSelectionMediator::OnZipMemberChanged);
}

void FileSelectionMediator::SetFile(const std::string &path, const std::string &member) {
    Choose(path, member);
    ShowFile();
}

bool FileSelectionMediator::Browse(std::string &path, std::string &member) {
    std::vector<std::string> files = {current_.path};
    const bool chosen = allowMultiple_ ? ShowOpenFilesDialog(parms_, files) : ShowOpenFileDialog(parms_, files.front());
    if (!chosen) {
        return false;
    }
    // The first file becomes the current choice even when several were picked, and the choice
    // before it can be reverted to.
    SetFile(files.front());
    if (files.size() > 1) {
        selectedPaths_.clear();
        for (const std::string &file : files) {
            // An archive counts as its members: a plain file and an archive of two make three
            // paths.
            const std::vector<std::string> members = App::ListZipMembers(file);
            if (members.empty()) {
                selectedPaths_.push_back(file);
            } else {
                selectedPaths_.insert(selectedPaths_.end(), members.begin(), members.end());
            }
        }
        memberCombo_->hide();
        // `setText` doesn't emit `textEdited`, so this text is never taken for a path.
        fileEdit_->setText("Multiple files");
    }
    GetSelection(path, member);
    return true;
}

void FileSelectionMediator::GetSelection(std::string &path, std::string &member) const {
    path = current_.path;
    member = current_.member;
}

std::string FileSelectionMediator::GetFullPath() const { return App::MakeZipPath(current_.path, current_.member); }

void FileSelectionMediator::RevertSelection() {
    // A copy, since `Choose` overwrites `previous_` with the choice being given up. Putting the
    // copy back makes a second revert stay here instead of returning to the refused file.
    const Choice choice = previous_;
    SetFile(choice.path, choice.member);
    previous_ = choice;
}

void FileSelectionMediator::Choose(const std::string &path, const std::string &member) {
    // The new pair is built before the old one is moved out, so `path` may be `current_.path`
    // itself, as from `OnZipMemberChanged`.
    previous_ = std::exchange(current_, {path, member});
    // Comes before `GetFullPath`, because it settles which member is current.
    LoadMembers();
    selectedPaths_.assign(path.empty() ? 0 : 1, GetFullPath());
}

void FileSelectionMediator::LoadMembers() {
    const bool isZip = App::IsZipFileName(current_.path);
    memberCombo_->clear();
    if (isZip) {
        for (const std::string &name : App::GetZipEntryNames(current_.path)) {
            memberCombo_->addItem(q(name));
        }
    }
    const int index = memberCombo_->findText(q(current_.member), Qt::MatchExactly | Qt::MatchCaseSensitive);
    // A member that isn't found gives -1, which becomes row 0; an empty list stays at -1.
    memberCombo_->setCurrentIndex(memberCombo_->count() > 0 ? std::max(index, 0) : -1);
    memberCombo_->setToolTip(memberCombo_->currentText());
    memberCombo_->setVisible(isZip);
    // Read back, so that the choice names the entry shown, and no member for a plain file.
    current_.member = s(memberCombo_->currentText());
}

void FileSelectionMediator::ShowFile() {
    const bool isZip = App::IsZipFileName(current_.path);
    fileEdit_->setText(q(isZip ? Utils::ExtractFileName(current_.path) : current_.path));
    fileEdit_->setToolTip(isZip ? q(current_.path) : QString());
    fileEdit_->setCursorPosition(0);
}

void FileSelectionMediator::OnFileEditChanged() {
    fileEdit_->setToolTip({});
    Choose(s(fileEdit_->text()), {});
}

void FileSelectionMediator::OnZipMemberChanged() { Choose(current_.path, s(memberCombo_->currentText())); }

} // namespace Gui
