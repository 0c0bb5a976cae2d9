/*
 * Makes the data of an example survey as texts, and the values expected after processing them.
 * Lines gives the survey lines; LineText, PreplotText and TideTable write the texts, while
 * SubtractTide and MoveToED50 change the expected positions in place. ExpectShots then reads a P1
 * file and compares it shot by shot. PlannedEnds serves both the line texts and the preplot, so
 * their waypoints agree.
 */
#include "tests/app/journey_survey.h"

#include "foundation/text/number_text.h"
#include "p1/reader/p1_reader.h"
#include "tests/survey/example_survey.h"
#include "tests/survey/p111_text.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/preplot_text.h"
#include "tests/survey/ruler_line.h"

#include <array>
#include <memory>

#include <gtest/gtest.h>
#include <proj.h>

using Utils::StrFormat;

namespace Journey {

namespace {

constexpr double TidePerHour = 0.1;   // metres
constexpr double TidePerMinute = 0.2; // metres
constexpr double DepthRounding = 0.0501;

// Replaces only the hour. A line must therefore not cross a full hour: after 59 minutes its time
// would jump back.
Survey::Line LineAt(int hour, const Survey::Ruler &ruler) {
    Survey::Line line = ruler.Make();
    for (Survey::Shot &shot : line.shots) {
        const App::DateTimeFields time = shot.time.Decode();
        shot.time = App::DateTime::Encode(time.year, time.month, time.day, hour, time.minute, time.second);
    }
    return line;
}

// In the order of shooting.
std::array<Survey::PlannedPoint, 2> PlannedEnds(const Survey::Line &line) {
    const Survey::Ruler ruler{line.parms};
    const std::string name = line.parms.names[0].substr(0, 4);
    // A run-in of five intervals with a step of 2 puts the planned ends 10 numbers outside the
    // shot ones. A negative step turns the offset round too, which suits falling numbers.
    const int runIn = static_cast<int>(Survey::Ruler::RunIn / ruler.interval) * line.parms.spStep;
    const std::vector<App::Coord2D> ends = ruler.Waypoints();
    return {{{name, line.FirstSP() - runIn, ends.front().x, ends.front().y},
             {name, line.LastSP() + runIn, ends.back().x, ends.back().y}}};
}

std::string PreplotRecords(const Survey::Line &line) {
    const auto ends = PlannedEnds(line);
    std::string text = StrFormat("N1,0,1,1,%s,%d,%d\nN1,1,1,1", ends[0].lineName.c_str(), ends[0].sp, ends[1].sp);
    for (const Survey::PlannedPoint &end : ends) {
        const Survey::LatLon place = Survey::ToLatLon(line.parms.grid, end.easting, end.northing);
        text += StrFormat(",%d,%.1f,%.1f,,%.8f,%.8f,,", end.sp, end.easting, end.northing,
                          place.latitude / App::DegToRad, place.longitude / App::DegToRad);
    }
    return text;
}

} // namespace

std::vector<Survey::Line> Lines() {
    std::vector<Survey::Line> lines;
    for (const Survey::ExampleFile &file : Survey::ExampleSurvey().lines) {
        lines.push_back(file.line);
    }
    // Shot again with the same parameters, but with its own name and hour and no missing points.
    // The parameters are copied, since push_back may move the elements of lines.
    Survey::Ruler reshoot{.parms = lines[MissedShot].parms, .feather = 5};
    reshoot.parms.names = {"1003R005"};
    reshoot.parms.missingSPs.clear();
    lines.push_back(LineAt(9, reshoot));
    lines.push_back(LineAt(11, {.parms = {.shots = 12,
                                          .names = {"2001P006"},
                                          .firstSP = 2001,
                                          .azimuth = 90,
                                          .grid = {.easting = 504780, .northing = 6707605}},
                                .feather = 6}));
    return lines;
}

std::string LineText(const Survey::Line &line, const std::string &format) {
    if (format == "p190") {
        const auto [first, last] = PlannedEnds(line);
        return Survey::P190Text(line,
                                {.waypoints = {{{first.easting, first.northing}, {last.easting, last.northing}}}});
    }
    std::string text = Survey::P111Text(line);
    // Keeps the line breaks on both sides: start skips the one in first, and the one that opens
    // next isn't replaced. So records must not end in a break, and first must occur in the text.
    const auto replace = [&text](const char *first, const char *next, const std::string &records) {
        const std::size_t start = text.find(first) + 1;
        text.replace(start, text.find(next, start) - start, records);
    };
    replace("\nN1,", "\nCC,", PreplotRecords(line));
    // All lines of a survey have the same, or their headers would differ.
    replace("\nHC,1,9,0,", "\n", "HC,1,9,0,Example Point Conversion,1,Origin,1,500000.0,0.0,,2,0.00000000,3.00000000,");
    return text;
}

std::string PreplotText(const std::vector<Survey::Line> &lines) {
    std::vector<Survey::PlannedPoint> points;
    for (const Survey::Line &line : lines) {
        std::ranges::copy(PlannedEnds(line), std::back_inserter(points));
    }
    return Survey::PreplotText(points);
}

std::string TideTable() {
    std::string table;
    for (int hour = 0; hour < 13; ++hour) {
        for (const int minute : {0, 10}) {
            table +=
                StrFormat("2024 05 01 %02d:%02d %.1f\n", hour, minute, hour * TidePerHour + minute * TidePerMinute);
        }
    }
    return table;
}

// Agrees with the interpolated TideTable only from the full hour to ten past: at 09:05:30 both
// give 0.9 + 1.1 = 2.0. After that the table falls towards the next hour while this goes on
// rising, so shots must lie within those ten minutes.
double TideAt(const Survey::Shot &shot) {
    const App::DateTimeFields time = shot.time.Decode();
    return time.hour * TidePerHour + (time.minute + time.second / 60.0) * TidePerMinute;
}

void SubtractTide(Survey::Line &line) {
    for (Survey::Shot &shot : line.shots) {
        for (Survey::Position &position : shot.positions) {
            position.depth -= TideAt(shot);
        }
    }
}

void MoveToED50(Survey::Line &line) {
    // Goes from UTM on WGS84 through geocentric coordinates, where the shift applies, to UTM on
    // the International ellipsoid. Heights enter as 0 and the resulting height is ignored.
    const std::unique_ptr<PJ, decltype(&proj_destroy)> operation(
        proj_create(nullptr, "+proj=pipeline +step +inv +proj=utm +zone=31 +ellps=WGS84 +step +proj=cart +ellps=WGS84 "
                             "+step +proj=helmert +x=87 +y=98 +z=121 +step +inv +proj=cart +ellps=intl "
                             "+step +proj=utm +zone=31 +ellps=intl"),
        proj_destroy);
    // On failure this leaves only this function; the caller goes on with a line that hasn't been
    // moved.
    ASSERT_TRUE(operation);
    for (Survey::Shot &shot : line.shots) {
        for (Survey::Position &position : shot.positions) {
            const PJ_COORD moved =
                proj_trans(operation.get(), PJ_FWD, proj_coord(position.easting, position.northing, 0, 0));
            position.easting = moved.enu.e;
            position.northing = moved.enu.n;
        }
    }
}

void ExpectShots(const std::string &path, const std::vector<Survey::Shot> &truth, double metres) {
    SCOPED_TRACE(path);
    std::string reason;
    const auto reader = Domain::OpenP1Reader({}, path, &reason);
    ASSERT_TRUE(reader) << reason;
    Domain::P1ShotPtr shot = reader->GetFirstShot();
    for (const Survey::Shot &expected : truth) {
        SCOPED_TRACE(expected.sp);
        ASSERT_TRUE(shot);
        ASSERT_EQ(std::pair(shot->GetLineName(), shot->GetSPNumber()), std::pair(expected.lineName, expected.sp));
        // Equal sizes make the stepping of record in the loop below valid.
        ASSERT_EQ(shot->GetRecords().size(), expected.positions.size());
        auto record = shot->GetRecords().begin();
        for (const Survey::Position &position : expected.positions) {
            ASSERT_NEAR(record->easting, position.easting, metres) << record->GetNodeName();
            ASSERT_NEAR(record->northing, position.northing, metres) << record->GetNodeName();
            ASSERT_NEAR(record->depth, position.depth, DepthRounding) << record->GetNodeName();
            ++record;
        }
        shot = reader->GetNextShot();
    }
    // The file must have no further shot. A null shot can also mean that reading broke off, hence
    // the next check.
    EXPECT_FALSE(shot);
    EXPECT_FALSE(reader->Failed()) << reader->ErrorText();
    EXPECT_EQ(reader->GetSkippedLineCount(), 0);
}

} // namespace Journey
