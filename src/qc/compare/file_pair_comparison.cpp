/*
 * Compares one pair of files as a state machine: the caller repeats Step, which does a piece of
 * work for the current stage and returns, so that progress can be read in between. Opening sets up
 * the readers, the overlap and the node pairs; the shots then go one by one through the
 * differences into the store. What is left of both files is verified before the results are saved,
 * and the CSV file and the acceptance tests come after that. Errors on the way to the save end the
 * pair through Fail, while those after it are only reported and leave the stored results in place.
 */
#include "qc/compare/file_pair_comparison.h"

#include "foundation/files/paths.h"
#include "foundation/math/math_utils.h"
#include "foundation/text/number_text.h"
#include "foundation/text/string_utils.h"
#include "p1/reader/p1_reader.h"
#include "qc/acceptance/acceptance_test_parms.h"
#include "qc/acceptance/acceptance_test_processor.h"
#include "qc/config/missing_nodes.h"
#include "qc/run/qc_line_tests.h"
#include "qc/run/qc_outputs.h"

#include <cmath>
#include <utility>

namespace Domain {

namespace {

constexpr int Indent = 4;

} // namespace

FilePairComparison::FilePairComparison(const QCCompareProcessParms &parms, const P1ReaderParms &readerParms,
                                       P1FileDetails file1, P1FileDetails file2, App::Logger &log)
    : parms_(parms), readerParms_(readerParms), file1_(std::move(file1)), file2_(std::move(file2)), log_(log),
      store_(parms.databaseFolder) {
    store_.SetOutputFolders(parms.reportFolder, parms.outputFolder);
}

// Defaulted here and not in the header, where the test processor is only declared: the unique_ptr
// needs the whole type to delete it.
FilePairComparison::~FilePairComparison() = default;

// An exception from a stage ends the pair like an ordinary error, so the caller sees only a false
// return and the kept error.
bool FilePairComparison::Step() {
    try {
        switch (stage_) {
        case Stage::Opening:
            OpenPair();
            break;
        case Stage::Comparing:
            StepShot();
            break;
        case Stage::Verifying:
            // One call of VerifyMore that finds work is enough for a step. The short circuit
            // leaves file 2 waiting until file 1 has no more to verify, and the reading is
            // finished only when both say so.
            if (!reader1_->VerifyMore() && !reader2_->VerifyMore()) {
                FinishReading();
            }
            break;
        case Stage::Storing:
            // The wait is short, so that a long save is spread over many steps and the caller
            // regains control between them.
            if (store_.WaitForSave(std::chrono::milliseconds(20))) {
                FinishPair();
            }
            break;
        case Stage::Testing:
            StepAcceptanceTests();
            break;
        case Stage::Done:
            break;
        }
    } catch (...) {
        Fail(App::CurrentExceptionText());
    }
    return stage_ != Stage::Done;
}

void FilePairComparison::OpenPair() {
    stamps_ = {StampOf(file1_.GetFullPathName()), StampOf(file2_.GetFullPathName())};
    // OpenFile has already failed the pair when it returns null, so there is nothing to report
    // here.
    if (!(reader1_ = OpenFile(file1_))) {
        return;
    }
    size_ = reader1_->GetFileSize();
    // The name within the file wins over the one handed in. It is taken before file 2 is opened,
    // since Report puts it in front of later errors.
    if (const std::string name = reader1_->GetGeneralInfo(false).lineName; !name.empty()) {
        file1_.lineName = name;
    }
    if (!(reader2_ = OpenFile(file2_))) {
        return;
    }
    const std::optional<SPOverlap> overlap = FindOverlap();
    if (!overlap) {
        return;
    }
    ResolvedMappings pairs = ResolveMappingsBetweenFiles(parms_.pairs, reader1_->GetNodes(), reader2_->GetNodes());
    // Only a complete lack of pairs ends the comparison. Where some of the names are missing, the
    // rest is compared and the log tells which were left out.
    if (pairs.ranges.empty()) {
        return Fail("The files hold none of the configured pairs of nodes.");
    }
    if (!pairs.missingNames.empty()) {
        log_.Warn(MissingConfigNodesSummary(pairs.missingNames));
    }
    // The differences come first, because their constructor asks the readers for the first
    // receivers. The shots then place both readers at the start of the overlap, and from there on
    // nothing else may move them.
    differences_.emplace(std::move(pairs), *reader1_, *reader2_);
    shots_.emplace(*reader1_, *reader2_, *overlap);
    stage_ = Stage::Comparing;
}

std::unique_ptr<IP1Reader> FilePairComparison::OpenFile(const P1FileDetails &file) {
    std::string reason;
    auto reader = OpenP1Reader(readerParms_, file.GetFullPathName(), &reason);
    if (!reader) {
        Fail("Unable to open input file: " + file.GetFullPathName());
        log_.Error(reason, Indent);
        return nullptr;
    }
    reader->KeepChecksum();
    return reader;
}

// Needs both readers open, as HasReadFailure looks at each of them. A result of none means that
// the pair has already failed with a text.
std::optional<SPOverlap> FilePairComparison::FindOverlap() {
    const P1GeneralInfo info1 = reader1_->GetGeneralInfo(true);
    const P1GeneralInfo info2 = reader2_->GetGeneralInfo(true);
    if (HasReadFailure()) {
        return {};
    }
    if (IsNoValue(info1.firstSP) || IsNoValue(info2.firstSP)) {
        Fail("Could not read first shot in file: " + (IsNoValue(info1.firstSP) ? file1_ : file2_).GetFileDisplayName());
        return {};
    }
    // The user's limits count only for a single file 1, and only above zero; otherwise the file's
    // own range is used. With 1200 entered as first SP and 0 as last, a file of 1001 to 2000 is
    // taken as 1200 to 2000, which against 1100 to 1900 in file 2 gives an overlap of 1200 to
    // 1900.
    const auto chosen = [this](int usersSP, double filesSP) {
        return parms_.files1.size() == 1 && usersSP > 0 ? usersSP : Utils::SaturatedToInt(filesSP);
    };
    const auto overlap = FindSPOverlap(chosen(parms_.firstSP, info1.firstSP), chosen(parms_.lastSP, info1.lastSP),
                                       Utils::SaturatedToInt(info2.firstSP), Utils::SaturatedToInt(info2.lastSP));
    if (!overlap) {
        Fail("No shot-point overlap in files.");
    }
    return overlap;
}

void FilePairComparison::StepShot() {
    if (!shots_->Step()) {
        stage_ = Stage::Verifying;
        return;
    }
    // Many steps bring no pair of shots, which is no error. Results without shots mark the first
    // common shot, where the pair is prepared; that same shot is then compared, which fills the
    // list, so the preparation isn't repeated.
    if (!shots_->Shot2() || (differences_->Results().shots.empty() && !PreparePair())) {
        return;
    }
    currentSP_ = shots_->Shot1()->GetSPNumber();
    position_ = shots_->Shot1()->GetFilePosition();
    store_.SaveShotData(differences_->CompareShot(shots_->Shot1(), shots_->Shot2()));
}

/// At the first shot that both files hold. A pair that is refused up to here leaves the line's old results alone.
bool FilePairComparison::PreparePair() {
    // Peeking loses no shot: the one read ahead is what the next step takes. The reference needs
    // it, as the direction of travel comes from two positions of one node.
    const std::string refusal =
        differences_->FindReference(*shots_->Shot1(), shots_->PeekShot1().get(), file1_.GetFileDisplayName());
    // A reader that fails while peeking also gives no next shot, so its own error must come before
    // the refusal that would follow from that.
    if (HasReadFailure()) {
        return false;
    }
    // OpenResults deletes the line's old results, and the order of this condition keeps it from
    // running after a refusal.
    if (!refusal.empty() || !OpenResults()) {
        Fail(refusal.empty() ? store_.LastError() : refusal);
    }
    return !HasErrors();
}

bool FilePairComparison::OpenResults() {
    store_.ClearAwayUnfinishedFiles();
    if (!store_.WriteSeriesTable(parms_.gridUnits)) {
        return false;
    }
    // Read into a copy, so that only the id is taken over and the details just read from the file
    // stay. No row and no error text means that the line is new and gets its row now; with an
    // error text the database could not be read.
    if (P1FileDetails row = file1_; store_.ReadP1File(row)) {
        file1_.id = row.id;
    } else if (!store_.LastError().empty()) {
        return false;
    } else if (!store_.SaveP1File(file1_)) {
        return false;
    }
    const AcceptanceTestParms sets(parms_.qcParmsDbPath, parms_.gridUnits);
    // The old results must be gone before the new ones are opened, and a failed deletion stops the
    // opening.
    return DeleteOldResults(store_, sets, file1_, QCType::Compare, log_) &&
           store_.OpenLineResults(file1_, file2_, differences_->Results());
}

void FilePairComparison::FinishReading() {
    // Running out of shots may also be the effect of a failed reader, so this is asked before the
    // results are taken as complete.
    if (HasReadFailure()) {
        return;
    }
    // Without a common shot, the count of missing ones tells which file to name: above zero, file
    // 1 had shots within the overlap that file 2 lacked; at zero, file 1 itself gave none.
    if (differences_->Results().shots.empty()) {
        return Fail("Could not read first shot in file: " +
                    (shots_->MissingCount() > 0 ? file2_ : std::as_const(file1_)).GetFileDisplayName());
    }
    LogCoverage();
    // The overlap may end well before the file does, so the progress is moved to the end by hand.
    position_ = size_;
    QCComparedFiles files = {file1_, file2_};
    NoteVersion(files[0], stamps_[0], *reader1_);
    NoteVersion(files[1], stamps_[1], *reader2_);
    store_.BeginSaveProcessResults(differences_->Results(), {}, files);
    stage_ = Stage::Storing;
}

void FilePairComparison::LogCoverage() {
    const std::vector<ShotTime> &compared = differences_->Results().shots;
    log_.Info("Compared " + Utils::FormatCount(static_cast<int>(compared.size()), "shot") + ", SP " +
              std::to_string(compared.front().sp) + " to " + std::to_string(compared.back().sp) + ".");
    // Without as_const the two pairs would differ in type, and the braced list could not be
    // deduced.
    for (const auto &[reader, file] :
         {std::pair(reader1_.get(), &std::as_const(file1_)), std::pair(reader2_.get(), &file2_)}) {
        if (const std::string skipped = reader->GetSkippedLinesText(); !skipped.empty()) {
            log_.Warn(file->GetFileDisplayName() + ": " + skipped);
        }
    }
    if (const int missing = shots_->MissingCount(); missing > 0) {
        log_.Warn("Skipped " + Utils::FormatCount(missing, "shot point") + " of file 1 that file 2 lacks.");
    }
    for (const std::string &pair : differences_->FindPairsWithoutValues()) {
        log_.Warn("Not compared, since no shot has both positions: " + pair);
    }
}

void FilePairComparison::FinishPair() {
    if (!store_.EndSaveProcessResults()) {
        return Fail("The results were not stored. " + store_.LastError());
    }
    // Set before the CSV file and the tests, so that trouble with those doesn't deny the stored
    // results.
    isStored_ = true;
    // Rounded first and wrapped afterwards: 359.96 becomes 360.0 and then 0.0, where the other
    // order would print 360.0.
    const double direction = std::fmod(Utils::RoundToDecimals(differences_->MeanDirection(), 1), 360);
    log_.Info("Mean direction: " + Utils::FormatFixed(direction, 1) + "°    (file 1 positions minus file 2 positions)");
    WriteCompareCsv();
    if (!HasErrors()) {
        log_.Info("Comparison complete.");
    }
    log_.Info("");
    // Done is the default; BeginAcceptanceTests moves on to Testing only when a set of tests and
    // the line have been loaded.
    stage_ = Stage::Done;
    if (parms_.compareParms.acceptanceTests) {
        BeginAcceptanceTests();
    }
}

void FilePairComparison::WriteCompareCsv() {
    const QCCompareResults &results = differences_->Results();
    summary_.AddSummaryHeader("Node", "", results.SeriesNames(), file1_.lineName,
                              static_cast<int>(results.shots.size()));
    for (const QCCompareRangeResults &pair : results.items) {
        summary_.AddSummaryRow(pair.name, "", pair.GetSeriesStats());
    }
    summary_.AddSummaryTotals();

    QCOutputs outputs;
    const std::string name = file1_.GetFileName() + "--" + file2_.GetFileName() + ".compare.csv";
    outputs.WriteCsv(summary_, Utils::ExpandFullPath(Utils::CombinePath(parms_.outputFolder, name)));
    for (const std::string &path : outputs.GetOutputFiles()) {
        log_.Info("Output file: " + path, Indent);
    }
    // Reported without Fail: the results are already stored, and the acceptance tests can still
    // run.
    for (const std::string &error : outputs.GetErrors()) {
        Report(error);
    }
}

void FilePairComparison::BeginAcceptanceTests() {
    log_.Info("Running acceptance tests.");
    AcceptanceTestParms sets(parms_.qcParmsDbPath, parms_.gridUnits);
    QCProcessPlotStatTestSet set(QCType::Compare);
    if (!sets.ReadCurrentSet(QCType::Compare, set)) {
        // False with an error text is a failed read, while false without one just means that no
        // set is current. The latter ends the tests without an error.
        if (!sets.LastError().empty()) {
            return EndAcceptanceTests({sets.LastError()});
        }
        log_.Warn("There is no current set of tests, so nothing is tested.");
        return EndAcceptanceTests({});
    }
    tests_ = std::make_unique<AcceptanceTestProcessor>(parms_.databaseFolder, parms_.reportFolder, QCType::Compare,
                                                       parms_.gridUnits, std::move(set));
    if (!tests_->LoadLine(file1_)) {
        return EndAcceptanceTests(tests_->GetErrors());
    }
    stage_ = Stage::Testing;
}

void FilePairComparison::StepAcceptanceTests() {
    tests_->TestLine();
    if (!tests_->IsFinished()) {
        return;
    }
    // A failed test is a finding about the data, so it is logged as a warning and doesn't count
    // among the errors of this object.
    if (tests_->HasFailures()) {
        log_.Warn("Acceptance testing has some failures, see report for details:\n    " + tests_->GetReportFileName());
    }
    if (const std::string text = tests_->GetUntestedText(); !text.empty()) {
        log_.Warn(text);
    }
    EndAcceptanceTests(tests_->GetErrors());
}

void FilePairComparison::EndAcceptanceTests(const std::vector<std::string> &errors) {
    for (const std::string &error : errors) {
        Report(error);
    }
    if (errors.empty()) {
        log_.Info("Acceptance tests complete.");
    }
    log_.Info("");
    stage_ = Stage::Done;
}

// Both readers must exist. Only the first failure found is reported, that of file 1 before that of
// file 2.
bool FilePairComparison::HasReadFailure() {
    for (const IP1Reader *reader : {reader1_.get(), reader2_.get()}) {
        if (reader->Failed()) {
            Fail(reader->ErrorText());
            return true;
        }
    }
    return false;
}

// This only changes the stage and doesn't throw, so callers must return by themselves afterwards.
void FilePairComparison::Fail(const std::string &reason) {
    Report(reason);
    stage_ = Stage::Done;
}

void FilePairComparison::Report(const std::string &error) {
    log_.Error(error);
    AddError(file1_.lineName + ": " + error);
}

} // namespace Domain
