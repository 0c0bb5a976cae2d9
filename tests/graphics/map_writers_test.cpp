/*
 * Checks exported map output: a KML document, the projection text of a shapefile, and shapefiles
 * themselves. A file writer works in a temporary folder and is closed into a FileGroup. Close has
 * to succeed and Commit has to return an empty text before the result is read back, directly or
 * through GDAL. Projection text needs no file and is compared as a string.
 */
#include "foundation/files/file_group.h"
#include "foundation/text/string_utils.h"
#include "graphics/kml_writer.h"
#include "graphics/shapefiles/prj_writer.h"
#include "graphics/shapefiles/shape_file_writer.h"
#include "tests/support/command_output.h"
#include "tests/support/temp_folder.h"

namespace {

using namespace App;
using namespace App::Shapefiles;

TEST(KMLWriterTest, WritesTheDocument) {
    TempFolder folder;
    FileGroup group;
    KMLWriter writer(false);
    ASSERT_TRUE(writer.Open(folder.Path("a.kml"), false));
    // Latitude comes first here and longitude first in the file. The second point rounds to zero
    // twice, and neither -1e-10 nor -0.0 may leave a minus sign.
    const KMLPoint points[] = {{56.25, 3.5, -12.5}, {-1e-10, -179.5, -0.0}};
    // The \xE9 is é in Latin-1 and has to arrive as UTF-8; the line break becomes a blank.
    writer.WriteLinePlacemark("<A&B>", "caf\xE9\n1", points);
    ASSERT_TRUE(writer.Close(group) && group.Commit().empty());
    EXPECT_EQ(Utils::ReplaceText(folder.Read("a.kml"), "\r\n", "\n"), R"(<?xml version="1.0" encoding="UTF-8"?>
<kml xmlns="http://www.opengis.net/kml/2.2">
  <Document>
    <Placemark>
      <name>&lt;A&amp;B&gt;</name>
      <description>café 1</description>
      <LineString>
        <coordinates>3.50000000,56.25000000,-12.5 -179.50000000,0.00000000,0.0</coordinates>
      </LineString>
    </Placemark>
  </Document>
</kml>
)");
}

TEST(ProjectionTextTest, SaysOnlyWhatIsKnown) {
    Domain::ProjectionSummary crs;
    crs.crs.name = "\"Old\" grid";
    crs.method = {1, "New Method (B)"};
    crs.parameters = {{{8737, "Scale factor of bin grid"}, "1.5"}};
    crs.linearUnitFactor = 0.3048;
    const std::string before = R"(PROJCS["'Old' grid",GEOGCS["",DATUM["",SPHEROID["",0,0])";
    // The raw string needs the delimiter x because the text itself contains )" after the method
    // name. TOWGS84 belongs inside DATUM, so the text is split just before the bracket that closes
    // it.
    const std::string after = R"x(],PRIMEM["",0],UNIT["Degree",0.0174532925199433]],PROJECTION["new_method_(b)"],)x"
                              R"(PARAMETER["scale_factor_of_bin_grid",1.5],UNIT["Other_unit",0.3048]])";
    EXPECT_EQ(MakeProjectionText(crs, std::nullopt), before + after);
    // Rotations go in as radians and come out as arc seconds: 1e-6 * 206264.8 = 0.206265.
    EXPECT_EQ(MakeProjectionText(crs, Domain::Rot7Parms{-87, -0.0, 0, 1e-6, 0, 0, 1.2}),
              before + ",TOWGS84[-87,0,0,0.206265,0,0,1.2]" + after);
    EXPECT_TRUE(MakeProjectionText(crs, std::nullopt, true)
                    .starts_with("PROJCS\r\n[\r\n    \"'Old' grid\",\r\n    GEOGCS\r\n    [\r\n        \"\",\r\n"));
}

TEST(ShapeFileWriterTest, WidensColumnsForLaterValues) {
    constexpr int Count = 5000; // more than is buffered
    TempFolder folder;
    FileGroup group;
    ShapeFileWriter writer(folder.Path("a.shp"), ShapeKind::Point, ShapeDimension::XYZM);
    writer.CreateAttributeTable(AttributeLayout::P1Point);
    std::string expected = "Record,LineName,VesselID,SourceID,OtherID,SP,Easting,Northing,WaterDepth,DayofYear,Time\n";
    for (int i = 1; i <= Count; ++i) {
        DBRecordP1Point row;
        // The long name comes in row 4999, when thousands of rows have been written with a
        // narrower column.
        row.lineName = i == Count - 1 ? "a-name-of-20-letters" : "short";
        row.otherId = 2 * i;
        // -0.01 rounds to 0.0 without its sign, while a missing depth stays an empty field.
        row.waterDepth = i % 2 ? std::optional(-0.01) : std::nullopt;
        row.time = "01:02:03";
        ASSERT_TRUE(writer.WritePoint({}) && writer.WritePointRecord(row)) << writer.GetErrorText();
        expected += ',' + row.lineName + ",0,0," + std::to_string(2 * i) + ",0.000,0.0,0.0," + (i % 2 ? "0.0" : "") +
                    ",,01:02:03\n";
    }
    EXPECT_FALSE(writer.WritePolyline({}));
    ASSERT_TRUE(writer.Close(group) && group.Commit().empty());
    const std::string table =
        OutputOf("ogr2ogr -f CSV -lco STRING_QUOTING=IF_NEEDED /vsistdout/ " + folder.Path("a.shp"));
    EXPECT_TRUE(table == expected) << table.substr(0, 300) << table.substr(table.size() - 200);
}

TEST(ShapeFileWriterTest, FailsAtTheSizeLimit) {
    TempFolder folder;
    FileGroup group;
    ShapeFileWriter writer(folder.Path("a.shp"), ShapeKind::Polyline, ShapeDimension::XYZM, 1000);
    // With headers, ten points bring the file to about 500 bytes; twenty more would bring it past
    // 1200, over the limit of 1000.
    EXPECT_TRUE(writer.WritePolyline({{}, {10, shPoint_struct()}}));
    EXPECT_FALSE(writer.WritePolyline({{}, {20, shPoint_struct()}}));
    EXPECT_FALSE(writer.Close(group));
    EXPECT_NE(writer.GetErrorText().find("a.shp: a shapefile holds no more than"), std::string::npos);
    // Committing after the failed Close must not leave even a partial file.
    group.Commit();
    EXPECT_TRUE(std::filesystem::is_empty(folder.Path()));
}

} // namespace
