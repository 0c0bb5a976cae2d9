/*
 * Clears a line's old results, compares its streamers with the reference, and takes the line
 * through the acceptance tests of one QC type. The constructor of `QCLineTests` reads the current
 * set of tests and loads the line; if either fails there is no processor left and nothing to step
 * through. Otherwise the caller repeats `Step` until it returns false, and only then are outcome,
 * errors and output files final.
 */
#include "qc/run/qc_line_tests.h"

#include "qc/acceptance/acceptance_test_parms.h"
#include "qc/acceptance/acceptance_test_processor.h"
#include "qc/acceptance/taste_config.h"

namespace Domain {

namespace {
constexpr int Indent = 4;
}

bool DeleteOldResults(QCResults &store, AcceptanceTestParms sets, const P1FileDetails &file, QCType type,
                      App::Logger &log) {
    std::vector<std::string> namesakes;
    const bool deleted = store.DeleteResultsForRun(file, type, namesakes);
    for (const std::string &path : namesakes) {
        log.Warn("The " + std::string(ProcessTypeName(type)) + " results of " + path +
                 " are replaced, since the two files have the same name.");
    }
    std::vector<int> testIds;
    // A failed read is only a warning and doesn't by itself make the result false.
    if (!sets.ReadStatTestIds(type, testIds)) {
        log.Warn("Old acceptance test results may remain: " + sets.LastError());
    }
    // Summaries are deleted only once the results are gone. Without test ids there is nothing to
    // ask the store for, and that counts as success.
    return deleted && (testIds.empty() || store.DeleteLineStatTestSummaries(file, testIds));
}

void CheckReferenceStreamers(const std::string &qcParmsDbPath, P1Streamers streamers, App::Logger &log) {
    TasteConfig config(qcParmsDbPath);
    if (P1Streamers reference; config.ReadStreamerConfig(reference)) {
        if (reference != streamers) {
            log.Warn("Streamers in file do not match the reference configuration.");
        }
    } else if (!config.LastError().empty()) {
        // Nothing is saved here: a reference that exists but can't be read must not be replaced by
        // the streamers of this file.
        log.Warn("Unable to read the reference streamers: " + config.LastError());
    } else {
        log.Warn("No reference streamers found, creating new streamer configuration.");
        if (!config.SaveStreamerConfig(streamers)) {
            log.Warn("Unable to save the reference streamers: " + config.LastError());
        }
    }
}

QCLineTests::QCLineTests(const QCParms &parms, QCType type, const P1FileDetails &file, App::Logger &log)
    : typeName_(ProcessTypeName(type)), log_(log) {
    AcceptanceTestParms sets(parms.qcParmsDbPath, parms.gridUnits);
    // A read that returns false may mean an error or simply no current set; `LastError` tells the
    // two apart.
    if (QCProcessPlotStatTestSet set(type); sets.ReadCurrentSet(type, set)) {
        processor_ = std::make_unique<AcceptanceTestProcessor>(parms.databaseFolder, parms.reportFolder, type,
                                                               parms.gridUnits, std::move(set));
        if (processor_->LoadLine(file)) {
            log_.Info(StatusText());
            return;
        }
        errors_ = processor_->GetErrors();
        // Without a processor `Step` returns false at once and `GetPercent` gives 100, so callers
        // need no special case.
        processor_.reset();
    } else if (!sets.LastError().empty()) {
        errors_ = {sets.LastError()};
    }
    log_.Info("Errors found when initialising acceptance tests for " + typeName_);
    // Having no set leaves the outcome at `NothingFailed`, while errors make it `Unfinished`.
    if (errors_.empty()) {
        log_.Info("There is no current set of tests.", Indent);
    } else {
        log_.InfoLines(errors_, Indent);
        outcome_ = Outcome::Unfinished;
    }
}

// Defined here because `unique_ptr` needs the full type of `AcceptanceTestProcessor` to delete it,
// and the header only declares that.
QCLineTests::~QCLineTests() = default;

std::string QCLineTests::StatusText() const { return "Running acceptance tests for " + typeName_; }

bool QCLineTests::Step() {
    if (!processor_) {
        return false;
    }
    processor_->TestLine();
    if (!processor_->IsFinished()) {
        return true;
    }
    // The order matters: tests that are not whole give `Unfinished` even when one has failed, and
    // a failure outweighs other verdicts.
    outcome_ = !processor_->IsWhole()      ? Outcome::Unfinished
               : processor_->HasFailures() ? Outcome::TestFailed
               : processor_->HasVerdicts() ? Outcome::NothingFailed
                                           : Outcome::NothingTested;
    if (const std::string text = processor_->GetUntestedText(); !text.empty() && processor_->IsWhole()) {
        log_.Warn(typeName_ + ": " + text);
    }
    // Both lists must be fetched before the processor is released below.
    outputFiles_ = processor_->GetOutputFiles();
    errors_ = processor_->GetErrors();
    if (!errors_.empty()) {
        log_.Info("Errors found when running acceptance tests for " + typeName_ + ":");
        log_.InfoLines(errors_, Indent);
    }
    processor_.reset();
    return false;
}

int QCLineTests::GetPercent() const { return processor_ ? processor_->GetProgressPercent() : 100; }

} // namespace Domain
