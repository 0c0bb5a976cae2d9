/*
 * Builds a small made-up survey and checks which node pairs BuildOffsetsConfig and
 * BuildCompareConfig derive from their input, in which order and under which names and categories.
 * Texts turns each pair into one string, so a whole result is compared as a list. The survey has
 * gaps, such as a streamer without its last receiver, which show that a rule skips a pair when one
 * of its nodes is missing.
 */
#include "qc/config/default_pairs.h"

#include <gtest/gtest.h>

using namespace Domain;

namespace {

P1Node Node(NodeType type, const std::string &name, const P1NodeNumbers &numbers, double across = 0) {
    P1NodeAttributes attributes;
    static_cast<P1NodeNumbers &>(attributes) = numbers;
    attributes.name = attributes.shortName = name;
    return {type, DataFormat::P190, attributes, {}, across};
}

// A vessel with its sources, another vessel, and streamers 4, 3 and 2 of five receivers with their tail buoys. The far
// receiver of streamer 2 is missing.
struct Spread {
    std::vector<P1Node> nodes = {
        Node(NodeType::Vessel, "V1", {.vesselNumber = 1}),
        Node(NodeType::Vessel, "V2", {.vesselNumber = 2}),
        Node(NodeType::FiringSource, "G1 Fired", {.vesselNumber = 1, .sourceNumber = 1}),
        Node(NodeType::Source, "G1", {.vesselNumber = 1, .sourceNumber = 1}),
        Node(NodeType::Source, "G2", {.vesselNumber = 1, .sourceNumber = 2}),
        Node(NodeType::Source, "G3", {.vesselNumber = 1, .sourceNumber = 3}),
        Node(NodeType::Tailbuoy, "T2", {.streamerNumber = 2}),
        Node(NodeType::Tailbuoy, "T3", {.streamerNumber = 3}),
        Node(NodeType::Tailbuoy, "T4", {.streamerNumber = 4}),
        Node(NodeType::Tailbuoy, "T9", {.streamerNumber = 9}),
    };
    std::vector<P1Streamer> streamers;

    explicit Spread(double across) {
        for (const int streamer : {4, 3, 2}) {
            for (int receiver = 1; receiver <= (streamer == 2 ? 4 : 5); ++receiver) {
                // Receiver 3 of streamer 4 is called R43. The last argument puts streamers 4, 3
                // and 2 at -400, -300 and -200 for an across of 100, and all at the same place for
                // 0.
                nodes.push_back(Node(NodeType::Receiver, 'R' + std::to_string(10 * streamer + receiver),
                                     {.streamerNumber = streamer, .receiverNumber = receiver}, -across * streamer));
            }
            P1Streamer &added = streamers.emplace_back();
            added.num = streamer;
            added.short_name = StreamerShortName(streamer);
            // Says 5 for streamer 2 as well, though its nodes end at 4. The far receiver is
            // therefore R25, which isn't found, and the pair is left out instead of falling back
            // to R24.
            added.num_rcvrs = 5;
            added.first_rcvr_num = 1;
            added.last_rcvr_num = 5;
        }
    }
};

// "V1>G1 Fired=V1 - G1 Fired/1": the two nodes, the name shown, the category.
std::vector<std::string> Texts(const std::vector<ConfigNodeMapping> &pairs) {
    std::vector<std::string> texts;
    for (const ConfigNodeMapping &pair : pairs) {
        texts.push_back(pair.node_1_attributes.name + '>' + pair.node_2_attributes.name + '=' + pair.DisplayName() +
                        '/' + std::to_string(static_cast<int>(pair.mapping_category)));
        EXPECT_TRUE(pair.use_mapping_gui_name);
    }
    return texts;
}

using Parms = AutoConfigOffsetsParms;

// Only the fired source is paired with vessels and streamers. The middle receiver of 1 to 5 is 3.
// The outer far separation gives nothing, as it needs R25, and T9 stays alone because there is no
// streamer 9.
TEST(DefaultPairs, EachRuleOfTheOffsets) {
    const struct {
        bool Parms::*rule;
        std::vector<std::string> pairs;
    } cases[] = {
        {&Parms::vesselsToSources, {"V1>G1 Fired=V1 - G1 Fired/1"}},
        {&Parms::sourceSeparation, {"G1>G2=G1 - G2/3", "G2>G3=G2 - G3/3"}},
        {&Parms::outerSourceSeparation, {"G1>G3=G1 - G3/4"}},
        {&Parms::vesselsToStreamers,
         {"V1>R41=V1 - S04/2", "V1>R31=V1 - S03/2", "V1>R21=V1 - S02/2", "V2>R41=V2 - S04/2", "V2>R31=V2 - S03/2",
          "V2>R21=V2 - S02/2"}},
        {&Parms::sourcesToStreamers,
         {"G1 Fired>R41=G1 Fired - S04/5", "G1 Fired>R31=G1 Fired - S03/5", "G1 Fired>R21=G1 Fired - S02/5"}},
        {&Parms::streamerNearSeparations,
         {"R41>R31=S04 - S03 Near Separation/6", "R31>R21=S03 - S02 Near Separation/6"}},
        {&Parms::streamerMidSeparations, {"R43>R33=S04 - S03 Mid Separation/7", "R33>R23=S03 - S02 Mid Separation/7"}},
        {&Parms::streamerFarSeparations, {"R45>R35=S04 - S03 Far Separation/8"}},
        {&Parms::outerStreamerNearSeparations, {"R41>R21=S04 - S02 Near Separation/9"}},
        {&Parms::outerStreamerMidSeparations, {"R43>R23=S04 - S02 Mid Separation/10"}},
        {&Parms::outerStreamerFarSeparations, {}},
        {&Parms::streamerNearToFar, {"R41>R45=S04 Near To Far/12", "R31>R35=S03 Near To Far/12"}},
        {&Parms::streamersToTailbuoys, {"R45>T4=S04 - T4/13", "R35>T3=S03 - T3/13"}},
    };
    const Spread spread(0);
    for (const auto &c : cases) {
        Parms parms;
        parms.*c.rule = true;
        EXPECT_EQ(Texts(BuildOffsetsConfig(parms, spread.nodes, spread.streamers)), c.pairs);
    }
}

// With streamer 2 and G3 gone, the outer ones are also neighbours, so two rules ask for the same
// pair. It appears once, under the rule handled first: category 3 and not 4 for the sources, 6 and
// not 9 for the streamers.
TEST(DefaultPairs, TheFirstRuleNamesAPair) {
    Spread spread(100);
    spread.streamers.pop_back();
    std::erase_if(spread.nodes, [](const P1Node &node) { return node.GetName() == "G3"; });
    const Parms parms{.sourceSeparation = true,
                      .outerSourceSeparation = true,
                      .streamerNearSeparations = true,
                      .outerStreamerNearSeparations = true,
                      .streamersToTailbuoys = true};
    const std::vector<std::string> expected = {"G1>G2=G1 - G2/3", "R41>R31=S04 - S03 Near Separation/6",
                                               "R35>T3=S03 - T3/13", "R45>T4=S04 - T4/13"};
    EXPECT_EQ(Texts(BuildOffsetsConfig(parms, spread.nodes, spread.streamers)), expected);
}

TEST(DefaultPairs, NodesAreComparedWithThemselves) {
    const std::vector<P1Node> from = {
        Node(NodeType::Echo, "E1", {.vesselNumber = 1}), Node(NodeType::Float, "F1", {.nodeNumber = 1}),
        Node(NodeType::Vessel, "V1", {.vesselNumber = 1}), Node(NodeType::Vessel, "V2", {.vesselNumber = 2}),
        Node(NodeType::Receiver, "R1", {.receiverNumber = 1})};
    std::vector<P1Node> to = from;
    // V2 goes from the second list and so gets no pair; index 2 is V1. Renamed to "ship" it is
    // still found, so partners aren't matched by name.
    to.erase(to.begin() + 3);
    to[2].SetName("ship");
    // The Echo belongs to the other nodes and is paired once even if both flags ask for it.
    // Receiver R1 is in both lists but in none of the results.
    const struct {
        AutoConfigCompareParms parms;
        std::vector<std::string> pairs;
    } cases[] = {
        {{}, {}},
        {{.vessels = true}, {"V1>ship=V1 - ship/0"}},
        {{.otherNodes = true}, {"E1>E1=E1 - E1/0", "F1>F1=F1 - F1/0"}},
        {{.vessels = true, .echosounders = true, .otherNodes = true},
         {"V1>ship=V1 - ship/0", "E1>E1=E1 - E1/0", "F1>F1=F1 - F1/0"}},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(Texts(BuildCompareConfig(c.parms, from, to)), c.pairs);
    }
}

} // namespace
