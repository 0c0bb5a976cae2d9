#pragma once

#include <functional>
#include <string>
#include <vector>

namespace App {

/// The state of the running program that every window shares. The main form owns the one instance; each tool window
/// gets a pointer to it. UI thread only.
class ApplicationData {
  public:
    std::string ProjectFileName; ///< full path, empty until a project is named
    std::string ProjectName;     ///< the file's name without folder and extension

    /// A window brackets each of its runs with these, so that the main form can warn before it closes.
    void BeginProcess() { ++activeProcesses_; }
    void EndProcess() { --activeProcesses_; }
    bool HasActiveProcesses() const { return activeProcesses_ > 0; }

    /// For a run without a window of its own: `cancel` is called when the program has to end. Returns the number that
    /// `EndBackgroundProcess` takes; the two also count as `BeginProcess` and `EndProcess`.
    int BeginBackgroundProcess(std::function<void()> cancel);
    void EndBackgroundProcess(int process);
    /// Asks the runs without a window to stop; they still report their end.
    void CancelBackgroundProcesses();

  private:
    int activeProcesses_ = 0;
    int lastBackgroundProcess_ = 0;
    std::vector<std::pair<int, std::function<void()>>> backgroundProcesses_;
};

} // namespace App
