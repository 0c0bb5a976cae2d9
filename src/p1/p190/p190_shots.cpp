/*
 * Reads a P1/90 file shot by shot going forward, and searches it backward for the last shot of a
 * line. ReadShotAtPosition drives ReadRun, which sorts lines by kind and passes data and receiver
 * lines on to ParseLine until a new shot, an end-of-file record or the end of the data stops it.
 * The methods share the read position of lines_, so each call goes on where the one before
 * stopped, and FindLastRun leaves it wherever its walk ended. Counts of skipped, stray and partly
 * read lines gather in place_.
 */
#include "p1/p190/p190_reader.h"

#include <algorithm>

namespace Domain {

namespace {

/// A line that was cut off, without the depth or time that has lost digits.
std::string_view WithoutCutValue(std::string_view line) {
    if (line.starts_with('R')) {
        constexpr std::size_t ReceiverWidth = 26;
        constexpr std::size_t DepthWidth = 4; // at the end of each
        // A line of 25 characters has 24 after the R, so 2 are missing and the 2 depth digits that
        // remain are dropped, leaving 23. With 4 or more missing no depth digit was there, and a
        // complete last group counts as 26 missing, so neither loses anything.
        const std::size_t missing = ReceiverWidth - (line.size() - 1) % ReceiverWidth;
        return line.substr(0, line.size() - (missing < DepthWidth ? DepthWidth - missing : 0));
    }
    constexpr std::size_t EndOfGrid = 64;
    constexpr std::size_t EndOfDepth = 70;
    // 67 characters become 64 and 75 become 70. A line that ends before the grid coordinates do
    // keeps its length.
    return line.size() < EndOfGrid ? line : line.substr(0, line.size() < EndOfDepth ? EndOfGrid : EndOfDepth);
}

} // namespace

P190Reader::Run::Run(const P1Line &dataLine)
    : sp(ShotPointOfLine(dataLine.text)), lineName(LineNameOfLine(dataLine.text)), position(dataLine.position),
      lineNumber(std::max(dataLine.number, 0)) {}

P1ShotPtr P190Reader::ReadShotAtPosition(const P1NodeRegistry *) {
    P1ShotPtr shot = spareShots_.Take();
    // Taken before ReadRun moves on. The index gets this place and that of the first data line,
    // which differ when headers or receivers come first.
    const std::int64_t start = lines_.Position();
    Run run;
    // While error_ is set, no call reads any further.
    if (!error_.empty() || !ReadRun(*shot, run)) {
        place_.endOfData = true;
        return nullptr;
    }
    if (run.IsFound()) {
        IndexShot(run.sp, start, run.position, run.lineNumber, shot->GetTime(), shot->GetDay());
    }
    shot->CompleteCMPRecords();
    return shot;
}

bool P190Reader::ReadRun(P1Shot &shot, Run &run) {
    constexpr std::int64_t FarOn = 64 * 1024 * 1024;
    const std::int64_t start = lines_.Position();
    std::int64_t lastRecord = start;
    std::int64_t end = -1;
    int orphans = 0; // receivers before the first data line
    ShotOfReceivers shotOfReceivers(DataFormat::P190);
    P1ShotFiller filler(shot);
    P1LinePlace place;
    P1Line line;
    std::string lastLine;
    while (end < 0 && lines_.Next(line)) {
        place.position = line.position;
        place.lineNumber = line.number;
        if (line.isOpen && HasPositions(line.kind)) {
            line.text = lastLine = line.text; // the source moves
            place_.cutOffText = lines_.CutOffText();
            if (!place_.cutOffText.empty()) {
                line.text = WithoutCutValue(line.text);
            }
        }
        // lastRecord starts out equal to start, so this distance also covers a file that never
        // yields a record.
        const bool noRecords = place.position - lastRecord > FarOn;
        if (noRecords && filler.Count() > 0) {
            break; // the next call will complain
        }
        if (noRecords || lastRecord - start > FarOn) {
            error_ = noRecords ? "no position in 64 MB" : "a shot of more than 64 MB";
            error_ += ": this is no P1/90 file";
            return false;
        }
        if (line.kind == P1LineKind::Header) {
            FollowHeader(line);
            continue;
        }
        if (line.kind == P1LineKind::Blank) {
            ++place_.strayLines;
            continue;
        }
        if (line.kind == P1LineKind::EndOfFile) {
            place_.eofRecordFound = true;
            ++place_.strayLines;
            end = filler.Count() > 0 ? place.position : -1; // files may have been joined
            continue;
        }
        if (line.kind == P1LineKind::Position) {
            FollowHeader(line);
            // A line that TellsShot turns down stays with the current run even if its shot point
            // differs, so it does not split the shot.
            const bool beginsRun = !run.Holds(line.text) && parser_.TellsShot(line.text);
            P1LineHead head = HeadOfP190Line(line.text);
            head.isReadable = beginsRun;
            shotOfReceivers.Follow(head, line.text);
            if (beginsRun) {
                // The line belongs to the next shot, so the reader steps back for the next call to
                // begin with it. A run without records is not returned: the new one takes its
                // place.
                if (run.IsFound() && filler.Count() > 0) {
                    end = place.position;
                    MoveTo(place.position, place.lineNumber);
                    break;
                }
                // A run found earlier has no records here, so only what came before any run
                // counts. With 3 such records and a first data line of shot point 101, records 0
                // to 2 get 101 after the loop.
                orphans = run.IsFound() ? 0 : filler.Count();
                run = Run(line);
                filler.SetLineName(run.lineName);
                place.sp = run.sp;
            }
        }
        if (line.kind == P1LineKind::Receivers) {
            shotOfReceivers.AddReceivers();
            if (!shotOfReceivers.IsKnown()) {
                place_.skipped.Add(place.lineNumber);
                continue;
            }
        } else if (line.kind != P1LineKind::Position) {
            shotOfReceivers.FollowOther(line.text);
        }
        const int countBefore = filler.Count();
        ParseLine(line, place, filler);
        if (filler.Count() > countBefore) {
            lastRecord = place.position;
        }
    }
    for (int i = 0; i < orphans; ++i) {
        P1Record &record = filler.Record(i);
        record.sp = run.sp;
        record.SetLineName(run.lineName);
    }
    place_.endOfData = lines_.IsAtEnd();
    shot.SetFilePosition(run.IsFound() ? run.position : start);
    // A shot stopped by the next data line or an end-of-file record ends where that line begins.
    shot.SetEndFilePosition(end < 0 ? lines_.Position() : end);
    return filler.Count() > 0;
}

void P190Reader::ParseLine(const P1Line &line, const P1LinePlace &place, P1ShotFiller &shot) {
    const int countBefore = shot.Count();
    const int leftOutBefore = parser_.LeftOutCount();
    bool readable = false;
    shot.SetLine(line.text);
    if (line.kind == P1LineKind::Receivers) {
        readable = parser_.ParseReceiverLine(line.text, place, shot);
    } else if (line.kind == P1LineKind::Position && parser_.IsComplete(line.text)) {
        // The parser fills the record in place, so it has to exist before the parse and be removed
        // when that fails.
        readable = parser_.ParseDataLine(line.text, place, shot.AddRecord());
        if (!readable) {
            shot.RemoveLastRecord();
        }
    }
    if (!readable) {
        place_.skipped.Add(place.lineNumber);
        place_.shortLines += line.text.size() < 80 ? 1 : 0;
    }
    place_.strayLines = readable || formatChecker_ ? 0 : place_.strayLines + 1; // the checker tells of its own
    // The parser's count runs on from line to line, so only a rise during this call concerns this
    // line.
    if (parser_.LeftOutCount() > leftOutBefore) {
        place_.partlyRead.Add(place.lineNumber);
    }
    if (formatChecker_) {
        if (shot.Count() == countBefore) { // the findings need a record
            P1Record &record = shot.AddRecord();
            if (line.kind == P1LineKind::Position) { // it may be the first one, which gives the shot's time
                parser_.ParseDataLine(line.text, place, record);
            }
            // Set after the parse, which may have filled the record, so that an unreadable line
            // never passes for a real node.
            record.nodeType = NodeType::Unknown;
            record.formatCode = DataFormat::P190;
            record.sp = line.kind == P1LineKind::Position ? ShotPointOfLine(line.text) : place.sp;
            record.lineNumber = place.lineNumber;
        }
        // countBefore is the index of the first record from this line, so the findings on a
        // receiver line go to its first receiver.
        formatChecker_->CheckDataRecord(shot.Record(countBefore));
    }
}

// Walks from the end of the file towards the data start. If the file ends with shots 100 and 101
// of line A and shot 1 of line B, a search for A passes B, sets hasSeveralLines, takes 101 and
// stops on meeting 100. Without a match the result is a Run that is not found.
P190Reader::Run P190Reader::FindLastRun(const std::string &lineName) {
    Run run;
    bool hasRecords = false;
    bool hasReceivers = false;
    P1Line line;
    lines_.MoveToEnd();
    while (lines_.Position() > dataStart_ && lines_.Previous(line)) {
        if (line.kind == P1LineKind::Receivers) {
            hasReceivers = hasReceivers || parser_.IsComplete(line.text);
        }
        if (line.kind != P1LineKind::Position || (!run.Holds(line.text) && !parser_.TellsShot(line.text))) {
            continue;
        }
        if (!run.Holds(line.text)) {
            if (hasRecords && run.lineName == lineName) {
                break;
            }
            run = Run(line);
            generalInfo_.hasSeveralLines = generalInfo_.hasSeveralLines || run.lineName != lineName;
            hasRecords = false;
        }
        // Moves up with each line of the run and so ends at its first data line.
        run.position = line.position;
        // Going backward, receivers are met before the data line they follow in the file.
        // hasReceivers carries them over to that line and is then cleared, so that they do not
        // count for an earlier shot.
        hasRecords = hasRecords || hasReceivers || (parser_.IsComplete(line.text) && parser_.TellsShot(line.text));
        hasReceivers = false;
    }
    return hasRecords && run.lineName == lineName ? run : Run();
}

// Does not compare with the shot before, so a shot with several data lines gives its shot point
// once for each. Only the start of a line has to lie before end; the line itself may reach past
// it.
int P190Reader::FindNextSP(std::int64_t end, std::int64_t &position) {
    for (P1Line line; lines_.Position() < end && lines_.Next(line);) {
        if (line.kind == P1LineKind::Header) {
            FollowHeader(line);
        } else if (line.kind == P1LineKind::Position && parser_.TellsShot(line.text)) {
            FollowHeader(line);
            parser_.PassOver(line.text, line.position);
            position = line.position;
            return ShotPointOfLine(line.text);
        }
    }
    position = -1;
    return -1;
}

bool P190Reader::ReadNextQRecord(P1Record &record) {
    for (P1Line line; lines_.Next(line);) {
        if (line.text.starts_with('Q') || line.text.starts_with('q')) {
            P1Shot shot;
            {
                P1ShotFiller filler(shot);
                filler.SetLineName(LineNameOfLine(line.text));
                filler.SetLine(line.text);
                // The factor 1.0 makes the shot point a double, because braces refuse to turn a
                // non-constant int into a floating-point member.
                parser_.ParseDataLine(line.text, {1.0 * ShotPointOfLine(line.text), line.number, line.position},
                                      filler.AddRecord());
            }
            record = shot.GetRecords().front();
            place_.endOfData = lines_.IsAtEnd();
            return true;
        }
    }
    place_.endOfData = true;
    return false;
}

} // namespace Domain
