/*
 * Holds what long processes share: logging that is skipped without a logger, the progress that a
 * view reads, and a loop that makes a whole run on the calling thread.
 */
#include "foundation/process/threadable_process.h"

namespace App {

// All logging goes through the plain pointer; the owning one only keeps the logger alive. A logger
// owned before is deleted here.
void ThreadableProcess::SetLogger(std::unique_ptr<Logger> logger) {
    logger_ = logger.get();
    ownedLogger_ = std::move(logger);
}

void ThreadableProcess::LogInfo(std::string_view text) {
    if (logger_ != nullptr) {
        logger_->Info(text);
    }
}

void ThreadableProcess::LogWarning(std::string_view text) {
    if (logger_ != nullptr) {
        logger_->Warn(text);
    }
}

void ThreadableProcess::LogError(std::string_view text) {
    if (logger_ != nullptr) {
        logger_->Error(text);
    }
}

void ThreadableProcess::LogOutcome(std::string_view completeText) {
    if (logger_ == nullptr) {
        return;
    }
    // Not finished means stopped. A stopped run with errors gets both messages, and the closing
    // text needs a finished run without errors.
    if (!IsFinished()) {
        logger_->Warn("Stopped.");
    }
    if (HasErrors()) {
        logger_->Error("Processing has ended with errors:");
        logger_->ErrorLines(GetErrors(), 4);
    } else if (IsFinished()) {
        logger_->Info(completeText);
    }
}

// An exception leaves at once, without `End`.
void ThreadableProcess::RunToEnd() {
    Begin();
    while (!IsFinished()) {
        Step();
    }
    End();
}

void ThreadableProcess::SetInputFile(int index, std::string name) {
    progress_.fileIndex = index;
    progress_.inputFile = std::move(name);
}

void ThreadableProcess::SetSecondFile(int index, std::string name) {
    progress_.secondFileIndex = index;
    progress_.secondFile = std::move(name);
}

void ThreadableProcess::NotifyView() {
    if (view_ != nullptr) {
        view_->ProgressChanged();
    }
}

} // namespace App
