/*
 * Takes what a replay needs of a file's CRS out of the reader's database, so that nothing here
 * refers to the reader afterwards. The constructor fills the members; when the header can't be
 * loaded they stay empty, and the conversions then return nothing. ToDegrees is the base of the
 * rest: DensifyWaypoints uses it to follow geodesics between waypoints, and GetLimitsAround to
 * find the region of the line.
 */
#include "qc/replay/replay_geodesy.h"

#include "epsg/entities/geodesics.h"
#include "epsg/epsg_module_data.h"
#include "epsg/projections/projection.h"
#include "epsg/transformations/coordinate_transformation.h"
#include "foundation/text/number_text.h"
#include "p1/reader/p1_reader.h"

#include <algorithm>

namespace Domain {

namespace {

/// Codes and names won't do: each file's header is mapped into a database of its own.
std::string KeyOf(const ProjectionSummary &crs, bool onWGS84, const std::optional<Rot7Parms> &knownShift) {
    // Files without a known shift get NoValue in the key, which keeps them apart from files whose
    // shift is zero.
    const Rot7Parms shift = knownShift.value_or(Rot7Parms{.dx = NoValue});
    std::string key = std::to_string(crs.method.code) + (onWGS84 ? " WGS 84" : "");
    for (const double value :
         {crs.ellipsoid.semiMajorAxis, crs.ellipsoid.inverseFlattening, crs.primeMeridian.longitude,
          crs.linearUnitFactor, shift.dx, shift.dy, shift.dz, shift.rx, shift.ry, shift.rz, shift.scale}) {
        // The blank keeps neighbouring values apart: 1 and 23 would otherwise read like 12 and 3.
        key += " " + Utils::FormatGeneral(value);
    }
    for (const ParmSummary &parameter : crs.parameters) {
        key += " " + parameter.value;
    }
    return key;
}

} // namespace

ReplayGeodesy::ReplayGeodesy(IP1Reader &reader, const std::string &databasesFolder) {
    EPSG::EPSG_ModuleData geodesy(reader.GetProjectedCRSCode(), databasesFolder);
    geodesy.DisablePopulate();
    if (!geodesy.OpenWorkingDb(reader.GetEPSGDB()) || !geodesy.LoadProjectedCRS()) {
        return;
    }
    geodesy.LoadWGS84();
    std::string reason;
    projection_ = EPSG::CreateProjection(geodesy.GetProjectedCRS(), reason);
    if (projection_) {
        const ProjectionSummary summary = geodesy.GetProjectedCRS()->GetProjectionSummary();
        fromWGS84_ = geodesy.CreateTransformationFromWGS84();
        // Without an epoch in the file, or a dated form for it, the transformation stays as it was
        // created.
        if (const auto epoch = reader.GetGeneralInfo(false).GetCoordinateEpoch(); epoch && fromWGS84_) {
            if (auto dated = fromWGS84_->AtEpoch(*epoch)) {
                fromWGS84_ = std::move(dated);
            }
        }
        // Built after the dated transformation has taken its place, since it is given plain
        // pointers to both objects. The shared pointers beside it keep those alive, in copies of
        // this object too.
        map_ = App::MapCRS::Of(summary, projection_.get(), fromWGS84_.get());
        key_ = KeyOf(summary, map_.onWGS84, geodesy.GetTransformationParameters());
    }
    // The constants are copied into an object of their own, because the database object ends with
    // this constructor.
    if (const auto frame = EPSG::GetGeocentricFrame(geodesy.GetBaseGeographicCRS()->datum)) {
        ellipsoid_ = std::make_shared<EPSG::EllipsoidConstants>(frame->ellipsoid);
    }
}

std::optional<App::Coord2D> ReplayGeodesy::ToDegrees(App::Coord2D grid) const {
    double latitude = 0;
    double longitude = 0;
    if (!projection_ || !projection_->GridToGeographic(grid.x, grid.y, latitude, longitude)) {
        return {};
    }
    // The projection works in radians. Longitude goes into x and latitude into y.
    return App::Coord2D{longitude / App::DegToRad, latitude / App::DegToRad};
}

std::vector<P1Waypoint> ReplayGeodesy::DensifyWaypoints(const std::vector<P1Waypoint> &waypoints) const {
    std::vector<P1Waypoint> line;
    for (std::size_t i = 0; i < waypoints.size(); ++i) {
        // The flag tells the given waypoints from the points put in between, for the plotter marks
        // and numbers only flagged ones.
        line.emplace_back(waypoints[i]).flag = true;
        if (i + 1 < waypoints.size()) {
            AddGeodesic(waypoints[i], waypoints[i + 1], line);
        }
    }
    return line;
}

void ReplayGeodesy::AddGeodesic(const P1Waypoint &from, const P1Waypoint &to, std::vector<P1Waypoint> &line) const {
    constexpr double Spacing = 10000;
    const auto start = ToDegrees({from.easting, from.northing});
    const auto end = ToDegrees({to.easting, to.northing});
    // The two waypoints then simply follow each other, which draws a straight line between them.
    if (!start || !end || !ellipsoid_) {
        return;
    }
    const double latitude1 = start->y * App::DegToRad;
    const double longitude1 = start->x * App::DegToRad;
    double distance = 0;
    double azimuth = 0;
    double back = 0;
    EPSG::VincentyInverse(*ellipsoid_, latitude1, longitude1, end->y * App::DegToRad, end->x * App::DegToRad, distance,
                          azimuth, back);
    // Each point is reckoned from the start, so errors don't add up along the line. A distance of
    // 25 km gives points at 10 and 20 km; one below 10 km gives none. The end itself is added by
    // DensifyWaypoints.
    for (double along = Spacing; along <= distance; along += Spacing) {
        double latitude = 0;
        double longitude = 0;
        P1Waypoint point;
        // A point that can't be computed or projected is left out, and the line goes on to the
        // next.
        if (EPSG::VincentyDirect(*ellipsoid_, latitude1, longitude1, along, azimuth, latitude, longitude, back) &&
            projection_->GeographicToGrid(latitude, longitude, point.easting, point.northing)) {
            line.push_back(point);
        }
    }
}

App::BoundingBox ReplayGeodesy::GetLimitsAround(const std::vector<P1Waypoint> &waypoints) const {
    if (waypoints.empty()) {
        return {};
    }
    const auto first = ToDegrees({waypoints.front().easting, waypoints.front().northing});
    const auto last = ToDegrees({waypoints.back().easting, waypoints.back().northing});
    if (!first || !last) {
        return {};
    }
    // The file's longitudes count from its own prime meridian; adding that makes them count from
    // Greenwich.
    double west = std::min(first->x, last->x) + map_.primeMeridian;
    double east = std::max(first->x, last->x) + map_.primeMeridian;
    // For waypoints at 179 and -179 degrees the smaller value is the eastern end. After the swap
    // the limits run from 178 to -178, with west greater than east.
    if (west < -90 && east > 90) { // across the 180th meridian
        std::swap(west, east);
    }
    return {west - 1, east + 1, std::min(first->y, last->y) - 1, std::max(first->y, last->y) + 1};
}

} // namespace Domain
