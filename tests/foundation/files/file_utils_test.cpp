/*
 * Tries the file helpers on real files in temporary folders: listing by mask, reading attributes,
 * formatting sizes, and reading and writing text by lines. Paths that are missing or on a drive
 * that can't be found must give empty or false results and not exceptions. The last test needs no
 * files and checks the wording of the messages shown to the user.
 */
#include "foundation/files/file_utils.h"
#include "tests/support/temp_folder.h"
#include "tests/support/test_ui.h"

#include <algorithm>

#include <gtest/gtest.h>
#include <sys/stat.h>

using namespace Utils;

namespace {

// Works on its own copy, as a folder lists its names in no particular order.
std::vector<std::string> Sorted(std::vector<std::string> names) {
    std::sort(names.begin(), names.end());
    return names;
}

TEST(FileUtils, ListsWhatMatchesTheMask) {
    const TempFolder folder;
    for (const char *name : {"L001.p190", "L001.P190", "L001.p190.zip", "notes", ".hidden", "a.extract.db", "sub/x"}) {
        folder.Write(name, "");
    }
    using Names = std::vector<std::string>;
    // A mask must cover the whole name and ignores case: *.p190 takes L001.P190 but not
    // L001.p190.zip. *.* is the exception that also takes names without a dot, such as notes, and
    // ? needs exactly one character, so notes? finds nothing.
    const struct {
        const char *mask;
        Names names;
    } cases[] = {
        {"*.*", {".hidden", "L001.P190", "L001.p190", "L001.p190.zip", "a.extract.db", "notes", "sub"}},
        {"*.p190", {"L001.P190", "L001.p190"}},
        {"*.EXTRACT.*", {"a.extract.db"}},
        {"L00?.p1*0", {"L001.P190", "L001.p190"}},
        {"*p1*", {"L001.P190", "L001.p190", "L001.p190.zip"}},
        {"notes", {"notes"}},
        {"note", {}},
        {"notes?", {}},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(Sorted(ListFolderNames(folder.Path(), c.mask)), c.names) << c.mask;
    }
    EXPECT_TRUE(ListFolder(folder.Path("missing"), "*.*").empty());
    EXPECT_TRUE(ListFolder("D:\\data", "*.*").empty());
}

TEST(FileUtils, ReadsAttributes) {
    const TempFolder folder;
    const std::string path = folder.Write("data/L001.P190", "12345");
    const auto before = App::DateTime::Now().Days();

    // Folder and file are asked for in another case, and the results must carry the names as they
    // are on the disk.
    std::vector<FileAttr> files = ListFolder(folder.Path("DATA"), "*");
    ASSERT_EQ(files.size(), 1u);
    files.push_back(GetFileAttr(folder.Path("data/l001.p190")));
    for (const FileAttr &file : files) {
        EXPECT_EQ(file.fullPath, path);
        EXPECT_EQ(file.name, "L001.P190");
        EXPECT_EQ(file.extension, "P190");
        EXPECT_FALSE(file.isFolder);
        EXPECT_EQ(file.size, 5);
        // The unit is days, so 60 / 86400.0 allows one minute between the two clock readings.
        EXPECT_NEAR(file.modified.Days(), before, 60 / 86400.0);
        // Holds only if the time is no finer than what ToIso writes.
        EXPECT_EQ(file.modified, App::DateTime::FromIso(file.modified.ToIso())) << "survives being stored";
    }

    const FileAttr sub = ListFolder(folder.Path(), "*").at(0);
    EXPECT_TRUE(sub.isFolder);
    EXPECT_EQ(sub.size, 0);
    EXPECT_EQ(FileSizeOfPath(folder.Path("missing")), 0);
    EXPECT_TRUE(GetFileModifiedTime(folder.Path("missing")).IsNone());
    EXPECT_EQ(GetFileAttr("D:\\data\\L1.p190").name, "L1.p190");
}

TEST(FileUtils, WritesSizes) {
    // Below 1 GB the number is whole and cut off, not rounded: 1048575 bytes are 1023.99 KB and
    // give 1023 KB. A file with any content has at least 1 KB. From 1 GB on there is one rounded
    // decimal, dropped when zero: 1342177280 bytes are 1.25 GB and give 1.3 GB.
    const struct {
        std::int64_t size;
        const char *text;
    } cases[] = {{-5, "0 KB"},
                 {0, "0 KB"},
                 {1, "1 KB"},
                 {1023, "1 KB"},
                 {1024, "1 KB"},
                 {1048575, "1023 KB"},
                 {1048576, "1 MB"},
                 {1073741823, "1023 MB"},
                 {1610612736, "1.5 GB"},
                 {2147483648, "2 GB"},
                 {1342177280, "1.3 GB"},
                 {2040109466, "1.9 GB"},
                 {5000000000000, "4656.6 GB"}};
    for (const auto &c : cases) {
        EXPECT_EQ(FormatFileSize(c.size), c.text) << c.size;
    }
}

TEST(FileUtils, ReadsLines) {
    const TempFolder folder;
    using Lines = std::vector<std::string>;
    const std::string longLine(200000, 'x');
    // One carriage return before the line feed belongs to the line end, while a second one stays
    // in the text. A last line counts without its line feed. The lone byte F8 is not valid UTF-8
    // and is read as ø. The UTF-16 text holds zero bytes, so its length of 8 must be given.
    const struct {
        std::string bytes;
        Lines lines;
    } cases[] = {
        {"", {}},
        {"one\r\n\r\ntwo\nthree", {"one", "", "two", "three"}},
        {"one\r\r\n", {"one\r"}},
        {"\xEF\xBB\xBFTroms\xC3\xB8\n", {"Tromsø"}},
        {"Troms\xF8\n", {"Tromsø"}},
        {std::string("\xFF\xFE"
                     "A\0\n\0B\0",
                     8),
         {"A", "B"}},
        {longLine + "\nend\n", {longLine, "end"}},
    };
    for (const auto &c : cases) {
        // The reader appends, so a line put in beforehand must stay first.
        Lines lines = {"before"};
        ASSERT_TRUE(ReadTextFileLines(folder.Write("text", c.bytes), lines));
        EXPECT_EQ(lines.at(0), "before");
        lines.erase(lines.begin());
        EXPECT_EQ(lines, c.lines);
    }
    Lines lines = {"before"};
    EXPECT_FALSE(ReadTextFileLines(folder.Path("missing"), lines));
    EXPECT_FALSE(ReadTextFileLines(folder.Path(), lines));
    EXPECT_FALSE(ReadTextFileLines("C:\\text", lines));
    std::filesystem::create_symlink("missing", folder.Path("link"));
    EXPECT_FALSE(ReadTextFileLines(folder.Path("link"), lines));
    // Opening a pipe for reading normally blocks until somebody writes, so a plain open would hang
    // the test here.
    ASSERT_EQ(::mkfifo(folder.Path("pipe").c_str(), 0600), 0);
    EXPECT_FALSE(ReadTextFileLines(folder.Path("pipe"), lines)) << "and doesn't wait for a writer";
    // None of the failed reads may have touched the lines.
    EXPECT_EQ(lines, Lines{"before"});
}

TEST(FileUtils, WritesLines) {
    const TempFolder folder;
    const std::string path = folder.Path("text");
    EXPECT_TRUE(WriteTextFileLines(path, {"Tromsø", "", " two "}));
    // The last line gets its line end too, which is why three can be appended below without
    // joining " two ".
    EXPECT_EQ(folder.Read("text"), "Tromsø\r\n\r\n two \r\n");
    EXPECT_TRUE(WriteTextFileLines(path, {"three"}, true));
    std::vector<std::string> lines;
    EXPECT_TRUE(ReadTextFileLines(path, lines));
    EXPECT_EQ(lines, (std::vector<std::string>{"Tromsø", "", " two ", "three"}));
    EXPECT_TRUE(WriteTextFileLines(path, {}));
    EXPECT_EQ(folder.Read("text"), "");
    EXPECT_FALSE(WriteTextFileLines(folder.Path("missing/text"), {"x"}));
    EXPECT_FALSE(WriteTextFileLines("D:\\text", {"x"}, true));
}

TEST(FileUtils, SaysWhyAFileCannotBeAccessed) {
    TestUi ui;
    ui.answers = {App::MessageResult::Cancel, App::MessageResult::Ok};
    EXPECT_EQ(ShowFileAccessError("line.p190"), App::MessageResult::Cancel);
    ShowFileAccessError("line.p190", "Permission denied");
    ASSERT_EQ(ui.messages.size(), 2u);
    EXPECT_EQ(ui.messages[0].text, "Unable to access file - line.p190");
    EXPECT_EQ(ui.messages[1].text, "File: line.p190 - Permission denied");
}

} // namespace
