/*
 * Runs a ConfigNodeManager beside a plain model of the same rules and compares the two after each
 * random step, then pins down single rules in small tests. Nodes are made from plain numbers kept
 * in receiverNumber, so that lists and pairs can be written as numbers and NumbersOf can turn a
 * result back. Tests based on a fixture get a new manager each, fill its lists or pair sets and
 * read the outcome through the manager again.
 */
#include "qc/config/config_node_manager.h"
#include "qc/config/config_node_store.h"
#include "tests/support/temp_folder.h"

#include <algorithm>
#include <random>

#include <gtest/gtest.h>

using namespace Domain;

namespace {

using Numbers = std::vector<int>;

ConfigNode MakeNode(NodeType type, const std::string &shortName, const P1NodeNumbers &numbers) {
    ConfigNode node;
    node.node_type = type;
    static_cast<P1NodeNumbers &>(node.attributes) = numbers;
    node.attributes.name = node.attributes.shortName = shortName;
    return node;
}

// Nodes 0 to 4 are no receivers, the others are; sorted by type and short name they stand in this order.
ConfigNode NodeNumber(int number) {
    constexpr NodeType Types[] = {NodeType::Vessel, NodeType::Echo, NodeType::FiringSource, NodeType::Source,
                                  NodeType::Tailbuoy};
    // Adding 100 keeps three digits, so 9 and 10 become 109 and 110 and sort as text the way they
    // do as numbers. The apostrophe and the trailing space have to survive the database in the
    // random test.
    const std::string name = "it's node " + std::to_string(100 + number) + " ";
    return MakeNode(number < 5 ? Types[number] : NodeType::Receiver, name, {.receiverNumber = number});
}

Numbers NumbersOf(const std::vector<ConfigNode> &nodes) {
    Numbers numbers;
    for (const ConfigNode &node : nodes) {
        numbers.push_back(node.attributes.receiverNumber);
        EXPECT_EQ(node.attributes.name, NodeNumber(numbers.back()).attributes.name);
    }
    return numbers;
}

std::vector<ConfigNode> NodesOf(const Numbers &numbers) {
    std::vector<ConfigNode> nodes;
    std::transform(numbers.begin(), numbers.end(), std::back_inserter(nodes), NodeNumber);
    return nodes;
}

// The same as the manager, one node at a time.
struct Model {
    Numbers available, configured;
    bool showReceivers = true;

    // Hidden receivers go behind the other nodes, with the order inside both groups kept: {7, 2,
    // 6, 0} becomes {2, 0, 7, 6}. The shown nodes are then the front of configured, so a position
    // among them is also their position in the full list, which Move relies on.
    void Tidy() {
        std::sort(available.begin(), available.end());
        if (!showReceivers) {
            std::stable_sort(configured.begin(), configured.end(), [](int a, int b) { return a < 5 && b >= 5; });
        }
    }
    Numbers Shown(Numbers numbers) const {
        std::erase_if(numbers, [this](int number) { return !showReceivers && number >= 5; });
        return numbers;
    }
    // A position below 0 or past the end means the end. It grows with each node, so a group stays
    // together in its own order. With receivers hidden, 0 put at place 2 of {2, 8} gives {2, 8,
    // 0}, which Tidy turns into {2, 0, 8}.
    void Include(const Numbers &numbers, int position) {
        const int size = static_cast<int>(configured.size());
        position = position < 0 || position > size ? size : position;
        for (const int number : numbers) {
            std::erase(available, number);
            configured.insert(configured.begin() + position++, number);
        }
        Tidy();
    }
    void Remove(const Numbers &numbers) {
        for (const int number : numbers) {
            std::erase(configured, number);
            available.push_back(number);
        }
        Tidy();
    }
    // Each selected node changes places with its neighbour unless that is selected too and stays.
    void Move(Numbers positions, int step) {
        const int count = static_cast<int>(Shown(configured).size());
        // Nodes are handled from the side they move towards, so a neighbour has settled before the
        // next node looks at it. Moving {0, 1, 3} up leaves 0 at the edge and 1 behind it, while 3
        // changes places with 2.
        std::sort(positions.begin(), positions.end());
        if (step > 0) {
            std::reverse(positions.begin(), positions.end());
        }
        Numbers stuck;
        for (const int position : positions) {
            const int target = position + step;
            if (target < 0 || target >= count || std::count(stuck.begin(), stuck.end(), target)) {
                stuck.push_back(position);
            } else {
                std::swap(configured[position], configured[target]);
            }
        }
    }
};

TEST(ConfigNodeManager, BehavesLikeANaiveModelAndSurvivesTheDatabase) {
    TempFolder folder;
    ConfigNodeDBManager store(QCType::Extract, folder.Path("qc_parms.db"));
    ConfigNodeManager manager(QCType::Extract);
    Model model;
    for (int i = 0; i < 25; ++i) {
        model.available.push_back(i);
    }
    ConfigNodeSet offered, configured;
    offered.nodes = NodesOf(model.available);
    configured.name = " it's \"mine\" ";
    manager.SetKeepSorted(NodeList::Configured, false);
    manager.SetNodeSet(NodeList::Available, offered);
    manager.SetNodeSet(NodeList::Configured, configured);

    // The fixed seed repeats the same run, and since the standard lays down what mt19937 returns,
    // taking a remainder instead of using a library distribution gives the same steps on each
    // platform.
    std::mt19937 random(5);
    const auto upTo = [&random](std::size_t limit) { return static_cast<int>(random() % (limit + 1)); };
    for (int step = 0; step < 3000; ++step) {
        SCOPED_TRACE("step " + std::to_string(step));
        // Gives 0 to 6, two of which include nodes. The last one touches the database only when
        // step is a multiple of 20, which keeps the round trips few.
        const int action = upTo(6);
        const bool fromAvailable = action <= 1;
        Numbers choice = model.Shown(fromAvailable ? model.available : model.configured);
        Numbers positions;
        for (int i = 0; i < static_cast<int>(choice.size()); ++i) {
            if (upTo(3) == 0) {
                positions.push_back(i);
            }
        }
        Numbers chosen;
        for (const int position : positions) {
            chosen.push_back(choice[position]);
        }
        if (fromAvailable) {
            const int place = upTo(30) - 2;
            manager.IncludeNodes(NodesOf(chosen), place);
            model.Include(chosen, place);
        } else if (action == 2) {
            manager.RemoveNodes(NodesOf(chosen));
            model.Remove(chosen);
        } else if (action == 3) {
            manager.MoveNodesUp(NodeList::Configured, positions);
            model.Move(positions, -1);
        } else if (action == 4) {
            manager.MoveNodesDown(NodeList::Configured, positions);
            model.Move(positions, 1);
        } else if (action == 5) {
            model.showReceivers = !model.showReceivers;
            manager.SetShowReceivers(model.showReceivers);
            model.Tidy();
        } else if (step % 20 == 0) {
            // What is read back replaces the manager's own set, so a node lost or moved by the
            // store shows up in the comparisons below.
            ConfigNodeSet saved = manager.GetNodeSet(NodeList::Configured), read;
            ASSERT_TRUE(store.SaveConfigNodeSet(saved)) << store.LastError();
            ASSERT_TRUE(store.ReadConfigNodeSet(configured.name, read));
            manager.SetNodeSet(NodeList::Configured, read);
        }
        ASSERT_EQ(NumbersOf(manager.GetNodeSet(NodeList::Available).nodes), model.available);
        ASSERT_EQ(NumbersOf(manager.GetNodeSet(NodeList::Configured).nodes), model.configured);
        const Numbers shown = model.Shown(model.configured);
        ASSERT_EQ(manager.GetNodeCount(NodeList::Configured), static_cast<int>(shown.size()));
        for (int i = 0; i < static_cast<int>(shown.size()); ++i) {
            ASSERT_EQ(manager.GetNode(NodeList::Configured, i)->attributes.receiverNumber, shown[i]);
        }
        ASSERT_EQ(manager.GetNode(NodeList::Configured, static_cast<int>(shown.size())), nullptr);
    }
    EXPECT_EQ(store.ReadConfigNodeSetNames(), std::vector<std::string>{configured.name});
}

class ConfigNodeManagerTest : public testing::Test {
  protected:
    void Offer(const Numbers &available, const Numbers &configured = {}) {
        ConfigNodeSet set;
        set.nodes = NodesOf(available);
        manager.SetNodeSet(NodeList::Available, set);
        set.nodes = NodesOf(configured);
        manager.SetNodeSet(NodeList::Configured, set);
    }
    Numbers Available() { return NumbersOf(manager.GetNodeSet(NodeList::Available).nodes); }
    Numbers Configured() { return NumbersOf(manager.GetNodeSet(NodeList::Configured).nodes); }

    ConfigNodeManager manager{QCType::Extract};
};

// This mode allows one configured node: of {1, 2} the first is taken, and including 2 later sends
// 1 back to the available nodes.
TEST_F(ConfigNodeManagerTest, OneNodeIsExchanged) {
    manager.SetSelectionMode(NodeSelectionMode::OneNode);
    Offer({0, 1, 2});
    manager.IncludeNodes(NodesOf({1, 2}));
    EXPECT_EQ(Configured(), Numbers{1});
    manager.IncludeNodes(NodesOf({2}), 0);
    EXPECT_EQ(Configured(), Numbers{2});
    EXPECT_EQ(Available(), (Numbers{0, 1}));
    manager.RemoveAllNodes();
    EXPECT_EQ(Available(), (Numbers{0, 1, 2}));
}

// Calls for all nodes pass over hidden receivers, so 8 stays configured, but RemoveAllReceivers
// takes it out all the same. Node 1 is the Echo.
TEST_F(ConfigNodeManagerTest, HiddenReceiversStayWhereTheyAre) {
    Offer({0, 1, 6, 7}, {2, 8});
    manager.SetShowReceivers(false);
    EXPECT_EQ(manager.GetNodeCount(NodeList::Available), 2);
    manager.IncludeAllNodes();
    EXPECT_EQ(Configured(), (Numbers{0, 1, 2, 8}));
    manager.RemoveAllNodes();
    EXPECT_EQ(Configured(), Numbers{8});
    manager.IncludeNodesOfType(NodeType::Echo);
    manager.RemoveAllReceivers();
    EXPECT_EQ(Configured(), Numbers{1});
}

// A receiver is selected if its number is a multiple of the interval, whatever the sign, or if it
// is marked first or last. For 5 these are 10 and 15 plus 11 and 16, and 0 leaves just the marked
// ones.
TEST_F(ConfigNodeManagerTest, ReceiversAreChosenByInterval) {
    const struct {
        int interval;
        Numbers configured;
    } cases[] = {{0, {1, 11, 16}}, {5, {1, 10, 11, 15, 16}}, {-5, {1, 10, 11, 15, 16}}, {7, {1, 7, 11, 14, 16}}};
    for (const auto &c : cases) {
        Offer({1, 7, 8, 9, 10, 11, 12}, {13, 14, 15, 16});
        for (const NodeList list : {NodeList::Available, NodeList::Configured}) {
            ConfigNodeSet set = manager.GetNodeSet(list);
            for (ConfigNode &node : set.nodes) {
                node.is_first_rx = node.attributes.receiverNumber == 11;
                node.is_last_rx = node.attributes.receiverNumber == 16;
            }
            manager.SetNodeSet(list, set);
        }
        manager.IncludeNodesOfType(NodeType::Echo);
        manager.ApplyReceiverSelection(c.interval);
        EXPECT_EQ(Configured(), c.configured) << c.interval;
        // Seven and four nodes were offered. One that isn't selected, such as 13, goes back to the
        // available nodes and isn't lost.
        EXPECT_EQ(Available().size() + Configured().size(), 11u);
    }
}

// One wrong position refuses the whole call, even though 1 alone could move. The two calls
// wouldn't hide such a move, as up and then down would turn {0, 1, 2} into {1, 2, 0}.
TEST_F(ConfigNodeManagerTest, WrongPositionsChangeNothing) {
    manager.SetKeepSorted(NodeList::Configured, false);
    Offer({}, {0, 1, 2});
    for (const Numbers &positions : {Numbers{1, 3}, Numbers{-1, 1}}) {
        manager.MoveNodesUp(NodeList::Configured, positions);
        manager.MoveNodesDown(NodeList::Configured, positions);
        manager.SetDepthSource(NodeList::Configured, positions[0] == 1 ? 3 : -1, DepthSource::Coord3);
    }
    EXPECT_EQ(Configured(), (Numbers{0, 1, 2}));
    manager.SetDepthSource(NodeList::Configured, 2, DepthSource::Coord3);
    EXPECT_EQ(manager.GetNode(NodeList::Configured, 2)->depth_source, DepthSource::Coord3);
}

TEST_F(ConfigNodeManagerTest, NodesAreKnownByTheirNumbers) {
    ConfigNodeSet set;
    set.nodes = {MakeNode(NodeType::Gun, "G1", {.vesselNumber = 1}), MakeNode(NodeType::Gun, "G2", {.vesselNumber = 1}),
                 MakeNode(NodeType::Gun, "G1", {.vesselNumber = 2})};
    manager.SetNodeSet(NodeList::Available, set);
    // Of two with the same numbers the names decide.
    manager.IncludeNodes({set.nodes[1]});
    EXPECT_EQ(manager.GetNodeSet(NodeList::Available).NodeNames(), (std::vector<std::string>{"G1", "G1"}));
    manager.IncludeNodes({MakeNode(NodeType::Gun, "renamed", {.vesselNumber = 2})});
    ASSERT_EQ(manager.GetNodeCount(NodeList::Available), 1);
    EXPECT_EQ(manager.GetNode(NodeList::Available, 0)->attributes.vesselNumber, 1);
}

class PairSetsTest : public ConfigNodeManagerTest {
  protected:
    static ConfigNodeMapping Pair(int from, int to) { return {NodeNumber(from), NodeNumber(to)}; }
    // "0-1 6-7"
    std::string Pairs() {
        std::string text;
        for (const ConfigNodeMapping &pair : manager.GetCurrentMappingSet()->mappings) {
            text += (text.empty() ? "" : " ") + std::to_string(pair.node_1_attributes.receiverNumber) + '-' +
                    std::to_string(pair.node_2_attributes.receiverNumber);
        }
        return text;
    }
};

// Before SetMappingSets there is no set, and adding pairs does nothing. An empty list then makes a
// set called "default"; otherwise the first one given becomes current, here "b", although the
// manager's list starts with "a".
TEST_F(PairSetsTest, ThereIsAlwaysASetToWorkOn) {
    EXPECT_EQ(manager.GetCurrentMappingSet(), nullptr);
    EXPECT_EQ(manager.AddMappings({Pair(0, 1)}), 0);
    manager.ApplyReceiverMappingSelection(1);
    manager.SetMappingSets({});
    EXPECT_EQ(manager.GetCurrentMappingSetName(), "default");
    EXPECT_EQ(manager.GetMappingCount(), 0);

    std::vector<ConfigNodeMappingSet> sets(2);
    sets[0].name = "b";
    sets[1].name = "a";
    manager.SetMappingSets(sets);
    EXPECT_EQ(manager.GetCurrentMappingSet()->name, "b");
    manager.SelectMappingSet("c");
    manager.SelectMappingSet("c");
    ASSERT_EQ(manager.GetMappingSets().size(), 3u);
    EXPECT_EQ(manager.GetMappingSets()[0].name, "a");
    EXPECT_EQ(manager.GetCurrentMappingSet()->qc_type, QCType::Extract);
}

// A pair is known by its two nodes and their order, not by their names: 1-0 counts beside 0-1,
// while the renamed 0-1 is left out. Position 99 is past the end and appends.
TEST_F(PairSetsTest, PairsAreAddedOnceMovedAndRemoved) {
    manager.SetMappingSets({});
    EXPECT_EQ(manager.AddMappings({Pair(0, 1), Pair(1, 0), Pair(0, 1), Pair(6, 7)}), 3);
    ConfigNodeMapping renamed = Pair(0, 1);
    renamed.node_1_attributes.name = "another name";
    EXPECT_EQ(manager.AddMappings({renamed, Pair(2, 3), Pair(3, 4)}, 1), 2);
    EXPECT_EQ(Pairs(), "0-1 2-3 3-4 1-0 6-7");
    EXPECT_EQ(manager.AddMappings({Pair(4, 4)}, 99), 1);
    EXPECT_EQ(Pairs(), "0-1 2-3 3-4 1-0 6-7 4-4");

    // New positions come back in the order handled. Upwards 0 and 1 stay at the edge and 4 becomes
    // 3; downwards begins at the bottom, where 5 stays, then 1 becomes 2 and 0 becomes 1.
    EXPECT_EQ(manager.MoveMappingsUp({0, 1, 4}), (std::vector{0, 1, 3}));
    EXPECT_EQ(Pairs(), "0-1 2-3 3-4 6-7 1-0 4-4");
    EXPECT_EQ(manager.MoveMappingsDown({0, 1, 5}), (std::vector{5, 2, 1}));
    EXPECT_EQ(Pairs(), "3-4 0-1 2-3 6-7 1-0 4-4");
    // The arguments are the first and last position in either order. Position 6 is outside the six
    // pairs, so nothing goes; the second call removes positions 1 and 2.
    manager.RemoveMappings(4, 6);
    manager.RemoveMappings(2, 1);
    EXPECT_EQ(Pairs(), "3-4 6-7 1-0 4-4");
    manager.RemoveReceiverMappings();
    EXPECT_EQ(Pairs(), "3-4 1-0 4-4");
    EXPECT_TRUE(manager.SetMapping(1, Pair(2, 2)));
    EXPECT_FALSE(manager.SetMapping(3, Pair(2, 2)));
    EXPECT_EQ(Pairs(), "3-4 2-2 4-4");
    manager.RemoveAllMappings();
    EXPECT_EQ(Pairs(), "");
}

TEST_F(PairSetsTest, ReceiversArePairedWithThemselves) {
    manager.SetMappingSets({});
    manager.AddMappings({Pair(0, 1), Pair(6, 7)});
    Offer({0, 5, 6, 7, 8, 9, 10}, {1, 10, 9, 8, 7, 5});
    // From holds the available nodes, so nodes[1] is receiver 5. Its mark gets it paired although
    // 5 is no multiple of 2.
    ConfigNodeSet from = manager.GetNodeSet(NodeList::From);
    from.nodes[1].is_first_rx = true;
    manager.SetNodeSet(NodeList::From, from);
    manager.ApplyReceiverMappingSelection(2);
    EXPECT_EQ(Pairs(), "0-1 5-5 8-8 10-10") << "receiver 6 has no partner";
    // A negative interval leaves just the marked receiver here, whereas ApplyReceiverSelection
    // takes -5 like 5.
    manager.ApplyReceiverMappingSelection(-2);
    EXPECT_EQ(Pairs(), "0-1 5-5");
}

} // namespace
