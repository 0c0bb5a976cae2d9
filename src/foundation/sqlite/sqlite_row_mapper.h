#pragma once

#include "foundation/sqlite/sqlite.h"
#include "foundation/sqlite/sqlite_table.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// From the description of a table to its statements.
namespace DB {

/// A table's description without its record type.
struct TableInfo {
    std::string_view name;
    std::vector<ColumnInfo> columns;
    std::string_view constraints;
};

template <class T> TableInfo Describe(const Table<T> &table) {
    return {table.name, {table.columns.begin(), table.columns.end()}, table.constraints};
}

template <class T> std::string SelectSql(const Join<T> &join) {
    std::string names;
    for (const Column<T> &column : join.columns) {
        names += (names.empty() ? "" : ", ") + std::string(column.name);
    }
    return "select " + names + " from " + std::string(join.from);
}

std::string CreateTableSql(const TableInfo &table);
/// One "alter table" for each column that the file lacks.
std::vector<std::string> AddColumnsSql(SQLite &database, const TableInfo &table);

/// The statements for a table as one file has it: columns are matched by name. One that the file lacks is read as its
/// initial value and not written; one that the list lacks is left alone.
struct TableStatements {
    TableStatements(SQLite &database, const TableInfo &table);

    std::string select; ///< every column of the list; the clause of a filter may follow
    std::string insert;
    std::string update;                     ///< empty when the file has no key to find a row by
    std::vector<std::size_t> insertColumns; ///< what `insert` binds, as positions in the list
    std::vector<std::size_t> updateColumns;
};

template <class T> void ReadColumns(std::span<const Column<T>> columns, const SQLiteResult &row, T &record) {
    int index = 0;
    for (const Column<T> &column : columns) {
        column.read(row, index++, record);
    }
}

/// Moves records between a table and memory, for callers with statements and caches of their own; others take an
/// `EntityDao`.
template <class T> class RowMapper {
  public:
    RowMapper(SQLite &database, const Table<T> &table)
        : columns_(table.columns), statements_(database, Describe(table)) {}

    const std::string &SelectSql() const { return statements_.select; }
    const std::string &InsertSql() const { return statements_.insert; }
    const std::string &UpdateSql() const { return statements_.update; }

    void BindInsert(SQLiteQuery &query, const T &record) const { Bind(query, record, statements_.insertColumns); }
    void BindUpdate(SQLiteQuery &query, const T &record) const { Bind(query, record, statements_.updateColumns); }
    void Read(const SQLiteResult &row, T &record) const { ReadColumns(columns_, row, record); }
    void TakeRowId(T &record, std::int64_t id) const {
        for (const Column<T> &column : columns_) {
            if (column.isRowId) {
                column.takeRowId(record, id);
            }
        }
    }

  private:
    void Bind(SQLiteQuery &query, const T &record, const std::vector<std::size_t> &positions) const {
        for (const std::size_t position : positions) {
            columns_[position].bind(query, record);
        }
    }

    std::span<const Column<T>> columns_;
    TableStatements statements_;
};

} // namespace DB
