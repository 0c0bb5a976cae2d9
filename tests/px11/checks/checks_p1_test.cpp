/*
 * Checks how P1/11 text is judged and decoded, starting from a complete header that must give no
 * findings. The fault tests swap one small piece of good text and demand exactly the findings it
 * causes. Data lines are checked against a header built first, since object names, coordinate
 * systems, units and the types of extra fields are looked up in what it defines. Other tests read
 * entities back to see that values reached the right member with the type the definitions give. A
 * change to the shared header can therefore alter the results of the data tests too.
 */
#include "px11/entities/entities_p1.h"
#include "tests/px11/checked_header.h"

#include <set>

#include <gtest/gtest.h>

using namespace Domain;
using namespace Domain::Px11;

namespace {

using Texts = std::vector<std::string>;

// All that P1/11 files add to the common header, preplot lines and a perimeter included.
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
12:A1,0,L1001P1001,L1001,1001,1001,1,2024:05:01:01:02:03.5,1,1,5017
M1,0,1,1,1,1,500000,6700000,0,60.4,3,,85.5,2,1,510000,6700000,0,60.4,3.2,,,1,,500000,6700000,0,60.4,3,,
)";

} // namespace

// The digits before a colon in CompleteHeader pick the revisions a line is for: 0 for Version10, 1
// for Version11, 2 for Version20. So 01:N1,0 and 2:N1,0 are two forms of one record, and a line
// without digits goes to all three.
TEST(P1HeaderChecks, PassACompleteHeader) {
    for (const auto revision : {Px11Revision::Version10, Px11Revision::Version11, Px11Revision::Version20}) {
        SCOPED_TRACE(static_cast<int>(revision));
        const CheckedHeader header(CompleteHeader, revision);
        // Comparing with an empty list makes a failure print the findings themselves.
        EXPECT_EQ(header.Findings(), Texts());
        std::set<RecordType> types;
        for (const auto &record : header.records) {
            types.insert(record->Type());
        }
        // Steps through the enum by number, so the P1 header types must stay consecutive between
        // C1 and N1_6. A type added in that range is tested without a change here, and then needs
        // a line in CompleteHeader.
        for (auto type = RecordType::C1; type <= RecordType::N1_6; type = RecordType(static_cast<int>(type) + 1)) {
            // Data records don't belong in a header, but M1 is let through because the corners of
            // the survey perimeter are given there.
            const bool isExpected =
                ExistsInRevision(type, revision) && (type == RecordType::M1 || !IsDataRecordType(type));
            // Works both ways: it fails for a type that no header line covers, and for one that
            // was read although the revision doesn't have it.
            EXPECT_EQ(types.contains(type), isExpected) << RecordTypeIdentifier(type);
        }
    }
}

// The whole list of findings is compared, so a replacement must not cause a second one elsewhere.
// That is why the bad perimeter definition is put in as number 2 before the good one: perimeter 1
// stays defined for the attributes and corners that refer to it.
TEST(P1HeaderChecks, FindOneFault) {
    // A coordinate that can't be read counts as not given: 60.6,x in N1,1 is reported as a missing
    // CRS B Coordinate 2, not as bad text.
    const struct {
        // The text to replace needs enough context to mean one place. For example, 12.5,50 stands
        // twice in the receiver group line, and the line break after it singles out the last one.
        std::string_view text, by, finding;
        // Rows that change a line marked for 2.0 alone must name Version20, or the changed line
        // would not take part and nothing would be found.
        Px11Revision revision = Px11Revision::Version11;
    } changes[] = {
        {"Groups Per Shot,1", "Groups Per Shot,2",
         "Reference ATTREF 2 name:\n    expected: \"Original File\"\n    found:    \"Receiver Grou\""},
        {"Level of significance,3,5,4,unity", "Level of significance,3,5,4,none",
         "Field 9 \"Attribute Unit Name\" , name for UNITREF 4 :\n    expected: \"unity\"\n    found:    \"none\""},

        {"Type Definition,2,1,2,3,1,2,0", "Type Definition,2,1,2,9,1,2,0", "Reference CRSREF value 9 is not defined"},
        {"Type Definition,2,1,2,3,1,2,0", "Type Definition,2,1,2,3,9,2,0", "Reference TRSREF value 9 is not defined"},
        {"Type Definition,2,1,2,3,1,2,0", "Type Definition,2,1,2,3,1,5,0",
         "Reference DATATYPEREF value 5 is not defined"},
        {"Type Definition,2,1,2,3,1,2,0", "Type Definition,2,1,2,3,1,2,1",
         "1 extension field definitions expected but 0 given"},
        {"3;Water Depth;1\nH1,1,0,0", "3;Depth of Water;1\nH1,1,0,0",
         "Reference P1/S1 Position Record Extension Field Data Identifier 1 name:\n    expected: \"Water Depth\"\n    "
         "found:    \"Depth of Water\""},
        {"Position Record Quality Definition,1,95", "Position Record Quality Definition,1,101",
         "Confidence Level has value 101 but should be between 0 and 100 (inclusive)"},
        {"Position Record Quality Definition,1,95,,1", "Position Record Quality Definition,1,95,,9",
         "Reference UNITREF value 9 is not defined"},
        {"1,2,4,2,,1,1,1,1,3", "1,2,4,9,,1,1,1,1,3", "Reference CRSREF value 9 is not defined"},
        {"Receiver Record Quality Definition,1,95,,1,3", "Receiver Record Quality Definition,1,95,,1,9",
         "Reference UNITREF value 9 is not defined"},
        {"Group Definition,1,11", "Group Definition,1,12", "Reference OBJREF value 12 is not defined"},
        {"12.5,50\n", "12.5,11\n", "Reference OBJREF[RX] value 11 is not defined"},
        {"Relation Record Definition,1,2,1", "Relation Record Definition,1,3,1",
         "Reference P1TYPEREF value 3 is not defined"},
        {"Relation Record Definition,1,2,1", "Relation Record Definition,1,2,2",
         "Reference P1RXTYPEREF value 2 is not defined"},

        {"Preplot Record Type Definition,1,2", "Preplot Record Type Definition,1,2&9",
         "Reference OBJREF value 9 is not defined"},
        {"1;;Base Feather;3\n", "2;;Base Feather;3\n",
         "Reference Preplot Position Record Field Extension Identifier 2 name:\n    expected: \"Source ID\"\n    "
         "found:    \"Base Feather\""},
        {"Separation,1,26,50,1,metre", "Separation,1,26,50,1,m",
         "Field 10 \"Attribute Unit Name\" , name for UNITREF 1 :\n    expected: \"metre\"\n    found:    \"m\""},
        {"01:N1,2,7,2", "01:N1,0,1,7,L1007,1001,1161\nN1,2,7,2", "Reference PREPLOTREF value 7 already defined"},
        {"60.6,3.09,,", "60.6,x,,", "Field 10 \"CRS B Coordinate 2\"  is not given but the referenced CRS requires it"},
        {"505531.4,6709323.9,,61,3.1", "505531.4,6709323.9,9,61,3.1",
         "Field 18 \"End Point CRS A Coordinate 3\"  is given but the referenced CRS only has 2 dimensions"},
        {"506231.4,6708523.9,,45,0.5", "506231.4,6708523.9,9,45,0.5",
         "Field 24 \"Centre Point CRS A Coordinate 3\"  is given but the referenced CRS only has 2 dimensions"},
        {"45,0.5,2.5", "45,0.5,2.5;3", "1 additional fields expected but 2 given"},

        {"H1,5,0,0,", "H1,5,0,0,Survey Perimeter Definition,2,Gap,4,9,1,Data Extent,0\nH1,5,0,0,",
         "Reference CRSREF value 9 is not defined"},
        {"6700000,0,60.4,3.2", "6700000,,60.4,3.2",
         "Field 9 \"CRS A Coordinate 3\"  is not given but the referenced CRS requires it"},

        {"Separation,1,26", "Separation,1,27",
         "Reference PPTYPEATTREF 27 name:\n    expected: \"Number of Sources\"\n    found:    \"Source Separation\"",
         Px11Revision::Version20},
        {"2:H1,4,1,0,", "H1,4,1,0,N1 Record Extension Field Definition,1,7,0\nH1,4,1,0,",
         "Field 7 \"Preplot Data Type\"  must contain a value between 1 and 6", Px11Revision::Version20},
        {"1161,2.5\n", "1161,2.5;3\n", "1 additional fields expected but 2 given", Px11Revision::Version20},
        {"G1;800", "G1", "2 additional fields expected but 1 given", Px11Revision::Version20},
        {"N1,5,7,2", "N1,5,7,9", "Reference PPSEGREF value 9 is not defined", Px11Revision::Version20},
        {"11,312", "11,601", "Reference GROUPREF value 601 is not defined", Px11Revision::Version20},
        {"11,312", "12,312", "Reference OBJREF value 12 is not defined", Px11Revision::Version20},
        {"Perimeter Area,1,1", "Perimeter Area,1&2,1", "Reference PERIMREF value 2 is not defined",
         Px11Revision::Version20},
        {"Perimeter Area,1,1", "Perimeter Area,1,3",
         "Reference PERIMATTREF 3 name:\n    expected: \"Nominal Full Fold\"\n    found:    \"Perimeter Area\"",
         Px11Revision::Version20},
        {"North Field,4,1,1", "North Field,4,9,1", "Reference TRSREF value 9 is not defined", Px11Revision::Version20},
    };
    for (const auto &[text, by, finding, revision] : changes) {
        SCOPED_TRACE(by);
        // A new header for each row keeps the definitions of one fault out of the next.
        EXPECT_EQ(CheckedHeader(Replace(CompleteHeader, text, by), revision).Findings(), Texts{std::string(finding)});
    }
}

TEST(P1HeaderChecks, GiveValuesTheirTypes) {
    CheckedHeader header(CompleteHeader, Px11Revision::Version20);
    EXPECT_EQ(header.All<P1_FileContentsAttribute>()[0].AttributeValue.GetDataType(), VariantDataType::Text);
    // The value 5 comes with UNITREF 4 and is numeric, while 600 in the attribute before it has no
    // unit and stays text.
    EXPECT_EQ(header.All<P1_FileContentsAttribute>()[1].AttributeValue.GetValue(), 5);
    // One line defines both ranges, 1 to 300 and 301 to 600, and each becomes an entity. The
    // offsets fit the spacing: 299 steps of 12.5 lead from -3850 to -7587.5.
    EXPECT_EQ(header.All<P1_SeismicReceiverGroupDefinition>()[1].LastGroupNumber.GetValue(), 600);
    EXPECT_EQ(header.All<P1_N1PreplotRecordTypeAttributes>()[0].AttributeValue.GetValue(), 50);
    EXPECT_EQ(header.All<P1_M1SurveyPerimeterAttributes>()[0].AttributeValue.GetValue(), 125.5);

    EXPECT_EQ(header.All<P1_PreplotLineDetails>()[0].LastPointNumber.GetValue(), 1161);
    const P1_PreplotLine_SinglePositionRecord &point = header.All<P1_PreplotLine_SinglePositionRecord>()[1];
    EXPECT_EQ(point.PreplotPointNumber.GetValue(), 1011);
    EXPECT_EQ(point.CoordinateB1.GetValue(), 60.6);
    const auto &line = header.All<P1_PreplotLine_StraightLineSegmentRecord>()[0];
    EXPECT_EQ(line.PointNumberIncrement.GetDataType(), VariantDataType::Integer);
    // The numbers agree with the coordinates: from 1021 to 1061 in steps of 10 makes four
    // intervals of 200, which is the 800 between the two northings.
    EXPECT_EQ(line.PointDistanceInterval.GetValue(), 200);
    EXPECT_EQ(line.RecordExtensionFields.values[0].GetDataType(), VariantDataType::Text); // the fields of N1,2
    EXPECT_EQ(line.RecordExtensionFields.values[1].GetValue(), 800);
    const P1_PreplotLine_SpiralSegmentRecord &spiral = header.All<P1_PreplotLine_SpiralSegmentRecord>()[0];
    EXPECT_EQ(spiral.EndPointCoordinateA2.GetValue(), 6710323.9);
    EXPECT_EQ(spiral.CentrePointCoordinateA1.GetValue(), 506231.4);
    // The values after the centre point come behind blank third coordinates, so they would be
    // wrong if a blank field were skipped instead of counted.
    EXPECT_EQ(spiral.AngularDistance.GetValue(), 45);
    EXPECT_EQ(spiral.RadiusAdjustment.GetValue(), 0.5);
    const auto &receivers = header.All<P1_Receiver_streamermountedpreplotline_pointpositionrecorddefinition>();
    ASSERT_EQ(receivers.size(), 2u);
    EXPECT_EQ(receivers[1].ReceiverGroupNumber.GetValue(), 312);
    EXPECT_EQ(receivers[1].CoordinateA2.GetValue(), 6706900);
    // The second receiver leaves out CRS B altogether, which is accepted and leaves the coordinate
    // unset. Only a half given position is a fault.
    EXPECT_FALSE(receivers[1].CoordinateB1.IsSet());

    const auto &corners = header.All<P1_SurveyPerimeterPositions>();
    // The third corner repeats the number and position of the first to close the perimeter. Its
    // extension field is blank, which is allowed.
    ASSERT_EQ(corners.size(), 3u);
    EXPECT_EQ(corners[1].CoordinateA1.GetValue(), 510000);
    EXPECT_EQ(corners[0].RecordExtensionFields.values[0].GetValue(), 85.5);
}

namespace {

// These lines fit the definitions in CompleteHeader and the common header, so numbers and names
// belong together: object 1 is V1, 2 is G1 and 11 is S01. The tail holds the error ellipse, then
// 12 for the quality definition's extra field and 125.3 for the water depth.
constexpr std::string_view Vessel = "P1,0,L1001P1001,L1001,1001,1001,1,2024:05:01:01:02:03.123456,1,V1,1,,505231.4,"
                                    "6707123.9,,60.5,3.09,,,,,2.5,1.5,30,3,12,125.3";
// Two objects share one position, and names are matched to numbers in order, 2 with G1 and 3 with
// G1A. Position type 2 adds a third CRS that needs its third coordinate alone, hence the 6 after
// two blanks. Its point numbers may have fractions.
constexpr std::string_view Source = "S1,0,L1001P1001,L1001,1001.5,,1,2024:05:01:01:02:03.123456,2&3,G1&G1A,2,,505231.4,"
                                    "6706873.9,,60.5,3.09,,,,6,,,,,,";
// Holds two receivers, the most that receiver type 1 allows. The first has fields for CRS A, B and
// C, but the second goes from its CRS A coordinates straight to the error ellipse.
constexpr std::string_view Receivers = "R1,0,L1001P1001,L1001,1001,1001,1,2024:05:01:01:02:03.123456,11,S01,1,1,"
                                       "505281.4,6706623.9,8.1,60.5,3.1,,,,,2.5,1.5,30,,,7.5,2,505281.5,6706611.4,8.2,"
                                       "1.5,,20,,,7.6";
// Relates source point 1001.5 to receiver points 1001 to 1003. SourceRelation turns this round,
// with receiver point 1001 and source points 1001.5 to 1003.5.
constexpr std::string_view ReceiverRelation = "X1,0,1,T1,5017,1,1,L1001P1001,1001.5,1,2&3,G1&G1A,1,600,1,L1001P1001,"
                                              "1001,1003,1,50,RX,good";
constexpr std::string_view SourceRelation = "X1,1,1,T1,5017,1,1,L1001P1001,1001,1,50,RX,1,600,1,L1001P1001,1001.5,"
                                            "1003.5,1,2,G1,good";
// The position stands once, before the first time. The second prediction starts at its own time
// and takes over that position.
constexpr std::string_view Current = "D1,0,1,505231.4,6707123.9,2024:05:01:01:00:00,0.5,90,10,HW,Model,"
                                     "2024:05:01:02:00:00,0.6,,10,,";
constexpr std::string_view ShotEdit = "K1,0,L1001P1001,1001,1003,1,2,G1,4,Air Gun Array,1,Delete,Air leak";
constexpr std::string_view ReceiverEdit = "K1,1,L1001P1001,1001,1003,1,11,S01,2,Streamer,1,5,8,Delete,Noise";

} // namespace

TEST(P1DataChecks, PassGoodRecords) {
    for (const auto revision : {Px11Revision::Version10, Px11Revision::Version11, Px11Revision::Version20}) {
        CheckedHeader header(CompleteHeader, revision);
        for (const std::string_view line :
             {Vessel, Source, Receivers, ReceiverRelation, SourceRelation, Current, ShotEdit, ReceiverEdit}) {
            SCOPED_TRACE(line);
            const PxRecord &record = header.Check(line);
            if (record.Type() != RecordType::Unknown) { // only version 2.0 has all of them
                EXPECT_EQ(record.ErrorReport(), Texts());
            }
        }
    }
}

// References are looked up by kind, not just by number: object 11 is defined as S01, yet it is
// refused where an OBJREF[RX] is needed. Group 601 fails because the header defines groups up to
// 600.
TEST(P1DataChecks, FindOneFault) {
    const struct {
        std::string_view line, text, by, finding;
    } changes[] = {
        {Vessel, "1,V1", "1,G1", "OBJREF 1 does not match object name \"G1\", expected \"V1\""},
        {Vessel, ":01:02:", ":1:02:",
         "Field 8 \"Time\"  badly formatted date and time, should be like \"2010:04:20:23:34:12.22\""},
        {Vessel, "6707123.9,", "6707123.9,5",
         "Field 15 \"CRS A Coordinate 3\"  is given but the referenced CRS only has 2 dimensions"},
        {Vessel, "60.5,3.09,,", "60.5,3.09,,7",
         "Field 19 \"CRS C Coordinate 1\"  is given but this CRS is not being used"},
        {Vessel, ",125.3", ",125.3;2", "1 additional fields expected but 2 given"},
        {Vessel, "3,12,", "3,12;13,", "1 additional fields expected but 2 given"},
        {Source, "2&3", "2&1", "OBJREF 1 does not match object name \"G1A\", expected \"V1\""},
        {Source, ",6,", ",,", "Field 21 \"CRS C Coordinate 3\"  is not given but the referenced CRS requires it"},
        {Receivers, "7.6", "7.6,3,505281.6,6706598.9,8.3,,,,,,",
         "Max number of receivers per record for P1RXTYPEREF 1 is 2 but found 3"},
        {Receivers, "11,S01", "11,V1", "OBJREF 11 does not match object name \"V1\", expected \"S01\""},
        {ReceiverRelation, "5017,1,1", "5017,1,9", "Reference PRODSYSREF value 9 is not defined"},
        {ReceiverRelation, "2&3", "2&1", "OBJREF 1 does not match object name \"G1A\", expected \"V1\""},
        {ReceiverRelation, "50,RX", "11,S01", "Reference OBJREF[RX] value 11 is not defined"},
        {ReceiverRelation, "good", "good;2", "1 additional fields expected but 2 given"},
        {SourceRelation, "2,G1", "2,V1", "OBJREF 2 does not match object name \"V1\", expected \"G1\""},
        {SourceRelation, "50,RX", "11,S01", "Reference OBJREF[RX] value 11 is not defined"},
        {Current, "505231.4", "east",
         "Field 4 \"CRS A Coordinate 1\"  is not given but the referenced CRS requires it"},
        {ShotEdit, "2,G1", "2,V1", "OBJREF 2 does not match object name \"V1\", expected \"G1\""},
        {ShotEdit, "4,Air Gun", "101,Air Gun", "Reference OBJTYPEREF value 101 is not defined"},
        {ReceiverEdit, "2,Streamer", "101,Streamer", "References OBJTYPEREF and RXTYPEREF do not contain value 101"},
        {ReceiverEdit, "5,8", "5,601", "Reference GROUPREF value 601 is not defined"},
    };
    // One header serves all rows, so a faulty line must leave the definitions as they were for the
    // rows after it.
    CheckedHeader header(CompleteHeader, Px11Revision::Version20);
    for (const auto &[line, text, by, finding] : changes) {
        SCOPED_TRACE(by);
        EXPECT_EQ(header.Check(Replace(std::string(line), text, by)).ErrorReport(), Texts{std::string(finding)});
    }
}

// A record type can have several quality definitions. The one added here has a blank unit, which
// must not wipe out the units 1 and 3 that CompleteHeader already gave for type 1.
TEST(P1DataChecks, KeepGivenUnitsBesideBlankOnes) {
    const struct {
        const char *definition;
        std::string_view line;
    } kinds[] = {{"H1,1,0,1,Height Error,1,95,,", Vessel}, {"H1,2,0,1,Height Error,1,95,,", Receivers}};
    for (const auto &[definition, line] : kinds) {
        // The pieces join to 95,,1,,0 and 95,,,3,0, so first the second unit is blank and then the
        // first.
        for (const char *units : {"1,", ",3"}) {
            CheckedHeader header(CompleteHeader + definition + units + ",0\n");
            EXPECT_EQ(header.Check(line).ErrorReport(), Texts()) << definition << units;
        }
        // A unit that is given does replace the earlier one: 99 takes the place of 3, and the
        // lookup of its data type fails.
        CheckedHeader header(CompleteHeader + definition + "1,99,0\n");
        EXPECT_EQ(header.Check(line).ErrorReport(), Texts{"Cannot find data type for UNITREF 99"}) << definition;
    }
    // The trailing 1 and comma keep the receiver definition, which ends in 3,0, out of the
    // replacement. With no other definition to supply the second unit, the blank is reported.
    CheckedHeader header(Replace(CompleteHeader, "95,,1,3,1,", "95,,1,,1,"));
    EXPECT_EQ(header.Check(Vessel).ErrorReport(), Texts{"UNITREF is blank"}) << "never given";
}

TEST(P1DataChecks, AcceptReceiverEditsWithoutGroups) {
    CheckedHeader header(CompleteHeader, Px11Revision::Version20);
    // The comma stays so that both group fields are blank but still there. Blank groups must not
    // be looked up as group numbers.
    EXPECT_EQ(header.Check(Replace(std::string(ReceiverEdit), "5,8", ",")).ErrorReport(), Texts());
}

TEST(P1DataChecks, GiveValuesTheirTypes) {
    CheckedHeader header(CompleteHeader, Px11Revision::Version20);
    const auto &vessel = header.Check(Vessel).EntitiesOf<P1_PositionRecord>()->front();
    EXPECT_EQ(vessel.PreplotPointNumber.GetDataType(), VariantDataType::Integer);
    EXPECT_EQ(vessel.ErrorEllipseVerticalAxis.GetValue(), 3);
    EXPECT_EQ(vessel.ErrorEllipseAzimuth.GetValue(), 30);
    EXPECT_EQ(vessel.AdditionalQualityMeasures.values[0].GetValue(), 12);
    EXPECT_EQ(vessel.AdditionalDataFields.values[0].GetValue(), 125.3);
    const auto &source = header.Check(Source).EntitiesOf<P1_FiredEnergySourcePositionRecord>()->front();
    EXPECT_EQ(source.AcquisitionPointNumber.GetValue(), 1001.5);
    EXPECT_EQ(source.CoordinateC3.GetValue(), 6);
    const auto &receiver = header.Check(Receivers).EntitiesOf<P1_ReceiverPositionRecord>()->back();
    // The last receiver comes from the shorter repeated part, so these values show that its fields
    // are counted without CRS B and C.
    EXPECT_EQ(receiver.ReceiverGroupNumber.GetValue(), 2);
    EXPECT_EQ(receiver.CoordinateA3.GetValue(), 8.2);
    EXPECT_EQ(receiver.ErrorEllipseAzimuth.GetValue(), 20);
    EXPECT_EQ(receiver.AdditionalDataFields.values[0].GetValue(), 7.6);

    const auto &byReceiver = header.Check(ReceiverRelation).EntitiesOf<P1_ReceiverRelationRecord>()->front();
    // The relation definition names position type 2 for sources and receiver type 1, and point
    // numbers take their types from those. So source points are floating point and receiver points
    // are integers within one record.
    EXPECT_EQ(byReceiver.SourceAcqPointNumber.GetDataType(), VariantDataType::FloatingPoint);
    EXPECT_EQ(byReceiver.ToReceiverAcqPointNumber.GetDataType(), VariantDataType::Integer);
    const auto &bySource = header.Check(SourceRelation).EntitiesOf<P1_SourceRelationRecord>()->front();
    EXPECT_EQ(bySource.ToSourceAcqPointNumber.GetDataType(), VariantDataType::FloatingPoint);
    EXPECT_EQ(bySource.ReceiverAcqPointNumber.GetDataType(), VariantDataType::Integer);

    const auto &predictions = *header.Check(Current).EntitiesOf<P1_CurrentPredictionDataRecord>();
    ASSERT_EQ(predictions.size(), 2u);
    EXPECT_EQ(predictions[1].Coordinate2.GetValue(), 6707123.9);
    EXPECT_EQ(predictions[1].Time.GetDataType(), VariantDataType::DateAndTime);
    EXPECT_EQ(
        header.Check(ShotEdit).EntitiesOf<P1_ShotEditsRecordDefinition>()->front().ToAcquisitionPointNumber.GetValue(),
        1003);
    // Digits don't make a number here: the extra field of the A1 line is kept as text.
    EXPECT_EQ(header.All<P1_ProductionSystemAttributeRecord>()[0].AdditionalDataFields.values[0].GetText(), "5017");
}
