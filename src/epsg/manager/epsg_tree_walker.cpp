/*
 * Flattens an entity and its dependencies into a list of tree lines, parents before children. Each
 * call of the public Walk makes a new builder, whose own Walk adds one line and then lets the
 * WalkChildren overload for the type call Walk again, one level deeper. The chain of entities
 * above the current one stops circles, so an entity that two branches share is listed in both. The
 * database is handed on from CRS to CRS and serves to look up their operations; without it just
 * the stored references are followed.
 */
#include "epsg/manager/epsg_tree_walker.h"

#include "epsg/database/epsg_db.h"

#include <algorithm>

namespace Domain::EPSG {

namespace {

class TreeBuilder {
  public:
    explicit TreeBuilder(std::vector<TreeNode> &nodes) : nodes_(nodes) {}

    /// The database is that of a CRS whose operations shall be shown; null for none.
    template <class T> void Walk(const T *entity, const std::string &label, int level, EPSG_DB *database = nullptr) {
        // A user's data may lead back to an entity above.
        if (!entity || std::find(path_.begin(), path_.end(), entity) != path_.end()) {
            return;
        }
        nodes_.push_back({level, entity->GetCode(), entity->GetName(), T::Type, label, entity->GetIntegrityStatus()});
        path_.push_back(entity);
        // Only the overload for a CRS takes the database. A type without an overload of its own
        // falls to the one for Entity, which adds nothing.
        if constexpr (std::is_same_v<T, CoordRefSys>) {
            WalkChildren(*entity, level + 1, database);
        } else {
            WalkChildren(*entity, level + 1);
        }
        path_.pop_back();
    }

  private:
    /// Areas, extents, axis names and methods end a branch.
    void WalkChildren(const Entity &, int) {}

    void WalkChildren(const CoordAxis &axis, int level) {
        Walk(axis.axisName, "Coord Axis Name", level);
        Walk(axis.uom, "UOM", level);
    }

    void WalkChildren(const CoordOp &operation, int level) {
        Walk(operation.method, "Method", level);
        int number = 0;
        // The number counts places in the list, not lines shown: for the steps A, null, B the
        // labels end in 1 and 3.
        for (const CoordOp *step : operation.steps) {
            Walk(step, "Concatenated Step " + std::to_string(++number), level);
        }
    }

    void WalkChildren(const CoordSys &coordSys, int level) {
        Walk(coordSys.axis1, "Axis 1", level);
        Walk(coordSys.axis2, "Axis 2", level);
        Walk(coordSys.axis3, "Axis 3", level);
    }

    void WalkChildren(const Datum &datum, int level) {
        Walk(datum.ellipsoid, "Ellipsoid", level);
        Walk(datum.primeMeridian, "Prime Meridian", level);
    }

    void WalkChildren(const Ellipsoid &ellipsoid, int level) { Walk(ellipsoid.uom, "UOM", level); }

    void WalkChildren(const PrimeMeridian &meridian, int level) { Walk(meridian.uom, "UOM", level); }

    void WalkChildren(const UOM &uom, int level) {
        if (!uom.IsStandardUnit()) {
            Walk(uom.targetUOM, "Target UOM", level);
        }
    }

    void WalkChildren(const CoordRefSys &crs, int level, EPSG_DB *database) {
        Walk(crs.areaOfUse, "Area", level);
        Walk(crs.extent, "Extent", level);
        Walk(crs.coordSys, "Coordinate System", level);
        Walk(crs.datum, "Datum", level);
        // Fetched once for both uses below; empty without a database.
        const std::vector<const CoordOp *> operations = OperationsOf(crs, database);
        if (crs.IsProjected()) {
            Walk(crs.projection, "Projection", level);
            Walk(crs.baseCRS, "Base Geographic CRS", level, database);
            WalkBinGrids(crs, operations, level);
        }
        // A projected CRS without operations gets no group, while one of another kind shows an
        // empty group.
        if (database && (!crs.IsProjected() || !operations.empty())) {
            // The group keeps code 0 and the default entity type, so a reader of the list must
            // test isGroup before using these. It isn't put on the path, and the operations belong
            // to it by their level alone.
            nodes_.push_back({.level = level, .name = "Transformations", .isGroup = true});
            for (const CoordOp *operation : operations) {
                Walk(operation, "Transformation", level + 1);
            }
        }
        Walk(crs.horizontalCRS, "Compound Horizontal CRS", level, database);
        Walk(crs.verticalCRS, "Compound Vertical CRS", level, database);
    }

    /// The grids that are laid out on the projected CRS, each with its transformation below it.
    void WalkBinGrids(const CoordRefSys &crs, const std::vector<const CoordOp *> &operations, int level) {
        for (const CoordOp *operation : operations) {
            if (!operation->method || !operation->method->IsBinGridMethod()) {
                continue;
            }
            // The grid is at the other end of the operation, whichever way that was defined.
            const bool isSource = operation->sourceCRSCode == crs.code;
            if (const CoordRefSys *grid = isSource ? operation->targetCRS : operation->sourceCRS) {
                Walk(grid, "Engineering CRS", level);
                // This line follows the grid's own parts but still belongs to the grid: with the
                // grid at level 1 and its datum at 2, a line at 2 finds the grid as the nearest
                // smaller level. The operation is listed again under "Transformations".
                Walk(operation, "Transformation", level + 1);
            }
        }
    }

    static std::vector<const CoordOp *> OperationsOf(const CoordRefSys &crs, EPSG_DB *database) {
        std::vector<const CoordOp *> operations;
        if (database) {
            auto &dao = database->DAO<CoordOp>();
            std::vector<EntitySummary> summaries;
            dao.GetSummariesForCRS(crs.code, summaries, true);
            for (const EntitySummary &summary : summaries) {
                if (const CoordOp *operation = dao.GetByCode(summary.code)) {
                    operations.push_back(operation);
                }
            }
        }
        return operations;
    }

    std::vector<TreeNode> &nodes_;
    // The entities from the root down to the current one, not all that were visited.
    std::vector<const Entity *> path_;
};

} // namespace

template <class T> void EntityTreeWalker<T>::Walk(std::vector<TreeNode> &nodes, int level) const {
    TreeBuilder(nodes).Walk(entity_, label_, level, database_);
}

// The body of Walk is in this source file, so a type without a line here would compile for its
// users but not link.
template class EntityTreeWalker<Area>;
template class EntityTreeWalker<CoordAxis>;
template class EntityTreeWalker<CoordAxisName>;
template class EntityTreeWalker<CoordOp>;
template class EntityTreeWalker<CoordOpMethod>;
template class EntityTreeWalker<CoordRefSys>;
template class EntityTreeWalker<CoordSys>;
template class EntityTreeWalker<Datum>;
template class EntityTreeWalker<Ellipsoid>;
template class EntityTreeWalker<Extent>;
template class EntityTreeWalker<PrimeMeridian>;
template class EntityTreeWalker<UOM>;

} // namespace Domain::EPSG
