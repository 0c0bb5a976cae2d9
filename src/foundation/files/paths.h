#pragma once

#include <filesystem>
#include <stdexcept>
#include <string>
#include <string_view>

/// Paths are texts with "\" or "/", since settings and projects travel between systems. Only `NativePath` turns such a
/// text into something that may be opened.
namespace Utils {

/// A path that names a drive or a server of another system: "cannot find drive D:\".
class PathError : public std::runtime_error {
  public:
    using std::runtime_error::runtime_error;
};

/// The file to write for a path text. Its folders are found whatever their letter case, the name stays as written, so
/// that "LINE.P190" never replaces "line.p190". Raises `PathError` for a drive letter or "\\server".
std::filesystem::path NativePath(std::string_view path);
/// The same for a file that is going to be replaced or appended to. A link at its name may have come with other
/// people's data, and stands for itself: what it points to is never written. Links in `GetDataFolder` are the user's
/// own, who keeps settings elsewhere, and are followed.
std::filesystem::path PathToWrite(std::string_view path);
/// What a file's name leads to in the end, which needn't exist. Write there only what is the user's own choice.
std::filesystem::path FollowLinks(std::filesystem::path path);
/// The file to read: a name that doesn't exist as written is looked for without regard to letter case, too.
std::filesystem::path ExistingPath(std::string_view path);
/// These look as `ExistingPath` does and never raise.
bool FileExists(std::string_view path);
bool FolderExists(std::string_view path);

/// Taking paths apart: ":" separates only after a drive letter.
std::string ExtractFileName(std::string_view path);
std::string ExtractFileStem(std::string_view path);
std::string ExtractFileDir(std::string_view path);
/// The absolute form without "." and ".."; paths with a drive or server of another system stay as they are.
std::string ExpandFullPath(std::string_view path);
std::string ExtractFileExtNoDot(std::string_view path);
/// Tells upper from lower case.
bool HasFileExt(std::string_view path, std::string_view ext);

/// Joins with the separator that the folder uses itself.
std::string CombinePath(std::string_view folder, std::string_view name);
std::string RemoveFileExt(std::string_view path);
std::string ChangeFileExt(std::string_view path, std::string_view ext);
std::string EnsureFileExt(std::string_view path, std::string_view ext);
/// "line.p190" and "_out" give "line_out.p190".
std::string InsertFileNameSuffix(std::string_view path, std::string_view suffix);
std::string FullPathWithoutExt(std::string_view path);
/// A text that any file system takes as one file name; never "", "." or "..", never a path.
std::string MakeValidFileName(std::string_view text, std::string_view replacement);

enum class NumberedName { NextFree, HighestExisting };
/// "log.00.txt", "log.01.txt" ...
std::string NumberedFileName(std::string_view base, std::string_view ext, NumberedName mode);
std::string StepNumberedFileName(std::string_view path, int step);
std::string NextNumberedFileName(std::string_view path);
std::string PreviousNumberedFileName(std::string_view path);

std::string GetProgramFilePath();
std::string GetProgramBaseName();
/// Only for files that come with the program; what it writes goes to `GetDataFolder`.
std::string GetProgramFolder();
/// Call it only after the command line's relative paths have been expanded.
void SetCurrentDirToProgramFolder();
/// "Velkor/Tarvomi" in the user's data folder: settings, projects, logs. Not created here.
std::string GetDataFolder();
/// Replaces the data folder, for tests and portable use; an empty text brings the default back.
void SetDataFolder(std::string_view folder);
/// "Velkor/Databases" in the user's data folder; inside a replaced data folder "Databases".
std::string GetDefaultDatabasesFolder();
/// "$XDG_DATA_HOME", else "~/.local/share".
std::string GetUserAppDataFolder();
/// "$XDG_CONFIG_HOME", else "~/.config": what the desktop itself reads.
std::string GetUserConfigFolder();
/// "Velkor" and the name in the folder above.
std::string GetUserDataFile(std::string_view name);
std::string GetDesktopFolder();
/// Creates the folder with its parents; false when it doesn't exist afterwards.
bool ForceFolderExists(std::string_view folder);

} // namespace Utils
