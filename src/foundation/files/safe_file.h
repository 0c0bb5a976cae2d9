#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace App {

/// Writes a file beside its final place and puts it there only when it is complete: a failure, a full disk or a power
/// cut leaves the old file. Follows links, keeps the old file's mode, refuses a write-protected target. Call `Commit`;
/// a destructor without it discards what was written.
class SafeFile {
  public:
    explicit SafeFile(const std::string &path);
    ~SafeFile();
    SafeFile(const SafeFile &) = delete;
    SafeFile &operator=(const SafeFile &) = delete;

    /// Buffered. After a failure every further call is refused.
    bool Write(std::string_view bytes);
    std::int64_t Position() const;
    /// Cuts the file back to a position reached before.
    bool TruncateTo(std::int64_t position);
    /// Writes out, syncs, renames. False leaves the old file as it was.
    bool Commit();
    void Discard();

    bool IsOk() const { return error_.empty(); }
    /// The path and the reason.
    const std::string &ErrorText() const { return error_; }
    const std::string &FileName() const { return path_; }

    /// A whole small file at once.
    static bool WriteAll(const std::string &path, std::string_view bytes, std::string *error = nullptr);

  private:
    bool Fail(const std::string &what);
    bool FlushBuffer();

    std::string path_;
    std::string target_;
    std::string temporary_;
    std::string buffer_;
    std::string error_;
    std::int64_t written_ = 0;
    std::int64_t onItsWay_ = 0; ///< bytes that the disk has been told to write
    int file_ = -1;
    bool committed_ = false;
};

} // namespace App
