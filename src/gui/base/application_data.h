#pragma once

#include "project/tarvomi_project.h"
#include "project/tarvomi_settings.h"

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace App {

/// What the windows of one project share. Its members count only while the project isn't the one in use.
struct ProjectLink {
    std::string fileName; ///< empty once another project has been saved over it
    TarvomiProject project;
};

/// The state of the running program that every window shares. The main form owns the one instance; each tool window
/// gets a pointer to it. `Project` is the one in use, which the user may change at any time: a window reaches its own
/// through a `WindowProject`. UI thread only.
class ApplicationData {
  public:
    std::string ProjectFileName; ///< full path, empty until a project is named
    std::string ProjectName;     ///< the file's name without folder and extension
    TarvomiSettings Settings;
    TarvomiProject Project;

    /// Recent projects that are gone from the projects folder leave the list.
    void LoadSettings();
    /// Only what has changed here.
    bool SaveSettings();

    /// Makes that the project in use, with its folders. False, and nothing changes, when it can't be read. `message`
    /// gets the reason, or what the user should know about a project that can be used nevertheless.
    bool LoadProject(const std::string &fileName, std::string *message = nullptr, bool makesFolders = true);
    /// Also after the user has made or changed the project in use: see `TarvomiProjectManager::PrepareForUse`.
    std::string PrepareProject(bool makesFolders = true);
    /// The project in use with these changes, and with what another running copy of the program has changed in its
    /// file.
    TarvomiProject MergeWithFile(const TarvomiProject &changed) const;
    /// Saves what has changed here in the project in use.
    bool SaveProject(std::string *error = nullptr);
    /// A new project, which has just been saved in that file, becomes the one in use.
    void UseNewProject(const TarvomiProject &project, const std::string &fileName);
    /// The project in use has just been saved with these values, maybe under another name. Its windows go along.
    void UpdateProject(const TarvomiProject &project, const std::string &fileName);

    /// Brackets each run of a tool, so that the main form can warn before it closes. When the user closes it anyway, it
    /// calls `cancel`, maybe more than once: the run ends without a question, and still reports its end. Returns the
    /// number that `EndProcess` takes.
    int BeginProcess(std::function<void()> cancel);
    void EndProcess(int process);
    bool HasActiveProcesses() const { return !processes_.empty(); }
    void CancelProcesses();

  private:
    friend class WindowProject;

    /// The windows that are open keep the project in use as it is now.
    void LeaveProject();
    /// Null unless windows are still open of a project in that file that the user has left.
    std::shared_ptr<ProjectLink> FindLeftProject(const std::string &fileName) const;
    void SetProject(const TarvomiProject &project, const std::string &fileName);

    TarvomiSettings savedSettings_;
    TarvomiProject savedProject_;
    std::shared_ptr<ProjectLink> linkInUse_ = std::make_shared<ProjectLink>();
    std::vector<std::weak_ptr<ProjectLink>> leftProjects_;
    int lastProcess_ = 0;
    std::vector<std::pair<int, std::function<void()>>> processes_;
};

} // namespace App
