/*
 * Carries out the editors' changes to stored records: saving, adding, copying and deleting. The
 * first three hand their steps to Change, which runs them in one transaction and turns a refused
 * write or an SQLite exception into a result with code 0 and a reason. Deleting looks for
 * dependents first and leaves the work to a CRSManager. Extent and scope live in a usage record
 * beside the entity, so saving and copying write that as well.
 */
#include "epsg_gui/model/record_changes.h"

#include "epsg/database/epsg_db.h"
#include "epsg/database/stored_entity.h"
#include "epsg_gui/model/deletion_texts.h"
#include "foundation/sqlite/sqlite.h"

using namespace Domain::EPSG;

namespace Gui {

namespace {

/// The changes give the record's code, or 0 when a write was refused.
RecordResult Change(EPSG_DB &database, const std::function<int()> &changes) {
    try {
        // An error left from earlier work is taken out first, so that the reason given below
        // belongs to these changes.
        database.TakeWriteError();
        EPSG_Transaction transaction(database);
        const int code = changes();
        // Returning before Commit gives up the whole transaction, including the steps that
        // succeeded.
        if (code == 0) {
            return {0, database.TakeWriteError()};
        }
        transaction.Commit();
        return {code};
    } catch (const DB::SQLiteException &error) {
        return {0, error.Reason.empty() ? error.what() : error.Reason};
    }
}

Usage UsageOf(EPSG_DB &database, EntityType type, int code) {
    auto &usages = database.DAO<Usage>();
    return type == EntityType::CoordRefSys ? usages.GetCRSUsage(code)
           : type == EntityType::Datum     ? usages.GetDatumUsage(code)
                                           : usages.GetCoordOpUsage(code);
}

bool SaveUsage(EPSG_DB &database, const RecordDraft &draft) {
    if (!draft.extentCode && !draft.scopeText) {
        return true;
    }
    // Starting from the stored usage keeps the half that the draft leaves open: with a new extent
    // alone, the scope code stays.
    Usage usage = UsageOf(database, draft.entity->GetEntityType(), draft.entity->GetCode());
    usage.extentCode = draft.extentCode.value_or(usage.extentCode);
    if (draft.scopeText) {
        auto scope = std::make_unique<Scope>();
        scope->name = *draft.scopeText;
        const Scope *added = database.DAO<Scope>().Add(std::move(scope));
        if (!added) {
            return false;
        }
        usage.scopeCode = added->code;
    }
    return database.DAO<Usage>().Save(usage);
}

bool CopyUsage(EPSG_DB &database, const EPSG_DAO &dao, int code, int copyCode) {
    const Usage *usage = database.DAO<Usage>().FindObjectUsage(dao.GetTableInfo().table, code);
    if (!usage) {
        return true;
    }
    // The copy's own usage is the base and gets just the two codes, so both records end up sharing
    // one scope row.
    Usage copy = UsageOf(database, dao.GetEntityType(), copyCode);
    copy.extentCode = usage->extentCode;
    copy.scopeCode = usage->scopeCode;
    return database.DAO<Usage>().Save(copy);
}

bool CopyMembers(EPSG_DB &database, int code, int copyCode) {
    auto &members = database.DAO<DatumEnsembleMember>();
    for (const DatumEnsembleMember *member : members.GetMembers(code)) {
        DatumEnsembleMember copy = *member;
        copy.ensembleCode = copyCode;
        if (!members.Save(copy)) {
            return false;
        }
    }
    return true;
}

} // namespace

RecordResult SaveRecord(EPSG_DB &database, RecordDraft &draft) {
    Entity &entity = *draft.entity;
    entity.ClearErrors();
    return Change(database, [&] {
        const bool saved = database.GetDAO(entity.GetEntityType())->SaveEntity(entity) && SaveUsage(database, draft);
        return saved ? entity.GetCode() : 0;
    });
}

RecordResult NewRecordLike(EPSG_DB &database, EntityType type, int code) {
    return Change(database, [&] {
        EPSG_DAO &dao = *database.GetDAO(type);
        std::unique_ptr<Entity> entity = dao.NewEntity();
        // Null for an unknown code as well as for a kind other than an operation; the new entity
        // then keeps the type it was made with.
        if (const auto *model = dynamic_cast<const CoordOp *>(dao.GetEntity(code))) {
            static_cast<CoordOp &>(*entity).type = model->type;
        }
        const Entity *added = dao.AddEntity(std::move(entity));
        return added ? added->GetCode() : 0;
    });
}

RecordResult CopyRecord(EPSG_DB &database, EntityType type, int code) {
    return Change(database, [&] {
        EPSG_DAO &dao = *database.GetDAO(type);
        const std::unique_ptr<Entity> copy = ReadStoredEntity(database, type, code);
        const int copyCode = dao.NextUserCode();
        if (!copy || copyCode == 0) {
            return 0;
        }
        // The copy takes the source and date of a new record, while the rest of the original's
        // metadata stays.
        const EntityMetaData fresh;
        copy->SetCode(copyCode);
        copy->metaData.dataSource = fresh.dataSource;
        copy->metaData.revisionDate = fresh.revisionDate;
        copy->ClearErrors();
        // The entity goes first, and each later step runs just when the one before it succeeded. A
        // failure gives 0, and Change then drops the entity too.
        const bool copied = dao.SaveEntity(*copy) &&
                            (type != EntityType::Datum || CopyMembers(database, code, copyCode)) &&
                            CopyUsage(database, dao, code, copyCode);
        return copied ? copyCode : 0;
    });
}

RecordResult DeleteRecord(EPSG_DB &database, EntityType type, int code) {
    if (std::vector<UsageSummary> users; CRSManager::FindDependents(database, type, code, users)) {
        return {0, "It is still used by the following:\n\n" + UsageLines(users)};
    }
    CRSManager manager;
    return manager.DeleteEntity(database, type, code) ? RecordResult{code} : RecordResult{0, manager.GetErrorText()};
}

} // namespace Gui
