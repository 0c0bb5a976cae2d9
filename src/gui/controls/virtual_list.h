#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include <QIcon>
#include <QTreeView>

namespace Gui {

class ColumnFitter;

/// A report list with columns that holds no rows: it knows their number and asks for the text of a cell when it draws
/// it. Made for thousands of rows.
///     list->AddColumn("File", 0, FileTag);
///     list->AddColumn("Size", 75, SizeTag, Qt::AlignRight);
///     list->CellText = [this](int row, int tag) { return TextOf(files_[row], tag); };
///     list->SetItemCount(files_.size());
/// `activated` tells of a double click or Enter on a row.
class VirtualList : public QTreeView {
    Q_OBJECT

  public:
    explicit VirtualList(QWidget *parent = nullptr);
    ~VirtualList() override;

    /// A width of 0 takes what the other columns leave. The tag names the column, wherever it stands.
    void AddColumn(std::string_view caption, int width, int tag, Qt::Alignment alignment = Qt::AlignLeft);
    /// To at least this width, if the list has such a column.
    void WidenColumn(int tag, int width);

    std::function<std::string(int row, int tag)> CellText; ///< must be set
    std::function<QIcon(int row, int tag)> CellIcon;       ///< may be empty
    std::function<std::string(int row)> RowHint;           ///< may be empty

    void SetMultiSelect(bool multiSelect);
    /// Also selects the first row and brings it into view.
    void SetItemCount(int count);
    /// Rows come and go at the end; the others keep their selection.
    void ResizeItemCount(int count);
    int GetItemCount() const;
    /// After the rows' contents have changed.
    void Refresh() { viewport()->update(); }

    int GetSelectedCount() const;
    /// Ascending.
    std::vector<int> GetSelectedIndexes() const;
    /// Instead of the present selection. Indexes without a row are skipped. The first one gets the focus and, when
    /// asked for, is scrolled into view.
    void SelectIndexes(const std::vector<int> &indexes, bool makeVisible);
    void ClearSelection() { clearSelection(); }
    void SelectAll() { selectAll(); }

    /// The arrow in the header. Sorting the rows is up to the owner.
    void ShowSortColumn(int tag, bool descending);

  signals:
    void ColumnClicked(int tag);
    /// Once for each change, however many rows it concerns.
    void SelectionChanged();

  protected:
    void selectionChanged(const QItemSelection &selected, const QItemSelection &deselected) override;

  private:
    class Rows;

    int IconSide() const;

    std::unique_ptr<Rows> rows_;
    ColumnFitter *fitter_;
};

} // namespace Gui
