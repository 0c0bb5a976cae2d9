#pragma once

#include "foundation/text/date_time.h"

#include <cstdint>
#include <string>

namespace Domain {

/// What tells one state of a file from another, for those who open it again and rely on what they found before.
struct FileStamp {
    std::int64_t size = 0;
    App::DateTime modified;
    App::DateTime modifiedUtc;
    bool operator==(const FileStamp &) const = default;
};
/// Of the archive, for a member of one. Without times for a file that isn't there.
FileStamp StampOf(const std::string &path);

} // namespace Domain
