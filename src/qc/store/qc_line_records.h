#pragma once

#include "foundation/text/date_time.h"
#include "p1/p1_types.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

/// Rows that tell where a line lies: those of its own line database, of the line attributes of the whole project, and
/// of the preplot. Members are named like their columns.
namespace Domain {

struct QCProcessLineShot {
    int id = 0;
    double sp = 0;
    App::DateTime timestamp;
    int idx = 0;
};

struct QCProcessLineNode {
    int id = 0;
    int p1_file_id = 0;
    std::string name;
    NodeType node_type = NodeType::Unknown;

    bool HasNodeType() const { return node_type != NodeType::Unknown; }
};

struct QCProcessLineNodePos {
    int node_id = 0;
    double sp = 0;
    double E = 0;
    double N = 0;
};

/// A whole line database. The store numbers the nodes from 1 in their order, and gives them the file's id.
struct QCLineRows {
    std::vector<QCProcessLineShot> shots;
    std::vector<QCProcessLineNode> nodes;
    std::vector<QCProcessLineNodePos> positions; ///< `node_id` is that number; one for each node and SP at most
};

/// All lines share the attributes of one name.
struct QCProcessLineAttribute {
    int id = 0;
    int idx = 0;
    std::string name;

    QCProcessLineAttribute() = default;
    QCProcessLineAttribute(int index, std::string attributeName) : idx(index), name(std::move(attributeName)) {}
};

struct QCProcessLineAttributeNode {
    int id = 0;
    int p1_file_id = 0;
    int idx = 0;
    std::string name;
    NodeType node_type = NodeType::Unknown;
};

struct QCProcessLineAttributeShot {
    int id = 0;
    int p1_file_id = 0;
    int idx = 0;
    double sp = 0;
    int day = 0;
    double time = 0;
};

struct QCProcessLineAttributeNodePos {
    int id = 0;
    int node_id = 0;
    int shot_id = 0;
    double E = 0;
    double N = 0;
};

struct QCProcessLineAttributeValue {
    int id = 0;
    int attr_id = 0;
    int node_pos_id = 0;
    double val = 0;
};

/// The attributes that some checks have found on one line. The store fills in every id.
struct QCLineAttributeRows {
    struct Value {
        int attributeIdx = 0;
        double value = 0;
    };
    /// The node at one shot. Left out when none of its values is stored, unless there are no attributes at all.
    struct Point {
        QCProcessLineAttributeShot shot;
        double E = 0;
        double N = 0;
        std::vector<Value> values; ///< "no value", and values of attributes that aren't listed, are not stored
    };

    /// Whose old values on the line go, by `idx`; those of others stay. Null for all.
    std::function<bool(int attributeIdx)> replaces;
    std::vector<QCProcessLineAttribute> attributes;
    std::optional<QCProcessLineAttributeNode> node; ///< without one there are no points
    std::vector<Point> points;
};

struct QCProcessLineAttributeReadNodePos {
    int idx = 0; ///< of the shot
    double sp = 0;
    double E = 0;
    double N = 0;
};

struct QCProcessLineAttributeReadValue : QCProcessLineAttributeReadNodePos {
    double val = 0;
};

struct QCPreplotPoint {
    int id = 0;
    int line_id = 0;
    double sp = 0;
    double E = 0;
    double N = 0;
};

struct QCPreplotLine {
    int id = 0;
    std::string line_name;
    std::string line_number;
    double fsp = 0;
    double lsp = 0;
    int num_shots = 0;
    double az_deg = 0; ///< grid bearing from the first to the last point
    double length = 0;
    std::vector<QCPreplotPoint> points; ///< in a table of their own
};

} // namespace Domain
