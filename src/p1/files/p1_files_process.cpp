/*
 * Takes a tool through a list of files, one after the other. The framework calls an adapter, which
 * leads to OpenFile, then ReadMore step by step, then CloseFile, and these call the virtual
 * methods of the tool. The reader, the shot count, the written shots and the gap flag belong to
 * the open file and are set anew in OpenFile, while filesWithGaps_ and started_ last for the whole
 * run. A file is kept only if it was read to its finish without failing and EndFile agrees.
 */
#include "p1/files/p1_files_process.h"

#include "foundation/text/string_utils.h"

#include <utility>

namespace Domain {

/// Hands the calls of the framework on to the tool.
class P1FilesProcess::FileWork final : public App::SingleFileProcess {
  public:
    explicit FileWork(P1FilesProcess &tool) : tool_(tool) {}
    bool BeginFile() override { return tool_.OpenFile(); }
    void StepFile() override { tool_.ReadMore(); }
    std::vector<App::IInputFile *> Inputs() override {
        return {tool_.OwnInput() ? tool_.OwnInput() : tool_.reader_.get()};
    }
    void EndFile() override { tool_.CloseFile(); }

  private:
    P1FilesProcess &tool_;
};

// Calls DropFile on leaving the scope unless keep was set, so that an exception from the tool's
// BeginFile or EndFile has the same effect as a returned false.
struct P1FilesProcess::FileGuard {
    P1FilesProcess &tool;
    bool keep = false;
    ~FileGuard() {
        if (!keep) {
            tool.DropFile();
        }
    }
};

// The adapter gets a reference to an object whose members don't exist yet. That works because its
// constructor only stores the reference.
P1FilesProcess::P1FilesProcess(P1ReaderParms readerParms, std::vector<P1FileDetails> files)
    : MultiFileProcess(std::make_unique<FileWork>(*this)), readerParms_(std::move(readerParms)),
      files_(std::move(files)) {}

P1FilesProcess::~P1FilesProcess() = default;

std::string P1FilesProcess::InputFileName(int index) const {
    return index >= 0 && index < FileCount() ? files_[static_cast<std::size_t>(index)].GetFileDisplayName()
                                             : std::string();
}

bool P1FilesProcess::Fail(const std::string &reason) {
    ReportFileError(reason);
    FileProcess().SetFinished();
    return false;
}

double P1FilesProcess::GetCoordinateEpoch(double parameterEpoch) {
    const P1GeneralInfo info = reader_->GetGeneralInfo(false);
    const std::optional<double> epoch = info.GetCoordinateEpoch();
    const std::string text = "Datum shift for coordinates of ";
    if (!epoch) {
        LogWarning(text + Utils::FormatGeneral(parameterEpoch) +
                   ", the epoch of its parameters, since the file has no date.");
        return parameterEpoch;
    }
    // A first time of less than one day carries no date, so the epoch is then put down to the
    // header.
    LogInfo(text + Utils::FormatFixed(*epoch, 2) +
            (info.firstTime.Days() >= 1 ? ", the date of the first shot." : ", the year in the header."));
    return *epoch;
}

bool P1FilesProcess::Initialise() {
    LogInfo("");
    if (files_.empty()) {
        LogInfo("No files to process.");
        return false;
    }
    BeginRun();
    // BeginRun returns nothing: the errors it has added are what keeps the run from starting.
    // Finish looks at started_ again, so that EndRun has a BeginRun that succeeded before it.
    started_ = !HasErrors();
    if (started_) {
        LogInfo(logTexts_.start);
    }
    return started_;
}

void P1FilesProcess::Finish() {
    if (started_) {
        EndRun(!IsFinished());
    }
    if (started_ || HasErrors()) {
        LogInfo("");
        if (filesWithGaps_ > 0) {
            LogWarning("Not complete, for the reasons above: " + Utils::FormatCount(filesWithGaps_, "file") + ".");
        }
        LogOutcome(filesWithGaps_ > 0 ? "Processing has ended." : logTexts_.complete);
        LogInfo("");
    }
}

bool P1FilesProcess::OpenFile() {
    const P1FileDetails &file = files_[static_cast<std::size_t>(CurrentFileIndex())];
    LogInfo("");
    LogInfo(logTexts_.file + file.GetFileDisplayName());
    shotCount_ = 0;
    written_ = {};
    hasGaps_ = false;
    std::string reason;
    reader_ = OpenP1Reader(readerParms_, file.GetFullPathName(), &reason);
    // This returns before the guard exists: BeginFile hasn't run, so there is nothing to drop.
    if (!reader_) {
        return Fail(DescribeUnopened(reason));
    }
    FileProcess().SetFileSize(reader_->GetFileSize());
    FileGuard guard{*this};
    guard.keep = BeginFile(*reader_);
    return guard.keep;
}

void P1FilesProcess::ReadMore() {
    // The count is zero only until a shot has come. If even the first read gives none, it stays
    // zero, and CloseFile can tell an empty file from one that was read through.
    const P1ShotPtr shot = shotCount_ == 0 ? ReadFirstShot(*reader_) : reader_->GetNextShot();
    if (!shot) {
        FileProcess().SetFinished();
        return;
    }
    ++shotCount_;
    TakeShot(shot);
    FileProcess().SetPosition(shot->GetFilePosition());
    FileProcess().SetCurrentShot(shot->GetSPNumber());
    FileProcess().SetDetailText(shot->GetLineName());
}

void P1FilesProcess::CloseFile() {
    FileGuard guard{*this};
    // The reader of a tool that takes lines has seen only some of them.
    if (const std::string skipped = OwnInput() ? "" : reader_->GetSkippedLinesText(); !skipped.empty()) {
        LogWarning(skipped);
        // Skipped lines are always logged, but only faulty positions among them make the file
        // incomplete.
        hasGaps_ = hasGaps_ || reader_->HasFaultyPositions();
    }
    // A file that was stopped midway isn't finished, and so isn't blamed for having no shots.
    if (FileProcess().IsFinished() && !FileProcess().Failed() && shotCount_ == 0 && NeedsShots()) {
        Fail("No shots found.");
    }
    // The order matters: EndFile must not run for a file that was stopped or has failed, also not
    // for one that failed just above.
    guard.keep = FileProcess().IsFinished() && !FileProcess().Failed() && EndFile(*reader_);
    if (guard.keep) {
        const std::string shots = written_.Text();
        // Counted after EndFile, so that a gap noted there is included. Dropped files don't count
        // here.
        filesWithGaps_ += hasGaps_;
        LogInfo((hasGaps_ ? "File not complete" : "File complete") + (shots.empty() ? "." : ": " + shots));
    }
    // The guard goes out of scope after this, so a DropFile that follows a refused file finds no
    // reader any more and must not call Reader(). After an exception from EndFile this line isn't
    // reached, and the reader is still there.
    reader_.reset();
}

} // namespace Domain
