#include "qc/store/qc_parms_access.h"

#include "foundation/files/paths.h"
#include "qc/config/config_node_store.h"
#include "qc/store/db/db_access.h"
#include "qc/store/qc_parms_db.h"

#include <optional>

namespace Domain {

struct QCParmsReading::Connection {
    std::string path;
    DB::QCParmsDB database;
    std::optional<DB::Transaction> transaction;
};

namespace {

thread_local const QCParmsReading *readingOfThread = nullptr;

} // namespace

QCParmsReading::QCParmsReading(const std::string &path) {
    if (!Utils::FileExists(path)) {
        return;
    }
    try {
        std::unique_ptr<Connection> connection(new Connection{path, DB::QCParmsDB(path, DB::OpenMode::ReadOnly), {}});
        if (!connection->database.HasErrors() && DB::HasTables(connection->database)) {
            connection->transaction.emplace(*connection->database.Connection());
            connection_ = std::move(connection);
            readingOfThread = this;
        }
    } catch (const std::exception &) { // leaves each call to open the database itself, and to fail
    }
}

QCParmsReading::~QCParmsReading() {
    if (readingOfThread == this) {
        readingOfThread = nullptr;
    }
}

bool WorkOnQCParms(const std::string &path, DB::OpenMode mode, std::string &error,
                   const std::function<bool(DB::QCParmsDB &)> &work) {
    error.clear();
    QCParmsReading::Connection *const shared = readingOfThread ? readingOfThread->connection_.get() : nullptr;
    const bool isShared = shared && shared->path == path && mode == DB::OpenMode::ReadOnly;
    if (!isShared && mode == DB::OpenMode::ReadOnly && !Utils::FileExists(path)) {
        return false; // nothing was ever stored
    }
    try {
        if (isShared) {
            return work(shared->database);
        }
        DB::QCParmsDB database(path, mode);
        if (database.HasErrors()) {
            error = database.GetErrorText();
            return false;
        }
        if (mode == DB::OpenMode::ReadOnly && !DB::HasTables(database)) {
            return false; // another thread is just creating it
        }
        DB::Transaction transaction(*database.Connection());
        if (!work(database)) {
            return false;
        }
        transaction.Commit();
        return true;
    } catch (const std::exception &failure) {
        error = failure.what();
        return false;
    }
}

bool QCParmsAccess::Read(const std::function<bool(DB::QCParmsDB &)> &work) {
    return WorkOnQCParms(path_, DB::OpenMode::ReadOnly, lastError_, work);
}

bool QCParmsAccess::Write(const std::function<void(DB::QCParmsDB &)> &work) {
    return WorkOnQCParms(path_, DB::OpenMode::ReadWrite, lastError_, [&](DB::QCParmsDB &database) {
        work(database);
        return true;
    });
}

bool QCParmsAccess::WriteCurrentName(QCParmsSetMode mode, QCType type, const std::string &name) {
    ConfigNodeDBManager sets(type, path_);
    const bool saved = sets.SaveCurrentSetName(name, mode);
    lastError_ = sets.LastError();
    return saved;
}

std::string QCParmsAccess::ReadCurrentName(QCParmsSetMode mode, QCType type) {
    ConfigNodeDBManager sets(type, path_);
    std::string name = sets.ReadCurrentSetName(mode);
    lastError_ = sets.LastError();
    return name;
}

} // namespace Domain
