#include "qc/store/run_mark.h"

#include "foundation/files/paths.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Domain {

namespace {

/// Of its own: SQLite would lose its locks on a database that somebody else closes.
std::string LockFile(const std::string &databaseFolder) {
    return Utils::NativePath(Utils::CombinePath(databaseFolder, "qc_run.lock")).string();
}

int Open(const std::string &path, int flags) {
    return ::open(path.c_str(), flags | O_RDWR | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC, 0666);
}

/// The lock belongs to the handle, so that runs of one program count, too.
bool Lock(int file, short type, int command) {
    struct flock lock {};
    lock.l_type = type;
    return ::fcntl(file, command, &lock) == 0;
}

/// A run that ends may just be removing the file: a mark on that would be seen by nobody. Some servers count no names,
/// and must not hold up the run.
int OpenMarked(const std::string &path) {
    constexpr int MostAttempts = 100;
    for (int attempt = 1;; ++attempt) {
        const int file = Open(path, O_CREAT);
        struct stat state {};
        if (!Lock(file, F_RDLCK, F_OFD_SETLKW) || (::fstat(file, &state) == 0 && state.st_nlink > 0) ||
            attempt == MostAttempts) {
            return file;
        }
        ::close(file);
    }
}

bool IsLockedByOthers(int file) {
    struct flock obstacle {};
    obstacle.l_type = F_WRLCK;
    return ::fcntl(file, F_OFD_GETLK, &obstacle) == 0 && obstacle.l_type != F_UNLCK;
}

} // namespace

QCRunMark::QCRunMark(const std::string &databaseFolder)
    : path_(LockFile(databaseFolder)), followsAnother_(::access(path_.c_str(), F_OK) == 0), file_(OpenMarked(path_)) {}

QCRunMark::~QCRunMark() {
    if (Lock(file_, F_WRLCK, F_OFD_SETLK)) { // nobody else has one
        ::unlink(path_.c_str());
    }
    ::close(file_);
}

bool QCRunMark::IsSet(const std::string &databaseFolder) {
    const int file = Open(LockFile(databaseFolder), 0);
    const bool isSet = IsLockedByOthers(file);
    ::close(file);
    return isSet;
}

bool QCRunMark::HasCompany() const { return IsLockedByOthers(file_); }

} // namespace Domain
