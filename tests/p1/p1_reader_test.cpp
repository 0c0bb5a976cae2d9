/*
 * Exercises the reader where generated files of ordinary shape do not reach: archives, damaged,
 * cut, huge and joined files, gaps in the SPs, and the parts that deliver waypoints and the CRS.
 * Most tests generate a line, turn it into P1/90 or P1/11 text, change some bytes and compare the
 * reader with the line or with a plain forward read. The forward read from first to last shot is
 * the yardstick for jumps. After damage, Failed() has to separate a read error from the regular
 * end of data.
 */
#include "epsg/database/epsg_db.h"
#include "epsg/projections/projection.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "p1/reader/p1_reader.h"
#include "p1/reader/p1_waypoints_manager.h"
#include "tests/support/temp_folder.h"
#include "tests/support/zip_file.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/survey_files.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <filesystem>
#include <optional>
#include <random>
#include <regex>
#include <set>

#include <gtest/gtest.h>

using namespace Domain;

namespace {

// -1 stands for no shot, so that a missing one shows up in a comparison and is not dereferenced.
int SPOf(const P1ShotPtr &shot) { return shot ? shot->GetSPNumber() : -1; }

class P1ReaderTest : public testing::Test {
  protected:
    // Keeps the generated line as the truth for later checks. The returned reference is valid only
    // until the next call or until reader_ is reset.
    IP1Reader &Open(const Survey::LineParms &parms, const Survey::P190Layout &layout = {}) {
        line_ = Survey::MakeLine(parms);
        reader_ = OpenP1Reader({}, folder_.Write("line.p190", Survey::P190Text(line_, layout)));
        return *reader_;
    }

    TempFolder folder_;
    Survey::Line line_;
    // Declared last and therefore destroyed first, before the folder that holds its file.
    std::unique_ptr<IP1Reader> reader_;
};

} // namespace

TEST_F(P1ReaderTest, OpensWhatIsAP1File) {
    std::string reason;
    // An empty path, a folder and a missing file all give a null reader; the reason has to name
    // the path.
    EXPECT_FALSE(OpenP1Reader({}, "", &reason));
    EXPECT_FALSE(OpenP1Reader({}, folder_.Path(), &reason));
    EXPECT_FALSE(OpenP1Reader({}, folder_.Path("missing.p190"), &reason));
    EXPECT_NE(reason.find("missing.p190"), std::string::npos) << reason;

    // An archive stands for its first member, whatever that is called.
    const std::string text = Survey::P190Text(Survey::MakeLine({.shots = 3}));
    WriteZipFile(folder_.Path("survey.zip"), {{"lines/L1001.p190", text}, {"readme.txt", "-"}});
    const auto reader = OpenP1Reader({}, folder_.Path("survey.zip"));
    ASSERT_TRUE(reader);
    EXPECT_EQ(SPOf(reader->GetLastShot(false)), 1003);
    EXPECT_EQ(reader->GetDataFileName(), "lines/L1001.p190");
}

TEST_F(P1ReaderTest, UnpacksNoMoreThanItNeedsForNodes) {
    const Survey::Line line = Survey::MakeLine({.streamers = 2, .groups = 400, .shots = 200});
    for (const auto &[name, text] :
         {std::pair{"L1001.p190", Survey::P190Text(line)}, {"L1001.p111", Survey::P111Text(line)}}) {
        const std::string path = folder_.Path("survey.zip");
        WriteZipFile(path, {{name, text}});
        std::string archive = folder_.Read("survey.zip");
        // Spoils 100 bytes after nine tenths of the archive, so whatever unpacks that far runs
        // into an error.
        std::fill_n(archive.begin() + static_cast<std::ptrdiff_t>(archive.size() * 9 / 10), 100, 'x');
        folder_.Write("survey.zip", archive);

        const auto reader = OpenP1Reader({}, path);
        ASSERT_TRUE(reader);
        // Two streamers of 400 receivers make 800 nodes, and the vessel and others come on top.
        EXPECT_GT(reader->GetNodes().size(), 800U);
        EXPECT_EQ(reader->GetGeneralInfo(false).streamers.GetStreamers().size(), 2U);
        EXPECT_FALSE(reader->Failed()) << reader->ErrorText();
        // Only this call has to unpack up to the damage. It must stay behind the check that
        // nothing has failed so far.
        reader->GetLastShot(false);
        EXPECT_TRUE(reader->Failed());
    }
}

TEST_F(P1ReaderTest, KnowsWhenTheLineWasShot) {
    const Survey::Line line = Survey::MakeLine({.shots = 1, .start = App::DateTime::Encode(2023, 12, 31, 23, 0)});
    const auto epochOf = [&](const std::string &text) {
        // 0 stands for no epoch.
        return OpenP1Reader({}, folder_.Write("line", text))->GetGeneralInfo(false).GetCoordinateEpoch().value_or(0);
    };
    const std::string p190 = Survey::P190Text(line);
    // 31 December is day 365, so 364 of 365 days have passed. The 23 hours of that day do not
    // count; they would add about 0.0026 and break the tolerance.
    EXPECT_NEAR(epochOf(p190), 2023 + 364 / 365.0, 1e-9);
    EXPECT_NEAR(epochOf(Survey::P111Text(line)), 2023 + 364 / 365.0, 1e-9);
    // The year comes from the header, so without that date the shots' own days give no epoch. Ten
    // blanks replace ten characters to keep the columns in place.
    EXPECT_EQ(epochOf(Utils::ReplaceText(p190, "2023-12-31", "          ")), 0);
    // Without shots, as a preplot, the year in the header is what there is.
    EXPECT_EQ(epochOf(p190.substr(0, p190.find("\nV"))), 2023.5);
}

TEST_F(P1ReaderTest, FindsNoShotsInOtherFiles) {
    for (const Survey::NamedText &file : Survey::ForeignFiles()) {
        const auto reader = OpenP1Reader({}, folder_.Write(file.name, file.text));
        // A foreign file may be refused or opened; if opened, it must look empty in every way.
        if (reader) {
            EXPECT_FALSE(reader->GetFirstShot()) << file.name;
            EXPECT_FALSE(reader->GetLastShot(true)) << file.name;
            EXPECT_FALSE(reader->GetShotAtSP(0)) << file.name;
            EXPECT_TRUE(reader->GetNodes().empty()) << file.name;
        }
    }
}

TEST_F(P1ReaderTest, GivesUpSoonOnHugeFilesWithoutLines) {
    for (const char *start : {"", "H0100\n", "OGP,OGP P1,1,1.1,1,2024:05:03,10:00:00,L1001.p111,Maker\n"}) {
        const std::string path = folder_.Write("huge", start);
        // Grows the file to 1 GiB of zero bytes, which contain no line end.
        std::filesystem::resize_file(path, 1 << 30);
        const auto begin = std::chrono::steady_clock::now();
        const auto reader = OpenP1Reader({}, path);
        if (reader) {
            EXPECT_FALSE(reader->GetFirstShot());
            EXPECT_TRUE(reader->GetNodes().empty());
            // The reader has to stop by itself and say so, or an endless line would pass for an
            // empty file.
            EXPECT_TRUE(reader->Failed());
            EXPECT_NE(reader->ErrorText().find("64 MB"), std::string::npos) << reader->ErrorText();
        }
        EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(60));
    }
}

TEST_F(P1ReaderTest, KeepsTheLastShotBeforeALongTail) {
    std::string tail(70 * 1024 * 1024, ' ');
    // Blank lines of 80 characters and a line end, together more than the 64 MB after which the
    // reader gives up elsewhere.
    for (std::size_t end = 80; end < tail.size(); end += 81) {
        tail[end] = '\n';
    }
    const auto reader =
        OpenP1Reader({}, folder_.Write("line.p190", Survey::P190Text(Survey::MakeLine({.shots = 2})) + tail));
    // Asked first, so the last shot has to be found past the tail. Reading from the start must
    // still work afterwards.
    EXPECT_EQ(SPOf(reader->GetLastShot(true)), 1002);
    EXPECT_EQ(SPOf(reader->GetFirstShot()), 1001);
    EXPECT_EQ(SPOf(reader->GetNextShot()), 1002);
}

// Whatever the bytes are: no crash, no endless reading, and first, next and last shot still agree.
TEST_F(P1ReaderTest, GetsThroughDamagedFiles) {
    // The fixed seed makes a failing round come again in the next run.
    std::minstd_rand random(1);
    const std::string texts[] = {
        Survey::P190Text(Survey::MakeLine({.groups = 4, .shots = 6, .smallObjects = true})),
        Survey::P111Text(Survey::MakeLine({.groups = 4, .shots = 6}), {.receiversPerLine = 2, .comments = true})};
    // Line ends, digits, separators and record letters: bytes that change the structure more often
    // than random ones would.
    const std::string favourites = "\n\r 0179-.,&RVSEOFHZ\xff";
    for (int round = 0; round < 500; ++round) {
        std::string damaged = texts[round % 2];
        // One to twenty changes a round: a piece is cut out, a piece is copied to another place,
        // or, in half of the cases, one byte is overwritten. The texts must be longer than 20
        // times 199 bytes, since an empty one would mean a remainder by 0.
        for (int i = random() % 20; i >= 0; --i) {
            const std::size_t at = random() % damaged.size();
            switch (random() % 4) {
            case 0:
                damaged.erase(at, random() % 200);
                break;
            case 1:
                damaged.insert(at, damaged.substr(random() % damaged.size(), random() % 200));
                break;
            default:
                damaged[at] = favourites[random() % favourites.size()];
            }
        }
        P1ReaderParms parms;
        // The format alternates with every round and these settings with every second, so both
        // formats meet both settings.
        parms.AllowShortLines = round % 4 < 2;
        parms.AllowWaypointsAfterHeader = round % 4 < 2;
        const auto reader = OpenP1Reader(parms, folder_.Write("damaged.p190", damaged));
        if (!reader) {
            continue;
        }
        // Both are called before any shot is read, so whatever they leave behind in the reader
        // affects the forward read below.
        reader->GetNodes();
        reader->GetJoinedWaypoints();
        if (round % 3 == 0) {
            reader->StartFormatChecking({});
            reader->GetHeaderRecords();
        }
        std::vector<std::int64_t> starts;
        for (P1ShotPtr shot = reader->GetFirstShot(); shot; shot = reader->GetNextShot()) {
            starts.push_back(shot->GetFilePosition());
        }
        reader->StopFormatChecking();
        const P1ShotPtr last = reader->GetLastShot(true);
        if (last) {
            // The last shot need not be the last of the forward read, as damage may look like a
            // second line, but it must be one of those found there.
            EXPECT_TRUE(std::ranges::count(starts, last->GetFilePosition())) << "round " << round;
        }
        // The SPs of the six shots and one beyond at either end. A jump may find nothing, but not
        // a shot that reading forward does not know.
        for (int sp = 1000; sp < 1008; ++sp) {
            const P1ShotPtr shot = reader->GetShotAtSP(sp);
            EXPECT_TRUE(!shot || std::ranges::count(starts, shot->GetFilePosition())) << "round " << round;
        }
        // Nothing is expected of the result; it only has to return.
        reader->StepShots(1002, -2);
    }
}

// A file that was cut off at any byte has no number that the whole one lacks.
TEST_F(P1ReaderTest, TakesNoNumberFromWhatIsLeftOfIt) {
    const Survey::Line line = Survey::MakeLine({.streamers = 1, .groups = 3, .shots = 4});
    // Collects each number as text, together with SP and node. A missing value gives an empty
    // string, so that it differs from a wrong one: a depth of 12.3 cut to 12 would appear as a new
    // entry.
    const auto values = [&](const std::string &text) {
        std::set<std::string> all;
        // Short lines have to be allowed, or the cut last line might be dropped before its numbers
        // are looked at.
        reader_ = OpenP1Reader({.AllowShortLines = true}, folder_.Write("cut", text));
        for (P1ShotPtr shot = reader_->GetFirstShot(); shot; shot = reader_->GetNextShot()) {
            for (const P1Record &record : shot->GetRecords()) {
                const std::string node = std::to_string(shot->GetSPNumber()) + record.GetKeyText();
                const bool hasGrid = record.HasGrid() && record.easting != 0;
                all.insert(hasGrid ? Utils::StrFormat("%s %.2f %.2f", node.c_str(), record.easting, record.northing)
                                   : "");
                all.insert(record.hasBlankDepth ? "" : Utils::StrFormat("%s depth %.2f", node.c_str(), record.depth));
                all.insert(record.time.IsNone() ? "" : Utils::StrFormat("%s %.7f", node.c_str(), record.time.Days()));
            }
        }
        return all;
    };
    const struct {
        std::string text;
        std::size_t step;
    } cases[] = {
        {Survey::P190Text(line, {.eofRecord = false}), 1},
        {Survey::P190Text(line, {.lineEnd = "", .eofRecord = false}), 1},
        {Survey::P190Text(line, {.trimmed = true, .eofRecord = false}), 1},
        {std::regex_replace(Survey::P190Text(line, {.eofRecord = false}), std::regex("(R.{78}).\n"), "$1\n"), 1},
        {Survey::P111Text(line), 3}};
    for (const auto &[text, step] : cases) {
        std::set<std::string> whole = values(text);
        // Missing values are fine in a cut file even if the whole one has none.
        whole.insert("");
        // Tries the cuts within the last 400 bytes, so the text must be longer than that. A step
        // of 3 checks only every third cut.
        for (std::size_t size = text.size() - 400; size < text.size(); size += step) {
            // includes() needs both ranges sorted, which std::set provides.
            const std::set<std::string> found = values(text.substr(0, size));
            ASSERT_TRUE(std::ranges::includes(whole, found)) << text.substr(size - 30, 30);
        }
    }
}

TEST_F(P1ReaderTest, TellsADamagedArchiveFromTheEndOfTheLine) {
    const std::string text = Survey::P190Text(Survey::MakeLine({.groups = 200, .shots = 300}));
    WriteZipFile(folder_.Path("line.zip"), {{"line.p190", text}});
    std::string bytes = folder_.Read("line.zip");
    // Overwrites 1000 bytes in the middle and keeps the length, so the rest of the archive stays
    // where it was.
    bytes.replace(bytes.size() / 2, 1000, 1000, '\xff');
    const auto reader = OpenP1Reader({}, folder_.Write("line.zip", bytes));
    ASSERT_TRUE(reader);
    int count = 0;
    for (P1ShotPtr shot = reader->GetFirstShot(); shot; shot = reader->GetNextShot()) {
        ++count;
    }
    // The loop ends as it would at the end of a line. Only Failed() and the error text tell that
    // shots are missing.
    EXPECT_LT(count, 300);
    EXPECT_TRUE(reader->Failed());
    EXPECT_NE(reader->ErrorText().find("line.zip"), std::string::npos) << reader->ErrorText();
}

// Over several blocks of the file, where shots are searched for.
TEST_F(P1ReaderTest, JumpsAboutInLargeFiles) {
    for (const int direction : {1, -1}) {
        const Survey::Line line = Survey::MakeLine(
            {.groups = 60, .shots = 1500, .firstSP = 5000, .spStep = direction, .missingSPs = {5000 + direction * 7}});
        for (const std::string &text :
             {Survey::P190Text(line), Survey::P190Text(line, {.lineEnd = ""}), Survey::P111Text(line)}) {
            const std::string path = folder_.Write("line", text);
            // This reader goes through the whole file and notes where each shot begins.
            reader_ = OpenP1Reader({}, path);
            std::vector<std::pair<std::int64_t, int>> places;
            for (P1ShotPtr shot = reader_->GetFirstShot(); shot; shot = reader_->GetNextShot()) {
                places.emplace_back(shot->GetFilePosition(), shot->GetRecords().front().lineNumber);
            }
            ASSERT_EQ(places.size(), line.shots.size());
            // A new reader, so the jumps cannot use anything learned on the way through.
            reader_ = OpenP1Reader({}, path);
            for (std::size_t i = 0; i < 200; ++i) {
                // Goes 641 shots on each time and starts over from the front when past the end: 0,
                // 641, 1282 and then back to about 423.
                const std::size_t index = i * 641 % places.size(); // far from one another
                const P1ShotPtr shot = reader_->GetShotAtSP(line.shots[index].sp);
                ASSERT_TRUE(shot) << line.shots[index].sp;
                ASSERT_EQ(SPOf(shot), line.shots[index].sp);
                // The line number must match too, although a jump does not read all the lines
                // before it.
                ASSERT_EQ(std::pair(shot->GetFilePosition(), shot->GetRecords().front().lineNumber), places[index]);
            }
            // A missing SP must not yield its neighbour.
            EXPECT_FALSE(reader_->GetShotAtSP(5000 + direction * 7));
            EXPECT_EQ(reader_->GetShotStartPosition(5000 + direction), places[1].first);
            // A shot ends where the next one starts. For an SP that is not there the answer is -1.
            EXPECT_EQ(reader_->GetShotEndPosition(5000 + direction), places[2].first);
            EXPECT_EQ(reader_->GetShotEndPosition(0), -1);
        }
    }
}

TEST_F(P1ReaderTest, StepsOverGapsInTheLinesDirection) {
    for (const int direction : {1, -1}) {
        std::vector<int> missing;
        // Counts along the line, so the same expectations serve rising and falling SPs.
        const auto sp = [&](int offset) { return 2000 + direction * offset; };
        // Leaves the offsets 0, 1, 5, 20 and everything from 25 on.
        for (int offset = 2; offset < 25; ++offset) {
            if (offset != 5 && offset != 20) {
                missing.push_back(sp(offset));
            }
        }
        Open({.shots = 30, .firstSP = sp(0), .spStep = direction, .missingSPs = missing});
        EXPECT_EQ(SPOf(reader_->StepShots(sp(0), 0)), sp(0));
        // Steps count the shots that exist: from 0 to 1, then over the gap to 5.
        EXPECT_EQ(SPOf(reader_->StepShots(sp(0), 2)), sp(5));
        // The third step would have to go from 5 to 20.
        EXPECT_EQ(SPOf(reader_->StepShots(sp(0), 3)), -1) << "the gap is too wide";
        // Back over 26 and 25 to 20, a gap of 5 that can still be crossed.
        EXPECT_EQ(SPOf(reader_->StepShots(sp(27), -3)), sp(20));
        // Here the number limits how many SPs are tried beyond the start: 3, 4 and 5 with a limit
        // of 2, but only 3 and 4 with 1.
        EXPECT_EQ(SPOf(reader_->FindShotForward(sp(3), 2)), sp(5));
        EXPECT_EQ(SPOf(reader_->FindShotForward(sp(3), 1)), -1);
        // A negative limit finds nothing, not even the shot at the start itself.
        EXPECT_EQ(SPOf(reader_->FindShotForward(sp(5), -1)), -1);
        EXPECT_EQ(SPOf(reader_->FindShotBackward(sp(4), 10)), sp(1));
    }
}

TEST_F(P1ReaderTest, TellsWhereReceiverNumbersBegin) {
    Open({.shots = 2});
    bool reversed = true;
    // The return value says whether there is an answer, the second argument what it is. It starts
    // as true so that the expected false must have been written.
    EXPECT_TRUE(reader_->IsReceiverNumberingReversed(2, reversed));
    EXPECT_FALSE(reversed);
    EXPECT_FALSE(reader_->IsReceiverNumberingReversed(3, reversed)) << "there is no such streamer";

    // The same with receiver 1 at the tail.
    std::string text = Survey::P190Text(line_);
    for (std::size_t line = text.find("\nR"); line != std::string::npos; line = text.find("\nR", line + 1)) {
        // A receiver line holds three groups of 26 characters, each starting with the number in
        // four columns. With 12 receivers to a streamer, 13 minus the number turns 1 into 12 and
        // 12 into 1. Each group must be filled, since stoi throws on blanks.
        for (std::size_t number = line + 2; number < line + 80; number += 26) {
            const int receiver = 13 - std::stoi(text.substr(number, 4));
            text.replace(number, 4, (receiver < 10 ? "   " : "  ") + std::to_string(receiver));
        }
    }
    const auto reader = OpenP1Reader({}, folder_.Write("tail.p190", text));
    EXPECT_TRUE(reader->IsReceiverNumberingReversed(2, reversed));
    EXPECT_TRUE(reversed);
}

// Northings of 10,000,000 and more lack their first digit. Those near 5,000,000 are what they are.
TEST_F(P1ReaderTest, CompletesOnlyNorthingsBeyondTheEquator) {
    for (const double northing : {1500300.0, 5000300.0, 9999900.0, 10000300.0}) {
        // Values on both sides of 10,000,000: 10000300.0 does not fit the nine columns of the
        // field, 9999900.0 just does.
        Open({.shots = 100, .grid = {.south = true, .northing = northing}});
        P1ShotPtr shot = reader_->GetFirstShot();
        for (const Survey::Shot &truth : line_.shots) {
            for (std::size_t i = 0; i < truth.positions.size(); ++i) {
                ASSERT_EQ(shot->GetRecords().at(i).northing, truth.positions[i].northing) << truth.sp << ' ' << i;
            }
            shot = reader_->GetNextShot();
        }
    }
}

TEST_F(P1ReaderTest, ChangesNoNorthingOfNorthernZones) {
    Open({.shots = 1});
    std::string text = Survey::P190Text(line_);
    // From the line feed on there are the letter, four columns of receiver number and nine of
    // easting, so the first receiver's northing starts at 15. The new value fills the nine columns
    // exactly.
    text.replace(text.find("\nR") + 15, 9, "1234567.8");
    const auto reader = OpenP1Reader({}, folder_.Write("typo.p190", text));
    const auto &records = reader->GetFirstShot()->GetRecords();
    // An odd value in a northern zone is passed on as it stands, with nothing added to it.
    EXPECT_EQ(std::ranges::find_if(records, &P1Record::IsReceiver)->northing, 1234567.8);
}

TEST_F(P1ReaderTest, NoticesThatTheFileHasChanged) {
    Open({.shots = 2});
    EXPECT_FALSE(reader_->HasFileChanged());
    const auto path = folder_.Path("line.p190");
    // Moves the time by whole seconds, as a file system may store it too coarsely to show a quick
    // rewrite.
    std::filesystem::last_write_time(path, std::filesystem::last_write_time(path) + std::chrono::seconds(10));
    EXPECT_TRUE(reader_->HasFileChanged());
    // Asking also takes note of the new time, so one change is reported once.
    EXPECT_FALSE(reader_->HasFileChanged());
}

TEST_F(P1ReaderTest, CutsTheSequenceNumberOutOfTheLineName) {
    Open({.shots = 2, .names = {"L1001P1234"}});
    bool fromHeader = true;
    // The digit right after the P is not part of the number: 1234 gives 234. It comes from the
    // line name, hence fromHeader turns false.
    EXPECT_EQ(reader_->FindSequenceNumber({}, fromHeader), 234);
    EXPECT_FALSE(fromHeader);
}

TEST_F(P1ReaderTest, SearchesNodesAnewWhenMoreShotsCount) {
    Open({.shots = 30});
    const std::size_t count = reader_->GetNodes().size();
    P1ReaderParms parms;
    parms.NumShotsForNodeSearch = 20;
    reader_->SetParms(parms);
    // Each shot has the same nodes, so searching more of them must neither add nor repeat any.
    EXPECT_EQ(reader_->GetNodes().size(), count);

    const std::string text = reader_->WriteNodesText(folder_.Path("nodes.txt"), true);
    // One line for each node and one more.
    EXPECT_EQ(std::ranges::count(text, '\n'), static_cast<int>(count) + 1);
    EXPECT_EQ(folder_.Read("nodes.txt"), text);
}

TEST_F(P1ReaderTest, TakesWaypointsFromTheChosenSource) {
    class Preplot : public IPreplotLines {
      public:
        bool FindLine(const std::string &lineNumber, std::vector<App::Coord2D> &points) override {
            // Fills the points even for a line it does not know, so the manager has to go by the
            // return value.
            points = {{1, 2}, {3, 4}};
            return lineNumber == "1001";
        }
    } preplot;
    Open({.shots = 20});
    const Survey::Position &first = line_.shots.front().Vessel();
    const Survey::Position &last = line_.shots.back().Vessel();
    const std::vector<P1Waypoint> fromRecords = {{first.easting, first.northing}, {last.easting, last.northing}};
    const std::vector<P1Waypoint> fromHeader = {{first.easting, first.northing, 1}, {last.easting, last.northing, 2}};

    // The first two numbers choose the part of the line name to look up. Only 2 and 4 yield the
    // 1001 that the preplot knows; with 1 and 4 the points come from the header instead.
    P1WaypointsManager manager(&preplot, {2, 4, false});
    EXPECT_EQ(manager.GetAllWaypoints(*reader_, true).fromRecords.waypoints, fromRecords);
    // Without the flag only one of the two points is there.
    EXPECT_EQ(manager.GetAllWaypoints(*reader_, false).fromRecords.waypoints.size(), 1u);
    EXPECT_EQ(manager.GetPreplotWaypoints(*reader_), (std::vector<P1Waypoint>{{1, 2, 1}, {3, 4, 2}}));
    P1WaypointsManager otherLine(&preplot, {1, 4, false});
    EXPECT_EQ(otherLine.GetPreplotWaypoints(*reader_), fromHeader);

    WaypointParms parms;
    parms.source = WaypointSource::UserDefined;
    // No user-defined points are given and falling back is not allowed, so the result is empty and
    // the chosen source stays.
    EXPECT_TRUE(manager.GetLineWaypoints(parms, *reader_, true, false).waypoints.empty());
    EXPECT_EQ(parms.source, WaypointSource::UserDefined);
    // With the fallback allowed, parms is changed as well: its source becomes the one that was
    // really used.
    const P1Waypoints fallback = manager.GetLineWaypoints(parms, *reader_, true, true);
    EXPECT_EQ(fallback.waypoints, fromRecords);
    EXPECT_EQ(fallback.source, WaypointSource::FirstAndLastRecords);
    EXPECT_EQ(parms.source, WaypointSource::FirstAndLastRecords);
    EXPECT_EQ(manager.GetWarnings().size(), 2u);
}

TEST_F(P1ReaderTest, GivesTheHeadersCRS) {
    // The generator's default grid, a southern zone, and one in US survey feet with whole numbers.
    for (const Survey::Grid &grid : {Survey::Grid{}, Survey::Grid{.zone = 23, .south = true, .northing = 7654321},
                                     Survey::Grid{.unit = 1200.0 / 3937, .decimals = 0}}) {
        IP1Reader &reader = Open({.shots = 3, .grid = grid});
        const int code = reader.GetProjectedCRSCode();
        // Outlives the reader.
        const std::shared_ptr<EPSG::EPSG_DB> database = reader.ReleaseEPSGDB();
        ASSERT_TRUE(database);
        // The reader still points to the same database after handing it over.
        EXPECT_EQ(database.get(), reader.GetEPSGDB());
        // Also ends the life of the reference above; only the database may be used from here on.
        reader_.reset();

        const EPSG::CoordRefSys *const crs = database->DAO<EPSG::CoordRefSys>().GetByCode(code);
        ASSERT_TRUE(crs && crs->baseCRS);
        // EPSG code 4326 is WGS 84.
        EXPECT_EQ(crs->baseCRS->code, 4326);
        std::string errorText;
        const auto projection = EPSG::CreateProjection(crs, errorText);
        ASSERT_TRUE(projection) << errorText;
        const Survey::Position &vessel = line_.shots[0].Vessel();
        const Survey::LatLon place = Survey::ToLatLon(grid, vessel.easting, vessel.northing);
        double easting = 0;
        double northing = 0;
        // The CRS is tested by use: the vessel's angles, projected with it, must give the vessel's
        // grid position within 0.005.
        ASSERT_TRUE(projection->GeographicToGrid(place.latitude, place.longitude, easting, northing));
        EXPECT_NEAR(easting, vessel.easting, 0.005);
        EXPECT_NEAR(northing, vessel.northing, 0.005);
    }
    const std::string text = Survey::P190Text(Survey::MakeLine({.shots = 3}));
    // Starts at the first vessel record, so there is no header to take a CRS from.
    const auto reader = OpenP1Reader({}, folder_.Write("bare.p190", text.substr(text.find("\nV") + 1)));
    ASSERT_TRUE(reader);
    EXPECT_EQ(reader->GetEPSGDB(), nullptr);
    EXPECT_EQ(reader->GetProjectedCRSCode(), 0);
}

TEST_F(P1ReaderTest, NoticesWhereJoinedFilesGoOnInAnotherCRS) {
    const Survey::Line north = Survey::MakeLine({.shots = 3});
    const Survey::Line other =
        Survey::MakeLine({.shots = 3, .names = {"OTHER"}, .firstSP = 2001, .grid = {.zone = 32}});
    const Survey::Line same = Survey::MakeLine({.shots = 3, .names = {"SAME"}, .firstSP = 2001});
    // Reads to the end either from the first shot or from a jump to the given SP. Looking at the
    // reader's verdict makes sense only after that.
    const auto read = [this](const std::string &text, std::optional<int> sp) {
        const auto reader = OpenP1Reader({}, folder_.Write("joined", text));
        for (P1ShotPtr shot = sp ? reader->GetShotAtSP(*sp) : reader->GetFirstShot(); shot;) {
            shot = reader->GetNextShot();
        }
        return std::pair{reader->HasFaultyPositions(), reader->GetSkippedLinesText()};
    };
    const auto check = [&](const std::string &first, const std::string &inOther, const std::string &inSame) {
        // The number of the first line of the second file. This holds because the first text ends
        // with a line feed.
        const std::string line = std::to_string(std::ranges::count(first, '\n') + 1);
        // SP 2002 lies in the second file only, so the jump passes over the second header; the
        // change must be noticed all the same.
        for (const std::optional<int> sp : {std::optional<int>(), std::optional(2002)}) {
            const auto [isFaulty, text] = read(first + inOther, sp);
            EXPECT_TRUE(isFaulty);
            EXPECT_NE(text.find("From line " + line + " on, the positions are in another CRS"), text.npos) << text;
            // A second header with the same CRS is no reason for a complaint.
            EXPECT_FALSE(read(first + inSame, sp).first);
        }
    };
    check(Survey::P190Text(north), Survey::P190Text(other), Survey::P190Text(same));
    check(Survey::P111Text(north), Survey::P111Text(other), Survey::P111Text(same));
}
