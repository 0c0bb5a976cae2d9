/*
 * Checks the messages a mapper gives where a header disagrees with the reference dataset, and that
 * it gives no others. Each case changes the sample header, maps it against the reference and
 * compares the full list of findings. The same table runs against two references, one built by an
 * import and one from a fixture, so the dataset's version is written as "@" on the way in and
 * turned back into "@" on the way out. Helpers build the long messages and the larger sets of
 * changes. A last test covers a mapper without databases.
 */
#include "epsg/import/reference_import.h"
#include "tests/epsg/dataset.h"
#include "tests/px11/mapping/mapped_header.h"
#include "tests/support/temp_folder.h"

using namespace Domain;
using namespace Domain::Px11;

namespace {

using Texts = std::vector<std::string>;

// Spells out the message for one differing field. The label is either a field's position and
// quoted name, as in 9 "Semi major axis", or a plain name such as datum code. The line breaks and
// the blanks that align the two values belong to the message, since the comparison is exact.
std::string Field(const std::string &record, const std::string &label, const std::string &expected,
                  const std::string &found) {
    return record + " EPSG: Field " + label + ":\n    expected: \"" + expected + "\"\n    found:    \"" + found + '"';
}

// "HC,1,4,6" and the message. "@" stands for the version of the reference database.
Texts Findings(EPSG::EPSG_DB &reference, const HeaderChanges &changes, bool compareNames = true) {
    // The header claims the very version of the reference, so by default no difference can be put
    // down to another version. A case that wants an older or newer one writes it in place of "@".
    const std::string version = reference.GetDBVersion().version;
    const Texts lines = ChangedLines(changes, version);
    const MappedHeader mapped(lines, &reference, compareNames);
    Texts findings;
    for (const PxRecordErrors &finding : mapped.mapper.GetFindings()) {
        // Line numbers count from 1. For a number outside the header, at throws instead of reading
        // past the end.
        EXPECT_EQ(finding.recordLine, lines.at(finding.lineNumber - 1));
        // Eight characters hold the record's type as long as its numbers have one digit:
        // "HC,1,4,6,Ellipsoid" gives "HC,1,4,6". Only the first error of a finding is compared.
        // Turning the version back into "@" lets one expected text serve for both references.
        findings.push_back(finding.recordLine.substr(0, 8) + " " +
                           Utils::ReplaceText(finding.errors.at(0).message, version, "@"));
    }
    return findings;
}

std::string Note(const std::string &version) {
    // The "@" is what Findings leaves where the message names the reference's version. The table
    // expects this note for version 99.1, but not for 9.3 or the reference's own version.
    return "\n    note:     the header follows EPSG version " + version + ", the reference database is @";
}

// With the longitude in degrees, which the dataset has as 8.3 for 8 degrees and 30 minutes.
HeaderChanges NigeriaMidBelt(const std::string &longitude) {
    // The dataset's 8.3 is degrees and minutes, which is 8 + 30 / 60 = 8.5 in the header's unit 3.
    // So 8.5 agrees, 8.3 has the right digits in the wrong unit, and 8.50001 is another value. The
    // CRS keeps its code 23031, whose projection is 16031, so each use also expects a finding for
    // the projection code.
    return {{"Projection,1,16031,UTM zone 31N", "Projection,1,18152,Nigeria Mid Belt"},
            {"8801,0,3", "8801,4,3"},
            {"8802,3,3", "8802," + longitude + ",3"},
            {"0.9996", "0.99975"},
            {"500000", "670553.98"}};
}

// As a position vector transformation.
HeaderChanges HongKongShift(const std::string &version) {
    // With version 9.8 method 9606 is accepted, because 9.8 is older than 10.048, though as text
    // it would sort after it. With the reference's own version 9607 is expected. The source CRS
    // stays 4230, hence the finding for 4611 in both cases. The method record announces seven
    // parameters while the sample still lists three translations, and neither case expects a
    // finding for that.
    return {
        {"1133,ED50 to WGS 84 (1),@", "1825,Hong Kong 1980 to WGS 84 (1)," + version},
        {"1133,ED50 to WGS 84 (1),10", "1825,Hong Kong 1980 to WGS 84 (1),1"},
        {"9603,Geocentric translations (geog2D domain),1,3", "9606,Position Vector transformation (geog2D domain),1,7"},
        {"-87", "-162.619"},
        {"-98", "-276.959"},
        {"-121", "-161.764"}};
}

// Each pair holds the changes and the findings they must cause, complete and in the order in which
// the mapper gives them. That isn't the order of the header: the 4,4 findings of a datum come
// before the 3,0 finding of its CRS. The first pair changes nothing and expects nothing, which
// shows that the sample agrees with the dataset and that the other findings come from the changes.
void ExpectFindings(EPSG::EPSG_DB &reference) {
    // These are whole records with their line ends, so that one can be inserted after the other.
    // This one repeated behind the northing makes six parameters for a method that has five.
    const std::string easting = "HC,1,5,2,False easting,1,8806,500000,1,metre\n";
    const std::string northing = "HC,1,5,2,False northing,1,8807,0,1,metre\n";
    // The three blanks are part of the message.
    const std::string method = "9807   Transverse Mercator";
    // One change can cause several findings. Giving the degree base unit 1, A = 1, C = 200 and D =
    // 2 causes four: unit 1 is the metre, so the base code is 9001 instead of 9101, and each
    // factor is reported by itself. Projection 16032 is the wrong code for the CRS, and its
    // longitude is 9 where the header says 3. The single record renamed to FE is expected twice
    // with the same text. The computed flattening may be rounded to 294.97869821, but a factor
    // rounded to 3.141592654 is reported.
    const std::pair<HeaderChanges, Texts> cases[] = {
        {{}, {}},
        // As other programs write it.
        {{{",8802,3,3,degree", ",8802,003.0000,5,sexagesimal DMS"}, {"Greenwich,0,", "GREENWICH,0.0,"}}, {}},
        {{{",metre", ",  metre "}, {",6378388,", ", 6378388.000 ,"}, {"ED50,", " ED50  ,"}}, {}},
        {{{"Coordinate System,1,4400", "Coordinate System,1,"}}, {}},
        {{{"3.14159265358979", "3.141592654"}},
         {Field("HC,1,1,0", "12 \"Conversion Factor B\"", "3.14159265358979", "3.141592654")}},
        {{{"3,6326,World Geodetic System 1984,", "3,1154,World Geodetic System 1984 (G1150),2001:01:01"}},
         {Field("HC,1,3,0", "datum code", "6326", "1154")}},
        {{{"3,6326,World Geodetic System 1984,", "3,1309,World Geodetic System 1984 (G2139),2021:01:03"}},
         {Field("HC,1,3,0", "datum code", "6326", "1309")}},
        {{{"3,6326,World Geodetic System 1984,", "3,1165,International Terrestrial Reference Frame 2014,2010:01:02"}},
         {Field("HC,1,4,4", "9 \"Realization epoch\"", "2010:01:01", "2010:01:02"),
          Field("HC,1,4,4", "Ellipsoid code", "7019", "7030"), Field("HC,1,3,0", "datum code", "6326", "1165")}},

        {{{"1,metre,length", "1,meter,distance"}},
         {Field("HC,1,1,0", "7 \"Unit Name\"", "metre", "meter"),
          Field("HC,1,1,0", "8 \"Quantity Type Name\"", "length", "other")}},
        {{{"2,2,0,3.14159265358979,180,0", "2,1,1,3.14159265358979,200,2"}},
         {Field("HC,1,1,0", "Base Unit EPSG Code code", "9101", "9001"),
          Field("HC,1,1,0", "13 \"Conversion Factor C\"", "180", "200"),
          Field("HC,1,1,0", "11 \"Conversion Factor A\"", "0", "1"),
          Field("HC,1,1,0", "14 \"Conversion Factor D\"", "0", "2")}},
        {{{"3,0,1,1,0,DDD.MMSS,9110", "3,0.5,1,1,0,DDD.MMSS,999"}},
         {Field("HC,1,1,0", "factor A", "0", "0.5"), "HC,1,1,0 UOM with EPSG code 999 not found in reference database",
          Field("HC,1,1,0", "11 \"Conversion Factor A\"", "0", "0.5")}},
        {{{"Greenwich,0,3", "Paris,2.5,9"}},
         {Field("HC,1,4,5", "8 \"Prime Meridian name\"", "Greenwich", "Paris"),
          Field("HC,1,4,5", "9 \"Greenwich Longitude\"", "0", "2.5"),
          Field("HC,1,4,5", "UOM code", "9102", "<not given>")}},
        {{{"International 1924,6378388,1,metre,297", "Hayford\\u002C 1909,6378389,1,metre,"}},
         {Field("HC,1,4,6", "8 \"Ellipsoid Name\"", "International 1924", "Hayford\\u002C 1909"),
          Field("HC,1,4,6", "9 \"Semi major axis\"", "6378388", "6378389"),
          Field("HC,1,4,6", "12 \"Inverse flattening\"", "297", "blank")}},
        {{{"Ellipsoid,2,7022", "Ellipsoid,2,"}}, {Field("HC,1,4,4", "Ellipsoid code", "7022", "<non epsg>")}},
        {{{"Ellipsoid,2,7022", "Ellipsoid,2,999"}},
         {"HC,1,4,6 Ellipsoid with EPSG code 999 not found in reference database",
          Field("HC,1,4,4", "Ellipsoid code", "7022", "999")}},
        {{{"European Datum 1950", "ED50"}, {"Mean Sea Level", "MSL"}},
         {Field("HC,1,4,4", "8 \"Datum Name\"", "European Datum 1950", "ED50"),
          Field("HC,1,4,7", "8 \"Datum Name\"", "Mean Sea Level", "MSL")}},
        // Only revision 1.x may leave Greenwich out.
        {{{"OGP,OGP P1,1,1.1", "IOGP,IOGP P1,1,2.0"}, {"1950,\n", "1950,,,\n"}, {"1984,\n", "1984,,,\n"}},
         {Field("HC,1,4,4", "Prime meridian code", "8901", "<not given>")}},
        {{{"m.,2,Cartesian,2", "m.,6,Ordinal,3"}},
         {Field("HC,1,6,0", "9 \"Coordinate System Type\"", "cartesian", "ordinal"),
          Field("HC,1,6,0", "11 \"Dimension\"", "2", "3")}},
        {{{"1,1,1,Easting,east,E,1", "1,2,1,X,west,X,3"}},
         {Field("HC,1,6,1", "9 \"Axis Name\"", "Easting", "X"),
          Field("HC,1,6,1", "10 \"Axis Orientation\"", "east", "west"),
          Field("HC,1,6,1", "11 \"Axis Abbreviation\"", "E", "X"),
          Field("HC,1,6,1", "7 \"Coordinate Order\"", "1", "2"), Field("HC,1,6,1", "UOM code", "9001", "9102")}},
        {{{"1,1,1,Easting,east,E,1", "1,1,,Easting,east,E,9"}}, {"HC,1,6,1 code not given for UOM"}},
        {{{"2,4230,2,Geographic 2D", "2,4230,3,Geographic 3D"}}, {Field("HC,1,4,0", "8 \"CRS Type\"", "3", "4")}},
        {{{"Projection,1,16031,UTM zone 31N", "Projection,1,16032,UTM zone 32N"}},
         {Field("HC,1,3,0", "projection code", "16031", "16032"),
          Field("HC,1,5,2", "8 \"Parameter Value\"", "9", "3")}},

        {{{"Transverse Mercator,5", "TM,7"}},
         {Field("HC,1,5,1", "8 \"Coordinate Operation Method Name\"", "Transverse Mercator", "TM"),
          Field("HC,1,5,1", "9 \"Number of Parameters\"", "5", "7")}},
        {{{"False easting", "FE"}},
         {Field("HC,1,5,2", "5 \"Parameter Name\"", "False easting", "FE"),
          Field("HC,1,5,2", "5 \"Parameter Name\"", "False easting", "FE")}},
        {{{"1,8806,", "1,999,"}},
         {"HC,1,5,2 Parameter Code 999 does not belong to method 9807 \"Transverse Mercator\"",
          "HC,1,5,2 Projection parameter with EPSG code 999 not saved in database",
          "HC,1,5,2 Projection parameter with EPSG code 999 not found in reference database"}},
        {{{northing, northing + easting}}, {"HC,1,5,2 too many projection parameters for method " + method}},
        {{{"False easting,1,", "False easting,2,"}}, {"HC,1,5,2 unable to find projection method for CRSREF 2"}},
        {{{"Z-axis translation,1,", "Z-axis translation,2,"}}, {"HC,1,8,4 unable to find method for COTRANSREF 2"}},
        {{{"0.9996", ""}, {"-87", "87"}},
         {Field("HC,1,5,2", "8 \"Parameter Value\"", "0.9996", "blank"),
          Field("HC,1,8,4", "8 \"Parameter Value\"", "-87", "87")}},
        // The dataset's number in another unit is another value, unless it is 0.
        {{{"HC,1,7,0", "HC,1,1,0,Unit of Measure,6,foot,length,2,1,0,0.3048,1,0,Foot,9002,EPSG,@,9002\nHC,1,7,0"},
          {"500000,1,", "500000,6,"},
          {"8807,0,1,", "8807,0,6,"},
          {"-98,1,", "-98,6,"}},
         {Field("HC,1,5,2", "UOM code", "9001", "9002"), Field("HC,1,8,4", "UOM code", "9001", "9002")}},
        {{{"CRS,1,2,4230,ED50", "CRS,1,3,4326,WGS 84"}}, {Field("HC,1,4,3", "Base CRS code", "4230", "4326")}},
        {{{"(1),10", "(1),"}, {"1,2,4230,ED50,3,4326,WGS 84", "1,3,4326,WGS 84,2,4230,ED50"}},
         {Field("HC,1,8,0", "9 \"Accuracy\"", "10", "0"), Field("HC,1,8,1", "Source CRS code", "4230", "4326"),
          Field("HC,1,8,1", "Target CRS code", "4326", "4230")}},

        // A flattening that the dataset leaves to be computed, and angles in other units, as other programs have them.
        {{{"7022,International 1924,6378388,1,metre,297", "7008,Clarke 1866,6378206.4,1,metre,294.97869821"}},
         {Field("HC,1,4,4", "Ellipsoid code", "7022", "7008")}},
        {{{"7022,International 1924,6378388,1,metre,297", "7008,Clarke 1866,6378206.4,1,metre,294.9788"}},
         {Field("HC,1,4,6", "12 \"Inverse flattening\"", "294.978698213901", "294.9788"),
          Field("HC,1,4,4", "Ellipsoid code", "7022", "7008")}},
        {NigeriaMidBelt("8.5"), {Field("HC,1,3,0", "projection code", "16031", "18152")}},
        {NigeriaMidBelt("8.3"),
         {Field("HC,1,3,0", "projection code", "16031", "18152"), Field("HC,1,5,2", "UOM code", "9110", "9102")}},
        {NigeriaMidBelt("8.50001"),
         {Field("HC,1,3,0", "projection code", "16031", "18152"),
          Field("HC,1,5,2", "8 \"Parameter Value\"", "8.3", "8.50001")}},
        // Accuracies change without a trace, and the method of this shift did in version 10.048.
        {{{"ED50 to WGS 84 (1),@", "ED50 to WGS 84 (1),9.3"}, {"ED50 to WGS 84 (1),10", "ED50 to WGS 84 (1),3"}}, {}},
        {HongKongShift("9.8"), {Field("HC,1,8,1", "Source CRS code", "4611", "4230")}},
        {HongKongShift("@"),
         {Field("HC,1,7,0", "Transformation Method code", "9607", "9606"),
          Field("HC,1,8,1", "Source CRS code", "4611", "4230")}},

        // The note is for what another version may explain.
        {{{"MSL depth,@", "Depth,@"}}, {Field("HC,1,3,0", "8 \"CRS Name\"", "MSL depth", "Depth")}},
        {{{"MSL depth,@", "Depth,9.3"}}, {Field("HC,1,3,0", "8 \"CRS Name\"", "MSL depth", "Depth")}},
        {{{"MSL depth,@", "Depth,99.1"}},
         {Field("HC,1,3,0", "8 \"CRS Name\"", "MSL depth", "Depth") + Note("99.1") +
          "; changes after version 12.047 aren't known"}},
        {{{"1,metre,length", "1,m,length"}, {"@,9001", "9.3,9001"}},
         {Field("HC,1,1,0", "7 \"Unit Name\"", "metre", "m")}},
        {{{"1133,ED50 to WGS 84 (1),@", "999,ED50 to WGS 84 (1),9.3"}},
         {"HC,1,7,0 Transformation with EPSG code 999 not found in reference database"}},
        {{{"1133,ED50 to WGS 84 (1),@", "999,ED50 to WGS 84 (1),99.1"}},
         {"HC,1,7,0 Transformation with EPSG code 999 not found in reference database" + Note("99.1")}}};
    // The cases don't depend on each other, as each gets a new header and working database, and
    // EXPECT_EQ lets the rest run after a failure.
    for (const auto &[changes, findings] : cases) {
        // The cases have no names, so the printed changes tell which one failed.
        EXPECT_EQ(Findings(reference, changes), findings) << testing::PrintToString(changes);
    }
    // Without the comparison of names, meter and FE pass. The quantity type is still checked, so
    // angle instead of length remains as the one finding.
    EXPECT_EQ(Findings(reference, {{"1,metre,length", "1,meter,angle"}, {"False easting", "FE"}}, false),
              Texts{Field("HC,1,1,0", "8 \"Quantity Type Name\"", "length", "angle")});
}

} // namespace

TEST(MapperFindings, AreExactlyWhatDiffersFromTheInstalledDataset) {
    // The folder is declared first so that it is destroyed last, after the import and the
    // database.
    const TempFolder folder;
    EPSG::ReferenceImport import(folder.Path());
    import.RunToEnd();
    // The import must have run to its end before its target is opened.
    const auto reference = EPSG::EPSG_DB::NewReferenceDB(import.GetTargetPath(), "");
    // The test stops here if the database failed, because the whole table would fail after it and
    // bury the import's error text.
    ASSERT_FALSE(reference->HasFailed()) << import.GetErrorText();
    ExpectFindings(*reference);
}

// The fixture brings its own reference, for which the same table must hold word for word.
TEST_F(DatasetTest, MapperFindingsAreExactlyWhatDiffers) { ExpectFindings(*reference); }

TEST(MapperFindings, TellOfAMissingDatabase) {
    const Px11Header header;
    // Both databases are null. Map must then leave one general error and no codes, whatever the
    // header holds.
    Px11ToEPSGMapper mapper(nullptr, header, nullptr);
    mapper.Map(true);
    EXPECT_EQ(mapper.GetGeneralErrors(), Texts{"Invalid EPSG DB"});
    EXPECT_TRUE(mapper.GetRefCodeMap().empty());
}
