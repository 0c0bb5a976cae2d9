/*
 * Keeps one set for the whole process, of pairs of a database's path and a file's name; each call
 * holds the mutex while it uses the set.
 */
#include "qc/run/unchecked_rows.h"

#include "foundation/files/paths.h"

#include <mutex>
#include <set>
#include <utility>

namespace Domain::UncheckedRows {

namespace {

using Key = std::pair<std::string, std::string>;

std::mutex mutex;
std::set<Key> rows;

Key KeyOf(const std::string &databaseFolder, const std::string &file) {
    // The database is part of the key, so that one file can be known to one project and not to
    // another.
    return {Utils::ExpandFullPath(Utils::CombinePath(databaseFolder, "qc.db")), file};
}

} // namespace

void Remember(const std::string &databaseFolder, const std::string &file) {
    const std::lock_guard lock(mutex);
    rows.insert(KeyOf(databaseFolder, file));
}

void Forget(const std::string &databaseFolder, const std::string &file) {
    const std::lock_guard lock(mutex);
    rows.erase(KeyOf(databaseFolder, file));
}

bool Contains(const std::string &databaseFolder, const std::string &file) {
    const std::lock_guard lock(mutex);
    return rows.contains(KeyOf(databaseFolder, file));
}

} // namespace Domain::UncheckedRows
