/*
 * Checks that a SafeFile leaves the file at its path alone until Commit puts the complete new
 * content there. On a full disk, a lost folder or a missing Commit, the old file must survive and
 * nothing else may be left behind. Further tests cover changes to content already written, the
 * permissions of the result, and which links are replaced and which are followed.
 */
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"

#include <filesystem>
#include <string>
#include <vector>

#include <gtest/gtest.h>

namespace fs = std::filesystem;
using App::SafeFile;

namespace {

// Hidden names are listed too, so a temporary file left in the folder would show up in the
// comparisons.
std::vector<std::string> NamesIn(const TempFolder &folder) {
    std::vector<std::string> names;
    for (const auto &entry : fs::directory_iterator(folder.Path())) {
        names.push_back(entry.path().filename());
    }
    return names;
}

} // namespace

TEST(SafeFile, AppearsOnlyWhenComplete) {
    TempFolder folder;
    const auto path = folder.Write("line.txt", "old");
    SafeFile file(path);
    EXPECT_TRUE(file.Write("new, "));
    EXPECT_TRUE(file.Write(std::string(3'000'000, 'x')));
    EXPECT_EQ(folder.Read("line.txt"), "old");
    EXPECT_TRUE(file.Commit());
    EXPECT_EQ(folder.Read("line.txt"), "new, " + std::string(3'000'000, 'x'));
    EXPECT_EQ(NamesIn(folder), std::vector<std::string>{"line.txt"});
    // A second Commit succeeds without doing harm, but the file takes no more text.
    EXPECT_TRUE(file.Commit());
    EXPECT_FALSE(file.Write("late"));
}

TEST(SafeFile, LeavesTheOldFileWhenTheDiskIsFull) {
    TempFolder folder;
    const auto path = folder.Write("line.txt", "old");
    std::string error;
    {
        // The disk has room for one byte less than is written. The block ends the shortage before
        // the folder is examined.
        FullDisk disk(1'000'000);
        EXPECT_FALSE(SafeFile::WriteAll(path, std::string(1'000'001, 'x'), &error));
    }
    EXPECT_TRUE(error.starts_with(path + ": ")) << error;
    EXPECT_EQ(folder.Read("line.txt"), "old");
    EXPECT_EQ(NamesIn(folder), std::vector<std::string>{"line.txt"});
}

TEST(SafeFile, IsDiscardedWithoutCommit) {
    TempFolder folder;
    const auto path = folder.Write("line.txt", "old");
    { SafeFile(path).Write("new"); }
    EXPECT_EQ(folder.Read("line.txt"), "old");
    EXPECT_EQ(NamesIn(folder), std::vector<std::string>{"line.txt"});
}

TEST(SafeFile, CutsBack) {
    TempFolder folder;
    SafeFile file(folder.Path("out.txt"));
    const std::string first(600'000, 'a');
    file.Write(first);
    const auto position = file.Position();
    EXPECT_EQ(position, 600'000);
    file.Write(std::string(600'000, 'b')); // beyond any buffer
    file.Write("c");
    EXPECT_TRUE(file.TruncateTo(position));
    file.Write("de");
    EXPECT_TRUE(file.TruncateTo(position + 1)); // inside the buffer
    // The file now ends at 600'001, so 600'002 would lengthen it. This refusal doesn't spoil the
    // file, and Commit still succeeds.
    EXPECT_FALSE(file.TruncateTo(position + 2));
    EXPECT_TRUE(file.Commit());
    EXPECT_EQ(folder.Read("out.txt"), first + "d");
}

TEST(SafeFile, OverwritesWhatWasWritten) {
    TempFolder folder;
    SafeFile file(folder.Path("out.txt"));
    std::string expected(600'000, 'a');
    file.Write(expected);
    file.Write("0123456789"); // only these are still in the buffer
    expected += "0123456789";
    // The buffer starts at 600'000 and the text ends at 600'010. So the changes lie before the
    // buffer, across its start, inside it, across the end (600'008 + 6 = 600'014), and exactly at
    // the new end.
    const std::pair<std::size_t, std::string> changes[] = {
        {0, "head"}, {599'998, "seam"}, {600'004, "in"}, {600'008, "beyond"}, {600'014, "end"}};
    for (const auto &[position, bytes] : changes) {
        EXPECT_TRUE(file.Overwrite(static_cast<std::int64_t>(position), bytes));
        // replace stops at the end of the old text but inserts all the new bytes, so expected
        // grows just as the file should.
        expected.replace(position, bytes.size(), bytes);
        EXPECT_EQ(file.Position(), std::ssize(expected));
    }
    file.Write("more");
    EXPECT_TRUE(file.Commit());
    EXPECT_TRUE(folder.Read("out.txt") == expected + "more");

    SafeFile withGap(folder.Path("gap.txt"));
    // The file is empty, so writing at 1 would leave a gap. Unlike a refused cut, this makes
    // Commit fail.
    EXPECT_FALSE(withGap.Overwrite(1, "x"));
    EXPECT_FALSE(withGap.Commit());
}

TEST(SafeFile, KeepsSecretsFromOthers) {
    TempFolder folder;
    // Anyone may read and write the old file. OwnerOnly must win over its mode, which WriteAll
    // otherwise keeps.
    fs::permissions(folder.Write("old.ini", "old"), fs::perms(0666));
    for (const char *name : {"old.ini", "new.ini"}) {
        EXPECT_TRUE(SafeFile::WriteAll(folder.Path(name), "secret", nullptr, SafeFile::Access::OwnerOnly));
        EXPECT_EQ(fs::status(folder.Path(name)).permissions(), fs::perms(0600)) << name;
    }
}

TEST(SafeFile, FailsWhenItsFolderIsGone) {
    TempFolder folder;
    fs::create_directory(folder.Path("out"));
    SafeFile file(folder.Path("out/line.txt"));
    EXPECT_TRUE(file.Write("new"));
    // The folder goes after a successful Write, so the loss shows at Commit.
    fs::remove_all(folder.Path("out"));
    EXPECT_FALSE(file.Commit());
    EXPECT_EQ(file.ErrorText(), folder.Path("out/line.txt") + ": No such file or directory");
}

TEST(SafeFile, KeepsTheMode) {
    TempFolder folder;
    const std::string path = folder.Write("line.txt", "old");
    fs::permissions(path, fs::perms(0640));
    EXPECT_TRUE(SafeFile::WriteAll(path, "new"));
    EXPECT_EQ(fs::status(path).permissions(), fs::perms(0640));
}

TEST(SafeFile, ReplacesALinkAndNotWhatItPointsTo) {
    TempFolder folder;
    const std::string users = folder.Write("home/notes", "mine");
    fs::create_directory(folder.Path("data"));
    fs::create_directory_symlink("data", folder.Path("linked"));
    fs::create_symlink(users, folder.Path("data/link.txt"));
    // Writing through this link would create home/new.
    fs::create_symlink(folder.Path("home/new"), folder.Path("data/dangling.txt"));
    // A hard link shares its content with home/notes, so writing in place would change the user's
    // file too.
    fs::create_hard_link(users, folder.Path("data/hard.txt"));
    for (const std::string name : {"link.txt", "dangling.txt", "hard.txt"}) {
        EXPECT_TRUE(SafeFile::WriteAll(folder.Path("linked/" + name), "new"));
        EXPECT_EQ(folder.Read("data/" + name), "new");
        EXPECT_FALSE(fs::is_symlink(folder.Path("data/" + name)));
    }
    EXPECT_EQ(folder.Read("home/notes"), "mine");
    EXPECT_FALSE(fs::exists(folder.Path("home/new")));
    // The path itself leads to a folder here, which is refused, whereas above it was merely on the
    // way to the file.
    EXPECT_FALSE(SafeFile::WriteAll(folder.Path("linked"), "new"));
}

TEST(SafeFile, FollowsTheLinksOfTheProgramsOwnSettings) {
    TempFolder folder;
    folder.Write("dotfiles/program.ini", "old");
    fs::create_directory(folder.Path("settings"));
    fs::create_symlink("../dotfiles/program.ini", folder.Path("settings/program.ini"));
    // Makes settings the program's own data folder, where a link in the place of a file is
    // followed and stays a link.
    Utils::SetDataFolder(folder.Path("settings"));
    EXPECT_TRUE(SafeFile::WriteAll(folder.Path("settings/program.ini"), "new"));
    // Reset before the checks, as the setting would carry over into later tests.
    Utils::SetDataFolder({});
    EXPECT_EQ(folder.Read("dotfiles/program.ini"), "new");
    EXPECT_TRUE(fs::is_symlink(folder.Path("settings/program.ini")));
}

TEST(SafeFile, RefusesWhatItCannotReplace) {
    TempFolder folder;
    const auto locked = folder.Write("locked.txt", "old");
    // Renaming over a file needs rights to its folder and not to the file, so the read-only mode
    // has to be checked separately.
    fs::permissions(locked, fs::perms(0444));
    const auto onDrive = std::string("D:\\Velkor\\out.txt");
    for (const auto &path : {locked, folder.Path(), folder.Path("missing/out.txt"), onDrive, std::string()}) {
        SafeFile file(path);
        // The refusal comes with the constructor, before anything is written.
        EXPECT_FALSE(file.IsOk()) << path;
        EXPECT_TRUE(file.ErrorText().starts_with(path)) << file.ErrorText();
        EXPECT_FALSE(file.Write("new"));
        EXPECT_FALSE(file.Commit());
    }
    EXPECT_EQ(folder.Read("locked.txt"), "old");
    EXPECT_EQ(NamesIn(folder), std::vector<std::string>{"locked.txt"});
}

TEST(SafeFile, FindsTheFolderWithoutRegardToCase) {
    TempFolder folder;
    folder.Write("Project/Line.txt", "other");
    EXPECT_TRUE(SafeFile::WriteAll(folder.Path() + "\\project\\line.txt", "new"));
    // Only the folder is matched without regard to case. The file name is taken as asked, so
    // Line.txt is not replaced.
    EXPECT_EQ(folder.Read("Project/Line.txt"), "other");
    EXPECT_EQ(folder.Read("Project/line.txt"), "new");
}
