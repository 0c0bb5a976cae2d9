/*
 * Runs a tool's File menu on three pieces of state: `name_`, the lines last loaded or saved in
 * `lines_`, and in `shown_` what the controls gave at that moment. `Load` reads a file and hands
 * it to `Show`, which sets all three; `Save` goes the other way. Unsaved changes are found by
 * comparing `WhatControlsShow` with `shown_`, so code that changes the controls on its own has to
 * take `shown_` again. With `Options::Set`, opening and saving may also write to the project. The
 * closures given to `WaitForValue` hold copies of what they need, and cancelling gives no value.
 */
#include "gui/frames/parameter_file_menu.h"

#include "foundation/files/paths.h"
#include "foundation/ini/ini_settings.h"
#include "foundation/ini/parameter_file.h"
#include "foundation/text/string_utils.h"
#include "gui/base/file_dialogs.h"
#include "gui/base/message_boxes.h"
#include "gui/base/prompt_dialog.h"
#include "gui/base/text.h"
#include "gui/frames/tool_frame.h"
#include "gui/frames/wait_for_worker.h"
#include "project/project_paths.h"
#include "project/tarvomi_project_manager.h"

#include <algorithm>
#include <utility>

#include <QLayout>
#include <QLineEdit>
#include <QMenu>
#include <QMenuBar>
#include <QTimer>

namespace Gui {

namespace {

using Lines = std::vector<std::string>;

// Order and number of lines count: " a=1" equals "a=1", but the same lines in another order are a
// different set.
bool AreSame(const Lines &set, const Lines &file) { // a project keeps no outer blanks
    return std::ranges::equal(set, file, {}, Utils::Trim, Utils::Trim);
}

/// Returns why it can't, or nothing. An existing file has to be one of this tool; with `known` there has to be one,
/// which holds one of these.
std::string WriteFile(const std::string &path, const std::string &requiredSection, const Lines &lines,
                      const std::vector<Lines> &known = {}) {
    if (!known.empty() || Utils::FileExists(path)) {
        std::string problem;
        const Lines present = App::ReadParameterFile(path, requiredSection, &problem);
        const auto isPresent = [&](const Lines &own) { return AreSame(own, present); };
        if (problem.empty() && !known.empty() && std::ranges::none_of(known, isPresent)) {
            problem = "This file has been changed elsewhere.";
        }
        if (!problem.empty()) {
            return path + "\n\n" + problem;
        }
    }
    App::IniSettings file(lines);
    return file.SaveAs(Utils::ExistingPath(path)) ? std::string() : file.ErrorText();
}

} // namespace

// The window needs its layout and its title before this runs: the menu bar goes into the layout,
// and `title_` keeps the title for the times when a set has no name.
ParameterFileMenu::ParameterFileMenu(ToolFrame *window, Client *client, Options options)
    : QObject(window), window_(window), client_(client), options_(std::move(options)), title_(window->windowTitle()) {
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

void ParameterFileMenu::Start(std::vector<std::string> recentNames, const std::string &name) {
    for (std::string &recent : recentNames) {
        if (IsByPath() && Utils::ExtractFileDir(recent).empty()) { // as older versions stored them
            recent = PathInProjectsFolder(recent);
        }
    }
    // Has to be taken before the names are moved into the menu.
    const std::string latest = recentNames.empty() ? PathInProjectsFolder("default") : recentNames.front();
    recent_->SetFiles(std::move(recentNames));
    // Begins with the defaults, so that controls, `lines_` and `shown_` agree even if what follows
    // is refused or cancelled.
    Show({}, {}, {});
    if (!options_.Set) {
        Load(name);
        return;
    }
    // A copy, since `Set` wants a project that it may change; `set` refers into it.
    App::TarvomiProject project = *window_->Project;
    if (const App::ParameterSet &set = options_.Set(project); !set.lines.empty()) {
        Show(set.name, "the options in this project", set.lines);
    } else {
        BeginWithoutSet(IsByPath() ? latest : PathOf(name.empty() ? "default" : name), !name.empty());
    }
}

// For a project that keeps no parameters yet. A set of its own from an earlier version is shown,
// without a name; then the client takes what it wants from the shared one.
void ParameterFileMenu::BeginWithoutSet(const std::string &shared, bool isNamed) {
    const auto find = [project = window_->Project->main, shared, isNamed, copy = options_.FormerCopy,
                       section = options_.RequiredSection] {
        return App::FindFormerSets(project, shared, isNamed, copy, section);
    };
    const auto former =
        WaitForValue(window_, "Looking for the options that this project had in earlier versions", find);
    if (!former) {
        // Closes only when control is back in the event loop, not in the middle of `Start`.
        QTimer::singleShot(0, window_, &QWidget::close); // or the next run would save others for good
        return;
    }
    hasFormerSet_ = !former->own.empty() && Show({}, "the options of an earlier version", former->own);
    client_->TakeFromShared(App::IniSettings(former->shared), hasFormerSet_);
    // Taken again because `TakeFromShared` may have changed controls after `Show`; otherwise
    // closing would ask about changes that the user never made.
    shown_ = WhatControlsShow();
}

// Begins with an empty set and not with `lines_`, so entries that the client doesn't write play no
// part in the comparison. An incidental pair with an empty key drops its whole section.
std::vector<std::string> ParameterFileMenu::WhatControlsShow() const {
    App::IniSettings set{Lines()};
    client_->SaveParameters(set);
    for (const auto &[section, key] : options_.Incidental) {
        key.empty() ? set.EraseSection(section) : set.EraseKey(section, key);
    }
    return set.Lines();
}

void ParameterFileMenu::FollowProject(QLineEdit *outputFolder, App::ProjectPaths &former) {
    const App::ProjectPaths before = std::exchange(former, window_->Project->main.Paths);
    const std::string folder = s(outputFolder->text());
    const std::string now = former.Follow(folder, before);
    if (now == folder) {
        return;
    }
    // Asked before the folder is replaced, or the new folder itself would look like a change. With
    // real changes pending `shown_` stays as it was, so closing still asks about them.
    const bool isSaved = WhatControlsShow() == shown_;
    outputFolder->setText(q(now));
    if (isSaved) {
        shown_ = WhatControlsShow();
    }
    SetName({});
}

// Compares contents, so a value that was changed and changed back raises no question. After Yes
// the window may close only if saving succeeds.
bool ParameterFileMenu::QueryClose() {
    if (!client_->MayLeave()) {
        return false;
    }
    if (WhatControlsShow() == shown_) {
        return true;
    }
    const App::MessageResult answer =
        ShowInformationBox(options_.Wording.SaveQuestion + (name_.empty() ? "" : "\n\n" + PathOf(name_)),
                           App::MessageButtons::YesNoCancel);
    return answer == App::MessageResult::No || (answer == App::MessageResult::Yes && SaveProject());
}

bool ParameterFileMenu::AskForNewName(std::string &name) {
    for (;;) {
        const DialogResult result =
            ShowTextInputDialog(window_, "New " + options_.Wording.Noun, options_.Wording.NamePrompt);
        if (!result.Ok || result.Text1.empty()) {
            return false;
        }
        // The way through the path gives the name that the file will really have: whole path by
        // path, only the stem by name. By name, the question about an existing file is left to
        // `SaveAsNew`.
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
    // By path nothing is written yet: the controls and `lines_` stay, and the first save makes the
    // file. By name `SaveAsNew` writes it at once.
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
        // Can fail even after the user agreed to replace the file, since `WriteFile` refuses one
        // that isn't this tool's. Then another name is asked for.
        if (WriteFile(path, options_.RequiredSection, options_.NewFile).empty()) {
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

// Without a name there is nowhere to save to, unless the project itself keeps the set.
bool ParameterFileMenu::SaveProject() { return name_.empty() && !options_.Set ? SaveProjectAs() : Save(name_, false); }

bool ParameterFileMenu::SaveProjectAs() {
    Utils::ForceFolderExists(App::GetProjectsFolder());
    std::string path = PathOf(name_);
    return ShowSaveFileDialog({options_.Wording.SaveTitle, App::GetProjectsFolder(), options_.Filter, true}, path) &&
           SaveAsNew(NameOf(WithExtension(path, options_.Extension)));
}

bool ParameterFileMenu::OnRecentItem(const std::string &entry) { return (!IsByPath() || QueryClose()) && Open(entry); }

// True as soon as the window shows the file, even if the project hasn't taken it. In that case
// `shown_` keeps the state from before, and the parameters wait for a save.
bool ParameterFileMenu::Open(const std::string &name) {
    const Lines before = shown_;
    if (!Load(name)) {
        return false;
    }
    client_->OnProjectChanged();
    if (options_.Set) {
        const Lines opened = std::exchange(shown_, before); // until the project has it, leaving asks
        if (MayReplaceSet() && StoreInProject()) {
            shown_ = opened;
        }
    }
    return true;
}

// Guards the only copy of a set. One without a name, or left by an earlier version, has no file to
// fall back on. Otherwise the project on disk must still hold the same lines, and so must the file
// of that name. Cancelling counts as no.
bool ParameterFileMenu::MayReplaceSet() const {
    App::TarvomiProject project = *window_->Project;
    const App::ParameterSet &present = options_.Set(project);
    if (present.lines.empty() ? hasFormerSet_ : present.name.empty()) {
        return false;
    }
    const auto isElsewhere = [lines = present.lines, path = PathOf(present.name), section = options_.RequiredSection,
                              set = options_.Set, project = window_->Project.GetFileName()] {
        App::TarvomiProject stored; // another program may have saved others
        App::TarvomiProjectManager::Load(project, stored);
        return AreSame(set(stored).lines, lines) &&
               (lines.empty() || AreSame(lines, App::ReadParameterFile(path, section)));
    };
    return WaitForValue(window_, "Looking for the options of this project", isElsewhere).value_or(false);
}

// Stores the members as they are, so callers set `name_` and `lines_` first.
bool ParameterFileMenu::StoreInProject() {
    return window_->SaveOptions([this](App::TarvomiProject &project) { options_.Set(project) = {name_, lines_}; });
}

std::string ParameterFileMenu::PathOf(const std::string &name) const {
    return IsByPath() ? name : PathInProjectsFolder(name);
}

// With the extension "mpf", "default" becomes "default.mpf" in the projects folder. `NameOf` is
// the way back.
std::string ParameterFileMenu::PathInProjectsFolder(const std::string &name) const {
    return Utils::CombinePath(App::GetProjectsFolder(), Utils::MakeValidFileName(name, "_") + '.' + options_.Extension);
}

std::string ParameterFileMenu::NameOf(const std::string &path) const {
    return IsByPath() ? path : Utils::ExtractFileStem(path);
}

bool ParameterFileMenu::Refuse(const std::string &path, const std::string &reason) const {
    ShowWarningBox(options_.Wording.Unusable + path + "\n\n" + reason);
    return false;
}

bool ParameterFileMenu::Load(const std::string &name) {
    const std::string path = PathOf(name);
    // Without `Set` a missing file is no failure: it gives no lines, so the defaults appear under
    // that name. With `Set` the read is tried anyway and its problem reported.
    const auto read = [path, section = options_.RequiredSection, mayBeMissing = !options_.Set] {
        std::pair<Lines, std::string> file;
        if (!mayBeMissing || Utils::FileExists(path)) {
            file.first = App::ReadParameterFile(path, section, &file.second);
        }
        return file;
    };
    const auto file = WaitForValue(window_, "Reading " + path, read);
    return file && (file->second.empty() ? Show(name, path, file->first) : Refuse(path, file->second));
}

bool ParameterFileMenu::Show(const std::string &name, const std::string &source, const Lines &lines) {
    if (const std::string reason = client_->LoadParameters(App::IniSettings(lines)); !reason.empty()) {
        return Refuse(source, reason);
    }
    lines_ = lines;
    // Read back from the controls and not copied from the lines, because the client fills in
    // defaults that the file lacks. A refusal returns earlier and leaves all three members alone.
    shown_ = WhatControlsShow();
    SetName(name);
    return true;
}

bool ParameterFileMenu::Save(std::string name, bool isNew) {
    // Starts from the last lines, so entries that the client doesn't write survive the save.
    App::IniSettings set(lines_);
    client_->SaveParameters(set);
    const Lines lines = set.Lines();
    const bool isCopy = options_.Set && !isNew;
    if (!name.empty()) {
        const auto write = [path = PathOf(name), section = options_.RequiredSection, lines, isCopy, before = lines_,
                            set = options_.Set, project = window_->Project.GetFileName()] {
            std::vector<Lines> known;
            if (isCopy) {
                App::TarvomiProject stored; // another window may have saved it
                App::TarvomiProjectManager::Load(project, stored);
                // The copy may be overwritten only while it holds what this window last loaded or
                // saved, or what the project on disk has now. Anything else was written by someone
                // else.
                known = {before, set(stored).lines};
            }
            return WriteFile(path, section, lines, known);
        };
        const std::string problem =
            WaitForValue(window_, "Saving " + PathOf(name), write).value_or("You have cancelled it.");
        if (!problem.empty()) {
            ShowErrorBox("The " + s(q(options_.Wording.Noun).toLower()) + " was not saved.\n\n" + problem +
                         (isCopy ? "\n\nThe survey keeps your options, but no longer under this name." : ""));
            if (!isCopy) {
                return false;
            }
            // A copy that can't be written doesn't stop the save: the project still gets the
            // lines, but without the name, which would point to a file with other contents.
            name.clear();
        }
    }
    lines_ = lines;
    shown_ = WhatControlsShow();
    SetName(name);
    return !options_.Set || StoreInProject();
}

bool ParameterFileMenu::SaveAsNew(const std::string &name) { return MayReplaceFile(PathOf(name)) && Save(name, true); }

// With the caption "P1 Merge: ", the path of "a.mpf" gives the title "P1 Merge: a".
void ParameterFileMenu::SetName(const std::string &name) {
    name_ = name;
    const std::string shown = IsByPath() ? Utils::ExtractFileStem(name) : name;
    window_->setWindowTitle(name.empty() && options_.Set ? title_ : q(options_.Caption + shown));
    recent_->AddFile(name);
}

} // namespace Gui
