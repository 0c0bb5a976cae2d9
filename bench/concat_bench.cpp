/*
 * Times ConcatProcess on one large P1/90 file, with PlainCopy as the baseline. Opening the file
 * counts as part of each iteration, while the output is removed only once, after the last of them.
 */
#include "bench/large_line.h"
#include "bench/plain_copy.h"
#include "p1/files/p1_file.h"
#include "tools/concat/concat_process.h"

#include <benchmark/benchmark.h>

namespace {

void Concat(benchmark::State &state) {
    const std::string &path = LargeP190Line();
    for (auto _ : state) {
        Domain::ConcatProcess process({Domain::OpenP1File(path, true)->GetDetails()}, {}, path + "_out");
        process.RunToEnd();
        if (process.HasErrors()) {
            state.SkipWithError("nothing was joined");
        }
    }
    std::filesystem::remove(path + "_out");
}

} // namespace

BENCHMARK(PlainCopy)->Name("baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Concat)->Name("concat")->UseRealTime()->Unit(benchmark::kMillisecond);
