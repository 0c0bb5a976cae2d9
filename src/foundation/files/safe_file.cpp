/*
 * Collects bytes in `buffer_`, moves them to an unfinished file beside the target, and lets
 * `Commit` rename that file onto the target. What lies before `written_` is in the file and what
 * follows is in `buffer_`, so the methods that take a position split their work there. `Fail`
 * keeps the reason and gives the unfinished file up; with `file_` at -1 the methods that write,
 * read, cut or commit then stop at their first test.
 */
#include "foundation/files/safe_file.h"

#include "foundation/files/file_handles.h"
#include "foundation/files/paths.h"
#include "foundation/files/unfinished_files.h"

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <system_error>
#include <utility>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace App {

namespace {

constexpr std::size_t BufferSize = 256 * 1024;

std::string SystemErrorText(int error) { return std::generic_category().message(error); }

} // namespace

SafeFile::SafeFile(const std::string &path, Access access) : path_(path) {
    if (path.empty()) {
        error_ = "no file name";
        return;
    }
    std::filesystem::path target;
    try {
        target = Utils::PathToWrite(path);
    } catch (const std::exception &problem) {
        Fail(problem.what());
        return;
    }
    target_ = target.string();

    struct stat old {};
    // `lstat` looks at a link itself, so one that points nowhere still counts as existing.
    const bool exists = ::lstat(target_.c_str(), &old) == 0;
    if (!exists && errno != ENOENT) {
        Fail(SystemErrorText(errno));
        return;
    }
    isNew_ = !exists;
    std::error_code noFolder;
    // This test does follow links, so a link to a folder is refused as well.
    if (std::filesystem::is_directory(target, noFolder)) {
        Fail("is a folder");
        return;
    }
    const bool isLink = exists && S_ISLNK(old.st_mode);
    if (exists && !isLink && !S_ISREG(old.st_mode)) {
        Fail("is no ordinary file");
        return;
    }
    const bool replaces = exists && !isLink; // a link has no mode or owner to keep
    // Root may write everything; a file that somebody protected stays protected all the same.
    if (replaces && ((old.st_mode & 0222) == 0 || ::access(target_.c_str(), W_OK) != 0)) {
        Fail("the file is write-protected");
        return;
    }

    const bool isSecret = access == Access::OwnerOnly;
    // A replacement starts with 0600, so nobody else can open it before it has the old file's
    // mode. For a new file the umask takes its share of 0666.
    file_ = OpenUnfinishedFile(target.parent_path(), replaces || isSecret ? 0600 : 0666, temporary_);
    if (file_ < 0) {
        Fail(SystemErrorText(errno));
        return;
    }
    if (replaces) {
        // Network drives may refuse either; the file is then as good as a new one there.
        const bool sameOwner = ::fchown(file_, old.st_uid, old.st_gid) == 0;
        // The mode comes after the owner, because a change of owner can clear the set-user and
        // set-group bits. These are carried over only if the owner could be kept.
        if (!isSecret) {
            ::fchmod(file_, old.st_mode & (sameOwner ? 07777 : 0777));
        }
    }
}

SafeFile::~SafeFile() { Discard(); }

bool SafeFile::Write(std::string_view bytes) {
    if (file_ < 0) {
        return false;
    }
    // Flushing comes before appending, so one block larger than `BufferSize` is still taken whole
    // and leaves with the next flush.
    if (buffer_.size() + bytes.size() > BufferSize && !FlushBuffer()) {
        return false;
    }
    buffer_.append(bytes);
    return true;
}

std::int64_t SafeFile::Position() const { return written_ + static_cast<std::int64_t>(buffer_.size()); }

bool SafeFile::Overwrite(std::int64_t position, std::string_view bytes) {
    if (file_ < 0) {
        return false;
    }
    if (position < 0 || position > Position()) {
        return Fail("cannot write outside the file");
    }
    // With 100 bytes written and 20 buffered, 40 bytes at position 95 are split in three: 5 go to
    // the file, 20 replace the buffer, and 15 are appended.
    if (position < written_) {
        const std::string_view onDisk = bytes.substr(0, static_cast<std::size_t>(written_ - position));
        if (!Utils::WriteFileAt(file_, position, std::as_bytes(std::span(onDisk)))) {
            return Fail(SystemErrorText(errno));
        }
        bytes.remove_prefix(onDisk.size());
        position = written_;
    }
    const auto start = static_cast<std::size_t>(position - written_);
    const std::size_t inBuffer = bytes.copy(buffer_.data() + start, buffer_.size() - start);
    return Write(bytes.substr(inBuffer));
}

std::string SafeFile::Read(std::int64_t position, std::size_t size) {
    if (file_ < 0 || position < 0 || position > Position()) {
        return {};
    }
    // The part in the file comes first, then the buffer supplies the rest. With 100 bytes written
    // and 20 buffered, 50 bytes from position 90 give 10 and 20, thus 30.
    std::string bytes(std::min(size, static_cast<std::size_t>(std::max<std::int64_t>(written_ - position, 0))), '\0');
    if (!Utils::ReadFileAt(file_, position, std::as_writable_bytes(std::span(bytes)))) {
        Fail(SystemErrorText(errno));
        return {};
    }
    const auto start = static_cast<std::size_t>(std::max<std::int64_t>(position - written_, 0));
    return bytes.append(buffer_, start, size - bytes.size());
}

bool SafeFile::TruncateTo(std::int64_t position) {
    if (file_ < 0 || position < 0 || position > Position()) {
        return false;
    }
    if (position >= written_) {
        buffer_.resize(static_cast<std::size_t>(position - written_));
        return true;
    }
    buffer_.clear();
    if (::ftruncate(file_, position) != 0) {
        return Fail(SystemErrorText(errno));
    }
    written_ = position;
    // Beyond `written_` this mark would make the difference in `FlushBuffer` negative and put off
    // the next early write.
    onItsWay_ = std::min(onItsWay_, written_);
    return true;
}

bool SafeFile::Complete() {
    if (file_ < 0 || !FlushBuffer()) {
        return false;
    }
    // A rename replaces whatever bears the name, so a target that was absent at the start is
    // looked for again.
    if (struct stat other{}; isNew_ && ::lstat(target_.c_str(), &other) == 0) {
        return Fail("another file of this name has appeared while it was written");
    }
    // Only a file with a name can replace another, and some file systems sync no other.
    if (temporary_.empty()) {
        temporary_ = NameUnfinishedFile(file_, std::filesystem::path(target_).parent_path());
    }
    return !temporary_.empty() || Fail(SystemErrorText(errno));
}

// After a success `file_` is -1 and `Complete` refuses, so a repeated call returns true by way of
// `committed_`.
bool SafeFile::Commit() {
    if (!Complete()) {
        return committed_;
    }
    // The contents must reach the disk before the rename, or a power cut could leave the final
    // name on an incomplete file.
    if (::fsync(file_) != 0 && errno != EINVAL) { // a file system that has nothing to sync
        return Fail(SystemErrorText(errno));
    }
    // `file_` becomes -1 before the result of `close` is known, so that `Discard` can't close the
    // handle twice. If the rename fails, `temporary_` is still set and `Discard` removes that
    // file.
    if (::close(std::exchange(file_, -1)) != 0 || ::rename(temporary_.c_str(), target_.c_str()) != 0) {
        return Fail(SystemErrorText(errno));
    }
    temporary_.clear();
    committed_ = true;
    // The new name is an entry of the folder, which the sync of the file doesn't cover.
    Utils::SyncFolder(std::filesystem::path(target_).parent_path());
    return true;
}

void SafeFile::Discard() {
    if (file_ >= 0) {
        ::close(std::exchange(file_, -1));
    }
    if (!temporary_.empty()) {
        ::unlink(temporary_.c_str());
        temporary_.clear();
    }
    buffer_.clear();
}

bool SafeFile::WriteAll(const std::string &path, std::string_view bytes, std::string *error, Access access) {
    SafeFile file(path, access);
    const bool complete = file.Write(bytes) && file.Commit();
    if (!complete && error) {
        *error = file.ErrorText();
    }
    return complete;
}

// Callers build the text from `errno` before `Discard` runs, whose own system calls may change it.
// The result is false so that they can return it directly.
bool SafeFile::Fail(const std::string &what) {
    error_ = path_ + ": " + what;
    Discard();
    return false;
}

bool SafeFile::FlushBuffer() {
    if (!Utils::WriteFileAt(file_, written_, std::as_bytes(std::span(buffer_)))) {
        return Fail(SystemErrorText(errno));
    }
    written_ += static_cast<std::int64_t>(buffer_.size());
    // The disk begins to write, so that a large file doesn't have to wait for all of it at the end.
    constexpr std::int64_t DiskPortion = 8 * 1024 * 1024;
    // Counted from the last request: with 256 KiB a flush, every 32nd one starts the disk.
    if (written_ - onItsWay_ >= DiskPortion) {
        ::sync_file_range(file_, onItsWay_, written_ - onItsWay_, SYNC_FILE_RANGE_WRITE);
        onItsWay_ = written_;
    }
    buffer_.clear();
    return true;
}

} // namespace App
