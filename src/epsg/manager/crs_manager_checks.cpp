/*
 * Decides whether a planned CRS or transformation can be made from the given references, without
 * changing a database. CheckCRSOptions picks the checks by the kind of CRS,
 * CheckTransformationOptions by the type of operation; both chain small checks so that the first
 * one to fail ends the chain and leaves its text in errorText_. The order counts: a source's
 * database pointer is tested before the checks that dereference it, and existence before type,
 * dimension and parameters.
 */
#include "epsg/database/epsg_db.h"
#include "epsg/manager/crs_manager.h"
#include "epsg/transformations/operation_path.h"

/// Checks of what a new CRS or transformation is made of, before anything is written. References are looked up in the
/// database that they come from.
namespace Domain::EPSG {

bool CRSManager::CheckSourceDatabase(const EntitySource &source) {
    return source.database || Fail("invalid database for " + source.label);
}

bool CRSManager::CheckExists(const std::string &label, const EntitySource &source, EntityType type) {
    // The DAO is null when the source has no database or when GetDAO gives none for the type; both
    // cases get the same message.
    EPSG_DAO *dao = source.database ? source.database->GetDAO(type) : nullptr;
    if (!dao) {
        return Fail("unable to access database for " + label);
    }
    if (dao->Exists(source.code)) {
        return true;
    }
    // The lookup has failed by now. Code 0 only chooses the message, because a reference left
    // unset needs another text than a wrong code.
    if (source.code == 0) {
        return Fail("code not given for " + label);
    }
    return Fail("unable to find " + label + " with code " + std::to_string(source.code) + " in database");
}

// Expects a non-null source.database, which the callers test first. Type is compared before
// dimension: for a 3D geographic CRS, a Cartesian system is reported by its type, and an
// ellipsoidal one with 2 dimensions by "has 2 dimensions but expected 3".
bool CRSManager::CheckCoordinateSystem(const EntitySource &source, CoordSysType expectedType, int expectedDimension) {
    const std::string code = std::to_string(source.code);
    const CoordSys *coordSys = source.database->DAO<CoordSys>().GetByCode(source.code);
    if (!coordSys) {
        return Fail("unable to find coordinate system with code " + code);
    }
    if (coordSys->type != expectedType) {
        return Fail("coordinate system " + code + " is type " + std::string(CoordSysTypeName(coordSys->type)) +
                    " but expected " + std::string(CoordSysTypeName(expectedType)));
    }
    if (coordSys->dimension != expectedDimension) {
        return Fail("coordinate system " + code + " has " + std::to_string(coordSys->dimension) + " dimensions" +
                    " but expected " + std::to_string(expectedDimension));
    }
    return true;
}

bool CRSManager::CheckMethodParameters(const EntitySource &source, const ParmOptionsMap &parameters) {
    const CoordOpMethod *method = source.database->DAO<CoordOpMethod>().GetByCode(source.code);
    if (!method) {
        return Fail("unable to find method with code " + std::to_string(source.code));
    }
    for (const CoordOpParm &parameter : method->parameters) {
        // The loop walks the method's own parameters, so values given for other codes are ignored.
        // An empty value counts as missing; what a value says isn't examined here. The first gap
        // ends the check.
        const auto given = parameters.find(parameter.code);
        if (given == parameters.end() || given->second.value.empty()) {
            return Fail("no value for method parm " + std::to_string(parameter.code) + ": " + parameter.name);
        }
    }
    return true;
}

bool CRSManager::CheckCRSOptions(const CRSOptions &options) {
    const EntitySource &coordSys = options.coordinateSystem;
    // Serves the kinds that consist of one datum and one coordinate system. Both databases are
    // tested first, since CheckCoordinateSystem dereferences the one of the coordinate system.
    const auto checkDatum = [&](const EntitySource &datum, const char *datumLabel, const char *coordSysLabel,
                                CoordSysType type, int dimension) {
        return CheckSourceDatabase(datum) && CheckSourceDatabase(coordSys) &&
               CheckExists(datumLabel, datum, EntityType::Datum) &&
               CheckExists(coordSysLabel, coordSys, EntityType::CoordSys) &&
               CheckCoordinateSystem(coordSys, type, dimension);
    };
    switch (options.kind) {
    case CRSKind::Compound:
        return CheckSourceDatabase(options.horizontalCRS) && CheckSourceDatabase(options.verticalCRS) &&
               CheckExists("horizontal CRS", options.horizontalCRS, EntityType::CoordRefSys) &&
               CheckExists("vertical CRS", options.verticalCRS, EntityType::CoordRefSys);
    case CRSKind::Engineering:
        return checkDatum(options.engineeringDatum, "engineering datum", "affine coordinate system",
                          CoordSysType::Affine, 2);
    case CRSKind::Geographic2D:
        return checkDatum(options.geodeticDatum, "geographic datum", "ellipsoidal 2D coordinate system",
                          CoordSysType::Ellipsoidal, 2);
    case CRSKind::Geographic3D:
        return checkDatum(options.geodeticDatum, "geographic datum", "ellipsoidal 3D coordinate system",
                          CoordSysType::Ellipsoidal, 3);
    case CRSKind::Projected:
        return CheckProjectedCRSOptions(options);
    case CRSKind::Vertical:
        return checkDatum(options.verticalDatum, "vertical datum", "vertical coordinate system", CoordSysType::Vertical,
                          1);
    default:
        return false;
    }
}

bool CRSManager::CheckProjectedCRSOptions(const CRSOptions &options) {
    const EntitySource &coordSys = options.coordinateSystem;
    const ProjectionOptions &newProjection = options.projectionOptions;
    // Both ways below end with this check, but each must have tested the database of the
    // coordinate system before calling it.
    const auto checkCoordSys = [&] {
        return CheckExists("cartesian 2D coordinate system", coordSys, EntityType::CoordSys) &&
               CheckCoordinateSystem(coordSys, CoordSysType::Cartesian, 2);
    };
    if (!options.newProjection) {
        return CheckSourceDatabase(options.baseCRS) && CheckSourceDatabase(options.projection) &&
               CheckSourceDatabase(coordSys) &&
               CheckExists("base geographic CRS", options.baseCRS, EntityType::CoordRefSys) &&
               CheckExists("projection", options.projection, EntityType::CoordOp) && checkCoordSys();
    }
    // The method and its values take the place of an existing projection. An extent with code 0
    // counts as not given and may lack a database, because ResolveReference passes code 0 on
    // without one.
    return CheckSourceDatabase(options.baseCRS) && CheckSourceDatabase(coordSys) &&
           CheckSourceDatabase(newProjection.method) &&
           (newProjection.extent.code == 0 || CheckSourceDatabase(newProjection.extent)) &&
           CheckExists("base geographic CRS", options.baseCRS, EntityType::CoordRefSys) &&
           CheckExists("projection method", newProjection.method, EntityType::CoordOpMethod) && checkCoordSys() &&
           CheckMethodParameters(newProjection.method, newProjection.parameters);
}

bool CRSManager::CheckTransformationOptions(const TransformationOptions &options) {
    // Both CRSs must be known to exist before the chain below is built, because they are fetched
    // by code and put into it without a null test.
    if (!CheckSourceDatabase(options.sourceCRS) ||
        !CheckExists("source CRS", options.sourceCRS, EntityType::CoordRefSys) ||
        !CheckSourceDatabase(options.targetCRS) ||
        !CheckExists("target CRS", options.targetCRS, EntityType::CoordRefSys)) {
        return false;
    }
    if (options.type == CoordOpType::ConcatenatedOperation) {
        // A temporary operation, not added to a database, that lets FindGap judge the planned
        // chain. It points to entities of the source databases, which may differ from step to
        // step.
        CoordOp chain;
        chain.sourceCRS = options.sourceCRS.database->DAO<CoordRefSys>().GetByCode(options.sourceCRS.code);
        chain.targetCRS = options.targetCRS.database->DAO<CoordRefSys>().GetByCode(options.targetCRS.code);
        for (const EntitySource &step : options.steps) {
            if (!CheckSourceDatabase(step) || !CheckExists("concat step", step, EntityType::CoordOp)) {
                return false;
            }
            chain.steps.push_back(step.database->DAO<CoordOp>().GetByCode(step.code));
        }
        const std::string gap = FindGap(chain);
        // An empty text means that FindGap found no gap; otherwise its text becomes the error.
        return gap.empty() || Fail(gap);
    }
    // Any other type is defined by a method and its parameters, so the steps aren't looked at.
    return CheckSourceDatabase(options.method) && CheckExists("method", options.method, EntityType::CoordOpMethod) &&
           CheckMethodParameters(options.method, options.parameters);
}

} // namespace Domain::EPSG
