/*
 * Checks how receiver numbers are translated, by reversal and by renumbering, for nodes that are
 * configured, found in a shot or known to neither. The modifier takes its options and the
 * configured nodes first. Where numbers are to follow the file, BuildReceiverTables adds a shot
 * and the nodes of the file, and has to run before the lookups whose results depend on them.
 */
#include "tools/extract/extract_rx_modifier.h"

#include <gtest/gtest.h>

using namespace Domain;

namespace {

P1Node Receiver(int streamer, int number) {
    return P1Node(NodeType::Receiver, DataFormat::None, {{0, 0, streamer, 0, number}, "", ""});
}

} // namespace

TEST(ExtractRxModifier, NumbersAlongTheStreamer) {
    const std::vector<P1Node> nodes = {Receiver(1, 5), Receiver(1, 3), Receiver(1, 1), Receiver(2, 1), Receiver(2, 2)};
    // Reversal goes by the order of the configuration.
    ExtractRxModifier reversed({.rx_modify_reverse = true}, nodes);
    // The first configured receiver swaps with the last: 5, 3, 1 becomes 1, 3, 5, so the middle
    // one keeps its number.
    EXPECT_EQ(reversed.ModifyReceivers(1, 5), 1);
    EXPECT_EQ(reversed.ModifyReceivers(1, 3), 3);
    EXPECT_EQ(reversed.ModifyReceivers(1, 1), 5);
    EXPECT_EQ(reversed.ModifyReceivers(1, 7), 7); // isn't configured

    // In this file the highest number is at the front.
    P1Shot shot;
    for (const int number : {5, 4, 3, 2, 1}) {
        P1Record &record = shot.GetRecords().emplace_back();
        record.nodeType = NodeType::Receiver;
        record.numbers.streamerNumber = 1;
        record.numbers.receiverNumber = number;
    }
    ExtractRxModifier renumbered({.rx_modify_renumber = true, .rx_modify_renumber_restart = true}, nodes);
    EXPECT_EQ(renumbered.ModifyReceivers(1, 1), 1);
    renumbered.BuildReceiverTables(shot, nodes);
    EXPECT_EQ(renumbered.ModifyReceivers(1, 5), 1);
    EXPECT_EQ(renumbered.ModifyReceivers(1, 1), 3);
    // It is numbered from the front like streamer 1, highest first, and starts again at 1 because
    // of the restart option.
    EXPECT_EQ(renumbered.ModifyReceivers(2, 2), 1); // the shot lacks streamer 2
    EXPECT_EQ(renumbered.ModifyReceivers(2, 1), 2);
    EXPECT_EQ(renumbered.ModifyReceivers(1, 2), 4); // isn't configured, and must not share a number
    EXPECT_EQ(renumbered.ModifyReceivers(1, 2), 4);
    EXPECT_EQ(renumbered.GetReceiverCount(), 5);
}

TEST(ExtractRxModifier, NumbersBetweenTheEndsThatTheFileHas) {
    std::vector<P1Node> configured;
    for (int streamer = 1; streamer <= 2; ++streamer) {
        for (int number = 1; number <= 6; ++number) {
            configured.push_back(Receiver(streamer, number));
        }
    }
    ExtractRxModifier modifier({.rx_modify_renumber = true, .rx_modify_renumber_increment = 10}, configured);
    // The file has only 3 and 5 of streamer 2. Number 4 lies between them and keeps a place, so 3,
    // 4, 5 become 1, 11, 21; what lies outside gets the numbers after 21.
    modifier.BuildReceiverTables({}, {Receiver(2, 5), Receiver(2, 3)});
    EXPECT_EQ(modifier.ModifyReceivers(2, 3), 1);
    EXPECT_EQ(modifier.ModifyReceivers(2, 5), 21);
    EXPECT_EQ(modifier.ModifyReceivers(2, 4), 11); // the first shots lacked it
    EXPECT_EQ(modifier.ModifyReceivers(2, 6), 31);
    EXPECT_EQ(modifier.ModifyReceivers(1, 1), 41);
    EXPECT_EQ(modifier.ModifyReceivers(2, 6), 31);
}
