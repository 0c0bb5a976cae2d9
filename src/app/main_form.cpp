/*
 * Builds the main window from a table of tools, opens the project at startup and sees to an
 * orderly end. Buttons and menu items both lead to ToolClick, which asks for a project where the
 * tool needs one and then hands over to the Controller. Startup runs from a timer after the
 * constructor, so its dialogs appear over a visible window. Closing may take several passes:
 * closeEvent refuses while processes run and leaves it to closingTimer_, which cancels them and
 * calls close() again.
 */
#include "app/main_form.h"

#include "foundation/files/paths.h"
#include "foundation/version_info.h"
#include "gui/base/forms.h"
#include "gui/base/icons.h"
#include "gui/base/message_boxes.h"
#include "gui/base/named.h"
#include "gui/base/text.h"

#include <cstdio>
#include <memory>
#include <utility>

#include <QAction>
#include <QApplication>
#include <QCloseEvent>
#include <QGridLayout>
#include <QGroupBox>
#include <QMenuBar>
#include <QProgressBar>
#include <QToolButton>
#include <QVBoxLayout>

namespace {

constexpr int StartupDelay = 60; ///< milliseconds, so that the window is there before the first dialog
constexpr int ButtonColumns = 5;
constexpr QSize SmallestButton(92, 64);
constexpr QSize IconSize(32, 32);

QAction *AddItem(QMenu *menu, const char *name, const char *caption) {
    QAction *item = menu->addAction(caption);
    item->setObjectName(name);
    return item;
}

} // namespace

TMainForm::TMainForm(std::string projectFile, Tools tools)
    : projectFile_(std::move(projectFile)), DiskWarningProgressBar(Gui::Named<QProgressBar>("DiskWarningProgressBar")),
      recentProjectsMenu_(new QMenu("&Recent Projects", this)), helpMenu_(new QMenu("&Help", this)),
      RecentMenu(recentProjectsMenu_, this, 10),
      HelpMenu("Tarvomi", helpMenu_, this, {.showCrsManual = true, .showMultiplotManual = true}),
      DiskWarning(DiskWarningProgressBar) {
    // Has to come before LoadSettings, so that settings taken over are there to be loaded. A
    // failure is merely printed and the program goes on.
    if (const std::string failure = App::MigrateLegacySettingsFile(); !failure.empty()) {
        std::fprintf(stderr, "The settings of the old version could not be taken over: %s\n", failure.c_str());
    }
    AppData.LoadSettings();

    setObjectName("TMainForm");
    setWindowTitle(q(Utils::GetApplicationTitle()));
    PlacementMediator.SetSection("GENERAL");
    FillMenus(tools);

    using enum Gui::ToolPlace;
    auto *content = new QWidget;
    auto *column = new QVBoxLayout(content);
    column->setSpacing(12);
    column->addWidget(MakeButtonGroup("QCGroupBox", "Quality Control", tools, QualityControlButton));
    column->addWidget(MakeButtonGroup("UtilitiesGroupBox", "Utilities", tools, UtilitiesButton));
    column->addStretch();
    column->addWidget(DiskWarningProgressBar);
    setCentralWidget(content);
    Gui::PlaceFormInWorkArea(this, 0, 0);

    // From here on the loaded settings are used, so this can't move above LoadSettings.
    RecentMenu.SetFiles(AppData.Settings.RecentProjects);
    ApplyDiskWarningSettings();
    closingTimer_.setInterval(50);
    connect(&closingTimer_, &QTimer::timeout, this, &TMainForm::CloseAfterProcesses);
    // Fires once the event loop runs. With the form as its context, the call is dropped if the
    // form is gone by then.
    QTimer::singleShot(StartupDelay, this, &TMainForm::StartupTimerTimer);
}

// The members, AppData among them, are destroyed before the base class deletes the child widgets.
// Windows left to the base class would therefore outlive the data they use.
TMainForm::~TMainForm() {
    // Tool windows use the application data up to their end.
    for (QWidget *child : findChildren<QWidget *>(Qt::FindDirectChildrenOnly)) {
        // findChildren returns a list of its own, so deleting children doesn't disturb the loop.
        if (child->isWindow()) {
            delete child;
        }
    }
}

QWidget *TMainForm::MakeButtonGroup(const char *name, const char *caption, Tools tools, Gui::ToolPlace place) {
    auto *group = Gui::Named<QGroupBox>(name, caption);
    auto *grid = new QGridLayout(group);
    int count = 0;
    for (const Gui::Tool &tool : tools) {
        if (tool.place != place) {
            continue;
        }
        // The name from the table becomes the object name, by which StartupTimerTimer finds
        // QCButton.
        auto *button = Gui::Named<QToolButton>(tool.name);
        button->setText(tool.caption);
        button->setIcon(Gui::Icon(tool.icon));
        button->setIconSize(IconSize);
        button->setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
        button->setMinimumSize(SmallestButton);
        button->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
        button->setFocusPolicy(Qt::StrongFocus);
        button->setToolTip(tool.hint);
        // The handler keeps a reference to the tool and not a copy, so the table behind tools has
        // to outlive the form. The same holds for the menu items.
        connect(button, &QToolButton::clicked, this, [this, &tool] { ToolClick(tool); });
        // The buttons fill rows of five: the sixth has count 5 and goes to row 1, column 0. Tools
        // of another place don't raise the count, so they leave no gaps.
        grid->addWidget(button, count / ButtonColumns, count % ButtonColumns);
        ++count;
    }
    // All five columns get the same share, even those without a button, so that buttons are
    // equally wide in both groups.
    for (int column = 0; column < ButtonColumns; ++column) {
        grid->setColumnStretch(column, 1);
    }
    return group;
}

QMenu *TMainForm::AddMenu(const char *name, const char *caption) {
    QMenu *menu = menuBar()->addMenu(caption);
    menu->setObjectName(name);
    menu->setToolTipsVisible(true);
    return menu;
}

void TMainForm::AddToolItems(QMenu *menu, Tools tools, Gui::ToolPlace place) {
    for (const Gui::Tool &tool : tools) {
        if (tool.place != place) {
            continue;
        }
        QAction *item = AddItem(menu, tool.name, tool.caption);
        connect(item, &QAction::triggered, this, [this, &tool] { ToolClick(tool); });
    }
}

// The menus stand in the bar in the order of these calls. The help menu was made in the
// constructor, as HelpMenu needs it there, and is added last.
void TMainForm::FillMenus(Tools tools) {
    QMenu *file = AddMenu("File1", "&File");
    connect(AddItem(file, "MainMenuUtilitiesPrinterSetup", "&Printer Setup"), &QAction::triggered, this,
            [this] { Gui::ShowPrinterSetup(this); });
    connect(AddItem(file, "MainMenuProjectExit", "E&xit"), &QAction::triggered, this, &QWidget::close);

    FillProjectMenu(AddMenu("MainMenuProjectMenu", "&Project"));

    QMenu *utilities = AddMenu("MainMenuUtilitiesMenu", "&Utilities");
    AddToolItems(utilities, tools, Gui::ToolPlace::ViewerMenuEntry);
    utilities->addSeparator();
    AddToolItems(utilities, tools, Gui::ToolPlace::UtilityMenuEntry);

    connect(AddItem(AddMenu("MainMenuToolsMenu", "&Tools"), "MainMenuToolsOptions", "&Options"), &QAction::triggered,
            this, &TMainForm::OptionsClick);

    helpMenu_->setObjectName("MainMenuHelpMenu");
    menuBar()->addMenu(helpMenu_);
}

void TMainForm::StartupTimerTimer() {
    // A project given at the start goes before the one remembered in the settings.
    const std::string file = projectFile_.empty() ? AppData.Settings.CurrentProject : projectFile_;
    // Applies to the remembered project alone. If it returns false, nothing below happens in this
    // call.
    if (projectFile_.empty() && !WaitForFolders(file)) {
        return;
    }
    if (!file.empty() && !Utils::FileExists(file)) {
        Gui::ShowWarningBox("Unable to find project file:\n\n    " + file);
    } else if (std::string reason; !file.empty() && !OpenProject(file, &reason)) {
        Gui::ShowWarningBox("Unable to read project file:\n\n    " + file + "\n\n" + reason);
    }
    Controller.Startup();
    SaveSettings();
    // Covers a missing file and a failed opening as well as no project at all.
    if (!HasProject()) {
        ShowProjectDialog(true);
    }
    UpdateProjectDisplay();
    auto *qc = findChild<QToolButton *>("QCButton");
    // Goes through the button, so the launch takes the same path as a user's click. It needs a
    // project, or ToolClick might bring up the project dialog a second time.
    if (qc && AppData.Settings.QCSettings.LaunchModuleAtStartup && HasProject()) {
        qc->click();
    }
}

void TMainForm::ToolClick(const Gui::Tool &tool) {
    if (tool.needsProject && !HasProject()) {
        ShowProjectDialog(true);
    }
    // Asks again, since the user may have left the dialog without opening a project; the tool is
    // then not launched.
    if (!tool.needsProject || HasProject()) {
        Controller.LaunchTool(tool);
    }
}

void TMainForm::OptionsClick() {
    Controller.ShowOptions();
    ApplyDiskWarningSettings();
}

void TMainForm::ApplyDiskWarningSettings() {
    DiskWarning.SetThreshold(AppData.Settings.DiskSpaceWarningThreshold);
    DiskWarning.SetActive(AppData.Settings.DiskSpaceWarningActive);
}

void TMainForm::closeEvent(QCloseEvent *event) {
    // Refused to begin with, so that each early return below leaves the window open. The last line
    // alone accepts.
    event->ignore();
    // While the timer waits for processes, further attempts to close are dropped and the question
    // isn't asked twice.
    if (closingTimer_.isActive()) {
        return;
    }
    if (AppData.HasActiveProcesses()) {
        if (Gui::ShowWarningBox(
                "There are active processes\nClosing Tarvomi may cause unpredictable results\n\nAre you "
                "sure you want to close?",
                App::MessageButtons::YesNo) != App::MessageResult::Yes) {
            return;
        }
        setWindowTitle(windowTitle() + " - closing");
        closingTimer_.start();
        return;
    }
    // Reached when no process is active. A window that stays open stops the closing; if that is
    // because it now has a process running, the timer tries again later.
    if (!Gui::CloseOwnedForms(this)) {
        if (AppData.HasActiveProcesses()) { // a window finishes its writes first
            closingTimer_.start();
        }
        return;
    }
    // Saved at the very end, after the other windows have closed.
    SaveSettings();
    event->accept();
}

void TMainForm::CloseAfterProcesses() {
    // Each time anew: other windows may still start a run.
    AppData.CancelProcesses();
    if (AppData.HasActiveProcesses() || QApplication::activeModalWidget()) { // a dialog's window has to stay
        return;
    }
    // Has to stop before close(), as closeEvent returns at once while the timer is active and the
    // window would never go.
    closingTimer_.stop();
    // An owned window may still refuse. The form then stays in use, so its display is brought up
    // to date.
    if (!close()) {
        UpdateProjectDisplay();
    }
}
