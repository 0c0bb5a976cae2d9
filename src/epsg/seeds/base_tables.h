#pragma once

namespace DB {
class SQLite;
}

namespace Domain::EPSG {

/// Adds the seed rows that the tables lack and restores the parameter lists of the supported methods. Writes nothing
/// when all is there. Belongs in a transaction.
void SeedBaseTables(DB::SQLite &database);

} // namespace Domain::EPSG
