/*
 * Opens an EPSG database as a reference file, a user file or in memory, and hands out one table
 * access object per entity type. An error while opening is kept as text and leaves no connection
 * behind. Transactions are counted, and change notices that arrive inside one are held until the
 * outermost ends. A rollback drops the held notices, clears the caches and reports that everything
 * changed, since cached entities may show values that were taken back.
 */
#include "epsg/database/epsg_db.h"

#include "epsg/database/epsg_migration.h"
#include "epsg/database/epsg_schema.h"
#include "epsg/database/statement_cache.h"
#include "epsg/epsg_version.h"
#include "foundation/files/paths.h"
#include "foundation/sqlite/sqlite.h"

#include <algorithm>
#include <utility>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Domain::EPSG {

namespace {

/// So many kinds are told one by one at the end of a transaction, more as "everything".
constexpr std::size_t MaxHeldTypes = 4;

/// Root may write everywhere; a folder that somebody protected stays as it is all the same.
bool CanWriteFolder(const std::string &folder) {
    try {
        const std::string path = Utils::ExistingPath(folder);
        struct stat status {};
        // Both tests must pass. Mode 0555 & 0222 is 0, so a folder without a write bit is refused
        // even for root. Mode 0755 & 0222 is 0200, and faccessat then decides for the effective
        // user.
        return ::stat(path.c_str(), &status) == 0 && (status.st_mode & 0222) != 0 &&
               ::faccessat(AT_FDCWD, path.c_str(), W_OK, AT_EACCESS) == 0;
    } catch (const std::exception &) {
        return false;
    }
}

} // namespace

std::unique_ptr<EPSG_DB> EPSG_DB::NewReferenceDB(const std::string &path, const std::string &dataFolder) {
    return std::unique_ptr<EPSG_DB>(new EPSG_DB(EPSG_DBKind::Reference, path, dataFolder, true));
}

std::unique_ptr<EPSG_DB> EPSG_DB::NewUserDB(const std::string &path, const std::string &dataFolder, bool readOnly) {
    return std::unique_ptr<EPSG_DB>(new EPSG_DB(EPSG_DBKind::User, path, dataFolder, readOnly));
}

std::unique_ptr<EPSG_DB> EPSG_DB::NewWorkingDB(const std::string &dataFolder) {
    return std::unique_ptr<EPSG_DB>(new EPSG_DB(EPSG_DBKind::Working, {}, dataFolder, false));
}

EPSG_DB::EPSG_DB(EPSG_DBKind kind, const std::string &path, const std::string &dataFolder, bool readOnly)
    : kind_(kind), readOnly_(readOnly), filePath_(path.empty() ? path : Utils::ExpandFullPath(path)),
      dataFolder_(dataFolder) {
    switch (kind_) {
    case EPSG_DBKind::Reference:
        OpenReference();
        break;
    case EPSG_DBKind::User:
        OpenOrCreateFile();
        break;
    case EPSG_DBKind::Working:
        OpenInMemory();
        break;
    }
    // Without a connection GetSQLite gives null and RequireConnection throws. The statement cache
    // and the DAOs need one, so they aren't made.
    if (failed_) {
        connection_.reset();
        return;
    }
    statements_ = std::make_unique<StatementCache>(*connection_);
    for (int type = 0; type < EntityTypeCount; ++type) {
        daos_[type] = NewDAO(*this, static_cast<EntityType>(type));
    }
}

EPSG_DB::~EPSG_DB() {
    // Set first, so an observer that calls ClearCaches while it lets go of its entities sets off
    // no OnAllChanged.
    closing_ = true;
    ForEachObserver([](EPSG_DB_Observer &observer) { observer.OnClosing(); });
}

void EPSG_DB::OpenReference() {
    if (!Utils::FileExists(filePath_)) {
        SetError("Unable to find EPSG DB at: " + filePath_);
        return;
    }
    try {
        Connect(filePath_);
        // The file is only ever replaced as a whole, so its lock needn't be taken anew for each of the many small
        // reads.
        connection_->ExecuteScalar("pragma locking_mode = exclusive;");
        // SQLite also opens files that hold other tables. The handler below reports only the path,
        // not this text.
        if (!HasEntityTables(*connection_)) {
            throw DB::SQLiteException("the file has no EPSG tables");
        }
    } catch (const std::exception &) {
        SetError("error opening Reference EPSG DB at: " + filePath_);
    }
}

void EPSG_DB::OpenOrCreateFile() {
    if (!Utils::FolderExists(Utils::ExtractFileDir(filePath_))) {
        SetError("cannot create DB at: \n    " + filePath_ + "\nfolder does not exist");
        return;
    }
    try {
        Connect(filePath_);
        // SQLite writes its journal beside the file.
        readOnly_ = connection_->IsReadOnly() || !CanWriteFolder(Utils::ExtractFileDir(filePath_));
        // Only a writable file is migrated, and its model is read again because Connect read it
        // before the migration. A read-only file keeps its model and need only have the tables.
        if (!readOnly_) {
            BringToCurrentModel(*connection_);
            ReadDataModel();
        } else if (!HasEntityTables(*connection_)) {
            throw DB::SQLiteException("the file has no EPSG tables");
        }
    } catch (const std::exception &error) {
        SetError("error creating DB at " + filePath_ + " :\n\n" + error.what());
    }
}

void EPSG_DB::OpenInMemory() {
    try {
        Connect(":memory:");
        connection_->Execute("pragma synchronous = off;");
        connection_->ExecuteScalar("pragma journal_mode = memory;");
        BringToCurrentModel(*connection_);
        ReadDataModel();
    } catch (const std::exception &error) {
        SetError(std::string("error opening in-memory EPSG DB\n\n(") + error.what() + ")");
    }
}

void EPSG_DB::Connect(const std::string &path) {
    connection_ = std::make_unique<DB::SQLite>(path, IsReadOnly() ? DB::OpenMode::ReadOnly : DB::OpenMode::ReadWrite,
                                               DB::Links::Follow);
    // First, since all that follows may find the file locked by another program. Windows wait here, and try again
    // later.
    connection_->ExecuteScalar("pragma busy_timeout = 250;");
    connection_->Execute("pragma temp_store = memory;");
    connection_->Execute("pragma cache_size = 10000;");
    ReadDataModel();
    // The starting point for FollowOtherPrograms, which would otherwise compare with 0 and take
    // the first number it reads for a foreign change.
    dataVersion_ = ReadDataVersion();
    connection_->ExecuteScalar("pragma busy_timeout = 1000;"); // for what the user saves
}

// SQLite changes this number when another connection commits, not for commits of this one, so own
// writes don't look foreign.
int EPSG_DB::ReadDataVersion() { return connection_->ExecuteScalar("pragma data_version"); }

void EPSG_DB::ReadDataModel() {
    const int version = connection_->ExecuteScalar("pragma user_version");
    // A new file has user_version 0 and so counts as V9 when Connect reads it; 10 gives V10, 11
    // and above V11.
    dataModel_ = version < 10 ? EPSG_DataModel::V9 : version == 10 ? EPSG_DataModel::V10 : EPSG_DataModel::V11;
}

void EPSG_DB::SetError(std::string text) {
    failed_ = true;
    errorText_ = std::move(text);
}

bool EPSG_DB::HasFailed() const { return failed_; }

std::string EPSG_DB::GetErrorText() const { return errorText_; }

std::string EPSG_DB::GetRecentCodesPath() const {
    const std::string folder = Utils::ExtractFileDir(filePath_);
    const bool isBesideFile = !filePath_.empty() && CanWriteFolder(folder);
    return Utils::CombinePath(isBesideFile ? folder : Utils::GetDataFolder(), "recent_codes.ini");
}

std::string EPSG_DB::GetV9BackupPath() const { return V9BackupPath(filePath_); }

DBVersion EPSG_DB::GetDBVersion() {
    DBVersion version;
    if (IsUser()) {
        version.version = "USER";
    } else if (IsInMemory()) {
        version.version = "WORKING";
    } else if (connection_ && HasTable(*connection_, "epsg_versionhistory")) {
        if (const auto row = connection_->Query("select version_number, version_date from epsg_versionhistory "
                                                "order by version_history_code desc limit 1")) {
            version = {row->GetString(0), row->GetDate(1), "EPSG"};
        }
    }
    return version;
}

App::DateTime EPSG_DB::GetVersionDate(std::string_view version) {
    if (connection_ && HasTable(*connection_, "epsg_versionhistory")) {
        DB::SQLiteQuery query =
            connection_->Prepare("select version_date from epsg_versionhistory where version_number = ?");
        query.Bind(version);
        if (const auto row = connection_->QueryPrepared(query)) {
            return row->GetDate(0);
        }
    }
    return EPSGVersionDate(version);
}

bool EPSG_DB::IsSameDatabase(const EPSG_DB &other) const {
    // Working databases have an empty path, so comparing paths would make two of them equal. They
    // are the same only when they are one object.
    return IsInMemory() || other.IsInMemory() ? this == &other : filePath_ == other.filePath_;
}

EPSG_DAO *EPSG_DB::GetDAO(EntityType type) {
    const auto index = static_cast<std::size_t>(type);
    return index < daos_.size() ? daos_[index].get() : nullptr;
}

EPSG_DAO &EPSG_DB::RequireDAO(EntityType type) {
    RequireConnection();
    return *GetDAO(type);
}

DB::SQLite &EPSG_DB::RequireConnection() {
    if (!connection_) {
        throw DB::SQLiteException("could not open database");
    }
    return *connection_;
}

void EPSG_DB::ClearCaches() {
    for (const auto &dao : daos_) {
        if (dao) {
            dao->ClearCache();
        }
    }
    if (!closing_) {
        NotifyAllChanged();
    }
}

void EPSG_DB::FollowOtherPrograms() {
    int version = dataVersion_;
    try {
        version = ReadDataVersion();
    } catch (const DB::SQLiteException &) { // locked: what is read or written next says so
    }
    // With 3 stored and 5 read, exchange stores 5 and returns 3, which differs, so the caches are
    // cleared. After a failed read both numbers are equal and nothing happens.
    if (std::exchange(dataVersion_, version) != version) {
        ClearCaches();
    }
}

void EPSG_DB::EnableCaching() {
    for (const auto &dao : daos_) {
        if (dao) {
            dao->EnableCache();
        }
    }
}

void EPSG_DB::DisableCaching() {
    for (const auto &dao : daos_) {
        if (dao) {
            dao->DisableCache();
        }
    }
}

void EPSG_DB::AddObserver(EPSG_DB_Observer &observer) { observers_.push_back(&observer); }

void EPSG_DB::RemoveObserver(EPSG_DB_Observer &observer) { std::erase(observers_, &observer); }

/// A notice may make observers come and go.
template <class Call> void EPSG_DB::ForEachObserver(const Call &call) {
    // Works on a copy, since a call may add or remove observers and so invalidate iterators into
    // observers_. New ones wait for the next notice.
    const std::vector<EPSG_DB_Observer *> observers = observers_;
    for (EPSG_DB_Observer *observer : observers) {
        // An observer removed by an earlier call of this round may be destroyed already, so its
        // pointer is looked up before use.
        if (std::find(observers_.begin(), observers_.end(), observer) != observers_.end()) {
            call(*observer);
        }
    }
}

void EPSG_DB::NotifyChanged(EntityType type) {
    if (transactionDepth_ == 0) {
        ForEachObserver([type](EPSG_DB_Observer &observer) { observer.OnEntityTypeChanged(type); });
    } else if (changedTypes_.size() < MaxHeldTypes) {
        // The set merges repeated saves of one kind into one notice. With four kinds held, a fifth
        // sets allChanged_ instead.
        changedTypes_.insert(type);
    } else {
        allChanged_ = true;
    }
}

void EPSG_DB::NotifyAllChanged() {
    if (transactionDepth_ > 0) {
        allChanged_ = true;
    } else {
        ForEachObserver([](EPSG_DB_Observer &observer) { observer.OnAllChanged(); });
    }
}

void EPSG_DB::SendHeldNotices() {
    // Both fields are emptied before observers run, as these may cause new notices. The depth must
    // be 0 here, or the notices would only be held again.
    const std::set<EntityType> changedTypes = std::exchange(changedTypes_, {});
    if (std::exchange(allChanged_, false)) {
        NotifyAllChanged();
        return;
    }
    for (const EntityType type : changedTypes) {
        NotifyChanged(type);
    }
}

void EPSG_DB::AfterRollback() {
    // After an inner rollback the notices of the outer part go too, but at a depth above 0
    // ClearCaches sets allChanged_, so the outer end still tells of everything.
    changedTypes_.clear();
    allChanged_ = false;
    ClearCaches();
}

void EPSG_DB::BeginTransaction() {
    if (transactionDepth_ == 0) {
        RequireConnection().BeginTransaction();
    }
    ++transactionDepth_;
}

void EPSG_DB::EndTransaction(bool force) {
    // With guardedDepth_ 1 and two pairs begun inside, the depth is 3. A plain end gives 2, a
    // forced one 1, and further ends leave it at 1, so the EPSG_Transaction stays open.
    if (force) {
        transactionDepth_ = guardedDepth_;
    } else if (transactionDepth_ > guardedDepth_) {
        --transactionDepth_;
    }
    if (transactionDepth_ > 0) {
        return;
    }
    try {
        RequireConnection().EndTransaction();
    } catch (...) {
        AfterRollback();
        throw;
    }
    SendHeldNotices();
}

EPSG_Transaction::EPSG_Transaction(EPSG_DB &database)
    : database_(database), transaction_(std::make_unique<DB::Transaction>(database.RequireConnection())),
      outerDepth_(database.transactionDepth_), outerGuardedDepth_(database.guardedDepth_) {
    // The DB transaction starts first, in the initialiser list, so the counters are untouched if
    // that throws. Inside one BeginTransaction, 1 and 0 are saved and both counters become 2.
    database_.guardedDepth_ = ++database_.transactionDepth_;
}

void EPSG_Transaction::Leave() {
    open_ = false;
    // Restoring the saved values, rather than counting down, also drops pairs that were begun
    // inside and not ended.
    database_.transactionDepth_ = outerDepth_;
    database_.guardedDepth_ = outerGuardedDepth_;
}

void EPSG_Transaction::Commit() {
    // If this throws, open_ is still true and the destructor takes the changes back.
    transaction_->Commit();
    Leave();
    if (outerDepth_ == 0) {
        database_.SendHeldNotices();
    }
}

EPSG_Transaction::~EPSG_Transaction() {
    if (!open_) {
        return;
    }
    // The rows must be back and the depth restored before AfterRollback, since observers may read
    // at once. An exception that left the destructor would end the program, hence the handler.
    transaction_.reset();
    Leave();
    try {
        database_.AfterRollback();
    } catch (const std::exception &) {
        // An observer could not read anew. The error that led here is the one to tell.
    }
}

} // namespace Domain::EPSG
