#pragma once

#include <string_view>
#include <vector>

#include <QListWidget>

namespace Gui {

/// A list of texts that carry a number of the program's own. Several can be selected, also with Ctrl+A.
class TagList : public QListWidget {
    Q_OBJECT

  public:
    enum class Style { Plain, CheckList };

    explicit TagList(Style style = Style::Plain, QWidget *parent = nullptr);

    void SetMultiSelect(bool multiSelect);
    void AddItem(std::string_view text, int tag);
    void SetItemIndex(int index) { setCurrentRow(index); }
    int GetItemIndex() const { return currentRow(); }
    /// -1 for an index without an item.
    int GetTag(int index) const;
    int GetSelectedTag() const { return GetTag(GetItemIndex()); }
    /// Ascending.
    std::vector<int> GetSelectedIndexes() const;
    void SelectAll() { selectAll(); }
    void ClearSelection() { clearSelection(); }

  private:
    Style style_;
};

} // namespace Gui
