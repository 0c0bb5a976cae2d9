#pragma once

#include "foundation/sqlite/sqlite_db.h"

#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

/// Databases and tables for operations that succeed or fail as a whole: everything here raises when it fails, so that
/// a `Transaction` rolls back and "can't be read" is never taken for "none".
namespace DB {

/// By its very name, since "a.p190" and "A.p190" may be two lines. False for an empty path.
bool DatabaseExists(const std::string &path);
/// With its journals; a missing file is no failure.
void RemoveDatabase(const std::string &path);
/// Replaces the database at `to`. A journal goes with its file.
void RenameDatabase(const std::string &from, const std::string &to);
bool HasTables(SQLiteDB &database);
bool HasTable(SQLiteDB &database, const std::string &name);
/// For people: "Unable to write "qc.db": database or disk is full". Call it in a `catch (...)`.
std::string CurrentFailureText(const char *action, const std::string &path);

/// Creates what is missing.
template <class Database> std::unique_ptr<Database> Open(const std::string &path, OpenMode mode = OpenMode::ReadWrite) {
    auto database = std::make_unique<Database>(path, mode);
    if (database->HasErrors()) {
        throw std::runtime_error(database->GetErrors().front());
    }
    return database;
}

/// Null when there is no file, or one whose creation never ended.
template <class Database> std::unique_ptr<Database> OpenToRead(const std::string &path) {
    auto database = DatabaseExists(path) ? Open<Database>(path, OpenMode::ReadOnly) : nullptr;
    return database && HasTables(*database) ? std::move(database) : nullptr;
}

template <template <class> class Dao, class T> std::vector<T> ReadAll(Dao<T> *dao, const SQLiteDBFilter &filter = {}) {
    std::vector<T> rows;
    dao->ReadAll(rows, filter);
    dao->RaiseIfFailed();
    return rows;
}

/// What the table doesn't store stays as `row` has it.
template <class T> std::optional<T> ReadFirst(EntityDao<T> *dao, const SQLiteDBFilter &filter = {}, T row = {}) {
    const bool found = dao->ReadOne(row, filter);
    dao->RaiseIfFailed();
    return found ? std::optional(std::move(row)) : std::nullopt;
}

/// Returns the new row's id.
template <class T> int Insert(EntityDao<T> *dao, T row) {
    if (!dao->Insert(row)) {
        dao->RaiseIfFailed();
    }
    return dao->LastInsertRowId();
}

template <class T> void Update(EntityDao<T> *dao, const T &row) {
    if (!dao->Update(row)) {
        dao->RaiseIfFailed();
    }
}

template <class T> void ReplaceAll(EntityDao<T> *dao, const std::vector<T> &rows) {
    if (!dao->ReplaceAll(rows)) {
        dao->RaiseIfFailed();
    }
}

void Delete(SQLiteDBDao *dao, const SQLiteDBFilter &filter = {});

} // namespace DB
