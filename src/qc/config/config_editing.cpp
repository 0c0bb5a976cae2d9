/*
 * Prepares a ConfigNodeManager for the editors and turns their selections into pairs. A file's
 * nodes become configuration nodes in BuildNodeSetFromFile, on which both StartEditing functions
 * build. For single nodes the file's list loses what is configured already; for pairs both lists
 * stay whole, as a node may be part of several pairs.
 */
#include "qc/config/config_editing.h"

#include "qc/config/missing_nodes.h"
#include "qc/config/node_finder.h"

#include <algorithm>

namespace Domain {

namespace {

DepthSource UsualDepthSource(NodeType type) {
    // Any type not named here, receivers included, falls to Coord3.
    const bool isOverWaterDepth = type == NodeType::Vessel || type == NodeType::Echo || type == NodeType::Tailbuoy;
    return isOverWaterDepth ? DepthSource::WaterDepth : DepthSource::Coord3;
}

/// The streamers may have had other lengths in the file that the nodes were configured with.
void TakeStreamerEnds(ConfigNodeSet &configured, const ConfigNodeSet &fileSet, const std::vector<P1Node> &fileNodes) {
    const NodeFinder finder(fileNodes);
    for (ConfigNode &node : configured.nodes) {
        // The finder's index into the file's nodes serves for fileSet too, which therefore must
        // still have one node for each of them, in the same order. Nodes that the file lacks keep
        // their marks.
        const int index = node.IsReceiver() ? finder.Find(node.node_type, node.attributes) : -1;
        if (index >= 0) {
            const ConfigNode &fileNode = fileSet.nodes[static_cast<std::size_t>(index)];
            node.is_first_rx = fileNode.is_first_rx;
            node.is_last_rx = fileNode.is_last_rx;
        }
    }
}

} // namespace

ConfigNodeSet BuildNodeSetFromFile(const std::vector<P1Node> &fileNodes) {
    ConfigNodeSet set;
    // Needed for more than speed: `previous` points into the vector, and would dangle if
    // emplace_back had to reallocate.
    set.nodes.reserve(fileNodes.size());
    ConfigNode *previous = nullptr;
    for (const P1Node &fileNode : fileNodes) {
        ConfigNode &node = set.nodes.emplace_back(fileNode);
        node.depth_source = UsualDepthSource(node.node_type);
        if (!node.IsReceiver()) {
            continue;
        }
        // A change of streamer number ends one streamer and starts the next. Receivers of
        // streamers 1, 1, 2 give first marks to the 1st and 3rd, last marks to the 2nd and, after
        // the loop, the 3rd. This relies on a streamer's receivers standing together; other nodes
        // between them don't matter.
        node.is_first_rx = !previous || previous->attributes.streamerNumber != node.attributes.streamerNumber;
        if (previous && node.is_first_rx) {
            previous->is_last_rx = true;
        }
        previous = &node;
    }
    if (previous) {
        previous->is_last_rx = true;
    }
    return set;
}

void StartEditingNodes(ConfigNodeManager &manager, ConfigNodeSet configured, NodeSelectionMode mode,
                       const std::vector<P1Node> &fileNodes, std::vector<P1Node> &missing) {
    missing = FindMissingConfigNodes(fileNodes, ConfigNodesToP1Nodes(configured));
    ConfigNodeSet available = BuildNodeSetFromFile(fileNodes);
    // Has to come before RemoveNodes, which would shift the indexes that it relies on.
    TakeStreamerEnds(configured, available, fileNodes);
    available.RemoveNodes(configured.nodes);

    // The modes go first because SetNodeSet applies them: a configured list still kept sorted
    // would lose the user's order.
    manager.SetSelectionMode(mode);
    manager.SetKeepSorted(NodeList::Available, true);
    manager.SetKeepSorted(NodeList::Configured, false);
    manager.SetNodeSet(NodeList::Available, std::move(available));
    manager.SetNodeSet(NodeList::Configured, std::move(configured));
}

void StartEditingPairs(ConfigNodeManager &manager, const std::string &name, const std::vector<P1Node> &file1Nodes,
                       const std::vector<P1Node> &file2Nodes, std::vector<P1Node> &missingFrom,
                       std::vector<P1Node> &missingTo) {
    manager.SetShowReceivers(true);
    manager.SetKeepPairsSorted(false);
    manager.SelectMappingSet(name);
    manager.SetNodeSet(NodeList::From, BuildNodeSetFromFile(file1Nodes));
    manager.SetNodeSet(NodeList::To, BuildNodeSetFromFile(file2Nodes));
    // Not null, since SelectMappingSet adds a missing set. Taken after the last change to the
    // manager, as a later one could move the sets.
    const ConfigNodeMappingSet &pairs = *manager.GetCurrentMappingSet();
    missingFrom = FindMissingConfigNodes(file1Nodes, MappingNodesToP1Nodes(pairs, MappingSide::Node1));
    missingTo = FindMissingConfigNodes(file2Nodes, MappingNodesToP1Nodes(pairs, MappingSide::Node2));
}

std::vector<ConfigNodeMapping> PairSelectedNodes(QCType qcType, const std::vector<ConfigNode> &from,
                                                 const std::vector<ConfigNode> &to) {
    std::vector<ConfigNodeMapping> pairs;
    if (qcType == QCType::Compare) {
        // Nodes left over in the longer selection are dropped: 3 and 2 nodes make 2 pairs here,
        // but 6 for the other types.
        for (std::size_t i = 0; i < std::min(from.size(), to.size()); ++i) {
            pairs.emplace_back(from[i], to[i]);
        }
        return pairs;
    }
    for (const ConfigNode &node1 : from) {
        for (const ConfigNode &node2 : to) {
            pairs.emplace_back(node1, node2);
        }
    }
    return pairs;
}

std::string RefusedPairsText(int count) {
    if (count == 0) {
        return {};
    }
    return count == 1 ? "1 item was not added because it is already in the configuration."
                      : std::to_string(count) + " items were not added because they are already in the configuration.";
}

} // namespace Domain
