#pragma once

#include "qc/store/db/versioned_db.h"
#include "qc/store/qc_line_records.h"

namespace DB {

/// "qc_line_attributes.db" of a project: the tracks of all lines, with the values by which the map colours them.
class QCLineAttributesDB : public VersionedDB {
  public:
    QCLineAttributesDB(const std::string &path, OpenMode mode);

    /// Refreshes the statistics of SQLite's planner from a sample. Raises.
    void Optimise();

    EntityDao<Domain::QCProcessLineAttribute> *attributeDao = nullptr;
    EntityDao<Domain::QCProcessLineAttributeNode> *nodeDao = nullptr;
    EntityDao<Domain::QCProcessLineAttributeShot> *shotDao = nullptr;
    EntityDao<Domain::QCProcessLineAttributeNodePos> *nodePosDao = nullptr;
    EntityDao<Domain::QCProcessLineAttributeValue> *attributeValueDao = nullptr;
    EntityJoinDao<Domain::QCProcessLineAttributeReadNodePos> *readNodePosDao = nullptr;
    EntityJoinDao<Domain::QCProcessLineAttributeReadValue> *readValueDao = nullptr;
};

} // namespace DB
