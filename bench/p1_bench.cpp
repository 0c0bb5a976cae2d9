/*
 * Times reading the shots of the large lines in P1/90, in P1/11 and in P1/11 with error ellipses.
 * The baselines go through the same files line by line and only convert the numbers of receiver
 * lines, without building records. Both sides add up what they read, so that the compiler cannot
 * drop the work. The files are written before the loops start.
 */
#include "bench/large_line.h"
#include "foundation/streams/stream_source.h"
#include "p1/reader/p1_reader.h"

#include <algorithm>
#include <charconv>

#include <benchmark/benchmark.h>

namespace {

void ReadShots(benchmark::State &state, const std::string &path) {
    for (auto _ : state) {
        const auto reader = Domain::OpenP1Reader({}, path);
        double sum = 0;
        for (auto shot = reader->GetFirstShot(); shot; shot = reader->GetNextShot()) {
            for (const Domain::P1Record &record : shot->GetRecords()) {
                sum += record.easting + record.northing + record.depth;
            }
        }
        benchmark::DoNotOptimize(sum);
        // Over 18 million receivers, 1e13 is a mean of about 556,000 for easting, northing and
        // depth together. A sum below that means records without proper coordinates.
        if (reader->Failed() || sum < 1e13) {
            state.SkipWithError("the line could not be read");
        }
    }
}

void ReadP190Shots(benchmark::State &state) { ReadShots(state, LargeP190Line()); }
BENCHMARK(ReadP190Shots)->Name("p190_shots")->Unit(benchmark::kMillisecond);

// Columns count from 1, and the line must reach to the end of the field. Leading blanks are
// skipped because from_chars does not accept them; a blank field gives 0, as a failed conversion
// leaves the value as it was.
double NumberAt(std::string_view line, std::size_t column, std::size_t width) {
    const char *first = line.data() + column - 1;
    const char *const end = first + width;
    while (first != end && *first == ' ') {
        ++first;
    }
    double value = 0;
    std::from_chars(first, end, value);
    return value;
}

// What no reader can do without: the numbers of the receiver lines.
void ConvertNumbers(benchmark::State &state) {
    const std::string &path = LargeP190Line();
    for (auto _ : state) {
        const auto source = App::CreateStreamSource(path);
        double sum = 0;
        for (std::string_view line; source->ReadLineView(line);) {
            // A receiver line has three groups of 4 + 9 + 9 + 4 = 26 columns, which start at 2, 28
            // and 54; the next start, 80, ends the loop. In the first group the fields start at 2,
            // 6, 15 and 24.
            for (std::size_t column = 2; line[0] == 'R' && column < 80; column += 26) {
                sum += NumberAt(line, column, 4) + NumberAt(line, column + 4, 9) + NumberAt(line, column + 13, 9) +
                       NumberAt(line, column + 22, 4);
            }
        }
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(ConvertNumbers)->Name("p190_shots_baseline")->Unit(benchmark::kMillisecond);

void ReadP111Shots(benchmark::State &state) { ReadShots(state, LargeP111Line()); }
BENCHMARK(ReadP111Shots)->Name("p111_shots")->Unit(benchmark::kMillisecond);

void ReadP111Ellipses(benchmark::State &state) {
    const std::string &path = LargeP111LineWithEllipses();
    for (auto _ : state) {
        const auto reader = Domain::OpenP1Reader({}, path);
        // Set before the first shot is read, so that the ellipses are there from the first record
        // on.
        reader->SetReadErrorEllipses(true);
        double sum = 0;
        bool isComplete = true;
        for (auto shot = reader->GetFirstShot(); shot; shot = reader->GetNextShot()) {
            for (const Domain::P1Record &record : shot->GetRecords()) {
                const Domain::ErrorEllipse ellipse = record.GetErrorEllipse();
                sum += record.easting + record.northing + record.depth + ellipse.semiMajorAxis;
                // One record whose vertical value is not above zero is enough to fail the
                // benchmark.
                isComplete = isComplete && ellipse.vertical > 0;
            }
        }
        benchmark::DoNotOptimize(sum);
        if (reader->Failed() || sum < 1e13 || !isComplete) {
            state.SkipWithError("the line could not be read");
        }
    }
}
BENCHMARK(ReadP111Ellipses)->Name("p111_ellipses")->Unit(benchmark::kMillisecond);

// The numbers of the receiver lines. Blank fields cost a step, and no more.
void ConvertP111Numbers(benchmark::State &state, const std::string &(*largeLine)()) {
    const std::string &path = largeLine();
    for (auto _ : state) {
        const auto source = App::CreateStreamSource(path);
        double sum = 0;
        for (std::string_view line; source->ReadLineView(line);) {
            if (!line.starts_with("R1")) {
                continue;
            }
            const char *const end = line.data() + line.size();
            // Each turn moves on by a comma, a number or a text, so the loop ends. In
            // "R1,,12.5,abc" the R1 is passed over as a text, the empty field costs one more
            // comma, 12.5 is added, and abc is passed over.
            for (const char *next = line.data(); next != end;) {
                if (*next == ',') {
                    ++next;
                    continue;
                }
                double value;
                if (const auto [behind, error] = std::from_chars(next, end, value); error == std::errc()) {
                    sum += value;
                    next = behind;
                } else {
                    next = std::find(next, end, ','); // a text
                }
            }
        }
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK_CAPTURE(ConvertP111Numbers, plain, LargeP111Line)->Name("p111_shots_baseline")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ConvertP111Numbers, ellipses, LargeP111LineWithEllipses)
    ->Name("p111_ellipses_baseline")
    ->Unit(benchmark::kMillisecond);

} // namespace
