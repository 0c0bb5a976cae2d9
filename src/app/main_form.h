#pragma once

#include "app/main_form_controller.h"
#include "app/tool_table.h"
#include "gui/base/application_data.h"
#include "gui/base/window_placement.h"
#include "gui/frames/disk_warning_mediator.h"
#include "gui/frames/help_menu_mediator.h"
#include "gui/frames/recent_menu_mediator.h"

#include <functional>
#include <span>
#include <string>

#include <QList>
#include <QMainWindow>
#include <QTimer>

class QAction;
class QProgressBar;

namespace Gui {
class TProjectDialog;
}

/// The program's main window: a button for each tool, the menus, and the project in use. It owns every other window.
class TMainForm : public QMainWindow, Gui::RecentMenuMediator::Observer, Gui::HelpMenuMediator::Observer {
  public:
    /// Opens that project file, or without one the project of last time, as soon as the window is there.
    explicit TMainForm(std::string projectFile = {}, std::span<const Gui::Tool> tools = Gui::GetTools());
    ~TMainForm() override;

  protected:
    void closeEvent(QCloseEvent *event) override;

  private:
    using Tools = std::span<const Gui::Tool>;

    QWidget *MakeButtonGroup(const char *name, const char *caption, Tools tools, Gui::ToolPlace place);
    QMenu *AddMenu(const char *name, const char *caption);
    void AddToolItems(QMenu *menu, Tools tools, Gui::ToolPlace place);
    void FillMenus(Tools tools);
    void FillProjectMenu(QMenu *menu);

    void StartupTimerTimer();
    void ToolClick(const Gui::Tool &tool);
    void OptionsClick();
    void ApplyDiskWarningSettings();
    /// Ends the runs of all tools, and closes once the last one has reported its end.
    void CloseAfterProcesses();

    // The project menu, in main_form_project.cpp.
    bool HasProject() const { return !AppData.ProjectFileName.empty(); }
    /// False when it can't be read; then the project in use stays, and `reason` tells why. One without its folders
    /// leads to the dialog that sets them; when that leaves it without its databases, the project in use comes back.
    bool OpenProject(const std::string &fileName, std::string *reason = nullptr);
    /// For a start at log-on, when disks and servers may come later than the program, and nobody is there to answer.
    /// Until they are there or the user presses Cancel; false when he has closed the window.
    bool WaitForFolders(const std::string &fileName);
    /// The same for a choice of the user, who gets a dialog to set up what can't be read.
    bool OpenChosenProject(const std::string &fileName);
    /// What the project does by itself is agreed to with it, unless the user was only led there.
    void ShowProjectDialog(bool newProject, bool isLedThere = false);
    /// Saves the dialog's values and makes them the project in use; false after it has told why they can't be saved.
    bool TakeProject(const Gui::TProjectDialog &dialog, bool newProject, bool isLedThere);
    /// See `QCResults::TakeFormerFolder`.
    void TakeFormerFolder(const std::string &former);
    void UpdateProjectDisplay();
    void SaveSettings();
    void OpenProjectClick();
    void SaveProjectAsClick();
    void OpenFolder(const std::string &folder);

    bool OnRecentItem(const std::string &entry) override;
    void OnOnlineServices() override {}
    void OnAbout() override { Controller.ShowAbout(); }
    void OnCheckForUpdates() override { Controller.CheckForUpdatesNow(); }

    App::ApplicationData AppData;
    Gui::MainFormController Controller{this, &AppData};
    std::string projectFile_; ///< from the command line
    QTimer closingTimer_;
    QList<QAction *> projectActions_; ///< enabled while there is a project
    QProgressBar *DiskWarningProgressBar;
    QMenu *recentProjectsMenu_;
    QMenu *helpMenu_;
    Gui::WinParmsMediator PlacementMediator{this, "MainWindow"};
    Gui::RecentMenuMediator RecentMenu;
    Gui::HelpMenuMediator HelpMenu;
    Gui::DiskWarningMediator DiskWarning;
};
