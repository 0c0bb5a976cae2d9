/*
 * Checks filling a shot with records and using the same shot again. The line name and current line
 * are given to the filler first, each added record takes them on, and the shot is read once the
 * filler has gone out of scope. Refilling with fewer records keeps the record memory but none of
 * the old values, while records copied out earlier keep their text. The pool hands out a shot
 * again only after its holders let go.
 */
#include "p1/p1_shot_filler.h"

#include <gtest/gtest.h>

using namespace Domain;

namespace {

// A shot of so many receivers, three to a line.
void Fill(P1Shot &shot, int sp, int receivers) {
    P1ShotFiller filler(shot);
    filler.SetLineName("L" + std::to_string(sp));
    for (int i = 0; i < receivers; ++i) {
        if (i % 3 == 0) {
            filler.SetLine("SP " + std::to_string(sp) + " line " + std::to_string(i / 3));
        }
        // The records sit in a vector, so use this reference before the next AddRecord, which may
        // move them.
        P1Record &record = filler.AddRecord();
        record.sp = sp;
        record.SetReceiverNumber(i);
    }
}

} // namespace

TEST(P1ShotFiller, GivesRecordsTheirLineAndLineName) {
    P1Shot shot;
    Fill(shot, 7, 4);
    ASSERT_EQ(shot.GetRecords().size(), 4u);
    EXPECT_EQ(shot.GetRecords()[2].GetRecordIdText(), "SP 7 line 0");
    EXPECT_EQ(shot.GetRecords()[3].GetRecordIdText(), "SP 7 line 1");
    EXPECT_EQ(shot.GetRecords()[3].GetLineName(), "L7");
}

TEST(P1ShotFiller, LeavesNothingOfTheShotBefore) {
    P1Shot shot;
    Fill(shot, 7, 4);
    shot.SetFilePosition(5);
    shot.GetRecords()[0].SetNodeName("Near");
    shot.GetRecords()[0].easting = 5;
    const P1Record *memory = shot.GetRecords().data();
    Fill(shot, 8, 2);
    ASSERT_EQ(shot.GetRecords().size(), 2u);
    EXPECT_EQ(shot.GetFilePosition(), -1);
    EXPECT_EQ(shot.GetRecords().data(), memory);
    EXPECT_EQ(shot.GetRecords()[0].Extras().name, "");
    EXPECT_EQ(shot.GetRecords()[0].easting, -1);
    EXPECT_EQ(shot.GetRecords()[0].GetRecordIdText(), "SP 8 line 0");
    // A filler that adds nothing must still clear the two records of shot 8.
    Fill(shot, 9, 0);
    EXPECT_TRUE(shot.GetRecords().empty());
}

TEST(P1ShotFiller, CopiedRecordsKeepTheirText) {
    P1Shot shot;
    Fill(shot, 7, 4);
    P1Record copy = shot.GetRecords()[3];
    P1Record detached = shot.GetRecords()[2];
    detached.DetachText();
    shot.GetRecords()[1].SetLineName("own"); // lets go of the shot's text
    Fill(shot, 8, 4);
    EXPECT_EQ(copy.GetRecordIdText(), "SP 7 line 1");
    EXPECT_EQ(copy.GetLineName(), "L7");
    EXPECT_EQ(detached.GetRecordIdText(), "SP 7 line 0");
    EXPECT_EQ(detached.GetLineName(), "L7");
    EXPECT_EQ(shot.GetRecords()[1].GetLineName(), "L8");
}

TEST(P1ShotFiller, TakesBackRecords) {
    P1Shot shot;
    {
        P1ShotFiller filler(shot);
        filler.AddRecord().easting = 1;
        filler.AddRecord().easting = 2;
        filler.RemoveLastRecord();
        // The record taken back had easting 2; one added after the removal must start from -1
        // again.
        EXPECT_EQ(filler.AddRecord().easting, -1);
        EXPECT_EQ(filler.Count(), 2);
    }
    EXPECT_EQ(shot.GetRecords().size(), 2u);
}

TEST(P1ShotPool, ReusesOnlyShotsThatNobodyHolds) {
    P1ShotPool pool;
    std::vector<P1ShotPtr> held;
    for (int sp = 0; sp < 10; ++sp) {
        held.push_back(pool.Take());
        Fill(*held.back(), sp, 3);
    }
    for (int sp = 0; sp < 10; ++sp) {
        EXPECT_EQ(held[static_cast<std::size_t>(sp)]->GetSPNumber(), sp);
    }
    const P1Shot *last = held.back().get();
    held.clear();
    bool isReused = false;
    // Which free shot comes first is left open, so one match in four tries is enough; holding on
    // to the taken shots makes each Take give another one.
    for (int i = 0; i < 4; ++i) {
        held.push_back(pool.Take());
        isReused |= held.back().get() == last;
    }
    EXPECT_TRUE(isReused);
}
