#include "gui/base/application_data.h"

#include "foundation/files/paths.h"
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
    if (!TarvomiProjectManager::Load(ProjectFileName, Project)) {
        return false;
    }
    ++ProjectNumber;
    ProjectName = Project.main.ProjectName = Utils::ExtractFileStem(ProjectFileName);
    const std::string problem = TarvomiProjectManager::PrepareForUse(Project);
    if (warning) {
        *warning = problem;
    }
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

int ApplicationData::BeginProcess(std::function<void()> cancel) {
    processes_.emplace_back(++lastProcess_, std::move(cancel));
    return lastProcess_;
}

void ApplicationData::EndProcess(int process) {
    std::erase_if(processes_, [process](const auto &known) { return known.first == process; });
}

void ApplicationData::CancelProcesses() {
    // A copy, since a run may end within the call.
    for (const auto &process : std::vector(processes_)) {
        process.second();
    }
}

} // namespace App
