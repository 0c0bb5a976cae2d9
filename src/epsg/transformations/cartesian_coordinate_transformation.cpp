/*
 * Moves geographic points from one datum to another by way of geocentric x, y and z. The
 * constructor works out the ellipsoid and prime meridian of both CRSs and throws a
 * `TransformationError` when either is undefined, so `Convert` can rely on both frames. `Convert`
 * goes from the input ellipsoid to geocentric coordinates, applies the matrix and offset of the
 * shift, and returns to the output ellipsoid.
 */
#include "epsg/transformations/cartesian_coordinate_transformation.h"

#include "epsg/projections/ellipsoid_functions.h"

namespace Domain::EPSG {

namespace {

GeocentricFrame FrameOf(const CoordRefSys *crs, const CoordOp &operation) {
    const CoordRefSys *const horizontal = crs && crs->IsCompound() ? crs->horizontalCRS : crs;
    const auto frame = GetGeocentricFrame(horizontal ? horizontal->datum : nullptr);
    if (!frame) {
        throw TransformationError(operation.name + ": " + (crs ? crs->name + ", ellipsoid or prime meridian" : "CRS") +
                                  " undefined");
    }
    return *frame;
}

} // namespace

// The matrix is the linear form for small angles, with the scale multiplied into every element.
// With rz = 0.000001 and no scale difference, the point (6378000, 0, 0) gets y = 6.378 and keeps
// its x.
GeocentricShift GeocentricShift::Rotation(double rx, double ry, double rz, double scaleDifference) {
    const double m = 1 + scaleDifference;
    GeocentricShift shift;
    shift.matrix = {{{m, -m * rz, m * ry}, {m * rz, m, -m * rx}, {-m * ry, m * rx, m}}};
    return shift;
}

CartesianCoordinateTransformation::CartesianCoordinateTransformation(const TransformationDefinition &definition,
                                                                     const GeocentricShift &shift)
    : input_(FrameOf(definition.inputCRS, definition.operation)),
      output_(FrameOf(definition.outputCRS, definition.operation)), shift_(shift) {}

/// Datums lie so close together that the new latitude and longitude are found from their small differences to the old
/// ones, which takes a fraction of the time.
GeodeticPoint CartesianCoordinateTransformation::Convert(GeodeticPoint point) const {
    const double sinLatitude = std::sin(point.latitude);
    const double cosLatitude = std::cos(point.latitude);
    const double longitude = point.longitude + input_.greenwichLongitude;
    const double sinLongitude = std::sin(longitude);
    const double cosLongitude = std::cos(longitude);
    const auto [axisDistance, oldZ] = ToMeridianPlane(input_.ellipsoid, {sinLatitude, cosLatitude, point.height});
    const double oldX = axisDistance * cosLongitude;
    const double oldY = axisDistance * sinLongitude;

    const auto &[rowX, rowY, rowZ] = shift_.matrix;
    const double x = rowX[0] * oldX + rowX[1] * oldY + rowX[2] * oldZ + shift_.offset[0];
    const double y = rowY[0] * oldX + rowY[1] * oldY + rowY[2] * oldZ + shift_.offset[1];
    const double z = rowZ[0] * oldX + rowZ[1] * oldY + rowZ[2] * oldZ + shift_.offset[2];

    const auto [newSin, newCos, height] = FromMeridianPlane(output_.ellipsoid, {std::sqrt(x * x + y * y), z});
    // By the subtraction formulas the two arguments are the sine and cosine of new minus old
    // latitude.
    const double latitudeChange =
        Atan2(newSin * cosLatitude - newCos * sinLatitude, newCos * cosLatitude + newSin * sinLatitude);
    // Same formulas for longitude. Both arguments carry the distance from the axis as a common
    // factor, which doesn't change the angle, so x and y needn't be normalised.
    const double longitudeChange = Atan2(y * cosLongitude - x * sinLongitude, x * cosLongitude + y * sinLongitude);
    return {point.latitude + latitudeChange, WrapLongitude(longitude + longitudeChange) - output_.greenwichLongitude,
            height};
}

} // namespace Domain::EPSG
