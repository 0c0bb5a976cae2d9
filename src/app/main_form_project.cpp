/*
 * Creates, opens, edits and saves the project that the main window works with. New and edited
 * projects go through ShowProjectDialog to TakeProject, which writes the file before it touches
 * the project in use. Opened ones go through OpenProject, which may lead to the same dialog when
 * folders are missing. After a change of project UpdateProjectDisplay runs before SaveSettings,
 * because it adds the file to the recent list that the settings then store.
 */
#include "app/main_form.h"
#include "app/project_dialog.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"
#include "foundation/version_info.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/text.h"
#include "gui/frames/wait_for_worker.h"
#include "project/automatic_work.h"
#include "project/tarvomi_project_manager.h"
#include "qc/store/qc_results.h"
#include "qc_gui/window/line_details.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <memory>
#include <optional>
#include <thread>
#include <vector>

#include <QAction>
#include <QCheckBox>
#include <QMenu>

namespace {

constexpr char ProjectFilter[] = "Tarvomi Project|*.prj";

void ShowSaveError(const std::string &reason) { Gui::ShowErrorBox("Unable to write project parms\n\n" + reason); }

} // namespace

// Items that make sense only with a project are also put into projectActions_, through which
// UpdateProjectDisplay enables or disables them together.
void TMainForm::FillProjectMenu(QMenu *menu) {
    const auto add = [this, menu](const char *name, const char *caption, auto click) {
        QAction *item = menu->addAction(caption);
        item->setObjectName(name);
        connect(item, &QAction::triggered, this, click);
        return item;
    };
    // `folder` points to a member function that is called at the click and not now, so the item
    // opens the folder of whichever project is in use by then.
    const auto addFolder = [this, add](const char *name, const char *caption, auto folder) {
        projectActions_ << add(name, caption, [this, folder] { OpenFolder((AppData.Project.*folder)()); });
    };
    using App::TarvomiProject;
    add("MainMenuProjectNewProject", "&New Project", [this] { ShowProjectDialog(true); });
    add("MainMenuProjectOpenProject", "&Open Project", [this] { OpenProjectClick(); });
    projectActions_ << add("MainMenuProjectEditProject", "&Edit Project", [this] { ShowProjectDialog(false); });
    projectActions_ << add("MainMenuProjectSaveProjectAs", "&Save Project As", [this] { SaveProjectAsClick(); });
    recentProjectsMenu_->setObjectName("MainMenuProjectRecentProjects");
    menu->addMenu(recentProjectsMenu_);
    menu->addSeparator();
    addFolder("MainMenuProjectOpenProjectFolder", "Open Project &Folder", &TarvomiProject::GetProjectFolder);
    addFolder("MainMenuProjectOpenProjectOutputFolder", "Open Project O&utput Folder",
              &TarvomiProject::GetOutputFolder);
    addFolder("MainMenuProjectOpenProjectReportsFolder", "Open Project Re&ports Folder",
              &TarvomiProject::GetReportFolder);
    addFolder("MainMenuProjectOpenProjectDatabaseFolder", "Open Project &Database Folder",
              &TarvomiProject::GetDatabaseFolder);
}

// Ends when the project has been saved or the user cancels. The optional lets either constructor
// build the dialog in place, as a QDialog can't be copied.
void TMainForm::ShowProjectDialog(bool newProject, bool isLedThere) {
    std::optional<Gui::TProjectDialog> dialog;
    if (newProject) {
        dialog.emplace(this);
    } else {
        dialog.emplace(this, AppData.Project, AppData.ProjectFileName);
        // The box is ticked only if all four folders are exactly what SetLocal derives from the
        // project folder. The dialog then derives the other three anew when the user corrects the
        // first; with folders of his own choice that would overwrite them.
        App::ProjectPaths byDefault;
        byDefault.SetLocal(AppData.Project.GetProjectFolder());
        if (isLedThere && AppData.Project.main.Paths == byDefault && !AppData.Project.cloudQC.apply) {
            dialog->UseDefaultFolderNames->setChecked(true); // a survey that was moved has taken all of them along
        }
    }
    // What the user has typed stays there when it can't be saved.
    while (dialog->exec() == QDialog::Accepted) {
        if (TakeProject(*dialog, newProject, isLedThere)) {
            return;
        }
    }
}

bool TMainForm::TakeProject(const Gui::TProjectDialog &dialog, bool newProject, bool isLedThere) {
    // The project in use changes only when the file has been written.
    App::TarvomiProject changed = newProject ? App::TarvomiProject() : AppData.Project;
    // Writes only what the dialog shows. The other values of an edited project stay as they were
    // copied from the project in use.
    dialog.GetParms(changed.main, changed.cloudQC);
    if (newProject) {
        // The parameters are handed over as a copy, because `changed` itself is an argument of the
        // same call.
        App::InitialiseNewProject(App::TarvomiProjectMainParms(changed.main), changed);
    } else {
        changed = AppData.MergeWithFile(changed);
        // AppData.Project still has the paths from before the edit here, which this step needs, so
        // it can't move below UpdateProject.
        App::TakeOutputsAlong(changed, AppData.Project.main.Paths);
    }
    // Kept as a copy, since UpdateProject replaces the project that it is read from.
    const std::string folderBefore = AppData.Project.GetDatabaseFolder();
    const bool hasOtherDatabases = !newProject && changed.GetDatabaseFolder() != folderBefore;
    // Checked before anything is written: false leads back to the open dialog, where the user can
    // try again after closing QC.
    if (hasOtherDatabases && Gui::IsQCOpen(this, folderBefore)) {
        Gui::ShowWarningBox("QC is open with the lines of this database folder:\n\n" + folderBefore +
                            "\n\nPlease close the QC window before you choose another folder.");
        return false;
    }
    // Empty for a new project, which has no file yet. After the save it holds the name that the
    // project goes by from here on.
    std::string fileName = newProject ? std::string() : AppData.ProjectFileName;
    std::string error;
    if (!App::TarvomiProjectManager::SaveUnderItsName(changed, fileName, &error)) {
        ShowSaveError(error);
        return false;
    }
    // Both the old and the new state are needed to carry over what was allowed, so this comes
    // before AppData takes the new one.
    if (isLedThere) {
        App::KeepAllowed(AppData.Project, AppData.ProjectFileName, changed, fileName);
    } else {
        App::AllowAll(changed, fileName);
    }
    // Compared now, as after UpdateProject both sides would be the same and open QC windows would
    // never be refreshed.
    const bool hasNewRules = !newProject && !changed.main.HasSameLineNameRules(AppData.Project.main);
    if (newProject) {
        AppData.UseNewProject(changed, fileName);
    } else {
        // When "A" is renamed to "B", the entry of A.prj goes out here and UpdateProjectDisplay
        // puts in B.prj; otherwise the menu would offer both for one project.
        std::vector<std::string> recent = RecentMenu.GetFiles();
        std::erase(recent, AppData.ProjectFileName); // its name may have changed
        RecentMenu.SetFiles(recent);
        AppData.UpdateProject(changed, fileName);
    }
    const std::string warning = AppData.PrepareProject();
    UpdateProjectDisplay();
    SaveSettings();
    // Shown only when display and settings are up to date, so that nothing is left undone while
    // the message waits.
    if (!warning.empty()) {
        Gui::ShowWarningBox(warning);
    }
    // Without a former folder there are no lines to look for.
    if (hasOtherDatabases && !folderBefore.empty()) {
        TakeFormerFolder(folderBefore);
    }
    if (hasNewRules) {
        Gui::RefreshQCLineDetails(this, AppData.Project);
    }
    return true;
}

void TMainForm::TakeFormerFolder(const std::string &former) {
    // Both folder names are captured by value, so the work needs nothing from the form while it
    // runs.
    const auto take = [folder = AppData.Project.GetDatabaseFolder(), former] {
        Domain::QCResults results(folder);
        return results.TakeFormerFolder(former) ? std::string() : results.LastError();
    };
    const auto error = Gui::WaitForValue(this, "Looking for the lines of the project", take);
    // No value means that there is no result to tell about, and an empty text means success; only
    // a text with a reason is shown.
    if (error && !error->empty()) {
        Gui::ShowWarningBox("QC may not find the lines that it has checked.\n\n" + *error);
    }
}

// True says that the file could be read, not that its project is in use in the end: the last step
// may have put the former one back.
bool TMainForm::OpenProject(const std::string &fileName, std::string *reason) {
    // Copied before the load replaces it, for the way back at the end.
    const std::string former = AppData.ProjectFileName;
    const std::vector<std::string> missing = App::TarvomiProjectManager::FindMissingFolders(fileName);
    std::string message;
    if (!AppData.LoadProject(fileName, &message, missing.empty())) {
        if (reason) {
            *reason = message;
        }
        return false;
    }
    UpdateProjectDisplay();
    SaveSettings();
    // This text takes the place of anything that the load has put into `message`.
    if (!missing.empty()) {
        message = "These folders of the project \"" + AppData.ProjectName + "\" don't exist:\n\n    " +
                  Utils::JoinStrings(missing, "\n    ") +
                  "\n\nWas it moved, or is a disk or server not connected? Please look at its folders in the next "
                  "window. OK makes those that are missing.";
    }
    if (!message.empty()) {
        Gui::ShowWarningBox(message);
    }
    if (AppData.Project.GetDatabaseFolder().empty() || !missing.empty()) {
        ShowProjectDialog(false, true);
    }
    // Tools would make an empty one, and next time nobody would know that there had been another.
    if (!missing.empty() && !Utils::FolderExists(AppData.Project.GetDatabaseFolder())) {
        // Loading the former project again is no way out when it is the very one whose folders are
        // missing. Then the program goes on without a project, and SaveSettings leaves
        // CurrentProject at this file, as the call further up has set it, so that the next start
        // tries it again.
        if (App::TarvomiProjectManager::IsSameFile(former, fileName) || !AppData.LoadProject(former)) {
            AppData.UseNewProject({}, {});
        }
        UpdateProjectDisplay();
        SaveSettings();
    }
    return true;
}

bool TMainForm::WaitForFolders(const std::string &fileName) {
    // When the folder of the project file itself is missing, the file can't be read to find the
    // others, so that folder alone is the answer.
    const auto findMissing = [fileName, folder = Utils::ExtractFileDir(fileName)] {
        return Utils::FolderExists(folder) ? App::TarvomiProjectManager::FindMissingFolders(fileName)
                                           : std::vector{folder};
    };
    const std::vector<std::string> missing = findMissing();
    // A path such as "D:\Data" doesn't begin with "/" and won't turn up here however long one
    // waits. One such path among those missing is enough to skip the wait and let OpenProject ask
    // the user.
    const bool canCome = std::ranges::all_of(missing, [](const std::string &path) { return path.starts_with('/'); });
    if (missing.empty() || !canCome) {
        return true;
    }
    // Shared with the worker, so that the flag is still there if the worker sleeps on after
    // Cancel, when this function has returned. It then ends after at most one more second and one
    // look at the folders.
    const auto isOver = std::make_shared<std::atomic<bool>>(false);
    Gui::WaitForWorker(this,
                       "Waiting for the folders of the project \"" + Utils::ExtractFileStem(fileName) + "\":\n\n    " +
                           Utils::JoinStrings(missing, "\n    ") + "\n\nPress Cancel if it was moved.",
                       [findMissing, isOver] {
                           while (!*isOver && !findMissing().empty()) {
                               std::this_thread::sleep_for(std::chrono::seconds(1));
                           }
                       });
    *isOver = true;
    // The user can close the main window during the wait, and opening a project behind a closed
    // window would be wrong.
    return isVisible();
}

bool TMainForm::OpenChosenProject(const std::string &fileName) {
    std::string reason;
    if (OpenProject(fileName, &reason)) {
        return true;
    }
    Gui::ShowWarningBox("Project setup is incomplete\n\nUnable to read project file:\n\n    " + fileName + "\n\n" +
                        reason);
    // With a project in use, that one is shown for editing; without one, the dialog starts a new
    // one. The result is false either way, as the chosen file was not opened.
    ShowProjectDialog(!HasProject());
    return false;
}

void TMainForm::UpdateProjectDisplay() {
    const std::string title = Utils::GetApplicationTitle();
    setWindowTitle(q(HasProject() ? title + " - " + AppData.ProjectName : title));
    for (QAction *action : projectActions_) {
        action->setEnabled(HasProject());
    }
    RecentMenu.AddFile(AppData.ProjectFileName);
    DiskWarning.SetFolder(AppData.Project.GetProjectFolder());
}

void TMainForm::SaveSettings() {
    if (HasProject()) { // else the last one may only be out of reach today
        AppData.Settings.CurrentProject = AppData.ProjectFileName;
    }
    AppData.Settings.RecentProjects = RecentMenu.GetFiles();
    AppData.SaveSettings();
}

void TMainForm::OpenProjectClick() {
    std::string fileName;
    if (Gui::ShowOpenFileDialog(
            {.Title = "Open Project File", .DefaultFolder = App::GetProjectsFolder(), .Filter = ProjectFilter},
            fileName)) {
        // The result isn't needed: the user has already been told of a failure.
        OpenChosenProject(fileName);
    }
}

void TMainForm::SaveProjectAsClick() {
    std::string fileName = AppData.ProjectFileName;
    if (!Gui::ShowSaveFileDialog({.Title = "Save Project File As",
                                  .DefaultFolder = App::GetProjectsFolder(),
                                  .Filter = ProjectFilter,
                                  .ProposeFileName = true},
                                 fileName)) {
        return;
    }
    // The extension comes before the question, so that it is about the file that will be written:
    // "Survey" is checked as "Survey.prj".
    fileName = Utils::EnsureFileExt(fileName, "prj");
    if (Utils::FileExists(fileName) && fileName != AppData.ProjectFileName &&
        Gui::ShowWarningBox(fileName + "\n\nOverwrite existing file?", App::MessageButtons::YesNo) !=
            App::MessageResult::Yes) {
        return;
    }
    std::string error;
    // Starts as the present file; after the save it holds the name that the project goes by.
    std::string savedAs = AppData.ProjectFileName;
    if (!App::TarvomiProjectManager::SaveAs(AppData.Project, fileName, savedAs, &error)) {
        return ShowSaveError(error);
    }
    // Needs the former file name, so it stands before UpdateProject. Unlike a rename in
    // TakeProject, the former file keeps its entry in the recent menu.
    App::KeepAllowed(AppData.Project, AppData.ProjectFileName, AppData.Project, savedAs);
    AppData.UpdateProject(AppData.Project, savedAs);
    UpdateProjectDisplay();
    SaveSettings();
}

void TMainForm::OpenFolder(const std::string &folder) {
    // What a project calls its folder may be a document or a web address.
    if (!Utils::FolderExists(folder) || !App::Ui().OpenExternally(folder)) {
        Gui::ShowErrorBox("Unable to open folder:\n\n" + folder);
    }
}

bool TMainForm::OnRecentItem(const std::string &entry) { return OpenChosenProject(entry); }
