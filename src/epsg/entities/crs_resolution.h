#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Domain::EPSG {

class CoordOp;
class CoordRefSys;

/// Finds how many decimals the CRS's coordinates need to show a distance in metres, notes them in the CRS and returns
/// the step that goes with them. An engineering CRS needs the operations, to find the size of its bins.
double ComputeCRSResolution(CoordRefSys *crs, double groundResolution, const std::vector<CoordOp *> &operations);

/// "31N" of "UTM zone 31N"; empty for other names.
std::string UTMZoneFromName(std::string_view name);

} // namespace Domain::EPSG
