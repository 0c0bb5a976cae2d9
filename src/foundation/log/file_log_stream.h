#pragma once

#include "foundation/log/logger.h"

#include <mutex>
#include <string>

namespace App {

/// Appends lines to a text file, in UTF-8 with CR LF. Each line is in the file when `WriteLine` returns, so that the
/// log can be read while the program runs. Lines that can't be written are kept and tried again with the next one.
/// The file is closed after each line, so that others may move or delete it, except while it is held open.
/// A log never grows in a file that has another name too: a link is replaced, and a hard link gets a copy of its own.
class FileLogStream : public LogStream {
  public:
    explicit FileLogStream(const std::string &fileName);
    ~FileLogStream() override;
    FileLogStream(const FileLogStream &) = delete;
    FileLogStream &operator=(const FileLogStream &) = delete;

    void WriteLine(const std::string &line) override;
    void Clear() override;
    void UpdateLastLine(const std::string &line, int keyLength, int prefixLength) override;
    void Hold(bool open) override;

  private:
    bool Open();
    void Close();
    void CloseUnlessHeld();
    void WriteOut();

    std::string fileName_;
    std::mutex mutex_;
    int holders_ = 0;
    int file_ = -1;
    std::string unwritten_;
};

} // namespace App
