#pragma once

#include "qc/config/config_nodes.h"

#include <array>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace Domain {

/// What tells nodes apart, as a key: the type and the five numbers.
using NodeIdentity = std::array<int, 6>;
NodeIdentity NodeIdentityOf(NodeType type, const P1NodeNumbers &numbers);
using PairIdentity = std::pair<NodeIdentity, NodeIdentity>;
PairIdentity PairIdentityOf(const ConfigNodeMapping &pair);

/// Finds the nodes of a list by type and numbers. Where several have the same, as guns and other equipment may, the one
/// with the same short name counts, else the first.
class NodeFinder {
  public:
    explicit NodeFinder(const std::vector<P1Node> &nodes);
    explicit NodeFinder(const std::vector<ConfigNode> &nodes);

    /// Index in the list, -1 for none.
    int Find(NodeType type, const P1NodeAttributes &attributes) const;
    /// The same; the node is not found again.
    int Take(NodeType type, const P1NodeAttributes &attributes);

  private:
    struct Entry {
        std::string shortName;
        int index = 0;
    };
    using Entries = std::multimap<NodeIdentity, Entry>;
    void Add(NodeType type, const P1NodeAttributes &attributes);
    Entries::const_iterator Lookup(NodeType type, const P1NodeAttributes &attributes) const;

    Entries entries_;
};

} // namespace Domain
