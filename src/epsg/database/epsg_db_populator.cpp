#include "epsg/database/epsg_db_populator.h"

#include "epsg/database/epsg_db.h"
#include "epsg/seeds/base_tables.h"
#include "foundation/sqlite/sqlite.h"

namespace Domain::EPSG {

void EPSG_DB_Populator::PopulateBaseTables() {
    if (!database_.GetSQLite()) {
        throw DB::SQLiteException("the base tables can't be filled: " + database_.GetErrorText());
    }
    EPSG_Transaction transaction(database_);
    SeedBaseTables(*database_.GetSQLite());
    database_.EnableCaching();
    database_.ClearCaches();
    transaction.Commit();
}

} // namespace Domain::EPSG
