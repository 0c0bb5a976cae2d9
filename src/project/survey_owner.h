#pragma once

#include "project/tarvomi_project.h"

#include <string>
#include <string_view>
#include <vector>

namespace App {

/// All projects share a tool's parameter files, so what such a file says of a survey (folders, names, CRS) counts only
/// in the project that it was last saved in, unless the user opens the file by hand. A survey is told by its database
/// folder, where copies of what was last saved wait for the next time, wherever that folder is moved or copied to.
/// A window
///     asks `IsSurveyOf` for the file that it begins with, and else takes the survey from the first of `SurveyCopies`
///     that there is, or begins without;
///     calls `KeepOtherSurvey` before it first saves such a file, and saves all copies with it; but saves nothing, and
///     says `UnreadSurvey`, after the user has cancelled the reading of the copies.
struct SurveyOwner {
    std::string databaseFolder; ///< empty in files of older forms, where one of the last two decides
    std::string projectName;
    std::string projectFolder;
    std::string outputFolder;
};

inline constexpr char UnreadSurvey[] =
    "What this project had here last has not been read from its database folder, and would be lost. Close the window "
    "and open it again.";

bool IsSurveyOf(const TarvomiProjectMainParms &project, const SurveyOwner &savedIn);

/// The project's own copy, and that of the last project with this database folder: "Save Project As" leaves several
/// with one, and the name may change. `tool` is a file name.
std::vector<std::string> SurveyCopies(const std::string &databaseFolder, const std::string &projectName,
                                      std::string_view tool);

/// Another survey is going to take the place of its owner's in that file: keeps it under a numbered name, `kept`, when
/// the owner has no copy. Returns why that failed, or nothing.
std::string KeepOtherSurvey(const std::string &fileName, const std::vector<std::string> &copies, std::string &kept);

} // namespace App
