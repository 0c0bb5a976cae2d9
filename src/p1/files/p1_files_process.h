#pragma once

#include "foundation/process/multi_file_process.h"
#include "p1/files/p1_file_details.h"
#include "p1/files/written_shots.h"
#include "p1/reader/p1_reader.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Domain {

/// The base of every tool that goes through a list of P1 files shot by shot. It opens, reads and closes the files,
/// notes which of them failed, and keeps the log. A tool is one class with these calls, in their order:
///
///     BeginRun
///         BeginFile, ReadFirstShot, TakeShot for each shot, then EndFile or DropFile
///     EndRun
///
/// Those that return a bool may `Fail`. Exceptions in a file fail that file, too.
class P1FilesProcess : public App::MultiFileProcess {
  public:
    P1FilesProcess(P1ReaderParms readerParms, std::vector<P1FileDetails> files);
    ~P1FilesProcess() override;

  protected:
    /// Checks what the run was given. Errors that are added here keep it from starting.
    virtual void BeginRun() {}
    /// The reader is open; its switches may still be set.
    virtual bool BeginFile(IP1Reader &reader) = 0;
    virtual P1ShotPtr ReadFirstShot(IP1Reader &reader) { return reader.GetFirstShot(); }
    virtual void TakeShot(const P1ShotPtr &) {}
    /// One step through the file: the next shot. `P1LinesProcess` reads lines instead, and names them in `OwnInput`, to
    /// be verified in place of the reader. It needs no shots.
    virtual void ReadMore();
    virtual App::IInputFile *OwnInput() { return nullptr; }
    /// All shots have been read, and the file is sound and unchanged: completes what the tool makes of it.
    virtual bool EndFile(IP1Reader &reader) = 0;
    /// The file has failed, at whatever call, or the run was stopped: throws away what the tool made of the file.
    virtual void DropFile() {}
    /// Not for a run that didn't start.
    virtual void EndRun(bool /*stopped*/) {}

    /// False where a file without shots, such as a P1/11 preplot, is no failure.
    virtual bool NeedsShots() { return !OwnInput(); }
    virtual std::string DescribeUnopened(const std::string &reason) { return "Unable to open input file: " + reason; }
    /// For a tool with words of its own in the log.
    struct LogTexts {
        std::string start = "Starting file processing.";
        std::string file = "Input file: ";
        std::string complete = "All processing complete.";
    } logTexts_;

    /// Ends the open file as a failed one and logs why; returns false.
    bool Fail(const std::string &reason);
    /// When the positions of the open file were measured, for a datum shift that depends on it: the epoch of the
    /// shift's parameters where the file has no date. Notes in the log which it is.
    double GetCoordinateEpoch(double parameterEpoch);
    /// For each shot, or line of one, that goes into the output: the log gives their range.
    void NoteWritten(int sp, std::string_view lineName) { written_.Add(sp, lineName); }
    /// Beside a message that something of the open file isn't in the output, or not as it should be: the log then
    /// doesn't call it complete.
    void NoteGap() { hasGaps_ = true; }
    /// The tool needs no more shots of this file.
    void SkipOtherShots() { FileProcess().SetFinished(); }
    const std::vector<P1FileDetails> &Files() const { return files_; }
    const P1ReaderParms &ReaderParms() const { return readerParms_; }
    /// Of the open file.
    IP1Reader &Reader() const { return *reader_; }

  private:
    class FileWork;
    struct FileGuard;

    bool Initialise() final;
    void SetupFile(int) final {}
    void Finish() final;
    std::string InputFileName(int index) const final;
    int FileCount() const final { return static_cast<int>(files_.size()); }

    bool OpenFile();
    void CloseFile();

    const P1ReaderParms readerParms_;
    const std::vector<P1FileDetails> files_;
    std::unique_ptr<IP1Reader> reader_;
    int shotCount_ = 0;
    WrittenShots written_;
    bool hasGaps_ = false;
    int filesWithGaps_ = 0;
    bool started_ = false;
};

} // namespace Domain
