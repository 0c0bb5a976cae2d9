/*
 * Reads, writes and caches the entities of one table for each type T, with SQL texts built at
 * first use. Reading fills new objects and passes them to Adopt, which keeps one object per key
 * and resolves its references. Writing changes the row first, then the cached object, and then
 * sends the notice, so a refused write leaves the cache as it was. Entities that leave the cache
 * move to retired_ instead of being destroyed there, because callers and other entities may still
 * point at them.
 */
#include "epsg/database/epsg_db.h"
#include "epsg/database/epsg_tables.h"
#include "foundation/sqlite/sqlite_row_mapper.h"

#include <type_traits>
#include <utility>

namespace Domain::EPSG {

template <class T> struct EPSG_Entity_DAO<T>::Statements {
    explicit Statements(DB::SQLite &connection)
        : rows(connection, TableOf<T>()),
          select(std::is_same_v<T, Area> ? "select * from epsg_area" : rows.SelectSql()) {
        const EntityTableInfo &info = EntityTable<T>::Info;
        const auto textOf = [](std::string_view text) { return std::string(text); };
        // With an empty key column this text and the next are of no use; GetByCode and Delete turn
        // back before they reach them.
        selectByCode = select + " where " + textOf(info.keyColumn) + " = ?";
        deleteByCode = "delete from " + textOf(info.table) + " where " + textOf(info.keyColumn) + " = ?";
        order = " order by " + textOf(info.orderColumn.empty() ? info.keyColumn : info.orderColumn);
    }

    DB::RowMapper<T> rows;
    std::string select;
    std::string selectByCode;
    std::string deleteByCode;
    std::string order;
};

template <class T>
EPSG_Entity_DAO<T>::EPSG_Entity_DAO(EPSG_DB &database) : EPSG_DAO(database, T::Type, EntityTable<T>::Info) {}

template <class T> EPSG_Entity_DAO<T>::~EPSG_Entity_DAO() = default;

template <class T> auto EPSG_Entity_DAO<T>::GetStatements() -> const Statements & {
    if (!statements_) {
        statements_ = std::make_unique<Statements>(Connection());
    }
    return *statements_;
}

template <class T> T *EPSG_Entity_DAO<T>::FindCached(std::int64_t key) const {
    const auto found = cache_.find(key);
    return found == cache_.end() ? nullptr : found->second.get();
}

template <class T> T *EPSG_Entity_DAO<T>::GetByCode(int code) {
    if (code == 0 || GetTableInfo().keyColumn.empty()) {
        return nullptr;
    }
    if (T *cached = FindCached(code)) {
        return cached;
    }
    DB::SQLiteQuery &query = Ready(GetStatements().selectByCode);
    query.Bind(code);
    auto row = Connection().QueryPrepared(query);
    if (!row) {
        return nullptr;
    }
    auto entity = std::make_unique<T>();
    GetStatements().rows.Read(*row, *entity);
    // Runs the statement to its end before Adopt, since resolving references may lead back here
    // and to the same prepared query.
    while (row->Next()) {
    }
    row->RaiseIfFailed();
    return Adopt(std::move(entity));
}

template <class T> void EPSG_Entity_DAO<T>::Select(std::vector<T *> &entities, const Filter &filter) {
    entities.clear();
    DB::SQLiteQuery query =
        Connection().Prepare(GetStatements().select + filter.GetWhereClause() + GetStatements().order);
    filter.BindTo(query);
    // All rows are read before the first is adopted, so an error halfway leaves the cache
    // unchanged and resolving doesn't run in the middle of the query.
    std::vector<std::unique_ptr<T>> read;
    if (auto row = Connection().QueryPrepared(query)) {
        do {
            GetStatements().rows.Read(*row, *read.emplace_back(std::make_unique<T>()));
        } while (row->Next());
        row->RaiseIfFailed();
    }
    for (std::unique_ptr<T> &entity : read) {
        entities.push_back(Adopt(std::move(entity)));
    }
}

template <class T> T *EPSG_Entity_DAO<T>::Adopt(std::unique_ptr<T> entity) {
    const std::int64_t key = GetKey(*entity);
    const auto [entry, isNew] = cache_.try_emplace(key);
    // The object already cached wins and the one just read is dropped, so pointers given out
    // earlier stay the only ones for this key.
    if (!isNew) {
        return entry->second.get();
    }
    T *adopted = (entry->second = std::move(entity)).get();
    // The entity is in the cache before its references are resolved, so two that refer to each
    // other find one another there instead of loading without end. With caching off it is retired
    // only afterwards, and the pointer stays good.
    Resolve(*adopted);
    if (!caching_) {
        Retire(key);
    }
    return adopted;
}

template <class T> void EPSG_Entity_DAO<T>::Resolve(T &entity) {
    try {
        ResolveReferences(entity);
    } catch (...) {
        // A half-resolved entity must not be found again, but others may point at it already, so
        // it is retired and not destroyed.
        Retire(GetKey(entity));
        throw;
    }
}

template <class T> void EPSG_Entity_DAO<T>::Retire(std::int64_t key) {
    if (const auto found = cache_.find(key); found != cache_.end()) {
        retired_.push_back(std::move(found->second));
        cache_.erase(found);
    }
}

template <class T> void EPSG_Entity_DAO<T>::ClearCache() {
    for (auto &[key, entity] : cache_) {
        retired_.push_back(std::move(entity));
    }
    cache_.clear();
}

template <class T> bool EPSG_Entity_DAO<T>::WriteRow(const T &entity) {
    return entity.GetCode() != 0 && !GetTableInfo().isReadOnly && Write([&] {
               const DB::RowMapper<T> &rows = GetStatements().rows;
               DB::SQLiteQuery &update = Ready(rows.UpdateSql());
               rows.BindUpdate(update, entity);
               Connection().ExecuteQuery(update);
               // SQLite counts the rows an update matches, even if no value differs. Saving an
               // unchanged row gives 1 and inserts nothing; 0 means that the code is new.
               if (Connection().ChangedRows() == 0) {
                   DB::SQLiteQuery &insert = Ready(rows.InsertSql());
                   rows.BindInsert(insert, entity);
                   Connection().ExecuteQuery(insert);
                   identities_.erase(entity.GetCode());
               }
               return SaveDependentRows(entity);
           });
}

template <class T> void EPSG_Entity_DAO<T>::UpdateCached(const T &saved) {
    T *cached = FindCached(GetKey(saved));
    if (!cached) {
        return;
    }
    if (!caching_) {
        Retire(GetKey(saved));
        return;
    }
    // Copying into the cached object keeps its address, on which other entities rely. The caller
    // may also have edited that very object, and then only its references are resolved anew.
    if (cached != &saved) {
        cached->CopyFrom(saved);
    }
    Resolve(*cached);
}

template <class T> bool EPSG_Entity_DAO<T>::Save(const T &entity) {
    if (!WriteRow(entity)) {
        return false;
    }
    UpdateCached(entity);
    AnnounceSaved(entity);
    return true;
}

template <class T> T *EPSG_Entity_DAO<T>::Add(std::unique_ptr<T> entity) {
    if (GetTableInfo().isReadOnly) {
        return nullptr;
    }
    if (!entity) {
        entity = std::make_unique<T>();
    }
    const bool written = Write([&] {
        if (entity->GetCode() == 0) {
            entity->SetCode(NextUserCode()); // here no other program can take it
        }
        return WriteRow(*entity);
    });
    if (!written) {
        return nullptr;
    }
    // If the code was cached already, that object takes the new values, and Adopt below returns it
    // and drops the one passed in. Callers must go on with the returned pointer.
    UpdateCached(*entity);
    T *added = entity.get();
    if (caching_) {
        added = Adopt(std::move(entity));
    } else {
        retired_.push_back(std::move(entity));
    }
    AnnounceSaved(*added);
    return added;
}

template <class T> void EPSG_Entity_DAO<T>::AnnounceSaved(const T &entity) {
    if (caching_) {
        UpdateReferrers(entity);
    }
    NotifyChanged();
}

template <class T> bool EPSG_Entity_DAO<T>::Delete(int code) {
    if (code == 0 || GetTableInfo().keyColumn.empty()) {
        return false;
    }
    const bool deleted = Write([&] {
        if (!DeleteDependentRows(code)) {
            return false;
        }
        Execute(GetStatements().deleteByCode, {code});
        // Counts the rows of the last statement alone, so a code without a row gives false and no
        // notice, whatever dependent rows went before.
        return Connection().ChangedRows() > 0;
    });
    if (deleted) {
        Retire(code);
        NotifyChanged();
    }
    return deleted;
}

template <class T> std::unique_ptr<Entity> EPSG_Entity_DAO<T>::NewEntity() const { return std::make_unique<T>(); }

template <class T> Entity *EPSG_Entity_DAO<T>::AddEntity(std::unique_ptr<Entity> entity) {
    if (entity) {
        dynamic_cast<T &>(*entity); // raises for another kind, while the pointer still owns it
    }
    // A null entity passes through as null, and Add makes a blank one.
    return Add(std::unique_ptr<T>(static_cast<T *>(entity.release())));
}

template <class T> bool EPSG_Entity_DAO<T>::SaveEntity(const Entity &entity) {
    return Save(dynamic_cast<const T &>(entity));
}

// The member templates are defined in this source file, so a new entity type needs its own line
// here, or code that uses its DAO won't link.
template class EPSG_Entity_DAO<Area>;
template class EPSG_Entity_DAO<CoordAxis>;
template class EPSG_Entity_DAO<CoordAxisName>;
template class EPSG_Entity_DAO<CoordOp>;
template class EPSG_Entity_DAO<CoordOpMethod>;
template class EPSG_Entity_DAO<CoordOpParm>;
template class EPSG_Entity_DAO<CoordOpParmVal>;
template class EPSG_Entity_DAO<CoordRefSys>;
template class EPSG_Entity_DAO<CoordSys>;
template class EPSG_Entity_DAO<Datum>;
template class EPSG_Entity_DAO<DatumEnsembleMember>;
template class EPSG_Entity_DAO<Ellipsoid>;
template class EPSG_Entity_DAO<Extent>;
template class EPSG_Entity_DAO<PrimeMeridian>;
template class EPSG_Entity_DAO<Scope>;
template class EPSG_Entity_DAO<UOM>;
template class EPSG_Entity_DAO<Usage>;

} // namespace Domain::EPSG
