#pragma once

#include "foundation/sqlite/sqlite_table.h"
#include "p1/files/p1_file_details.h"

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

namespace DB {

/// Which version of a file the results belong to. Other programs read the tables of files by position, so this has one
/// of its own, which files of older programs lack.
struct FileVersion {
    int file = 0; ///< its id in "qc.db"; 1 or 2 in a comparison
    std::int64_t size = 0;
    App::DateTime modified;
    App::DateTime modifiedUtc;
    std::uint32_t checksum = 0;

    FileVersion() = default;
    FileVersion(int number, const Domain::P1FileDetails &details)
        : file(number), size(details.size), modified(details.modified),
          modifiedUtc(details.checkedVersion.value().modifiedUtc), checksum(details.checkedVersion->checksum) {}

    /// None when the file's row tells of another version: an older program has checked that.
    std::optional<Domain::CheckedVersion> Of(const Domain::P1FileDetails &row) const {
        const bool isThat = size == row.size && modified.Decode() == row.modified.Decode();
        return isThat ? std::optional(Domain::CheckedVersion{modifiedUtc, checksum}) : std::nullopt;
    }
};

/// Of the files that have one, numbered from 1.
inline std::vector<FileVersion> VersionsOf(const std::array<Domain::P1FileDetails, 2> &files) {
    std::vector<FileVersion> versions;
    int number = 0;
    for (const Domain::P1FileDetails &file : files) {
        ++number;
        if (file.checkedVersion) {
            versions.emplace_back(number, file);
        }
    }
    return versions;
}

/// Behind the file's number.
inline constexpr Column<FileVersion> FileVersionColumns[] = {
    Col<&FileVersion::size>("size"),
    Col<&FileVersion::modified>("modified_dt"),
    Col<&FileVersion::modifiedUtc>("modified_utc"),
    Col<&FileVersion::checksum>("crc32"),
};

} // namespace DB
