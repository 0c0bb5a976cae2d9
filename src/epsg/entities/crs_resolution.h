#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Domain::EPSG {

class CoordOp;
class CoordRefSys;

/// Finds what a distance in metres is in the CRS's coordinates, and how many decimals show it; notes both in the CRS
/// and returns the first. Angles are degrees of latitude. An engineering CRS needs the operations, to find the size of
/// its bins.
double ComputeCRSResolution(CoordRefSys *crs, double groundResolution, const std::vector<CoordOp *> &operations);

/// "31N" of "UTM zone 31N"; empty for other names.
std::string UTMZoneFromName(std::string_view name);

} // namespace Domain::EPSG
