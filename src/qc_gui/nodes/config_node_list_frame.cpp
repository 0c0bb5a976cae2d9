/*
 * Shows one of a manager's node lists and lets the user set where the depths of selected nodes
 * come from. The list keeps no copy of the nodes: it asks `CellText` for each text, which looks
 * the node up in the manager by row. Row numbers and the manager's node indexes are thus the same.
 * After nodes are added or removed, `Refresh` must run to bring the row count up to date.
 */
#include "qc_gui/nodes/config_node_list_frame.h"

#include "gui/base/named.h"
#include "gui/base/text.h"
#include "gui/controls/virtual_list.h"

#include <string>

#include <QLabel>
#include <QMenu>
#include <QVBoxLayout>

using Domain::ConfigNode;
using Domain::DepthSource;

namespace Gui {

namespace {

// The values match the order in which the constructor adds the columns, and `NodeText` switches on
// them.
enum Column { Name, Type, DepthFrom };

std::string NodeText(const ConfigNode &node, int column) {
    switch (column) {
    case Name:
        return node.attributes.shortName;
    case Type:
        return std::string(Domain::NodeTypeName(node.node_type));
    default:
        return std::string(Domain::DepthSourceName(node.depth_source));
    }
}

} // namespace

TConfigNodeListFrame::TConfigNodeListFrame(std::string_view caption, Domain::ConfigNodeManager &manager,
                                           Domain::NodeList list, bool showDepthSources, QWidget *parent)
    : QWidget(parent), NodeList(Named<VirtualList>("NodeList")), manager_(manager), list_(list) {
    setObjectName(list == Domain::NodeList::Available ? "TCompareConfigNodeListFrameOne"
                                                      : "TCompareConfigNodeListFrameTwo");
    setFocusProxy(NodeList);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(Named<QLabel>("NodeListLabel", q(caption)));
    layout->addWidget(NodeList);

    // Measures a sample text in the current font, so that the columns fit whatever font is in use,
    // with 12 pixels to spare.
    const auto width = [this](const char *longestText) { return fontMetrics().horizontalAdvance(longestText) + 12; };
    NodeList->setMinimumWidth(width("S01 R00001") + 40);
    NodeList->AddColumn("Name", 0, Name);
    NodeList->AddColumn("Type", width("Firing Source"), Type);
    // The column and the menu come together, so that a depth source can be changed just where it
    // is shown.
    if (showDepthSources) {
        NodeList->AddColumn("Depth From", width("Ext Water Depth"), DepthFrom);
        AddDepthMenu();
    }
    NodeList->CellText = [this](int row, int column) {
        const ConfigNode *node = manager_.GetNode(list_, row);
        // A row for which the manager has no node stays blank.
        return node ? NodeText(*node, column) : std::string();
    };
    connect(NodeList, &VirtualList::SelectionChanged, this, &TConfigNodeListFrame::SelectionChanged);
    Refresh();
}

// With `ActionsContextMenu` Qt builds the context menu from the widget's own actions. The menu's
// action is the one added here, so "Depth From" appears there as a submenu with the four sources.
void TConfigNodeListFrame::AddDepthMenu() {
    auto *menu = new QMenu("Depth From", this);
    const auto add = [this, menu](const char *name, const char *caption, DepthSource source) {
        menu->addAction(caption, this, [this, source] { SetSelectedDepthSource(source); })->setObjectName(name);
    };
    add("PopupMenuDepthFromDefault", "Default", DepthSource::Default);
    add("PopupMenuDepthFromCoord3", "Coord 3", DepthSource::Coord3);
    add("PopupMenuDepthFromExtWaterDepth", "Ext Field Water Depth", DepthSource::WaterDepth);
    add("PopupMenuDepthFromExtPointDepth", "Ext Field Point Depth", DepthSource::PointDepth);
    NodeList->setContextMenuPolicy(Qt::ActionsContextMenu);
    NodeList->addAction(menu->menuAction());
}

void TConfigNodeListFrame::Refresh() {
    // Cleared before the count changes, as the old indexes could lie past the new end or mean
    // other nodes.
    NodeList->ClearSelection();
    NodeList->ResizeItemCount(manager_.GetNodeCount(list_));
    NodeList->Refresh();
}

void TConfigNodeListFrame::SetMultiSelect(bool multiSelect) { NodeList->SetMultiSelect(multiSelect); }

std::vector<int> TConfigNodeListFrame::GetSelectedIndexes() const { return NodeList->GetSelectedIndexes(); }

// Returns -1 when nothing is selected, so callers must test for it before using it as an index.
int TConfigNodeListFrame::GetFirstSelectedIndex() const {
    const std::vector<int> indexes = GetSelectedIndexes();
    return indexes.empty() ? -1 : indexes.front();
}

// Returns copies, which stay valid when the manager's list changes afterwards.
std::vector<ConfigNode> TConfigNodeListFrame::GetSelectedNodes() const {
    std::vector<ConfigNode> nodes;
    for (const int index : GetSelectedIndexes()) {
        if (const ConfigNode *node = manager_.GetNode(list_, index)) {
            nodes.push_back(*node);
        }
    }
    return nodes;
}

void TConfigNodeListFrame::SelectIndexes(const std::vector<int> &indexes) { NodeList->SelectIndexes(indexes, true); }

// `Refresh` waits until the loop is done, as it clears the selection. The user therefore has to
// select the nodes again before choosing another source for them.
void TConfigNodeListFrame::SetSelectedDepthSource(DepthSource source) {
    for (const int index : GetSelectedIndexes()) {
        manager_.SetDepthSource(list_, index, source);
    }
    Refresh();
}

} // namespace Gui
