#pragma once

#include <string>

namespace App {

/// What a run asks of an open file before it keeps anything that it made of it. Stream sources and the readers of
/// survey files answer it. `MultiFileProcess` asks by itself; any other process does so when it has read all it needs:
///
///     if (input.VerifyMore()) { return; } // and again in the next step, so that Stop is answered
///     if (input.Failed()) { ... input.ErrorText() ... }
class IInputFile {
  public:
    virtual ~IInputFile() = default;

    /// The checksum of a zip member covers all its bytes: this reads the next megabyte of those that were skipped.
    /// False when none are left or reading has failed; at once for a plain file. The read position stays.
    virtual bool VerifyMore() = 0;
    /// True when what was read can't be trusted: after a read error or damage, and when the file's size or modification
    /// time is not what it was on opening. Such a change doesn't end the reading, so lists and editors can show a file
    /// that still grows. Asks the file system: not for every line.
    virtual bool Failed() const = 0;
    /// Names the file and the reason; empty unless it has failed.
    virtual std::string ErrorText() const = 0;
};

} // namespace App
