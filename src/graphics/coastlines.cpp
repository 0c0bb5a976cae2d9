/*
 * Loads a shoreline file, cuts it to an area around the limits and fits it to the map's grid. The
 * order matters: CutTo works on degrees from within the callback of Load, and only afterwards does
 * ClampToLimits pull the points into the rectangle that GridRectangle finds in grid coordinates.
 * The margin added before the cut is what fills that rectangle up to its edges once the surplus is
 * pulled in.
 */
#include "graphics/coastlines.h"

#include "epsg/projections/projection.h"
#include "foundation/files/paths.h"
#include "graphics/bounds.h"
#include "graphics/canvas_geometry.h"

#include <algorithm>
#include <cmath>

namespace App::Coastlines {

using Shapefiles::shPoint_struct;
using Shapefiles::shPolygon_struct;

namespace {

// Indexed by the resolution in the parameters, so the order counts.
constexpr const char *FileNames[] = {"GSHHS_i_L1.shp", "GSHHS_h_L1.shp", "GSHHS_f_L1.shp"};

/// Rising both ways, and beyond 180 degrees east where they cross that meridian.
BoundingBox InOrder(BoundingBox limits) {
    // 170 to -170 differ by 340, so the east becomes 190. 20 to 10 differ by only 10 and are
    // swapped below. 180 to -180 differ by exactly 360 and become the whole world, from -180 to
    // 180.
    if (limits.xMin - limits.xMax > 180 && limits.xMin - limits.xMax < 360) {
        limits.xMax += 360;
    }
    return {std::min(limits.xMin, limits.xMax), std::max(limits.xMin, limits.xMax), std::min(limits.yMin, limits.yMax),
            std::max(limits.yMin, limits.yMax)};
}

/// Wide enough to fill the corners of the grid's rectangle, which lie outside the limits.
BoundingBox WithMargin(const BoundingBox &limits) {
    const double width = limits.xMax - limits.xMin;
    const double margin = std::clamp(std::max(width, limits.yMax - limits.yMin) / 2, 1.0, 15.0);
    // Keeps the area within one turn, or land would appear twice. A width of 350 leaves 5 degrees
    // on each side, though the margin is 15; from 360 on nothing is added.
    const double sideMargin = std::clamp((360 - width) / 2, 0.0, margin);
    constexpr double NearPole = 89.9; // which many projections can't show
    return {limits.xMin - sideMargin, limits.xMax + sideMargin, std::max(limits.yMin - margin, -NearPole),
            std::min(limits.yMax + margin, NearPole)};
}

/// Appends the closed ring, with points put into long edges: what is straight in degrees bends on the grid.
void AppendRing(std::span<const Gui::PixelPoint> ring, shPolygon_struct &polygon) {
    constexpr double LongestEdge = 0.1;
    polygon.parts.push_back(static_cast<int>(polygon.points.size()));
    // The ring must not be empty. Starting from its last point makes the first and last points
    // written the same, which closes the part.
    Gui::PixelPoint from = ring.back();
    polygon.points.push_back({from.x, from.y});
    for (const Gui::PixelPoint to : ring) {
        // An edge of 0.25 degrees gets 3 steps. Between equal points there are none, so nothing is
        // written twice.
        const double steps = std::ceil(std::max(std::abs(to.x - from.x), std::abs(to.y - from.y)) / LongestEdge);
        for (int step = 1; step <= steps; ++step) {
            polygon.points.push_back({std::lerp(from.x, to.x, step / steps), std::lerp(from.y, to.y, step / steps)});
        }
        from = to;
    }
}

/// Far from its meridian a projection gives nonsense, so continents are cut while they are in degrees.
void CutTo(const BoundingBox &area, std::vector<shPolygon_struct> &polygons) {
    std::vector<Gui::PixelPoint> ring;
    for (shPolygon_struct &polygon : polygons) {
        shPolygon_struct cut;
        for (std::size_t part = 0; part < polygon.parts.size(); ++part) {
            for (const double turn : {-360.0, 0.0, 360.0}) {
                // Passes over turns that can't bring land into the area, taking the file's
                // longitudes to lie between -180 and 360. For an area from 165 to 195, 0 finds the
                // land up to 180 and 360 brings -170 to 190, while -360 would need longitudes from
                // 525 on.
                if (area.xMax - turn < -180 || area.xMin - turn > 360) {
                    continue;
                }
                ring.clear();
                for (const shPoint_struct &point : polygon.Part(part)) {
                    ring.push_back({point.x + turn, point.y});
                }
                const auto inside = Gui::ClipPolygon(ring, {area.xMin, area.yMin, area.xMax, area.yMax});
                // Fewer than three points enclose nothing.
                if (inside.size() >= 3) {
                    AppendRing(inside, cut);
                }
            }
        }
        polygon = std::move(cut);
    }
    std::erase_if(polygons, [](const shPolygon_struct &polygon) { return polygon.points.empty(); });
}

/// Around the whole outline of the limits, since parallels bulge beyond the corners.
BoundingBox GridRectangle(const BoundingBox &limits, const MapCRS &map) {
    // Each side is sampled at 65 points, both ends included.
    constexpr int Steps = 64;
    Bounds bounds;
    const auto add = [&](double longitude, double latitude) {
        double x = 0;
        double y = 0;
        // The projection counts longitudes from the map's own prime meridian and in radians.
        // Points it can't convert are left out; if none can be, the result is a default box.
        if (map.projection->GeographicToGrid(latitude * DegToRad, (longitude - map.primeMeridian) * DegToRad, x, y)) {
            bounds.Add(x, y);
        }
    };
    for (int step = 0; step <= Steps; ++step) {
        const double along = static_cast<double>(step) / Steps;
        add(std::lerp(limits.xMin, limits.xMax, along), limits.yMin);
        add(std::lerp(limits.xMin, limits.xMax, along), limits.yMax);
        add(limits.xMin, std::lerp(limits.yMin, limits.yMax, along));
        add(limits.xMax, std::lerp(limits.yMin, limits.yMax, along));
    }
    return bounds.IsEmpty() ? BoundingBox() : bounds.box;
}

// Moves points instead of cutting, so the parts keep their point counts and land outside is
// flattened onto the sides of the box.
void ClampToLimits(const BoundingBox &box, bool addBoundary, Shapefiles::ShapeFileReader &shapes) {
    for (shPolygon_struct &polygon : shapes.Polygons) {
        for (shPoint_struct &point : polygon.points) {
            point.x = std::clamp(point.x, box.xMin, box.xMax);
            point.y = std::clamp(point.y, box.yMin, box.yMax);
        }
    }
    if (addBoundary) {
        // One part, starting at index 0; the first corner is repeated to close the line.
        shapes.Polylines.push_back({{0},
                                    {{box.xMin, box.yMin},
                                     {box.xMax, box.yMin},
                                     {box.xMax, box.yMax},
                                     {box.xMin, box.yMax},
                                     {box.xMin, box.yMin}}});
    }
}

} // namespace

std::unique_ptr<GraphicsFile> LoadCoastlines(const parms_struct &parms, std::string &errorText) {
    const bool known = parms.resolution >= 0 && parms.resolution < std::ssize(FileNames);
    const std::string folder = Utils::CombinePath(parms.databasesFolder, "Maps");
    const std::string path = known ? Utils::CombinePath(folder, FileNames[parms.resolution]) : "";
    const BoundingBox limits = InOrder(parms.limits);
    const BoundingBox area = limits.IsValid() ? WithMargin(limits) : BoundingBox();
    // CutTo brings land at -170 to 190, but before that it lies outside an area of 165 to 195. The
    // box handed to the file then has to take in all longitudes.
    const bool wraps = area.xMin < -180 || area.xMax > 180;

    auto file = std::make_unique<GraphicsFile>(path, parms.colour, parms.holeColour, true,
                                               wraps ? BoundingBox{-360, 360, area.yMin, area.yMax} : area,
                                               std::make_unique<EPSGGraphicsFileCoordConverter>(parms.map));
    file->Load([&](Shapefiles::ShapeFileReader &shapes) {
        static_cast<GraphicsFileCRS &>(shapes) = WGS84Degrees();
        if (area.IsValid()) {
            CutTo(area, shapes.Polygons);
        }
    });
    errorText = file->GetErrorText();
    // Replaces whatever loading reported, as this text tells the user which file to put where.
    if (known && !Utils::FileExists(path)) {
        errorText = "The coastline file " + Utils::ExtractFileName(path) + " is missing in the folder " + folder + "\n";
    }
    // Without a projection there is no grid rectangle, so the points aren't clamped and no
    // boundary is added.
    if (parms.map.projection && file->ShapeReader) {
        ClampToLimits(GridRectangle(limits, parms.map), parms.addBoundary, *file->ShapeReader);
        // Has to follow the clamping, which changed the points behind the file's back.
        file->ShapesChanged();
    }
    return file;
}

} // namespace App::Coastlines
