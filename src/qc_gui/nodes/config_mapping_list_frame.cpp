/*
 * Keeps a grid in step with the pairs of a `ConfigNodeManager`, which owns the data while the grid
 * holds their texts. `Refresh` fills the rows from the manager, and an edited cell goes through
 * `ChangePair` into the manager and back into its row. Moves are made by the manager first; then
 * the grid is refilled and the moved pairs are selected again. The QC type, fixed at construction,
 * decides the columns and whether they can be edited.
 */
#include "qc_gui/nodes/config_mapping_list_frame.h"

#include "gui/base/named.h"
#include "gui/controls/string_grid.h"

#include <algorithm>
#include <string>

#include <QLabel>
#include <QVBoxLayout>

using Domain::ConfigNodeMapping;
using Domain::MappingCategory;

namespace Gui {

namespace {

constexpr int HeaderRows = 2;

// Columns of offsets that can be edited.
constexpr int CategoryColumn = 4;
constexpr int NameColumn = 5;

/// Pairs of the rule for outer sources keep their category, but it isn't offered.
std::vector<MappingCategory> OfferedCategories() {
    std::vector<MappingCategory> categories;
    // The cast relies on consecutive enumerators, from 0 up to the one named here.
    for (int i = 0; i <= static_cast<int>(MappingCategory::StreamersToTailbuoys); ++i) {
        if (const auto category = static_cast<MappingCategory>(i); category != MappingCategory::OuterSourceSeparation) {
            categories.push_back(category);
        }
    }
    return categories;
}

} // namespace

TConfigMappingListFrame::TConfigMappingListFrame(Domain::QCType qcType, Domain::ConfigNodeManager &manager,
                                                 QWidget *parent)
    : QWidget(parent), ConfigList(Named<StringGrid>("ConfigList", 6)), qcType_(qcType), manager_(manager) {
    setFocusProxy(ConfigList);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(Named<QLabel>("ListLabel", "Configuration"));
    layout->addWidget(ConfigList);
    SetUpGrid();
    connect(ConfigList, &StringGrid::SelectionChanged, this, &TConfigMappingListFrame::SelectionChanged);
    connect(ConfigList, &StringGrid::CellEdited, this, [this](int col, int row) { ChangePair(col, row); });
    Refresh();
}

void TConfigMappingListFrame::SetUpGrid() {
    StringGrid &grid = *ConfigList;
    grid.SetFixedColsRows(0, HeaderRows);
    grid.HideFocusRect();
    grid.SetDropDownCount(15);
    const auto group = [&grid](int col, int columns, const char *caption) {
        grid.SetCell(col, 0, caption);
        grid.MergeCells(col, 0, columns, 1);
        grid.SetCellAlignment(col, 0, Qt::AlignCenter);
    };
    // A comparison is done after this block: its cells can't be edited, so it needs no read-only
    // columns or choices.
    if (IsCompare()) {
        group(0, 3, "File 1 Node");
        group(3, 3, "File 2 Node");
        grid.SetRowTexts(1, "Name", "Type", "Depth From", "Name", "Type", "Depth From");
        grid.StretchAllColumns();
        grid.DisableEditing();
        grid.SetRowSelect(true, true);
        return;
    }
    group(0, 2, "Node 1");
    group(2, 2, "Node 2");
    grid.SetRowTexts(1, "Name", "Type", "Name", "Type", "Category", "Name");
    grid.SetStretchColumn(NameColumn);
    // Columns 0 to 3 describe the two nodes and stay fixed, which leaves the category and the name
    // open to the user.
    for (int col = 0; col < CategoryColumn; ++col) {
        grid.SetColumnReadOnly(col);
    }
    std::vector<std::string> choices;
    for (const MappingCategory category : OfferedCategories()) {
        choices.emplace_back(MappingCategoryName(category));
    }
    grid.SetColumnChoices(CategoryColumn, choices);
}

void TConfigMappingListFrame::Refresh() {
    const int count = manager_.GetMappingCount();
    // The selection goes by row, and after a change a row may hold another pair.
    ConfigList->ClearRowSelect();
    ConfigList->SetRowCount(HeaderRows + count);
    for (int index = 0; index < count; ++index) {
        ShowPair(index);
    }
    ConfigList->AutoFitColumns(true);
}

void TConfigMappingListFrame::ShowPair(int index) {
    const ConfigNodeMapping &pair = *manager_.GetMapping(index);
    const auto name1 = pair.node_1_attributes.shortName;
    const auto name2 = pair.node_2_attributes.shortName;
    const auto type1 = NodeTypeName(pair.node_1_type);
    const auto type2 = NodeTypeName(pair.node_2_type);
    const int row = HeaderRows + index;
    if (IsCompare()) {
        ConfigList->SetRowTexts(row, name1, type1, DepthSourceName(pair.node_1_depth_source), name2, type2,
                                DepthSourceName(pair.node_2_depth_source));
    } else {
        ConfigList->SetRowTexts(row, name1, type1, name2, type2, MappingCategoryName(pair.mapping_category),
                                pair.DisplayName());
    }
}

// Changes a copy and hands it to the manager, then fills the row from what the manager holds. The
// name cell therefore ends up with the pair's `DisplayName`, which need not be the typed text.
void TConfigMappingListFrame::ChangePair(int col, int row) {
    const int index = row - HeaderRows;
    ConfigNodeMapping pair = *manager_.GetMapping(index);
    const std::string text = ConfigList->GetCell(col, row);
    if (col == NameColumn) {
        pair.SetGuiName(text);
    }
    // Finds the category by its displayed name. A text that isn't among those offered leaves the
    // category as it was.
    for (const MappingCategory category : OfferedCategories()) {
        if (col == CategoryColumn && MappingCategoryName(category) == text) {
            pair.mapping_category = category;
        }
    }
    manager_.SetMapping(index, pair);
    ShowPair(index);
}

// Turns grid rows into pair indexes: with two header rows, row 5 is pair 3.
std::vector<int> TConfigMappingListFrame::GetSelectedIndexes() const {
    std::vector<int> indexes = ConfigList->GetSelectedRows();
    for (int &index : indexes) {
        index -= HeaderRows;
    }
    return indexes;
}

bool TConfigMappingListFrame::GetSelectedRange(int &first, int &last) const {
    // The grid reports the selected columns too; they are dropped, as callers ask for the pairs
    // alone.
    int left = 0;
    int right = 0;
    return ConfigList->GetSelection(true, left, right, first, last);
}

void TConfigMappingListFrame::SelectRange(int first, int last) {
    ConfigList->ClearRowSelect();
    // Both ends are included: 2 to 4 selects 4 - 2 + 1 = 3 rows.
    ConfigList->SelectRows(true, first, last - first + 1);
}

void TConfigMappingListFrame::MoveSelectedUp() { SelectMoved(manager_.MoveMappingsUp(GetSelectedIndexes())); }

void TConfigMappingListFrame::MoveSelectedDown() { SelectMoved(manager_.MoveMappingsDown(GetSelectedIndexes())); }

// `Refresh` has to come first, as it clears the selection. Sorting then brings neighbours
// together: 6, 1, 3, 2 becomes 1, 2, 3, 6 and takes two calls, one for 3 rows from index 1 and one
// for a single row at index 6. An empty list leaves nothing selected.
void TConfigMappingListFrame::SelectMoved(std::vector<int> indexes) {
    Refresh();
    std::sort(indexes.begin(), indexes.end());
    // Block by block: each adds to the selection, and tells the form.
    for (std::size_t from = 0, to = 0; from < indexes.size(); from = to) {
        for (to = from + 1; to < indexes.size() && indexes[to] == indexes[to - 1] + 1;) {
            ++to;
        }
        ConfigList->SelectRows(true, indexes[from], static_cast<int>(to - from));
    }
}

} // namespace Gui
