#pragma once

#include "qc/store/db/versioned_db.h"
#include "qc/store/qc_line_records.h"

namespace DB {

/// "qc_preplot.db" of a project: the planned lines.
class QCPreplotDB : public VersionedDB {
  public:
    QCPreplotDB(const std::string &path, OpenMode mode);

    EntityDao<Domain::QCPreplotLine> *lineDao = nullptr;
    EntityDao<Domain::QCPreplotPoint> *pointDao = nullptr;
};

} // namespace DB
