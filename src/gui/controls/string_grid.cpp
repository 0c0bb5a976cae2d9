/*
 * Wraps a Qt table so that callers address cells by column and row with the fixed ones included,
 * while the view counts from the first data cell. The model holds texts, hints and check boxes,
 * the header paints the fixed rows, and the delegate supplies editors and hides selection marks.
 * Wanted widths are kept per column and go through ApplyStretch to the column fitter, so whatever
 * changes widths, stretching or fixed columns ends there. Set the fixed columns before adding
 * columns or choices, since both depend on their number.
 */
#include "gui/controls/string_grid.h"

#include "gui/base/text.h"
#include "gui/controls/column_fitter.h"
#include "gui/controls/grid_header.h"
#include "gui/controls/string_grid_model.h"

#include <algorithm>
#include <functional>
#include <map>
#include <set>
#include <utility>

#include <QAbstractButton>
#include <QComboBox>
#include <QDropEvent>
#include <QHBoxLayout>
#include <QLabel>
#include <QScrollBar>
#include <QStyledItemDelegate>
#include <QTimer>
#include <QWheelEvent>

namespace Gui {

namespace {

constexpr int CellMargin = 8; ///< what the style leaves free beside a text, on both sides together

/// Opens its list at once and is done when that closes, with or without a choice.
class ChoiceEditor : public QComboBox {
  public:
    ChoiceEditor(QWidget *parent, std::function<void(QWidget *)> done) : QComboBox(parent), done_(std::move(done)) {
        // Waits for the event loop, because the items are added only after this constructor.
        QTimer::singleShot(0, this, &ChoiceEditor::showPopup);
    }
    void hidePopup() override {
        QComboBox::hidePopup();
        QTimer::singleShot(0, this, [this] { done_(this); }); // the choice is made after this
    }

  private:
    std::function<void(QWidget *)> done_;
};

} // namespace

class StringGrid::Delegate : public QStyledItemDelegate {
  public:
    using QStyledItemDelegate::QStyledItemDelegate;

    std::map<int, std::vector<std::string>> choices; ///< by the column of the view
    int dropDownCount = 10;
    bool showSelection = true;
    bool hideFocus = false;

    QWidget *createEditor(QWidget *parent, const QStyleOptionViewItem &option,
                          const QModelIndex &index) const override {
        // Columns without choices get Qt's usual text editor, and so do those for which the casts
        // in the next two methods give null.
        const auto offered = choices.find(index.column());
        if (offered == choices.end()) {
            return QStyledItemDelegate::createEditor(parent, option, index);
        }
        auto *self = const_cast<Delegate *>(this); // signals can't be const
        auto *combo = new ChoiceEditor(parent, [self](QWidget *editor) {
            // The order matters: the first signal makes the view store the choice through
            // setModelData, the second gives the editor up.
            emit self->commitData(editor);
            emit self->closeEditor(editor);
        });
        for (const std::string &choice : offered->second) {
            combo->addItem(q(choice));
        }
        combo->setMaxVisibleItems(dropDownCount);
        return combo;
    }

    void setEditorData(QWidget *editor, const QModelIndex &index) const override {
        auto *combo = qobject_cast<QComboBox *>(editor);
        if (!combo) {
            return QStyledItemDelegate::setEditorData(editor, index);
        }
        // The cell may hold a text that isn't offered any more; it stays until another is chosen.
        const QString text = index.data(Qt::EditRole).toString();
        combo->setPlaceholderText(text);
        // A text that isn't offered gives -1, and the box then shows the placeholder set above.
        combo->setCurrentIndex(combo->findText(text, Qt::MatchExactly | Qt::MatchCaseSensitive));
    }

    void setModelData(QWidget *editor, QAbstractItemModel *model, const QModelIndex &index) const override {
        auto *combo = qobject_cast<QComboBox *>(editor);
        if (!combo) {
            QStyledItemDelegate::setModelData(editor, model, index);
        } else if (combo->currentIndex() >= 0) {
            // Reached only with an entry chosen. Closing the list without one leaves a text that
            // isn't offered untouched, rather than emptying the cell.
            model->setData(index, combo->currentText(), Qt::EditRole);
        }
    }

  protected:
    void initStyleOption(QStyleOptionViewItem *option, const QModelIndex &index) const override {
        QStyledItemDelegate::initStyleOption(option, index);
        // Changes the look alone: the selection itself and its signals go on as before.
        if (!showSelection) {
            option->state &= ~QStyle::State_Selected;
        } else if (hideFocus) {
            option->state &= ~QStyle::State_HasFocus;
        }
    }
};

StringGrid::StringGrid(int columnCount, QWidget *parent)
    : QTableView(parent), model_(new StringGridModel(columnCount, this)), delegate_(new Delegate(this)),
      widths_(static_cast<std::size_t>(columnCount), 64) {
    setModel(model_);
    setItemDelegate(delegate_);
    setHorizontalHeader(new GridHeader(model_, this));
    // The fitter attaches itself to the header that it is given, so the grid's own header has to
    // be in place by now.
    fitter_ = new ColumnFitter(horizontalHeader());
    // Stops the user from dragging; the fitter can still resize the sections.
    horizontalHeader()->setSectionResizeMode(QHeaderView::Fixed);
    verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
    verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 8);
    verticalHeader()->hide();
    setHorizontalScrollMode(ScrollPerPixel);
    setEditTriggers(AnyKeyPressed | EditKeyPressed | DoubleClicked);
    setTabKeyNavigation(false); // Tab leaves the grid; while a cell is edited it goes to the next one
    ApplySelectionMode();
    ApplyStretch();

    connect(model_, &StringGridModel::TextEdited, this, &StringGrid::CellEdited);
    connect(model_, &StringGridModel::CheckBoxClicked, this, &StringGrid::CheckBoxClicked);
    connect(this, &QTableView::clicked, this, [this](const QModelIndex &index) {
        // edit() opens an editor whatever the triggers are, so a grid with editing disabled has to
        // be ruled out here.
        if (delegate_->choices.count(index.column()) > 0 && editTriggers() != NoEditTriggers) {
            edit(index); // the list opens with one click
        }
    });
}

void StringGrid::SetFixedColsRows(int cols, int rows) {
    model_->SetFixed(cols, rows);
    verticalHeader()->setVisible(model_->FixedCols() > 0);
    horizontalHeader()->setVisible(rows > 0);
    // The columns of the view have shifted against those of the grid, so each width has to reach
    // its new place.
    ApplyStretch();
}

void StringGrid::AddColumn(std::string_view header, int width) {
    // Counts the calls: the first one fills column 0, the next column 1. Calls beyond the model's
    // columns do nothing.
    const int col = nextColumn_++;
    if (!model_->Has(col, 0)) {
        return;
    }
    SetCell(col, 0, header);
    widths_[static_cast<std::size_t>(col)] = width;
    if (col < model_->FixedCols()) {
        // GridHeader paints no fixed columns, so their heading goes onto the button that Qt puts
        // where the two headers meet.
        auto *corner = findChild<QAbstractButton *>(QString(), Qt::FindDirectChildrenOnly);
        auto *layout = new QHBoxLayout(corner);
        layout->setContentsMargins(4, 0, 4, 0);
        layout->addWidget(new QLabel(q(header)));
    }
    ApplyStretch();
}

void StringGrid::SetStretchColumn(int col) {
    // Replaces the former choice, so one column at most stretches after this.
    stretching_ = {col};
    ApplyStretch();
}

void StringGrid::SetStretch(bool stretch) {
    // Which columns stretch is remembered while this is off, so it can be turned on again without
    // naming them.
    stretch_ = stretch;
    ApplyStretch();
}

void StringGrid::StretchAllColumns() {
    stretching_.clear();
    for (int col = 0; col < model_->ColCount(); ++col) {
        stretching_.push_back(col);
    }
    ApplyStretch();
}

void StringGrid::ApplyStretch() {
    const int fixedCols = model_->FixedCols();
    if (fixedCols > 0) {
        // The vertical header stands in for the fixed columns and takes the width of the first.
        verticalHeader()->setFixedWidth(widths_.front());
    }
    // Sets every column anew, which also undoes widths that the user has dragged. With one fixed
    // column, column 3 of the grid is column 2 of the view.
    for (int col = fixedCols; col < model_->ColCount(); ++col) {
        const int width = widths_[static_cast<std::size_t>(col)];
        if (stretch_ && std::count(stretching_.begin(), stretching_.end(), col) > 0) {
            // For a stretching column the wanted width is the least that it may have.
            fitter_->SetStretching(col - fixedCols, width);
        } else {
            fitter_->SetFixed(col - fixedCols, width);
        }
    }
}

void StringGrid::EnableColumnSizing() { horizontalHeader()->setSectionResizeMode(QHeaderView::Interactive); }

void StringGrid::EnableRowSizing() { verticalHeader()->setSectionResizeMode(QHeaderView::Interactive); }

void StringGrid::SetColumnWidths(int width, int minimum, int maximum) {
    std::fill(widths_.begin(), widths_.end(), width);
    // The limits don't touch the width given here; AutoSizeColumns applies them.
    minimumWidth_ = minimum;
    maximumWidth_ = maximum;
    ApplyStretch();
}

void StringGrid::AutoSizeColumns(bool withHeaders, int margin) {
    for (int col = 0; col < model_->ColCount(); ++col) {
        int width = 0;
        for (int row = withHeaders ? 0 : model_->FixedRows(); row < model_->RowCount(); ++row) {
            // The text of a merged heading spreads over several columns and would make its first
            // one too wide.
            if (const StringGridModel::Cell &cell = model_->At(col, row); cell.colSpan == 1) {
                width = std::max(width, fontMetrics().size(0, cell.text).width());
            }
        }
        width += CellMargin + margin;
        // A maximum of 0 means no limit. A text of 100 with a margin of 4 needs 112; a maximum of
        // 90 makes it 90. The minimum comes last and wins if the two contradict each other.
        if (maximumWidth_ > 0) {
            width = std::min(width, maximumWidth_);
        }
        widths_[static_cast<std::size_t>(col)] = std::max(width, minimumWidth_);
    }
    ApplyStretch();
}

void StringGrid::AutoSizeRows(int margin) {
    // Starts from the contents each time, so repeated calls don't add up their margins.
    resizeRowsToContents();
    if (margin > 0) {
        for (int row = 0; row < model_->rowCount(); ++row) {
            setRowHeight(row, rowHeight(row) + margin);
        }
    }
}

void StringGrid::MergeCells(int col, int row, int colSpan, int rowSpan) {
    if (row >= model_->FixedRows() && model_->Has(col, row)) {
        // Data cells are merged by the view, which takes rows before columns. With one fixed
        // column and row, the cell at column 2, row 3 becomes row 2, column 1.
        return setSpan(row - model_->FixedRows(), col - model_->FixedCols(), rowSpan, colSpan);
    }
    // Header cells are merged by GridHeader, which reads the spans from the model.
    model_->ChangeCell(col, row, [&](StringGridModel::Cell &cell) {
        cell.colSpan = colSpan;
        cell.rowSpan = rowSpan;
    });
}

void StringGrid::SetCellAlignment(int col, int row, Qt::Alignment alignment) {
    model_->ChangeCell(col, row, [alignment](StringGridModel::Cell &cell) { cell.alignment = alignment; });
}

// Stops the lists that open with one click too, as the click handler looks at the triggers.
void StringGrid::DisableEditing() { setEditTriggers(NoEditTriggers); }

void StringGrid::SetColumnReadOnly(int col) { model_->SetReadOnly(col); }

void StringGrid::SetColumnChoices(int col, std::vector<std::string> choices) {
    // Stored under the view's number, as the delegate sees it. Fixed columns set afterwards would
    // leave the choices at a different column of the grid.
    delegate_->choices[col - model_->FixedCols()] = std::move(choices);
}

// Read when an editor is made, so a list that is already open keeps its length.
void StringGrid::SetDropDownCount(int count) { delegate_->dropDownCount = count; }

// Includes the fixed rows, unlike the model's `rowCount`, which the view uses.
int StringGrid::GetRowCount() const { return model_->RowCount(); }

void StringGrid::SetRowCount(int count) { model_->SetRowCount(count); }

void StringGrid::SetCell(int col, int row, std::string_view text) {
    model_->ChangeCell(col, row, [text](StringGridModel::Cell &cell) { cell.text = q(text); });
}

std::string StringGrid::GetCell(int col, int row) const {
    return model_->Has(col, row) ? s(model_->At(col, row).text) : std::string();
}

void StringGrid::ClearRows(int first, int last) {
    // Both ends are included. Only the texts go; hints and check boxes stay.
    for (int row = first; row <= last; ++row) {
        for (int col = 0; col < model_->ColCount(); ++col) {
            SetCell(col, row, {});
        }
    }
}

void StringGrid::SetCellHint(int col, int row, std::string_view hint) {
    model_->ChangeCell(col, row, [hint](StringGridModel::Cell &cell) { cell.hint = q(hint); });
}

void StringGrid::AddCheckBox(int col, int row, bool state) {
    // The state is optional in the model: having one at all is what makes a cell a check box.
    model_->ChangeCell(col, row, [state](StringGridModel::Cell &cell) { cell.checked = state; });
}

bool StringGrid::SetCheckBoxState(int col, int row, bool state) {
    // Refuses cells without a check box, which AddCheckBox would otherwise turn into one.
    if (!model_->Has(col, row) || !model_->At(col, row).checked) {
        return false;
    }
    AddCheckBox(col, row, state);
    return true;
}

bool StringGrid::GetCheckBoxState(int col, int row) const {
    // False stands for a box that isn't ticked as well as for a cell that has none.
    return model_->Has(col, row) && model_->At(col, row).checked.value_or(false);
}

// The view takes ownership of the control and deletes the one that it replaces. Only data cells
// can hold one.
void StringGrid::SetCellControl(int col, int row, QWidget *control) { setIndexWidget(Index(col, row), control); }

void StringGrid::SetShowSelection(bool show) {
    delegate_->showSelection = show;
    viewport()->update();
}

void StringGrid::HideFocusRect() {
    delegate_->hideFocus = true;
    viewport()->update();
}

void StringGrid::SetRangeSelect(bool rangeSelect) {
    rangeSelect_ = rangeSelect;
    ApplySelectionMode();
}

void StringGrid::SetRowSelect(bool rowSelect, bool disjunct) {
    rowSelect_ = rowSelect;
    disjunct_ = disjunct;
    ApplySelectionMode();
}

void StringGrid::ApplySelectionMode() {
    setSelectionBehavior(rowSelect_ ? QAbstractItemView::SelectRows : QAbstractItemView::SelectItems);
    // Selecting separate rows takes precedence over a range, and a range over a single cell or
    // row.
    setSelectionMode(disjunct_ ? ExtendedSelection : rangeSelect_ ? ContiguousSelection : SingleSelection);
}

QModelIndex StringGrid::Index(int col, int row) const {
    // With one fixed column and two fixed rows, the cell at column 3, row 5 is row 3, column 2 of
    // the view. Header cells have no index there.
    return model_->index(row - model_->FixedRows(), col - model_->FixedCols());
}

void StringGrid::SelectRows(int row, int count) {
    // Cuts the range down to data rows that exist. With one fixed row, row 0 and a count of 3
    // select rows 1 and 2; a range with nothing left changes nothing.
    const int first = std::max(row, model_->FixedRows());
    const int last = std::min(row + count, model_->RowCount()) - 1;
    if (last < first) {
        return;
    }
    const QItemSelection rows(Index(model_->FixedCols(), first), Index(model_->ColCount() - 1, last));
    // Moves the current cell without selecting, so that the keyboard goes on from here and the
    // next line alone decides on the selection.
    selectionModel()->setCurrentIndex(rows.first().topLeft(), QItemSelectionModel::NoUpdate);
    // Where separate rows may be selected, these are added to the ones already chosen.
    selectionModel()->select(rows, disjunct_ ? QItemSelectionModel::Select : QItemSelectionModel::ClearAndSelect);
}

void StringGrid::SelectRows(bool relative, int row, int count) {
    SelectRows(relative ? row + model_->FixedRows() : row, count);
}

void StringGrid::FocusCell(int col, int row) {
    // The selection stays as it is; only the focus moves.
    selectionModel()->setCurrentIndex(Index(col, row), QItemSelectionModel::NoUpdate);
    scrollTo(currentIndex());
}

int StringGrid::GetSelectedRow() const {
    const std::vector<int> rows = GetSelectedRows();
    // 0 also means that nothing is selected. It can't be mistaken for a data row as long as there
    // is a fixed row.
    return rows.empty() ? 0 : rows.front();
}

std::vector<int> StringGrid::GetSelectedRows() const {
    // Two selected cells of one row can lie in separate ranges; the set keeps each row once and in
    // order.
    std::set<int> rows;
    for (const QItemSelectionRange &range : selectionModel()->selection()) {
        for (int row = range.top(); row <= range.bottom(); ++row) {
            rows.insert(row + model_->FixedRows());
        }
    }
    return {rows.begin(), rows.end()};
}

bool StringGrid::GetSelection(bool relative, int &left, int &right, int &top, int &bottom) const {
    QRect cells;
    for (const QItemSelectionRange &range : selectionModel()->selection()) {
        // Grows to the smallest rectangle around all ranges, so with separate ranges it also takes
        // in unselected cells between them.
        cells |= QRect(range.left(), range.top(), range.width(), range.height());
    }
    if (cells.isEmpty()) {
        // The caller's four variables keep their values here.
        return false;
    }
    if (!relative) {
        // `relative` means counted from the first data cell, which is how the ranges come.
        cells.translate(model_->FixedCols(), model_->FixedRows());
    }
    left = cells.left();
    right = cells.right();
    top = cells.top();
    bottom = cells.bottom();
    return true;
}

void StringGrid::SetWheelScroll(int rows) {
    // With 0 rows the wheel falls back to Qt's usual scrolling.
    wheelMovesSelection_ = false;
    wheelRows_ = rows;
}

void StringGrid::EnableRowDragDrop() {
    setDragDropMode(InternalMove);
    // Makes a drop insert between rows instead of writing over the cells below it.
    setDragDropOverwriteMode(false);
}

void StringGrid::selectionChanged(const QItemSelection &selected, const QItemSelection &deselected) {
    QTableView::selectionChanged(selected, deselected);
    // Sent for selections made by code too, so a handler that selects rows itself gets called
    // again.
    emit SelectionChanged();
}

void StringGrid::wheelEvent(QWheelEvent *event) {
    // A full notch is 120, so 240 gives 2. Finer steps of a touchpad give 0 and are left to Qt,
    // which scrolls smoothly.
    const int notches = event->angleDelta().y() / QWheelEvent::DefaultDeltasPerStep;
    if (notches == 0 || (!wheelMovesSelection_ && wheelRows_ == 0)) {
        return QTableView::wheelEvent(event);
    }
    if (!wheelMovesSelection_) {
        return verticalScrollBar()->setValue(verticalScrollBar()->value() - notches * wheelRows_);
    }
    // Wheeling up is positive and moves towards row 0: two notches from row 5 give row 3. Without
    // a current cell the row is -1, which the limits bring into range; in an empty grid the inner
    // maximum keeps the upper limit from falling below the lower.
    const int row = std::clamp(currentIndex().row() - notches, 0, std::max(model_->rowCount() - 1, 0));
    setCurrentIndex(model_->index(row, std::max(currentIndex().column(), 0)));
}

void StringGrid::dropEvent(QDropEvent *event) {
    const QPoint position = event->position().toPoint();
    const QModelIndex below = indexAt(position);
    // A drop below the last row means the end of the grid.
    int row = model_->rowCount();
    if (below.isValid()) {
        // The lower half of a row stands for the gap after it. Below the middle of view row 4,
        // with one fixed row, the signal carries 4 + 1 + 1 = 6.
        row = below.row() + (position.y() > visualRect(below).center().y() ? 1 : 0);
    }
    // The target is worked out before this call, since the base class changes the rows and the
    // position would then meet a different one.
    QTableView::dropEvent(event);
    emit RowsDropped(row + model_->FixedRows());
}

} // namespace Gui
