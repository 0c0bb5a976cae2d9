#pragma once

#include "foundation/log/module_error_handler.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace App {

/// Writes an output file line by line. Lines are written byte for byte. The file appears under its name only when
/// `Close` has said that it is complete; a destructor without `Close` discards it. Errors are collected as texts.
class StreamWriter : public ModuleErrorHandler {
  public:
    virtual ~StreamWriter() = default;

    virtual void WriteLine(std::string_view line) = 0;
    void WriteIndented(std::string_view line, int indent);
    /// Completes the file; false (with an error) when it could not be written whole. A second call changes nothing.
    virtual bool Close() = 0;
    const std::string &FileName() const { return fileName_; }

    /// Bytes written so far; -1 for outputs that can't be cut back.
    virtual std::int64_t Position() const { return -1; }
    /// Takes back what was written after a position, for an output that several inputs share.
    virtual bool TruncateTo(std::int64_t position);

  protected:
    explicit StreamWriter(std::string fileName) : fileName_(std::move(fileName)) {}
    std::string fileName_;
};

/// A text file with CR LF.
std::unique_ptr<StreamWriter> CreateTextStreamWriter(const std::string &fileName);
/// A new zip archive with one member, whose lines end with LF.
std::unique_ptr<StreamWriter> CreateZipStreamWriter(const std::string &archivePath, const std::string &memberName);
/// From "archive > member"; "line.p190.zip" alone gets the member "line.p190".
std::unique_ptr<StreamWriter> CreateZipStreamWriterFromPath(const std::string &zipPath);

} // namespace App
