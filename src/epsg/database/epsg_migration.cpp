/*
 * Converts a database to the current data model inside one transaction. `BringToCurrentModel`
 * decides from the version stamp and the tables present whether there is anything to do and
 * whether the file is old. An old file is backed up, then the schema script creates tables, the
 * CRS table is rebuilt, areas become extents, and the area and scope of each object become usages.
 * These steps build on each other, so their order matters, and the version is stamped last.
 */
#include "epsg/database/epsg_migration.h"

#include "epsg/database/epsg_schema.h"
#include "epsg/database/epsg_tables.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "foundation/sqlite/sqlite.h"
#include "foundation/sqlite/sqlite_row_mapper.h"
#include "foundation/text/string_utils.h"

#include <stdexcept>

namespace Domain::EPSG {

namespace {

constexpr int CurrentVersion = 11;

// SQLite reports 0 for a file that was never stamped, so an unstamped database with entity tables
// counts as old.
int UserVersion(DB::SQLite &database) { return database.ExecuteScalar("pragma user_version"); }

bool HasColumn(DB::SQLite &database, std::string_view table, std::string_view column) {
    DB::SQLiteQuery query = database.Prepare("select 1 from pragma_table_info(?) where name = ? collate nocase");
    query.Bind(table);
    query.Bind(column);
    return database.QueryPrepared(query).has_value();
}

void BackUp(const DB::SQLite &database) {
    const std::string path = V9BackupPath(database.GetPath());
    std::string freePath = path;
    // An earlier backup isn't overwritten: after "x.v9_model.bak" the next names tried are
    // "x.v9_model.bak.2" and "x.v9_model.bak.3".
    for (int number = 2; Utils::FileExists(freePath); ++number) {
        freePath = path + "." + std::to_string(number);
    }
    std::string error;
    if (!App::SafeFile::WriteAll(freePath, database.Serialize(), &error)) {
        // Raised before the first change to the tables, so nothing is converted without a backup.
        throw std::runtime_error("no backup: " + error);
    }
}

/// Puts the columns of the CRS table in their present order, since older programs read them by position. Rows are
/// copied by SQLite, so a value that the program doesn't know stays.
void RebuildCRSTable(DB::SQLite &database) {
    const DB::TableInfo table = DB::Describe(TableOf<CoordRefSys>());
    const std::string name(table.name);
    const std::string old = "old_" + name;
    std::vector<std::string> columns, values;
    for (const DB::ColumnInfo &column : table.columns) {
        const bool isRequired = column.constraints == Shared::Required;
        // Stands in for a missing column or a null: '' for required texts and dates, 0 for other
        // required columns, null for optional ones.
        const std::string nothing = isRequired ? column.type == "text" || column.type == "date" ? "''" : "0" : "null";
        const std::string columnName(column.name);
        columns.push_back(columnName);
        // The old table must still have its own name here, since `HasColumn` looks it up by that
        // name; the rename comes afterwards.
        values.push_back(HasColumn(database, name, columnName) ? "ifnull(" + columnName + ", " + nothing + ")"
                                                               : nothing);
    }
    database.Execute("alter table " + name + " rename to " + old);
    database.Execute(DB::CreateTableSql(table));
    // Columns are matched by name, so their old order doesn't matter. An old column that the table
    // description lacks is lost with the drop below. `MakeUsages` later reads area_of_use_code and
    // crs_scope from the new table, so the description must keep both.
    database.Execute("insert into " + name + " (" + Utils::JoinStrings(columns, ", ") + ") select " +
                     Utils::JoinStrings(values, ", ") + " from " + old);
    database.Execute("drop table " + old);
}

// `MakeUsages` writes area codes as extent codes, so an extent has to keep the code of its area.
Extent ExtentFromArea(const Area &area) {
    Extent extent;
    extent.metaData = area.metaData;
    extent.TakeArea(area);
    extent.polygonFileRef = area.polygonFileRef;
    return extent;
}

void MakeExtentsOfAreas(DB::SQLite &database) {
    if (!HasTable(database, "epsg_area")) {
        return;
    }
    const DB::RowMapper<Extent> extents(database, TableOf<Extent>());
    // Areas whose code already exists as an extent are skipped, and the existing extent wins.
    if (auto row =
            database.Query("select * from epsg_area where area_code not in (select extent_code from epsg_extent)")) {
        DB::SQLiteQuery insert = database.Prepare(extents.InsertSql());
        // The query already stands on its first row, hence the test at the end. The one prepared
        // insert is reset before each new binding.
        do {
            Area area;
            DB::ReadColumns<Area>(TableOf<Area>().columns, *row, area);
            insert.Reset();
            extents.BindInsert(insert, ExtentFromArea(area));
            database.ExecuteQuery(insert);
        } while (row->Next());
        // `Next` also ends the loop when reading fails. Without this check the drop below would
        // discard areas that were not copied.
        row->RaiseIfFailed();
    }
    // The reading query is closed by the end of the block above; SQLite refuses to drop a table
    // while a select on it is active.
    database.Execute("drop table epsg_area");
}

/// Data model 9 names the area and the scope in the object's own row.
void MakeUsages(DB::SQLite &database) {
    // New scope codes start at 48000, or one above the highest existing code if that is larger:
    // after 48010 comes 48011. Usage codes do the same from 49000. A scope text already in
    // epsg_scope is reused. An object with area 1262 and no scope gets a usage with extent 1262
    // and scope 0; one with neither, or with a usage already, gets none.
    database.ExecuteScript(R"(
create temp view old_usage as
    select 'epsg_coordinatereferencesystem' as object_table, coord_ref_sys_code as code,
           ifnull(area_of_use_code, 0) as area, ifnull(crs_scope, '') as scope from epsg_coordinatereferencesystem
    union all select 'epsg_datum', datum_code, ifnull(area_of_use_code, 0), ifnull(datum_scope, '') from epsg_datum
    union all select 'epsg_coordoperation', coord_op_code, ifnull(area_of_use_code, 0), ifnull(coord_op_scope, '')
        from epsg_coordoperation;

insert into epsg_scope (scope_code, scope, data_source, revision_date, deprecated)
    select (select max(47999, ifnull(max(scope_code), 0)) from epsg_scope) + row_number() over (order by scope),
           scope, 'USER', date('now', 'localtime'), 0
    from (select distinct scope from old_usage where scope <> '' and scope not in (select scope from epsg_scope));

insert into epsg_usage (usage_code, object_table_name, object_code, extent_code, scope_code)
    select (select max(48999, ifnull(max(usage_code), 0)) from epsg_usage)
               + row_number() over (order by object_table, code),
           object_table, code, area,
           ifnull((select min(scope_code) from epsg_scope where epsg_scope.scope = old_usage.scope), 0)
    from old_usage
    where (area <> 0 or scope <> '') and not exists
        (select 1 from epsg_usage where object_table_name = object_table and object_code = code);

drop view old_usage;
)");
}

} // namespace

std::string V9BackupPath(const std::string &databasePath) { return databasePath + ".v9_model.bak"; }

bool HasTable(DB::SQLite &database, std::string_view name) {
    // The comparison is case-sensitive, so the name must be spelled as in the schema.
    DB::SQLiteQuery query = database.Prepare("select 1 from sqlite_master where type = 'table' and name = ?");
    query.Bind(name);
    return database.QueryPrepared(query).has_value();
}

bool HasEntityTables(DB::SQLite &database) {
    return HasTable(database, TableOf<CoordRefSys>().name) || HasTable(database, TableOf<Datum>().name);
}

void BringToCurrentModel(DB::SQLite &database) {
    // A current file returns here without opening a transaction. The table check lets a stamped
    // file without entity tables still get them.
    if (UserVersion(database) == CurrentVersion && HasEntityTables(database)) {
        return;
    }
    DB::Transaction transaction(database);
    // Asked now that no other program can convert the file.
    const bool isOld = HasEntityTables(database) && UserVersion(database) < 10;
    // The copy must precede the schema script, which already changes the file. Version 10 isn't
    // old and gets only the script and the datum columns.
    if (isOld) {
        BackUp(database);
    }
    database.ExecuteScript(EPSGSchemaScript());
    for (const std::string &sql : DB::AddColumnsSql(database, DB::Describe(TableOf<Datum>()))) {
        database.Execute(sql);
    }
    if (isOld) {
        RebuildCRSTable(database);
        MakeExtentsOfAreas(database);
        MakeUsages(database);
    }
    database.Execute("pragma user_version = " + std::to_string(CurrentVersion));
    transaction.Commit();
}

} // namespace Domain::EPSG
