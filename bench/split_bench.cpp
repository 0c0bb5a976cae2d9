/*
 * Times the splitting of a large line by a polygon, for a P1/90 and a P1/11 file, against merely
 * reading all shots of the same file. Polygon lays a ring of corners around the middle of the
 * line, and Split gives it to a SplitFilesProcess that writes an inside and an outside part to a
 * temporary folder. Each round checks and deletes its parts while the clock is stopped.
 */
#include "bench/large_line.h"
#include "bench/read_all_shots.h"
#include "p1/files/p1_file.h"
#include "tools/split/split_files_process.h"

#include <cmath>
#include <numbers>

#include <benchmark/benchmark.h>

namespace {

// A jagged circle of 1,000 corners around the middle half of the line.
std::vector<Domain::ExdatData> Polygon() {
    const Survey::LineParms line = LargeLineParms();
    const Survey::Position middle = Survey::MakeShot(line, line.shots / 2).Vessel();
    std::vector<Domain::ExdatData> corners(1000);
    for (int i = 0; Domain::ExdatData & corner : corners) {
        const double angle = 2 * std::numbers::pi * i / 1000;
        // Every second corner lies 150 further out, which makes the edge jagged. With 1,000 shots
        // the radius would alternate between 4687.5 and 4837.5. The counter moves on here, after
        // the angle has used it.
        const double radius = line.shots * 18.75 / 4 + (i++ % 2) * 150;
        corner.X = middle.easting + radius * std::sin(angle);
        corner.Y = middle.northing + radius * std::cos(angle);
    }
    return corners;
}

// By receivers, writing included.
void Split(benchmark::State &state, const std::string &path) {
    const TempFolder folder;
    Domain::SplitFilesProcessParms parms;
    parms.Files = {Domain::OpenP1File(path, false)->GetDetails()};
    parms.Polygon = {Polygon()};
    parms.P1RecType = Domain::NodeType::Receiver;
    parms.InsideFolder = folder.Path("IN");
    parms.OutsideFolder = folder.Path("EX");
    for (auto _ : state) {
        Domain::SplitFilesProcess process(parms);
        process.RunToEnd();
        // Looking at the parts and deleting them isn't part of splitting, so it stays out of the
        // time.
        state.PauseTiming();
        for (const std::string &part : PlanSplit(parms).check.outputs) {
            // Each part has to be at least a third of the source: for 120 MB that is 40 MB. This
            // catches a polygon that leaves nearly the whole line on one side. Errors are asked
            // for first, because file_size throws for a file that isn't there.
            if (process.HasErrors() || std::filesystem::file_size(part) < std::filesystem::file_size(path) / 3) {
                state.SkipWithError("the line was not split");
            }
            // The next round then writes new files instead of meeting these.
            std::filesystem::remove(part);
        }
        state.ResumeTiming();
    }
}

void ReadP190(benchmark::State &state) { ReadAllShots(state, LargeP190Line()); }
void ReadP111(benchmark::State &state) { ReadAllShots(state, LargeP111Line()); }
void SplitP190(benchmark::State &state) { Split(state, LargeP190Line()); }
void SplitP111(benchmark::State &state) { Split(state, LargeP111Line()); }

} // namespace

BENCHMARK(ReadP190)->Name("baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(SplitP190)->Name("split_p190")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(ReadP111)->Name("split_p111_baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(SplitP111)->Name("split_p111")->UseRealTime()->Unit(benchmark::kMillisecond);
