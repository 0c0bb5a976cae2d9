#pragma once

#include "project/db_version.h"

#include <memory>
#include <vector>

namespace Domain::EPSG {
class CoordOp;
class CoordRefSys;
class CustomConcatenatedOperation;
class Entity;
class Projection;
} // namespace Domain::EPSG

namespace Domain {

/// Two projected CRSs and the way from one to the other, as the multi-CRS picker hands them out. Copied by value.
///
/// Projections and chain are complete in themselves. The entities belong to the picker's databases, or are among the
/// `Copies`, which point into these: they serve on the UI thread and while the databases are open.
struct MultiCRSSelectionEPSGParms {
    EPSG::CoordRefSys *InputGeogCRS = nullptr; ///< the base of the input CRS
    /// Between that base and WGS 84, in either direction, for headers; null when the base is WGS 84 or none is known.
    /// It is the one applied where that has led to WGS 84 or to a datum that is the same, else the one that suits the
    /// lines best.
    EPSG::CoordOp *InputWGS84Op = nullptr;
    EPSG::CoordRefSys *InputCRS = nullptr;
    std::shared_ptr<EPSG::Projection> InputProjection;
    EPSG::CoordRefSys *InputWGS84CRS = nullptr; ///< of the working database
    /// Where two different bases have one user code, this and the output CRS are copies with codes of their own.
    EPSG::CoordRefSys *OutputGeogCRS = nullptr;
    EPSG::CoordOp *OutputWGS84Op = nullptr;
    EPSG::CoordRefSys *OutputCRS = nullptr;
    std::shared_ptr<EPSG::Projection> OutputProjection;
    EPSG::CoordRefSys *OutputWGS84CRS = nullptr;
    EPSG::CoordOp *Geog3DTo2DOp = nullptr; ///< of the working database
    /// None, the transformation, or the two legs through WGS 84.
    std::vector<EPSG::CoordOp *> Operations;
    std::shared_ptr<EPSG::CustomConcatenatedOperation> ConcatenatedOp; ///< from the input CRS to the output CRS
    bool ThroughWGS84 = false;
    double OutputUnitFactor = 1; ///< metres per unit of the output CRS
    DBVersion ReferenceDBVersion;
    /// Entities above that no database holds, such as a transformation that was adapted to the two bases.
    std::vector<std::shared_ptr<EPSG::Entity>> Copies;

    /// Whether all is there that converting needs.
    bool IsComplete() const;
    /// With copies of the chain and of all entities, which no database holds: for a run on another thread. They have no
    /// extents and scopes.
    MultiCRSSelectionEPSGParms WithOwnEntities() const;
    /// Lets go of projections and chain before the record itself ends.
    void ReleaseObjects();
};

} // namespace Domain
