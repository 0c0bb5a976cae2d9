/*
 * Checks that a stream source gives the same lines, counts and positions for plain files, packed
 * zip members and stored ones. A typical test writes bytes to a TempFolder, opens them with
 * `CreateStreamSource`, and compares what `ReadForwards` and `ReadBackwards` return with lines
 * worked out in the test. Other tests cut, change or damage the file and expect `Failed` to tell,
 * while `IsEof` still ends the caller's loop. Reads in both directions move one shared position,
 * so a test seeks before it turns round. Random texts have fixed seeds, so a failure can be
 * repeated.
 */
#include "foundation/streams/stream_source.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"
#include "tests/support/zip_file.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <functional>
#include <random>
#include <string>
#include <vector>

#include <gtest/gtest.h>
#include <zlib.h>

using App::CreateStreamSource;
using App::IStreamSource;
using Lines = std::vector<std::string>;

namespace {

// The tests on block boundaries and the step count of `VerifyMore` are laid out in multiples of
// this size. If the source read in blocks of another size, the boundary tests would still pass but
// meet no boundary.
constexpr std::size_t BlockSize = 1024 * 1024;

// Gives a record the form in which a source returns it: short text is filled with blanks to 80
// bytes. `resize` would also cut longer text, so callers pass at most 80.
std::string Padded(std::string record) {
    record.resize(80, ' ');
    return record;
}

std::string Repeated(const std::string &text, int count) {
    std::string result;
    for (int i = 0; i < count; ++i) {
        result += text;
    }
    return result;
}

// Reads from the current position, without seeking first. Each line is copied, because a
// `string_view` owns no bytes and the next read may replace them.
Lines ReadForwards(IStreamSource &source) {
    Lines lines;
    for (std::string_view line; source.ReadLineView(line);) {
        lines.emplace_back(line);
    }
    return lines;
}

// Starts at the end of the source wherever it stood before, so it can follow `ReadForwards`
// directly. Lines arrive last first and are turned round, so both helpers can be compared with the
// same list.
Lines ReadBackwards(IStreamSource &source) {
    Lines lines;
    source.Seek(source.Size());
    for (std::string_view line; source.ReadPreviousLineView(line);) {
        lines.emplace_back(line);
    }
    std::reverse(lines.begin(), lines.end());
    return lines;
}

// Lines of different lengths with numbers in them, so that any misplaced byte shows.
std::string MakeText(std::size_t size) {
    // The fixed seed gives the same text for the same size on each call. Whole lines are added
    // until `size` is reached, so the text can be somewhat longer than asked, and it ends with a
    // line feed unless `size` is 0.
    std::mt19937 random(7);
    std::string text;
    while (text.size() < size) {
        text += std::to_string(text.size()) + std::string(random() % 90, static_cast<char>('a' + random() % 26));
        text += random() % 2 ? "\r\n" : "\n";
    }
    return text;
}

} // namespace

TEST(StreamSource, ReadsLines) {
    const std::string record(80, 'r');
    // The bytes of a file and the lines expected from them. One carriage return before a line feed
    // belongs to the line end; others stay in the line, so "A\r\r\nB\n" gives "A\r" and "B". A
    // final line feed starts no further line. Text without line feeds is read as records of 80
    // bytes, the last one padded.
    const struct {
        std::string bytes;
        Lines lines;
    } cases[] = {
        {"A\r\nB\nC", {"A", "B", "C"}},
        {"A\nC\r", {"A", "C\r"}},
        {"A\r\r\nB\n", {"A\r", "B"}},
        {"A\rB\n\n\r\nC\n", {"A\rB", "", "", "C"}},
        {"\n", {""}},
        {"", {}},
        {"no line feed", {Padded("no line feed")}},
        {Repeated(record, 20) + "rest",
         [&] {
             Lines l(20, record);
             l.push_back(Padded("rest"));
             return l;
         }()},
        {Repeated(record + "\r", 15), Lines(15, record)},
        {Repeated(record, 13) + "ABC\n\nDEF\r\n" + record + "\r\n" + record + record + "G\n",
         [&] {
             // The text starts with 13 * 80 = 1040 bytes without a line feed and is therefore read
             // as records, but the line feeds further on still end a record early. "ABC" is
             // padded, the empty line becomes 80 blanks, and a line end right after a full record
             // adds no empty one.
             Lines l(13, record);
             l.insert(l.end(), {Padded("ABC"), Padded(""), Padded("DEF"), record, record, record, Padded("G")});
             return l;
         }()},
    };
    TempFolder folder;
    for (const auto &[bytes, lines] : cases) {
        const auto plain = folder.Write("plain.txt", bytes);
        // The same bytes go in twice, compressed and, with `false`, stored as they are. The paths
        // below also show that blanks around the ">" are optional.
        WriteZipFile(folder.Path("a.zip"), {{"packed.txt", bytes}, {"stored.txt", bytes, false}});
        for (const auto &path : {plain, folder.Path("a.zip > packed.txt"), folder.Path("a.zip>stored.txt")}) {
            SCOPED_TRACE(path + " with " + bytes);
            const auto source = CreateStreamSource(path);
            EXPECT_EQ(ReadForwards(*source), lines);
            EXPECT_TRUE(source->IsEof());
            // Has to be checked before `ReadBackwards`, whose `Seek` starts the count again.
            EXPECT_EQ(source->LinesRead(), static_cast<int>(lines.size()));
            EXPECT_EQ(ReadBackwards(*source), lines);
            EXPECT_FALSE(source->Failed()) << source->ErrorText();
        }
    }
}

TEST(StreamSource, ReadsLinesOverBlockBoundaries) {
    const std::string text = "A\r\nBCD\r\r\nE\n\nF";
    const Lines lines = {"A", "BCD\r", "E", "", "F"};
    TempFolder folder;
    for (std::size_t before = 0; before <= text.size(); ++before) {
        SCOPED_TRACE(before);
        const std::string first(500, 'x');
        // Makes `text` start at 500 + 1 + (BlockSize - before - 502) + 1 = BlockSize - before, so
        // the block ends after `before` bytes of it. With `before` = 2 the boundary splits the
        // first "\r\n"; with 13, the whole length, the file ends exactly at the boundary.
        const std::string second(BlockSize - before - first.size() - 2, 'y');
        const auto bytes = first + "\n" + second + "\n" + text;
        Lines expected = {first, second};
        expected.insert(expected.end(), lines.begin(), lines.end());
        WriteZipFile(folder.Path("a.zip"), {{"a.txt", bytes}});
        for (const auto &path : {folder.Write("a.txt", bytes), folder.Path("a.zip > a.txt")}) {
            const auto source = CreateStreamSource(path);
            // Compared inside EXPECT_TRUE, since EXPECT_EQ would print lines of a megabyte when
            // they differ.
            EXPECT_TRUE(ReadForwards(*source) == expected);
            EXPECT_TRUE(ReadBackwards(*source) == expected);
        }
    }
}

TEST(StreamSource, ReadsRecordsOverBlockBoundaries) {
    std::string bytes;
    Lines records;
    // Gives 2,400,000 bytes, more than two blocks. A block is no multiple of 80: record 13,107
    // starts at 1,048,560, 16 bytes before the first boundary, and has to be joined from two
    // blocks.
    for (int i = 0; i < 30'000; ++i) {
        records.push_back(Padded(std::to_string(i)));
        bytes += records.back();
    }
    TempFolder folder;
    const auto source = CreateStreamSource(folder.Write("a.txt", bytes));
    EXPECT_FALSE(source->HasLineBreaks());
    EXPECT_TRUE(ReadForwards(*source) == records);
    EXPECT_TRUE(ReadBackwards(*source) == records);
    // Line numbers start at 1, so the record with 20,000 others before it is number 20,001.
    // Without line breaks the number comes from the record length, not from line feeds.
    EXPECT_EQ(source->LineNumberAt(80 * 20'000), 20'001);
}

// Whatever is asked of a source at random places, a search in the text itself gives the same answer.
TEST(StreamSource, AnswersFromAnyPosition) {
    const auto text = MakeText(9'000'000);
    const auto size = static_cast<std::int64_t>(text.size());
    TempFolder folder;
    // A small member comes first, so that the wanted ones don't start at the front of the archive.
    WriteZipFile(folder.Path("a.zip"), {{"other.txt", "x"}, {"packed.txt", text}, {"stored.txt", text, false}});
    for (const auto &path :
         {folder.Write("a.txt", text), folder.Path("a.zip > packed.txt"), folder.Path("a.zip > stored.txt")}) {
        SCOPED_TRACE(path);
        const auto source = CreateStreamSource(path);
        std::mt19937 random(3);
        for (int step = 0; step < 60; ++step) {
            const auto position = static_cast<std::int64_t>(random() % text.size());
            const auto at = static_cast<std::size_t>(position);
            // The search starts at the position itself. From the middle of a line only its rest is
            // expected, and from a line feed an empty line, with the source then standing one byte
            // further on.
            const auto feed = text.find('\n', at);
            const auto end = feed == text.npos ? text.size() : feed;
            auto line = text.substr(at, end - at);
            if (line.ends_with('\r')) {
                line.pop_back();
            }
            ASSERT_TRUE(source->Seek(position));
            ASSERT_EQ(source->ReadLine(), line);
            ASSERT_EQ(source->Position(), static_cast<std::int64_t>(end) + 1);
            ASSERT_EQ(source->CountLinesTo(position), std::count(text.begin(), text.begin() + position, '\n'));
            // Counting may have to read other parts of the file, but it must leave the position
            // where `ReadLine` put it.
            ASSERT_EQ(source->Position(), static_cast<std::int64_t>(end) + 1);

            // Looks for a line feed strictly before the position, so a position on a line feed
            // belongs to the line that it ends. In the first line there is none, and the answer is
            // -1, not 0.
            const auto before = at == 0 ? text.npos : text.rfind('\n', at - 1);
            const auto start = before == text.npos ? -1 : static_cast<std::int64_t>(before) + 1;
            ASSERT_EQ(source->LineStartAt(position), start);

            // Asks for 10, 700,010 or 1,400,010 bytes; the largest request is longer than a block.
            // Near the end fewer bytes come back, and the position must move by the count
            // returned, not by the count asked for.
            std::string bytes(random() % 3 * 700'000 + 10, '\0');
            source->Seek(position);
            const auto count = source->ReadBytes(bytes.data(), static_cast<int>(bytes.size()));
            bytes.resize(static_cast<std::size_t>(count));
            ASSERT_TRUE(bytes == text.substr(at, bytes.size()));
            ASSERT_EQ(source->Position(), position + count);
            ASSERT_EQ(source->IsEof(), source->Position() == size);
        }
        EXPECT_EQ(source->LineNumberAt(size), std::count(text.begin(), text.end(), '\n') + 1);
        EXPECT_FALSE(source->Failed());
    }
}

TEST(StreamSource, CountsAndBoundsAsCallersExpect) {
    TempFolder folder;
    // The line feeds are at 2 and 5 and the size is 8. `Seek` and `CountLinesTo` accept 8, the
    // place after the last byte, but `FindPreviousLineFeed` and the start of a `CountLines` range
    // don't and answer -1. An empty range inside the text counts 0, a reversed one -1.
    const auto source = CreateStreamSource(folder.Write("a.txt", "AB\nCD\nEF"));
    EXPECT_EQ(source->LineStartAt(1), -1); // in the first line
    EXPECT_EQ(source->LineStartAt(4), 3);
    EXPECT_EQ(source->FindPreviousLineFeed(0), -1);
    EXPECT_EQ(source->FindPreviousLineFeed(8), -1);
    EXPECT_EQ(source->CountLinesTo(8), 2);
    EXPECT_EQ(source->CountLines(3, 3), 0);
    EXPECT_EQ(source->CountLines(6, 5), -1);
    EXPECT_EQ(source->CountLines(8, 8), -1);
    EXPECT_EQ(source->CountLines(0, 9), -1);
    EXPECT_FALSE(source->Seek(9));
    EXPECT_FALSE(source->Seek(-1));
    // Neither the refused seeks nor the searches and counts before them have moved the source.
    EXPECT_EQ(source->Position(), 0);

    source->Seek(8);
    // A read at the end returns an empty line and still counts it, so callers can't tell the end
    // from an empty line by the text alone. `Seek` sets the count back to 0.
    EXPECT_EQ(source->ReadLine(), "");
    EXPECT_EQ(source->LinesRead(), 1);
    source->Seek(0);
    EXPECT_EQ(source->LinesRead(), 0);
    EXPECT_EQ(source->ReadChars(1), "A");
    // `ReadChars` stops at the line end and fills the rest with blanks: of the 4 characters only
    // "B" is in the file. The line feed at 2 is passed, so the position is 3.
    EXPECT_EQ(source->ReadChars(4), "B   ");
    EXPECT_EQ(source->Position(), 3);
}

TEST(StreamSource, StripsByteOrderMarksOnRequest) {
    TempFolder folder;
    // The literal is split after \xBF because a hex escape takes in all hex digits that follow,
    // and "A" is one.
    const auto path = folder.Write("a.txt", "\xEF\xBB\xBF"
                                            "A\n\xFF\xFE\nB\n");
    EXPECT_EQ(ReadForwards(*CreateStreamSource(path)), (Lines{"\xEF\xBB\xBF"
                                                              "A",
                                                              "\xFF\xFE", "B"}));
    const auto source = CreateStreamSource(path);
    source->SetStripBOM();
    // Marks are stripped from later lines too: the second line holds nothing but a mark and
    // becomes empty instead of being dropped.
    EXPECT_EQ(ReadForwards(*source), (Lines{"A", "", "B"}));
    EXPECT_EQ(ReadBackwards(*source), (Lines{"A", "", "B"}));
}

TEST(StreamSource, TellsAClosedSourceFromAFinishedOne) {
    TempFolder folder;
    folder.Write("no.zip", "no archive");
    WriteZipFile(folder.Path("a.zip"), {{"a.txt", "A"}});
    // None of these can be opened, yet each gives an object that carries an error beginning with
    // its path. Reads return nothing and `IsEof` is true, so a loop over the lines ends at once.
    // Only the empty path, tested last, gives a null pointer.
    for (const auto &path : {folder.Path("missing.txt"), folder.Path(), std::string("D:\\line.p190"),
                             folder.Path("a.zip > b.txt"), folder.Path("no.zip > a.txt"), folder.Path("gone.zip")}) {
        const auto source = CreateStreamSource(path);
        EXPECT_FALSE(source->IsOpen()) << path;
        EXPECT_TRUE(source->Failed()) << path;
        EXPECT_TRUE(source->ErrorText().starts_with(path + ": ")) << source->ErrorText();
        EXPECT_TRUE(source->IsEof());
        EXPECT_EQ(source->Size(), -1);
        EXPECT_EQ(source->ReadLine(), "");
        EXPECT_FALSE(source->Seek(0));
        EXPECT_FALSE(source->SaveAs(folder.Path("copy.txt")));
    }
    EXPECT_FALSE(std::filesystem::exists(folder.Path("copy.txt")));
    EXPECT_EQ(CreateStreamSource(""), nullptr);
}

TEST(StreamSource, StopsWhereAFileWasCutWhileReading) {
    const auto text = MakeText(3'000'000);
    TempFolder folder;
    const auto path = folder.Write("a.txt", text);
    const auto source = CreateStreamSource(path);
    // The source is already open and knows the old size. The cut lies in the third block, so the
    // first two can still be read whole.
    std::filesystem::resize_file(path, 2'500'000);
    const auto lines = ReadForwards(*source);
    EXPECT_TRUE(source->Failed());
    EXPECT_TRUE(source->IsEof());
    // All whole lines, and nothing of the one that was cut.
    EXPECT_EQ(static_cast<std::ptrdiff_t>(lines.size()), std::count(text.begin(), text.begin() + 2'500'000, '\n'));
    EXPECT_FALSE(source->SaveAs(folder.Path("copy.txt")));
}

TEST(StreamSource, FailsWhenItsFileChangesButReadsOn) {
    namespace fs = std::filesystem;
    using Path = const std::string &;
    const struct {
        const char *name;
        std::function<void(Path)> act;
        bool isChange;
    } cases[] = {
        {"grows within one tick of the clock",
         [](Path file) {
             // The time is put back after the append, so only the new size can show the change.
             // The next case is the reverse: the same size and a time one millisecond later.
             const auto time = fs::last_write_time(file);
             std::ofstream(file, std::ios::app) << "more";
             fs::last_write_time(file, time);
         },
         true},
        {"written, of the same size",
         [](Path file) { fs::last_write_time(file, fs::last_write_time(file) + std::chrono::milliseconds(1)); }, true},
        {"renamed", [](Path file) { fs::rename(file, file + ".old"); }, false},
        {"deleted", [](Path file) { fs::remove(file); }, false},
        {"replaced by a rename",
         [](Path file) {
             // The new file takes over the name, while the source keeps the one it opened. That
             // one is unchanged, so this is no failure.
             std::ofstream(file + ".new") << "other";
             fs::rename(file + ".new", file);
         },
         false},
    };
    for (const auto &[name, act, isChange] : cases) {
        // A new folder for each case, because some cases rename or delete the files.
        TempFolder folder;
        WriteZipFile(folder.Path("a.txt.zip"), {{"a.txt", "A\nB"}});
        for (const auto &file : {folder.Write("a.txt", "A\nB"), folder.Path("a.txt.zip")}) {
            SCOPED_TRACE(file + " " + name);
            const auto source = CreateStreamSource(file);
            act(file);
            EXPECT_EQ(source->Failed(), isChange);
            EXPECT_EQ(source->ErrorText().starts_with(file + ": the file was changed"), isChange);
            // The lines are still those from the time of opening, even where the file has grown to
            // "A\nBmore". A change is reported but does not stop the reading.
            EXPECT_EQ(ReadForwards(*source), (Lines{"A", "B"}));
        }
    }
}

TEST(StreamSource, VerifiesWhatWasSkipped) {
    const auto text = "first\nsecond\n" + MakeText(3 * BlockSize);
    for (const bool packed : {true, false}) {
        for (const bool damaged : {true, false}) {
            SCOPED_TRACE(testing::Message() << "packed " << packed << ", damaged " << damaged);
            TempFolder folder;
            WriteZipFile(folder.Path("a.zip"), {{"a.txt", text, packed}});
            auto archive = folder.Read("a.zip");
            // "PK\1\2" opens an entry in the central directory of a zip file, where the checksum
            // is at offset 16. Flipping one bit leaves the data intact, so only a comparison over
            // all bytes can find the damage.
            archive[archive.rfind("PK\1\2") + 16] ^= damaged ? 1 : 0; // the checksum
            const auto source = CreateStreamSource(folder.Write("a.zip", archive) + " > a.txt");
            // In the stored member, reading near the end and then at the start leaves the middle
            // unread. `VerifyMore` has to fill that gap before it can judge the checksum.
            source->Seek(packed ? 0 : source->Size() - 2); // unpacking leaves no gaps
            source->ReadLine();
            source->Seek(0);
            EXPECT_EQ(source->ReadLine(), "first");
            EXPECT_FALSE(source->Failed());

            // Starts at 1 to count the last call, which returns false, so two calls must have said
            // that there is more to do.
            int steps = 1;
            while (source->VerifyMore()) {
                ++steps;
            }
            EXPECT_EQ(steps, 3);
            EXPECT_EQ(source->Failed(), damaged);
            EXPECT_EQ(source->ErrorText().ends_with("(wrong checksum)"), damaged);
            // Verifying must not move the reader: the next line is the one after "first", also
            // when the checksum was wrong.
            EXPECT_EQ(source->ReadLine(), "second");
        }
    }
}

TEST(StreamSource, KeepsTheChecksumOfAllBytesInWhateverOrderTheyAreRead) {
    TempFolder folder;
    for (const std::size_t size : {std::size_t(0), std::size_t(90), 3 * BlockSize, 4 * BlockSize + 100}) {
        SCOPED_TRACE(size);
        // `MakeText` can go beyond the size, so the text is cut to end exactly at a block
        // boundary, or 100 bytes after one.
        const std::string text = MakeText(size).substr(0, size);
        const auto crc = static_cast<std::uint32_t>(
            crc32_z(0, reinterpret_cast<const Bytef *>(text.data()), static_cast<z_size_t>(text.size())));
        WriteZipFile(folder.Path("a.zip"), {{"a.txt", text}});
        // A zip member has its checksum on record and gives it before anything is read. A plain
        // file, below, has none until `KeepChecksum` is called and all its bytes have been seen.
        EXPECT_EQ(CreateStreamSource(folder.Path("a.zip > a.txt"))->Checksum(), crc);

        const auto source = CreateStreamSource(folder.Write("a.txt", text));
        EXPECT_FALSE(size > 0 && source->Checksum());
        source->KeepChecksum();
        std::string_view line;
        source->Seek(source->Size());
        source->ReadPreviousLineView(line);
        source->Seek(0);
        source->ReadLineView(line);
        // The last and the first line have been read so far. With three blocks or more the middle
        // is still missing, so there can be no checksum yet; `VerifyMore` then reads what is left.
        EXPECT_FALSE(size > 2 * BlockSize && source->Checksum());
        while (source->VerifyMore()) {
        }
        EXPECT_EQ(source->Checksum(), crc);
        source->Seek(0);
        EXPECT_TRUE(ReadForwards(*source) == ReadForwards(*CreateStreamSource(folder.Path("a.txt"))));
    }
    EXPECT_FALSE(CreateStreamSource(folder.Path("missing"))->Checksum());
}

TEST(StreamSource, GoesByLineFeedsOnRequest) {
    TempFolder folder;
    // Both texts would otherwise be taken for records: the first has 1500 bytes before its first
    // line feed, the second has none at all. `SetHasLineBreaks` is called before the first read
    // and makes "alone" come back without padding.
    for (const Lines &lines : {Lines{std::string(1500, 'x'), "", "B"}, Lines{"alone"}}) {
        std::string bytes = "\xEF\xBB\xBF" + lines.front();
        for (std::size_t i = 1; i < lines.size(); ++i) {
            bytes += "\r\n" + lines[i];
        }
        const auto source = CreateStreamSource(folder.Write("a.txt", bytes));
        source->SetHasLineBreaks();
        source->SetStripBOM();
        EXPECT_EQ(ReadForwards(*source), lines);
        EXPECT_EQ(ReadBackwards(*source), lines);
        EXPECT_EQ(source->LineNumberAt(source->Size()), static_cast<int>(lines.size()));
    }
}

TEST(StreamSource, FindsDamageInArchives) {
    const auto text = MakeText(5'000'000);
    for (const bool packed : {true, false}) {
        TempFolder folder;
        WriteZipFile(folder.Path("a.zip"), {{"a.txt", text, packed}});
        auto archive = folder.Read("a.zip");
        archive[archive.size() * 3 / 4] ^= 1;
        folder.Write("a.zip", archive);
        const auto source = CreateStreamSource(folder.Path("a.zip > a.txt"));
        std::string read;
        for (std::string_view line; source->ReadLineView(line);) {
            read.append(line).append("\n");
        }
        EXPECT_TRUE(source->Failed());
        EXPECT_TRUE(source->IsEof());
        // Lines ahead of the damage are still handed out, so a caller must ask `Failed` after the
        // loop before relying on what it has read.
        EXPECT_GT(read.size(), text.size() / 4);
        EXPECT_LT(read.size(), text.size());
    }
}

// A byte changed anywhere in an archive either shows as a failure or doesn't matter.
TEST(StreamSource, NeverTakesDamageForData) {
    const auto text = MakeText(1'000);
    std::mt19937 random(11);
    for (const bool packed : {true, false}) {
        TempFolder folder;
        WriteZipFile(folder.Path("a.zip"), {{"a.txt", text, packed}});
        const auto archive = folder.Read("a.zip");
        for (std::size_t i = 0; i < archive.size(); ++i) {
            auto damaged = archive;
            damaged[i] = static_cast<char>(random());
            const auto source = CreateStreamSource(folder.Write(std::to_string(i) + ".zip", damaged) + " > a.txt");
            // One byte more than the text, so that a result that is too long would also differ. A
            // source that can't be opened has to return 0 here, as the cast would turn a negative
            // count into a huge size.
            std::string read(text.size() + 1, '\0');
            read.resize(static_cast<std::size_t>(source->ReadBytes(read.data(), static_cast<int>(read.size()))));
            EXPECT_TRUE(source->Failed() || read == text) << "byte " << i;
        }
    }
}

TEST(StreamSource, RefusesEndlessLines) {
    TempFolder folder;
    const auto path = folder.Write("a.txt", "A\n");
    // The second line becomes 65 * 1,048,576 - 2 = 68,157,438 zero bytes before the next line
    // feed. The source has to give up on it rather than gather it all in memory.
    std::filesystem::resize_file(path, 65 * BlockSize); // zeros that take no room on the disk
    std::ofstream(path, std::ios::binary | std::ios::app) << "\nB\n";

    const auto source = CreateStreamSource(path);
    EXPECT_EQ(ReadForwards(*source), Lines{"A"});
    EXPECT_TRUE(source->Failed());
    EXPECT_TRUE(source->IsEof());
    // A second source, because the first has already failed and could not show that reading
    // backwards fails too.
    const auto backwards = CreateStreamSource(path);
    EXPECT_EQ(ReadBackwards(*backwards), Lines{"B"});
    EXPECT_TRUE(backwards->Failed());
}

// Longer than a block, so that it is put together from several.
TEST(StreamSource, ReadsLongLines) {
    TempFolder folder;
    // The short first line puts a line feed near the start, so the text is read as lines and not
    // as records. The long ones take two and a half blocks and two blocks, and the last has no
    // line feed.
    const Lines lines = {"A", std::string(5 * BlockSize / 2, 'x'), "B", std::string(2 * BlockSize, 'y')};
    const auto source =
        CreateStreamSource(folder.Write("a.txt", lines[0] + "\n" + lines[1] + "\r\n" + lines[2] + "\n" + lines[3]));
    EXPECT_TRUE(ReadForwards(*source) == lines);
    EXPECT_TRUE(ReadBackwards(*source) == lines);
    EXPECT_FALSE(source->Failed());
}

TEST(StreamSource, SavesACopyWithCrLf) {
    TempFolder folder;
    const auto source = CreateStreamSource(folder.Write("a.txt", "A\nB\r\nC"));
    // Moves the source on, to show that `SaveAs` copies from the start and not from the current
    // position.
    source->ReadLine();
    EXPECT_TRUE(source->SaveAs(folder.Path("copy.txt")));
    EXPECT_EQ(folder.Read("copy.txt"), "A\r\nB\r\nC\r\n");
    FullDisk disk(4);
    // The failed save must leave the earlier copy whole, neither emptied nor half overwritten.
    EXPECT_FALSE(source->SaveAs(folder.Path("copy.txt")));
    EXPECT_EQ(folder.Read("copy.txt"), "A\r\nB\r\nC\r\n");
}
