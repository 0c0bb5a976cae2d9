/*
 * Checks the binary layout of the usage log: records of 88 bytes with the time at 0, a name at 8
 * and, from 24 on, a tag of sixteen 32-bit numbers.
 */
#include "foundation/files/paths.h"
#include "foundation/log/usage_log.h"
#include "foundation/text/date_time.h"
#include "tests/support/temp_folder.h"

#include <array>
#include <cstdint>
#include <cstring>

#include <gtest/gtest.h>

namespace {

// The log must hold the whole record. The bytes are copied because a string's buffer promises no
// alignment for integers.
std::array<std::int32_t, 16> TagOf(const std::string &log, int record) {
    std::array<std::int32_t, 16> tag;
    std::memcpy(tag.data(), log.data() + 88 * record + 24, sizeof tag);
    return tag;
}

} // namespace

TEST(UsageLog, AppendsRecordsOfFixedSize) {
    const TempFolder folder;
    Utils::SetDataFolder(folder.Path("data"));
    const double before = App::DateTime::Now().Days();
    for (const char *tag : {"QC", "SIXTEENLETTERS16", "xSIXTEENLETTERS16"}) {
        EXPECT_TRUE(App::AppendUsageRecord("TARVOMI", tag));
    }
    const double after = App::DateTime::Now().Days();
    const std::string log = folder.Read("data/uselog.dat");
    folder.Write("file", "");
    // A plain file in place of the folder leaves nowhere to put the log, so the append must report
    // failure.
    Utils::SetDataFolder(folder.Path("file"));
    EXPECT_FALSE(App::AppendUsageRecord("TARVOMI", "QC"));
    Utils::SetDataFolder("");

    ASSERT_EQ(log.size(), 3 * 88u);
    double time = 0;
    std::memcpy(&time, log.data(), sizeof time);
    EXPECT_GE(time, before);
    EXPECT_LE(time, after);
    EXPECT_STREQ(log.data() + 8, "TARVOMI");

    const auto qc = TagOf(log, 0);
    // Only differences are compared, so a constant added to the characters would cancel out: 'Q' -
    // 'C' is 14.
    EXPECT_EQ(qc[1] - qc[0], 'Q' - 'C') << "last character first";
    for (int i = 2; i < 16; ++i) {
        EXPECT_EQ(qc[i], 0);
    }
    const auto full = TagOf(log, 1);
    EXPECT_EQ(full[15] - full[0], 'S' - '6');
    EXPECT_EQ(TagOf(log, 2), full) << "a longer tag keeps its end";
}
