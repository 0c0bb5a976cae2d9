#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "p1/edit/p111_line.h"
#include "p1/p111/p111_reader.h"

#include <utility>

namespace Domain {

namespace {

constexpr std::int64_t FarOn = 64 * 1024 * 1024;
/// With more lines that can't be read a file isn't worth checking.
constexpr int MostBadLines = 1000;

} // namespace

bool P111Reader::HasFaultyPositions() const {
    return P1ReaderBase::HasFaultyPositions() || !extractor_->UndefinedTypes().empty();
}

std::string P111Reader::GetSkippedLinesText() const {
    std::vector<std::string> sentences;
    if (const std::string text = P1ReaderBase::GetSkippedLinesText(); !text.empty()) {
        sentences.push_back(text);
    }
    const int count = place_.otherLines.count;
    const std::string firstLine = std::to_string(place_.otherLines.firstLine);
    if (count > 0) {
        sentences.push_back(count == 1 ? "Line " + firstLine + " is no P1, S1 or R1 record and gives no position."
                                       : std::to_string(count) +
                                             " lines behind the header are no P1, S1 or R1 records and give no "
                                             "positions, the first is line " +
                                             firstLine + ".");
    }
    for (const auto &[type, line] : extractor_->UndefinedTypes()) {
        sentences.push_back("The header doesn't define " + type + ", which line " + std::to_string(line) +
                            " and maybe others have: they give no positions.");
    }
    return Utils::JoinStrings(sentences, " ");
}

P1ShotPtr P111Reader::ReadShotAtPosition(const P1NodeRegistry *nodes) {
    P1ShotPtr shot = spareShots_.Take();
    std::int64_t lastPosition = lines_.Position();
    while (error_.empty()) {
        const std::int64_t start = lines_.Position();
        const Run run = ReadRun(*shot, nodes);
        if (!run.IsFound() || !error_.empty()) {
            break;
        }
        if (run.isReadable) {
            lastPosition = lines_.Position();
            if (run.sp) {
                IndexShot(*run.sp, start, run.position, run.lineNumber, run.time, run.day);
            }
        } else if (lines_.Position() - lastPosition > FarOn) {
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
    ShotAtHand atHand;
    ShotOfReceivers shotOfReceivers(DataFormat::P111);
    std::int64_t end = -1;
    P1ShotFiller filler(shot);
    strayMessages_ = {};
    P1LinePlace place;
    P1Line line;
    std::string lastLine;
    while (end < 0 && error_.empty() && lines_.Next(line)) {
        place.position = line.position;
        place.lineNumber = line.number;
        if (formatChecking_ && place.position == checkedEnd_) {
            checkedEnd_ = lines_.Position();
        }
        FollowHeader(line);
        if (!HasPositions(line.kind)) {
            if (line.kind == P1LineKind::Other) {
                shotOfReceivers.FollowOther(line.text);
            }
            ReadOtherLine(line, filler);
            continue;
        }
        if (line.isOpen) {
            line.text = lastLine = line.text; // the source moves
            place_.cutOffText = lines_.CutOffText();
            const std::size_t lastField = line.text.find_last_of(",;");
            if (!place_.cutOffText.empty() && lastField != line.text.npos) { // its number has lost digits
                line.text = line.text.substr(0, lastField + 1);
            }
        }
        P1LineHead head = HeadOfP111Line(line.text);
        if (!head.isReadable || (!head.sp && !shotOfReceivers.IsKnown())) {
            shotOfReceivers.Follow(head, line.text);
            SkipLine(line, filler);
            continue;
        }
        if (atHand.IsEndedBy(head)) {
            end = place.position;
            MoveTo(place.position, place.lineNumber);
            continue;
        }
        atHand.Add(head);
        if (!run.IsFound()) {
            run.position = place.position;
            run.lineNumber = place.lineNumber;
        } else if (place.position - run.position > FarOn) {
            error_ = "a shot of more than 64 MB";
        }
        if (head.sp && !run.sp) { // lines without a shot point belong to those before them, but here are none
            run.sp = head.sp;
            for (int i = 0; i < filler.Count(); ++i) {
                filler.Record(i).sp = *head.sp;
            }
        }
        place.sp = run.sp ? *run.sp : NoValue;
        head.isReadable = ReadDataLine(line.text, place, nodes, run, filler);
        shotOfReceivers.Follow(head, line.text);
    }
    strayMessages_.Flush(filler);
    place_.endOfData = lines_.IsAtEnd();
    shot.SetFilePosition(run.position);
    shot.SetEndFilePosition(end < 0 ? lines_.Position() : end);
    return run;
}

bool P111Reader::ReadDataLine(std::string_view line, const P1LinePlace &place, const P1NodeRegistry *nodes, Run &run,
                              P1ShotFiller &shot) {
    const bool isReceiverLine = line.front() == 'R';
    if (nodes && isReceiverLine && !nodes->HasStreamerReceivers(decoder_->StreamerOfLine(line))) {
        run.isReadable = true;
        return true;
    }
    const int countBefore = shot.Count();
    const int unreadableBefore = extractor_->UnreadableCount();
    if (!DecodeLine(line, place, shot)) {
        return false;
    }
    if (extractor_->UnreadableCount() > unreadableBefore) {
        place_.partlyRead.Add(place.lineNumber);
    }
    const P1Record &record = shot.Record(countBefore);
    run.isReadable = true;
    place_.strayLines = 0;
    if (run.time.IsNone()) {
        run.time = record.time;
        run.day = record.day;
    }
    if (nodes && !isReceiverLine && nodes->GetNodeIndex(record) < 0) {
        shot.RemoveLastRecord();
    }
    return true;
}

bool P111Reader::DecodeLine(std::string_view line, const P1LinePlace &place, P1ShotFiller &shot) {
    shot.SetLine(line);
    if (!formatChecking_ && decoder_->AddRecords(line, place, identityOnlyRecords_, readErrorEllipses_, shot)) {
        return true;
    }
    P111Line fields;
    fields.Assign(line);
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
    if (record->IsReadable() && !IsBroken(fields)) {
        extractor_->AddRecords(*record, place, identityOnlyRecords_, readErrorEllipses_, shot);
    }
    const bool hasRecords = shot.Count() > countBefore;
    if (hasRecords) {
        AddRecordMessages(std::move(messages), countBefore, shot);
    } else {
        strayMessages_.Add(std::move(messages), shot);
        CountSkippedLine(place.lineNumber);
    }
    return hasRecords;
}

void P111Reader::SkipLine(const P1Line &line, P1ShotFiller &shot) {
    if (formatChecking_) {
        const auto record = decoded_.factory.CreateRecord(std::string(line.text), line.number);
        record->RunChecks(decoded_.definitions, decoded_.dataTypes, false);
        strayMessages_.Add(MessagesOfRecord(*record), shot);
    }
    CountSkippedLine(line.number);
}

void P111Reader::CountSkippedLine(int lineNumber) {
    place_.skipped.Add(lineNumber);
    place_.strayLines = formatChecking_ ? 0 : place_.strayLines + 1; // the checks tell of their own
    if (formatChecking_ && place_.skipped.count > MostBadLines) {
        error_ = "more than " + std::to_string(MostBadLines) + " lines could not be read, the first is line " +
                 std::to_string(place_.skipped.firstLine);
    }
}

void P111Reader::ReadOtherLine(const P1Line &line, P1ShotFiller &shot) {
    const bool isRecord =
        line.kind == P1LineKind::Header || line.kind == P1LineKind::Preplot || line.kind == P1LineKind::Note;
    place_.strayLines += isRecord ? 0 : 1;
    if (line.kind == P1LineKind::Blank) {
        return;
    }
    place_.otherLines.Add(line.number);
    if (formatChecking_) {
        const auto record = decoded_.factory.CreateRecord(std::string(line.text), line.number);
        if (IsHeaderRecordType(record->Type())) {
            CheckLateHeaderLinesBefore(line.position);
        }
        strayMessages_.Add(CheckOtherLine(*record, line.position), shot);
    }
}

int P111Reader::FindNextSP(std::int64_t end, std::int64_t &position) {
    for (P1Line line; lines_.Position() < end && lines_.Next(line);) {
        FollowHeader(line);
        if (const auto sp = HasPositions(line.kind) ? HeadOfP111Line(line.text).sp : std::nullopt) {
            position = line.position;
            return *sp;
        }
    }
    position = -1;
    return -1;
}

} // namespace Domain
