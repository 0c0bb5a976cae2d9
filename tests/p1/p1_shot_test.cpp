/*
 * Checks what a shot answers from its records, such as line name, time, reference record and the
 * source of a mid-point, and what a list of shots by SP number can look up. Shots here are built
 * straight from record lists. A shot's time depends on the shot before, which is passed in so that
 * seconds go on rising past midnight; the list uses stored times to report where their order turns
 * round.
 */
#include "p1/p1_shot.h"

#include <gtest/gtest.h>

using namespace Domain;

namespace {

P1Record Record(NodeType type, P1NodeNumbers numbers = {}) {
    P1Record record;
    record.nodeType = type;
    record.numbers = numbers;
    // The fraction shows that GetSPNumber cuts off rather than rounds: 1001.7 gives 1001.
    record.sp = 1001.7;
    record.day = 122;
    return record;
}

P1Shot Shot(std::vector<P1Record> records) {
    P1Shot shot;
    shot.GetRecords() = std::move(records);
    return shot;
}

constexpr App::DateTime Clock(int hour, int minute, int second = 0) {
    return App::DateTime((hour * 3600 + minute * 60 + second) / 86400.0);
}

} // namespace

TEST(P1Shot, AnswersWithoutRecords) {
    const P1Shot shot;
    EXPECT_TRUE(IsNoValue(shot.GetSP()));
    EXPECT_EQ(shot.GetLineName(), "");
    EXPECT_EQ(shot.GetDay(), -1);
    EXPECT_EQ(shot.GetTimeText(), "-001 00:00:00");
    EXPECT_EQ(shot.GetShotTime(nullptr).sp, -1);
    EXPECT_EQ(shot.GetReferenceRecord(), nullptr);
    EXPECT_EQ(shot.FindFiringSourceRecord(), nullptr);
}

TEST(P1Shot, FindsItsRecords) {
    P1Shot shot = Shot({Record(NodeType::FiringSource, {1, 1}), Record(NodeType::FiringSource, {1, 2}),
                        Record(NodeType::Tailbuoy), Record(NodeType::Vessel), Record(NodeType::Receiver)});
    std::vector<P1Record> &records = shot.GetRecords();
    records[0].SetLineName(" L1001 ");
    EXPECT_EQ(shot.GetLineName(), "L1001");
    EXPECT_EQ(shot.GetSPNumber(), 1001);
    EXPECT_TRUE(shot.HasReceivers());
    EXPECT_EQ(shot.FindFiringSourceRecord(), &records[1]);
    EXPECT_EQ(shot.FindFirstNonFiringRecord(), &records[2]);
    // The vessel is preferred although the tailbuoy comes first; without it the first non-firing
    // record serves, and with sources alone the first record.
    EXPECT_EQ(shot.GetReferenceRecord(), &records[3]);
    // Shrinking a vector does not move its elements, so the addresses compared below stay valid.
    records.resize(3);
    EXPECT_FALSE(shot.HasReceivers());
    EXPECT_EQ(shot.GetReferenceRecord(), &records[2]);
    records.resize(2);
    EXPECT_EQ(shot.GetReferenceRecord(), &records[0]);

    records[0].sp = 1e300;
    EXPECT_EQ(shot.GetSPNumber(), 2147483647);
}

TEST(P1Shot, TakesDayAndTimeFromRecordsThatHaveThem) {
    P1Shot shot = Shot({Record(NodeType::Receiver), Record(NodeType::Vessel)});
    shot.GetRecords()[0].day = -1;
    shot.GetRecords()[1].time = Clock(1, 2, 3);
    EXPECT_EQ(shot.GetTimeText(), "122 01:02:03");
    shot.GetRecords()[1].time = App::DateTime::Encode(2024, 5, 1, 1, 2, 3);
    EXPECT_EQ(shot.GetTimeText(), "2024:05:01 01:02:03");
    shot.GetRecords().resize(1);
    EXPECT_EQ(shot.GetDay(), -1);
    EXPECT_TRUE(shot.GetTime().IsNone());
}

TEST(P1Shot, TimesKeepRisingOverMidnight) {
    P1Shot shot = Shot({Record(NodeType::Vessel)});
    shot.GetRecords()[0].time = Clock(23, 59, 50);
    const ShotTime before = shot.GetShotTime(nullptr);
    EXPECT_NEAR(before.seconds, 86390, 1e-6);
    shot.GetRecords()[0].time = Clock(0, 0, 10);
    // 10 seconds lies before 86390, so a day is added: 10 + 86400 = 86410. The day number stays as
    // recorded.
    const ShotTime after = shot.GetShotTime(&before);
    EXPECT_NEAR(after.seconds, 86410, 1e-6);
    EXPECT_EQ(after.day, 122);
    EXPECT_EQ(after.sp, 1001);
    EXPECT_NEAR(shot.GetShotTime(&after).seconds, 86410, 1e-6);
    // 86410 falls half a second short of this previous time, so another day goes on: 86410 + 86400
    // = 172810.
    const ShotTime nextDay{1002, 123, 86410.5};
    EXPECT_NEAR(shot.GetShotTime(&nextDay).seconds, 172810, 1e-6);
}

TEST(P1Shot, GivesMidPointsTheSourceThatFired) {
    P1Shot shot = Shot({Record(NodeType::CMP, {1, 0, 3}), Record(NodeType::CMP, {1, 1, 3})});
    shot.GetRecords()[0].SetShortName("old");
    shot.CompleteCMPRecords();
    EXPECT_EQ(shot.GetRecords()[0].GetSourceNumber(), 0);

    // A source number of 0 is filled in from this record, and the short name is then rebuilt from
    // the numbers in place of the old one; the record that already has source 1 keeps it.
    shot.GetRecords().push_back(Record(NodeType::FiringSource, {1, 2}));
    shot.CompleteCMPRecords();
    EXPECT_EQ(shot.GetRecords()[0].GetSourceNumber(), 2);
    EXPECT_EQ(shot.GetRecords()[0].GetShortName(), "C1203");
    EXPECT_EQ(shot.GetRecords()[1].GetSourceNumber(), 1);
}

TEST(P1Shot, LiesInARangeThatMayFall) {
    P1Shot shot = Shot({Record(NodeType::Vessel)});
    shot.GetRecords()[0].sp = 150;
    EXPECT_TRUE(shot.IsInSPRange(-1, 200, 100));
    // Direction matters: rising from 200 to 100 holds nothing. Both ends count as inside, and
    // direction 0 accepts shot 150 even for 1 to 2.
    EXPECT_FALSE(shot.IsInSPRange(1, 200, 100));
    EXPECT_TRUE(shot.IsInSPRange(1, 150, 150));
    EXPECT_FALSE(shot.IsInSPRange(1, 151, 200));
    EXPECT_TRUE(shot.IsInSPRange(0, 1, 2));
}

TEST(ShotsInfo, FindsShotsBySP) {
    ShotsInfo shots;
    EXPECT_EQ(shots.FindSPBefore(5), -1);
    shots.AddShotWithTime(1001, 500, 10, Clock(1, 0), 122);
    shots.AddShot(1005, 900, 20);
    // No shot 1003 was added, so this time creates no entry: the search before 1005 goes straight
    // to 1001.
    shots.SetShotTime(1003, Clock(1, 0), 122);
    EXPECT_EQ(shots.GetFilePosition(1005), 900);
    EXPECT_EQ(shots.GetLineNumber(1005), 20);
    EXPECT_EQ(shots.GetFilePosition(1003), -1);
    EXPECT_EQ(shots.FindSPBefore(1001), -1);
    EXPECT_EQ(shots.FindSPBefore(1005), 1001);
    EXPECT_EQ(shots.FindSPBefore(9999), 1005);
    EXPECT_EQ(shots.All().at(1001).GetTimeText(), "JD 122 01:00:00.0");
    shots.AddShot(1001, 600, 11);
    EXPECT_EQ(shots.All().at(1001).GetTimeText(), "<unknown date/time>");
}

TEST(ShotsInfo, ReportsWhereTheTimeTurnsRound) {
    const auto check = [](const std::vector<int> &hours) {
        ShotsInfo shots;
        int sp = 0;
        for (const int hour : hours) {
            shots.AddShotWithTime(++sp, 0, 0, Clock(hour, 0), 122);
        }
        return shots.CheckTimeOrder();
    };
    using Texts = std::vector<std::string>;
    EXPECT_EQ(check({1, 2, 3, 4}), Texts());
    // The shot at hour 0 causes no report; without it 4, 3, 2, 1 falls throughout.
    EXPECT_EQ(check({4, 3, 0, 2, 1}), Texts());
    EXPECT_EQ(check({1, 3, 2}), Texts()); // the direction is known from the second shot on
    EXPECT_EQ(check({1, 3, 4, 2}), Texts{"Time order has reversed at shot: 4 date/time = JD 122 02:00:00.0"});
    EXPECT_EQ(check({1, 2, 4, 3, 2, 5}).size(), 2u);
}

TEST(ShotSummary, ComparesTimesAcrossNewYear) {
    ShotSummary shot;
    shot.SetTime(Clock(0, 10), 2);
    // Day 2 counts as later than day 365, a step over New Year, but not as later than day 300.
    EXPECT_TRUE(shot.IsAtOrAfter(Clock(23, 50), 365));
    EXPECT_FALSE(shot.IsAtOrAfter(Clock(0, 0), 300));
    EXPECT_TRUE(shot.IsAtOrAfter(Clock(23, 50), 1));
    EXPECT_FALSE(shot.IsAtOrAfter(Clock(0, 11), 2));

    shot.SetTime(App::DateTime::Encode(2024, 5, 1, 1, 2, 3, 40), 122);
    EXPECT_EQ(shot.GetTimeText(), "2024/05/01 01:02:03.040");
    // Full dates decide here; by day number alone 122 would come before 365.
    EXPECT_TRUE(shot.IsAtOrAfter(App::DateTime::Encode(2024, 4, 30), 365));
}
