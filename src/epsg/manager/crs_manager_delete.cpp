/*
 * Deletes entities that nothing else refers to, and finds out what does refer to them.
 * FindDependents turns an entity type into queries on the columns that can hold its code;
 * DeleteEntity refuses when they give rows, and the search for exclusive parts accepts a part when
 * the sole row is its owner. A CRS takes its operations along, so these are checked for other
 * users first and deleted before it. The searches read the current state of the database, so
 * DeleteEntities can repeat them in rounds while entities disappear.
 */
#include "epsg/database/epsg_db.h"
#include "epsg/manager/crs_manager.h"

#include <algorithm>
#include <set>

/// Deleting entities, and the searches for what uses them and for what only they use.
namespace Domain::EPSG {

namespace {

std::string NameForMessage(EntityType type, int code) {
    return std::string(EntityTypeName(type)) + " code " + std::to_string(code);
}

std::string StillUsedMessage(EntityType type, int code, const std::vector<UsageSummary> &dependents) {
    std::string message =
        NameForMessage(type, code) + " cannot be deleted because it is still used by the following:\n\n";
    for (const UsageSummary &dependent : dependents) {
        message += CRSManager::UsageSummaryText(dependent) + "\n\n";
    }
    return message;
}

/// Appends the rows of a kind that the filter finds, by code.
void AddDependents(EPSG_DB &database, EntityType type, const Filter &filter, std::vector<UsageSummary> &dependents) {
    std::vector<EntitySummary> found;
    database.GetDAO(type)->GetSummaryList(found, filter);
    for (EntitySummary &summary : found) {
        dependents.push_back({std::move(summary), type});
    }
}

void AddDependentsByColumn(EPSG_DB &database, EntityType type, std::string_view column, int code,
                           std::vector<UsageSummary> &dependents) {
    AddDependents(database, type, FilterFieldByCode(column, code), dependents);
}

void AddConcatenatedUsers(EPSG_DB &database, int code, std::vector<UsageSummary> &dependents) {
    const Filter hasStep("coord_op_code in (select concat_operation_code from epsg_coordoperationpath "
                         "where single_operation_code = " +
                         std::to_string(code) + ")");
    AddDependents(database, EntityType::CoordOp,
                  CombinedFilter(SimpleFilter(CannedFilter::ConcatenatedOperations), hasStep), dependents);
}

/// An ensemble would lose the ellipsoid of its first member.
void AddEnsembles(EPSG_DB &database, int code, std::vector<UsageSummary> &dependents) {
    const Filter hasMember(
        "datum_code in (select datum_ensemble_code from epsg_datumensemblemember where datum_code = " +
        std::to_string(code) + ")");
    AddDependents(database, EntityType::Datum, hasMember, dependents);
}

// An extent is referred to from usage rows, not from the objects themselves. A usage names its
// object by table and code, so the table name is compared with those of the three types to find
// the key column to search; usages of other tables are passed over.
void AddExtentUsers(EPSG_DB &database, int code, std::vector<UsageSummary> &dependents) {
    std::vector<Usage *> usages;
    database.DAO<Usage>().Select(usages, FilterFieldByCode("extent_code", code));
    for (const Usage *usage : usages) {
        for (const EntityType type : {EntityType::CoordOp, EntityType::CoordRefSys, EntityType::Datum}) {
            const EntityTableInfo &info = database.GetDAO(type)->GetTableInfo();
            if (usage->objectTableName == info.table) {
                AddDependentsByColumn(database, type, info.keyColumn, usage->objectCode, dependents);
            }
        }
    }
}

/// Goes down from a CRS to its datum's parts, each entity once.
class ExclusiveParts {
  public:
    ExclusiveParts(EPSG_DB &database, std::vector<UsageSummary> &parts) : database_(database), parts_(parts) {}

    void Collect(EntityType type, int code) {
        // For a pair that is already in the set, emplace gives false in second. An entity reached
        // in two ways is therefore walked once, and references in a circle can't loop.
        if (!visited_.emplace(type, code).second) {
            return;
        }
        if (type == EntityType::CoordRefSys) {
            if (const CoordRefSys *crs = database_.DAO<CoordRefSys>().GetByCode(code)) {
                CollectOfCRS(*crs);
            }
        } else if (type == EntityType::Datum) {
            if (const Datum *datum = database_.DAO<Datum>().GetByCode(code)) {
                AddIfUsedOnlyBy(*datum, datum->ellipsoid);
                AddIfUsedOnlyBy(*datum, datum->primeMeridian);
            }
        }
    }

  private:
    void CollectOfCRS(const CoordRefSys &crs) {
        std::vector<const Entity *> parts;
        if (crs.IsProjected()) {
            parts = {crs.projection, crs.baseCRS};
        } else if (crs.IsGeographic()) {
            parts = {crs.datum};
        } else if (crs.IsCompound()) {
            parts = {crs.horizontalCRS, crs.verticalCRS};
        }
        for (const Entity *part : parts) {
            if (AddIfUsedOnlyBy(crs, part)) { // what lies below something shared stays in use
                Collect(part->GetEntityType(), part->GetCode());
            }
        }
    }

    bool AddIfUsedOnlyBy(const Entity &owner, const Entity *part) {
        std::vector<UsageSummary> dependents;
        if (!part || !CRSManager::FindDependents(database_, part->GetEntityType(), part->GetCode(), dependents)) {
            return false;
        }
        // The one dependent must be the owner by code and by type, since entities of different
        // types can have the same code. A base CRS shared by the projected CRSs 1 and 2 has two
        // dependents, so it is left out when the walk starts from 1.
        if (dependents.size() != 1 || dependents[0].code != owner.GetCode() ||
            dependents[0].entityType != owner.GetEntityType()) {
            return false;
        }
        UsageSummary &row = parts_.emplace_back();
        row.entityType = part->GetEntityType();
        row.code = part->GetCode();
        row.name = part->GetName();
        return true;
    }

    EPSG_DB &database_;
    std::vector<UsageSummary> &parts_;
    std::set<std::pair<EntityType, int>> visited_;
};

// DeleteEntity refuses types outside this list. Each type in it has a case in FindDependents; a
// type added here needs one there too, or it would be deleted while still in use.
bool CanDelete(EntityType type) {
    switch (type) {
    case EntityType::Area:
    case EntityType::CoordOp:
    case EntityType::CoordRefSys:
    case EntityType::Datum:
    case EntityType::Ellipsoid:
    case EntityType::Extent:
    case EntityType::PrimeMeridian:
        return true;
    default:
        return false;
    }
}

} // namespace

std::string CRSManager::UsageSummaryText(const UsageSummary &row) {
    return std::string(EntityTypeName(row.entityType)) + ": " + std::to_string(row.code) + " - " + row.name;
}

bool CRSManager::DeleteEntity(EPSG_DB &database, EntityType type, int code) {
    std::vector<UsageSummary> dependents;
    if (FindDependents(database, type, code, dependents)) {
        return Fail(StillUsedMessage(type, code, dependents));
    }
    std::vector<UsageSummary> doomed;
    // FindOperationsToDelete has already set the error text, so there is no Fail here.
    if (type == EntityType::CoordRefSys && !FindOperationsToDelete(database, code, doomed)) {
        return false;
    }
    // The entity comes last, because the operations before it refer to it when it is a CRS.
    UsageSummary &entity = doomed.emplace_back();
    entity.entityType = type;
    entity.code = code;
    // If the third of four deletions fails, Change brings back the first two rows and removes the
    // log entries made for them.
    return Change(database, [&] {
        for (const UsageSummary &row : doomed) {
            if (!CanDelete(row.entityType) || !database.GetDAO(row.entityType)->Delete(row.code)) {
                return Fail("Unable to delete " + NameForMessage(row.entityType, row.code) + " from database");
            }
            if (row.entityType == EntityType::CoordRefSys || row.entityType == EntityType::CoordOp) {
                CRSManagerLogEntry &entry = log_.emplace_back();
                entry.targetDbKind = database.GetKind();
                entry.targetCode = row.code;
                entry.entityType = row.entityType;
                entry.action = CRSManagerAction::Deleted;
            }
        }
        return true;
    });
}

std::vector<UsageSummary> CRSManager::GetOperationsOfCRS(EPSG_DB &database, int crsCode) {
    std::vector<UsageSummary> operations;
    AddDependents(database, EntityType::CoordOp, FilterCoordOpBySourceOrTargetCRS(crsCode), operations);
    return operations;
}

bool CRSManager::FindOperationsToDelete(EPSG_DB &database, int crsCode, std::vector<UsageSummary> &operations) {
    operations = GetOperationsOfCRS(database, crsCode);
    // An operation may be used by the doomed CRS itself or by another operation in the list. Such
    // users go in the same deletion, so they don't block it; any other user does.
    const auto goesToo = [&](const UsageSummary &user) {
        return user.entityType == EntityType::CoordRefSys
                   ? user.code == crsCode
                   : std::any_of(operations.begin(), operations.end(),
                                 [&](const UsageSummary &operation) { return operation.code == user.code; });
    };
    for (const UsageSummary &operation : operations) {
        std::vector<UsageSummary> dependents;
        FindDependents(database, EntityType::CoordOp, operation.code, dependents);
        std::erase_if(dependents, goesToo);
        if (!dependents.empty()) {
            return Fail(StillUsedMessage(EntityType::CoordOp, operation.code, dependents));
        }
    }
    // A concatenated operation refers to its steps, so it must be deleted before them. Within both
    // groups the order stays: single 10, concatenated 11 and single 12 become 11, 10, 12.
    std::stable_partition(operations.begin(), operations.end(), [&](const UsageSummary &operation) {
        return database.DAO<CoordOp>().GetByCode(operation.code)->IsConcatenated();
    });
    return true;
}

bool CRSManager::DeleteEntities(EPSG_DB &database, const std::vector<UsageSummary> &entities) {
    // Each round frees what the entities of the round before have used.
    std::vector<UsageSummary> left = entities;
    std::string errors;
    // True takes the row off the list. A row that no longer exists counts as deleted, since an
    // earlier deletion of a CRS from the same list may have taken its operations along.
    const auto isDeleted = [&](const UsageSummary &row) {
        if (!database.GetDAO(row.entityType)->Exists(row.code) || DeleteEntity(database, row.entityType, row.code)) {
            return true;
        }
        errors += (errors.empty() ? "" : "\n\n") + errorText_;
        return false;
    };
    // Take ellipsoid 3, datum 2 that uses it and CRS 1 on that datum, given in this order: the
    // first round deletes only 1, the second 2, the third 3, and the fourth finds an empty list
    // and ends the loop. Since the errors are cleared for each round, the final text covers just
    // the entities that are still left.
    do {
        errors.clear();
    } while (std::erase_if(left, isDeleted) > 0);
    return left.empty() || Fail(errors);
}

// Each query looks for the code in one column, so an entity that refers to it by two columns
// appears twice. Operations from and to a CRS aren't listed, because they are deleted along with
// it and don't stand in the way by themselves.
bool CRSManager::FindDependents(EPSG_DB &database, EntityType type, int code, std::vector<UsageSummary> &dependents) {
    dependents.clear();
    const auto add = [&](EntityType userType, std::string_view column) {
        AddDependentsByColumn(database, userType, column, code, dependents);
    };
    switch (type) {
    case EntityType::Area:
        add(EntityType::CoordOp, "area_of_use_code");
        add(EntityType::CoordRefSys, "area_of_use_code");
        add(EntityType::Datum, "area_of_use_code");
        break;
    case EntityType::CoordOp:
        add(EntityType::CoordRefSys, "projection_conv_code");
        AddConcatenatedUsers(database, code, dependents);
        break;
    case EntityType::CoordRefSys:
        add(EntityType::CoordRefSys, "base_crs_code");
        add(EntityType::CoordRefSys, "cmpd_horizcrs_code");
        add(EntityType::CoordRefSys, "cmpd_vertcrs_code");
        break;
    case EntityType::Datum:
        add(EntityType::CoordRefSys, "datum_code");
        AddEnsembles(database, code, dependents);
        break;
    case EntityType::Ellipsoid:
        add(EntityType::Datum, "ellipsoid_code");
        break;
    case EntityType::Extent:
        // Usages are searched only from data model v10 on; with an older database the list stays
        // empty and the result is false.
        if (database.IsDataModelV10OrLater()) {
            AddExtentUsers(database, code, dependents);
        }
        break;
    case EntityType::PrimeMeridian:
        add(EntityType::Datum, "prime_meridian_code");
        break;
    default:
        break;
    }
    return !dependents.empty();
}

void CRSManager::CollectExclusiveParts(EPSG_DB &database, EntityType type, int code, std::vector<UsageSummary> &parts) {
    // The entity where the walk starts isn't added to the parts itself.
    ExclusiveParts(database, parts).Collect(type, code);
}

} // namespace Domain::EPSG
