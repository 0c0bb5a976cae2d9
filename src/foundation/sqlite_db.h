#pragma once

#include "foundation/module_error_handler.h"
#include "foundation/sqlite.h"
#include "foundation/sqlite_table.h"

#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace DB {

/// Narrows a read, a count or a delete: a clause with "?" and the values for them. Derived filters compose both in their
/// constructors. Values are bound, never part of the text.
class SQLiteDBFilter {
  public:
    using Value = std::variant<int, std::int64_t, double, std::string>;

    SQLiteDBFilter() = default;
    explicit SQLiteDBFilter(std::string clause, std::initializer_list<Value> values = {})
        : clause_(std::move(clause)), values_(values) {}

    const std::string &Clause() const { return clause_; }
    void BindTo(SQLiteQuery &query) const;

  protected:
    std::string clause_; ///< "where qc_type = ? order by name"
    std::vector<Value> values_;
};

/// Access to one table; see `EntityDao`. Failures show as false, 0 or an empty list, and `LastError` tells the reason.
class SQLiteDBDao {
  public:
    virtual ~SQLiteDBDao() = default;

    void SetSQLite(SQLite *database) { database_ = database; }
    const std::string &TableName() const { return tableName_; }
    const std::string &LastError() const { return lastError_; }

    int LastInsertRowId() const;
    /// Rows with a value in the column; all rows for an empty name.
    int Count(std::string_view column = {});
    bool IsEmpty();
    bool ExistsWhere(const SQLiteDBFilter &filter);
    bool DeleteWhere(const SQLiteDBFilter &filter);
    bool DeleteAll();
    /// The first column of every row of `select column from table filter`.
    bool ReadColumnValues(std::string_view column, std::vector<double> &values, const SQLiteDBFilter &filter = {});

  protected:
    explicit SQLiteDBDao(std::string_view tableName) : tableName_(tableName) {}

    std::string tableName_;
    std::string lastError_;
    SQLite *database_ = nullptr;
};

/// Reads and writes the rows of a table as records, by its column list. Columns are matched by name with those that the
/// file has: a missing one reads as its default and is left out of inserts, so older and newer files open.
template <class T> class EntityDao : public SQLiteDBDao {
  public:
    explicit EntityDao(const Table<T> &table) : SQLiteDBDao(table.name), table_(table) {}

    bool Insert(T &record, bool takeRowId = false);
    /// One transaction, one statement. The rows before a failing one stay.
    bool InsertAll(std::vector<T> &records, bool takeRowIds = false);
    /// True also when no row has the record's key.
    bool Update(const T &record);
    bool ReadOne(T &record, const SQLiteDBFilter &filter);
    /// False for no row, and for an error: then `LastError` isn't empty.
    bool ReadAll(std::vector<T> &records, const SQLiteDBFilter &filter = {});
    /// Deletes all rows and inserts these, all or nothing.
    bool ReplaceAll(std::vector<T> &records);

  private:
    Table<T> table_;
};

/// Read-only access to a join: the same column lists over a select text.
template <class T> class EntityJoinDao;

/// What kind of data a file holds decides how it is written.
enum class Durability {
    UserData,   ///< SQLite's own journal and sync: what a person typed in survives a power cut
    Rebuildable ///< results that can be computed again: faster, a power cut may cost the file
};

/// A database file: tests the path, opens it, creates its schema and owns its table access. Derived classes add their
/// tables in the constructor. Path and schema problems are collected as errors; a failing SQLite raises.
class SQLiteDB : public App::ModuleErrorHandler {
  public:
    SQLiteDB(const std::string &path, OpenMode mode, Durability durability);
    virtual ~SQLiteDB();
    SQLiteDB(const SQLiteDB &) = delete;
    SQLiteDB &operator=(const SQLiteDB &) = delete;

    const std::string &GetPath() const { return path_; }
    bool IsReadOnly() const;
    int GetUserVersion();
    void ApplyDefaultPragmas();
    bool Execute(std::string_view sql);
    bool ExecuteScript(const std::string &sql);
    int ExecuteScalar(std::string_view sql);
    void BeginTransaction();
    void EndTransaction();
    void ClearAllTables();
    void SetJournalMode(bool writeAheadLog);
    void DisableForeignKeys();
    void SetLargeCache();
    void ReleaseMemory();

    void AddSchemaPart(std::string script);
    /// "create table" and what else the column list says.
    template <class T> void AddTable(const Table<T> &table);
    /// Runs every part, also after one has failed, and writes the version.
    void CreateSchema(int version);
    /// Adds the columns that an older file lacks.
    template <class T> bool AddMissingColumns(const Table<T> &table);

    template <class Dao> Dao *AddDao(std::unique_ptr<Dao> dao);

    SQLite *Connection() { return connection_.get(); }

  private:
    std::string path_;
    Durability durability_;
    std::unique_ptr<SQLite> connection_;
    std::vector<std::unique_ptr<SQLiteDBDao>> daos_;
    std::vector<std::string> schemaParts_;
};

} // namespace DB
