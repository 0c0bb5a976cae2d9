#include "qc/store/db/versioned_db.h"

#include <algorithm>

namespace DB {

void VersionedDB::BringToVersion(const Schema &schema, const std::function<void()> &addMissingColumns) {
    if (!schema.indexes.empty()) {
        AddSchemaPart(std::string(schema.indexes));
    }
    // Only reads a file that lacks nothing, so that it opens while others write.
    if (const int version = GetUserVersion(); version >= std::min(schema.version, schema.numberStaysFrom)) {
        CreateSchema(version);
        if (version < schema.version) {
            addMissingColumns();
        }
        return;
    }
    // Has no effect inside the transaction, where dropping a table would delete the rows that refer to it.
    DisableForeignKeys();
    bool isOldFile = false;
    {
        Transaction transaction(*Connection());
        const int version = GetUserVersion(); // another thread may have been faster
        isOldFile = version != 0 && version < schema.version;
        for (const Schema::Drop &drop : schema.drops) {
            if (isOldFile && version < drop.belowVersion) {
                Connection()->Execute("drop table if exists " + std::string(drop.table));
            }
        }
        CreateSchema(std::max(version, schema.version));
        addMissingColumns();
        if (isOldFile && !schema.afterMigration.empty()) {
            Connection()->Execute(schema.afterMigration);
        }
        if (!HasErrors()) {
            transaction.Commit();
        }
    }
    ApplyDefaultPragmas();
    if (isOldFile) {
        Execute("vacuum");
    }
}

} // namespace DB
