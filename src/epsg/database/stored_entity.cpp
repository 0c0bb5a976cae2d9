/*
 * Copies an entity from the DAO's cache, except for datums and ellipsoids. Those are read anew
 * from their rows, because their cached objects also hold derived values that must not be saved.
 */
#include "epsg/database/stored_entity.h"

#include "epsg/database/epsg_db.h"
#include "epsg/database/epsg_tables.h"
#include "foundation/sqlite/sqlite_row_mapper.h"

namespace Domain::EPSG {

namespace {

template <class T> std::unique_ptr<Entity> ReadRow(DB::SQLite &connection, int code) {
    const DB::RowMapper<T> rows(connection, TableOf<T>());
    DB::SQLiteQuery query =
        connection.Prepare(rows.SelectSql() + " where " + std::string(EntityTable<T>::Info.keyColumn) + " = ?");
    query.Bind(code);
    auto row = connection.QueryPrepared(query);
    if (!row) {
        return nullptr;
    }
    auto entity = std::make_unique<T>();
    rows.Read(*row, *entity);
    return entity;
}

} // namespace

std::unique_ptr<Entity> ReadStoredEntity(EPSG_DB &database, EntityType type, int code) {
    // Asking the DAO first means that an unknown code ends here for all kinds, before any row is
    // read.
    EPSG_DAO &dao = *database.GetDAO(type);
    const Entity *cached = dao.GetEntity(code);
    if (!cached) {
        return nullptr;
    }
    if (type == EntityType::Datum) {
        return ReadRow<Datum>(*database.GetSQLite(), code);
    }
    if (type == EntityType::Ellipsoid) {
        return ReadRow<Ellipsoid>(*database.GetSQLite(), code);
    }
    std::unique_ptr<Entity> copy = dao.NewEntity();
    copy->CopyFrom(*cached);
    // CopyFrom is not relied on for values and steps. The casts hold because the copy comes from
    // the same DAO as the cached operation.
    if (const auto *operation = dynamic_cast<const CoordOp *>(cached)) {
        static_cast<CoordOp &>(*copy).parmValues = operation->parmValues;
        static_cast<CoordOp &>(*copy).steps = operation->steps;
    }
    return copy;
}

} // namespace Domain::EPSG
