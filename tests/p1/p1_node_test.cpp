/*
 * Pins down how a node gets its names and key, when two nodes count as the same, and how lists of
 * nodes are filled and sorted. P1/90 names are composed from type and numbers, while P1/11 names
 * come from the file. Identity rests on type and numbers, so names and offsets may change without
 * making another node. Sorting goes by type first, then by name or offsets depending on the type.
 */
#include "p1/p1_node.h"

#include <algorithm>
#include <tuple>

#include <gtest/gtest.h>

using namespace Domain;

namespace {

// All these nodes share the default numbers, so only type, name and offsets can influence their
// order.
P1Node NamedNode(NodeType type, std::string shortName, double offset1 = 0, double offset2 = 0) {
    P1NodeAttributes attributes;
    attributes.shortName = std::move(shortName);
    return P1Node(type, DataFormat::None, attributes, {}, offset1, offset2);
}

} // namespace

TEST(P1Node, IsNamedAfterTypeAndNumbers) {
    // Single-character numbers run through 0-9, A-Z and a-z: 10 gives A, 36 gives a, and 62 is
    // beyond the range and gives a blank. Streamers and receivers are padded to two and five
    // digits, but longer numbers are not cut. The full name can differ from the short one: a fired
    // source gets a suffix, and tailbuoy T123 loses its source number and becomes T13.
    const struct {
        NodeType type;
        P1NodeNumbers numbers; // vessel, source, streamer, node, receiver
        const char *shortName;
        const char *name;
    } cases[] = {
        {NodeType::Vessel, {1, 0, 0, 1, 0}, "V1", "V1"},
        {NodeType::FiringSource, {1, 2, 0, 2, 0}, "S12", "S12 Fired"},
        {NodeType::Source, {1, 2, 0, 2, 0}, "Z12", "Z12"},
        {NodeType::Source, {1, 36, 0, 0, 0}, "Z1a", "Z1a"},
        {NodeType::Source, {1, 62, 0, 0, 0}, "Z1 ", "Z1 "},
        {NodeType::CMP, {1, 2, 10, 0, 0}, "C12A", "C12A"},
        {NodeType::Receiver, {1, 0, 3, 0, 12}, "S03 R00012", "S03 R00012"},
        {NodeType::Receiver, {1, 0, 123, 0, 123456}, "S123 R123456", "S123 R123456"},
        {NodeType::Gun, {1, 2, 0, 5, 0}, "G1205", "G1205"},
        {NodeType::Gun, {1, 2, 0, 0, 0}, "G12", "G12"},
        {NodeType::Other, {1, 2, 0, 5, 0}, "O501", "O501"},
        {NodeType::NFH, {1, 2, 0, 11, 0}, "N1B02", "N1B02"},
        {NodeType::Tailbuoy, {1, 2, 0, 3, 0}, "T123", "T13"},
        {NodeType::Antenna, {1, 0, 0, 0, 0}, "A10", "A1"},
        {NodeType::Echo, {-1, 0, 0, 2, 0}, "E02", "E02"},
    };
    for (const auto &[type, numbers, shortName, name] : cases) {
        // The given short name must not survive, as P1/90 nodes are named from their numbers.
        const P1Node node(type, DataFormat::P190, "ignored", "", numbers);
        EXPECT_EQ(node.GetShortName(), shortName);
        EXPECT_EQ(node.GetName(), name);
    }
}

TEST(P1Node, KeepsTheNamesOfP111Files) {
    const P1Node source(NodeType::FiringSource, DataFormat::P111, "GUN1", "air gun", {1, 2, 0, 2, 0});
    EXPECT_EQ(source.GetName(), "GUN1 Fired");
    EXPECT_EQ(source.GetShortNameTag(), "GUN1_S1");
    EXPECT_EQ(source.GetKeyText(), "S_1_2_0_2_0");

    const P1Node receiver(NodeType::Receiver, DataFormat::P111, "Rx 12", "", {1, 0, 3, 0, 12});
    EXPECT_EQ(receiver.GetShortName(), "Rx 12");
    // The full name of a receiver is built from its numbers even where the file has a name for it.
    EXPECT_EQ(receiver.GetName(), "S03 R00012");
    EXPECT_EQ(receiver.GetStreamerName(), "S03");
}

TEST(P1Node, HasAKeyText) {
    // A receiver is unique by its numbers, so the name stays out of its key; the gun's key gets it
    // appended.
    EXPECT_EQ(NodeKeyText(NodeType::Receiver, {1, 0, 3, 0, 12}, "x"), "R_1_0_3_0_12");
    EXPECT_EQ(NodeKeyText(NodeType::Gun, {1, 2, 0, 5, 0}, "G1205"), "G_1_2_0_5_0_G1205");
    // Without a source number the name takes over: node number 7 becomes 0 in the key and GUN1 is
    // appended.
    EXPECT_EQ(NodeKeyText(NodeType::FiringSource, {1, 0, 0, 7, 0}, "GUN1"), "S_1_0_0_0_0_GUN1");
}

TEST(P1Node, IsToldApartByTypeAndNumbersOnly) {
    P1Node node(NodeType::Gun, DataFormat::P190, "", "", {1, 2, 0, 5, 0});
    P1Node other = node;
    other.SetName("Port gun");
    other.offset1 = 5;
    EXPECT_TRUE(node.IsSameNode(other));
    // Negative numbers count as 0, so -3 still equals the 0 of the first node.
    other.SetStreamerNumber(-3);
    EXPECT_TRUE(node.IsSameNode(other));
    other.SetStreamerNumber(3);
    EXPECT_FALSE(node.IsSameNode(other));
    EXPECT_FALSE(node.Matches(NodeType::NFH, node.attributes));
}

TEST(P1Node, IsAddedToAListOnce) {
    std::vector<P1Node> nodes;
    // Remembers what has been added and belongs to this one list, so the same object goes into
    // every call.
    SeenNodes seen;
    const P1Node vessel(NodeType::Vessel, DataFormat::P190, "", "first", {1, 0, 0, 0, 0});
    AddNodeIfNew(nodes, vessel, seen);
    AddNodeIfNew(nodes, P1Node(NodeType::Vessel, DataFormat::P190, "", "second", {1, 0, 0, 0, 0}), seen);
    AddNodeIfNew(nodes, P1Node(NodeType::Vessel, DataFormat::P190, "", "", {2, 0, 0, 0, 0}), seen);
    P1NodeAttributes onlyNodeNumber;
    onlyNodeNumber.nodeNumber = 4;
    // A vessel known by its node number alone is not added: the list stays at two.
    AddNodeIfNew(nodes, P1Node(NodeType::Vessel, DataFormat::None, onlyNodeNumber), seen);
    ASSERT_EQ(nodes.size(), 2u);
    EXPECT_EQ(nodes[0].description, "first");
    EXPECT_EQ(nodes[1].GetShortName(), "V2");
}

TEST(P1Node, SortsByKindThenNameOrPlace) {
    // In the order that must come out; the offsets count where names are missing.
    const std::vector<P1Node> sorted = {
        NamedNode(NodeType::Vessel, "V1"),        NamedNode(NodeType::Echo, "E1"),
        NamedNode(NodeType::FiringSource, "S1"),  NamedNode(NodeType::Source, "Z1"),
        NamedNode(NodeType::Tailbuoy, "T1", 100), NamedNode(NodeType::Tailbuoy, "T2", 900),
        NamedNode(NodeType::Antenna, "A1"),       NamedNode(NodeType::Streamer, "M1", 150),
        NamedNode(NodeType::Streamer, "A2", -50), NamedNode(NodeType::CMP, "C2", 10),
        NamedNode(NodeType::CMP, "C3", 30),       NamedNode(NodeType::CMP, "", 20, 0),
        NamedNode(NodeType::CMP, "", 10, -5),     NamedNode(NodeType::CMP, "", 10, 5),
        NamedNode(NodeType::Other, "O1"),         NamedNode(NodeType::Float, "F9"),
        NamedNode(NodeType::Gun, "G1"),           NamedNode(NodeType::NFH, "A1"),
        NamedNode(NodeType::Receiver, "R"),
    };
    // Compares the fields that the order depends on. IsSameNode would not do, as nodes of one type
    // have equal numbers here.
    const auto place = [](const P1Node &node) {
        return std::tuple(node.type, node.GetShortName(), node.offset1, node.offset2);
    };
    // Starts from every rotation, with every second one reversed, so the result cannot depend on
    // the order of input. Names beat offsets for tailbuoys and CMPs: T1 at 100 comes before T2 at
    // 900. Streamers go by offset, larger first, whatever their names. Unnamed CMPs follow the
    // named ones, by falling offset1 and then rising offset2.
    for (std::size_t shift = 0; shift < sorted.size(); ++shift) {
        std::vector<P1Node> nodes = sorted;
        std::ranges::rotate(nodes, nodes.begin() + static_cast<std::ptrdiff_t>(shift));
        if (shift % 2 == 1) {
            std::ranges::reverse(nodes);
        }
        P1Node::SortNodes(nodes, false);
        EXPECT_TRUE(std::ranges::equal(nodes, sorted, {}, place, place)) << shift;
    }
}

TEST(P1Node, SortsReceiversFromPortToStarboard) {
    const auto order = [](std::vector<std::tuple<int, int, double>> receivers, bool descending) {
        std::vector<P1Node> nodes;
        for (const auto &[streamer, receiver, offset1] : receivers) {
            nodes.emplace_back(NodeType::Receiver, DataFormat::P190, "", "", P1NodeNumbers{1, 0, streamer, 0, receiver},
                               offset1);
        }
        P1Node::SortNodes(nodes, descending);
        std::string names;
        for (const P1Node &node : nodes) {
            names += std::to_string(node.GetStreamerNumber()) + "-" + std::to_string(node.GetReceiverNumber()) + " ";
        }
        return names;
    };
    // With equal offsets the streamer number decides, then the receiver number.
    EXPECT_EQ(order({{2, 1, 0}, {1, 2, 0}, {1, 1, 0}}, false), "1-1 1-2 2-1 ");
    // The flag turns round only the receivers within a streamer; the streamers keep their order.
    EXPECT_EQ(order({{2, 1, 0}, {1, 1, 0}, {1, 2, 0}}, true), "1-2 1-1 2-1 ");
    // The larger offset1 comes first, so streamer 2 at 50 precedes streamer 1 at -50.
    EXPECT_EQ(order({{1, 1, -50}, {2, 2, 50}, {2, 1, 50}}, false), "2-1 2-2 1-1 ");
}
