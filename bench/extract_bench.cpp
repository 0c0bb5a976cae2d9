/*
 * Times ExtractProcess on the large lines, for a few receivers and for the whole spread as text,
 * and for half of them as P1/11. The baselines read the shots of the same file without extracting.
 * Receivers chooses the nodes, and Extract opens the file once and then runs a new process in each
 * iteration.
 */
#include "bench/large_line.h"
#include "bench/read_all_shots.h"
#include "p1/files/p1_file.h"
#include "tools/extract/extract_process.h"

#include <filesystem>

#include <benchmark/benchmark.h>

namespace {

// Takes each step-th group of each streamer, from group 1 on. With 10 streamers of 600 groups, a
// step of 600 gives 10 nodes, 2 gives 3000 and 1 gives 6000.
std::vector<Domain::P1Node> Receivers(int step) {
    const Survey::LineParms line = LargeLineParms();
    std::vector<Domain::P1Node> nodes;
    for (int streamer = 1; streamer <= line.streamers; ++streamer) {
        for (int group = 1; group <= line.groups; group += step) {
            const std::string name = Domain::ReceiverName(streamer, group);
            nodes.emplace_back(Domain::NodeType::Receiver, Domain::DataFormat::None,
                               Domain::P1NodeAttributes{{0, 0, streamer, 0, group}, name, name});
        }
    }
    return nodes;
}

void Extract(benchmark::State &state, const std::string &path, int step, bool toP1) {
    Domain::ExtractProcessParms parms;
    parms.files = {Domain::OpenP1File(path, false)->GetDetails()};
    parms.nodes = Receivers(step);
    parms.extract.output_p1 = toP1;
    using enum Domain::OutputRecord;
    parms.extract.OutputRecords = {RecordIdentifier, ShotpointNumber, EastingNorthing};
    for (auto _ : state) {
        Domain::ExtractProcess process(parms);
        process.RunToEnd();
        // A run without errors is not enough: the one file must also have been completed.
        if (process.HasErrors() || process.FilesCompleted() != 1) {
            state.SkipWithError("nothing was extracted");
        }
    }
    std::filesystem::remove(path + "_extracted");
}

void ReadP190(benchmark::State &state) { ReadAllShots(state, LargeP190Line()); }
void ReadP111(benchmark::State &state) { ReadAllShots(state, LargeP111Line()); }
void ExtractText(benchmark::State &state, int step) { Extract(state, LargeP190Line(), step, false); }
void ExtractP111(benchmark::State &state) { Extract(state, LargeP111Line(), 2, true); }

} // namespace

BENCHMARK(ReadP190)->Name("baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
// Bears the name of its benchmark because the plain "baseline" reads the P1/90 line. The two text
// extractions, which have no baseline of their own, are compared with that one.
BENCHMARK(ReadP111)->Name("extract_p111_baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ExtractText, few, 600)->Name("extract_few")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ExtractText, all, 1)->Name("extract_all")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(ExtractP111)->Name("extract_p111")->UseRealTime()->Unit(benchmark::kMillisecond);
