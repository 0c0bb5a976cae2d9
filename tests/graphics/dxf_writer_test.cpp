/*
 * Checks the colour matching, the exact text that DXFFileWriter produces and what becomes of an
 * existing file when writing fails. One drawing goes through the writer and is then examined as
 * plain text, by GDAL and by DXFFileReader. Defaults act on the entities written after them, and
 * the target file appears only once Close succeeds.
 */
#include "foundation/text/string_utils.h"
#include "graphics/dxf/dxf_colour_table.h"
#include "graphics/dxf/dxf_file_reader.h"
#include "graphics/dxf/dxf_file_writer.h"
#include "tests/support/dxf_drawing.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"

namespace {

using namespace App;

TEST(DXFColourTable, FindsTheNearestColourWithTheLowestIndex) {
    const struct {
        unsigned red, green, blue;
        int index;
    } cases[] = {{0, 0, 0, 0},        {10, 10, 10, 0},   {255, 0, 0, 1},     {255, 255, 0, 2},
                 {0, 255, 0, 3},      {0, 255, 255, 4},  {0, 0, 255, 5},     {255, 0, 255, 6},
                 {255, 255, 255, 7},  {60, 60, 60, 8},   {128, 128, 128, 9}, {255, 170, 170, 11},
                 {189, 126, 126, 13}, {255, 63, 0, 20},  {104, 25, 0, 26},   {189, 189, 0, 52},
                 {0, 127, 255, 150},  {79, 53, 59, 249}, {51, 51, 51, 250},  {190, 190, 190, 254}};
    for (const auto &[red, green, blue, index] : cases) {
        // Red is in the lowest byte, green in the second and blue in the third, and the top bit
        // must not matter: 255, 63, 0 is passed as 0x80003FFF.
        EXPECT_EQ(DXFColourTable::NearestIndex(0x80000000 | blue << 16 | green << 8 | red), index);
    }
}

TEST(DXFFileWriter, WritesADrawingThatOthersRead) {
    TempFolder folder;
    DXFFileWriter writer;
    ASSERT_TRUE(writer.Open(folder.Path("map"), {}, {}));
    writer.WritePoint({"", -1, 1, 2, -0.0, 4});
    writer.SetDefaults({"PREPLOT", 250, "INFO"});
    // A polyline without vertices leaves no trace and uses up no number: the point before has 6 in
    // group 5 and the next polyline 7.
    writer.WritePolyline({});
    // Colour 0 goes to the polyline itself, while its vertices take the default 250. The height
    // -1e-9 rounds to zero and must lose its sign.
    writer.WritePolyline({"", 0, {{500000.1, -1234.5, 3}, {7, 8, -1e-9}}, 1, 2});
    // In a layer name the slash, the angle brackets and the Omega become underscores; in a text
    // the Omega becomes a question mark and each of the two line-end characters a space.
    writer.WriteText({"L12/A<é>Ω", 3, "two\r\nlines: é/Ω", 12, 45, DXF_Text::Top, DXF_Text::Right, 5, 6});
    writer.SetDefaults({"", 1, ""});
    writer.WriteCircle({"", -1, 9, 10, 11, 12});
    writer.UpdateViewport({-1e12, 0}, {0, 1e12});
    // The second call replaces the first. Its centre is 2000, 2250, its height 500 and its ratio
    // of width to height 2000 / 500 = 4, as the search below expects.
    writer.UpdateViewport({1000, 2000}, {3000, 2500});
    EXPECT_FALSE(std::filesystem::exists(folder.Path("map.dxf")));
    ASSERT_TRUE(writer.Close());

    const std::string text = Utils::ReplaceText(folder.Read("map.dxf"), "\r\n", "|");
    EXPECT_EQ(text.substr(text.find("ENTITIES")),
              "ENTITIES| 0|POINT| 8|STANDARD| 62|7| 5|6| 10|1.000000| 20|2.000000| 30|0.000000| 39|4.000000|"
              " 0|POLYLINE| 8|PREPLOT| 6|CONTINUOUS| 62|0| 70|0| 66|1| 5|7| 10|0.0| 20|0.0| 30|0.0|"
              " 40|1.000000| 41|2.000000|"
              " 0|VERTEX| 8|PREPLOT| 62|250| 5|8| 10|500000.100000| 20|-1234.500000| 30|3.000000|"
              " 40|1.000000| 41|2.000000|"
              " 0|VERTEX| 8|PREPLOT| 62|250| 5|9| 10|7.000000| 20|8.000000| 30|0.000000| 40|1.000000| 41|2.000000|"
              " 0|SEQEND| 5|10|"
              " 0|TEXT| 8|L12_A_\xE9__| 62|3| 73|3| 72|2| 5|11| 10|5.000000| 20|6.000000| 11|5.000000| 21|6.000000|"
              " 40|12| 1|two  lines: \xE9/?| 50|45.000000| 7|INFO|"
              " 0|CIRCLE| 8|0| 62|1| 5|12| 10|9.000000| 20|10.000000| 30|11.000000| 40|12.000000| 39|0.000000|"
              " 0|ENDSEC| 0|EOF|");
    for (const char *part : {" 21|1.0| 12|000002000.000| 22|000002250.000| 13|0.0|",
                             " 37|0.0| 40|000000500.000| 41|000000004.000| 42|50.0|", " 78|0| 0|ENDTAB| 0|TABLE|",
                             " 3|ARIAL.TTF| 4|| 0|ENDTAB|"}) {
        EXPECT_NE(text.find(part), text.npos) << part;
    }

    ExpectSoundDrawings(folder.Path("map.dxf"));
    const std::string gdal = OutputOf("ogrinfo -al " + folder.Path("map.dxf"));
    for (const char *part : {"Feature Count: 4", "POINT Z (1 2 0)", "(500000.1 -1234.5 3,7 8 0)", "L12_A_é__"}) {
        EXPECT_NE(gdal.find(part), gdal.npos) << part << "\n" << gdal;
    }
    DXFFileReader reader;
    ASSERT_TRUE(reader.ReadFile(folder.Path("map.dxf")));
    EXPECT_EQ(reader.lines, (std::vector<dxfline_struct>{{500000.1, -1234.5, 7, 8}}));
    EXPECT_EQ(reader.texts.at(0).text, "two  lines: é/?");
}

TEST(DXFFileWriter, LeavesTheOldDrawingUnlessTheNewOneIsComplete) {
    TempFolder folder;
    const std::string path = folder.Write("map.txt", "old");
    // A single circle can wait in a buffer until Close, while 10,000 can run out of space during
    // writing; both must make Close fail.
    for (const int circles : {1, 10000}) {
        const FullDisk full(100);
        DXFFileWriter writer;
        ASSERT_TRUE(writer.Open(path, {}, {}));
        for (int i = 0; i < circles; ++i) {
            writer.WriteCircle({});
        }
        writer.UpdateViewport({}, {1, 1});
        EXPECT_FALSE(writer.Close());
        EXPECT_TRUE(writer.ErrorText().starts_with(path + ": ")) << writer.ErrorText();
    }
    // Opening without closing must leave the old file alone as well.
    EXPECT_TRUE(DXFFileWriter().Open(path, {}, {}));
    EXPECT_EQ(folder.Read("map.txt"), "old");

    DXFFileWriter writer;
    // After a failed Open a further write must do no harm, and Close still reports failure.
    EXPECT_FALSE(writer.Open(folder.Path("missing/map.dxf"), {}, {}));
    writer.WritePoint({});
    EXPECT_FALSE(writer.Close());
}

} // namespace
