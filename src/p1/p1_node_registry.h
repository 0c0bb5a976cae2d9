#pragma once

#include "p1/p1_node.h"
#include "p1/p1_record.h"

#include <cstdint>
#include <unordered_map>
#include <vector>

namespace Domain {

/// Tells for each record which node of a tool's list it belongs to. Built once, asked for every record of a line.
class P1NodeRegistry {
  public:
    explicit P1NodeRegistry(const std::vector<P1Node> &nodes);
    /// For one node that is no receiver.
    explicit P1NodeRegistry(const P1Node &node);

    /// Index in the list, -1 when the record's node isn't in it. Of equal receivers the first counts, of other equal
    /// nodes the last.
    int GetNodeIndex(const P1Record &record) const;
    bool HasStreamerReceivers(int streamer) const;

  private:
    struct Key {
        NodeType type = NodeType::Unknown;
        P1NodeNumbers numbers;
        bool operator==(const Key &) const = default;
    };
    struct KeyHash {
        std::size_t operator()(const Key &key) const;
    };
    static Key KeyOf(NodeType type, const P1NodeNumbers &numbers);

    std::unordered_map<int, std::vector<int>> receivers_; ///< by streamer, then receiver number
    std::unordered_map<std::uint64_t, int> oddReceivers_; ///< numbers too large or negative for the table
    std::unordered_map<Key, int, KeyHash> others_;
};

} // namespace Domain
