/*
 * Checks that overlay files and coastlines come out at the right place on a projected map. Map
 * describes one target twice, in the program's own types and as PROJ text, so that converted
 * points can be held against those of gdaltransform. OverlayPlaceTest runs from a shapefile made
 * by GDAL through its .prj text and the converter to grid metres; the tests after it give short
 * texts straight to the .prj reader and the converter. CoastlinesTest draws land on a recording
 * canvas and compares it point by point with the polygons of the source file.
 */
#include "epsg/projections/projection.h"
#include "epsg/transformations/coordinate_transformation.h"
#include "foundation/app_constants.h"
#include "foundation/math/geometry.h"
#include "foundation/text/string_utils.h"
#include "graphics/coastlines.h"
#include "graphics/shapefiles/prj_names.h"
#include "graphics/shapefiles/prj_reader.h"
#include "tests/epsg/transformations/sample_transformations.h"
#include "tests/graphics/sample_graphics.h"
#include "tests/support/recording_canvas.h"

#include <algorithm>
#include <sstream>

namespace {

using namespace App;
using namespace App::Shapefiles;
namespace EPSG = Domain::EPSG;
using Utils::StrFormat;

const std::string OnWGS84 = "+ellps=WGS84 +towgs84=0,0,0";
const std::string OnED50 = "+ellps=intl +towgs84=-87,-98,-121";

// A Transverse Mercator map on WGS 84 or ED50.
struct Map {
    std::unique_ptr<EPSG::Projection> projection;
    std::unique_ptr<EPSG::CoordinateTransformation> fromWGS84;
    MapCRS crs;
    std::string projText;

    // The latitude of origin and the false origin are 0 and the scale is 1, as PROJ takes them for
    // tmerc by default, so projText needs to give only the meridian and the datum.
    Map(double meridian, bool onED50) {
        std::string errorText;
        Samples::ProjectedCRS grid(onED50 ? Samples::International1924 : Samples::WGS84, 9807,
                                   {{8801, 0}, {8802, meridian}, {8805, 1}, {8806, 0}, {8807, 0}});
        grid.datum.code = onED50 ? 6230 : 6326;
        projection = EPSG::CreateProjection(&grid.crs, errorText);
        if (onED50) {
            Samples::GeodeticCRS ed50(4230, Samples::International1924);
            Samples::GeodeticCRS wgs84(4326, Samples::WGS84);
            // The operation leads from ED50 to WGS 84, while the map needs the way from WGS 84. On
            // a WGS 84 map no transformation is created and the pointer stays null.
            const Samples::Operation shift(1133, 9603, ed50.crs, wgs84.crs, Samples::Translations(-87, -98, -121));
            fromWGS84 = EPSG::CreateCoordinateTransformation(&shift, true, errorText, "");
        }
        crs = MapCRS::Of(grid.crs.GetProjectionSummary(), projection.get(), fromWGS84.get());
        projText = StrFormat("+proj=tmerc +lon_0=%g ", meridian) + (onED50 ? OnED50 : OnWGS84);
    }
};

GraphicsFile Converted(const std::string &path, const MapCRS &map) {
    GraphicsFile file(path, 0, 0, true, {}, std::make_unique<EPSGGraphicsFileCoordConverter>(map));
    EXPECT_TRUE(file.Load());
    return file;
}

struct Case {
    std::string name;
    int crs;
    int base;
    double longitude;    ///< degrees in the base CRS
    double latitude;     ///< degrees in the base CRS
    std::string datum;   ///< for PROJ, with the shift that is expected
    std::string toWGS84; ///< put into the .prj file
    // Size of one unit of the base CRS. The CRS on the Paris meridian count in grads of 0.9
    // degrees, so latitude 47 is handed to GDAL as 47 / 0.9 = 52.222.
    double baseUnit = 1; ///< degrees
    // Set where the file names no shift and still no error is expected.
    bool isNearWGS84 = false;
};

void PrintTo(const Case &one, std::ostream *out) { *out << one.name; }

const Case Cases[] = {
    {"Utm", 32631, 4326, 2, 56, OnWGS84},
    {"Geographic", 4326, 4326, 2, 56, OnWGS84},
    {"Ed50", 23031, 4230, 2, 56, "+ellps=intl"},
    {"Ed50Geographic", 4230, 4230, 2, 56, "+ellps=intl"},
    {"Ed50WithShift", 23031, 4230, 2, 56, "+ellps=intl", "-89.5,-93.8,-123.1,0.1,-0.2,-0.156,1.2"},
    {"GaussKruger", 28406, 4284, 33, 56, "+ellps=krass", "24,-124,-82"},
    {"GreekGrid", 2100, 4121, 24, 38, "+ellps=GRS80"},
    {"LambertInFeet", 2263, 4269, -73.5, 40.5, "+ellps=GRS80", "", 1, true},
    {"LambertParis", 27572, 4807, 1, 47, "+ellps=clrk80ign +pm=paris", "-168,-60,320", 0.9},
    {"GradsParis", 4807, 4807, 1, 47, "+ellps=clrk80ign +pm=paris", "-168,-60,320", 0.9},
    {"Mercator", 3994, 4326, 170, -42, OnWGS84},
    {"SkewNaturalOrigin", 3168, 4751, 103, 5, "+a=6377295.664 +rf=300.8017"},
    {"SkewCentre", 29873, 4298, 114, 5, "+ellps=evrstSS", "-679,669,-48"},
    {"NorthPole", 3413, 4326, -20, 75, OnWGS84},
    {"SouthPole", 3031, 4326, 60, -68, OnWGS84},
    {"Albers", 3005, 4269, -128, 51, "+ellps=GRS80", "", 1, true},
    {"Azimuthal", 3035, 4258, 4, 55, "+ellps=GRS80", "", 1, true},
    {"Cassini", 2314, 4302, -61, 10.5, "+a=6378293.645208759 +rf=294.260676369261"},
    {"NewZealand", 27200, 4272, 174, -40, "+ellps=intl", "84,-22,209"},
};

class OverlayPlaceTest : public testing::TestWithParam<Case> {};

// Each case is placed on a WGS 84 and on an ED50 map, both with the central meridian at the line's
// first point. The expected position comes from PROJ with the shift the converter is to use: the
// one in the file, the map's own where the datums agree, or none.
TEST_P(OverlayPlaceTest, IsWhereProjPutsIt) {
    const Case &one = GetParam();
    const double x = one.longitude, y = one.latitude, unit = one.baseUnit;
    TempFolder folder;
    const std::string path = WriteWithGdal(
        folder, "a.shp",
        {StrFormat("LINESTRING(%.12f %.12f,%.12f %.12f)", x / unit, y / unit, (x + 0.5) / unit, (y + 0.25) / unit)},
        StrFormat("-s_srs EPSG:%d -t_srs EPSG:%d", one.base, one.crs));
    if (!one.toWGS84.empty()) {
        // The first bracket of the searched text closes DATUM, so the shift lands inside it, after
        // the spheroid: for GaussKruger "]],PRIMEM" becomes "],TOWGS84[24,-124,-82]],PRIMEM".
        folder.Write("a.prj",
                     Utils::ReplaceText(folder.Read("a.prj"), "],PRIMEM", ",TOWGS84[" + one.toWGS84 + "]],PRIMEM"));
    }
    for (const bool onED50 : {false, true}) {
        const Map map(x, onED50);
        const bool shiftKnown = one.datum == OnWGS84 || !one.toWGS84.empty();
        // True only for Ed50 and Ed50Geographic on the ED50 map, where the same shift on both
        // sides cancels out. On the WGS 84 map these files are placed unshifted and must report
        // one error. NewZealand has the same ellipsoid but brings its own shift.
        const bool onMapDatum = onED50 && !shiftKnown && one.datum == "+ellps=intl";
        const std::string datum = one.datum == OnWGS84 ? OnWGS84
                                  : onMapDatum         ? OnED50
                                               : one.datum + " +towgs84=" + (shiftKnown ? one.toWGS84 : "0,0,0");
        // The shell's printf repeats its format for each argument, which gives gdaltransform one
        // line per point. Degrees go in here, whatever unit the file's base CRS has.
        std::istringstream expected(OutputOf(StrFormat(
            "printf '%%s\\n' '%g %g' '%g %g' | gdaltransform -output_xy -s_srs '+proj=longlat %s' -t_srs '%s'", x, y,
            x + 0.5, y + 0.25, datum.c_str(), map.projText.c_str())));

        const GraphicsFile file = Converted(path, map.crs);
        EXPECT_EQ(file.GetErrors().size(), shiftKnown || onMapDatum || one.isNearWGS84 ? 0u : 1u)
            << file.GetErrorText();
        EXPECT_TRUE(!file.HasErrors() || file.GetErrorText().starts_with("The datum shift of")) << file.GetErrorText();
        ASSERT_EQ(file.ShapeReader->Polylines.at(0).points.size(), 2u);
        for (const shPoint_struct &point : file.ShapeReader->Polylines[0].points) {
            double easting = 0, northing = 0;
            ASSERT_TRUE(expected >> easting >> northing) << expected.str();
            EXPECT_LT(std::hypot(point.x - easting, point.y - northing), 0.01) << map.projText;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Crs, OverlayPlaceTest, testing::ValuesIn(Cases), testing::PrintToStringParamName());

// The comma inside the quoted spheroid name must not be taken for a separator, or the axis and the
// flattening would be read from the wrong places.
const std::string Ed50Text = R"(GEOGCS["ED50",DATUM["D_European_1950",SPHEROID["Hayford, 1909",6378388,297]],)"
                             R"(PRIMEM["Greenwich",0],UNIT["Degree",0.0174532925199433]])";

// A projection that cannot be used in full must make the converter refuse points, not pass grid
// values through as longitude and latitude. Cassini is accepted in a case above, but not with a
// scale factor; the Lambert text has one standard parallel and neither a second one nor a scale
// factor.
TEST(ProjectionFileTest, NeverTakesAGridForDegrees) {
    const std::string origin = R"(PARAMETER["false_easting",0],PARAMETER["false_northing",0],)"
                               R"(PARAMETER["central_meridian",3],PARAMETER["latitude_of_origin",50])";
    const std::pair<std::string, std::string> cases[] = {
        {R"(PROJECTION["Robinson"])", "Unknown projection \"Robinson\""},
        {R"(PROJECTION["Cassini"],PARAMETER["Scale_Factor",0.9],)" + origin, "Unknown projection \"Cassini\""},
        {R"(PROJECTION["Lambert_Conformal_Conic"],PARAMETER["Standard_Parallel_1",40],)" + origin, "Unknown"},
        {R"(PROJECTION["Transverse_Mercator"],)" + origin, "no value for \"Scale factor at natural origin\""},
        {"", ""},
    };
    for (const auto &[projection, reason] : cases) {
        // The braces are needed: with parentheses this would declare a function.
        EPSGGraphicsFileCoordConverter converter{MapCRS()};
        ReadProjectionText("PROJCS[\"grid\"," + Ed50Text + "," + projection + "]", converter);
        converter.Setup();
        double x = 1, y = 2;
        EXPECT_FALSE(converter.Ready || converter.Convert(x, y)) << projection;
        EXPECT_NE(converter.ErrorText.find(reason), std::string::npos) << converter.ErrorText;
    }
}

TEST(ProjectionFileTest, SaysWhatIsMissing) {
    // Each row swaps one part of the complete text and gives the problem it must raise. The last
    // row changes nothing: a text with only a geographic CRS ends at "No projection", which is no
    // obstacle to converting, as the test of an unknown map shift shows.
    const char *const cases[][3] = {
        {"GEOGCS", "geogcs", "No GEOGCS"},       {"DATUM", "X", "No datum"},
        {"SPHEROID", "X", "No spheroid"},        {"6378388", "20925600", "No semi-major axis"},
        {",297", ",0", "No inverse flattening"}, {"PRIMEM", "X", "No prime meridian"},
        {"ED50", "ED50", "No projection"},
    };
    for (const auto &[part, replacement, problem] : cases) {
        GraphicsFileCRS crs;
        EXPECT_EQ(ReadProjectionText(Utils::ReplaceText(Ed50Text, part, replacement), crs), problem);
    }
}

TEST(ProjectionFileTest, KnowsTheParametersOfEverySupportedMethod) {
    for (const int method : EPSG::SupportedProjectionMethodCodes()) {
        EXPECT_GE(GetMethodParameters(method).size(), 4u) << method;
    }
    EXPECT_EQ(GetMethodCode("oblique_stereographic"), 9809);
    EXPECT_EQ(GetParameterCode(9830, "central_meridian"), 8833);
}

// As .prj files, the EPSG dataset and headers write them.
TEST(OverlayShiftTest, KnowsWhichDatumsLieNearWGS84) {
    for (const char *const name :
         {"D_ETRS_1989", "European_Terrestrial_Reference_System_1989",
          "European Terrestrial Reference System 1989 ensemble", "D_RGF_1993", "Reseau Geodesique Francais 1993 v1",
          "D_SIRGAS_2000", "D_GDA_1994", "D_North_American_1983"}) {
        EXPECT_TRUE(IsNearWGS84DatumName(name)) << name;
    }
    // North American 1983 is near and 1927 is not, so the year in a name counts.
    for (const char *const name : {"D_European_1950", "D_North_American_1927", "D_OSGB_1936", "D_WGS_1972", ""}) {
        EXPECT_FALSE(IsNearWGS84DatumName(name)) << name;
    }
}

// The file names a shift but the map has no transformation, so the point must come back as 2, 56.
// A map with the file's own semi-major axis, 6378388, raises no error; with 6378245 the ellipsoids
// differ and it does.
TEST(OverlayShiftTest, ShiftsNothingWhereTheShiftOfTheMapIsUnknown) {
    for (const double axis : {6378388.0, 6378245.0}) {
        EPSGGraphicsFileCoordConverter converter({nullptr, nullptr, false, axis, 297, 0});
        ReadProjectionText(Utils::ReplaceText(Ed50Text, "297]", "297],TOWGS84[-87,-98,-121,0,0,0,0]"), converter);
        converter.Setup();
        double x = 2, y = 56;
        EXPECT_TRUE(converter.Convert(x, y));
        EXPECT_NEAR(std::hypot(x - 2, y - 56), 0, 1e-12);
        EXPECT_EQ(converter.ErrorText.empty(), axis == 6378388) << converter.ErrorText;
    }
}

// Points on an edge count as inside, and a ring within another does not cut a hole.
template <class Point> bool IsInside(Point point, const std::vector<std::vector<Point>> &rings) {
    return std::ranges::any_of(
        rings, [&](const auto &ring) { return Utils::PointInPolygon(point, ring) != Utils::PointPlace::Outside; });
}

// The four values are west, east, south and north in degrees; west is greater than east where the
// area crosses the 180th meridian.
class CoastlinesTest : public testing::TestWithParam<std::array<double, 4>> {};

TEST_P(CoastlinesTest, DrawsLandWhereTheFileHasIt) {
    const std::string crude = "/usr/share/cartopy/data/shapefiles/gshhs/c/GSHHS_c_L1.";
    TempFolder folder;
    std::filesystem::create_directory(folder.Path("Maps"));
    // The crude outlines take the file name that is looked for when no resolution is given, so
    // program and test work from the same points.
    for (const std::string extension : {"shp", "shx"}) {
        std::filesystem::copy(crude + extension, folder.Path("Maps/GSHHS_i_L1." + extension));
    }
    const auto [west, east, south, north] = GetParam();
    // From 172 to -170 the width is -170 + 360 - 172 = 18 and the meridian 181, so longitudes run
    // on past 180 instead of jumping.
    const double width = east > west ? east - west : east + 360 - west;
    const Map map(west + width / 2, false);
    std::string errorText;
    const auto file = Coastlines::LoadCoastlines(
        {.databasesFolder = folder.Path(), .map = map.crs, .limits = {west, east, south, north}, .addBoundary = true},
        errorText);
    EXPECT_EQ(errorText, "");
    RecordingCanvas canvas;
    // One pixel is 1000 m, with easting -2,000,000 at the left and northing 0 at the bottom of
    // 9000 pixels. Easting 0 and northing 6,000,000 thus lie at 2000, 3000, as the formula in the
    // loop below has it.
    file->Draw(canvas, {-2e6, 0, 1e-3, 1e-3, 0, 0, 4000, 9000});
    EXPECT_EQ(canvas.Of(RecordingCanvas::Kind::Polyline).size(), 1u);
    std::vector<std::vector<Gui::PixelPoint>> drawn;
    for (const auto &figure : canvas.Of(RecordingCanvas::Kind::Polygon)) {
        drawn.push_back(figure.points);
    }

    ShapeFileReader world(crude + "shp", {east > west ? west : -180, east > west ? east : 180, south, north});
    ASSERT_TRUE(world.Read());
    std::vector<std::vector<shPoint_struct>> rings;
    for (const shPolygon_struct &polygon : world.Polygons) {
        rings.push_back(polygon.points);
    }
    const auto isLand = [&](double x, double y) {
        return IsInside<shPoint_struct>({std::remainder(x, 360), y}, rings);
    };

    int counts[2] = {};
    for (double x = west + 0.3; x < west + width; x += 1.3) {
        for (double y = south + 0.1; y < north; y += 1.3) {
            const bool land = isLand(x, y);
            double easting = 0, northing = 0;
            // Points close to a coast are left out: an edge that is straight in degrees is not
            // quite straight on the map, so the two answers may differ there.
            if (land == isLand(x + 0.03, y + 0.03) && land == isLand(x - 0.03, y - 0.03)) {
                ASSERT_TRUE(map.projection->GeographicToGrid(y * DegToRad, x * DegToRad, easting, northing));
                EXPECT_EQ(IsInside<Gui::PixelPoint>({easting / 1000 + 2000, 9000 - northing / 1000}, drawn), land)
                    << x << " " << y;
                ++counts[land];
            }
        }
    }
    // Without this, an area with hardly any land or sea in the sample would pass and prove little.
    EXPECT_GT(std::min(counts[0], counts[1]), 15);
}

INSTANTIATE_TEST_SUITE_P(Seas, CoastlinesTest,
                         testing::Values(std::array{-5.0, 10.0, 50.0, 62.0}, std::array{-99.0, -81.0, 18.0, 31.0},
                                         std::array{172.0, -170.0, 61.0, 70.0}));

TEST(CoastlinesFileTest, SaysWhichFileIsMissing) {
    TempFolder folder;
    std::string errorText;
    // An object comes back even though the file is missing, so a caller must look at the error
    // text, not for a null pointer.
    EXPECT_NE(Coastlines::LoadCoastlines({.databasesFolder = folder.Path(), .resolution = 2}, errorText), nullptr);
    EXPECT_EQ(errorText, "The coastline file GSHHS_f_L1.shp is missing in the folder " + folder.Path("Maps") + "\n");
}

} // namespace
