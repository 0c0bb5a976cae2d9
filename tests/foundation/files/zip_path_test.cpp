/*
 * Checks how a path such as "a.zip > b" is split, listed and opened as a stream. The small
 * archives come from a helper and are read through the same calls that a caller would use. Damaged
 * copies must be refused as a whole, and a hand-built archive puts its offsets beyond what 4 bytes
 * can hold.
 */
#include "foundation/files/zip_path.h"
#include "foundation/streams/stream_source.h"
#include "tests/support/temp_folder.h"
#include "tests/support/zip_file.h"

#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include <gtest/gtest.h>

TEST(ZipPath, IsSplit) {
    // The split comes at the ">" that follows ".zip" in either case, so "sp>1000.zip > a>b" keeps
    // the others in its two halves. Spaces around the separator are dropped. For a path that isn't
    // a zip path, archive and member are both the whole path.
    const struct {
        std::string path;
        bool isZipPath;
        std::string archive;
        std::string member;
        std::string displayName;
    } cases[] = {
        {"/data/a.zip > line.p190", true, "/data/a.zip", "line.p190", "a.zip > line.p190"},
        {"C:\\data\\a.ZIP>sub/line.p190", true, "C:\\data\\a.ZIP", "sub/line.p190", "a.ZIP > sub/line.p190"},
        {"/data/sp>1000.zip  >  a>b", true, "/data/sp>1000.zip", "a>b", "sp>1000.zip > a>b"},
        {"/data/sp > 1000.p190", false, "/data/sp > 1000.p190", "/data/sp > 1000.p190", "sp > 1000.p190"},
        {"/data/a.zip", false, "/data/a.zip", "/data/a.zip", "a.zip"},
        {"", false, "", "", ""},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(App::IsZipPath(c.path), c.isZipPath) << c.path;
        EXPECT_EQ(App::GetZipArchivePath(c.path), c.archive);
        EXPECT_EQ(App::GetZipMemberName(c.path), c.member);
        EXPECT_EQ(App::GetZipDisplayName(c.path), c.displayName);
    }
    EXPECT_EQ(App::MakeZipPath("a.zip", "b"), "a.zip > b");
    EXPECT_EQ(App::MakeZipPath("a.zip", ""), "a.zip");
    // Without an archive there is no path, whatever the member.
    EXPECT_EQ(App::MakeZipPath("", "b"), "");
}

TEST(ZipPath, ListsAndOpensMembers) {
    TempFolder folder;
    const auto archive = folder.Path("Line.p190.zip");
    const std::string longName(300, 'n');
    WriteZipFile(
        archive,
        {{"sub/", ""}, {"sub/Line.p190", "in sub"}, {"Line.p190", "own"}, {"M\xFCnchen", "old"}, {longName, "long"}});
    // The folder entry "sub/" is left out and the order of the archive is kept. The byte FC in a
    // name is read as Windows-1252 and comes back as UTF-8.
    EXPECT_EQ(App::ListZipMembers(archive),
              (std::vector<std::string>{archive + " > sub/Line.p190", archive + " > Line.p190",
                                        archive + " > M\u00FCnchen", archive + " > " + longName}));
    // Neither a file without the .zip ending nor one that merely has it is an error here; both
    // just have no members.
    EXPECT_TRUE(App::ListZipMembers(folder.Write("a.txt", "A")).empty());
    EXPECT_TRUE(App::ListZipMembers(folder.Write("no.zip", "A")).empty());

    // The bare archive path opens "Line.p190", the member named like the archive, although
    // "sub/Line.p190" comes first. Member names match regardless of case.
    const std::pair<std::string, std::string> contents[] = {
        {archive, "own"},
        {archive + ">sub/Line.p190", "in sub"},
        {archive + " > LINE.P190", "own"},
        {archive + " > M\u00FCnchen", "old"},
        {archive + " > " + longName, "long"},
    };
    for (const auto &[path, text] : contents) {
        const auto source = App::CreateStreamSource(path);
        ASSERT_TRUE(source->IsOpen()) << source->ErrorText();
        EXPECT_EQ(source->ReadChars(static_cast<int>(text.size())), text);
        EXPECT_EQ(source->FileDateTime().ToText(), "2024-05-01 12:30:40");
    }
}

TEST(ZipPath, NeverTakesPartOfADirectoryForTheWhole) {
    TempFolder folder;
    WriteZipFile(folder.Path("a.zip"), {{"a", "A"}, {"b", "B"}, {"c", "C"}});
    const auto archive = folder.Read("a.zip");
    const auto secondEntry = archive.find("PK\1\2", archive.find("PK\1\2") + 1);
    // Its mark; the length of its name; that of its comment, which then covers just the third entry.
    for (const std::size_t at : {0u, 29u, 32u}) {
        auto damaged = archive;
        // At 29 this is the high byte of the name's length, which becomes 47 * 256 + 1 = 12033 and
        // runs past the end. At 32 the comment becomes 47 bytes long, the 46 fixed bytes and
        // one-letter name of the third entry, so a walk would end neatly with two entries where
        // three are counted.
        damaged[secondEntry + at] = 47;
        const auto path = folder.Write("damaged.zip", damaged);
        EXPECT_TRUE(App::ListZipMembers(path).empty()) << at;
        // Asking for a member must report the damage, not merely that "c" wasn't found.
        EXPECT_NE(App::CreateStreamSource(path + " > c")->ErrorText().find("a damaged one"), std::string::npos) << at;
    }
}

// The records of the format as published, with every value in its 8-byte place and the archive far behind 4 GB.
TEST(ZipPath, OpensLargeArchives) {
    // Lowest byte first, as zip files store numbers: 45 in two bytes is 2D 00.
    const auto number = [](std::uint64_t value, int bytes) {
        std::string text;
        for (int i = 0; i < bytes; ++i, value >>= 8) {
            text.push_back(static_cast<char>(value));
        }
        return text;
    };
    const std::uint64_t start = 5'000'000'000;
    const std::string text = "far away";
    // All bits set in a 4-byte field means that the real value stands in an 8-byte field
    // elsewhere.
    const auto large = number(0xFFFFFFFF, 4);
    const auto common = number(45, 2) + number(0, 4) + number(0, 4) + number(0x5E57CF07, 4); // stored, no date, CRC-32
    const auto header =
        "PK\3\4" + common + number(text.size(), 4) + number(text.size(), 4) + number(1, 2) + number(0, 2);
    // Both sizes and the offset are given as "large" and follow in the extra field with tag 1.
    // That field is 28 bytes long: 4 for tag and length, then three numbers of 8.
    const auto entry = "PK\1\2" + number(45, 2) + common + large + large + number(1, 2) + number(28, 2) +
                       number(0, 10) + large + "a" + number(1, 2) + number(24, 2) + number(text.size(), 8) +
                       number(text.size(), 8) + number(start, 8);
    // The header has 30 bytes, the name 1 and the text 8, so the directory starts at
    // 5,000,000,039.
    const auto directory = start + header.size() + 1 + text.size();
    // The 44 counts the bytes of this record after the length itself: 2 + 2 + 5 * 8.
    const auto largeEnd = "PK\6\6" + number(44, 8) + number(45, 2) + number(45, 2) + number(0, 8) + number(1, 8) +
                          number(1, 8) + number(entry.size(), 8) + number(directory, 8);
    // Points at largeEnd, which directly follows the directory's single entry; change the order of
    // writing below and this offset is wrong.
    const auto locator = "PK\6\7" + number(0, 4) + number(directory + entry.size(), 8) + number(1, 4);
    const auto end = "PK\5\6" + number(0, 4) + number(1, 2) + number(1, 2) + large + large + number(0, 2);

    TempFolder folder;
    std::ofstream file(folder.Path("a.zip"), std::ios::binary);
    file.seekp(static_cast<std::streamoff>(start)); // leaves a hole that takes no room on the disk
    file << header << "a" << text << entry << largeEnd << locator << end;
    // Closing writes out what is still buffered, before the archive is opened for reading.
    file.close();
    const auto source = App::CreateStreamSource(folder.Path("a.zip > a"));
    ASSERT_TRUE(source->IsOpen()) << source->ErrorText();
    EXPECT_EQ(source->ReadChars(8), text) << source->ErrorText();
}
