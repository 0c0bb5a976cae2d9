#pragma once

#include "foundation/files/safe_file.h"
#include "foundation/streams/stream_writer.h"

namespace App {

/// What the writers have in common: the file behind them, whose first failure becomes an error of the writer.
class FileStreamWriter : public StreamWriter {
  protected:
    FileStreamWriter(const std::string &fileName, const std::string &openError);

    bool Write(std::string_view bytes) {
        const bool wasOk = file_.IsOk();
        return file_.Write(bytes) || Report(wasOk, false);
    }
    bool Commit() {
        const bool wasOk = file_.IsOk();
        return Report(wasOk, file_.Commit());
    }
    /// Adds the error of a step that broke the file; returns whether the step succeeded.
    bool Report(bool wasOk, bool succeeded);

    SafeFile file_;
};

} // namespace App
