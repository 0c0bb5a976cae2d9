/*
 * Checks the writers for text files and zip members, and what they leave on the disk. Lines go in
 * through `WriteLine`, and the target keeps its old content until `Close` succeeds. Errors gather
 * in the writer, where `Close` returns false and `GetErrors` tells why. The zip tests read the
 * archive back both with the `unzip` program and with a stream source, so they need that program
 * and a shell.
 */
#include "foundation/files/zip_path.h"
#include "foundation/streams/stream_source.h"
#include "foundation/streams/stream_writer.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"

#include <cstdlib>
#include <filesystem>
#include <random>
#include <string>

#include <gtest/gtest.h>

namespace {

// `front` on an empty list is undefined, so a writer without errors gives an empty text.
std::string ErrorsOf(const App::StreamWriter &writer) { return writer.HasErrors() ? writer.GetErrors().front() : ""; }

} // namespace

TEST(StreamWriter, WritesTextWithCrLf) {
    TempFolder folder;
    const auto path = folder.Write("a.txt", "old");
    const auto writer = App::CreateTextStreamWriter(path);
    writer->WriteLine("A\xFC");
    writer->WriteIndented("B", 3);
    // A negative indent counts as none.
    writer->WriteIndented("C", -1);
    EXPECT_EQ(folder.Read("a.txt"), "old");
    EXPECT_TRUE(writer->Close());
    EXPECT_TRUE(writer->Close());
    // Closing twice is harmless, and a line written after it is dropped without an error.
    writer->WriteLine("late");
    EXPECT_EQ(folder.Read("a.txt"), "A\xFC\r\n   B\r\nC\r\n");
    EXPECT_FALSE(writer->HasErrors());
}

TEST(StreamWriter, TakesBackWhatOneInputWrote) {
    TempFolder folder;
    const auto writer = App::CreateTextStreamWriter(folder.Path("a.txt"));
    writer->WriteLine("good");
    // Taken between two inputs, this is the length to go back to; later lines then continue from
    // there. A zip writer refuses `TruncateTo`, as the last check shows.
    const auto position = writer->Position();
    writer->WriteLine("bad");
    EXPECT_TRUE(writer->TruncateTo(position));
    writer->WriteLine("next");
    EXPECT_TRUE(writer->Close());
    EXPECT_EQ(folder.Read("a.txt"), "good\r\nnext\r\n");
    EXPECT_FALSE(App::CreateZipStreamWriter(folder.Path("a.zip"), "a")->TruncateTo(0));
}

TEST(StreamWriter, WritesZipArchives) {
    TempFolder folder;
    folder.Write("a.zip", "old");
    std::mt19937 random(5);
    std::string text;
    const auto writer = App::CreateZipStreamWriterFromPath(folder.Path("a.zip > L\u00F8nn.txt"));
    for (int i = 0; i < 100'000; ++i) {
        const auto line = std::to_string(random());
        writer->WriteLine(line);
        // Zip members get a bare line feed, unlike the "\r\n" of the text writer.
        text += line + "\n";
    }
    EXPECT_EQ(folder.Read("a.zip"), "old");
    ASSERT_TRUE(writer->Close());
    EXPECT_TRUE(writer->Close());

    // Another program's opinion, and our own reader's.
    EXPECT_EQ(std::system(("unzip -tqq " + folder.Path("a.zip")).c_str()), 0);
    // Unpacks into the test's folder. The UTF-8 locale lets `unzip` create the file under its
    // non-ASCII name.
    EXPECT_EQ(std::system(("cd " + folder.Path() + " && LC_ALL=C.UTF-8 unzip -qq a.zip").c_str()), 0);
    EXPECT_TRUE(folder.Read("L\u00F8nn.txt") == text);
    EXPECT_EQ(std::filesystem::status(folder.Path("L\u00F8nn.txt")).permissions(), std::filesystem::perms(0644));
    const auto members = App::ListZipMembers(folder.Path("a.zip"));
    ASSERT_EQ(members.size(), 1U);
    EXPECT_EQ(App::GetZipMemberName(members[0]), "L\u00F8nn.txt");
    const auto source = App::CreateStreamSource(members[0]);
    // Room for one byte more than expected, so that extra data would show.
    std::string read(text.size() + 1, '\0');
    read.resize(static_cast<std::size_t>(source->ReadBytes(read.data(), static_cast<int>(read.size()))));
    EXPECT_TRUE(read == text);
    EXPECT_FALSE(source->Failed()) << source->ErrorText();
    // The difference is in days, so 60.0 / 86400 allows one minute between writing and checking.
    EXPECT_LT(App::DateTime::Now().Days() - source->FileDateTime().Days(), 60.0 / 86400);

    // Without a member in the path, the member is named after the archive less its ".zip". Closing
    // at once still makes an archive with that one entry.
    EXPECT_TRUE(App::CreateZipStreamWriterFromPath(folder.Path("line.p190.zip"))->Close());
    EXPECT_EQ(App::GetZipEntryNames(folder.Path("line.p190.zip")), std::vector<std::string>{"line.p190"});
}

TEST(StreamWriter, ReportsWhatCannotBeOpened) {
    TempFolder folder;
    const auto path = folder.Path("missing/a.zip");
    const struct {
        std::unique_ptr<App::StreamWriter> writer;
        std::string error;
    } cases[] = {
        {App::CreateTextStreamWriter(path), "Unable to open output file: " + path},
        {App::CreateZipStreamWriter(path, "a.txt"), "Unable to open output zip file: " + path},
        {App::CreateZipStreamWriter(folder.Path("a.zip"), ""), "Unable to open file in zip file: "},
    };
    for (const auto &[writer, error] : cases) {
        EXPECT_TRUE(ErrorsOf(*writer).starts_with(error)) << ErrorsOf(*writer);
        writer->WriteLine("A");
        EXPECT_FALSE(writer->Close());
        // Writing to and closing a writer that failed to open must add no second error.
        EXPECT_EQ(writer->GetErrors().size(), 1U);
    }
    // The archive whose member had no name could have been created, but must not stay behind.
    EXPECT_TRUE(std::filesystem::is_empty(folder.Path()));
}

TEST(StreamWriter, LeavesTheOldFileWhenTheDiskIsFull) {
    TempFolder folder;
    const auto text = folder.Write("a.txt", "old");
    const auto zip = folder.Write("a.zip", "old");
    std::mt19937 random(5);
    for (const int lines : {10, 100'000}) { // noticed on closing, noticed on the way
        const auto textWriter = App::CreateTextStreamWriter(text);
        const auto zipWriter = App::CreateZipStreamWriter(zip, "a.txt");
        // Made after the writers, so that opening them succeeds and the writing is what fails. It
        // ends with each round, before the writers do.
        FullDisk disk(20);
        for (auto *writer : {textWriter.get(), zipWriter.get()}) {
            for (int i = 0; i < lines; ++i) {
                writer->WriteLine(std::to_string(random()));
            }
            EXPECT_FALSE(writer->Close());
            EXPECT_TRUE(ErrorsOf(*writer).starts_with("Unable to write output file: ")) << ErrorsOf(*writer);
            // However many lines follow the first failed write, it is reported once.
            EXPECT_EQ(writer->GetErrors().size(), 1U);
        }
    }
    EXPECT_EQ(folder.Read("a.txt"), "old");
    EXPECT_EQ(folder.Read("a.zip"), "old");
}
