/*
 * Times opening a small P1/11 file, alone, with its geodesy and with a check of its header,
 * against making the two databases ready. OpenExample does the opening and hands the reader to one
 * of three functions. Since each of these times includes the opening, the excess over "open" is
 * what the geodesy or the check costs.
 */
#include "epsg/database/epsg_db.h"
#include "epsg/database/epsg_db_populator.h"
#include "epsg/epsg_paths.h"
#include "epsg/import/reference_import.h"
#include "p1/reader/p1_reader.h"

#include <filesystem>
#include <string>

#include <benchmark/benchmark.h>

// What each P1/11 file of a run costs before its first shot. The baseline is what any use of its geodesy takes: the two
// databases.
namespace {

using namespace Domain;

const std::string &DatabasesFolder() {
    // Imports the reference database at the first call. Both benchmarks make that call before
    // their loops, which keeps the import out of the times.
    static const std::string folder = [] {
        const std::string path = std::filesystem::temp_directory_path() / "tarvomi-bench";
        EPSG::ReferenceImport(path).RunToEnd();
        return path;
    }();
    return folder;
}

void OpenDatabases(benchmark::State &state) {
    const std::string &folder = DatabasesFolder();
    for (auto _ : state) {
        const auto reference = EPSG::EPSG_DB::NewReferenceDB(EPSG::ReferenceDbPath(folder), folder);
        const auto working = EPSG::EPSG_DB::NewWorkingDB(folder);
        EPSG::EPSG_DB_Populator(*working).PopulateBaseTables();
        if (reference->HasFailed()) {
            state.SkipWithError(reference->GetErrorText().c_str());
        }
    }
}
BENCHMARK(OpenDatabases)->Name("baseline")->Unit(benchmark::kMillisecond);

// The function passed as use does the work beyond opening, and returns false to fail the
// benchmark.
void OpenExample(benchmark::State &state, bool (*use)(IP1Reader &)) {
    const P1ReaderParms parms = {.DatabasesFolder = DatabasesFolder()};
    for (auto _ : state) {
        // A relative path: the program must be started in the folder that contains examples.
        const auto reader = OpenP1Reader(parms, "examples/L1001.p111");
        if (!reader || reader->Failed() || !use(*reader)) {
            state.SkipWithError("examples/L1001.p111 is missing or has findings");
        }
    }
}

bool Nothing(IP1Reader &) { return true; }
bool Map(IP1Reader &reader) { return reader.GetEPSGDB() != nullptr; }
bool Check(IP1Reader &reader) {
    // Checking is started before the messages are asked for. A single message about the header
    // fails the benchmark, so the example must stay without findings.
    reader.StartFormatChecking({});
    return reader.GetHeaderCheckMessages().empty();
}

BENCHMARK_CAPTURE(OpenExample, open, Nothing)->Name("open")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(OpenExample, geodetics, Map)->Name("geodetics")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(OpenExample, check, Check)->Name("check")->Unit(benchmark::kMillisecond);

} // namespace
