#include "qc/store/db/db_access.h"

#include "foundation/files/file_handles.h"
#include "foundation/files/paths.h"
#include "foundation/text/string_utils.h"

#include <filesystem>

namespace DB {

namespace {

namespace fs = std::filesystem;

constexpr const char *JournalEndings[] = {"-journal", "-wal", "-shm"};

} // namespace

bool DatabaseExists(const std::string &path) { return !path.empty() && fs::exists(Utils::NativePath(path)); }

/// The file goes first: without its journal it might be damaged.
void RemoveDatabase(const std::string &path) {
    const std::string file = Utils::NativePath(path);
    fs::remove(file);
    for (const char *ending : JournalEndings) {
        fs::remove(file + ending);
    }
}

void RenameDatabase(const std::string &from, const std::string &to) {
    const std::string source = Utils::NativePath(from);
    const std::string target = Utils::NativePath(to);
    for (const char *ending : JournalEndings) {
        if (fs::exists(target + ending)) {
            RemoveDatabase(to); // SQLite would play the old journal into the new file
        }
    }
    fs::rename(source, target);
    for (const char *ending : JournalEndings) {
        if (fs::exists(source + ending)) {
            fs::rename(source + ending, target + ending);
        }
    }
    Utils::SyncFolder(fs::path(target).parent_path());
}

bool HasTables(SQLiteDB &database) {
    return database.Connection()->ExecuteScalar("select exists (select 1 from sqlite_master)") != 0;
}

std::string CurrentFailureText(const char *action, const std::string &path) {
    std::string reason;
    try {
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
