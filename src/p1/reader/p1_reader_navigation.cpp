/*
 * Finds shots by SP or by stepping along the line, and answers questions that take a few shots,
 * such as the last record of a node. A lookup goes through `GetShotAtSPOfNodes`, which gets the
 * file position from `FindShotPosition`, moves the stream there and reads. The index in
 * `shotsInfo_` grows from the header on, and `indexEnd_` marks how far it is complete. All reading
 * moves one shared stream, so `GetNextShot` goes on behind whatever was read last.
 */
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "p1/first_receivers.h"
#include "p1/reader/p1_reader_base.h"

#include <algorithm>

namespace Domain {

namespace {

// With 10, a step from SP 100 on a rising line tries 101 to 111, so it still gets across when 101
// to 110 are missing.
constexpr int WidestGap = 10; ///< missing SPs that a step crosses

int NextSP(int sp, int step) { return Utils::SaturatedToInt(static_cast<double>(sp) + step); }

double SquaredDistance(const P1Record &a, const P1Record &b) {
    const double east = a.easting - b.easting;
    const double north = a.northing - b.northing;
    return east * east + north * north;
}

// Searches backwards, so the node's last record with a grid position wins. The pointer is into
// `shot` and holds only as long as that lives.
const P1Record *FindRecordFromEnd(const P1Shot &shot, const P1Record &node) {
    const auto &records = shot.GetRecords();
    const auto found = std::find_if(records.rbegin(), records.rend(), [&](const P1Record &record) {
        return record.IsSameNode(node) && record.HasGrid() && record.GetLineName() == node.GetLineName() &&
               record.GetShortName() == node.GetShortName();
    });
    return found == records.rend() ? nullptr : &*found;
}

} // namespace

// Header records gathered before a jump don't belong to the positions behind it, so they go. The
// line counts stay: `LineCount::Add` ignores lines that it has passed already.
void P1ReaderBase::MoveTo(std::int64_t position, int lineNumber) {
    lines_.MoveTo(position, lineNumber);
    place_.endOfData = false;
    place_.lateHeader.clear();
}

P1ShotPtr P1ReaderBase::GetFirstShotOfNodes(const P1NodeRegistry *nodes) {
    MoveTo(dataStart_, dataStartLine_);
    place_.skipped = {};
    place_.shortLines = 0;
    place_.partlyRead = {};
    place_.otherLines = {};
    place_.strayLines = 0;
    place_.cutOffText.clear();
    return ReadShotAtPosition(nodes);
}

// Takes samples: a 320 MiB file is read for 1 MiB at every 10 MiB, one of up to 32 MiB without
// gaps. So false for a larger file only means that no sample showed another line name.
bool P1ReaderBase::HasOtherLineWithin() {
    constexpr std::int64_t PlaceSize = 1 << 20;
    constexpr int MostPlaces = 32;
    const PlaceKeeper keeper(*this);
    const P1GeneralInfo &info = ScannedInfo();
    const bool isP111 = info.dataFormat == DataFormat::P111;
    const std::int64_t step = std::max(PlaceSize, lines_.Size() / MostPlaces);
    for (std::int64_t place = dataStart_; place < lines_.Size(); place += step) {
        P1Line line;
        lines_.MoveTo(place);
        if (place > dataStart_) {
            lines_.Previous(line); // to the start of a line
        }
        ShotAtHand shot; // the first one may have begun before
        while (lines_.Position() < place + PlaceSize && lines_.Next(line)) {
            if (line.kind != P1LineKind::Position) {
                continue;
            }
            const P1LineHead head = isP111 ? HeadOfP111Line(line.text) : HeadOfP190Line(line.text);
            if (shot.IsEndedBy(head)) {
                const std::string name(head.lineName);
                if (!name.empty() && (isP111 ? Utils::DecodeUnicodeEscapes(name) : name) != info.lineName) {
                    return true;
                }
                shot = {};
            }
            shot.Add(head);
        }
    }
    return false;
}

P1ShotPtr P1ReaderBase::GetLastShot(bool countLines) {
    ScannedInfo();
    if (lastShotPosition_ < 0) {
        return nullptr;
    }
    const int sp = Utils::SaturatedToInt(generalInfo_.lastSP);
    // The index keeps the first shot of an SP, while `lastShotPosition_` is that of the last one.
    // Where the SP was shot twice the positions differ, and the indexed line number would be
    // wrong; 0 then stands for unknown.
    int lineNumber = shotsInfo_.GetFilePosition(sp) == lastShotPosition_ ? shotsInfo_.GetLineNumber(sp) : 0;
    if (countLines && lineNumber <= 0) {
        lineNumber = lines_.LineNumberAt(lastShotPosition_);
    }
    MoveTo(lastShotPosition_, lineNumber);
    return ReadShotAtPosition(nullptr);
}

P1ShotPtr P1ReaderBase::GetShotAtSPOfNodes(int sp, const P1NodeRegistry *nodes) {
    ScannedInfo();
    const std::int64_t position = lastShotPosition_ < 0 ? -1 : FindShotPosition(sp);
    if (position < 0) {
        return nullptr;
    }
    const int lineNumber = shotsInfo_.GetLineNumber(sp);
    MoveTo(position, lineNumber > 0 ? lineNumber : lines_.LineNumberAt(position));
    P1ShotPtr shot = ReadShotAtPosition(nodes);
    // Where none of the shot's lines could be read, the next one comes.
    return shot && shot->GetFilePosition() == position ? shot : nullptr;
}

void P1ReaderBase::IndexShot(int sp, std::int64_t start, std::int64_t position, int lineNumber, App::DateTime time,
                             int day) {
    const std::int64_t known = shotsInfo_.GetFilePosition(sp);
    if (known < 0 || position <= known) { // of shots with one SP the first in the file counts
        shotsInfo_.AddShotWithTime(sp, position, lineNumber, time, day);
    }
    // The index may only grow without a gap. With `indexEnd_` at 5000, a shot read from 5000 to
    // 6200 moves it to 6200; one read from 9000 doesn't, as an earlier shot with the same SP could
    // lie between.
    if (start <= std::max(indexEnd_, dataStart_) && lines_.Position() > indexEnd_) {
        indexEnd_ = lines_.Position();
        indexEndLine_ = lines_.LineNumber();
    }
}

std::int64_t P1ReaderBase::FindShotPosition(int sp) {
    // No search by halves: lines may turn back or have parts that were shot again, and the shot's line number needs all
    // the bytes before it anyway.
    const auto isIndexed = [this](int shot, std::int64_t end) {
        const std::int64_t known = shotsInfo_.GetFilePosition(shot);
        return known >= 0 && known < end;
    };
    // An SP known only from behind `indexEnd_`, such as that of the last shot, isn't settled: the
    // same SP may come earlier.
    if (!isIndexed(sp, indexEnd_)) {
        const PlaceKeeper place(*this);
        if (indexEnd_ > dataStart_) {
            MoveTo(indexEnd_, indexEndLine_ > 0 ? indexEndLine_ : lines_.LineNumberAt(indexEnd_));
        } else {
            MoveTo(dataStart_, dataStartLine_);
        }
        std::int64_t position = -1;
        int found = -1;
        // Ends behind the first line with `sp`, or at the end of the file when there is none. So
        // the first lookup of a missing SP reads all the rest, and later ones start from there.
        do {
            found = FindNextSP(lines_.Size(), position);
            if (position >= 0 && !isIndexed(found, position + 1)) {
                shotsInfo_.AddShot(found, position, 0);
            }
        } while (position >= 0 && found != sp);
        // Taken before `place` goes out of scope and moves the stream back.
        indexEnd_ = lines_.Position();
        indexEndLine_ = lines_.LineNumber();
    }
    return shotsInfo_.GetFilePosition(sp);
}

// Gives 50 for 0 or less and 1000050 at most; the bounds also keep the sum within an int.
int P1ReaderBase::MostShotsToSearch() const { return std::clamp(parms_.NumShotsForNodeSearch, 0, 1000000) + 50; }

P1ShotPtr P1ReaderBase::GetFirstShotWithReceivers() {
    P1ShotPtr shot = GetFirstShot();
    for (int count = 1; shot && !shot->HasReceivers(); ++count) {
        shot = count < MostShotsToSearch() ? GetNextShot() : nullptr;
    }
    return shot;
}

std::vector<P1Record> P1ReaderBase::GetFirstReceivers(int firstSP, int lastSP) {
    return ReceiversFrom(GetShotAtSP(firstSP), lastSP);
}

std::vector<P1Record> P1ReaderBase::ReceiversFrom(P1ShotPtr shot, std::optional<int> lastSP) {
    const std::string error = error_;
    std::vector<P1Record> receivers;
    int shotsWith = 0;
    int shotsWithout = 0;
    while (shot) {
        AddReceiversOfShot(*shot, receivers);
        // Once the list has receivers, a further shot counts in `shotsWith` even if it has none
        // itself. With a search parameter of 3, reading ends with the second shot behind the one
        // that brought the first receivers.
        ++(receivers.empty() ? shotsWithout : shotsWith);
        const bool isLast = shotsWith >= std::max(parms_.NumShotsForNodeSearch, 1) ||
                            shotsWithout >= MostShotsToSearch() || shot->GetSPNumber() == lastSP;
        shot = isLast ? nullptr : GetNextShot();
    }
    error_ = error;
    return receivers;
}

std::int64_t P1ReaderBase::GetShotStartPosition(int sp) {
    const P1ShotPtr shot = GetShotAtSP(sp);
    return shot ? shot->GetFilePosition() : -1;
}

std::int64_t P1ReaderBase::GetShotEndPosition(int sp) {
    const P1ShotPtr shot = GetShotAtSP(sp);
    return shot ? shot->GetEndFilePosition() : -1;
}

P1ShotPtr P1ReaderBase::FindShot(int sp, int step, int count) {
    for (int i = 0; i <= count; ++i, sp = NextSP(sp, step)) {
        if (P1ShotPtr shot = GetShotAtSP(sp)) {
            return shot;
        }
    }
    return nullptr;
}

P1ShotPtr P1ReaderBase::FindShotForward(int sp, int count) {
    return FindShot(sp, ScannedInfo().spDirection > 0 ? 1 : -1, count);
}

P1ShotPtr P1ReaderBase::FindShotBackward(int sp, int count) {
    return FindShot(sp, ScannedInfo().spDirection < 0 ? 1 : -1, count);
}

P1ShotPtr P1ReaderBase::StepShots(int sp, int steps) {
    const bool rising = ScannedInfo().spDirection > 0;
    // On a falling line, 2 steps lower the SP and -2 raise it.
    const int step = rising == (steps > 0) ? 1 : -1;
    if (steps == 0) {
        return GetShotAtSP(sp);
    }
    P1ShotPtr shot;
    for (int i = 0; i != steps; i += steps > 0 ? 1 : -1) {
        shot = FindShot(NextSP(sp, step), step, WidestGap);
        // A line that ends before all steps are done gives null, not the last shot reached.
        if (!shot) {
            break;
        }
        sp = shot->GetSPNumber();
    }
    return shot;
}

bool P1ReaderBase::FindLastRecord(const P1Record &first, P1Record &last) {
    if (ScannedInfo().lastSP == 0) {
        return false;
    }
    const int step = generalInfo_.spDirection == 1 ? -1 : 1;
    const int firstSP = Utils::SaturatedToInt(generalInfo_.firstSP);
    P1ShotPtr shot = GetLastShot(false);
    while (shot) {
        if (const P1Record *found = FindRecordFromEnd(*shot, first)) {
            last = *found;
            last.DetachText();
            return true;
        }
        const int sp = shot->GetSPNumber();
        shot = FindShot(NextSP(sp, step), step, WidestGap);
        // Walking back ends before the first shot, so a node found only there gives false. A line
        // of one shot is still searched, as this test comes after the search.
        if (shot && shot->GetSPNumber() == firstSP) {
            break;
        }
    }
    return false;
}

// False means unknown, and only known answers are kept, so a failure is tried again at the next
// call. Without a kept answer this may jump to the start of the file and leave the reader
// elsewhere.
bool P1ReaderBase::IsReceiverNumberingReversed(int streamer, bool &reversed) {
    reversed = false;
    const auto known = receiverOrders_.find(streamer);
    if (known != receiverOrders_.end()) {
        reversed = known->second;
        return true;
    }
    if (!GetGeneralInfo(false).streamers.HasStreamer(streamer)) {
        return false;
    }
    const P1ShotPtr shot = GetFirstShotWithReceivers();
    if (!shot) {
        return false;
    }
    const P1Record *first = nullptr;
    const P1Record *second = nullptr;
    for (const P1Record &record : shot->GetRecords()) {
        if (record.IsReceiver() && record.GetStreamerNumber() == streamer) {
            (first ? second : first) = &record;
        }
        if (second) {
            break;
        }
    }
    const P1Record *vessel = shot->FindVesselRecord();
    for (const P1Record &record : shot->GetRecords()) {
        if (first && record.IsVessel() && record.GetVesselNumber() == first->GetVesselNumber()) {
            vessel = &record; // another one may be kilometres behind
        }
    }
    if (!vessel || !second) {
        return false;
    }
    const bool firstIsNearer = SquaredDistance(*vessel, *second) >= SquaredDistance(*vessel, *first);
    const P1Record &near = firstIsNearer ? *first : *second;
    const P1Record &far = firstIsNearer ? *second : *first;
    // With receiver 240 at 200 m from the vessel and 239 at 212 m, the nearer one has the higher
    // number: reversed.
    reversed = near.GetReceiverNumber() > far.GetReceiverNumber();
    receiverOrders_[streamer] = reversed;
    return true;
}

} // namespace Domain
