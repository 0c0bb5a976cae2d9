/*
 * Checks how the nodes of a P190 file meet a stored QC configuration: building a node set from the
 * file, editing and saving it, reporting configured nodes the file lacks, and turning node pairs
 * into positions. The fixture writes a small generated line to a temporary folder, reads its nodes
 * once and keeps a configuration store in the same folder. The tests build receivers by number,
 * inside or outside the generated line, and compare the outcome mostly as lists of names or short
 * strings, so order counts as well as content.
 */
#include "p1/reader/p1_file_outline.h"
#include "p1/reader/p1_reader.h"
#include "qc/config/config_editing.h"
#include "qc/config/config_node_store.h"
#include "qc/config/missing_nodes.h"
#include "qc/config/resolve_pairs.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p190_text.h"

#include <algorithm>

#include <gtest/gtest.h>

using namespace Domain;

namespace {

using Names = std::vector<std::string>;

Names NamesOf(const std::vector<P1Node> &nodes) {
    Names names;
    for (const P1Node &node : nodes) {
        names.push_back(node.GetName());
    }
    return names;
}

// A line with two streamers of three receivers.
class SurveyNodesTest : public testing::Test {
  protected:
    SurveyNodesTest() {
        const Survey::Line line = Survey::MakeLine({.streamers = 2, .groups = 3, .shots = 4});
        path = folder.Write("line.p190", Survey::P190Text(line, {}));
        nodes = OpenP1Reader({}, path)->GetNodes();
    }
    // Gives a receiver only its identity: vessel 1, a streamer and a number. Streamers 1 and 2
    // with numbers 1 to 3 match the file; others, such as streamer 7 or number 99, act as nodes
    // the file does not have.
    static ConfigNode Receiver(int streamer, int number) {
        return ConfigNode(P1Node(NodeType::Receiver, DataFormat::P190, {}, {},
                                 {.vesselNumber = 1, .streamerNumber = streamer, .receiverNumber = number}));
    }
    void Edit(ConfigNodeManager &editor, const std::string &name) {
        ConfigNodeSet configured;
        configured.name = name;
        // The read result is ignored, so a name not yet saved starts an edit from a set that holds
        // only its name.
        store.ReadConfigNodeSet(name, configured);
        StartEditingNodes(editor, std::move(configured), NodeSelectionMode::AnyNumber, nodes, missing);
    }
    const P1Node &FirstOf(NodeType type) const {
        // The end iterator is not tested, so the type must occur in the file's nodes.
        return *std::find_if(nodes.begin(), nodes.end(), [type](const P1Node &node) { return node.Is(type); });
    }

    TempFolder folder;
    std::string path;
    std::vector<P1Node> nodes;
    // Must stay below folder: members are built in declaration order and the database path comes
    // from it. Destruction runs in reverse, so the store goes before its folder.
    ConfigNodeDBManager store{QCType::Extract, folder.Path("qc_parms.db")};
    ConfigNodeManager manager{QCType::Extract};
    std::vector<P1Node> missing;
};

TEST_F(SurveyNodesTest, AFileMarksTheEndsOfItsStreamers) {
    std::string flags;
    for (const ConfigNode &node : BuildNodeSetFromFile(nodes).nodes) {
        if (node.IsReceiver()) {
            flags += node.is_first_rx ? 'f' : node.is_last_rx ? 'l' : '-';
            EXPECT_EQ(node.depth_source, DepthSource::Coord3);
        } else {
            EXPECT_FALSE(node.is_first_rx || node.is_last_rx);
        }
        if (node.node_type == NodeType::Vessel || node.node_type == NodeType::Tailbuoy) {
            EXPECT_EQ(node.depth_source, DepthSource::WaterDepth);
        }
    }
    EXPECT_EQ(flags, "f-lf-l");
}

TEST_F(SurveyNodesTest, AnEditorOffersWhatIsNotConfigured) {
    const int fileNodes = static_cast<int>(nodes.size());
    Edit(manager, "it's new");
    EXPECT_TRUE(missing.empty());
    EXPECT_EQ(manager.GetNodeCount(NodeList::Available), fileNodes);
    manager.IncludeNodes({Receiver(2, 3), Receiver(1, 1)});
    ConfigNodeSet saved = manager.GetNodeSet(NodeList::Configured);
    // Included order is kept, so index 1 is S01 R00001. After the rename it must still be
    // recognised as that receiver of the file, not reported as missing.
    saved.nodes[1].attributes.name = saved.nodes[1].attributes.shortName = "renamed";
    saved.nodes.push_back(Receiver(7, 1));
    ASSERT_TRUE(store.SaveConfigNodeSet(saved)) << store.LastError();

    ConfigNodeManager second(QCType::Extract);
    Edit(second, "it's new");
    EXPECT_EQ(NamesOf(missing), Names{"S07 R00001"});
    // Three nodes are configured, but S07 R00001 was never in the file, so only two leave the
    // available list.
    EXPECT_EQ(second.GetNodeCount(NodeList::Available), fileNodes - 2);
    EXPECT_EQ(second.GetNodeSet(NodeList::Configured).NodeNames(), (Names{"S02 R00003", "renamed", "S07 R00001"}));
}

TEST_F(SurveyNodesTest, TheEndsOfStreamersAreThoseOfTheFile) {
    ConfigNodeSet fromShorterStreamers;
    fromShorterStreamers.name = "short";
    fromShorterStreamers.nodes = {Receiver(1, 1), Receiver(1, 2), Receiver(1, 3)};
    // A stored end mark on the middle receiver. Had it survived the edit, the string below would
    // have 'l' in second place.
    fromShorterStreamers.nodes[1].is_last_rx = true;
    ASSERT_TRUE(store.SaveConfigNodeSet(fromShorterStreamers)) << store.LastError();
    Edit(manager, "short");
    std::string flags;
    for (const ConfigNode &node : manager.GetNodeSet(NodeList::Configured).nodes) {
        flags += node.is_first_rx ? 'f' : node.is_last_rx ? 'l' : '-';
    }
    EXPECT_EQ(flags, "f-l");
}

TEST_F(SurveyNodesTest, MissingNodesAreReportedByName) {
    const std::vector<P1Node> configured = {Receiver(1, 2).ToP1Node(), Receiver(1, 99).ToP1Node()};
    EXPECT_EQ(NamesOf(FindMissingConfigNodes(ReadP1FileOutline({}, path).nodes, configured)), Names{"S01 R00099"});
    // Nothing was written under this name, so the outline has no nodes and both configured
    // receivers count as missing.
    missing = FindMissingConfigNodes(ReadP1FileOutline({}, folder.Path("none.p190")).nodes, configured);
    EXPECT_EQ(MissingConfigNodesReport("none.p190", missing),
              (Names{"", "The following nodes from the config were not found in the P1 file:", "", "    none.p190", "",
                     "S01 R00002", "S01 R00099", ""}));
    // Without a file name the report shrinks from eight entries to six.
    EXPECT_EQ(MissingConfigNodesReport("", missing).size(), 6u);
    EXPECT_TRUE(MissingConfigNodesReport("none.p190", {}).empty());
}

TEST_F(SurveyNodesTest, PairsBecomePositionsInTheNodesOfTheFile) {
    const ConfigNode vessel(FirstOf(NodeType::Vessel));
    ConfigNodeMappingSet set;
    // Pairs 1 and 2 each have an end outside the file and are dropped, which leaves pairs 0, 3 and
    // 4.
    set.mappings = {{vessel, Receiver(1, 1)},
                    {Receiver(9, 1), Receiver(9, 2)},
                    {vessel, Receiver(8, 1)},
                    {Receiver(1, 1), Receiver(2, 1)},
                    {vessel, vessel}};
    set.mappings[0].SetGuiName("near offset");
    set.mappings[4].node_1_depth_source = DepthSource::PointDepth;
    set.mappings[4].node_2_depth_source = DepthSource::WaterDepth;
    const auto positions = [](const ResolvedMappings &resolved) {
        std::string text;
        for (const P1NodeRange &range : resolved.ranges) {
            // Two digits per pair are unambiguous only while positions stay below ten.
            text += std::to_string(range.first) + std::to_string(range.second) + ' ';
        }
        return text;
    };

    const ResolvedMappings one = ResolveMappings(set, nodes);
    ASSERT_EQ(NamesOf(one.usedNodes), (Names{vessel.attributes.name, "S01 R00001", "S02 R00001"}));
    // The used nodes are vessel 0, S01 R00001 1 and S02 R00001 2, each listed once, so the kept
    // pairs read 0-1, 1-2 and 0-0.
    ASSERT_EQ(positions(one), "01 12 00 ");
    EXPECT_EQ(one.ranges[0].name, "near offset");
    EXPECT_EQ(one.ranges[1].name, "S01 R00001 - S02 R00001");
    EXPECT_EQ(one.missingNames, (Names{"S09 R00001", "S09 R00002", "S08 R00001"}));
    // The vessel entry is made by the first pair, so the depth sources set on the last pair do not
    // change it.
    EXPECT_EQ(one.usedNodes[0].depthSource, DepthSource::Default);

    // Reversing puts the vessel pair first, so now its depth sources are the ones that stick. With
    // two files each side has its own list: S01 R00001 is 1 among the first nodes but 2 among the
    // second, after S02 R00001, hence "02".
    std::reverse(set.mappings.begin(), set.mappings.end());
    const ResolvedMappings two = ResolveMappingsBetweenFiles(set, nodes, nodes);
    ASSERT_EQ(NamesOf(two.usedNodes), (Names{vessel.attributes.name, "S01 R00001"}));
    ASSERT_EQ(NamesOf(two.usedNodes2), (Names{vessel.attributes.name, "S02 R00001", "S01 R00001"}));
    EXPECT_EQ(positions(two), "00 11 02 ");
    EXPECT_EQ(two.usedNodes[0].depthSource, DepthSource::PointDepth);
    EXPECT_EQ(two.usedNodes2[0].depthSource, DepthSource::WaterDepth);
}

TEST_F(SurveyNodesTest, ASelectionBecomesPairs) {
    const std::vector<ConfigNode> from = {Receiver(1, 1), Receiver(1, 2), Receiver(1, 3)};
    const std::vector<ConfigNode> to = {Receiver(2, 1), Receiver(2, 2)};
    ConfigNodeMappingSet set;
    set.mappings = PairSelectedNodes(QCType::Offsets, from, to);
    ASSERT_EQ(set.mappings.size(), 6u);
    // Offsets pairs every node with every other side's node, 3 x 2 = 6, and the second list runs
    // fastest.
    EXPECT_EQ(set.DisplayNames()[1], "S01 R00001 - S02 R00002");
    // Compare pairs by position and stops at the shorter list, so S01 R00003 gets no partner.
    set.mappings = PairSelectedNodes(QCType::Compare, from, to);
    EXPECT_EQ(set.DisplayNames(), (Names{"S01 R00001 - S02 R00001", "S01 R00002 - S02 R00002"}));

    std::vector<P1Node> missingTo;
    manager.SetMappingSets({});
    StartEditingPairs(manager, "pairs", nodes, nodes, missing, missingTo);
    manager.AddMappings(PairSelectedNodes(QCType::Offsets, {Receiver(1, 1)}, {Receiver(8, 1)}));
    // Reopening the same set checks the pair just added. Each side is reported separately: S01
    // R00001 is in the first nodes, S08 R00001 is not in the second.
    StartEditingPairs(manager, "pairs", nodes, nodes, missing, missingTo);
    EXPECT_TRUE(missing.empty());
    EXPECT_EQ(NamesOf(missingTo), Names{"S08 R00001"});
}

} // namespace
