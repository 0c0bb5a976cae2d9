#pragma once

#include "qc/store/db/db_access.h"
#include "qc/store/db/qc_line_db.h"

/// Whose a line's database is: files of one name in several folders or archives share its name. Failures raise.
namespace DB {

/// By the file's id in "qc.db". A line without nodes has 0, and any namesake may take it for its own.
inline bool IsOwnedBy(QCLineDB &database, int fileId) {
    const int owner = ReadFirst(database.nodeDao).value_or(Domain::QCProcessLineNode()).p1_file_id;
    return owner == 0 || owner == fileId;
}

/// Null when there is none, or a namesake's.
inline std::shared_ptr<QCLineDB> OpenOwnToRead(const std::string &path, int fileId) {
    auto database = OpenToRead<QCLineDB>(path);
    return database && IsOwnedBy(*database, fileId) ? database : nullptr;
}

} // namespace DB
