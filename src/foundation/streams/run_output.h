#pragma once

#include "foundation/files/output_check.h"
#include "foundation/streams/stream_writer.h"

#include <cstdint>
#include <memory>
#include <string>

namespace App {

/// What a run over several inputs writes: a file for each of them, or one that all share. Only what complete inputs
/// wrote stays, and old files are replaced only by complete ones:
///
///     StreamWriter *file = output.Begin(path);
///     ... // write what this input gives
///     output.Keep() or output.TakeBack();
///
/// and after the last input, when they share a file, `output.Close()`. Where an operation fails, `ErrorText` tells why.
class RunOutput {
  public:
    /// The choice is the process's and has to outlive this.
    RunOutput(bool shared, const OutputChoice &choice) : shared_(shared), choice_(choice) {}

    bool IsShared() const { return shared_; }
    /// Null when the file can't be written. It is good until the file is closed.
    StreamWriter *Begin(const std::string &path);
    /// False once writing has failed: there is no use in going on with the input.
    bool IsGood();
    /// The input is complete.
    bool Keep();
    /// The input has failed, or the run was stopped.
    void TakeBack();
    /// Completes the shared file, unless all inputs have failed. Without this call the old file stays.
    bool Close();
    const std::string &ErrorText() const { return error_; }

  private:
    bool CloseFile();

    const bool shared_;
    const OutputChoice &choice_;
    std::unique_ptr<StreamWriter> file_;
    std::int64_t begin_ = 0; ///< of what the present input writes
    std::string error_;
};

} // namespace App
