#pragma once

#include <string>
#include <string_view>

namespace DB {
class SQLite;
}

/// Brings the tables of a writable database to data model 11.
namespace Domain::EPSG {

/// Creates what is missing and converts the tables of older data models, in one transaction: a power cut leaves the old
/// file. One of data model 9 is copied first. Raises when it can't be done.
void BringToCurrentModel(DB::SQLite &database);

/// Where the copy goes; a number follows when that exists.
std::string V9BackupPath(const std::string &databasePath);

bool HasTable(DB::SQLite &database, std::string_view name);
bool HasEntityTables(DB::SQLite &database);

} // namespace Domain::EPSG
