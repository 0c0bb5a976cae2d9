/*
 * Reads the directory of a zip archive and tells where a member's packed bytes begin; it unpacks
 * nothing. The constructor finds the end record, loads the whole directory into `directory_` and
 * accepts the archive only if its entries agree with the recorded count. `Next` then walks that
 * copy once, from `next_` on, and `FindData` turns a member into a file position. Positions
 * recorded in the archive are shifted by `before_`, the number of bytes in front of it.
 */
#include "foundation/streams/zip_archive.h"

#include "foundation/text/text_encoding.h"

#include <algorithm>
#include <string_view>

namespace App {

namespace {

constexpr std::int64_t EndSize = 22;
constexpr std::int64_t LongestComment = 0xFFFF;
constexpr std::int64_t HighestSmallCount = 0xFFFF;
constexpr std::int64_t LargeEndLocatorSize = 20;
constexpr std::int64_t LargeEndSize = 56;
constexpr std::size_t EntrySize = 46;
constexpr std::int64_t HeaderSize = 30;
constexpr std::int64_t Large = 0xFFFFFFFF; ///< in a field of 4 bytes: the value stands in one of 8
constexpr std::int64_t LargeSizes = 1;     ///< kind of extra field

/// A little-endian number in a record; the caller has checked that it is there.
std::int64_t Number(std::string_view record, std::size_t at, int bytes) {
    // Runs from the last byte to the first: 34 12 in hex gives 12, then 1234. An 8-byte number
    // with its top bit set comes out negative, which `ReadDirectory` tests for in size and
    // position.
    std::uint64_t value = 0;
    for (int i = bytes; i-- > 0;) {
        value = value << 8 | static_cast<unsigned char>(record[at + static_cast<std::size_t>(i)]);
    }
    return static_cast<std::int64_t>(value);
}

// Seconds are stored halved: a time of 27696 gives hour 13, minute 33 and 16 * 2 = 32 seconds. The
// bits can also hold a month 0 or 62 seconds, hence the normalising.
DateTime FromDosTime(std::int64_t date, std::int64_t time) {
    int year = static_cast<int>(date >> 9) + 1980;
    int month = static_cast<int>(date >> 5 & 15);
    int day = static_cast<int>(date & 31);
    int hour = static_cast<int>(time >> 11);
    int minute = static_cast<int>(time >> 5 & 63);
    double second = static_cast<double>(time & 31) * 2;
    Utils::NormaliseDateTimeFields(year, month, day, hour, minute, second);
    return DateTime::Encode(year, month, day, hour, minute, static_cast<int>(second));
}

/// Takes the values that are too large for their fields from the extra fields of a directory entry.
void ReadLargeValues(std::string_view extra, ZipMember &member) {
    while (extra.size() >= 4) {
        const auto kind = Number(extra, 0, 2);
        auto field = extra.substr(4, static_cast<std::size_t>(Number(extra, 2, 2)));
        extra.remove_prefix(4 + field.size());
        if (kind == LargeSizes) {
            // The field has only the values whose small field is full, in this order. If just the
            // header position is, it stands in the first 8 bytes.
            for (auto *value : {&member.size, &member.packedSize, &member.headerPosition}) {
                if (*value == Large && field.size() >= 8) {
                    *value = Number(field, 0, 8);
                    field.remove_prefix(8);
                }
            }
        }
    }
}

/// Of the entry that a part of the directory begins with; 0 when it begins with no whole one.
std::size_t EntryLength(std::string_view entries) {
    if (entries.size() < EntrySize || !entries.starts_with("PK\1\2")) {
        return 0;
    }
    // Name, extra fields and comment follow.
    const auto length =
        EntrySize + static_cast<std::size_t>(Number(entries, 28, 2) + Number(entries, 30, 2) + Number(entries, 32, 2));
    return length <= entries.size() ? length : 0;
}

bool HasAllEntries(std::string_view directory, std::int64_t count) {
    std::int64_t found = 0;
    for (; const auto length = EntryLength(directory); ++found) {
        directory.remove_prefix(length);
    }
    // Old programs write more members than the end record can count.
    return found == count || (found > HighestSmallCount && found > count && directory.empty());
}

} // namespace

ZipArchive::ZipArchive(const std::string &path) : file_(path) { isOpen_ = file_.IsOpen() && ReadDirectory(); }

bool ZipArchive::ReadDirectory() {
    // The end record is the last thing in the archive but for a comment.
    const auto tailSize = std::min(file_.Size(), EndSize + LongestComment);
    const auto tail = ReadPart(file_.Size() - tailSize, tailSize);
    auto end = tail.rfind("PK\5\6");
    while (end != tail.npos && end + EndSize > tail.size()) {
        // A mark too close to the end begins no whole record, so the search goes on before it. At
        // 0 it must stop, as `end - 1` would wrap round to the largest index and find the same
        // mark again.
        end = end == 0 ? tail.npos : tail.rfind("PK\5\6", end - 1);
    }
    if (end == tail.npos) {
        return false;
    }
    auto endPosition = file_.Size() - tailSize + static_cast<std::int64_t>(end);
    auto count = Number(tail, end + 10, 2);
    auto size = Number(tail, end + 12, 4);
    auto position = Number(tail, end + 16, 4);
    const auto locator = ReadPart(endPosition - LargeEndLocatorSize, LargeEndLocatorSize);
    if (locator.starts_with("PK\6\7")) {
        const auto largeEndPosition = endPosition - LargeEndLocatorSize - LargeEndSize;
        const auto largeEnd = ReadPart(largeEndPosition, LargeEndSize);
        if (!largeEnd.starts_with("PK\6\6")) {
            return false;
        }
        endPosition = largeEndPosition;
        count = Number(largeEnd, 32, 8);
        size = Number(largeEnd, 40, 8);
        position = Number(largeEnd, 48, 8);
    }
    if (size < 0 || size > endPosition || position < 0 || position > endPosition - size) {
        return false;
    }
    // An end record at 1500, a directory of 300 bytes and a recorded position of 1000 mean 200
    // bytes in front of the archive, so the directory is read at 1200, not at 1000.
    before_ = endPosition - size - position;
    directory_ = ReadPart(endPosition - size, size);
    return static_cast<std::int64_t>(directory_.size()) == size && HasAllEntries(directory_, count);
}

std::string ZipArchive::ReadPart(std::int64_t position, std::int64_t size) {
    std::string part;
    // Subtracting instead of adding avoids an overflow with huge sizes. The part comes back whole
    // or empty.
    if (position >= 0 && size > 0 && size <= file_.Size() - position) {
        part.resize(static_cast<std::size_t>(size));
        if (file_.Read(position, part.data(), size) < size) {
            part.clear();
        }
    }
    return part;
}

bool ZipArchive::Next(ZipMember &member) {
    const auto entry = std::string_view(directory_).substr(next_);
    // A directory that failed the count stays loaded, so `isOpen_` has to hide its entries.
    const auto length = isOpen_ ? EntryLength(entry) : 0;
    if (length == 0) {
        return false;
    }
    const auto nameSize = static_cast<std::size_t>(Number(entry, 28, 2));
    const auto extraSize = static_cast<std::size_t>(Number(entry, 30, 2));
    next_ += length;

    const auto name = entry.substr(EntrySize, nameSize);
    member.name = Utils::ToUtf8(name);
    member.isFolder = name.ends_with('/') || name.ends_with('\\');
    member.isEncrypted = (Number(entry, 8, 2) & 1) != 0;
    member.method = static_cast<int>(Number(entry, 10, 2));
    member.modified = FromDosTime(Number(entry, 14, 2), Number(entry, 12, 2));
    member.crc = static_cast<std::uint32_t>(Number(entry, 16, 4));
    member.packedSize = Number(entry, 20, 4);
    member.size = Number(entry, 24, 4);
    member.headerPosition = Number(entry, 42, 4);
    // Comes last, because it looks for full small fields among the values set above.
    ReadLargeValues(entry.substr(EntrySize + nameSize, extraSize), member);
    return true;
}

std::int64_t ZipArchive::FindData(const ZipMember &member) {
    if (member.headerPosition < 0 || member.headerPosition > file_.Size()) {
        return -1;
    }
    // The header repeats the directory entry, but its extra fields may be others.
    const auto position = before_ + member.headerPosition;
    const auto header = ReadPart(position, HeaderSize);
    // A header at 200 with a name of 8 bytes and no extra fields puts the data at 238.
    return header.starts_with("PK\3\4") ? position + HeaderSize + Number(header, 26, 2) + Number(header, 28, 2) : -1;
}

} // namespace App
