/*
 * Collects the nodes of a file from three places: the objects of the header, the receivers of the
 * first shot and the sources on S1 lines. GetNodes brings them together, sorts them and keeps the
 * result until the number of shots to search changes. FindFiringSources moves the reading place
 * and doesn't restore it, so it relies on the keeper that GetNodes sets up.
 */
#include "p1/p111/p111_reader.h"

#include <algorithm>
#include <set>

namespace Domain {

std::vector<P1Node> P111Reader::GetNodes() {
    // A list made for 10 shots is made again when 20 are asked for. An empty list is not taken as
    // a result, so the search is repeated.
    if (!nodes_.empty() && nodesShotCount_ == parms_.NumShotsForNodeSearch) {
        return nodes_;
    }
    nodesShotCount_ = parms_.NumShotsForNodeSearch;
    nodes_.clear();
    const P1Streamers streamers = GetGeneralInfo(false).streamers;
    const PlaceKeeper place(*this);
    SeenNodes seen;
    for (const ObjectSummary &object : refs_->Objects()) {
        P1Node node(object.nodeType, DataFormat::P111, object.shortName, object.typeName, object.numbers, object.across,
                    object.along, object.above);
        node.objectReference = object.reference;
        AddNodeIfNew(nodes_, node, seen);
    }
    for (const P1Record &record : ReceiversFrom(GetFirstShot())) {
        // A receiver takes its offsets from its streamer; without a known streamer it gets no
        // node.
        if (P1Streamer streamer; streamers.GetStreamer(record.GetStreamerNumber(), streamer)) {
            P1Node node(NodeType::Receiver, DataFormat::P111, record.GetShortName(), {}, record.numbers,
                        streamer.across_offset, streamer.along_offset, streamer.above_offset);
            node.objectReference = record.objectReference;
            AddNodeIfNew(nodes_, node, seen);
        }
    }
    for (const P1Node &node : FindFiringSources()) {
        AddNodeIfNew(nodes_, node, seen);
    }
    // Stays false unless the call below sets it. Sorting comes last, when all nodes are in the
    // list.
    bool isReversed = false;
    IsReceiverNumberingReversed(streamers.GetFirstStreamerNumber(), isReversed);
    P1Node::SortNodes(nodes_, isReversed);
    return nodes_;
}

std::vector<P1Node> P111Reader::FindFiringSources() {
    std::set<int> silent;
    for (const ObjectSummary &object : refs_->Objects()) {
        if (object.nodeType == NodeType::Source) {
            silent.insert(object.reference);
        }
    }
    std::vector<P1Node> sources;
    std::set<std::string> seen;
    // A spare source may take over at any shot, so one that never fires costs a pass over the whole file.
    MoveTo(dataStart_, dataStartLine_);
    // Ends as soon as every source object of the header has fired. Without source objects no line
    // is read at all.
    for (P1Line line; !silent.empty() && lines_.Next(line);) {
        if (!line.text.starts_with("S1")) {
            continue;
        }
        P1Shot shot;
        // The shot is new for each line, so its front record belongs to this line. Lines that
        // can't be decoded are passed over before that record is asked for.
        if (P1ShotFiller filler(shot); !DecodeLine(line.text, {-1, line.number, line.position}, filler)) {
            continue;
        }
        const P1Record &record = shot.GetRecords().front();
        if (!seen.insert(record.GetShortName()).second) {
            continue;
        }
        silent.erase(record.objectReference);
        const ObjectSummary *object = refs_->FindObject(record.objectReference);
        // For an unknown reference the default summary gives an empty type name and offsets of 0.
        // Binding it to a const reference keeps the temporary alive to the end of the turn.
        const ObjectSummary &source = object ? *object : ObjectSummary();
        P1Node &node = sources.emplace_back(NodeType::FiringSource, DataFormat::P111, record.GetShortName(),
                                            source.typeName, record.numbers, source.across, source.along, source.above);
        node.objectReference = record.objectReference;
    }
    return sources;
}

} // namespace Domain
