/*
 * Runs changes to a database so that they succeed or vanish as a whole, and copies entities from
 * one database to another. Change wraps the work of an operation in a transaction; references are
 * resolved along the way, which may copy an entity through an Importer and lengthen log_. Failures
 * travel as false or as code 0, and Fail stores the text that goes with false.
 */
#include "epsg/manager/crs_manager.h"

#include "epsg/database/epsg_db.h"
#include "epsg/manager/importer.h"

namespace Domain::EPSG {

bool CRSManager::Fail(std::string message) {
    errorText_ = std::move(message);
    return false;
}

bool CRSManager::Change(EPSG_DB &database, const std::function<bool()> &changes) {
    const std::size_t logSize = log_.size();
    database.TakeWriteError(); // of earlier writes
    try {
        EPSG_Transaction transaction(database);
        if (changes()) {
            transaction.Commit();
            return true;
        }
    } catch (...) {
        log_.resize(logSize);
        throw;
    }
    // The transaction went out of scope uncommitted at the end of the try block, so the log drops
    // the entries of the undone changes: with 5 entries before and 2 added, it returns to 5.
    log_.resize(logSize);
    if (const std::string reason = database.TakeWriteError(); !reason.empty()) {
        errorText_ += "\n\n" + reason;
    }
    return false;
}

bool CRSManager::ResolveReference(EPSG_DB &database, const EntitySource &source, EntityType type, int &code) {
    // Code 0 means that nothing is referred to, and within one database the code is already right.
    // Neither needs a copy, and a source without a database is taken to mean this one.
    if (source.code == 0 || !source.database || source.database->IsSameDatabase(database)) {
        code = source.code;
        return true;
    }
    Importer importer(*source.database, database);
    code = importer.Import(source.code, type);
    log_.insert(log_.end(), importer.GetLog().begin(), importer.GetLog().end());
    return code != 0 ||
           Fail("unable to import " + std::string(EntityTypeName(type)) + " " + std::to_string(source.code));
}

bool CRSManager::AddUsage(EPSG_DB &database, const Entity &object, const EntitySource &extent,
                          const std::string &scopeText) {
    auto scope = std::make_unique<Scope>();
    scope->name = scopeText;
    auto usage = std::make_unique<Usage>();
    usage->objectTableName = database.GetDAO(object.GetEntityType())->GetTableInfo().table;
    usage->objectCode = object.GetCode();
    if (!ResolveReference(database, extent, EntityType::Extent, usage->extentCode)) {
        return false;
    }
    const Scope *added = database.DAO<Scope>().Add(std::move(scope));
    if (!added) {
        return Fail("unable to save scope to database");
    }
    // The scope was moved into the DAO, so its code is read from the entity that Add returned.
    usage->scopeCode = added->code;
    return database.DAO<Usage>().Add(std::move(usage)) || Fail("unable to save usage to database");
}

int CRSManager::ImportEntity(EPSG_DB &source, EPSG_DB &target, EntityType type, int code) {
    Importer importer(source, target);
    const int targetCode = importer.ImportWithHistory(code, type, log_);
    log_.insert(log_.end(), importer.GetLog().begin(), importer.GetLog().end());
    return targetCode;
}

int CRSManager::ImportFromSource(EPSGDatabaseKind sourceKind, EntityType type, int code, EPSG_DB &reference,
                                 EPSG_DB &user, EPSG_DB &target) {
    switch (sourceKind) {
    case EPSGDatabaseKind::Reference:
        return ImportEntity(reference, target, type, code);
    case EPSGDatabaseKind::User:
        return ImportEntity(user, target, type, code);
    case EPSGDatabaseKind::Working: {
        // Nothing is copied here, since the working database is the target itself; a code that it
        // lacks gives 0.
        EPSG_DAO *dao = target.GetDAO(type);
        return dao && dao->Exists(code) ? code : 0;
    }
    }
    return 0;
}

} // namespace Domain::EPSG
