#include "qc/store/db/unfinished_db.h"

#include "foundation/files/paths.h"
#include "foundation/files/unfinished_files.h"
#include "qc/store/db/db_access.h"

#include <cerrno>
#include <system_error>
#include <utility>

#include <fcntl.h>
#include <unistd.h>

namespace DB {

namespace {

[[noreturn]] void RaiseSystemError() { throw std::system_error(errno, std::generic_category()); }

} // namespace

UnfinishedDB::UnfinishedDB(std::string finalPath, PageSize pageSize) : finalPath_(std::move(finalPath)) {
    if (finalPath_.empty()) {
        throw std::runtime_error("No DB path given");
    }
    const std::filesystem::path folder = Utils::NativePath(finalPath_).parent_path();
    std::filesystem::create_directories(folder);
    name_ = App::MakeUnfinishedName(folder);
    handle_ = ::open(name_.c_str(), O_CREAT | O_EXCL | O_RDWR | O_CLOEXEC, 0644);
    if (handle_ < 0) {
        RaiseSystemError();
    }
    if (pageSize == LargePages) { // fixed by the first write
        try {
            SQLite(name_, OpenMode::Unfinished)
                .ExecuteScript("pragma page_size = " + std::to_string(pageSize) + "; pragma user_version = 0;");
        } catch (...) {
            ::close(handle_);
            App::RemoveUnfinishedFile(name_);
            throw;
        }
    }
}

UnfinishedDB::~UnfinishedDB() {
    if (handle_ >= 0) {
        ::close(handle_);
    }
    try {
        if (!name_.empty()) {
            RemoveDatabase(name_);
        }
    } catch (const std::exception &) {
        // A later run clears it away.
    }
}

void UnfinishedDB::StartSync() {
    // The system tells of a failed write only once, so that must not be passed over here.
    if (::sync_file_range(handle_, 0, 0, SYNC_FILE_RANGE_WAIT_BEFORE | SYNC_FILE_RANGE_WRITE) != 0) {
        if (errno != ENOSYS && errno != EINVAL && errno != EPERM) {
            RaiseSystemError();
        }
        Sync();
    }
}

void UnfinishedDB::Sync() {
    if (::fsync(handle_) != 0) {
        RaiseSystemError();
    }
}

/// Closing a handle later would take away the locks that others in this program hold on the file by then.
void UnfinishedDB::PutInPlace() {
    if (::close(std::exchange(handle_, -1)) != 0) {
        RaiseSystemError();
    }
    RenameDatabase(name_, finalPath_, OpenMode::Unfinished);
    name_.clear();
}

} // namespace DB
