#include "foundation/sqlite/sqlite_batch_insert.h"
#include "qc/store/db/owners.h"
#include "qc/store/db/qc_filters.h"
#include "qc/store/db/qc_line_attributes_db.h"
#include "qc/store/db/unfinished_db.h"
#include "qc/store/qc_results.h"

#include <cmath>
#include <map>

namespace Domain {

namespace {

/// Positions and values follow their nodes and shots.
void DeleteAttributeRows(DB::QCLineAttributesDB &database, int lineId) {
    const DB::ValFilter ofLine("p1_file_id", lineId);
    DB::Delete(database.nodeDao, ofLine);
    DB::Delete(database.shotDao, ofLine);
}

/// Returns their ids by `idx`.
std::map<int, int> StoreAttributes(DB::QCLineAttributesDB &database,
                                   const std::vector<QCProcessLineAttribute> &attributes) {
    std::map<int, int> ids;
    for (QCProcessLineAttribute attribute : attributes) {
        if (const auto stored = DB::ReadFirst(database.attributeDao, DB::ValFilter("name", attribute.name))) {
            attribute.id = stored->id;
            DB::Update(database.attributeDao, attribute);
        } else {
            attribute.id = DB::Insert(database.attributeDao, attribute);
        }
        ids[attribute.idx] = attribute.id;
    }
    return ids;
}

void StorePoints(DB::QCLineAttributesDB &database, const QCProcessLineAttributeNode &node,
                 const std::vector<QCLineAttributeRows::Point> &points, const std::map<int, int> &attributeIds) {
    const int nodeId = DB::Insert(database.nodeDao, node);
    DB::BatchInsert<int, int, double> values(*database.Connection(), "attribute_val (attr_id, node_pos_id, val)");
    for (const QCLineAttributeRows::Point &point : points) {
        int positionId = 0;
        for (const auto &[attributeIdx, value] : point.values) {
            const auto attribute = attributeIds.find(attributeIdx);
            if (attribute == attributeIds.end() || IsNoValue(value) || !std::isfinite(value)) {
                continue;
            }
            if (positionId == 0) {
                QCProcessLineAttributeShot shot = point.shot;
                shot.p1_file_id = node.p1_file_id;
                positionId =
                    DB::Insert(database.nodePosDao, {0, nodeId, DB::Insert(database.shotDao, shot), point.E, point.N});
            }
            values.Add(attribute->second, positionId, value);
        }
    }
    values.Finish();
}

} // namespace

bool QCResults::SaveLineDB(const P1FileDetails &file, QCLineRows rows) {
    const std::string path = LineDBPath(file);
    return Try("write", path, [&] {
        const int lineId = StoredId(file);
        for (QCProcessLineNode &node : rows.nodes) {
            node.p1_file_id = lineId;
        }
        DB::UnfinishedDB unfinished(path, DB::UnfinishedDB::SmallPages);
        {
            const auto database = DB::Open<DB::QCLineDB>(unfinished.Name());
            DB::UnfinishedDB::MakeQuick(*database->Connection());
            DB::Transaction transaction(*database->Connection());
            DB::ReplaceAll(database->shotDao, rows.shots);
            DB::ReplaceAll(database->nodeDao, rows.nodes);
            DB::ReplaceAll(database->nodePosDao, rows.positions);
            transaction.Commit();
        }
        unfinished.Sync();
        unfinished.PutInPlace();
    });
}

template <class Row, class Read>
bool QCResults::ReadFromLineDB(const P1FileDetails &file, std::vector<Row> &rows, Read read) {
    const std::string path = LineDBPath(file);
    rows.clear();
    Try("read", path, [&] {
        if (const auto database = DB::OpenOwnToRead<DB::QCLineDB>(path, StoredId(file))) {
            rows = read(*database);
        }
    });
    return !rows.empty();
}

bool QCResults::ReadLineShots(const P1FileDetails &file, std::vector<QCProcessLineShot> &shots) {
    return ReadFromLineDB(file, shots, [](DB::QCLineDB &database) { return DB::ReadAll(database.shotDao); });
}

bool QCResults::ReadLineNodes(const P1FileDetails &file, std::vector<QCProcessLineNode> &nodes) {
    return ReadFromLineDB(file, nodes, [](DB::QCLineDB &database) { return DB::ReadAll(database.nodeDao); });
}

bool QCResults::ReadNodePositions(const P1FileDetails &file, const QCProcessLineNode &node,
                                  std::vector<QCProcessLineNodePos> &positions) {
    return ReadFromLineDB(file, positions, [&](DB::QCLineDB &database) {
        return DB::ReadAll(database.nodePosDao, DB::SQLiteDBFilter("where node_id = ? order by sp", {node.id}));
    });
}

bool QCResults::SaveLineAttributes(const P1FileDetails &file, const QCLineAttributeRows &rows) {
    return Try("write", LineAttributesDBPath(), [&] {
        const int lineId = StoredId(file);
        const auto database = DB::Open<DB::QCLineAttributesDB>(LineAttributesDBPath());
        DB::Transaction transaction(*database->Connection());
        DeleteAttributeRows(*database, lineId);
        const std::map<int, int> attributeIds = StoreAttributes(*database, rows.attributes);
        if (std::optional<QCProcessLineAttributeNode> node = rows.node) {
            node->p1_file_id = lineId;
            StorePoints(*database, *node, rows.points, attributeIds);
        }
        transaction.Commit();
    });
}

bool QCResults::DeleteLineAttributes(const P1FileDetails &file) {
    return Try("write", LineAttributesDBPath(), [&] {
        if (DB::DatabaseExists(LineAttributesDBPath())) {
            const int lineId = StoredId(file);
            const auto database = DB::Open<DB::QCLineAttributesDB>(LineAttributesDBPath());
            DB::Transaction transaction(*database->Connection());
            DeleteAttributeRows(*database, lineId);
            transaction.Commit();
        }
    });
}

template <class Row, class Read> bool QCResults::ReadFromAttributesDB(std::vector<Row> &rows, Read read) {
    rows.clear();
    Try("read", LineAttributesDBPath(), [&] {
        if (const auto database = DB::OpenToRead<DB::QCLineAttributesDB>(LineAttributesDBPath())) {
            rows = read(*database);
        }
    });
    return !rows.empty();
}

bool QCResults::ReadLineAttributes(std::vector<QCProcessLineAttribute> &attributes) {
    return ReadFromAttributesDB(attributes, [](DB::QCLineAttributesDB &database) {
        return DB::ReadAll(database.attributeDao, DB::OrderFilter("idx"));
    });
}

bool QCResults::ReadLineNodePositions(const P1FileDetails &file, NodeType nodeType,
                                      std::vector<QCProcessLineAttributeReadNodePos> &positions) {
    return ReadFromAttributesDB(positions, [&](DB::QCLineAttributesDB &database) {
        return DB::ReadAll(database.readNodePosDao, DB::LineAttributeNodePosReadFilter(StoredId(file), nodeType));
    });
}

bool QCResults::ReadLineAttributeValues(const P1FileDetails &file, int attributeId,
                                        std::vector<QCProcessLineAttributeReadValue> &values) {
    return ReadFromAttributesDB(values, [&](DB::QCLineAttributesDB &database) {
        return DB::ReadAll(database.readValueDao, DB::LineAttributeValueReadFilter(StoredId(file), attributeId));
    });
}

bool QCResults::OptimiseLineAttributesDB() {
    return Try("write", LineAttributesDBPath(),
               [&] { DB::Open<DB::QCLineAttributesDB>(LineAttributesDBPath())->Optimise(); });
}

bool QCResults::ClearLineAttributesDB() {
    return Try("clear", LineAttributesDBPath(), [&] {
        if (DB::DatabaseExists(LineAttributesDBPath())) {
            DB::RenameDatabase(LineAttributesDBPath(), PathInFolder("qc_line_attributes.bak.db"));
        }
    });
}

} // namespace Domain
