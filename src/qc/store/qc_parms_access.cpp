/*
 * Runs work on the QC parameters database, one transaction at a time, and turns exceptions into an
 * error text. Read and Write go through WorkOnQCParms, the current names through
 * ConfigNodeDBManager, and each of these calls replaces `lastError_`. QCParmsReading instead holds
 * a read transaction for as long as it lives.
 */
#include "qc/store/qc_parms_access.h"

#include "foundation/files/paths.h"
#include "qc/config/config_node_store.h"
#include "qc/store/qc_parms_db.h"

namespace Domain {

QCParmsReading::QCParmsReading(const std::string &path) {
    try {
        database_ = Utils::FileExists(path) ? DB::Open<DB::QCParmsDB>(path, DB::OpenMode::ReadOnly) : nullptr;
        if (database_) {
            transaction_.emplace(*database_->Connection(), DB::OpenMode::ReadOnly);
        }
    } catch (const std::exception &) { // each call tells why
    }
}

// Members go in reverse order, so the transaction ends before the database that it runs on is let
// go.
QCParmsReading::~QCParmsReading() = default;

bool WorkOnQCParms(const std::string &path, DB::OpenMode mode, std::string &error,
                   const std::function<bool(DB::QCParmsDB &)> &work) {
    error.clear();
    if (mode == DB::OpenMode::ReadOnly && !DB::FindKept(path, mode) && !Utils::FileExists(path)) {
        return false; // nothing was ever stored
    }
    try {
        const auto database = DB::Open<DB::QCParmsDB>(path, mode);
        if (!database) {
            return false; // another thread is just creating it
        }
        DB::Transaction transaction(*database->Connection(), mode);
        // This return skips the commit: what the work wrote before it answered false does not
        // count.
        if (!work(*database)) {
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
    // The work has no answer of its own, so it counts unless it throws.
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
