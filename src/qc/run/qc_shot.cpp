/*
 * Sorts the records of a shot into receivers and others and gives each receiver the slot it has in
 * the line's layout. QCReceiverLayout chains the slots of repeated numbers; QCShot::Take walks a
 * shot alongside it and fills its lists with pointers into the records of the shot it holds, which
 * is why the next Take makes them stale. Receivers without a slot become strangers, and
 * QCLateReceivers counts them across the line.
 */
#include "qc/run/qc_shot.h"

#include "foundation/text/string_utils.h"

#include <algorithm>
#include <utility>

namespace Domain {

namespace {

std::int64_t KeyOf(int streamer, int receiver) {
    // Streamer 2 and receiver 5 give 2 * 2^32 + 5 = 8589934597. The unsigned cast keeps the sign
    // bits of a negative receiver number out of the streamer's half.
    return (std::int64_t{streamer} << 32) | static_cast<std::uint32_t>(receiver);
}

std::int64_t KeyOf(const P1Record &record) { return KeyOf(record.GetStreamerNumber(), record.GetReceiverNumber()); }

} // namespace

double DepthOf(const P1Record &record, DataFormat format, DepthSource source) {
    const P1RecordExtras &extras = record.Extras();
    // Files of other formats fall to the default, whatever the configuration names.
    switch (format == DataFormat::P111 ? source : DepthSource::Default) {
    case DepthSource::Coord3:
        return record.hasBlankHeight ? NoValue : record.projectedHeight;
    case DepthSource::WaterDepth:
        return extras.waterDepthSet ? extras.waterDepthValue : NoValue;
    case DepthSource::PointDepth:
        return extras.pointDepthSet ? extras.pointDepthValue : NoValue;
    default:
        return DepthOf(record);
    }
}

QCReceiverLayout::QCReceiverLayout(std::vector<P1Record> receivers) : receivers_(std::move(receivers)) {
    for (const P1Record &receiver : receivers_) {
        keys_.push_back(KeyOf(receiver));
    }
    nextTwins_.resize(keys_.size());
    // Backwards, so that each chain starts at the lowest slot: for keys A, B, A slot 2 is entered
    // first, then slot 0 replaces it as the first and points to 2.
    for (std::size_t slot = keys_.size(); slot-- > 0;) {
        int &first = firstSlots_.try_emplace(keys_[slot], -1).first->second;
        nextTwins_[slot] = std::exchange(first, static_cast<int>(slot));
    }
}

int QCReceiverLayout::FindSlot(int streamer, int receiver) const {
    const auto found = firstSlots_.find(KeyOf(streamer, receiver));
    return found == firstSlots_.end() ? -1 : found->second;
}

void QCShot::Take(P1ShotPtr shot) {
    shot_ = std::move(shot);
    const std::vector<P1Record> &records = shot_->GetRecords();
    const std::vector<std::int64_t> &keys = layout_.keys_;
    others_.clear();
    strangers_.clear();
    bySlot_.assign(keys.size(), nullptr);
    receivers_.resize(records.size());
    slotsOfReceivers_.resize(records.size());

    std::size_t count = 0;
    std::size_t next = 0; // nearly every receiver follows the same one as in the first shot
    for (const P1Record &record : records) {
        if (!record.IsReceiver()) {
            if (!record.Is(NodeType::Unknown)) {
                others_.push_back(&record);
            }
            continue;
        }
        // The guess spares the lookup. With slots for receivers 1 to 4 and a shot of 1, 3, 4,
        // receiver 3 is looked up and sets next to 3, where 4 matches at once.
        const bool isNext = next < keys.size() && keys[next] == KeyOf(record) && !bySlot_[next];
        const int slot = isNext ? static_cast<int>(next) : FindFreeSlot(record);
        if (slot >= 0) {
            next = static_cast<std::size_t>(slot);
            bySlot_[next++] = &record;
        } else {
            strangers_.push_back(&record);
        }
        receivers_[count] = &record;
        slotsOfReceivers_[count++] = slot;
    }
    receivers_.resize(count);
    slotsOfReceivers_.resize(count);
}

int QCShot::FindFreeSlot(const P1Record &receiver) const {
    int slot = layout_.FindSlot(receiver.GetStreamerNumber(), receiver.GetReceiverNumber());
    // Slots that this shot has filled are skipped: where the layout has two twins, the second
    // equal receiver takes the second and a third becomes a stranger.
    while (slot >= 0 && bySlot_[static_cast<std::size_t>(slot)]) {
        slot = layout_.NextTwin(slot);
    }
    return slot;
}

ShotTime QCShot::GetShotTime(const ShotTime *previous) const {
    // The shot is asked directly if its first record will serve; otherwise a shot made of the
    // first non-receiver alone gives the time.
    if (others_.empty() || others_.front() == shot_->GetRecords().data()) {
        return shot_->GetShotTime(previous);
    }
    P1Shot leading;
    leading.GetRecords().push_back(*others_.front());
    return leading.GetShotTime(previous);
}

void QCLateReceivers::Add(const QCShot &shot, const QCReceiverLayout &layout) {
    for (const P1Record *record : shot.Strangers()) {
        const int number = record->GetReceiverNumber();
        if (number == 0 || layout.FindSlot(record->GetStreamerNumber(), number) >= 0) {
            continue; // fills up a line of the file, or comes twice
        }
        // The set counts a receiver once however many shots have it; the text names only the
        // first.
        if (keys_.insert(KeyOf(*record)).second && first_.empty()) {
            first_ = record->GetShortName() + " at SP " + std::to_string(shot.GetSPNumber());
        }
    }
}

std::string QCLateReceivers::Text() const {
    return keys_.empty()
               ? std::string()
               : Utils::FormatCount(static_cast<int>(keys_.size()), "receiver") +
                     " not checked, since the first shots lack them. The first one: " + first_ +
                     ". To have them checked, raise \"Shot count for initialisation\" in Project / Edit Project.";
}

const P1Record *QCShot::FindVessel(std::string &leader) const {
    const auto first = std::ranges::find_if(others_, &P1Record::IsVessel);
    if (first == others_.end()) {
        return nullptr;
    }
    const std::string name = leader.empty() ? (*first)->GetNodeName() : leader;
    const auto found = std::find_if(first, others_.end(), [&name](const P1Record *record) {
        return record->IsVessel() && record->HasGrid() && record->GetNodeName() == name;
    });
    if (found == others_.end()) {
        return nullptr;
    }
    // A lone vessel leaves the leader empty, so its name may change from shot to shot.
    if (leader.empty() && std::ranges::count_if(others_, &P1Record::IsVessel) > 1) {
        leader = name;
    }
    return *found;
}

const P1Record *QCShot::FindReceiver(int streamer, int receiver) const {
    const P1Record *found = nullptr;
    // A record without a position never displaces one that has it; strangers come after the twins
    // and so win over them.
    const auto consider = [&found](const P1Record *record) { found = record && record->HasGrid() ? record : found; };
    for (int slot = layout_.FindSlot(streamer, receiver); slot >= 0; slot = layout_.NextTwin(slot)) {
        consider(bySlot_[static_cast<std::size_t>(slot)]);
    }
    for (const P1Record *stranger : strangers_) {
        if (KeyOf(*stranger) == KeyOf(streamer, receiver)) {
            consider(stranger);
        }
    }
    return found;
}

} // namespace Domain
