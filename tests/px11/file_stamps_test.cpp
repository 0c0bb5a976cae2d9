/*
 * Pins down the two texts that mark a file as written by this program: the free comment and the
 * renewed identification record. Both tests use a fixed time, so the expected strings are exact.
 */
#include "foundation/version_info.h"
#include "px11/file_stamps.h"

#include <gtest/gtest.h>

TEST(FileStamps, NameToolVersionAndTime) {
    const App::DateTime time = App::DateTime::Encode(2024, 12, 6, 14, 5, 59);
    const std::string head = "File written by Velkor Tarvomi " + Utils::GetProgramVersion() + " ";
    EXPECT_EQ(Domain::MakeFileWrittenByComment("Extract", true, time), head + "Extract module 06/12/24 14:05");
    // With false the time has no colon, and the 18-character name loses its last letter.
    EXPECT_EQ(Domain::MakeFileWrittenByComment("Split By Line Name", false, time),
              head + "Split By Line Nam module 06/12/24 1405");
}

TEST(FileStamps, RestampOnlyWholeIdentificationRecords) {
    const App::DateTime time = App::DateTime::Encode(2024, 12, 6, 14, 5, 59);
    // Fields six to nine take the new date, time, file name and company, while what follows them
    // stays. A record of eight fields is too short to restamp. The comma in the file name is
    // escaped so that it doesn't split the field.
    const struct {
        const char *line;
        const char *restamped; // null: unchanged
    } cases[] = {
        {"OGP,OGP P1,1,1.1,1,2020:01:02,10:00:00,old.p111,Somebody",
         "OGP,OGP P1,1,1.1,1,2024:12:06,14:05:59,new\\u002C 2.p111,Velkor Limited"},
        {"IOGP, IOGP P1,1,,,,,,,more,", "IOGP, IOGP P1,1,,,2024:12:06,14:05:59,new\\u002C 2.p111,Velkor Limited,more,"},
        {"OGP,OGP P1,1,1.1,1,2020:01:02,10:00:00,old.p111", nullptr},
        {"ogp,OGP P1,1,1.1,1,2020:01:02,10:00:00,old.p111,Somebody", nullptr},
        {"HC,0,0,0,File Version History,1,a,b,c,1.0,2020:01:02,d,e", nullptr},
        {"", nullptr},
    };
    for (const auto &[line, restamped] : cases) {
        EXPECT_EQ(Domain::RestampFileIdentificationRecord(line, "new, 2.p111", time), restamped ? restamped : line);
    }
}
