/*
 * Shows one row for each node of the configuration and remembers how nodes are drawn when the
 * configuration changes. `known_` holds the attributes by configured name, `nodes_` the current
 * configuration, and `shown_` the rows made from the two. `SetAttributes` and `ShowNodes` both
 * rebuild the rows, so they may come in either order. An edit goes to the row and to `known_`
 * alike, or the next rebuild would lose it.
 */
#include "tools/postplot/node_list_frame.h"

#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "gui/base/drawing.h"
#include "gui/base/run_dialog.h"
#include "gui/controls/empty_hint.h"
#include "gui/controls/popup_commands.h"
#include "tools/postplot/node_attributes_dialog.h"

#include <utility>

#include <QPainter>

using Domain::NodePlotParm;
using Domain::PlotLayer;

namespace Gui {

namespace {

enum Column { Node, Symbol, Colour, Size, LabelSize, LabelPosition, LabelInterval, Layer };

// A node A on `Both` with a user layer X gives "A / LINE / X". Layers that don't apply are empty
// strings and are removed before joining.
std::string LayerText(const NodePlotParm &node) {
    std::vector<std::string> layers = {
        node.Layer == PlotLayer::Node || node.Layer == PlotLayer::Both ? node.NodeName : "",
        node.Layer == PlotLayer::Line || node.Layer == PlotLayer::Both ? "LINE" : "", node.GetUserLayerName()};
    std::erase(layers, "");
    return Utils::JoinStrings(layers, " / ");
}

QIcon Swatch(App::Colour colour) {
    QPixmap picture(32, 32);
    picture.fill(Qt::gray); // for a rim, or white and yellow would fade into the list
    QPainter(&picture).fillRect(2, 2, 28, 28, ToQColor(colour));
    QIcon icon(picture);
    icon.addPixmap(picture, QIcon::Selected); // untinted
    return icon;
}

} // namespace

NodePlotListFrame::NodePlotListFrame() {
    setObjectName("NodesList");
    AddColumn("Node", 170, Node);
    AddColumn("Symbol", 100, Symbol);
    AddColumn("Colour", 65, Colour);
    AddColumn("Size", 60, Size);
    AddColumn("Label Size", 85, LabelSize);
    AddColumn("Label Position", 110, LabelPosition);
    AddColumn("Label Interval", 110, LabelInterval);
    AddColumn("Layer", 0, Layer);
    SetMultiSelect(true);
    HintWhileEmpty(this, "The configuration has no nodes yet: press Edit Config on the page General");
    CellText = [this](int row, int column) { return TextOf(row, column); };
    CellIcon = [this](int row, int column) { return IconOf(row, column); };
    connect(this, &VirtualList::activated, this, [this] { EditNodeAttributes(); });
    PopupCommands(this, "PopupMenu").Add("Attributes", "Attributes", [this] { EditNodeAttributes(); });
}

void NodePlotListFrame::SetAttributes(const std::vector<NodePlotParm> &attributes) {
    known_.clear();
    for (const NodePlotParm &node : attributes) {
        // Of several entries for one node the first wins. A CMP entry is filed under its
        // receiver's name, which is the one that `ShowNodes` looks up.
        known_.try_emplace(node.GetConfiguredName(), node);
    }
    // The parameter is passed by value, so the list moves out and back in; only the rows are made
    // anew.
    ShowNodes(std::move(nodes_));
}

std::vector<NodePlotParm> NodePlotListFrame::GetAttributes() const {
    std::vector<NodePlotParm> attributes;
    for (const auto &[name, node] : known_) {
        // A node set back to the default values drops out. A CMP entry is always returned, since
        // its `CMPName` is never empty in a fresh entry's place.
        if (node != NodePlotParm(name, node.NodeType)) {
            attributes.push_back(node);
        }
    }
    return attributes;
}

void NodePlotListFrame::ShowNodes(std::vector<Domain::P1Node> nodes) {
    nodes_ = std::move(nodes);
    shown_.clear();
    for (const Domain::P1Node &node : nodes_) {
        if (!node.IsEmpty()) {
            const auto known = known_.find(node.GetName());
            // Default attributes aren't put into `known_`; only an edit or `SetAttributes` does
            // that.
            shown_.push_back(known == known_.end() ? NodePlotParm(node.GetName(), node.type) : known->second);
        }
    }
    SetItemCount(static_cast<int>(shown_.size()));
}

std::string NodePlotListFrame::TextOf(int row, int column) const {
    const NodePlotParm &node = shown_.at(row);
    switch (column) {
    case Node:
        return node.NodeName;
    case Symbol:
        return std::string(SymbolName(node.Symbol));
    case Size:
        return Utils::FormatGeneral(node.SymbolSize);
    case LabelSize:
        return Utils::FormatGeneral(node.LabelSize);
    case LabelPosition:
        return std::string(LabelPositionName(node.LabelPos));
    case LabelInterval:
        return std::to_string(node.LabelInt);
    case Layer:
        return LayerText(node);
    // The colour column has no text, only its swatch.
    default:
        return {};
    }
}

QIcon NodePlotListFrame::IconOf(int row, int column) {
    // The lookup adds a null icon for a new key, which is then drawn once and kept. Rows with the
    // same symbol or colour share it.
    const auto cached = [](auto &icons, auto key, auto make) {
        QIcon &icon = icons[key];
        return icon.isNull() ? icon = make(key) : icon;
    };
    return column == Symbol   ? cached(symbols_, shown_.at(row).Symbol, SymbolIcon)
           : column == Colour ? cached(swatches_, shown_.at(row).Colour, Swatch)
                              : QIcon();
}

void NodePlotListFrame::EditNodeAttributes() {
    const std::vector<int> rows = GetSelectedIndexes();
    if (rows.empty()) {
        return;
    }
    // The first receiver or CMP in the selection decides the mode, while the other fields show the
    // first selected row. With a source before a receiver, the dialog shows the source's look and
    // still offers the choice of Receiver or CMP.
    const auto first =
        std::ranges::find_if(rows, [this](int row) { return shown_[row].IsReceiver() || shown_[row].IsCMP(); });
    const ReceiverCMPMode mode = first == rows.end()      ? ReceiverCMPMode::Neither
                                 : shown_[*first].IsCMP() ? ReceiverCMPMode::CMP
                                                          : ReceiverCMPMode::Receiver;
    RunDialog(new TPostPlotOptionsForm(window(), mode, shown_[rows.front()]), [&](const TPostPlotOptionsForm &dialog) {
        for (const int row : rows) {
            dialog.ApplyTo(shown_[row]);
            // The key survives a conversion: receiver A becomes "CMP-A" with `CMPName` A, and its
            // configured name is A before and after.
            known_.insert_or_assign(shown_[row].GetConfiguredName(), shown_[row]);
        }
        Refresh();
    });
}

} // namespace Gui
