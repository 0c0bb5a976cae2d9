/*
 * Runs one long sample header through the header checks and expects no finding in any of three
 * revisions. The sample is the common header with further records appended. Where a record's form
 * differs between revisions, it stands there in variants whose prefixes, such as 01: and 2:, tell
 * them apart. A record that is added to the sample must therefore suit every revision it is given
 * for.
 */
#include "px11/entities_p1.h"
#include "tests/px11/checked_header.h"

#include <set>

#include <gtest/gtest.h>

using namespace Domain;
using namespace Domain::Px11;

namespace {

using Texts = std::vector<std::string>;

/// All that P1/11 files add to the common header, preplot lines and a perimeter included.
const std::string CompleteHeader = std::string(CommonHeader) + R"(
2:C1,1,0,0,Numbers as agreed, not as planned
H1,0,0,0,File Contents Description,Source and receiver positions,
H1,0,1,0,Processing Details,Smoothed over 5 shots
H1,0,2,0,Receiver Groups Per Shot,1,600,,
H1,0,2,0,Level of significance,3,5,4,unity
H1,1,0,0,Position Record Type Definition,1,1,2,,1,1,1,1;3;Water Depth;1
H1,1,0,0,Position Record Type Definition,2,1,2,3,1,2,0
H1,1,0,1,Position Record Quality Definition,1,95,,1,3,1,1;;Satellites;4
H1,2,0,0,Receiver Record Type Definition,1,2,4,2,,1,1,1,1,3;;Point Depth;1
H1,2,0,1,Receiver Record Quality Definition,1,95,,1,3,0
12:H1,2,2,0,Receiver Group Definition,1,11,1,0,-100,0,300,0,-3837.5,0,300,12.5,50,301,0,-3850,0,600,0,-7587.5,0,300,12.5,50
0:H1,3,0,0,Relation Record Definition,1,1;;Quality;0
12:H1,3,0,0,Relation Record Definition,1,2,1,1,1;;Quality;0
H1,4,0,0,Preplot Record Type Definition,1,2,1,2,3D,1,2,1,1,1,3,1,1;;Base Feather;3
12:H1,4,0,1,Source Separation,1,26,50,1,metre
2:H1,4,1,0,N1 Record Extension Field Definition,1,2,2,2;;Source ID;0,100;;Length;1
H1,5,0,0,Survey Perimeter Definition,1,Full fold,4,2,1,Data Extent,1,1;;Water Depth;1
2:H1,5,0,1,Perimeter Area,1,1,125.5,4,unity
2:H1,5,0,1,Colour,1,100,Yellow,,none
2:H1,6,0,0,Current Prediction Record Type Definition,1,NOR,North Field,4,1,1,1,1;;Source;0
01:N1,0,1,7,L1007,1001,1161
2:N1,0,1,7,L1007,1001,1161,2.5
N1,1,7,1,1001,505231.4,6707123.9,,60.5,3.09,,2.5,1011,505231.4,6707323.9,,60.6,3.09,,
01:N1,2,7,2,10,200,1,1021,505231.4,6707523.9,,60.7,3.09,,1061,505231.4,6708323.9,,60.8,3.09,,2.5
2:N1,2,7,2,10,200,1,1021,505231.4,6707523.9,,60.7,3.09,,1061,505231.4,6708323.9,,60.8,3.09,,G1;800
N1,3,7,3,10,200,1,1071,505231.4,6708523.9,,60.9,3.09,,1111,505531.4,6709323.9,,61,3.1,,506231.4,6708523.9,,45,
N1,4,7,4,10,200,1,1121,505531.4,6709523.9,,61.1,3.1,,1161,505831.4,6710323.9,,61.2,3.1,,506231.4,6708523.9,,45,0.5,2.5
2:N1,5,7,2,1031,3.5,1041,
2:N1,6,7,1,1001,11,1,505231,6707000,,60.5,3.08,,2.5,11,312,505231,6706900,,
M1,0,1,1,1,1,500000,6700000,0,60.4,3,,85.5,2,1,510000,6700000,0,60.4,3.2,,,1,,500000,6700000,0,60.4,3,,
)";

} // namespace

// The numbers in the sample agree with each other and should stay so when edited: in the receiver
// groups, 300 receivers make 299 steps of 12.5, which lead from -100 to -3837.5 and from -3850 to
// -7587.5.
TEST(P1HeaderChecks, PassACompleteHeader) {
    for (const auto revision : {Px11Revision::Version10, Px11Revision::Version11, Px11Revision::Version20}) {
        // The same expectation runs once per revision, so only this trace tells which one failed.
        SCOPED_TRACE(static_cast<int>(revision));
        const CheckedHeader header(CompleteHeader, revision);
        // Comparing with an empty list, instead of asking for emptiness, makes a failure print the
        // findings themselves.
        EXPECT_EQ(header.Findings(), Texts());
    }
}
