#include "epsg/history/epsg_value_checker.h"

#include <string>
#include <vector>

#include <gtest/gtest.h>

using namespace Domain::EPSG;
using Column = HistoryColumn;

namespace {

std::string HistoryText(const ValueKey &key) {
    std::string text;
    for (const VersionValue &entry : CollectValueHistory(key)) {
        text.append(entry.version).append("=").append(entry.value).append(" ");
    }
    return text;
}

} // namespace

TEST(ValueHistory, GivesTheChangesOfOneKeyOldestFirst) {
    const std::pair<ValueKey, std::string> cases[] = {
        {{Column::DatumCode, 2052}, "10.047= 10.066=6148 10.066=6148 10.081= "},
        {{Column::DatumCode, 5715}, "10.011=5100 10.026= 11.029= 12.014=5100 "},
        {{Column::TargetCRSCode, 6949}, "9.7=5360 9.8.2=9184 9.8.13=9184 9.8.15=5360 "},
        {{Column::PublicationDate, 6326}, "8.5=1984-01-01 8.6= 9.9.1= 10.003=1993-01-01 10.003=1993-01-01 10.011= "},
        {{Column::GreenwichLongitude, 8905}, "9.8.12=-3.411658 9.8.13=-3.411455 "},
        {{Column::AxisOrientation, 115}, "9.8.3=Geocentre > equator/0°E 9.8.6=geocentricX "},
        {{Column::UsageSignReversal, 1110}, "10.047= 10.066=Yes 10.047= 10.066=No "},
        {{Column::ParameterValue, 8611, 1035, 9621}, "9.5=0.0 9.6=1.0 "},
        {{Column::ParameterValue, 8611, 1035, 9606}, ""},
        {{Column::DatumCode, 27700}, ""},
        {{Column::UnitName, 1029}, ""}, // the year never was a bin
        {{}, ""}};
    for (const auto &[key, history] : cases) {
        EXPECT_EQ(HistoryText(key), history) << key.code;
    }
}

TEST(ValueChecker, JudgesByTheStatedVersion) {
    const ValueKey axis{Column::AxisAbbreviation, 107}; // "Long" up to 8.7, "Lon" from 8.8
    const ValueKey datum{Column::DatumCode, 4747};      // 6747 up to 12.014, then 1421
    const ValueKey crs{Column::CRSName, 1};
    const ValueKey operation{Column::OperationName, 1};
    const ValueKey shift{Column::ParameterValue, 8605, 1646, 9603};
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
                 {"12.047", "9.6", {Column::ParameterValue, 8611, 1035, 9621}, "1", "1", ""},
                 {"12.047", "", {}, "46.3", "046.30", ""},
                 {"12.047", "", {}, "0", "-0.0", ""},
                 {"12.047", "", {}, "298.257223563", "298.2572236", "298.257223563"},
                 {"12.047", "", crs, "ISN93 ", "isn93", ""},
                 // Renames, each way and only across their version.
                 {"10.076", "11.031", operation, "Vermont (meters)", "Vermont (meter)", ""},
                 {"11.031", "10.076", operation, "Vermont (meter)", "Vermont (meters)", ""},
                 {"10.076", "11.031", operation, "Vermont (meters)", "Vermont (meters)", ""},
                 {"10.076", "9.3", operation, "Vermont (meters)", "Vermont (meter)", "Vermont (meters)"},
                 {"12.047", "11.002", operation, "Vermont (meter)", "Vermont (meters)", "Vermont (meter)"},
                 {"12.047", "9.3", crs, "ETRS89-FRA [RGF93 v1] / Lambert-93", "RGF93 / Lambert-93", ""},
                 {"9.3", "12.047", crs, "RGF93 / Lambert-93", "ETRS89-FRA [RGF93 v1] / Lambert-93", ""},
                 {"10.076", "12.047", crs, "ETRS89 / NTM zone 5", "ETRS89-NOR [EUREF89] / NTM zone 5", ""},
                 {"10.076", "9.3", {Column::DatumName, 1}, "OSGB36", "OSGB 1936", "OSGB36"},
                 {"10.076", "9.3", crs, "BD720", "Belge 19720", "BD720"},
                 {"10.076", "8.9", shift, "674.374", "674.4", ""},
                 {"10.076", "8.9", shift, "-674.374", "-674.4", "-674.374"}};
    for (const auto &c : cases) {
        std::string expected;
        const bool passes =
            EPSG_ValueChecker(c.reference).IsValueOfVersion(c.stated, c.key, c.value, c.referenceValue, expected);
        EXPECT_EQ(passes ? "" : expected, c.finding) << c.value << " of " << c.stated << " against " << c.reference;
    }
}
