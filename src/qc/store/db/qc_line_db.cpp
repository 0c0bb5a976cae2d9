/*
 * Stores the shots of a single line, its nodes and where each node was at each SP. Positions refer
 * to their node by id but to their shot only by the SP number, so the two are matched by that
 * value.
 */
#include "qc/store/db/qc_line_db.h"

namespace DB {

namespace {

using namespace Domain;

// idx came with version 2 and is 0 by default, so it cannot tell apart the shots of an older file.
constexpr Column<QCProcessLineShot> ShotColumns[] = {
    Col<&QCProcessLineShot::id>("id").RowId(),
    Col<&QCProcessLineShot::sp>("sp"),
    Col<&QCProcessLineShot::timestamp>("timestamp"),
    Col<&QCProcessLineShot::idx>("idx").Since(2, "0"),
};

constexpr Column<QCProcessLineNode> NodeColumns[] = {
    Col<&QCProcessLineNode::id>("id").RowId(),
    Col<&QCProcessLineNode::p1_file_id>("p1_file_id"),
    Col<&QCProcessLineNode::name>("name"),
    Col<&QCProcessLineNode::node_type>("node_type"),
};

constexpr Column<QCProcessLineNodePos> NodePosColumns[] = {
    Col<&QCProcessLineNodePos::node_id>("node_id").References("node(id)").Key(),
    Col<&QCProcessLineNodePos::sp>("sp").Key(),
    Col<&QCProcessLineNodePos::E>("E"),
    Col<&QCProcessLineNodePos::N>("N"),
};

} // namespace

QCLineDB::QCLineDB(const std::string &path, OpenMode mode) : VersionedDB(path, mode) {
    SetUp({.version = 2, .numberStaysFrom = 1}, [this](auto take) {
        take(Table<QCProcessLineShot>{"shot", ShotColumns}, shotDao);
        take(Table<QCProcessLineNode>{"node", NodeColumns}, nodeDao);
        // The key spans two columns and so is given for the whole table. A node can have one
        // position for each SP; a second one with the same pair breaks the key.
        take(Table<QCProcessLineNodePos>{"node_pos", NodePosColumns, "primary key (node_id, sp)"}, nodePosDao);
    });
}

} // namespace DB
