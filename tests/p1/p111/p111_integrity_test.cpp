/*
 * Feeds changed copies of a good P1/11 header through the header decoder and the integrity
 * checker, and compares the findings with the expected ones. Most tests hand Expect a list of
 * cases: text changes, the findings they cause in order, and where needed a layout version and
 * checker options. Check decodes the lines, runs the checker once and returns its errors. The
 * checker reads its EPSG dataset and unit dictionaries from the fixture's folder. GoogleTest makes
 * a new fixture for each test, so a test may alter that folder without disturbing the others.
 */
#include "epsg/epsg_paths.h"
#include "foundation/sqlite/sqlite.h"
#include "foundation/text/number_text.h"
#include "px11/header_decoder.h"
#include "px11/integrity/px11_integrity_checker.h"
#include "tests/p1/p111/changed_header.h"
#include "tests/survey/utm.h"

#include <numbers>

using namespace Domain;
using Px11::RecordType;

namespace {

using Texts = std::vector<std::string>;

// Keeps what stands before the first P1 record. Without such a record find returns npos, and
// substr then takes the whole file.
Texts LinesOf(const std::string &file) { return Utils::SplitString(file.substr(0, file.find("\nP1,")), '\n'); }

struct Decoded : Px11HeaderDecoder {
    explicit Decoded(const Texts &texts) {
        for (const std::string &text : texts) {
            // Numbers start at 1, one more than the lines taken so far. Expect depends on this
            // when it turns a line number back into an index.
            Add(text, static_cast<int>(lines.size()) + 1);
        }
        Finish();
    }
};

struct Finding {
    std::string inLine; // a part of its line; empty for none
    std::string message;
};

// A case that ends early gets no findings, the default layout and default options, so a case with
// changes alone says that they are acceptable. The list of changes must not be empty, because
// Expect names the case after its last one.
struct Case {
    HeaderChanges changes;
    std::vector<Finding> findings = {};
    Survey::P111Layout layout = {};
    Px11IntegrityOptions options = {};
};

std::string Label(RecordType type) { return FormatPxRecordTypeLabel(type); }

// The expected number is text because the checker may word it as a range. "0 or fewer " brings its
// own blank, so that message has two blanks before the label.
Finding WrongCount(const std::string &owner, const std::string &expected, RecordType type, int found) {
    return {owner, "Record set incorrect: expected " + expected + " " + Label(type) + " records but found " +
                       std::to_string(found)};
}

// Both values are passed as printed in the report, with its number of decimals: "500000.02 , 0.00"
// for metres and "0.00000000 , 3.10000000" for degrees.
std::string Differs(const std::string &inFile, const std::string &calculated) {
    return "conversion results differ:\n    value in file:    " + inFile + "\n    value calculated: " + calculated;
}

class HeaderIntegrity : public testing::Test {
  protected:
    // The second header may supply records that the first one lacks. It is empty unless a test
    // passes lines for it.
    std::vector<PxRecordErrors> Check(const Texts &lines, const Px11IntegrityOptions &options = {}, int fileType = 1,
                                      const Texts &secondLines = {}) {
        Decoded decoded(lines);
        const Decoded second(secondLines);
        Px11IntegrityChecker checker(fileType, decoded.Revision(), options, decoded.header, second.header,
                                     decoded.dataTypes, folder_.Path());
        checker.Check();
        return checker.GetErrors();
    }

    // Turns expected and actual findings into lists of "place | message" and compares these as a
    // whole, so that order, number and wording count, and a failure prints both lists.
    void Expect(const std::vector<Case> &cases) {
        for (const auto &[changes, expected, layout, options] : cases) {
            SCOPED_TRACE(changes.back().by);
            const Texts lines = LinesOf(ChangedFile(changes, layout));
            Texts wanted;
            for (const Finding &finding : expected) {
                wanted.push_back(finding.inLine + " | " + finding.message);
            }
            Texts found;
            for (const PxRecordErrors &finding : Check(lines, options)) {
                // Line number 0 marks a finding that belongs to no line, such as one on a record
                // that isn't there. Its recordLine must then be empty. A number beyond the header
                // makes at() throw, which fails the test.
                const std::string line = finding.lineNumber > 0 ? lines.at(finding.lineNumber - 1) : "";
                EXPECT_EQ(finding.recordLine, line);
                // found.size() is the index of the finding at hand, as one entry is added per
                // round. If the expected part occurs in the line, it stands in for the line and
                // the two texts can match. Otherwise the full line goes into the list and a
                // failure shows where the finding really was. An empty part thus matches just a
                // finding without a line.
                const std::string part = found.size() < expected.size() ? expected[found.size()].inLine : "";
                const bool isThere = !part.empty() && Utils::ContainsText(line, part);
                // A finding can hold several errors for its record; the first is the one compared.
                found.push_back((isThere ? part : line) + " | " + finding.errors.at(0).message);
            }
            EXPECT_EQ(found, wanted);
        }
    }

    DatabasesFolder folder_;
};

// The texts from here to Grid, except Missing, are pieces of the good header that cases replace or
// look for, so they must match it to the letter.
const std::string Extent = "2.5,3.5,60.1,61.0";
// 10 US survey feet are 3.048006 m.
const std::string UnitExample = "Conversion,1,5,10,1,3.048006";
// The second time scale counts seconds from 2024:01:01, so one day and one hour and a half second
// later is 86400 + 3600 + 0.5 = 90000.5.
const std::string TimeExample = "1,2024:01:02:01:00:00.5,2,90000.5";
const std::string Missing = "Mandatory record missing: ";
const std::string Grid = "Name/Source,1,32631";
const std::string Shift = "Name/Source,1,,Shift";

// Adds unit 9 and raises the declared number of units from 8 to 9 along with it. Without that the
// summary check would add a finding of its own to every case that uses this.
HeaderChanges WithUnit(const std::string &fields) {
    return {{"Summary,8,", "Summary,9,"}, {"HC,1,1,1,", "HC,1,1,0,Unit of Measure,9," + fields + "\nHC,1,1,1,"}};
}

// CRS 5, a geographic CRS without a code. Points in it can be converted to the grid without a
// transformation; for the one on another datum that fails.
HeaderChanges Copy() { return SecondGeographicCRS("", "Copy"); }
HeaderChanges OnAnotherDatum() { return SecondGeographicCRS("", "Copy", ",Another datum"); }
// The method text may run on over several lines, so a caller can append parameter or file records
// after a line break.
HeaderChanges CopyWith(const std::string &method) { return Copy() + Transformation("5,,Copy,2,4326,WGS 84", method); }

constexpr char BinGridMethod[] = R"(9666,P6 I=J+90 seismic bin grid coordinate operation,1,10
HC,1,8,4,Bin grid origin I,1,8733,0,8,unity,0
HC,1,8,4,Bin grid origin J,1,8734,0,8,unity,0
HC,1,8,4,Bin grid origin Easting,1,8735,500000,1,metre,0
HC,1,8,4,Bin grid origin Northing,1,8736,6700000,1,metre,0
HC,1,8,4,Scale factor of bin grid,1,8737,1,8,unity,0
HC,1,8,4,Bin width on I-axis,1,8738,25,1,metre,0
HC,1,8,4,Bin width on J-axis,1,8739,25,1,metre,0
HC,1,8,4,Map grid bearing of bin grid J-axis,1,8740,0,3,degree,0
HC,1,8,4,Bin node increment on I-axis,1,8741,1,8,unity,0
HC,1,8,4,Bin node increment on J-axis,1,8742,1,8,unity,0)";

// CRS 5, with bins of 25 m whose J axis points north, and examples at its four corners and its middle.
HeaderChanges BinGrid(const char *method = BinGridMethod) {
    // The summary must declare five CRSs once CRS 5 is added. The two H6 records at the end state
    // the axis directions, 90 and 0 degrees, which the checker compares with the method's bearing.
    HeaderChanges changes = {{"Summary,8,2,4,", "Summary,8,2,5,"},
                             {"", R"(HC,1,3,0,CRS Number/EPSG Code/Name/Source,5,,Bins,,,,
HC,1,4,0,CRS Number/EPSG Code/Type/Name,5,,6,Engineering,Bins
HC,1,4,8,Engineering Datum,5,,Bins
HC,1,6,0,Coordinate System,5,,Bins,1,Affine,2
HC,1,6,1,Coordinate System Axis 1,5,1,,Bin grid I,J-axis plus 90,I,8,unity
HC,1,6,1,Coordinate System Axis 2,5,2,,Bin grid J,see operation,J,8,unity
H6,3,0,0,I Axis Direction/Orientation,3,5,90.0,3,degree
H6,3,0,0,J Axis Direction/Orientation,6,5,0.0,3,degree)"}};
    // The good header has an example number 1 already, so these get 2 to 6.
    int number = 1;
    for (const auto &[i, j] : {std::pair(0, 0), {0, 40}, {40, 0}, {40, 40}, {20, 20}}) {
        const int easting = 500000 + 25 * i;
        const int northing = 6700000 + 25 * j;
        // The geographic position comes from the test's own formulas, not from the code under
        // test. It is in radians and is written in degrees with nine decimals, about 0.1 mm on the
        // ground, so that rounding can't cause a finding.
        const Survey::LatLon place = Survey::ToLatLon({}, easting, northing);
        changes.push_back(
            {"", Utils::StrFormat("HC,1,9,0,Example Point Conversion,%d,Bin,5,%d,%d,,1,%d,%d,,2,%.9f,%.9f,", ++number,
                                  i, j, easting, northing, place.latitude * 180 / std::numbers::pi,
                                  place.longitude * 180 / std::numbers::pi)});
    }
    // The operation leads from the grid to the bins. Its method is a parameter so that a test can
    // put one in that is no bin grid method.
    return changes + Transformation("1,32631,WGS 84 / UTM zone 31N,5,,Bins", method);
}

} // namespace

TEST_F(HeaderIntegrity, WantsTheMandatoryRecordsOfEachFileType) {
    const Px11IntegrityOptions options = {.checkEPSG = false};
    // With no lines at all, each mandatory record gives one finding, so the size is the number of
    // mandatory records for that file type. Type 3 has none.
    for (const auto &[fileType, count] : {std::pair(1, 19U), {2, 17U}, {6, 14U}, {3, 0U}}) {
        EXPECT_EQ(Check({}, options, fileType).size(), count) << fileType;
    }
    EXPECT_EQ(Check({}, options).front().errors[0].message, Missing + "\"OGP - File Identification Record\"");
    // A record that the first header lacks isn't reported if the second header has it.
    EXPECT_TRUE(Check(LinesOf(ChangedFile({Without("HC,0,4,0")})), {}, 1, {"HC,0,4,0,Client,Example Oil"}).empty());
    EXPECT_EQ(Check(LinesOf(ChangedFile(BinGrid())), {}, 6).back().errors[0].message,
              Missing + "\"H6,3,0,0 - Bin Grid Attributes\" (expected 6, found 2)");
}

TEST_F(HeaderIntegrity, ComparesDefinitionsWithOneAnother) {
    // The two blanks before "specifies" belong to the checker's message. The name of a field can
    // depend on the layout version: field 9 counts operations, but in version 2.0 transformations.
    const auto count = [](const char *line, const std::string &field, int stated, RecordType type, int found) {
        return Finding{line, "Field " + field + "  specifies " + std::to_string(stated) + " " + Label(type) +
                                 " records but found " + std::to_string(found)};
    };
    // The extent reads west, east, south, north. West may exceed east where the area crosses the
    // 180 degree meridian: 170 to -170 spans 20 degrees, and 180 to -150 and 150 to -180 span 30,
    // which pass. From 150 to -170 it is 40 degrees, which is reported. A blank count is taken as
    // 0, so the blank number of units reads as 0 stated against 8 found, and the blank number of
    // towed objects as 0 against 5.
    Expect({
        {{Without("HC,0,4,0")}, {{"", Missing + "\"HC,0,4,0 - Client\""}}},
        {{{Extent, "-180,180,-90,90"}}},
        {{{Extent, "170,-170,0,0"}}},
        {{{Extent, "180,-150,0,0"}}},
        {{{Extent, "150,-180,0,0"}}},
        {{{Extent, "150,-170,10,5"}},
         {{"HC,0,3,0", "Easternmost Longitude should be greater than Westernmost Longitude"},
          {"HC,0,3,0", "Northernmost Longitude should be greater than Southernmost Longitude"}}},
        {{{Extent, "-181,181,-91,91"}},
         {{"HC,0,3,0", "Easternmost Longitude should be within +/- 180"},
          {"HC,0,3,0", "Westernmost Longitude should be within +/- 180"},
          {"HC,0,3,0", "Southernmost Latitude should be within +/- 90"},
          {"HC,0,3,0", "Northernmost Latitude should be within +/- 90"}}},
        {WithUnit("metre,length,2,,,,,,SI metre,9001,EPSG Dataset,10.076,9001"),
         {{"Measure,9,", "UOM with EPSG code 9001 already defined"}}},
        {{Without("HC,1,2,1")},
         {{"System,1,1", Missing + Label(RecordType::HC_1_2_1) +
                             " (required if more than one TRS defined in \"HC,1,2,0: Time Reference System\")"}}},
        {{{"Summary,8,2,4,0", "Summary,,3,5,1"}, {"Configuration,1,1,12", "Configuration,2,0,11"}},
         {count("HC,1,0,0", "6 \"Number of Units of Measure defined\"", 0, RecordType::HC_1_1_0, 8),
          count("HC,1,0,0", "7 \"Number of Time Reference Systems defined\"", 3, RecordType::HC_1_2_0, 2),
          count("HC,1,0,0", "8 \"Number of Coordinate Reference Systems defined\"", 5, RecordType::HC_1_3_0, 4),
          count("HC,1,0,0", "9 \"Number of Coordinate Operations defined\"", 1, RecordType::HC_1_7_0, 0),
          count("HC,2,0,0", "6 \"Number of Production Systems Defined\"", 2, RecordType::HC_2_1_0, 1),
          count("HC,2,0,0", "7 \"Number of Receiver Types Defined\"", 0, RecordType::HC_2_2_0, 1),
          count("HC,2,0,0", "8 \"Number of Positioning Objects Defined\"", 11, RecordType::HC_2_3_0, 12)}},
        {{{"Summary,8,2,4,1", "Summary,8,2,4,0"}},
         {count("HC,1,0,0", "9 \"Number of Coordinate Transformations defined\"", 0, RecordType::HC_1_7_0, 1)},
         {.version = 20}},
        {{{"Centre,5,", "Centre,,"}},
         {{"0,Vessel,", "Field 17 \"Number of Objects Towed by\"  specified as 0 but found 5"}}},
    });
}

TEST_F(HeaderIntegrity, LooksUnitCodesUpInTheDictionariesThatAreThere) {
    const std::string posc = "Source Description is POSC but field ";
    const std::string energistics = "Source Description is Energistics UOM but field 19 \"Source Unit Code\"  ";
    // The source names are recognised whatever their case, and one description may name both
    // dictionaries. The code "sec" is in neither of those written below.
    const HeaderChanges inBoth = {{"second,,POSC,2.2,s", "second,,posc and ENERGISTICS,2.2,sec"}};
    // No dictionary has been written yet, so a wrong code can't be noticed and inBoth passes.
    // Blank fields are reported all the same. This has to run before the files are written.
    Expect({{inBoth},
            {{{"second,,POSC,2.2,s", "second,,POSC/Energistics,,"}},
             {{"7,second", posc + "19 \"Source Unit Code\"  is blank"},
              {"7,second", posc + "18 \"Source Version Details\"  is blank"},
              {"7,second", energistics + "is blank"}}}});

    // The first file is a POSC dictionary with two ids. The second is an Energistics one without a
    // single symbol, which is enough for the checker to look codes up in it.
    folder_.Write("Units/a.xml", "<UnitOfMeasureDictionary><UnitsDefinition><UnitOfMeasure id='s'/>"
                                 "<UnitOfMeasure id='m3(std,15C)'/></UnitsDefinition>"
                                 "</UnitOfMeasureDictionary>");
    folder_.Write("Units/b.xml", "<uomDictionary/>");
    const Finding notPosc = {"7,second", posc + "19 \"Source Unit Code\"  value \"sec\" does not match any POSC id"};
    Expect({{{{"second,,POSC,2.2,s", "second,,POSC,2.2,m3(std\\u002C15C)"}}},
            {inBoth, {notPosc, {"7,second", energistics + "value \"sec\" does not match any Energistics symbol"}}}});

    // The root element is no longer closed, so the file can't be parsed. That gives one finding
    // without a line, and the Energistics lookup is dropped while the POSC one goes on.
    const std::string cut = folder_.Write("Units/b.xml", "<uomDictionary>");
    Expect({{inBoth, {notPosc, {"", "Unit dictionary \"" + cut + "\" is not used: no element found in line 1"}}}});
}

TEST_F(HeaderIntegrity, RecomputesUnitAndTimeExamples) {
    // Unit 9 packs degrees, minutes and seconds into one number: 22.30 means 22 degrees 30
    // minutes. That is 22.5 degrees (unit 3) or 0.392699082 radians (unit 2), where reading it as
    // a plain decimal would give 22.3.
    const auto packed = [](const std::string &values) {
        return WithUnit("sexagesimal DMS,angle,29,3,0,1,1,0,DMS,9110,EPSG Dataset,10.076,9110") +
               HeaderChanges{{UnitExample, "Conversion,1,9," + values}};
    };
    const auto unit = [](const std::string &message) { return Finding{"HC,1,1,1", message}; };
    const auto time = [](const std::string &inFile, const std::string &calculated) {
        return Finding{"HC,1,2,1", "Value in file was " + inFile + " but calculated value was " + calculated};
    };
    // That and one hour make 16,067 * 86,400 + 3,600 = 1,388,192,400 seconds. GPS time runs 18 s
    // ahead of UTC on that date, so the right count ends in 418.1. The count ending in 400.1 comes
    // out 18 s early, at 00:59:42.1.
    const HeaderChange gps = {"2,1,0,UTC,1,2024:01:01", "2,2,18,GPS,1,1980:01:06"}; // 16,067 days before the example
    // Unit 9 becomes the hour, and the second time scale uses it in place of unit 7, the second.
    // 25.000139 hours are 90000.5004 s, which is accepted although it is 0.4 ms off, while a value
    // in seconds is reported when it is 1 microsecond off.
    const HeaderChanges inHours =
        WithUnit("hour,time,2,7,0,3600,1,0,Hour,,POSC,2.2,h") + HeaderChanges{{"2024:01:01,7", "2024:01:01,9"}};
    // A rounded result passes if it agrees to the decimals it has: 3.048 for 3.048006, but not
    // 3.0481. In the reverse direction 3.048 m are 9.99998 feet, which is reported although both
    // numbers print as 10. The rod has the factors 0, 1, 0, 0 where the hour has 0, 3600, 1, 0, so
    // its divisor is 0. The last case writes the same time as days, hours, minutes and seconds:
    // 1:01:00:00.5 is again 90000.5 s.
    Expect({
        {{{"3.048006", "3.048"}}},
        {{{"3.048006", "3.0481"}},
         {unit("Conversion from 10 US survey foot (UOM 5) to metre (UOM 1), value in file was 3.0481 but calculated "
               "value was 3.048")}},
        {{{"3.048006", "3.048"}},
         {unit("Conversion from 3.048 metre (UOM 1) to US survey foot (UOM 5), value in file was 10 but calculated "
               "value was 10")},
         {},
         {.checkReverseUnitConversions = true}},
        {{{"1,5,10,1", "1,5,ten,1"}},
         {unit("Unable to decode value ten (expected format is Floating Point Number)"),
          unit("Unable to determine source value for conversion")}},
        {{{"10,1,3.048006", "10,99,3.048006"}}, {unit("Unable to determine base value for conversion")}},
        {WithUnit("rod,length,2,1,0,1,0,0,Rod,,Own,1,rod") + HeaderChanges{{"1,5,10,1", "1,9,10,1"}},
         {unit("Division by zero during conversion")}},
        {packed("22.30,2,0.392699082")},
        {packed("22.30,3,22.5")},
        {packed("0.0,3,22.3"),
         {unit("Conversion from 0 sexagesimal DMS (UOM 9) to degree (UOM 3), value in file was 22.3 but calculated "
               "value was 0")}},

        {{{"90000.5", "90000.500001"}}, {time("90000.500001", "90000.5")}},
        {{{"90000.5", "noon"}}, {time("<unable to decode date/time>", "90000.5")}},
        {{{"2,90000.5", "7,1.0"}}},
        {{gps, {TimeExample, "2,1388192418.1,1,2024:01:02:01:00:00.1"}}},
        {{gps, {TimeExample, "2,1388192400.1,1,2024:01:02:01:00:00.1"}},
         {time("2024:01:02:01:00:00.100000", "2024:01:02:00:59:42.100000")}},
        {inHours + HeaderChanges{{"90000.5", "25.000139"}}},
        {{{"Measure,7,second,time,2", "Measure,7,second,time,10"}, {"90000.5", "1:01:00:00.5"}}},
    });
}

TEST_F(HeaderIntegrity, CountsTheRecordsOfEachCRSAndTransformation) {
    // Keeps the comparison with the dataset out, so that a removed or changed record gives just
    // the findings on counts and references.
    const Px11IntegrityOptions alone = {.checkEPSG = false};
    // One of the two files or parameters that the methods below declare. NADCON wants two files,
    // so one is too few. For a method that the checker doesn't know, files and parameters are
    // added up: one of each makes the two declared, the file alone doesn't.
    const std::string grid = "HC,1,8,3,Geoid (height correction) model file,1,8666,geoid.gtx,0";
    // Without removes one record, so the first case names it twice to drop both prime meridians.
    // Version 2.0 demands one for CRS 2, while the default version lets it be absent. The case
    // with four parameters gives two findings: the declared 4 disagrees with the 5 that the method
    // requires, and the records found are counted against those 5.
    Expect({
        {{Without("HC,1,4,5"), Without("HC,1,4,5")}},
        {{Without("HC,1,4,5")}, {WrongCount("Source,2,", "1", RecordType::HC_1_4_5, 0)}, {.version = 20}, alone},
        {{{"", "HC,1,4,5,Prime Meridian,3,8901,Greenwich,0,3,degree"}},
         {WrongCount("Source,3,", "0 or fewer ", RecordType::HC_1_4_5, 1)}},
        {{Without("HC,1,4,0")}, {WrongCount(Grid, "1", RecordType::HC_1_4_0, 0)}, {}, alone},
        {{Without("HC,1,5,2"), {"Mercator,5", "Mercator,4"}},
         {{"HC,1,5,1", "4 parameters declared but method requires 5"}, WrongCount(Grid, "5", RecordType::HC_1_5_2, 4)},
         {},
         alone},
        {{{"CRS,4,1,", "CRS,4,4,"}, {"CRS,4,3,", "CRS,4,4,"}},
         {{"HC,1,4,1", "Horizontal CRS Number should not be the same as the Compound CRS Number"},
          {"HC,1,4,2", "Vertical CRS Number should not be the same as the Compound CRS Number"}},
         {},
         alone},
        {{{",2,Geographic 2D", ",9,Dynamic Geographic 2D"}}, {}, {.version = 20}},
        {{{",1,Projected 2D", ",12,Projected 3D"}, {"", "HC,1,6,1,Coordinate System Axis 3,1,3,,Height,up,h,1,metre"}},
         {},
         {.version = 20},
         alone},
        {Copy(),
         {{"Type/Name,2,", Missing + Label(RecordType::HC_1_7_0) +
                               " (required if more than one geographic CRS defined in \"HC,1,3,0: Coordinate Reference "
                               "System Implicit Identification\")"}}},
        {Copy() + Transformation("5,,Copy,5,,Copy", NullShift),
         {{"HC,1,8,1", "Source CRS Number should not be the same as the Target CRS Number"}}},
        {CopyWith(NullShift) + HeaderChanges{Without("HC,1,8,2")},
         {WrongCount(Shift, "1", RecordType::HC_1_8_2, 0), WrongCount(Shift, "0", RecordType::HC_1_8_4, 3)},
         {},
         alone},
        {CopyWith("9613,NADCON,1,2\n" + grid), {WrongCount(Shift, "2", RecordType::HC_1_8_3, 1)}, {}, alone},
        {CopyWith("1078,Unlisted,1,2\nHC,1,8,4,Offset,1,8603,0,1,metre,1\n" + grid), {}, {}, alone},
        {CopyWith("1078,Unlisted,1,2\n" + grid), {WrongCount(Shift, "2", RecordType::HC_1_8_3, 1)}, {}, alone},
    });
}

TEST_F(HeaderIntegrity, AsksForWGS84AndTheSourceOfCodes) {
    // Builds the finding for a version, date or source that is filled in on a CRS without an EPSG
    // code, where these fields have nothing to refer to.
    const auto uncoded = [](int field, const std::string &what) {
        return Finding{"Grid and depth", "EPSG: Field " + std::to_string(field) + " \"" + what +
                                             " of EPSG-compliant database referenced\" : " + what +
                                             " given but CRS is not EPSG"};
    };
    // CRS 2, under the grid, is a local one.
    const HeaderChanges local = {{"Source,1,32631,WGS 84 / UTM zone 31N,10.076,2022:08:31,EPSG,", "Source,1,,Grid,,,,"},
                                 {"Source,2,4326,WGS 84,10.076,2022:08:31,EPSG,", "Source,2,,Local,,,,"},
                                 {"Name,1,32631,", "Name,1,,"},
                                 {"Name,2,4326,", "Name,2,,"},
                                 {"Datum,2,6326,World Geodetic System 1984", "Datum,2,,Local"}};
    // The general demand for a transformation between geographic CRSs is switched off, so the
    // findings on missing transformations come from the check for WGS 84. Names aren't compared,
    // because the local CRSs keep some of the names of the coded ones.
    const Px11IntegrityOptions presence = {.checkTransformationRequired = false, .compareEPSGNames = false};
    // WGS 84 is there as CRS 5, but nothing connects it with the local CRS 2. In messages a CRS
    // without a code goes by a number such as 40001.
    const HeaderChanges beside = local + SecondGeographicCRS("4326", "WGS 84");
    // Code 4979 is three-dimensional, so the type, the coordinate system, the number of axes and
    // the axis codes change with it, and a height axis is added. Otherwise these records would
    // give findings of their own.
    const HeaderChanges in3D = SecondGeographicCRS("4979", "WGS 84") +
                               HeaderChanges{{"4979,2,Geographic 2D", "4979,3,Geographic 3D"},
                                             {"System,5,6422", "System,5,6423"},
                                             {"Ellipsoidal,2\nHC,1,6,1,Coordinate System Axis 1,5,1,106",
                                              "Ellipsoidal,3\nHC,1,6,1,Coordinate System Axis 1,5,1,108"},
                                             {"5,2,107", "5,2,109"},
                                             {"", "HC,1,6,1,Coordinate System Axis 3,5,3,110,Height,up,h,1,metre"}};
    // With the NTv2 operation in the header the demand is met, although its grid file absent.gsb
    // doesn't exist: the operation has to be declared, not carried out. Likewise a 3D WGS 84
    // beside a 2D one needs a declared conversion between them.
    Expect({
        {local, {{"", "CRS WGS 84 missing"}}, {}, presence},
        {beside, {{"", "Transformation from WGS 84 CRS (5) to base geographic CRS (40001) missing"}}, {}, presence},
        {beside + Transformation("2,,Local,5,4326,WGS 84", "9615,NTv2,1,1\nHC,1,8,3,File,1,8656,absent.gsb,1"),
         {},
         {},
         presence},
        {in3D, {{"", "Transformation from 3D WGS 84 CRS (5) to 2D WGS 84 CRS (2) missing"}}, {}, presence},
        {in3D + Transformation("5,4979,WGS 84,2,4326,WGS 84", "9659,Geographic3D to 2D conversion,1,0"),
         {},
         {},
         presence},
        {{{"SI metre,9001,EPSG Dataset", "SI metre,9001,epsg"}},
         {{"1,metre", "EPSG: Field 16 \"EPSG Unit Code\" : EPSG code given but source is not EPSG"}}},
        {{{"Grid and depth,,,,", "Grid and depth,10.076,2022:08:31,EPSG,"}},
         {uncoded(9, "Version"), uncoded(10, "Date"), uncoded(11, "Source")}},
    });
    // Without codes, and with the epoch that our own headers give.
    Expect({{{{"Source,2,4326,WGS 84,10.076,2022:08:31,EPSG,", "Source,2,,WGS 84,,,,"},
              {"Name,2,4326,", "Name,2,,"},
              {"Datum,2,6326,World Geodetic System 1984,", "Datum,2,,World Geodetic System 1984,1984:01:01"}}}});
    // The installed dataset may be older than this realisation, and say that it doesn't know it.
    const HeaderChanges g2296 = local + SecondGeographicCRS("10606", "WGS 84 (G2296)") +
                                Transformation("2,,Local,5,10606,WGS 84 (G2296)", NullShift);
    // Findings on single lines are allowed, as they depend on the dataset. One without a line
    // would mean that WGS 84 or its transformation was thought to be missing, so the realisation
    // must be recognised by more than its code.
    for (const PxRecordErrors &finding : Check(LinesOf(ChangedFile(g2296)))) {
        EXPECT_GT(finding.lineNumber, 0) << finding.errors[0].message;
    }
}

TEST_F(HeaderIntegrity, TellsOfDeprecatedCodesAndOfABrokenDatabase) {
    // The connection is a temporary that ends with the statement, before the checker reads the
    // changed file.
    const auto change = [this](const char *sql) { DB::SQLite(EPSG::ReferenceDbPath(folder_.Path())).Execute(sql); };
    change("UPDATE epsg_coordinatereferencesystem SET deprecated = 1 WHERE coord_ref_sys_code = 32631");
    change("UPDATE epsg_datum SET deprecated = 1 WHERE datum_code = 5100");
    change("UPDATE epsg_coordoperationmethod SET deprecated = 1 WHERE coord_op_method_code = 9603");
    change("UPDATE epsg_coordoperationparam SET deprecated = 1 WHERE parameter_code = 8606");
    // The four changes each mark something that this header uses. The findings follow the order of
    // the checks, from CRS to datum, method and parameter, and not that of the statements above.
    Expect({{CopyWith(NullShift),
             {{Grid, "EPSG: Coordinate Reference System is deprecated"},
              {"HC,1,4,7", "EPSG: Datum is deprecated"},
              {"HC,1,8,2", "EPSG: Coordinate Operation Method is deprecated"},
              {"Y-axis", "EPSG: Coordinate Operation Parameter is deprecated"}}}});

    // Segment method 9 is outside 1 to 5, a fault that can be found without a dataset. It shows
    // whether the checks go on after the dataset has failed.
    const Texts lines = LinesOf(ChangedFile(Perimeter() + HeaderChanges{{"1,2,2,505231.6", "1,2,9,505231.6"}}));
    const auto expectTheRestToGoOn = [&] {
        const auto findings = Check(lines);
        // The size is asserted because the lines below index into the list. A failure ends the
        // lambda, not the test.
        ASSERT_EQ(findings.size(), 2U);
        EXPECT_TRUE(findings[0].errors[0].message.starts_with("EPSG: "));
        EXPECT_EQ(findings[0].lineNumber, 0);
        EXPECT_EQ(findings[1].entityType, RecordType::M1);
    };
    // First the dataset opens but lacks a table, then there is no dataset at all. Both must give a
    // single EPSG finding without a line, ahead of the one on the perimeter.
    change("DROP TABLE epsg_ellipsoid");
    expectTheRestToGoOn();
    std::filesystem::remove(EPSG::ReferenceDbPath(folder_.Path()));
    expectTheRestToGoOn();
}

TEST_F(HeaderIntegrity, TakesTheMeridianOf180DegreesForEastOrWest) {
    // Moves the longitude of origin of UTM zone 31N to 180 degrees in the dataset, so that the
    // header can give it with either sign.
    DB::SQLite(EPSG::ReferenceDbPath(folder_.Path()))
        .Execute("UPDATE epsg_coordoperationparamvalue SET parameter_value = 180 "
                 "WHERE coord_op_code = 16031 AND parameter_code = 8802");
    // With another longitude of origin the example points no longer match their grid coordinates.
    // Their check is off so that the parameter alone is judged.
    const Px11IntegrityOptions unconverted = {.checkExamplePointConversions = false};
    Expect({{{{"8802,3,", "8802,180,"}}, {}, {}, unconverted},
            {{{"8802,3,", "8802,-180,"}}, {}, {}, unconverted},
            {{{"8802,3,", "8802,-179,"}},
             {{"8802", "EPSG: Field 8 \"Parameter Value\":\n    expected: \"180\"\n    found:    \"-179\""}},
             {},
             unconverted}});
}

TEST_F(HeaderIntegrity, ConvertsExamplePoints) {
    // Adds example number 2, since the header has a number 1. The text holds groups of a CRS
    // number and its coordinates, as in "1,500000,0,,2,0,3,": easting 500000 in CRS 1 is longitude
    // 3 on the equator in CRS 2.
    const auto second = [](const std::string &groups) {
        return HeaderChanges{{"", "HC,1,9,0,Example Point Conversion,2,Origin," + groups}};
    };
    const std::string prefix = "Example point conversion number 2, ";
    // Turns CRS 5 into a geocentric one: the type changes, and three axes X, Y and Z take the
    // place of the two geographic ones. Latitude 0, longitude 0 then has X = 6378137, the semi
    // major axis, and Y = Z = 0, which the cases below use.
    const HeaderChanges onOneDatum =
        Copy() + HeaderChanges{{"5,,2,Geographic 2D", "5,,4,Geocentric"},
                               Without("HC,1,6,0,Coordinate System,5"),
                               Without("HC,1,6,1,Coordinate System Axis 1,5"),
                               Without("HC,1,6,1,Coordinate System Axis 2,5"),
                               {"", "HC,1,6,0,Coordinate System,5,,Space,2,Cartesian,3\n"
                                    "HC,1,6,1,Coordinate System Axis 1,5,1,,X,geocentricX,X,1,metre\n"
                                    "HC,1,6,1,Coordinate System Axis 2,5,2,,Y,geocentricY,Y,1,metre\n"
                                    "HC,1,6,1,Coordinate System Axis 3,5,3,,Z,geocentricZ,Z,1,metre"}};
    // Adds the operation that leads to the geocentric CRS. One case below does without it and
    // still expects the conversion to work.
    const HeaderChanges geocentric =
        onOneDatum + Transformation("2,4326,WGS 84,5,,Copy", "9602,Geographic/geocentric conversions,1,0");
    // Needs code, name, conversion, method and parameters changed together to agree with the
    // dataset. The header's own example goes, as its grid coordinates are those of UTM. At
    // longitude 180 the easting is pi * 6378137 = 20037508.34, or the same with a minus sign.
    const HeaderChanges worldMercator = {
        Without("HC,1,9,0"),
        {"Source,1,32631,WGS 84 / UTM zone 31N", "Source,1,3395,WGS 84 / World Mercator"},
        {"Name,1,32631,1,Projected,WGS 84 / UTM zone 31N", "Name,1,3395,1,Projected,WGS 84 / World Mercator"},
        {"4,1,32631,WGS 84 / UTM zone 31N", "4,1,3395,WGS 84 / World Mercator"},
        {"16031,UTM zone 31N", "19883,World Mercator"},
        {"9807,Transverse Mercator", "9804,Mercator (variant A)"},
        {"8802,3,", "8802,0,"},
        {"0.9996", "1"},
        {"8806,500000", "8806,0"}};
    const Finding incomplete = {"Origin", "Unable to check example point conversion: CRS incomplete"};
    // An easting 9 mm off passes and one 2 cm off doesn't. By default the geographic side is
    // converted and the difference shows in metres; with preferGeographicExampleSource off it
    // shows in degrees. At the 180 degree meridian either sign of the easting is accepted, but not
    // one 3 m short. Geocentric Z may be 0.09 m off, not 0.2. In the packed unit, longitude
    // 3.09523511 is 3 degrees 5 minutes 42.8464 seconds, hence 3.05428464.
    Expect({
        {second("1,500000.009,0,,2,0,3,,4,500000,0,12.5")},
        {second("1,500000.02,0,,2,0,3.00000000,"),
         {{"Origin", prefix + Differs("500000.02 , 0.00", "500000.00 , 0.00")}}},
        {second("1,500003,0,,2,0,3,"), {{"Origin", prefix + Differs("500003.00 , 0.00", "500000.00 , 0.00")}}},
        {worldMercator + second("1,20037508.34,0,,2,0,-180,")},
        {worldMercator + second("1,-20037508.34,0,,2,0,180,")},
        {worldMercator + second("1,-20037505.34,0,,2,0,180,"),
         {{"Origin", prefix + Differs("-20037505.34 , 0.00", "20037508.34 , 0.00")}}},
        {second("1,500000,0,,2,0,3.1,"),
         {{"Origin", prefix + Differs("0.00000000 , 3.10000000", "0.00000000 , 3.00000000")}},
         {},
         {.preferGeographicExampleSource = false}},
        {second("4,0,500000,5,2,000 00 00.0 N,003 00 00.0 E,"), {}, {.otherNotations = true}},
        {geocentric + second("5,6378137,0,0.09,2,0,0,")},
        {geocentric + second("5,6378137,0,0,2,0,0,"), {}, {}, {.preferGeographicExampleSource = false}},
        {geocentric + second("5,6378137,0,0.2,2,0,0.00000000,"),
         {{"Origin", prefix + Differs("6378137.00 , 0.00 , 0.2", "6378137.00 , 0.00 , 0.0")}}},
        {onOneDatum + second("5,6378137,0,0.09,2,0,0,"), {}, {}, {.checkTransformationRequired = false}},
        {second("3,1,2,"), {incomplete, incomplete}},
        // Minutes and seconds behind the point, in a unit that has no code to say so.
        {{{"HC,1,1,1,", "HC,1,1,0,Unit of Measure,9,DMS,angle,29,3,0,1,1,0,Packed,,,,\nHC,1,1,1,"},
          {"Summary,8,", "Summary,9,"},
          {"2,2,107,Geodetic longitude,east,Lon,3,degree", "2,2,107,Geodetic longitude,east,Lon,9,DMS"},
          {"60.50020424,3.09523511", "60.50020424,3.05428464"}},
         {{"HC,1,6,1,Coordinate System Axis 2,2",
           "EPSG: Field UOM code:\n    expected: \"9102\"\n    found:    \"<non epsg>\""}}},
        {Copy() + second("5,0,3,,1,500000,0,"), {}, {}, {.checkTransformationRequired = false}},
        {OnAnotherDatum() + second("5,0,3,,1,500000,0,"),
         {{"Origin", prefix + "error in conversion:\n    Unable to find operations to convert between source CRS 40001 "
                              "and target CRS 32631\n    from: \"Copy\"\n    to:   \"WGS 84 / UTM zone 31N (32631)\""}},
         {},
         {.checkTransformationRequired = false}},
    });
}

TEST_F(HeaderIntegrity, WalksAndConvertsPerimeters) {
    // The change comes after the perimeter's own records, so it can alter the text of its nodes.
    const auto with = [](const std::string &part, const std::string &by) {
        return Perimeter() + HeaderChanges{{part, by}};
    };
    // Starts without its first letter because the checker writes "Mandatory field", "for field"
    // and "Field", and the cases put the fitting one in front.
    const std::string method = "ield 6 \"Segment Computation Method to next point\" ";
    const std::string prefix = "M1 position coordinates: ";
    const std::string aToB = prefix + " Checking CRS A to CRS B: ";
    const std::string unable =
        "Unable to check point conversion: one or more coordinates are missing or badly formatted";
    const std::string node2 = "M1,0,1,1,2,";
    // The CRS with a code goes by that code, the one without by 40001.
    const std::string noWay = "error in conversion: Unable to find operations to convert between source CRS 32631 and "
                              "target CRS 40001\n    from: \"WGS 84 / UTM zone 31N\"\n    to:   \"Copy\"";
    // The perimeter closes by repeating its first node with a blank segment method. The closing
    // node must have the same number and the same coordinates, compared as written, so 500000.0
    // doesn't repeat 500000. Longitude 4 stands in that last node, which is why
    // checkFirstM1PositionOnly silences it. An easting of 1e30 can't be projected, and the failed
    // conversion is itself the finding. With otherNotations the northing comes before the easting,
    // and angles are written with N or E.
    Expect({
        {Perimeter()},
        {with("1,2,2,505231.6", "1,2,,505231.6"), {{node2, "Mandatory f" + method + " is blank"}}},
        {with("1,2,2,505231.6", "1,2,6,505231.6"),
         {{node2, "Invalid value for f" + method + ", should be between 1 and 5"}}},
        {with("1,1,,500000,0,", "1,3,1,500000.0,0,"),
         {{"1,3,1,", "F" + method + "should not be given for (n+1)th point"},
          {"1,3,1,", "PERIMREF 1, coordinates of the first node should be repeated at the end of the list as the "
                     "(n+1)th node:\n    expected: 500000, 0, \n    found:    500000.0, 0, "},
          {"1,3,1,",
           "PERIMREF 1, (n+1)th point number should be the same as the first one:\n    expected: 1\n    found:    3"}}},
        {with("2,2,505231.6,6707123.7", "2,2,505231.6,"),
         {{node2, "Mandatory field 8 \"CRS A Coordinate 2\"  is blank"}, {node2, prefix + unable}}},
        {with("2,2,505231.6,6707123.7,,60.50020424", "2,2,505231.6,6707123.7,,"),
         {{node2, "Mandatory field 10 \"CRS B Coordinate 1\"  is blank"}, {node2, aToB + unable}}},
        {with("1,,500000,0,,0,3,", "1,,500000,0,,0,4,"),
         {{",0,4,", aToB + Differs("0.00000000 , 4.00000000", "0.00000000 , 3.00000000")}}},
        {with("1,,500000,0,,0,3,", "1,,500000,0,,0,4,"), {}, {}, {.checkFirstM1PositionOnly = true}},
        {with("2,2,505231.6", "2,2,505231.7"),
         {{node2, prefix + " Checking CRS B to CRS A: " + Differs("505231.70 , 6707123.70", "505231.60 , 6707123.70")}},
         {},
         {.preferGeographicPositionSource = true}},
        {with("2,2,505231.6", "2,2,1e30"),
         {{node2, aToB + "Unable to compute projection from grid to geog coordinates"}}},
        {OnAnotherDatum() + with("Area,1,2,", "Area,1,5,"),
         {{"M1,0,1,1,1,1,", aToB + prefix + noWay}},
         {},
         {.checkTransformationRequired = false, .checkFirstM1PositionOnly = true}},
        {{Perimeter()[0], {"", "M1,0,1,1,1,,0,500000,,000 00 00.0 N,003 00 00.0 E,,"}}, {}, {.otherNotations = true}},
        {{{"", "H6,2,0,0,Survey Perimeter Definition,1,Area,1,2,1,Data Extent,0\nM6,0,1,1,1,1,500000,0,,0,3,,"}},
         {{"M6", "F" + method + "should not be given for (n+1)th point"}}},
    });
}

TEST_F(HeaderIntegrity, ComparesABinGridWithItsTransformation) {
    const auto with = [](const HeaderChanges &changes) { return BinGrid() + changes; };
    // Changing the bearing or a middle point would also upset the example conversions. These are
    // switched off where a case is about directions or the shape of the points.
    const Px11IntegrityOptions unconverted = {.checkExamplePointConversions = false};
    const std::string mismatch = " axis orientation does not match bin grid transformation parameters, expected ";
    const std::string bins = "Source,5,,Bins";
    Expect({
        {BinGrid()},
        {with({{"6,5,0.0", "6,5,359.999"}})},
        {with({{"8740,0,", "8740,359.9,"}, {"3,5,90.0", "3,5,89.9"}, {"6,5,0.0", "6,5,359.9"}}), {}, {}, unconverted},
        {with({{"3,5,90.0", "3,5,90.002"}}), {{"I Axis", "I" + mismatch + "90 but found 90.002"}}},
        {with({{"8740,0,", "8740,350,"}, {"3,5,90.0", "3,5,80"}}),
         {{bins, "Bin grid azimuth given as 350.0 but azimuth derived from example points is 0.0"},
          {"J Axis", "J" + mismatch + "350 but found 0.0"}},
         {},
         unconverted},
        {with({{"9666,P6 I=J+90", "1049,P6 I=J-90"}, {"3,5,90.0", "3,5,270"}}), {}, {}, unconverted},
        {with({Without("HC,1,9,0,Example Point Conversion,3")}),
         {{bins,
           "A bin grid CRS should have at least 5 example point conversions in bin/grid/geog CRS, but 4 were found"}}},
        {with({{"Bin,5,20,20", "Bin,5,20,22"}}),
         {{bins, "Bin grid example points do not form a rectangular perimeter and middle point"}},
         {},
         unconverted},
        {BinGrid(NullShift),
         {{bins, "Unknown bin grid operation method, cannot check bin grid azimuth"},
          {"I Axis", "Unable to find bin grid transformation for CRSREF 5"},
          {"J Axis", "Unable to find bin grid transformation for CRSREF 5"}},
         {},
         unconverted},
    });
    // Shifts the origin of the bins but not the examples, so each of the five examples is off by 6
    // / 25 = 0.24 of a bin.
    const HeaderChanges sixMetresOff = with({{"8735,500000", "8735,500006"}});
    EXPECT_EQ(Check(LinesOf(ChangedFile(sixMetresOff))).size(), 5U) << "a quarter of a bin, in each example";
}

TEST_F(HeaderIntegrity, SurvivesLinesThatAreCutDoubledSwappedOrPointAtThemselves) {
    const Texts clean = LinesOf(ChangedFile(BinGrid() + Perimeter()));
    std::size_t findings = 0;
    // Each round damages a fresh copy: line i loses its last quarter, another line is overwritten
    // with a copy of a third, and two lines change places. The remainders keep the indexes inside
    // the list.
    for (std::size_t i = 0; i < clean.size(); ++i) {
        Texts lines = clean;
        lines[i].resize(lines[i].size() * 3 / 4);
        lines[(i + 7) % lines.size()] = clean[(i + 20) % lines.size()];
        std::swap(lines[(i + 1) % lines.size()], lines[(i * 5) % lines.size()]);
        // Some field of another line gets a value that nobody expects.
        std::string &line = lines[(i + 40) % lines.size()];
        // Counts from the last field up to three fields back. As the offset repeats after 4 rounds
        // and the value after 5, the 20 combinations of them come round in turn.
        const int field = static_cast<int>(Utils::SplitString(line, ',').size() - i % 4);
        line = Utils::SetDelimitedField(line, field, std::array{"1e308", "", "-2147483647", "nan", "0"}[i % 5], ',');
        // What is found doesn't matter here, just that the checker returns.
        findings += Check(lines).size();
    }
    // More findings than rounds, so the damage was noticed and the loop didn't run on headers that
    // still pass.
    EXPECT_GT(findings, clean.size());
    // Lets a CRS name itself as its base or horizontal part, or name the compound CRS as its base,
    // so that following the references could go round in a circle. The last change gives a time
    // scale an offset of 1e300.
    for (const HeaderChange &change : HeaderChanges{{"Base Geographic CRS,1,2", "Base Geographic CRS,1,1"},
                                                    {"Base Geographic CRS,1,2", "Base Geographic CRS,1,4"},
                                                    {"Horizontal CRS,4,1", "Horizontal CRS,4,4"},
                                                    {"Version,1,1,", "Version,1,5,"},

                                                    {"2,1,0,UTC", "2,1,1e300,UTC"}}) {
        // Moves the perimeter to the compound CRS 4, so that checking its nodes has to follow the
        // altered references.
        const HeaderChanges onCompound = {{"Area,1,2,", "Area,4,2,"}, change};
        EXPECT_FALSE(Check(LinesOf(ChangedFile(BinGrid() + Perimeter() + onCompound))).empty()) << change.by;
    }
}
