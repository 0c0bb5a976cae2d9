#pragma once

#include "foundation/app_types.h"
#include "p1/p1_types.h"

#include <string>
#include <string_view>
#include <utility>

namespace Domain {

enum class PlotSymbol { Circle = 0, Square = 1, Triangle = 2, Plus = 3, Cross = 4, Point = 5 };
enum class LabelPosition { Top = 0, Left = 1, Bottom = 2, Right = 3 };
/// The DXF layers of a node: the one named after it, the one named after the line.
enum class PlotLayer { Node = 0, Line = 1, Both = 2, Neither = 3 };

/// Empty for a code outside the table.
std::string_view LabelPositionName(LabelPosition position);
std::string_view SymbolName(PlotSymbol symbol);
/// 0 "Receiver", 1 "CMP".
std::string_view ReceiverCMPName(int code);

/// How one node is drawn on the DXF map. The entry of a receiver may be turned into one for its CMPs, which lie halfway
/// to the firing source.
struct NodePlotParm {
    NodePlotParm() = default;
    NodePlotParm(std::string name, Domain::NodeType type) : NodeName(std::move(name)), NodeType(type) {}

    std::string NodeName; ///< of a CMP entry "CMP-" and the receiver's
    Domain::NodeType NodeType = Domain::NodeType::Unknown;
    PlotSymbol Symbol = PlotSymbol::Circle;
    App::Colour Colour = 0x00FFFF; ///< yellow
    int DXFColour = 2;             ///< never stored: `SetColour` keeps it in step
    double SymbolSize = 1;         ///< metres
    double LabelSize = 1;          ///< metres
    LabelPosition LabelPos = LabelPosition::Top;
    int LabelInt = 1;
    PlotLayer Layer = PlotLayer::Node;
    std::string CMPName; ///< of a CMP entry the name of its receiver
    bool UserLayer = false;
    std::string UserLayerString;

    bool operator==(const NodePlotParm &) const = default;
    bool Equals(const NodePlotParm &other) const { return *this == other; }

    void SetColour(App::Colour colour);
    bool IsReceiver() const { return NodeType == Domain::NodeType::Receiver; }
    bool IsCMP() const { return NodeType == Domain::NodeType::CMP && !CMPName.empty(); }
    std::string MakeCMPName() const { return "CMP-" + NodeName; }
    /// These two leave entries of other kinds alone.
    void ConvertToCMP();
    void ConvertToReceiver();
    /// Symbol, colour and sizes stay; what is drawn, where and how often, doesn't.
    void KeepOnlyLook();
    /// The name of the configured node that the entry belongs to.
    const std::string &GetConfiguredName() const { return CMPName.empty() ? NodeName : CMPName; }
    std::string GetUserLayerName() const { return UserLayer ? UserLayerString : std::string(); }
};

} // namespace Domain
