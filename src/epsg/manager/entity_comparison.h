#pragma once

#include "epsg/entities/epsg_entities.h"

namespace Domain::EPSG {

class EPSG_ValueChecker;

/// Compare an entity with the one of the same code in the reference database, field by field. Each difference becomes
/// an error of the entity found; false when there is any. Computes the constants of ellipsoids. With a history, which
/// may be null, values are those of the dataset's version that the entity comes from.
bool CompareEntity(CoordRefSys &expected, CoordRefSys &found, const EPSG_ValueChecker *history);
bool CompareEntity(Datum &expected, Datum &found, const EPSG_ValueChecker *history);
bool CompareEntity(Ellipsoid &expected, Ellipsoid &found, const EPSG_ValueChecker *history);
bool CompareEntity(PrimeMeridian &expected, PrimeMeridian &found, const EPSG_ValueChecker *history);
bool CompareEntity(UOM &expected, UOM &found, const EPSG_ValueChecker *history);
bool CompareEntity(Extent &expected, Extent &found, const EPSG_ValueChecker *history);
bool CompareEntity(CoordSys &expected, CoordSys &found, const EPSG_ValueChecker *history);
bool CompareEntity(CoordAxis &expected, CoordAxis &found, const EPSG_ValueChecker *history);
bool CompareEntity(CoordAxisName &expected, CoordAxisName &found, const EPSG_ValueChecker *history);
bool CompareEntity(CoordOpMethod &expected, CoordOpMethod &found, const EPSG_ValueChecker *history);
bool CompareEntity(CoordOp &expected, CoordOp &found, const EPSG_ValueChecker *history);

} // namespace Domain::EPSG
