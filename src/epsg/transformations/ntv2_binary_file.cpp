#include "epsg/transformations/ntv2_binary_file.h"

#include "foundation/files/paths.h"

#include <cerrno>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Domain::EPSG {

NTv2BinaryFile::NTv2BinaryFile(const std::string &path) {
    if (!Utils::FileExists(path)) {
        return;
    }
    file_ = open(Utils::ExistingPath(path).c_str(), O_RDONLY | O_CLOEXEC);
    struct stat status {};
    if (file_ >= 0 && fstat(file_, &status) == 0) {
        size_ = status.st_size;
    }
}

NTv2BinaryFile::~NTv2BinaryFile() {
    if (file_ >= 0) {
        close(file_);
    }
}

bool NTv2BinaryFile::ReadBytes(std::int64_t position, std::span<std::byte> bytes) const {
    while (!bytes.empty()) {
        const ssize_t count = pread(file_, bytes.data(), bytes.size(), position);
        if (count < 0 && errno == EINTR) {
            continue;
        }
        if (count <= 0) {
            return false;
        }
        bytes = bytes.subspan(static_cast<std::size_t>(count));
        position += count;
    }
    return true;
}

} // namespace Domain::EPSG
