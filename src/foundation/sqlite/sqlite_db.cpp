/*
 * Opens a database file, tunes the connection and brings the schema up to date. A refused path
 * leaves no connection; `IsReadOnly` is then true, so the writing steps skip themselves and the
 * others do nothing or answer false. Schema parts are collected first, `CreateSchema` runs them,
 * and `AddMissingColumns` comes after it because it alters tables that must exist. Settings depend
 * on the open mode and the durability, and a later `ApplyDefaultPragmas` overrides those changed
 * by hand.
 */
#include "foundation/sqlite/sqlite_db.h"

#include "foundation/files/paths.h"

namespace DB {

SQLiteDB::SQLiteDB(const std::string &path, OpenMode mode, Durability durability)
    : path_(path), isUnfinished_(mode == OpenMode::Unfinished), durability_(durability) {
    const std::string folder = Utils::ExtractFileDir(path);
    if (path.empty()) {
        AddError("No DB path given");
    } else if (folder.empty() || (mode == OpenMode::ReadWrite && !Utils::ForceFolderExists(folder))) {
        AddError("Unable to create directory at " + path);
    } else {
        try {
            connection_ = std::make_unique<SQLite>(path, mode);
            ApplyDefaultPragmas();
        } catch (const std::exception &) {
            // Only a read-only open of a file that isn't there becomes a collected error; every
            // other failure goes on to the caller.
            if (mode != OpenMode::ReadOnly || Utils::FileExists(path)) {
                throw;
            }
            AddError("DB path not found");
        }
    }
}

SQLiteDB::~SQLiteDB() = default;

// Without a connection the work isn't run and the answer is false. Exceptions other than
// `SQLiteException` pass through.
bool SQLiteDB::Try(const std::function<void(SQLite &)> &work) {
    try {
        if (connection_) {
            work(*connection_);
        }
        return connection_ != nullptr;
    } catch (const SQLiteException &) {
        return false;
    }
}

bool SQLiteDB::Execute(std::string_view sql) {
    return Try([&](SQLite &database) { database.Execute(sql); });
}

bool SQLiteDB::ExecuteScript(const std::string &sql) {
    return Try([&](SQLite &database) { database.ExecuteScript(sql); });
}

int SQLiteDB::ExecuteScalar(std::string_view sql) {
    int value = 0;
    Try([&](SQLite &database) { value = database.ExecuteScalar(sql); });
    return value;
}

void SQLiteDB::BeginTransaction() {
    if (connection_) {
        connection_->BeginTransaction();
    }
}

void SQLiteDB::EndTransaction() {
    if (connection_) {
        connection_->EndTransaction();
    }
}

bool SQLiteDB::ClearAllTables() {
    bool allCleared = true;
    BeginTransaction();
    for (const auto &dao : daos_) {
        auto *table = dynamic_cast<SQLiteDBDao *>(dao.get());
        // `DeleteAll` stands left of `&&`, so it also runs after another table has failed. Access
        // to a join gives null in the cast and counts as cleared.
        allCleared = (!table || table->DeleteAll()) && allCleared;
    }
    EndTransaction();
    return allCleared;
}

/// Statements that answer with a row, the new setting, go through `ExecuteScalar`.
void SQLiteDB::ApplyDefaultPragmas() {
    if (isUnfinished_) {
        return;
    }
    ExecuteScalar("pragma locking_mode = normal;");
    Execute("pragma temp_store = memory;");
    ExecuteScalar("pragma busy_timeout = 60000;");
    ExecuteScalar("pragma threads = 4;");
    if (IsReadOnly()) {
        return;
    }
    Execute("pragma foreign_keys = on;");
    SetJournalMode(false);
    Execute("pragma cache_size = 10000;");
}

void SQLiteDB::SetJournalMode(bool writeAheadLog) {
    if (IsReadOnly()) {
        return;
    }
    const bool isUserData = durability_ == Durability::UserData;
    // User data is fully synced in both modes. Rebuildable data is synced at checkpoints with the
    // write-ahead log, and not at all without it.
    if (writeAheadLog) {
        ExecuteScalar("pragma journal_mode = wal;");
        Execute(isUserData ? "pragma synchronous = full;" : "pragma synchronous = normal;");
        ExecuteScalar("pragma journal_size_limit = 10000000;");
    } else {
        ExecuteScalar(isUserData ? "pragma journal_mode = delete;" : "pragma journal_mode = truncate;");
        Execute(isUserData ? "pragma synchronous = full;" : "pragma synchronous = off;");
    }
}

void SQLiteDB::DisableForeignKeys() {
    if (!IsReadOnly()) {
        Execute("pragma foreign_keys = off");
    }
}

// A negative size counts KiB, a positive one pages: this is about 390 MiB, while the default above
// is 10000 pages. On a writable file `CreateSchema` sets the default again, so call this after it.
void SQLiteDB::SetLargeCache() { Execute("pragma cache_size = -400000;"); }

void SQLiteDB::ReleaseMemory() {
    if (connection_) {
        connection_->ReleaseMemory();
    }
}

/// A file that is up to date is only read, so that it opens while others write.
void SQLiteDB::CreateSchema(int version) {
    if (!IsReadOnly()) {
        try {
            connection_->BeginTransaction();
            for (std::size_t i = 0; i < schemaParts_.size(); ++i) {
                // `ExecuteScript` answers false instead of raising, so the loop goes on and the
                // transaction still reaches its end.
                if (!ExecuteScript(schemaParts_[i])) {
                    AddError("Unable to create schema part (1), " + std::to_string(i));
                }
            }
            if (GetUserVersion() != version) {
                Execute("pragma user_version = " + std::to_string(version) + ";");
            }
            connection_->EndTransaction();
        } catch (const SQLiteException &) {
            AddError("Unable to create schema (2)");
        }
    }
    // Has to follow the end of the transaction, or SQLite would ignore the foreign key setting. It
    // also undoes an earlier `DisableForeignKeys` or `SetJournalMode(true)`.
    ApplyDefaultPragmas();
}

void SQLiteDB::AddMissingColumns(const TableInfo &table) {
    if (IsReadOnly()) {
        return;
    }
    try {
        const std::vector<std::string> statements = AddColumnsSql(*connection_, table);
        if (!statements.empty()) {
            Transaction transaction(*connection_);
            for (const std::string &sql : statements) {
                connection_->Execute(sql);
            }
            transaction.Commit();
        }
    } catch (const SQLiteException &error) {
        AddError("Unable to add columns to " + std::string(table.name) + ": " + error.what());
    }
    // Access that was used earlier still has statements made for the old columns, with a constant
    // in place of each missing one. This makes it look again at the next use.
    for (const auto &dao : daos_) {
        dao->ForgetColumns();
    }
}

} // namespace DB
