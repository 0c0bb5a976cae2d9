#pragma once

#include <filesystem>
#include <string>

/// Files that are still being written, and what a killed program leaves of them. Such a file has no name at all, or one
/// that tells machine and process, by which a later run knows that nobody will finish it. `SafeFile` and `ScratchFile`
/// see to this themselves; a file that a library opens by its name, a database for example, goes like this:
///
///     const auto name = MakeUnfinishedName(folder);
///     ... fill it, close it, and rename it, or else:
///     RemoveUnfinishedFile(name);
///
/// Folders are those of this system (`Utils::ExistingPath`). Any thread may call.
namespace App {

/// A new name in the folder, "unfinished-MACHINE-PROCESS-NUMBER.tmp"; no file is made. The program's first unfinished
/// file in a folder clears the leftovers there away.
std::string MakeUnfinishedName(const std::filesystem::path &folder);
/// Takes along the journals that SQLite keeps beside a database.
void RemoveUnfinishedFile(const std::string &name);
/// Removes the unfinished files of this machine's dead processes, and every file whose name begins with one of theirs.
/// Those of running processes and of other machines stay, and so does what can't be removed.
void ClearAwayLeftovers(const std::filesystem::path &folder);

/// Makes a file for reading and writing and returns its handle, or -1 with the reason in `errno`. `name` is left empty
/// unless the file system has no nameless files.
int OpenUnfinishedFile(const std::filesystem::path &folder, unsigned mode, std::string &name);
/// Gives a nameless file a name in its folder, so that it can be closed and renamed. Empty with the reason in `errno`.
std::string NameUnfinishedFile(int handle, const std::filesystem::path &folder);

} // namespace App
