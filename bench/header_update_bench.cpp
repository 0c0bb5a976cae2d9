/*
 * Times UpdateHeaderProcess on the large P1/90 line, with PlainCopy as the baseline. The line
 * serves both as the source of the header and as the file to update.
 */
#include "bench/large_line.h"
#include "bench/plain_copy.h"
#include "tools/header_update/update_header_process.h"

#include <benchmark/benchmark.h>

namespace {

void UpdateHeader(benchmark::State &state) {
    const std::string &path = LargeP190Line();
    for (auto _ : state) {
        Domain::UpdateHeaderProcess process({path, {path}, "updated"});
        process.RunToEnd();
        if (process.HasErrors()) {
            state.SkipWithError("no header was replaced");
        }
    }
    // The process itself supplies the name of its output, from the same path and the same
    // "updated".
    std::filesystem::remove(Domain::UpdateHeaderProcess::MakeOutputFileName(path, "updated"));
}

} // namespace

BENCHMARK(PlainCopy)->Name("baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(UpdateHeader)->Name("header_update")->UseRealTime()->Unit(benchmark::kMillisecond);
