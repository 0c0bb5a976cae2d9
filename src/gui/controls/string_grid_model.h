/*
 * Keeps the texts, hints, check boxes and alignments of a grid in one table and offers it to Qt's
 * views. The program's methods count with the headers, the overridden Qt methods without them;
 * `fixedCols_` and `fixedRows_` are the difference. A cell is changed through `ChangeCell`, which
 * also tells the view.
 */
#pragma once

#include <optional>
#include <vector>

#include <QAbstractTableModel>

namespace Gui {

/// The cells of a `StringGrid`, headers included and counted as there.
class StringGridModel : public QAbstractTableModel {
    Q_OBJECT

  public:
    struct Cell {
        QString text;
        QString hint;
        std::optional<bool> checked; ///< only cells with a check box have a value
        Qt::Alignment alignment = Qt::AlignLeft;
        // The model only keeps the spans; none of its own methods reads them.
        int colSpan = 1; ///< of headers
        int rowSpan = 1;
    };

    StringGridModel(int columnCount, QObject *parent);

    int FixedCols() const { return fixedCols_; }
    int FixedRows() const { return fixedRows_; }
    void SetFixed(int cols, int rows);
    int ColCount() const { return columnCount_; }
    int RowCount() const { return static_cast<int>(cells_.size()); }
    void SetRowCount(int count);

    bool Has(int col, int row) const { return col >= 0 && col < columnCount_ && row >= 0 && row < RowCount(); }
    // Does not check the range, so ask `Has` first unless the index is known to be valid. The
    // reference does not outlast a change of the row count.
    const Cell &At(int col, int row) const {
        return cells_[static_cast<std::size_t>(row)][static_cast<std::size_t>(col)];
    }
    /// Ignored where there is no cell.
    template <class Change> void ChangeCell(int col, int row, Change change) {
        if (!Has(col, row)) {
            return;
        }
        // The cell is changed before the signal goes out, since the view may read it at once.
        change(cells_[static_cast<std::size_t>(row)][static_cast<std::size_t>(col)]);
        Announce(col, row);
    }
    void SetReadOnly(int col);

    int rowCount(const QModelIndex &parent = {}) const override;
    int columnCount(const QModelIndex &parent = {}) const override;
    QVariant data(const QModelIndex &index, int role) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role) override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;
    Qt::DropActions supportedDropActions() const override { return Qt::MoveAction; }
    /// Nothing: the grid's owner moves its own records.
    bool dropMimeData(const QMimeData *, Qt::DropAction, int, int, const QModelIndex &) override { return false; }

  signals:
    // Both signals come from `setData` alone, so `ChangeCell` by itself reports no edit. They
    // count with the headers.
    void TextEdited(int col, int row);
    void CheckBoxClicked(int col, int row, bool state);

  private:
    void Announce(int col, int row);

    int columnCount_;
    int fixedCols_ = 0;
    int fixedRows_ = 1;
    // Each row holds `columnCount_` cells, which the check in `Has` relies on.
    std::vector<std::vector<Cell>> cells_; ///< by row
    std::vector<bool> readOnly_;           ///< by column
};

} // namespace Gui
