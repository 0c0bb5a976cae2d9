#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <span>

/// The system's calls on open files, repeated until all is done. After a false, `errno` has the reason.
namespace Utils {

/// -1 for a pipe or a device, too, which might hold up the program for ever. The caller closes the file.
int OpenToRead(const std::filesystem::path &path);

bool WriteFileAt(int handle, std::int64_t position, std::span<const std::byte> bytes);
/// False, too, when the file ends before.
bool ReadFileAt(int handle, std::int64_t position, std::span<std::byte> bytes);

/// A renamed file survives a power cut only when its folder is on the disk too. Not every file system can do that.
void SyncFolder(const std::filesystem::path &folder);

} // namespace Utils
