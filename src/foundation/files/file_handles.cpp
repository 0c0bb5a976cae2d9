/*
 * Wraps the system's file calls so that a transfer either covers all its bytes or fails with a
 * reason in `errno`. Positions come with each call, so the handle's own offset is neither used nor
 * moved.
 */
#include "foundation/files/file_handles.h"

#include <cerrno>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Utils {

namespace {

// Of 100 bytes at 1000 a call may transfer 60; the next one asks for the other 40 at 1060. An
// empty span succeeds without a call.
template <class Bytes, class Call> bool TransferAll(Call call, int handle, std::int64_t position, Bytes bytes) {
    while (!bytes.empty()) {
        const ssize_t count = call(handle, bytes.data(), bytes.size(), position);
        if (count > 0) {
            bytes = bytes.subspan(static_cast<std::size_t>(count));
            position += count;
        } else if (count == 0) {
            // A count of 0 is no error to the system, so the reason is set here.
            errno = ENODATA;
            return false;
        } else if (errno != EINTR) {
            return false;
        }
    }
    return true;
}

} // namespace

int OpenToRead(const std::filesystem::path &path) {
    // Without `O_NONBLOCK`, opening a pipe would wait for a writer before `fstat` could tell what
    // it is.
    const int handle = ::open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    struct stat file {};
    if (handle >= 0 && (::fstat(handle, &file) != 0 || !S_ISREG(file.st_mode))) {
        ::close(handle);
        // Set after `close`, which might overwrite it.
        errno = EINVAL;
        return -1;
    }
    return handle;
}

bool WriteFileAt(int handle, std::int64_t position, std::span<const std::byte> bytes) {
    return TransferAll(::pwrite, handle, position, bytes);
}

bool ReadFileAt(int handle, std::int64_t position, std::span<std::byte> bytes) {
    return TransferAll(::pread, handle, position, bytes);
}

void SyncFolder(const std::filesystem::path &folder) {
    if (const int handle = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC); handle >= 0) {
        ::fsync(handle);
        ::close(handle);
    }
}

} // namespace Utils
