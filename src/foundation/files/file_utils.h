#pragma once

#include "foundation/text/date_time.h"
#include "foundation/ui_services.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Utils {

struct FileAttr {
    std::string fullPath;
    std::string name;
    std::string extension; ///< without its dot
    bool isFolder = false;
    std::int64_t size = 0;
    App::DateTime modified;
    App::DateTime modifiedUtc;
};

/// "*" and "?" as file dialogs use them; "*.*" takes names without a dot, too.
bool MatchesMask(std::string_view name, std::string_view mask);
/// Every entry, hidden ones and folders too, that matches the mask ("*.p190", without regard to case), unsorted.
std::vector<FileAttr> ListFolder(std::string_view folder, std::string_view mask);
std::vector<std::string> ListFolderNames(std::string_view folder, std::string_view mask);
FileAttr GetFileAttr(std::string_view path);
/// The same in one access, for a path of this system. Size and time stay 0 for what doesn't exist.
FileAttr ReadAttributes(const std::filesystem::path &path);
/// 0 for a missing file and for a folder.
std::int64_t FileSizeOfPath(std::string_view path);
App::DateTime GetFileModifiedTime(std::string_view path);
/// "1 KB", "37 MB", "1.5 GB"
std::string FormatFileSize(std::int64_t size);
std::string FileAttrSizeText(const FileAttr &file);

/// Lines of a text file as UTF-8, appended; false when it can't be read whole.
bool ReadTextFileLines(std::string_view path, std::vector<std::string> &lines);
/// The same for its first `count` lines alone, as far as they lie in its first 64 kB.
bool ReadFirstTextLines(std::string_view path, std::size_t count, std::vector<std::string> &lines);
/// Lines with CR LF; false when they could not all be written.
bool WriteTextFileLines(std::string_view path, const std::vector<std::string> &lines, bool append = false);
/// The whole file as bytes.
bool ReadWholeFile(std::string_view path, std::string &bytes);
/// Its first bytes, at most `size`.
bool ReadFileStart(std::string_view path, std::size_t size, std::string &bytes);
/// The whole file piece by piece; false when the end wasn't reached.
bool ReadFileBlocks(std::string_view path, const std::function<void(std::string_view block)> &take);

/// "File: line.p190 - Permission denied". The reason is what opening or writing the file has reported.
App::MessageResult ShowFileAccessError(std::string_view path, std::string_view reason = {});

} // namespace Utils
