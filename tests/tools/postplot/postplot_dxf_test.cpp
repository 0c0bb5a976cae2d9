/*
 * Feeds small P1 texts to the DXF writer and compares the entities of the finished map with short
 * descriptions. Tests build shots with Shot or Track, change `settings` or the plot parameters of
 * a node, and call Draw. That takes each input through reader and writer, closes the map and reads
 * it back; the messages of the run are left in `messages`. Describe turns entities into text, with
 * coordinates counted from East and North so that the expected values stay short.
 */
#include "epsg/projections/projection.h"
#include "foundation/text/string_utils.h"
#include "p1/reader/p1_reader.h"
#include "tests/epsg/sample_projected_crs.h"
#include "tests/support/dxf_drawing.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tools/postplot/map_geodesy.h"
#include "tools/postplot/postplot_dxf_writer.h"

namespace {

using namespace Domain;
using Texts = std::vector<std::string>;
using Utils::StrFormat;

constexpr double East = 500000, North = 6700000;
// Taken from a generated shot, so that it's the same identity that the survey helpers give the
// vessel.
const Survey::NodeId Vessel = Survey::MakeShot({}, 0).Vessel().node;
const Survey::NodeId Source{'S', 1, 1};
const Survey::NodeId Receiver{.kind = 'R', .streamer = 1, .receiver = 1};

// Positions count from East and North.
Survey::Shot Shot(const std::string &lineName, int sp, std::vector<Survey::Position> positions) {
    // A generated shot serves as the pattern for what isn't set here; its positions are replaced
    // altogether.
    Survey::Shot shot = Survey::MakeShot({}, 0);
    shot.lineName = lineName;
    shot.sp = sp;
    shot.positions = std::move(positions);
    for (Survey::Position &position : shot.positions) {
        position.easting += East;
        position.northing += North;
    }
    return shot;
}

// The vessel alone, from 0, 0 on in equal steps.
std::vector<Survey::Shot> Track(const std::string &lineName, int firstSP, int count, double east, double north) {
    std::vector<Survey::Shot> shots;
    for (int i = 0; i < count; ++i) {
        shots.push_back(Shot(lineName, firstSP + i, {{Vessel, i * east, i * north, 56.8}}));
    }
    return shots;
}

// %g writes six significant digits without trailing zeros, so the corner of a triangle reads
// "1.73205,-1".
std::string Place(const DxfEntity &entity) { return StrFormat("%g,%g", entity.X() - East, entity.Y() - North); }

std::string Describe(const DxfEntity &entity) {
    if (entity.kind == "TEXT") {
        // Height, rotation and the two alignment codes of DXF: "a22" is right-aligned and centred
        // vertically on the point, "a02" left-aligned, "a11" centred above it.
        return StrFormat("'%s' %s h%g r%g a%g%g", entity.Text().c_str(), Place(entity).c_str(), entity[40], entity[50],
                         entity[72], entity[73]);
    }
    if (entity.kind != "POLYLINE") {
        // The size of a POINT is in group 39, its thickness, and the radius of a circle in 40.
        return StrFormat("%s %s,%g s%g", entity.kind.c_str(), Place(entity).c_str(), entity[30],
                         entity[entity.kind == "POINT" ? 39 : 40]);
    }
    std::string text = entity[70] == 1 ? "closed" : "open";
    for (const DxfEntity &vertex : entity.vertices) {
        text += " " + Place(vertex);
        // Checked on the side, since the description says nothing of colours: vertices must have
        // that of their polyline.
        EXPECT_EQ(vertex[62], entity[62]);
    }
    return text;
}

Texts Describe(const std::vector<DxfEntity> &entities) {
    Texts texts;
    for (const DxfEntity &entity : entities) {
        texts.push_back(Describe(entity));
    }
    return texts;
}

// Draws without a sheet, with the nodes "V" and "R", of which only the first has plot parameters.
class PostplotDXFTest : public testing::Test {
  protected:
    PostplotDXFTest() {
        parms.geodesy = geodesy;
        parms.nodes = {{NodeType::Vessel, DataFormat::None, {{1, 0, 0, 0, 0}, "V", "V1"}},
                       {NodeType::Receiver, DataFormat::None, {{0, 0, 1, 0, 1}, "R", "R"}}};
        // `vessel` points into this vector. Tests add up to two more entries, which fit into the
        // three reserved; a further one could move the elements and leave the pointer dangling.
        parms.nodePlotParms.reserve(3);
        vessel = &parms.nodePlotParms.emplace_back("V", NodeType::Vessel);
        // Without border, info bar and grids the map holds just what the nodes draw, and tests can
        // count entities by index.
        settings.OutputBorder = settings.OutputInfoBar = false;
        settings.OutputGridGraticule = settings.OutputGeographicGraticule = false;
    }

    static std::string P190(std::vector<Survey::Shot> shots) { return Survey::P190Text({{}, std::move(shots)}); }

    // The input with the index `failing` fails at its end.
    void Run(const Texts &inputs, int failing = -1) {
        // Made in each run, so a test may change parms.nodes between two drawings.
        const P1NodeRegistry registry(parms.nodes);
        PostplotDXFWriter writer(parms, path);
        writer.OpenOutput();
        for (const std::string &input : inputs) {
            // The inputs share one file name, one after the other, and messages name this path.
            const auto reader = OpenP1Reader(parms.reader, folder.Write("input", input));
            ASSERT_TRUE(reader);
            writer.StartFile(*reader);
            for (auto shot = reader->GetFirstShot(); shot; shot = reader->GetNextShot()) {
                std::vector<NodeRecord> records;
                for (const P1Record &record : shot->GetRecords()) {
                    // Records of unknown nodes or without grid coordinates are left out here. The
                    // others are passed as pointers, so the shot has to live until ProcessShot is
                    // done.
                    if (const int node = registry.GetNodeIndex(record); node >= 0 && record.HasGrid()) {
                        records.push_back({&record, static_cast<std::size_t>(node)});
                    }
                }
                writer.ProcessShot(*shot, records);
            }
            // Counts down once per input. With 1 the first input finishes, the second finds 0 and
            // is abandoned; the default of -1 moves away from 0 and abandons none.
            failing-- == 0 ? writer.AbandonFile() : writer.FinishFile();
        }
        writer.CloseOutput();
        // Fetched after CloseOutput, so that what goes wrong while the map is finished is
        // included.
        messages = writer.GetAllMessages();
    }

    DxfDrawing Draw(const Texts &inputs, int failing = -1) {
        Run(inputs, failing);
        return DxfDrawing(path);
    }

    TempFolder folder;
    std::string path = folder.Path("map.dxf");
    const std::shared_ptr<MapGeodesy> geodesy = std::make_shared<MapGeodesy>();
    PostplotProcessParms parms;
    // A reference into `parms`, so changes to it reach the writer; it has to be declared after it.
    PostPlotParms &settings = parms.postplot;
    NodePlotParm *vessel = nullptr;
    Texts messages;
};

TEST_F(PostplotDXFTest, DrawsEachSymbolWithItsLabel) {
    const struct {
        PlotSymbol symbol;
        LabelPosition position;
        Texts entities;
    } cases[] = {
        {PlotSymbol::Circle, LabelPosition::Top, {"CIRCLE 0,0,-56.8 s2", "'7' 0,4 h5 r0 a11"}},
        {PlotSymbol::Square, LabelPosition::Left, {"closed -2,2 2,2 2,-2 -2,-2", "'7' -4,0 h5 r0 a22"}},
        {PlotSymbol::Triangle, LabelPosition::Bottom, {"closed 0,2 1.73205,-1 -1.73205,-1", "'7' 0,-4 h5 r0 a13"}},
        {PlotSymbol::Plus, LabelPosition::Right, {"open 0,2 0,-2", "open -2,0 2,0", "'7' 4,0 h5 r0 a02"}},
        {PlotSymbol::Cross, LabelPosition::Top, {"open -2,2 2,-2", "open 2,2 -2,-2", "'7' 0,4 h5 r0 a11"}},
        {PlotSymbol::Point, LabelPosition::Top, {"POINT 0,0,-56.8 s2", "'7' 0,4 h5 r0 a11"}},
    };
    vessel->SymbolSize = 2.5;
    vessel->LabelSize = 5;
    vessel->SetColour(App::Colours::Blue);
    for (const auto &one : cases) {
        vessel->Symbol = one.symbol;
        vessel->LabelPos = one.position;
        auto entities = Draw({P190(Track("L", 7, 1, 0, 0))}).entities;
        for (const DxfEntity &entity : entities) {
            // Blue in the colour index of DXF.
            EXPECT_EQ(entity[62], 5);
        }
        entities.resize(entities.size() - 2); // the line's names
        EXPECT_EQ(Describe(entities), one.entities);
    }
}

// Characters such as "/" and "?" become "_" in layer names, while the text on the map keeps
// "L12/A".
TEST_F(PostplotDXFTest, PutsEverythingOnEachLayerOfItsNode) {
    vessel->UserLayerString = "Mine?";
    const std::tuple<PlotLayer, bool, Texts> cases[] = {{PlotLayer::Node, false, {"V"}},
                                                        {PlotLayer::Line, false, {"L12_A"}},
                                                        {PlotLayer::Neither, true, {"Mine_"}},
                                                        {PlotLayer::Both, true, {"V", "L12_A", "Mine_"}}};
    for (const auto &[layer, hasUserLayer, names] : cases) {
        vessel->Layer = layer;
        vessel->UserLayer = hasUserLayer;
        const DxfDrawing map = Draw({P190(Track("L12/A", 7, 1, 0, 0))});
        // A symbol, its label and the two names of the line on each layer; the last case has three
        // layers and so 12 entities.
        EXPECT_EQ(map.entities.size(), 4 * names.size());
        for (const std::string &name : names) {
            EXPECT_EQ(map.TextsOn(name), (Texts{"7", "   L12/A   ", "   L12/A   "})) << name;
        }
    }
    ExpectSoundDrawings(path);
}

// The unit is a foot: a size of 10 m is 32.8 units, cut to 32, and 32 * 1.5 = 48 for the enlarged
// points. Labels of 5 m get 16. By SP, labels stand at multiples of 3 and at the start of a line.
// By count, each third point over both lines has one, SP 1, 4 and 13, besides the start at 11. The
// enlarged points are the same in both modes.
TEST_F(PostplotDXFTest, LabelsAndEnlargesByTheInterval) {
    geodesy->summary.linearUnitFactor = 0.3048;
    vessel->SymbolSize = 10;
    vessel->LabelSize = 5;
    vessel->LabelInt = 3;
    settings.AnnotatedPointScale = 1.5;
    // Keeps the names of the lines from having the height of 16 by which the loop recognises
    // labels.
    settings.LineLabelSize = 0;
    for (const bool bySP : {true, false}) {
        settings.UseModulusInterval = bySP;
        std::string drawn;
        for (const DxfEntity &entity : Draw({P190(Track("A", 1, 4, 9, 0)), P190(Track("B", 11, 4, 9, 0))}).entities) {
            drawn += entity.kind == "CIRCLE" ? StrFormat(" %g", entity[40])
                     : entity[40] == 16      ? ":" + entity.Text()
                                             : "";
        }
        EXPECT_EQ(drawn, bySP ? " 48:1 32 48:3 32 48:11 48:12 32 32" : " 48:1 32 48 32:4 48:11 48 32:13 32");
    }
}

TEST_F(PostplotDXFTest, LabelsSayOnlyWhatTheRecordCarries) {
    std::string input = P190({Shot("L", 1, {{Vessel, 0, 0, 56.8}}), Shot("L", 2, {{Vessel, 0, 9, 77.7}})});
    // P1/90 has fixed columns, so the depth is replaced by as many blanks; a shorter text would
    // shift the rest of the record.
    input = Utils::ReplaceText(input, " 77.7", "     ");
    settings.OutputWD = true;
    const DxfDrawing map = Draw({input});
    EXPECT_EQ(map.entities.at(1).Text(), "1  56.8");
    // Compared as text, since "-0.000000" would be equal as a number.
    EXPECT_EQ(map.entities.at(2).groups.at(30), "0.000000");
    EXPECT_EQ(map.entities.at(3).Text(), "2");
    settings.OutputSPNumber = false;
    EXPECT_EQ(Draw({input}).entities.at(1).Text(), "56.8");
}

// Labels stand across the line and names along it, neither upside down. A line to the south-west
// has a direction of 225 degrees and its names are drawn at 45. Their alignments are then swapped,
// so that both still extend outwards from the ends of the line.
TEST_F(PostplotDXFTest, TurnsLabelsAndNamesUpright) {
    const struct {
        double east, north, labels;
        Texts names;
    } cases[] = {
        {10, 0, 90, {"'   L   ' 0,0 h10 r0 a22", "'   L   ' 20,0 h10 r0 a02"}},
        {-10, 0, -90, {"'   L   ' 0,0 h10 r0 a02", "'   L   ' -20,0 h10 r0 a22"}},
        {0, 10, 0, {"'   L   ' 0,0 h10 r90 a22", "'   L   ' 0,20 h10 r90 a02"}},
        {0, -10, 0, {"'   L   ' 0,0 h10 r-90 a22", "'   L   ' 0,-20 h10 r-90 a02"}},
        {10, 10, -45, {"'   L   ' 0,0 h10 r45 a22", "'   L   ' 20,20 h10 r45 a02"}},
        {-10, -10, -45, {"'   L   ' 0,0 h10 r45 a02", "'   L   ' -20,-20 h10 r45 a22"}},
    };
    for (const auto &one : cases) {
        // Three labels come first, then the names at the start and at the end.
        const auto texts = Draw({P190(Track("L", 1, 3, one.east, one.north))}).On("V", "TEXT");
        EXPECT_EQ(texts.at(0)[50], one.labels);
        EXPECT_EQ(Describe({texts.at(3), texts.at(4)}), one.names);
    }
    // The second line is nearly parallel to the first, the third is not.
    const auto texts =
        Draw({P190(Track("A", 1, 2, 100, 0)), P190(Track("B", 1, 2, 100, 10)), P190(Track("C", 1, 2, 100, 100))})
            .On("V", "TEXT");
    // Each line has two labels and two names, so 7 and 11 are the end names of B and C. B deviates
    // from A by 5.7 degrees and takes its direction; C keeps its own 45.
    EXPECT_EQ(std::pair(texts.at(7)[50], texts.at(11)[50]), std::pair(0.0, 45.0));

    settings.AutoPointLabelDir = false;
    // The direction is that of a compass, and the rotation is 90 minus it: 270 gives -180 and -45
    // gives 135, both turned by 180 to stay readable.
    for (const auto &[direction, rotation] : {std::pair(0, 90), {90, 0}, {270, 0}, {-45, -45}}) {
        settings.PointLabelDir = direction;
        EXPECT_EQ(Draw({P190(Track("L", 1, 2, 10, 10))}).entities.at(1)[50], rotation);
    }
}

TEST_F(PostplotDXFTest, NamesStandBetweenTheLastPointAndTheTrack) {
    parms.nodePlotParms.emplace_back("R", NodeType::Receiver);
    const std::string input = P190(
        {Shot("L", 1, {{Vessel, 0, 0}, {Receiver, -900, 80}}), Shot("L", 2, {{Vessel, 20, 0}, {Receiver, -880, 80}})});
    const auto texts = Draw({input}).On("R", "TEXT");
    EXPECT_EQ(Describe({texts.at(2), texts.at(3)}),
              (Texts{"'   L   ' -900,40 h10 r0 a22", "'   L   ' 20,0 h10 r0 a02"}));
    // The vessel's records are now dropped in Run, so there's no track to go by and the name
    // stands at the receiver itself, at 80 instead of 40.
    parms.nodes.erase(parms.nodes.begin());
    EXPECT_EQ(Place(Draw({input}).On("R", "TEXT").at(2)), "-900,80");
}

// The point is halfway between source and receiver: (-100 - 301) / 2 = -200.5 and (20 + 80) / 2 =
// 50. The source isn't among parms.nodes and so not among the records passed; the writer has to
// find it in the shot. The second shot has none and gets no point.
TEST_F(PostplotDXFTest, DrawsACMPOnlyInAShotThatHasItsSource) {
    parms.nodePlotParms.emplace_back("R", NodeType::Receiver);
    parms.nodePlotParms.emplace_back("R", NodeType::Receiver).ConvertToCMP();
    const DxfDrawing map = Draw({P190({Shot("L", 1, {{Vessel, 0, 0}, {Source, -100, 20}, {Receiver, -301, 80, 7}}),
                                       Shot("L", 2, {{Vessel, 20, 0}, {Receiver, -281, 80, 7}}),
                                       Shot("L", 3, {{Vessel, 40, 0}, {Source, -60, 0}, {Receiver, -260, 80, 7}})})});
    EXPECT_EQ(Describe(map.On("CMP-R", "CIRCLE")), (Texts{"CIRCLE -200.5,50,0 s1", "CIRCLE -160,40,0 s1"}));
    EXPECT_EQ(map.TextsOn("R"), Texts());
}

// A change of the line name ends a polyline, and A gets a second one when it returns, without
// names since it's a single point. In the view, x runs from -250 to 800 and y from -250 to 900,
// which gives the centre 275, 325 and the height 1150.
TEST_F(PostplotDXFTest, JoinsTheRecordsOfAPreplotLine) {
    settings.DataType = PostplotDataType::Preplot;
    const DxfDrawing map = Draw({P190({Shot("A", 1, {{Vessel, 0, 0}}), Shot("A", 2, {{Vessel, 0, 900}}),
                                       Shot("B", 1, {{Vessel, 800, 50}, {Receiver, 800, 50}}),
                                       Shot("B", 2, {{Vessel, 100, 50}}), Shot("A", 3, {{Vessel, 5, 5}})})});
    EXPECT_EQ(Describe(map.entities),
              (Texts{"open 0,0 0,900", "' A ' 0,0 h10 r90 a22", "' A ' 0,900 h10 r90 a02", "open 800,50 800,50 100,50",
                     "' B ' 800,50 h10 r0 a02", "' B ' 100,50 h10 r0 a22", "open 5,5"}));
    EXPECT_EQ(map.On("PREPLOT", "POLYLINE").at(0)[62], 250);
    EXPECT_EQ(map.On("PREPLOT", "TEXT").at(0)[62], 0);
    // The first position counts as a box of 500 by 500.
    EXPECT_EQ(std::tuple(map.viewport[12] - East, map.viewport[22] - North, map.viewport[40]),
              std::tuple(275, 325, 1150));
}

// Three shots give two vertices, at the first and the last shot. The other two entities are the
// names.
TEST_F(PostplotDXFTest, JoinsTheWaypointsOfAP111Preplot) {
    settings.DataType = PostplotDataType::Preplot;
    const Survey::Line line = Survey::MakeLine({.shots = 3});
    const std::string input = Survey::P111Text(line);
    const DxfDrawing map = Draw({input});
    ASSERT_EQ(map.entities.size(), 3u);
    ASSERT_EQ(map.entities[0].vertices.size(), 2u);
    EXPECT_EQ(map.entities[0].vertices[0].X(), line.shots[0].Vessel().easting);
    EXPECT_EQ(map.entities[0].vertices[1].Y(), line.shots[2].Vessel().northing);
    EXPECT_EQ(messages, Texts());

    const std::string blank =
        Utils::ReplaceText(input, StrFormat(",1001,%.1f", line.shots[0].Vessel().easting), ",1001,");
    // Makes sure that the easting was found and blanked; otherwise the rest would test the
    // unchanged input.
    ASSERT_NE(blank, input);
    EXPECT_EQ(Draw({blank}).entities.at(0).vertices.size(), 1u);
    EXPECT_EQ(messages,
              Texts{folder.Path("input") + ": 1 waypoint without easting and northing left out of the DXF map"});
}

// The settings are chosen so that leftovers would show: the border follows the extent of the map,
// and labels go by a running count. The 1001 points of the failing input are an odd number, so
// with an interval of 2 they would shift the labels after them.
TEST_F(PostplotDXFTest, AFailedInputLeavesNoTrace) {
    settings.OutputBorder = true;
    settings.UseModulusInterval = false;
    vessel->LabelInt = 2;
    const std::string good = P190(Track("A", 1, 4, 100, 10)), failing = P190(Track("B", 1, 1001, -100, 0));
    // At 0 degrees, and so close to the 5.7 of the good line that its direction would be taken
    // over if it were remembered.
    const std::string nearlyParallel = P190(Track("C", 1, 3, 100, 0));
    for (const auto type : {PostplotDataType::Postplot, PostplotDataType::Preplot}) {
        settings.DataType = type;
        const Texts expected = Describe(Draw({good, good}).entities);
        EXPECT_EQ(Describe(Draw({good, failing, good}, 1).entities), expected);
        EXPECT_EQ(Describe(Draw({nearlyParallel, good, good}, 0).entities), expected);
    }
}

TEST_F(PostplotDXFTest, NamesTheOutermostPositionWhereTheGraticuleFails) {
    const Samples::ProjectedCRS grid(Samples::WGS84, 9807,
                                     {{8801, 0}, {8802, 3}, {8805, 0.9996}, {8806, 500000}, {8807, 0}});
    std::string errorText;
    geodesy->projection = Domain::EPSG::CreateProjection(&grid.crs, errorText);
    settings.OutputGeographicGraticule = true;
    std::vector<Survey::Shot> shots = Track("L", 1001, 40, 20, 0);
    // The shot with index 7 is SP 1008, and its easting becomes 500000 + 7 * 20 + 9000000 =
    // 9500140, as the message must say.
    shots[7].positions[0].easting += 9'000'000;
    const std::string good = P190(Track("K", 1, 5, 20, 0)), slipped = P190(shots);
    // A file that fails isn't in the map, so nobody is to look there.
    EXPECT_EQ(Draw({good, slipped}, 1).On("V", "CIRCLE").size(), 5u);
    EXPECT_EQ(messages, Texts());
    // 5 points of the good line and 40 of the other, with the distant one still drawn.
    EXPECT_EQ(Draw({good, slipped}).On("V", "CIRCLE").size(), 45u);
    EXPECT_EQ(messages,
              (Texts{"The geographic graticule is incomplete: parts of the map lie where its CRS can't be computed.",
                     "The outermost position of the map is that of V at SP 1008 in " + folder.Path("input") +
                         ": E 9500140.0, N 6700000.0"}));
}

TEST_F(PostplotDXFTest, SaysWhatWentWrongAndKeepsTheOldMap) {
    const std::string input = P190(Track("L", 1, 2, 10, 0));
    const std::string before = "the old map", notWritten = "The DXF map was not written: " + path;
    folder.Write("map.dxf", before);
    // A square is a polyline with four vertices, which makes the map longer than its input. The
    // limit below is the length of the input, so that can still be written and the map can't.
    vessel->Symbol = PlotSymbol::Square;
    for (const int shots : {40, 1000}) {
        const std::string longer = P190(Track("L", 1, shots, 10, 0));
        const FullDisk full(longer.size());
        Run({longer});
        EXPECT_EQ(messages, Texts{path + ": File too large"});
        EXPECT_EQ(folder.Read("map.dxf"), before);
    }

    // Leaves `vessel` dangling, so it mustn't be used from here on.
    parms.nodePlotParms.clear();
    Run({input});
    EXPECT_EQ(messages, (Texts{"Could not write map info. No data to write", notWritten}));
    EXPECT_EQ(folder.Read("map.dxf"), before);

    // Takes effect because each Run makes a new writer with the present path.
    path = folder.Path("missing/map.dxf");
    Run({input});
    EXPECT_EQ(messages, Texts{"unable to open file" + path + ": No such file or directory"});
}

} // namespace
