#pragma once

#include "qc/store/db/db_access.h"
#include "qc/store/db/qc_line_db.h"
#include "qc/store/db/qc_process_db.h"

#include <string>

/// Whose a line's database is: files of one name in several folders or archives share its name. Failures raise.
namespace DB {

/// The full path name of the survey file; empty for an emptied database.
inline std::string OwnerOf(QCProcessDB &database) {
    return ReadFirst(database.p1FileDao).value_or(Domain::QCProcessP1File()).extended_file_path;
}

/// The file's id in "qc.db"; 0 for a line without nodes, which any namesake may take for its own.
inline int OwnerOf(QCLineDB &database) {
    return ReadFirst(database.nodeDao).value_or(Domain::QCProcessLineNode()).p1_file_id;
}

inline bool IsOwnedBy(QCProcessDB &database, const std::string &fullPathName) {
    return OwnerOf(database) == fullPathName;
}

inline bool IsOwnedBy(QCLineDB &database, int fileId) {
    const int owner = OwnerOf(database);
    return owner == 0 || owner == fileId;
}

/// Null when there is none, or a namesake's.
template <class Database, class Owner>
std::unique_ptr<Database> OpenOwnToRead(const std::string &path, const Owner &owner) {
    auto database = OpenToRead<Database>(path);
    return database && IsOwnedBy(*database, owner) ? std::move(database) : nullptr;
}

} // namespace DB
