/*
 * Computes, shot by shot, how far the positions and depths of paired nodes differ between two
 * files. FindReference must come first: it picks a node of file 1 whose movement gives the
 * direction of travel, along which CompareShot then splits each offset. The values of a shot go
 * back to the caller rounded, while the statistics build up here in the results. Node pairs,
 * result items and the pair numbers in the values share one index.
 */
#include "qc/compare/node_differences.h"

#include "foundation/math/math_utils.h"
#include "foundation/text/string_utils.h"
#include "p1/reader/p1_reader.h"
#include "qc/config/missing_nodes.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Domain {

namespace {

constexpr double DepthLimit = 999999; ///< from here on it is a file's own way to say "none"
constexpr int Decimals = 3;

bool MayBeReference(const P1Record &record) {
    return !record.IsReceiver() && !record.IsFiringSource() && !record.Is(NodeType::Unknown) && record.HasGrid();
}

// The short name must agree too, besides the node itself, and a record without a grid position
// can't serve.
bool IsPositionOf(const P1Record &node, const P1Record &record) {
    return record.IsSameNode(node) && record.HasGrid() && record.GetShortName() == node.GetShortName();
}

std::vector<P1Record> FirstReceiversOf(IP1Reader &reader) {
    const P1GeneralInfo info = reader.GetGeneralInfo(true);
    return reader.GetFirstReceivers(Utils::SaturatedToInt(info.firstSP), Utils::SaturatedToInt(info.lastSP));
}

} // namespace

NodeDifferences::FileNodes::FileNodes(const std::vector<P1Node> &nodes, IP1Reader &reader)
    : format(reader.GetGeneralInfo(false).dataFormat), layout(FirstReceiversOf(reader)), locator(nodes) {}

// The records belong to the shot last taken, so this must run before Get, and a new call replaces
// what Get sees.
void NodeDifferences::FileNodes::CaptureNodePositions(P1ShotPtr next) {
    shot.Take(std::move(next));
    records = &locator.Locate(shot);
}

// Without a record for the node both outputs stay as they were, so the position remains empty and
// the pair is skipped for this shot. A record without a depth gives 0.
void NodeDifferences::FileNodes::Get(int node, std::optional<App::Coord2D> &position, double &depth) const {
    const auto index = static_cast<std::size_t>(node);
    if (const P1Record *record = (*records)[index]) {
        position = PositionOf(*record);
        const double found = DepthOf(*record, format, locator.Nodes()[index].depthSource);
        depth = IsNoValue(found) ? 0 : found;
    }
}

// Only the ranges are moved out of the argument, so the node lists are still whole when the two
// files are set up from them.
NodeDifferences::NodeDifferences(ResolvedMappings pairs, IP1Reader &reader1, IP1Reader &reader2)
    : pairs_(std::move(pairs.ranges)), file1_(pairs.usedNodes, reader1), file2_(pairs.usedNodes2, reader2) {
    for (const P1NodeRange &pair : pairs_) {
        results_.items.emplace_back().name = pair.name;
    }
}

// Returns an empty text on success, otherwise the reason for the refusal. Candidates are tried in
// the order of their records until one also has a position in the next shot, but the message names
// the first of them.
std::string NodeDifferences::FindReference(const P1Shot &first, const P1Shot *next, const std::string &fileName) {
    const auto &records = first.GetRecords();
    const auto firstChoice = std::ranges::find_if(records, MayBeReference);
    if (firstChoice == records.end()) {
        return "Could not find first non receiver record in file: " + fileName;
    }
    if (!next) {
        return "Could not get next shot in file: " + fileName;
    }
    // A source that is idle now may fire at the next shot, and is another node then.
    for (auto node = firstChoice; node != records.end(); node = std::find_if(node + 1, records.end(), MayBeReference)) {
        const auto match = std::ranges::find_if(next->GetRecords(),
                                                [&](const P1Record &record) { return IsPositionOf(*node, record); });
        if (match != next->GetRecords().end()) {
            reference_ = *node;
            // The copy is searched for in all later shots, so its text must not depend on the
            // records of this one.
            reference_.DetachText();
            travel_ = {PositionOf(*node), PositionOf(*match)};
            return {};
        }
    }
    return "Could not find matching record for\n \"" + Utils::TruncateText(firstChoice->GetRecordIdText(), 48, false) +
           "\"\n in next shot.";
}

ProcessShotData NodeDifferences::CompareShot(P1ShotPtr shot1, P1ShotPtr shot2) {
    file1_.CaptureNodePositions(std::move(shot1));
    file2_.CaptureNodePositions(std::move(shot2));
    // Comes after the capture, as it looks for the reference in the new shot of file 1, and before
    // the differences, which need the updated azimuth.
    FollowReference();

    std::vector<ShotTime> &shots = results_.shots;
    // The number is taken before the shot is appended, and so equals its index: 0 for the first
    // shot.
    ProcessShotData values(results_, static_cast<int>(shots.size()));
    shots.push_back(file1_.shot.GetShotTime(shots.empty() ? nullptr : &shots.back()));
    for (std::size_t pair = 0; pair < pairs_.size(); ++pair) {
        QCCompareNodeData nodes;
        file1_.Get(pairs_[pair].first, nodes.position1, nodes.depth1);
        file2_.Get(pairs_[pair].second, nodes.position2, nodes.depth2);
        if (nodes.HasBothPositions()) {
            AddDifference(static_cast<int>(pair), nodes, values);
        }
    }
    return values;
}

std::vector<std::string> NodeDifferences::FindPairsWithoutValues() const {
    std::vector<std::string> names;
    for (std::size_t pair = 0; pair < pairs_.size(); ++pair) {
        const std::vector<P1Node> &nodes = file1_.locator.Nodes();
        // The first series is the radial offset. It is the one to ask, since the depth series can
        // be empty although positions were compared.
        if (!results_.items[pair].seriesStats.front().HasValues() &&
            IsMissedWithoutPosition(nodes[static_cast<std::size_t>(pairs_[pair].first)], nodes)) {
            names.push_back(pairs_[pair].name);
        }
    }
    return names;
}

void NodeDifferences::FollowReference() {
    const auto others = file1_.shot.Others();
    const auto found =
        std::ranges::find_if(others, [this](const P1Record *record) { return IsPositionOf(reference_, *record); });
    // When the reference is missing from a shot, the last direction holds on and is counted once
    // more in the mean.
    if (found != others.end()) {
        travel_.MoveTo(PositionOf(**found));
    }
    // Unit vectors are summed because angles can't be averaged across north: 350° and 10° add up
    // to x = 0 and y = 1.97, hence 0°, where the plain mean would be 180°.
    directionSum_.x += std::sin(travel_.GetAzimuth());
    directionSum_.y += std::cos(travel_.GetAzimuth());
}

void NodeDifferences::AddDifference(int pair, const QCCompareNodeData &nodes, ProcessShotData &values) {
    const LineOffset offset = SplitOffset(*nodes.position2, *nodes.position1, travel_.GetAzimuth());
    // One depth at or above the limit is enough to leave the depth difference out; the three
    // offsets are still used.
    const bool hasDepths = nodes.depth1 < DepthLimit && nodes.depth2 < DepthLimit;
    std::array row = {offset.radial, offset.xline, offset.inLine, hasDepths ? nodes.depth1 - nodes.depth2 : NoValue};
    auto &stats = results_.items[static_cast<std::size_t>(pair)].seriesStats;
    for (std::size_t series = 0; series < row.size(); ++series) {
        if (row[series] != NoValue) {
            // The statistics take the full value and only the stored one is rounded: 0.12345
            // counts as such in the mean, but goes into the row as 0.123.
            stats[series].Add(row[series]);
            row[series] = Utils::RoundToDecimals(row[series], Decimals);
        }
    }
    values.Add(pair, row);
}

double NodeDifferences::MeanDirection() const {
    const double degrees = GridAzimuth({}, directionSum_) * App::RadToDeg;
    // Brings western directions into the range of a compass, so that -10 becomes 350.
    return degrees < 0 ? degrees + 360 : degrees;
}

} // namespace Domain
