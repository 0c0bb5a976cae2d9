#include "qc/config/node_finder.h"

#include <algorithm>

namespace Domain {

NodeIdentity NodeIdentityOf(NodeType type, const P1NodeNumbers &numbers) {
    return {static_cast<int>(type), numbers.vesselNumber, numbers.sourceNumber,
            numbers.streamerNumber, numbers.nodeNumber,   numbers.receiverNumber};
}

PairIdentity PairIdentityOf(const ConfigNodeMapping &pair) {
    return {NodeIdentityOf(pair.node_1_type, pair.node_1_attributes),
            NodeIdentityOf(pair.node_2_type, pair.node_2_attributes)};
}

NodeFinder::NodeFinder(const std::vector<P1Node> &nodes) {
    for (const P1Node &node : nodes) {
        Add(node.type, node.attributes);
    }
}

NodeFinder::NodeFinder(const std::vector<ConfigNode> &nodes) {
    for (const ConfigNode &node : nodes) {
        Add(node.node_type, node.attributes);
    }
}

void NodeFinder::Add(NodeType type, const P1NodeAttributes &attributes) {
    const int index = static_cast<int>(entries_.size());
    entries_.emplace(NodeIdentityOf(type, attributes), Entry{attributes.shortName, index});
}

NodeFinder::Entries::const_iterator NodeFinder::Lookup(NodeType type, const P1NodeAttributes &attributes) const {
    const auto [first, end] = entries_.equal_range(NodeIdentityOf(type, attributes));
    const auto named =
        std::find_if(first, end, [&](const auto &entry) { return entry.second.shortName == attributes.shortName; });
    if (named != end) {
        return named;
    }
    return first != end ? first : entries_.end();
}

int NodeFinder::Find(NodeType type, const P1NodeAttributes &attributes) const {
    const auto found = Lookup(type, attributes);
    return found != entries_.end() ? found->second.index : -1;
}

int NodeFinder::Take(NodeType type, const P1NodeAttributes &attributes) {
    const auto found = Lookup(type, attributes);
    if (found == entries_.end()) {
        return -1;
    }
    const int index = found->second.index;
    entries_.erase(found);
    return index;
}

} // namespace Domain
