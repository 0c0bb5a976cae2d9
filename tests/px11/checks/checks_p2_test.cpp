/*
 * Checks the reading of P2/11 headers and of the E2 and T2 data lines that depend on them. A
 * complete header must pass in three revisions, and single replacements in it or in a good data
 * line must give exactly the expected findings. Data lines are checked through the header object,
 * which keeps the definitions and can gain new ones from a data line, so the order of checks can
 * matter. Other tests read entities back, above all where one line holds several entries and
 * shares values between them.
 */
#include "px11/entities/entities_p2.h"
#include "px11/entities/entities_t2.h"
#include "tests/px11/checked_header.h"

#include <set>

#include <gtest/gtest.h>

using namespace Domain;
using namespace Domain::Px11;

namespace {

using Texts = std::vector<std::string>;

// All that P2/11 files add to the common header.
const std::string CompleteHeader = Utils::ReplaceText(CommonHeader, "GP P1,1,", "GP P2,2,") + R"(
2:C2,2,0,1,Numbers as agreed, not as planned
H2,0,0,0,Line Prefix,L
01:H2,0,0,1,Acquisition Line Details,1,L1001,1,First line
2:H2,0,0,1,Acquisition Line Details,1,L1001,1,First line,1
H2,0,1,0,Preplot Record Type Definition,1,2,1,2,3D,1,2,1,1,1,3,1,1;;Base Feather;3
H2,0,1,0,Preplot Record Type Definition,2,11,,2,3D,4,2,1,2,,,0
H2,0,1,1,Source Separation,1,26,50,1,metre
2:H2,0,1,2,Preplot Record Extension Field Definition,1,2,2,2;;Source ID;0,100;;Length;1
01:H2,0,2,0,Preplot Line Details,1,7,L1007,1001,1161
2:H2,0,2,0,Preplot Line Details,1,7,L1007,1001,1161,2.5
01:H2,0,2,0,Preplot Line Details,2,8,L1008,1001.5,1161
2:H2,0,2,0,Preplot Line Details,2,8,L1008,1001.5,1161,
H2,0,2,1,7,1,1001,505231.4,6707123.9,,60.5,3.09,,2.5,1011,505231.4,6707323.9,,60.6,3.09,,
H2,0,2,1,8,1,1001.5,505231.4,6707123.9,-8,60.5,3.09,,
01:H2,0,2,2,7,2,10,200,1,1021,505231.4,6707523.9,,60.7,3.09,,1061,505231.4,6708323.9,,60.8,3.09,,2.5
2:H2,0,2,2,7,2,10,200,1,1021,505231.4,6707523.9,,60.7,3.09,,1061,505231.4,6708323.9,,60.8,3.09,,G1;800
H2,0,2,3,7,3,10,200,1,1071,505231.4,6708523.9,,60.9,3.09,,1111,505531.4,6709323.9,,61,3.1,,506231.4,6708523.9,,45,
H2,0,2,4,7,4,10,200,1,1121,505531.4,6709523.9,,61.1,3.1,,1161,505831.4,6710323.9,,61.2,3.1,,506231.4,6708523.9,,45,0.5,2.5
2:H2,0,2,6,7,1,1001,11,1,505231,6707000,,60.5,3.08,,2.5,11,212,505231,6706900,,
H2,0,3,0,Magnetic Variation Strategy,One value for each point
H2,0,3,1,Magnetic Variation Definition,2024:05:01,2,2,Chart,3
H2,0,3,2,Magnetic Variation Data,1,60.5,3,,-1.5,0.1,2,60.6,3,,-1.6,0.2
H2,0,4,0,Observed Speed of Sound Definition,1,1,2024:05:01:01:02:03,2,60.5,3.09,,1,4,4,,,Probe,Average,1,1;;Noise;4
H2,0,4,1,Observed Speed of Sound,1,5,1490.5,8.5,,,0.1,10,1489.5,8,,,0.2
H2,0,5,0,Tidal Correction Definition,1,Bergen,NOR,3,2,60.4,5.3,,1,1,3,4,1.5,,1,1;;Surge;1
H2,0,5,0,Tidal Correction Definition,2,Stavanger,NOR,3,2,59,5.7,,2,1,3,4,,,0
H2,0,5,1,Tidal Correction Harmonic Data,1,M2,290.5,0.44,28.98,,0.1,S2,330,0.16,30,,0.2
H2,0,5,2,Tidal Correction Data,1,2024:05:01:00:00:00,0.5,0.1,00:10:00,0.6,0.2,00:20:00,0.7,0.3
H2,1,0,0,1,Steered point,1,Keel,,,
H2,1,1,0,1,Centre of the towing points
H2,1,1,1,1,0,-20,0,Below the mast
H2,1,1,2,1,2&3,Centre of the sources
H2,1,1,3,1,11,3,Follows the feather
2:H2,1,1,4,1,2,8,Follows the preplot
2:H2,1,1,5,1,Acoustics,2,1,1,0,2,2,1,0,None
H2,1,2,0,1,1
H2,1,3,0,1,1,1;;FFID;0
H2,2,0,0,1,Active section,12,6.25,,1,,,150,,150.2,500
12:H2,2,0,1,Receiver Record Type Definition,1
H2,2,1,0,11,-300,1&1
H2,2,2,0,11,1,0,-300,-8,200,0,-2787.5,-8,200,12.5,50,201,0,-2800,-8,300,0,-4037.5,-8,100,12.5,50
H2,3,0,0,2,4,1,1;;Pressure;4
H2,3,1,0,3,101,A1,0,-1,0,150.5,102,,0,1,0,250
H2,5,0,0,10,Horizontal Magnetic Bearing,Compasses
H2,5,1,0,1,Compasses
H2,5,1,0,2,Acoustics
01:H2,5,2,0,20,Beacon,B1,4,505000,6707000,25
2:H2,5,2,0,20,Beacon,B1,4,505000,6707000,25,2024.5
01:H2,5,3,0,21,Mast,M1,,1,0,-5,20,1,1&2
2:H2,5,3,0,21,Mast,M1,,1,0,-5,20,1,1&2,
01:H2,5,3,0,11,Streamer 1,S01,,99,0,0,0,1,
2:H2,5,3,0,11,Streamer 1,S01,,99,0,0,0,1,,50
H2,5,4,0,10,,1,1,Compass of group 150,11,150,,,,,3,1,1,,,1,0,0,0.5,,1,1;;General Measurement Status;0
H2,5,4,0,1,,1,2,Range from mast to gun,21,,3,102,,,7,1,2,1500,,1,0,0,0.1,1,0
H2,5,4,1,1,2.5,1,0
H2,5,4,2,2,1,2,First less second
H2,5,4,3,2,21,1
H2,5,4,4,21,1,0.5,Serial number 12
H2,5,5,0,1,10,Position of the mast,21,0,99,1,2,1,95,,1,3,1,6;;HDOP;4
H2,6,0,0,1,1&2,0,GPS and another,,,Software,1.0,
01:H2,6,1,0,1,1,Base,4,505000,6707000,25,On the roof
2:H2,6,1,0,1,1,Base,4,505000,6707000,25,2024.5,On the roof
H2,6,2,0,1,21,1,Receiver 1,Model D,
H2,6,5,0,1,1,1,1,Binary,2.11,Observations,0
H2,6,5,1,1,1,1,2024:05:01:00:00:00,a:b;c&d
01:H2,6,6,0,1,Base link,4,1,505000,6707000,25,Operator,Link,Radio
2:H2,6,6,0,1,Base link,4,1,505000,6707000,25,2024.5,Operator,Link,Radio
H2,6,6,1,1,1,Corrections,3,All,0
H2,6,6,2,1,1,2024:05:01:00:00:00,D300
)";

// Fixes the arguments that make a CheckedHeader read P2/11, so that a test names just the revision
// and, for a fault, the changed text.
struct P2Header : CheckedHeader {
    // The view is only good for the duration of the call when a caller passes a temporary string,
    // as FindOneFault does, so nothing may hold on to it after construction.
    explicit P2Header(Px11Revision revision = Px11Revision::Version11, std::string_view text = CompleteHeader)
        : CheckedHeader(text, revision, true, 2) {}
};

} // namespace

// Line prefixes choose revisions as in the P1 tests: 01 marks the form for Version10 and
// Version11, and 2 the form for Version20, often with one more field, such as the coordinate epoch
// 2024.5 of the beacon.
TEST(P2HeaderChecks, PassACompleteHeader) {
    for (const auto revision : {Px11Revision::Version10, Px11Revision::Version11, Px11Revision::Version20}) {
        SCOPED_TRACE(static_cast<int>(revision));
        const P2Header header(revision);
        EXPECT_EQ(header.Findings(), Texts());
        std::set<RecordType> types;
        for (const auto &record : header.records) {
            types.insert(record->Type());
        }
        // Relies on the P2 header types being consecutive in the enum. There is no exception for
        // data types as in P1, so a type in this range that the revision has must have a line in
        // CompleteHeader.
        for (auto type = RecordType::C2; type <= RecordType::H2_6_6_2; type = RecordType(static_cast<int>(type) + 1)) {
            EXPECT_EQ(types.contains(type), ExistsInRevision(type, revision)) << RecordTypeIdentifier(type);
        }
    }
}

// Some rules show only against the good header. It holds 21,0,99 in the position definition
// although object 99 isn't defined, and the row that turns the 0 into 1 makes the same 99 a fault.
// Likewise 301 fails as a compass position because it is neither a receiver group, which end at
// 300, nor a gun, which are 101 and 102.
TEST(P2HeaderChecks, FindOneFault) {
    constexpr auto V20 = Px11Revision::Version20;
    // Several rows start their text with 1:H2 to hit the line marked 01 and not its twin marked 2.
    // The 0 before it stays in place, so the first line of the replacement is still marked 01,
    // while a line added after a break has no mark and goes to all revisions.
    const struct {
        std::string_view text, by, finding;
        // Used by rows that give no revision. Changes to lines for 2.0 alone have to name V20 to
        // have an effect.
        Px11Revision revision = Px11Revision::Version11;
    } changes[] = {
        {"1:H2,0,0,1,Acq", "1:H2,0,0,1,Acquisition Line Details,1,L1,1,\nH2,0,0,1,Acq",
         "Reference ACQREF value 1 already defined"},
        {"First line,1\n", "First line,5\n", "Reference DATATYPEREF value 5 is not defined", V20},
        {"2,3D,4,2,1,2,,", "2,3D,4,2,1,2,6,",
         "Expected numeric data type for preplot distance interval, but was Date and Time"},
        {"2,11,,2,3D", "2,12,,2,3D", "Reference OBJREF value 12 is not defined"},
        {"Separation,1,26", "Separation,3,26", "Reference PREPLOTTYPEREF value 3 is not defined"},
        {"Separation,1,26", "Separation,1,27",
         "Reference PPTYPEATTREF 27 name:\n    expected: \"Number of Sources\"\n    found:    \"Source Separation\"",
         V20},
        {"2:H2,0,1,2,", "H2,0,1,2,Preplot Record Extension Field Definition,1,7,0\nH2,0,1,2,",
         "Field 7 \"Preplot Data Type\"  must contain a value between 1 and 6", V20},
        {"1001.5,505231.4,6707123.9,-8", "1001.5,505231.4,6707123.9,",
         "Field 10 \"CRS A Coordinate 3\"  is not given but the referenced CRS requires it"},
        {"506231.4,6708523.9,,45,0.5", "506231.4,6708523.9,9,45,0.5",
         "Field 26 \"Centre Point CRS A Coordinate 3\"  is given but the referenced CRS only has 2 dimensions"},
        {"G1;800", "G1", "2 additional fields expected but 1 given", V20},
        {"11,212", "11,301", "Reference GROUPREF value 301 is not defined", V20},

        {"60.6,3,,-1.6", "60.6,3,5,-1.6",
         "Field 9 \"Coordinate 3\"  is given but the referenced CRS only has 2 dimensions"},
        {"2024:05:01:01:02:03,2,60.5", "2024:05:01:1:02:03,2,60.5",
         "Field 8 \"Time of Observation\"  badly formatted date and time, should be like \"2010:04:20:23:34:12.22\""},
        {"1489.5,8,,,0.2", "1489.5,8,,,0.2;1", "1 additional fields expected but 2 given"},
        {"Bergen,NOR,3", "Bergen,NOR,9", "Reference CRSREF value 9 is not defined"},
        {"0.16,30,,0.2", "0.16,30,,0.2;1", "1 additional fields expected but 2 given"},
        {"00:20:00,0.7,0.3", "00:20:00,0.7,0.3;2", "1 additional fields expected but 2 given"},

        {"H2,1,1,1,1,", "H2,1,1,1,9,", "Reference OBJREF value 9 is not defined"},
        {"1,2&3,Centre", "1,2&9,Centre", "Reference OBJREF value 9 is not defined"},
        {"1,11,3,Follows", "1,11,,Follows", "Reference UNITREF is blank"},
        {"1,2,8,Follows", "1,9,8,Follows", "Reference OBJREF value 9 is not defined", V20},
        {"Acoustics,2,1,1,0,2", "Acoustics,2,2,1,0,2", "Field 8 has value 2 but should be between 0 and 1 (inclusive)",
         V20},
        {"Acoustics,2,1,1,0,2", "Acoustics,3,1,1,0,2", "Reference SYSREF value 3 is not defined", V20},
        {"1;;FFID;0\nH2,2", "1;;Shot;0\nH2,2",
         "Reference Shot Event Record Extension Field Identifier 1 name:\n    expected: \"FFID\"\n    found:    "
         "\"Shot\""},
        {"-300,1&1", "-300,1&2", "Reference STRMCOMPREF value 2 is not defined"},
        {"-4037.5,-8,100,12.5,50", "-4037.5,-8,100,12.5,11", "Reference OBJREF[RX] value 11 is not defined"},
        {"H2,3,1,0,3,101,A1,0,-1,0,150.5,102", "H2,3,1,0,3,101,A1,0,-1,0,150.5,101",
         "Reference GUNREF value 101 already defined"},

        {"Bearing,Compasses", "Bearings,Compasses",
         "Reference OBSTYPEREF 10 name:\n    expected: \"Horizontal Magnetic Bearing\"\n    found:    \"Horizontal "
         "Magnetic Bearings\""},
        {"Beacon,B1,4,505000,6707000,25\n", "Beacon,B1,4,505000,6707000,east\n",
         "Field 11 \"Coordinate 3\"  is not given but the referenced CRS requires it"},
        {"1:H2,5,3,0,11,Streamer 1,S01", "1:H2,5,3,0,11,Streamer 1,S1",
         "OBJREF 11 does not match object name \"S1\", expected \"S01\""},
        {"1:H2,5,3,0,21,Mast,M1,,1", "1:H2,5,3,0,21,Mast,M1,,9", "Reference OBJREF value 9 is not defined"},
        {"11,150,,", "11,301,,", "References GROUPREF and GUNREF do not contain value 301"},
        {"2,1500,,1", "2,,,1", "Field 19 \"Propagation Speed used\"  must be given for time based range obs"},
        {"0.1,1,0\n", "0.1,3,0\n", "Reference OBSID value 3 is not defined"},
        {"H2,5,4,2,2,1,2", "H2,5,4,2,2,1,3", "Reference OBSID value 3 is not defined"},
        {"H2,5,4,3,2,21", "H2,5,4,3,2,1", "Reference OBJREF[NODE] value 1 is not defined"},
        {"mast,21,0,99", "mast,21,1,99", "Reference OBJREF value 99 is not defined"},
        {"H2,6,2,0,1,21", "H2,6,2,0,2,21", "Reference SATSYSREF value 2 is not defined"},
        {"1,1,1,1,Binary", "1,2,1,1,Binary", "Reference RXREF value 2 is not defined"},
        {"H2,6,6,1,1", "H2,6,6,1,2", "Reference CSREF value 2 is not defined"},
        {"00:00,D300", "00:00,D3:0", "Field 8: \"Data\", type Text -- found reserved character(';' or ':')"},
    };
    for (const auto &[text, by, finding, revision] : changes) {
        SCOPED_TRACE(by);
        // Built anew for each row, since a duplicate or a broken definition would otherwise
        // disturb the rows that follow.
        const P2Header header(revision, Replace(CompleteHeader, text, by));
        EXPECT_EQ(header.Findings(), Texts{std::string(finding)});
    }
}

TEST(P2HeaderChecks, GiveValuesTheirTypes) {
    const P2Header header(Px11Revision::Version20);
    EXPECT_EQ(header.All<P2_PreplotRecordTypeAttributes>()[0].AttributeValue.GetValue(), 50);
    // Each preplot type has its own CRSs and point numbers.
    EXPECT_EQ(header.All<P2_PreplotLineDetails>()[0].FirstPointNumber.GetDataType(), VariantDataType::Integer);
    EXPECT_EQ(header.All<P2_PreplotLineDetails>()[1].FirstPointNumber.GetValue(), 1001.5);
    const auto &points = header.All<P2_PreplotLine_SinglePositionRecord>();
    ASSERT_EQ(points.size(), 3u);
    EXPECT_EQ(points[1].PreplotPointNumber.GetValue(), 1011);
    EXPECT_EQ(points[1].CoordinateB1.GetValue(), 60.6);
    EXPECT_EQ(points[2].CoordinateA3.GetValue(), -8);
    const auto &spiral = header.All<P2_PreplotLine_SpiralSegmentRecord>()[0];
    EXPECT_EQ(spiral.CentrePointCoordinateA1.GetValue(), 506231.4);
    EXPECT_EQ(spiral.RadiusAdjustment.GetValue(), 0.5);
    const auto &receivers = header.All<P2_Receiver_StreamermountedPreplotLine_PointPositionRecord>();
    ASSERT_EQ(receivers.size(), 2u);
    // Group 212 is valid because the header's second range runs from 201 to 300. That range fits
    // its spacing as well: 99 steps of 12.5 lead from -2800 to -4037.5.
    EXPECT_EQ(receivers[1].ReceiverGroupNumber.GetValue(), 212);
    EXPECT_EQ(receivers[1].CoordinateA2.GetValue(), 6706900);

    EXPECT_EQ(header.All<P2_MagneticVariationData>()[1].MagneticVariation.GetValue(), -1.6);
    const auto &samples = header.All<P2_ObservedSpeedofSoundProfile>();
    ASSERT_EQ(samples.size(), 2u);
    // The profile number stands once in the line and is copied to both samples.
    EXPECT_EQ(samples[1].ProfileNumber, 1);
    EXPECT_EQ(samples[1].Velocity, 1489.5);
    EXPECT_EQ(samples[1].AdditionalDataFields.values[0].GetValue(), 0.2);
    const auto &corrections = header.All<P2_TidalCorrectionCorrectionData>();
    ASSERT_EQ(corrections.size(), 2u);
    // Three corrections in the line make two entities. The first, 0.5, is repeated in both, and
    // the second value is 0.6 in one and 0.7 in the other, so the last entity pairs 0.5 with 0.7.
    EXPECT_EQ(corrections[1].Correction, 0.5);
    EXPECT_EQ(corrections[1].Correction2, 0.7);
    EXPECT_EQ(corrections[1].AdditionalDataFields2.values[0].GetValue(), 0.3);
    EXPECT_EQ(corrections[1].Time.GetDataType(), VariantDataType::DateAndTime); // that of port 1

    // The component line ends in two pairs, 150 with a blank load and 150.2 with 500, and each
    // makes an entity.
    EXPECT_EQ(header.All<P2_StreamerComponentTypeDefinitions>()[1].Load, 500);
    EXPECT_EQ(header.All<P2_SeismicReceiverGroupDefinitions>()[1].LastGroupNumber.GetValue(), 300);
    EXPECT_EQ(header.All<P2_IndividualGunDefinition>()[1].GunVolume.GetValue(), 250);
    EXPECT_EQ(header.All<P2_NodeDefinition_fixedlocations>()[0].Coordinate3.GetValue(), 25);
    EXPECT_EQ(header.All<P2_NodeDefinition_fixedlocations>()[0].CoordinateEpoch, 2024.5);
    // Raw receiver data keeps the separators of the format as they are, unlike the correction data
    // in FindOneFault, where a colon in the text is refused.
    EXPECT_EQ(header.All<P2_GNSSReceiverRawDataHeader>()[0].Data, "a:b;c&d");
    EXPECT_EQ(header.All<P2_GNSSReceiverRawDataHeader>()[0].TimeOfReceipt.GetDataType(), VariantDataType::DateAndTime);
    EXPECT_EQ(header.All<P2_CorrectionSourceDefinition>()[0].DCSSystemOperator, "Operator");
    // Version11 has no epoch before the operator, so the name stands one field earlier than in 2.0
    // and must still reach the same member.
    EXPECT_EQ(P2Header().All<P2_CorrectionSourceDefinition>()[0].DCSSystemOperator, "Operator");
    // The comma inside the comment must not split it into two fields.
    EXPECT_EQ(header.All<P2_P2SpecificHeaderComment>()[0].Comment, "Numbers as agreed, not as planned");
}

namespace {

constexpr std::string_view Event = "E2,1,0,0,1,7,1001,1011,2024:05:01:01:02:03.5,5017";
constexpr std::string_view EventAttributes = "E2,1,0,1,1,7,1001,1011,1,2024:05:01:01:02:03.5,1,1,5017";
constexpr std::string_view Tides = "T2,0,5,2,1,2024:05:01:01:00:00,0.5,0.1,2024:05:01:01:10:00,0.6,0.2";
// After the time come a first value and then pairs of an offset and a value. The first value,
// 0.01, is shared by the entities made from the pairs.
constexpr std::string_view Auxiliary = "T2,1,1,0,1,,1,2024:05:01:01:02:03.5,0.01,0.002,0.02,0.004,0.03";
constexpr std::string_view OldSteering = "T2,1,1,2,11,2024:05:01:01:02:03.5,2.5,Feather 2.5";
constexpr std::string_view StreamerSteering = "T2,1,1,3,11,2024:05:01:01:02:03.5,2.5,Feather 2.5";
// The header gives this offset in unit 8, written as degrees, minutes and seconds: 2 30 0 E is 2 +
// 30/60, or 2.5, the same as the decimal in StreamerSteering.
constexpr std::string_view SourceSteering = "T2,1,1,4,2,2024:05:01:01:02:03.5,2 30 0 E,Feather 2.5";
constexpr std::string_view FiredSource = "T2,3,3,0,2,Tape 17,1,7,1001,1011,1,2024:05:01:01:02:03.5,0,-250,-6";
constexpr std::string_view FiredGuns =
    "T2,3,3,1,2,1,7,1001,1011,1,2024:05:01:01:02:03.5,101,A,P,Y,0.5,0.1,1.5,0.2,2000,"
    "102,A,P,N,0.5,0.1,1.6,0.3,2010";
// The second observation has a value but leaves its time and extra field blank.
constexpr std::string_view Observations = "T2,5,4,0,1,45.5,2024:05:01:01:02:03.5,good,2,0.35,,";
constexpr std::string_view Parameters = "T2,5,4,1,1,0.5,1,,2024:05:01:01:02:03.5";
// Defines observation 3, which the header doesn't have, in the middle of the data.
constexpr std::string_view OnlineDefinition = "T2,5,4,2,10,1,1,3,Second compass,11,1,,,,,3,1,1,,,1,0,0,0.5,1&2,"
                                              "2024:05:01:01:02:03.5,1,1;;General Measurement Status;0";
constexpr std::string_view Position = "T2,5,5,0,10,60.5,3.09,,0.5,0.3,45,5&7&12,1,2,2024:05:01:01:02:03.5,0.9";
constexpr std::string_view ReceiverData = "T2,6,5,1,1,1,1,2024:05:01:01:02:03.5,A1B2";
constexpr std::string_view CorrectionData = "T2,6,6,2,1,1,2024:05:01:01:02:03.5,A1B2";

} // namespace

TEST(P2DataChecks, PassGoodRecords) {
    for (const auto revision : {Px11Revision::Version10, Px11Revision::Version11, Px11Revision::Version20}) {
        P2Header header(revision);
        std::set<RecordType> types;
        for (const std::string_view line :
             {Event, EventAttributes, Tides, Auxiliary, OldSteering, StreamerSteering, SourceSteering, FiredSource,
              FiredGuns, Observations, Parameters, OnlineDefinition, Position, ReceiverData, CorrectionData}) {
            // Must come before Check, which would report that the record type isn't defined
            // instead of returning an unknown record.
            if (line == EventAttributes && revision == Px11Revision::Version10) {
                continue; // its type can't be defined
            }
            SCOPED_TRACE(line);
            const PxRecord &record = header.Check(line);
            if (record.Type() != RecordType::Unknown) {
                types.insert(record.Type());
                EXPECT_EQ(record.ErrorReport(), Texts());
            }
        }
        // Counting keeps a line from being passed over unnoticed as unknown. Of the 15 lines, 2.0
        // knows 14 and 1.1 knows 13. For 1.0 it is one fewer still, because EventAttributes was
        // left out above.
        EXPECT_EQ(types.size(), revision == Px11Revision::Version10   ? 12u
                                : revision == Px11Revision::Version11 ? 13u
                                                                      : 14u);
    }
}

// Text that can't be read as a number is reported as blank in a mandatory field, as when x stands
// for a point number. A field defined for one extra value accepts 5017 but not 5017;1.
TEST(P2DataChecks, FindOneFault) {
    const struct {
        std::string_view line, text, by, finding;
    } changes[] = {
        {Event, "0,0,1,7", "0,0,2,7", "Reference ACQREF value 2 is not defined"},
        {Event, ":01:02:", ":1:02:",
         "Field 9 \"Time\"  badly formatted date and time, should be like \"2010:04:20:23:34:12.22\""},
        {Event, "5017", "5017;1", "1 additional fields expected but 2 given"},
        {Event, "1001,", "x,", "Mandatory Field 7 \"Acquisition Point Number\"  is blank"},
        {EventAttributes, "1011", "x", "Mandatory Field 8 \"Preplot Point Number\"  is blank"},
        {EventAttributes, ".5,1,1,", ".5,2,1,", "Reference PRODSYSREF value 2 is not defined"},
        {Tides, "0.2", "0.2;5", "1 additional fields expected but 2 given"},
        {Auxiliary, "1,,1,2024", "1,2,1,2024", "Reference AUXGROUPREF value 2 is not defined"},
        {StreamerSteering, "3,11,", "3,11&9,", "Reference OBJREF value 9 is not defined"},
        {FiredSource, "0,2,Tape", "0,1,Tape", "Source Ref. Number must refer to an object that has a source type"},
        {FiredSource, "1011", "x", "Mandatory Field 10 \"Preplot Point Number\"  is blank"},
        {FiredGuns, "102,A", "103,A", "Reference GUNREF value 103 is not defined"},
        {Observations, "good", "good;2", "1 additional fields expected but 2 given"},
        {Parameters, ":01:02:", ":1:02:",
         "Field 9 \"Time of observation\"  badly formatted date and time, should be like \"2010:04:20:23:34:12.22\""},
        {OnlineDefinition, "4,2,10,1,1,3", "4,2,10,1,3,3", "Reference OBSDATATYPE value 3 is not defined"},
        {Position, "5&7&12,1", "5&7&12,1&2", "Reference REFSTN value 2 is not defined"},
        {Position, "3.09,,", "3.09,5,",
         "Field 8 \"Coordinate 3\"  is given but the referenced CRS only has 2 dimensions"},
        {ReceiverData, "5,1,1,1,1", "5,1,1,1,2", "Reference GNSSOBSID value 2 is not defined"},
        {CorrectionData, "6,2,1,1", "6,2,1,2", "Reference CSRAWDATAREF value 2 is not defined"},
    };
    for (const auto &[line, text, by, finding] : changes) {
        SCOPED_TRACE(by);
        // Not shared between rows, because a check can change the header: OnlineDefinition adds an
        // observation that later rows would then find.
        P2Header header(Px11Revision::Version20);
        EXPECT_EQ(header.Check(Replace(std::string(line), text, by)).ErrorReport(), Texts{std::string(finding)});
    }
}

TEST(P2DataChecks, GiveValuesTheirTypes) {
    P2Header header(Px11Revision::Version20);
    // The second parameter is there only to deduce the entity type, which spares callers the
    // explicit operator() syntax. The plain return type makes a copy, so the result doesn't depend
    // on the record.
    const auto first = [&header]<class Entity>(std::string_view line, const Entity &) {
        return header.Check(line).EntitiesOf<Entity>()->front();
    };
    EXPECT_EQ(first(Event, P2_GeneralEventData()).AcqPointNumber.GetValue(), 1001);
    EXPECT_EQ(first(Event, P2_GeneralEventData()).AdditionalDataFields.values[0].GetText(), "5017");
    EXPECT_EQ(first(StreamerSteering, P2_SteeredStreamerReferenceUpdatev2()).AngularOffset.GetValue(), 2.5);
    EXPECT_EQ(first(SourceSteering, P2_SteeredSourceArrayReferenceUpdate()).AngularOffset.GetValue(), 2.5);
    EXPECT_EQ(first(Position, P2_PositionData()).Coordinate2.GetValue(), 3.09);
    // The satellites are one field joined with &, and they are read as a list of numbers.
    EXPECT_EQ(first(Position, P2_PositionData()).SatellitesUsed, std::vector<std::int32_t>({5, 7, 12}));

    const auto &tides = *header.Check(Tides).EntitiesOf<P2_TidalCorrectionRealtimeCorrectionData>();
    ASSERT_EQ(tides.size(), 2u);
    // Times are counted in days, so ten minutes are 10 / 24 / 60, about 0.0069. The difference of
    // two large day counts is rounded, hence the small tolerance instead of equality.
    EXPECT_NEAR(tides[1].Time.GetValue() - tides[0].Time.GetValue(), 10.0 / 24 / 60, 1e-9);
    const auto &samples = *header.Check(Auxiliary).EntitiesOf<P2_AuxiliarySeismicChannelData>();
    ASSERT_EQ(samples.size(), 2u);
    // As with the tidal data in the header, the first value is repeated: the entities pair 0.01
    // with 0.02 and 0.01 with 0.03.
    EXPECT_EQ(samples[1].DataValue.GetValue(), 0.01);
    EXPECT_EQ(samples[1].DataValue2.GetValue(), 0.03);
    const auto &guns = *header.Check(FiredGuns).EntitiesOf<P2_SourceFiredEventandGunFiringData>();
    ASSERT_EQ(guns.size(), 2u);
    EXPECT_EQ(guns[1].AutoFire, 'N');
    EXPECT_EQ(guns[1].AdditionalDataFields.values[0].GetValue(), 2010);
    const auto &observations = *header.Check(Observations).EntitiesOf<P2_ObservationData>();
    ASSERT_EQ(observations.size(), 2u);
    EXPECT_EQ(observations[1].Observation.GetValue(), 0.35);
    // The line leaves the time of the second observation blank, so it takes over that of the
    // first.
    EXPECT_EQ(observations[1].TimeOfObservation, observations[0].TimeOfObservation); // not repeated in the line
}

// A blank point number becomes zero so that later code has a number to work with, but one that was
// given and couldn't be read keeps its text.
TEST(P2DataChecks, ReplaceBlankPointNumbersOnly) {
    P2Header header(Px11Revision::Version20);
    PxRecord &record = header.Check(Replace(std::string(Event), "1001,1011", ",x"));
    // The first two findings come from reading the fields, where blank and x look alike. The third
    // is for the field that is really empty, which is why the rows with x in FindOneFault give one
    // finding.
    EXPECT_EQ(record.ErrorReport(), Texts({"Mandatory Field 7 \"Acquisition Point Number\"  is blank",
                                           "Mandatory Field 8 \"Preplot Point Number\"  is blank",
                                           "Mandatory field 7 \"Acq. Point Number\" is blank"}));
    const P2_GeneralEventData &event = record.EntitiesOf<P2_GeneralEventData>()->front();
    // The zero takes the data type of the preplot number, so both numbers of the event have the
    // same type.
    EXPECT_EQ(event.AcqPointNumber, Variant(0.0, event.PreplotPointNumber.GetDataType()));
    EXPECT_EQ(event.PreplotPointNumber.GetText(), "x");
}

TEST(P2DataChecks, KnowObservationsThatWereDefinedOnline) {
    P2Header header(Px11Revision::Version20);
    // Called for its effect on the header: it must come before the observation, because number 3
    // is defined nowhere else.
    header.Check(OnlineDefinition);
    PxRecord &record = header.Check("T2,5,4,0,3,45.5,2024:05:01:01:02:03.5,good");
    EXPECT_EQ(record.ErrorReport(), Texts());
    // Shows that the new definition also gives the observation its numeric type, beyond letting
    // the reference through.
    EXPECT_EQ(record.EntitiesOf<P2_ObservationData>()->front().Observation.GetValue(), 45.5);
}
