/*
 * Composes the SQL for a table from its column list. `CreateTableSql` and `AddColumnsSql` create
 * and extend the table, while `TableStatements` fits select, insert and update to the columns that
 * the file really has. Next to the texts it keeps column indices in the order of the "?", and
 * values must be bound in that order.
 */
#include "foundation/sqlite/sqlite_row_mapper.h"

#include "foundation/text/string_utils.h"

#include <algorithm>

namespace DB {

namespace {

std::string Definition(const ColumnInfo &column) {
    std::string text = Utils::Quoted(column.name) + ' ' + std::string(column.type);
    if (!column.constraints.empty()) {
        text += ' ' + std::string(column.constraints);
    }
    if (!column.references.empty()) {
        text += " references " + std::string(column.references) + " on update cascade on delete cascade";
    }
    return text;
}

/// The columns of a table, or of a view, that the file has; none when it has no such table.
std::vector<std::string> ColumnsInFile(SQLite &database, std::string_view table) {
    std::vector<std::string> names;
    SQLiteQuery query = database.Prepare("select name from pragma_table_info(?)");
    query.Bind(table);
    if (auto row = database.QueryPrepared(query)) {
        do {
            names.push_back(row->GetString(0));
        } while (row->Next());
        row->RaiseIfFailed();
    }
    return names;
}

/// The name under which the file has a column; empty when it hasn't.
std::string_view NameInFile(const std::vector<std::string> &names, const ColumnInfo &column) {
    // The outer loop goes over the wanted names, so the current name wins when a file has both it
    // and the alias. The result points into `names`, which must outlive it.
    for (const std::string_view wanted : {column.name, column.alias}) {
        for (const std::string &name : names) {
            if (Utils::SameText(name, wanted)) {
                return name;
            }
        }
    }
    return {};
}

} // namespace

std::string CreateTableSql(const TableInfo &table) {
    std::vector<std::string> definitions;
    for (const ColumnInfo &column : table.columns) {
        definitions.push_back(Definition(column));
    }
    // SQLite accepts table constraints only after the last column definition.
    if (!table.constraints.empty()) {
        definitions.emplace_back(table.constraints);
    }
    return "create table if not exists " + Utils::Quoted(table.name) + " (" + Utils::JoinStrings(definitions, ", ") +
           ");";
}

std::vector<std::string> AddColumnsSql(SQLite &database, const TableInfo &table) {
    const std::vector<std::string> names = ColumnsInFile(database, table.name);
    std::vector<std::string> statements;
    for (const ColumnInfo &column : table.columns) {
        // A column found under its alias counts as present. For a table that isn't there every
        // column gets a statement, and running them fails, so the table must be created first.
        if (NameInFile(names, column).empty()) {
            // Existing rows get `initial`, the same text that `TableStatements` selects while the
            // column is missing. With foreign keys on, SQLite demands a null default for an added
            // column that has references.
            statements.push_back("alter table " + Utils::Quoted(table.name) + " add column " + Definition(column) +
                                 " default " + std::string(column.initial));
        }
    }
    return statements;
}

// For example, take the columns id (the row id), name and val (initial 0), no keys, and a file
// without val. The select reads id, name and 0; the insert takes name, with `insertColumns` {1};
// the update sets name where id matches, with `updateColumns` {1, 0}.
TableStatements::TableStatements(SQLite &database, const TableInfo &table) {
    const std::vector<std::string> names = ColumnsInFile(database, table.name);
    const bool hasKey = std::any_of(table.columns.begin(), table.columns.end(), [](auto &c) { return c.isKey; });
    bool keyIsComplete = true;
    std::vector<std::string> selected, inserted, assigned, conditions;
    std::vector<std::size_t> keyColumns;
    for (std::size_t i = 0; i < table.columns.size(); ++i) {
        const ColumnInfo &column = table.columns[i];
        // The row id identifies a row only when the list marks no key columns; otherwise it is
        // neither compared nor assigned.
        const bool isKey = hasKey ? column.isKey : column.isRowId;
        // Without the table all columns count as present, so that SQLite itself says what is missing.
        const std::string_view name = names.empty() ? column.name : NameInFile(names, column);
        if (name.empty()) {
            // The constant holds the place, so that result column i still belongs to
            // `table.columns[i]`.
            selected.emplace_back(column.initial);
            // With part of the key missing, the remaining conditions could match several rows.
            // `update` then stays empty, and `EntityDao::Update` raises.
            keyIsComplete = keyIsComplete && !isKey;
            continue;
        }
        selected.push_back(Utils::Quoted(table.name) + '.' + Utils::Quoted(name)); // a filter may join other tables
        if (!column.isRowId) {
            inserted.push_back(Utils::Quoted(name));
            insertColumns.push_back(i);
        }
        if (isKey) {
            conditions.push_back(Utils::Quoted(name) + " = ?");
            keyColumns.push_back(i);
        } else if (!column.isRowId) {
            assigned.push_back(Utils::Quoted(name) + " = ?");
            updateColumns.push_back(i);
        }
    }
    if (assigned.empty()) {
        assigned.emplace_back("rowid = rowid"); // all columns are keys: nothing changes
    }
    // The "?" of the where clause come after those of the set clause, so the key indices go last.
    updateColumns.insert(updateColumns.end(), keyColumns.begin(), keyColumns.end());

    const std::string quotedTable = Utils::Quoted(table.name);
    const std::vector<std::string> parameters(inserted.size(), "?");
    select = "select " + Utils::JoinStrings(selected, ", ") + " from " + quotedTable;
    insert = "insert into " + quotedTable + " (" + Utils::JoinStrings(inserted, ", ") + ") values (" +
             Utils::JoinStrings(parameters, ", ") + ")";
    if (keyIsComplete && !conditions.empty()) {
        update = "update " + quotedTable + " set " + Utils::JoinStrings(assigned, ", ") + " where " +
                 Utils::JoinStrings(conditions, " and ");
    }
}

} // namespace DB
