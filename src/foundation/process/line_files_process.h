#pragma once

#include "foundation/process/multi_file_process.h"
#include "foundation/streams/stream_source.h"

#include <memory>
#include <string>
#include <vector>

namespace App {

/// The base of tools that go through text files line by line, without a reader of shots. It opens, verifies and closes
/// the files, and keeps the log. A tool is one class with these calls, in their order:
///
///     BeginRun
///         BeginFile, ReadMore until that returns false, then EndFile or DropFile
///
/// Those that return a bool may `Fail`. Exceptions in a file fail that file, too.
class LineFilesProcess : public MultiFileProcess {
  public:
    /// Plain files or members of zip archives.
    explicit LineFilesProcess(std::vector<std::string> paths);
    ~LineFilesProcess() override;

  protected:
    /// Checks what the run was given. Errors that are added here keep it from starting.
    virtual void BeginRun() {}
    /// The source hands out lines without byte-order marks.
    virtual bool BeginFile(IStreamSource &source) = 0;
    /// One step; the run can be stopped between two of them. False at the end of the file.
    virtual bool ReadMore(IStreamSource &source) = 0;
    /// The file has been read, and is sound and unchanged: completes what the tool makes of it.
    virtual bool EndFile() = 0;
    /// The file has failed, at whatever call, or the run was stopped: throws away what the tool made of the file.
    virtual void DropFile() = 0;
    virtual std::string UnableToOpenText(const std::string &path) const = 0;

    /// Ends the open file as a failed one and logs why; returns false.
    bool Fail(const std::string &reason);
    const std::vector<std::string> &Paths() const { return paths_; }
    std::size_t FileIndex() const { return static_cast<std::size_t>(CurrentFileIndex()); }

  private:
    class FileWork;

    bool Initialise() final;
    void SetupFile(int) final {}
    void Finish() final;
    std::string InputFileName(int index) const final;
    int FileCount() const final { return static_cast<int>(paths_.size()); }

    const std::vector<std::string> paths_;
};

} // namespace App
