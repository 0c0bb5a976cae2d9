/*
 * Holds the generic form on which a record is shown, edited and read back. A description adds
 * fields, binding each control to functions that show an entity, give its content as text and
 * write it to a draft. Refresh puts the record into the controls and remembers their content; a
 * field whose content later differs counts as changed. Update then adapts visibility and
 * editability, and ReadDraft writes the changed fields over a newly read record. The entity is
 * looked up by type and code at each use, and isShowing_ keeps the signals of the form's own
 * changes from starting another update.
 */
#include "epsg_gui/records/record_form.h"

#include "epsg/database/epsg_db.h"
#include "epsg/database/stored_entity.h"
#include "epsg_gui/lists/detail_buttons.h"
#include "epsg_gui/lists/entity_lists.h"
#include "epsg_gui/lists/entity_search_dialog.h"
#include "epsg_gui/records/db_form_factory.h"
#include "epsg_gui/records/entity_id_frame.h"
#include "epsg_gui/records/entity_meta_frame.h"
#include "foundation/text/number_text.h"
#include "gui/base/control_values.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/controls/tag_combo.h"

#include <algorithm>

#include <QDateEdit>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QScopedValueRollback>
#include <QToolButton>

using Domain::EPSG::Entity;
using Domain::EPSG::EntityMetaData;

namespace Gui {

namespace {

constexpr int MemoLength = 254;

/// What is read-only has the window's colour, and stays black.
void SetEditable(QWidget *control, bool editable) {
    const bool isCombo = qobject_cast<QComboBox *>(control);
    const bool isText =
        control->inherits("QLineEdit") || control->inherits("QPlainTextEdit") || control->inherits("QAbstractSpinBox");
    // Grids, frames and holders are left alone, so their makers must lock them themselves.
    if (!isCombo && !isText) {
        return;
    }
    // Begins with the palette of the window each time, so colours set by an earlier call don't add
    // up.
    QPalette palette = control->window()->palette();
    if (!editable) {
        const QColor text = palette.color(QPalette::Active, QPalette::Text);
        palette.setColor(QPalette::Base, palette.color(QPalette::Window));
        palette.setColor(QPalette::Text, text);
        // A locked combo box is disabled, and this keeps its text from turning grey.
        palette.setColor(QPalette::ButtonText, text);
    } else {
        palette.setColor(QPalette::Base, palette.color(QPalette::Active, QPalette::Base));
    }
    control->setPalette(palette);
    if (isCombo) {
        control->setEnabled(editable);
    } else {
        // Set by property name, since line edits, plain text edits and spin boxes share the
        // property but no base class that has it.
        control->setProperty("readOnly", !editable);
    }
}

Member<std::string> MetaText(std::string EntityMetaData::*text) {
    return {[text](const Entity &entity) { return entity.metaData.*text; },
            [text](RecordDraft &draft, const std::string &value) { draft.entity->metaData.*text = value; }};
}

} // namespace

QString RecordField::GetContent() const {
    if (content) {
        return content();
    }
    // Must come before the test for QComboBox, which also matches an EntityCombo. Its code is
    // compared, not its position, because a refill can move entries. Code 0 becomes empty, so a
    // required lookup without a choice fails.
    if (const auto *list = qobject_cast<EntityCombo *>(control)) {
        return list->GetSelectedCode() == 0 ? QString() : QString::number(list->GetSelectedCode());
    }
    if (const auto *combo = qobject_cast<QComboBox *>(control)) {
        return combo->currentIndex() < 0 ? QString() : QString::number(combo->currentIndex());
    }
    const auto *memo = qobject_cast<QPlainTextEdit *>(control);
    // A plain text edit has no "text" property and is asked directly. A control without that
    // property gives an empty text.
    return memo ? memo->toPlainText() : control->property("text").toString();
}

// The direction decides where a side panel goes: below the fields in an embedded form, beside them
// in a window.
RecordForm::RecordForm(EPSG_DB &database, EntityType type, int code, bool embedded)
    : database_(&database), type_(type), code_(code), embedded_(embedded),
      columns_(new QBoxLayout(embedded ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight, this)),
      rows_(new QFormLayout) {
    setObjectName("EditPanel");
    rows_->setVerticalSpacing(4);
    columns_->addLayout(rows_, 1);
}

// Null once the database is closed or the record is gone, so callers test the result. It shouldn't
// be kept over anything that can change the database.
Entity *RecordForm::GetEntity() const { return database_ ? database_->GetDAO(type_)->GetEntity(code_) : nullptr; }

bool RecordForm::IsEditable() const { return !isViewer_ && database_ && database_->IsWritable(); }

void RecordForm::SetCaption(std::string prefix) {
    Caption = [prefix = std::move(prefix)](const Entity &entity) { return prefix + entity.GetName(); };
}

// The width of one long label plus 8 pixels. Rows and the metadata frame both use it, so their
// controls line up.
int RecordForm::LabelWidth() const { return fontMetrics().horizontalAdvance("Base geographic CRS:") + 8; }

// Registers a control without giving it a row, as for those that already sit in a frame. Lists and
// line edits trigger Update, because the visibility or lock of other fields may depend on them;
// memos don't.
RecordField &RecordForm::AddField(QWidget *control) {
    if (auto *combo = qobject_cast<QComboBox *>(control)) {
        connect(combo, &QComboBox::currentIndexChanged, this, &RecordForm::Update);
    } else if (auto *edit = qobject_cast<QLineEdit *>(control)) {
        connect(edit, &QLineEdit::textChanged, this, &RecordForm::Update);
    }
    // Callers and their lambdas hold this reference while more fields are added, so the container
    // must not move its elements.
    return fields_.emplace_back(RecordField{.control = control});
}

// Wraps the control in a line of its own, so that buttons can be put beside it and the whole row
// hidden. Without a label the line spans both columns of the form.
RecordField &RecordForm::AddRow(const char *label, QWidget *control) {
    RecordField &field = AddField(control);
    auto *line = new QWidget(this);
    field.row = new QHBoxLayout(line);
    field.row->setContentsMargins({});
    field.row->setSpacing(4);
    field.row->addWidget(control, 1);
    if (control->sizePolicy().verticalPolicy() == QSizePolicy::Ignored) { // a list or grid takes what is left
        line->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
    }
    if (label) {
        field.label = new QLabel(label);
        field.label->setMinimumWidth(LabelWidth());
        rows_->addRow(field.label, line);
    } else {
        rows_->addRow(line);
    }
    return field;
}

void RecordForm::AddSidePanel(QWidget *panel) {
    // In a window the fields and the panel share the width as 3 to 4. Embedded, the fields keep
    // their height and the panel gets the rest.
    columns_->setStretch(0, embedded_ ? 0 : 3);
    columns_->addWidget(panel, 4);
}

void RecordForm::AddIdentification(NameBox nameBox) {
    auto *frame = new TEntityIDFrame(*database_.Get());
    AddRow("Code:", frame).show = [frame](const Entity &entity) { frame->Refresh(entity); };
    if (nameBox == NameBox::None) {
        frame->HideDeprecated();
        return;
    }
    // The choice is part of the frame, so it gets a field but no row. Its items are read as 0 and
    // 1, and on writing just index 1 counts as deprecated.
    BindChoice(AddField(frame->Deprecated),
               {[](const Entity &entity) { return int{entity.metaData.deprecated}; },
                [](RecordDraft &draft, int yes) { draft.entity->metaData.deprecated = yes == 1; }});
    // Shared by the line and the memo, which differ in the control and its length limit.
    const Member<std::string> name(&Entity::GetName,
                                   [](RecordDraft &draft, const std::string &text) { draft.entity->SetName(text); });
    nameBox == NameBox::Line ? AddText("Name", "Name:", name) : AddMemo("LongName", "Name:", name);
}

void RecordForm::AddMetaData() {
    auto *frame = new TEntityMetaFrame;
    AddRow(nullptr, frame);
    for (QLabel *label : frame->EntityMetaPanel->findChildren<QLabel *>(Qt::FindDirectChildrenOnly)) {
        label->setMinimumWidth(LabelWidth());
    }
    // The frame already lays out these controls, so they are bound without rows. The frame itself
    // is a field that shows and writes nothing.
    BindText(AddField(frame->Remarks), MetaText(&EntityMetaData::remarks), MemoLength);
    BindText(AddField(frame->InformationSource), MetaText(&EntityMetaData::informationSource), MemoLength);
    BindText(AddField(frame->DataSource), MetaText(&EntityMetaData::dataSource), frame->DataSourceLength);
    BindText(AddField(frame->ChangeId), MetaText(&EntityMetaData::changeId), frame->ChangeIdLength);
    RecordField &date = AddField(frame->RevisionDate);
    date.show = [frame](const Entity &entity) { frame->SetRevisionDate(entity.metaData.revisionDate); };
    // The ISO form makes the comparison independent of the display format of the date.
    date.content = [frame] { return frame->RevisionDate->date().toString(Qt::ISODate); };
    date.write = [frame](RecordDraft &draft) {
        draft.entity->metaData.revisionDate = frame->GetRevisionDate();
        return std::string();
    };
}

// Without a setter the field gets no write function, and Update then keeps it read-only. The limit
// applies here to line edits only; other controls get the text as it is.
void RecordForm::BindText(RecordField &field, Member<std::string> member, int maxLength) {
    field.show = [&field, get = member.get, maxLength](const Entity &entity) {
        if (auto *edit = qobject_cast<QLineEdit *>(field.control)) {
            SetLimitedText(edit, get(entity), maxLength);
        } else {
            SetControlText(field.control, get(entity));
        }
    };
    if (member.set) {
        field.write = [&field, set = member.set](RecordDraft &draft) {
            set(draft, s(field.GetContent()));
            return std::string();
        };
    }
}

RecordField &RecordForm::AddText(const char *name, const char *label, Member<std::string> member, int maxLength) {
    RecordField &field = AddRow(label, Named<QLineEdit>(name));
    BindText(field, std::move(member), maxLength);
    return field;
}

RecordField &RecordForm::AddMemo(const char *name, const char *label, Member<std::string> member) {
    RecordField &field = AddRow(label, MakeMemo(name, MemoLength));
    BindText(field, std::move(member), MemoLength);
    return field;
}

RecordField &RecordForm::AddNumber(const char *name, const char *label, Member<double> member, Zero zero) {
    RecordField &field = AddRow(label, Named<QLineEdit>(name));
    field.show = [&field, get = member.get, zero](const Entity &entity) {
        const double value = get(entity);
        // A zero can be shown as blank, where it means that no value is given.
        SetControlText(field.control, value == 0 && zero == Zero::Blank ? "" : Utils::FormatGeneral(value));
    };
    field.write = [&field, set = member.set](RecordDraft &draft) {
        const std::string text = ControlTextTrimmed(field.control);
        // Empty text is read as 0, which matches the blank shown for zero.
        const std::optional<double> value = text.empty() ? 0.0 : EPSG::ParseTypedNumber(text);
        if (!value) {
            // Names the field for the message without the colon, so "Scale:" gives "Scale". It
            // therefore needs a label.
            return s(field.label->text().chopped(1));
        }
        set(draft, *value);
        return std::string();
    };
    return field;
}

// The value of the member is the index in the list, so the items must stand in the order of the
// stored values.
void RecordForm::BindChoice(RecordField &field, Member<int> member) {
    auto *combo = static_cast<TagCombo *>(field.control);
    combo->DisableWheel();
    field.show = [combo, get = member.get](const Entity &entity) { combo->setCurrentIndex(get(entity)); };
    if (member.set) {
        field.write = [combo, set = member.set](RecordDraft &draft) {
            set(draft, combo->GetItemIndex());
            return std::string();
        };
    }
}

RecordField &RecordForm::AddChoice(const char *name, const char *label, Member<int> member,
                                   std::span<const std::string_view> items) {
    auto *combo = Named<TagCombo>(name);
    combo->SetItems({items.begin(), items.end()});
    RecordField &field = AddRow(label, combo);
    BindChoice(field, std::move(member));
    return field;
}

RecordField &RecordForm::AddLookup(const char *name, const char *label, Member<int> member, EntityType type,
                                   std::function<CannedFilter()> filter) {
    auto *list = Named<EntityCombo>(name, type == EntityType::CoordRefSys ? ListLayout::CRS : ListLayout::Plain);
    RecordField &field = AddRow(label, list);
    AddDetailsButton(field, list);
    field.refill = [=, this, &field](const DatabaseWatcher::Change &change) {
        // An axis is listed by its axis name.
        if (!change.Touches(type) && !(type == EntityType::CoordAxis && change.Touches(EntityType::CoordAxisName))) {
            return;
        }
        // Read before loading, which replaces the entries and with them the selection.
        const int chosen = list->GetSelectedCode();
        if (field.write && IsEditable()) {
            // The full list is loaded only where the user can choose. A read-only lookup holds no
            // more than the entries added below.
            list->LoadSimpleFilter(database_.Get(), type, filter ? filter() : CannedFilter::None);
        } else {
            list->LoadSummaries(database_.Get(), type, {});
        }
        // The stored code is added even if the filter leaves it out. The user's choice is added
        // too, if it still exists, so that an unsaved one survives the refill.
        list->IncludeEntry(member.get(*GetEntity()));
        if (chosen != 0 && database_->GetDAO(type)->Exists(chosen)) {
            list->IncludeEntry(chosen);
        }
        list->SelectCode(chosen);
    };
    // The stored code may have changed since the last refill, so it is added before it is
    // selected.
    field.show = [list, get = member.get](const Entity &entity) {
        list->IncludeEntry(get(entity));
        list->SelectCode(get(entity));
    };
    if (member.set) {
        field.write = [list, set = member.set](RecordDraft &draft) {
            set(draft, list->GetSelectedCode());
            return std::string();
        };
    }
    return field;
}

void RecordForm::AddDetailsButton(RecordField &field, EntityCombo *list, const char *hint) {
    if (embedded_) {
        return;
    }
    // The button is named after its list: "Method" gives "MethodBtn".
    QToolButton *button = MakeDetailsButton(qPrintable(list->objectName() + "Btn"));
    // Without a hint the label supplies it, "Method:" giving "Method Details", so a field without
    // a label must bring a hint.
    button->setToolTip(hint ? hint : field.label->text().chopped(1) + " Details");
    field.row->addWidget(button);
    connect(button, &QToolButton::clicked, this,
            [this, list] { ShowDetails(list->GetEntityType(), list->GetSelectedCode()); });
}

void RecordForm::ShowDetails(EntityType type, int code) {
    if (!embedded_) {
        DBFormFactory::ShowEditor(type, this, code, database_.Get());
    }
}

void RecordForm::AddCRSSearch(RecordField &lookup, const char *name, const std::string &caption,
                              std::function<EPSG::CRSSearchKind()> kind) {
    QToolButton *button = MakeSearchButton(name);
    // Position 1 is right after the list and before the details button. That button was created
    // earlier, so the tab order is set to match.
    lookup.row->insertWidget(1, button);
    auto *list = static_cast<EntityCombo *>(lookup.control);
    setTabOrder(list, button);
    connect(button, &QToolButton::clicked, this, [=, this] {
        const int code = SearchCRS(this, caption, kind(), database_.Get(), true);
        // Editability is asked again after the search, during which it may have changed.
        // SelectCode fails for a CRS that the filter of the list leaves out, and the user is told
        // so.
        if (code != 0 && IsEditable() && !list->SelectCode(code)) {
            ShowWarningBox("CRS " + std::to_string(code) + " is of a kind that can't be used here.");
        }
    });
}

// Shows the stored record in every field and drops what was typed. FollowChange below spares the
// fields that the user has changed.
void RecordForm::ShowRecord() { Refresh({}, false); }

void RecordForm::FollowChange(const DatabaseWatcher::Change &change) { Refresh(change, true); }

void RecordForm::Refresh(const DatabaseWatcher::Change &change, bool keepChanges) {
    {
        // The block ends before Update is called, since Update returns at once while the flag is
        // set.
        const QScopedValueRollback showing(isShowing_, true);
        for (RecordField &field : fields_) {
            // Asked again for each field, so the loop ends as soon as the record is gone.
            if (!GetEntity()) {
                return;
            }
            // Decided before the refill, which can alter the selection and so make an untouched
            // field look changed.
            const bool keep = keepChanges && field.write && field.GetContent() != field.shownContent;
            if (field.refill) {
                field.refill(change);
            }
            if (field.show && !keep) {
                field.show(*GetEntity());
                // Taken from the control and not from the entity, so rounding or cutting by the
                // control doesn't count as a change of the user.
                field.shownContent = field.GetContent();
            }
        }
    }
    Update();
}

void RecordForm::Update() {
    if (isShowing_ || !GetEntity()) {
        return;
    }
    const QScopedValueRollback showing(isShowing_, true);
    for (const RecordField &field : fields_) {
        // A field is editable if it can be written, the form and its database allow it, and it
        // isn't locked at the moment.
        SetEditable(field.control, field.write && IsEditable() && !field.isLocked());
        if (QWidget *line = field.row ? field.row->parentWidget() : nullptr;
            line && !field.isShown() != line->isHidden()) {
            rows_->setRowVisible(line, field.isShown());
        }
    }
    if (OnUpdate) {
        // Called with the flag still set, so a control it changes doesn't start another update.
        OnUpdate();
    }
}

// A record that is gone counts as unchanged, as there is nothing left to save.
bool RecordForm::IsUnchanged() const { return !GetEntity() || std::ranges::none_of(fields_, &RecordField::IsChanged); }

// Compares by position with a second form that shows the stored state, so both need the same
// description. If "A" was shown, the user typed "B" and the stored form shows "C", that is a
// conflict; if it still shows "A", it isn't.
const RecordField *RecordForm::FindConflict(const RecordForm &stored) const {
    for (std::size_t i = 0; i < std::min(fields_.size(), stored.fields_.size()); ++i) {
        if (fields_[i].IsChanged() && fields_[i].shownContent != stored.fields_[i].shownContent) {
            return &fields_[i];
        }
    }
    return nullptr;
}

bool RecordForm::IsValid() {
    for (const RecordField &field : fields_) {
        // Hidden fields aren't checked, as the user couldn't fill them. Blanks alone count as
        // empty, and the first such field gets the focus.
        if (field.isShown() && field.isRequired() && field.GetContent().trimmed().isEmpty()) {
            field.control->setFocus();
            return false;
        }
    }
    return true;
}

bool RecordForm::ReadDraft(RecordDraft &draft, std::string &unreadable) {
    // Begins with the record as ReadStoredEntity gives it, so the fields that the user left alone
    // keep their stored values.
    draft = {EPSG::ReadStoredEntity(*database_.Get(), type_, code_)};
    if (!draft.entity) {
        // The other cause of failure: here unreadable isn't set, so the caller must not take its
        // text for the name of a field.
        return false;
    }
    for (const RecordField &field : fields_) {
        // Fields are written in the order in which they were added, so a later one can overrule an
        // earlier one. IsChanged must hold only for fields with a write function, which is called
        // here untested.
        unreadable = field.IsChanged() ? field.write(draft) : "";
        if (!unreadable.empty()) {
            field.control->setFocus();
            return false;
        }
    }
    // Runs after the fields, so it sees the complete draft and can adjust values that depend on
    // one another.
    if (OnWritten) {
        OnWritten(draft);
    }
    return true;
}

} // namespace Gui
