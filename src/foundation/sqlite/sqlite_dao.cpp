/*
 * Runs counts, reads and deletes on one table, along with the helpers that table and join access
 * share. Such work goes through `Try`, which turns an exception into a false return and keeps it
 * for `LastError` and `RaiseIfFailed`. Reads hand a callback to `ReadRows`, which prepares, binds
 * and steps. A missing database raises at its first use, so within `Try` it shows as an ordinary
 * failure.
 */
#include "foundation/sqlite/sqlite_dao.h"

#include <exception>

namespace DB {

void SQLiteDBFilter::BindTo(SQLiteQuery &query) const {
    for (const Value &value : values_) {
        std::visit([&](const auto &bound) { query.Bind(bound); }, value);
    }
}

void ReadRows(SQLite &database, const std::string &select, const SQLiteDBFilter &filter,
              const std::function<bool(const SQLiteResult &)> &take) {
    SQLiteQuery query = database.Prepare(select + ' ' + filter.Clause());
    filter.BindTo(query);
    auto row = database.QueryPrepared(query);
    while (row && take(*row) && row->Next()) {
    }
    // `Next` is false after the last row and also when a step fails; this check tells the two
    // apart.
    if (row) {
        row->RaiseIfFailed();
    }
}

SQLite &DaoBase::Database() const {
    if (!database_) {
        throw SQLiteException("no database open");
    }
    return *database_;
}

void DaoBase::RaiseIfFailed() const {
    if (!lastError_.empty()) {
        std::rethrow_exception(lastException_);
    }
}

bool DaoBase::Try(const std::function<void()> &work) {
    lastError_.clear();
    try {
        work();
    } catch (const std::exception &error) {
        if (lastError_.empty()) {
            lastError_ = error.what();
            lastException_ = std::current_exception();
        }
        ForgetColumns();
    }
    // Judges by the message, not by a catch in this call: `InsertAll` only breaks off after a
    // failed `Insert`, throws nothing itself and must still give false.
    return lastError_.empty();
}

// The text counts only while `query` is empty. A kept statement ignores a different `sql` until
// the optional is reset, as `ForgetColumns` does.
SQLiteQuery &DaoBase::Ready(std::optional<SQLiteQuery> &query, const std::string &sql) {
    if (query) {
        query->Reset();
    } else {
        query = Database().Prepare(sql);
    }
    return *query;
}

int SQLiteDBDao::LastInsertRowId() const { return static_cast<int>(Database().LastInsertRowId()); }

int SQLiteDBDao::ReadNumber(const std::string &select, const SQLiteDBFilter &filter) {
    int number = 0;
    const auto take = [&](const SQLiteResult &row) {
        number = row.GetInt(0);
        // One row is enough: false ends `ReadRows` before it steps again.
        return false;
    };
    return Try([&] { ReadRows(Database(), select, filter, take); }) ? number : 0;
}

int SQLiteDBDao::Count(std::string_view column) {
    return ReadNumber("select count(" + std::string(column.empty() ? "*" : column) + ") from " + tableName_);
}

bool SQLiteDBDao::IsEmpty() { return ReadNumber("select exists (select 1 from " + tableName_ + ")") == 0; }

bool SQLiteDBDao::ExistsWhere(const SQLiteDBFilter &filter) {
    return ReadNumber("select count(*) from " + tableName_, filter) > 0;
}

bool SQLiteDBDao::DeleteWhere(const SQLiteDBFilter &filter) {
    return Try([&] {
        Transaction transaction(Database());
        SQLiteQuery query = Database().Prepare("delete from " + tableName_ + ' ' + filter.Clause());
        filter.BindTo(query);
        Database().ExecuteQuery(query);
        transaction.Commit();
    });
}

bool SQLiteDBDao::DeleteAll() { return DeleteWhere({}); }

// False with an empty `LastError` means that there were no rows. After an error `values` still
// holds the rows read before it.
bool SQLiteDBDao::ReadColumnValues(std::string_view column, std::vector<double> &values, const SQLiteDBFilter &filter) {
    values.clear();
    const auto take = [&](const SQLiteResult &row) {
        values.push_back(row.GetDouble(0));
        return true;
    };
    const std::string select = "select " + std::string(column) + " from " + tableName_;
    return Try([&] { ReadRows(Database(), select, filter, take); }) && !values.empty();
}

} // namespace DB
