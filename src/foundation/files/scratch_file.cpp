/*
 * Appends blocks at the end of a temporary file and reads them back by position, turning system
 * errors into exceptions.
 */
#include "foundation/files/scratch_file.h"

#include "foundation/files/file_handles.h"
#include "foundation/files/paths.h"
#include "foundation/files/unfinished_files.h"

#include <cerrno>
#include <system_error>

#include <unistd.h>

namespace App {

ScratchFile::ScratchFile(const std::string &folder) : folder_(folder) {
    std::string name;
    file_ = OpenUnfinishedFile(Utils::ExistingPath(Utils::ExpandFullPath(folder)), 0600, name);
    if (file_ < 0) {
        // This throws, so the destructor doesn't run and never sees a handle of -1.
        Fail("make");
    }
    // Without its name the file lives on until the handle is closed.
    if (!name.empty()) {
        ::unlink(name.c_str());
    }
}

ScratchFile::~ScratchFile() { ::close(file_); }

std::int64_t ScratchFile::Append(std::span<const std::byte> bytes) {
    const std::int64_t position = size_;
    if (!Utils::WriteFileAt(file_, position, bytes)) {
        Fail("write");
    }
    // Grows only after a complete write, so the next block overwrites what a failed one left.
    size_ += std::ssize(bytes);
    return position;
}

void ScratchFile::Read(std::int64_t position, std::span<std::byte> bytes) const {
    if (!Utils::ReadFileAt(file_, position, bytes)) {
        Fail("read");
    }
}

void ScratchFile::Fail(const char *action) const {
    // Kept first, because building the message may change `errno`.
    const int error = errno;
    throw std::system_error(error, std::generic_category(),
                            std::string("Cannot ") + action + " a temporary file in " + folder_);
}

} // namespace App
