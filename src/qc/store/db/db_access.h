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
/// Replaces the database at `to`. A journal goes with its file; an unfinished one has none.
void RenameDatabase(const std::string &from, const std::string &to, OpenMode writtenAs = OpenMode::ReadWrite);
bool HasTables(SQLiteDB &database);
bool HasTable(SQLiteDB &database, const std::string &name);
/// For people: "Unable to write "qc.db": database or disk is full". Call it in a `catch (...)`.
std::string CurrentFailureText(const char *action, const std::string &path);

struct KeptDatabases;

/// While one lives, its thread opens each database once to read and once to write: on a server an opening costs more
/// than what follows. Between the calls nothing is locked. Keep none open for long: the file may get another name.
class KeepOpen {
  public:
    KeepOpen();

  private:
    std::shared_ptr<KeptDatabases> databases_; ///< shared with an outer one
};
/// Null unless this thread keeps it. One that is kept to write serves readers, too.
std::shared_ptr<SQLiteDB> FindKept(const std::string &path, OpenMode mode);
/// Does nothing without a `KeepOpen`.
void Keep(const std::shared_ptr<SQLiteDB> &database, OpenMode mode);

/// Creates what is missing, but for a reader, who gets null from a file whose creation never ended.
template <class Database> std::shared_ptr<Database> Open(const std::string &path, OpenMode mode = OpenMode::ReadWrite) {
    if (const auto kept = FindKept(path, mode)) {
        return std::static_pointer_cast<Database>(kept);
    }
    auto database = std::make_shared<Database>(path, mode);
    if (database->HasErrors()) {
        throw std::runtime_error(database->GetErrors().front());
    }
    if (mode == OpenMode::ReadOnly && !HasTables(*database)) {
        return nullptr;
    }
    Keep(database, mode);
    return database;
}

/// Null also when there is no file.
template <class Database> std::shared_ptr<Database> OpenToRead(const std::string &path) {
    return FindKept(path, OpenMode::ReadOnly) || DatabaseExists(path) ? Open<Database>(path, OpenMode::ReadOnly)
                                                                      : nullptr;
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
