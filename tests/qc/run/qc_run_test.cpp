/*
 * Runs QC on small synthetic lines in a temporary project and checks what a user would find
 * afterwards: log, statuses, databases, CSV files and reports. A test writes a line with
 * `QCProject`, runs it with `Run`, `RunFiles` or `Complete`, and reads the results back with SQL.
 * The default line has 12 shots from SP 1001, 25 m and 10 s apart, with two sources that fire in
 * turn. Many tests run the same project again after a change to the file, the parameters or the
 * configurations, so the order of these steps is part of what they check. The first run also makes
 * the configurations that later runs of the project use.
 */
#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/sqlite/sqlite.h"
#include "foundation/text/string_utils.h"
#include "p1/reader/p1_reader.h"
#include "qc/store/qc_results.h"
#include "tests/qc/run/qc_project.h"
#include "tests/support/windows_disk.h"
#include "tests/support/zip_file.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/survey_files.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <set>
#include <thread>

#include <gtest/gtest.h>

using namespace Domain;
using Texts = std::vector<std::string>;

namespace {

constexpr QCType Offsets = QCType::Offsets;
constexpr QCType Nodes = QCType::Nodes;

// Occurrences that overlap count too, since the search goes on one character after the last hit
// and not behind it.
int CountOf(const std::string &text, const std::string &part) {
    int count = 0;
    for (auto at = text.find(part); at != std::string::npos; at = text.find(part, at + 1)) {
        ++count;
    }
    return count;
}

// A file that can't be read fails the test but doesn't stop it: the caller then gets an empty
// list, so a size is asserted before a line is picked by index.
Texts LinesOf(const std::string &path) {
    Texts lines;
    EXPECT_TRUE(Utils::ReadTextFileLines(path, lines)) << path;
    return lines;
}

// Works on its own copy and keeps the order of the rows, so `at(0)` and `back()` of the result are
// the first and last matching rows of the database query.
Texts Holding(Texts rows, const std::string &part) {
    std::erase_if(rows, [&](const std::string &row) { return row.find(part) == std::string::npos; });
    return rows;
}

// Every flag is cleared first, so that counts of log lines and errors come from these two checks
// alone.
void OnlyOffsetsAndNodes(QCProject &project) {
    project.parms.ClearRunFlags();
    project.parms.offsets.run = project.parms.nodes.run = true;
}

// With `shotToShot` the azimuth of the offsets comes from the shots themselves and not from
// planned waypoints.
struct RulerCase {
    std::string name;
    Ruler ruler;
    bool zipped = false;
    bool shotToShot = false;
};

std::vector<RulerCase> RulerCases() {
    // Starts from a default ruler for every case, so a case differs from the first one only by
    // what it sets.
    const auto with = [](const std::function<void(Ruler &)> &change) {
        Ruler ruler;
        change(ruler);
        return ruler;
    };
    return {
        {"northbound", {}},
        {"southbound", with([](Ruler &r) { r.parms.azimuth = 180; })},
        {"falling SPs", with([](Ruler &r) { r.parms.spStep = -2, r.parms.azimuth = 270; })},
        {"feet", with([](Ruler &r) { r.parms.grid = {.zone = 15, .unit = 0.3048, .northing = 3012345.6}; })},
        {"a zip member", {}, true},
        {"records in another order", with([](Ruler &r) { r.parms.mixedOrder = true; })},
        {"30 km eastward at 60 north",
         with([](Ruler &r) { r.parms.azimuth = 90, r.interval = 2500, r.seconds = 1000; })},
        {"shot to shot", with([](Ruler &r) { r.parms.azimuth = 143.130102354; }), false, true}, // 15 m east, 20 m south
    };
}

TEST(QCRun, MeasuresARulerLine) {
    for (const auto &[name, ruler, zipped, shotToShot] : RulerCases()) {
        for (const std::string format : {"p190", "p111"}) {
            SCOPED_TRACE(name + ", " + format);
            QCProject project;
            OnlyOffsetsAndNodes(project);
            if (shotToShot) {
                project.parms.offsets.azimuthFromShots = true;
                // These waypoints point to 45 degrees while the line runs at about 143, so using
                // them would put the offsets far outside the tolerance.
                project.parms.offsets.waypoints = {WaypointSource::UserDefined, {{0, 0}, {1, 1}}}; // not to be used
            }
            std::string path = project.AddLine(ruler, format);
            if (zipped) {
                WriteZipFile(path + ".zip", {{"lines/a." + format, project.folder.Read("1001P001." + format)}});
                // A file inside an archive is named by the archive's path, " > " and the path
                // within it. That whole text is then the file's path for the run and for reading
                // its results.
                path += ".zip > lines/a." + format;
            }
            const std::string log = project.Run({path});
            // Status 2 is that of a check that went through. Elsewhere in these tests 3 marks a
            // check that could not run, and 0 one without a valid result.
            ASSERT_EQ(project.Status(path, Offsets), 2) << log;
            ASSERT_EQ(project.Status(path, Nodes), 2) << log;
            EXPECT_EQ(CountOf(log, "All processing complete."), 1) << log;

            // At every so many shots from the first one given. Files round positions to a tenth.
            const auto expect = [&](QCType type, int plot, const std::string &series, int first, int every,
                                    double value, double perShot = 0) {
                const std::map<int, double> found = project.Series(path, type, plot, series);
                // Counts the shots from `first` to 11: from 1 by 2 gives 6, from 2 by 2 gives 5.
                // An extra or a lost value fails here even if the others are right.
                EXPECT_EQ(found.size(), (11 - first) / every + 1) << series << " of plot " << plot;
                for (int shot = first; shot < 12; shot += every) {
                    const double expected = value + shot * perShot;
                    const auto at = found.find(1001 + shot * ruler.parms.spStep);
                    ASSERT_NE(at, found.end()) << series << " of plot " << plot << " at shot " << shot;
                    const double difference = at->second - expected;
                    const bool isAngle = series == "Azimuth" || series == "Bearing";
                    // Angles are compared round the circle: 270 found and -90 expected differ by
                    // 360, which the remainder turns into 0. The tolerance has a part that grows
                    // with the value, because distances along the 2500 m ruler reach tens of
                    // kilometres: 27600 m are allowed about 0.4.
                    EXPECT_NEAR(isAngle ? std::remainder(difference, 360) : difference, 0,
                                0.12 + 1e-5 * std::abs(expected))
                        << series << " of plot " << plot << " at shot " << shot << " is " << at->second;
                }
            };
            // Turns metres into units of the grid: 1 for metres, about 3.28 for feet. Depths,
            // speeds and times below are expected without it.
            const double m = 1 / ruler.parms.grid.unit;
            const double azimuth = ruler.parms.azimuth;
            const double step = ruler.interval * m;
            // The source lies 250 m astern and 25 m to starboard: 180 degrees less atan(25 / 250),
            // or 5.711, is 174.289 from the heading. The layback is expected as a positive inline
            // distance all the same.
            expect(Offsets, QCProject::VesselToSource, "Radial", 0, 2, std::hypot(25, 250) * m);
            expect(Offsets, QCProject::VesselToSource, "Xline", 0, 2, 25 * m);
            expect(Offsets, QCProject::VesselToSource, "Inline", 0, 2, 250 * m);
            expect(Offsets, QCProject::VesselToSource, "Azimuth", 0, 2, azimuth + 174.289);
            // Fired sources alternate, so a pair exists from the second shot on, with the source
            // of the shot before. They are 50 m apart across the line, and one shot interval along
            // it because the vessel has moved on.
            expect(Offsets, QCProject::SourceToSource, "Xline", 1, 2, 50 * m);
            expect(Offsets, QCProject::SourceToSource, "Inline", 1, 2, step);
            expect(Offsets, QCProject::FarToFar, "Xline", 0, 1, 100 * m);
            expect(Offsets, QCProject::FarToFar, "Inline", 0, 1, 0);
            expect(Offsets, QCProject::FarToFar, "Azimuth", 0, 1, azimuth - 90);

            const double e = m / 0.9996; // near the central meridian the ellipsoid is that much longer than the grid
            // Distances from shot to shot are measured on the grid and those along the line on the
            // ellipsoid: at 2500 m the first is 2500 and the second about 2501. Nodes start at
            // shot 1, as the first shot has none before it.
            expect(Nodes, QCProject::Vessel, "dRadial", 1, 1, step);
            expect(Nodes, QCProject::Vessel, "Xline", 1, 1, 5 * e);
            expect(Nodes, QCProject::Vessel, "Inline", 1, 1, 100 * e, ruler.interval * e);
            expect(Nodes, QCProject::Vessel, "dXline", 1, 1, 0);
            expect(Nodes, QCProject::Vessel, "dInline", 1, 1, ruler.interval * e);
            expect(Nodes, QCProject::Vessel, "Bearing", 1, 1, azimuth);
            expect(Nodes, QCProject::Vessel, "dTime", 1, 1, ruler.seconds);
            // The ruler moves 25 m in 10 s, or 2500 m in 1000 s, which is 2.5 m/s in both cases
            // and about 4.86 knots.
            expect(Nodes, QCProject::Vessel, "Speed", 1, 1, 2.5 * 3600 / 1852);
            expect(Nodes, QCProject::Vessel, "SMA", 1, 1, format == "p111" ? 2.5 : 0);
            expect(Nodes, QCProject::Source1, "dRadial", 2, 2, 2 * step);
            expect(Nodes, QCProject::Source1, "Xline", 2, 2, 30 * e);
            // The vessel starts 100 m along the line and the source is 250 m behind it, hence -150
            // at shot 0. Across the line, the vessel's own 5 m add to the source's 25.
            expect(Nodes, QCProject::Source1, "Inline", 2, 2, -150 * e, ruler.interval * e);
            expect(Nodes, QCProject::Echo, "Depth", 1, 1, 120);
            // The streamer starts 50 m to starboard of a vessel that is itself 5 m off the line.
            // Receiver 12 is 137.5 m further down a streamer that swings out by 2 degrees, which
            // adds about 4.8 m.
            expect(Nodes, QCProject::Receiver, "Xline", 1, 1, (55 + 137.5 * std::sin(2 * App::DegToRad)) * e);
            expect(Nodes, QCProject::Receiver, "Depth", 1, 1, 8);
        }
    }
}

TEST(QCRun, WritesSummariesLineDataAndAttributes) {
    QCProject project;
    OnlyOffsetsAndNodes(project);
    const std::string path = project.AddLine({});
    // This run is needed for its configurations, which the next lines rearrange. The files checked
    // below are those of the second run.
    project.Run({path});
    std::vector<ConfigNodeMapping> &pairs = project.configs.pairs.mappings;
    // The copy has to be made before the erase, which moves the later pairs down. What remains is
    // the layback, the near receivers and "Idle", in the order in which the plots are expected.
    pairs.back() = pairs[QCProject::SourceToSource];
    pairs.back().node_1_type = pairs.back().node_2_type = NodeType::Source; // one of them fires at each shot
    pairs.back().SetGuiName("Idle");
    pairs.erase(pairs.begin() + QCProject::SourceToSource);
    project.parms.offsets.autoCsvFile = false;
    project.parms.offsets.csvFile = project.folder.Path("mine.csv");
    const std::string log = project.Run({path});

    // The idle pair keeps its row, with blanks, and is left out of the three closing rows: 175.62
    // is the mean of 251.25 and 100, without a third value.
    const Texts csv = {
        "Line:,1001P001,Num shots:,12",
        "From, To, Mean Radial, Min Radial, Max Radial, Mean Xline, Min Xline, Max Xline, Mean Inline, Min Inline, "
        "Max Inline, Mean Azimuth, Min Azimuth, Max Azimuth, ",
        "V1, S11 Fired,   251.25,   251.25,   251.25,    25.00,    25.00,    25.00,   250.00,   250.00,   250.00,"
        "   174.29,   174.29,   174.29",
        "S01 R00001, S02 R00001,   100.00,   100.00,   100.00,   100.00,   100.00,   100.00,     0.00,     0.00,"
        "     0.00,   270.00,   270.00,   270.00",
        "Z11, Z12, , , , , , , , , , , , ",
        "Mean:,,175.62,175.62,175.62,62.50,62.50,62.50,125.00,125.00,125.00,222.14,222.14,222.14",
        "Min:,,100.00,100.00,100.00,25.00,25.00,25.00,0.00,0.00,0.00,174.29,174.29,174.29",
        "Max:,,251.25,251.25,251.25,100.00,100.00,100.00,250.00,250.00,250.00,270.00,270.00,270.00"};
    EXPECT_EQ(LinesOf(project.folder.Path("output/1001P001.p190.offsets.csv")), csv);
    EXPECT_EQ(LinesOf(project.folder.Path("mine.csv")), csv);
    // The offsets CSV, the user's copy of it and the nodes CSV.
    EXPECT_EQ(CountOf(log, "    Output file: "), 3) << log;
    EXPECT_EQ(CountOf(log, "File complete: FSP 1001, LSP 1012"), 1) << log;
    EXPECT_EQ(project.Rows("1001P001.p190.offsets.db", "select name from plot"),
              (Texts{"Layback", "S01 R00001 - S02 R00001", "Idle"}));
    EXPECT_EQ(CountOf(log, "No shot gives a position"), 0) << log;
    const Texts nodesCsv = LinesOf(project.folder.Path("output/1001P001.p190.nodes.csv"));
    ASSERT_EQ(nodesCsv.size(), 9);
    // The mean of the four nodes' own means: 25 for vessel, echo sounder and receiver, and 50 for
    // the source, which fires at every second shot.
    EXPECT_TRUE(nodesCsv[6].starts_with("Mean:,31.25,31.25,31.25,")) << nodesCsv[6];

    const Texts line = project.LineData(path);
    EXPECT_EQ(line.at(0), "file: 12|300.0|0|0.0|1001|Prime");
    EXPECT_EQ(Holding(line, "shot: ").back(), "shot: 11|1012.0|2024-05-01 01:01:50.000");
    EXPECT_EQ(Holding(line, "position: V1|").back(), "position: V1|1012.0|505236.4|6707498.9");

    // Windows open at the first shot, at multiples of 10 and at the last, and wait one shot for the other source.
    const Texts attributes = project.Attributes(path);
    EXPECT_EQ(Holding(attributes, "Vessel Speed"),
              (Texts{"10201|Vessel Speed|1002|4.9", "10201|Vessel Speed|1010|4.9", "10201|Vessel Speed|1012|4.9"}));
    // S11 fires at odd SPs. The window that opens at 1010 therefore takes 1011, and the one at the
    // last shot, 1012, finds no further shot of this source and gives nothing.
    EXPECT_EQ(Holding(attributes, "Vessel To Source"),
              (Texts{"20001|Vessel To Source S11|1001|251.2", "20001|Vessel To Source S11|1011|251.2"}));
    EXPECT_EQ(Holding(attributes, "Separation").at(0),
              "40102|Streamer Near Crossline Separation S01 To S02|1001|100.0");
    EXPECT_EQ(Holding(attributes, "Water Depth").at(0), "10501|Water Depth E11|1002|120.0");
}

// The preplot may run against the shooting direction. The vessel's offline distance has to stay +5
// even so, since its sign follows the travel and not the order of the waypoints.
TEST(QCRun, FollowsABentLineInBothDirections) {
    const Ruler ruler{.interval = 100, .bend = 20};
    for (const bool backwards : {false, true}) {
        QCProject project;
        OnlyOffsetsAndNodes(project);
        std::vector<App::Coord2D> points = ruler.Waypoints();
        // The doubled bend makes a segment of no length, which has no azimuth of its own. The
        // values near the bend would show it if such a segment were chosen.
        points.insert(points.begin() + 1, points[1]); // as joined segments have it
        if (backwards) {
            std::ranges::reverse(points);
        }
        project.AddPreplot("1001", points);
        const std::string path = project.Write("bent.p190", ruler.Make());
        project.Run({path});

        const auto offline = project.Series(path, Nodes, QCProject::Vessel, "Xline");
        const auto separation = project.Series(path, Offsets, QCProject::NearToNear, "Xline");
        ASSERT_EQ(offline.size(), 11);
        for (const auto &[sp, xline] : offline) {
            EXPECT_NEAR(xline, 5, 0.1) << sp << ", to starboard";
            EXPECT_NEAR(separation.at(sp), 100, 0.15) << sp;
        }
    }
}

TEST(QCRun, TakesTheGoodShotsOnly) {
    QCProject project;
    OnlyOffsetsAndNodes(project);
    // With azimuths from the shots, the shots before the first good SP must not take part. They
    // lie before the bend, and a heading that is 20 degrees off would turn the 100 m between the
    // streamers into about 94.
    project.parms.offsets.azimuthFromShots = true;
    const std::string path = project.AddLine({.interval = 100, .bend = 20});
    P1FileDetails file = project.Details(path);
    file.firstGoodSP = 1008; // behind the bend
    file.lastGoodSP = 1010;
    project.RunFiles({file});
    const auto xline = project.Series(path, Offsets, QCProject::NearToNear, "Xline");
    ASSERT_EQ(xline.size(), 3);
    EXPECT_NEAR(xline.at(1008), 100, 0.15);
    EXPECT_NEAR(xline.at(1010), 100, 0.15);
}

// Gathers what a run stores for a file as one list of texts, so that two runs can be compared with
// a single check. Integrity is added by hand, as it has no process database and is not among
// `TypesWithResults`.
Texts Everything(const QCProject &project, const std::string &path) {
    Texts all = project.LineData(path);
    for (const QCType type : TypesWithResults) {
        all.push_back(std::string(ProcessTypeName(type)) + " " + std::to_string(project.Status(path, type)));
        std::ranges::copy(project.Results(path, type), std::back_inserter(all));
    }
    all.push_back("Integrity " + std::to_string(project.Status(path, QCType::Integrity)));
    std::ranges::copy(project.Attributes(path), std::back_inserter(all));
    return all;
}

// Puts lines side by side that differ in whatever could leak from one file into the next: a bent
// preplot in reverse, a line that is refused, one without waypoints in another zone, and a plain
// one after them.
TEST(QCRun, LinesGiveTheSameTogetherAndAlone) {
    const auto addLines = [](QCProject &project) {
        Ruler bent{.interval = 100, .bend = 20};
        std::vector<App::Coord2D> points = bent.Waypoints();
        std::ranges::reverse(points);
        project.AddPreplot("1001", points);
        Ruler refused; // a single shot has no direction
        refused.parms = {.shots = 1, .names = {"1002P002"}};
        Ruler unplanned;
        unplanned.parms = {.streamers = 3, .shots = 8, .names = {"1003P003"}, .spStep = 2, .azimuth = 200};
        unplanned.parms.grid.zone = 32;
        Ruler straight;
        straight.parms.names = {"1004P004"};
        // The word is replaced in the finished text so that the header no longer offers waypoints.
        // As no preplot is added for this line either, the run has to fall back on the first and
        // last records.
        straight.parms.azimuth = 75;
        return Texts{project.Write("bent.p190", bent.Make()), project.Write("refused.p190", refused.Make()),
                     project.folder.Write("unplanned.p190", Utils::ReplaceText(Survey::P190Text(unplanned.Make()),
                                                                               "WAYPOINT", "POSITION")),
                     project.AddLine(straight)};
    };
    QCProject together;
    const Texts paths = addLines(together);
    const std::string log = together.Run(paths);
    EXPECT_EQ(together.Status(paths[1], Offsets), 3);
    EXPECT_EQ(together.Status(paths[1], Nodes), 3);
    EXPECT_EQ(CountOf(log, "Nodes process has errors and will not be run for this file:\n    Second shot not found"), 1)
        << log;
    EXPECT_EQ(together.Status(paths[2], Nodes), 2);
    EXPECT_GT(CountOf(log, "Could not find waypoints from preplot, first and last records will be used"), 0) << log;
    // Without a plan the line goes through the vessel's own positions, so it is 0 m offline. The
    // planned line after it has its usual 5 m again, so the fallback didn't carry over.
    EXPECT_NEAR(together.Series(paths[2], Nodes, QCProject::Vessel, "Xline").at(1007), 0, 0.1);
    EXPECT_NEAR(together.Series(paths[3], Nodes, QCProject::Vessel, "Xline").at(1007), 5, 0.1);

    std::vector<Texts> expected;
    for (std::size_t i = 0; i < paths.size(); ++i) {
        QCProject alone;
        // Otherwise each project would take its configurations from the one file it runs, and the
        // comparison would show different nodes instead of different results.
        alone.configs = together.configs;
        // All the lines are written here too, and only one is run, so both projects have the same
        // preplots.
        const std::string path = addLines(alone)[i];
        alone.Run({path});
        expected.push_back(Everything(alone, path));
        EXPECT_EQ(Everything(together, paths[i]), expected[i]) << paths[i];
    }
    // Nothing has changed since the run, so completing the lines has to leave every value and
    // status as it was, also that of the refused line.
    together.Complete(paths);
    for (std::size_t i = 0; i < paths.size(); ++i) {
        EXPECT_EQ(Everything(together, paths[i]), expected[i]) << paths[i];
    }
}

// "Offsets 2 Xline 1005" and its value, for every value of a line.
std::map<std::string, double> AllValues(const QCProject &project, const std::string &path) {
    std::map<std::string, double> values;
    for (const QCType type : TypesWithResults) {
        // The hash holds the plot in its hundreds and the series in the rest: 203 is series 3 of
        // plot 2. Key and value come back as the two fields of a row, which are split at the "|".
        for (const std::string &row :
             project.Rows(QCProject::DatabaseOf(path, type),
                          "select (plot_series_hash / 100) || ' ' || series.name || ' ' || cast(sp as integer), val "
                          "from series_data "
                          "join shot on shot.idx = point_idx join series on series.idx = plot_series_hash % 100")) {
            const Texts fields = Utils::SplitString(row, '|');
            values[std::string(ProcessTypeName(type)) + " " + fields[0]] = Utils::TextToFloatDef(fields[1], 0);
        }
    }
    return values;
}

TEST(QCRun, EachLineHasItsOwnNodes) {
    QCProject project;
    OnlyOffsetsAndNodes(project);
    const std::string usual = project.AddLine({});
    // The configurations then ask for two streamers. The narrow line has one, so the pairs and
    // nodes of S02 must drop out for that file alone.
    project.Run({usual}); // sets the configurations
    Ruler narrow;
    narrow.parms.names = {"1002P002"};
    narrow.parms.streamers = 1;
    const std::string first = project.AddLine(narrow);
    const std::string log = project.Run({first, usual});
    EXPECT_EQ(project.Rows(QCProject::DatabaseOf(first, Offsets), "select name from plot"),
              (Texts{"Layback", "Flip to flop"}));
    // The usual line runs after the narrow one in the same run and must have its four plots again.
    // This would fail if the first file had cut the shared configurations.
    EXPECT_EQ(project.Rows(QCProject::DatabaseOf(usual, Offsets), "select name from plot").size(), 4U);
    EXPECT_EQ(CountOf(log, "not found in this file: S02 R00001, S02 R00012"), 1) << log;
    EXPECT_EQ(project.Status(first, Offsets), 2);
}

TEST(QCRun, AFileThatWasReplacedIsCheckedAnew) {
    QCProject project;
    OnlyOffsetsAndNodes(project);
    const std::string path = project.AddLine({});
    P1FileDetails file = project.Details(path);
    // Stored as the user's choice, this must outlive the longer file, which still has SP 1010, but
    // not the last one, which ends at 1008.
    file.lastGoodSP = 1010;
    project.RunFiles({file});
    file = project.Details(path);

    Ruler longer;
    longer.parms.shots = 20;
    project.AddLine(longer);
    // Nodes aren't checked this time, so nothing would overwrite their old results. They have to
    // be removed because the file changed, and the status goes back to 0.
    project.parms.nodes.run = false;
    std::string log = project.Complete({path});
    EXPECT_EQ(CountOf(log, "File has changed, its old results are removed: 1001P001.p190"), 1) << log;
    EXPECT_EQ(project.Status(path, Offsets), 2);
    EXPECT_EQ(project.Status(path, Nodes), 0);
    EXPECT_TRUE(project.Results(path, Nodes).empty());
    EXPECT_EQ(project.Rows("qc.db", "select lsp, lgsp, num_shots from p1_file"), Texts{"1020.0|1010.0|10"});
    // `file` was read before the file was replaced. The outdated details must not make the new
    // results look old and have them removed once more.
    EXPECT_EQ(CountOf(project.RunFiles({file}), "File has changed"), 0) << "the list is older than the check";
    EXPECT_EQ(project.Status(path, Offsets), 2);

    std::string text = project.folder.Read("1001P001.p190"); // one digit, behind the good SPs
    // Exchanging one digit keeps the file's length, so its size can't give the change away. It
    // counts although it lies outside the range that is checked.
    text[text.rfind("67")] = '5';
    project.folder.Write("1001P001.p190", text);
    project.parms.nodes.run = true;
    log = project.Complete({path});
    EXPECT_EQ(CountOf(log, "File has changed"), 1) << log;
    EXPECT_EQ(project.Status(path, Nodes), 2);

    Ruler other;
    other.parms.shots = 8;
    project.AddLine(other);
    EXPECT_EQ(CountOf(project.Run({path}), "no longer count"), 1);
    // With 8 shots the last good SP, 1010, is gone from the file: it is reset to 0, and the count
    // is of the whole file again.
    EXPECT_EQ(project.Rows("qc.db", "select lsp, lgsp, num_shots from p1_file"), Texts{"1008.0|0.0|8"});
}

// Copying a project gives its files new times and the same content. As long as the versions are
// stored, neither a second nor a day more may cause a new check.
TEST(QCRun, ACopiedProjectLosesNothingAndIsNotCheckedTwice) {
    const auto retimed = [](const std::string &path, std::chrono::seconds later) {
        std::filesystem::last_write_time(path, std::filesystem::last_write_time(path) + later);
    };
    QCProject project;
    OnlyOffsetsAndNodes(project);
    const std::string path = project.AddLine({});
    P1FileDetails file = project.Details(path);
    file.lastGoodSP = 1005;
    project.RunFiles({file});
    const Texts before = Everything(project, path);
    for (const auto later : {std::chrono::seconds(1), std::chrono::seconds(100'000)}) {
        retimed(path, later);
        EXPECT_EQ(CountOf(project.Complete({path}), "Processing shots"), 0);
        EXPECT_EQ(Everything(project, path), before);
    }
    // As an older version has left it: the times have to do.
    DB::SQLite(project.parms.databaseFolder + "/qc.db").Execute("drop table file_version");
    // Without stored versions, a difference of exactly five hours still passes as the same file,
    // while the five minutes after it count as a change. The new check then has to arrive at the
    // same results as before.
    retimed(path, std::chrono::hours(-5));
    EXPECT_EQ(CountOf(project.Complete({path}), "Processing shots"), 0);
    retimed(path, std::chrono::minutes(5));
    EXPECT_EQ(CountOf(project.Complete({path}), "File has changed"), 1);
    EXPECT_EQ(Everything(project, path), before);
}

TEST(QCRun, StoresAllOnADiskOfWindowsWithShortNames) {
    QCProject plain;
    QCProject project;
    // Mounted on the database folder before anything is run, so that all the project's databases
    // are created on that disk. The `plain` project does the same on an ordinary disk and gives
    // the expected values.
    const WindowsDisk disk(project.parms.databaseFolder);
    if (!disk.IsMounted()) {
        GTEST_SKIP() << "ntfs-3g can't mount a disk here";
    }
    Ruler later;
    later.parms.names = {"1002P002"};
    std::string path;
    for (QCProject *each : {&plain, &project}) {
        each->Run({each->AddLine(Ruler())});
        if (each == &project) {
            // The short names are given between the two runs, when the databases of the first line
            // exist. The second line then has to create its own beside them without being taken
            // for one of those.
            ASSERT_GT(disk.GiveShortNames(), 8);
        }
        path = each->AddLine(later);
        const std::string log = each->Run({path});
        EXPECT_TRUE(each->errors.empty()) << log;
    }
    // After the loop `path` is that of the second project, so the file of `plain` has to be named
    // by its own folder.
    for (const QCType type : TypesWithResults) {
        EXPECT_EQ(project.Results(path, type), plain.Results(plain.folder.Path("1002P002.p190"), type));
    }
    EXPECT_EQ(project.Attributes(path), plain.Attributes(plain.folder.Path("1002P002.p190")));
}

TEST(QCRun, AFileThatIsBeingWrittenKeepsItsOldResults) {
    QCProject project;
    OnlyOffsetsAndNodes(project);
    const std::string path = project.AddLine({});
    project.Run({path});
    const Texts before = Everything(project, path);
    // Appends to the file every 50 ms until the end of the test, where the destructor stops and
    // joins the thread. It is declared after `path` and the project, so it ends before they do.
    std::jthread copy([&](const std::stop_token &stop) {
        for (std::ofstream file(path, std::ios::app); !stop.stop_requested();) {
            file << "H2600 MORE\n" << std::flush;
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
    });
    // Gives the thread time to begin, so that the run meets a file that is already growing.
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    const std::string log = project.Run({path});
    ASSERT_EQ(project.errors.size(), 1U) << log;
    EXPECT_EQ(CountOf(project.errors[0], "1001P001.p190: Something still writes to the file"), 1);
    EXPECT_EQ(Everything(project, path), before);
}

TEST(QCRun, ChecksAFileOfSeveralLines) {
    // The last one repeats 8 of the first line's 12 SPs.
    for (const auto &[secondFirstSP, spCount] : {std::pair{2001, 24U}, {501, 24U}, {997, 16U}}) {
        for (const char *format : {"p190", "p111"}) {
            SCOPED_TRACE(std::string(format) + std::to_string(secondFirstSP));
            QCProject project;
            OnlyOffsetsAndNodes(project);
            project.AddPreplot("1001", Ruler().Waypoints());
            Survey::Line line = Ruler().Make();
            Ruler next;
            next.parms.names = {"1001P002"};
            next.parms.firstSP = secondFirstSP;
            // The second line's shots go behind those of the first, under one header. Both line
            // names begin with 1001, the number the preplot was added for.
            std::ranges::move(next.Make().shots, std::back_inserter(line.shots));
            const std::string path = project.Write(std::string("two.") + format, line);
            const std::string log = project.Run({path});
            EXPECT_EQ(project.Status(path, Offsets), 2) << log;
            EXPECT_EQ(project.Series(path, Offsets, QCProject::FarToFar, "Radial").size(), spCount);
        }
    }
}

// Compares a line that has a hole with the whole one, value by value, and boils the differences
// down to a short set. Anything beyond the listed changes, such as a shift in later shots, fails
// the test.
TEST(QCRun, AHoleChangesOnlyTheValuesAtIt) {
    using Survey::Position;
    const struct {
        std::string name;
        int sp;                                // 0 for all
        // A predicate may also alter the position and return false, which keeps the record: this
        // is how coordinates and depths are set to zero below.
        std::function<bool(Position &)> spoil; // true takes it away
        // Of offsets and nodes: plots that lack the SP, and values that differ.
        std::set<std::string> changes;
    } holes[] = {
        {"a receiver", 1005, [](Position &p) { return p.node.streamer == 1 && p.node.receiver == 3; }, {}},
        {"a streamer",
         1005,
         [](Position &p) { return p.node.kind == 'R' && p.node.streamer == 1; },
         {"Offsets 2 lacks 1005", "Offsets 3 lacks 1005", "Nodes 3 lacks 1005", "Nodes 3 dInline 1006",
          "Nodes 3 dTime 1006"}},
        {"an SP",
         1006,
         [](Position &) { return true; },
         {"Offsets 1 lacks 1006", "Offsets 2 lacks 1006", "Offsets 3 lacks 1006", "Nodes 0 lacks 1006",
          "Nodes 2 lacks 1006", "Nodes 3 lacks 1006", "Nodes 0 dInline 1007", "Nodes 0 dTime 1007",
          "Nodes 2 dInline 1007", "Nodes 2 dTime 1007", "Nodes 3 dInline 1007", "Nodes 3 dTime 1007"}},
        {"a source", // the next shot of the other source is measured from its last one
         1005,
         [](Position &p) { return p.node.kind == 'S'; },
         {"Offsets 0 lacks 1005", "Offsets 1 Radial 1006", "Offsets 1 Inline 1006", "Offsets 1 Azimuth 1006",
          "Nodes 1 lacks 1005", "Nodes 1 has no value at 1006", "Nodes 1 dTime 1007"}},
        {"the vessel's coordinates",
         1005,
         [](Position &p) { return p.node.kind == 'V' && (p.easting = p.northing = 0, false); },
         {"Offsets 0 lacks 1005", "Nodes 0 lacks 1005", "Nodes 0 dInline 1006", "Nodes 0 dTime 1006"}},
        {"a streamer's depths",
         0,
         [](Position &p) { return p.node.kind == 'R' && p.node.streamer == 1 && (p.depth = 0, false); },
         {"Nodes 3 Depth is blank"}},
    };
    for (const std::string format : {"p190", "p111"}) {
        QCProject project;
        // The other checks stay on, so that the loop below can also follow what a hole does to
        // depths, intervals and feather.
        project.parms.integrity.run = false;
        const std::string wholePath = project.AddLine({}, format);
        project.Run({wholePath});
        const auto whole = AllValues(project, wholePath);
        for (const auto &hole : holes) {
            SCOPED_TRACE(hole.name + ", " + format);
            Survey::Line line = Ruler().Make();
            for (Survey::Shot &shot : line.shots) {
                if (hole.sp == 0 || shot.sp == hole.sp) {
                    std::erase_if(shot.positions, hole.spoil);
                }
            }
            // The cut names only have to differ, such as "reamer" and "reamer's depths". Databases
            // are named after the file, so a shared name would let one hole replace the results of
            // another.
            const std::string path = project.Write(hole.name.substr(4) + "." + format, line);
            project.Run({path});

            auto values = AllValues(project, path);
            std::set<std::string> changes;
            // Turns a key such as "Offsets 2 Xline 1005" into "Offsets 2 lacks 1005". The series
            // is dropped and `changes` is a set, so all series that are lost at one SP make one
            // entry. A value that merely differs keeps its whole key, with the series.
            const auto note = [&](const std::string &key, const std::string &what) {
                const Texts words = Utils::SplitString(key, ' ');
                const std::string plot = words[0] + " " + words[1];
                if (words[0] == "Offsets" || words[0] == "Nodes") {
                    changes.insert(what.empty()
                                       ? key
                                       : plot + " " +
                                             (hole.sp == 0 ? words[2] + " is blank" : what + " " + words.back()));
                } else if (hole.sp == 0) {
                    // Blank depths at every shot may touch the depth checks, but not the receiver
                    // intervals or the feather. A hole at one SP may change the other checks at
                    // that SP alone.
                    EXPECT_TRUE(words[0].ends_with("_Depth")) << key;
                } else {
                    EXPECT_EQ(words.back(), std::to_string(hole.sp)) << key;
                }
            };
            for (const auto &[key, value] : whole) {
                // Each value found is taken out of the map, so what is left after this loop are
                // values that the whole line doesn't have. The second loop reports those.
                const auto found = values.extract(key);
                if (!found) {
                    note(key, "lacks");
                } else if (std::abs(found.mapped() - value) > 0.002) {
                    note(key, found.mapped() == NoValue ? "has no value at" : "");
                }
            }
            for (const auto &[key, value] : values) {
                note(key, value == NoValue ? "has no value at" : "");
            }
            EXPECT_EQ(changes, hole.changes);
        }
    }
}

TEST(QCRun, ADepthThatTheFileLeavesOutIsNoValue) {
    const struct {
        std::string format;
        bool blank;
        DepthSource source;
        double depth;
    } cases[] = {{"p190", true, DepthSource::Default, NoValue},     {"p190", false, DepthSource::PointDepth, 120},
                 {"p111", true, DepthSource::Default, NoValue},     {"p111", false, DepthSource::WaterDepth, 120},
                 {"p111", false, DepthSource::PointDepth, NoValue}, {"p111", false, DepthSource::Coord3, NoValue}};
    for (const auto &[format, blank, source, depth] : cases) {
        QCProject project;
        OnlyOffsetsAndNodes(project);
        const std::string path = project.AddLine({}, format);
        project.Run({path});
        if (blank) {
            const std::string text = project.folder.Read("1001P001." + format);
            // The spaces take the place of the depth without moving the day of the year, 122,
            // which follows it in a format of fixed columns. In P1/11 the field is simply left
            // empty between its comma and the end of the line.
            project.folder.Write("1001P001." + format, format == "p190"
                                                           ? Utils::ReplaceText(text, " 120.0122", "      122")
                                                           : Utils::ReplaceText(text, ",120.0\n", ",\n"));
        }
        // Set after the first run, which makes the configurations. A source that the format
        // doesn't fill must store `NoValue` and not 0: the water depth of the P1/11 file is no
        // point depth.
        project.configs.nodes.nodes[QCProject::Echo].depth_source = source;
        project.Run({path});
        EXPECT_EQ(project.Series(path, Nodes, QCProject::Echo, "Depth").at(1005), depth)
            << format << " " << DepthSourceName(source);
    }
}

TEST(QCRun, AnOddStepDoesNotFreezeTheShotDistance) {
    QCProject project;
    OnlyOffsetsAndNodes(project);
    Ruler ruler;
    ruler.parms.spStep = 2;
    Survey::Line line = ruler.Make();
    // The SPs rise by 2, but shot 3 repeats 1003 and shot 5 has 1010 in place of 1011. If the
    // distance were kept from a shot before these, the last one would not come to 28.
    line.shots[3].sp = line.shots[1].sp;
    line.shots[5].sp -= 1;
    for (Survey::Position &position : line.shots[11].positions) {
        // Moves the whole last shot 3 m further along a northbound line, so its distance from the
        // one before is 28 m and can't be confused with the usual 25.
        position.northing += 3;
    }
    const std::string path = project.Write("odd.p190", line);
    const std::string log = project.Run({path});
    EXPECT_EQ(CountOf(log, "Line node positions already saved for shot 1003, possible duplicate shot"), 1) << log;
    EXPECT_NEAR(project.Series(path, Nodes, QCProject::Vessel, "dRadial").at(1023), 28, 0.001);
}

// A project that somebody has handed on, with links where the program writes.
TEST(QCRun, ChangesNothingThroughLinks) {
    namespace fs = std::filesystem;
    QCProject project;
    const std::string path = project.AddLine({});
    project.Run({path});
    std::vector<fs::path> written;
    // Collects what the run wrote, which is everything but the line file. Each of these files is
    // then replaced by a link to a file of the user in another folder.
    for (const auto &entry : fs::recursive_directory_iterator(project.folder.Path())) {
        if (entry.is_regular_file() && entry.path() != path) {
            written.push_back(entry.path());
        }
    }
    ASSERT_GT(written.size(), 20U);
    for (const bool isHard : {false, true}) {
        for (const bool withMainDatabases : {true, false}) { // with them, the run ends early
            const TempFolder home;
            int count = 0;
            for (const fs::path &file : written) {
                const std::string name = file.filename();
                if (withMainDatabases || !name.starts_with("qc")) {
                    const std::string users = home.Write(std::to_string(count++), name + ", the user's");
                    // The old file has to go first, since a link can't be created under a name
                    // that exists.
                    fs::remove(file);
                    isHard ? fs::create_hard_link(users, file) : fs::create_symlink(users, file);
                }
            }
            const std::string log = project.Run({path});
            EXPECT_EQ(project.errors.empty(), !withMainDatabases) << log;
            for (const auto &entry : fs::directory_iterator(home.Path())) {
                // The text at the end shows that the user's file was neither emptied, overwritten
                // nor added to, whether or not the run itself came through.
                EXPECT_TRUE(home.Read(entry.path().filename().native()).ends_with(", the user's")) << entry << log;
            }
            for (const fs::path &file : written) {
                fs::remove(file);
            }
            // Removing the links leaves the project without these files, so it is run again to
            // have them all in place for the next round.
            project.Run({path});
        }
    }
}

TEST(QCRun, CountsManyRepeatedShotsAfterTheFirstFew) {
    QCProject project;
    OnlyOffsetsAndNodes(project);
    Ruler ruler;
    ruler.parms.shots = 30;
    Survey::Line line = ruler.Make();
    for (std::size_t i = 0; i < line.shots.size(); ++i) {
        // Thirty shots share two SPs, which makes 28 repeats: 10 are named one by one and the last
        // line counts the other 18.
        line.shots[i].sp = 1001 + static_cast<int>(i % 2);
    }
    const std::string log = project.Run({project.Write("again.p190", line)});
    EXPECT_EQ(CountOf(log, ", possible duplicate shot"), 10) << log;
    EXPECT_EQ(CountOf(log, "... and 18 more possible duplicate shots."), 1) << log;
}

TEST(QCRun, AWrongSPDoesNotEndTheLineInSilence) {
    QCProject project;
    OnlyOffsetsAndNodes(project);
    Survey::Line line = Ruler().Make();
    // One shot in the middle jumps to 9004. It must not pass for the end of the line: with 1010 as
    // the last good SP, the shots after it are still checked, and it is one of the 10 values.
    line.shots[3].sp = 9004;
    const std::string path = project.Write("wrong.p190", line);
    project.Run({path});
    EXPECT_EQ(project.Series(path, Offsets, QCProject::FarToFar, "Radial").size(), 12);

    P1FileDetails file = project.Details(path);
    file.lastGoodSP = 1010;
    project.RunFiles({file});
    EXPECT_EQ(project.Series(path, Offsets, QCProject::FarToFar, "Radial").size(), 10);
    // SP 1004 is the one that was overwritten, so no shot has it. The checks then end at the jump,
    // and the log has to tell the user why.
    file.lastGoodSP = 1004;
    const std::string log = project.RunFiles({file});
    EXPECT_EQ(CountOf(log, "No shot was found at the last good SP, 1004: the checks end at SP 9004."), 1) << log;

    // A harder case, because 1011 is a real SP further on. It already lies past the last good SP,
    // 1010, yet the shots up to 1010 have to follow.
    line.shots[3].sp = 1011; // as a later shot has
    const std::string likely = project.Write("likely.p190", line);
    file = project.Details(likely);
    file.lastGoodSP = 1010;
    project.RunFiles({file});
    EXPECT_EQ(project.Series(likely, Offsets, QCProject::FarToFar, "Radial").size(), 10);
}

TEST(QCRun, AnUnreadableLineIsNoPositionAndIsNamedOnce) {
    QCProject project;
    project.parms.integrity.formatCheck.level = FormatCheckLevel::Full;
    project.AddPreplot("1001", Ruler().Waypoints());
    Texts lines = Utils::SplitString(Survey::P190Text(Ruler().Make()), '\n');
    const auto cut = std::ranges::find_if(
        lines, [](const std::string &line) { return line.starts_with("V") && line.substr(21, 4) == "1003"; });
    // Cuts the vessel's record of SP 1003 short while leaving the SP itself readable, so the shot
    // is still found and just the position is lost.
    cut->resize(60);
    const std::string path = project.folder.Write("cut.p190", Utils::JoinStrings(lines, "\n"));
    const std::string log = project.Run({path});
    // Several checks read this line, and it is named once. The number counts from 1, hence the
    // addition to the distance from the start.
    EXPECT_EQ(CountOf(log, "Line " + std::to_string(cut - lines.begin() + 1) + " could not be read."), 1) << log;
    EXPECT_FALSE(project.Series(path, Nodes, QCProject::Vessel, "Xline").contains(1003));
    // The echo sounder still has its 10 s at this shot, so the shot as a whole was kept. Without
    // it, no value would be stored at 1003.
    EXPECT_EQ(project.Series(path, Nodes, QCProject::Echo, "dTime").at(1003), 10);
}

// The line database and the attributes come from an earlier good run, and a run that gets nowhere
// must leave both as they were.
TEST(QCRun, WhatCannotBeReadLeavesTheLineDataAlone) {
    QCProject project;
    Ruler ruler;
    ruler.parms.missingSPs = {1004};
    const std::string path = project.AddLine(ruler);
    project.Run({path});
    const Texts line = project.LineData(path), attributes = project.Attributes(path);
    ASSERT_FALSE(attributes.empty());

    const struct {
        int firstGoodSP, lastGoodSP;
        std::string message;
        int status;
    } cases[] = {
        {900, 950, "FSP out of range - should be between 1001 and 1012 inclusive\nLSP out of range", 0},
        {1008, 1005, "FSP must be <= LSP\nLSP must be >= FSP", 0},
        {1004, 0, "no shot at the first good SP, 1004", 3},
    };
    for (const auto &[firstGoodSP, lastGoodSP, message, status] : cases) {
        P1FileDetails file = project.Details(path);
        file.firstGoodSP = firstGoodSP;
        file.lastGoodSP = lastGoodSP;
        const std::string log = project.RunFiles({file});
        EXPECT_GT(CountOf(log, message), 0) << log;
        EXPECT_EQ(CountOf(log, "All processing complete."), 0) << log;
        EXPECT_EQ(project.Status(path, Nodes), status);
        EXPECT_EQ(project.Results(path, Nodes).empty(), status == 3);
        EXPECT_EQ(project.LineData(path), line);
        EXPECT_EQ(project.Attributes(path), attributes);
    }
}

TEST(QCRun, GoesOnAfterFilesAndOutputsThatFail) {
    QCProject project;
    OnlyOffsetsAndNodes(project);
    const std::string path = project.AddLine({});
    const std::string text = project.folder.Read("1001P001.p190");
    const std::string other = project.Write("other.p190", Ruler().Make());
    project.parms.offsets.autoCsvFile = false;
    // The user's CSV file is the input itself. Copying over it would destroy the line, so the copy
    // has to fail for both good files, which gives two errors.
    project.parms.offsets.csvFile = path;
    // A folder with the name of the CSV file keeps it from being saved. That costs the nodes of
    // this file their status, while its offsets are stored as usual.
    std::filesystem::create_directories(project.folder.Path("output/other.p190.nodes.csv"));
    const std::string log = project.Run(
        {path, project.folder.Path("gone.p190"), project.folder.Write("empty.p190", "H0100 AREA\n"), other});

    EXPECT_EQ(project.folder.Read("1001P001.p190"), text);
    EXPECT_EQ(project.Status(other, Offsets), 2);
    EXPECT_EQ(project.Status(other, Nodes), 0) << "its CSV file is missing";
    EXPECT_EQ(Holding(project.errors, "Unable to copy").size(), 2) << log;
    EXPECT_EQ(Holding(project.errors, "gone.p190: Unable to open input file: ").size(), 1) << log;
    EXPECT_EQ(Holding(project.errors, "empty.p190: No shots found.").size(), 1) << log;
    EXPECT_EQ(Holding(project.errors, "other.p190: Unable to save CSV file: ").size(), 1) << log;
    // Both CSV files of the first line, and the offsets of the last. The last file comes after all
    // the failures, so its results also show that the run went on.
    EXPECT_EQ(CountOf(log, "Output file: "), 3) << log;
    EXPECT_EQ(CountOf(log, "All processing complete."), 0) << log;
}

TEST(QCRun, ANamesakeTakesResultsAndStatusesAway) {
    QCProject project;
    OnlyOffsetsAndNodes(project);
    const std::string first = project.AddLine({});
    // The same file name in another folder leads to the same databases. The interval of 30 m
    // instead of 25 tells whose results they hold.
    const std::string second = project.Write("again/1001P001.p190", Ruler{.interval = 30}.Make());
    project.Run({first});
    const std::string log = project.Run({second});
    EXPECT_EQ(CountOf(log, "The Nodes results of " + first + " are replaced"), 1) << log;
    EXPECT_EQ(project.Status(first, Nodes), 0);

    // The second file comes with status 2, which the first takes away within the run.
    project.Complete({first, second});
    EXPECT_EQ(project.Status(first, Nodes), 0);
    EXPECT_EQ(project.Status(second, Nodes), 2);
    EXPECT_EQ(project.Series(second, Nodes, QCProject::Vessel, "dRadial").at(1005), 30);
}

TEST(QCRun, ChecksOnlyThePositionsThatCanBeRead) {
    for (const Survey::File &file : Survey::RudeFiles()) {
        if (file.line.parms.names.size() > 1) {
            continue; // two shots with one SP
        }
        SCOPED_TRACE(file.name + "." + file.extension);
        QCProject project;
        project.parms.ClearRunFlags();
        project.parms.nodes.run = true;
        project.AddPreplot(file.line.parms.names[0], {{505000, 6707000}, {506000, 6709000}});
        const std::string path = file.Write(project.folder.Path());
        const auto reader = OpenP1Reader({}, path);
        // The vessel and each streamer's first receiver become the nodes to check. As
        // configurations that exist aren't replaced by the run, these stay in force, and their
        // order gives the plot numbers 0 and 1 used below.
        for (const P1Node &node : reader->GetNodes()) {
            if (node.Is(NodeType::Vessel) || (node.IsReceiver() && node.GetReceiverNumber() == 1)) {
                project.configs.nodes.nodes.emplace_back(node);
            }
        }
        const std::string log = project.Run({path});
        // The loop has no body: the reader has to pass through the whole file before it knows
        // which lines it skipped and whether positions were faulty.
        for (P1ShotPtr shot = reader->GetFirstShot(); shot; shot = reader->GetNextShot()) {
        }
        EXPECT_NE(log.find(reader->GetSkippedLinesText()), log.npos) << log;
        EXPECT_EQ(CountOf(log, "File complete: "), reader->HasFaultyPositions() ? 0 : 1) << log;
        for (int node = 0; node < 2; ++node) {
            std::set<int> expected;
            std::set<int> checked;
            for (const Survey::Shot &shot : file.line.shots) {
                // Node 0 is the vessel and node 1 the first receiver of streamer 1. An SP is
                // expected where the line really holds that position, whatever unreadable text the
                // file has around it.
                if (shot.Find(node == 0 ? Survey::NodeId{'V', 1, 0, 0, 1} : Survey::NodeId{'R', 1, 0, 1, 0, 1})) {
                    expected.insert(shot.sp);
                }
            }
            expected.erase(expected.begin()); // the distance from shot to shot
            for (const auto &[sp, value] : project.Series(path, Nodes, node, "dRadial")) {
                checked.insert(sp);
            }
            EXPECT_EQ(checked, expected) << log;
        }
    }
}

TEST(QCRun, ReplacesOnlyTheAttributesOfItsOwnChecks) {
    QCProject project;
    const std::string path = project.AddLine(Ruler());
    // Switches exactly the given checks on, runs the line again in the same project and returns
    // all stored attributes, including those of earlier runs.
    const auto run = [&](std::vector<bool *> checks) {
        project.parms.ClearRunFlags();
        for (bool *check : checks) {
            *check = true;
        }
        project.Run({path});
        return project.Attributes(path);
    };
    const auto countPoints = [&] { return project.Rows("qc_line_attributes.db", "select sp from shot order by time"); };
    EXPECT_EQ(run({}), Texts());
    EXPECT_EQ(countPoints(), (Texts{"1001.0", "1010.0", "1012.0"})) << "the track alone";

    const Texts nodes = run({&project.parms.nodes.run});
    ASSERT_FALSE(nodes.empty());
    // Offsets alone are run, and the attributes of the nodes have to be there still. Running no
    // check at all then leaves both.
    Texts both = run({&project.parms.offsets.run});
    EXPECT_EQ(Holding(both, "Vessel Speed"), Holding(nodes, "Vessel Speed"));
    EXPECT_FALSE(Holding(both, "Separation").empty());
    EXPECT_EQ(run({}), both);

    // An interval of 3 gives more windows than before. Only nodes are run with it, so the
    // separations keep the points of the old interval, and the track holds the points of both
    // without repeating a shot.
    project.parms.attributes.shotInterval = 3;
    const Texts denser = run({&project.parms.nodes.run});
    EXPECT_GT(Holding(denser, "Vessel Speed").size(), Holding(nodes, "Vessel Speed").size());
    EXPECT_EQ(Holding(denser, "Separation"), Holding(both, "Separation"));
    const Texts points = countPoints();
    EXPECT_EQ(std::set(points.begin(), points.end()).size(), points.size()) << "no shot twice";
}

TEST(QCRun, NamesTheAttributesOfFurtherVesselsAfterThem) {
    QCProject project;
    OnlyOffsetsAndNodes(project);
    const Ruler ruler;
    Survey::Line line = ruler.Make();
    for (Survey::Shot &shot : line.shots) {
        Survey::Position second = shot.Vessel();
        second.node.vessel = 2;
        // On a northbound line this puts the second vessel 100 m to port of the first, so it is 5
        // - 100 = -95 m offline.
        second.easting -= 100;
        shot.positions.push_back(second);
    }
    project.AddPreplot(ruler.parms.names[0], ruler.Waypoints());
    const std::string path = project.Write("1001P001.p190", line);
    project.Run({path});
    EXPECT_EQ(Holding(project.Attributes(path), "Offline").at(0), "10101|Vessel Distance Offline|1002|5.0");
    // The configurations of the first run don't include vessel 2, so its node is taken from the
    // file and added. The attributes of the first vessel must keep their name and number, and
    // those of the second get " V2" and the next number.
    const auto reader = OpenP1Reader({}, path);
    for (const P1Node &node : reader->GetNodes()) {
        if (node.Is(NodeType::Vessel) && node.GetIdNumber() == 2) {
            project.configs.nodes.nodes.emplace_back(node);
        }
    }
    project.Run({path});
    // The search text includes the bar behind the name, so the rows of "Offline V2" aren't found
    // with it.
    EXPECT_EQ(Holding(project.Attributes(path), "Offline|1012"), (Texts{"10101|Vessel Distance Offline|1012|5.0"}));
    EXPECT_EQ(Holding(project.Attributes(path), "Offline V2|1012"),
              (Texts{"10102|Vessel Distance Offline V2|1012|-95.0"}));
}

TEST(QCRun, KeepsTheTrackOfALineWithoutTimesInTheOrderOfItsShots) {
    for (const int step : {1, -1}) {
        QCProject project;
        Ruler ruler;
        ruler.parms.spStep = step;
        const std::string path = project.AddLine(ruler);
        std::string text = project.folder.Read("1001P001.p190");
        // Goes through the records from the first vessel to the "EO" of the closing line and
        // blanks the nine columns that hold day and time. Receiver records have other data in
        // these columns and keep them.
        for (std::size_t line = text.find("\nV") + 1; text[line] != 'E' || text[line + 1] != 'O';
             line = text.find('\n', line) + 1) {
            text.replace(line + 70, 9, text[line] == 'R' ? text.substr(line + 70, 9) : std::string(9, ' '));
        }
        project.folder.Write("1001P001.p190", text);
        P1FileDetails file = project.Details(path);
        // The first run takes the last three shots, so the end of the track is stored before its
        // beginning. The second run covers the whole line, and with no times to sort by, the order
        // has to come from the shots.
        file.firstGoodSP = 1001 + 9 * step;
        project.RunFiles({file});
        project.parms.runAllTypes = true;
        file = project.Details(path);
        file.ClearGoodSPs();
        project.RunFiles({file});

        std::vector<QCProcessLineAttributeReadNodePos> track;
        ASSERT_TRUE(QCResults(project.parms.databaseFolder)
                        .ReadLineNodePositions(project.Details(path), NodeType::Vessel, track));
        ASSERT_GT(track.size(), 2U);
        for (std::size_t i = 1; i < track.size(); ++i) {
            // Multiplied by the step, the difference is positive for rising and falling SPs alike.
            // An SP stored twice would give 0 and fail too.
            EXPECT_GT((track[i].sp - track[i - 1].sp) * step, 0) << "at " << track[i].sp;
        }
    }
}

TEST(QCRun, ACheckThatCouldNotRunLeavesNoOldOutputs) {
    QCProject project;
    const std::string path = project.AddLine(Ruler());
    QCStreamerDepthParms &depths = project.parms.streamerDepths;
    depths.autoCsvFile = false;
    depths.csvFile = project.folder.Path("mine.csv");
    project.Run({path});
    // Lists the extensions of what the streamer depth check has left in both folders. They are
    // sorted, so that the order in which the folders are read doesn't matter.
    const auto outputs = [&] {
        Texts names;
        for (const char *folder : {"reports", "output"}) {
            for (const Utils::FileAttr &file : Utils::ListFolder(project.folder.Path(folder), "*strmr_depth*")) {
                names.push_back(file.extension);
            }
        }
        std::ranges::sort(names);
        return names;
    };
    EXPECT_EQ(outputs(), (Texts{"csv", "html", "txt"}));
    Survey::Line line = Ruler().Make();
    for (Survey::Shot &shot : line.shots) {
        std::erase_if(shot.positions, [](const Survey::Position &position) { return position.node.kind == 'R'; });
    }
    // The same path now has a line without receivers, so streamer depths can't be checked. Its old
    // report and CSV file would describe the line as it was, and must be gone after the run.
    project.Write("1001P001.p190", line);
    project.Run({path});
    EXPECT_EQ(project.Status(path, QCType::StreamerDepth), 3);
    EXPECT_EQ(outputs(), Texts());
    EXPECT_TRUE(Utils::FileExists(depths.csvFile)) << "the user's own copy";
    // The node check still has the vessel to work on and writes its CSV file as before, so the
    // removal is limited to the check that failed.
    EXPECT_TRUE(Utils::FileExists(project.folder.Path("output/1001P001.p190.nodes.csv")));
}

} // namespace
