#include "foundation/text/string_utils.h"
#include "p1/p190/p190_reader.h"

#include <algorithm>

namespace Domain {

P1ShotPtr P190Reader::ReadShotAtPosition(const P1NodeRegistry *) {
    P1ShotPtr shot = spareShots_.Take();
    const std::int64_t start = stream_->Position();
    Run run;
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
    const std::int64_t start = stream_->Position();
    std::int64_t lastRecord = start;
    std::int64_t end = -1;
    int orphans = 0; // receivers before the first data line
    P1ShotFiller filler(shot);
    P1LinePlace place;
    std::string_view line;
    while (end < 0 && ReadLine(line, place)) {
        const bool noRecords = place.position - lastRecord > FarOn;
        if (noRecords && filler.Count() > 0) {
            break; // the next call will complain
        }
        if (noRecords || lastRecord - start > FarOn) {
            error_ = noRecords ? "no position in 64 MB" : "a shot of more than 64 MB";
            error_ += ": this is no P1/90 file";
            return false;
        }
        const P190LineKind kind = KindOfLine(line);
        if (kind == P190LineKind::Blank || kind == P190LineKind::Header) {
            continue;
        }
        if (kind == P190LineKind::EndOfFile) {
            place_.eofRecordFound = true;
            end = filler.Count() > 0 ? place.position : -1; // files may have been joined
            continue;
        }
        if (kind == P190LineKind::Data && !run.Holds(line)) {
            if (run.IsFound() && filler.Count() > 0) {
                end = place.position;
                MoveTo(place.position, place.lineNumber);
                break;
            }
            orphans = run.IsFound() ? 0 : filler.Count();
            run = {ShotPointOfLine(line), std::string(LineNameOfLine(line)), place.position, place.lineNumber};
            filler.SetLineName(run.lineName);
            place.sp = run.sp;
        }
        const int countBefore = filler.Count();
        ParseLine(kind, line, place, filler);
        if (filler.Count() > countBefore) {
            lastRecord = place.position;
        }
    }
    for (int i = 0; i < orphans; ++i) {
        P1Record &record = filler.Record(i);
        record.sp = run.sp;
        record.SetLineName(run.lineName);
    }
    place_.endOfData = stream_->IsEof();
    shot.SetFilePosition(run.IsFound() ? run.position : start);
    shot.SetEndFilePosition(end < 0 ? stream_->Position() : end);
    return filler.Count() > 0;
}

void P190Reader::ParseLine(P190LineKind kind, std::string_view line, const P1LinePlace &place, P1ShotFiller &shot) {
    const int countBefore = shot.Count();
    bool readable = false;
    shot.SetLine(line);
    if (kind == P190LineKind::Receivers) {
        readable = parser_.ParseReceiverLine(line, place, shot);
    } else if (kind == P190LineKind::Data && parser_.IsComplete(line)) {
        readable = true;
        parser_.ParseDataLine(line, place, shot.AddRecord());
    }
    if (!readable) {
        place_.skipped.Add(place.lineNumber);
        place_.shortLines += line.size() < 80 ? 1 : 0;
    }
    if (formatChecker_) {
        if (shot.Count() == countBefore) { // the findings need a record
            P1Record &record = shot.AddRecord();
            if (kind == P190LineKind::Data) { // it may be the first one, which gives the shot's time
                parser_.ParseDataLine(line, place, record);
            }
            record.nodeType = NodeType::Unknown;
            record.formatCode = DataFormat::P190;
            record.sp = place.sp;
            record.lineNumber = place.lineNumber;
        }
        formatChecker_->CheckDataRecord(shot.Record(countBefore));
    }
}

P190Reader::Run P190Reader::FindLastRun(const std::string &lineName) {
    Run run;
    bool hasRecords = false;
    bool hasReceivers = false;
    std::string_view line;
    stream_->Seek(stream_->Size());
    while (stream_->Position() > dataStart_ && stream_->ReadPreviousLineView(line)) {
        const P190LineKind kind = KindOfLine(line);
        if (kind == P190LineKind::Receivers) {
            hasReceivers = hasReceivers || parser_.IsComplete(line);
        }
        if (kind != P190LineKind::Data) {
            continue;
        }
        if (!run.Holds(line)) {
            if (hasRecords && run.lineName == lineName) {
                break;
            }
            run = {ShotPointOfLine(line), std::string(LineNameOfLine(line))};
            hasRecords = false;
        }
        run.position = stream_->Position();
        hasRecords = hasRecords || hasReceivers || parser_.IsComplete(line);
        hasReceivers = false;
    }
    return hasRecords && run.lineName == lineName ? run : Run();
}

int P190Reader::FindNextSP(std::int64_t end, std::int64_t &position) {
    std::string_view line;
    for (position = stream_->Position(); position < end && stream_->ReadLineView(line);
         position = stream_->Position()) {
        if (KindOfLine(line) == P190LineKind::Data) {
            return ShotPointOfLine(line);
        }
    }
    position = -1;
    return -1;
}

bool P190Reader::ReadNextQRecord(P1Record &record) {
    P1LinePlace place;
    std::string_view line;
    while (ReadLine(line, place)) {
        if (line.starts_with('Q') || line.starts_with('q')) {
            P1Shot shot;
            {
                P1ShotFiller filler(shot);
                filler.SetLineName(LineNameOfLine(line));
                filler.SetLine(line);
                place.sp = ShotPointOfLine(line);
                parser_.ParseDataLine(line, place, filler.AddRecord());
            }
            record = shot.GetRecords().front();
            place_.endOfData = stream_->IsEof();
            return true;
        }
    }
    place_.endOfData = true;
    return false;
}

} // namespace Domain
