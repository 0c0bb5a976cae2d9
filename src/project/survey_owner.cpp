#include "project/survey_owner.h"

#include "foundation/files/paths.h"

#include <algorithm>
#include <array>
#include <filesystem>

namespace App {

bool LiesInProject(std::string_view path, const ProjectPaths &project) {
    const auto asFolder = [](std::string_view text) { // "/a" begins "/ab", too, but "/a/" doesn't
        return (std::filesystem::path(Utils::ExpandFullPath(text)) / "").string();
    };
    return std::ranges::any_of(std::array{&project.ProjectFolder, &project.OutputFolder, &project.ReportFolder},
                               [&, wanted = asFolder(path)](const std::string *folder) {
                                   return !folder->empty() && wanted.starts_with(asFolder(*folder));
                               });
}

bool IsSurveyOf(const ProjectPaths &project, std::string_view savedIn, std::string_view outputFolder) {
    return savedIn.empty() ? outputFolder.empty() || LiesInProject(outputFolder, project)
                           : savedIn == project.ProjectFolder;
}

} // namespace App
