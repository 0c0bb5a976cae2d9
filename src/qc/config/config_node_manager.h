#pragma once

#include "qc/config/config_nodes.h"

#include <array>
#include <cstddef>
#include <string>
#include <vector>

namespace Domain {

/// The manager's two lists. For single nodes they are what the file offers and the configuration, for pairs the nodes
/// to pair from and to.
enum class NodeList { Available = 0, Configured = 1, From = Available, To = Configured };

enum class NodeSelectionMode { OneNode = 0, AnyNumber = 1 };

/// The working copy of a tool's node configuration, while the user edits it and while the tool runs with it. Nothing is
/// stored here: see `ConfigNodeDBManager`.
///
/// Positions count the nodes that are shown; with `SetShowReceivers(false)` receivers aren't, and stand after all
/// others. A negative position for new nodes or pairs means the end. Pointers last until the next change.
class ConfigNodeManager {
  public:
    explicit ConfigNodeManager(QCType qcType) : qcType_(qcType) {}

    void SetShowReceivers(bool show);
    bool GetShowReceivers() const { return showReceivers_; }
    /// These three take effect with the next change.
    void SetKeepSorted(NodeList list, bool sorted) { keepSorted_[static_cast<std::size_t>(list)] = sorted; }
    void SetKeepPairsSorted(bool sorted) { keepPairsSorted_ = sorted; }
    void SetSelectionMode(NodeSelectionMode mode) { selectionMode_ = mode; }

    void SetNodeSet(NodeList list, ConfigNodeSet set);
    const ConfigNodeSet &GetNodeSet(NodeList list) const { return nodeLists_[static_cast<std::size_t>(list)]; }
    int GetNodeCount(NodeList list) const;
    /// Null when no node is shown there.
    const ConfigNode *GetNode(NodeList list, int position) const;
    void SetDepthSource(NodeList list, int position, DepthSource source);

    /// From the available nodes to the configuration. `OneNode` takes the first alone, in exchange for the one there.
    void IncludeNodes(const std::vector<ConfigNode> &nodes, int position = -1);
    void IncludeNodesOfType(NodeType type, int position = -1);
    void IncludeAllNodes();
    /// ... and back.
    void RemoveNodes(const std::vector<ConfigNode> &nodes);
    void RemoveAllNodes();
    void RemoveAllReceivers();
    /// Configures the first and last receiver of each streamer, and those whose numbers are multiples of the interval.
    void ApplyReceiverSelection(int interval);
    /// One place; returns where they stand then, those ahead first. Nodes that stand at the end already stay; nothing
    /// moves when a position is wrong.
    std::vector<int> MoveNodesUp(NodeList list, const std::vector<int> &positions);
    std::vector<int> MoveNodesDown(NodeList list, const std::vector<int> &positions);

    /// An empty list becomes a set "default". The first one is the current set.
    void SetMappingSets(std::vector<ConfigNodeMappingSet> sets);
    const std::vector<ConfigNodeMappingSet> &GetMappingSets() const { return mappingSets_; }
    /// Adds an empty set when there is none of that name.
    void SelectMappingSet(const std::string &name);
    /// Null when there is none. What follows works on the current set, and does nothing without one.
    const ConfigNodeMappingSet *GetCurrentMappingSet() const;
    const std::string &GetCurrentMappingSetName() const { return currentMappingSetName_; }

    int GetMappingCount() const;
    const ConfigNodeMapping *GetMapping(int index) const;
    bool SetMapping(int index, const ConfigNodeMapping &pair);
    /// Leaves out pairs that the set has already, and returns how many it took.
    int AddMappings(const std::vector<ConfigNodeMapping> &pairs, int position = -1);
    /// Both included, in either order.
    void RemoveMappings(int first, int last);
    void RemoveAllMappings() { ReplaceMappings({}); }
    void RemoveReceiverMappings();
    std::vector<int> MoveMappingsUp(const std::vector<int> &indexes);
    std::vector<int> MoveMappingsDown(const std::vector<int> &indexes);
    void ReplaceMappings(std::vector<ConfigNodeMapping> pairs);
    /// Pairs receivers of both lists that have the same vessel, streamer and number: those that
    /// `ApplyReceiverSelection` would choose. Other pairs with receivers go.
    void ApplyReceiverMappingSelection(int interval);

  private:
    ConfigNodeSet &Set(NodeList list) { return nodeLists_[static_cast<std::size_t>(list)]; }
    bool IsShown(const ConfigNode &node) const { return showReceivers_ || !node.IsReceiver(); }
    std::vector<ConfigNode> ShownNodes(NodeList list) const;
    ConfigNodeMappingSet *CurrentSet();
    void AddMappingSet(const std::string &name);
    void Refresh();

    QCType qcType_;
    NodeSelectionMode selectionMode_ = NodeSelectionMode::AnyNumber;
    bool showReceivers_ = true;
    std::array<ConfigNodeSet, 2> nodeLists_;
    std::array<bool, 2> keepSorted_ = {true, true};
    std::vector<ConfigNodeMappingSet> mappingSets_;
    std::string currentMappingSetName_;
    bool keepPairsSorted_ = false;
};

} // namespace Domain
