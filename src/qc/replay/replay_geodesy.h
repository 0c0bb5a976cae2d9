#pragma once

#include "foundation/app_types.h"
#include "graphics/epsg_coord_converter.h"
#include "project/waypoint_parms.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Domain {

class IP1Reader;
namespace EPSG {
struct EllipsoidConstants;
}

/// The CRS of a replayed file, as a value that outlives the reader and may cross threads.
class ReplayGeodesy {
  public:
    ReplayGeodesy() = default;
    /// Without a projection when the file's header gives none.
    ReplayGeodesy(IP1Reader &reader, const std::string &databasesFolder);

    bool HasProjection() const { return projection_ != nullptr; }
    /// Good while this or a copy lives.
    const App::MapCRS &GetMap() const { return map_; }
    /// Equal for files in which a place has the same coordinates.
    const std::string &GetKey() const { return key_; }

    /// Longitude and latitude in degrees, on the file's datum and from its prime meridian.
    std::optional<App::Coord2D> ToDegrees(App::Coord2D grid) const;
    /// With a further point every 10 km along the geodesics. The given ones have their `flag` set.
    std::vector<P1Waypoint> DensifyWaypoints(const std::vector<P1Waypoint> &waypoints) const;
    /// A degree around the first and last waypoint, as the coastline takes its limits; empty when they are nowhere.
    App::BoundingBox GetLimitsAround(const std::vector<P1Waypoint> &waypoints) const;

  private:
    void AddGeodesic(const P1Waypoint &from, const P1Waypoint &to, std::vector<P1Waypoint> &line) const;

    std::shared_ptr<const EPSG::Projection> projection_;
    std::shared_ptr<const EPSG::CoordinateTransformation> fromWGS84_;
    std::shared_ptr<const EPSG::EllipsoidConstants> ellipsoid_;
    App::MapCRS map_;
    std::string key_;
};

} // namespace Domain
