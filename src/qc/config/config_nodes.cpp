/*
 * Gives configured nodes and pairs their order, equality, display names and conversion to and from
 * P1Node. Nodes and pairs are sorted by one shared comparison, first by type and then by short
 * name, while equality goes by type and NodeAttributesEqual; two nodes that sort alike therefore
 * need not be equal. The sets apply these rules to their lists and leave ids and sort_order as
 * they are.
 */
#include "qc/config/config_nodes.h"

#include "qc/config/node_finder.h"

#include <algorithm>
#include <array>
#include <tuple>
#include <utility>

namespace Domain {

namespace {

// Indexed by the value of MappingCategory, so the entries must stay in the order of the enum: 0
// gives "None" and 13 "Streamers To Tailbuoys".
constexpr std::string_view MappingCategoryNames[] = {
    "None",
    "Vessels To Sources",
    "Vessels To Streamers",
    "Source Separation",
    "Outer Source Separation",
    "Sources To Streamers",
    "Streamer Near Separations",
    "Streamer Mid Separations",
    "Streamer Far Separations",
    "Outer Streamer Near Separations",
    "Outer Streamer Mid Separations",
    "Outer Streamer Far Separations",
    "Streamer Near To Far Groups",
    "Streamers To Tailbuoys",
};

// Indexed by NodePosition. These words also end up in the names of proposed streamer pairs, as in
// "Near Separation".
constexpr std::string_view NodePositionNames[] = {"Near", "Mid", "Far"};

template <class Code, std::size_t Size> std::string_view NameOf(Code code, const std::string_view (&names)[Size]) {
    // A negative code turns into a huge index, so the one comparison below catches both ends: 14
    // or -1 with 14 names gives an empty view.
    const auto index = static_cast<std::size_t>(code);
    return index < Size ? names[index] : std::string_view();
}

bool ComesBefore(NodeType typeA, const P1NodeAttributes &a, NodeType typeB, const P1NodeAttributes &b) {
    if (typeA == typeB) {
        return a.shortName < b.shortName;
    }
    // The type itself breaks ties between types of equal rank, such as Float and Tailbuoy, both
    // 11. With the rank alone, a Tailbuoy would count as equivalent to Floats "A" and "B" although
    // "A" sorts before "B", and sorting needs a consistent order.
    return std::tuple(NodeTypeSortRank(typeA), typeA) < std::tuple(NodeTypeSortRank(typeB), typeB);
}

} // namespace

std::string_view MappingCategoryName(MappingCategory category) { return NameOf(category, MappingCategoryNames); }
std::string_view NodePositionName(NodePosition position) { return NameOf(position, NodePositionNames); }

int NodeTypeSortRank(NodeType type) {
    switch (type) {
    case NodeType::Vessel:
        return 1;
    case NodeType::Antenna:
        return 2;
    case NodeType::Echo:
        return 3;
    case NodeType::FiringSource:
        return 4;
    case NodeType::Source:
        return 5;
    case NodeType::GunString:
        return 6;
    case NodeType::Gun:
        return 7;
    case NodeType::NFH:
        return 8;
    case NodeType::Streamer:
        return 9;
    case NodeType::CMP:
        return 10;
    case NodeType::Float:
    case NodeType::Tailbuoy:
        return 11;
    case NodeType::Receiver:
        return 1000;
    // Types without a case of their own land behind floats and tailbuoys at 11 and before
    // receivers at 1000.
    default:
        return 100;
    }
}

bool ConfigNodeLess(const ConfigNode &a, const ConfigNode &b) {
    return ComesBefore(a.node_type, a.attributes, b.node_type, b.attributes);
}

bool ConfigNodeMappingLess(const ConfigNodeMapping &a, const ConfigNodeMapping &b) {
    return ComesBefore(a.node_1_type, a.node_1_attributes, b.node_1_type, b.node_1_attributes);
}

// The ids stay 0 and depth_source stays Default, even if the P1Node has another; ToP1Node does
// pass the depth source on.
ConfigNode::ConfigNode(const P1Node &node) : node_type(node.type), attributes(node.attributes) {}

P1Node ConfigNode::ToP1Node() const {
    P1Node node(node_type, DataFormat::None, attributes);
    node.depthSource = depth_source;
    return node;
}

bool ConfigNode::operator==(const ConfigNode &other) const {
    return node_type == other.node_type && NodeAttributesEqual(attributes, other.attributes);
}

void ConfigNodeSet::RemoveNodes(const std::vector<ConfigNode> &removed) {
    // The finder answers with indexes into nodes, so matches are only marked at first. Erasing
    // them at once would shift the later indexes. Removing B from A, B, C marks index 1 and keeps
    // A and C; a node that isn't found changes nothing.
    NodeFinder finder(nodes);
    std::vector<bool> isRemoved(nodes.size());
    for (const ConfigNode &node : removed) {
        if (const int index = finder.Take(node.node_type, node.attributes); index >= 0) {
            isRemoved[static_cast<std::size_t>(index)] = true;
        }
    }
    std::vector<ConfigNode> kept;
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        if (!isRemoved[i]) {
            kept.push_back(std::move(nodes[i]));
        }
    }
    nodes = std::move(kept);
}

// Nodes with the same type and short name keep their present order. sort_order is not updated
// here; saving the set numbers the nodes by place.
void ConfigNodeSet::SortNodes() { std::stable_sort(nodes.begin(), nodes.end(), ConfigNodeLess); }

std::vector<std::string> ConfigNodeSet::NodeNames() const {
    std::vector<std::string> names;
    for (const ConfigNode &node : nodes) {
        names.push_back(node.attributes.name);
    }
    return names;
}

// Takes over the depth sources of both ends, but leaves the category at None and sets no name of
// its own.
ConfigNodeMapping::ConfigNodeMapping(const ConfigNode &node1, const ConfigNode &node2)
    : node_1_type(node1.node_type), node_2_type(node2.node_type), node_1_attributes(node1.attributes),
      node_2_attributes(node2.attributes), node_1_depth_source(node1.depth_source),
      node_2_depth_source(node2.depth_source) {}

void ConfigNodeMapping::SetGuiName(std::string name) {
    mapping_gui_name = std::move(name);
    // DisplayName goes by this flag alone, so text and flag have to change together.
    use_mapping_gui_name = !mapping_gui_name.empty();
}

std::string ConfigNodeMapping::DisplayName() const {
    return use_mapping_gui_name ? mapping_gui_name : node_1_attributes.name + " - " + node_2_attributes.name;
}

// Direction counts: A to B is not equal to B to A, unless both ends are equal.
bool ConfigNodeMapping::operator==(const ConfigNodeMapping &other) const {
    return node_1_type == other.node_1_type && node_2_type == other.node_2_type &&
           NodeAttributesEqual(node_1_attributes, other.node_1_attributes) &&
           NodeAttributesEqual(node_2_attributes, other.node_2_attributes);
}

// Only node 1 is compared, so pairs that start at the same node keep the order they had.
void ConfigNodeMappingSet::SortMappings() { std::stable_sort(mappings.begin(), mappings.end(), ConfigNodeMappingLess); }

std::vector<std::string> ConfigNodeMappingSet::DisplayNames() const {
    std::vector<std::string> names;
    for (const ConfigNodeMapping &pair : mappings) {
        names.push_back(pair.DisplayName());
    }
    return names;
}

std::vector<P1Node> ConfigNodesToP1Nodes(const ConfigNodeSet &set) {
    std::vector<P1Node> nodes;
    for (const ConfigNode &node : set.nodes) {
        nodes.push_back(node.ToP1Node());
    }
    return nodes;
}

// Gives one node per pair and keeps repeated ones, so index i in the result belongs to mapping i.
std::vector<P1Node> MappingNodesToP1Nodes(const ConfigNodeMappingSet &set, MappingSide side) {
    std::vector<P1Node> nodes;
    for (const ConfigNodeMapping &pair : set.mappings) {
        if (side == MappingSide::Node1) {
            nodes.emplace_back(pair.node_1_type, DataFormat::None, pair.node_1_attributes);
        } else {
            nodes.emplace_back(pair.node_2_type, DataFormat::None, pair.node_2_attributes);
        }
    }
    return nodes;
}

} // namespace Domain
