/*
 * Checks how one position record keeps and presents its values: what an untouched record reports,
 * how its node names follow from type and numbers, and how latitude, longitude and time turn into
 * text. A name that was set explicitly takes precedence over the built one until the record is
 * told to rebuild it. Copies must stay independent of the record they came from.
 */
#include "p1/p1_record.h"

#include <gtest/gtest.h>

using namespace Domain;

TEST(P1Record, IsSmallAndEmptyAtFirst) {
    static_assert(sizeof(P1Record) <= 200, "a line has 18 million records");
    const P1Record record;
    EXPECT_TRUE(IsNoValue(record.sp));
    EXPECT_EQ(record.easting, -1);
    EXPECT_EQ(record.latitude, -1);
    EXPECT_EQ(record.day, -1);
    EXPECT_EQ(record.formatCode, DataFormat::None);
    EXPECT_EQ(record.GetLineName(), "");
    EXPECT_EQ(record.Extras().preplotPointNumber, -1);
}

TEST(P1Record, NamesFollowFromTypeAndNumbers) {
    const struct {
        NodeType type;
        P1NodeNumbers numbers; // vessel, source, streamer, node, receiver
        const char *name;
    } cases[] = {
        {NodeType::Receiver, {1, 0, 3, 0, 12}, "S03 R00012"},
        {NodeType::Receiver, {1, 0, 123, 0, 12}, "S123 R00012"},
        {NodeType::Vessel, {1, 0, 0, 1, 0}, "V1"},
        {NodeType::FiringSource, {1, 2, 0, 2, 0}, "S12"},
        {NodeType::CMP, {1, 2, 3, 0, 0}, "C1203"},
        {NodeType::Gun, {1, 2, 0, 5, 0}, "G1205"},
        {NodeType::Gun, {1, 2, 1, 5, 0}, "G205"},
        {NodeType::Tailbuoy, {1, 0, 10, 10, 0}, "T110"},
        {NodeType::TypeQ, {0, 0, 0, 0, 0}, "Q0013"},
    };
    for (const auto &[type, numbers, name] : cases) {
        P1Record record;
        record.nodeType = type;
        record.numbers = numbers;
        // The last case has only zero numbers, so its 13 can come only from this sp: 12.5 rounds
        // up and is padded to four digits.
        record.sp = 12.5;
        EXPECT_EQ(record.GetNodeName(), name);
        EXPECT_EQ(record.GetShortName(), name);
    }
}

TEST(P1Record, TakesNamesAndNumbers) {
    P1Record record;
    record.nodeType = NodeType::Receiver;
    record.SetStreamerNumber(3);
    // A negative number leaves the streamer at 3, as S03 below shows, whereas SetNodeAttributes
    // further down takes -2 as it stands.
    record.SetStreamerNumber(-2);
    record.SetReceiverNumber(12);
    record.SetNodeName("Near");
    EXPECT_EQ(record.GetNodeName(), "Near");
    EXPECT_EQ(record.GetShortName(), "S03 R00012");
    P1Record copy = record;
    copy.BuildNodeText();
    EXPECT_EQ(copy.GetNodeName(), "S03 R00012");
    EXPECT_EQ(record.GetNodeName(), "Near");

    P1NodeAttributes attributes{{1, 0, -2, 5, 0}, "Port buoy", "TB1"};
    record.SetNodeAttributes(attributes);
    EXPECT_EQ(record.GetStreamerNumber(), -2);
    EXPECT_EQ(record.GetNodeAttributes().shortName, "TB1");
}

TEST(P1Record, WritesPositionAndTime) {
    P1Record record;
    // Angles are in radians: 0.5 is 28.6479 degrees, or 28 38 52.40, and the minus sign becomes
    // the letter S.
    record.latitude = -0.5;
    record.longitude = 0.1;
    record.time = App::DateTime(0.25 + 3.0 / 86400);
    EXPECT_EQ(record.GetLatitudeText(), "28 38 52.40S");
    EXPECT_EQ(record.GetLongitudeText(), "005 43 46.48E");
    EXPECT_EQ(record.GetTimeText(), "06:00:03");

    // 59.998 seconds
    record.latitude = (59 + 59 / 60.0 + 59.998 / 3600) * 3.14159265358979 / 180;
    // Rounded to two decimals the seconds reach 60.00, so the carry must run through minutes and
    // degrees instead of printing 59 59 60.00.
    EXPECT_EQ(record.GetLatitudeText(), "60 00 00.00N");
}

TEST(P1Record, KeepsItsLineAndLineName) {
    P1Record record;
    record.SetRecordIdText("VL1001\xF8");
    record.SetLineName("L1001");
    EXPECT_EQ(record.GetRecordIdText(), "VL1001\xF8");
    record.SetRecordIdText(record.GetRecordIdText().substr(1));
    EXPECT_EQ(record.GetRecordIdText(), "L1001\xF8");
    EXPECT_EQ(record.GetLineName(), "L1001");
}
