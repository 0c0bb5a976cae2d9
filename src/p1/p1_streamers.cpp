/*
 * Keeps a list of streamers with their receiver ranges, and apart from it a simple count of
 * receivers by streamer. In P1Streamers, BuildFromReceiverRecords adds and updates entries,
 * ReplaceReceivers also removes some, and BuildStreamersInfo sums up the result. The order of the
 * list matters: sorting changes which streamer counts as the first. P1StreamerInfo is fed one
 * record at a time and passes over those that are no receivers.
 */
#include "p1/p1_streamers.h"

#include "p1/p1_node.h"

#include <algorithm>

namespace Domain {

void P1Streamer::SetDefaultNames() {
    if (name.empty()) {
        name = "Streamer " + std::to_string(num);
    }
    if (short_name.empty()) {
        short_name = StreamerShortName(num);
    }
}

std::string P1Streamer::GetFirstReceiverLabel() const { return ReceiverName(num, first_rcvr_num); }

bool CompareStreamerAcrossOffset(const P1Streamer &a, const P1Streamer &b) { return a.across_offset > b.across_offset; }

int P1Streamers::IndexOf(int number) const {
    // An unknown number gives the size of the list, one past the last index; GetStreamer passes
    // that on and leaves it to IsValidIndex to refuse it.
    const auto streamer = std::ranges::find(streamers_, number, &P1Streamer::num);
    return static_cast<int>(streamer - streamers_.begin());
}

bool P1Streamers::GetStreamerAt(int index, P1Streamer &streamer) const {
    if (!IsValidIndex(index)) {
        return false;
    }
    streamer = streamers_[static_cast<std::size_t>(index)];
    return true;
}

bool P1Streamers::GetStreamer(int number, P1Streamer &streamer) const {
    return GetStreamerAt(IndexOf(number), streamer);
}

int P1Streamers::GetFirstStreamerNumber() const { return streamers_.empty() ? 0 : streamers_.front().num; }

void P1Streamers::AddStreamer(std::string shortName, int number) {
    P1Streamer &streamer = streamers_.emplace_back();
    streamer.num = number;
    streamer.short_name = std::move(shortName);
    // Needs the number set above, from which missing names are made: 3 gives "Streamer 3".
    streamer.SetDefaultNames();
}

void P1Streamers::SetStreamerDetails(int number, double across, double along, double above) {
    if (HasStreamer(number)) {
        P1Streamer &streamer = streamers_[static_cast<std::size_t>(IndexOf(number))];
        streamer.across_offset = across;
        streamer.along_offset = along;
        streamer.above_offset = above;
    }
}

void P1Streamers::BuildFromReceiverRecords(const std::vector<P1Record> &records) {
    std::map<int, std::vector<int>> receivers;
    for (const P1Record &record : records) {
        if (record.IsReceiver()) {
            receivers[record.GetStreamerNumber()].push_back(record.GetReceiverNumber());
        }
    }
    for (const auto &[number, receiverNumbers] : receivers) {
        if (!HasStreamer(number)) {
            AddStreamer({}, number);
        }
        // Looked up only after AddStreamer, since adding may move the elements of the list.
        P1Streamer &streamer = streamers_[static_cast<std::size_t>(IndexOf(number))];
        streamer.num_rcvrs = static_cast<int>(receiverNumbers.size());
        streamer.first_rcvr_num = receiverNumbers.front();
        // First, middle and last go by the order of the records, not by size. Receivers 1 to 4
        // give index 4 / 2 = 2, which is number 3. There is at least one entry, because a streamer
        // gets into the map only along with a receiver.
        streamer.mid_rcvr_num = receiverNumbers[receiverNumbers.size() / 2];
        streamer.last_rcvr_num = receiverNumbers.back();
    }
}

void P1Streamers::ReplaceReceivers(const std::vector<P1Record> &records) {
    // BuildFromReceiverRecords takes nothing out, so streamers whose number no longer occurs in
    // the records have to go here. Those with a receiver count of 0 stay.
    std::erase_if(streamers_, [&records](const P1Streamer &streamer) {
        return streamer.num_rcvrs > 0 &&
               std::ranges::find(records, streamer.num, &P1Record::GetStreamerNumber) == records.end();
    });
    BuildFromReceiverRecords(records);
}

// The largest offset comes first, and streamers with equal offsets keep their order.
void P1Streamers::SortByAcrossOffset() { std::ranges::stable_sort(streamers_, CompareStreamerAcrossOffset); }

P1StreamersInfo P1Streamers::BuildStreamersInfo() const {
    P1StreamersInfo info;
    for (const P1Streamer &streamer : streamers_) {
        info.names.push_back(streamer.name);
        info.nums.push_back(streamer.num);
        info.total_rcvrs += streamer.num_rcvrs;
        info.max_rcvrs = std::max(info.max_rcvrs, streamer.num_rcvrs);
        // Of two streamers with the same number the later one wins in these maps, while both count
        // in the total.
        info.rcvr_counts[streamer.num] = streamer.num_rcvrs;
        info.first_rcvr_nums[streamer.num] = streamer.first_rcvr_num;
        info.mid_rcvr_nums[streamer.num] = streamer.mid_rcvr_num;
        info.last_rcvr_nums[streamer.num] = streamer.last_rcvr_num;
    }
    if (HasStreamers()) {
        info.first_streamer_rcvrs = streamers_.front().num_rcvrs;
    }
    return info;
}

bool P1Streamers::operator==(const P1Streamers &other) const {
    // Offsets don't count but the order of the list does, so sorting can make equal lists differ.
    return std::ranges::equal(streamers_, other.streamers_, [](const P1Streamer &a, const P1Streamer &b) {
        return a.name == b.name && a.short_name == b.short_name && a.num_rcvrs == b.num_rcvrs &&
               a.first_rcvr_num == b.first_rcvr_num && a.last_rcvr_num == b.last_rcvr_num;
    });
}

void P1StreamerInfo::AddRecord(const P1Record &record) {
    if (!record.IsReceiver()) {
        return;
    }
    Info &info = streamers_[record.GetStreamerNumber()];
    // Only the first receiver of a streamer finds the count at 0, so its short name becomes the
    // streamer's name and later ones just add to the count.
    if (info.num_rcvrs++ == 0) {
        info.name = record.GetShortName();
    }
}

std::vector<int> P1StreamerInfo::GetStreamerNumbers() const {
    std::vector<int> numbers;
    for (const auto &[number, info] : streamers_) {
        numbers.push_back(number);
    }
    return numbers;
}

int P1StreamerInfo::GetReceiverCount(int streamer) const {
    const auto found = streamers_.find(streamer);
    // A known streamer has at least 1 receiver, so -1 can only mean an unknown one.
    return found == streamers_.end() ? -1 : found->second.num_rcvrs;
}

std::string P1StreamerInfo::GetStreamerName(int streamer) const {
    const auto found = streamers_.find(streamer);
    return found == streamers_.end() ? std::string() : found->second.name;
}

} // namespace Domain
