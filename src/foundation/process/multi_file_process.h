#pragma once

#include "foundation/process/progress_tracker.h"
#include "foundation/process/threadable_process.h"
#include "foundation/streams/input_file.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace App {

/// The work of a tool on one input file. One object serves every file of the run, one after the other.
class SingleFileProcess {
  public:
    SingleFileProcess() = default;
    SingleFileProcess(const SingleFileProcess &) = delete;
    SingleFileProcess &operator=(const SingleFileProcess &) = delete;
    virtual ~SingleFileProcess() = default;

    /// Opens the file that `MultiFileProcess::SetupFile` handed over and sets its size and the position reached. False
    /// skips the file; say why through the log.
    virtual bool BeginFile() = 0;
    /// The next piece of the file.
    virtual void StepFile() = 0;
    /// The sources and readers that the open file's result is made of; they stay open until `EndFile`. Once the file is
    /// finished they are verified, and it fails, with a message, when one of them has.
    virtual std::vector<IInputFile *> Inputs() = 0;
    /// Ends the work on the file and closes it. Runs once after each successful `BeginFile`. When `Failed()` it must
    /// discard the output. After a cancel the file isn't finished: `IsFinished()` is false.
    virtual void EndFile() = 0;
    /// Shown while `EndFile` runs.
    virtual std::string EndFileMessage() const { return {}; }
    /// Shown while `AfterFile` runs.
    virtual std::string AfterFileMessage() const { return {}; }
    virtual void AfterFile() {}

    /// Resets the state of the file before, then `BeginFile`.
    bool BeginFileChecked();

    void SetLogger(Logger *logger) { logger_ = logger; }
    Logger *GetLogger() const { return logger_; }
    void LogInfo(std::string_view text);
    void LogWarning(std::string_view text);
    void LogError(std::string_view text);

    void SetFinished(bool finished = true) { finished_ = finished; }
    bool IsFinished() const { return finished_; }
    /// True when an exception ended the file, when an input has failed, or after `SetFailed`. Such a file doesn't count
    /// as completed.
    bool Failed() const { return failed_; }
    void SetFailed() { failed_ = true; }

    void SetCurrentShot(int shot) { currentShot_ = shot; }
    int GetCurrentShot() const { return currentShot_; }
    void SetDetailText(std::string text) { detail_ = std::move(text); }
    const std::string &GetDetailText() const { return detail_; }
    void SetStatusText(std::string text) { status_ = std::move(text); }
    const std::string &GetStatusText() const { return status_; }
    void SetFileSize(std::int64_t size) { fileSize_ = size; }
    std::int64_t GetFileSize() const { return fileSize_; }
    void SetPosition(std::int64_t position) { position_ = position; }
    std::int64_t GetPosition() const { return position_; }
    /// Set once, before the run starts.
    void SetSubStepCount(int count) { subStepCount_ = count; }
    int GetSubStepCount() const { return subStepCount_; }
    void SetSubStep(int index, int percent);
    int GetSubStepIndex() const { return subStepIndex_; }
    int GetSubStepPercent() const { return subStepPercent_; }

  private:
    Logger *logger_ = nullptr;
    bool finished_ = false;
    bool failed_ = false;
    int currentShot_ = 0;
    std::string detail_;
    std::string status_;
    std::int64_t fileSize_ = 0;
    std::int64_t position_ = 0;
    int subStepCount_ = 0;
    int subStepIndex_ = 0;
    int subStepPercent_ = 0;
};

/// Takes a `SingleFileProcess` through a list of input files. An exception in one file fails that file with an error on
/// this process; the run goes on with the next.
class MultiFileProcess : public ThreadableProcess {
  public:
    explicit MultiFileProcess(std::unique_ptr<SingleFileProcess> fileProcess);
    ~MultiFileProcess() override;

    void Begin() override;
    void Step() override;
    void End() override;

    int FilesCompleted() const { return filesCompleted_; }

  protected:
    /// False ends the run before the first file.
    virtual bool Initialise() = 0;
    virtual void SetupFile(int index) = 0;
    virtual void OnFileStarted() {}
    virtual void OnFileFinished() {}
    /// Completes the run after the last file, also after a cancel.
    virtual void Finish() = 0;
    virtual std::string InputFileName(int index) const = 0;
    virtual std::string FileDetail(int index) const;
    virtual int FileCount() const = 0;

    SingleFileProcess &FileProcess() { return *fileProcess_; }
    int CurrentFileIndex() const { return fileIndex_; }

    /// The file at hand has failed: adds the error and logs the reason.
    void ReportFileError(const std::string &reason);

  private:
    void StepFiles();
    void OpenNextFile();
    /// False when nothing is left to verify.
    bool VerifyInputs();
    void CompleteFile();
    void EndOpenFile();
    void FailFile(const std::string &reason);
    void ShowStatus(const std::string &text);

    std::unique_ptr<SingleFileProcess> fileProcess_;
    FileProgressTracker tracker_;
    bool fileOpen_ = false;
    bool verifying_ = false; ///< the open file is finished, but not yet known to be sound
    int fileIndex_ = 0;
    int filesCompleted_ = 0;
};

} // namespace App
