/*
 * Writes P1/11 survey files as text, opens them with the P1 reader and compares shots, records,
 * nodes, header data and messages with what the text says. Most tests share one route: the fixture
 * generates a sound file of five shots from a synthetic survey line, the test edits that text, and
 * Open writes it to a temporary folder and gives a new reader for it. Edits pile up in the text,
 * so a test with several cases restores a saved copy before each. Two tests outside the fixture
 * run over a set of generated survey files instead.
 */
#include "epsg/epsg_module_data.h"
#include "epsg/projections/projection.h"
#include "foundation/app_constants.h"
#include "foundation/text/string_utils.h"
#include "p1/reader/p1_reader.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/survey_files.h"
#include "tests/survey/utm.h"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

#include <gtest/gtest.h>

using namespace Domain;

namespace {

// Of SP 1001.
std::string PositionLine(int object, const std::string &name = "X") {
    // The line has 27 fields, the last being 12.5. Tests find the time, the shot point columns,
    // "60.5,3.1" and the run of ten commas by their text and overwrite them by length, so a change
    // of these literals must be carried over to the lengths there.
    return "P1,0,L1001P1001,L1001,1001,1001,1,2024:05:01:01:02:03," + std::to_string(object) + "," + name +
           ",1,,505000.5,6707000.5,,60.5,3.1,,,,,,,,,,12.5\n";
}

// Puts a type and its numbers into one string, such as "Tailbuoy 1 0 1 4", so that a single
// comparison covers them all and a failure shows which one differs.
std::string NodeText(NodeType type, const P1NodeNumbers &numbers) {
    std::string text(NodeTypeName(type));
    for (const int number : {numbers.vesselNumber, numbers.sourceNumber, numbers.streamerNumber, numbers.nodeNumber}) {
        text += ' ' + std::to_string(number);
    }
    return text;
}

// Each test gets its own fixture, so edits of the text don't reach other tests. The usual order is
// to edit the text, call Open, then read through the returned reader or reader_, which are the
// same object.
class P111ReaderTest : public testing::Test {
  protected:
    // What must stand in the file becomes something else, everywhere.
    void Replace(const std::string &part, const std::string &by) {
        // An absent text fails the test, since the file would otherwise stay as it was and the
        // test would check nothing. ASSERT leaves just this helper, so the calling test goes on.
        ASSERT_NE(text_.find(part), std::string::npos) << part;
        // The search goes on behind the inserted text. Replacing "\n" by ",\n" at position 10
        // continues at 12; from 10 it would find the same line break again without end.
        for (std::size_t at = text_.find(part); at != std::string::npos; at = text_.find(part, at + by.size())) {
            text_.replace(at, part.size(), by);
        }
    }
    void InsertBefore(const std::string &place, const std::string &lines) {
        // The line break in front makes the place match at the start of a line, and the first such
        // line is taken. The very first line of the file can't be found this way. The inserted
        // lines must bring their own line breaks.
        const std::size_t at = text_.find("\n" + place);
        ASSERT_NE(at, std::string::npos) << place;
        text_.insert(at + 1, lines);
    }
    IP1Reader &Open(const P1ReaderParms &parms = {}) {
        // Each call overwrites the same file and replaces the reader, so references to an earlier
        // reader, or to what it owns, end here. Settings made on the earlier reader are gone too
        // and must be made again.
        reader_ = OpenP1Reader(parms, folder_.Write("line.p111", text_));
        return *reader_;
    }
    // Of the record with that object.
    const P1Record &Find(const P1ShotPtr &shot, int object) {
        const auto &records = shot->GetRecords();
        const auto found = std::ranges::find(records, object, &P1Record::objectReference);
        // ASSERT can't be used in a function that returns a value. So a missing object is reported
        // here and the first record returned, which needs a shot with at least one record.
        EXPECT_NE(found, records.end()) << object;
        return found == records.end() ? records.front() : *found;
    }

    TempFolder folder_;
    // Must be declared before the text, which is generated from it when the fixture is built.
    // Tests take their expected sizes and coordinates from this line, so both must describe the
    // same survey.
    Survey::Line line_ = Survey::MakeLine({.groups = 4, .shots = 5});
    std::string text_ = Survey::P111Text(line_);
    // Being the last member, the reader is destroyed first, before the folder that holds its file.
    std::unique_ptr<IP1Reader> reader_;
};

} // namespace

TEST(P111Header, OfEachVersionIsWithoutFindings) {
    const TempFolder folder;
    for (const Survey::File &file : Survey::P111Files()) {
        const auto reader = OpenP1Reader({}, file.Write(folder.Path()));
        for (const P1HeaderRecord &record : reader->GetHeaderRecords()) {
            if (file.name == "careless" && record.lineNumber == 2) {
                continue; // a name that is no ASCII
            }
            for (const std::string &message : record.messages) {
                ADD_FAILURE() << file.name << ", line " << record.lineNumber << ", " << record.text << ": " << message;
            }
        }
    }
}

TEST_F(P111ReaderTest, KeepsEveryHeaderLine) {
    InsertBefore("H1,0,0,0", "HX,1,2,unheard of\n");
    const auto &records = Open().GetHeaderRecords();
    std::string copy;
    for (const P1HeaderRecord &record : records) {
        copy += record.text + "\n";
        EXPECT_EQ(record.messages.empty(), !record.text.starts_with("HX")) << record.text;
    }
    // The header lines joined in order, followed directly by "P1,", must be the beginning of the
    // file. That proves at once that none is missing, changed or out of order and that the header
    // ends at the first position.
    EXPECT_TRUE(text_.starts_with(copy + "P1,"));
    // Holds if line numbers start at 1 and no header line is left out.
    EXPECT_EQ(records.back().lineNumber, static_cast<int>(records.size()));
}

// Editors begin files with a byte order mark, spreadsheets fill all lines up to the longest.
TEST_F(P111ReaderTest, ReadsFilesThatOtherProgramsHaveSaved) {
    const auto positions = [this] {
        std::vector<std::array<double, 4>> all;
        for (P1ShotPtr shot = Open().GetFirstShot(); shot; shot = reader_->GetNextShot()) {
            for (const P1Record &record : shot->GetRecords()) {
                all.push_back(
                    {record.sp, static_cast<double>(record.GetReceiverNumber()), record.easting, record.depth});
            }
        }
        return all;
    };
    const auto expected = positions();
    const std::string original = text_;
    for (const int commas : {0, 1, 7, 25}) {
        // Without this the commas of one pass would be added to those of the pass before, and the
        // file would collect several byte order marks.
        text_ = original;
        Replace("\n", std::string(static_cast<std::size_t>(commas), ',') + "\n");
        text_.insert(0, "\xEF\xBB\xBF");
        EXPECT_EQ(positions(), expected) << commas;
        EXPECT_EQ(reader_->GetSkippedLinesText(), "") << commas;
        EXPECT_TRUE(reader_->GetHeaderRecords().front().text.starts_with("OGP,"));
    }
}

// Objects towed by the streamer with number 11, by the vessel, and by each other.
TEST_F(P111ReaderTest, GivesNodesAndRecordsTheSameIdentity) {
    // The numbers come from the names: F3 gives 3, "Gun 1-2" gives 12, and SP, without a digit,
    // gives 1. Behind a streamer, a negative or blank second offset makes a Tailbuoy with the
    // streamer's number, while +20 makes a Float with streamer 0. Object 504 is towed by buoy 501
    // and gets streamer 1 through it. Objects 505 and 506 tow each other, so following the towing
    // must end without a streamer.
    const struct {
        const char *definition;
        const char *node; // type, vessel, source, streamer, number
    } cases[] = {
        {"Buoy,501,F1,10,Float,,,11,,,", "Tailbuoy 1 0 1 1"}, // mostly nobody measures how far behind
        {"Float,502,F2,10,Float,,,1,0,-5,0", "Float 1 0 0 2"},
        {"Lead-in float,503,F3,10,Float,,,11,0,20,0", "Float 1 0 0 3"},
        {"Second buoy,504,F4,10,Float,,,501,0,-150,0", "Tailbuoy 1 0 1 4"},
        {"First of a circle,505,F5,10,Float,,,506,0,-1,0", "Float 1 0 0 5"},
        {"Second of a circle,506,F6,10,Float,,,505,0,-1,0", "Float 1 0 0 6"},
        {"Outer string,507,Gun 1-2,9,Gun String,,,3,0,0,0", "Gun String 1 0 0 12"},
        {"Inner string,508,Gun 1-3,9,Gun String,,,3,0,0,0", "Gun String 1 0 0 13"},
        {"Seabed node,509,N7,3,Node,,,,0,0,0", "Other 1 0 0 7"},
        {"Spreader,510,SP,21,Spreader,,,1,0,0,0", "UserDefined 1 0 0 1"},
        {"Small source,511,A3,37,AIR GUN SOURCE,,,1,0,0,0", "Source 1 3 0 3"},
    };
    std::string definitions;
    std::string positions;
    // Positions are numbered from 501 upwards in the order of the cases, so these must stay sorted
    // by the object number in their definitions, without gaps.
    int object = 501;
    for (const auto &[definition, node] : cases) {
        definitions += std::string("HC,2,3,0,") + definition + ",Centre,,,\n";
        positions += PositionLine(object++);
    }
    InsertBefore("H1,0,0,0", definitions);
    InsertBefore("P1,", positions);
    const std::vector<P1Node> nodes = Open().GetNodes();
    const P1NodeRegistry registry(nodes);
    const P1ShotPtr shot = reader_->GetFirstShot();
    object = 501;
    for (const auto &[definition, text] : cases) {
        const P1Record &record = Find(shot, object);
        // Moves on to the next object, so the record of the current one has to be fetched before.
        const auto node = std::ranges::find(nodes, object++, &P1Node::objectReference);
        ASSERT_NE(node, nodes.end()) << definition;
        EXPECT_EQ(NodeText(record.nodeType, record.numbers), text) << definition;
        EXPECT_EQ(NodeText(node->type, node->attributes), text) << definition;
        EXPECT_EQ(record.GetShortName(), node->GetShortName());
        EXPECT_EQ(registry.GetNodeIndex(record), node - nodes.begin()) << definition;
    }
    // Covers the survey's own vessel, sources and receivers as well: no record may have an
    // identity that the node list lacks.
    for (const P1Record &record : shot->GetRecords()) {
        EXPECT_GE(registry.GetNodeIndex(record), 0) << record.GetRecordIdText();
    }
}

// Their receivers have no other name.
TEST_F(P111ReaderTest, TellsStreamersWithoutNumbersApart) {
    // The new names hold no digit to take a number from, so the object references 11 and 12 have
    // to serve as streamer numbers.
    Replace(",S01,", ",Port,");
    Replace(",S02,", ",Starboard,");
    const auto streamers = Open().GetGeneralInfo(true).streamers;
    EXPECT_EQ(streamers.Count(), 2);
    EXPECT_TRUE(streamers.HasStreamer(11) && streamers.HasStreamer(12));
    EXPECT_EQ(Find(reader_->GetFirstShot(), 12).GetStreamerNumber(), 12);
}

TEST_F(P111ReaderTest, ReadsAnglesOfAllNotations) {
    // Type 21 reads "-60 30.5" as degrees and minutes, and the sign covers both: -60.50833. Type
    // 23 gives 60 + 30/60 + 36/3600 = 60.51. In type 28 the digits behind the point are minutes,
    // so 60.3030 is 60 degrees 30.30 minutes, or 60.505. Types 29 and 30 are degrees, minutes and
    // seconds without separators, here both 60.508333.
    const struct {
        int dataType;
        const char *latitude;
        double degrees;
    } cases[] = {{2, "-60.5", -60.5},
                 {21, "-60 30.5", -(60 + 30.5 / 60)},
                 {23, "60 30 36", 60.51},
                 {25, "S 60.5", -60.5},
                 {28, "60.3030", 60 + 30.3 / 60},
                 {29, "60.303000", 60 + 30 / 60.0 + 30 / 3600.0},
                 {30, "603030.0", 60 + 30 / 60.0 + 30 / 3600.0}};
    const std::string original = text_;
    for (const auto &[dataType, latitude, degrees] : cases) {
        text_ = original;
        Replace("3,degree,angle,2,", "3,degree,angle," + std::to_string(dataType) + ",");
        std::string line = PositionLine(1);
        // Changes just the notation with a letter, "S 60.5" to "W 60.5". In the other cases both
        // columns hold the same text, and the swapped columns below are not tested.
        const std::string longitude = Utils::ReplaceText(latitude, "S", "W");
        line.replace(line.find("60.5,3.1"), 8, latitude + ("," + longitude));
        InsertBefore("P1,", line);
        const P1Record &record = Find(Open().GetFirstShot(), 1);
        EXPECT_NEAR(record.latitude, degrees * App::DegToRad, 1e-12) << latitude;
        EXPECT_TRUE(record.hasGeographic);
        if (longitude != latitude) { // the letter of the other axis
            Replace(latitude + ("," + longitude), longitude + "," + latitude);
            EXPECT_FALSE(Find(Open().GetFirstShot(), 1).hasGeographic);
        }
    }
}

TEST_F(P111ReaderTest, FindsTheGridInEitherPosition) {
    // The first position of a receiver now refers to system 2, code 4326, and the second to system
    // 1, code 32631. The grid coordinates thus stand in the second group of the line, and the
    // reader must go by the definition, not by the place.
    Replace("Receiver Record Type Definition,1,4,4,2,", "Receiver Record Type Definition,1,4,2,1,");
    InsertBefore("P1,", "R1,0,L1,,1001,,1,2024:05:01:01:02:03,11,S01,1,1,60.5,3.1,8.5,505000.5,6707000.5,,,,,,,,,,,2,"
                        "60.6,3.2,8.6,,,,,,\n");
    const P1ShotPtr shot = Open().GetFirstShot();
    const P1Record &first = shot->GetRecords()[0];
    const P1Record &second = shot->GetRecords()[1];
    EXPECT_EQ(first.easting, 505000.5);
    EXPECT_EQ(first.northing, 6707000.5);
    EXPECT_EQ(first.depth, 8.5);
    EXPECT_DOUBLE_EQ(first.latitude, 60.5 * App::DegToRad);
    EXPECT_EQ(second.easting, NoValue) << "further receivers have the first position only";
    EXPECT_DOUBLE_EQ(second.latitude, 60.6 * App::DegToRad);
    EXPECT_EQ(second.depth, 8.6);
}

TEST_F(P111ReaderTest, ReadsTimesOfAllSystems) {
    // 90000 seconds are 25 hours, so they end on 2 January. Type 10 counts days from the reference
    // date: 3 days and 12 hours after 1 January is noon on the 4th. Without a reference date,
    // seconds count from 1899-12-30. Fractions are cut, not rounded, so .123999 becomes .123. Day
    // 366 is 31 December, as 2024 is a leap year.
    const struct {
        int dataType;
        const char *referenceDate; // blank: not relative
        const char *text;
        const char *time;
    } cases[] = {{2, "", "3600.25", "1899-12-30 01:00:00.250"},
                 {1, "2024:01:01", "90000", "2024-01-02 01:00:00.000"},
                 {10, "2024:01:01", "3:12:00:01.5", "2024-01-04 12:00:01.500"},
                 {11, "", "2024:05:01:01:02:03.123999", "2024-05-01 01:02:03.123"},
                 {12, "", "2024:366:23:59:59", "2024-12-31 23:59:59.000"}};
    const std::string original = text_;
    for (const auto &[dataType, referenceDate, text, time] : cases) {
        text_ = original;
        const std::string flag = *referenceDate ? "1," : "0,";
        Replace("6,date and time,time,11,", "6,date and time,time," + std::to_string(dataType) + ",");
        Replace("System,1,1,0,UTC,0,,6", "System,1,1,0,UTC," + flag + referenceDate + ",6");
        std::string line = PositionLine(1);
        line.replace(line.find("2024:05:01:01:02:03"), 19, text);
        InsertBefore("P1,", line);
        EXPECT_EQ(Find(Open().GetFirstShot(), 1).time.ToTextWithMilliseconds(), time) << text;
    }
}

TEST_F(P111ReaderTest, TakesOnlyPositionsForShots) {
    // A line without a shot point belongs to the shot before it, at the beginning of the file to the first.
    std::string withoutPoint = PositionLine(2);
    // Empties the shot point column and keeps the field behind it, so the number of fields stays
    // the same.
    withoutPoint.replace(withoutPoint.find(",1001,1001,"), 11, ",,1001,");
    InsertBefore("P1,", withoutPoint);
    const std::string second = "P1,0,L1001P1001,L1001,1002,";
    InsertBefore(second, withoutPoint + "X1,0,1,1,1001,1,1,4,1\n\nCC,1,0,0,Current, strong\nP1,0,cut off\n");
    const P1ShotPtr first = Open().GetFirstShot();
    // One extra record stands before the first line of shot 1001 and one behind its last, hence
    // two more than the survey has.
    EXPECT_EQ(first->GetRecords().size(), line_.shots[0].positions.size() + 2);
    EXPECT_EQ(first->GetRecords().front().sp, 1001);
    EXPECT_EQ(reader_->GetNextShot()->GetRecords().size(), line_.shots[1].positions.size());
    const int line = first->GetRecords().back().lineNumber;
    EXPECT_EQ(reader_->GetSkippedLineCount(), 1);
    // Behind the last record follow the X1 line (+1), a blank line (+2), the CC line (+3) and the
    // cut position (+4). Just the cut position counts as skipped; the other lines are told of
    // separately in the text, starting with +1.
    EXPECT_EQ(reader_->GetFirstSkippedLine(), line + 4);
    const std::string text = reader_->GetSkippedLinesText();
    EXPECT_NE(text.find("2 lines behind the header"), std::string::npos) << text;
    EXPECT_NE(text.find("the first is line " + std::to_string(line + 1) + "."), std::string::npos) << text;
    // Fetching the shot by its number must gather the same lines as reading from the start,
    // including both without a shot point.
    EXPECT_EQ(reader_->GetShotAtSP(1001)->GetRecords().size(), first->GetRecords().size());
}

TEST_F(P111ReaderTest, ASecondVesselWithALineNameAndATimeOfItsOwnBeginsNoShot) {
    std::string text;
    for (const std::string &line : Utils::SplitString(text_, '\n')) {
        text += line + "\n";
        if (line.find(",1,V1,1,,5") != line.npos) {
            // The date, hour and minute with their colons take 17 characters, so this is where the
            // seconds begin. The format below pads them to two digits again: 9.05 becomes 09.050.
            const std::size_t begin = line.find("2024:05:01:01:02:") + 17;
            const std::size_t size = line.find(',', begin) - begin;
            std::string other = line;
            other.replace(begin, size, Utils::StrFormat("%06.3f", std::stod(line.substr(begin, size)) - 0.95));
            text += Utils::ReplaceText(other, "L1001P1001", "M2002P1001") + "\n";
        }
    }
    text_ = text;
    std::size_t shots = 0;
    for (P1ShotPtr shot = Open().GetFirstShot(); shot; shot = reader_->GetNextShot()) {
        // The second vessel's record joins the shot it stands in, though its line name differs and
        // its time is 0.95 seconds earlier.
        EXPECT_EQ(shot->GetRecords().size(), line_.shots[shots++].positions.size() + 1);
    }
    EXPECT_EQ(shots, line_.shots.size());
}

TEST_F(P111ReaderTest, LinesThatMeetAtOneShotPointOnTwoDaysShareNoShot) {
    // Both lines have shot point 1001. In the first case the time of day is equal but the dates
    // are a day apart. In the second only 0.3 seconds lie between them, across midnight. In the
    // third the clock times are just as close around midnight, but on one date they are nearly 24
    // hours apart. Comparing needs the date and the time together.
    const struct {
        const char *first;
        const char *second;
        std::size_t shots;
    } cases[] = {{"2024:05:01:00:00:00", "2024:05:02:00:00:00", 2},
                 {"2024:05:01:23:59:59.9", "2024:05:02:00:00:00.2", 1}, // two vessels
                 {"2024:05:01:00:00:00.2", "2024:05:01:23:59:59.9", 2}};
    const std::string header = text_.substr(0, text_.find("\nP1,") + 1);
    for (const auto &[first, second, shots] : cases) {
        const std::string other = Utils::ReplaceText(PositionLine(1), "L1001", "L1002");
        text_ = header + Utils::ReplaceText(PositionLine(1), "2024:05:01:01:02:03", first) +
                Utils::ReplaceText(other, "2024:05:01:01:02:03", second);
        std::size_t count = 0;
        for (P1ShotPtr shot = Open().GetFirstShot(); shot; shot = reader_->GetNextShot()) {
            ++count;
        }
        EXPECT_EQ(count, shots) << first << ' ' << second;
    }
}

TEST_F(P111ReaderTest, LeavesOutRecordsOfOtherNodes) {
    std::vector<P1Node> nodes = Open().GetNodes();
    std::erase_if(nodes, [](const P1Node &node) {
        return !(node.Is(NodeType::FiringSource) && node.GetSourceNumber() == 2) &&
               !(node.IsReceiver() && node.GetStreamerNumber() == 2 && node.GetReceiverNumber() == 3);
    });
    ASSERT_EQ(nodes.size(), 2u);
    const P1NodeRegistry registry(nodes);
    std::vector<std::size_t> counts;
    for (P1ShotPtr shot = reader_->GetFirstShotOfNodes(&registry); shot;
         shot = reader_->ReadShotAtPosition(&registry)) {
        counts.push_back(shot->GetRecords().size());
    }
    // Whole lines are kept: asking for receiver 3 brings all four receivers of its line. Source 2
    // fires at 1002 and 1004, which makes five records there.
    EXPECT_EQ(counts, (std::vector<std::size_t>{4, 5, 4, 5, 4}))
        << "the receivers of the streamer, and every other shot";

    // Shots without such a record are passed over, and still known.
    const P1NodeRegistry source(nodes.front());
    reader_ = OpenP1Reader({.NumShotsForNodeSearch = 1}, folder_.Path("line.p111"));
    EXPECT_EQ(reader_->GetFirstShotOfNodes(&source)->GetSP(), 1002);
    // Shot 1003 becomes known by reading past it. So this must be asked before the next call,
    // which goes on to 1004 and enters 1003 on the way.
    EXPECT_EQ(reader_->GetShotsInfo().All().count(1003), 0u);
    EXPECT_EQ(reader_->ReadShotAtPosition(&source)->GetSP(), 1004);
    EXPECT_EQ(reader_->GetShotsInfo().All().count(1003), 1u);
    // The shot exists, but source 2 didn't fire at it, so no shot is returned.
    EXPECT_FALSE(reader_->GetShotAtSPOfNodes(1003, &source));
    EXPECT_EQ(reader_->GetShotAtSPOfNodes(1004, &source)->GetRecords().size(), 1u);
}

TEST_F(P111ReaderTest, GivesOneRecordPerLineWhereThatIsEnough) {
    Open().SetIdentityOnlyRecords();
    std::string lines;
    for (P1ShotPtr shot = reader_->GetFirstShot(); shot; shot = reader_->GetNextShot()) {
        for (const P1Record &record : shot->GetRecords()) {
            lines.append(record.GetRecordIdText()) += '\n';
        }
    }
    // The record texts, one per line, must add up to the end of the file exactly. A second record
    // for a receiver line would repeat that line and break the match.
    EXPECT_TRUE(text_.ends_with(lines));
    EXPECT_TRUE(lines.starts_with("P1,"));
    // What remains in front of the data is the header, so its length in bytes is the position
    // where the data start.
    EXPECT_EQ(text_.size() - lines.size(), static_cast<std::size_t>(reader_->GetGeneralInfo(true).dataStartPosition));
}

TEST_F(P111ReaderTest, ReadsErrorEllipsesOnRequest) {
    std::string line = PositionLine(1);
    // The new text also has ten commas, so 12.5 stays field 27 while three of the blank fields get
    // values. The fourth value of the ellipse stays blank and is read as 0.
    line.replace(line.find(",,,,,,,,,,12.5"), 14, ",,,,,1.5,0.5,45,,,12.5");
    InsertBefore("P1,", line);
    EXPECT_EQ(Find(Open().GetFirstShot(), 1).GetErrorEllipse(), ErrorEllipse());
    Open().SetReadErrorEllipses(true);
    EXPECT_EQ(Find(reader_->GetFirstShot(), 1).GetErrorEllipse(), (ErrorEllipse{1.5, 0.5, 45, 0}));
}

TEST_F(P111ReaderTest, GivesEachReceiverItsOwnErrorEllipse) {
    for (const char *azimuth : {",47.3,", ", 47.3 ,", ",4.73e1,"}) {
        SCOPED_TRACE(azimuth);
        text_ = Survey::P111Text(line_, {.receiversPerLine = 3, .errorEllipses = true});
        Replace(",47.3,", azimuth);
        // Takes the ellipse from receiver 1, whose first value is (25 + 1) / 10 = 2.6, and puts a
        // receiver without any values behind it. The number of records checked below shows that
        // the blank one gives no record. The azimuth must be searched for in its new notation, as
        // the line above has already changed it.
        Replace(",2.6,1.5" + std::string(azimuth) + "0.8,,", ",,,,,,,,,,,,,,,,"); // none, then a blank receiver
        Open().SetReadErrorEllipses(true);
        const P1ShotPtr shot = reader_->GetFirstShot();
        ASSERT_EQ(shot->GetRecords().size(), line_.shots.front().positions.size());
        for (const P1Record &record : shot->GetRecords()) {
            const int number = record.GetReceiverNumber();
            const ErrorEllipse expected{(25 + number) / 10.0, 1.5, 47.3, 0.8};
            EXPECT_EQ(record.GetErrorEllipse(), number == 1 ? ErrorEllipse() : expected) << record.GetRecordIdText();
        }
    }
}

TEST_F(P111ReaderTest, FindsASourceHoweverLateItFirstFires) {
    line_ = Survey::MakeLine({.groups = 1, .shots = 200});
    const auto firingSources = [this](std::size_t firstShotOfSecond) {
        // Works on a copy, so that the second call starts from the unchanged survey.
        Survey::Line line = line_;
        for (std::size_t i = 0; i < firstShotOfSecond; ++i) {
            for (Survey::Position &position : line.shots[i].positions) {
                position.node.source = position.node.kind == 'S' ? 1 : position.node.source;
            }
        }
        text_ = Survey::P111Text(line);
        std::vector<int> numbers;
        for (const P1Node &node : Open().GetNodes()) {
            if (node.Is(NodeType::FiringSource)) {
                numbers.push_back(node.GetSourceNumber());
            }
        }
        return numbers;
    };
    // The sources take turns, so with 198 shots given to source 1 source 2 is left with the last
    // shot alone. With 200 it has none and must not be listed.
    EXPECT_EQ(firingSources(198), (std::vector{1, 2}));
    EXPECT_EQ(firingSources(200), std::vector{1});
}

TEST_F(P111ReaderTest, ChecksDataLinesOnRequest) {
    InsertBefore("P1,", PositionLine(99));
    Open().StartFormatChecking({});
    const P1ShotPtr shot = reader_->GetFirstShot();
    EXPECT_FALSE(shot->GetRecords()[0].Extras().messages.empty()) << "object 99 isn't defined";
    EXPECT_TRUE(shot->GetRecords()[1].Extras().messages.empty()) << shot->GetRecords()[1].Extras().messages.front();

    for (int i = 0; i < 1001; ++i) {
        text_ += "P1,0,no position\n";
    }
    for (const bool isChecking : {false, true}) {
        Open();
        if (isChecking) {
            reader_->StartFormatChecking({});
        }
        // The unreadable lines stand at the end of the file, so all shots have to be read before
        // the count is complete.
        while (reader_->GetNextShot()) {
        }
        EXPECT_EQ(reader_->GetSkippedLineCount(), 1001);
        // The 1001 unreadable lines make a reader that checks formats fail. Without checking they
        // are just counted.
        EXPECT_EQ(reader_->Failed(), isChecking) << reader_->ErrorText();
    }
}

TEST_F(P111ReaderTest, ChecksPreplotLinesBehindTheDataOnce) {
    const std::string line = "N1,0,1,2,L1002,1001,1061\n";
    InsertBefore("P1,0,L1001P1001,L1001,1002,", line);
    text_ += "N1,2,2,1,1,18.75,1,1001,505000,6707000,,60.5,3.1,,1061,505100,6708000,,60.5,3.1,,\n" + line;
    const auto messagesOf = [](const P1ShotPtr &shot) { return shot->GetRecords().back().Extras().messages; };
    P1ReaderParms parms;
    parms.AllowWaypointsAfterHeader = true;
    // Must begin in sorted order, because next_permutation stops after the last one in that order.
    // Sorted, the loop runs through all six.
    std::string order = "FLW"; // first shot and on, last shot, waypoints
    do {
        SCOPED_TRACE(order);
        Open(parms).StartFormatChecking({});
        // Each step is done twice, after different others, to show that reading the same lines
        // again, from either end or for the waypoints, doesn't add the message a second time.
        for (const char step : order + order) {
            std::vector<std::string> messages;
            if (step == 'F') {
                for (P1ShotPtr shot = reader_->GetFirstShot(); shot; shot = reader_->GetNextShot()) {
                    // Looks at the messages of the shot before, so every shot but the last is
                    // tested for having none. The header records below are treated the same way.
                    EXPECT_TRUE(messages.empty()) << messages.front();
                    messages = messagesOf(shot);
                }
            } else if (step == 'L') {
                messages = messagesOf(reader_->GetLastShot(false));
            } else {
                EXPECT_EQ(reader_->GetLineSegmentWaypoints().size(), 2u);
                for (const P1HeaderRecord &record : reader_->GetHeaderRecords()) {
                    EXPECT_TRUE(messages.empty()) << messages.front();
                    messages = record.messages;
                }
            }
            ASSERT_EQ(messages.size(), 1u) << step << ": only the last line repeats a definition";
            EXPECT_NE(messages[0].find("already defined"), std::string::npos) << messages[0];
        }
    } while (std::ranges::next_permutation(order).found);
}

TEST_F(P111ReaderTest, SaysWhichPositionsItCannotRead) {
    const std::string sound = text_;
    // A record type that the header lacks gets a sentence of its own. A bad number falls under the
    // general one, with 5 lines because each of the five shots has one such line.
    const struct {
        std::string part;
        std::string by;
        std::string words;
    } cases[] = {{",S01,1,1,", ",S01,9,1,", "The header doesn't define R1 record type 9, which line "},
                 {",V1,1,,5", ",V1,9,,5", "The header doesn't define P1/S1 record type 9, which line "},
                 {",V1,1,,5", ",V1,1,,5x", "In 5 lines, the first is line "},
                 {",S01,1,1,5", ",S01,1,1,****", "In 5 lines, the first is line "},
                 {",S01,1,1,", ",S01,1,I,", "In 5 lines, the first is line "}};
    for (const auto &[part, by, words] : cases) {
        text_ = sound;
        Replace(part, by);
        Open();
        // Every shot must be read before the text can name all five lines.
        for (P1ShotPtr shot = reader_->GetFirstShot(); shot; shot = reader_->GetNextShot()) {
        }
        const std::string text = reader_->GetSkippedLinesText();
        EXPECT_TRUE(text.starts_with(words)) << by << ": " << text;
        // One full stop means one sentence, so no line is reported for two reasons.
        EXPECT_EQ(std::ranges::count(text, '.'), 1) << text;
    }
}

TEST_F(P111ReaderTest, KeepsTheFirstMessagesOfUnreadableLinesAndCountsTheRest) {
    // Takes away the last comma, so 12.5 moves to field 26 and the line is one field short.
    const std::string cut = PositionLine(1).erase(PositionLine(1).rfind(','), 1);
    std::string lines = PositionLine(1);
    for (int i = 0; i < 500; ++i) {
        lines += cut;
    }
    InsertBefore("P1,", lines + PositionLine(2) + cut);
    text_ += "P1,0,cut off\n";
    const P1ShotPtr shot = Open().GetFirstShot();
    // 500 lines behind the first record and one behind the second. The cut line at the end of the
    // file isn't reached by reading the first shot.
    EXPECT_EQ(reader_->GetSkippedLineCount(), 501);
    const std::vector<std::string> &messages = shot->GetRecords()[0].Extras().messages;
    // The first 20 messages and one that counts the rest: 500 - 20 = 480.
    ASSERT_EQ(messages.size(), 21u);
    EXPECT_NE(messages.front().find("found 26, should be 27"), std::string::npos) << messages.front();
    EXPECT_EQ(messages.back(), "Further messages about the lines behind this record: 480");
    EXPECT_EQ(shot->GetRecords()[1].Extras().messages, std::vector{messages.front()});
    EXPECT_TRUE(shot->GetRecords()[2].Extras().messages.empty());
    EXPECT_EQ(reader_->GetLastShot(false)->GetRecords().back().Extras().messages.size(), 1u);
}

TEST_F(P111ReaderTest, KeepsNoMoreUnknownHeaderLinesThanFitItsMemory) {
    constexpr std::size_t Count = 400'000;
    std::string lines;
    for (std::size_t i = 0; i < Count; ++i) {
        lines += "x\n";
    }
    InsertBefore("P1,", lines);
    const auto kept =
        static_cast<std::size_t>(std::ranges::count(Open().GetHeaderRecords(), "x", &P1HeaderRecord::text));
    // The exact number isn't fixed. More than 100,000 of the 400,000 lines must be kept, yet not
    // all, and the text below must account for precisely those left out.
    EXPECT_GT(kept, Count / 4);
    EXPECT_LT(kept, Count);
    EXPECT_EQ(reader_->GetFirstShot()->GetRecords().size(), line_.shots[0].positions.size());
    const std::string text = reader_->GetSkippedLinesText();
    EXPECT_TRUE(text.starts_with(std::to_string(Count - kept) + " lines")) << text;
}

TEST(P111Header, BringsAGeodesyThatProjectsTheFilesPositions) {
    const TempFolder folder;
    for (const Survey::File &file : Survey::P111Files()) {
        const auto reader = OpenP1Reader({}, file.Write(folder.Path()));
        EPSG::EPSG_ModuleData geodesy(reader->GetProjectedCRSCode(), "");
        // The database has to be open before the coordinate objects can be loaded; && keeps that
        // order and stops at the first failure.
        ASSERT_TRUE(geodesy.OpenWorkingDb(reader->GetEPSGDB()) && geodesy.LoadCoordinateObjects())
            << file.name << ": " << geodesy.GetErrorText();
        const Survey::Position &vessel = file.line.shots.front().Vessel();
        // The position is turned into latitude and longitude by the tests' own calculation and
        // projected back with the geodesy from the header. Both must agree within 5 mm.
        const Survey::LatLon place = Survey::ToLatLon(file.line.parms.grid, vessel.easting, vessel.northing);
        double easting = 0;
        double northing = 0;
        ASSERT_TRUE(geodesy.GetProjection()->GeographicToGrid(place.latitude, place.longitude, easting, northing));
        EXPECT_NEAR(easting, vessel.easting, 0.005) << file.name;
        EXPECT_NEAR(northing, vessel.northing, 0.005) << file.name;
    }
}

TEST_F(P111ReaderTest, TakesAxesThatTheHeaderLeavesOutFromTheirCoordinateSystem) {
    // Turns the axis definitions into comment lines, so the reader must derive the axes from the
    // code of the coordinate system. The lines stay in place, and the second part of the test
    // builds on this text.
    Replace("\nHC,1,6,1,", "\nCC,1,0,0,");
    const Survey::Position &first = line_.shots.front().Vessel();
    EXPECT_EQ(Open().GetWaypoints().at(0).easting, first.easting);
    Replace(",4400,", ",4530,"); // northing first
    // The columns in the file haven't moved, only their meaning, so the first column, which holds
    // the easting, is now the northing and the second is given as easting.
    EXPECT_EQ(Open().GetWaypoints().at(0).easting, first.northing);
}

TEST_F(P111ReaderTest, ReadsAnglesInTheUnitOfTheirAxes) {
    const double inDegrees = Open().GetFirstShot()->GetRecords().front().latitude;
    Replace(",9102,", ",9105,"); // grads
    // A grad is 0.9 degrees: the same digits 60.5 now mean 54.45 degrees. The factor is the same
    // for the radians compared here.
    EXPECT_NEAR(Open().GetFirstShot()->GetRecords().front().latitude, inDegrees * 0.9, 1e-12);
}

TEST_F(P111ReaderTest, GivesTheFirstGridWhereNoRecordTypeNamesOne) {
    Replace("\nH1,", "\nCC,1,0,0,");
    EXPECT_EQ(Open().GetProjectedCRSCode(), 32631);
    // Goes on from the text above, whose H1 lines are already comments.
    Replace("\nHC,1,3,0,", "\nCC,1,0,0,");
    EXPECT_EQ(Open().GetEPSGDB(), nullptr);
}

TEST_F(P111ReaderTest, TellsWhatTheHeaderSays) {
    Open();
    const Survey::Position &first = line_.shots.front().Vessel();
    const Survey::Position &last = line_.shots.back().Vessel();
    const std::vector<P1Waypoint> waypoints = reader_->GetWaypoints();
    ASSERT_EQ(waypoints.size(), 2u);
    EXPECT_EQ(waypoints[0].easting, first.easting);
    EXPECT_EQ(waypoints[1].northing, last.northing);
    // Five shots from 1001 on end at 1005.
    EXPECT_EQ(waypoints[1].number, 1005);
    EXPECT_EQ(waypoints[1].name, "L1001P1001");
    EXPECT_EQ(reader_->GetProjectedCRSCode(), 32631);
    EXPECT_EQ(reader_->GetRefCodeMap(), (std::map<int, int>{{1, 32631}, {2, 4326}, {3, 5715}, {4, 40000}}));

    // Positions now refer to system 4, the compound one with code 40000 in the map above. The
    // projected code must still be that of its grid, 32631.
    Replace("Position Record Type Definition,1,1,", "Position Record Type Definition,1,4,");
    EXPECT_EQ(Open().GetProjectedCRSCode(), 32631) << "of a compound CRS without a code";

    // Starts with the opposite of the expected value, so the check shows that the call itself sets
    // it.
    bool fromHeader = true;
    EXPECT_EQ(reader_->FindSequenceNumber({}, fromHeader), 1) << "of the line name";
    EXPECT_FALSE(fromHeader);
    const std::string attribute = "H1,0,2,0,Sequence(s) in P1/11 file,8,";
    InsertBefore("H1,1,0,0", attribute + "12,,\n" + attribute + "12&13,,\n");
    // Two attributes are in the header, "12" and "12&13"; the result is 12.
    EXPECT_EQ(Open().FindSequenceNumber({}, fromHeader), 12);
    EXPECT_TRUE(fromHeader);
    const std::vector<std::string> datums = reader_->GetVerticalDatums();
    ASSERT_FALSE(datums.empty());
    EXPECT_EQ(datums.front(), "Record V1 has vertical datum: MSL depth");
}

TEST_F(P111ReaderTest, JoinsSegmentsOfThePreplotLine) {
    const std::string a = "505000,6707000,,60.5,3.1,,", b = "505100,6708000,,60.5,3.1,,",
                      c = "505200,6709000,,60.5,3.1,,";
    // The segments 1001 to 1061 and 1061 to 1111 share point b, which counts once: three
    // waypoints. The one behind the data, 1111 to 1161, adds a fourth, but just for a reader that
    // allows waypoints there.
    InsertBefore("N1,1",
                 "N1,2,1,2,1,18.75,1,1001," + a + "1061," + b + "\nN1,2,1,3,1,18.75,1,1061," + b + "1111," + c + "\n");
    text_ += "N1,2,1,4,1,18.75,1,1111," + c + "1161," + a + "\n";
    EXPECT_EQ(Open().GetLineSegmentWaypoints().size(), 3u);
    P1ReaderParms parms;
    parms.AllowWaypointsAfterHeader = true;
    const std::vector<P1Waypoint> all = Open(parms).GetLineSegmentWaypoints();
    ASSERT_EQ(all.size(), 4u);
    EXPECT_EQ(all[1].easting, 505100);
    EXPECT_EQ(all[2].number, 1111);

    // The new line starts at a, where the first one ends. Joining by coordinates alone would drop
    // that start and give five points; the two lines must stay apart, with four and two, so index
    // 4 is the start of the second.
    text_ += "N1,0,1,2,Next,1,61\nN1,2,2,1,1,18.75,1,1," + a + "61," + b + "\n";
    const std::vector<P1Waypoint> both = Open(parms).GetLineSegmentWaypoints();
    ASSERT_EQ(both.size(), 6u) << "a line that begins where another ends keeps its start";
    EXPECT_EQ(both[4].name, "Next");
}
