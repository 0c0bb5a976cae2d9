/*
 * Times opening the databases, reading one CRS with and without cached entities, listing the
 * projected CRSs and reading the whole CRS table. Each has a baseline that runs plain SQL on the
 * same dataset through a read-only connection. DatasetPath settles once per run which file that
 * is, and OpenDataset and the baselines both take it from there.
 */
#include "epsg/database/epsg_db.h"
#include "epsg/import/reference_import.h"
#include "foundation/sqlite/sqlite.h"

#include <cstdlib>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include <benchmark/benchmark.h>

// What a CRS picker waits for, on the published dataset that TARVOMI_EPSG_DB names, or else on the one that everybody
// starts with. The baselines ask SQLite for the same rows and do nothing with them.
namespace {

using namespace Domain::EPSG;

// ReadOneRow has the same code in the text of its query; change both together, or the baseline
// reads another row.
constexpr int Lambert93 = 2154;

std::string ImportDataset() {
    ReferenceImport import(std::filesystem::temp_directory_path() / "tarvomi-bench");
    import.RunToEnd();
    return import.GetTargetPath();
}

const std::string &DatasetPath() {
    static const std::string path = [] {
        const char *given = std::getenv("TARVOMI_EPSG_DB");
        return given ? std::string(given) : ImportDataset();
    }();
    return path;
}

// A database that failed to open is still returned, as SkipWithError does not leave the function.
// Callers therefore ask HasFailed before they use its DAO.
std::unique_ptr<EPSG_DB> OpenDataset(benchmark::State &state) {
    auto database = EPSG_DB::NewReferenceDB(DatasetPath(), "");
    if (database->HasFailed()) {
        state.SkipWithError(database->GetErrorText().c_str());
    }
    return database;
}

// Steps through the rows without fetching a column, which leaves SQLite's own work as the cost. A
// query that yields no row object is passed over without a message.
void ReadAll(DB::SQLite &connection, std::string_view sql) {
    if (auto row = connection.Query(sql)) {
        while (row->Next()) {
        }
    }
}

void OpenThreeDatabases(benchmark::State &state) {
    const std::string userPath = std::filesystem::temp_directory_path() / "tarvomi-bench-user.db";
    // This call comes before the loop, so that creating the file is not part of an iteration.
    EPSG_DB::NewUserDB(userPath, "", false);
    for (auto _ : state) {
        const auto reference = OpenDataset(state);
        const auto user = EPSG_DB::NewUserDB(userPath, "", false);
        const auto working = EPSG_DB::NewWorkingDB("");
        benchmark::DoNotOptimize(working->HasFailed());
    }
    std::filesystem::remove(userPath);
}
BENCHMARK(OpenThreeDatabases)->Name("open")->Unit(benchmark::kMicrosecond);

void OpenOneFile(benchmark::State &state) {
    for (auto _ : state) {
        DB::SQLite connection(DatasetPath(), DB::OpenMode::ReadOnly);
        // SQLite does not read a file until a statement needs it. The version is kept in the
        // file's header, so asking for it forces that first read.
        benchmark::DoNotOptimize(connection.ExecuteScalar("pragma user_version"));
    }
}
BENCHMARK(OpenOneFile)->Name("open_baseline")->Unit(benchmark::kMicrosecond);

void ReadCRSFirst(benchmark::State &state) {
    const auto database = OpenDataset(state);
    for (auto _ : state) {
        if (database->HasFailed()) {
            break;
        }
        // Without this, iterations after the first could be answered from the caches, which is
        // what ReadCRSAgain times.
        database->ClearCaches();
        benchmark::DoNotOptimize(database->DAO<CoordRefSys>().GetByCode(Lambert93));
    }
}
BENCHMARK(ReadCRSFirst)->Name("first_read")->Unit(benchmark::kMicrosecond);

void ReadCRSAgain(benchmark::State &state) {
    const auto database = OpenDataset(state);
    for (auto _ : state) {
        if (database->HasFailed()) {
            break;
        }
        // The caches are left alone here, so only the first iteration can find them without this
        // CRS.
        benchmark::DoNotOptimize(database->DAO<CoordRefSys>().GetByCode(Lambert93));
    }
}
BENCHMARK(ReadCRSAgain)->Name("second_read")->Unit(benchmark::kMicrosecond);

void ReadOneRow(benchmark::State &state) {
    DB::SQLite connection(DatasetPath(), DB::OpenMode::ReadOnly);
    for (auto _ : state) {
        ReadAll(connection, "select * from epsg_coordinatereferencesystem where coord_ref_sys_code = 2154");
    }
}
BENCHMARK(ReadOneRow)->Name("first_read_baseline")->Unit(benchmark::kMicrosecond);
// The same query is registered twice because a baseline is found by name: "second_read" looks for
// "second_read_baseline", and this file has no plain "baseline" to fall back on.
BENCHMARK(ReadOneRow)->Name("second_read_baseline")->Unit(benchmark::kMicrosecond);

void ListProjectedCRSs(benchmark::State &state) {
    const auto database = OpenDataset(state);
    std::vector<EntitySummary> summaries;
    for (auto _ : state) {
        if (database->HasFailed()) {
            break;
        }
        database->DAO<CoordRefSys>().GetSummaryList(summaries, SimpleFilter(CannedFilter::ProjectedCRS));
    }
    // Shows beside the time how long the list was. It stays 0 if the database failed, as nothing
    // has then filled the vector.
    state.counters["rows"] = static_cast<double>(summaries.size());
}
BENCHMARK(ListProjectedCRSs)->Name("picker")->Unit(benchmark::kMicrosecond);

void ScanProjectedCRSs(benchmark::State &state) {
    DB::SQLite connection(DatasetPath(), DB::OpenMode::ReadOnly);
    for (auto _ : state) {
        ReadAll(connection, "select coord_ref_sys_code, coord_ref_sys_name, deprecated from "
                            "epsg_coordinatereferencesystem where coord_ref_sys_kind = 'projected'");
    }
}
BENCHMARK(ScanProjectedCRSs)->Name("picker_baseline")->Unit(benchmark::kMicrosecond);

void ReadEveryCRS(benchmark::State &state) {
    const auto database = OpenDataset(state);
    // The objects behind these pointers are neither freed nor read here.
    std::vector<CoordRefSys *> crss;
    for (auto _ : state) {
        if (database->HasFailed()) {
            break;
        }
        database->ClearCaches();
        database->DAO<CoordRefSys>().Select(crss);
    }
}
BENCHMARK(ReadEveryCRS)->Name("every_crs")->Unit(benchmark::kMillisecond);

void ScanEveryCRS(benchmark::State &state) {
    DB::SQLite connection(DatasetPath(), DB::OpenMode::ReadOnly);
    for (auto _ : state) {
        ReadAll(connection, "select * from epsg_coordinatereferencesystem");
    }
}
BENCHMARK(ScanEveryCRS)->Name("every_crs_baseline")->Unit(benchmark::kMillisecond);

} // namespace
