#include "gui/base/application_data.h"

#include "foundation/paths.h"
#include "project/tarvomi_project_manager.h"

namespace App {

void ApplicationData::LoadSettings() {
    Settings.Load();
    std::erase_if(Settings.RecentProjects, [](const std::string &name) {
        return !IsValidProjectName(name) || !Utils::FileExists(GetProjectFileName(GetProjectsFolder(), name));
    });
}

bool ApplicationData::SaveSettings() const { return Settings.Save(); }

bool ApplicationData::LoadProject(std::string *warning) {
    if (!TarvomiProjectManager::Load(ProjectFileName, Project))
        return false;
    ProjectName = Project.main.ProjectName = Utils::ExtractFileStem(ProjectFileName);
    const std::string problem = TarvomiProjectManager::PrepareForUse(Project);
    if (warning)
        *warning = problem;
    return true;
}

bool ApplicationData::SaveProject(std::string *error) const {
    return TarvomiProjectManager::Save(ProjectFileName, Project, error);
}

Domain::P1ReaderParms ApplicationData::GetP1ReaderParms() const {
    return {.DatabasesFolder = Settings.DatabasesFolder,
            .NumShotsForNodeSearch = Project.main.NumShotsForNodeSearch,
            .AllowShortLines = Project.main.AllowShortLines,
            .AllowWaypointsAfterHeader = Project.main.AllowWaypointsAfterHeader};
}

void ApplicationData::EndProcess() {
    // An end too many must not hide a run that is still active.
    if (ActiveProcessCount > 0)
        --ActiveProcessCount;
}

int ApplicationData::BeginBackgroundProcess(std::function<void()> cancel) {
    BeginProcess();
    backgroundProcesses_.emplace_back(++lastBackgroundProcess_, std::move(cancel));
    return lastBackgroundProcess_;
}

void ApplicationData::EndBackgroundProcess(int process) {
    if (std::erase_if(backgroundProcesses_, [process](const auto &known) { return known.first == process; }) > 0)
        EndProcess();
}

void ApplicationData::CancelBackgroundProcesses() {
    // A copy, since a run may end within the call.
    for (const auto &process : std::vector(backgroundProcesses_))
        process.second();
}

} // namespace App
