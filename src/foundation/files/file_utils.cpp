/*
 * Reads, lists and writes files for callers that have their paths as text. Contents are read
 * through one opener, which refuses what isn't a regular file and treats a path that can't be
 * looked for like a file that can't be opened. The line readers stand on the byte readers and
 * convert to UTF-8 before they split. Size, time and folder queries share one `stat` for each
 * path. Lines are written as a whole new file, even when they are appended.
 */
#include "foundation/files/file_utils.h"

#include "foundation/files/file_handles.h"
#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "foundation/text/string_utils.h"
#include "foundation/text/text_encoding.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <memory>

#include <sys/stat.h>

namespace fs = std::filesystem;

namespace Utils {

namespace {

using OpenFile = std::unique_ptr<std::FILE, int (*)(std::FILE *)>;

OpenFile OpenForReading(std::string_view path) {
    int handle = -1;
    try {
        handle = OpenToRead(ExistingPath(path));
    } catch (const PathError &) { // of another system, where it can't be looked for
    }
    // `fdopen` takes over the handle, so `fclose` closes it too. The deleter isn't called for a
    // null pointer.
    return {handle >= 0 ? ::fdopen(handle, "rb") : nullptr, std::fclose};
}

// "a", CR, LF, LF, "b" gives the three lines "a", "" and "b". A line end at the very end of the
// text begins no further line, and empty text gives none.
void AppendLines(std::string_view bytes, std::size_t mostLines, std::vector<std::string> &lines) {
    const std::string text = FileTextToUtf8(bytes);
    for (std::string_view rest = text; !rest.empty() && mostLines > 0; --mostLines) {
        const std::size_t length = std::min(rest.find('\n'), rest.size());
        std::string_view line = rest.substr(0, length);
        rest.remove_prefix(std::min(length + 1, rest.size()));
        if (!line.empty() && line.back() == '\r') {
            line.remove_suffix(1);
        }
        lines.emplace_back(line);
    }
}

} // namespace

// Walks through name and mask together and, on a mismatch, lets the last star take one more
// character. "aab" with "*ab": the star first takes nothing, "a" fits, but the second "a" isn't
// "b"; so the star takes the first "a", and "ab" fits the rest. Earlier stars need no second try,
// since a longer text for them leaves less of the name for what follows.
bool MatchesMask(std::string_view name, std::string_view mask) {
    if (mask == "*.*") {
        return true;
    }
    std::size_t n = 0;
    std::size_t m = 0;
    std::size_t afterStar = std::string_view::npos; ///< in the mask
    std::size_t retry = 0;                          ///< where the last star's text may end next
    while (n < name.size()) {
        // The star is tested first, so that one in the mask stays a wildcard even where the name
        // has a "*" itself.
        if (m < mask.size() && mask[m] == '*') {
            afterStar = ++m;
            retry = n;
        } else if (m < mask.size() && (mask[m] == '?' || SameText(name.substr(n, 1), mask.substr(m, 1)))) {
            ++n;
            ++m;
        } else if (afterStar != std::string_view::npos) {
            m = afterStar;
            n = ++retry;
        } else {
            return false;
        }
    }
    // The name is used up, so what is left of the mask may only be stars, which can stand for
    // nothing.
    return mask.find_first_not_of('*', m) == std::string_view::npos;
}

FileAttr ReadAttributes(const fs::path &path) {
    FileAttr file;
    file.fullPath = ExpandFullPath(path.native());
    file.name = ExtractFileName(path.native());
    file.extension = ExtractFileExtNoDot(file.name);
    struct stat info {};
    // `stat` follows symbolic links, so a link to a folder counts as a folder. When it fails, the
    // names are filled in all the same.
    if (stat(path.c_str(), &info) == 0) {
        file.isFolder = S_ISDIR(info.st_mode);
        file.size = file.isFolder ? 0 : info.st_size;
        const auto millisecond = static_cast<int>(info.st_mtim.tv_nsec / 1000000);
        file.modified = App::DateTime::FromUnixTime(info.st_mtim.tv_sec, millisecond);
        file.modifiedUtc = App::DateTime::UtcFromUnixTime(info.st_mtim.tv_sec, millisecond);
    }
    return file;
}

std::vector<FileAttr> ListFolder(std::string_view folder, std::string_view mask) {
    std::vector<FileAttr> files;
    const std::vector<std::string> names = ListFolderNames(folder, mask);
    if (!names.empty()) {
        const fs::path found = ExistingPath(folder);
        for (const std::string &name : names) {
            // An entry that vanishes after the listing stays in the result, with size and times
            // unset.
            files.push_back(ReadAttributes(found / name));
        }
    }
    return files;
}

std::vector<std::string> ListFolderNames(std::string_view folder, std::string_view mask) {
    std::vector<std::string> names;
    if (!FolderExists(folder)) {
        return names;
    }
    std::error_code error;
    // `increment` reports through `error` where "++" would throw. An error ends the loop, and the
    // names found so far are returned.
    for (fs::directory_iterator entry(ExistingPath(folder), error), end; !error && entry != end;
         entry.increment(error)) {
        std::string name = entry->path().filename();
        if (MatchesMask(name, mask)) {
            names.push_back(std::move(name));
        }
    }
    return names;
}

FileAttr GetFileAttr(std::string_view path) {
    try {
        return ReadAttributes(ExistingPath(path));
    } catch (const PathError &) {
        // The path stays as it was given, and the other fields keep their defaults, as for a
        // missing file.
        return {std::string(path), ExtractFileName(path), ExtractFileExtNoDot(path)};
    }
}

std::int64_t FileSizeOfPath(std::string_view path) { return GetFileAttr(path).size; }

App::DateTime GetFileModifiedTime(std::string_view path) { return GetFileAttr(path).modified; }

std::string FormatFileSize(std::int64_t size) {
    constexpr std::int64_t Kilobyte = 1024;
    constexpr std::int64_t Megabyte = 1024 * Kilobyte;
    constexpr std::int64_t Gigabyte = 1024 * Megabyte;
    if (size < 1) {
        return "0 KB";
    }
    if (size < Megabyte) {
        // Kilobytes and megabytes are rounded down: 1536 bytes give "1 KB". The lower bound keeps
        // a file of 500 bytes from showing as 0.
        return Int64ToText(std::max<std::int64_t>(size / Kilobyte, 1)) + " KB";
    }
    if (size < Gigabyte) {
        return Int64ToText(size / Megabyte) + " MB";
    }
    // Counts tenths of a gigabyte, rounded to the nearest: 1610612736 bytes are 15 tenths and give
    // "1.5 GB", while 10 tenths give "1 GB" without a decimal.
    const std::int64_t tenths = std::llround(static_cast<double>(size) / Gigabyte * 10);
    return Int64ToText(tenths / 10) + (tenths % 10 == 0 ? "" : "." + Int64ToText(tenths % 10)) + " GB";
}

std::string FileAttrSizeText(const FileAttr &file) { return FormatFileSize(file.size); }

bool ReadTextFileLines(std::string_view path, std::vector<std::string> &lines) {
    std::string bytes;
    if (!ReadWholeFile(path, bytes)) {
        return false;
    }
    AppendLines(bytes, SIZE_MAX, lines);
    return true;
}

bool ReadFirstTextLines(std::string_view path, std::size_t count, std::vector<std::string> &lines) {
    constexpr std::size_t BlockSize = 64 * 1024;
    std::string bytes;
    if (!ReadFileStart(path, BlockSize, bytes)) {
        return false;
    }
    if (bytes.size() == BlockSize) {
        // The block may end within a line, so that the part after the last line feed is dropped.
        // When there is no line feed, `npos` + 1 is 0: no lines are added, and the result is still
        // true.
        bytes.resize(bytes.rfind('\n') + 1); // half a character would make UTF-8 look like another encoding
    }
    AppendLines(bytes, count, lines);
    return true;
}

bool WriteTextFileLines(std::string_view path, const std::vector<std::string> &lines, bool append) {
    std::string bytes;
    // A file that exists but can't be read ends the call here; going on would replace its old
    // lines with the new ones alone. A missing file starts empty.
    if (append && FileExists(path) && !ReadWholeFile(path, bytes)) {
        return false;
    }
    for (const std::string &line : lines) {
        bytes += line;
        bytes += "\r\n";
    }
    return App::SafeFile::WriteAll(std::string(path), bytes);
}

bool ReadWholeFile(std::string_view path, std::string &bytes) {
    // Collected apart, so that `bytes` keeps its old contents when the reading fails halfway.
    std::string read;
    if (!ReadFileBlocks(path, [&read](std::string_view block) { read += block; })) {
        return false;
    }
    bytes = std::move(read);
    return true;
}

bool ReadFileStart(std::string_view path, std::size_t size, std::string &bytes) {
    const OpenFile file = OpenForReading(path);
    if (!file) {
        return false;
    }
    bytes.resize(size);
    // The text is first made large enough for `fread`, then cut to what has arrived. Unlike in
    // `ReadWholeFile`, the old contents are gone even after a failure.
    bytes.resize(std::fread(bytes.data(), 1, size, file.get()));
    return !std::ferror(file.get());
}

// Each view points into a buffer that the next block overwrites, so `take` must copy what it wants
// to keep. It may throw to end the reading early: the file is closed on the way out. An empty file
// succeeds without a call.
bool ReadFileBlocks(std::string_view path, const std::function<void(std::string_view block)> &take) {
    const OpenFile file = OpenForReading(path);
    if (!file) {
        return false;
    }
    std::vector<char> block(1 << 20);
    while (const std::size_t count = std::fread(block.data(), 1, block.size(), file.get())) {
        take({block.data(), count});
    }
    // `fread` gives 0 both at the end and after an error; only `ferror` tells them apart.
    return !std::ferror(file.get());
}

// Returns the user's choice between OK and Cancel, so that the caller can decide whether to go on.
App::MessageResult ShowFileAccessError(std::string_view path, std::string_view reason) {
    const std::string name(path);
    return App::ErrorMessageBox(reason.empty() ? "Unable to access file - " + name
                                               : "File: " + name + " - " + std::string(reason),
                                App::MessageButtons::OkCancel);
}

} // namespace Utils
