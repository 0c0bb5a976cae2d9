/*
 * Makes a deep copy of a graph of entities, starting from the pointers given to Replace and
 * following those inside each copy. ReplaceOne looks up or makes a copy, and the ReplaceParts
 * overloads tell which pointers to follow for each type. One copier should serve a whole run,
 * since its map is what keeps shared entities shared.
 */
#pragma once

#include "epsg/entities/epsg_entities.h"

#include <map>
#include <memory>
#include <vector>

namespace Domain::EPSG {

/// Copies entities with all they refer to, each of them once, for a run that must not depend on their database.
/// `Replace` turns pointers to the copies, which live as long as `copies`.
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
        // Copies as the pointer's declared type T, so T has to be the entity's real class.
        const auto copy = std::make_shared<T>(*entity);
        copy->SetIntegrityChecker(nullptr);
        copies.push_back(copy);
        // Must come before ReplaceParts: an entity that leads back to itself then finds its copy
        // here instead of recursing without end.
        copyOf_[entity] = copy.get();
        entity = copy.get();
        if constexpr (requires { copy->extent; }) {
            copy->areaOfUse = nullptr;
            copy->extent = nullptr;
            copy->scope = nullptr;
        }
        ReplaceParts(*copy);
    }

    // Chosen for types with no overload of their own; their pointers, if any, stay as they are.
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
        // By reference, so that the element in the copy's own vector is turned.
        for (CoordOp *&step : operation.steps) {
            Replace(step);
        }
        for (CoordOpParmVal &value : operation.parmValues) {
            Replace(value.uom);
        }
    }

    std::map<const Entity *, Entity *> copyOf_;
};

} // namespace Domain::EPSG
