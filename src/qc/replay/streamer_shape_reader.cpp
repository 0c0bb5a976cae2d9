/*
 * Reads a P1 file shot by shot into the data for a streamer shape plot. Begin opens the reader,
 * each Step passes one shot to the collector, and once the shots run out further steps let the
 * reader verify until Finish reports problems and takes the data. The collector gives vessels,
 * streamers and tail buoys slots that hold for the whole file, so that a slot means the same node
 * in every shot. Step and Finish depend on the reader from Begin, and End drops reader and
 * collector but leaves the result.
 */
#include "qc/replay/streamer_shape_reader.h"

#include "foundation/text/string_utils.h"
#include "p1/reader/p1_reader.h"

#include <algorithm>
#include <cstdlib>

namespace Domain {

namespace {

using Data = StreamerShapeData;

/// Gives the nodes of one kind their slots, in the order in which they first appear.
class NodeSlots {
  public:
    explicit NodeSlots(int most) : most_(most) {}

    // Frees the slots for the next shot but keeps the known nodes, so a node finds its old slot
    // again.
    void BeginShot() { isTaken_.assign(nodes.size(), false); }

    /// Records of one shot that have the same numbers get a slot each.
    void Add(const P1Record &record, std::vector<Data::Node> &list) {
        int slot = 0;
        // Looks for the first slot with these numbers that this shot hasn't used. Of two records
        // with the same new numbers, the first may get slot 0 and the second slot 1, and the next
        // shot repeats that.
        while (slot < std::ssize(nodes) && (isTaken_[slot] || nodes[slot] != record.numbers)) {
            ++slot;
        }
        // Checked before the list grows, so a slot is always below the limit that also sizes the
        // selection's bitsets.
        if (slot == most_) {
            hasOverflowed = true;
            return;
        }
        if (slot == std::ssize(nodes)) {
            nodes.push_back(record.numbers);
            isTaken_.push_back(false);
        }
        isTaken_[slot] = true;
        // A record without a position still uses up its slot, so that a later one with the same
        // numbers doesn't slip into it. The insertion keeps the list in slot order, whatever the
        // order of the records.
        if (record.HasGrid()) {
            list.insert(std::ranges::upper_bound(list, slot, {}, &Data::Node::slot),
                        {slot, {record.easting, record.northing}});
        }
    }

    std::vector<P1NodeNumbers> nodes;
    bool hasOverflowed = false;

  private:
    const int most_;
    std::vector<bool> isTaken_;
};

/// Gathers the receivers of one streamer, shot after shot.
struct StreamerSlot {
    int number = 0;
    // Position of the first receiver in the shot that has one; the offsets count from here.
    App::Coord2D head;
    std::vector<Data::Offset> offsets;
    std::vector<int> receiverNumbers;
    // The list that the latest stored shot of this streamer uses, shared with later shots while
    // the numbers stay the same.
    std::shared_ptr<const std::vector<int>> lastNumbers;

    void Add(const P1Record &record) {
        if (offsets.empty()) {
            head = {record.easting, record.northing};
        }
        // Subtracted before narrowing: near 6,000,000 a float moves in steps of 0.5, but near
        // 6,000 in steps below 0.001.
        offsets.push_back({static_cast<float>(record.easting - head.x), static_cast<float>(record.northing - head.y)});
        receiverNumbers.push_back(record.GetReceiverNumber());
    }
};

// Starting from zero is right because the first offset is the head itself, at 0, 0.
App::BoundingBox BoundsOf(const std::vector<Data::Offset> &offsets) {
    Data::Offset low{};
    Data::Offset high{};
    for (const Data::Offset offset : offsets) {
        low = {std::min(low.x, offset.x), std::min(low.y, offset.y)};
        high = {std::max(high.x, offset.x), std::max(high.y, offset.y)};
    }
    return {low.x, high.x, low.y, high.y};
}

} // namespace

class StreamerShapeFileReadProcess::Collector {
  public:
    bool HasShots() const { return !data_.Shots.empty(); }

    void Add(const P1Shot &p1Shot) {
        const std::vector<P1Record> &records = p1Shot.GetRecords();
        // Decided once, before the first shot is added: if that shot has no tail buoys, floats
        // take their place for the whole file.
        if (!HasShots() && std::ranges::count(records, NodeType::Tailbuoy, &P1Record::nodeType) == 0) {
            takesFloats_ = true;
        }
        Data::Shot &shot = data_.Shots.emplace_back();
        shot.sp = p1Shot.GetSPNumber();
        vessels_.BeginShot();
        tailbuoys_.BeginShot();
        StreamerSlot *streamer = nullptr;
        for (const P1Record &record : records) {
            if (record.IsReceiver()) {
                // Looked up again only when the streamer number changes. The lookup may grow the
                // list and move its elements, so the pointer must always be replaced by the
                // result.
                if (!streamer || streamer->number != record.GetStreamerNumber()) {
                    streamer = FindStreamer(record.GetStreamerNumber());
                }
                if (streamer && record.HasGrid()) {
                    streamer->Add(record);
                }
            } else if (record.IsVessel()) {
                vessels_.Add(record, shot.vessels);
            } else if (record.IsFiringSource() && record.HasGrid()) {
                // If a shot has several firing sources with a position, the last one stays.
                shot.source = App::Coord2D{record.easting, record.northing};
                data_.HasSource = true;
            } else if (record.Is(NodeType::Tailbuoy) || (takesFloats_ && record.Is(NodeType::Float))) {
                tailbuoys_.Add(record, shot.tailbuoys);
            }
        }
        // Waits for the end of the shot, since a streamer's records need not stand together.
        StoreStreamers(shot);
    }

    /// Empty when all found a slot.
    std::string GetOverflowText() const {
        std::vector<std::string> texts;
        const auto check = [&texts](bool hasOverflowed, int most, const std::string &kind) {
            if (hasOverflowed) {
                texts.push_back("Only the first " + std::to_string(most) + " " + kind + " of the file are plotted.");
            }
        };
        check(vessels_.hasOverflowed, Data::MostVessels, "vessels");
        check(hasTooManyStreamers_, Data::MostStreamers, "streamers");
        check(tailbuoys_.hasOverflowed, Data::MostTailbuoys, "tail buoys");
        return Utils::JoinStrings(texts, "\n");
    }

    // Moves the data out, so it can be called once, after the last shot.
    Data TakeData() {
        data_.VesselCount = static_cast<int>(vessels_.nodes.size());
        data_.StreamerCount = static_cast<int>(streamers_.size());
        data_.TailbuoyCount = static_cast<int>(tailbuoys_.nodes.size());
        for (int slot = 0; slot < data_.TailbuoyCount; ++slot) {
            const int number = tailbuoys_.nodes[slot].streamerNumber;
            const auto streamer = std::ranges::find(streamers_, number, &StreamerSlot::number);
            // Links the buoy to the slot of the streamer it names: with streamers 1 to 4 in slots
            // 0 to 3, number 3 gives 2. A buoy without a streamer number goes by its own slot.
            data_.TailbuoyStreamers.push_back(number > 0 ? static_cast<int>(streamer - streamers_.begin()) : slot);
        }
        data_.RotateAboutFirstPoint(-data_.GetHeading());
        return std::move(data_);
    }

  private:
    // Null when the number is new and all slots are taken; the receivers of that streamer are then
    // left out. The pointer holds until the next new streamer.
    StreamerSlot *FindStreamer(int number) {
        if (const auto found = std::ranges::find(streamers_, number, &StreamerSlot::number);
            found != streamers_.end()) {
            return &*found;
        }
        if (streamers_.size() == Data::MostStreamers) {
            hasTooManyStreamers_ = true;
            return nullptr;
        }
        return &streamers_.emplace_back(StreamerSlot{.number = number});
    }

    void StoreStreamers(Data::Shot &shot) {
        shot.streamers.reserve(streamers_.size());
        for (int slot = 0; slot < std::ssize(streamers_); ++slot) {
            StreamerSlot &streamer = streamers_[slot];
            // A streamer without positions in this shot is left out, so an index in the shot's
            // list can differ from the slot stored with it.
            if (streamer.offsets.empty()) {
                continue;
            }
            // Most shots can share one list of numbers this way. The step needs another look only
            // when the list has changed.
            if (!streamer.lastNumbers || *streamer.lastNumbers != streamer.receiverNumbers) {
                streamer.lastNumbers = std::make_shared<const std::vector<int>>(streamer.receiverNumbers);
                LowerReceiverStep(streamer.receiverNumbers);
            }
            shot.streamers.push_back(
                {slot, streamer.head, streamer.offsets, streamer.lastNumbers, BoundsOf(streamer.offsets)});
            // Emptied for the next shot, whose first receiver then sets a new head; clear keeps
            // the memory for reuse.
            streamer.offsets.clear();
            streamer.receiverNumbers.clear();
        }
    }

    // Keeps the smallest difference other than zero between neighbours in the whole file; 0 means
    // none was found yet. The numbers 2, 4, 6, 10 give 2. The plotter breaks its lines wherever
    // the difference isn't this step.
    void LowerReceiverStep(const std::vector<int> &numbers) {
        for (std::size_t i = 1; i < numbers.size(); ++i) {
            const int step = std::abs(numbers[i] - numbers[i - 1]);
            if (step > 0 && (data_.MinReceiverStep == 0 || step < data_.MinReceiverStep)) {
                data_.MinReceiverStep = step;
            }
        }
    }

    Data data_;
    NodeSlots vessels_{Data::MostVessels};
    NodeSlots tailbuoys_{Data::MostTailbuoys};
    std::vector<StreamerSlot> streamers_;
    bool hasTooManyStreamers_ = false;
    bool takesFloats_ = false;
};

StreamerShapeFileReadProcess::StreamerShapeFileReadProcess(std::string path, P1ReaderParms parms)
    : path_(std::move(path)), parms_(std::move(parms)), collector_(std::make_unique<Collector>()) {}

// Defined here because the header only declares Collector and IP1Reader, and unique_ptr needs the
// full types to delete them.
StreamerShapeFileReadProcess::~StreamerShapeFileReadProcess() = default;

void StreamerShapeFileReadProcess::Begin() {
    std::string reason;
    reader_ = OpenP1Reader(parms_, path_, &reason);
    if (!reader_) {
        // The reason may already begin with the path, which would otherwise be shown twice.
        AddError("Could not create reader for file:\n\n" +
                 (reason.starts_with(path_) ? reason : path_ + "\n\n" + reason));
        SetFinished();
    }
}

void StreamerShapeFileReadProcess::Step() {
    // After the last shot, each step is one call of VerifyMore, until that has nothing left to do.
    if (isAtEnd_) {
        if (!reader_->VerifyMore()) {
            Finish();
        }
        return;
    }
    const P1ShotPtr shot = collector_->HasShots() ? reader_->GetNextShot() : reader_->GetFirstShot();
    isAtEnd_ = !shot;
    if (shot) {
        collector_->Add(*shot);
        SetCurrentShot(shot->GetSPNumber());
        // The lower limit of 1 avoids dividing by zero when the file size is 0.
        SetPercent(100.0 * reader_->GetCurrentPosition() / std::max<std::int64_t>(reader_->GetFileSize(), 1));
    }
}

void StreamerShapeFileReadProcess::Finish() {
    if (!collector_->HasShots()) {
        AddError("Could not find first shot in file:\n\n" + path_);
    } else if (reader_->Failed()) {
        AddError("Could not read beyond SP " + std::to_string(GetProgress().currentShot) + " in file:\n\n" + path_);
    }
    if (reader_->Failed()) {
        AddError(reader_->ErrorText());
    }
    for (const std::string &text : {reader_->GetSkippedLinesText(), collector_->GetOverflowText()}) {
        if (!text.empty()) {
            AddWarning(text);
        }
    }
    // Taken even after an error, so that the shots before a break in the file can still be
    // plotted.
    data_ = collector_->TakeData();
    SetFinished();
}

void StreamerShapeFileReadProcess::End() {
    reader_.reset();
    collector_.reset();
}

} // namespace Domain
