/*
 * Wraps SQLite connections, statements, rows and transactions, and turns error codes into
 * exceptions. Text becomes a statement through `Compile`, and the calls on a connection run it
 * through `Step`, which refuses writes once SQLite has dropped the surrounding transaction. A
 * query steps to its first row at once, and the result object then steps on by itself and keeps a
 * late error for the caller to ask about. Nested transactions share two counters on the
 * connection: how many levels are open, and which level belongs to the innermost `Transaction`.
 */
#include "foundation/sqlite/sqlite.h"

#include "foundation/sqlite/database_file.h"
#include "foundation/text/string_utils.h"

#include <array>
#include <charconv>

#include <sqlite3.h>

namespace DB {

namespace {

std::string ComposeMessage(const std::string &message, sqlite3 *connection) {
    std::string text = "DB error: ";
    if (!connection) {
        return text + message;
    }
    // A database in memory has no file name, so the message then goes without one.
    const char *file = sqlite3_db_filename(connection, "main");
    if (file && *file) {
        text += Utils::Quoted(file) + " - ";
    }
    return text + message + " - " + sqlite3_errmsg(connection) + "," + std::to_string(sqlite3_errcode(connection));
}

// A failed compilation leaves no statement to ask for its text, so callers can hand theirs over as
// `sql`. `Execute` gives both.
std::string CommandFailed(sqlite3_stmt *statement, std::string_view sql = {}) {
    std::string text = "SQL command failed";
    const char *statementSql = statement ? sqlite3_sql(statement) : nullptr;
    if (statementSql) {
        text += " (sql=" + std::string(statementSql) + ")";
    }
    if (!sql.empty()) {
        text += " (sql2=" + std::string(sql) + ")";
    }
    return text;
}

std::string QueryFailed(std::string_view sql) { return "execute query sql " + Utils::Quoted(sql) + " failed"; }

Statement Compile(sqlite3 *connection, std::string_view sql, std::string_view sqlInMessage = {}) {
    sqlite3_stmt *statement = nullptr;
    // The length goes along because a `string_view` need not end with a zero. The last argument is
    // null, so whatever follows the first statement is ignored.
    const int size = static_cast<int>(sql.size());
    if (sqlite3_prepare_v2(connection, sql.data(), size, &statement, nullptr) != SQLITE_OK) {
        throw SQLiteException(CommandFailed(nullptr, sqlInMessage), connection);
    }
    return Statement(statement);
}

/// Whoever made the file may have put statements into it: SQLite then runs none of them. No database of ours has any.
void TrustNoSchema(sqlite3 *connection) {
    // These switches belong to the connection and not to the file, so they have to be set at each
    // opening, before statements run.
    sqlite3_db_config(connection, SQLITE_DBCONFIG_ENABLE_TRIGGER, 0, nullptr);
    sqlite3_db_config(connection, SQLITE_DBCONFIG_ENABLE_VIEW, 0, nullptr);
    sqlite3_db_config(connection, SQLITE_DBCONFIG_TRUSTED_SCHEMA, 0, nullptr);
    sqlite3_db_config(connection, SQLITE_DBCONFIG_DEFENSIVE, 1, nullptr);
}

/// Reads up to seven numbers, "2024-03-05 14:07:09.123", and returns how many there were.
int ReadDateFields(std::string_view text, std::array<int, 7> &fields) {
    // The separator before field i is the one at i - 1: the hour, field 3, follows the space.
    // "2024-03-05" ends there and yields 3, enough for `GetDate` but not for `GetDateTime`, which
    // wants 7.
    constexpr std::string_view separators = "-- ::.";
    constexpr std::array<int, 7> widths = {4, 2, 2, 2, 2, 2, 3};
    const char *at = text.data();
    const char *const end = at + text.size();
    for (int i = 0; i < 7; ++i) {
        if (i > 0 && (at == end || *at++ != separators[i - 1])) {
            return i;
        }
        // The width only limits a field, so "2024-3-5" is read too. In "20240305" the year stops
        // after four digits, the next character is no "-", and the result is 1.
        const char *const fieldEnd = end - at > widths[i] ? at + widths[i] : end;
        const auto [next, error] = std::from_chars(at, fieldEnd, fields[i]);
        if (error != std::errc()) {
            return i;
        }
        at = next;
    }
    return 7;
}

} // namespace

// Message, code and reason are copied now, since the next call on the connection replaces them and
// the exception may outlive it.
SQLiteException::SQLiteException(const std::string &message, sqlite3 *connection)
    : std::runtime_error(ComposeMessage(message, connection)), ErrorCode(connection ? sqlite3_errcode(connection) : 0),
      Reason(connection ? sqlite3_errmsg(connection) : message) {}

void HandleCloser::operator()(sqlite3 *connection) const { sqlite3_close_v2(connection); }
void HandleCloser::operator()(sqlite3_stmt *statement) const { sqlite3_finalize(statement); }

SQLiteQuery::SQLiteQuery(sqlite3 *connection, std::string_view sql)
    : connection_(connection), sql_(sql), statement_(Compile(connection, sql)) {}

void SQLiteQuery::Check(int result) const {
    if (result != SQLITE_OK) {
        throw SQLiteException(CommandFailed(statement_.get()), connection_);
    }
}

// SQLite counts parameters from 1. One value too many fails in SQLite, and `Check` raises.
void SQLiteQuery::Bind(int value) { Check(sqlite3_bind_int(statement_.get(), nextParameter_++, value)); }
void SQLiteQuery::Bind(bool value) { Bind(value ? 1 : 0); }
void SQLiteQuery::Bind(std::int64_t value) { Check(sqlite3_bind_int64(statement_.get(), nextParameter_++, value)); }
void SQLiteQuery::Bind(double value) { Check(sqlite3_bind_double(statement_.get(), nextParameter_++, value)); }

void SQLiteQuery::Bind(std::string_view value) {
    const char *text = value.empty() ? "" : value.data(); // a null pointer would store NULL
    // SQLITE_TRANSIENT makes SQLite copy the text before the call returns. The date overloads need
    // that, as they pass temporaries.
    Check(sqlite3_bind_text64(statement_.get(), nextParameter_++, text, value.size(), SQLITE_TRANSIENT, SQLITE_UTF8));
}

void SQLiteQuery::Bind(App::DateTime value) { Bind(value.ToTextWithMilliseconds()); }
void SQLiteQuery::BindDate(App::DateTime value) { Bind(value.ToText().substr(0, 10)); }
void SQLiteQuery::BindNull() { Check(sqlite3_bind_null(statement_.get(), nextParameter_++)); }

void SQLiteQuery::Reset() {
    // `sqlite3_reset` returns the error of the last step again. When that raises, the bindings and
    // the parameter number stay as they were; a second `Reset` gets through, because the statement
    // itself is already reset.
    Check(sqlite3_reset(statement_.get()));
    Check(sqlite3_clear_bindings(statement_.get()));
    nextParameter_ = 1;
}

bool SQLiteResult::Next() {
    if (atEnd_) {
        return false; // a further step would begin again at the first row
    }
    // Steps directly and not through `Step`, so rows can still be read on without the transaction
    // check.
    const int result = sqlite3_step(statement_);
    if (result == SQLITE_ROW) {
        return true;
    }
    atEnd_ = true;
    if (result != SQLITE_DONE) {
        // Kept and not thrown: a row loop ends the same way on an error as after the last row, and
        // only `Failed` or `RaiseIfFailed` tells them apart.
        error_.emplace(QueryFailed(sqlite3_sql(statement_)), connection_);
    }
    return false;
}

void SQLiteResult::RaiseIfFailed() const {
    if (error_) {
        throw *error_;
    }
}

int SQLiteResult::ColumnCount() const { return sqlite3_column_count(statement_); }

bool SQLiteResult::IsNull(int column) const { return sqlite3_column_type(statement_, column) == SQLITE_NULL; }
int SQLiteResult::GetInt(int column) const { return sqlite3_column_int(statement_, column); }
std::int64_t SQLiteResult::GetInt64(int column) const { return sqlite3_column_int64(statement_, column); }
double SQLiteResult::GetDouble(int column) const { return sqlite3_column_double(statement_, column); }
// Negative numbers count as false, as do 0 and NULL.
bool SQLiteResult::GetBool(int column) const { return GetInt(column) > 0; }
std::string SQLiteResult::GetString(int column) const { return std::string(Text(column)); }

std::string_view SQLiteResult::Text(int column) const {
    // The text must be fetched before its length, since fetching may convert the value and change
    // the byte count. The view holds only until the next step, so callers copy or parse it at
    // once.
    const auto *text = reinterpret_cast<const char *>(sqlite3_column_text(statement_, column));
    return text ? std::string_view(text, sqlite3_column_bytes(statement_, column)) : std::string_view();
}

App::DateTime SQLiteResult::GetDateTime(int column) const {
    std::array<int, 7> f{};
    if (ReadDateFields(Text(column), f) < 7) {
        return {};
    }
    return App::DateTime::Encode(f[0], f[1], f[2], f[3], f[4], f[5], f[6]);
}

App::DateTime SQLiteResult::GetDate(int column) const {
    std::array<int, 7> f{};
    if (ReadDateFields(Text(column), f) < 3) {
        return {};
    }
    return App::DateTime::Encode(f[0], f[1], f[2]);
}

SQLite::SQLite(const std::string &path, OpenMode mode, Links links) : path_(path) {
    // An unfinished file is opened by its path as given, and must exist, because its flags lack
    // SQLITE_OPEN_CREATE.
    const std::string file = mode == OpenMode::Unfinished ? path : PrepareFile(path, mode, links);
    const bool toWrite = mode != OpenMode::ReadOnly;
    const int flags = mode == OpenMode::Unfinished ? SQLITE_OPEN_READWRITE
                      : toWrite                    ? SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOFOLLOW
                                                   : SQLITE_OPEN_READONLY;
    sqlite3 *connection = nullptr;
    // One thread at a time uses a connection, and locking it for every value would take a good part of the time.
    const int result = sqlite3_open_v2(file.c_str(), &connection, flags | SQLITE_OPEN_NOMUTEX, nullptr);
    // SQLite usually hands out a handle even when opening fails. Owned from here on, it is closed
    // when the exception leaves, after its message has been read.
    connection_.reset(connection);
    if (result != SQLITE_OK) {
        throw SQLiteException("Unable to open database file " + Utils::Quoted(path), connection);
    }
    if (path != ":memory:") {
        TrustNoSchema(connection);
    }
    if (!toWrite) {
        FinishInterruptedWrite(links);
    }
    if (mode == OpenMode::Unfinished) {
        // A negative cache size counts KiB, so this is about 4 MB. With the journal in memory and
        // no syncing, a crash can leave the file unusable.
        ExecuteScript("pragma locking_mode = exclusive; pragma journal_mode = memory; pragma synchronous = off;"
                      "pragma foreign_keys = off; pragma temp_store = memory; pragma cache_size = -4000;");
    }
}

bool IsLocked(const std::string &path, int milliseconds) {
    try {
        SQLite database(path, OpenMode::ReadOnly, Links::Follow);
        database.ExecuteScalar("pragma busy_timeout = " + std::to_string(milliseconds));
        database.ExecuteScalar("pragma schema_version");
        return false;
    } catch (const SQLiteException &error) {
        // Other errors, such as a missing file, count as not locked.
        return error.ErrorCode == SQLITE_BUSY;
    }
}

/// After a power cut in the middle of a change, the first to open the file puts it back in order. A read-only
/// connection can't, and would find nothing readable.
void SQLite::FinishInterruptedWrite(Links links) {
    constexpr std::string_view anyRead = "select count(*) from sqlite_master";
    sqlite3_stmt *statement = nullptr; // compiling it reads what every later statement needs
    sqlite3_prepare_v2(connection_.get(), anyRead.data(), static_cast<int>(anyRead.size()), &statement, nullptr);
    sqlite3_finalize(statement);
    // The extended code is needed here: the plain one would be SQLITE_READONLY for both cases and
    // for others.
    const int error = sqlite3_extended_errcode(connection_.get());
    if (error != SQLITE_READONLY_ROLLBACK && error != SQLITE_READONLY_RECOVERY) {
        return;
    }
    try {
        // The short-lived second connection repairs the file with its first read and is closed at
        // the end of this line.
        SQLite(path_, OpenMode::ReadWrite, links).ExecuteScalar(anyRead);
    } catch (const SQLiteException &) {
        // On a write-protected disk the reads fail and say so.
    }
}

/// After some errors, such as a full disk, SQLite ends the transaction by itself. What follows must not be stored
/// alone.
void SQLite::CheckTransaction() const {
    // Autocommit is on only outside a transaction. A depth of 1 with autocommit on therefore means
    // that SQLite has ended the transaction while callers still count on it.
    if (transactionDepth_ > 0 && sqlite3_get_autocommit(connection_.get())) {
        throw SQLiteException("the transaction was rolled back after an error");
    }
}

int SQLite::Step(sqlite3_stmt *statement) {
    // SQLite counts BEGIN, END, SAVEPOINT and RELEASE as read-only too, so they pass unchecked.
    if (!sqlite3_stmt_readonly(statement)) {
        CheckTransaction();
    }
    return sqlite3_step(statement);
}

void SQLite::Execute(std::string_view sql) {
    const Statement statement = Compile(connection_.get(), sql);
    if (Step(statement.get()) != SQLITE_DONE) {
        throw SQLiteException(CommandFailed(statement.get(), sql), connection_.get());
    }
}

void SQLite::ExecuteScript(const std::string &sql) {
    // Checked once for the whole script, as `sqlite3_exec` runs all its statements in one go.
    CheckTransaction();
    if (sqlite3_exec(connection_.get(), sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK) {
        throw SQLiteException(CommandFailed(nullptr, sql), connection_.get());
    }
}

int SQLite::ExecuteScalar(std::string_view sql) {
    const Statement statement = Compile(connection_.get(), sql, sql);
    if (Step(statement.get()) != SQLITE_ROW) {
        throw SQLiteException("execute scalar sql " + Utils::Quoted(sql) + " failed", connection_.get());
    }
    return sqlite3_column_int(statement.get(), 0);
}

std::optional<SQLiteResult> SQLite::Query(std::string_view sql) {
    Statement statement = Compile(connection_.get(), sql, sql);
    // The first step already does the work, so a statement that changes data and returns no rows
    // is complete when this gives none.
    const int result = Step(statement.get());
    if (result == SQLITE_DONE) {
        return std::nullopt;
    }
    if (result != SQLITE_ROW) {
        throw SQLiteException(QueryFailed(sql), connection_.get());
    }
    SQLiteResult rows(connection_.get(), statement.get());
    // Moving the owner leaves the statement's address unchanged, so the raw pointer in `rows`
    // stays valid.
    rows.owned_ = std::move(statement);
    return rows;
}

SQLiteQuery SQLite::Prepare(std::string_view sql) { return SQLiteQuery(connection_.get(), sql); }

void SQLite::ExecuteQuery(SQLiteQuery &query) {
    // The statement isn't reset here. Without a `Reset`, SQLite refuses the next `Bind`.
    if (Step(query.statement_.get()) != SQLITE_DONE) {
        throw SQLiteException(CommandFailed(query.statement_.get()), connection_.get());
    }
}

std::optional<SQLiteResult> SQLite::QueryPrepared(SQLiteQuery &query) {
    const int result = Step(query.statement_.get());
    if (result == SQLITE_DONE) {
        return std::nullopt;
    }
    if (result != SQLITE_ROW) {
        throw SQLiteException(QueryFailed(query.GetSql()), connection_.get());
    }
    return SQLiteResult(connection_.get(), query.statement_.get());
}

std::int64_t SQLite::LastInsertRowId() const { return sqlite3_last_insert_rowid(connection_.get()); }
int SQLite::ChangedRows() const { return sqlite3_changes(connection_.get()); }

bool SQLite::IsReadOnly() const { return sqlite3_db_readonly(connection_.get(), "main") == 1; }

std::string SQLite::Serialize() const { return BytesOf(connection_.get()); }

void SQLite::ReleaseMemory() {
    if (sqlite3_db_release_memory(connection_.get()) != SQLITE_OK) {
        throw SQLiteException(CommandFailed(nullptr), connection_.get());
    }
}

void SQLite::Begin(std::string_view sql) {
    try {
        Execute(sql);
    } catch (const SQLiteException &) {
        throw SQLiteException("begin transaction failed", connection_.get());
    }
}

void SQLite::End() {
    try {
        Execute("END TRANSACTION;");
    } catch (const SQLiteException &) {
        // Composed before the rollback, which would overwrite the connection's message and code. A
        // failed END can leave the transaction open, for instance when the file is busy.
        const SQLiteException error("end transaction failed", connection_.get());
        RollBack("ROLLBACK;");
        throw error;
    }
}

void SQLite::RollBack(const char *sql) noexcept {
    sqlite3_exec(connection_.get(), sql, nullptr, nullptr, nullptr); // fails when SQLite has done it already
}

void SQLite::BeginTransaction() {
    if (transactionDepth_ == 0) {
        // Comes before the count, so a failed BEGIN leaves the depth at 0.
        Begin("BEGIN TRANSACTION;");
    }
    ++transactionDepth_;
}

void SQLite::EndTransaction() {
    // Inside a `Transaction` at depth 1, a pair goes to 2 and back to 1. A surplus call then finds
    // 1 <= 1 and does nothing, so it can't commit the `Transaction` early.
    if (transactionDepth_ <= guardedDepth_) {
        return;
    }
    if (--transactionDepth_ == 0) {
        End();
    }
}

Transaction::Transaction(SQLite &database, OpenMode mode)
    : database_(database), outerDepth_(database.transactionDepth_), outerGuardedDepth_(database.guardedDepth_) {
    if (outerDepth_ > 0) {
        // Needed because `Step` lets SAVEPOINT pass, and outside a transaction SAVEPOINT would
        // start a new one.
        database_.CheckTransaction();
        database_.Execute("SAVEPOINT inner_transaction;");
    } else {
        // Waits for other writers now: a transaction that has read before it writes would be refused at once.
        database_.Begin(mode == OpenMode::ReadOnly || database_.IsReadOnly() ? "BEGIN;" : "BEGIN IMMEDIATE;");
    }
    database_.guardedDepth_ = ++database_.transactionDepth_;
}

/// Pairs that an exception left open inside end here too.
void Transaction::Leave() {
    open_ = false;
    // Set back and not counted down: if an open pair has raised the depth from 1 to 2, it still
    // returns to 0 for an outermost `Transaction`.
    database_.transactionDepth_ = outerDepth_;
    database_.guardedDepth_ = outerGuardedDepth_;
}

Transaction::~Transaction() {
    if (!open_) {
        return;
    }
    // ROLLBACK TO undoes the changes but keeps the savepoint, hence the RELEASE. The shared name
    // is no problem, since SQLite takes the innermost savepoint that bears it.
    database_.RollBack(outerDepth_ > 0 ? "ROLLBACK TO inner_transaction; RELEASE inner_transaction;" : "ROLLBACK;");
    Leave();
}

void Transaction::Commit() {
    if (outerDepth_ > 0) {
        // If this raises, the `Transaction` is still open and its destructor rolls back.
        database_.Execute("RELEASE inner_transaction;");
        Leave();
    } else {
        // Left first, because `End` rolls back by itself when it fails, and the destructor must
        // not do so again.
        Leave();
        database_.End();
    }
}

} // namespace DB
