/*
 * Draws a table whose rows exist only as a count: a private model answers the view by calling the
 * owner's functions with a row and the tag of a column. Inside, columns go by position; towards
 * the owner they go by tag. Changes of the row count pass through the model's begin and end calls,
 * so that the view and its selection follow. Selections come and go as plain row numbers, which
 * are joined into ranges on their way to the selection model.
 */
#include "gui/controls/virtual_list.h"

#include "gui/base/text.h"
#include "gui/controls/column_fitter.h"

#include <algorithm>

#include <QAbstractTableModel>
#include <QHeaderView>
#include <QPixmap>
#include <QStyledItemDelegate>

namespace Gui {

namespace {

constexpr int LeastStretchingWidth = 120;

/// Follows what is aligned to the right, or a number would touch the text of the next column. Qt drops plain blanks.
QString Gap() { return QString(2, QChar::Nbsp); }

class SpacedCells : public QStyledItemDelegate {
  public:
    using QStyledItemDelegate::QStyledItemDelegate;

  protected:
    // The base call fills in text and alignment from the model, so the gap can only be added after
    // it. It goes into the drawn text alone; what CellText returned is not touched.
    void initStyleOption(QStyleOptionViewItem *cell, const QModelIndex &index) const override {
        QStyledItemDelegate::initStyleOption(cell, index);
        if (cell->displayAlignment & Qt::AlignRight) {
            cell->text += Gap();
        }
    }
};

class SpacedHeader : public QHeaderView {
  public:
    SpacedHeader() : QHeaderView(Qt::Horizontal) {}

  protected:
    void initStyleOptionForIndex(QStyleOptionHeader *caption, int section) const override {
        QHeaderView::initStyleOptionForIndex(caption, section);
        if (caption->textAlignment & Qt::AlignRight) {
            caption->text += Gap();
        }
    }
};

} // namespace

class VirtualList::Rows : public QAbstractTableModel {
  public:
    struct Column {
        QString caption;
        int tag;
        Qt::Alignment alignment;
    };

    // The list is still being constructed when it makes this model, so the reference is only
    // stored here and first used when the view asks for something.
    explicit Rows(const VirtualList &list) : list_(list) {}

    void AddColumn(Column column) {
        // The new column goes to the end, so the old size is its position and both the first and
        // the last column of the insertion.
        const int position = static_cast<int>(columns_.size());
        beginInsertColumns({}, position, position);
        columns_.push_back(std::move(column));
        endInsertColumns();
    }

    const std::vector<Column> &Columns() const { return columns_; }

    void Reset(int count) {
        beginResetModel();
        count_ = count;
        endResetModel();
    }

    // Only the rows at the end are announced, which is why the others stay selected. From 5 to 8
    // inserts rows 5 to 7, from 8 to 5 removes rows 5 to 7, and an equal count does nothing.
    void Resize(int count) {
        if (count > count_) {
            beginInsertRows({}, count_, count - 1);
            count_ = count;
            endInsertRows();
        } else if (count < count_) {
            beginRemoveRows({}, count, count_ - 1);
            count_ = count;
            endRemoveRows();
        }
    }

    // A valid parent is a row, and rows have no children; without this check a tree view would
    // find the whole table again below each row.
    int rowCount(const QModelIndex &parent = {}) const override { return parent.isValid() ? 0 : count_; }
    int columnCount(const QModelIndex &parent = {}) const override {
        return parent.isValid() ? 0 : static_cast<int>(columns_.size());
    }

    QVariant data(const QModelIndex &index, int role) const override {
        const Column &column = columns_[static_cast<std::size_t>(index.column())];
        switch (role) {
        case Qt::DisplayRole:
            return q(list_.CellText(index.row(), column.tag));
        case Qt::DecorationRole:
            return Icon(index);
        case Qt::SizeHintRole:
            // The taller of text and icon sets the height, with 4 pixels to spare: a text of 15
            // and an icon of 16 give 20. The width of 0 leaves the columns to the fitter.
            return QSize(0, qMax(list_.fontMetrics().height(), list_.IconSide()) + 4);
        case Qt::ToolTipRole:
            return list_.RowHint ? QVariant(q(list_.RowHint(index.row()))) : QVariant();
        case Qt::TextAlignmentRole:
            return int(column.alignment | Qt::AlignVCenter);
        default:
            return {};
        }
    }

    QVariant headerData(int section, Qt::Orientation orientation, int role) const override {
        if (orientation != Qt::Horizontal || section >= columnCount()) {
            return {};
        }
        const Column &column = columns_[static_cast<std::size_t>(section)];
        if (role == Qt::DisplayRole) {
            return column.caption;
        }
        if (role == Qt::TextAlignmentRole) {
            return int(column.alignment | Qt::AlignVCenter);
        }
        return {};
    }

    Qt::ItemFlags flags(const QModelIndex &) const override {
        return Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemNeverHasChildren;
    }

  private:
    QVariant Icon(const QModelIndex &index) const {
        if (!list_.CellIcon) {
            return {};
        }
        const QIcon icon = list_.CellIcon(index.row(), columns_[static_cast<std::size_t>(index.column())].tag);
        // A null icon is good enough in later columns; only the first one needs a blank in its
        // place.
        if (!icon.isNull() || index.column() > 0) {
            return icon;
        }
        // The texts of the first column begin at the same place, with and without an icon.
        QPixmap blank(list_.IconSide(), 1);
        // A new pixmap has undefined contents until it is filled. One pixel of height will do, as
        // only the width moves the text.
        blank.fill(Qt::transparent);
        return blank;
    }

    const VirtualList &list_;
    std::vector<Column> columns_;
    int count_ = 0;
};

VirtualList::VirtualList(QWidget *parent) : QTreeView(parent), rows_(std::make_unique<Rows>(*this)) {
    setHeader(new SpacedHeader);
    setItemDelegate(new SpacedCells(this));
    // The view doesn't own its model; rows_ does, and the destructor has to part the two.
    setModel(rows_.get());
    setRootIsDecorated(false);
    setItemsExpandable(false);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    setSelectionBehavior(SelectRows);
    SetMultiSelect(true);
    setVerticalScrollMode(ScrollPerItem);
    // Made after setHeader, because it must work on the header that stays.
    fitter_ = new ColumnFitter(header());
    header()->setSectionsMovable(false);
    // A header made by hand isn't clickable at first, and sectionClicked would never come.
    header()->setSectionsClickable(true);
    connect(header(), &QHeaderView::sectionClicked, this,
            [this](int section) { emit ColumnClicked(rows_->Columns()[static_cast<std::size_t>(section)].tag); });
}

VirtualList::~VirtualList() {
    blockSignals(true); // the owner may be half gone
    // Members are destroyed before the QTreeView base, so the view lets go of the model while it
    // still exists.
    setModel(nullptr);
}

void VirtualList::AddColumn(std::string_view caption, int width, int tag, Qt::Alignment alignment) {
    // Taken before the column is added, when the count is still the position that the new column
    // will get.
    const int section = rows_->columnCount();
    rows_->AddColumn({q(caption), tag, alignment});
    if (width == 0) {
        fitter_->SetStretching(section, LeastStretchingWidth);
    } else {
        // The gap is paid for on top, so that the whole width remains for the text: if the two
        // blanks take 8 pixels, a right-aligned column of 75 becomes 83.
        fitter_->SetFixed(section, width + (alignment & Qt::AlignRight ? fontMetrics().horizontalAdvance(Gap()) : 0));
    }
}

// Never narrows: a column that already has the width is left alone. The width is taken as given,
// without the gap that AddColumn puts on top.
void VirtualList::WidenColumn(int tag, int width) {
    for (int section = 0; section < rows_->columnCount(); ++section) {
        if (rows_->Columns()[static_cast<std::size_t>(section)].tag == tag && columnWidth(section) < width) {
            fitter_->SetFixed(section, width);
        }
    }
}

int VirtualList::IconSide() const { return style()->pixelMetric(QStyle::PM_SmallIconSize, nullptr, this); }

void VirtualList::SetMultiSelect(bool multiSelect) {
    setSelectionMode(multiSelect ? ExtendedSelection : SingleSelection);
}

void VirtualList::SetItemCount(int count) {
    rows_->Reset(std::max(count, 0));
    // The reset drops the old selection without a signal. With rows, selecting the first one leads
    // to SelectionChanged; without rows it has to be emitted here, or the owner would not hear of
    // the change.
    if (count > 0) {
        SelectIndexes({0}, true);
    } else {
        emit SelectionChanged();
    }
}

void VirtualList::ResizeItemCount(int count) { rows_->Resize(std::max(count, 0)); }

int VirtualList::GetItemCount() const { return rows_->rowCount(); }

int VirtualList::GetSelectedCount() const { return static_cast<int>(GetSelectedIndexes().size()); }

// The selection model keeps ranges in no promised order, and several may touch the same row in
// different columns. Sorting and removing repeats gives each row once: ranges 5 to 6 and 2 to 3
// become 2, 3, 5, 6.
std::vector<int> VirtualList::GetSelectedIndexes() const {
    std::vector<int> indexes;
    for (const QItemSelectionRange &range : selectionModel()->selection()) {
        for (int row = range.top(); row <= range.bottom(); ++row) {
            indexes.push_back(row);
        }
    }
    std::sort(indexes.begin(), indexes.end());
    indexes.erase(std::unique(indexes.begin(), indexes.end()), indexes.end());
    return indexes;
}

void VirtualList::SelectIndexes(const std::vector<int> &indexes, bool makeVisible) {
    std::vector<int> rows;
    std::copy_if(indexes.begin(), indexes.end(), std::back_inserter(rows),
                 [this](int index) { return index >= 0 && index < GetItemCount(); });
    if (rows.empty()) {
        return clearSelection();
    }
    // Taken before the sort, since the focus belongs to the index that the caller named first, not
    // to the smallest.
    const QModelIndex first = rows_->index(rows.front(), 0);
    std::sort(rows.begin(), rows.end());

    QItemSelection selection;
    const int lastColumn = rows_->columnCount() - 1;
    // Joins neighbours into one range, so that thousands of rows don't become thousands of ranges.
    // Repeats are swallowed by the <=: the rows 2, 3, 3, 4, 7 give the ranges 2 to 4 and 7 to 7.
    for (std::size_t from = 0, to = 0; from < rows.size(); from = to) {
        for (to = from + 1; to < rows.size() && rows[to] <= rows[to - 1] + 1;) {
            ++to;
        }
        selection.append(QItemSelectionRange(rows_->index(rows[from], 0), rows_->index(rows[to - 1], lastColumn)));
    }
    // NoUpdate moves the focus without touching the selection. The selection is then replaced in a
    // single call, so the owner gets one signal for it.
    selectionModel()->setCurrentIndex(first, QItemSelectionModel::NoUpdate);
    selectionModel()->select(selection, QItemSelectionModel::ClearAndSelect);
    if (makeVisible) {
        scrollTo(first);
    }
}

void VirtualList::ShowSortColumn(int tag, bool descending) {
    const std::vector<Rows::Column> &columns = rows_->Columns();
    const auto found =
        std::find_if(columns.begin(), columns.end(), [tag](const Rows::Column &column) { return column.tag == tag; });
    // An unknown tag hides the arrow, which is the way to show the rows as unsorted.
    header()->setSortIndicatorShown(found != columns.end());
    header()->setSortIndicator(static_cast<int>(found - columns.begin()),
                               descending ? Qt::DescendingOrder : Qt::AscendingOrder);
}

// The selection model reports here whether the user or the code made the change. The base call
// comes first, as it has the changed rows redrawn.
void VirtualList::selectionChanged(const QItemSelection &selected, const QItemSelection &deselected) {
    QTreeView::selectionChanged(selected, deselected);
    emit SelectionChanged();
}

} // namespace Gui
