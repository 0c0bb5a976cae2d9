/*
 * Loads shapefiles, DXF drawings and CSV files, made by GDAL or typed out here, and checks the
 * shapes, attributes and messages that result. CreateGraphicsFileReader picks a reader by
 * extension, a converter is set before Load, and Load fills the shape lists that TextOf turns into
 * comparable text. GraphicsFile puts colours and a converter on top of this and draws to a
 * RecordingCanvas, whose recorded figures are compared in pixels. The last test damages files at
 * random and demands either a successful load or an error text.
 */
#include "foundation/app_constants.h"
#include "foundation/text/string_utils.h"
#include "graphics/epsg_coord_converter.h"
#include "graphics/graphics_file.h"
#include "graphics/graphics_file_reader.h"
#include "tests/graphics/sample_graphics.h"
#include "tests/support/full_disk.h"
#include "tests/support/recording_canvas.h"

#include <random>

namespace {

using namespace App;
using namespace App::Shapefiles;
using Texts = std::vector<std::string>;
using Kind = RecordingCanvas::Kind;

// A square of ten units with a triangular hole. The outer ring runs clockwise and the hole
// counterclockwise, as a shapefile wants them.
const std::string Holed = "POLYGON((0 0,0 10,10 10,10 0,0 0),(2 2,4 2,4 4,2 2))";

// The expectation does not stop the test, so a reader whose Load failed is still returned and
// later checks run on what it holds.
std::unique_ptr<GraphicsFileReader> Loaded(const std::string &path, const BoundingBox &limits = {}) {
    auto reader = CreateGraphicsFileReader(path, limits);
    EXPECT_TRUE(reader->Load()) << path;
    return reader;
}

// "x y m,x y"
std::string TextOf(const std::vector<GR_Point> &points) {
    Texts texts;
    for (const GR_Point &point : points) {
        texts.push_back(Utils::StrFormat(point.HasM ? "%g %g %g" : "%g %g", point.X, point.Y, point.M));
    }
    return Utils::JoinStrings(texts, ",");
}

// Each shape gets its own brackets, so one without vertices shows as "()" and its place in the
// list stays visible.
template <class Shape> std::string TextOf(const std::vector<Shape> &shapes) {
    std::string text;
    for (const Shape &shape : shapes) {
        text += "(" + TextOf(shape.Vertices) + ")";
    }
    return text;
}

// Adds 100 to x, and fails where x is 13.
struct Mover : GraphicsFileCoordConverter {
    // The base class used as it is does not become ready, which NamesWhatItCannotConvert relies on
    // for its second half.
    void Setup() override { Ready = true; }
    // The comma expression moves x only after the test for 13 has passed, so a vertex that fails
    // keeps its old x.
    bool Convert(double &x, double &) override { return x != 13 && (x += 100, true); }
};

// 20 x 20 units from `left`, at 10 pixels a unit.
RecordingCanvas Drawn(const GraphicsFile &file, double left = 0) {
    RecordingCanvas canvas;
    // A point lands at pixel x = 50 + 10 * (x - left) and y = 210 - 10 * y, because pixels count
    // downwards. With left at 0, (10, 10) falls on 150, 110.
    file.Draw(canvas, {left, 0, 10, 10, 50, 10, 200, 200, true, 2});
    return canvas;
}

GraphicsFile Overlay(const std::string &path, std::unique_ptr<GraphicsFileCoordConverter> converter = nullptr) {
    GraphicsFile file(path, Colours::Red, Colours::Blue, true, {}, std::move(converter));
    EXPECT_TRUE(file.Load());
    return file;
}

TEST(GraphicsReaderTest, GoesByTheExtension) {
    // The folder does not exist, so a reader is made for each name whatever the case of its
    // extension, and it is Load that fails.
    for (const char *name : {"a.shp", "a.Shp", "a.DXF", "a.csv"}) {
        EXPECT_FALSE(CreateGraphicsFileReader(std::string("missing/") + name)->Load()) << name;
    }
    // Only the text after the last dot of the file name counts. A dot in a folder name does not,
    // and an unknown extension gives a null pointer.
    for (const char *name : {"a.shx", "a.shp.bak", "maps.shp/coast", "a.", ""}) {
        EXPECT_EQ(CreateGraphicsFileReader(name), nullptr) << name;
    }
}

TEST(GraphicsReaderTest, TakesNoVertexFromACsvLineWithoutTwoNumbers) {
    TempFolder folder;
    // The byte order mark, blanks after the comma, a third column and either kind of line end must
    // all be tolerated.
    const auto good = Loaded(folder.Write("a.csv", "\xEF\xBB\xBF"
                                                   "1.5, 2.5\r\n3,4,x\n"));
    // CSV vertices are loaded as a polygon; this call turns them into points and leaves no polygon
    // behind.
    good->MovePolygonVerticesToPoints();
    EXPECT_EQ(TextOf(good->Points), "1.5 2.5,3 4");
    EXPECT_TRUE(good->Polygons.empty());
    for (const std::string line : {"E,N", "1;2", "1,", "", "nan,1"}) {
        const auto bad = CreateGraphicsFileReader(folder.Write("b.csv", "1,2\n" + line + "\n3,4\n"));
        EXPECT_FALSE(bad->Load()) << line;
        EXPECT_EQ(bad->GetErrors(),
                  Texts{"Error reading CSV file at line 2.\n\nCheck that coordinates are comma delimited."});
    }
}

TEST(GraphicsReaderTest, NamesWhatItCannotConvert) {
    TempFolder folder;
    const std::string path = WriteDrawing(folder, "0 POINT 10 1 20 1 0 POINT 10 13 20 1 0 LINE 10 1 20 2 11 13 21 2 "
                                                  "0 LINE 10 1 20 3 11 2 21 3 0 CIRCLE 10 5 20 5 40 2");
    auto reader = CreateGraphicsFileReader(path);
    reader->SetConverter(std::make_unique<Mover>());
    EXPECT_TRUE(reader->Load());
    EXPECT_EQ(reader->GetErrors(), (Texts{"point 1", "line 0 point 1"}));
    EXPECT_EQ(TextOf(reader->Lines), "(101 2,13 2)(101 3,102 3)");
    EXPECT_EQ(reader->Circles.at(0).Centre.X, 105);

    reader = CreateGraphicsFileReader(path);
    // A converter that never becomes ready gives one message for the whole file instead of one for
    // each vertex.
    reader->SetConverter(std::make_unique<GraphicsFileCoordConverter>());
    EXPECT_TRUE(reader->Load());
    EXPECT_EQ(reader->GetErrors(), Texts{"Coordinates have not been converted"});
}

TEST(ShapefileTest, ReadsPointsAndRings) {
    TempFolder folder;
    EXPECT_EQ(TextOf(Loaded(WriteWithGdal(folder, "a.shp", {"POINT(1 2)", "", "POINT(3 4)"}))->Points), "1 2,3 4");
    // A measure below -1e38 means "no data" in a shapefile, so the second point has no M. Z is not
    // kept.
    EXPECT_EQ(TextOf(Loaded(WriteWithGdal(folder, "b.shp", {"MULTIPOINT ZM(1 2 3 4,5 6 7 -1e40)"}))->Points),
              "1 2 4,5 6");
    const std::string path = WriteWithGdal(folder, "c.shp", {Holed, "", "POLYGON((20 0,20 1,21 1,20 0))"});
    // Every ring becomes a polygon of its own: two from the shape with the hole, none from the
    // null record, one from the triangle.
    EXPECT_EQ(Loaded(path)->Polygons.size(), 3u);
    // The limits are x 10 to 19 and y 0 to 1. The square only touches them at x = 10 yet is kept
    // whole, with the hole that lies outside them; the triangle starts at x = 20 and is dropped.
    EXPECT_EQ(TextOf(Loaded(path, {10, 19, 0, 1})->Polygons), "(0 0,0 10,10 10,10 0,0 0)(2 2,4 2,4 4,2 2)");
}

TEST(ShapefileTest, KeepsPolylinesBesideTheirAttributesWhateverTheCaseOfTheFiles) {
    TempFolder folder;
    WriteWithGdal(folder, "a.shp", {"MULTILINESTRING M((0 0 1,1 1 2),(5 5 3,6 6 4))", "", "LINESTRING M(7 7 5,8 8 6)"},
                  "-a_srs EPSG:32631");
    for (const std::string extension : {"shp", "shx", "dbf", "prj"}) {
        // The files become COAST.SHP and so on, while the reader is asked for coast.shp. The
        // index, the attributes and the projection have to be found in the same way.
        std::filesystem::rename(folder.Path("a." + extension), folder.Path("COAST." + Utils::UpperCase(extension)));
    }
    EXPECT_FALSE(ShapeFileReader(folder.Path("coast.shp")).HasErrorsOrWarnings());
    const auto reader = Loaded(folder.Path("coast.shp"));
    EXPECT_EQ(TextOf(reader->PolyLines.at(0).Parts), "(0 0 1,1 1 2)(5 5 3,6 6 4)");
    // Merging joins the parts of a shape into one line and leaves an empty line for the null
    // record. Line n therefore still belongs to attribute record n.
    reader->MergePolyLinesIntoLines();
    EXPECT_EQ(TextOf(reader->Lines), "(0 0 1,1 1 2,5 5 3,6 6 4)()(7 7 5,8 8 6)");

    Texts names;
    std::string name;
    double depth = 0;
    reader->GetAttributeFieldNames(names);
    EXPECT_EQ(names, (Texts{"NAME", "DEPTH"}));
    EXPECT_EQ(reader->GetAttributeRecordCount(), 3);
    EXPECT_TRUE(reader->ReadAttributeString(2, 0, name) && reader->ReadAttributeDouble(2, 1, depth));
    EXPECT_EQ(name, "shape 2");
    EXPECT_EQ(depth, 2.5);
    // Record 3 is one past the end. The call succeeds and has to clear the text, which still holds
    // "shape 2".
    EXPECT_TRUE(reader->ReadAttributeString(3, 0, name));
    EXPECT_EQ(name, "");
}

TEST(ShapefileTest, NamesTheIndexThatWasLeftBehind) {
    TempFolder folder;
    GraphicsFile file(WriteWithGdal(folder, "a.shp", {"POINT(3 4)"}), Colours::Red, Colours::Red, true, {}, nullptr);
    // The index disappears after the object is made, so it is Load that must notice.
    std::filesystem::remove(folder.Path("a.shx"));
    EXPECT_FALSE(file.Load());
    EXPECT_EQ(file.GetErrors().back(), "It needs a.shx beside it");
}

TEST(ShapefileTest, CountsDamagedRecords) {
    TempFolder folder;
    const std::string path =
        WriteWithGdal(folder, "a.shp", {"LINESTRING(0 0,1 1)", "LINESTRING(2 2,3 3)", "LINESTRING(4 4,5 5)"});
    std::string bytes = folder.Read("a.shp");
    // The file header takes 100 bytes, the record header 8, and the type, box and two counts 44.
    // The part now claims to start at point 1 instead of 0.
    bytes[100 + 8 + 44] = 1; // where the first record's part starts
    // Nine bytes less cuts into the last point of the third record.
    folder.Write("a.shp", bytes.substr(0, bytes.size() - 9));
    const auto reader = Loaded(path);
    reader->MergePolyLinesIntoLines();
    // Damaged records leave empty lines, so the good one keeps its index, and Load still succeeds.
    EXPECT_EQ(TextOf(reader->Lines), "()(2 2,3 3)()");
    EXPECT_EQ(reader->GetErrors(), Texts{"2 damaged records left out of Shapefile: " + path});
}

TEST(ShapefileTest, WritesWhatGdalReadsAndNoticesAFullDisk) {
    TempFolder folder;
    // The results of the single writes are ignored; success is judged by the two Close calls,
    // which must therefore report earlier failures as well.
    const auto write = [&](const std::string &name, int count) {
        ShapeLibWrapper file(folder.Path(name));
        EXPECT_TRUE(file.CreateShapes(ShapeKind::Polyline, ShapeDimension::XYZM) && file.CreateAttributes());
        file.AddAttributeField(AttributeKind::Text, "Line", 10, 0);
        file.AddAttributeField(AttributeKind::Integer, "Leg", 5, 0);
        for (int record = 0; record < count; ++record) {
            // The first list holds where each part starts, the second the points as x, y, z and m.
            file.WriteShape(file.CreatePolylineShape(record, {{0}, {{1, 2, 3, 4}, {5, 6, 7, 8}}}));
            file.WriteAttributeString(record, 0, "Ærø");
            file.WriteAttributeInteger(record, 1, 42);
        }
        return file.CloseShapes() && file.CloseAttributes();
    };
    EXPECT_TRUE(write("a.shp", 1));
    const std::string listing = OutputOf("ogrinfo -al " + folder.Path("a.shp"));
    for (const char *part : {"LINESTRING ZM (1 2 3 4,5 6 7 8)", "= Ærø", "Leg (Integer) = 42"}) {
        EXPECT_TRUE(Utils::ContainsText(listing, part)) << listing;
    }
    // The temporary FullDisk lives until the end of the full expression. It therefore covers the
    // whole call of write and is gone before the expectation reports.
    const bool written = (FullDisk(1000), write("b.shp", 10));
    EXPECT_FALSE(written);
}

TEST(DxfTest, ReadsWhatGdalWrites) {
    TempFolder folder;
    // Without this option GDAL writes a polygon as a HATCH, which is not read, as the second half
    // of the test shows.
    const auto reader = Loaded(WriteWithGdal(
        folder, "a.dxf",
        {"POINT(3 4)", "LINESTRING(0 0,1 0,1 1)", "LINESTRING Z(5 5 1,6 5 2,6 6 3)", "POLYGON((7 7,7 8,8 8,7 7))"},
        "--config DXF_WRITE_HATCH NO"));
    EXPECT_EQ(TextOf(reader->Points), "3 4");
    // A ring that repeats its first vertex and is also flagged as closed gives a segment of no
    // length. It is removed so that the result is the same with or without it.
    EXPECT_EQ(Utils::RemoveText(TextOf(reader->Lines), "(7 7,7 7)"),
              "(0 0,1 0)(1 0,1 1)(5 5,6 5)(6 5,6 6)(7 7,7 8)(7 8,8 8)(8 8,7 7)");
    EXPECT_FALSE(reader->HasErrors());

    const std::string hatched = WriteWithGdal(folder, "b.dxf", {Holed});
    EXPECT_TRUE(Loaded(hatched)->GetErrorText().ends_with("not read: 1 HATCH\n"));
    EXPECT_TRUE(Overlay(hatched).GetErrorText().ends_with("not read: 1 HATCH\n"));
}

TEST(DxfTest, SaysSoWhenAllItShowsAreInsertedBlocks) {
    // WriteDrawing has already opened an ENTITIES section, so this text closes it, adds the block
    // and opens another. The circle inside the block must not count as something to show.
    const std::string platform = "0 ENDSEC 0 SECTION 2 BLOCKS 0 BLOCK 2 RIG 0 CIRCLE 10 0 20 0 40 9 0 ENDBLK 0 ENDSEC "
                                 "0 SECTION 2 ENTITIES 0 INSERT 2 RIG 10 505000 20 6707000";
    TempFolder folder;
    EXPECT_TRUE(Overlay(WriteDrawing(folder, platform)).GetErrorText().ends_with("not read: 1 INSERT\n"));

    // One point of its own makes the drawing worth showing. The message then consists of the
    // left-out kinds alone, with the INSERT in the common text counted too. The reader gives it as
    // a warning, the overlay in its error text.
    const std::string withMore = WriteDrawing(folder, platform + " 0 POINT 10 1 20 2 0 INSERT 2 RIG 0 MTEXT 1 Rig");
    const std::string leftOut = "Entities of these kinds are not read: 2 INSERT, 1 MTEXT\n";
    EXPECT_EQ(Overlay(withMore).GetErrorText(), leftOut);
    EXPECT_EQ(Loaded(withMore)->GetWarningText(), leftOut);
}

TEST(DxfTest, TakesEachValueByItsGroup) {
    // F stands for the flags of a vertex and is replaced in each case that uses these vertices.
    const std::string vertices = " 0 VERTEX 10 0 20 0 70 F 0 VERTEX 10 1 20 0 70 F 0 VERTEX 10 1 20 1 70 F 0 SEQEND";
    const std::string open = "(0 0,1 0)(1 0,1 1)";
    const std::string closed = open + "(1 1,0 0)";
    // Bit 1 of group 70 closes a polyline, so 129 closes and 128 does not; the 33 on a vertex has
    // no such effect. The position on the POLYLINE itself is no vertex, and widths in 40 and 41
    // are skipped. A LWPOLYLINE that announces four vertices but has three stays open. A LINE may
    // give its end first, and must not complete itself from the groups of the MTEXT after it.
    const std::pair<std::string, std::string> cases[] = {
        {"0 POLYLINE 10 9 20 9 70 1" + Utils::ReplaceText(vertices, "F", "0"), closed},
        {"0 polyline 70 8" + Utils::ReplaceText(vertices, "F", "33"), open},
        {"0 LWPOLYLINE 90 3 70 128 10 0 20 0 40 5 41 5 10 1 20 0 40 5 10 1 20 1", open},
        {"0 LWPOLYLINE 90 3 70 129 10 0 20 0 10 1 20 0 10 1 20 1", closed},
        {"0 LWPOLYLINE 90 4 70 1 10 0 20 0 10 1 20 0 10 1 20 1", open},
        {"0 LINE 8 " + std::string(300, 'x') + " 11 3 21 4 10 1 20 2", "(1 2,3 4)"},
        {"0 LINE 10 1 20 2 0 MTEXT 10 3 20 4 11 5 21 6", ""},
        {"0 EOF 0 LINE 10 1 20 2 11 3 21 4", ""},
    };
    TempFolder folder;
    for (const auto &[entities, lines] : cases) {
        EXPECT_EQ(TextOf(Loaded(WriteDrawing(folder, entities))->Lines), lines) << entities;
    }
}

TEST(DxfTest, ReadsAndDrawsArcsAndTexts) {
    TempFolder folder;
    // Group 50 counts counterclockwise, so the 90 of the first text is expected as -90. Its groups
    // 72 and 73 make the second point, 10, 10, the one that counts; the next text has neither and
    // uses its first point.
    const std::string path = WriteDrawing(folder, "0 ARC 10 5 20 5 40 2 50 0 51 90 "
                                                  "0 TEXT 1 Rig\xC5 10 1 20 1 11 10 21 10 40 0.8 50 90 72 1 73 2 "
                                                  "0 TEXT 1 B 10 2 20 3 40 0.8 0 TEXT 1 far 10 900 20 3 40 1 "
                                                  "0 TEXT 1 huge 10 2 20 3 40 5000");
    const auto reader = Loaded(path);
    EXPECT_DOUBLE_EQ(reader->Arcs.at(0).StartAngle, Pi / 2);
    EXPECT_EQ(reader->Texts.at(0).Rotation, -90);
    EXPECT_EQ(reader->Texts.at(1).Rotation, 0);
    EXPECT_EQ(TextOf({reader->Texts[0].AlignmentPoint, reader->Texts[1].AlignmentPoint}), "10 10,2 3");

    const RecordingCanvas canvas = Drawn(Overlay(path));
    // The centre falls on 100, 160 and the radius is 20 pixels. The first two points are the
    // corners of the box around the circle, the others the east and north ends of the arc.
    EXPECT_EQ(canvas.Of(Kind::Arc).at(0).points,
              (std::vector<Gui::PixelPoint>{{80, 140}, {120, 180}, {120, 160}, {100, 140}}));
    // One text lies far outside the view and another is 5000 units high; neither may be drawn.
    ASSERT_EQ(canvas.Texts(), (Texts{"RigÅ", "B"}));
    const auto texts = canvas.Of(Kind::Text);
    // Running upwards, 30 x 12 pixels, with its middle at 150, 110.
    EXPECT_EQ(texts[0].angle, -90);
    // Half the height to the left, 150 - 6, and below it half the length down, 110 + 15.
    EXPECT_NEAR(texts[0].points[0].x, 144, 1e-9);
    EXPECT_NEAR(texts[0].points[0].y, 125, 1e-9);
    // The position 2, 3 is pixel 70, 180; the text is placed by its top, 12 pixels higher.
    EXPECT_EQ(texts[1].points[0], (Gui::PixelPoint{70, 168}));
}

TEST(GraphicsFileTest, FillsHolesInTheSecondColourAndSkipsWhatIsOutOfView) {
    TempFolder folder;
    const GraphicsFile file = Overlay(WriteWithGdal(folder, "a.shp", {Holed}));
    // GDAL was given no coordinate system and so wrote no .prj file, and the overlay has no
    // converter. The first is a warning, the second an error, and the shape is drawn all the same.
    EXPECT_EQ(file.GetErrors(), Texts{"Shapefile coordinates have not been converted"});
    EXPECT_TRUE(file.GetWarningText().ends_with("Shape .prj file error: Cannot open prj file\n"));
    const auto rings = Drawn(file).Of(Kind::Polygon);
    ASSERT_EQ(rings.size(), 2u);
    EXPECT_EQ(rings[0].state.brushColour, Colours::Red);
    EXPECT_EQ(rings[1].state.brushColour, Colours::Blue);
    EXPECT_EQ(rings[0].points.at(2), (Gui::PixelPoint{150, 110}));
    // The view now starts at x = 6, so the hole, which ends at 4, is skipped, while the square
    // reaches to 10.
    EXPECT_EQ(Drawn(file, 6).figures.size(), 1u);
}

TEST(GraphicsFileTest, LeavesOutTheShapesThatCannotBeConverted) {
    TempFolder folder;
    const GraphicsFile file = Overlay(WriteWithGdal(folder, "a.shp",
                                                    {"LINESTRING M(1 1 0,13 1 0)", "LINESTRING M(13 2 0,1 1 0)",
                                                     "MULTILINESTRING M((1 1 7.5,2 2 -1e40),(3 3 9,90 3 10))"}),
                                      std::make_unique<Mover>());
    // Shapes 0 and 1 each have a vertex at x = 13. The message names the first failure and counts
    // both.
    EXPECT_EQ(file.GetErrors(), Texts{"shPolyline 0 point 1: 2 shapes could not be converted and will not be drawn"});
    const RecordingCanvas canvas = Drawn(file, 100);
    EXPECT_EQ(canvas.Of(Kind::Polyline).size(), 2u);
    // The second vertex has no measure, and the last one moves to x = 190, outside the view of 100
    // to 120.
    EXPECT_EQ(canvas.Texts(), (Texts{"7.5", "9"}));
    EXPECT_EQ(canvas.Of(Kind::Text).at(0).points[0], (Gui::PixelPoint{70, 194}));
}

class DamagedFileTest : public testing::TestWithParam<std::string> {};

TEST_P(DamagedFileTest, IsReadOrRefusedWithAText) {
    TempFolder folder;
    const bool isDrawing = GetParam() == "dxf";
    // The path is the one to open, always the .shp or the .dxf, even when the file to be damaged
    // is one that lies beside it.
    const std::string path =
        isDrawing
            ? WriteDrawing(folder, "0 LWPOLYLINE 90 2 70 1 10 0 20 0 10 1 20 1 0 POLYLINE 70 1 0 VERTEX 10 1 20 2 "
                                   "0 SEQEND 0 ARC 10 5 20 5 40 2 50 0 51 90 0 TEXT 1 A 10 1 20 1 40 1 72 1")
            : WriteWithGdal(folder, "typed.shp", {Holed, "", Holed}, "-a_srs EPSG:2154");
    const std::string name = "typed." + GetParam();
    const std::string whole = folder.Read(name);
    // A fixed seed makes the damage the same in each run, so a reported round can be repeated.
    std::mt19937 random(1);
    for (int round = 0; round < 150; ++round) {
        // Rounds take turns: the file cut short, two bytes overwritten, four bytes overwritten.
        // Each starts from the whole contents, so damage does not add up.
        std::string bytes = round % 3 == 0 ? whole.substr(0, random() % whole.size()) : whole;
        for (int change = 0; change < 2 * (round % 3); ++change) {
            bytes[random() % bytes.size()] = static_cast<char>(random());
        }
        folder.Write(name, bytes);

        GraphicsFile file(path, 0, 0, true, {}, std::make_unique<EPSGGraphicsFileCoordConverter>(MapCRS()));
        EXPECT_TRUE(file.Load() || file.HasErrors()) << round;
        // Drawing must also survive an overlay that failed to load.
        Drawn(file);
        const auto reader = CreateGraphicsFileReader(path);
        reader->Load();
        Texts names;
        reader->GetAttributeFieldNames(names);
        for (int field = 0; field < std::ssize(names); ++field) {
            std::string text;
            // As long as field names are known, reading text from records 0 to 2 must succeed,
            // even when the damaged table holds fewer.
            EXPECT_TRUE(reader->ReadAttributeString(round % 3, field, text));
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Kinds, DamagedFileTest, testing::Values("shp", "shx", "dbf", "prj", "dxf"),
                         [](const auto &kind) { return kind.param; });

} // namespace
