/*
 * Reads one and the same file with two readers, one left as it opens and one switched to format
 * checking, and demands equal shots, file positions, records, skipped lines and error text from
 * both. ExpectSameShots moves the two along in step and compares each pair of records as one
 * string from TextOf, so a mismatch shows the whole record. It is fed first with the generated
 * survey files, then with up to 300 texts damaged at random from a fixed seed.
 */
#include "foundation/text/string_utils.h"
#include "p1/reader/p1_reader.h"
#include "tests/support/temp_folder.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/survey_files.h"

#include <algorithm>
#include <random>
#include <sstream>

#include <gtest/gtest.h>

using namespace Domain;

namespace {

// Everything that a record says but its error ellipse and its findings, of which the thorough way has more.
std::string TextOf(const P1Record &record) {
    const P1RecordExtras &extras = record.Extras();
    std::ostringstream text;
    // Seventeen significant digits tell any two finite doubles apart. With the stream's default of
    // six, 6707123.7 and 6707123.9 would both print as 6.70712e+06 and pass as equal.
    text.precision(17);
    text << record.GetRecordIdText() << "\n line " << record.lineNumber << " at " << record.streamPosition << ": "
         << record.GetLineName() << ' ' << record.sp << '/' << record.positionIndex << ' ' << record.GetKeyText()
         << " (" << record.GetNodeName() << ", " << record.GetShortName() << ", " << record.objectReference << ") "
         << record.easting << ' ' << record.northing << ' ' << record.projectedHeight << ' ' << record.hasGeographic
         << ' ' << record.latitude << ' ' << record.longitude << ' ' << record.geographicHeight << ' ' << record.depth
         << '/' << record.depthCode << ", " << record.time.Days() << '/' << record.hasMicroseconds
         << record.microseconds << '/' << record.day << ", " << extras.preplotLineName << ' '
         << extras.preplotPointNumber << ' ' << extras.indexNumber << ' ' << extras.waterDepthSet
         << extras.waterDepthValue << '/' << extras.waterDepthCode << ' ' << extras.pointDepthSet
         << extras.pointDepthValue << '/' << extras.pointDepthCode << ' ' << extras.tideSet << extras.tideValue;
    return text.str();
}

// Reads a file line by line in the quick way and by way of the record layer, which format checking needs.
void ExpectSameShots(const std::string &path, bool withErrorEllipses) {
    const auto quick = OpenP1Reader({}, path);
    const auto thorough = OpenP1Reader({}, path);
    if (!quick) {
        return;
    }
    quick->SetReadErrorEllipses(withErrorEllipses);
    thorough->SetReadErrorEllipses(withErrorEllipses);
    // This has to come before GetFirstShot, because the first shot is already compared.
    thorough->StartFormatChecking({});
    P1ShotPtr expected = thorough->GetFirstShot();
    // The quick reader leads. If the other runs out first, the ASSERT on expected stops the loop;
    // if it has shots left over, the EXPECT_FALSE after the loop tells.
    for (P1ShotPtr shot = quick->GetFirstShot(); shot; shot = quick->GetNextShot()) {
        ASSERT_TRUE(expected) << shot->GetSP();
        ASSERT_EQ(shot->GetFilePosition(), expected->GetFilePosition());
        ASSERT_EQ(shot->GetEndFilePosition(), expected->GetEndFilePosition());
        // Equal sizes are asserted first because the loop below uses i as an index into both
        // lists.
        ASSERT_EQ(shot->GetRecords().size(), expected->GetRecords().size()) << shot->GetSP();
        for (std::size_t i = 0; i < shot->GetRecords().size(); ++i) {
            const P1Record &record = shot->GetRecords()[i];
            const P1Record &expectedRecord = expected->GetRecords()[i];
            ASSERT_EQ(TextOf(record), TextOf(expectedRecord));
            // The record layer drops a line's ellipses for a flaw in a field that the quick way passes over.
            const P1Record &firstOfLine = expected->GetRecords()[i - static_cast<std::size_t>(record.positionIndex)];
            // With i = 7 and a positionIndex of 2, the first record of the line is at 5. Ellipses
            // go uncompared only if the thorough record has none and that first record carries
            // messages.
            if (expectedRecord.Extras().errorEllipses || firstOfLine.Extras().messages.empty()) {
                ASSERT_EQ(record.GetErrorEllipse(), expectedRecord.GetErrorEllipse()) << TextOf(record);
            }
        }
        expected = thorough->GetNextShot();
    }
    EXPECT_FALSE(expected);
    EXPECT_EQ(quick->GetSkippedLinesText(), thorough->GetSkippedLinesText());
    EXPECT_EQ(quick->ErrorText(), thorough->ErrorText());
}

} // namespace

TEST(P111Decoding, GivesTheSameRecordsInBothWays) {
    const TempFolder folder;
    for (const Survey::File &file : Survey::P111Files()) {
        SCOPED_TRACE(file.name);
        ExpectSameShots(file.Write(folder.Path()), false);
    }
}

TEST(P111Decoding, GivesTheSameRecordsOfDamagedFiles) {
    const TempFolder folder;
    const std::string texts[] = {
        Survey::P111Text(Survey::MakeLine({.groups = 4, .shots = 6}), {.errorEllipses = true}),
        Survey::P111Text(
            Survey::MakeLine({.groups = 4, .shots = 6, .mixedOrder = true}),
            {.version = 20, .receiversPerLine = 3, .otherNotations = true, .careless = true, .errorEllipses = true})};
    const std::string padded = Utils::ReplaceText(texts[0], "\n", ",,,\n");
    // The comma stands four times among these 26 characters, so fields are split or joined more
    // often than by an even draw.
    const std::string favourites = "\n\r ,,,,0179-+.:;&\\PSRNEx\xff\x01";
    std::minstd_rand random(1);
    for (int round = 0; round < 300 && !testing::Test::HasFailure(); ++round) {
        SCOPED_TRACE(round);
        // Rounds 0 and 3 take the padded text, 1 and 5 the second one, 2 and 4 the first.
        std::string text = round % 3 == 0 ? padded : texts[round % 2];
        const std::size_t dataStart = text.find("\nN1,1") + 1;
        // Counting down to 0 inclusive gives 1 to 20 changes.
        for (int i = random() % 20; i >= 0; --i) {
            // The header only now and then: it decides on everything.
            const std::size_t from = round % 5 == 0 ? 0 : dataStart;
            const std::size_t at = from + random() % (text.size() - from);
            // Of six draws one cuts out up to 99 characters, one repeats a piece of the text
            // elsewhere and four overwrite a single character.
            switch (random() % 6) {
            case 0:
                text.erase(at, random() % 100);
                break;
            case 1:
                text.insert(at, text.substr(random() % text.size(), random() % 100));
                break;
            default:
                text[at] = favourites[random() % favourites.size()];
            }
        }
        ExpectSameShots(folder.Write("damaged.p111", text), round % 7 != 0);
    }
}
