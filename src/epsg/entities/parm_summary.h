#pragma once

#include "epsg/domain_summaries.h"

#include <vector>

namespace Domain::EPSG {

class CoordOp;
class UOM;

/// The parameters of an operation's method for people and programs that see no unit beside the value: angles in decimal
/// degrees, small rotations in arc-seconds, scale differences in ppm, lengths in the unit given, metres without one.
/// What has no customary unit stays as stored. Each row names its unit.
std::vector<ParmSummary> SummariseParameters(const CoordOp &operation, const UOM *lengthUnit = nullptr);

} // namespace Domain::EPSG
