#pragma once

#include "epsg/domain_summaries.h"

#include <optional>
#include <string>

namespace App::Shapefiles {

/// The well-known text of a .prj file, in Windows-1252. The shift of the summary isn't used. Without one the text says
/// nothing about WGS 84, since zeros would claim that the datum is the same.
std::string MakeProjectionText(const Domain::ProjectionSummary &crs, const std::optional<Domain::Rot7Parms> &toWGS84,
                               bool multiLine = false);

} // namespace App::Shapefiles
