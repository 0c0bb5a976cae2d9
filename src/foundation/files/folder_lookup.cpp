/*
 * Answers questions about single files from folder listings kept in memory. The folder part of a
 * path is the key: the first question about it reads the folder, and later ones search that map by
 * lower-case name. Where the listing can't decide, for a folder that can't be read or a name in
 * other letter case, the disk is asked as well.
 */
#include "foundation/files/folder_lookup.h"

#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"

#include <algorithm>

namespace fs = std::filesystem;

namespace Utils {

namespace {

FolderLookup::Folder List(const fs::path &path) {
    FolderLookup::Folder folder{.path = path};
    std::error_code error;
    const fs::path canonical = fs::canonical(path.empty() ? "." : path, error);
    if (error || !fs::is_directory(canonical, error)) {
        return folder;
    }
    folder.path = canonical;
    folder.exists = true;
    fs::directory_iterator entry(canonical, error);
    // An error at this point means that the folder is there but refuses to be listed; the loop is
    // then skipped.
    folder.isHidden = bool(error);
    for (; !error && entry != fs::directory_iterator(); entry.increment(error)) {
        folder.entries[LowerCase(entry->path().filename().native())].push_back(*entry);
    }
    for (auto &[name, entries] : folder.entries) {
        // A disk lists names in no fixed order. Sorted, `front()` in `Find` gives the same file
        // each time: "A.txt" before "a.txt".
        std::ranges::sort(entries);
    }
    return folder;
}

} // namespace

const FolderLookup::Folder &FolderLookup::FolderOf(std::string_view path) {
    const std::string text = ExtractFileDir(path);
    const auto known = folders_.find(text);
    // References handed out earlier stay valid, because a map doesn't move its elements when it
    // grows.
    return known != folders_.end() ? known->second
                                   : folders_.emplace(text, List(NativePath(path).parent_path())).first->second;
}

fs::directory_entry FolderLookup::Find(std::string_view path, bool ignoreCase) {
    const Folder &folder = FolderOf(path);
    const std::string name = ExtractFileName(path);
    const auto askDisk = [&] {
        std::error_code missing;
        const fs::directory_entry entry(folder.path / name, missing);
        return fs::exists(entry.symlink_status(missing)) ? entry : fs::directory_entry();
    };
    if (folder.isHidden) {
        return askDisk();
    }
    const auto found = folder.entries.find(LowerCase(name));
    if (found == folder.entries.end()) {
        return {};
    }
    const auto exact =
        std::ranges::find_if(found->second, [&](const auto &entry) { return entry.path().filename() == name; });
    return exact != found->second.end() ? *exact
           : ignoreCase                 ? found->second.front()
                                        : askDisk(); // those of Windows take both names for one
}

bool FolderLookup::FileExists(std::string_view path) {
    try {
        std::error_code missing;
        const fs::directory_entry entry = Find(path, true);
        return !entry.path().empty() && entry.exists(missing) && !entry.is_directory(missing);
    } catch (const PathError &) {
        return false;
    }
}

} // namespace Utils
