#include "epsg/database/epsg_db.h"
#include "epsg/entities/parameter_text.h"
#include "epsg/manager/crs_manager.h"

#include <utility>

/// Saving new CRSs, projections and transformations. References are copied first: a copy may take a user code, and the
/// new entity gets the next one after them.
namespace Domain::EPSG {

bool CRSManager::SaveNewCRS(EPSG_DB &database, CRSOptions &options) {
    errorText_.clear();
    options.newCRS = nullptr;
    if (!CheckCRSOptions(options)) {
        return false;
    }
    CoordRefSys *added = nullptr;
    const bool saved = Change(database, [&] {
        auto crs = std::make_unique<CoordRefSys>();
        crs->name = options.name;
        crs->kind = options.kind;
        crs->metaData = options.metaData;
        if (!ResolveParts(database, options, *crs)) {
            return false;
        }
        added = database.DAO<CoordRefSys>().Add(std::move(crs));
        return added ? AddUsage(database, *added, options.extent, options.scope)
                     : Fail("unable to save new CRS to database");
    });
    if (!saved) {
        return false;
    }
    options.newCRS = added;
    if (observer_) {
        observer_->OnCRSCreated(database.GetKind(), added->code);
    }
    return true;
}

bool CRSManager::ResolveParts(EPSG_DB &database, const CRSOptions &options, CoordRefSys &crs) {
    const auto resolve = [&](const EntitySource &source, EntityType type, int &code) {
        return ResolveReference(database, source, type, code);
    };
    if (options.kind == CRSKind::Compound) {
        return resolve(options.horizontalCRS, EntityType::CoordRefSys, crs.horizontalCRSCode) &&
               resolve(options.verticalCRS, EntityType::CoordRefSys, crs.verticalCRSCode);
    }
    if (!resolve(options.coordinateSystem, EntityType::CoordSys, crs.coordSysCode)) {
        return false;
    }
    switch (options.kind) {
    case CRSKind::Engineering:
        return resolve(options.engineeringDatum, EntityType::Datum, crs.datumCode);
    case CRSKind::Vertical:
        return resolve(options.verticalDatum, EntityType::Datum, crs.datumCode);
    case CRSKind::Projected:
        if (!resolve(options.baseCRS, EntityType::CoordRefSys, crs.baseCRSCode)) {
            return false;
        }
        if (options.newProjection) {
            const CoordOp *projection = SaveNewProjection(database, options.projectionOptions);
            crs.projectionCode = projection ? projection->code : 0;
            return projection != nullptr;
        }
        return resolve(options.projection, EntityType::CoordOp, crs.projectionCode);
    default:
        return resolve(options.geodeticDatum, EntityType::Datum, crs.datumCode);
    }
}

bool CRSManager::ResolveMethod(EPSG_DB &database, const EntitySource &source, const ParmOptionsMap &parameters,
                               CoordOp &operation) {
    if (!ResolveReference(database, source, EntityType::CoordOpMethod, operation.methodCode)) {
        return false;
    }
    const CoordOpMethod *method = database.DAO<CoordOpMethod>().GetByCode(operation.methodCode);
    if (!method) {
        return true;
    }
    for (const CoordOpParm &parameter : method->parameters) {
        const auto found = parameters.find(parameter.code);
        const ParmOptions given = found == parameters.end() ? ParmOptions() : found->second;
        CoordOpParmVal &value = operation.parmValues.emplace_back();
        value.code = parameter.code;
        value.uomCode = given.uomCode;
        // A number without its unit would be taken for another one.
        if (given.uomCode != 0 && !database.DAO<UOM>().Exists(given.uomCode)) {
            if (!source.database || source.database->IsSameDatabase(database)) {
                return Fail("unable to find unit of measure " + std::to_string(given.uomCode));
            }
            if (!ResolveReference(database, {given.uomCode, source.database}, EntityType::UOM, value.uomCode)) {
                return false;
            }
        }
        if (parameter.IsFileParameter()) {
            value.fileRef = given.value;
            continue;
        }
        const UOM *uom = database.DAO<UOM>().GetByCode(value.uomCode);
        const std::optional<double> number = ReadParameterText(parameter.code, uom, given.value);
        if (!number) {
            return Fail("unable to read \"" + given.value + "\" as the value of method parm " +
                        parameter.GetCodeAndName(": ") + (uom ? " (" + uom->name + ")" : ""));
        }
        value.value = *number;
    }
    return true;
}

CoordOp *CRSManager::SaveNewProjection(EPSG_DB &database, const ProjectionOptions &options) {
    CoordOp *added = nullptr;
    const bool saved = Change(database, [&] {
        auto projection = std::make_unique<CoordOp>();
        projection->name = options.name;
        projection->type = CoordOpType::Conversion;
        projection->metaData = options.metaData;
        if (!ResolveMethod(database, options.method, options.parameters, *projection)) {
            return false;
        }
        added = database.DAO<CoordOp>().Add(std::move(projection));
        return added ? AddUsage(database, *added, options.extent, options.scope)
                     : Fail("unable to save new Projection to database");
    });
    return saved ? added : nullptr;
}

bool CRSManager::SaveNewTransformation(EPSG_DB &database, TransformationOptions &options) {
    errorText_.clear();
    options.newTransformation = nullptr;
    if (!CheckTransformationOptions(options)) {
        return false;
    }
    CoordOp *added = nullptr;
    const bool saved = Change(database, [&] {
        auto operation = std::make_unique<CoordOp>();
        operation->name = options.name;
        operation->type = options.type;
        operation->metaData = options.metaData;
        if (!ResolveReference(database, options.sourceCRS, EntityType::CoordRefSys, operation->sourceCRSCode) ||
            !ResolveReference(database, options.targetCRS, EntityType::CoordRefSys, operation->targetCRSCode) ||
            !ResolveMethod(database, options.method, options.parameters, *operation)) {
            return false;
        }
        if (operation->IsConcatenated()) {
            for (const EntitySource &source : options.steps) {
                int code = 0;
                if (!ResolveReference(database, source, EntityType::CoordOp, code)) {
                    return false;
                }
                operation->steps.push_back(database.DAO<CoordOp>().GetByCode(code));
            }
        }
        added = database.DAO<CoordOp>().Add(std::move(operation));
        return added ? AddUsage(database, *added, options.extent, options.scope)
                     : Fail("unable to save new Transformation to database");
    });
    if (!saved) {
        return false;
    }
    options.newTransformation = added;
    if (observer_) {
        observer_->OnTransformationCreated(database.GetKind(), added->code);
    }
    return true;
}

} // namespace Domain::EPSG
