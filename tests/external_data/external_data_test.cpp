/*
 * Checks how text files, shapefiles and DXF drawings become data records, and which messages come
 * with input that can't be used. The format tests look at how a picture of field letters is cut
 * into fields and what it is said to lack. The reader tests go through ReadText or ReadFile, which
 * read a file once and keep the records, rings and messages in a Reading that outlives the reader.
 * Most tests are tables, so a new rule usually means a new row.
 */
#include "external_data/external_data_format.h"
#include "external_data/external_data_reader.h"
#include "tests/graphics/sample_graphics.h"

#include <gtest/gtest.h>

using namespace Domain;
using App::DateTime;
using enum ExdatType;

namespace {

struct Reading {
    bool ok = false;
    std::vector<ExdatData> data;
    std::vector<std::vector<ExdatData>> rings;
    std::string messages;
    bool bySP = false;

    std::vector<double> Each(double ExdatData::*member) const {
        std::vector<double> values;
        for (const ExdatData &record : data) {
            values.push_back(record.*member);
        }
        return values;
    }
};

Reading ReadFile(const ExdatParms &parms) {
    ExternalDataReader reader(parms);
    // Pictures without a year take this one, so the expected times don't depend on the day the
    // tests run.
    reader.SetDefaultYear(2024);
    // Starts with a stale record, so that a Read that leaves old contents in place fails the
    // tests, even where it returns false.
    Reading reading{.data = {ExdatData()}};
    reading.ok = reader.Read(reading.data);
    reading.rings = reader.Rings(reading.data);
    // Errors and warnings are joined, so a case that expects an empty text rules out both.
    reading.messages = reader.GetErrorText() + reader.GetWarningText();
    reading.bySP = reader.IsSPBased();
    return reading;
}

// The folder goes when this returns, so whatever a test needs from the file must be in the Reading
// by then. The parameters are taken by value because the path is filled in here.
Reading ReadText(ExdatParms parms, const std::string &text) {
    const TempFolder folder;
    parms.DataFilePath = folder.Write("data.txt", text);
    return ReadFile(parms);
}

ExdatParms Fixed(const std::string &picture, ExdatType type = TimeOrSP) { return {.Type = type, .Format = picture}; }

// With the colon as a second delimiter, "16:24:09.3" fills the three fields h, m and s.
ExdatParms Delimited(const std::string &picture, ExdatType type = TimeOrSP, const std::string &delimiter = ",") {
    return {.Type = type, .Format = picture, .Delimited = true, .Delimiter = delimiter, .ColonAsDelimiter = true};
}

std::string NotImported(const std::string &start, int record) {
    return start + ", first is record " + std::to_string(record) + ", these records were not imported.\n";
}

} // namespace

TEST(ExternalDataFormat, CutsThePictureIntoRunsOfCharacters) {
    using enum ExdatFieldKind;
    // Fields are start, length and kind, counted in characters and not in bytes: the degree sign
    // takes one column, 7, so the value starts at 8.
    EXPECT_EQ(ExternalDataFormat(Fixed("ddd  hh°xxxxx")).Fields,
              (std::vector<ExdatField>{{0, 3, DayOfYear}, {3, 2, None}, {5, 2, Hour}, {7, 1, None}, {8, 5, Value}}));
    // Next to a month, d is the day of the month; in the picture above, without one, it is the day
    // of the year.
    EXPECT_EQ(ExternalDataFormat(Fixed("ddMx")).Fields.front().Kind, DayOfMonth);
    EXPECT_EQ(ExternalDataFormat({.Type = Points, .Format = "pxy", .PointNumbersAllowed = true}).Fields,
              (std::vector<ExdatField>{{0, 1, PointNumber}, {1, 1, Easting}, {2, 1, Northing}}));
}

TEST(ExternalDataFormat, SaysWhatThePictureLacks) {
    const std::string key = "Format must contain either SP <p> or Time <yMdhms>.\n";
    const std::string position = "Format must contain either EN <xy> or lat/lon <DMSHdmsh> coordinates.\n";
    // An empty text means that the picture is complete. Too much is refused like too little:
    // "pydhmsx" has both a shot point and a time, and "xyD" mixes two kinds of position. For
    // lines, "p" lacks a name as well, but just the position is reported.
    const std::tuple<ExdatType, std::string, std::string> cases[] = {
        {TimeOrSP, "", "No recognised format fields found.\n"},
        {TimeOrSP, "px", ""},
        {TimeOrSP, "pydhmsx", key},
        {TimeOrSP, "x", key},
        {TimeOrSP, "ydhms", "Format must contain data value <x>.\n"},
        {Points, "xy", ""},
        {Points, "DMSHdmsh", ""},
        {Points, "xyD", position},
        {Points, "xyDd", position},
        {Points, "x", position},
        {Lines, "xy", "Format must contain line name <n>.\n"},
        {Lines, "p", position},
        {Lines, "npxy", ""},
        {Reduced, "XYZ", ""},
        {Reduced, "XY", "Format must contain all three of <XYZ>.\n"},
        {Reduced, "XYZt", "Format must contain Time <yMdhms> if tidal reduction<t> is given.\n"},
        {ExdatType(4), "n", ""}};
    for (const auto &[type, picture, error] : cases) {
        EXPECT_EQ(ExternalDataFormat(Fixed(picture, type)).GetErrorText(), error) << picture;
    }
    // A shapefile needs no picture, and its extension is known in any mix of case.
    EXPECT_FALSE(ExternalDataFormat({.DataFilePath = "block.Shp"}).HasErrors());
}

TEST(ExternalDataReader, ReadsTimesInWholeSeconds) {
    // Fractions of a second are cut, so 9.3 gives 9. Day 306 of 2001 is 2 November, as 304 days
    // end with October. Hour 24 runs into the next day: day 306 of 2099 at 24 is 3 November. A
    // two-digit 99 is read as 2099, an empty year takes the default, "ju" is taken for June, and
    // fields after the last one in the picture are ignored.
    const std::tuple<ExdatParms, std::string, DateTime> cases[] = {
        {Fixed("yyyy ddd hh mm ssss xxxxx"), "2001 306  6:24:09.3 294.5", DateTime::Encode(2001, 11, 2, 6, 24, 9)},
        {Delimited("ydhmsx"), "2001,306,16,24,9.3,294.5", DateTime::Encode(2001, 11, 2, 16, 24, 9)},
        {Delimited("xhms"),
         "\xEF\xBB\xBF"
         "294.5,16:24:09.3",
         DateTime::Encode(2024, 1, 1, 16, 24, 9)},
        {Delimited("ydhx", TimeOrSP, "^t"), "99\t306\t24\t294.5\tmore", DateTime::Encode(2099, 11, 3)},
        {Delimited("yMdx", TimeOrSP, "--"), "--AUG--7--294.5--", DateTime::Encode(2024, 8, 7)},
        {Delimited("Mdx"), " ju,7,294.5", DateTime::Encode(2024, 6, 7)},
        {Delimited("Mdx"), "12,31,294.5," + std::string(2000, '-'), DateTime::Encode(2024, 12, 31)}};
    for (const auto &[parms, line, time] : cases) {
        // The carriage return must not spoil the last field of the line.
        const Reading reading = ReadText(parms, line + "\r\n");
        EXPECT_EQ(reading.data, (std::vector<ExdatData>{{.Value = 294.5, .Time = time}})) << line;
        EXPECT_EQ(reading.messages, "");
        EXPECT_FALSE(reading.bySP);
    }
}

// Bad records are dropped and counted by kind, while the rest are still imported and Read
// succeeds. The number in the warning is that of the line, counted from 1: in "1,1", "2,", an
// empty line, "3" and "4,0", three lines have the wrong number of fields, the first being 2. The
// value 0 in the last line is valid and stays.
TEST(ExternalDataReader, LeavesOutAndCountsWhatCannotBeRight) {
    // A comma may be a decimal sign when the delimiter is a semicolon: 0,5 gives 0.5 and 1,234
    // gives 1.234 as a value. As a shot point or coordinate, a comma before three digits is
    // refused, so 1,000 and 500,000 are unreadable while 500000,5 is not.
    const std::string unreadable = "2 unreadable records found";
    // For the warning of lost signs or digits, take "p  xxx", where the value has columns 3 to 5.
    // In "2 -0.2" the minus is in column 2, in "3 10.5" the 1 is, and "5  -0.25" is cut to "-0.",
    // which gives 0. These make the three values counted. In "hxxxm" the digit after the value
    // belongs to the minutes, so nothing is reported.
    const std::tuple<ExdatParms, std::string, std::vector<double>, std::string> cases[] = {
        {Delimited("hx"), "1,1\n1,2\n2,3", {1, 3}, NotImported("1 time exception found", 2)},
        {Delimited("Mx"), "13,1\nFoo,2\nfeb,3", {3}, NotImported("2 time exceptions found", 1)},
        {Delimited("dhmsx"),
         "1,23,59,60,1\n2,24,0,0,2\n4,0,2147483647,60,3\n5,2147483647,60,0,4\n2147483647,24,0,0,5\n6,0,-1,0,6",
         {1, 2},
         NotImported("4 time exceptions found", 3)},
        {Delimited("px"),
         "100,1\n102,2\n101,3\n104,4\n103,5",
         {1, 2, 3, 4},
         NotImported("1 shot increment exception found", 5)},
        {Delimited("px"), "10,1\n10.5,2\n12,3\n9,4", {1, 2, 3, 4}, ""},
        {Delimited("px"), "1,1\n2,\n\n3\n4,0", {1, 0}, NotImported("Wrong number of fields found 3 times", 2)},
        {Fixed("pp xxx"), "10 1\n11 \n12 345", {1, 345}, NotImported("Wrong number of fields found 1 time", 2)},
        {Delimited("hmx"), "hour,min,tide\n1,0,NaN\n2,,3", {3}, NotImported(unreadable, 1)},
        {Delimited("hmx"), "1,0,1\n,,2\n3,0, ,", {1}, NotImported(unreadable, 2)},
        {Fixed("pp xx"), "10 1\n   2\nSP 3", {1}, NotImported(unreadable, 2)},
        {Delimited("ntxy", Lines), "A,1,5,6\nA,2,,6\nA,3,5,north", {1}, NotImported(unreadable, 2)},
        {Delimited("ntDMdm", Lines), "A,1,5,,6,0\nA,2,,30,6,0\nA,3,5,?,6,0", {1}, NotImported(unreadable, 2)},
        {Delimited("px", TimeOrSP, ";"),
         "998;0,5\n999;1,234\n1,000;2\n1,001;3",
         {0.5, 1.234},
         NotImported(unreadable, 3)},
        {Delimited("ntxy", Lines, ";"),
         "A;1;500000,5;6\nA;2;500,000;6\nA;3;5;600,000",
         {1},
         NotImported(unreadable, 2)},
        {Fixed("t n pp x y", Lines), "1 A 20 5 6\n2 A    7 8", {1, 2}, ""},
        {Fixed("p  xxx"),
         "1  1.2\n2 -0.2\n3 10.5\n4-  .5m\n5  -0.25",
         {1.2, 0.2, 0.5, 0.5, 0},
         "Values that lose their sign or digits, being wider than their field: 3, the first in line 2. Widen the "
         "field in the format.\n"},
        {Fixed("hxxxm"), "11.25", {1.2}, ""},
        {{.Format = "p x", .StartRecord = 3}, "SP tide\n1 1\n2 2", {2}, ""}};
    for (const auto &[parms, text, values, warnings] : cases) {
        const Reading reading = ReadText(parms, text + "\n");
        EXPECT_TRUE(reading.ok);
        EXPECT_EQ(reading.Each(&ExdatData::Value), values) << text;
        EXPECT_EQ(reading.messages, warnings) << text;
    }
    EXPECT_TRUE(ReadText(Delimited("px"), "1,1").bySP);
}

// With a blank as delimiter, two blanks enclose an empty field. Splitting "2024 05 01  7 00 1.30"
// by "yMdhmx" would give an empty hour, 7 minutes and the value 00, so such files are refused with
// advice to use fixed width. A skipped field is no way out if the lines differ: by "hm-x", "12:00
// 9.8 2.99" gives 9.8 but "12:20 10.1 3.08" gives 3.08. Where the empty field is in the same place
// in the lines, as in "07 00  1.25" by "hmsx", reading goes on.
TEST(ExternalDataReader, AlignedColumnsAreNotDividedByBlanks) {
    const auto byBlanks = [](const std::string &picture, ExdatType type = TimeOrSP) {
        return Delimited(picture, type, " ");
    };
    const std::tuple<ExdatParms, std::string, std::vector<double>> cases[] = {
        // hours, tides, names, degrees and all fields that are aligned with blanks
        {byBlanks("yMdhmx"), "2024 05 01 10 00 1.25\n2024 05 01  7 00 1.30", {}},
        {byBlanks("hmx"), "07:00 -0.25\n08:00  0.25", {}},
        {byBlanks("dMyhmx"), "10 May 2024 00:00 1.2\n 1 Jun 2024 00:00 1.3", {}},
        {byBlanks("px"), " 999 1.25\n1000 1.30", {}},
        {byBlanks("hm-x"), "23 00  1.25\n 0 00  1.30", {}},
        {byBlanks("-hmx"), "Oslo  7 00 1.25", {}},
        {byBlanks("tDMdm", Points), "1 50 10.5 3 23.1\n2 50  9.5 3 23.1", {}},
        {byBlanks("txy", Points), "1 500000  6700000", {}},
        // where the empty field is none that is imported
        {byBlanks("hm-x"), "12:00  9.8 2.99\n12:10  9.9 3.05\n12:20 10.1 3.08", {}},
        {byBlanks("hm-x"), "9:40  1.25 2.99\n10:00 1.30 3.05", {}},
        {byBlanks("-txy", Points), " 9 500000 6700000 12\n10 520000 6700000 12", {}},
        // single blanks, pictures that count the others, and lines that aren't records
        {byBlanks("hmx"),
         "Tide station 12\n  Tide  station  12  34\n07:00 -0.25 \n08:00 0.25   forecast\n\n",
         {-0.25, 0.25}},
        {byBlanks("-hm-x"), " 7 00  1.25  9 9 9\n 8 00  1.30\n10 00 -1.35", {1.25, 1.3}},
        {byBlanks("hmsx"), "07 00  1.25 forecast\n08 00  1.30  ", {1.25, 1.3}},
        {byBlanks("hm-x"), "07 00  1.25 low water\n08 00 G 1.30\n9 00  1.35 2.99", {1.25, 1.3, 1.35}},
        {byBlanks("hms-x"), "07 00  5 1.25\n08 00  6 1.30", {1.25, 1.3}},
        {byBlanks("hm-=x"), "07 00  8 1.25  8\n08 00 10  1.30 10", {1.25, 1.3}},
        {byBlanks("tDMSHdmsh", Points), "1 50 10  N 3 23  E corner 1", {1}},
        {Delimited("hmsx", TimeOrSP, "^t"), "07\t00\t\t1.25\t1.5", {1.25}},
        {Delimited("hmsx"), "07,00,,1.25,1.5", {1.25}}};
    for (const auto &[parms, text, values] : cases) {
        const Reading reading = ReadText(parms, text + "\n");
        // An empty list of values marks a file that must be refused, so the same table also checks
        // that accepted files get no such advice.
        EXPECT_EQ(reading.ok, !values.empty()) << text;
        EXPECT_EQ(reading.Each(&ExdatData::Value), values) << text << reading.messages;
        EXPECT_EQ(reading.messages.find("\"Fixed width\"") != std::string::npos, values.empty()) << text;
    }
}

// A polygon without one of its corners would have another shape, so a single unreadable corner
// leaves no data at all, where other types just drop the record. Some broken numbers hold the
// letters l or O in place of digits. Headings and closing lines such as "Block,12" and "3,corners"
// don't count as corners.
TEST(ExternalDataReader, APolygonNeedsEachOfItsCorners) {
    const std::string corners = "500000,6700000\n520000,6700000\n520000,6710000";
    const std::string degrees = "50.1,3.2\n50.1,3.4\n50.2,3.4";
    const std::tuple<std::string, std::string, int> cases[] = {
        // and the line of the first corner that can't be read
        {"xy", corners + "\n500000,67l0000", 4},
        {"xy", "5OO000,6710000\n" + corners, 1},
        {"xy", corners + "\n500000,north", 4},
        {"xy", corners + "\n500000", 4},
        {"xy", corners + "\n,6710000", 4},
        {"xy", "Block,12\n" + corners + "\n5OO000,6710000\n\n", 5},
        {"Dd", degrees + "\n50.2,?", 4},
        {"xy", "Ellipsoid,6378137\nTide station 12\nBlock,12\n4\n" + corners + "\nCorners:,3\n3,corners\n\n\n", 0},
        {"xyn", corners + ",A3,12", 0},
        {"Dd", "Block,3\n" + degrees + "\n3,corners", 0}};
    for (const auto &[picture, text, broken] : cases) {
        const Reading reading = ReadText(Delimited(picture, Points), text);
        EXPECT_EQ(reading.data.size(), broken == 0 ? 3U : 0U) << text << reading.messages;
        EXPECT_EQ(reading.messages.starts_with("Corners of the polygon that can't be read: 1, the first in line " +
                                               std::to_string(broken) + "."),
                  broken > 0)
            << text << reading.messages;
    }
    // Point numbers that go up and down must not cost a corner.
    const std::string unordered = "9,500000,6700000\n1,520000,6700000\n5,520000,6710000\n7,500000,6710000";
    EXPECT_EQ(ReadText(Delimited("pxy", Points), unordered).data.size(), 4U);
}

// In the first case the latitude has columns 1 to 5 and its minus is in column 0, so it would be
// read as 0.007. A northing of 10000000 loses its last digit in seven columns, and 1000000 its
// first in six.
TEST(ExternalDataReader, WarnsOfPositionsThatAreWiderThanTheirColumns) {
    const std::tuple<std::string, std::string, bool> cases[] = {
        {" DDDDD dddddd", "-0.007 -1.234", true},          {" DDDDD dddddd", " 0.007 -1.234", false},
        {"xxxxxx yyyyyyy", "500000 10000000", true},       {"xxxxxx  yyyyyy", "500000 1000000", true},
        {"xxxxxx yyyyyyy A1", "500000 1000000 A1", false}, {"DD.MM.SSH ddd.mm.ssh", "50.10.12N 003.23.45E", false}};
    for (const auto &[picture, line, isCut] : cases) {
        const std::string messages = ReadText(Fixed(picture, Points), line).messages;
        EXPECT_EQ(messages.starts_with("Values that lose their sign or digits"), isCut) << line << messages;
    }
}

// The sign belongs to degrees, minutes and seconds together: "-11 30" is -11.5 and not -10.5, and
// "-0 15" is -0.25 although its degrees are zero. A minus together with S or W is not turned round
// twice, so "-11.5,S" stays -11.5.
TEST(ExternalDataReader, SignOrHemisphereCoversTheWholeAngle) {
    const std::tuple<ExdatParms, std::string, double, double> cases[] = {
        {Fixed("DD MM SSSS H ddd mm ssss h", Points), "50°10'12.6\"N 003 23 45.6 w", 50.170166667, -3.396},
        {Delimited("DMHdmh", Points), "11, 30, S, 3, 15, E", -11.5, 3.25},
        {Delimited("DMdm", Points, " "), "-11 30 -0 15", -11.5, -0.25},
        {Delimited("DHdh", Points), "-11.5,S,3,W", -11.5, -3}};
    for (const auto &[parms, line, latitude, longitude] : cases) {
        const Reading reading = ReadText(parms, line);
        ASSERT_EQ(reading.data.size(), 1u) << line;
        EXPECT_TRUE(reading.data[0].IsGeographic);
        EXPECT_NEAR(reading.data[0].Y, latitude, 1e-8);
        EXPECT_NEAR(reading.data[0].X, longitude, 1e-8);
    }
}

TEST(ExternalDataReader, DropsTheClosingCornerOfAPolygon) {
    const std::tuple<std::string, std::string, std::size_t> cases[] = {
        {"xy", "1.0009,1", 3}, {"xy", "1,1.002", 4}, {"Dd", "1.0009,1", 4}, {"Dd", "1.0,1.0", 3}};
    for (const auto &[picture, last, corners] : cases) {
        const Reading reading = ReadText(Delimited(picture, Points), "1,1\n5,1\n5,5\n" + last);
        EXPECT_EQ(reading.data.size(), corners) << picture << last;
        EXPECT_EQ(reading.rings, std::vector<std::vector<ExdatData>>{reading.data});
    }
}

TEST(ExternalDataReader, SaysWhyThereAreNoData) {
    const TempFolder folder;
    // An empty file is read successfully and gives a message, while the other cases fail. Just the
    // end of the text is compared, as the folder's path changes from run to run.
    const std::tuple<ExdatParms, bool, std::string> cases[] = {
        {{.DataFilePath = folder.Path("gone.txt")}, false, "gone.txt: data file not found\n"},
        {{.DataFilePath = folder.Write("a.txt", "1"), .Format = "p"}, false, "data value <x>.\n"},
        {{.DataFilePath = folder.Write("b.txt", ""), .Format = "px"}, true, "b.txt: no data found in file.\n"},
        {{.Type = Points, .DataFilePath = folder.Write("c.shp", "no shapes")}, false, "\n"}};
    for (const auto &[parms, ok, end] : cases) {
        const Reading reading = ReadFile(parms);
        EXPECT_EQ(reading.ok, ok) << parms.DataFilePath;
        EXPECT_TRUE(reading.data.empty());
        EXPECT_TRUE(reading.messages.ends_with(end)) << reading.messages;
    }
}

// The hole of the first polygon is a ring of its own. Each ring loses its repeated last corner,
// which leaves 4 + 3 + 3 = 10 records.
TEST(ExternalDataReader, EachRingOfAShapefileClosesByItself) {
    const TempFolder folder;
    const std::string path = WriteWithGdal(
        folder, "blocks.shp", {"POLYGON((0 0,0 9,9 9,9 0,0 0),(2 2,4 2,4 4,2 2))", "POLYGON((20 0,20 5,25 5,20 0))"});
    const Reading reading = ReadFile({.Type = Points, .DataFilePath = path});
    EXPECT_EQ(reading.messages, "");
    EXPECT_EQ(reading.Each(&ExdatData::X), (std::vector<double>{0, 0, 9, 9, 2, 4, 4, 20, 20, 25}));
    ASSERT_EQ(reading.rings.size(), 3u);
    EXPECT_EQ(reading.rings[1], (std::vector<ExdatData>{{.X = 2, .Y = 2}, {.X = 4, .Y = 2}, {.X = 4, .Y = 4}}));
}

// One drawing serves both types: as points it gives the two POINT entities in a single ring, and
// as lines the two ends of the LINE, which has no name and so gets the number 1.
TEST(ExternalDataReader, ThePointsOfADrawingAreARingAndItsLinesAreNumbered) {
    const TempFolder folder;
    const std::string path =
        folder.Write("block.dxf", "0\nSECTION\n2\nENTITIES\n0\nPOINT\n10\n1\n20\n2\n0\nPOINT\n10\n5\n20\n4\n"
                                  "0\nLINE\n10\n7\n20\n0\n11\n8\n21\n0\n0\nENDSEC\n0\nEOF\n");
    EXPECT_EQ(ReadFile({.Type = Points, .DataFilePath = path}).rings,
              (std::vector<std::vector<ExdatData>>{{{.X = 1, .Y = 2}, {.X = 5, .Y = 4}}}));
    EXPECT_EQ(ReadFile({.Type = Lines, .DataFilePath = path}).data,
              (std::vector<ExdatData>{{.LineName = "1", .X = 7}, {.LineName = "1", .X = 8}}));
}

// Line A has 200 at its first vertex and 100 at its last, so it is turned round and starts at X =
// 3. Line B has two parts but gives one pair of ends, 4 and 7.
TEST(ExternalDataReader, LinesOfAShapefileRunFromTheirLowerShotPoint) {
    const TempFolder folder;
    // The options keep the WKT column out of the attributes and give the shot points a numeric
    // type.
    OutputOf("ogr2ogr -oo KEEP_GEOM_COLUMNS=NO -oo AUTODETECT_TYPE=YES " + folder.Path("lines.shp") + " " +
             folder.Write("lines.csv", "WKT,LineName,FSP,LSP\n\"LINESTRING(1 0,2 0,3 0)\",A,200,100\n"
                                       "\"MULTILINESTRING((4 0,5 0),(6 0,7 0))\",B,300,400\n"));
    ExdatParms parms{.Type = Lines, .DataFilePath = folder.Path("lines.shp")};
    EXPECT_EQ(ReadFile(parms).data, (std::vector<ExdatData>{{.LineName = "A", .SP = 100, .X = 3},
                                                            {.LineName = "A", .SP = 200, .X = 1},
                                                            {.LineName = "B", .SP = 300, .X = 4},
                                                            {.LineName = "B", .SP = 400, .X = 7}}));
    // With the vertices in between included, just the first record of a line carries a shot point.
    // Under the field name "linename", the last record is named by its line's number, 2, and not
    // B.
    parms.PolylineEndpointsOnly = false;
    parms.SHPDBLineNameField = "linename";
    const Reading all = ReadFile(parms);
    EXPECT_EQ(all.Each(&ExdatData::X), (std::vector<double>{3, 2, 1, 4, 5, 6, 7}));
    EXPECT_EQ(all.Each(&ExdatData::SP), (std::vector<double>{100, 0, 0, 300, 0, 0, 0}));
    EXPECT_EQ(all.data.back().LineName, "2");
}
