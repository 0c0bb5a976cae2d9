#pragma once

#include <string_view>

/// Files give coordinates in the order and the units of their CRS's axes. Computations want easting before northing, in
/// the CRS's unit, or latitude before longitude, in radians. A compound CRS counts as its horizontal part; coordinates
/// of other kinds of CRS are the same in both forms, and `App::NullValue` stays what it is.
namespace Domain {

namespace EPSG {
class CoordRefSys;
}

struct CoordinatePair {
    double first = 0;
    double second = 0;
};

/// From coordinates 1 and 2 of a file to easting and northing, or latitude and longitude. An angle whose axis has no
/// unit is in degrees.
CoordinatePair FromAxisOrder(const EPSG::CoordRefSys &crs, CoordinatePair inFile);
CoordinatePair ToAxisOrder(const EPSG::CoordRefSys &crs, CoordinatePair computed);

/// The CRS itself unless it is compound; null when that lacks the part.
const EPSG::CoordRefSys *HorizontalPart(const EPSG::CoordRefSys &crs);
/// Whether coordinate 1 is a northing or latitude. Without axes, it is for a geographic CRS alone.
bool IsNorthFirst(const EPSG::CoordRefSys &crs);
/// Whether a coordinate is a northing or latitude. Names tell better than orientations: both axes of a polar grid point
/// north.
bool PointsNorth(std::string_view axisName, std::string_view orientation);

} // namespace Domain
