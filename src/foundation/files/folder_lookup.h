#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Utils {

/// Looks for many files. Each folder is listed once, where `FileExists` asks the disk anew for every file, and lists
/// the folder for each that is missing. It knows what was there at its first look: make one for each piece of work.
class FolderLookup {
  public:
    struct Folder {
        std::filesystem::path path; ///< without links, "." and ".."; as it was asked for when it doesn't exist
        bool exists = false;
        bool isHidden = false; ///< its files can be opened, but not listed
        std::map<std::string, std::vector<std::filesystem::directory_entry>> entries; ///< by lower-case name, sorted
    };

    /// The folder that a file is in. This and `Find` raise `PathError` for a path of another system.
    const Folder &FolderOf(std::string_view path);
    /// The file, folder or link of that name, or an entry without a path. Asked to ignore case, it takes another when
    /// the name isn't there as written.
    std::filesystem::directory_entry Find(std::string_view path, bool ignoreCase);
    /// The answer of `Utils::FileExists`.
    bool FileExists(std::string_view path);

  private:
    std::map<std::string, Folder> folders_; ///< by the texts that named them
};

} // namespace Utils
