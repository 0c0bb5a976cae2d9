/*
 * Reads P1/90 files with the reader, writes what came out with the file builder, and demands the
 * very bytes that the survey generator makes for the same line. Shot records travel between the
 * two as decoded values and header lines as text, so a value lost on either side shows up in the
 * result. Each variant goes through twice, the second time from the builder's own output.
 */
#include "p1/reader/p1_reader.h"
#include "p1/ukooa/ukooa_file_builder.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/survey_files.h"

#include <gtest/gtest.h>

using namespace Domain;

namespace {

// The spare text and the three ids come from fixed columns of the id text, counted from 0, so that
// text needs at least 19 characters.
UkooaDataRecord ToDataRecord(const P1Record &record) {
    const std::string_view line = record.GetRecordIdText();
    const App::DateTimeFields time = record.time.Decode();
    UkooaDataRecord data;
    data.recordCode = line[0];
    data.lineName = record.GetLineName();
    data.spareText = line.substr(13, 3);
    data.vesselId = line[16];
    data.sourceId = line[17];
    data.otherId = line[18];
    data.pointNumber = record.sp;
    data.latitude = record.latitude;
    data.longitude = record.longitude;
    data.easting = record.easting;
    data.northing = record.northing;
    data.waterDepth = record.depth;
    data.time = {time.year, record.day, time.hour, time.minute, time.second, time.second + record.microseconds * 1e-6};
    return data;
}

// Takes a file apart into numbers and writes it anew.
void Rewrite(const std::string &from, const std::string &to, UkooaFileBuilderParms parms) {
    P1ReaderParms readerParms;
    readerParms.AllowShortLines = true;
    const auto reader = OpenP1Reader(readerParms, from);
    ASSERT_TRUE(reader) << from;
    // Where the reader does not restore northings, mode 0 gives way to 1; a mode of 2 from the
    // caller stays.
    if (parms.NorthingMode == 0 && !reader->GetGeneralInfo(false).restoresNorthings) {
        parms.NorthingMode = 1;
    }
    const auto output = App::CreateTextStreamWriter(to);
    const auto builder = MakeUkooaFileBuilder(UkooaFormat::P190, *output, parms);
    for (const P1HeaderRecord &record : reader->GetHeaderRecords()) {
        builder->WriteLine(record.text);
    }
    for (P1ShotPtr shot = reader->GetFirstShot(); shot; shot = reader->GetNextShot()) {
        // Receivers are gathered by streamer and written after the shot's other records, whatever
        // their order in the source.
        UkooaRxRecordsForShot receivers;
        for (const P1Record &record : shot->GetRecords()) {
            if (record.IsReceiver()) {
                receivers[record.GetStreamerNumber()].push_back(
                    {record.GetReceiverNumber(), record.easting, record.northing, record.depth});
            } else {
                builder->WriteDataRecord(ToDataRecord(record));
            }
        }
        builder->WriteShotReceivers(receivers);
    }
    if (reader->HasEOFRecord()) {
        builder->WriteEOF();
    }
    // Has to come before the caller reads the file back, and reports a failure to write.
    ASSERT_TRUE(output->Close());
}

} // namespace

TEST(P190RoundTrip, GivesTheSameBytes) {
    const TempFolder folder;
    for (const char *name :
         {"plain", "falling SPs", "turning", "two lines", "New Year", "equator", "whole metres", "feet",
          "tenths of feet", "small objects", "no line feeds", "no EOF record", "trimmed", "microseconds", "zipped"}) {
        SCOPED_TRACE(name);
        const Survey::File &file = Survey::P190File(name);
        const bool microseconds = file.name == "microseconds";
        const UkooaFileBuilderParms parms{.HighResolutionTime = microseconds,
                                          .NorthingMode = file.line.parms.grid.decimals == 0 ? 2 : 0};
        Rewrite(file.Write(folder.Path()), folder.Path("once"), parms);
        Rewrite(folder.Path("once"), folder.Path("twice"), parms);
        // Line ends and layout are the same for all variants, so a zipped, trimmed or unbroken
        // source must come out in this one form.
        const std::string expected = Survey::P190Text(
            file.line, {.lineEnd = "\r\n", .microseconds = microseconds, .eofRecord = file.name != "no EOF record"});
        EXPECT_TRUE(folder.Read("once") == expected);
        EXPECT_TRUE(folder.Read("twice") == expected);
    }
}
