/*
 * Tells whether a survey saved in a shared parameter file belongs to the open project, names the
 * copies kept in a database folder, and rescues another project's survey before its file is
 * overwritten.
 */
#include "project/survey_owner.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/files/real_path.h"
#include "foundation/files/safe_file.h"

#include <algorithm>
#include <array>
#include <filesystem>

namespace App {

namespace {

// Both sides go through `RealPath` before the text comparison, so that different spellings of one
// folder can match. The folder itself counts as inside.
bool LiesInProject(const std::string &path, const ProjectPaths &project) {
    const auto asFolder = [](const std::string &text) { // "/a" begins "/ab", too, but "/a/" doesn't
        return (std::filesystem::path(Utils::RealPath(text)) / "").string();
    };
    return std::ranges::any_of(std::array{&project.ProjectFolder, &project.OutputFolder, &project.ReportFolder},
                               [&, wanted = asFolder(path)](const std::string *folder) {
                                   return !folder->empty() && wanted.starts_with(asFolder(*folder));
                               });
}

} // namespace

bool IsSurveyOf(const TarvomiProjectMainParms &project, const SurveyOwner &savedIn) {
    const ProjectPaths &paths = project.Paths;
    // The first mark that is filled in decides alone: with a database folder, another project name
    // means no, whatever the older marks say. A file without any of the three folders passes as
    // this project's.
    if (!savedIn.databaseFolder.empty()) {
        return savedIn.projectName == project.ProjectName &&
               Utils::IsSamePlace(savedIn.databaseFolder, paths.DatabaseFolder);
    }
    if (!savedIn.projectFolder.empty()) {
        return Utils::IsSamePlace(savedIn.projectFolder, paths.ProjectFolder);
    }
    return savedIn.outputFolder.empty() || LiesInProject(savedIn.outputFolder, paths);
}

std::vector<std::string> SurveyCopies(const std::string &databaseFolder, const std::string &projectName,
                                      std::string_view tool) {
    const std::string last = PathInFolder(databaseFolder, tool);
    // The project's own copy must stay first, since `KeepOtherSurvey` looks at the front one
    // alone.
    return last.empty() ? std::vector<std::string>()
                        : std::vector{Utils::InsertFileNameSuffix(last, "." + projectName), last};
}

std::string KeepOtherSurvey(const std::string &fileName, const std::vector<std::string> &copies, std::string &kept) {
    // An empty result also means that there was nothing to keep; `kept` is then left untouched.
    if (!Utils::FileExists(fileName) || (!copies.empty() && Utils::FileExists(copies.front()))) {
        return {};
    }
    // The next free number spares files that were kept earlier. `kept` is set even if the copying
    // then fails.
    kept = Utils::NumberedFileName(Utils::RemoveFileExt(fileName), Utils::ExtractFileExtNoDot(fileName),
                                   Utils::NumberedName::NextFree);
    std::string bytes;
    std::string reason;
    return !Utils::ReadWholeFile(fileName, bytes)      ? "cannot read " + fileName
           : !SafeFile::WriteAll(kept, bytes, &reason) ? reason
                                                       : std::string();
}

} // namespace App
