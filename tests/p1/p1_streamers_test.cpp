/*
 * Checks how a list of streamers is filled by hand or from receiver records, then searched,
 * sorted, compared and summed up. Receiver makes the records that the first and last tests feed
 * in, and each test builds its own list, so none depends on another. P1StreamerInfo is tested
 * apart: it takes records one at a time and keeps counts and names by streamer number.
 */
#include "p1/p1_streamers.h"

#include <gtest/gtest.h>

using namespace Domain;

namespace {

P1Record Receiver(int streamer, int receiver) {
    P1Record record;
    record.nodeType = NodeType::Receiver;
    record.numbers.streamerNumber = streamer;
    record.numbers.receiverNumber = receiver;
    return record;
}

} // namespace

TEST(P1Streamers, AreBuiltFromTheReceiversOfOneShot) {
    P1Streamers streamers;
    streamers.AddStreamer("ST3", 3);
    streamers.SetStreamerDetails(3, 50, -300, -8);
    P1Record vessel;
    vessel.nodeType = NodeType::Vessel;
    // The vessel record adds nothing. Streamer 3, added by hand, stays in front without receivers,
    // and the new streamers follow by number, although 2 appears first. Within a streamer the
    // receivers keep the order of the records, so 240 is the first and 237 the last.
    streamers.BuildFromReceiverRecords({vessel, Receiver(2, 240), Receiver(1, 1), Receiver(2, 239), Receiver(1, 2),
                                        Receiver(2, 238), Receiver(2, 237), Receiver(0, 7)});

    ASSERT_EQ(streamers.Count(), 4);
    // The middle receiver stands at index count / 2: for 240, 239, 238, 237 that is index 2, so
    // 238; for 1, 2 it is index 1, so 2.
    const struct {
        const char *name;
        const char *shortName;
        int number, count, first, middle, last;
    } expected[] = {
        {"Streamer 3", "ST3", 3, 0, 0, 0, 0},
        {"Streamer 0", "S00", 0, 1, 7, 7, 7},
        {"Streamer 1", "S01", 1, 2, 1, 2, 2},
        {"Streamer 2", "S02", 2, 4, 240, 238, 237},
    };
    for (int i = 0; i < 4; ++i) {
        P1Streamer streamer;
        ASSERT_TRUE(streamers.GetStreamerAt(i, streamer));
        EXPECT_EQ(streamer.name, expected[i].name);
        EXPECT_EQ(streamer.short_name, expected[i].shortName);
        EXPECT_EQ(streamer.num, expected[i].number);
        EXPECT_EQ(streamer.num_rcvrs, expected[i].count);
        EXPECT_EQ(streamer.first_rcvr_num, expected[i].first);
        EXPECT_EQ(streamer.mid_rcvr_num, expected[i].middle);
        EXPECT_EQ(streamer.last_rcvr_num, expected[i].last);
    }
    P1Streamer streamer;
    EXPECT_FALSE(streamers.GetStreamerAt(4, streamer));
    EXPECT_FALSE(streamers.GetStreamer(9, streamer));
    ASSERT_TRUE(streamers.GetStreamer(2, streamer));
    EXPECT_EQ(streamer.GetFirstReceiverLabel(), "S02 R00240");

    const P1StreamersInfo info = streamers.BuildStreamersInfo();
    EXPECT_EQ(info.nums, (std::vector<int>{3, 0, 1, 2}));
    EXPECT_EQ(info.first_streamer_rcvrs, 0);
    EXPECT_EQ(info.total_rcvrs, 7);
    EXPECT_EQ(info.max_rcvrs, 4);
    EXPECT_EQ(info.first_rcvr_nums.at(2), 240);
    EXPECT_EQ(info.mid_rcvr_nums.at(2), 238);
}

TEST(P1Streamers, OfOneNumberAreReadAndChangedAtTheFirst) {
    P1Streamers streamers;
    EXPECT_EQ(streamers.GetFirstStreamerNumber(), 0);
    streamers.AddStreamer("A", 5);
    streamers.AddStreamer("B", 5);
    streamers.SetStreamerDetails(5, 100, 0, 0);
    // No streamer has number 6, so this call changes nothing.
    streamers.SetStreamerDetails(6, 100, 0, 0);
    EXPECT_EQ(streamers.GetStreamers()[0].across_offset, 100);
    EXPECT_EQ(streamers.GetStreamers()[1].across_offset, 0);
    EXPECT_EQ(streamers.GetFirstStreamerNumber(), 5);
    streamers.GetStreamers()[0].num_rcvrs = 10;
    streamers.GetStreamers()[1].num_rcvrs = 12;
    EXPECT_EQ(streamers.BuildStreamersInfo().total_rcvrs, 22);
    // Counts are keyed by number, so the 12 of the second streamer replaces the 10 of the first,
    // while the total adds both.
    EXPECT_EQ(streamers.BuildStreamersInfo().rcvr_counts, (std::map<int, int>{{5, 12}}));
}

TEST(P1Streamers, AreSortedAndCompared) {
    P1Streamers streamers;
    for (int number = 1; number <= 3; ++number) {
        streamers.AddStreamer({}, number);
        streamers.SetStreamerDetails(number, number * 100 - 200, 0, 0);
    }
    P1Streamers other = streamers;
    other.GetStreamers()[0].along_offset = 5;
    other.GetStreamers()[0].mid_rcvr_num = 5;
    // Equality leaves out along_offset and mid_rcvr_num, but order and last_rcvr_num count, as the
    // checks below show.
    EXPECT_TRUE(streamers == other);
    // The offsets are -100, 0 and 100 for streamers 1 to 3, and the largest comes first.
    other.SortByAcrossOffset();
    EXPECT_EQ(other.GetFirstStreamerNumber(), 3);
    EXPECT_FALSE(streamers == other);
    other.SortByAcrossOffset();
    other.GetStreamers().pop_back();
    EXPECT_FALSE(streamers == other);
    other = streamers;
    other.GetStreamers()[0].last_rcvr_num = 5;
    EXPECT_FALSE(streamers == other);
}

TEST(P1StreamerInfo, CountsReceiversPerStreamer) {
    P1StreamerInfo info;
    info.AddRecord(P1Record());
    EXPECT_EQ(info.GetStreamerCount(), 0);
    P1Record named = Receiver(2, 5);
    named.SetShortName("Near");
    info.AddRecord(named);
    info.AddRecord(Receiver(2, 6));
    info.AddRecord(Receiver(-1, 1));
    EXPECT_EQ(info.GetStreamerNumbers(), (std::vector<int>{-1, 2}));
    EXPECT_EQ(info.GetReceiverCount(2), 2);
    EXPECT_EQ(info.GetStreamerName(2), "Near");
    // An unknown streamer gives -1, which differs from a count of no receivers.
    EXPECT_EQ(info.GetReceiverCount(3), -1);
    EXPECT_EQ(info.GetStreamerName(3), "");
    EXPECT_EQ(info.GetStreamerCount(), 2);
}
