#pragma once

#include <chrono>
#include <future>
#include <mutex>
#include <string>
#include <vector>

namespace App {

class SafeFile;

/// Many files that are written beside their places, synced together and then renamed: thousands of single commits would
/// take minutes. They wait closed, under the names of `unfinished_files.h`. What isn't committed is removed, as are the
/// old files; many hundreds of them go in the background.
///
///     group.Add({&shapes, &table});           // from any thread
///     while (!group.Sync(100ms)) { ... }      // for a caller that mustn't block
///     errors = group.Commit();
class FileGroup {
  public:
    FileGroup() = default;
    ~FileGroup() { Discard(); }

    /// Takes over complete files that share one fate: all of them replace their old ones, or none. After a false, one
    /// of them has the `ErrorText`.
    bool Add(const std::vector<SafeFile *> &files);
    /// Has the files brought to the disk; false when that isn't over within the time. Add no more afterwards.
    bool Sync(std::chrono::milliseconds patience);
    /// Syncs, renames and leaves the group empty. Returns path and reason of what has failed.
    std::vector<std::string> Commit();
    void Discard();

  private:
    struct File {
        std::string path; ///< as the user knows it
        std::string target;
        std::string temporary;
    };
    using Fate = std::vector<File>;

    void StartSync();
    static std::string Replace(const Fate &files);

    std::mutex mutex_; ///< of `Add`
    std::vector<Fate> fates_;
    std::future<int> syncError_;
};

} // namespace App
