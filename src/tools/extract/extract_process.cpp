/*
 * Runs the extraction over the listed input files, one after another. The run first settles the
 * output paths; a file then opens its output, or goes on with the shared one, and sets up the shot
 * selection. Shots are held back by one: TakeShot keeps the newest and EndWaiting decides on the
 * one before it, as the end of a line or range shows only in the shot that follows. EndFile
 * therefore has to flush the last shot before it judges the counts. Counters and line state belong
 * to one file, while a shared output keeps its processor and header across files.
 */
#include "tools/extract/extract_process.h"

#include "qc/config/missing_nodes.h"

#include <utility>

namespace Domain {

// The base class reads from the argument before it is moved into parms_. The later members use
// parms_ instead, so parms_ has to stay declared ahead of them.
ExtractProcess::ExtractProcess(ExtractProcessParms parms)
    : P1FilesProcess(parms.reader, parms.files), parms_(std::move(parms)), registry_(parms_.nodes), selection_(parms_),
      output_(parms_.extract.IsSingleOutputFile(), GetOutputChoice()) {}

ExtractProcess::~ExtractProcess() = default;

void ExtractProcess::BeginRun() {
    App::OutputCheck check = CheckExtract(parms_, GetOutputChoice().folder);
    for (const std::string &note : check.notes) {
        LogWarning(note);
    }
    AppendErrors(std::move(check.problems));
    outputPaths_ = std::move(check.outputs);
}

bool ExtractProcess::BeginFile(IP1Reader &reader) {
    // Before the reader takes identities only, which don't show all.
    const bool isFirstFile = CurrentFileIndex() == 0;
    // The first file needs its nodes only for renumbering, the later ones also for the warning
    // about missing nodes.
    const bool needsNodes = !isFirstFile || (parms_.extract.output_p1 && parms_.extract.RxModify.rx_modify_renumber);
    const std::vector<P1Node> fileNodes = needsNodes ? reader.GetNodes() : std::vector<P1Node>();
    if (parms_.extract.output_p1) {
        reader.SetIdentityOnlyRecords();
    } else if (parms_.extract.HasErrorEllipses()) {
        reader.SetReadErrorEllipses(true);
    }
    const std::string &path = outputPaths_[output_.IsShared() ? 0 : static_cast<std::size_t>(CurrentFileIndex())];
    LogInfo("Output file: " + path);
    App::StreamWriter *output = output_.Begin(path);
    if (!output) {
        return Fail(output_.ErrorText());
    }
    P1GeneralInfo info = reader.GetGeneralInfo(true);
    info.hasSeveralLines = info.hasSeveralLines || (selection_.HasRange() && reader.HasOtherLineWithin());
    // The position is tested, not the file index: if the first file of a shared output was dropped
    // and left nothing, the next one has to set up the processor and the header to compare with.
    if (output->Position() == 0) { // no file before has left anything in it
        processor_ = MakeExtractProcessor(info.dataFormat, parms_, registry_, *output);
        outputFormat_ = info.dataFormat;
        outputHeader_ = SharedHeader(info.dataFormat, reader.GetHeaderRecords());
    }
    if (!processor_) {
        return Fail("File format not supported.");
    }
    if (parms_.extract.output_p1 && info.dataFormat != outputFormat_) { // it has changed since it was listed
        return Fail("The output file has records of another format.");
    }
    processor_->BeginInput(reader, fileNodes);
    if (const std::string warning = outputHeader_.Compare(reader.GetHeaderRecords());
        parms_.extract.output_p1 && !warning.empty()) {
        LogWarning(warning);
    }
    if (!isFirstFile) { // the window has reported those of the first
        WarnOfMissingNodes(fileNodes, info.dataFormat);
    }
    for (const std::string &warning : selection_.BeginFile(info)) {
        LogWarning(warning);
    }
    waitingShot_.reset();
    // An empty name makes the first named shot count as the beginning of a line, so that
    // EndWaiting finds the direction from the SPs.
    lineName_ = info.hasSeveralLines ? "" : info.lineName; // of a single line the reader knows the direction
    isInRange_ = endsInRange_ = false;
    shotCount_ = takenCount_ = 0;
    positionCount_ = 0;
    return true;
}

// Looks up the file's nodes in the registry, marks the configured ones that are hit and reports
// the rest. A file that lists no nodes gives no warning.
void ExtractProcess::WarnOfMissingNodes(const std::vector<P1Node> &fileNodes, DataFormat format) {
    std::vector<bool> found(parms_.nodes.size());
    for (const P1Node &node : fileNodes) {
        P1Record record; // as the file has them, so that the registry takes the same ones
        record.nodeType = node.type;
        record.numbers = node.attributes;
        if (format == DataFormat::P111) {
            record.SetShortName(node.GetShortName());
        }
        if (const int index = registry_.GetNodeIndex(record); index >= 0) {
            found[static_cast<std::size_t>(index)] = true;
        }
    }
    std::vector<P1Node> missing;
    for (std::size_t i = 0; i < found.size(); ++i) {
        if (!found[i]) {
            missing.push_back(parms_.nodes[i]);
        }
    }
    if (!fileNodes.empty() && !missing.empty()) {
        LogWarning(MissingConfigNodesSummary(missing));
    }
}

// Falls back to the first shot of the file if the From SP is missing; TakeShot then passes over
// the shots before the range.
P1ShotPtr ExtractProcess::ReadFirstShot(IP1Reader &reader) {
    if (const auto from = selection_.GetStartSP()) {
        if (P1ShotPtr shot = reader.GetShotAtSP(*from)) {
            return shot;
        }
        LogWarning("From SP: " + std::to_string(*from) + " was not found in the file.");
    }
    return reader.GetFirstShot();
}

void ExtractProcess::TakeShot(const P1ShotPtr &shot) {
    const int sp = shot->GetSPNumber();
    // With rising SPs and a From SP of 100 that is missing, 98 and 99 are dropped here and 101 is
    // the first to wait. Once a shot waits, this test no longer applies.
    if (!waitingShot_ && selection_.IsBeforeStart(sp)) { // the From SP was missed: on to the shot behind the gap
        return;
    }
    // Has to come before waitingShot_ is replaced, as the new shot tells whether the line of the
    // old one goes on.
    EndWaiting(shot.get());
    waitingShot_ = shot;
    endsInRange_ = selection_.IsEnd(sp);
    if (endsInRange_) {
        SkipOtherShots();
    }
    if (!output_.IsGood()) {
        Fail(output_.ErrorText());
    }
}

void ExtractProcess::EndWaiting(const P1Shot *next) {
    if (!waitingShot_) {
        return;
    }
    const int sp = waitingShot_->GetSPNumber();
    const std::string lineName = waitingShot_->GetLineName();
    const bool beginsLine = lineName != lineName_;
    const bool endsLine = !next || next->GetLineName() != lineName;
    // The direction has to be known before the range is tested below. It comes from the first two
    // shots of a line; a line with a single shot leaves it as it was.
    if (beginsLine && !endsLine && next->GetSPNumber() != sp) {
        selection_.SetDirection(next->GetSPNumber() > sp ? 1 : -1);
    }
    const bool holds = selection_.Holds(sp);
    const bool beginsRange = holds && (beginsLine || !isInRange_);
    // Without a next shot endsLine is true, so the null pointer isn't followed.
    const bool endsRange = holds && (endsLine || !selection_.Holds(next->GetSPNumber()));
    const bool beginsLaterLine = beginsRange && shotCount_ > 0;
    // The count rises only where the interval is asked. If the first line leaves it at 12, the
    // first shot of a later line is taken without counting and the second is tested with 12.
    const bool isTaken = beginsLaterLine || (holds && selection_.Takes(sp, shotCount_++)) || endsRange;
    // Exclusion comes last: it also holds back the ends of lines, and excluded shots have still
    // been counted for the interval.
    if (isTaken && !selection_.Excludes(sp)) {
        WriteShot(*waitingShot_);
    }
    isInRange_ = holds;
    lineName_ = lineName;
    waitingShot_.reset();
}

void ExtractProcess::WriteShot(const P1Shot &shot) {
    ++takenCount_;
    if (const int count = processor_->ProcessShot(shot); count > 0) {
        positionCount_ += count;
        NoteWritten(shot.GetSPNumber(), shot.GetLineName());
    }
}

bool ExtractProcess::EndFile(IP1Reader &reader) {
    EndWaiting(nullptr);
    // Shots that were taken but gave no positions point to the nodes as the cause; if none was
    // taken, it was the range.
    if (positionCount_ == 0) {
        return Fail(takenCount_ > 0  ? "None of the configured nodes was found."
                    : parms_.include ? "No line of the file has shots in the SP range."
                                     : "All shots of the file are in the excluded SP range.");
    }
    const bool hasEOF = reader.HasEOFRecord();
    if (endsInRange_ || !reader.GetSkippedLinesText().empty()) {
        const std::string path = Files()[static_cast<std::size_t>(CurrentFileIndex())].GetFullPathName();
        // Between the shots there may be others, where files have been joined. Of a large file with a range of shots
        // the rest isn't read for them.
        const auto begin = endsInRange_ ? std::nullopt : std::optional(reader.GetGeneralInfo(false).dataStartPosition);
        if (const int count = processor_->CopyLatePreplot(path, begin); count > 0) {
            LogInfo("Preplot and perimeter lines from behind the header, copied behind the shots: " +
                    std::to_string(count) + ".");
        }
    }
    // In a shared output an EOF record here would stand before the shots of the next file, so it
    // waits for EndRun. One input with such a record is enough.
    if (output_.IsShared()) {
        endsWithEOF_ = endsWithEOF_ || hasEOF;
    } else {
        if (hasEOF) {
            processor_->WriteEOF();
        }
        // The processor refers to the stream of output_, so it goes before the output is finished.
        processor_.reset();
    }
    return output_.Keep() || Fail(output_.ErrorText());
}

void ExtractProcess::DropFile() {
    if (!output_.IsShared()) {
        processor_.reset();
    }
    output_.TakeBack();
}

// Separate outputs have been finished by EndFile, so only a shared one is left to close.
void ExtractProcess::EndRun(bool stopped) {
    if (!output_.IsShared() || stopped) {
        return;
    }
    if (endsWithEOF_) {
        processor_->WriteEOF();
    }
    if (!output_.Close()) {
        AddError(output_.ErrorText());
    }
}

} // namespace Domain
