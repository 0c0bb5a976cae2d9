#pragma once

#include "epsg/entities/epsg_entities.h"

#include <string>
#include <vector>

namespace Domain::EPSG {

class EPSG_DB;

/// A line of a dependency tree. Nodes come in the order in which a tree shows them: the parent is the nearest node
/// before with a smaller level.
struct TreeNode {
    int level = 0;
    int code = 0;
    std::string name;
    EntityType entityType = EntityType::UOM;
    std::string label; ///< role in the parent: "Base Geographic CRS"
    IntegrityStatus integrityStatus = IntegrityStatus::NotChecked;
    bool isGroup = false; ///< "Transformations", which stands for no entity
};

/// Lists an entity and all that it depends on: `CoordRefSysTreeWalker(crs, crs->GetName(), db).Walk(nodes, 0)`. With a
/// database, a CRS shows the operations from and to it as well.
template <class T> class EntityTreeWalker {
  public:
    EntityTreeWalker(const T *entity, std::string label, EPSG_DB *database = nullptr)
        : entity_(entity), label_(std::move(label)), database_(database) {}

    /// Appends the entity at this level and its dependencies below; nothing for null.
    void Walk(std::vector<TreeNode> &nodes, int level) const;

  private:
    const T *entity_;
    std::string label_;
    EPSG_DB *database_;
};

using AreaTreeWalker = EntityTreeWalker<Area>;
using CoordAxisTreeWalker = EntityTreeWalker<CoordAxis>;
using CoordAxisNameTreeWalker = EntityTreeWalker<CoordAxisName>;
using CoordOpTreeWalker = EntityTreeWalker<CoordOp>;
using CoordOpMethodTreeWalker = EntityTreeWalker<CoordOpMethod>;
using CoordRefSysTreeWalker = EntityTreeWalker<CoordRefSys>;
using CoordSysTreeWalker = EntityTreeWalker<CoordSys>;
using DatumTreeWalker = EntityTreeWalker<Datum>;
using EllipsoidTreeWalker = EntityTreeWalker<Ellipsoid>;
using ExtentTreeWalker = EntityTreeWalker<Extent>;
using PrimeMeridianTreeWalker = EntityTreeWalker<PrimeMeridian>;
using UOMTreeWalker = EntityTreeWalker<UOM>;

} // namespace Domain::EPSG
