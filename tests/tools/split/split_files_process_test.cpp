/*
 * Runs the split over small survey files in a temporary folder and compares both outputs, the
 * report and the log with what the input calls for. The Split fixture holds the parameters, and
 * its band polygon leaves the side to the northing alone. RunOn writes the input, runs the process
 * and loads the two parts; ReportRows then reads the report. The SplitBy test takes generated
 * survey lines instead and checks the outputs against SplitByGeometry, which works out the sides
 * on its own. Most other tests build records with a chosen northing, 150 being inside the default
 * band and 250 outside.
 */
#include "epsg/database/epsg_db.h"
#include "epsg/entities/epsg_entities.h"
#include "foundation/text/string_utils.h"
#include "p1/reader/p1_reader.h"
#include "tests/support/command_output.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/survey_files.h"
#include "tests/tools/split/split_files_p294.h"
#include "tests/tools/tool_run.h"
#include "tools/split/split_files_process.h"
#include "tools/split/split_outputs.h"

#include <algorithm>
#include <filesystem>
#include <set>

#include <gtest/gtest.h>

using namespace Domain;
using Utils::StrFormat;

namespace {

using Texts = std::vector<std::string>;

bool Has(const std::string &text, const std::string &part) { return text.find(part) != std::string::npos; }

// Text without a line feed is taken as cards of 80 characters; other text is cut at its line feeds
// and loses its carriage returns. Only one of the two loops runs. A line feed at the very end adds
// no empty line, so "a\r\nb\r\n" gives "a" and "b".
Texts LinesOf(const std::string &text) {
    Texts lines;
    for (std::size_t i = 0; !Has(text, "\n") && i < text.size(); i += 80) {
        lines.push_back(text.substr(i, 80));
    }
    for (std::size_t begin = 0, end = 0; Has(text, "\n") && begin < text.size(); begin = end + 1) {
        end = std::min(text.find('\n', begin), text.size());
        std::erase(lines.emplace_back(text.substr(begin, end - begin)), '\r');
    }
    return lines;
}

// Without what a split adds or changes in a header.
Texts OwnLinesOf(const std::string &text) {
    // This also drops such lines when they stood in the input, so an expected text that may hold
    // them has to pass through here as well before it is compared.
    Texts lines = LinesOf(text);
    std::erase_if(lines, [](const std::string &line) {
        return Has(line, "OGP,") || Has(line, "File written by") || Has(line, "Original File");
    });
    return lines;
}

ExdatData Corner(double x, double y, bool isGeographic = false) {
    ExdatData corner;
    corner.X = x;
    corner.Y = y;
    corner.IsGeographic = isGeographic;
    return corner;
}

// A test changes parms first and then calls Run or RunOn, which fill log and hasErrors. With both
// folder names empty the outputs are looked for beside the input, in the temporary folder.
class Split : public testing::Test {
  protected:
    Split() {
        parms.InsideName = "in";
        parms.OutsideName = "ex";
        parms.InsideFolder = parms.OutsideFolder = "";
        parms.ReportFile = "report.txt";
        parms.ReportIn = parms.ReportOut = true;
        parms.ReaderParms.AllowShortLines = true;
        SetBand(100, 200);
    }

    // Inside is what lies between two northings.
    void SetBand(double south, double north) {
        // Eastings reach from -1 to 5,000,000, so the usual 505231.6 lies well within and only the
        // northing tells in from out. The corners go round the rectangle in order; in another
        // order the edges would cross.
        parms.Polygon = {{Corner(-1, south), Corner(5e6, south), Corner(5e6, north), Corner(-1, north)}};
    }

    void Run(const Texts &paths, int steps = 1000000) {
        parms.Files = ListFiles(paths);
        for (P1FileDetails &file : parms.Files) {
            // A .p294 file gets its format from its extension alone, and what is still None after
            // that becomes P190, so no file reaches the process without a format.
            file.dataFormat = file.filePath.ends_with(".p294") ? DataFormat::P294 : file.dataFormat;
            file.dataFormat = file.dataFormat == DataFormat::None ? DataFormat::P190 : file.dataFormat; // as the list
        }
        SplitFilesProcess process(parms);
        log = RunTool(process, steps);
        hasErrors = process.HasErrors();
    }

    // The input is written as "a" with that extension.
    void RunOn(const std::string &extension, const std::string &text) {
        // A missing output reads as empty text, which is how tests see that nothing was written.
        // Nothing here removes an output of an earlier run in the same test, so tests that expect
        // an empty part do the failing run before the good one.
        Run({folder.Write("a." + extension, text)});
        inside = Read("a.in." + extension);
        outside = Read("a.ex." + extension);
    }

    bool Exists(const std::string &name) const { return std::filesystem::exists(folder.Path(name)); }
    std::string Read(const std::string &name) const { return Exists(name) ? folder.Read(name) : ""; }

    // With single blanks.
    Texts ReportRows() const {
        // Squeezing the blanks turns a padded row into one like "In A_007 0007 1 2", so tests
        // don't depend on column widths. The heading begins with "In/Out", which has no blank
        // after "In", and is passed over along with the polygon's corners.
        Texts rows;
        for (std::string line : LinesOf(Read("report.txt"))) {
            line.erase(std::unique(line.begin(), line.end(), [](char a, char b) { return a == ' ' && b == ' '; }),
                       line.end());
            if (line.starts_with("In ") || line.starts_with("Out ")) {
                rows.push_back(line);
            }
        }
        return rows;
    }

    // UTM zone 31 north.
    void UseCRSOfSurvey() {
        // The code and the database both come from a reader of a one-shot P1/11 file, so parms get
        // the very CRS that the survey helpers write in their headers. That file is not split
        // itself.
        const auto reader =
            OpenP1Reader({}, folder.Write("crs.p111", Survey::P111Text(Survey::MakeLine({.shots = 1}))));
        const int code = reader->GetProjectedCRSCode();
        parms.SetProjectedCRS(*reader->GetEPSGDB()->DAO<EPSG::CoordRefSys>().GetByCode(code));
    }

    TempFolder folder;
    SplitFilesProcessParms parms;
    std::string log;
    bool hasErrors = false;
    std::string inside;
    std::string outside;
};

// Equality is exact, coordinates included: a position has to come out of the split with the same
// numbers, not merely close ones.
struct Place {
    std::string lineName;
    int sp;
    double easting;
    double northing;
    bool operator==(const Place &) const = default;
};

// Both lists keep the order of the file. A position that belongs to both sides stands in both of
// them.
struct Parts {
    std::vector<Place> inside;
    std::vector<Place> outside;
};

// The kind is that of `Survey::NodeId`.
Parts SplitByGeometry(const Survey::Line &line, char kind, double south, double north) {
    // The edges themselves count as outside, just as the tests with a northing of 200.0 expect.
    const auto isIn = [&](double northing) { return northing > south && northing < north; };
    Parts parts;
    for (const Survey::Shot &shot : line.shots) {
        // A set of bools can say three things: empty means nothing to test, one value means a
        // clear side, and both values mean that the tests disagree.
        std::vector<std::set<bool>> tests; // for each position
        std::set<bool> ofShot;
        for (const Survey::Position &position : shot.positions) {
            std::set<bool> &own = tests.emplace_back();
            if (position.node.kind == kind) {
                own.insert(isIn(position.northing));
            }
            for (const Survey::Position &source : shot.positions) {
                // A CMP lies midway between a receiver and a source, and every source of the shot
                // gives one. In a band from 100 to 200, a receiver at 150 with sources at 210 and
                // 260 has midpoints at 180 and 205, one inside and one outside.
                if (kind == 'C' && position.node.kind == 'R' && (source.node.kind == 'S' || source.node.kind == 'Z')) {
                    own.insert(isIn((position.northing + source.northing) / 2));
                }
            }
            ofShot.insert(own.begin(), own.end());
        }
        for (std::size_t i = 0; i < tests.size(); ++i) {
            const Survey::Position &position = shot.positions[i];
            // Only a receiver with a test of its own goes by that test, and one midpoint inside is
            // enough to put it inside, so it never lands on both sides. Any other position follows
            // the whole shot: to both sides if the shot is divided, and to neither if nothing in
            // it could be tested.
            const bool goesAlone = position.node.kind == 'R' && !tests[i].empty();
            for (const bool side : goesAlone ? std::set<bool>{tests[i].contains(true)} : ofShot) {
                (side ? parts.inside : parts.outside)
                    .push_back({shot.lineName, shot.sp, position.easting, position.northing});
            }
        }
    }
    return parts;
}

// Shots and records are flattened in reading order, so comparing two such lists also finds records
// that changed places.
std::vector<Place> ReadPlaces(const std::string &path, const P1ReaderParms &parms) {
    std::vector<Place> places;
    const auto reader = OpenP1Reader(parms, path);
    for (auto shot = reader->GetFirstShot(); shot; shot = reader->GetNextShot()) {
        for (const P1Record &record : shot->GetRecords()) {
            places.push_back({std::string(record.GetLineName()), shot->GetSPNumber(), record.easting, record.northing});
        }
    }
    return places;
}

// Each receiver's own text, behind what its line says of all.
std::multiset<std::string> ReceiversOf(const Texts &lines) {
    std::multiset<std::string> receivers;
    for (const std::string &line : lines) {
        if (line.starts_with("R1,")) {
            // The added "." becomes a last field that both loops below leave out, so empty fields
            // at the end of the line are never the last ones.
            const Texts fields = Utils::SplitString(line + ",.", ',');
            const auto join = [&](std::size_t first, std::size_t end) {
                std::string text;
                for (std::size_t i = first; i < std::min(end, fields.size() - 1); ++i) {
                    text += fields[i] + ',';
                }
                return text;
            };
            // The first receiver and a later one are brought to the same form: 11 fields of the
            // line and 10 of the receiver. For the first these are fields 11 to 14 and 21 to 26,
            // for a later one a group of ten from field 27 on. So a receiver that moves to the
            // front of its line still compares equal. Fields 15 to 20 stand only with the first
            // and are left out.
            receivers.insert(join(0, 15) + join(21, 27));
            for (std::size_t i = 27; i + 1 < fields.size(); i += 10) {
                receivers.insert(join(0, 11) + join(i, i + 10));
            }
        }
        // A P1/90 line holds up to three groups of 26 characters, at offsets 1, 27 and 53, and
        // what follows offset 79 holds for all three. Blank groups are skipped, because a split
        // may leave different gaps.
        for (std::size_t i = 1;
             line.starts_with('R') && !line.starts_with("R1,") && i < std::min<std::size_t>(79, line.size()); i += 26) {
            if (const std::string group = line.substr(i, 26); !Utils::Trim(group).empty()) {
                receivers.insert(group + line.substr(std::min<std::size_t>(79, line.size())));
            }
        }
    }
    return receivers;
}

// The search goes on behind the last match, so order counts, and a line that comes twice in the
// part has to come twice in the whole. The end is checked before next is moved on, since stepping
// past it would be undefined.
bool IsSubsequence(const Texts &part, const Texts &whole) {
    auto next = whole.begin();
    return std::ranges::all_of(part, [&](const std::string &line) {
        next = std::find(next, whole.end(), line);
        return next != whole.end() && (++next, true);
    });
}

// The type goes to the process and the letter to SplitByGeometry. The two have to mean the same
// kind of node, or the test compares different rules.
struct Mode {
    NodeType type;
    char kind;
    bool isP111;
};

class SplitBy : public Split, public testing::WithParamInterface<Mode> {};

INSTANTIATE_TEST_SUITE_P(Modes, SplitBy,
                         testing::Values(Mode{NodeType::Vessel, 'V', false}, Mode{NodeType::Vessel, 'V', true},
                                         Mode{NodeType::Antenna, 'A', false}, Mode{NodeType::Echo, 'E', false},
                                         Mode{NodeType::Source, 'Z', false}, Mode{NodeType::Float, 'F', false},
                                         Mode{NodeType::FiringSource, 'S', false},
                                         Mode{NodeType::FiringSource, 'S', true}, Mode{NodeType::CMP, 'C', false},
                                         Mode{NodeType::CMP, 'C', true}, Mode{NodeType::Receiver, 'R', false},
                                         Mode{NodeType::Receiver, 'R', true}),
                         [](const auto &mode) {
                             // The bool has to become a std::string before the letter is added; a
                             // char plus a string literal would only move a pointer. The names
                             // come out like "V_P190" and have to differ from each other.
                             return mode.param.kind + std::string(mode.param.isP111 ? "_P111" : "_P190");
                         });

// Fields have fixed widths, and the northing takes the nine characters from offset 55. An empty
// northing leaves these blank, which makes a record without a full grid position.
std::string Data(char letter, const char *name, int sp, const char *northing) {
    return StrFormat("%c%-12s   11 %6d603000.74N0030542.85E 505231.6%9s 125.1122010203 \r\n", letter, name, sp,
                     northing);
}
// Without a northing the easting is blank too. The widths 4 + 9 + 9 + 4 make the 26 characters
// that ReceiversOf cuts by.
std::string Group(int number, const char *northing) {
    return StrFormat("%4d%9s%9s 8.0", number, *northing ? "505231.6" : "", northing);
}
// Three groups fill the 78 characters, and fewer are padded, so the final "1" always stands in
// column 80.
std::string Receivers(const std::string &groups) { return StrFormat("R%-78s1\r\n", groups.c_str()); }
const std::string P190Header = "H0100 SURVEY AREA\r\n";

std::string P111Header() {
    const std::string text = Survey::P111Text(Survey::MakeLine({.shots = 1}), {.lineEnd = "\r\n"});
    // The header ends before the first P1 or S1 record, whichever comes first, and the + 1 keeps
    // the line feed in front of it. With neither record, npos + 1 would be 0 and the header empty.
    return text.substr(0, std::min(text.find("\nP1,"), text.find("\nS1,")) + 1);
}
// Only the grid position is filled in; the geographic fields stay empty. Tests give successive
// shots different seconds so that their times move on.
std::string P111Source(const char *name, int sp, int second, const char *northing) {
    return StrFormat("S1,0,%s,,%d,,1,2024:05:01:01:02:%02d.0,2,G1,1,,505231.6,%s,,,,,,,,,,,,,\r\n", name, sp, second,
                     northing);
}

} // namespace

// Checks each generated file three ways: the positions read back from both parts, the order of the
// copied lines, and that no input line or receiver is missing from the two parts together.
TEST_P(SplitBy, PutsEachPositionOnItsSideAndLosesNothing) {
    const Mode mode = GetParam();
    parms.P1RecType = mode.type;
    int splitFiles = 0;
    for (const Survey::File &file : mode.isP111 ? Survey::P111Files() : Survey::P190Files()) {
        SCOPED_TRACE(file.name);
        // The band follows the vessel from its third shot to its 21st, so a file needs at least 21
        // shots. The limits are taken from the line itself and hold wherever it lies.
        const double south = file.line.shots[2].Vessel().northing - 130.013;
        const double north = file.line.shots[20].Vessel().northing + 0.013;
        SetBand(south, north);
        const Parts expected = SplitByGeometry(file.line, mode.kind, south, north);
        Run({file.Write(folder.Path())});
        // A file without any node of the kind has nothing on either side, and then the process has
        // to report an error. Such files are skipped, and splitFiles makes sure at the end that
        // not all of them were.
        ASSERT_EQ(hasErrors, expected.inside.empty() && expected.outside.empty()) << log;
        if (hasErrors) {
            continue;
        }
        ++splitFiles;
        const std::string inName = SplitOutputName(parms.Files[0], "in");
        const std::string exName = SplitOutputName(parms.Files[0], "ex");
        EXPECT_TRUE(ReadPlaces(folder.Path(inName), parms.ReaderParms) == expected.inside);
        EXPECT_TRUE(ReadPlaces(folder.Path(exName), parms.ReaderParms) == expected.outside);
        if (Has(log, "in neither file")) { // the last shot of a file that was cut
            EXPECT_EQ(file.name, "cut");
            continue;
        }

        const Texts input = OwnLinesOf(file.text);
        // Splitting by receiver or CMP takes receiver lines apart, so these can't be found again
        // as whole lines. They are left out of the checks by line and compared by single receivers
        // instead.
        const bool cutsLines = mode.kind == 'R' || mode.kind == 'C';
        Texts both;
        for (const std::string &name : {inName, exName}) {
            const std::string text = folder.Read(name);
            // Equal counts show that the line ends stayed CR LF, or that text in cards has neither
            // character.
            EXPECT_EQ(std::ranges::count(text, '\r'), std::ranges::count(text, '\n'));
            Texts lines = OwnLinesOf(text);
            both.insert(both.end(), lines.begin(), lines.end());
            std::erase_if(lines, [&](const std::string &line) { return cutsLines && line.starts_with('R'); });
            EXPECT_TRUE(IsSubsequence(lines, input)) << name;
        }
        const std::set<std::string> written(both.begin(), both.end());
        // Whole lines may stand in both parts, as headers do, so it is enough here that each one
        // turns up somewhere.
        for (const std::string &line : input) {
            EXPECT_TRUE(written.contains(line) || (cutsLines && line.starts_with('R'))) << line;
        }
        // Unlike the set of lines, these multisets count: a receiver written to both parts fails
        // the comparison just like one that was lost.
        EXPECT_TRUE(!cutsLines || ReceiversOf(both) == ReceiversOf(input));
    }
    EXPECT_GT(splitFiles, 0);
}

// A P1/11 line gives only its first receiver a latitude and longitude. When that one goes to the
// other part, the split has to work out the values for the receiver that takes its place.
TEST_F(Split, GivesTheNewFirstReceiverOfALineItsLatitudeAndLongitude) {
    const Survey::Line line = Survey::MakeLine({.streamers = 1, .shots = 1});
    parms.P1RecType = NodeType::Receiver;
    // The band begins a metre south of receiver 5, which keeps that one inside and leaves receiver
    // 6 as the first of the outside part.
    SetBand(line.shots[0].Find({.kind = 'R', .vessel = 1, .streamer = 1, .receiver = 5})->northing - 1, 9e6);
    for (const Survey::P111Layout &layout :
         {Survey::P111Layout{.version = 10}, {.version = 20, .errorEllipses = true}, {.otherNotations = true}}) {
        RunOn("p111", Survey::P111Text(line, layout));
        EXPECT_TRUE(Has(LinesOf(outside).at(0), "a.ex.p111"));
        EXPECT_TRUE(Has(outside, "\nH1,0,2,0,Original File,2,a.p111,,\r\n"));
        const auto reader = OpenP1Reader({}, folder.Path("a.ex.p111"));
        reader->StartFormatChecking({});
        reader->SetReadErrorEllipses(true);
        const P1ShotPtr shot = reader->GetFirstShot();
        const auto first = std::ranges::find_if(shot->GetRecords(), &P1Record::IsReceiver);
        // Without this check the lines below would read through the end iterator.
        ASSERT_NE(first, shot->GetRecords().end());
        EXPECT_EQ(first->GetReceiverNumber(), 6);
        // The header of these files doesn't describe error ellipses.
        EXPECT_TRUE(layout.errorEllipses || first->Extras().messages.empty()) << first->Extras().messages.at(0);
        EXPECT_DOUBLE_EQ(first->GetErrorEllipse().semiMajorAxis, layout.errorEllipses ? 3.1 : 0);
        const Survey::LatLon expected = ToLatLon(line.parms.grid, first->easting, first->northing);
        // A tolerance of 1e-8 degrees is about a millimetre on the ground.
        EXPECT_NEAR(first->latitude, expected.latitude, 1e-8);
        EXPECT_NEAR(first->longitude, expected.longitude, 1e-8);
    }
}

// Goes through the cases of a shot in turn: inside, on the edge, without a northing, without a
// vessel, cut short, inside again, and outside on a second line.
TEST_F(Split, ReportsTheRangesOfEachLineAndCountsShotsWithoutAPosition) {
    // Three characters from the third on are the sequence number, counted from 1: "A_007" gives
    // 0007 and "B_012" gives 0012.
    parms.SequenceStart = 3;
    parms.SequenceLen = 3;
    parms.PolyfileParms.DataFilePath = "area.txt";
    const std::string in = Data('V', "A_007", 1, "150.0") + Data('V', "A_007", 2, "199.9");
    const std::string onEdge = Data('V', "A_007", 3, "200.0");
    const std::string comment = "H2600 the vessel is lost\r\n";
    // SP 4 has no northing and SP 5 only a source, so these two are the ones counted in the log.
    // SP 6 is cut after 55 characters, right before its northing; its line reaches neither part,
    // and the count stays at 2. The comment behind SP 4 goes to both parts although its shot goes
    // to none.
    RunOn("p190", P190Header + in + onEdge + Data('V', "A_007", 4, "") + comment + Data('S', "A_007", 5, "150.0") +
                      Data('V', "A_007", 6, "150.0").substr(0, 55) + "\r\n" + Data('V', "A_007", 7, "150.0") +
                      Data('V', "B_012", 7, "50.0"));
    EXPECT_FALSE(hasErrors) << log;
    EXPECT_EQ(OwnLinesOf(inside), LinesOf(P190Header + in + comment + Data('V', "A_007", 7, "150.0")));
    EXPECT_EQ(OwnLinesOf(outside), LinesOf(P190Header + onEdge + comment + Data('V', "B_012", 7, "50.0")));
    EXPECT_TRUE(LinesOf(inside).at(1).starts_with("H2600 File written by"));
    EXPECT_TRUE(Has(log, "Line A_007: 2 shots without a position to test, in neither file: SP 4 - 5\n")) << log;
    // SP 3 on the edge went outside, so the inside shots make two ranges, 1 to 2 and 7 alone, and
    // the second row leaves the file name blank.
    EXPECT_TRUE(Has(log, StrFormat("\n%-50s SP      1 -      2\n%50s SP      7 -      7\na.ex.p190", "a.in.p190", "")))
        << log;
    EXPECT_TRUE(Has(log, "\nLine B_012\na.in.p190")) << log;
    EXPECT_EQ(Read("report.txt"), "Polygon: area.txt\r\n"
                                  "     -1.000E     100.000N\r\n5000000.000E     100.000N\r\n"
                                  "5000000.000E     200.000N\r\n     -1.000E     200.000N\r\n\r\n"
                                  "In/Out     Line name             Seq  From SP    To SP\r\n"
                                  "In         A_007                0007        1        2\r\n"
                                  "In         A_007                0007        7        7\r\n"
                                  "Out        A_007                0007        3        3\r\n"
                                  "Out        B_012                0012        7        7\r\n");
}

// Odd shot points lie inside and even ones outside, so no two inside shots join and 1200 shots
// give 600 ranges. With ReportOut off, the 600 outside ones have no rows. A run for the report
// alone must not even create the inside folder.
TEST_F(Split, KeepsAnyNumberOfRangesAndWritesNoDataForAReportAlone) {
    std::string text = P190Header;
    for (int sp = 1; sp <= 1200; ++sp) {
        text += Data('V', "A", sp, sp % 2 ? "150.0" : "250.0");
    }
    parms.ReportOnly = true;
    parms.ReportOut = false;
    parms.InsideFolder = "IN";
    RunOn("p190", text);
    EXPECT_EQ(ReportRows().size(), 600u);
    EXPECT_FALSE(Exists("IN") || Exists("a.ex.p190"));
}

// In the first shot the only tested receiver is inside, so blank receiver 1 goes inside with the
// whole shot. In the second, receivers 2 and 5 are inside and 3 is outside; the vessel line then
// goes to both parts, and the untested receivers 1 and 4 go to the outside one.
TEST_F(Split, SendsReceiversWithoutAPositionWithTheirShot) {
    parms.P1RecType = NodeType::Receiver;
    const std::string whole = Data('V', "A", 1, "50.0") + Receivers(Group(1, "") + Group(2, "150.0"));
    const std::string vessel = Data('V', "A", 2, "50.0");
    // An easting without a northing is no position either, which makes this the third receiver in
    // the logged count.
    const std::string halfBlank = "   4 505231.6          8.0";
    RunOn("p190", P190Header + whole + vessel + Receivers(Group(1, "") + Group(2, "150.0") + Group(3, "250.0")) +
                      Receivers(halfBlank + Group(5, "160.0")));
    EXPECT_EQ(OwnLinesOf(inside),
              LinesOf(P190Header + whole + vessel + Receivers(Group(2, "150.0")) + Receivers(Group(5, "160.0"))));
    EXPECT_EQ(OwnLinesOf(outside),
              LinesOf(P190Header + vessel + Receivers(Group(1, "") + Group(3, "250.0")) + Receivers(halfBlank)));
    EXPECT_TRUE(Has(log, "Receivers without a grid position: 3.")) << log;
}

// SP 7 occurs on line A inside and on line B outside, so a shot has to be known by its line as
// well as its number. The A1 and X1 lines go with the shot that follows them, the unknown T1 line
// with the one before it.
TEST_F(Split, PartsLinesWithEqualShotPointsAndKeepsNotesWithTheirShots) {
    parms.P1RecType = NodeType::FiringSource;
    const std::string first = "A1,0,A,,7,,1,,1,1,5\r\n" + P111Source("A", 7, 1, "150.0") + "T1,unknown\r\n";
    const std::string second = "A1,0,B,,7,,1,,1,1,6\r\n" + P111Source("B", 7, 2, "250.0");
    const std::string third = "X1,0,1,,1,1,1,B,8,1\r\n" + P111Source("B", 8, 3, "150.0");
    // This line names SP 7 of line B and follows that shot outside, although it stands behind SP
    // 8. The next one covers SP 7 to 8, which lie on different sides, and so goes to both parts.
    const std::string late = "K1,0,B,7,7,1\r\n";
    const std::string range = "K1,0,B,7,8,1\r\n";
    RunOn("p111", P111Header() + first + second + third + late + range);
    EXPECT_EQ(OwnLinesOf(inside), OwnLinesOf(P111Header() + first + third + range)) << log;
    EXPECT_EQ(OwnLinesOf(outside), OwnLinesOf(P111Header() + second + late + range));
    EXPECT_EQ(ReportRows().size(), 3u);
}

TEST_F(Split, GivesLinesThatNameAShotToItWhenItsShotPointComesAgain) {
    parms.P1RecType = NodeType::FiringSource;
    const std::string first = P111Source("A", 7, 1, "150.0") + P111Source("A", 8, 2, "150.0");
    // The A1 line names SP 7, which line A already has inside. It still belongs to the shot that
    // follows, the second SP 7 outside, and not to the earlier one of that number.
    const std::string again = "A1,0,A,,7,,2,,1,1,5\r\n" + P111Source("A", 7, 3, "250.0");
    RunOn("p111", P111Header() + first + again);
    EXPECT_EQ(OwnLinesOf(inside), OwnLinesOf(P111Header() + first));
    EXPECT_EQ(OwnLinesOf(outside), OwnLinesOf(P111Header() + again));

    const auto shot = [](int sp, const char *northing) {
        return Data('U', "A", sp, northing) + Data('S', "A", sp, northing); // a letter of the user's own
    };
    // The same holds for P1/90: the U record in front of the second SP 1 must go outside with its
    // S record instead of joining the first SP 1.
    RunOn("p190", P190Header + shot(1, "150.0") + shot(2, "250.0") + shot(1, "250.0"));
    EXPECT_EQ(OwnLinesOf(inside), LinesOf(P190Header + shot(1, "150.0")));
    EXPECT_EQ(OwnLinesOf(outside), LinesOf(P190Header + shot(2, "250.0") + shot(1, "250.0")));
}

TEST_F(Split, TakesTheSequenceNumberOfASecondHeaderAndRefusesOtherDefinitions) {
    parms.P1RecType = NodeType::FiringSource;
    const auto header = [](int sequence) { return P111Header() + StrFormat("H1,0,2,0,Sequence,8,%d,,\r\n", sequence); };
    const std::string first = header(41) + P111Source("A", 7, 1, "150.0");
    const std::string shot = P111Source("B", 7, 2, "250.0");
    // The second header changes parameter 8806 from 500000 to 400000, so coordinates behind it
    // would mean other places. One file can't hold both, and the run ends without an inside part.
    RunOn("p111", first + Utils::ReplaceText(header(42), "8806,500000", "8806,400000") + shot);
    EXPECT_TRUE(Has(log, "A second header defines other") && hasErrors && inside.empty()) << log;

    RunOn("p111", first + header(42) + shot);
    EXPECT_EQ(ReportRows(), (Texts{"In A 0041 7 7", "Out B 0042 7 7"})) << log;
    // Headers that differ only in the sequence number are accepted. Both go to each part, even to
    // the one that has no shot of the first sequence.
    EXPECT_EQ(OwnLinesOf(outside), OwnLinesOf(header(41) + header(42) + shot));
}

// The easting and northing stay the same while the longitude moves by 6 degrees, the width of a
// UTM zone, so line B can't belong to the selected grid. That is a warning only, and the file is
// split all the same.
TEST_F(Split, WarnsOfALineInAnotherGrid) {
    UseCRSOfSurvey();
    const std::string next = Utils::ReplaceText(Data('V', "B", 1, "6707123.7"), "N003", "N009"); // as in zone 32
    RunOn("p190", P190Header + Data('V', "A", 1, "6707123.7") + next);
    EXPECT_TRUE(Has(log, "of line B don't fit its grid in the selected CRS") && !hasErrors) << log;
}

TEST_F(Split, WarnsOfAShapefileInAnotherGrid) {
    UseCRSOfSurvey();
    SetBand(6'707'000, 6'708'000);
    parms.PolyfileParms.DataFilePath = folder.Path("area.shp");
    // Only the .prj file beside the polygon's path matters here, and it is written anew for each
    // CRS. It takes the gdalsrsinfo program on the machine.
    const auto warningFor = [this](const std::string &crs) {
        OutputOf("gdalsrsinfo -o wkt_esri " + crs + " > " + folder.Path("area.prj"));
        return parms.OtherGridWarning();
    };
    EXPECT_EQ(warningFor("EPSG:32631"), "");
    EXPECT_EQ(warningFor("EPSG:25831"), "") << "ETRS89 lies within a metre";
    EXPECT_TRUE(
        Has(warningFor("EPSG:23031"), "\"ED_1950_UTM_Zone_31N\", but the lines are in \"WGS 84 / UTM zone 31N\""));
    EXPECT_TRUE(Has(warningFor("EPSG:4326"), "\"GCS_WGS_1984\""));
    // Without a .prj file nothing is known about the polygon's grid, and no warning is given.
    std::filesystem::remove(folder.Path("area.prj"));
    EXPECT_EQ(parms.OtherGridWarning(), "");
}

TEST_F(Split, KeepsTheOldInsideFileWhenTheOutsideOneCannotTakeItsPlace) {
    folder.Write("a.in.p190", "old");
    SplitOutputs outputs(folder.Path("a.in.p190"), folder.Path("a.ex.p190"), false);
    outputs.WriteLine(Sides::Both, "new");
    // This turns the outside name into a folder with something in it, which a file can't replace.
    // It comes after the outputs are open, so only Commit runs into it, and the inside file has to
    // keep its old text.
    folder.Write("a.ex.p190/in the way", "");
    EXPECT_THROW(outputs.Commit(), std::runtime_error);
    EXPECT_EQ(Read("a.in.p190"), "old");
}

// File a has only a vessel record, while the split asks for the firing source. It must leave no
// outputs behind, and the next file still has to be split and reported.
TEST_F(Split, FailsAFileOfWhichNoShotCanBeTestedAndGoesOn) {
    parms.P1RecType = NodeType::FiringSource;
    Run({folder.Write("a.p190", P190Header + Data('V', "A", 1, "150.0")),
         folder.Write("b.p190", P190Header + Data('S', "B", 1, "150.0"))});
    EXPECT_TRUE(Has(log, "a.p190: No shot has a position to test")) << log;
    EXPECT_FALSE(Has(log, "All processing complete."));
    EXPECT_FALSE(Exists("a.in.p190") || Exists("a.ex.p190"));
    EXPECT_EQ(ReportRows(), Texts{"In B 0000 1 1"});
}

// Text behind EOF belongs to no shot and is copied to both parts. A header without shots is a
// valid file with nothing to do, while foreign text and an empty file are errors.
TEST_F(Split, KeepsWhatFollowsTheEndOfTheDataButRefusesOtherTexts) {
    RunOn("p190", P190Header + Data('V', "A", 1, "150.0") + "EOF\r\nchecked\r\n");
    EXPECT_TRUE(inside.ends_with("\nEOF\r\nchecked\r\n") && outside.ends_with("\nEOF\r\nchecked\r\n"));
    EXPECT_FALSE(Has(log, "in neither file")) << log;
    RunOn("p190", P190Header);
    EXPECT_TRUE(!hasErrors && Has(log, "No shots found.")) << log;
    RunOn("p190", P190Header + "Dear colleague\r\n");
    EXPECT_TRUE(hasErrors && Has(log, "it is no survey file") && !Has(log, "SP 0")) << log;
    RunOn("p190", "");
    EXPECT_TRUE(hasErrors && Has(log, "The file is empty.")) << log;
}

TEST_F(Split, NamesItsOutputsAndMakesTheirFolders) {
    const std::string text = P190Header + Data('V', "A", 1, "150.0");
    Survey::WriteZip(folder.Path("day.zip"), {{"a.p190", text}});
    parms.InsideFolder = "parts/IN";
    parms.OutsideFolder = folder.Path("far/EX");
    // The slash in "../x" becomes an underscore, so the name can't lead out of its folder: "day_a"
    // with ".._x" gives "day_a..._x.p190".
    parms.InsideName = "../x";
    Run({folder.Path("day.zip") + " > a.p190"});
    // A relative folder is taken from where the input lies, an absolute one as it stands. For an
    // entry of a zip file, the archive's name comes in front of the entry's.
    EXPECT_TRUE(Exists("parts/IN/day_a..._x.p190") && Exists("far/EX/day_a.ex.p190")) << log;

    // "day.zip" is a file, so no folder can be made below it. The outside part must not appear
    // either, although its own folder exists.
    parms.InsideFolder = "day.zip/IN";
    Run({folder.Write("b.p190", text)});
    EXPECT_TRUE(Has(log, "Cannot create the folder")) << log;
    EXPECT_FALSE(Exists("far/EX/b.ex.p190"));
}

TEST_F(Split, WritesItsReportOverNoInput) {
    parms.PolyfileParms.DataFilePath = folder.Write("area.txt", "corners");
    // The report is pointed first at the polygon's file and then at the P1 file being split.
    // Either would be lost if written over, so the run has to fail before anything is written.
    for (const char *name : {"area.txt", "a.p190"}) {
        parms.ReportFile = name;
        RunOn("p190", P190Header + Data('V', "A", 1, "150.0"));
        EXPECT_TRUE(hasErrors);
        EXPECT_FALSE(Has(Read(name), "Polygon:") || Exists("a.in.p190"));
    }
}

// One record lies inside and 48 lie outside, 82 characters each or nearly 4000 in all. The small
// part has to go as well when the large one fails, and so does the report.
TEST_F(Split, KeepsNeitherPartWhenOneDoesNotFitOnTheDisk) {
    std::string text = P190Header + Data('V', "A", 1, "150.0");
    for (int sp = 2; sp < 50; ++sp) {
        text += Data('V', "A", sp, "250.0");
    }
    const std::string path = folder.Write("a.p190", text);
    {
        // The limit holds only within these braces. The input is written before it and the checks
        // come after it.
        const FullDisk disk(1000);
        Run({path});
    }
    EXPECT_TRUE(hasErrors);
    EXPECT_FALSE(Exists("a.in.p190") || Exists("a.ex.p190") || Exists("report.txt"));
}

// The corners are degrees while the records are tested by their grid position, so without a CRS
// the run fails. SP 2 lies 2000 m north of SP 1, about 0.018 degrees, which puts it at 60.518 and
// beyond the tip at 60.51.
TEST_F(Split, TakesAPolygonInDegreesOnlyWithAProjection) {
    // The vessel is at 60.5 N, 3.095 E.
    parms.Polygon = {{Corner(3.09, 60.49, true), Corner(3.1, 60.49, true), Corner(3.095, 60.51, true)}};
    const std::string text = P190Header + Data('V', "A", 1, "6707123.7") + Data('V', "A", 2, "6709123.7");
    RunOn("p190", text);
    EXPECT_TRUE(hasErrors && inside.empty());
    UseCRSOfSurvey();
    RunOn("p190", text);
    EXPECT_EQ(ReportRows(), (Texts{"In A 0000 1 1", "Out A 0000 2 2"})) << log;
}

// Both nodes belong to vessel 1, with node 11 at offset 0 and node 12 at offset 5. SP 10 goes by
// the first position of node 11, 150: neither the 250 of node 12 before it nor the second 250 of
// node 11 counts.
TEST_F(Split, DecidesP294EventsByTheNodeOnTheVessel) {
    using namespace P294;
    const std::string header = Name("RAW7", 7) + Vessel(1) + Node(11, 1, 0) + Node(12, 1, 5) + "T1000 early\r\n";
    const std::string first = Event(10) + Position(12, 1, 250) + "C0001 remark\r\n" + Position(11, 1, 150) +
                              Position(11, 1, 250) + "E1400" + std::string(90, '9') + "\r\n";
    const std::string second = Event(12) + Position(11, 1, 160);
    const std::string onEdge = Event(13) + Position(11, 1, 200);
    // SP 11 has an E1210 line without coordinates and goes to neither part. It doesn't break the
    // reported range, which runs from 10 to 12. The remark inside the first event goes to both
    // parts.
    RunOn("p294", header + first + Event(11) + "E1210 1  111\r\n" + second + onEdge + "eof\r\n");
    EXPECT_EQ(inside, header + first + second + "eof\r\n") << log;
    EXPECT_EQ(outside, header + "C0001 remark\r\n" + onEdge + "eof\r\n");
    EXPECT_EQ(ReportRows(), (Texts{"In RAW7 0007 10 12", "Out RAW7 0007 13 13"}));
    EXPECT_TRUE(Has(log, "1 shot without a position to test, in neither file: SP 11\n")) << log;
}

TEST_F(Split, AsksForTheNodesOfP294SourcesThatHaveNone) {
    using namespace P294;
    // Nodes 31 and 33 belong to sources 301 and 303, and source 302 has none, so its number has to
    // be asked for. SP 4 fires source 304, which the header doesn't name, and gets no row in the
    // report.
    std::string text = Name("RAW7", 7) + Source(301) + Source(302) + Source(303) + Node(31, 301, 0) + Node(33, 303, 0);
    for (int sp = 1; sp <= 4; ++sp) {
        text += Event(sp, 300 + sp) + Position(31, 1, 50) + Position(32, 1, 150) + Position(33, 1, 250);
    }
    parms.P2Pos = P2Position::Source;
    Texts prompts;
    std::optional<int> node;
    parms.AskForNode = [&](const std::string &prompt) {
        prompts.push_back(prompt);
        return std::async(std::launch::async, [&] { return node; });
    };
    // While node is empty the answer gives no number, as when the question is cancelled, and the
    // run fails. With node 32 at 150 SP 2 lies inside. Each run asks once, which makes two
    // prompts.
    RunOn("p294", text);
    EXPECT_TRUE(hasErrors && outside.empty());
    node = 32;
    RunOn("p294", text);
    EXPECT_EQ(prompts, Texts(2, "Enter source 2 co-located node number (max 4 digits):"));
    EXPECT_EQ(ReportRows(), (Texts{"In RAW7 0007 2 2", "Out RAW7 0007 1 1", "Out RAW7 0007 3 3"})) << log;
}

// The digit behind the node number is 0 here, with degrees, where Position writes 1 with metres.
// 60 30 00.74 N is northing 6707123.7 in the survey's grid, inside this narrow band; the same
// latitude south is far outside it.
TEST_F(Split, TakesP294PositionsInDegreesOnlyWithAProjection) {
    using namespace P294;
    const std::string text = Name("RAW7", 7) + Vessel(1) + Node(11, 1, 0) + Event(1) +
                             "E1210 1  110 603000.740N  30542.850E\r\n" + Event(2) +
                             "E1210 1  110 603000.740S  30542.850E\r\n";
    SetBand(6707123, 6707125);
    RunOn("p294", text);
    EXPECT_TRUE(hasErrors && outside.empty());
    UseCRSOfSurvey();
    RunOn("p294", text);
    EXPECT_EQ(ReportRows(), (Texts{"In RAW7 0007 1 1", "Out RAW7 0007 2 2"})) << log;
}

TEST_F(Split, ProjectsKeepBlanksInThePolygonsFormat) {
    // Blanks at the ends of a value and a lone tab are easily lost in an INI file, so each has to
    // come back as it was. "^t" is two plain characters and must not return as a tab.
    for (const char *delimiter : {" ", "\t", ", ", "^t"}) {
        SplitFilesParms written = parms;
        written.PolyfileParms.Format = "  xxx yyy ";
        written.PolyfileParms.Delimiter = delimiter;
        written.PolyfileParms.ColonAsDelimiter = true;
        written.P1RecType = NodeType::Receiver;
        App::IniSettings file(folder.Path("a.spf"));
        SplitFilesParmsFile::Write(file, written);
        ASSERT_TRUE(file.Save());
        SplitFilesParms read;
        SplitFilesParmsFile::Read(App::IniSettings(folder.Path("a.spf")), read);
        EXPECT_TRUE(read == written) << '"' << delimiter << '"';
    }

    // Missing keys give the defaults; what has no key stays.
    folder.Write("a.spf", "[SPLIT_FILES]\r\nPolyfileParmsFormat=xy\r\nP1RecType=many\r\n");
    parms.CRSCode = 32631;
    SplitFilesParmsFile::Read(App::IniSettings(folder.Path("a.spf")), parms);
    SplitFilesParms expected;
    expected.PolyfileParms.Format = "xy";
    expected.CRSCode = 32631;
    // parms is of the derived type, and the cast limits the comparison to the part that the
    // project file deals with.
    EXPECT_TRUE(static_cast<SplitFilesParms &>(parms) == expected);
}
