/*
 * Runs the extract tool on generated surveys in P1/90 and P1/11 and checks the tables and P1 files
 * it writes, together with its log. A Survey::Line holds the true shots and positions: it is
 * turned into file text, Configure picks nodes from it, and ExpectedText works out the table from
 * the same line without help from the tool. Tests list files with Add or ListFiles, change parms
 * and call Run, often several times with settings carried over. P1 output is mostly read back
 * through OpenP1Reader, so that positions are compared and not their layout.
 */
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "qc/config/config_editing.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/survey_files.h"
#include "tests/tools/extract/same_shots.h"
#include "tests/tools/tool_run.h"
#include "tools/extract/extract_process.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <regex>
#include <span>

#include <gtest/gtest.h>

using namespace Domain;
using Utils::StrFormat;

namespace {

using Keep = bool (*)(const Survey::NodeId &);

bool All(const Survey::NodeId &) { return true; }
bool Vessel(const Survey::NodeId &id) { return id.kind == 'V'; }
bool Receivers(const Survey::NodeId &id) { return id.kind == 'R'; }
// Takes vessels, sources and receiver 1 of each streamer, so one configuration mixes nodes that
// have a time and latitude in P1/90 with receivers that don't.
bool Few(const Survey::NodeId &id) { return id.kind == 'V' || id.kind == 'S' || (id.kind == 'R' && id.receiver == 1); }

// A configuration with some nodes of the line, which are called after their places in it.
std::vector<P1Node> Configure(const Survey::Line &line, Keep keep) {
    std::vector<P1Node> nodes;
    for (const Survey::Node &node : line.Nodes()) {
        const Survey::NodeId &id = node.id;
        if (keep(id)) {
            const P1NodeNumbers numbers = {id.vessel, id.source, id.streamer, id.number, id.receiver};
            // The name counts the nodes kept so far, not those of the line: with Receivers as the
            // filter, the first receiver is "node 0" although other nodes were passed over. Tests
            // that look for such names rely on this.
            nodes.emplace_back(NodeTypeFromLetter(id.kind), DataFormat::None,
                               P1NodeAttributes{numbers, "node " + std::to_string(nodes.size()), ""});
        }
    }
    return nodes;
}

// A node that isn't configured gets no name, and ExpectedText takes that as the sign to skip the
// position.
std::string NameOf(const std::vector<P1Node> &nodes, const Survey::NodeId &id) {
    const P1NodeNumbers numbers = {id.vessel, id.source, id.streamer, id.number, id.receiver};
    const auto node =
        std::ranges::find_if(nodes, [&](const P1Node &n) { return n.Matches(NodeTypeFromLetter(id.kind), numbers); });
    return node == nodes.end() ? "" : node->GetName();
}

// Degrees as the file gives them: P1/90 with hundredths of a second, P1/11 with 8 decimals.
double Degrees(double radians, bool isP111) {
    // One degree has 3600 seconds, or 360000 hundredths. Rounding to whole parts gives the value
    // that the file can hold, so the six decimals printed later agree with what the tool reads and
    // not with the exact position.
    const double parts = isP111 ? 1e8 : 360000;
    return std::lround(radians * 180 / std::numbers::pi * parts) / parts;
}

// What a user expects of each kind of field, for a position that the line's truth gives.
std::string Field(OutputRecord kind, const Survey::Line &line, const Survey::Shot &shot,
                  const Survey::Position &position, const ExtractParms &parms, const std::string &name, bool isP111) {
    // In P1/11 the first one of a line has all.
    const bool isBareReceiver = position.node.kind == 'R' && !isP111;
    const std::string &d = parms.delimiter;
    const App::DateTimeFields time = shot.time.Decode();
    const Survey::LatLon place = Survey::ToLatLon(line.parms.grid, position.easting, position.northing);
    // Zero isn't negated, because -0.0 would be printed as "-0.000".
    const double depth = parms.negate_depth && position.depth != 0 ? -position.depth : position.depth;
    switch (kind) {
    case OutputRecord::RecordIdentifier:
        return name;
    case OutputRecord::LineName:
        return shot.lineName;
    case OutputRecord::ShotpointNumber:
        return std::to_string(shot.sp);
    case OutputRecord::LatitudeLongitude:
        // This kind spans two fields. The bare delimiter stands for two empty ones and keeps the
        // columns behind them in place.
        return isBareReceiver ? d
                              : StrFormat("%.6f%s%.6f", Degrees(place.latitude, isP111), d.c_str(),
                                          Degrees(place.longitude, isP111));
    case OutputRecord::EastingNorthing:
        return StrFormat("%.1f%s%.1f", position.easting, d.c_str(), position.northing);
    case OutputRecord::Depth:
        return StrFormat("%.3f", depth);
    case OutputRecord::TidalReductions:
        return "0.000";
    case OutputRecord::DayTime:
        return isBareReceiver
                   ? d
                   : StrFormat("%d%s%02d:%02d:%02d", shot.day, d.c_str(), time.hour, time.minute, time.second);
    case OutputRecord::ErrorEllipses:
        // Three delimiters stand for four empty fields.
        return d + d + d;
    case OutputRecord::None:
        break;
    }
    // Reached for None, which still takes a column: ExpectedText sets the delimiters around it as
    // for any other kind.
    return "";
}

std::string ExpectedText(const Survey::Line &line, const ExtractProcessParms &parms, bool isP111 = false) {
    std::string text;
    for (const Survey::Shot &shot : line.shots) {
        for (const Survey::Position &position : shot.positions) {
            const std::string name = NameOf(parms.nodes, position.node);
            if (name.empty()) {
                continue;
            }
            for (const OutputRecord &kind : parms.extract.OutputRecords) {
                // Compares addresses and not kinds, so just the first element goes without a
                // delimiter, even if its kind occurs again later in the list.
                text += (&kind == &parms.extract.OutputRecords.front() ? "" : parms.extract.delimiter) +
                        Field(kind, line, shot, position, parms.extract, name, isP111);
            }
            text += "\r\n";
        }
    }
    return text;
}

class Extract : public testing::Test {
  protected:
    // Starts with a table that holds the shot number alone, one row per configured position. Tests
    // that need a P1 file or other columns change this before Run.
    Extract() {
        parms.extract.output_p1 = false;
        parms.extract.OutputRecords = {OutputRecord::ShotpointNumber};
    }

    // Lists the line as a file and returns the name of its output.
    std::string Add(const std::string &name, const Survey::Line &line, const Survey::P190Layout &layout = {}) {
        // Appends to the list, so several calls queue their files in the order in which they are
        // processed. The name returned is relative to the folder and is meant for folder.Read or
        // folder.Path.
        const auto files = ListFiles({folder.Write(name, Survey::P190Text(line, layout))});
        parms.files.push_back(files.front());
        return name + "_extracted";
    }
    // The process is built from parms as they stand at the call, so a test can change settings
    // between two runs. The temporary object lives until RunTool has returned.
    std::string Run() { return RunTool(*std::make_unique<ExtractProcess>(parms)); }

    TempFolder folder;
    ExtractProcessParms parms;
};

// The receivers of a P1/90 text, by shot: the numbers in the file and the eastings.
std::vector<std::map<int, double>> ReadReceivers(const std::string &path, int streamer) {
    std::vector<std::map<int, double>> shots;
    const auto reader = OpenP1Reader({}, path);
    for (auto shot = reader->GetFirstShot(); shot; shot = reader->GetNextShot()) {
        // Adds an entry even for a shot without receivers of this streamer, so that the indices
        // stay those of the shots.
        shots.emplace_back();
        for (const P1Record &record : shot->GetRecords()) {
            if (record.IsReceiver() && record.GetStreamerNumber() == streamer) {
                // A number that occurs twice in a shot overwrites the earlier easting, and the map
                // then comes out shorter than the expected one.
                shots.back()[record.GetReceiverNumber()] = record.easting;
            }
        }
    }
    return shots;
}

int Count(const std::string &text, const std::string &part) {
    int count = 0;
    // Moves on by one character after a hit, so overlapping hits count too: ",,,," holds ",,"
    // three times.
    for (std::size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) {
        ++count;
    }
    return count;
}

} // namespace

TEST_F(Extract, WritesEachKindOfField) {
    const Survey::Line line = Survey::MakeLine({.shots = 5, .grid = {.south = true}});
    const std::string output = Add("L1.p190", line);
    const std::string outputOfP111 = "L1.p111_extracted";
    parms.files.push_back(ListFiles({folder.Write("L1.p111", Survey::P111Text(line))}).front());
    parms.nodes = Configure(line, Few);
    auto &records = parms.extract.OutputRecords;
    records.clear();
    // Counting down puts the columns in the reverse order of the enumeration, so the output has to
    // follow the configured order and not that of the values.
    for (int kind = 9; kind >= 0; --kind) {
        records.push_back(static_cast<OutputRecord>(kind));
    }
    for (const char *delimiter : {",", "\t", "; "}) {
        parms.extract.delimiter = delimiter;
        // Flips on each pass, so both signs of the depth occur among the three delimiters.
        parms.extract.negate_depth = !parms.extract.negate_depth;
        const std::string log = Run();
        EXPECT_NE(log.find("File complete: FSP 1001, LSP 1005\n"), log.npos) << log;
        EXPECT_NE(log.find("\nAll processing complete.\n"), log.npos) << log;
        EXPECT_EQ(folder.Read(output), ExpectedText(line, parms));
        // The same line gives another table from P1/11: its receivers have latitude and time, and
        // its angles are rounded more finely.
        EXPECT_EQ(folder.Read(outputOfP111), ExpectedText(line, parms, true));
    }
}

TEST_F(Extract, TakesTheShotsOfRangeAndInterval) {
    // A bound of 0 is open. With include false, the range is what gets left out. The interval
    // counts on from the first shot or, with modulus, picks the shot numbers that it divides.
    struct Case {
        const char *what;
        int from;
        int to;
        bool include;
        int interval;
        bool modulus;
        std::vector<int> sps;
        std::string warning = "";
        Survey::LineParms line = {.streamers = 0, .shots = 10}; // 1001 to 1010
    };
    const Survey::LineParms falling = {.streamers = 0, .shots = 10, .firstSP = 1010, .spStep = -1};
    const Survey::LineParms gap = {.streamers = 0, .shots = 10, .missingSPs = {1005}};
    // Both lines have the shots 1001 to 1006. The selection starts afresh with the second, so even
    // an interval of 100 writes 1001 and 1006 twice.
    const Survey::LineParms two = {.streamers = 0, .shots = 6, .names = {"A", "B"}};
    // The first shot and the end are written whatever the interval: every fourth gives 1001, 1005,
    // 1009 and then 1010, multiples of four give 1001, 1004, 1008 and 1010. An end that is missing
    // moves on to the next shot, so 1002 to 1005 ends at 1006 when 1005 is absent. Excluding the
    // tail forces no new end: without 1008 to 1010, shot 1007 isn't written. A range that misses
    // the line altogether brings a warning and is ignored.
    const Case cases[] = {
        {"all", 0, 0, true, 1, true, {1001, 1002, 1003, 1004, 1005, 1006, 1007, 1008, 1009, 1010}},
        {"interval 0 counts as 1", 0, 0, true, 0, false, {1001, 1002, 1003, 1004, 1005, 1006, 1007, 1008, 1009, 1010}},
        {"every fourth", 0, 0, true, 4, false, {1001, 1005, 1009, 1010}},
        {"multiples of four", 0, 0, true, 4, true, {1001, 1004, 1008, 1010}},
        {"inside", 1004, 1006, true, 1, true, {1004, 1005, 1006}},
        {"the end is written whatever the interval", 1004, 1007, true, 5, true, {1004, 1005, 1007}},
        {"from before the line", 900, 1002, true, 1, true, {1001, 1002}},
        {"from alone", 1009, 0, true, 1, true, {1009, 1010}},
        {"beyond the line", 2500, 0, true, 9, false, {1001, 1010}, "From SP: 2500 is not in range: 1001:1010"},
        {"before the line", 0, 900, true, 9, false, {1001, 1010}, "To SP: 900 is not in range: 1001:1010"},
        {"falling", 1004, 1002, true, 1, true, {1004, 1003, 1002}, "", falling},
        {"bounds against the line", 1002, 1004, true, 1, true, {1004, 1003, 1002}, "", falling},
        {"the last one is missing", 1003, 1005, true, 1, true, {1003, 1004, 1006}, "", gap},
        {"ends behind a gap", 1002, 1005, true, 5, true, {1002, 1006}, "", gap},
        {"exclude", 1002, 1008, false, 1, true, {1001, 1009, 1010}},
        {"exclude against the line", 1002, 1008, false, 1, true, {1010, 1009, 1001}, "", falling},
        {"exclude from", 1003, 0, false, 1, true, {1001, 1002}},
        {"exclude the end", 1008, 1010, false, 4, true, {1001, 1004}},
        {"exclude to", 0, 1008, false, 1, true, {1009, 1010}},
        {"exclude from, falling", 1003, 0, false, 9, false, {1010}, "", falling},
        {"exclude beyond the line", 2500, 2600, false, 9, false, {1001, 1010}, "From SP: 2500 is not in range"},
        {"exclude from beyond the line", 2500, 0, false, 9, false, {1001, 1010}, "From SP: 2500 is not in range"},
        {"exclude nothing", 0, 0, false, 9, false, {1001, 1010}},
        {"two lines", 0, 0, true, 100, false, {1001, 1006, 1001, 1006}, "", two},
        {"from within the first of two lines",
         1003,
         0,
         true,
         1,
         true,
         {1003, 1004, 1005, 1006, 1003, 1004, 1005, 1006},
         "",
         two},
        {"to within the first of two lines", 0, 1002, true, 1, true, {1001, 1002, 1001, 1002}, "", two},
        {"a range of two lines", 1005, 1002, true, 5, true, {1002, 1005, 1002, 1005}, "", two},
        {"exclude from two lines", 1002, 1005, false, 1, true, {1001, 1006, 1001, 1006}, "", two},
        {"exclude the start of two lines", 1001, 1004, false, 1, true, {1005, 1006, 1005, 1006}, "", two},
    };
    for (const Case &c : cases) {
        SCOPED_TRACE(c.what);
        const Survey::Line line = Survey::MakeLine(c.line);
        const std::string texts[] = {Survey::P190Text(line), Survey::P111Text(line)};
        // One vessel means one row per shot, so the table is simply the list of the shot numbers
        // written.
        parms.nodes = Configure(line, Vessel);
        parms.fromSP = c.from;
        parms.toSP = c.to;
        parms.include = c.include;
        parms.extract.sp_interval = c.interval;
        parms.extract.use_modulus_interval = c.modulus;
        std::string expected;
        for (const int sp : c.sps) {
            expected += std::to_string(sp) + "\r\n";
        }
        for (const std::string &text : texts) {
            parms.files = ListFiles({folder.Write("line", text)});
            const std::string log = Run();
            EXPECT_EQ(folder.Read("line_extracted"), expected) << text.substr(0, 20);
            // Checks both directions: a case that expects no warning fails if the log has one.
            EXPECT_EQ(log.find("not in range") != log.npos, !c.warning.empty()) << log;
            EXPECT_NE(log.find(c.warning), log.npos) << log;
            // The log names the shots written and not the bounds asked for: 900 to 1002 is
            // reported as FSP 1001, LSP 1002.
            EXPECT_NE(log.find(StrFormat("FSP %d, LSP %d\n", c.sps.front(), c.sps.back())), log.npos) << log;
        }
    }
}

TEST_F(Extract, LooksForTheRangeInEachLineOfAFile) {
    const auto part = [](const char *name, int firstSP, int step) {
        return Survey::MakeLine({.streamers = 0, .shots = 6, .names = {name}, .firstSP = firstSP, .spStep = step});
    };
    // Each part has six shots: A falls from 3006 to 3001, B from 2006 to 2001, C rises from 4001
    // to 4006, and the second part of A goes on from 3000 down to 2995.
    const Survey::Line lines[] = {part("A", 3006, -1), part("B", 2006, -1), part("C", 4001, 1), part("A", 3000, -1)};
    parms.nodes = Configure(lines[0], Vessel);
    // A range may touch several lines: 2005 to 3001 takes 3001 from A, and 2006 and 2005 from B. A
    // single bound concerns the line that contains it, so an end at 3005 takes nothing from B,
    // although its numbers are all lower. The two parts of A count as one line with one FSP and
    // LSP, even with B and C between them.
    const struct {
        int from;
        int to;
        const char *sps;
        const char *log;
        bool withSecondPart = false; ///< of line A
    } cases[] = {
        {2003, 2001, "2003\r\n2002\r\n2001\r\n", "File complete: FSP 2003, LSP 2001\n"},
        {2001, 2003, "2003\r\n2002\r\n2001\r\n", "File complete: FSP 2003, LSP 2001\n"},
        {2005, 3001, "3001\r\n2006\r\n2005\r\n",
         "File complete: line A FSP 3001, LSP 3001; line B FSP 2006, LSP 2005\n"},
        {0, 3005, "3006\r\n3005\r\n", "File complete: FSP 3006, LSP 3005\n"},
        {0, 4002, "4001\r\n4002\r\n", "File complete: FSP 4001, LSP 4002\n"},
        {5001, 5005, "old", "No line of the file has shots in the SP range."},
        {3002, 2998, "3002\r\n3001\r\n3000\r\n2999\r\n2998\r\n", "File complete: FSP 3002, LSP 2998\n", true},
    };
    for (const auto &c : cases) {
        parms.fromSP = c.from;
        parms.toSP = c.to;
        for (const bool isP111 : {false, true}) {
            std::string joined;
            for (const Survey::Line &line : std::span(lines).first(c.withSecondPart ? 4 : 3)) {
                joined += isP111 ? Survey::P111Text(line) : Survey::P190Text(line);
            }
            parms.files = ListFiles({folder.Write("joined", joined)});
            // Fills the output beforehand, so a run that leaves the file alone can be told from
            // one that empties it. When no line has shots in the range, "old" must survive.
            folder.Write("joined_extracted", "old");
            const std::string log = Run();
            EXPECT_EQ(folder.Read("joined_extracted"), c.sps) << log;
            EXPECT_NE(log.find(c.log), log.npos) << log;
        }
    }
}

TEST_F(Extract, TakesTheLineNamesOfTwoVesselsForOneLine) {
    const Survey::Line line = Survey::MakeLine({.streamers = 0, .shots = 6});
    parms.nodes = Configure(line, Vessel);
    parms.fromSP = 5001;
    const std::string text = Survey::P111Text(line);
    // The replacement puts a copy of each such P1 line behind it under another line name, so a
    // shot then has two names. The dot doesn't match \r, so the copy goes in before the line
    // ending and takes over its \r.
    const std::regex record("\n(P1,0,)L1001P1001(.*)");
    for (const std::string &file : {text, std::regex_replace(text, record, "$&\n$1UNDERSHOOT$2")}) {
        parms.files = ListFiles({folder.Write("line", file)});
        const std::string log = Run();
        // If the two names were taken for two lines, the range would be looked for in each, and
        // the log would say that no line has shots in it.
        EXPECT_NE(log.find("From SP: 5001 is not in range: 1001:1006"), log.npos) << log;
    }
}

TEST_F(Extract, StartsBehindTheGapThatFromFallsInto) {
    // The missing numbers count among the eight, so the line still ends at 1008.
    const Survey::LineParms rising = {.streamers = 0, .shots = 8, .missingSPs = {1004, 1005}};
    Survey::LineParms falling = rising;
    falling.firstSP = 1008;
    falling.spStep = -1;
    // The start moves to the first shot behind the gap in shooting order: from 1004 to 1006 on the
    // rising line, from 1005 to 1003 on the falling one. With both bounds in the gap, 1006 is
    // start and end at once.
    const struct {
        Survey::LineParms line;
        int from;
        int to;
        int interval;
        const char *sps;
    } cases[] = {
        {rising, 1004, 0, 1, "1006\r\n1007\r\n1008\r\n"},
        {rising, 1005, 0, 5, "1006\r\n1008\r\n"},
        {rising, 1004, 1005, 1, "1006\r\n"},
        {falling, 1005, 1002, 1, "1003\r\n1002\r\n"},
    };
    for (const auto &c : cases) {
        const Survey::Line line = Survey::MakeLine(c.line);
        parms.nodes = Configure(line, Vessel);
        parms.fromSP = c.from;
        parms.toSP = c.to;
        parms.extract.sp_interval = c.interval;
        for (const std::string &text : {Survey::P190Text(line), Survey::P111Text(line)}) {
            parms.files = ListFiles({folder.Write("line", text)});
            EXPECT_NE(Run().find(StrFormat("From SP: %d was not found in the file.", c.from)), std::string::npos);
            EXPECT_EQ(folder.Read("line_extracted"), c.sps);
        }
    }
}

TEST_F(Extract, CopiesTheInputToP190) {
    for (const char *name : {"plain", "equator", "feet", "careless", "small objects", "no EOF record"}) {
        SCOPED_TRACE(name);
        const Survey::File &file = Survey::P190File(name);
        parms.files = ListFiles({file.Write(folder.Path())});
        const auto before = OpenP1Reader({}, folder.Path(file.name + ".p190"));
        // Configures the nodes that the input itself has, so the copy has to hold all its
        // positions.
        parms.nodes = ConfigNodesToP1Nodes(BuildNodeSetFromFile(before->GetNodes()));
        parms.extract.output_p1 = true;
        const std::string log = Run();
        ASSERT_NE(log.find("All processing complete."), log.npos) << log;

        const std::string output = file.name + ".p190_extracted";
        const auto after = OpenP1Reader({}, folder.Path(output));
        ASSERT_TRUE(after);
        ExpectSameShots(*before, *after); // single objects come first in the copy
        EXPECT_EQ(after->HasEOFRecord(), before->HasEOFRecord());

        const auto &header = after->GetHeaderRecords();
        // Just the record about the writer is new. The count of receiver groups, checked below,
        // must occur once and not be added a second time.
        ASSERT_EQ(header.size(), before->GetHeaderRecords().size() + 1);
        EXPECT_TRUE(header.back().text.starts_with("H2600 File written by")) << header.back().text;
        EXPECT_EQ(Count(folder.Read(output), "H1100RECEIVER GROUPS PER SHOT     24 "), 1);
    }
}

TEST_F(Extract, KeepsNorthingsThatNoReaderRestores) {
    const Survey::Line line =
        Survey::MakeLine({.shots = 2, .grid = {.south = true, .decimals = 0, .northing = 10211108}});
    // Like a Mercator grid, one of an unknown projection has no northings less 10,000,000.
    const std::string text = Utils::ReplaceText(Survey::P190Text(line), "H1800", "H2600");
    // H1800 is the projection record and H2600 free text, so the reader finds no projection in
    // this file. The copy must still read back with the same northings as its input.
    parms.files = ListFiles({folder.Write("a.p190", text)});
    const auto before = OpenP1Reader({}, folder.Path("a.p190"));
    parms.nodes = ConfigNodesToP1Nodes(BuildNodeSetFromFile(before->GetNodes()));
    parms.extract.output_p1 = true;
    Run();
    ExpectSameShots(*before, *OpenP1Reader({}, folder.Path("a.p190_extracted")));
}

TEST_F(Extract, NumbersReceiversAnew) {
    // Old numbers 1, 2, 3 on both streamers, whose new ones stand here.
    struct Case {
        ExtractRxModifyParms modify;
        std::vector<int> streamer1;
        std::vector<int> streamer2;
    };
    // Without restart the count runs on over the streamers: 1 to 3, then 4 to 6, or reversed 6 to
    // 4, then 3 to 1. With restart each streamer begins again, in one case at 1001 in steps of 2.
    // When rx_modify_reverse is set too, it wins over renumbering: streamer 2 gets 3, 2, 1.
    const Case cases[] = {
        {{}, {1, 2, 3}, {1, 2, 3}},
        {{.rx_modify_renumber = true}, {1, 2, 3}, {4, 5, 6}},
        {{.rx_modify_renumber = true, .rx_modify_renumber_reverse = true}, {6, 5, 4}, {3, 2, 1}},
        {{.rx_modify_renumber = true, .rx_modify_renumber_restart = true}, {1, 2, 3}, {1, 2, 3}},
        {{.rx_modify_renumber = true, .rx_modify_renumber_reverse = true, .rx_modify_renumber_restart = true},
         {3, 2, 1},
         {3, 2, 1}},
        {{.rx_modify_renumber = true,
          .rx_modify_renumber_start_number = 1001,
          .rx_modify_renumber_increment = 2,
          .rx_modify_renumber_restart = true},
         {1001, 1003, 1005},
         {1001, 1003, 1005}},
        {{.rx_modify_reverse = true, .rx_modify_renumber = true}, {3, 2, 1}, {3, 2, 1}},
    };
    Survey::Line line = Survey::MakeLine({.groups = 3, .shots = 4});
    // Must come before the receiver is removed below, so that the configuration follows the full
    // line.
    parms.nodes = Configure(line, All);
    // The second shot lacks a receiver.
    std::erase_if(line.shots[1].positions,
                  [](const Survey::Position &p) { return p.node.streamer == 1 && p.node.receiver == 2; });
    const std::string output = Add("L1.p190", line);
    parms.extract.output_p1 = true;
    for (const Case &c : cases) {
        parms.extract.RxModify = c.modify;
        Run();
        for (int streamer = 1; streamer <= 2; ++streamer) {
            const std::vector<int> &numbers = streamer == 1 ? c.streamer1 : c.streamer2;
            const auto shots = ReadReceivers(folder.Path(output), streamer);
            ASSERT_EQ(shots.size(), line.shots.size());
            for (std::size_t i = 0; i < shots.size(); ++i) {
                std::map<int, double> expected;
                for (const Survey::Position &position : line.shots[i].positions) {
                    if (position.node.kind == 'R' && position.node.streamer == streamer) {
                        // The old number less 1 is the index, whether or not its neighbours are
                        // there. In the second shot receiver 3 thus keeps the new number it has in
                        // the other shots, and the gap of receiver 2 doesn't close.
                        expected[numbers[static_cast<std::size_t>(position.node.receiver - 1)]] = position.easting;
                    }
                }
                EXPECT_EQ(shots[i], expected) << "case " << &c - cases << ", shot " << i;
            }
        }
    }
}

TEST_F(Extract, NumbersOnlyTheReceiversThatEachFileHas) {
    const Survey::Line full = Survey::MakeLine({.groups = 5, .shots = 1});
    const Survey::Line shorter = Survey::MakeLine({.groups = 3, .shots = 1, .firstSP = 2001});
    // Ten receivers are configured, five on each streamer, but the first file has only six of
    // them.
    parms.nodes = Configure(full, All);
    parms.extract.output_p1 = true;
    parms.extract.output_file = folder.Path("all");
    parms.extract.RxModify = {.rx_modify_renumber = true, .rx_modify_renumber_reverse = true};
    for (const bool isP111 : {false, true}) {
        const auto text = [&](const auto &line) { return isP111 ? Survey::P111Text(line) : Survey::P190Text(line); };
        parms.files = ListFiles({folder.Write("1", text(shorter)), folder.Write("2", text(full))});
        Run();
        std::vector<int> numbers;
        const auto reader = OpenP1Reader({}, folder.Path("all"));
        for (auto shot = reader->GetFirstShot(); shot; shot = reader->GetNextShot()) {
            for (const P1Record &record : shot->GetRecords()) {
                if (record.IsReceiver()) {
                    numbers.push_back(record.GetReceiverNumber());
                }
            }
        }
        // Each file is counted by the receivers it has and not by the configuration: the short one
        // starts at 6, the full one at 10. If the configuration set the count, the first file
        // would start at 10 as well.
        EXPECT_EQ(numbers, (std::vector{6, 5, 4, 3, 2, 1, 10, 9, 8, 7, 6, 5, 4, 3, 2, 1})) << isP111;
    }
}

TEST_F(Extract, JoinsSeveralFilesInOneOutput) {
    const Survey::Line line1 = Survey::MakeLine({.shots = 3, .names = {"L1"}});
    const Survey::Line line2 = Survey::MakeLine({.shots = 4, .names = {"L2"}, .firstSP = 50, .spStep = -1});
    Add("L1.p190", line1);
    parms.files.push_back(ListFiles({folder.Write("broken.p190", "H0100 nothing else\r\n")}).front());
    Add("L2.p190", line2);
    parms.nodes = Configure(line1, Few);
    // The old content must go, yet the second line has to be added behind the first: the output is
    // emptied once per run and not once per file.
    parms.extract.output_file = folder.Write("all.txt", "old");
    parms.extract.OutputRecords = {OutputRecord::LineName, OutputRecord::RecordIdentifier};
    std::string log = Run();
    EXPECT_EQ(folder.Read("all.txt"), ExpectedText(line1, parms) + ExpectedText(line2, parms));
    EXPECT_NE(log.find("broken.p190: No shots found."), log.npos) << log;
    parms.fromSP = 2;
    parms.toSP = 3;
    EXPECT_EQ(Run().find("-99999"), std::string::npos);
    parms.fromSP = parms.toSP = 0;

    // This is still the log of the first run, since that of the second was searched without being
    // kept.
    EXPECT_EQ(log.find("not found in this file"), log.npos) << log;

    parms.extract.output_p1 = true;
    log = Run();
    const std::string text = folder.Read("all.txt");
    EXPECT_EQ(Count(text, "H0100"), 1);
    EXPECT_EQ(Count(text, "EOF"), 1);
    // 80 characters and the line ending make 82, so EOF opens the last line and nothing follows
    // it.
    EXPECT_EQ(text.find("EOF"), text.size() - 82); // a line of 80 characters
    // Three shots of L1 and four of L2, with one vessel record each.
    EXPECT_EQ(Count(text, "\nVL"), 7);

    const std::string warning = "datum or projection in the header of this file differs";
    EXPECT_EQ(Count(log, warning), 1) << log; // the broken file has neither
    Add("zone32.p190", Survey::MakeLine({.shots = 3, .grid = {.zone = 32}}));
    // The second warning comes from the file in zone 32. L2 has the same grid as L1 and brings
    // none.
    EXPECT_EQ(Count(Run(), warning), 2);
}

TEST_F(Extract, TellsWhichNodesLaterFilesLack) {
    const Survey::Line wide = Survey::MakeLine({.streamers = 2, .groups = 5, .shots = 2});
    Add("wide.p190", wide);
    Add("narrow.p190", Survey::MakeLine({.streamers = 1, .groups = 5, .shots = 2}));
    Add("short.p190", Survey::MakeLine({.streamers = 2, .groups = 4, .shots = 2}));
    const std::string text190 = Survey::P190Text(wide);
    // The 1 added to the position skips the line break, so the file starts with the V of its first
    // vessel record.
    const std::string bare = folder.Write("bare.p190", text190.substr(text190.find("\nV") + 1)); // without a header
    parms.files.push_back(ListFiles({bare}).front());
    parms.nodes = Configure(wide, Receivers); // "node 0" to "node 9"
    const std::string log = Run();
    const std::string text = "not found in this file: ";
    EXPECT_EQ(Count(log, text), 2) << log;
    // Nodes are named streamer by streamer: 0 to 4 on the first, 5 to 9 on the second. The narrow
    // file lacks the second streamer, the short one lacks receiver 5 of both, which are nodes 4
    // and 9. The bare file has them all and adds no third message.
    EXPECT_NE(log.find(text + "node 5, node 6, node 7, node 8, node 9\n"), log.npos) << log;
    EXPECT_NE(log.find(text + "node 4, node 9\n"), log.npos) << log;

    parms.files = ListFiles({folder.Write("1.p111", Survey::P111Text(wide)), //
                             folder.Write("2.p111", Survey::P111Text(wide))});
    for (const bool outputP1 : {false, true}) {
        parms.extract.output_p1 = outputP1;
        // The two files have the same nodes, so nothing may be reported in either kind of output.
        EXPECT_EQ(Count(Run(), text), 0);
    }
}

TEST_F(Extract, LeavesMissingDepthsBlankInP190) {
    const Survey::Line line = Survey::MakeLine({.streamers = 1, .groups = 3, .shots = 1});
    std::string text = Survey::P190Text(line);
    const std::size_t receivers = text.find("\nR") + 1;
    // One character for the R, 26 for the first receiver and 4 + 9 + 9 for number, easting and
    // northing of the second put its depth at offset 49. Four blanks replace four characters, so
    // the columns behind them don't move.
    text.replace(receivers + 49, 4, "    "); // the depth of the second one
    parms.files = ListFiles({folder.Write("L1.p190", text)});
    parms.nodes = Configure(line, All);
    parms.extract.output_p1 = true;
    Run();
    const std::string copy = folder.Read("L1.p190_extracted");
    // The copy has to repeat all 80 characters of the record; a depth written as zero would break
    // the match.
    EXPECT_NE(copy.find(text.substr(receivers, 80)), copy.npos) << copy;

    parms.nodes = Configure(line, Receivers);
    parms.extract.output_p1 = false;
    parms.extract.OutputRecords = {OutputRecord::RecordIdentifier, OutputRecord::Depth, OutputRecord::ShotpointNumber};
    Run();
    const std::string table = folder.Read("L1.p190_extracted");
    // The depth stands between name and shot number, so a blank one leaves two delimiters side by
    // side. A single hit in three rows shows that the other two have their depths.
    EXPECT_EQ(Count(table, ",,"), 1) << table;
    EXPECT_EQ(Count(table, "node 1,,1001"), 1) << table;
}

TEST_F(Extract, KeepsMicrosecondsInP190) {
    const Survey::Line line = Survey::MakeLine({.streamers = 1, .groups = 3, .shots = 1});
    const std::string text = Survey::P190Text(line, {.microseconds = true});
    parms.files = ListFiles({folder.Write("L1.p190", text)});
    parms.nodes = Configure(line, All);
    parms.extract.output_p1 = true;
    Run();
    // With microseconds the record has 86 characters, six more than usual. The line ending is
    // searched for as well, so neither a shortened nor a longer record passes.
    const std::string vessel = text.substr(text.find("\nV") + 1, 86);
    EXPECT_NE(folder.Read("L1.p190_extracted").find(vessel + "\r\n"), std::string::npos) << vessel;
}

TEST_F(Extract, WarnsOfReceiversWithoutShotPoints) {
    const Survey::Line line = Survey::MakeLine({.shots = 2});
    Add("L1.p190", line);
    parms.extract.output_p1 = true;
    parms.nodes = Configure(line, All);
    // The same file passes without the warning when its other nodes are configured too, so the
    // warning depends on the choice of nodes.
    EXPECT_EQ(Run().find("belong to no shot point"), std::string::npos);
    parms.nodes = Configure(line, Receivers);
    EXPECT_NE(Run().find("belong to no shot point"), std::string::npos);
}

TEST_F(Extract, RefusesRunsThatCannotSucceed) {
    const Survey::Line line = Survey::MakeLine({.groups = 3, .shots = 2});
    const std::string output = Add("L1.p190", line);
    // Nodes and extract settings are set anew before change() runs, so a refusal has the one cause
    // that change() brings in. This also drops the table that the fixture chose. parms.files isn't
    // reset, and a change to it has to be undone by the caller.
    const auto refuses = [&](const std::string &reason, auto change) {
        parms.nodes = Configure(line, Receivers);
        parms.extract = {.config_name = "near"};
        change();
        const std::string log = Run();
        EXPECT_NE(log.find(reason), log.npos) << log;
        EXPECT_EQ(log.find("complete"), log.npos) << log;
        // A refused run may not leave even an empty output behind. This holds for the next call
        // too, which would otherwise find the file of the one before.
        EXPECT_FALSE(std::filesystem::exists(folder.Path(output)));
    };
    refuses("\"near\" has no nodes", [&] { parms.nodes.clear(); });
    refuses("choose one or more output records", [&] { parms.extract.output_p1 = false; });
    // Two streamers with three receivers each need six numbers, and 9998 + 5 is 10003, which
    // doesn't fit the four columns that P1/90 has for them.
    refuses("from 9998 to 10003",
            [&] { parms.extract.RxModify = {.rx_modify_renumber = true, .rx_modify_renumber_start_number = 9998}; });
    // With steps of -1 the sixth number is 2 - 5 = -3. The range is named from the lowest to the
    // highest number, whatever the direction.
    refuses("from -3 to 2", [&] {
        parms.extract.RxModify = {
            .rx_modify_renumber = true, .rx_modify_renumber_start_number = 2, .rx_modify_renumber_increment = -1};
    });
    refuses("an increment for the receiver numbers other than 0",
            [&] { parms.extract.RxModify = {.rx_modify_renumber = true, .rx_modify_renumber_increment = 0}; });
    // The second entry is the same P1/90 file, listed as P1/11. The format in the list is thus
    // enough for the refusal.
    refuses("can't share one output file", [&] {
        parms.extract.output_file = folder.Path(output);
        parms.files.push_back(parms.files.front());
        parms.files.back().dataFormat = DataFormat::P111;
    });
    // Takes away the entry added above, which would make the next run fail for the wrong reason.
    parms.files.pop_back();
    // The settings are valid here, and the refusal comes from comparing the nodes with the file's
    // own. No output may exist by then.
    refuses("None of the configured nodes was found", [&] {
        parms.nodes = {P1Node(NodeType::Float, DataFormat::None, {{1, 0, 0, 77, 0}, "float", ""})};
    });
}
