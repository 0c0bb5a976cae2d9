#include "gui/base/application_data.h"

#include "foundation/files/paths.h"
#include "project/tarvomi_project_manager.h"

namespace App {

void ApplicationData::LoadSettings() {
    Settings.Load();
    savedSettings_ = Settings;
    for (std::string &project : Settings.RecentProjects) {
        if (IsValidProjectName(project)) { // as older versions stored them
            project = GetProjectFileName(GetProjectsFolder(), project);
        }
    }
    // Those that lie elsewhere may be out of reach today, and the start must not wait for their server.
    std::erase_if(Settings.RecentProjects, [own = GetProjectsFolder()](const std::string &file) {
        const std::string folder = Utils::ExtractFileDir(file);
        return folder.empty() || (folder == own && !Utils::FileExists(file));
    });
}

bool ApplicationData::SaveSettings() {
    if (!Settings.SaveChanges(savedSettings_)) {
        return false;
    }
    savedSettings_ = Settings;
    return true;
}

bool ApplicationData::LoadProject(const std::string &fileName, std::string *message, bool makesFolders) {
    TarvomiProject loaded = Project;
    if (!TarvomiProjectManager::Load(fileName, loaded, message)) {
        return false;
    }
    LeaveProject();
    if (const auto link = FindLeftProject(fileName)) {
        linkInUse_ = link;
    }
    SetProject(loaded, fileName);
    const std::string problem = PrepareProject(makesFolders);
    if (message) {
        *message = problem;
    }
    return true;
}

std::string ApplicationData::PrepareProject(bool makesFolders) {
    return TarvomiProjectManager::PrepareForUse(Project, Settings.KnownQCParmsDbs, makesFolders);
}

TarvomiProject ApplicationData::MergeWithFile(const TarvomiProject &changed) const {
    return TarvomiProjectManager::MergeWithFile(ProjectFileName, changed, savedProject_);
}

bool ApplicationData::SaveProject(std::string *error) {
    if (Project == savedProject_ && Utils::FileExists(ProjectFileName)) {
        return true; // on a slow server the window would stand still for nothing
    }
    if (!TarvomiProjectManager::Save(ProjectFileName, MergeWithFile(Project), error)) {
        return false;
    }
    savedProject_ = Project;
    return true;
}

void ApplicationData::UseNewProject(const TarvomiProject &project, const std::string &fileName) {
    LeaveProject();
    UpdateProject(project, fileName);
}

void ApplicationData::UpdateProject(const TarvomiProject &project, const std::string &fileName) {
    if (const auto replaced = FindLeftProject(fileName)) {
        replaced->fileName.clear();
    }
    SetProject(project, fileName);
}

void ApplicationData::LeaveProject() {
    *linkInUse_ = {ProjectFileName, Project};
    std::erase_if(leftProjects_, [this](const auto &left) { return left.expired() || left.lock() == linkInUse_; });
    leftProjects_.push_back(std::exchange(linkInUse_, std::make_shared<ProjectLink>()));
}

std::shared_ptr<ProjectLink> ApplicationData::FindLeftProject(const std::string &fileName) const {
    for (const auto &left : leftProjects_) {
        const auto link = left.lock();
        if (link && link != linkInUse_ && TarvomiProjectManager::IsSameFile(link->fileName, fileName)) {
            return link;
        }
    }
    return nullptr;
}

void ApplicationData::SetProject(const TarvomiProject &project, const std::string &fileName) {
    Project = project;
    ProjectFileName = fileName;
    ProjectName = Project.main.ProjectName = Utils::ExtractFileStem(fileName);
    savedProject_ = Project;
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
