#pragma once

#include "foundation/sqlite/sqlite.h"
#include "foundation/sqlite/sqlite_row_mapper.h"

#include <cstdint>
#include <exception>
#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace DB {

/// Narrows a read, a count or a delete: a clause with "?" and the values for them. Derived filters compose both in
/// their constructors. Values are bound, never part of the text.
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

/// Hands the rows of a select to `take` until that returns false. Raises when SQLite fails.
void ReadRows(SQLite &database, const std::string &select, const SQLiteDBFilter &filter,
              const std::function<bool(const SQLiteResult &)> &take);

/// What access to a table and to a join share. Failures show as false, 0 or an empty list, and `LastError` tells the
/// reason; it is empty after a success.
class DaoBase {
  public:
    virtual ~DaoBase() = default;

    void SetSQLite(SQLite *database) { database_ = database; }
    const std::string &LastError() const { return lastError_; }
    /// Raises what `LastError` tells of, for callers to whom a failure ends more than this call.
    void RaiseIfFailed() const;
    /// Columns are looked up at the first use; to be called after a change to the table's columns.
    virtual void ForgetColumns() {}

  protected:
    SQLite &Database() const;
    /// Runs the work; an exception becomes `LastError` and false. When calls are nested, the first error stays.
    bool Try(const std::function<void()> &work);
    /// The kept query, ready to bind; prepared at the first use.
    SQLiteQuery &Ready(std::optional<SQLiteQuery> &query, const std::string &sql);

  private:
    SQLite *database_ = nullptr;
    std::string lastError_;
    std::exception_ptr lastException_;
};

/// Access to one table; see `EntityDao`. Column names and clauses come from the program, never from outside.
class SQLiteDBDao : public DaoBase {
  public:
    const std::string &TableName() const { return tableName_; }

    /// Raises without a database.
    int LastInsertRowId() const;
    /// Rows with a value in the column; all rows for an empty name.
    int Count(std::string_view column = {});
    /// True also when the table can't be read.
    bool IsEmpty();
    bool ExistsWhere(const SQLiteDBFilter &filter);
    [[nodiscard]] bool DeleteWhere(const SQLiteDBFilter &filter);
    [[nodiscard]] bool DeleteAll();
    /// The first column of every row of `select column from table filter`.
    bool ReadColumnValues(std::string_view column, std::vector<double> &values, const SQLiteDBFilter &filter = {});

  protected:
    explicit SQLiteDBDao(std::string_view tableName) : tableName_(tableName) {}

  private:
    int ReadNumber(const std::string &select, const SQLiteDBFilter &filter = {});

    std::string tableName_;
};

/// Reads and writes the rows of a table as records, by its column list. Columns are matched by name with those that the
/// file has, so older and newer files open.
template <class T> class EntityDao : public SQLiteDBDao {
  public:
    explicit EntityDao(const Table<T> &table) : SQLiteDBDao(table.name), table_(table) {}

    [[nodiscard]] bool Insert(T &record, bool takeRowId = false);
    /// One transaction, one statement. The rows before a failing one stay.
    [[nodiscard]] bool InsertAll(std::vector<T> &records, bool takeRowIds = false);
    /// True also when no row has the record's key.
    [[nodiscard]] bool Update(const T &record);
    /// False for no row, and for an error: then `LastError` isn't empty. The same holds for `ReadAll`.
    bool ReadOne(T &record, const SQLiteDBFilter &filter);
    bool ReadAll(std::vector<T> &records, const SQLiteDBFilter &filter = {});
    /// Deletes all rows and inserts these, all or nothing.
    [[nodiscard]] bool ReplaceAll(const std::vector<T> &records);
    void ForgetColumns() override;

  private:
    const RowMapper<T> &Rows();
    void InsertOne(const T &record);

    Table<T> table_;
    std::optional<RowMapper<T>> rows_;
    std::optional<SQLiteQuery> insert_;
    std::optional<SQLiteQuery> update_;
};

/// Read-only access to a join.
template <class T> class EntityJoinDao : public DaoBase {
  public:
    explicit EntityJoinDao(const Join<T> &join) : join_(join) {}

    bool ReadAll(std::vector<T> &records, const SQLiteDBFilter &filter = {});

  private:
    Join<T> join_;
};

template <class T> void EntityDao<T>::ForgetColumns() {
    insert_.reset();
    update_.reset();
    rows_.reset();
}

template <class T> const RowMapper<T> &EntityDao<T>::Rows() {
    if (!rows_) {
        rows_.emplace(Database(), table_);
    }
    return *rows_;
}

template <class T> void EntityDao<T>::InsertOne(const T &record) {
    SQLiteQuery &query = Ready(insert_, Rows().InsertSql());
    Rows().BindInsert(query, record);
    Database().ExecuteQuery(query);
}

template <class T> bool EntityDao<T>::Insert(T &record, bool takeRowId) {
    return Try([&] {
        InsertOne(record);
        if (takeRowId) {
            Rows().TakeRowId(record, Database().LastInsertRowId());
        }
    });
}

template <class T> bool EntityDao<T>::InsertAll(std::vector<T> &records, bool takeRowIds) {
    return Try([&] {
        Transaction transaction(Database());
        for (T &record : records) {
            if (!Insert(record, takeRowIds)) {
                break;
            }
        }
        transaction.Commit();
    });
}

template <class T> bool EntityDao<T>::Update(const T &record) {
    return Try([&] {
        if (Rows().UpdateSql().empty()) {
            throw SQLiteException("no key to find a row of " + TableName() + " by");
        }
        SQLiteQuery &query = Ready(update_, Rows().UpdateSql());
        Rows().BindUpdate(query, record);
        Database().ExecuteQuery(query);
    });
}

template <class T> bool EntityDao<T>::ReadOne(T &record, const SQLiteDBFilter &filter) {
    bool found = false;
    const auto take = [&](const SQLiteResult &row) {
        Rows().Read(row, record);
        found = true;
        return false;
    };
    return Try([&] { ReadRows(Database(), Rows().SelectSql(), filter, take); }) && found;
}

template <class T> bool EntityDao<T>::ReadAll(std::vector<T> &records, const SQLiteDBFilter &filter) {
    records.clear();
    const auto take = [&](const SQLiteResult &row) {
        Rows().Read(row, records.emplace_back());
        return true;
    };
    return Try([&] { ReadRows(Database(), Rows().SelectSql(), filter, take); }) && !records.empty();
}

template <class T> bool EntityDao<T>::ReplaceAll(const std::vector<T> &records) {
    return Try([&] {
        Transaction transaction(Database());
        Database().Execute("delete from " + TableName());
        for (const T &record : records) {
            InsertOne(record);
        }
        transaction.Commit();
    });
}

template <class T> bool EntityJoinDao<T>::ReadAll(std::vector<T> &records, const SQLiteDBFilter &filter) {
    records.clear();
    const auto take = [&](const SQLiteResult &row) {
        ReadColumns(join_.columns, row, records.emplace_back());
        return true;
    };
    return Try([&] { ReadRows(Database(), SelectSql(join_), filter, take); }) && !records.empty();
}

} // namespace DB
