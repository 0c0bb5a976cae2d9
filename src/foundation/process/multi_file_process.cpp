/*
 * Takes one file worker through a list of files in small steps, so that the run can be stopped
 * between them. A step opens the next file, or has the open one read on and, once it is finished,
 * has one piece of its inputs verified; when nothing is left to verify, the same step ends the
 * file. Whether a file is open, and whether it is being verified, decides what comes next. An
 * exception from a file is turned into an error in the step, and the index moves on, so the next
 * file still gets its turn.
 */
#include "foundation/process/multi_file_process.h"

#include <algorithm>
#include <utility>

namespace App {

// Clears what the file before left behind, since the same object serves them all. This comes
// before `BeginFile`, which sets the size and the position reached. The detail and status texts
// stay as they were.
bool SingleFileProcess::BeginFileChecked() {
    fileSize_ = position_ = 0;
    currentShot_ = 0;
    finished_ = failed_ = false;
    subStepIndex_ = subStepPercent_ = 0;
    return BeginFile();
}

void SingleFileProcess::LogInfo(std::string_view text) {
    if (logger_ != nullptr) {
        logger_->Info(text);
    }
}

void SingleFileProcess::LogWarning(std::string_view text) {
    if (logger_ != nullptr) {
        logger_->Warn(text);
    }
}

void SingleFileProcess::LogError(std::string_view text) {
    if (logger_ != nullptr) {
        logger_->Error(text);
    }
}

void SingleFileProcess::SetSubStep(int index, int percent) {
    subStepIndex_ = index;
    subStepPercent_ = percent;
}

MultiFileProcess::MultiFileProcess(std::unique_ptr<SingleFileProcess> fileProcess)
    : fileProcess_(std::move(fileProcess)) {}

MultiFileProcess::~MultiFileProcess() = default;

std::string MultiFileProcess::FileDetail(int) const { return {}; }

void MultiFileProcess::Begin() {
    ShowStatus("Initialising ...");
    ClearStatusTexts();
    fileProcess_->SetLogger(GetLogger());
    // Without a successful `Initialise` no file is opened, but `End` still calls `Finish`, which
    // must cope with that.
    if (!Initialise()) {
        SetFinished();
        return;
    }
    const int count = FileCount();
    SetFileCount(count);
    tracker_.Start(count);
    tracker_.SetSubStepCount(fileProcess_->GetSubStepCount());
}

void MultiFileProcess::Step() {
    // The step after the last file only ends the run; with no files that is the first step.
    if (!fileOpen_ && fileIndex_ >= FileCount()) {
        SetFinished();
    } else {
        StepFiles();
    }

    SetPercent(tracker_.GetPercent());
    SetCurrentShot(fileProcess_->GetCurrentShot());
    SetDetailText(fileProcess_->GetDetailText());
    // An empty text leaves the status that the step itself has set, such as the one about the
    // checksum.
    if (!fileProcess_->GetStatusText().empty()) {
        SetStatusText(fileProcess_->GetStatusText());
    }
}

void MultiFileProcess::End() {
    if (fileOpen_) {
        // Cancelled in the middle of the file, or before it was verified.
        fileProcess_->SetFinished(false);
        try {
            EndOpenFile();
        } catch (...) {
            FailFile(CurrentExceptionText());
        }
    }
    // Reached after a cancel, too. `Finish` is outside the try block, so what it throws leaves
    // `End`.
    SetPercent(100);
    Finish();
}

void MultiFileProcess::StepFiles() {
    try {
        if (!fileOpen_) {
            OpenNextFile();
            return;
        }
        // A finished file isn't stepped again while its inputs are verified over several steps.
        if (!verifying_) {
            fileProcess_->StepFile();
            tracker_.SetPosition(fileProcess_->GetPosition());
            tracker_.SetSubStep(fileProcess_->GetSubStepIndex(), fileProcess_->GetSubStepPercent());
        }
        // A file that is merely marked as failed goes on being stepped; it must also be set
        // finished to get past this.
        if (fileProcess_->IsFinished() && !VerifyInputs()) {
            CompleteFile();
        }
    } catch (...) {
        FailFile(CurrentExceptionText());
    }
}

void MultiFileProcess::OpenNextFile() {
    // Comes before the calls that may throw: `FailFile` takes the name of the file from the
    // progress.
    SetInputFile(fileIndex_, InputFileName(fileIndex_));
    SetDetailText(FileDetail(fileIndex_));
    ShowStatus("Initialising ...");
    ClearStatusTexts();
    SetupFile(fileIndex_);
    // A skipped file was never open, so it gets no `EndFile`, and no error is added here.
    if (!fileProcess_->BeginFileChecked()) {
        ++fileIndex_;
        return;
    }
    // Set before `OnFileStarted`, so that an exception from there still ends the file.
    fileOpen_ = true;
    verifying_ = false;
    OnFileStarted();
    tracker_.StartFile(fileIndex_, fileProcess_->GetPosition(), fileProcess_->GetFileSize());
}

bool MultiFileProcess::VerifyInputs() {
    // `none_of` stops at the first input that has more to verify, so each call does one piece. It
    // starts from the first input every time; those that are done must keep returning false. A
    // failed file isn't verified at all.
    if (fileProcess_->Failed() || std::ranges::none_of(fileProcess_->Inputs(), &IInputFile::VerifyMore)) {
        return false;
    }
    if (!std::exchange(verifying_, true)) {
        ShowStatus("Testing the checksum ...");
    }
    return true;
}

void MultiFileProcess::CompleteFile() {
    // Each failed input adds its own error. This marks the file as failed before `EndFile` runs,
    // which then knows to discard the output.
    for (const IInputFile *input : fileProcess_->Inputs()) {
        if (input->Failed()) {
            ReportFileError(input->ErrorText());
        }
    }
    ShowStatus(fileProcess_->EndFileMessage());
    EndOpenFile();
    ClearStatusTexts();
    // Asked only now, because `EndFile` may itself have failed the file.
    if (fileProcess_->Failed()) {
        ++fileIndex_;
        return;
    }
    ShowStatus(fileProcess_->AfterFileMessage());
    // If this throws, the file is closed already and `FailFile` moves the index on, so the file
    // isn't counted as completed.
    fileProcess_->AfterFile();
    ClearStatusTexts();
    OnFileFinished();
    ++fileIndex_;
    ++filesCompleted_;
}

void MultiFileProcess::EndOpenFile() {
    fileOpen_ = false; // first: what fails while it ends isn't ended again
    fileProcess_->EndFile();
}

// Marks the file but neither ends it nor moves on to the next; that is left to the step it is
// called from.
void MultiFileProcess::ReportFileError(const std::string &reason) {
    AddError(InputFileName(fileIndex_) + ": " + reason);
    LogError(reason);
    fileProcess_->SetFailed();
}

void MultiFileProcess::FailFile(const std::string &reason) {
    const std::string message = GetProgress().inputFile + ": " + reason;
    AddError(message);
    LogError(message);
    // Before `EndOpenFile`, so that `EndFile` sees the failure and discards the output.
    fileProcess_->SetFailed();
    if (fileOpen_) {
        try {
            EndOpenFile();
        } catch (...) {
            // The file has failed already; the first reason is the one that counts.
            LogError(GetProgress().inputFile + ": " + CurrentExceptionText());
        }
    }
    ClearStatusTexts();
    ++fileIndex_;
}

// Notifies the view at once, because the caller often goes on with long work in the same step. An
// empty text, the default of `EndFileMessage`, changes nothing.
void MultiFileProcess::ShowStatus(const std::string &text) {
    if (text.empty()) {
        return;
    }
    SetStatusText(text);
    NotifyView();
}

} // namespace App
