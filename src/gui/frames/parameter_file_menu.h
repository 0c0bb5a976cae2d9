#pragma once

#include "gui/frames/recent_menu_mediator.h"

#include <string>
#include <vector>

#include <QObject>

class QMenu;
class QWidget;

namespace Gui {

/// The File menu of a tool that keeps its parameters in named files of the projects folder: New Project, Open Project,
/// Save Project, Save Project As, Recent Projects, Exit. It asks all questions and reports all failures. The window,
/// which has a layout, makes it, calls `Start`, answers its `QueryClose` with this one's, and stores `Name` and
/// `RecentNames` when it closes.
class ParameterFileMenu : public QObject, private RecentMenuMediator::Observer {
  public:
    class Client {
      public:
        virtual ~Client() = default;
        /// Reads the file, which is one of this tool's, into the controls. Returns why that failed, or nothing.
        virtual std::string LoadParameters(const std::string &path) = 0;
        /// Writes what the controls show. Returns why that failed, or nothing.
        virtual std::string SaveParameters(const std::string &path) = 0;
        /// Whether the controls show something else than the file holds; than the defaults, if there is none.
        virtual bool IsModified(const std::string &path) = 0;
        /// The user has made or opened another project: time to empty lists and results.
        virtual void OnProjectChanged() {}
        virtual void OnNewProject() { OnProjectChanged(); }
        /// Asked ahead of the question about changes. False keeps the project and the window open.
        virtual bool MayLeave() { return true; }
        /// With `ByPathWritten`: what a new project begins with. False when it can't be written.
        virtual bool WriteNewParameters(const std::string &) { return true; }
    };
    enum class Kind {
        /// Of a file that the user chooses only the name counts. There always is a project, and a new one is saved.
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
    };

    ParameterFileMenu(QWidget *window, Client *client, Options options);

    /// Loads the project, if it has a file. By name, an empty one stands for "default".
    void Start(const std::string &name, std::vector<std::string> recentNames);
    /// Asks whether to save changes, if there are any. False when the window has to stay open.
    bool QueryClose();
    /// What the entry does. False, and the user knows, when it isn't saved.
    bool SaveProject();
    const std::string &Name() const { return name_; }
    /// False until a new project is saved.
    bool HasFile() const;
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
    /// False when the user gives none.
    bool AskForNewName(std::string &name);
    bool Open(const std::string &name);
    /// Tells the user about a file of that name that is something else.
    bool IsUsable(const std::string &name) const;
    bool Refuse(const std::string &path, const std::string &reason) const;
    bool Load(const std::string &name);
    bool Save(const std::string &name);
    bool SaveAsNew(const std::string &name);
    void SetName(const std::string &name);

    QWidget *window_;
    Client *client_;
    const Options options_;
    RecentMenuMediator *recent_;
    std::string name_;
};

} // namespace Gui
