/*
 * Opens a grid file for reading as long as the object lives and fetches bytes at given positions;
 * a missing or unopenable file leaves `file_` negative, which IsOpen reports, and the size at 0.
 */
#include "epsg/transformations/ntv2_binary_file.h"

#include "foundation/files/file_handles.h"
#include "foundation/files/paths.h"

#include <sys/stat.h>
#include <unistd.h>

namespace Domain::EPSG {

NTv2BinaryFile::NTv2BinaryFile(const std::string &path) {
    if (!Utils::FileExists(path)) {
        return;
    }
    file_ = Utils::OpenToRead(Utils::ExistingPath(path));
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
    return Utils::ReadFileAt(file_, position, bytes);
}

} // namespace Domain::EPSG
