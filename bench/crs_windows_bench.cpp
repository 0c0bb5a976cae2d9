/*
 * Times how long a list of CRSs, an operation editor and a CRS inspector take to appear, against
 * reading the CRS summaries alone. They share one database, which is opened at the first call of
 * Reference. Each benchmark calls Reference once before its loop, so that making and opening the
 * database is not timed, and again in each iteration to start with empty caches.
 */
#include "epsg/database/epsg_db.h"
#include "epsg/epsg_paths.h"
#include "epsg/import/reference_import.h"
#include "epsg_gui/inspector/crs_inspector_form.h"
#include "epsg_gui/lists/entity_lists.h"
#include "epsg_gui/records/db_form.h"
#include "epsg_gui/records/db_form_factory.h"
#include "tests/support/temp_folder.h"

#include <cstdlib>

#include <QCoreApplication>
#include <benchmark/benchmark.h>

// The CRS windows on the reference database, against reading the list of all its CRSs. TARVOMI_EPSG_DB names the
// database; without it, the one that a new user has is made.

namespace {

using namespace Domain::EPSG;

// With empty caches.
EPSG_DB &Reference() {
    // Declared before the database, so that it is destroyed after it: the database may lie in this
    // folder.
    static const TempFolder folder;
    static const std::unique_ptr<EPSG_DB> database = [] {
        const char *path = std::getenv("TARVOMI_EPSG_DB");
        if (!path) {
            ReferenceImport(folder.Path()).RunToEnd();
        }
        return EPSG_DB::NewReferenceDB(path ? path : ReferenceDbPath(folder.Path()), folder.Path());
    }();
    database->ClearCaches();
    return *database;
}

void ReadSummaries(benchmark::State &state) {
    Reference();
    for (auto _ : state) {
        std::vector<EntitySummary> summaries;
        Reference().DAO<CoordRefSys>().GetAllSummaries(summaries);
        benchmark::DoNotOptimize(summaries.data());
    }
}
BENCHMARK(ReadSummaries)->Name("baseline")->Unit(benchmark::kMillisecond);

void DropDownAllCRSs(benchmark::State &state) {
    Reference();
    for (auto _ : state) {
        Gui::EntityCombo list(Gui::ListLayout::CRS);
        list.LoadAll(&Reference(), EntityType::CoordRefSys);
        list.SelectCode(32631);
        list.show();
        list.showPopup();
        // Showing a window leaves events in Qt's queue; handling them here brings that work into
        // the iteration.
        QCoreApplication::processEvents();
    }
}
BENCHMARK(DropDownAllCRSs)->Name("crs_list")->Unit(benchmark::kMillisecond);

void ShowOperationEditor(benchmark::State &state) {
    Reference();
    for (auto _ : state) {
        // The editor is destroyed at the end of the iteration, so that its destruction is timed as
        // well.
        const std::unique_ptr<Gui::DBForm> editor(
            Gui::DBFormFactory::CreateEditor(EntityType::CoordOp, nullptr, 1311, &Reference()));
        editor->show();
        QCoreApplication::processEvents();
    }
}
BENCHMARK(ShowOperationEditor)->Name("operation_editor")->Unit(benchmark::kMillisecond);

void ShowInspector(benchmark::State &state) {
    Reference();
    for (auto _ : state) {
        Gui::TCRSInspectorForm inspector(nullptr, Reference(), "", 32631);
        inspector.show();
        QCoreApplication::processEvents();
    }
}
BENCHMARK(ShowInspector)->Name("inspector")->Unit(benchmark::kMillisecond);

} // namespace
