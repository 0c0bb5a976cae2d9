#pragma once

#include "graphics/coord_converter.h"

#include <memory>

namespace Domain::EPSG {
class CoordinateTransformation;
class Projection;
} // namespace Domain::EPSG

namespace App {

/// The coordinates of a map; by default degrees on WGS 84. What it points at must outlive the conversions.
struct MapCRS {
    /// Without one the map is in degrees.
    const Domain::EPSG::Projection *projection = nullptr;
    /// To the map's geographic CRS. Null where the map is on WGS 84 or its shift is unknown.
    const Domain::EPSG::CoordinateTransformation *fromWGS84 = nullptr;
    bool onWGS84 = true; ///< or, for want of a shift, within a metre or two of it
    double semiMajorAxis = 6378137;
    double inverseFlattening = 298.257223563;
    double primeMeridian = 0; ///< degrees from Greenwich

    /// The summary is that of `CoordRefSys::GetProjectionSummary`.
    static MapCRS Of(const Domain::ProjectionSummary &crs, const Domain::EPSG::Projection *projection,
                     const Domain::EPSG::CoordinateTransformation *fromWGS84);
};

/// Takes a point from the file's grid over WGS 84 to the map's. A file without a datum shift of its own is taken to be
/// on the map's datum where it has its ellipsoid and prime meridian, unless either is WGS 84 by name. Where a shift is
/// needed and unknown, and the datum isn't one that lies within a metre or two of WGS 84, the converter is ready and
/// says so in its `ErrorText`.
class EPSGGraphicsFileCoordConverter final : public GraphicsFileCoordConverter {
  public:
    explicit EPSGGraphicsFileCoordConverter(const MapCRS &map);
    ~EPSGGraphicsFileCoordConverter() override;

    void Setup() override;
    bool Convert(double &x, double &y) override;

  private:
    struct Source;

    bool SetUpProjection();
    void SetUpShift();

    MapCRS map_;
    std::unique_ptr<Source> source_;
};

/// Longitudes and latitudes in degrees on WGS 84.
GraphicsFileCRS WGS84Degrees();

} // namespace App
