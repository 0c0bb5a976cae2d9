#pragma once

#include "foundation/streams/stream_filter.h"
#include "foundation/text/date_time.h"

#include <cstdint>
#include <string>

namespace App {

/// What the directory of a zip archive says of a member.
struct ZipMember {
    std::string name; ///< UTF-8
    bool isFolder = false;
    bool isEncrypted = false;
    int method = 0; ///< 0 stored, 8 deflated
    std::int64_t size = 0;
    std::int64_t packedSize = 0;
    std::int64_t headerPosition = 0; ///< in the archive
    std::uint32_t crc = 0;
    DateTime modified;
};

/// Steps through the members of a zip archive in their order. Archives and members may be larger than 4 GB, which
/// Debian's minizip can't read.
class ZipArchive {
  public:
    explicit ZipArchive(const std::string &path);

    /// False also when the directory lacks some of its members: a part must not pass for the whole.
    bool IsOpen() const { return isOpen_; }
    /// False after the last one.
    bool Next(ZipMember &member);
    /// Where the packed bytes of a member begin in the archive; -1 when it is damaged there.
    std::int64_t FindData(const ZipMember &member);

  private:
    bool ReadDirectory();
    /// Empty when the archive doesn't have all of it.
    std::string ReadPart(std::int64_t position, std::int64_t size);

    UncompressedStreamFilter file_;
    bool isOpen_ = false;
    std::string directory_;
    std::size_t next_ = 0;    ///< in the directory
    std::int64_t before_ = 0; ///< bytes in front of the archive proper, such as a program that unpacks it
};

} // namespace App
