#pragma once

#include "p1/columns.h"
#include "p1/files/p1_file.h"

/// P2/94 files of raw navigation data. They have no reader: only a tool that reads their lines itself lists them.
namespace Domain {

namespace P294Columns {
constexpr Columns LineName{29, 44};  ///< of H0000
constexpr Columns Sequence{46, 49};  ///< of H0000
constexpr Columns ShotPoint{24, 31}; ///< of E1000
} // namespace P294Columns

/// The path may be "archive.zip > member".
bool IsP294File(const std::string &path);
/// Null for a file of another format. Its details are the line name, the sequence number and the shot points.
std::unique_ptr<P1File> CreateP294File(const std::string &path, const std::string &member, bool readToEnd);

} // namespace Domain
