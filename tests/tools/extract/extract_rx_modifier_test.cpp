#include "tools/extract/extract_rx_modifier.h"

#include <gtest/gtest.h>

using namespace Domain;

TEST(ExtractRxModifier, NumbersAlongTheStreamer) {
    const auto receiver = [](int streamer, int number) {
        return P1Node(NodeType::Receiver, DataFormat::None, {{0, 0, streamer, 0, number}, "", ""});
    };
    const std::vector<P1Node> nodes = {receiver(1, 5), receiver(1, 3), receiver(1, 1), receiver(2, 1)};
    // Reversal goes by the order of the configuration.
    ExtractRxModifier reversed({.rx_modify_reverse = true}, nodes);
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
    renumbered.BuildReceiverTables(shot);
    EXPECT_EQ(renumbered.ModifyReceivers(1, 5), 1);
    EXPECT_EQ(renumbered.ModifyReceivers(1, 1), 3);
    EXPECT_EQ(renumbered.ModifyReceivers(2, 1), 1);
    EXPECT_EQ(renumbered.ModifyReceivers(1, 2), 4); // isn't configured, and must not share a number
    EXPECT_EQ(renumbered.ModifyReceivers(1, 2), 4);
    EXPECT_EQ(renumbered.GetReceiverCount(), 4);
}
