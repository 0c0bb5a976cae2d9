/*
 * Finds the index of the node that a record belongs to, in the order of the list given to the
 * constructor. Receivers sit in a table by streamer and receiver number, with a map for numbers
 * outside its bounds; other nodes are hashed by type and numbers and then told apart by short
 * name. The registry stores indexes and not nodes, so they hold only as long as that list keeps
 * its order.
 */
#include "p1/p1_node_registry.h"

#include <algorithm>
#include <climits>
#include <ranges>

namespace Domain {

namespace {

// Far more than any vessel tows, and little memory all the same.
constexpr int TableStreamers = 256;
constexpr int TableReceivers = 1 << 16;

// Keeps a single wild number from blowing up the table: receiver 70000 is over the limit of 65536
// and goes to the map, as negative numbers do.
bool FitsTable(int streamer, int receiver) {
    return streamer >= 0 && streamer < TableStreamers && receiver >= 0 && receiver < TableReceivers;
}

} // namespace

P1NodeRegistry::P1NodeRegistry(const std::vector<P1Node> &nodes) {
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        const P1Node &node = nodes[i];
        const int index = static_cast<int>(i);
        if (node.IsReceiver()) {
            AddReceiver(node.GetStreamerNumber(), node.GetReceiverNumber(), index);
        } else {
            AddOther(node, index);
        }
    }
}

P1NodeRegistry::P1NodeRegistry(const P1Node &node) { AddOther(node, 0); }

void P1NodeRegistry::AddReceiver(int streamer, int receiver, int index) {
    if (!FitsTable(streamer, receiver)) {
        oddReceivers_.try_emplace({streamer, receiver}, index);
        return;
    }
    const auto row = static_cast<std::size_t>(streamer);
    const auto column = static_cast<std::size_t>(receiver);
    // Rows and columns grow only as far as needed. Receiver 5 of streamer 2, if added first, makes
    // 3 rows and 6 columns in the last, with -1 in columns 0 to 4 for no node.
    receivers_.resize(std::max(receivers_.size(), row + 1));
    std::vector<int> &indexes = receivers_[row];
    indexes.resize(std::max(indexes.size(), column + 1), -1);
    // The first node with these numbers wins, as with try_emplace above.
    if (indexes[column] < 0) {
        indexes[column] = index;
    }
}

void P1NodeRegistry::AddOther(const P1Node &node, int index) {
    // Nodes with equal keys are all kept in list order, so that FindOther can choose by name and
    // prefer the last.
    others_[KeyOf(node.type, node.attributes)].push_back({node.GetShortName(), index});
}

int P1NodeRegistry::GetNodeIndex(const P1Record &record) const {
    return record.IsReceiver() ? FindReceiver(record.GetStreamerNumber(), record.GetReceiverNumber())
                               : FindOther(record);
}

int P1NodeRegistry::FindReceiver(int streamer, int receiver) const {
    // Negative numbers become too large.
    const auto row = static_cast<std::size_t>(streamer);
    const auto column = static_cast<std::size_t>(receiver);
    // A gap in the table gives -1 without a look at the map, which holds no pair that fits the
    // table.
    if (row < receivers_.size() && column < receivers_[row].size()) {
        return receivers_[row][column];
    }
    const auto odd = oddReceivers_.find({streamer, receiver});
    return odd == oddReceivers_.end() ? -1 : odd->second;
}

int P1NodeRegistry::FindOther(const P1Record &record) const {
    const auto found = others_.find(KeyOf(record.nodeType, record.numbers));
    if (found == others_.end()) {
        return -1;
    }
    const std::vector<NamedNode> &nodes = found->second;
    const std::string &name = record.Extras().shortName;
    if (name.empty()) {
        return nodes.back().index;
    }
    for (const NamedNode &node : std::views::reverse(nodes)) {
        if (node.shortName == name) {
            return node.index;
        }
    }
    // An unknown name rules out a match where the name is part of the identity; elsewhere the
    // numbers decide and the last node is taken.
    return IsToldApartByName(record.nodeType, record.numbers) ? -1 : nodes.back().index;
}

bool P1NodeRegistry::HasStreamerReceivers(int streamer) const {
    const auto row = static_cast<std::size_t>(streamer);
    // A row may exist but be empty, when only a higher streamer number made the table grow.
    if (row < receivers_.size() && !receivers_[row].empty()) {
        return true;
    }
    // No pair of this streamer sorts before INT_MIN, so this finds its first receiver, or else a
    // later streamer or the end.
    const auto odd = oddReceivers_.lower_bound({streamer, INT_MIN});
    return odd != oddReceivers_.end() && odd->first.first == streamer;
}

P1NodeRegistry::Key P1NodeRegistry::KeyOf(NodeType type, P1NodeNumbers numbers) {
    // Readers and configurations disagree on the node number of vessels and sources.
    numbers.nodeNumber = NodeIdNumber(type, numbers);
    return {type, numbers};
}

std::size_t P1NodeRegistry::KeyHash::operator()(const Key &key) const {
    std::size_t hash = static_cast<std::size_t>(key.type);
    for (const int number : {key.numbers.vesselNumber, key.numbers.sourceNumber, key.numbers.streamerNumber,
                             key.numbers.nodeNumber, key.numbers.receiverNumber}) {
        // Unsigned arithmetic wraps around, so large products and negative numbers still give a
        // defined hash.
        hash = hash * 1000003 + static_cast<std::size_t>(number);
    }
    return hash;
}

} // namespace Domain
