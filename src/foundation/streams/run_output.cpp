/*
 * Hands out one writer at a time and marks in `begin_` where the present input starts. In a shared
 * file, keeping moves the mark and taking back truncates to it; otherwise they close or drop the
 * file.
 */
#include "foundation/streams/run_output.h"

#include "foundation/text/string_utils.h"

namespace App {

StreamWriter *RunOutput::Begin(const std::string &path) {
    if (!file_) {
        error_ = choice_.FindObstacle(path);
        if (!error_.empty()) {
            return nullptr;
        }
        file_ = CreateTextStreamWriter(path);
    }
    begin_ = file_->Position();
    return IsGood() ? file_.get() : nullptr;
}

bool RunOutput::Keep() {
    if (!shared_) {
        return CloseFile();
    }
    if (!IsGood()) {
        return false;
    }
    begin_ = file_->Position();
    return true;
}

void RunOutput::TakeBack() {
    if (!shared_) {
        file_.reset();
    } else if (file_ && file_->TruncateTo(begin_)) {
        file_->ClearErrors(); // of what is no longer there
    }
}

// A mark still at 0 means that no input was kept.
bool RunOutput::Close() { return begin_ == 0 || CloseFile(); }

bool RunOutput::CloseFile() {
    const bool closed = IsGood() && file_->Close();
    if (!closed) {
        // Copies the error of a failed `Close` into `error_` before the writer is dropped.
        IsGood();
    }
    file_.reset();
    return closed;
}

bool RunOutput::IsGood() {
    if (file_->HasErrors()) {
        error_ = Utils::TrimRight(file_->GetErrorText());
    }
    return !file_->HasErrors();
}

} // namespace App
