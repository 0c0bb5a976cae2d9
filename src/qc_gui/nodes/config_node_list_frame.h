#pragma once

#include "qc/config/config_node_manager.h"

#include <string_view>
#include <vector>

#include <QWidget>

namespace Gui {

class VirtualList;

/// Shows one of the two node lists of a `ConfigNodeManager`. It keeps no nodes: call `Refresh` after each change.
/// Indexes are the manager's positions.
class TConfigNodeListFrame : public QWidget {
    Q_OBJECT

  public:
    /// With depth sources the user can also change them, from the context menu.
    TConfigNodeListFrame(std::string_view caption, Domain::ConfigNodeManager &manager, Domain::NodeList list,
                         bool showDepthSources, QWidget *parent = nullptr);

    /// Also clears the selection.
    void Refresh();
    void SetMultiSelect(bool multiSelect);
    int GetSelectedCount() const { return static_cast<int>(GetSelectedIndexes().size()); }
    /// Both from top to bottom.
    std::vector<Domain::ConfigNode> GetSelectedNodes() const;
    std::vector<int> GetSelectedIndexes() const;
    /// -1 when none is selected.
    int GetFirstSelectedIndex() const;
    void SelectIndexes(const std::vector<int> &indexes);
    void SetSelectedDepthSource(Domain::DepthSource source);

    VirtualList *NodeList;

  signals:
    void SelectionChanged();

  private:
    void AddDepthMenu();

    Domain::ConfigNodeManager &manager_;
    const Domain::NodeList list_;
};

} // namespace Gui
