/*
 * Lists the members of a zip archive through minizip without unpacking them. The constructor opens
 * the handle that the other methods share, and the destructor closes it. Next moves the handle
 * from member to member, and DataPosition refers to the one it stands on, so a successful Next has
 * to come first.
 */
#include "foundation/zip_archive.h"

#include "foundation/paths.h"
#include "foundation/text_encoding.h"

#include <minizip/unzip.h>

namespace App {

namespace {

constexpr unsigned long EncryptedFlag = 1;

// minizip counts months from 0, hence the 1 added; the fields are normalised before they are
// encoded.
DateTime ToDateTime(const tm_unz &time) {
    int year = static_cast<int>(time.tm_year);
    int month = static_cast<int>(time.tm_mon) + 1;
    int day = static_cast<int>(time.tm_mday);
    int hour = static_cast<int>(time.tm_hour);
    int minute = static_cast<int>(time.tm_min);
    double second = static_cast<double>(time.tm_sec);
    Utils::NormaliseDateTimeFields(year, month, day, hour, minute, second);
    return DateTime::Encode(year, month, day, hour, minute, static_cast<int>(second));
}

} // namespace

ZipArchive::ZipArchive(const std::string &path) {
    try {
        handle_ = unzOpen64(Utils::ExistingPath(path).c_str());
    } catch (const Utils::PathError &) {
        // Stays closed, like a missing archive.
    }
}

ZipArchive::~ZipArchive() {
    if (handle_) {
        unzClose(handle_);
    }
}

bool ZipArchive::Next(ZipMember &member) {
    // An archive that didn't open ends the loop at once. `continue` goes on to the following
    // member, so one whose entry can't be read is left out.
    while (handle_ && (started_ ? unzGoToNextFile(handle_) : unzGoToFirstFile(handle_)) == UNZ_OK) {
        started_ = true;
        unz_file_info64 info;
        if (unzGetCurrentFileInfo64(handle_, &info, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK) {
            continue;
        }
        // The first query only tells the length of the name, the second fills a buffer of just
        // that size.
        std::string name(info.size_filename, '\0');
        if (unzGetCurrentFileInfo64(handle_, &info, name.data(), name.size(), nullptr, 0, nullptr, 0) != UNZ_OK) {
            continue;
        }
        member.isFolder = name.ends_with('/') || name.ends_with('\\');
        member.name = Utils::ToUtf8(name);
        member.isEncrypted = (info.flag & EncryptedFlag) != 0;
        member.method = static_cast<int>(info.compression_method);
        member.size = static_cast<std::int64_t>(info.uncompressed_size);
        member.packedSize = static_cast<std::int64_t>(info.compressed_size);
        member.crc = static_cast<std::uint32_t>(info.crc);
        member.modified = ToDateTime(info.tmu_date);
        return true;
    }
    return false;
}

std::int64_t ZipArchive::DataPosition() {
    int method = 0;
    int level = 0;
    // The final 1 opens the member raw, as its bytes are stored, with no inflating.
    if (unzOpenCurrentFile2(handle_, &method, &level, 1) != UNZ_OK) {
        return -1;
    }
    // The position is available only while the member is open, so it is taken before closing.
    const auto position = static_cast<std::int64_t>(unzGetCurrentFileZStreamPos64(handle_));
    unzCloseCurrentFile(handle_);
    return position;
}

} // namespace App
