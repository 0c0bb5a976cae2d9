#include "tools/split/split_file_processor_p1.h"

#include "p1/edit/stamped_header.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

namespace Domain {

namespace {

/// What files write for a coordinate that isn't known.
constexpr double NoPosition = 9999999.9;

/// A receiver is inside when any of its midpoints is.
Sides FileOfReceiver(Sides tested) { return tested == Sides::Both ? Sides::Inside : tested; }

} // namespace

void SplitFileProcessorP1::OpenInput() {
    std::string reason;
    reader_ = OpenP1Reader(job_.parms.ReaderParms, job_.input.GetFullPathName(), &reason);
    if (!reader_) {
        throw std::runtime_error("Cannot open " + job_.input.GetFullPathName() + ": " + reason);
    }
    if (reader_->GetGeneralInfo(false).dataFormat != job_.input.dataFormat) {
        throw std::runtime_error("The file has another format than when it was listed.");
    }
    bool isStated = false;
    if (const int sequence = reader_->FindSequenceNumber({}, isStated); isStated) {
        headerSequence_ = sequence;
    }
    CopyHeader();
}

void SplitFileProcessorP1::CopyHeader() {
    constexpr std::size_t MostBytes = 64 * 1024 * 1024; // more than any header has
    const P1GeneralInfo info = reader_->GetGeneralInfo(false);
    const auto isHeader = [&](LineKind kind) {
        return kind == LineKind::Header || (kind == LineKind::Other && source_->Position() <= info.dataStartPosition);
    };
    std::vector<P1HeaderRecord> header;
    std::size_t bytes = 0;
    std::int64_t end = 0;
    for (std::string_view line; bytes < MostBytes && source_->ReadLineView(line) && isHeader(ReadHead(line).kind);
         end = source_->Position()) {
        header.emplace_back().text = line;
        bytes += line.size() + sizeof(P1HeaderRecord);
    }
    source_->Seek(end);

    const bool isVersion2 = IsPx11Version2(info.revision);
    for (const Sides side : EachSide) {
        const HeaderStamp stamp{"Split Files", job_.outputs.Path(side), {job_.input.GetFullPathName()}, isVersion2};
        for (const std::string &line : StampedHeader(job_.input.dataFormat, header, stamp)) {
            job_.outputs.WriteLine(side, line);
        }
    }
}

void SplitFileProcessorP1::Step() {
    const P1ShotPtr shot = lines_.empty() ? reader_->GetFirstShot() : reader_->GetNextShot();
    finished_ = !shot;
    if (finished_ && reader_->Failed()) {
        return;
    }

    // A shot of the reader is one or more of ours: it joins lines with equal SPs, and passes over unreadable shots.
    std::span<const P1Record> records = shot ? shot->GetRecords() : std::span<const P1Record>();
    const std::int64_t end = shot ? shot->GetEndFilePosition() : std::numeric_limits<std::int64_t>::max();
    std::string_view line;
    for (std::int64_t position; (position = source_->Position()) < end && source_->ReadLineView(line);) {
        std::size_t count = 0;
        while (count < records.size() && records[count].streamPosition == position) {
            ++count;
        }
        TakeLine(line, records.first(count));
        records = records.subspan(count);
    }
    if (!records.empty()) {
        throw std::runtime_error(source_->Failed() ? source_->ErrorText() : "The lines of a shot could not be found.");
    }
    EndShot(finished_);
}

void SplitFileProcessorP1::TakeLine(std::string_view line, std::span<const P1Record> records) {
    const LineHead head = ReadHead(line);
    if (head.kind == LineKind::Position || head.kind == LineKind::Receivers) {
        if (head.sp || !head.lineName.empty()) {
            if (hasShot_ && BeginsShot(head, {head.kind, sp_, lastName_, lastTime_})) {
                EndShot(false);
            }
            sp_ = sp_ ? sp_ : head.sp;
            if (!head.lineName.empty()) {
                lastName_ = head.lineName;
                lastTime_ = head.time;
                lineName_ = lineName_.empty() ? lastName_ : lineName_;
            }
        }
        hasShot_ = true;
    }
    const std::size_t begin = text_.size();
    Hold(line, text_, held_.size());
    held_.push_back({begin, text_.size(), records, head.kind});
}

void SplitFileProcessorP1::EndShot(bool endsFile) {
    // What stands behind the last shot and its "EOF" belongs to none. In a file without shots it is no survey data.
    const Sides sides = hasShot_ ? TestShot() : lines_.empty() ? Sides::None : Sides::Both;
    if (hasShot_ || (lines_.empty() && std::ranges::count(held_, LineKind::Other, &HeldLine::kind) > 0)) {
        NoteShot(sides);
    }

    // Notes on a shot that is still to come wait for it.
    std::size_t count = held_.size();
    for (std::size_t i = count;
         !endsFile && i-- > 0 && held_[i].kind != LineKind::Position && held_[i].kind != LineKind::Receivers;) {
        if (held_[i].kind == LineKind::Note && !SidesOfNote(held_[i])) {
            count = i;
        }
    }
    WriteLines(count, sides);

    const std::size_t written = count == 0 ? 0 : held_[count - 1].end;
    text_.erase(0, written);
    held_.erase(held_.begin(), held_.begin() + static_cast<std::ptrdiff_t>(count));
    for (HeldLine &line : held_) {
        line.begin -= written;
        line.end -= written;
    }
    hasShot_ = false;
    sp_.reset();
    lineName_.clear();
    lastName_.clear();
}

void SplitFileProcessorP1::NoteShot(Sides sides) {
    if (lines_.empty() || lines_.back().name != lineName_) {
        const App::SeqParms inName(job_.parms.SequenceStart, job_.parms.SequenceLen, false);
        lines_.push_back({lineName_, headerSequence_.value_or(inName.ExtractInt(lineName_))});
    }
    currentSP_ = sp_.value_or(0);
    SplitLine &line = lines_.back();
    line.inside.Note(currentSP_, Includes(sides, Sides::Inside));
    line.outside.Note(currentSP_, Includes(sides, Sides::Outside));
    line.untested.Note(currentSP_, sides == Sides::None);
    earlierShots_[{lineName_, currentSP_}] = sides;
}

std::string_view SplitFileProcessorP1::TextOf(const HeldLine &line) const {
    return std::string_view(text_).substr(line.begin, line.end - line.begin - 2);
}

std::optional<Sides> SplitFileProcessorP1::SidesOfNote(const HeldLine &line) const {
    const LineHead head = ReadHead(TextOf(line));
    const auto shot = earlierShots_.find({std::string(head.lineName), head.sp.value_or(0)});
    return shot == earlierShots_.end() ? std::nullopt : std::optional(shot->second);
}

void SplitFileProcessorP1::WriteLines(std::size_t count, Sides shotSides) {
    // Lines that go the same way are written at once.
    std::size_t begin = 0;
    Sides runSides = Sides::None;
    const auto endRun = [&](std::size_t end, Sides nextSides) {
        job_.outputs.Write(runSides, std::string_view(text_).substr(begin, end - begin));
        begin = end;
        runSides = nextSides;
    };

    const bool cutsReceivers = TestsReceivers() && shotSides != Sides::None;
    for (const HeldLine &line : std::span(held_).first(count)) {
        Sides sides = shotSides;
        if (line.kind == LineKind::Header || line.kind == LineKind::Shared) {
            sides = Sides::Both;
        } else if (line.kind == LineKind::Note) {
            sides = SidesOfNote(line).value_or(Sides::Both);
        } else if (line.kind == LineKind::Receivers && cutsReceivers) {
            sides = line.sides;
            if (sides == Sides::None || sides == Sides::Both || MayLackRecords(line.records.size())) {
                endRun(line.begin, Sides::None);
                WriteReceivers(line, shotSides);
                continue;
            }
        }
        if (sides != runSides) {
            endRun(line.begin, sides);
        }
    }
    endRun(count == 0 ? 0 : held_[count - 1].end, Sides::None);
}

bool SplitFileProcessorP1::TestsReceivers() const {
    return job_.parms.P1RecType == NodeType::Receiver || job_.parms.P1RecType == NodeType::CMP;
}

inline bool SplitFileProcessorP1::HasPosition(const P1Record &record) const {
    return record.HasGrid() && record.easting != NoPosition && record.northing != NoPosition &&
           ((record.easting != 0 && record.northing != 0) || !HasBlankCoordinate(record));
}

inline Sides SplitFileProcessorP1::TestReceiver(const P1Record &record) const {
    if (!HasPosition(record)) {
        return Sides::None;
    }
    if (job_.parms.P1RecType == NodeType::Receiver) {
        return SideOf(record.easting, record.northing);
    }
    Sides sides = Sides::None;
    for (const App::Coord2D &source : sources_) {
        sides |= SideOf((source.x + record.easting) / 2, (source.y + record.northing) / 2);
    }
    return sides;
}

Sides SplitFileProcessorP1::TestShot() {
    Sides shotSides = Sides::None;
    sources_.clear();
    for (const HeldLine &line : held_) {
        if (line.kind != LineKind::Position || line.records.empty() || !HasPosition(line.records.front())) {
            continue;
        }
        const P1Record &record = line.records.front();
        if (record.Is(job_.parms.P1RecType)) {
            shotSides |= SideOf(record.easting, record.northing);
        }
        if (record.Is(NodeType::Source) || record.IsFiringSource()) {
            sources_.push_back({record.easting, record.northing});
        }
    }
    if (!TestsReceivers()) {
        return shotSides;
    }

    for (HeldLine &line : held_) {
        if (line.kind != LineKind::Receivers) {
            continue;
        }
        Sides lineSides = Sides::None;
        bool allTested = true;
        for (const P1Record &record : line.records) {
            const Sides sides = TestReceiver(record);
            shotSides |= sides;
            lineSides |= FileOfReceiver(sides);
            allTested &= sides != Sides::None;
        }
        line.sides = allTested ? lineSides : Sides::None;
    }
    return shotSides;
}

void SplitFileProcessorP1::WriteReceivers(const HeldLine &line, Sides shotSides) {
    const Sides ofUntested = shotSides == Sides::Both ? Sides::Outside : shotSides;
    const std::string_view text = TextOf(line);
    receivers_.clear();
    FindReceivers(text, line.records, receivers_);

    Sides sides = receivers_.empty() ? ofUntested : Sides::None;
    for (Receiver &receiver : receivers_) {
        receiver.side = receiver.record ? FileOfReceiver(TestReceiver(*receiver.record)) : Sides::None;
        if (receiver.side == Sides::None) {
            receiver.side = ofUntested;
            untestedReceivers_ += !receiver.record || !HasPosition(*receiver.record);
        }
        sides |= receiver.side;
    }
    if (sides != Sides::Both) {
        job_.outputs.WriteLine(sides, text);
    } else if (!job_.parms.ReportOnly) {
        for (const Sides side : EachSide) {
            job_.outputs.WriteLine(side, CutLine(text, receivers_, side));
        }
    }
}

std::vector<std::string> SplitFileProcessorP1::Warnings() const {
    std::vector<std::string> warnings;
    if (reader_->GetSkippedLineCount() > 0) {
        warnings.push_back(reader_->GetSkippedLinesText() + " Such lines are not tested, and go with their shots.");
    }
    if (untestedReceivers_ > 0) {
        warnings.push_back("Receivers without a grid position: " + std::to_string(untestedReceivers_) +
                           ". Each goes with its shot, and outside where that lies on both sides.");
    }
    return warnings;
}

} // namespace Domain
