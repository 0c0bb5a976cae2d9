/*
 * Cuts a P1 file in two by testing its shots against the polygon. Two readers go over the same
 * file: reader_ decodes shots into records, file_ yields the lines as text, and Step matches them
 * by stream position. TakeLine holds lines in text_ and held_ until a shot is complete; EndShot
 * then tests it, notes it in lines_ and writes its lines. Open has to come first, as it writes the
 * headers and leaves file_ at the notes behind them.
 */
#include "tools/split/split_file_processor_p1.h"

#include "p1/edit/stamped_header.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <stdexcept>
#include <utility>

namespace Domain {

namespace {

/// What files write for a coordinate that isn't known.
constexpr double NoPosition = 9999999.9;

/// A receiver is inside when any of its midpoints is.
Sides FileOfReceiver(Sides tested) { return tested == Sides::Both ? Sides::Inside : tested; }

} // namespace

void SplitFileProcessorP1::Open() {
    file_.emplace(job_.input.GetFullPathName(), job_.input.dataFormat);
    CheckInput(file_->IsOpen(), file_->ErrorText());
    std::string reason;
    reader_ = OpenP1Reader(job_.parms.ReaderParms, job_.input.GetFullPathName(), &reason);
    if (!reader_) {
        throw std::runtime_error("Cannot open " + job_.input.GetFullPathName() + ": " + reason);
    }
    if (reader_->GetGeneralInfo(false).dataFormat != job_.input.dataFormat) {
        throw std::runtime_error("The file has another format than when it was listed.");
    }
    bool isStated = false;
    // A sequence number that the header states takes precedence over those in the line names;
    // NoteShot falls back on the latter.
    if (const int sequence = reader_->FindSequenceNumber({}, isStated); isStated) {
        headerSequence_ = sequence;
    }
    CopyHeader();
}

void SplitFileProcessorP1::CopyHeader() {
    std::vector<P1HeaderRecord> header;
    // Stops at the first note. The notes pass through TakeLine later, so that each can go with the
    // shot that it names.
    file_->Select({0, file_->Header().notes});
    for (P1Line line; file_->Next(line);) { // blank ones, too
        header.emplace_back().text = line.text;
        parser_.TakeHeaderLine(line.text);
    }
    file_->MoveTo(file_->Header().notes);
    const P1GeneralInfo info = reader_->GetGeneralInfo(false);
    const bool isVersion2 = IsPx11Version2(info.revision);
    for (const Sides side : EachSide) {
        const HeaderStamp stamp{.module = "Split Files",
                                .outputPath = job_.outputs.Path(side),
                                .inputPaths = {job_.input.GetFullPathName()},
                                .p111TimeWithColon = isVersion2,
                                .time = job_.parms.StampTime};
        for (const std::string &line : StampedHeader(job_.input.dataFormat, header, stamp)) {
            job_.outputs.WriteLine(side, line);
        }
    }
}

void SplitFileProcessorP1::Step() {
    // lines_ gets its first entry when a shot ends, so an empty one stands for the first call.
    const P1ShotPtr shot = lines_.empty() ? reader_->GetFirstShot() : reader_->GetNextShot();
    finished_ = !shot;
    if (finished_ && reader_->Failed()) {
        return;
    }

    // A shot of the reader is one or more of ours: it joins lines with equal SPs, and passes over unreadable shots.
    std::span<const P1Record> records = shot ? shot->GetRecords() : std::span<const P1Record>();
    // Behind the last shot there is no limit, so the remaining lines of the file are read as well.
    const std::int64_t end = shot ? shot->GetEndFilePosition() : std::numeric_limits<std::int64_t>::max();
    for (P1Line line; file_->Position() < end && file_->Next(line);) {
        std::size_t count = 0;
        // Takes the leading records that were read from this line. With records at 500, 500 and
        // 580, the line at 500 gets two and the line at 580 one; a line without records gets an
        // empty span.
        while (count < records.size() && records[count].streamPosition == line.position) {
            ++count;
        }
        TakeLine(line.text, records.first(count));
        records = records.subspan(count);
    }
    // A record left over means that the two readers disagree, and the tests would no longer belong
    // to the text written.
    if (!records.empty()) {
        throw std::runtime_error(file_->Failed() ? file_->ErrorText() : "The lines of a shot could not be found.");
    }
    // The held lines view the records of this shot, so they are tested and written while it is
    // still here.
    EndShot(finished_);
}

void SplitFileProcessorP1::TakeLine(std::string_view line, std::span<const P1Record> records) {
    LineHead head = ReadHead(line);
    const bool isPosition = head.owner == LineOwner::Position || head.owner == LineOwner::Note;
    const bool isBroken = isPosition && job_.input.IsP190() && !parser_.TellsShot(line); // it learns from each line
    // The empty head makes the line an Other, which goes with the shot at hand instead of ending
    // it.
    if (isBroken && records.empty()) {
        head = {}; // its name may stand beside the columns
    }
    if (HasPositions(head.owner)) {
        // Ends the held shot before the new line is added, so held_ has positions of one shot at a
        // time.
        if (shot_.IsEndedBy(head)) {
            EndShot(false);
        }
        if (!laterHeader_.empty()) {
            TakeLaterHeader(std::exchange(laterHeader_, {}));
        }
        shot_.Add(head);
        hasShot_ = true;
    } else if (!laterHeader_.empty() || BeginsHeader(job_.input.dataFormat, line)) {
        // From the line that begins a header, each line up to the next position is gathered here,
        // besides being held for output. That position shows that the header is complete.
        laterHeader_.emplace_back().text = line;
    }
    // Offsets are kept instead of views, because text_ may move when it grows.
    const std::size_t begin = text_.size();
    Hold(line, text_, held_.size());
    held_.push_back({begin, text_.size(), records, head.owner});
}

void SplitFileProcessorP1::EndShot(bool endsFile) {
    // Raised only if no shot was ever found and some held line is neither header, note nor shared;
    // a file of header lines alone passes.
    if (!hasShot_ && lines_.empty() && std::ranges::count(held_, LineOwner::Other, &HeldLine::owner) > 0) {
        throw std::runtime_error("No line of this file holds a position: it is no survey file.");
    }
    // What stands behind the last shot and its "EOF" belongs to none.
    const Sides sides = hasShot_ ? TestShot() : Sides::Both;
    if (hasShot_) {
        NoteShot(sides);
    }

    // Notes on the next shot may already be held; they stay for it unless the file ends here.
    const std::size_t count = endsFile ? held_.size() : CountLinesOfShot();
    WriteLines(count, sides);

    const std::size_t written = count == 0 ? 0 : held_[count - 1].end;
    text_.erase(0, written);
    held_.erase(held_.begin(), held_.begin() + static_cast<std::ptrdiff_t>(count));
    for (HeldLine &line : held_) {
        // With 120 of 150 bytes written, a line kept at 120 to 150 moves to 0 to 30.
        line.begin -= written;
        line.end -= written;
    }
    hasShot_ = false;
    shot_ = {};
}

std::size_t SplitFileProcessorP1::CountLinesOfShot() const {
    std::size_t count = held_.size();
    // Walks back from the end to the last line with positions, and moves the cut to each note on
    // another shot. Behind shot 100, with a note on 100, a note on 101 and a comment, the cut
    // falls before the note on 101, and the comment stays with it.
    for (std::size_t i = count; i-- > 0 && !HasPositions(held_[i].owner);) {
        if (held_[i].owner == LineOwner::Note) {
            const LineHead head = ReadHead(TextOf(held_[i]));
            count = head.sp == shot_.SP() && head.lineName == shot_.LineName() ? count : i;
        }
    }
    return count;
}

bool SplitFileProcessorP1::IsInOtherGrid() const {
    constexpr double Far = 5000; // more than datums differ by, in feet too
    for (const HeldLine &line : held_) {
        // The first line with both geographic and grid coordinates decides for the shot. A point
        // 3000 east and 4000 north of its grid position is 5000 off, which still fits; one that
        // can't be converted doesn't.
        if (!line.records.empty() && line.records[0].hasGeographic && HasPosition(line.records[0])) {
            const P1Record &record = line.records[0];
            App::Coord2D point;
            return !job_.parms.ToGrid(record.latitude, record.longitude, point) ||
                   std::hypot(point.x - record.easting, point.y - record.northing) > Far;
        }
    }
    return false;
}

void SplitFileProcessorP1::NoteShot(Sides sides) {
    const std::string &name = shot_.LineName();
    const App::SeqParms inName(job_.parms.SequenceStart, job_.parms.SequenceLen, false);
    const int sequence = headerSequence_.value_or(inName.ExtractInt(name));
    // Lines are runs, not distinct names: A, B, A gives three entries, and a new sequence number
    // under the same name begins another.
    if (lines_.empty() || lines_.back().name != name || lines_.back().sequence != sequence) {
        lines_.push_back({name, sequence});
        if (job_.parms.Projection && !lineInOtherGrid_ && IsInOtherGrid()) {
            lineInOtherGrid_ = name;
        }
    }
    currentSP_ = shot_.SP().value_or(0);
    SplitLine &line = lines_.back();
    line.inside.Note(currentSP_, Includes(sides, Sides::Inside));
    line.outside.Note(currentSP_, Includes(sides, Sides::Outside));
    line.untested.Note(currentSP_, sides == Sides::None);
    // Stored before the lines are written, so that notes behind the shot find its sides, too. A
    // repeated name and SP replaces the earlier entry, and a missing SP counts as 0, as in
    // SidesOfNote.
    earlierShots_[{name, currentSP_}] = sides;
}

std::string_view SplitFileProcessorP1::TextOf(const HeldLine &line) const {
    // Leaves out the two bytes of the line end. The view holds until text_ is changed.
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
    // Held lines lie in text_ without gaps, so a run is one piece of it. The first change of sides
    // writes an empty piece.
    Sides runSides = Sides::None;
    const auto endRun = [&](std::size_t end, Sides nextSides) {
        job_.outputs.Write(runSides, std::string_view(text_).substr(begin, end - begin));
        begin = end;
        runSides = nextSides;
    };

    const bool cutsReceivers = TestsReceivers() && shotSides != Sides::None;
    for (const HeldLine &line : std::span(held_).first(count)) {
        Sides sides = shotSides;
        if (line.owner == LineOwner::Header || line.owner == LineOwner::Shared) {
            sides = Sides::Both;
        } else if (line.owner == LineOwner::Note) {
            // A note on a shot that hasn't been met so far goes to both sides.
            sides = SidesOfNote(line).value_or(Sides::Both);
        } else if (line.owner == LineOwner::Receivers && cutsReceivers) {
            sides = line.sides;
            // A line whose receivers all lie on one side is written whole; one that is divided,
            // untested or perhaps short of records goes receiver by receiver.
            if (sides == Sides::None || sides == Sides::Both || MayLackRecords(line.records.size())) {
                // The run so far has to be written first to keep the order of lines. The run of
                // None that begins here covers this line, which WriteReceivers writes itself.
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
    return record.HasGrid() && record.easting != NoPosition && record.northing != NoPosition;
}

inline Sides SplitFileProcessorP1::TestReceiver(const P1Record &record) const {
    if (!HasPosition(record)) {
        return Sides::None;
    }
    if (job_.parms.P1RecType == NodeType::Receiver) {
        return SideOf(record.easting, record.northing);
    }
    // A source at (0, 0) and a receiver at (200, 100) give the midpoint (100, 50). Midpoints on
    // both sides add up to Both, and without a source the result stays None.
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
        if (line.owner != LineOwner::Position || line.records.empty() || !HasPosition(line.records.front())) {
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

    // A second pass, because midpoints need every source of the shot, and a source may stand
    // behind the receivers.
    for (HeldLine &line : held_) {
        if (line.owner != LineOwner::Receivers) {
            continue;
        }
        Sides lineSides = Sides::None;
        bool allTested = true;
        for (const P1Record &record : line.records) {
            const Sides sides = TestReceiver(record);
            // The shot takes the sides as tested, while the line takes the one file that each
            // receiver goes to. A receiver with midpoints on both sides thus makes the shot Both
            // but leaves its line Inside.
            shotSides |= sides;
            lineSides |= FileOfReceiver(sides);
            allTested &= sides != Sides::None;
        }
        // One untested receiver marks the whole line None, as does a line without records, and
        // WriteLines then looks at it receiver by receiver.
        line.sides = allTested ? lineSides : Sides::None;
    }
    return shotSides;
}

void SplitFileProcessorP1::WriteReceivers(const HeldLine &line, Sides shotSides) {
    // An untested receiver follows a shot that lies on one side, and goes outside when the shot
    // lies on both.
    const Sides ofUntested = shotSides == Sides::Both ? Sides::Outside : shotSides;
    const std::string_view text = TextOf(line);
    receivers_.clear();
    FindReceivers(text, line.records, receivers_);

    Sides sides = receivers_.empty() ? ofUntested : Sides::None;
    for (Receiver &receiver : receivers_) {
        receiver.side = receiver.record ? FileOfReceiver(TestReceiver(*receiver.record)) : Sides::None;
        if (receiver.side == Sides::None) {
            receiver.side = ofUntested;
            // Counts receivers without a record or grid position. One that has a position but no
            // source to form a midpoint with follows the shot uncounted.
            untestedReceivers_ += !receiver.record || !HasPosition(*receiver.record);
        }
        sides |= receiver.side;
    }
    if (sides != Sides::Both) {
        // The line goes out as it stands when its receivers agree; only a divided one is cut, and
        // not for a mere report.
        job_.outputs.WriteLine(sides, text);
    } else if (!job_.parms.ReportOnly) {
        for (const Sides side : EachSide) {
            job_.outputs.WriteLine(side, CutLine(text, receivers_, side));
        }
    }
}

std::vector<std::string> SplitFileProcessorP1::Warnings() const {
    std::vector<std::string> warnings;
    // Needs the reader that Open sets, and is complete only at the end of the file, since the
    // counts grow with each Step.
    if (reader_->GetSkippedLineCount() > 0) {
        warnings.push_back(reader_->GetSkippedLinesText() + " Such lines are not tested, and go with their shots.");
    }
    if (lineInOtherGrid_) {
        warnings.push_back("The latitudes and longitudes of line " + *lineInOtherGrid_ +
                           " don't fit its grid in the selected CRS. Eastings and northings are tested as they stand.");
    }
    if (untestedReceivers_ > 0) {
        warnings.push_back("Receivers without a grid position: " + std::to_string(untestedReceivers_) +
                           ". Each goes with its shot, and outside where that lies on both sides.");
    }
    return warnings;
}

} // namespace Domain
