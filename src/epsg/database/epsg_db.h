#pragma once

#include "epsg/database/epsg_dao.h"
#include "epsg/domain_summaries.h"
#include "project/db_version.h"

#include <array>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace DB {
class Transaction;
}

namespace Domain::EPSG {

class StatementCache;

using EPSG_DBKind = Domain::EPSGDatabaseKind;

/// The layout of the tables. Data model 9 has areas, later ones extents, scopes and usages. Every writable database is
/// brought to 11 when it opens.
enum class EPSG_DataModel { V9 = 0, V10 = 1, V11 = 2 };

/// Hears what changes in a database, on the thread that changes it. Inside a transaction the notices wait for its end.
class EPSG_DB_Observer {
  public:
    /// Entities of this kind were saved or deleted.
    virtual void OnEntityTypeChanged(EntityType type) = 0;
    /// Anything may have changed, and the caches were cleared: ask for entities again.
    virtual void OnAllChanged() = 0;
    /// The database and all its entities are about to go.
    virtual void OnClosing() = 0;

  protected:
    ~EPSG_DB_Observer() = default;
};

/// One open EPSG database, for one thread: the published dataset, the user's own definitions, or a working database in
/// memory. Its entities point at one another, never into another database.
///
///     auto db = EPSG_DB::NewReferenceDB(ReferenceDbPath(folder), folder);
///     if (!db->HasFailed())
///         if (const CoordRefSys *crs = db->DAO<CoordRefSys>().GetByCode(2154)) ...
class EPSG_DB {
  public:
    /// Opening never raises; ask `HasFailed`. The data folder holds the databases and the grid files.
    static std::unique_ptr<EPSG_DB> NewReferenceDB(const std::string &path, const std::string &dataFolder);
    /// Creates a missing file and migrates an old one, unless it opens read-only. A file is read-only, whatever was
    /// asked, when it or its folder is write-protected.
    static std::unique_ptr<EPSG_DB> NewUserDB(const std::string &path, const std::string &dataFolder, bool readOnly);
    /// Holds the schema and no rows, see `EPSG_DB_Populator`.
    static std::unique_ptr<EPSG_DB> NewWorkingDB(const std::string &dataFolder);
    ~EPSG_DB();
    EPSG_DB(const EPSG_DB &) = delete;
    EPSG_DB &operator=(const EPSG_DB &) = delete;

    bool HasFailed() const;
    std::string GetErrorText() const;

    EPSG_DBKind GetKind() const { return kind_; }
    bool IsReference() const { return kind_ == EPSG_DBKind::Reference; }
    bool IsUser() const { return kind_ == EPSG_DBKind::User; }
    bool IsInMemory() const { return kind_ == EPSG_DBKind::Working; }
    bool IsReadOnly() const { return IsReference() || readOnly_; }
    bool IsWritable() const { return !IsReadOnly(); }
    /// Absolute; empty for a working database.
    const std::string &GetFilePath() const { return filePath_; }
    const std::string &GetDataFolder() const { return dataFolder_; }
    /// "recent_codes.ini" beside the file, or in the user's data folder when the database has no file or its folder
    /// can't be written.
    std::string GetRecentCodesPath() const;
    /// Where a migration from data model 9 leaves the old file; a number follows when that exists already.
    std::string GetV9BackupPath() const;
    EPSG_DataModel GetDataModel() const { return dataModel_; }
    bool IsDataModelV10OrLater() const { return dataModel_ != EPSG_DataModel::V9; }
    DBVersion GetDBVersion();
    /// When a version of the dataset was published: by the database's own history, else by `EPSGVersionDate`.
    App::DateTime GetVersionDate(std::string_view version);
    bool IsSameDatabase(const EPSG_DB &other) const;
    bool IsDifferentDatabase(const EPSG_DB &other) const { return !IsSameDatabase(other); }

    /// Null when opening failed.
    DB::SQLite *GetSQLite() { return connection_.get(); }
    /// Table access of a kind known at run time; null when opening failed.
    EPSG_DAO *GetDAO(EntityType type);
    /// Typed table access. Raises `DB::SQLiteException` when opening failed.
    template <class T> typename DAOOf<T>::Type &DAO() {
        return static_cast<typename DAOOf<T>::Type &>(RequireDAO(T::Type));
    }

    /// Afterwards entities are read anew, and observers are told so.
    void ClearCaches();
    /// The same, if another program has written to the file since the last time.
    void FollowOtherPrograms();
    void EnableCaching();
    void DisableCaching();

    /// New code brackets its changes with `EPSG_Transaction`. A forced end ends all pairs inside the innermost of
    /// those.
    void BeginTransaction();
    void EndTransaction(bool force = false);

    /// Observers aren't owned and must outlive their registration.
    void AddObserver(EPSG_DB_Observer &observer);
    void RemoveObserver(EPSG_DB_Observer &observer);
    void NotifyChanged(EntityType type);
    void NotifyAllChanged();

    /// Why a write was refused, for people; the first reason since the last call, empty for none.
    std::string TakeWriteError() { return std::exchange(writeError_, {}); }

    /// Adds the prime meridian 8901 when it is missing.
    void EnsureGreenwich();
    /// Adds what is missing of WGS 84 and gives its geographic CRS, 4326 or 4979; null when it couldn't be stored.
    CoordRefSys *EnsureWGS84Definitions(bool threeD);

  private:
    friend class EPSG_DAO;
    friend class EPSG_Transaction;
    EPSG_DB(EPSG_DBKind kind, const std::string &path, const std::string &dataFolder, bool readOnly);
    void OpenReference();
    void OpenOrCreateFile();
    void OpenInMemory();
    void Connect(const std::string &path);
    void ReadDataModel();
    int ReadDataVersion();
    void SetError(std::string text);
    DB::SQLite &RequireConnection();
    EPSG_DAO &RequireDAO(EntityType type);
    template <class Call> void ForEachObserver(const Call &call);
    void SendHeldNotices();
    void AfterRollback();

    EPSG_DBKind kind_;
    bool readOnly_;
    std::string filePath_;
    std::string dataFolder_;
    std::unique_ptr<DB::SQLite> connection_;
    std::unique_ptr<StatementCache> statements_; ///< these two are gone before the connection
    std::array<std::unique_ptr<EPSG_DAO>, EntityTypeCount> daos_;
    bool failed_ = false;
    std::string errorText_;
    std::string writeError_;
    int dataVersion_ = 0; ///< changes with what other programs write
    EPSG_DataModel dataModel_ = EPSG_DataModel::V11;
    std::vector<EPSG_DB_Observer *> observers_;
    int transactionDepth_ = 0;
    int guardedDepth_ = 0;              ///< of the innermost `EPSG_Transaction`; `EndTransaction` never ends that
    std::set<EntityType> changedTypes_; ///< waiting for the end of the transaction
    bool allChanged_ = false;           ///< likewise
    bool closing_ = false;
};

/// Changes that belong together: without `Commit` the destructor takes them back, clears the caches and tells the
/// observers. An inner one takes back its own part only.
///
///     EPSG_Transaction transaction(db);
///     db.DAO<Datum>().Add(std::move(datum));
///     db.DAO<CoordRefSys>().Add(std::move(crs));
///     transaction.Commit();
class EPSG_Transaction {
  public:
    explicit EPSG_Transaction(EPSG_DB &database);
    ~EPSG_Transaction();
    EPSG_Transaction(const EPSG_Transaction &) = delete;
    EPSG_Transaction &operator=(const EPSG_Transaction &) = delete;
    /// The outermost one writes the changes and sends the notices.
    void Commit();

  private:
    void Leave();

    EPSG_DB &database_;
    std::unique_ptr<DB::Transaction> transaction_;
    int outerDepth_;
    int outerGuardedDepth_;
    bool open_ = true;
};

} // namespace Domain::EPSG
