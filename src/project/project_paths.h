#pragma once

#include <string>
#include <string_view>

namespace App {

/// The folders of a project.
struct ProjectPaths {
    std::string ProjectFolder; ///< the project's P1 files
    std::string DatabaseFolder;
    std::string OutputFolder;
    std::string ReportFolder;

    /// All below one folder.
    void SetLocal(std::string_view folder);
    /// The layout of the cloud QC service when that is on: on its own computer, or in its upload area.
    void SetForProject(std::string_view name, std::string_view folder, bool applyCloudQC, bool onLocalComputer,
                       std::string_view cloudRoot);
    /// Where tools write now that wrote to `folder` in the `former` folders. When the output folder has become another,
    /// what lay in that one or in the folder of the P1 files has moved along with it. A folder elsewhere stays.
    std::string Follow(const std::string &folder, const ProjectPaths &former) const;
    bool operator==(const ProjectPaths &) const = default;

    void Fields(auto &f) {
        f("Projectfolder", ProjectFolder);
        f("database_dir", DatabaseFolder);
        f("output_dir", OutputFolder);
        f("report_dir", ReportFolder);
    }
};

/// Where the program keeps project files. Not created here.
std::string GetProjectsFolder();
std::string GetProjectFileName(std::string_view folder, std::string_view name);
/// Project files are named after their projects: a name is no path, and not empty.
bool IsValidProjectName(std::string_view name);
/// The path of a file in a folder; empty without a folder, so that nothing lands where the program happens to run.
std::string PathInFolder(std::string_view folder, std::string_view name);

} // namespace App
