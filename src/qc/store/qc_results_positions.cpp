#include "foundation/sqlite/sqlite_batch_insert.h"
#include "qc/store/db/owners.h"
#include "qc/store/db/qc_filters.h"
#include "qc/store/db/qc_line_attributes_db.h"
#include "qc/store/db/unfinished_db.h"
#include "qc/store/qc_results.h"

#include <cmath>
#include <map>
#include <tuple>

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

void DeleteReplacedValues(DB::QCLineAttributesDB &database, int lineId, const QCLineAttributeRows &rows) {
    for (const QCProcessLineAttribute &attribute : DB::ReadAll(database.attributeDao)) {
        if (!rows.replaces || rows.replaces(attribute.idx)) {
            DB::Delete(database.attributeValueDao, DB::LineAttributeFilter(lineId, attribute.id));
        }
    }
}

/// The line's track, which the checks of several runs share: a point that is there already gets no second row.
class LineTrack {
  public:
    LineTrack(DB::QCLineAttributesDB &database, const QCProcessLineAttributeNode &vessel)
        : database_(database), lineId_(vessel.p1_file_id) {
        const auto stored = DB::ReadFirst(database.nodeDao, DB::ValFilter("p1_file_id", lineId_));
        nodeId_ = stored ? stored->id : DB::Insert(database.nodeDao, vessel);
        DB::ReadRows(*database.Connection(),
                     "select shot.sp, shot.day, shot.time, node_pos.id "
                     "from node_pos join shot on shot.id = node_pos.shot_id",
                     DB::ValFilter("node_pos.node_id", nodeId_), [this](const DB::SQLiteResult &row) {
                         positions_[{row.GetDouble(0), row.GetInt(1), row.GetDouble(2)}] = row.GetInt(3);
                         return true;
                     });
    }

    bool IsEmpty() const { return positions_.empty(); }

    int PositionOf(const QCLineAttributeRows::Point &point) {
        int &id = positions_[{point.shot.sp, point.shot.day, point.shot.time}];
        if (id == 0) {
            QCProcessLineAttributeShot shot = point.shot;
            shot.p1_file_id = lineId_;
            id = DB::Insert(database_.nodePosDao, {0, nodeId_, DB::Insert(database_.shotDao, shot), point.E, point.N});
        }
        return id;
    }

  private:
    DB::QCLineAttributesDB &database_;
    const int lineId_;
    int nodeId_ = 0;
    std::map<std::tuple<double, int, double>, int> positions_; ///< by SP, day and time
};

/// False when there are none.
bool StoreValues(DB::QCLineAttributesDB &database, LineTrack &track,
                 const std::vector<QCLineAttributeRows::Point> &points, const std::map<int, int> &attributeIds) {
    DB::BatchInsert<int, int, double> values(*database.Connection(), "attribute_val (attr_id, node_pos_id, val)");
    bool hasValues = false;
    for (const QCLineAttributeRows::Point &point : points) {
        for (const auto &[attributeIdx, value] : point.values) {
            const auto attribute = attributeIds.find(attributeIdx);
            if (attribute != attributeIds.end() && !IsNoValue(value) && std::isfinite(value)) {
                values.Add(attribute->second, track.PositionOf(point), value);
                hasValues = true;
            }
        }
    }
    values.Finish();
    return hasValues;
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
            const auto database = DB::Open<DB::QCLineDB>(unfinished.Name(), DB::OpenMode::Unfinished);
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
        if (const auto database = DB::OpenOwnToRead(path, StoredId(file))) {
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
        const std::map<int, int> attributeIds = StoreAttributes(*database, rows.attributes);
        DeleteReplacedValues(*database, lineId, rows);
        if (std::optional<QCProcessLineAttributeNode> vessel = rows.node) {
            vessel->p1_file_id = lineId;
            LineTrack track(*database, *vessel);
            if (!attributeIds.empty()) {
                if (StoreValues(*database, track, rows.points, attributeIds)) {
                    DB::Delete(database->shotDao, DB::ShotsWithoutValuesFilter(lineId));
                }
            } else if (track.IsEmpty()) {
                for (const QCLineAttributeRows::Point &point : rows.points) {
                    track.PositionOf(point);
                }
            }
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
        return DB::ReadAll(database.readNodePosDao, DB::LineAttributeNodePosReadFilter(StoredId(file), file, nodeType));
    });
}

bool QCResults::ReadLineAttributeValues(const P1FileDetails &file, int attributeId,
                                        std::vector<QCProcessLineAttributeReadValue> &values) {
    return ReadFromAttributesDB(values, [&](DB::QCLineAttributesDB &database) {
        return DB::ReadAll(database.readValueDao, DB::LineAttributeValueReadFilter(StoredId(file), file, attributeId));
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
