#pragma once

#include "gui/frames/recent_menu_mediator.h"
#include "project/parameter_set.h"

#include <string>
#include <utility>
#include <vector>

#include <QObject>

class QLineEdit;
class QMenu;

namespace App {
class IniSettings;
struct ProjectPaths;
struct TarvomiProject;
} // namespace App

namespace Gui {

class ToolFrame;

/// The File menu of a tool that keeps its parameters in named files of the projects folder: New Project, Open Project,
/// Save Project, Save Project As, Recent Projects, Exit. It asks all questions and reports all failures. The window
/// makes it, calls `Start`, answers its `QueryClose` with this one's, and stores `Name` and `RecentNames` when it
/// closes.
///
/// With `Options::Set` the project itself keeps the parameters that were last saved in it, and a file is only a copy
/// under a name. The project writes to it as long as nobody else does.
class ParameterFileMenu : public QObject, private RecentMenuMediator::Observer {
  public:
    class Client {
      public:
        virtual ~Client() = default;
        /// Shows what the file holds, and the defaults of what it lacks. Returns why it can't, or nothing.
        virtual std::string LoadParameters(const App::IniSettings &file) = 0;
        /// Puts what the controls show into the file.
        virtual void SaveParameters(App::IniSettings &file) = 0;
        /// After `LoadParameters` in a project without a set: takes what may come from the last set of all projects.
        /// `hasOwn` means that an earlier version had left one of this project.
        virtual void TakeFromShared(const App::IniSettings &, [[maybe_unused]] bool hasOwn) {}
        /// The user has made or opened another project: time to empty lists and results.
        virtual void OnProjectChanged() {}
        virtual void OnNewProject() { OnProjectChanged(); }
        /// Asked ahead of the question about changes. False keeps the project and the window open.
        virtual bool MayLeave() { return true; }
    };
    enum class Kind {
        /// Of a file that the user chooses only the name counts. A new one gets what the controls show.
        ByName,
        /// Files may lie in any folder: `Name` is a path, or empty. A new project is only named, one without a file
        /// is loaded too, and opening another asks about changes.
        ByPath,
        /// The same, but New asks about changes too, has the file written, and loads it.
        ByPathWritten
    };
    struct Texts {
        std::string SaveQuestion = "Save changes?";
        std::string NamePrompt = "Project name:";
        std::string OpenTitle = "Open Project";
        std::string SaveTitle = "Save Project As";
        std::string Unusable = "Unable to use "; ///< ahead of the path
        std::string Noun = "Project";            ///< in the entries
        std::string SaveAsEntry = "Save Project &As";
    };
    struct Options {
        std::string Caption;         ///< of the window, ahead of the name: "P1 Merge: "
        std::string Extension;       ///< "mpf"
        std::string Filter;          ///< "Merge Project File|*.mpf|"
        std::string RequiredSection; ///< tells this tool's files from others
        Kind Files = Kind::ByName;
        Texts Wording = {};
        std::vector<std::pair<std::string, std::string>> Incidental = {}; ///< sections and keys that are no changes
        std::vector<std::string> NewFile = {};                            ///< with `ByPathWritten`
        App::ParameterSet &(*Set)(App::TarvomiProject &) = nullptr;       ///< where the project keeps the parameters
        std::string FormerCopy = {};                                      ///< see `App::FindFormerSets`
    };

    ParameterFileMenu(ToolFrame *window, Client *client, Options options);

    /// Shows what the window begins with: the project's parameters, or else those of the named file.
    void Start(std::vector<std::string> recentNames, const std::string &name = {});
    /// After Edit Project: the output folder goes along from the `former` folders, which become the present ones.
    /// Closing doesn't ask about that, and the set loses its name, since the file of that name has another.
    void FollowProject(QLineEdit *outputFolder, App::ProjectPaths &former);
    /// Asks whether to save changes, if there are any. False when the window has to stay open.
    bool QueryClose();
    /// What the entry does. False, and the user knows, when it isn't saved.
    bool SaveProject();
    /// Empty without a file.
    const std::string &Name() const { return name_; }
    std::vector<std::string> RecentNames() const { return recent_->GetFiles(); }

    QMenu *FileMenu; ///< for `DisableWhileRunning`

  private:
    void NewProject();
    void WriteNewProject();
    void OpenProject();
    bool SaveProjectAs();
    bool OnRecentItem(const std::string &entry) override;

    bool IsByPath() const { return options_.Files != Kind::ByName; }
    std::string PathOf(const std::string &name) const;
    std::string PathInProjectsFolder(const std::string &name) const;
    std::string NameOf(const std::string &path) const;
    void BeginWithoutSet(const std::string &shared, bool isNamed);
    std::vector<std::string> WhatControlsShow() const;
    /// False when the user gives none.
    bool AskForNewName(std::string &name);
    bool Open(const std::string &name);
    /// Tells the user about a file that can't be used.
    bool Refuse(const std::string &path, const std::string &reason) const;
    bool Load(const std::string &name);
    bool Show(const std::string &name, const std::string &path, const std::vector<std::string> &lines);
    bool Save(std::string name, bool isNew);
    /// False where only the project has its present options.
    bool MayReplaceSet() const;
    bool StoreInProject();
    bool SaveAsNew(const std::string &name);
    void SetName(const std::string &name);

    ToolFrame *const window_;
    Client *client_;
    const Options options_;
    const QString title_; ///< without a name
    RecentMenuMediator *recent_;
    std::string name_;
    std::vector<std::string> lines_; ///< as last loaded or saved
    std::vector<std::string> shown_; ///< then
    bool hasFormerSet_ = false;      ///< the project's, as an earlier version has left it
};

} // namespace Gui
