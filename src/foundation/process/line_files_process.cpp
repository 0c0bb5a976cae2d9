/*
 * Takes a tool through a list of files, a step at a time. FileWork opens the file at the current
 * index and lends its stream to the tool's BeginFile and ReadMore, then closes it before the
 * tool's EndFile. If beginning or ending a file fails, the tool is told to drop it.
 */
#include "foundation/process/line_files_process.h"

#include "foundation/files/zip_path.h"

#include <utility>

namespace App {

/// Holds the open file, and hands the calls of the framework on to the tool.
class LineFilesProcess::FileWork final : public SingleFileProcess {
  public:
    // Runs before the tool's own members exist, paths_ among them, so it may only keep the
    // reference.
    explicit FileWork(LineFilesProcess &tool) : tool_(tool) {}

    bool BeginFile() override {
        const std::string &path = tool_.paths_[tool_.FileIndex()];
        source_ = CreateStreamSource(path);
        if (!source_ || !source_->IsOpen()) {
            // The tool hasn't begun this file yet, so there is nothing to drop.
            return tool_.Fail(tool_.UnableToOpenText(path));
        }
        LogInfo("Processing file: " + path);
        // Has to precede the tool's first read, since a byte order mark stands at the very start.
        source_->SetStripBOM();
        SetFileSize(source_->Size());
        return DropUnless([this] { return tool_.BeginFile(*source_); });
    }

    void StepFile() override {
        SetFinished(!tool_.ReadMore(*source_));
        SetPosition(source_->Position());
    }

    std::vector<IInputFile *> Inputs() override { return {source_.get()}; }

    void EndFile() override {
        source_.reset();
        // The tool may complete a file only when it was read to its end without a failure;
        // otherwise its EndFile is passed over and the file dropped.
        if (DropUnless([this] { return IsFinished() && !Failed() && tool_.EndFile(); })) {
            LogInfo("File complete.");
        }
    }

  private:
    // Calls DropFile once, whether the step returns false or throws, and lets the exception travel
    // on.
    bool DropUnless(const auto &succeeds) {
        try {
            if (succeeds()) {
                return true;
            }
        } catch (...) {
            tool_.DropFile();
            throw;
        }
        tool_.DropFile();
        return false;
    }

    LineFilesProcess &tool_;
    std::unique_ptr<IStreamSource> source_;
};

LineFilesProcess::LineFilesProcess(std::vector<std::string> paths)
    : MultiFileProcess(std::make_unique<FileWork>(*this)), paths_(std::move(paths)) {}

LineFilesProcess::~LineFilesProcess() = default;

// The constant false lets a caller report and give up in one return statement.
bool LineFilesProcess::Fail(const std::string &reason) {
    ReportFileError(reason);
    return false;
}

bool LineFilesProcess::Initialise() {
    LogInfo("");
    if (paths_.empty()) {
        LogInfo("No files to process.");
        return false;
    }
    BeginRun();
    // BeginRun can itself report errors, so they are looked at only after it.
    if (!HasErrors()) {
        LogInfo("Starting file processing.");
        LogInfo("");
    }
    return !HasErrors();
}

void LineFilesProcess::Finish() {
    LogInfo("");
    LogOutcome("All processing complete.");
    LogInfo("");
}

std::string LineFilesProcess::InputFileName(int index) const {
    return index >= 0 && index < FileCount() ? GetZipDisplayName(paths_[static_cast<std::size_t>(index)])
                                             : std::string();
}

} // namespace App
