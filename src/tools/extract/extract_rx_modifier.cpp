#include "tools/extract/extract_rx_modifier.h"

#include <algorithm>

namespace Domain {

ExtractRxModifier::ExtractRxModifier(const ExtractRxModifyParms &parms, const std::vector<P1Node> &nodes)
    : parms_(parms) {
    for (const P1Node &node : nodes) {
        if (!node.IsReceiver()) {
            continue;
        }
        ++receiverCount_;
        const int receiver = node.GetReceiverNumber();
        if (newNumbers_.try_emplace(MakeKey(node.GetStreamerNumber(), receiver), receiver).second) {
            receivers_[node.GetStreamerNumber()].push_back(receiver);
        }
    }
    BuildReceiverTables({});
}

void ExtractRxModifier::BuildReceiverTables(const P1Shot &shot) {
    if (parms_.rx_modify_reverse) {
        Reverse();
    } else if (parms_.rx_modify_renumber) {
        std::vector<Key> all;
        for (const std::vector<Key> &streamer : StreamersInFileOrder(shot)) {
            if (parms_.rx_modify_renumber_restart) {
                Renumber(streamer);
            }
            all.insert(all.end(), streamer.begin(), streamer.end());
        }
        if (!parms_.rx_modify_renumber_restart) {
            Renumber(all);
        }
    }
}

/// The first receiver of a streamer takes the number of the last, and so on.
void ExtractRxModifier::Reverse() {
    for (const auto &[streamer, receivers] : receivers_) {
        for (std::size_t i = 0; i < receivers.size(); ++i) {
            newNumbers_[MakeKey(streamer, receivers[i])] = receivers[receivers.size() - 1 - i];
        }
    }
}

void ExtractRxModifier::Renumber(const std::vector<Key> &receivers) {
    const auto count = static_cast<std::int64_t>(receivers.size());
    for (std::int64_t i = 0; i < count; ++i) {
        const std::int64_t place = parms_.rx_modify_renumber_reverse ? count - 1 - i : i;
        newNumbers_[receivers[static_cast<std::size_t>(i)]] =
            parms_.rx_modify_renumber_start_number + place * parms_.rx_modify_renumber_increment;
    }
}

std::vector<std::vector<ExtractRxModifier::Key>> ExtractRxModifier::StreamersInFileOrder(const P1Shot &shot) const {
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
        if (record.IsReceiver() && newNumbers_.contains(MakeKey(streamer, receiver))) {
            streamerEnds = {receiverEnds.empty() ? streamer : streamerEnds.first, streamer};
            receiverEnds.try_emplace(streamer, Ends{receiver, receiver}).first->second.last = receiver;
        }
    }

    std::vector<std::vector<Key>> streamers;
    for (const auto &[streamer, receivers] : receivers_) {
        std::vector<Key> &keys = streamers.emplace_back();
        for (const int receiver : receivers) {
            keys.push_back(MakeKey(streamer, receiver));
        }
        std::ranges::sort(keys);
        const auto ends = receiverEnds.find(streamer);
        if (ends != receiverEnds.end() && ends->second.Fall()) {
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
    if (found == newNumbers_.end()) {
        const bool isRenumbered = parms_.rx_modify_renumber && !parms_.rx_modify_reverse;
        const std::int64_t number = isRenumbered ? GetNumberRange().second + 1 : receiver;
        found = newNumbers_.emplace(MakeKey(streamer, receiver), number).first;
    }
    return static_cast<int>(found->second);
}

std::pair<std::int64_t, std::int64_t> ExtractRxModifier::GetNumberRange() const {
    const auto byNumber = [](const auto &a, const auto &b) { return a.second < b.second; };
    const auto [lowest, highest] = std::minmax_element(newNumbers_.begin(), newNumbers_.end(), byNumber);
    return newNumbers_.empty() ? std::pair<std::int64_t, std::int64_t>() : std::pair{lowest->second, highest->second};
}

} // namespace Domain
