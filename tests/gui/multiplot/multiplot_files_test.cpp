/*
 * Checks the files a multiplot reads and writes: plot attributes, palettes, window parameters and
 * CSV exports. Most tests start from TwoPlots, two small plots with a gap and awkward names, and
 * compare the files with exact bytes or read them back. Damaged, short and missing input is part
 * of the checks, as are writes that stop halfway. The files are made in a temporary folder that
 * belongs to the test.
 */
#include "foundation/ini/ini_settings.h"
#include "gui/multiplot/csv_export.h"
#include "gui/multiplot/parms_file.h"
#include "gui/multiplot/plot_attributes.h"
#include "tests/gui/multiplot/demo_plots.h"
#include "tests/support/command_output.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"

#include <QRect>
#include <gtest/gtest.h>

using namespace Gui;
using namespace std::string_literals;

namespace {

MultiplotData TwoPlots() {
    auto parms =
        DemoPlots::Line("", 2, {"A", "B, \"b\""}, 3, [](int, int series, int point) { return 100 * series + point; });
    // The blanks, the comma and the quotes are there to test trimming and quoting. The attribute
    // files know these plots without the "L1" in front, as "Gun, port" and "Buoy".
    parms.plot_names = {" L1 Gun, port ", "L1 Buoy"};
    // Two kinds of gap in the first plot: this one is a missing value in series A alone, while
    // state 2 of the last point blanks both series there.
    parms.y_values[0][0][1] = App::NullValue;
    parms.point_status = {{3, 4, 2}};
    MultiplotData data(std::move(parms));
    PlotAttributesManager(data).Load("");
    return data;
}

// 116 bytes: a name padded with zeros to 64, then 52 bytes of numbers. The s suffix covers the
// joined literals and keeps their zero bytes, which a plain literal would end at.
const std::string BuoyRecord = "Buoy" + std::string(60, '\0') +
                               "\3\0\0\0"                                     // Min/max value
                               "\0\0\x80\xBF\0\0\0\x40\0\0\x20\x41\0\0\0\x3F" // -1, 2, 10, 0.5
                               "\7\0\0\0\2\0\0\0\1\0\0\0\xFF\xFF\xFF\xFF\0\0\0\0"
                               "\1\0\0\0\0\0\0\0\0\0\0\0"s;

TEST(PlotAttributes, AreReadByNameAndWrittenBackAmongTheOthers) {
    const TempFolder folder;
    // "Ship" is as long as "Buoy", so the record keeps its layout but belongs to no plot here.
    const std::string other = "Ship" + BuoyRecord.substr(4);
    const std::string path = folder.Write("plots.att", other + BuoyRecord);
    MultiplotData data = TwoPlots();
    ASSERT_TRUE(PlotAttributesManager(data).Load(path));
    EXPECT_EQ(data.plots[1].attributes, (single_plot_attribute_struct{{3, -1, 2, 10, 0.5, 7}, -1, {1, 0}, {0}}));
    EXPECT_EQ(data.overlay_lists[1], std::vector{0});
    EXPECT_EQ(data.plots[0].attributes, (single_plot_attribute_struct{{2, 0, 1000, 10, 10}, -1, {0}, {}}));

    PlotAttributesManager(data).Save(path);
    const std::string bytes = folder.Read("plots.att");
    // The record of the first plot is 8 bytes shorter, as it lists one index instead of three, at
    // 4 bytes each.
    EXPECT_EQ(bytes.size(), 116u + 108 + 116);
    EXPECT_TRUE(bytes.starts_with(BuoyRecord + "Gun, port"));
    // A record that no plot here claims has to survive the saving unchanged; it moves to the end.
    EXPECT_TRUE(bytes.ends_with(other));
}

TEST(PlotAttributes, ACutOrDamagedFileLeavesOnlyIndexesThatFit) {
    const TempFolder folder;
    for (std::size_t at = 0; at < BuoyRecord.size(); ++at) {
        MultiplotData data = TwoPlots();
        // Tries each length from 0 to 115 bytes. Even with one byte missing, the record must not
        // be taken, so the default maximum of 1000 stays.
        PlotAttributesManager(data).Load(folder.Write("cut", BuoyRecord.substr(0, at)));
        EXPECT_EQ(data.plots[1].attributes.scale.scale_max, 1000) << at;
        for (const char byte : {'\5', '\x7F', '\xFF'}) {
            // The extra bytes give a damaged count something to read, so a count that is too large
            // can't be caught merely by the end of the file.
            std::string damaged = BuoyRecord + std::string(300, '\1');
            damaged[at] = byte;
            PlotAttributesManager(data).Load(folder.Write("damaged", damaged));
            const single_plot_attribute_struct &read = data.plots[1].attributes;
            // There are two plots and two series, so 0 and 1 are the valid indexes for overlays
            // and series alike.
            const auto fits = [](int index) { return index == 0 || index == 1; };
            EXPECT_TRUE(std::ranges::all_of(read.series, fits) && std::ranges::all_of(read.overlays, fits)) << at;
            EXPECT_TRUE(read.scale.scale_mode >= 0 && read.scale.scale_mode <= 4) << at;
        }
    }
}

TEST(MultiplotPalette, HasSixteenColoursWithTheCursorBeforeTheNominal) {
    const TempFolder folder;
    std::string error;
    ASSERT_TRUE(MultiplotPalette(true).Save(folder.Path("a.pal"), error));
    const std::string bytes =
        "\0\xFF\0\0\0\xFF\xFF\0\xFF\xFF\0\0\xFF\0\xFF\0\xFF\0\0\0\0\0\xFF\0\0\x80\0\0\x80\x80\x80\0"
        "\xFF\xA5\0\0\xEE\x82\xEE\0"
        "\xFF\0\0\0\xFF\xFF\xFF\0\x80\x80\x80\0\xFF\0\0\0\x80\x80\x80\0\0\0\0\0"s;
    EXPECT_EQ(folder.Read("a.pal"), bytes);

    MultiplotPalette palette;
    EXPECT_FALSE(palette.Load(folder.Path("none.pal")));
    // Seven bytes are one whole colour of four bytes and three of the next. A short file still
    // loads, and both colours have to come out right.
    ASSERT_TRUE(palette.Load(folder.Write("short.pal", bytes.substr(0, 7))));
    EXPECT_EQ(palette.series[0], 0x00FF00u);
    EXPECT_EQ(palette.series[1], 0x00FFFFu);
    ASSERT_TRUE(palette.Load(folder.Path("a.pal")));
    EXPECT_EQ(palette, MultiplotPalette(true));
}

TEST(MultiplotParmsFile, GivesDefaultsMendsValuesAndKeepsOtherSections) {
    const TempFolder folder;
    const QRect workArea(0, 0, 1920, 1000);
    // The folder "new" doesn't exist, so what comes back are the defaults. Top 150 and height 850
    // just fill the work area's 1000.
    multiplot_parms_struct parms{.parms_file = folder.Path("new/multiplt.prm")};
    LoadMultiplotParms(parms, workArea);
    EXPECT_EQ(parms.window, (App::WinParms{150, 0, 850, 1920}));
    EXPECT_EQ(parms.hotkeys, (std::array{'q', 'a', 'z', 'u'}));
    EXPECT_TRUE(parms.list_showing && parms.num_visible_plots == 4 && parms.dpoly_order == 5);

    parms.parms_file = folder.Write("a.ini", "[Other]\nKey=1\n[MULTIPLOT]\nWindow_Top=5000\nWindow_Width=50\n"
                                             "Window_Height=3000\nHOTKEYS=xy\nDPolyOrder=0\n");
    LoadMultiplotParms(parms, workArea);
    // Top 5000 becomes 750, height 3000 the work area's 1000, and width 50 grows to 480.
    EXPECT_EQ(parms.window, (App::WinParms{750, 0, 1000, 480}));
    // Two of the first three keys are given, so the third is left without one; the fourth keeps
    // its default.
    EXPECT_EQ(parms.hotkeys, (std::array{'x', 'y', '\0', 'u'}));
    SaveMultiplotParms(parms);
    const App::IniSettings file(parms.parms_file);
    // The mended order 5 is written back in place of the 0 that was read.
    EXPECT_EQ(file.ReadString("MULTIPLOT", "HotKeys") + file.ReadString("MULTIPLOT", "DPolyOrder"), "xy5");
    EXPECT_EQ(file.ReadInteger("Other", "Key", 0), 1);
}

TEST(CsvExport, QuotesNamesAndLeavesGapsEmpty) {
    const TempFolder folder;
    const MultiplotData data = TwoPlots();
    CsvExport({data}, {0}, true, folder.Path("a.csv")).RunToEnd();
    EXPECT_EQ(
        OutputOf("python3 -c \"import csv,sys; [print('|'.join(row)) for row in csv.reader(open(sys.argv[1]))]\" " +
                 folder.Path("a.csv")),
        "Plot Name|SP|Time|A|B, \"b\"\n"
        "L1 Gun, port|1001|36000.0|0.0000|100.0000\n"
        "L1 Gun, port|1002|36010.0||101.0000\n"
        "L1 Gun, port|1003|36020.0\n");
    // Values grow by 1 in 10 seconds, a rate of 0.1. The first point has none before it to compare
    // with, and its row ends after the shot number.
    CsvExport({data, {.derived = {.roc = true}}}, {1}, false, folder.Path("a.csv")).RunToEnd();
    EXPECT_TRUE(folder.Read("a.csv").starts_with("Plot Name,SP,ROC A,\"ROC B, \"\"b\"\"\"\r\n"));
    EXPECT_TRUE(folder.Read("a.csv").ends_with("\r\nL1 Buoy,1001\r\nL1 Buoy,1002,0.100000,0.100000\r\n"
                                               "L1 Buoy,1003,0.100000,0.100000\r\n"));
}

TEST(CsvExport, AStopOrAFullDiskLeavesTheOldFile) {
    const TempFolder folder;
    const MultiplotData data = TwoPlots();
    CsvExport stopped({data}, {0, 1}, true, folder.Write("a.csv", "old"));
    // Ends after a single step, before the export is complete, so the old file must not be
    // replaced.
    stopped.Begin();
    stopped.Step();
    stopped.End();
    CsvExport failing({data}, {0, 1}, true, folder.Path("a.csv"));
    {
        // The block limits the full disk to the export; the checks below run with room again.
        const FullDisk full(50);
        failing.RunToEnd();
    }
    EXPECT_TRUE(failing.HasErrors());
    EXPECT_EQ(folder.Read("a.csv"), "old");
}

} // namespace
