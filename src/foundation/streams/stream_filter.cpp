/*
 * Opens the bytes behind a path: a zip name or zip path goes to the zlib filter, any other path to
 * a plain file that is read by absolute position. The plain file's size and modification time are
 * taken once, on opening, and `HasChanged` later compares the same descriptor with them. A
 * negative `file_` marks a filter that failed to open, with the reason in `error_`; `Read` needs
 * an open one.
 */
#include "foundation/streams/stream_filter.h"

#include "foundation/files/file_utils.h"
#include "foundation/files/paths.h"
#include "foundation/files/zip_path.h"
#include "foundation/streams/zlib_stream_filter.h"

#include <algorithm>
#include <cerrno>
#include <system_error>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace App {

std::unique_ptr<IStreamFilter> CreateStreamFilter(const std::string &path) {
    if (path.empty()) {
        return nullptr;
    }
    const auto archive = GetZipArchivePath(path);
    if (!IsZipFileName(archive)) {
        return std::make_unique<UncompressedStreamFilter>(path);
    }
    // "line.p190.zip" packs "line.p190".
    return std::make_unique<ZlibStreamFilter>(archive, IsZipPath(path) ? GetZipMemberName(path)
                                                                       : Utils::ExtractFileStem(archive));
}

UncompressedStreamFilter::UncompressedStreamFilter(const std::string &path) : path_(path) {
    try {
        // O_NONBLOCK: a pipe must not hold up the program before it is refused.
        file_ = ::open(Utils::ExistingPath(path).c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    } catch (const std::exception &problem) {
        error_ = problem.what();
        return;
    }
    struct stat status {};
    // `fstat` runs only on a valid descriptor, and `errno` is read before the `close` below can
    // overwrite it.
    if (file_ < 0 || ::fstat(file_, &status) != 0) {
        error_ = std::generic_category().message(errno);
    } else if (!S_ISREG(status.st_mode)) {
        error_ = S_ISDIR(status.st_mode) ? "is a folder" : "is no ordinary file";
    } else {
        size_ = status.st_size;
        modified_ = status.st_mtim;
        return;
    }
    // Only failures get here. `IsOpen` and the destructor go by `file_`, so it must be negative
    // once it is closed.
    if (file_ >= 0) {
        ::close(file_);
        file_ = -1;
    }
}

UncompressedStreamFilter::~UncompressedStreamFilter() {
    if (file_ >= 0) {
        ::close(file_);
    }
}

std::int64_t UncompressedStreamFilter::Read(std::int64_t position, char *buffer, std::int64_t count) {
    std::int64_t done = 0;
    while (done < count) {
        // `pread` may deliver less than asked for: of 100 bytes 60 may come first, and the next
        // round asks for 40 at `position + 60`. An interrupted call is repeated.
        const auto read = ::pread(file_, buffer + done, static_cast<std::size_t>(count - done), position + done);
        if (read > 0) {
            done += read;
        } else if (read == 0) {
            error_ = "the file has become shorter while it was read";
            break;
        } else if (errno != EINTR) {
            error_ = std::generic_category().message(errno);
            break;
        }
    }
    return done;
}

bool UncompressedStreamFilter::HasChanged() const {
    struct stat status {};
    // A failing `fstat` counts as no change: the answer stays as it was.
    if (!hasChanged_ && IsOpen() && ::fstat(file_, &status) == 0) {
        hasChanged_ = status.st_size != size_ || status.st_mtim.tv_sec != modified_.tv_sec ||
                      status.st_mtim.tv_nsec != modified_.tv_nsec;
    }
    return hasChanged_;
}

DateTime UncompressedStreamFilter::FileDateTime() const {
    return IsOpen() ? Utils::GetFileModifiedTime(path_) : DateTime();
}

} // namespace App
