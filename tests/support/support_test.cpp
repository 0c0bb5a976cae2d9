/*
 * Tests the test helpers themselves: the locale and the temporary folder must end with their
 * objects, and a test program must keep to a temporary home. The last check rests on the main
 * function having changed HOME before the tests run.
 */
#include "foundation/files/paths.h"
#include "tests/support/german_locale.h"
#include "tests/support/temp_folder.h"

#include <cstdio>
#include <set>
#include <thread>
#include <vector>

#include <gtest/gtest.h>

TEST(GermanLocale, PrintsACommaWhileItLives) {
    char text[16];
    {
        const GermanLocale german;
        std::snprintf(text, sizeof text, "%.1f", 2.5);
        EXPECT_STREQ(text, "2,5");
    }
    std::snprintf(text, sizeof text, "%.1f", 2.5);
    EXPECT_STREQ(text, "2.5");
}

TEST(TempFolder, KeepsBytesAndVanishes) {
    std::string path;
    {
        const TempFolder folder;
        path = folder.Path();
        // The length is given because the zero byte would otherwise end the text after three
        // bytes.
        const std::string bytes("a\r\n\0b", 5);
        EXPECT_EQ(folder.Write("below/file.txt", bytes), path + "/below/file.txt");
        EXPECT_EQ(folder.Read("below/file.txt"), bytes);
        EXPECT_THROW(folder.Read("other.txt"), std::runtime_error);
    }
    EXPECT_FALSE(std::filesystem::exists(path));
}

TEST(TempFolderThreads, NeverShareAFolder) {
    std::vector<TempFolder> folders(8);
    std::vector<std::thread> threads;
    for (const TempFolder &folder : folders) {
        // The threads hold references into the vector, which must not grow until they are joined.
        threads.emplace_back([&folder] { folder.Write("file.txt", folder.Path()); });
    }
    for (std::thread &thread : threads) {
        thread.join();
    }
    for (const TempFolder &folder : folders) {
        EXPECT_EQ(folder.Read("file.txt"), folder.Path());
    }
}

TEST(TestPrograms, LeaveTheUsersFoldersAlone) {
    const std::string begin = std::filesystem::temp_directory_path() / "tarvomi-test-";
    for (const std::string &folder :
         {Utils::GetDataFolder(), Utils::GetUserConfigFolder(), Utils::GetDesktopFolder()}) {
        EXPECT_TRUE(folder.starts_with(begin)) << folder;
    }
}
