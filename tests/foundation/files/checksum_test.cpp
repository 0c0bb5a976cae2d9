/*
 * Checks SHA-256 digests of files against published values, and then the verification of a data
 * file against the checksum file beside it, named like the data file plus .cs.txt. The second
 * argument of VerifyFileChecksum decides whether a checksum file that matched is deleted.
 */
#include "foundation/files/checksum.h"
#include "tests/support/temp_folder.h"

#include <chrono>

#include <gtest/gtest.h>

using namespace Utils;

namespace {

// The published digest of "abc".
const std::string Digest = "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad";

TEST(Checksum, IsSha256) {
    const TempFolder folder;
    std::string digest;
    EXPECT_TRUE(ComputeFileChecksum(folder.Write("x", "abc"), digest));
    EXPECT_EQ(digest, Digest);
    // Also published: one million times "a", here in one block and a part of the next.
    EXPECT_TRUE(ComputeFileChecksum(folder.Write("x", std::string(1000000, 'a')), digest));
    EXPECT_EQ(digest, "cdc76e5c9914fb9281a1c7e284d73e67f1809a48a497200e046d39ccc7112cd0");
    EXPECT_FALSE(ComputeFileChecksum(folder.Path("missing"), digest));
    EXPECT_FALSE(ComputeFileChecksum(folder.Path(), digest));
}

TEST(Checksum, Verifies) {
    // FF FE is the byte order mark of little-endian UTF-16. Each ASCII character follows as its
    // byte and a zero, so the 66 characters of digest and line end make 134 bytes with the mark.
    std::string utf16 = "\xFF\xFE";
    for (const char character : Digest + "\r\n") {
        utf16 += character;
        utf16 += '\0';
    }
    std::string upperCase = Digest;
    // The digest starts with 'b', so this text differs in case alone, which already counts as
    // different.
    upperCase[0] = 'B';
    const struct {
        const char *name;
        std::string text;
        ChecksumResult result;
    } cases[] = {
        {"plain", Digest, ChecksumResult::Good},
        {"line end", Digest + "\r\n", ChecksumResult::Good},
        {"UTF-8 mark", "\xEF\xBB\xBF" + Digest, ChecksumResult::Good},
        {"UTF-16", utf16, ChecksumResult::Good},
        {"upper case", upperCase, ChecksumResult::Different},
        {"other", std::string(64, '0'), ChecksumResult::Different},
        {"still empty", "", ChecksumResult::Unreadable},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.name);
        const TempFolder folder;
        const std::string data = folder.Write("x.p190", "abc");
        const std::string checksum = folder.Write("x.p190.cs.txt", c.text);
        // The order matters: the call with false must leave the checksum file in place for the
        // call with true.
        EXPECT_EQ(VerifyFileChecksum(data, false), c.result);
        EXPECT_TRUE(std::filesystem::exists(checksum));
        EXPECT_EQ(VerifyFileChecksum(data, true), c.result);
        EXPECT_EQ(std::filesystem::exists(checksum), c.result != ChecksumResult::Good);
    }
}

TEST(Checksum, AcceptsFilesWithoutCurrentChecksum) {
    const TempFolder folder;
    const std::string data = folder.Write("x.p190", "abc");
    EXPECT_EQ(VerifyFileChecksum(data, true), ChecksumResult::Good);

    const std::string checksum = folder.Write("x.p190.cs.txt", "of an older file");
    // One second older than the data makes the checksum outdated, so its unreadable text isn't
    // held against the data, and it isn't deleted either.
    std::filesystem::last_write_time(checksum, std::filesystem::last_write_time(data) - std::chrono::seconds(1));
    EXPECT_EQ(VerifyFileChecksum(data, true), ChecksumResult::Good);
    EXPECT_TRUE(std::filesystem::exists(checksum));
}

TEST(Checksum, SaysWhenNothingCanBeRead) {
    const TempFolder folder;
    EXPECT_EQ(VerifyFileChecksum(folder.Path("missing.p190"), true), ChecksumResult::Unreadable);
    EXPECT_EQ(VerifyFileChecksum("D:\\x.p190", true), ChecksumResult::Unreadable);
    const std::string data = folder.Write("x.p190", "abc");
    // Writing a file below it makes x.p190.cs.txt a folder: it exists but can't be read as a
    // checksum.
    folder.Write("x.p190.cs.txt/a folder", "");
    EXPECT_EQ(VerifyFileChecksum(data, true), ChecksumResult::Unreadable);
}

} // namespace
