/*
 * Draws whole map sheets with DXFMapWriter, reads the drawings back and measures them.
 * MapSheetTest holds the parameters, the folder and the last warnings; parameters stay set from
 * one drawing to the next within a test, while each drawing goes to the same path. TrueSheetTest
 * draws real places and checks that grid lines, graticule lines and scale bars lie where their
 * labels say, with gdaltransform as the judge for longitudes and latitudes. The other tests look
 * at frame sizes, grid intervals and the information block.
 */
#include "epsg/projections/projection.h"
#include "foundation/text/string_utils.h"
#include "graphics/dxf/dxf_file_reader.h"
#include "graphics/dxf/dxf_map_writer.h"
#include "tests/epsg/sample_projected_crs.h"
#include "tests/support/dxf_drawing.h"
#include "tests/support/temp_folder.h"

#include <algorithm>
#include <cmath>
#include <regex>
#include <sstream>

namespace {

using namespace App;
using Texts = std::vector<std::string>;
using Utils::StrFormat;

struct Box {
    double left, bottom, right, top;
    // The vertices go round from the lower left, so the third is the upper right. A frame with
    // fewer than three throws here.
    explicit Box(const DxfEntity &frame)
        : left(frame.vertices.at(0).X()), bottom(frame.vertices.at(0).Y()), right(frame.vertices.at(2).X()),
          top(frame.vertices.at(2).Y()) {}
    bool Holds(const DxfEntity &point) const {
        return point.X() > left && point.X() < right && point.Y() > bottom && point.Y() < top;
    }
};

class MapSheetTest : public testing::Test {
  protected:
    // The file must be closed before it is read back, since the writer puts the drawing in place
    // only then.
    DxfDrawing Draw(DXF_Vertex lowerLeft, DXF_Vertex upperRight) {
        DXFFileWriter file;
        file.Open(path, {}, {});
        DXFMapWriter sheet(file, parms, lowerLeft, upperRight);
        sheet.DrawMap();
        warnings = sheet.GetWarnings();
        EXPECT_TRUE(file.Close());
        return DxfDrawing(path);
    }

    // A sheet whose inner frame has this size, from 0, 0 on.
    DxfDrawing DrawOfSize(double width, double height) {
        // Both corners lie at 0, 0, so the right and top margins alone span the sheet. They
        // replace what a test set before.
        parms.rightMargin = width;
        parms.topMargin = height;
        return Draw({}, {});
    }

    static Texts After(const Texts &texts, const std::string &first, int count) {
        const auto found = std::ranges::find(texts, first);
        // The first text must be found and be followed by at least count more; otherwise the
        // result is empty, with no read past the end.
        return texts.end() - found > count ? Texts(found + 1, found + 1 + count) : Texts();
    }

    TempFolder folder;
    const std::string path = folder.Path("map.dxf");
    DxfMapParms parms;
    Texts warnings;
};

// The method with its parameters and the text in proj describe the same projection, for the
// program and for PROJ, and must be changed together. The corners are in grid units, so in feet
// where inFeet is set.
struct Place {
    std::string name;
    int method;
    std::vector<std::pair<int, double>> parameters;
    std::string proj;
    bool inFeet;
    DXF_Vertex lowerLeft, upperRight;
};

void PrintTo(const Place &place, std::ostream *out) { *out << place.name; }

Place Mercator(std::string name, double meridian, bool inFeet, DXF_Vertex lowerLeft, DXF_Vertex upperRight) {
    return {std::move(name),
            9807,
            {{8801, 0}, {8802, meridian}, {8805, 1}, {8806, 0}, {8807, 0}},
            StrFormat("+proj=tmerc +lon_0=%g", meridian),
            inFeet,
            lowerLeft,
            upperRight};
}

// The places cover wide and tall frames, both units, both hemispheres and axes that run west and
// south. Across180 lies about 2.7 to 3.4 degrees east of meridian 177, at some 85 km per degree,
// so its graticule passes from 179.7 to 180.4.
const Place Places[] = {
    Mercator("MetresWide", 3, false, {-210000, 6200000}, {-170000, 6222000}),
    Mercator("MetresTall", 3, false, {150000, -4030000}, {160000, -4000000}),
    Mercator("FeetWide", -93, true, {600000, 10000000}, {700000, 10060000}),
    Mercator("FeetTall", -93, true, {-600000, 10000000}, {-590000, 10090000}),
    Mercator("Across180", 177, false, {230000, -4500000}, {290000, -4450000}),
    Mercator("Across180FromTheWest", -177, true, {-700000, 19000000}, {-500000, 19200000}),
    Mercator("AroundZero", 0, false, {-9000, -8000}, {9000, 8000}),
    Mercator("OnePoint", 3, true, {600000, 600000}, {601000, 601000}),
    {"Lambert",
     9802,
     {{8821, 40}, {8822, -74}, {8823, 41}, {8824, 45}, {8826, 0}, {8827, 0}},
     "+proj=lcc +lat_0=40 +lon_0=-74 +lat_1=41 +lat_2=45",
     true,
     {1500000, 100000},
     {1900000, 400000}},
    {"Cassini",
     9806,
     {{8801, 50}, {8802, 10}, {8806, 0}, {8807, 0}},
     "+proj=cass +lat_0=50 +lon_0=10",
     false,
     {60000, 0},
     {90000, 30000}},
    {"SouthUp",
     9808,
     {{8801, 0}, {8802, 19}, {8805, 1}, {8806, 0}, {8807, 0}},
     "+proj=tmerc +lon_0=19 +axis=wsu",
     false,
     {60000, 3800000},
     {90000, 3830000}},
    {"Polar",
     9829,
     {{8832, -71}, {8833, 0}, {8806, 0}, {8807, 0}},
     "+proj=stere +lat_0=-90 +lat_ts=-71 +lon_0=0",
     false,
     {2000000, 900000},
     {2060000, 950000}},
};

class TrueSheetTest : public MapSheetTest, public testing::WithParamInterface<Place> {
  protected:
    // Every line carries two labels, so labels 2i and 2i + 1 belong to line i. The label's text,
    // read as a number, must equal its own position and that of both ends of the line: x for
    // eastings, y for northings.
    void ExpectTrueGrid(const DxfDrawing &sheet) const {
        const auto lines = sheet.On("Projected Graticule", "POLYLINE");
        const auto labels = sheet.On("Projected Graticule", "TEXT");
        ASSERT_GE(lines.size(), 10u);
        ASSERT_EQ(labels.size(), 2 * lines.size());
        for (std::size_t i = 0; i < labels.size(); ++i) {
            const int axis = labels[i].groups.at(72) == "1" ? 10 : 20; // eastings are centred
            EXPECT_EQ(labels[i][axis], labels[i][1]);
            EXPECT_EQ(lines[i / 2].vertices[0][axis], labels[i][1]);
            EXPECT_EQ(lines[i / 2].vertices[1][axis], labels[i][1]);
        }
    }

    // The first lines are the ticks, one for each label; the others make crosses.
    void ExpectTrueGraticule(const DxfDrawing &sheet) const {
        const auto lines = sheet.On("Geographic Graticule", "POLYLINE");
        const auto labels = sheet.On("Geographic Graticule", "TEXT");
        ASSERT_GE(labels.size(), 6u);
        ASSERT_GE(lines.size(), labels.size() + 8);
        std::string ends;
        for (const DxfEntity &line : lines) {
            for (const DxfEntity &end : line.vertices) {
                ends += StrFormat("%f %f\n", end.X(), end.Y());
            }
        }
        std::istringstream byProj(
            OutputOf("gdaltransform -output_xy -s_srs '" + GetParam().proj + (GetParam().inFeet ? " +units=ft" : "") +
                     " +ellps=intl' -t_srs '+proj=longlat +ellps=intl' < " + folder.Write("ends.txt", ends)));
        const Box frame(sheet.On("Border", "POLYLINE").at(0));
        std::vector<double> labelled[2]; // longitudes, latitudes
        // Shrinks to the smallest step between two labels. The ticks come first in the list, so it
        // is final before the crosses, which have no labels, are held against its multiples.
        double interval = 360;
        for (std::size_t i = 0; i < lines.size(); ++i) {
            double end[2][2];
            ASSERT_TRUE(byProj >> end[0][0] >> end[0][1] >> end[1][0] >> end[1][1]);
            // The remainder makes longitudes 179.9999 and -180 differ by 0.0001 degrees, not by
            // 359.9999. A degree counts as 111 km, for longitudes times the cosine of the
            // latitude: at 60 degrees those 0.0001 degrees are 5.55 m.
            const auto metresOff = [&](int which, int axis, double degrees) {
                return std::abs(std::remainder(end[which][axis] - degrees, 360)) * 111000 *
                       (axis == 0 ? std::cos(end[0][1] * DegToRad) : 1);
            };
            const auto runsAlong = [&](int axis, double degrees) {
                // A parallel bends away from a straight line.
                return std::max(metresOff(0, axis, degrees), metresOff(1, axis, degrees)) < (axis == 0 ? 0.2 : 0.4);
            };
            if (i < labels.size()) {
                // The degree sign is a single byte, as the drawing is not in UTF-8. Seconds must
                // stay below 60, so a value rounded up to 60 does not match.
                static const std::regex Form("(\\d{2,3})\xB0 (\\d\\d)' ([0-5]\\d(?:\\.\\d+)?)\" ([NSEW])");
                std::smatch part;
                ASSERT_TRUE(std::regex_match(labels[i].Text(), part, Form)) << labels[i].Text();
                const int axis = part[4] == "N" || part[4] == "S";
                const double degrees = std::stod(part[1]) + std::stod(part[2]) / 60 + std::stod(part[3]) / 3600;
                EXPECT_LE(degrees, 180);
                const double at = part[4] == "S" || part[4] == "W" ? -degrees : degrees;
                for (const double other : labelled[axis]) {
                    // The same longitude or latitude can be labelled more than once; taking that
                    // as a step would make the interval 0.
                    interval = other == at ? interval : std::min(interval, std::abs(other - at));
                }
                labelled[axis].push_back(at);
                EXPECT_TRUE(runsAlong(axis, at)) << labels[i].Text();
                const int along = axis == 0 ? 10 : 20, across = axis == 0 ? 20 : 10;
                const double edge = lines[i].vertices[0][across];
                EXPECT_EQ(labels[i][along], lines[i].vertices[0][along]);
                EXPECT_FALSE(frame.Holds(labels[i]));
                // The tick starts on the frame and the label lies on the other side of it: with
                // the edge at 0, a tick to 50 and a label at -30 give -1500.
                EXPECT_LT((lines[i].vertices[1][across] - edge) * (labels[i][across] - edge), 0);
            } else {
                // After the ticks, lines along a meridian and along a parallel take turns. With an
                // interval of 0.25, an end at 3.2500001 is compared with 13 * 0.25 = 3.25.
                const int axis = static_cast<int>((i - labels.size()) % 2);
                EXPECT_TRUE(runsAlong(axis, std::round(end[0][axis] / interval) * interval))
                    << end[0][0] << " " << end[0][1];
            }
        }
    }

    // The last entities are the two bars, each an outline, five fillings, a title and six labels; then the footer.
    void ExpectTrueBars(const DxfDrawing &sheet) const {
        const double mile = 1852 / parms.gridToMetric;
        const auto end = sheet.entities.end() - 1;
        // Each bar takes 13 entities, so the two start 26 and 13 before the footer. Within a bar 0
        // is the outline, 1 to 5 are the fillings, 6 is the title and 7 to 12 are the labels. In
        // feet a nautical mile is 1852 / 0.3048, about 6076.1 grid units.
        for (const auto &[bar, unit] : {std::pair(end - 26, 1000.0), std::pair(end - 13, mile)}) {
            const Box outline(*bar);
            for (int i = 0; i <= 5; ++i) {
                EXPECT_NEAR(bar[7 + i].X() - outline.left, bar[7 + i][1] * unit, 1e-4) << bar[7 + i].Text();
            }
            EXPECT_NEAR(bar[12].X(), outline.right, 1e-4);
            EXPECT_NEAR(bar[5].vertices[1].X(), outline.right, 1e-4);
        }
        EXPECT_EQ(end[-20].Text(), GetParam().inFeet ? "foot x 1000" : "Kilometres");
    }
};

TEST_P(TrueSheetTest, MeasuresWhatItsLabelsSay) {
    const Place &place = GetParam();
    const Samples::ProjectedCRS grid(Samples::International1924, place.method, place.parameters,
                                     place.inFeet ? Samples::Foot : Samples::Metre);
    std::string errorText;
    const auto projection = Domain::EPSG::CreateProjection(&grid.crs, errorText);
    // A borrowed pointer: the projection must live until the sheet is drawn.
    parms.projection = projection.get();
    parms.gridToMetric = place.inFeet ? 0.3048 : 1;
    parms.gridUnitName = place.inFeet ? "foot" : "metre";
    const DxfDrawing sheet = Draw(place.lowerLeft, place.upperRight);
    ASSERT_EQ(warnings, Texts());
    ExpectTrueGrid(sheet);
    ExpectTrueGraticule(sheet);
    ExpectTrueBars(sheet);
}

INSTANTIATE_TEST_SUITE_P(, TrueSheetTest, testing::ValuesIn(Places), testing::PrintToStringParamName());

TEST_F(MapSheetTest, GrowsByMarginsAndKeepsItsShape) {
    parms.leftMargin = 500;
    parms.topMargin = 10;
    DxfDrawing sheet = Draw({0, 0}, {2000, 2000});
    const Box frame(sheet.On("Border", "POLYLINE").at(0)), outer(sheet.On("Info", "POLYLINE").at(0));
    // The top margin of 10 comes out as 100, as at the two sides that are not set; that is a
    // twentieth of the 2000 between the corners. The outer frame adds 220, a tenth of the inner
    // frame's shorter side of 2200.
    EXPECT_EQ(std::tuple(frame.left, frame.bottom, frame.right, frame.top), std::tuple(-500, -100, 2100, 2100));
    EXPECT_EQ(std::tuple(outer.left, outer.top), std::tuple(-720, 2320));
    EXPECT_EQ(warnings, Texts{"No projection found, unable to output geographic graticule"});
    EXPECT_TRUE(sheet.entities.back().Text().starts_with("Velkor Limited - Tarvomi "));

    parms.leftMargin = 0;
    // One side may be at most 1.5 times the other. A width of 3003 needs a height of 2002, and the
    // 2 missing are shared between top and bottom, so the top moves to 2001; a sheet that is too
    // tall is widened likewise.
    EXPECT_EQ(Box(DrawOfSize(3000, 2000).entities.at(0)).top, 2000);
    EXPECT_EQ(Box(DrawOfSize(3003, 2000).entities.at(0)).top, 2001);
    EXPECT_EQ(Box(DrawOfSize(2000, 3003).entities.at(0)).left, -1);

    parms.outputBorder = parms.outputGeogGraticule = parms.outputGridGraticule = parms.outputMapInfo = false;
    EXPECT_TRUE(DrawOfSize(100, 100).entities.empty());
}

TEST_F(MapSheetTest, ChoosesTheGridInterval) {
    parms.outputGeogGraticule = false;
    // The width of 21,000 holds 21 steps of 1000, which is replaced by 2500, but only 20 whole
    // steps of 1001, which is kept. With two labels to a line, index 2 belongs to the second line.
    // The sixth step of 2500 would fall on the top edge at 15000, which must not be labelled.
    for (const auto &[spacing, second] : {std::pair(1000.0, "2500"), {1001, "1001"}, {1250.5, "1250.5"}}) {
        parms.gridSpacing = spacing;
        const Texts labels = DrawOfSize(21000, 15000).TextsOn("Projected Graticule");
        EXPECT_EQ(labels.at(0), "0");
        EXPECT_EQ(labels.at(2), second);
        EXPECT_NE(labels.back(), "15000");
    }
    // A size beyond any usable interval must end in a warning, not in an endless loop or a huge
    // file.
    EXPECT_EQ(DrawOfSize(1e300, 1e300).On("Projected Graticule", "POLYLINE").size(), 0u);
    EXPECT_EQ(warnings.size(), 1u);
}

TEST_F(MapSheetTest, TellsTheGeodesyInItsBlock) {
    parms.title = "TITLE";
    parms.generalInfo = {{"Client", "Rød & Co"}, {"", "no label"}};
    parms.metric = false;
    parms.gridUnitName = "metre";
    // The datum's code 40000 does not appear in the block, while the other codes do, and the
    // domain in brackets is dropped from names in either spelling.
    parms.projectionSummary = {.crs = {23031, "ED50 / UTM zone 31N"},
                               .datum = {40000, "Own (GEOG2D domain) datum"},
                               .ellipsoid = {{7022, "International 1924"}, 6378388, 297},
                               .method = {9807, "Transverse Mercator"},
                               .parameters = {{{8806, "False easting"}, "500000 metre"}}};
    parms.transformations = {{{1133, "Shift"}, {9603, "Translations (geog2D domain)"}, {{{8605, "X"}, "-87 metre"}}}};
    // The outer frame is 22,000 wide and 24,000 high.
    const DxfDrawing sheet = DrawOfSize(18334, 20334);
    const auto texts = sheet.On("Info", "TEXT");
    EXPECT_TRUE(std::regex_match(texts.at(4).Text(), std::regex("\\d\\d [A-Z][a-z][a-z] \\d{4}")));
    // The literal is split because d is a hexadecimal digit and would otherwise become part of the
    // escape.
    EXPECT_EQ(Utils::JoinStrings(After(sheet.TextsOn("Info"), "TITLE", 3), "|"), "Client:|R\xF8"
                                                                                 "d & Co|no label");
    EXPECT_EQ(Utils::JoinStrings(After(sheet.TextsOn("Info"), "Version : ", 39), "|"),
              "CRS: 23031 ED50 / UTM zone 31N|Geodetic Datum|Datum:|Own |Spheroid:|7022 International 1924|"
              "Semi-major axis:|6378388.000|Inverse flattening:|297.000|Transformation:|1133 Shift|"
              "Method:|9603 Translations |X:|-87 metre|Map Projection|Projection:|9807 Transverse Mercator|"
              "Grid units:|metre|Grid to metric conv:|1.000000|False easting:|500000 metre|"
              "metre x 1000|0|1|2|3|4|5|Nautical Miles|0.00|0.50|1.00|1.50|2.00|2.50");
    // The outer frame lies a tenth of the shorter side outside the inner one, 1833, and the block
    // starts there, at 20167.
    const double blockLeft = 18334 + 1833;
    EXPECT_EQ(std::tuple(texts[0].X(), texts[0][40], texts[1][40], texts[4][40], texts[8][40]),
              std::tuple(blockLeft + 1600, 342, 171, 256, 133));
    EXPECT_NEAR(texts[2].X(), blockLeft + 1600 + 10000 / 3.5, 1e-5);
    EXPECT_EQ(texts.back().groups.at(7), "INFO");

    ExpectSoundDrawings(path);
    DXFFileReader reader;
    ASSERT_TRUE(reader.ReadFile(path));
    EXPECT_EQ(reader.texts.size(), texts.size() + sheet.On("Projected Graticule", "TEXT").size());
}

TEST_F(MapSheetTest, KeepsTheTextsOfARowApart) {
    parms.title = "A LONGER TITLE";
    parms.projectionSummary.parameters = {{{8805, "Scale factor at natural origin"}, "0.9996"}};
    parms.transformations = {{{1, "Shift"}, {9606, "Position Vector transformation of some length"}, {}}};
    for (const int position : {DxfMapParms::Side, DxfMapParms::Bottom}) {
        parms.infoPosition = position;
        const auto texts = DrawOfSize(6000, 9000).On("Info", "TEXT");
        for (const DxfEntity &text : texts) {
            // The letters of the usual fonts are wider than this.
            const double end = text.X() + 0.6 * text[40] * static_cast<double>(text.Text().size());
            // Texts of one row share exactly the same Y. At a height of 100, ten letters take at
            // least 600, so no other text of the row may start within that stretch.
            for (const DxfEntity &other : texts) {
                EXPECT_FALSE(other.Y() == text.Y() && other.X() > text.X() && other.X() < end) << text.Text();
            }
        }
    }
}

TEST_F(MapSheetTest, KeepsAnyNumberOfRowsInsideItsFrame) {
    for (const int position : {DxfMapParms::Side, DxfMapParms::Bottom, DxfMapParms::Automatic}) {
        for (const std::size_t rows : {0, 120}) {
            parms.infoPosition = position;
            parms.generalInfo.assign(rows, {"label", "value"});
            const DxfDrawing sheet = DrawOfSize(9000, 9000);
            const auto frames = sheet.On("Info", "POLYLINE");
            const Box map(frames.at(0)), whole(frames.at(1));
            // On this square sheet Automatic puts the block below the map, as Bottom does; only
            // Side makes the whole frame wider than the map's.
            EXPECT_EQ(whole.right > map.right, position == DxfMapParms::Side);
            auto texts = sheet.On("Info", "TEXT");
            // The footer comes last and lies below the whole frame, so it is taken off before the
            // remaining texts are checked to be inside.
            EXPECT_LT(texts.back().Y(), whole.bottom);
            texts.pop_back();
            for (const DxfEntity &text : texts) {
                EXPECT_TRUE(whole.Holds(text) && !map.Holds(text)) << text.Text();
            }
        }
    }
}

} // namespace
