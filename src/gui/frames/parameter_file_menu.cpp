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
    const auto add = [this](const char *name, const std::string &caption, auto run) {
        QAction *action = FileMenu->addAction(q(caption));
        action->setObjectName(name);
        connect(action, &QAction::triggered, this, run);
    };
    const std::string &noun = options_.Wording.Noun;
    add("MainMenuFileNewProject", "&New " + noun, [this] { NewProject(); });
    add("MainMenuFileOpenProject", "&Open " + noun, [this] { OpenProject(); });
    add("MainMenuFileSaveProject", "&Save " + noun, [this] { SaveProject(); });
    add("MainMenuFileSaveProjectAs", options_.Wording.SaveAsEntry, [this] { SaveProjectAs(); });
    recent_ = new RecentMenuMediator(FileMenu->addMenu(q("&Recent " + noun + "s")), this, 10);
    recent_->setParent(this);
    FileMenu->addSeparator();
    add("MainMenuFileExit", "E&xit", [this] { window_->close(); });
}

void ParameterFileMenu::Start(const std::string &name, std::vector<std::string> recentNames) {
    for (std::string &recent : recentNames) {
        if (IsByPath() && Utils::ExtractFileDir(recent).empty()) { // as older versions stored them
            recent = PathInProjectsFolder(recent);
        }
    }
    recent_->SetFiles(std::move(recentNames));
    SetName(IsByPath() ? "" : name.empty() ? "default" : name);
    Load(IsByPath() ? name : name_);
}

bool ParameterFileMenu::QueryClose() {
    if (!client_->MayLeave()) {
        return false;
    }
    if (!client_->IsModified(PathOf(name_))) {
        return true;
    }
    const bool isNamed = options_.Files == Kind::ByPathWritten ? Utils::FileExists(name_) : !name_.empty();
    const App::MessageResult answer = ShowInformationBox(
        options_.Wording.SaveQuestion + (isNamed ? "\n\n" + PathOf(name_) : ""), App::MessageButtons::YesNoCancel);
    return answer == App::MessageResult::No ||
           (answer == App::MessageResult::Yes && (isNamed ? Save(name_) : SaveProjectAs()));
}

bool ParameterFileMenu::AskForNewName(std::string &name) {
    for (;;) {
        const DialogResult result =
            ShowTextInputDialog(window_, "New " + options_.Wording.Noun, options_.Wording.NamePrompt);
        if (!result.Ok || result.Text1.empty()) {
            return false;
        }
        name = NameOf(PathInProjectsFolder(result.Text1));
        if (!IsByPath() || !Utils::FileExists(name)) {
            return true;
        }
        const auto answer = ShowWarningBox(name + "\n\nFile exists - Replace?", App::MessageButtons::YesNoCancel);
        if (answer != App::MessageResult::No) {
            return answer == App::MessageResult::Yes;
        }
    }
}

void ParameterFileMenu::NewProject() {
    if (options_.Files == Kind::ByPathWritten) {
        return WriteNewProject();
    }
    std::string name;
    if (AskForNewName(name) && (IsByPath() || SaveAsNew(name))) {
        SetName(name);
        client_->OnNewProject();
    }
}

void ParameterFileMenu::WriteNewProject() {
    if (!QueryClose()) {
        return;
    }
    for (std::string path; AskForNewName(path);) {
        if (client_->WriteNewParameters(path)) {
            Open(path);
            return;
        }
        ShowWarningBox(path + "\n\nUnable to write to file.");
    }
}

void ParameterFileMenu::OpenProject() {
    std::string path;
    if ((!IsByPath() || QueryClose()) &&
        ShowOpenFileDialog({options_.Wording.OpenTitle, App::GetProjectsFolder(), options_.Filter}, path)) {
        Open(NameOf(path));
    }
}

bool ParameterFileMenu::SaveProject() {
    const bool isNamed = IsByPath() ? !name_.empty() : Utils::FileExists(PathOf(name_));
    return isNamed ? Save(name_) : SaveProjectAs();
}

bool ParameterFileMenu::SaveProjectAs() {
    Utils::ForceFolderExists(App::GetProjectsFolder());
    std::string path = PathOf(name_);
    return ShowSaveFileDialog({options_.Wording.SaveTitle, App::GetProjectsFolder(), options_.Filter, true}, path) &&
           SaveAsNew(NameOf(WithExtension(path, options_.Extension)));
}

bool ParameterFileMenu::OnRecentItem(const std::string &entry) { return (!IsByPath() || QueryClose()) && Open(entry); }

bool ParameterFileMenu::Open(const std::string &name) {
    if (!Load(name)) {
        return false;
    }
    client_->OnProjectChanged();
    return true;
}

std::string ParameterFileMenu::PathOf(const std::string &name) const {
    return IsByPath() ? name : PathInProjectsFolder(name);
}

std::string ParameterFileMenu::PathInProjectsFolder(const std::string &name) const {
    return Utils::CombinePath(App::GetProjectsFolder(), Utils::MakeValidFileName(name, "_") + '.' + options_.Extension);
}

std::string ParameterFileMenu::NameOf(const std::string &path) const {
    return IsByPath() ? path : Utils::ExtractFileStem(path);
}

bool ParameterFileMenu::HasFile() const { return Utils::FileExists(PathOf(name_)); }

bool ParameterFileMenu::IsUsable(const std::string &name) const {
    const std::string path = PathOf(name);
    std::string reason;
    return !Utils::FileExists(path) || App::IsParameterFile(path, options_.RequiredSection, &reason) ||
           Refuse(path, reason);
}

bool ParameterFileMenu::Refuse(const std::string &path, const std::string &reason) const {
    ShowWarningBox(options_.Wording.Unusable + path + "\n\n" + reason);
    return false;
}

bool ParameterFileMenu::Load(const std::string &name) {
    if (!IsUsable(name)) {
        return false;
    }
    if (const std::string path = PathOf(name); IsByPath() || Utils::FileExists(path)) {
        if (const std::string reason = client_->LoadParameters(path); !reason.empty()) {
            return Refuse(path, reason);
        }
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
        ShowErrorBox("The " + s(q(options_.Wording.Noun).toLower()) + " was not saved.\n\n" + error);
        return false;
    }
    SetName(name);
    return true;
}

bool ParameterFileMenu::SaveAsNew(const std::string &name) { return MayReplaceFile(PathOf(name)) && Save(name); }

void ParameterFileMenu::SetName(const std::string &name) {
    name_ = name;
    const std::string shown = IsByPath() ? Utils::ExtractFileStem(name) : name;
    window_->setWindowTitle(q(options_.Caption + shown));
    recent_->AddFile(name);
}

} // namespace Gui
