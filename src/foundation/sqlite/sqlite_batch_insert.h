#pragma once

#include "foundation/sqlite/sqlite.h"

#include <string>
#include <string_view>
#include <tuple>
#include <vector>

namespace DB {

/// Inserts very many rows, a hundred with each statement. Use it inside a transaction; failures raise.
///
///     BatchInsert<int, double> depths(database, "depth (shot, val)");
///     depths.Add(shot, value);
///     depths.Finish();
template <class... Values> class BatchInsert {
  public:
    BatchInsert(SQLite &database, std::string_view tableAndColumns)
        : database_(database), target_(tableAndColumns), fullBatch_(Prepare(BatchSize)) {}

    void Add(Values... values) {
        rows_.emplace_back(values...);
        if (rows_.size() == BatchSize) {
            Insert(fullBatch_);
        }
    }

    /// Inserts the rows that are still waiting.
    void Finish() {
        if (!rows_.empty()) {
            SQLiteQuery rest = Prepare(rows_.size());
            Insert(rest);
        }
    }

  private:
    static constexpr std::size_t BatchSize = 100;

    SQLiteQuery Prepare(std::size_t rowCount) {
        std::string row = "(?";
        for (std::size_t i = 1; i < sizeof...(Values); ++i) {
            row += ",?";
        }
        row += "),";
        // "or fail" spares SQLite the journal by which it could take a single statement back.
        std::string sql = "insert or fail into " + target_ + " values ";
        for (std::size_t i = 0; i < rowCount; ++i) {
            sql += row;
        }
        sql.pop_back();
        return database_.Prepare(sql);
    }

    void Insert(SQLiteQuery &query) {
        for (const auto &row : rows_) {
            std::apply([&](const Values &...values) { (query.Bind(values), ...); }, row);
        }
        rows_.clear();
        database_.ExecuteQuery(query);
        query.Reset();
    }

    SQLite &database_;
    std::string target_;
    SQLiteQuery fullBatch_;
    std::vector<std::tuple<Values...>> rows_;
};

} // namespace DB
