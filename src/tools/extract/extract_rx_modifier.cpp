/*
 * Works out new receiver numbers, either by reversing them within each streamer or by counting
 * them anew from a start number. The constructor collects the configured receivers, and
 * BuildReceiverTables turns them into a table from old to new numbers, which ModifyReceivers looks
 * up. Both the table and the counters of the sequences start afresh with each build. A receiver
 * that the table lacks is entered when it is first met, so it has the same number in later shots.
 */
#include "tools/extract/extract_rx_modifier.h"

#include <algorithm>

namespace Domain {

namespace {

/// The lowest and the highest receiver number of each streamer.
std::map<int, std::pair<int, int>> ReceiverRanges(const std::vector<P1Node> &nodes) {
    std::map<int, std::pair<int, int>> ranges;
    for (const P1Node &node : nodes) {
        if (node.IsReceiver()) {
            const int receiver = node.GetReceiverNumber();
            // The first receiver of a streamer sets both ends and later ones widen them: 12, 3 and
            // 8 give 3 to 12.
            auto &[lowest, highest] = ranges.try_emplace(node.GetStreamerNumber(), receiver, receiver).first->second;
            lowest = std::min(lowest, receiver);
            highest = std::max(highest, receiver);
        }
    }
    return ranges;
}

} // namespace

ExtractRxModifier::ExtractRxModifier(const ExtractRxModifyParms &parms, const std::vector<P1Node> &nodes)
    : parms_(parms) {
    for (const P1Node &node : nodes) {
        if (!node.IsReceiver()) {
            continue;
        }
        ++receiverCount_;
        const int receiver = node.GetReceiverNumber();
        // A receiver that is configured twice gets one place in the table, though receiverCount_
        // has counted it twice.
        if (configured_.insert(MakeKey(node.GetStreamerNumber(), receiver)).second) {
            receivers_[node.GetStreamerNumber()].push_back(receiver);
        }
    }
    // Fills the table from the configuration alone, so that GetNumberRange has an answer before
    // any file is read.
    BuildReceiverTables({}, {});
}

void ExtractRxModifier::BuildReceiverTables(const P1Shot &shot, const std::vector<P1Node> &fileNodes) {
    newNumbers_.clear();
    numbersTaken_.clear();
    // Reversal wins if both options are set.
    if (parms_.rx_modify_reverse) {
        Reverse();
    } else if (parms_.rx_modify_renumber) {
        std::vector<Key> all;
        for (const std::vector<Key> &streamer : StreamersInFileOrder(shot, fileNodes)) {
            if (parms_.rx_modify_renumber_restart) {
                Renumber(streamer);
            }
            // Without a restart the streamers are strung together first, so that one sequence runs
            // through all of them.
            all.insert(all.end(), streamer.begin(), streamer.end());
        }
        if (!parms_.rx_modify_renumber_restart) {
            Renumber(all);
        }
    }
}

/// The first receiver of a streamer takes the number of the last, and so on.
void ExtractRxModifier::Reverse() {
    // Goes by the order of the configuration, not by size: 1, 2, 3, 4 become 4, 3, 2, 1, and the
    // middle one of an odd count keeps its number.
    for (const auto &[streamer, receivers] : receivers_) {
        for (std::size_t i = 0; i < receivers.size(); ++i) {
            newNumbers_[MakeKey(streamer, receivers[i])] = receivers[receivers.size() - 1 - i];
        }
    }
}

void ExtractRxModifier::Renumber(const std::vector<Key> &receivers) {
    for (std::size_t i = 0; i < receivers.size(); ++i) {
        // In reverse the last receiver is served first and takes the start number.
        const Key receiver = receivers[parms_.rx_modify_renumber_reverse ? receivers.size() - 1 - i : i];
        newNumbers_[receiver] = NextNumber(StreamerOf(receiver));
    }
}

std::int64_t ExtractRxModifier::NextNumber(int streamer) {
    // The first place is 0: a start of 101 and an increment of 2 give 101, 103, 105. The place has
    // 64 bits, so the product does too, and CheckExtract can see numbers that are too large for an
    // int.
    const std::int64_t place = numbersTaken_[parms_.rx_modify_renumber_restart ? streamer : 0]++;
    return parms_.rx_modify_renumber_start_number + place * parms_.rx_modify_renumber_increment;
}

// Lists the configured receivers of each streamer, turned round where the shot's numbers fall. If
// a shot has streamer 2 with receivers 480 to 1 and then streamer 1 likewise, the result is
// streamer 2 before 1, each from 480 down to 1.
std::vector<std::vector<ExtractRxModifier::Key>>
ExtractRxModifier::StreamersInFileOrder(const P1Shot &shot, const std::vector<P1Node> &fileNodes) const {
    struct Ends {
        int first;
        int last;
        bool Fall() const { return first > last; }
    };
    std::map<int, Ends> receiverEnds; // by streamer
    Ends streamerEnds{0, 0};
    for (const P1Record &record : shot.GetRecords()) {
        const int streamer = record.GetStreamerNumber();
        const int receiver = record.GetReceiverNumber();
        if (record.IsReceiver() && configured_.contains(MakeKey(streamer, receiver))) {
            // Has to run before the next line adds the streamer, since an empty map marks the
            // first receiver of the shot.
            streamerEnds = {receiverEnds.empty() ? streamer : streamerEnds.first, streamer};
            receiverEnds.try_emplace(streamer, Ends{receiver, receiver}).first->second.last = receiver;
        }
    }

    const auto ranges = ReceiverRanges(fileNodes);
    const auto isInFile = [&ranges](int streamer, int receiver) {
        const auto range = ranges.find(streamer);
        return range != ranges.end() && receiver >= range->second.first && receiver <= range->second.second;
    };
    // Streamers that the shot lacks are numbered as its first one is.
    const bool usuallyFall = !receiverEnds.empty() && receiverEnds.begin()->second.Fall();
    std::vector<std::vector<Key>> streamers;
    for (const auto &[streamer, receivers] : receivers_) {
        std::vector<Key> &keys = streamers.emplace_back();
        for (const int receiver : receivers) {
            if (ranges.empty() || isInFile(streamer, receiver)) {
                keys.push_back(MakeKey(streamer, receiver));
            }
        }
        // The streamer is in the upper half of the key and the same for all here, so this sorts by
        // receiver number.
        std::ranges::sort(keys);
        const auto ends = receiverEnds.find(streamer);
        if (ends == receiverEnds.end() ? usuallyFall : ends->second.Fall()) {
            std::ranges::reverse(keys);
        }
    }
    if (streamerEnds.Fall()) {
        std::ranges::reverse(streamers);
    }
    return streamers;
}

int ExtractRxModifier::ModifyReceivers(int streamer, int receiver) {
    auto found = newNumbers_.find(MakeKey(streamer, receiver));
    // Keeping the number in the table is what makes it last: asking NextNumber again for the next
    // shot would use up another place.
    if (found == newNumbers_.end()) {
        const bool isRenumbered = parms_.rx_modify_renumber && !parms_.rx_modify_reverse;
        const std::int64_t number = isRenumbered ? NextNumber(streamer) : receiver;
        found = newNumbers_.emplace(MakeKey(streamer, receiver), number).first;
    }
    return static_cast<int>(found->second);
}

std::pair<std::int64_t, std::int64_t> ExtractRxModifier::GetNumberRange() const {
    const auto byNumber = [](const auto &a, const auto &b) { return a.second < b.second; };
    const auto [lowest, highest] = std::minmax_element(newNumbers_.begin(), newNumbers_.end(), byNumber);
    // An empty table gives 0 and 0, and its end iterators aren't followed.
    return newNumbers_.empty() ? std::pair<std::int64_t, std::int64_t>() : std::pair{lowest->second, highest->second};
}

} // namespace Domain
