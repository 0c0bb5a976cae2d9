/*
 * Looks up records in registries built from small hand-made node lists and expects the node's
 * index in that list, or -1. Numbers are given in the order vessel, source, streamer, node,
 * receiver, and those left out at the end keep their defaults. The cases fix which numbers count
 * for which type, when a name decides, and which of several equal nodes wins.
 */
#include "p1/p1_node_registry.h"

#include <gtest/gtest.h>

using namespace Domain;

namespace {

P1Node Node(NodeType type, P1NodeNumbers numbers, DataFormat format = DataFormat::P190, std::string shortName = {}) {
    return P1Node(type, format, std::move(shortName), "", numbers);
}

P1Record Record(NodeType type, P1NodeNumbers numbers, std::string shortName = {}) {
    P1Record record;
    record.nodeType = type;
    record.numbers = numbers;
    record.SetShortName(std::move(shortName));
    return record;
}

} // namespace

TEST(P1NodeRegistry, FindsReceivers) {
    const P1NodeRegistry registry({
        Node(NodeType::Vessel, {1}),
        Node(NodeType::Receiver, {1, 0, 3, 0, 12}),
        Node(NodeType::Receiver, {2, 0, 3, 0, 12}),
        Node(NodeType::Receiver, {1, 0, 3, 0, 2000000000}),
        Node(NodeType::Receiver, {1, 0, 7000, 0, 1}),
    });
    // No node has vessel 9, which the records below carry, so receivers are found by streamer and
    // receiver number alone. Of the two nodes 3/12 the first one wins, index 1. The very large
    // numbers must be found without a dense table up to them.
    const struct {
        int streamer, receiver, index;
    } cases[] = {{3, 12, 1}, {3, 11, -1}, {3, 13, -1}, {3, 2000000000, 3}, {7000, 1, 4}, {4, 12, -1}, {-1, -1, -1}};
    for (const auto &[streamer, receiver, index] : cases) {
        EXPECT_EQ(registry.GetNodeIndex(Record(NodeType::Receiver, {9, 0, streamer, 0, receiver})), index)
            << streamer << " " << receiver;
    }
    EXPECT_TRUE(registry.HasStreamerReceivers(3));
    EXPECT_TRUE(registry.HasStreamerReceivers(7000));
    // Numbers in the gap between the streamers 3 and 7000, or below both, have no receivers.
    EXPECT_FALSE(registry.HasStreamerReceivers(2));
    EXPECT_FALSE(registry.HasStreamerReceivers(6999));
}

TEST(P1NodeRegistry, FindsP190RecordsByTheirNumbers) {
    const P1NodeRegistry registry({
        Node(NodeType::Vessel, {1, 0, 0, 0}),
        Node(NodeType::Other, {1, 2, 0, 5}),
        Node(NodeType::Gun, {1, 2, 3, 0}),
        Node(NodeType::Tailbuoy, {1, 0, 3, 3}),
        Node(NodeType::Tailbuoy, {1, 0, 3, 3}),
    });
    // The node number does not count for a vessel: 1 in the record still finds the node with 0.
    EXPECT_EQ(registry.GetNodeIndex(Record(NodeType::Vessel, {1, 0, 0, 1})), 0);
    EXPECT_EQ(registry.GetNodeIndex(Record(NodeType::Vessel, {2, 0, 0, 1})), -1);
    // Nodes and records of these types are named differently.
    EXPECT_EQ(registry.GetNodeIndex(Record(NodeType::Other, {1, 2, 0, 5})), 1);
    EXPECT_EQ(registry.GetNodeIndex(Record(NodeType::Gun, {1, 2, 3, 0})), 2);
    // The same numbers as the gun, but another type.
    EXPECT_EQ(registry.GetNodeIndex(Record(NodeType::NFH, {1, 2, 3, 0})), -1);
    // Of two equal nodes the last one wins here, unlike with receivers.
    EXPECT_EQ(registry.GetNodeIndex(Record(NodeType::Tailbuoy, {1, 0, 3, 3})), 4);
}

TEST(P1NodeRegistry, TellsP111ObjectsOfOneNumberApartByName) {
    const auto node = [](NodeType type, std::string name) {
        return Node(type, {1, 0, 0, 1}, DataFormat::P111, std::move(name));
    };
    const P1NodeRegistry registry({node(NodeType::UserDefined, "Acoustic 1"), node(NodeType::UserDefined, "Compass 1"),
                                   node(NodeType::Antenna, "GPS1"), node(NodeType::Antenna, "RGPS1")});
    const auto find = [&](NodeType type, std::string name) {
        return registry.GetNodeIndex(Record(type, {1, 0, 0, 1}, std::move(name)));
    };
    EXPECT_EQ(find(NodeType::UserDefined, "Acoustic 1"), 0);
    EXPECT_EQ(find(NodeType::UserDefined, "Compass 1"), 1);
    EXPECT_EQ(find(NodeType::UserDefined, "Bird 1"), -1);
    EXPECT_EQ(find(NodeType::Antenna, "GPS1"), 2);
    // An antenna of unknown name falls back to the last one with its numbers, index 3.
    // User-defined objects have no such fallback, as "Bird 1" shows.
    EXPECT_EQ(find(NodeType::Antenna, "Main"), 3);
}

TEST(P1NodeRegistry, OfOneNodeHoldsNoReceivers) {
    const P1NodeRegistry vessel(Node(NodeType::Vessel, {1}));
    EXPECT_EQ(vessel.GetNodeIndex(Record(NodeType::Vessel, {1})), 0);
    // The constructor for a single node leaves receivers out, so even the very same numbers find
    // nothing.
    const P1NodeRegistry receiver(Node(NodeType::Receiver, {1, 0, 3, 0, 12}));
    EXPECT_EQ(receiver.GetNodeIndex(Record(NodeType::Receiver, {1, 0, 3, 0, 12})), -1);
    EXPECT_FALSE(receiver.HasStreamerReceivers(3));
}
