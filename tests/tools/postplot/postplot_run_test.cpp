/*
 * Writes surveys whose positions are known as P1/90 or P1/11 files, runs the postplot process on
 * them and reads the shapefiles, KML and DXF maps back for comparison. The survey in memory is the
 * yardstick: its positions are filtered by node into sightings, and the check functions walk these
 * in the order in which the maps must hold them. Longitudes and latitudes are compared with PROJ
 * pipelines set up here. Inputs lie in the temporary folder and maps in its subfolder "maps", so
 * that a listing of the latter shows outputs only. Later tests stop runs, fill the disk or damage
 * inputs, and then check which maps were replaced.
 */
#include "epsg/epsg_paths.h"
#include "epsg/import/reference_import.h"
#include "epsg/manager/importer.h"
#include "foundation/app_constants.h"
#include "foundation/text/number_text.h"
#include "foundation/text/text_encoding.h"
#include "tests/epsg/proj_witness.h"
#include "tests/support/dxf_drawing.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/tools/postplot/gis_features.h"
#include "tests/tools/postplot/postplot_run.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <set>

namespace {

using namespace Domain;
using Texts = std::vector<std::string>;
using Utils::StrFormat;

// MeasuresOf takes values up to a tenth of this, -1e39, as no measure, so the value read back
// needn't be exact.
constexpr double NoMeasure = -1e40;

// Points into a Survey::Line and owns nothing. The line must outlive it, and its shots and
// positions must not be moved or erased meanwhile.
struct Sighting {
    const Survey::Shot *shot;
    const Survey::Position *position;
};

// Compares the letter and both numbers but not the names, so a node whose short name a test has
// changed still finds its positions.
bool IsNode(const Survey::NodeId &id, const P1Node &node) {
    return id.kind == node.GetTypeLetter() && id.source == node.GetSourceNumber() &&
           id.receiver == node.GetReceiverNumber();
}

// Keeps the order of the survey, shot by shot and within a shot as the positions stand, which is
// the order the checks expect in the maps. A position comes once even if several nodes match it.
std::vector<Sighting> SightingsOf(const Survey::Line &line, const std::vector<P1Node> &nodes) {
    std::vector<Sighting> sightings;
    for (const Survey::Shot &shot : line.shots) {
        for (const Survey::Position &position : shot.positions) {
            if (std::ranges::any_of(nodes, [&](const P1Node &node) { return IsNode(position.node, node); })) {
                sightings.push_back({&shot, &position});
            }
        }
    }
    return sightings;
}

std::vector<double> VertexOf(const Sighting &one) {
    // The order is x, y, z and measure. The factor 1.0 makes the shot point a double, since a
    // braced list of doubles refuses an int variable.
    return {one.position->easting, one.position->northing, one.position->depth, 1.0 * one.shot->sp};
}

// Compares all four axes, so a feature without z or measure fails at the call of at(). ASSERT_EQ
// leaves only this function on a wrong count; the caller goes on with its other checks.
void ExpectVertices(const Feature &feature, std::span<const Sighting> expected) {
    ASSERT_EQ(feature.vertices.size(), expected.size());
    for (std::size_t i = 0; i < expected.size(); ++i) {
        for (std::size_t axis = 0; axis < 4; ++axis) {
            EXPECT_NEAR(feature.vertices[i].at(axis), VertexOf(expected[i])[axis], 1e-6) << axis;
        }
    }
}

// The measures of all vertices, "-" for none and "|" between shapes.
std::string MeasuresOf(const Features &features) {
    std::string text;
    for (const Feature &feature : features) {
        text += text.empty() ? "" : "|";
        for (const auto &vertex : feature.vertices) {
            // The first vertex is known by its address and gets no blank before it. Measures 1,
            // none and 10 in one shape, followed by a shape with 5, give "1 - 10|5".
            text += (&vertex == feature.vertices.data() ? "" : " ") +
                    (vertex.at(3) <= NoMeasure / 10 ? "-" : Utils::FormatGeneral(vertex[3]));
        }
    }
    return text;
}

// Ends every value with a bar, also the last one, so that empty values and the number of features
// show: "1", "" and "2" give "1||2|".
std::string Column(const Features &features, const std::string &name) {
    std::string text;
    for (const Feature &feature : features) {
        text += feature[name] + '|';
    }
    return text;
}

// The same numbers under another datum.
std::string OnED50(const std::string &p190) {
    // Both replacements have the length of the text they replace, 48 and 24 characters, because
    // P1/90 is read by columns. The coordinates in the records stay as they are, so the same
    // figures now mean other places on the globe.
    const std::string text = Utils::ReplaceText(p190, "WGS 84      WGS 84       6378137.000 298.2572236",
                                                "ED50        Internat1924 6378388.000 297.0000000");
    return Utils::ReplaceText(text, "   0.0   0.0   0.0 0.000", " -89.5 -93.8-123.1 0.000");
}

// Gives each test its own folder and holds the steps they share: write inputs, set up the
// parameters, run, and list the maps.
class PostplotRunTest : public testing::Test {
  protected:
    PostplotRunTest() { std::filesystem::create_directory(folder.Path("maps")); }

    // The end of the name picks the format: "p111" gives P1/11, anything else P1/90.
    std::string Write(const std::string &name, const Survey::Line &line) const {
        return folder.Write(name, name.ends_with("p111") ? Survey::P111Text(line) : Survey::P190Text(line));
    }
    // All kinds but DXF, into one file each, for the nodes with these letters.
    PostplotProcessParms Parms(const Texts &paths, std::string_view letters) const {
        PostplotProcessParms parms = PostplotParmsOf(paths);
        // Shortens only the list of nodes to be written. The plot parameters were filled before
        // from all nodes of the first file and stay complete, which matters to tests that turn the
        // DXF map on.
        std::erase_if(parms.nodes,
                      [&](const P1Node &node) { return letters.find(node.GetTypeLetter()) == letters.npos; });
        PostPlotParms &options = parms.postplot;
        options.OutputFolder = folder.Path("maps");
        options.OutputDXF = options.ShapeRecordsInSeparateFiles = options.KMLRecordsInSeparateFiles = false;
        options.OutputShapeFilePolylineM = true;
        return parms;
    }
    // Sets the grouping of shapefiles and KML alike, so both make the same set of names. Two
    // inputs and six nodes give 1, 2, 6 or 12 groups, depending on the two flags.
    static void Group(PostplotProcessParms &parms, bool perInput, bool perNode) {
        parms.postplot.ShapeLinesInSeparateFiles = parms.postplot.KMLLinesInSeparateFiles = perInput;
        parms.postplot.ShapeRecordsInSeparateFiles = parms.postplot.KMLRecordsInSeparateFiles = perNode;
    }
    // The run works on a copy of the parameters, so a test can change them a little and run again.
    // A failure is only noted and the run is returned all the same.
    static PostplotRun RunWell(const PostplotProcessParms &parms) {
        const PostplotRun run(parms);
        EXPECT_TRUE(run.Says("Processing complete.") && run.errors.empty()) << run.log;
        return run;
    }
    // Names and contents.
    std::map<std::string, std::string> Maps() const {
        std::map<std::string, std::string> files;
        for (const auto &entry : std::filesystem::directory_iterator(folder.Path("maps"))) {
            const std::string name = entry.path().filename();
            files[name] = entry.is_directory() ? "" : folder.Read("maps/" + name);
            // The header of a dBASE file holds the day of writing, which would make two equal runs
            // differ around midnight. The test of the size leaves the three bytes "old" of
            // MakeMapsOld whole, so that they can still be recognised.
            if (name.ends_with(".dbf") && files[name].size() > 4) {
                files[name].erase(0, 4); // the date
            }
        }
        return files;
    }
    // Marks every map as stale. Whatever still reads "old" after the next run wasn't replaced by
    // it.
    void MakeMapsOld() const {
        for (const auto &file : Maps()) {
            folder.Write("maps/" + file.first, "old");
        }
    }

    TempFolder folder;
};

// One survey with its file format and grouping. The ED50 switch works for P1/90 only, since
// ParmsOfLines then writes that format whatever the extension is.
struct Case {
    std::string name;
    std::string extension;
    Survey::LineParms line;
    bool perInput;
    bool perNode;
    bool isED50 = false;
};

// GoogleTest finds this by the type of its argument and takes the text as the suffix of the test
// name. The names in the table must therefore be unique and made of letters and digits.
void PrintTo(const Case &one, std::ostream *out) { *out << one.name; }

// Each row leaves the plain survey in one respect or two. Across180 starts at the edge of zone 60:
// the central meridian is 177° E, and 333860 m east of the false easting of 500000 m is about 3°
// more near the equator, so a line with azimuth 90 crosses the date line.
const Case Cases[] = {
    {"OneFile", "p190", {}, false, false},
    {"FallingSPsPerInput", "p111", {.spStep = -2}, true, false},
    {"FeetPerNode", "p111", {.grid = {.unit = 1200.0 / 3937}}, false, true},
    {"SouthPerInputAndNode", "p190", {.grid = {.south = true}}, true, true},
    {"Across180", "p111", {.azimuth = 90, .grid = {.zone = 60, .easting = 833860, .northing = 100000}}, false, false},
    {"TwoLinesWithLongNames", "p111", {.names = {"SURVEY-2024-L1001-P1", "SURVEY-2024-L1001-P2"}}, false, false},
    {"OddName", "p190", {.names = {"R&D/\xE9<1>"}}, false, false},
    {"OddNameInP111", "p111", {.names = {"R&D/\xE9<1>"}}, false, false},
    {"ED50", "p190", {}, false, false, true},
    {"MixedOrder", "p190", {.mixedOrder = true}, false, false},
};

class PostplotWholeRunTest : public PostplotRunTest, public testing::WithParamInterface<Case> {
  protected:
    using Inputs = std::vector<std::vector<Sighting>>;

    // Two inputs, side by side.
    PostplotProcessParms ParmsOfLines() {
        // Two lines of 7 shots with 3 receiver groups each, the second 400 grid units further
        // north. Both must be in the member before the files are written, and they must stay there
        // unchanged, because the sightings taken later point into them.
        Survey::LineParms lineParms = GetParam().line;
        lineParms.streamers = 1;
        lineParms.groups = 3;
        lineParms.shots = 7;
        lines = {Survey::MakeLine(lineParms)};
        lineParms.grid.northing += 400;
        lines.push_back(Survey::MakeLine(lineParms));
        const auto write = [&](std::size_t i) {
            return GetParam().isED50 ? folder.Write(names[i], OnED50(Survey::P190Text(lines[i])))
                                     : Write(names[i], lines[i]);
        };
        // A braced list is evaluated from left to right, so the first file exists when Parms opens
        // it for the CRS and the nodes.
        return Parms({write(0), write(1)}, "VSR");
    }

    // Walks the points of the map and the sightings side by side. The order must be input, shot,
    // position; a missing point stops the loop before the end is dereferenced, and the last check
    // finds points too many.
    void CheckPoints(const Features &points, const Inputs &inputs) const {
        auto point = points.begin();
        for (const auto &sightings : inputs) {
            for (const Sighting &one : sightings) {
                ASSERT_NE(point, points.end());
                ExpectVertices(*point, {&one, 1});
                const Survey::NodeId &node = one.position->node;
                // A receiver record of P1/90 has no time of its own, so day and time must be blank
                // there. In P1/11 all kinds have them.
                const bool hasTime = node.kind != 'R' || GetParam().extension == "p111";
                // The texts are compared as the table shows them: shot point 1001 is "1001.000", a
                // depth of 0 is blank, and the time is what follows the first 11 characters, the
                // date and its separator.
                const Texts expected = {{node.kind},
                                        Utils::ToUtf8(one.shot->lineName),
                                        std::to_string(node.source),
                                        StrFormat("%d.000", one.shot->sp),
                                        StrFormat("%.1f", one.position->easting),
                                        StrFormat("%.1f", one.position->northing),
                                        one.position->depth == 0 ? "" : StrFormat("%.1f", one.position->depth),
                                        hasTime ? std::to_string(one.shot->day) : "",
                                        hasTime ? one.shot->time.ToText().substr(11) : ""};
                Texts found;
                for (const char *name : {"Record", "LineName", "SourceID", "SP", "Easting", "Northing", "WaterDepth",
                                         "DayofYear", "Time"}) {
                    found.push_back((*point)[name]);
                }
                EXPECT_EQ(found, expected);
                // Reads as "if it is a vessel, both numbers are 1"; other kinds pass without a
                // look at these columns.
                EXPECT_TRUE(node.kind != 'V' || ((*point)["VesselID"] == "1" && (*point)["OtherID"] == "1"));
                ++point;
            }
        }
        EXPECT_EQ(point, points.end());
    }

    // Takes the list by value and erases from this copy. Without a line name it keeps the node's
    // positions on all lines, which is what a KML track needs; polylines are split by line and
    // pass the name.
    static std::vector<Sighting> Only(std::vector<Sighting> all, const P1Node &node, const std::string &line = "") {
        std::erase_if(all, [&](const Sighting &one) {
            return !IsNode(one.position->node, node) || (!line.empty() && one.shot->lineName != line);
        });
        return all;
    }

    // Expects one leg for each input, line name and node, nested in this order and numbered from 0
    // without a gap. Two inputs with two lines and six nodes give legs 0 to 23.
    void CheckPolylines(const Features &legs, const Inputs &inputs, const std::vector<P1Node> &nodes) const {
        std::size_t count = 0;
        for (const auto &sightings : inputs) {
            for (const std::string &line : GetParam().line.names) {
                for (const P1Node &node : nodes) {
                    const std::vector<Sighting> track = Only(sightings, node, line);
                    const Feature &leg = legs.at(count);
                    ExpectVertices(leg, track);
                    EXPECT_EQ(
                        (Texts{leg["Leg"], leg["LineName"], leg["FSP"], leg["SOL_E"], leg["LSP"], leg["EOL_N"]}),
                        (Texts{std::to_string(count++), Utils::ToUtf8(line), StrFormat("%d.000", track[0].shot->sp),
                               StrFormat("%.1f", track[0].position->easting),
                               StrFormat("%d.000", track.back().shot->sp),
                               StrFormat("%.1f", track.back().position->northing)}));
                    if (!node.IsReceiver()) {
                        int degrees = 0, minutes = 0;
                        double seconds = 0;
                        // The text has degrees, minutes and seconds, and the letter for the
                        // hemisphere isn't read, hence the absolute value on the other side. 54 30
                        // 36 becomes 54 + 0.5 + 0.01 = 54.51. The witness is utm in the ED50 case
                        // too, since OnED50 leaves the figures in the records alone.
                        std::sscanf(leg["EOL_Lat"].c_str(), "%d %d %lf", &degrees, &minutes, &seconds);
                        EXPECT_NEAR(degrees + minutes / 60.0 + seconds / 3600, std::abs(ByProj(track.back(), utm).y),
                                    5e-6);
                    } else if (GetParam().extension == "p190") {
                        // Receiver records of P1/90 have only grid coordinates, so the columns for
                        // latitude and longitude must be blank and not made up.
                        EXPECT_EQ(leg["SOL_Lat"] + leg["EOL_Lon"], "");
                    }
                }
            }
        }
        EXPECT_EQ(legs.size(), count);
    }

    // The projections here work in metres, so a grid in feet is scaled first. The inverse
    // direction gives radians, returned as degrees with the longitude in x and the latitude in y.
    PJ_XY ByProj(const Sighting &one, const ProjWitness &toGrid) const {
        const double unit = GetParam().line.grid.unit;
        const PJ_XY point =
            toGrid.Transform(proj_coord(one.position->easting * unit, one.position->northing * unit, 0, 0), PJ_INV).xy;
        return {point.x * App::RadToDeg, point.y * App::RadToDeg};
    }

    void ExpectOnGlobe(const Feature &feature, std::span<const Sighting> expected) const {
        ASSERT_EQ(feature.vertices.size(), expected.size());
        for (std::size_t i = 0; i < expected.size(); ++i) {
            // The file of the ED50 case has the same grid figures, but they must land elsewhere on
            // the globe, so the pipeline with the datum shift is the witness. The tolerance of
            // 5e-8 degrees is about 6 mm of latitude.
            const PJ_XY onWGS84 = ByProj(expected[i], GetParam().isED50 ? ed50 : utm);
            EXPECT_NEAR(feature.vertices[i][0], onWGS84.x, 5e-8);
            EXPECT_NEAR(feature.vertices[i][1], onWGS84.y, 5e-8);
            // Receivers lie below the surface and get their depth as a negative height. Everything
            // else is drawn at height 0, even if the survey has a water depth for it.
            EXPECT_NEAR(feature.vertices[i].at(2),
                        expected[i].position->node.kind == 'R' ? -expected[i].position->depth : 0, 1e-9);
        }
    }

    // With a placemark at every shot.
    void CheckKML(const Features &marks, const Inputs &inputs, std::vector<P1Node> nodes) const {
        // The tracks of the map come in the order of node names, not in that of the parameters.
        // The nodes are a copy, so the sorting doesn't reach the caller.
        std::ranges::sort(nodes, {}, &P1Node::GetName);
        std::size_t count = 0;
        for (const auto &sightings : inputs) {
            // For each input the placemarks come first, in the order of the file, and then one
            // track per node. In the case OneFile that is 7 shots with 5 positions, 35 placemarks,
            // and then 6 tracks.
            for (const Sighting &one : sightings) {
                const std::string id = std::ranges::find_if(nodes, [&](auto &node) {
                                           return IsNode(one.position->node, node);
                                       })->GetName();
                const Feature &mark = marks.at(count++);
                ExpectOnGlobe(mark, {&one, 1});
                EXPECT_EQ(mark["Name"], StrFormat("%s %d", id.c_str(), one.shot->sp));
                EXPECT_EQ(mark["description"],
                          StrFormat("Line = %s, Id = %s, SP = %d", Utils::ToUtf8(one.shot->lineName).c_str(),
                                    id.c_str(), one.shot->sp));
            }
            for (const P1Node &node : nodes) {
                const Feature &track = marks.at(count++);
                ExpectOnGlobe(track, Only(sightings, node));
                // A track runs through all lines of its input but has room for one name, which is
                // that of the last line.
                EXPECT_EQ(track["Name"], "Line = " + Utils::ToUtf8(GetParam().line.names.back()));
                EXPECT_EQ(track["description"], "Record = " + node.GetName());
            }
        }
        EXPECT_EQ(marks.size(), count);
    }

    // Each position is a point and a label on the layer of its line; then come the names, for each node at both ends.
    void CheckDrawing(const Features &drawing, const Inputs &inputs, std::size_t nodeCount) const {
        std::size_t count = 0;
        for (const auto &sightings : inputs) {
            for (const Sighting &one : sightings) {
                // The two declarators are evaluated one after the other, so the point is taken
                // first and the label is the entity after it.
                const Feature &point = drawing.at(count++), &label = drawing.at(count++);
                // Relies on the order of the four members of Position; a new or moved member must
                // be followed here.
                const auto [node, easting, northing, depth] = *one.position;
                EXPECT_EQ(point.vertices.at(0), (std::vector{easting, northing, -depth}));
                EXPECT_EQ(label.vertices.at(0).at(0), easting);
                EXPECT_EQ(label["Text"], std::to_string(one.shot->sp) + (depth == 0 ? "" : StrFormat("  %.1f", depth)));
                // DXF layer names can't hold these characters. "R&D/é<1>" is expected as
                // "R&D_é_1_", in UTF-8, while the survey has it in one byte per letter.
                EXPECT_EQ(point["Layer"], Utils::ReplaceCharacters(Utils::ToUtf8(one.shot->lineName), "/<>", "_"));
                EXPECT_EQ(label["Layer"], point["Layer"]);
            }
            for (std::size_t i = 0; i < 2 * nodeCount; ++i) {
                EXPECT_EQ(Utils::Trim(drawing.at(count++)["Text"]), Utils::ToUtf8(GetParam().line.names.back()));
            }
        }
        // This also counts: a surplus or missing entity among the positions and names would put
        // something else at this index.
        EXPECT_EQ(drawing.at(count)["Layer"], "Border");
        // A seconds mark followed by E is found only in the labels of the geographic grid, so one
        // hit shows that the grid was drawn.
        const auto isLongitude = [](const Feature &feature) {
            return feature["Text"].find("\" E") != std::string::npos;
        };
        EXPECT_TRUE(std::ranges::any_of(drawing, isLongitude));
    }

    // The sightings of a test point in here, so the lines must not change once these are taken.
    std::vector<Survey::Line> lines;
    const Texts names = {"a." + GetParam().extension, "b." + GetParam().extension};
    const ProjWitness utm{StrFormat("+proj=utm +ellps=WGS84 +zone=%d%s", GetParam().line.grid.zone,
                                    GetParam().line.grid.south ? " +south" : "")};
    // Runs from WGS 84 to the ED50 grid, so the shift has the opposite signs of the one OnED50
    // puts in the header, and ByProj goes through it backwards. The zone is fixed, so the ED50
    // case must keep the default grid.
    const ProjWitness ed50{"+proj=pipeline +step +proj=cart +ellps=WGS84 +step +proj=helmert +x=89.5 +y=93.8 +z=123.1 "
                           "+step +inv +proj=cart +ellps=intl +step +proj=utm +zone=31 +ellps=intl"};
};

TEST_P(PostplotWholeRunTest, DrawsEveryPositionOfTheSurvey) {
    PostplotProcessParms parms = ParmsOfLines();
    PostPlotParms &options = parms.postplot;
    options.OutputShapeFilePointZ = options.OutputShapeFilePolylineM = options.OutputKML = false;
    options.OutputDXF = options.OutputWD = true;
    for (NodePlotParm &node : parms.nodePlotParms) {
        // The symbol Point makes each position a single entity, so that CheckDrawing can count in
        // pairs of point and label. The layer of the line gives the layer name it compares.
        node.Symbol = PlotSymbol::Point;
        node.Layer = PlotLayer::Line;
    }
    EXPECT_FALSE(RunWell(parms).Says("WARNING"));
    CheckDrawing(FeaturesOf(folder.Path("maps/map.dxf")),
                 {SightingsOf(lines[0], parms.nodes), SightingsOf(lines[1], parms.nodes)}, parms.nodes.size());
    ExpectSoundDrawings(folder.Path("maps/map.dxf"));
}

TEST_P(PostplotWholeRunTest, HasEveryPositionOfTheSurvey) {
    const Case &one = GetParam();
    PostplotProcessParms parms = ParmsOfLines();
    Group(parms, one.perInput, one.perNode);
    // CheckKML expects a placemark at every shot, and a larger interval would thin them out.
    parms.postplot.KMLShotPointInterval = 1;
    // One vessel, two sources that fire in turn and three receiver groups. The source that doesn't
    // fire has no position in a shot.
    ASSERT_EQ(parms.nodes.size(), 6u);
    EXPECT_FALSE(RunWell(parms).Says("WARNING"));

    auto shapefiles = ReadWithGdal(folder.Path("maps"));
    const std::size_t stems = one.perInput ? 2 : 1;
    const std::size_t parts = one.perNode ? parms.nodes.size() : 1;
    // Each group has two shapefiles of four files, points and polylines, and one KMZ, which makes
    // 9. Two inputs by six nodes give 2 * 6 * 9 = 108 files.
    EXPECT_EQ(Maps().size(), stems * parts * 9);
    for (std::size_t input = 0; input < stems; ++input) {
        for (std::size_t part = 0; part < parts; ++part) {
            const std::vector<P1Node> nodes = one.perNode ? std::vector{parms.nodes[part]} : parms.nodes;
            // An input's own file name with its extension is the stem, so the vessel of the first
            // P1/90 file is in "a.p190_V1_P" and "a.p190_V1_L".
            const std::string name =
                (one.perInput ? names[input] : "map") + (one.perNode ? "_" + nodes[0].GetShortNameTag() : "");
            SCOPED_TRACE(name);
            const Inputs inputs = one.perInput ? Inputs{SightingsOf(lines[input], nodes)}
                                               : Inputs{SightingsOf(lines[0], nodes), SightingsOf(lines[1], nodes)};
            CheckPoints(shapefiles[name + "_P"], inputs);
            CheckPolylines(shapefiles[name + "_L"], inputs, nodes);
            if (part == parts - 1) { // each takes a start of GDAL
                CheckKML(FeaturesOf(folder.Path("maps/" + name + ".kmz")), inputs, nodes);
            }
        }
    }
}

INSTANTIATE_TEST_SUITE_P(All, PostplotWholeRunTest, testing::ValuesIn(Cases), testing::PrintToStringParamName());

TEST_F(PostplotRunTest, ThinsOutByIntervals) {
    const Survey::Line line = Survey::MakeLine({.streamers = 1, .shots = 13, .names = {"A", "B"}, .firstSP = 1});
    PostplotProcessParms parms = Parms({Write("a.p190", line)}, "V");
    PostPlotParms &options = parms.postplot;
    options.ShapefilePointSPInterval = options.ShapefilePolylineSPInterval = 5;
    options.ShapefilePointLabelInterval = options.ShapefilePolylineLabelInterval = 2;
    options.KMLZipped = options.KmlLabelShowId = false;
    RunWell(parms);
    auto shapefiles = ReadWithGdal(folder.Path("maps"));
    // Points keep the shot points divisible by 5 and the first and last one of the file, not those
    // of every line: line A ends with 10 and B begins with 5. A label interval of 2 then gives a
    // measure to every other point, counted across both lines.
    EXPECT_EQ(Column(shapefiles["map_P"], "SP"), "1.000|5.000|10.000|5.000|10.000|13.000|");
    EXPECT_EQ(MeasuresOf(shapefiles["map_P"]), "1|-|10|-|10|-");
    // Polylines keep both ends of each line, so the vertices are 1, 5, 10 and 13. Only 5 loses its
    // measure: it is the odd one out, while 13 keeps its measure as the end of the line.
    EXPECT_EQ(MeasuresOf(shapefiles["map_L"]), "1 - 10 13|1 - 10 13");
    OutputOf("xmllint --noout " + folder.Path("maps/map.kml"));

    parms.files = ListFiles({Write("b.p190", Survey::MakeLine({.streamers = 1, .shots = 9, .firstSP = 3}))});
    // The same input twice shows what is carried over from one file to the next.
    parms.files.push_back(parms.files[0]);
    // Interval 0 leaves the two ends. By shot point, 5 and 10 are added in both files. By count,
    // the shots run on across the files: 3 is shot 0 and 8 is shot 5, then the second file begins
    // with shot 9, so that 4 is shot 10 and 9 is shot 15.
    const std::tuple<int, bool, std::string> cases[] = {
        {0, true, "3|11|L|3|11|L|"}, {5, true, "3|5|10|11|L|3|5|10|11|L|"}, {5, false, "3|8|11|L|3|4|9|11|L|"}};
    for (const auto &[interval, bySP, names] : cases) {
        options.KMLShotPointInterval = interval;
        options.KmlUseModulusInterval = bySP;
        RunWell(parms);
        // Cuts the name of a track, "Line = L1001P1001", down to "L", so the tracks show where
        // each input ends.
        EXPECT_EQ(Utils::ReplaceText(Column(FeaturesOf(folder.Path("maps/map.kml")), "Name"), "ine = L1001P1001", ""),
                  names);
    }
}

TEST_F(PostplotRunTest, LeavesOutWhatHasNoPlaceAndNamesTheSourceOfCMPs) {
    Survey::Line line = Survey::MakeLine({.streamers = 1, .shots = 5, .firstSP = 1});
    // The CMP of shot point 3 has a place but no source that fired, so its source number must be
    // -1. The other shots alternate between 1 and 2.
    std::erase_if(line.shots[2].positions, [](const Survey::Position &one) { return one.node.kind == 'S'; });
    // Zero in both coordinates means no position, so shot point 4 is counted as left out and isn't
    // drawn at the origin.
    for (Survey::Position &position : line.shots[3].positions) {
        position.easting = position.node.kind == 'C' ? 0 : position.easting;
        position.northing = position.node.kind == 'C' ? 0 : position.northing;
    }
    for (const char *name : {"a.p190", "a.p111"}) {
        PostplotProcessParms parms = Parms({Write(name, line)}, "C");
        const PostplotRun run = RunWell(parms);
        EXPECT_TRUE(run.Says("Records without a position, left out: 1.")) << run.log;
        const Features points = FeaturesOf(folder.Path("maps/map_P.shp"));
        EXPECT_EQ(Column(points, "SP"), "1.000|2.000|3.000|5.000|") << name;
        EXPECT_EQ(Column(points, "SourceID"), "1|2|-1|1|") << name;
        EXPECT_EQ(Column(points, "OtherID"), "1|1|1|1|") << name;
    }
}

TEST_F(PostplotRunTest, WritesNoMapWithoutAPointAndNamesIt) {
    Survey::Line line = Survey::MakeLine({.streamers = 1, .shots = 4});
    for (Survey::Shot &shot : line.shots) { // the header still has both sources
        std::erase_if(shot.positions, [](const Survey::Position &one) { return one.node.kind == 'Z'; });
    }
    // Lies where the map of the second of these nodes would go. That map gets no position, so the
    // old one must stay untouched and the log must say so.
    folder.Write("maps/map_G2.kmz", "old");
    PostplotProcessParms parms = Parms({Write("a.p111", line)}, "VZ");
    parms.postplot.OutputKML = true;
    parms.postplot.ShapeRecordsInSeparateFiles = parms.postplot.KMLRecordsInSeparateFiles = true;
    const PostplotRun run = RunWell(parms);
    const auto maps = Maps();
    EXPECT_TRUE(maps.contains("map_V1_P.shp") && maps.contains("map_V1.kmz")) << run.log;
    EXPECT_FALSE(maps.contains("map_G1_P.shp") || maps.contains("map_G1.kmz")) << run.log;
    EXPECT_TRUE(run.Says("Not written, since no position belongs there: map_G1")) << run.log;
    EXPECT_EQ(maps.at("map_G2.kmz"), "old");
    EXPECT_TRUE(run.Says("An old map stays")) << run.log;
    // Now only nodes without any position are left, so nothing can be written at all, and that is
    // an error instead of a note.
    std::erase_if(parms.nodes, [](const P1Node &node) { return node.GetTypeLetter() == 'V'; });
    EXPECT_FALSE(PostplotRun(parms).errors.empty());
}

TEST_F(PostplotRunTest, CountsHalfPositionsAndNinesAsNoPlace) {
    const Survey::Line line = Survey::MakeLine({.streamers = 1, .groups = 1, .shots = 6, .firstSP = 1});
    // Each text fills the 9 columns of the easting and the 9 of the northing: one half blank, the
    // other half blank, nines, letters in one half, and all blank. None of them may count as a
    // place.
    const char *const spoilt[] = {"         6700000.0", " 500000.0         ", "9999999.99999999.9",
                                  "      N/A6700000.0", "                  "};
    std::istringstream original(Survey::P190Text(line));
    std::string text;
    std::size_t shot = 0;
    for (std::string one; std::getline(original, one); text += one + '\n') {
        // Counts a shot at each vessel record, so the header has number 0. Shot 1 stays whole, and
        // shots 2 to 6 take the spoilt texts 0 to 4.
        shot += one.starts_with('V');
        if (shot > 1 && (one.starts_with('V') || one.starts_with('R'))) {
            // The coordinates begin at offset 46 in a vessel record and at offset 5 for the first
            // group of a receiver record. Five shots with two such records each are the 10 left
            // out.
            one.replace(one.starts_with('V') ? 46 : 5, 18, spoilt[shot - 2]);
        }
    }
    const PostplotRun run(Parms({folder.Write("a.p190", text)}, "VR"));
    EXPECT_TRUE(run.Says("File not complete: FSP 1, LSP 1")) << run.log;
    EXPECT_TRUE(run.Says("Records without a position, left out: 10.")) << run.log;
    EXPECT_EQ(Column(FeaturesOf(folder.Path("maps/map_P.shp")), "SP"), "1.000|1.000|");
}

TEST_F(PostplotRunTest, TakesAFileWithoutShotsOnlyAsAPreplot) {
    const Survey::Line line = Survey::MakeLine({.shots = 2});
    PostplotProcessParms parms = Parms({Write("a.p111", line)}, "V");
    // Leaves a complete set of maps behind, so that the runs without shots have something they
    // could wrongly replace.
    RunWell(parms);
    const auto before = Maps();

    const std::string p111 = Survey::P111Text(line), p190 = Survey::P190Text(line);
    const std::string unreadable = Utils::ReplaceText(p111, ",0," + line.shots[0].lineName, ",?,L");
    // Once the position records are there but damaged, and once the file ends after its header.
    // Both must stop the run before a map is touched.
    for (const std::string &text : {unreadable, p190.substr(0, p190.find("\nV") + 1)}) {
        parms.files = ListFiles({folder.Write("b", text)});
        const PostplotRun run(parms);
        EXPECT_TRUE(run.Says("No shots found.") && !run.Says("Processing complete.")) << run.log;
        EXPECT_TRUE(Maps() == before);
    }

    // A text that isn't found gives npos, the largest value, so the minimum is the record that
    // exists. Cutting there leaves a header without shots.
    const std::size_t firstPosition = std::min(p111.find("\nP1,"), p111.find("\nS1,"));
    parms.files = ListFiles({folder.Write("preplot.p111", p111.substr(0, firstPosition + 1))});
    parms.postplot.OutputDXF = true;
    EXPECT_TRUE(PostplotRun(parms).Says("with the data type \"Preplot\""));
    EXPECT_FALSE(Maps().contains("map.dxf"));
    // The same file is refused as a postplot but is fine as a preplot, where the planned line from
    // the header goes to the DXF map alone.
    parms.postplot.DataType = PostplotDataType::Preplot;
    EXPECT_TRUE(RunWell(parms).Says("in the DXF map only"));
    EXPECT_EQ(DxfDrawing(folder.Path("maps/map.dxf")).On("PREPLOT", "POLYLINE").size(), 1u);
}

TEST_F(PostplotRunTest, DrawsCMPsWithoutAConfiguredSourceAndNothingWithoutAPlace) {
    Survey::Line line = Survey::MakeLine({.streamers = 1, .groups = 1, .shots = 6, .firstSP = 1});
    std::erase_if(line.shots[1].positions, [](const Survey::Position &one) { return one.node.kind == 'S'; });
    std::vector<std::pair<double, double>> expected;
    for (Survey::Shot &shot : line.shots) {
        double easting = 0, northing = 0;
        for (Survey::Position &one : shot.positions) {
            // Shot point 3 loses the place of its source and 4 that of its receiver; the blank
            // matches no kind, so the other shots stay whole. Half of each coordinate of the two
            // adds up to the midpoint, and with one group there is just one pair per shot.
            if (one.node.kind == (shot.sp == 3 ? 'S' : shot.sp == 4 ? 'R' : ' ')) {
                one.easting = one.northing = 0;
            } else if (one.node.kind == 'S' || one.node.kind == 'R') {
                easting += one.easting / 2;
                northing += one.northing / 2;
            }
        }
        // Shot point 2 has no source record, and 3 and 4 lack one place of the pair, so circles
        // are due at 1, 5 and 6 only.
        if (shot.sp == 1 || shot.sp > 4) {
            expected.emplace_back(easting, northing);
        }
    }
    for (const char *name : {"a.p190", "a.p111"}) {
        PostplotProcessParms parms = Parms({Write(name, line)}, "R");
        parms.postplot.OutputDXF = true;
        // The receiver is the only node with plot parameters, and it is drawn as a CMP. The
        // midpoints must come out although the source isn't among the nodes to draw.
        parms.nodePlotParms = {{parms.nodes.at(0).GetName(), NodeType::Receiver}};
        parms.nodePlotParms[0].ConvertToCMP();
        RunWell(parms);
        const auto circles = DxfDrawing(folder.Path("maps/map.dxf")).On(parms.nodePlotParms[0].NodeName, "CIRCLE");
        ASSERT_EQ(circles.size(), expected.size()) << name;
        for (std::size_t i = 0; i < expected.size(); ++i) {
            // The files have one decimal, so source and receiver are each up to 0.05 off and their
            // mean is too; the rest is for rounding in the sum.
            EXPECT_NEAR(circles[i].X(), expected[i].first, 0.051);
            EXPECT_NEAR(circles[i].Y(), expected[i].second, 0.051);
        }
    }
}

TEST_F(PostplotRunTest, StatesOneShiftOnSheetAndProjectionFile) {
    const Survey::Line line = Survey::MakeLine({.streamers = 1, .shots = 2});
    // The first file doesn't know the chosen CRS.
    PostplotProcessParms parms = Parms({Write("a.p190", line)}, "V");
    // The geodesy is shared and outlives the parameters it is taken from. The input itself still
    // says WGS 84, so the shift can only come from the chosen CRS.
    parms.geodesy = PostplotParmsOf({folder.Write("ed50.p190", OnED50(Survey::P190Text(line)))}).geodesy;
    parms.postplot.OutputDXF = true;
    RunWell(parms);
    // Joining with a bar puts each label next to its value, so that a shift under the wrong axis
    // is noticed. The projection file must have the same figures as the sheet.
    const std::string block = Utils::JoinStrings(DxfDrawing(folder.Path("maps/map.dxf")).TextsOn("Info"), "|");
    for (const char *part : {"CRS: ED50", "|6378388.000|", "X-axis translation:|-89.5", "Z-axis translation:|-123.1"}) {
        EXPECT_NE(block.find(part), block.npos) << block;
    }
    EXPECT_NE(folder.Read("maps/map_P.prj").find("TOWGS84[-89.5"), std::string::npos);
}

TEST_F(PostplotRunTest, WarnsOfAnotherCRSAndOfPointsOffTheGlobe) {
    Survey::Line line = Survey::MakeLine({.streamers = 1, .shots = 3, .grid = {.zone = 32}});
    // The second file is in another zone than the first, which sets the CRS, and one of its three
    // vessel positions is moved so far east that it has no place on the globe.
    const std::string text = Utils::ReplaceText(Survey::P111Text(line),
                                                StrFormat(",%.1f", line.shots[1].Vessel().easting), ",9999999999999.0");
    const PostplotRun run =
        RunWell(Parms({Write("a.p111", Survey::MakeLine({.shots = 2})), folder.Write("b.p111", text)}, "V"));
    // The warning must come after the name of the file it belongs to. A warning that is missing
    // gives npos and would pass here, so the next check is needed as well.
    EXPECT_GT(run.log.find("WARNING: EPSG"), run.log.find("b.p111")) << run.log;
    EXPECT_TRUE(run.Says("WARNING: EPSG")) << run.log;
    EXPECT_TRUE(run.Says("b.p111: Positions that can't be converted to WGS 84 and are not in the KML: 1.")) << run.log;
    // The last feature is the track of the second file, with two of its three shots left.
    EXPECT_EQ(FeaturesOf(folder.Path("maps/map.kmz")).back().vertices.size(), 2u);
}

// Australia drifts by 7 cm a year, and WGS 84 stays.
TEST_F(PostplotRunTest, TheWayToWGS84FollowsTheDateOfEachFile) {
    EPSG::ReferenceImport(folder.Path()).RunToEnd();
    const auto reference = EPSG::EPSG_DB::NewReferenceDB(EPSG::ReferenceDbPath(folder.Path()), folder.Path());
    const auto working = EPSG::EPSG_DB::NewWorkingDB("");
    EPSG::Importer importer(*reference, *working);
    // The grid GDA94 / MGA zone 50, WGS 84 and the operation between them are brought into a
    // working database, since the headers of the files know nothing of a shift that changes with
    // time.
    ASSERT_EQ(importer.Import(28350, EPSG::EntityType::CoordRefSys), 28350);
    ASSERT_EQ(importer.Import(4326, EPSG::EntityType::CoordRefSys), 4326);
    ASSERT_EQ(importer.Import(9686, EPSG::EntityType::CoordOp), 9686);
    // Goes from the grid to longitude and latitude, to geocentric coordinates, through the
    // operation and back to longitude and latitude. The fourth coordinate is the year, which the
    // operation needs.
    const ProjWitness toWGS84("+proj=pipeline +step +inv +proj=utm +zone=50 +south +ellps=GRS80 +step +proj=cart "
                              "+ellps=GRS80 +step " +
                              ProjWitness::OfOperation(9686).definition + " +step +inv +proj=cart +ellps=WGS84");
    std::vector<PJ_LP> expected;
    Texts paths;
    // In the 14 years between the two files the shift changes by about 14 * 7 cm, nearly 1 m. With
    // a tolerance of about 1 cm, one date used for both files would fail.
    for (const int year : {2010, 2024}) {
        const Survey::Line line = Survey::MakeLine({.shots = 2,
                                                    .start = App::DateTime::Encode(year, 7, 2),
                                                    .grid = {.zone = 50, .south = true, .northing = 7500000}});
        const Survey::Position &vessel = line.shots[0].Vessel();
        // 2 July has half of the year behind it: in 2010 it is day 183, and 182 / 365 is 0.4986,
        // which the log rounds to 2010.50.
        expected.push_back(toWGS84.Transform(proj_coord(vessel.easting, vessel.northing, 0, year + 0.5)).lp);
        paths.push_back(Write(std::to_string(year) + ".p190", line));
    }
    PostplotProcessParms parms = Parms(paths, "V");
    parms.geodesy = GeodesyOf(working.get(), 28350);
    const PostplotRun run = RunWell(std::move(parms));
    EXPECT_TRUE(run.Says("coordinates of 2010.50, the date of the first shot")) << run.log;
    Features tracks = FeaturesOf(folder.Path("maps/map.kmz"));
    // Drops the placemarks and leaves one track per file, in the order of the files.
    std::erase_if(tracks, [](const Feature &feature) { return feature.kind != "LINESTRING"; });
    ASSERT_EQ(tracks.size(), expected.size());
    for (std::size_t i = 0; i < tracks.size(); ++i) {
        constexpr double Centimetre = 1e-7; // degrees
        EXPECT_NEAR(tracks[i].vertices[0][0], expected[i].lam * App::RadToDeg, Centimetre);
        EXPECT_NEAR(tracks[i].vertices[0][1], expected[i].phi * App::RadToDeg, Centimetre);
    }
}

TEST_F(PostplotRunTest, ClaimsNoShiftForADatumWithoutOne) {
    std::istringstream original(Survey::P190Text(Survey::MakeLine({.shots = 2})));
    std::string text;
    for (std::string line; std::getline(original, line);) {
        if (line.starts_with("H1400") || line.starts_with("H1500")) {
            // Fills the 48 columns of the datum and ellipsoid with a datum that has no known
            // shift. The two records with shifts are left out below, so the file states none
            // either.
            line.replace(32, 48, "LOCAL       HAYFORD      6378388.000 297.0000000");
        }
        text += line.starts_with("H1401") || line.starts_with("H1501") ? "" : line + '\n';
    }
    PostplotProcessParms parms = Parms({folder.Write("a.p190", text)}, "VS");
    parms.postplot.KMLRecordsInSeparateFiles = true;
    const PostplotRun run(parms);
    // One error is enough, though each of the three nodes would have had its own KML file. The two
    // shapefiles don't need WGS 84 and are written, which makes 2 * 4 = 8 files.
    ASSERT_EQ(run.errors.size(), 1u) << run.log;
    EXPECT_TRUE(run.errors[0].starts_with("Error: Unable to create transformation to WGS84")) << run.log;
    EXPECT_NE(run.errors[0].find("no transformation from LOCAL to WGS 84"), std::string::npos) << run.log;
    EXPECT_EQ(Maps().size(), 8u);
    // The bracket of the datum must close right behind the ellipsoid. A TOWGS84 entry, even one of
    // zeros, would stand between them.
    EXPECT_NE(folder.Read("maps/map_P.prj").find("6378388,297]],PRIMEM"), std::string::npos);
}

TEST_F(PostplotRunTest, KeepsNodesAndInputsOfOneNameApart) {
    const Survey::Line line = Survey::MakeLine({.streamers = 1, .groups = 2, .shots = 2, .firstSP = 1});
    PostplotProcessParms parms = Parms(
        {Write("1/a.p190", line), Write("2/a.p190", Survey::MakeLine({.streamers = 1, .shots = 3, .firstSP = 7}))},
        "R");
    Group(parms, true, true);
    parms.postplot.IncludeCRSInFileName = true;
    // With the same short name for both nodes and the same file name in two folders, all four
    // groups want one name. The later ones get _2, _3 and _4 in the order of input and node.
    parms.nodes[0].SetShortName("R");
    parms.nodes[1].SetShortName("R");
    RunWell(parms);
    const std::string name = "a.p190_" + Utils::ReplaceText(parms.geodesy->summary.crs.name, "/", "_") + "_R_L";
    auto shapefiles = ReadWithGdal(folder.Path("maps"));
    EXPECT_EQ(MeasuresOf(shapefiles[name]), "1 2");
    EXPECT_EQ(MeasuresOf(shapefiles[name + "_2"]), "1 2");
    // Both have the measures 1 and 2, so only the places show that they belong to two nodes and
    // not to one written twice.
    EXPECT_NE(shapefiles[name], shapefiles[name + "_2"]);
    EXPECT_EQ(MeasuresOf(shapefiles[name + "_4"]), "7 8 9");
}

using PostplotThreads = PostplotRunTest;

TEST_F(PostplotThreads, WritesTheSameWithLittleMemory) {
    const Survey::LineParms line = {.streamers = 1, .groups = 2, .shots = 20, .names = {"A", "B"}};
    PostplotProcessParms parms =
        Parms({Write("a.p190", Survey::MakeLine(line)), Write("b.p111", Survey::MakeLine(line))}, "VSR");
    parms.postplot.KMLZipped = false;
    // A node that no record belongs to, so that an empty group goes through all groupings and both
    // amounts of memory.
    parms.nodes.push_back(parms.nodes.back());
    parms.nodes.back().SetReceiverNumber(99);
    parms.nodes.back().SetShortName("never");
    std::vector<std::map<std::string, std::string>> maps;
    // The list has copied the default before the loop overwrites it. The 3000 bytes are too few
    // for the tracks, so the second round takes the way with less memory and must give the same
    // bytes.
    for (const std::size_t memory : {parms.trackMemory, std::size_t{3000}}) {
        parms.trackMemory = memory;
        // In the second round the maps of the first still lie there. As "old" they can't pass for
        // results of this round.
        MakeMapsOld();
        // Bit 0 groups by input and bit 1 by node. The names differ, so the maps of all four
        // groupings gather in the folder.
        for (const int grouping : {0, 1, 2, 3}) {
            Group(parms, grouping & 1, grouping & 2);
            RunWell(parms);
        }
        maps.push_back(Maps());
    }
    EXPECT_TRUE(maps[0] == maps[1]);

    auto shapefiles = ReadWithGdal(folder.Path("maps"));
    Features ofNodes;
    for (const P1Node &node : parms.nodes) {
        const Features &points = shapefiles["map_" + node.GetShortNameTag() + "_P"]; // "never" has none
        ofNodes.insert(ofNodes.end(), points.begin(), points.end());
    }
    // Two files with 2 lines of 20 shots and 4 positions per shot: the vessel, the source that
    // fired and two receivers, 320 in all.
    EXPECT_EQ(ofNodes.size(), 2 * 40 * 4u);
    // The files per node hold the points in another order than the common file, but none may be
    // lost or doubled.
    EXPECT_TRUE(std::ranges::is_permutation(ofNodes, shapefiles["map_P"]));
}

TEST_F(PostplotThreads, ReplacesAllFilesOfAShapefileOrNone) {
    const Survey::Line line = Survey::MakeLine({.streamers = 1, .groups = 2, .shots = 12});
    PostplotProcessParms parms = Parms({Write("a.p190", line), Write("b.p190", line)}, "VS");
    parms.postplot.KMLZipped = false;
    parms.postplot.ShapeRecordsInSeparateFiles = parms.postplot.KMLLinesInSeparateFiles = true;
    RunWell(parms);
    const auto complete = Maps();
    // Names the maps replaced since the last call and makes all of them old again, so each call
    // speaks of the run just before it. A replaced file must equal that of the complete run, and
    // of a shapefile all four files must be new or none.
    const auto newNames = [&] {
        const auto files = Maps();
        EXPECT_EQ(files.size(), complete.size());
        std::map<std::string, int> counts;
        for (const auto &[name, bytes] : files) {
            if (bytes != "old") {
                EXPECT_TRUE(complete.contains(name) && bytes == complete.at(name)) << name;
                ++counts[name.substr(0, name.size() - 4) + (name.ends_with(".kml") ? " kml" : "")];
            }
        }
        std::string names;
        for (const auto &[name, count] : counts) {
            EXPECT_EQ(count, name.ends_with("kml") ? 1 : 4) << name;
            names += name + ',';
        }
        MakeMapsOld();
        return names;
    };
    const std::string all = newNames();

    std::set<std::string> afterStop;
    // Stops after 0, 1, 2 and more steps until a run gets to its end, so every point between two
    // steps is tried once.
    for (int steps = 0;; ++steps) {
        const PostplotRun run(parms, steps);
        if (run.isFinished) {
            EXPECT_EQ(newNames(), all);
            break;
        }
        EXPECT_TRUE(run.Says("Stopped.") && run.Says("have been dropped") && !run.Says("Processing complete."))
            << run.log;
        afterStop.insert(newNames());
    }
    // The KML file of an input is put in place when that input is done, while the shapefiles
    // gather all inputs and come last. A stop can therefore leave new KML files but no new
    // shapefile.
    EXPECT_EQ(afterStop, (std::set<std::string>{"", "a.p190 kml,", "a.p190 kml,b.p190 kml,"}));

    std::set<std::string> onFullDisk;
    for (const std::size_t room : {0, 120, 600, 1000, 1300, 2000}) {
        // The run is made while the disk is full but looked at afterwards, so it must outlive the
        // block. The disk has to be free again before newNames writes.
        std::optional<PostplotRun> run;
        {
            const FullDisk disk(room);
            run.emplace(parms);
        }
        EXPECT_TRUE(run->Says(folder.Path("maps/map_V1_P.")) && run->Says("File too large")) << run->log;
        EXPECT_FALSE(run->Says("Processing complete."));
        onFullDisk.insert(newNames());
    }
    EXPECT_GT(onFullDisk.size(), 2u); // the others go on

    // So little memory sends the tracks to a temporary file, and that doesn't fit on the disk
    // either. Without the tracks no map may be replaced.
    parms.trackMemory = 100;
    const FullDisk disk(200);
    EXPECT_TRUE(PostplotRun(parms).Says("Cannot write a temporary file"));
    EXPECT_EQ(newNames(), "");
}

TEST_F(PostplotRunTest, KeepsNothingOfAnInputThatBreaksOff) {
    const Survey::Line line = Survey::MakeLine({.streamers = 1, .groups = 2, .shots = 3});
    const Texts paths = {Write("a.p190", line), Write("bad.p190", Survey::MakeLine({.names = {"BAD"}})),
                         folder.Path("missing.p190"), Write("b.p190", line)};
    for (const int grouping : {0, 1, 2, 3}) {
        PostplotProcessParms parms = Parms({paths[0], paths[3]}, "V");
        Group(parms, grouping & 1, grouping & 2);
        parms.postplot.OutputDXF = true;
        parms.postplot.KMLZipped = parms.postplot.KmlUseModulusInterval = false;
        // Shots are counted across the files here, so a bad input that had advanced the count
        // before it broke off would move the placemarks of the next file.
        parms.postplot.KMLShotPointInterval = 2;
        RunWell(parms);
        const auto expected = Maps();

        parms.files = ListFiles(paths);
        PostplotFileWriterProcess process(parms);
        const std::string log = RunTool(process, 1000, [&](int) {
            // Changes the file while it is being read, as soon as the progress shows its line. The
            // input must then be dropped as a whole, with what was already taken from it.
            if (process.GetProgress().detail == "BAD") {
                std::ofstream(paths[1], std::ios::app) << '\n';
            }
        });
        // One error for the file that changed and one for the missing file; the inputs around them
        // go on as if these two weren't in the list.
        EXPECT_EQ(process.GetErrors().size(), 2u) << log;
        EXPECT_NE(log.find("Unable to open \"" + paths[2] + "\", file will not be processed"), log.npos) << log;
        const auto maps = Maps();
        EXPECT_EQ(maps.size(), expected.size());
        for (const auto &[name, bytes] : maps) {
            // The handles of a drawing count on.
            EXPECT_TRUE(name == "map.dxf" ? bytes.find("BAD") == bytes.npos : bytes == expected.at(name)) << name;
        }
    }
}

TEST_F(PostplotRunTest, ShowsTwentyErrorsAndGoesOn) {
    PostplotProcessParms parms =
        Parms({Write("a.p190", Survey::MakeLine({.streamers = 1, .groups = 23, .shots = 2}))}, "R");
    Group(parms, false, true);
    for (const P1Node &node : parms.nodes) {
        // A folder under the name of the projection file can't be replaced, so the point shapefile
        // of each of the 23 nodes fails.
        std::filesystem::create_directory(folder.Path("maps/map_" + node.GetShortNameTag() + "_P.prj"));
    }
    const PostplotRun run(parms);
    ASSERT_EQ(run.errors.size(), 21u) << run.log;
    EXPECT_TRUE(run.errors[0].ends_with("_P.prj: is a folder")) << run.errors[0];
    // Twenty errors are shown in full and one line counts the rest: 23 - 20 = 3.
    EXPECT_EQ(run.errors[20], "... and 3 more errors.");
    // For each node there are the folder, the four files of the polylines and the KMZ. Nothing of
    // the failed point shapefile is left, not even its other three files.
    EXPECT_EQ(Maps().size(), 23 * (1 + 4 + 1u));
}

TEST_F(PostplotRunTest, DoesNotStartWithoutWhatItNeeds) {
    // Each case spoils a copy of these parameters in one respect, so the message can only come
    // from that.
    const PostplotProcessParms good = Parms({Write("a.p190", Survey::MakeLine({.shots = 2}))}, "V");
    const std::pair<std::function<void(PostplotProcessParms &)>, std::string> cases[] = {
        {[](auto &parms) { parms.files.clear(); }, "No P1 files given, processed aborted."},
        {[](auto &parms) { parms.files[0].filePath += "x"; }, "Unable to open first file"},
        {[](auto &parms) { parms.nodes.clear(); }, "has no nodes"},
        {[](auto &parms) { parms.geodesy.reset(); }, "projected CRS"},
        {[](auto &parms) { parms.postplot.OutputFileRootName = "nowhere/map"; }, "doesn't exist"},
        {[this](auto &parms) {
             // Without an output folder the maps go beside the input, and there the polylines
             // would be written over the input file itself.
             parms.files = ListFiles({folder.Write("map_L.shp", folder.Read("a.p190"))});
             parms.postplot.OutputFolder.clear();
         },
         "is one of the input files"},
    };
    for (const auto &[spoil, text] : cases) {
        PostplotProcessParms parms = good;
        spoil(parms);
        const PostplotRun run(parms);
        EXPECT_TRUE(run.Says(text) && !run.Says("Processing complete.")) << run.log;
        // No case may have written anything, so the folder must still be empty after each of them.
        EXPECT_TRUE(Maps().empty());
    }
}

} // namespace
