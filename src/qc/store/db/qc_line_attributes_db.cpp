/*
 * Keeps the tracks of all lines in five tables and reads them back through two joins. A node and a
 * shot each carry the id of their line; a position ties one node to one shot, and a value ties one
 * attribute to one position. The constructor sets up the tables first and adds the joins only if
 * that went well. The filters of "qc_filters.h" supply the conditions and the order of the joins,
 * so they depend on the table and column names used here.
 */
#include "qc/store/db/qc_line_attributes_db.h"

namespace DB {

namespace {

using namespace Domain;

constexpr Column<QCProcessLineAttribute> AttributeColumns[] = {
    Col<&QCProcessLineAttribute::id>("id").RowId().With("primary key"),
    Col<&QCProcessLineAttribute::idx>("idx"),
    Col<&QCProcessLineAttribute::name>("name"),
};

// A node belongs to one line through p1_file_id. The filters for reading pick nodes by that and by
// node_type, so both must be filled in for a track to be found.
constexpr Column<QCProcessLineAttributeNode> NodeColumns[] = {
    Col<&QCProcessLineAttributeNode::id>("id").RowId(),
    Col<&QCProcessLineAttributeNode::p1_file_id>("p1_file_id"),
    Col<&QCProcessLineAttributeNode::idx>("idx"),
    Col<&QCProcessLineAttributeNode::name>("name"),
    Col<&QCProcessLineAttributeNode::node_type>("node_type"),
};

// The line's id is here as well as in "node", and the filters for reading ask for it in both. Rows
// are put in order by time, then sp, then idx, so idx decides only between shots that agree in the
// other two.
constexpr Column<QCProcessLineAttributeShot> ShotColumns[] = {
    Col<&QCProcessLineAttributeShot::id>("id").RowId(), Col<&QCProcessLineAttributeShot::p1_file_id>("p1_file_id"),
    Col<&QCProcessLineAttributeShot::idx>("idx"),       Col<&QCProcessLineAttributeShot::sp>("sp"),
    Col<&QCProcessLineAttributeShot::day>("day"),       Col<&QCProcessLineAttributeShot::time>("time"),
};

// Where one node was at one shot. It has no line id of its own: the line is reached through
// node_id, as LineAttributeFilter does.
constexpr Column<QCProcessLineAttributeNodePos> NodePosColumns[] = {
    Col<&QCProcessLineAttributeNodePos::id>("id").RowId(),
    Col<&QCProcessLineAttributeNodePos::node_id>("node_id").References("node(id)"),
    Col<&QCProcessLineAttributeNodePos::shot_id>("shot_id").References("shot(id)"),
    Col<&QCProcessLineAttributeNodePos::E>("E"),
    Col<&QCProcessLineAttributeNodePos::N>("N"),
};

// A position at which an attribute has no value simply has no row here. ShotsWithoutValuesFilter
// relies on that when it looks for shots by the absence of rows.
constexpr Column<QCProcessLineAttributeValue> AttributeValueColumns[] = {
    Col<&QCProcessLineAttributeValue::id>("id").RowId(),
    Col<&QCProcessLineAttributeValue::attr_id>("attr_id").References("attribute(id)"),
    Col<&QCProcessLineAttributeValue::node_pos_id>("node_pos_id").References("node_pos(id)"),
    Col<&QCProcessLineAttributeValue::val>("val"),
};

// The names carry their table because "node" and "shot" both have an idx, which would be ambiguous
// in the join. Each table named here must occur in PositionsOfNodes.
constexpr Column<QCProcessLineAttributeReadNodePos> ReadNodePosColumns[] = {
    Col<&QCProcessLineAttributeReadNodePos::idx>("shot.idx"),
    Col<&QCProcessLineAttributeReadNodePos::sp>("shot.sp"),
    Col<&QCProcessLineAttributeReadNodePos::E>("node_pos.E"),
    Col<&QCProcessLineAttributeReadNodePos::N>("node_pos.N"),
};

constexpr Column<QCProcessLineAttributeReadValue> ReadValueColumns[] = {
    Col<&QCProcessLineAttributeReadValue::idx>("shot.idx"),
    Col<&QCProcessLineAttributeReadValue::sp>("shot.sp"),
    Col<&QCProcessLineAttributeReadValue::E>("node_pos.E"),
    Col<&QCProcessLineAttributeReadValue::N>("node_pos.N"),
    Col<&QCProcessLineAttributeReadValue::val>("attribute_val.val"),
};

/// "cross join" fixes the order: begun at any other table, a read would go through the rows of all lines.
constexpr std::string_view PositionsOfNodes = "node cross join node_pos on node_pos.node_id = node.id "
                                              "cross join shot on shot.id = node_pos.shot_id";
// Goes from the nodes of a line to their positions, then to the shot and the values of each. These
// are inner joins, so a position without a value of the wanted attribute drops out: of 100
// positions with 90 values, PositionsOfNodes gives 100 rows and this one 90.
constexpr std::string_view ValuesOfNodes = "node cross join node_pos on node_pos.node_id = node.id "
                                           "cross join shot on shot.id = node_pos.shot_id "
                                           "cross join attribute_val on attribute_val.node_pos_id = node_pos.id";

/// Without the last one, every position that is deleted would send SQLite through all values.
constexpr std::string_view Indexes =
    "create index if not exists idx_attribute_val_attr_node_pos on attribute_val(attr_id, node_pos_id);"
    "create index if not exists idx_node_pos_node_id on node_pos(node_id);"
    "create index if not exists idx_node_pos_shot_id on node_pos(shot_id);"
    "create index if not exists idx_node_pos_shot_node on node_pos(shot_id, node_id);"
    "create index if not exists idx_node_p1_type_id on node(p1_file_id, node_type, id);"
    "create index if not exists idx_shot_p1_id_idx on shot(p1_file_id, id, idx);"
    "create index if not exists idx_shot_id_idx on shot(id, idx);"
    "create index if not exists idx_attribute_val_node_pos on attribute_val(node_pos_id);";

} // namespace

QCLineAttributesDB::QCLineAttributesDB(const std::string &path, OpenMode mode) : VersionedDB(path, mode) {
    SetUp({.version = 1, .indexes = Indexes}, [this](auto take) {
        // Tables that others refer to come first: "node_pos" points to "node" and "shot", and
        // "attribute_val" to "attribute" and "node_pos".
        take(Table<QCProcessLineAttribute>{"attribute", AttributeColumns}, attributeDao);
        take(Table<QCProcessLineAttributeNode>{"node", NodeColumns}, nodeDao);
        take(Table<QCProcessLineAttributeShot>{"shot", ShotColumns}, shotDao);
        take(Table<QCProcessLineAttributeNodePos>{"node_pos", NodePosColumns}, nodePosDao);
        take(Table<QCProcessLineAttributeValue>{"attribute_val", AttributeValueColumns}, attributeValueDao);
    });
    // The joins read tables that must exist by now. After an error both pointers stay null, so
    // HasErrors() has to be asked before they are used.
    if (!HasErrors()) {
        readNodePosDao = AddDao(Join<QCProcessLineAttributeReadNodePos>{PositionsOfNodes, ReadNodePosColumns});
        readValueDao = AddDao(Join<QCProcessLineAttributeReadValue>{ValuesOfNodes, ReadValueColumns});
    }
}

void QCLineAttributesDB::Optimise() {
    Transaction transaction(*Connection());
    // The limit must stand before "analyze" in the script. It makes SQLite look at about 1000 rows
    // of each index, so the time hardly grows with the number of lines. The statistics are written
    // to the database, which therefore must be open for writing.
    Connection()->ExecuteScript("pragma analysis_limit = 1000; analyze;");
    transaction.Commit();
}

} // namespace DB
