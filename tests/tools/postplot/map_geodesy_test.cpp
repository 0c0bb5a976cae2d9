/*
 * Checks that the projection text written for a CRS puts a point where the program itself puts it.
 * Each place is projected to its grid, and the grid point is brought to WGS84 as the reference.
 * The text then goes through the program's own reader and, in a shapefile, through ogr2ogr, and
 * both must come within a centimetre.
 */
#include "epsg/epsg_paths.h"
#include "epsg/import/reference_import.h"
#include "epsg/projections/projection.h"
#include "epsg/transformations/custom_concatenated_operation.h"
#include "foundation/app_constants.h"
#include "foundation/files/file_group.h"
#include "foundation/text/number_text.h"
#include "graphics/epsg_coord_converter.h"
#include "graphics/shapefiles/prj_reader.h"
#include "graphics/shapefiles/prj_writer.h"
#include "graphics/shapefiles/shape_file_writer.h"
#include "tests/support/temp_folder.h"
#include "tests/tools/postplot/gis_features.h"
#include "tests/tools/postplot/postplot_run.h"

#include <cmath>

namespace {

using namespace Domain;
using namespace App::Shapefiles;

struct Place {
    // Compared with the method that the dataset gives for `crs`, so a row that doesn't test what
    // it claims fails.
    int method;
    int crs;
    double longitude; // degrees in the base CRS
    double latitude;  // degrees in the base CRS
};
using Places = std::vector<Place>;

// Also names the test, through PrintToStringParamName. The portions must therefore begin with
// different methods, now 9801, 9807, 9811 and 9822, and must not be empty.
void PrintTo(const Places &places, std::ostream *out) { *out << places.front().method; }

// In portions, since each needs the dataset and each place a start of GDAL.
const Places AllPlaces[] = {
    {{9801, 27572, 1, 47},
     {9802, 2263, -73.5, 40.5},
     {9804, 3002, 118, -4},
     {9805, 3994, 170, -42},
     {9806, 2314, -61, 10.5}},
    {{9807, 23031, 2, 56}, {9807, 27700, -1, 55}, {9808, 2053, 28.5, -26}, {9809, 28992, 4, 53}, {9810, 5041, 30, 85}},
    {{9811, 27200, 174, -40}, {9812, 3376, 114, 5}, {9815, 29873, 114, 5}, {9818, 5880, -40, -22}, {9820, 3035, 4, 55}},
    {{9822, 3005, -128, 51}, {9829, 3413, -20, 75}, {9829, 3031, 60, -68}, {9830, 2985, 140, -66.6}},
};

class MapGeodesyTest : public testing::TestWithParam<Places> {
  protected:
    // Runs once per portion. The import has to be finished before the database is opened from its
    // files.
    MapGeodesyTest() {
        EPSG::ReferenceImport(folder.Path()).RunToEnd();
        database = EPSG::EPSG_DB::NewReferenceDB(EPSG::ReferenceDbPath(folder.Path()), folder.Path());
    }

    // Declared before the database, so it's destroyed after it and the files stay there while it's
    // open.
    TempFolder folder;
    std::unique_ptr<EPSG::EPSG_DB> database;
};

TEST_P(MapGeodesyTest, ProjectionFileSaysWhereThePointsAre) {
    for (const Place &place : GetParam()) {
        SCOPED_TRACE(place.crs);
        const auto geodesy = GeodesyOf(database.get(), place.crs);
        ASSERT_TRUE(geodesy && geodesy->projection);
        ASSERT_EQ(geodesy->summary.method.code, place.method);
        shPoint_struct point;
        ASSERT_TRUE(geodesy->projection->GeographicToGrid(place.latitude * App::DegToRad,
                                                          place.longitude * App::DegToRad, point.x, point.y));
        // These start as grid x and y, and ToWGS84 replaces them in place; only after the next
        // line do they hold degrees.
        double latitude = point.x, longitude = point.y;
        geodesy->ToWGS84({&latitude, 1}, {&longitude, 1});
        // Takes a degree of latitude as 111,200 m and shortens one of longitude by the cosine, to
        // half of that at 60 degrees. The limit of 0.01 m is about 0.00000009 degrees.
        const auto metresOff = [&](double x, double y) {
            return 111'200 * std::hypot((x - longitude) * std::cos(latitude * App::DegToRad), y - latitude);
        };
        const std::string text = MakeProjectionText(geodesy->summary, geodesy->datumShift);

        App::EPSGGraphicsFileCoordConverter converter{App::MapCRS()};
        // The reader fills the converter and returns an error text, empty on success. Setup needs
        // what was read and comes after it.
        EXPECT_EQ(ReadProjectionText(text, converter), "");
        converter.Setup();
        double x = point.x, y = point.y;
        ASSERT_TRUE(converter.Convert(x, y)) << converter.ErrorText;
        EXPECT_LT(metresOff(x, y), 0.01) << text;

        if (place.method != 9830) { // PROJ lacks it
            App::FileGroup group;
            // The same file is written anew for each place, with one point and one record. It must
            // be complete before ogr2ogr opens it.
            ShapeFileWriter writer(folder.Path("a.shp"), ShapeKind::Point, ShapeDimension::XY);
            ASSERT_TRUE(writer.WriteProjectionFile(text) && writer.WritePoint(point) &&
                        writer.CreateAttributeTable(AttributeLayout::P1Point) && writer.WritePointRecord({}) &&
                        writer.Close(group) && group.Commit().empty());
            // Where GDAL recognises a CRS of the dataset, it would choose a shift of its own.
            const std::string table =
                OutputOf("USE_OSR_FIND_MATCHES=NO ogr2ogr -f CSV -lco GEOMETRY=AS_XY -t_srs EPSG:4326 /vsistdout/ " +
                         folder.Path("a.shp"));
            // %*s skips the header row, which has no blanks, and isn't counted, so 2 means that
            // both coordinates were read.
            ASSERT_EQ(std::sscanf(table.c_str(), "%*s %lf,%lf", &x, &y), 2) << table;
            EXPECT_LT(metresOff(x, y), 0.01) << text;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(From, MapGeodesyTest, testing::ValuesIn(AllPlaces), testing::PrintToStringParamName());

} // namespace
