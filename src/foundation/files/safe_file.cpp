#include "foundation/files/safe_file.h"

#include "foundation/files/paths.h"

#include <algorithm>
#include <atomic>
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

/// The file that a path stands for: its folder is found without regard to letter case, its name is taken as written, so
/// that no other file is replaced, and links are followed.
std::filesystem::path FindTarget(const std::string &path) {
    auto target = std::filesystem::absolute(Utils::NativePath(path));
    target = Utils::ExistingPath(target.parent_path().string()) / target.filename();
    std::error_code noLink;
    for (int links = 0; links < 40 && std::filesystem::is_symlink(target, noLink); ++links) {
        target = target.parent_path() / std::filesystem::read_symlink(target);
    }
    return target;
}

/// The name doesn't hold that of the target: folders are searched for survey files by parts of their names.
std::filesystem::path MakeTemporaryName(const std::filesystem::path &folder) {
    static std::atomic<int> number{0};
    return folder / ("unfinished-" + std::to_string(getpid()) + "-" + std::to_string(++number) + ".tmp");
}

bool WriteToFile(int file, std::string_view bytes) {
    while (!bytes.empty()) {
        const auto count = ::write(file, bytes.data(), bytes.size());
        if (count >= 0) {
            bytes.remove_prefix(static_cast<std::size_t>(count));
        } else if (errno != EINTR) {
            return false;
        }
    }
    return true;
}

/// A renamed file survives a power cut only when its folder is on the disk too. Not every file system can do that.
void SyncFolder(const std::filesystem::path &folder) {
    if (const int handle = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC); handle >= 0) {
        ::fsync(handle);
        ::close(handle);
    }
}

} // namespace

SafeFile::SafeFile(const std::string &path) : path_(path) {
    if (path.empty()) {
        error_ = "no file name";
        return;
    }
    std::filesystem::path target;
    try {
        target = FindTarget(path);
    } catch (const std::exception &problem) {
        Fail(problem.what());
        return;
    }
    target_ = target.string();

    struct stat old {};
    const bool replaces = ::stat(target_.c_str(), &old) == 0;
    if (!replaces && errno != ENOENT) {
        Fail(SystemErrorText(errno));
        return;
    }
    if (replaces && !S_ISREG(old.st_mode)) {
        Fail(S_ISDIR(old.st_mode) ? "is a folder" : "is no ordinary file");
        return;
    }
    // Root may write everything; a file that somebody protected stays protected all the same.
    if (replaces && ((old.st_mode & 0222) == 0 || ::access(target_.c_str(), W_OK) != 0)) {
        Fail("the file is write-protected");
        return;
    }

    do {
        temporary_ = MakeTemporaryName(target.parent_path()).string();
        file_ = ::open(temporary_.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, replaces ? 0600 : 0666);
    } while (file_ < 0 && errno == EEXIST);
    if (file_ < 0) {
        temporary_.clear();
        Fail(SystemErrorText(errno));
        return;
    }
    if (replaces) {
        // Network drives may refuse either; the file is then as good as a new one there.
        const bool sameOwner = ::fchown(file_, old.st_uid, old.st_gid) == 0;
        ::fchmod(file_, old.st_mode & (sameOwner ? 07777 : 0777));
    }
}

SafeFile::~SafeFile() { Discard(); }

bool SafeFile::Write(std::string_view bytes) {
    if (file_ < 0) {
        return false;
    }
    if (buffer_.size() + bytes.size() > BufferSize && !FlushBuffer()) {
        return false;
    }
    buffer_.append(bytes);
    return true;
}

std::int64_t SafeFile::Position() const { return written_ + static_cast<std::int64_t>(buffer_.size()); }

bool SafeFile::TruncateTo(std::int64_t position) {
    if (file_ < 0 || position < 0 || position > Position()) {
        return false;
    }
    if (position >= written_) {
        buffer_.resize(static_cast<std::size_t>(position - written_));
        return true;
    }
    buffer_.clear();
    if (::ftruncate(file_, position) != 0 || ::lseek(file_, position, SEEK_SET) != position) {
        return Fail(SystemErrorText(errno));
    }
    written_ = position;
    onItsWay_ = std::min(onItsWay_, written_);
    return true;
}

bool SafeFile::Commit() {
    if (file_ < 0) {
        return committed_;
    }
    if (!FlushBuffer()) {
        return false;
    }
    // EINVAL: a file system that has nothing to sync.
    if (::fsync(file_) != 0 && errno != EINVAL) {
        return Fail(SystemErrorText(errno));
    }
    if (::close(std::exchange(file_, -1)) != 0 || ::rename(temporary_.c_str(), target_.c_str()) != 0) {
        return Fail(SystemErrorText(errno));
    }
    temporary_.clear();
    committed_ = true;
    SyncFolder(std::filesystem::path(target_).parent_path());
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

bool SafeFile::WriteAll(const std::string &path, std::string_view bytes, std::string *error) {
    SafeFile file(path);
    const bool complete = file.Write(bytes) && file.Commit();
    if (!complete && error) {
        *error = file.ErrorText();
    }
    return complete;
}

bool SafeFile::Fail(const std::string &what) {
    error_ = path_ + ": " + what;
    Discard();
    return false;
}

bool SafeFile::FlushBuffer() {
    if (!WriteToFile(file_, buffer_)) {
        return Fail(SystemErrorText(errno));
    }
    written_ += static_cast<std::int64_t>(buffer_.size());
    // The disk begins to write, so that a large file doesn't have to wait for all of it at the end.
    constexpr std::int64_t DiskPortion = 8 * 1024 * 1024;
    if (written_ - onItsWay_ >= DiskPortion) {
        ::sync_file_range(file_, onItsWay_, written_ - onItsWay_, SYNC_FILE_RANGE_WRITE);
        onItsWay_ = written_;
    }
    buffer_.clear();
    return true;
}

} // namespace App
