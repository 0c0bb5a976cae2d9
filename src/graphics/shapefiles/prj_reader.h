#pragma once

#include "graphics/coord_converter.h"

#include <string>
#include <string_view>

namespace App::Shapefiles {

/// Fills a new `crs` from the well-known text of a .prj file, as far as it gets. Returns what stopped it, such as
/// "No datum", or nothing. The text of a geographic CRS is of use, though it ends with "No projection".
std::string ReadProjectionText(std::string_view text, GraphicsFileCRS &crs);

} // namespace App::Shapefiles
