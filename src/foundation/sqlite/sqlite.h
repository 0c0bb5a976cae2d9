#pragma once

#include "foundation/text/date_time.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

struct sqlite3;
struct sqlite3_stmt;

/// The only place that calls SQLite. Texts are UTF-8.
namespace DB {

enum class OpenMode {
    ReadWrite,
    ReadOnly,
    Unfinished ///< a file that nobody else knows yet: filled without journal, locks, foreign keys and waiting
};
/// A database that may have come with other people's data isn't written through a link. Those of the program's own
/// settings may be kept elsewhere.
enum class Links { Refuse, Follow };

class SQLiteException : public std::runtime_error {
  public:
    /// With a connection the text ends with SQLite's own message and code.
    explicit SQLiteException(const std::string &message, sqlite3 *connection = nullptr);
    int ErrorCode = 0;
    std::string Reason; ///< for people: "database or disk is full"
};

struct HandleCloser {
    void operator()(sqlite3 *connection) const;
    void operator()(sqlite3_stmt *statement) const;
};
using Connection = std::unique_ptr<sqlite3, HandleCloser>;
using Statement = std::unique_ptr<sqlite3_stmt, HandleCloser>;

/// Whether another program has locked the file even against reading, and doesn't let go within this time.
bool IsLocked(const std::string &path, int milliseconds);

/// A prepared statement. Bind its parameters in order, run it, `Reset`, bind again.
class SQLiteQuery {
  public:
    SQLiteQuery(sqlite3 *connection, std::string_view sql);

    void Bind(int value);
    void Bind(bool value);
    void Bind(std::int64_t value);
    void Bind(double value);
    void Bind(std::string_view value);
    void Bind(const std::string &value) { Bind(std::string_view(value)); }
    void Bind(const char *value) { Bind(std::string_view(value)); }
    /// As "yyyy-mm-dd hh:mm:ss.zzz", an empty text for none.
    void Bind(App::DateTime value);
    /// As "yyyy-mm-dd".
    void BindDate(App::DateTime value);
    void BindNull();
    /// Raises when the last step had failed.
    void Reset();
    const std::string &GetSql() const { return sql_; }

  private:
    friend class SQLite;
    void Check(int result) const;

    sqlite3 *connection_ = nullptr;
    std::string sql_;
    Statement statement_;
    int nextParameter_ = 1;
};

/// The rows of a statement, standing on the first: `if (auto row = db.Query(sql)) do { ... } while (row->Next());`,
/// then ask `Failed()`. A NULL reads as 0 or an empty text.
class SQLiteResult {
  public:
    bool Next();
    /// True when the rows ended with an error.
    bool Failed() const { return error_.has_value(); }
    std::string ErrorText() const { return error_ ? error_->what() : ""; }
    void RaiseIfFailed() const;

    int ColumnCount() const;
    bool IsNull(int column) const;
    int GetInt(int column) const;
    std::int64_t GetInt64(int column) const;
    double GetDouble(int column) const;
    bool GetBool(int column) const;
    std::string GetString(int column) const;
    /// None unless the text holds a possible date with time and milliseconds.
    App::DateTime GetDateTime(int column) const;
    /// The date alone, whether a time follows or not.
    App::DateTime GetDate(int column) const;

    void Get(int column, int &value) const { value = GetInt(column); }
    void Get(int column, std::int64_t &value) const { value = GetInt64(column); }
    void Get(int column, double &value) const { value = GetDouble(column); }
    void Get(int column, bool &value) const { value = GetBool(column); }
    void Get(int column, std::string &value) const { value = GetString(column); }
    void Get(int column, App::DateTime &value) const { value = GetDateTime(column); }

  private:
    friend class SQLite;
    SQLiteResult(sqlite3 *connection, sqlite3_stmt *statement) : connection_(connection), statement_(statement) {}
    std::string_view Text(int column) const;

    sqlite3 *connection_;
    sqlite3_stmt *statement_;
    Statement owned_; ///< empty when the statement belongs to a query
    bool atEnd_ = false;
    std::optional<SQLiteException> error_;
};

/// One open connection, for one thread. Its queries and results must be gone before it is. Every call raises
/// `SQLiteException` when it fails.
class SQLite {
  public:
    /// ":memory:" makes a private database in memory.
    explicit SQLite(const std::string &path, OpenMode mode = OpenMode::ReadWrite, Links links = Links::Refuse);
    SQLite(const SQLite &) = delete;
    SQLite &operator=(const SQLite &) = delete;

    /// Runs the first statement of the text, which must yield no row.
    void Execute(std::string_view sql);
    void ExecuteScript(const std::string &sql);
    /// The first column of the first row; raises when there is none.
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

    /// The bytes of a file that holds the same, also for a database in memory.
    std::string Serialize() const;

    void ReleaseMemory();
    /// True also for a write-protected file.
    bool IsReadOnly() const;
    const std::string &GetPath() const { return path_; }

  private:
    friend class Transaction;
    void FinishInterruptedWrite(Links links);
    int Step(sqlite3_stmt *statement);
    void CheckTransaction() const;
    void Begin(std::string_view sql);
    void End();
    void RollBack(const char *sql) noexcept;

    std::string path_;
    Connection connection_;
    int transactionDepth_ = 0;
    int guardedDepth_ = 0; ///< depth of the innermost `Transaction`; `EndTransaction` never ends that
};

/// Changes that belong together: without `Commit` the destructor takes them all back. The outermost is a transaction,
/// an inner one a savepoint. Pairs of `BeginTransaction` and `EndTransaction` may stand inside and outside. One that
/// only reads sees a single state, and doesn't wait for those who write.
class Transaction {
  public:
    explicit Transaction(SQLite &database, OpenMode mode = OpenMode::ReadWrite);
    ~Transaction();
    Transaction(const Transaction &) = delete;
    Transaction &operator=(const Transaction &) = delete;
    /// Raises when the changes could not be stored; they are taken back then.
    void Commit();

  private:
    void Leave();

    SQLite &database_;
    int outerDepth_;
    int outerGuardedDepth_;
    bool open_ = true;
};

} // namespace DB
