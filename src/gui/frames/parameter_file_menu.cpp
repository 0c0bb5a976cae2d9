#include "gui/frames/parameter_file_menu.h"

#include "foundation/files/paths.h"
#include "foundation/ini/parameter_file.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/prompt_dialog.h"
#include "gui/base/text.h"
#include "project/project_paths.h"

#include <utility>

#include <QLayout>
#include <QMenu>
#include <QMenuBar>

namespace Gui {

ParameterFileMenu::ParameterFileMenu(QWidget *window, Client *client, Options options)
    : QObject(window), window_(window), client_(client), options_(std::move(options)) {
    auto *bar = new QMenuBar(window);
    window->layout()->setMenuBar(bar);
    FileMenu = bar->addMenu("&File");
    const auto add = [this](const char *name, const char *caption, auto run) {
        QAction *action = FileMenu->addAction(caption);
        action->setObjectName(name);
        connect(action, &QAction::triggered, this, run);
    };
    add("MainMenuFileNewProject", "&New Project", [this] { NewProject(); });
    add("MainMenuFileOpenProject", "&Open Project", [this] { OpenProject(); });
    add("MainMenuFileSaveProject", "&Save Project", [this] { SaveProject(); });
    add("MainMenuFileSaveProjectAs", "Save Project &As", [this] { SaveProjectAs(); });
    recent_ = new RecentMenuMediator(FileMenu->addMenu("&Recent Projects"), this, 10);
    recent_->setParent(this);
    FileMenu->addSeparator();
    add("MainMenuFileExit", "E&xit", [this] { window_->close(); });
}

void ParameterFileMenu::Start(const std::string &name, std::vector<std::string> recentNames) {
    recent_->SetFiles(std::move(recentNames));
    SetName(name.empty() ? "default" : name);
    Load(name_);
}

bool ParameterFileMenu::QueryClose() {
    if (!client_->IsModified(PathOf(name_))) {
        return true;
    }
    const App::MessageResult answer = ShowInformationBox("Save changes?", App::MessageButtons::YesNoCancel);
    return answer == App::MessageResult::No || (answer == App::MessageResult::Yes && Save(name_));
}

void ParameterFileMenu::NewProject() {
    const DialogResult result = ShowTextInputDialog(window_, "New Project", "Project name:");
    if (result.Ok && !result.Text1.empty() && SaveAsNew(Utils::MakeValidFileName(result.Text1, "_"))) {
        client_->OnProjectChanged();
    }
}

void ParameterFileMenu::OpenProject() {
    std::string path;
    if (ShowOpenFileDialog({"Open Project", App::GetProjectsFolder(), options_.Filter}, path)) {
        OnRecentItem(Utils::ExtractFileStem(path));
    }
}

void ParameterFileMenu::SaveProject() {
    if (Utils::FileExists(PathOf(name_))) {
        Save(name_);
    } else {
        SaveProjectAs();
    }
}

void ParameterFileMenu::SaveProjectAs() {
    Utils::ForceFolderExists(App::GetProjectsFolder());
    std::string path = PathOf(name_);
    if (ShowSaveFileDialog({"Save Project As", App::GetProjectsFolder(), options_.Filter, true}, path)) {
        SaveAsNew(Utils::ExtractFileStem(WithExtension(path, options_.Extension)));
    }
}

bool ParameterFileMenu::OnRecentItem(const std::string &entry) {
    if (!Load(entry)) {
        return false;
    }
    client_->OnProjectChanged();
    return true;
}

std::string ParameterFileMenu::PathOf(const std::string &name) const {
    return Utils::CombinePath(App::GetProjectsFolder(), Utils::MakeValidFileName(name, "_") + '.' + options_.Extension);
}

bool ParameterFileMenu::IsUsable(const std::string &name) const {
    const std::string path = PathOf(name);
    std::string reason;
    if (!Utils::FileExists(path) || App::IsParameterFile(path, options_.RequiredSection, &reason)) {
        return true;
    }
    ShowWarningBox("Unable to use " + path + "\n\n" + reason);
    return false;
}

bool ParameterFileMenu::Load(const std::string &name) {
    if (!IsUsable(name)) {
        return false;
    }
    if (Utils::FileExists(PathOf(name))) {
        client_->LoadParameters(PathOf(name));
    }
    SetName(name);
    return true;
}

bool ParameterFileMenu::Save(const std::string &name) {
    if (!IsUsable(name)) {
        return false;
    }
    Utils::ForceFolderExists(App::GetProjectsFolder());
    if (const std::string error = client_->SaveParameters(PathOf(name)); !error.empty()) {
        ShowErrorBox("The project was not saved.\n\n" + error);
        return false;
    }
    SetName(name);
    return true;
}

bool ParameterFileMenu::SaveAsNew(const std::string &name) { return MayReplaceFile(PathOf(name)) && Save(name); }

void ParameterFileMenu::SetName(const std::string &name) {
    name_ = name;
    window_->setWindowTitle(q(options_.Caption + name_));
    recent_->AddFile(name_);
}

} // namespace Gui
