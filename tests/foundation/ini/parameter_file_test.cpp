/*
 * Checks that a file is taken for a parameter file by its first line that is neither blank nor
 * comment, and by the presence of a section if one is asked for.
 */
#include "foundation/ini/parameter_file.h"
#include "tests/support/temp_folder.h"

#include <filesystem>

#include <gtest/gtest.h>

using namespace std::string_literals;

TEST(ParameterFile, BeginsWithAHeading) {
    // Section names match in any case, but a key named MERGE is no section. The UTF-16 text needs
    // the s suffix, since a plain literal would end at its first zero byte.
    const struct {
        std::string text;
        const char *section;
        bool accepted;
    } cases[] = {
        {"", "", true},
        {"; only a comment\n\n", "", true},
        {"\xEF\xBB\xBF\r\n ; by hand\r\n [QC] \r\nx=1\r\n", "", true},
        {"\xFF\xFE[\0A\0]\0"s, "A", true},
        {"[A]\n" + std::string(100000, '\n') + "[merge]\n", "MERGE", true},
        {"[SPLIT]\nMERGE=1\n", "MERGE", false},
        {"", "MERGE", false},
        {"H0100 SURVEY AREA\n[GENERAL]\n", "", false},
        {"H0100 SURVEY AREA\n[MERGE]\n", "MERGE", false},
        {"[12:00] started\n", "", false},
        {std::string(500, '\0'), "", false},
        {std::string(100000, '\n') + "H0100\n", "", false},
    };
    const TempFolder folder;
    for (const auto &[text, section, accepted] : cases) {
        std::string reason;
        EXPECT_EQ(App::IsParameterFile(folder.Write("file", text), section, &reason), accepted) << text.substr(0, 40);
        // A reason is given exactly when the file is refused.
        EXPECT_EQ(reason.empty(), accepted);
    }
    EXPECT_FALSE(App::IsParameterFile(folder.Path("missing")));
    EXPECT_FALSE(App::IsParameterFile(folder.Path()));
}

TEST(ParameterFile, RefusesAHugeFileByItsStart) {
    const TempFolder folder;
    const std::string path = folder.Write("line.p190", "H0100 SURVEY AREA\n");
    // Reading a size of 2^40 bytes to the end would take far too long, so the answer must come
    // from the first line.
    std::filesystem::resize_file(path, 1ULL << 40); // a hole, which takes no room on the disk
    EXPECT_FALSE(App::IsParameterFile(path, "MERGE"));
}
