#include "epsg/manager/epsg_integrity_checker.h"

#include "epsg/manager/entity_comparison.h"
#include "epsg/manager/importer.h"

#include <algorithm>

namespace Domain::EPSG {

EPSG_IntegrityChecker::WatchedDatabase::WatchedDatabase(EPSG_DB *database, EPSG_IntegrityChecker *checker)
    : database_(database), checker_(checker) {
    if (database_) {
        database_->AddObserver(*this);
    }
}

EPSG_IntegrityChecker::WatchedDatabase::~WatchedDatabase() {
    if (database_) {
        database_->RemoveObserver(*this);
    }
}

void EPSG_IntegrityChecker::WatchedDatabase::OnAllChanged() {
    if (checker_ && checker_->checksAll_) {
        checker_->CheckAll();
    }
}

EPSG_IntegrityChecker::~EPSG_IntegrityChecker() {
    if (!checked_.IsOpen()) {
        return; // and its entities are gone
    }
    for (Entity *entity : checkedEntities_) {
        if (entity->GetIntegrityChecker() == this) {
            entity->SetIntegrityChecker(nullptr);
        }
    }
}

void EPSG_IntegrityChecker::CheckAll() {
    findings_.clear();
    if (!IsValid()) {
        return;
    }
    checksAll_ = true;
    std::vector<CoordRefSys *> crss;
    checked_->DAO<CoordRefSys>().Select(crss);
    for (CoordRefSys *const crs : crss) {
        CheckCRS(crs);
    }
    std::vector<CoordOp *> operations;
    checked_->DAO<CoordOp>().Select(operations);
    for (CoordOp *const operation : operations) {
        CheckTransformation(operation);
    }
    for (CoordRefSys *const crs : crss) { // bases and projections have been checked by themselves
        std::vector<IntegrityError> parts;
        crs->CollectIntegrityErrors(parts, 0);
        if (std::ranges::any_of(parts, [](const IntegrityError &part) { return !part.errors.empty(); })) {
            crs->SetIntegrityStatus(IntegrityStatus::HasErrors);
        }
    }
}

void EPSG_IntegrityChecker::CheckCRS(CoordRefSys *crs) {
    if (!IsValid() || !crs) {
        return;
    }
    std::vector<std::string> lines;
    CheckEntity(crs, lines);
    if (Datum *datum = crs->datum) {
        CheckEntity(datum, lines);
        if (datum->ellipsoid) {
            CheckEntity(datum->ellipsoid, lines);
            CheckEntity(datum->ellipsoid->uom, lines);
            CheckTargetUnit(datum->ellipsoid->uom, lines);
        }
        if (datum->primeMeridian) {
            CheckEntity(datum->primeMeridian, lines);
            CheckEntity(datum->primeMeridian->uom, lines);
            CheckTargetUnit(datum->primeMeridian->uom, lines);
        }
    }
    if (reference_->IsDataModelV10OrLater()) { // older ones have areas instead
        CheckEntity(crs->extent, lines);
    }
    if (CoordSys *coordSys = crs->coordSys) {
        CheckEntity(coordSys, lines);
        for (CoordAxis *axis : {coordSys->axis1, coordSys->axis2, coordSys->axis3}) {
            if (axis) {
                CheckEntity(axis, lines);
                CheckEntity(axis->uom, lines);
                CheckEntity(axis->axisName, lines);
                CheckTargetUnit(axis->uom, lines);
            }
        }
    }
    crs->SetIntegrityStatus(AddFindings(*crs, "CRS", lines) ? IntegrityStatus::HasErrors
                                                            : IntegrityStatus::MatchesReference);
}

void EPSG_IntegrityChecker::CheckTransformation(CoordOp *operation) {
    if (!IsValid() || !operation) {
        return;
    }
    std::vector<std::string> lines;
    CheckEntity(operation, lines);
    CheckEntity(operation->method, lines);
    if (AddFindings(*operation, "Transformation", lines)) {
        operation->SetIntegrityStatus(IntegrityStatus::HasErrors);
    }
}

template <class T> void EPSG_IntegrityChecker::CheckEntity(T *entity, std::vector<std::string> &lines) {
    if (!entity) {
        return;
    }
    entity->ClearErrors();
    IntegrityStatus status = IntegrityStatus::ValidUserEntity;
    if (IsEpsgCode(entity->code)) {
        T *expected = reference_->DAO<T>().GetByCode(entity->code);
        if (!expected) {
            entity->AddError("Unable to find EPSG record");
        }
        if (!history_ && checked_->IsInMemory()) {
            history_.emplace(reference_->GetDBVersion().version);
        }
        status = expected && CompareEntity(*expected, *entity, history_ ? &*history_ : nullptr)
                     ? IntegrityStatus::MatchesReference
                     : IntegrityStatus::HasErrors;
    } else {
        entity->Validate();
        if (entity->HasErrors()) {
            status = IntegrityStatus::HasErrors;
        }
    }
    for (const std::string &error : entity->GetErrors()) {
        lines.push_back(std::string(entity->GetEntityTypeName()) + " " + entity->GetCodeAndName(" ") + ": " + error);
    }
    entity->SetIntegrityStatus(status);
    entity->SetIntegrityChecker(this);
    checkedEntities_.insert(entity);
}

void EPSG_IntegrityChecker::CheckTargetUnit(const UOM *unit, std::vector<std::string> &lines) {
    CheckEntity(unit ? unit->targetUOM : nullptr, lines);
}

bool EPSG_IntegrityChecker::AddFindings(const Entity &entity, std::string_view kind,
                                        const std::vector<std::string> &lines) {
    if (lines.empty()) {
        return false;
    }
    findings_.push_back(std::string(kind) + " " + entity.GetCodeAndName(" ") + " has the following integrity errors:");
    findings_.insert(findings_.end(), lines.begin(), lines.end());
    return true;
}

void EPSG_IntegrityChecker::ReloadEntity(Entity &entity) {
    if (IsValid()) {
        Importer(*reference_, *checked_).Import(entity.GetCode(), entity.GetEntityType());
        CheckAll();
    }
}

} // namespace Domain::EPSG
