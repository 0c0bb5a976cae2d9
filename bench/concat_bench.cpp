#include "bench/large_line.h"
#include "foundation/files/file_utils.h"
#include "p1/files/p1_file.h"
#include "tools/concat/concat_process.h"

#include <benchmark/benchmark.h>

namespace {

void Copy(benchmark::State &state) {
    const std::string &path = LargeP190Line();
    for (auto _ : state) {
        App::SafeFile copy(path + "_out");
        if (!Utils::ReadFileBlocks(path, [&](std::string_view block) { copy.Write(block); }) || !copy.Commit()) {
            state.SkipWithError("nothing was copied");
        }
    }
    std::filesystem::remove(path + "_out");
}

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

BENCHMARK(Copy)->Name("baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Concat)->Name("concat")->UseRealTime()->Unit(benchmark::kMillisecond);
