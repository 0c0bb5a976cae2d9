#pragma once

#include "p1/p1_node.h"
#include "project/qc_type.h"

#include <string>
#include <string_view>
#include <vector>

/// Node configurations: named lists of the nodes, or pairs of nodes, that a tool or a QC type works on. The members are
/// named like the columns of the QC parameters database.
namespace Domain {

/// One configured node. Two are equal when type and numbers are, whatever their names.
struct ConfigNode {
    int id = 0;
    int set_id = 0;
    int sort_order = 0;
    NodeType node_type = NodeType::Unknown;
    P1NodeAttributes attributes;
    DepthSource depth_source = DepthSource::Default;
    bool is_first_rx = false; ///< first receiver of its streamer, in the order of the file
    bool is_last_rx = false;

    ConfigNode() = default;
    /// Takes type, names and numbers.
    explicit ConfigNode(const P1Node &node);
    P1Node ToP1Node() const;
    bool IsReceiver() const { return node_type == NodeType::Receiver; }
    bool operator==(const ConfigNode &other) const;
};

struct ConfigNodeSet {
    int id = 0; ///< a new one with each save
    QCType qc_type = QCType::None;
    std::string name; ///< unique within the QC type
    std::vector<ConfigNode> nodes;

    /// Each of these takes one node of the same type and numbers out of the set.
    void RemoveNodes(const std::vector<ConfigNode> &removed);
    void SortNodes();
    std::vector<std::string> NodeNames() const;
};

/// Which rule proposed a pair; the user may choose another.
enum class MappingCategory {
    None = 0,
    VesselsToSources = 1,
    VesselsToStreamers = 2,
    SourceSeparation = 3,
    OuterSourceSeparation = 4,
    SourcesToStreamers = 5,
    StreamerNearSeparations = 6,
    StreamerMidSeparations = 7,
    StreamerFarSeparations = 8,
    OuterStreamerNearSeparations = 9,
    OuterStreamerMidSeparations = 10,
    OuterStreamerFarSeparations = 11,
    StreamerNearToFarGroups = 12,
    StreamersToTailbuoys = 13
};
std::string_view MappingCategoryName(MappingCategory category);

/// Of a receiver along its streamer.
enum class NodePosition { Near = 0, Mid = 1, Far = 2 };
std::string_view NodePositionName(NodePosition position);

/// A configured pair, from node 1 to node 2. Two are equal when types and numbers of both ends are.
struct ConfigNodeMapping {
    int id = 0;
    int set_id = 0;
    int sort_order = 0;
    NodeType node_1_type = NodeType::Unknown;
    NodeType node_2_type = NodeType::Unknown;
    P1NodeAttributes node_1_attributes;
    P1NodeAttributes node_2_attributes;
    DepthSource node_1_depth_source = DepthSource::Default;
    DepthSource node_2_depth_source = DepthSource::Default;
    MappingCategory mapping_category = MappingCategory::None;
    bool use_mapping_gui_name = false;
    std::string mapping_gui_name;

    ConfigNodeMapping() = default;
    ConfigNodeMapping(const ConfigNode &node1, const ConfigNode &node2);
    /// An empty name brings the node names back.
    void SetGuiName(std::string name);
    /// "V1 - G11" without a name of its own.
    std::string DisplayName() const;
    bool HasReceiver() const { return node_1_type == NodeType::Receiver || node_2_type == NodeType::Receiver; }
    bool operator==(const ConfigNodeMapping &other) const;
};

struct ConfigNodeMappingSet {
    int id = 0;
    QCType qc_type = QCType::None;
    std::string name;
    std::vector<ConfigNodeMapping> mappings;

    void SortMappings();
    std::vector<std::string> DisplayNames() const;
};

/// The order of sorted lists: vessels first, receivers last; within a type by short name. Pairs go by node 1.
int NodeTypeSortRank(NodeType type);
bool ConfigNodeLess(const ConfigNode &a, const ConfigNode &b);
bool ConfigNodeMappingLess(const ConfigNodeMapping &a, const ConfigNodeMapping &b);

enum class MappingSide { Node1 = 0, Node2 = 1 };
std::vector<P1Node> ConfigNodesToP1Nodes(const ConfigNodeSet &set);
std::vector<P1Node> MappingNodesToP1Nodes(const ConfigNodeMappingSet &set, MappingSide side);

} // namespace Domain
