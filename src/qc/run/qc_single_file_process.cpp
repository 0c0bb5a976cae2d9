/*
 * Takes one file at a time through the checks: BeginFile compares it with its stored version,
 * chooses the checks that are due and opens the reader, StepFile does one small piece of work per
 * call, and EndFile writes the statuses. The stages run from Opened through ReadingShots,
 * Verifying, Storing and Testing to Done, and a failure of the line jumps to Done. running_ holds
 * the processors still taking part and storing_ those whose results are being saved. verdicts_
 * collects the outcomes, which reach file_ only in EndFile, so that a broken-off file keeps the
 * unfinished marks set at its beginning.
 */
#include "qc/run/qc_single_file_process.h"

#include "foundation/text/number_text.h"
#include "p1/files/p1_file.h"
#include "p1/reader/p1_reader.h"
#include "qc/acceptance/acceptance_test_parms.h"
#include "qc/processors/qc_processor_factory.h"
#include "qc/run/qc_line_tests.h"
#include "qc/run/sp_range.h"

#include <algorithm>
#include <utility>

namespace Domain {

namespace {

constexpr int Indent = 4;

std::string NameOf(const QCProcessor &processor) { return std::string(ProcessTypeName(processor.GetQCType())); }

/// Attributes are figures of the other checks, and have no status that says whether they are done.
bool IsAttributes(const QCProcessor *processor) { return processor->GetQCType() == QCType::Attributes; }

// Null is a normal answer: the type may not have been chosen, or its processor has dropped out.
QCProcessor *Find(const std::vector<QCProcessor *> &processors, QCType type) {
    const auto found = std::ranges::find(processors, type, &QCProcessor::GetQCType);
    return found == processors.end() ? nullptr : *found;
}

} // namespace

QCSingleFileProcess::QCSingleFileProcess(const QCParms &parms, const QCProcessConfigs &configs)
    : data_(parms), results_(parms.databaseFolder), processors_(CreateQCProcessors(data_, configs)) {
    results_.SetOutputFolders(parms.reportFolder, parms.outputFolder);
    for (const auto &processor : processors_) {
        if (processor->HasAcceptanceTests()) {
            typesWithTests_.push_back(processor->GetQCType());
        }
    }
    // Three types with tests make four sub-steps: 0 for storing, 1 to 3 for the tests in the order
    // of typesWithTests_.
    SetSubStepCount(1 + static_cast<int>(typesWithTests_.size())); // storing comes first
}

QCSingleFileProcess::~QCSingleFileProcess() = default;

std::vector<QCType> QCSingleFileProcess::GetQCTypes() const {
    std::vector<QCType> types;
    for (const auto &processor : processors_) {
        types.push_back(processor->GetQCType());
    }
    return types;
}

void QCSingleFileProcess::BeginRun(std::vector<P1FileDetails> &files) {
    databases_ = DB::KeepOpen();
    Check(results_.WriteSeriesTable(data_.parms.gridUnits) && results_.AddP1Files(files));
    std::vector<P1FileDetails> known; // lines that aren't part of this run are no less precious
    static_cast<void>(results_.ReadP1Files(known));
    start_ = std::chrono::steady_clock::now();
    for (const P1FileDetails &file : files) {
        // StandsStill compares with these later: a file with the same stamp has been at rest from
        // the start of the run.
        stampsAtStart_[file.GetFullPathName()] = StampOf(file.GetFullPathName());
    }
    known.insert(known.end(), files.begin(), files.end());
    // Kept for the whole run, since CloseFile resets the outputs and BeginFile has to tell them
    // anew which files are the user's.
    std::vector<std::string> inputs = {data_.parms.referenceFile, data_.parms.streamerDepths.sdpFile};
    for (const P1FileDetails &file : known) {
        inputs.push_back(file.GetFullPathName());
    }
    inputs_ = std::move(inputs);
}

bool QCSingleFileProcess::BeginFile() {
    CloseFile(); // an exception may have left one open
    databases_ = DB::KeepOpen();
    Log().Info("");
    Log().Info("Input file: " + file_.GetFullPathName());
    Log().Info("Initialising file");
    SetDetailText(file_.lineName);
    std::vector<std::string> inputs = {file_.GetFullPathName()};
    inputs.insert(inputs.end(), inputs_.begin(), inputs_.end());
    data_.outputs.SetUserFiles(QCUserFiles(data_.parms, inputs));

    static_cast<void>(results_.ReadP1File(file_)); // a namesake may have taken results away since the run began
    if (!FollowChange()) {
        CloseFile();
        return false;
    }
    // Only now, because FollowChange may have replaced file_ with details read afresh.
    file_.lineNumber = data_.parms.lineNumberParms.Extract(file_.lineName);
    file_.lineType = data_.parms.lineTypeParms.Extract(file_.lineName);
    file_.lineTypeName = data_.parms.lineTypeMappings.GetLineTypeName(file_.lineType);

    const std::vector<QCProcessor *> chosen = ChooseProcessors();
    // Nothing is due, so the file is saved as it is and never opened for reading.
    if (chosen.empty()) {
        stage_ = Stage::Done;
        return SaveFile();
    }
    const bool opened = OpenFile();
    if (opened) {
        PrepareReading(chosen);
        // The marks are saved before old results are deleted: if the run breaks off from here on,
        // the chosen checks still count as due next time.
        for (const QCProcessor *processor : chosen) {
            file_.SetQCStatus(processor->GetQCType(), static_cast<int>(QCStatus::NotRun));
        }
        file_.processingStatus = P1ProcessingStatus::Unfinished;
    }
    if (!SaveFile() || !opened) {
        CloseFile();
        return false;
    }
    for (QCProcessor *processor : chosen) {
        // running_ holds only what started earlier in the list, so attributes join a run of due
        // checks only if one of those has started before them.
        const bool hasWork = !IsAttributes(processor) || data_.parms.runAllTypes || !running_.empty();
        if (hasWork && (IsAttributes(processor) || DeleteOldResults(processor->GetQCType()))) {
            StartProcessor(*processor);
        }
    }
    ReadFirstShot();
    // ReadFirstShot empties running_ when it fails the line, so the stage is settled after it.
    stage_ = running_.empty() ? Stage::Done : Stage::Opened;
    return true;
}

/// What is known of the file, and what was measured in it, holds for the version that was checked or listed. False when
/// the file has to be left out.
bool QCSingleFileProcess::FollowChange() {
    stamp_ = StampOf(file_.GetFullPathName());
    switch (FindChange(file_, stamp_, stop_.get_token())) {
    case FileChange::None:
        return true;
    case FileChange::TimeAlone:
        if (!file_.HasBeenChecked()) {
            break; // it may be the version before the one that was listed
        }
        // Same content under a new time: the old results still hold, and only the time is saved.
        Check(results_.SaveNewTime(file_));
        return true;
    case FileChange::Unknown:
        // The answer is false either way: OpenFile reports why the file can't be used, and if it
        // opens after all, the file counts as unsettled.
        return !stop_.stop_requested() && OpenFile() && LeaveOutUnsettled();
    case FileChange::Content:
        break;
    }
    if (file_.HasBeenChecked()) {
        // Old results go only once the file has come to rest; a file that has none goes straight
        // to ReadDetails.
        if (!StandsStill()) {
            return !stop_.stop_requested() && LeaveOutUnsettled();
        }
        if (!Check(results_.ForgetVersion(file_))) {
            return false;
        }
        if (file_.HasBeenChecked()) {
            return true; // by a colleague, a moment ago
        }
        Log().Warn("File has changed, its old results are removed: " + file_.GetFileDisplayName());
    }
    ReadDetails();
    return true;
}

bool QCSingleFileProcess::LeaveOutUnsettled() {
    ReportFailure("Something still writes to the file. It is left out, and its old results stay.");
    return false;
}

/// A copy under way is no version.
bool QCSingleFileProcess::StandsStill() {
    const std::string path = file_.GetFullPathName();
    const auto seen = stampsAtStart_.find(path);
    const bool isAsAtStart = seen != stampsAtStart_.end() && seen->second == stamp_;
    // A stamp that is still the one from the start of the run lets the rest be counted from there,
    // which can spare a new wait.
    const auto since = isAsAtStart ? start_ : std::chrono::steady_clock::now();
    return Domain::StandsStill(path, stamp_, since, stop_.get_token());
}

void QCSingleFileProcess::ReadDetails() {
    const auto file = OpenP1File(file_.GetFullPathName(), true);
    if (!file) {
        return; // opening it for the checks will tell why
    }
    P1FileDetails details = ReadP1FileDetails(*file, data_.parms.sequenceParms);
    details.id = file_.id;
    details.KeepChoicesOf(file_);
    // Has to come before the move below, as it compares the old details with the new.
    if (const std::string lost = DescribeLostGoodSPs(file_, details); !lost.empty()) {
        Log().Warn(lost);
    }
    file_ = std::move(details);
}

bool QCSingleFileProcess::OpenFile() {
    std::string reason;
    reader_ = OpenP1Reader(data_.parms.readerParms, file_.GetFullPathName(), &reason);
    if (!reader_) {
        ReportFailure("Unable to open input file: " + file_.GetFullPathName());
        Log().Error(reason, Indent);
        return false;
    }
    reader_->KeepChecksum();
    file_.size = reader_->GetFileSize();
    SetFileSize(file_.size);
    // A reference into data_, so the corrections below reach the processors as well.
    P1GeneralInfo &info = data_.generalInfo = reader_->GetGeneralInfo(true);
    if (reader_->Failed() || IsNoValue(info.firstSP)) {
        return true; // its SPs can't be trusted; `ReadFirstShot` will tell why
    }
    CheckReferenceStreamers(data_.parms.qcParmsDbPath, info.streamers, Log());
    const int firstSP = Utils::SaturatedToInt(info.firstSP);
    const int lastSP = Utils::SaturatedToInt(info.lastSP);
    // What file_ already holds wins over the reader; 0 means that nothing is known yet.
    file_.firstSP = file_.firstSP != 0 ? file_.firstSP : firstSP;
    file_.lastSP = file_.lastSP != 0 ? file_.lastSP : lastSP;
    // If the reader finds 1001 to 1200 and file_ ends at 2200, lastSP becomes 2200 and the
    // direction 1; an end at 900 would give -1.
    if (file_.lastSP != lastSP) { // a P1/90 file may hold several lines, of which the reader knows the end of the first
        info.lastSP = file_.lastSP;
        info.spDirection = file_.lastSP > file_.firstSP ? 1 : -1;
    }
    std::string complaints =
        CheckSPRange(info.spDirection, file_.GetFirstGoodSP(), file_.GetLastGoodSP(), file_.firstSP, file_.lastSP);
    if (!complaints.empty()) {
        complaints.pop_back();
        ReportFailure(complaints);
    }
    return complaints.empty();
}

std::vector<QCProcessor *> QCSingleFileProcess::ChooseProcessors() const {
    std::vector<QCProcessor *> chosen;
    for (const auto &processor : processors_) {
        if (data_.parms.runAllTypes || file_.GetQCStatus(processor->GetQCType()) == 0) {
            chosen.push_back(processor.get());
        }
    }
    // Attributes alone are no reason to read the file. An empty choice passes the test as well.
    if (!data_.parms.runAllTypes && std::ranges::all_of(chosen, IsAttributes)) {
        return {};
    }
    return chosen;
}

void QCSingleFileProcess::PrepareReading(const std::vector<QCProcessor *> &chosen) {
    line_ = QCLineRecorder(reader_->GetNodes());
    std::vector<P1Record> receivers = reader_->GetFirstReceivers(file_.GetFirstGoodSP(), file_.GetLastGoodSP());
    // Needs the receivers before the next line moves them away.
    data_.generalInfo.streamers.ReplaceReceivers(receivers);
    data_.receivers = QCReceiverLayout(std::move(receivers));
    if (Find(chosen, QCType::Integrity) && data_.parms.IsFormatCheckOn()) {
        reader_->StartFormatChecking(data_.parms.integrity.formatCheck);
    }
    reader_->SetReadErrorEllipses(Find(chosen, QCType::Nodes) != nullptr);
}

bool QCSingleFileProcess::DeleteOldResults(QCType type) {
    const AcceptanceTestParms sets(data_.parms.qcParmsDbPath, data_.parms.gridUnits);
    return Check(Domain::DeleteOldResults(results_, sets, file_, type, Log()));
}

void QCSingleFileProcess::StartProcessor(QCProcessor &processor) {
    if (!processor.BeginFile(file_, *reader_)) {
        LeaveOut(processor, " process has errors and will not be run for this file:");
        return;
    }
    running_.push_back(&processor);
    if (processor.HasWarnings()) {
        Log().Warn(NameOf(processor) + " process has warnings but will still run:");
        Log().WarnLines(processor.GetWarnings(), Indent);
        // Cleared once logged, or LogProcessors would log them again at the end of the file.
        processor.ClearWarnings();
    }
}

// The processor must not stay in running_ afterwards; both callers see to that, StartProcessor by
// returning early and FinishReading by leaving it out of storing_.
void QCSingleFileProcess::LeaveOut(QCProcessor &processor, const char *what) {
    processor.DiscardResults();
    verdicts_[processor.GetQCType()] = QCStatus::CouldNotRun;
    Log().Error(NameOf(processor) + what);
    Log().ErrorLines(processor.GetErrors(), Indent);
    Log().WarnLines(processor.GetWarnings(), Indent);
}

void QCSingleFileProcess::ReadFirstShot() {
    // From the top in any case: that makes the reader count anew the lines that it can't read.
    nextShot_ = reader_->GetFirstShot();
    // Remembers whether there was a shot at all, which picks the message below; the good shots may
    // begin later than the file.
    const bool hasShots = nextShot_ != nullptr;
    if (hasShots && nextShot_->GetSPNumber() != file_.GetFirstGoodSP()) {
        nextShot_ = reader_->GetShotAtSP(file_.GetFirstGoodSP());
    }
    // Asked first, since a read error may also leave no shot, and then its text says more.
    if (reader_->Failed()) {
        FailLine(reader_->ErrorText());
    } else if (!nextShot_) {
        FailLine(hasShots ? "The file has no shot at the first good SP, " + std::to_string(file_.GetFirstGoodSP()) + "."
                          : "No shots found.");
    }
}

void QCSingleFileProcess::StepFile() {
    switch (stage_) {
    case Stage::Opened:
        SetStatusText("Processing shots");
        Log().Info("Processing shots");
        // 100 << 20 is 104857600 bytes. Beyond it the databases are let go for the reading, and
        // FinishReading opens them again.
        if (constexpr std::int64_t LongRead = 100 << 20; file_.size > LongRead) {
            databases_.reset(); // a server may go and come back meanwhile
        }
        stage_ = Stage::ReadingShots;
        break;
    case Stage::ReadingShots:
        ProcessNextShot();
        break;
    case Stage::Verifying:
        if (!reader_->VerifyMore()) {
            FinishReading();
        }
        break;
    case Stage::Storing:
        StoreResults();
        break;
    case Stage::Testing:
        RunAcceptanceTests();
        break;
    case Stage::Done:
        SetStatusText({});
        SetFinished();
        break;
    }
}

void QCSingleFileProcess::ProcessNextShot() {
    // A shot read ahead by ReadFirstShot or EndsTheGoodShots goes first, or it would be lost.
    P1ShotPtr shot = nextShot_ ? std::exchange(nextShot_, nullptr) : reader_->GetNextShot();
    // The format check covers just the beginning of the file unless the full one is asked for.
    if (line_.ShotCount() == 1 && !data_.parms.IsFullFormatCheck()) {
        reader_->StopFormatChecking();
    }
    if (!shot) {
        stage_ = Stage::Verifying;
        return;
    }
    SetPosition(shot->GetFilePosition());
    shot_.Take(std::move(shot));
    if (shot_.Others().empty() && shot_.Receivers().empty()) {
        // Lines that can't be read: no shot, but findings of the format check.
        if (QCProcessor *integrity = Find(running_, QCType::Integrity)) {
            // line_ doesn't count it, so the next good shot gets the same index.
            integrity->HandleShot(line_.ShotCount(), shot_);
        }
    } else if (EndsTheGoodShots(shot_.GetSPNumber())) {
        stage_ = Stage::Verifying;
    } else {
        ProcessShot();
    }
}

bool QCSingleFileProcess::EndsTheGoodShots(int sp) {
    // Last good SP 1500: upwards 1501 is beyond, downwards 1499. With direction 0 nothing is, and
    // the file is read to its end.
    const auto isBeyond = [direction = data_.generalInfo.spDirection, lastSP = file_.GetLastGoodSP()](int number) {
        return direction > 0 ? number > lastSP : direction < 0 && number < lastSP;
    };
    if (!file_.HasLastGoodSP() || !isBeyond(sp)) {
        return false; // a second line of the file may begin before the last SP, and the first end behind it
    }
    if (reachedLastSP_) {
        return true;
    }
    if (!file_.IsSPInFile(sp)) {
        return false; // a wrong number in the middle of the line
    }
    // Last good SP 1500 not seen, now 1510: if 1499 follows, 1510 was a wrong number and is
    // processed; if 1511 or nothing follows, the good shots are over. ProcessNextShot picks up the
    // shot read ahead.
    nextShot_ = reader_->GetNextShot(); // it tells a wrong number from a line that lacks its last good SP
    return !nextShot_ || isBeyond(nextShot_->GetSPNumber());
}

void QCSingleFileProcess::ProcessShot() {
    // Taken before AddShot counts the shot, so that the first one has index 0.
    const int index = line_.ShotCount();
    reachedLastSP_ = reachedLastSP_ || shot_.GetSPNumber() == file_.GetLastGoodSP();
    SetCurrentShot(shot_.GetSPNumber());
    SetDetailText(shot_.Whole().GetLineName());
    // Add limits the number of these lines; FinishReading sums up the rest.
    if (!line_.AddShot(shot_) && repeatedShots_.Add()) {
        Log().Warn("Line node positions already saved for shot " + Utils::FormatGeneral(shot_.GetSP()) +
                   ", possible duplicate shot");
    }
    if (shot_.HasStrangers()) {
        data_.lateReceivers.Add(shot_, data_.receivers);
    }
    // Three loops, not one: no processor handles the shot before all have done their PreShot, and
    // no PostShot comes before all have handled it.
    for (QCProcessor *processor : running_) {
        processor->PreShot(index, shot_);
    }
    for (QCProcessor *processor : running_) {
        processor->HandleShot(index, shot_);
    }
    for (QCProcessor *processor : running_) {
        processor->PostShot(index, shot_);
    }
}

void QCSingleFileProcess::FinishReading() {
    // Kept for the warning below, as the current shot is set to 0 before it.
    const int lastSP = GetCurrentShot();
    databases_ = DB::KeepOpen();
    SetCurrentShot(0);
    if (const std::string skipped = reader_->GetSkippedLinesText(); !skipped.empty()) {
        Log().Warn(skipped);
    }
    if (repeatedShots_.HasMore()) {
        Log().Warn(repeatedShots_.RestText("possible duplicate shot"));
    }
    if (reader_->Failed()) {
        FailLine(reader_->ErrorText());
        return;
    }
    if (line_.ShotCount() == 0) {
        FailLine("No shots found.");
        return;
    }
    if (!reachedLastSP_) {
        Log().Warn("No shot was found at the last good SP, " + std::to_string(file_.GetLastGoodSP()) +
                   ": the checks end at SP " + std::to_string(lastSP) + ".");
    }
    // Only a line whose reading ended without an error gets here, so file_ takes on the version
    // that the results belong to.
    NoteVersion(file_, stamp_, *reader_);
    SetPosition(GetFileSize());
    SetStatusText(EndFileMessage());
    for (QCProcessor *processor : running_) {
        const QCStatus verdict = processor->Finalise(*reader_);
        if (verdict == QCStatus::CouldNotRun) {
            LeaveOut(*processor, " process has measured nothing in this file:");
            continue;
        }
        verdicts_[processor->GetQCType()] = verdict;
        storing_.push_back(processor);
    }
    // running_ keeps the checks with results for the later stages and the log, while storing_
    // shrinks as they are committed.
    running_ = storing_;
    stage_ = Stage::Storing;
}

void QCSingleFileProcess::StoreResults() {
    if (storing_.empty()) {
        StoreLine();
        SetSubStep(0, 100);
        BeginAcceptanceTests();
        return;
    }
    // The wait is kept to 20 ms, then control goes back to the caller of StepFile even if the save
    // goes on.
    if (storing_.front()->WaitForSave(std::chrono::milliseconds(20))) {
        CommitResults(*storing_.front());
        storing_.erase(storing_.begin());
    }
    int percent = 100;
    for (const QCProcessor *processor : storing_) {
        percent = std::min(percent, processor->GetSavePercent());
    }
    SetSubStep(0, percent);
}

void QCSingleFileProcess::CommitResults(QCProcessor &processor) {
    if (std::string reason; !processor.CommitResults(reason)) {
        verdicts_[processor.GetQCType()] = QCStatus::NotRun;
        ReportFailure("The " + NameOf(processor) + " results were not stored. " + reason);
        if (IsAttributes(&processor)) {
            LeaveChecksDue();
        }
    }
    processor.WriteOutputs();
    if (!data_.outputs.TakeWhetherWritten()) { // a check without its reports isn't done
        verdicts_[processor.GetQCType()] = QCStatus::NotRun;
    }
}

/// What all of them share is missing, and "Complete" comes back only to a line whose checks aren't done.
void QCSingleFileProcess::LeaveChecksDue() {
    for (const QCProcessor *processor : running_) {
        verdicts_[processor->GetQCType()] = QCStatus::NotRun;
    }
}

void QCSingleFileProcess::StoreLine() {
    // Comes after the last commit. lineStored_ also decides whether EndFile updates the shot
    // counts.
    lineStored_ = Check(results_.SaveLineDB(file_, line_.Rows()));
    if (lineStored_) {
        line_.SetLineFigures(file_, data_.parms.preplotShotDistance, data_.parms.databaseFolder);
    } else {
        LeaveChecksDue();
    }
}

void QCSingleFileProcess::BeginAcceptanceTests() {
    stage_ = typesWithTests_.empty() ? Stage::Done : Stage::Testing;
    if (stage_ == Stage::Testing) {
        SetStatusText("Running acceptance tests");
        Log().Info("Running acceptance tests");
    }
}

/// Also those of checks that had their results before this run.
void QCSingleFileProcess::RunAcceptanceTests() {
    const QCType type = typesWithTests_[testsDone_];
    // A type with any other status gets no tests and is ticked off at once. One that gets them
    // keeps its QCLineTests from call to call until Step returns false.
    if (!tests_ && (StatusOf(type) == QCStatus::Passed || StatusOf(type) == QCStatus::Failed)) {
        tests_ = std::make_unique<QCLineTests>(data_.parms, type, file_, Log());
        SetStatusText(tests_->StatusText());
    }
    if (tests_ && tests_->Step()) {
        SetSubStep(1 + testsDone_, tests_->GetPercent());
        return;
    }
    if (const auto tests = std::move(tests_)) {
        if (tests->GetOutcome() == QCLineTests::Outcome::TestFailed) {
            verdicts_[type] = QCStatus::Failed;
        } else if (tests->GetOutcome() == QCLineTests::Outcome::NothingTested && StatusOf(type) == QCStatus::Passed) {
            // Only a pass is lowered: a check that failed by itself stays failed though nothing
            // was tested.
            verdicts_[type] = QCStatus::CouldNotRun;
        } else if (tests->GetOutcome() == QCLineTests::Outcome::Unfinished && Find(running_, type)) {
            // A check from an earlier run keeps its stored status; one of this run becomes due
            // again.
            verdicts_[type] = QCStatus::NotRun;
        }
        for (const std::string &error : tests->GetErrors()) {
            failures_.push_back(file_.GetFileDisplayName() + ": " + error);
        }
        for (const std::string &path : tests->GetOutputFiles()) {
            data_.outputs.AddOutputFile(path);
        }
    }
    SetSubStep(1 + testsDone_, 100);
    if (++testsDone_ == std::ssize(typesWithTests_)) {
        stage_ = Stage::Done;
    }
}

QCStatus QCSingleFileProcess::StatusOf(QCType type) const {
    // The verdict of this run goes before the stored status, which for a chosen check is still
    // NotRun.
    const auto verdict = verdicts_.find(type);
    return verdict != verdicts_.end() ? verdict->second : static_cast<QCStatus>(file_.GetQCStatus(type));
}

void QCSingleFileProcess::EndFile() {
    const bool whole = IsFinished() && !Failed();
    if (whole) {
        Log().Info("Finalising file:");
        LogProcessors();
    }
    for (const std::string &error : data_.outputs.GetErrors()) {
        ReportFailure(error);
    }
    // A file broken off before Done skips this, and so keeps the NotRun marks from BeginFile. A
    // failed one doesn't: FailLine ends in Done and its CouldNotRun is stored.
    if (IsFinished()) {
        for (const auto &[type, status] : verdicts_) {
            file_.SetQCStatus(type, static_cast<int>(status));
        }
    }
    const auto isDone = [this](const auto &processor) {
        return IsAttributes(processor.get()) || file_.GetQCStatus(processor->GetQCType()) != 0;
    };
    // The last condition leaves the processing status alone when no check took part.
    if (IsFinished() && std::ranges::all_of(processors_, isDone) && (!running_.empty() || !verdicts_.empty())) {
        file_.processingStatus = file_.HasAnyQCStatus() ? P1ProcessingStatus::QCFound : P1ProcessingStatus::None;
    }
    // The counts first: once the statuses stand, no later run has a reason to make up for them.
    if (lineStored_) {
        Check(results_.UpdateShotCounts(file_, line_.Rows().shots));
    }
    // No reader means that BeginFile found nothing due and saved the file itself.
    if (reader_ && SaveFile() && whole && !running_.empty()) {
        Log().Info((reader_->HasFaultyPositions() ? "File not complete: FSP " : "File complete: FSP ") +
                   std::to_string(file_.GetFirstGoodSP()) + ", LSP " + std::to_string(file_.GetLastGoodSP()));
    }
    for (const std::string &path : data_.outputs.GetOutputFiles()) {
        Log().Info("Output file: " + path, Indent);
    }
    CloseFile();
}

void QCSingleFileProcess::LogProcessors() {
    for (const QCProcessor *processor : running_) {
        const std::string name = NameOf(*processor);
        Log().Info(name, Indent);
        Log().WarnLines(processor->GetWarnings());
        Log().ErrorLines(processor->GetErrors());
        // NotRun here marks a check that has to be done again, so it isn't called complete.
        if (verdicts_[processor->GetQCType()] != QCStatus::NotRun) {
            Log().UpdateLastLine(name + " complete", static_cast<int>(name.size()), Indent);
        }
    }
}

bool QCSingleFileProcess::SaveFile() { return Check(results_.SaveP1File(file_)); }

void QCSingleFileProcess::CloseFile() {
    // Works with nothing open, which BeginFile relies on. file_ and failures_ stay, and data_ lets
    // go of the CRS before the reader that owns it is destroyed.
    for (const auto &processor : processors_) {
        processor->DiscardResults();
    }
    running_.clear();
    storing_.clear();
    verdicts_.clear();
    tests_.reset();
    testsDone_ = 0;
    nextShot_.reset();
    line_ = {};
    reachedLastSP_ = lineStored_ = false;
    repeatedShots_ = {};
    data_.Reset();
    reader_.reset();
    databases_.reset();
}

void QCSingleFileProcess::FailLine(const std::string &reason) {
    ReportFailure(reason);
    // running_ is emptied at once, so no later loop touches these processors. SetFailed keeps
    // EndFile from logging the line as complete.
    for (QCProcessor *processor : std::exchange(running_, {})) {
        processor->DiscardResults();
        verdicts_[processor->GetQCType()] = QCStatus::CouldNotRun;
    }
    SetFailed();
    stage_ = Stage::Done;
}

void QCSingleFileProcess::ReportFailure(const std::string &reason) {
    Log().Error(reason);
    failures_.push_back(file_.HasFilePath() ? file_.GetFileDisplayName() + ": " + reason : reason);
}

// Passes the result through, so that it can stand inside a condition; LastError has to be read
// before the next call on results_.
bool QCSingleFileProcess::Check(bool written) {
    if (!written) {
        ReportFailure(results_.LastError());
    }
    return written;
}

// Without a logger the lines go to a silent one, so callers needn't ask.
App::Logger &QCSingleFileProcess::Log() { return GetLogger() ? *GetLogger() : silentLogger_; }

} // namespace Domain
