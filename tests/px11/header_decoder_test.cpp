/*
 * Feeds a decoder six records one by one and checks that they are judged by what came before them:
 * the revision by the identification record, the CRS name by the records read so far. Finish ends
 * the input before the results are read.
 */
#include "px11/entities/entities_crs.h"
#include "px11/header_decoder.h"

#include <gtest/gtest.h>

using namespace Domain;

TEST(Px11HeaderDecoder, FollowsTheFilesRevisionAndNamesTheCRSOfARecord) {
    Px11HeaderDecoder decoded;
    // Add gets 11 for the first line, so the second datum, fourth in the list, has line number 14.
    int number = 10;
    for (const char *line :
         {"IOGP,IOGP P1,1,2.0,1,2024:05:01,10:00:00,L1001.p111,Test Maker", "HC,1,4,7,Vertical Datum,3,,Too early",
          "HC,1,3,0,CRS Number/EPSG Code/Name/Source,3,,Chart depth,,,,", "HC,1,4,7,Vertical Datum,3,,Chart datum",
          "HC,0,8,0,Preplot Producer,Only in 2.0", "HX"}) {
        decoded.Add(line, ++number);
    }
    decoded.Finish();

    EXPECT_EQ(decoded.Revision(), Px11Revision::Version20);
    std::vector<bool> hasMessages;
    for (const auto &line : decoded.lines) {
        hasMessages.push_back(!line.messages.empty());
    }
    // The second record refers to CRS 3 before it is named, and the bare HX is rejected. The 2.0
    // record passes because the file is of that revision.
    EXPECT_EQ(hasMessages, (std::vector{false, true, false, false, false, true}));
    const auto &datums = decoded.header.All<Px11::HC_VerticalDatumDetails>();
    ASSERT_EQ(datums.size(), 2U);
    EXPECT_EQ(datums[0].ContextCRSName, "");
    EXPECT_EQ(datums[1].ContextCRSName, "Chart depth");
    EXPECT_EQ(datums[1].ContextCRSNumber, 3);
    EXPECT_EQ(datums[1].LineNumber, 14);
}
