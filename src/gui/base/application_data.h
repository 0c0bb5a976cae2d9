#pragma once

#include "project/reader_parms.h"
#include "project/tarvomi_project.h"
#include "project/tarvomi_settings.h"

#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace App {

/// The state of the running program that every window shares. The main form owns the one instance; each tool window
/// gets a pointer to it, changes its own record of `Project` in place and calls `SaveProject`. UI thread only.
class ApplicationData {
  public:
    std::string ProjectFileName; ///< full path, empty until a project is named
    std::string ProjectName;     ///< the file's name without folder and extension
    TarvomiSettings Settings;
    TarvomiProject Project;
    int ProjectNumber = 0; ///< rises with each other project: windows of the one before leave it alone

    /// Recent projects whose files are gone leave the list.
    void LoadSettings();
    bool SaveSettings() const;

    /// Loads `ProjectFileName` and makes the project's folders. False, and nothing changes, when it can't be read. What
    /// the user should know about a project that can be used nevertheless goes to `warning`.
    bool LoadProject(std::string *warning = nullptr);
    /// False when the file doesn't hold the project now; the caller shows the reason.
    bool SaveProject(std::string *error = nullptr) const;

    /// A copy: later changes don't reach readers that exist.
    Domain::P1ReaderParms GetP1ReaderParms() const;

    /// Brackets each run of a tool, so that the main form can warn before it closes. When the user closes it anyway, it
    /// calls `cancel`, maybe more than once: the run ends without a question, and still reports its end. Returns the
    /// number that `EndProcess` takes.
    int BeginProcess(std::function<void()> cancel);
    void EndProcess(int process);
    bool HasActiveProcesses() const { return !processes_.empty(); }
    void CancelProcesses();

  private:
    int lastProcess_ = 0;
    std::vector<std::pair<int, std::function<void()>>> processes_;
};

} // namespace App
