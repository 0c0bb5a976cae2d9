#pragma once

#include "foundation/sqlite/sqlite.h"

#include <string>
#include <unordered_map>

namespace Domain::EPSG {

/// Keeps compiled statements of a connection by their text: resolving a CRS asks the same few questions over and over.
/// Read a statement's rows to the end before anything else may run: the same text is the same statement.
class StatementCache {
  public:
    explicit StatementCache(DB::SQLite &connection) : connection_(connection) {}
    /// Ready to bind.
    DB::SQLiteQuery &Ready(const std::string &sql);

  private:
    DB::SQLite &connection_;
    std::unordered_map<std::string, DB::SQLiteQuery> queries_;
};

} // namespace Domain::EPSG
