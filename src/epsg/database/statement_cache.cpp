/*
 * Looks up prepared statements by SQL text and resets a kept one for reuse. References survive
 * growth of the map, but not the erasing of their statement.
 */
#include "epsg/database/statement_cache.h"

namespace Domain::EPSG {

DB::SQLiteQuery &StatementCache::Ready(const std::string &sql) {
    if (const auto kept = queries_.find(sql); kept != queries_.end()) {
        try {
            kept->second.Reset();
            return kept->second;
        } catch (const DB::SQLiteException &) {
            queries_.erase(kept); // its last run has failed
        }
    }
    return queries_.emplace(sql, connection_.Prepare(sql)).first->second;
}

} // namespace Domain::EPSG
