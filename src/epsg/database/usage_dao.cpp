/*
 * Finds the extent, scope or usage of an object by its table name and code, and passes a changed
 * usage on to the cached object it belongs to.
 */
#include "epsg/database/epsg_db.h"

/// Table access for extents and scopes, and for the usages that tie objects to them.
namespace Domain::EPSG {

// The join leaves out usages whose extent does not exist, and the order puts the lowest usage code
// first when an object has several.
Extent *Extent_EPSG_DAO::GetExtentForObject(std::string_view objectTableName, int objectCode) {
    return GetByCode(ReadCode("select extent_code from epsg_usage join epsg_extent using (extent_code) "
                              "where object_code = ? and object_table_name = ? order by usage_code",
                              {objectCode, objectTableName}));
}

Scope *Scope_EPSG_DAO::GetScopeForObject(std::string_view objectTableName, int objectCode) {
    return GetByCode(ReadCode("select scope_code from epsg_usage join epsg_scope using (scope_code) "
                              "where object_code = ? and object_table_name = ? order by usage_code",
                              {objectCode, objectTableName}));
}

Usage Usage_EPSG_DAO::GetCRSUsage(int crsCode) {
    return GetObjectUsage(database_.DAO<CoordRefSys>().GetTableInfo().table, crsCode);
}

Usage Usage_EPSG_DAO::GetDatumUsage(int datumCode) {
    return GetObjectUsage(database_.DAO<Datum>().GetTableInfo().table, datumCode);
}

Usage Usage_EPSG_DAO::GetCoordOpUsage(int operationCode) {
    return GetObjectUsage(database_.DAO<CoordOp>().GetTableInfo().table, operationCode);
}

// Only objects already in a cache are updated; none is loaded for this. A usage of another table
// matches none of the three and changes nothing.
void Usage_EPSG_DAO::UpdateReferrers(const Usage &usage) {
    const auto update = [&](auto &dao) {
        if (usage.objectTableName == dao.GetTableInfo().table) {
            if (auto *object = dao.FindCached(usage.objectCode)) {
                ResolveUsage(*object);
            }
        }
    };
    update(database_.DAO<CoordRefSys>());
    update(database_.DAO<Datum>());
    update(database_.DAO<CoordOp>());
}

const Usage *Usage_EPSG_DAO::FindObjectUsage(std::string_view objectTableName, int objectCode) {
    std::vector<Usage *> usages;
    Select(usages, CombinedFilter(FilterFieldByCode("object_code", objectCode),
                                  FilterFieldByString("object_table_name", objectTableName)));
    return usages.empty() ? nullptr : usages.front();
}

// Returns a copy, so changing it leaves the stored usage alone. Without a stored one the caller
// gets a new usage with the next free code, which is not added here; its extent and scope are
// still to be filled in.
Usage Usage_EPSG_DAO::GetObjectUsage(std::string_view objectTableName, int objectCode) {
    if (const Usage *stored = FindObjectUsage(objectTableName, objectCode)) {
        return *stored;
    }
    Usage usage;
    usage.code = NextUserCode();
    usage.objectTableName = objectTableName;
    usage.objectCode = objectCode;
    return usage;
}

} // namespace Domain::EPSG
