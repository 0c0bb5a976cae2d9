/*
 * Checks that the files of a group replace their targets on commit and not before, and that files
 * added in one call share one fate: if one can't be put in place, the others of that call are
 * taken back, while files of another call still arrive.
 */
#include "foundation/files/file_group.h"
#include "foundation/files/safe_file.h"
#include "tests/support/temp_folder.h"

#include <list>

#include <gtest/gtest.h>

namespace {

// The SafeFile objects end with this function, so the group must take over what it needs in Add. A
// list keeps the collected pointers valid while it grows.
void AddNew(App::FileGroup &group, const TempFolder &folder, const std::vector<std::string> &names) {
    std::list<App::SafeFile> files;
    std::vector<App::SafeFile *> fate;
    for (const std::string &name : names) {
        fate.push_back(&files.emplace_back(folder.Path(name)));
        files.back().Write("new");
    }
    EXPECT_TRUE(group.Add(fate));
}

long FileCount(const TempFolder &folder) {
    return std::distance(std::filesystem::directory_iterator(folder.Path()), {});
}

TEST(FileGroupTest, ReplacesManyFilesOnlyWhenCommitted) {
    TempFolder folder;
    folder.Write("7", "old");
    for (const bool commits : {false, true}) {
        {
            App::FileGroup group;
            for (int i = 0; i < 70; ++i) {
                AddNew(group, folder, {std::to_string(i)});
            }
            EXPECT_TRUE(!commits || group.Commit().empty());
        }
        EXPECT_EQ(folder.Read("7"), commits ? "new" : "old");
        EXPECT_EQ(FileCount(folder), commits ? 70 : 1);
    }
}

TEST(FileGroupTest, TakesBackFilesOfOneFate) {
    TempFolder folder;
    folder.Write("a", "old");
    App::FileGroup group;
    AddNew(group, folder, {"a", "b", "c"});
    AddNew(group, folder, {"other"});
    std::filesystem::create_directory(folder.Path("c"));
    EXPECT_EQ(group.Commit(), std::vector{folder.Path("c") + ": Is a directory"});
    EXPECT_EQ(folder.Read("a"), "old");
    EXPECT_EQ(folder.Read("other"), "new");
    // Left are a, other and the folder c, as b was taken back.
    EXPECT_EQ(FileCount(folder), 3);
}

} // namespace
