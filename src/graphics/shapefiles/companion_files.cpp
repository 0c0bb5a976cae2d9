/*
 * Derives the paths of a shapefile's three side files by swapping its extension, without looking
 * whether they exist.
 */
#include "graphics/shapefiles/companion_files.h"

#include "foundation/app_types.h"
#include "foundation/files/paths.h"

namespace App::Shapefiles {

std::vector<std::string> CompanionFiles(const std::string &path) {
    if (!IsShapefileName(path)) {
        return {};
    }
    return {Utils::ChangeFileExt(path, "shx"), Utils::ChangeFileExt(path, "dbf"), Utils::ChangeFileExt(path, "prj")};
}

} // namespace App::Shapefiles
