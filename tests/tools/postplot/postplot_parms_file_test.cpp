/*
 * Checks that a set of plot parameters and node attributes survives being written to ini settings
 * and read back. Write replaces what the settings held, and Read fills both of its output
 * arguments and returns an empty text on success or a message on failure. The tests cover a large
 * set, a file in an older form and a count of nodes that can't be true.
 */
#include "foundation/ini/ini_settings.h"
#include "tests/support/temp_folder.h"
#include "tests/tools/postplot/unusual_parms.h"
#include "tools/postplot/postplot_parms_file.h"

#include <gtest/gtest.h>

using namespace Domain;

TEST(PostPlotParmsFile, KeepsEveryFieldAndThousandsOfNodes) {
    PostPlotParms parms = UnusualParms();
    // Must equal the number of nodes, as that is what comes back after reading. The second write
    // below shows it: default parameters with one node return with NumRecs 1.
    parms.NumRecs = 6000;
    parms.OutputMap = false;
    std::vector<NodePlotParm> nodes;
    for (int receiver = 0; receiver < 6000; ++receiver) {
        nodes.emplace_back("R" + std::to_string(receiver), NodeType::Receiver);
    }
    // The reference stays valid because no node is added after this point.
    NodePlotParm &odd = nodes[4711];
    odd.ConvertToCMP();
    odd.SetColour(0x0000FF);
    odd.Symbol = PlotSymbol::Cross;
    odd.SymbolSize = 3;
    odd.LabelSize = 4.5;
    odd.LabelPos = LabelPosition::Right;
    odd.LabelInt = 10;
    odd.Layer = PlotLayer::Neither;
    odd.UserLayer = true;
    odd.UserLayerString = "mine";

    App::IniSettings file(std::vector<std::string>{"[P12DXF_Parms]", "ProjectName=of an earlier version"});
    PostPlotParmsFile::Write(file, parms, nodes);
    PostPlotParms readParms;
    std::vector<NodePlotParm> readNodes;
    ASSERT_EQ(PostPlotParmsFile::Read(file, readParms, readNodes), "");
    EXPECT_EQ(readParms, parms);
    EXPECT_TRUE(readNodes == nodes);

    // Nothing is left of what was there, however often it is written.
    PostPlotParmsFile::Write(file, {}, {odd});
    ASSERT_EQ(PostPlotParmsFile::Read(file, readParms, readNodes), "");
    EXPECT_EQ(readParms, PostPlotParms{.NumRecs = 1});
    EXPECT_EQ(readNodes, std::vector{odd});
    const std::vector<std::string> lines = file.Lines();
    // The 6000 nodes of the first write would take thousands of lines, so fewer than 80 shows that
    // their sections are gone.
    EXPECT_LT(lines.size(), 80U);
    App::IniSettings again(lines);
    PostPlotParmsFile::Write(again, {}, {odd});
    // Writing the same set over its own lines must change nothing, neither the content nor the
    // order.
    EXPECT_EQ(again.Lines(), lines);
}

TEST(PostPlotParmsFile, ReadsTheOlderForm) {
    const TempFolder folder;
    const App::IniSettings file(
        folder.Write("old.pdx", "[P12DXF_Parms]\r\nDXF_File=C:\\maps\\north.dxf\r\nOutputFolder=<<out>>\r\n"
                                "LineLabelSize=12.7\r\nGridSpacing=\r\nKMLZipped=0\r\nNumRecs=2\r\n"
                                "[MapInfo]\r\nMapInfo_0_0=Client\r\nMapInfo_2_1=B\r\nMapInfo_11_0=beyond\r\n"
                                "[NodePlotParmNumber_0]\r\nNodeName=V1\r\nSymbol=2\r\nColour=255\r\n"));
    PostPlotParms parms;
    std::vector<NodePlotParm> nodes;
    ASSERT_EQ(PostPlotParmsFile::Read(file, parms, nodes), "");
    // The path in DXF_File becomes the root name without ".dxf", <<out>> loses its brackets, 12.7
    // is cut to 12 and the empty GridSpacing leaves the default. Map texts are numbered by row and
    // column: row 1 is absent, so row 2 moves up to second place, and row 11 is dropped.
    EXPECT_EQ(parms, (PostPlotParms{.OutputFolder = "out",
                                    .OutputFileRootName = "C:\\maps\\north",
                                    .LineLabelSize = 12,
                                    .MapInfo = {{"Client", ""}, {"", "B"}},
                                    .NumRecs = 2,
                                    .KMLZipped = false}));
    // NumRecs decides the number of nodes. Node 1 has no section of its own and is still created,
    // with preset values.
    ASSERT_EQ(nodes.size(), 2U);
    EXPECT_EQ(nodes[0].Symbol, PlotSymbol::Triangle);
    EXPECT_EQ(nodes[0].DXFColour, 1); // red
    EXPECT_EQ(nodes[1].Colour, 2U);
}

TEST(PostPlotParmsFile, ClaimsOfMoreNodesThanAFileCanHoldChangeNothing) {
    PostPlotParms parms{.CrsCode = 7};
    std::vector<NodePlotParm> nodes(3);
    // The number fits in a signed 32-bit integer, so it can be read as such. It is the count that
    // must be refused, before memory is reserved for it.
    const App::IniSettings file(std::vector<std::string>{"[P12DXF_Parms]", "NumRecs=2000000000"});
    EXPECT_NE(PostPlotParmsFile::Read(file, parms, nodes), "");
    // The 7 and the three nodes were there before the call. Read must have left both arguments
    // alone when it failed.
    EXPECT_EQ(parms.CrsCode, 7);
    EXPECT_EQ(nodes.size(), 3U);
}
