#include "qc/config/resolve_pairs.h"

#include "qc/config/node_finder.h"

#include <map>

namespace Domain {

namespace {

/// The nodes of one file, and those of them that pairs use.
class UsedNodes {
  public:
    UsedNodes(const std::vector<P1Node> &fileNodes, std::vector<P1Node> &used)
        : finder_(fileNodes), fileNodes_(fileNodes), used_(used) {}

    int Find(NodeType type, const P1NodeAttributes &attributes) const { return finder_.Find(type, attributes); }

    /// The position among the used nodes.
    int Use(int fileIndex, const DepthSource *depthSource) {
        const auto [place, isNew] = positions_.emplace(fileIndex, static_cast<int>(used_.size()));
        if (isNew) {
            used_.push_back(fileNodes_[static_cast<std::size_t>(fileIndex)]);
            if (depthSource) {
                used_.back().depthSource = *depthSource;
            }
        }
        return place->second;
    }

  private:
    NodeFinder finder_;
    const std::vector<P1Node> &fileNodes_;
    std::vector<P1Node> &used_;
    std::map<int, int> positions_;
};

void Resolve(const ConfigNodeMappingSet &set, UsedNodes &nodes1, UsedNodes &nodes2, bool takeDepthSources,
             ResolvedMappings &resolved) {
    for (const ConfigNodeMapping &pair : set.mappings) {
        const int index1 = nodes1.Find(pair.node_1_type, pair.node_1_attributes);
        const int index2 = nodes2.Find(pair.node_2_type, pair.node_2_attributes);
        if (index1 >= 0 && index2 >= 0) {
            const int first = nodes1.Use(index1, takeDepthSources ? &pair.node_1_depth_source : nullptr);
            const int second = nodes2.Use(index2, takeDepthSources ? &pair.node_2_depth_source : nullptr);
            resolved.ranges.push_back({first, second, pair.DisplayName()});
            continue;
        }
        if (index1 < 0) {
            resolved.missingNames.push_back(pair.node_1_attributes.name);
        }
        if (index2 < 0) {
            resolved.missingNames.push_back(pair.node_2_attributes.name);
        }
    }
}

} // namespace

ResolvedMappings ResolveMappings(const ConfigNodeMappingSet &set, const std::vector<P1Node> &fileNodes) {
    ResolvedMappings resolved;
    UsedNodes nodes(fileNodes, resolved.usedNodes);
    Resolve(set, nodes, nodes, false, resolved);
    return resolved;
}

ResolvedMappings ResolveMappingsBetweenFiles(const ConfigNodeMappingSet &set, const std::vector<P1Node> &file1Nodes,
                                             const std::vector<P1Node> &file2Nodes) {
    ResolvedMappings resolved;
    UsedNodes nodes1(file1Nodes, resolved.usedNodes);
    UsedNodes nodes2(file2Nodes, resolved.usedNodes2);
    Resolve(set, nodes1, nodes2, true, resolved);
    return resolved;
}

} // namespace Domain
