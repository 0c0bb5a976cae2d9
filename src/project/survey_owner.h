#pragma once

#include "project/project_paths.h"

#include <string_view>

namespace App {

/// Whether the path lies in one of the project's folders.
bool LiesInProject(std::string_view path, const ProjectPaths &project);

/// What a tool's parameter file says of a survey (folders, names, CRS) counts only in the project that the file was
/// last saved in; elsewhere a window begins without, unless the user opens the file by hand. `savedIn` is the folder of
/// that project. Files of an older form lack it, and the output folder decides.
bool IsSurveyOf(const ProjectPaths &project, std::string_view savedIn, std::string_view outputFolder);

} // namespace App
