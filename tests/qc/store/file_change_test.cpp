/*
 * Tests how a checked file is compared with its present state on disk. Checked builds the row that
 * a check would have stored, with size, times and checksum; a test then changes the file or its
 * time, and Look takes a new stamp and passes both to FindChange. The answer is None, TimeAlone,
 * Content or Unknown, and FindChange may also bring the time in the row up to date, so the order
 * of the calls on one row matters.
 */
#include "qc/store/file_change.h"
#include "tests/support/temp_folder.h"
#include "tests/support/zip_file.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/ruler_line.h"

#include <filesystem>
#include <map>

#include <gtest/gtest.h>
#include <zlib.h>

using namespace Domain;
using namespace std::chrono_literals;

namespace {

const std::string Text = "H0100 AREA\nV1001P001  505231.4\n";
// Has the same length as Text, so the size cannot tell the two apart and the checksum has to.
const std::string OneDigitOff = "H0100 AREA\nV1001P001  505231.5\n";

std::uint32_t Crc(const std::string &text) {
    return static_cast<std::uint32_t>(crc32_z(0, reinterpret_cast<const Bytef *>(text.data()), text.size()));
}

struct FileChanges : testing::Test {
    // The times come from the file on disk but size and checksum from the given text, so the file
    // must already exist and hold that text for the row to be a true record of it.
    P1FileDetails Checked(const std::string &path, const std::string &text) const {
        P1FileDetails row;
        row.SetFullPathName(path);
        const FileStamp stamp = StampOf(path);
        row.size = static_cast<std::int64_t>(text.size());
        row.modified = stamp.modified;
        row.checkedVersion = {stamp.modifiedUtc, Crc(text)};
        return row;
    }
    static FileChange Look(P1FileDetails &row) { return FindChange(row, StampOf(row.GetFullPathName())); }

    const TempFolder folder;
};

} // namespace

TEST_F(FileChanges, TheContentDecidesWhenTheTimeIsAnother) {
    const std::string path = folder.Write("a.p190", Text);
    P1FileDetails row = Checked(path, Text);
    EXPECT_EQ(Look(row), FileChange::None);

    for (const std::chrono::seconds step :
         {-2s, 10800s, 3600000s}) { // a backup, a copy in another zone, a copy with a new time
        // The steps add up, since each starts from the present time of the file: 2 s back, then 3
        // h on, then 1000 h on.
        std::filesystem::last_write_time(path, std::filesystem::last_write_time(path) + step);
        EXPECT_EQ(Look(row), FileChange::TimeAlone);
        EXPECT_EQ(Look(row), FileChange::None) << "the row has the new time";
    }
    const auto time = std::filesystem::last_write_time(path);
    folder.Write("a.p190", OneDigitOff);
    // The changed digit must be found although the file now looks older than the version that was
    // checked.
    std::filesystem::last_write_time(path, time - 3h);
    EXPECT_EQ(Look(row), FileChange::Content);
    folder.Write("a.p190", Text + "more");
    EXPECT_EQ(Look(row), FileChange::Content);
    std::filesystem::remove(path);
    EXPECT_EQ(Look(row), FileChange::Unknown);

    const std::string large(5'000'000, '\n');
    row = Checked(folder.Write("a.p190", large), large);
    // Without this time the row no longer matches the file, so FindChange has to read the content.
    // The stop is requested before it starts, hence Unknown. The row must keep its old state then,
    // because the next Look, which nobody stops, still has to find TimeAlone.
    row.checkedVersion->modifiedUtc = {};
    std::stop_source stop;
    stop.request_stop();
    EXPECT_EQ(FindChange(row, StampOf(path), stop.get_token()), FileChange::Unknown);
    EXPECT_EQ(Look(row), FileChange::TimeAlone);
}

TEST_F(FileChanges, ArchivesHaveTheChecksumsOfTheirMembers) {
    WriteZipFile(folder.Path("a.zip"), {{"a.p190", Text}});
    P1FileDetails row = Checked(folder.Path("a.zip > a.p190"), Text);
    // With a checksum in the row, this empty time may not count as a change: the next Look expects
    // None.
    row.modified = {};
    // The member moves to second place behind another one, so it must be found by its name and not
    // by its position.
    WriteZipFile(folder.Path("a.zip"), {{"b.p190", "another"}, {"a.p190", Text, false}});
    EXPECT_EQ(Look(row), FileChange::None);
    WriteZipFile(folder.Path("a.zip"), {{"a.p190", OneDigitOff}});
    EXPECT_EQ(Look(row), FileChange::Content);
    // The same text under another name is no match: a missing member gives Unknown, not None.
    WriteZipFile(folder.Path("a.zip"), {{"b.p190", Text}});
    EXPECT_EQ(Look(row), FileChange::Unknown);
}

TEST_F(FileChanges, WithoutAChecksumALaterTimeIsAnotherVersion) {
    const std::string path = folder.Write("a.p190", Text);
    // How much later the file is than the row. Up to 2 s passes as the same time, and so does a
    // distance near that of two time zones: 5 h 45 min less 1 s passes, 1 h and 3 s does not. 26 h
    // is still accepted, 27 h is not. An earlier file is never new content here, however old.
    const struct {
        std::chrono::milliseconds later;
        FileChange change;
    } cases[] = {
        {0s, FileChange::None},
        {2s, FileChange::TimeAlone},
        {-1h, FileChange::TimeAlone},
        {1h + 2s, FileChange::TimeAlone},
        {5h + 45min - 1s, FileChange::TimeAlone},
        {26h, FileChange::TimeAlone},
        {3s, FileChange::Content},
        {1h + 3s, FileChange::Content},
        {27h, FileChange::Content},
        {-10min, FileChange::TimeAlone},
        {-2000h, FileChange::TimeAlone},
    };
    for (const auto &[later, change] : cases) {
        P1FileDetails row = Checked(path, Text);
        row.checkedVersion.reset();
        // The row is moved back instead of the file being moved on. Times are counted in days, so
        // 1 h is 3,600,000 / 86,400,000, a 24th of a day.
        row.modified = App::DateTime(row.modified.Days() - static_cast<double>(later.count()) / 86'400'000);
        EXPECT_EQ(Look(row), change) << later.count();
        // IsSameTime is one-sided: it also holds for a file that is 2000 h earlier than the row,
        // so the order of its arguments matters.
        EXPECT_EQ(IsSameTime(row.modified, StampOf(path).modified), change != FileChange::Content);
    }
}

TEST_F(FileChanges, ACopyIsToldFromAnotherExport) {
    enum class Now { Copy, OtherSPs, OneDigitOff, Longer };
    const auto exported = [](int firstSP, int shots = 12) {
        return Survey::P190Text(Survey::Ruler{.parms = {.shots = shots, .firstSP = firstSP}}.Make());
    };
    const std::string text = exported(1001);
    std::string oneDigitOff = text;
    // Turns the last "67" into "57", which keeps both the size and the shot points.
    oneDigitOff[text.rfind("67")] = '5';
    const std::map<Now, std::string> texts = {{Now::Copy, text},
                                              {Now::OtherSPs, exported(2001)},
                                              {Now::OneDigitOff, oneDigitOff},
                                              {Now::Longer, exported(1001, 13)}};
    constexpr FileChange None = FileChange::None, TimeAlone = FileChange::TimeAlone, Content = FileChange::Content;
    // Without a checksum, times and shot points decide. 777 min is 12 h 57 min, which is not near
    // a quarter of an hour, so the same shot points again are Content. The earlier export is
    // Content in spite of its time, because it starts at 2001 and not at 1001. For a superseded
    // row without a checksum the size alone decides: None for equal sizes, Content for the longer
    // text.
    const struct {
        const char *what;
        Now now;
        std::chrono::minutes later;
        FileChange withChecksum, without, superseded, supersededWithout;
    } cases[] = {
        {"a restored backup", Now::Copy, -777min, TimeAlone, TimeAlone, TimeAlone, None},
        {"a copy with a new time", Now::Copy, 7777min, TimeAlone, Content, TimeAlone, None},
        {"an earlier export of the same size", Now::OtherSPs, -777min, Content, Content, Content, None},
        {"a new export of the same size", Now::OtherSPs, 777min, Content, Content, Content, None},
        {"the same SPs again", Now::OneDigitOff, 777min, Content, Content, Content, None},
        {"a longer export", Now::Longer, 777min, Content, Content, Content, Content},
        {"a longer one put back", Now::Longer, -777min, Content, Content, Content, Content},
    };
    // If the sizes differed, the cases named "of the same size" would pass by size alone and prove
    // nothing about shot points.
    ASSERT_EQ(texts.at(Now::OtherSPs).size(), text.size());
    const std::string path = folder.Write("a.p190", text);
    P1FileDetails checked = Checked(path, text);
    checked.firstSP = 1001;
    checked.lastSP = 1012;
    const auto time = std::filesystem::last_write_time(path);
    for (const auto &each : cases) {
        folder.Write("a.p190", texts.at(each.now));
        std::filesystem::last_write_time(path, time + each.later);
        for (const bool isSuperseded : {false, true}) {
            for (const bool hasChecksum : {true, false}) {
                // A new copy for each combination, since Look may write the new time into the row
                // and so change the next answer.
                P1FileDetails row = checked;
                row.processingStatus = isSuperseded ? P1ProcessingStatus::Superseded : P1ProcessingStatus::QCFound;
                row.checkedVersion = hasChecksum ? row.checkedVersion : std::nullopt;
                EXPECT_EQ(Look(row), isSuperseded ? (hasChecksum ? each.superseded : each.supersededWithout)
                                                  : (hasChecksum ? each.withChecksum : each.without))
                    << each.what << isSuperseded << hasChecksum;
            }
        }
    }
}
