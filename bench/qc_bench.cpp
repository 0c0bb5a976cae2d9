/*
 * Times whole QC runs over generated lines and compares them with the least work they involve:
 * reading all shots for the light runs, and bare SQLite inserts for the full one. RunQC takes the
 * pairs and nodes from ConfigsOf once, then gives each iteration a new folder and process.
 * RunLines instead clocks only the run itself and divides by the number of lines, so that 50 and
 * 1000 lines can be compared directly. A run with errors, or with another number of completed
 * files than expected, is reported and not counted as a result.
 */
#include "bench/large_line.h"
#include "bench/read_all_shots.h"
#include "p1/files/p1_file.h"
#include "p1/reader/p1_reader.h"
#include "qc/acceptance/acceptance_test_parms.h"
#include "qc/run/qc_multi_file_process.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <stdexcept>

#include <benchmark/benchmark.h>
#include <sqlite3.h>

namespace {

using namespace Domain;

// Used for the line of the full run and for the rows of its baseline, so that both grow together.
constexpr int FullRunShots = 500;

const std::string &ShortLine() {
    // Both statics are made on the first call and last until the program ends. The folder comes
    // first because the lambda writes into it. The callers ask for the path before their timed
    // loop, so writing the line is not measured.
    static const TempFolder folder;
    static const std::string path = [] {
        Survey::LineParms line = LargeLineParms();
        line.shots = FullRunShots;
        Survey::WriteLargeP190(folder.Path("line.p190"), line);
        return folder.Path("line.p190");
    }();
    return path;
}

/// From the vessel to three receivers of each streamer, and as nodes the first receiver of each.
QCProcessConfigs ConfigsOf(const std::string &path) {
    const std::vector<P1Node> nodes = OpenP1Reader({}, path)->GetNodes();
    QCProcessConfigs configs;
    // The line must contain a vessel, as the result of the search is dereferenced.
    const ConfigNode vessel(*std::ranges::find(nodes, NodeType::Vessel, &P1Node::type));
    for (const P1Node &node : nodes) {
        // Other nodes get 0, which matches none of the numbers below.
        const int receiver = node.IsReceiver() ? node.GetReceiverNumber() : 0;
        if (receiver == 1 || receiver == 300 || receiver == 600) {
            // With 10 streamers of 600 receivers this makes 30 pairs, and 10 nodes further down.
            configs.pairs.mappings.emplace_back(vessel, ConfigNode(node));
        }
        if (receiver == 1) {
            configs.nodes.nodes.emplace_back(node);
        }
    }
    return configs;
}

void RunQC(benchmark::State &state, const std::string &path, bool withReceivers) {
    const QCProcessConfigs configs = ConfigsOf(path);
    const P1FileDetails file = OpenP1File(path, true)->GetDetails();
    QCParms parms;
    // The expected counts are fixed here and have to follow the shape of the large lines, 10 times
    // 600 receivers.
    parms.integrity = {.run = true, .streamers = 10, .receiversPerStreamer = 600, .checkGeodesy = false};
    parms.integrity.formatCheck.level = FormatCheckLevel::HeaderAndFirstShot;
    parms.offsets.run = parms.nodes.run = parms.feather.run = parms.attributes.run = true;
    // Checks that look at every receiver, which set the full run apart from the light ones.
    parms.streamerDepths.run = parms.rxInterval.run = withReceivers;
    parms.streamerDepths.nominalDepth = 8;
    for (auto _ : state) {
        // A new folder each time, so that no run finds the databases of the one before. It is
        // declared ahead of the process and so removed after it, and both ends count towards the
        // time.
        const TempFolder folder;
        parms.databaseFolder = parms.reportFolder = parms.outputFolder = folder.Path();
        parms.qcParmsDbPath = folder.Path("qc_parms.db");
        QCMultiFileProcess run(parms, configs, {file});
        run.RunToEnd();
        if (run.HasErrors() || run.FilesCompleted() != 1) {
            state.SkipWithError(("the run has failed: " + run.GetErrorText()).c_str());
        }
    }
}

void RunLight(benchmark::State &state) { RunQC(state, LargeP190Line(), false); }
void RunLightP111(benchmark::State &state) { RunQC(state, LargeP111Line(), false); }
void RunFull(benchmark::State &state) { RunQC(state, ShortLine(), true); }

void ReadP190(benchmark::State &state) { ReadAllShots(state, LargeP190Line()); }
void ReadP111(benchmark::State &state) { ReadAllShots(state, LargeP111Line()); }

/// The time of one small line in a run of many: it is to stay the same however many there are.
void RunLines(benchmark::State &state, int count) {
    // One text serves for all files, so the lines differ in name only and each costs the same.
    const std::string text = Survey::P190Text(Survey::MakeLine({.shots = 12}));
    QCParms parms;
    // Clears every check first, so that just the four below run whatever the defaults are.
    parms.ClearRunFlags();
    parms.offsets.run = parms.nodes.run = parms.feather.run = parms.attributes.run = true;
    parms.offsets.acceptanceTests = true;
    for (auto _ : state) {
        const TempFolder folder;
        parms.databaseFolder = folder.Path("databases");
        parms.reportFolder = folder.Path("reports");
        parms.outputFolder = folder.Path("output");
        parms.qcParmsDbPath = folder.Path("databases/qc_parms.db");
        std::vector<P1FileDetails> files;
        for (int i = 0; i < count; ++i) {
            files.push_back(OpenP1File(folder.Write(std::to_string(i) + ".p190", text), true)->GetDetails());
        }
        // The first file can speak for all of them, since their contents are equal.
        const QCProcessConfigs configs = ConfigsOf(files.front().GetFullPathName());
        QCProcessPlotStatTestSet tests(QCType::Offsets);
        tests.name = "limits";
        const std::string pair = configs.pairs.mappings.front().DisplayName();
        tests.AddItem(pair);
        tests.AddTest(pair, 0, {.test = {StatTestType::TotalOutOfSpec, 0, 1e6}});
        AcceptanceTestParms sets(parms.qcParmsDbPath, "metres");
        // The run is not handed the set, only the path of this database, so it has to be stored
        // and made current beforehand. It becomes current only if saving succeeded.
        const bool areStored = sets.SaveStatTestSet(tests) && sets.SetCurrentSetName(QCType::Offsets, tests.name);

        QCMultiFileProcess run(parms, configs, files);
        const auto start = std::chrono::steady_clock::now();
        run.RunToEnd();
        // Time per line, without writing the files or constructing the process: 1000 lines in 20
        // seconds give 20 ms. It needs UseManualTime where the benchmark is registered.
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() / count);
        if (!areStored || run.HasErrors() || run.FilesCompleted() != count) {
            state.SkipWithError(("the run has failed: " + run.GetErrorText()).c_str());
        }
    }
}

void RunFewLines(benchmark::State &state) { RunLines(state, 50); }
void RunManyLines(benchmark::State &state) { RunLines(state, 1000); }

/// The two big tables of a process database, a row at a time in the order of their keys, and the index afterwards.
void InsertRows(const std::string &path, int plots, int seriesCount) {
    sqlite3 *database = nullptr;
    // A finished insert answers SQLITE_DONE and the other calls SQLITE_OK. The handle is captured
    // by reference, as it is still null here.
    const auto check = [&](int result) {
        if (result != SQLITE_OK && result != SQLITE_DONE) {
            throw std::runtime_error(sqlite3_errmsg(database));
        }
    };
    const auto execute = [&](const char *sql) { check(sqlite3_exec(database, sql, nullptr, nullptr, nullptr)); };
    const auto insert = [&](sqlite3_stmt *statement, int key, int shot) {
        sqlite3_bind_int(statement, 1, key);
        sqlite3_bind_int(statement, 2, shot);
        check(sqlite3_step(statement));
        // Makes the statement ready for the next row but keeps its bound values, so a third
        // parameter bound by the caller beforehand holds for the step.
        sqlite3_reset(statement);
    };
    check(sqlite3_open(path.c_str(), &database));
    execute("pragma synchronous = off; begin;"
            "create table plot_shot (plot_idx integer, shot_idx integer, primary key (plot_idx, shot_idx));"
            "create table series_data (plot_series_hash integer, point_idx integer, val real);");
    sqlite3_stmt *shots = nullptr;
    sqlite3_stmt *values = nullptr;
    check(sqlite3_prepare_v2(database, "insert into plot_shot values (?, ?)", -1, &shots, nullptr));
    check(sqlite3_prepare_v2(database, "insert into series_data values (?, ?, ?)", -1, &values, nullptr));
    for (int plot = 0; plot < plots; ++plot) {
        for (int shot = 0; shot < FullRunShots; ++shot) {
            insert(shots, plot, shot);
        }
        for (int series = 0; series < seriesCount; ++series) {
            for (int shot = 0; shot < FullRunShots; ++shot) {
                sqlite3_bind_double(values, 3, 8 + shot % 10 * 0.1);
                // Keys stay distinct and ascending as long as a plot has at most 100 series: plot
                // 2 and series 1 give 201. The value runs from 8.0 to 8.9, as 8.3 for shot 13.
                insert(values, plot * 100 + series, shot);
            }
        }
    }
    // Both statements have to go before the close, which otherwise answers that the database is
    // busy.
    sqlite3_finalize(shots);
    sqlite3_finalize(values);
    execute("create index series_data_index on series_data (plot_series_hash); commit;");
    check(sqlite3_close(database));
}

void InsertPlainly(benchmark::State &state) {
    for (auto _ : state) {
        const TempFolder folder;
        // 6000 receivers with 500 shots make 3 million rows in plot_shot, and three series each
        // make 9 million in series_data.
        InsertRows(folder.Path("depths.db"), 6000, 3);
        // Intervals lie between neighbours, so each of 10 streamers has 599 of them.
        InsertRows(folder.Path("intervals.db"), 5990, 1);
    }
}

} // namespace

BENCHMARK(ReadP190)->Name("qc_light_baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(RunLight)->Name("qc_light")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(ReadP111)->Name("qc_light_p111_baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(RunLightP111)->Name("qc_light_p111")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(InsertPlainly)->Name("qc_full_baseline")->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(RunFull)->Name("qc_full")->UseRealTime()->Unit(benchmark::kMillisecond);
// A single iteration, as one run already averages over its lines.
BENCHMARK(RunFewLines)->Name("qc_lines_baseline")->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(RunManyLines)->Name("qc_lines")->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);
