#pragma once

#include "p1/p1_node.h"
#include "p1/p1_record.h"

#include <cstddef>
#include <map>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Domain {

/// Tells for each record which node of a tool's list it belongs to. Built once, asked for every record of a line.
class P1NodeRegistry {
  public:
    explicit P1NodeRegistry(const std::vector<P1Node> &nodes);
    /// For one node that is no receiver.
    explicit P1NodeRegistry(const P1Node &node);

    /// Index in the list, -1 when the record's node isn't in it. Of equal receivers the first counts, of other equal
    /// nodes the last. Names count only where the record has one from its file: P1/90 records go by their numbers.
    int GetNodeIndex(const P1Record &record) const;
    bool HasReceiver(int streamer, int receiver) const { return FindReceiver(streamer, receiver) >= 0; }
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
    struct NamedNode {
        std::string shortName;
        int index = 0;
    };
    static Key KeyOf(NodeType type, P1NodeNumbers numbers);
    void AddReceiver(int streamer, int receiver, int index);
    void AddOther(const P1Node &node, int index);
    int FindReceiver(int streamer, int receiver) const;
    int FindOther(const P1Record &record) const;

    std::vector<std::vector<int>> receivers_;         ///< index by streamer and receiver number, -1 for none
    std::map<std::pair<int, int>, int> oddReceivers_; ///< those with numbers that don't suit a table
    std::unordered_map<Key, std::vector<NamedNode>, KeyHash> others_;
};

} // namespace Domain
