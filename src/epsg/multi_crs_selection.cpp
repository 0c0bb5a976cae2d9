#include "epsg/multi_crs_selection.h"

#include "epsg/entities/epsg_entities.h"

#include <map>

namespace Domain {

namespace {

using namespace EPSG;

/// Copies entities with all they refer to, each of them once.
class EntityCopier {
  public:
    std::vector<std::shared_ptr<Entity>> copies;

    template <class... T> void Replace(T *&...entities) { (ReplaceOne(entities), ...); }

  private:
    template <class T> void ReplaceOne(T *&entity) {
        if (!entity) {
            return;
        }
        if (const auto known = copyOf_.find(entity); known != copyOf_.end()) {
            entity = static_cast<T *>(known->second);
            return;
        }
        const auto copy = std::make_shared<T>(*entity);
        copy->SetIntegrityChecker(nullptr);
        copies.push_back(copy);
        copyOf_[entity] = copy.get();
        entity = copy.get();
        if constexpr (requires { copy->extent; }) {
            copy->areaOfUse = nullptr;
            copy->extent = nullptr;
            copy->scope = nullptr;
        }
        ReplaceParts(*copy);
    }

    void ReplaceParts(Entity &) {}
    void ReplaceParts(UOM &unit) { Replace(unit.targetUOM); }
    void ReplaceParts(Ellipsoid &ellipsoid) { Replace(ellipsoid.uom); }
    void ReplaceParts(PrimeMeridian &meridian) { Replace(meridian.uom); }
    void ReplaceParts(Datum &datum) { Replace(datum.ellipsoid, datum.primeMeridian); }
    void ReplaceParts(CoordAxis &axis) { Replace(axis.axisName, axis.uom); }
    void ReplaceParts(CoordSys &system) { Replace(system.axis1, system.axis2, system.axis3); }
    void ReplaceParts(CoordRefSys &crs) {
        Replace(crs.coordSys, crs.datum, crs.baseCRS, crs.projection, crs.horizontalCRS, crs.verticalCRS);
    }
    void ReplaceParts(CoordOp &operation) {
        Replace(operation.sourceCRS, operation.targetCRS, operation.method, operation.sourceDiffUOM,
                operation.targetDiffUOM);
        for (CoordOp *&step : operation.steps) {
            Replace(step);
        }
        for (CoordOpParmVal &value : operation.parmValues) {
            Replace(value.uom);
        }
    }

    std::map<const Entity *, Entity *> copyOf_;
};

} // namespace

MultiCRSSelectionEPSGParms MultiCRSSelectionEPSGParms::WithOwnEntities() const {
    MultiCRSSelectionEPSGParms own = *this;
    EntityCopier copier;
    copier.Replace(own.InputGeogCRS, own.InputWGS84Op, own.InputCRS, own.InputWGS84CRS, own.OutputGeogCRS,
                   own.OutputWGS84Op, own.OutputCRS, own.OutputWGS84CRS, own.Geog3DTo2DOp);
    for (CoordOp *&operation : own.Operations) {
        copier.Replace(operation);
    }
    own.Copies = std::move(copier.copies);
    return own;
}

bool MultiCRSSelectionEPSGParms::IsComplete() const {
    const auto hasAxis = [](const EPSG::CoordRefSys *crs) { return crs && crs->coordSys && crs->coordSys->axis1; };
    return hasAxis(InputGeogCRS) && hasAxis(InputCRS) && InputProjection && hasAxis(OutputGeogCRS) &&
           hasAxis(OutputCRS) && OutputProjection && ConcatenatedOp;
}

void MultiCRSSelectionEPSGParms::ReleaseObjects() {
    InputProjection.reset();
    OutputProjection.reset();
    ConcatenatedOp.reset();
}

} // namespace Domain
