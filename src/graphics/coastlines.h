#pragma once

#include "graphics/epsg_coord_converter.h"
#include "graphics/graphics_file.h"

#include <memory>
#include <string>

/// The shoreline of the world, from the GSHHS shapefiles that the user has put into the folder "Maps".
namespace App::Coastlines {

inline constexpr Colour LandColour = 0x8CD5F7;

struct parms_struct {
    std::string databasesFolder; ///< which holds "Maps"
    int resolution = 0;          ///< 0 low, 1 medium, 2 high
    Colour colour = LandColour;
    Colour holeColour = LandColour;
    MapCRS map;
    /// Degrees. Across the 180th meridian they are 170 to -170, or 170 to 190.
    BoundingBox limits;
    bool addBoundary = false; ///< the outline of the rectangle, as a polyline
};

/// The land within the limits, in the map's coordinates; on a grid it is pulled into the rectangle around the limits.
/// Never null: where the file is missing, or anything else is amiss, the text is for the user. Takes seconds at high
/// resolution.
std::unique_ptr<GraphicsFile> LoadCoastlines(const parms_struct &parms, std::string &errorText);

} // namespace App::Coastlines
