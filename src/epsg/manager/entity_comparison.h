#pragma once

#include "epsg/entities/epsg_entities.h"

namespace Domain::EPSG {

/// Compare an entity with the one of the same code in the reference database, field by field. Each difference becomes
/// an error of the entity found; false when there is any. Computes the constants of ellipsoids.
bool CompareEntity(CoordRefSys &expected, CoordRefSys &found);
bool CompareEntity(Datum &expected, Datum &found);
bool CompareEntity(Ellipsoid &expected, Ellipsoid &found);
bool CompareEntity(PrimeMeridian &expected, PrimeMeridian &found);
bool CompareEntity(UOM &expected, UOM &found);
bool CompareEntity(Extent &expected, Extent &found);
bool CompareEntity(CoordSys &expected, CoordSys &found);
bool CompareEntity(CoordAxis &expected, CoordAxis &found);
bool CompareEntity(CoordAxisName &expected, CoordAxisName &found);
bool CompareEntity(CoordOpMethod &expected, CoordOpMethod &found);
bool CompareEntity(CoordOp &expected, CoordOp &found);

} // namespace Domain::EPSG
