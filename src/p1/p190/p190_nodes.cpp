/*
 * Builds the node list of a P1/90 file from the records of some shots and gives the nodes the
 * offsets that the header states. GetNodes collects nodes from a shot with receivers, from the
 * following shots until a firing source repeats, and from the requested number of shots at the
 * start of the file. ApplyNodeOffsets then matches header names and numbers to these nodes, so it
 * has to run after the collecting. ApplyStreamerOffsets needs no nodes and passes the header's
 * streamer offsets to the general info.
 */
#include "foundation/text/string_utils.h"
#include "p1/p190/p190_reader.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <set>

namespace Domain {

namespace {

/// "STR 2" and "STREAMER1" have the words "STR" and "STREAMER"; "GUN STRING" has neither.
bool HasWord(std::string_view name, std::string_view word) {
    // The end of the name counts as no letter. The cast is needed because std::isalpha is
    // undefined for negative values, which a plain char can have.
    const auto isLetterAt = [&](std::size_t index) {
        return index < name.size() && std::isalpha(static_cast<unsigned char>(name[index]));
    };
    // A hit inside another word doesn't end the search: in "LINES ES" the "ES" at 3 follows a
    // letter, and the one at 6 is found next.
    for (std::size_t at = name.find(word); at != std::string_view::npos; at = name.find(word, at + 1)) {
        if ((at == 0 || !isLetterAt(at - 1)) && !isLetterAt(at + word.size())) {
            return true;
        }
    }
    return false;
}

/// Unknown when the name tells of nothing that has an offset.
NodeType TypeOfNodeName(std::string_view name) {
    struct Word {
        std::string_view word;
        NodeType type;
    };
    // The first entry whose word occurs decides, not the first word in the name, so "SOURCE
    // ANTENNA" is an antenna. The words are in capitals because they are compared with the
    // upper-case name.
    constexpr std::array<Word, 7> Words = {{{"ANTENNA", NodeType::Antenna},
                                            {"SOURCE", NodeType::Source},
                                            {"GUN ARRAY", NodeType::Source},
                                            {"E/S", NodeType::Echo},
                                            {"ES", NodeType::Echo},
                                            {"STREAMER", NodeType::Streamer},
                                            {"STR", NodeType::Streamer}}};
    const std::string upperName = Utils::UpperCase(name);
    const auto found = std::ranges::find_if(Words, [&](const Word &word) { return HasWord(upperName, word.word); });
    return found == Words.end() ? NodeType::Unknown : found->type;
}

// The pointer leads into the vector and holds only as long as no node is added, removed or sorted.
P1Node *FindNode(std::vector<P1Node> &nodes, auto condition) {
    const auto found = std::ranges::find_if(nodes, condition);
    return found == nodes.end() ? nullptr : &*found;
}

/// Collects the nodes of records. Most records show a node that is known already, so that test comes first.
class NodeCollector {
  public:
    explicit NodeCollector(std::vector<P1Node> &nodes) : nodes_(nodes) {}

    void AddAll(const P1Shot &shot) {
        for (const P1Record &record : shot.GetRecords()) {
            Add(record);
        }
    }
    /// False when the node was known.
    bool Add(const P1Record &record) {
        if (record.nodeType == NodeType::Unknown) { // only there for the format checker
            return true;
        }
        const P1NodeNumbers &numbers = record.numbers;
        // The key spares building a P1Node for a record whose numbers were seen before. A number
        // that tells nodes apart has to be part of it, or the second node would be taken for the
        // first.
        const std::array<int, 6> key = {static_cast<int>(record.nodeType),
                                        numbers.vesselNumber,
                                        numbers.sourceNumber,
                                        numbers.streamerNumber,
                                        numbers.receiverNumber,
                                        record.GetIdNumber()};
        if (!seenNumbers_.insert(key).second) {
            return false;
        }
        P1NodeNumbers nodeNumbers = numbers;
        nodeNumbers.nodeNumber = record.GetIdNumber();
        AddNodeIfNew(nodes_, P1Node(record.nodeType, DataFormat::P190, {}, {}, nodeNumbers), seen_);
        return true;
    }

  private:
    std::vector<P1Node> &nodes_;
    std::set<std::array<int, 6>> seenNumbers_;
    SeenNodes seen_;
};

} // namespace

std::vector<P1Node> P190Reader::GetNodes() {
    // The kept list answers only for the number of shots it was made with. An empty list is
    // searched for again.
    if (!nodes_.empty() && nodesShotCount_ == parms_.NumShotsForNodeSearch) {
        return nodes_;
    }
    const PlaceKeeper place(*this);
    nodesShotCount_ = parms_.NumShotsForNodeSearch;
    nodes_.clear();
    NodeCollector collector(nodes_);

    P1ShotPtr shot = GetFirstShotWithReceivers();
    if (!shot) {
        shot = GetFirstShot();
    }
    if (!shot) {
        return {};
    }
    collector.AddAll(*shot);

    // Sources fire in turn, each with its own mid points. Go on until one of them fires again.
    bool firedAgain = false;
    // Counts shots in a row without a firing source, so that a file without any isn't read to its
    // end. With sources 1 and 2 in turn, the third shot brings 1 again and ends the loop.
    int silentShots = shot->FindFiringSourceRecord() ? 0 : 1;
    while (!firedAgain && silentShots < MostShotsToSearch() && (shot = GetNextShot())) {
        silentShots = shot->FindFiringSourceRecord() ? 0 : silentShots + 1;
        for (const P1Record &record : shot->GetRecords()) {
            if (record.Is(NodeType::FiringSource)) {
                // Add stands before the "||" so that it still runs for the shot's other firing
                // sources once one was known.
                firedAgain = !collector.Add(record) || firedAgain;
            } else if (record.Is(NodeType::CMP)) {
                collector.Add(record);
            }
        }
    }
    // Other objects may be missing in some shots.
    shot = nodesShotCount_ > 0 ? GetFirstShot() : nullptr;
    // With a count of 3 the shots 1, 2 and 3 are added and no fourth is fetched. Records that were
    // collected above are passed over by their key.
    for (int count = 1; shot; ++count) {
        collector.AddAll(*shot);
        shot = count < nodesShotCount_ ? GetNextShot() : nullptr;
    }
    ApplyNodeOffsets();
    P1Node::SortNodes(nodes_, false);
    return nodes_;
}

void P190Reader::ApplyNodeOffsets() {
    const P1Streamers &streamers = generalInfo_.streamers;
    std::map<int, double> streamerOffsets;
    for (const P190NodeOffset &offset : ParseNodeOffsets(headerRecords_)) {
        const NodeType type = TypeOfNodeName(offset.name);
        P1Node *node = nullptr;
        if (type == NodeType::Streamer) {
            P1Streamer streamer;
            // A streamer is represented by its first receiver, so it needs a number for that one.
            if (streamers.GetStreamer(offset.number, streamer) && streamer.first_rcvr_num != 0) {
                node = FindNode(nodes_, [&](const P1Node &other) {
                    return other.IsReceiver() && other.GetStreamerNumber() == streamer.num &&
                           other.GetReceiverNumber() == streamer.first_rcvr_num;
                });
            }
            if (node) {
                // Stored before the test of the kind below, so the receivers get this offset
                // whatever the kind is.
                streamerOffsets[offset.number] = offset.offset1;
            }
        } else if (type != NodeType::Unknown) {
            node = FindNode(
                nodes_, [&](const P1Node &other) { return other.Is(type) && other.GetIdNumber() == offset.number; });
        }
        if (!node || offset.kind != 2) {
            continue;
        }
        // A source can be in the list twice, as source and as firing source with the same number,
        // and both get the offsets. For other types this stays null and the loop skips it.
        P1Node *firing = type != NodeType::Source ? nullptr : FindNode(nodes_, [&](const P1Node &other) {
            return other.Is(NodeType::FiringSource) && other.GetIdNumber() == offset.number;
        });
        for (P1Node *target : {node, firing}) {
            if (target) {
                target->offset1 = offset.offset1;
                target->offset2 = offset.offset2;
            }
        }
    }
    for (P1Node &node : nodes_) {
        if (node.IsReceiver()) {
            // A streamer without a stored offset gets a new map entry of 0, and so do its
            // receivers.
            node.offset1 = streamerOffsets[node.GetStreamerNumber()];
        }
    }
}

void P190Reader::ApplyStreamerOffsets() {
    for (const P190NodeOffset &offset : ParseNodeOffsets(headerRecords_)) {
        if (TypeOfNodeName(offset.name) == NodeType::Streamer) {
            generalInfo_.streamers.SetStreamerDetails(offset.number, offset.offset1, offset.offset2, 0);
        }
    }
}

} // namespace Domain
