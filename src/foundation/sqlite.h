#pragma once

#include "foundation/date_time.h"

#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

struct sqlite3;
struct sqlite3_stmt;

/// The only place that calls SQLite. Texts are UTF-8.
namespace DB {

enum class OpenMode { ReadWrite = 0, ReadOnly = 1 };

class SQLiteException : public std::runtime_error {
  public:
    /// With a connection the text ends with SQLite's own message and code.
    explicit SQLiteException(const std::string &message, sqlite3 *connection = nullptr);
    int ErrorCode = 0;
};

/// A prepared statement. Bind its parameters in order, run it, `Reset`, bind again.
class SQLiteQuery {
  public:
    SQLiteQuery(sqlite3 *connection, std::string_view sql);
    ~SQLiteQuery();
    SQLiteQuery(SQLiteQuery &&other) noexcept;
    SQLiteQuery &operator=(SQLiteQuery &&other) noexcept;

    void Bind(int value);
    void Bind(bool value);
    void Bind(std::int64_t value);
    void Bind(double value);
    void Bind(std::string_view value);
    void Bind(const std::string &value) { Bind(std::string_view(value)); }
    void Bind(const char *value) { Bind(std::string_view(value)); }
    /// As "yyyy-mm-dd hh:mm:ss.zzz".
    void Bind(App::DateTime value);
    void BindNull();
    /// Raises when the last step had failed.
    void Reset();
    const std::string &GetSql() const { return sql_; }

  private:
    friend class SQLite;
    sqlite3 *connection_ = nullptr;
    sqlite3_stmt *statement_ = nullptr;
    std::string sql_;
    int nextParameter_ = 1;
};

/// The rows of a statement, standing on the first: `if (auto row = db.Query(sql)) do { ... } while (row->Next());`, then
/// ask `Failed()`. A NULL reads as 0 or an empty text.
class SQLiteResult {
  public:
    ~SQLiteResult();
    SQLiteResult(SQLiteResult &&other) noexcept;
    SQLiteResult &operator=(SQLiteResult &&other) noexcept;

    bool Next();
    /// True when the rows ended with an error.
    bool Failed() const { return failed_; }
    std::string ErrorText() const;

    int ColumnCount() const;
    std::string ColumnName(int column) const;
    bool IsNull(int column) const;
    int GetInt(int column) const;
    std::int64_t GetInt64(int column) const;
    double GetDouble(int column) const;
    bool GetBool(int column) const;
    std::string GetString(int column) const;
    /// None unless the text holds a date with time and milliseconds.
    App::DateTime GetDateTime(int column) const;
    App::DateTime GetDate(int column) const;

    void Get(int column, int &value) const { value = GetInt(column); }
    void Get(int column, std::int64_t &value) const { value = GetInt64(column); }
    void Get(int column, double &value) const { value = GetDouble(column); }
    void Get(int column, bool &value) const { value = GetBool(column); }
    void Get(int column, std::string &value) const { value = GetString(column); }
    void Get(int column, App::DateTime &value) const { value = GetDateTime(column); }

  private:
    friend class SQLite;
    SQLiteResult(sqlite3 *connection, sqlite3_stmt *statement, bool ownsStatement);
    sqlite3 *connection_ = nullptr;
    sqlite3_stmt *statement_ = nullptr;
    bool ownsStatement_ = false;
    bool failed_ = false;
};

/// One open connection, for one thread. Its queries and results must be gone before it is.
class SQLite {
  public:
    /// ":memory:" makes a private database in memory.
    explicit SQLite(const std::string &path, OpenMode mode = OpenMode::ReadWrite);
    ~SQLite();
    SQLite(const SQLite &) = delete;
    SQLite &operator=(const SQLite &) = delete;

    /// Runs the first statement of the text, which must yield no row.
    void Execute(std::string_view sql);
    void ExecuteScript(const std::string &sql);
    int ExecuteScalar(std::string_view sql);
    /// None when there is no row.
    std::optional<SQLiteResult> Query(std::string_view sql);
    SQLiteQuery Prepare(std::string_view sql);
    void ExecuteQuery(SQLiteQuery &query);
    /// The query must outlive the result.
    std::optional<SQLiteResult> QueryPrepared(SQLiteQuery &query);
    std::int64_t LastInsertRowId() const;
    int ChangedRows() const;

    /// Nested pairs send one BEGIN and one END. A failed END rolls back, then raises. New code takes a `Transaction`.
    void BeginTransaction();
    void EndTransaction();

    void ReleaseMemory();
    bool IsReadOnly() const { return mode_ == OpenMode::ReadOnly; }
    const std::string &GetPath() const { return path_; }

  private:
    friend class Transaction;
    std::string path_;
    OpenMode mode_;
    sqlite3 *connection_ = nullptr;
    int transactionDepth_ = 0;
};

/// Changes that belong together: without `Commit` the destructor takes them all back. The outermost is a transaction, an
/// inner one a savepoint.
class Transaction {
  public:
    explicit Transaction(SQLite &database);
    ~Transaction();
    Transaction(const Transaction &) = delete;
    Transaction &operator=(const Transaction &) = delete;
    void Commit();

  private:
    SQLite &database_;
    int depth_;
    bool open_ = true;
};

} // namespace DB
