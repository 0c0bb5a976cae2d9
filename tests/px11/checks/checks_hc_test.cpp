#include "px11/entities/entities_hc.h"
#include "tests/px11/checked_header.h"

#include <set>

#include <gtest/gtest.h>

using namespace Domain;
using namespace Domain::Px11;

namespace {

using Texts = std::vector<std::string>;

} // namespace

TEST(CommonHeaderChecks, PassACompleteHeader) {
    for (const auto revision : {Px11Revision::Version10, Px11Revision::Version11, Px11Revision::Version20}) {
        SCOPED_TRACE(static_cast<int>(revision));
        const CheckedHeader header(CommonHeader, revision);
        EXPECT_EQ(header.Findings(), Texts());
        std::set<RecordType> types;
        for (const auto &record : header.records) {
            types.insert(record->Type());
            EXPECT_EQ(record->DefinedCRSNumber() > 0, IsCRSDefinitionRecordType(record->Type()));
        }
        for (auto type = RecordType::CC; type <= RecordType::HC_2_3_1; type = RecordType(static_cast<int>(type) + 1)) {
            EXPECT_EQ(types.contains(type), ExistsInRevision(type, revision)) << RecordTypeIdentifier(type);
        }
    }
}

TEST(CommonHeaderChecks, FindOneFault) {
    const struct {
        std::string_view text, by, finding;
    } changes[] = {
        {"OGP P1,1,1.1", "OGP P1,1&3,1.1", "Reference FORMATREF value 3 is not defined"},

        {"SI metre", "SI metre,9001,POSC,2.2,m\nHC,1,1,0,Unit of Measure,1,metre,length,2,,,,,,SI metre",
         "Reference UNITREF value 1 already defined"},
        {"scale,2,,,,,,", "scale,2,,,1,,,",
         "Field 12 \"Conversion Factor B for base unit\"  should be blank but was not"},
        {"2,1,0,0.3048,1,0", "2,1,0,0.3048,,0",
         "Mandatory Field 13 \"Conversion Factor C for non base unit\"  is blank"},
        {"foot,length", "foot,distance", "Quantity type name \"distance\" does not match name \"length\" of UNITREF 1"},
        {"scale,2", "scale,9", "Reference DATATYPEREF value 9 is not defined"},

        {"18,GPS", "18,GST", "Reference TIMEREF 2 name:\n    expected: \"GPS\"\n    found:    \"GST\""},
        {"GPS,1,1980:01:06", "GPS,1,", "Reference Date does not contain a valid date"},
        {"2024:05:01:01:02:03.5,2", "2024:05:01:1:02:03.5,2",
         "Field 8 \"Time Value\"  badly formatted date and time, should be like \"2010:04:20:23:34:12.22\""},

        {"5,4230,ED50,9.8,2020:01:01,EPSG", "5,4230,ED50,9.8,,EPSG",
         "Mandatory Field 10 \"Date of EPSG-compliant database referenced\"  is blank"},
        {"4326,2,Geographic 2D,WGS 84", "4326,2,Geographic 2D,WGS84",
         "Field 10 \"CRS Name\" , name for CRSREF 2 :\n    expected: \"WGS 84\"\n    found:    \"WGS84\""},
        {"4326,2,Geographic 2D", "4326,2,Geographic 3D",
         "Reference CRSTYPEREF 2 name:\n    expected: \"Geographic 2D\"\n    found:    \"Geographic 3D\""},
        {"4,1,32631", "4,1,32632",
         "Field 8 \"EPSG Horizontal CRS Code\" , EPSG code for CRSREF 1 :\n    expected: \"32631\"\n    found:    "
         "\"32632\""},
        {"4,3,5714", "4,3,5715",
         "Field 8 \"EPSG Vertical CRS Code\" , EPSG code for CRSREF 3 :\n    expected: \"5714\"\n    found:    "
         "\"5715\""},
        {"CRS,1,2,4326,WGS 84", "CRS,1,2,,WGS84",
         "Field 9 \"Base CRS Name\" , name for CRSREF 2 :\n    expected: \"WGS 84\"\n    found:    \"WGS84\""},
        {"1:HC,1,4,4,Geodetic Datum,2", "1:HC,1,4,4,Geodetic Datum,9", "Reference CRSREF value 9 is not defined"},
        {"E,8,DMSH", "E,3,DMSH",
         "Field 11 \"Units of Measure Name\" , name for UNITREF 3 :\n    expected: \"degree\"\n    found:    \"DMSH\""},
        {"6378137,1,metre", "6378137,1,meter",
         "Field 11 \"Units of Measure Name\" , name for UNITREF 1 :\n    expected: \"metre\"\n    found:    \"meter\""},
        {"Vertical Datum,3", "Vertical Datum,9", "Reference CRSREF value 9 is not defined"},
        {"Engineering Datum,6", "Engineering Datum,9", "Reference CRSREF value 9 is not defined"},
        {"Projection,1,16031", "Projection,9,16031", "Reference CRSREF value 9 is not defined"},
        {"Projection Method,1", "Projection Method,9", "Reference CRSREF value 9 is not defined"},
        {"8802,3,3,degree", "8802,3,3,deg",
         "Field 10 \"Units of Measure Name\" , name for UNITREF 3 :\n    expected: \"degree\"\n    found:    \"deg\""},
        {"2,Cartesian", "2,Ellipsoidal",
         "Reference CSTYPEREF 2 name:\n    expected: \"Cartesian\"\n    found:    \"Ellipsoidal\""},
        {"N,1,metre", "N,5,metre",
         "Field 13 \"Units of Measure Name\" , name for UNITREF 5 :\n    expected: \"foot\"\n    found:    \"metre\""},

        {"ED50 to WGS 84 (24),9.8,2020:01:01,EPSG", "ED50 to WGS 84 (24),9.8,2020:01:01,",
         "Mandatory Field 11 \"Source of EPSG-compliant database referenced\"  is blank"},
        {"EPSG Code/Name,1", "EPSG Code/Name,2", "Reference COTRANSREF value 2 is not defined"},
        {"5,4230,ED50,2", "5,4231,ED50,2",
         "Field 8 \"Source CRS EPSG Code\" , EPSG code for CRSREF 5 :\n    expected: \"4230\"\n    found:    \"4231\""},
        {"2,4326,WGS 84,EPSG-Nor", "2,4326,WGS84,EPSG-Nor",
         "Field 12 \"Target CRS Name\" , name for CRSREF 2 :\n    expected: \"WGS 84\"\n    found:    \"WGS84\""},
        {"Transformation Method,1", "Transformation Method,2", "Reference COTRANSREF value 2 is not defined"},
        {"file,1,8656", "file,2,8656", "Reference COTRANSREF value 2 is not defined"},
        {"-90.365,1,metre", "-90.365,5,metre",
         "Field 10 \"Units of Measure Name\" , name for UNITREF 5 :\n    expected: \"foot\"\n    found:    \"metre\""},
        {"60.5,3.09,,4", "60.5,3.09,12,4",
         "Field 11 \"Coordinate 3\"  is given but the referenced CRS only has 2 dimensions"},
        {"6707123.9,12.5", "6707123.9,", "Field 11 \"Coordinate 3\"  is not given but the referenced CRS requires it"},

        {"6,1,metre\nHC,2,1,0", "6,1,m\nHC,2,1,0",
         "Field 10 \"Offset Mode Unit Name\" , name for UNITREF 1 :\n    expected: \"metre\"\n    found:    \"m\""},
        {"Sample Interval,1,2", "Sample Rate,1,2",
         "Reference PSATTREF 2 name:\n    expected: \"Sample Interval\"\n    found:    \"Sample Rate\""},
        {"Night shift,,", "Night shift,,\nHC,2,1,1,Observer,1,100,Day shift,,",
         "PSATTREF \"100\" already has different name \"Operator\""},
        {"signatures,1,1,1", "signatures,2,1,1", "Reference PRODSYSREF value 2 is not defined"},
        {"Near field,1", "Near field,3", "Reference TRSREF value 3 is not defined"},
        {"1;;FFID;0", "1;;Shot;0",
         "Reference Event Attribute Record Extension Field Identifier 1 name:\n    expected: \"FFID\"\n    found:    "
         "\"Shot\""},
        {"1,1;;FFID;0", "2,1;;FFID;0", "2 extension field definitions expected but 1 given"},

        {"Natural Frequency,50,3", "Natural Frequency,50,2",
         "Reference RXATTREF 2 name:\n    expected: \"Damping Coefficient\"\n    found:    \"Natural Frequency\""},
        {"Natural Frequency,50", "Natural Frequency,11", "Reference OBJREF[RX] value 11 is not defined"},
        {"Outer string,3", "Outer string,2", "Reference OBJREF value 2 already defined"},
        {"Port source,2", "Vessel,2", "Object Full Name \"Vessel\" is not unique (not mandatory but recommended)"},
        {"Vessel,Model C", "Ship,Model C",
         "Reference OBJTYPEREF 1 name:\n    expected: \"Vessel\"\n    found:    \"Ship\""},
        {"Model C,1", "Model C,2", "Reference PRODSYSREF value 2 is not defined"},
        {"Streamer,,1,1,", "Streamer,,1,5,", "Reference OBJREF value 5 is not defined"},
        {"1&2,0,,,", "1&2,0,0.5,,", "Field 14 \"Along Offset\"  should be blank but was not"},
        {"Depth,2,31", "Depth,5,31", "Reference OBJREF value 5 is not defined"},
        {"Depth,2,31", "Depth,2,30",
         "Reference OBJATTREF 30 name:\n    expected: \"Number of Sub Arrays\"\n    found:    \"Nominal Towing "
         "Depth\""},
    };
    for (const auto &[text, by, finding] : changes) {
        SCOPED_TRACE(by);
        EXPECT_EQ(CheckedHeader(Replace(std::string(CommonHeader), text, by)).Findings(), Texts{std::string(finding)});
    }
}

TEST(CommonHeaderChecks, FindOneFaultOfVersion20) {
    const struct {
        std::string_view text, by, finding;
    } changes[] = {
        {"History,2", "History,1", "Reference VERREF value 1 already defined"},
        {"File Version,1&2,1", "File Version,1&9,1", "Reference CRSREF value 9 is not defined"},
        {"File Version,1&2,1", "File Version,1&2,3", "Reference VERREF value 3 is not defined"},
        {"6707123.9,,", "6707123.9,12,",
         "Field 11 \"Coordinate 3\"  is given but the referenced CRS only has 2 dimensions"},
        {"RX,3,", "RX,4,",
         "Reference RXTYPEREF 4 name:\n    expected: \"1C OBC Receiver\"\n    found:    \"Hydrophone\""},
        {"Spreader,4,SP1,100", "Spreader,4,SP1,30",
         "Reference OBJTYPEREF 30 name:\n    expected: \"Cross Cable Starboard\"\n    found:    \"Spreader\""},
    };
    for (const auto &[text, by, finding] : changes) {
        SCOPED_TRACE(by);
        const CheckedHeader header(Replace(std::string(CommonHeader), text, by), Px11Revision::Version20);
        EXPECT_EQ(header.Findings(), Texts{std::string(finding)});
    }
}

TEST(CommonHeaderChecks, AcceptBlanksThatTheCRSExplains) {
    // The axes of a bin grid need no unit, and a height stands alone in the third coordinate.
    std::string text = Replace(std::string(CommonHeader), "Inline,north,I,4,unity", "Inline,north,I,,");
    text = Replace(text, "60.5,3.09,,4,", "60.5,3.09,,3,,,8.5,6,12,30,,4,");
    CheckedHeader header(text, Px11Revision::Version11, false);
    EXPECT_EQ(header.Findings(), Texts());
    const auto &points = header.All<HC_ExamplePointConversion>();
    ASSERT_EQ(points.size(), 4u);
    EXPECT_EQ(points[1].Coordinate3.GetValue(), 8.5);
    EXPECT_EQ(points[2].Coordinate1.GetValue(), 12);
}

TEST(CommonHeaderChecks, GiveValuesTheirTypes) {
    CheckedHeader header(CommonHeader);
    const auto &units = header.All<HC_UnitsofMeasureDefinition>();
    EXPECT_EQ(units[0].SourceUnitCode.GetDataType(), VariantDataType::Text);
    EXPECT_EQ(units[1].SourceUnitCode.GetValue(), 9101);
    EXPECT_EQ(header.All<HC_ExampleUnitConversion>()[1].Value.GetValue(), 3.048);
    EXPECT_EQ(header.All<HC_ExampleTimeConversions>()[0].TimeValue.GetDataType(), VariantDataType::DateAndTime);
    EXPECT_EQ(header.All<HC_ExampleTimeConversions>()[1].TimeValue.GetValue(), 1398560541.5);
    EXPECT_NEAR(header.All<HC_PrimeMeridianDetails>()[0].GreenwichLongitude.GetValue(), 2.33722917, 1e-8);
    EXPECT_EQ(header.All<HC_ProjectionConversionParameterDetails>()[0].ParameterValue.GetValue(), 3);
    EXPECT_EQ(header.All<HC_CoordinateTransformationName>()[0].TransformationAccuracy.GetValue(), 1);
    EXPECT_EQ(header.All<HC_TransformationParameterDetails>()[0].ParameterValue.GetValue(), -90.365);
    EXPECT_EQ(header.All<HC_ExamplePointConversion>()[1].Coordinate3.GetValue(), 12.5); // of the compound CRS
    EXPECT_EQ(header.All<HC_ProductionSystemAttributes>()[0].AttributeValue.GetValue(), 0.002);
    EXPECT_EQ(header.All<HC_ProductionSystemAttributes>()[1].AttributeValue.GetDataType(), VariantDataType::Text);
    EXPECT_EQ(header.All<HC_PositioningObjectAttributes>()[0].AttributeValue.GetValue(), 6);
}

TEST(CommonHeaderChecks, KeepWhatDataRecordsAskFor) {
    CheckedHeader header(CommonHeader);
    EXPECT_EQ(header.types.TRSDataType.Get(1), VariantDataType::DateAndTime);
    EXPECT_EQ(header.types.AuxChannelDataType.Get(1), VariantDataType::FloatingPoint);
    EXPECT_EQ(header.types.AuxChannelTRS.Get(1), 1);
    EXPECT_EQ(header.types.AttributeRecordPointNumberType.Get(1), VariantDataType::Integer);
    EXPECT_EQ(header.types.AttributeRecordTRS.Get(1), 1);
    EXPECT_EQ(header.types.GunArray.Get(2), 2);
    EXPECT_EQ(header.types.GunArray.Get(3), 2); // a string belongs to the array that tows it
    EXPECT_EQ(header.refs.FindVesselObject(3), 1);
    EXPECT_TRUE(header.refs.CheckObjectName(50, "RX"));
    EXPECT_TRUE(header.refs.CheckReference(RefType::OBJTYPEREF, 100));
    std::vector<Variant> fields = {Variant("1001", VariantDataType::None)};
    EXPECT_TRUE(header.refs.CheckAdditionalFields(RefType::PSATTTYPEREF, 1, header.types, fields));
}

TEST(CommonHeaderChecks, CompleteTheFactorsOfAUnit) {
    const std::string text = Replace(std::string(CommonHeader), "2,1,0,0.3048,1,0", "2,1,,,,");
    const CheckedHeader header(text);
    EXPECT_EQ(header.Findings().size(), 4u);
    const HC_UnitsofMeasureDefinition &foot = header.All<HC_UnitsofMeasureDefinition>()[4];
    EXPECT_EQ(foot.ConversionFactorA, 0);
    EXPECT_EQ(foot.ConversionFactorB, 1);
    EXPECT_EQ(foot.ConversionFactorC, 1);
    EXPECT_EQ(foot.ConversionFactorD, 0);
}
