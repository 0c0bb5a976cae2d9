/*
 * Builds a small made-up survey of four parallel lines, with its preplot and a second processing
 * of the first line. For each sequence the constructor makes a ruler, turns it into a line with
 * the faults of that sequence, writes the line as P190 text and takes the planned ends from the
 * same ruler. The preplot comes after the loop because it needs the ends of all four lines.
 */
#include "tests/survey/example_survey.h"

#include "foundation/text/number_text.h"
#include "tests/survey/line_faults.h"
#include "tests/survey/p190_text.h"
#include "tests/survey/preplot_text.h"
#include "tests/survey/ruler_line.h"

#include <algorithm>

namespace Survey {

namespace {

constexpr int Shots = 40;
constexpr double LineSpacing = 100; // metres

// Sequences count from 1. The even ones are shot southwards, the second with falling SPs.
Ruler ExampleRuler(int sequence) {
    Ruler ruler;
    const bool southwards = sequence % 2 == 0;
    ruler.parms = {.shots = Shots,
                   .names = {Utils::StrFormat("%dP%03d", 1000 + sequence, sequence)},
                   .firstSP = sequence == 2 ? 1000 + Shots : 1001,
                   .spStep = sequence == 2 ? -1 : 1,
                   .azimuth = southwards ? 180.0 : 0.0,
                   .grid = {.easting = 505000 + (sequence - 1) * LineSpacing, .northing = 6707000}};
    if (southwards) {
        // Puts the start at the north end, past both run-ins and the 39 intervals between 40
        // shots, so that lines of both directions cover the same northings.
        ruler.parms.grid.northing += 2 * Ruler::RunIn + (Shots - 1) * ruler.interval;
    }
    ruler.feather = sequence;
    return ruler;
}

Line ExampleLine(Ruler ruler, int sequence) {
    if (sequence == 3) {
        // Has to be set before Make, which builds the shots from these parameters.
        ruler.parms.missingSPs = {1015};
    }
    Line line = ruler.Make();
    for (Shot &shot : line.shots) {
        const App::DateTimeFields time = shot.time.Decode();
        // Sequence 4 is shot 6 hours later than the ruler's own times.
        shot.time = App::DateTime::Encode(time.year, time.month, time.day, time.hour + 2 * (sequence - 1), time.minute,
                                          time.second);
    }
    if (sequence == 2) {
        for (int sp = 1017; sp <= 1024; ++sp) {
            DeepenReceiver(line, 2, 7, sp, 1.5);
        }
    }
    if (sequence == 3) {
        FireOtherSource(line, 1030);
    }
    return line;
}

ExampleFile LineFile(const std::string &name, Line line, const Ruler &ruler) {
    P190Layout layout;
    layout.waypoints.emplace();
    for (const App::Coord2D &point : ruler.Waypoints()) {
        layout.waypoints->emplace_back(point.x, point.y);
    }
    // Comes before the line is moved into the result.
    std::string text = P190Text(line, layout);
    return {"examples/survey/" + name + ".p190", std::move(line), std::move(text)};
}

// By rising SP, whichever way the line was shot.
std::vector<PlannedPoint> PlannedEnds(const Ruler &ruler) {
    const LineParms &parms = ruler.parms;
    const std::string name = parms.names[0].substr(0, 4);
    // Whole shot intervals in a run-in. The planned ends lie that many SPs beyond the first and
    // the last shot; with falling SPs, as in sequence 2, the start has the higher one and the sort
    // swaps the two.
    const int runIn = static_cast<int>(Ruler::RunIn / ruler.interval);
    const std::vector<App::Coord2D> points = ruler.Waypoints();
    std::vector<PlannedPoint> ends = {
        {name, parms.firstSP - runIn * parms.spStep, points.front().x, points.front().y},
        {name, parms.firstSP + (Shots - 1 + runIn) * parms.spStep, points.back().x, points.back().y}};
    std::ranges::sort(ends, {}, &PlannedPoint::sp);
    return ends;
}

} // namespace

ExampleSurvey::ExampleSurvey() {
    std::vector<PlannedPoint> planned;
    for (int sequence = 1; sequence <= 4; ++sequence) {
        const Ruler ruler = ExampleRuler(sequence);
        lines.push_back(LineFile(ruler.parms.names[0], ExampleLine(ruler, sequence), ruler));
        std::ranges::copy(PlannedEnds(ruler), std::back_inserter(planned));
    }
    preplot = {"examples/survey/preplot/preplot.p190", {}, PreplotText(planned)};

    Line moved = lines[0].line;
    MoveLine(moved, 2, 3, 0.5);
    reprocessed = LineFile("reprocessed/1001P001_v2", std::move(moved), ExampleRuler(1));
}

std::vector<ExampleFile> ExampleSurvey::Files() const {
    std::vector<ExampleFile> files = lines;
    files.insert(files.end(), {preplot, reprocessed});
    return files;
}

} // namespace Survey
