#pragma once

#include "foundation/log/logger.h"

#include <mutex>
#include <string>

namespace App {

/// Appends lines to a text file, in UTF-8 with CR LF. Each line is in the file when `WriteLine` returns, so that the
/// log can be read while the program runs. Lines that can't be written are kept and tried again with the next one.
class FileLogStream : public LogStream {
  public:
    /// Without `keepOpen` the file is closed after each line, so that others may move or delete it.
    explicit FileLogStream(const std::string &fileName, bool keepOpen = false);
    ~FileLogStream() override;
    FileLogStream(const FileLogStream &) = delete;
    FileLogStream &operator=(const FileLogStream &) = delete;

    void WriteLine(const std::string &line) override;
    void Clear() override;
    void UpdateLastLine(const std::string &line, int keyLength, int prefixLength) override;

  private:
    bool Open(int flags = 0);
    void Close();
    void WriteOut();

    std::string fileName_;
    bool keepOpen_;
    std::mutex mutex_;
    int file_ = -1;
    std::string unwritten_;
};

} // namespace App
