#pragma once

#include "foundation/files/output_check.h"
#include "foundation/log/logger.h"
#include "foundation/log/module_error_handler.h"

#include <memory>
#include <string>
#include <string_view>
#include <utility>

namespace App {

/// What a window shows of a running process; handed over as a copy.
struct ProcessProgress {
    double percent = 0;
    int currentShot = 0;
    int fileCount = 0;
    int fileIndex = 0; ///< from 0
    int secondFileIndex = 0;
    std::string inputFile;
    std::string secondFile;
    std::string detail;
    std::string extra;
    std::string status; ///< for the status bar: "Initialising ..."
};

class ThreadableProcessView {
  public:
    virtual ~ThreadableProcessView() = default;
    /// Sends the current snapshot on at once.
    virtual void ProgressChanged() = 0;
};

/// Long work in small steps: `Begin` once, `Step` until finished or cancelled, `End` once. Runs on a
/// `ThreadedProcessThread`; all operations but construction and destruction belong to that worker. Problems in the
/// user's data are collected as errors and warnings; exceptions end the run.
class ThreadableProcess : public ModuleErrorHandler {
  public:
    ThreadableProcess() = default;
    ThreadableProcess(const ThreadableProcess &) = delete;
    ThreadableProcess &operator=(const ThreadableProcess &) = delete;
    virtual ~ThreadableProcess() = default;

    virtual void Begin() = 0;
    virtual void Step() = 0;
    /// Also called after a cancel, not after an exception.
    virtual void End() = 0;
    /// Asked on the UI thread when the user cancels, while the worker runs; may tell a long step to stop.
    virtual bool CanCancel() { return true; }
    /// The whole run on the calling thread, for programs without windows.
    void RunToEnd();

    /// The logger stays with the caller and must outlive the process.
    void SetLogger(Logger *logger) { logger_ = logger; }
    void SetLogger(std::unique_ptr<Logger> logger);
    Logger *GetLogger() const { return logger_; }
    void SetView(ThreadableProcessView *view) { view_ = view; }
    /// For a run that writes files where the user or a project says. Before `Begin`.
    void SetOutputChoice(OutputChoice choice) { outputChoice_ = std::move(choice); }

    void LogInfo(std::string_view text);
    void LogWarning(std::string_view text);
    void LogError(std::string_view text);
    /// The last lines of a run's log, written by `End`: the text when all went well, else that it was stopped, and all
    /// errors once more.
    void LogOutcome(std::string_view completeText);

    bool IsFinished() const { return finished_; }
    const ProcessProgress &GetProgress() const { return progress_; }
    void ClearStatusTexts() { progress_.status.clear(); }

  protected:
    /// Ask it before opening an output; `RunOutput` does.
    const OutputChoice &GetOutputChoice() const { return outputChoice_; }
    void SetFinished() { finished_ = true; }
    void SetPercent(double percent) { progress_.percent = percent; }
    void SetCurrentShot(int shot) { progress_.currentShot = shot; }
    void SetFileCount(int count) { progress_.fileCount = count; }
    void SetInputFile(int index, std::string name);
    void SetSecondFile(int index, std::string name);
    void SetDetailText(std::string text) { progress_.detail = std::move(text); }
    void SetExtraText(std::string text) { progress_.extra = std::move(text); }
    void SetStatusText(std::string text) { progress_.status = std::move(text); }
    /// Shows the snapshot now, in the middle of a step.
    void NotifyView();

  private:
    Logger *logger_ = nullptr;
    std::unique_ptr<Logger> ownedLogger_;
    ThreadableProcessView *view_ = nullptr;
    bool finished_ = false;
    ProcessProgress progress_;
    OutputChoice outputChoice_;
};

} // namespace App
