#include "foundation/files/unfinished_files.h"

#include "foundation/files/file_utils.h"
#include "foundation/text/string_utils.h"

#include <atomic>
#include <cerrno>
#include <charconv>
#include <csignal>
#include <cstdint>
#include <mutex>
#include <random>
#include <set>
#include <string_view>

#include <fcntl.h>
#include <unistd.h>
#include <zlib.h>

namespace App {

namespace {

namespace fs = std::filesystem;

/// A "machine" is where a process number has its meaning. Cloned systems share their id, and containers may share the
/// host's name as well, so all three count.
std::string DescribeMachine() {
    std::string id;
    Utils::ReadWholeFile("/etc/machine-id", id);
    char host[256] = {};
    ::gethostname(host, sizeof host - 1);
    std::error_code unknown;
    return id + host + fs::read_symlink("/proc/self/ns/pid", unknown).string();
}

/// "unfinished-MACHINE-". Names don't hold that of the final file: folders are searched for survey files by parts of
/// their names.
const std::string &NameStart() {
    static const std::string start = [] {
        const std::string machine = DescribeMachine();
        return Utils::StrFormat("unfinished-%08lx-",
                                crc32_z(0, reinterpret_cast<const Bytef *>(machine.data()), machine.size()));
    }();
    return start;
}

bool IsLeftover(std::string_view name) {
    if (!name.starts_with(NameStart())) {
        return false;
    }
    name.remove_prefix(NameStart().size());
    pid_t process = 0;
    std::from_chars(name.data(), name.data() + name.size(), process);
    return process > 0 && name.find(".tmp") != std::string_view::npos && ::kill(process, 0) != 0 && errno == ESRCH;
}

void ClearAwayLeftoversOnce(const fs::path &folder) {
    static std::mutex mutex;
    static std::set<std::string> cleared;
    std::unique_lock lock(mutex);
    const bool isFirst = cleared.insert(folder.string()).second;
    lock.unlock();
    if (isFirst) {
        ClearAwayLeftovers(folder);
    }
}

/// The only way to a nameless file that needs no special rights.
std::string PathOfHandle(int handle) { return "/proc/self/fd/" + std::to_string(handle); }

} // namespace

std::string MakeUnfinishedName(const fs::path &folder) {
    ClearAwayLeftoversOnce(folder);
    // A dead process may have had this one's number: its files and journals must not be taken for new ones.
    static std::atomic<std::uint64_t> number{std::random_device()()};
    return folder / (NameStart() + std::to_string(::getpid()) + "-" + std::to_string(++number) + ".tmp");
}

void RemoveUnfinishedFile(const std::string &name) {
    for (const char *const ending : {"", "-journal", "-wal", "-shm"}) {
        ::unlink((name + ending).c_str());
    }
}

void ClearAwayLeftovers(const fs::path &folder) {
    std::error_code error;
    for (fs::directory_iterator entry(folder, error); !error && entry != fs::directory_iterator();
         entry.increment(error)) {
        if (IsLeftover(entry->path().filename().native())) {
            ::unlink(entry->path().c_str());
        }
    }
}

int OpenUnfinishedFile(const fs::path &folder, unsigned mode, std::string &name) {
    ClearAwayLeftoversOnce(folder);
    name.clear();
    if (const int handle = ::open(folder.c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, mode); handle >= 0) {
        if (::access(PathOfHandle(handle).c_str(), F_OK) == 0) {
            return handle;
        }
        ::close(handle); // it could never get a name
    }
    std::string candidate = MakeUnfinishedName(folder);
    const int handle = ::open(candidate.c_str(), O_CREAT | O_EXCL | O_RDWR | O_CLOEXEC, mode);
    if (handle >= 0) {
        name = std::move(candidate);
    }
    return handle;
}

std::string NameUnfinishedFile(int handle, const fs::path &folder) {
    std::string name = MakeUnfinishedName(folder);
    if (::linkat(AT_FDCWD, PathOfHandle(handle).c_str(), AT_FDCWD, name.c_str(), AT_SYMLINK_FOLLOW) != 0) {
        name.clear();
    }
    return name;
}

} // namespace App
