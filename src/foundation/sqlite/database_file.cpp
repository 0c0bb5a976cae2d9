#include "foundation/sqlite/database_file.h"

#include "foundation/files/paths.h"
#include "foundation/files/safe_file.h"
#include "foundation/text/string_utils.h"

#include <filesystem>
#include <fstream>

#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

namespace DB {

namespace {

constexpr int LongestWait = 60000; // milliseconds, for those who are writing

/// SQLite can only refuse links in the whole path, where a folder may well be one.
std::string WithoutLinksAbove(const std::filesystem::path &file) {
    std::error_code missing;
    const auto folder = std::filesystem::canonical(file.parent_path(), missing);
    return missing ? file : folder / file.filename();
}

/// A database, or a journal beside it, in one look.
struct FileState {
    bool isLink = false;
    bool areSeveral = false; ///< what is written to a file of several names arrives under all of them
    bool isEmpty = false;    ///< or there is none

    /// Raises for a pipe, since opening it would hold up the program.
    explicit FileState(const std::string &path) {
        struct stat file {};
        const bool exists = ::lstat(path.c_str(), &file) == 0;
        isEmpty = !exists || file.st_size == 0;
        isLink = S_ISLNK(file.st_mode);
        areSeveral = S_ISREG(file.st_mode) && file.st_nlink > 1;
        if (exists && !isLink && !S_ISREG(file.st_mode) && !S_ISDIR(file.st_mode)) {
            throw SQLiteException(Utils::Quoted(path) + " is no ordinary file");
        }
    }
};

[[noreturn]] void RefuseLink(const std::string &path) {
    throw SQLiteException(Utils::Quoted(path) +
                          " is a link to another file, and isn't written. Put a copy in its place");
}

/// A change to several databases at once has a journal of its own. Theirs end with its name, and after an interruption
/// SQLite removes the file of that name, whatever it is.
bool NamesOtherJournal(const std::string &journal) {
    constexpr std::string_view mark = "\xd9\xd5\x05\xf9\x20\xa1\x63\xd7";
    std::ifstream file(journal, std::ios::binary);
    char end[mark.size()] = {};
    return file.seekg(-static_cast<std::streamoff>(mark.size()), std::ios::end) && file.read(end, mark.size()) &&
           std::string_view(end, mark.size()) == mark;
}

Connection Open(const std::string &file, int flags) {
    sqlite3 *handle = nullptr;
    const int result = sqlite3_open_v2(file.c_str(), &handle, flags | SQLITE_OPEN_NOFOLLOW, nullptr);
    Connection connection(handle);
    if (result != SQLITE_OK) {
        throw SQLiteException("Unable to open database file " + Utils::Quoted(file), handle);
    }
    sqlite3_busy_timeout(handle, LongestWait);
    return connection;
}

/// An interrupted change would be taken back in the shared file.
bool WasInterrupted(const std::string &file) {
    const Connection reader = Open(file, SQLITE_OPEN_READONLY);
    sqlite3_exec(reader.get(), "pragma schema_version", nullptr, nullptr, nullptr);
    const int error = sqlite3_extended_errcode(reader.get());
    return error == SQLITE_READONLY_ROLLBACK || error == SQLITE_READONLY_RECOVERY;
}

/// Nobody else writes meanwhile, and who has the old file open can't do so afterwards: SQLite refuses it. The bytes
/// come through SQLite, too, since closing the file elsewhere would end the locks that this program holds on it.
void GiveOwnCopy(const std::string &file) {
    const Connection shared = Open(file, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
    if (WasInterrupted(file)) {
        RefuseLink(file);
    }
    if (sqlite3_exec(shared.get(), "begin immediate", nullptr, nullptr, nullptr) != SQLITE_OK) {
        throw SQLiteException("Unable to copy " + Utils::Quoted(file), shared.get());
    }
    const std::string journal = file + "-journal"; // some stay when they are done with
    if (const FileState state(journal); state.areSeveral && state.isEmpty) {
        ::unlink(journal.c_str());
    }
    if (!FileState(file).areSeveral) { // another program was quicker
        return;
    }
    std::string error;
    if (!App::SafeFile::WriteAll(file, BytesOf(shared.get()), &error)) {
        throw SQLiteException(error);
    }
}

} // namespace

std::string BytesOf(sqlite3 *connection) {
    sqlite3_int64 size = 0;
    const std::unique_ptr<unsigned char, decltype(&sqlite3_free)> bytes(sqlite3_serialize(connection, "main", &size, 0),
                                                                        &sqlite3_free);
    if (!bytes && size > 0) {
        throw SQLiteException("no memory for a copy of the database");
    }
    return {reinterpret_cast<const char *>(bytes.get()), static_cast<std::size_t>(size)};
}

std::string PrepareFile(const std::string &path, OpenMode mode, Links links) {
    if (path == ":memory:") {
        return path;
    }
    // Absolute, since SQLite takes a name such as "file:x" for something else.
    std::string file = std::filesystem::absolute(Utils::ExistingPath(path));
    FileState database(file);
    // What is only read may be a link; SQLite then uses the journals beside the file that it leads to.
    if (database.isLink && (mode == OpenMode::ReadOnly || links == Links::Follow)) {
        file = Utils::FollowLinks(file);
        database = FileState(file);
    }
    if (mode == OpenMode::ReadWrite) {
        file = WithoutLinksAbove(file);
    }
    // SQLite writes into the journals even when it only reads, but not into an empty one.
    const FileState journal(file + "-journal");
    for (const char *const ending : {"-wal", "-shm"}) {
        if (const FileState state(file + ending); state.isLink || state.areSeveral) {
            RefuseLink(file + ending);
        }
    }
    if (journal.isLink || (journal.areSeveral && !journal.isEmpty)) {
        RefuseLink(file + "-journal");
    }
    if (!journal.isEmpty && NamesOtherJournal(file + "-journal")) {
        throw SQLiteException("The journal of " + Utils::Quoted(file) + " names another file");
    }
    if (mode == OpenMode::ReadWrite) {
        if (database.isLink && links == Links::Refuse) {
            RefuseLink(file);
        }
        if (links == Links::Refuse && (database.areSeveral || journal.areSeveral)) {
            GiveOwnCopy(file);
        }
    }
    return file;
}

} // namespace DB
