/*
 * Tests paths that name a member inside a ZIP archive, written as archive, ">" and member. The
 * first test only takes such strings apart and builds them. The second writes a real archive to a
 * temporary folder, lists its members and reads them through the same stream source that the
 * program uses for paths.
 */
#include "foundation/stream_source.h"
#include "foundation/zip_path.h"
#include "tests/support/temp_folder.h"
#include "tests/support/zip_file.h"

#include <string>
#include <vector>

#include <gtest/gtest.h>

TEST(ZipPath, IsSplit) {
    // The ">" that counts is the one behind ".zip", so others in the archive or member name are
    // kept. For a path without a member, both the archive and the member getter return the whole
    // path.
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
    EXPECT_EQ(App::MakeZipPath("", "b"), "");
}

TEST(ZipPath, ListsAndOpensMembers) {
    TempFolder folder;
    const auto archive = folder.Path("Line.p190.zip");
    // At 300 characters the name would not fit a 256-byte buffer.
    const std::string longName(300, 'n');
    WriteZipFile(
        archive,
        {{"sub/", ""}, {"sub/Line.p190", "in sub"}, {"Line.p190", "own"}, {"M\xFCnchen", "old"}, {longName, "long"}});
    // The folder entry "sub/" is left out, and the name stored with the byte 0xFC is listed as
    // UTF-8.
    EXPECT_EQ(App::ListZipMembers(archive),
              (std::vector<std::string>{archive + " > sub/Line.p190", archive + " > Line.p190",
                                        archive + " > M\u00FCnchen", archive + " > " + longName}));
    EXPECT_TRUE(App::ListZipMembers(folder.Write("a.txt", "A")).empty());
    EXPECT_TRUE(App::ListZipMembers(folder.Write("no.zip", "A")).empty());

    // An archive given without a member opens the one named like the archive without ".zip", here
    // Line.p190, although sub/Line.p190 comes first. Member names match in any case of letters.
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
