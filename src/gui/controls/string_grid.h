#pragma once

#include <string>
#include <string_view>
#include <vector>

#include <QTableView>

namespace Gui {

class ColumnFitter;
class StringGridModel;

/// A grid of texts with editors, check boxes and headers. Columns and rows are counted from 0 with the headers
/// included: row 0 is the header row, row 1 the first with data. At first there is one row of each, and cells can be
/// edited.
///     grid->AddColumn("Line Type", 120);
///     grid->AddColumn("Line Type Name", 120);
///     grid->SetStretchColumn(1);
///     grid->SetRowCount(1 + names.size());
///     grid->SetRowTexts(1, "P", "Prime");
class StringGrid : public QTableView {
    Q_OBJECT

  public:
    explicit StringGrid(int columnCount, QWidget *parent = nullptr);

    /// At most one header column, which stands still when the grid scrolls. Before the columns are added.
    void SetFixedColsRows(int cols, int rows);
    /// Writes the header of the next column.
    void AddColumn(std::string_view header, int width);
    /// This column alone takes the width that the others leave; at first column 0 does.
    void SetStretchColumn(int col);
    void SetStretch(bool stretch);
    void StretchAllColumns();
    void EnableColumnSizing();
    void EnableRowSizing();
    /// The limits hold for `AutoSizeColumns`; 0 is none.
    void SetColumnWidths(int width, int minimum, int maximum);
    void AutoSizeColumns(bool withHeaders, int margin);
    void AutoFitColumns(bool withHeaders) { AutoSizeColumns(withHeaders, 0); }
    void AutoSizeRows(int margin);
    void SetMultiLineCells(bool multiLine) { setWordWrap(multiLine); }
    void MergeCells(int col, int row, int colSpan, int rowSpan);
    void SetCellAlignment(int col, int row, Qt::Alignment alignment);

    void DisableEditing();
    void SetColumnReadOnly(int col);
    /// The column's cells are edited by choosing one of the texts.
    void SetColumnChoices(int col, std::vector<std::string> choices);
    /// The number of choices seen at once.
    void SetDropDownCount(int count);

    int GetRowCount() const;
    /// Rows come and go at the end.
    void SetRowCount(int count);
    void SetCell(int col, int row, std::string_view text);
    std::string GetCell(int col, int row) const;
    /// From column 0 on.
    template <class... Texts> void SetRowTexts(int row, const Texts &...texts) {
        int col = 0;
        (SetCell(col++, row, texts), ...);
    }
    void ClearRow(int row) { ClearRows(row, row); }
    void ClearRows(int first, int last);
    void SetCellHint(int col, int row, std::string_view hint);
    void AddCheckBox(int col, int row, bool state);
    /// False when the cell has no check box.
    bool SetCheckBoxState(int col, int row, bool state);
    bool GetCheckBoxState(int col, int row) const;
    /// For anything else that a cell may hold, such as a colour button. The grid owns it.
    void SetCellControl(int col, int row, QWidget *control);

    void SetShowSelection(bool show);
    void HideFocusRect();
    void SetRangeSelect(bool rangeSelect);
    /// Disjunct: Ctrl adds and removes rows.
    void SetRowSelect(bool rowSelect, bool disjunct);
    void SelectRow(int row) { SelectRows(row, 1); }
    /// Adds to the selection where rows can be selected one by one, else replaces it.
    void SelectRows(int row, int count);
    /// Relative: counted from the first row with data.
    void SelectRows(bool relative, int row, int count);
    void SelectAll() { selectAll(); }
    void ClearRowSelect() { clearSelection(); }
    void FocusCell(int col, int row);
    int GetSelectedRowCount() const { return static_cast<int>(GetSelectedRows().size()); }
    /// The first one; 0 when none is selected.
    int GetSelectedRow() const;
    /// Ascending.
    std::vector<int> GetSelectedRows() const;
    /// The smallest rectangle around the selection, on request without the headers. False, and nothing changes, when
    /// nothing is selected.
    bool GetSelection(bool relative, int &left, int &right, int &top, int &bottom) const;

    void SetWheelMovesSelection(bool moves) { wheelMovesSelection_ = moves; }
    void SetWheelScroll(int rows);
    /// The user may drag the selected rows. The grid changes nothing itself: see `RowsDropped`.
    void EnableRowDragDrop();

  signals:
    /// The user has changed the text.
    void CellEdited(int col, int row);
    void CheckBoxClicked(int col, int row, bool state);
    void SelectionChanged();
    /// The selected rows are to stand before this one, which may be one past the last.
    void RowsDropped(int row);

  protected:
    void selectionChanged(const QItemSelection &selected, const QItemSelection &deselected) override;
    void wheelEvent(QWheelEvent *event) override;
    void dropEvent(QDropEvent *event) override;

  private:
    class Delegate;

    QModelIndex Index(int col, int row) const;
    void ApplyStretch();
    void ApplySelectionMode();

    StringGridModel *model_;
    Delegate *delegate_;
    ColumnFitter *fitter_;
    int nextColumn_ = 0;
    std::vector<int> widths_;           ///< as given, also the least ones of stretching columns
    std::vector<int> stretching_ = {0}; ///< as long as `stretch_` is on
    bool stretch_ = true;
    int minimumWidth_ = 0;
    int maximumWidth_ = 0;
    bool rangeSelect_ = true;
    bool rowSelect_ = false;
    bool disjunct_ = false;
    bool wheelMovesSelection_ = false;
    int wheelRows_ = 0; ///< 0: as the desktop says
};

} // namespace Gui
