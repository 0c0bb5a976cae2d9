#pragma once

#include "foundation/log/module_error_handler.h"
#include "foundation/sqlite/sqlite.h"
#include "foundation/sqlite/sqlite_dao.h"
#include "foundation/sqlite/sqlite_row_mapper.h"
#include "foundation/sqlite/sqlite_table.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace DB {

/// What kind of data a file holds decides how it is written.
enum class Durability {
    UserData,   ///< SQLite's own journal and sync: what a person typed in survives a power cut
    Rebuildable ///< results that can be computed again: faster, a power cut may cost the file
};

/// A database file: tests the path, opens it, creates its schema and owns its table access. Path and schema problems
/// are collected as errors; a failing SQLite raises. Derived classes build themselves in their constructors:
///
///     NodeDB::NodeDB(const std::string &path, OpenMode mode) : SQLiteDB(path, mode, Durability::UserData) {
///         if (HasErrors()) {
///             return;
///         }
///         AddTable(NodeTable);
///         if (!IsReadOnly()) {
///             CreateSchema(NodeVersion);
///             AddMissingColumns(NodeTable);
///         }
///         nodes = AddDao(NodeTable);   // EntityDao<Node> *
///     }
class SQLiteDB : public App::ModuleErrorHandler {
  public:
    SQLiteDB(const std::string &path, OpenMode mode, Durability durability);
    virtual ~SQLiteDB();
    SQLiteDB(const SQLiteDB &) = delete;
    SQLiteDB &operator=(const SQLiteDB &) = delete;

    const std::string &GetPath() const { return path_; }
    bool IsReadOnly() const { return !connection_ || connection_->IsReadOnly(); }
    /// None when the path was refused.
    SQLite *Connection() { return connection_.get(); }

    /// These three answer false or 0 for any failure.
    bool Execute(std::string_view sql);
    bool ExecuteScript(const std::string &sql);
    int ExecuteScalar(std::string_view sql);
    int GetUserVersion() { return ExecuteScalar("PRAGMA user_version"); }

    /// New code takes a `Transaction` on `Connection()`.
    void BeginTransaction();
    void EndTransaction();
    /// False when a table could not be cleared; the others are empty.
    bool ClearAllTables();

    void ApplyDefaultPragmas();
    /// For bulk work by several connections; switch it off again afterwards.
    void SetJournalMode(bool writeAheadLog);
    void DisableForeignKeys();
    void SetLargeCache();
    void ReleaseMemory();

    void AddSchemaPart(std::string script) { schemaParts_.push_back(std::move(script)); }
    /// Adds the "create table" of a column list.
    template <class T> void AddTable(const Table<T> &table) { AddSchemaPart(CreateTableSql(Describe(table))); }
    /// Runs every part, also after one has failed, and writes the version.
    void CreateSchema(int version);
    /// Adds the columns that an older file lacks.
    template <class T> void AddMissingColumns(const Table<T> &table) { AddMissingColumns(Describe(table)); }

    /// The database owns the access; it ends with it.
    template <class T> EntityDao<T> *AddDao(const Table<T> &table);
    template <class T> EntityJoinDao<T> *AddDao(const Join<T> &join);
    template <class Dao> Dao *AddDao(std::unique_ptr<Dao> dao);

  private:
    bool Try(const std::function<void(SQLite &)> &work);
    void AddMissingColumns(const TableInfo &table);

    std::string path_;
    bool isUnfinished_;
    Durability durability_;
    std::unique_ptr<SQLite> connection_;
    std::vector<std::unique_ptr<DaoBase>> daos_; ///< after the connection, which must outlive their queries
    std::vector<std::string> schemaParts_;
};

template <class Dao> Dao *SQLiteDB::AddDao(std::unique_ptr<Dao> dao) {
    Dao *added = dao.get();
    added->SetSQLite(connection_.get());
    daos_.push_back(std::move(dao));
    return added;
}

template <class T> EntityDao<T> *SQLiteDB::AddDao(const Table<T> &table) {
    return AddDao(std::make_unique<EntityDao<T>>(table));
}

template <class T> EntityJoinDao<T> *SQLiteDB::AddDao(const Join<T> &join) {
    return AddDao(std::make_unique<EntityJoinDao<T>>(join));
}

} // namespace DB
