#pragma once

#include "gui/controls/virtual_list.h"
#include "p1/p1_node.h"
#include "tools/postplot/node_plot_parm.h"

#include <map>

#include <QIcon>

namespace Gui {

/// The nodes of the postplot's configuration with the way each is drawn, which a double click edits.
class NodePlotListFrame : public VirtualList {
  public:
    NodePlotListFrame();

    /// Forgets all others.
    void SetAttributes(const std::vector<Domain::NodePlotParm> &attributes);
    /// Of the nodes that differ from the default, shown or not.
    std::vector<Domain::NodePlotParm> GetAttributes() const;
    /// Each with the attributes that it had last, also under another configuration; else with the default ones.
    void ShowNodes(std::vector<Domain::P1Node> nodes);
    const std::vector<Domain::NodePlotParm> &GetNodePlotParms() const { return shown_; }

  private:
    std::string TextOf(int row, int column) const;
    QIcon IconOf(int row, int column);
    void EditNodeAttributes();

    std::vector<Domain::P1Node> nodes_;
    std::vector<Domain::NodePlotParm> shown_;
    std::map<std::string, Domain::NodePlotParm> known_; ///< by the name of the configured node
    std::map<Domain::PlotSymbol, QIcon> symbols_;
    std::map<App::Colour, QIcon> swatches_;
};

} // namespace Gui
