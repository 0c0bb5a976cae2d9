#include "foundation/text/number_text.h"
#include "p1/p111/p111_reader.h"

#include <utility>

namespace Domain {

namespace {

constexpr std::int64_t FarOn = 64 * 1024 * 1024;
/// With more lines that can't be read a file isn't worth checking.
constexpr int MostBadLines = 1000;

} // namespace

std::string P111Reader::GetSkippedLinesText() const {
    std::string text = P1ReaderBase::GetSkippedLinesText();
    const int count = place_.otherLines.count;
    const int firstLine = place_.otherLines.firstLine;
    if (count > 0) {
        text += text.empty() ? "" : " ";
        text += count == 1 ? "Line " + std::to_string(firstLine) + " is no P1, S1 or R1 record and was passed over."
                           : std::to_string(count) +
                                 " lines between the positions are no P1, S1 or R1 records and were passed over, the "
                                 "first is line " +
                                 std::to_string(firstLine) + ".";
    }
    return text;
}

P1ShotPtr P111Reader::ReadShotAtPosition(const P1NodeRegistry *nodes) {
    P1ShotPtr shot = spareShots_.Take();
    std::int64_t lastPosition = stream_->Position();
    while (error_.empty()) {
        const std::int64_t start = stream_->Position();
        const Run run = ReadRun(*shot, nodes);
        if (!run.IsFound() || !error_.empty()) {
            break;
        }
        if (run.isReadable) {
            lastPosition = stream_->Position();
            if (run.sp) {
                IndexShot(*run.sp, start, run.position, run.lineNumber, run.time, run.day);
            }
        } else if (stream_->Position() - lastPosition > FarOn) {
            error_ = "no position in 64 MB that can be read";
        }
        if (!shot->GetRecords().empty()) {
            if (formatChecker_) {
                formatChecker_->CheckShot(*shot);
            }
            return shot;
        }
    }
    place_.endOfData = true;
    return nullptr;
}

P111Reader::Run P111Reader::ReadRun(P1Shot &shot, const P1NodeRegistry *nodes) {
    Run run;
    std::int64_t end = -1;
    P1ShotFiller filler(shot);
    strayMessages_ = {};
    P1LinePlace place;
    for (std::string_view line; end < 0 && error_.empty() && ReadLine(line, place);) {
        if (formatChecking_ && place.position == checkedEnd_) {
            checkedEnd_ = stream_->Position();
        }
        if (!IsP111DataLine(line)) {
            ReadOtherLine(line, place, filler);
            continue;
        }
        const std::optional<int> sp = ShotPointOfP111Line(line);
        if (sp && run.sp && sp != run.sp) {
            end = place.position;
            MoveTo(place.position, place.lineNumber);
            continue;
        }
        if (!run.IsFound()) {
            run.position = place.position;
            run.lineNumber = place.lineNumber;
        } else if (place.position - run.position > FarOn) {
            error_ = "a shot of more than 64 MB";
        }
        if (sp && !run.sp) { // lines without a shot point belong to those before them, but here are none
            run.sp = sp;
            for (int i = 0; i < filler.Count(); ++i) {
                filler.Record(i).sp = *sp;
            }
        }
        place.sp = run.sp ? *run.sp : NoValue;
        ReadDataLine(line, place, nodes, run, filler);
    }
    strayMessages_.Flush(filler);
    place_.endOfData = stream_->IsEof();
    shot.SetFilePosition(run.position);
    shot.SetEndFilePosition(end < 0 ? stream_->Position() : end);
    return run;
}

void P111Reader::ReadDataLine(std::string_view line, const P1LinePlace &place, const P1NodeRegistry *nodes, Run &run,
                              P1ShotFiller &shot) {
    const bool isReceiverLine = line.front() == 'R';
    if (nodes && isReceiverLine && !nodes->HasStreamerReceivers(decoder_->StreamerOfLine(line))) {
        run.isReadable = true;
        return;
    }
    const int countBefore = shot.Count();
    if (!DecodeLine(line, place, shot)) {
        return;
    }
    const P1Record &record = shot.Record(countBefore);
    run.isReadable = true;
    if (run.time.IsNone()) {
        run.time = record.time;
        run.day = record.day;
    }
    if (nodes && !isReceiverLine && nodes->GetNodeIndex(record) < 0) {
        shot.RemoveLastRecord();
    }
}

bool P111Reader::DecodeLine(std::string_view line, const P1LinePlace &place, P1ShotFiller &shot) {
    shot.SetLine(line);
    if (!formatChecking_ && decoder_->AddRecords(line, place, identityOnlyRecords_, readErrorEllipses_, shot)) {
        return true;
    }
    const bool isThorough = formatChecking_ || readErrorEllipses_;
    const int countBefore = shot.Count();
    const Px11::SharedText text = std::string(line);
    auto record = decoded_.factory.CreateRecord(text, place.lineNumber, isThorough);
    if (formatChecking_) {
        record->RunChecks(decoded_.definitions, decoded_.dataTypes, false);
    }
    std::vector<std::string> messages;
    if (formatChecking_ || !record->IsReadable()) {
        messages = MessagesOfRecord(*record);
    }
    if (isThorough && !record->IsReadable()) { // maybe only for values that shots can do without
        record = decoded_.factory.CreateRecord(text, place.lineNumber, false);
    }
    const bool isReadable = record->IsReadable();
    if (isReadable) {
        extractor_->AddRecords(*record, place, identityOnlyRecords_, readErrorEllipses_, shot);
        AddRecordMessages(std::move(messages), countBefore, shot);
    } else {
        strayMessages_.Add(std::move(messages), shot);
        place_.skipped.Add(place.lineNumber);
        if (formatChecking_ && place_.skipped.count > MostBadLines) {
            error_ = "more than " + std::to_string(MostBadLines) + " lines could not be read, the first is line " +
                     std::to_string(place_.skipped.firstLine);
        }
    }
    return isReadable;
}

void P111Reader::ReadOtherLine(std::string_view line, const P1LinePlace &place, P1ShotFiller &shot) {
    if (IsBlankLine(line)) {
        return;
    }
    place_.otherLines.Add(place.lineNumber);
    if (formatChecking_) {
        const auto record = decoded_.factory.CreateRecord(std::string(line), place.lineNumber);
        if (IsHeaderRecordType(record->Type())) {
            CheckLateHeaderLinesBefore(place.position);
        }
        strayMessages_.Add(CheckOtherLine(*record, place.position), shot);
    }
}

int P111Reader::FindNextSP(std::int64_t end, std::int64_t &position) {
    std::string_view line;
    for (position = stream_->Position(); position < end && stream_->ReadLineView(line);
         position = stream_->Position()) {
        if (const std::optional<int> sp = IsP111DataLine(line) ? ShotPointOfP111Line(line) : std::nullopt) {
            return *sp;
        }
    }
    position = -1;
    return -1;
}

} // namespace Domain
