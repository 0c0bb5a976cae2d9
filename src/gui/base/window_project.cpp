/*
 * Gives a window the project it was opened with, even after the application has moved on to
 * another. The link noted at construction is compared with the one in use at every access: if they
 * match, the application's live data is used, otherwise what the link holds.
 */
#include "gui/base/window_project.h"

#include "gui/base/application_data.h"
#include "project/tarvomi_project_manager.h"

namespace App {

WindowProject::WindowProject(ApplicationData *appData) : appData_(appData), link_(appData->linkInUse_) {}

bool WindowProject::IsInUse() const { return link_ == appData_->linkInUse_; }

const TarvomiProject &WindowProject::operator*() const { return IsInUse() ? appData_->Project : link_->project; }

const std::string &WindowProject::GetFileName() const {
    return IsInUse() ? appData_->ProjectFileName : link_->fileName;
}

Domain::P1ReaderParms WindowProject::GetP1ReaderParms() const {
    const TarvomiProjectMainParms &main = (**this).main;
    return {.DatabasesFolder = appData_->Settings.DatabasesFolder,
            .NumShotsForNodeSearch = main.NumShotsForNodeSearch,
            .AllowShortLines = main.AllowShortLines,
            .AllowWaypointsAfterHeader = main.AllowWaypointsAfterHeader};
}

// `store` runs twice for a project that isn't in use, on the link's copy and on the one from the
// file, so it must be repeatable and touch only the window's options.
bool WindowProject::SaveOptions(const std::function<void(TarvomiProject &)> &store, std::string *error) {
    if (IsInUse()) {
        store(appData_->Project);
        return appData_->SaveProject(error);
    }
    store(link_->project);
    // Of a project that isn't in use the file is the master copy.
    TarvomiProject stored = link_->project;
    // Stands as the reason when there is no file name, since `Load` isn't called then.
    std::string reason = "Another project has taken its place.";
    if (link_->fileName.empty() || !TarvomiProjectManager::Load(link_->fileName, stored, &reason)) {
        if (error) {
            *error = "Unable to save the options of this window in its project \"" + stored.main.ProjectName +
                     "\"\n\n" + reason;
        }
        return false;
    }
    // Applied to the freshly read project, so that other changes in the file survive.
    store(stored);
    return TarvomiProjectManager::Save(link_->fileName, stored, error);
}

} // namespace App
