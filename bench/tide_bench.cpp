/*
 * Times the tide reduction of a large line in both P1 formats, with reading all shots of the same
 * file as the baseline. Tide prepares the file details and parameters once, then runs a new
 * TideProcess to its end in each round.
 */
#include "bench/large_line.h"
#include "bench/read_all_shots.h"
#include "p1/files/p1_file.h"
#include "tests/tools/tide/tide_run.h"
#include "tools/tide/tide_checks.h"
#include "tools/tide/tide_process.h"

#include <filesystem>
#include <optional>

#include <benchmark/benchmark.h>

namespace {

// Every receiver gets its tide, reading and writing included.
void Tide(benchmark::State &state, const std::string &path) {
    const Domain::P1FileDetails file = Domain::OpenP1File(path, false)->GetDetails();
    Domain::TideParms parms = ReductionOfAll(file.dataFormat);
    // Declared outside the condition so that it lives until the runs are over and the output is
    // removed. A P1/90 file leaves it empty.
    std::optional<VerticalCRSOf> vertical;
    if (file.IsP111()) {
        parms.ExistingVerticalCrs = vertical.emplace(path).crs;
    }
    for (auto _ : state) {
        Domain::TideProcess process(parms, {}, {file});
        process.RunToEnd();
        // Asking for exactly one completed file also catches a run that ends without errors but
        // has skipped the line.
        if (process.HasErrors() || process.FilesCompleted() != 1) {
            state.SkipWithError("nothing was reduced");
        }
    }
    // Deleted after the loop, so the rounds don't pay for it. With no output planned, at() throws.
    std::filesystem::remove(CheckTideOutputs(parms, {file}).outputs.at(0));
}

void ReadP190(benchmark::State &state) { ReadAllShots(state, LargeP190Line()); }
void ReadP111(benchmark::State &state) { ReadAllShots(state, LargeP111Line()); }
void TideP190(benchmark::State &state) { Tide(state, LargeP190Line()); }
void TideP111(benchmark::State &state) { Tide(state, LargeP111Line()); }

} // namespace

BENCHMARK(ReadP190)->Name("baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(TideP190)->Name("tide_p190")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(ReadP111)->Name("tide_p111_baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(TideP111)->Name("tide_p111")->UseRealTime()->Unit(benchmark::kMillisecond);
