/*
 * Shows one database record, in a window with a button bar or embedded in another widget, and asks
 * the questions around saving, stepping, deleting and closing. ShowEntity builds a RecordForm for
 * a code; ValidateAndSave reads a draft from its controls and hands it to SaveRecord. What the
 * database watcher reports arrives in FollowChange, which updates the form, or releases it once
 * its entity is gone. The form can thus vanish while a message box is open, so the methods that
 * ask test a QPointer to themselves afterwards.
 */
#include "epsg_gui/records/db_form.h"

#include "epsg/database/epsg_db.h"
#include "epsg_gui/lists/database_selector.h"
#include "epsg_gui/lists/release_window.h"
#include "epsg_gui/model/deletion_texts.h"
#include "epsg_gui/records/db_form_factory.h"
#include "foundation/text/string_utils.h"
#include "gui/base/forms.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"

#include <QBoxLayout>
#include <QCloseEvent>
#include <QLabel>
#include <QPointer>
#include <QPushButton>
#include <QScrollArea>

using App::MessageButtons;
using App::MessageResult;

namespace Gui {

namespace {

// With an empty reason only the headline appears, without the blank line that would set the reason
// apart.
void ShowFailure(const std::string &failure, const std::string &reason) {
    ShowErrorBox(reason.empty() ? failure : failure + "\n\n" + reason);
}

void ShowSaveFailure(const std::string &reason) { ShowFailure("UNABLE TO SAVE DATA", reason); }

} // namespace

// Keeps a reference to the description, which must therefore outlive the form. An embedded form
// needs an owner: without a parent Qt would make it a window, and UpdateWindow would then use step
// buttons that were not created.
DBForm::DBForm(const RecordDescription &description, QWidget *owner, int code, EPSG_DB &database, bool embedded)
    : QWidget(owner, embedded ? Qt::Widget : Qt::Window), description_(description), database_(&database),
      scrollArea_(new QScrollArea) {
    setObjectName(description.name);
    setAttribute(Qt::WA_DeleteOnClose);
    scrollArea_->setWidgetResizable(true);
    scrollArea_->setFrameShape(QFrame::NoFrame);
    scrollArea_->setFocusPolicy(Qt::NoFocus);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    layout->addWidget(scrollArea_);
    if (!embedded) {
        layout->addLayout(MakeButtonBar());
        setWindowIcon(DatabaseIcon(database.GetKind()));
        setMinimumWidth(480);
        resize(description.width, description.height);
    }
    database_.OnChanged = [this](const DatabaseWatcher::Change &change) { FollowChange(change); };
    database_.OnClosed = [this] { Release(); };
    ShowEntity(code);
}

QLayout *DBForm::MakeButtonBar() {
    auto *bar = new QHBoxLayout;
    bar->setContentsMargins(9, 6, 9, 9);
    bar->setSpacing(6);
    // Each action runs only while the entity exists, so a click on a form that has lost its record
    // does nothing.
    const auto add = [&](const char *name, const char *text, const char *hint, std::function<void()> action) {
        auto *button = Named<QPushButton>(name, text);
        button->setToolTip(hint);
        bar->addWidget(button);
        connect(button, &QPushButton::clicked, this, [this, action = std::move(action)] {
            if (GetEntity()) {
                action();
            }
        });
        return button;
    };
    previousButton_ = add("PreviousBtn", "<", "Previous", [this] { Step(false); });
    nextButton_ = add("NextBtn", ">", "Next", [this] { Step(true); });
    previousButton_->setFixedWidth(32);
    nextButton_->setFixedWidth(32);
    bar->addStretch(1);
    if (description_.hasRecordButtons) {
        const EntityType type = description_.type;
        // A braced list is evaluated from left to right, so the buttons enter the bar in the order
        // written here.
        for (QPushButton *button :
             {add("NewBtn", "New", "Create new record",
                  [this, type] { OpenAdded(NewRecordLike(*database_.Get(), type, code_)); }),
              add("CopyBtn", "Copy", "Copy to new record",
                  [this, type] { OpenAdded(CopyRecord(*database_.Get(), type, code_)); }),
              add("SaveBtn", "Save", "Save record (code > 32768 only)", [this] { ValidateAndSave(); }),
              add("DeleteBtn", "Delete", "Delete record (code > 32768 only)", [this] { Delete(); })}) {
            button->setEnabled(database_->IsWritable());
        }
    }
    add("CloseBtn", "Close", "", [this] { close(); });
    return bar;
}

// Tests the watcher first, because form_ may be asked only while there is a database.
const EPSG::Entity *DBForm::GetEntity() const { return database_ ? form_->GetEntity() : nullptr; }

bool DBForm::IsEditable() const { return database_ && form_->IsEditable(); }

bool DBForm::IsUnchanged() const { return !database_ || form_->IsUnchanged(); }

void DBForm::ShowEntity(int code) {
    code_ = code;
    // The form is described before setWidget, as a scroll area wants the widget's layout in place
    // by then. setWidget deletes the form shown before, so pointers to its fields don't survive a
    // step to another record.
    form_ = new RecordForm(*database_.Get(), description_.type, code, !isWindow());
    description_.describe(*form_);
    scrollArea_->setWidget(form_);
    form_->ShowRecord();
    UpdateWindow();
}

void DBForm::UpdateWindow() {
    const EPSG::Entity *entity = GetEntity();
    // Embedded forms leave here, since they have neither a title of their own nor step buttons.
    if (!entity || !isWindow()) {
        return;
    }
    setWindowTitle(q(form_->Caption(*entity)));
    EPSG::EPSG_DAO &dao = *database_->GetDAO(description_.type);
    previousButton_->setEnabled(!dao.IsFirstCode(code_));
    // A next code of 0 means that there is none, so the button also goes grey when IsLastCode
    // alone doesn't tell.
    nextButton_->setEnabled(!dao.IsLastCode(code_) && dao.GetNextCode(code_) != 0);
}

void DBForm::FollowChange(const DatabaseWatcher::Change &change) {
    if (!GetEntity()) {
        Release();
        return;
    }
    form_->FollowChange(change);
    UpdateWindow();
}

void DBForm::Release() {
    // The windows are handed over before watching ends, and only while there still is a database.
    if (database_) {
        HandOverWindows(this);
    }
    database_.Watch(nullptr);
    ReleaseWindow(this);
}

bool DBForm::ConfirmOverwriting() {
    const QPointer<DBForm> self = this;
    // Takes in what other programs have written before comparing. This may release the form, so
    // the members are used again only after the check below.
    database_->FollowOtherPrograms();
    if (!self || !GetEntity()) {
        ShowSaveFailure("Another program has deleted the record.");
        return false;
    }
    // A second form, never put on screen, is filled from the database as it is now. FindConflict
    // can then compare field by field with what the user sees.
    RecordForm stored(*database_.Get(), description_.type, code_, !isWindow());
    description_.describe(stored);
    stored.ShowRecord();
    const RecordField *const conflict = form_->FindConflict(stored);
    // The last character of the label is cut off: "Name:" becomes " (Name)" in the question. The
    // text is built before the message box opens, so it doesn't depend on the field afterwards.
    const std::string name = conflict && conflict->label ? " (" + s(conflict->label->text().chopped(1)) + ")" : "";
    return !conflict ||
           (ShowWarningBox("What you have changed" + name +
                               " has also been changed in another window or program since it was read here.\n\n"
                               "Save your changes all the same?",
                           MessageButtons::YesNo) == MessageResult::Yes &&
            self);
}

bool DBForm::ValidateAndSave() {
    if (IsEditable() && !IsUnchanged() && !ConfirmOverwriting()) {
        return false;
    }
    RecordDraft draft;
    // Used twice, before and after the question about invalid fields. It checks anew each time
    // that the record still exists and can be edited.
    const auto readDraft = [&] {
        std::string unreadable;
        if (!IsEditable() || !GetEntity()) {
            return false;
        }
        if (!form_->ReadDraft(draft, unreadable)) {
            ShowSaveFailure(
                unreadable.empty() ? "" : "The value of " + Utils::Quoted(unreadable) + " can't be read as a number.");
            return false;
        }
        return true;
    };
    if (!readDraft()) {
        return false;
    }
    const QPointer<DBForm> self = this;
    if (!form_->IsValid()) {
        const MessageResult answer =
            ShowWarningBox("One or more fields are blank or invalid.\n\nContinue with save?", MessageButtons::YesNo);
        // The draft is read again after the question, as the first one dates from before the
        // message box.
        if (answer != MessageResult::Yes || !self || !readDraft()) {
            return false;
        }
    }
    // Nothing to write counts as success, so callers such as QuerySaveChanges may go on.
    if (form_->IsUnchanged()) {
        return true;
    }
    // CheckDraft is optional. A text that it returns refuses the draft before anything reaches the
    // database.
    if (const std::string fault = form_->CheckDraft ? form_->CheckDraft(*draft.entity) : ""; !fault.empty()) {
        ShowSaveFailure(fault);
        return false;
    }
    if (const RecordResult result = SaveRecord(*database_.Get(), draft); result.code == 0) {
        ShowSaveFailure(result.reason);
        return false;
    }
    emit Saved();
    form_->ShowRecord();
    const std::string fault = self && GetEntity() && form_->CheckSaved ? form_->CheckSaved() : "";
    if (!fault.empty()) {
        ShowSaveFailure(fault);
    }
    return fault.empty();
}

bool DBForm::QuerySaveChanges() {
    if (!IsEditable() || IsUnchanged()) {
        return true;
    }
    const EPSG::Entity &entity = *GetEntity();
    const QPointer<DBForm> self = this;
    const MessageResult answer =
        ShowWarningBox(std::string(entity.GetEntityTypeName()) + " " + entity.GetCodeText() + " \"" + entity.GetName() +
                           "\" has been edited and not saved.\n\n Save now?",
                       MessageButtons::YesNoCancel);
    // With the form or its record gone there is nothing left to save, so the caller isn't held up.
    if (!self || !GetEntity()) {
        return true;
    }
    if (answer == MessageResult::No) {
        // Showing the stored record again is what drops the edits.
        form_->ShowRecord();
        return true;
    }
    // Cancel gives false without saving. After Yes a failed save also gives false, so the caller
    // stays on this record.
    return answer == MessageResult::Yes && ValidateAndSave();
}

void DBForm::Step(bool forward) {
    const QPointer<DBForm> self = this;
    if (!QuerySaveChanges() || !self || !database_) {
        return;
    }
    EPSG::EPSG_DAO &dao = *database_->GetDAO(description_.type);
    // Code 0 means no neighbour in that direction, and the present record stays.
    if (const int code = forward ? dao.GetNextCode(code_) : dao.GetPreviousCode(code_); code != 0) {
        ShowEntity(code);
    }
}

void DBForm::OpenAdded(const RecordResult &result) {
    if (result.code == 0) {
        ShowSaveFailure(result.reason);
    } else {
        DBFormFactory::ShowEditor(description_.type, this, result.code, database_.Get());
    }
}

void DBForm::Delete() {
    const QPointer<DBForm> self = this;
    const MessageResult answer = ShowWarningBox("This record will be permanently deleted\n\n CONFIRM DELETE?" +
                                                    OperationsDeletedWith(*database_.Get(), description_.type, code_),
                                                MessageButtons::YesNo);
    // The record isn't closed here: FollowChange releases the form when it finds the entity
    // missing.
    if (answer != MessageResult::Yes || !self || !database_) {
        return;
    }
    if (const RecordResult result = DeleteRecord(*database_.Get(), description_.type, code_); result.code == 0) {
        ShowFailure("UNABLE TO DELETE DATA", result.reason);
    }
}

void DBForm::closeEvent(QCloseEvent *event) {
    const QPointer<DBForm> self = this;
    // Windows opened from this one are closed first, and a refusal there keeps this one open
    // without asking about its own changes. If the form has gone meanwhile, the event is accepted
    // without touching a member.
    event->setAccepted(CloseOwnedForms(this) && (!self || QuerySaveChanges()));
}

void DBForm::keyPressEvent(QKeyEvent *event) {
    // Escape takes the same way as the close button, through closeEvent and its questions. An
    // embedded form passes the key on, so that its host can react.
    if (isWindow() && event->key() == Qt::Key_Escape) {
        close();
    } else {
        QWidget::keyPressEvent(event);
    }
}

} // namespace Gui
