#include "qc/processors/qc_offsets_processor.h"

#include "p1/reader/p1_reader.h"
#include "qc/config/missing_nodes.h"
#include "qc/config/resolve_pairs.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Domain {

namespace {

struct PairAttribute {
    LineAttributeKey key;
    std::string name;
};

std::optional<PairAttribute> StreamerSeparation(const P1Node &from, const P1Node &to,
                                                const P1StreamersInfo &streamers) {
    const struct {
        LineAttributeType type;
        const char *word;
        const std::map<int, int> &receiverOfStreamer;
    } places[] = {{LineAttributeType::StreamerNearSeparation, "Near", streamers.first_rcvr_nums},
                  {LineAttributeType::StreamerMidSeparation, "Mid", streamers.mid_rcvr_nums},
                  {LineAttributeType::StreamerFarSeparation, "Far", streamers.last_rcvr_nums}};
    for (const auto &place : places) {
        const auto isThere = [&place](const P1Node &node) {
            const auto found = place.receiverOfStreamer.find(node.GetStreamerNumber());
            return node.GetReceiverNumber() == (found == place.receiverOfStreamer.end() ? 0 : found->second);
        };
        if (isThere(from) && isThere(to)) {
            return PairAttribute{{place.type, from.GetStreamerNumber(), to.GetStreamerNumber()},
                                 std::string("Streamer ") + place.word + " Crossline Separation " +
                                     from.GetStreamerName() + " To " + to.GetStreamerName()};
        }
    }
    return {};
}

std::optional<PairAttribute> AttributeOfPair(const P1Node &from, const P1Node &to, const P1StreamersInfo &streamers) {
    if (from.Is(NodeType::Vessel) && to.Is(NodeType::FiringSource)) {
        return PairAttribute{{LineAttributeType::VesselToSource, to.GetIdNumber()},
                             "Vessel To Source " + to.GetShortName()};
    }
    if (from.Is(NodeType::Source) && to.Is(NodeType::Source)) {
        return PairAttribute{{LineAttributeType::SourceSeparation, from.GetIdNumber(), to.GetIdNumber()},
                             "Source Crossline Separation " + from.GetShortName() + " To " + to.GetShortName()};
    }
    return from.IsReceiver() && to.IsReceiver() ? StreamerSeparation(from, to, streamers) : std::nullopt;
}

/// The shot with only those records that have a position.
P1Shot Positioned(P1Shot shot) {
    std::erase_if(shot.GetRecords(),
                  [](const P1Record &record) { return record.Is(NodeType::Unknown) || !record.HasGrid(); });
    return shot;
}

bool IsSameObject(const P1Record &a, const P1Record &b) {
    return a.IsReceiver() ? a.IsSameNode(b)
                          : a.nodeType == b.nodeType && a.GetVesselNumber() == b.GetVesselNumber() &&
                                a.GetIdNumber() == b.GetIdNumber();
}

} // namespace

QCOffsetsProcessor::QCOffsetsProcessor(QCProcessData &processData, ConfigNodeMappingSet configured)
    : QCProcessor(QCType::Offsets, processData), configured_(std::move(configured)) {}

bool QCOffsetsProcessor::Initialise(IP1Reader &reader) {
    travel_.reset();
    if (!FindPairs(reader)) {
        return false;
    }
    const P1ShotPtr shot = reader.GetShotAtSPOfNodes(File().GetFirstGoodSP(), &locator_.Registry());
    if (!shot) {
        return Refuse("No matching shot records in file");
    }
    const P1Shot first = Positioned(*shot);
    if (first.GetRecords().empty()) {
        return Refuse("No matching shot records in first shot");
    }
    reference_ = *first.GetReferenceRecord();

    bool fromShots = Parms().offsets.azimuthFromShots;
    if (!fromShots && !SetUpWaypoints(reader, Parms().offsets.waypoints)) {
        AddWarning("Could not find any waypoints to process files, processing will be performed using shot to shot "
                   "azimuth");
        fromShots = true;
    }
    if (fromShots && !StartShotToShot(reader)) {
        return false;
    }
    BuildRangeResults();
    OpenResults(results_);
    return true;
}

bool QCOffsetsProcessor::FindPairs(IP1Reader &reader) {
    ResolvedMappings found = ResolveMappings(configured_, reader.GetNodes());
    if (!found.missingNames.empty()) {
        AddWarning(MissingConfigNodesSummary(std::move(found.missingNames)));
    }
    if (found.ranges.empty()) {
        return Refuse("There is nothing to check: the configuration has no pairs, or none whose nodes were found");
    }
    locator_ = NodeLocator(std::move(found.usedNodes));
    isSeen_.assign(locator_.Nodes().size(), false);
    pairs_ = std::move(found.ranges);
    return true;
}

void QCOffsetsProcessor::BuildRangeResults() {
    results_.Reset();
    states_.clear();
    const P1StreamersInfo streamers = Data().generalInfo.streamers.BuildStreamersInfo();
    for (const P1NodeRange &pair : pairs_) {
        const P1Node &from = NodeAt(pair.first);
        const P1Node &to = NodeAt(pair.second);
        QCOffsetsRangeResults &item = results_.items.emplace_back();
        item.name = pair.name.empty() ? from.GetName() + " - " + to.GetName() : pair.name;
        item.firstNodeIndex = pair.first;
        item.secondNodeIndex = pair.second;

        PairState &state = states_.emplace_back();
        if (const auto attribute = AttributeOfPair(from, to, streamers)) {
            state.attribute = attribute->key;
            Data().attributes.AddLineAttribute(attribute->key, attribute->name);
        }
    }
}

bool QCOffsetsProcessor::StartShotToShot(IP1Reader &reader) {
    const std::string file = File().GetFileDisplayName();
    const std::string consequence = "- cannot determine azimuth via shot-to-shot.";
    reader.GetShotAtSPOfNodes(File().GetFirstGoodSP(), &locator_.Registry());
    const P1ShotPtr shot = reader.ReadShotAtPosition(&locator_.Registry());
    if (!shot) {
        return Refuse("Only one shot in file " + file + " " + consequence);
    }
    const P1Shot second = Positioned(*shot);
    if (second.GetRecords().empty()) {
        return Refuse("No shot records in second shot for file " + file + " " + consequence);
    }
    // Sources fire in turn, so any of them has to do.
    const auto match = std::ranges::find_if(second.GetRecords(), [this](const P1Record &record) {
        return reference_.IsFiringSource() ? record.IsFiringSource() : IsSameObject(record, reference_);
    });
    if (match == second.GetRecords().end()) {
        return Refuse("Did not find matching record in second shot for file " + file + consequence);
    }
    travel_.emplace(PositionOf(reference_), PositionOf(*match));
    return true;
}

void QCOffsetsProcessor::ProcessShot(int shotIndex, const QCShot &shot) {
    UpdateLineAzimuth(shot);
    const double lineAzimuth = travel_ ? travel_->GetAzimuth() : Waypoints().GetSegmentAzimuth();
    const std::vector<const P1Record *> &records = locator_.Locate(shot);
    for (std::size_t node = 0; node < records.size(); ++node) {
        isSeen_[node] = isSeen_[node] || records[node];
    }
    ProcessShotData values(results_, shotIndex);
    for (std::size_t i = 0; i < pairs_.size(); ++i) {
        const P1NodeRange &pair = pairs_[i];
        std::optional<App::Coord2D> &from = states_[i].from;
        if (const P1Record *record = records[static_cast<std::size_t>(pair.first)]) {
            from = PositionOf(*record);
        } else if (!NodeAt(pair.first).Is(NodeType::FiringSource) || !NodeAt(pair.second).Is(NodeType::FiringSource)) {
            from.reset(); // two firing sources never meet in one shot: there it is from one shot to the next
        }
        if (const P1Record *to = records[static_cast<std::size_t>(pair.second)]; from && to) {
            AddOffset(i, SplitOffset(*from, PositionOf(*to), lineAzimuth), values);
        }
    }
    SaveShotData(values);
}

void QCOffsetsProcessor::UpdateLineAzimuth(const QCShot &shot) {
    for (const P1Record *record : reference_.IsReceiver() ? shot.Receivers() : shot.Others()) {
        if (!IsSameObject(*record, reference_) || !record->HasGrid()) {
            continue;
        }
        if (travel_) {
            travel_->MoveTo(PositionOf(*record));
        } else {
            Waypoints().UpdatePosition(0, PositionOf(*record));
        }
        return;
    }
}

void QCOffsetsProcessor::AddOffset(std::size_t pair, const LineOffset &offset, ProcessShotData &values) {
    auto &stats = results_.items[pair].seriesStats;
    // Kept near its mean, so that a pair that points north doesn't average to south.
    const Utils::SeriesStats &azimuths = stats.back();
    double azimuth = offset.azimuth * App::RadToDeg;
    Utils::UnwrapAngleNear(azimuth, azimuths.HasValues() ? azimuths.Mean() : NoValue, 360);

    const double radial = Utils::RoundToDecimals(offset.radial, 3);
    const double xline = Utils::RoundToDecimals(std::abs(offset.xline), 3);
    const std::array row = {radial, xline, Utils::RoundToDecimals(std::abs(offset.inLine), 3),
                            Utils::RoundToDecimals(azimuth, 3)};
    for (std::size_t series = 0; series < row.size(); ++series) {
        stats[series].Add(row[series]);
    }
    values.Add(static_cast<int>(pair), row);
    if (const auto &key = states_[pair].attribute) {
        Data().attributes.AddLineAttributeValue(*key, key->type == LineAttributeType::VesselToSource ? radial : xline);
    }
}

QCStatus QCOffsetsProcessor::Finalise(IP1Reader &) {
    std::vector<std::string> missing; // two nodes that are there may still share no shot
    for (std::size_t node = 0; node < isSeen_.size(); ++node) {
        if (!isSeen_[node] && IsMissedWithoutPosition(locator_.Nodes()[node], locator_.Nodes())) {
            missing.push_back(locator_.Nodes()[node].GetName());
        }
    }
    const QCStatus verdict = JudgeMeasured(results_, std::move(missing));
    StoreResults(results_);
    return verdict;
}

void QCOffsetsProcessor::WriteOutputs() {
    std::vector<NamePair> names;
    for (const P1NodeRange &pair : pairs_) {
        names.emplace_back(NodeAt(pair.first).GetName(), NodeAt(pair.second).GetName());
    }
    WriteSummaryCsv(results_, {"From", "To"}, names);
}

} // namespace Domain
