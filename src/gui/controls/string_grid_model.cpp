/*
 * Translates between two ways of counting: the program's, where headers are rows and columns of
 * the same cell table, and Qt's, where an index starts at the first data cell. The view's calls
 * bring Qt indexes, to which the fixed counts are added; `Announce` subtracts them again to pick
 * the signal that makes the view read a changed cell anew. What the user enters comes in through
 * `setData`, which stores it by `ChangeCell` and then emits a signal in the program's counting.
 */
#include "gui/controls/string_grid_model.h"

#include <algorithm>

namespace Gui {

StringGridModel::StringGridModel(int columnCount, QObject *parent)
    : QAbstractTableModel(parent), columnCount_(columnCount),
      cells_(2, std::vector<Cell>(static_cast<std::size_t>(columnCount))),
      readOnly_(static_cast<std::size_t>(columnCount)) {}

void StringGridModel::SetFixed(int cols, int rows) {
    beginResetModel();
    fixedCols_ = std::clamp(cols, 0, 1);
    fixedRows_ = std::max(rows, 0);
    // With 3 header rows asked for and 2 rows stored, the table grows to 3, so `rowCount` gives 0
    // and not a negative number.
    if (RowCount() < fixedRows_) {
        cells_.resize(static_cast<std::size_t>(fixedRows_), std::vector<Cell>(static_cast<std::size_t>(columnCount_)));
    }
    endResetModel();
}

void StringGridModel::SetRowCount(int count) {
    // Header rows survive: with one of them a count of 0 leaves 1.
    count = std::max(count, fixedRows_);
    const int before = RowCount();
    if (count == before) {
        return;
    }
    if (count < before) {
        // Qt wants the first and last row in its own counting, before the cells change. From 5
        // rows to 3 with one header row, that is 2 to 3.
        beginRemoveRows({}, count - fixedRows_, before - fixedRows_ - 1);
    } else {
        beginInsertRows({}, before - fixedRows_, count - fixedRows_ - 1);
    }
    cells_.resize(static_cast<std::size_t>(count), std::vector<Cell>(static_cast<std::size_t>(columnCount_)));
    if (count < before) {
        endRemoveRows();
    } else {
        endInsertRows();
    }
}

void StringGridModel::SetReadOnly(int col) {
    if (Has(col, 0)) {
        readOnly_[static_cast<std::size_t>(col)] = true;
    }
}

int StringGridModel::rowCount(const QModelIndex &parent) const {
    return parent.isValid() ? 0 : RowCount() - fixedRows_;
}

int StringGridModel::columnCount(const QModelIndex &parent) const {
    return parent.isValid() ? 0 : columnCount_ - fixedCols_;
}

QVariant StringGridModel::data(const QModelIndex &index, int role) const {
    const Cell &cell = At(index.column() + fixedCols_, index.row() + fixedRows_);
    switch (role) {
    case Qt::DisplayRole:
    case Qt::EditRole:
        return cell.text;
    case Qt::ToolTipRole:
        return cell.hint.isEmpty() ? QVariant() : cell.hint;
    case Qt::CheckStateRole:
        return cell.checked ? QVariant(*cell.checked ? Qt::Checked : Qt::Unchecked) : QVariant();
    case Qt::TextAlignmentRole:
        return int(cell.alignment | Qt::AlignVCenter);
    default:
        return {};
    }
}

bool StringGridModel::setData(const QModelIndex &index, const QVariant &value, int role) {
    const int col = index.column() + fixedCols_;
    const int row = index.row() + fixedRows_;
    if (role == Qt::EditRole) {
        const QString text = value.toString();
        // Closing an editor without a change counts as success but not as an edit.
        if (text == At(col, row).text) {
            return true;
        }
        ChangeCell(col, row, [&text](Cell &cell) { cell.text = text; });
        emit TextEdited(col, row);
        return true;
    }
    if (role == Qt::CheckStateRole) {
        const bool state = value.toInt() == Qt::Checked;
        ChangeCell(col, row, [state](Cell &cell) { cell.checked = state; });
        emit CheckBoxClicked(col, row, state);
        return true;
    }
    return false;
}

QVariant StringGridModel::headerData(int section, Qt::Orientation orientation, int role) const {
    const bool columns = orientation == Qt::Horizontal;
    const int col = columns ? section + fixedCols_ : 0;
    // The view has one header line, so the last header row supplies it. Without header rows this
    // is -1 and `Has` turns it down.
    const int row = columns ? fixedRows_ - 1 : section + fixedRows_;
    if (!Has(col, row) || (!columns && fixedCols_ == 0)) {
        return {};
    }
    if (role == Qt::DisplayRole) {
        return At(col, row).text;
    }
    if (role == Qt::TextAlignmentRole) {
        return int(At(col, row).alignment | Qt::AlignVCenter);
    }
    return {};
}

Qt::ItemFlags StringGridModel::flags(const QModelIndex &index) const {
    const int col = index.column() + fixedCols_;
    if (!index.isValid()) {
        // The invalid index stands for the space outside the cells. Drops are accepted only there,
        // so rows land between others and not on a cell.
        return Qt::ItemIsDropEnabled;
    }
    Qt::ItemFlags flags = Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsDragEnabled | Qt::ItemNeverHasChildren;
    // A check box rules out editing the text, and it can be clicked even in a read-only column.
    if (At(col, index.row() + fixedRows_).checked) {
        flags |= Qt::ItemIsUserCheckable;
    } else if (!readOnly_[static_cast<std::size_t>(col)]) {
        flags |= Qt::ItemIsEditable;
    }
    return flags;
}

void StringGridModel::Announce(int col, int row) {
    if (col < fixedCols_ && row >= fixedRows_) {
        emit headerDataChanged(Qt::Vertical, row - fixedRows_, row - fixedRows_);
    } else if (row < fixedRows_) {
        // The corner cell would get section -1, so it is reported as section 0.
        emit headerDataChanged(Qt::Horizontal, std::max(col - fixedCols_, 0), std::max(col - fixedCols_, 0));
    } else {
        emit dataChanged(index(row - fixedRows_, col - fixedCols_), index(row - fixedRows_, col - fixedCols_));
    }
}

} // namespace Gui
