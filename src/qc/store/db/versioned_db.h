#pragma once

#include "foundation/sqlite/sqlite_db.h"

#include <functional>
#include <limits>
#include <span>
#include <string>
#include <string_view>

namespace DB {

/// What a database needs besides its tables, and what becomes of older files. They gain missing tables, columns and
/// indexes, and the version number; newer files keep theirs.
struct Schema {
    /// A table whose layout changed beyond added columns.
    struct Drop {
        int belowVersion;
        std::string_view table;
    };

    int version = 1;
    std::span<const Drop> drops = {};
    std::string_view indexes = {}; ///< a script
    std::string_view afterMigration = {};
    int numberStaysFrom = std::numeric_limits<int>::max(); ///< older programs still use such files
};

/// A QC database. Open one for a single operation, ask `HasErrors`, work through its tables and let it go. The tables
/// are null while there are errors. Opened for writing it creates or migrates its file, in one transaction.
class VersionedDB : public SQLiteDB {
  protected:
    VersionedDB(const std::string &path, OpenMode mode) : SQLiteDB(path, mode, Durability::UserData) {}

    /// `forEachTable(take)` calls `take(table, dao)` for every table and the member that gives access to it.
    template <class ForEachTable> void SetUp(const Schema &schema, ForEachTable forEachTable) {
        if (!HasErrors() && !IsReadOnly()) {
            forEachTable([this](const auto &table, auto &) { AddSchemaPart(CreateSql(Describe(table))); });
            BringToVersion(schema,
                           [&] { forEachTable([this](const auto &table, auto &) { AddMissingColumns(table); }); });
        }
        if (!HasErrors()) {
            forEachTable([this](const auto &table, auto &dao) { dao = AddDao(table); });
        }
    }
    virtual std::string CreateSql(const TableInfo &table) const { return CreateTableSql(table); }

  private:
    void BringToVersion(const Schema &schema, const std::function<void()> &addMissingColumns);
};

} // namespace DB
