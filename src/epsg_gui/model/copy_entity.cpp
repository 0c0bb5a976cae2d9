/*
 * Imports one entity into the target within a transaction, and commits only if the import returned
 * a code.
 */
#include "epsg_gui/model/copy_entity.h"

#include "epsg/database/epsg_db.h"
#include "foundation/sqlite/sqlite.h"

namespace Gui {

CopyResult CopyEntity(EPSG::CRSManager &manager, EPSG_DB &source, EPSG_DB &target, EntityType type, int code) {
    target.TakeWriteError(); // of earlier writes
    try {
        EPSG::EPSG_Transaction transaction(target);
        const int targetCode = manager.ImportEntity(source, target, type, code);
        // The write error is taken while the transaction is still open; returning without `Commit`
        // then drops whatever was written.
        if (targetCode == 0) {
            return {0, target.TakeWriteError()};
        }
        transaction.Commit();
        return {targetCode, {}};
    } catch (const DB::SQLiteException &error) {
        return {0, error.Reason.empty() ? error.what() : error.Reason};
    }
}

} // namespace Gui
