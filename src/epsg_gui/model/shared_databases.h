#pragma once

#include "epsg_gui/model/epsg_names.h"

#include <array>
#include <memory>
#include <string>
#include <string_view>

namespace Domain::EPSG {
class EPSG_ModuleData;
}

namespace Gui {

inline constexpr std::array DatabaseKinds = {EPSGDatabaseKind::Reference, EPSGDatabaseKind::User,
                                             EPSGDatabaseKind::Working};

/// "EPSG DB", "User DB" or "Working DB".
std::string DatabaseCaption(EPSGDatabaseKind kind);

/// The three databases that a window offers, each of which may be null. For handing over: who keeps one, watches it.
struct DatabaseSet {
    EPSG_DB *reference = nullptr;
    EPSG_DB *user = nullptr;
    EPSG_DB *working = nullptr;
    std::string referenceError = {}; ///< why it didn't open
    std::string userError = {};      ///< why it didn't open

    EPSG_DB *Get(EPSGDatabaseKind kind) const;
    /// Why the database isn't there, for the hint of its grey button.
    std::string GetReasonMissing(EPSGDatabaseKind kind) const;
};

/// The reference and the user database of a databases folder, open once for all windows, so that what one of them
/// changes the others hear of. They close when the last holder lets go. UI thread only.
class SharedDatabases {
  public:
    /// A database that didn't open before is tried again, and the user's is read anew if another program changed it.
    /// The user's is made when it is missing, with its base tables, and left out while another program has locked it
    /// even against reading.
    static std::shared_ptr<SharedDatabases> Open(const std::string &databasesFolder);
    ~SharedDatabases();

    DatabaseSet With(EPSG_DB *working);
    /// Looks anew while it is so.
    bool IsUserDbLocked();
    /// A module over these two and the working database, which may be null and is taken as it is. Nothing is loaded.
    std::unique_ptr<EPSG::EPSG_ModuleData> NewModuleData(EPSG_DB *working) const;

  private:
    explicit SharedDatabases(const std::string &databasesFolder);
    void OpenMissing();
    void OpenUserDb();
    bool FindLock() const;

    std::unique_ptr<EPSG::EPSG_ModuleData> module_;
    std::string referenceError_;
    std::string userError_;
    bool isUserDbLocked_ = false;
};

} // namespace Gui
