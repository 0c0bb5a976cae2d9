/*
 * Checks the text that the UKOOA builders write, mostly column by column. Output joins a builder
 * to a writer that keeps its lines in memory, and a test takes the lines of one call before it
 * makes the next. Shots of a made survey pass through MakeRecord and WriteShot and are compared
 * with the survey's own P1/90 text, or go to a real file that OpenP1File reads back. Other tests
 * hand in single records and headers with values that strain the columns, and the last one lets
 * the disk run full.
 */
#include "p1/files/p1_file.h"
#include "p1/ukooa/ukooa_file_builder.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/survey_files.h"

#include <algorithm>
#include <cmath>
#include <ctime>
#include <sstream>
#include <string>
#include <vector>

#include <gtest/gtest.h>

using namespace Domain;

namespace {

// Keeps the lines that a builder writes.
class Lines final : public App::StreamWriter {
  public:
    Lines() : StreamWriter("L1001.p190") {}
    void WriteLine(std::string_view line) override { lines.emplace_back(line); }
    bool Close() override { return true; }

    std::vector<std::string> lines;
};

// Member order matters: file is declared before builder because the builder is made with a
// reference to it. Members are set up in this order and destroyed in reverse, so the writer is
// there for as long as the builder is.
struct Output {
    explicit Output(UkooaFormat format, const UkooaFileBuilderParms &parms = {})
        : builder(MakeUkooaFileBuilder(format, file, parms)) {}
    UkooaFileBuilder *operator->() { return builder.get(); }
    // The lines since the last call, without the blanks that fill them.
    std::vector<std::string> Take() {
        // The exchange leaves file.lines empty, so the next call starts afresh. Tests also call
        // Take just to drop lines they have already checked.
        std::vector<std::string> lines = std::exchange(file.lines, {});
        for (std::string &line : lines) {
            // For a line of blanks find_last_not_of gives npos, and npos + 1 wraps to 0, so the
            // whole line is erased. Widths can't be checked on the result; tests that care about
            // the fill read file.lines directly.
            line.erase(line.find_last_not_of(' ') + 1);
        }
        return lines;
    }
    std::string TakeLine() {
        // A wrong count is reported here, but the test goes on. With no line at all, at(0) then
        // throws, which also fails the test.
        EXPECT_EQ(file.lines.size(), 1U);
        return Take().at(0);
    }

    Lines file;
    std::unique_ptr<UkooaFileBuilder> builder;
};

// What a tool would hand over for a record of the survey.
UkooaDataRecord MakeRecord(const Survey::Line &line, const Survey::Shot &shot, const Survey::Position &position) {
    const Survey::NodeId &id = position.node;
    // Works for one digit: 1 to 9 become their characters, and 0 or less becomes a blank, which
    // stands for an id that is not there.
    const auto digit = [](int number) { return number > 0 ? static_cast<char>('0' + number) : ' '; };
    const Survey::LatLon place = Survey::ToLatLon(line.parms.grid, position.easting, position.northing);
    const App::DateTimeFields time = shot.time.Decode();
    UkooaDataRecord record;
    record.recordCode = id.kind;
    record.lineName = shot.lineName;
    record.vesselId = '1';
    record.sourceId = digit(id.source);
    // Kind C carries its streamer here. Otherwise a node with a source gets a blank, since
    // sourceId already holds that number, and so does the vessel, by way of digit(0). What is left
    // carries its own number.
    record.otherId = id.kind == 'C' ? digit(id.streamer) : id.source > 0 ? ' ' : digit(id.kind == 'V' ? 0 : id.number);
    record.pointNumber = shot.sp;
    record.latitude = place.latitude;
    record.longitude = place.longitude;
    record.easting = position.easting;
    record.northing = position.northing;
    record.waterDepth = position.depth;
    // The day is the day of the year, such as 122 for 1 May 2024. Whole seconds and seconds with
    // their fraction are handed over separately: 3 seconds and 250000 microseconds give 3 and
    // 3.25.
    record.time = {time.year, shot.day, time.hour, time.minute, time.second, time.second + shot.microseconds * 1e-6};
    return record;
}

// Writes the records of other nodes at once and gathers the receivers by streamer, to be written
// last. In the output the receiver lines therefore follow all other records of the shot, wherever
// the receivers stood among its positions.
void WriteShot(UkooaFileBuilder &builder, const Survey::Line &line, const Survey::Shot &shot) {
    UkooaRxRecordsForShot receivers;
    for (const Survey::Position &position : shot.positions) {
        if (position.node.kind == 'R') {
            receivers[position.node.streamer].push_back(
                {position.node.receiver, position.easting, position.northing, position.depth});
        } else {
            builder.WriteDataRecord(MakeRecord(line, shot, position));
        }
    }
    builder.WriteShotReceivers(receivers);
}

// The lines of the survey's own writer behind the header.
std::vector<std::string> ExpectedLines(const Survey::Line &line, const Survey::P190Layout &layout) {
    std::vector<std::string> lines;
    std::istringstream text(Survey::P190Text(line, layout));
    for (std::string next; std::getline(text, next);) {
        // Header lines start with H and are left out, because WriteShot writes none. An empty line
        // is no trouble: next[0] is then the terminating null character.
        if (next[0] != 'H') {
            lines.push_back(next);
        }
    }
    return lines;
}

} // namespace

TEST(UkooaFileBuilder, WritesTheShotsOfP190Files) {
    // A northing of 10000300 has eight digits before the point and does not fit nine columns with
    // a decimal. The default mode takes ten million off and sets NorthingReduced; mode 2 writes
    // whole metres and leaves the flag alone.
    const struct {
        const char *name;
        Survey::LineParms parms;
        UkooaFileBuilderParms builderParms;
        Survey::P190Layout layout;
        bool reduced = false;
    } cases[] = {
        {"plain", {.groups = 7}, {}, {}},
        {"microseconds", {}, {.HighResolutionTime = true}, {.microseconds = true}},
        {"across the equator", {.grid = {.south = true, .northing = 10000300}}, {}, {}, true},
        {"whole metres", {.grid = {.south = true, .decimals = 0, .northing = 10000300}}, {.NorthingMode = 2}, {}},
    };
    for (const auto &test : cases) {
        SCOPED_TRACE(test.name);
        const Survey::Line line = Survey::MakeLine(test.parms);
        Output output(UkooaFormat::P190, test.builderParms);
        for (const Survey::Shot &shot : line.shots) {
            WriteShot(*output.builder, line, shot);
        }
        output->WriteEOF();
        const std::vector<std::string> expected = ExpectedLines(line, test.layout);
        // The sizes must match before the loop, which indexes both lists by the same i. The loop
        // asserts too, so a case with a shifted column stops at its first wrong line and does not
        // report thousands.
        ASSERT_EQ(output.file.lines.size(), expected.size());
        for (std::size_t i = 0; i < expected.size(); ++i) {
            ASSERT_EQ(output.file.lines[i], expected[i]);
        }
        EXPECT_EQ(output->NorthingReduced, test.reduced);
        EXPECT_FALSE(output.file.HasErrors());
    }
}

TEST(UkooaFileBuilder, WritesFilesWhoseDetailsAreFoundAgain) {
    TempFolder folder;
    // Shot points count down from 2040, so the first one found has to be the larger number. Ending
    // at 2001 means 40 shots.
    const Survey::Line line = Survey::MakeLine({.firstSP = 2040, .spStep = -1});
    const Survey::Position &last = *line.shots.back().Find({'S', 1, 2, 0, 2});
    const struct {
        UkooaFormat format;
        DataFormat found;
        // The header below gives sequence number 17 to all three formats, but it is found again
        // only in SPS 2.1; the other two read back as 0.
        int sequence;
    } cases[] = {{UkooaFormat::P190, DataFormat::P190, 0},
                 {UkooaFormat::SPS10, DataFormat::SPS10, 0},
                 {UkooaFormat::SPS21, DataFormat::SPS21, 17}};
    for (const auto &[format, found, sequence] : cases) {
        // The name is the same for all three formats and has no extension, so the reader has to
        // tell them apart by what is in the file.
        const std::string path = folder.Path("written");
        const auto file = App::CreateTextStreamWriter(path);
        const auto builder = MakeUkooaFileBuilder(format, *file, {});
        UkooaHeader header;
        header.general.surveyDate = "2024-05-01";
        header.general.lineSequenceNumber = 17;
        builder->WriteHeader(header);
        for (const Survey::Shot &shot : line.shots) {
            for (const Survey::Position &position : shot.positions) {
                if (position.node.kind == 'S') {
                    builder->WriteDataRecord(MakeRecord(line, shot, position));
                }
            }
        }
        builder->WriteEOF();
        // The file has to be closed before it is opened for reading. Until then lines may still be
        // held back, and the target does not have its new content.
        ASSERT_TRUE(file->Close());

        const P1FileDetails details = OpenP1File(path, true)->GetDetails();
        EXPECT_EQ(details.dataFormat, found);
        EXPECT_EQ(details.sequenceNumber, sequence);
        EXPECT_EQ(details.lineName, "L1001P1001");
        EXPECT_EQ(details.firstSP, 2040);
        EXPECT_EQ(details.lastSP, 2001);
        EXPECT_EQ(details.firstTime.ToText(), "2024 122 01:02:03");
        EXPECT_EQ(details.lastEasting, last.easting);
        EXPECT_EQ(details.lastNorthing, last.northing);
    }
}

TEST(UkooaFileBuilder, WritesLargeNorthingsByTheirMode) {
    // The two receivers lie on either side of the limit: 10123456.8 takes ten columns where there
    // are nine, while 9999999.8 just fits. The depth has four columns, so 99.9 keeps its decimal
    // and 100 loses it. Streamer 10 has a single column at the end of the line and is written as
    // A.
    const UkooaRxRecordsForShot receivers = {{10, {{7, 505231.26, 10123456.78, 99.9}, {8, 505231.26, 9999999.8, 100}}}};
    const struct {
        // Mode 0 takes ten million off: 10123456.78 becomes 123456.8. Mode 1 drops the decimals of
        // a position only where its northing needs the room, so receiver 8 keeps 505231.3. Mode 2
        // writes whole metres throughout, and 9999999.8 becomes 10000000.
        int mode;
        const char *receivers;
        const char *position; // of the data record
        bool reduced;
    } cases[] = {
        {0, "R   7 505231.3 123456.899.9   8 505231.39999999.8 100                          A", " 505231.3 123456.8",
         true},
        {1, "R   7   505231 1012345799.9   8 505231.39999999.8 100                          A", " 505231.3 10123457",
         false},
        {2, "R   7   505231 1012345799.9   8   505231 10000000 100                          A", "   505231 10123457",
         false},
    };
    for (const auto &test : cases) {
        Output output(UkooaFormat::P190, {.NorthingMode = test.mode});
        output->WriteShotReceivers(receivers);
        EXPECT_EQ(output.TakeLine(), test.receivers);
        // The prefix is filled up to column 25, where the latitude begins, so six letters are
        // followed by 19 blanks. The mode holds for this record as it does for receivers.
        output->WritePartialDataRecord({"prefix", "suffix", 0, 0, 505231.26, 10123456.78});
        EXPECT_EQ(output.TakeLine(),
                  "prefix" + std::string(19, ' ') + "000000.00N0000000.00E" + test.position + "suffix");
        EXPECT_EQ(output->NorthingReduced, test.reduced);
    }
}

TEST(UkooaFileBuilder, KeepsColumnsWhateverTheNumbers) {
    // Each value below is too long for its field, missing or on the edge of rounding. A field that
    // ran over would shift all columns behind it, so the whole line is compared.
    Output output(UkooaFormat::P190);
    UkooaDataRecord record;
    record.recordCode = 'V';
    record.lineName = "L1001P1001ABCD";
    record.spareText = "long";
    record.pointNumber = 1001;
    // Angles are in radians, and south is negative. The carry has to go through seconds, minutes
    // and degrees: 10 59 59.996 is written as 110000.00S and not with 60 seconds.
    record.latitude = -(10 + 59.0 / 60 + 59.996 / 3600) * App::DegToRad; // the seconds round up to 60
    record.longitude = App::NullValue;
    record.easting = 32505231.4; // with the zone in front
    record.northing = App::NullValue;
    record.waterDepth = 12345.6;
    record.time = {2024, 122, 1, 2, 59, 59.9999999};
    output->WriteDataRecord(record);
    // The line name is cut to 12 letters, and the spare text of four letters is left out. Missing
    // longitude and northing leave their columns blank. The easting and the depth give up their
    // decimals to fit, so 12345.6 becomes 12346, and none of this counts as an error. The seconds
    // are cut to 59, not rounded to 60.
    EXPECT_EQ(output.TakeLine(), "VL1001P1001AB        1001110000.00S            32505231          12346122010259");
    EXPECT_FALSE(output.file.HasErrors());

    record.pointNumber = 1234567; // no room, and no way to do without
    record.waterDepth = 1234567;
    output->WriteDataRecord(record);
    output->WriteDataRecord(record);
    // The point number of seven digits leaves its six columns blank, and the depth is held at
    // 999999, the largest number that fits.
    EXPECT_EQ(output.Take()[0], "VL1001P1001AB            110000.00S            32505231         999999122010259");
    // Two records with the same trouble give one error, so a long line does not repeat it for each
    // shot.
    ASSERT_EQ(output.file.GetErrors().size(), 1U);
    EXPECT_NE(output.file.GetErrorText().find("1234567"), std::string::npos);

    Output fine(UkooaFormat::P190, {.WriteWaterDepth = false, .HighResolutionTime = true});
    fine->WriteDataRecord(record);
    // Column 65 is where the depth would begin. Without it the day and time start there, and the
    // microseconds end at column 80. They are cut as well: 59.9999999 gives 59.999999.
    EXPECT_EQ(fine.TakeLine().substr(64), "122010259.999999");
    Output values(UkooaFormat::P190, {.WriteTime = false});
    record.hasLongValue = true;
    record.longValue = 1234567.891;
    values->WriteDataRecord(record);
    EXPECT_EQ(values.TakeLine().substr(64), "999999     12345");
}

TEST(UkooaFileBuilder, FitsLinesTo80Bytes) {
    Output output(UkooaFormat::P190);
    // Text is converted before it is cut, so the letter of two bytes counts once: 6 columns for
    // the record code, 8 for the word and its blank and 66 of the 100 letters make 80.
    output->WriteComment("Nordsjø " + std::string(100, 'x')); // UTF-8 here, one byte per letter in the file
    EXPECT_EQ(output.TakeLine(), "H2600 Nordsj\xF8 " + std::string(66, 'x'));
    // WriteLine takes bytes already in the encoding of the file and converts nothing; it only
    // fills the line up to 80.
    output->WriteLine("R\xF8");
    EXPECT_EQ(output.file.lines.at(0), "R\xF8" + std::string(78, ' '));
    output.Take();
    output->WriteWaypoint(512345.6, 10712345.4);
    EXPECT_EQ(output.TakeLine(), "H2600 WAYPOINT (E, N)                          512345.610712345.4");
    output->WriteFRecord({"L1001", 1001, "SHOT TEXT", 12.345, {2024, 122, 1, 2, 3, 3}});
    // A null value leaves its columns blank, so the day and time stay in the same place as in the
    // record above.
    output->WriteFRecord({"L1001", 1001, "", App::NullValue, {2024, 122, 1, 2, 3, 3}});
    EXPECT_EQ(output.Take(), (std::vector<std::string>{
                                 "FL1001               1001 SHOT TEXT                12.35              122010203",
                                 "FL1001               1001                                             122010203"}));
    // An empty value writes no line. TakeLine checks this as well, since it expects exactly one
    // line from both calls.
    output->WriteCommentRecordIfSet("LABEL", "");
    output->WriteCommentRecordIfSet("LABEL", "VALUE");
    EXPECT_EQ(output.TakeLine(), "H2600LABEL                      VALUE");
}

TEST(UkooaFileBuilder, WritesP190Headers) {
    Output output(UkooaFormat::P190);
    UkooaGeneralHeader general;
    general.surveyArea = "EXAMPLE AREA";
    general.tapeDate = "2024-05-03";
    general.receiverGroupsPerShot = 6000;
    // The comment of a vessel is written behind the vessel's sources and streamers, as H2600
    // between H0104 and H0105, so it stays next to what it describes.
    general.vessels = {{.vessel = {"MV TEST", "1"},
                        .sources = {{"SOURCE 1", "1", "1"}},
                        .streamers = {{"STREAMER 10", "1", "", "A", "A"}},
                        .comment = "Chase boat ahead"}};
    general.nodeDescriptions = {{"SOURCE 1", 1, 2, 25, -250}};
    output->WriteGeneralRecords(general);
    // Values start at column 33. Fields that nobody filled in still get their record, either with
    // a blank value or with N/A, so the list of codes is complete. The tape version comes from the
    // builder, not from the header.
    EXPECT_EQ(output.Take(), (std::vector<std::string>{
                                 "H0100SURVEY AREA                EXAMPLE AREA",
                                 "H0101SURVEY DETAILS",
                                 "H0102VESSEL DETAILS             MV TEST                    1",
                                 "H0103SOURCE DETAILS             SOURCE 1                   1   1",
                                 "H0104STREAMER DETAILS           STREAMER 10                1       A   A",
                                 "H2600 Chase boat ahead",
                                 "H0105OTHER DETAILS              N/A",
                                 "H0200SURVEY DATE",
                                 "H0201TAPE DATE                  2024-05-03",
                                 "H0202TAPE VERSION               UK00A P1/90",
                                 "H0203LINE PREFIX                N/A",
                                 "H0300CLIENT",
                                 "H0400GEOPHYSICAL CONTRACTOR",
                                 "H0500POSITIONING CONTRACTOR",
                                 "H0600POSITIONING PROCESSING",
                                 "H0700POSITIONING SYSTEM",
                                 "H0800COORDINATE POSITION",
                                 "H0900SOURCE 1                      1   2   25.00 -250.00",
                                 "H1000CLOCK TIME",
                                 "H1100RECEIVER GROUPS PER SHOT   6000",
                             }));

    UkooaGeodeticsStrings geodetics;
    geodetics.SurveyDatumText = "WGS 84      WGS 84       6378137.000 298.2572236";
    geodetics.ProjectionZoneText = "31N";
    geodetics.CentralMeridianText = "  3 0 0.000E";
    // One text serves two records: the grid origin in H2301 and the scale origin in H2402.
    geodetics.GridOriginLatLonText = "  0 0 0.000N  3 0 0.000E";
    geodetics.ScaleFactorText = "0.9996000000";
    geodetics.Comments = {"Heights from the lake's level"};
    geodetics.TransformationNotes = {"Survey datum is WGS 84"};
    output->WriteGeodetics(geodetics);
    output->WriteEPSGRecords(geodetics);
    // The comments follow the vertical datum, while the transformation notes come after the scale
    // origin. The label of H1910 fills its 27 columns, so its N/A follows without a blank.
    EXPECT_EQ(output.Take(), (std::vector<std::string>{
                                 "H1400GEODETIC DATUM AS SURVEYED WGS 84      WGS 84       6378137.000 298.2572236",
                                 "H1401DATUM SHIFT SURVEY TO WGS84",
                                 "H1500GEODETIC DATUM AS PLOTTED",
                                 "H1501DATUM SHIFT PLOT TO WGS84",
                                 "H1510TOWNSHIP SYSTEM            N/A",
                                 "H1600DATUM SHIFT SURVEY TO PLOT",
                                 "H1700VERTICAL DATUM",
                                 "H2600 Heights from the lake's level",
                                 "H1800PROJECTION TYPE",
                                 "H1810TOWNSHIP RELATIVE COORDS   N/A",
                                 "H1900PROJECTION ZONE            31N",
                                 "H1910TOWNSHIP PRINCIPLE MERIDIANN/A",
                                 "H2000GRID UNITS",
                                 "H2001HEIGHT UNITS",
                                 "H2002ANGULAR UNITS              1Degrees",
                                 "H2200LONGITUDE OF CM              3 0 0.000E",
                                 "H2301GRID ORIGIN (LAT, LON)       0 0 0.000N  3 0 0.000E",
                                 "H2302GRID ORIGIN (E, N)",
                                 "H2401SCALE FACTOR               0.9996000000",
                                 "H2402SCALE ORIGIN (LAT, LON)      0 0 0.000N  3 0 0.000E",
                                 "H2600 Survey datum is WGS 84",
                             }));
}

TEST(UkooaFileBuilder, DatesTheTapeToday) {
    const auto today = [] {
        // Local time is used, as in the builder. The longest text, such as Wednesday 30 September
        // 2024 - 12:59, has 35 characters and fits the buffer.
        const std::time_t now = std::time(nullptr);
        char text[64];
        std::strftime(text, sizeof text, "%A %d %B %Y - %I:%M", std::localtime(&now));
        return std::string(text);
    };
    Output output(UkooaFormat::SPS10);
    // The minute may change while the header is written. The clock is read on both sides of the
    // call, and the date must equal one of the two readings.
    const std::string before = today();
    output->WriteGeneralRecords({});
    const std::string after = today();
    const std::string line = output.Take().at(3);
    // The label takes 32 columns and the ending 3, which makes 35 to leave out.
    const std::string date = line.substr(32, line.size() - 35); // without "am;"
    EXPECT_TRUE(date == before || date == after) << line;
    EXPECT_TRUE(line.ends_with("am;") || line.ends_with("pm;")) << line;
}

TEST(UkooaFileBuilder, WritesSPSPointRecords) {
    UkooaDataRecord record;
    record.recordCode = 'S';
    record.lineName = "L10";
    record.pointNumber = 1001;
    record.easting = 505231.26;
    record.northing = 10707123.94;
    record.waterDepth = 12345;
    record.pointDepth = 150;
    record.elevation = -6;
    record.time = {2024, 122, 1, 2, 3, 3.25};
    record.pointIndex = 2;
    record.pointCode = "A1";
    record.seismicDatum = 7;
    // Set for all cases, but a time record is written only if SPSTimeRecord is set too, as in the
    // last case.
    record.isTimeRecord = true;
    record.extensionQuality = 'Q';
    // The array behind the braces lives until the end of this statement, which is long enough for
    // the copy.
    std::copy_n(std::begin({0, 1, 2, 3, -1}), 5, record.extensionStatus);
    record.extensionOptional = UkooaDataRecord::NoExtension;
    // One record goes through all cases, so differences come from format and parameters. With
    // positions only, depths, elevation and time are left out and the point index is 1 instead of
    // 2. The time record cuts its name to seven letters and turns day 122 of 2024 into 20240501.
    // The northing of eight digits keeps its decimal, for it has ten columns here.
    const struct {
        UkooaFormat format;
        UkooaFileBuilderParms parms;
        std::string line;
    } cases[] = {
        {UkooaFormat::SPS21, {}, "S       L10   1001.00  2A1     150   7   12345 505231.310707123.9  -6.0122010203"},
        {UkooaFormat::SPS10, {}, "SL10                 10012A1     150   7       505231.310707123.9  -6.0122010203"},
        {UkooaFormat::SPS21,
         {.HighResolutionTime = true, .SPSIntegerCoordinates = true},
         "S       L10   1001.00  2A1     150   7   12345   505231  10707124  -6.0122010203.250000"},
        {UkooaFormat::SPS21,
         {.HighResolutionTime = true, .SPSExtendedRecord = true},
         "S       L10   1001.00  2A1     150   7   12345 505231.310707123.9  -6.0122010203Q250000    000000012"},
        {UkooaFormat::SPS21,
         {.PositionsOnly = true},
         "SL10          1001.00  1A1                     505231.310707123.9"},
        {UkooaFormat::SPS10,
         {.PositionsOnly = true},
         "SL10                 10011A1                   505231.310707123.9"},
        {UkooaFormat::SPS10,
         {.SPSTimeRecord = true, .TimeRecordName = "CLOCK 12"},
         "CCLOCK 1   1001.00                20240501010203.250000"},
    };
    for (const auto &test : cases) {
        Output output(test.format, test.parms);
        output->WriteDataRecord(record);
        // The extended record is asked for first because its case sets HighResolutionTime as well.
        // A fraction such as .250000 adds 7 columns to the 80; the extension adds 27 and holds the
        // microseconds without the point.
        const std::size_t width = test.parms.SPSExtendedRecord ? 107 : test.parms.HighResolutionTime ? 87 : 80;
        EXPECT_EQ(output.file.lines.at(0).size(), width);
        EXPECT_EQ(output.TakeLine(), test.line);
        EXPECT_FALSE(output.file.HasErrors());
    }
}

TEST(UkooaFileBuilder, EndsFreeTextsOfSPSHeaders) {
    Output output(UkooaFormat::SPS21);
    // Free text ends with a semicolon, put directly behind the last letter: the two blanks after
    // EXAMPLE go first. H12 is no free text and gets none, and an empty free text is a semicolon
    // alone.
    output->WriteHeaderRecord("H01", "Description of survey area", "EXAMPLE  ");
    output->WriteHeaderRecord("H12", "Geodetic datum, spheroid", "WGS 84");
    output->WriteHeaderRecord("H400", "Type, model, polarity", "");
    UkooaGeodeticsStrings geodetics;
    // With N/A as the zone, no record for a projection zone appears between H18 and H20.
    geodetics.ProjectionZoneText = "N/A";
    geodetics.Comments = {"Note"};
    output->WriteGeodetics(geodetics);
    EXPECT_EQ(output.Take(), (std::vector<std::string>{
                                 "H01 Description of survey area  EXAMPLE;",
                                 "H12 Geodetic datum, spheroid    WGS 84",
                                 "H400Type, model, polarity       ;",
                                 "H12 Geodetic datum, spheroid",
                                 "H13 Spare                       ;",
                                 "H14 Geodetic datum parameters",
                                 "H15 Spare                       ;",
                                 "H16 Spare                       ;",
                                 "H17 Vertical datum description  ;",
                                 "H26 Note;",
                                 "H18 Projection type             ;",
                                 "H20 Description of grid units",
                                 "H201Factor to metre",
                                 "H231Grid origin (lat, lon)",
                                 "H232Grid coord. at origin (E, N)",
                             }));
}

TEST(UkooaFileBuilder, DescribesABinGridInP698) {
    Output output(UkooaFormat::P698);
    UkooaGeneralHeader general;
    general.surveyName = "EXAMPLE 3D";
    general.binGridDescriptor = "FINAL GRID";
    UkooaGeodeticsStrings geodetics;
    geodetics.SurveyDatumName = "WGS 84";
    geodetics.ProjectionTypeText = "001 UTM North";
    geodetics.GridUnitName = "Metres";
    geodetics.GridUnitFactorTextP6 = " 1.000000000000";
    // The node increments and the place of the scale factor are not set here and are written as 1.
    // The bearing is in degrees, unlike the radians of latitude and longitude in the data records.
    geodetics.BinGrid = BinGridParms{.originI = 1,
                                     .originJ = 5000,
                                     .originEasting = 456781,
                                     .originNorthing = 5836723.25,
                                     .scaleFactor = 0.99984,
                                     .binWidthI = 25,
                                     .binWidthJ = 12.5,
                                     .mapGridBearingJ = 19 + 59.0 / 60 + 59.9996 / 3600}; // rounds up to 20 degrees
    geodetics.EPSGCode = 32631;
    geodetics.EPSGName = "WGS 84 / UTM zone 31N";
    geodetics.EPSGVersion = "10.076";
    output->WriteGeneralRecords(general);
    output->WriteGeodetics(geodetics);
    // The EPSG records come from a call of their own, after the geodetics. Callers who leave it
    // out get a header that ends with H1350.
    output->WriteEPSGRecords(geodetics);
    EXPECT_EQ(output.Take(), (std::vector<std::string>{
                                 "H0100 3D Survey Name            EXAMPLE 3D",
                                 "H0200 Bin Grid Descriptor       FINAL GRID",
                                 "H0300 Geodetic Datum Name       WGS 84",
                                 "H0400 Ellipsoid-Axis-Inv Flat",
                                 "H0500 Projection Method         001 UTM North",
                                 "H0510 Projection Zone Name",
                                 "H0540 Map Grid Origin (dms N/E)",
                                 "H0550 Map Grid Origin (E,N)",
                                 "H0600 Descr of Linear Units     1 Metres                   1.000000000000",
                                 "H0700 Descr of Angular Units    1  Degrees",
                                 "H0800 Bin Grid Origin (Io,Jo)        1.0000   5000.0000",
                                 "H0900 Bin Grid Origin (E,N)        456781.00E   5836723.25N",
                                 "H1000 Scale Factor at (I,J)     0.9998400000      1.0000      1.0000",
                                 "H1100 Nom Bin Width on I axis    25.0000",
                                 "H1150 Nom Bin Width on J axis    12.5000",
                                 "H1200 Grid Bear J axis (dms)      20 0 0.000",
                                 "H1300 Bin Node Increment I axis     1.000",
                                 "H1350 Bin Node Increment J axis     1.000",
                                 "H8002 EPSG Projected CS Name    WGS 84 / UTM zone 31N",
                                 "H8003 EPSG Projected CS Code    32631",
                                 "H8006 EPSG Database Version     10.076",
                             }));
    // Comments have the code H2100 in this format, not H2600 as in P1/90.
    output->WriteComment("Note");
    EXPECT_EQ(output.TakeLine(), "H2100 Note");
    // A value that is no known format gives a null pointer and does not throw, so callers with a
    // format from outside must check.
    EXPECT_EQ(MakeUkooaFileBuilder(static_cast<UkooaFormat>(3), output.file, {}), nullptr);
}

TEST(UkooaFileBuilder, LeavesFailuresAtTheOutput) {
    TempFolder folder;
    // The old file has to exist before the writer is made, so that the last check can tell whether
    // a failed run touched it.
    folder.Write("L1001.p190", "old");
    const auto file = App::CreateTextStreamWriter(folder.Path("L1001.p190"));
    const auto builder = MakeUkooaFileBuilder(UkooaFormat::P190, *file, {});
    // Three receivers fill a line of 80 bytes, so 600 make 200 lines or about 16,000 bytes per
    // shot. 1000 shots would come to 16 million, far beyond the limit below, and the loop ends
    // once the writer knows of the failure.
    const UkooaRxRecordsForShot receivers = {{1, std::vector<UkooaRxRecord>(600)}};
    {
        // The limit ends with this block, before Close is called. Even with room on the disk
        // again, Close has to fail and leave the old file, because lines are already lost.
        const FullDisk disk(1'000'000);
        for (int shot = 0; shot < 1000 && !file->HasErrors(); ++shot) {
            builder->WriteShotReceivers(receivers);
        }
    }
    EXPECT_TRUE(file->HasErrors()) << "known before the end";
    EXPECT_FALSE(file->Close());
    EXPECT_EQ(folder.Read("L1001.p190"), "old");
}
