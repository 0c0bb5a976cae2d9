/*
 * Puts a series of names to one FolderLookup and compares each answer with that of
 * Utils::FileExists, so the lookup must agree with the disk on case, backslashes, links and
 * folders, also after earlier questions about the same folder.
 */
#include "foundation/files/folder_lookup.h"
#include "foundation/files/paths.h"
#include "tests/support/temp_folder.h"

#include <gtest/gtest.h>

TEST(FolderLookup, AnswersAsTheDiskDoes) {
    const TempFolder folder;
    folder.Write("Lines/a.p190", "");
    folder.Write("Lines/B.p190", "");
    folder.Write("Lines/sub/c.p190", "");
    std::filesystem::create_symlink("a.p190", folder.Path("Lines/link"));
    // The target doesn't exist, so the folder lists a name that leads to no file.
    std::filesystem::create_symlink("gone", folder.Path("Lines/nowhere"));
    std::filesystem::create_directory_symlink("sub", folder.Path("Lines/folder"));
    Utils::FolderLookup lookup;
    for (const std::string name : {"Lines/a.p190", "Lines/A.P190", "lines\\b.p190", "Lines/c.p190", "Lines/sub/c.p190",
                                   "Lines/sub", "Lines/link", "Lines/nowhere", "Lines/folder", "Lines/folder/c.p190",
                                   "Lines/../Lines/a.p190", "missing/a.p190", "Lines/"}) {
        EXPECT_EQ(lookup.FileExists(folder.Path(name)), Utils::FileExists(folder.Path(name))) << name;
    }
    EXPECT_FALSE(lookup.FileExists("D:\\a.p190"));
    EXPECT_FALSE(lookup.FileExists(""));
    // The second argument decides whether a name in another case may match: with false, A.p190
    // gives an empty entry.
    EXPECT_EQ(lookup.Find(folder.Path("Lines/A.p190"), true).path().filename(), "a.p190");
    EXPECT_EQ(lookup.Find(folder.Path("Lines/A.p190"), false).path(), "");
    EXPECT_FALSE(lookup.FolderOf(folder.Path("missing/a.p190")).exists);
}
