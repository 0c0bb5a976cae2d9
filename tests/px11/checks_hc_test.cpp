/*
 * Runs a header of linked records through the checks of each file version and compares the
 * complete list of findings. CheckedHeader picks the lines of one version, checks a record for
 * each against shared stores, and only then registers definitions and copies entities into a
 * header. Some tests expect silence, or one finding after one change; others read back typed
 * values and the definitions that data records need. As records refer to each other by number,
 * changing one line of the text can affect several tests.
 */
#include "foundation/string_utils.h"
#include "px11/entities_hc.h"
#include "px11/record_factory.h"
#include "px11/ref_data.h"
#include "px11/variant_data.h"

#include <set>

#include <gtest/gtest.h>

using namespace Domain;
using namespace Domain::Px11;

namespace {

using Texts = std::vector<std::string>;

/// Every record of the common header. Lines that begin with digits and a colon are only in some versions: 0 for 1.0, 1
/// for 1.1, 2 for 2.0.
constexpr std::string_view CompleteHeader = R"(
0:OGP,OGP P1,1,1.0,1,2012:05:01,10:00:00,L1001.p111,Test Maker
1:OGP,OGP P1,1,1.1,1,2024:05:01,10:00:00,L1001.p111,Test Maker
2:IOGP,IOGP P1,1,2.0,1,2024:05:01,10:00:00,L1001.p111,Test Maker
2:HC,0,0,0,File Version History,1,First issue,All lines,,1.0,2024:05:01,Test Maker,None
2:HC,0,0,0,File Version History,2,Second issue,All lines,Correction,1.1,2024:05:02,Test Maker,None
HC,0,1,0,Project Name,P17,North Field,2024:04:01,
HC,0,2,0,Survey Description,3D,Towed streamer,North Sea,578&826,NOR&GBR
HC,0,3,0,Geographic Extent,2.5,3.5,60.1,61.0
HC,0,4,0,Client,Field Owner
HC,0,5,0,Geophysical Contractor,Shooting Company
HC,0,6,0,Positioning Contractor,Survey Company
HC,0,7,0,Position Processing Contractor,Survey Company
2:HC,0,8,0,Preplot Producer,Survey Company
2:HC,0,9,0,Bin Grid Producer,Survey Company
HC,1,0,0,Reference Systems Summary,8,2,7,1
HC,1,1,0,Unit of Measure,1,metre,length,2,,,,,,SI metre,9001,POSC,2.2,m
HC,1,1,0,Unit of Measure,2,radian,angle,2,,,,,,SI radian,9101,EPSG Dataset,9.8,9101
HC,1,1,0,Unit of Measure,3,degree,angle,2,2,0,3.14159265358979,180,0,Degree,9102,EPSG Dataset,9.8,9102
HC,1,1,0,Unit of Measure,4,unity,scale,2,,,,,,Scale factor,9201,EPSG Dataset,9.8,9201
HC,1,1,0,Unit of Measure,5,foot,length,2,1,0,0.3048,1,0,International foot,9002,EPSG Dataset,9.8,9002
HC,1,1,0,Unit of Measure,6,date and time,time,11,,,,,,Gregorian date and time,,POSC,2.2,UTC
HC,1,1,0,Unit of Measure,7,second,time,2,,,,,,SI second,,POSC,2.2,s
HC,1,1,0,Unit of Measure,8,DMSH,angle,24,2,0,3.14159265358979,180,0,Degree minute second,9108,EPSG Dataset,9.8,9108
HC,1,1,1,Example Unit Conversion,1,5,10,1,3.048
HC,1,2,0,Time Reference System,1,1,0,UTC,0,,6
HC,1,2,0,Time Reference System,2,2,18,GPS,1,1980:01:06,7
HC,1,2,1,Example Time Conversion,1,1,2024:05:01:01:02:03.5,2,1398560541.5
HC,1,3,0,CRS Number/EPSG Code/Name/Source,1,32631,WGS 84 / UTM zone 31N,9.8,2020:01:01,EPSG,
HC,1,3,0,CRS Number/EPSG Code/Name/Source,2,4326,WGS 84,9.8,2020:01:01,EPSG,
HC,1,3,0,CRS Number/EPSG Code/Name/Source,3,5714,MSL height,9.8,2020:01:01,EPSG,
HC,1,3,0,CRS Number/EPSG Code/Name/Source,4,,UTM and height,,,,
HC,1,3,0,CRS Number/EPSG Code/Name/Source,5,4230,ED50,9.8,2020:01:01,EPSG,
HC,1,3,0,CRS Number/EPSG Code/Name/Source,6,,Bin grid,,,,
2:HC,1,3,1,File Version,1&2,1
01:HC,1,4,0,CRS Number/EPSG Code/Type/Name,1,32631,1,Projected,WGS 84 / UTM zone 31N
2:HC,1,4,0,CRS Number/EPSG Code/Type/Name,1,32631,1,Projected 2D,WGS 84 / UTM zone 31N
HC,1,4,0,CRS Number/EPSG Code/Type/Name,2,4326,2,Geographic 2D,WGS 84
HC,1,4,0,CRS Number/EPSG Code/Type/Name,3,5714,5,Vertical,MSL height
HC,1,4,0,CRS Number/EPSG Code/Type/Name,4,,7,Compound,UTM and height
HC,1,4,0,CRS Number/EPSG Code/Type/Name,6,,6,Engineering,Bin grid
0:HC,1,4,1,Compound Horizontal CRS,4,1,WGS 84 / UTM zone 31N
12:HC,1,4,1,Compound Horizontal CRS,4,1,32631,WGS 84 / UTM zone 31N
0:HC,1,4,2,Compound Vertical CRS,4,3,MSL height
12:HC,1,4,2,Compound Vertical CRS,4,3,5714,MSL height
0:HC,1,4,3,Base Geographic CRS,1,2,4326
1:HC,1,4,3,Base Geographic CRS,1,2,4326,WGS 84
2:HC,1,4,3,Base CRS Details,1,2,4326,WGS 84
0:HC,1,4,4,Geodetic Datum,2,6326,World Geodetic System 1984
1:HC,1,4,4,Geodetic Datum,2,6326,World Geodetic System 1984,
2:HC,1,4,4,Geodetic Datum,5,6230,European Datum 1950,,,
2:HC,1,4,4,Dynamic Geodetic Datum,2,6326,World Geodetic System 1984,,,2005
HC,1,4,5,Prime Meridian,2,8903,Paris,2 20 14.025 E,8,DMSH
HC,1,4,6,Ellipsoid,2,7030,WGS 84,6378137,1,metre,298.257223563
HC,1,4,7,Vertical Datum,3,5100,Mean Sea Level
HC,1,4,8,Engineering Datum,6,,Corner of the grid
HC,1,5,0,Projection,1,16031,UTM zone 31N
HC,1,5,1,Projection Method,1,9807,Transverse Mercator,5
HC,1,5,2,Longitude of natural origin,1,8802,3,3,degree
HC,1,6,0,Coordinate System,1,4400,Cartesian 2D CS,2,Cartesian,2
HC,1,6,0,Coordinate System,2,6422,Ellipsoidal 2D CS,3,Ellipsoidal,2
HC,1,6,0,Coordinate System,3,6499,Vertical CS,5,Vertical,1
HC,1,6,0,Coordinate System,6,,Bin grid,1,Affine,2
HC,1,6,1,Coordinate System Axis 1,1,1,1,Easting,east,E,1,metre
HC,1,6,1,Coordinate System Axis 2,1,2,2,Northing,north,N,1,metre
HC,1,6,1,Coordinate System Axis 1,2,1,106,Geodetic latitude,north,Lat,3,degree
HC,1,6,1,Coordinate System Axis 2,2,2,107,Geodetic longitude,east,Long,3,degree
HC,1,6,1,Coordinate System Axis 1,3,1,114,Gravity-related height,up,H,1,metre
HC,1,6,1,Coordinate System Axis 1,6,1,,Inline,north,I,4,unity
HC,1,6,1,Coordinate System Axis 2,6,2,,Crossline,east,J,4,unity
HC,1,7,0,Transformation Number/EPSG Code/Name/Source,1,1613,ED50 to WGS 84 (24),9.8,2020:01:01,EPSG,
HC,1,8,0,Transformation Number/EPSG Code/Name,1,1613,ED50 to WGS 84 (24),1
HC,1,8,1,Source CRS/Target CRS/Version,1,5,4230,ED50,2,4326,WGS 84,EPSG-Nor S62 2001
HC,1,8,2,Transformation Method,1,9606,Position Vector transformation,1,7
HC,1,8,3,Latitude and longitude difference file,1,8656,shifts.gsb,0
HC,1,8,4,X-axis translation,1,8605,-90.365,1,metre,1
HC,1,9,0,Example Point Conversion,1,North,2,60.5,3.09,,4,505231.4,6707123.9,12.5
2:HC,1,9,1,Example Point Conversion,2,South,2,60.5,3.09,,2021.5,1,505231.4,6707123.9,,
HC,2,0,0,Survey Configuration,1,1,6,1,metre
HC,2,1,0,Recording System,1,Recorder,Model A,1.0,2020:01:01
HC,2,1,1,Sample Interval,1,2,0.002,7,second
HC,2,1,1,Operator,1,100,Night shift,,
HC,2,1,2,Gun signatures,1,1,1,Analogue,Near field,1,7,second
12:HC,2,1,3,Shot attributes,1,1,1,1,1,1;;FFID;0
01:HC,2,2,0,Receiver of all streamers,50,RX,Hydrophone,Model B
2:HC,2,2,0,Receiver of all streamers,50,RX,3,Hydrophone,Model B
HC,2,2,1,Natural Frequency,50,3,12,,
HC,2,2,1,Colour,50,100,Yellow,0,
HC,2,3,0,Streamer 1,11,S01,2,Streamer,,1,1,-450,-300,-8,Front of streamer,1,0,0
HC,2,3,0,Vessel,1,V1,1,Vessel,Model C,1,,0,0,0,Steered point,2,1,0
HC,2,3,0,Port source,2,G1,4,Air Gun Array,,,1,0,-250,-6,Centre of source,1,0,0
HC,2,3,0,Outer string,3,G1A,9,Gun String,,,2,,,,Centre of string,,,
HC,2,3,0,Spreader,4,SP1,100,Spreader,,,1&2,0,,,Middle of rope,,,
HC,2,3,1,Nominal Towing Depth,2,31,6,1,metre
01:CC,1,0,0,Written by hand, not by a machine
2:CC,1,3,0,Taken from the preplot, except CRS 6
2:CC,0,0,0,Written by hand, not by a machine
)";

// All work happens in the constructor. Afterwards refs and types hold what the header defined, so
// a test can go on asking them as a data record would.
struct CheckedHeader {
    // With reportBlankFields false, mandatory fields that are blank are tolerated by the checks.
    explicit CheckedHeader(std::string_view header, Px11Revision revision = Px11Revision::Version11,
                           bool reportBlankFields = true) {
        const PxRecordFactory factory{revision};
        int lineNumber = 0;
        for (std::string_view line : Utils::SplitString(header, '\n', true)) {
            // The length of the version prefix, 2 for "12:HC". A line without any other character
            // would give npos, which min cuts down to the length of the line so that substr and
            // remove_prefix stay within it.
            const std::size_t digits = std::min(line.find_first_not_of("012"), line.size());
            // Relies on the revisions having the values 0, 1 and 2, the same digits as in the
            // prefixes.
            const char version = static_cast<char>('0' + static_cast<int>(revision));
            // A line without digits belongs to all versions. For version 1.1 the character is 1,
            // so "01:" and "12:" are taken and "2:" is skipped.
            if (!line.empty() && (digits == 0 || line.substr(0, digits).find(version) != std::string_view::npos)) {
                // Removes the digits and the colon: 3 characters of "12:HC", none when there is no
                // prefix.
                line.remove_prefix(digits ? digits + 1 : 0);
                // Counts only the lines that are used, so the numbers run from 1 without gaps in
                // every version.
                records.push_back(factory.CreateRecord(std::string(line), ++lineNumber));
                // Checks run in the order of the lines, and a reference is valid only if an
                // earlier line defined it. A unit or CRS must therefore stand above the records
                // that use it.
                records.back()->RunChecks(refs, types, reportBlankFields);
            }
        }
        // A second pass, after all records have been checked. CopyToHeader comes last so that the
        // header receives the values as the checks and RegisterDefinitions leave them.
        for (const auto &record : records) {
            record->RegisterDefinitions(refs, types);
            record->CopyToHeader(header_);
        }
    }

    // Gathers the reports of the records in the order of the lines. It doesn't look into refs or
    // types, where findings of calls made directly by a test would be.
    Texts Findings() const {
        Texts findings;
        for (const auto &record : records) {
            const Texts report = record->ErrorReport();
            findings.insert(findings.end(), report.begin(), report.end());
        }
        return findings;
    }

    template <class Entity> const std::vector<Entity> &All() const { return header_.All<Entity>(); }

    PxRecordsRefData refs{1};
    PxRecordsVariantData types;
    // The records are owned here and live as long as the header, so that their reports can be read
    // after the constructor.
    std::vector<std::unique_ptr<PxRecord>> records;

  private:
    Px11Header header_;
};

// Makes the one change of a test case. The text must occur exactly once: a missing text would test
// nothing, and a second occurrence would leave it unclear which record was meant.
std::string Replace(std::string header, std::string_view text, std::string_view by) {
    const std::size_t place = header.find(text);
    EXPECT_NE(place, std::string::npos) << text;
    // When nothing was found, npos + 1 wraps round to 0, so this searches again from the start and
    // adds no second failure.
    EXPECT_EQ(header.find(text, place + 1), std::string::npos) << text;
    // Returns the header unchanged if the text is missing, since replace would throw for a place
    // beyond the end.
    return place == std::string::npos ? header : header.replace(place, text.size(), by);
}

} // namespace

TEST(CommonHeaderChecks, PassACompleteHeader) {
    for (const auto revision : {Px11Revision::Version10, Px11Revision::Version11, Px11Revision::Version20}) {
        SCOPED_TRACE(static_cast<int>(revision));
        const CheckedHeader header(CompleteHeader, revision);
        EXPECT_EQ(header.Findings(), Texts());
        // Collects the record types that really occur, for comparison with the full range of types
        // below.
        std::set<RecordType> types;
        for (const auto &record : header.records) {
            types.insert(record->Type());
            // A record has a CRS number above 0 exactly when its type is one that defines a CRS.
            EXPECT_EQ(record->DefinedCRSNumber() > 0, IsCRSDefinitionRecordType(record->Type()));
        }
        // Steps through the enumeration by number, with both ends included, so it depends on the
        // types from CC to HC_2_3_1 standing together without gaps.
        for (auto type = RecordType::CC; type <= RecordType::HC_2_3_1; type = RecordType(static_cast<int>(type) + 1)) {
            // Works in both directions: each type of the version needs a line in CompleteHeader,
            // and no type of another version may slip in. A new header record type fails here
            // until the text has a line for it.
            EXPECT_EQ(types.contains(type), ExistsInRevision(type, revision)) << RecordTypeIdentifier(type);
        }
    }
}

TEST(CommonHeaderChecks, FindOneFault) {
    // Each text must be long enough to be unique, even among lines of other versions. That is why
    // one row begins with "1:HC,1,4,4": the line for version 1.0 is otherwise the same. Field
    // numbers count from 1 with HC as the first; in "unity,scale,2,,,1" unity is field 7, so the 1
    // is field 12.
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
    // Compares the whole list, so a change that causes a further finding in a record that depends
    // on the spoilt one fails as well. Only the lines of version 1.1 are read, the default of
    // CheckedHeader.
    for (const auto &[text, by, finding] : changes) {
        SCOPED_TRACE(by);
        EXPECT_EQ(CheckedHeader(Replace(std::string(CompleteHeader), text, by)).Findings(),
                  Texts{std::string(finding)});
    }
}

TEST(CommonHeaderChecks, FindOneFaultOfVersion20) {
    // These faults need the rules or the lines of version 2.0. The header defines file versions 1
    // and 2, so 3 is unknown, and the second row shows that each CRS in a list such as 1&9 is
    // looked up.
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
        const CheckedHeader header(Replace(std::string(CompleteHeader), text, by), Px11Revision::Version20);
        EXPECT_EQ(header.Findings(), Texts{std::string(finding)});
    }
}

TEST(CommonHeaderChecks, AcceptBlanksThatTheCRSExplains) {
    // The axes of a bin grid need no unit, and a height stands alone in the third coordinate.
    std::string text = Replace(std::string(CompleteHeader), "Inline,north,I,4,unity", "Inline,north,I,,");
    // Inserts two points between the existing ones. CRS 3 has blanks in coordinates 1 and 2 and
    // the height 8.5 in the third; CRS 6 has 12 and 30 and a blank third.
    text = Replace(text, "60.5,3.09,,4,", "60.5,3.09,,3,,,8.5,6,12,30,,4,");
    CheckedHeader header(text, Px11Revision::Version11, false);
    EXPECT_EQ(header.Findings(), Texts());
    const auto &points = header.All<HC_ExamplePointConversion>();
    // One record gives an entity for each point: CRS 2, 3, 6 and 4 in that order. The test has to
    // stop here if there are fewer, because the indices below would reach past the end.
    ASSERT_EQ(points.size(), 4u);
    EXPECT_EQ(points[1].Coordinate3.GetValue(), 8.5);
    EXPECT_EQ(points[2].Coordinate1.GetValue(), 12);
}

TEST(CommonHeaderChecks, GiveValuesTheirTypes) {
    CheckedHeader header(CompleteHeader);
    const auto &units = header.All<HC_UnitsofMeasureDefinition>();
    // The unit's own code has no declared type. It becomes a number if it can be read as one: "m"
    // stays text and 9101 doesn't.
    EXPECT_EQ(units[0].SourceUnitCode.GetDataType(), VariantDataType::Text);
    EXPECT_EQ(units[1].SourceUnitCode.GetValue(), 9101);
    // The second half of the example, 10 feet at 0.3048 metres each.
    EXPECT_EQ(header.All<HC_ExampleUnitConversion>()[1].Value.GetValue(), 3.048);
    // The type of a time comes from the unit of its time reference system. System 1 uses unit 6, a
    // date and time; system 2 uses unit 7, seconds in floating point.
    EXPECT_EQ(header.All<HC_ExampleTimeConversions>()[0].TimeValue.GetDataType(), VariantDataType::DateAndTime);
    // Seconds since 1980:01:06 for the same moment, including the 18 seconds by which GPS is ahead
    // of UTC.
    EXPECT_EQ(header.All<HC_ExampleTimeConversions>()[1].TimeValue.GetValue(), 1398560541.5);
    // Unit 8 is written as degrees, minutes, seconds and hemisphere and is converted to degrees: 2
    // + 20/60 + 14.025/3600 = 2.33722917. The sum is not exact in binary, hence the tolerance.
    EXPECT_NEAR(header.All<HC_PrimeMeridianDetails>()[0].GreenwichLongitude.GetValue(), 2.33722917, 1e-8);
    EXPECT_EQ(header.All<HC_ProjectionConversionParameterDetails>()[0].ParameterValue.GetValue(), 3);
    EXPECT_EQ(header.All<HC_CoordinateTransformationName>()[0].TransformationAccuracy.GetValue(), 1);
    EXPECT_EQ(header.All<HC_TransformationParameterDetails>()[0].ParameterValue.GetValue(), -90.365);
    EXPECT_EQ(header.All<HC_ExamplePointConversion>()[1].Coordinate3.GetValue(), 12.5); // of the compound CRS
    EXPECT_EQ(header.All<HC_ProductionSystemAttributes>()[0].AttributeValue.GetValue(), 0.002);
    // Night shift has no unit and stays text, while the sample interval above has unit 7 and
    // becomes a number.
    EXPECT_EQ(header.All<HC_ProductionSystemAttributes>()[1].AttributeValue.GetDataType(), VariantDataType::Text);
    EXPECT_EQ(header.All<HC_PositioningObjectAttributes>()[0].AttributeValue.GetValue(), 6);
}

TEST(CommonHeaderChecks, KeepWhatDataRecordsAskFor) {
    CheckedHeader header(CompleteHeader);
    // Reaches the answer in two steps: TRS 1 names unit 6, and that unit has the data type code
    // 11.
    EXPECT_EQ(header.types.TRSDataType.Get(1), VariantDataType::DateAndTime);
    // The channel record names TRS 1 and unit 7, and the channel takes its type from the unit.
    EXPECT_EQ(header.types.AuxChannelDataType.Get(1), VariantDataType::FloatingPoint);
    EXPECT_EQ(header.types.AuxChannelTRS.Get(1), 1);
    EXPECT_EQ(header.types.AttributeRecordPointNumberType.Get(1), VariantDataType::Integer);
    EXPECT_EQ(header.types.AttributeRecordTRS.Get(1), 1);
    // Object 2 is an air gun array itself and therefore its own array.
    EXPECT_EQ(header.types.GunArray.Get(2), 2);
    EXPECT_EQ(header.types.GunArray.Get(3), 2); // a string belongs to the array that tows it
    // Object 3 is towed by 2 and 2 by the vessel 1.
    EXPECT_EQ(header.refs.FindVesselObject(3), 1);
    // Receivers of all streamers share the object numbers and short names with other objects, so
    // 50 is found as RX.
    EXPECT_TRUE(header.refs.CheckObjectName(50, "RX"));
    // Code 100 is a type of the user's own, which the Spreader record brings in.
    EXPECT_TRUE(header.refs.CheckReference(RefType::OBJTYPEREF, 100));
    // One field, because the shot attribute record declares one extension field, FFID. Its type is
    // still open, and the check receives the type store to settle it.
    std::vector<Variant> fields = {Variant("1001", VariantDataType::None)};
    EXPECT_TRUE(header.refs.CheckAdditionalFields(RefType::PSATTTYPEREF, 1, header.types, fields));
}

TEST(CommonHeaderChecks, CompleteTheFactorsOfAUnit) {
    // Blanks all four conversion factors of the foot but leaves its base unit 1 in place, which
    // makes the factors mandatory.
    const std::string text = Replace(std::string(CompleteHeader), "2,1,0,0.3048,1,0", "2,1,,,,");
    const CheckedHeader header(text);
    // One finding for each blank factor.
    EXPECT_EQ(header.Findings().size(), 4u);
    const HC_UnitsofMeasureDefinition &foot = header.All<HC_UnitsofMeasureDefinition>()[4];
    // Each blank is still filled with a neutral value. In (A + B * x) / (C + D * x) the factors 0,
    // 1, 1 and 0 give x back, so the unit behaves like its base unit and the divisor isn't zero.
    EXPECT_EQ(foot.ConversionFactorA, 0);
    EXPECT_EQ(foot.ConversionFactorB, 1);
    EXPECT_EQ(foot.ConversionFactorC, 1);
    EXPECT_EQ(foot.ConversionFactorD, 0);
}
