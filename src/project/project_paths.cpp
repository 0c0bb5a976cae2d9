/*
 * Lays out a project's folders, locally or for the cloud QC service, and moves a tool's folder
 * along when the layout changes. Comparisons go through PlainPath, and paths are joined by
 * PathInFolder, so an empty base folder gives empty paths.
 */
#include "project/project_paths.h"

#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"

namespace App {

namespace {

constexpr char DatabaseSubfolder[] = "Tarvomi Database";
constexpr char OutputSubfolder[] = "Tarvomi Output";
constexpr char ReportSubfolder[] = "Tarvomi Reports";

/// One text for a folder, whichever system has written its path.
std::string PlainPath(const std::string &folder) {
    std::string path = Utils::ReplaceText(folder, "\\", "/");
    // When nothing but slashes is left, `npos` + 1 is 0 and the path becomes empty.
    path.resize(path.find_last_not_of('/') + 1);
    return path;
}

} // namespace

void ProjectPaths::SetLocal(std::string_view folder) {
    *this = {.ProjectFolder = std::string(folder),
             .DatabaseFolder = PathInFolder(folder, DatabaseSubfolder),
             .OutputFolder = PathInFolder(folder, OutputSubfolder),
             .ReportFolder = PathInFolder(folder, ReportSubfolder)};
}

void ProjectPaths::SetForProject(std::string_view name, std::string_view folder, bool applyCloudQC,
                                 bool onLocalComputer, std::string_view cloudRoot) {
    if (!applyCloudQC) {
        SetLocal(folder);
    } else if (onLocalComputer) {
        SetLocal(cloudRoot);
        // SetLocal has set all four folders, so this one must be replaced after it.
        ProjectFolder = PathInFolder(cloudRoot, "P1");
    } else {
        SetLocal(PathInFolder(PathInFolder(cloudRoot, "Halvo_Projects"), name));
        ProjectFolder = PathInFolder(PathInFolder(PathInFolder(cloudRoot, "Ostrel_Uploads"), name), "P1");
    }
}

std::string ProjectPaths::Follow(const std::string &folder, const ProjectPaths &former) const {
    if (PlainPath(OutputFolder) == PlainPath(former.OutputFolder)) {
        return folder; // only the P1 files may come from elsewhere now
    }
    // The closing slash keeps "/a/Out2" from passing as a part of "/a/Out".
    const std::string path = PlainPath(folder) + '/';
    // The output folder comes first because SetLocal puts it inside the project folder. With
    // "/a/Tarvomi Output" now "/b/Tarvomi Output" and "/a" now "/b/P1", "/a/Tarvomi Output/x" must
    // become "/b/Tarvomi Output/x", not "/b/P1/Tarvomi Output/x".
    for (const auto part : {&ProjectPaths::OutputFolder, &ProjectPaths::ProjectFolder}) {
        const std::string then = PlainPath(former.*part) + '/';
        // A bare "/" stands for a former folder that was empty; it would match every path from the
        // root.
        if (then != "/" && Utils::SameText(path.substr(0, then.size()), then)) {
            const bool stays = PlainPath(this->*part) + '/' == then;
            return stays ? folder : PlainPath(PathInFolder(this->*part, path.substr(then.size())));
        }
    }
    return folder;
}

std::string GetProjectsFolder() { return Utils::CombinePath(Utils::GetDataFolder(), "Project"); }

std::string GetProjectFileName(std::string_view folder, std::string_view name) {
    return Utils::CombinePath(folder, std::string(name) + ".prj");
}

bool IsValidProjectName(std::string_view name) {
    // A name passes only if trimming and replacing invalid characters leave it as it is, so the
    // file name equals the project name.
    return !name.empty() && Utils::Trim(name) == name && Utils::MakeValidFileName(name, "_") == name;
}

std::string PathInFolder(std::string_view folder, std::string_view name) {
    return folder.empty() ? std::string() : Utils::CombinePath(folder, name);
}

} // namespace App
