/*
 * Fills a drop-down or a list view with entity summaries and keeps the chosen code across refills.
 * The load methods end in `LoadSummaries`, which decides whether the old code still means the same
 * entity, and then in `SetRows`, which swaps the rows and restores the choice. While the program
 * does this, `isQuiet_` holds back `SelectionChanged`, so owners hear of the user's choices alone.
 */
#include "epsg_gui/lists/entity_lists.h"

#include "epsg/database/epsg_db.h"

#include <algorithm>

#include <QScopedValueRollback>
#include <QWheelEvent>

namespace Gui {

// The widget owns the model as its parent. It is the first base of both subclasses, so it exists
// by the time this runs.
EntityListControl::EntityListControl(ListLayout layout, QObject *control)
    : model_(new EntityListModel(layout, control)) {}

void EntityListControl::LoadSimpleFilter(EPSG_DB *database, EntityType type, CannedFilter filter) {
    LoadFilter(database, type, EPSG::SimpleFilter(filter));
}

void EntityListControl::LoadFilter(EPSG_DB *database, EntityType type, const EPSG::Filter &filter) {
    EntitySummaries summaries;
    // A database of data model 9 has areas instead of extents.
    const bool hasTable = database && (type != EntityType::Extent || database->IsDataModelV10OrLater());
    // Without a database, table or DAO the summaries stay empty and are still loaded, which clears
    // the list instead of leaving old rows.
    if (EPSG::EPSG_DAO *dao = hasTable ? database->GetDAO(type) : nullptr) {
        dao->GetSummaryList(summaries, filter);
    }
    LoadSummaries(database, type, std::move(summaries));
}

void EntityListControl::LoadSummaries(EPSG_DB *database, EntityType type, EntitySummaries summaries) {
    const int code = GetSelectedCode();
    // Equal numbers are the same entity in one table of one database, or in two databases if it is
    // an EPSG code. This must be settled before `database_` and `type_` take their new values.
    const bool meansTheSame = type == type_ && (database == database_.Get() || EPSG::IsEpsgCode(code));
    database_.Watch(database);
    type_ = type;
    SetRows(std::move(summaries), meansTheSame ? code : 0);
}

void EntityListControl::IncludeEntry(int code) {
    if (code == 0 || !database_ || IndexOfCode(code) >= 0) {
        return;
    }
    EPSG::EPSG_DAO &dao = *database_->GetDAO(type_);
    EntitySummaries found;
    dao.GetSummaryList(found, EPSG::FilterFieldByCode(dao.GetTableInfo().keyColumn, code));
    if (found.empty()) {
        found.emplace_back().code = code;
        found.back().name = "(not in the database)";
    }
    EntitySummaries rows = GetSummaries();
    // Relies on rows in ascending order of code: 30 goes into 10, 20, 40 before the 40, and 50
    // goes to the end.
    rows.insert(std::ranges::find_if(rows, [code](const auto &row) { return row.code > code; }), found.front());
    SetRows(std::move(rows), GetSelectedCode());
}

void EntityListControl::SetRows(EntitySummaries rows, int selectedCode) {
    // Both the model's reset and the new choice can change the selection.
    const QScopedValueRollback quiet(isQuiet_, true);
    // One operation may be two steps.
    const int index = GetItemIndex();
    model_->SetRows(std::move(rows));
    // The old position is tried first because a code can occur twice. With codes 100, 200, 100 and
    // the last one chosen, a search by code alone would jump to the first.
    SetItemIndex(selectedCode == 0 ? -1 : GetCode(index) == selectedCode ? index : IndexOfCode(selectedCode));
}

int EntityListControl::GetCode(int index) const {
    return index >= 0 && index < GetCount() ? GetSummaries()[static_cast<std::size_t>(index)].code : 0;
}

std::string EntityListControl::GetName(int index) const {
    return index >= 0 && index < GetCount() ? GetSummaries()[static_cast<std::size_t>(index)].name : std::string();
}

int EntityListControl::IndexOfCode(int code) const {
    const EntitySummaries &rows = GetSummaries();
    const auto found = std::ranges::find(rows, code, &EPSG::EntitySummary::code);
    return found == rows.end() ? -1 : static_cast<int>(found - rows.begin());
}

bool EntityListControl::SelectCode(int code) {
    const int index = code == 0 ? -1 : IndexOfCode(code);
    if (code != 0 && index < 0) {
        return false;
    }
    SetItemIndex(index);
    return true;
}

EntityCombo::EntityCombo(ListLayout layout, QWidget *parent) : QComboBox(parent), EntityListControl(layout, this) {
    // Left to itself, Qt measures every row for the size of the box, and again for that of the drop-down.
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
    setMinimumContentsLength(12);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    // Makes the drop-down a scrolling list in every style; otherwise some styles ignore the limit
    // of visible items.
    setStyleSheet("QComboBox { combobox-popup: 0; }");
    setMaxVisibleItems(14);
    // Unlike the default of a combo box, this doesn't take the focus on a turn of the wheel.
    setFocusPolicy(Qt::StrongFocus);
    auto *list = new QListView;
    setView(list);
    setModel(model_);
    model_->SetUpView(list);
    connect(this, &QComboBox::currentIndexChanged, this, [this] {
        // The hint follows the program's choices too; the signal alone is held back.
        setToolTip(hint_.isEmpty() ? currentText() : hint_);
        if (!isQuiet_) {
            emit SelectionChanged();
        }
    });
}

void EntityCombo::SetItemIndex(int index) {
    // The rollback restores the earlier value, not false, so a call from within `SetRows` leaves
    // the outer silence in force.
    const QScopedValueRollback quiet(isQuiet_, true);
    setCurrentIndex(index);
}

void EntityCombo::SetHint(const QString &hint) {
    hint_ = hint;
    setToolTip(hint);
}

void EntityCombo::showPopup() {
    view()->setMinimumWidth(50 * fontMetrics().averageCharWidth());
    QComboBox::showPopup();
}

// An ignored event goes on to the parent, so a form still scrolls when the pointer is over the
// box.
void EntityCombo::wheelEvent(QWheelEvent *event) { event->ignore(); }

EntityList::EntityList(ListLayout layout, QWidget *parent) : QListView(parent), EntityListControl(layout, this) {
    setModel(model_);
    model_->SetUpView(this);
}

int EntityList::GetItemIndex() const {
    const QModelIndexList selected = selectedIndexes();
    return selected.empty() ? -1 : selected.front().row();
}

void EntityList::SetItemIndex(int index) {
    const QScopedValueRollback quiet(isQuiet_, true);
    // For -1 the index is invalid, and `ClearAndSelect` then just clears.
    selectionModel()->setCurrentIndex(model_->index(index), QItemSelectionModel::ClearAndSelect);
}

// Also runs when the user deselects a row, so a receiver must expect `GetItemIndex` to give -1.
void EntityList::selectionChanged(const QItemSelection &selected, const QItemSelection &deselected) {
    QListView::selectionChanged(selected, deselected);
    if (!isQuiet_) {
        emit SelectionChanged();
    }
}

} // namespace Gui
