#pragma once

#include <string>
#include <vector>

namespace App::Shapefiles {

/// The index, table and CRS that lie beside a shapefile; none for other files.
std::vector<std::string> CompanionFiles(const std::string &path);

} // namespace App::Shapefiles
