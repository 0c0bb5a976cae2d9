/*
 * Keeps named sets of acceptance tests per QC type in the parameter database. A set is spread over
 * three tables: its own row, a row for each item and a row for each test, the latter two tied to
 * it by the set's id and the tests to their item by name. Database work runs as a function handed
 * to the inherited Read or Write, and LastError afterwards tells a failed access from one that
 * found nothing.
 */
#include "qc/acceptance/acceptance_test_parms.h"

#include "foundation/text/string_utils.h"
#include "qc/acceptance/stat_test_texts.h"
#include "qc/store/db/db_access.h"
#include "qc/store/qc_parms_db.h"
#include "qc/store/qc_series.h"

#include <algorithm>

namespace Domain {

namespace {

using DB::QCParmsDB;

// Builds the table anew from the QCTypes list, so it doesn't depend on which sets are stored. A
// series is numbered by its place in its type's list.
void WriteSeries(QCParmsDB &database, const std::string &gridUnits) {
    std::vector<QCProcessStatTestSeries> rows;
    for (const QCTypeInfo &info : QCTypes) {
        for (int i = 0; i < std::ssize(info.series); ++i) {
            rows.push_back({info.type, i, std::string(info.series[i]), SeriesUnitForName(info.series[i], gridUnits)});
        }
    }
    DB::ReplaceAll(database.statTestSeriesDao, rows);
}

void InsertTests(QCParmsDB &database, int setId, const QCProcessPlotStatTestSeries &item,
                 const std::string &gridUnits) {
    for (int series = 0; series < item.SeriesCount(); ++series) {
        for (int position = 0; position < item.TestCount(series); ++position) {
            const StatTest &test = item.seriesTests[series][position].test;
            // The readable criteria are fixed at saving, with the grid units of that moment.
            const std::string description(Utils::Trim(StatTestCriteriaText(test, gridUnits, true)));
            DB::Insert(database.statTestDao, {0, setId, item.name, series, test, description, position});
        }
    }
}

// Adds to the ids already there, so callers empty the list first and can call this once per set.
// An empty filter takes in the tests of all sets.
void AppendTestIds(QCParmsDB &database, const DB::SQLiteDBFilter &filter, std::vector<int> &ids) {
    for (const QCProcessStatTest &test : DB::ReadAll(database.statTestDao, filter)) {
        ids.push_back(test.id);
    }
}

} // namespace

// The grid units are needed only for writing: they go into the test descriptions and the units of
// the series.
AcceptanceTestParms::AcceptanceTestParms(std::string qcParmsDbPath, std::string gridUnits)
    : QCParmsAccess(std::move(qcParmsDbPath)), gridUnits_(std::move(gridUnits)) {}

bool AcceptanceTestParms::SaveStatTestSet(const QCProcessPlotStatTestSet &set) {
    return Write([&](QCParmsDB &database) {
        // Removing the old row first makes saving under an existing name a replacement instead of
        // a second set.
        DB::Delete(database.statTestSetDao, DB::ConfigSetFilter(set.qcType, set.name));
        // Insert returns the id that the item and test rows carry, so the set's row has to go in
        // before them.
        const int setId = DB::Insert(database.statTestSetDao, {0, set.qcType, set.name});
        for (int position = 0; position < set.ItemCount(); ++position) {
            DB::Insert(database.statTestItemDao, {setId, set.items[position].name, position});
            InsertTests(database, setId, set.items[position], gridUnits_);
        }
        WriteSeries(database, gridUnits_);
    });
}

bool AcceptanceTestParms::ReadStatTestSet(QCType type, const std::string &name, QCProcessPlotStatTestSet &set) {
    // The set is built aside and handed over only after Read has succeeded. A read that breaks off
    // leaves the caller's set as it was, while a name that isn't found clears it.
    QCProcessPlotStatTestSet stored(type);
    stored.name = name;
    const bool found = Read([&](QCParmsDB &database) {
        const auto row = DB::ReadFirst(database.statTestSetDao, DB::ConfigSetFilter(type, name));
        if (!row) {
            set.Clear();
            return false;
        }
        auto items = DB::ReadAll(database.statTestItemDao, DB::ConfigSetIdFilter(row->id));
        // The order of the items comes from their stored position, not from the order in which the
        // rows arrive.
        std::ranges::stable_sort(items, {}, &QCProcessStatTestItem::sort_order);
        for (const QCProcessStatTestItem &item : items) {
            stored.AddItem(item.name);
        }
        for (const QCProcessStatTest &test : DB::ReadAll(database.statTestDao, DB::ConfigSetIdFilter(row->id))) {
            // A test whose item has no row of its own still gets its item this way. For the others
            // this relies on AddItem leaving an existing item alone, with the order set above.
            stored.AddItem(test.item_name);
            stored.AddTest(test.item_name, test.series_idx, test);
        }
        return true;
    });
    if (found) {
        set = std::move(stored);
    }
    return found;
}

bool AcceptanceTestParms::StatTestSetExists(QCType type, const std::string &name) {
    // A failed read gives no names and so looks like a missing set; LastError tells the
    // difference.
    return std::ranges::count(ReadStatTestSetNames(type), name) > 0;
}

bool AcceptanceTestParms::DeleteStatTestSet(QCType type, const std::string &name) {
    return Write([&](QCParmsDB &database) { DB::Delete(database.statTestSetDao, DB::ConfigSetFilter(type, name)); });
}

std::vector<std::string> AcceptanceTestParms::ReadStatTestSetNames(QCType type) {
    std::vector<std::string> names;
    Read([&](QCParmsDB &database) {
        for (const QCProcessStatTestSet &set : DB::ReadAll(database.statTestSetDao, DB::QCTypeFilter(type))) {
            names.push_back(set.name);
        }
        return true;
    });
    return names;
}

bool AcceptanceTestParms::ReadAllStatTestIds(std::vector<int> &ids) {
    ids.clear();
    Read([&](QCParmsDB &database) {
        AppendTestIds(database, {}, ids);
        return true;
    });
    // Read's own result is passed over, so that finding no tests isn't taken for a failure.
    return LastError().empty();
}

bool AcceptanceTestParms::ReadStatTestIds(QCType type, std::vector<int> &ids) {
    ids.clear();
    Read([&](QCParmsDB &database) {
        // Test rows hold the id of their set but no QC type, so the way to them leads through the
        // sets of that type.
        for (const QCProcessStatTestSet &set : DB::ReadAll(database.statTestSetDao, DB::QCTypeFilter(type))) {
            AppendTestIds(database, DB::ConfigSetIdFilter(set.id), ids);
        }
        return true;
    });
    return LastError().empty();
}

bool AcceptanceTestParms::UpdateStatTestSeries() {
    return Write([&](QCParmsDB &database) { WriteSeries(database, gridUnits_); });
}

bool AcceptanceTestParms::SetCurrentSetName(QCType type, const std::string &name) {
    return WriteCurrentName(QCParmsSetMode::AcceptanceTests, type, name);
}

std::string AcceptanceTestParms::ReadCurrentSetName(QCType type) {
    return ReadCurrentName(QCParmsSetMode::AcceptanceTests, type);
}

bool AcceptanceTestParms::ReadCurrentSet(QCType type, QCProcessPlotStatTestSet &set) {
    const std::string name = ReadCurrentSetName(type);
    // LastError has to be checked before the next read, as an empty name alone can also mean that
    // none is recorded. If the name can't be read, the caller's set stays untouched.
    return LastError().empty() && ReadStatTestSet(type, name, set);
}

} // namespace Domain
