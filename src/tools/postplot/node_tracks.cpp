/*
 * Sorts node positions into one spool per wanted order while shots are read, and gives them back
 * piece by piece. An input starts with `BeginInput`, takes its shots through `AddShot` and counts
 * towards the run once `KeepInput` is called. What the points of a shot have in common is stored
 * once in `shots_`, and each point carries its index. Only the spool of `NodesOfRun` outlives an
 * input.
 */
#include "tools/postplot/node_tracks.h"

#include "p1/columns.h"
#include "p1/p1_shot.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <utility>

namespace Domain {

namespace {

constexpr double Missing = std::numeric_limits<double>::quiet_NaN();

// In P1/90 a receiver record never counts as timed; other records do when the time columns aren't
// blank.
bool HasTime(const P1Record &record) {
    if (record.formatCode != DataFormat::P190) {
        return !record.time.IsNone();
    }
    // The reader takes blank columns for midnight.
    return !record.IsReceiver() && !Columns{74, 79}.Of(record.GetRecordIdText()).empty();
}

} // namespace

NodeTracks::NodeTracks(const std::vector<P1Node> &nodes, const std::set<Order> &orders, std::string folder,
                       std::size_t memory)
    : nodes_(nodes), orders_(orders), folder_(std::move(folder)),
      memoryOfOrder_(memory / std::max<std::size_t>(orders.size(), 1)), nodesByName_(nodes.size()),
      nodeStates_(nodes.size()) {
    std::iota(nodesByName_.begin(), nodesByName_.end(), 0);
    std::ranges::stable_sort(
        nodesByName_, {}, [&](std::size_t node) -> auto & { return nodes[node].GetName(); });
    // Inverts the sorted list: nodes C, A, B sort to the indexes 1, 2, 0, so C gets piece 2, A
    // piece 0 and B piece 1.
    for (std::size_t piece = 0; piece < nodes.size(); ++piece) {
        nodeStates_[nodesByName_[piece]].pieceByName = piece;
    }
}

void NodeTracks::BeginInput(std::size_t input, double lastSP, std::optional<double> coordinateEpoch) {
    ReleaseInput();
    for (const Order order : orders_) {
        // Leaves the spool of `NodesOfRun` with its content and makes the released ones anew.
        spools_.try_emplace(order, folder_, memoryOfOrder_);
    }
    for (NodeState &node : nodeStates_) {
        // Keeps the place by name and resets the line count.
        node = {node.pieceByName};
    }
    // Makes this input the last element, on which `AddShot` and `KeepInput` rely through `back()`.
    inputs_.resize(input + 1);
    inputs_[input].shotsBefore = keptShots_;
    inputs_[input].coordinateEpoch = coordinateEpoch;
    shot_ = {.input = input, .isFirst = true};
    lastSP_ = lastSP;
}

void NodeTracks::AddShot(const P1Shot &shot, std::span<const NodeRecord> records) {
    const P1Record *const source = shot.FindFiringSourceRecord();
    shot_.firingSource = source ? source->GetSourceNumber() : -1;
    // Once the last SP has come, later shots of the input count as last too.
    shot_.isLast = shot_.isLast || shot.GetSP() == lastSP_;
    // Forces a new entry in `shots_` for the first record of each shot, so `MakePoint` can take
    // the last index.
    shot_.lineName = nullptr;
    inputs_.back().lineName = shot.GetLineName();

    for (const NodeRecord &one : records) {
        // Records of one shot may differ in SP or line: SPs 100, 100, 101 make two entries.
        if (!shot_.lineName || one.record->sp != shot_.sp || one.record->GetLineName() != *shot_.lineName) {
            shot_.sp = one.record->sp;
            // Equal names share one stored string, so lines can be compared by pointer in
            // `PieceOf`.
            shot_.lineName = &*lineNames_.emplace(one.record->GetLineName()).first;
            shots_.push_back(shot_);
        }
        const TrackPoint point = MakePoint(one);
        for (auto &[order, spool] : spools_) {
            spool.Append(PieceOf(order, point), std::as_bytes(std::span(&point, 1)));
        }
    }
    shot_.isFirst = false;
    // Also counts a shot without records, so piece numbers in the order of shots can have gaps.
    ++shot_.counter;
}

TrackPoint NodeTracks::MakePoint(const NodeRecord &one) {
    const P1Record &record = *one.record;
    const bool hasTime = HasTime(record);
    // Decodes only when the time changes. 13:30:05 gives (13 * 60 + 30) * 60 + 5 = 48605.
    if (hasTime && record.time != time_) {
        time_ = record.time;
        const App::DateTimeFields fields = time_.Decode();
        second_ = (fields.hour * 60 + fields.minute) * 60 + fields.second;
    }
    const bool hasGeographic = record.hasGeographic && record.latitude != NoValue && record.longitude != NoValue;
    return {.easting = record.easting,
            .northing = record.northing,
            .depth = record.hasBlankDepth || record.depth == NoValue ? Missing : record.depth,
            .latitude = hasGeographic ? record.latitude : Missing,
            .longitude = hasGeographic ? record.longitude : Missing,
            .node = static_cast<std::uint32_t>(one.node),
            .shot = static_cast<std::uint32_t>(shots_.size() - 1),
            .vesselNumber = record.GetVesselNumber(),
            .idNumber = record.GetIdNumber(),
            .day = record.day > 0 ? record.day : -1,
            .second = hasTime ? second_ : -1};
}

std::size_t NodeTracks::PieceOf(Order order, const TrackPoint &point) {
    NodeState &node = nodeStates_[point.node];
    if (order == Order::Shots) {
        return static_cast<std::size_t>(shot_.counter);
    }
    if (order != Order::Lines) {
        return node.pieceByName;
    }
    // Adds 1 when the node's line changes, but not for its first. With 4 nodes, node 2 on its
    // second line goes to piece 1 * 4 + 2 = 6, so pieces run by line and then by node.
    node.line += node.lineName && node.lineName != shot_.lineName;
    node.lineName = shot_.lineName;
    return node.line * nodes_.size() + point.node;
}

void NodeTracks::KeepInput() {
    inputs_.back().isKept = true;
    keptShots_ += shot_.counter;
}

void NodeTracks::ReleaseInput() {
    std::erase_if(spools_, [](const auto &spool) { return spool.first != Order::NodesOfRun; });
}

std::size_t NodeTracks::PieceCount(Order order) const {
    // Orders by node have a piece for every node, even one without points.
    return order == Order::Nodes || order == Order::NodesOfRun ? nodes_.size() : spools_.at(order).KeyCount();
}

std::span<const TrackPoint> NodeTracks::Read(Order order, std::size_t piece) {
    const std::span<const std::byte> bytes = spools_.at(order).Read(piece);
    return {reinterpret_cast<const TrackPoint *>(bytes.data()), bytes.size() / sizeof(TrackPoint)};
}

} // namespace Domain
