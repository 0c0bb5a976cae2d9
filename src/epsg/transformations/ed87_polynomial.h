#pragma once

#include "epsg/entities/epsg_entities.h"

#include <vector>

namespace Domain::EPSG {

/// Appends the 30 coefficients of the polynomial between ED50 and ED87 that the North Sea agreed on, EPSG operation
/// 15753, for headers that name the polynomial alone. `reverse` is the way back, from ED87. The caller adds the
/// evaluation point and the scaling.
void AppendFixedPolynomialCoefficients(std::vector<CoordOpParmVal> &values, bool reverse);

} // namespace Domain::EPSG
