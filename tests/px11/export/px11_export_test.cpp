/*
 * Checks the text that the export writes for a header in each of three revisions. Most tests read
 * a few header lines through CheckedHeader, pass the resulting header to ExportedLines and compare
 * the lines that come back. They cover the form of single fields, the order of records, and
 * whether Writes() agrees with what is really written. Expected lines are kept short by a bar that
 * Filled() widens to the blanks of the fixed-width description.
 */
#include "px11/entities/entities_hc.h"
#include "tests/px11/checked_header.h"
#include "tests/px11/exported_header.h"

#include <set>

using namespace Domain;
using namespace Domain::Px11;
using enum Px11Revision;

namespace {

using Texts = std::vector<std::string>;

// "|" stands for the blanks that fill the fifth field to 50 characters.
std::string Filled(std::string line) {
    // The identifier, such as "HC,0,1,0,", takes 9 characters, so the description ends at column
    // 59. In "HC,0,1,0,Project Name|" the bar is at 21 and gives way to 38 blanks: 12 + 38 = 50. A
    // description in front of a bar must not exceed 50 characters, or the unsigned subtraction
    // wraps around.
    const std::size_t bar = line.find('|');
    // Lines without a bar pass unchanged, which suits records whose description is not padded,
    // such as CC.
    return bar == std::string::npos ? line : line.replace(bar, 1, std::string(9 + 50 - bar, ' '));
}

} // namespace

TEST(Px11Export, BeginsWithANewIdentification) {
    const std::string rest = ",1,2024:12:16,14:05:09,L1001\\u002C new.p111,Velkor Limited";
    EXPECT_EQ(ExportedLines({}, Version10), Texts{"OGP,OGP P1,1,1.0" + rest});
    EXPECT_EQ(ExportedLines({}, Version11), Texts{"OGP,OGP P1,1,1.1" + rest});
    EXPECT_EQ(ExportedLines({}, Version20), Texts{"IOGP,IOGP P1,1,2.0" + rest});
}

// Precision depends on the field: an extent of -3.14159 becomes -3.14 and 61.999 becomes 62.0, an
// offset of 0.12345678 becomes 0.123457, while the scale 0.99960127170 keeps its digits. Whole
// numbers in such fields gain a decimal, as 3 becomes 3.0.
TEST(Px11Export, WritesEachFieldInItsForm) {
    const struct {
        std::string_view read; // as a line of version 2.0
        // Revisions that share the same result; a record whose form differs between them takes
        // several rows, as the datum does.
        std::vector<Px11Revision> revisions;
        // Empty where the revision leaves the record out, and longer than one line where a record
        // is split, as the time conversion is into one line per pair.
        Texts written;
    } cases[] = {
        {"HC,0,1,0,Project Name,P17,Nordsj\xF8 \\u002C 5\\u00B0,2024:04:01,",
         {Version10, Version20},
         {"HC,0,1,0,Project Name|,P17,Nordsj \\u002C 5\\u00B0,2024:04:01,"}},
        {"HC,0,2,0,Survey Description,3D,a: b; c & d,Sea,578&826,NOR&&GBR",
         {Version11},
         {"HC,0,2,0,Survey Description|,3D,a\\u003A b\\u003B c \\u0026 d,Sea,578&826,NOR&&GBR"}},
        {"HC,0,3,0,Geographic Extent,-3.14159,3,,61.999", {Version11}, {"HC,0,3,0,Geographic Extent|,-3.14,3.0,,62.0"}},
        {"HC,1,1,0,Unit of Measure,3,degree,angle,2,2,0,3.14159265358979,180,-273.15,Degree,9102,EPSG,9.8,9102",
         {Version11},
         {"HC,1,1,0,Unit of Measure|,3,degree,angle,2,2,0.0,3.14159265358979,180.0,-273.15,Degree,9102,EPSG,9.8,9102"}},
        {"HC,1,2,1,Example Time Conversion,1,1,2024:05:01:01:02:03.5,2,17.50",
         {Version11},
         {"HC,1,2,1,Example Time Conversion|,1,1,2024:05:01:01:02:03.5",
          "HC,1,2,1,Example Time Conversion|,1,2,17.50"}},
        {"HC,1,4,1,Compound Horizontal CRS,1,2,4326,WGS 84",
         {Version10},
         {"HC,1,4,1,Compound Horizontal CRS|,1,2,WGS 84"}},
        {"HC,1,4,1,Compound Horizontal CRS,1,2,4326,WGS 84",
         {Version11, Version20},
         {"HC,1,4,1,Compound Horizontal CRS|,1,2,4326,WGS 84"}},
        {"HC,1,4,3,Base CRS Details,1,2,4326,WGS 84", {Version10}, {"HC,1,4,3,Base Geographic CRS|,1,2,4326"}},
        {"HC,1,4,3,Base CRS Details,1,2,4326,WGS 84", {Version11}, {"HC,1,4,3,Base Geographic CRS|,1,2,4326,WGS 84"}},
        {"HC,1,4,3,Base CRS Details,1,2,4326,WGS 84", {Version20}, {"HC,1,4,3,Base CRS Details|,1,2,4326,WGS 84"}},
        {"HC,1,4,4,Geodetic Datum,1,,D,2005:01:01,,2005", {Version10}, {"HC,1,4,4,Geodetic Datum|,1,,D"}},
        {"HC,1,4,4,Geodetic Datum,1,,D,2005:01:01,,2005", {Version11}, {"HC,1,4,4,Geodetic Datum|,1,,D,2005:01:01"}},
        {"HC,1,4,4,Geodetic Datum,1,,D,2005:01:01,,2005",
         {Version20},
         {"HC,1,4,4,Dynamic Geodetic Datum|,1,,D,2005:01:01,,2005.0"}},
        {"HC,1,4,6,Ellipsoid,1,7008,Clarke,6378206.4,1,metre,294.978698213898",
         {Version11},
         {"HC,1,4,6,Ellipsoid|,1,7008,Clarke,6378206.4,1,metre,294.978698213898"}},
        {"HC,1,5,0,Conversion,1,,Grid", {Version10, Version11}, {"HC,1,5,0,Map Projection|,1,,Grid"}},
        {"HC,1,5,0,Conversion,1,,Grid", {Version20}, {"HC,1,5,0,Projection|,1,,Grid"}},
        {"HC,1,5,1,Conversion Method,1,9807,TM,5", {Version10, Version20}, {"HC,1,5,1,Projection Method|,1,9807,TM,5"}},
        {"HC,1,5,2,Scale,1,8805,0.99960127170,4,unity", {Version11}, {"HC,1,5,2,Scale|,1,8805,0.99960127170,4,unity"}},
        {"HC,1,5,2,Of a CRS that nothing names,7,8805,1,4,unity", {Version11}, {}},
        {"HC,2,1,3,Shots,1,1,1,1,0", {Version10}, {}},
        {"HC,2,1,3,Shots,1,1,1,1,0", {Version11}, {"HC,2,1,3,Shots,1,1,1,1,0,"}},
        {"HC,2,1,3,Shots,1,1,1,1,2,1;;A: a;0,2;1&2;B;1", {Version20}, {"HC,2,1,3,Shots,1,1,1,1,2,1;;A: a;0,2;1&2;B;1"}},
        {"HC,2,2,0,Receiver,50,RX,3,Hydrophone,B", {Version11}, {"HC,2,2,0,Receiver|,50,RX,Hydrophone,B"}},
        {"HC,2,3,0,Gun,2,G1,4,Array,,1&2,,1.25,-3,0.12345678,Centre,,,",
         {Version11},
         {"HC,2,3,0,Gun|,2,G1,4,Array,,1&2,,1.25,-3.0,0.123457,Centre,,,"}},
        {"H1,0,2,0,Original File,2,a&b;c:d.p111,,",
         {Version11},
         {"H1,0,2,0,Original File|,2,a\\u0026b\\u003Bc:d.p111,,"}},
        {"H1,2,2,0,Receiver Group Definition,1,11,1,0,-100,0,30,0,-462.5,0,30,12.5&25,50",
         {Version11},
         {"H1,2,2,0,Receiver Group Definition|,1,11,1,0.0,-100.0,0.0,30,0.0,-462.5,0.0,30,12.5&25.0,50"}},
        {"H1,3,0,0,Relation Record Definition,1,2,3,0", {Version10}, {"H1,3,0,0,Relation Record Definition|,0,"}},
        {"H1,3,0,0,Relation Record Definition,1,2,3,0", {Version11}, {"H1,3,0,0,Relation Record Definition|,1,2,3,0,"}},
        {"H1,5,0,1,Area,1&2,1,125.5,4,unity", {Version11}, {}},
        {"H1,5,0,1,Area,1&2,1,125.5,4,unity", {Version20}, {"H1,5,0,1,Area|,1&2,1,125.5,4,unity"}},
        {"CC,0,0,0,Nordsj\xF8, as: agreed", {Version20}, {"CC,0,0,0,Nordsj\xF8, as: agreed"}},
        {"CC,0,0,0,Nordsj\xF8, as: agreed", {Version11}, {}},
    };
    for (const auto &[read, revisions, written] : cases) {
        // The line in front defines CRS 1, to which the CRS rows refer. A detail of CRS 7, which
        // nothing defines, is expected to vanish from the output.
        const CheckedHeader input("HC,1,3,0,,1,,,,,,\n" + std::string(read), Version20);
        for (const Px11Revision revision : revisions) {
            Texts lines = ExportedLines(input.header, revision);
            // Drops what every case has in common: the identification, where "OGP" is found at 0
            // or, within "IOGP", at 1, and the CRS line added above. When nothing is found, npos
            // is far greater than 2 and the line stays. A row for HC,1,3,0 itself could thus not
            // be tested here.
            std::erase_if(lines, [](const auto &line) { return line.find("OGP") < 2 || line.starts_with("HC,1,3,0"); });
            Texts expected;
            std::ranges::transform(written, std::back_inserter(expected), Filled);
            EXPECT_EQ(lines, expected) << read;
        }
    }
}

// The input runs roughly backwards to show that the export sorts by kind of record. Within HC,1,4
// the records are grouped by CRS, and the groups follow the order of the HC,1,3,0 lines: CRS 2
// with its HC,1,4,2 comes before CRS 1, although the HC,1,4,0 line of CRS 1 is read first.
TEST(Px11Export, KeepsTheDefinitionsOfOneNumberTogether) {
    const CheckedHeader input(R"(
CC,1,0,0,Last
H1,0,1,0,Processing Details,None
HC,1,9,0,,9,P,1,0,0,
HC,1,8,4,X,4,8605,1,1,metre,1
HC,1,8,0,,4,,T,
HC,1,7,0,,4,,T,,,,
HC,1,6,0,,1,,,2,Cartesian,2
HC,1,4,2,,2,1,,V
HC,1,4,0,,1,,1,Projected,A
HC,1,4,0,,2,,7,Compound,B
HC,1,3,0,,2,,B,,,,
HC,1,3,0,,1,,A,,,,
HC,0,4,0,Client,First)");
    std::string order;
    for (const std::string &line : ExportedLines(input.header, Version11, "H")) {
        // Shortens each line to its identifier and the first field behind the description, so
        // "HC,1,4,0,...,2,..." becomes "HC,1,4,0:2 ". For most definitions that field is the
        // number by which they belong together.
        order += line.substr(0, 8) + ':' + Utils::SplitString(line, ',').at(5) + ' ';
    }
    EXPECT_EQ(order, "HC,0,4,0:First HC,1,3,0:2 HC,1,3,0:1 HC,1,4,0:2 HC,1,4,2:2 HC,1,4,0:1 HC,1,6,0:1 HC,1,7,0:4 "
                     "HC,1,8,0:4 HC,1,8,4:4 HC,1,9,0:9 H1,0,1,0:None ");
    // The comment record was read first but has to be written last.
    EXPECT_EQ(ExportedLines(input.header, Version11).back(), "CC,1,0,0,Last");
}

// Writes() answers by type alone, without a header, so it could drift away from the real output.
// The test exports the common header, collects the types found in the text and demands the same
// answer for each record read.
TEST(Px11Export, TellsWhichRecordsItWrites) {
    for (const Px11Revision revision : {Version10, Version11, Version20}) {
        const CheckedHeader input(CommonHeader, revision);
        std::set<RecordType> written;
        for (const std::string &line : ExportedLines(input.header, revision)) {
            // The type is worked out from the written text, which keeps this side of the
            // comparison independent of Writes().
            written.insert(RecordTypeOfLine(line, revision));
        }
        const Px11Export exporter("", revision);
        for (const auto &record : input.records) {
            EXPECT_EQ(exporter.Writes(record->Type()), written.contains(record->Type())) << record->Line().Text();
        }
        // These types are asked for by name, and the answer has to be no in every revision.
        for (const RecordType type : {RecordType::Unknown, RecordType::C1, RecordType::M1, RecordType::N1_0}) {
            EXPECT_FALSE(exporter.Writes(type));
        }
        EXPECT_EQ(exporter.Writes(RecordType::H1_2_2_0), revision != Version10);
    }
}
