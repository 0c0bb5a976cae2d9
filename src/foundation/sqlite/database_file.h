#pragma once

#include "foundation/sqlite/sqlite.h"

#include <string>

namespace DB {

/// The file that SQLite is to open for a database's path. A project's databases may come from anybody, and opening them
/// must change no other file: raises for pipes, links and journals that would. One that has a second name, as backups
/// made of hard links and disks of Windows give it, becomes a copy of its own before it is written.
std::string PrepareFile(const std::string &path, OpenMode mode, Links links);
/// What a file that holds the same database would hold.
std::string BytesOf(sqlite3 *connection);

} // namespace DB
