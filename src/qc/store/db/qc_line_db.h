#pragma once

#include "qc/store/db/versioned_db.h"
#include "qc/store/qc_line_records.h"

namespace DB {

/// The shots of one line and the positions of its vessels, sources and floats: "L1001.p190.line.db".
class QCLineDB : public VersionedDB {
  public:
    QCLineDB(const std::string &path, OpenMode mode);

    EntityDao<Domain::QCProcessLineShot> *shotDao = nullptr;
    EntityDao<Domain::QCProcessLineNode> *nodeDao = nullptr;
    EntityDao<Domain::QCProcessLineNodePos> *nodePosDao = nullptr;
};

} // namespace DB
