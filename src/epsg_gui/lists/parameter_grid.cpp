/*
 * Lets the user edit the values and units of an operation's parameters in a table. `Show` loads
 * the rows for an operation and method, and the other ways to fill the grid go through it. Editors
 * write into `rows_` at once, while `shownRows_` keeps the rows as loaded; `ReadValues` compares
 * the two and replaces just what differs. `StringGrid` counts its heading as row 0, so entry 2 of
 * `rows_` is its row 3, whereas model indexes and `HasRow` count without the heading.
 */
#include "epsg_gui/lists/parameter_grid.h"

#include "epsg/database/epsg_db.h"
#include "epsg_gui/lists/entity_lists.h"
#include "epsg_gui/records/db_form_factory.h"
#include "foundation/text/string_utils.h"
#include "gui/base/message_boxes.h"
#include "gui/base/text.h"

#include <algorithm>

#include <QContextMenuEvent>
#include <QLineEdit>
#include <QMenu>
#include <QStyledItemDelegate>
#include <QTimer>

using namespace Domain::EPSG;

namespace Gui {

/// The editors write into the rows as the user types and chooses, so there is nothing left to commit.
class ParameterGrid::CellEditors : public QStyledItemDelegate {
  public:
    explicit CellEditors(ParameterGrid *grid) : QStyledItemDelegate(grid), grid_(grid) {}

    QWidget *createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &index) const override {
        const int row = index.row();
        return index.column() == UnitColumn ? MakeUnitBox(parent, row) : MakeValueEdit(parent, row);
    }
    // Each keystroke changes the cell through `ShowRow`, upon which the view asks to refill the
    // editor. Doing so would set the text under the user's cursor.
    void setEditorData(QWidget *, const QModelIndex &) const override {}
    void setModelData(QWidget *, QAbstractItemModel *, const QModelIndex &) const override {}

  protected:
    bool eventFilter(QObject *editor, QEvent *event) override {
        auto *edit = qobject_cast<QLineEdit *>(editor);
        // The typed text is already in the row, so cancelling means writing the old one back: if
        // 10 has become 12.5, `textChanged` puts 10 into the row again. The base class then closes
        // the editor.
        if (edit && event->type() == QEvent::KeyPress && static_cast<QKeyEvent *>(event)->key() == Qt::Key_Escape) {
            edit->setText(edit->property("before").toString());
        }
        return QStyledItemDelegate::eventFilter(editor, event);
    }

  private:
    QWidget *MakeValueEdit(QWidget *parent, int row) const {
        auto *edit = new QLineEdit(q(grid_->rows_[row].text), parent);
        edit->setFrame(false);
        edit->setProperty("before", edit->text());
        // The row number is bound when the editor opens. `Show` therefore closes any editor before
        // it replaces the rows.
        connect(edit, &QLineEdit::textChanged, grid_,
                [grid = grid_, row](const QString &text) { grid->SetValue(row, s(text)); });
        return edit;
    }

    QWidget *MakeUnitBox(QWidget *parent, int row) const {
        auto *box = new EntityCombo(ListLayout::Plain, parent);
        box->setObjectName("ParmUnit");
        box->LoadAll(grid_->database_.Get(), EntityType::UOM);
        box->SelectCode(grid_->rows_[row].uomCode);
        // `activated` comes from the user alone, and also when the same unit is picked again, so
        // the editor closes in that case too.
        connect(box, &QComboBox::activated, grid_, [grid = grid_, box, row] {
            grid->SetUnit(row, box->GetSelectedCode());
            grid->closeEditor(box, NoHint);
        });
        // The view places the editor after this method has returned, so the list has to wait for
        // the event loop. With `box` as context, nothing happens if it has gone by then.
        QTimer::singleShot(0, box, &EntityCombo::showPopup);
        return box;
    }

    ParameterGrid *grid_;
};

ParameterGrid::ParameterGrid(Use use, QWidget *parent) : StringGrid(3, parent), use_(use) {
    AddColumn("Type", 170);
    AddColumn("Value / File", 130);
    AddColumn("Units", 130);
    StretchAllColumns();
    EnableColumnSizing();
    SetRangeSelect(false);
    setWordWrap(false);
    setItemDelegate(new CellEditors(this));
    Clear();

    // One click is enough to edit. `AllEditTriggers` makes Qt skip its check of the configured
    // triggers; `edit` below still decides which cells qualify.
    connect(this, &QTableView::clicked, this,
            [this](const QModelIndex &index) { edit(index, AllEditTriggers, nullptr); });
    connect(this, &QTableView::doubleClicked, this, [this](const QModelIndex &index) {
        // The first click of the two may have opened an editor; then the second belongs to it, not
        // to the details.
        if (use_ == Use::Editor && showsDetails_ && HasRow(index.row()) && state() != EditingState) {
            DBFormFactory::ShowEditor(EntityType::CoordOpParm, window(), rows_[index.row()].code, database_.Get());
        }
    });
}

void ParameterGrid::SetDB(EPSG_DB *database) {
    if (database == database_.Get()) {
        return;
    }
    database_.Watch(database);
    for (int index = 0; HasRow(index); ++index) {
        // A unit code outside the EPSG range belongs to the database that is left. Such a row goes
        // back to what was loaded, text included, as the number was meant in that unit; other rows
        // keep their edits.
        if (ParameterRow &row = rows_[index]; row.uomCode != 0 && !IsEpsgCode(row.uomCode)) {
            row = shownRows_[index];
            ShowRow(index);
        }
    }
}

void ParameterGrid::Clear() { Show(0, 0); }

void ParameterGrid::ShowMethod(int methodCode) {
    // Choosing the same method again keeps what has been typed. After an operation the rows are
    // built afresh, since they hold its values.
    if (operationCode_ != 0 || methodCode != methodCode_) {
        Show(0, methodCode);
    }
}

void ParameterGrid::ShowOperation(int operationCode) {
    const CoordOp *operation = database_ ? database_->DAO<CoordOp>().GetByCode(operationCode) : nullptr;
    ShowOperation(operationCode, operation ? operation->methodCode : 0);
}

void ParameterGrid::ShowOperation(int operationCode, int methodCode) {
    Show(operationCode, methodCode);
    // Has to follow `Show`, which sets the codes that `LoadValues` reads. A method with 7
    // parameters and 5 stored values is reported; 7 or none are not, nor is anything in the
    // reference database.
    const std::size_t count = use_ == Use::Editor ? LoadValues().size() : 0;
    if (count != 0 && count != rows_.size() && !database_->IsReference()) {
        ShowErrorBox(Utils::StrFormat(
            "Number of parameters defined by method: %d\nNumber of parameters found in value table: %d",
            static_cast<int>(rows_.size()), static_cast<int>(count)));
    }
}

std::vector<CoordOpParmVal> ParameterGrid::LoadValues() const {
    if (!database_ || operationCode_ == 0) {
        return {};
    }
    return database_->DAO<CoordOpParmVal>().LoadValues(operationCode_, methodCode_);
}

void ParameterGrid::Show(int operationCode, int methodCode) {
    reset(); // closes an editor, whose row may be gone
    operationCode_ = operationCode;
    methodCode_ = methodCode;
    // The operation and method codes must be set by now, because `LoadValues` takes them from the
    // members.
    rows_ = database_ ? MakeParameterRows(*database_.Get(), methodCode, LoadValues()) : std::vector<ParameterRow>();
    // The state that later edits are measured against; it stays as it is until the next `Show`.
    shownRows_ = rows_;
    SetRowCount(1 + static_cast<int>(rows_.size()));
    for (int index = 0; HasRow(index); ++index) {
        ShowRow(index);
    }
}

void ParameterGrid::ShowRow(int index) {
    const ParameterRow &row = rows_[index];
    // A unit that can't be found leaves its cell empty, but its code stays in the row.
    const UOM *unit = database_ ? database_->DAO<UOM>().GetByCode(row.uomCode) : nullptr;
    SetRowTexts(index + 1, row.name, row.text, unit ? unit->name : "");
    for (const int column : {TypeColumn, ValueColumn, UnitColumn}) {
        SetCellHint(column, index + 1, GetCell(column, index + 1));
    }
}

// Runs at each keystroke and accepts any text, as a half-typed number needn't be readable.
// `ReadValues` judges it.
void ParameterGrid::SetValue(int index, const std::string &text) {
    if (HasRow(index)) {
        rows_[index].text = text;
        ShowRow(index);
        emit Edited();
    }
}

void ParameterGrid::SetUnit(int index, int uomCode) {
    if (!HasRow(index) || !database_ || rows_[index].isFile) {
        return;
    }
    // The wizard changes the unit and leaves the number: 10 stays 10. The editor passes the row to
    // `ConvertParameterRow`, and if that fails, neither the cells change nor is `Edited` sent.
    if (use_ == Use::Wizard) {
        rows_[index].uomCode = uomCode;
    } else if (!ConvertParameterRow(*database_.Get(), rows_[index], uomCode)) {
        return;
    }
    ShowRow(index);
    emit Edited();
}

ParmOptionsMap ParameterGrid::GetParameterValues() const {
    ParmOptionsMap values;
    for (const ParameterRow &row : rows_) {
        // Texts go out trimmed but unread, those of empty rows included. If a code occurred twice,
        // the later row would win.
        values[row.code] = {std::string(Utils::Trim(row.text)), row.uomCode};
    }
    return values;
}

// Starts from the stored values, so those without a row in the grid survive. The work is done on a
// copy: on failure `values` is untouched and `unreadable` names the first row that can't be read.
bool ParameterGrid::ReadValues(std::vector<CoordOpParmVal> &values, std::string &unreadable) const {
    std::vector<CoordOpParmVal> result = LoadValues();
    for (int index = 0; HasRow(index); ++index) {
        const ParameterRow &row = rows_[index];
        // An untouched value is kept as stored instead of being read back from its text. A row
        // edited and then restored counts as untouched.
        if (row == shownRows_[index]) {
            continue;
        }
        auto place = std::ranges::find(result, row.code, &CoordOpParmVal::code);
        // `erase` gives the place after the removed value, so the new one takes over its position:
        // of 1, 2, 3 a changed 2 goes back in before the 3. A value that wasn't stored goes to the
        // end.
        place = place == result.end() ? place : result.erase(place);
        // The old value has just been erased, so emptying a row deletes it.
        if (Utils::Trim(row.text).empty()) {
            continue;
        }
        const auto value = database_ ? ReadParameterRow(*database_.Get(), row) : std::nullopt;
        if (!value) {
            unreadable = row.name;
            return false;
        }
        result.insert(place, *value);
    }
    values = std::move(result);
    return true;
}

// Clicks, Enter and Qt's own triggers all pass this one gate. Types can't be edited, and a file
// has no unit.
bool ParameterGrid::edit(const QModelIndex &index, EditTrigger trigger, QEvent *event) {
    const bool canEdit =
        !readOnly_ && database_ && HasRow(index.row()) &&
        (index.column() == ValueColumn || (index.column() == UnitColumn && !rows_[index.row()].isFile));
    return canEdit && StringGrid::edit(index, trigger, event);
}

// Tab goes from value to value: in a unit's list, the next number typed would choose a unit.
QModelIndex ParameterGrid::moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) {
    if (action != MoveNext && action != MovePrevious) {
        return StringGrid::moveCursor(action, modifiers);
    }
    // The column is fixed whatever the current one is: from the unit of one row, Tab goes to the
    // value of the next.
    return model()->index(currentIndex().row() + (action == MoveNext ? 1 : -1), ValueColumn);
}

void ParameterGrid::keyPressEvent(QKeyEvent *event) {
    if (event->key() != Qt::Key_Return && event->key() != Qt::Key_Enter) {
        StringGrid::keyPressEvent(event);
    } else if (state() != EditingState) {
        edit(currentIndex(), AllEditTriggers, nullptr);
    } else if (const int next = currentIndex().row() + 1; HasRow(next)) {
        // The editor closes after this; the next value can be typed at once.
        QTimer::singleShot(0, this, [this, next] { FocusCell(ValueColumn, next + 1); });
    }
}

void ParameterGrid::contextMenuEvent(QContextMenuEvent *event) {
    const int index = currentIndex().row();
    if (!showsDetails_ || !HasRow(index)) {
        return;
    }
    // `popup` returns at once, so the menu deletes itself when it closes and its actions hold
    // their type and code by value.
    auto *menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    const auto add = [&](const char *text, EntityType type, int code) {
        menu->addAction(text, this,
                        [this, type, code] { DBFormFactory::ShowEditor(type, window(), code, database_.Get()); })
            ->setEnabled(code != 0);
    };
    add("Parameter Type Details", EntityType::CoordOpParm, rows_[index].code);
    add("Unit of Measure Details", EntityType::UOM, rows_[index].uomCode);
    menu->popup(event->globalPos());
}

} // namespace Gui
