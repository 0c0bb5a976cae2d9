/*
 * Collects finished temporary files, brings them to the disk together and then puts them in their
 * places. `Add` takes the temporary names over from the `SafeFile` objects, the sync runs in a
 * background task whose result arrives through `syncError_`, and `Commit` waits for that result
 * before it renames anything. Files added in one call form a fate, which is replaced or rolled
 * back as a unit, while other fates go on. `Discard` removes whatever still has a temporary name.
 * Only `Add` takes the mutex, so the other steps must come after all adding is over.
 */
#include "foundation/files/file_group.h"

#include "foundation/files/file_handles.h"
#include "foundation/files/safe_file.h"

#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <set>
#include <system_error>
#include <utility>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace App {

namespace {

/// Beyond this many, syncing their whole file system is quicker, though it waits for other programs' files too.
constexpr std::size_t MostSingleSyncs = 64;

/// Removing more may take many seconds, above all while the disk is still writing them.
constexpr std::size_t MostRemovedAtOnce = 500;

/// For what can't be stopped and mustn't hold up the caller. The end of the program waits for it.
void RunInBackground(std::packaged_task<int()> task) {
    static std::mutex mutex;
    static std::vector<std::future<void>> running;
    const std::lock_guard lock(mutex);
    // The future of `std::async` waits in its destructor, so only finished ones are dropped here.
    // The others are waited for when the vector is destroyed at the end of the program.
    std::erase_if(running,
                  [](auto &one) { return one.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    running.push_back(std::async(std::launch::async, std::move(task)));
}

std::string SystemErrorText(int error) { return std::generic_category().message(error); }

/// The first error, or 0.
int SyncEach(const std::set<std::string> &paths, int (*sync)(int)) {
    for (const std::string &path : paths) {
        const int handle = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
        // `errno` is read before `close`, which may change it.
        const int error = handle >= 0 && sync(handle) == 0 ? 0 : errno;
        if (handle >= 0) {
            ::close(handle);
        }
        if (error != 0 && error != EINVAL) { // a file system that has nothing to sync
            return error;
        }
    }
    return 0;
}

std::string FolderOf(const std::string &path) { return std::filesystem::path(path).parent_path(); }

// Swaps the two names in one step. Both files must exist, and not every file system can do it.
bool Exchange(const std::string &one, const std::string &other) {
    return ::renameat2(AT_FDCWD, one.c_str(), AT_FDCWD, other.c_str(), RENAME_EXCHANGE) == 0;
}

} // namespace

bool FileGroup::Add(const std::vector<SafeFile *> &files) {
    for (SafeFile *const file : files) {
        if (!file->Complete()) {
            return false;
        }
        ::sync_file_range(file->file_, 0, 0, SYNC_FILE_RANGE_WRITE); // the disk begins now
        // The handle is given up before the result is known, so that it isn't closed a second time
        // after a failure.
        if (::close(std::exchange(file->file_, -1)) != 0) {
            return file->Fail(SystemErrorText(errno));
        }
    }
    Fate fate;
    // The names change hands only when every file is closed. After a failure above, they still
    // belong to their `SafeFile` objects.
    for (SafeFile *const file : files) {
        fate.push_back({file->path_, file->target_, std::exchange(file->temporary_, {})});
    }
    const std::lock_guard lock(mutex_);
    fates_.push_back(std::move(fate));
    return true;
}

void FileGroup::StartSync() {
    std::set<std::string> files;
    std::set<std::string> folders;
    for (const Fate &fate : fates_) {
        folders.insert(FolderOf(fate.front().temporary));
        for (const File &file : fate) {
            // The set stops growing at 65 names, one more than the limit, which is enough to
            // choose `syncfs` below.
            if (files.size() <= MostSingleSyncs) {
                files.insert(file.temporary);
            }
        }
    }
    // The task has copies of the names, so the group may be emptied or destroyed while it runs.
    std::packaged_task<int()> task([files, folders] {
        return files.size() <= MostSingleSyncs ? SyncEach(files, ::fsync) : SyncEach(folders, ::syncfs);
    });
    syncError_ = task.get_future();
    RunInBackground(std::move(task));
}

bool FileGroup::Sync(std::chrono::milliseconds patience) {
    if (!syncError_.valid()) {
        StartSync();
    }
    return syncError_.wait_for(patience) == std::future_status::ready;
}

std::vector<std::string> FileGroup::Commit() {
    // With no patience this only starts a sync that hasn't been started yet; `get` then waits for
    // as long as it takes.
    Sync({});
    const int syncError = syncError_.get();
    std::vector<std::string> errors;
    std::set<std::string> folders;
    for (const Fate &fate : fates_) {
        // After a failed sync nothing is renamed, since a power cut could then leave a file's
        // final name without its contents.
        std::string error = syncError == 0 ? Replace(fate) : fate.front().path + ": " + SystemErrorText(syncError);
        if (!error.empty()) {
            errors.push_back(std::move(error));
        }
        folders.insert(FolderOf(fate.front().target));
    }
    // This has to follow the replacing: after an exchange the temporary name holds the old file,
    // which is removed here together with the new files that didn't get their places.
    Discard();
    for (const std::string &folder : folders) {
        Utils::SyncFolder(folder);
    }
    return errors;
}

/// An old file changes names with its successor, so that it can come back when a later one fails.
std::string FileGroup::Replace(const Fate &files) {
    std::vector<const File *> exchanged;
    std::vector<const File *> added;
    for (const File &file : files) {
        struct stat old {};
        // `lstat` looks at the name itself, so a symbolic link isn't a regular file here and is
        // replaced by the rename.
        const bool exists = ::lstat(file.target.c_str(), &old) == 0;
        if (exists && S_ISREG(old.st_mode) && Exchange(file.temporary, file.target)) {
            exchanged.push_back(&file);
        } else if (::rename(file.temporary.c_str(), file.target.c_str()) != 0) {
            // The text is made before the undoing, whose calls may change `errno`.
            const std::string error = file.path + ": " + SystemErrorText(errno);
            for (const File *const done : exchanged) {
                Exchange(done->temporary, done->target);
            }
            // These had no predecessor, so undoing them means removing them.
            for (const File *const done : added) {
                ::unlink(done->target.c_str());
            }
            return error;
        } else if (!exists) {
            added.push_back(&file);
        }
    }
    return {};
}

void FileGroup::Discard() {
    syncError_ = {};
    std::vector<std::string> names;
    for (Fate &fate : std::exchange(fates_, {})) {
        for (File &file : fate) {
            names.push_back(std::move(file.temporary));
        }
    }
    // Counted before the names are moved into the task.
    const bool areMany = names.size() > MostRemovedAtOnce;
    std::packaged_task<int()> remove([names = std::move(names)] {
        for (const std::string &name : names) {
            ::unlink(name.c_str());
        }
        return 0;
    });
    areMany ? RunInBackground(std::move(remove)) : remove();
}

} // namespace App
