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
    int ActiveProcessCount = 0; ///< runs begun and not yet ended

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

    /// A window brackets each of its runs with these, so that the main form can warn before it closes.
    void BeginProcess() { ++ActiveProcessCount; }
    void EndProcess();
    bool HasActiveProcesses() const { return ActiveProcessCount > 0; }

    /// The same for a run that has no window to end it: `cancel` asks it to stop when the program closes. Returns the
    /// number that `EndBackgroundProcess` takes.
    int BeginBackgroundProcess(std::function<void()> cancel);
    void EndBackgroundProcess(int process);
    /// The runs still report their end.
    void CancelBackgroundProcesses();

  private:
    int lastBackgroundProcess_ = 0;
    std::vector<std::pair<int, std::function<void()>>> backgroundProcesses_;
};

} // namespace App
