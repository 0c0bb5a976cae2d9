#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace App {

/// Writes a file beside its final place and puts it there only when it is complete: a failure, a full disk or a power
/// cut leaves the old file. Keeps the old file's mode, refuses a write-protected target, and replaces a link, never
/// what it points to (see `Utils::PathToWrite`). A new file doesn't replace one that has appeared in the meantime. Call
/// `Commit`; a destructor without it discards what was written. Until then the file has no name where the file system
/// allows that, so that a killed program leaves nothing behind (see `unfinished_files.h`).
class SafeFile {
  public:
    enum class Access {
        Usual,    ///< that of the old file, or of any new one
        OwnerOnly ///< for secrets: mode 0600 from the first byte on, whatever the old file had
    };

    explicit SafeFile(const std::string &path, Access access = Access::Usual);
    ~SafeFile();
    SafeFile(const SafeFile &) = delete;
    SafeFile &operator=(const SafeFile &) = delete;

    /// Buffered. After a failure every further call is refused.
    bool Write(std::string_view bytes);
    /// Where `Write` goes on: the end of the file.
    std::int64_t Position() const;
    /// Replaces bytes from a position reached before; those that reach beyond the end are appended. Any other position
    /// is a failure.
    bool Overwrite(std::int64_t position, std::string_view bytes);
    /// Up to `size` bytes that have been written, from a position on.
    std::string Read(std::int64_t position, std::size_t size);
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
    static bool WriteAll(const std::string &path, std::string_view bytes, std::string *error = nullptr,
                         Access access = Access::Usual);

  private:
    friend class FileGroup;

    /// Writes out, and gives the file its temporary name.
    bool Complete();
    bool Fail(const std::string &what);
    bool FlushBuffer();

    std::string path_;
    std::string target_;
    std::string temporary_; ///< empty while the file has no name
    std::string buffer_;
    std::string error_;
    std::int64_t written_ = 0;
    std::int64_t onItsWay_ = 0; ///< bytes that the disk has been told to write
    int file_ = -1;
    bool isNew_ = false;
    bool committed_ = false;
};

} // namespace App
