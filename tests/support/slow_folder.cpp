// A folder as on a slow server: every call that names a file below it takes 2 ms longer. Tests link this library and
// make a `SlowFolder`. To try a program by hand:
//     LD_PRELOAD=build/release/tests/libslow_folder.so SLOW_FOLDER=/path/of/the/folder build/release/bin/tarvomi
#include "tests/support/slow_folder.h"

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <cstring>

#include <dirent.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

// One prefix for the whole process, atomic because other threads may open files while a test
// changes it. Null, as getenv returns for an unset variable, means that nothing is slowed.
std::atomic<const char *> slowFolder = std::getenv("SLOW_FOLDER");
std::atomic<int> delay = SlowFolder::MillisecondsPerAccess;
// Counted per thread and never reset, so that `LongestStop` can take differences for its own
// thread. It needs the count because sleeping uses no CPU time, which is what its clock measures.
thread_local int accesses = 0;

void Access(const char *path) {
    // Loaded once, so that the check for null and the comparison see the same pointer even if the
    // destructor clears it in between.
    const char *const folder = slowFolder;
    // Compares the text of the path as it was passed. With /tmp/a as the folder, /tmp/a/b matches
    // and so does /tmp/ab, but a relative path to the same file doesn't.
    if (folder && path && std::strncmp(path, folder, std::strlen(folder)) == 0) {
        ++accesses;
        ::usleep(static_cast<useconds_t>(delay) * 1000);
    }
}

} // namespace

SlowFolder::SlowFolder(std::string path, int milliseconds) : path_(std::move(path)) {
    // The delay comes first, so that no access meets the new folder with the old delay. The
    // pointer then leads into `path_`, which therefore has to live as long as it is set.
    delay = milliseconds;
    slowFolder = path_.c_str();
}
// Turns the slowness off altogether, whatever was set before. So only one object should live at a
// time.
SlowFolder::~SlowFolder() { slowFolder = nullptr; }
int SlowFolder::AccessesOfThread() { return accesses; }

// The label gives a function the name of the system's, which it calls in turn.
#define SLOW(Result, name, parameters, path, arguments)                                                                \
    extern "C" Result Slow_##name parameters asm(#name);                                                               \
    Result Slow_##name parameters {                                                                                    \
        static const auto original = reinterpret_cast<decltype(&Slow_##name)>(::dlsym(RTLD_NEXT, #name));              \
        Access(path);                                                                                                  \
        return original arguments;                                                                                     \
    }

// The system's open is variadic, and the mode is handed on here whatever it holds, since the
// system looks at it only when the flags ask for a new file. Each function looks up its original
// at its first call. Where two paths are passed, one decides: the old name for rename, the new one
// for linkat.
SLOW(int, open, (const char *path, int flags, mode_t mode), path, (path, flags, mode))
SLOW(int, open64, (const char *path, int flags, mode_t mode), path, (path, flags, mode))
SLOW(int, openat, (int folder, const char *path, int flags, mode_t mode), path, (folder, path, flags, mode))
SLOW(int, openat64, (int folder, const char *path, int flags, mode_t mode), path, (folder, path, flags, mode))
SLOW(FILE *, fopen, (const char *path, const char *mode), path, (path, mode))
SLOW(FILE *, fopen64, (const char *path, const char *mode), path, (path, mode))
SLOW(DIR *, opendir, (const char *path), path, (path))
SLOW(int, stat, (const char *path, struct stat *file), path, (path, file))
SLOW(int, stat64, (const char *path, struct stat64 *file), path, (path, file))
SLOW(int, lstat, (const char *path, struct stat *file), path, (path, file))
SLOW(int, lstat64, (const char *path, struct stat64 *file), path, (path, file))
SLOW(int, fstatat, (int folder, const char *path, struct stat *file, int flags), path, (folder, path, file, flags))
SLOW(int, fstatat64, (int folder, const char *path, struct stat64 *file, int flags), path, (folder, path, file, flags))
SLOW(int, statx, (int folder, const char *path, int flags, unsigned mask, struct statx *file), path,
     (folder, path, flags, mask, file))
SLOW(int, access, (const char *path, int mode), path, (path, mode))
SLOW(int, faccessat, (int folder, const char *path, int mode, int flags), path, (folder, path, mode, flags))
SLOW(ssize_t, readlink, (const char *path, char *target, size_t size), path, (path, target, size))
SLOW(char *, realpath, (const char *path, char *resolved), path, (path, resolved))
SLOW(int, mkdir, (const char *path, mode_t mode), path, (path, mode))
SLOW(int, rename, (const char *path, const char *target), path, (path, target))
SLOW(int, unlink, (const char *path), path, (path))
SLOW(int, linkat, (int from, const char *path, int to, const char *target, int flags), target,
     (from, path, to, target, flags))
