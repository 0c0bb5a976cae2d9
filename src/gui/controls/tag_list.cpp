/*
 * Fills a list with tagged texts, with check boxes on request, and reads tags and selected rows
 * back.
 */
#include "gui/controls/tag_list.h"

#include "gui/base/text.h"

#include <algorithm>

namespace Gui {

TagList::TagList(Style style, QWidget *parent) : QListWidget(parent), style_(style) {
    setUniformItemSizes(true);
    SetMultiSelect(true);
}

void TagList::SetMultiSelect(bool multiSelect) { setSelectionMode(multiSelect ? ExtendedSelection : SingleSelection); }

void TagList::AddItem(std::string_view text, int tag) {
    // The list as parent appends the item and owns it.
    auto *item = new QListWidgetItem(q(text), this);
    item->setData(Qt::UserRole, tag);
    if (style_ == Style::CheckList) {
        // Qt draws a check box only for items that have a check state.
        item->setCheckState(Qt::Unchecked);
    }
}

int TagList::GetTag(int index) const {
    const QListWidgetItem *found = item(index);
    // Without a current row the index is -1, there is no item, and `GetSelectedTag` gives -1 too.
    return found ? found->data(Qt::UserRole).toInt() : -1;
}

std::vector<int> TagList::GetSelectedIndexes() const {
    std::vector<int> indexes;
    for (const QModelIndex &index : selectionModel()->selectedIndexes()) {
        indexes.push_back(index.row());
    }
    // Qt promises no order for the selected indexes.
    std::sort(indexes.begin(), indexes.end());
    return indexes;
}

} // namespace Gui
