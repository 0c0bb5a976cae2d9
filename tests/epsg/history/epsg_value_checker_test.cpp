/*
 * Checks how a stated value is judged by the dataset version stated with it, when the reference
 * database may be of another version. The checker is built with the reference version, then asked
 * about a key, the stated value and the reference value. It accepts the value or writes what it
 * expected instead. Both tests run a table of cases and compare that outcome with the `finding`
 * column.
 */
#include "epsg/entities/epsg_entities.h"
#include "epsg/history/epsg_value_checker.h"

#include <string>

#include <gtest/gtest.h>

using namespace Domain::EPSG;
using Column = HistoryColumn;

TEST(ValueChecker, JudgesByTheStatedVersion) {
    const ValueKey axis{Column::AxisAbbreviation, 107}; // "Long" up to 8.7, "Lon" from 8.8
    const ValueKey datum{Column::DatumCode, 4747};      // 6747 up to 12.014, then 1421
    const ValueKey crs{Column::CRSName, 1};
    // From 8.8 on "Lon" is expected and up to 8.7 "Long"; 8.7.5 lies between the two, so either
    // passes, but "L" doesn't. An unknown stated version also allows both, while an empty one is
    // judged by the reference value. The empty key has no history, so its rows show the bare
    // comparison: 046.30 equals 46.3 as a number, 298.2572236 isn't rounded to match, and names
    // ignore case and outer spaces.
    const struct {
        std::string_view reference, stated;
        ValueKey key;
        std::string_view referenceValue, value;
        std::string_view finding; // what it shows as expected; empty when the value passes
    } cases[] = {{"12.047", "7.0", axis, "Lon", "Long", ""},
                 {"12.047", "8.7", axis, "Lon", "long", ""},
                 {"12.047", "8.7", axis, "Lon", "Lon", "Long"},
                 {"12.047", "8.7.5", axis, "Lon", "Long", ""},
                 {"12.047", "8.7.5", axis, "Lon", "Lon", ""},
                 {"12.047", "8.7.5", axis, "Lon", "L", "Long"},
                 {"12.047", "8.8", axis, "Lon", "Long", "Lon"},
                 {"12.047", "9.0", axis, "Lon", "Long", "Lon"},
                 {"12.047", "", axis, "Lon", "Long", "Lon"},
                 {"12.047", "unknown", axis, "Lon", "Long", ""},
                 {"12.047", "unknown", axis, "Lon", "Lon", ""},
                 // The reference database is the older one.
                 {"10.076", "12.047", datum, "6747", "1421", ""},
                 {"10.076", "12.047", datum, "6747", "6747", ""},
                 {"10.076", "12.047", datum, "6747", "1", "6747"},
                 {"10.076", "12.014", datum, "6747", "1421", "6747"},
                 {"", "12.047", datum, "6747", "1421", ""},
                 // A null in the history says nothing.
                 {"12.047", "10.076", {Column::DatumCode, 5715}, "5100", "5100", ""},
                 {"12.047", "9.8", {Column::PublicationDate, 6326}, "1994:01:01", "1984:01:01", "1994:01:01"},
                 {"12.047", "9.3", {Column::PublicationDate, 1033}, "2005:01:01", "2005:05:26", ""},
                 {"12.047", "9.3", {Column::CRSKind, 61266413}, "4", "4", "3"},
                 {"12.047", "9.3", {Column::OperationType, 7957}, "3", "1", ""},
                 {"12.047", "9.6", {Column::ParameterValue, 8611, 1035}, "1", "1", ""},
                 {"12.047", "", {}, "46.3", "046.30", ""},
                 {"12.047", "", {}, "0", "-0.0", ""},
                 {"12.047", "", {}, "298.257223563", "298.2572236", "298.257223563"},
                 {"12.047", "", crs, "ISN93 ", "isn93", ""}};
    for (const auto &c : cases) {
        std::string expected;
        const bool passes =
            EPSG_ValueChecker(c.reference).IsValueOfVersion(c.stated, c.key, c.value, c.referenceValue, expected);
        EXPECT_EQ(passes ? "" : expected, c.finding) << c.value << " of " << c.stated << " against " << c.reference;
    }
}

TEST(ValueChecker, TakesTheEpochOfADynamicDatumBesideItsDate) {
    Datum frame; // ITRF2014, published 2010-01-01 until 9.9.1
    frame.code = 1165;
    frame.type = DatumType::DynamicGeodetic;
    frame.publicationDate = "2016-01-22";
    // Makes 2010:01:01 acceptable for 11.031 too, although the datum's date is then 2016-01-22. A
    // date that fits neither, such as 2016:01:23, is answered with the epoch's date.
    frame.frameReferenceEpoch = 2010;
    // Without a publication date there is nothing to contradict a stated one, so it passes.
    Datum undated;
    undated.code = 1;
    const struct {
        // A reference, so the datums must be declared before the table and outlive it.
        const Datum &datum;
        std::string_view stated, date;
        std::string_view finding;
    } cases[] = {{frame, "9.8", "2010:01:01", ""},    {frame, "11.031", "2010:01:01", ""},
                 {frame, "11.031", "2016:01:22", ""}, {frame, "11.031", "2016:01:23", "2010:01:01"},
                 {frame, "", "2016:01:22", ""},       {undated, "9.8", "2016:01:22", ""}};
    for (const auto &c : cases) {
        std::string expected;
        const bool passes = EPSG_ValueChecker("11.031").IsDateOfVersion(c.stated, c.datum, c.date, expected);
        EXPECT_EQ(passes ? "" : expected, c.finding) << c.date << " of " << c.stated;
    }
}
