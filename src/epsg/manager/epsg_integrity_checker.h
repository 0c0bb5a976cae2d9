#pragma once

#include "epsg/database/epsg_db.h"
#include "epsg/history/epsg_value_checker.h"

#include <optional>
#include <string>
#include <unordered_set>
#include <vector>

namespace Domain::EPSG {

/// Compares the CRSs and coordinate operations of a database with the reference database. An entity with a code of the
/// dataset must agree with the entity of that code; a user's own must be complete. What is empty on either side is no
/// difference. A working database comes from a file: its values are held to the dataset's version that the file names.
///
/// Every entity that was checked keeps its status and messages, and can ask this checker to copy it again from the
/// reference database. `GetFindings` has the messages of all as lines for a report.
class EPSG_IntegrityChecker final : public EntityObserver {
  public:
    /// Either may be null, or close while the checker lives: then it checks nothing.
    EPSG_IntegrityChecker(EPSG_DB *reference, EPSG_DB *checked)
        : reference_(reference, nullptr), checked_(checked, this) {}
    ~EPSG_IntegrityChecker();
    EPSG_IntegrityChecker(const EPSG_IntegrityChecker &) = delete;
    EPSG_IntegrityChecker &operator=(const EPSG_IntegrityChecker &) = delete;

    bool IsValid() const { return reference_.IsUsable() && checked_.IsUsable(); }
    /// Starts with empty findings. A CRS is as good as the worst of its parts. From now on all is checked again
    /// whenever the checked database changes.
    void CheckAll();
    /// With its datum, coordinate system and their parts; null is skipped, as in the next.
    void CheckCRS(CoordRefSys *crs);
    /// With its method.
    void CheckTransformation(CoordOp *operation);

    bool HasFindings() const { return !findings_.empty(); }
    const std::vector<std::string> &GetFindings() const { return findings_; }
    void ClearFindings() { findings_.clear(); }

    void ReloadEntity(Entity &entity) override;

  private:
    /// A database that may close.
    class WatchedDatabase final : public EPSG_DB_Observer {
      public:
        /// The checker, which may be null, follows its changes.
        WatchedDatabase(EPSG_DB *database, EPSG_IntegrityChecker *checker);
        ~WatchedDatabase();
        WatchedDatabase(const WatchedDatabase &) = delete;
        WatchedDatabase &operator=(const WatchedDatabase &) = delete;

        bool IsOpen() const { return database_ != nullptr; }
        bool IsUsable() const { return database_ && !database_->HasFailed(); }
        EPSG_DB &operator*() const { return *database_; }
        EPSG_DB *operator->() const { return database_; }

        void OnEntityTypeChanged(EntityType) override { OnAllChanged(); }
        void OnAllChanged() override;
        void OnClosing() override { database_ = nullptr; }

      private:
        EPSG_DB *database_;
        EPSG_IntegrityChecker *checker_;
    };

    /// Appends a line for each message of the entity.
    template <class T> void CheckEntity(T *entity, std::vector<std::string> &lines);
    void CheckTargetUnit(const UOM *unit, std::vector<std::string> &lines);
    /// False without lines.
    bool AddFindings(const Entity &entity, std::string_view kind, const std::vector<std::string> &lines);

    WatchedDatabase reference_;
    WatchedDatabase checked_;
    std::optional<EPSG_ValueChecker> history_; ///< once needed, for a working database alone
    bool checksAll_ = false;
    std::unordered_set<Entity *> checkedEntities_; ///< they point here
    std::vector<std::string> findings_;
};

} // namespace Domain::EPSG
