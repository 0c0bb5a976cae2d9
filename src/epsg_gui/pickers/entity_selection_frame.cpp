/*
 * Builds one line for choosing an entity and keeps its controls in step with its state. Database,
 * type and filter meet in `Reload`, which refills the list; every change of state then ends in
 * `UpdateControls`, which derives from scratch what is visible and enabled. `EntityChanged` is
 * emitted from the list's and the database buttons' signals and after a successful search, while
 * the setters called by the owner don't emit it themselves. An owner that changes filter or
 * database therefore has to ask for the selected code again.
 */
#include "epsg_gui/pickers/entity_selection_frame.h"

#include "epsg/database/epsg_db.h"
#include "epsg_gui/lists/detail_buttons.h"
#include "epsg_gui/lists/entity_search_dialog.h"
#include "epsg_gui/records/db_form_factory.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"

#include <QCheckBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QPointer>
#include <QToolButton>

namespace Gui {

namespace {

// Used by the picker's own line and by `MakeLabelledRow`, so that lines given the same label width
// have their controls starting at the same place.
QHBoxLayout *MakeRowLayout(QWidget *row, QLabel *label, int labelWidth) {
    auto *layout = new QHBoxLayout(row);
    layout->setContentsMargins({});
    layout->setSpacing(4);
    label->setMinimumWidth(labelWidth);
    layout->addWidget(label);
    return layout;
}

// A hidden widget normally gives up its place in a layout. Retaining the size leaves a gap
// instead, and what stands to the right of it doesn't move.
void KeepSpace(QWidget *control, bool keep) {
    QSizePolicy policy = control->sizePolicy();
    policy.setRetainSizeWhenHidden(keep);
    control->setSizePolicy(policy);
}

} // namespace

// The row comes without a parent, so the caller has to put it into a layout. The control becomes a
// child of the row: hiding `control->parentWidget()` hides the label as well.
QWidget *MakeLabelledRow(std::string_view label, int labelWidth, QWidget *control) {
    auto *row = new QWidget;
    auto *text = new QLabel(q(label));
    text->setBuddy(control);
    QHBoxLayout *layout = MakeRowLayout(row, text, labelWidth);
    layout->addWidget(control, 1);
    // A control that can grow in height gets its label at the top, 4 pixels down, instead of
    // halfway up its side.
    if (control->sizePolicy().verticalPolicy() != QSizePolicy::Fixed) {
        text->setContentsMargins(0, 4, 0, 0);
        text->setAlignment(Qt::AlignTop);
    }
    return row;
}

TEPSG_EntitySelectionFrame::TEPSG_EntitySelectionFrame(const std::string &name, EntityType type, std::string_view label,
                                                       int labelWidth)
    : EntityLabel(new QLabel(q(label))), UseEntity(Named<QCheckBox>(("Use" + name).c_str())),
      Entity(Named<EntityCombo>(name.c_str(), ListLayout::CRS)), EntitySavedPanel(new QLabel),
      EntityDisplayButton(MakeDetailsButton(("Display" + name + "Button").c_str())),
      EntitySelectButton(MakeSearchButton(("Select" + name + "Button").c_str())),
      EntityDB(Named<DatabaseSelector>((name + "DB").c_str())), type_(type) {
    setObjectName(q(name + "Frame"));
    EntityLabel->setBuddy(Entity);
    // The panel's text doesn't count for the width of the line, so a long name can't widen the
    // window. The minimum of 36 average characters keeps the panel from shrinking to nothing.
    EntitySavedPanel->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
    EntitySavedPanel->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    EntitySavedPanel->setMinimumWidth(36 * fontMetrics().averageCharWidth());
    // Types without a search leave a gap here, which keeps the database buttons of lines above one
    // another in one column.
    KeepSpace(EntitySelectButton, true);
    QHBoxLayout *layout = MakeRowLayout(this, EntityLabel, labelWidth);
    layout->addWidget(UseEntity);
    layout->addWidget(Entity, 1);
    layout->addWidget(EntitySavedPanel, 1);
    layout->addWidget(EntityDisplayButton);
    layout->addWidget(EntitySelectButton);
    layout->addWidget(EntityDB);
    layout->addStretch();
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);

    connect(Entity, &EntityCombo::SelectionChanged, this, [this] {
        UpdateControls();
        emit EntityChanged();
    });
    // The list is refilled before the owner is told, so a handler that asks for the selected code
    // gets one that belongs to the new database.
    connect(EntityDB, &DatabaseSelector::Changed, this, [this] {
        Reload();
        emit EntityChanged();
    });
    connect(UseEntity, &QCheckBox::toggled, this, [this](bool use) {
        UpdateControls();
        emit UseEntityChanged(use);
    });
    // The type is read at the click, since `Load` can change it after construction.
    connect(EntityDisplayButton, &QToolButton::clicked, this,
            [this] { DBFormFactory::ShowEditor(type_, window(), GetSelectedCode(), GetDatabase()); });
    connect(EntitySelectButton, &QToolButton::clicked, this, &TEPSG_EntitySelectionFrame::Search);
    UpdateControls();
}

void TEPSG_EntitySelectionFrame::SetDatabases(const DatabaseSet &databases) {
    EntityDB->SetDatabases(databases);
    Reload();
}

// The list is refilled in either case, so the owner needs no `Reload` of its own afterwards.
bool TEPSG_EntitySelectionFrame::SelectDatabaseKind(EPSGDatabaseKind kind) {
    const bool isThere = EntityDB->SelectKind(kind);
    Reload();
    return isThere;
}

void TEPSG_EntitySelectionFrame::HideDatabases(bool keepSpace) {
    showsDatabases_ = false;
    KeepSpace(EntityDB, keepSpace);
    UpdateControls();
}

// Puts the database into the slot of its own kind and null into the other two: a user database
// gives {null, database, null}, and null gives three nulls. Type and filter are stored first
// because `SetDatabases` already reloads with them.
void TEPSG_EntitySelectionFrame::Load(EPSG_DB *database, EntityType type, const EPSG::Filter &filter) {
    type_ = type;
    filter_ = filter;
    const auto ifOfKind = [=](EPSGDatabaseKind kind) {
        return database && database->GetKind() == kind ? database : nullptr;
    };
    SetDatabases(
        {ifOfKind(EPSGDatabaseKind::Reference), ifOfKind(EPSGDatabaseKind::User), ifOfKind(EPSGDatabaseKind::Working)});
}

void TEPSG_EntitySelectionFrame::SetFilter(const EPSG::Filter &filter) {
    filter_ = filter;
    Reload();
}

void TEPSG_EntitySelectionFrame::Reload() {
    Entity->LoadFilter(GetDatabase(), type_, filter_);
    UpdateControls();
}

bool TEPSG_EntitySelectionFrame::SelectCode(int code) {
    const bool isListed = Entity->SelectCode(code);
    UpdateControls();
    return isListed;
}

// The gap of the search button is kept only while the line can be edited; when it is read-only,
// the database buttons are hidden too and there is nothing left to align.
void TEPSG_EntitySelectionFrame::SetReadOnly(bool readOnly) {
    readOnly_ = readOnly;
    KeepSpace(EntitySelectButton, !readOnly);
    UpdateControls();
}

void TEPSG_EntitySelectionFrame::SetOptional() {
    optional_ = true;
    UpdateControls();
}

// `toggled` fires for a change made by code as well, so `UseEntityChanged` reaches the owner from
// here too, though not when the value stays the same.
void TEPSG_EntitySelectionFrame::SetUseEntity(bool use) { UseEntity->setChecked(use); }

bool TEPSG_EntitySelectionFrame::GetUseEntity() const { return UseEntity->isChecked(); }

void TEPSG_EntitySelectionFrame::SetCRSSearch(std::string caption, EPSG::CRSSearchKind kind) {
    crsSearchCaption_ = std::move(caption);
    crsSearchKind_ = kind;
}

void TEPSG_EntitySelectionFrame::SetCoordOpSearch(std::string caption, EPSG::CoordOpSearchKind kind) {
    operationSearchCaption_ = std::move(caption);
    operationSearchKind_ = kind;
}

// Everything follows from `optional_`, `readOnly_` and the check box. An optional choice that is
// switched off shows its label and check box while editable, and nothing at all when read-only.
void TEPSG_EntitySelectionFrame::UpdateControls() {
    const bool isUsed = !optional_ || GetUseEntity();
    const bool isOpen = isUsed && !readOnly_;
    EntityLabel->setVisible(isUsed || !readOnly_);
    UseEntity->setVisible(optional_ && !readOnly_);
    Entity->setVisible(isOpen);
    EntitySavedPanel->setVisible(isUsed && readOnly_);
    EntityDisplayButton->setVisible(isUsed);
    EntitySelectButton->setVisible(isOpen && (type_ == EntityType::CoordRefSys || type_ == EntityType::CoordOp));
    EntityDB->setVisible(isOpen && showsDatabases_);
    // The panel holds a copy of the list's text, so whatever changes the selection has to come
    // through here, even while the panel is hidden.
    EntitySavedPanel->setText(Entity->currentText());
    EntityDisplayButton->setEnabled(GetSelectedCode() != 0);
    // A new user's own databases are empty, and the way to the dataset is a button without a caption.
    const bool pointsOn = Entity->GetCount() == 0 && GetDatabase() && showsDatabases_;
    Entity->setPlaceholderText(
        pointsOn ? q("None in the " + DatabaseCaption(GetDatabaseKind()) + ": choose another database on the right")
                 : " "); // an empty one makes Qt choose the first entry
}

// Offers the search that suits the type and takes over its result. While it is open, this frame
// may be destroyed or turn to another database, hence the guard and the remembered pointer.
void TEPSG_EntitySelectionFrame::Search() {
    const QPointer alive(this);
    EPSG_DB *const database = GetDatabase();
    const int code =
        type_ == EntityType::CoordRefSys
            ? SearchCRS(this, crsSearchCaption_, crsSearchKind_, database, SearchShowsDeprecated)
        : SearchesOwnList
            ? SearchCoordOpInList(this, operationSearchCaption_, operationSearchKind_, Entity->GetSummaries(), database)
            : SearchCoordOp(this, operationSearchCaption_, operationSearchKind_, database, SearchShowsDeprecated);
    // `alive` is tested before `GetDatabase`, which would otherwise read a destroyed object. A
    // code found in the former database means nothing in another one, so it is dropped.
    if (code == 0 || !alive || database != GetDatabase()) {
        return;
    }
    if (SelectCode(code)) {
        emit EntityChanged();
        return;
    }
    // The code was found but the list's filter leaves it out. If the entity can't be fetched, the
    // message makes do with the bare code.
    const EPSG::Entity *found = database->GetDAO(type_)->GetEntity(code);
    const std::string advice = AdviseOnMissing ? AdviseOnMissing(code) : "";
    ShowInformationBox((found ? found->GetCodeAndName(" ") : std::to_string(code)) +
                       " is not in this list, so the choice stays as it was." +
                       (advice.empty() ? "" : "\n\n" + advice));
}

} // namespace Gui
