#pragma once

#include <stop_token>
#include <string>
#include <string_view>

/// A data file may come with a checksum file: "line.p190.cs.txt" holds the SHA-256 of "line.p190" as 64 lower-case
/// hexadecimal digits.
namespace Utils {

std::string ChecksumFilePath(std::string_view path);
/// False when the file can't be read to its end, or was to stop before.
bool ComputeFileChecksum(std::string_view path, std::string &digest, const std::stop_token &stop = {});
bool ReadChecksumFile(std::string_view checksumPath, std::string &digest);

enum class ChecksumResult {
    Good,      ///< it matches, or there is no checksum file as new as the data file
    Different, ///< the data file is damaged, or not the one that was sent
    Unreadable ///< nothing is known yet, as with a network drive that doesn't answer: try again later
};
/// A matching checksum file is removed when asked to; it doesn't matter when that fails.
/// One that was to stop is `Unreadable`.
ChecksumResult VerifyFileChecksum(std::string_view path, bool deleteMatching, const std::stop_token &stop = {});

} // namespace Utils
