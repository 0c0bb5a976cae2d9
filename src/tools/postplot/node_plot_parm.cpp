/*
 * Gives the names of the plot codes and changes an entry so that fields which depend on each other
 * stay in step: the colour with its DXF index, the node's name with its type and `CMPName`.
 */
#include "tools/postplot/node_plot_parm.h"

#include "graphics/dxf/dxf_colour_table.h"

#include <span>

namespace Domain {

namespace {

// The position in the table is the code, so each table must follow the order of its enum. Code 4
// is "Cross" among the symbols but empty among the four label positions.
std::string_view NameOf(int code, std::span<const std::string_view> names) {
    return code >= 0 && code < std::ssize(names) ? names[static_cast<std::size_t>(code)] : std::string_view();
}

} // namespace

std::string_view LabelPositionName(LabelPosition position) {
    static constexpr std::string_view Names[] = {"Top", "Left", "Bottom", "Right"};
    return NameOf(static_cast<int>(position), Names);
}

std::string_view SymbolName(PlotSymbol symbol) {
    static constexpr std::string_view Names[] = {"Circle", "Square", "Triangle", "Plus", "Cross", "Point"};
    return NameOf(static_cast<int>(symbol), Names);
}

std::string_view ReceiverCMPName(int code) {
    static constexpr std::string_view Names[] = {"Receiver", "CMP"};
    return NameOf(code, Names);
}

void NodePlotParm::SetColour(App::Colour colour) {
    Colour = colour;
    DXFColour = App::DXFColourTable::NearestIndex(colour);
}

void NodePlotParm::ConvertToCMP() {
    if (IsReceiver()) {
        // The new name is made before the old one is replaced: A becomes "CMP-A" and A moves to
        // `CMPName`.
        CMPName = std::exchange(NodeName, MakeCMPName());
        NodeType = Domain::NodeType::CMP;
    }
}

void NodePlotParm::ConvertToReceiver() {
    if (IsCMP()) {
        // Emptying `CMPName` makes `GetConfiguredName` fall back to the restored name.
        NodeName = std::exchange(CMPName, {});
        NodeType = Domain::NodeType::Receiver;
    }
}

void NodePlotParm::KeepOnlyLook() {
    ConvertToReceiver();
    const NodePlotParm fresh;
    LabelInt = fresh.LabelInt;
    Layer = fresh.Layer;
    UserLayer = fresh.UserLayer;
    UserLayerString = fresh.UserLayerString;
}

} // namespace Domain
