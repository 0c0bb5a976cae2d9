/*
 * Keeps, moves and removes database files, and turns failures into text. `KeepOpen` objects of one
 * thread share a map of connections, to which a thread-local weak pointer leads; `Open` asks it
 * through `FindKept` and fills it through `Keep`. Removing and renaming take their paths out of it
 * first, or a later `Open` would get a connection to the old file.
 */
#include "qc/store/db/db_access.h"

#include "foundation/files/file_handles.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"

#include <filesystem>
#include <map>
#include <thread>
#include <utility>

#include <fcntl.h>
#include <unistd.h>

namespace DB {

namespace {

namespace fs = std::filesystem;

constexpr const char *JournalEndings[] = {"-journal", "-wal", "-shm"};

/// The system takes seconds to free the gigabytes of a line, and does so when their last handle closes. While this one
/// lives, removing a large file only takes its name; a thread of its own waits for the rest.
class FreeInBackground {
  public:
    explicit FreeInBackground(const std::string &file) {
        constexpr std::uintmax_t large = 100 << 20;
        std::error_code error;
        // After a failure `file_size` gives the highest number there is, which would pass for a
        // large file, so the error is checked as well.
        if (fs::file_size(file, error) > large && !error) {
            handle_ = ::open(file.c_str(), O_PATH | O_CLOEXEC);
        }
    }
    ~FreeInBackground() {
        try {
            if (handle_ >= 0) {
                // The thread is detached, so the caller goes on at once. If none can be started,
                // the constructor raises, and the handle is closed right here, as nothing may
                // leave a destructor.
                std::thread(::close, handle_).detach();
            }
        } catch (const std::system_error &) {
            ::close(handle_);
        }
    }
    FreeInBackground(const FreeInBackground &) = delete;
    FreeInBackground &operator=(const FreeInBackground &) = delete;

  private:
    int handle_ = -1;
};

} // namespace

struct KeptDatabases {
    std::map<std::pair<std::string, OpenMode>, std::shared_ptr<SQLiteDB>> byPath;
};

namespace {

thread_local std::weak_ptr<KeptDatabases> keptOfThread;

/// Of a file that is about to go, or to become another one.
void LetGo(const std::string &path) {
    // Only this thread's map gives up its share: a caller who still holds the pointer, or another
    // thread's map, keeps its connection open.
    if (const auto kept = keptOfThread.lock()) {
        kept->byPath.erase({path, OpenMode::ReadOnly});
        kept->byPath.erase({path, OpenMode::ReadWrite});
    }
}

} // namespace

KeepOpen::KeepOpen() : databases_(keptOfThread.lock()) {
    // Within an outer `KeepOpen` the map is there already and both own it. It goes with the last
    // of them.
    if (!databases_) {
        keptOfThread = databases_ = std::make_shared<KeptDatabases>();
    }
}

std::shared_ptr<SQLiteDB> FindKept(const std::string &path, OpenMode mode) {
    const auto kept = keptOfThread.lock();
    if (!kept) {
        return nullptr;
    }
    // Asked for `ReadWrite` when only a `ReadOnly` one is kept, both searches fail, and `Open`
    // makes a second connection.
    if (const auto toWrite = kept->byPath.find({path, OpenMode::ReadWrite}); toWrite != kept->byPath.end()) {
        return toWrite->second;
    }
    const auto database = kept->byPath.find({path, mode});
    return database != kept->byPath.end() ? database->second : nullptr;
}

void Keep(const std::shared_ptr<SQLiteDB> &database, OpenMode mode) {
    const auto kept = keptOfThread.lock();
    if (kept && mode != OpenMode::Unfinished) {
        kept->byPath[{database->GetPath(), mode}] = database;
    }
}

bool DatabaseExists(const std::string &path) { return !path.empty() && fs::exists(Utils::NativePath(path)); }

/// The file goes first: without its journal it might be damaged.
void RemoveDatabase(const std::string &path) {
    LetGo(path);
    const std::string file = Utils::NativePath(path);
    // It must have its handle before the file is removed, and lets go of it at the end of the
    // function.
    const FreeInBackground room(file);
    fs::remove(file);
    for (const char *ending : JournalEndings) {
        fs::remove(file + ending);
    }
}

void RenameDatabase(const std::string &from, const std::string &to, OpenMode writtenAs) {
    LetGo(from);
    LetGo(to);
    const std::string source = Utils::NativePath(from);
    const std::string target = Utils::NativePath(to);
    for (const char *ending : JournalEndings) {
        if (fs::exists(target + ending)) {
            RemoveDatabase(to); // SQLite would play the old journal into the new file
        }
    }
    fs::rename(source, target);
    for (const char *ending : JournalEndings) {
        if (writtenAs != OpenMode::Unfinished && fs::exists(source + ending)) {
            fs::rename(source + ending, target + ending);
        }
    }
    // A rename is sure to outlast a power cut only when the folder has reached the disk, too.
    Utils::SyncFolder(fs::path(target).parent_path());
}

bool HasTables(SQLiteDB &database) {
    return database.Connection()->ExecuteScalar("select exists (select 1 from sqlite_master)") != 0;
}

bool HasTable(SQLiteDB &database, const std::string &name) {
    return database.Connection()->ExecuteScalar("select count(*) from sqlite_master where name = '" + name + "'") != 0;
}

std::string CurrentFailureText(const char *action, const std::string &path) {
    std::string reason;
    try {
        // Throws the current exception again to sort it by type. With none in flight, `throw;`
        // would end the program.
        throw;
    } catch (const SQLiteException &error) {
        reason = error.Reason;
    } catch (const std::system_error &error) {
        reason = error.code().message();
    } catch (...) {
        reason = App::CurrentExceptionText();
    }
    return "Unable to " + std::string(action) + ' ' + Utils::Quoted(path) + ": " + reason;
}

void Delete(SQLiteDBDao *dao, const SQLiteDBFilter &filter) {
    if (!dao->DeleteWhere(filter)) {
        dao->RaiseIfFailed();
    }
}

} // namespace DB
