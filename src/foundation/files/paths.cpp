/*
 * Takes path texts apart, joins them, and turns them into native paths when a file is to be
 * opened. `ToNative` refuses what belongs to another system; the search behind it then goes down
 * folder by folder and forgives wrong letter case, in `NativePath` for the folders and in
 * `ExistingPath` for the name too. The places for settings and data come from the environment,
 * unless `SetDataFolder` has set a text that the whole process shares, without a lock.
 */
#include "foundation/files/paths.h"

#include "foundation/app_constants.h"
#include "foundation/files/file_utils.h"
#include "foundation/text/string_utils.h"
#include "foundation/version_info.h"

#include <algorithm>
#include <cstdlib>

#include <pwd.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace Utils {

namespace {

constexpr std::string_view Separators = "\\/";
constexpr std::size_t LongestFileName = 255; ///< bytes, in the file systems of today

bool IsSeparator(char character) { return Separators.find(character) != std::string_view::npos; }

// "C:", "C:x" and "C:\x" all count, and so does a relative name like "a:1.txt", which `ToNative`
// therefore refuses.
bool HasDrive(std::string_view path) {
    return path.size() >= 2 && path[1] == ':' &&
           ((path[0] >= 'A' && path[0] <= 'Z') || (path[0] >= 'a' && path[0] <= 'z'));
}

bool HasServer(std::string_view path) { return path.substr(0, 2) == "\\\\"; }

/// "https://server/page" or "mailto:a@b": taken for a path, it would name a folder beside the program.
bool IsWebAddress(std::string_view path) {
    const std::size_t slash = path.find_first_of(Separators);
    const bool hasServer = slash != std::string_view::npos && slash > 1 && path[slash - 1] == ':' &&
                           path.find_first_of(Separators, slash + 1) == slash + 1;
    return hasServer || path.starts_with("mailto:");
}

/// Where the file name starts.
std::size_t NamePosition(std::string_view path) {
    const std::size_t separator = path.find_last_of(Separators);
    if (separator != std::string_view::npos) {
        // For "dir/" this is the end of the text, which makes the file name empty.
        return separator + 1;
    }
    return HasDrive(path) ? 2 : 0;
}

fs::path ToSlashes(std::string_view text) {
    std::string path(text);
    // A backslash may be part of a file name on this system; here it always separates.
    std::replace(path.begin(), path.end(), '\\', '/');
    return path;
}

/// Raises for what no path on this system can mean.
fs::path ToNative(std::string_view text) {
    if (HasDrive(text)) {
        throw PathError("cannot find drive " +
                        std::string(text.substr(0, text.size() > 2 && IsSeparator(text[2]) ? 3 : 2)));
    }
    if (HasServer(text)) {
        throw PathError("cannot find drive " + std::string(text.substr(0, text.find_first_of(Separators, 2))));
    }
    if (IsWebAddress(text)) {
        throw PathError("a web address is no path: " + std::string(text));
    }
    // System calls stop at a null character and would open another file than the text names.
    if (text.find('\0') != std::string_view::npos) {
        throw PathError("invalid characters in path " + std::string(text.substr(0, text.find('\0'))));
    }
    return ToSlashes(text);
}

bool IsThere(const fs::path &path) {
    std::error_code error;
    // The link itself is asked about, so one that leads nowhere is there too.
    return fs::exists(fs::symlink_status(path, error));
}

fs::path FindIgnoringCase(const fs::path &folder, const fs::path &name) {
    std::string found;
    std::error_code error;
    for (fs::directory_iterator entry(folder.empty() ? "." : folder, error), end; !error && entry != end;
         entry.increment(error)) {
        const std::string candidate = entry->path().filename();
        // Of several matches the smallest wins, whatever order the disk lists them in: "DATA"
        // before "Data".
        if (SameText(candidate, name.native()) && (found.empty() || candidate < found)) {
            found = candidate;
        }
    }
    return folder / (found.empty() ? name : fs::path(found));
}

fs::path FindExisting(const fs::path &path) {
    if (path.empty() || IsThere(path)) {
        return path;
    }
    fs::path found;
    for (const fs::path &part : path) {
        // Each part is looked up in the folder found so far: with "data/Lines" on the disk,
        // "Data/lines" becomes "data", then "data/Lines". A part that exists as written is kept
        // without trying its namesakes, and one that isn't found is added unchanged, so the result
        // may name nothing.
        found = IsThere(found / part) ? found / part : FindIgnoringCase(found, part);
    }
    return found;
}

fs::file_type TypeOf(std::string_view path) {
    try {
        std::error_code error;
        // Links are followed here, so one that leads nowhere counts as not found, unlike in
        // `IsThere`.
        return fs::status(ExistingPath(path), error).type();
    } catch (const PathError &) {
        return fs::file_type::not_found;
    }
}

// Windows keeps these names for devices, in any letter case. "lpt1" is one; "lpt10" is too long to
// match.
bool IsDeviceName(std::string_view text) {
    const std::string name = UpperCase(text);
    const bool hasDigit = name.size() == 4 && IsDigit(name[3]);
    return name == "CON" || name == "PRN" || name == "AUX" || name == "CLOCK$" || name == "NUL" ||
           (hasDigit && (name.compare(0, 3, "COM") == 0 || name.compare(0, 3, "LPT") == 0));
}

/// Cuts the stem and keeps a usual extension; never cuts through a UTF-8 character.
std::string CutToLongestFileName(const std::string &name) {
    constexpr std::size_t LongestExtension = 32;
    if (name.size() <= LongestFileName) {
        return name;
    }
    const std::size_t dot = name.rfind('.');
    // The limit of 32 includes the dot. A longer end is treated as part of the stem and cut with
    // it.
    const std::string end = dot != std::string::npos && name.size() - dot <= LongestExtension ? name.substr(dot) : "";
    std::size_t length = LongestFileName - end.size();
    // `name[length]` is the first byte to go. If it continues a UTF-8 character, the cut moves
    // back to where that character starts. A name of 300 bytes ending in ".p190" keeps 250 bytes
    // and the 5 of its extension, 255 in all, or slightly fewer after moving back.
    while (length > 0 && (static_cast<unsigned char>(name[length]) & 0xC0) == 0x80) {
        --length;
    }
    return name.substr(0, length) + end;
}

std::string HomeFolder() {
    if (const char *home = std::getenv("HOME"); home && home[0] == '/') {
        return home;
    }
    // The record belongs to the C library and a later call may overwrite it, so its text is copied
    // at once.
    const passwd *user = getpwuid(getuid());
    return user ? user->pw_dir : "";
}

/// What the variable says, unless it is a relative path, which its standard wants ignored; else a folder of the home.
std::string UserFolder(const char *variable, const char *folderInHome) {
    if (const char *folder = std::getenv(variable); folder && folder[0] == '/') {
        return folder;
    }
    const std::string home = HomeFolder();
    return home.empty() ? home : CombinePath(home, folderInHome);
}

/// Empty unless replaced.
std::string &ReplacedDataFolder() {
    static std::string folder;
    return folder;
}

} // namespace

fs::path NativePath(std::string_view path) {
    const fs::path native = ToNative(path);
    // The name is put back untouched after the folders are corrected: "Data/LINE.P190" may become
    // "data/LINE.P190". A bare name has no folder to correct and is returned without asking the
    // disk.
    return native.has_parent_path() ? FindExisting(native.parent_path()) / native.filename() : native;
}

fs::path FollowLinks(fs::path path) {
    constexpr int MostLinks = 40; // as the system has it; more are a circle
    std::error_code noLink;
    for (int links = 0; links < MostLinks && fs::is_symlink(path, noLink); ++links) {
        // A relative target counts from the link's folder: "/a/link" to "b/c" gives "/a/b/c". An
        // absolute target replaces the whole path. Reading the link raises `filesystem_error` when
        // it fails.
        path = path.parent_path() / fs::read_symlink(path);
    }
    return path;
}

fs::path PathToWrite(std::string_view path) {
    const fs::path target = fs::absolute(NativePath(path));
    // The final slash keeps a neighbour such as "/x/data2" from passing for a file in "/x/data".
    // Both sides are expanded, so "/x/data/../other" doesn't pass either.
    const std::string ownFolder = ExpandFullPath(GetDataFolder()) + '/';
    return ExpandFullPath(target.native()).starts_with(ownFolder) ? FollowLinks(target) : target;
}

fs::path ExistingPath(std::string_view path) { return FindExisting(ToNative(path)); }

bool FileExists(std::string_view path) {
    const fs::file_type type = TypeOf(path);
    // Whatever exists and is no folder counts, devices and pipes included.
    return fs::exists(fs::file_status(type)) && type != fs::file_type::directory;
}

bool FolderExists(std::string_view path) { return TypeOf(path) == fs::file_type::directory; }

std::string ExtractFileName(std::string_view path) { return std::string(path.substr(NamePosition(path))); }

std::string ExtractFileStem(std::string_view path) {
    const std::string name = ExtractFileName(path);
    // The last dot decides: "a.tar.gz" gives "a.tar", and ".profile" an empty stem. Without a dot
    // the whole name stays.
    return name.substr(0, name.rfind('.'));
}

std::string ExtractFileDir(std::string_view path) {
    const std::size_t separator = path.find_last_of(Separators);
    if (separator == std::string_view::npos) {
        return std::string(path.substr(0, HasDrive(path) ? 2 : 0));
    }
    // A root keeps its separator: "/x" gives "/" and "C:\x" gives "C:\", since "C:" alone means
    // the current folder of that drive. Elsewhere it goes, and "dir/x" gives "dir".
    const bool isRoot = separator == 0 || (separator == 2 && HasDrive(path));
    return std::string(path.substr(0, isRoot ? separator + 1 : separator));
}

std::string ExpandFullPath(std::string_view path) {
    // An empty path must stay empty; made absolute, it could turn into the current folder.
    if (path.empty() || HasDrive(path) || HasServer(path) || IsWebAddress(path)) {
        return std::string(path);
    }
    std::error_code error;
    const fs::path full = fs::absolute(ToSlashes(path), error);
    // ".." is removed from the text without asking the disk, so behind a link to a folder the
    // result can differ from where the system would go.
    return error ? std::string(path) : full.lexically_normal().string();
}

std::string ExtractFileExtNoDot(std::string_view path) {
    const std::string name = ExtractFileName(path);
    const std::size_t dot = name.rfind('.');
    return dot == std::string::npos ? std::string() : name.substr(dot + 1);
}

bool HasFileExt(std::string_view path, std::string_view ext) { return ExtractFileExtNoDot(path) == ext; }

std::string CombinePath(std::string_view folder, std::string_view name) {
    // A name that starts at a root or a drive stands for itself, and the folder is dropped.
    if (folder.empty() || (!name.empty() && IsSeparator(name[0])) || HasDrive(name)) {
        return std::string(name);
    }
    std::string path(folder);
    if (name.empty()) {
        return path;
    }
    // "C:" and "x" give "C:x"; a separator would move the file to the root of the drive. Otherwise
    // the folder's last separator is repeated: "a\b" and "c" give "a\b\c", while "a" without one
    // gives "a/c".
    const bool isDrive = path.size() == 2 && HasDrive(path);
    if (!isDrive && !IsSeparator(path.back())) {
        const std::size_t own = path.find_last_of(Separators);
        path += own == std::string::npos ? '/' : path[own];
    }
    return path.append(name);
}

std::string RemoveFileExt(std::string_view path) {
    const std::size_t dot = path.rfind('.');
    // A dot before the name belongs to a folder: "v1.2/line" has no extension to remove.
    return std::string(dot == std::string_view::npos || dot < NamePosition(path) ? path : path.substr(0, dot));
}

std::string ChangeFileExt(std::string_view path, std::string_view ext) {
    const std::string bare = RemoveFileExt(path);
    return path.empty() || ext.empty() ? bare : bare + "." + std::string(ext);
}

std::string EnsureFileExt(std::string_view path, std::string_view ext) {
    const std::string text(path);
    return path.empty() || ext.empty() || HasFileExt(path, ext) ? text : text + "." + std::string(ext);
}

std::string InsertFileNameSuffix(std::string_view path, std::string_view suffix) {
    const std::string ext = ExtractFileExtNoDot(path);
    return RemoveFileExt(path) + std::string(suffix) + (ext.empty() ? "" : "." + ext);
}

std::string FullPathWithoutExt(std::string_view path) { return ExpandFullPath(RemoveFileExt(path)); }

std::string MakeValidFileName(std::string_view text, std::string_view replacement) {
    std::string name;
    for (const char character : text) {
        // `char` may be signed, and the bytes of UTF-8 letters would then be negative and pass for
        // control characters.
        const auto code = static_cast<unsigned char>(character);
        if (code < 32 || code == 127 || std::string_view("\\/:*?\"<>|").find(character) != std::string_view::npos) {
            name += replacement;
        } else {
            name += character;
        }
    }
    if (name.empty()) {
        return "_";
    }
    if (name == "." || name == ".." || IsDeviceName(name)) {
        return "_" + name + "_";
    }
    return CutToLongestFileName(name);
}

std::string NumberedFileName(std::string_view base, std::string_view ext, NumberedName mode) {
    const std::string stem(base);
    const std::string extension(ext);
    std::string existing;
    for (int number = 0;; ++number) {
        const std::string name = StrFormat("%s.%02d.%s", stem.c_str(), number, extension.c_str());
        if (!FileExists(name)) {
            // With "log.00.txt" and "log.01.txt" there, the next free name is "log.02.txt" and the
            // highest existing "log.01.txt". The count stops at the first gap, so later numbers
            // aren't seen. Without any file both modes give "log.00.txt".
            return mode == NumberedName::HighestExisting && number > 0 ? existing : name;
        }
        existing = name;
    }
}

std::string StepNumberedFileName(std::string_view path, int step) {
    const std::string ext = ExtractFileExtNoDot(path);
    if (ext.empty()) {
        return std::string(path);
    }
    const std::string stem = RemoveFileExt(path);
    const std::string numberText = ExtractFileExtNoDot(stem);
    // Added as `long long`, so that a number near the limit of `int` can't overflow.
    const long long number = static_cast<long long>(TrailingNumber(numberText)) + step;
    if (number < 0) {
        return std::string(path);
    }
    // "log.07.txt" with step 1 keeps its two digits and gives "log.08.txt". The width is only a
    // minimum: "log.99.txt" becomes "log.100.txt". A step below zero has already returned the path
    // unchanged.
    const int digits = numberText.empty() ? 3 : static_cast<int>(std::min<std::size_t>(numberText.size(), 3));
    return RemoveFileExt(stem) + StrFormat(".%0*lld.", digits, number) + ext;
}

std::string NextNumberedFileName(std::string_view path) { return StepNumberedFileName(path, 1); }

std::string PreviousNumberedFileName(std::string_view path) { return StepNumberedFileName(path, -1); }

std::string GetProgramFilePath() {
    // Read once: the link names another file after the program has been updated or moved while it runs, and settings
    // would go astray.
    static const std::string path = [] {
        std::error_code error;
        return fs::read_symlink("/proc/self/exe", error).string();
    }();
    return path;
}

std::string GetProgramBaseName() { return ExtractFileStem(GetProgramFilePath()); }

std::string GetProgramFolder() { return ExtractFileDir(GetProgramFilePath()); }

void SetCurrentDirToProgramFolder() {
    std::error_code error;
    // When this fails, the current folder stays as it was and nobody is told.
    fs::current_path(GetProgramFolder(), error);
}

std::string GetUserAppDataFolder() { return UserFolder("XDG_DATA_HOME", ".local/share"); }

std::string GetUserConfigFolder() { return UserFolder("XDG_CONFIG_HOME", ".config"); }

std::string GetDesktopFolder() {
    const std::string home = HomeFolder();
    std::vector<std::string> lines;
    ReadTextFileLines(CombinePath(GetUserConfigFolder(), "user-dirs.dirs"), lines);
    for (const std::string &line : lines) { // XDG_DESKTOP_DIR="$HOME/Desktop"
        constexpr std::string_view Key = "XDG_DESKTOP_DIR=\"";
        if (line.compare(0, Key.size(), Key) == 0 && line.size() > Key.size()) {
            // The text between the key's quote and the last one on the line is taken:
            // "$HOME/Desktop" becomes "/home/me/Desktop" for the home "/home/me".
            return ReplaceText(line.substr(Key.size(), line.rfind('"') - Key.size()), "$HOME", home);
        }
    }
    return home.empty() ? home : CombinePath(home, "Desktop");
}

std::string GetUserDataFile(std::string_view name) {
    const std::string folder = GetUserAppDataFolder();
    // Without a home the result stays empty; joining the names would give a relative path, and
    // files would land in the current folder.
    return folder.empty() ? folder : CombinePath(CombinePath(folder, App::MakerName), name);
}

std::string GetDataFolder() {
    const std::string &replaced = ReplacedDataFolder();
    return replaced.empty() ? GetUserDataFile(GetProgramName()) : replaced;
}

// Expanded now, because a relative folder would change its meaning with the current folder. Empty
// stays empty and so restores the default.
void SetDataFolder(std::string_view folder) { ReplacedDataFolder() = ExpandFullPath(folder); }

std::string GetDefaultDatabasesFolder() {
    const std::string &replaced = ReplacedDataFolder();
    return replaced.empty() ? GetUserDataFile("Databases") : CombinePath(replaced, "Databases");
}

bool ForceFolderExists(std::string_view folder) {
    // This looks without regard to letter case, so "Data" isn't created beside an existing "data".
    if (folder.empty() || FolderExists(folder)) {
        return !folder.empty();
    }
    try {
        std::error_code error;
        fs::create_directories(NativePath(folder), error);
    } catch (const PathError &) {
        return false;
    }
    // The error above is ignored because this answer alone counts; it is also right when another
    // process has created the folder meanwhile.
    return FolderExists(folder);
}

} // namespace Utils
