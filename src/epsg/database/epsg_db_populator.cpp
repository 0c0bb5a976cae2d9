/*
 * Fills the base tables in one transaction, after a trial run on databases with a file has shown
 * whether there is anything to write.
 */
#include "epsg/database/epsg_db_populator.h"

#include "epsg/database/epsg_db.h"
#include "epsg/seeds/base_tables.h"
#include "foundation/sqlite/sqlite.h"

namespace Domain::EPSG {

namespace {

/// Asks without the lock that a change needs, for which another program may let us wait.
bool IsComplete(DB::SQLite &database) {
    // SQLite now refuses writes, so a seeding run that gets through had nothing to write.
    database.Execute("pragma query_only = on");
    bool isComplete = true;
    try {
        SeedBaseTables(database);
    } catch (const DB::SQLiteException &) {
        isComplete = false;
    }
    database.Execute("pragma query_only = off");
    return isComplete;
}

} // namespace

void EPSG_DB_Populator::PopulateBaseTables() {
    if (!database_.GetSQLite()) {
        throw DB::SQLiteException("the base tables can't be filled: " + database_.GetErrorText());
    }
    if (!database_.IsInMemory() && IsComplete(*database_.GetSQLite())) {
        return;
    }
    EPSG_Transaction transaction(database_);
    SeedBaseTables(*database_.GetSQLite());
    database_.EnableCaching();
    // Inside the transaction this notice is only held, so observers hear it once, after the
    // commit.
    database_.ClearCaches();
    transaction.Commit();
}

} // namespace Domain::EPSG
