/*
 * Checks small value types on their own: coordinates, boxes, value ranges, window positions,
 * graphics file names and the cutting of sequence numbers out of line names. The tests share no
 * state, and the longer ones run through tables that put the failing input in the message.
 */
#include "foundation/app_types.h"
#include "tests/support/test_ui.h"

#include <climits>
#include <cmath>

#include <gtest/gtest.h>

using namespace App;

TEST(AppTypes, KnowsUnsetCoordinates) {
    Coord2D position;
    EXPECT_TRUE(position.IsValid());
    // One unset coordinate is enough to spoil the position, so X and Y are tried in turn.
    position.Set(NullValue, 0);
    EXPECT_TRUE(position.IsNull());
    position.Set(0, NullValue);
    EXPECT_FALSE(position.IsValid());
}

TEST(AppTypes, MovesBoxes) {
    BoundingBox box{1, 3, 10, 20};
    EXPECT_TRUE(box.IsValid());
    box.Offset(2, -10);
    EXPECT_EQ(box, (BoundingBox{3, 5, 0, 10}));
    // A box without width or height does not count as valid.
    EXPECT_FALSE((BoundingBox{1, 1, 0, 5}).IsValid());
    EXPECT_FALSE((BoundingBox{0, 5, 1, 1}).IsValid());
}

TEST(AppTypes, WidensRangesOnly) {
    SeriesStatValues values{true, 5, 1, 9, 2};
    // Just the low and high ends may move: 0 replaces 1, but 8 doesn't replace 9. A NAN end is
    // passed over while the other end is still merged, so 12 gets in.
    values.MergeRange({false, 7, 0, 8, 3});
    EXPECT_EQ(values, (SeriesStatValues{true, 5, 0, 9, 2}));
    values.MergeRange({false, 7, NAN, 12, 3});
    EXPECT_EQ(values, (SeriesStatValues{true, 5, 0, 12, 2}));
}

TEST(AppTypes, TellsWhetherAWindowIsOnTheScreen) {
    TestUi screen;
    // IsOnScreen is not handed a screen, so its size is fixed here.
    screen.screenWidth = 800;
    screen.screenHeight = 600;
    const struct {
        int top, left, height, width;
        bool onScreen, withSize;
    } cases[] = {
        {0, 0, 11, 11, true, true},       {599, 799, 100, 100, true, true}, {600, 0, 100, 100, false, false},
        {0, 800, 100, 100, false, false}, {-1, 0, 100, 100, false, false},  {0, -1, 100, 100, false, false},
        {0, 0, 10, 100, true, false},     {0, 0, 100, 10, true, false},     {9, 9, INT_MAX, INT_MAX, true, true},
    };
    // The top left corner decides, from 0 to 599 and 0 to 799, even if the rest hangs over the
    // edge. Asked with size, a window also needs more than 10 in both directions. INT_MAX as a
    // size must not overflow when the position is added.
    for (const auto &c : cases) {
        const WinParms window{c.top, c.left, c.height, c.width};
        EXPECT_EQ(window.IsOnScreen(false), c.onScreen) << c.top << " " << c.left;
        EXPECT_EQ(window.IsOnScreen(true), c.withSize) << c.top << " " << c.left << " " << c.height << " " << c.width;
    }
}

TEST(AppTypes, KnowsGraphicsFilesByTheirExtension) {
    const struct {
        const char *name;
        GraphicsFileType type;
        const char *typeName;
    } cases[] = {
        {"C:\\maps\\coast.dxf", GraphicsFileType::Dxf, "DXF"}, {"/maps/coast.Shp", GraphicsFileType::Shapefile, "SHP"},
        {"coast.CSV", GraphicsFileType::Csv, "CSV"},           {"coast.kml", GraphicsFileType::Unsupported, ""},
        {"maps.dxf/coast", GraphicsFileType::Unsupported, ""},
    };
    // Case is ignored, and a dot in a folder's name, as in "maps.dxf/coast", starts no extension.
    for (const auto &[name, type, typeName] : cases) {
        const GraphicsFileAttributes file(name);
        EXPECT_EQ(file.type, type) << name;
        EXPECT_EQ(file.TypeName(), typeName) << name;
        EXPECT_EQ(IsDXFFileName(name), file.IsDXF()) << name;
        EXPECT_EQ(IsShapefileName(name), file.IsShapefile()) << name;
    }
}

TEST(AppTypes, CutsSequenceNumbersOutOfLineNames) {
    const struct {
        SeqParms parms;
        const char *line, *field;
        int number;
    } cases[] = {
        {{}, "L1234567", "567", 567},         {{}, "AB", "AB", 0},
        {{5, 3, false}, "ABC", "", 0},        {{5, 3, false}, "L123 07", " 07", 7},
        {{2, 9, false}, "L0012", "0012", 12}, {{4, 3, true}, "Tromsø0071", "007", 7},
        {{1, 0, false}, "123", "", 0},        {{INT_MIN, 2, false}, "123", "12", 12},
    };
    // The parameters are start, length and whether to count from the end. Starts count from 1: {4,
    // 3, true} takes "007" from the last four characters "0071". A field is cut off at the end of
    // the line, a start before the line moves to its first character, and text without a number
    // gives 0.
    for (const auto &[parms, line, field, number] : cases) {
        EXPECT_EQ(parms.Extract(line), field) << line;
        EXPECT_EQ(parms.ExtractInt(line), number) << line;
    }
}

TEST(AppTypes, ComparesAllOfTheSequenceParameters) {
    SeqParms other;
    EXPECT_EQ(other, SeqParms(3, 3, true));
    other.fromTime = true;
    EXPECT_NE(other, SeqParms());
    // Reset first, so that the date is the one difference left.
    other = {};
    other.startDate = "01/01/2024";
    EXPECT_NE(other, SeqParms());
}
