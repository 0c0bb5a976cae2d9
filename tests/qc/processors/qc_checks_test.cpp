/*
 * Runs the QC checks from end to end on synthetic survey lines and compares what they leave behind
 * with values known in advance. Typically a Ruler makes a regular line, by default twelve shots
 * (SP 1001 to 1012) with two streamers of twelve receivers, and a test spoils it in one place and
 * hands it to a QCProject as P1/90 or P1/11 text. Parameters and configurations are set first,
 * then Run executes the checks that are switched on, and the test reads back the status, the
 * plotted series, the log and the report files. A few tests skip the project and call the
 * exception lists, the header comparison or the profile reader directly.
 */
#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "p1/reader/p1_reader.h"
#include "qc/config/default_pairs.h"
#include "qc/processors/depth_profile.h"
#include "qc/processors/integrity/format_exceptions.h"
#include "qc/processors/integrity/integrity_report.h"
#include "qc/processors/integrity/reference_header.h"
#include "qc/run/qc_multi_file_process.h"
#include "qc/run/qc_outputs.h"
#include "reports/report_writer.h"
#include "tests/qc/run/qc_project.h"
#include "tests/survey/line_faults.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/tools/tool_run.h"

#include <algorithm>
#include <functional>

#include <gtest/gtest.h>

using namespace Domain;
using Texts = std::vector<std::string>;

namespace {

// The statuses that the tests expect from QCProject::Status. A line without a recorded result
// gives 0, which is none of these.
constexpr int Failed = 1, Passed = 2, CouldNotRun = 3;

/// Of the one file in the project's folders whose name holds the word and has the extension.
std::string Output(const QCProject &project, const std::string &word, const std::string &extension) {
    // The search goes through subfolders too, so callers need not know where a report or CSV file
    // was put. Two matches are as wrong as none, so the word and the extension together must
    // single out one file.
    Texts found;
    for (const auto &entry : std::filesystem::recursive_directory_iterator(project.folder.Path())) {
        const std::string name = entry.path().filename();
        if (name.starts_with("1001P001") && Utils::ContainsText(name, word, true) && name.ends_with(extension)) {
            found.push_back(entry.path());
        }
    }
    std::string text;
    // The size is tested first, so found[0] is not touched when nothing matched. A failure here
    // doesn't end the test: the caller goes on with an empty text, and its own expectations then
    // fail as well.
    EXPECT_TRUE(found.size() == 1 && Utils::ReadWholeFile(found[0], text)) << word << ": " << found.size() << " files";
    return text;
}

// The count is checked apart from the values, because the loop would pass an empty series without
// a single comparison.
void ExpectAllNear(const std::map<int, double> &series, std::size_t count, double value, double margin) {
    EXPECT_EQ(series.size(), count);
    for (const auto &[sp, measured] : series) {
        EXPECT_NEAR(measured, value, margin) << "at " << sp;
    }
}

// The shot is an index from 0, not an SP: on a default line, shot 4 is SP 1005.
void Remove(Survey::Line &line, std::size_t shot, const std::function<bool(const Survey::NodeId &)> &isGone) {
    std::erase_if(line.shots[shot].positions, [&](const Survey::Position &position) { return isGone(position.node); });
}

// Derives the count from the length that goes missing when the part is removed: two hits of the 15
// characters of "No differences." shorten the text by 30, and 30 / 15 = 2. The part must not be
// empty, since its size is the divisor. Callers whose finding may be empty test for that first.
int CountOf(const std::string &text, const std::string &part) {
    return static_cast<int>((text.size() - Utils::RemoveText(text, part).size()) / part.size());
}

// Switches everything off but the integrity check, with the format check at its fullest and
// geodesy left out. It overwrites the flags, the check level and the databases folder, so a test
// that needs other values must set them after this call.
void OnlyIntegrity(QCProject &project) {
    project.parms.ClearRunFlags();
    project.parms.attributes.run = false;
    project.parms.integrity.run = true;
    project.parms.integrity.checkGeodesy = false;
    project.parms.integrity.formatCheck.level = FormatCheckLevel::Full;
    project.parms.readerParms.DatabasesFolder.clear();
}

} // namespace

TEST(QCChecks, MeasureTheStreamersOfARulerLine) {
    const struct {
        const char *name;
        // Changes the default ruler before the line is made. The expected values below come from
        // the changed ruler, so a new case needs no numbers of its own unless it alters depths or
        // counts.
        std::function<void(Ruler &)> change;
    } cases[] = {
        {"northbound", [](Ruler &) {}},
        {"southbound, drifting to port", [](Ruler &r) { r.parms.azimuth = 180, r.feather = -4; }},
        {"falling SPs", [](Ruler &r) { r.parms.spStep = -2, r.parms.azimuth = 270; }},
        {"feet", [](Ruler &r) { r.parms.grid = {.zone = 15, .unit = 0.3048, .northing = 3012345.6}; }},
        {"30 km eastward at 60 north", [](Ruler &r) { r.parms.azimuth = 90, r.interval = 2500, r.seconds = 1000; }},
    };
    for (const auto &[name, change] : cases) {
        for (const char *format : {"p190", "p111"}) {
            SCOPED_TRACE(std::string(name) + ", " + format);
            Ruler ruler;
            change(ruler);
            QCProject project;
            project.parms.integrity.run = project.parms.offsets.run = project.parms.nodes.run = false;
            // The default feather of 2 lies within this tolerance and the southbound case's -4
            // lies outside it, so both outcomes of the feather check occur.
            project.parms.feather.tolerance = 3;
            // The nominal interval is given in grid units: 12.5 m become 12.5 / 0.3048 = 41.01 in
            // the case with feet. Left at 12.5, that case would fail the interval check.
            const double interval = project.parms.rxInterval.nominalInterval = 12.5 / ruler.parms.grid.unit;
            const std::string path = project.AddLine(ruler, format);
            project.Run({path});
            for (const int streamer : {0, 1}) {
                ExpectAllNear(project.Series(path, QCType::Feather, streamer, "Feather Angle"), 12, ruler.feather,
                              0.07);
                // Depths are expected to be 8 in every case, the one with a grid in feet included:
                // the grid unit applies to horizontal distances, not to depths.
                ExpectAllNear(project.Series(path, QCType::StreamerDepth, streamer, "Mean Depth"), 12, 8, 1e-9);
            }
            // Receivers are counted from 0 through both streamers, so 23 is the last receiver of
            // the second one.
            ExpectAllNear(project.Series(path, QCType::ReceiverDepth, 23, "Depth"), 12, 8, 1e-9);
            // Two streamers of twelve receivers have 2 x 11 = 22 intervals, numbered 0 to 21. That
            // number 22 is empty shows that no interval was formed between the end of one streamer
            // and the start of the next.
            ExpectAllNear(project.Series(path, QCType::ReceiverInterval, 21, "Interval"), 12, interval, 0.15);
            EXPECT_TRUE(project.Series(path, QCType::ReceiverInterval, 22, "Interval").empty());
            EXPECT_EQ(project.Status(path, QCType::Feather), ruler.feather == 2 ? Passed : Failed);
            EXPECT_EQ(project.Status(path, QCType::StreamerDepth), Passed);
            EXPECT_EQ(project.Status(path, QCType::ReceiverInterval), Passed);
        }
    }
}

TEST(QCChecks, NameTheReceiverThatIsTooDeepInItsOwnStreamer) {
    for (const std::string format : {"p190", "p111"}) {
        SCOPED_TRACE(format);
        Survey::Line line = Ruler().Make();
        // Three shots of twelve are 25 % for this receiver, which is above the 10 % allowed and is
        // the figure that the report has to show.
        for (const int sp : {1003, 1004, 1009}) {
            Survey::DeepenReceiver(line, 2, 7, sp, 1.5);
        }
        Survey::DeepenReceiver(line, 1, 3, 1005, 1.5); // one shot of twelve is within the 10 %
        for (Survey::Shot &shot : line.shots) {        // streamer 2 stands first in the file
            // The key is 0 for whatever is no receiver, 1 for streamer 2 and 2 for streamer 1. The
            // sort must be stable, so that receivers keep their order within a streamer and the
            // other nodes keep theirs.
            std::ranges::stable_sort(shot.positions, {}, [](const Survey::Position &position) {
                return position.node.kind == 'R' ? 3 - position.node.streamer : 0;
            });
        }
        QCProject project;
        project.parms.ClearRunFlags();
        project.parms.streamerDepths.run = true;
        const std::string path = project.Write("1001P001." + format, line);
        project.Run({path});
        EXPECT_EQ(project.Status(path, QCType::StreamerDepth), Failed);

        const std::string report = Output(project, "depth", ".txt");
        // These rows count receivers out of specification per streamer. Streamer 1 has none, since
        // its one deep shot is 1 / 12 = 8.3 % of the shots. Streamer 2 has one receiver of twelve,
        // which also makes 8.3 %, but of the receivers.
        EXPECT_NE(report.find("Streamer  1         0       0.0"), report.npos) << report;
        EXPECT_NE(report.find("Streamer  2         1       8.3"), report.npos) << report;
        // The blank line right behind the entry shows that the list ends there, so S01 R00003 with
        // its 8.3 % doesn't follow.
        EXPECT_NE(report.find("Percent\r\nS02 R00007     25.0\r\n\r\n"), report.npos) << report;
        const std::string database = QCProject::DatabaseOf(path, QCType::StreamerDepth);
        const Texts plots = project.Rows(database, "select name from plot order by idx");
        ASSERT_EQ(plots.size(), 2U);
        // The order of the plots isn't taken for granted, because streamer 2 stands first in this
        // file. The plot is picked by the streamer number at the end of its name.
        const int second = plots[0].ends_with('2') ? 0 : 1;
        // This series runs over receiver numbers, not SPs: receiver 7 reached 8 + 1.5 = 9.5. The
        // two lines after it look at receiver 3 in both streamers, so a depth credited to the
        // wrong streamer would show.
        EXPECT_EQ(project.Series(path, QCType::StreamerDepth, second, "Max Depth").at(7), 9.5);
        EXPECT_EQ(project.Series(path, QCType::StreamerDepth, second, "Max Depth").at(3), 8);
        EXPECT_EQ(project.Series(path, QCType::StreamerDepth, 1 - second, "Max Depth").at(3), 9.5);
    }
}

TEST(QCChecks, CountBlankDepthsAsOutOfSpecAndSaySo) {
    for (const std::string format : {"p190", "p111"}) {
        SCOPED_TRACE(format);
        Survey::Line line = Ruler().Make();
        for (Survey::Shot &shot : line.shots) {
            for (Survey::Position &position : shot.positions) {
                // A depth of 0 counts as blank. Streamer 2 loses its depths in every shot, which
                // makes 12 receivers x 12 shots = 144 blanks.
                position.depth = position.node.kind == 'R' && position.node.streamer == 2 ? 0 : position.depth;
            }
        }
        QCProject project;
        project.parms.ClearRunFlags();
        project.parms.streamerDepths.run = true;
        const std::string path = project.Write("1001P001." + format, line);
        const std::string log = project.Run({path});
        EXPECT_EQ(project.Status(path, QCType::StreamerDepth), Failed);
        // The warning must reach both the log and the report. Streamer 1 has its depths and must
        // not be named in either.
        for (const std::string &text : {log, Output(project, "depth", ".txt")}) {
            EXPECT_NE(text.find("Streamer 2: 144 blank depths"), text.npos) << text;
            EXPECT_EQ(text.find("Streamer 1: "), text.npos) << text;
        }
        EXPECT_EQ(Output(project, "depth", ".csv").find("99999"), std::string::npos);
    }
}

TEST(QCChecks, TakeNominalDepthsFromAProfile) {
    const struct {
        // Twelve values serve both streamers alike and 24 give each receiver its own, while 13 fit
        // neither layout and keep the check from running. An empty profile isn't an error: the
        // plain nominal depth of 8 then holds, and the log says that no depths could be read.
        int values;
        SdpMode mode;
        int status;
        // Depths are added to the nominal 8 and heights subtracted from it. With 12 depths the
        // last is 12 x 0.05 = 0.60, giving 8.6, and with 24 heights it is 1.20, giving 6.8. The
        // measured depth stays 8, so the first is close enough to pass and the second isn't.
        double nominal; // of the last receiver
    } cases[] = {{12, SdpMode::Depths, Passed, 8.6},
                 {24, SdpMode::Heights, Failed, 6.8},
                 {0, SdpMode::Depths, Passed, 8},
                 {13, SdpMode::Depths, CouldNotRun, 0}};
    for (const auto &[values, mode, status, nominal] : cases) {
        SCOPED_TRACE(values);
        std::string profile;
        for (int i = 1; i <= values; ++i) {
            profile += Utils::FormatFixed(i * 0.05, 2) + "\r\n";
        }
        QCProject project;
        project.parms.ClearRunFlags();
        QCStreamerDepthParms &parms = project.parms.streamerDepths;
        parms.run = parms.useSdp = true;
        parms.sdpMode = mode;
        parms.sdpFile = project.folder.Write("profile.sdp", profile);
        const std::string path = project.AddLine(Ruler());
        const std::string log = project.Run({path});
        EXPECT_EQ(project.Status(path, QCType::StreamerDepth), status);
        // A nominal of 0 in the table marks the case that can't run, for which the series has to
        // be empty.
        ExpectAllNear(project.Series(path, QCType::ReceiverDepth, 23, "Nominal"), nominal ? 12 : 0, nominal, 1e-9);
        EXPECT_EQ(log.find("No depths could be read") != log.npos, values == 0) << log;
    }
}

TEST(QCChecks, TakeACommaInAProfileForADecimalPointAndNameWhatIsNoNumber) {
    const struct {
        // A single comma is read as a decimal point. A unit behind the number, or a comma together
        // with a point, makes the entry unreadable, and the check then refuses to run instead of
        // using part of the text.
        const char *depth;
        int status;
        const char *reason;
    } cases[] = {{"8,0", Passed, ""},
                 {"2,5", Failed, ""},
                 {"8.0 m", CouldNotRun, "profile.sdp, line 1: \"8.0 m\" is no depth"},
                 {"1,008.0", CouldNotRun, "\"1,008.0\" is no depth"}};
    for (const auto &[depth, status, reason] : cases) {
        SCOPED_TRACE(depth);
        QCProject project;
        project.parms.ClearRunFlags();
        QCStreamerDepthParms &parms = project.parms.streamerDepths;
        parms.run = parms.useSdp = true;
        // With a nominal depth of 0 the profile alone sets the target. "8,0" then equals the
        // measured 8 and passes, while "2,5" is 5.5 off and fails, which shows that it was taken
        // as a number.
        parms.nominalDepth = 0;
        std::string profile;
        // One value for each of the twelve receivers of a streamer. Another count could stop the
        // check for its length and hide what the test is about.
        for (int i = 0; i < 12; ++i) {
            profile += std::string(depth) + "\r\n";
        }
        parms.sdpFile = project.folder.Write("profile.sdp", profile);
        const std::string path = project.AddLine(Ruler());
        const std::string log = project.Run({path});
        EXPECT_EQ(project.Status(path, QCType::StreamerDepth), status);
        EXPECT_TRUE(Utils::ContainsText(log, reason)) << log;
    }
}

TEST(QCChecks, FollowTheFirstVesselOfAFileWithSeveral) {
    const struct {
        double across; // metres from the first vessel to the other, which stands behind it in the file
        double ahead;
        WaypointSource source;
    } cases[] = {{1200, 0, WaypointSource::FirstAndLastRecords}, {0, -9000, WaypointSource::Preplot}};
    for (const auto &[across, ahead, source] : cases) {
        SCOPED_TRACE(across);
        const Ruler ruler; // northbound
        Survey::Line line = ruler.Make();
        for (Survey::Shot &shot : line.shots) {
            Survey::Position other = shot.Vessel();
            other.node.vessel = other.node.number = 2;
            // The ruler runs north, so across is simply easting and ahead is northing. With
            // another azimuth these offsets would have to be turned.
            other.easting += across;
            other.northing += ahead;
            // The second vessel is appended so that the first one comes first in each shot. The
            // checks are expected to choose by that order.
            shot.positions.push_back(other);
        }
        QCProject project;
        // Three checks hold waypoints of their own, and they must agree here, since the expected
        // values below assume one source for all of them.
        for (WaypointParms *waypoints :
             {&project.parms.feather.waypoints, &project.parms.nodes.waypoints, &project.parms.offsets.waypoints}) {
            waypoints->source = source;
        }
        project.AddPreplot("1001P001", ruler.Waypoints());
        const std::string path = project.Write("1001P001.p190", line);
        project.Run({path});
        const bool isPlanned = source == WaypointSource::Preplot;
        const double sourceAcross = Survey::NominalNode(ruler.parms, {'S', 1, 1}).across;
        ExpectAllNear(project.Series(path, QCType::Feather, 0, "Feather Angle"), 12, ruler.feather, 0.07);
        // A line drawn through the vessel's own first and last records leaves it no crossline
        // distance, hence 0. The preplot line of the ruler runs 5 m to the side, hence 5. Were the
        // second vessel followed, its 1200 m or 9000 m would spoil these figures.
        ExpectAllNear(project.Series(path, QCType::Nodes, QCProject::Vessel, "Xline"), 11, isPlanned ? 5 : 0, 0.11);
        // Six points are half of the twelve shots, in which this source is the one recorded. The
        // expected distance is taken without its sign.
        ExpectAllNear(project.Series(path, QCType::Offsets, QCProject::VesselToSource, "Xline"), 6,
                      std::abs(sourceAcross), 0.15);
        // Northbound is azimuth 0. Mixing the two vessels when the direction is worked out would
        // turn it.
        EXPECT_EQ(project.Details(path).azimuth, 0);
    }
}

TEST(QCChecks, MeasureTheIntervalAcrossAMissingReceiver) {
    Survey::Line line = Ruler().Make();
    Remove(line, 4, [](const Survey::NodeId &node) { return node.streamer == 1 && node.receiver == 6; });
    QCProject project;
    project.parms.ClearRunFlags();
    project.parms.rxInterval.run = true;
    const std::string path = project.Write("1001P001.p190", line);
    project.Run({path});
    EXPECT_EQ(project.Status(path, QCType::ReceiverInterval), Failed);
    // Interval 4 starts at R5. With R6 gone at SP 1005 it reaches on to R7, so it measures 2 x
    // 12.5 = 25 there.
    EXPECT_NEAR(project.Series(path, QCType::ReceiverInterval, 4, "Interval").at(1005), 25, 0.15);
    // Interval 5 would start at the missing R6, so it has no point at that SP. One gap therefore
    // gives one finding, not two.
    EXPECT_FALSE(project.Series(path, QCType::ReceiverInterval, 5, "Interval").contains(1005));
    EXPECT_NE(Output(project, "rcvr_int", ".txt").find("Streamer 1\r\nS01 R00005-R00006\r\n\r\n"), std::string::npos);
    EXPECT_NE(Output(project, "rcvr_int", ".csv").find("Max: S01 R00005-R00006 SP1005"), std::string::npos);
}

// Its header has them as sources, too.
TEST(QCChecks, MissNoSourceThatIsRecordedOnlyWhenItFires) {
    Survey::Line line = Ruler().Make();
    // The line is made outside the loop, so the removals add up: the second pass lacks both Z and
    // T. The complaint about T1 and T2 may therefore appear in the second pass only.
    for (const char kind : {'Z', 'T'}) {
        std::ranges::for_each(line.shots, [kind](Survey::Shot &shot) {
            std::erase_if(shot.positions, [kind](const Survey::Position &one) { return one.node.kind == kind; });
        });
        QCProject project;
        project.parms.ClearRunFlags();
        project.parms.nodes.run = project.parms.offsets.run = true;
        const std::string path = project.Write("1001P001.p111", line);
        const auto reader = OpenP1Reader({}, path);
        // The nodes come from the reader and not from the shots, so the checks are asked for
        // sources that may have no position anywhere. Receivers are left out, as this test is
        // about sources.
        for (const P1Node &node : reader->GetNodes()) {
            if (!node.IsReceiver()) {
                project.configs.nodes.nodes.emplace_back(node);
            }
        }
        project.configs.pairs.mappings =
            BuildOffsetsConfig({.vesselsToSources = true, .sourceSeparation = true}, reader->GetNodes(), {});
        const std::string log = project.Run({path});
        EXPECT_EQ(log.find("No shot gives a position of T1, T2") != log.npos, kind == 'T') << log;
        EXPECT_EQ(log.find("gives a position of G"), log.npos) << log;
    }
}

TEST(QCIntegrity, FindsEachFaultOnce) {
    using Survey::Line;
    using Survey::NodeId;
    const struct {
        // Shot index 4 is SP 1005. The last case erases indexes 4 and 5, that is SP 1005 and 1006,
        // which leaves a gap between 1004 and 1007.
        std::function<void(Line &)> spoil;
        std::string finding;
    } cases[] = {
        {[](Line &) {}, ""},
        {[](Line &line) { Remove(line, 4, [](const NodeId &n) { return n.kind == 'V'; }); },
         "Shot: 1005 num vessels: 0"},
        {[](Line &line) { Remove(line, 4, [](const NodeId &n) { return n.kind == 'R' && n.streamer == 2; }); },
         "Shot: 1005 num streamers: 1"},
        {[](Line &line) { Remove(line, 4, [](const NodeId &n) { return n.streamer == 2 && n.receiver == 9; }); },
         "num receivers: 11"},
        {[](Line &line) { Survey::FireOtherSource(line, 1006); }, "Source out of sequence at SP"},
        {[](Line &line) { line.shots.erase(line.shots.begin() + 4, line.shots.begin() + 6); },
         "Missing between shots 1004 and 1007"},
    };
    for (const auto &[spoil, finding] : cases) {
        for (const std::string format : {"p190", "p111"}) {
            SCOPED_TRACE(finding + ", " + format);
            Line line = Ruler().Make();
            spoil(line);
            QCProject project;
            OnlyIntegrity(project);
            const std::string path = project.folder.Write(
                "1001P001." + format, format == "p190" ? Survey::P190Text(line) : Survey::P111Text(line));
            project.Run({path});
            const std::string report = Output(project, "integrity", ".txt");
            EXPECT_EQ(project.Status(path, QCType::Integrity), finding.empty() ? Passed : Failed) << report;
            // A sound line has six sections that say so. A fault must take this text from exactly
            // one of them, so a fault that a second check reports as well fails the test even
            // though its own finding is there.
            EXPECT_EQ(CountOf(report, "No exceptions found."), finding.empty() ? 6 : 5) << report;
            EXPECT_TRUE(finding.empty() || CountOf(report, finding) == 1) << report;
        }
    }
}

TEST(QCIntegrity, NamesALineThatIsOutOfFormat) {
    std::string text = Survey::P190Text(Ruler().Make());
    // The search starts from the end, so the bad record belongs to the last shot. The full check
    // has to reach it, and the check of header and first shot must not.
    const std::size_t start = text.rfind("\nV") + 1;
    text[start + 50] = 'x';
    // Line numbers count from 1: the number of line breaks before the record, plus one.
    const auto lineNumber = std::count(text.begin(), text.begin() + std::ssize(text.substr(0, start)), '\n') + 1;
    for (const auto level : {FormatCheckLevel::HeaderAndFirstShot, FormatCheckLevel::Full}) {
        QCProject project;
        OnlyIntegrity(project);
        project.parms.integrity.formatCheck.level = level;
        project.Run({project.folder.Write("1001P001.p190", text)});
        const std::string report = Output(project, "integrity", ".txt");
        EXPECT_EQ(report.find("Line " + std::to_string(lineNumber) + ":") != report.npos,
                  level == FormatCheckLevel::Full)
            << report;
    }
}

TEST(QCIntegrity, CountsLinesWhoseTimeIsBlankOrImpossible) {
    const std::string clean = Survey::P111Text(Ruler().Make());
    const struct {
        // P, S and R are the first letters of the record names. A blank time is a fault in P1 and
        // S1 records but allowed in R1 records. A time that is given must be well formed there
        // too, which is why "noon" is reported.
        std::string kinds; // of the lines whose time changes
        // How many matching lines change at most. The 10'000 exceeds what the line holds, so it
        // means every matching line.
        int lines;
        // The time 23:59:60.5 is valid on 2016-12-31, because that day ended with a leap second.
        // "1O" in another case has the letter O in place of a zero.
        std::string time, finding, count;
    } cases[] = {
        {"PSR", 1, "", "Mandatory Field 8 \"Time\"  is blank", ""},
        {"PSR", 1, "2024:13:01:10:00:00.0", "Field 8 \"Time\"  impossible date and time", ""},
        {"PSR", 3, "2024:05:01:1O:00:00.0", "Field 8 \"Time\"  impossible date and time", "So do 2 further lines."},
        {"PSR", 10'000, "", "Mandatory Field 8 \"Time\"  is blank", "further lines."},
        {"PSR", 1, "2016:12:31:23:59:60.5", "", ""},
        {"R", 10'000, "", "", ""},
        {"R", 1, "noon", "Field 8 \"Time\"  badly formatted date and time", ""},
    };
    for (const auto &[kinds, count, time, finding, furtherLines] : cases) {
        SCOPED_TRACE(time);
        Texts lines = Utils::SplitString(clean, '\n');
        int changed = 0;
        for (std::string &line : lines) {
            // Matches a letter followed by "1,", as in "R1,". The counter stands last in the
            // condition, so it advances for matching lines only.
            if (line.substr(0, 3).ends_with("1,") && kinds.find(line[0]) != kinds.npos && changed++ < count) {
                // The index counts from 0, so 7 is what the report calls field 8.
                line = Utils::SetDelimitedField(line, 7, time, ',');
            }
        }
        QCProject project;
        OnlyIntegrity(project);
        const std::string path = project.folder.Write("1001P001.p111", Utils::JoinStrings(lines, "\n"));
        project.Run({path});
        const std::string report = Output(project, "integrity", ".txt");
        EXPECT_EQ(project.Status(path, QCType::Integrity), finding.empty() ? Passed : Failed) << report;
        // However many lines share a fault, it is described once and the others are counted: with
        // three bad lines the text is "So do 2 further lines."
        EXPECT_EQ(CountOf(report, "format exceptions:"), finding.empty() ? 0 : 1) << report;
        // An empty text is found at position 0, so cases without a finding pass this line and the
        // next. For those, the status and the count above are the real test.
        EXPECT_NE(report.find(finding), report.npos) << report;
        EXPECT_NE(report.find(furtherLines), report.npos) << report;
    }
}

TEST(QCIntegrity, PassesNoComparisonThatItCouldNotMake) {
    const std::string text = Survey::P190Text(Ruler().Make());
    std::string other = text;
    // Five characters take the place of five, so the fixed columns of the record stay where they
    // were and the content is the only difference.
    other.replace(other.find("H0100") + 32, 5, "OTHER");
    const struct {
        // What can't be compared must fail and not pass quietly. That holds for a missing
        // reference file, and for geodesy without its database when that check is on.
        std::string reference; // empty for a missing file
        bool checkGeodesy;
        int status;
        const char *finding;
    } cases[] = {{text, false, Passed, "No differences."},
                 {other, false, Failed, "OTHER"},
                 {"", false, Failed, "Unable to open header reference file"},
                 {text, true, Failed, "reference database not readable"}};
    for (const auto &[reference, checkGeodesy, status, finding] : cases) {
        QCProject project;
        OnlyIntegrity(project);
        project.parms.integrity.checkGeodesy = checkGeodesy;
        // This must follow OnlyIntegrity, which clears the folder. The path leads to a folder that
        // isn't created, and this does harm only in the case that checks geodesy.
        project.parms.readerParms.DatabasesFolder = project.folder.Path("no databases");
        project.parms.referenceFile =
            reference.empty() ? project.folder.Path("gone.p190") : project.folder.Write("reference.p190", reference);
        const std::string path = project.AddLine(Ruler());
        project.Run({path});
        const std::string report = Output(project, "integrity", ".txt");
        EXPECT_EQ(project.Status(path, QCType::Integrity), status) << report;
        EXPECT_NE(report.find(finding), report.npos) << report;
    }
}

TEST(QCIntegrity, ReportsTheAxisThatNoHeaderGives) {
    for (const char *format : {"p190", "p111"}) {
        QCProject project;
        OnlyIntegrity(project);
        project.Run({project.AddLine(Ruler(), format)});
        const std::string report = Output(project, "crs", ".txt");
        const std::size_t axis = report.find("Ellipsoid semi minor axis");
        // An assertion and not an expectation, because substr would throw if the position were
        // npos.
        ASSERT_NE(axis, report.npos) << report;
        // The value fits b = a (1 - 1/f) with a = 6378137 m and 1/f = 298.257223563. The blank in
        // front makes sure that the number begins there and isn't the tail of a longer one.
        EXPECT_NE(report.substr(axis, 80).find(" 6356752.314"), report.npos) << report.substr(axis, 80);
    }
}

TEST(QCIntegrity, TakesTheStampsOfP111ForComments) {
    const TempFolder folder;
    const std::string text = Survey::P111Text(Ruler().Make(), {.version = 20});
    QCParms parms;
    parms.referenceFile = folder.Write("reference.p111", text);
    // The added lines fall into three groups. The identification line of the file is no difference
    // in either mode, notes on the writing program or the original file count only when comments
    // are compared, and real content such as a processing step or the receiver groups counts in
    // both.
    const std::tuple<const char *, bool, bool> cases[] = {
        // added line, differs without comments, and with them
        {"IOGP,IOGP P1,1,2.0,1,2024:05:04,11:00:00,L1002.p111,Example Navigation", false, false},
        {"H1,0,1,0,Processing Details  ,File written by Velkor Tarvomi 15.70 Merge module 04/05/24 1100", false, true},
        {"H1,0,2,0,Original File,2,L1002.p111,,", false, true},
        {"H1,0,1,0,Processing Details,Smoothed", true, true},
        {"H1,0,2,0,Receiver Groups Per Shot,1,2,,", true, true}};
    for (const auto &[line, differs, differsWithComments] : cases) {
        // The header is read anew for each case, since the next line appends to it. It starts
        // equal to the reference, so a difference can come from the added record alone.
        std::vector<P1HeaderRecord> header = OpenP1Reader({}, parms.referenceFile)->GetHeaderRecords();
        header.emplace_back().text = line;
        for (const bool withComments : {false, true}) {
            parms.integrity.compareComments = withComments;
            EXPECT_EQ(!ReferenceHeader(parms).FindDifferences(header).empty(),
                      withComments ? differsWithComments : differs)
                << line;
        }
    }
}

TEST(QCIntegrity, FindsEachChangeOfTheTextOnce) {
    // Finds the vessel record whose SP stands at offset 21 of the line. The test for 'V' comes
    // first, so shorter lines of other kinds aren't cut. The result is used without a check, so
    // the SP must exist in the text.
    const auto vesselAt = [](Texts &lines, const std::string &sp) {
        return std::ranges::find_if(lines,
                                    [&](const std::string &l) { return l.starts_with('V') && l.substr(21, 4) == sp; });
    };
    const struct {
        std::function<void(Texts &)> spoil;
        // Adding an H2600 comment to the header changes the file but is no finding: it neither
        // breaks the format nor counts as a difference from the reference.
        std::string finding; // empty for a change that is none
    } cases[] = {
        {[](Texts &lines) {
             lines.insert(lines.end(), {"", "", ""});
         },
         "One or more lines not processed at end"},
        {[&](Texts &lines) { vesselAt(lines, "1012")->replace(73, 2, "00"); }, "Time order has reversed at shot: 1012"},
        {[&](Texts &lines) { (*vesselAt(lines, "1001"))[68] = 'x'; }, "contains the following format exceptions:"},
        {[&](Texts &lines) {
             // P1/90 records have 80 columns: 32 for the code and description, 48 for the value.
             // Inserting before the vessel record of SP 1001 puts it at the end of the header. It
             // is well formed, so just the comparison with the reference may object.
             lines.insert(vesselAt(lines, "1001"), Utils::PadText("H0300CLIENT", 32) + Utils::PadText("PARTNER", 48));
         },
         "> H0300"},
        {[&](Texts &lines) { lines.insert(vesselAt(lines, "1001"), Utils::PadText("H2600 CALM SEA", 80)); }, ""},
    };
    const std::string clean = Survey::P190Text(Ruler().Make());
    for (const auto &[spoil, finding] : cases) {
        SCOPED_TRACE(finding);
        Texts lines = Utils::SplitString(clean, '\n');
        spoil(lines);
        QCProject project;
        OnlyIntegrity(project);
        project.parms.referenceFile = project.folder.Write("reference.p190", clean);
        const std::string path = project.folder.Write("1001P001.p190", Utils::JoinStrings(lines, "\n"));
        project.Run({path});
        const std::string report = Output(project, "integrity", ".txt");
        EXPECT_EQ(project.Status(path, QCType::Integrity), finding.empty() ? Passed : Failed) << report;
        // Six sections without exceptions and one comparison without differences make 7. A spoiled
        // text must lose exactly one of them, so a change may not be reported by two checks.
        EXPECT_EQ(CountOf(report, "No exceptions found.") + CountOf(report, "No differences."), finding.empty() ? 7 : 6)
            << report;
        EXPECT_TRUE(finding.empty() || CountOf(report, finding) == 1) << report;
    }
}

TEST(QCIntegrity, ListsTheFirstTenThousandLinesOutOfFormat) {
    FormatExceptions exceptions;
    exceptions.Add("Missing Mandatory Data Records:\n");
    for (int line = 10'007; line > 0; --line) {
        exceptions.AddLine(line, "V", {"too short"});
    }
    const Texts texts = exceptions.GetTexts();
    // Ten thousand lines, the one general text and the closing count. The general text was added
    // first but stands behind the lines, at index 10'000.
    ASSERT_EQ(texts.size(), 10'002U);
    EXPECT_EQ(texts[0], "Line 8:\nV\ncontains the following format exceptions:\n    too short\n");
    EXPECT_TRUE(texts[10'000].starts_with("Missing"));
    EXPECT_TRUE(texts.back().ends_with(": 7")) << texts.back();
}

TEST(QCIntegrity, ListsTheFirstTenThousandShotsAndCountsTheOthers) {
    ExceptionList exceptions;
    EXPECT_TRUE(exceptions.IsEmpty());
    for (int shot = 1; shot <= 10'007; ++shot) {
        exceptions.Add("Duplicate shot number " + std::to_string(shot));
    }
    // Ten thousand texts and a closing count of the other 7. Without the limit, a badly damaged
    // line would fill the report with repeats.
    ASSERT_EQ(exceptions.Texts().size(), 10'001U);
    EXPECT_EQ(exceptions.Texts()[9'999], "Duplicate shot number 10000");
    EXPECT_TRUE(exceptions.Texts().back().ends_with(": 7")) << exceptions.Texts().back();
}

TEST(QCChecks, MeasureAStreamerThatTheFirstShotLacks) {
    for (const char *format : {"p190", "p111"}) {
        SCOPED_TRACE(format);
        Ruler ruler;
        // Far outside the tolerance, so the feather check has to fail once it measures the
        // streamer.
        ruler.feather = 30;
        Survey::Line line = ruler.Make();
        for (int receiver = 1; receiver <= 12; ++receiver) {
            for (const Survey::Shot &shot : line.shots) {
                Survey::DeepenReceiver(line, 2, receiver, shot.sp, 6);
            }
        }
        // Streamer 2 is taken from the first shot after it was deepened throughout. Checks that
        // learned their streamers from that shot alone would miss it and its depth of 8 + 6 = 14.
        Remove(line, 0, [](const Survey::NodeId &node) { return node.streamer == 2; });
        QCProject project;
        project.AddPreplot("1001", ruler.Waypoints());
        const std::string path = project.Write(std::string("1001P001.") + format, line);
        project.Run({path});
        EXPECT_NEAR(project.Series(path, QCType::Feather, 1, "Feather Angle").at(1002), 30, 0.1);
        EXPECT_EQ(project.Series(path, QCType::ReceiverDepth, 23, "Depth").at(1002), 14);
        // The distance between the far ends needs both streamers, so the first of the twelve shots
        // gives none and 11 remain.
        EXPECT_EQ(project.Series(path, QCType::Offsets, QCProject::FarToFar, "Radial").size(), 11U);
        for (const QCType type : {QCType::Feather, QCType::StreamerDepth}) {
            EXPECT_EQ(project.Status(path, type), Failed) << ProcessTypeName(type);
        }
    }
}

TEST(QCChecks, FailALineWithReceiversThatTurnUpTooLate) {
    Survey::Line line = Ruler().Make();
    // Indexes 0 to 9 are SP 1001 to 1010, so receivers 10 to 12 of streamer 2 turn up at SP 1011,
    // after the shots that are searched for nodes by default.
    for (std::size_t shot = 0; shot < 10; ++shot) {
        Remove(line, shot, [](const Survey::NodeId &node) { return node.streamer == 2 && node.receiver > 9; });
    }
    QCProject project;
    project.parms.ClearRunFlags();
    project.parms.streamerDepths.run = project.parms.rxInterval.run = project.parms.feather.run = true;
    project.configs.nodes.nodes.emplace_back(); // keeps the project from looking for its usual nodes
    const std::string path = project.Write("1001P001.p190", line);
    const std::string log = project.Run({path});
    const std::string text = "3 receivers not checked, since the first shots lack them. The first one: S02 R00010 at "
                             "SP 1011. To have them checked, raise \"Shot count for initialisation\"";
    // Once for each of the three checks that run. They fail although what they measured is sound,
    // because a pass would cover receivers that weren't looked at.
    EXPECT_EQ(CountOf(log, text), 3) << log;
    for (const QCType type : {QCType::StreamerDepth, QCType::ReceiverInterval, QCType::Feather}) {
        EXPECT_EQ(project.Status(path, type), Failed) << ProcessTypeName(type);
    }
    EXPECT_EQ(CountOf(Output(project, "strmr_depth", ".txt"), text), 1);
    EXPECT_EQ(CountOf(Output(project, "rcvr_int", ".txt"), text), 1);

    // Eleven shots take the search up to SP 1011, where the three receivers appear. The same file
    // then passes, which shows that the advice in the message works.
    project.parms.readerParms.NumShotsForNodeSearch = 11;
    project.Run({path});
    EXPECT_EQ(project.Status(path, QCType::ReceiverInterval), Passed);
}

TEST(QCChecks, PassNothingThatTheyHaveNotMeasured) {
    const struct {
        QCType type;
        // Says which nodes to take out of every shot. Removing receivers above 1 leaves each
        // streamer a single receiver, too few for an interval and without the two ends that a
        // feather needs.
        std::function<bool(const Survey::NodeId &)> isGone;
        const char *reason;
    } cases[] = {
        {QCType::Feather, [](const auto &node) { return node.kind == 'R'; }, "There is no streamer to measure"},
        {QCType::ReceiverInterval, [](const auto &node) { return node.receiver > 1; }, "no streamer has two receivers"},
        {QCType::Feather, [](const auto &node) { return node.receiver > 1; }, "No shot gives the ends of a streamer"},
        {QCType::Nodes, [](const auto &node) { return node.kind != 'T'; },
         "not found in this file: V1, S11 Fired, E11"},
        {QCType::Offsets, [](const auto &node) { return node.kind != 'T'; }, "There is nothing to check"},
    };
    for (const auto &[type, isGone, reason] : cases) {
        SCOPED_TRACE(std::string(ProcessTypeName(type)) + ", " + reason);
        QCProject project;
        const std::string whole = project.AddLine({});
        project.Run({whole}); // sets the configurations, and must not leave them for the next line
        Survey::Line line = Ruler().Make();
        for (std::size_t shot = 0; shot < line.shots.size(); ++shot) {
            Remove(line, shot, isGone);
        }
        const std::string path = project.Write("bare.p190", line);
        const std::string log = project.Run({path});
        // A check with nothing to measure must be told apart from one that passed, and it must
        // leave no results that could be taken for measurements.
        EXPECT_EQ(project.Status(path, type), CouldNotRun);
        EXPECT_EQ(CountOf(log, reason), 1) << log;
        EXPECT_TRUE(project.Results(path, type).empty());
        // The run of the bare line must not disturb the status that the whole line got before it.
        EXPECT_EQ(project.Status(whole, type), Passed);
    }
}

TEST(QCChecks, HaveNoWarningForSoundLinesWithAllTheirNodes) {
    for (const char *extension : {"p190", "p111"}) {
        QCProject project;
        const std::string path = project.AddLine({}, extension);
        // Each node that the reader knows is put into the configuration. If one of them had no
        // position in a sound line, the log would warn of it.
        for (const P1Node &node : OpenP1Reader({}, path)->GetNodes()) {
            project.configs.nodes.nodes.emplace_back(node);
        }
        const std::string log = project.Run({path});
        EXPECT_FALSE(Utils::ContainsText(log, "No shot gives")) << log;
    }
}

TEST(QCChecks, OnlyNameAStreamerWithASingleReceiver) {
    Survey::Line line = Ruler().Make();
    for (std::size_t shot = 0; shot < line.shots.size(); ++shot) {
        // Streamer 2 keeps receiver 5 alone. Streamer 1 is whole, so there is still something to
        // measure. This is what parts this test from the one where no streamer has two receivers
        // and the check can't run.
        Remove(line, shot, [](const Survey::NodeId &node) { return node.streamer == 2 && node.receiver != 5; });
    }
    QCProject project;
    project.parms.ClearRunFlags();
    project.parms.rxInterval.run = project.parms.feather.run = true;
    project.configs.nodes.nodes.emplace_back(); // keeps the project from looking for its usual nodes
    const std::string path = project.Write("1001P001.p190", line);
    const std::string log = project.Run({path});
    EXPECT_EQ(CountOf(log, "No feather for Streamer 2: it has a single receiver"), 1) << log;
    EXPECT_EQ(project.Status(path, QCType::Feather), Passed);
    EXPECT_EQ(CountOf(log, "have no interval to measure: S02 R00005"), 1) << log;
    // The report has to name the receiver too, since a pass would otherwise hide that it was not
    // measured.
    EXPECT_EQ(CountOf(Output(project, "rcvr_int", ".txt"), "S02 R00005"), 1);
    EXPECT_EQ(project.Status(path, QCType::ReceiverInterval), Passed);
}

TEST(QCChecks, NameTheHeaderRecordThatKeepsThemFromProjecting) {
    const struct {
        const char *extension;
        // The part must occur in the generated header, and its first occurrence is replaced. The
        // replacements in P1/90 keep the length, because the records go by columns. Some faults in
        // P1/11 put the letter O in place of a zero.
        std::string part; // of the header
        std::string faulty;
        const char *reason;
    } cases[] = {
        {"p190", "   1UTM North", " 777UTM North", "The header record can't be read: \"H1800"},
        {"p190", "H1800", "H1801", "The header lacks record H1800, the projection"},
        {"p111", "False easting,1,8806,500000", "False easting,1,8806,50O000",
         "can't be used: \"HC,1,5,2,False easting,1,8806,50O000,1,metre\""},
        {"p111", "HC,1,5,1,Projection Method,1,9807", "HC,1,5,1,Projection Method,1,98O7",
         "Field 7: \"EPSG Coordinate Operation Method Code\", type Integer -- invalid data \"98O7\""},
        {"p111", "HC,1,5,0,", "CC,1,5,0,", "The header lacks a record \"HC,1,5,0"},
        {"p111", "HC,1,1,0,Unit of Measure,8", "CC,1,1,0",
         "0.9996,8,unity\". Reference UNITREF value 8 is not defined"},
    };
    for (const auto &[extension, part, faulty, reason] : cases) {
        SCOPED_TRACE(faulty);
        QCProject project;
        const std::string path = project.AddLine({}, extension);
        const std::string name = std::filesystem::path(path).filename();
        std::string text = project.folder.Read(name);
        const std::size_t place = text.find(part);
        // Stops here if the header no longer holds the part, as replace would throw with npos.
        ASSERT_NE(place, text.npos);
        text.replace(place, part.size(), faulty);
        project.folder.Write(name, text);
        const std::string log = project.Run({path});
        EXPECT_EQ(CountOf(log, reason), 1) << log;
        // Node positions are checked with the help of the projection, so this check can't run.
        // Feather and offsets do without it and must still pass, so one bad record doesn't cost
        // the whole QC.
        EXPECT_EQ(project.Status(path, QCType::Nodes), CouldNotRun);
        EXPECT_EQ(project.Status(path, QCType::Feather), Passed);
        EXPECT_EQ(project.Status(path, QCType::Offsets), Passed);
    }
}

TEST(QCChecks, PlotEachStreamerOverItsOwnReceiverNumbers) {
    Survey::Line line = Ruler().Make();
    // Receiver 7 is deepened before the renumbering below, after which it is receiver 7 + 12 = 19.
    Survey::DeepenReceiver(line, 2, 7, 1003, 1.5);
    for (Survey::Shot &shot : line.shots) {
        for (Survey::Position &position : shot.positions) {
            // Streamer 2 gets the numbers 13 to 24, going on from streamer 1. Its plot has to use
            // them and not count again from 1.
            position.node.receiver += position.node.kind == 'R' && position.node.streamer == 2 ? 12 : 0;
        }
    }
    QCProject project;
    project.parms.ClearRunFlags();
    project.parms.streamerDepths.run = true;
    project.configs.nodes.nodes.emplace_back(); // keeps the project from looking for its usual nodes
    const std::string path = project.Write("1001P001.p190", line);
    project.Run({path});
    const auto depths = project.Series(path, QCType::StreamerDepth, 1, "Max Depth");
    ASSERT_EQ(depths.size(), 12U);
    EXPECT_EQ(depths.at(19), 9.5);
    EXPECT_EQ(project.Series(path, QCType::StreamerDepth, 0, "Max Depth").at(7), 8);

    const std::string csv = Output(project, "depth", ".csv");
    // 1.50 is the largest deviation from the nominal 8, and 8.3 is the one deep shot of twelve in
    // percent. Both must stand under the receiver's own number.
    EXPECT_NE(csv.find("S02 R00019,8.00,0.10,0.00,1.50,8.3,"), csv.npos) << csv;
    EXPECT_NE(csv.find("Max S02 R00019,,,,1.50,,,"), csv.npos) << csv;
    EXPECT_NE(csv.find("Max S02 R00019,,,,,8.33,,"), csv.npos) << csv;
}

TEST(QCIntegrity, GivesUpALongReportAtStopAndLeavesNoPartOfIt) {
    IntegrityFindings findings;
    findings.format.assign(50'000, "Missing Mandatory Data Records:");
    QCProject project;
    QCOutputs outputs;
    std::size_t asked = 0;
    const auto isStopped = [&] {
        // Compared with ==, so Stop is called once. The point is counted in questions, not in
        // time, which makes the test repeatable.
        if (++asked == findings.format.size() + 100) { // the text is through, and the PDF file has begun
            outputs.Stop();
        }
        return outputs.IsStopped();
    };
    const std::string text = project.folder.Path("reports/long.txt");
    outputs.WriteReports(text, QCReportFormats::TextPdfAndHtml, [&](App::ReportWriter &writer) {
        WriteIntegrityReport(writer, findings, {}, project.parms, isStopped);
    });
    // Nothing may ask again after the answer was yes, so the count stays at the value where Stop
    // was called.
    EXPECT_EQ(asked, findings.format.size() + 100);
    // The text report was complete before the Stop and is kept. The PDF file that was begun is
    // gone and is no output, and giving up isn't an error.
    EXPECT_EQ(outputs.GetOutputFiles(), Texts{text});
    EXPECT_EQ(outputs.GetErrors(), Texts());
    EXPECT_EQ(Utils::ListFolder(project.parms.reportFolder, "*").size(), 1U);
}

TEST(QCIntegrity, DoesNotCountWithoutTheReportsThatStopHasPrevented) {
    QCProject project;
    OnlyIntegrity(project);
    const std::string path = project.AddLine(Ruler());
    // The process is built directly, and not through Run, so that it can be stopped on its way.
    QCMultiFileProcess run(project.parms, {}, {project.Details(path)});
    ASSERT_TRUE(run.CanCancel());
    RunTool(run); // the worker may take some more steps before it hears of the Stop
    // A stopped line has no status, neither passed nor failed, so it still counts as not done. If
    // it had one, Complete below might pass over it and the reports would stay missing.
    EXPECT_EQ(project.Status(path, QCType::Integrity), 0);
    EXPECT_FALSE(Utils::FileExists(project.folder.Path("reports/1001P001.p190.integrity.pdf")));

    project.Complete({path});
    EXPECT_EQ(project.Status(path, QCType::Integrity), Passed);
    EXPECT_TRUE(Utils::FileExists(project.folder.Path("reports/1001P001.p190.integrity.pdf")));
}

TEST(QCIntegrity, MarksThePageBreaksInItsTextReports) {
    QCProject project;
    OnlyIntegrity(project);
    project.Run({project.AddLine(Ruler())});
    // Parentheses are needed: with braces this would be a string of two characters instead of 80
    // equals signs.
    const std::string pageBreak(80, '=');
    const std::string integrity = Output(project, "integrity", ".txt"), geodesy = Output(project, "crs", ".txt");
    // The break must lie behind the first "LST:" and before the last title, so the title is
    // repeated on a new page. If there is no break, find gives npos, which isn't less, and the
    // test fails.
    EXPECT_LT(integrity.find(pageBreak, integrity.find("LST:")), integrity.rfind("Format and Integrity")) << integrity;
    EXPECT_LT(geodesy.find(pageBreak, geodesy.rfind("CRS: ")), geodesy.rfind("Transformation Details")) << geodesy;
}

TEST(QCIntegrity, ObjectsToALetterForATenthStreamerOnlyWhenStrict) {
    Ruler ruler;
    ruler.parms.streamers = 10;
    for (const bool strict : {false, true}) {
        QCProject project;
        OnlyIntegrity(project);
        // The expected number of streamers has to match the ruler, so that the letter is the only
        // thing left to object to.
        project.parms.integrity.streamers = 10;
        project.parms.integrity.formatCheck.strict = strict;
        const std::string path = project.AddLine(ruler);
        project.Run({path});
        const std::string report = Output(project, "integrity", ".txt");
        EXPECT_EQ(project.Status(path, QCType::Integrity), strict ? Failed : Passed) << report;
        EXPECT_EQ(CountOf(report, "H0104"), strict ? 1 : 0) << report;
    }
}

TEST(QCIntegrity, CountsOnlyLinesBehindTheShotsThatAreNoRecords) {
    const struct {
        // What follows the last shot. Valid records and comments may stand there. In P1/11 one
        // empty line is let pass but two aren't, and in P1/90 an empty line behind EOF is already
        // too much.
        std::string format, end;
        int status;
    } cases[] = {
        {"p111", "N1,0,1,1001,0,,1001,1,500000.0,6700000.0,,,,\r\nM1,0,1,Perimeter,,,,,,,\r\nCC,1,0,0,The end\r\n",
         Passed},
        {"p111", "\r\n", Passed},
        {"p111", "\r\n\r\n", Failed},
        {"p190", "H2600 The end\r\nH2600 of the line\r\nEOF\r\n", Passed},
        {"p190", "EOF\r\n\r\n", Failed},
    };
    for (const auto &[format, end, status] : cases) {
        SCOPED_TRACE(format + ": " + end);
        QCProject project;
        OnlyIntegrity(project);
        // Without the format check, the status depends on the check of the lines at the end and
        // not on how well formed they are.
        project.parms.integrity.formatCheck.level = FormatCheckLevel::None;
        project.AddLine(Ruler(), format);
        std::string text = project.folder.Read("1001P001." + format);
        // Cuts off the end of a P1/90 file, so that the case can supply its own. A P1/11 file has
        // no EOF and find gives npos; min turns that into the size, where erase removes nothing
        // instead of throwing.
        text.erase(std::min(text.size(), text.find("EOF")));
        const std::string path = project.folder.Write("1001P001." + format, text + end);
        project.Run({path});
        EXPECT_EQ(project.Status(path, QCType::Integrity), status) << Output(project, "integrity", ".txt");
    }
}

TEST(QCChecks, ReadAProfileOfReceiverRecords) {
    TempFolder folder;
    QCStreamerDepthParms parms;
    parms.useSdp = true;
    parms.nominalDepth = 7;
    parms.sdpFile =
        folder.Write("profile.sdp", "R    1  0.50     2  1.00     3           4-12.25     5  2.00     6  2.50"
                                    "     7  9.00\r\n\r\n  R    8   3\r\n");
    std::string error;
    // The values are added to the nominal 7: 0.50 gives 7.5, -12.25 gives -5.25 and the last 3
    // gives 10. A value from receiver 7 would show up as 16.
    EXPECT_EQ(ReadSDPFile(parms, error), (std::vector<double>{7.5, 8, -5.25, 9, 9.5, 10}));
    EXPECT_EQ(error, "");
}

TEST(QCChecks, CopyTheirOutputsToTheUsersFilesButNeverOverALine) {
    QCProject project;
    OnlyIntegrity(project);
    // The text of the line is kept before the run, to compare it with the file afterwards.
    const std::string path = project.AddLine(Ruler()), line = project.folder.Read("1001P001.p190");
    QCParms &parms = project.parms;
    parms.streamerDepths.run = parms.feather.run = true;
    parms.integrity.autoReportFile = parms.streamerDepths.autoCsvFile = parms.feather.autoCsvFile = false;
    parms.integrity.reportFile = project.folder.Path("report.txt");
    parms.streamerDepths.csvFile = project.folder.Path("deep.csv");
    // The feather CSV is directed at the survey line itself. This copy must be refused, as it
    // would destroy the input.
    parms.feather.csvFile = path;
    project.Run({path});

    // One name is given, and the other formats go beside it with their own extensions. Comparing
    // inside EXPECT_TRUE keeps a failure from printing a whole PDF file.
    for (const std::string extension : {".txt", ".pdf", ".html"}) {
        EXPECT_TRUE(project.folder.Read("report" + extension) == Output(project, "integrity", extension)) << extension;
    }
    for (const std::string extension : {".csv", ".txt"}) {
        EXPECT_EQ(project.folder.Read("deep" + extension), Output(project, "depth", extension));
    }
    EXPECT_TRUE(project.folder.Read("1001P001.p190") == line);
    // The refused copy is the single error. It concerns the user's file and not the measurement,
    // so the feather check still passes.
    EXPECT_EQ(project.errors.size(), 1U);
    EXPECT_EQ(project.Status(path, QCType::Feather), Passed);
}

TEST(QCChecks, FollowStreamersThatAreNumberedAgainstTheirOffsets) {
    for (const std::string format : {"p190", "p111"}) {
        SCOPED_TRACE(format);
        const Ruler ruler;
        Survey::Line line = ruler.Make();
        Survey::DeepenReceiver(line, 1, 7, 1003, 1.5);
        for (Survey::Shot &shot : line.shots) {
            for (Survey::Position &position : shot.positions) {
                // Swaps the numbers 1 and 2 of the streamers, since 3 - 1 = 2 and 3 - 2 = 1, and
                // leaves the positions alone. The receiver deepened above as streamer 1 is
                // therefore S02 R00007 in the file.
                position.node.streamer =
                    position.node.kind == 'R' ? 3 - position.node.streamer : position.node.streamer;
            }
        }
        QCProject project;
        project.parms.ClearRunFlags();
        project.parms.streamerDepths.run = project.parms.feather.run = true;
        project.AddPreplot("1001P001", ruler.Waypoints());
        const std::string path = project.Write("1001P001." + format, line);
        project.Run({path});

        const Texts plots =
            project.Rows(QCProject::DatabaseOf(path, QCType::StreamerDepth), "select name from plot order by idx");
        ASSERT_EQ(plots.size(), 2U);
        for (const int plot : {0, 1}) {
            // The deep value has to follow the number in the file, not the place of the streamer,
            // so the expected depth is chosen by the name of the plot: 8 + 1.5 = 9.5 for streamer
            // 2 and 8 for the other.
            EXPECT_EQ(project.Series(path, QCType::StreamerDepth, plot, "Max Depth").at(7),
                      plots[plot].ends_with('2') ? 9.5 : 8);
            // Both streamers have the same feather, so this holds whichever plot belongs to which.
            // Taking one streamer's head with the other's tail would give another angle.
            ExpectAllNear(project.Series(path, QCType::Feather, plot, "Feather Angle"), 12, ruler.feather, 0.07);
        }
    }
}
