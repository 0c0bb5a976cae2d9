/*
 * Keeps one module per databases folder, through which windows reach the same reference and user
 * database. Open finds or makes it and calls OpenMissing, which opens what isn't open yet and
 * notes why something failed. With hands out the pointers and these reasons as a DatabaseSet, and
 * NewModuleData makes a separate module over the shared databases. A locked user database is
 * looked at again with each With or IsUserDbLocked until it is free.
 */
#include "epsg_gui/model/shared_databases.h"

#include "epsg/epsg_module_data.h"
#include "epsg/epsg_paths.h"
#include "foundation/files/paths.h"
#include "foundation/sqlite/sqlite.h"

#include <map>

namespace Gui {

std::string DatabaseCaption(EPSGDatabaseKind kind) {
    return kind == EPSGDatabaseKind::Reference ? "EPSG DB" : std::string(Domain::EPSGDatabaseKindName(kind)) + " DB";
}

EPSG_DB *DatabaseSet::Get(EPSGDatabaseKind kind) const {
    switch (kind) {
    case EPSGDatabaseKind::Reference:
        return reference;
    case EPSGDatabaseKind::User:
        return user;
    case EPSGDatabaseKind::Working:
        return working;
    }
    return nullptr;
}

std::string DatabaseSet::GetReasonMissing(EPSGDatabaseKind kind) const {
    if (kind == EPSGDatabaseKind::Working) {
        return "The Working DB holds the definitions of the first selected file, and there is none.";
    }
    const std::string &error = kind == EPSGDatabaseKind::Reference ? referenceError : userError;
    return error.empty() ? "The " + DatabaseCaption(kind) + " isn't open." : error;
}

std::shared_ptr<SharedDatabases> SharedDatabases::Open(const std::string &databasesFolder) {
    static std::map<std::string, std::weak_ptr<SharedDatabases>> open;
    // Spellings of a folder that expand to the same path share one object. The weak pointer
    // doesn't keep it alive: after the last holder is gone, lock gives null and a new one is made.
    std::weak_ptr<SharedDatabases> &known = open[Utils::ExpandFullPath(Utils::CombinePath(databasesFolder, "EPSG"))];
    std::shared_ptr<SharedDatabases> databases = known.lock();
    if (!databases) {
        databases.reset(new SharedDatabases(databasesFolder));
        known = databases;
    }
    databases->OpenMissing();
    return databases;
}

SharedDatabases::SharedDatabases(const std::string &databasesFolder)
    : module_(std::make_unique<EPSG::EPSG_ModuleData>(0, databasesFolder)) {}

SharedDatabases::~SharedDatabases() = default;

void SharedDatabases::OpenMissing() {
    if (!module_->GetReferenceDb()) {
        // Errors of an earlier try are cleared first, so that the text noted below tells of this
        // one.
        module_->ClearErrors();
        module_->OpenReferenceDb();
        referenceError_ = module_->GetErrorText();
    }
    isUserDbLocked_ = FindLock();
    if (isUserDbLocked_) {
        userError_ = "Another program has locked the User DB.";
    } else {
        OpenUserDb();
    }
}

/// Windows wait here, and ask whenever another file is chosen: only the first look waits for the other program.
bool SharedDatabases::FindLock() const {
    constexpr int MillisecondsToWait = 150;
    try {
        // isUserDbLocked_ still holds the result of the last look here, as OpenMissing stores the
        // new one after the return.
        return ::DB::IsLocked(EPSG::UserDbPath(module_->GetDataFolder()), isUserDbLocked_ ? 0 : MillisecondsToWait);
    } catch (const std::exception &) { // opening it gives the reason
        return false;
    }
}

void SharedDatabases::OpenUserDb() {
    userError_.clear();
    if (module_->GetUserDb()) {
        module_->GetUserDb()->FollowOtherPrograms();
        return;
    }
    module_->ClearErrors();
    module_->OpenUserDb(false);
    userError_ = module_->GetErrorText();
}

bool SharedDatabases::IsUserDbLocked() {
    if (isUserDbLocked_) {
        OpenMissing();
    }
    return isUserDbLocked_;
}

DatabaseSet SharedDatabases::With(EPSG_DB *working) {
    // IsUserDbLocked comes before the pointer and the error texts are read, since it may open the
    // database and change both.
    EPSG_DB *const user = IsUserDbLocked() ? nullptr : module_->GetUserDb();
    return {module_->GetReferenceDb(), user, working, referenceError_, userError_};
}

std::unique_ptr<EPSG::EPSG_ModuleData> SharedDatabases::NewModuleData(EPSG_DB *working) const {
    auto module = std::make_unique<EPSG::EPSG_ModuleData>(0, module_->GetDataFolder());
    module->DisablePopulate();
    module->ShareDatabasesOf(*module_);
    if (working) {
        module->OpenWorkingDb(working);
    }
    return module;
}

} // namespace Gui
