#pragma once

#include "foundation/date_time.h"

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
    std::uint32_t crc = 0;
    DateTime modified;
};

/// Steps through the members of a zip archive in their order.
class ZipArchive {
  public:
    explicit ZipArchive(const std::string &path);
    ~ZipArchive();
    ZipArchive(const ZipArchive &) = delete;
    ZipArchive &operator=(const ZipArchive &) = delete;

    bool IsOpen() const { return handle_ != nullptr; }
    /// False after the last one.
    bool Next(ZipMember &member);
    /// Where the packed bytes of the current member begin in the archive; -1 when the archive is damaged there.
    std::int64_t DataPosition();

  private:
    void *handle_ = nullptr;
    bool started_ = false;
};

} // namespace App
