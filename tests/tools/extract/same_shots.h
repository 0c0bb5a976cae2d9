/*
 * Compares two P1 readers shot by shot, so that a test can show that a copy lost, added or moved
 * nothing beyond the rounding of the text.
 */
#pragma once

#include "foundation/text/number_text.h"
#include "p1/reader/p1_reader.h"

#include <set>

#include <gtest/gtest.h>

// Demands the same positions in both files, in any order within a shot.
inline void ExpectSameShots(Domain::IP1Reader &file, Domain::IP1Reader &copy) {
    const auto describe = [](const Domain::P1Shot &shot) {
        // A multiset keeps duplicates, so a record that is written twice differs from one written
        // once.
        std::multiset<std::string> records;
        for (const Domain::P1Record &r : shot.GetRecords()) {
            records.insert(r.GetKeyText() + Utils::StrFormat(" %.0f %.1f %.1f %.1f %.8f %d", r.sp, r.easting,
                                                             r.northing, r.depth, r.latitude, r.day));
        }
        return records;
    };
    auto copied = copy.GetFirstShot();
    for (auto shot = file.GetFirstShot(); shot; shot = file.GetNextShot(), copied = copy.GetNextShot()) {
        ASSERT_TRUE(copied);
        ASSERT_EQ(describe(*copied), describe(*shot));
    }
    // The loop ends with the first file; the copy mustn't have further shots.
    EXPECT_FALSE(copied);
    EXPECT_EQ(copy.GetSkippedLineCount(), 0);
}
