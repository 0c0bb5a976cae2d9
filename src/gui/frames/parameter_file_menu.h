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
/// `RecentNames` when it closes. Of a file that the user chooses only the name counts.
class ParameterFileMenu : public QObject, private RecentMenuMediator::Observer {
  public:
    class Client {
      public:
        virtual ~Client() = default;
        /// Reads the file, which is one of this tool's, into the controls.
        virtual void LoadParameters(const std::string &path) = 0;
        /// Writes what the controls show. Returns why that failed, or nothing.
        virtual std::string SaveParameters(const std::string &path) = 0;
        /// Whether the controls show something else than the file holds; than the defaults, if there is none.
        virtual bool IsModified(const std::string &path) = 0;
        /// The user has made or opened another project: time to empty lists and results.
        virtual void OnProjectChanged() {}
    };
    struct Options {
        std::string Caption;         ///< of the window, ahead of the name: "P1 Merge: "
        std::string Extension;       ///< "mpf"
        std::string Filter;          ///< "Merge Project File|*.mpf|"
        std::string RequiredSection; ///< tells this tool's files from others
    };

    ParameterFileMenu(QWidget *window, Client *client, Options options);

    /// Loads the project, "default" for an empty name, if it has a file.
    void Start(const std::string &name, std::vector<std::string> recentNames);
    /// Asks "Save changes?" if there are any. False when the window has to stay open.
    bool QueryClose();
    const std::string &Name() const { return name_; }
    std::vector<std::string> RecentNames() const { return recent_->GetFiles(); }

    QMenu *FileMenu; ///< for `DisableWhileRunning`

  private:
    void NewProject();
    void OpenProject();
    void SaveProject();
    void SaveProjectAs();
    bool OnRecentItem(const std::string &entry) override;

    std::string PathOf(const std::string &name) const;
    /// Tells the user about a file of that name that is something else.
    bool IsUsable(const std::string &name) const;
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
