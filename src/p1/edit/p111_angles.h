#pragma once

#include <string>

namespace Domain {

struct CRSSummary;

/// The first (0) or the second (1) coordinate of a point in a geographic CRS, in the order, unit and notation that the
/// header gives that CRS. Latitude and longitude are radians.
std::string P111AngleText(const CRSSummary &crs, int coordinate, double latitude, double longitude);

} // namespace Domain
