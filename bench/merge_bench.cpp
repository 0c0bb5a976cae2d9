/*
 * Times merging two overlapping halves of the large P1/90 line into one output folder, against
 * merely reading the shots of both. Halves writes the two files at its first call, which both
 * benchmarks make before their loops, and keeps their details for each later use.
 */
#include "bench/large_line.h"
#include "p1/files/p1_file.h"
#include "tools/merge/merge_process.h"

#include <numeric>

#include <benchmark/benchmark.h>

namespace {

// The two halves of the large line, which share 200 shots.
const std::vector<Domain::P1FileDetails> &Halves() {
    static const TempFolder folder;
    static const auto files = [] {
        std::vector<Domain::P1FileDetails> halves;
        // Each half lacks 1400 of the 3000 shots. With shots numbered from 1001 to 4000, the first
        // file lacks 2601 to 4000 and the second 1001 to 2400, so that both have 2401 to 2600.
        for (const int firstMissing : {2601, 1001}) {
            Survey::LineParms parms = LargeLineParms();
            parms.missingSPs.resize(1400);
            std::iota(parms.missingSPs.begin(), parms.missingSPs.end(), firstMissing);
            const std::string path = folder.Path(std::to_string(firstMissing) + ".p190");
            Survey::WriteLargeP190(path, parms);
            halves.push_back(Domain::OpenP1File(path, false)->GetDetails());
        }
        return halves;
    }();
    return files;
}

void ReadShots(benchmark::State &state) {
    const auto &files = Halves();
    for (auto _ : state) {
        for (const Domain::P1FileDetails &file : files) {
            // A new reader is opened for each file in each iteration, as reading runs through a
            // file once.
            const auto reader = Domain::OpenP1Reader({}, file.GetFullPathName());
            for (auto shot = reader->GetFirstShot(); shot; shot = reader->GetNextShot()) {
                benchmark::DoNotOptimize(shot->GetRecords().size());
            }
        }
    }
}

void Merge(benchmark::State &state) {
    const auto &files = Halves();
    const TempFolder output;
    Domain::MergeParms parms;
    parms.outputFolder = output.Path();
    parms.mergeRecord.node_type = Domain::NodeType::Vessel;
    parms.mergeRecord.attributes = {{1, 0, 0, 1, 0}, "V1", "V1"};
    for (auto _ : state) {
        Domain::MergeProcess process(parms, files, Domain::MergeGoal::Write);
        process.RunToEnd();
        if (process.HasErrors() || std::filesystem::is_empty(output.Path())) {
            state.SkipWithError("nothing was merged");
        }
    }
}

} // namespace

BENCHMARK(ReadShots)->Name("baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Merge)->Name("merge")->UseRealTime()->Unit(benchmark::kMillisecond);
